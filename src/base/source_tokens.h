// What a line of source says: its tokens. Blanks between them, and where a line breaks, say nothing.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct SourceTokens {
  std::vector<std::string> code;  // words, operators, quoted texts, brackets
  std::string comment;            // the words of all comments, a blank between each two
  bool isOpen = false;            // a comment or a quoted text goes on behind it

  bool operator==(const SourceTokens&) const = default;
};
SourceTokens TokensOf(std::string_view source, int language);
// What stands between the marks of a comment, however many these are.
std::string_view TextOfComment(std::string_view comment, int language);
// What a comment says behind the words of those before it.
void AddRemark(std::string& words, std::string_view comment, int language);
// A comment of several lines, which stay laid out among each other, without the stars that frame them.
std::string CommentInOneLine(std::string_view comment);
// JavaScript and C# take a full-width blank for one. Each becomes blanks of the same length.
std::string WithPlainBlanks(std::string source, int language);
// "/** Doc. */", "/// <summary>", "<!--#include ... -->": tools look for them, and whoever changes their form takes
// them away.
bool IsRemarkForTools(std::string_view comment);
// "box" of "/** @type {Box} */ box", as JavaScript tells types.
std::string_view BehindHint(std::string_view name);
// Where the first comment of a source begins; npos: it has none.
size_t FindFirstComment(std::string_view source, int language);

// The place behind the "?>" that ends the code which begins at this place of a page; a text in the code can hold one,
// too.
size_t EndOfPhp(std::string_view page, size_t start);

// "if (a) b();" and "if (a) { b(); }" say the same: each such statement in braces.
std::vector<std::string> WithBraces(const std::vector<std::string>& code, int language);

// "if (a)", "} else": the statement that belongs to it is still to come.
bool AwaitsStatement(const std::vector<std::string>& code, int language);

// What stands behind the code belongs into a block of its own, which ends with these lines.
bool OpensBlock(const std::vector<std::string>& code, int language);
std::string LambdaOpenedBy(const std::vector<std::string>& code);  // "sub" for "list.ForEach(Sub(n)" of Basic
std::string EndOfBlock(const std::vector<std::string>& code, int language);

// Which tokens of a line of Ruby open a block (1) or end one (-1): "do", "if" in "x = if a", "{", "end".
std::vector<int> RubyBlocksOf(const std::vector<std::string>& code);

// The brackets that are still open behind the code, the outermost first: "({".
std::string OpenBrackets(const std::vector<std::string>& code, std::string open = {});  // behind those
