// What a document has generated, in a browser.
#pragma once

bool HasPageToShow();  // by the commands that open it there
