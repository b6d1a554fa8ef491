// What each node of a C-family outline becomes, and the order in which the document is written.
#include "srcgen/compiled/c_generator.h"

#include "base/paths.h"
#include "base/text.h"
#include "outline/declaration_tests.h"
#include "outline/file_names.h"
#include "outline/markup_tests.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_tests.h"
#include "outline/tree_tests.h"
#include "settings/caption.h"
#include "settings/option.h"
#include "srcgen/class_relations.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/compiled/c_statements.h"
#include "srcgen/document_features.h"
#include "srcgen/expressions.h"
#include "srcgen/indentation.h"
#include "srcgen/node_comments.h"
#include "srcgen/statements.h"
#include "srcgen/text_generator.h"

namespace {

// --- Functions and statements

Access SectionOf(const Node* node) {
  return NodeNamed{"public:"}(node)      ? Access::Public
         : NodeNamed{"protected:"}(node) ? Access::Protected
         : NodeNamed{"private:"}(node)   ? Access::Private
                                         : Access::None;
}

// A function can be declared or defined here: what stands elsewhere is a statement.
bool IsAtDeclarationPlace(const GenerationRun& run, const Node* node) {
  const Node* owner = node->Parent();
  constexpr KeywordSet kTransparent{kwHashIf, kwHashIfDef, kwHashIfNDef, kwHashElif, kwHashElse, kwContinued};
  while (owner && (kTransparent(CKeywordOf(owner)) || SectionOf(owner) != Access::None)) owner = owner->Parent();
  if (!owner || IsClassNode(owner) || NodeNamed{"extern"}(owner)) return true;
  if (IsPartNode(owner)) return IsAtDeclarationPlace(run, owner);
  return !owner->Parent() && !run.context.role.isPart;
}

bool HasBody(const Node* node) {
  return node->HasChildren() && (!HasOnlyArgumentChildren(node) || HasStarOrEmptyChild(node));
}

// What has no name can't be named from outside.
bool IsInNamelessSpace(const Node* node) {
  const Node* owner = node->Parent();
  return owner && ((owner->rec.name == "_" && IsNamespaceNode(owner)) || IsInNamelessSpace(owner));
}

// Declared in its class or at the top, defined behind all declarations.
bool IsDefinedLater(const GenerationRun& run, const Node* node) {
  return IsCppFamilyLanguage(run.language) && run.language != kCS && IsFuncOrVirtualNode(node) &&
         HasArgumentOrTransSign(node) && HasBody(node) && CKeywordOf(node) == kNoKeyword &&
         IsAtDeclarationPlace(run, node) && !IsInNamelessSpace(node);
}

bool HasOutOfClassDefinition(const GenerationRun& run, const Node* node) {
  const auto& functions = run.features.qualifiedFunctions;
  return !functions.empty() && IsClassNode(node->Parent()) &&
         functions.contains(node->Parent()->rec.name + "::" + node->rec.name);
}

enum class Role : uint8_t {
  Nothing,  // the node itself writes nothing, those below it do
  Skipped,  // with all below it
  Documentation,
  Comment,
  Section,  // "public:" with the members of that section
  Label,
  Include,
  Block,  // a control structure with its nodes below it
  Value,  // "return" and "throw" with their expression below them
  Declaration,
  Definition,
  Keyword,  // a statement of one keyword
  New,
  Call,
};

struct RoleRule {
  Role role;
  bool (*fits)(const GenerationRun&, const Node*);
};
// The first rule that fits decides.
constexpr RoleRule kRoles[] = {
    {Role::Documentation, [](const GenerationRun&, const Node* node) { return IsDocNode(node); }},
    {Role::Skipped, [](const GenerationRun&, const Node* node) { return IsTestProgNode(node); }},
    {Role::Skipped,  // a part of another kind
     [](const GenerationRun&, const Node* node) { return IsPartNode(node) && !HasPatOrNoExtHead(node); }},
    {Role::Nothing, [](const GenerationRun&, const Node* node) { return IsPatternNode(node); }},
    {Role::Nothing, [](const GenerationRun&, const Node* node) { return IsEmptyPlaceholderNode(node); }},
    {Role::Nothing,  // belongs to the declaration before it
     [](const GenerationRun&, const Node* node) { return IsFormulaTextNode(node); }},
    {Role::Block,  // "{ ... }"
     [](const GenerationRun& run, const Node* node) {
       return node->rec.name == "_" && node->HasChildren() && !IsAtDeclarationPlace(run, node);
     }},
    {Role::Comment,
     [](const GenerationRun&, const Node* node) {
       return IsPatternCommentOrPartNode(node) || (IsTextBlockNode(node) && !IsTransNode(node));
     }},
    {Role::Include, [](const GenerationRun&, const Node* node) { return CKeywordOf(node) == kwInclude; }},
    {Role::Section,
     [](const GenerationRun&, const Node* node) { return node->HasChildren() && SectionOf(node) != Access::None; }},
    {Role::Label, [](const GenerationRun&, const Node* node) { return IsLabelNode(node) && !node->HasChildren(); }},
    {Role::Block,
     [](const GenerationRun& run, const Node* node) { return node->HasChildren() && IsCBlock(run, node); }},
    {Role::Value,
     [](const GenerationRun&, const Node* node) {
       return node->HasChildren() && (CKeywordOf(node) == kwReturn || CKeywordOf(node) == kwThrow);
     }},
    {Role::Keyword,
     [](const GenerationRun& run, const Node* node) {
       return !node->HasChildren() && (CKeywordOf(node) != kNoKeyword || IsCBlock(run, node)) && !IsCalledKeyword(node);
     }},
    {Role::Skipped,  // its own header declares it
     [](const GenerationRun& run, const Node* node) {
       return run.pass == Pass::Declare && run.features.includesOwnHeader && IsDefinedLater(run, node) &&
              !IsClassNode(node->Parent()) && !IsStaticNode(node) && !IsArgumentNode(node);
     }},
    {Role::Declaration,
     [](const GenerationRun& run, const Node* node) {
       return run.pass == Pass::Declare && HasBody(node) &&
              (IsDefinedLater(run, node) || HasOutOfClassDefinition(run, node));
     }},
    {Role::Skipped,
     [](const GenerationRun& run, const Node* node) { return HasBody(node) && HasOutOfClassDefinition(run, node); }},
    {Role::Call,  // functions define no others
     [](const GenerationRun& run, const Node* node) {
       return HasOnlyValueChildren(node) && !IsAtDeclarationPlace(run, node);
     }},
    {Role::Definition, [](const GenerationRun&, const Node* node) { return HasBody(node) && !IsCalledKeyword(node); }},
    {Role::New,
     [](const GenerationRun&, const Node* node) { return node->rec.name == "new" && !IsClassNode(node->Parent()); }},
    {Role::Nothing, [](const GenerationRun&, const Node* node) { return node->rec.name.empty(); }},
    {Role::Declaration, [](const GenerationRun& run,
                           const Node* node) { return node->rec.Unqualified() && IsAtDeclarationPlace(run, node); }},
    {Role::Call, [](const GenerationRun&, const Node*) { return true; }},
};

Statement MakeFunctionStatement(const CGenerator& generator, GenerationRun& run, Node* node) {
  Role role = Role::Nothing;
  for (const RoleRule& rule : kRoles) {
    if (!rule.fits(run, node)) continue;
    role = rule.role;
    break;
  }
  Statement statement;
  switch (role) {
    case Role::Nothing:
      break;
    case Role::Documentation:
      WriteEmbeddedDoc(run, node);
      [[fallthrough]];
    case Role::Skipped:
      statement.skipsSubtree = true;
      break;
    case Role::Comment:
      statement.text = WriteFileComment(run, node);
      statement.hasComment = true;
      statement.skipsSubtree = IsPartNode(node) && IsInlineNode(node);  // its content has been written
      break;
    case Role::Section:
      (run.blocks.empty() ? run.outerAccess : run.blocks.back().access) = SectionOf(node);
      statement = {node->rec.name, true, Close::Nothing};
      break;
    case Role::Label:
      statement.text = node->rec.name;
      break;
    case Role::Include:
      statement.text = MakeIncludeLine(node);
      statement.skipsSubtree = true;
      break;
    case Role::Block:
      statement.close = CloseOf(run, node);
      if (statement.close == Close::Continued || KeywordSet{kwHashIf, kwHashIfDef, kwHashIfNDef}(CKeywordOf(node))) {
        ++run.levelShift;
      }
      statement.text = generator.MakeControlHead(run, node);
      statement.opensBlock = true;
      break;
    case Role::Value:
      statement.text = generator.MakeConditionHead(run, node, node->rec.name + " ", ";");
      statement.skipsSubtree = true;
      break;
    case Role::Declaration:
      statement.text = generator.MakeFunctionHead(run, node, false);
      statement.skipsSubtree = true;
      break;
    case Role::Definition:
      statement = MakeDefinition(run, node);
      break;
    case Role::Keyword:
      statement = generator.MakeKeywordStatement(run, node);
      break;
    case Role::New:
      if (!IsOutNode(node->NextSibling())) {
        statement.text = "new " + TranslateExpression(run, GetNodeHeadText(node), node) + ";";
      }
      break;
    case Role::Call:
      statement.text = generator.MakeSimpleStatement(run, node, {});
      statement.skipsSubtree = true;
      break;
  }
  return statement;
}

// --- Data

Statement MakeLeafStatement(const CGenerator& generator, GenerationRun& run, Node* node) {
  Statement statement;
  if (IsSyncNode(node) || HasArgumentOrTemplateSign(node) || NamesTypeBefore(node)) return statement;
  const bool isMember = IsClassNode(node->Parent());
  if (run.pass == Pass::Define && isMember && !IsStaticNode(node)) return statement;
  statement.text = generator.MakeDataStatement(run, node, DataUse::Statement, false);
  if (!node->HasChildren()) return statement;
  if (!IsOutNode(node)) {
    statement.skipsSubtree = true;  // its operand
  } else if (!statement.text.empty()) {
    const bool isNested = node->rec.name == "_" && IsLeafNode(node->Parent());
    statement.text = isNested ? "{" : statement.text + " = {";
    statement.opensBlock = true;
    statement.close = Close::Initializer;
  }
  return statement;
}

// --- Classes

Statement MakeClassStatement(const CGenerator& generator, GenerationRun& run, Node* node) {
  Statement statement;
  const Node* parent = node->Parent();
  const bool isMember = IsClassNode(parent);
  if (IsSyncNode(node) || NamesTypeBefore(node)) return statement;
  if (node->HasChildren()) {
    if (run.declaredClasses.contains(node) || (!run.blocks.empty() && IsSuperClassChild(node))) {
      statement.skipsSubtree = true;
      return statement;
    }
    const std::string head = generator.MakeClassHead(run, node, false);
    if (head.empty()) return statement;
    const bool isDeclaration = AllChildrenAreTemplateParams(node) && !TemplateChildren(node).empty();
    statement.text = head + (isDeclaration ? ";" : " {");
    statement.skipsSubtree = isDeclaration;
    statement.opensBlock = !isDeclaration;
    statement.close = Close::Type;
    statement.hasRelations = !isDeclaration;
    statement.hasComment = run.pass == Pass::Define;
    return statement;
  }
  if (!IsCppFamilyLanguage(run.language) || HasArgumentOrThrowsSign(node) || (isMember && IsSuperClassChild(node))) {
    return statement;
  }
  const bool isElement = isMember && (IsCompositionNode(parent) || IsMapNode(parent) || IsAggregationNode(parent));
  if (isElement || (isMember && run.pass == Pass::Define)) return statement;
  const bool isRealMember = isMember && !HasRecordLikeHead(parent) && run.language != kCS;
  if (isRealMember || (IsTopLevelNode(node) && !run.context.role.isPart)) {
    statement.text = MakeTemplateLine(run, node) + generator.GetTypeKeyword(run, node, false) + " {};";
  } else {
    statement.text = generator.MakeTypeDeclaration(run, node, true);
  }
  return statement;
}

}  // namespace

Statement CGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  Statement statement = IsLeafNode(node)    ? MakeLeafStatement(*this, run, node)
                        : IsClassNode(node) ? MakeClassStatement(*this, run, node)
                                            : MakeFunctionStatement(*this, run, node);
  // A class that is written before its holder belongs to no section.
  const bool isMember = !(IsClassNode(node) && node->HasChildren() && run.blocks.empty());
  if (!statement.text.empty() && isMember && SectionOf(node) == Access::None) WriteAccessSection(run, node);
  // Whatever stands in an initializer is an element of its list.
  if (IsLeafNode(node->Parent()) && statement.text.ends_with(';')) {
    statement.text.pop_back();
    if (node->NextSibling()) statement.text += ',';
  }
  return statement;
}

// --- The document

namespace {

void ShowPhase(const GenerationRun& run, int phase, int count) {
  if (run.context.tree.Count() <= 30) return;
  const std::string number = std::to_string(phase) + "/" + std::to_string(count);
  ShowTitleMessage("ﾌｪｰｽﾞ " + number, "Phase " + number);
}

// A part document may hold the members of one class: "Point_move.pat".
bool HoldsMembersOf(const GenerationRun& run, const Node* node) {
  const DocumentRole& role = run.context.role;
  return role.isPart && !role.isRoot && FileNameOf(run.context.fileName).starts_with(node->rec.name + "_");
}

// Notes and parts in other languages hold no code of this document.
bool IsLeftOut(const GenerationRun& run, const Node* node) {
  return IsNoteOrDocNode(node) || IsForeignNote(node, run.language) || IsTestProgNode(node) ||
         (IsPartNode(node) && !HasPatOrNoExtHead(node));
}

struct PassWriter {
  const CGenerator& generator;
  GenerationRun& run;

  void Write(Node* first, Node* last) { Write(first, last, first->Level() - 1); }
  void Write(Node* first, Node* last, int baseLevel) {
    run.baseLevel = baseLevel;
    generator.Generator::GenerateNodes(run, first, last);
  }

  // Classes come before the one that holds them, if they are not its own types.
  void DeclareNested(Node* holder) {
    const bool isNamespace = IsNamespaceNode(holder) || (run.language == kCS && IsPackageNode(holder));
    if (isNamespace || IsLeftOut(run, holder)) return;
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
    const bool membersOnly = HoldsMembersOf(run, node) && node->HasChildren();
    Write(membersOnly ? node->FirstChild() : node, node->LastDescendant(), node->Level() - 1);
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
  void Declare(Node* node) {
    if (!IsClassNode(node)) return Write(node, node->LastDescendant());
    if (!IsPackageNode(node) || run.language == kCS) return DeclareClass(node);
    run.out.Line(node, generator.CommentOut(run, node->rec.name + " package"));
    for (Node* child = node->FirstChild(); child; child = child->NextSibling()) Declare(child);
  }

  void Define(Node* first, const Node* end) {
    for (Node* node = first; node && node != end && !IsGlossaryNode(node);) {
      if (IsDefinedLater(run, node) || IsStaticMember(node)) Write(node, node->LastDescendant());
      const bool isFunction =
          IsFuncOrVirtualNode(node) && CKeywordOf(node) == kNoKeyword && SectionOf(node) == Access::None;
      node = isFunction || IsLeftOut(run, node) ? node->NextOutside() : node->Next();
    }
  }
};

}  // namespace

void CGenerator::GenerateNodes(GenerationRun& run, Node* first, Node* last) const {
  const Tree& tree = first->Owner();
  const bool isWhole = run.target == Target::PartFile || (first == tree.Root()->FirstChild() && !last->Next());
  if (!IsCppFamilyLanguage(run.language) || run.pass != Pass::Single) return Generator::GenerateNodes(run, first, last);
  const int baseLevel = run.baseLevel;
  RunScope scope(run);
  if (!isWhole) {
    run.baseLevel = baseLevel;
    run.pass = IsClassNode(first) || IsCHeaderLanguage(run.language) ? Pass::Declare : Pass::Single;
    if (IsOutOfClass(run, first)) run.baseLevel = first->Level() - 1;
    return Generator::GenerateNodes(run, first, last);
  }

  run.features = ScanDocumentFeatures(run, first, last);
  PassWriter writer{*this, run};
  const bool definesLater = run.features.transBodies && !option::OutDeclOnly;
  if (!option::OutNonDeclOnly) {
    run.pass = Pass::Declare;
    ShowPhase(run, 1, definesLater ? 2 : 1);
    for (Node* node = first; node && !last->Owner().IsBefore(last, node); node = node->NextSibling()) {
      if (IsGlossaryNode(node)) break;
      writer.Declare(node);
    }
  }
  if (!option::OutDeclOnly) {
    run.pass = Pass::Define;
    if (definesLater) ShowPhase(run, 2, 2);
    writer.Define(first, last->Next());
  }
}
