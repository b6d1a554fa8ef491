// One statement of source becomes one row, in the notation that a person would use: "id = next();" is
// "id (out) //   next()", "show(id);" is "show () // id", "if (a > b) {" is "if () // a > b", "int add(int a) {" is
// "add () // int" with "a (in) & // int" below it.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "outline/next_line.h"

// What stands around the statement: "show(id);" is called in a function, and "area(int id);" declared in a class.
struct RowPlace {
  bool isDeclared = false;
  bool isInClass = false;
  bool isElement = false;  // of a list: "RED = 5,"
};

struct StatementRow {
  std::string title, text;
  std::vector<StatementRow> below = {};  // what a routine takes
  std::string_view rule = {};            // that knows the row: why.h tells it
};
// The rows that could say the statement, or the head of a block, in its language: the most natural first. The statement
// may come with its ";", its "{" and remarks.
std::vector<StatementRow> StatementRows(std::string_view statement, int language, RowPlace place = {});
// What a routine takes, "long n", or a call is given, "x + 1".
StatementRow ArgumentRow(std::string_view typed, int language, bool isDeclared);

// Makes the row, and keeps it where it is right; null where it isn't.
Node* TryRow(LinePlace at, const StatementRow& row, const std::function<bool(Node*)>& isRight);
// Makes the first of some rows that writes the statement, with its comment as the row's note; null where none does.
Node* CreateFirstRow(LinePlace at, std::vector<StatementRow> rows, std::string_view statement, int language);

// "if (x == 1)" and the like, taken apart: "if", "x == 1".
struct ControlHead {
  std::string word, condition;
};
ControlHead ControlHeadOf(std::string_view statement, int language);  // without a word for others
