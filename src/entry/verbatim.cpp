#include "entry/verbatim.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/keywords.h"
#include "base/languages.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/enter_item.h"
#include "outline/create_node.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "settings/option.h"
#include "srcgen/driver.h"

namespace {

// Remarks that the program adds by itself are nothing that was typed.
class WithoutOwnRemarks {
 public:
  WithoutOwnRemarks() {
    for (Option* const option : kRemarks) {
      if (*option) switchedOff_.push_back(option);
      *option = false;
    }
  }
  ~WithoutOwnRemarks() {
    for (Option* const option : switchedOff_) *option = true;
  }
  WithoutOwnRemarks(const WithoutOwnRemarks&) = delete;

 private:
  static constexpr Option* kRemarks[] = {&option::AddArgComToFuncCom, &option::AddAuthorToClassCom,
                                         &option::AddThrComToFuncCom, &option::AddUMLToClassCom,
                                         &option::GenComForConstructor};
  std::vector<Option*> switchedOff_;
};

}  // namespace

std::string WrittenBy(Node* first, Node* last) {
  const WithoutOwnRemarks without;
  return GenerateInPlace(DocumentOf(first), first, last->LastDescendant());
}

namespace {

constexpr size_t npos = std::string_view::npos;

std::string SourceOf(const Node* part) { return DecodeLineBreaks(GetNodeBodyText(part)); }

// Marks a place in a block for as long as its source is written.
class Mark {
 public:
  Mark(Place place, Node* anchor, std::string_view name)
      : node_(CreateNode(place, anchor, kVerbatimTitle, std::string(kHeadBodySeparator).append(name))) {}
  Mark(Node* list, std::string_view name)  // as its element
      : node_(CreateNode(Place::LastChild, list, std::string(name).append(NodeKindSuffixes[nkIn]))) {}
  ~Mark() { EraseNode(node_); }
  Mark(const Mark&) = delete;
  Node* Get() const { return node_; }

 private:
  Node* node_;
};
constexpr std::string_view kStart = "qz_block_start", kEnd = "qz_block_end";

// What stands before and behind the lines of a block.
struct Frame {
  std::string head, tail;
};
std::optional<Frame> FrameOf(Node* first, Node* last, Node* open) {
  std::string text;
  {
    const std::string head = GetNodeHeadText(open);
    const bool mayPassList = IsJavaScriptLanguage(GetNodeLanguage(open)) && !open->HasChildren() && !head.empty() &&
                             Contains("[{", head.substr(head.size() - 1)) && !OpensFunctionValue("f(" + head);
    const Mark mark = mayPassList ? Mark(open, kEnd) : Mark(Place::LastChild, open, kEnd);
    text = WrittenBy(first, last);
  }
  const size_t at = text.find(kEnd);
  if (at == npos) return std::nullopt;  // nothing stands in it
  return Frame{text.substr(0, at), text.substr(at + kEnd.size())};
}

// A statement that was typed without its ";" gets one, and one that belongs to a condition gets its braces.
bool SaysSame(std::vector<std::string> written, std::vector<std::string> typed, std::string_view mayAdd) {
  constexpr std::string_view kHeads = " do else finally try : ";
  if (written == typed) return true;
  const bool isHead =
      !typed.empty() && (HasWord(kHeads, typed.back()) || typed.front() == "#" || AwaitsStatement(typed));
  if (!written.empty() && (written.back() == mayAdd || written.back() == ",") &&
      (typed.empty() || typed.back() != mayAdd) && (mayAdd != ";" || !isHead)) {
    written.pop_back();
    if (written == typed) return true;
  }
  constexpr std::string_view kControls = " if else for foreach while do ";
  const bool isControl =
      std::ranges::any_of(typed, [&](const std::string& token) { return HasWord(kControls, token); });
  if (!isControl || !OpenBrackets(typed).empty()) return false;  // an open block has one place
  return WithBraces(written) == WithBraces(typed);
}

// "new Point() { X = 1 }" of C#
bool FillsObject(const std::vector<std::string>& code, size_t brace, int language) {
  if (!IsCSharpLanguage(language)) return false;
  const auto where = std::ranges::find(code, "where");  // "class Box<T> where T : new() {"
  if (code.end() - where > 2 && where[2] == ":") return false;
  constexpr std::string_view kBegins = " ; { } = => return ";
  while (brace > 0 && !HasWord(kBegins, code[brace - 1])) {
    if (code[--brace] == "new") return true;
  }
  return false;
}

}  // namespace

bool GoesOn(const SourceTokens& tokens, int language) {
  if (IsTextLanguage(language)) return false;  // "Dear all,"
  if (tokens.isOpen) return true;
  const std::vector<std::string>& code = tokens.code;
  if (IsMarkupLanguage(language)) {  // within a tag
    const auto tag =
        std::find_if(code.rbegin(), code.rend(), [](const auto& each) { return each == "<" || each == ">"; });
    if (tag == code.rend() || *tag == ">" || tag == code.rbegin()) return false;
    const char next = (*std::prev(tag))[0];
    return next == '/' || (next >= 'a' && next <= 'z') || (next >= 'A' && next <= 'Z');
  }
  constexpr std::string_view kNodeLists = " children choice level ";  // of a scene, whose nodes are lines of their own
  std::vector<bool> open;                                             // true: holds values
  for (size_t at = 0; at < code.size(); ++at) {
    const std::string& token = code[at];
    const bool holdsNodes = IsVrmlLanguage(language) && at > 0 && HasWord(kNodeLists, code[at - 1]);
    if (token == "(" || token == "[") open.push_back(!holdsNodes);
    if (token == "{") {
      constexpr std::string_view kBeforeValues = " = ( [ , : => return { bless || && // ||= //= \?\?= ";
      const bool isInner = at > 0 && Contains("{:", code[at - 1]);  // a block in a block, or behind a label
      const bool isListed = at > 0 && HasWord(kBeforeValues, code[at - 1]) &&
                            (!isInner || (!open.empty() && open.back())) &&
                            !(code[at - 1] == "=>" && !IsPerlLanguage(language));
      // "@h{" and "$x->{"
      const bool isKey = IsPerlLanguage(language) && ((at > 1 && Contains("$@%", code[at - 2])) ||
                                                      (at > 0 && HasWord(" -> ] } ", code[at - 1]) && code[0] != "if"));
      const bool isValue = !IsRubyLanguage(language) && (isListed || isKey || FillsObject(code, at, language));
      open.push_back(isValue);
    }
    if ((token == ")" || token == "]" || token == "}") && !open.empty()) open.pop_back();
  }
  if (!open.empty() && open.back()) return true;
  if (IsPythonLanguage(language)) return !code.empty() && code.back() == "\\";
  if (IsCppOrCSharpLanguage(language) && code.size() > 3 && code.back() == ":") {  // "A::A(int a) :", "class B :"
    const bool isHead = code.end()[-2] == ")" && !HasWord(" case default ", code[0]);
    if (isHead || HasWord(" class struct ", code[0])) return true;
  }
  if (IsCppLanguage(language) && !code.empty() && code[0] == "template" && code.back() == ">") return true;
  constexpr std::string_view kJavaWaits = " extends implements throws ";
  if (IsJavaLanguage(language) && !code.empty() && HasWord(kJavaWaits, code.back())) return true;
  constexpr std::string_view kWaits = " + - * / % && || & ^ , ? . -> :: << \\ and or not ";
  if (!code.empty() && code.back() == ":" && std::ranges::count(code, "?") >= std::ranges::count(code, ":")) {
    return true;  // "a ? b :"
  }
  constexpr std::string_view kPerlWaits =
      " cmp die eq ge grep gt if join le lt map ne printf push sort sprintf unless until x ";
  if (IsPerlLanguage(language) && !code.empty() && HasWord(kPerlWaits, code.back())) {
    return code.size() < 2 || !HasWord(" -> { $ @ % & sub ", code[code.size() - 2]);  // "$x", "sub join"
  }
  const bool isName = IsRubyLanguage(language) && code.size() > 1 && HasWord(" . def ", code.end()[-2]);  // "def =="
  if (isName) return false;
  if (!code.empty() && code.back().ends_with('=') && code.back().find_first_not_of("!%&*+-./<=>?^|~") == npos)
    return true;
  return !code.empty() && (HasWord(kWaits, code.back()) || (code.back() == "|" && !IsRubyLanguage(language)));
}

Node* KeepVerbatim(LinePlace at, std::string_view text) {
  return CreateNode(at.anchor->Parent() ? at.place : Place::LastChild, at.anchor, kVerbatimTitle,
                    std::string(kHeadBodySeparator) + EncodeLineBreaks(text));
}

void BecomeVerbatim(Node* node, std::string_view text) {
  SetNodeText(node, {});
  SetNodeTitle(node, kVerbatimTitle);
  SetNodeText(node, std::string(kHeadBodySeparator) + EncodeLineBreaks(text));
}

bool OpensVerbatim(const Node* node, int language) {
  return HoldsSourceLines(node) && OpensBlock(TokensOf(SourceOf(node), language).code, language);
}

void EndVerbatim(Node* block, std::string_view line) {
  const int language = GetNodeLanguage(block);
  const bool isPlain = line == EndOfBlock(TokensOf(SourceOf(block), language).code, language);
  SetNodeHead(block, isPlain ? "" : EncodeLineBreaks(line));
}

// They are elements for as long as their list is one.
static void KeepElements(Node* list) {
  std::vector<std::string> written;
  for (Node* child = list->FirstChild(); child; child = child->NextSibling())
    written.emplace_back(Trim(WrittenBy(child, child)));
  size_t at = 0;
  for (Node* child = list->FirstChild(); child; child = child->NextSibling(), ++at) {
    while (child->HasChildren()) EraseNode(child->FirstChild());
    BecomeVerbatim(child, written[at]);
  }
}

void MakeVerbatim(Node* block) {
  const int language = GetNodeLanguage(block);
  if (IsJavaScriptLanguage(language) && HoldsList(block)) KeepElements(block);
  std::vector<Node*> chain{block};
  while (kContinuations(ClassifyKeyword(chain.front()->rec.name, language)) && chain.front()->PrevSibling() &&
         !HoldsSourceLines(chain.front()->PrevSibling())) {
    chain.insert(chain.begin(), chain.front()->PrevSibling());
  }
  // The lines of a block begin behind the nodes that its head takes.
  const auto firstLineOf = [](Node* node) {
    Node* child = node->FirstChild();
    while (child && (HasArgumentOrTemplateSign(child) || IsThrowsClassNode(child) || IsSuperClassChild(child))) {
      child = child->NextSibling();
    }
    return child;
  };
  std::vector<Node*> lines;
  std::string text;
  {
    std::vector<std::unique_ptr<Mark>> marks;
    for (Node* node : chain) {
      lines.push_back(firstLineOf(node));
      marks.push_back(lines.back() ? std::make_unique<Mark>(Place::Before, lines.back(), kStart)
                                   : std::make_unique<Mark>(Place::LastChild, node, kStart));
      marks.push_back(std::make_unique<Mark>(Place::LastChild, node, kEnd));
    }
    text = WrittenBy(chain.front(), chain.back());
  }
  size_t from = 0;
  for (size_t at = 0; at < chain.size(); ++at) {
    const size_t start = std::min(text.find(kStart, from), text.size());
    const std::string head(Trim(std::string_view(text).substr(from, start - from)));
    std::vector<Node*> taken;
    for (Node* child = chain[at]->FirstChild(); child != lines[at]; child = child->NextSibling())
      taken.push_back(child);
    EraseNodes(taken);
    BecomeVerbatim(chain[at], head);
    from = std::min(text.find(kEnd, start), text.size() - kEnd.size()) + kEnd.size();
  }
}

bool Writes(Node* first, Node* last, Node* open, const SourceTokens& typed, int language) {
  const auto isSame = [&](std::string_view written, std::string_view mayAdd) {
    SourceTokens tokens = TokensOf(written, language);
    // The next branch ends the block before it, which isn't there.
    if (!typed.code.empty() && typed.code[0] != "}" && !tokens.code.empty() && tokens.code[0] == "}") {
      tokens.code.erase(tokens.code.begin());
    }
    std::vector<std::string>& code = tokens.code;
    // A member of C++ stands below its access.
    const bool hasAccess =
        IsCppLanguage(language) && code.size() > 2 && code[1] == ":" && HasWord(" private protected public ", code[0]);
    if (hasAccess && !typed.code.empty() && typed.code[0] != code[0]) code.erase(code.begin(), code.begin() + 2);
    // Pages write "<br />" for "<br>".
    if (IsMarkupLanguage(language) && code.size() > 1 && code.end()[-2] == "/" && typed.code.size() > 1 &&
        typed.code.end()[-2] != "/") {
      code.erase(code.end() - 2);
    }
    // "If a Then b" ends with its line, its nodes end with words.
    const bool endsIf = IsBasicLanguage(language) && code.size() > 2 && code.back() == "if" && code.end()[-2] == "end";
    if (endsIf && typed.code.size() > 1 && typed.code.end()[-2] != "end") code.resize(code.size() - 2);
    // Heads of routines get notes of their own.
    const bool isStatement = !typed.code.empty() && typed.code.back() == ";";
    constexpr LanguageSet kScripts = IsPerlLanguage | IsPythonLanguage | IsRubyLanguage;
    const bool isExact = isStatement || (kScripts(language) && !typed.code.empty() &&
                                         !HasWord(" @ async class def module sub ", typed.code[0]));
    const bool hasComment = isExact ? tokens.comment == typed.comment : Contains(tokens.comment, typed.comment);
    return hasComment && SaysSame(std::move(tokens.code), typed.code, mayAdd);
  };
  if (!OpensBlock(typed.code, language) && OpenBrackets(typed.code).empty() && isSame(WrittenBy(first, last), ";"))
    return true;
  constexpr std::string_view kEmpty =
      " area base basefont br col embed frame hr img input link meta param source track wbr ";
  // Every head of a block shows there that it is one.
  const bool isWhole = IsMarkupLanguage(language) && !typed.code.empty() &&
                       (std::ranges::count(typed.code, "<") != 1 || typed.code.back() != ">" ||
                        (typed.code.size() > 1 && HasWord(kEmpty, LowerCase(typed.code[1]))));
  const bool isStatement =
      isWhole || ((IsPythonLanguage | IsRubyLanguage)(language) && !OpensBlock(typed.code, language));
  if (typed.code.empty() || isStatement) return false;
  const std::optional<Frame> frame = FrameOf(first, last, open);
  if (!frame || !isSame(frame->head, "{")) return false;
  // "a.each{|b|" as the name of a call would end with "end".
  return !IsRubyLanguage(language) || !OpenBrackets(typed.code).ends_with('{') ||
         TokensOf(frame->tail, language).code == TokensOf(EndOfBlock(typed.code, language), language).code;
}

std::vector<std::string> EndOf(Node* block, int language) {
  const std::optional<Frame> frame = FrameOf(block, block, block);
  return TokensOf(frame ? frame->tail : "", language).code;
}

bool EndsAsTyped(Node* block, const SourceTokens& typed, int language) {
  return SaysSame(EndOf(block, language), typed.code, ";");
}

bool WritesNoBody(Node* block, int language) {
  if (language == kSQL) return false;  // whose body stands in round brackets
  const std::vector<std::string> code = TokensOf(WrittenBy(block, block), language).code;
  if (IsRubyLanguage(language)) return code.empty() || code.back() != "end";
  const bool isWhole = !code.empty() && (code.back() == ";" || IsJavaScriptLanguage(language));  // "f()" in a list
  return isWhole && std::ranges::count(code, "{") == 0;
}
