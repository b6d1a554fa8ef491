#include "srcgen/style_sheet_generator.h"

#include "base/paths.h"
#include "base/text.h"
#include "outline/linked_files.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/styles.h"
#include "outline/text_lead.h"
#include "settings/settings.h"
#include "srcgen/node_comments.h"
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

// "main" and "[[main]]" stand for a colour of the document's scheme.
std::string WithColour(const PageColours& colours, const std::string& value) {
  std::string_view word = value;
  if (word.starts_with("[[") && word.ends_with("]]") && word.size() > 4) word = word.substr(2, word.size() - 4);
  for (const ColourWord& each : kColourWords) {
    if (EqualsNoCase(each.word, word)) return colours.*each.colour;
  }
  return value;
}

}  // namespace

std::string StyleSheetGenerator::MakeDataStatement(GenerationRun& run, Node* node, DataUse, bool reference) const {
  const std::string value = WithColour(run.document.colours, SourceHead(node));
  if (value.empty()) return {};
  return reference ? "&" + node->rec.name + " : " + value : node->rec.name + " : " + value + ";";
}

std::string StyleSheetGenerator::MakeSimpleStatement(GenerationRun&, Node* node, CallForm form) const {
  return (form.reference ? "&" : "") + node->rec.name + " {}";
}

static std::string MakeRuleHead(const Node* node) {
  const std::string lead(Trim(GetNodeTextLead(node)));
  return lead + (lead.empty() ? "" : " ") + node->rec.name + " {";
}

Statement StyleSheetGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  if (IsLeafNode(node)) return {MakeDataStatement(run, node, DataUse::Statement, false)};
  if (IsForeignPartNode(node)) return {.skipsSubtree = true};
  if (IsPatternNode(node) || IsLinkCommentNode(node)) return {};
  if (run.KeywordOf(node) == kwContinued && node->HasChildren())
    return {.block = BlockEnd{.text = "", .indents = false}};
  if (node->HasChildren()) return {.text = MakeRuleHead(node), .block = BlockEnd()};
  if (IsPartOrTextNode(node)) {
    const bool hasText = HasLinkedFile(node) || ComposeNodeComment(node);
    return {.text = hasText ? WriteFileComment(run, node) : DecodeLineBreaks(SourceHead(node)), .hasComment = true};
  }
  if (IsCommentLikeNode(node)) return {.text = WriteFileComment(run, node), .hasComment = true};
  return {MakeSimpleStatement(run, node, {})};
}

void StyleSheetGenerator::GenerateNodes(GenerationRun& run, Node* first, Node* last) const {
  LoadColours(run.document, Settings.defaultColorScheme);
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
