#include "srcgen/output_files.h"

#include <langinfo.h>

#include "base/encoding.h"
#include "base/text.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/written_files.h"

std::string CharsetOf(const Document& document, std::string_view text) {
  if (const Node* setting = FindChild(document.tree.Root(), IsCharsetNode)) {
    if (const std::string name = GetNodeHeadText(setting); !name.empty() && name != "default") return name;
  }
  if (const std::string name(DeclaredCharset(text)); !name.empty() && !IsCOrCppLanguage(document.language)) {
    std::string bytes;
    if (EncodeAs("a", name, bytes)) return name;
  }
  if ((IsXmlLanguage | IsVrmlLanguage)(document.language)) return "UTF-8";  // what a data file has that doesn't say
  return nl_langinfo(CODESET);
}

namespace {
std::string EncodedFile(std::string_view text, const std::string& charset) {
  std::string lines = text.starts_with("#!") ? std::string(text) : ReplaceAll(text, "\n", "\r\n");
  std::string bytes;
  if (EncodeAs(lines, charset, bytes)) return bytes;
  if (const std::string_view declared = DeclaredCharset(lines); EqualsNoCase(declared, charset)) {
    lines.replace(static_cast<size_t>(declared.data() - lines.data()), declared.size(), "utf-8");
  }
  return lines;
}
}  // namespace

bool WriteSource(const Document& document, const std::string& path, std::string_view text) {
  const std::string bytes = EncodedFile(text, CharsetOf(document, text));
  if (!WriteGenerated(document.fileName, path, bytes)) return false;
  if (text.starts_with("#!")) MakeExecutable(path);
  return true;
}
