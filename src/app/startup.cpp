#include "app/startup.h"

#include <cstdio>
#include <cstdlib>
#include <optional>
#include <set>
#include <utility>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/backups.h"
#include "document/generate/generate_command.h"
#include "document/language.h"
#include "document/load.h"
#include "document/new_document.h"
#include "editing/folder_nodes.h"
#include "editing/split/part_commands.h"
#include "outline/file_names.h"
#include "outline/navigation.h"
#include "outline/node_setters.h"
#include "outline/outside_text.h"
#include "outline/panel_text.h"
#include "outline/setting_nodes.h"
#include "outline/trust.h"
#include "platform/browser.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/toolkit.h"
#include "settings/app_info.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/copy_origin.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "text/lines_of_nodes.h"
#include "text/memo_files.h"
#include "text/replace_dialog.h"

namespace {

struct Choice {
  std::string document;  // empty: a new one
  bool ends = false;
};

// What was asked for when the work of a crash came back in its place.
std::optional<CommandLine> postponed;

std::string NameOfBackup(const std::string& backup) {
  const auto origin = OriginOf(backup, ReadFile(backup).value_or(""));
  return origin ? origin->fileName : backup;
}

bool IsPostponed(const CommandLine& line, const std::string& named, const std::string& opened) {
  if (named.empty() || named == opened || !IsBackupFile(opened)) return false;
  return named != NameOfBackup(opened) || !line.others.empty();
}

Choice ChooseAfterCrash(const CommandLine& line, const std::string& backup, const std::string& named) {
  if (App().copy == 1 && IsPostponed(line, named, backup)) {
    const std::string name(FileNameOf(NameOfBackup(backup))), later = WithoutControls(FileNameOf(named));
    ShowMessageLang("正常終了していない可能性があるので自動ﾊﾞｯｸｱｯﾌﾟされた " + name + " を開きました",
                    "Opened the auto backup of " + name + " because of possible abnormal termination",
                    "\n" + later + Say(" は それを保存するか閉じると開きます", " opens when that is saved or closed"));
    return {backup};
  }
  if (App().copy == 1) {
    ShowMessageLang("正常終了していない可能性があるので自動ﾊﾞｯｸｱｯﾌﾟされたﾌｧｲﾙ(AutoBackup.pat)を開きました",
                    "Opened auto backuped file(AutoBackup.pat) because of possible abnormal termination");
    return {backup};
  }
  if (ConfirmYesNo("別の QZ として起動しますか?", "activate as other QZ?")) {
    App().copy = TakeInstanceNumber();  // the backup belongs to a copy that runs
    return {named};
  }
  if (ConfirmYesNo("正常終了していない可能性があるのですが自動ﾊﾞｯｸｱｯﾌﾟされたﾌｧｲﾙ(AutoBackup2.pat)を開きますか?",
                   "Open auto backuped file(AutoBackup2.pat) due to possible abnormal termination?")) {
    return {backup};
  }
  return {.ends = true};
}

bool IsReopened(const std::string& file) {
  if (!option::SaveFileNameOnExit || file.empty() || FileNameOf(file) == kNewFileName) return false;
  for (const char* own : {"Link.pat", "Link2.pat", "Memo.pat", "Memo2.pat"}) {
    if (file == TemplatePath(own)) return false;
  }
  return true;
}

// Copies that ran beside the one that ended last may have left theirs.
std::string OfferOtherBackup() {
  if (App().copy != 1 || !option::AutoBackUp) return {};
  for (int other = 1; other <= kMostBackups; ++other) {
    const std::string backup = AutoBackupPath(other);
    if (!FileExists(backup) || IsOld(backup)) continue;
    const std::string name(FileNameOf(backup));
    if (ConfirmYesNo("正常終了していない可能性があるのですが自動ﾊﾞｯｸｱｯﾌﾟされたﾌｧｲﾙ(" + name + ")を開きますか?",
                     "Open auto backuped file(" + name + ") due to possible abnormal termination?")) {
      return backup;
    }
    Retire(backup);  // one question is enough
  }
  return {};
}

// What came back is nowhere else yet; from now on it is this copy's own backup.
void TakeBackup(const std::string& backup) {
  Document& main = MainDocument();
  const CopyOrigin origin = OriginOf(backup, ReadFile(backup).value_or("")).value_or(CopyOrigin());
  const std::string_view folder = FolderOf(origin.fileName);
  const bool hadPlace = !folder.empty() && !(IsNewFileName(origin.fileName) && folder == TemplatesFolder());
  SetTreeFileName(main, hadPlace ? origin.fileName : CombinePath(DocumentsFolder(), kNewFileName));
  main.savedBytes = origin.knownBytes;
  main.hasFolder = origin.knownBytes != 0;
  ReadDocumentRole(main);
  main.SetModified();
  TakeOverBackup(backup, origin);
}

std::string NamedOutline(const CommandLine& line) {
  return line.mode != "/PV" && IsOutline(line.document) ? line.document : "";
}

Choice ChooseDocument(const CommandLine& line) {
  const std::string named = NamedOutline(line), backup = AutoBackupPath();
  if (option::AutoBackUp && IsLeftBehind(backup)) return ChooseAfterCrash(line, backup, named);
  if (const std::string other = OfferOtherBackup(); !other.empty()) return {other};
  if (!named.empty()) return {named};
  if (IsReopened(Settings.currentFile)) return {Settings.currentFile};
  if (option::OpenMemoOnStartUp) return {TemplatePath("Memo.pat")};
  if (option::OpenMemo2OnStartUp) return {TemplatePath("Memo2.pat")};
  if (option::OpenWordOnStartUp) return {TemplatePath("Word.pat")};
  return {};
}

// A document that does not exist yet begins empty, under its name.
bool Load(const CommandLine& line, const std::string& file) {
  Document& main = MainDocument();
  if (!FileExists(file)) {
    NewDocument(main, file);
    return true;
  }
  LoadTarget target{.index = line.index.value_or(-1), .name = line.findText};
  if (!line.index && line.viewPart.empty()) {
    for (const StoredEntry& recent : Lists.prevFiles.entries) {
      if (!EqualsNoCase(recent.key, file)) continue;
      target.index = recent.position;
      break;
    }
  }
  if (!LoadDocument(main, file, target)) return false;
  if (IsBackupFile(file) && !IsEarlierCopy(file)) TakeBackup(file);
  std::vector<std::string> others = line.others;
  std::erase_if(others, [](const std::string& other) {
    if (FileExists(other)) return false;
    ShowMessageLang(other + " は見つかりませんでした", other + " is not found");
    return true;
  });
  if (!others.empty()) {
    std::vector<std::string> names = {BaseNameOf(file)};
    main.origin.clear();  // a new document, as trusted as what goes into it
    NoteTakenIn(main, file);
    for (const std::string& other : others) {
      InsertPartFile(Place::LastChild, main.tree.Root(), other);
      names.push_back(BaseNameOf(other));
    }
    SetTreeFileName(main, NameOfMerged(main, FolderOf(file), names));
    const KeptElsewhere kept;  // in the files
    SetNodeText(main.tree.Root(), "");
    main.SetModified(false);
  }
  main.sourceLineOffset = line.offset.value_or(0);
  if (line.line) {
    if (Node* node = FindNodeForSourceLine(*line.line, main.tree.Root())) {
      main.tree.MakeVisible(node);
      main.tree.Select(node);
    }
  }
  return true;
}

// The source of the first part of the document that has one, in a panel beside its own.
void ShowPartSource() {
  const Tree& tree = MainDocument().tree;
  for (const Node* node = tree.Root()->Next(); node; node = node->Next()) {
    if (node->Level() >= 2 && ShowPartDeclarationSource(node)) return;
  }
  for (const Node* node = tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (ShowPartDeclarationSource(node)) return;
  }
}

// What came back there from the last time goes on beside the text that comes now, as long as there is room.
void MoveDraftAside(TabPage& draft) {
  if (!IsUnsaved(draft)) return;
  for (TabPage* room : {&Edit2Panel(), &Src2Panel()}) {
    if (IsUnsaved(*room)) continue;
    PutText(*room, draft.memo->Text(), draft);
    KeepDraft(*room);
    return PutText(draft, "");
  }
}

void ShowSource() {
  const Document& main = MainDocument();
  std::string file = GetSrcFileName(main);
  const std::string page = ChangeExtension(main.fileName, ".html");
  if (main.language == kText && !MainDocument().generatesSource && FileExists(page)) {
    file = page;
    if (option::UseInnerBrowser) WebPanel().url = page;  // shown when the user turns to it
  }
  if (!FileExists(file)) return;
  if (PageWithUnsaved(file) != &SrcPanel()) MoveDraftAside(SrcPanel());
  if (!IsUnsaved(SrcPanel())) ShowGeneratedSource(file);
  if (option::DispSrcInOtherPanel) ShowPartSource();
}

void FillSideTree(Document& document, const char* file) {
  const std::string path = TemplatePath(file);
  if (!FileExists(path)) return;
  document.language = kText;
  LoadDocument(document, path);
}

// What is no outline: pictures and sounds as parts of a new document, folders as trees, all else as texts.
void OpenOtherFile(const std::string& file) {
  Document& main = MainDocument();
  if (IsUrl(file)) {
    ActivatePage(WebPanel().name);
    WebPanel().browser->Navigate(file);
  } else if (FolderExists(file)) {
    AddPathToTree(main, main.tree.Root(), file, 1);
  } else if (!FileExists(file)) {
    ShowMessageLang(file + " は見つかりませんでした", file + " is not found");
  } else if (IsPictureOrMediaFileName(file) || IsMovFileName(file)) {
    main.language = kText;
    SetTreeFileName(main, CombinePath(FolderOf(file), kNewFileName));
    Node* part = CreateNode(Place::LastChild, main.tree.Root(), "_part ()", OutsideHead(FileNameOf(file)));
    main.tree.Expand(main.tree.Root());
    main.tree.Select(part);
  } else if (HasExtension(file, ".pdf")) {
    OpenWithDesktop(file);
  } else {
    if (!PageWithUnsaved(file)) MoveDraftAside(EditPanel());
    if (const TabPage* page = OpenFileInMemo(file, EditPanel())) page->memo->Focus();
  }
}

void FillSideTrees() {
  if (option::ShowLinkOnStartUp) FillSideTree(LinkDocument(), "Link.pat");
  if (option::OpenPlayListOnStartUp) {
    FillSideTree(WorkDocument(), "PlayList.pat");
  } else if (option::OpenPlayList2OnStartUp) {
    FillSideTree(WorkDocument(), "PlayList2.pat");
  } else if (option::GenCDPlayListOnStartUp) {
    RunItem("GenCDPlayList");
  }
}

// The document that this one is a part of is generated as well, by a copy that ends itself too. A circle of parts ends
// where it began.
bool GenerateParent(const Document& main) {
  const std::string parent = ParentToGenerate(main);
  const char* before = std::getenv("QZ_GENERATED");
  const std::string generated = (before ? before : "") + std::string("\n") + main.fileName + "\n";
  if (parent.empty() || Contains(generated, "\n" + parent + "\n")) return true;
  setenv("QZ_GENERATED", generated.c_str(), 1);
  if (Started().noteOnly) return StartAnotherCopy({"/S", parent});
  const ProcessResult result = RunProcess({.arguments = {ProgramPath(), "/S", parent}});
  std::fputs((result.output + result.errors).c_str(), stderr);
  if (result.status != 0 && result.errors.empty()) std::fprintf(stderr, "qz: %s: failed\n", parent.c_str());
  return result.status == 0;
}

// What the run can't do, a line each.
class Problems {
 public:
  // A name in an outline can hold what a terminal obeys.
  void Tell(const std::string& problem) {
    if (told_.insert(problem).second) std::fprintf(stderr, "qz: %s\n", WithoutControls(problem).c_str());
  }
  bool Any() const { return !told_.empty(); }

 private:
  std::set<std::string> told_;
};

void OpenWhenDone() {
  if (!MainDocument().Modified() && !Busy::WithAny()) OpenPostponed();
}

}  // namespace

bool OpenPostponed() {
  const std::optional<CommandLine> line = std::exchange(postponed, std::nullopt);
  // What the user has opened in place of that work stays.
  if (!line || !(MainDocument().isRecovered || IsUnnamed(MainDocument()))) return false;
  if (Load(*line, line->document)) ShowSource();
  UpdateWindowTitle();
  return true;
}

bool OpenStartDocument(const CommandLine& line) {
  if (!line.document.empty() && !IsOutline(line.document)) {
    OpenOtherFile(line.document);
    MainDocument().SetModified(false);  // it holds what its files hold
    return true;
  }
  const Choice choice = ChooseDocument(line);
  if (choice.ends) return false;
  if (IsPostponed(line, NamedOutline(line), choice.document)) {
    postponed = line;
    AfterEachCommand([](const Command&) {
      if (postponed) ui::Post(OpenWhenDone);
    });
  }
  const bool isLoaded = !choice.document.empty() && Load(postponed ? CommandLine() : line, choice.document);
  MainDocument().isRecovered = postponed.has_value();
  if (isLoaded && (!line.document.empty() || option::SaveFileNameOnExit)) ShowSource();
  FillSideTrees();
  ActivatePage("TextPanel");
  if (line.mode == "/PV" && !line.document.empty() && choice.document.empty()) OpenOtherFile(line.document);
  if (line.replaces) {
    MainDocument().tree.Select(MainDocument().tree.Root());
    OpenReplaceDialog(line.replaceFrom, line.replaceTo);
  }
  if (App().copy == 1 && option::UseStartupHome && !Settings.startupHome.empty()) RunItem("ToStartupHome");
  return true;
}

int RunBatch(const CommandLine& given) {
  Document& main = MainDocument();
  Problems problems;
  std::vector<std::string> files = given.others;
  if (!given.document.empty()) files.insert(files.begin(), given.document);
  if (files.empty()) problems.Tell(Say("ﾌｧｲﾙの指定がありません", "no document to work on"));
  std::erase_if(files, [&](const std::string& file) {
    const auto bytes = ReadFile(file);
    const std::string fault =
        !FileExists(file)          ? Say(" は見つかりませんでした", " is not found")
        : !IsOutlineFileName(file) ? Say(" はｱｳﾄﾗｲﾝではありません", " is no outline")
        : !bytes                   ? Say(" を読み込めません", " can't be read")
        : !HoldsOutline(TextFromFile(*bytes))
            ? Say(": ファイルのデータが正しくない可能性があります", ": data in file may not be correct")
            : "";
    if (!fault.empty()) problems.Tell(file + fault);
    return !fault.empty();
  });
  if (files.empty()) return 1;
  CommandLine line = given;
  line.document = files.front();
  line.others.assign(files.begin() + 1, files.end());

  const bool areAllThere = !problems.Any();
  const size_t before = Script().log.size();
  const int leftOut = LeftOut();
  const bool isLoaded = Load(line, line.document);
  bool good = isLoaded, isParentGood = true;
  if (isLoaded && line.mode == "/S") {
    good = GenerateSource(main);
    isParentGood = !good || GenerateParent(main);  // which says itself what it can't do
  } else if (isLoaded) {
    good = RunItem("ActivateViewerForJavaScript") || OpenWithDesktop(GetSrcFileName(main));
  }
  for (size_t i = before; i < Script().log.size(); ++i) {
    const std::string text = ReplaceAll(SplitAt(Script().log[i], " => ").before, "\\n", " ");
    problems.Tell((isLoaded ? "" : line.document + ": ") + text);
  }
  if (!good && !problems.Any()) problems.Tell(line.document + Say(": 失敗しました", ": failed"));
  return good && isParentGood && areAllThere && LeftOut() == leftOut ? 0 : 1;
}
