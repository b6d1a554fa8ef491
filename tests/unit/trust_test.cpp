#include "outline/trust.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "base/text.h"
#include "document/generate/generate_command.h"
#include "document/load.h"
#include "document/new_document.h"
#include "editing/drag.h"
#include "platform/dialogs.h"
#include "platform/files.h"

// What an outline in /home/me/play wants, and what becomes of it.
TEST(Trust, DecidesByThisTable) {
  enum Fact : uint8_t { None = 0, Trusted = 1, Shared = 2, Obeyed = 4, Foreign = 8, Programs = 16, Others = 32 };
  const std::string folder = "/home/me/play";
  const struct {
    Deed deed;
    const char* target;
    int facts;
    Verdict verdict;
  } cases[] = {
      {Deed::Read, "/home/me/play/a.c", None, Verdict::Yes},
      {Deed::Read, "/home/me/play/a.c", Foreign, Verdict::Yes},
      {Deed::Read, "/home/me/play/lib/a.c", None, Verdict::Yes},
      {Deed::Read, "/home/me/play/lib/a.c", Shared, Verdict::Ask},
      {Deed::Read, "/home/me/play/.env", None, Verdict::Ask},
      {Deed::Read, "/home/me/play/.git/config", None, Verdict::Ask},
      {Deed::Read, "/home/me/playful/a.c", None, Verdict::Ask},
      {Deed::Read, "/home/me/a.c", None, Verdict::Ask},
      {Deed::Write, "/home/me/play/a.c", None, Verdict::Yes},
      {Deed::Write, "/home/me/play/a.c", Shared, Verdict::Yes},
      {Deed::Write, "/home/me/play/a.c", Foreign, Verdict::Ask},
      {Deed::Write, "/home/me/play/a.c", Obeyed, Verdict::Ask},
      {Deed::Write, "/home/me/play/clone/a.c", Others, Verdict::Ask},
      {Deed::Write, "/home/me/play/lib/a.c", Shared, Verdict::Ask},
      {Deed::Write, "/home/me/src/a.c", None, Verdict::Ask},
      {Deed::Run, "make.py", None, Verdict::Ask},
      {Deed::Run, "make.py", Trusted, Verdict::Yes},
      {Deed::Write, "/etc/a.c", Trusted | Obeyed | Foreign, Verdict::Yes},
      {Deed::Read, "/home/me/.config/qz/a", Trusted | Obeyed | Programs, Verdict::Yes},
      {Deed::Write, "/home/me/.config/qz/a", Trusted | Obeyed | Programs, Verdict::Never},
  };
  for (const auto& [deed, target, facts, verdict] : cases) {
    const Wish wish{.deed = deed,
                    .folder = folder,
                    .target = target,
                    .isTrusted = (facts & Trusted) != 0,
                    .isShared = (facts & Shared) != 0,
                    .isObeyed = (facts & Obeyed) != 0,
                    .isForeign = (facts & Foreign) != 0,
                    .isOthers = (facts & Others) != 0,
                    .isPrograms = (facts & Programs) != 0};
    EXPECT_EQ(Judge(wish), verdict) << target << " " << facts;
  }
}

// Each of these outlines wants one thing that it may not have without a yes.
TEST(Trust, IsAskedForBeforeAnythingLeavesTheFolder) {
  const std::string path = std::getenv("PATH");
  int number = 0;
  const struct {
    const char *nodes, *wish;
  } cases[] = {
      {"\t_part () // ../new.js\n\t\tx ()\n", "write TOP/new.js"},
      {"\t_part () // sub\\..\\..\\new.js\n\t\tx ()\n", "write TOP/new.js"},
      {"\t_part () // link/new.js\n\t\tx ()\n", "write TOP/mine/new.js"},
      {"\t_part () // .git/hooks/pre-commit.js\n\t\tx ()\n", "write TOP/theirs/.git/hooks/pre-commit.js"},
      {"\t_part () // bin/ls.js\n\t\tx ()\n", "write TOP/theirs/bin/ls.js"},
      {"\t_part () // mine.js\n\t\tx ()\n", "replace TOP/theirs/mine.js"},
      {"\t_part () // empty.js\n\t\tx ()\n", "replace TOP/theirs/empty.js"},
      {"\t_part () // clone/src/new.js\n\t\tx ()\n", "write TOP/theirs/clone/src/new.js"},
      {"\t_part () // trusted/new.js\n\t\tx ()\n", "write TOP/theirs/trusted/new.js"},
      {"\t_copy () // ../mine/new.txt\n", "write TOP/mine/new.txt"},
      {"\t_part () // ../mine/lib.pat\n", "read TOP/mine/lib.pat"},
      {"\t_part () // link/lib.pat\n", "read TOP/mine/lib.pat"},
      {"\t_part () // .hidden.pat\n", "read TOP/theirs/.hidden.pat"},
      {"\t_postscript () // ./Evil_Perl\n", "run Evil_Perl.pl"},
      {"\t_script () // ./Evil_Perl \x1b[2J\n", "run Evil_Perl.pl"},
  };
  for (const auto& [nodes, wish] : cases) {
    const std::string top = TemporaryFolder() + "-" + std::to_string(++number), folder = top + "/theirs";
    setenv("PATH", (path + ":" + folder + "/bin").c_str(), 1);
    ASSERT_TRUE(MakeFolders(folder) && MakeFolders(top + "/mine"));
    std::filesystem::create_directory_symlink(top + "/mine", folder + "/link");
    WriteFile(folder + "/mine.js", "mine");
    WriteFile(folder + "/empty.js", "");
    ASSERT_TRUE(MakeFolders(folder + "/clone/.git"));
    WriteFile(SettingsFolder() + "/trusted", folder + "/trusted\n");
    WriteFile(folder + "/Evil_Perl.pl", "open F, '>../ran';");
    WriteFile(top + "/mine/lib.pat", "root ()\n\tsecret () // int\n");
    WriteFile(folder + "/.hidden.pat", "root ()\n\tsecret () // int\n");
    WriteFile(folder + "/a.pat", "root () // %% File: a.c\n" + std::string(nodes) + "\tmain () // int\n");
    Script() = {.on = true};  // a question that nobody answers gets a no
    ASSERT_TRUE(LoadDocument(MainDocument(), folder + "/a.pat"));
    EXPECT_TRUE(GenerateSource(MainDocument())) << nodes;
    const std::string question = Join({Script().log.begin(), Script().log.end()}, "\n");
    EXPECT_EQ(ReplaceAll(question, top, "TOP"),
              "a.pat wants to " + std::string(wish) +
                  ".\\nTrust the outlines in TOP/theirs?\\nTrusted outlines can do whatever you can. => no");
    EXPECT_EQ(ListFolder(top).size() + ListFolder(top + "/mine").size(), 3U) << nodes;
    EXPECT_EQ(ReadFile(folder + "/mine.js"), "mine");
    for (const char* kept : {"/.git", "/bin", "/clone/src", "/trusted"}) EXPECT_FALSE(FolderExists(folder + kept));
    const std::string source = ReadFile(folder + "/a.c").value_or("");
    EXPECT_TRUE(Contains(source, "int main()") && !Contains(source, "secret")) << source;
    std::filesystem::remove_all(top);
  }
  setenv("PATH", path.c_str(), 1);
}

// A yes is one to the project, and what comes from elsewhere stays a stranger's wherever it is saved.
TEST(Trust, BelongsToFoldersAndWhatTheUserBegan) {
  const std::string top = TemporaryFolder() + "-project";
  std::filesystem::remove_all(top);
  for (const char* folder : {"/design/deep", "/.git", "/clone/.git", "/beside"}) ASSERT_TRUE(MakeFolders(top + folder));
  const auto isTrusted = [&](const std::string& file) {
    return IsTrusted({.fileName = top + file, .origin = top + file});
  };
  DocumentFile own{.fileName = top + "/clone/own.pat"}, theirs{.fileName = "/x.pat", .origin = "/x.pat"};
  EXPECT_TRUE(IsTrusted(own));
  PassTrust(own, own.fileName);
  EXPECT_TRUE(isTrusted("/clone/own.pat"));
  EXPECT_FALSE(isTrusted("/clone/other.pat"));
  PassTrust(theirs, own.fileName);  // it was saved over the other one
  EXPECT_FALSE(isTrusted("/clone/own.pat"));

  Script() = {.on = true, .answers = {"no", "yes"}};
  const DocumentFile first{.fileName = top + "/design/a.pat", .origin = top + "/design/a.pat"};
  EXPECT_FALSE(MayRun(first, "make"));
  EXPECT_FALSE(MayRun(first, "make"));  // the same command doesn't ask again
  EXPECT_EQ(Script().log.size(), 1U);
  const DocumentFile second{.fileName = top + "/clone/b.pat", .origin = top + "/clone/b.pat"};
  EXPECT_TRUE(MayRun(second, "make"));
  EXPECT_TRUE(isTrusted("/clone/c.pat"));
  EXPECT_FALSE(isTrusted("/design/deep/a.pat"));
  WriteFile(SettingsFolder() + "/trusted", top + "\n");
  EXPECT_TRUE(isTrusted("/design/deep/a.pat"));
  EXPECT_FALSE(isTrusted("/clone/c.pat"));  // a clone is asked about by itself

  // What came with the program and what the user keeps for it is his. A backup is as trusted as what it is a copy of.
  for (const std::string& own : {TemplatesFolder() + "/Any.pat", ShippedDataFolder() + "/../examples/guess.pat"}) {
    EXPECT_TRUE(IsTrusted({.fileName = own, .origin = own})) << own;
  }
  const std::string backup = TemplatesFolder() + "/AutoBackup.pat";
  EXPECT_FALSE(IsTrusted({.fileName = backup, .origin = backup}));

  // A link is a matter of both of its ends.
  std::filesystem::create_symlink(top + "/clone/c.pat", top + "/design/link.pat");
  EXPECT_FALSE(isTrusted("/design/link.pat"));
  std::filesystem::create_symlink(top + "/design/a.pat", top + "/clone/link.pat");
  EXPECT_FALSE(isTrusted("/clone/link.pat"));

  // Where nothing can be kept, a yes holds for this run.
  const std::string record = SettingsFolder() + "/trusted";
  ASSERT_TRUE(DeleteFile(record) && MakeFolders(record));
  Script() = {.on = true, .answers = {"yes"}};
  EXPECT_TRUE(MayRun(second, "make"));
  EXPECT_TRUE(MayRun(second, "make again"));
  std::filesystem::remove(record);
  std::filesystem::remove_all(top);
}

// Whoever drags a stranger's nodes into his own tree is asked about them.
TEST(Trust, IsThatOfTheNodesThatAreDraggedIn) {
  const std::string theirs = TemporaryFolder() + "-theirs.pat";
  WriteFile(theirs, "root ()\n\t_postscript () // ./Evil_Perl\n");
  NewDocument(MainDocument(), "/own.pat");
  ASSERT_TRUE(LoadDocument(WorkDocument(), theirs));
  StartNodeDrag(WorkDocument(), WorkDocument().tree.At(1));
  EXPECT_TRUE(IsTrusted(MainDocument()));
  DropNodes({.row = MainDocument().tree.Root()});
  EXPECT_EQ(MainDocument().tree.Count(), 2U);
  EXPECT_FALSE(IsTrusted(MainDocument()));
  DeleteFile(theirs);
}

// Below the folder for temporary files one thing lies beside the other, apart from what somebody checked out there.
TEST(Trust, GoesNoFurtherThanOneOutlineAmongTemporaryFiles) {
  const std::string top = PlaceOfTemporaryFiles();
  const auto run = [&](const std::string& file) { return MayRun({.fileName = top + file, .origin = top + file}, "x"); };
  for (const char* folder : {"/mail/sub", "/clone/.git", "/clone/src"}) ASSERT_TRUE(MakeFolders(top + folder));
  for (const char* answer : {"yes", "no", "no", "yes"}) Script().answers.emplace_back(answer);
  Script().on = true;
  WriteFile(top + "/mail/a.pat", "root ()");
  EXPECT_TRUE(run("/mail/a.pat"));
  EXPECT_FALSE(run("/mail/b.pat"));
  EXPECT_FALSE(run("/mail/sub/a.pat"));
  EXPECT_TRUE(run("/clone/src/a.pat"));
  EXPECT_TRUE(run("/clone/b.pat"));
  EXPECT_EQ(Script().log.size(), 4U);
}

// Compilers write under names of their own, which may be links that came with the source.
TEST(Trust, IsAskedForWhereLinksLeadWhatAProgramWrites) {
  const std::string top = TemporaryFolder() + "-links", folder = top + "/theirs";
  const struct {
    const char* link;
    bool isAsked;
  } cases[] = {{"/Doc.class", true},    {"/pkg/Helper.class", true}, {"/p.o", true},       {"/doc", true},
               {"/pod2htmi.tmp", true}, {"/README", false},          {"/notes.txt", false}};
  for (const auto& [link, isAsked] : cases) {
    ASSERT_TRUE(MakeFolders(folder + "/pkg"));
    std::filesystem::create_symlink(top + "/mine", folder + link);
    const DocumentFile theirs{.fileName = folder + "/doc.pat", .origin = folder + "/doc.pat"};
    Script() = {.on = true};
    EXPECT_EQ(MayFill(theirs, folder, folder + "/doc.c"), !isAsked) << link;
    EXPECT_FALSE(MayFill(theirs, folder)) << link;
    EXPECT_TRUE(MayFill({.fileName = folder + "/own.pat"}, folder)) << link;
    std::filesystem::remove_all(top);
  }
}
