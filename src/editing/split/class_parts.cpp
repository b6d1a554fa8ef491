// Outlines that are made from the class of a document: one derived from it, a decorator, a factory, accessors. Each is
// a file of its own, which another copy of the program opens.
#include <algorithm>

#include "base/encoding.h"
#include "base/keywords.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/file_questions.h"
#include "document/lists/recent_documents.h"
#include "document/save.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "editing/program/decorator.h"
#include "editing/program/derived_class.h"
#include "outline/declarations.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/names.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/settings_store.h"

namespace {

void WritePart(const Document& document, const std::string& file, const OutlineLines& outline) {
  if (!WriteGeneratedPart(document, file, outline.Text())) return;
  AddToPrevFiles(document, file);
  OpenInOtherCopy({"/C", file});
}

std::string InFolderOf(const Document& document, const std::string& name) {
  return CombinePath(FolderOf(document.fileName), name);
}

// "Shop () + // namespace", "com.shop () + ^", "namespace () // Shop", "?php ()"
bool IsSpace(const Node* node) {
  const bool isBlock = IsFuncNode(node) && node->HasChildren() && HasWord(" namespace package ", node->rec.name);
  return IsPackageNode(node) || (IsClassNode(node) && IsNamespaceNode(node)) || isBlock || IsPhpBlockNode(node);
}

std::vector<const Node*> ClassesIn(const Node* space) {
  std::vector<const Node*> classes;
  for (const Node* member : MembersOf(space)) {
    if (IsSpace(member)) {
      for (const Node* inner : ClassesIn(member)) classes.push_back(inner);
    } else if (IsClassNode(member)) {
      classes.push_back(member);
    }
  }
  return classes;
}

const Node* FindClass(const Document& document, const std::string& name) {
  const Node* announced = nullptr;
  for (const Node* type : ClassesIn(document.tree.Root())) {
    if (PlainName(type) != name) continue;
    if (type->HasChildren()) return type;
    if (!announced) announced = type;
  }
  return announced;
}

// A program of other classes has none of the name that its file has. One without any may have it in its parts.
bool HoldsClassOfFile(const Document& document) {
  const std::string name = GetDocumentBaseName(document);
  if (FindClass(document, name) || ClassesIn(document.tree.Root()).empty()) return true;
  ShowMessageLang("ｸﾗｽ " + name + " がありません", "There is no class " + name);
  return false;
}

std::string HeaderOrSource(const Document& document) {
  const std::string source = GetSrcFileName(document), header = ChangeExtension(source, ".h");
  return std::string(FileNameOf(FileExists(header) ? header : source));
}

std::string OnceMacro(const std::string& type) { return UpperCase(type) + "_INCLUDED"; }

// The class may have come with another source that knows it.
void IncludeOnce(OutlineLines& outline, const Document& document) {
  const std::string macro = OnceMacro(GetDocumentBaseName(document));
  outline.Add(1, "#ifndef ()", macro);
  outline.Add(2, "#define ()", macro);
  outline.Add(2, "#include ()", "\"" + HeaderOrSource(document) + "\"");
}

void CopyImports(OutlineLines& outline, const Node* space) {
  for (const Node* node : MembersOf(space)) {
    const bool isImport =
        IsFuncNode(node) && HasWord(" from import namespace package require use using ", node->rec.name);
    if (isImport && !node->HasChildren()) outline.Add(1, node);
  }
}

// Scripts read the file of the class, unless it has come with that of another outline.
void ImportClass(OutlineLines& outline, const Document& document) {
  const std::string source(FileNameOf(GetSrcFileName(document)));
  std::string name = GetDocumentBaseName(document);
  if (IsPythonLanguage(document.language)) {
    outline.Add(1, "if ()", "\"" + name + "\" not in globals()");
    outline.Add(2, "from ()", BaseNameOf(source) + " import *");
  } else if (IsRubyLanguage(document.language)) {
    const Node* type = FindClass(document, name);
    for (const Node* each = type ? type->Parent() : nullptr; each && each->Parent(); each = each->Parent()) {
      if (IsSpace(each)) name.insert(0, each->rec.name + "::");
    }
    outline.Add(1, "unless ()", "defined?(" + name + ")");
    outline.Add(2, "require_relative ()", "\"" + source + "\"");
  } else if (IsPhpLanguage(document.language)) {
    outline.Add(1, "require_once ()", "__DIR__ . '/" + source + "'");
  }
}

// What the class of the document needs to be known to another source: its file, or its package and what that imports.
void WriteImports(OutlineLines& outline, const Document& document) {
  if (IsCppLanguage(document.language)) return IncludeOnce(outline, document);
  CopyImports(outline, document.tree.Root());
  if (!IsPhpLanguage(document.language)) ImportClass(outline, document);
}

// The class that comes next stands beside this one.
void OpenSpaces(OutlineLines& outline, const Node* type) {
  std::vector<const Node*> spaces;
  for (const Node* each = type ? type->Parent() : nullptr; each; each = each->Parent()) {
    if (IsSpace(each)) spaces.insert(spaces.begin(), each);
  }
  for (const Node* space : spaces) {
    outline.Open(space);
    if (!IsCppLanguage(GetTreeLanguage(type))) CopyImports(outline, space);
    if (IsPhpBlockNode(space)) ImportClass(outline, DocumentOf(type));  // behind its namespace
  }
}

// Is there something that a derived class has to define?
bool IsUnfinished(const Node* type) {
  return type && (IsInterfaceNode(type) || GetNodeHeadText(type).starts_with("abstract") ||
                  std::ranges::any_of(MembersOf(type), IsLeftOpen));
}

struct NewClass {
  std::string name, base;
  std::string words = {};
  bool implementsBase = false;
};
// With its base in its text, or as its first child where the settings want it so. It is generic in what the other is.
void WriteClass(OutlineLines& outline, int language, const NewClass& made, const Node* type) {
  Ancestry ancestry{.words = made.words};
  if (type) ancestry.constraints = Ancestry::Of(type).constraints;
  const bool isNamed = NamesBaseInText(language) && !made.base.empty();
  if (isNamed) ancestry.DeriveFrom(language, made.base, made.implementsBase);
  const std::string text = ancestry.Text(language, false);
  outline.Add(1, made.name + (type ? ParametersInText(type) : "") + " () +",
              text.starts_with("  ") ? text.substr(1) : text);
  if (!isNamed && !made.base.empty()) outline.Add(2, made.base + " () +");
  WriteParameters(outline, 2, type);
}

std::string NameOf(const Node* type, const std::string& name) { return type ? WithParameters(type) : name; }

void WriteAccessors(OutlineLines& outline, int language, const std::string& name, std::string_view type,
                    bool withSetter = true) {
  outline.AddLines(2, GetterLines(language, name, type));
  if (withSetter) outline.AddLines(2, SetterLines(language, name, type));
}

// --- A derived class

// In C# also an abstract class has to name what it leaves open of an interface.
void WriteAbstractMethods(OutlineLines& outline, const Node* type) {
  for (const Node* child : MembersOf(type)) {
    if (!IsFuncOrVirtualNode(child)) continue;
    outline.Add(2, child->rec.name + " () - | $", GetNodeHeadText(child));
    WriteArguments(outline, 3, child);
  }
}

void GenDerivedPart(Command&) {
  const Document& document = FocusedDocument();
  if (!HoldsClassOfFile(document)) return;
  const std::string base = GetDocumentBaseName(document);
  FileDialog dialog{
      .folder = std::string(FolderOf(document.fileName)), .name = base, .filter = OutlineFilter(), .extension = ".pat"};
  const auto file = AskSaveFile(dialog);
  if (!file) return;
  const std::string name = BaseNameOf(*file);
  // The file of the class itself is proposed.
  if (name == base) {
    return ShowMessageLang("ｸﾗｽは自分自身から派生できません", "A class can't be derived from itself");
  }
  const Node* type = FindClass(document, base);
  OutlineLines outline;
  WriteImports(outline, document);
  OpenSpaces(outline, type);
  const bool isAbstract = IsUnfinished(type) && !IsCppLanguage(document.language);
  const bool isInterface = type && IsInterfaceNode(type);
  WriteClass(outline, document.language, {name, NameOf(type, base), isAbstract ? "abstract" : "", isInterface}, type);
  if (type) WriteDerivedConstructors(outline, 2, document.language, name, NameOf(type, base), ConstructorsOf(type));
  if (type && document.language == kCS && IsInterfaceNode(type)) WriteAbstractMethods(outline, type);
  WritePart(document, *file, outline);
}
const CommandEntry genDerivedPart{"GenDerivedPart", GenDerivedPart};

// --- A decorator

// A method that has a part file of its own gets a decorated one too. Its lines stand one level higher there.
void DecoratePartFile(const Document& document, const std::string& object, const std::string& file) {
  OutlineLines outline;
  outline.Add(1, "_comment ()", FileNameOf(file));
  Delegation delegation;
  const auto finish = [&] {
    if (!delegation.call.empty()) WriteDelegation(outline, 2, delegation);
    delegation = {};
  };
  for (const std::string& line : Lines(TextFromFile(ReadFor(document, file).value_or("")))) {
    const size_t level = std::min(line.find_first_not_of('\t'), line.size());
    const std::string_view node = std::string_view(line).substr(level);
    const std::string_view name = SplitAt(node, " (").before;
    if (level == 2 && Contains(node, " ()")) {
      finish();
      outline.Add(1, node);
      delegation.call = object + std::string(name);
      delegation.returns = HasResult(Trim(SplitAt(SplitAt(node, " // ").after, "%% ").before));
    } else if (level == 3 && Contains(node, " (in) &") && !delegation.call.empty()) {
      outline.Add(2, node);
      delegation.arguments.names.emplace_back(name);
    }
  }
  finish();
  const std::string decorated = InFolderOf(document, "Decorated" + BaseNameOf(file) + ".pat");
  if (WriteGeneratedPart(document, decorated, outline.Text())) AddToPrevFiles(document, decorated);
}

void WriteDelegatingMethods(OutlineLines& outline, const Document& document, const Node* type,
                            const std::string& object) {
  for (const Node* child : MembersOf(type)) {
    if (IsPartOrTextNode(child)) {
      const std::string head = GetNodeHeadText(child), file = InFolderOf(document, head);
      if (!head.starts_with(type->rec.name + "_") || !HasExtension(head, ".pat") || !FileExists(file)) continue;
      DecoratePartFile(document, object, file);
      outline.Add(2, "_part ()", "Decorated" + BaseNameOf(head) + ".pat");
    } else if (IsDelegated(child)) {
      WriteDelegatingMethod(outline, 2, child, object);
    }
  }
}

void GenDecoratorPart(Command&) {
  const Document& document = MainDocument();
  if (!HoldsClassOfFile(document)) return;
  const int language = document.language;
  const std::string base = GetDocumentBaseName(document), name = "Decorated" + base;
  const std::string lowered = LowerCase(base), object = (IsReservedWord(lowered, language) ? "a" : "") + lowered;
  const Node* type = FindClass(document, base);
  const bool isCpp = IsCppLanguage(language);  // where a variable of the class would be an object of its own
  const std::string held = NameOf(type, base) + (isCpp ? " *" : "");
  OutlineLines outline;
  WriteImports(outline, document);
  OpenSpaces(outline, type);
  WriteClass(outline, language, {name, NameOf(type, base), "", type && IsInterfaceNode(type)}, type);
  const ClassWords& words = ClassWordsOf(language);
  const std::string holder = std::string(words.field) + object + (isCpp || IsPhpLanguage(language) ? "->" : ".");
  if (words.hasTypes) outline.Add(2, object + (isCpp ? " (out)" : " (out) `"), held);
  WriteDecoratorConstructor(outline, 2, {name, NameOf(type, base), object, held}, type, language);
  if (type) WriteDelegatingMethods(outline, document, type, holder);
  WriteAccessors(outline, language, object, held);
  WritePart(document, InFolderOf(document, name + ".pat"), outline);
}
const CommandEntry genDecoratorPart{"GenDecoratorPart", GenDecoratorPart};

// --- A factory, accessors

// The class that this one is derived from, "Stack<T>"; empty without one.
std::string BaseOf(const Node* type) {
  if (!type) return {};
  if (NamesBaseInText(GetTreeLanguage(type))) return Ancestry::Of(type).MainBase(GetTreeLanguage(type), true);
  const Node* first = type->FirstChild();
  return first && IsSuperClassChild(first) && !IsInterfaceNode(first) ? first->rec.name : "";
}

// Its lines without their levels.
std::string ReadOutline(const std::string& file) {
  return ReplaceAll(TextFromFile(ReadFile(file).value_or("")), "\t", "");
}

// With these parameters and no others.
bool HoldsMethod(std::string_view outline, std::string_view title, std::string_view parameters) {
  for (size_t at = outline.find(title); at != outline.npos; at = outline.find(title, at + 1)) {
    const std::string_view below = SplitAt(outline.substr(at), "\n").after;
    if (below.starts_with(parameters) && !Contains(SplitAt(below.substr(parameters.size()), "\n").before, " (in) &"))
      return true;
  }
  return false;
}

// The class has brought that of its base, which the factory of the base must not include again.
void IncludeBaseFactory(OutlineLines& outline, const Document& document, const std::string& base) {
  outline.Add(1, "#ifndef ()", OnceMacro(base));
  outline.Add(2, "#define ()", OnceMacro(base));
  outline.Add(1, "#include ()", "\"" + base + "Factory" + std::string(ExtensionOf(GetSrcFileName(document))) + "\"");
}

// What a class calls "Mode" is "Stack::Mode" beside it.
std::string NamedFromOutside(const std::string& lines, const Node* type) {
  const int language = GetTreeLanguage(type);
  const std::string prefix = PlainName(type) + (IsCppLanguage(language) ? "::" : ".");
  std::vector<std::string> names;
  for (const Node* member : MembersOf(type)) {
    if (!IsClassNode(member) || !member->HasChildren()) continue;
    names.push_back(member->rec.name);
    if (!IsCppLanguage(language) || GetNodeHeadText(member) != "enum") continue;
    for (const Node* value : MembersOf(member)) names.push_back(value->rec.name);
  }
  std::string named;
  for (const std::string& line : Lines(lines)) {
    TextPair row = SplitAt(line, " // ");
    std::string text(row.after);
    for (const std::string& name : names) {
      const std::vector<size_t> places = PlacesOf(text, name, language);
      for (auto at = places.rbegin(); at != places.rend(); ++at) text.insert(*at, prefix);
    }
    named.append(row.before).append(row.found ? " // " : "").append(text).append("\n");
  }
  return named;
}

void GenFactoryPart(Command&) {
  const Document& document = FocusedDocument();
  if (!HoldsClassOfFile(document)) return;
  const int language = document.language;
  const std::string name = GetDocumentBaseName(document);
  const Node* type = FindClass(document, name);
  const std::string wholeBase = BaseOf(type), base = wholeBase.substr(0, wholeBase.find_first_of(" ,<"));
  const std::string product = base.empty() ? name : base.substr(base.find_last_of(":.") + 1);
  const bool isDerived = !base.empty() && FileExists(InFolderOf(document, base + "Factory.pat"));
  const bool isCpp = IsCppLanguage(language);
  OutlineLines outline;
  WriteImports(outline, document);
  if (isCpp && isDerived) IncludeBaseFactory(outline, document, base);
  const std::string result = base.empty() ? NameOf(type, name) : wholeBase;
  OpenSpaces(outline, type);
  WriteClass(outline, language, {name + "Factory", isDerived ? ReplaceAll(result, base, base + "Factory") : ""}, type);
  const std::string baseFactory = isDerived ? ReadOutline(InFolderOf(document, base + "Factory.pat")) : "";
  for (const Node* constructor : ConstructorsOf(type)) {
    OutlineLines parameters;
    const Arguments arguments = WriteConstructorArguments(parameters, 3, language, constructor);
    std::string lines = parameters.Text().substr(parameters.Text().find('\n') + 1);
    if (type) lines = NamedFromOutside(lines, type);
    // In C# only what is there can be overridden.
    const bool overrides =
        language == kCS && HoldsMethod(baseFactory, "build" + product + " () -", ReplaceAll(lines, "\t", ""));
    const bool isVirtual = IsCppFamilyLanguage(language) && !overrides;
    const ClassWords& words = ClassWordsOf(language);
    const std::string given = (overrides ? "override " : "") + result + (isCpp ? " *" : "");
    outline.Add(2, "build" + product + (isVirtual ? " () -" : " ()") + std::string(words.access),
                words.hasTypes ? given : "");
    outline.AddLines(0, lines);
    if (IsUnfinished(type)) {  // the factories of derived classes have something to build
      outline.Add(3, "return ()", isCpp ? "nullptr" : "null");
      continue;
    }
    if (!arguments.names.empty()) outline.Add(3, arguments.First() + " (in)");
    outline.Add(3, NameOf(type, name) + " () +", arguments.Others());
    outline.Add(3, "return ()");
  }
  WritePart(document, std::string(WithoutExtension(document.fileName)) + "Factory.pat", outline);
}
const CommandEntry genFactoryPart{"GenFactoryPart", GenFactoryPart};

void GenGetSetPart(Command&) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  const std::string base = GetDocumentBaseName(document), name = base + "_getsetX.pat";
  const auto isPart = [&](const Node* node) { return IsPartNode(node) && GetNodeHeadText(node) == name; };
  if (!FindChild(selected, isPart)) {
    CreateNode(Place::LastChild, selected, "_part ()", name);
    NotifyTreeChanged(document);
  }
  OutlineLines outline;
  outline.Add(1, "_comment ()", FileNameOf(MainDocument().fileName));
  outline.Add(1, base + " () +");
  for (const Node* child = selected->FirstChild(); child && IsClassNode(selected); child = child->NextSibling()) {
    if (IsOutNode(child))
      WriteAccessors(outline, document.language, child->rec.name, GetNodeHeadText(child), CanBeSet(child));
  }
  WritePart(document, InFolderOf(document, name), outline);
}
const CommandEntry genGetSetPart{"GenGetSetPart", GenGetSetPart};

}  // namespace
