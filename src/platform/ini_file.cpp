#include "platform/ini_file.h"

#include <algorithm>
#include <charconv>

#include "base/encoding.h"
#include "base/text.h"
#include "platform/files.h"

namespace {

std::optional<std::string_view> SectionName(std::string_view line) {
  line = Trim(line);
  if (!line.starts_with('[') || !line.ends_with(']')) return std::nullopt;
  return Trim(line.substr(1, line.size() - 2));
}

// Editors of the system that these files come from may save them as UTF-16.
std::string ReadIniText(const std::string& path) {
  const std::string bytes = ReadFile(path).value_or("");
  std::string text;
  if (bytes.starts_with("\xFF\xFE") && DecodeAs(std::string_view(bytes).substr(2), "UTF-16LE", text)) {
    return ReplaceAll(text, "\r\n", "\n");
  }
  return TextFromFile(bytes);
}

std::string_view ValueOf(std::string_view line) { return Trim(SplitAt(line, "=").after); }

}  // namespace

IniFile::IniFile(std::string path, std::string section)
    : path_(std::move(path)), section_(std::move(section)), content_(Load()) {}

IniFile::Content IniFile::Load() const {
  Content content;
  const std::string text = ReadIniText(path_);
  size_t start = 0;
  // Keys above the first section name belong to ours too: a file that lost its first line still has its settings.
  bool inside = true;
  while (start < text.size()) {
    const size_t end = std::min(text.find('\n', start), text.size());
    const std::string_view line = std::string_view(text).substr(start, end - start);
    if (const auto name = SectionName(line)) {
      if (content.hasSection) break;
      inside = content.hasSection = EqualsNoCase(*name, section_);
    }
    std::string key;
    if (inside && !Trim(line).starts_with(';') && Contains(line, "=")) {
      key = LowerCase(Trim(SplitAt(line, "=").before));
      if (!key.empty() && !content.index.emplace(key, content.lines.size()).second) key.clear();
    }
    content.lines.push_back({std::move(key), std::string(line)});
    start = end + 1;
  }
  if (start < text.size()) content.rest = text.substr(start);
  // Blank lines part the section from the next one.
  while (content.hasSection && !content.lines.empty() && Trim(content.lines.back().text).empty()) {
    content.rest.insert(0, "\n");
    content.lines.pop_back();
  }
  return content;
}

void IniFile::Set(Content& content, std::string_view key, std::string_view value) const {
  if (!content.hasSection) {
    content.lines.push_back({"", "[" + section_ + "]"});
    content.hasSection = true;
  }
  // A value is one line.
  std::string text = std::string(key) + "=" + ReplaceAll(ReplaceAll(value, "\r", " "), "\n", " ");
  std::string lowerKey = LowerCase(key);
  const auto [found, isNew] = content.index.emplace(lowerKey, content.lines.size());
  if (isNew) {
    content.lines.push_back({std::move(lowerKey), std::move(text)});
  } else {
    content.lines[found->second].text = std::move(text);
  }
}

std::optional<std::string> IniFile::Read(std::string_view key) const {
  const auto found = content_.index.find(LowerCase(key));
  if (found == content_.index.end()) return std::nullopt;
  std::string_view value = ValueOf(content_.lines[found->second].text);
  if (value.size() > 1 && value.starts_with('"') && value.ends_with('"')) value = value.substr(1, value.size() - 2);
  return std::string(value);
}

std::string IniFile::ReadText(std::string_view key, std::string_view missing) const {
  return Read(key).value_or(std::string(missing));
}

int IniFile::ReadNumber(std::string_view key, int missing) const {
  const std::string value = ReadText(key);
  std::string_view digits = value;
  const bool negative = digits.starts_with('-');
  if (negative) digits.remove_prefix(1);
  const size_t prefix = digits.starts_with('$') ? 1 : StartsWithNoCase(digits, "0x") ? 2 : 0;
  if (prefix == 0) return ToNumber(value).value_or(missing);
  digits.remove_prefix(prefix);
  uint32_t number = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
  if (error != std::errc() || end != digits.data() + digits.size()) return missing;
  return static_cast<int32_t>(negative ? 0 - number : number);
}

bool IniFile::ReadFlag(std::string_view key, bool missing) const { return ReadNumber(key, missing) != 0; }

void IniFile::Write(std::string_view key, std::string_view value) {
  const auto found = content_.index.find(LowerCase(key));
  if (found != content_.index.end() && ValueOf(content_.lines[found->second].text) == Trim(value)) return;
  Set(content_, key, value);
  changed_.emplace_back(key);
}

void IniFile::Write(std::string_view key, int value) { Write(key, std::string_view(std::to_string(value))); }
void IniFile::Write(std::string_view key, bool value) { Write(key, std::string_view(value ? "1" : "0")); }

std::string IniFile::Save() {
  if (changed_.empty() && IsWritable(path_)) {
    TouchFile(path_);  // its date tells when the program ended
    return {};
  }
  Content now = Load();
  for (const std::string& key : changed_) {
    Set(now, key, ValueOf(content_.lines[content_.index.at(LowerCase(key))].text));
  }
  std::string text;
  for (const Line& line : now.lines) text.append(line.text).append("\n");
  text += now.rest;
  std::string error = WriteFile(path_, TextToFile(text));
  if (!error.empty()) return error;
  content_ = std::move(now);
  changed_.clear();
  return {};
}
