// The lines of a scenario.
#pragma once

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// Stops the scenario, with this text for its author.
struct ScenarioError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Arguments are separated by blanks; one in double quotes may hold blanks, \n, \t, \" and \\.
std::vector<std::string> ParseLine(std::string_view line);
// The other way round: quoted where it is needed.
std::string QuoteArgument(std::string_view argument);
std::string QuoteArguments(const std::vector<std::string>& arguments);
