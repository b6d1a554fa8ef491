#include "outline/file_nodes.h"

#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "platform/files.h"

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

bool NodeBodyFileExists(const Node* node) {
  const std::string body = GetNodeBodyText(node);
  return !body.empty() && FileExists(ResolveBeside(DocumentOf(node), body));
}

bool IsIncludeWithFile(const Node* node) {
  return (KeywordOf(node) == kwInclude || IsPartOrTextNode(node)) && HasLinkedFile(node);
}

bool IsIncludedFileNewer(const Node* node, const std::string& generatedFile) {
  if (!IsPartOrTextNode(node)) return false;
  const LinkedFile linked = GetNodeLinkedFile(node);
  return linked && FileTime(linked.file) > FileTime(generatedFile);
}
