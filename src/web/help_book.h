// From a web site to a help book: its links become an outline, its pages a local copy, both a compiled book.
#pragma once

// Each step is a command of its own; with Shift it goes on with the next one.
enum class BookStep { NewOutline, Links, Clone, RelativeLinks, Save, Sort, Project, Compile, View };

struct BookRequest {
  BookStep first = BookStep::NewOutline;
  int levels = 1;        // of links that are followed
  bool presets = false;  // with the filters of the settings for books in place of the user's own
};
void MakeHelpBook(const BookRequest& request);
