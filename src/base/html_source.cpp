#include "base/html_source.h"

#include <gumbo.h>

#include <algorithm>
#include <cctype>
#include <unordered_map>

#include "base/html_elements.h"
#include "base/html_tags.h"
#include "base/html_text.h"
#include "base/regex.h"
#include "base/tag_scan.h"
#include "base/text.h"
#include "base/text_fields.h"

namespace {

// The time that the parser takes grows with the depth of each tag, and a page may open hundreds of thousands without
// closing one. Those that stand too deep become blanks, so that all places stay; empty when there are none.
std::string WithoutDepths(std::string_view source) {
  constexpr size_t kDeepest = 500;
  // They hold nothing, or end where the next one begins.
  const auto isFlat = [](std::string_view name) {
    return name == "a" || IsHtmlElement(name, HtmlTrait::Empty | HtmlTrait::OpenEnd);
  };
  std::vector<std::string> open;
  std::unordered_map<std::string, int> counts;
  std::string result;
  for (size_t at = source.find('<'); at < source.size(); at = source.find('<', at)) {
    if (source.substr(at).starts_with("<!--")) {
      at = source.find("-->", at);
      continue;
    }
    const bool closes = source.substr(at + 1, 1) == "/";
    const size_t start = at + 1 + closes;
    const std::string_view word = source.substr(start, 40);  // not to the end of a page that is full of "<"
    const std::string name = LowerCase(word.substr(0, word.find_first_of(" \t\r\n/>")));
    const bool isTag = !name.empty() && name[0] >= 'a' && name[0] <= 'z';
    size_t end = isTag ? std::min(source.find('>', start), source.size()) : at;
    if (isTag && !isFlat(name)) {
      const bool ends = closes && counts[name] > 0;
      while (ends && open.back() != name) {  // they end with it
        --counts[open.back()];
        open.pop_back();
      }
      const bool isDeep = open.size() > kDeepest + closes;
      if (ends) {
        --counts[name];
        open.pop_back();
      } else if (!closes) {
        ++counts[name];
        open.push_back(name);
      }
      if (isDeep && (!closes || ends)) {
        if (result.empty()) result = source;
        std::fill(result.begin() + static_cast<long>(at),
                  result.begin() + static_cast<long>(std::min(end + 1, source.size())), ' ');
      }
      if (!closes && (name == "script" || name == "style"))
        end = std::min(FindNoCase(source, "</" + name, end), source.size());
    }
    at = isTag ? end : at + 1;
  }
  return result;
}

// The parser knows no templates, whose quotes and ">" would end the tag around them: blanks stand there while it reads.
// Empty when no tag holds any.
std::string WithoutSignsOfTemplates(std::string_view source) {
  constexpr std::string_view kMarks[] = {"<?", "<%", "{%", "{{"};
  std::string result;
  if (std::ranges::none_of(kMarks, [&](std::string_view mark) { return Contains(source, mark); })) return result;
  const TagText tags(source);
  for (size_t at = source.find('<'); at < source.size(); at = source.find('<', at + 1)) {
    if (at + 1 == source.size() || !std::isalpha(static_cast<unsigned char>(source[at + 1]))) continue;
    for (const size_t end = FindInTag(tags, ">", at + 1); ++at < end;) {
      const size_t behind = BehindTemplate(tags, at);
      if (behind == at) continue;
      if (result.empty()) result = source;
      for (; at < behind; ++at) {
        if (Contains("\"'<>", source.substr(at, 1))) result[at] = ' ';
      }
      --at;
    }
  }
  return result;
}

class Reader {
 public:
  explicit Reader(std::string_view page) : page_(page), flat_(WithoutDepths(page)) {
    if (std::string plain = WithoutSignsOfTemplates(flat_.empty() ? page : flat_); !plain.empty()) flat_ = plain;
    const std::string_view source = source_ = flat_.empty() ? page : std::string_view(flat_);
    GumboOptions options = kGumboDefaultOptions;
    options.max_errors = 0;
    output_ = gumbo_parse_with_options(&options, source.data(), source.size());
    Walk();
  }
  ~Reader() { gumbo_destroy_output(&kGumboDefaultOptions, output_); }
  Reader(const Reader&) = delete;

  std::vector<HtmlElement> elements;

 private:
  struct Open {
    const GumboNode* node;
    unsigned next;
    int element;
    bool isPre;  // its line breaks are meant
  };

  // As a reader sees them: blanks and line breaks of the source are one blank.
  static void AppendText(std::string& text, std::string_view more, bool isPre) {
    if (isPre) return void(text += more);
    for (const char c : more) {
      const bool isBlank = c == ' ' || c == '\t' || c == '\n' || c == '\r';
      if (!isBlank) {
        text += c;
      } else if (text.empty() || (text.back() != ' ' && text.back() != '\n')) {
        text += ' ';
      }
    }
  }

  // What an element adds to the text around it: a block its own lines, a cell a word of its own.
  void Join(std::string& text, HtmlElement& done, bool isPre) {
    if (done.name == "script" || done.name == "style" || done.name == "title" || done.name == "template") return;
    const bool isBlock = IsHtmlElement(done.name, HtmlTrait::Block);
    if (done.name == "br" || isBlock) text.resize(text.find_last_not_of(' ') + 1);
    if (done.name == "br") return void(text += '\n');
    if (isBlock && !text.empty() && text.back() != '\n') text += '\n';
    if (done.name == "td" || done.name == "th") AppendText(text, " ", false);
    // Cells hold tables that hold cells: what all of them keep has an end.
    constexpr size_t kMost = 64 << 20;
    const bool isAsked = (done.name == "a" || done.name == "td" || done.name == "th" || IsHeading(done.name)) &&
                         (kept_ += done.text.size()) < kMost;
    if (text.empty() && !isAsked && !done.text.starts_with(' ') && !done.text.starts_with('\n')) {
      text = std::move(done.text);  // not copied from level to level
      if (isBlock && !isPre) text.resize(TrimRight(text).size());
      if (isBlock && !text.empty() && !text.ends_with('\n')) text += '\n';
      return;
    }
    const std::string_view own = isBlock && !isPre ? Trim(done.text) : std::string_view(done.text);
    text += text.empty() || text.ends_with(' ') || text.ends_with('\n')
                ? own.substr(std::min(own.find_first_not_of(' '), own.size()))
                : own;
    if (isBlock && !own.empty() && !text.ends_with('\n')) text += '\n';
    if (!isAsked) done.text = {};
  }
  static bool IsHeading(std::string_view name) {
    return name.size() == 2 && name[0] == 'h' && name[1] >= '1' && name[1] <= '6';
  }

  TextRange RangeOf(const GumboStringPiece& piece) const {
    if (!piece.data || piece.length == 0) return {};
    const auto start = static_cast<size_t>(piece.data - source_.data());
    return {start, start + piece.length};
  }

  int Add(const GumboElement& element, int parent) {
    HtmlElement result;
    result.parent = parent;
    result.open = RangeOf(element.original_tag);
    result.close = RangeOf(element.original_end_tag);
    if (element.tag != GUMBO_TAG_UNKNOWN) {
      result.name = gumbo_normalized_tagname(element.tag);
    } else {
      GumboStringPiece name = element.original_tag;
      gumbo_tag_from_original_text(&name);
      if (name.data) result.name = LowerCase({name.data, name.length});
    }
    for (unsigned i = 0; i < element.attributes.length; ++i) {
      const auto& attribute = *static_cast<const GumboAttribute*>(element.attributes.data[i]);
      const TextRange name = RangeOf(attribute.original_name), value = RangeOf(attribute.original_value);
      const std::string_view written = page_.substr(value.start, value.end - value.start);
      const bool isFilledIn = !flat_.empty() && HoldsTemplate(written);
      result.attributes.push_back({LowerCase(attribute.name),
                                   isFilledIn ? std::string(StripQuotes(written)) : attribute.value,
                                   {name.start, value.IsEmpty() ? name.end : value.end},
                                   value});
    }
    elements.push_back(std::move(result));
    return static_cast<int>(elements.size()) - 1;
  }

  // Pages can nest deeper than a stack of calls may.
  void Walk() {
    std::vector<Open> open = {{output_->root, 0, Add(output_->root->v.element, -1), false}};
    while (!open.empty()) {
      Open& top = open.back();
      const GumboVector& children = top.node->v.element.children;
      if (top.next == children.length) {
        HtmlElement& done = elements[static_cast<size_t>(top.element)];
        if (done.parent >= 0) Join(elements[static_cast<size_t>(done.parent)].text, done, top.isPre);
        open.pop_back();
        continue;
      }
      const auto* child = static_cast<const GumboNode*>(children.data[top.next++]);
      if (child->type == GUMBO_NODE_ELEMENT || child->type == GUMBO_NODE_TEMPLATE) {
        const int element = Add(child->v.element, top.element);
        const std::string& name = elements[static_cast<size_t>(element)].name;
        open.push_back({child, 0, element, top.isPre || name == "pre" || name == "textarea"});
      } else if (child->type == GUMBO_NODE_TEXT || child->type == GUMBO_NODE_WHITESPACE ||
                 child->type == GUMBO_NODE_CDATA) {
        AppendText(elements[static_cast<size_t>(top.element)].text, child->v.text.text, top.isPre);
      }
    }
  }

  const std::string_view page_;
  size_t kept_ = 0;
  std::string flat_;
  std::string_view source_;
  GumboOutput* output_;
};

}  // namespace

const HtmlAttribute* HtmlElement::Find(std::string_view wanted) const {
  const auto found = std::ranges::find(attributes, wanted, &HtmlAttribute::name);
  return found == attributes.end() ? nullptr : &*found;
}

std::string HtmlElement::Value(std::string_view wanted) const {
  const HtmlAttribute* attribute = Find(wanted);
  return attribute ? attribute->value : std::string();
}

std::vector<HtmlElement> ReadElements(std::string_view source) {
  std::vector<HtmlElement> elements = std::move(Reader(source).elements);
  return elements;
}

std::string ContentOfPage(std::string_view source) {
  // "<?xml ... ?>", "<!DOCTYPE html>" and remarks are no elements.
  size_t start = 0;
  bool isPage = false;
  for (size_t at = 0; (at = source.find_first_not_of(" \t\r\n", start)) != source.npos;) {
    const std::string_view rest = source.substr(at);
    const size_t end = rest.starts_with("<!") || rest.starts_with("<?") ? FindTagEnd(source, at) : source.npos;
    if (end == source.npos) break;
    isPage |= StartsWithNoCase(rest, "<!doctype");
    start = end;
  }
  const std::vector<HtmlElement> elements = ReadElements(source);
  const HtmlElement* body = nullptr;
  std::vector<TextEdit> edits;
  std::vector<bool> isInHead(elements.size());
  for (size_t i = 0; i < elements.size(); ++i) {
    const HtmlElement& element = elements[i];
    const bool isTop = i == 0 || element.parent == 0;
    isInHead[i] = element.parent > 0 ? isInHead[static_cast<size_t>(element.parent)] : isTop && element.name == "head";
    isPage |= (isTop && !element.open.IsEmpty()) || (isInHead[i] && element.name == "title");
    if (isTop && element.name == "body") body = &element;
    if (isTop && element.name != "head") edits.push_back({element.close, ""});
    if (isInHead[i] || i == 0) start = std::max({start, element.open.end, isInHead[i] ? element.close.end : 0});
  }
  if (!isPage) return std::string(source);
  if (!body) return {};  // a page of frames
  edits.push_back({{0, std::max(start, body->open.end)}, ""});
  return std::string(Trim(ApplyEdits(source, std::move(edits))));
}

std::vector<std::string> LinksOfStyles(std::string_view sheet) {
  static const Regex kLink("(@import[ \t\r\n]+|url\\([ \t\r\n]*)(\"[^\"]*\"|'[^']*')|url\\([ \t\r\n]*[^\"' \t\r\n)]+",
                           Case::Ignore);
  std::vector<std::string> links;
  for (RegexMatch match = kLink.Find(sheet); match; match = kLink.Find(sheet, match.End())) {
    std::string_view link = match.In(sheet);
    link = Trim(link.substr(link[0] == '@' ? 7 : 4));
    if (link.size() > 1 && Contains("\"'", link.substr(0, 1))) link = link.substr(1, link.size() - 2);
    links.emplace_back(link);
  }
  return links;
}

std::string StylesOf(const HtmlElement& element) {
  return element.Value("style") + (element.name == "style" ? "\n" + element.text : "");
}

std::vector<std::string> OtherPicturesOf(const HtmlElement& element) {
  std::vector<std::string> pictures;
  if (const std::string poster = element.Value("poster"); !poster.empty()) pictures.push_back(poster);
  ChangePictureSet(element.Value("srcset"), [&](const std::string& name) { return pictures.push_back(name), name; });
  return pictures;
}

std::string ApplyEdits(std::string_view source, std::vector<TextEdit> edits) {
  std::ranges::stable_sort(edits, {}, [](const TextEdit& edit) { return edit.range.start; });
  std::string result;
  size_t from = 0;
  for (const TextEdit& edit : edits) {
    if (edit.range.start < from) continue;  // inside one that is replaced as a whole
    result.append(source.substr(from, edit.range.start - from)).append(edit.text);
    from = edit.range.end;
  }
  return result.append(source.substr(from));
}
