// Nodes that refer to files.
#pragma once

#include <string>

#include "outline/tree.h"

bool IsImagePartNode(const Node* node);
bool IsBmpOrJpegPartNode(const Node* node);
bool IsRealMediaPartNode(const Node* node);
bool IsMediaPartNode(const Node* node);
bool IsPictureOrMediaPartNode(const Node* node);
bool IsMp3Node(const Node* node);
bool IsImageBodyNode(const Node* node);
bool IsMovieBodyNode(const Node* node);
bool NodeBodyFileExists(const Node* node);
bool IsIncludeWithFile(const Node* node);  // "#include" too
bool IsIncludedFileNewer(const Node* node, const std::string& generatedFile);
