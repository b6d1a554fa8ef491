#include "text/grep.h"

#include <gtest/gtest.h>

#include "platform/files.h"

namespace {

std::string Shown(const std::vector<GrepHit>& hits) {
  std::string text;
  for (const GrepHit& hit : hits) text += std::to_string(hit.line) + ":\n" + hit.record + "\n";
  return text;
}

std::vector<GrepHit> GrepInPieces(std::string_view text, size_t length, const Regex& pattern, size_t limit = 500) {
  return GrepPieces(
      [&] {
        const std::string piece(text.substr(0, length));
        text.remove_prefix(piece.size());
        return piece;
      },
      pattern, limit);
}

}  // namespace

TEST(Grep, FindsTheSameInPiecesOfAnyLength) {
  const Regex pattern("hit|^$");
  for (const std::string text : {"hit", "hit\n", "\nhit\n\n", "a\nb hit\nc hit\nd\n  e\n  f hit\n",
                                 "é\r\nhit é\r\n\r\nx", "a\nb\nc\nd\ne\nf\ng\nhit at the end"}) {
    const std::string whole = Shown(GrepText(TextFromOutside(text), pattern, 500));
    for (size_t length = 1; length <= text.size(); ++length) {
      EXPECT_EQ(Shown(GrepInPieces(text, length, pattern)), whole) << text << " by " << length;
    }
  }
  EXPECT_EQ(GrepInPieces("hit\nhit\nhit\n", 4, pattern, 2).size(), 2u);
}

TEST(Grep, ReadsWideTextsAndLeavesBinaryOnesOut) {
  const std::string wide("\xFF\xFEh\0i\0t\0\n\0h\0i\0t\0", 16);
  EXPECT_EQ(GrepInPieces(wide, 7, Regex("hit")).size(), 2u);
  EXPECT_TRUE(GrepInPieces(std::string("hit\n\0hit\n", 9), 100, Regex("hit")).empty());
}
