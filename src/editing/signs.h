#pragma once

#include <cstdint>

#include "outline/tree.h"

void GiveSign(Node* node, uint32_t sign);  // drives out those that can't stand beside it
