// The files that a help compiler makes a book from: contents, index and project.
#pragma once

#include <string>

#include "web/pages/page.h"

struct HelpProject {
  std::string contents, index, project;  // their files; empty for one that was not needed
};
HelpProject WriteHelpProject(PageSite& site);
// The pages of a book from an outline: one for each topic in the contents, and one for each term of its glossary.
bool WriteTopicPages(PageSite& site);
