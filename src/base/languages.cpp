#include "base/languages.h"

#include <utility>

int GetLanguageOfExt(std::string_view extension, int missing) {
  constexpr std::pair<std::string_view, int> kOthers[] = {{".cc", kCPP},   {".cxx", kCPP},  {".hh", kCPPH},
                                                          {".hpp", kCPPH}, {".hxx", kCPPH}, {".pm", kPerl}};
  for (const auto& [other, code] : kOthers) {
    if (other == extension) return code;
  }
  for (int code = 0; code <= kLanguageCount; ++code) {
    const std::string_view entry = Languages[code].extension;
    const bool shortForm = entry.size() > 4 && extension.size() == 4 && entry.starts_with(extension);
    if (entry == extension || shortForm) return code == kWSH || code == kWSH2 ? kWSH3 : code;
  }
  return missing;
}

int LangCodeFromName(std::string_view name) {
  for (int code = 0; code <= kLanguageCount; ++code) {
    if (Languages[code].name == name) return code == kWSH ? kWSH3 : code;
  }
  return kNone;
}

std::optional<int> HasLanguageSuffix(std::string_view name) {
  if (name.ends_with("_Filter")) return kText;
  for (int code = 0; code <= kLanguageCount; ++code) {
    const std::string_view language = Languages[code].displayName;
    if (name.ends_with(language) && name.substr(0, name.size() - language.size()).ends_with('_')) return code;
  }
  return std::nullopt;
}
