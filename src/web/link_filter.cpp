#include "web/link_filter.h"

#include <algorithm>

#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "platform/messages.h"
#include "settings/option.h"
#include "settings/settings.h"

namespace {

// With a "$" or without one a pattern means the whole ending; "zip" means ".zip".
bool Fits(const std::string& pattern, std::string_view extension) {
  if (pattern.empty()) return false;
  const Regex regex(pattern, Case::Ignore);
  return regex.MatchesWhole(extension) || (extension.size() > 1 && regex.MatchesWhole(extension.substr(1)));
}

// A page on a server needs no ending.
std::string EndingOf(std::string_view target) {
  if (!IsUrl(target)) return LowerCase(ExtensionOf(target));
  target = target.substr(0, target.find_first_of("?#"));
  const size_t path = target.find('/', target.find("//") + 2);
  const std::string ending = path == target.npos ? "" : LowerCase(ExtensionOf(target.substr(path)));
  return ending.empty() ? ".html" : ending;
}

// A pattern of the settings: for what passes, or for what doesn't.
struct FilterChoice {
  const Option& chosen;
  const std::string& pattern;
  bool excludes = false;
};

LinkFilter MakeFilter(const Option& all, std::initializer_list<FilterChoice> choices) {
  LinkFilter filter{.all = all};
  for (const auto& [chosen, pattern, excludes] : choices) {
    if (chosen) (excludes ? filter.without : filter.with).push_back(pattern);
  }
  return filter;
}

}  // namespace

bool LinkFilter::Accepts(std::string_view target) const {
  const std::string extension = EndingOf(target);
  if (all || extension == ".pdf") return true;
  const auto fits = [&](const std::string& pattern) { return Fits(pattern, extension); };
  return std::ranges::any_of(with, fits) || (!without.empty() && std::ranges::none_of(without, fits));
}

LinkFilter UserLinkFilter() {
  return MakeFilter(option::ExtendLinkAll2,
                    {{option::ExtendLinkWithTheSuffix2, Settings.suffixToExtendLink},
                     {option::ExtendLinkWithTheSubSuffix2, Settings.subSuffixToExtendLink},
                     {option::ExtendLinkWithoutTheSuffix2, Settings.suffixNotToExtendLink, true},
                     {option::ExtendLinkWithoutTheSubSuffix2, Settings.subSuffixNotToExtendLink, true}});
}

LinkFilter IntermediateLinkFilter() {
  return MakeFilter(option::DefaultExtendLinkAll2ForIntermediateLink,
                    {{option::DefaultExtendLinkWithTheSuffix2ForIntermediateLink,
                      Settings.defaultSuffixToExtendLinkForIntermediateLink},
                     {option::DefaultExtendLinkWithTheSubSuffix2ForIntermediateLink,
                      Settings.defaultSubSuffixToExtendLinkForIntermediateLink},
                     {option::DefaultExtendLinkWithoutTheSuffix2ForIntermediateLink,
                      Settings.defaultSuffixNotToExtendLinkForIntermediateLink, true},
                     {option::DefaultExtendLinkWithoutTheSubSuffix2ForIntermediateLink,
                      Settings.defaultSubSuffixNotToExtendLinkForIntermediateLink, true}});
}

LinkFilter TerminalLinkFilter() {
  return MakeFilter(
      option::DefaultExtendLinkAll2ForTerminalLink,
      {{option::DefaultExtendLinkWithTheSuffix2ForTerminalLink, Settings.defaultSuffixToExtendLinkForTerminalLink},
       {option::DefaultExtendLinkWithTheSubSuffix2ForTerminalLink,
        Settings.defaultSubSuffixToExtendLinkForTerminalLink},
       {option::DefaultExtendLinkWithoutTheSuffix2ForTerminalLink, Settings.defaultSuffixNotToExtendLinkForTerminalLink,
        true},
       {option::DefaultExtendLinkWithoutTheSubSuffix2ForTerminalLink,
        Settings.defaultSubSuffixNotToExtendLinkForTerminalLink, true}});
}

LinkFilter UserCloneFilter() {
  return MakeFilter(option::GenCloneAllFile2,
                    {{option::GenCloneWithTheSuffix2, Settings.suffixToGenClone},
                     {option::GenCloneWithoutTheSuffix2, Settings.suffixNotToGenClone, true}});
}

LinkFilter PresetCloneFilter() {
  return MakeFilter(option::DefaultGenCloneAllFile2,
                    {{option::DefaultGenCloneWithTheSuffix2, Settings.defaultSuffixToGenClone},
                     {option::DefaultGenCloneWithoutTheSuffix2, Settings.defaultSuffixNotToGenClone, true}});
}

std::string DescribeFilter(const LinkFilter& filter) {
  if (filter.all) return Say("(全ﾌｧｲﾙ)", "(all file)");
  for (const std::string& pattern : filter.without) {
    if (!pattern.empty()) return Say("(" + pattern + " を除外し)", "(excluding " + pattern + ")");
  }
  for (const std::string& pattern : filter.with) {
    if (!pattern.empty()) return Say("(" + pattern + " を含め)", "(including " + pattern + ")");
  }
  return {};
}
