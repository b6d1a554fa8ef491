// Outlines that are made from the class of a document: one derived from it, a decorator, a factory, accessors. Each is
// a file of its own, which another copy of the program opens.
#include <algorithm>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/file_questions.h"
#include "document/lists/recent_documents.h"
#include "document/save.h"
#include "editing/edit.h"
#include "editing/program/class_words.h"
#include "outline/create_node.h"
#include "outline/file_names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "outline/text_scan.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/settings_store.h"
#include "settings/written_files.h"

namespace {

class Outline {
 public:
  void Add(int level, std::string_view title, std::string_view text = {}) {
    text_.append(static_cast<size_t>(level), '\t').append(title);
    if (!text.empty()) text_.append(" // ").append(text);
    text_ += '\n';
  }
  void Add(int level, const Node* node) { AppendNodeLine(text_, node, level); }
  void AddLines(int level, std::string_view lines) {
    for (const std::string& line : Lines(lines)) Add(level, line);
  }
  const std::string& Text() const { return text_; }

 private:
  std::string text_ = "root ()\n";
};

void WritePart(const Document& document, const std::string& file, const Outline& outline) {
  if (!WriteGenerated(document.fileName, file, TextToFile(outline.Text()))) return;
  AddToPrevFiles(document, file);
  OpenInOtherCopy({"/C", file});
}

std::string InFolderOf(const Document& document, const std::string& name) {
  return CombinePath(FolderOf(document.fileName), name);
}

const Node* FindClass(const Document& document, const std::string& name) {
  return FindChild(document.tree.Root(), [&](const Node* node) { return IsClassNode(node) && node->rec.name == name; });
}

// A call gets its first argument from the node before it and the others from its text: ", b, c".
struct Arguments {
  std::vector<std::string> names;
  std::string First() const { return names.empty() ? "" : names[0]; }
  std::string Others() const {
    std::string others;
    for (size_t i = 1; i < names.size(); ++i) others.append(", ").append(names[i]);
    return others;
  }
};
// With the exceptions that the function may throw.
Arguments WriteArguments(Outline& outline, int level, const Node* function) {
  Arguments arguments;
  const Node* child = function ? function->FirstChild() : nullptr;
  for (; child && IsArgumentNode(child); child = child->NextSibling()) {
    outline.Add(level, child);
    arguments.names.push_back(child->rec.name);
  }
  for (; child; child = child->NextSibling()) {
    if (IsThrowsClassNode(child)) outline.Add(level, child);
  }
  return arguments;
}

// One null when the class has none.
std::vector<const Node*> ConstructorsOf(const Node* type) {
  std::vector<const Node*> constructors;
  for (const Node* child = type ? type->FirstChild() : nullptr; child; child = child->NextSibling()) {
    if (IsFuncNode(child) && child->rec.name == type->rec.name) constructors.push_back(child);
  }
  if (constructors.empty()) constructors.push_back(nullptr);
  return constructors;
}

// What the class of the document needs to be known to another source: its file, or its package and what that imports.
void WriteImports(Outline& outline, const Document& document) {
  if (IsCppLanguage(document.language)) {
    const std::string source = GetSrcFileName(document), header = ChangeExtension(source, ".h");
    outline.Add(1, "#include ()", "\"" + std::string(FileNameOf(FileExists(header) ? header : source)) + "\"");
    return;
  }
  for (const Node* node = document.tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (IsFuncNode(node) && HasWord(" import package using ", node->rec.name)) outline.Add(1, node);
  }
}

// Is there something that a derived class has to define?
bool IsUnfinished(const Node* type) {
  const auto isAbstract = [](const Node* child) {
    const auto isStatement = [](const Node* each) { return !IsArgumentNode(each) && !IsThrowsClassNode(each); };
    return IsVirtualNode(child) && !FindChild(child, isStatement);
  };
  return type &&
         (IsInterfaceNode(type) || GetNodeHeadText(type).starts_with("abstract") || FindChild(type, isAbstract));
}

// The class with its base: in its text, or as its first child where the settings want it so.
void WriteClass(Outline& outline, int language, const std::string& name, const std::string& base, std::string words,
                bool isInterface = false) {
  const bool asChild = option::TreatChildAsSuperClass || !IsClassLanguage(language);
  if (!asChild && !base.empty()) {
    words += IsCppLanguage(language)     ? "  public "
             : !IsJavaLanguage(language) ? "  "
             : isInterface               ? "  implements "
                                         : "  extends ";
    words += base;
  }
  outline.Add(1, name + " () +", words.starts_with("  ") ? words.substr(1) : words);
  if (asChild && !base.empty()) outline.Add(2, base + " () +");
}

void WriteBaseCall(Outline& outline, int language, const std::string& base, const Arguments& arguments) {
  if (IsCppFamilyLanguage(language)) {  // it stands in the constructor's head
    if (arguments.names.empty()) {
      outline.Add(3, "_ ()");  // else the constructor would only be declared
    } else {
      outline.Add(3, base + " () + *", Join(arguments.names, ", "));
    }
    return;
  }
  if (!arguments.names.empty()) outline.Add(3, arguments.First() + " (in)");
  outline.Add(3, "super ()", arguments.Others());
}

void WriteAccessors(Outline& outline, int language, const std::string& name, std::string_view type) {
  outline.AddLines(2, GetterLines(language, name, type));
  outline.AddLines(2, SetterLines(language, name, type));
}

// --- A derived class

void GenDerivedPart(Command&) {
  const Document& document = FocusedDocument();
  const std::string base = GetDocumentBaseName(document);
  FileDialog dialog{
      .folder = std::string(FolderOf(document.fileName)), .name = base, .filter = OutlineFilter(), .extension = ".pat"};
  const auto file = AskSaveFile(dialog);
  if (!file || !ConfirmOverwrite(*file)) return;
  const std::string name = BaseNameOf(*file);
  const Node* type = FindClass(document, base);
  Outline outline;
  WriteImports(outline, document);
  const bool isAbstract = IsUnfinished(type) && !IsCppLanguage(document.language);
  WriteClass(outline, document.language, name, base, isAbstract ? "abstract" : "", type && IsInterfaceNode(type));
  for (const Node* constructor : type ? ConstructorsOf(type) : std::vector<const Node*>()) {
    outline.Add(2, name + " ()" + std::string(ClassWordsOf(document.language).access));
    WriteBaseCall(outline, document.language, base, WriteArguments(outline, 3, constructor));
  }
  WritePart(document, *file, outline);
}
const CommandEntry genDerivedPart{"GenDerivedPart", GenDerivedPart};

// --- A decorator

struct Delegation {
  std::string call;  // "stack.push"
  Arguments arguments;
  bool returns = false;
};
void WriteDelegation(Outline& outline, int level, const Delegation& delegation) {
  const std::string arguments = Join(delegation.arguments.names, ", ");
  if (delegation.returns) {
    outline.Add(level, "return ()", delegation.call + "(" + arguments + ")");
  } else {
    outline.Add(level, delegation.call + " ()", arguments);
  }
}

bool HasResult(std::string_view type) { return !type.empty() && !type.ends_with("void"); }

// A method that has a part file of its own gets a decorated one too. Its lines stand one level higher there.
void DecoratePartFile(const Document& document, const std::string& object, const std::string& file) {
  Outline outline;
  outline.Add(1, "_comment ()", FileNameOf(file));
  Delegation delegation;
  const auto finish = [&] {
    if (!delegation.call.empty()) WriteDelegation(outline, 2, delegation);
    delegation = {};
  };
  for (const std::string& line : Lines(TextFromFile(ReadFile(file).value_or("")))) {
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
  if (WriteGenerated(document.fileName, decorated, TextToFile(outline.Text()))) AddToPrevFiles(document, decorated);
}

// Can it be called on another object, and defined anew?
bool IsDelegated(const Node* method, int language) {
  const Node* type = method->Parent();
  if (!IsFuncOrVirtualNode(method) || method->rec.name == type->rec.name || method->rec.name.starts_with('~'))
    return false;
  if (IsStaticNode(method) || IsFinalNode(method) || IsPrivateNode(method) || method->rec.name == "main") return false;
  if (IsProtectedNode(method)) return IsJavaLanguage(language);
  return !IsCppLanguage(language) || IsPublicNode(method) || GetNodeHeadText(type).starts_with("struct");
}

// The head of a method that isn't abstract, or not virtual, any more.
void WriteMethodHead(Outline& outline, const Node* method, int language) {
  const std::string head = GetNodeHeadText(method), ownType = SplitAtDoubleSpace(head).head;
  const bool isPublic = IsPublicNode(method) || IsInterfaceNode(method->Parent());
  std::string_view type = ownType;
  for (const std::string_view word : {"abstract ", "virtual "}) {
    if (type.starts_with(word)) type.remove_prefix(word.size());
  }
  const bool overrides = language == kCS && IsVirtualNode(method);
  if (!IsVirtualNode(method) && !IsInterfaceNode(method->Parent()) && type == head) return outline.Add(2, method);
  outline.Add(2, method->rec.name + " ()" + (IsConstNode(method) ? " ^" : "") + (isPublic ? " $" : ""),
              (overrides ? "override " : "") + std::string(type));
}

void WriteDelegatingMethods(Outline& outline, const Document& document, const Node* type, const std::string& object) {
  for (const Node* child = type->FirstChild(); child; child = child->NextSibling()) {
    if (IsPartOrTextNode(child)) {
      const std::string head = GetNodeHeadText(child), file = InFolderOf(document, head);
      if (!head.starts_with(type->rec.name + "_") || !HasExtension(head, ".pat") || !FileExists(file)) continue;
      DecoratePartFile(document, object, file);
      outline.Add(2, "_part ()", "Decorated" + BaseNameOf(head) + ".pat");
    } else if (IsDelegated(child, document.language)) {
      WriteMethodHead(outline, child, document.language);
      const Arguments arguments = WriteArguments(outline, 3, child);
      const bool returns = HasResult(Trim(SplitAtDoubleSpace(GetNodeHeadText(child)).head));
      WriteDelegation(outline, 3, {object + child->rec.name, arguments, returns});
    }
  }
}

void GenDecoratorPart(Command&) {
  const Document& document = MainDocument();
  const int language = document.language;
  const std::string base = GetDocumentBaseName(document), object = LowerCase(base), name = "Decorated" + base;
  const Node* type = FindClass(document, base);
  const bool isCpp = IsCppLanguage(language);  // where a variable of the class would be an object of its own
  const std::string held = base + (isCpp ? " *" : "");
  Outline outline;
  WriteImports(outline, document);
  WriteClass(outline, language, name, base, "", type && IsInterfaceNode(type));
  outline.Add(2, object + (isCpp ? " (out)" : " (out) `"), held);
  outline.Add(2, name + " ()" + std::string(ClassWordsOf(language).access));
  outline.Add(3, "_" + object + " (in) &", held);
  // The object is one of its class too, and made like those.
  const std::vector<const Node*> constructors = ConstructorsOf(type);
  const bool isSimple = std::ranges::any_of(constructors, [](const Node* each) {
    return !each || !each->HasChildren() || !IsArgumentNode(each->FirstChild());
  });
  if (!isSimple) WriteBaseCall(outline, language, base, WriteArguments(outline, 3, constructors[0]));
  outline.Add(3, "_" + object + " (in)");
  outline.Add(3, object + " (out)");
  if (type) WriteDelegatingMethods(outline, document, type, object + (isCpp ? "->" : "."));
  WriteAccessors(outline, language, object, held);
  WritePart(document, InFolderOf(document, name + ".pat"), outline);
}
const CommandEntry genDecoratorPart{"GenDecoratorPart", GenDecoratorPart};

// --- A factory, accessors

// The class that this one is derived from; empty without one.
std::string BaseOf(const Node* type, int language) {
  const Node* first = type ? type->FirstChild() : nullptr;
  if (!type) return {};
  if (option::TreatChildAsSuperClass) {
    return first && IsClassNode(first) && !IsInterfaceNode(first) ? first->rec.name : "";
  }
  const std::string behind = SplitAtDoubleSpace(GetNodeHeadText(type)).tail;
  std::string_view bases = Trim(behind);
  if (IsJavaLanguage(language)) bases = bases.starts_with("extends ") ? bases.substr(8) : "";
  for (const std::string_view word : {"public ", "protected ", "private ", "virtual "}) {
    if (bases.starts_with(word)) bases.remove_prefix(word.size());
  }
  return std::string(bases.substr(0, bases.find_first_of(" ,<")));
}

void GenFactoryPart(Command&) {
  const Document& document = FocusedDocument();
  const int language = document.language;
  const std::string name = GetDocumentBaseName(document);
  const Node* type = FindClass(document, name);
  const std::string base = BaseOf(type, language), product = base.empty() ? name : base;
  // A source of C++ would include that of the base a second time.
  const bool isDerived =
      !base.empty() && !IsCppLanguage(language) && FileExists(InFolderOf(document, base + "Factory.pat"));
  Outline outline;
  WriteImports(outline, document);
  WriteClass(outline, language, name + "Factory", isDerived ? base + "Factory" : "", "");
  for (const Node* constructor : ConstructorsOf(type)) {
    outline.Add(2, "build" + product + " ()" + std::string(ClassWordsOf(language).access),
                product + (IsCppLanguage(language) ? " *" : ""));
    const Arguments arguments = WriteArguments(outline, 3, constructor);
    if (IsUnfinished(type)) {  // the factories of derived classes have something to build
      outline.Add(3, "return ()", IsCppLanguage(language) ? "nullptr" : "null");
      continue;
    }
    if (!arguments.names.empty()) outline.Add(3, arguments.First() + " (in)");
    outline.Add(3, name + " () +", arguments.Others());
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
  Outline outline;
  outline.Add(1, "_comment ()", FileNameOf(MainDocument().fileName));
  outline.Add(1, base + " () +");
  for (const Node* child = selected->FirstChild(); child && IsClassNode(selected); child = child->NextSibling()) {
    if (IsOutNode(child)) WriteAccessors(outline, document.language, child->rec.name, GetNodeHeadText(child));
  }
  WritePart(document, InFolderOf(document, name), outline);
}
const CommandEntry genGetSetPart{"GenGetSetPart", GenGetSetPart};

}  // namespace
