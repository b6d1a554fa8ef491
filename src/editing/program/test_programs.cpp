// Skeletons of unit tests for a class or function: a "_tprog" node with the part that becomes the test's source.
#include <algorithm>
#include <cctype>

#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/node_kinds.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/prompts.h"

namespace {

struct TestSubject {
  std::string name;    // of the class
  std::string stem;    // of the file
  std::string module;  // that holds it; empty when only a name was typed
  std::vector<std::string> methods;
};

// "%n" is the class, "%f" the file's stem, "%m" the module. A line that begins with "*" is there for each method,
// "%t", with the lines "+" below it; one that begins with "!" only when a runner was asked for, one with "?" only for
// a module.
constexpr std::string_view kRuby = R"(_tprog ()
	_part () // test%f.rb
		require () // 'runit/testcase'
		require () // 'runit/cui/testrunner'
?		require_relative () // '%m'
		Test%n () +%b
*			test_%t ()
+				assert_fail () // 'untested'
!		if () // $0 == __FILE__
!			if () // ARGV.size == 0
!				suite (out) //   Test%n.suite
!			else ()
!				suite (out) //   RUNIT::TestSuite.new
!				foreach ()
!					testmethod (in) &
!					ARGV (in) &
!					suite.add_test () // Test%n.new(testmethod)
		RUNIT::CUI::TestRunner.run () // Test%n.suite
)";
constexpr std::string_view kPythonTest = R"(_tprog ()
	_part () // %fTest.py
		from () // OmPyUnit.UnitTestCase import UnitTestCase
		from () // OmPyUnit import TestRunner
?		import () // %m
		%nTest () +
			UnitTestCase () +
*			test_%t ()
+				self (in) &
+				self.fail () // "untested"
		TestRunner.run () // '%nTest'
)";
constexpr std::string_view kJavaTest = R"(_tprog ()
	_part () // %fTest.java
		import () // junit.framework.*
		%nTest () + $%b
			main () / $ // void
				args (in) & // String[]
				junit.textui.TestRunner.run () // %nTest.class
			%nTest () $
				name (in) & // String
				super () // name
*			test%t () $ // void
+				fail () // "untested"
)";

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

std::string FillIn(std::string_view pattern, const TestSubject& subject, bool withRunner) {
  std::string text, perMethod;
  const auto add = [&](std::string& to, std::string_view line) { to.append(line).append("\n"); };
  const auto flush = [&] {
    for (const std::string& method : subject.methods) text += ReplaceAll(perMethod, "%t", method);
    perMethod.clear();
  };
  for (const std::string& line : Lines(pattern)) {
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
  const std::string_view pattern = IsRubyLanguage(language)     ? kRuby
                                   : IsPythonLanguage(language) ? kPythonTest
                                                                : kJavaTest;
  const TreeEdit edit(document, Reason::Inserting);
  const std::vector<Node*> nodes =
      InsertTabbedText(selected->Parent() ? Place::After : Place::LastChild, selected,
                       FillIn(ReplaceAll(pattern, "%b", BaseLines(language)), subject, command.ctrl || command.shift));
  selected->expanded = selected->HasChildren();
  for (Node* node : nodes) FoldSubtree(node, true);
}
const CommandEntry genTestProgram{"GenTestProgram", GenTestProgram};

}  // namespace
