#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <utility>

#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/image_size.h"
#include "platform/process.h"
#include "platform/screen.h"
#include "platform/simple_controls.h"
#include "platform/window.h"

TEST(Screen, GivesWhatIsDragged) {
  const std::string file = TemporaryFolder() + "/part.png";
  PretendedScreen() = QZ_SOURCE_DIR "/docs/window.png";
  Script().on = true;
  const auto size = [&](const std::string& answer) {
    Script().answers = {answer};
    const auto part = CaptureDraggedArea(file) ? GetImageFileSize(file) : std::nullopt;
    return part ? std::pair(part->width, part->height) : std::pair(0, 0);
  };
  EXPECT_EQ(size("10,20,110,70"), std::pair(100, 50));
  EXPECT_EQ(size("110,70,10,20"), std::pair(100, 50)) << "from either corner";
  EXPECT_EQ(size("5,5,5,5"), std::pair(1, 1)) << "a click";
  EXPECT_EQ(size("cancel"), std::pair(0, 0));
  ASSERT_TRUE(CaptureFrontWindow(file));
  EXPECT_EQ(GetImageFileSize(file)->width, GetImageFileSize(PretendedScreen())->width);
  PretendedScreen().clear();
  Script().on = false;
}

// On a screen of its own, and so in a process of its own, with a window that is all red.
TEST(Screen, SeesWhatOthersDraw) {
  if (!std::getenv("QZ_OWN_SCREEN")) {
    if (!FindProgram("Xvfb")) GTEST_SKIP() << "Xvfb is not installed";
    // The screen's number is complete with its line, and the screen must outlast whoever looks at it first.
    constexpr const char* kScript = R"(mkfifo "$1"
Xvfb -displayfd 3 -noreset -screen 0 400x300x24 3> "$1" &
read -r number < "$1" || exit 9
env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX DISPLAY=:$number QT_QPA_PLATFORM=xcb QZ_OWN_SCREEN=1 "$2" --gtest_filter="$3"
status=$?
kill $!
exit $status)";
    const ProcessResult run = RunProcess(
        {{"sh", "-c", kScript, "sh", TemporaryFolder() + "/display", ProgramPath(), "Screen.SeesWhatOthersDraw"}});
    EXPECT_EQ(run.status, 0) << run.output;
    return;
  }
  Window window("Viewer", "red");
  Panel panel("Panel1", 0xFF0000);
  SetParent(panel, window);
  window.SetBounds({0, 0, 400, 300});
  panel.SetBounds({0, 0, 400, 300});
  window.Show();
  const std::string file = TemporaryFolder() + "/screen.png";
  std::optional<Colour> pixel;
  for (int i = 0; i < 500 && pixel != 0xFF0000; ++i) {
    ProcessEvents();
    usleep(10000);
    ASSERT_TRUE(CaptureFrontWindow(file));
    pixel = FirstPixelOf(file);
  }
  EXPECT_EQ(pixel, 0xFF0000u);
  EXPECT_EQ(GetImageFileSize(file)->width, 400);
}
