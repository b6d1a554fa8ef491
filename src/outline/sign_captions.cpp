#include "outline/sign_captions.h"

#include <map>

#include "base/languages.h"
#include "base/text.h"
#include "base/vocabulary.h"
#include "outline/node_walk.h"
#include "settings/own_files.h"

namespace {

using Captions = std::map<std::string, std::vector<std::string>, std::less<>>;  // by their use, which stands first

const Captions& CaptionsOf(std::string_view heading) {
  static std::map<std::string, Captions, std::less<>> known;
  const auto [found, isNew] = known.try_emplace(std::string(heading));
  if (isNew && !heading.empty()) {
    for (const std::string& line : ShippedLines("sign_captions.txt", heading)) {
      std::vector<std::string> words = Split(line, "|");
      found->second.emplace(words[0], std::move(words));
    }
  }
  return found->second;
}

std::string_view CaptionFor(const Captions& captions, std::string_view use, int sign) {
  const auto found = captions.find(use);
  const size_t column = static_cast<size_t>(sign) + 1;
  return found == captions.end() || column >= found->second.size() ? "" : std::string_view(found->second[column]);
}

std::string_view UseOf(const Captions& captions, TNodeKind kind, bool isInterface) {
  if (kind == nkClass) return "class";
  if (kind == nkFunc || kind == nkVirtual) return "function";
  return isInterface && captions.contains("relation") ? "relation" : "data";
}

}  // namespace

std::string_view GetAttributeCaption(int sign, const Node* node, int language) {
  const Captions& captions = CaptionsOf(VocabularyOf(language).menuCaptions);
  const bool isProgram = !IsTextLanguage(language);
  // A class at the top is nobody's inner class.
  if (isProgram && IsClassNode(node) && node->Level() <= 1 && 1u << sign == nsArgument) return {};
  if (!node) return CaptionFor(captions, "any", sign);
  if (isProgram && IsFuncOrVirtualNode(node) && KeywordOf(node) != kNoKeyword) return {};
  return CaptionFor(captions, UseOf(captions, node->rec.kind, IsInterfaceNode(node)), sign);
}

std::string_view GetDialogAttributeCaption(int sign, TNodeKind kind, bool isInterface, int language) {
  const Captions& captions = CaptionsOf(VocabularyOf(language).dialogCaptions);
  return CaptionFor(captions, UseOf(captions, kind, isInterface), sign);
}
