#include "editing/program/known_classes.h"

#include <algorithm>
#include <cctype>
#include <unordered_set>

#include "base/language_facts.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/program/derived_class.h"
#include "editing/program/object_declarations.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/text_scan.h"
#include "outline/tree_state.h"
#include "srcgen/compiled/java_generator.h"

namespace {

// Without the sign of "struct  : Room".
Ancestry AncestryOf(const Node* type) {
  Ancestry ancestry = Ancestry::Of(type);
  std::vector<std::string>& others = ancestry.others;
  if (!others.empty() && others[0].starts_with(':')) others[0] = Trim(std::string_view(others[0]).substr(1));
  return ancestry;
}

// Namespaces, modules and classes that hold others.
std::unordered_set<std::string> ScopesOf(const Tree& tree) {
  std::unordered_set<std::string> scopes;
  for (const Node* node = tree.Root()->Next(); node; node = node->Next()) {
    const bool isStatement = HasWord(" module namespace package ", node->rec.name);
    if (isStatement || (IsClassNode(node) && node->HasChildren()))
      scopes.emplace(NameAtEnd(isStatement ? Trim(GetNodeHeadText(node)) : PlainName(node)));
  }
  return scopes;
}

// "Store" of "::Store", and of "shop::Store" where the program has that scope: "Map.Entry" and "ast.Node" are others.
std::string KnownName(const Classes& classes, std::string name) {
  const std::string_view own = NameAtEnd(name);
  std::string_view before = std::string_view(name).substr(0, name.size() - own.size());
  while (!before.empty() && !IsPartOfName(before.back())) before.remove_suffix(1);
  const std::string scope(NameAtEnd(before));
  return own.empty() || (!scope.empty() && !classes.scopes.contains(scope)) ? name : std::string(own);
}

// Also "Room () +" below the class.
std::vector<std::string> BasesOf(const Classes& classes, const Node* type) {
  std::vector<std::string> bases = {KnownName(classes, AncestryOf(type).MainBase(GetTreeLanguage(type)))};
  for (const Node* row = type->FirstChild(); row; row = row->NextSibling()) {
    if (IsClassNode(row) && !row->HasChildren()) bases.push_back(KnownName(classes, PlainName(row)));
  }
  return bases;
}

// "Ref" of "typedef Box* Ref;", "using Ref = Box*;" and, in Python, "Ref = Box"
void AddOtherName(const Node* node, int language, Classes& classes) {
  const std::string& name = node->rec.name;
  const bool isPython = IsPythonLanguage(language) && IsOutNode(node) && IsOneName(name);
  const bool isOther = name == "using" || Contains(node->text, "typedef ") || Contains(node->text, "using ");
  if (!(isPython || isOther || name == "typedef")) return;
  const std::string head(Trim(GetNodeHeadText(node)));
  if (isPython) {
    static const Regex kType(R"(^(typing\.)?([A-Z]\w*[a-z]\w*|dict|list|set|tuple)(\[.*\])?( \| .*)?$)");
    if (std::isupper(static_cast<unsigned char>(name[0])) && kType.Matches(head)) classes.meant[name] = head;
  } else if (name == "using") {
    const TextPair type = SplitAt(head, "=");
    if (type.found) classes.meant[std::string(Trim(type.before))] = Trim(type.after);
  } else if (name == "typedef") {
    for (const std::string& each : SplitAtCommas(head)) classes.meant[std::string(LastName(each))] = head;
  } else if (IsClassNode(node)) {
    for (const std::string& each : SplitAtCommas(SplitAtDoubleSpace(head).tail))  // "typedef struct  BOX, *LPBOX"
      classes.meant[std::string(LastName(each))] = name;
  } else if (IsLeafNode(node)) {
    classes.meant[name] = head;
  }
}

}  // namespace

ClassGroup::ClassGroup(const std::vector<Node*>& classes) {
  for (Node* type : classes) Add(type);
}

void ClassGroup::Add(Node* type) {
  if (!known_.insert(type).second) return;
  all_.push_back(type);
  std::string name = LowerCase(PlainName(type));  // Basic knows no capitals
  while (!name.empty() && !IsPartOfName(name.back())) name.pop_back();
  byWord_[std::string(NameAtEnd(name))].push_back(type);
}

std::vector<Node*> ClassGroup::WithWordsOf(std::string_view text) const {
  std::vector<Node*> found;
  for (size_t at = 0, end; at < text.size(); at = end + 1) {
    for (end = at; end < text.size() && IsPartOfName(text[end]);) ++end;
    const auto named = end > at ? byWord_.find(LowerCase(text.substr(at, end - at))) : byWord_.end();
    if (named != byWord_.end()) found.insert(found.end(), named->second.begin(), named->second.end());
  }
  return found;
}

const Classes& ClassesOf(const Tree& tree) {
  static TreeState known;
  static Classes classes;
  if (known.IsThatOf(tree)) return classes;
  known = TreeState(tree);
  classes = {.scopes = ScopesOf(tree)};
  const int language = GetTreeLanguage(tree.Root());
  const bool hasOtherNames = (IsCOrCppLanguage | IsPythonLanguage)(language);
  for (Node* node = tree.Root()->Next(); node; node = node->Next()) {
    if (hasOtherNames && !node->text.empty()) AddOtherName(node, language, classes);
    if (IsJavaLanguage(language) && Contains(node->text, "new ") && IsObjectWithMembers(node)) {
      const std::string head = GetNodeHeadText(node);
      const std::string_view made = TextUpToBody(head);  // "new Runnable() {"
      classes.derived[std::string(LastName(TrimRight(made.substr(0, made.rfind('{')))))].push_back(node);
    }
    if (!IsClassNode(node)) continue;
    classes.all.Add(node);
    Ancestry bases = AncestryOf(node);
    bases.others.push_back(bases.base);
    for (const std::string& each : bases.others) {
      classes.derived[KnownName(classes, Ancestry{.base = each}.MainBase(kNone))].push_back(node);
      const std::string given = each.substr(std::min(each.find('('), each.size()));  // "extends Named(Box)"
      for (const NameUse& use : NamesIn(given, language))
        classes.derived[given.substr(use.begin, use.end - use.begin)].push_back(node);
    }
    if (!node->HasChildren()) continue;
    classes.named[KnownName(classes, PlainName(node))].push_back(node);
    for (const Node* row = node->FirstChild(); row; row = row->NextSibling()) {
      const TextPair word = SplitAt(row->rec.name, " ");  // "include", "use Counts, Listens {"
      const bool isMixin = IsFuncNode(row) && HasWord(" extend include prepend use ", word.before);
      const std::string mixed = !isMixin ? "" : word.found ? std::string(word.after) : GetNodeHeadText(row);
      for (const std::string& each : SplitAtCommas(std::string_view(mixed).substr(0, mixed.find('{'))))
        classes.derived[std::string(LastName(Trim(each)))].push_back(node);
      if (IsClassNode(row) && !row->HasChildren()) classes.derived[KnownName(classes, PlainName(row))].push_back(node);
    }
  }
  return classes;
}

// The types and all that are related to one of them.
static std::vector<Node*> Relatives(std::vector<Node*> types, bool areDerived) {
  const Classes& classes = ClassesOf(types[0]->Owner());
  const auto& related = areDerived ? classes.derived : classes.named;
  std::unordered_set<const Node*> known(types.begin(), types.end());
  for (size_t i = 0; i < types.size(); ++i) {
    for (const std::string& name :
         areDerived ? std::vector{KnownName(classes, PlainName(types[i]))} : BasesOf(classes, types[i])) {
      const auto found = related.find(name);
      for (Node* other : found == related.end() ? std::vector<Node*>() : found->second) {
        if (known.insert(other).second) types.push_back(other);
      }
    }
  }
  return types;
}

std::vector<Node*> WithDerivedClasses(const std::vector<Node*>& types) { return Relatives(types, true); }
std::vector<Node*> WithBaseClasses(Node* type) { return Relatives({type}, false); }

bool HasBaseElsewhere(const Node* type) {
  const Classes& classes = ClassesOf(type->Owner());
  return std::ranges::any_of(WithBaseClasses(const_cast<Node*>(type)), [&](const Node* each) {
    const std::string own = KnownName(classes, PlainName(each));  // "class Error < Shop::Error"
    return std::ranges::any_of(BasesOf(classes, each), [&](const std::string& base) {
      return !base.empty() && (base == own || !classes.named.contains(base));
    });
  });
}
