// Saving a document under a name that the user chooses.
#pragma once

#include <string>

#include "outline/document.h"

struct SaveAsRequest {
  std::string title = {};   // of the dialog; empty: its own
  std::string folder = {};  // empty: the document's
  std::string name = {};    // proposed; empty: what the document suggests
  bool ask = true;          // false: the proposed name is taken
  bool forUpdate = false;   // what others build on, without notes and parts
};
// That of the document. Nobody looks for his own among the program's files.
std::string FolderToSaveIn(const Document& document);
// False: cancelled, or it failed; the document then keeps its name.
bool SaveTreeAs(Document& document, const SaveAsRequest& request = {});
