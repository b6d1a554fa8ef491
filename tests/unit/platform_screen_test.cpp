#include <gtest/gtest.h>

#include <utility>

#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/image_size.h"
#include "platform/screen.h"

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
