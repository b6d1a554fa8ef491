#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "outline/document.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/worker.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/settings.h"

namespace {

// What a test leaves in the settings and the trees is not there for the next one.
class FreshStart : public testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo&) override {
    for (Option* option : AllOptions()) *option = option->missing;
    Settings = {};
    Lists = {};
    Script() = {};
    SetJapaneseUI(false);
    for (size_t i = 0; i < Documents.size(); ++i) {
      Documents[i].language = languages_[i];
      Documents[i].tree.Clear();
      Documents[i].fileName.clear();
      Documents[i].origin.clear();
      Documents[i].takenIn.clear();
      Documents[i].role = {};
      Documents[i].SetModified(false);
    }
    for (const std::string& folder : {SettingsFolder(), TemplatesFolder()}) {
      std::error_code error;
      std::filesystem::remove_all(folder, error);
    }
  }

  const std::array<int, 3> languages_ = {MainDocument().language, WorkDocument().language, LinkDocument().language};
};

}  // namespace

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  // Another copy of the program would be another run of the tests.
  if (argc > 1) return 2;
  Started().noteOnly = true;
  // No test reads or writes the settings of the user who runs it.
  setenv("XDG_CONFIG_HOME", (TemporaryFolder() + "/config").c_str(), 1);
  setenv("XDG_DATA_HOME", (TemporaryFolder() + "/data").c_str(), 1);
  // The folders of the tests are no passing ones.
  MakeFolders(TemporaryFolder() + "/tmp");
  setenv("TMPDIR", (TemporaryFolder() + "/tmp").c_str(), 1);
  testing::UnitTest::GetInstance()->listeners().Append(new FreshStart);
  const int result = RUN_ALL_TESTS();
  WorkerRun::StopAll();
  return result;
}
