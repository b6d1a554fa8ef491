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
#include "entry/source_line_entry.h"
#include "outline/document.h"
#include "outline/node_language.h"

namespace {

constexpr LanguageSet kCompared =
    IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | IsPerlLanguage | LanguageSet::Of(kLSL);

// A statement or a routine with all that stands in it, as far as it was typed.
struct Piece {
  NodeRef parent, before, behind;
  std::vector<std::string> lines;
  std::string written;                     // by its nodes: whoever changed them since meant it
  NodeRef kept;                            // one node that holds all lines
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

// Of "#if", "#else" and "#endif" the first branch tells what the lines open and end.
struct Directives {
  std::string code;           // without the other branches
  bool dividesBlock = false;  // a block begins in a branch and ends outside of it
};
Directives ReadDirectives(int language) {
  Directives read;
  struct Branch {
    std::string open;
    bool isOther = false;
  };
  std::vector<Branch> branches;
  const auto open = [&] { return OpenBrackets(TokensOf(read.code, language).code); };
  for (const std::string& line : piece.lines) {
    if (line.starts_with("#if")) {
      branches.push_back({open(), !branches.empty() && branches.back().isOther});
    } else if (line.starts_with("#e") && !line.starts_with("#error") && !branches.empty()) {
      Branch& branch = branches.back();
      const bool isElse = !branch.isOther && !line.starts_with("#endif");
      read.dividesBlock = read.dividesBlock || (isElse && open() != branch.open);
      branch.isOther = true;
      if (line.starts_with("#endif")) branches.pop_back();
    } else if (branches.empty() || !branches.back().isOther) {
      read.code += line + "\n";
    }
  }
  return read;
}

bool IsOpen(int language) {
  const SourceTokens tokens = TokensOf(ReadDirectives(language).code, language);
  return tokens.isOpen || !OpenBrackets(tokens.code).empty();
}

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
  if (isAtTop || UpperCase(before) == before || piece.lines.back().starts_with('#')) return false;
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

EnteredLine KeepPiece() {
  ErasePiece();
  const std::string lines = Join(piece.lines, "\n");
  Node* const node = KeepVerbatim(piece.Start(), lines);
  piece.kept = node;
  Remember(node, node, lines);
  return {node, node};
}

// The lines once more, the last one as it was typed; when that doesn't help, one node holds them all.
EnteredLine EnterAgain(int language) {
  ErasePiece();
  EnteredLine entered;
  LinePlace at = piece.Start();
  for (size_t i = 0; i < piece.lines.size(); ++i) {
    const std::optional<ConvertedLine> line = ReadPlainLine(at, piece.lines[i]);
    if (!line) continue;
    entered = EnterLineAlone(at, *line, i + 1 == piece.lines.size());
    at = entered.Next();
  }
  piece.written = WrittenSoFar(at);
  return IsAsTyped(language) ? entered : KeepPiece();
}

}  // namespace

EnteredLine EnterSourceLine(LinePlace at, const ConvertedLine& line) {
  const KeptElsewhere kept;  // what the line says is kept, whichever nodes say it
  const int language = LanguageOfLine(OwnerOfLines(at.Parent()), GetNodeLanguage(at.anchor, at.IsBelow()));
  if (!kCompared(language) || IsTextLanguage(DocumentOf(at.anchor).language)) return EnterLineAlone(at, line);
  const bool isBehind = IsBehindLast(at);
  const bool goesOn = isBehind && (GoesOnWithPiece(line.typed, language) || IsUnfinished(language) ||
                                   GoesOnWithStatement(at, line.typed, language));
  const bool endsOther = !line.typed.empty() && Contains("})]", line.typed.substr(0, 1));  // the block around it
  if (piece.kept && isBehind && (IsOpen(language) || (goesOn && !endsOther))) {
    piece.lines.push_back(line.typed);
    const std::string lines = Join(piece.lines, "\n");
    BecomeVerbatim(piece.kept, lines);
    Remember(piece.kept, piece.kept, lines);
    return {piece.kept, piece.kept};
  }
  const bool isKnown =
      isBehind && !piece.kept && piece.HasItsPlace() && !piece.lines.empty() && piece.written == WrittenSoFar(at);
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
  const bool endsBranch = line.typed.starts_with("#e") && IsCOrCppLanguage(language);
  if (endsBranch && ReadDirectives(language).dividesBlock) return KeepPiece();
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
  return EnterAgain(language);
}

EnteredLine EnterSourceLine(LinePlace at, std::string_view line) {
  const std::optional<ConvertedLine> read = ReadPlainLine(at, KeepLineMarkWords(line));
  return read ? EnterSourceLine(at, *read) : EnteredLine{at.anchor, at.anchor, at.IsBelow()};
}

EnteredLine EnterLineAlone(LinePlace at, std::string_view line) {
  const std::optional<ConvertedLine> read = ReadPlainLine(at, line);
  return read ? EnterLineAlone(at, *read) : EnteredLine{at.anchor, at.anchor, at.IsBelow()};
}
