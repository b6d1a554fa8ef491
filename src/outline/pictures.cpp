#include "outline/pictures.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "base/text.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/option.h"

namespace {

bool IsRoot(const Node* node) { return !node->Parent(); }

// What an out node's head says: a value, unless it is a comment or begins with a member operator.
bool HeadHasShift(const Node* node) { return Contains(GetNodeHeadText(node), "shift"); }
bool IsCommentHead(const Node* node) { return GetNodeHeadText(node).starts_with("  "); }
bool IsShiftedArgument(const Node* node) { return IsCommentHead(node) && HeadHasShift(node); }
bool HasValueHead(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  return !head.empty() && !head.starts_with("  ") && !head.starts_with('.') && !head.starts_with("->") &&
         !head.starts_with("::");
}
bool HasHead(const Node* node) { return !GetNodeHeadText(node).empty(); }

bool NamesMedia(const Node* node) { return IsPictureOrMediaFileName(GetNodeHeadText(node)); }
bool IsMediaPart(const Node* node) { return IsPartOrProgNode(node) && NamesMedia(node); }
bool IsMediaFolder(const Node* node) { return IsFolderNode(node) && NamesMedia(node); }
bool IsFolderPart(const Node* node) { return IsPartOrProgNode(node) && IsFolderNode(node); }
bool IsInlinePart(const Node* node) { return IsPartOrProgNode(node) && IsInlineNode(node); }

struct NameBegins {
  std::string_view start;
  bool operator()(const Node* node) const { return node->rec.name.starts_with(start); }
};
struct NameIsOneOf {
  std::vector<std::string_view> names;  // in any case
  bool operator()(const Node* node) const {
    return std::ranges::any_of(names, [&](std::string_view name) { return EqualsNoCase(name, node->rec.name); });
  }
};
bool IsSensor(const Node* node) { return Contains(LowerCase(node->rec.name), "sensor"); }
bool IsAccessor(const Node* node) {
  return IsClassNode(node->Parent()) && (NameBegins{"__get"}(node) || NameBegins{"__set"}(node));
}

struct PictureRule {
  uint8_t kinds;
  LanguageSet languages;
  std::function<bool(const Node*)> fits;  // none: all of them
  Picture picture;
};

constexpr uint8_t kAnyKind = kLeafKinds | kTrunkKinds;
constexpr uint8_t kOut = Kinds(nkOut), kData = kLeafKinds, kClass = Kinds(nkClass), kVirtual = Kinds(nkVirtual);
constexpr uint8_t kFunc = Kinds(nkFunc);
constexpr LanguageSet Any = kAnyLanguage, Text = IsTextLanguage, NoText = ~IsTextLanguage;

// The first that fits gives the picture.
const PictureRule kPictureRules[] = {
    {kAnyKind, Any, IsRoot, Picture::Part},
    {kData, Any, IsInInterfaceNode, Picture::InRelation},
    {kData, Any, IsArgumentNode, Picture::InRelation},
    {kData, Any, IsOutInterfaceNode, Picture::OutRelation},
    {kAnyKind, IsJavaLanguage, IsAggregationNode, Picture::Aggregation},
    {kAnyKind, IsJavaLanguage, IsCompositionNode, Picture::Composition},
    {kAnyKind, IsJavaLanguage, IsMapNode, Picture::Map},
    {kClass, IsJavaLanguage, IsPackageNode, Picture::Package},

    {kOut, Text, IsTransNode, Picture::TransOutData},
    {kOut, Text, {}, Picture::OutData},
    {kOut, IsPerlLanguage, IsShiftedArgument, Picture::ArgumentVector},
    {kOut, IsPerlLanguage, HeadHasShift, Picture::While},
    {kOut, Any, HasValueHead, Picture::Declaration},
    {kOut, Any, {}, Picture::OutData},
    {kData, Text, [](const Node* node) { return IsInOutNode(node) && IsTransNode(node); }, Picture::ElseIf},
    {kData, Any, IsInOutNode, Picture::InOutData},
    {kData, Any, IsTemplateNode, Picture::Template},
    {kData, Any, IsPerlTextBlockNode, Picture::ReturnValue},
    {kData, Text, IsTransNode, Picture::TransInData},
    {kData, Any, {}, Picture::InData},

    {kClass, Text, IsTransNode, Picture::TransChecked},
    {kClass, Text, {}, Picture::Checked},
    {kClass, Any, {}, Picture::Class},
    {kVirtual, Text, IsTransNode, Picture::TransNotChecked},
    {kVirtual, Text, {}, Picture::NotChecked},
    {kVirtual, Any, {}, Picture::VirtualFunc},

    {kFunc, Any, IsTransNode, Picture::TransFunc},
    {kFunc, Any, NameBegins{"img"}, Picture::ImagePart},
    {kFunc, Any, IsImageBodyNode, Picture::InOutData},
    {kFunc, Any, IsMovieBodyNode, Picture::Package},
    {kFunc, Any, IsMediaPart, Picture::TransFunc},
    {kFunc, Text, IsMediaFolder, Picture::TransFunc},
    {kFunc, Any, IsFolderPart, Picture::Package},
    {kFunc, Text, IsFolderNode, Picture::Package},
    {kFunc, NoText, IsInlinePart, Picture::InlineFunc},
    {kFunc, Any, IsPartOrProgNode, Picture::Part},
    {kFunc, Any, IsBreakNode, Picture::Break},
    {kFunc, Any, IsContinueNode, Picture::Break},
    {kFunc, Any, IsExitNode, Picture::Exit},
    {kFunc, Any, IsRaiseNode, Picture::Exit},
    {kFunc, Any, [](const Node* node) { return IsReturnNode(node) && HasHead(node); }, Picture::ReturnValue},
    {kFunc, Any, IsReturnNode, Picture::Return},
    {kFunc, Any, StatementTest{kwCase, kwCatch, kwElseIf}, Picture::ElseIf},
    {kFunc, Any, StatementTest{kwDefault, kwElse, kwFinally}, Picture::Else},
    {kFunc, Any, IsImportNode, Picture::If},
    {kFunc, Any, IsBranchNode, Picture::If},
    {kFunc, Any, IsConstructorNode, Picture::TransFunc},
    {kFunc, Any, IsDestructorNode, Picture::TransFunc},
    {kFunc, IsPythonLanguage, IsAccessor, Picture::TransFunc},
    {kFunc, Any, IsLoopNode, Picture::While},
    {kFunc, Any, IsSuperNode, Picture::While},
    {kFunc, Any, IsForReaders, Picture::InlinePart},
    {kFunc, Text, NameIsOneOf{{"a"}}, Picture::InOutData},
    {kFunc, Text, NameBegins{"<a "}, Picture::InOutData},
    {kFunc, Any, IsDebugPrintNode, Picture::Package},
    {kFunc, Any, IsReprNode, Picture::Package},
    {kFunc, Any, IsTraceNode, Picture::Package},
    {kFunc, Any, IsTestNode, Picture::Package},
    {kFunc, Text | IsVrmlLanguage | IsMarkupLanguage, NameIsOneOf{{"form", "script", "style"}}, Picture::Package},
    {kFunc, IsVrmlLanguage, IsSensor, Picture::Package},
    {kFunc, Any, IsCommentLikeNode, Picture::InlineFunc},
    {kFunc, Any, IsDirectiveNode, Picture::InlineFunc},
    {kFunc, NoText, IsLabelNode, Picture::InlineFunc},
    {kFunc, Any, IsLinkCommentNode, Picture::InlineFunc},
    {kFunc, Text | IsStyleSheetLanguage, IsWrittenAsTag, Picture::InlineFunc},
    {kFunc, IsVrmlLanguage, NameIsOneOf{{"children", "choice", "Transform", "Group"}}, Picture::InlineFunc},
};

constexpr Picture kKindPictures[] = {Picture::InData, Picture::OutData,     Picture::InOutData,
                                     Picture::Class,  Picture::VirtualFunc, Picture::Func};

void GivePicture(Node* node, int language) {
  if (IsFuncNode(node)) {
    node->rec.keywordCode = IsTextLanguage(language) ? kNotClassified : ClassifyKeyword(node->rec.name, language);
  }
  const auto picture = static_cast<uint8_t>(ChoosePicture(node));
  if (picture == node->picture) return;
  node->picture = picture;
  node->Owner().RowChanged(node);
}

}  // namespace

Picture ChoosePicture(const Node* node) {
  if (option::ShowNodeKindSimple) return IsRoot(node) ? Picture::Part : kKindPictures[node->rec.kind];
  const int language = GetTreeLanguage(node);
  for (const PictureRule& rule : kPictureRules) {
    if (rule.kinds >> node->rec.kind & 1 && rule.languages(language) && (!rule.fits || rule.fits(node))) {
      return rule.picture;
    }
  }
  return Picture::Func;
}

void UpdateNodeImage(Node* node) {
  if (!node || option::ShowNodeKindNone || Busy::With(Reason::Loading) || Busy::With(Reason::MailImport)) return;
  GivePicture(node, GetTreeLanguage(node));
}

void UpdateTreeImages(Tree& tree) {
  if (option::ShowNodeKindNone || Busy::With(Reason::Loading)) return;
  const int language = GetTreeLanguage(tree);
  size_t done = 0;
  for (Node* node = tree.Root(); node; node = node->Next()) {
    if (++done % 1000 == 0) {
      ShowProgress({.done = done,
                    .count = tree.Count(),
                    .japanese = "ﾉｰﾄﾞｲﾒｰｼﾞ設定中... ",
                    .english = "Setting node image... "});
    }
    GivePicture(node, language);
  }
  EndProgress();
}
