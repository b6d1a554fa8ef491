// The mark, which a tree keeps beside its selection.
#pragma once

#include "outline/document.h"

void SetMark(Document& document, Node* node);  // null clears it
