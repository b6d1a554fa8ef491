// Commands that show the outline's diagram as a file.
#include "base/at_start.h"
#include "diagram/diagram_file.h"
#include "document/openers.h"
#include "outline/document.h"
#include "platform/process.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/tool_paths.h"

namespace {

void ShowInViewer(const std::string& file) {
  if (option::UseInnerBrowser && Openers().showInPage("WebPanel", file)) return;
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
  if (file) Openers().showInPage("Web2Panel", file->name);
}
const AtStart showsDiagrams{[] { Openers().showDiagram = ShowInSecondPage; }};

void ShowWholeDiagram(Command&) { ShowInSecondPage(true); }
const CommandEntry showWholeDiagram{"ShowWholeDiagram", ShowWholeDiagram};

}  // namespace
