#include "diagram/diagram_file.h"

#include <algorithm>

#include "base/at_start.h"
#include "base/paths.h"
#include "base/text.h"
#include "diagram/display.h"
#include "diagram/spread.h"
#include "diagram/svg_text.h"
#include "document/higher_folders.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "platform/window.h"
#include "platform/zip_file.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/tool_paths.h"

namespace {

// As wide as the page that shows it, and as high as the window has room for a diagram.
ScreenSize AreaOfFiles() {
  const Control* pages = FindControl("ComAndSrcTabPanel");
  const auto* window = Find<Window>("Viewer");
  if (!pages || !window) return {800, 600};
  const Control* area = FindControl("ScrollBox1");
  const int height = area && area->Visible() ? area->Bounds().height : window->ClientHeight() / 2;
  const Rect shown = pages->Bounds();
  return {shown.width > 0 ? shown.width : window->ClientWidth(), std::max(height, shown.height)};
}

// A style sheet that stands before everything else is no part of what the outline shows.
const Node* LeadingStyleSheet(const Node* top) {
  const Node* first = top->FirstChild();
  const bool leads = !top->Parent() && first && first->NextSibling() && first->rec.name == "_part";
  return leads && Contains(GetNodeHeadText(first), ".css") ? first : nullptr;
}

bool HasCompiledApplet(const Document& document) {
  if (!FileExists(ChangeExtension(document.fileName, ".class"))) return false;
  return IsJavaLanguage(document.language) ||
         (IsWebLanguage(document.language) && FileExists(GetHtmlFileName(document.fileName)));
}

// An outline of a picture is generated to that name itself, and so is the drawing that stands below a row.
std::string BesideDrawings(const Document& document, const std::string& name) {
  const auto isWritten = [&](const Node* node) {
    return IsPartNode(node) && node->HasChildren() && ResolveBeside(document, GetNodeHeadText(node)) == name;
  };
  const bool isTaken = name == GetSrcFileName(document) || FindBelow(document.tree.Root(), isWritten);
  return isTaken ? std::string(WithoutExtension(name)) + "_0.svg" : name;
}

std::string FileNameFor(const Node* top) {
  const Document& document = DocumentOf(top);
  const std::string name(WithoutExtension(document.fileName));
  if (top->Parent()) return name + "_" + std::to_string(top->Owner().IndexOf(top)) + ".svg";
  return BesideDrawings(document, name + ".svg");
}

std::string FileNameOfSelection(const Node* selected) {
  const Document& document = DocumentOf(selected);
  const std::string head = IsPartNode(selected) ? GetNodeHeadText(selected) : "";
  if (BaseNameOf(head).empty() || IsUrl(head)) return FileNameFor(document.tree.Root());
  return BesideDrawings(document, ChangeExtension(ResolveBeside(document, head), ".svg"));
}

// False after a message.
bool CheckDiagramSize(const DiagramRange& range) {
  if (FitsDiagram(range)) return true;
  const std::string most = std::to_string(kMaxDiagramNodes - 1);
  ShowBilingualMessage("ノード数が最大値 " + most + " を超えました", "Number of nodes exceeded " + most);
  return false;
}

std::optional<DiagramFile> Write(const DiagramRange& range, const std::string& name, const Node* selected,
                                 DiagramFileOptions options) {
  static bool labelSide = true;  // goes on from file to file
  if (!CheckDiagramSize(range)) return std::nullopt;
  const ScreenSize area = AreaOfFiles();
  const Scene scene = DrawForFile(range, {.colours = CurrentColours(true),
                                          .forFile = true,
                                          .width = area.width,
                                          .height = area.height,
                                          .textWidth = FileTextWidth,
                                          .selected = selected,
                                          .embedded = options.embedded ? range.first : nullptr,
                                          .labelSide = labelSide,
                                          .trunksOnly = Display().trunksOnly,
                                          .withoutDataFigures = Display().withoutDataFigures,
                                          .isCompiledApplet = HasCompiledApplet(DocumentOf(range.first))});
  if (scene.trunkCount == 0 && range.first->Parent()) return std::nullopt;
  labelSide = scene.labelSide;

  const std::string text = ReplaceAll(SvgText(scene), "\n", "\r\n");
  const Document& document = DocumentOf(range.first);
  const auto write = [&](const std::string& file, std::string_view bytes) {
    return options.isWanted ? WriteGenerated(document, file, bytes) : WriteBesideForeign(document, file, bytes);
  };
  if (!write(name, text)) return std::nullopt;
  if (options.isWanted && option::CompressSVGFileForSVG) {
    const auto packed = ZipOf(std::string(FileNameOf(name)), text);
    if (!packed || !write(ChangeExtension(name, ".svgz"), *packed)) return std::nullopt;
  }
  if (scene.width > 0) return DiagramFile{name, scene.width, scene.height - scene.shift};
  return DiagramFile{name, std::max(scene.maxX + 15, 400), std::max(scene.maxY - scene.minY, 20) + 25};
}

}  // namespace

std::optional<DiagramFile> WriteDiagramFile(Node* top, DiagramFileOptions options) {
  return Write({top, top->LastDescendant(), LeadingStyleSheet(top)}, FileNameFor(top), top->Owner().Selected(),
               options);
}

DiagramRange RangeAroundSelection(Node* selected) {
  Node* marked = DocumentOf(selected).marked;
  if (!marked) marked = selected;
  const bool markedFirst = selected->Owner().IsBefore(marked, selected);
  Node* first = markedFirst ? marked : selected;
  return {first, (markedFirst ? selected : marked)->LastDescendant(), LeadingStyleSheet(first)};
}

// The selected node, or from the marked to the selected one; the mark has served then.
static std::optional<DiagramFile> WriteSelectionDiagram(Node* selected, DiagramFileOptions options = {}) {
  auto file = Write(RangeAroundSelection(selected), FileNameOfSelection(selected), selected, options);
  if (file) SetMark(DocumentOf(selected), nullptr);
  return file;
}

// Commands that show the outline's diagram as a file.
namespace {

void ShowInViewer(const std::string& file) {
  if (option::UseInnerBrowser && Higher().showInPage("WebPanel", file)) return;
  constexpr std::string_view kViewer = "ViewerForJavaScript";
  HasTool(kViewer) ? StartTool(kViewer, file) : OpenWithDesktop(file);
}

// The whole outline, or with DrawOnRequest what is selected.
void ShowSvgDiagram(Command&) {
  const BusyCursor busy;
  Tree& tree = MainDocument().tree;
  if (!option::DrawOnRequest) tree.Select(tree.Root());
  const DiagramFileOptions options{.isWanted = true};
  const auto file =
      option::DrawOnRequest ? WriteSelectionDiagram(tree.Selected(), options) : WriteDiagramFile(tree.Root(), options);
  if (file) ShowInViewer(file->name);
}
const CommandEntry showSvgDiagram{"ShowSvgDiagram", ShowSvgDiagram};

// A node without anything below it is seen in its surroundings.
void ShowInSecondPage(bool whole) {
  const auto* chart = Find<CheckBox>("ShowChartCheckBox");
  if (!chart || !chart->Checked()) return;
  const BusyCursor busy;
  Node* node = MainDocument().tree.Selected();
  if (!node->HasChildren() && node->Parent()) node = node->Parent();
  const auto file = WriteSelectionDiagram(whole ? MainDocument().tree.Root() : node);
  if (file) Higher().showInPage("Web2Panel", file->name);
}
const AtStart showsDiagrams{[] { Higher().showDiagram = ShowInSecondPage; }};

void ShowWholeDiagram(Command&) { ShowInSecondPage(true); }
const CommandEntry showWholeDiagram{"ShowWholeDiagram", ShowWholeDiagram};

}  // namespace
