// Nodes that stand for pictures: a "_part" whose head names the file, with its size in the body.
#pragma once

#include <string>

#include "outline/document.h"

// Gives the node another picture, scaled to the width or the height that its old one had. It goes beside the document.
enum class KeptSide { Width, Height };
void UpdateImageNodeFromFile(Document& document, Node* node, const std::string& file, KeptSide side);

// Lets the user change the alternative text and the title of the picture, or asks for them where that is wanted.
void EditImageTitleAlt(Document& document, Node* node);
