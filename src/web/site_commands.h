// Work on the pages of a copied site.
#pragma once

#include "outline/document.h"

bool MakeFilesRelative(Document& document);  // false when the user stopped it
