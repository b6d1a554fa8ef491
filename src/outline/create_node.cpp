#include "outline/create_node.h"

#include "outline/node_text.h"
#include "outline/pictures.h"
#include "outline/title.h"

Node* CreateNode(Place place, Node* anchor, std::string_view title, std::string_view text) {
  Node* node = anchor->Owner().Insert(place, anchor, {});
  node->text = EncodeLineBreaks(text);
  SetNodeTitle(node, title);
  UpdateNodeImage(node);
  return node;
}
