#include "srcgen/run.h"

#include <utility>

#include "base/text.h"
#include "outline/node_walk.h"
#include "srcgen/language_table.h"

SourceRange MarkedSiblings(const Document& document) {
  Node *marked = document.marked, *selected = document.tree.Selected();
  if (!marked || !selected || marked == selected || marked->Parent() != selected->Parent()) return {};
  if (document.tree.IsBefore(selected, marked)) std::swap(marked, selected);
  return {marked, selected->LastDescendant()};
}

GenerationRun::GenerationRun(Document& tree, Target output)
    : document(tree), target(output), reading_(tree.tree, tree.language) {
  Speak(tree.language);
}

void GenerationRun::Speak(int newLanguage) {
  language = newLanguage;
  table = &TableOf(language);
  generator = table->generator;
}

TKeywordCode GenerationRun::KeywordOf(const Node* node) const {
  const std::string& name = node->rec.name;
  const TKeywordCode code = ::KeywordOf(node);
  if (code == kwExit && !IsBasicLanguage(language)) return kNoKeyword;  // written as any call
  if (code == kwElse && name.starts_with("else if")) return kwElseIf;
  if (code == kwElse && node->Parent() && KeywordOf(MemberOwner(node)) == kwSwitch) {
    const Node* before = GetPrevCodeSibling(node);
    if (before && KeywordOf(before) == kwCase) return kwDefault;
  }
  if (IsBasicLanguage(language) && Contains(name, " ")) {
    constexpr std::pair<std::string_view, Keyword> kPhrases[] = {{"do while ", kwDoWhile},
                                                                 {"do until ", kwDoUntil},
                                                                 {"select case ", kwSwitch},
                                                                 {"case else ", kwDefault},
                                                                 {"for each ", kwForEach}};
    for (const auto& [phrase, meaning] : kPhrases) {
      if (StartsWithNoCase(name + " ", phrase)) return meaning;
    }
  }
  return IsHolderNode(node) ? TKeywordCode{kwContinued} : code;  // a note that is reached is one for this language
}

RunScope::RunScope(GenerationRun& run, int language)
    : run_(run),
      before_(std::exchange(static_cast<RangeState&>(run), {})),
      language_(run.language),
      reading_(run.document.tree, language) {
  run.Speak(language);
}

RunScope::RunScope(GenerationRun& run) : RunScope(run, run.language) {}

RunScope::~RunScope() {
  static_cast<RangeState&>(run_) = std::move(before_);
  run_.Speak(language_);
}
