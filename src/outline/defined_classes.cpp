#include "outline/defined_classes.h"

#include <algorithm>
#include <cctype>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/languages.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/tree_state.h"

namespace {

struct Classes {
  TreeState tree;
  std::unordered_map<std::string, const Node*> defined;
  std::unordered_set<std::string> all;  // also those that only name their base
};

// "Shape" of "Shape", "errors.Shape" and "\Errors\Shape"; nothing when the text is no name of a class.
std::string ClassNamedBy(std::string_view text) {
  std::string_view name = Trim(text);
  if (name.find_first_of(" ,()\"'") != name.npos) return {};
  name.remove_prefix(name.find_last_of(".:\\") + 1);
  return std::string(!name.empty() && std::isupper(static_cast<unsigned char>(name[0])) ? name : "");
}

// "A, B" in Python, "Shape implements Countable" in PHP. The first decides whether it is a class.
std::vector<std::string> BasesNamedBy(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  const int language = GetTreeLanguage(node);
  const std::string_view bases = IsPhpLanguage(language) ? SplitAt(head, " implements ").before : head;
  if (!IsPythonLanguage(language)) return {ClassNamedBy(bases)};
  std::vector<std::string> names;
  for (const std::string& each : Split(bases, ",")) names.push_back(ClassNamedBy(each));
  return names;
}

bool IsError(std::string_view name) {
  constexpr std::string_view kOthers = " Interrupt KeyboardInterrupt StopIteration SystemExit ";
  return name.ends_with("Error") || name.ends_with("Exception") || name.ends_with("Warning") || HasWord(kOthers, name);
}

Classes ClassesOf(const Tree& tree) {
  Classes classes{.tree = TreeState(tree)};
  std::vector<std::string> found;
  std::unordered_map<std::string, std::vector<std::string>> heirs;  // by the base that they name
  for (const Node* node = tree.Root(); node; node = node->Next()) {
    if (!IsClassNode(node)) continue;
    const std::string& name = node->rec.name;
    if (node->HasChildren()) classes.defined.emplace(name, node);
    const std::string base = node->HasChildren() ? "" : BasesNamedBy(node)[0];
    if (node->HasChildren() || IsError(base) || SaysKindOfClass(node)) {
      found.push_back(name);
    } else if (!base.empty()) {
      heirs[base].push_back(name);
    }
  }
  while (!found.empty()) {
    const std::string name = std::move(found.back());
    found.pop_back();
    if (!classes.all.insert(name).second) continue;
    if (const auto own = heirs.find(name); own != heirs.end()) {
      found.insert(found.end(), own->second.begin(), own->second.end());
    }
  }
  return classes;
}

const Classes& KnownClasses(const Tree& tree) {
  static Classes known;
  if (!known.tree.IsThatOf(tree)) known = ClassesOf(tree);
  return known;
}

}  // namespace

bool SaysKindOfClass(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  return HasWord(" abstract enum extends final implements interface trait ", SplitAt(Trim(head), " ").before);
}

const Node* FindDefinedClass(const Tree& tree, const std::string& name) {
  const auto& classes = KnownClasses(tree).defined;
  const auto found = classes.find(name);
  return found == classes.end() ? nullptr : found->second;
}

bool NamesOnlyItsBase(const Node* node) {
  if (FindDefinedClass(node->Owner(), node->rec.name)) return false;
  const auto& classes = KnownClasses(node->Owner()).all;
  return std::ranges::all_of(BasesNamedBy(node), [&](const std::string& base) {
    return !base.empty() && (IsError(base) || classes.contains(base));
  });
}

bool NamesOneKnownBase(const Node* node) {
  const std::string text = GetNodeHeadText(node);
  const std::string base(Trim(text));
  return base == ClassNamedBy(base) && !base.empty() &&
         (base.ends_with("Error") || base.ends_with("Exception") || FindDefinedClass(node->Owner(), base));
}
