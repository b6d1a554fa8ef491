// What is typed line by line is compared as a whole with what its nodes write, since a line can change what those
// before it say: an "else" that goes to another "if", a value that the next statement takes.
#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "base/languages.h"
#include "base/line_marks.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/block_ends.h"
#include "entry/enter_item.h"
#include "entry/line_levels.h"
#include "entry/same_source.h"
#include "entry/source_line_entry.h"
#include "entry/typed_place.h"
#include "outline/document.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/parts.h"

namespace {

constexpr LanguageSet kCompared = IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPerlLanguage |
                                  IsPythonLanguage | IsRubyLanguage | LanguageSet::Of(kLSL, kPHP2);

// What lines leave open; of "#if", "#else" and "#endif" the first branch tells what they open and end.
class Branches {
 public:
  void Add(const std::string& line, int language) {
    const std::string_view directive =
        IsCOrCppLanguage(language) && line.starts_with('#') ? TrimLeft(std::string_view(line).substr(1)) : "";
    if (directive.starts_with("if")) {
      branches_.push_back({brackets_, !branches_.empty() && branches_.back().isOther});
    } else if (directive.starts_with("endif") && !branches_.empty()) {
      branches_.pop_back();
    } else if (directive.starts_with("el") && !branches_.empty()) {
      Branch& branch = branches_.back();
      divideBlock_ = divideBlock_ || (!branch.isOther && brackets_ != branch.open);
      branch.isOther = true;
    } else if (branches_.empty() || !branches_.back().isOther) {
      AddCode(line, language);
    }
  }
  bool AreOpen() const {
    return !branches_.empty() || openWords_ > 0 || awaitsBlock_ || !openText_.empty() || !brackets_.empty();
  }
  bool DivideBlock() const { return divideBlock_; }  // it begins or ends in one of them

 private:
  struct Branch {
    std::string open;
    bool isOther = false;
  };
  void AddCode(const std::string& line, int language) {
    openText_ += line + "\n";
    const SourceTokens tokens = TokensOf(openText_, language);
    if (tokens.isOpen) return;
    openText_.clear();
    if (tokens.code.empty()) return;
    brackets_ = OpenBrackets(tokens.code, std::move(brackets_));
    if (IsRubyLanguage(language)) openWords_ += CountOpenRubyBlocks(tokens.code);
    awaitsBlock_ = IsPythonLanguage(language) && tokens.code.back() == ":";
  }

  std::string brackets_, openText_;  // the lines of a text that goes on
  int openWords_ = 0;                // blocks that words open
  bool awaitsBlock_ = false;
  std::vector<Branch> branches_;
  bool divideBlock_ = false;
};

// A statement or a routine with all that stands in it, as far as it was typed.
struct Piece {
  NodeRef parent, before, behind;
  std::vector<std::string> lines;
  std::vector<int> levels;  // of these lines
  Branches branches;
  std::string written;   // by its nodes: whoever changed them since meant it
  uint64_t changes = 0;  // of the tree until then
  size_t compared = 0;   // what was written says the same up to there
  NodeRef kept;          // holds the lines from this one on as they were typed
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
  int LevelOf(LinePlace at) const { return int(at.Parent()->Level()) - int(parent->Level()); }
  void Add(const std::string& line, LinePlace at, int language) {
    lines.push_back(line);
    branches.Add(line, language);
    levels.push_back(LevelOf(at));
  }
} piece;

std::string WrittenSoFar(LinePlace at) {
  Node* const first = piece.First();
  if (!first || first == piece.behind || !piece.Holds(at)) return {};
  const LinePlace behind = BehindSingleStatements(at);  // which may lie further out than the piece
  // Less the place's indentation.
  return std::string(TrimRight(WrittenBefore(first, piece.Holds(behind) ? behind : at)));
}

void NoteWritten(LinePlace at) {
  const std::string before = std::exchange(piece.written, WrittenSoFar(at));
  if (piece.written.compare(0, piece.compared, before, 0, piece.compared) != 0) piece.compared = 0;
  piece.changes = piece.parent->Owner().Changes();
}
// Nobody has changed what was written.
bool IsKnown(LinePlace at) {
  if (!piece.HasItsPlace() || piece.lines.empty()) return false;
  return piece.changes == piece.parent->Owner().Changes() || piece.written == WrittenSoFar(at);
}

// The sign that ends a statement may be missing where it was typed.
std::vector<std::string> Plain(const std::string& source, int language) {
  std::vector<std::string> code;
  for (std::string& token : CodeSaidBy(source, language)) {
    const bool isEnd = token == ";" && !code.empty() && code.back() == "}";
    if (!isEnd) code.push_back(std::move(token));
  }
  while (!code.empty() && HasWord(" ; , ", code.back())) code.pop_back();
  return code;
}

bool IsSame(const std::string& written, int language) {
  return Plain(written, language) == Plain(Join(piece.lines, "\n"), language);
}

// Another node may have been added since.
bool IsBehindKeptLines(LinePlace at) { return piece.kept && piece.kept == Last().last && IsBehindLast(at); }

// From the first line that stays as it was typed.
bool AreKeptLinesOpen(int language) {
  Branches branches;
  for (size_t at = piece.keptFrom; at < piece.lines.size(); ++at) branches.Add(piece.lines[at], language);
  return branches.AreOpen();
}

// The last line is all that is new: the longer a routine, the more that saves.
bool AddsLastLine(int language) {
  const std::string_view added = std::string_view(piece.written).substr(piece.compared);
  return piece.compared > 0 && Contains(" \n", added.substr(0, 1)) && !added.empty() &&
         TokensOf(added, language).code == TokensOf(piece.lines.back(), language).code;
}

// Where all brackets are closed, nothing may stand behind the last line either.
bool IsAsTyped(int language) {
  if (!AddsLastLine(language) && !IsSame(piece.written, language)) return false;
  const bool hasSameEnd = !piece.written.empty() && piece.lines.back().ends_with(piece.written.back());
  piece.compared = hasSameEnd ? piece.written.size() : 0;
  if (piece.branches.AreOpen()) return true;
  Node* const last = piece.behind ? piece.behind->PrevSibling() : piece.parent->LastChild();
  const std::string whole = WrittenBy(piece.First(), last);
  return TrimRight(whole) == piece.written || IsSame(whole, language);
}

// A line that was typed without its ";" has one, which shows with the next line.
bool IsAsTypedWithEnd(int language) {
  if (IsAsTyped(language)) return true;
  if (piece.lines.size() < 2 || IsJavaScriptLanguage(language)) return false;
  std::string& before = piece.lines.end()[-2];
  // "A_MACRO" and "f(a)" above "int a;" have none, nor has what a directive stands in.
  const bool isAtTop = !piece.parent->Parent() && !piece.branches.AreOpen();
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
  NoteWritten({Place::After, piece.kept});
  return {piece.kept, piece.kept};
}

// In Python nothing but its place shows what a line belongs to: each is a node of its own.
EnteredLine EnterEachKeeping(size_t from) {
  ErasePiece();
  LinePlace at = piece.Start();
  EnteredLine entered;
  for (size_t i = 0; i < piece.lines.size(); ++i) {
    while (piece.LevelOf(at) > piece.levels[i]) at = {Place::After, at.Parent()};
    const std::string& line = piece.lines[i];
    entered = i < from ? EnterLineAlone(at, line) : EnterLineAlone(at, {.typed = line, .text = line}, true);
    at = entered.Next();
  }
  NoteWritten(at);
  return entered;
}

// The lines once more, from this one on as they were typed.
EnteredLine EnterKeeping(size_t from, int language) {
  if (IsPythonLanguage(language)) return EnterEachKeeping(from);
  ErasePiece();
  LinePlace at = piece.Start();
  for (size_t i = 0; i < from; ++i) at = EnterLineAlone(at, piece.lines[i]).Next();
  piece.keptFrom = from;
  const std::string lines = KeptLines(language);
  if (from > 0) {
    const EnteredLine entered = EnterLineAlone(at, {.typed = lines, .text = lines}, true);
    NoteWritten(entered.Next());
    return entered;
  }
  piece.kept = KeepVerbatim(at, lines);
  return GoOnKeeping(language);
}

// The last line says something else among the nodes than where it was typed. As few lines as possible stay as they
// were: that one, the statement that it goes on with, or a block around it.
EnteredLine KeepSmallest(int language, bool dividesBlock) {
  const std::vector<int> levels =
      IsPythonLanguage(language) ? piece.levels : LevelsOfLines(Join(piece.lines, "\n"), language);
  const size_t last = piece.lines.size() - 1;
  int level = levels[last] + 1;
  int directives = dividesBlock;  // whose "#if" stands further up
  for (size_t from = last; from > 0; --from) {
    const std::string& line = piece.lines[from];
    const bool isHead = levels[from] != kWithinText && levels[from] < level && !GoesOnWithPiece(line, language);
    if (dividesBlock && from < last) directives += line.starts_with("#endif") - line.starts_with("#if");
    if (directives > 0 || (from < last && !isHead)) continue;
    const EnteredLine entered = EnterKeeping(from, language);
    const bool isEach = IsPythonLanguage(language);
    const bool isAlone = !isEach && GetNodeBodyText(entered.node) == EncodeLineBreaks(KeptLines(language));
    if ((isAlone || isEach || from == last) && IsAsTyped(language)) {
      if (isAlone) piece.kept = entered.node;
      return entered;
    }
    if (from < last) level = levels[from];
  }
  return EnterKeeping(0, language);
}

// Blocks of Python end where the next line stands further out.
bool IsBehindLastBlock(LinePlace at, int language) {
  if (IsBehindLast(at)) return true;
  Node* const last = Last().last;
  return IsPythonLanguage(language) && last && at.place == Place::After && last->IsInside(at.anchor) &&
         IsBehindLast({Place::After, last}) && at.anchor->LastDescendant() == last->LastDescendant();
}

EnteredLine EnterCompared(LinePlace at, const ConvertedLine& line) {
  const KeptElsewhere kept;  // what the line says is kept, whichever nodes say it
  const int language = LanguageOfLine(at);
  if (!kCompared(language) || IsTextLanguage(DocumentOf(at.anchor).language)) return EnterLineAlone(at, line);
  const bool isBehind = IsBehindLastBlock(at, language);
  const bool goesOn = isBehind && (GoesOnWithPiece(line.typed, language) || IsUnfinished(language) ||
                                   GoesOnWithStatement(at, line.typed, language));
  const bool endsOther = (!line.typed.empty() && Contains("})]", line.typed.substr(0, 1))) ||  // the block around it
                         (IsRubyLanguage(language) && GoesOnWithPiece(line.typed, language));
  if (IsBehindKeptLines(at) && (AreKeptLinesOpen(language) || (goesOn && !endsOther))) {
    piece.Add(line.typed, at, language);
    return GoOnKeeping(language);
  }
  piece.kept = {};
  const bool isKnown = isBehind && IsKnown(at);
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
  piece.Add(line.typed, at, language);
  if (line.typed.starts_with("#el") && IsCOrCppLanguage(language) && piece.branches.DivideBlock()) {
    return KeepSmallest(language, true);
  }
  const EnteredLine entered = EnterLineAlone(at, line);
  constexpr size_t kLongest = 1000;  // lines
  if (!piece.HasItsPlace() || !piece.Holds(entered.last) || !piece.Holds(entered.Next()) ||
      piece.lines.size() > kLongest) {
    piece = {};
    return entered;
  }
  NoteWritten(entered.Next());
  // A comment stands before the statement of "if (a)", and "new A();" waits for what may be given it.
  const bool isWaiting = TokensOf(line.typed, language).code.empty() || line.typed.starts_with("new ");
  if (isWaiting || IsUnfinished(language) || IsAsTypedWithEnd(language)) return entered;
  return KeepSmallest(language, false);
}

}  // namespace

bool GoesOnWithKeptLines(LinePlace at) {
  const int language = LanguageOfLine(at);
  return kCompared(language) && IsBehindKeptLines(at) && AreKeptLinesOpen(language);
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
