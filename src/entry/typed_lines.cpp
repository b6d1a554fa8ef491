// What is typed line by line is compared as a whole with what its nodes write, since a line can change what those
// before it say: an "else" that goes to another "if", a value that the next statement takes.
#include <algorithm>
#include <string>
#include <vector>

#include "base/languages.h"
#include "base/line_marks.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/block_ends.h"
#include "entry/enter_item.h"
#include "entry/line_levels.h"
#include "entry/source_line_entry.h"
#include "entry/typed_place.h"
#include "outline/document.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/parts.h"

namespace {

constexpr LanguageSet kCompared =
    IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPerlLanguage | IsRubyLanguage | LanguageSet::Of(kLSL);

// A statement or a routine with all that stands in it, as far as it was typed.
struct Piece {
  NodeRef parent, before, behind;
  std::vector<std::string> lines;
  std::string written;  // by its nodes: whoever changed them since meant it
  NodeRef kept;         // holds the lines from this one on as they were typed
  size_t keptFrom = 0;
  bool isAfter = false, isBefore = false;  // another node, which is still there

  bool HasItsPlace() const { return parent && isAfter == bool(before) && isBefore == bool(behind); }

  Node* First() const { return before ? before->NextSibling() : parent ? parent->FirstChild() : nullptr; }
  LinePlace Start() const {
    return before   ? LinePlace{Place::After, before}
           : behind ? LinePlace{Place::Before, behind}
                    : LinePlace{Place::LastChild, parent};
  }
  bool Holds(const Node* node) const {
    while (node && node->Parent() != parent) node = node->Parent();
    return node && node != before && node != behind;
  }
  bool Holds(LinePlace at) const { return at.Parent() == parent || Holds(at.Parent()); }
} piece;

std::string WrittenSoFar(LinePlace at) {
  Node* const first = piece.First();
  return first && first != piece.behind && piece.Holds(at) ? WrittenBefore(first, BehindSingleStatements(at)) : "";
}

// The sign that ends a statement may be missing where it was typed, and classes of C# are public without the word.
std::vector<std::string> Plain(const std::string& source, int language) {
  std::vector<std::string> code;
  for (std::string& token : WithBraces(TokensOf(source, language).code)) {
    const bool isEnd = token == ";" && !code.empty() && code.back() == "}";
    if (!isEnd && !(token == "public" && IsCSharpLanguage(language))) code.push_back(std::move(token));
  }
  while (!code.empty() && HasWord(" ; , ", code.back())) code.pop_back();
  return code;
}

bool IsSame(const std::string& written, int language) {
  return Plain(written, language) == Plain(Join(piece.lines, "\n"), language);
}

// The lines from one of them on; of "#if", "#else" and "#endif" the first branch tells what they open and end.
class Branches {
 public:
  Branches(int language, size_t from = 0) : language_(language) {
    for (size_t at = from; at < piece.lines.size(); ++at) Add(piece.lines[at]);
  }
  bool IsOpen() const {
    return !branches_.empty() || openWords_ > 0 || TokensOf(code_, language_).isOpen || !Brackets().empty();
  }
  bool DivideBlock() const { return divideBlock_; }  // it begins or ends in one of them

 private:
  struct Branch {
    std::string open;
    bool isOther = false;
  };
  std::string Brackets() const { return OpenBrackets(TokensOf(code_, language_).code); }
  void Add(const std::string& line) {
    const std::string_view directive =
        IsCOrCppLanguage(language_) && line.starts_with('#') ? TrimLeft(std::string_view(line).substr(1)) : "";
    if (directive.starts_with("if")) {
      branches_.push_back({Brackets(), !branches_.empty() && branches_.back().isOther});
    } else if (directive.starts_with("endif") && !branches_.empty()) {
      branches_.pop_back();
    } else if (directive.starts_with("el") && !branches_.empty()) {
      Branch& branch = branches_.back();
      divideBlock_ = divideBlock_ || (!branch.isOther && Brackets() != branch.open);
      branch.isOther = true;
    } else if (branches_.empty() || !branches_.back().isOther) {
      code_ += line + "\n";
      if (IsRubyLanguage(language_)) openWords_ += CountOpenRubyBlocks(TokensOf(line, language_).code);
    }
  }

  const int language_;
  std::string code_;
  int openWords_ = 0;  // blocks that words open
  std::vector<Branch> branches_;
  bool divideBlock_ = false;
};

bool IsOpen(int language) { return Branches(language).IsOpen(); }

// Where all brackets are closed, nothing may stand behind the last line either.
bool IsAsTyped(int language) {
  if (!IsSame(piece.written, language)) return false;
  if (IsOpen(language)) return true;
  Node* const last = piece.behind ? piece.behind->PrevSibling() : piece.parent->LastChild();
  return IsSame(WrittenBy(piece.First(), last), language);
}

// A line that was typed without its ";" has one, which shows with the next line.
bool IsAsTypedWithEnd(int language) {
  if (IsAsTyped(language)) return true;
  if (piece.lines.size() < 2 || IsJavaScriptLanguage(language)) return false;
  std::string& before = piece.lines.end()[-2];
  // "A_MACRO" and "f(a)" above "int a;" have none, nor has what a directive stands in.
  const bool isAtTop = !piece.parent->Parent() && !IsOpen(language);
  const bool isRemark = TokensOf(before, language).code.empty();
  if (isAtTop || isRemark || UpperCase(before) == before || piece.lines.back().starts_with('#')) return false;
  const std::string typed = before;
  before += ';';
  if (IsAsTyped(language)) return true;
  before = typed;
  return false;
}

bool GoesOnWithPiece(std::string_view line, int language) {
  const std::string_view word = line.substr(0, line.find_first_of(" (:{"));
  return EndsBlock(line, language) || line.starts_with('{') || line.starts_with('}') ||
         kContinuations(ClassifyKeyword(word, language));
}

void ErasePiece() {
  std::vector<Node*> nodes;
  for (Node* node = piece.First(); node && node != piece.behind; node = node->NextSibling()) nodes.push_back(node);
  EraseNodes(nodes);
}

std::string KeptLines(int language) {
  return IndentLines(Join({piece.lines.begin() + ptrdiff_t(piece.keptFrom), piece.lines.end()}, "\n"), language);
}

EnteredLine GoOnKeeping(int language) {
  const std::string lines = KeptLines(language);
  BecomeVerbatim(piece.kept, lines);
  Remember(piece.kept, piece.kept, lines);
  piece.written = WrittenSoFar({Place::After, piece.kept});
  return {piece.kept, piece.kept};
}

// The lines once more, from this one on as they were typed.
EnteredLine EnterKeeping(size_t from, int language) {
  ErasePiece();
  LinePlace at = piece.Start();
  for (size_t i = 0; i < from; ++i) at = EnterLineAlone(at, piece.lines[i]).Next();
  piece.keptFrom = from;
  const std::string lines = KeptLines(language);
  if (from > 0) {
    const EnteredLine entered = EnterLineAlone(at, {.typed = lines, .text = lines}, true);
    piece.written = WrittenSoFar(entered.Next());
    return entered;
  }
  piece.kept = KeepVerbatim(at, lines);
  return GoOnKeeping(language);
}

// The last line says something else among the nodes than where it was typed. As few lines as possible stay as they
// were: that one, the statement that it goes on with, or a block around it.
EnteredLine KeepSmallest(int language, bool dividesBlock) {
  const std::vector<int> levels = LevelsOfLines(Join(piece.lines, "\n"), language);
  const size_t last = piece.lines.size() - 1;
  int level = levels[last] + 1;
  int directives = dividesBlock;  // whose "#if" stands further up
  for (size_t from = last; from > 0; --from) {
    const std::string& line = piece.lines[from];
    const bool isHead = levels[from] != kWithinText && levels[from] < level && !GoesOnWithPiece(line, language);
    if (dividesBlock && from < last) directives += line.starts_with("#endif") - line.starts_with("#if");
    if (directives > 0 || (from < last && !isHead)) continue;
    const EnteredLine entered = EnterKeeping(from, language);
    const bool isAlone = GetNodeBodyText(entered.node) == EncodeLineBreaks(KeptLines(language));
    if ((isAlone || from == last) && IsAsTyped(language)) {
      if (isAlone) piece.kept = entered.node;
      return entered;
    }
    if (from < last) level = levels[from];
  }
  return EnterKeeping(0, language);
}

EnteredLine EnterCompared(LinePlace at, const ConvertedLine& line) {
  const KeptElsewhere kept;  // what the line says is kept, whichever nodes say it
  const int language = LanguageOfLine(at);
  if (!kCompared(language) || IsTextLanguage(DocumentOf(at.anchor).language)) return EnterLineAlone(at, line);
  const bool isBehind = IsBehindLast(at);
  const bool goesOn = isBehind && (GoesOnWithPiece(line.typed, language) || IsUnfinished(language) ||
                                   GoesOnWithStatement(at, line.typed, language));
  const bool endsOther = (!line.typed.empty() && Contains("})]", line.typed.substr(0, 1))) ||  // the block around it
                         (IsRubyLanguage(language) && GoesOnWithPiece(line.typed, language));
  if (piece.kept && isBehind && (Branches(language, piece.keptFrom).IsOpen() || (goesOn && !endsOther))) {
    piece.lines.push_back(line.typed);
    return GoOnKeeping(language);
  }
  piece.kept = {};
  const bool isKnown = isBehind && piece.HasItsPlace() && !piece.lines.empty() && piece.written == WrittenSoFar(at);
  const bool isStatement = at.Parent() == piece.parent || HoldsDeclarations(OwnerOfLines(at.Parent()));
  if (!isKnown || (isStatement && !goesOn)) {
    piece = {};
    if (goesOn || GoesOnWithPiece(line.typed, language)) return EnterLineAlone(at, line);  // with what wasn't compared
    Node* const before = at.Before();
    Node* const behind = before ? before->NextSibling() : at.Parent()->FirstChild();
    piece = {.parent = at.Parent(),
             .before = before,
             .behind = behind,
             .isAfter = before != nullptr,
             .isBefore = behind != nullptr};
  }
  piece.lines.push_back(line.typed);
  if (line.typed.starts_with("#el") && IsCOrCppLanguage(language) && Branches(language).DivideBlock()) {
    return KeepSmallest(language, true);
  }
  const EnteredLine entered = EnterLineAlone(at, line);
  constexpr size_t kLongest = 1000;  // lines
  if (!piece.HasItsPlace() || !piece.Holds(entered.last) || !piece.Holds(entered.Next()) ||
      piece.lines.size() > kLongest) {
    piece = {};
    return entered;
  }
  piece.written = WrittenSoFar(entered.Next());
  // A comment stands before the statement of "if (a)", and "new A();" waits for what may be given it.
  const bool isWaiting = TokensOf(line.typed, language).code.empty() || line.typed.starts_with("new ");
  if (isWaiting || IsUnfinished(language) || IsAsTypedWithEnd(language)) return entered;
  return KeepSmallest(language, false);
}

}  // namespace

bool GoesOnWithKeptLines(LinePlace at) {
  const int language = LanguageOfLine(at);
  return piece.kept && kCompared(language) && IsBehindLast(at) && Branches(language, piece.keptFrom).IsOpen();
}

EnteredLine EnterSourceLine(LinePlace at, const ConvertedLine& line) {
  const EnteredLine entered = EnterCompared(at, line);
  if (line.chosenSigns) GiveLastSigns(line.chosenSigns);
  return entered;
}

EnteredLine EnterSourceLine(LinePlace at, std::string_view line) {
  const std::optional<ConvertedLine> read = ReadPlainLine(at, KeepLineMarkWords(line));
  return read ? EnterSourceLine(at, *read) : EnteredLine{at.anchor, at.anchor, at.IsBelow()};
}

Node* EnterHeadOfBlock(LinePlace at, const ConvertedLine& line) {
  constexpr LanguageSet kHasBraces =
      IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPhpLanguage | IsPerlLanguage;
  const int language = LanguageOfLine(at);
  std::optional<ConvertedLine> whole;
  if (kHasBraces(language) && !line.typed.ends_with('{')) whole = ReadPlainLine(at, line.typed + " {");
  if (whole) whole->chosenSigns = line.chosenSigns;
  Node* const node = EnterSourceLine(at, whole ? *whole : line).node;
  if (!HoldsSourceLines(node)) return node;
  const std::string head = DecodeLineBreaks(GetNodeBodyText(node));
  const std::string end = EndOfBlock(TokensOf(head, language).code, language);
  if (!end.empty()) KeepVerbatim({Place::After, node}, end);
  return node;
}

EnteredLine EnterLineAlone(LinePlace at, std::string_view line) {
  const std::optional<ConvertedLine> read = ReadPlainLine(at, line);
  return read ? EnterLineAlone(at, *read) : EnteredLine{at.anchor, at.anchor, at.IsBelow()};
}
