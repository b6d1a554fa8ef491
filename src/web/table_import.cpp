// Tables of the page that is shown, as nodes: a table, its rows, their cells.
#include <algorithm>

#include "base/html_source.h"
#include "base/html_text.h"
#include "base/text.h"
#include "editing/edit.h"
#include "outline/create_node.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/trust.h"
#include "platform/browser.h"
#include "settings/command.h"
#include "settings/panels.h"

namespace {

// Blanks as a reader sees them.
std::string CellText(std::string_view text) {
  std::string result;
  for (const std::string& line : Split(text, "\n")) {
    std::string words;
    for (const std::string& word : Split(ReplaceAll(line, "\t", " "), " ")) {
      if (!Trim(word).empty()) words.append(words.empty() ? "" : " ").append(Trim(word));
    }
    if (!words.empty()) result.append(result.empty() ? "" : "\n").append(words);
  }
  return result;
}

void AddTables(Node* place, const std::vector<HtmlElement>& elements) {
  std::vector<Node*> nodes(elements.size());  // of the tables and rows
  for (size_t i = 0; i < elements.size(); ++i) {
    const std::string& name = elements[i].name;
    const auto around = [&](std::string_view wanted) -> Node* {
      int index = elements[i].parent;
      while (index >= 0 && elements[static_cast<size_t>(index)].name != wanted) {
        if (elements[static_cast<size_t>(index)].name == "table") return nullptr;  // a cell belongs to its own table
        index = elements[static_cast<size_t>(index)].parent;
      }
      return index < 0 ? nullptr : nodes[static_cast<size_t>(index)];
    };
    if (name == "table") {
      nodes[i] = CreateNode(Place::LastChild, place, "table ()");
    } else if (name == "tr") {
      if (Node* table = around("table")) nodes[i] = CreateNode(Place::LastChild, table, "tr ()");
    } else if (name == "td" || name == "th") {
      if (Node* row = around("tr")) {
        NoteWordsTakenIn(DocumentOf(place), elements[i].text);
        CreateNode(Place::LastChild, row, "td ()",
                   std::string(kHeadBodySeparator) +
                       OutsideText(ReplaceAll(ReplaceAll(EscapeMarkup(CellText(elements[i].text)), ">", "&gt;"), "[[",
                                              "[&#91;")));
      }
    }
  }
}

void ExtractTablesFromWeb(Command&) {
  const TabPage* pane = ActiveWebPage() ? ActiveWebPage() : &WebPanel();
  if (pane->url.empty()) return;
  // The page answers when it has time; the node may have gone by then.
  pane->browser->ReadSource([place = NodeRef(MainDocument().tree.Selected())](const std::string& source) {
    if (!place) return;
    Document& document = DocumentOf(place);
    const std::vector<HtmlElement> elements = ReadElements(source);
    if (std::ranges::find(elements, "table", &HtmlElement::name) == elements.end()) return;
    const TreeEdit edit(document, Reason::Inserting);
    AddTables(place, elements);
    document.tree.ExpandAll(place);
  });
}
const CommandEntry extractTablesFromWeb{"ExtractTablesFromWeb", ExtractTablesFromWeb};

}  // namespace
