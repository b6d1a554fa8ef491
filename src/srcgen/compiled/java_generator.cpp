// Java: what each node becomes, and the heads of classes and methods.
#include "srcgen/compiled/java_generator.h"

#include <cctype>
#include <utility>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "outline/type_heads.h"
#include "settings/option.h"
#include "srcgen/class_relations.h"
#include "srcgen/compiled/c_family.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/data_statements.h"
#include "srcgen/node_rules.h"
#include "srcgen/operands.h"
#include "srcgen/program_nodes.h"
#include "srcgen/script/markup_headers.h"
#include "srcgen/statements.h"

namespace {

// The body of an anonymous class is a document of its own, "Main_Runnable_12.pat": what it holds are members.
bool HoldsStatements(const Document& document) {
  const std::string name(FileNameOf(document.fileName));
  const size_t first = name.find('_', 1);
  return document.role.isFunction || (first != std::string::npos && name.find('_', first + 1) != std::string::npos);
}

// "new Runnable() {"
bool HoldsMembers(const Node* node) {
  return (HoldsFunctionValue(node) || PassesFunctionValue(node, kJava)) && Contains(node->text, "new ") &&
         !Contains(node->text, "->");
}

// "ADD (out) // ("+")" with methods below it
bool IsConstantWithBody(const Node* node) {
  const Node* owner = MemberOwner(node);
  return IsOutNode(node) && IsClassNode(owner) && IsEnumeration(owner) && FindMember(node, IsFuncOrVirtualNode) &&
         !HasOnlyValueChildren(node);
}

bool IsMethod(const GenerationRun& run, const Node* node) {
  const Node* holder = MemberOwner(node);
  if (!holder || !(node->rec.Unqualified() || HoldsBody(node))) return false;
  return holder->Parent() ? IsClassNode(holder) || HasInterfaceHead(holder) || IsObjectWithMembers(holder)
                          : !HoldsStatements(run.document);
}

// "_" is one that says nothing.
bool HasStatements(const Node* node) {
  return FindChild(node, [](const Node* child) {
    if (IsHolderNode(child) && child->HasChildren()) return HasStatements(child);
    return !(IsLeafNode(child) && HasArgumentOrTemplateSign(child)) && !IsThrowsClassNode(child);
  });
}

// What says nothing of its body and could be defined by a derived class.
bool IsAbstractMethod(const Node* node) {
  constexpr SignTest kNeedsBody{nsPrivate | nsStatic | nsNative | nsFinal | nsSync};
  if (!IsFuncOrVirtualNode(node) || HasStatements(node) || kNeedsBody(node) || IsConstructorNode(node) ||
      HoldsBody(node))
    return false;
  const std::string type = " " + SplitAtDoubleSpace(SourceHead(node)).head + " ";
  return HasWord(type, "abstract") || IsVirtualNode(node) || IsAbstractClassNode(MemberOwner(node));
}
// "record": its fields are the parameters that it is made of.
bool IsRecord(const Node* node) {
  return IsClassNode(node) && HasWord(" " + SplitAtDoubleSpace(SourceHead(node)).head + " ", "record");
}
// "extends", "implements" and "permits" stand in a declaration alone, not in an object or a base class.
bool IsDeclaredInClass(const Node* node) {
  const std::string head = " " + SourceHead(node) + " ";
  return IsRecord(node) || Contains(head, " extends ") || Contains(head, " implements ") || Contains(head, " permits ");
}
bool IsComponent(const Node* node) {
  return IsLeafNode(node) && !IsStaticNode(node) && !IsConstNode(node) && IsRecord(MemberOwner(node));
}

// What a constructor sets belongs to each object, other constants to their class.
bool IsSetByConstructor(const Node* node) {
  return !node->HasChildren() && SplitAtDoubleSpace(SplitDataHead(node).text).tail.empty() &&
         FindMember(MemberOwner(node), IsConstructorNode);
}

std::string MakeThrowsClause(const Node* node) {
  const std::string names = JoinNames(ThrownClasses(node));
  return names.empty() ? "" : "throws " + names;
}

// --- Statements

Statement MakeLeaf(GenerationRun& run, Node* node) {
  if ((IsSyncNode(node) && !IsConstructorNode(MemberOwner(node))) || HasArgumentOrTemplateSign(node)) return {};
  if (IsComponent(node)) return {.skipsSubtree = true};
  if (IsConstantWithBody(node)) {
    const Node* next = NextMember(node);
    const bool isLast = !next || !IsOutNode(next) || !IsEnumerator(next);
    const std::string head = SourceHead(node);
    const std::string arguments = head.starts_with(' ') ? "(" + std::string(Trim(head)) + ")" : head;
    return {.text = node->rec.name + arguments + " {", .block = BlockEnd{!isLast ? "}," : next ? "};" : "}"}};
  }
  Statement statement{run.generator->MakeDataStatement(run, node)};
  if (!node->HasChildren() || statement.text.empty()) return statement;
  if (HoldsFunctionValue(node)) return OpenFunctionValue(node, std::move(statement.text));
  const Node* owner = MemberOwner(node);
  if (IsClassNode(owner) && IsEnumeration(owner) && IsEnumerator(node) && HasOnlyValueChildren(node)) {  // "ONE(1)"
    const std::string values = run.generator->MakeArgumentList(run, CallArguments(node), ArgumentUse::Values);
    statement.text.insert(node->rec.name.size(), "(" + values + ")");
  } else if (IsOutNode(node) && !IsWholeAbove(node)) {
    return OpenInitializer(run, node, std::move(statement.text));
  }
  PassRowsBelow(run, node, statement);
  return statement;
}

Statement MakeClass(GenerationRun& run, Node* node) {
  const Node* parent = MemberOwner(node);
  if (IsPackageNode(node)) return {"package " + node->rec.name + ";"};
  if (node->HasChildren()) {
    if (IsSuperClassChild(node)) return {.skipsSubtree = true};
    const bool isExpression = node->rec.name == "_" && !IsClassNode(parent);
    return {.text = run.generator->MakeClassHead(run, node) + " {",
            .block = BlockEnd{isExpression ? "};" : "}"},
            .hasRelations = true};
  }
  if (HasArgumentOrThrowsSign(node) || (IsClassNode(parent) && !IsDeclaredInClass(node))) return {};
  if (parent->Parent() && !IsDeclaredInClass(node)) return {run.generator->MakeTypeDeclaration(run, node, true)};
  return {run.generator->MakeClassHead(run, node) + " {}"};
}

Statement MakeMethod(GenerationRun& run, Node* node) {
  const Node* holder = MemberOwner(node);
  const bool isInInterface = IsInterfaceNode(holder);
  if (IsTransNode(node) && !node->HasChildren()) return {};
  TypeAndName head = SplitAtDoubleSpace(SourceHead(node));
  if (const size_t at = head.head.find("throws "); at != std::string::npos && !head.found) {  // "int throws Broken"
    head = {head.head.substr(0, at), head.head.substr(at), true};
  }
  const std::string type(Trim(head.head));
  // In an interface others say what is done, unless it says so itself.
  const bool isDefined =
      !isInInterface || IsStaticNode(node) || IsPrivateNode(node) || HasWord(" " + type + " ", "default");
  const bool hasStatements = isDefined && HasStatements(node);
  const bool saysAbstract = HasWord(" " + type + " ", "abstract"), isAbstract = IsAbstractMethod(node);

  std::string text = run.generator->GetMemberModifiers(run, node);
  if (isAbstract && !saysAbstract && !isInInterface) text += "abstract ";
  if (IsConstructorNode(node)) {  // a method until its class got this name
    if (IsAccessWord(type, kJava) && !HasAccessSign(node)) text.insert(0, type + " ");
  } else if (!NamesType(node)) {
    text += SpacedWord(type.empty() ? "void" : type);
  }
  text += node->rec.name;
  if (HoldsBody(node)) return {.text = text, .skipsSubtree = true};
  // A record's own constructor checks its fields without naming them again.
  const bool isCompact = ArgumentChildren(node).empty() && IsConstructorNode(node) && IsRecord(holder);
  if (!isCompact) text += ParameterList(run, node);
  const std::string throws = MakeThrowsClause(node);
  const std::string behind = throws.empty() ? std::string(Trim(head.tail)) : throws;
  if (!behind.empty()) text += (hasStatements ? " " : PadAfter(run, node, text)) + behind;
  if (!hasStatements && (isAbstract || !isDefined || IsNativeNode(node))) {
    return {.text = text + ";", .skipsSubtree = true};
  }
  constexpr std::string_view kMissing = "throw new UnsupportedOperationException();";  // nobody has written it yet
  const bool lacksResult = LacksResult(run, node);
  if (!hasStatements) {
    return {.text = text + (lacksResult ? " { " + std::string(kMissing) + " }" : " {}"), .skipsSubtree = true};
  }
  return {.text = text + " {",
          .block = BlockEnd{.ifEmpty = std::string(lacksResult ? kMissing : ""), .joinsEmpty = !lacksResult}};
}

// "case 1 -> f();", "default -> {"
bool IsArrowCase(const GenerationRun& run, const Node* node) {
  return KeywordSet{kwCase, kwDefault}(run.KeywordOf(node)) && Contains(node->rec.name + SourceHead(node), "->");
}
Statement MakeArrowCase(GenerationRun&, Node* node) {
  const std::string text = node->rec.name + SpacedSourceHead(node);
  if (node->HasChildren()) return {.text = text + (text.ends_with('{') ? "" : " {"), .block = BlockEnd()};
  return {text + (text.ends_with(';') || text.ends_with('}') ? "" : ";")};
}

// A block with a name, to break out of: "search: {".
Statement MakeNamedBlock(GenerationRun&, Node* node) {
  const std::string& name = node->rec.name;
  return {.text = name + (name.ends_with(':') ? " {" : ": {"), .block = BlockEnd()};
}
Statement MakeLabel(GenerationRun&, Node* node) { return {node->rec.name}; }
Statement MakeAnnotation(GenerationRun& run, Node* node) {
  const std::string arguments = MakeCallParts(run, node, {}).arguments;
  return {node->rec.name + (arguments.empty() ? "" : "(" + arguments + ")")};
}
Statement MakeControl(GenerationRun& run, Node* node) { return MakeBlock(run, node, *FindBlockForm(run, node)); }

constexpr NodeRule kFirstRules[] = {
    {Is<IsLeafNode>, MakeLeaf},
    {Is<IsClassNode>, MakeClass},
    {[](const GenerationRun&, const Node* node) { return FunctionNamed{"."}(node->NextSibling()); }, Skip},
    {[](const GenerationRun& run, const Node* node) {
       return node->rec.name == "_" && node->HasChildren() && FindBlockForm(run, node);
     },
     MakeControl},
};
constexpr NodeRule kLastRules[] = {
    {[](const GenerationRun&, const Node* node) { return node->rec.name.empty(); }, WriteNothing},
    {IsArrowCase, MakeArrowCase},
    {[](const GenerationRun&, const Node* node) { return node->rec.name[0] == '@' && !HasStatements(node); },
     MakeAnnotation},
    {[](const GenerationRun&, const Node* node) { return IsLabelNode(node) && !node->HasChildren(); }, MakeLabel},
    {[](const GenerationRun& run, const Node* node) {
       return node->HasChildren() && KeywordSet{kwReturn, kwThrow}(run.KeywordOf(node));
     },
     WriteValue},
    {[](const GenerationRun& run, const Node* node) { return !node->HasChildren() && FindLineForm(run, node); },
     WriteLineForm},
    {[](const GenerationRun& run, const Node* node) { return FindBlockForm(run, node) != nullptr; }, MakeControl},
    {IsMethod, MakeMethod},
    {[](const GenerationRun&, const Node* node) { return HasOnlyValueChildren(node); }, WriteCall},
    {[](const GenerationRun&, const Node* node) { return HoldsOnlyRemarks(node); }, WriteRemarkedCall},
    {[](const GenerationRun&, const Node* node) { return HasStatements(node) && SourceHead(node).empty(); },
     MakeNamedBlock},
    {[](const GenerationRun&, const Node* node) { return HasStatements(node); }, WriteCallBefore},
    {[](const GenerationRun&, const Node*) { return true; }, WriteCall},
};

}  // namespace

void JavaGenerator::PrepareDocument(Document& document) const {
  const Node* root = document.tree.Root();
  if (!option::AutoGenSampleHtml || IsHtmlPartNode(root->FirstChild())) return;
  for (const Node* node = root->Next(); node; node = node->Next()) {
    if (!IsClassNode(node) || !node->HasChildren()) continue;
    if (!HasWord(" Applet JApplet java.applet.Applet ", node->FirstChild()->rec.name)) continue;
    InsertProgramPage(document);
    return;
  }
}

Statement JavaGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  Statement statement = ApplyRules(run, node, {kFirstRules, kSharedRules, kLastRules});
  CloseEmptyBlock(run, node, statement);
  statement.text = WithoutRepeatedModifiers(std::move(statement.text), run.language);
  EndAsElement(run, node, statement);
  return statement;
}

std::string JavaGenerator::MakeSimpleStatement(GenerationRun& run, Node* node, CallForm form) const {
  std::string text = CompiledGenerator::MakeSimpleStatement(run, node, form);
  return text.size() > 1 && text[0] == '.' ? MakeOperandText(run, node) + text : text;
}

std::string JavaGenerator::MakeTypeDeclaration(GenerationRun& run, Node* node, bool terminated) const {
  if (!IsSyncNode(node)) return Generator::MakeTypeDeclaration(run, node, terminated);
  return "super(" + TranslateExpression(run, SourceHead(node), node) + ")" + (terminated ? ";" : "");
}

std::string JavaGenerator::MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments,
                                            ArgumentUse use) const {
  if (use == ArgumentUse::Values) return Generator::MakeArgumentList(run, arguments, use);
  std::vector<std::string> entries;
  for (Node* argument : arguments) {
    const std::string type(Trim(SourceHead(argument)));
    entries.push_back((IsFinalNode(argument) && !IsTransNode(argument) ? "final " : "") + SpacedWord(type) +
                      argument->rec.name);
  }
  return Join(entries, ", ");
}

std::string JavaGenerator::GetMemberModifiers(GenerationRun&, const Node* node, bool) const {
  const bool isFunction = IsFuncOrVirtualNode(node), isLeaf = IsLeafNode(node);
  const bool isConstant = isLeaf && IsConstNode(node);
  const bool isFinal = isConstant || (IsFinalNode(node) && !IsClassNode(node) && !IsInterfaceLeafNode(node));
  const Node* holder = MemberOwner(node);
  if (isLeaf && holder && holder->Parent() && !IsClassNode(holder)) return isFinal ? "final " : "";

  const bool isStatic = (isConstant && !IsSetByConstructor(node)) || IsStaticNode(node) || node->rec.name == "main";
  // A class that stands in no other can't be private. C# has both signs where no word tells the access of a member.
  const bool isPrivate = IsPrivateNode(node) && (!IsClassNode(node) || StandsInClass(node));
  std::string words = isPrivate ? "private " : IsPublicNode(node) ? "public " : "";
  if (isFunction && IsNativeNode(node)) words += "native ";
  if (isConstant) words += "final ";
  if (isStatic) words += "static ";
  if (isFunction && IsSyncNode(node)) words += "synchronized ";
  if (isFinal && !isConstant) words += "final ";
  return words;
}

// A class that has left another one is no member any more. What is compared with typed source says all that it says.
static std::string ModifiersAtTop(const std::string& modifiers) {
  std::vector<std::string> words = Split(modifiers, " ");
  std::erase_if(words, [](const std::string& word) { return HasWord(" private protected static ", word); });
  return Join(words, " ");
}

std::string JavaGenerator::MakeClassHead(GenerationRun& run, Node* node) const {
  const std::string modifiers = GetMemberModifiers(run, node, false);
  if (node->rec.name == "_" && node->Next()) return modifiers + "new " + node->Next()->rec.name + "()";
  const TypeAndName head = SplitClassHead(node);
  std::string word(Trim(head.head));
  std::string behind(IsMapNode(node) ? "" : Trim(head.tail));  // a map has its key there
  if (!behind.empty() && std::isupper(static_cast<unsigned char>(behind[0]))) behind.insert(0, "extends ");
  std::string kind = IsInterfaceNode(node) ? "interface " : "class ";
  if (word == "enum") kind = "enum ";
  const bool isRecord = IsRecord(node);
  if (isRecord) kind = "record ", word = Trim(ReplaceAll(" " + word + " ", " record ", " "));
  if (word == "enum") word.clear();
  word = Trim(ReplaceAll(" " + word + " ", " interface ", " "));     // "sealed interface"
  if (word.ends_with('@')) word.pop_back(), kind.insert(0, 1, '@');  // "@interface"
  std::string name = node->rec.name;
  if (word.starts_with('<')) name += std::exchange(word, {});  // its type parameters

  const bool isAbstract = kind == "class " && !Contains(word, "abstract") && FindMember(node, IsAbstractMethod);
  std::string text = (isAbstract ? "abstract " : "") + SpacedWord(word) + modifiers;
  const bool isCompared = run.isInPlace && !run.completes;
  if (!isCompared && !MemberOwner(node)->Parent()) text = ModifiersAtTop(text);
  text += kind + name;
  if (isRecord && !behind.starts_with('(')) {
    std::vector<Node*> components;
    for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
      if (IsComponent(child)) components.push_back(child);
    }
    text += "(" + run.generator->MakeArgumentList(run, components, ArgumentUse::Parameters) + ")";
  }
  if (!behind.empty()) text += (Contains("(<", behind.substr(0, 1)) ? "" : " ") + behind;
  if (!option::TreatChildAsSuperClass) return text;
  const BaseClasses found = CollectBaseClasses(run, node);
  if (!found.bases.empty()) text += " extends " + JoinNames(found.bases);
  if (!found.interfaces.empty()) text += " implements " + JoinNames(found.interfaces);
  return text;
}

namespace {

constexpr BlockForm kBlocks[] = {
    {{kwSynchronized}, "", "%n%B {"},
    {{kwStatic}, "", "%n {"},
    {{kwTry}, "", "%n%B {"},
    {{kwFinally}, "", "%n {"},
    {{kwUnless, kwUntil, kwWhile, kwFor, kwIf, kwSwitch, kwUse, kwUses, kwUsing}, "", "%n (%c) {"},
};
constexpr LineForm kLines[] = {
    {{kwBreak, kwContinue, kwGoto, kwImport, kwPackage}, "", "%n%H;"},
    {{kwCase, kwDefault}, "", "%n%H:"},
};

const JavaGenerator generator{
    {.inherited = "super.", .bareCalls = " assert new throw throws ", .creates = "new ", .hasDeclarators = false}};
constexpr LanguageTable TableWith(std::string_view print) {
  return {.comment = kCComment,
          .linePrefix = "// ",
          .continuations = {kwElse, kwElseIf, kwCatch, kwFinally},
          .mainSkeleton = "main () / $ // void\n\targs (in) & // String[]",
          .print = print,
          .blocks = kBlocks,
          .familyBlocks = kCBlocks,
          .lines = kLines,
          .untilTest = "while (!(%c))",
          .describesAlways = true};
}
const LanguageEntry entry{LanguageSet::Of(kJava, kNone), generator, TableWith("System.out.println")};
const LanguageEntry script{LanguageSet::Of(kWSH2), generator, TableWith("WScript.Echo")};

}  // namespace

bool JavaGenerator::WriteIncludes(Document& document) const { return InsertLibraryNodes(document, "import", "java"); }
bool IsObjectWithMembers(const Node* node) { return HoldsMembers(node) || IsConstantWithBody(node); }
