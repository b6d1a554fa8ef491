// The commands that toggle the signs of nodes. Some signs can't stand together: the new one drives out the other.
#include "editing/signs.h"

#include <algorithm>
#include <array>
#include <bit>
#include <span>
#include <string>
#include <string_view>

#include "base/dates.h"
#include "base/text.h"
#include "editing/edit.h"
#include "editing/image_nodes.h"
#include "editing/title_editor.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/setting_nodes.h"
#include "outline/sign_captions.h"
#include "platform/clock.h"
#include "settings/command.h"
#include "settings/menu_model.h"

namespace {

// What the items that toggle a sign call it, by sign.
constexpr std::array<std::string_view, 13> SignNames = {"sync",     "private",  "protected", "final",  "static",
                                                        "argument", "throws",   "transient", "native", "const",
                                                        "friend",   "template", "public"};

// "static " to "static(&S)", unless the caption marks a letter itself.
std::string AddAcceleratorToCaption(std::string_view caption) {
  std::string result(TrimRight(caption));
  if (!result.empty() && !Contains(result, "&"))
    result += "(&" + UpperCase(result.substr(0, CharLength(result, 0))) + ")";
  return result;
}

// For documents of no language: every meaning that a sign has somewhere.
constexpr std::string_view NodeAttrCaptions[] = {
    "sync/override/inherited/Set(&Y) ",
    "private/array(&V) ",
    "protected/hash(&R) ",
    "final/var/message/ByVal/ref(&F) ",
    "static(&S) ",
    "argument/&inner/inline/export ",
    "throw(s)/class/X().Y()(&L) ",
    "trans/property/outer/new X.Y()(class) ",
    "native/extern(al)/handle/key/stdcall(&X) ",
    "const/published(&C) ",
    "interface/abstract(&A) ",
    "template/assembler(&T) ",
    "public(data)/friendly(class/func)(&B) ",
};

void UpdateNodeAttrMenu(const MenuItem&) {
  const Node* node = MainDocument().tree.Selected();
  const bool general = MainDocument().language == kNone;
  bool showsAny = false;
  for (size_t sign = 0; sign < SignNames.size(); ++sign) {
    const std::string name = std::string(SignNames[sign]) + "2";
    if (MenuItem* item = FindItem(name)) item->checked = node->rec.signs >> sign & 1;
    std::string_view caption;
    if (general) {
      caption = NodeAttrCaptions[sign];
    } else if (node->Parent()) {
      caption = GetAttributeCaption(static_cast<int>(sign), node, MainDocument().language);
    }
    if (!caption.empty()) CaptionItem(name, AddAcceleratorToCaption(caption));
    ShowItem(name, !caption.empty());
    EnableItem(name, !caption.empty());
    showsAny |= !general && !caption.empty();
  }
  ShowItem("MenuToDefault", showsAny);
}

const MenuRuleEntry updateNodeAttrMenu{"MenuChangeNodeAttr", UpdateNodeAttrMenu};

int BitOf(uint32_t sign) { return std::countr_zero(sign); }

struct SignRule {
  uint32_t added;                       // one of these
  uint32_t removed;                     // goes, if the node has it
  bool (*fits)(const Node*) = nullptr;  // none: always
};
bool IsOutsideText(const Node* node) { return !IsTextLanguage(GetTreeLanguage(node)); }
bool IsTextClass(const Node* node) { return IsClassNode(node) && IsTextLanguage(GetTreeLanguage(node)); }

// The first that fits.
constexpr SignRule kExclusions[] = {
    {nsArgument, nsTemplate},
    {nsFinal, nsTemplate, IsInterfaceNode},
    {nsFinal, nsNative, IsInterfaceNode},
    {nsNative, nsFinal, IsInterfaceNode},
    {nsNative, nsTemplate, IsInterfaceNode},
    {nsTemplate, nsArgument},
    {nsTemplate, nsFinal, IsInterfaceNode},
    {nsTemplate, nsNative, IsInterfaceNode},
    {nsPrivate | nsPublic, nsProtected, IsOutsideText},
    {nsProtected | nsPublic, nsPrivate, IsOutsideText},
    {nsPrivate | nsProtected, nsPublic, IsOutsideText},
    {nsPrivate, nsArgument, IsTextClass},
    {nsArgument, nsPrivate, IsTextClass},
};
// A class stands in one relation to the others.
constexpr uint32_t kRelations = nsSync | nsFinal | nsNative | nsConst | nsTemplate;
constexpr SignRule kRelationRules[] = {
    {kRelations, nsSync, IsActiveClassNode},
    {kRelations, nsFinal, [](const Node* node) { return IsAggregationNode(node); }},
    {kRelations, nsTemplate, [](const Node* node) { return IsCompositionNode(node); }},
    {kRelations, nsConst, [](const Node* node) { return IsPackageNode(node); }},
    {kRelations, nsNative, [](const Node* node) { return IsMapNode(node); }},
};

uint32_t SignToRemove(const Node* node, uint32_t added, std::span<const SignRule> rules) {
  for (const SignRule& rule : rules) {
    const bool applies = rule.added & added && rule.removed != added && SignTest{rule.removed}(node);
    if (applies && (!rule.fits || rule.fits(node))) return rule.removed;
  }
  return 0;
}

void ToggleSign(Node* node, uint32_t sign) {
  SignTest{sign}(node) ? RemoveNodeSign(node, BitOf(sign)) : GiveSign(node, sign);
}

// A remark of a review that is left out says who did that, and when; what its head said before stays behind that.
void NoteAssessment(Node* node) {
  if (!IsCmmNode(node) || !IsTrunkNode(node) || !IsTextLanguage(GetTreeLanguage(node))) return;
  constexpr std::string_view kAssessed = "Assessed as excluded(", kBehind = " - ";
  const std::string head = GetNodeHeadText(node);
  if (IsTransNode(node)) {
    if (head.starts_with(kAssessed)) SetNodeHead(node, std::string(SplitAt(head, kBehind).after));
    return;
  }
  SetNodeKind(node, nkFunc);
  ReadSetting(node->Owner(), "_author");
  SetNodeHead(node, std::string(kAssessed) + FormatDate(Now(), "yy/mm/dd") + ") by " +
                        DocumentOf(node).settings.author + (head.empty() ? "" : std::string(kBehind) + head));
}

uint32_t SignCalled(std::string_view name) {
  if (name == "trans") return nsTrans;
  const auto sign = std::ranges::find(SignNames, name);
  return sign == SignNames.end() ? 0 : 1u << (sign - SignNames.begin());
}

void ToggleNodeAttribute(Command& command) {
  Document& document = FocusedDocument();
  const uint32_t sign = SignCalled(command.variant);
  if (!sign || IsEditingTitle(document)) return;
  const std::vector<Node*> nodes = TakeOperand(document, {Shape::Siblings, Shape::Level}).nodes;
  SetMark(document, nullptr);
  if (!nodes.front()->Parent()) return;
  const TreeEdit edit(document, Reason::Replacing);
  for (Node* node : nodes) {
    if (sign == nsTrans) NoteAssessment(node);
    ToggleSign(node, sign);
    AddMissingThumbnail(node);
  }
}
const CommandEntry toggleNodeAttribute{"ToggleNodeAttribute", ToggleNodeAttribute};

void RemoveAllSigns(Command&) {
  Document& document = FocusedDocument();
  if (IsEditingTitle(document)) return;
  const std::vector<Node*> nodes = TakeOperand(document).nodes;
  const TreeEdit edit(document, Reason::Replacing);
  for (Node* node : nodes) SetNodeSigns(node, "");
}
const CommandEntry removeAllSigns{"RemoveAllSigns", RemoveAllSigns};

// Parts in a programming language are written into the source, or stay files of their own.
template <bool inlined>
void InlineProgramParts(Command&) {
  Document& document = MainDocument();
  const TreeEdit edit(document, Reason::Replacing);
  for (Node* node = document.tree.At(1); node; node = node->Next()) {
    if (IsSourcePartNode(node) && IsArgumentNode(node) != inlined) ToggleSign(node, nsArgument);
  }
}
const CommandEntry inlineProgramParts{"InlineProgramParts", InlineProgramParts<true>};
const CommandEntry deInlineProgramParts{"DeInlineProgramParts", InlineProgramParts<false>};

void MakeBlockComment(Command&) {
  Node* node = FocusedDocument().tree.Selected();
  if (!node->Parent()) return;
  SetNodeName(node, "_bcomment");
}
const CommandEntry makeBlockComment{"MakeBlockComment", MakeBlockComment};

}  // namespace

void GiveSign(Node* node, uint32_t sign) {
  if (SignTest{sign}(node)) return;
  const uint32_t removed = SignToRemove(node, sign, kExclusions) | SignToRemove(node, sign, kRelationRules);
  for (uint32_t rest = removed; rest; rest &= rest - 1) RemoveNodeSign(node, BitOf(rest));
  AddNodeSign(node, BitOf(sign));
}
