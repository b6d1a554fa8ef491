// The files that nodes stand for: pages, parts, links, pictures. Their names come from the document's file, the node's
// head and the folders around it.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "outline/document.h"

// The file that the head names, beside the document; ".css" means the document's own. Placeholders are expanded.
std::string ResolveNodeFileName(const Node* node);
std::string GetNodeFileInDocFolder(const Node* node);
// The file that a part, an include or an attribute stands for.
std::string GetNodeFilePath(const Node* node);
bool IsPartOfOwnSource(const Node* node);  // names the file of the document's source: what it holds stands there
std::string GetNodeHtmlFileName(const Node* node);  // the page that the node is written to
std::string GetNodeFolderPath(const Node* node);    // of the folder nodes around it, outermost first

struct NodeRange {
  size_t first = 0, last = 0;  // absolute indexes
};
NodeRange GetContentNodeRange(const Tree& tree);  // without the style sheet part before it and the glossary behind it
Node* FindCssPartNode(const Node* node);
// The style sheet of the pages at the node: that of its own part, else of the nearest one above. Empty without any.
std::string FindCssForNode(const Node* node);

// Those of an HTML Help project: named after the document, or after the file that the node behind the root names.
std::string GetHtmlHelpProjectFileName(const Document& document);

std::string_view GetFileTypeLabel(std::string_view file);  // " (PDF)"
// The part outline that an attribute in the name or the head leads to, else the body.
std::string ExtractLinkAttribute(const Node* node);
std::string ExtractSrcOrHrefValue(std::string_view text);

struct PictureSize {
  int width = 0, height = 0;
};
// From "width=" and "height=" in the body, else from the file when that may be read.
std::optional<PictureSize> GetNodeImageDimensions(const Node* node, bool readFile);
