#include "entry/rows/verbatim.h"

#include <utility>
#include <vector>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/derived_class.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/written_source.h"

static std::string SourceOf(const Node* row) { return DecodeLineBreaks(GetNodeBodyText(row)); }

Node* KeepVerbatim(LinePlace at, std::string_view text) {
  return CreateNode(at.place, at.anchor, kVerbatimTitle, std::string(kHeadBodySeparator).append(text));
}

void BecomeVerbatim(Node* node, std::string_view text, const Node* firstLine) {
  while (node->HasChildren() && node->FirstChild() != firstLine) EraseNode(node->FirstChild());
  SetRow(node, {std::string(kVerbatimTitle), JoinText({}, EncodeLineBreaks(text))});
}

bool OpensVerbatim(const Node* node, int language) {
  return HoldsSourceLines(node) && OpensBlock(TokensOf(SourceOf(node), language).code, language);
}

void EndVerbatim(Node* block, std::string_view line) {
  const int language = GetNodeLanguage(block);
  const bool isPlain = line == EndOfBlock(TokensOf(SourceOf(block), language).code, language);
  SetNodeHead(block, isPlain ? "" : EncodeLineBreaks(line));
}

// "a: 1" below an object writes an item of it only while the object has a row that says it is one, and a query below a
// procedure its ";". Before that row becomes a line of source, each item becomes the line that it has written until
// now.
void KeepElements(Node* list) {
  const int language = GetNodeLanguage(list);
  const bool isConstant = IsJavaLanguage(language) && IsLeafNode(list);  // whose methods only its row declares
  if (language != kSQL && !isConstant && !HoldsNames(list)) return;
  std::vector<std::pair<Node*, std::string>> written;
  for (Node* child = list->FirstChild(); child; child = child->NextSibling())
    written.emplace_back(child, Trim(WrittenBy(child, child)));
  for (const auto& [element, text] : written) BecomeVerbatim(element, text);
}

void MakeVerbatim(Node* block) {
  const int language = GetNodeLanguage(block);
  KeepElements(block);
  std::vector<std::pair<Node*, std::string>> heads;
  // An "else" without its "if" may stand behind a parameter.
  for (Node* each = block; each && !HoldsSourceLines(each) && (each == block || !IsLeafNode(each));
       each = each->PrevSibling()) {
    heads.emplace_back(each, HeadOf(each));
    if (!kContinuations(ClassifyKeyword(each->rec.name, language))) break;
  }
  for (const auto& [each, head] : heads) BecomeVerbatim(each, head, FirstLineOf(each));
}

void KeepConstructors(Node* type, const std::string& title) {
  const std::string former = type->title;
  if (!IsClassNode(type) || !type->HasChildren() || ParseTitle(title).rec.kind != nkClass) return;
  std::vector<std::pair<Node*, std::string>> written;
  for (Node* each : MembersOf(type)) {
    if (IsConstructorNode(each) || IsDestructorNode(each)) written.emplace_back(each, WrittenBy(each, each));
  }
  SetNodeTitle(type, title);
  std::erase_if(written, [](const auto& each) { return WrittenBy(each.first, each.first) == each.second; });
  SetNodeTitle(type, former);
  for (const auto& [each, text] : written) {
    const std::string note = GetNodeBodyText(each);
    if (!Trim(note).empty()) SetNodeBody(each, " ");
    MakeVerbatim(each);
    KeepNote(each, note);
  }
}

void KeepNote(Node* node, std::string_view note) {
  if (HoldsSourceLines(node)) {
    if (!Trim(note).empty()) CreateNode(Place::Before, node, "_ ()", std::string(kHeadBodySeparator).append(note));
  } else if (!note.empty() && Trim(GetNodeBodyText(node)).empty()) {  // a blank one only says that it needs none
    SetNodeBody(node, note);
  }
}
