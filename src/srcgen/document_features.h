// What a generator has to know of a document before its first line.
#pragma once

#include "srcgen/run.h"

// What a function takes, "(int,constPoint&,)const": those that are called alike differ in that.
std::string OverloadOf(const Node* function);
DocumentFeatures ScanDocumentFeatures(const GenerationRun& run, Node* first, const Node* last);
// The top "#include" node that names the document's own header.
Node* FindOwnHeaderInclude(const Document& document);

// A part document may hold the members of one class: "Point_move.pat".
bool HoldsMembersOf(const Document& document, const Node* type);
