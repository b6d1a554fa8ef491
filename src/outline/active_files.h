// The file behind the page that the user looks at.
#pragma once

#include <string>
#include <string_view>

class Control;

std::string GetActivePageFileName();            // what a command saves or opens there; empty without one
std::string GetActiveDocumentFileName();        // the document that it shows
Control* ControlOfPage(std::string_view page);  // its tree, browser or text; null for a page without one
std::string& ImagePanelFileName();              // the picture on the image page
