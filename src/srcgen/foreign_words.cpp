#include "srcgen/foreign_words.h"

#include <unordered_map>

#include "base/text.h"
#include "outline/document_role.h"
#include "outline/markup.h"
#include "outline/node_walk.h"
#include "srcgen/source_text.h"

namespace {

struct ForeignRow {
  LanguageSet languages;
  std::string_view words;
};
constexpr LanguageSet kScripts = IsJavaScriptLanguage | IsPhpLanguage, kCs = LanguageSet::Of(kCS);
constexpr ForeignRow kForeign[] = {
    {IsCOrCppLanguage | IsJavaLanguage | kScripts | kCs | LanguageSet::Of(kLSL),
     "asm begin end except gets implementation inherited initialization "
     "packed printf program record unless until uses"},
    {IsCOrCppLanguage | IsJavaLanguage | IsJavaScriptLanguage | kCs | LanguageSet::Of(kLSL), "exit global use"},
    {IsCLanguage | LanguageSet::Of(kLSL), "class friend namespace new using"},
    {IsCOrCppLanguage | kScripts | kCs, "throws"},
    {kCs, "friend typedef union"},
    {IsJavaLanguage | kScripts, "on option repeat using"},
    {kScripts, "synchronized"},
    {IsJavaScriptLanguage, "or"},
    {IsPerlLanguage | IsRubyLanguage, "struct"},
    {IsPhpLanguage, "import package with"},
    {IsBasicLanguage, "begin except record repeat"},
};

// Some languages read their words in any case.
struct AnyCase {
  size_t operator()(std::string_view word) const { return word.empty() ? 0 : word.size() * 32 + word[0] % 32; }
  bool operator()(std::string_view a, std::string_view b) const { return EqualsNoCase(a, b); }
};

bool IsForeign(const std::string& word, int language) {
  static const auto languagesOf = [] {
    std::unordered_map<std::string, LanguageSet, AnyCase, AnyCase> found;
    for (const ForeignRow& row : kForeign) {
      for (const std::string& each : Split(row.words, " ")) found[each] = found[each] | row.languages;
    }
    return found;
  }();
  const auto found = languagesOf.find(word);
  return found != languagesOf.end() && found->second(language);
}

}  // namespace

bool IsNameHere(const GenerationRun& run, const Node* node) {
  if (!IsFuncNode(node) || !IsForeign(node->rec.name, run.language)) return false;
  const Node* owner = MemberOwner(node);
  if (!node->HasChildren() || !owner || IsClassNode(owner)) return true;
  const bool isAtTop = (!owner->Parent() && IsAtTop(run.document.role)) || IsPhpBlockNode(owner);
  return (isAtTop && DeclaresAtTop(run.language)) ||
         (SourceHead(node).empty() && (isAtTop || FindChild(node, IsArgumentNode)));
}
