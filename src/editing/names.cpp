// Small commands on single nodes: their names, colours and progress.
#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>
#include <cmath>

#include "base/colour_names.h"
#include "base/japanese.h"
#include "base/letter_case.h"
#include "base/regex.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/search/replace_nodes.h"
#include "editing/search/tree_search.h"
#include "outline/document.h"
#include "outline/navigation.h"
#include "outline/node_kinds.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "settings/command.h"

namespace {

// The first narrow character of each word.
void CapitalizeNodeName(Command&) {
  Node* node = FocusedDocument().tree.Selected();
  if (!node->Parent()) return;
  const std::string_view before = node->rec.name;
  std::string name;
  bool open = true;
  for (size_t at = 0; at < before.size(); at += CharLength(before, at)) {
    const std::string_view letter = before.substr(at, CharLength(before, at));
    name += open ? UpperLatin(letter) : std::string(letter);
    open = letter == " " || letter == "\t" || (open && TextWidth(letter) > 1);
  }
  KeepLinksTo({node});
  SetNodeName(node, name);
  LeadLinksOn();
}
const CommandEntry capitalizeNodeName{"CapitalizeNodeName", CapitalizeNodeName};

void ShowCheckProgress(Command&) {
  const Node* node = FocusedDocument().tree.Selected();
  if (!node->HasChildren() && node->Parent()) node = node->Parent();
  while (IsNoteNode(node)) node = node->Parent();
  const std::string percentage = std::to_string(GetCheckedPercentage(node).value_or(0)) + " %";
  ShowMessageLang("進捗度 " + percentage, "Progress " + percentage);
}
const CommandEntry showCheckProgress{"ShowCheckProgress", ShowCheckProgress};

Colour ColourOf(std::string text) {
  if (text.starts_with('#')) {
    text.erase(0, 1);
    if (text.size() == 3) text = {text[0], text[0], text[1], text[1], text[2], text[2]};
    return static_cast<Colour>(std::strtoul(text.c_str(), nullptr, 16)) & 0xFFFFFF;
  }
  const auto row = std::ranges::find(NamedColours, LowerCase(text), &NamedColour::name);
  return row == std::end(NamedColours) ? 0xFFFFFF : row->colour;
}

// "#0a0", "rgb(0, 9, 0)", "navy" among the words of a value.
bool IsColour(std::string_view word) {
  constexpr std::string_view kOthers =
      " none hidden solid dashed dotted double groove inset outset ridge thin medium thick"
      " top bottom left right center contain cover fixed repeat scroll ";
  const bool isName = std::ranges::all_of(word, [](unsigned char c) { return std::isalpha(c); });
  return word[0] == '#' || word.starts_with("rgb") || word.starts_with("hsl") || (isName && !HasWord(kOthers, word));
}

// Red, green and blue in a scene or its script: "1 0.5 0", "<1.0, 0.5, 0.0>".
void EditChannels(const NodeRef& node) {
  static const Regex kNumber("[0-9.]+");
  std::string value = GetNodeHeadText(node);
  std::array<RegexMatch, 3> channels;
  Colour colour = 0;
  for (size_t at = 0; RegexMatch & channel : channels) {
    channel = kNumber.Find(value, at);
    if (!channel) return;  // "IS shade"
    at = channel.End();
    double share = 0;
    std::from_chars(&value[channel.start], &value[0] + at, share);
    colour = colour << 8 | static_cast<Colour>(std::lround(std::clamp(share, 0.0, 1.0) * 255));
  }
  const std::optional<Colour> chosen = AskColour(colour);
  if (!chosen || !node) return;
  for (size_t i = channels.size(), shift = 0; i-- > 0; shift += 8) {
    std::array<char, 16> text;
    const double share = std::round((*chosen >> shift & 255) / 2.55) / 100;
    const char* const end = std::to_chars(text.begin(), text.end(), share).ptr;
    value.replace(channels[i].start, channels[i].length, std::string_view(text.data(), end));
  }
  SetNodeHead(node, value);
}

// The colour in a node's type, whose other words stay: "1px solid #0a0".
void EditNodeColor(Command&) {
  const NodeRef node = FocusedDocument().tree.Selected();
  const int language = GetNodeLanguage(node);
  if (IsVrmlLanguage(language) || language == kLSL) return EditChannels(node);
  std::string text(TrimLeft(GetNodeHeadText(node)));
  if (text.size() > 2 && text.starts_with('"') && text.ends_with('"')) text = text.substr(1, text.size() - 2);
  if (text.empty()) return;
  static const Regex kWord(R"([^ (]+(\([^)]*\))?)");  // "rgb(0, 9, 0)" is one
  RegexMatch word = kWord.Find(text);
  while (word && word.length < text.size() && !IsColour(word.In(text))) word = kWord.Find(text, word.End());
  const std::optional<Colour> chosen = AskColour(ColourOf(std::string(word ? word.In(text) : "")));
  if (!chosen || !node) return;
  if (!word) word = {(text += " ").size(), 0};
  SetNodeHead(node, text.replace(word.start, word.length, HtmlColour(*chosen)));
}
const CommandEntry editNodeColor{"EditNodeColor", EditNodeColor};

// Names and texts; the heads stay.
void ConvertTreeWidth(Command& command) {
  const auto convert = command.variant == "full" ? ToFullWidth : ToHalfWidth;
  Document& document = FocusedDocument();
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Replacing);
  KeepLinksTo(nodes);
  for (Node *node = nodes.front(), *end = nodes.back()->NextOutside(); node != end;
       node = NextSearched(node, {.styleSheets = true}, end)) {
    const std::string name = node->rec.name, newName = convert(name);
    const std::string body = GetNodeBodyText(node), newBody = ChangeWords(node, body, convert);
    if (newName != name && node->Parent() && !IsOwnRow(node)) SetNodeName(node, newName);
    if (newBody != body) SetNodeBody(node, newBody);
  }
}
const CommandEntry convertTreeWidth{"ConvertTreeWidth", ConvertTreeWidth};

}  // namespace
