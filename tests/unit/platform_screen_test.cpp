#include <gtest/gtest.h>
#include <unistd.h>

#include <utility>

#include "own_screen.h"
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
  if (!FindProgram("Xvfb")) GTEST_SKIP() << "Xvfb is not installed";
  if (HasRunOnOwnScreen("Screen.SeesWhatOthersDraw")) return;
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
