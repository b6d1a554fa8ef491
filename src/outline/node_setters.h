// Makes nodes, and changes one piece of one and keeps the others: its name, its signs, the head or the body of its
// text. Record, picture and row follow at once. What a user asked for also marks the tree modified.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/dates.h"
#include "outline/tree.h"

// The one way to make a node: title parsed, text stored, picture chosen. It selects nothing and marks nothing modified;
// commands do that once, when they are through.
Node* CreateNode(Place place, Node* anchor, std::string_view title, std::string_view text = {});

// What differs afterwards is a change to save.
void SetNodeText(Node* node, std::string_view text);  // head and body as they are stored, without breaks at the end
void SetNodeBody(Node* node, std::string_view body);

void SetNodeHead(Node* node, std::string_view head);
void SetNodeName(Node* node, std::string_view name);
void SetNodeSigns(Node* node, std::string_view signs);  // " * #"
void SetNodeKind(Node* node, TNodeKind kind);
void AddNodeSign(Node* node, int sign);  // behind the others, which keep their order
void RemoveNodeSign(Node* node, int sign);
// A body with real line breaks.
void SetNodeBodyWithPreview(Node* node, std::string_view body);

enum class NodePart { Attributes, Type, Text, TypeAndText };
void DeleteNodePart(Node* node, NodePart part);

// "width" and "height" of the picture that the body names.
void SetImageSizeAttributes(Node* node, int width, int height);

// A title "_", or one that ends in " _", takes the first line of the text in its place.
bool ExpandUnderscoreTitle(std::string& title, std::string& text);

// The head "2026/3/7 # 3", or "Design # 2026/3/7" with the flag.
struct NodeDate {
  DateTime date;
  std::string name;
};
std::optional<NodeDate> ParseNodeDate(const Node* node, bool behindNumberSign);

// Joins the "p" and "a" nodes that begin there into the target's body, links as "[[title!address]]", and deletes them.
void MergeParagraphNodes(Node* target, Node* first);
