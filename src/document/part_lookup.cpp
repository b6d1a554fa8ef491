#include "document/part_lookup.h"

#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/linked_files.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "platform/files.h"
#include "platform/messages.h"

namespace {

constexpr auto npos = std::string_view::npos;

bool RefersToFile(const Node* node) {
  constexpr std::string_view kNames[] = {"#include", "a",     "_ccomment", "_cbcomment",
                                         "_comment", "frame", "script",    "?xml-stylesheet"};
  const std::string name = LowerCase(node->rec.name);
  return std::find(std::begin(kNames), std::end(kNames), name) != std::end(kNames) || IsPartOrTextNode(node);
}

// "lib.pat" and, of a part that tells where it belongs, "main.pat func".
std::string NamedPart(const Node* node, bool requireExisting) {
  if (std::string file = GetReferencedPartFile(node, requireExisting); !file.empty()) return file;
  if (!IsPartOrTextNode(node) && !IsCommentNode(node)) return {};
  std::string name = GetNodeHeadText(node);
  if (const size_t end = name.find(".pat"); end != npos) name.resize(end + 4);
  if (ExtensionOf(name).empty()) return {};
  const std::string file = ResolveBeside(DocumentOf(node), ChangeExtension(name, ".pat"));
  return requireExisting && !FileExists(file) ? "" : file;
}

std::string_view WithoutBrackets(std::string_view name) {
  return name.size() > 2 && name.ends_with("[]") ? name.substr(0, name.size() - 2) : name;
}

bool HoldsUnderscore(std::string_view name) { return PosCharOutsideQuotes('_', name) != npos; }

std::string ClassNameOf(const Node* node) {
  const Node* enclosing = GetEnclosingClassNode(node);
  return enclosing ? std::string(SplitAt(enclosing->rec.name, "_continued").before) : std::string();
}

// The outlines of a folder. An earlier version of the document, "calc1.pat" beside "calc12.pat", is no part of it.
class PartFiles {
 public:
  PartFiles(std::string folder, std::string_view documentName)
      : folder_(std::move(folder)), documentName_(LowerCase(documentName)) {}
  std::string Find(std::string_view wanted) const {
    if (EqualsNoCase(wanted, documentName_)) return {};
    const std::string file = FindInFolder(folder_, std::string(wanted) + ".pat");
    return FileExists(file) ? file : "";
  }
  std::string FindOther(std::string_view wanted) const {
    return IsEarlierVersion(LowerCase(wanted)) ? "" : Find(wanted);
  }

 private:
  bool IsEarlierVersion(std::string_view name) const {
    const size_t digits = documentName_.size() - documentName_.find_last_not_of("0123456789") - 1;
    for (size_t cut = 0; cut <= std::min<size_t>(digits, 2) && cut < documentName_.size(); ++cut) {
      if (name == std::string_view(documentName_).substr(0, documentName_.size() - cut)) return true;
    }
    return false;
  }

  std::string folder_, documentName_;
};

}  // namespace

std::string FindPartFileOfNode(const Node* node, bool requireExisting) {
  if (RefersToFile(node)) return NamedPart(node, requireExisting);

  const Document& document = DocumentOf(node);
  const std::string folder(FolderOf(PlaceOf(document)));
  const std::string documentName = GetDocumentBaseName(document);
  const PartFiles files(folder, documentName);
  const bool isFunction = IsFuncOrVirtualNode(node);

  if (!node->rec.Unqualified()) {
    const std::string qualifier(WithoutBrackets(node->rec.Qualifier()));
    std::string file = isFunction ? files.Find(qualifier + "_" + std::string(node->rec.Member())) : "";
    return file.empty() ? files.FindOther(qualifier) : file;
  }

  const std::string name(WithoutBrackets(node->rec.name));
  if (!HoldsUnderscore(node->rec.name)) {
    const std::string className = ClassNameOf(node);
    if (isFunction && !className.empty()) {
      if (std::string file = files.Find(className + "_" + name); !file.empty()) return file;
    }
    const std::string head = GetNodeHeadText(node);
    if (node->Level() == 1 && (isFunction || (IsClassNode(node) && (head == "record" || head == "struct")))) {
      if (std::string file = files.Find(documentName + "_" + name); !file.empty()) return file;
    }
  }
  if (name.find('\\') != npos) {
    const std::string file = ResolveFile(folder, name + ".pat");
    if (FileExists(file)) return file;
  }
  return files.FindOther(name);
}

std::string GetPartFileName(const Node* node) {
  if (std::string file = FindPartFileOfNode(node, false); !file.empty()) return file;
  const Node* parent = node->Parent();
  std::string name(node->rec.Qualifier());
  if (node->rec.Unqualified() && IsClassNode(parent) && IsFuncOrVirtualNode(node) && !HoldsUnderscore(name)) {
    name = std::string(SplitAt(parent->rec.name, "_continued").before) + "_" + name;
  }
  return CombinePath(FolderOf(PlaceOf(DocumentOf(node))), name + ".pat");
}

std::optional<std::string> ReadPartFileText(const std::string& file, bool whole) {
  const std::optional<std::string> bytes = ReadFile(file);
  if (!bytes) {
    ShowMessageLang("選択しなおして下さい", "Please re-select");
    return std::nullopt;
  }
  const std::string text = TextOfFile(file, *bytes);
  if (whole) return text;
  std::string result;
  const std::string ownHeader = ChangeExtension(FileNameOf(file), ".h");
  // Read as the document that it is: what follows an empty or a shallower line belongs to it as well.
  Tree part;
  ParseTreeFile(part, text);
  size_t number = 0;
  for (const std::string& line : Lines(WriteTreeText(part.Root()))) {
    ++number;
    if (number == 1) continue;
    if (number == 2 && Contains(line, "_comment ()") && Contains(line, ".pat")) continue;
    if (number == 3 && Contains(line, "#include ()") && Contains(line, ownHeader)) continue;
    result.append(line).append("\n");
  }
  return result;
}
