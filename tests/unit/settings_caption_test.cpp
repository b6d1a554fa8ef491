#include "settings/caption.h"

#include <gtest/gtest.h>

#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "platform/window.h"
#include "settings/busy.h"
#include "settings/option.h"

TEST(Caption, ShowsProgressAndThenTheDocument) {
  SetJapaneseUI(false);
  const Window window("Viewer", "");
  const ProgressBar bar("ProgressBar1");
  Caption().document = [](std::string& caption, std::string& title) { caption = title = "doc/c"; };
  Progress progress{
      .done = 1, .count = 3, .japanese = "", .english = "Copying... ", .file = "/a/b.txt", .reading = false};

  option::ShowProgressBar = true;
  {
    const Busy busy(Reason::Moving);
    ShowProgress(progress);
    EXPECT_EQ(window.Text(), "Copying... 33% -> b.txt");
    EXPECT_EQ(bar.Position(), 33);
    progress.file = "http://x/y";
    ShowProgress(progress);  // the bar has not moved on
    EXPECT_EQ(window.Text(), "Copying... 33% -> b.txt");
    option::ShowProgressBar = false;
    ShowProgress(progress);
    EXPECT_EQ(window.Text(), "Copying... 33% -> http://x/y");
    ShowProgress({.done = 5, .japanese = "", .english = "Sorting... "});
    EXPECT_EQ(window.Text(), "Sorting... ");
    UpdateWindowTitle();
    EXPECT_EQ(window.Text(), "Sorting... ");
  }
  EXPECT_EQ(window.Text(), "doc/c");

  Caption().showsNodeName = true;
  Caption().nodeName = [] { return std::string("main"); };
  Caption().nodeNameSuffix = " [show node name/read only]";
  ShowTitleMessage("", "saved");
  EXPECT_EQ(window.Text(), "main [show node name/read only]");
}
