// Which links a walk over pages follows, and which pages a copy of a site holds: by the endings of their names.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "web/page_links.h"

struct LinkFilter {
  LinkKind kind = LinkKind::Any;
  bool all = true;
  std::vector<std::string> with;     // patterns for the whole ending; one of them lets the link pass
  std::vector<std::string> without;  // with any of them, so does a link that none of them fits

  bool Accepts(std::string_view target) const;  // PDF files always
};
LinkFilter UserLinkFilter();          // as the options stand
LinkFilter IntermediateLinkFilter();  // of help books, for pages whose links are followed in their turn
LinkFilter TerminalLinkFilter();
LinkFilter UserCloneFilter();
LinkFilter PresetCloneFilter();                        // of help books
std::string DescribeFilter(const LinkFilter& filter);  // for menus, "(excluding \.exe)"; empty when its pattern is
