#include "outline/written_files.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/text.h"
#include "document/generate/generate_command.h"
#include "document_fixture.h"
#include "outline/trust.h"
#include "platform/messages.h"
#include "settings/busy.h"

TEST(WrittenFiles, KeepTheirDateWhileTheyStayTheSame) {
  const Document document;
  const std::string file = TemporaryFile("written", ".c");
  EXPECT_TRUE(WriteGenerated(document, file, "int a;\n"));
  MakeOld(file);
  EXPECT_TRUE(WriteGenerated(document, file, "int a;\n"));
  EXPECT_TRUE(IsOld(file));
  EXPECT_TRUE(WriteGenerated(document, file, "int b;\n"));
  EXPECT_FALSE(IsOld(file));
  EXPECT_EQ(ReadFile(file), "int b;\n");
}

TEST(WrittenFiles, AreForgottenWhenTheyAreGone) {
  const Document document;
  const std::string kept = TemporaryFile("kept", ".c"), gone = TemporaryFile("gone", ".c");
  const std::string record = SettingsFolder() + "/written", away = TemporaryFolder() + "/stick/away.c";
  NoteWritten(document, gone);
  NoteWritten(document, away);
  WriteFile(kept, "a");
  NoteWritten(document, kept);
  EXPECT_TRUE(Contains(*ReadFile(record), gone));
  AppendToFile(record, "1 /another/copy/wrote/this\n");  // so that it is read again
  EXPECT_TRUE(IsGenerated(kept));
  EXPECT_TRUE(Contains(*ReadFile(record), kept));
  EXPECT_FALSE(Contains(*ReadFile(record), gone));
  EXPECT_TRUE(Contains(*ReadFile(record), away)) << "its folder is gone as well, and may be on a stick";
}

// Whatever is written beside a target can be a link that came with the outline.
TEST(WrittenFiles, FollowNoLinkOutOfTheFolderUnasked) {
  Script().on = true;  // a question that nobody answers gets a no
  const std::string folder = TemporaryFolder() + "-doc", outside = folder + "2";
  ASSERT_TRUE(MakeFolders(folder) && MakeFolders(outside));
  const DocumentFile own, document{.fileName = folder + "/doc.pat", .origin = folder + "/doc.pat"};
  const std::string other = outside + "/own.txt", file = folder + "/doc.svg";
  WriteFile(other, "own");
  for (const char* link : {"/doc.c", "/doc.svg.bak", "/doc.svgz"}) {
    std::filesystem::remove(folder + link);
    std::filesystem::create_symlink(other, folder + link);
  }
  EXPECT_FALSE(WriteGenerated(document, folder + "/doc.c", "int a;\n"));
  EXPECT_FALSE(WriteBesideForeign(document, folder + "/doc.svgz", "packed"));
  WriteFile(file, "drawn by hand");
  EXPECT_FALSE(WriteBesideForeign(document, file, "<svg/>"));
  EXPECT_TRUE(WriteBesideForeign(own, file, "<svg/>"));
  EXPECT_EQ(ReadFile(folder + "/doc.svg.bak2"), "drawn by hand");
  std::filesystem::create_symlink(outside + "/nothing yet", folder + "/free.txt");
  EXPECT_FALSE(ConfirmOverwrite(folder + "/free.txt"));  // a name that was chosen in a dialog
  EXPECT_EQ(ReadFile(other), "own");
  // A name with a line break would write a line of its own into the record.
  const uint64_t hash = HashOf("own");
  EXPECT_TRUE(WriteGenerated(document, folder + "/a\n" + std::to_string(hash) + " " + other, "x", true));
  AppendToFile(SettingsFolder() + "/written", "1 /another/copy/wrote/this\n");  // so that it is read again
  EXPECT_FALSE(IsGenerated(other));
  std::filesystem::remove_all(folder);
  std::filesystem::remove_all(outside);
}

class BatchRun : public DocumentTest {};
TEST_F(BatchRun, LeavesOutWhatNobodyMayReplaceAndWritesTheOthers) {
  const std::string own = SettingsFolder() + "/own.c";
  WriteFile(own, "own");
  std::filesystem::create_symlink(own, Path("a.c"));
  Open("root () // %% File: a.c\n\t_part () // in.js\n\t\tx ()\n\tmain () // int\n");
  const Busy busy(Reason::Batch);
  const int before = LeftOut();
  EXPECT_FALSE(GenerateSource(document_));
  EXPECT_EQ(LeftOut(), before + 1);
  EXPECT_EQ(ReadFile(own), "own");
  EXPECT_EQ(Get("in.js"), "x();\n");
}

// Somebody's own copy beside a file is no copy of the file.
TEST_F(BatchRun, KeepsWhatSomebodyWroteBesideCopiesOfHisOwn) {
  const Busy busy(Reason::Batch);
  Put("a.c", "by hand");
  Put("a.c.bak", "older");
  EXPECT_TRUE(WriteGenerated(document_, Path("a.c"), "one"));
  EXPECT_EQ(Get("a.c.bak") + " " + Get("a.c.bak2"), "older by hand");
  DeleteFile(SettingsFolder() + "/written");  // a fresh home
  Put("a.c", "mended");
  EXPECT_TRUE(WriteGenerated(document_, Path("a.c"), "two"));
  EXPECT_EQ(Get("a.c.bak3"), "mended");
}

// Another branch has older sources of ours, with the line ends that it likes, or none.
TEST_F(BatchRun, KnowsWhatACheckoutBringsBack) {
  const Busy busy(Reason::Batch);
  ASSERT_TRUE(MakeFolders(Path(".git")));
  const std::string file = Path("a.c");
  for (const char* text : {"one\r\n", "two\r\n", "three\r\n"}) EXPECT_TRUE(WriteGenerated(document_, file, text));
  WriteFile(file, "one\n");
  EXPECT_TRUE(WriteGenerated(document_, file, "four\r\n"));
  DeleteFile(file);
  AppendToFile(SettingsFolder() + "/written", "1 /another/copy/wrote/this\n");  // so that it is read again
  EXPECT_FALSE(IsGenerated(file));
  WriteFile(file, "two\r\n");
  EXPECT_TRUE(WriteGenerated(document_, file, "five\r\n"));
  EXPECT_FALSE(FileExists(file + ".bak"));
}

// Builds in a fresh home know nothing of what they wrote before.
TEST_F(BatchRun, KeepsTheFirstTextThatItReplaces) {
  const Busy busy(Reason::Batch);
  Put("a.c", "by hand");
  for (const char* text : {"one", "two", "three"}) {
    EXPECT_TRUE(WriteGenerated(document_, Path("a.c"), text));
    DeleteFile(SettingsFolder() + "/written");
  }
  EXPECT_EQ(Get("a.c") + Get("a.c.bak") + Get("a.c.bak2"), "threeby hand(no file)");
  // Where the record says what was written, whatever somebody changed is kept as well.
  EXPECT_TRUE(WriteGenerated(document_, Path("a.c"), "four"));
  Put("a.c", "mended");
  EXPECT_TRUE(WriteGenerated(document_, Path("a.c"), "five"));
  EXPECT_EQ(Get("a.c.bak2"), "mended");
}
