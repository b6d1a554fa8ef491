// What each node of a C-family outline becomes, and the order in which the document is written.
#include "srcgen/compiled/c_generator.h"

#include <algorithm>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/setting_nodes.h"
#include "outline/type_heads.h"
#include "settings/caption.h"
#include "settings/option.h"
#include "srcgen/class_relations.h"
#include "srcgen/compiled/c_debug_prints.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/compiled/c_statements.h"
#include "srcgen/data_statements.h"
#include "srcgen/document_features.h"
#include "srcgen/node_comments.h"
#include "srcgen/node_rules.h"
#include "srcgen/operands.h"
#include "srcgen/program_nodes.h"
#include "srcgen/statements.h"

namespace {

bool IsNamespaceStd(const Node* node) { return node->rec.name == "using" && SourceHead(node) == "namespace std"; }

// --- Functions and statements

Access SectionOf(const Node* node) {
  return NodeNamed{"public:"}(node)      ? Access::Public
         : NodeNamed{"protected:"}(node) ? Access::Protected
         : NodeNamed{"private:"}(node)   ? Access::Private
                                         : Access::None;
}

// "int", "struct Node *" and "List": nothing that a function is called with.
bool SaysResult(const Node* function) {
  const std::string head(Trim(SplitAtDoubleSpace(SourceHead(function)).head));
  const std::string_view word = SplitAt(head, " ").before;
  const bool isName = word == head && LooksLikeType(word, kC) && UpperCase(word) != word && !Contains(word, ".");
  return head.ends_with('*') || isName || IsBuiltinTypeName(word, kC) || IsTypeWord(word, kC) || IsModifier(word, kC);
}

// A part of C doesn't say whether it was cut from a function.
bool IsDeclaredInPart(const GenerationRun& run, const Node* node) {
  const bool mayBe = IsCLanguage(run.language) && !SaysPlace(run.document.role) && IsFuncNode(node);
  return mayBe && (SaysResult(node) || FindChild(node, [](const Node* child) {
                     return IsArgumentLeafNode(child) && !SourceHead(child).empty();
                   }));
}

// With its types, where a call has none.
bool IsWrittenAsDeclaration(const GenerationRun& run, const Node* node) {
  if (IsFuncNode(node) && SourceHead(node).starts_with('"')) return false;  // no type: "MODULE_LICENSE () // "GPL""
  return HoldsDeclarations(MemberOwner(node)) || (!MemberOwner(node)->Parent() && IsDeclaredInPart(run, node));
}

// Functions define no others: what has a body there is the block of a macro.
bool IsWithinFunction(const GenerationRun& run, const Node* node) {
  const Node* owner = MemberOwner(node);
  const bool isShown = run.document.language != run.language || IsInNoteOrDocNode(node);  // as a part of a text
  return owner && owner->Parent() && !IsWrittenAsDeclaration(run, node) && (!run.blocks.empty() || !isShown);
}

// "Disc () // r(r)", "Disc () // r{r}": what initializes members defines its constructor.
bool HasInitializers(const Node* node) {
  const std::string head = FunctionHead(node);
  return IsCppLanguage(GetTreeLanguage(node)) && IsConstructorNode(node) &&
         (PosOfColon(head) != head.npos || head.ends_with('}') ||
          (head.ends_with(')') && !head.starts_with("noexcept")));
}

bool HasBody(const Node* node) {
  if (HasInitializers(node)) return true;
  return node->HasChildren() &&
         (!HasOnlyArgumentChildren(node) || HasStarOrEmptyChild(node) || FunctionNamed{"main"}(node));
}

// What has no name can't be named from outside, nor what its title alone makes a scope.
bool IsInNamelessSpace(const Node* node) {
  const Node* owner = node->Parent();
  const bool isNameless =
      owner && (owner->rec.name == "_" ? IsNamespaceNode(owner) : IsFuncNode(owner) && kScopeWords(KeywordOf(owner)));
  return isNameless || (owner && IsInNamelessSpace(owner));
}

// Declared in its class or at the top, defined behind all declarations.
bool IsDefinedLater(const GenerationRun& run, const Node* node) {
  return IsCppLanguage(run.language) && IsFuncOrVirtualNode(node) && HasArgumentOrTransSign(node) && HasBody(node) &&
         run.KeywordOf(node) == kNoKeyword && IsWrittenAsDeclaration(run, node) && !IsInNamelessSpace(node) &&
         !StandsInPartOfClass(run, node);
}

bool HasOutOfClassDefinition(const GenerationRun& run, const Node* node) {
  const auto& functions = run.features.qualifiedFunctions;
  const Node* owner = functions.empty() ? nullptr : MemberOwner(node);
  return IsClassNode(owner) && functions.contains(owner->rec.name + "::" + node->rec.name + OverloadOf(node));
}

// --- What each node becomes

Access& OpenSectionOf(GenerationRun& run, const Node* node) {
  for (auto block = run.blocks.rbegin(); block != run.blocks.rend(); ++block) {
    if (block->node == MemberOwner(node)) return block->section.access;
  }
  return run.outerSection.access;
}
Statement OpenSection(GenerationRun& run, Node* node) {  // "public:" with the members of that section
  OpenSectionOf(run, node) = SectionOf(node);
  return {.text = node->rec.name, .block = BlockEnd{.text = "", .indents = false, .atMargin = true}};
}
Statement MakeLabel(GenerationRun& run, Node* node) {
  if (IsClassNode(MemberOwner(node)) && !node->HasChildren()) {  // "public:" before its members
    OpenSectionOf(run, node) = Access::None;                     // those without a sign need no other label
    return {.text = node->rec.name, .block = BlockEnd{.text = "", .indents = false, .atMargin = true}};
  }
  return {.text = node->rec.name, .block = node->HasChildren() ? std::optional(BlockEnd{.text = ""}) : std::nullopt};
}
Statement MakeInclude(GenerationRun& run, Node* node) {
  return {.text = MakeIncludeLine(run, node), .skipsSubtree = true};
}
// "public int Size { get; set; }"
bool IsShortMember(const GenerationRun& run, const Node* node) {
  const bool hasPlace = run.language == kCS && IsClassNode(MemberOwner(node)) && !IsClassNode(node);
  return hasPlace && (!node->HasChildren() || HasOnlyArgumentChildren(node)) && ShortMemberOf(node).found;
}
Statement MakeShortMember(GenerationRun& run, Node* node) {
  const TypeAndName parts = ShortMemberOf(node);
  const bool isProperty =
      IsLeafNode(node) || parts.tail.starts_with('{') || node->rec.name.ends_with(']');  // "this[int i]"
  const std::string head = isProperty ? run.generator->GetMemberModifiers(run, node) + parts.head + " " + node->rec.name
                                      : MakeDefinitionHead(run, node);
  const bool isEnded = parts.tail.ends_with('}') || parts.tail.ends_with(';');
  return {.text = head + " " + parts.tail + (isEnded ? "" : ";"), .skipsSubtree = true};
}
// Nobody has written yet what the function gives.
constexpr std::string_view kMissingBody = "throw new System.NotImplementedException();";
Statement MakeDeclaration(GenerationRun& run, Node* node) {
  const std::string words = " " + SplitAtDoubleSpace(SourceHead(node)).head + " ";
  const bool isOpen = IsDivNode(node) || IsAbstractFunction(node) || IsNativeNode(node) ||
                      IsInterfaceNode(MemberOwner(node)) || HasWord(words, "abstract") || HasWord(words, "delegate") ||
                      HasWord(words, "extern");
  if (run.language == kCS && IsClassNode(MemberOwner(node)) && !isOpen && !HoldsBody(node)) {
    const std::string body = LacksResult(run, node) ? " { " + std::string(kMissingBody) + " }" : " {}";
    return {.text = MakeDefinitionHead(run, node) + body, .skipsSubtree = true};
  }
  return {.text = MakePrototype(run, node), .skipsSubtree = true};
}
// "EACH(x, list) {"
Statement MakeMacroBlock(GenerationRun& run, Node* node) {
  return {.text = run.generator->MakeSimpleStatement(run, node, {.terminated = false, .ownStatement = false}) + " {",
          .block = BlockEnd()};
}
Statement MakeNew(GenerationRun& run, Node* node) {
  if (TakesNewObject(node->NextSibling())) return {};
  return {"new " + TranslateExpression(run, SourceHead(node), node) + ";"};
}

// --- Data

Statement MakeLeaf(GenerationRun& run, Node* node) {
  Statement statement;
  const bool initializes = IsSyncNode(node) && run.language != kCS;  // written behind the head of its constructor
  statement.skipsSubtree = initializes && IsConstructorNode(MemberOwner(node));
  if (initializes || HasArgumentOrTemplateSign(node) || NamesTypeBefore(node)) return statement;
  const bool isDefinedLater =
      run.pass == Pass::Define && IsClassNode(MemberOwner(node)) && !run.IsIn(MemberOwner(node));
  if (isDefinedLater && !IsStaticNode(node)) return statement;
  statement.text = run.generator->MakeDataStatement(run, node);
  if (isDefinedLater && !statement.text.empty()) {
    if (IsSharedDefinition(run)) statement.text.insert(0, "inline ");
    statement.text.insert(0, OuterTemplateLines(run, node));
  }
  if (!node->HasChildren()) return statement;
  if (run.pass == Pass::Declare && IsStaticMember(node) && IsCppLanguage(run.language)) {  // defined with its list
    statement.text += ';';
    statement.skipsSubtree = true;
    return statement;
  }
  if (HoldsFunctionValue(node) && !statement.text.empty()) {
    return OpenFunctionValue(node, std::move(statement.text));
  }
  if (IsOutNode(node) && !IsWholeAbove(node)) {
    return statement.text.empty() ? statement : OpenInitializer(run, node, std::move(statement.text));
  }
  PassRowsBelow(run, node, statement);
  return statement;
}

// --- Classes

Statement MakeClass(GenerationRun& run, Node* node) {
  Statement statement;
  const Node* parent = MemberOwner(node);
  const bool isMember = IsClassNode(parent);
  statement.skipsSubtree = IsSyncNode(node) && IsConstructorNode(parent);  // what the base is given
  if (IsSyncNode(node) || NamesTypeBefore(node)) return statement;
  if (node->HasChildren()) {
    if (run.declaredClasses.contains(node) || (run.language != kCS && !run.blocks.empty() && IsSuperClassChild(node))) {
      statement.skipsSubtree = true;
      return statement;
    }
    const std::string head = run.generator->MakeClassHead(run, node);
    if (head.empty()) return statement;
    const bool isDeclaration = AllChildrenAreTemplateParams(node) && !TemplateChildren(node).empty();
    statement.text = head + (isDeclaration ? ";" : " {");
    statement.skipsSubtree = isDeclaration;
    if (!isDeclaration) statement.block = BlockEnd{MakeTypeEnd(run, node)};
    statement.hasRelations = !isDeclaration;
    statement.hasComment = run.pass == Pass::Define;
    return statement;
  }
  if (!IsCppFamilyLanguage(run.language) || IsThrowsNode(node) || (isMember && IsSuperClassChild(node))) {
    return statement;
  }
  const bool isElement = isMember && (IsCompositionNode(parent) || IsMapNode(parent) || IsAggregationNode(parent));
  const bool isInHead = run.language == kSpecC && isMember && ImplementsBySign(node);
  if (isElement || isInHead || (isMember && (run.pass == Pass::Define || run.language == kCS))) return statement;
  if (Node* type = FindAnnouncedClass(node)) {
    if (!run.declaredClasses.contains(type)) statement.text = MakeAnnouncement(run, type);
    return statement;
  }
  if (IsArgumentNode(node)) return statement;
  if (isMember ? !HasRecordLikeHead(parent) : IsWrittenAsDeclaration(run, node)) {
    statement.text = MakeTemplateLine(run, node) + MakeTypeKeyword(run, node) + " {};";
  } else {
    statement.text = run.generator->MakeTypeDeclaration(run, node, true);
  }
  return statement;
}

// --- The rules

constexpr NodeRule kFirstRules[] = {
    {Is<IsConstructorCall>, Skip},
    {IsShortMember, MakeShortMember},
    {Is<IsLeafNode>, MakeLeaf},
    {Is<IsClassNode>, MakeClass},
    {[](const GenerationRun& run, const Node* node) {  // "{ ... }"
       return node->rec.name == "_" && node->HasChildren() && !IsWrittenAsDeclaration(run, node);
     },
     MakeCBlock},
};
constexpr NodeRule kLastRules[] = {
    {[](const GenerationRun& run, const Node* node) { return !node->HasChildren() && IsAccessor(node, run.language); },
     [](GenerationRun&, Node* node) { return Statement{node->rec.name + ";"}; }},
    {[](const GenerationRun& run, const Node* node) { return run.KeywordOf(node) == kwInclude; }, MakeInclude},
    {[](const GenerationRun& run, const Node* node) {  // "#warning", "#endregion"
       return !node->HasChildren() && node->rec.name.starts_with('#') && run.KeywordOf(node) == kNoKeyword;
     },
     [](GenerationRun&, Node* node) { return Statement{.text = node->rec.name + SpacedSourceHead(node)}; }},
    {[](const GenerationRun&, const Node* node) { return node->HasChildren() && SectionOf(node) != Access::None; },
     OpenSection},
    {Is<IsLabelNode>, MakeLabel},
    {[](const GenerationRun& run, const Node* node) {  // "[Serializable]" says something about what follows
       return IsCSharpLanguage(run.language) && !node->HasChildren() && node->rec.name.starts_with('[');
     },
     [](GenerationRun&, Node* node) { return Statement{.text = node->rec.name}; }},
    {[](const GenerationRun& run, const Node* node) { return node->HasChildren() && FindBlockForm(run, node); },
     MakeCBlock},
    {[](const GenerationRun& run, const Node* node) {
       return node->HasChildren() && KeywordSet{kwReturn, kwThrow}(run.KeywordOf(node));
     },
     WriteValue},
    {[](const GenerationRun& run, const Node* node) {
       const bool isKeyword = run.KeywordOf(node) != kNoKeyword || FindBlockForm(run, node) || FindLineForm(run, node);
       return !node->HasChildren() && isKeyword;
     },
     MakeKeywordStatement},
    {[](const GenerationRun& run, const Node* node) {  // its own header declares it
       return run.pass == Pass::Declare && run.features.includesOwnHeader && IsDefinedLater(run, node) &&
              !IsClassNode(MemberOwner(node)) && !IsStaticNode(node) && !IsArgumentNode(node);
     },
     Skip},
    {[](const GenerationRun& run, const Node* node) {
       return run.pass == Pass::Declare && HasBody(node) &&
              (IsDefinedLater(run, node) || HasOutOfClassDefinition(run, node));
     },
     MakeDeclaration},
    {[](const GenerationRun& run, const Node* node) { return HasBody(node) && HasOutOfClassDefinition(run, node); },
     Skip},
    {IsDebugCall, MakeDebugPrint},
    {[](const GenerationRun& run, const Node* node) {  // functions define no others
       return HasOnlyValueChildren(node) && !IsWrittenAsDeclaration(run, node);
     },
     WriteCall},
    {[](const GenerationRun& run, const Node* node) {
       return HoldsOnlyRemarks(node) && IsWithinFunction(run, node) && !IsAccessor(node, run.language);
     },
     WriteRemarkedCall},
    {[](const GenerationRun& run, const Node* node) {
       return HasBody(node) && run.language != kCS && IsWithinFunction(run, node);
     },
     MakeMacroBlock},
    {[](const GenerationRun&, const Node* node) { return HasBody(node); },
     [](GenerationRun& run, Node* node) {
       Statement statement = MakeDefinition(run, node);
       if (run.language == kCS && statement.block && LacksResult(run, node)) statement.block->ifEmpty = kMissingBody;
       return statement;
     }},
    {[](const GenerationRun&, const Node* node) {
       return node->rec.name == "new" && !IsClassNode(MemberOwner(node)) && !IsNameHere(node);
     },
     MakeNew},
    {[](const GenerationRun&, const Node* node) { return node->rec.name.empty(); }, WriteNothing},
    {[](const GenerationRun& run, const Node* node) {
       return (node->rec.Unqualified() || HoldsBody(node)) && IsWrittenAsDeclaration(run, node);
     },
     MakeDeclaration},
    {[](const GenerationRun&, const Node*) { return true; }, WriteCall},
};

}  // namespace

Statement CGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  WritePrintLibrary(run, node);
  Statement statement = ApplyRules(run, node, {kFirstRules, kSharedRules, kLastRules});
  CloseEmptyBlock(run, node, statement);
  statement.text = WithoutRepeatedModifiers(std::move(statement.text), run.language);
  // A class that is written before its holder belongs to no section.
  const bool isBefore =
      IsClassNode(node) && node->HasChildren() && run.blocks.empty() && !StandsInPartOfClass(run, node);
  const bool isMember = !isBefore && !(statement.block && !statement.block->indents);  // nor does "#ifdef"
  if (!statement.text.empty() && isMember && SectionOf(node) == Access::None) {
    const Node* announced = IsClassNode(node) && !node->HasChildren() ? FindAnnouncedClass(node) : nullptr;
    WriteAccessSection(run, announced ? announced : node);  // both have to stand in the same section
  }
  EndAsElement(run, node, statement);
  return statement;
}

// --- The document

namespace {

void ShowPhase(const GenerationRun& run, int phase, int count) {
  if (run.document.tree.Count() <= 30) return;
  const std::string number = std::to_string(phase) + "/" + std::to_string(count);
  ShowTitleMessage("ﾌｪｰｽﾞ " + number, "Phase " + number);
}

// Notes and parts in other languages hold no code of this document.
bool IsLeftOut(const GenerationRun& run, const Node* node) {
  return IsNoteOrDocNode(node) || IsForeignNote(node, run.language) || IsTestProgNode(node) || IsForeignPartNode(node);
}

struct PassWriter {
  const CGenerator& generator;
  GenerationRun& run;
  const bool defines = run.isAsTyped || !option::OutDeclOnly;

  void Write(Node* first, Node* last) { Write(first, last, first->Level() - 1); }
  void Write(Node* first, Node* last, int baseLevel) {
    run.baseLevel = baseLevel;
    generator.Generator::GenerateNodes(run, first, last);
  }

  // Classes come before the one that holds them, if they are not its own types.
  void DeclareNested(Node* holder) {
    if (IsNamespaceNode(holder) || IsLeftOut(run, holder)) return;
    for (Node* child = holder->FirstChild(); child; child = child->NextSibling()) {
      if (IsClassNode(child) && child->HasChildren() && !IsInnerTypeNode(child)) {
        DeclareClass(child);
        run.declaredClasses.insert(child);
      } else {
        DeclareNested(child);
      }
    }
  }
  void DeclareClass(Node* node) {
    if (option::UseSuperDerivedOrder) return DeclareDerived(node);
    DeclareNested(node);
    WriteClass(node);
  }
  void WriteClass(Node* node) {
    const bool membersOnly = HoldsMembersOf(run.document, node) && node->HasChildren();
    Write(membersOnly ? node->FirstChild() : node, node->LastDescendant(), node->Level() - !membersOnly);
  }
  // The classes below another one are derived from it and come behind it.
  void DeclareDerived(Node* node) {
    std::vector<Node*> derived;
    for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
      if (IsNamespaceNode(node)) break;
      if (IsClassNode(child) && child->HasChildren() && !IsInnerTypeNode(child)) derived.push_back(child);
    }
    run.declaredClasses.insert(derived.begin(), derived.end());
    WriteClass(node);
    for (Node* child : derived) {
      run.declaredClasses.erase(child);
      DeclareDerived(child);
    }
  }
  // "#ifndef LIST_H" around a whole header holds the definitions too: behind its end they would be left out.
  std::vector<const Node*> guarded;
  bool IsHeaderGuard(const Node* node) const {
    const auto symbol = [](const Node* directive) {  // it may stand in the title
      const std::string line = directive->rec.name + " " + SourceHead(directive) + " ";
      return std::string(SplitAt(TrimLeft(SplitAt(line, " ").after), " ").before);
    };
    const Node* define = node->FirstChild();
    return define && run.KeywordOf(node) == kwHashIfNDef && run.KeywordOf(define) == kwHashDefine &&
           symbol(define) == symbol(node);
  }
  void WriteGuarded(Node* guard) {
    run.out.Line(guard, MakeCBlock(run, guard).text);
    guarded.push_back(guard);
    for (Node* child = guard->FirstChild(); child; child = child->NextSibling()) Declare(child);
    run.pass = Pass::Define;
    guards = {guard};
    const Node* next = GetNextCodeSibling(guard);
    ended = next && run.KeywordOf(next) == kwHashEndif ? guard : nullptr;
    Define(guard->FirstChild(), guard->NextOutside());
    run.pass = Pass::Declare;
  }
  void Declare(Node* node) {
    if (defines && IsHeaderGuard(node)) return WriteGuarded(node);
    if (node->HasChildren() && IsHolderNode(node) && !IsLeftOut(run, node)) {
      Write(node, node);
      for (Node* child = node->FirstChild(); child; child = child->NextSibling()) Declare(child);
      return;
    }
    if (!IsClassNode(node)) return Write(node, node->LastDescendant());
    if (!IsPackageNode(node)) return DeclareClass(node);
    run.out.Line(node, generator.CommentOut(run, node->rec.name + " package"));
    for (Node* child = node->FirstChild(); child; child = child->NextSibling()) Declare(child);
  }

  // What stands behind a directive is defined behind it too. The branches that lead to the node, outermost first.
  std::vector<Node*> guards;
  const Node* ended = nullptr;  // a row behind it says "#endif"
  std::vector<Node*> GuardsOf(const Node* node) const {
    constexpr KeywordSet kDirectives{kwHashIf, kwHashIfDef, kwHashIfNDef, kwHashElif, kwHashElse};
    std::vector<Node*> found;
    for (Node* each = node->Parent(); each; each = each->Parent()) {
      if (kDirectives(run.KeywordOf(each))) found.insert(found.begin(), each);
    }
    return found;
  }
  // The branch and those before it, up to one that is open already; that one comes first then.
  std::vector<Node*> BranchesTo(Node* branch, const Node* open) const {
    std::vector<Node*> branches{branch};
    while (branches.front() != open && KeywordSet{kwHashElif, kwHashElse}(run.KeywordOf(branches.front()))) {
      Node* before = GetPrevCodeSibling(branches.front());
      if (!before) break;
      branches.insert(branches.begin(), before);
    }
    return branches;
  }
  void SwitchGuards(const std::vector<Node*>& wanted) {
    size_t same = 0;
    while (same < guards.size() && same < wanted.size() && guards[same] == wanted[same]) ++same;
    Node* const open = same < guards.size() && same < wanted.size() ? guards[same] : nullptr;
    const bool goesOn = open && BranchesTo(wanted[same], open).front() == open;  // "#else" behind the "#if"
    for (; guards.size() > same + goesOn; guards.pop_back()) {
      if (guards.back() != ended) run.out.Line(nullptr, "#endif");
    }
    if (goesOn) guards.pop_back();
    for (; guards.size() < wanted.size(); guards.push_back(wanted[guards.size()])) {
      for (Node* branch : BranchesTo(wanted[guards.size()], open)) {
        if (branch != open) run.out.Line(nullptr, MakeCBlock(run, branch).text);
      }
    }
  }

  void Define(Node* first, const Node* end) {
    for (Node* node = first; node && node != end && !IsGlossaryNode(node);) {
      if (IsDefinedLater(run, node) || (IsStaticMember(node) && !StandsInPartOfClass(run, node))) {
        SwitchGuards(GuardsOf(node));
        Write(node, node->LastDescendant());
      }
      const bool isFunction =
          IsFuncOrVirtualNode(node) && run.KeywordOf(node) == kNoKeyword && SectionOf(node) == Access::None;
      const bool isDone = std::ranges::find(guarded, node) != guarded.end();
      node = isFunction || isDone || IsLeftOut(run, node) ? node->NextOutside() : node->Next();
    }
    SwitchGuards({});
  }
};

// Classes with what is defined behind them, not as the first of all: that one shows how it is declared.
bool HoldsProgram(const Node* first, const Node* last) {
  if (IsClassNode(first) || MemberOwner(first)->Parent()) return false;
  for (const Node* node = first; node != last; node = node->Next()) {
    if (IsClassNode(node->Next()) && node->Next()->HasChildren()) return true;
  }
  return false;
}

// Members as they stand in their class: "public:" with them, a part of them.
bool HoldsMembers(const Node* first) {
  const bool isGroup = first->HasChildren() && !IsClassNode(first) && MemberOwner(first->FirstChild()) != first;
  return isGroup && IsClassNode(MemberOwner(first)) &&
         FindChild(first, [](const Node* child) { return !IsFuncOrVirtualNode(child) || !HasBody(child); });
}
}  // namespace

void CGenerator::GenerateFile(GenerationRun& run) const {
  PlacePrintLibrary(run);
  Generator::GenerateFile(run);
}

void CGenerator::GenerateNodes(GenerationRun& run, Node* first, Node* last) const {
  if (!DeclaresFirst(run.language) || run.pass != Pass::Single) return Generator::GenerateNodes(run, first, last);
  const Tree& tree = first->Owner();
  const bool isWhole = run.target == Target::PartFile || (first == tree.Root()->FirstChild() && !last->Next()) ||
                       (!run.isInPlace && HoldsProgram(first, last));
  const int baseLevel = run.baseLevel;
  RunScope scope(run);
  if (!isWhole) {
    run.baseLevel = baseLevel;
    const bool declares = IsClassNode(first) || HoldsMembers(first) || IsCHeaderLanguage(run.language) || run.isInPlace;
    run.pass = declares ? Pass::Declare : Pass::Single;
    if (IsOutOfClass(run, first)) run.baseLevel = first->Level() - 1;
    return Generator::GenerateNodes(run, first, last);
  }

  run.features = ScanDocumentFeatures(run, first, last);
  PassWriter writer{*this, run};
  const bool definesLater = run.features.transBodies && writer.defines;
  if (run.isAsTyped || !option::OutNonDeclOnly) {
    run.pass = Pass::Declare;
    ShowPhase(run, 1, definesLater ? 2 : 1);
    for (Node* node = first; node && !last->Owner().IsBefore(last, node); node = node->NextSibling()) {
      if (IsGlossaryNode(node)) break;
      writer.Declare(node);
    }
  }
  if (writer.defines) {
    run.pass = Pass::Define;
    if (definesLater) ShowPhase(run, 2, 2);
    writer.Define(first, last->Next());
  }
}

bool CGenerator::WriteIncludes(Document& document) const {
  constexpr std::string_view kInclude = "#include";
  if (IsCLanguage(document.language)) return InsertLibraryNodes(document, kInclude, "c");
  if (!InsertLibraryNodes(document, kInclude, "c++")) return false;
  Node* last = nullptr;
  for (Node* node = document.tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (IsNamespaceStd(node)) return true;
    if (node->rec.name == kInclude) last = node;
  }
  CreateNode(Place::After, last, "using ()", "namespace std");
  return true;
}
