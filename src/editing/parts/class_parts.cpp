// Outlines that are made from the class of a document: one derived from it, a decorator, a factory, accessors. Each is
// a file of its own, which another copy of the program opens.
#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/file_questions.h"
#include "document/lists/recent_documents.h"
#include "document/save.h"
#include "editing/edit.h"
#include "outline/create_node.h"
#include "outline/file_names.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/surroundings.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "settings/command.h"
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
  const std::string& Text() const { return text_; }

 private:
  std::string text_ = "root ()\n";
};

void WritePart(const Document& document, const std::string& file, const Outline& outline) {
  if (!WriteGenerated(file, TextToFile(outline.Text()))) return;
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
  std::string first, others;
  void Add(std::string_view name) {
    if (first.empty()) {
      first = name;
    } else {
      others.append(", ").append(name);
    }
  }
};
Arguments WriteArguments(Outline& outline, int level, const Node* function) {
  Arguments arguments;
  for (const Node* child = function->FirstChild(); IsArgumentNode(child); child = child->NextSibling()) {
    outline.Add(level, child);
    arguments.Add(child->rec.name);
  }
  return arguments;
}

// A function that takes what a constructor of the class takes, and hands it on in a call, for each constructor.
template <class WriteHead, class WriteCall>
void ForEachConstructor(Outline& outline, const Node* type, WriteHead writeHead, WriteCall writeCall) {
  std::vector<const Node*> constructors;
  for (const Node* child = type ? type->FirstChild() : nullptr; child; child = child->NextSibling()) {
    if (IsFuncNode(child) && child->rec.name == type->rec.name) constructors.push_back(child);
  }
  if (constructors.empty()) constructors.push_back(nullptr);
  for (const Node* constructor : constructors) {
    writeHead();
    const Arguments arguments = constructor ? WriteArguments(outline, 3, constructor) : Arguments();
    if (!arguments.first.empty()) outline.Add(3, arguments.first + " (in)");
    writeCall(arguments.others);
  }
}

void WriteAccessors(Outline& outline, const std::string& name, std::string_view type) {
  const std::string capitalized = WithFirst(name, UpperCase);
  outline.Add(2, "get" + capitalized + " ()", type);
  outline.Add(3, name + " (in)");
  outline.Add(3, "return ()");
  outline.Add(2, "set" + capitalized + " ()");
  outline.Add(3, "_" + name + " (in) &", type);
  outline.Add(3, "_" + name + " (in)");
  outline.Add(3, name + " (out)");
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
  Outline outline;
  outline.Add(1, name + " () +");
  outline.Add(2, base + " () +");
  if (const Node* type = FindClass(document, base)) {
    ForEachConstructor(
        outline, type, [&] { outline.Add(2, name + " ()"); },
        [&](const std::string& others) { outline.Add(3, "super ()", others); });
  }
  WritePart(document, *file, outline);
}
const CommandEntry genDerivedPart{"GenDerivedPart", GenDerivedPart};

// --- A decorator

struct Delegation {
  std::string object, method;
  Arguments arguments;
  bool returns = false;
};
void WriteDelegation(Outline& outline, int level, const Delegation& call) {
  if (!call.arguments.first.empty()) outline.Add(level, call.arguments.first + " (in)");
  outline.Add(level, call.object + " (in)");
  outline.Add(level, call.object + "." + call.method + (call.returns ? " () !" : " ()"), call.arguments.others);
  if (call.returns) outline.Add(level, "return ()");
}

// A method that has a part file of its own gets a decorated one too. Its lines stand one level higher there.
void DecoratePartFile(const Document& document, const std::string& object, const std::string& file) {
  Outline outline;
  outline.Add(1, "_comment ()", FileNameOf(file));
  Delegation call{.object = object};
  const auto finish = [&] {
    if (!call.method.empty()) WriteDelegation(outline, 2, call);
    call = {.object = object};
  };
  for (const std::string& line : Lines(TextFromFile(ReadFile(file).value_or("")))) {
    const size_t level = std::min(line.find_first_not_of('\t'), line.size());
    const std::string_view node = std::string_view(line).substr(level);
    const std::string_view name = SplitAt(node, " (").before;
    if (level == 2 && Contains(node, " ()")) {
      finish();
      outline.Add(1, node);
      const TextPair text = SplitAt(node, " // ");
      call.method = name;
      call.returns = text.found && !text.after.starts_with(" %% ");
    } else if (level == 3 && Contains(node, " (in) &") && !call.method.empty()) {
      outline.Add(2, node);
      call.arguments.Add(name);
    }
  }
  finish();
  const std::string decorated = InFolderOf(document, "Decorated" + BaseNameOf(file) + ".pat");
  if (WriteGenerated(decorated, TextToFile(outline.Text()))) AddToPrevFiles(document, decorated);
}

void WriteDelegatingMethods(Outline& outline, const Document& document, const Node* type, const std::string& object) {
  for (const Node* child = type->FirstChild(); child; child = child->NextSibling()) {
    if (IsPartOrTextNode(child)) {
      const std::string head = GetNodeHeadText(child), file = InFolderOf(document, head);
      if (!head.starts_with(type->rec.name + "_") || !HasExtension(head, ".pat") || !FileExists(file)) continue;
      DecoratePartFile(document, object, file);
      outline.Add(2, "_part ()", "Decorated" + BaseNameOf(head) + ".pat");
    } else if (IsFuncOrVirtualNode(child) && child->rec.name != type->rec.name) {
      outline.Add(2, child);
      const Arguments arguments = WriteArguments(outline, 3, child);
      WriteDelegation(outline, 3, {object, child->rec.name, arguments, !GetNodeHeadText(child).empty()});
    }
  }
}

void GenDecoratorPart(Command&) {
  const Document& document = MainDocument();
  const std::string base = GetDocumentBaseName(document), object = LowerCase(base), name = "Decorated" + base;
  Outline outline;
  outline.Add(1, name + " () +");
  outline.Add(2, base + " () +");
  outline.Add(2, object + " (out)", base);
  outline.Add(2, name + " ()");
  outline.Add(3, "_" + object + " (in) &", base);
  outline.Add(3, "_" + object + " (in)");
  outline.Add(3, object + " (out)");
  if (const Node* type = FindClass(document, base)) WriteDelegatingMethods(outline, document, type, object);
  WriteAccessors(outline, object, base);
  WritePart(document, InFolderOf(document, name + ".pat"), outline);
}
const CommandEntry genDecoratorPart{"GenDecoratorPart", GenDecoratorPart};

// --- A factory, accessors

void GenFactoryPart(Command&) {
  const Document& document = FocusedDocument();
  const std::string base = GetDocumentBaseName(document);
  Outline outline;
  outline.Add(1, base + "Factory () +");
  const Node* type = FindClass(document, base);
  const Node* first = type ? type->FirstChild() : nullptr;
  const bool isDerived = first && IsClassNode(first) && !IsInterfaceNode(first);
  const std::string& product = isDerived ? first->rec.name : base;
  if (isDerived) outline.Add(2, product + "Factory () +");
  ForEachConstructor(
      outline, type, [&] { outline.Add(2, "build" + product + " ()", product); },
      [&](const std::string& others) {
        outline.Add(3, base + " () +", others);
        outline.Add(3, "return ()");
      });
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
    if (IsOutNode(child)) WriteAccessors(outline, child->rec.name, GetNodeHeadText(child));
  }
  WritePart(document, InFolderOf(document, name), outline);
}
const CommandEntry genGetSetPart{"GenGetSetPart", GenGetSetPart};

}  // namespace
