// The other view of a program: its variables, and below each the functions that use it.
#pragma once

#include <string>

#include "outline/tree_context.h"

// Writes it as an outline. False after a message.
bool WriteDataFlowOutline(const TreeContext& context, const std::string& file);
