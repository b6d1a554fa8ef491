#include "outline/setting_nodes.h"

#include <algorithm>
#include <initializer_list>

#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "settings/app_info.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/settings.h"

namespace {

using Text = std::string DocumentSettings::*;
using Flag = bool DocumentSettings::*;

struct TextSetting {
  std::string_view node;
  Text target;
};
constexpr TextSetting kTexts[] = {
    {"_args2compile", &DocumentSettings::compileArguments},
    {"_args", &DocumentSettings::runArguments},
    {"_author", &DocumentSettings::author},
    {"_baseimgurl", &DocumentSettings::baseImageUrl},
    {"_corporation", &DocumentSettings::corporation},
    {"_dateclass", &DocumentSettings::dateClass},
    {"_dropdownshadowclass", &DocumentSettings::dropDownShadowClass},
    {"_entrybodyclass", &DocumentSettings::entryBodyClass},
    {"_entrytitleclass", &DocumentSettings::entryTitleClass},
    {"_postedclass", &DocumentSettings::postedClass},
    {"_target", &DocumentSettings::linkTargetAttribute},
};

struct FlagSetting {
  std::string_view node;
  Flag target;
  bool functionOnly;
};
constexpr FlagSetting kFlags[] = {
    {"_checkcategory", &DocumentSettings::checkCategory, true},
    {"_checktimestamp", &DocumentSettings::checkTimestamp, true},
    {"_genmisccategory", &DocumentSettings::genMiscCategory, true},
    {"_gentimestamp", &DocumentSettings::genTimestamp, true},
    {"_genuniqtimestamp", &DocumentSettings::genUniqTimestamp, true},
    {"_outcategory", &DocumentSettings::outCategory, true},
    {"_nobreadcrumbing", &DocumentSettings::noBreadcrumbing, false},
    {"_nolinecomment", &DocumentSettings::noLineComment, false},
    {"_noparagraph", &DocumentSettings::noParagraph, false},
    {"_noparagraph_img", &DocumentSettings::noParagraphImg, false},
    {"_noprespaceline", &DocumentSettings::noPreSpaceLine, false},
};

enum class Interpreted { Either, Yes, No };

// All children with the name count, one after the other.
struct ListSetting {
  std::string_view node;
  Text target;
  Interpreted language = Interpreted::Either;
};
constexpr ListSetting kLists[] = {
    {"_opt2compile", &DocumentSettings::compileOptions}, {"_opt", &DocumentSettings::compileOptions, Interpreted::No},
    {"_opt2execute", &DocumentSettings::runOptions},     {"_opt", &DocumentSettings::runOptions, Interpreted::Yes},
    {"_opt2doc", &DocumentSettings::docOptions},         {"_opt2prof", &DocumentSettings::profOptions},
};

bool IsNamed(const Node* node, std::string_view name, bool functionOnly) {
  return node->rec.name == name && (!functionOnly || node->rec.kind == nkFunc);
}

std::string DefaultOf(Text target) {
  if (target == &DocumentSettings::author) return Lists.authors.Current();
  if (target == &DocumentSettings::corporation) return Lists.corporations.Current();
  return {};
}

void ReadText(const Tree& tree, const TextSetting& setting) {
  std::string& value = DocumentOf(tree).settings.*setting.target;
  const Node* node = FindSettingNode(tree, setting.node);
  value = node ? GetNodeHeadText(node) : DefaultOf(setting.target);
  if (setting.node == "_args") DocumentOf(tree).settings.runArguments2.clear();
  if (setting.node == "_baseimgurl" && value.ends_with('/')) value.pop_back();
  if (setting.node == "_target" && node) value.insert(0, "target=");
}

void ReadList(const Tree& tree, Text target) {
  std::string& value = DocumentOf(tree).settings.*target;
  value.clear();
  const auto language = IsInterpreterLanguage(GetTreeLanguage(tree)) ? Interpreted::Yes : Interpreted::No;
  for (const Node* node = tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    for (const ListSetting& setting : kLists) {
      if (setting.target != target || !IsNamed(node, setting.node, true)) continue;
      if (setting.language == Interpreted::Either || setting.language == language) value += GetNodeHeadText(node) + " ";
    }
  }
}

void ReadCharset(const Tree& tree) {
  if (const Node* node = FindSettingNode(tree, "_charset")) {
    DocumentOf(tree).settings.charset = GetCharsetIndex(GetNodeHeadText(node));
  } else {
    DocumentOf(tree).settings.charset =
        IsVrmlLanguage(GetTreeLanguage(tree)) ? GetCharsetIndex("utf-8") : Settings.charset;
  }
}

void ReadAll(const Tree& tree, std::initializer_list<std::string_view> names) {
  for (const std::string_view name : names) ReadSetting(tree, name);
}

}  // namespace

Node* FindSettingNode(const Tree& tree, std::string_view name, bool functionOnly) {
  for (Node* node = tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (IsNamed(node, name, functionOnly)) return node;
  }
  return nullptr;
}

void ReadSetting(const Tree& tree, std::string_view name) {
  if (name == "_charset") return ReadCharset(tree);
  if (name == "_genwrz") return void(option::GenWrz = FindSettingNode(tree, name) != nullptr);
  if (name == "_viewwrz") return void(option::ViewWrz = FindSettingNode(tree, name) != nullptr);
  for (const TextSetting& setting : kTexts) {
    if (setting.node == name) return ReadText(tree, setting);
  }
  for (const FlagSetting& setting : kFlags) {
    if (setting.node == name)
      DocumentOf(tree).settings.*setting.target = FindSettingNode(tree, name, setting.functionOnly) != nullptr;
  }
  for (const ListSetting& setting : kLists) {
    if (setting.node == name) return ReadList(tree, setting.target);
  }
}

void ReadDocumentHeaderSettings(const Tree& tree) { ReadAll(tree, {"_author", "_charset", "_corporation"}); }

void ReadRunSettingNodes(const Tree& tree) {
  ReadAll(tree, {"_args2compile", "_args", "_opt2compile", "_opt2execute"});
}

void ReadPageSettingNodes(const Tree& tree) {
  for (const FlagSetting& setting : kFlags) {
    if (setting.target != &DocumentSettings::noPreSpaceLine) ReadSetting(tree, setting.node);
  }
  ReadDocumentHeaderSettings(tree);
  ReadAll(tree, {"_baseimgurl", "_dateclass", "_dropdownshadowclass", "_entrybodyclass", "_entrytitleclass",
                 "_postedclass", "_target"});
}

void ResetDocumentSettings(Document& document) {
  document.settings = {};
  document.settings.author = DefaultOf(&DocumentSettings::author);
  document.settings.corporation = DefaultOf(&DocumentSettings::corporation);
  document.settings.charset = Settings.charset;
  document.settings.colourScheme = Settings.defaultColorScheme;
}

std::string ReadSkinSetting(const Tree& tree, std::string_view missing) {
  const Node* node = FindSettingNode(tree, "_skin");
  return node ? GetNodeHeadText(node) : std::string(missing);
}

HeaderAndFooter FindHeaderAndFooter(const Node* page) {
  HeaderAndFooter found;
  for (Node* node = page->FirstChild(); node; node = node->NextSibling()) {
    if (!found.header && node->rec.name == "_header") found.header = node;
    if (!found.footer && node->rec.name == "_footer") found.footer = node;
  }
  return found;
}

DocumentRole ParseDocumentRole(std::string_view head) {
  constexpr std::string_view kPat = ".pat";
  DocumentRole role;
  role.parentIndex = 0;
  // An earlier place of the word would make it part of a name.
  role.isFunction = EndsWithFirst(head, " func");
  role.isRoot = EndsWithFirst(head, " root");
  role.isScript = EndsWithFirst(head, " script");
  if (const size_t at = head.find(kPat); at != head.npos) {
    role.isPart = true;
    role.parentFile = head.substr(0, at + kPat.size());
    const std::string_view rest = head.substr(at + kPat.size());
    const std::string_view number = SplitAt(rest.substr(std::min<size_t>(1, rest.size())), " ").before;
    if (IsNumeric(number)) role.parentIndex = ToNumber(number).value_or(0);
  } else if (head.starts_with("anonymous")) {
    role.isPart = role.isAnonymous = true;
    role.parentFile = App().documentRoleName;
  } else if (head.starts_with('.')) {
    role.extension = head;
  }
  return role;
}

bool ReadDocumentRole(Document& document) {
  const Node* first = GetFirstSignificantChild(document.tree.Root());
  const bool hasRole = first && first->rec.name == "_comment";
  document.role = ParseDocumentRole(hasRole ? GetNodeHeadText(first) : std::string());
  return document.role.isPart;
}
