#include "web/local_links.h"

#include <algorithm>
#include <vector>

#include "base/html_source.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "base/url.h"
#include "platform/files.h"
#include "settings/option.h"
#include "web/page_links.h"

namespace {

constexpr std::string_view kNowhere = "abort:link";

std::string Quoted(std::string_view value) { return "\"" + EscapeAttribute(value) + "\""; }

// A help viewer opens the file when the reader presses this button.
std::string ShortcutButton(const std::string& text, const std::string& file) {
  return "<OBJECT id=hhctrl type=\"application/x-oleobject\" classid=\"clsid:adb880a6-d8ff-11cf-9377-00aa003b7a11\" "
         "codebase=\"hhctrl.ocx#Version=4,74,9273,0\" width=100 height=100>"
         "<PARAM name=\"Command\" value=\"ShortCut\"><PARAM name=\"Button\" value=" +
         Quoted("Text:" + text) + "><PARAM name=\"Item1\" value=" + Quoted("," + file + ",") + "></OBJECT>";
}

class Rewriter {
 public:
  Rewriter(std::string_view source, const LocalPage& page, const CopiedPages& pages, const LocalLinkRules& rules)
      : source_(source), page_(page), pages_(pages), rules_(rules), elements_(ReadElements(source)) {
    const std::string& own = page.address.empty() ? page.file : page.address;
    base_ = BaseOfLinks(elements_, own);
    hasBase_ = base_ != own;
  }

  std::string Run() {
    for (const HtmlElement& element : elements_) {
      if (!element.open.IsEmpty()) Rewrite(element);
    }
    return ApplyEdits(source_, std::move(edits_));
  }

 private:
  void Replace(TextRange range, std::string text) { edits_.push_back({range, std::move(text)}); }
  TextRange Whole(const HtmlElement& element) const {
    return {element.open.start, element.close.IsEmpty() ? element.open.end : element.close.end};
  }

  void Rewrite(const HtmlElement& element) {
    if (element.name == "base" || (element.name == "script" && rules_.dropsScripts)) {
      return Replace(Whole(element), "");
    }
    for (const HtmlAttribute& attribute : element.attributes) {
      if (attribute.name == "target") {
        size_t start = attribute.whole.start;
        while (start > 0 && Contains(" \t\r\n", source_.substr(start - 1, 1))) --start;
        Replace({start, attribute.whole.end}, "");
      } else if (attribute.name == "href" || attribute.name == "src") {
        if (!RewriteLink(element, attribute)) return;
      } else if (const std::string link = OtherLink(attribute); link != attribute.value) {
        Replace(attribute.inQuotes, Quoted(link));
      }
    }
  }

  // The copy that an address has, else null.
  const std::string* CopyOf(std::string_view address) const {
    const std::string_view plain = StripUrlFragment(address);
    auto found = pages_.find(plain);
    if (found == pages_.end() && plain.ends_with('/')) found = pages_.find(std::string(plain) + "index.html");
    return found == pages_.end() ? nullptr : &found->second;
  }

  // A copied page lies as it did on its server, so a link that has been rewritten already leads to a file.
  bool IsLocal(std::string_view link) const {
    if (hasBase_ || IsUrl(link) || IsAbsolutePath(link) || Contains(link, "?")) return false;
    return FileExists(CombinePath(FolderOf(page_.file), DecodeUrl(StripUrlFragment(link))));
  }

  // What leads to no copy keeps its whole address.
  std::string Rewritten(const std::string& link) const {
    if (page_.address.empty() || Trim(link).empty() || Trim(link).starts_with('#')) return link;
    const std::string full = ResolveUrl(base_, link);
    if (const std::string* copy = CopyOf(full)) {
      return RelativeLink(page_.file, *copy) + full.substr(StripUrlFragment(full).size());
    }
    return IsLocal(link) ? link : full;
  }

  std::string OtherLink(const HtmlAttribute& attribute) const {
    constexpr std::string_view kSingle[] = {"action", "background", "data", "formaction", "longdesc", "poster"};
    if (std::ranges::find(kSingle, attribute.name) != std::end(kSingle)) return Rewritten(attribute.value);
    if (attribute.name != "srcset") return attribute.value;
    return ChangePictureSet(attribute.value, [&](const std::string& name) { return Rewritten(name); });
  }

  // False when the element has gone with it.
  bool RewriteLink(const HtmlElement& element, const HtmlAttribute& attribute) {
    const std::string& old = attribute.value;
    const std::string full = ResolveUrl(base_, old);
    const std::string* copy = CopyOf(full);
    std::string link = Rewritten(old);
    if (copy && HasExtension(StripUrlFragment(full), ".pdf")) {
      const bool toServer = !page_.address.empty() && rules_.pdfToServer;
      if (!toServer && element.name == "a") {
        const bool textOnly = page_.address.empty() && rules_.dropsLocalPdf;
        Replace(Whole(element), textOnly ? EscapeMarkup(element.text)
                                         : ShortcutButton(element.text, RelativePath(page_.document, *copy)));
        return false;
      }
      link = toServer ? std::string(StripUrlFragment(full)) : RelativeLink(page_.file, *copy);
    }
    const bool leaves = !copy && !IsLocal(old) &&
                        ((rules_.dropsOutgoing && IsUrl(link)) || (rules_.dropsUpper && link.starts_with("..")));
    if (leaves && element.name == "img") return Replace(Whole(element), ""), false;
    if (leaves && attribute.name == "href") link = kNowhere;
    if (link != old) Replace(attribute.inQuotes, Quoted(link));
    return true;
  }

  std::string_view source_;
  const LocalPage& page_;
  const CopiedPages& pages_;
  const LocalLinkRules& rules_;
  std::vector<HtmlElement> elements_;
  std::string base_;
  bool hasBase_ = false;
  std::vector<TextEdit> edits_;
};

}  // namespace

LocalLinkRules UserLinkRules() {
  return {option::DeleteScript, option::DeleteOutGoingLink, option::DeleteUpperLink, option::ServerPDFToServerURL,
          option::DeleteLocalPDF};
}

std::string MakeLinksLocal(std::string_view source, const LocalPage& page, const CopiedPages& pages,
                           const LocalLinkRules& rules) {
  return Rewriter(source, page, pages, rules).Run();
}
