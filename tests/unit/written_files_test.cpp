#include "settings/written_files.h"

#include <gtest/gtest.h>

#include "base/text.h"
#include "platform/files.h"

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
