#include "entry/list_rows.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

#include "base/source_scanner.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/written_rows.h"
#include "outline/create_node.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "srcgen/compiled/c_heads.h"

namespace {

constexpr size_t npos = std::string_view::npos;

struct ListRow {
  std::string title, text;
  std::vector<std::string> parameters = {};
};

// Where the bracket closes, or the text ends.
size_t EndOfGroup(const std::vector<SourceToken>& tokens, std::string_view code, size_t open) {
  int depth = 0;
  for (size_t at = open; at < tokens.size(); ++at) {
    const std::string_view text = code.substr(tokens[at].begin, tokens[at].end - tokens[at].begin);
    depth += HasWord(" ( [ { ", text) - HasWord(" ) ] } ", text);
    if (depth == 0) return at;
  }
  return tokens.size();
}

std::vector<std::string> ItemsOf(std::string_view list, int language) {
  std::vector<std::string> items;
  const std::vector<SourceToken> tokens = ScanSource(list, language);
  size_t from = 0;
  for (size_t at = 0; at < tokens.size(); ++at) {
    at = std::min(EndOfGroup(tokens, list, at), tokens.size() - 1);
    if (list.substr(tokens[at].begin, tokens[at].end - tokens[at].begin) != ",") continue;
    items.emplace_back(Trim(list.substr(from, tokens[at].begin - from)));
    from = tokens[at].end;
  }
  if (!Trim(list.substr(from)).empty()) items.emplace_back(Trim(list.substr(from)));
  return items;
}

std::vector<ListRow> RowsOf(std::string_view code, bool opensBlock, int language) {
  const std::vector<SourceToken> tokens = ScanSource(code, language);
  const auto text = [&](size_t at) {
    return at < tokens.size() ? code.substr(tokens[at].begin, tokens[at].end - tokens[at].begin) : std::string_view();
  };
  const std::string whole(code);
  if (tokens.empty()) return {};
  if (IsJavaLanguage(language)) {  // "RED(1)" of an enumeration
    const std::string_view given = Trim(code.substr(tokens[0].end, code.size() - tokens[0].end - opensBlock));
    return {{std::string(text(0)) + " (out)", std::string(given)}};
  }
  const size_t key = text(0) == "[" ? EndOfGroup(tokens, code, 0) : 0;
  if (text(key + 1) == ":") {
    const std::string name(code.substr(0, tokens[key].end)), value(Trim(code.substr(tokens[key + 1].end)));
    return {{name + " (out)", "  " + value}, {whole + (opensBlock ? " (out)" : " (in)"), {}}};
  }
  size_t open = 0;
  while (open < tokens.size() && text(open) != "(") ++open;
  const size_t close = EndOfGroup(tokens, code, open);
  if (opensBlock && text(close + 1) == "{") {  // "get size() {"
    const std::string_view list = code.substr(tokens[open].end, tokens[close].begin - tokens[open].end);
    return {{std::string(TrimRight(code.substr(0, tokens[open].begin))) + " ()", {}, ItemsOf(list, language)}};
  }
  return {{whole + " (in)", {}}};
}

}  // namespace

std::string ListAround(const Node* owner, std::string_view line, int language) {
  if (!owner->Parent() || HoldsSourceLines(owner)) return {};
  if (language == kSQL) return FindChild(owner, IsOutNode) ? "create table t (\n" : "";
  if (IsClassNode(owner) && IsEnumeration(owner)) {
    const std::vector<std::string> code = TokensOf(line, language).code;  // "RED(1)", but not "int value;"
    const bool isConstant =
        !code.empty() && code[0] != owner->rec.name && (code.size() < 2 || HasWord(" = , ; ( { ", code[1]));
    return isConstant ? "enum t {\n" : "";
  }
  if (!IsJavaScriptLanguage(language) || !HoldsList(owner)) return {};
  const std::string head = GetNodeHeadText(owner);
  return TextUpToList(head.empty() ? owner->rec.name : head, language).ends_with('[') ? "t = [\n" : "t = {\n";
}

std::string WithoutListComma(const SourceLine& element, int language) {
  const std::string_view text = element.text;
  const size_t comment = std::min(FindFirstComment(text, language), text.size());
  const std::string_view code = TrimRight(text.substr(0, comment));
  // "BLUE;" above the members, ".map(f);" as the last of several calls
  const bool isLast = code.ends_with(';');
  if (!element.isElement || element.endsList || !(code.ends_with(',') || isLast)) return element.text;
  return std::string(code.substr(0, code.size() - 1)).append(text.substr(code.size()));
}

Node* CreateListRow(LinePlace at, const SourceLine& element, int language) {
  const std::string text = WithoutListComma(element, language);
  const SourceTokens typed = TokensOf(text, language);
  const std::string_view code = TrimRight(std::string_view(text).substr(0, FindFirstComment(text, language)));
  const std::string note = typed.comment.empty() ? "" : std::string(kHeadBodySeparator) + typed.comment;
  const KeptElsewhere kept;  // nothing is lost that was there before
  for (const ListRow& row : RowsOf(code, element.opensBlock, language)) {
    const ParsedTitle parsed = ParseTitle(row.title);
    if (parsed.nameCut || parsed.title != row.title) continue;
    Node* const node = CreateNode(at.place, at.anchor, row.title, row.text + note);
    for (const std::string& parameter : row.parameters) {
      const auto [name, value, hasValue] = SplitAt(parameter, "=");
      CreateNode(Place::LastChild, node, std::string(Trim(name)) + " (in) &",
                 hasValue ? "  " + std::string(Trim(value)) : "");
    }
    if (Writes(node, node, node, typed, language)) return node;
    EraseNode(node);
  }
  return nullptr;
}

bool EndsMethodWithComma(Node* row, const SourceLine& head, int language) {
  const bool isFunction = IsFuncOrVirtualNode(row) || (IsOutNode(row) && HoldsFunctionValue(row));
  if (!kHasListRows(language) || !isFunction || HoldsSourceLines(row)) return false;
  const size_t brace = head.text.rfind('{');
  if (brace == npos) return false;
  while (row->HasChildren() && HasArgumentOrTemplateSign(row->FirstChild())) EraseNode(row->FirstChild());
  SetNodeHead(row, "");
  SetNodeTitle(row, head.text.substr(0, brace) + "{}, (out)");
  return true;
}
