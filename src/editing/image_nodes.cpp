#include "editing/image_nodes.h"

#include <algorithm>
#include <vector>

#include "base/at_start.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "document/higher_folders.h"
#include "document/save_as.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/node_files.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/written_files.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/image_size.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/prompts.h"
#include "settings/settings.h"

namespace {

std::string AskPicture(const std::string& folder) {
  FileDialog dialog{.title = Say("開く", "Open"),
                    .folder = folder,
                    .filter = Say("画像", "Pictures") + "|*.jpg;*.jpeg;*.bmp;*.gif;*.png|" +
                              Say("全てのﾌｧｲﾙ (*.*)|*.*", "all file (*.*)|*.*")};
  return AskOpenFile(dialog);
}

bool ShowPicture(const std::string& file) { return Higher().showInPage("ChartPanel", file); }

bool CheckPictureFormat(const std::string& file) {
  if (IsBmpOrJpegFileName(file)) return true;
  const std::string extension(ExtensionOf(file));
  ShowMessageLang(extension + " はサポートしていません", extension + " is not supported");
  return false;
}

void OpenImageFile(Command&) {
  std::string& last = Settings.prevOpenedImageFile;
  const std::string file = AskPicture(std::string(FolderOf(last)));
  if (file.empty()) return;
  if (!CheckPictureFormat(file) || !ShowPicture(file)) return;
  last = file;
  AddRecentImageFile(file, FileNameOf(file));
}
const CommandEntry openImageFile{"OpenImageFile", OpenImageFile};

void ReopenImageFile(Command&) {
  if (const std::string file = ImagePanelFileName(); FileExists(file)) ShowPicture(file);
}
const CommandEntry reopenImageFile{"ReopenImageFile", ReopenImageFile};

// What was pasted or captured lies where it ends with the program, and has no name yet.
void SaveImageFileAs(Command&) {
  const std::string file = ImagePanelFileName();
  if (file.empty()) return;
  const bool isNew = IsWithin(TemporaryFolder(), file);
  const std::string name = isNew ? std::to_string(NextMySeq()) + ".jpg" : std::string(FileNameOf(file));
  FileDialog dialog{.title = Say("名前を付けて保存", "Save As"),
                    .folder = isNew ? FolderToSaveIn(MainDocument()) : std::string(FolderOf(file)),
                    .name = name,
                    .extension = std::string(ExtensionOf(name))};
  const auto chosen = AskSaveFile(dialog);
  if (!chosen || chosen->empty() || *chosen == file) return;
  if (EqualsNoCase(ExtensionOf(file), ExtensionOf(*chosen))) {
    if (const std::string error = CopyFile(file, *chosen); !error.empty()) return ShowWarning(error);
  } else if (!SavePicture(file, *chosen, GetImageFileSize(file).value_or(ImageSize{}))) {
    return;
  }
  AddRecentImageFile(*chosen, FileNameOf(*chosen));
  ImagePanelFileName() = *chosen;
}
const CommandEntry saveImageFileAs{"SaveImageFileAs", SaveImageFileAs};

void UpdateImageNodeCommand(Command& command) {
  Document& document = MainDocument();
  const std::string file = AskPicture(std::string(FolderOf(document.fileName)));
  if (file.empty()) return;
  Settings.prevOpenedImageFile = file;
  const KeptSide side = command.variant == "same-width" ? KeptSide::Width : KeptSide::Height;
  UpdateImageNodeFromFile(document, document.tree.Selected(), file, side);
}
const CommandEntry updateImageNodeCommand{"UpdateImageNodeCommand", UpdateImageNodeCommand};

// " (2026/03/07 09:05:03)", when the camera noted it.
std::string DateOfPicture(const std::string& file) {
  static const Regex date("[0-9][0-9][0-9][0-9]:[0-9][0-9]:[0-9][0-9] [0-9][0-9]:[0-9][0-9]:[0-9][0-9]");
  const std::string bytes = ReadFile(file).value_or("");
  const size_t start = bytes.find("Exif");
  constexpr size_t kLongest = 0x10000;
  const std::string_view facts = std::string_view(bytes).substr(std::min(start, bytes.size()), kLongest);
  const RegexMatch found = date.Find(facts);
  if (!found) return {};
  std::string text(found.In(facts));
  text[4] = text[7] = '/';
  return " (" + text + ")";
}

// A picture that fits into the box stays as it is. The side that follows comes out one short, as in older pictures.
ImageSize FitInBox(ImageSize size, ImageSize box, KeptSide side) {
  if (size.width <= box.width && size.height <= box.height) return size;
  return side == KeptSide::Width ? ImageSize{box.width, std::max(1, size.height * box.width / size.width - 1)}
                                 : ImageSize{std::max(1, size.width * box.height / size.height - 1), box.height};
}

// Lets the user change the alternative text and the title of the picture, or asks for them where that is wanted.
void EditImageTitleAlt(Document& document, Node* node) {
  static const Regex alt("alt=\"[^\"]+\""), title("title=\"[^\"]+\"");
  const std::string file = GetNodeFileInDocFolder(node), date = DateOfPicture(file);
  std::string body = GetNodeBodyText(node);
  const RegexMatch found = alt.Find(body) ? alt.Find(body) : title.Find(body);
  if (found) {
    const std::string value(GetValueAfterEquals(found.In(body)));
    const std::string proposed = !date.empty() || alt.Find(body) ? date : value;
    Lists.strToSearchs.SetExpression(Regex::Escape(Quoted(value)));
    Lists.strToReplaces.SetCurrent(Quoted(EscapeAttribute(proposed)));
    document.tree.Select(node);
    RunItem("PopReplace2");
    return AddRecentImageFile(file, proposed);
  }
  if (!option::GenTitleToImage) return;
  document.tree.MakeVisible(node);
  const Modifiers keys = HeldKeys();
  if (keys.ctrl || keys.shift) return;
  const std::string name(FileNameOf(file));
  const NodeRef held = node;
  const std::string text =
      AskForText(Say(name + " 用 title/alt 編集", "Edit title/alt for " + name), date, &Lists.captions).value_or("");
  if (text.empty() || !held) return;
  Lists.captions.SetCurrent(text);
  const std::string value = Quoted(EscapeAttribute(text));
  body += (body.empty() ? "alt=" : " alt=") + value + " title=" + value;
  SetNodeBodyWithPreview(node, DecodeLineBreaks(body));
  AddRecentImageFile(file, text);
}

// A node for a colour has that changed.
void EditImageTitles(Command& command) {
  Document& document = MainDocument();
  if (IsOutNode(document.tree.Selected())) {
    if (const CommandBody editColour = FindCommand("EditNodeColor")) editColour(command);
    return;
  }
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  for (const NodeRef& node : std::vector<NodeRef>(nodes.begin(), nodes.end())) {
    if (!node) continue;  // deleted while a dialog asked about another one
    document.tree.Select(node);
    const std::string file = GetNodeFileInDocFolder(node);
    if (IsImagePartNode(node) && FileExists(file)) {
      if (IsBmpOrJpegFileName(file)) {
        ShowPicture(file);
      } else {
        Higher().showInPage("WebPanel", file);
      }
    }
    EditImageTitleAlt(document, node);
  }
}
const CommandEntry editImageTitles{"EditImageTitles", EditImageTitles};

void SetImageSizeOfSelectedNode(Command&) {
  Node* node = MainDocument().tree.Selected();
  if (!IsBmpOrJpegPartNode(node)) return;
  const auto size = GetImageFileSize(GetNodeFileInDocFolder(node));
  if (size) SetImageSizeAttributes(node, size->width, size->height);
}
const CommandEntry setImageSizeOfSelectedNode{"SetImageSizeOfSelectedNode", SetImageSizeOfSelectedNode};

struct AwaitedPicture {
  NodeRef node;
  std::string file;
  std::string kept = {};  // what the user wouldn't have overwritten
};
std::vector<AwaitedPicture>& AwaitedPictures() {
  static std::vector<AwaitedPicture> awaited;
  return awaited;
}
AwaitedPicture* AwaitedFor(const Node* node) {
  const auto found =
      std::ranges::find(AwaitedPictures(), node, [](const AwaitedPicture& each) { return each.node.Get(); });
  return found == AwaitedPictures().end() ? nullptr : &*found;
}
// Many commands can name its node.
const AtStart followsCommands{[] {
  AfterEachCommand([](const Command&) {
    for (const AwaitedPicture& each : std::vector(AwaitedPictures()))
      if (Node* node = each.node) SaveAwaitedPicture(DocumentOf(node), node);
  });
}};

}  // namespace

bool SavePicture(const std::string& picture, const std::string& file, ImageSize size) {
  if (!CheckPictureFormat(file)) return false;
  constexpr int kBest = 100;
  const JpegForm form{std::clamp(ToNumber(Settings.jpegQuality).value_or(kBest), 1, kBest),
                      option::PopUseProgressiveJPG};
  if (SaveScaledImage(picture, file, size, form)) return true;
  ShowMessageLang(file + " に書き込めませんでした", "Could not write " + file);
  return false;
}

// Its node names the file, and can name somebody's photo.
bool SaveNodePicture(const Node* node, const std::string& picture, const std::string& file, ImageSize size) {
  const Document& document = DocumentOf(node);
  if (!MayReplace(document, file)) return false;
  if (!HasLostFolder(document)) MakeFolders(std::string(FolderOf(file)));
  if (!SavePicture(picture, file, size)) return false;
  NoteWritten(document, file);
  return true;
}

void AwaitPictureName(Node* node, const std::string& picture) {
  std::erase_if(AwaitedPictures(), [node](const AwaitedPicture& each) { return !each.node || each.node == node; });
  AwaitedPictures().push_back({node, picture});
}

void SaveAwaitedPicture(Document& document, Node* node) {
  const AwaitedPicture* awaited = AwaitedFor(node);
  const std::string file = GetNodeFileInDocFolder(node);
  if (!awaited || awaited->kept == file || BaseNameOf(GetNodeHeadText(node)).empty()) return;
  const std::string picture = awaited->file;
  const auto size = GetImageFileSize(picture);
  const NodeRef held = node;
  if (!size) return;
  const bool mayWrite = CheckPictureFormat(file) && ConfirmOverwrite(file);
  if (!held) return;
  if (!mayWrite) return void(AwaitedFor(node)->kept = file);
  NoteAgreed(file);
  const BusyCursor busy;
  if (!SaveNodePicture(node, picture, file, *size)) return;
  std::erase_if(AwaitedPictures(), [node](const AwaitedPicture& each) { return each.node == node; });
  ShowPicture(file);
  EditImageTitleAlt(document, node);
}

void UpdateThumbnail(Node* node) {
  if (!IsBmpOrJpegPartNode(node)) return;
  const std::string file = GetNodeFileInDocFolder(node);
  const std::string_view name = WithoutExtension(file);
  if (!name.ends_with('T')) return;
  const std::string original = std::string(name.substr(0, name.size() - 1)) + std::string(ExtensionOf(file));
  const auto wanted = GetNodeImageDimensions(node, false);
  const auto size = GetImageFileSize(file), whole = GetImageFileSize(original);
  if (!wanted || wanted->width <= 0 || wanted->height <= 0 || !size || !whole) return;
  // "PLANT.jpg" is a photo of its own beside "PLAN.jpg", and asked about once where it could be a small copy.
  const bool isSmaller = size->width < whole->width && size->height < whole->height;
  if (!IsGenerated(file) && (!isSmaller || IsKept(file))) return;
  if (wanted->width == size->width && wanted->height == size->height) return;
  const bool isWide = int64_t{whole->width} * wanted->height > int64_t{whole->height} * wanted->width;
  const ImageSize scaled =
      FitInBox(*whole, {wanted->width, wanted->height}, isWide ? KeptSide::Width : KeptSide::Height);
  const NodeRef held = node;
  const BusyCursor busy;
  if (!SaveNodePicture(node, original, file, scaled) || !held) return;
  SetImageSizeAttributes(node, scaled.width, scaled.height);
  ShowPicture(file);
}

void AddMissingThumbnail(Node* node) {
  if (!IsBmpOrJpegPartNode(node)) return;
  const std::string file = GetNodeFileInDocFolder(node), head = GetNodeHeadText(node);
  const auto nameOf = [](std::string_view name) {
    return std::string(WithoutExtension(name)).append("T").append(ExtensionOf(name));
  };
  const auto wanted = GetNodeImageDimensions(node, false);
  const auto size = GetImageFileSize(file);
  if (WithoutExtension(file).ends_with('T') || FileExists(nameOf(file)) || IsLink(nameOf(file)) || !wanted || !size)
    return;
  const ImageSize scaled = FitInBox(*size, {wanted->width, wanted->height}, KeptSide::Height);
  if (wanted->width <= 0 || wanted->height <= 0 || scaled.height == size->height) return;
  const BusyCursor busy;
  if (!SaveNodePicture(node, file, nameOf(file), scaled)) return;
  SetNodeHead(node, nameOf(head));
  SetImageSizeAttributes(node, scaled.width, scaled.height);
  ShowPicture(nameOf(file));
}

void UpdateImageNodeFromFile(Document& document, Node* node, const std::string& file, KeptSide side) {
  const auto old = GetNodeImageDimensions(node, true);
  const auto size = GetImageFileSize(file);
  if (!old || !node->Parent()) return;
  if (!size) return void(ShowPicture(file));  // which tells that it can't
  const ImageSize scaled = FitInBox(*size, {old->width, old->height}, side);
  std::string name = OutsideHead(FileNameOf(file));
  // The user's own picture stays as it is.
  const bool isShrunk = scaled.width != size->width || scaled.height != size->height;
  if (isShrunk && CombinePath(FolderOf(document.fileName), name) == file) {
    name = std::string(WithoutExtension(name)).append("T").append(ExtensionOf(name));
  }
  const std::string target = CombinePath(FolderOf(document.fileName), name);
  const NodeRef held = node;
  if ((target != file && !ConfirmOverwrite(target)) || !held) return;
  NoteAgreed(target);
  if (target != file && !SaveNodePicture(node, file, target, scaled)) return;
  SetNodeHead(node, name);
  SetImageSizeAttributes(node, scaled.width, scaled.height);
  ShowPicture(target);
  EditImageTitleAlt(document, node);
}
