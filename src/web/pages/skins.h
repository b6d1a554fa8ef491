// Style sheets that a document gets from the skins in the templates folder.
#pragma once

#include <string_view>

#include "outline/document.h"

// Gives the document the style sheet of its "_skin" node, else of this skin. False for "None" and a missing skin.
bool ApplySkin(Document& document, std::string_view skin);

// Before pages are written: a document without any style gets one, as the options ask.
void ApplyDefaultSkin(Document& document);
