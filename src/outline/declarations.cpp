#include "outline/declarations.h"

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/paths.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "outline/defined_classes.h"
#include "outline/document.h"
#include "outline/markup.h"
#include "outline/next_line.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/source_scan.h"
#include "outline/text_scan.h"
#include "settings/option.h"

namespace {

bool IsOneOf(std::string_view text, auto... words) { return ((text == words) || ...); }
bool IsEnumWord(std::string_view head) { return head == "enum" || head.starts_with("enum "); }
bool IsRecordWord(std::string_view head) {
  return IsEnumWord(head) || IsOneOf(head, "extern", "packed record", "record", "union");
}
bool IsScopeWord(std::string_view head) { return IsEnumWord(head) || IsOneOf(head, "extern", "namespace", "union"); }

bool TypeWordIs(const Node* node, std::string_view word) {
  return Trim(SplitTypeAndName(GetNodeHeadText(node), GetTreeLanguage(node)).head) == word;
}

// Data is no part, whatever its name.
Node* PartOf(const Node* node) { return FindPart(node, !IsLeafNode(node)).part; }

constexpr NodeNamed IsSectionSeparator{"%%"};

}  // namespace

bool HasDataTypeDeclHead(const Node* node) {
  const std::string head = LowerCase(GetNodeHeadText(node));
  return IsRecordWord(head) || Contains(head, "struct");
}
bool HasTypeDeclHead(const Node* node) {
  return HasDataTypeDeclHead(node) || EqualsNoCase(GetNodeHeadText(node), "class");
}
bool HasRecordLikeHead(const Node* node) {
  const std::string head = LowerCase(GetNodeHeadText(node));
  return IsRecordWord(head) || head == "object";
}
bool HasScopeHead(const Node* node) { return IsScopeWord(GetNodeHeadText(node)); }
bool HasTypeScopeHead(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  return IsScopeWord(head) || head == "record" || Contains(head, "struct");
}
bool IsNamespaceNode(const Node* node) { return GetNodeHeadText(node) == "namespace"; }

bool IsInnerTypeNode(const Node* node, bool headNotTrans) {
  const Node* parent = node->Parent();
  if (!parent) return false;
  if (IsJavaLanguage(GetTreeLanguage(node)) && IsChildFuncNode(parent)) return false;
  if (node->Level() != 1) {
    const std::string head = GetNodeHeadText(node);  // "union  as" with its variable
    const bool ownType = IsEnumWord(head) || IsOneOf(SplitAtDoubleSpace(head).head, "extern", "union") ||
                         Contains(head, "struct") || (head == "record" && !headNotTrans);
    if (IsArgumentNode(node) || head == "namespace" || (ownType && !IsThrowsNode(node)) || IsUnderscoreNode(node)) {
      return true;
    }
  }
  return IsClassNode(parent) && IsNamespaceNode(parent);
}

bool IsInnerClassNode(const Node* node) {
  if (!IsClassNode(node) || !node->HasChildren() || !IsClassNode(node->Parent())) return false;
  return IsArgumentNode(node) || (!IsSuperClassChild(node) && !IsPackageNode(node->Parent()));
}

bool StandsInClass(const Node* node) {
  const Node* owner = MemberOwner(node);
  return IsClassNode(owner) && !IsPackageNode(owner) && !IsNamespaceNode(owner);
}

bool IsSuperClassChild(const Node* node) {
  if (!option::TreatChildAsSuperClass || !IsClassNode(node) || !node->Parent()) return false;
  const Node* parent = node->Parent();
  if (IsTextLanguage(GetTreeLanguage(node)) && (IsClassNode(parent) || parent->Level() == 0)) return true;
  if (!IsClassNode(parent) || IsPackageNode(parent)) return false;
  const auto leads = [](const Node* child) {
    if (IsEmptyPlaceholderNode(child)) return false;
    return IsClassNode(child) ? !IsInnerTypeNode(child) : IsPatternOrCommentNode(child) || IsInterfaceLeafNode(child);
  };
  const Node* end = FindChild(parent, [&](const Node* child) { return child == node || !leads(child); });
  return end == node && IsClassNode(node) && leads(node);
}

// "r (out)" without a value gets the object above it, "run ()" is called with it, and the last row makes it itself.
static bool IsObjectInUse(const Node* node) {
  const Node* next = GetNextCodeSibling(node);
  if (next && next->HasChildren()) return false;
  const std::string head = GetNodeHeadText(next);
  if (IsOutNode(next)) return head.empty() || Trim(head) == "const";
  if (NamesOneKnownBase(node)) return false;
  return !next || (IsFuncOrVirtualNode(next) && (head.empty() || next->rec.name.starts_with('.')));
}

bool DeclaresEmptyClass(const Node* node) {
  const int language = GetTreeLanguage(node);
  if (!IsClassNode(node) || node->HasChildren()) return false;
  return (IsWebScriptLanguage(language) && SaysKindOfClass(node)) ||
         ((IsWebScriptLanguage | IsPythonLanguage | IsRubyLanguage)(language) &&
          (node->awaits == Awaits::Block || IsBegun(node) || (NamesOnlyItsBase(node) && !IsObjectInUse(node))));
}

std::vector<Node*> BaseRowsOf(const Node* type) {
  std::vector<Node*> bases;
  for (Node* row = type->FirstChild(); row; row = row->NextSibling()) {
    if (IsPatternOrCommentNode(row) || IsInterfaceLeafNode(row)) continue;  // these may stand among them
    if (!IsClassNode(row) || row->HasChildren() || IsArgumentNode(row) || DeclaresEmptyClass(row)) break;
    bases.push_back(row);
  }
  return bases;
}

bool IsEmptyClassNode(const Node* node) {
  if (!IsClassNode(node) || DeclaresEmptyClass(node)) return false;
  const int language = GetTreeLanguage(node);
  if (IsRubyLanguage(language) && IsThrowsNode(node)) return true;
  const bool nested = IsClassNode(node->Parent()) || (node->Level() == 1 && !DocumentOf(node).role.isFunction);
  return !(nested && IsCppFamilyLanguage(language)) && !node->HasChildren() && !HasRecordLikeHead(node) &&
         !IsThrowsNode(node);
}

bool IsRelationOwner(const Node* node) { return IsCompositionNode(node) || IsMapNode(node) || IsAggregationNode(node); }

// False behind the last of them.
static bool AddRelationMembers(const Node* holder, bool isOwner, std::vector<Node*>& members) {
  for (Node* child = holder->FirstChild(); child; child = child->NextSibling()) {
    if (IsEmptyPlaceholderNode(child)) return false;
    if (IsHolderNode(child) || IsPartNode(child)) {
      if (!AddRelationMembers(child, isOwner, members)) return false;
      continue;
    }
    if (IsPatternOrCommentNode(child)) continue;
    const bool isClass = IsClassNode(child) && !(isOwner && IsInnerTypeNode(child));
    if (IsInterfaceLeafNode(child)) {
      if (isOwner || IsOutNode(child)) members.push_back(child);
    } else if (!isClass) {
      return false;
    } else if (isOwner) {
      Node* first = child->FirstChild();
      members.push_back(IsPackageNode(child) && IsClassNode(first) ? first : child);
    }
  }
  return true;
}

std::vector<Node*> RelationMembersOf(const Node* node) {
  std::vector<Node*> members;
  AddRelationMembers(node, IsRelationOwner(node), members);
  return members;
}

bool IsAbstractClassNode(const Node* node) {
  const int language = GetTreeLanguage(node);
  return (IsJavaLanguage(language) || IsTextLanguage(language)) && IsClassNode(node) && TypeWordIs(node, "abstract");
}

bool IsActiveClassNode(const Node* node) {
  const int language = GetTreeLanguage(node);
  return (IsJavaLanguage(language) || IsTextLanguage(language)) && IsClassNode(node) && IsSyncNode(node);
}

bool IsDeclarationNode(const Node* node) {
  const bool java = IsJavaLanguage(GetTreeLanguage(node));
  if (java && !node->HasChildren() && node->NextSibling()) {
    if ((IsClassNode(node) && !IsSuperClassChild(node)) || IsTransCallNode(node)) return true;
  }
  if (IsPlainInNode(node) || (IsInOutNode(node) && IsTransNode(node)) || IsTransCallNode(node)) return true;
  return IsEmptyClassNode(node) && !IsFinalNode(node) && (java || !IsClassNode(node->Parent()));
}

bool IsAssignmentTargetNode(const Node* node) {
  const Node* next = GetNextCodeSibling(node);
  if (!next) return false;
  const bool plain = !IsFinalNode(node);
  if (plain && (IsOutNode(next) || (IsTrunkNode(next) && !IsPatternOrCommentNode(next)))) return true;
  if (!IsInNode(next)) return false;
  return (plain && NextSiblingsContinueExpr(node)) || GetNodeHeadText(next) == "=";
}

bool IsScopeNode(const Node* node) {
  const Node* scope = SkipUpBranchNodes(const_cast<Node*>(node));
  if (!scope || !scope->Parent() || IsClassNode(scope) || IsTestProgNode(scope)) return true;
  if (IsScriptElementNode(scope)) return !DeclaresAtTop(GetTreeLanguage(node));  // where it is a function of that name
  if (IsVrmlLanguage(GetTreeLanguage(node)) && EqualsNoCase(scope->rec.name, "javascript")) return true;
  return HasExtension(DocumentOf(node).fileName, ".dfl") || IsPartNode(scope);
}

bool IsTransCallNode(const Node* node) {
  if (!IsTransFuncNode(node)) return false;
  return !node->HasChildren() || (IsRubyLanguage(GetTreeLanguage(node)) && IsThrowsNode(node));
}

Node* FindTransLeafBefore(const Node* node) {
  Node* before = node->PrevSibling();
  for (int i = 0; i < 2 && before; ++i, before = before->PrevSibling()) {
    if (IsTransNode(before) && IsInOrOutNode(before)) return before;
  }
  return nullptr;
}

bool IsRubyAttrDeclNode(const Node* node) {
  return node && IsOneOf(node->rec.name, "accessor_string", "attr_accessor", "attr_reader", "attr_writer", "attr",
                         "private", "protected", "public", "remove_method", "undef_method");
}

std::optional<std::string> PerlTextTerminatorOf(const Node* node) {
  if (!IsInNode(node)) return std::nullopt;
  const std::string& name = node->rec.name;
  if (name == "__DATA__" || name == "__END__") return "";
  if (name.starts_with("format ")) return ".";
  if (!name.starts_with("<<") || name.size() < 3) return std::nullopt;
  const bool quoted = name[2] == '"' || name[2] == '\'';
  return quoted ? name.substr(3, name.size() < 4 ? 0 : name.size() - 4) : name.substr(2);
}

std::optional<std::string> IncludeFileOf(const Node* node) {
  if (!IsFuncNode(node) || !EqualsNoCase(node->rec.name, "#include")) return std::nullopt;
  const std::string text = GetNodeHeadText(node);
  const std::string_view head = TrimRight(text);
  if (head.empty() || head.front() == '<') return std::nullopt;
  return std::string(StripQuotes(head));
}

std::string_view OwnNameOf(std::string_view className) {
  if (!Contains(className, "::")) return className.substr(0, className.find('<'));
  size_t begin = 0, end = className.size();
  int depth = 0;
  for (size_t at = 0; at < className.size(); ++at) {
    if (className[at] == '<' && depth++ == 0) end = at;
    depth -= className[at] == '>';
    if (depth == 0 && className.substr(at).starts_with("::")) begin = at + 2, end = className.size();
  }
  return className.substr(begin, end - begin);
}

static bool IsConstructorOf(const Node* node, std::string_view className) {
  const int language = GetTreeLanguage(node);
  if (language == kSpecC || !IsFuncOrVirtualNode(node)) return false;
  const std::string& name = node->rec.name;
  const bool inClass = IsClassNode(MemberOwner(node));
  if (inClass && IsPythonLanguage(language) && name == "__init__") return true;
  if (inClass && IsRubyLanguage(language) && name == "initialize") return true;
  if (IsPerlLanguage(language) && (name == "init" || name == "new")) return true;
  if (IsCppFamilyLanguage(language) && !node->rec.Unqualified()) {
    const std::string type(node->rec.Qualifier());
    if (name == type + "::" + type) return true;
  }
  if (IsPascalLanguage(language) && EqualsNoCase(SplitMemberAccess(name, language).member, "create")) return true;
  return inClass && (SplitAt(name, "(").before == OwnNameOf(className) ||
                     (IsPascalLanguage(language) && EqualsNoCase(name, "create")) || IsTieConstructorNode(node));
}

static bool IsDestructorOf(const Node* node, std::string_view className) {
  const int language = GetTreeLanguage(node);
  if (language == kSpecC || !IsFuncOrVirtualNode(node)) return false;
  const std::string& name = node->rec.name;
  const bool inClass = IsClassNode(MemberOwner(node));
  if (inClass && IsPythonLanguage(language) && name == "__del__") return true;
  const bool mayDestroy = FindNoCase(name, "destroy") != name.npos;  // before the name is taken apart
  if (mayDestroy && EqualsNoCase(SplitMemberAccess(name, language).member, "destroy")) return true;
  if (!inClass) return false;
  if ((IsPascalLanguage(language) || IsPerlLanguage(language)) && EqualsNoCase(name, "destroy")) return true;
  return name.starts_with('~') &&
         EqualsNoCase(SplitAt(std::string_view(name).substr(1), "(").before, OwnNameOf(className));
}

bool IsConstructorNode(const Node* node) {
  return node && node->Parent() && IsObjectLanguage(GetTreeLanguage(node)) &&
         IsConstructorOf(node, MemberOwner(node)->rec.name);
}

bool IsDestructorNode(const Node* node) {
  return node && node->Parent() && IsObjectLanguage(GetTreeLanguage(node)) &&
         IsDestructorOf(node, MemberOwner(node)->rec.name);
}

TypeAndName ShortMemberOf(const Node* node) {
  const std::string head = SourceHead(node);
  size_t at = head.npos;
  for (size_t found = 0; at == head.npos && (found = head.find_first_of("={", found)) != head.npos; ++found) {
    const std::string_view rest = std::string_view(head).substr(found);
    const std::string_view word = rest.starts_with("{ ") ? rest.substr(2, rest.find_first_of(" ;{=", 2) - 2) : "";
    // "x => x" is a value.
    const bool isBody =
        rest.starts_with("=> ") && (found == 0 || IsFuncOrVirtualNode(node) || head.substr(0, found).ends_with("  "));
    if (isBody || IsAccessorWord(word, kCS) || IsAccessWord(word, kCS)) at = found;
  }
  if (at == head.npos) return {head, {}, false};
  return {std::string(TrimRight(head.substr(0, at))), head.substr(at), true};
}

std::string FunctionHead(const Node* node) {
  std::string head = SourceHead(node);
  const size_t end = head.size() - std::min(head.size(), kTakesNothing.size());
  const bool isMark = head.ends_with(kTakesNothing) && (end == 0 || head.substr(0, end).ends_with("  "));
  return isMark && !IsCSharpLanguage(GetTreeLanguage(node)) ? std::string(TrimRight(head.substr(0, end))) : head;
}

// A member that gives a value is a property or an event when its rows are accessors and nothing else. Their words are
// names like any other everywhere else, and so are those of the one in the other.
bool IsAccessor(const Node* node, int language) {
  constexpr auto wordOf = [](const Node* each) { return SplitAt(each->rec.name, " =>").before; };  // "set => x = value"
  const std::string_view word = wordOf(node);
  if (language != kCS || !IsAccessorWord(word, language)) return false;
  const Node* const member = MemberOwner(node);
  const std::string type = " " + SourceHead(member) + " ", head = SourceHead(node);
  const bool givesValue = IsFuncOrVirtualNode(member) && IsClassNode(MemberOwner(member)) &&
                          !IsConstructorNode(member) && !Contains(type, " void ");
  const bool isOfEvent = word == "add" || word == "remove", isEvent = Contains(type, " event ");
  if (!givesValue || isOfEvent != isEvent || (word == "init" && !FindMember(member, NodeNamed{"get"}))) return false;
  if (node->HasChildren()) return true;  // a call has no block
  const auto isOther = [&](const Node* each) {
    const bool isRemark = IsPatternOrCommentNode(each) || IsForReaders(each);
    const bool standsBefore = each->rec.name.starts_with('[') || each->rec.name.starts_with('#');  // "[Obsolete]"
    return !IsAccessorWord(wordOf(each), kCS) && !IsArgumentNode(each) && !isRemark && !standsBefore &&
           !HoldsSourceLines(each);  // which may say one
  };
  const bool isShort = Contains(node->rec.name, "=>") || head.starts_with("=>");
  return (isShort || head.empty() || IsAccessWord(SplitAt(head, " ").before, kCS)) && !FindMember(member, isOther);
}

bool IsBeyondDefinitionSection(const Node* node) {
  const Node* part = PartOf(node);
  const int language = part ? GetNodeHeadLanguage(part, GetTreeLanguage(node)) : GetTreeLanguage(node);
  const int depth = node->Level() - (part ? part->Level() : 0);
  if ((IsLexLanguage(language) && depth > 1) || (IsYaccLanguage(language) && depth > 2)) return true;
  if (AncestorWhere(node->Parent(), NodeNamed{"%"})) return true;
  const Node* rules = FindChild(part ? part : node->Owner().Root(), IsSectionSeparator);
  const Node* end = rules ? NextSiblingWhere(rules->NextSibling(), IsSectionSeparator) : nullptr;
  return end && node->Owner().IsBefore(end, node);
}

bool IsDocumentation(const Node* node) {
  if (!IsFuncNode(node) || !HoldsSourceLines(node)) return false;
  const int language = GetNodeLanguage(node);
  const std::string text = DecodeLineBreaks(GetNodeBodyText(node));
  return IsProgrammingLanguage(language) && IsRemarkForTools(text) && text.substr(3, 1) != "<" &&
         TokensOf(text, language).code.empty();
}

bool IsDecorator(const Node* node) {
  if (!IsFuncNode(node) || node->HasChildren()) return false;
  const int language = GetNodeLanguage(node);
  const std::string name = HoldsSourceLines(node) ? GetNodeBodyText(node) : node->rec.name;
  const bool isAnnotation =
      IsCSharpLanguage(language) ? name.starts_with('[')
      : IsPhpLanguage(language)
          ? name.starts_with("#[") && name.ends_with(']')
          : name.starts_with('@') && (IsJavaLanguage | IsJavaScriptLanguage | IsPythonLanguage)(language);
  return isAnnotation || IsDocumentation(node);
}

bool Decorates(const Node* decorator, const Node* next) {
  if (!IsDocumentation(decorator)) return IsDecorator(decorator);
  const auto isLine = [](const Node* row) { return GetNodeBodyText(row).starts_with("///"); };
  return !IsImportNode(next) && (!IsDocumentation(next) || (isLine(decorator) && isLine(next)));
}

Node* FirstDecoratorOf(Node* row) {
  for (Node* before; (before = GetPrevCodeSibling(row)) && Decorates(before, row);) row = before;
  return row;
}

Node* DecoratedBy(Node* decorator) {
  Node* row = decorator;
  for (Node* next; IsDecorator(row) && (next = GetNextCodeSibling(row));) row = next;
  const bool isOfOther = row != decorator && row->Owner().IsBefore(decorator, FirstDecoratorOf(row));
  return isOfOther ? decorator : row;
}
