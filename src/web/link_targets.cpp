#include "web/link_targets.h"

#include <algorithm>

#include "base/at_start.h"
#include "base/html_text.h"
#include "base/page_source.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/words.h"
#include "document/higher_folders.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/label.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/tool_messages.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/picture.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "text/memo_files.h"
#include "web/browsing.h"
#include "web/link_checks.h"
#include "web/list_markup.h"
#include "web/page_names.h"

namespace {

TabPage& ChosenPane() {
  const Modifiers keys = HeldKeys();
  return WebPages[keys.shift ? 0 : keys.ctrl ? 1 : 2].get();
}

// The usual order is the text, then the head; some nodes have their link in one place alone.
struct Targets {
  std::string first, second;
  bool isElement = false;  // its link is one of the page
};

Targets TargetsOf(const Node* node) {
  static const AttributePattern source("src"), target("href");
  const std::string &name = node->rec.name, head = GetNodeHeadText(node);
  constexpr std::string_view kAnchor = "<a href=\"";
  if (IsUrl(name)) return {name, ""};
  if (const size_t end = name.find("\">"); name.starts_with(kAnchor) && end != name.npos) {
    return {name.substr(kAnchor.size(), end - kAnchor.size()), "", true};
  }
  if (const bool isLink = EqualsNoCase(name, "a"); isLink || EqualsNoCase(name, "img")) {
    const std::string value = (isLink ? target : source).ValueIn(AttributesOf(node));
    if (!value.empty()) return {value, "", true};
  }
  return {GetNodeBodyFirstLine(node), head};
}

std::string AddressIn(const std::string& text) {
  static const Regex address(std::string("(http|https)://").append(kAddressRun));
  if (const RegexMatch match = address.Find(text)) {
    return std::string(WithoutSentence(SplitAt(match.In(text), "]]").before));
  }
  const std::string link = ExtractLinkUrl(text);
  return link.starts_with("http") ? link : std::string();
}

std::string FileFor(const Node* node, std::string target, bool isElement) {
  const Document& document = DocumentOf(node);
  if (target.empty()) return target;
  if (IsSourceExtension(target)) return ChangeExtension(document.fileName, target);
  if (const std::string link = ExtractLinkUrl(target); isElement || !link.empty()) {
    if (!link.empty()) target = link;
    const LinkedPlace place = PlaceOfLink(PageNames(document).Around(node), target);
    if (FileExists(place.file)) return place.file + (place.anchor.empty() ? "" : "#" + place.anchor);
  }
  target = ResolvePathRelativeTo(document.fileName, target);
  const std::string name(StripUrlFragment(target)), anchor = target.substr(name.size());
  const std::string file = ResolveBeside(document, name), decoded = ResolveBeside(document, DecodeUrl(name));
  return (FileExists(file) || !FileExists(decoded) ? file : decoded) + anchor;
}

bool ShowPictureOrPage(const std::string& file) {
  if (option::ShowImageWithoutScroll && IsBmpOrJpegFileName(file) && FileExists(file)) {
    Higher().showInPage("ChartPanel", file);
    return true;
  }
  if (!IsBrowsableFileName(StripUrlFragment(file))) return false;
  ShowUrl(ChosenPane(), file);
  return true;
}

bool OpenSecond(const Document& document, const std::string& file) {
  if (file.empty()) return false;
  if (ShowPictureOrPage(file)) return true;
  if (HasExtension(file, ".zip")) return OpenFor(document, file);
  return FileExists(file) && OpenFileInMemo(file, Src2Panel());
}

// A hit of a search in files: the pattern, below it the file, below that the line's number.
bool ShowHit(const Document& document, const Node* node) {
  const Node* file = node->Parent();
  const std::string folder = GetNodeBodyText(file);
  if (IsUrl(folder)) return ShowUrl(ChosenPane(), folder), true;
  const std::string path =
      ResolveFile(folder.empty() ? std::string(FolderOf(document.fileName)) : folder, GetNodeHeadText(file));
  if (!FileExists(path)) return false;
  TabPage& edited = EditPanel();
  TabPage* page = edited.fileName == path ? &edited : &ResultPanel();
  if (page->fileName != path || page->memo->IsEmpty()) page = OpenFileInMemo(path, *page);
  if (!page) return true;
  const TabPage& slot = *page;
  ActivatePage(slot.name);
  const auto number = static_cast<size_t>(std::max(1, ToNumber(node->rec.name).value_or(1)));
  const size_t line = std::min(number, slot.memo->LineCount()) - 1;
  const std::string text = slot.memo->Line(line);
  const size_t indent = text.size() - TrimLeft(text).size();
  slot.memo->Focus();
  slot.memo->Select(slot.memo->LineStart(line) + indent, text.size() - indent);
  return true;
}

// Opens it. Shift and Ctrl choose another browser. False when there is nothing that can be opened.
bool OpenLinkTarget(const Node* node) {
  if (!node->Parent()) return false;
  // Mails that were dragged out of a mail program lie there.
  if (const std::string& name = node->rec.name; ExtensionOf(name) == ".msg") {
    return OpenFor(DocumentOf(node), CombinePath(DesktopFolder(), name));
  }
  const Targets targets = TargetsOf(node);
  if (const std::string address = AddressIn(targets.first); !address.empty()) {
    ShowUrl(ChosenPane(), address);
    return true;
  }
  const std::string first = FileFor(node, targets.first, targets.isElement);
  if (!first.empty() && ShowPictureOrPage(first)) return true;
  if (first.ends_with(".zip") || first.ends_with(".msg")) return OpenFor(DocumentOf(node), first);
  if (first.empty() && IsColorValue(targets.second)) return RunItem("MenuEditColor");
  if (const std::string address = AddressIn(targets.second); !address.empty()) {
    ShowUrl(ChosenPane(), address);
    return true;
  }
  return OpenSecond(DocumentOf(node), FileFor(node, targets.second, false));
}

bool OpenNode(Document& document, Node* node) {
  const bool opened = node->Parent() && (IsNumberedOutlineNode(node) ? ShowHit(document, node) : OpenLinkTarget(node));
  UpdateWindowTitle();
  return opened;
}

void OpenSelectedLink(Command&) {
  Document& document = FocusedDocument();
  OpenNode(document, document.tree.Selected());
}
const CommandEntry openSelectedLink{"OpenSelectedLink", OpenSelectedLink};

// The address at the caret or in the selection; in the result panel the file that a tool says it has generated.
std::string AddressInPanel() {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return {};
  const Memo& memo = *slot->memo;
  if (slot == &ResultPanel()) return GeneratedFileIn(memo.Text());
  const auto addressOf = [](const std::string& text) {
    const std::string link = IsUrl(text) ? "" : ExtractLinkUrl(text);  // words can follow the address
    return link.empty() ? AddressIn(text) : link;
  };
  if (memo.SelectionLength() > 0) return addressOf(memo.SelectedText());
  const std::string address = addressOf(memo.Line(memo.LineOf(memo.SelectionStart())));
  return address.empty() ? addressOf(memo.Text()) : address;
}

void ActivateUrl(Command& command) {
  const Document& document = FocusedDocument();
  const Node* node = document.tree.Selected();
  std::string url = command.variant == "panel"  ? AddressInPanel()
                    : command.variant == "file" ? GetNodeBodyText(node)
                                                : AddressOfNode(node);
  if (url.empty()) return;
  url = ResolvePathRelativeTo(document.fileName, url);
  if (command.variant != "source") return ShowUrl(WebPanel(), url);
  const auto bytes = ReadPage(url);
  if (!bytes) return ShowBilingualMessage(url + " を読み込めません", url + " can't be read");
  TabPage& slot = SrcPanel();
  BackUpText(slot);
  if (IsUrl(url) ? ShowText(slot, TextOfPage(*bytes)) : ShowFile(slot, url)) ActivatePage(slot.name);
}
const CommandEntry activateUrl{"ActivateUrl", ActivateUrl};

bool ShowInPage(const std::string& page, const std::string& file) {
  if (TabPage* pane = FindWebPage(page)) {
    ShowUrl(*pane, file);
    return true;
  }
  if (page == "ChartPanel") {
    auto* picture = Find<Picture>("Image1");
    if (!picture) return false;
    if (!picture->Show(file, !option::PopUse24BitJPG && !HasExtension(file, ".bmp"))) {
      return ShowMessageLang(file + " を画像として読み込めません", "Can't read the picture " + file), false;
    }
    ImagePanelFileName() = file;
    ActivatePage(page);
    return true;
  }
  TabPage* slot = FindTextPage(page);
  return slot && OpenFileInMemo(file, *slot);
}

const AtStart opensTargets{[] {
  Higher().openTarget = OpenNode;
  Higher().showInPage = ShowInPage;
}};

}  // namespace

std::string AddressOfNode(const Node* node) {
  for (const std::string& text : {GetNodeBodyText(node), GetNodeHeadText(node), node->title}) {
    if (std::string address = AddressIn(text); !address.empty()) return address;
  }
  return {};
}
