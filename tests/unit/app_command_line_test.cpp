#include "app/command_line.h"

#include <gtest/gtest.h>

#include "base/text.h"

namespace {

// What a line means, in the order of the struct; "|" divides its arguments.
std::string Meaning(std::string_view arguments) {
  const CommandLine line = ParseCommandLine(Split(arguments, "|"), "/docs");
  std::string text = line.mode + " " + line.document;
  for (const std::string& other : line.others) text += " + " + other;
  if (!line.roleName.empty()) text += " role " + line.roleName;
  if (line.index) text += " index " + std::to_string(*line.index);
  if (line.line) text += " line " + std::to_string(*line.line);
  if (line.replaces) text += " replace " + line.replaceFrom + " by '" + line.replaceTo + "'";
  if (!line.findText.empty()) text += " find " + line.findText;
  if (!line.viewPart.empty()) text += " view " + line.viewPart;
  return text;
}

TEST(CommandLine, KnowsEveryForm) {
  const std::pair<const char*, const char*> cases[] = {
      {"", " "},
      {"a.pat", " /docs/a.pat"},
      {"sub/../a.pat|/x/b c.pat", " /docs/a.pat + /x/b c.pat"},
      {"a.pat||b.pat", " /docs/a.pat"},
      {"/C|a.pat", "/C /docs/a.pat"},
      {"/s|a.pat", " /s + /docs/a.pat"},
      {"/S|a.pat", "/S /docs/a.pat"},
      {"-session|1e_2f", " "},
      {"/I|1|a.pat|-session|1e_2f|b.pat", " /docs/a.pat + /docs/b.pat index 1"},
      {"a.pat|/S", "/S /docs/a.pat"},
      {"/G|Main.pat", "  role Main.pat"},
      {"/G|Main.pat|/F|part.pat|node", "/F /docs/part.pat role Main.pat find node"},
      {"/F|node", "/F  find node"},
      {"/VP|a.pat|b.pat|x", "/VP /docs/a.pat + /docs/b.pat view x"},
      {"/I|12|/C|a.pat", "/C /docs/a.pat index 12"},
      {"/I|x|a.pat", " /docs/a.pat"},
      {"/L|7|3|a.pat", " /docs/a.pat line 7"},
      {"/R|old||a.pat", " /docs/a.pat replace old by ''"},
      {"/regserver|a.pat", " /docs/a.pat"},
      {"https://example.org/a.pat", " https://example.org/a.pat"},
  };
  for (const auto& [arguments, meaning] : cases) EXPECT_EQ(Meaning(arguments), meaning) << arguments;
}

}  // namespace
