// Nodes between "<body>" and "</body>".
#pragma once

#include "web/pages/page.h"

bool WriteNode(Page& page, Node* node);
