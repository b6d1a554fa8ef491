#include "outline/document_role.h"

#include <algorithm>

#include "base/text.h"
#include "base/words.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "settings/app_info.h"

DocumentRole ParseDocumentRole(std::string_view head) {
  constexpr std::string_view kPat = ".pat";
  DocumentRole role;
  role.parentIndex = 0;
  // An earlier place of the word would make it part of a name.
  role.isFunction = EndsWithFirst(head, " func");
  role.isRoot = EndsWithFirst(head, " root");
  role.isScript = EndsWithFirst(head, " script");
  if (const size_t at = head.find(kPat); at != head.npos) {
    role.isPart = true;
    role.parentFile = head.substr(0, at + kPat.size());
    const std::string_view rest = head.substr(at + kPat.size());
    const std::string_view number = SplitAt(rest.substr(std::min<size_t>(1, rest.size())), " ").before;
    if (IsNumeric(number)) role.parentIndex = ToNumber(number).value_or(0);
  } else if (head.starts_with("anonymous")) {
    role.isPart = role.isAnonymous = true;
    role.parentFile = App().documentRoleName;
  } else if (head.starts_with('.')) {
    role.extension = head;
  }
  return role;
}

bool ReadDocumentRole(Document& document) {
  const Node* first = GetFirstTopNode(document.tree);
  const bool hasRole = first && first->rec.name == "_comment";
  document.role = ParseDocumentRole(hasRole ? GetNodeHeadText(first) : std::string());
  return document.role.isPart;
}
