// What the words of a typed text are, wherever they stand: names, or words that declare or do something.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "outline/label.h"

std::vector<std::string> WordsOf(std::string_view name);  // "a, b" is one

// "x", "~Point", "a.b", "Stack::pop", "n->next", "line[80]", "$total", "long?", "http://a.b": no sign in it calls,
// compares or ends anything.
bool IsNameWord(std::string_view word);
// "x", "Stack::pop", "Meeting point", "s, t": a title can have that name. "return x" and "int x" do or declare
// something.
bool IsNameOfRow(std::string_view name, int language);

// Whether the kind in a typed title is that of a row. In "show () {", "draw ();" and "x = f () + 1" the brackets are
// those of a call. The name can be one that is known.
bool IsTitleOfRow(const TitleParts& title, int language, std::string_view known = {});

// The word that a control statement begins with, where its condition follows without brackets: "if" of "if a > b",
// "case" of "case 5", "else if". 0: the text is none.
size_t SizeOfControlWord(std::string_view text, int language);
bool LeadsStatement(std::string_view word, int language);                     // "return x", "int x"
bool StandsAlone(std::string_view word, int language);                        // "break", or a head: "else"
bool HoldsOperatorWord(const std::vector<std::string>& words, int language);  // "x is None", "typeof x"
// "a ? b :" before "()", which is an empty list and no sign of a routine then. "operator + ()" is one.
bool AwaitsValue(std::string_view name);
// "x = f" and "ready && f" before "()", but not "operator =".
bool EndsWithCall(std::string_view name, int language);

// In Perl and Python "//" is an operator as well: "half = size // 2", "n //= 2", but "size // 2" is a title.
bool HoldsDivision(std::string_view text, int language);

// "public static void run", "function show": a routine whose brackets nobody wrote. "int size" is one where it is known
// that a routine is meant.
bool NamesRoutine(std::string_view text, int language, bool isKnown = false);
