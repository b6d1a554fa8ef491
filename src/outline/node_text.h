// The attached text of a node: a head and a body with " %% " between them, " CRLF " for each line break.
#pragma once

#include <string>
#include <string_view>

#include "outline/tree.h"

inline constexpr std::string_view kLineMark = " CRLF ";
inline constexpr std::string_view kHeadBodySeparator = " %% ";

std::string GetNodeHeadText(const Node* node);
std::string GetNodeBodyText(const Node* node);
// The same two readers for a text that no node owns yet.
std::string HeadOfText(std::string_view text);
std::string BodyOfText(std::string_view text);

std::string EncodeLineBreaks(std::string_view text);  // "\n" to " CRLF "
std::string DecodeLineBreaks(std::string_view text);

// The title with the head and a one-line preview of the body, as the tree shows it.
std::string DisplayedTitle(const Node* node);
std::string GetNodeTextPreview(const Node* node, bool withMarks = true);
