// JSON: of nodes in the outline's notation ("size (out) // 5") and of lines that were typed as JSON ("\"size\": 5,").
#pragma once

class Node;
struct GenerationRun;

void WriteJson(GenerationRun& run, Node* first);  // with its siblings
bool IsJsonPartNode(const Node* node);            // "data.json"
