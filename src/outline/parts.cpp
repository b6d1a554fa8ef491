#include "outline/parts.h"

#include "base/languages.h"
#include "base/paths.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outside_text.h"

namespace {

bool HeadIsOrHasExtension(const Node* node, std::string_view extension) {
  const std::string head = GetNodeHeadText(node);
  return head == extension || ExtensionOf(head) == extension;
}

Node* Ancestor(const Node* node, bool includeSelf) {
  return node && !includeSelf ? node->Parent() : const_cast<Node*>(node);
}

template <class Test>
PartPlace FindPlace(Node* start, const Test& test) {
  PartPlace place{nullptr, start};
  for (Node* node = start; node; node = node->Parent()) {
    if (test(node)) return {node, place.child};
    place.child = node;
  }
  return {};
}

}  // namespace

// A line that a search through files found: its number and, in the text, the line, a ruler and the five lines around
// it.
static bool IsFoundLine(const Node* node) {
  if (!IsFuncNode(node) || !IsNumeric(node->rec.name) || !Contains(node->text, "-----")) return false;
  const std::vector<std::string> lines = Split(GetNodeBodyText(node), kLineMark);
  const auto hasRulerAt = [&](size_t ruler) {  // nothing stands above it when the line is empty
    return lines.size() >= ruler + 4 && lines.size() <= ruler + 6 && lines[ruler] == "-----" &&
           lines[ruler + 3] == (ruler ? lines[0] : "");
  };
  return hasRulerAt(1) || hasRulerAt(0);
}
static bool IsFoundFile(const Node* node) {
  return node->rec.name.empty() && !node->text.empty() && IsFoundLine(node->FirstChild());
}
static bool IsFoundGroup(const Node* node) {
  const Node* file = node->text.empty() ? node->FirstChild() : nullptr;
  return file && file->rec.name.empty() && FindChild(node, IsFoundFile);
}

static bool IsSearchResult(const Node* node) {
  if (!IsFuncNode(node)) return false;
  const bool isRest = node->rec.name == "..." && node->PrevSibling() && IsFoundGroup(node->PrevSibling());
  return IsFoundGroup(node) || IsFoundLine(node) || IsFoundFile(node) || isRest;
}

bool IsForReaders(const Node* node) { return IsNoteNode(node) || IsSearchResult(node); }

bool IsNoteNode(const Node* node) {
  if (!node || !node->rec.name.starts_with('_')) return false;
  const TKeywordCode code = KeywordOf(node);
  return (code == kwCommentOut || code == kwNote || node->rec.name == "_note") && !IsProgramData(node);
}

bool IsInNoteNode(const Node* node) { return AncestorWhere(const_cast<Node*>(node), IsNoteNode); }
Node* FindNoteOrDocNode(const Node* node) { return AncestorWhere(const_cast<Node*>(node), IsNoteOrDocNode); }

bool IsCommentNode(const Node* node) {
  constexpr KeywordSet comments{kwCComment, kwCBComment, kwComment};
  if (!node) return false;
  const std::string_view name = node->rec.name;  // not every language has them among its keywords
  return name == "_comment" || name == "_ccomment" || name == "_cbcomment" || IsBCommentNode(node) ||
         comments(KeywordOf(node));
}

bool IsCommentLikeNode(const Node* node) {
  return IsFuncOrVirtualNode(node) && (IsUnderscoreNode(node) || IsCommentNode(node));
}

bool IsNonContentNode(const Node* node) {
  return IsDirectiveNode(node) || IsForReaders(node) || IsGlossaryNode(node) || IsPartNode(node);
}

bool IsLinkCommentNode(const Node* node) {
  if (!FunctionNamed{"_comment"}(node)) return false;
  const std::string head = GetNodeHeadText(node);
  return Contains(head, ".htm") || Contains(head, ".shtml") || Contains(head, ".pat") || head.starts_with("anonymous");
}

std::optional<std::string> FormulaTextOf(const Node* node) {
  if (!IsTextBlockNode(node)) return std::nullopt;
  const std::string head = GetNodeHeadText(node);
  const std::string text = head.starts_with('=') ? head : std::string(TrimRight(GetNodeBodyText(node)));
  if (!TrimLeft(text).starts_with('=')) return std::nullopt;
  // "=head1 NAME" of Perl and "=begin" of Ruby are remarks.
  const bool isRemark = TokensOf(DecodeLineBreaks(text), GetTreeLanguage(node)).code.empty();
  return isRemark ? std::nullopt : std::optional(text);
}

GlossaryText IsGlossaryTextRange(const Node* first, const Node* last) {
  GlossaryText result;
  for (const Node* node = first; node; node = node->Next()) {
    if (IsGlossaryNode(node)) break;
    if (!IsTextNode(node)) return {false, result.hasVrml};
    if (Contains(GetNodeBodyText(node), "#VRML")) result.hasVrml = true;
    if (node == last) break;
  }
  result.found = true;
  return result;
}

static bool IsVerbatim(const Node* node) { return FunctionNamed{"_verbatim"}(node) && !GetNodeBodyText(node).empty(); }

bool OpensPhp(const Node* node) {
  if (!IsVerbatim(node) || (!node->HasChildren() && IsVerbatim(node->NextSibling()))) return false;
  const std::string mark = GetNodeBodyText(node);
  return mark == "<?" || EqualsNoCase(mark, "<?php");
}

bool HoldsSourceLines(const Node* node) { return IsVerbatim(node) && !OpensPhp(node); }

bool HasPatOrNoExtHead(const Node* node) {
  const std::string head = GetNodeHeadText(node);
  return LacksExtension(head) || ExtensionOf(head) == ".pat";
}

bool IsPartInPlace(const Node* node) {
  if (!IsPartNode(node) || !IsTextLanguage(GetTreeLanguage(node))) return false;
  return IsHolderNode(node) || ExtensionOf(GetNodeHeadText(node)) == Languages[kText].extension;
}

Node* DroppedTextOf(const Node* part) {
  Node* text = IsPartNode(part) ? part->FirstChild() : nullptr;
  return text && !text->NextSibling() && !text->HasChildren() && IsTextNode(text) ? text : nullptr;
}

bool IsMarkedPlain(const Node* node) { return IsTextNode(node) && HeadOfText(node->text) == kPlainText; }

bool HoldsWords(const Node* node) {
  constexpr std::string_view kOfMail = " _attached _cc _cc2 _cc3 _from _replyto _to _to2 _to3 ";
  const bool isOfMail = node->rec.name.starts_with('_') && HasWord(kOfMail, LowerCase(node->rec.name));
  return isOfMail ? !IsProgramData(node) : IsMarkedPlain(node);
}

bool IsLetter(const Node* node) {
  if (!IsTextLanguage(DocumentOf(node).language)) return false;
  const Node* part = node->Parent();
  return IsMarkedPlain(node) || (part && HasExtension(GetNodeHeadText(part), ".txt") && DroppedTextOf(part) == node);
}

std::string WithoutPlainMark(const Node* node, std::string_view text) {
  const std::string head = HeadOfText(text), body = BodyOfText(text);
  const bool hasPages = (IsMarkupLanguage | IsTextLanguage)(GetTreeLanguage(node));
  const std::string words = hasPages ? OutsideWords(DecodeLineBreaks(body)) : body;
  return (head == kPlainText ? "" : head) + (words.empty() ? "" : std::string(kHeadBodySeparator) + words);
}

std::string BodyElsewhere(const Node* node) {
  return BodyOfText(IsPlainText(node) || HoldsWords(node) ? WithoutPlainMark(node, node->text) : node->text);
}

bool IsPlainText(const Node* node) {
  const Node* part = node->Parent();
  const bool isDropped = part && DroppedTextOf(part) == node && !IsHtmlFileName(GetNodeHeadText(part));
  if (isDropped || !IsTextNode(node)) return isDropped;
  // A file that was opened as an outline, "members.csv", has its ending in the row before.
  const Node* to = node->PrevSibling();
  const std::string ending = to && IsToNode(to) ? GetNodeHeadText(to) : "";
  const bool isOfFile = !ending.empty() && !IsHtmlFileName(ending) && !HasExtension(ending, ".txt");
  return isOfFile || IsMarkedPlain(node);
}

bool IsForeignPartNode(const Node* node) {
  return IsPartNode(node) && !HasPatOrNoExtHead(node) && !IsHolderNode(node) && !IsPartOfOwnSource(node);
}

bool IsPatPartNode(const Node* node) { return IsPartNode(node) && EndsWithFirst(GetNodeHeadText(node), ".pat"); }
bool IsPatPartFuncNode(const Node* node) { return IsFuncNode(node) && IsPatPartNode(node); }
bool IsHtmlPartNode(const Node* node) {
  return IsFuncNode(node) && IsPartNode(node) && EndsWithFirst(GetNodeHeadText(node), ".html");
}
bool IsCssPartNode(const Node* node) { return IsPartNode(node) && HeadIsOrHasExtension(node, ".css"); }
bool IsVrmlPartNode(const Node* node) { return IsPartNode(node) && HeadIsOrHasExtension(node, ".wrl"); }

bool IsSourcePartNode(const Node* node) {
  return MarkNamed{"_part"}(node) && IsProgrammingLanguage(GetFileLanguage(GetNodeHeadText(node)));
}

bool OpensPart(const Node* node) {
  const bool isPart = IsPartNode(node) && !IsPictureOrMediaPartNode(node);
  // In a program what stands in its place is no document, unless it is written as one, too; a page may hold a script
  // so.
  const bool isDocument = !IsHolderNode(node) || (IsPatPartNode(node) && !IsArgumentNode(node));
  return IsProgNode(node) || (isPart && (isDocument || IsMarkupLanguage(GetTreeLanguage(node))));
}

PartPlace FindPart(const Node* node, bool includeSelf) { return FindPlace(Ancestor(node, includeSelf), OpensPart); }

PartPlace FindSourcePart(const Node* node) {
  return FindPlace(const_cast<Node*>(node), [](const Node* each) {
    return IsProgNode(each) || (MarkNamed{"_part"}(each) && !IsImagePartNode(each) && IsForeignPartNode(each));
  });
}

bool MayBePartDefined(const Node* node) {
  if (!IsTrunkNode(node) || !node->rec.Unqualified() || node->HasChildren() || !node->Parent()) return false;
  const bool atTop = node->Level() == 1;
  return IsClassNode(node) ? atTop || !IsFuncOrVirtualNode(node->Parent()) : atTop && !IsTransNode(node);
}

bool HasEarlierDefinition(const Node* node) {
  const KindTest sameKind{IsClassNode(node) ? Kinds(nkClass) : kProcedureKinds};
  for (const Node* each = node->Owner().Root()->Next(); each != node; each = each->Next()) {
    if (each->HasChildren() && sameKind(each) && each->rec.name == node->rec.name) return true;
  }
  return false;
}

const Category* FindCategory(const Node* node) {
  static constexpr Category categories[] = {
      {"_bug", "bug", "Bug"}, {"_defect", "defect", "Defect"}, {"_file", "file", "File"},
      {"_req", "req", "Req"}, {"_uml", "uml", "UML"},
  };
  if (!node->rec.name.starts_with('_')) return nullptr;
  for (const Category& each : categories) {
    if (MarkNamed{each.nodeName}(node)) return &each;
  }
  return nullptr;
}

bool IsSecretDocument(const Tree& tree) {
  return &tree == &MainDocument().tree && NodeNamed{"_secret"}(tree.Root()->FirstChild());
}

bool HasManualCheckNode(const Tree& tree) { return FindChild(tree.Root(), IsManualCheckNode); }

bool IsImagePartNode(const Node* node) { return IsPartNode(node) && IsImageFileName(GetNodeHeadText(node)); }
bool IsBmpOrJpegPartNode(const Node* node) { return IsPartNode(node) && IsBmpOrJpegFileName(GetNodeHeadText(node)); }
bool IsMediaPartNode(const Node* node) { return IsPartNode(node) && IsMediaFileName(GetNodeHeadText(node)); }
bool IsPictureOrMediaPartNode(const Node* node) {
  return IsPartNode(node) && IsPictureOrMediaFileName(GetNodeHeadText(node));
}
bool IsImageBodyNode(const Node* node) { return IsImageFileName(ViewNodeBody(node)); }
bool IsMovieBodyNode(const Node* node) { return IsMovieFileName(ViewNodeBody(node)); }
