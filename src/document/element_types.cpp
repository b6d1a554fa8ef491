#include "document/element_types.h"

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/node_text.h"
#include "outline/outline_text.h"
#include "platform/files.h"

namespace {

// Of an outline that is only read: its nodes have no records.
std::string_view NameOf(const Node* node) { return SplitAt(node->title, " (").before; }

const Node* FindDocumentType(const Document& document) {
  const Node* node = document.tree.Root()->Next();
  while (node && !EqualsNoCase(NameOf(node), "!doctype")) node = node->Next();
  return node;
}

// "book SYSTEM "book.dtd"", and of a public one the address behind its name.
std::string SystemIdOf(const Node* type) {
  const std::string head = HeadOfText(type->text);
  const size_t end = head.rfind('"'), start = end == head.npos || end == 0 ? head.npos : head.rfind('"', end - 1);
  return start == head.npos ? std::string()
                            : std::string(Trim(std::string_view(head).substr(start + 1, end - start - 1)));
}

// The outline of a DTD can't be its own; that one's stands in "book#dtd.pat".
std::string OutlineOfDtd(const Document& document, const std::string& id) {
  const std::string name(FileNameOf(id));
  if (name.empty()) return {};
  const std::string outline = ChangeExtension(name, ".pat"), folder(FolderOf(MainDocument().fileName));
  const bool isItself = EqualsNoCase(outline, FileNameOf(document.fileName));
  return ResolveFile(folder, isItself ? BaseNameOf(name) + "#dtd.pat" : outline);
}

// "(title, (chapter | part)+)" names three elements.
std::vector<std::string> NamesInModel(std::string_view model) {
  constexpr std::string_view kBetween = " \t(),|?;+%*";
  std::vector<std::string> names;
  while (true) {
    const size_t start = model.find_first_not_of(kBetween);
    if (start == model.npos) return names;
    const size_t end = model.find_first_of(kBetween, start);
    if (end == model.npos) return names;  // "EMPTY" and "ANY" are no names
    if (model[start] != '#') names.emplace_back(model.substr(start, end - start));
    model.remove_prefix(end);
  }
}

void ReadDeclaration(const Node* node, const std::string& element, ElementType& type) {
  const bool isElement = EqualsNoCase(NameOf(node), "!element");
  if (!isElement && !EqualsNoCase(NameOf(node), "!attlist")) return;
  const std::string head = HeadOfText(node->text);
  const TextPair parts = SplitAt(head, " ");
  if (parts.before != element) return;
  const std::string body = parts.found ? std::string() : BodyOfText(node->text);
  const std::string_view rest = TrimLeft(parts.found ? parts.after : std::string_view(body));
  if (isElement) {
    if (type.elements.empty()) type.elements = NamesInModel(rest);
  } else if (node->HasChildren()) {
    for (const Node* child = node->FirstChild(); child; child = child->NextSibling()) {
      type.attributes.emplace_back(NameOf(child));
    }
  } else if (!rest.empty()) {
    type.attributes.emplace_back(SplitAt(rest, " ").before);
  }
}

}  // namespace

ElementType FindElementType(const Document& document, const std::string& element) {
  ElementType type;
  const Node* declarations = FindDocumentType(document);
  if (!declarations) return type;
  Tree outline(document.tree.OwnDocument());
  const std::string file = OutlineOfDtd(document, SystemIdOf(declarations));
  if (!file.empty() && FileExists(file)) {
    ParseTreeFile(outline, TextFromFile(ReadFile(file).value_or("")));
    declarations = outline.Root();
  }
  for (const Node* node = declarations->FirstChild(); node; node = node->NextSibling()) {
    ReadDeclaration(node, element, type);
  }
  return type;
}
