#include "srcgen/style_sheet_generator.h"

#include "base/text.h"
#include "outline/linked_files.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/styles.h"
#include "settings/settings.h"
#include "srcgen/node_comments.h"
#include "srcgen/node_rules.h"

namespace {

// Others have words of their own: "vertical-align : sub".
bool TakesColour(std::string_view property) {
  const std::string name = LowerCase(property);
  return name.ends_with("color") || name.starts_with("border") || name.starts_with("outline") ||
         HasWord(" background fill stroke ", name);
}

// "[[main]]" anywhere, and "main" alone where a colour is meant, stand for one of the document's scheme.
std::string WithColours(const PageColours& colours, std::string_view property, std::string value) {
  const std::string* only = TakesColour(property) ? FindColour(colours, value) : nullptr;
  if (only) return *only;
  for (size_t at = 0; (at = value.find("[[", at)) != value.npos;) {
    const size_t end = value.find("]]", at);
    if (end == value.npos) break;
    const std::string* colour = FindColour(colours, std::string_view(value).substr(at + 2, end - at - 2));
    if (colour) value.replace(at, end + 2 - at, *colour);
    at += colour ? colour->size() : 2;
  }
  return value;
}

std::string ValueOf(const Node* node) { return std::string(TrimLeft(SourceHead(node))); }

bool UsesColours(Node* first, const Node* last) {
  const Node* const end = last->Next();
  for (const Node* node = first; node && node != end; node = node->Next()) {
    if (!IsLeafNode(node)) continue;
    const std::string value = ValueOf(node);
    if (Contains(value, "[[") || (TakesColour(node->rec.name) && FindColour({}, value))) return true;
  }
  return false;
}

}  // namespace

std::string StyleSheetGenerator::MakeDataStatement(GenerationRun& run, Node* node, DataUse) const {
  std::string value = ValueOf(node);
  if (run.completes) value = WithColours(run.document.colours, node->rec.name, std::move(value));
  return value.empty() ? value : node->rec.name + " : " + value + ";";
}

std::string StyleSheetGenerator::MakeSimpleStatement(GenerationRun&, Node* node, CallForm) const {
  return node->rec.name + " {}";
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
  const bool hasText = HasLinkedFile(node) || ComposeNodeComment(run, node);
  if (!hasText && IsPartNode(node)) return {};  // its name would become a selector of what follows
  return {.text = hasText ? WriteTextAndFiles(run, node) : DecodeLineBreaks(SourceHead(node)), .hasComment = true};
}

// What the rules of a skin lack, which stand in many outlines: a picture that was narrowed lost its shape, drawings
// stood out of their column, and of lines that a window scrolls paper showed the beginning.
std::string_view BesideSkinRule(const GenerationRun& run, const Node* node) {
  const Node* sheet = node->Parent();
  if (!run.completes || !IsPartNode(sheet) || GetNodeHeadText(sheet) != ".css") return {};
  const auto sets = [node](const char* property) { return FindChild(node, NodeNamed{property}) != nullptr; };
  if (node->rec.name == "img" && sets("max-width") && !sets("height")) {
    return "embed, object { max-width : 100%; }\nimg[width] { height : auto; }\n";
  }
  const bool isScrolled = node->rec.name == "pre" && sets("overflow") && !sets("white-space");
  return isScrolled ? "@media print { pre { white-space : pre-wrap; } }\n" : "";
}
Statement MakeRule(GenerationRun& run, Node* node) {
  if (node->HasChildren()) {
    return {.text = std::string(BesideSkinRule(run, node)) + MakeRuleHead(node) + " {", .block = BlockEnd()};
  }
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
const StyleSheetGenerator generator;
const LanguageEntry entry{
    IsStyleSheetLanguage, generator, {.comment = {"/*", "  ", "*/"}, .commentOut = "/* ", .commentOutEnd = " */"}};
}  // namespace
