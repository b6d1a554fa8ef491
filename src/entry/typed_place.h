// Where a typed line goes: the selected node and the key say only about where.
#pragma once

#include <string_view>

#include "base/source_tokens.h"
#include "entry/line_place.h"

// "a);" typed at the block that "}," has just ended goes on behind that end.
LinePlace BehindEnd(LinePlace at, int language);

// "if (a)" without a brace: one statement stands below each of them, and what is typed behind that goes on behind them.
LinePlace AmongSingleStatements(LinePlace at, std::string_view line, const SourceTokens& typed, int language);
LinePlace BehindSingleStatements(LinePlace at);
Node* LoopEndedByTest(LinePlace at, const SourceTokens& typed);  // "do" above "a();" above "while (b);", or null

// "else" stands behind its "if", "when" in its "case", and nothing below what ";" has ended.
LinePlace AmongBlocks(LinePlace at, std::string_view line, const SourceTokens& typed, int language, bool endsBlock);
