#include "outline/outline_text.h"

#include <algorithm>

#include "base/text.h"
#include "outline/description.h"
#include "outline/label.h"
#include "outline/next_line.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/title.h"

namespace {

constexpr auto npos = std::string_view::npos;
constexpr std::string_view kRootTitle = "root ()";

struct OutlineLine {
  int depth = 0;
  std::string title, text;
};

class LineReader {
 public:
  explicit LineReader(std::string_view text) : rest_(text) {}

  bool Next(OutlineLine& line) {
    if (rest_.empty()) return false;
    const size_t end = rest_.find('\n');
    std::string_view content = rest_.substr(0, end);
    rest_ = end == npos ? std::string_view() : rest_.substr(end + 1);

    const size_t tabs = std::min(content.find_first_not_of('\t'), content.size());
    line.depth = static_cast<int>(tabs);
    content.remove_prefix(tabs);
    // Titles have blanks there for tabs: a separator that shows then counts here, too.
    const size_t blank = std::min(content.find_first_not_of(" \t"), content.size());
    const bool hidesTab = content.substr(0, blank).find('\t') != npos;
    NodeLine parts = SplitOutlineLine(hidesTab ? std::string(blank, ' ').append(content.substr(blank)) : content);
    line.title = std::move(parts.title);
    line.text = std::move(parts.text);
    return true;
  }

 private:
  std::string_view rest_;
};

void AppendInOneLine(std::string& line, std::string_view part, std::string_view lineBreak) {
  const auto isBreak = [](char c) { return c == '\n' || c == '\r'; };
  for (;;) {
    const auto at = static_cast<size_t>(std::find_if(part.begin(), part.end(), isBreak) - part.begin());
    line.append(part.substr(0, at));
    if (at == part.size()) return;
    line.append(lineBreak);
    part.remove_prefix(at + (part.substr(at, 2) == "\r\n" ? 2 : 1));
  }
}

size_t LengthOfSlashedName(std::string_view line) {
  const size_t length = LengthOfName(std::string("_").append(line));
  return length - (length > 0);
}

}  // namespace

NodeLine SplitOutlineLine(std::string_view line) {
  // A blank stands before the mark of a text without a title: "// abc ()" is a name, a line of Python.
  const bool isSlashes = line.starts_with("//");
  const size_t name = isSlashes ? LengthOfSlashedName(line) : LengthOfName(line);
  NodeLine parts = SplitNodeLine(line.substr(name));
  parts.title.insert(0, line.substr(0, name));
  return parts;
}

void ParseTreeFile(Tree& tree, std::string_view text) {
  LineReader reader(text);
  OutlineLine line;
  Node* root = tree.Root();
  root->title = kRootTitle;
  Node* current = root;
  int depth = 0;
  for (bool first = true; reader.Next(line); first = false) {
    if (first && line.depth == 0 && (line.title.starts_with(kRootTitle) || Trim(line.title) == "root")) {
      root->text = std::move(line.text);
      continue;
    }
    if (line.depth == 0 && Trim(line.title).empty() && line.text.empty()) continue;

    Place place = Place::After;
    if (line.depth == 0) {
      current = root;  // beside the root there is no place
    } else if (line.depth > depth) {
      place = Place::LastChild;
    } else {
      for (int up = depth - line.depth; up > 0 && current != root; --up) current = current->Parent();
    }
    current = tree.Insert(place, current, std::move(line.title));
    current->text = std::move(line.text);
    depth = line.depth;
  }
}

std::vector<Node*> InsertTabbedText(Place place, Node* anchor, std::string_view text) {
  struct Level {
    int depth;
    Node* node;  // null: the place of insertion
  };
  std::vector<Level> open;
  std::vector<Node*> top;

  LineReader reader(text);
  OutlineLine line;
  while (reader.Next(line)) {
    if (Trim(line.title).empty() && line.text.empty()) continue;

    while (!open.empty() && open.back().depth >= line.depth) open.pop_back();
    if (line.depth == 0 && line.title.starts_with(kRootTitle)) {
      // Only an empty document takes over the notes of another one.
      if (anchor == anchor->Owner().Root() && !line.text.empty() && anchor->text.empty() && !anchor->HasChildren()) {
        SetNodeText(anchor, line.text);
        DetectDocumentLanguage(DocumentOf(anchor));
      }
      open.push_back({line.depth, nullptr});
      continue;
    }
    Node* parent = open.empty() ? nullptr : open.back().node;
    if (!line.title.empty() && !ParseTitle(line.title).hadKind) {
      if (line.text.empty() && IsTextOfCell(line.title, parent ? parent : LinePlace{place, anchor}.Parent())) {
        line = {.depth = line.depth, .title = "td", .text = std::string(kHeadBodySeparator).append(Trim(line.title))};
      }
      // A line from elsewhere ends with words, "Who comes ?", and not with the signs of a row.
      line.title += NodeKindSuffixes[nkFunc];
    }
    Node* node = parent        ? CreateNode(Place::LastChild, parent, line.title, line.text)
                 : top.empty() ? CreateNode(place, anchor, line.title, line.text)
                               : CreateNode(Place::After, top.back(), line.title, line.text);
    if (!parent) top.push_back(node);
    open.push_back({line.depth, node});
  }
  return top;
}

static void AppendLine(std::string& text, std::string_view title, std::string_view attached, int level) {
  text.append(level, '\t');
  // A tab in front would count as a level.
  title.remove_prefix(std::min(title.find_first_not_of('\t'), title.size()));
  // An empty note says something where two blanks stand behind its mark: that there is to be none.
  // The blanks of a line that holds nothing else are that line.
  const bool isLine = title == kVerbatimTitle && attached.size() > kHeadBodySeparator.size(),
             hasText = !attached.empty() && (Trim(attached) != "%%" || attached.ends_with("%%  ") || isLine);
  if (title.empty() && !hasText) title = NodeKindSuffixes[nkFunc];  // who pastes an empty line gets no node
  AppendInOneLine(text, title, " ");
  if (hasText) {
    text += " // ";
    AppendInOneLine(text, attached, kLineMark);
  }
  text += '\n';
}

void AppendNodeLine(std::string& text, const Node* node, int level) {
  // A document is known by the name of its root, whatever the user called it.
  AppendLine(text, node->Parent() ? GetTitleHead(node->title) : kRootTitle, node->text, level);
}

void AppendNodeLine(std::string& text, const NodeLine& line, int level) {
  AppendLine(text, GetTitleHead(line.title), line.text, level);
}

std::string WriteTreeText(const Node* top) {
  std::string text;
  const Node* end = top->NextOutside();
  for (const Node* node = top; node != end; node = node->Next()) AppendNodeLine(text, node, node->Level());
  return text;
}
