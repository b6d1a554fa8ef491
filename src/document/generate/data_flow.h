// The other view of a program: its variables, and below each the functions that use it.
#pragma once

#include <string>

#include "outline/document.h"

// Writes it as an outline. False after a message.
bool WriteDataFlowOutline(const Document& document, const std::string& file);
