#include "editing/program/extracted_method.h"

#include <algorithm>
#include <bit>

#include "base/block_words.h"
#include "base/language_facts.h"
#include "base/regex.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/member_uses.h"
#include "editing/program/object_declarations.h"
#include "editing/signs.h"
#include "outline/declarations.h"
#include "outline/defined_classes.h"
#include "outline/document.h"
#include "outline/function_values.h"
#include "outline/markup.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "srcgen/statements.h"
#include "srcgen/visible_names.h"

namespace {

bool SetsName(const Node* node, const std::string& name) {
  const auto isIt = [&](const DeclaredName& each) { return each.name == name; };
  return node->rec.name == name || std::ranges::any_of(SetBy(node), isIt);
}
// "int x", "int x, y = 0"
bool LeavesUnset(const Node* node, const std::string& name) {
  const std::vector<DeclaredName> variables = VariablesOf(node);
  const auto hasValue = [&](const DeclaredName& each) { return each.name == name && !Trim(each.value).empty(); };
  return !variables[0].type.empty() && std::ranges::none_of(variables, hasValue);
}

// Whether all ways through the statements give the variable a value.
bool AlwaysSets(const std::vector<Node*>& statements, const std::string& name) {
  bool isChain = false;  // of branches, each of which sets it
  for (Node* node : statements) {
    const bool isBare = LeavesUnset(node, name) && !IsPlainInNode(node->PrevSibling());
    if (IsOutNode(node) && SetsName(node, name) && !isBare) return true;
    const bool isBranch = IsFuncNode(node) && kContinuations(KeywordOf(node));
    isChain = (isBranch ? isChain : FunctionNamed{"if"}(node)) && AlwaysSets(SiblingsFrom(node->FirstChild()), name);
    if (isChain && FunctionNamed{"else"}(node)) return true;
  }
  return false;
}

// "int x" above the statements, which nothing uses before them.
bool IsStillUnset(const Node* statement, Node* function, const std::string& name) {
  const int language = GetTreeLanguage(statement);
  const Node* only = nullptr;
  for (const Node* node = function->FirstChild(); node != statement; node = node->Next()) {
    if (!MentionsName(node, name, language)) continue;
    if (only) return false;
    only = node;
  }
  return only && IsOutNode(only) && SetsName(only, name) && LeavesUnset(only, name);
}

// Whether the variable gets another value before anything reads it.
bool SetsFirst(const std::vector<Node*>& statements, const std::string& name) {
  const int language = GetTreeLanguage(statements.front());
  for (const Node* top : statements) {
    if (IsOutNode(top) && SetsName(top, name)) return !SaysName(GetNodeHeadText(top), name, language);
    for (const Node* node = top; node != top->NextOutside(); node = node->Next()) {
      if (MentionsName(node, name, language)) return false;
    }
  }
  return false;
}

template <class Test>
bool Any(const std::vector<Node*>& tops, const Test& test) {
  for (Node* top : tops) {
    for (Node* node = top; node != top->NextOutside(); node = node->Next()) {
      if (test(node)) return true;
    }
  }
  return false;
}

// "scanf("%d", &x)"
bool GivesAddress(const Node* node, const std::string& name, int language) {
  if (!IsCOrCppLanguage(language) || language == kCS) return false;
  const std::string head = GetNodeHeadText(node);
  return std::ranges::any_of(PlacesOf(head, name, language), [&](size_t at) {
    const std::string_view before = std::string_view(head).substr(0, at);
    return before.ends_with('&') && !before.ends_with("&&") && !before.ends_with("& ");
  });
}

bool Changes(const Node* node, const std::string& name, int language) {
  if (GivesAddress(node, name, language)) return true;
  if (language == kCS && Regex(R"(\b(out|ref) )" + name + R"(\b)").Matches(GetNodeHeadText(node))) return true;
  const std::string part = name + (IsPhpLanguage(language) ? "[" : ".");  // which others get with their copy
  const bool isCopied = (CopiesRecords | IsPhpLanguage)(language);
  if (IsOutOrInOutNode(node) && isCopied && node->rec.name.starts_with(part)) return true;
  const size_t index = node->rec.name.find('[');  // "all[n++]"
  if (index != std::string::npos && AssignsName(node->rec.name.substr(index), name, language)) return true;
  if (IsOutOrInOutNode(node) && !IsArgumentNode(node) && SetsName(node, name)) {
    return !GetNodeHeadText(node).starts_with('[');
  }
  return AssignsName(GetNodeHeadText(node), name, language);
}

// The statements that can follow: those behind, and all of a loop around them.
std::vector<Node*> Behind(const std::vector<Node*>& statements, const Node* function) {
  std::vector<Node*> behind;
  for (Node* around = statements.back(); around != function; around = around->Parent()) {
    for (Node* node = around->NextSibling(); node; node = node->NextSibling()) behind.push_back(node);
    if (around != statements.back() && IsLoop(around)) {
      for (Node* node = around->FirstChild(); node; node = node->NextSibling()) {
        if (std::ranges::find(statements, node) == statements.end()) behind.push_back(node);
      }
    }
  }
  return behind;
}

// Whether the jump ends within the statements: in a loop, and "break" also in a "switch".
bool StaysInside(const std::vector<Node*>& statements, const Node* jump) {
  const bool isBreak = KeywordOf(jump) == kwBreak;
  for (const Node* node = jump;; node = node->Parent()) {
    if (IsLoop(node) || (IsBreakNode(node) && node->HasChildren())) return true;
    if (isBreak && FunctionNamed{"switch"}(node)) return true;
    if (std::ranges::find(statements, node) != statements.end()) return false;
  }
}

// What C# passes so is changed in its place.
bool IsReference(const DeclaredName& variable) { return HasWord(" in out ref ", SplitAt(variable.type, " ").before); }

bool IsConstructorOrUntyped(const std::string& type) { return type.empty() || type == "void"; }

// An object of C++ is changed by its methods, too, so the new function takes the one that there is.
bool IsObject(const std::string& type) {
  constexpr std::string_view kPlain =
      " bool char const double float int long short signed size_t std::size_t unsigned wchar_t ";
  if (type.empty() || type.ends_with('*') || type.ends_with('&') || type.ends_with(']')) return false;
  return std::ranges::any_of(Split(type, " "), [&](const std::string& word) { return !HasWord(kPlain, word); });
}

// "auto box" with "std::make_unique<Box>()" is a "std::unique_ptr<Box>".
std::string TypeOfAuto(const DeclaredName& variable) {
  static const Regex kMade(R"(^std::make_(unique|shared)<[^()]*>\()");
  const RegexMatch made = kMade.Find(variable.value);
  const size_t type = variable.type.find("auto"), open = variable.value.find('<');
  const bool isIt = made && FindClosing(variable.value, made.length - 1) + 1 == variable.value.size();  // no "->size()"
  if (!isIt || type == variable.type.npos) return variable.type;
  const std::string pointer = "std::" + variable.value.substr(10, open - 10) + "_ptr";
  return variable.type.substr(0, type) + pointer + variable.value.substr(open, made.length - 1 - open);
}

// "[&] {" and "[&total] {" go on with the variable itself, maybe when the new function has ended.
bool IsTakenByLambda(const std::vector<Node*>& statements, const std::string& name) {
  const Regex takes(R"(\[([^][]*, ?)?&([],]|)" + name + R"(\b))");
  return Any(statements, [&](const Node* node) { return takes.Matches(SourceOfRow(node)); });
}

void TakeObjectsThemselves(ExtractedMethod& plan, const std::vector<Node*>& statements) {
  for (DeclaredName& argument : plan.arguments) {
    argument.type = TypeOfAuto(argument);
    const bool isPlain = !argument.type.ends_with('&') && !argument.type.ends_with(']');
    if (IsObject(argument.type) || (isPlain && IsTakenByLambda(statements, argument.name))) argument.type += " &";
    if (!argument.type.ends_with('&')) continue;
    std::erase_if(plan.results, [&](const DeclaredName& each) { return each.name == argument.name; });
  }
}

// What only the constructor of the class may do: call that of the base, give a fixed variable its value.
bool IsForConstructor(const Node* node, const Node* function) {
  const int language = GetTreeLanguage(node);
  if (IsClassNode(node) && IsSyncNode(node)) return true;
  if (IsSuperNode(node) || (IsJavaLanguage(language) && IsFuncNode(node) && node->rec.name == "this"))
    return (IsJavaLanguage | IsJavaScriptLanguage)(language);
  if (!IsOutNode(node) || !IsConstructorNode(function)) return false;
  const std::string_view name = node->rec.name;
  const std::string_view own = name.starts_with("this.") ? name.substr(5) : name;
  return FindChild(MemberOwner(function), [&](const Node* each) {
    return IsLeafNode(each) && each->rec.name == own && !CanBeSet(each) && !IsArrayOfObject(each);
  });
}

// C++ changes the variables themselves; elsewhere a list takes them, which declares all of them or none.
bool CanGive(ExtractedMethod& plan, int language) {
  const auto isInferred = [](DeclaredName& each) {  // "var box = new Box()" says its type; no parameter can be "var"
    const std::string_view made = each.value.starts_with("new ") ? std::string_view(each.value).substr(4) : "";
    const std::string_view type = TrimRight(made.substr(0, made.find_first_of("([{")));
    const bool isWhole = std::ranges::count(type, '<') == std::ranges::count(type, '>') && !type.ends_with("<>");
    if (each.type == "var" && isWhole && !type.empty()) each.type = type;
    return each.type == "var";
  };
  if (WritesTypes(language) &&
      (std::ranges::any_of(plan.arguments, isInferred) || std::ranges::any_of(plan.results, isInferred)))
    return false;
  const bool isArray = plan.results.size() == 1 && plan.results[0].type.ends_with(']') && IsCOrCppLanguage(language);
  if (plan.results.size() < 2) return !isArray;
  if (!WritesTypes(language)) return plan.declared.empty() || plan.declared.size() == plan.results.size();
  if (!IsCppLanguage(language) || !plan.declared.empty()) return false;
  for (DeclaredName& argument : plan.arguments) {
    const auto isArgument = [&](const DeclaredName& each) { return each.name == argument.name; };
    if (std::ranges::any_of(plan.results, isArgument)) argument.type += argument.type.ends_with('&') ? "" : " &";
  }
  plan.results.clear();
  return true;
}

}  // namespace

Node* FunctionAround(const Node* statement) {
  Node* function = GetParentDeclNode(statement);
  const auto isBlock = [](const Node* each) {  // "foreach" is a name in C#, and "with" one in Python
    const std::string& name = each->rec.name;
    return IsLoop(each) ||
           (IsPythonLanguage(GetTreeLanguage(each)) && IsBlockWord(name.substr(name.rfind(' ') + 1), kPython));
  };
  while (function && isBlock(function)) function = GetParentDeclNode(function);
  return IsPhpBlockNode(function) || IsScriptElementNode(function) ? nullptr : function;
}

namespace {

// The signs of a parameter say a part of its type: "const string&" of "name (in) % & ^ // string".
std::string WrittenType(const Node* function, const DeclaredName& variable) {
  const auto declares = [&](const Node* each) { return IsLeafNode(each) && IsArgumentNode(each); };
  const Node* row = FindChild(function, [&](const Node* each) {
    return declares(each) && each->rec.name == variable.name && !variable.type.empty();
  });
  const int language = GetTreeLanguage(function);
  if (!row || !(IsCOrCppLanguage | IsCSharpLanguage)(language)) return variable.type;
  if (IsCSharpLanguage(language)) return (IsFinalNode(row) ? "ref " : "") + variable.type;
  const bool isConst = IsConstNode(row) && !variable.type.starts_with("const ");
  return (isConst ? "const " : "") + variable.type + (IsFinalNode(row) ? "&" : "");
}

// The member of the class: of "get" its property.
Node* MemberWith(Node* function) {
  return function && IsAccessor(function, GetTreeLanguage(function)) ? MemberOwner(function) : function;
}

// In Python the parameter that a method begins with: "self", and "cls" of a class method.
std::string SelfOf(const Node* function) {
  const std::string self(ClassWordsOf(GetTreeLanguage(function)).self);
  const bool isOfType = !self.empty() && IsClassNode(MemberOwner(function)) && NodeNamed{"cls"}(function->FirstChild());
  return isOfType ? "cls" : self;
}

// Finds out what the statements have to do with the function that they are taken out of.
class Extraction {
 public:
  explicit Extraction(const std::vector<Node*>& statements) : statements_(statements) {
    if (!function_) function_ = statements_.front()->Owner().Root();
    behind_ = Behind(statements_, function_);
    const auto isEnd = [&](const Node* each) { return each == function_ || IsLoop(each); };
    isInLoop_ = AncestorWhere(statements_.front()->Parent(), isEnd) != function_;
  }

  ExtractedMethod Plan() {
    TakeKnown();
    TakeDeclared();
    if ((KnowsBehindBlock | IsJavaScriptLanguage)(language_)) TakeDeclaredInBlocks();
    const bool hasReturn = Any(statements_, FunctionNamed{"return"});
    plan_.returns = hasReturn && behind_.empty() && !isInLoop_;
    if (plan_.returns) plan_.type = TypeOfValue(GetNodeHeadText(MemberWith(function_)), language_);
    const bool isBound = Any(statements_, [&](const Node* node) { return IsForConstructor(node, function_); });
    const bool isAtTop = !function_->Parent() && DeclaresAtTop(language_);
    const bool staysHere = isAtTop || isBound || mayLackValue_ || KeepsAddress() || AsksSizeOfArray() ||
                           AsksForThis() || AsksForArguments() || IsInMacro() || HoldsDefinition() || HoldsJump() ||
                           PartsLabel() || HoldsWait() || TakesPerlList() || LosesPerlList() || IsOfFunctionValue() ||
                           StandsInKeptLines();
    if (IsCppLanguage(language_)) TakeObjectsThemselves(plan_, statements_);
    const bool givesBoth = plan_.returns && !plan_.results.empty();
    plan_.isPossible = !staysHere && hasReturn == plan_.returns && !givesBoth && CanGive(plan_, language_);
    return std::move(plan_);
  }

 private:
  bool Mention(const std::vector<Node*>& nodes, const std::string& name) const {
    const std::string inText = name.starts_with('$') ? "${" + name.substr(1) + "}" : "";  // "%-${width}s"
    return Any(nodes, [&](const Node* node) {
      return MentionsName(node, name, language_) || (!inText.empty() && Contains(SourceOfRow(node), inText));
    });
  }

  void TakeKnown() {
    Node* const first = statements_.front();
    std::vector<DeclaredName> known = VisibleAt(first, function_, language_);
    if (MemberWith(function_) != function_ && function_->rec.name == "set")
      known.push_back({"value", TypeOfValue(GetNodeHeadText(MemberWith(function_)), language_)});
    for (DeclaredName& variable : known) {
      const std::string& name = variable.name;
      variable.type = WrittenType(function_, variable);
      if (variable.type.starts_with("static ")) variable.type.erase(0, 7);
      if (name == SelfOf(MemberWith(function_)) || !Mention(statements_, name)) continue;
      const bool isSetFirst = SetsFirst(statements_, name);
      const bool isUnset = NeedsValueBeforeUse(language_) && !IsReference(variable) &&
                           (isSetFirst || IsStillUnset(first, function_, name));
      // Where a branch can declare it, it may have no value yet.
      if (!isSetFirst || !KnowsBehindBlock(language_)) (isUnset ? plan_.unset : plan_.arguments).push_back(variable);
      const bool isChanged = Any(statements_, [&](const Node* node) { return Changes(node, name, language_); });
      if (!IsReference(variable) && isChanged && (isInLoop_ || LivesOn(name) || Mention(behind_, name))) {
        plan_.results.push_back(variable);
      }
    }
  }

  // "global count", "static $count" and "&$count" of PHP: the value is known elsewhere, too.
  bool LivesOn(const std::string& name) const {
    return FindBelow(function_, [&](const Node* node) {
      return (IsShared(node) || node->rec.name.starts_with("&$")) && MentionsName(node, name, language_);
    });
  }
  static bool IsShared(const Node* node) {
    const std::string word(SplitAt(IsLeafNode(node) ? GetNodeHeadText(node) : node->rec.name, " ").before);
    return HasWord(" global nonlocal static ", word);
  }

  void TakeDeclared() {
    for (Node* node : statements_) {
      for (const DeclaredName& variable : DeclaredBy(node, language_)) {
        if (node->HasChildren() || !Mention(behind_, variable.name)) continue;
        const size_t before = plan_.results.size();
        AddNew(plan_.results, {variable});
        if (plan_.results.size() > before) plan_.declared.push_back(variable.name);
      }
    }
    const auto isUnsure = [&](const std::string& name) { return !AlwaysSets(statements_, name); };
    mayLackValue_ = NeedsValueBeforeUse(language_) && std::ranges::any_of(plan_.declared, isUnsure);
  }

  // What a block or the head of one sets: in JavaScript "var" is known behind it, too.
  void TakeDeclaredInBlocks() {
    for (Node* top : statements_) {
      for (Node* node = top; node != top->NextOutside(); node = node->Next()) {
        if (IsLeafNode(node) && (node == top || !IsOutNode(node))) continue;
        for (const DeclaredName& each : DeclaredBy(node, language_)) {
          const bool isKnown = KnowsBehindBlock(language_) ? IsLeafNode(node) || IsReadBehind(each.name)
                                                           : each.type == "var" && IsReadBehind(each.name);
          if (isKnown) TakeDeclaredInBlock(each);
        }
      }
    }
  }
  void TakeDeclaredInBlock(const DeclaredName& variable) {
    const std::string& name = variable.name;
    const auto isIt = [&](const DeclaredName& each) { return each.name == name; };
    const bool isNew = IsLocalName(name) && std::ranges::none_of(plan_.arguments, isIt) &&
                       std::ranges::none_of(plan_.results, isIt) && Mention(behind_, name);
    if (!isNew) return;
    plan_.results.push_back({name, IsJavaScriptLanguage(language_) ? variable.type : ""});
    plan_.declared.push_back(name);
    mayLackValue_ = mayLackValue_ || (IsPythonLanguage(language_) && !AlwaysSets(statements_, name));
  }
  bool IsReadBehind(const std::string& name) const {  // before it is set again
    for (Node* node : behind_) {
      const auto isIt = [&](const DeclaredName& each) { return each.name == name; };
      const bool isSet = std::ranges::any_of(DeclaredBy(node, language_), isIt);
      if (isSet && !(IsLeafNode(node) && SaysName(GetNodeHeadText(node), name, language_))) return false;
      const Regex others(R"(\bfor [\w, ()*]*\b)" + name + R"(\b[\w, ()*]* in )");  // "[n for n in list]"
      const bool isOther = IsPythonLanguage(language_) && others.Matches(SourceOfRow(node));
      if (!isOther && Mention({node}, name)) return true;
    }
    return false;
  }

  // "FOR_EACH(list, item) {" is no function, and nobody else knows what it declares.
  bool IsInMacro() const {
    return IsCOrCppLanguage(language_) && GetParentDeclNode(function_) && !IsClassNode(function_->Parent());
  }

  // "sizeof line" would be that of a pointer, and so would "COUNT(line)" where the macro asks for it.
  bool AsksSizeOfArray() const {
    if (!IsCOrCppLanguage(language_)) return false;
    std::string words = "sizeof";
    for (const Node* each = function_->Owner().Root()->FirstChild(); each; each = each->NextSibling()) {
      const std::string head = GetNodeHeadText(each), macro = head.substr(0, head.find('('));
      if (each->rec.name == "#define" && IsOneName(macro) && Contains(head, "sizeof")) words += "|" + macro;
    }
    return std::ranges::any_of(plan_.arguments, [&](const DeclaredName& each) {
      const Regex asks(R"(\b()" + words + R"() *\(? *)" + each.name + R"(\b)");
      return each.type.ends_with(']') &&
             Any(statements_, [&](const Node* node) { return asks.Matches(SourceOfRow(node)); });
    });
  }

  // The pointer would outlive the variable.
  bool KeepsAddress() const {
    return Any(statements_, [&](const Node* node) {
      const auto isKept = [&](const DeclaredName& each) { return GivesAddress(node, each.name, language_); };
      return IsOutNode(node) && std::ranges::any_of(plan_.arguments, isKept);
    });
  }

  // In a function of JavaScript that belongs to no class "this" is whatever it is called with.
  bool AsksForThis() const {
    return IsJavaScriptLanguage(language_) && !IsClassNode(MemberOwner(function_)) && Mention(statements_, "this");
  }

  // The new function would have other ones.
  bool AsksForArguments() const {
    static const Regex kOfPhp(R"(\bfunc_(get_args?|num_args)\b)");
    return (IsJavaScriptLanguage(language_) && Mention(statements_, "arguments")) ||
           (IsPhpLanguage(language_) &&
            Any(statements_, [](const Node* node) { return kOfPhp.Matches(SourceOfRow(node)); }));
  }

  // What belongs to a class, a list, a "switch" or to the whole file, or is a function itself.
  bool HoldsDefinition() const {
    constexpr KeywordSet kOfFile{kwFrom, kwImport, kwInclude, kwPackage, kwRequire, kwUse, kwUsing},
        kOfSwitch{kwCase, kwDefault, kwWhen};
    if (HoldsElements(statements_.front()->Parent())) return true;
    return std::ranges::any_of(statements_, [&](Node* node) {
      const bool isFunction = IsFuncOrVirtualNode(node) && IsLocalName(node->rec.name) &&
                              !IsKeyword(node->rec.name, language_) && !IsLoop(node) && !HasOnlyValueChildren(node);
      const bool isDefinition = node->HasChildren() && (IsClassNode(node) || isFunction);
      const bool isOfFile = IsFuncNode(node) && (kOfFile(KeywordOf(node)) || kOfSwitch(KeywordOf(node)));
      const bool isShared = IsShared(node) && std::ranges::any_of(DeclaredBy(node, language_), [&](const auto& each) {
                              return Mention(behind_, each.name);
                            });
      return isOfFile || isShared || IsArgumentNode(node) || IsClassNode(MemberOwner(node)) || isDefinition;
    });
  }

  bool HoldsJump() const {
    constexpr KeywordSet kJumps{kwBreak, kwContinue, kwNext, kwLast, kwRedo};
    static const Regex kOfLoop(R"(\bExit +(Do|For|While)\b)"),
        kOfFunction(R"(\b(Exit +(Function|Property|Sub)|GoTo)\b)");
    return Any(statements_, [&](const Node* node) {
      const std::string line = IsBasicLanguage(language_) ? node->rec.name + " " + GetNodeHeadText(node) : "";
      const bool isJump = (IsFuncNode(node) && kJumps(KeywordOf(node))) || kOfLoop.Matches(line);
      return kOfFunction.Matches(line) || (isJump && !StaysInside(statements_, node));
    });
  }

  // "goto end" and "end:" stay in one function.
  bool PartsLabel() const {
    return FindBelow(function_, [&](const Node* jump) {
      if (!FunctionNamed{"goto"}(jump)) return false;
      const std::string label = std::string(Trim(GetNodeHeadText(jump))) + ":";
      return Any(statements_, [&](const Node* node) { return node == jump; }) != Any(statements_, NodeNamed{label});
    });
  }

  bool HoldsWait() const {
    const bool yields = IsRubyLanguage(language_) && Mention(statements_, "yield");  // "each { |day| yield day }"
    return yields || Mention(statements_, "await") || Any(statements_, [](const Node* node) {
             return IsFuncNode(node) &&
                    HasWord(" await yield ", SplitAt(node->rec.name, " ").before);  // "yield return"
           });
  }

  // "items.forEach () // (n) => {": only statements in there know what it takes, and where functions stand in classes
  // alone none of them can leave it.
  bool IsOfFunctionValue() const {
    static const Regex kTaken(R"((\([^()]*\)|\w+) *([-=]>)? *\{? *$)");
    for (Node* around = statements_.front()->Parent(); around->Parent(); around = around->Parent()) {
      const bool isValue = HoldsFunctionValue(around) || PassesFunctionValue(around, language_);
      if (!isValue && GetEnclosingDeclNode(around) == around) return false;
      if (!isValue || IsRubyLanguage(language_)) continue;
      const std::string head(TextUpToBody(GetNodeHeadText(around)));
      const RegexMatch taken = kTaken.Find(head);
      if ((WritesTypes | IsCSharpLanguage)(language_) || !taken) return true;
      for (const NameUse& use : NamesIn(head.substr(taken.start), language_)) {
        const size_t at = taken.start + use.begin;
        if (Mention(statements_, head.substr(at, use.end - use.begin))) return true;
      }
    }
    return false;
  }

  // A row around them stands as it was typed: "While n < 9" up to "Wend" isn't known for a loop, and nobody knows the
  // types of the parameters in "f(a) int a; {".
  bool StandsInKeptLines() const {
    return AncestorWhere(statements_.front()->Parent(), [&](const Node* each) {
      if (!HoldsSourceLines(each)) return false;
      const std::string source = SourceOfRow(each);
      const std::vector<std::string> code = TokensOf(source, language_).code;
      const auto word = std::ranges::find_if(code, [](const std::string& token) { return token != "}"; });
      if (word != code.end() && IsBlockWord(*word, language_)) return true;
      return std::ranges::any_of(NamesIn(source, language_), [&](const NameUse& use) {
        return use.sort == NameSort::Value && Mention(statements_, source.substr(use.begin, use.end - use.begin));
      });
    });
  }

  // The call would give a copy of each element, and the new function would have other arguments: "shift", "$_[0]".
  bool TakesPerlList() const {
    if (!IsPerlLanguage(language_)) return false;
    static const Regex kArguments(R"([@$]_\b|\bshift *($|[;)|]|->))");
    if (Any(statements_, [](const Node* node) { return kArguments.Matches(SourceOfRow(node)); })) return true;
    for (const Node* node = function_; node != statements_.front(); node = node->Next()) {
      const std::string signature = node == function_ ? GetNodeHeadText(node) : "";  // "($self, @items)"
      const std::string names = node == function_ || IsOutNode(node) ? node->rec.name + signature : "";
      static const Regex kList(R"([@%]\w+)");
      for (RegexMatch list = kList.Find(names); list; list = kList.Find(names, list.End())) {
        const std::string name(list.In(names));
        if (Mention(statements_, name) || Mention(statements_, "$" + name.substr(1))) return true;
      }
    }
    return false;
  }

  // "my @lines = <$in>" and "chomp(my @lines = <$in>)" above what reads them.
  bool LosesPerlList() const {
    static const Regex kMy(R"(\bmy (\([^()]*)?$)");
    const auto loses = [&](const Node* node) {
      const bool isVariable = IsOutNode(node) && GetNodeHeadText(node).starts_with("my ");
      const std::string line = isVariable ? "my " + node->rec.name : node->rec.name + " " + SourceOfRow(node);
      return std::ranges::any_of(NamesIn(line, kPerl), [&](const NameUse& use) {
        if (use.isInText || !(use.sigil == '@' || use.sigil == '%')) return false;
        const std::string name = line.substr(use.begin, use.end - use.begin);
        return kMy.Matches(std::string_view(line).substr(0, use.begin - 1)) &&
               (Mention(behind_, use.sigil + name) || Mention(behind_, "$" + name));
      });
    };
    return IsPerlLanguage(language_) && std::ranges::any_of(statements_, loses);
  }

  const std::vector<Node*>& statements_;
  const int language_ = GetTreeLanguage(statements_.front());
  Node* function_ = FunctionAround(statements_.front());
  std::vector<Node*> behind_;
  bool isInLoop_ = false, mayLackValue_ = false;
  ExtractedMethod plan_;
};

}  // namespace

ExtractedMethod PlanExtraction(const std::vector<Node*>& statements) { return Extraction(statements).Plan(); }

namespace {

std::string JoinVariables(const std::vector<DeclaredName>& variables) {
  std::vector<std::string> names;
  for (const DeclaredName& each : variables) names.push_back(each.name);
  return Join(names, ", ");
}

// "[a, b]" and "($a, $b)" take several values.
std::string ListOf(const std::vector<DeclaredName>& variables, int language) {
  const std::string names = JoinVariables(variables);
  if (variables.size() < 2 || IsPythonLanguage(language) || IsRubyLanguage(language)) return names;
  return IsPerlLanguage(language) ? "(" + names + ")" : "[" + names + "]";
}

void CreateCall(const ExtractedMethod& plan, Node* before, const std::string& name, const std::string& arguments) {
  const int language = GetTreeLanguage(before);
  const std::string call = name + "(" + arguments + ")";
  const bool hasValue = plan.returns && (!WritesTypes(language) || !IsConstructorOrUntyped(plan.type));
  if (hasValue) {
    CreateNode(Place::Before, before, "return ()", call);
  } else if (plan.results.empty()) {
    CreateNode(Place::Before, before, name + " ()", arguments);
  } else {
    const auto changes = [](const DeclaredName& each) { return each.type != "const"; };
    const auto typed = std::ranges::find_if(plan.results, changes);  // "let" of "const a" and "let b"
    const std::string type = (typed == plan.results.end() ? plan.results.begin() : typed)->type;
    CreateNode(Place::Before, before, ListOf(plan.results, language) + " (out)",
               (plan.declared.empty() ? "" : type) + "  " + call);
  }
}

// A method that has no object.
bool IsOfClass(Node* method) {
  return DeclaredMembers(method)[0].isStatic ||
         (IsRubyLanguage(GetTreeLanguage(method)) && !method->rec.Unqualified());  // "def self.next", "def Day.next"
}
std::string WayToClass(const Node* method) {
  const int language = GetTreeLanguage(method);
  if (IsPhpLanguage(language)) return "self::";
  const bool needsName = (IsPythonLanguage | IsJavaScriptLanguage)(language);
  return needsName ? MemberOwner(method)->rec.name + "." : "";
}
void MakeOfClass(Node* method) {
  const int language = GetTreeLanguage(method);
  if (IsPythonLanguage(language)) {
    CreateNode(Place::Before, method, "@staticmethod ()");
  } else if (IsRubyLanguage(language)) {
    SetNodeName(method, "self." + method->rec.name);
  } else if (IsJavaScriptLanguage(language)) {
    SetNodeHead(method, "static");
  } else {
    GiveSign(method, nsStatic);
  }
}

// What "Till::show" calls is a member, too, which the class declares at its end, where all of its types are known.
void MakeMemberLike(const Node* function, Node* method) {
  const int language = GetTreeLanguage(method);
  const std::string scope(function->rec.Qualifier());
  const Node* const type = FindDefinedClass(method->Owner(), std::string(LastName(scope)));
  Node* const known = !type ? nullptr : FindChild(type, [&](const Node* each) {
    return IsFuncOrVirtualNode(each) && each->rec.name == function->rec.Member();
  });
  if (!known) return;
  if (IsConstNode(function)) GiveSign(method, nsConst);
  Node* const declared = CreateNode(Place::LastChild, known->Parent(), method->title, method->text);
  if (IsStaticNode(known)) GiveSign(declared, nsStatic);
  RemoveNodeSign(method, std::countr_zero(uint32_t{nsStatic}));  // only its class says that
  for (const Node* each = method->FirstChild(); each && IsArgumentNode(each); each = each->NextSibling())
    CreateNode(Place::LastChild, declared, each->title, each->text);
  SetNodeName(method, scope + "::" + method->rec.name);
  for (const Node* each = type->FirstChild(); each; each = each->NextSibling()) {  // "Item" is "Till::Item" there
    if (IsClassNode(each)) ReplaceNameIn(method, each->rec.name, scope + "::" + each->rec.name, language);
  }
}

}  // namespace

void MoveIntoMethod(const ExtractedMethod& plan, const std::vector<Node*>& statements, Node* method) {
  const int language = GetTreeLanguage(method);
  const ClassWords& words = ClassWordsOf(language);
  Node* function = MemberWith(FunctionAround(statements.front()));
  const bool isMember = function && IsClassNode(MemberOwner(function));
  const bool isStatic = isMember && IsOfClass(function);

  std::vector<std::string> names;
  for (const Node* child = method->FirstChild(); child && IsArgumentNode(child); child = child->NextSibling()) {
    names.push_back(child->rec.name);
  }
  const bool isTyped = !names.empty();  // with the parameters that the user wants
  for (const DeclaredName& each : plan.arguments) {
    const std::string word(IsReference(each) ? SplitAt(each.type, " ").before : "");
    if (!isTyped) names.push_back(word.empty() ? each.name : word + " " + each.name);
  }
  const std::string self = isMember ? SelfOf(function) : "";
  const std::string call = self == "cls" ? "cls." : std::string(words.call);
  const std::string object(isStatic ? WayToClass(function) : isMember ? call : "");
  CreateCall(plan, statements.front(), object + method->rec.name, Join(names, ", "));

  if (!self.empty() && !isStatic && !isTyped) CreateNode(Place::LastChild, method, self + " (in) &");
  for (const DeclaredName& each : plan.arguments) {
    if (!isTyped) CreateNode(Place::LastChild, method, each.name + " (in) &", WritesTypes(language) ? each.type : "");
  }
  for (const Node* child = function ? function->FirstChild() : nullptr; child; child = child->NextSibling()) {
    if (IsThrowsClassNode(child) || IsTemplateParamNode(child))
      CreateNode(Place::LastChild, method, child->title, child->text);
  }
  for (const DeclaredName& each : plan.unset) CreateNode(Place::LastChild, method, each.name + " (out)", each.type);
  MoveNodes(statements, Place::LastChild, method);
  if (!plan.returns && !plan.results.empty())
    CreateNode(Place::LastChild, method, "return ()", ListOf(plan.results, language));
  const std::string typed = GetNodeHeadText(method);
  if ((typed.empty() || (typed == "void" && !plan.results.empty())) && WritesTypes(language)) {
    const std::string own = function ? GetNodeHeadText(function) : "";
    const std::string generic = own.starts_with('<') ? own.substr(0, own.find("> ") + 2) : "";  // "<T> int"
    const std::string nothing(generic.empty() ? words.nothing : "void");
    const std::string given = plan.results.empty() ? nothing : plan.results[0].type;
    SetNodeHead(method, plan.returns && !plan.type.empty() ? plan.type : generic + given);
  }
  if (typed.empty() && IsBasicLanguage(language) && !plan.results.empty()) SetNodeHead(method, "Variant");
  constexpr std::string_view kDefault = "default ";  // of an interface, where other methods have no body
  if (isMember && IsJavaLanguage(language) && GetNodeHeadText(function).starts_with(kDefault))
    SetNodeHead(method, std::string(kDefault) + GetNodeHeadText(method));
  if (isMember && IsCppLanguage(language) && IsConstNode(function)) GiveSign(method, nsConst);
  for (Node* around = method->Parent(); !function && IsPhpLanguage(language) && around; around = around->Parent()) {
    if (IsLoop(around)) method->Owner().Move(method, Place::Before, around);  // which would declare it each time
  }
  if (!function) return;
  while (language == kLSL && function->Level() > 1) function = function->Parent();  // out of the state
  // Others name only what stands above them.
  Node* behind = isMember ? function : FirstDecoratorOf(function);
  while (!isMember && HoldsElements(behind->Parent())) behind = behind->Parent();  // "const tools = {"
  method->Owner().Move(method, isMember ? Place::After : Place::Before, behind);
  if (IsCppLanguage(language) && !function->rec.Unqualified() && method->rec.Unqualified())
    MakeMemberLike(function, method);
  if (isStatic) MakeOfClass(method);
  if (!isStatic && self == "cls") CreateNode(Place::Before, method, "@classmethod ()");
}
