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

struct FilterChoice {
  const Option& chosen;
  const std::string& pattern;
  bool excludes;
};
std::string Describe(const Option& all, std::initializer_list<FilterChoice> choices) {
  if (all) return Say("(全ﾌｧｲﾙ)", "(all file)");
  for (const auto& [chosen, pattern, excludes] : choices) {
    if (!chosen || pattern.empty()) continue;
    return excludes ? Say("(" + pattern + " を除外し)", "(excluding " + pattern + ")")
                    : Say("(" + pattern + " を含め)", "(including " + pattern + ")");
  }
  return {};
}

LinkFilter MakeFilter(const Option& all, const Option& with, const std::string& withPattern, const Option& withSub,
                      const std::string& withSubPattern, const Option& without, const std::string& withoutPattern,
                      const Option& withoutSub, const std::string& withoutSubPattern) {
  LinkFilter filter{.all = all};
  if (with) filter.with.push_back(withPattern);
  if (withSub) filter.with.push_back(withSubPattern);
  if (without) filter.without.push_back(withoutPattern);
  if (withoutSub) filter.without.push_back(withoutSubPattern);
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
  return MakeFilter(option::ExtendLinkAll2, option::ExtendLinkWithTheSuffix2, Settings.suffixToExtendLink,
                    option::ExtendLinkWithTheSubSuffix2, Settings.subSuffixToExtendLink,
                    option::ExtendLinkWithoutTheSuffix2, Settings.suffixNotToExtendLink,
                    option::ExtendLinkWithoutTheSubSuffix2, Settings.subSuffixNotToExtendLink);
}

LinkFilter IntermediateLinkFilter() {
  return MakeFilter(option::DefaultExtendLinkAll2ForIntermediateLink,
                    option::DefaultExtendLinkWithTheSuffix2ForIntermediateLink,
                    Settings.defaultSuffixToExtendLinkForIntermediateLink,
                    option::DefaultExtendLinkWithTheSubSuffix2ForIntermediateLink,
                    Settings.defaultSubSuffixToExtendLinkForIntermediateLink,
                    option::DefaultExtendLinkWithoutTheSuffix2ForIntermediateLink,
                    Settings.defaultSuffixNotToExtendLinkForIntermediateLink,
                    option::DefaultExtendLinkWithoutTheSubSuffix2ForIntermediateLink,
                    Settings.defaultSubSuffixNotToExtendLinkForIntermediateLink);
}

LinkFilter TerminalLinkFilter() {
  return MakeFilter(
      option::DefaultExtendLinkAll2ForTerminalLink, option::DefaultExtendLinkWithTheSuffix2ForTerminalLink,
      Settings.defaultSuffixToExtendLinkForTerminalLink, option::DefaultExtendLinkWithTheSubSuffix2ForTerminalLink,
      Settings.defaultSubSuffixToExtendLinkForTerminalLink, option::DefaultExtendLinkWithoutTheSuffix2ForTerminalLink,
      Settings.defaultSuffixNotToExtendLinkForTerminalLink,
      option::DefaultExtendLinkWithoutTheSubSuffix2ForTerminalLink,
      Settings.defaultSubSuffixNotToExtendLinkForTerminalLink);
}

bool CloneFilter::Accepts(std::string_view target) const {
  const std::string extension = EndingOf(target);
  if (all || extension == ".pdf" || Fits(with, extension)) return true;
  return usesWithout && !Fits(without, extension);
}

CloneFilter UserCloneFilter() {
  return {option::GenCloneAllFile2, option::GenCloneWithTheSuffix2 ? Settings.suffixToGenClone : "",
          Settings.suffixNotToGenClone, option::GenCloneWithoutTheSuffix2};
}

CloneFilter PresetCloneFilter() {
  return {option::DefaultGenCloneAllFile2,
          option::DefaultGenCloneWithTheSuffix2 ? Settings.defaultSuffixToGenClone : "",
          Settings.defaultSuffixNotToGenClone, option::DefaultGenCloneWithoutTheSuffix2};
}

std::string DescribeLinkFileFilter() {
  return Describe(option::ExtendLinkAll2,
                  {{option::ExtendLinkWithoutTheSuffix2, Settings.suffixNotToExtendLink, true},
                   {option::ExtendLinkWithoutTheSubSuffix2, Settings.subSuffixNotToExtendLink, true},
                   {option::ExtendLinkWithTheSuffix2, Settings.suffixToExtendLink, false},
                   {option::ExtendLinkWithTheSubSuffix2, Settings.subSuffixToExtendLink, false}});
}

std::string DescribeCloneFileFilter() {
  return Describe(option::GenCloneAllFile2, {{option::GenCloneWithoutTheSuffix2, Settings.suffixNotToGenClone, true},
                                             {option::GenCloneWithTheSuffix2, Settings.suffixToGenClone, false}});
}
