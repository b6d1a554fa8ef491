// Skeletons of unit tests for a class or function: a "_tprog" node with the part that becomes the test's source.
#include <algorithm>

#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/node_kinds.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/shown_rows.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/prompts.h"

namespace {

struct TestSubject {
  std::string name;    // of the class
  std::string stem;    // of the file
  std::string module;  // that holds it; empty when only a name was typed
  std::vector<std::string> methods;
};

// The base class: in the text of the class, or its first child where the settings want it so.
std::string BaseLines(int language) {
  const bool isRuby = IsRubyLanguage(language);
  const std::string base = isRuby ? "RUNIT::TestCase" : "TestCase";
  if (option::TreatChildAsSuperClass) return "\n\t\t\t" + base + " () +";
  return std::string(isRuby ? " //  " : " //  extends ") + base;
}

// The name as a part of another one.
void AddMethod(std::vector<std::string>& methods, std::string name) {
  std::erase_if(name, [](char c) { return !IsPartOfName(c); });
  if (!name.empty() && std::ranges::find(methods, name) == methods.end()) methods.push_back(name);
}

std::string FillIn(std::string_view language, const TestSubject& subject, bool withRunner) {
  std::string text, perMethod;
  const auto add = [&](std::string& to, std::string_view line) { to.append(line).append("\n"); };
  const auto flush = [&] {
    for (const std::string& method : subject.methods) text += ReplaceAll(perMethod, "%t", method);
    perMethod.clear();
  };
  for (const std::string& line : ShippedLines("test_programs.txt", language)) {
    const char mark = line[0];
    const std::string_view rest = std::string_view(line).substr(1);
    if (mark == '*' || mark == '+') {
      add(perMethod, rest);
      continue;
    }
    flush();
    if ((mark == '!' && !withRunner) || (mark == '?' && subject.module.empty())) continue;
    add(text, mark == '!' || mark == '?' ? rest : std::string_view(line));
  }
  flush();
  text = ReplaceAll(ReplaceAll(text, "%n", subject.name), "%f", subject.stem);
  return ReplaceAll(text, "%m", subject.module);
}

TestSubject SubjectOf(const Document& document, const Node* selected) {
  const bool isRuby = IsRubyLanguage(document.language), isPython = IsPythonLanguage(document.language);
  TestSubject subject{selected->rec.name, selected->rec.name, GetDocumentBaseName(document), {}};
  if (!IsClassNode(selected)) {
    if (isRuby) subject.name = WithFirst(subject.name, UpperCase);
    AddMethod(subject.methods, selected->rec.name);
    return subject;
  }
  if (isRuby && UpperCase(subject.name) != subject.name) subject.stem = WithFirst(subject.stem, LowerCase);
  for (const Node* child = selected->FirstChild(); child; child = child->NextSibling()) {
    const bool isMain = !isRuby && !isPython && child->rec.name == "main";
    if (IsFuncOrVirtualNode(child) && !isMain && !IsPartOrTextNode(child)) AddMethod(subject.methods, child->rec.name);
  }
  return subject;
}

void GenTestProgram(Command& command) {
  Document& document = FocusedDocument();
  const NodeRef selected = document.tree.Selected();
  const int language = document.language;
  TestSubject subject;
  if (command.variant == "ask") {
    const auto name = AskForText(Say("テストするクラス設定", "Class to test"));
    if (!name || !selected) return;
    subject = {*name, IsRubyLanguage(language) ? WithFirst(*name, LowerCase) : *name, {}, {""}};
  } else {
    subject = SubjectOf(document, selected);
  }
  const std::string_view name = IsRubyLanguage(language) ? "ruby" : IsPythonLanguage(language) ? "python" : "java";
  const TreeEdit edit(document, Reason::Inserting);
  const std::vector<Node*> nodes =
      InsertTabbedText(selected->Parent() ? Place::After : Place::LastChild, selected,
                       ReplaceAll(FillIn(name, subject, command.ctrl || command.shift), "%b", BaseLines(language)));
  SetExpanded(selected, selected->HasChildren());
  for (Node* node : nodes) FoldSubtree(node, true);
}
const CommandEntry genTestProgram{"GenTestProgram", GenTestProgram};

}  // namespace
