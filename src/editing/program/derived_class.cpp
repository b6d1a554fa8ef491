#include "editing/program/derived_class.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "base/language_facts.h"
#include "base/modifiers.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/decorator.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/text_scan.h"
#include "settings/option.h"
#include "srcgen/statements.h"

void OutlineLines::Add(int level, std::string_view title, std::string_view text) {
  text_.append(static_cast<size_t>(depth_ + level), '\t').append(title);
  if (!text.empty()) text_.append(" // ").append(text);
  text_ += '\n';
}
void OutlineLines::Add(int level, const Node* node) { AppendNodeLine(text_, node, depth_ + level); }
void OutlineLines::Open(const Node* space) {
  Add(1, space);
  ++depth_;
}
void OutlineLines::AddLines(int level, std::string_view lines) {
  for (const std::string& line : Lines(lines)) Add(level, line);
}

std::string Arguments::Others() const {
  std::string others;
  for (size_t i = 1; i < names.size(); ++i) others.append(", ").append(names[i]);
  return others;
}

Arguments WriteArguments(OutlineLines& outline, int level, const Node* function) {
  Arguments arguments;
  if (!function) return arguments;
  const ClassWords& words = ClassWordsOf(GetTreeLanguage(function));
  for (const Node* child : ArgumentChildren(function)) {
    outline.Add(level, child);
    const std::string& name = child->rec.name;
    if (name == words.self) continue;
    const std::string word(SplitAt(GetNodeHeadText(child), " ").before);  // which C# repeats in the call
    const bool isRepeated = GetTreeLanguage(function) == kCS && HasWord(" in out ref ", word);
    const std::string sign(name.starts_with(words.variable) ? "" : words.variable);
    arguments.names.push_back((isRepeated ? word + " " : "") + sign + name);
  }
  for (const Node* thrown : ThrownClasses(function)) outline.Add(level, thrown);
  return arguments;
}

Arguments WriteConstructorArguments(OutlineLines& outline, int level, int language, const Node* constructor) {
  const std::string self(ClassWordsOf(language).self);
  if (!constructor && !self.empty()) outline.Add(level, self + " (in) &");
  return WriteArguments(outline, level, constructor);
}

std::vector<Node*> MembersOf(const Node* owner) {
  std::vector<Node*> members;
  for (Node* child = owner ? owner->FirstChild() : nullptr; child; child = child->NextSibling()) {
    if (child->HasChildren() && MemberOwner(child->FirstChild()) == MemberOwner(child)) {
      for (Node* member : MembersOf(child)) members.push_back(member);
    } else {
      members.push_back(child);
    }
  }
  return members;
}

std::vector<const Node*> ConstructorsOf(const Node* type) {
  std::vector<const Node*> constructors, hidden;
  const int language = type ? GetTreeLanguage(type) : int{kNone};
  const std::string name = type ? ClassWordsOf(language).ConstructorOf(type->rec.name) : "";
  for (const Node* child : MembersOf(type)) {
    if (!IsFuncNode(child) || child->rec.name != name) continue;
    const uint32_t access = AccessOf(child);
    const bool isHidden = access == nsPrivate || (access == 0 && IsCppLanguage(language));
    (isHidden ? hidden : constructors).push_back(child);
  }
  if (constructors.empty()) constructors = hidden;
  if (constructors.empty()) constructors.push_back(nullptr);
  return constructors;
}

void WriteBaseCall(OutlineLines& outline, int level, int language, const std::string& base,
                   const Arguments& arguments) {
  if (IsCppFamilyLanguage(language)) {  // it stands in the constructor's head
    if (arguments.names.empty()) {
      outline.Add(level, "_ ()");  // else the constructor would only be declared
    } else {
      outline.Add(level, base + " () + *", Join(arguments.names, ", "));
    }
    return;
  }
  const ClassWords& words = ClassWordsOf(language);
  if (words.hasTypes && !IsPhpLanguage(language)) {
    if (!arguments.names.empty()) outline.Add(level, arguments.First() + " (in)");
    outline.Add(level, "super ()", arguments.Others());
  } else {
    outline.Add(level, std::string(words.baseCall) + " ()", Join(arguments.names, ", "));
  }
}

void WriteDerivedConstructors(OutlineLines& outline, int level, int language, const std::string& name,
                              const std::string& base, const std::vector<const Node*>& constructors) {
  const ClassWords& words = ClassWordsOf(language);
  for (const Node* constructor : constructors) {
    outline.Add(level, words.ConstructorOf(name) + " ()" + std::string(words.access));
    const Arguments arguments = WriteConstructorArguments(outline, level + 1, language, constructor);
    const bool isMissing = !constructor && IsPhpLanguage(language);  // and can't be called there
    isMissing ? outline.Add(level + 1, "_ ()") : WriteBaseCall(outline, level + 1, language, base, arguments);
  }
}

bool IsLeftOpen(const Node* method) {
  const auto isStatement = [](const Node* each) { return !IsArgumentNode(each) && !IsThrowsClassNode(each); };
  const bool isAbstract =
      IsVirtualNode(method) || (IsFuncNode(method) && GetNodeHeadText(method).starts_with("abstract "));
  return isAbstract && !FindChild(method, isStatement);
}

// --- What a class is derived from

namespace {

// Where one list names the base and the interfaces, these are known by their outline or their name.
bool IsInterfaceName(const Node* user, std::string_view name) {
  const Node* type =
      FindChild(user->Parent(), [&](const Node* each) { return IsClassNode(each) && each->rec.name == name; });
  if (type) return IsInterfaceNode(type);
  const std::string_view last = name.substr(name.rfind('.') + 1);
  return last.size() > 1 && last[0] == 'I' && std::isupper(static_cast<unsigned char>(last[1]));
}

}  // namespace

std::string PlainName(const Node* type) { return type->rec.name.substr(0, type->rec.name.find('<')); }

std::string ParametersInText(const Node* type) {
  const int language = GetTreeLanguage(type);
  if (IsCppLanguage(language)) return {};  // there "Stack<int>" is a class of its own
  const std::string& name = type->rec.name;
  if (Contains(name, "<")) return name.substr(name.find('<'));
  const std::string head = GetNodeHeadText(type);
  return head.starts_with('<') ? head.substr(0, PosTopLevelSpace(head, language)) : "";
}

std::string WithParameters(const Node* type) {
  const std::string said = ParametersInText(type);
  std::vector<std::string> parameters;
  if (said.size() > 2) parameters = SplitAtCommas(std::string_view(said).substr(1, said.size() - 2));
  for (std::string& each : parameters) {  // "out T" in C#, "T extends Shape" in Java
    each = GetTreeLanguage(type) == kCS ? each.substr(each.rfind(' ') + 1) : each.substr(0, each.find(' '));
  }
  for (const Node* child = type->FirstChild(); child; child = child->NextSibling()) {
    if (!IsTemplateParamNode(child)) continue;
    parameters.push_back(child->rec.name + (GetNodeHeadText(child).ends_with("...") ? "..." : ""));
  }
  const std::string name = said.empty() ? type->rec.name : PlainName(type);
  return parameters.empty() ? name : name + "<" + Join(parameters, ", ") + ">";
}

void WriteParameters(OutlineLines& outline, int level, const Node* type) {
  for (const Node* child = type ? type->FirstChild() : nullptr; child; child = child->NextSibling()) {
    if (IsTemplateParamNode(child)) outline.Add(level, child);
  }
}

void CopyParameters(const Node* from, Node* to) {
  if (!Contains(to->rec.name, "<")) SetNodeName(to, to->rec.name + ParametersInText(from));
  OutlineLines lines;
  WriteParameters(lines, 1, from);
  InsertTabbedText(Place::LastChild, to, lines.Text());
}

bool NamesBaseInText(int language) {
  return !option::TreatChildAsSuperClass && (IsClassLanguage | HasSeveralBases | HasBaseAlone)(language);
}

Ancestry Ancestry::Of(const Node* type) {
  const int language = GetTreeLanguage(type);
  std::string head = " " + GetNodeHeadText(type);
  const std::string constraints = language == kCS ? head.substr(std::min(head.find(" where "), head.size())) : "";
  head = head.substr(1, head.size() - 1 - constraints.size());
  const TypeAndName parts = SplitAtDoubleSpace(head);
  Ancestry ancestry{.words = std::string(Trim(parts.head)), .constraints = std::string(Trim(constraints))};
  std::string_view bases = Trim(parts.tail);
  if (HasBaseAlone(language) && !parts.found && !IsModifier(SplitAt(ancestry.words, " ").before, language)) {
    ancestry.words.clear();
    bases = Trim(head);
  } else if (const size_t at = std::min(head.find(" extends "), head.find(" implements "));
             !parts.found && at != head.npos) {  // "abstract implements Priced"
    ancestry.words = Trim(std::string_view(head).substr(0, at));
    bases = Trim(std::string_view(head).substr(at));
  }
  if (HasSeveralBases(language)) {
    ancestry.others = SplitAtCommas(bases);
    const std::vector<Node*> rows = IsPythonLanguage(language) ? BaseRowsOf(type) : std::vector<Node*>();
    if (!rows.empty()) ancestry.others.clear();
    for (const Node* row : rows) ancestry.others.push_back(row->rec.name);
    return ancestry;
  }
  if (language == kCS) {
    ancestry.others = SplitAtCommas(bases);
    if (!ancestry.others.empty() && !IsInterfaceName(type, ancestry.others[0])) {
      ancestry.base = ancestry.others[0];
      ancestry.others.erase(ancestry.others.begin());
    }
    return ancestry;
  }
  const std::string spaced = " " + std::string(bases);
  const TextPair lists = SplitAt(spaced, " implements ");
  std::string_view base = Trim(lists.before);
  if (base.starts_with("extends ")) base.remove_prefix(8);
  ancestry.others = SplitAtCommas(lists.after);
  if (IsInterfaceNode(type)) {
    ancestry.others = SplitAtCommas(base);
  } else {
    ancestry.base = Trim(base);
  }
  return ancestry;
}

void Ancestry::GiveTo(Node* type) const {
  const int language = GetTreeLanguage(type);
  if (IsPythonLanguage(language)) {
    for (Node* row : BaseRowsOf(type)) EraseNode(row);
  }
  SetNodeHead(type, Text(language, IsInterfaceNode(type)));
}

std::string Ancestry::DeriveFrom(int language, const std::string& type, bool isInterface) {
  const std::string entry = (IsCppLanguage(language) ? "public " : "") + type;
  if (HasSeveralBases(language)) {
    others.insert(isInterface ? others.end() : others.begin(), entry);
    return {};
  }
  if (!isInterface) return std::exchange(base, type);
  others.push_back(entry);
  return {};
}

std::string Ancestry::Text(int language, bool isInterface) const {
  std::string list = Join(others, ", ");
  if (!HasSeveralBases(language) && language != kCS) {
    const std::string_view extends = HasBaseAlone(language) ? "" : "extends ";
    if (!list.empty()) list.insert(0, isInterface ? extends : "implements ");
    if (!base.empty()) list.insert(0, std::string(extends) + base + (list.empty() ? "" : " "));
  } else if (!base.empty()) {
    list.insert(0, base + (list.empty() ? "" : ", "));
  }
  if (!constraints.empty()) list += (list.empty() ? "" : " ") + constraints;
  return list.empty() ? words : words + "  " + list;
}

std::string Ancestry::MainBase(int language, bool withArguments) const {
  const bool isFirst = HasSeveralBases(language) && !others.empty();
  std::string_view name = isFirst ? others[0] : base;
  while (IsWordBeforeBase(SplitAt(name, " ").before)) name = SplitAt(name, " ").after;
  return std::string(withArguments ? name : name.substr(0, name.find_first_of(" ,<")));
}
