// Data nodes as statements: a type and a name in the order that C wants them.
#include <utility>

#include "base/source_tokens.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/function_values.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/type_heads.h"
#include "srcgen/compiled/c_heads.h"
#include "srcgen/compiled/compiled_generator.h"
#include "srcgen/data_statements.h"
#include "srcgen/operands.h"

namespace {

constexpr size_t npos = std::string_view::npos;

struct Declaration {
  const GenerationRun& run;
  const Node* node;
  bool isInline;
  const CompiledDialect& dialect;
  std::string modifiers, name, suffix;
  std::string type;        // "char *"; empty: none
  std::string value;       // "5"
  std::string assignment;  // "= 5", "+= 5", "<< x"

  bool Has(char token) const { return PosInType(token, type) != npos; }
  std::string TypeBefore(char token) const {
    return std::string(TrimRight(std::string_view(type).substr(0, PosInType(token, type))));
  }
  std::string TypeFrom(char token) const { return type.substr(PosInType(token, type)); }
  // "[10]" and ":3", but not "[](int x) {...}"
  bool HasValueOfName() const {
    if (value.starts_with(':')) return !value.starts_with("::");
    if (!dialect.namesValueWithItsBrackets || !IsAttachedToken(value, true, run.language)) return false;
    const size_t end = value.find(']');
    const std::string_view behind = end == npos ? "" : TrimLeft(std::string_view(value).substr(end + 1));
    const bool isLambda =
        behind.starts_with('(') || (behind.starts_with('{') && (type == "auto" || Contains(behind, ";")));
    return !(IsCppLanguage(run.language) && value.starts_with('[') && isLambda);
  }
  // "bit[8]" is a type by itself in SpecC.
  bool HasDeclarator() const { return dialect.hasDeclarators && !(run.language == kSpecC && Contains(type, "bit")); }

  std::string Pad(std::string_view text) const { return PadAfter(run, node, text, isInline); }
  std::string Named(std::string text) const {
    text += Pad(text);
    return text.append(name);
  }
  std::string Assigned(std::string text) const { return assignment.empty() ? text : text + Pad(text) + assignment; }
};

// The first form that fits is written.
struct Form {
  bool (*fits)(const Declaration&);
  std::string (*write)(const Declaration&);
};
constexpr Form kForms[] = {
    // int (*p)[3]
    {[](const Declaration& d) { return d.HasDeclarator() && PosOfArrayPointer(d.type) != npos; },
     [](const Declaration& d) {
       const size_t place = PosOfArrayPointer(d.type);
       return d.Assigned(d.modifiers + d.type.substr(0, place) + d.name + d.type.substr(place) + d.suffix);
     }},
    // The statement before it gives an open array its size: int a[5]
    {[](const Declaration& d) {
       const Node* before = GetPrevCodeSibling(d.node);
       return d.type.ends_with("[]") && d.HasDeclarator() && !d.value.empty() && d.value[0] != '{' &&
              d.value[0] != '"' && PosDoubleSpaceOutsideQuotes(SourceHead(d.node)) == npos &&
              (IsInNode(before) || IsTransCallNode(before) || (IsInOutNode(before) && IsTransNode(before)));
     },
     [](const Declaration& d) { return d.Named(d.modifiers + d.TypeBefore('[')) + "[" + d.value + "]" + d.suffix; }},
    // int a[10]
    {[](const Declaration& d) { return d.Has('[') && d.HasDeclarator(); },
     [](const Declaration& d) {
       return d.Assigned(d.Named(d.modifiers + d.TypeBefore('[')) + d.TypeFrom('[') + d.suffix);
     }},
    // int (*f)(int, int)
    {[](const Declaration& d) { return d.Has('(') && d.HasDeclarator() && Contains(d.TypeFrom('('), ")("); },
     [](const Declaration& d) {
       const std::string declarator = d.TypeFrom('(');
       const size_t end = declarator.find(")(");
       return d.Assigned(d.modifiers + d.TypeBefore('(') + " " + declarator.substr(0, end) + d.name +
                         declarator.substr(end) + d.suffix);
     }},
    // int (f)(int, int)
    {[](const Declaration& d) { return d.Has('(') && d.HasDeclarator(); },
     [](const Declaration& d) {
       return d.Assigned(d.modifiers + d.TypeBefore('(') + " (" + d.name + ")" + d.TypeFrom('(') + d.suffix);
     }},
    // unsigned flag:3
    {[](const Declaration& d) { return d.Has(':') && d.HasDeclarator() && !Contains(d.type, "::"); },
     [](const Declaration& d) {
       return d.Assigned(d.modifiers + d.TypeBefore(':') + " " + d.name + d.TypeFrom(':') + d.suffix);
     }},
    // char *p
    {[](const Declaration& d) {
       return d.type == "*" || d.type == "&" || d.type.ends_with(" *") || d.type.ends_with(" &");
     },
     [](const Declaration& d) { return d.Assigned(d.modifiers + d.type + d.name + d.suffix); }},
    // A value that belongs to the name: int a[10]. A member without a name is called "_": int :4
    {[](const Declaration& d) { return !d.type.empty() && d.HasValueOfName(); },
     [](const Declaration& d) {
       return d.modifiers + d.type + " " + (d.name == "_" ? "" : d.name) + d.suffix + d.value;
     }},
    {[](const Declaration& d) { return d.type.empty(); },
     [](const Declaration& d) { return d.Assigned(d.modifiers + d.name + d.suffix); }},
    {[](const Declaration& d) { return d.type == "define" || d.type == "#define"; },
     [](const Declaration& d) { return std::string(TrimRight("#define " + d.name + d.suffix + " " + d.value)); }},
    // Point p(1, 2)
    {[](const Declaration& d) { return IsThrowsNode(d.node) && !IsCLanguage(d.run.language); },
     [](const Declaration& d) {
       const std::string named = d.Named(d.modifiers + d.type);
       if (d.dialect.creates.empty()) {  // "Point p()" would be a function
         return named + (d.value.empty() ? "" : "(" + d.value + ")") + d.suffix;
       }
       return named + d.Pad(named) + "= " + std::string(d.dialect.creates) + d.type + "(" + d.value + ")" + d.suffix;
     }},
    {[](const Declaration&) { return true; },
     [](const Declaration& d) {
       const bool isReference = IsFinalNode(d.node) && !d.isInline;
       const bool isMember = d.run.language == kCS && IsClassNode(MemberOwner(d.node));
       const std::string before(!isReference ? "" : isMember ? "readonly " : d.dialect.reference);
       const std::string behind = isReference && IsCppLanguage(d.run.language) ? "&" : "";
       return d.Assigned(d.Named(d.modifiers + before + d.type + behind) + d.suffix);
     }},
};

// "= 5", but "<< 5" for what goes to a stream.
std::string AssignmentOf(const GenerationRun& run, const Node* node, const std::string& value) {
  if (value.empty() || StartsWithCompoundOperator(value)) return value;
  std::string_view name = node->rec.name;
  if (name.starts_with("std::")) name.remove_prefix(5);
  const bool isOutput = name == "cout" || name == "cerr" || name == "clog";
  const std::string sign = !IsCppLanguage(run.language) ? "= " : isOutput ? "<< " : name == "cin" ? ">> " : "= ";
  if (value.starts_with(sign)) return value;
  return sign + (value.starts_with('=') ? value.substr(1) : value);
}

// "/** the second */" as it was typed
bool IsRemarkLine(const Node* node, int language) {
  return HoldsSourceLines(node) && TokensOf(DecodeLineBreaks(GetNodeBodyText(node)), language).code.empty();
}

// What ends the statement: enumerators and the elements of an initializer are a list. In Java the other members of an
// enumeration end its list.
std::string TerminatorOf(const GenerationRun& run, Node* node) {
  if (GoesOnWithCall(node) && IsOutNode(node->Parent())) return {};
  const Node* parent = MemberOwner(node);
  if (IsJavaLanguage(run.language) && IsClassNode(parent) && IsEnumeration(parent)) {
    const Node* next = NextMember(node);
    if (!IsEnumerator(node) || (next && !IsEnumerator(next))) return ";";
  }
  if ((IsClassNode(parent) && IsEnumeration(parent)) || IsElement(node)) return IsLastElement(node) ? "" : ",";
  return node->HasChildren() && IsOutNode(node) && !IsWholeAbove(node) ? "" : ";";
}

std::string MakeOutStatement(GenerationRun& run, Node* node, DataUse use, const std::string& name) {
  DataHead head = SplitDataHead(node);
  const bool isFilled = run.generator->ConvertArrayBrackets(run, node, head.suffix);
  Node* valueOwner = isFilled ? node->Prev() : node;

  const TypeAndName parts = SplitAtDoubleSpace(head.text);
  std::string type(TrimRight(parts.head)), value = parts.tail;
  if (IsCppFamilyLanguage(run.language) && head.suffix.starts_with('(')) {
    type = Trim(value);
    value.clear();
  }

  const bool isStaticMember = IsCppLanguage(run.language) && IsStaticMember(node);
  const bool isDefinition = isStaticMember && run.pass == Pass::Define;
  const bool isDefinedHere = isStaticMember && StandsInPartOfClass(run, node);
  const bool hasValue = !isStaticMember || isDefinition || isDefinedHere;
  Declaration declaration{run, node, use == DataUse::Inline, DialectOf(run)};
  declaration.modifiers = run.generator->GetMemberModifiers(run, node, isDefinition);
  if (isDefinedHere) declaration.modifiers.insert(0, "inline ");
  if (type.starts_with("const ") && Contains(declaration.modifiers, "const ")) {
    declaration.modifiers = ReplaceAll(declaration.modifiers, "const ", "");  // once is enough
  }
  declaration.name = isDefinition ? QualificationOf(run, node) + name : name;
  declaration.suffix = head.suffix;
  declaration.type = isDefinition ? QualifyTypes(run, type, node) : type;
  if (hasValue) declaration.value = TranslateExpression(run, value, valueOwner);
  const Node* owner = MemberOwner(node);
  const bool isConstant = IsClassNode(owner) && IsEnumeration(owner) && type.empty() && !declaration.value.empty();
  if (isConstant && IsJavaLanguage(run.language)) {  // "ONE(1)", made by a constructor
    declaration.suffix = "(" + std::exchange(declaration.value, "") + ")";
  }
  declaration.assignment = AssignmentOf(run, node, declaration.value);
  if (isDefinition && declaration.value.empty() && !node->HasChildren()) return {};

  for (const Form& form : kForms) {
    if (form.fits(declaration)) return form.write(declaration);
  }
  return {};
}

}  // namespace

const Node* NextMember(const Node* node) {
  const Node* next = GetNextCodeSibling(node);
  while (next && IsRemarkLine(next, GetNodeLanguage(next))) next = GetNextCodeSibling(next);
  if (!next && IsHolderNode(node->Parent())) return NextMember(node->Parent());
  while (next && IsHolderNode(next) && next->HasChildren()) next = next->FirstChild();
  return next;
}

bool IsEnumerator(const Node* node) {
  const std::string head = SourceHead(node);
  return IsOutNode(node) && !HasAccessSign(node) && !IsStaticNode(node) &&
         (head.empty() || Contains("({ ", head.substr(0, 1)));
}

size_t PosInType(char token, std::string_view type) {
  int open = 0;
  for (size_t at = 0; at < type.size(); ++at) {
    if (type[at] == token && open == 0) return at;
    if (type[at] == '<' || type[at] == '{') ++open;
    if ((type[at] == '>' || type[at] == '}') && open > 0 && type[at - 1] != '-') --open;
  }
  return npos;
}

size_t PosOfArrayPointer(std::string_view type) {
  const size_t bracket = PosInType('[', type);
  return bracket != npos && bracket > 1 && type[bracket - 1] == ')' ? bracket - 1 : npos;
}

std::string CompiledGenerator::MakeDataStatement(GenerationRun& run, Node* node, DataUse use) const {
  const bool isCpp = IsCppFamilyLanguage(run.language);
  if (IsInterfaceNode(node) || (IsTemplateNode(node) && !isCpp)) return {};
  const std::string& name = node->rec.name;
  const bool isPart = HasArgumentOrTemplateSign(node);
  std::string text;
  if (IsOutNode(node) || use == DataUse::Declaration) {
    text = MakeOutStatement(run, node, use, name);
  } else if (IsInNode(node)) {
    if (!isPart && ConsumedByFollower(node)) return {};
    const std::string own = SourceHead(node);
    const std::string value = own == "=" ? run.generator->MakeOperandText(run, node) : "";
    if (!value.empty() || IsOperationOn(own, run.language)) {
      text = value.empty() ? PlaceOperand(own, name, run.language) : name + " = " + value;
      return use != DataUse::Statement || isPart ? text : text + TerminatorOf(run, node);
    }
    DataHead head = SplitDataHead(node);
    run.generator->ConvertArrayBrackets(run, node, head.suffix);
    TypeAndName parts = SplitTypeAndName(head.text, run.language, false, use == DataUse::Inline);
    if (isPart || !GetNextCodeSibling(node)) run.generator->ConvertArrayBrackets(run, node, parts.tail);
    text = JoinWords(parts.head, name) + head.suffix + parts.tail;
  } else {
    if (IsTransNode(node) && ConsumedByFollower(node)) return {};
    text = MakeUpdate(run, node, name, SplitDataHead(node), use == DataUse::Inline);
  }

  const bool isDefine = text.starts_with("#define ");
  if (isDefine) text = ReplaceAll(text, kLineMark, " \\" + std::string(kLineMark));
  if (use != DataUse::Statement || text.empty() || text.ends_with(';') || isDefine || isPart) return text;
  if (!IsInNode(node)) {
    if (const auto formula = FormulaTextOf(GetNextCodeSibling(node))) text.append(" ").append(*formula);
  }
  const std::string end = TerminatorOf(run, node);
  return text.ends_with(',') && end == "," ? text : text + end;
}
