#include "outline/media_nodes.h"

#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/parts.h"

bool IsImagePartNode(const Node* node) { return IsPartNode(node) && IsImageFileName(GetNodeHeadText(node)); }
bool IsBmpOrJpegPartNode(const Node* node) { return IsPartNode(node) && IsBmpOrJpegFileName(GetNodeHeadText(node)); }
bool IsRealMediaPartNode(const Node* node) { return IsPartNode(node) && IsRealMediaFileName(GetNodeHeadText(node)); }
bool IsMediaPartNode(const Node* node) { return IsPartNode(node) && IsMediaFileName(GetNodeHeadText(node)); }
bool IsPictureOrMediaPartNode(const Node* node) {
  return IsPartNode(node) && IsPictureOrMediaFileName(GetNodeHeadText(node));
}
bool IsMp3Node(const Node* node) { return HasExtension(GetNodeHeadText(node), ".mp3"); }
bool IsImageBodyNode(const Node* node) { return IsImageFileName(GetNodeBodyText(node)); }
bool IsMovieBodyNode(const Node* node) { return IsMovieFileName(GetNodeBodyText(node)); }
