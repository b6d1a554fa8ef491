// The program's regular expressions: the leftmost, then the longest match; "^" and "$" hold at every line.
// The characters ^ $ . [ ] ( ) | * + ? have a meaning; a backslash makes the next character literal, except in
// \d (a digit), \s (a blank), \w (a letter, digit or "_"), \D, \S and \W (any other), \b (an end of a word of ASCII
// letters; in brackets a backspace), \B (none), \n, \r, \t, \x with up to four hexadecimal digits and a backslash with
// up to six octal ones.
#pragma once

#include <memory>
#include <string>
#include <string_view>

struct RegexMatch {
  size_t start = std::string_view::npos;
  size_t length = 0;
  explicit operator bool() const { return start != std::string_view::npos; }
  size_t End() const { return start + length; }
  std::string_view In(std::string_view text) const { return text.substr(start, length); }
};

enum class Case { Exact, Ignore };

// A fixed pattern belongs into a static const: building one costs fifty times a match.
class Regex {
 public:
  explicit Regex(std::string_view pattern, Case useCase = Case::Exact);
  ~Regex();
  Regex(Regex&&) noexcept;
  Regex& operator=(Regex&&) noexcept;

  bool IsValid() const;  // an invalid pattern matches nothing

  RegexMatch Find(std::string_view text, size_t from = 0) const;
  bool Matches(std::string_view text) const { return static_cast<bool>(Find(text)); }
  bool MatchesWhole(std::string_view text) const;

  // "&" in the replacement stands for the match, "\&" for itself; \n, \t and \\ are known too. "\r\n" is one line
  // break, here and in patterns.
  std::string ReplaceFirst(std::string_view text, std::string_view replacement) const;
  std::string ReplaceAll(std::string_view text, std::string_view replacement, size_t* count = nullptr) const;

  static std::string Escape(std::string_view text);             // a pattern that matches this text alone
  static std::string EscapeReplacement(std::string_view text);  // a replacement that is this text

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};
