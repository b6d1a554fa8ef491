// Statements and columns of SQL as rows: "insert into t values (1)" is "insert into t values () // (1)".
#pragma once

#include "entry/rows/statement_rows.h"

std::vector<StatementRow> QueryRows(std::string_view statement);  // the most natural first
