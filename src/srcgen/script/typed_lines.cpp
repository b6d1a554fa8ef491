#include "srcgen/script/typed_lines.h"

#include <algorithm>

#include "base/text.h"
#include "outline/text_scan.h"

namespace {

constexpr size_t npos = std::string_view::npos;

size_t FindTopLevel(char token, std::string_view text) {
  for (TopLevelScan scan(text, kHTML); scan.Next();) {
    if (*scan == token) return scan.At();
  }
  return npos;
}

std::string NodeText(std::string_view title, std::string_view text) {
  std::string line(TrimRight(title));
  text = TrimLeft(text);
  return text.empty() ? line : line.append(" // ").append(text);
}
std::string Field(std::string_view name, std::string_view value) {
  return std::string(TrimRight(name)).append(" //  ").append(TrimLeft(value));
}

TextPair SplitAtTopLevel(char token, std::string_view text) {
  const size_t at = FindTopLevel(token, text);
  return at == npos ? TextPair{text, {}, false} : TextPair{text.substr(0, at), TrimLeft(text.substr(at + 1)), true};
}

void Offer(TypedLine& typed, std::string_view text) {
  if (text = Trim(text); !text.empty()) typed.entries.emplace_back(text);
}

}  // namespace

// --- Pages and data files

namespace {

TypedLine ConvertAttribute(std::string_view line, const TypedPlace& place) {
  if (place.inAttList) {
    const TextPair words = SplitAtTopLevel(' ', line);
    return {NodeText(words.before, words.after)};
  }
  constexpr std::string_view kElement = "<!element ";
  if (StartsWithNoCase(line, kElement)) {
    std::string_view rest = Trim(line.substr(kElement.size()));
    if (rest.ends_with('>')) rest = TrimRight(rest.substr(0, rest.size() - 1));
    const TextPair words = SplitAtTopLevel(' ', rest);
    return {NodeText(words.before, words.after)};
  }
  const TextPair sides = SplitAtTopLevel('=', line);
  return {sides.found ? Field(sides.before, sides.after) : std::string(line)};
}

// Where the tag ends: at its ">", else at the "[" that opens a list of declarations.
size_t EndOfTag(std::string_view tag) {
  char quote = 0;
  for (size_t i = 0; i < tag.size(); ++i) {
    if (quote) {
      if (tag[i] == quote) quote = 0;
    } else if (tag[i] == '"' || tag[i] == '\'') {
      quote = tag[i];
    } else if (tag[i] == '>') {
      return i;
    }
  }
  const size_t list = tag.find('[');
  const bool isSection = list != npos && list > 0 && tag[list - 1] == '!';
  return isSection && list + 1 != tag.size() ? tag.size() : std::min(list, tag.size());
}

}  // namespace

TypedLine ConvertMarkupLine(std::string_view line, const TypedPlace& place) {
  if (place.isLeaf) return ConvertAttribute(line, place);
  line = Trim(line);
  if (!line.starts_with('<')) {
    return {line.empty() || line.starts_with("_text ") ? std::string(line) : "_text %% " + std::string(line)};
  }
  TypedLine typed;
  line.remove_prefix(1);
  const size_t end = EndOfTag(line);
  const std::string_view content = end < line.size() ? line.substr(end + 1) : std::string_view();
  Offer(typed, content.substr(0, content.rfind("</")));
  line = TrimRight(line.substr(0, end));

  const bool isClosed = line.size() > 1 && line.ends_with('/') && FindTopLevel(' ', line) != npos;  // "<br class=x />"
  if (isClosed) line = TrimRight(line.substr(0, line.size() - 1));
  const TextPair words = SplitAtTopLevel(' ', line);
  const std::string title = std::string(words.before) + (isClosed ? "/" : "");
  if (FindTopLevel('=', line) != npos) {
    typed.text = title;
    Offer(typed, words.after);
  } else if (EqualsNoCase(words.before, "!attlist")) {
    const TextPair rest = SplitAtTopLevel(' ', words.after);
    typed.text = NodeText(title, rest.before);
    Offer(typed, rest.after);
  } else {
    typed.text = NodeText(title, words.after);
  }
  return typed;
}

// --- Worlds

namespace {

// Their values are numbers or texts, one line after the other.
constexpr std::string_view kRawFields =
    " color coordindex crosssection height length orientation point scale spine string vector ";

// "A.x TO B.y" sets an event from another one.
bool ConvertRoute(std::string_view rest, TypedLine& typed) {
  const size_t to = FindNoCase(rest, " to ");
  if (to == npos) return false;
  typed.text = std::string(Trim(rest.substr(to + 4))).append(" = ").append(Trim(rest.substr(0, to)));
  typed.kind = nkOut;
  return true;
}

// "field SFColor c 1 0 0": type, name and value.
std::string ConvertInterface(std::string_view word, std::string_view rest) {
  const TextPair type = SplitAt(rest, " ");
  if (!type.found) return std::string(rest).append(" // ").append(word).append(" ");
  const TextPair name = SplitAt(TrimLeft(type.after), " ");
  std::string text = std::string(name.before).append(" // ").append(word).append(" ").append(type.before);
  return name.found ? text.append("  ").append(TrimLeft(name.after)) : text;
}

TypedLine ConvertField(std::string_view word, std::string_view rest, const TypedPlace& place) {
  TypedLine typed;
  if (word == "field" || word == "eventIn" || word == "eventOut") {
    typed.isArgument = word == "field" && place.parentHead.starts_with("PROTO");
    typed.text = ConvertInterface(word, rest);
  } else if (EqualsNoCase(word, "appearance") || EqualsNoCase(word, "geometry")) {
    typed.kind = nkFunc;
    typed.text = NodeText(rest, word);
  } else if (StartsWithNoCase(rest, "IS ")) {
    typed.text = std::string(word).append(" = ").append(TrimLeft(rest.substr(3)));
  } else if (!EqualsNoCase(word, "ROUTE")) {
    typed.text = Field(word, CollapseSpaces(rest));
  } else if (!ConvertRoute(rest, typed)) {
    typed.text = NodeText("ROUTE", rest);
  }
  return typed;
}

// The last blank that stands between two words, not in a list or around a "=".
size_t LastBreak(std::string_view text) {
  for (size_t at = text.rfind(' '); at != npos && at > 0; at = text.rfind(' ', at - 1)) {
    const bool isInList = text[at - 1] == ',' || text[at - 1] == '=' || text.substr(at + 1).starts_with('=');
    if (!isInList) return at;
  }
  return npos;
}

TypedLine ConvertSceneNode(std::string_view line, std::string_view word, std::string_view rest) {
  TypedLine typed;
  const auto isStartOf = [&](std::string_view name) { return name.starts_with(word); };
  if (EqualsNoCase(word, "DEF")) {
    const TextPair parts = SplitAt(rest, " ");
    typed.text =
        parts.found ? NodeText(TrimLeft(parts.after), "DEF " + std::string(parts.before)) : NodeText(rest, word);
  } else if (EqualsNoCase(word, "ROUTE")) {
    if (!ConvertRoute(rest, typed)) typed.text = NodeText("ROUTE", rest);
  } else if (EqualsNoCase(word, "url")) {
    const std::string start = LowerCase(rest);
    const bool isScript = start == "\"javascript:" || start == "\"vrmlscript:";
    typed.text = isScript ? "script" : NodeText(word, rest);
  } else if (EqualsNoCase(word, "USE")) {
    typed.text = NodeText("USE", rest);
  } else if (isStartOf("children")) {
    typed.text = "children";
  } else if (isStartOf("javascript") || isStartOf("\"javascript")) {
    typed.text = "javascript";
  } else {
    if (rest.starts_with("DEF ") || rest.starts_with("USE ")) {
      if (const size_t at = LastBreak(line); at != npos)
        word = TrimRight(line.substr(0, at)), rest = line.substr(at + 1);
    }
    typed.text = NodeText(rest, word);
  }
  return typed;
}

}  // namespace

TypedLine ConvertVrmlLine(std::string_view line, const TypedPlace& place) {
  line = TrimLeft(line);
  const std::string parent = LowerCase(place.parentName);
  const bool isRaw = parent == "color" ? place.parentName == "color" : HasWord(kRawFields, parent);
  if (isRaw) return {"_note // " + std::string(line)};

  while (line.size() > 1 && (line[0] == '[' || line[0] == '{')) line = TrimLeft(line.substr(1));
  const size_t brace = line.find('{'), bracket = line.find('['), block = std::min(brace, bracket);
  std::string_view inside;
  if (block != npos && line.ends_with(block == bracket ? ']' : '}')) {
    inside = line.substr(block + 1, line.size() - block - 2);
  }
  const bool hadBlock = block != npos && !place.isLeaf;
  if (hadBlock) line = TrimRight(line.substr(0, block));

  const size_t split = std::min(line.find(' '), line.find('['));
  TypedLine typed;
  if (split != npos) {
    const std::string_view word = line.substr(0, split), rest = Trim(line.substr(split));
    typed = place.isLeaf ? ConvertField(word, rest, place) : ConvertSceneNode(line, word, rest);
  } else {
    const bool isScript = !place.isLeaf && (line.starts_with("javascript") || line.starts_with("\"javascript"));
    typed.text = isScript ? "javascript" : std::string(line);
  }
  typed.opensBlock = hadBlock;
  Offer(typed, inside);
  return typed;
}
