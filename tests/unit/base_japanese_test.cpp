#include <gtest/gtest.h>

#include "base/encoding.h"
#include "base/japanese.h"

using enum KanjiCode;

namespace {

std::string In(const char* charset, std::string_view text) {
  std::string bytes;
  EXPECT_TRUE(EncodeAs(text, charset, bytes)) << text;
  return bytes;
}

}  // namespace

TEST(KanjiCode, IsDetected) {
  const struct {
    std::string bytes;
    KanjiCode code;
  } cases[] = {
      {"", Ascii},
      {"plain text", Ascii},
      {std::string("a\0b", 3), Binary},
      {std::string(600, 'a') + std::string("\0a", 2), Ascii},
      {"a\xFF"
       "b",
       Binary},
      {"ab\x1B$Bab", Jis},
      {"ab\x1B$@ab", OldJis},
      {"\x1B$", Ascii},
      {In("euc-jp", "日本語です"), Euc},
      {In("cp932", "日本語です"), Sjis},
      {In("cp932", "ｶﾅｶﾅ"), EucOrSjis},
      {In("cp932", "ｶﾅ\n"), EucOrSjis},
      {In("cp932", "ﾔﾏﾀﾞ､ｱ ﾅﾗ\n"), EucOrSjis},
      {In("euc-jp", "// 商品の一覧です\n"), Euc},
      {In("cp932", "ｶ\nｶ"), Sjis},
      {"\xE0\xFD", Euc},
  };
  for (const auto& each : cases) EXPECT_EQ(DetectKanjiCode(each.bytes), each.code) << each.bytes;
}

TEST(KanjiCode, IsConverted) {
  const std::string text = "a日本語 ～表\nかな①b\n";
  const std::string jis = "a\x1B$BF|K\\8l\x1B(J \x1B$B!AI=\x1B(J\n\x1B$B$+$J-!\x1B(Jb\n";
  EXPECT_EQ(ConvertKanjiCode(In("cp932", text), Jis), jis);
  EXPECT_EQ(ConvertKanjiCode(jis, Sjis), In("cp932", text));
  const std::string euc = ConvertKanjiCode(In("cp932", text), Euc);
  EXPECT_EQ(ConvertKanjiCode(jis, Euc), euc);
  EXPECT_EQ(ConvertKanjiCode(euc, Sjis), In("cp932", text));
  EXPECT_EQ(ConvertKanjiCode(euc, Jis), jis);
  for (const std::string& bytes : {In("cp932", "ｶﾅｶﾅ"), std::string("plain")})
    EXPECT_EQ(ConvertKanjiCode(bytes, Jis), bytes);

  // Half-width katakana have no place in JIS.
  EXPECT_EQ(ConvertKanjiCode(In("cp932", "日ｶﾞﾊﾟｳﾞﾞﾝ｡"), Jis), "\x1B$BF|%,%Q%t!+%s!#");
  EXPECT_EQ(ConvertKanjiCode(ConvertKanjiCode(In("cp932", "日ｶﾞﾊﾟ語"), Euc), Jis), "\x1B$BF|%,%Q8l");
  // A character of the maker's own rows is found by its second code.
  EXPECT_EQ(DecodeCp932(ConvertKanjiCode(ConvertKanjiCode(In("cp932", "日髙"), Jis), Sjis)), "日髙");
  // Line breaks inside a two-byte stretch are no half characters, and a cut pair is kept.
  EXPECT_EQ(ConvertKanjiCode("\x1B$BF|\r\nK\\8", Sjis),
            "\x93\xFA\r\n\x96\x7B"
            "8");
}

TEST(KanjiCode, OfAPageDoesNotMatterToItsReader) {
  const std::string text = "日本語の頁\n二行目\n";
  for (const char* charset : {"utf-8", "euc-jp", "cp932", "iso-2022-jp"}) {
    EXPECT_EQ(TextOfAnyCode(ConvertLineBreaks(In(charset, text), LineBreak::CrLf)), text) << charset;
  }
}

TEST(KanjiCode, IsToldFromTheCodePageOfTheWest) {
  for (const std::string text : {"日本語", "東京都 // int", "ﾌｧｲﾙ名を", "設定 (abc)\n新規"}) {
    EXPECT_EQ(TextOfAnyCode(In("cp932", text), false), text);
  }
  for (const std::string text :
       {"“note”. It’s l’œuvre d’été", "————————", "The A–B–C of it", "„Größe“ – 5 €", "Ça", "…"}) {
    EXPECT_EQ(TextOfAnyCode(In("cp1252", text), false), text);
  }
  // In Japan, too, when the letters make no Japanese ones.
  EXPECT_EQ(TextOfAnyCode(In("cp1252", "Jörg:\tBänke – 5 €"), true), "Jörg:\tBänke – 5 €");
  EXPECT_EQ(TextOfAnyCode(In("euc-jp", "関数 abc"), true), "関数 abc");
}

TEST(KanjiCode, IsWhatTheTextDeclaresUnlessThatIsWrong) {
  for (const std::string text : {"# coding: latin-1\nprint('é')\n", "<meta charset=windows-1252>Ça – là"}) {
    EXPECT_EQ(TextOfAnyCode(In("cp1252", text), true), text);
  }
  for (const std::string text : {"<meta charset=iso-8859-1>日本語の頁", "# coding: utf-8\n# ﾃｽﾄ\n"}) {
    EXPECT_EQ(TextOfAnyCode(In("cp932", text), true), text);
  }
}

TEST(LineBreaks, AreDetectedAndConverted) {
  EXPECT_EQ(DetectLineBreak("ab"), LineBreak::None);
  EXPECT_EQ(DetectLineBreak("a\r"), LineBreak::Cr);
  EXPECT_EQ(DetectLineBreak("a\r\nb\n"), LineBreak::CrLf);
  EXPECT_EQ(DetectLineBreak("a\nb\r"), LineBreak::Lf);
  EXPECT_EQ(ConvertLineBreaks("a\r\nb\rc\nd\n\r\n", LineBreak::CrLf), "a\r\nb\r\nc\r\nd\r\n\r\n");
  EXPECT_EQ(ConvertLineBreaks("a\r\n\rb", LineBreak::Lf), "a\n\nb");
}

TEST(Widths, AreConverted) {
  EXPECT_EQ(ToFullWidth("abc ｶﾞｷﾞﾊﾟｳﾞｱﾞ｡ﾟ日"), "abc ガギパウ゛ア゛。゜日");
  EXPECT_EQ(ToHalfWidth("ＡＢＣ１２３　￥￣’”‘＼～＇＂｀！｝アｱ日a"), "ABC123 \\~'\"`＼～＇＂｀!}アｱ日a");
}
