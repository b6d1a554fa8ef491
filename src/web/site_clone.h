// A copy of the pages that an outline leads to, below a folder that mirrors their site.
#pragma once

#include "outline/document.h"
#include "web/link_filter.h"

struct CloneRequest {
  LinkFilter filter;
  bool selectionOnly = false;  // what mark and selection delimit, else everything from the first node on
  std::string root = {};       // empty: the folder of the settings, where a document without a file goes, too
};
// False when the user stopped it, or there is no folder.
bool CloneSite(Document& document, const CloneRequest& request);
