// Statements and columns of SQL as rows: "insert into t values (1)" is "insert into t values () // (1)".
#pragma once

#include "entry/rows/statement_rows.h"
#include "outline/tree.h"

std::vector<StatementRow> QueryRows(std::string_view statement);  // the most natural first
// "books", but not "select": a table has its columns below it.
bool HoldsColumns(const Node* owner);
