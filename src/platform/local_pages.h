// Pages on the disk may be a stranger's, and their scripts run: such a page has the files of its site, and no other
// one. The engine lets all of them read each other and the whole disk; this stands before it.
#pragma once

#include <string>
#include <unordered_map>

#include "platform/browser_engine.h"

class QUrl;

// The page on the disk has a link to this address, letter by letter: other ones can tell what its scripts have read.
bool IsWrittenIn(const QUrl& page, const QUrl& url);

class LocalSites {
 public:
  // The page is about to be shown. One that another page of its site leads to stays in that site.
  void Enter(const QUrl& page, const QUrl& from);
  bool MayLoad(const QUrl& page, const QUrl& url, PageFile kind) const;

 private:
  std::unordered_map<std::string, std::string> folders_;  // by page
};
