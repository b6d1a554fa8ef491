// Lines of pages, data files and worlds as users type or paste them, turned into nodes.
#pragma once

#include "srcgen/generator.h"

TypedLine ConvertMarkupLine(std::string_view line, const TypedPlace& place);
TypedLine ConvertVrmlLine(std::string_view line, const TypedPlace& place);
