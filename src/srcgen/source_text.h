// The text of a node as generators read it: a head "_" stands for the body.
#pragma once

#include <string>

#include "outline/tree.h"

std::string SourceHead(const Node* node);
std::string SourceBody(const Node* node);
std::string SpacedSourceHead(const Node* node);  // " " and the head; empty without one
