#include "diagram/colours.h"

#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "outline/declarations.h"
#include "outline/document.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_walk.h"
#include "srcgen/data_statements.h"

namespace {

// A file has these whatever the settings say, so that it reads on white paper too.
constexpr std::array<Colour, 14> kFileMemberColours = {0xFFFF66, 0xFFFF00, 0xFFCC99, 0xFFCC66, 0xFFCC00,
                                                       0xFF99FF, 0xFF99CC, 0xFF9966, 0xFF9900, 0xFF6666,
                                                       0xFF6600, 0xFF3300, 0xFF0066, 0xFF0000};

// The colour of the sign at this place in the order; counted ones alone where a ring stands for each of them.
Colour SignAt(const DrawingColours& colours, const Node* node, int place, bool counted, Colour missing) {
  return GetSignColor(node, place, counted, colours.bySign).value_or(missing);
}

}  // namespace

DrawingColours CurrentColours(bool forFile) {
  DrawingColours colours{Settings.diagramColours[0]};
  colours.dataDefName = Settings.dataDefNameColour;
  colours.comment = Settings.commentNodeColour;
  colours.link = Settings.linkColour;
  colours.relation = Settings.relationColour;
  colours.classNode = Settings.classColour;
  colours.bySign = {.signs = colours.signs,
                    .argumentLeaf = colours.signs[11],
                    .publicNode = colours.signs[12],
                    .privateNode = colours.signs[1],
                    .protectedNode = colours.signs[2]};
  colours.isFile = forFile;
  return colours;
}

bool IsDataFlowDocument(const Node* node) { return HasExtension(DocumentOf(node).fileName, ".dfl"); }

bool ThrowsClass(const Node* node) {
  const int language = GetTreeLanguage(node);
  const TKeywordCode code = KeywordOf(node);
  return (code == kwThrow && (IsCppFamilyLanguage(language) || IsJavaLanguage(language))) ||
         (code == kwThrows && IsJavaLanguage(language)) || (code == kwRaise && language == kDelphi);
}

std::string SuperClassNameAround(const Node* node) {
  const Node* around = GetEnclosingClassNode(node);
  if (!around) return {};
  const Node* child = NextSiblingWhere(around->FirstChild(),
                                       [](const Node* each) { return !IsClassNode(each) || !IsInterfaceNode(each); });
  if (IsClassNode(child)) return std::string(child->rec.Qualifier());
  return IsPascalLanguage(GetTreeLanguage(node)) ? "TObject" : "super";
}

Colour GetNodeColor(const DrawingColours& colours, Node* node) {
  const int language = GetTreeLanguage(node);
  if (IsDataFlowDocument(node)) {
    if (!node->rec.Unqualified()) return colours.classNode;
    if (IsTextLanguage(language)) return colours.dataDef;
    return colours.leaf;
  }
  if (IsInterfaceLeafNode(node)) return colours.relation;
  if (IsTemplateNode(node)) return colours.bySign.signs[11];
  if (IsTextLanguage(language)) return colours.dataDef;
  return IsDeclaringNode(node) && !IsHtmlAttributeNode(node) ? colours.dataDef : colours.leaf;
}

Colour GetMemberNameColor(const DrawingColours& colours, std::string_view name) {
  unsigned hash = 0;
  for (const char byte : LowerCase(name)) hash = (static_cast<unsigned char>(byte) + 2 * hash) % 14;
  const size_t entry = (hash + 1) % 14;
  const Colour colour = colours.classes[entry];
  if (colour == colours.canvas) return colours.memberName;
  if (!colours.isFile) return colour;
  return colour == 0 ? 0 : kFileMemberColours[entry];
}

std::vector<Ring> RingsOf(const DrawingColours& colours, Node* node) {
  const SignColours& signs = colours.bySign;
  const bool isData = IsDataNode(node);
  const int single = IsOutOrInOutNode(node) ? 2 : 1;
  if (IsInterfaceLeafNode(node)) return {{single, colours.trunk}};

  const int count = std::min(CountColorSigns(node), 3);
  const auto sign = [&](int place, bool counted, Colour missing) {
    return SignAt(colours, node, place, counted, missing);
  };
  if (const Colour access = GetAccessColor(node, signs).value_or(0)) {
    const Colour first = sign(0, true, colours.trunk);
    if (count <= 1) return {{single, access}};
    if (count == 2) return isData ? std::vector<Ring>{{single, first}} : std::vector<Ring>{{2, access}, {1, first}};
    const Colour second = sign(1, true, colours.trunk);
    return isData ? std::vector<Ring>{{2, second}, {1, first}}
                  : std::vector<Ring>{{3, access}, {2, second}, {1, first}};
  }

  const Colour missing = isData ? GetNodeColor(colours, node) : colours.trunk;
  const Colour first = GetNodeSignColor(node, missing, signs);
  if (count <= 1) {
    if (isData) return {{single, IsArgumentNode(node) ? colours.trunk : first}};
    const int language = GetTreeLanguage(node);
    const bool isMember =
        !node->rec.Unqualified() && !IsTextLanguage(language) && !IsVrmlLanguage(language) && !IsWebMarkupNode(node);
    return {{single, isMember ? colours.classNode : first}};
  }
  const Colour second = sign(1, false, missing);
  if (count == 2) return isData ? std::vector<Ring>{{single, first}} : std::vector<Ring>{{2, second}, {1, first}};
  const Colour third = sign(2, false, missing);
  if (!isData) return {{3, third}, {2, second}, {1, first}};
  if (IsArgumentNode(node)) return {{2, first}, {1, colours.trunk}};
  return {{2, third}, {1, second}};
}

StemColours StemColoursOf(const DrawingColours& colours, const Node* trunk) {
  if (IsClassNode(trunk) || IsConstructorNode(trunk) || IsDestructorNode(trunk)) {
    return {colours.trunk, colours.classNode, colours.trunk};
  }
  const int count = CountColorSigns(trunk);
  if (const Colour access = GetAccessColor(trunk, colours.bySign).value_or(0)) {
    const Colour first = SignAt(colours, trunk, 0, true, access);
    if (count == 1) return {access, access, access};
    if (count == 2) return {first, access, access};
    if (count == 3) return {first, access, SignAt(colours, trunk, 1, true, access)};
    return {colours.trunk, access, colours.trunk};
  }
  if (count < 1 || count > 3) return {colours.trunk, colours.trunk, colours.trunk};
  const Colour first = GetNodeSignColor(trunk, colours.trunk, colours.bySign);
  if (count == 1) return {first, first, first};
  const Colour second = SignAt(colours, trunk, 1, false, first);
  return {first, second, count == 2 ? second : SignAt(colours, trunk, 2, false, second)};
}
