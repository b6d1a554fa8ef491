#pragma once

#include "outline/document.h"

// Completes the word before the caret of the title editor, or puts a link to the page in the browser there. With shift
// the completed title is stored at once.
void CompleteTreeTitle(Document& document, bool shift);

// The node being edited takes the title of the page in the browser, and a child with its address.
void NameAfterPage(Document& document);

// What is selected in the title editor becomes the name of a node that begins with it; again, that of the next one.
void OfferNextName(Document& document);
