// Printing pages of text. The desktop's dialog asks for the printer, and on a page of its own for what only we know.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

enum class PrintAlign { None, Left, Centre, Right };
enum class PrintSides { Both, Odd, Even };

struct PrintSettings {
  std::string fontName;
  int fontSize = 10;
  int columns = 1, columnSpace = 4;  // millimetres, as all distances
  int marginLeft = 25, marginTop = 20, marginRight = 20, marginBottom = 15;
  int marginLine = 1;  // between the header or footer and the text
  std::string header, footer;
  PrintAlign headerAlign = PrintAlign::None, footerAlign = PrintAlign::None;
  bool lineNumbers = false;
  int firstLineNumber = 0, firstPageNumber = 0;  // 0: they begin with 1
  bool limitsLines = false, limitsPages = false;
  int startLine = 0, lastLine = 0, startPage = 0, lastPage = 999999;  // from 1; 0: the first or last one
  PrintSides sides = PrintSides::Both;
};

struct PrintedLine {
  std::string number;  // empty without one, and where a long line goes on
  std::string text;
};
struct PrintedPage {
  std::vector<std::vector<PrintedLine>> columns;
};

// What the chosen printer has room for.
struct PrintArea {
  size_t linesPerColumn = 0;
  int columnWidth = 0;  // what textWidth measures has to fit
  std::function<int(std::string_view)> textWidth;
};

// Asks for the printer, has the pages made for it and prints them. False when the user cancelled, or with a message
// when it can't print; the settings are then as before. In a scenario the answer is the PDF file that they go to.
bool PrintPages(PrintSettings& settings,
                const std::function<std::vector<PrintedPage>(const PrintSettings&, const PrintArea&)>& makePages);
