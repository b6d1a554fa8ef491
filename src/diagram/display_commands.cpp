// What a user can change about the diagram in the window.
#include "base/at_start.h"
#include "diagram/display.h"
#include "outline/document.h"
#include "platform/browser.h"
#include "platform/canvas.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

template <bool DiagramDisplay::*choice>
void Toggle(Command&) {
  Display().*choice = !(Display().*choice);
  RedrawDiagram();
  UpdateWindowTitle();
}
const CommandEntry toggleTrunksOnly{"ToggleTrunksOnly", Toggle<&DiagramDisplay::trunksOnly>},
    toggleDataFigures{"ToggleDataFigures", Toggle<&DiagramDisplay::withoutDataFigures>},
    toggleRedraws{"ToggleAutoRedraw", Toggle<&DiagramDisplay::redraws>},
    toggleFit{"ToggleFitToWindow", Toggle<&DiagramDisplay::fitsWindow>};

// As large as it is shown, or a fifth or a tenth of that.
void CopyDiagram(Command& command) {
  auto* canvas = Find<Canvas>("ScrollBox1");
  if (!canvas) return;
  MainDocument().tree.Select(MainDocument().tree.Root());
  DrawDiagramNow();
  canvas->CopyToClipboard(command.variant.empty() ? 1 : std::stoi(command.variant));
}
const CommandEntry copyDiagram{"CopyDiagram", CopyDiagram};

void RefreshDiagram(Command&) {
  if (!Settings.inTreeViewMode) DrawDiagramNow();  // also where it is drawn on request alone
  if (TabPage* pane = ActiveWebPage()) pane->browser->Reload();
}
const CommandEntry refreshDiagram{"RefreshDiagram", RefreshDiagram};

void CaptionToggles(const MenuItem&) {
  const DiagramDisplay& display = Display();
  const auto caption = [](const char* item, bool on, std::string_view japanese, std::string_view english) {
    CaptionItem(item, Say(japanese, english) + (on ? " OFF" : " ON"));
  };
  caption("SparseDisp1", display.trunksOnly, "省略表示", "Sparse Disp");
  caption("SparseDisp2", display.withoutDataFigures, "省略表示2", "Sparse Disp2");
  caption("ToggleAutoRedraw", !display.redraws, "描画抑制(&I)", "&Inhibit Redraw");
}

const MenuRuleEntry captionToggles{"PopupMenu2", CaptionToggles};

void OfferFitting(const MenuItem&) {
  ShowItem("DisplayInWindow", !Settings.inTreeViewMode);
  CheckItem("DisplayInWindow", Display().fitsWindow);
}
const MenuRuleEntry offerFitting{"Disp", OfferFitting};

// Many options change how it looks.
const AtStart followsCommands{[] { AfterEachCommand([](const Command&) { RedrawDiagram(); }); }};

}  // namespace
