#pragma once

// Pages that list the outlines of the document's folder, each with what was made from it, in both layouts.
void WritePartsIndex();
