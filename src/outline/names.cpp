#include "outline/names.h"

#include <algorithm>
#include <utility>

#include "base/language_facts.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/text_scan.h"

bool IsSameName(std::string_view a, std::string_view b, int language) {
  return HasNamesInAnyCase(language) ? EqualsNoCase(a, b) : a == b;
}
bool MayHoldName(std::string_view text, std::string_view name, int language) {
  return (HasNamesInAnyCase(language) ? FindNoCase(text, name) : text.find(name)) != text.npos;
}

namespace {

constexpr size_t npos = std::string_view::npos;

// Words that a type stands behind, and others that stand between values.
constexpr std::string_view kBeforeTypes =
    " class enum extends friend implements instanceof interface is new struct throws typename union using ";
constexpr std::string_view kBetweenValues =
    " and as do else for from if in instanceof is of or then to unless until while ";

// Quoted texts that hold code: "#{count}".
struct Filling {
  LanguageSet languages;
  std::string_view quotes, open;
  std::string_view prefix = "";  // only behind one with this letter
};
constexpr Filling kFillings[] = {
    {IsRubyLanguage, "\"`/%", "#{"},
    {IsJavaScriptLanguage, "`", "${"},
    {IsPythonLanguage, "\"'", "{", "fF"},
    {IsCSharpLanguage, "\"", "{", "$"},
};

class NameScanner {
 public:
  NameScanner(std::string_view source, int language) : source_(source), language_(language) {}

  std::vector<NameUse> Run() {
    if (HasNamesInSource(language_)) {
      Add(0, source_.size());
    } else {
      AddWords(0, source_.size());
    }
    return std::move(names_);
  }

 private:
  char At(size_t at) const { return at < end_ ? source_[at] : '\0'; }
  std::string_view Before(size_t at) const { return source_.substr(0, at); }

  void Add(size_t begin, size_t end) {
    if (end <= begin) return;
    const size_t outer = std::exchange(end_, end);
    const std::string_view part = source_.substr(begin, end - begin);
    for (const SourceToken& token : ScanSource(part, language_)) {
      if (token.isComment) continue;
      const std::string_view text = part.substr(token.begin, token.end - token.begin);
      const size_t word = std::min(text.find_first_not_of("\\$"), text.size());
      const size_t behind = std::ranges::find_if_not(text.substr(word), IsPartOfName) - text.begin();
      // "a.b?" and "A\\B" are words, too, and "qw(a b)" is none.
      const bool isWord = behind > word && text.substr(behind).find_first_not_of("?!= \\$") != 0;
      if (isWord && !token.isHereText) {
        AddWords(begin + token.begin, begin + token.end);
      } else if (text.size() > 2) {
        AddFilling(begin + token.begin, begin + token.end, token.isHereText);
      }
    }
    end_ = outer;
  }

  void AddWords(size_t begin, size_t end) {
    const auto isPart = [&](size_t at) {
      return IsPartOfName(source_[at]) || (source_[at] == '$' && IsJavaScriptLanguage(language_));
    };
    for (size_t at = begin; at < end; ++at) {
      if (!isPart(at)) continue;
      const bool isPrivate = at > 0 && source_[at - 1] == '#' && IsJavaScriptLanguage(language_);
      const size_t word = at - isPrivate;  // "this.#count" is not "this.count"
      while (at < end && isPart(at)) ++at;
      if (EndsWithSign(at)) ++at;
      const bool isPrefix = IsPythonLanguage(language_) && (At(at) == '"' || At(at) == '\'');  // f"{count}"
      if (HasNamesInSource(language_) && (IsDigit(source_[word]) || isPrefix || IsSignOfLoop(word, at))) continue;
      const char sigil = SigilOf(word, at);
      const NameRole role = RoleOf(sigil ? word - 1 : word, at);
      names_.push_back({word, at, role, sigil ? NameSort::Value : SortOf(word, at, role), sigil});
    }
  }

  // "empty?" and "sort!" of Ruby, but neither "a ?b : c" nor "a!=b"
  bool EndsWithSign(size_t at) const {
    const char next = At(at + 1);
    return IsRubyLanguage(language_) && (At(at) == '?' || At(at) == '!') && !IsPartOfName(next) &&
           !Contains("=~:'\"", std::string_view(&next, 1));
  }

  bool IsSignOfLoop(size_t begin, size_t end) const {  // "const each of list"
    if (!IsJavaScriptLanguage(language_) || source_.substr(begin, end - begin) != "of" || At(end) != ' ') return false;
    const std::string_view before = TrimRight(Before(begin));
    const bool isDeclared = before.ends_with("const") || before.ends_with("let") || before.ends_with("var");
    return !before.empty() && !isDeclared &&
           (IsPartOfName(before.back()) || before.back() == ']' || before.back() == '}');
  }

  char SigilOf(size_t begin, size_t end) const {
    const bool isInBraces = begin > 1 && source_[begin - 1] == '{' &&
                            (At(end) == '}' || (At(end) == '[' && IsPhpLanguage(language_)));  // "${count}"
    const char before = begin > 0 ? source_[begin - 1 - isInBraces] : '\0';
    if (IsPerlLanguage(language_)) {
      if (before == '#' && Before(begin - 1).ends_with('$')) return '@';  // "$#list"
      if (before != '$' && before != '@' && before != '%') return 0;
      const bool isReference = begin > 1 && (source_[begin - 2] == '$' || source_[begin - 2] == '@');  // "$$list[0]"
      const char next = isReference ? '\0' : At(end);
      return before == '%' ? '%' : next == '[' ? '@' : next == '{' ? '%' : before;
    }
    if (before == '$' && (IsPhpLanguage | IsRubyLanguage)(language_)) return before;
    return before == '@' && IsRubyLanguage(language_) ? before : '\0';
  }

  NameSort SortOf(size_t begin, size_t end, NameRole role) const {
    const std::string_view before = Before(begin), behind = source_.substr(end);
    const bool isReached = role == NameRole::OfObject && !before.ends_with('{') && !before.ends_with("::");
    const bool isCall = TrimLeft(behind).starts_with('(') || (isReached && CallsWithoutBrackets(language_)) ||
                        (IsJavaLanguage(language_) && before.ends_with("::"));  // "Shop::count"
    return isCall ? NameSort::Call : StandsForType(before, behind) ? NameSort::Type : NameSort::Value;
  }
  // "struct box", "new Box", "Box b", "Box *b", "(Box*) b", "(Box){1}", "list<Box>"
  static bool StandsForType(std::string_view before, std::string_view behind) {
    const std::string_view word = TrimRight(before);
    if (word.size() < before.size() && HasWord(kBeforeTypes, word.substr(word.find_last_of(" \t\n(,;<") + 1)))
      return true;
    if (before.ends_with('<') && behind.starts_with('>')) return true;
    if (before.ends_with('(') && behind.starts_with(')') && TrimLeft(behind.substr(1)).starts_with('{')) return true;
    const size_t next = std::min(behind.find_first_not_of("*& "), behind.size());
    const std::string_view signs = behind.substr(0, next), rest = behind.substr(next);
    const bool isOperator = Trim(signs).empty() ? signs.empty() : signs.starts_with(' ') && signs.ends_with(' ');
    if (rest.empty() || isOperator) return false;
    const size_t end = std::ranges::find_if_not(rest, IsPartOfName) - rest.begin();
    return end > 0 ? !HasWord(kBetweenValues, rest.substr(0, end))
                   : !Trim(signs).empty() && Contains("),>", rest.substr(0, 1));
  }

  NameRole RoleOf(size_t begin, size_t end) const {
    const std::string_view before = Before(begin);
    if (!HasNamesInSource(language_) || language_ == kSQL) return NameRole::Own;
    const bool isSymbol = IsRubyLanguage(language_) && before.ends_with(':') && !before.ends_with("::") &&
                          (before.size() < 2 || !IsPartOfName(before[before.size() - 2]));  // "map(&:count)", ":count"
    if (isSymbol) return before.ends_with("&:") ? NameRole::OfObject : NameRole::OfCall;
    const bool hasDot = before.ends_with('.') && !before.ends_with("..") && !JoinsWithDot(language_);
    const bool isKey = IsPerlLanguage(language_) && IsPartOfName(At(begin)) && before.ends_with('{') &&
                       At(end) == '}';                                  // "$self->{count}", but not "$ages{$who}"
    const bool isNamed = IsPhpLanguage(language_) && At(begin) == '$';  // "$shop->$name" says which member it is
    if (hasDot || isKey || (before.ends_with("->") && !isNamed) || before.ends_with("::")) return NameRole::OfObject;
    const bool isWord = IsPerlLanguage(language_) && IsPartOfName(At(begin));
    if (isWord && TrimLeft(source_.substr(end)).starts_with("=>")) return NameRole::OfCall;
    return IsArgumentName(TrimRight(before), end) ? NameRole::OfCall : NameRole::Own;
  }
  bool IsArgumentName(std::string_view before, size_t end) const {
    if (IsJavaScriptLanguage(language_) && IsMethodInList(before, end)) return true;
    if (!before.empty() && !Contains("(,{", before.substr(before.size() - 1))) return false;
    if (IsPythonLanguage(language_)) {  // but not "{count=}" in a text
      return At(end) == '=' && At(end + 1) && At(end + 1) != '=' && !Contains(before, "def ");
    }
    const size_t next = source_.find_first_not_of(' ', end);
    if (IsCSharpLanguage(language_) && At(next) == '=' && At(next + 1) == ' ')
      return Contains(before, "new ");  // "new Box { Size = 3 }"
    return NamesWithColon(language_) && At(next) == ':' && At(next + 1) != ':';
  }

  // "{ get count() { return 1; } }", "{ a: 1, add(b) {} }"
  bool IsMethodInList(std::string_view before, size_t end) const {
    for (const std::string_view word : {" get", "{get", " set", "{set", " async", "*"}) {
      if (before.ends_with(word)) before = TrimRight(before.substr(0, before.size() - word.size() + (word[0] == '{')));
    }
    const bool isInList = before.ends_with('{') || before.ends_with(',');
    return isInList && At(end) == '(' && TrimLeft(source_.substr(BehindBracket(source_, end))).starts_with('{');
  }

  void AddFilling(size_t begin, size_t end, bool isHereText) {
    if ((IsPerlLanguage | IsPhpLanguage)(language_)) return AddVariables(begin, end, isHereText);
    for (const Filling& each : kFillings) {
      if (!each.languages(language_) || (!isHereText && !Contains(each.quotes, source_.substr(begin, 1)))) continue;
      const std::string_view before = Before(begin),
                             last = before.substr(before.size() - std::min<size_t>(before.size(), 2));
      if (!each.prefix.empty() && last.find_first_of(each.prefix) == npos) continue;
      for (size_t at = source_.find(each.open, begin); at < end; at = source_.find(each.open, at)) {
        const size_t code = at + each.open.size();
        if (!each.prefix.empty() && At(code) == '{') {  // "{{" is a bracket
          at = code + 1;
          continue;
        }
        at = std::min(BehindBracket(source_, code - 1), end);
        each.prefix.empty() ? Add(code, at - 1) : AddFormatted(code, at - 1);
      }
    }
  }
  // "{total:>{width}}"
  void AddFormatted(size_t begin, size_t end) {
    const size_t format = EndOfValue(begin, end);
    Add(begin, format);
    for (size_t at = source_.find('{', format); at < end; at = source_.find('{', at)) {
      const size_t behind = std::min(BehindBracket(source_, at), end);
      AddFormatted(at + 1, behind - 1);
      at = behind;
    }
  }
  // "{total:>5}", "{total!r}"
  size_t EndOfValue(size_t begin, size_t end) const {
    for (size_t at = begin; at < end; ++at) {
      if (Contains("([{", source_.substr(at, 1))) at = BehindBracket(source_, at) - 1;
      if (At(at) == ':' || (At(at) == '!' && At(at + 1) != '=')) return at;
    }
    return end;
  }

  // "$x", "@$list", "$a[0]->{b}" and "{$this->count}" in texts that fill them in.
  void AddVariables(size_t begin, size_t end, bool isHereText) {
    const std::string_view text = source_.substr(begin, end - begin);
    const bool isPerl = IsPerlLanguage(language_);
    const bool isPlain = text.starts_with('\'') || text.starts_with("qw") || text.starts_with("tr") ||
                         text.starts_with('y') || (text[0] == 'q' && !IsPartOfName(text[1]));
    if (isPlain && !isHereText) return;
    for (size_t at = begin; at < end; ++at) {
      if (source_[at] == '\\') ++at;
      const bool isSign = At(at) == '$' || (At(at) == '@' && isPerl);
      if (!isSign || !(IsPartOfName(At(at + 1)) || Contains(isPerl ? "{$#" : "{$", source_.substr(at + 1, 1))))
        continue;
      const size_t first = at;
      const bool isCode = !isPerl && Before(first).ends_with('{');  // "{$this->count(by: 2)}"
      at = std::min(isCode ? BehindBracket(source_, first - 1) - 1 : EndOfVariable(first, end), end);
      const size_t known = names_.size();
      Add(first, at--);
      if (known < names_.size()) names_[known].isInText = !Before(first).ends_with('{');
    }
  }

  size_t EndOfVariable(size_t at, size_t end) const {
    const bool isPerl = IsPerlLanguage(language_);
    while (At(at) == '$' || At(at) == '@' || At(at) == '#') ++at;
    if (At(at) == '{') at = BehindBracket(source_, at);
    const auto isPackage = [&] { return isPerl && source_.substr(at, 2) == "::" && IsPartOfName(At(at + 2)); };
    while (at < end && (IsPartOfName(source_[at]) || isPackage())) at += isPackage() ? 2 : 1;
    for (;;) {
      const size_t next = source_.substr(at, 2) == "->" ? at + 2 : at;
      if (At(next) == '[' || At(next) == '{') {
        at = BehindBracket(source_, next);
      } else if (next > at && IsPartOfName(At(next)) && !isPerl) {
        for (at = next; at < end && IsPartOfName(source_[at]);) ++at;
      } else {
        break;
      }
    }
    return at;
  }

  const std::string_view source_;
  const int language_;
  size_t end_ = source_.size();  // of the code that is looked at
  std::vector<NameUse> names_;
};

}  // namespace

std::vector<NameUse> NamesIn(std::string_view source, int language) {
  if (!Contains(source, kLineMark)) return NameScanner(source, language).Run();
  std::string lines(source);  // as long as it was
  for (size_t at = 0; (at = lines.find(kLineMark, at)) != npos;) lines.replace(at, kLineMark.size() - 1, "\n    ");
  return NameScanner(lines, language).Run();
}

std::vector<size_t> PlacesOf(std::string_view source, std::string_view name, int language, NameRole role) {
  std::vector<size_t> places;
  if (name.empty() || !MayHoldName(source, name, language)) return places;
  const std::vector<NameUse> words = NamesIn(name, language);
  if (words.empty()) return places;
  const size_t first = words.front().begin, behind = words.back().end;
  const std::vector<NameUse> uses = NamesIn(source, language);
  size_t at = 0;
  for (const NameUse& use : uses) {
    if (use.begin < first || use.begin - first < at || use.role != role) continue;
    const size_t start = use.begin - first, end = start + behind;
    const auto endsThere = [&](const NameUse& each) { return each.end == end; };
    if (!IsSameName(source.substr(start, name.size()), name, language) || std::ranges::none_of(uses, endsThere))
      continue;
    places.push_back(start);
    at = start + name.size();
  }
  return places;
}

bool AssignsName(std::string_view source, std::string_view name, int language) {
  for (const size_t at : PlacesOf(source, name, language)) {
    const std::string_view before = TrimRight(source.substr(0, at)), behind = TrimLeft(source.substr(at + name.size()));
    if (before.ends_with("++") || before.ends_with("--") || behind.starts_with("++") || behind.starts_with("--"))
      return true;
    const size_t sign = behind.find_first_not_of("+-*/%&|^.<>~?");
    if (sign < 4 && behind[sign] == '=' && !behind.substr(sign).starts_with("==") &&
        !behind.substr(sign).starts_with("=~") && !(sign == 1 && (behind[0] == '<' || behind[0] == '>'))) {
      return true;
    }
  }
  return false;
}

// A long head stands in the body.
bool HasSourceInBody(const Node* node) {
  return HoldsSourceLines(node) || (Trim(GetNodeHeadText(node)) == "_" && !GetNodeBodyText(node).empty());
}

std::string SourceOfRow(const Node* node) {
  return HasSourceInBody(node) ? GetNodeBodyText(node) : GetNodeHeadText(node);
}

std::vector<DeclaredName> VariablesIn(std::string_view list, std::string type, int language) {
  std::vector<DeclaredName> variables;
  size_t start = 0;
  const auto add = [&](size_t end) {
    const TextPair variable = SplitAt(list.substr(start, end - start), "=");  // "int i = 0"
    std::string name(Trim(variable.before));
    const std::string value(Trim(variable.after));
    start = end + 1;
    size_t blank = npos;  // the last one outside of "(1, 2)"
    for (TopLevelScan scan(name, language); scan.Next();) {
      if (*scan == ' ') blank = scan.At();
    }
    if (blank != npos && variables.empty()) type = name.substr(0, blank);
    name.erase(0, blank + 1);
    if (!variables.empty() && IsCOrCppLanguage(language)) type.resize(type.find_last_not_of("*& ") + 1);  // "int *a, b"
    const size_t word = name.find_first_not_of("*&"), size = name.find('[', 1);  // "auto [a, b]" has none
    if (type.empty() || word == npos) return variables.push_back({name, type, value});
    const std::string pointer = word > 0 ? " " + name.substr(0, word) : "";
    variables.push_back(
        {name.substr(word, size - word), type + pointer + (size == npos ? "" : name.substr(size)), value});
  };
  for (TopLevelScan scan(list, language); scan.Next();) {
    if (*scan == ',') add(scan.At());
  }
  add(list.size());
  return variables;
}

// "T x{}" in C++
static std::vector<DeclaredName> WithoutBraces(std::vector<DeclaredName> variables, int language) {
  for (DeclaredName& each : variables) {
    const TextPair parts = SplitAt(each.name, "{");
    if (!IsCppLanguage(language) || !parts.found || !IsOneName(parts.before)) continue;
    each.value = each.name.substr(parts.before.size());
    each.name.resize(parts.before.size());
  }
  return variables;
}

std::vector<DeclaredName> VariablesOf(const Node* leaf) {
  const std::string title(BehindHint(leaf->rec.name));
  const int language = GetTreeLanguage(leaf);
  const TypeAndName head = SplitAtDoubleSpace(GetNodeHeadText(leaf));
  const std::string type(Trim(head.head));
  const TextPair hint = SplitAt(title, ":");  // "count: int" in Python
  if (IsPythonLanguage(language) && hint.found && IsOneName(hint.before))
    return {{std::string(hint.before), std::string(Trim(hint.after)), head.tail}};
  std::vector<DeclaredName> variables;
  const bool isArray = title.ends_with("[]") && !type.empty();  // "int list[]" of Java
  if (isArray || Contains(title, ",")) variables = VariablesIn(title, type, language);
  if (variables.size() < 2 && !isArray) return WithoutBraces({{title, type, head.tail}}, language);
  if (!head.tail.empty()) variables.back().value = head.tail;
  return WithoutBraces(std::move(variables), language);
}

MemberTitle MemberTitleOf(const Node* row) {
  const Node* const owner = row->Parent();
  const int language = GetNodeLanguage(row);
  if (!IsJavaScriptLanguage(language) || !owner || !HoldsList(owner)) return MemberTitle::None;
  const std::string head = GetNodeHeadText(owner);
  if (!TextUpToList(head.empty() ? owner->rec.name : head, language).ends_with('{')) return MemberTitle::None;
  const std::string_view name = row->rec.name, word = name.substr(0, name.size() - name.ends_with(','));
  if (IsFuncOrVirtualNode(row)) return name.starts_with('[') ? MemberTitle::None : MemberTitle::Name;  // "get url ()"
  return !IsOneName(word) ? MemberTitle::None : IsPlainInNode(row) ? MemberTitle::NameAndValue : MemberTitle::Name;
}

std::vector<std::string> NamesOf(const Node* node) {
  std::vector<std::string> names;
  const int language = GetTreeLanguage(node);
  for (const std::string& source : {node->rec.name, SourceOfRow(node)}) {
    for (const NameUse& use : NamesIn(source, language)) names.push_back(source.substr(use.begin, use.end - use.begin));
  }
  return names;
}

bool MentionsName(const Node* node, std::string_view name, int language, NameRole role) {
  const bool mayBeTitle = role != NameRole::Own || MemberTitleOf(node) != MemberTitle::Name;
  return (mayBeTitle && !PlacesOf(node->rec.name, name, language, role).empty()) ||
         (MayHoldName(node->text, name, language) && !PlacesOf(SourceOfRow(node), name, language, role).empty());
}

void SetMember(Node* row, std::string_view name, std::string_view value) {
  SetNodeKind(row, nkOut);
  SetNodeName(row, name.substr(0, name.size() - name.ends_with(',')));
  SetNodeHead(row, "  " + std::string(value));
}

bool ChangeRow(Node* node, const std::function<std::string(const std::string&)>& change) {
  const std::string name = node->rec.name, source = SourceOfRow(node);
  const MemberTitle member = MemberTitleOf(node);
  const std::string newName = member == MemberTitle::Name ? name : change(name), newSource = change(source);
  if (newName != name && member == MemberTitle::NameAndValue) return SetMember(node, name, newName), true;
  if (newName != name) SetNodeName(node, newName);
  if (newSource != source) HasSourceInBody(node) ? SetNodeBody(node, newSource) : SetNodeHead(node, newSource);
  return newName != name || newSource != source;
}

void ReplaceNameIn(Node* node, std::string_view name, std::string_view by, int language) {
  const bool needsBrackets = IsPhpLanguage(language) && by.find("->") != by.rfind("->");
  ChangeRow(node, [&](std::string text) {
    const std::vector<size_t> places = PlacesOf(text, name, language);
    const std::vector<NameUse> uses = needsBrackets ? NamesIn(text, language) : std::vector<NameUse>();
    for (size_t i = places.size(); i-- > 0;) {
      const auto isShort = [&](const NameUse& use) { return use.isInText && use.begin == places[i] + 1; };
      const std::string brackets = std::ranges::any_of(uses, isShort) ? "{}" : "";
      text.replace(places[i], name.size(),
                   brackets.substr(0, 1).append(by).append(brackets.substr(brackets.size() / 2)));
    }
    return text;
  });
}

WordIndex::WordIndex(Node* top) : isProgram_(HasNamesInSource(GetTreeLanguage(top))) {
  for (Node* node = top; node != top->NextOutside(); node = node->Next()) {
    if (!isProgram_) {
      nodes_[node->rec.name].push_back(node);
      continue;
    }
    const std::string text = node->rec.name + " " + SourceOfRow(node);
    for (size_t at = 0, end; at < text.size(); at = end + 1) {
      for (end = at; end < text.size() && IsPartOfName(text[end]);) ++end;
      if (end == at) continue;
      std::vector<Node*>& nodes = nodes_[text.substr(at, end - at)];
      if (nodes.empty() || nodes.back() != node) nodes.push_back(node);
    }
  }
}

const std::vector<Node*>& WordIndex::NodesWith(std::string_view name) const {
  static const std::vector<Node*> kNone;
  while (isProgram_ && !name.empty() && !IsPartOfName(name.back())) name.remove_suffix(1);  // "empty?"
  const auto found = nodes_.find(std::string(isProgram_ ? NameAtEnd(name) : name));
  return found == nodes_.end() ? kNone : found->second;
}
