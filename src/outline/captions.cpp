#include "outline/captions.h"

#include "base/html_tags.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/node_text.h"

bool IsFilmOrDrawing(std::string_view file) { return IsMovFileName(file) || IsDrawing(file); }

PictureNote PictureNoteOf(const Node* picture) {
  const std::string note = DecodeLineBreaks(GetNodeBodyText(picture));
  if (HoldsAttributes(Trim(note), true)) return {note, {}};
  // Words behind the size that a dropped picture has; "T = 300 K" is no attribute.
  static const Regex attributes("^([a-z]+=\"[^\"]*\"[ \n]*)+");
  const RegexMatch found = attributes.Find(note);
  const size_t end = found && found.start == 0 ? found.End() : 0;
  return {std::string(Trim(note.substr(0, end))), std::string(Trim(std::string_view(note).substr(end)))};
}
