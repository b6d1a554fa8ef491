#include "srcgen/style_sheet_generator.h"

#include <algorithm>

#include "base/text.h"
#include "outline/linked_files.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/styles.h"
#include "outline/text_lead.h"
#include "settings/settings.h"
#include "srcgen/node_comments.h"
#include "srcgen/node_rules.h"
#include "srcgen/part_files.h"
#include "srcgen/source_text.h"

namespace {

struct ColourWord {
  std::string_view word;
  std::string PageColours::*colour;
};
constexpr ColourWord kColourWords[] = {
    {"main", &PageColours::main},
    {"mainfont", &PageColours::mainFont},
    {"sub", &PageColours::sub},
    {"subfont", &PageColours::subFont},
    {"balance", &PageColours::balance},
    {"balancefont", &PageColours::balanceFont},
    {"accent", &PageColours::accent},
    {"accentfont", &PageColours::accentFont},
    {"link", &PageColours::link},
    {"visited", &PageColours::visited},
    {"background", &PageColours::background},
};

// Others have words of their own: "vertical-align : sub".
bool TakesColour(std::string_view property) {
  const std::string name = LowerCase(property);
  return name.ends_with("color") || name.starts_with("border") || name.starts_with("outline") ||
         HasWord(" background fill stroke ", name);
}

const ColourWord* FindColourWord(std::string_view word) {
  const auto found =
      std::ranges::find_if(kColourWords, [&](const ColourWord& each) { return EqualsNoCase(each.word, word); });
  return found == std::end(kColourWords) ? nullptr : found;
}

// "[[main]]" anywhere, and "main" alone where a colour is meant, stand for one of the document's scheme.
std::string WithColours(const PageColours& colours, std::string_view property, std::string value) {
  const ColourWord* only = TakesColour(property) ? FindColourWord(value) : nullptr;
  if (only) return colours.*only->colour;
  for (size_t at = 0; (at = value.find("[[", at)) != value.npos;) {
    const size_t end = value.find("]]", at);
    if (end == value.npos) break;
    const ColourWord* word = FindColourWord(std::string_view(value).substr(at + 2, end - at - 2));
    if (word) value.replace(at, end + 2 - at, colours.*word->colour);
    at += word ? (colours.*word->colour).size() : 2;
  }
  return value;
}

std::string ValueOf(const Node* node) { return std::string(TrimLeft(SourceHead(node))); }

bool UsesColours(Node* first, const Node* last) {
  const Node* const end = last->Next();
  for (const Node* node = first; node && node != end; node = node->Next()) {
    if (!IsLeafNode(node)) continue;
    const std::string value = ValueOf(node);
    if (Contains(value, "[[") || (TakesColour(node->rec.name) && FindColourWord(value))) return true;
  }
  return false;
}

}  // namespace

std::string StyleSheetGenerator::MakeDataStatement(GenerationRun& run, Node* node, DataUse, bool reference) const {
  std::string value = ValueOf(node);
  if (run.completes) value = WithColours(run.document.colours, node->rec.name, std::move(value));
  if (value.empty()) return {};
  return reference ? "&" + node->rec.name + " : " + value : node->rec.name + " : " + value + ";";
}

std::string StyleSheetGenerator::MakeSimpleStatement(GenerationRun&, Node* node, CallForm form) const {
  return (form.reference ? "&" : "") + node->rec.name + " {}";
}

namespace {

// "@media (min-width: 5px)", but "div h1" with the outer selector in the text.
std::string MakeRuleHead(const Node* node) {
  const std::string lead(Trim(GetNodeTextLead(node))), &name = node->rec.name;
  if (lead.empty()) return name;
  return name.starts_with('@') ? name + " " + lead : lead + " " + name;
}

Statement MakeDeclaration(GenerationRun& run, Node* node) { return {run.generator->MakeDataStatement(run, node)}; }
Statement MakeText(GenerationRun& run, Node* node) {
  const bool hasText = HasLinkedFile(node) || ComposeNodeComment(node);
  if (!hasText && IsPartNode(node)) return {};  // its name would become a selector of what follows
  return {.text = hasText ? WriteFileComment(run, node) : DecodeLineBreaks(SourceHead(node)), .hasComment = true};
}
Statement MakeRule(GenerationRun& run, Node* node) {
  if (node->HasChildren()) return {.text = MakeRuleHead(node) + " {", .block = BlockEnd()};
  if (node->rec.name.starts_with('@')) return {MakeRuleHead(node) + ";"};  // "@import"
  return {run.generator->MakeSimpleStatement(run, node)};
}

constexpr NodeRule kFirstRules[] = {
    {Is<IsLeafNode>, MakeDeclaration},
    {Is<IsLinkCommentNode>, WriteNothing},
    {[](const GenerationRun&, const Node* node) { return IsPartOrTextNode(node) && !node->HasChildren(); }, MakeText},
};
constexpr NodeRule kLastRules[] = {{[](const GenerationRun&, const Node*) { return true; }, MakeRule}};

}  // namespace

Statement StyleSheetGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  return ApplyRules(run, node, {kFirstRules, kSharedRules, kLastRules});
}

bool StyleSheetGenerator::StandsFirst(const GenerationRun&, const Node* node) const {
  return node->rec.name.starts_with("@charset");
}

void StyleSheetGenerator::GenerateNodes(GenerationRun& run, Node* first, Node* last) const {
  if (UsesColours(first, last)) LoadColours(run.document, Settings.defaultColorScheme);
  run.baseLevel = first->Level() - 1;
  Generator::GenerateNodes(run, first, last);
}

std::array<bool, 10> FindStyledHeadings(const Node* top) {
  std::array<bool, 10> found = {};
  const Node* end = top->NextOutside();
  for (const Node* node = top->Next(); node != end;) {
    if (IsForReaders(node) || IsSettingNode(node) || IsForeignPartNode(node)) {
      node = node->NextOutside();
      continue;
    }
    const std::string name = IsTrunkNode(node) ? LowerCase(node->rec.name) : "";
    for (size_t i = 0; i < kHeadingTags.size() && !name.empty(); ++i) {
      // Alone, in a list, or as the last of several that narrow each other down.
      if (!Contains(name, std::string(kHeadingTags[i]) + ",") && !name.ends_with(kHeadingTags[i])) continue;
      found[i] = true;
      break;
    }
    node = node->Next();
  }
  return found;
}

namespace {
constexpr CommentForm kComment = {"/*", "  ", "*/"};
const StyleSheetGenerator generator;
const LanguageEntry entry{IsStyleSheetLanguage,
                          generator,
                          {.comment = kComment, .innerComment = kComment, .commentOut = "/* ", .commentOutEnd = " */"}};
}  // namespace
