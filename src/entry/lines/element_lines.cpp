// Pages and other markup as the lines that somebody would type: a tag each, the text between them, the lines of
// scripts. An element that holds a text alone is one line, and so is a text with the words that it marks.
#include <algorithm>
#include <set>
#include <utility>

#include "base/html_elements.h"
#include "base/same_source.h"
#include "base/source_tokens.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "base/words.h"
#include "entry/lines/readers.h"

namespace {

// An element that marks words of a text. One in which every blank counts stands by itself.
bool IsInText(std::string_view element) {
  return IsHtmlElement(element, HtmlTrait::Inline) && !IsHtmlElement(element, HtmlTrait::Verbatim);
}

// A start tag that ends open elements without a word, as far as those that hold them.
struct ImpliedEnd {
  std::string_view begun, ended, holders;
};
constexpr ImpliedEnd kImpliedEnds[] = {
    {" li ", " li p ", " ol ul menu "},
    {" dd dt ", " dd dt p ", " dl "},
    {" option ", " option ", " select datalist optgroup "},
    {" optgroup ", " option optgroup ", " select "},
    {" td th ", " td th p ", " tr table "},
    {" tr ", " caption colgroup td th tr p ", " tbody tfoot thead table "},
    {" tbody tfoot thead ", " caption colgroup tbody td tfoot th thead tr p ", " table "},
    {" body ", " head ", " html "},
    {" address article aside blockquote center details dir div dl fieldset figcaption figure footer form "
     "h1 h2 h3 h4 h5 h6 header hr main menu nav ol p pre section table ul ",
     " p ", " "},
    {},
};
const ImpliedEnd& RuleOf(std::string_view begun) {
  return *std::ranges::find_if(
      kImpliedEnds, [&](const ImpliedEnd& rule) { return rule.begun.empty() || HasWord(rule.begun, begun); });
}

class ElementReader {
 public:
  ElementReader(std::string_view source, int language, bool isTyped)
      : source_(source), language_(language), isTyped_(isTyped), isXml_(IsXmlLanguage(language) || language == kDTD) {}

  std::string MissingEnds() {
    Run();
    std::string ends;
    for (const std::string& name : open_) ends.insert(0, "</" + name + ">");
    return ends;
  }
  std::vector<SourceLine> Run() {
    if (isXml_) FindMarkedWords();
    for (size_t at = SkipBlanks(0); at < source_.size(); at = SkipBlanks(at)) {
      const size_t text = EndOfText(at, open_.empty() ? "" : open_.back(), false, isTyped_);
      if (text > at) Add(at, text);
      at = text > at ? text : TakeTag(ReadTag(at));
    }
    return std::move(lines_);
  }

 private:
  struct Tag {
    size_t begin = 0, end = 0;
    std::string_view text = {};
    std::string name = "";  // empty for comments, declarations and code
    bool isEnd = false;     // "</p>"
    bool isWhole = true;    // no end tag belongs to it
  };

  size_t SkipBlanks(size_t at) const { return std::min(source_.find_first_not_of(" \t\r\n", at), source_.size()); }
  bool BreaksBetween(size_t from, size_t to) const { return Contains(source_.substr(from, to - from), "\n"); }

  // A tag begins here, and not just the second half of "a < b", or an address, "<bob@example.org>".
  bool IsTag(size_t at) const {
    const std::string_view rest = source_.substr(at, 3);
    if (!rest.starts_with('<') || rest.size() < 2) return false;
    const char c = rest[1] == '/' && rest.size() > 2 ? rest[2] : rest[1];
    if (Contains("!?%", {&c, 1})) return true;
    const bool isName = c == ':' || (IsPartOfName(c) && !IsDigit(c));
    const size_t end = source_.find_first_of(" \t\r\n</>@", at + 2);
    return isName && (end == npos || (source_[end] != '@' && source_.substr(end - 1, 3) != "://"));
  }
  size_t EndOfTag(size_t start) const {
    const std::string_view rest = source_.substr(start);
    if (IsPhpLanguage(language_) && rest.starts_with("<?")) return EndOfPhp(source_, start);
    for (const auto& [opening, closing] :
         {std::pair("<!--", "-->"), std::pair("<![CDATA[", "]]>"), std::pair("<?", "?>"), std::pair("<%", "%>")}) {
      if (rest.starts_with(opening))
        return source_.size() - SplitAt(rest.substr(std::string_view(opening).size()), closing).after.size();
    }
    const std::string_view signs = rest.starts_with("<!") ? ">[]" : ">";
    int lists = 0;  // "<!DOCTYPE a [ <!ENTITY b "c"> ]>"
    size_t at = start;
    while ((at = FindInTag(tags_, signs, at + 1)) < source_.size() && (source_[at] != '>' || lists > 0))
      lists += (source_[at] == '[') - (source_[at] == ']');
    return std::min(at + 1, source_.size());
  }
  Tag ReadTag(size_t start) const {
    Tag tag{.begin = start, .end = EndOfTag(start)};
    const std::string_view text = tag.text = source_.substr(start, tag.end - start);
    if (Contains("?%!", text.substr(1, 1))) return tag;
    tag.isEnd = text.starts_with("</");
    const size_t name = tag.isEnd ? 2 : 1;
    tag.name = text.substr(name, text.find_first_of(" \t\r\n/>", name) - name);
    if (!isXml_) tag.name = LowerCase(tag.name);
    tag.isWhole = !tag.isEnd && (text.ends_with("/>") || (!isXml_ && IsHtmlElement(tag.name, HtmlTrait::Empty)));
    return tag;
  }

  // --- Texts

  // What an element of a data file is for, the whole file tells: one that holds words beside elements anywhere holds a
  // text, and what stands beside words marks some of them.
  void FindMarkedWords() {
    if (language_ == kSVG || Contains(source_, "<svg")) holdsWords_ = {"text", "textPath", "tspan"};
    struct Open {
      std::string name;
      std::vector<std::string> inner = {};  // elements that may mark some of them
      bool hasWords = false;
    };
    std::vector<Open> open(1);
    for (size_t at = 0; at < source_.size();) {
      const bool isTag = IsTag(at);
      const Tag tag = isTag ? ReadTag(at) : Tag{.end = std::min(source_.find('<', at + 1), source_.size())};
      if (tag.isEnd && open.size() > 1) open.pop_back();
      Open& around = open.back();
      if (!isTag && !Trim(source_.substr(at, tag.end - at)).empty()) around.hasWords = true;
      if (!tag.isEnd && !tag.name.empty()) around.inner.push_back(tag.name);
      if (around.hasWords && !around.inner.empty() && open.size() > 1) {
        holdsWords_.insert(around.name);
        marksWords_.insert(around.inner.begin(), around.inner.end());
        around.inner.clear();
      }
      if (!tag.isEnd && !tag.isWhole) open.push_back({tag.name});
      at = tag.end;
    }
  }
  // "<b>one</b><i>two</i>": on lines of their own a blank would stand between them.
  bool PartsWords(const Tag& tag, const std::string& holder) const {
    return !isXml_ || IsInText(tag.name) || marksWords_.contains(tag.name) || holdsWords_.contains(holder);
  }

  bool IsInline(const Tag& tag) const {
    const bool isSection = isXml_ && tag.text.starts_with("<![CDATA[");  // a text, letter by letter
    if (tag.name.empty()) return !Contains(tag.text, "\n") && (isSection || tag.text[1] != '!');
    return isXml_ || IsInText(tag.name);
  }

  // The place behind the text that begins here, with the elements that mark some of it; the place itself where none
  // does. Elements without a text beside them are lines of their own. Whoever types a text ends it with its line.
  size_t EndOfText(size_t start, const std::string& holder, bool hasText = false, bool endsWithLine = false) {
    constexpr size_t kDeepest = 50;  // elements around words of a text
    std::vector<Tag> open;           // whose ends are still to come
    size_t at = start, end = start;  // behind what is sure to belong to it
    const auto stop = [&] {
      for (const Tag& tag : open) blocks_.insert(tag.begin);
      return hasText ? end : start;
    };
    for (size_t next = SkipBlanks(at); next < source_.size(); next = SkipBlanks(at)) {
      if (endsWithLine && at > start && open.empty() && BreaksBetween(at, next)) return stop();
      if (IsTag(next)) {
        if (isXml_ && open.empty() && hasText && BreaksBetween(at, next)) return end;
        const Tag tag = ReadTag(next);
        const bool isNext = open.empty() && at > start && !tag.isEnd, parts = isNext && PartsWords(tag, holder);
        if (isXml_ && isNext && !hasText && !parts) return start;
        if (!MarksText(tag, open) || open.size() > kDeepest) return stop();
        const bool writesText = HasWord(" <?= <%= <![ ", tag.text.substr(0, 3));  // "<?= $a ?>", "<![CDATA[a]]>"
        hasText = hasText || (parts && next == at) || (open.empty() && writesText);
        at = tag.end;
      } else {
        hasText = hasText || open.empty();
        at = std::min(source_.find('<', next + 1), source_.size());
        if (endsWithLine && open.empty()) at = std::min(at, source_.find('\n', next));
      }
      if (open.empty()) end = at;
    }
    if (!open.empty() && !isTyped_) return stop();
    return hasText ? source_.size() : start;
  }
  // False: the tag belongs to no element that a text could go on with.
  bool MarksText(const Tag& tag, std::vector<Tag>& open) const {
    if (!IsInline(tag) || blocks_.contains(tag.begin)) return false;
    if (tag.isEnd) {
      if (open.empty() || open.back().name != tag.name) return false;
      if (isXml_ && BreaksBetween(open.back().begin, tag.end)) return false;
      open.pop_back();
    } else if (!tag.isWhole) {
      open.push_back(tag);
    }
    return true;
  }

  // Behind an element of a data file that holds words over several lines, each in its place; 0 for any other.
  size_t EndOfLaidOut(const Tag& tag) const {
    size_t at = tag.end;
    bool isInner = false;  // within an element that marks some words
    for (;;) {
      const size_t next = source_.find('<', at);
      if (next == npos || (isInner && BreaksBetween(at, next))) return 0;
      const Tag inner = ReadTag(next);
      const bool isSection = inner.text.starts_with("<![CDATA[");
      if (!isSection && (inner.name.empty() || Contains(inner.text, "\n"))) return 0;
      if (inner.isEnd && inner.name == tag.name && !isInner) {
        const std::string_view text = source_.substr(tag.end, next - tag.end);
        return Contains(text, "\n") && !IsProse(tag, text) ? inner.end : 0;
      }
      const std::string_view between = source_.substr(at, next - at);
      const bool beginsLine = Trim(between).empty() && (at == tag.end || Contains(between, "\n"));
      if (!isSection && !inner.isEnd && (isInner || beginsLine)) return 0;
      isInner = !isSection && !inner.isEnd && !inner.isWhole;
      at = inner.end;
    }
  }
  // Lines that all stand as far in as those of an element: a paragraph, whose blanks say nothing.
  bool IsProse(const Tag& tag, std::string_view text) const {
    const size_t depth = tag.begin - (source_.rfind('\n', tag.begin) + 1);
    std::vector<std::string> lines = Split(text, "\n");
    if (lines.size() > 1 && Trim(lines.back()).empty()) lines.pop_back();
    const size_t indent = lines.size() > 1 ? lines[1].find_first_not_of(" \t") : 0;
    const auto isNext = [&](const std::string& line) { return line.find_first_not_of(" \t") == indent; };
    const bool isAligned = indent != npos && std::all_of(lines.begin() + 1, lines.end(), isNext);
    const bool isBeside = !Trim(lines[0]).empty() && indent == 0;  // and all else at the margin
    return isAligned && !Contains(text, "<") && !IsListing(tag.name) &&
           (indent > depth || isBeside || lines.size() < 3);
  }

  // The place behind "<p>text</p>", whose text begins beside its tag; 0 for any other element.
  size_t EndOfLeaf(const Tag& tag) {
    size_t end = SkipBlanks(tag.end);
    const bool isInline = !isXml_ && IsInText(tag.name);  // a line break in it is a blank that a page shows
    if (end < source_.size() && BreaksBetween(tag.end, end) && !isInline) return 0;
    end = EndOfText(end, tag.name, isInline);
    const size_t next = SkipBlanks(end);
    if (next == source_.size()) return isTyped_ && end > tag.end ? next : 0;
    const Tag close = ReadTag(next);
    if (close.isEnd && close.name == tag.name) return close.end;
    if (isXml_ || !IsHtmlElement(tag.name, HtmlTrait::OpenEnd)) return 0;
    if (close.isEnd) return std::ranges::count(open_, close.name) ? end : 0;
    return HasWord(RuleOf(close.name).ended, tag.name) && !HoldsBlocks(tag.name, next) ? end : 0;
  }

  // The blanks that all lines of a text begin with, but for the end of a comment.
  size_t IndentOf(size_t begin, size_t end) const {
    const bool isComment = source_.substr(begin).starts_with("<!--");
    const size_t first = isComment ? SkipBlanks(begin + 4) : begin;
    size_t indent = first - (source_.rfind('\n', first) + 1);
    for (size_t at = first; (at = source_.find('\n', at)) < end;) {
      const size_t line = ++at;
      at = std::min(source_.find_first_not_of(" \t\r", at), end);
      if (at < end && source_[at] != '\n' && source_.substr(at, 3) != "-->") indent = std::min(indent, at - line);
    }
    return indent;
  }

  // A text in the lines that somebody gave it, and each tag in one. No page shows the blanks before its lines.
  std::string InLines(size_t begin, size_t end) const {
    const bool keepsBlanks = isXml_ || source_.substr(begin).starts_with("<!--");
    const size_t indent = keepsBlanks && BreaksBetween(begin, end) ? IndentOf(begin, end) : 0;
    std::string lines;
    size_t tag = begin;  // the end of the last one
    for (size_t at = begin; at < end; ++at) {
      if (at >= tag && IsTag(at) && source_[at + 1] != '!') tag = std::max(tag, EndOfTag(at));
      if (source_[at] != '\n') {
        lines += source_[at];
        continue;
      }
      const bool isText = keepsBlanks && at >= tag;
      lines.resize(isText ? lines.find_last_not_of(" \t\r") + 1 : TrimRight(lines).size());
      lines += at < tag ? ' ' : '\n';
      at = isText ? std::min(at + indent, source_.find_first_not_of(" \t\r", at + 1) - 1) : SkipBlanks(at) - 1;
    }
    return lines;
  }

  SourceLine& Add(size_t begin, size_t end) {
    end = begin + TrimRight(source_.substr(begin, end - begin)).size();
    return lines_.emplace_back(SourceLine{InLines(begin, end), begin, end, int(open_.size())});
  }
  size_t Keep(size_t begin, size_t end) {
    SourceLine& line = Add(begin, end);
    line.text = source_.substr(begin, line.end - begin);
    line.isKept = true;
    return end;
  }

  // --- Elements

  // "xml:space" holds for the elements below, too.
  bool KeepsBlanks(const Tag& tag) {
    if (open_.size() < preserved_) preserved_ = npos;
    if (Contains(tag.text, "xml:space=\"preserve\"")) preserved_ = std::min(preserved_, open_.size() + 1);
    return preserved_ != npos;
  }

  size_t TakeTag(const Tag& tag) {
    if (tag.isEnd) return Close(tag);
    if (tag.name.empty() && !tag.text.starts_with("<!")) return TakeCode(tag);
    const bool holdsMore = tag.name.empty() && !tag.text.starts_with("<!--") && Contains(tag.text, "[");
    if (holdsMore) return Keep(tag.begin, tag.end);  // declarations
    if (!isXml_) EndBefore(tag.name, tag.begin);
    if (tag.isWhole) return Add(tag.begin, tag.end), tag.end;
    if (isXml_ ? tag.name == "xsl:text" : IsHtmlElement(tag.name, HtmlTrait::Verbatim)) {
      const size_t close = FindEndTag(source_, tag.name, tag.end);
      const size_t end = close == source_.size() ? close : EndOfTag(close);
      Keep(tag.begin, end);
      lines_.back().isKept = close == source_.size();
      if (lines_.back().isKept) open_.push_back(tag.name);
      return end;
    }
    const bool keepsBlanks = isXml_ && KeepsBlanks(tag);
    const bool isScript = !isXml_ && HasWord(" script style ", tag.name);
    const bool isFilled = isScript && !source_.substr(SkipBlanks(tag.end)).starts_with("</");
    const size_t laidOut = isXml_ && !isTyped_ ? EndOfLaidOut(tag) : 0;
    if (const size_t end = laidOut > 0 || isFilled ? laidOut : EndOfLeaf(tag)) {
      SourceLine& line = Add(tag.begin, end);
      if (keepsBlanks || laidOut > 0)
        line.text = InLines(tag.begin, tag.end) + std::string(source_.substr(tag.end, end - tag.end));
      return end;
    }
    Add(tag.begin, tag.end).opensBlock = true;
    open_.push_back(tag.name);
    return isScript ? TakeScript(tag) : tag.end;
  }

  // "<p>one <ul>...</ul> two</p>": whoever wrote that end wanted all of it to be one paragraph.
  bool HoldsBlocks(std::string_view name, size_t at) const {
    if (name != "p") return false;
    const size_t end = FindNoCase(source_, "</p>", at);
    return end < source_.size() && end < FindNoCase(source_, "<p>", at) && end < FindNoCase(source_, "<p ", at);
  }
  // "<li>" ends the one before it.
  void EndBefore(std::string_view name, size_t start) {
    const ImpliedEnd& rule = RuleOf(name);
    size_t left = open_.size();
    for (size_t at = open_.size(); at > 0 && !HasWord(rule.holders, open_[at - 1]); --at) {
      if (HasWord(rule.ended, open_[at - 1]) && (name == "p" || !HoldsBlocks(open_[at - 1], start)))
        left = at - 1;
      else if (!IsInText(open_[at - 1]))
        break;
    }
    open_.resize(left);
  }

  size_t Close(const Tag& tag) {
    const auto found = std::find(open_.rbegin(), open_.rend(), tag.name);
    if (found == open_.rend()) {
      Keep(tag.begin, tag.end);  // it ends nothing here
      if (isTyped_ && open_.empty()) lines_.back().level = -1, lines_.back().endsBlock = true;
      return tag.end;
    }
    open_.erase(std::prev(found.base()), open_.end());
    Add(tag.begin, tag.end).endsBlock = true;
    return tag.end;
  }

  // --- Code

  size_t TakeScript(const Tag& tag) {
    const size_t end = std::min(FindNoCase(source_, "</" + tag.name, tag.end), source_.size());
    const std::string head = LowerCase(tag.text);
    const bool isBasic = Contains(head, "vbs");
    const size_t type = head.find("type=");
    const bool isData = type != npos && !Contains(head.substr(type), "javascript") &&
                        !Contains(head.substr(type), "module") && !Contains(head.substr(type), "css") && !isBasic;
    const size_t begin = SkipBlanks(tag.end);
    if (begin >= end) return end;
    if (isData) return Keep(begin, end);  // templates, lists
    const std::string_view held = source_.substr(tag.end, end - tag.end);
    const std::string_view code = tag.name == "script" ? CodeOfScript(held) : held;
    const auto first = static_cast<size_t>(code.data() - source_.data());
    AddLines(first, first + code.size(), tag.name == "style" ? kStyleSheet : isBasic ? kVBScript : kJavaScript2);
    return end;
  }

  // "<?php" above its lines, or a line by itself.
  size_t TakeCode(const Tag& tag) {
    const std::string_view text = tag.text;
    const int language = language_ == kAsp ? kVBScript : kPHP2;
    const bool isCode = language_ == kAsp ? text.starts_with("<%") : IsPhpLanguage(language_) && text.starts_with("<?");
    const size_t word = HoldsWord(LowerCase(text.substr(0, 6)), "<?php") ? 5 : 2;  // but not "<?phpp"
    const bool hasLines = Contains(text, "\n") || (isTyped_ && Trim(text.substr(word)).empty());
    if (!isCode || !hasLines) return Add(tag.begin, tag.end), tag.end;
    const bool isClosed = text.size() > word + 1 && (text.ends_with("?>") || text.ends_with("%>"));
    const size_t begin = tag.begin + word, end = tag.end - (isClosed ? 2 : 0);
    // A block that goes on behind "?>" is none that rows could say.
    const std::vector<std::string> code = TokensOf(source_.substr(begin, end - begin), language).code;
    const bool goesOn = isClosed && (Contains(OpenBrackets(code), "{") || !MatchesBrackets(code));
    if (goesOn || text.starts_with("<?=")) return Keep(tag.begin, tag.end);  // nor is a value
    Add(tag.begin, begin).opensBlock = true;
    open_.emplace_back(text.substr(0, 2));
    AddLines(begin, end, language);
    open_.pop_back();
    if (isClosed) Add(end, tag.end).endsBlock = true;
    return tag.end;
  }

  void AddLines(size_t begin, size_t end, int language) {
    for (SourceLine& line : SplitIntoLines(source_.substr(begin, end - begin), language, isTyped_)) {
      line.begin += begin;
      line.end += begin;
      line.level += int(open_.size());
      line.language = language;
      lines_.push_back(std::move(line));
    }
  }

  const std::string_view source_;
  const TagText tags_ = source_;
  const int language_;
  const bool isTyped_, isXml_;
  std::vector<std::string> open_;                  // elements
  size_t preserved_ = npos;                        // how many are open around those whose blanks count
  std::set<size_t> blocks_;                        // start tags of elements that hold more than a text
  std::set<std::string> holdsWords_, marksWords_;  // names of elements
  std::vector<SourceLine> lines_;
};

}  // namespace

const LineSplitter SplitElements = SplitBy<ElementReader>;

std::string MissingEndTags(std::string_view source, int language) {
  return ElementReader(source, language, false).MissingEnds();
}
