// The heads of classes and other types, and the sections of their members.
#include <algorithm>
#include <utility>

#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/defined_classes.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "outline/type_heads.h"
#include "settings/option.h"
#include "srcgen/class_relations.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/indent.h"
#include "srcgen/statements.h"

bool ImplementsBySign(const Node* node) { return IsClassNode(node) && IsDivNode(node) && !node->HasChildren(); }

// " : Base where T : new()"
static std::string BasesOf(const TypeHead& head) {
  const bool saysItself = head.bases.starts_with("where ") || head.bases.starts_with(':');
  return head.bases.empty() ? "" : (saysItself ? " " : " : ") + head.bases;
}

// "EXPORT" and "__attribute__((packed))" stand between "class" and the name.
static std::string TakeMacros(std::string& keyword) {
  const std::string text = keyword + " ";
  std::string macros, words;
  size_t start = 0;
  for (TopLevelScan scan(text, kCPP); scan.Next();) {
    if (*scan != ' ') continue;
    const std::string word = text.substr(start, scan.At() - start);
    start = scan.At() + 1;
    const bool isUpper =
        word.size() > 1 && std::isupper(static_cast<unsigned char>(word[0])) && UpperCase(word) == word;
    const bool isMacro = isUpper || word.ends_with(')');
    std::string& given = isMacro ? macros : words;
    given.append(isMacro || !given.empty() ? " " : "").append(word);
  }
  keyword = words;
  return macros;
}

std::string MakeTypeKeyword(GenerationRun& run, Node* node) {
  TypeHead head = TypeHeadOf(node);
  const std::string typed = head.keyword.starts_with('<') ? std::exchange(head.keyword, {}) : "";  // "<T>"
  const std::string& keyword = head.keyword;
  const std::string behind = IsCOrCppLanguage(run.language) ? TakeMacros(head.keyword) : "";
  if (head.keyword == "class") head.keyword.clear();  // "class EXPORT"
  const std::string& name = node->rec.name;
  const std::string spaced = node->rec.name == "_" ? "" : " " + name;
  const int language = run.language;
  const bool saysInternal = language == kCS && HasWord(" " + keyword + " ", "internal");
  const std::string_view access = saysInternal                                     ? "internal "
                                  : language != kCS || SaysNoAccess(node)          ? ""
                                  : HasPublicSign(node) || IsPublicByDefault(node) ? "public "
                                  : !StandsInClass(node)                           ? ""
                                  : IsPrivateNode(node)                            ? "private "
                                  : IsProtectedNode(node)                          ? "protected "
                                                                                   : "";
  const std::string partial = language == kCS && HasWord(" " + keyword + " ", "partial") ? "partial " : "";
  const std::string_view valueType = run.announcedEnums.contains(node) ? " : int" : "";
  if (keyword == "enum" || keyword.starts_with("enum ")) {  // "enum class : int"
    const TextPair type = SplitAt(keyword, ":");
    return std::string(access).append(TrimRight(type.before)) + spaced +
           (type.found ? " : " + std::string(TrimLeft(type.after)) : std::string(valueType));
  }
  if (keyword == "extern" || name.starts_with('"')) return "extern " + name;
  if (keyword == "namespace" || (language == kCS && IsPackageNode(node))) {
    return IsCLanguage(language) ? "" : "namespace" + spaced;
  }
  for (std::string_view type : {"typedef enum", "typedef struct", "typedef union", "union"}) {
    if (keyword == type || keyword == std::string(type) + spaced)
      return std::string(type).append(behind).append(spaced).append(valueType);
  }
  if (keyword == "record" || keyword == "packed record" || Contains(keyword, "struct")) {
    const std::string_view final = HasWord(" " + keyword + " ", "final") ? " final" : "";
    const std::string parameters = language == kCS ? TypeParameters(run, node) : "";
    return std::string(access).append(partial).append("struct" + behind).append(spaced + parameters).append(final) +
           (HasBaseList(head, node) ? BasesOf(head) : "");
  }
  if (language == kSpecC) {
    const std::string ports = run.generator->MakeArgumentList(run, ArgumentChildren(node), ArgumentUse::Parameters);
    return (keyword.empty() ? "behavior" : keyword) + " " + name + (keyword == "interface" ? "" : "(" + ports + ")") +
           (head.bases.empty() ? "" : " implements " + head.bases);
  }
  // A map's key stands where other classes name their base.
  const bool isMap = IsMapNode(node);
  const std::string modifiers = isMap && language != kCS ? "" : run.generator->GetMemberModifiers(run, node);
  if (language == kCS && IsInterfaceNode(node)) {
    return (saysInternal ? std::string(access) : modifiers) + partial + "interface " + name +
           TypeParameters(run, node) + BasesOf(head);
  }
  if (!IsCppFamilyLanguage(language)) return {};
  const std::string parameters = language == kCS ? typed + TypeParameters(run, node) : "";
  const bool isAbstract =
      language == kCS && keyword.empty() && FindMember(node, [](const Node* child) {
        return IsAbstractFunction(child) || (!IsClassNode(child) && SourceHead(child).starts_with("abstract "));
      });
  // "public sealed partial class", "internal class"
  const bool isSaid = !keyword.empty() && Contains(" " + modifiers, " " + keyword + " ");  // "static" by its sign
  const bool isInternal = language == kCS && keyword.starts_with("internal");
  const std::string words = isInternal        ? SpacedWord(keyword) + ReplaceAll(modifiers, "public ", "")
                            : language == kCS ? modifiers + SpacedWord(isAbstract ? "abstract"
                                                                       : isSaid   ? ""
                                                                                  : keyword)
                                              : SpacedWord(keyword) + modifiers;
  const bool isFinal = keyword == "final",
             isRecord = language == kCS && keyword.ends_with(" record") && !HoldsWord(SourceHead(node), "class");
  const std::string type = isRecord ? "" : "class" + behind + " ";
  return (isFinal ? modifiers : words) + type + name + parameters + (isFinal ? " final" : "") +
         (isMap ? "" : BasesOf(head));
}

Node* FindAnnouncedClass(const Node* node) {
  const auto isIt = [&](const Node* each) {
    return IsClassNode(each) && each->rec.name == node->rec.name && each->HasChildren() &&
           !(AllChildrenAreTemplateParams(each) && !TemplateChildren(each).empty());
  };
  if (!IsCppLanguage(GetTreeLanguage(node)) || !FindDefinedClass(node->Owner(), node->rec.name)) return nullptr;
  const Node* owner = MemberOwner(node);
  Node* each = node->NextOutside();
  while (each && each->IsInside(owner) && !(isIt(each) && MemberOwner(each) == owner)) {
    const bool isOpen = each->HasChildren() && MemberOwner(each->FirstChild()) == owner;  // "#ifdef", "public:"
    each = isOpen ? each->Next() : each->NextOutside();
  }
  return each && each->IsInside(owner) ? each : nullptr;
}

std::string MakeAnnouncement(GenerationRun& run, Node* type) {
  const auto [keyword, bases, typed, storage] = TypeHeadOf(type);
  const bool isStruct = Contains(keyword, "struct") || Contains(keyword, "record");
  if (IsEnumeration(type)) {
    if (!isStruct && !Contains(keyword, "class")) run.announcedEnums.insert(type);
    return ReplaceAll(MakeTypeKeyword(run, type), "typedef ", "") + ";";
  }
  std::vector<std::string> parameters;
  if (const size_t open = typed.find('<'); open != typed.npos) {
    parameters = SplitAtCommas(std::string_view(typed).substr(open + 1, typed.size() - open - 2));
  }
  for (Node* each : TemplateChildren(type)) {
    parameters.push_back(run.generator->MakeArgumentList(run, {each}, ArgumentUse::Template));
  }
  return (parameters.empty() ? "" : WithoutDefaults("template <" + Join(parameters, ", ") + ">\n")) +
         (Contains(keyword, "union") ? "union "
          : isStruct                 ? "struct "
                                     : "class ") +
         type->rec.name + ";";
}

namespace {

std::string BaseEntry(const GenerationRun& run, const Node* base) {
  if (!IsCppLanguage(run.language)) return base->rec.name;
  const std::string head = SourceHead(base);
  const std::string access = IsPrivateNode(base) ? "private " : IsProtectedNode(base) ? "protected " : "public ";
  const size_t start = PosCharOutsideQuotes('<', head), end = head.rfind('>');
  const std::string arguments =
      start != head.npos && end != head.npos && end > start ? head.substr(start, end - start + 1) : "";
  return access + (Contains(head, "virtual") ? "virtual " : "") + base->rec.name + arguments;
}

}  // namespace

std::string CGenerator::MakeClassHead(GenerationRun& run, Node* node) const {
  std::string head = MakeTypeKeyword(run, node);
  const bool takesBases = IsCppFamilyLanguage(run.language) && !HasRecordLikeHead(node) && !head.empty();
  if (takesBases && (option::TreatChildAsSuperClass || run.language == kSpecC)) {
    BaseClasses found = CollectBaseClasses(run, node);
    if (!option::TreatChildAsSuperClass) {  // the sign "|" says enough
      std::erase_if(found.bases, [](const Node* base) { return !ImplementsBySign(base); });
    }
    std::vector<std::string> entries;
    for (const Node* base : found.bases) {
      if (IsClassNode(base) || option::UseSuperDerivedOrder) entries.push_back(BaseEntry(run, base));
    }
    for (const Node* base : found.interfaces) entries.push_back(base->rec.name);
    // Where classes stand below their base, the head names one more.
    const std::string keyword = TypeHeadOf(node).keyword;
    if (option::UseSuperDerivedOrder && !keyword.empty() && head.starts_with(keyword + " class ")) {
      head.erase(0, keyword.size() + 1);
      entries.push_back(keyword);
    }
    if (!entries.empty()) {
      const std::string constraints = head.substr(std::min(head.find(" where "), head.size()));  // they come last
      head.resize(head.size() - constraints.size());
      const std::string_view first = Contains(head, " : ") || Contains(head, " implements ") ? ", "
                                     : run.language == kSpecC                                ? " implements "
                                                                                             : " : ";
      head.append(first).append(Join(entries, ", ")).append(constraints);
    }
  }
  return MakeTemplateLine(run, node) + TypeHeadOf(node).storage + head;
}

void CGenerator::WriteAccessSection(GenerationRun& run, const Node* member) const {
  while (member && IsCommentLikeNode(member)) member = member->NextSibling();  // it stands with what it is about
  if (!member) return;
  Node* owner = MemberOwner(member);
  if (run.pass != Pass::Declare || !IsCppFamilyLanguage(run.language) || run.language == kSpecC ||
      run.language == kCS || !IsClassNode(owner) || IsFriendNode(member) || HasScopeHead(owner) ||
      IsNamespaceNode(owner)) {
    return;
  }
  // What stands below "public:" belongs to that section.
  for (const Node* each = member->Parent(); each != owner; each = each->Parent()) {
    if (each->rec.name.ends_with(':')) return;
  }
  const auto holder =
      std::find_if(run.blocks.rbegin(), run.blocks.rend(), [&](const OpenBlock& block) { return block.node == owner; });
  Section& section = holder == run.blocks.rend() ? run.outerSection : holder->section;
  Access& open = section.access;
  const bool isSure =
      !section.guard || AncestorWhere(member->Parent(), [&](const Node* each) { return each == section.guard; });
  const Access wanted = IsPublicNode(member)      ? Access::Public
                        : IsProtectedNode(member) ? Access::Protected
                                                  : Access::Private;
  if (wanted == open && isSure) return;
  if (wanted == Access::Private && open == Access::None && isSure) {
    // That is where a class begins; the members of a struct need no label before the first one either.
    const std::string keyword = LowerCase(TypeHeadOf(owner).keyword);
    const bool isStruct = Contains(keyword, "struct") || keyword == "record" || keyword == "packed record";
    if (!isStruct) open = Access::Private;
    return;
  }
  open = wanted;
  const Node* around = member->Parent();
  const bool isGuarded = around != owner && !IsHolderNode(around) && !IsPartNode(around);
  section.guard = isGuarded && run.KeywordOf(around) != kNoKeyword ? around : nullptr;
  const std::string_view label = wanted == Access::Public      ? "public:"
                                 : wanted == Access::Protected ? "protected:"
                                                               : "private:";
  int groups = 0;  // around the member, which indent nothing
  for (auto block = run.blocks.rbegin(); block != run.blocks.rend() && block->node != owner; ++block) {
    groups += !block->end.indents;
  }
  WriteIndentedLine(run, nullptr, owner->Level() - 1 + groups, label);
}

// Relations of classes as members: "List<Item*> _items;".
bool CGenerator::WriteRelation(GenerationRun& run, RelationKind kind, Node* member, Node* owner) const {
  if (!IsCppFamilyLanguage(run.language)) return false;
  const bool isCS = run.language == kCS;  // has no pointers
  const std::string& type = member->rec.name;
  const std::string package = isCS ? PackageOf(member, "System.Collections.Generic") : "";
  std::string text = !isCS || !IsInterfaceLeafNode(member) ? ""
                     : IsPublicNode(member)                ? "public "
                     : IsProtectedNode(member)             ? "protected "
                                                           : "";
  const auto pointer = [&](bool wanted) { return wanted && !isCS ? "*" : ""; };
  switch (kind) {
    case RelationKind::Collection:
      text += package + "List<" + type + pointer(true) + ">";
      break;
    case RelationKind::Array:
      text += type + pointer(option::UsePointerForComposition);
      break;
    case RelationKind::Map:
      text += package + (isCS ? "Dictionary<" : "Map<");
      text += (isCS ? ReplaceAll(KeyOfMap(owner).type, "String", "string") : KeyOfMap(owner).type) + ", " + type + ">";
      break;
    case RelationKind::Reference:
      if (IsTransNode(member)) return true;
      text += type + pointer(option::UsePointerForSimpleRelation);
      break;
  }
  const std::string indent = IndentText(run, owner->Level());
  text += std::string(std::max<size_t>(1, GetPadToIndentStop(TextWidth(indent + text), IndentOf(run.language))), ' ');
  text += NamesOfRelation(member).field;
  WriteAccessSection(run, member);
  WriteIndentedLine(run, member, owner->Level(), text + ";");
  return true;
}
