// The documentation comment of the selected node, as a text to go on with: its arguments, what it returns and throws.
#include <string>
#include <vector>

#include "base/text.h"
#include "document/revision_header.h"
#include "outline/declarations.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/text_scan.h"
#include "platform/clock.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "srcgen/generator.h"
#include "srcgen/indent.h"
#include "text/panel_edit.h"

namespace {

std::vector<std::string> LinesForClass(const Node* node) {
  const std::string& name = node->rec.name;
  const bool isVowel = name.starts_with('a') || name.starts_with('A');
  return {(isVowel ? "A class representing an " : "A class representing a ") + name,
          "For example:",
          "<pre>",
          "</pre>",
          "",
          "@author   " + Lists.authors.Current(),
          "@version  1.0, " + FormatDate(Now(), "yyyy/m/d")};
}

// "@param     count   how many there are": the texts of all entries begin in the same columns.
std::string Entry(const std::string& title, const Node* node, bool isAligned) {
  const size_t pad = isAligned ? GetPadToIndentStop(TextWidth(title), IndentOf(DocumentOf(node).language)) : 1;
  const std::string start = title + std::string(pad, ' ');
  return start + ExpandLineBreaks(GetNodeBodyText(node), std::string(TextWidth(start), ' '));
}

std::vector<std::string> ReturnedValues(Node* function) {
  GenerationRun run(DocumentOf(function), Target::Panel);
  std::vector<std::string> lines;
  for (Node* node = function; run.generator && node != function->NextOutside(); node = node->Next()) {
    if (KeywordOf(node) != kwReturn) continue;
    lines.push_back("return:    " + run.generator->MakeCondition(run, node) + " " + GetNodeBodyText(node));
  }
  return lines;
}

std::vector<std::string> LinesForFunction(Node* node, bool isAligned) {
  const int language = DocumentOf(node).language;
  const bool isC = IsCOrCppLanguage(language), isJava = IsJavaLanguage(language);
  std::vector<std::string> lines;
  if (!isC && IsConstructorNode(node)) lines.push_back("Constructs the " + node->Parent()->rec.name + ".");
  if (!isC && IsDestructorNode(node)) lines.push_back("Destructs the " + node->Parent()->rec.name + ".");

  bool hasArguments = false;
  for (const Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (!IsDataNode(child) || !(child->rec.signs & (nsArgument | nsSpare))) continue;
    hasArguments = true;
    if (isC || isJava)
      lines.push_back(Entry((isC ? "param:     " : "@param     ") + child->rec.name, child, isAligned));
  }
  if (isJava && !hasArguments) lines.emplace_back("@param     No args are passed");

  const std::string type = FunctionHead(node);
  const bool returns = type != "void" && !(type.empty() && isJava);
  if (isC && returns) {
    for (std::string& line : ReturnedValues(node)) lines.push_back(std::move(line));
  }
  if (isJava) lines.emplace_back(returns ? "@return    " : "@return    No return value");

  for (const Node* child = node->FirstChild(); isJava && child; child = child->NextSibling()) {
    if (IsThrowsClassNode(child)) lines.push_back(Entry("@exception " + child->rec.name, child, true));
  }
  return lines;
}

// The text takes the place of a selection, and else stands behind the last line.
void PutLines(PanelText& panel, const std::vector<std::string>& lines) {
  if (lines.empty()) return;
  const std::string text = Join(lines, "\n") + "\n";
  if (panel.length > 0) return panel.Replace(panel.start, panel.length, text);
  if (!panel.text.empty() && !panel.text.ends_with('\n')) panel.text += '\n';
  panel.text += text;
}

// The header of the document stands before everything else. Its list of contents is open for what is typed next.
void PutFileHeader(PanelText& panel, const Document& document) {
  const std::string header = DecodeLineBreaks(BodyOfText(GetFileInfoHeader(document)));
  constexpr std::string_view kListEnd = "\n</ul>";
  const bool isFirst = panel.length > 0 || panel.text.empty();
  if (isFirst) {
    panel.Replace(panel.start, panel.length, header);
    if (header.ends_with(kListEnd)) panel.PlaceCaret(panel.start - kListEnd.size());
  } else {
    panel.text.insert(0, header + "\n");
    panel.PlaceCaret(option::ToFirstLineOnEditingComment ? 0 : panel.text.size());
  }
}

bool InsertDocumentation(PanelText& panel, Command&) {
  const Document& document = FocusedDocument();
  Node* node = document.tree.Selected();
  if (!node->Parent()) {
    PutFileHeader(panel, document);
    return true;
  }
  const bool isFunction = IsFuncOrVirtualNode(node);
  if (isFunction) {
    PutLines(panel, LinesForFunction(node, panel.length == 0));
  } else if (IsClassNode(node) && IsJavaLanguage(MainDocument().language)) {
    PutLines(panel, LinesForClass(node));
  }
  panel.PlaceCaret(isFunction || option::ToFirstLineOnEditingComment ? 0 : panel.text.size());
  return true;
}
const CommandEntry insertDocumentation{"InsertDocumentation", Edits<InsertDocumentation>};

}  // namespace
