// Which lines of SQL are one statement.
#pragma once

#include <string_view>

// Whether the next line belongs to the statement: "where id = 3" to "delete from people", and whatever stands behind
// "delete from".
bool GoesOnWithQuery(std::string_view query, std::string_view next);
bool IsOpenQuery(std::string_view query);   // no statement ends so: "delete from", "where id ="
bool IsClause(std::string_view word);       // "where" and "and" begin no statement
bool CreatesTable(std::string_view query);  // "create temp table t"
bool BeginsQuery(std::string_view line);    // what no column of a table begins with: "insert into people"
// "begin try" and "begin atomic" stand above statements, "begin transaction" doesn't.
constexpr std::string_view kBehindBegin = " atomic catch try ";
