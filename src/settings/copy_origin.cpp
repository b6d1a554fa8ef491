#include "settings/copy_origin.h"

#include "base/text.h"
#include "platform/files.h"

namespace {
std::string NoteBeside(const std::string& copy) { return copy + ".file"; }
}  // namespace

void NoteOrigin(const std::string& copy, std::string_view bytes, const CopyOrigin& origin) {
  const std::string known = std::to_string(origin.knownBytes) + " " + WithoutControls(origin.madeFrom);
  const std::string note = std::to_string(HashOf(bytes)) + "\n" + known + "\n" + origin.fileName;
  if (ReadFile(NoteBeside(copy)) != note) WriteFile(NoteBeside(copy), note);
}

std::optional<CopyOrigin> OriginOf(const std::string& copy, std::string_view bytes) {
  const std::string note = ReadFile(NoteBeside(copy)).value_or("");
  const TextPair hash = SplitAt(note, "\n"), known = SplitAt(hash.after, "\n");
  if (hash.before != std::to_string(HashOf(bytes))) return std::nullopt;
  const TextPair from = SplitAt(known.before, " ");
  return CopyOrigin{std::string(known.after), std::strtoull(std::string(from.before).c_str(), nullptr, 10),
                    std::string(from.found ? from.after : known.after)};
}

bool WasSavedSince(const CopyOrigin& origin) {
  const std::optional<std::string> bytes = ReadFile(origin.fileName);
  return bytes && HashOf(*bytes) != origin.knownBytes;
}
