// Showing what a document has generated: pages in the program's own browser or those of the user, sources in his
// editor.
#include "web/generated_files.h"

#include <algorithm>

#include "base/dates.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/navigation.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/text_scan.h"
#include "outline/trust.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/tool_paths.h"
#include "srcgen/output_files.h"
#include "web/browsing.h"
#include "web/pages/page.h"

namespace {

// --- An index of parts

std::string SiteName(std::string_view folder) {
  const std::string name(SplitAt(FileNameOf(folder), "~").before);
  return name.empty() ? "dummy" : name;
}

// "*" marks an outline with a page of its own name, "+" one whose page goes by a longer one.
std::string EntryOf(const std::string& folder, const std::string& file, std::string_view layout) {
  const std::string base = BaseNameOf(file);
  const auto exists = [&](const std::string& name) { return FileExists(CombinePath(folder, name)); };
  const std::string mark = exists(ChangeExtension(base, ".html")) ? "*" : exists(base + ".html") ? "+" : "";
  const std::string caption = EscapeMarkup(UnderscoreFirstBlank(base + mark));
  const std::string parts = base + "Parts" + std::string(layout) + "2.html";
  return exists(parts) ? "<a href=\"" + EncodeLink(parts) + "\" target=\"contents\">" + caption + "</a><br>"
                       : caption + "<br/>";
}

std::string IndexEntries(const std::string& folder, std::string_view layout) {
  std::string entries;
  for (const FolderEntry& each : ListFolder(folder)) {
    if (!each.isFolder && IsPatFileName(each.name)) entries += EntryOf(folder, each.name, layout) + "\n";
  }
  return entries;
}

bool WriteLayout(const Document& main, std::string_view layout) {
  const std::string folder(FolderOf(main.fileName));
  const std::string background = layout == "L" ? "ffffff" : "000000";
  const std::pair<std::string_view, std::string> values[] = {
      {"%l", std::string(layout)},
      {"%b", "  <body bgcolor=\"" + background + "\" text=\"235796\" link=\"235796\" vlink=\"235796\">"},
      {"%a", MainDocument().settings.author},
      {"%d", FormatDate(Now(), "yyyy/m/d")},
      {"%e", IndexEntries(folder, layout)},
      {"%s", SiteName(folder)},
  };
  std::string documentType;
  for (const std::string& line : DocumentTypeLines(main, FindPageCharset(main.tree.Root())))
    documentType += line + "\n";
  for (const char* page : {"index%l.html", "Index%l2.html", "Contents%l.html", "Description%l.html", "Title%l.html"}) {
    std::string text = documentType + Join(ShippedLines("parts_index.txt", page), "\n") + "\n";
    for (const auto& [place, value] : values) text = ReplaceAll(text, place, value);
    if (!WriteSource(main, CombinePath(folder, ReplaceAll(page, "%l", layout)), text)) return false;
  }
  return true;
}

// Pages that list the outlines of the document's folder, each with what was made from it, in both layouts.
void WritePartsIndex() { WriteLayout(MainDocument(), "V") && WriteLayout(MainDocument(), "L"); }

void OpenInTool(std::string_view tool, const std::string& file, bool complains) {
  const BusyCursor busy;
  Tree& tree = FocusedDocument().tree;
  if (!Settings.inTreeViewMode && !option::DrawOnRequest) tree.Select(tree.Root());  // the diagram shows all of it
  const std::string extension = LowerCase(ExtensionOf(file));
  if (extension == ".smil" || extension == ".wsf") {
    OpenFor(FocusedDocument(), file);  // they are played and run, not read
  } else if (IsBrowsableFileName(file) && option::UseInnerBrowser) {
    ShowUrl(WebPanel(), file);
  } else if (HasTool(tool)) {
    StartTool(tool, file);
  } else if (complains) {
    ShowMessageLang("ビュアーの設定を行ってください (設定 > ｺﾏﾝﾄﾞﾊﾟｽ > ｴﾃﾞｨﾀ)",
                    "Please Set Viewer (Set > Command paths > Editor)");
  } else {
    OpenFor(FocusedDocument(), file);
  }
}

constexpr std::string_view kViewer = "ViewerForJavaScript";
std::string BrowserTool(int number) { return std::string(kViewer) + std::to_string(number + 1); }
constexpr int kBrowsers = 6;

std::string DocumentWith(std::string_view extension) { return ChangeExtension(FocusedDocument().fileName, extension); }
std::string Existing(const std::string& file) { return FileExists(file) ? file : std::string(); }

// --- Pages

// The address of a path's folder on the first server of the settings, or on the second one.
std::string BuildFolderUrl(std::string_view path, bool second) {
  const std::string_view folder = FileNameOf(FolderOf(path));
  if (folder.empty()) return {};
  const std::string& server = (second ? Lists.serverURL2s : Lists.serverURLs).Current();
  return server.empty() ? "http://" + std::string(folder) : JoinUrl(server, folder);
}

// A page on one of the user's servers has an address there; without a place on it the folder's address helps.
std::string OnServer(const std::string& file, bool second) {
  const std::string& folder = (second ? Lists.serverDir2s : Lists.serverDirs).Current();
  const std::string& url = (second ? Lists.serverURL2s : Lists.serverURLs).Current();
  if (folder.empty() || url.empty()) return {};
  if (StartsWithNoCase(file, folder))
    return JoinUrl(url, EncodeLink(ReplaceAll(file.substr(folder.size()), "\\", "/")));
  const std::string place = BuildFolderUrl(file, second);
  return place.empty() ? place : JoinUrl(place, EncodeLink(FileNameOf(file)));
}

// What shows a document in this language: itself, or the page or film made from it.
std::string PageOfLanguage(int language) {
  constexpr std::string_view shown[] = {".asp", ".cgi", ".html", ".php", ".smil", ".svg", ".wrl", ".wsf", ".xml"};
  const std::string_view extension = Languages[language].extension;
  if (std::ranges::find(shown, extension) != std::end(shown)) return DocumentWith(extension);
  if (extension == ".js") return DocumentWith(".swf");
  if (extension == ".xsl") return DocumentWith(".xml");
  const std::string page = Existing(DocumentWith(".html"));
  // A style sheet without a page of its own is tried on the one for all.
  return page.empty() && language == kStyleSheet && HasTool("StyleSheetEvalHtml") ? ToolPath("StyleSheetEvalHtml")
                                                                                  : page;
}

// A source that is no page is shown by the page that goes with it.
std::string AsPage(const std::string& file, int language) {
  const std::string extension = LowerCase(ExtensionOf(file));
  const bool hasPage = extension == ".xml" || extension == ".jav" || extension == ".java" || extension == ".sdoc" ||
                       IsTextLanguage(language) || IsJavaScriptFileLanguage(language);
  if (IsHtmlFileName(file) || extension == ".swf") return file;
  const std::string page = ChangeExtension(file, ".html");
  if ((hasPage || language == kSmartDoc) && FileExists(page)) return page;
  if (extension == ".wrl" && option::ViewWrz) return ChangeExtension(file, ".wrz");
  if (language == kStyleSheet && HasTool("StyleSheetEvalHtml")) return ToolPath("StyleSheetEvalHtml");
  return ChangeExtension(file, Languages[language].extension);
}

std::string PageToShow(int server) {
  const Document& document = FocusedDocument();
  const int language = document.language;
  if (server > 0 || IsPerlLanguage(language) || IsPhpLanguage(language)) {
    const std::string file = DocumentWith(Languages[language].extension);
    if (const std::string url = server > 0 ? OnServer(file, server == 2) : std::string(); !url.empty()) return url;
    return IsPerlLanguage(language) ? Existing(DocumentWith(".html")) : std::string();
  }
  std::string file = PageOfLanguage(language);
  if (file.empty()) return file;
  const Node* node = document.tree.Selected();
  if (IsCopyNode(node) && Languages[language].extension != ".js")
    file = ResolvePathRelativeTo(file, GetNodeHeadText(node));
  return AsPage(file, language);
}

// "viewer", "browser3", "all", "server2"; behind "page," the page that a browser of ours shows.
void ShowPage(std::string_view how) {
  const TextPair shown = SplitAt(how, "page,");
  const std::string_view where = shown.found ? shown.after : how;
  const int server = where == "server1" ? 1 : where == "server2" ? 2 : 0;
  const std::string page = shown.found ? LastPage().url : PageToShow(server);
  if (page.empty()) return;
  for (int i = 1; i <= kBrowsers; ++i) {
    const std::string tool = BrowserTool(i);
    if ((where == "all" || where == "browser" + std::to_string(i)) && HasTool(tool)) StartTool(tool, page);
  }
  if (where == "viewer" || server > 0) OpenInTool(kViewer, page, false);
}

void ShowSelectedAddress() {
  const TabPage* slot = ActiveTextPage();
  const std::string selected = slot ? slot->memo->SelectedText() : std::string();
  if (selected.empty()) return ShowPage("viewer");
  if (IsBrowsableFileName(selected)) ShowUrl(WebPanel(), selected);
}

// The compiled book of a document; empty before it is made.
std::string HelpBook() { return Existing(ChangeExtension(GetHtmlHelpProjectFileName(MainDocument()), ".chm")); }

void ShowDocumentation() {
  const Document& main = MainDocument();
  if (const std::string book = HelpBook(); !book.empty()) return void(OpenFor(main, book));
  if (const std::string page = CombinePath(JavaDocFolder(main.fileName), "index.html"); FileExists(page)) {
    return void(OpenInTool(kViewer, page, false));
  }
  constexpr std::pair<int, std::string_view> pages[] = {{kSMIL, ".smil"}, {kSVG, ".svg"}, {kVRML, ".wrl"},
                                                        {kWSH, ".wsf"},   {kXML, ".xml"}, {kXSL, ".xml"}};
  std::string_view extension = ".html";
  for (const auto& [language, own] : pages) {
    if (main.language == language) extension = own;
  }
  OpenInTool(kViewer, ChangeExtension(main.fileName, extension), false);
}

// --- Sources

void EditSource(const std::string& file) {
  if (FileExists(file)) OpenInTool("Editor", file, true);
}

// The class that the user means by the selected node; null: the first one of the document.
const Node* ChosenClass(const Node* node) {
  for (; node && node->Parent(); node = node->Parent()) {
    if (!IsClassNode(node) || IsInnerClassNode(node)) continue;
    if (IsSuperClassChild(node)) return node->Parent();
    return IsPackageNode(node) && node->HasChildren() ? node->FirstChild() : node;
  }
  return nullptr;
}

// Each class of the outermost level has a file of its own.
void EditClassSources(bool all) {
  const Tree& tree = MainDocument().tree;
  const std::string& source = MainDocument().sourceFile;
  const Node* chosen = all ? nullptr : ChosenClass(tree.Selected());
  for (const Node* node = tree.Root()->Next(); node; node = node->Next()) {
    const Node* parent = node->Parent();
    const bool outermost = !parent->Parent() || (IsPackageNode(parent) && IsClassNode(parent));
    if (!IsClassNode(node) || !outermost || IsPackageNode(node) || HasAccessSign(node) || IsArgumentNode(node))
      continue;
    if (chosen && node != chosen) continue;
    EditSource(CombinePath(FolderOf(source), FileNameOfClass(node) + std::string(ExtensionOf(source))));
    if (!all) return;
  }
}

void ShowSource(const Command& command) {
  const Document& main = MainDocument();
  if (command.variant == "saved-source") return EditSource(MainDocument().sourceFile);
  if (command.variant == "sdoc") return EditSource(DocumentWith(".sdoc"));
  const bool isFunctionPart = main.role.isFunction;
  if (IsPascalLanguage(main.language) && main.role.isPart && !isFunctionPart) {
    return EditSource(ChangeExtension(main.fileName, ".pai"));
  }
  if (IsJavaLanguage(main.language) && !main.role.isPart && option::GenFilePerClass) {
    return EditClassSources(command.ctrl || command.shift);
  }
  EditSource(DocumentWith(Languages[FocusedDocument().language].extension));
}

// Slides and help pages are written one by one: the first one opens.
bool ShowsFirstPage() {
  const Document& document = FocusedDocument();
  if (!IsTextLanguage(document.language)) return false;
  return document.pageStyle == PageStyle::HelpFromOutline ||
         PageStyleNames[static_cast<size_t>(document.pageStyle)] == " (Slide)";
}

void ShowGeneratedFile(Command& command) {
  const std::string& how = command.variant;
  Tree& tree = FocusedDocument().tree;
  if (ShowsFirstPage() && (how != "documentation" || HelpBook().empty())) {
    if (Node* first = tree.At(GetContentNodeRange(tree).first)) tree.Select(first);
    RunItem("ViewCurrentPage");
  } else if (how == "documentation") {
    ShowDocumentation();
  } else if (how == "parts") {
    WritePartsIndex();
    const std::string_view page = Settings.inTreeViewMode ? "indexL.html" : "indexV.html";
    OpenInTool(kViewer, CombinePath(FolderOf(MainDocument().fileName), page), false);
  } else if (how == "selection") {
    ShowSelectedAddress();
  } else if (how == "source" || how == "saved-source" || how == "sdoc") {
    ShowSource(command);
  } else {
    ShowPage(how);
  }
}
const CommandEntry showGeneratedFile{"ShowGeneratedFile", ShowGeneratedFile};

// --- The browsers of the user in their menus

void NameBrowsers(const MenuItem&) {
  for (int i = 1; i <= kBrowsers; ++i) {
    const std::string& path = ToolPath(BrowserTool(i));
    const std::string name = BaseNameOf(path);
    for (const std::string& item :
         {"ActivateViewer" + std::to_string(i + 1) + "ForJavaScript", "PopToBrowser" + std::to_string(i)}) {
      ShowItem(item, !path.empty());
      if (!path.empty()) CaptionItem(item, ForMenu(name) + "(&" + UpperCase(name.substr(0, 1)) + ")");
    }
  }
}
const MenuRuleEntry nameBrowsers{"", NameBrowsers};

}  // namespace

bool HasPageToShow() {
  if (ShowsFirstPage()) return true;
  const std::string page = PageToShow(0);
  return !page.empty() && (IsUrl(page) || FileExists(page));
}
