#include "web/pages/headings.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/dated_entries.h"
#include "outline/markup.h"
#include "outline/navigation.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "platform/clock.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "srcgen/node_comments.h"
#include "web/pages/page_text.h"

namespace {

std::string ClassAttribute(const std::string& name) { return name.empty() ? "" : " class=\"" + name + "\""; }

// On the page of its folder, else on the document's own, which takes in those of parts.
std::string PlaceOnPage(const Page& page, const std::string& anchor) {
  const PageSite& site = page.site;
  return RelativeLink(page.file, site.pages.Of(page.node).isWritten ? page.file : site.mainPage) + "#" + anchor;
}

void Tell(Page& page, const Node* node, std::string_view japanese, std::string_view english) {
  page.site.messages.push_back("\"" + node->rec.name + "\"" + Say(japanese, english));
}

std::string MakeCategoryBlock(Page& page, const Node* node, const Category& category) {
  const std::string caption =
      std::string(category.caption).append(" ").append(MakeOutlineNumber(page.site.run, node)).append(" ");
  const std::string head = GetNodeHeadText(node), comment = ComposeNodeComment(node).value_or("");
  const std::string text = comment.empty()            ? head
                           : node->rec.name == "_uml" ? comment
                                                      : comment + " - " + caption + head;
  return "<div id=\"" + std::to_string(node->Owner().IndexOf(node)) + "\"" +
         ClassAttribute(std::string(category.word)) + "><pre>" + EscapeCode(DecodeLineBreaks(text)) + "</pre></div>";
}

// --- Entries

std::string DigitsOf(std::string_view text) {
  std::string digits;
  std::copy_if(text.begin(), text.end(), std::back_inserter(digits), IsDigit);
  return digits;
}

// The time that the format of the settings makes of now. Two entries in one second differ by as much as the format can
// show, when the document asks for that.
std::string NextStamp(PageSite& site) {
  constexpr int kSecondsOfDay = 86400;
  const std::string& format = Lists.timeFormatOfWeblogs.Current();
  DateTime time = Now();
  if (site.document.settings.genUniqTimestamp) {
    const bool isFirst = site.lastTime.year == 0;
    if (!isFirst) time = site.lastTime;  // also past midnight
    const std::string former = isFirst ? site.lastStamp : FormatDate(time, format);
    const auto isTaken = [&](const std::string& stamp) { return stamp == former || stamp == site.lastStamp; };
    for (int tries = 0; tries < kSecondsOfDay && isTaken(FormatDate(time, format)); ++tries) {
      if (++time.second < 60) continue;
      time.second = 0;
      if (++time.minute < 60) continue;
      time.minute = 0;
      if (++time.hour == 24) time.hour = 0;
    }
    site.lastTime = time;
  }
  return FormatDate(time, format);
}

void TakeStamp(PageSite& site, EntryStamp& stamp) {
  site.sameStamps = stamp.text == site.lastStamp ? site.sameStamps + 1 : 0;
  site.lastStamp = stamp.text;
  stamp.digits = DigitsOf(stamp.text);
  if (site.sameStamps > 0 && !stamp.digits.empty()) stamp.digits += std::to_string(site.sameStamps);
}

void CheckCategory(Page& page, Node* node) {
  if ((!page.site.document.settings.checkCategory && !page.site.document.settings.genMiscCategory) ||
      !GetNodeHeadText(node).empty())
    return;
  if (!page.site.document.settings.genMiscCategory)
    return Tell(page, node, " にｶﾃｺﾞﾘがありません", " missing category");
  const std::string category = Say("その他", "Misc.");
  SetNodeHead(node, category);
  if (!page.site.document.settings.checkCategory) return;
  Tell(page, node, " にｶﾃｺﾞﾘが無かったので " + category + " を生成しました",
       " missing category / generated " + category);
}

// An entry without a time gets one, in its text or on the clipboard.
void AddMissingStamp(Page& page, Node* node, Node* text) {
  page.stamp.text = NextStamp(page.site);
  const std::string& stamp = page.stamp.text;
  if (page.site.document.settings.UseTimestamps()) {
    static const Regex kTrailingBreaks("( CRLF | )+$");
    const std::string body =
        DecodeLineBreaks(kTrailingBreaks.ReplaceFirst(std::string(TrimRight(GetNodeBodyText(text))), ""));
    SetNodeBodyWithPreview(text, body.empty() ? stamp : body + "\n\n" + stamp);
    if (!page.site.document.settings.checkTimestamp) return;
  } else {
    SetClipboardText("\n\n" + stamp);
  }
  Tell(page, node, " にﾀｲﾑｽﾀﾝﾌﾟが無かったので " + stamp + " を生成しました",
       " missing time stamp / generated " + stamp);
}

std::string MakeEntryAnchor(Page& page, Node* node, const DateNumber& day) {
  CheckCategory(page, node);
  const EntryTimeStamp found = GetNodeTextTimeStamp(node);
  EntryStamp& stamp = page.stamp;
  stamp.day = day.twoDigits;
  if (!found.missingIn && found.digits.empty()) return {};
  if (!found.missingIn) {
    stamp.text = found.text;
    stamp.isFound = true;
  } else if (page.site.document.settings.checkTimestamp || page.site.document.settings.UseTimestamps()) {
    AddMissingStamp(page, node, found.missingIn);
  } else {
    return {};
  }
  TakeStamp(page.site, stamp);
  return "<a name=\"" + Settings.prefixOfTimeLabel + stamp.day + stamp.digits + "\"></a>";
}

// "2.1 Start" gives "21"; a name without such a number the place of the node below its parent's.
std::string MakeAnchorName(const Node* node, const std::string& suffix) {
  if (!node) return {};
  const bool isElement = IsWrittenAsTag(node);
  const std::string& name = node->rec.name;
  std::string digits;
  size_t gap = 0;
  for (size_t i = 0; !isElement && i < name.size() && gap < 2; ++i) {
    if (IsDigit(name[i])) {
      digits += name[i];
      gap = 0;
    } else if (digits.empty()) {
      break;
    } else {
      ++gap;
    }
  }
  if (!digits.empty()) return digits + suffix;
  const std::string above = MakeAnchorName(node->Parent(), isElement ? "" : std::to_string(node->SiblingIndex()));
  return above.empty() ? above : above + suffix;
}

}  // namespace

int HeadingLevel(const Page& page, const Node* node) {
  if (option::OutputLevelFromFolder && node == page.node) return 1;
  return GetNodeOutputLevel(node) - page.baseLevel;
}

std::string NumberedTitle(Page& page, const Node* node, std::string_view title) {
  const int level = HeadingLevel(page, node);
  // In texts the same place of a numbering style holds the character to underline titles with.
  const std::string& around = page.site.run.items.Level(level).underline;
  const bool isLine = !around.empty() && around.find_first_not_of(around.front()) == around.npos;
  page.wrapper = isLine ? "" : around;
  return page.site.run.items.Apply(level, node, title);
}

std::string MakeHeading(Page& page, Node* node, std::string_view fullTitle) {
  page.stamp = {};
  if (Trim(fullTitle).empty()) return {};
  PageSite& site = page.site;
  std::string title = NumberedTitle(page, node, EscapeTitle(fullTitle));
  if (IsClassNode(node)) title = "<strike>" + title + "</strike>";
  if (const Category* category = FindCategory(node)) return MakeCategoryBlock(page, node, *category);
  if (node->rec.name == "_url") {
    const std::string link = Anchor(GetNodeHeadText(node), EscapeTitle(DecodeLineBreaks(GetNodeBodyText(node))));
    return IsInlineNode(node) ? link : "<p>" + link + "</p>";
  }

  std::string anchor, attribute;
  const auto day = FindDateNumber(node->Parent());
  if (IsWrittenAsTag(node)) {
  } else if (day) {
    anchor = MakeEntryAnchor(page, node, *day);
  } else if (const auto date = FindDateNumber(node)) {
    if (!date->number.empty()) anchor = "<a name=\"" + Settings.prefixOfDateLabel + date->number + "\"></a>";
    site.sameStamps = -1;  // the times of another day are no repetitions
    attribute = ClassAttribute(page.site.document.settings.dateClass);
  } else if (site.style == PageStyle::Html && option::OutLinkForHtml) {
    const std::string name = MakeAnchorName(node, "");
    if (!name.empty()) anchor = Anchor(PlaceOnPage(page, name), "*");
  }

  if (IsDivNode(node) && node != page.node) return anchor + "<div>" + title + "</div>";
  const int level = HeadingLevel(page, node);
  std::string_view tag = site.Tag(level), end = site.EndTag(level);
  const Node* parent = node->Parent();
  if ((NodeNamed{"ol"}(parent) || NodeNamed{"ul"}(parent)) && !IsFolderNode(node)) {
    tag = end = "li";
  } else if (IsTemplateNode(node)) {
    tag = end = "h3";
  }
  if (const Node* child = node->FirstChild(); child && IsFolderNode(child) && !child->HasChildren() &&
                                              GetNodeBodyText(child).empty() &&
                                              page.site.pages.Of(child).outline.empty()) {
    title = LinkTo(page.file, site.pages.Of(child).page, title);
  }
  const bool isEntry = day && page.site.document.settings.outCategory;
  if (isEntry) attribute = ClassAttribute(page.site.document.settings.entryTitleClass);
  std::string line = anchor + "<" + std::string(tag) + attribute + ">" + title + "</" + std::string(end) + ">";
  if (!isEntry) return line;
  std::string category = EscapeTitle(GetNodeHeadText(node));
  constexpr std::string_view kRelated = "関係";
  if (category.ends_with(kRelated)) category.resize(category.size() - kRelated.size());
  if (!category.empty()) line = "<div class=\"category\">" + category + "</div>\n" + line;
  const std::string& body = page.site.document.settings.entryBodyClass;
  if (body.empty()) return line;
  page.openEntry = node;
  return "<div" + ClassAttribute(body) + ">\n" + line;
}

std::string MakeHeadingLink(Page& page, const Node* node) {
  const std::string url = GetNodeBodyText(node), &title = node->rec.name;
  const int level = HeadingLevel(page, node);
  return "<" + std::string(page.site.Tag(level)) + " class=\"link\">" +
         Anchor(EscapePlainText(url), NumberedTitle(page, node, EscapeTitle(title.empty() ? url : title))) + "</" +
         std::string(page.site.EndTag(level)) + ">";
}

std::string AddPermalink(Page& page, const Node* node, const std::string& text) {
  const EntryStamp& stamp = page.stamp;
  if (node->HasChildren() || stamp.text.empty()) return text;
  const std::string open = page.site.document.settings.postedClass.empty()
                               ? ""
                               : "<div" + ClassAttribute(page.site.document.settings.postedClass) + ">";
  const std::string place = PlaceOnPage(page, Settings.prefixOfTimeLabel + stamp.day + stamp.digits);
  const std::string link =
      open + "<a href=\"" + place + "\" title=\"Permalink\">" + stamp.text + "</a>" + (open.empty() ? "" : "</div>");
  std::string result = text + " " + link;
  if (stamp.isFound || page.site.document.settings.UseTimestamps()) {
    const std::string_view trimmed = TrimRight(text);
    const RegexMatch match = Regex(WeblogTimePattern()).Find(trimmed);
    if (!match) return text;
    result = std::string(TrimRight(trimmed.substr(0, match.start))) + "\n\n" + link;
  }
  return result;
}
