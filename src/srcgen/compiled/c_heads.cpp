#include "srcgen/compiled/c_heads.h"

#include <algorithm>

#include "base/modifiers.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/vocabulary.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/type_heads.h"
#include "srcgen/class_relations.h"
#include "srcgen/compiled/c_generator.h"
#include "srcgen/document_features.h"
#include "srcgen/operands.h"
#include "srcgen/statements.h"

bool SaysNoAccess(const Node* node) { return IsPublicNode(node) && IsPrivateNode(node); }

namespace {

constexpr size_t npos = std::string_view::npos;

// The words of the node's signs, leaving out those that can't stand here.
std::string ModifierWords(const GenerationRun& run, const Node* node, uint32_t leftOut) {
  if (SaysNoAccess(node)) leftOut |= nsPrivate | nsPublic;
  const SignWords& words = VocabularyOf(run.language).modifiers;
  std::string text;
  for (const int sign : ModifierSignOrder) {
    if (node->rec.signs & ~leftOut & (1u << sign)) text += words[static_cast<size_t>(sign)];
  }
  return text;
}

// "operator_==" and "==" are both the operator "==".
std::string OperatorName(const Node* node, int language) {
  const std::string& name = node->rec.name;
  if (name.starts_with("operator_")) return "operator " + name.substr(9);
  if (!IsCppFamilyLanguage(language) || !IsOperatorSymbol(name, language == kCS)) return name;
  return (name == "new" || name == "delete" ? "operator " : "operator") + name;
}

// Classes are asked for each of their members, so only those are searched that have any.
std::vector<Node*> ParametersOfTemplate(const GenerationRun& run, const Node* node) {
  const bool hasNone = run.features.scanned && !run.features.templates.contains(node);
  return hasNone ? std::vector<Node*>() : TemplateChildren(node);
}

// What comes before and behind the name of a function.
struct FunctionParts {
  std::string result;       // "int "
  std::string initializer;  // of a constructor: "x(0), y(0)"
  std::string ending;       // " = default"
  std::string trailing;     // " -> int"
  bool isNoexcept = false;
};

// Cuts the words that stand behind the parameters from the end of a head: "= default", "noexcept override".
void TakeEnding(std::string& head, FunctionParts& parts) {
  const auto takes = [&](std::string_view word) {
    const bool isWord =
        head.size() == word.size() || (head.size() > word.size() && head[head.size() - word.size() - 1] == ' ');
    if (!isWord || !head.ends_with(word)) return false;
    head = TrimRight(std::string_view(head).substr(0, head.size() - word.size()));
    if (word == "noexcept") {
      parts.isNoexcept = true;
    } else {
      parts.ending.insert(0, " " + std::string(word));
    }
    return true;
  };
  while (takes("= default") || takes("= delete") || takes("= 0") || takes("override") || takes("final") ||
         takes("noexcept")) {
  }
}

FunctionParts PartsOf(GenerationRun& run, Node* node) {
  std::string text = FunctionHead(node);
  if (run.language == kCS) text = TrimLeft(ShortMemberOf(node).head);
  const bool isCpp = IsCppFamilyLanguage(run.language);
  FunctionParts parts;
  if (const size_t colon = isCpp && IsConstructorNode(node) ? PosOfColon(text) : npos; colon != npos) {
    parts.initializer = Trim(text.substr(colon + 1));  // "noexcept : x(0)"
    text = TrimRight(text.substr(0, colon));
  }
  if (isCpp) {
    TakeEnding(text, parts);
    if (const size_t arrow = text.find(" -> "); arrow != npos) {
      parts.trailing = text.substr(arrow);
      text.resize(arrow);
      TakeEnding(text, parts);
    }
  }
  const TypeAndName head = SplitAtDoubleSpace(text);
  if (run.language == kCS && IsConstructorNode(node)) {  // "protected internal  base(x)"
    const bool isSaid = !HasAccessSign(node) || HasWord(" " + head.head + " ", "internal");
    for (const std::string& word : Split(isSaid ? head.head : "", " ")) {
      if (IsAccessWord(word, kCS)) parts.result += word + " ";
    }
    return parts;
  }
  if (isCpp && IsConstructorNode(node)) {
    const bool isExplicit = Contains(head.head, "explicit");
    if (isExplicit) parts.result = "explicit ";
    if (!parts.initializer.empty()) return parts;
    parts.initializer = Trim(isExplicit ? head.tail : head.head);
    if (parts.initializer.empty() || parts.initializer == "inline") parts.initializer = Trim(head.tail);
    if (parts.initializer.empty()) parts.initializer = MakeInitializerList(run, node);
    return parts;
  }
  if (isCpp && IsDestructorNode(node)) return parts;
  std::string type(Trim(head.head));
  if (type.ends_with("operator") && IsOperatorSymbol(node->rec.name, false))
    type = TrimRight(std::string_view(type).substr(0, type.size() - 8));
  if (IsFinalNode(node) && !type.empty()) type = run.language == kCS ? "ref " + type : type + "&";
  if (type.empty() && IsNqcLanguage(run.language)) {
    type = IsSyncNode(node) ? "task" : IsArgumentNode(node) ? "void" : "sub";
  }
  const bool isMethod = !IsAccessor(node, run.language) && !IsConstructorNode(node) && !IsDestructorNode(node) &&
                        !Contains(node->rec.name, "operator ");  // "implicit operator int"
  if (type.empty() && run.language == kCS && isMethod && !NamesType(node)) type = "void";
  parts.result = SpacedWord(type);
  return parts;
}

// C++ has given up lists of classes.
std::string MakeThrowsClause(const GenerationRun& run, const Node* node) {
  return IsCppFamilyLanguage(run.language) && JoinNames(ThrownClasses(node)) == "_" ? "throw()" : "";
}

bool SaysAccess(const Node* node) {
  const std::vector<std::string> words = Split(SplitAtDoubleSpace(TrimLeft(SourceHead(node))).head, " ");
  return HasAccessSign(node) ||
         std::ranges::any_of(words, [](const std::string& word) { return IsAccessWord(word, kCS); });
}

std::string FunctionModifiers(const GenerationRun& run, const Node* node, bool definition) {
  const bool isCS = IsCSharpLanguage(run.language);
  uint32_t leftOut = nsConst | nsInterface | nsTemplate | (definition ? nsStatic | nsNative : 0);
  if (!isCS) leftOut |= nsPrivate | nsProtected;
  std::string words = ModifierWords(run, node, leftOut);
  if (!isCS) return words;
  if (IsInterfaceNode(MemberOwner(node))) return {};  // all that an interface has is public and abstract
  if (IsDestructorNode(node)) return {};
  if (IsConstructorNode(node) && IsStaticNode(node)) return "static ";  // of the class itself: nobody calls it
  const std::string head = " " + SourceHead(node) + " ";
  const bool isVirtual = (IsVirtualNode(node) || IsAbstractFunction(node)) && !SignTest{nsPrivate | nsStatic}(node) &&
                         !Contains(head, " override ") && !Contains(head, " static ") && !Contains(head, " abstract ");
  if (isVirtual) words += IsAbstractFunction(node) ? "abstract " : "virtual ";
  const bool isDelegate = head.starts_with(" delegate ");
  const bool isLocal = IsFuncNode(MemberOwner(node)) && !isDelegate;
  const bool isOfInterface = !node->rec.Unqualified();  // "IEnumerable.GetEnumerator"
  return SaysAccess(node) || IsAccessor(node, kCS) || isLocal || isOfInterface ? words : "public " + words;
}

// What a base class or a member is constructed with: in the node's head, or below it.
std::string ValuesOf(GenerationRun& run, Node* node) {
  std::vector<std::string> values;
  if (std::string head = TranslateExpression(run, SourceHead(node), node); !head.empty()) values.push_back(head);
  for (Node* value : CallArguments(node)) {
    values.push_back(run.generator->MakeDataStatement(run, value, DataUse::Inline));
  }
  return Join(values, ", ");
}

// What C# takes from its base: " : base(x)".
std::string MakeBaseCall(GenerationRun& run, const Node* constructor) {
  Node* base = FindChild(constructor, [](const Node* child) {
    return (IsSyncNode(child) && IsClassNode(child)) || IsConstructorCall(child);
  });
  const std::string name = base && base->rec.name == "this" ? "this" : "base";
  const std::string text = SourceHead(constructor);
  const size_t colon = PosOfColon(text);
  const TypeAndName parts = SplitAtDoubleSpace(TrimLeft(text.substr(colon == npos ? 0 : colon + 1)));
  const std::string head(Trim(parts.tail.empty() ? parts.head : parts.tail));  // "internal  base(x)"
  const TextPair call = SplitAt(head, "(");
  if (call.found && HasWord(" base this ", TrimRight(call.before))) return " : " + head;
  return base ? " : " + name + "(" + ValuesOf(run, base) + ")" : "";
}

// "public static T first<T>(T[] list)"
std::string MakeCsSignature(GenerationRun& run, Node* node) {
  std::string text = FunctionModifiers(run, node, false) + PartsOf(run, node).result;
  text += OperatorName(node, kCS);
  const auto isAccessor = [](const Node* each) { return IsAccessor(each, kCS); };
  if (isAccessor(node) || FindMember(node, isAccessor)) return text;  // a property has no brackets either
  text += TypeParameters(run, node) + ParameterList(run, node);
  const std::string behind(Trim(SplitAtDoubleSpace(TrimLeft(SourceHead(node))).tail));  // "where T : Base"
  if (behind.starts_with("where ")) text += " " + behind;
  return IsConstructorNode(node) ? text + MakeBaseCall(run, node) : text;
}

// "static int Point::area(int x) const throw(E)", as a declaration or as the head of a definition.
std::string MakeSignature(GenerationRun& run, Node* node, bool isDefinition) {
  if (run.language == kCS) return MakeCsSignature(run, node);
  const bool isCpp = IsCppFamilyLanguage(run.language);
  const bool isOutside = isDefinition && IsOutOfClass(run, node);
  FunctionParts parts = PartsOf(run, node);
  for (std::string_view word : {"explicit ", "virtual ", "static "}) {  // belong into the class
    if (isOutside && parts.result.starts_with(word)) parts.result.erase(0, word.size());
  }
  const bool isMacro = parts.result == "define " || parts.result == "#define ";

  std::string text;
  if (IsVirtualNode(node) && isCpp && !isOutside) text += "virtual ";
  text += FunctionModifiers(run, node, isOutside);
  std::string result = isMacro ? "#define " : parts.result;
  const bool isInline = result.starts_with("inline ") || Contains(result, " inline ");
  if (isInline) result = ReplaceAll(" " + result, " inline ", " ").substr(1);
  if (isInline || (isDefinition && IsSharedDefinition(run) && !IsStaticNode(node)) ||
      (isDefinition && IsArgumentNode(node) && !IsKRCLanguage(run.language) && !IsNqcLanguage(run.language))) {
    text += "inline ";
  }
  std::string behind;  // int (*f())(int)
  if (const size_t pointer = result.find("*)("); pointer != npos && !Contains(result.substr(0, pointer), "<")) {
    behind = TrimRight(std::string_view(result).substr(pointer + 1));
    result.erase(pointer + 1);
  }
  text += isOutside ? QualifyTypes(run, result, node) : result;
  if (isOutside) text += QualificationOf(run, node);
  text += OperatorName(node, run.language);
  const bool takesNothing = FunctionHead(node) != SourceHead(node) && ArgumentChildren(node).empty();
  text += (takesNothing ? std::string(kTakesNothing) : ParameterList(run, node)) + behind;
  if (isMacro) {  // "MAX () // #define  32"
    const std::string value(Trim(SplitAtDoubleSpace(SourceHead(node)).tail));
    if (!value.empty() && text.ends_with("()")) text.resize(text.size() - 2);
    return value.empty() ? text : text + " " + value;
  }
  if (IsConstNode(node) && isCpp) text += " const";
  if (parts.isNoexcept) text += " noexcept";
  text += parts.trailing;
  if (isDefinition && !parts.initializer.empty()) text += " : " + parts.initializer;
  if (const std::string throws = MakeThrowsClause(run, node); !throws.empty()) text += " " + throws;
  if (IsVirtualNode(node) && isCpp && IsDivNode(node) && !Contains(parts.ending, "= 0")) text += " = 0";
  const bool isWord = !parts.ending.empty() && parts.ending[1] != '=';  // "override" stands in the class alone
  return isDefinition && (!isWord || isOutside) ? text : text + parts.ending;
}

// "int f;", "int a[10]" or "int (*f)(int)" with a name in the right place.
std::string MakeParameterDeclaration(GenerationRun& run, const Node* node, std::string_view head) {
  const TypeAndName parts = SplitAtDoubleSpace(head);
  const std::string type(TrimRight(parts.head)), &name = node->rec.name;
  const size_t bracket = PosInType('[', type), paren = PosInType('(', type);
  std::string text;
  if (type.empty()) {
    text = (IsFinalNode(node) ? "&" : "") + name;
  } else if (const size_t pointer = PosOfArrayPointer(type); pointer != npos) {
    text = type.substr(0, pointer) + name + type.substr(pointer);
  } else if (!DialectOf(run).hasDeclarators) {
    text = (IsFinalNode(node) ? std::string(DialectOf(run).reference) : "") + type + " " + name;
  } else if (bracket != npos && type.ends_with(']') && !(run.language == kSpecC && Contains(type, "bit"))) {
    text = std::string(TrimRight(type.substr(0, bracket))) + " " + name + type.substr(bracket);
  } else if (const size_t groups = type.find(")("); paren != npos && groups != npos) {
    text = type.substr(0, groups) + name + type.substr(groups);
  } else if (paren != npos) {
    text = std::string(TrimRight(type.substr(0, paren))) + " (" + name + ")" + type.substr(paren);
  } else if (IsFinalNode(node) && IsCppLanguage(run.language)) {
    text = type + "& " + name;
  } else {
    text = type + (type.ends_with(" *") || type.ends_with(" &") ? "" : " ") + name;
  }
  const std::string_view value = Trim(parts.tail);
  const bool isDefinedLater = run.pass == Pass::Define && !run.IsIn(MemberOwner(MemberOwner(node)));
  const bool takesDefault = IsCppFamilyLanguage(run.language) && !isDefinedLater && !value.empty();
  return takesDefault ? text + (value.starts_with('=') ? " " : " = ") + std::string(value) : text;
}

}  // namespace

static bool GivesValue(const Node* function) {
  const int language = GetTreeLanguage(function);
  if (IsConstructorNode(function) || IsDestructorNode(function)) return false;
  if (IsAccessor(function, language)) return function->rec.name == "get";
  const std::string_view title = TrimRight(SplitAt(function->rec.name, "(").before);  // "int size()"
  const std::string type = NamesType(function) ? std::string(title.substr(0, title.rfind(' ')))
                                               : SplitAtDoubleSpace(TrimLeft(SourceHead(function))).head;
  std::vector<std::string> words = Split(SplitAt(type, "throws ").before, " ");
  const bool isAsync = std::ranges::find(words, "async") != words.end();
  std::erase_if(words, [&](const std::string& word) {
    return word.empty() || word == "new" || IsModifier(word, language);  // "new int Size()" of C#
  });
  const bool isTask = isAsync && words.size() == 1 && words[0].ends_with("Task");  // gives nothing but itself
  return !words.empty() && words.back() != "void" && !isTask;
}

bool LacksResult(const GenerationRun& run, const Node* emptyFunction) {
  return !run.isInPlace && GivesValue(emptyFunction);
}

bool IsAbstractFunction(const Node* node) {
  if (SignTest{nsPrivate | nsStatic}(node)) return false;
  if (IsFuncNode(node)) return IsDivNode(node) && GetTreeLanguage(node) == kCS && HasOnlyArgumentChildren(node);
  if (!IsVirtualNode(node)) return false;
  if (IsDivNode(node)) return true;
  const Node* owner = MemberOwner(node);
  const bool isOpen = HasOnlyArgumentChildren(node) && !HasStarOrEmptyChild(node) && !ShortMemberOf(node).found;
  return isOpen && GivesValue(node) && !HasWord(" " + SourceHead(node) + " ", "override") && !HoldsBody(node) &&
         IsClassNode(owner) && HasWord(" " + TypeHeadOf(owner).keyword + " ", "abstract");
}

namespace {

struct TemplateParameter {
  std::string declared;  // "int N" of "int N = 3"
  std::string name;      // "N", "T..."
};

// Outside its class a member names all of them, so "class = void" gets a name as well.
std::vector<TemplateParameter> ParametersIn(std::string_view line) {
  std::vector<TemplateParameter> parameters;
  const size_t open = line.find('<'), close = line.rfind('>');
  if (open == npos) return parameters;
  for (const std::string& each : SplitAtCommas(line.substr(open + 1, close - open - 1))) {
    TopLevelScan scan(each, kCPP);
    bool more = scan.Next();
    while (more && *scan != '=') more = scan.Next();
    std::string declared(TrimRight(std::string_view(each).substr(0, more ? scan.At() : npos)));
    const size_t pointer = declared.ends_with(')') ? declared.find("(*") : npos;  // "int (*F)(int)"
    const size_t end = pointer == npos ? declared.size() : declared.find(')', pointer);
    std::string name(NameAtEnd(std::string_view(declared).substr(0, end)));
    const bool isType =
        name.size() == end || Contains(declared, ":" + name) || name == "class" || IsBuiltinTypeName(name, kCPP);
    if (name.empty() || isType) {
      name = "P" + std::to_string(parameters.size() + 1);
      declared.insert(end, (pointer == npos ? " " : "") + name);
    }
    parameters.push_back({declared, name + (Contains(declared, "...") ? "..." : "")});
  }
  return parameters;
}

}  // namespace

std::string TypeParameters(const GenerationRun& run, const Node* node) {
  std::vector<std::string> names;
  for (const TemplateParameter& each : ParametersIn(IsClassNode(node) ? TypeHeadOf(node).parameters : "")) {
    names.push_back(each.name);
  }
  for (const Node* parameter : ParametersOfTemplate(run, node)) names.push_back(parameter->rec.name);
  return names.empty() ? "" : "<" + Join(names, ", ") + ">";
}

std::string SpacedWord(std::string_view word) {
  const std::string_view trimmed = Trim(word);
  return trimmed.empty() ? std::string() : std::string(trimmed) + " ";
}

bool IsOutOfClass(const GenerationRun& run, const Node* node) {
  const Node* const owner = MemberOwner(node);
  return run.pass != Pass::Declare && IsCppLanguage(run.language) && IsClassNode(owner) && !run.IsIn(owner);
}

bool IsSharedDefinition(const GenerationRun& run) { return run.pass == Pass::Define && run.language == kCPPH; }

bool IsStaticMember(const Node* node) {
  const Node* owner = MemberOwner(node);
  const bool isStatic = IsOutNode(node) && IsStaticNode(node) && IsClassNode(owner) && !IsNamespaceNode(owner) &&
                        TypeHeadOf(owner).keyword != "extern";
  if (!isStatic) return false;
  const std::string type = " " + SplitAtDoubleSpace(SourceHead(node)).head + " ";
  return !Contains(type, " inline ") && !Contains(type, " constexpr ");  // these have their value in the class
}

bool StandsInPartOfClass(const GenerationRun& run, const Node* member) {
  for (const Node* each = member; each->Parent(); each = each->Parent()) {
    if (HoldsMembersOf(run.document, each->Parent()) || (each->isTakenIn && IsClassNode(MemberOwner(each))))
      return true;
  }
  return false;
}

// A class within another one that is no type of its own there is written before it, by itself.
static bool StandsBeforeOwner(const Node* type) {
  const bool isNested = type->HasChildren() && !IsInnerTypeNode(type) && IsClassNode(MemberOwner(type));
  return isNested && !AncestorWhere(type->Parent(), IsNamespaceNode);
}

std::string QualificationOf(const GenerationRun& run, const Node* node) {
  std::string text;
  for (const Node* owner = MemberOwner(node); owner && owner->Parent(); owner = MemberOwner(owner)) {
    if (!IsClassNode(owner) || owner->rec.name == "_" || TypeHeadOf(owner).keyword == "extern") continue;
    text = owner->rec.name + TypeParameters(run, owner) + "::" + text;
    if (StandsBeforeOwner(owner)) break;
  }
  return text;
}

// Among the members of a class, also those below "public:" and directives.
static const Node* FindMemberType(const Node* holder, const Node* owner, std::string_view name) {
  for (const Node* child = holder->FirstChild(); child; child = child->NextSibling()) {
    if (IsClassNode(child)) {
      if (child->rec.name == name && !StandsBeforeOwner(child)) return child;
    } else if (child->HasChildren() && MemberOwner(child->FirstChild()) == owner) {
      if (const Node* found = FindMemberType(child, owner, name)) return found;
    }
  }
  return nullptr;
}

std::string QualifyTypes(const GenerationRun& run, std::string_view type, const Node* member) {
  std::string text;
  for (size_t at = 0; at < type.size();) {
    size_t end = at;
    while (end < type.size() && IsPartOfName(type[end])) ++end;
    if (end == at) {
      text += type[at++];
      continue;
    }
    const std::string_view word = type.substr(at, end - at);
    const bool mayBeInner = !run.features.scanned || run.features.innerTypes.contains(std::string(word));
    std::string arguments;
    for (const Node* owner = MemberOwner(member); IsClassNode(owner) && !text.ends_with("::");
         owner = MemberOwner(owner)) {
      const Node* found = mayBeInner ? FindMemberType(owner, owner, word) : nullptr;
      // Within a template its name alone is enough.
      if (!found && owner->rec.name == word && !type.substr(end).starts_with('<'))
        arguments = TypeParameters(run, owner);
      if (!found && arguments.empty()) continue;
      const std::string around = QualificationOf(run, found ? found : owner);
      text += (Contains(around, "<") ? "typename " : "") + around;
      break;
    }
    text.append(word).append(arguments);
    at = end;
  }
  return text;
}

std::string MakeTemplateLine(GenerationRun& run, Node* node) {
  if (!IsCppLanguage(run.language)) return {};
  const std::string typed = IsClassNode(node) ? TypeHeadOf(node).parameters : "";
  if (!typed.empty() && typed != "template <>") return typed + " ";
  const std::string parameters =
      run.generator->MakeArgumentList(run, ParametersOfTemplate(run, node), ArgumentUse::Template);
  const std::string& name = node->rec.name;
  // "max<int>" is what a template is for one type.
  const bool isSpecial = name.ends_with('>') && std::isalpha(static_cast<unsigned char>(name[0])) &&
                         Contains(name, "<") && !name.starts_with("operator");
  return parameters.empty() && !isSpecial ? "" : "template <" + parameters + ">\n";
}

std::string WithoutDefaults(std::string_view declaration) {
  const size_t size = SizeOfTemplate(declaration);
  if (size == 0) return std::string(declaration);
  std::vector<std::string> parameters;
  for (const TemplateParameter& each : ParametersIn(declaration.substr(0, size))) parameters.push_back(each.declared);
  return "template <" + Join(parameters, ", ") + ">" + std::string(declaration.substr(size));
}

std::string OuterTemplateLines(GenerationRun& run, const Node* member) {
  std::string lines;
  for (Node* owner = MemberOwner(member); IsClassNode(owner); owner = MemberOwner(owner)) {
    if (!TypeParameters(run, owner).empty()) lines.insert(0, WithoutDefaults(MakeTemplateLine(run, owner)));
  }
  return lines;
}

std::string MakeDefinitionHead(GenerationRun& run, Node* node) {
  const std::string lines = IsOutOfClass(run, node) ? OuterTemplateLines(run, node) : "";
  const std::string head = MakeTemplateLine(run, node) + MakeSignature(run, node, true);
  return lines + (IsOutOfClass(run, node) || run.pass == Pass::Define ? WithoutDefaults(head) : head);
}

namespace {

// Also what stands in a part of it.
std::string TextsOfMacro(const Node* holder) {
  std::string body;
  for (Node* child = holder->FirstChild(); child; child = child->NextSibling()) {
    const bool isHolder = child->HasChildren() && (IsHolderNode(child) || IsPartNode(child));
    if (!isHolder && !IsPartOrTextNode(child)) continue;
    const std::string head = SourceHead(child);
    const std::string text = isHolder ? TextsOfMacro(child) : head.empty() ? DecodeLineBreaks(SourceBody(child)) : head;
    if (!text.empty()) body += (body.empty() ? "" : "\n") + text;
  }
  return body;
}

std::string MakeMacroBody(GenerationRun& run, Node* node) {
  std::string body = TextsOfMacro(node);
  if (!body.empty()) return ReplaceAll(body, "\n", " \\\n" + IndentOf(run.language));
  // Statements work as well as a text.
  ScopedCapture capture(run.out);
  RunScope scope(run);
  run.baseLevel = node->Level();
  run.isInMacro = true;
  run.generator->GenerateNodes(run, node->FirstChild(), node->LastDescendant());
  run.isInMacro = false;
  body = TrimRight(capture.Take());
  const std::vector<std::string> code = TokensOf(body, run.language).code;
  const bool isLoop = !code.empty() && code.front() == "do";
  if (isLoop && body.ends_with(");")) body.pop_back();  // whoever uses the macro ends the statement
  return ReplaceAll(body, "\n", " \\\n");
}

}  // namespace

Statement MakeDefinition(GenerationRun& run, Node* node) {
  Statement statement;
  statement.text = MakeDefinitionHead(run, node);
  if (statement.text.starts_with("#define")) {
    statement.text += " " + MakeMacroBody(run, node);
    statement.skipsSubtree = true;
    return statement;
  }
  statement.block = BlockEnd();
  if (!IsKRCLanguage(run.language)) {
    statement.text += " {";
    return statement;
  }
  for (Node* parameter : ArgumentChildren(node)) {
    statement.text +=
        "\n" + IndentOf(run.language) + MakeParameterDeclaration(run, parameter, SourceHead(parameter)) + ";";
  }
  statement.text += "\n{";
  return statement;
}

std::string MakePrototype(GenerationRun& run, Node* node) {
  if (IsTransNode(node) && !node->HasChildren() && !IsClassNode(MemberOwner(node))) return {};
  const std::string head = MakeTemplateLine(run, node) + MakeSignature(run, node, false);
  if (HoldsBody(node)) return head;
  return head.starts_with("#define") ? head : head + ";";
}

bool IsConstructorCall(const Node* node) {
  return IsFuncNode(node) && HasWord(" base this ", node->rec.name) && IsCSharpLanguage(GetTreeLanguage(node)) &&
         IsConstructorNode(node->Parent());
}

std::string MakeInitializerList(GenerationRun& run, Node* constructor) {
  std::vector<std::string> entries;
  for (Node* child : Initializers(constructor)) {
    entries.push_back(child->rec.name + "(" + ValuesOf(run, child) + ")");
  }
  return Join(entries, ", ");
}

std::string CGenerator::MakeArgumentList(GenerationRun& run, const std::vector<Node*>& arguments,
                                         ArgumentUse use) const {
  if (use == ArgumentUse::Values) return Generator::MakeArgumentList(run, arguments, use);
  std::vector<std::string> entries;
  for (Node* argument : arguments) {
    std::string head = SourceHead(argument);
    if (use == ArgumentUse::Template && (head.empty() || head.starts_with("  "))) head.insert(0, "class");
    if (IsKRCLanguage(run.language) && use == ArgumentUse::Parameters) {
      entries.push_back(argument->rec.name);
    } else {
      const bool isConst = use == ArgumentUse::Parameters && IsConstNode(argument) && !head.starts_with("const ");
      entries.push_back((isConst ? "const " : "") + MakeParameterDeclaration(run, argument, head));
    }
  }
  return Join(entries, ", ");
}

// What a public function takes or gives has to be public as well.
static bool IsInSignatureOfOwner(const Node* type) {
  const auto names = [&](const Node* node) { return HoldsWord(SourceHead(node), type->rec.name); };
  return FindMember(MemberOwner(type), [&](const Node* member) {
    if (!IsFuncOrVirtualNode(member) || SignTest{nsPrivate | nsProtected}(member)) return false;
    return names(member) || FindChild(member, [&](const Node* each) { return IsArgumentNode(each) && names(each); });
  });
}

bool IsPublicByDefault(const Node* node) {
  if (SaysAccess(node) || !IsTrunkNode(node)) return false;
  return !IsClassNode(node) || !IsInnerClassNode(node) || IsInSignatureOfOwner(node);
}

std::string CGenerator::GetMemberModifiers(GenerationRun& run, const Node* node, bool definition) const {
  const bool isCS = IsCSharpLanguage(run.language);
  uint32_t leftOut = nsTemplate | (definition ? uint32_t{nsStatic} : 0);
  if (IsClassNode(node)) leftOut |= nsNative;  // there it makes a map
  // A class that stands in no other can't be private there: without a word it is that of its program alone.
  if (!isCS || (IsClassNode(node) && !StandsInClass(node))) leftOut |= nsPrivate | nsProtected;
  if (IsKRCLanguage(run.language)) leftOut |= nsConst;
  std::string words = ModifierWords(run, node, leftOut);
  if (isCS && IsOutNode(node) && Contains(words, "const ")) {  // what a constructor sets is no constant of its class
    const std::string head = SourceHead(node);
    const bool saysReadonly = Contains(" " + head, " readonly ");
    const bool isSetLater = SplitAtDoubleSpace(head).tail.empty() && FindMember(MemberOwner(node), IsConstructorNode);
    if (saysReadonly || isSetLater) words = ReplaceAll(words, "const ", saysReadonly ? "" : "readonly ");
  }
  const bool isOfInterface = !IsClassNode(node) && IsInterfaceNode(MemberOwner(node));  // public without a word
  return isCS && IsPublicByDefault(node) && !isOfInterface ? "public " + words : words;
}
