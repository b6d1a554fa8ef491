#include "document/generate/generate_command.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>

#include "base/paths.h"
#include "base/text.h"
#include "base/words.h"
#include "document/higher_folders.h"
#include "document/language.h"
#include "document/revision_header.h"
#include "document/save.h"
#include "document/save_as.h"
#include "document/text_panel.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/navigation.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/setting_nodes.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"
#include "srcgen/generator.h"
#include "srcgen/part_files.h"

namespace {

enum class Use { ShowFile, File, TestProgram, DualView, Clipboard, Selection };
struct GenerateItem {
  std::string_view variant;
  Use use = Use::ShowFile;
  bool savedName = false;  // into the file that was generated last
  bool exits = false, propagates = false, generates = true;
  bool showsPage = false;  // a web page, in the first browser pane
};
constexpr GenerateItem kGenerateItems[] = {
    {"show"},
    {.variant = "show-page", .showsPage = true},
    {"selection", Use::Selection},
    {"test-program", Use::TestProgram},
    {"file", Use::File},
    {"saved-name", Use::File, true},
    {"dual-view", Use::DualView},
    {"clipboard", Use::Clipboard},
    {"exit", Use::File, false, true},
    {"propagate", Use::File, false, true, true},
    {"propagate-only", Use::File, false, true, true, false},
};

// The first two have room beside the source.
void ShowParts(const std::vector<std::string>& files) {
  TabPage* const pages[] = {&Src2Panel(), &Edit2Panel()};
  for (size_t i = 0; i < std::min(files.size(), std::size(pages)); ++i) {
    if (FileExists(files[i])) ShowFile(*pages[i], files[i]);
  }
}

// "_header" and "_footer" children stand around a generated subtree, a "_body" in its place.
std::string Wrapped(const Node* selected, std::string text) {
  std::string header, footer;
  for (const Node* node = selected->FirstChild(); node; node = node->NextSibling()) {
    const std::string body = DecodeLineBreaks(GetNodeBodyText(node));
    if (EqualsNoCase(node->rec.name, "_body")) text = body;
    if (EqualsNoCase(node->rec.name, "_header")) header = body;
    if (EqualsNoCase(node->rec.name, "_footer")) footer = body;
  }
  if (!header.empty()) text = header + "\n\n" + text;
  if (!footer.empty()) text += "\n\n" + footer;
  return text;
}

void ShowGeneratedFile(const Document& document, bool isWritten = true) {
  const std::string& file = document.sourceFile;
  if (isWritten && FileExists(file)) {
    ShowGeneratedSource(file);
    AddRecentFile(file, 0);
    CopyToTargets(document.tree.Root(), file);
  }
  // Without a window nobody sees that what they work on is the old file.
  const bool runsScripts = isWritten || !Busy::With(Reason::Batch);
  if (runsScripts) Higher().runPostscripts(document);
  if (IsTextLanguage(document.language)) ActivatePage("SrcPanel");
}

// The first public class at the top, else one that is called like the document, else the first.
std::string GetMainClassName(const Document& document) {
  const Tree& tree = document.tree;
  const std::string own = GetDocumentBaseName(document);
  const auto isClass = [](const Node* node) { return IsClassNode(node) && node->HasChildren(); };
  const Node* node = FindChild(tree.Root(), [&](const Node* child) { return isClass(child) && IsPublicNode(child); });
  if (!node) node = FindChild(tree.Root(), [&](const Node* child) { return isClass(child) && child->rec.name == own; });
  if (!node) node = FindChild(tree.Root(), isClass);
  return node ? FileNameOfClass(node) : std::string();
}

// Java wants a file to be called like its public class. Offers to save the document under that name, where this source
// is called like the document. False: the user wants neither.
bool NameDocumentAfterClass(Document& document, const std::string& source) {
  if (Busy::With(Reason::Batch)) return true;  // nobody is there to ask
  if (ChangeExtension(FileNameOf(source), ".pat") != FileNameOf(document.fileName)) return true;
  const std::string name = GetMainClassName(document), folder(FolderOf(document.fileName));
  const std::string file = name + ".pat";
  // What stands in a document must not become a path.
  if (!IsOneName(name) || !FileExists(document.fileName) || FileExists(CombinePath(folder, file))) return true;
  switch (ConfirmYesNoCancel(file + " を上書きしますか?", "overwrite " + file + "?")) {
    case Answer::Yes:
      return SaveTreeAs(document, {.folder = folder, .name = file, .ask = false});
    case Answer::No:
      return true;
    default:
      return false;
  }
}

// The chapters that pages have and a text lacks: those with a page or an outline of their own.
std::string ChaptersElsewhere(const Document& document) {
  std::vector<std::string> names;
  for (const Node* node = document.tree.Root()->Next(); node && IsTextLanguage(document.language);) {
    const bool isOutline = IsPatPartFuncNode(node) && !node->HasChildren();
    const bool isLeftOut = IsExcludedNode(node) || IsForReaders(node);
    if (!isLeftOut && (isOutline || IsFolderNode(node)))
      names.push_back(isOutline ? GetNodeHeadText(node) : node->rec.name);
    node = isLeftOut || IsFolderNode(node) ? node->NextOutside() : node->Next();
  }
  return Join(names, ", ");
}

// What the status line tells of it, which can be nothing to say. None when there is something that the user has to see
// before going on.
std::optional<std::string> Generate(Document& document, const GenerateItem& row, bool withModifier, bool followsMark,
                                    bool mayRename = true) {
  CommitEdits();
  if (!SaveIfPresave(document)) return std::nullopt;
  if (Higher().runScripts(document)) {
    ShowGeneratedFile(document);
    return "";
  }
  ReadDocumentHeaderSettings(document.tree);
  const bool testProgram = row.use == Use::TestProgram;
  if (!row.savedName || document.sourceFile.empty()) document.sourceFile = GetSrcFileName(document, testProgram);
  if (row.use != Use::Selection && !testProgram) AddFileHeader(document);

  Node* selected = document.tree.Selected();
  const int before = LeftOut();  // what may not be written doesn't keep the rest from it
  SourceResult result{.done = true};
  const auto generate = [&](SourceRequest request) {
    request.followsMark = followsMark;
    SourceResult made = GenerateSourceFile(document, request);
    if (made.done && made.onlyMarked) SetMark(document, nullptr);
    return made;
  };
  switch (row.use) {
    case Use::DualView:
      GenerateDualView(document);
      return "";
    case Use::Clipboard:
      result = generate({.fileName = document.sourceFile, .target = Target::Clipboard});
      if (!result.done) return std::nullopt;
      SetClipboardText(result.text);
      return "";
    case Use::Selection: {
      // Texts number their nodes, and so need the whole document for a part of it.
      const bool isRange = selected->Parent() && !IsTextLanguage(document.language) && GetTreeGenerator(document);
      result =
          isRange
              ? SourceResult{.done = true,
                             .text = GenerateRangeToText(document, selected, selected->LastDescendant(), Target::Text)}
              : generate({.fileName = document.sourceFile,
                          .target = Target::Text,
                          .selection = selected->Parent() ? selected : nullptr});
      if (!result.done) return std::nullopt;
      ShowText(SrcPanel(), withModifier ? Wrapped(selected, result.text) : result.text);
      return "";
    }
    case Use::TestProgram:
      break;
    default: {
      const std::string extension = LowerCase(ExtensionOf(document.sourceFile));
      if (row.generates) {
        const bool isNamedByClass = IsJavaLanguage(document.language) && !document.role.isPart && !row.savedName &&
                                    !option::GenFilePerClass && mayRename;
        if (isNamedByClass) {
          if (!NameDocumentAfterClass(document, document.sourceFile)) return std::nullopt;
          document.sourceFile = GetSrcFileName(document, false);
        }
        const bool isPart = withModifier && row.use == Use::ShowFile && IsTextLanguage(document.language);
        result = generate({.fileName = document.sourceFile,
                           .askOverwrite = extension == ".jav" || extension == ".htm",
                           .selection = isPart && selected->Parent() ? selected : nullptr});
        if (result.done) document.sourceFile = result.fileName;
        if (row.use == Use::ShowFile && option::PlaySoundAfterSrcGen && !option::GenSrcOnChange) Beep();
      }
    }
  }
  if (!result.done && LeftOut() == before) return std::nullopt;
  const std::vector<std::string> parts = GenerateAllPartFiles(document, {}, testProgram);
  if (option::DispSrcInOtherPanel) ShowParts(parts);
  if (row.use == Use::ShowFile) ShowGeneratedFile(document, result.done);
  if (!result.done || (result.corrected && !Busy::With(Reason::Batch))) return std::nullopt;
  if (testProgram || !row.generates) return "";
  const std::string elsewhere = result.onlyMarked ? "" : ChaptersElsewhere(document);
  return (result.onlyMarked ? Say("ﾏｰｸした範囲だけを生成しました: ", "Generated only the marked nodes: ")
                            : Say("生成しました: ", "Generated ")) +
         document.sourceFile + (elsewhere.empty() ? "" : Say(" (" + elsewhere + " を除く)", " without " + elsewhere));
}

void GenerateSourceCommand(Command& command) {
  Document& document = FocusedDocument();
  const auto* row = RowOf(kGenerateItems, command);
  if (!row) return;
  document.generatesSource = true;
  const PageStyle style = std::exchange(document.pageStyle, PageStyle::Html);
  const std::optional<std::string> good = Generate(document, *row, command.ctrl || command.shift, !row->exits);
  document.pageStyle = style;
  TellMissingParts(document);
  if (good && row->use == Use::ShowFile && document.language != kHTML) ActivatePage("SrcPanel");
  if (good && row->showsPage && document.language == kHTML) Higher().showInPage("WebPanel", document.sourceFile);
  UpdateWindowTitle();
  if (good && row->use == Use::ShowFile && document.language == kStyleSheet && option::ActivateViewerAfterSrcGen) {
    RunItem("ActivateViewerForJavaScript");
  }
  if (good && !good->empty()) {
    ShowStatus(*good);
  } else {
    ShowFileOfPage();  // an earlier "Generated" is no longer true
  }
  if (!good || !row->exits) return;
  if (row->propagates) {  // to an outline that reads this one from the disk
    if (HoldsUnsavedWork(MainDocument()) && !SaveDocument()) return;
    RunItem("Propagate");
  }
  RunItem("ExitButton");
}
const CommandEntry generateSourceCommand{"GenerateSourceCommand", GenerateSourceCommand};

// The document that this one is a part of is generated by another copy, which ends by itself.
void GenerateParentOutline(Command&) {
  const std::string parent = ParentToGenerate(MainDocument());
  if (!parent.empty()) OpenInOtherCopy({"/S", parent});
}
const CommandEntry generateParentOutline{"GenerateParentOutline", GenerateParentOutline};

}  // namespace

bool GenerateSource(Document& document, bool mayRename) {
  const bool good = Generate(document, kGenerateItems[0], false, false, mayRename).has_value();
  TellMissingParts(document);
  UpdateWindowTitle();
  return good;
}

std::string ParentToGenerate(const Document& document) {
  if (!document.role.isPart || document.role.parentFile.empty()) return {};
  const std::string parent = ResolveBeside(document, document.role.parentFile);
  // Without a window nobody can be asked: it does all that it says.
  const DocumentFile whole{.fileName = parent, .origin = parent};
  const std::string command = "qz /S " + parent;
  return FileExists(parent) && MayRun(document, command) && MayRun(whole, command) ? parent : std::string();
}

// A small outline can name hundreds of targets for each of its pages. Says it once in a command.
static bool HasRoomFor(const std::string& target, size_t size) {
  constexpr size_t kMost = 100'000'000;
  static int command = -1;
  static size_t taken = 0;
  if (command != CommandsBegun()) taken = 0;
  command = CommandsBegun();
  if (taken > kMost) return false;
  taken += size;
  if (taken > kMost)
    LeaveOut(target + " は省きました ｺﾋﾟｰが多すぎます", target + " is left out: the copies take too much room");
  return taken <= kMost;
}

void CopyToTargets(const Node* owner, const std::string& file) {
  const Document& document = DocumentOf(owner);
  std::vector<std::string> targets;
  for (const Node* node = owner->FirstChild(); node; node = node->NextSibling()) {
    std::string target = GetNodeHeadText(node);
    if (!IsCopyNode(node) || IsExcludedNode(node) || target.empty()) continue;
    if (IsExtensionAlone(target)) target.insert(0, GetDocumentBaseName(document));
    targets.push_back(ResolveBeside(document, target));
  }
  // One that couldn't be written or is away leaves the copies as they are.
  const std::optional<std::string> bytes = targets.empty() ? std::nullopt : ReadFor(document, file);
  if (!bytes) return;
  const bool isLimited = !IsTrusted(document);
  for (const std::string& target : targets) {
    if (isLimited && !HasRoomFor(target, bytes->size())) return;
    if (IsOutlineFileName(target) || IsOutlineFileName(RealPath(target))) {  // the document itself, or somebody's work
      ShowMessageLang(target + " はｺﾋﾟｰ先にできません", target + " is an outline and no target for a copy");
      continue;
    }
    WriteGenerated(document, target, *bytes, true);
  }
}
