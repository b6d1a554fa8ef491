#include "settings/log.h"

#include "base/encoding.h"
#include "base/text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "settings/app_info.h"
#include "settings/option.h"

void AppendLogEntry(std::string_view message) {
  if (!option::RecordLog || App().copy != 1) return;
  const DateTime now = Now();
  std::string entry = "\t";
  entry.append(message).append(" () //  %% ").append(FormatDate(now, "yyyy/mm/dd"));
  if (now.hour || now.minute || now.second) entry.append(" ").append(FormatDate(now, "hh:nn:ss"));
  entry += '\n';

  const std::string folder = TemplatesFolder();
  const std::string path = folder + "/Log.pat";
  if (!FileExists(path)) {
    MakeFolders(folder);
    WriteFile(path, TextToFile("root ()\n" + entry));
  } else if (IsAscii(entry)) {
    AppendToFile(path, TextToFile(entry));
  } else if (const auto bytes = ReadFile(path)) {
    // The whole file must stay in one encoding.
    WriteFile(path, TextToFile(TextFromFile(*bytes) + entry));
  }
}
