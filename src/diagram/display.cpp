#include "diagram/display.h"

#include <limits>
#include <memory>

#include "base/at_start.h"
#include "diagram/diagram_file.h"
#include "diagram/scene.h"
#include "diagram/spread.h"
#include "outline/document.h"
#include "platform/browser.h"
#include "platform/canvas.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

// --- What a user can change about the diagram in the window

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

void Paint(Painter& painter, const Figure& figure) {
  const auto& at = figure.points;
  const bool filled = figure.style == FigureStyle::Filled;
  switch (figure.kind) {
    case FigureKind::Line:
    case FigureKind::Arrow:
      return painter.Line(at[0], at[1], figure.colour, figure.kind == FigureKind::Arrow);
    case FigureKind::Ellipse:
      return painter.Ellipse(at[0], at[1], figure.colour, filled);
    case FigureKind::Rectangle: {
      const Point end{at[0].x + at[1].x, at[0].y + at[1].y};
      const Point corners[] = {at[0], {end.x, at[0].y}, end, {at[0].x, end.y}};
      return painter.Polygon(corners, figure.colour, filled);
    }
    case FigureKind::Polygon:
      return painter.Polygon({at.data(), figure.pointCount}, figure.colour, filled);
    case FigureKind::Corner:
      return painter.Corner(at[0], at[1], at[2], figure.colour);
    case FigureKind::Text:
      return painter.Text(at[0], figure.text, figure.colour, figure.font);
  }
}

void PaintScene(Painter& painter, const Scene& scene) {
  // Texts last: they are legible above everything.
  for (const bool texts : {false, true}) {
    for (const Figure& figure : scene.figures) {
      if ((figure.kind == FigureKind::Text) == texts) Paint(painter, figure);
    }
  }
}

constexpr int kFixedWidth = 1274, kFixedHeight = 971;
constexpr Colour kInk = 0x333333;

bool drawsSoon = false;

// Dark lines and black names on white.
DrawingColours ForPrint(DrawingColours colours) {
  const DrawingColours before = colours;
  colours = {};
  colours.canvas = 0xFFFFFF;
  colours.trunk = colours.trunkSecond = colours.relation = colours.link = colours.comment = kInk;
  colours.focus = before.focus;
  return colours;
}

// A small arrowhead that points at the node.
void PaintMarker(Painter& painter, Point place, Colour colour) {
  const Point corners[] = {{place.x - 15, place.y}, {place.x - 19, place.y - 2}, {place.x - 19, place.y + 2}};
  painter.Polygon(corners, colour, true);
}

void Draw(Canvas& canvas) {
  Node* selected = MainDocument().tree.Selected();
  Node* shown = selected->HasChildren() || !selected->Parent() ? selected : selected->Parent();
  const DiagramRange range = RangeAroundSelection(shown);
  DrawingColours colours = CurrentColours(false);
  if (option::DisplayForPrint) colours = ForPrint(colours);

  const int width = canvas.VisibleWidth(), height = canvas.VisibleHeight();
  if (!FitsDiagram(range)) {
    return canvas.Show(width, height, colours.canvas, [colours](Painter& painter) {
      painter.Text({20, 30}, Say("ノード数が最大値を超えました", "Too many nodes for a diagram"), colours.font,
                   LabelFont::Normal);
    });
  }
  const DiagramDisplay& display = Display();
  DiagramOptions options{
      .colours = colours,
      .width = width,
      .height = std::numeric_limits<int>::max(),
      .textWidth = [&](std::string_view text, LabelFont font) { return canvas.TextWidth(text, font); },
      .selected = selected,
      .trunksOnly = display.trunksOnly,
      .withoutDataFigures = display.withoutDataFigures};
  if (option::PopDisp1280) {
    options.width = kFixedWidth;
    options.height = kFixedHeight;
  } else if (display.fitsWindow) {
    options.height = height;
  }
  const bool squeezed = option::PopDisp1280 || display.fitsWindow;
  const auto scene = std::make_shared<const Scene>(squeezed ? DrawDiagram(range, options) : DrawSpread(range, options));
  const auto placeOf = [&](const Node* node) {
    const size_t first = node->Owner().IndexOf(range.first), index = node->Owner().IndexOf(node);
    return index >= first && index - first < scene->places.size() ? scene->places[index - first] : Point{-1, -1};
  };
  const Node* marked = MainDocument().marked;
  const Point marker = marked ? placeOf(marked) : placeOf(selected);
  canvas.Show(squeezed ? options.width : scene->width, scene->height, colours.canvas, [=](Painter& painter) {
    PaintScene(painter, *scene);
    if (marker.x >= 0) PaintMarker(painter, marker, colours.focus);
  });
  if (const Point place = placeOf(selected); place.x >= 0) canvas.ScrollTo(place);
}

}  // namespace

DiagramDisplay& Display() {
  static DiagramDisplay display;
  return display;
}

void RedrawDiagram() {
  const Control* canvas = FindControl("ScrollBox1");
  if (drawsSoon || !canvas || !canvas->Visible() || !Display().redraws || option::DrawOnRequest) return;
  drawsSoon = true;
  ui::Post([] {
    drawsSoon = false;
    const Control* shown = FindControl("ScrollBox1");
    if (shown && shown->Visible()) DrawDiagramNow();
  });
}

void DrawDiagramNow() {
  if (auto* canvas = Find<Canvas>("ScrollBox1")) Draw(*canvas);
}
