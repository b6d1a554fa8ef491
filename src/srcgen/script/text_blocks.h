// Texts inside programs that go over several lines and bring their own form.
#pragma once

#include <string>

#include "srcgen/run.h"

// A here-document: a data node "<<END" names it and the statement behind that node uses it. Its lines follow that
// statement, the last of them being "END". Empty for any other statement.
std::string HereDocumentBehind(const GenerationRun& run, const Node* statement);
