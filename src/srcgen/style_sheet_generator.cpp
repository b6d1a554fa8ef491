#include "srcgen/style_sheet_generator.h"

#include "base/paths.h"
#include "base/text.h"
#include "outline/linked_files.h"
#include "outline/node_text.h"
#include "outline/part_tests.h"
#include "outline/styles.h"
#include "outline/text_parts.h"
#include "outline/text_scan.h"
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

bool IsForeignPart(const Node* node) { return IsPartNode(node) && !HasPatOrNoExtHead(node); }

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
  if (IsForeignPart(node)) return {.skipsSubtree = true};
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

TypedLine StyleSheetGenerator::ConvertLineToNodeText(std::string_view line, const TypedPlace& place) const {
  const auto find = [&](char token) {
    for (TopLevelScan scan(line, kStyleSheet); scan.Next();) {
      if (*scan == token) return scan.At();
    }
    return std::string_view::npos;
  };
  TypedLine typed{std::string(line)};
  const auto offer = [&](std::string_view rest) {
    if (!rest.empty()) typed.entries.emplace_back(rest);
  };
  if (place.isLeaf) {
    if (const size_t end = find(';'); end != line.npos) {
      offer(TrimLeft(line.substr(end + 1)));
      line = TrimRight(line.substr(0, end));
      typed.text = line;
    }
    if (const size_t colon = find(':'); colon != line.npos) {
      typed.text =
          std::string(TrimRight(line.substr(0, colon))) + " // " + std::string(TrimLeft(line.substr(colon + 1)));
    }
  } else if (const TextPair rule = SplitAt(line, "{"); rule.found) {
    typed.text = TrimRight(rule.before);
    offer(Trim(SplitAt(rule.after, "}").before));
  }
  return typed;
}

std::array<bool, 10> FindStyledHeadings(const Node* top) {
  std::array<bool, 10> found = {};
  const Node* end = top->NextOutside();
  for (const Node* node = top->Next(); node != end;) {
    if (IsNoteNode(node) || IsSettingNode(node) || IsForeignPart(node)) {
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
