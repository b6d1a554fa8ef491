#include "editing/rename.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <ranges>
#include <utility>
#include <vector>

#include "base/html_text.h"
#include "base/keywords.h"
#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "document/part_lookup.h"
#include "document/revision_header.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/derived_class.h"
#include "editing/program/meant_name.h"
#include "editing/program/namesakes.h"
#include "editing/program/quoted_names.h"
#include "outline/declarations.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/names.h"
#include "outline/node_files.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/text_scan.h"
#include "platform/messages.h"
#include "srcgen/written_source.h"

namespace {

struct Range {
  Node* first;
  const Node* end;
};
Range SubtreeOf(Node* top) { return {FirstDecoratorOf(top), top->NextOutside()}; }  // its documentation, too

// A function within others may use a name that one of those declares.
Node* FunctionOf(Node* node, const Namesake& meant) {
  Node* const innermost = GetEnclosingDeclNode(node);
  for (Node* outer = innermost; meant.row && outer->Parent(); outer = GetEnclosingDeclNode(outer->Parent())) {
    if (meant.row->IsInside(outer) && (meant.row != outer || meant.taken)) return outer;
  }
  // "const twice = (n) => n * 2" at the top is a function in its row.
  const bool isInRow = !innermost->Parent() && meant.taken && !meant.taken->isOfFunction && node->IsInside(meant.row);
  return isInRow ? AncestorWhere(node, [&](const Node* each) { return each == meant.row; }) : innermost;
}

Range RangeOf(Document& document, RenameScope scope, const Namesake& meant) {
  Node* selected = document.tree.Selected();
  if (const Operand marked = TakeOperand(document); marked.shape == Shape::Siblings) {
    return {marked.nodes.front(), marked.nodes.back()->NextOutside()};
  }
  Node* parent = selected->Parent();
  switch (scope) {
    case RenameScope::Function:
      return SubtreeOf(FunctionOf(selected, meant));
    case RenameScope::Class:
    case RenameScope::ClassOnly: {
      Node* const around = AncestorWhere(selected, IsClassNode);  // also an enumeration with methods
      return SubtreeOf(around ? around : document.tree.Root());
    }
    case RenameScope::Following:
      return {selected, parent ? parent->NextOutside() : nullptr};
    case RenameScope::Previous:
      return {parent ? parent->FirstChild() : selected, selected->NextOutside()};
    case RenameScope::All:
      return SubtreeOf(document.tree.Root());
    default:
      return SubtreeOf(selected);
  }
}

// The one word that the user changed, "marks" in "marks[i]", also where it stands several times: "i = 0; i < 3; i++".
// All of the title when it was more than that.
struct ChangedName {
  std::string from, to;
  NameUse use = {};
  bool isWord = false;
};
ChangedName ChangeBetween(const std::string& from, const std::string& to, int language) {
  if (!HasNamesInSource(language)) return {.from = from, .to = to};
  const size_t start = size_t(std::ranges::mismatch(from, to).in1 - from.begin());
  const std::vector<NameUse> names = NamesIn(to, language);
  for (const NameUse& use : NamesIn(from, language)) {
    const auto now = std::ranges::find(names, use.begin, &NameUse::begin);
    if (start < use.begin || start > use.end || now == names.end()) continue;
    const std::string old = from.substr(use.begin, use.end - use.begin),
                      word = to.substr(now->begin, now->end - now->begin);
    const auto renamed = [&](std::string text) {
      for (const NameUse& each : NamesIn(text, language) | std::views::reverse)
        if (text.compare(each.begin, each.end - each.begin, old) == 0) text.replace(each.begin, old.size(), word);
      return text;
    };
    if (renamed(from) == renamed(to)) return {.from = old, .to = word, .use = use, .isWord = true};
  }
  return {.from = from, .to = to};
}

// Files and addresses are called as they are, whatever words their names hold.
struct TextRange {
  size_t begin, end;
};
std::vector<TextRange> LinksIn(std::string_view text) {
  constexpr std::string_view kMark = "\x01";
  const std::string marked = ChangeLinks(text, [&](const std::string& link, std::string_view) {
    const bool isWord = link.find_first_of("./#:") == link.npos;  // a letter from "Ann"
    return isWord ? link : std::string(kMark).append(link).append(kMark);
  });
  std::vector<TextRange> links;
  size_t at = 0;
  bool isLink = false;
  for (const std::string& part : Split(marked, kMark)) {
    if (isLink) links.push_back({at, at + part.size()});
    at += part.size();
    isLink = !isLink;
  }
  return links;
}
bool IsInFileName(std::string_view text, const TextRange& word, bool knowsFiles) {
  constexpr std::string_view kAround = " \t\r\n\"'<>()[]|!";
  const size_t begin = word.begin == 0 ? 0 : text.find_last_of(kAround, word.begin - 1) + 1;
  std::string_view name = text.substr(begin, text.find_first_of(kAround, word.end) - begin);
  while (!name.empty() && Contains(".,;:?", name.substr(name.size() - 1))) name.remove_suffix(1);
  return Contains(name, "://") || name.find('@', 1) != name.npos || (knowsFiles && HasKnownExtension(name));
}

class Renaming {
 public:
  Renaming(const Rename& rename, const Node* selected)
      : rename_(rename), language_(GetNodeLanguage(selected)), name_(ChangeBetween(rename.from, rename.to, language_)) {
    if (name_.isWord)
      meant_.emplace(MeantName::Place{selected, rename.from, name_.use, rename.isInSource, rename.isLeaf});
  }
  Namesake Declaration() const { return meant_ ? meant_->Declaration() : Namesake(); }
  void ReachInto(const std::vector<Node*>& rows) {
    if (meant_) meant_->ReachInto(rows);
  }

  // What the row says then. Rows change only when all are known: they tell what the names of others mean.
  struct Row {
    Node* node;
    std::string name, text;
    std::string value = {};  // that a member gets: "url (in)" in an object says "url: url"
  };
  void AddTo(std::vector<Row>& rows, Node* node) {
    if (!MayHoldName(node->title, name_.from, language_) && !MayHoldName(node->text, name_.from, language_)) return;
    Row row{node, node->rec.name, node->text};
    const std::string name = row.name;
    const int language = GetNodeLanguage(node);
    const bool areNames = HasNamesInSource(language) && HasNamesInSource(language_);
    const bool isOfTable = areNames && (language == kSQL) != (language_ == kSQL);
    if (isOfTable || IsOnlyWords(row, language)) return;
    const bool isAroundScript = IsJavaScriptLanguage(language_) && language == kPHP;  // "onclick="show()""
    HasNamesInSource(language) && !isAroundScript ? ChangeProgram(row, language) : ChangeText(row);
    if (row.name == name && row.text == node->text) return;
    if (row.name != name && MemberTitleOf(node) == MemberTitle::NameAndValue) {
      row.value = name;
      if (!meant_ || !meant_->IsMemberOfIt(node)) std::swap(row.name, row.value);
    }
    rows.push_back(std::move(row));
  }
  void ChangeTyped(TypedLines& typed) const {
    for (LineAsTyped& line : typed.lines) {
      for (std::string* const text : {&line.text, &line.over})
        *text = Replace(*text, PlacesOf(*text, name_.from, GetNodeLanguage(typed.next)));
    }
  }
  // Rows that keep the name, since their object can be that of another class.
  const std::vector<const Node*>& Left() const { return left_; }

 private:
  std::string Replace(std::string text, const std::vector<size_t>& places) const {
    for (size_t i = places.size(); i-- > 0;) text.replace(places[i], name_.from.size(), name_.to);
    return text;
  }

  // "color" of a style and "<input name="age">" are no names of a program, but what runs in a page uses those. What no
  // row declares can be what the page calls so.
  bool IsOnlyWords(const Row& row, int language) const {
    static const Regex kCode(R"(\bon[a-z]+ *=|javascript:|<script|\{[{%]|\$\{|<[%?])", Case::Ignore);
    static const Regex kOfTemplate(R"([-@:*#)\]][\w.:)\]-]* *=)");  // "@click="add(age)"", "v-if="age > 3""
    const bool isPhp = language == kPHP && IsJavaScriptLanguage(language_);
    const bool isPage = isPhp || language == kHTML;
    if (!HasNamesInSource(language_) || !(isPage || IsStyleSheetLanguage(language))) return false;
    const std::string source = row.name + "=" + row.text;
    const bool runs = kCode.Matches(source) || (!isPhp && (!Declaration().row || kOfTemplate.Matches(source)));
    return !runs || (isPhp && Contains(source, "<?"));
  }
  // "old.size ()" names the object as well; "Old::size ()" is a name of its own.
  void ChangeText(Row& row) const {
    const TNodeRec& rec = row.node->rec;
    const bool isIt = rec.name == rename_.from && IsLeafNode(row.node) == rename_.isLeaf;
    const bool isObject = !rec.Unqualified() && rec.Qualifier() == rename_.from &&
                          !std::string_view(rec.name).substr(rec.qualifierLength).starts_with("::");
    if (isIt || isObject) row.name.replace(0, rename_.from.size(), rename_.to);
    if (!rename_.inTexts) return;
    const std::string head = GetNodeHeadText(row.node), body = GetNodeBodyText(row.node);
    const std::string between = row.text.substr(head.size(), row.text.size() - head.size() - body.size());
    const bool isFile = IsPartNode(row.node) || IsCopyNode(row.node) || IsFolderNode(row.node);
    row.text = (isFile ? head : ReplaceWords(head)) + between + ReplaceInNote(row.node, body);
  }
  // What the program keeps of each day, "Date            Author        number of nodes", are no words of the user.
  std::string ReplaceInNote(const Node* node, const std::string& body) const {
    const size_t start = node->Parent() ? 0 : HeaderLength(body);
    return body.substr(0, start) + ReplaceWords(body.substr(start));
  }
  std::string ReplaceWords(const std::string& text) const {
    std::vector<size_t> places = PlacesOf(text, name_.from, kText);
    if (places.empty()) return text;
    const std::vector<TextRange> links = LinksIn(text);
    std::erase_if(places, [&](size_t at) {
      const auto behind = std::ranges::upper_bound(links, at, {}, &TextRange::begin);
      return (behind != links.begin() && at < std::prev(behind)->end) ||
             IsInFileName(text, {at, at + name_.from.size()}, IsTextLanguage(language_));
    });
    return Replace(text, places);
  }

  void ChangeProgram(Row& row, int language) {
    std::string head = GetNodeHeadText(row.node), body = GetNodeBodyText(row.node);
    const std::string between = row.text.substr(head.size(), row.text.size() - head.size() - body.size());
    const bool isNote = !HasSourceInBody(row.node);
    row.name = ReplaceNames(row.node, row.name, language, true);
    std::string& source = isNote ? head : body;
    // What includes "table.h" does so after the type in it got another name. Java finds a class by that of its file.
    const bool isFile = isNote && (IsPartNode(row.node) || IsCopyNode(row.node)) && !IsJavaLanguage(language);
    if (!isFile) source = ReplaceNames(row.node, source, language, false);
    const bool isPage = IsMarkupLanguage(language) && !IsCommentLikeNode(row.node);
    const bool isWordOfNote = name_.from.size() > 1;  // "a" and "i" are others there
    if (isNote && isPage) body = ReplaceInScripts(row.node, body, language);
    if (isNote && !isPage && isWordOfNote && rename_.inTexts) body = ReplaceInNote(row.node, body);
    if (rename_.inTexts && IsDocumentation(row.node)) {
      body = ReplaceInDocumentation(std::move(body));
    } else if (rename_.inTexts) {
      row.name = ReplaceInHints(std::move(row.name), language);
      source = ReplaceInHints(std::move(source), language);
    }
    row.text = head + between + body;
  }
  // "function add(/** @type {Box} */ box)"
  std::string ReplaceInHints(std::string source, int language) const {
    if (!Contains(source, "/** @") || !IsJavaScriptLanguage(language)) return source;
    std::string changed;
    size_t end = 0;
    for (const SourceToken& token : ScanSource(source, language)) {
      if (!token.isComment) continue;
      changed.append(source, end, token.begin - end);
      changed += ReplaceInDocumentation(source.substr(token.begin, token.end - token.begin));
      end = token.end;
    }
    return changed.append(source, end);
  }
  // Its words are mostly no names: "Returns the size of {@link #size}." What marks one stands in the same line, but
  // "{@code" goes on to its end.
  std::string ReplaceInDocumentation(std::string text) const {
    static const Regex kParameter(R"(([@\\]param(\[[a-z,]+\])? +(\{[^}]*\} +|[^ ]+ +\$)?<?|param(ref)? name=")$)");
    static const Regex kOther(R"((\{@(link|linkplain|value) +|[@\\](see|throws|exception) +|cref=")([^ "}]|, )*$)");
    static const Regex kCode(R"(\{@code [^}]*)");
    static const Regex kTypeInBraces(R"(@[a-z]+ +\{[^}]*$)");  // "@param {Box[]} boxes" in JavaScript
    static const Regex kType(
        R"(@(extends|implements|mixin|param|property|return|template [^ ]+ of|var) +([^ $]|, )*$)");
    constexpr std::string_view kBreak = " CRLF ";
    const Namesake meant = Declaration();
    const Regex& mark = meant.kind == Namesake::Variable && !meant.isMember ? kParameter : kOther;
    std::vector<size_t> places = PlacesOf(text, name_.from, kText);
    const std::string_view all = text;
    size_t line = 0;
    RegexMatch code = kCode.Find(all);
    std::erase_if(places, [&](size_t at) {
      for (size_t next = all.find(kBreak, line); next < at; next = all.find(kBreak, line)) line = next + kBreak.size();
      while (code && code.End() <= at) code = kCode.Find(all, code.End());
      const bool isInCode = code && code.start < at;
      const bool isCall = meant.kind == Namesake::Routine && all.substr(at + name_.from.size()).starts_with("()");
      const std::string_view before = all.substr(line, at - line);
      const bool isType = meant.kind == Namesake::Type &&
                          (kTypeInBraces.Matches(before) || (IsPhpLanguage(language_) && kType.Matches(before)));
      return !isCall && !isInCode && !isType && !mark.Matches(before);
    });
    return Replace(std::move(text), places);
  }
  // "<?= $count ?> guests": what a page says beside its scripts names nothing.
  std::string ReplaceInScripts(const Node* node, std::string_view page, int language) {
    if (Contains("?%", node->rec.name.substr(0, 1))) return ReplaceNames(node, std::string(page), language, false);
    std::string changed;
    for (size_t at = 0; at < page.size();) {
      const size_t start = std::min(page.find("<?", at), page.size()), end = EndOfPhp(page, start);
      changed.append(page.substr(at, start - at))
          .append(ReplaceNames(node, std::string(page.substr(start, end - start)), language, false));
      at = end;
    }
    return changed;
  }
  static bool IsInIncludedFile(const Node* node, std::string_view before) {  // "#include <time.h>"
    const size_t open = before.rfind('<');
    if (open == before.npos || Contains(before.substr(open), ">")) return false;
    const std::string_view word = TrimRight(before.substr(0, open));
    return word.empty() ? KeywordOf(node) == kwInclude : word.ends_with("#include");
  }
  void Leave(const Node* node) {
    if (left_.empty() || left_.back() != node) left_.push_back(node);
  }
  std::string ReplaceNames(const Node* node, std::string text, int language, bool isTitle) {
    if (!name_.isWord) return Replace(text, PlacesOf(text, name_.from, language));
    if (!MayHoldName(text, name_.from, language)) return text;
    const std::string code = WithoutQuotesOfNames(node, text, isTitle);
    const std::vector<NameUse> names = NamesIn(code, language);
    if (meant_->IsInQuotes(node, code)) Leave(node);
    for (size_t i = names.size(); i-- > 0;) {
      const NameUse& use = names[i];
      if (!IsSameName(code.substr(use.begin, use.end - use.begin), name_.from, language)) continue;
      if (IsInIncludedFile(node, std::string_view(code).substr(0, use.begin))) continue;
      const Meaning meaning = meant_->Of(node, code, use, isTitle);
      if (meaning == Meaning::Unknown) Leave(node);
      if (meaning != Meaning::It) continue;
      const bool isShort = IsJavaScriptLanguage(language) && NamesMemberToo(code, use);
      text.replace(use.begin, use.end - use.begin, isShort ? WithMember(node, code, use) : name_.to);
    }
    return text;
  }

  // "./shapes.js", where that part of the outline declares it with "export": all know it by its new name.
  bool IsExportedBy(std::string_view code) const {
    const Node* const row = meant_->Declaration().row;
    const Node* const part = row ? FindPart(row, true).part : nullptr;
    return part && GetNodeHeadText(row).starts_with("export") &&
           Contains(code, std::string("/").append(FileNameOf(ResolveNodeFileName(part))));
  }

  // "{ count }" where only one of the two that it names gets another name.
  std::string WithMember(const Node* node, std::string_view code, const NameUse& use) const {
    if (meant_->Declaration().isMember) return name_.to + ": " + name_.from;
    static const Regex kList(R"(^(\w+, ?|type )?\{)"), kOfOther(R"(^[^}]*\} ?from\b)");  // but "export default {"
    const bool isList = kList.Matches(code.substr(0, use.begin));
    if (isList && IsExportedBy(code)) return node->rec.name == "import" ? name_.to : name_.to + " as " + name_.from;
    if (isList && node->rec.name == "import") return name_.from + " as " + name_.to;
    if (isList && node->rec.name == "export")
      return kOfOther.Matches(code.substr(use.end)) ? name_.from : name_.to + " as " + name_.from;
    return name_.from + ": " + name_.to;
  }

  const Rename& rename_;
  const int language_;
  const ChangedName name_;
  std::optional<MeantName> meant_;  // of a word in a program
  std::vector<const Node*> left_;
};

void TellOfLeft(const std::vector<const Node*>& rows) {
  constexpr size_t kShown = 8;
  std::string list;
  for (size_t i = 0; i < rows.size() && i < kShown; ++i) list += "\n" + DisplayedTitle(rows[i]);
  if (rows.size() > kShown) list += "\n...";
  if (list.empty()) return;
  ShowMessageLang("次の行は他のｸﾗｽのﾒﾝﾊﾞかも知れないので変更しませんでした",
                  "These lines kept the name: they may mean the member of another class.", "\n" + list);
}

// An outline that the document takes in is a file of its own, which keeps the name.
void TellOfParts(const std::vector<Node*>& rows, const std::string& name) {
  std::string list;
  for (const Node* row : rows) {
    const std::string file = IsPartNode(row) ? FindPartFileOfNode(row) : "";
    if (!IsOutlineFileName(file) || file == DocumentOf(row).fileName) continue;  // "a.h" may be one of its own sources
    const std::string part = ReplaceAll(ReadPartFileText(file, true).value_or(""), " // ", "  ");  // no remark
    if (!PlacesOf(part, name, GetNodeLanguage(row)).empty()) list += "\n" + std::string(FileNameOf(file));
  }
  if (!list.empty())
    ShowMessageLang("次のﾊﾟｰﾄは元の名前を使っています", "These parts still use the old name.", "\n" + list);
}

}  // namespace

void SetProgramName(Node* node, const std::string& name) {
  const int language = GetNodeLanguage(node);
  const std::string old = node->rec.name;
  const auto write = [&] { return WrittenBy(node, node, true); };
  const bool mayHide = name.starts_with('_') && IsFuncOrVirtualNode(node) && HasNamesInSource(language) &&
                       !IsBasicLanguage(language);  // where no name begins so
  const std::string before = mayHide ? write() : "";
  const std::vector<size_t> places = PlacesOf(before, old, language);
  SetNodeName(node, name);
  if (places.empty() || SaysName(write(), name, language)) return;

  std::string source = before;
  for (size_t i = places.size(); i-- > 0;) source.replace(places[i], old.size(), name);
  const size_t start = source.rfind('\n', places[0]) + 1, behind = places[0] - start + name.size();
  const std::string_view line = std::string_view(source).substr(start);
  std::string_view words = TrimLeft(line.substr(0, behind));                                   // "static int _copy"
  while (IsModifier(SplitAt(words, " ").before, language)) words = SplitAt(words, " ").after;  // which signs say
  const KeptElsewhere kept;
  SetNodeHead(node, "");
  SetNodeName(node, words);
  if (TokensOf(write(), language).code == TokensOf(source, language).code) return;
  // What no title with signs says stands in it as it is written: "private static int _copy(int a)", "_copy(5) if x".
  size_t end = FindFirstComment(line, language);
  if (node->HasChildren()) {
    TopLevelScan given(line.substr(behind), language);
    end = given.Next() && *given == '(' && given.Next() ? behind + given.At() : behind;
  }
  std::string statement(Trim(line.substr(0, end)));
  if (statement.ends_with(';')) statement.pop_back();
  // In C# these say that the title tells the access.
  SetNodeSigns(node, IsCSharpLanguage(language) && node->HasChildren() ? " ` $" : "");
  SetNodeName(node, statement.ends_with(name) ? statement + "()" : statement);
}

// "Box" where it is a constructor or calls one: in "public Box(int n)", "~Box" and "Box(n)", but not in "void Box()".
static std::string WithConstructor(const std::string& source, std::string_view from, std::string_view to,
                                   int language) {
  std::string text = DecodeLineBreaks(source);
  for (const size_t at : PlacesOf(text, from, language)) {
    const std::string_view all = text, behind = TrimLeft(all.substr(at + from.size()));
    std::string_view before = TrimRight(all.substr(0, at));
    if (before.ends_with('~')) before = TrimRight(before.substr(0, before.size() - 1));
    const std::string_view word = before.substr(before.find_last_of(" \n") + 1);
    const bool isDeclared = before.empty() || Contains("]>", before.substr(before.size() - 1)) ||
                            word.starts_with('@') || IsModifier(word, language);
    const bool isNamed = behind.empty() || behind.starts_with('(') || behind.starts_with('{');
    if (isDeclared && isNamed) return EncodeLineBreaks(text.replace(at, from.size(), to));
  }
  return source;
}

void NameConstructors(const Node* type, std::string_view former) {
  const int language = GetNodeLanguage(type);
  const std::string_view from = OwnNameOf(former), to = OwnNameOf(type->rec.name);
  const bool areNamed = (IsCppFamilyLanguage | IsJavaLanguage)(language) && IsClassNode(type);
  if (!areNamed || from == to || from.empty() || to.empty()) return;
  const auto change = [&](const std::string& text) { return WithConstructor(text, from, to, language); };
  for (Node* each : MembersOf(type)) {
    const bool isMade =
        HoldsSourceLines(each) || (IsFuncOrVirtualNode(each) && change(each->rec.name) != each->rec.name);
    if (!isMade) continue;
    ChangeRow(each, change);
    for (TypedLines& typed : DocumentOf(each).typed) {
      for (LineAsTyped& line : typed.lines) line.text = typed.Cover(each) ? change(line.text) : line.text;
    }
  }
}

bool ChangesOneName(const std::string& from, const std::string& to, int language) {
  return ChangeBetween(from, to, language).isWord;
}

bool ChangesStatement(const Node* node, const std::string& to) {
  const int language = GetNodeLanguage(node);
  const auto isStatement = [](TKeywordCode word) {
    return IsCompoundStatementNode.keywords(word) || IsBreakNode.keywords(word) || IsContinueNode.keywords(word) ||
           IsReturnNode.keywords(word);
  };
  return IsFuncNode(node) && !StandsInClass(node) &&
         (isStatement(KeywordOf(node)) || (isStatement(ClassifyKeyword(to, language)) && !IsForeignWord(to, language)));
}

bool RenamesOthers(const Node* node, const std::string& to) {
  const std::string from = GetNodeHeadText(node);
  const int language = GetNodeLanguage(node);
  const ChangedName name = ChangeBetween(from, to, language);
  if (from == to || !name.isWord) return false;
  const Namesakes namesakes(node, node->rec.name, name.from);
  const bool isDeclared = std::ranges::any_of(namesakes.All(), [&](const Namesake& each) {
    return each.row == node && !each.isInTitle && each.at == name.use.begin;
  });
  if (isDeclared) return true;
  // What has a name already is another thing, which the row uses now.
  const auto says = [&](const Node* row) { return MentionsName(row, name.to, language, name.use.role); };
  const bool isKnown = IsReservedWord(name.to, language) || IsConstantValue(name.to, language) ||
                       HasWord(" NULL nullptr self undefined ", name.to) || FindBelow(node->Owner().Root(), says);
  const Namesake* const used = namesakes.At(node, from, name.use, false);
  if (isKnown || used) return !isKnown && used->row && used->kind != Namesake::Type;
  std::vector<Node*> rows;
  for (Node* row = node->Owner().Root(); row; row = row->Next()) rows.push_back(row);
  MeantName member({node, from, name.use, true, IsLeafNode(node)});
  member.ReachInto(rows);
  return std::ranges::any_of(namesakes.All(), &Namesake::isMember) && name.use.role == NameRole::OfObject &&
         member.Of(node, from, name.use, false) == Meaning::It;
}

size_t RenameInScope(Document& document, const Rename& rename) {
  Node* const selected = document.tree.Selected();
  if (rename.from.empty()) {  // no other row can mean it
    SetNodeName(selected, rename.to);
    UpdateNodeImage(selected);
    document.SetModified();
    return 1;
  }
  Renaming renaming(rename, selected);
  const Range range = RangeOf(document, rename.scope, renaming.Declaration());
  std::vector<Node*> changed;
  const Node* const top = DecoratedBy(range.first);
  for (Node* node = range.first; node && node != range.end;) {
    const bool isLeftOut = rename.scope == RenameScope::ClassOnly && node != top && IsClassNode(node);
    if (!isLeftOut) changed.push_back(node);
    node = isLeftOut ? node->NextOutside() : node->Next();
  }
  renaming.ReachInto(changed);
  KeepLinksTo(changed);
  std::vector<Renaming::Row> rows;
  for (Node* node : changed) renaming.AddTo(rows, node);
  // The row itself gets the new name whatever the old one held: "*" is no name that others could use.
  const bool isNamed = !rename.isInSource && selected->rec.name == rename.from && IsLeafNode(selected) == rename.isLeaf;
  if (isNamed && std::ranges::find(rows, selected, &Renaming::Row::node) == rows.end())
    rows.push_back({selected, rename.to, selected->text});
  for (const Renaming::Row& row : rows) {
    SetNodeText(row.node, row.text);
    if (!row.value.empty()) {
      SetMember(row.node, row.name, row.value);
    } else if (row.name != row.node->rec.name) {
      SetProgramName(row.node, row.name);
    }
    UpdateNodeImage(row.node);
  }
  LeadLinksOn();
  if (!rows.empty()) document.SetModified();
  for (TypedLines& typed : document.typed) {
    if (std::ranges::any_of(rows, [&](const Renaming::Row& row) { return typed.Cover(row.node); }))
      renaming.ChangeTyped(typed);
  }
  std::vector<const Node*> left = renaming.Left();
  std::erase(left, selected);
  TellOfLeft(left);
  if (rename.scope == RenameScope::All && selected->Level() == 1) TellOfParts(changed, rename.from);
  return rows.size();
}
