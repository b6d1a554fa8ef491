// Which events a route joins when the outline names only the two nodes.
#pragma once

#include <string>

#include "srcgen/run.h"

// What the head of a scene node gives it: a field that holds it, a name of its own ("DEF T1"), or both.
std::string DefinitionOf(const Node* node);

struct RouteEnd {
  std::string name, event;  // "Clock", ".fraction_changed"; an empty event is guessed
};
std::string MakeRoute(GenerationRun& run, RouteEnd source, RouteEnd target, std::string_view pad);
