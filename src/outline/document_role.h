// What a document says of its place among others, in the "_comment" that leads its top nodes.
#pragma once

#include <string_view>

#include "outline/document.h"

// "Main.pat 12 func": a part of that outline, of its node 12, and a function. "anonymous": a part of the one that the
// caller of this copy named. ".inc": no part, but its source has this extension.
DocumentRole ParseDocumentRole(std::string_view head);

// Brings the role of the document in step with its tree; true for a part of another document.
bool ReadDocumentRole(Document& document);

// Whether its rows stand where functions are declared. A part may leave that open.
inline bool IsAtTop(const DocumentRole& role) { return !role.isPart || role.isRoot; }
inline bool SaysPlace(const DocumentRole& role) { return role.isRoot || role.isFunction; }
