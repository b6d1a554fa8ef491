#include "outline/styles.h"

#include <algorithm>

#include "base/encoding.h"
#include "base/text.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/setting_nodes.h"
#include "platform/files.h"
#include "settings/own_files.h"
#include "settings/settings.h"

namespace {

constexpr std::string_view kCommentedOut = "_note () // commented out";

struct ColourRow {
  std::string_view key;   // in the scheme
  std::string_view node;  // in the document, where it wins
  std::string PageColours::*colour;
};
constexpr ColourRow kColours[] = {
    {"Main", "_maincolor", &PageColours::main},
    {"MainFont", "_mainfontcolor", &PageColours::mainFont},
    {"Sub", "_subcolor", &PageColours::sub},
    {"SubFont", "_subfontcolor", &PageColours::subFont},
    {"Balance", "_balancecolor", &PageColours::balance},
    {"BalanceFont", "_balancefontcolor", &PageColours::balanceFont},
    {"Accent", "_accentcolor", &PageColours::accent},
    {"AccentFont", "_accentfontcolor", &PageColours::accentFont},
    {"Link", "_linkcolor", &PageColours::link},
    {"Visited", "_visitedcolor", &PageColours::visited},
    {"Background", "_backgroundcolor", &PageColours::background},
};

size_t Depth(std::string_view line) { return std::min(line.find_first_not_of(" \t"), line.size()); }

// The lines of a style without what is commented out in it.
std::vector<std::string_view> ActiveLines(const Style& style) {
  std::vector<std::string_view> lines;
  size_t hidden = std::string_view::npos;  // deeper lines than this are
  for (const std::string& line : style.lines) {
    const size_t depth = Depth(line);
    if (depth > hidden && hidden != std::string_view::npos) continue;
    hidden = Contains(line, kCommentedOut) ? depth : std::string_view::npos;
    if (hidden == std::string_view::npos) lines.push_back(line);
  }
  return lines;
}

const Style* FindStyle(const std::vector<Style>& styles, std::string_view name) {
  for (const Style& style : styles) {
    if (style.name == name) return &style;
  }
  return nullptr;
}

// What the document's node says; a document without one gets it, as its first behind those that have to lead.
std::string ReadOrAddSetting(Document& document, std::string_view name, std::string_view missing, bool addNode) {
  if (const Node* node = FindSettingNode(document.tree, name)) return GetNodeHeadText(node);
  if (addNode && !missing.empty()) {
    Node* first = document.tree.Root()->FirstChild();
    const bool leads = IsToNode(first) || NodeNamed{"_comment"}(first);
    CreateNode(leads ? Place::After : Place::FirstChild, leads ? first : document.tree.Root(),
               std::string(name) + " ()", missing);
    document.SetModified();
  }
  return std::string(missing);
}

ItemNumberLevel ParseLevel(std::string_view line) {
  line = TrimLeft(line);
  ItemNumberLevel level;
  const TextPair title = SplitAt(line, " ()");
  if (title.found) level.prefix = ReplaceAll(title.before, "\\t", "\t");
  const TextPair parts = SplitAt(line, kHeadBodySeparator);
  level.underline = SplitAt(parts.before, " // ").after;
  std::string body = DecodeLineBreaks(parts.after);
  if (body.size() >= 2 && body.front() == '"' && body.back() == '"') {
    body = body.substr(1, body.size() - 2);
    if (const TextPair both = SplitAt(body, "\" \""); both.found) {
      level.bodyPrefix = both.after;
      body = std::string(both.before);
    }
  }
  level.titlePrefix = std::move(body);
  return level;
}

}  // namespace

std::vector<Style> ReadStyles(std::string_view fileName) { return ReadStylesOfFile(TemplatePath(fileName)); }

std::vector<Style> ReadStylesOfFile(const std::string& path) {
  std::vector<Style> styles;
  const std::optional<std::string> bytes = ReadFile(path);
  if (!bytes) return styles;
  bool commentedOut = true;  // until the first style
  for (const std::string& line : Lines(TextFromFile(*bytes))) {
    if (!line.starts_with('\t')) continue;
    if (Contains(line, "\t\t")) {
      if (!commentedOut) styles.back().lines.push_back(line.substr(1));
      continue;
    }
    commentedOut = Contains(line, kCommentedOut);
    if (commentedOut) continue;
    const size_t body = std::min(line.find(kHeadBodySeparator), line.size());
    styles.push_back({
        .name = std::string(TrimLeft(SplitAt(line, " ()").before)),
        .suffix = line.substr(body),
        .line = line.substr(1),
    });
  }
  return styles;
}

const std::string* FindColour(const PageColours& colours, std::string_view name) {
  const auto isNamed = [&](const ColourRow& row) { return EqualsNoCase(row.key, name); };
  const auto row = std::ranges::find_if(kColours, isNamed);
  return row == std::end(kColours) ? nullptr : &(colours.*row->colour);
}

void ReadColorScheme(Document& document, std::string_view missing) {
  document.settings.colourScheme = ReadOrAddSetting(document, "_color", missing, true);
  LoadColours(document, missing);
}

void LoadColours(Document& document, std::string_view missing) {
  const Node* setting = FindSettingNode(document.tree, "_color");
  const std::string name = setting ? GetNodeHeadText(setting) : std::string(missing);
  const std::vector<Style> schemes = ReadStyles("Colors.pat");
  const Style* scheme = FindStyle(schemes, name);
  if (!scheme && document.colours.main.empty()) {  // an unknown one changes nothing
    scheme = FindStyle(schemes, missing);
    if (!scheme && !schemes.empty()) scheme = &schemes.front();  // the default has another name now
    if (!scheme) document.colours.background.clear();            // alone it would hide the text
  }
  if (scheme) {
    document.colours = {};
    for (const std::string_view line : ActiveLines(*scheme)) {
      const TextPair entry = SplitAt(line, " (out)");
      for (const ColourRow& row : kColours) {
        if (entry.found && TrimLeft(entry.before) == row.key) {
          document.colours.*row.colour = TrimLeft(SplitAt(entry.after, " // ").after);
        }
      }
    }
  }
  for (const Node* node = document.tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    for (const ColourRow& row : kColours) {
      if (node->rec.name == row.node) document.colours.*row.colour = GetNodeHeadText(node);
    }
  }
}

std::vector<ItemNumberLevel> ReadItemNumberSetting(Document& document, bool addNode) {
  document.settings.itemNumberStyle = ReadOrAddSetting(document, "_itemnumber", Settings.currentItemNumberDef, addNode);
  std::vector<ItemNumberLevel> levels;
  const std::vector<Style> styles = ReadStyles("ItemNumber.pat");
  if (const Style* style = FindStyle(styles, document.settings.itemNumberStyle)) {
    for (const std::string_view line : ActiveLines(*style)) {
      if (levels.size() < kMaxLevels) levels.push_back(ParseLevel(line));
    }
  }
  return levels;
}

std::vector<std::string> ReadLevelNames(std::string_view name) {
  std::vector<std::string> names;
  const std::vector<Style> styles = ReadStyles("Level.pat");
  if (const Style* style = FindStyle(styles, name)) {
    for (const std::string& line : style->lines) {
      if (names.size() < kMaxLevels) names.emplace_back(SplitAt(TrimLeft(line), " ()").before);
    }
  }
  return names;
}
