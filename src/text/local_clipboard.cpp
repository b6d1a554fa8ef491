#include "text/local_clipboard.h"

#include "base/at_start.h"
#include "base/encoding.h"
#include "platform/files.h"
#include "settings/own_files.h"
#include "settings/settings_store.h"

namespace {

std::string FileName() { return TemplatePath("_LocalCopy"); }

const AtStart keeps{[] {
  AfterLoadingSettings([] { LocalClipboard() = TextFromFile(ReadFile(FileName()).value_or("")); });
  BeforeSavingSettings([] {
    const std::string bytes = TextToFile(LocalClipboard());
    if (bytes != ReadFile(FileName()).value_or("")) WriteFile(FileName(), bytes);
  });
}};

}  // namespace

std::string& LocalClipboard() {
  static std::string text;
  return text;
}
