// What belongs to a trunk apart from texts: the lines to the trunks below it, its stem with a figure for each child,
// and the arrows along the stem that show where data flows.

#include "base/text.h"
#include "base/words.h"
#include "diagram/drawing.h"
#include "outline/declarations.h"
#include "outline/flow_target.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "srcgen/data_statements.h"

namespace {

bool EndsFlow(const Node* node) {
  return IsBreakNode(node) || IsContinueNode(node) || IsReturnNode(node) || IsRaiseNode(node);
}
bool LeavesEarly(const Node* trunk) { return trunk->Parent() && EndsFlow(trunk->LastChild()); }

// Where the stem ends: behind the last child, or at it when that leaves the block.
int StemRows(const Drawing& drawing, const Node* trunk) {
  return drawing.ChildCount(trunk) + (LeavesEarly(trunk) ? 0 : 1);
}
Point StemEnd(const Drawing& drawing, Point place, int rows) { return {place.x, place.y + rows * drawing.rowHeight}; }

// The statement that an "else", a "case" or a "catch" goes on from.
Node* ContinuedStatement(const Drawing& drawing, Node* node) {
  const TKeywordCode code = KeywordOf(node);
  if (code == kwCase || code == kwElseIf) {
    Node* before = node->PrevSibling();
    while (before && (IsDeclarationNode(before) || IsPatternOrCommentNode(before))) before = before->PrevSibling();
    return before == drawing.range.leftOut ? nullptr : before;
  }
  constexpr KeywordSet kContinuing{kwCatch, kwDefault, kwElse, kwExcept, kwFinally};
  return kContinuing(code) ? drawing.PrevCodeSibling(node) : nullptr;
}

void DrawTrunkLink(Drawing& drawing, Node* trunk, Point place, Node* child) {
  const DrawingColours& colours = drawing.colours;
  const bool sparse = drawing.options.trunksOnly;
  const bool isText = IsTextLanguage(drawing.language);
  const bool ownerIsClass = IsClassNode(trunk), childIsClass = IsClassNode(child);
  const Point target = drawing.PlaceOf(child);
  const Point slot = drawing.SlotOf(place, drawing.SlotNumber(child));

  const bool isType = childIsClass && (HasDataTypeDeclHead(child) || IsArgumentNode(child));
  const bool ownerIsRecord = ownerIsClass && (HasRecordLikeHead(trunk) || IsArgumentNode(trunk));
  if (!isType && ownerIsClass != childIsClass && !ownerIsRecord) {
    if (option::DisplayForPrint || !drawing.IsVisible(colours.trunkSecond)) return;
    Node* before = drawing.PrevCodeSibling(child);
    if (!sparse && ownerIsClass && drawing.IsDrawnTrunk(before) && IsFuncOrVirtualNode(before) &&
        IsFuncOrVirtualNode(child)) {
      drawing.Line(drawing.PlaceOf(before), target, colours.trunkSecond);
    }
    return drawing.Line(place, target, colours.trunkSecond);
  }
  if (!drawing.IsVisible(colours.trunk)) return;
  if (isType) {
    if (!sparse && !isText) {
      drawing.Line(slot, StemEnd(drawing, target, drawing.ChildCount(child) + 1), colours.trunkSecond);
      drawing.Line(slot, target, colours.trunkSecond);
    }
    return drawing.Line(place, target, colours.trunkSecond);
  }
  if ((ownerIsClass || childIsClass) && !(ownerIsClass && HasDataTypeDeclHead(trunk))) {
    return drawing.Line(place, target, IsPackageNode(trunk) ? colours.trunkSecond : colours.trunk);
  }

  Colour pen = trunk->Parent() ? colours.trunk : colours.trunkSecond;
  if (trunk->Parent() || IsKeyword(child->rec.name, drawing.language)) {
    if (!(Settings.treatCondDisp && IsCompoundStatementNode(child))) drawing.Line(place, target, pen);
    if (!sparse && !isText && KeywordOf(child) != kwContinued) {
      pen = colours.trunkSecond;
      drawing.Line(slot, StemEnd(drawing, target, StemRows(drawing, child)), pen);
      drawing.Line(slot, target, pen);
    }
  } else {
    drawing.Line(place, target, pen);
  }
  if (drawing.language != kLisp && (sparse || !IsControlBlockNode(child))) return;

  if (const Node* from = ContinuedStatement(drawing, child); drawing.IsDrawnTrunk(from)) {
    drawing.Line(drawing.PlaceOf(from), target, pen);
  }
  const Node* data = drawing.PrevCodeSibling(child);
  if (!data || !IsDeclarationNode(data)) return;
  Point start = drawing.SlotOf(place, drawing.SlotNumber(data));
  if (IsInNode(data)) {
    start.x += kLinkGap;
    return drawing.Line(start, target, isText ? colours.dataDef : colours.leaf);
  }
  drawing.Line(start, target, IsClassNode(data) ? colours.trunk : colours.trans);
}

void DrawTrunkLinks(Drawing& drawing, Node* trunk, Point place) {
  if (trunk == drawing.options.selected && IsTextLanguage(drawing.language) && drawing.trunkCount > 1) return;
  // Pages that lie in a folder of their own belong to that folder.
  const Node* folder = IsTextLanguage(drawing.language) ? FindFolderNode(trunk) : nullptr;
  if (folder && drawing.Find(folder) && folder != drawing.range.first) return;
  for (Node* child = drawing.FirstChild(trunk); child; child = child->NextSibling()) {
    const DrawnNode* drawn = drawing.Find(child);
    if (!drawn) break;
    if (drawn->column > 0) DrawTrunkLink(drawing, trunk, place, child);
  }
}

void DrawStem(Drawing& drawing, Node* trunk, Point place) {
  const DrawingColours& colours = drawing.colours;
  const StemColours stem = StemColoursOf(colours, trunk);
  drawing.Line(place, StemEnd(drawing, place, StemRows(drawing, trunk)), stem.line);
  if (drawing.options.trunksOnly || drawing.options.withoutDataFigures) return;

  const bool isText = IsTextLanguage(drawing.language);
  const Node* before = drawing.PrevCodeSibling(trunk);
  const Node* first =
      NextSiblingWhere(drawing.FirstChild(trunk), [](const Node* n) { return !IsPatternOrCommentNode(n); });
  const std::string name = LowerCase(trunk->rec.name);
  Colour head = stem.head;
  if (IsControlBlockNode(trunk) && before && IsDeclarationNode(before)) {
    if (drawing.language != kLisp || KeywordOf(trunk) == kwCase) {
      head = IsInNode(before)      ? (isText ? colours.dataDef : colours.leaf)
             : IsClassNode(before) ? colours.classNode
                                   : colours.trans;
    }
  } else if (IsFuncNode(trunk) && (name == "for" || name == "foreach") && IsArgumentNode(first)) {
    head = isText || IsDeclaringNode(const_cast<Node*>(first)) ? colours.dataDef : colours.leaf;
    drawing.Line(place, {place.x - kLinkGap, place.y + drawing.rowHeight}, head);
  }
  DrawStemHead(drawing, trunk, place, head);

  if (LeavesEarly(trunk) || IsLoopNode(trunk) || HasContinuationSibling(trunk)) return;
  const Point end = StemEnd(drawing, place, drawing.ChildCount(trunk) + 1);
  if (drawing.options.isCompiledApplet) {
    DrawNodeFigure(drawing, trunk, end, 1, stem.foot);
  } else {
    DrawStemFoot(drawing, trunk, end, stem.foot);
  }
}

bool IsJavaObjectName(std::string_view name) {
  return name == "Math" || name == "Runtime" || name == "super" || name == "System" || name == "this";
}

bool IsTypedefStructNode(const Node* node) { return GetNodeHeadText(node) == "typedef struct"; }

// Which side of the stem an arrow runs on tells a call on the object before it from any other use.
bool RunsOnLeft(const Drawing& drawing, Node* start, const Node* end) {
  const Node* next = GetNextCodeSibling(start);
  if (IsClassNode(start) && HasTypeScopeHead(start) && next &&
      (IsOutNode(next) || (IsClassNode(next) && IsTypedefStructNode(start)))) {
    return true;
  }
  const int language = drawing.language;
  const bool gives = IsInNode(start) || (IsClassNode(start) && IsTransNode(start)) ||
                     (IsFuncOrVirtualNode(start) && IsThrowsNode(start));
  if (gives && end == next && IsFuncOrVirtualNode(end) && !IsStaticNode(end)) {
    const TNodeRec& rec = end->rec;
    const bool isMember = drawing.IsMember(end) && !Contains(rec.name, "::");
    const bool isKnown = IsJavaLanguage(language) && IsJavaObjectName(rec.Qualifier());
    if ((isMember || HasEmptyCallParens(rec.name)) && !isKnown &&
        (!IsWebLanguage(language) || rec.Qualifier() == "Date")) {
      return true;
    }
  }
  if (!IsInNode(start) && !(IsInOutNode(start) && IsTransNode(start)) && !IsTransCallNode(start)) return false;
  if (end != start->Next()) return false;
  const std::string head = GetNodeHeadText(end);
  return (IsDataNode(end) && head.starts_with("[]")) ||
         (IsOutNode(end) && head.find("[]", 1) != std::string::npos && head.ends_with("[]")) ||
         (IsBasicLanguage(language) && IsDataNode(end) && head.starts_with("()"));
}

// Returns the colour it chose.
Colour DrawFlowArrow(Drawing& drawing, Node* start, const Node* end, Point from, Point to, Colour colour) {
  if (!drawing.options.forFile) {
    ++from.y;
    --to.y;
  }
  if (IsClassNode(start) && drawing.IsVisible(colour)) colour = drawing.colours.classNode;
  const int side = RunsOnLeft(drawing, start, end) ? -2 : 2;
  if (IsClassNode(start)) from.y -= 2;
  drawing.Add(FigureKind::Arrow, FigureStyle::Outlined, colour, {{from.x + side, from.y}, {to.x + side, to.y}});
  return colour;
}

// An in node comes in from the left, the others go out to the right; what is only pointed to does neither.
void DrawFlowEnd(Drawing& drawing, const Node* node, Point slot, Colour colour) {
  const std::string head = GetNodeHeadText(node);
  if (head.starts_with('*') || head.starts_with('&') || (drawing.language == kDelphi && head.starts_with('@'))) return;
  if (IsInNode(node)) drawing.Line({slot.x - kLinkGap, slot.y}, slot, colour);
  if (IsOutOrInOutNode(node)) drawing.Line(slot, {slot.x + kLinkGap, slot.y}, colour);
}

void DrawDeclarationFlow(Drawing& drawing, Node* node, Node* target, Point place, Colour colour) {
  while (target && target->Parent() && (IsEmptyPlaceholderNode(target) || IsPatternOrCommentNode(target)) &&
         target->NextSibling()) {
    target = target->NextSibling();
  }
  if (!target || !target->Parent() || target == node) return;
  if (IsFuncOrVirtualNode(node)) colour = drawing.colours.trans;
  const int from = drawing.SlotNumber(node);
  const int to = drawing.SlotNumber(target) - target->HasChildren();
  const Point slot = drawing.SlotOf(place, from), end = drawing.SlotOf(place, to);
  if (to != from) colour = DrawFlowArrow(drawing, node, target, slot, end, colour);
  DrawFlowEnd(drawing, node, slot, colour);
  DrawFlowEnd(drawing, target, end, colour);
}

void DrawStatementFlow(Drawing& drawing, Node* node, Point slot, Colour colour) {
  Node* next = GetNextCodeSibling(node);
  if (!next) return;
  const bool isTypeWithName = IsCOrCppLanguage(drawing.language) && IsClassNode(node) && HasTypeScopeHead(node) &&
                              (IsOutNode(next) || (IsClassNode(next) && IsTypedefStructNode(node)));
  const bool isValue = IsOutNode(node) && IsFormulaTextNode(next);
  if (isTypeWithName || isValue) {
    DrawFlowArrow(drawing, node, next, slot, {slot.x, slot.y + drawing.rowHeight}, colour);
  }
}

void DrawChild(Drawing& drawing, Node* child, Node* flowTarget, Point place) {
  const Point slot = drawing.SlotOf(place, drawing.SlotNumber(child));
  Colour outer = drawing.colours.trunk, pen = outer;
  if (!IsFuncNode(child) || child->HasChildren() || !(IsUnderscoreNode(child) || IsPatternNode(child))) {
    const std::vector<Ring> rings = RingsOf(drawing.colours, child);
    outer = rings.front().colour;
    for (const Ring& ring : rings) pen = DrawNodeFigure(drawing, child, slot, ring.style, ring.colour);
  }
  if (IsInterfaceLeafNode(child) || IsTextLanguage(drawing.language)) return;
  if (IsDeclarationNode(child)) {
    DrawDeclarationFlow(drawing, child, flowTarget, place, outer);
  } else {
    DrawStatementFlow(drawing, child, slot, pen);
  }
}

void DrawChildren(Drawing& drawing, Node* trunk, Point place) {
  if (drawing.options.trunksOnly) return;
  std::vector<Node*> children;
  for (Node* child = drawing.FirstChild(trunk); child && drawing.Find(child); child = child->NextSibling()) {
    children.push_back(child);
  }
  const std::vector<Node*> targets = GetDeclFlowTargets(children);
  for (size_t i = 0; i < children.size(); ++i) {
    Node* child = children[i];
    if (drawing.Find(child)->hidden || (drawing.options.withoutDataFigures && IsDataNode(child))) continue;
    if (IsTextLanguage(drawing.language) && child->HasChildren()) continue;
    DrawChild(drawing, child, targets[i], place);
  }
}

}  // namespace

void DrawTrunk(Drawing& drawing, Node* trunk) {
  const Point place = drawing.PlaceOf(trunk);
  DrawTrunkLinks(drawing, trunk, place);
  DrawStem(drawing, trunk, place);
  DrawChildren(drawing, trunk, place);
}
