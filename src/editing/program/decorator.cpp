#include "editing/program/decorator.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/program/class_words.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"

void WriteDelegation(OutlineLines& outline, int level, const Delegation& delegation) {
  const std::string arguments = Join(delegation.arguments.names, ", ");
  if (delegation.returns) {
    outline.Add(level, "return ()", delegation.call + "(" + arguments + ")");
  } else {
    outline.Add(level, delegation.call + " ()", arguments);
  }
}

bool HasResult(std::string_view type) { return !type.empty() && !type.ends_with("void"); }

uint32_t AccessOf(const Node* member) {
  for (const uint32_t sign : {nsPublic, nsProtected, nsPrivate}) {
    if (SignTest{sign}(member)) return sign;
  }
  if (!IsCppLanguage(GetTreeLanguage(member))) return 0;
  const Node* owner = MemberOwner(member);
  const auto isLabel = [](const Node* node) { return node->rec.name.ends_with(':'); };
  // It stands above its members or before them.
  const Node* label = nullptr;
  for (const Node* each = member; each != owner && !label; each = each->Parent()) {
    const auto isOpen = [&](const Node* before) { return isLabel(before) && !before->HasChildren(); };
    label = each != member && isLabel(each) ? each : PrevSiblingWhere(each->PrevSibling(), isOpen);
  }
  const std::string_view name = label ? std::string_view(label->rec.name) : "";
  const bool isPublic = name == "public:" || (!label && GetNodeHeadText(owner).starts_with("struct"));
  if (isPublic) return nsPublic;
  return name == "protected:" ? uint32_t{nsProtected} : name == "private:" ? uint32_t{nsPrivate} : 0;
}

bool IsDelegated(const Node* method) {
  const int language = GetTreeLanguage(method);
  const std::string& name = method->rec.name;
  // "_comment" is none, nor is "@Override".
  const bool isNamed = !name.empty() && IsPartOfName(name[0]) && !IsPatternOrCommentNode(method) && !IsNoteNode(method);
  const ClassWords& words = ClassWordsOf(language);
  const bool isMaking = name == words.ConstructorOf(PlainName(MemberOwner(method))) || name + " ()" == words.destructor;
  if (!IsFuncOrVirtualNode(method) || !isNamed || isMaking) return false;
  if (IsStaticNode(method) || IsFinalNode(method) || IsPrivateNode(method) || method->rec.name == "main") return false;
  if (IsProtectedNode(method)) return IsJavaLanguage(language);
  return !IsCppLanguage(language) || AccessOf(method) == nsPublic;
}

namespace {

// "{ get { return stack.Name; } }" for a property of C#, empty for a method.
std::string AccessorsOf(const Node* member, const std::string& object) {
  const std::string asked = ShortMemberOf(member).tail;
  const Node* setter = FindMember(member, NodeNamed{"set"});
  const bool isProperty = asked.starts_with('{') || setter || FindMember(member, NodeNamed{"get"});
  if (GetTreeLanguage(member) != kCS || !isProperty) return {};
  const std::string name = object + member->rec.name;
  const bool isSet =
      setter ? !SignTest{nsPrivate | nsProtected}(setter)
             : Contains(asked, " set") && !Contains(asked, "private set") && !Contains(asked, "protected set");
  return " { get { return " + name + "; }" + (isSet ? " set { " + name + " = value; }" : "") + " }";
}

// The head of a method that isn't abstract, or not virtual, any more.
void WriteMethodHead(OutlineLines& outline, int level, const Node* method, const std::string& accessors) {
  const int language = GetTreeLanguage(method);
  const std::string whole = GetNodeHeadText(method), head = accessors.empty() ? whole : ShortMemberOf(method).head;
  const std::string ownType = SplitAtDoubleSpace(head).head;
  const bool isNoexcept = IsCppLanguage(language) && HasWord(" " + head.substr(ownType.size()) + " ", "noexcept");
  const bool isPublic = AccessOf(method) == nsPublic || IsInterfaceNode(MemberOwner(method));
  std::string_view type = ownType;
  for (const std::string_view word : {"abstract ", "virtual "}) {
    if (type.starts_with(word)) type.remove_prefix(word.size());
  }
  const bool overrides = language == kCS && (IsVirtualNode(method) || type != ownType);
  if (language == kCS && type.starts_with("async ")) type.remove_prefix(6);  // it gives the task that it gets
  const bool saysAll = accessors.empty() && IsPublicNode(method) == isPublic && !IsVirtualNode(method) && type == whole;
  if (saysAll && !IsInterfaceNode(MemberOwner(method))) return outline.Add(level, method);
  outline.Add(level, method->rec.name + " ()" + (IsConstNode(method) ? " ^" : "") + (isPublic ? " $" : ""),
              (overrides ? "override " : "") + std::string(type) + accessors + (isNoexcept ? " noexcept" : ""));
}

}  // namespace

void WriteDelegatingMethod(OutlineLines& outline, int level, const Node* method, const std::string& object) {
  const ClassWords& words = ClassWordsOf(GetTreeLanguage(method));
  const std::string accessors = AccessorsOf(method, object);
  WriteMethodHead(outline, level, method, accessors);
  if (!accessors.empty()) return;
  const Arguments arguments = WriteArguments(outline, level + 1, method);
  const std::string type(Trim(SplitAtDoubleSpace(GetNodeHeadText(method)).head));
  const bool mayHaveType = IsPhpLanguage(GetTreeLanguage(method));
  const bool returns = !words.hasTypes || HasResult(type) || (mayHaveType && type.empty());
  // An argument may have the name of the object.
  const bool isHidden = std::ranges::count(arguments.names, object.substr(0, object.find_first_of(".-"))) > 0;
  const std::string self = !isHidden ? "" : IsCppLanguage(GetTreeLanguage(method)) ? "this->" : "this.";
  WriteDelegation(outline, level + 1, {self + object + method->rec.name, arguments, returns});
}

void WriteDecoratorConstructor(OutlineLines& outline, int level, const Decorator& decorator, const Node* base,
                               int language) {
  const ClassWords& words = ClassWordsOf(language);
  const std::string parameter = words.ParameterFor(decorator.object);
  outline.Add(level, words.ConstructorOf(decorator.name) + " ()" + std::string(words.access));
  if (!words.self.empty()) outline.Add(level + 1, std::string(words.self) + " (in) &");
  outline.Add(level + 1, parameter + " (in) &", words.hasTypes ? decorator.type : "");
  // The object is one of its class too, and made like those.
  const std::vector<const Node*> constructors = ConstructorsOf(base);
  const bool isSimple = std::ranges::any_of(constructors, [](const Node* each) {
    return !each || !each->HasChildren() || !IsArgumentNode(each->FirstChild());
  });
  if (IsJavaScriptLanguage(language)) {
    outline.Add(level + 1, "super ()");
  } else if (IsClassLanguage(language) && !isSimple) {
    WriteBaseCall(outline, level + 1, language, decorator.base, WriteArguments(outline, level + 1, constructors[0]));
  }
  outline.Add(level + 1, parameter + " (in)");
  outline.Add(level + 1, std::string(words.field) + decorator.object + " (out)");
}
