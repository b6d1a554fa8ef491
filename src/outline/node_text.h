// The attached text of a node: a head and a body with " %% " between them, " CRLF " for each line break.
// In an outline file, and where a user types a node, it stands behind the title and " // ".
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

inline constexpr std::string_view kHeadBodySeparator = " %% ";

std::string GetNodeHeadText(const Node* node);
std::string GetNodeBodyText(const Node* node);
std::string_view ViewNodeBody(const Node* node);  // for those that are asked at every key: a body can be a whole book
// Where the body's "%%" stands; that of printf("100%% done") is none. npos: there is no body.
size_t PosOfBodyMark(std::string_view text);
// The same two readers for a text that no node owns yet.
std::string HeadOfText(std::string_view text);
std::string BodyOfText(std::string_view text);
std::string JoinText(std::string_view head, std::string_view body);

// A head "_" stands for the body.
std::string SourceHead(const Node* node);
std::string SourceBody(const Node* node);
std::string SpacedSourceHead(const Node* node);  // " " and the head; empty without one

std::string EncodeLineBreaks(std::string_view text);  // "\n" to " CRLF "
std::string DecodeLineBreaks(std::string_view text);  // back, without trailing blanks

// The title with the head and a one-line preview of the body, as the tree shows it.
std::string DisplayedTitle(const Node* node);
// "... " before it: leading comment lines are left out; " ..." behind it: more lines follow; " .....": it was cut.
std::string GetNodeTextPreview(const Node* node, bool withMarks = true);

// "f () // int a %% x" gives "f ()" and "int a %% x"; a comment head keeps two blanks: "f () //  note", "  note".
struct NodeLine {
  std::string title, text;
};
NodeLine SplitNodeLine(std::string_view line, std::string_view keptBody = {});
bool StartsWithCommentMark(std::string_view line);  // or with a ruler: in a program previews pass over these

// Parts of the text that only some readers tell apart.
std::string GetNodeTextLead(const Node* node);    // before the first double blank or "%% "
std::string GetNodeTextMiddle(const Node* node);  // between the lead and the first "%%"
