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

// "[[main]]", and "main" where a colour is meant, stand for one of the document's scheme.
const ColourWord* FindColourWord(std::string_view property, std::string_view value) {
  const bool isMarked = value.starts_with("[[") && value.ends_with("]]") && value.size() > 4;
  if (!isMarked && !TakesColour(property)) return nullptr;
  if (isMarked) value = value.substr(2, value.size() - 4);
  const auto found =
      std::ranges::find_if(kColourWords, [&](const ColourWord& each) { return EqualsNoCase(each.word, value); });
  return found == std::end(kColourWords) ? nullptr : found;
}

std::string ValueOf(const Node* node) { return std::string(TrimLeft(SourceHead(node))); }

bool UsesColours(Node* first, const Node* last) {
  const Node* const end = last->Next();
  for (const Node* node = first; node && node != end; node = node->Next()) {
    if (IsLeafNode(node) && FindColourWord(node->rec.name, ValueOf(node))) return true;
  }
  return false;
}

}  // namespace

std::string StyleSheetGenerator::MakeDataStatement(GenerationRun& run, Node* node, DataUse, bool reference) const {
  std::string value = ValueOf(node);
  if (const ColourWord* word = FindColourWord(node->rec.name, value)) value = run.document.colours.*word->colour;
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
  Statement statement = ApplyRules(run, node, {kFirstRules, kSharedRules, kLastRules});
  PlaceContent(node, statement);
  return statement;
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
    if (IsNoteNode(node) || IsSettingNode(node) || IsForeignPartNode(node)) {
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
