#include "entry/plain_nodes.h"

#include <algorithm>
#include <utility>

#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/conversion/scan.h"
#include "entry/verbatim.h"
#include "outline/create_node.h"
#include "outline/node_text.h"
#include "outline/title.h"

using scan::npos;

ControlHead ControlHeadOf(std::string_view statement, int language) {
  constexpr std::string_view kWords[] = {"else if", "elseif",       "elsif", "elif",  "except",  "if",
                                         "unless",  "while",        "until", "for",   "foreach", "switch",
                                         "lock",    "synchronized", "try",   "using", "with"};
  const std::string lowered = LowerCase(statement);
  if (language == kCS && (statement.starts_with("await foreach") || statement.starts_with("await using"))) {
    const ControlHead head = ControlHeadOf(statement.substr(6), language);
    return head.word.empty() ? head : ControlHead{"await " + head.word, head.condition, "await " + head.typed};
  }
  if (IsPythonLanguage(language) && statement.ends_with(':')) {  // "match x:" is a title as it stands
    if (HasWord(" async case match ", lowered.substr(0, lowered.find(' ')))) {
      return {std::string(statement), "", std::string(statement)};
    }
  }
  constexpr std::pair<std::string_view, std::string_view> kBasicHeads[] = {
      {"do while ", "dowhile"}, {"do until ", "dountil"}, {"select case ", "switch"}};
  for (const auto& [words, name] : kBasicHeads) {
    if (!IsBasicLanguage(language) || !lowered.starts_with(words)) continue;
    const std::string rest = scan::Tail(statement, words.size());
    return {std::string(name), rest, std::string(words) + rest};
  }
  for (const std::string_view word : kWords) {
    if (!lowered.starts_with(word) || !Contains(" (", lowered.substr(word.size(), 1))) continue;
    std::string rest = scan::Tail(statement, word.size());
    const std::string name = word == "else if" ? "elseif" : std::string(word);
    if (!(IsBasicLanguage | IsPascalLanguage | IsPythonLanguage | IsRubyLanguage)(language)) {
      if (rest.starts_with("constexpr")) {
        ControlHead head = ControlHeadOf("if " + scan::Tail(rest, 9), language);
        return {"if constexpr", head.condition, "if constexpr" + scan::Tail(head.typed, 2)};
      }
      if (IsJavaScriptLanguage(language) && word == "for" && rest.starts_with("await")) {
        ControlHead head = ControlHeadOf("for " + scan::Tail(rest, 5), language);
        return {"for await", head.condition, "for await" + scan::Tail(head.typed, 3)};
      }
      const size_t close = rest.starts_with('(') ? scan::FindClosing(rest, 0) : npos;
      if (close == npos) return {};
      rest.resize(close + 1);
      return {name, std::string(Trim(std::string_view(rest).substr(1, close - 1))), std::string(word) + rest};
    }
    if (IsPythonLanguage(language)) rest = scan::Head(rest, scan::FindStatementMark(":", rest));
    for (const std::string_view end : {" then", " do"}) {
      if (LowerCase(rest).ends_with(end)) rest = scan::Head(rest, rest.size() - end.size());
    }
    return {name, rest, std::string(word) + " " + rest};
  }
  return {};
}

std::vector<PlainNode> PlainStatements(const std::string& statement, int language) {
  std::vector<PlainNode> forms;
  constexpr std::string_view kGivesValue = " delete raise return throw yield ";
  if (const size_t blank = statement.find(' '); blank != npos && HasWord(kGivesValue, statement.substr(0, blank))) {
    forms.push_back({statement.substr(0, blank), scan::Tail(statement, blank), nkFunc});
  }
  const size_t equals = scan::FindStatementMark("=", statement);
  const bool isComparison = equals != npos && (equals == 0 || equals + 1 == statement.size() ||
                                               Contains("!<>=", statement.substr(equals - 1, 1)) ||
                                               Contains("=>~", statement.substr(equals + 1, 1)));
  if (equals != npos && !isComparison) {
    const std::string value = scan::Tail(statement, equals + 1);
    const size_t mark = statement.find_last_not_of("+-*/%&|^.:?<>@", equals - 1) + 1;
    const std::string target = scan::Head(statement, mark);
    if (mark < equals) {
      forms.push_back({target, statement.substr(mark, equals + 1 - mark) + " " + value, nkInOut});
    } else {
      const size_t blank = Contains(target, ",") ? npos : target.rfind(' ');
      if (blank != npos) forms.push_back({target.substr(blank + 1), target.substr(0, blank) + "  " + value, nkOut});
      forms.push_back({target, "  " + value, nkOut});
    }
  }
  const size_t open = statement.find('('), blank = scan::FindStatementMark(" ", statement);
  // "int x, *p" declares both.
  if (const size_t comma = scan::FindTopLevel(",", statement);
      (IsCOrCppLanguage | IsJavaLanguage)(language) && comma != npos) {
    const size_t name = scan::FindTypeNameSplit(std::string_view(statement).substr(0, comma));
    if (name != npos) forms.push_back({scan::Tail(statement, name), scan::Head(statement, name), nkOut});
  }
  const bool declaresFirst = !(IsPerlLanguage | IsPythonLanguage | IsRubyLanguage)(language);
  if (const size_t name = statement.rfind(' '); equals == npos && open == npos && name != npos && declaresFirst &&
                                                scan::IsIdentifier(std::string_view(statement).substr(name + 1))) {
    forms.push_back({statement.substr(name + 1), statement.substr(0, name), nkOut});
  }
  if (open != npos && open > 0 && open < blank && scan::FindClosing(statement, open) + 1 == statement.size()) {
    const bool keepsThem = IsPythonLanguage(language) && statement.starts_with("print(");
    forms.push_back({statement.substr(0, open),
                     keepsThem ? statement.substr(open) : statement.substr(open + 1, statement.size() - open - 2),
                     nkFunc});
  }
  for (const std::string_view step : {"++", "--"}) {
    if (statement.ends_with(step))
      forms.push_back({scan::Head(statement, statement.size() - 2), std::string(step), nkInOut});
  }
  if (blank == npos) forms.push_back({statement, "", nkFunc});
  const PlainNode whole{statement, "", nkInOut};
  const size_t end = open == 0 ? blank : std::min(open, blank);
  if (end == npos) return forms.push_back(whole), forms;
  const std::string name = statement.substr(0, end), text = scan::Tail(statement, end);
  const bool isOperator = text.find(' ') == text.find_first_not_of("+-*/%<>=&|^.?!~");
  if (!isOperator && !Contains("\"'", name.substr(0, 1))) forms.push_back({name, text, nkFunc});
  forms.push_back({name, text, nkInOut});
  forms.push_back(whole);
  return forms;
}

std::vector<PlainNode> PlainNodes(std::string_view typed, int language) {
  std::string statement(Trim(typed));
  while (statement.ends_with(';')) statement = scan::Head(statement, statement.size() - 1);
  if (statement.empty()) return {};
  const ControlHead head = ControlHeadOf(statement, language);
  if (head.word.empty()) return PlainStatements(statement, language);
  std::vector<PlainNode> forms{{head.word, head.condition, nkFunc}};
  if (IsRubyLanguage(language) && statement.ends_with(" then"))
    forms.push_back({head.word, head.condition + " then", nkFunc});
  return forms;
}

Node* CreatePlainNode(LinePlace at, const std::vector<PlainNode>& forms, const SourceTokens& typed, int language) {
  const std::string note = typed.comment.empty() ? "" : std::string(kHeadBodySeparator) + typed.comment;
  for (const PlainNode& form : forms) {
    Node* const node = CreateNode(at.anchor->Parent() ? at.place : Place::LastChild, at.anchor,
                                  form.name + std::string(NodeKindSuffixes[form.kind]), form.text + note);
    if (node->rec.name == form.name && Writes(node, node, node, typed, language)) return node;
    EraseNode(node);
  }
  return nullptr;
}
