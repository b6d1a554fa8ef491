#include "entry/conversion/convert_line.h"

#include <algorithm>
#include <iterator>
#include <unordered_set>
#include <utility>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/conversion/expressions.h"
#include "entry/conversion/line_converter.h"
#include "entry/conversion/scan.h"
#include "outline/node_kinds.h"

namespace {

using scan::npos;

constexpr LanguageSet kSlashComments = IsCOrCppLanguage | IsPascalLanguage | IsJavaLanguage | IsJavaScriptLanguage;

// A comment that begins the line or stands behind its statement.
struct SplitComment {
  size_t position = npos;
  std::string_view opener;
  std::string text;
  std::string_view behind;  // the code that goes on behind "*/"
};
SplitComment FindComment(std::string_view line, int language) {
  const LanguageRow& row = Languages[language];
  SplitComment found;
  const auto take = [&](std::string_view opener, size_t at) {
    if (at < found.position) found.position = at, found.opener = opener;
  };
  constexpr LanguageSet kHasPatterns = IsPerlLanguage | IsRubyLanguage;  // "$#a" and "/^#/" hold no comment
  if (!row.commentStart.empty()) {
    take(row.commentStart,
         kHasPatterns(language) ? FindFirstComment(line, language) : scan::FindUnquoted(row.commentStart, line));
  }
  if (kSlashComments(language)) {
    take("//", scan::FindUnquoted("//", line));
    take("/*", line.find("/*"));
  }
  if (IsPhpLanguage(language)) take("#", scan::FindUnquoted("#", line));
  if (IsPascalLanguage(language)) take("(*", scan::FindUnquoted("(*", line));
  if (IsBasicLanguage(language) && StartsWithNoCase(line, "rem ")) found.position = 0, found.opener = line.substr(0, 4);
  if (found.position == npos) return found;
  const std::string_view text = TrimLeft(line.substr(found.position + found.opener.size()));
  if (const size_t close = found.opener == "(*" ? text.find("*)") : npos; close != npos) {
    found.text = text.substr(0, close);
    return found;
  }
  const size_t own = row.commentEnd.empty() ? npos : text.find(row.commentEnd);
  const size_t block = found.opener == "#" ? npos : text.find("*/");
  const size_t end = own == npos ? block : block == npos ? own : std::max(own, block);
  found.text = std::string(text.substr(0, end));
  const std::string_view behind = block == npos ? "" : Trim(text.substr(block + 2));
  const bool goesOn = !behind.empty() && !behind.starts_with("//") && !behind.starts_with("/*");
  if (found.opener == "/*" && goesOn && scan::FindUnquoted("/*", line) == found.position) {
    found.text = std::string(text.substr(0, block));
    found.behind = behind;
  }
  return found;
}

// An entry that comes up again is offered once, where it came last; statements are all needed.
void OfferOnce(std::vector<HistoryEntry>& entries) {
  std::unordered_set<std::string> known;
  std::ranges::reverse(entries);
  std::erase_if(entries,
                [&](const HistoryEntry& entry) { return entry.source.empty() && !known.insert(entry.text).second; });
  std::ranges::reverse(entries);
}

bool DeclaresParameter(const HistoryEntry& entry) {
  const bool isParameter = entry.state.Has(nsArgument) || entry.state.Has(nsTemplate);
  return entry.state.Kind() == nkIn && isParameter && entry.text.find_first_of(" :=") != npos;
}

}  // namespace

std::string ComposeNodeText(std::string_view head, std::string_view value, int language) {
  std::string text(head);
  if (IsStyleSheetLanguage(language)) return text.append(" // ").append(value);
  if (IsPascalLanguage(language) && head.ends_with('^')) {
    text.pop_back();
    return text.append(" // ^  ").append(value);
  }
  if (language == kBasic && head.ends_with('(')) {
    const size_t open = head.find('(');
    return text.insert(open, " // ").append("  ").append(value);
  }
  return text.append(" //  ").append(value);
}

void AdjustKindForAssignment(std::string_view text, EntryState& state, int language) {
  constexpr std::string_view kOperators = "+-*/%!^&|";
  const size_t equals = scan::FindTopLevel("=", text);
  if (equals == npos || text.substr(equals).starts_with("==")) return;
  const char before = equals > 0 ? text[equals - 1] : ' ';
  const bool isCompound = kOperators.find(before) != npos;
  if (!IsCallHead(TrimRight(text.substr(0, equals - (isCompound || before == ':'))), language)) return;
  const size_t last = text.rfind('='), comment = text.find(" // ");
  const bool isInText = comment < last && last != equals && kOperators.find(text[last - 1]) != npos;
  state.MakeLeaf(isCompound || isInText ? nkInOut : nkOut);
}

ConvertedLine ConvertLine(std::string_view line, const EntryState& state, const LineContext& context) {
  return LineConverter(state, context).Run(line);
}

bool LineConverter::IsKeyword(std::string_view text) const { return ::IsKeyword(text, language); }
bool LineConverter::IsCall(std::string_view text) const { return IsCallHead(text, language); }

Step LineConverter::Apply(std::span<const LineRule> rules) {
  for (const LineRule& rule : rules) {
    if (!Is(rule.languages)) continue;
    const Step step = rule.apply(*this);
    if (step != Step::Next) return step == Step::NextStage ? Step::Next : step;
  }
  return Step::Next;
}

Step LineConverter::Statement(std::string text) {
  line = std::move(text);
  state.MakeTrunk(TrunkKind::Func);
  return Step::Finish;
}

void LineConverter::Record(std::string text) {
  if (text.empty()) return;
  if (!Is(IsPascalLanguage) && StartsWithNoCase(text, "new ")) {
    const std::string_view object = TrimLeft(std::string_view(text).substr(4));
    if (scan::IsIdentifier(object)) text = std::string(object);
  }
  EntryState kind = state;
  AdjustKindForAssignment(text, kind, language);
  kind.hasComment = !comment_.empty();
  kind.opensBlock = false;
  text += std::exchange(comment_, {});
  result.entries.push_back({std::move(text), kind});
}

void LineConverter::Record(std::string text, TNodeKind kind, uint32_t signs, bool isCall) {
  if (text.empty()) return;
  EntryState entry = state;
  entry.SetKind(kind);
  entry.signs = signs;
  entry.isCall = isCall;
  entry.hasComment = Contains(text, "//");
  entry.opensBlock = false;
  result.entries.push_back({std::move(text), entry});
}

void LineConverter::RecordAsTyped(std::string statement, TNodeKind kind) {
  if (statement.empty()) return;
  Record(statement, kind, 0, kind == nkFunc);
  result.entries.back().source = std::move(statement);
}

bool LineConverter::TakeRemark(std::string_view text) {
  const bool isComment = text.starts_with("/*"), isWithin = text.starts_with("* ") && !state.leaf;
  const bool isBrace = text.starts_with('{') && !(Is(IsPascalLanguage) && text.starts_with("{$"));
  if (!isComment && !isWithin && !isBrace && text != "...") return false;
  state.trunk = TrunkKind::Func;
  state.hasComment = true;
  if (text == "...") return result.text = "_note // ...", true;
  const std::string_view rest = TrimLeft(text.substr(isBrace ? 1 : 2));
  const size_t end = rest.find(isBrace ? "}" : "*/");
  result.text = std::string(isWithin ? " %% " : "// ").append(rest.substr(0, end));
  if (!isBrace && end != npos) RecordAsTyped(std::string(Trim(rest.substr(end + 2))));
  return true;
}

// The comment goes with the first text that the line gives.
void LineConverter::TakeStatement(std::string_view text) {
  SplitComment found = Is(IsPascalLanguage) && text.starts_with("{$") ? SplitComment() : FindComment(text, language);
  std::string notes;
  while (found.position != 0 && !found.behind.empty()) {  // "x = 1 /* a */ + 2;"
    notes += found.text;
    line = scan::Head(line, found.position).append(" ").append(found.behind);
    found = FindComment(line, language);
  }
  if (found.position == 0) {
    const bool isNote = text.starts_with("#!") || text.starts_with("#VRML");
    result.text = isNote ? "_note // " + line : (found.opener == "//" ? " %% " : "// ") + found.text;
    state.hasComment = true;
    return;
  }
  if (found.position != npos) line = scan::Head(line, found.position);
  notes += found.text;
  if (!notes.empty()) comment_ = " %% " + notes;
  if (!Trim(line).empty()) ConvertStatement();
  if (result.text.empty()) result.text = text;
}

ConvertedLine LineConverter::Run(std::string_view typed) {
  line = result.typed = std::string(typed);
  if (!TakeRemark(typed)) TakeStatement(typed);
  OfferOnce(result.entries);
  std::ranges::copy_if(result.entries, std::back_inserter(result.parameters), DeclaresParameter);
  result.state = state;
  return std::move(result);
}

void LineConverter::ConvertStatement() {
  constexpr struct {
    LanguageSet languages;
    void (LineConverter::*convert)();
  } kDocuments[] = {
      {IsStyleSheetLanguage, &LineConverter::ConvertStyleLine},
      {IsVrmlLanguage, &LineConverter::ConvertWorldLine},
      {IsMarkupLanguage | LanguageSet::Of(kDTD), &LineConverter::ConvertMarkupLine},
      {LanguageSet::Of(kLisp), &LineConverter::ConvertLispLine},
      {LanguageSet::Of(kSQL), &LineConverter::ConvertQueryLine},
      {kAnyLanguage, &LineConverter::ConvertProgramLine},
  };
  const std::string typed = line;
  const auto* rules = std::ranges::find_if(kDocuments, [&](const auto& each) { return Is(each.languages); });
  (this->*rules->convert)();
  if (!comment_.empty()) {
    state.hasComment = true;
    line += comment_;
  }
  state.opensBlock = state.opensBlock || opensBlock;
  result.text = line.empty() ? typed : line;
}

void LineConverter::ConvertProgramLine() {
  const std::string typed = line;
  Step step = SplitStatements();
  if (result.statement.empty()) {
    result.statement = line;
    if (Trim(typed).starts_with(line + ";")) result.statement += ';';
  }
  for (const auto stage :
       {&LineConverter::Normalize, &LineConverter::TakePrefixWords, &LineConverter::ConvertStatementForms,
        &LineConverter::ConvertRoutineForms, &LineConverter::ConvertTypeForms, &LineConverter::ConvertDataForms}) {
    if (step == Step::Next) step = (this->*stage)();
  }
  if (step == Step::Done) return;
  FinishStatement();
  AddDirectives();
  line = ConvertCallLine(line);
  if (exported.empty()) return;
  line = Contains(line, " // ") ? ReplaceAll(line, " // ", " // " + exported + " ") : line + " // " + exported;
}
