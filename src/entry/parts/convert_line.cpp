#include "entry/parts/convert_line.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>

#include "base/source_scanner.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "entry/parts/expressions.h"
#include "entry/parts/line_converter.h"
#include "outline/node_kinds.h"

// Takes the comments off a line, and returns what they say.
static std::string TakeComments(std::string& line, int language) {
  std::string remark;
  const std::vector<SourceToken> tokens = ScanSource(line, language);
  for (const SourceToken& token : tokens) {
    if (token.isComment) AddRemark(remark, line.substr(token.begin, token.end - token.begin), language);
  }
  for (const SourceToken& token : std::views::reverse(tokens)) {
    if (token.isComment) line = scan::Head(line, token.begin) + " " + scan::Tail(line, token.end);
  }
  line = std::string(Trim(line));
  return remark;
}

std::string WithText(std::string_view name, std::string_view text) {
  return std::string(name).append(text.empty() ? "" : " // ").append(text);
}

std::string DividedAt(std::string_view line, size_t end) {
  return WithText(scan::Head(line, end), scan::Tail(line, end));
}

std::string ComposeNodeText(std::string_view head, std::string_view value, int language) {
  const bool isPointer = IsPascalLanguage(language) && head.ends_with('^');
  const std::string_view mark = isPointer ? " // ^  " : IsStyleSheetLanguage(language) ? " // " : " //  ";
  return std::string(head.substr(0, head.size() - isPointer)).append(mark).append(value);
}

size_t FindEquals(std::string_view line) {
  const size_t equals = scan::FindTopLevel("=", line);
  return equals != npos && line.substr(equals).starts_with("==") ? npos : equals;
}

void AdjustKindForAssignment(std::string_view text, EntryState& state, int language) {
  constexpr std::string_view kOperators = "+-*/%!^&|";
  const size_t equals = FindEquals(text);
  if (equals == npos) return;
  const char before = equals > 0 ? text[equals - 1] : ' ';
  const bool isCompound = kOperators.find(before) != npos;
  if (!ParseCallHead(TrimRight(text.substr(0, equals - (isCompound || before == ':'))), language).isWhole) return;
  const size_t last = text.rfind('='), comment = text.find(" // ");
  const bool isInText = comment < last && last != equals && kOperators.find(text[last - 1]) != npos;
  state.SetKind(isCompound || isInText ? nkInOut : nkOut);
}

ConvertedLine ConvertLine(std::string_view line, const EntryState& state, const LineContext& context) {
  return LineConverter(state, context).Run(line);
}

bool LineConverter::IsKeyword(std::string_view text) const { return ::IsKeyword(text, language); }
bool LineConverter::IsCall(std::string_view text) const { return ParseCallHead(text, language).isWhole; }

void LineConverter::Record(std::string text) {
  if (text.empty()) return;
  EntryState kind = state;
  AdjustKindForAssignment(text, kind, language);
  kind.hasComment = !comment_.empty();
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
  result.entries.push_back({std::move(text), entry});
}

void LineConverter::RecordAsTyped(std::string statement, TNodeKind kind) {
  if (statement.empty()) return;
  Record(std::move(statement), kind, 0, kind == nkFunc);
  result.entries.back().isStatement = true;
}

bool LineConverter::TakeRemark(std::string_view text) {
  const bool isComment = text.starts_with("/*"), isWithin = text.starts_with("* ") && !state.leaf;
  const bool isBrace = text.starts_with('{') && !(Is(IsPascalLanguage) && text.starts_with("{$"));
  if (!isComment && !isWithin && !isBrace && text != "...") return false;
  state.trunk = nkFunc;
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
  constexpr std::pair<LanguageSet, void (LineConverter::*)()> kDocuments[] = {
      {IsStyleSheetLanguage, &LineConverter::ConvertStyleLine},
      {IsVrmlLanguage, &LineConverter::ConvertWorldLine},
      {IsMarkupLanguage | LanguageSet::Of(kDTD), &LineConverter::ConvertMarkupLine},
      {LanguageSet::Of(kLisp), &LineConverter::ConvertLispLine},
      {LanguageSet::Of(kSQL), &LineConverter::ConvertQueryLine},
      {kAnyLanguage, &LineConverter::ConvertProgramLine},
  };
  const bool isDirective = Is(IsPascalLanguage) && text.starts_with("{$");
  std::string code(text);
  const std::string remark = isDirective ? "" : TakeComments(code, language);
  result.text = text;
  if (code.empty() && FindFirstComment(text, language) == 0) {
    const bool isNote = text.starts_with("#!") || text.starts_with("#VRML");
    result.text = isNote ? "_note // " + line : (text.starts_with("//") ? " %% " : "// ") + remark;
    state.hasComment = true;
  }
  if (code.empty()) return;
  line = code;
  if (!remark.empty()) comment_ = " %% " + remark;
  const auto* rules = std::ranges::find_if(kDocuments, [&](const auto& each) { return Is(each.first); });
  (this->*rules->second)();
  state.hasComment = state.hasComment || !comment_.empty();
  line += comment_;
  result.text = line.empty() ? code : line;
}

ConvertedLine LineConverter::Run(std::string_view typed) {
  line = result.typed = std::string(typed);
  if (!TakeRemark(typed)) TakeStatement(typed);
  // An entry that comes up again is offered once, where it came last; statements are all needed.
  std::unordered_set<std::string> known;
  std::ranges::reverse(result.entries);
  std::erase_if(result.entries,
                [&](const HistoryEntry& entry) { return !entry.isStatement && !known.insert(entry.text).second; });
  std::ranges::reverse(result.entries);
  result.state = state;
  return std::move(result);
}

void LineConverter::ConvertProgramLine() {
  Step step = Step::Next;
  for (const auto stage : {&LineConverter::SplitStatements, &LineConverter::Normalize, &LineConverter::TakePrefixWords,
                           &LineConverter::ConvertStatementForms, &LineConverter::ConvertRoutineForms,
                           &LineConverter::ConvertTypeForms, &LineConverter::ConvertDataForms}) {
    if (step == Step::Next) step = (this->*stage)();
  }
  if (step == Step::Done) return;
  FinishStatement();
  line = ConvertCallLine(line);
  AddDirectives();
  if (exported.empty()) return;
  line = Contains(line, " // ") ? ReplaceAll(line, " // ", " // " + exported + " ") : line + " // " + exported;
}
