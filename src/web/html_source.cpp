#include "web/html_source.h"

#include <gumbo.h>

#include <algorithm>

#include "base/encoding.h"
#include "base/japanese.h"
#include "base/regex.h"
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
  };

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
    std::vector<Open> open = {{output_->root, 0, Add(output_->root->v.element, -1)}};
    while (!open.empty()) {
      Open& top = open.back();
      const GumboVector& children = top.node->v.element.children;
      if (top.next == children.length) {
        HtmlElement& done = elements[static_cast<size_t>(top.element)];
        if (done.parent >= 0 && done.name != "script" && done.name != "style") {
          elements[static_cast<size_t>(done.parent)].text += done.name == "br" ? "\n" : done.text;
        }
        open.pop_back();
        continue;
      }
      const auto* child = static_cast<const GumboNode*>(children.data[top.next++]);
      if (child->type == GUMBO_NODE_ELEMENT || child->type == GUMBO_NODE_TEMPLATE) {
        const int element = Add(child->v.element, top.element);
        open.push_back({child, 0, element});
      } else if (child->type == GUMBO_NODE_TEXT || child->type == GUMBO_NODE_WHITESPACE ||
                 child->type == GUMBO_NODE_CDATA) {
        elements[static_cast<size_t>(top.element)].text += child->v.text.text;
      }
    }
  }

  std::string_view source_;
  GumboOutput* output_;
};

std::string DeclaredCharset(std::string_view bytes) {
  constexpr size_t kHead = 2048;
  static const Regex kDeclaration("(charset|encoding)[ \\t\\n]*=[ \\t\\n]*[\"']?[-_A-Za-z0-9]+", Case::Ignore);
  const std::string_view head = bytes.substr(0, kHead);
  const RegexMatch match = kDeclaration.Find(head);
  if (!match) return {};
  const std::string_view declaration = match.In(head);
  return std::string(declaration.substr(declaration.find_last_of("= \t\n\"'") + 1));
}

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

PageSource DecodePage(std::string_view bytes, std::string_view hint) {
  constexpr std::string_view kMark = "\xEF\xBB\xBF";
  PageSource page;
  if (bytes.starts_with(kMark)) return {std::string(bytes), "UTF-8"};  // which stays in it
  for (std::string charset : {std::string(hint), DeclaredCharset(bytes)}) {
    if (EqualsNoCase(charset, "Shift_JIS") || EqualsNoCase(charset, "x-sjis")) charset = "CP932";
    if (!charset.empty() && DecodeAs(bytes, charset, page.text)) {
      page.charset = charset;
      return page;
    }
  }
  if (IsValidUtf8(bytes)) return {std::string(bytes), "UTF-8"};
  page.text = TextOfAnyCode(bytes);
  page.charset = DetectKanjiCode(bytes) == KanjiCode::Euc ? "EUC-JP" : "CP932";
  return page;
}

bool EncodePageSource(const PageSource& page, std::string& bytes) { return EncodeAs(page.text, page.charset, bytes); }
