// Nodes that stand for pictures: a "_part" whose head names the file, with its size in the body.
#pragma once

#include <string>

#include "outline/document.h"
#include "platform/image_size.h"

// Gives the node another picture, scaled to the width or the height that its old one had. It goes beside the document.
enum class KeptSide { Width, Height };
void UpdateImageNodeFromFile(Document& document, Node* node, const std::string& file, KeptSide side);

// A picture that waits until the title of its node is typed, which gives it a name. At the end of the program it goes.
void AwaitPictureName(Node* node, const std::string& picture);
void SaveAwaitedPicture(Document& document, Node* node);

// "seaT.jpg" is a small copy of "sea.jpg": written anew when the node asks for another size than it has.
void UpdateThumbnail(Node* node);
// Shows a picture that is larger than its node by a thumbnail, made when there is none yet.
void AddMissingThumbnail(Node* node);

// In the size and quality that were asked for, as BMP or JPEG by its new name. False after a message.
bool SavePicture(const std::string& picture, const std::string& file, ImageSize size);
bool SaveNodePicture(const Node* node, const std::string& picture, const std::string& file, ImageSize size);
