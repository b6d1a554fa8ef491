// Names and comments. Where a text would leave the picture it moves inwards; a declaration is written as two texts, its
// type and its name.
#include <algorithm>

#include "base/text.h"
#include "diagram/drawing.h"
#include "outline/declarations.h"
#include "outline/description.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/source_scan.h"
#include "outline/text_scan.h"
#include "settings/app_info.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "srcgen/node_comments.h"

namespace {

constexpr auto npos = std::string::npos;
constexpr int kAbove = 4;  // a text stands above the line that it belongs to
constexpr size_t kRememberedQualifiers = 14;

std::string FirstLine(std::string_view text) {
  const size_t end = text.find(kLineMark);
  return end == npos ? std::string(text) : StripTrailingCrlfMarker(text.substr(0, end)) + " ...";
}

std::string TextAsComment(const Node* node) {
  const std::string_view text = Trim(node->text);
  return text.empty() || text == "%%" ? "" : FirstLine(" // " + node->text);
}

std::string Shortened(const Drawing& drawing, std::string text, size_t length) {
  if (drawing.options.forFile || CountChars(text) <= length) return text;
  return text.substr(0, CharToByte(text, length)) + "...";
}

// The first line of what a generator would write about the node; a file leaves out what the node's own text says.
std::string Documentation(const Drawing& drawing, const Node* node) {
  const std::string text = ComposeNodeComment(node, {.own = !drawing.options.forFile}).value_or("");
  const size_t end = text.find('\n');
  const std::string line = CollapseSpaces(text.substr(0, end));
  return Shortened(drawing, end == npos ? line : line + " ...", 10);
}

std::string CommentOf(const Drawing& drawing, const Node* node) {
  if (IsFuncNode(node) && IsUnderscoreNode(node) && !Settings.dispCommentLine) return " ...";
  std::string comment;
  const TKeywordCode code = KeywordOf(node);
  const Node* next = node->NextSibling();
  if (code != kwEPattern && !(code == kwPattern && next && next->HasChildren())) {
    comment = TextAsComment(node);
    if (IsFuncOrVirtualNode(node) && FunctionHead(node) != SourceHead(node)) {  // "int  (void)"
      comment = TrimRight(comment.substr(0, comment.find(kTakesNothing)));
      if (comment == " //") comment.clear();
    }
    if (!comment.empty() && PosOfBodyMark(node->text) != npos && GetNodeHeadText(node).empty()) {
      comment = FirstLine(std::string(kHeadBodySeparator) + GetNodeBodyText(node));
    }
  }
  if (node->HasChildren() && node->Parent() && !Settings.dispTreeComment) return comment;
  const std::string more = Documentation(drawing, node);
  if (more.empty()) return comment;
  if (!node->HasChildren()) return comment.empty() ? " %% " + more : comment;
  return node->Parent() ? comment + " %% " + more : " // " + more;
}

struct Label {
  std::string name, comment;
  LabelFont font = LabelFont::Normal;
};

LabelFont FontOf(const Node* node) {
  if (IsFriendNode(node) || IsVirtualNode(node) || IsAbstractClassNode(node)) return LabelFont::Italic;
  if (IsInArgumentNode(node) && IsFinalNode(node)) return LabelFont::Italic;
  return IsActiveClassNode(node) && IsTextLanguage(GetTreeLanguage(node)) ? LabelFont::Bold : LabelFont::Normal;
}

std::string DiagramTitle(const Node* node) {
  const Document& document = DocumentOf(node);
  return IsNewFileName(document.fileName) ? "root" : GetDocumentBaseName(document);
}

Label LabelOf(const Drawing& drawing, const Node* node) {
  Label label{node->rec.name, CommentOf(drawing, node), FontOf(node)};
  if (!node->Parent()) {
    label.name = DiagramTitle(node);
  } else if (node == drawing.options.embedded) {
    label = {node->Parent()->rec.name, ""};  // the page has said already what it is
  } else if (IsPartNode(node)) {
    label.name = label.comment.starts_with(" // ") ? label.comment.substr(4) : label.comment;
    label.comment.clear();
  } else if (IsFuncNode(node) && IsUnderscoreNode(node)) {
    label.name.clear();
  }
  if (IsFuncNode(node) && IsPatternNode(node)) {
    label = {label.comment.size() > 3 ? label.comment.substr(3) : "", "", LabelFont::SmallItalic};
  }
  std::string& name = label.name;
  if (name.size() > 1 && PosCharOutsideQuotes('.', name) == name.size() - 1) name.pop_back();
  label.comment = Shortened(drawing, label.comment, option::DivideUpAndDown ? 100 : 50);
  return label;
}

// The space that texts have: one that would end behind the right edge ends at it.
struct Writer {
  Drawing& drawing;
  Point place;
  Colour colour;
  LabelFont font = LabelFont::Normal;
  int right = drawing.options.width - kTextMargin;

  int Width(std::string_view text) const { return drawing.Width(text, font); }
  void Write(int x, std::string text, Colour textColour) const {
    drawing.Text(place.x, {x, place.y - kAbove}, std::move(text), textColour, font);
  }
  void Write(int x, std::string text) const { Write(x, std::move(text), colour); }
};

void WriteName(const Writer& writer, Node* node, Point place, const std::string& name) {
  const int width = writer.Width(name);
  int x;
  if (writer.drawing.IsMember(node) && !node->rec.Member().empty()) {
    // The member begins at the column.
    const bool fits = place.x + writer.Width(node->rec.Member()) <= writer.right;
    x = fits ? std::max(place.x - writer.Width(node->rec.Qualifier()), kTextMargin) : writer.right - width;
  } else if (IsFuncNode(node) && IsLabelNode(node)) {
    x = place.x - width;
  } else if (place.x + width / 2 > writer.right) {
    x = writer.right - width;
  } else if (place.x - width / 2 < kTextMargin) {
    x = kTextMargin;
  } else {
    x = node == writer.drawing.options.embedded ? place.x - 17 : place.x - width / 2 + 3;
  }
  writer.Write(x, name);
}

void WriteNameAndComment(const Writer& writer, Node* node, Point place, const Label& label) {
  const Drawing& drawing = writer.drawing;
  const DrawingColours& colours = drawing.colours;
  const std::string whole = label.name + label.comment;
  const size_t gap = label.comment.find("  ");
  const bool isDeclaration = writer.colour == colours.dataDefName || !drawing.IsVisible(writer.colour);
  bool splits =
      gap != npos && isDeclaration && !(IsCppFamilyLanguage(drawing.language) && label.comment.starts_with(" // ("));
  const std::string first = splits ? label.name + label.comment.substr(0, gap) : "";
  const std::string second = splits ? label.comment.substr(gap) : "";

  int x, secondX = 0;
  if (place.x + writer.Width(label.comment) > writer.right) {
    x = writer.right - writer.Width(whole);
    if (x < kTextMargin) {
      x = kTextMargin;
      splits = splits && !node->HasChildren();
      secondX = writer.Width(first) + kTextMargin;
    } else {
      secondX = writer.right - writer.Width(second);
    }
  } else if (place.x - writer.Width(label.name) < kTextMargin) {
    x = kTextMargin;
    secondX = writer.Width(first) + kTextMargin;
  } else {
    x = place.x - writer.Width(label.name);
    splits = splits && IsLeafNode(node);
    secondX = place.x + writer.Width(std::string_view(label.comment).substr(0, gap));
  }
  if (!splits) return writer.Write(x, whole);
  writer.Write(x, first);
  const Colour next = IsTextLanguage(drawing.language) ? colours.dataDef : colours.leafName;
  writer.Write(secondX, second, drawing.IsVisible(writer.colour) ? next : writer.colour);
}

void DrawNodeText(Drawing& drawing, Node* node, Point place, bool withName, Colour colour) {
  Writer writer{drawing, place, colour};
  if (!withName) {
    const std::string comment = CommentOf(drawing, node);
    if (comment.empty()) return;
    return writer.Write(std::min(place.x, writer.right - writer.Width(comment)), comment);
  }
  const Label label = LabelOf(drawing, node);
  writer.font = label.font;
  if (label.comment.empty()) return WriteName(writer, node, place, label.name);
  WriteNameAndComment(writer, node, place, label);
}

Colour TrunkNameColour(const Drawing& drawing, Node* trunk) {
  const DrawingColours& colours = drawing.colours;
  const int language = drawing.language;
  if (IsClassNode(trunk)) return colours.className;
  if (!trunk->Parent()) return colours.fileName;
  if (IsPatternCommentOrPartTextNode(trunk)) return colours.commentName;
  if (IsKeyword(trunk->rec.name + (IsVirtualNode(trunk) ? " -" : ""), language)) {
    return IsProgrammingLanguage(language) ? colours.ifNode : colours.font;
  }
  if (IsTextLanguage(language)) return IsWrittenAsTag(trunk) ? colours.ifNode : colours.font;
  return !IsProgrammingLanguage(language) || IsWebMarkupNode(trunk) ? colours.font : colours.classNode;
}

// "const Point*" to "Point".
std::string BareTypeName(std::string_view type, int language) {
  if (type.starts_with("const ")) type.remove_prefix(6);
  if (IsPascalLanguage(language)) type = type.substr(0, std::min(type.find(" read "), type.find(" write ")));
  return std::string(TrimRight(type.substr(0, type.find_first_of("[*&"))));
}

std::string_view CastType(std::string_view name) {
  for (const std::string_view cast : {"const_cast<", "dynamic_cast<"}) {
    const size_t end = name.find('>');
    if (name.starts_with(cast) && end != npos) return name.substr(cast.size(), end - cast.size());
  }
  return {};
}

// "#include" too.
bool IsIncludeWithFile(const Node* node) {
  return (KeywordOf(node) == kwInclude || IsPartOrTextNode(node)) && HasLinkedFile(node);
}

Colour NameBesideColour(const Drawing& drawing, Node* node) {
  const DrawingColours& colours = drawing.colours;
  const int language = drawing.language;
  const TKeywordCode code = KeywordOf(node);
  const Colour usual = IsTextLanguage(language) && IsWrittenAsTag(node) ? colours.ifNode : colours.font;
  if (IsClassNode(node)) return colours.className;
  if (IsIncludeWithFile(node)) return colours.includeName;
  if (IsUnderscoreNode(node)) return colours.commentName;
  if (code == kwReturn) return colours.classNode;
  if (language == kDelphi && IsFuncOrVirtualNode(node) && (IsSyncNode(node) || EqualsNoCase(node->rec.name, "super"))) {
    return GetMemberNameColor(colours, SuperClassNameAround(node));
  }
  if (IsCppFamilyLanguage(language) && code == kwFriend) return colours.classNode;
  if (ThrowsClass(node)) return IsClassNode(drawing.PrevCodeSibling(node)) ? colours.classNode : usual;
  if (const std::string_view type = CastType(node->rec.name); !type.empty()) {
    return GetMemberNameColor(colours, BareTypeName(type, language));
  }
  if (IsPatternNode(node)) return GetMemberNameColor(colours, LowerCase(GetNodeHeadText(node)));
  if (IsKeyword(node->rec.name, language) || IsUnlinkedFrameOrScript(node)) return colours.ifNode;
  return !drawing.IsMember(node) && IsClassNode(node->Parent()) ? colours.classNode : usual;
}

// "figure.draw" whole the first time, then ".draw" alone.
void DrawMemberName(Drawing& drawing, Node* node, Point place) {
  const TNodeRec& rec = node->rec;
  const std::string text = std::string(rec.Member()) + TextAsComment(node);
  const int right = drawing.options.width - kTextMargin;
  const Colour colour = drawing.colours.classNode;
  const int y = place.y - kTextGap;
  const bool fits = place.x + kTextGap + drawing.Width(text) <= right;

  std::vector<std::string_view>& written = drawing.writtenQualifiers;
  if (std::ranges::find(written, rec.Qualifier()) != written.end()) {
    using enum MemberOperator;
    const MemberOperator operation = ExtractMemberAccessObject(rec.name, true, drawing.language).operation;
    const std::string_view mark = operation == Arrow || operation == StarArrow ? "->"
                                  : operation == CaretDot                      ? "^."
                                  : operation == Scope                         ? "::"
                                                                               : ".";
    const std::string whole = std::string(mark) + text;
    const int x = fits ? place.x + kTextGap - drawing.Width(mark) : right - drawing.Width(whole);
    return drawing.Text(place.x, {x, y}, whole, colour);
  }
  if (written.size() < kRememberedQualifiers) written.push_back(rec.Qualifier());

  std::string prefix(rec.Qualifier());
  const bool isProcedure = IsFuncOrVirtualNode(node) && node->HasChildren();
  const char separator = isProcedure ? ':' : rec.name[rec.qualifierLength];
  prefix += separator == '.' ? "." : separator == '-' ? "->" : "::";
  const int x =
      fits ? std::max(place.x - drawing.Width(prefix) + kTextGap, kTextMargin) : right - drawing.Width(prefix + text);
  drawing.Text(place.x, {x, y}, prefix + text, colour);
  drawing.scene.figures.back().breaksLine = true;
}

}  // namespace

void DrawTrunkName(Drawing& drawing, Node* trunk) {
  if (trunk->Owner().Count() <= 1) return;
  const Colour colour = TrunkNameColour(drawing, trunk);
  if (!drawing.IsVisible(colour)) return;
  const Point place = drawing.PlaceOf(trunk);
  if (trunk->Parent() || drawing.options.forFile) return DrawNodeText(drawing, trunk, place, true, colour);

  std::string title = DiagramTitle(trunk);
  const int x = std::max(place.x - drawing.Width(title) / 2, kTextMargin);
  if (const std::string more = GetDocumentDescription(trunk->Owner()).title; !more.empty()) title += " - " + more;
  drawing.Text(place.x, {x, place.y - kTextGap}, title, colour);
}

void DrawNameBeside(Drawing& drawing, Node* node) {
  const Point place = drawing.SlotOf(drawing.PlaceOf(node->Parent()), drawing.SlotNumber(node));
  if (!IsClassNode(node) && drawing.IsMember(node) && !node->rec.name.starts_with('.')) {
    return DrawMemberName(drawing, node, place);
  }
  const Colour colour = NameBesideColour(drawing, node);
  if (!drawing.IsVisible(colour)) return;
  DrawNodeText(drawing, node, {place.x, place.y + (IsPatternNode(node) ? 5 : 0)}, true, colour);
}

void DrawLabel(Drawing& drawing, Node* node, Point place, bool withName) {
  const bool saysMore = IsDataNode(node) && drawing.DataOf(node)[0] != node->rec.name;  // "marks[i]" beside "marks"
  DrawNodeText(drawing, node, place, withName || saysMore, GetNodeColor(drawing.colours, node));
}
