#include "web/html_source.h"

#include <gumbo.h>

#include <algorithm>

#include "base/text.h"

namespace {

class Reader {
 public:
  explicit Reader(std::string_view source) : source_(source) {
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

  static bool IsBlock(std::string_view name) {
    constexpr std::string_view kBlocks[] = {
        "address", "article",  "aside",      "blockquote", "body",   "caption", "center", "dd", "details", "div", "dl",
        "dt",      "fieldset", "figcaption", "figure",     "footer", "form",    "h1",     "h2", "h3",      "h4",  "h5",
        "h6",      "header",   "hr",         "legend",     "li",     "main",    "nav",    "ol", "option",  "p",   "pre",
        "section", "summary",  "table",      "tbody",      "tfoot",  "thead",   "tr",     "ul",
    };
    return std::ranges::find(kBlocks, name) != std::end(kBlocks);
  }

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
  static void Join(std::string& text, const HtmlElement& done, bool isPre) {
    if (done.name == "script" || done.name == "style" || done.name == "title" || done.name == "template") return;
    const bool isBlock = IsBlock(done.name);
    if (done.name == "br" || isBlock) text.resize(text.find_last_not_of(' ') + 1);
    if (done.name == "br") return void(text += '\n');
    if (isBlock && !text.empty() && text.back() != '\n') text += '\n';
    if (done.name == "td" || done.name == "th") AppendText(text, " ", false);
    const std::string_view own = isBlock && !isPre ? Trim(done.text) : std::string_view(done.text);
    text += text.empty() || text.ends_with(' ') || text.ends_with('\n')
                ? own.substr(std::min(own.find_first_not_of(' '), own.size()))
                : own;
    if (isBlock && !own.empty() && !text.ends_with('\n')) text += '\n';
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
      result.attributes.push_back(
          {LowerCase(attribute.name), attribute.value, {name.start, value.IsEmpty() ? name.end : value.end}, value});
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
