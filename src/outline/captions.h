// The note of a picture, a film or a drawing: attributes of its element, as width="60" height="40", and words that
// stand below it.
#pragma once

#include <string>

#include "outline/file_names.h"

class Node;

inline constexpr ExtensionSet IsDrawing{".svg", ".wrl", ".wrz"};
bool IsFilmOrDrawing(std::string_view file);  // which has no text

struct PictureNote {
  std::string attributes, caption;
};
PictureNote PictureNoteOf(const Node* picture);
