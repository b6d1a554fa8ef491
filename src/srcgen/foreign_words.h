#pragma once

#include "srcgen/run.h"

// Called or declared by a word that begins a statement in other languages alone: "repeat () // 5" in C. What has a
// condition and steps is that statement here, too.
bool IsNameHere(const GenerationRun& run, const Node* node);
