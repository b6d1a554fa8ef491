// Notes, comments and text blocks, which no source holds as code, and parts, which stand for other files.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "outline/node_kinds.h"

// Notes and what is commented out.
bool IsNoteNode(const Node* node);
// With what a search in files found: no source or page has any of it.
bool IsForReaders(const Node* node);
inline bool IsNoteOrDocNode(const Node* node) { return IsNoteNode(node) || MarkNamed{"_doc"}(node); }
Node* FindNoteOrDocNode(const Node* node);
bool IsInNoteNode(const Node* node);  // also the note itself
inline bool IsInNoteOrDocNode(const Node* node) { return FindNoteOrDocNode(node) != nullptr; }
bool IsCommentNode(const Node* node);
bool IsCommentLikeNode(const Node* node);  // "_" too
inline bool IsPatternOrCommentNode(const Node* node) { return IsPatternNode(node) || IsCommentLikeNode(node); }
inline bool IsPatternOrEmptyCommentNode(const Node* node) {
  return IsPatternNode(node) || (IsCommentLikeNode(node) && node->text.empty());
}
bool IsNonContentNode(const Node* node);

// Comments that lead to another document.
bool IsLinkCommentNode(const Node* node);

// Text blocks become paragraphs.
inline bool IsTextBlockNode(const Node* node) {
  return IsTextNode(node) || MarkNamed{"_note"}(node) || MarkNamed{"_pretext"}(node);
}
inline bool IsPublicTextNode(const Node* node) { return IsTextNode(node) && IsPublicNode(node); }
// The text of a block that begins with "=", " CRLF " for its line breaks.
std::optional<std::string> FormulaTextOf(const Node* node);
inline bool IsFormulaTextNode(const Node* node) { return FormulaTextOf(node).has_value(); }
// Texts only, up to a glossary or the last node.
struct GlossaryText {
  bool found = false;
  bool hasVrml = false;
  explicit operator bool() const { return found; }
};
GlossaryText IsGlossaryTextRange(const Node* first, const Node* last);

// Parts and programs.
inline bool IsPartNode(const Node* node) { return MarkNamed{"_part"}(node) || IsTestNode(node); }
inline bool IsPartOrProgNode(const Node* node) { return MarkNamed{"_part"}(node) || IsProgNode(node); }
inline bool IsPartOrTextNode(const Node* node) { return IsPartNode(node) || IsTextBlockNode(node); }
inline bool IsPatternCommentOrPartNode(const Node* node) { return IsPatternOrCommentNode(node) || IsPartNode(node); }
inline bool IsPatternCommentOrPartTextNode(const Node* node) {
  return IsPatternOrCommentNode(node) || IsPartOrTextNode(node);
}
// Lines of source that no other node says, as they were typed.
inline constexpr std::string_view kVerbatimTitle = "_verbatim ()";
bool HoldsSourceLines(const Node* node);
// Such a line that is more: "<?php" or "<?" without its "?>". The nodes below are the code up to the end of the file.
bool OpensPhp(const Node* node);
bool HasPatOrNoExtHead(const Node* node);
bool IsPartInPlace(const Node* node);  // of a text document: its headings are among those around it
// The text of a file that was dropped on the outline: it stands alone below the row with the file's name.
Node* DroppedTextOf(const Node* part);
// Signs in it are no markup, whatever somebody else wrote: that of a file that is no page, and one whose head says so.
inline constexpr std::string_view kPlainText = "plain";
bool IsPlainText(const Node* node);
bool IsMarkedPlain(const Node* node);  // by its head
bool HoldsWords(const Node* node);     // that, or whom a mail is from and what came with it
bool IsLetter(const Node* node);       // of a text: words from elsewhere, which name no files of the outline
// What the text of a marked row is without the mark: it says the same in pages.
std::string WithoutPlainMark(const Node* node, std::string_view text);
std::string BodyElsewhere(const Node* node);  // its body for another row, which has no mark
bool IsForeignPartNode(const Node* node);     // a file of its own in another language
bool IsPatPartNode(const Node* node);
bool IsPatPartFuncNode(const Node* node);
bool IsHtmlPartNode(const Node* node);
bool IsCssPartNode(const Node* node);
bool IsVrmlPartNode(const Node* node);
bool IsSourcePartNode(const Node* node);  // of a programming language

// The part or program around a node; a picture or a sound is none.
struct PartPlace {
  Node* part = nullptr;
  Node* child = nullptr;  // the way down to the node begins here; the part itself when the search began there
  explicit operator bool() const { return part; }
};
bool OpensPart(const Node* node);
PartPlace FindPart(const Node* node, bool includeSelf);
PartPlace FindSourcePart(const Node* node);  // no outline either
inline bool IsInPart(const Node* node, bool includeSelf) { return FindPart(node, includeSelf).part; }

// Whether a file of its own defines the node, and the outline only names it. Looking for that file is the caller's
// matter: hasPartFile(node).
bool MayBePartDefined(const Node* node);
bool HasEarlierDefinition(const Node* node);
template <class Test>
bool IsPartDefinedNode(const Node* node, const Test& hasPartFile) {
  return MayBePartDefined(node) && hasPartFile(node) && !HasEarlierDefinition(node);
}

// "_bug", "_defect", "_file", "_req", "_uml".
struct Category {
  std::string_view nodeName, word, caption;
};
const Category* FindCategory(const Node* node);
inline bool IsCategoryNode(const Node* node) { return FindCategory(node) != nullptr; }

// Whole documents.
bool IsSecretDocument(const Tree& tree);  // the main document alone can be one
bool HasManualCheckNode(const Tree& tree);

// Nodes that hold pictures, sounds and films.
bool IsImagePartNode(const Node* node);
bool IsBmpOrJpegPartNode(const Node* node);
bool IsMediaPartNode(const Node* node);
bool IsPictureOrMediaPartNode(const Node* node);
bool IsImageBodyNode(const Node* node);
bool IsMovieBodyNode(const Node* node);
