#include "document/backups.h"
#include "document/save.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>

#include "base/paths.h"
#include "document/data_file.h"
#include "document/revision_header.h"
#include "document/save_as.h"
#include "document/text_panel.h"
#include "document_fixture.h"
#include "outline/node_setters.h"
#include "outline/setting_nodes.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/settings_store.h"

namespace {

bool knowsCapitals = true;

}  // namespace

// In place of the system's: for many disks "A.txt" and "a.txt" are one file.
extern "C" int unlink(const char* path) noexcept {
  const int result = static_cast<int>(syscall(SYS_unlinkat, AT_FDCWD, path, 0));
  if (knowsCapitals) return result;
  const std::string other = FindInFolder(std::string(FolderOf(path)), FileNameOf(path));
  if (!other.empty()) syscall(SYS_unlinkat, AT_FDCWD, other.c_str(), 0);
  return result;
}

namespace {

constexpr std::string_view kHeading = " CRLF Date            Author        number of nodes CRLF ";

std::string Header(std::string_view file, std::string_view entries) {
  return "File: " + std::string(file) + std::string(kHeading) + std::string(entries);
}

}  // namespace

using SavedDocument = DocumentTest;

TEST_F(SavedDocument, KeepsItsBytesAndStampsItsHeader) {
  const std::string old = Header("a.c", "2005/3/7        Ada           1") + " CRLF  CRLF hello\n\tmain () // x %% y\n";
  Open("root () //  %% " + old);
  EXPECT_EQ(document_.language, kC);
  EXPECT_FALSE(document_.Modified());
  ASSERT_TRUE(SaveDocument());
  EXPECT_EQ(Get("a.pat"), "root () //  %% " + old);

  CreateNode(Place::LastChild, tree_.Root(), "count (in)", "int");
  for (int i = 0; i < 3; ++i) {
    document_.SetModified();
    ASSERT_TRUE(SaveDocument());
  }
  EXPECT_EQ(Get("a.pat"), "root () //  %% " +
                              Header("a.c", "2026/3/7        me            2 CRLF 2005/3/7        Ada           1") +
                              " CRLF  CRLF hello\n\tmain () // x %% y\n\tcount (in) // int\n");
  EXPECT_FALSE(document_.Modified());
  EXPECT_EQ(Lists.prevFiles.Current(), Path("a.pat"));
}

TEST_F(SavedDocument, HasOneHeader) {
  const std::string old = "2020/1/2        Ada           1 CRLF 2019/1/2        Bob           1";
  const std::string now = "2026/3/7        me            1";
  const struct {
    std::string body, saved;
  } rows[] = {
      {"File: a.c", Header("a.c", now)},
      {"File: a.c CRLF about it", Header("a.c", now + " CRLF  CRLF about it")},
      {"about it CRLF File: a.c", Header("a.c", now + " CRLF  CRLF about it")},
      {"about it CRLF  CRLF " + Header("a.c", old) + " CRLF  CRLF more",
       Header("a.c", now + " CRLF " + old + " CRLF  CRLF about it CRLF  CRLF more")},
      {"File: is a word CRLF b", Header("a.txt (HTML) (Clear)", now + " CRLF  CRLF File: is a word CRLF b")},
  };
  for (const auto& [body, saved] : rows) {
    Open("root () //  %% " + body + "\n\tx ()\n");
    for (int i = 0; i < 2; ++i) {
      document_.SetModified();
      ASSERT_TRUE(SaveDocument());
      EXPECT_EQ(Get("a.pat"), "root () //  %% " + saved + "\n\tx ()\n") << body;
    }
  }
}

TEST_F(SavedDocument, KeepsTheCharacterSetOfItsFile) {
  const std::string header = "root () //  %% File: a.txt (HTML)\r\n";
  // Japanese in code page 932, a byte that it does not define, a name with a backslash as second byte.
  const std::string old = header + "\t\x93\xfa\x96\x7b () // \xa0 \x95\x5c %% \xb1\xb2\xb3\r\n";
  ASSERT_EQ(WriteFile(Path("a.pat"), old), "");
  ASSERT_TRUE(LoadDocument(document_, Path("a.pat")));
  EXPECT_EQ(tree_.At(1)->rec.name, "日本");
  ASSERT_TRUE(SaveTreeToFile(document_, Path("b.pat")));
  EXPECT_EQ(ReadFile(Path("b.pat")), old);

  tree_.At(1)->text = "한국어 😀";
  ASSERT_TRUE(SaveTreeToFile(document_, Path("b.pat")));
  ASSERT_TRUE(LoadDocument(document_, Path("b.pat")));
  EXPECT_EQ(tree_.At(1)->text, "한국어 😀");
}

TEST_F(SavedDocument, HoldsAnyDepthAndLength) {
  std::string text = "root ()\n";
  for (int level = 1; level <= 2000; ++level) text += Repeat("\t", level) + "x ()\n";
  text += "\ty () // " + Repeat("long ", 400'000) + "end\n";
  Open(text);
  EXPECT_EQ(tree_.Count(), 2002u);
  ASSERT_TRUE(SaveTreeToFile(document_, Path("b.pat")));
  EXPECT_TRUE(Get("b.pat") == text);
}

TEST(RevisionHeader, IsStamped) {
  struct Row {
    std::string body;
    HeaderStamp stamp;
    std::string stamped;
  };
  const std::string old = "2026/3/6        Ada           1", today = "2026/3/7        Ada           2";
  const Row rows[] = {
      // Nothing changed.
      {Header("a.c", old), {"File: a.c", today, false}, Header("a.c", old)},
      // The same day replaces its entry, a new one adds to it.
      {Header("a.c", today + "0 CRLF x"), {"File: a.c", today, true}, Header("a.c", today + " CRLF x")},
      {Header("a.c", old + " CRLF  CRLF x"),
       {"File: a.c", today, true},
       Header("a.c", today + " CRLF " + old + " CRLF  CRLF x")},
      {Header("a.c", old), {"", today, true}, Header("a.c", today + " CRLF " + old)},
      // Another name.
      {Header("a.c", old),
       {"File: b.c (C++)", today, false},
       Header("b.c (C++)", today + " CRLF " + today + " (a->b) CRLF " + old)},
      {Header("a.java", old), {"File: b.java", today, false, false}, Header("b.java", today)},
      {Header("NewFile.c", old + " CRLF x"), {"File: b.c", today, true}, Header("b.c", today + " CRLF x")},
      {Header("a.c", old), {"File: a.h", today, false}, Header("a.h", today)},
  };
  for (const Row& row : rows) EXPECT_EQ(StampHeader(row.body, row.stamp), row.stamped) << row.body;
  EXPECT_EQ(StampHeader("hello", {}), std::nullopt);
  EXPECT_EQ(StampHeader("File: a.c", {}), std::nullopt);
}

TEST_F(SavedDocument, PadsTheAuthorByWidth) {
  for (const auto& [author, entry] : {std::pair{"123456789012ab", "2026/3/7        123456789012ab 0"},
                                      {"123456789012a", "2026/3/7        123456789012a 0"},
                                      {"山田太郎", "2026/3/7        山田太郎      0"}}) {
    MainDocument().settings.author = author;
    EXPECT_EQ(GetRevisionEntry(document_), entry);
  }
}

TEST_F(SavedDocument, StaysWholeWhenItsWritingFails) {
  Open("root ()\n\ta () // old\n");
  const std::string before = Get("a.pat");
  tree_.At(1)->text = "new";
  document_.SetModified();
  FullDisks() = {Path("a.pat")};
  EXPECT_FALSE(SaveDocument());
  EXPECT_TRUE(document_.Modified());
  EXPECT_EQ(Get("a.pat"), before);
  EXPECT_EQ(Script().log.size(), 1u);

  FullDisks() = {Path("b.pat")};
  const std::string rootText = tree_.Root()->text;
  AnswerWith({Path("b.pat")});
  EXPECT_FALSE(SaveTreeAs(document_));
  EXPECT_EQ(document_.fileName, Path("a.pat"));
  EXPECT_EQ(tree_.Root()->text, rootText);
  FullDisks().clear();
  EXPECT_TRUE(SaveDocument());
  EXPECT_NE(Get("a.pat").find("new"), std::string::npos);
}

// Whatever the moment, the file holds one of the versions from its first line to its last.
TEST_F(SavedDocument, StaysWholeWhenTheProgramIsKilled) {
  for (int i = 0; i < 300; ++i) CreateNode(Place::LastChild, tree_.Root(), "node ()", "old");
  SetTreeFileName(document_, Path("a.pat"));
  ASSERT_TRUE(SaveDocument());
  for (int round = 0; round < 25; ++round) {
    int started[2];
    ASSERT_EQ(pipe(started), 0);
    const pid_t child = fork();
    if (child == 0) {
      for (char version = 'a';; version = version == 'z' ? 'a' : version + 1) {
        for (Node* node = tree_.At(1); node; node = node->NextSibling()) node->text = version;
        document_.SetModified();
        if (write(started[1], &version, 1) != 1) _exit(1);
        SaveDocument();
      }
    }
    char version;
    for (int saves = 0; saves <= round % 3; ++saves) ASSERT_EQ(read(started[0], &version, 1), 1);
    for (std::atomic<int> spin = 0; spin < round * 20'000; ++spin) continue;
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    close(started[0]);
    close(started[1]);

    const std::vector<std::string> lines = Lines(Get("a.pat"));
    ASSERT_EQ(lines.size(), 301u);
    for (size_t i = 2; i < lines.size(); ++i) ASSERT_EQ(lines[i], lines[1]);
    ASSERT_TRUE(LoadDocument(document_, Path("a.pat")));
  }
}

TEST_F(SavedDocument, KeepsOlderCopiesWhenAsked) {
  Open("root ()\n\t_backup2 ()\n\ta ()\n");
  const std::string first = Get("a.pat");
  Put("own.txt", "own");
  ASSERT_EQ(symlink(Path("own.txt").c_str(), Path("a.bak").c_str()), 0);
  for (const char* text : {"1", "2", "3"}) {
    tree_.At(2)->text = text;
    document_.SetModified();
    ASSERT_TRUE(SaveDocument());
    EXPECT_NE(Get("a.bk2"), "own") << "no link was read";
  }
  EXPECT_NE(Get("a.bak").find("a () // 2"), std::string::npos);
  EXPECT_NE(Get("a.bk2").find("a () // 1"), std::string::npos);
  EXPECT_EQ(Get("own.txt"), "own");
  FullDisks() = {Path("a.bak")};
  EXPECT_FALSE(SaveDocument());
  FullDisks() = {Path("a.pat")};
  for (int i = 0; i < 3; ++i) EXPECT_FALSE(SaveDocument());
  EXPECT_NE(Get("a.bk2").find("a () // 2"), std::string::npos);
}

TEST_F(SavedDocument, RenamesFilesAlsoWhereNoCapitalsAreKnown) {
  Put("Photo.txt", "photo");
  Put("photo.txt", "other");
  Open("root ()\n\tx () // photo.txt %% Photo.txt\n");
  Command command;
  command.variant = "rename";
  option::DoOverWrite = true;
  knowsCapitals = false;
  FindCommand("CopyFilesNamedByNodes")(command);
  knowsCapitals = true;
  option::DoOverWrite = false;
  EXPECT_EQ(Get("photo.txt"), "photo");
  EXPECT_EQ(Get("Photo.txt"), "(no file)");
}

// What is written in the background is there.
static void BackUpAndWait() {
  AutoBackupTree();
  EXPECT_EQ(FinishBackups(), "");
}

TEST_F(SavedDocument, IsBackedUpBesideItself) {
  const std::string backup = AutoBackupPath();
  DeleteFile(backup);
  BackUpAndWait();  // nobody's work
  EXPECT_FALSE(FileExists(backup));
  CreateNode(Place::LastChild, tree_.Root(), "never saved ()");
  BackUpAndWait();
  EXPECT_EQ(ReadFile(backup), "root ()\r\n\tnever saved ()\r\n");
  // Whose it is comes back with it.
  ASSERT_TRUE(LoadDocument(document_, backup));
  EXPECT_TRUE(IsTrusted(document_));
  document_.origin = "/theirs.pat";
  document_.SetModified();
  BackUpAndWait();
  ASSERT_TRUE(LoadDocument(document_, backup));
  EXPECT_FALSE(IsTrusted(document_));
  Open("root ()\n\ta ()\n");
  document_.SetModified();
  BackUpAndWait();
  EXPECT_EQ(ReadFile(backup), "root ()\r\n\ta ()\r\n");
  EXPECT_TRUE(document_.Modified());
}

TEST_F(SavedDocument, IsNoCopyBecauseAStrangerSaysSo) {
  Put("NewFile.pat", "root ()\n\ta ()\n");
  NoteOrigin(Path("NewFile.pat"), Get("NewFile.pat"), {.fileName = Path("precious.pat")});
  ASSERT_TRUE(LoadDocument(document_, Path("NewFile.pat")));
  EXPECT_EQ(OriginOf(document_).fileName, Path("NewFile.pat"));
}

// At the end of a session all windows back up their work and save the settings at once.
TEST_F(SavedDocument, IsOfferedAgainWhileOthersSaveTheSettings) {
  static bool isEnding = false;
  BeforeSavingSettings([] {
    if (isEnding) WriteFile(AutoBackupPath(1), "root ()\r\n\tof another window ()\r\n");
  });
  LoadSettings();
  SaveSettingsForOthers();
  isEnding = true;
  SaveSettingsForOthers();
  isEnding = false;
  EXPECT_TRUE(IsLeftBehind(AutoBackupPath(1)));
  SaveSettingsForOthers();
  EXPECT_TRUE(IsLeftBehind(AutoBackupPath(1)));
}

TEST_F(SavedDocument, TakesAnotherName) {
  Open("root ()\n\ta ()\n");
  AnswerWith({Path("b.txt")});
  EXPECT_TRUE(SaveTreeAs(document_));
  EXPECT_EQ(document_.fileName, Path("b.pat"));
  EXPECT_EQ(Lists.prevEditFiles.Current(), Path("b.txt"));
  // Another outline is in the way of the name that will really be written.
  Put("c.pat", "root ()\n");
  AnswerWith({Path("c.txt"), "no"});
  EXPECT_FALSE(SaveTreeAs(document_));
  EXPECT_EQ(Get("c.pat"), "root ()\n");
  AnswerWith({"cancel"});
  EXPECT_FALSE(SaveTreeAs(document_));
  EXPECT_EQ(document_.fileName, Path("b.pat"));
}

TEST_F(SavedDocument, HasItsRecordsBesideIt) {
  EXPECT_EQ(GetDataFileName("X.PAT"), "X.qzp");
  EXPECT_EQ(GetDataFileName("notes.txt"), "notes.qzd");
  EXPECT_EQ(GetDataFileName("page.html"), "page..qzd");

  Open("root ()\n\tmain ()\n\t\tx (out)\n");
  document_.language = kC;
  tree_.ExpandAll(tree_.Root());
  for (Node* node = tree_.Root(); node; node = node->Next()) node->rec.keywordCode = kNoKeyword;
  const std::string bytes = DataFileBytes(tree_);
  const char expected[] =
      "\x0a\0\0\0\x03\0\0\0"
      "\x05\0\0\0\0\xff\xff\xff\xff\x01\x04\0\0\0\x04root\0\x04\0\0\0\x04root\0\0\0\0\0\0\0\x01\0\xff\xff\xff\xff\xff"
      "\xff\xff\xff\x01"
      "\x05\0\0\0\0\xff\xff\xff\xff\x01\x04\0\0\0\x04main\0\x04\0\0\0\x04main\0\0\0\0\0\0\0\x01\0\xff\xff\xff\xff\xff"
      "\xff\xff\xff\x01"
      "\x01\0\0\0\0\xff\xff\xff\xff\x01\x01\0\0\0\x01x\0\x01\0\0\0\x01x\0\0\0\0\0\0\0\0\0\xff\xff\xff\xff\xff\xff\xff"
      "\xff\x01";
  EXPECT_EQ(bytes, std::string(expected, sizeof expected - 1));

  // They bring back what a title does not say, and nothing when they belong to something else.
  tree_.At(1)->rec.srcFirstLine = 7;
  tree_.At(1)->awaits = Awaits::Lines;
  const std::string records = DataFileBytes(tree_);
  tree_.At(1)->rec.srcFirstLine = -1;
  tree_.At(1)->awaits = Awaits::Nothing;
  tree_.At(1)->expanded = false;
  EXPECT_TRUE(ReadDataFile(tree_, records));
  EXPECT_EQ(tree_.At(1)->rec.srcFirstLine, 7);
  EXPECT_EQ(tree_.At(1)->awaits, Awaits::Lines);
  EXPECT_TRUE(tree_.At(1)->expanded);
  EXPECT_EQ(records.substr(60, 4), "\xff\xff\xff\xff");  // what others expect there
  std::string fromOthers = records;                      // who leave any letters behind names
  fromOthers[74] = '\x01', fromOthers[84] = 'n';
  EXPECT_TRUE(ReadDataFile(tree_, fromOthers));
  EXPECT_EQ(tree_.At(1)->awaits, Awaits::Nothing);
  std::string longName = records;
  longName[17 + 1] = '\x7f';
  for (const std::string& wrong :
       {records.substr(0, 100), longName, std::string("\x0a\0\0\0\x09\0\0\0", 8), std::string()}) {
    EXPECT_FALSE(ReadDataFile(tree_, wrong));
  }
  SetNodeTitle(tree_.At(1), "mine ()");
  EXPECT_FALSE(ReadDataFile(tree_, records));
  for (const std::string_view name : {"日", "3 €, "}) {
    SetNodeTitle(tree_.At(1), Repeat(name, 200) + " ()");  // of which a record holds the beginning
    EXPECT_TRUE(ReadDataFile(tree_, DataFileBytes(tree_)));
  }
  SetNodeTitle(tree_.At(1), "Küche ()");  // others write it into their sources as it stands there
  const std::string western = DataFileBytes(tree_,
                                            "root ()\n\tK\xFC"
                                            "che ()\n");
  EXPECT_NE(western.find("\x05K\xFC"
                         "che"),
            western.npos);
  EXPECT_TRUE(ReadDataFile(tree_, western));

  // What was typed behind lines whose rows are gone begins anew, and damaged lines are none.
  const std::vector<LineAsTyped> lines = {{.text = "go();"}};
  document_.typed = {{.lines = lines}, {.block = tree_.Root(), .goesOn = true, .next = tree_.At(1), .lines = lines}};
  std::string typed = DataFileBytes(tree_);
  EXPECT_TRUE(ReadDataFile(tree_, typed));
  ASSERT_EQ(document_.typed.size(), 1u);
  EXPECT_FALSE(document_.typed[0].goesOn);
  const std::string besideFile = DataFileBytes(tree_, "the outline");
  document_.savedBytes = HashOf("the outline");
  EXPECT_TRUE(ReadDataFile(tree_, besideFile));
  EXPECT_EQ(document_.typed.size(), 1u);
  document_.savedBytes = HashOf("an older one");  // which came back with its date
  EXPECT_TRUE(ReadDataFile(tree_, besideFile));
  EXPECT_TRUE(document_.typed.empty());
  EXPECT_TRUE(ReadDataFile(tree_, typed));
  EXPECT_EQ(document_.typed.size(), 1u);
  typed[typed.find("go();")] = '\5';
  EXPECT_TRUE(ReadDataFile(tree_, typed));
  EXPECT_TRUE(document_.typed.empty());
}

TEST(TextPanel, GivesItsLinesToTheNode) {
  struct Row {
    std::string_view head, panel, text;
  };
  const Row rows[] = {
      {"h", "\n\na\n\nb\n\n", "h %% a CRLF  CRLF b"},
      {"h", "", "h"},
      {"h", "\n", "h"},
      {"", "", ""},
      {"", "x", "%% x"},
      {"", "  \nx", "%%    CRLF x"},
  };
  for (const Row& row : rows) EXPECT_EQ(TextFromPanel(row.head, row.panel), row.text);
}
