#include "srcgen/output_files.h"

#include <langinfo.h>

#include "base/encoding.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_tests.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/messages.h"

std::string CharsetOf(const Document& document, std::string_view text) {
  if (const Node* setting = FindChild(document.tree.Root(), IsCharsetNode)) {
    if (const std::string name = GetNodeHeadText(setting); !name.empty() && name != "default") return name;
  }
  static const Regex kDeclaration("(charset|coding)[ ]*[:=]?[ ]*[\"']?[-_A-Za-z0-9]+", Case::Ignore);
  const std::string_view start = text.substr(0, 1000);
  if (const RegexMatch match = kDeclaration.Find(start); match && !IsCOrCppLanguage(document.language)) {
    const std::string_view declaration = match.In(start);
    const size_t name = declaration.find_last_of(" :=\"'") + 1;
    std::string bytes;
    if (name > 0 && EncodeAs("a", std::string(declaration.substr(name)), bytes))
      return std::string(declaration.substr(name));
  }
  return nl_langinfo(CODESET);
}

std::string WriteEncodedFile(const std::string& path, std::string_view text, const std::string& charset) {
  const std::string lines = text.starts_with("#!") ? std::string(text) : ReplaceAll(text, "\n", "\r\n");
  std::string bytes;
  if (!EncodeAs(lines, charset, bytes)) bytes = lines;
  return WriteFile(path, bytes);
}

bool WriteSource(const Document& document, const std::string& path, std::string_view text) {
  const std::string failure = WriteEncodedFile(path, text, CharsetOf(document, text));
  if (failure.empty()) return true;
  ShowWarning(Say(path + " に書き込めません: " + failure, "Can't write " + path + ": " + failure));
  return false;
}

std::string ConvertFileToUtf8(const std::string& path) {
  const std::optional<std::string> bytes = ReadFile(path);
  return bytes ? WriteEncodedFile(path, TextFromFile(*bytes), "UTF-8") : path;
}

std::string SaveMemoAsUtf8(const Memo& memo, const std::string& path) {
  return WriteEncodedFile(path, memo.Text(), "UTF-8");
}
