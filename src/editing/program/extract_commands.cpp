// Members and statements move into a new class or function, which is asked for with the node input dialog.
#include <algorithm>
#include <bit>
#include <iterator>

#include "base/language_facts.h"
#include "base/text.h"
#include "document/higher_folders.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/derived_class.h"
#include "editing/program/derived_types.h"
#include "editing/program/extracted_method.h"
#include "editing/program/member_uses.h"
#include "editing/program/refactoring.h"
#include "editing/program/related_class.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "srcgen/whole_statement.h"

namespace {

std::vector<Node*> ChosenNodes(const Document& document) {
  Node* selected = document.tree.Selected();
  return MarkFits(document, Shape::Siblings) ? SiblingsBetween(document.marked, selected) : std::vector{selected};
}

// Constructors stay with their class, and so does where the program begins. A base may have them where they are
// inherited.
std::vector<Node*> Movable(std::vector<Node*> chosen, bool toBase) {
  std::erase_if(chosen, [&](const Node* each) {
    const ClassWords& words = ClassWordsOf(GetTreeLanguage(each));
    if (each->rec.name.ends_with(':')) return true;  // "public:"
    if (toBase && !words.constructor.empty()) return false;
    const bool isStart = !toBase && IsStaticNode(each) && LowerCase(each->rec.name) == "main";
    return isStart || IsConstructorNode(each) || IsDestructorNode(each) || each->rec.name == words.constructor;
  });
  return chosen;
}

// What only the constructor of its class could set, can be set from outside then.
void LetOthersSet(const std::vector<Node*>& members) {
  for (Node* member : members) {
    const std::string head = GetNodeHeadText(member);
    const bool waits =
        IsLeafNode(member) && !IsInterfaceLeafNode(member) && Trim(SplitAtDoubleSpace(head).tail).empty();
    for (const uint32_t sign : {nsFinal, nsConst}) {
      if (waits && SignTest{sign}(member)) RemoveNodeSign(member, std::countr_zero(sign));
    }
  }
}

// In a program only a class has something that another one can take over.
bool AreMembers(const Document& document, const Node* node) {
  if (!IsProgrammingLanguage(document.language) || document.role.isPart || IsClassNode(MemberOwner(node))) return true;
  ShowMessageLang("ｸﾗｽのﾒﾝﾊﾞではありません", "This is no member of a class");
  return false;
}

bool CanLeave(const Document& document, const std::vector<Node*>& chosen, bool toBase = false) {
  if (!AreMembers(document, chosen.front())) return false;
  if (!Movable(chosen, toBase).empty()) return true;
  ShowMessageLang("これはｸﾗｽを離れられません", "This can't leave its class");
  return false;
}

// Asks the user, before anything changes, whether these lines may lose a member that they use.
bool MayLose(const std::vector<Node*>& lines) {
  constexpr size_t kShown = 8;
  std::string list;
  for (size_t i = 0; i < lines.size() && i < kShown; ++i) list += "\n" + DisplayedTitle(lines[i]);
  if (lines.size() > kShown) list += "\n...";
  return lines.empty() || ConfirmLoss("次の行は使っているﾒﾝﾊﾞを見失います。続けますか?",
                                      "These lines will lose a member that they use. Go on?", "\n" + list);
}

// Whether the new class is the only one of its name. Else it is erased again, and the user is told.
bool IsNew(Node* type) {
  const auto isSame = [&](const Node* each) {
    return each != type && IsClassNode(each) && each->HasChildren() && each->rec.name == type->rec.name;
  };
  if (!FindBelow(type->Owner().Root(), isSame)) return true;
  const std::string name = type->rec.name;
  EraseNode(type);
  ShowMessageLang("ｸﾗｽ " + name + " は既にあります", "There is already a class " + name);
  return false;
}

void ExtractClass(Command& command) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected()->Parent();
  const auto withNeeded = [&](const std::vector<Node*>& chosen) {
    return IsClassNode(owner) ? MembersWith(Movable(chosen, command.variant.empty()), Tie::Used) : chosen;
  };
  if (!CanLeave(document, ChosenNodes(document), command.variant.empty())) return;
  if (IsInterfaceNode(owner) && !command.variant.empty()) {
    return ShowMessageLang("ｲﾝﾀﾌｪｰｽからはｸﾗｽを抽出できません", "An interface has nothing that a class could take over");
  }
  // Elsewhere the base of the class becomes that of the new one.
  const bool leavesBase = !command.variant.empty() || IsCppLanguage(document.language);
  if (IsClassNode(owner)) {
    const std::vector<Node*> members = withNeeded(ChosenNodes(document));
    std::vector<Node*> lost = LinesOutside(members, command.variant.empty());
    if (leavesBase) std::ranges::copy(LinesUsingBase(members), std::back_inserter(lost));
    if (!MayLose(lost)) return;
  }
  const NewTrunk trunk = Higher().askForTrunk(true);
  if (!trunk.enter) return;
  const TreeEdit edit(document, Reason::Moving);
  SignAccess(MemberOwner(document.tree.Selected()));
  owner = document.tree.Selected()->Parent();  // no longer "public:"
  std::vector<Node*> members = withNeeded(TakeOperand(document).nodes);
  std::erase_if(members, [](Node* each) {  // the new class has nothing to override
    const bool isMark = NodeNamed{"@Override"}(each);
    if (isMark) EraseNode(each);
    return isMark;
  });
  if (IsClassNode(owner) && IsClassLanguage(document.language)) LetOthersSet(members);
  if (command.variant.empty() && IsClassNode(owner) && NamesBaseInText(document.language)) {
    Node* base = trunk.enter(Place::Before, FirstDecoratorOf(owner));
    if (!IsNew(base)) return;
    MoveToBase(members, owner, base);
    return document.tree.Select(base);
  }
  Node* extracted = trunk.enter(Place::Before, owner->FirstChild());
  if (!IsNew(extracted)) return;
  MoveNodes(members, Place::LastChild, extracted);
  if (command.variant == "part") MakeRelation(document, extracted, "", true);
  if (command.variant == "member") MakeRelation(document, extracted, " =", true);
  if (!command.variant.empty() && IsClassNode(owner)) UseThroughRelation(members, owner, extracted);
  document.tree.Select(extracted);
}
const CommandEntry extractClass{"ExtractClass", ExtractClass};

// Where the settings want it so, a class stands in the one that is derived from it.
void ExtractSubclass(Command&) {
  Document& document = FocusedDocument();
  Node* owner = document.tree.Selected()->Parent();
  if (!owner || !owner->Parent()) return;
  const auto withUsers = [&](const std::vector<Node*>& chosen) {
    return IsClassNode(owner) ? MembersWith(Movable(chosen, false), Tie::Users) : chosen;
  };
  if (!CanLeave(document, ChosenNodes(document))) return;
  if (IsClassNode(owner) && !MayLose(LinesNeeding(withUsers(ChosenNodes(document))))) return;
  const NewTrunk trunk = Higher().askForTrunk(true);
  if (!trunk.enter) return;
  const TreeEdit edit(document, Reason::Moving);
  SignAccess(MemberOwner(document.tree.Selected()));
  owner = document.tree.Selected()->Parent();  // no longer "public:"
  const std::vector<Node*> members = withUsers(TakeOperand(document).nodes);
  if (IsClassNode(owner) && IsClassLanguage(document.language)) LetOthersSet(members);
  if (IsClassNode(owner) && NamesBaseInText(document.language)) {
    Node* derived = trunk.enter(Place::After, owner);
    if (!IsNew(derived)) return;
    MoveToDerived(members, owner, derived);
    return document.tree.Select(derived);
  }
  Node* derived = trunk.enter(Place::Before, owner);
  MoveNodes({owner}, Place::LastChild, derived);
  MoveNodes(members, Place::LastChild, derived);
  document.tree.Select(derived);
}
const CommandEntry extractSubclass{"ExtractSubclass", ExtractSubclass};

std::vector<Node*> WholeStatements(const std::vector<Node*>& nodes) {
  return SiblingsBetween(FirstOfStatement(nodes.front()), LastOfStatement(nodes.back()));
}

bool HasFunctions(int language) { return IsProgrammingLanguage(language) || language == kLSL; }

void ExtractMethod(Command&) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  if (!selected->Parent()) return;
  const bool isProgram = HasFunctions(GetNodeLanguage(selected));
  if (isProgram && !PlanExtraction(WholeStatements(ChosenNodes(document))).isPossible) {
    return ShowMessageLang("呼び出しに置き換えられません", "No call can take the place of these statements");
  }
  const NewTrunk trunk = Higher().askForTrunk(false);
  if (!trunk.enter) return;
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  const std::vector<Node*> statements = isProgram ? WholeStatements(nodes) : nodes;
  const ExtractedMethod plan = PlanExtraction(statements);
  const TreeEdit edit(document, Reason::Moving);
  if (!isProgram) {  // the nodes of a text get a heading of their own
    Node* heading = trunk.enter(Place::Before, statements.front());
    MoveNodes(statements, Place::LastChild, heading);
    while (heading->Level() > 1 && !IsClassNode(heading->Parent()))
      document.tree.Move(heading, Place::After, heading->Parent());
    return document.tree.Select(heading);
  }
  // A line of source says there what it says among functions.
  Node* function = FunctionAround(statements.front());
  Node* method = nullptr;
  if (trunk.isSource && function) {
    Node* const behind = FirstDecoratorOf(function);
    const NodeRef before = behind->PrevSibling();
    method = trunk.enter(Place::Before, behind);
    if (HoldsSourceLines(method) || !IsFuncOrVirtualNode(method) || Contains(method->rec.name, "(")) {
      while (behind->PrevSibling() != before) EraseNode(behind->PrevSibling());
      document.tree.Select(selected);
      return ShowMessageLang("この行はﾒｿｯﾄﾞの始まりではありません", "No call can name what this line begins");
    }
  } else {
    method = trunk.enter(Place::Before, statements.front());
  }
  MoveIntoMethod(plan, statements, method);
  document.tree.Select(method);
}
const CommandEntry extractMethod{"ExtractMethod", ExtractMethod};

// The new class is derived from the selected one and also refers to it.
void Decorate(Command&) {
  Document& document = FocusedDocument();
  const Node* decorated = document.tree.Selected();
  if (IsProgrammingLanguage(document.language) && decorated->Parent() && !IsTypeDefinition(decorated)) {
    return ShowMessageLang("ｸﾗｽではありません", "This is no class");
  }
  const NewTrunk trunk = Higher().askForTrunk(true);
  if (!trunk.enter) return;
  Node* selected = document.tree.Selected();
  const TreeEdit edit(document, Reason::Moving);
  if (IsClassNode(selected) && NamesBaseInText(document.language)) {
    Node* decorator = trunk.enter(Place::After, selected);
    if (!IsNew(decorator)) return;
    SignAccess(selected);
    DecorateClass(selected, decorator);
    return document.tree.Select(decorator);
  }
  Node* decorator = trunk.enter(Place::Before, selected);
  MoveNodes({selected}, Place::LastChild, decorator);
  MakeRelation(document, selected, " =", false);
  document.tree.Select(decorator);
}
const CommandEntry decorate{"Decorate", Decorate};

}  // namespace
