// What the program remembers of the main document beside its tree.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/tree_context.h"

struct DocumentState {
  bool linkList = false, playList = false;  // what the tree was filled with
  std::string anonymousClassName;           // the document that a part named "anonymous" was opened from
  std::string lastPartFile;                 // where the next part is looked for
  bool replaceUnasked = false;              // batch work and list updates replace documents without a question
};
extern DocumentState MainDocument;

// A data-flow document, "x.dfl", is drawn and generated in its own way.
bool IsDataFlowDocument();

bool IsUnnamed(const TreeContext& context);
std::string NewFileNameFor(const TreeContext& context);  // in the folder of its document
// "a_b.pat" for the document that these outlines make together; none where a file of that name would be overwritten.
std::string NameOfMerged(const TreeContext& context, std::string_view folder, const std::vector<std::string>& names);

// Raises a switch for a scope.
class Raised {
 public:
  explicit Raised(bool& flag) : flag_(flag), before_(flag) { flag = true; }
  ~Raised() { flag_ = before_; }
  Raised(const Raised&) = delete;

 private:
  bool& flag_;
  bool before_;
};
