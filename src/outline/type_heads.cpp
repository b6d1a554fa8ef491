#include "outline/type_heads.h"

#include <algorithm>
#include <cctype>

#include "base/modifiers.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/defined_classes.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "settings/option.h"

namespace {

// "Shape", "std::vector<int>", but "EXPORTED".
bool NamesClass(std::string_view word) {
  const bool hasCapital = !word.empty() && std::isupper(static_cast<unsigned char>(word[0]));
  return Contains(word, "::") ||
         (hasCapital && std::ranges::any_of(word, [](unsigned char c) { return std::islower(c); }));
}

// Bases without a word of their own are private in C++, which nobody means.
std::string WithAccess(std::string_view bases) {
  std::string text;
  for (const std::string& base : SplitAtCommas(bases)) {
    const bool saysAccess = IsWordBeforeBase(SplitAt(base, " ").before);
    text.append(text.empty() ? "" : ", ").append(saysAccess ? "" : "public ").append(base);
  }
  return text;
}

}  // namespace

size_t PosOfColon(std::string_view text) {
  for (TopLevelScan scan(text, kNone); scan.Next();) {
    if (*scan != ':') continue;
    if (!text.substr(scan.At() + 1).starts_with(':')) return scan.At();
    scan.Skip(1);
  }
  return text.npos;
}

// The key of a class that maps to others, "code : int" or "  code" in its head, where others name their bases.
static std::string KeyTextOf(const Node* owner) {
  const TypeAndName head = SplitAtDoubleSpace(SourceHead(owner));
  const std::string text(Trim(head.found ? head.tail : head.head));
  if (text.empty() || (IsMapNode(owner) && head.found)) return text;
  const int language = GetTreeLanguage(owner);
  const size_t colon = PosOfColon(text);
  const std::string name(TrimRight(std::string_view(text).substr(0, colon)));
  const bool isBase = NamesClass(name) || IsTypeWord(name, language) || IsModifier(name, language) ||
                      FindDefinedClass(owner->Owner(), name);
  const bool saysKey = !name.empty() && std::ranges::all_of(name, IsPartOfName) && !isBase;
  const auto isMap = [](const Node* each) {
    return IsInterfaceLeafNode(each) && IsNativeNode(each) && !IsTemplateNode(each);
  };
  if (!saysKey || (colon == text.npos && !head.found)) return {};
  return IsMapNode(owner) || std::ranges::any_of(RelationMembersOf(owner), isMap) ? text : "";
}

// "struct : public Base", but neither "enum class : int" nor an object that is made with "size: 3".
static size_t PosOfBases(const Node* node, std::string_view head) {
  constexpr std::string_view kTypes[] = {"  ", " class ", " final ", " interface ", " struct "};
  const size_t colon = IsCppOrCSharpLanguage(GetTreeLanguage(node)) ? PosOfColon(head) : head.npos;
  const std::string words = " " + std::string(Trim(head.substr(0, colon))) + " ";
  const bool isType =
      node->HasChildren() || std::ranges::any_of(kTypes, [&](auto each) { return words.ends_with(each); });
  return isType && !HasWord(words, "enum") && !HasWord(words, "where") ? colon : head.npos;
}

static TypeAndName SplitAtBases(const Node* node) {
  TypeAndName head = SplitAtDoubleSpace(SourceHead(node));
  const int language = GetTreeLanguage(node);
  if (const size_t bases = head.found ? head.head.npos : PosOfBases(node, head.head); bases != head.head.npos) {
    return {std::string(TrimRight(head.head.substr(0, bases))), head.head.substr(bases), true};
  }
  const bool isWhole = (option::UseSuperDerivedOrder && IsCppFamilyLanguage(language)) || IsCLanguage(language);
  if (head.found || !node->HasChildren() || isWhole) return head;
  const std::string text = std::string(Trim(head.head)) + " ";
  size_t start = 0;       // of the word
  bool mayBeBase = true;  // "final Animal"
  for (TopLevelScan scan(text, language); scan.Next();) {
    if (*scan != ' ') continue;
    const std::string word = text.substr(start, scan.At() - start);
    const bool isFirst = start == 0;
    const bool isAccess = isFirst && IsCppLanguage(language) && IsWordBeforeBase(word);
    if (isAccess || HasWord(" extends implements permits where ", word) || (mayBeBase && NamesClass(word))) {
      const std::string bases(TrimRight(text.substr(start)));
      return {std::string(TrimRight(text.substr(0, start))), IsCppLanguage(language) ? WithAccess(bases) : bases, true};
    }
    mayBeBase &= IsModifier(word, language);
    start = scan.At() + 1;
  }
  return head;
}

TypeAndName SplitClassHead(const Node* node) {
  const std::string key = KeyTextOf(node);
  TypeAndName head = key.empty() ? SplitAtBases(node) : SplitAtDoubleSpace(SourceHead(node));
  if (!key.empty()) (head.found ? head.tail : head.head).clear();
  const std::string_view word = TrimRight(head.head);  // "sealed class" says what the node is anyway
  const bool isEnumeration = Contains(" " + head.head, " enum ");
  if (!isEnumeration && (word == "class" || word.ends_with(" class")))
    head.head = TrimRight(word.substr(0, word.size() - 5));
  return head;
}

MapKey KeyOfMap(const Node* owner) {
  MapKey key;
  const std::string text = KeyTextOf(owner);
  if (const TextPair parts = SplitAt(text, ":"); parts.found) {
    key = {std::string(TrimLeft(parts.after)), std::string(TrimRight(parts.before))};
  } else if (!text.empty()) {
    key.name = text;
  }
  return key;
}

size_t SizeOfTemplate(std::string_view declaration) {
  return declaration.starts_with("template") ? FindClosing(declaration, declaration.find('<')) + 1 : 0;
}

// "extends Good implements Named, Priced" stands in a class that was copied from Java.
static std::string BasesInList(std::string_view bases, int language) {
  const bool isOfJava = bases.starts_with("extends ") || bases.starts_with("implements ");
  if (!isOfJava || !IsCppOrCSharpLanguage(language)) return std::string(bases);
  const std::string spaced = " " + std::string(bases);
  const TextPair lists = SplitAt(spaced, " implements ");
  std::string_view base = Trim(lists.before);
  if (base.starts_with("extends ")) base.remove_prefix(8);
  std::vector<std::string> names = SplitAtCommas(lists.after);
  if (!base.empty()) names.insert(names.begin(), std::string(base));
  const std::string access = IsCppLanguage(language) ? "public " : "";
  return access + Join(names, ", " + access);
}

TypeHead TypeHeadOf(const Node* node) {
  const TypeAndName head = SplitClassHead(node);
  const int language = GetTreeLanguage(node);
  const bool isCpp = IsCppLanguage(language);
  const std::string_view words = Trim(head.head);
  const size_t size = isCpp ? SizeOfTemplate(words) : 0;
  const std::string_view said = TrimLeft(words.substr(size));
  std::string_view keyword = said;
  while (isCpp || IsCLanguage(language)) {
    const TextPair parts = SplitAt(keyword, " ");
    if (!parts.found || !HasWord(" const extern static volatile ", parts.before)) break;
    keyword = TrimLeft(parts.after);
  }
  const std::string_view storage = said.substr(0, said.size() - keyword.size());
  // C++ has no word for what its pure virtual functions say.
  const bool saysNothing = HasWord(" abstract interface ", keyword) && isCpp;
  return {std::string(saysNothing ? "" : keyword), BasesInList(Trim(head.tail), language),
          std::string(words.substr(0, size)), std::string(storage)};
}

bool HasBaseList(const TypeHead& head, const Node* type) {
  const int language = GetTreeLanguage(type);
  if (head.bases.empty() || !IsCppOrCSharpLanguage(language)) return false;
  if (IsCSharpLanguage(language)) return true;
  if (head.bases.starts_with(':')) return true;  // "struct  : Base"
  if (IsWordBeforeBase(SplitAt(head.bases, " ").before)) return true;
  // No variable can have the name of a class.
  const Node* base = FindDefinedClass(type->Owner(), head.bases);
  return base && type->Owner().IsBefore(base, type);
}

bool IsEnumeration(const Node* node) {
  const std::string keyword = TypeHeadOf(node).keyword;
  return keyword == "enum" || keyword == "typedef enum" || keyword.starts_with("enum ");
}
