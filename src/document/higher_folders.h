// What only higher folders can do. They put their functions in here before the program begins.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "outline/document.h"

// A class or a function that the user named, and which is to hold rows that are there already.
struct NewTrunk {
  std::function<Node*(Place place, Node* anchor)> enter = {};  // makes its row; empty: the user cancelled it
  bool isSource = false;                                       // it was typed as a line of source
};

struct HigherFolders {
  // A plug-in of the user for this kind of file: makes an outline from it, or another file from an outline.
  std::function<bool(Document& document, const std::string& file)> convertFrom;  // false: there is none
  std::function<void(Document& document, const std::string& outline, const std::string& file)> convertTo;

  // Shows a file in the memo, browser or picture of a page. False: the page can't.
  std::function<bool(const std::string& page, const std::string& file)> showInPage;

  // Shows the picture or plays the sound that a node names. False for any other node.
  std::function<bool(Document& document, Node* node)> showMedia;
  // Plays, shows or opens what a node refers to. False when it refers to nothing.
  std::function<bool(Document& document, Node* node)> openTarget;
  // Shows the diagram of what is selected, or of the whole outline.
  std::function<void(bool whole)> showDiagram;
  // Runs the program that a node holds, and shows what it wrote.
  std::function<void(Document& document, Node* node)> runNode;
  // Runs a program of the templates on a file.
  std::function<void(const std::string& program, const std::string& file)> runOnFile;
  // Looks a word up in the third browser.
  std::function<void(const std::string& word)> lookUp;

  // Saves the text that the user works in when it has a file, in place of an empty outline (alone) also as a new one.
  // False: it isn't saved. Nothing: there is none.
  std::function<std::optional<bool>(bool isAlone)> saveText;

  // The topmost rows of a copied text that is source of the language at that place; none for any other text.
  std::function<std::vector<Node*>(Place place, Node* anchor, const std::string& text)> enterSource;
  // The copied text is the next lines of the program that is being typed behind the selected node, or below it. False:
  // it is none, or nobody types there.
  std::function<bool(Document& document, Place place, const std::string& text)> goOnWithSource;

  // The outline had no language until now, or another one: what was typed is read as source once it has one.
  std::function<void(Document& document, int former)> readTypedLines;

  // The pages of a text, before an edit; and after it, to let all links lead to the same words and files.
  std::function<std::vector<FormerPage>(const Document&)> pagesOf;
  std::function<void(Document&, const BeforeEdit&)> leadLinksOn;

  // Before a help book is saved or its pages are written: links get the numbers that its topics have now.
  std::function<void(Document&)> leadTopicsOn;

  // Asks for a class, or else a function, that is to hold what is selected.
  std::function<NewTrunk(bool isClass)> askForTrunk;

  // The documents' own programs, before and after the generation. True when one ran.
  std::function<bool(const Document&)> runScripts, runPostscripts;
};
inline HigherFolders& Higher() {
  static HigherFolders folders;
  return folders;
}
