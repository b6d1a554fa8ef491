#include "outline/sign_captions.h"

#include "base/languages.h"
#include "base/vocabulary.h"
#include "outline/surroundings.h"

namespace {

const SignWords& WordsFor(const SignCaptions& captions, TNodeKind kind, bool isInterface) {
  if (kind == nkClass) return captions.classNode;
  if (kind == nkFunc || kind == nkVirtual) return captions.function;
  return isInterface && captions.hasRelations ? captions.relation : captions.data;
}

}  // namespace

std::string_view GetAttributeCaption(int sign, const Node* node, int language) {
  const SignCaptions& captions = *VocabularyOf(language).menuCaptions;
  const size_t index = static_cast<size_t>(sign);
  const bool isProgram = !IsTextLanguage(language);
  // A class at the top is nobody's inner class.
  if (isProgram && IsClassNode(node) && node->Level() <= 1 && 1u << sign == nsArgument) return {};
  if (!node) return captions.noNode[index];
  if (isProgram && IsFuncOrVirtualNode(node) && KeywordOf(node) != kNoKeyword) return {};
  return WordsFor(captions, node->rec.kind, IsInterfaceNode(node))[index];
}

std::string_view GetDialogAttributeCaption(int sign, TNodeKind kind, bool isInterface, int language) {
  return WordsFor(*VocabularyOf(language).dialogCaptions, kind, isInterface)[static_cast<size_t>(sign)];
}
