// Lines of documents that are no programs, and of Lisp: style sheets, pages, worlds.
#include <algorithm>
#include <ranges>

#include "base/language_facts.h"
#include "base/text.h"
#include "entry/parts/line_converter.h"
#include "outline/text_scan.h"

// "h1 { color: red; }" and, within a rule, "color: red".
void LineConverter::ConvertStyleLine() {
  // A selector has no blank behind its colon.
  if (!state.leaf && !Contains(line, "{") && (Contains(line, ": ") || (Contains(line, ":") && line.ends_with(';')))) {
    state.SetKind(nkOut);
  }
  if (state.leaf) {
    if (const size_t end = scan::FindTopLevel(";", line); end != npos) {
      Record(scan::Tail(line, end + 1), nkOut);
      line = scan::Head(line, end);
    }
    const size_t colon = scan::FindTopLevel(":", line);
    if (colon != npos) line = ComposeNodeText(scan::Head(line, colon), scan::Tail(line, colon + 1), language);
  } else if (const size_t open = line.find('{'); open != npos) {
    const std::string rest = scan::Tail(line, open + 1);
    Record(scan::Head(rest, rest.find('}')), nkOut);
    line = scan::Head(line, open);
  }
  line = ConvertCallLine(line);
}

// What stands behind a tag on its line, in its element and behind that: "<b>a</b> and b".
static void RecordContent(LineConverter& c) {
  const bool isSection = c.line.starts_with("![");  // "![CDATA[x]]>"
  size_t end = isSection ? npos : PosOutsideQuotes(">", c.line);
  if (end == npos && !isSection) end = c.line.find('>');
  if (end == npos) end = c.line.find('[', isSection ? 2 : 0);
  if (end == npos) return;
  const std::string_view inside = std::string_view(c.line).substr(end + 1);
  const size_t close = inside.rfind(isSection ? "]]>" : "</");
  const std::string content(Trim(inside.substr(0, close)));
  const size_t last = close == npos || isSection ? npos : inside.find('>', close);
  if (const std::string_view behind = last == npos ? "" : Trim(inside.substr(last + 1)); !behind.empty())
    c.Record("_text %% " + std::string(behind), nkFunc);
  if (!content.empty()) c.Record(content.starts_with('<') ? content : "_text %% " + content, nkFunc);
  c.line = scan::Head(c.line, end);
  if (!scan::DropEnd(c.line, "/") && StartsWithNoCase(c.line, "?xml")) scan::DropEnd(c.line, "?");
}

static void RecordAttributes(LineConverter& c, std::string_view text) {
  for (const std::string_view attribute : scan::ItemsFromEnd(text, " ")) {
    const TextPair parts = SplitAt(attribute, "=");
    std::string value(parts.after);
    if (value.size() > 1 && value.front() == '\'' && value.back() == '\'' && !Contains(value, "\""))
      value.front() = value.back() = '"';
    c.Record(parts.found ? ComposeNodeText(parts.before, value, c.language) : std::string(attribute), nkOut);
  }
}

static std::string ConvertTag(LineConverter& c) {
  const size_t blank = scan::FindTopLevel(" ", c.line);
  const std::string name = scan::Head(c.line, blank), rest = scan::Tail(c.line, blank);
  if (Contains(rest, "=")) return RecordAttributes(c, rest), name;
  const size_t word = EqualsNoCase(name, "!attlist") ? rest.find(' ') : npos;
  const std::string attribute = scan::Tail(rest, word);
  c.Record(DividedAt(attribute, attribute.find(' ')), nkOut);
  return WithText(name, rest.substr(0, word));
}

// "<a href="x">Home</a>", "href="x"", or text.
void LineConverter::ConvertMarkupLine() {
  const bool isElement = state.leaf && !context.inAttributeList && StartsWithNoCase(line, "<!element ");
  const size_t equals = scan::FindTopLevel("=", line);
  if (isElement) line = scan::Tail(scan::Head(line, line.size() - line.ends_with('>')), 10);
  if (isElement || (state.leaf && context.inAttributeList)) {
    line = DividedAt(line, scan::FindTopLevel(" ", line));
  } else if (state.leaf) {
    if (equals != npos) line = ComposeNodeText(scan::Head(line, equals), scan::Tail(line, equals + 1), language);
  } else if (line.starts_with('<')) {
    line.erase(0, 1);
    RecordContent(*this);
    line = ConvertTag(*this);
  } else if (!line.starts_with("_text ")) {
    line = "_text %% " + line;
    return;
  }
  line = ConvertCallLine(line);
}

// "radius 1 loop TRUE" holds two fields: a name follows a value.
static std::vector<std::string> SplitFields(std::string_view text) {
  constexpr std::string_view kValues = " TRUE FALSE IS USE DEF ";
  std::vector<std::string> fields;
  for (const std::string& word : Split(CollapseSpaces(text), " ")) {
    const std::string field = fields.empty() ? "" : fields.back();
    const bool isName = (word[0] >= 'a' && word[0] <= 'z') || (word[0] >= 'A' && word[0] <= 'Z');
    const bool isValue = !isName || HasWord(kValues, word) || field.ends_with(" IS");
    const bool isInterface = HasWord(kWordsOfFields, field.substr(0, field.find(' ')));
    const bool isWhole = !isInterface && !isValue && Contains(field, " ");
    if (field.empty() || HasWord(kWordsOfFields, word) || isWhole) fields.emplace_back();
    fields.back() = Joined(fields.back(), word);
  }
  return fields;
}

// Data wherever it is typed: "translation 0 2 0", "radius IS r", "field SFFloat r 1".
static bool IsWorldField(std::string_view line) {
  const TextPair parts = SplitAt(line, " ");
  if (!parts.found || Contains(line, "{") || parts.before == "url") return false;
  if (HasWord(kWordsOfFields, parts.before)) return true;
  const std::string_view value = TrimLeft(parts.after);
  return Contains("0123456789-.\"", value.substr(0, 1)) || value.starts_with("TRUE") || value.starts_with("FALSE") ||
         value.starts_with("IS ");
}

static void RecordFields(LineConverter& c, std::string_view text) {
  for (const std::string& field : std::views::reverse(SplitFields(Trim(text)))) c.RecordAsTyped(field, nkOut);
}

// What a field becomes, or a node of the scene.
static std::string ConvertField(LineConverter& c, const std::string& first, const std::string& rest) {
  const std::string word = LowerCase(first), lowered = LowerCase(rest);
  const size_t blank = rest.find(' ');
  const std::string behind = scan::Tail(rest, blank);
  if (word == "route") {
    const size_t to = lowered.find(" to ");
    if (to == npos) return "ROUTE // " + rest;
    c.state.SetKind(nkOut);
    return scan::Tail(rest, to + 4) + " = " + scan::Head(rest, to);
  }
  if (c.state.leaf && HasWord(kWordsOfFields, first)) {
    if (Contains(c.context.parentHead, "PROTO")) c.Set(nsArgument);
    if (blank == npos) return rest + " // " + first;
    const size_t value = behind.find(' ');
    return scan::Head(behind, value) + " // " + first + " " + scan::Head(rest, blank) + "  " +
           scan::Tail(behind, value);
  }
  if (c.state.leaf && (word == "appearance" || word == "geometry")) {
    c.state.leaf = false;
    c.state.direction = nkInOut;
    return rest + " // " + first;
  }
  if (c.state.leaf && lowered.starts_with("is ")) return first + " = " + scan::Tail(rest, 3);
  if (c.state.leaf) return ComposeNodeText(first, CollapseSpaces(rest), c.language);
  if (word == "def") return blank == npos ? rest + " // " + first : behind + " // DEF " + scan::Head(rest, blank);
  if (word == "use") return "USE // " + rest;
  if (word == "url") {
    const bool isScript = lowered.starts_with("\"javascript:") || lowered.starts_with("\"vrmlscript:");
    return isScript ? "script" : first + " // " + rest;
  }
  if (first == "children") return first;
  if (first == "javascript" || first == "\"javascript") return "javascript";
  const size_t name = scan::FindTypeNameSplit(c.line);
  if ((rest.starts_with("DEF ") || rest.starts_with("USE ")) && name != npos)
    return scan::Tail(c.line, name) + " // " + scan::Head(c.line, name);
  return rest + " // " + first;
}

void LineConverter::ConvertWorldLine() {
  constexpr std::string_view kValueLists =
      " color coordindex crosssection height length orientation point scale spine string vector ";
  if (HasWord(kValueLists, LowerCase(context.parentName))) {
    Statement("_note // " + line);
    return;
  }
  while (line.size() > 1 && (line[0] == '[' || line[0] == '{')) line = scan::Tail(line, 1);
  if (!state.leaf && IsWorldField(line)) state.SetKind(nkOut);
  const bool isOutside = line.starts_with("EXTERNPROTO ");
  if (const size_t list = line.find('['), end = FindClosing(line, list);
      (isOutside || line.starts_with("PROTO ")) && end != npos && !state.leaf) {
    const std::string body = scan::Tail(line, end + 1), word = line.substr(0, line.find(' '));
    if (isOutside && !body.empty()) Record("url // " + body, nkFunc);
    if (body.starts_with('{') && body.ends_with('}')) RecordAsTyped(scan::Inside(body, 0));
    RecordFields(*this, scan::Inside(line, list));
    Statement(scan::Tail(scan::Head(line, list), word.size()) + " // " + word);
    return;
  }
  const size_t brace = line.find('{'), bracket = line.find('['), open = std::min(brace, bracket);
  if (open != npos) {
    const std::string_view inside = std::string_view(line).substr(open + 1);
    const bool isClosed = inside.ends_with(open == brace ? '}' : ']');
    const std::string content(Trim(inside.substr(0, inside.size() - isClosed)));
    if (isClosed && open == brace && !state.leaf && content.find_first_of("{[") == npos &&
        !content.starts_with("USE")) {
      RecordFields(*this, content);
    } else if (isClosed) {
      // "Box {}" and "USE b1", but "translation 0 2 0".
      const bool isNode = Contains(content, "{") || (!content.empty() && content[0] >= 'A' && content[0] <= 'Z');
      Record(content, isNode ? nkFunc : nkOut);
    }
    if (!state.leaf) line = scan::Head(line, open);
  }
  const size_t blank = std::min(line.find(' '), line.find('['));
  if (blank != npos) {
    line = ConvertField(*this, scan::Head(line, blank), std::string(Trim(std::string_view(line).substr(blank))));
  } else if (!state.leaf && (line.starts_with("javascript") || line.starts_with("\"javascript"))) {
    line = "javascript";
  }
  line = ConvertCallLine(line);
}

// "name varchar(20)" and "primary key (id)" stand in a table, wherever they are typed.
static bool IsColumn(std::string_view line) {
  constexpr std::string_view kTypes =
      " bigint binary bit blob boolean char character clob date datetime decimal double float int integer money nchar "
      "number numeric nvarchar real serial smallint text time timestamp tinyint varbinary varchar varchar2 ";
  constexpr std::string_view kConstraints = " check constraint foreign primary unique ";
  const std::string lowered = LowerCase(line), word = lowered.substr(0, lowered.find(' '));
  const std::string next = scan::Tail(lowered, word.size());
  return HasWord(kConstraints, word) || HasWord(kTypes, next.substr(0, next.find_first_of(" (")));
}

// "create table t (" opens a table, whose lines are its columns; all other statements are a word and the rest.
void LineConverter::ConvertQueryLine() {
  while (scan::DropEnd(line, ";") || scan::DropEnd(line, ",")) continue;
  const size_t blank = line.find(' ');
  if (StartsWithNoCase(line, "create table ") && !state.leaf) {
    const std::string rest = scan::Tail(line, 13);
    const size_t open = rest.find('('), condition = StartsWithNoCase(rest, "if not exists ") ? 14 : 0;
    const std::string columns = FindClosing(rest, open) == npos ? "" : scan::Inside(rest, open);
    for (const std::string_view column : scan::ItemsFromEnd(columns, ",")) {
      Record(DividedAt(column, column.find(' ')), nkOut);
    }
    line = WithText(scan::Tail(scan::Head(rest, open), condition), scan::Head(rest, condition));
  } else if (blank != npos) {
    if (!state.leaf && IsColumn(line)) state.SetKind(nkOut);
    line = DividedAt(line, blank);
  }
  if (!state.leaf) state.SetKind(nkFunc);
}

// "(defun f (a b)", "(setq x 5)", "(f a)"
void LineConverter::ConvertLispLine() {
  if (!line.starts_with('(')) return;
  const std::string text = scan::Inside(line, 0);
  const size_t blank = text.find(' ');
  const std::string word = text.substr(0, blank), rest = scan::Tail(text, blank);
  if (word == "defun") {
    const size_t open = rest.find('(');
    const std::string name = scan::Head(rest, std::min(open, rest.find(' '))), arguments = scan::Inside(rest, open);
    Statement(name + (arguments.empty() ? "" : " " + arguments));
  } else if (word == "setq") {
    const size_t value = rest.find(' ');
    state.SetKind(nkOut);
    line = value == npos ? rest : scan::Head(rest, value) + " = " + scan::Tail(rest, value);
  } else {
    line = word == "cond" ? "switch" + text.substr(4) : text;
  }
}
