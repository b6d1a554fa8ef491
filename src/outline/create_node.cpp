#include "outline/create_node.h"

#include "base/text.h"
#include "outline/next_line.h"
#include "outline/node_text.h"
#include "outline/pictures.h"
#include "outline/title.h"

Node* CreateNode(Place place, Node* anchor, std::string_view title, std::string_view text) {
  const LinePlace at = BeforeGlossary({place, anchor});
  Node* node = anchor->Owner().Insert(at.place, at.anchor, {});
  node->text = EncodeLineBreaks(text);
  while (node->text.ends_with(kLineMark)) node->text.resize(node->text.size() - kLineMark.size());  // no file has them
  SetNodeTitle(node, title);
  UpdateNodeImage(node);
  return node;
}
