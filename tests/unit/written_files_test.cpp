#include "settings/written_files.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/text.h"
#include "document/generate/generate_command.h"
#include "document_fixture.h"
#include "settings/busy.h"
#include "settings/permissions.h"

TEST(WrittenFiles, KeepTheirDateWhileTheyStayTheSame) {
  const std::string file = TemporaryFile("written", ".c");
  EXPECT_TRUE(WriteGenerated(file, file, "int a;\n"));
  MakeOld(file);
  EXPECT_TRUE(WriteGenerated(file, file, "int a;\n"));
  EXPECT_TRUE(IsOld(file));
  EXPECT_TRUE(WriteGenerated(file, file, "int b;\n"));
  EXPECT_FALSE(IsOld(file));
  EXPECT_EQ(ReadFile(file), "int b;\n");
}

TEST(WrittenFiles, AreForgottenWhenTheyAreGone) {
  const std::string kept = TemporaryFile("kept", ".c"), gone = TemporaryFile("gone", ".c");
  const std::string record = SettingsFolder() + "/written";
  NoteWritten(gone, "");
  WriteFile(kept, "a");
  NoteWritten(kept, "a");
  EXPECT_TRUE(Contains(*ReadFile(record), gone));
  AppendToFile(record, "1 /another/copy/wrote/this\n");  // so that it is read again
  EXPECT_TRUE(IsGenerated(kept));
  EXPECT_TRUE(Contains(*ReadFile(record), kept));
  EXPECT_FALSE(Contains(*ReadFile(record), gone));
}

// Whatever is written beside a target can be a link that came with the outline.
TEST(WrittenFiles, FollowNoLinkOutOfTheFolderUnasked) {
  Script().on = true;  // a question that nobody answers gets a no
  const std::string folder = TemporaryFolder() + "-doc", outside = folder + "2";
  ASSERT_TRUE(MakeFolders(folder) && MakeFolders(outside));
  const std::string document = folder + "/doc.pat", other = outside + "/own.txt", file = folder + "/doc.svg";
  WriteFile(other, "own");
  for (const char* link : {"/doc.c", "/doc.svg.bak", "/doc.svgz"}) {
    std::filesystem::remove(folder + link);
    std::filesystem::create_symlink(other, folder + link);
  }
  EXPECT_FALSE(WriteGenerated(document, folder + "/doc.c", "int a;\n"));
  EXPECT_FALSE(WriteBesideForeign(document, folder + "/doc.svgz", "packed"));
  WriteFile(file, "drawn by hand");
  EXPECT_TRUE(WriteBesideForeign(document, file, "<svg/>"));
  EXPECT_EQ(ReadFile(folder + "/doc.svg.bak2"), "drawn by hand");
  EXPECT_EQ(ReadFile(other), "own");
  // A name with a line break would write a line of its own into the record.
  const uint64_t hash = HashOf("own");
  WriteGenerated(document, folder + "/a\n" + std::to_string(hash) + " " + other, "x");
  AppendToFile(SettingsFolder() + "/written", "1 /another/copy/wrote/this\n");  // so that it is read again
  EXPECT_FALSE(IsGenerated(other));
  std::filesystem::remove_all(folder);
  std::filesystem::remove_all(outside);
}

class BatchRun : public DocumentTest {};
TEST_F(BatchRun, LeavesOutASourceThatNobodyAllowedAndWritesTheOthers) {
  const std::string other = TemporaryFolder() + "-own.c";
  WriteFile(other, "own");
  std::filesystem::create_symlink(other, Path("a.c"));
  Open("root () // %% File: a.c\n\t_part () // in.js\n\t\tx ()\n\tmain () // int\n");
  const Busy busy(Reason::Batch);
  GenerateSource(document_);
  EXPECT_TRUE(HasLeftOut());
  EXPECT_EQ(ReadFile(other), "own");
  EXPECT_EQ(Get("in.js"), "x();\n");
  DeleteFile(other);
}
