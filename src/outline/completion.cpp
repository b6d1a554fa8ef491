#include "outline/completion.h"

#include "base/languages.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "settings/lists.h"
#include "settings/own_files.h"

namespace {

constexpr std::string_view kBrackets = "([<";

std::string_view LastWord(std::string_view line) {
  const size_t before = line.find_last_of("\t )]>([<.");
  const size_t start = before == line.npos ? 0 : before + 1;
  if (start == line.size()) return !line.empty() && Contains(kBrackets, line.substr(before)) ? line.substr(before) : "";
  return line.substr(start > 0 && line[before] == '.' ? before : start);
}

std::string CompletionsFile(std::string_view name) {
  return TemplatePath(std::string("Completions_").append(name).append(".pat"));
}

bool TakesComment(const CompletionRequest& request, std::string_view prefix, std::string_view word) {
  if (!request.node) return false;
  const bool behindMark = prefix.ends_with("//") || prefix.ends_with("// ");
  if (prefix.empty() || (behindMark && (request.isOutputLeaf || TrimRight(prefix).ends_with("(out) //")))) return true;
  return word.starts_with('.') && !Contains(prefix, " ");
}

// What the nearest node at the same level, or at the same place in its group, begins with the word.
std::optional<std::string> FromNeighbours(const CompletionRequest& request, std::string_view prefix,
                                          std::string_view word, bool forward) {
  const Node* const node = request.node;
  const bool samePlace = node->Parent() && node->Parent()->rec.name.empty();
  const size_t index = samePlace ? node->SiblingIndex() : 0;
  const bool heads = Contains(prefix, "//");
  const auto next = [&](const Node* from) { return forward ? from->Next() : from->Prev(); };
  for (const Node* each = forward && request.isNew ? node : next(node); each; each = next(each)) {
    if (each->Level() != node->Level() || (samePlace && each->SiblingIndex() != index)) continue;
    if (const std::string head = GetNodeHeadText(each); head.starts_with(word)) return head;
    if (!heads && each->rec.name.starts_with(word)) return each->rec.name;
  }
  return std::nullopt;
}

// A replacement of "%%" by "// text %%" is a text to be offered.
std::optional<std::string> FromReplacements(std::string_view word) {
  constexpr std::string_view kStart = "// ", kEnd = " %%";
  for (const StoredEntry& entry : Lists.replaces.entries) {
    const std::string_view text = entry.second;
    if (entry.key != "%%" || !text.starts_with(kStart) || !text.ends_with(kEnd)) continue;
    if (text.substr(kStart.size()).starts_with(word)) {
      return std::string(text.substr(kStart.size(), text.size() - kStart.size() - kEnd.size()));
    }
  }
  return std::nullopt;
}

}  // namespace

std::string GetCompletionsAllFileName() { return CompletionsFile("All"); }

std::string GetCompletionsFileName(int language, const Memo* memo) {
  if (language == kText && memo) {
    const std::string extension = UpperCase(GetMemoFileExt(memo));
    const std::string own = CompletionsFile(std::string_view(extension).substr(extension.starts_with('.')));
    if (!extension.empty() && FileExists(own)) return own;
  }
  return CompletionsFile(Languages[language].displayName);
}

Completion CompleteLastWord(const CompletionRequest& request, const CompletionLookup& lookup) {
  const std::string word(LastWord(request.line));
  if (word.empty()) return {};
  const std::string prefix(request.line.substr(0, request.line.size() - word.size()));

  const auto inList = lookup({GetCompletionsFileName(request.language, request.memo), word,
                              TakesComment(request, prefix, word), request.expands, request.node});
  if (inList) {
    const bool bracketTwice = prefix.ends_with('<') && inList->starts_with('<');
    return {prefix + inList->substr(bracketTwice), true};
  }
  if (request.language == kText && request.node) {
    if (!IsNumeric(word)) {
      if (const auto text = FromNeighbours(request, prefix, word, true)) return {prefix + *text, true};
    } else if (const std::string today = FormatDate(Now(), Lists.dateFormatToMemos.Current());
               today.starts_with(word)) {
      return {today, true};
    }
    if (const auto text = FromNeighbours(request, prefix, word, false)) return {prefix + *text, true};
    if (const auto text = FromReplacements(word)) return {prefix + *text, true};
  }
  if (const auto text = lookup({GetCompletionsAllFileName(), word, true, request.expands, request.node})) {
    return {*text, true};
  }
  return {prefix, false};
}

Completion CompleteLastWordInText(const CompletionRequest& request, const CompletionLookup& lookup) {
  static const Regex lineMarks(" * CRLF *");
  Completion completion = CompleteLastWord(request, lookup);
  completion.text = lineMarks.ReplaceAll(completion.text, "");
  return completion;
}
