#include <gtest/gtest.h>

#include "base/text.h"
#include "diagram/diagram.h"
#include "diagram/spread.h"
#include "diagram/svg_text.h"
#include "outline_fixture.h"
#include "settings/settings_store.h"

namespace {

DiagramOptions FileOptions(int height = 600) {
  LoadSettings();
  return {.colours = CurrentColours(true), .forFile = true, .width = 800, .height = height, .textWidth = FileTextWidth};
}

std::string Draw(const TestOutline& outline, int height = 600) {
  const std::string text =
      SvgText(DrawDiagram({outline.Root(), outline.Root()->LastDescendant()}, FileOptions(height)));
  return text.substr(text.find("</defs>") + 8);
}

bool Has(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

}  // namespace

TEST(Diagram, OfOneDatum) {
  const TestOutline outline(kNone, "x (in)", "/work/D.pat");
  EXPECT_EQ(Draw(outline), R"svg(<g transform="translate(0,-0)">
<line x1="400" y1="20" x2="400" y2="60" style="stroke:rgb(153,102,0)"/>
<rect x="398" y="18" width="4" height="4" style="fill:rgb(153,102,0)"/>
<rect x="398" y="58" width="4" height="4" style="fill:rgb(153,102,0)"/>
<ellipse cx="400" cy="40" rx="2" ry="1" style="fill:rgb(51,153,0)"/>
<text x="400" y="16" style="font-size:9pt">D</text>
<ellipse cx="400" cy="40" rx="6" ry="3" style="fill:none;stroke:rgb(51,153,0)"/>
<line x1="370" y1="40" x2="394" y2="40" style="stroke:rgb(51,153,0)" marker-end="url(#Triangle)"/>
<text x="400" y="36" style="font-size:9pt">x</text>
</g>
</svg>
)svg");
}

// Two data that one function shares with itself run beside its column, each in a lane of its own.
TEST(Diagram, PutsLinksWithinAColumnIntoLanes) {
  const TestOutline outline(kNone, "x (in)\ny (in)\nx (out)\ny (out)", "/work/D.pat");
  const std::string drawing = Draw(outline);
  EXPECT_TRUE(Has(drawing, R"(<path class="SamplePath" d="M409,44 S409,40 405,40")")) << drawing;
  EXPECT_TRUE(Has(drawing, R"(<path class="SamplePath" d="M412,96 S412,100 408,100")")) << drawing;
  EXPECT_TRUE(Has(drawing, R"(<line x1="404" y1="100" x2="408" y2="100")")) << drawing;
}

// A datum is followed from function to function wherever a row is about it, and each row says what it does there.
TEST(Diagram, JoinsRowsAboutTheSameDatum) {
  constexpr std::string_view kLink = "marker-end=";
  const auto draw = [](const std::string& row) {
    return Draw(TestOutline(kC, "f ()\n\tmarks (in) &\n\tcount (in) &\n\tg ()\nmain ()\n\t" + row + "\n\tf ()"));
  };
  const auto countLinks = [&](const std::string& text) { return Split(text, kLink).size() - 1; };
  const size_t apart = countLinks(draw("others (out)"));
  for (const std::string row : {"marks (out)", "marks[0] (out)", "*marks (out)", "count = 3, i (out)"}) {
    const std::string drawing = draw(row);
    EXPECT_LT(countLinks(drawing), apart) << row << drawing;
    EXPECT_TRUE(Has(drawing, ">" + row.substr(0, row.find(" (out)")) + "<")) << row << drawing;
  }
}

TEST(Diagram, SqueezesAHighTreeAndNeverToNothing) {
  std::string children = "f ()";
  for (int i = 0; i < 100; ++i) children += "\nf" + std::to_string(i) + " (in)";
  const TestOutline outline(kNone, children, "/work/D.pat");
  EXPECT_TRUE(Has(Draw(outline, 1400), "translate(0,7)"));
  const std::string flat = Draw(outline, 20);
  EXPECT_TRUE(Has(flat, R"(y1="1" x2="400" y2="103")")) << flat.substr(0, 300);
}

TEST(Diagram, DrawsAtMost801Nodes) {
  std::string children;
  for (int i = 0; i < 800; ++i) children += "x" + std::to_string(i) + " (in)\n";
  const TestOutline outline(kC, children);
  Node* root = outline.Root();
  EXPECT_TRUE(FitsDiagram({root, root->LastDescendant()}));
  InsertTabbedText(Place::LastChild, root, "y (in)");
  EXPECT_FALSE(FitsDiagram({root, root->LastDescendant()}));
  EXPECT_TRUE(FitsDiagram({root, root->LastDescendant(), root->FirstChild()}));
}

// A text document puts the names of shared data on its lines where there is room.
TEST(Diagram, GrowsInAFileUntilAllTextsHaveRoom) {
  std::string many;
  for (int i = 0; i < 30; ++i) {
    many += "function" + std::to_string(i) +
            " () // what it does, in some words\n\tlength (out) // int  5\n\tif () // a > b\n";
    many += "\t\tlength (in)\n\t\tfigure.draw () // length\n";
  }
  for (const int language : {int{kC}, int{kText}}) {
    const DiagramOptions options = FileOptions();
    {
      const TestOutline fits(language, "f ()\n\tx (in)");
      EXPECT_EQ(DrawForFile({fits.Root(), fits.Root()->LastDescendant()}, options).width, 0);
    }
    const TestOutline grows(language, many);
    const DiagramRange range{grows.Root(), grows.Root()->LastDescendant()};
    EXPECT_FALSE(TextsHaveRoom(DrawDiagram(range, options), options));
    const Scene scene = DrawForFile(range, options);
    EXPECT_GT(scene.width, options.width);
    EXPECT_TRUE(TextsHaveRoom(scene, options));
  }
  const TestOutline isLong(kC, "f () // " + std::string(200, 'x') + "\n\ta (in)");
  const DiagramRange range{isLong.Root(), isLong.Root()->LastDescendant()};
  EXPECT_TRUE(TextsHaveRoom(DrawForFile(range, FileOptions()), FileOptions()));
}

TEST(Diagram, TakesStaticFunctionsForNoFolders) {
  const TestOutline outline(kC, "a[b[c]]>d () /\n\tx (in)", "/work/D.pat");
  const std::string drawing = Draw(outline), name = ">a[b[c]]&gt;d<";
  EXPECT_TRUE(Has(drawing, name)) << drawing;
  EXPECT_EQ(drawing.find(name), drawing.rfind(name));
  EXPECT_TRUE(Has(drawing, R"(<line x1="266" y1="20" x2="532" y2="45")")) << drawing;
}

// Of siblings, and with a node that stands higher than the one in front.
TEST(Diagram, ShowsAllOfARange) {
  std::string text = "a ()\n\tb ()\n\t\tx (in)\nc ()";
  for (int i = 0; i < 40; ++i) text += "\n\ty" + std::to_string(i) + " (in)";
  const TestOutline outline(kC, text);
  Node* b = outline.Root()->FirstChild()->FirstChild();
  DiagramOptions options = FileOptions();
  options.forFile = false;
  options.height = 100000;
  const DiagramRange range{b, outline.Root()->LastDescendant()};
  for (const Scene& scene : {DrawSpread(range, options), DrawDiagram(range, options)}) {
    for (const Point& place : scene.places) {
      EXPECT_GT(place.y, 0);
      EXPECT_LT(place.y, scene.height);
    }
  }
}
