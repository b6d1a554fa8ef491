// The file behind the page that the user looks at.
#pragma once

#include <string>

std::string GetActivePageFileName();      // what a command saves or opens there; empty without one
std::string GetActiveDocumentFileName();  // the document that it shows
std::string& ImagePanelFileName();        // the picture on the image page
