#include "outline/node_kinds.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "base/language_facts.h"
#include "base/text.h"
#include "outline/document.h"
#include "outline/markup.h"
#include "outline/names.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/setting_nodes.h"

bool IsInNode(const Node* node) {
  return KindTest{Kinds(nkIn)}(node) || (KindTest{Kinds(nkInOut)}(node) && GetTreeLanguage(node) == kLisp);
}
bool IsInOutNode(const Node* node) { return KindTest{Kinds(nkInOut)}(node) && GetTreeLanguage(node) != kLisp; }

bool IsNameHere(const Node* node) {
  const int language = GetTreeLanguage(node);
  if (!IsFuncNode(node)) return false;
  const Node* owner = MemberOwner(node);
  if (IsJavaScriptLanguage(language) && node->HasChildren() && owner && IsClassNode(owner))
    return true;  // "with(changes) {", "delete(key) {"
  if (!IsForeignWord(node->rec.name, language)) return false;
  if (!node->HasChildren()) return node->rec.name != "exit";  // a call of that ends the program there, too
  if (!owner || IsClassNode(owner)) return true;
  const bool isAtTop = (!owner->Parent() && IsAtTop(DocumentOf(node).role)) || IsPhpBlockNode(owner);
  return (isAtTop && (DeclaresAtTop | LanguageSet::Of(kBasic, kBasic2))(language)) ||
         (GetNodeHeadText(node).empty() && (isAtTop || FindChild(node, IsArgumentNode)));
}

// The rules of a generation run ask for the same few nodes again and again.
static TKeywordCode KeywordInRun(const Node* node, int language) {
  struct Known {
    std::string name;
    int language = -1;
    TKeywordCode code = kNotClassified;
    bool isForeign = false;
  };
  static std::array<Known, 32> answers;
  const std::string& name = node->rec.name;
  Known& known = answers[reinterpret_cast<uintptr_t>(node) / sizeof(Node) % answers.size()];
  if (known.language != language || known.name != name) {
    known = {name, language, ClassifyKeyword(name, language), IsForeignWord(name, language)};
  }
  const TKeywordCode code = known.code;
  return known.isForeign && IsNameHere(node) ? TKeywordCode{kNoKeyword} : code;
}

TKeywordCode KeywordOf(const Node* node) {
  const Tree& tree = node->Owner();
  if (const ScopedReading* reading = ScopedReading::Of(tree)) {
    if (!IsFuncNode(node)) return kNoKeyword;
    // In a text only the names of notes and parts mean something.
    const bool isWord = IsTextLanguage(reading->language) && !node->rec.name.starts_with('_');
    return isWord ? TKeywordCode{kNotClassified} : KeywordInRun(node, reading->language);
  }
  const int language = GetTreeLanguage(tree);
  if (IsTextLanguage(language) && node->rec.keywordCode == kNotClassified) return kNotClassified;
  TKeywordCode code = node->rec.keywordCode;
  if (code == kNotClassified) code = ClassifyKeyword(node->rec.name, language);
  return code != kNoKeyword && IsNameHere(node) ? TKeywordCode{kNoKeyword} : code;
}

bool IsKeyword(std::string_view name, int language) { return ClassifyKeyword(name, language) != kNoKeyword; }

bool HasContinuationSibling(const Node* node) {
  constexpr KeywordSet kMayGoOn{kwHashIf, kwHashIfDef, kwHashIfNDef, kwHashElif, kwIf,
                                kwElseIf, kwTry,       kwCatch,      kwCase};
  // Asked first: the next statement may stand behind thousands of remarks.
  if (!IsFuncNode(node) || !kMayGoOn(KeywordOf(node)) || !node->NextSibling()) return false;
  const Node* next = SkipToStatementSibling(node->NextSibling());
  const TKeywordCode code = next ? KeywordOf(next) : TKeywordCode{kNoKeyword};
  switch (KeywordOf(node)) {
    case kwHashIf:
    case kwHashIfDef:
    case kwHashIfNDef:
    case kwHashElif:
      return code == kwHashElif || code == kwHashElse;
    case kwIf:
    case kwElseIf:
      return !next || code == kwElse || code == kwElseIf;
    case kwTry:
    case kwCatch:
      return code == kwCatch || code == kwFinally;
    case kwCase:
      return code == kwCase || code == kwDefault;
    default:
      return false;
  }
}

namespace {

struct DirectiveRow {
  std::string_view name;
  DirectiveGroup group;
};
// In the order of their characters, for the binary search.
constexpr DirectiveRow kDirectives[] = {
    // clang-format off
    {"_", kOtherDirective}, {"_accentcolor", kOptionDirective}, {"_accentfontcolor", kOptionDirective},
    {"_args", kOptionDirective}, {"_args2compile", kOptionDirective}, {"_attached", kMailDirective},
    {"_author", kSettingDirective}, {"_backgroundcolor", kOptionDirective}, {"_backup", kSettingDirective},
    {"_backup2", kSettingDirective}, {"_balancecolor", kOptionDirective}, {"_balancefontcolor", kOptionDirective},
    {"_baseimgurl", kOptionDirective}, {"_bcomment", kNoDirective}, {"_bcomment2", kNoDirective},
    {"_body", kMailDirective}, {"_bug", kNoDirective}, {"_calc", kOtherDirective}, {"_captionpos", kOtherDirective},
    {"_cbcomment", kNoDirective}, {"_cc", kMailDirective}, {"_cc2", kMailDirective}, {"_cc3", kMailDirective},
    {"_ccomment", kNoDirective}, {"_charset", kOptionDirective}, {"_checkcategory", kOptionDirective},
    {"_checktimestamp", kOptionDirective}, {"_cmm", kNoDirective}, {"_cnote", kNoDirective},
    {"_color", kOptionDirective}, {"_comment", kOtherDirective}, {"_commentout", kNoDirective},
    {"_completion", kSettingDirective}, {"_continued", kNoDirective}, {"_copy", kSettingDirective},
    {"_copyrighttoimage", kOtherDirective}, {"_corporation", kSettingDirective}, {"_cppnote", kNoDirective},
    {"_date", kSettingDirective}, {"_dateclass", kOptionDirective}, {"_defect", kNoDirective}, {"_doc", kNoDirective},
    {"_dropdownshadowclass", kOptionDirective}, {"_entrybodyclass", kOptionDirective},
    {"_entrytitleclass", kOptionDirective}, {"_epattern", kNoDirective}, {"_file", kNoDirective},
    {"_footer", kSettingDirective}, {"_footer2", kSettingDirective}, {"_footer3", kSettingDirective},
    {"_from", kMailDirective}, {"_genmisccategory", kOptionDirective}, {"_genpostnode", kOptionDirective},
    {"_gentimestamp", kOptionDirective}, {"_genuniqtimestamp", kOptionDirective}, {"_genwrz", kOptionDirective},
    {"_glossary", kNoDirective}, {"_header", kSettingDirective}, {"_header2", kSettingDirective},
    {"_header3", kSettingDirective}, {"_imageframe", kOtherDirective}, {"_index", kOtherDirective},
    {"_item", kNoDirective}, {"_itemnumber", kOptionDirective}, {"_jnote", kNoDirective},
    {"_lastupdate", kSettingDirective}, {"_linkcolor", kOptionDirective}, {"_maincolor", kOptionDirective},
    {"_mainfontcolor", kOptionDirective}, {"_manualcheck", kSettingDirective}, {"_mfooter", kMailDirective},
    {"_mfooter2", kMailDirective}, {"_mfooter3", kMailDirective}, {"_mheader", kMailDirective},
    {"_mheader2", kMailDirective}, {"_mheader3", kMailDirective}, {"_nobreadcrumbing", kOptionDirective},
    {"_nolinecomment", kOptionDirective}, {"_noparagraph", kOptionDirective}, {"_noparagraph_img", kOptionDirective},
    {"_noprespaceline", kOptionDirective}, {"_note", kNoDirective}, {"_null", kNoDirective}, {"_opt", kOptionDirective},
    {"_opt2compile", kOptionDirective}, {"_opt2doc", kOptionDirective}, {"_opt2execute", kOptionDirective},
    {"_opt2prof", kOptionDirective}, {"_outcategory", kOptionDirective}, {"_part", kNoDirective},
    {"_path", kNoDirective}, {"_pattern", kNoDirective}, {"_postedclass", kOptionDirective},
    {"_postscript", kOptionDirective}, {"_postscript_after_copy", kOptionDirective}, {"_prepart", kNoDirective},
    {"_presave", kOptionDirective}, {"_prescript", kOptionDirective}, {"_pretext", kNoDirective},
    {"_prog", kNoDirective}, {"_ref", kSettingDirective}, {"_replyto", kMailDirective}, {"_req", kNoDirective},
    {"_role", kNoDirective}, {"_script", kOptionDirective}, {"_secret", kSettingDirective}, {"_skin", kOptionDirective},
    {"_subcolor", kOptionDirective}, {"_subfontcolor", kOptionDirective}, {"_subject", kMailDirective},
    {"_subject2", kMailDirective}, {"_subject3", kMailDirective}, {"_target", kOptionDirective}, {"_tbd", kNoDirective},
    {"_test", kNoDirective}, {"_text", kNoDirective}, {"_to", kMailDirective}, {"_to2", kMailDirective},
    {"_to3", kMailDirective}, {"_tprog", kNoDirective}, {"_uml", kNoDirective}, {"_url", kNoDirective},
    {"_verbatim", kNoDirective}, {"_viewwrz", kOptionDirective}, {"_visitedcolor", kOptionDirective},
    // clang-format on
};
static_assert(std::ranges::is_sorted(kDirectives, {}, &DirectiveRow::name));

}  // namespace

bool DirectiveTest::Holds(std::string_view name) const {
  if (!name.starts_with('_')) return false;
  const DirectiveRow* row = std::ranges::lower_bound(kDirectives, name, {}, &DirectiveRow::name);
  return row != std::end(kDirectives) && row->name == name && row->group & groups;
}

bool IsProgramData(const Node* node) { return IsLeafNode(node) && HasNamesInSource(GetNodeLanguage(node)); }

bool IsMailFieldNode(const Node* node) {
  return node && DirectiveTest{kMailDirective}.Holds(LowerCase(node->rec.name));
}
bool HasMailFieldChild(const Node* node) { return FindChild(node, IsMailFieldNode); }
