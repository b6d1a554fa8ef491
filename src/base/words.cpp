#include "base/words.h"

#include <algorithm>
#include <iterator>

#include "base/language_facts.h"
#include "base/text.h"
#include "base/vocabulary.h"

namespace {

constexpr std::string_view kOperatorSymbols[] = {
    "=", "<", ">", "->", "<<", ">>", "[]", "()", "++", "--", "&&", "||", "~",  "!",  "+",  "-",
    "*", "/", "%", "&",  "|",  "~=", "!=", "==", "+=", "-=", "*=", "/=", "%=", "&=", "|=",
};

// In the order of their characters, for the binary search.
constexpr std::string_view kPerlBuiltinNames[] = {
    // clang-format off
    "accept", "alarm", "bind", "binmode", "bless", "break", "caller", "chdir", "chmod", "chomp", "chop", "chown",
    "chr", "chroot", "close", "closedir", "connect", "crypt", "dbmclose", "dbmopen", "defined", "delete", "die",
    "do", "dump", "each", "eof", "eval", "exec", "exists", "exit", "fcntl", "fileno", "flock", "fork", "format",
    "formline", "getc", "getgrent", "getgrgid", "getgrnam", "gethostbyaddr", "gethostbyname", "gethostent",
    "getlogin", "getnetbyaddr", "getnetbyname", "getnetent", "getpeername", "getpgrp", "getppid", "getpriority",
    "getprotobyname", "getprotobynumber", "getprotoent", "getpwent", "getpwnam", "getpwuid", "getservbyname",
    "getservbyport", "getservent", "getsockname", "getsockopt", "glob", "gmtime", "goto", "grep", "hex", "import",
    "index", "int", "ioctl", "join", "keys", "kill", "last", "lc", "lcfirst", "length", "link", "listen", "local",
    "localtime", "lstat", "map", "mkdir", "msgctl", "msgget", "msgrcv", "msgsnd", "my", "new", "next", "no", "oct",
    "open", "opendir", "ord", "pack", "package", "pipe", "pop", "pos", "print", "printf", "push", "quotemeta",
    "rand", "read", "readdir", "readlink", "recv", "redo", "ref", "rename", "require", "reset", "return", "reverse",
    "rewinddir", "rindex", "rmdir", "scalar", "seek", "seekdir", "select", "semctl", "semget", "semop", "send",
    "setpgrp", "setpriority", "setsockopt", "shift", "shmctl", "shmget", "shmread", "shmwrite", "shutdown", "sleep",
    "socket", "socketpair", "sort", "splice", "split", "sprintf", "stat", "struct", "study", "sub", "syscall",
    "sysopen", "sysread", "system", "syswrite", "tell", "telldir", "tie", "tied", "time", "times", "tr", "truncate",
    "uc", "ucfirst", "undef", "unlink", "unpack", "unshift", "untie", "use", "utime", "values", "vec", "wait",
    "waitpid", "wantarray", "warn", "write",
    // clang-format on
};
static_assert(std::ranges::is_sorted(kPerlBuiltinNames));

constexpr std::string_view kDigits = "0123456789";
constexpr std::string_view kHexDigits = "0123456789abcdef";

bool HoldsOnly(std::string_view text, std::string_view characters) {
  return text.find_first_not_of(characters) == std::string_view::npos;
}

}  // namespace

bool IsOneName(std::string_view text) {
  return !text.empty() && !IsDigit(text[0]) &&
         std::ranges::all_of(text, [](char c) { return IsPartOfName(c) || c == '$'; });
}

std::string_view NameAtEnd(std::string_view text) {
  size_t start = text.size();
  while (start > 0 && IsPartOfName(text[start - 1])) --start;
  return text.substr(start);
}

bool IsNumeric(std::string_view text) {
  return !text.empty() && HoldsOnly(text, kDigits) && (text[0] != '0' || text.size() == 1);
}

bool IsNumberLiteral(std::string_view literal, int language) {
  if (literal.empty()) return false;
  const std::string text = LowerCase(literal);
  if (IsJavaLanguage(language) && (text.starts_with("color.") || text.starts_with("font.") || text == "math.pi")) {
    return true;
  }
  const std::string_view rest = text;
  if (IsPascalLanguage(language) && text[0] == '$' && text.size() > 1) {
    // "$" and one digit is a parameter.
    if (text.size() == 2 && (text[1] == '$' || HoldsOnly(rest.substr(1), kDigits))) return false;
    return HoldsOnly(rest.substr(1), kHexDigits);
  }
  if (text.size() > 2 && (text.starts_with("0x") || text.starts_with("&h")))
    return HoldsOnly(rest.substr(2), kHexDigits);
  if (text.size() > 2 && text.starts_with("&o")) return HoldsOnly(rest.substr(2), "01234567");
  if (IsNqcLanguage(language) && text.size() > 3 && text.starts_with("@0x")) {
    return HoldsOnly(rest.substr(3), kHexDigits);
  }
  return HoldsOnly(text, "0123456789.");
}

bool IsBuiltinTypeName(std::string_view word, int language) {
  return HasWordsForTypes(language) && !word.empty() && IsBuiltinType(word, language);
}

bool LooksLikeType(std::string_view word, int language) {
  if (!HasOwnTypes(language)) return false;
  word = word.substr(0, word.find_last_not_of("*&") + 1);  // "FILE*"
  const bool isCapital = !word.empty() && word[0] >= 'A' && word[0] <= 'Z';
  return isCapital || IsBuiltinTypeName(word, language) || word == "string" || word.ends_with("_t") ||
         Contains(word, ".") || Contains(word, "::");
}

bool IsOperatorSymbol(std::string_view word, bool symbolsOnly) {
  return std::ranges::find(kOperatorSymbols, word) != std::end(kOperatorSymbols) ||
         (!symbolsOnly && IsNewOrDelete(word));
}

bool BeginsWithOperator(std::string_view text) {
  return std::ranges::any_of(kOperatorSymbols, [&](std::string_view symbol) { return text.starts_with(symbol); });
}

bool IsPerlBuiltinName(std::string_view name) { return std::ranges::binary_search(kPerlBuiltinNames, name); }

bool IsQualifiedIdentifier(std::string_view text) {
  const TextPair parts = SplitAt(text, ".");
  return IsOneName(parts.before) && !parts.after.empty() && std::ranges::all_of(parts.after, IsPartOfName);
}

bool IsColorValue(std::string_view text) {
  return text.size() > 1 && text[0] == '#' && HoldsOnly(LowerCase(text.substr(1)), kHexDigits);
}

bool HasEmptyCallParens(std::string_view text) {
  const size_t at = text.find("()");
  return at == 0 || (at != std::string_view::npos && text[at - 1] == '>');
}

std::optional<LineNumberSpec> ParseLineNumberSpec(std::string_view text) {
  const TextPair parts = SplitAt(text, ",");
  const auto number = [](std::string_view part) { return IsNumeric(Trim(part)) ? ToNumber(Trim(part)) : std::nullopt; };
  const std::optional<int> first = number(parts.before);
  const std::optional<int> second = parts.found ? number(parts.after) : std::nullopt;
  if (!first || parts.found != second.has_value()) return std::nullopt;
  return LineNumberSpec{*first, second};
}

bool IsLiteralText(std::string_view text, int language) {
  if (text.empty()) return false;
  if (IsNumberLiteral(text, language)) return true;
  if (text.size() < 2) return false;
  if (IsCSharpLanguage(language) && (text[0] == '$' || text[0] == '@')) text.remove_prefix(1);
  const bool isLisp = language == kLisp;
  if (text[0] == '\'') return text.back() == '\'' || isLisp;
  return (text[0] == '"' && text.back() == '"') || (isLisp && text[0] == '[' && text.back() == ']');
}

bool IsConstantValue(std::string_view text, int language) {
  constexpr std::string_view kWords = " false nil null true ", kOfPython = " False None True ";
  return HasWord(IsPythonLanguage(language) ? kOfPython : kWords, text) || text.starts_with("new ") ||
         IsLiteralText(text, language);
}

bool HasWord(std::span<const WordsOfLanguages> rows, std::string_view word, int language) {
  return std::ranges::any_of(rows,
                             [&](const auto& row) { return row.languages(language) && HasWord(row.words, word); });
}

bool HoldsWord(std::string_view text, std::string_view word) {
  const auto isInWord = [&](size_t at) { return at < text.size() && IsPartOfName(text[at]); };
  for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) {
    if (!isInWord(at - 1) && !isInWord(at + word.size())) return true;
  }
  return false;
}
