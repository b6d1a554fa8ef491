#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "base/encoding.h"
#include "base/text.h"

namespace {

std::string Bytes(unsigned lead, unsigned trail) { return {static_cast<char>(lead), static_cast<char>(trail)}; }

}  // namespace

TEST(Cp932, BringsBackEveryCharacterAndEveryPairOfBytes) {
  int characters = 0, otherBytes = 0;
  for (unsigned lead = 0x80; lead < 0x100; ++lead) {
    for (unsigned trail = 0; trail < 0x100; ++trail) {
      const std::string bytes = Bytes(lead, trail);
      const std::string text = DecodeCp932(bytes);
      std::string back;
      ASSERT_TRUE(EncodeCp932(text, back)) << lead << " " << trail;
      ASSERT_EQ(DecodeCp932(back), text) << lead << " " << trail;
      if (CountChars(text) != 1) {
        ASSERT_EQ(back, bytes);
        continue;
      }
      ++characters;
      otherBytes += back != bytes;
      ASSERT_EQ(CharWidth(CharAt(text, 0)), 2);
    }
  }
  EXPECT_EQ(characters, 9604);  // the private ones included
  EXPECT_EQ(otherBytes, 398);   // second codes of the same character
}

TEST(Cp932, TextsSurviveTheirFile) {
  std::mt19937 random(1);
  const std::string alphabet[] = {
      "a", "\\", "~", " ", "表", "ｶ", "ﾞ", "～", "é", "€", "𠮷", "\xEF\x9E\x80", "\xEF\x9F\xBF", "①", "ﾐ"};
  for (int round = 0; round < 20'000; ++round) {
    std::string text;
    for (size_t length = random() % 8; length > 0; --length) text += alphabet[random() % std::size(alphabet)];
    ASSERT_EQ(DecodeText(EncodeText(text)), text);
  }
  for (int round = 0; round < 100'000; ++round) {
    std::string bytes(random() % 12, ' ');
    for (char& c : bytes) c = static_cast<char>(random() % 3 ? 0x80 | random() : random());
    const std::string text = DecodeText(bytes);
    ASSERT_TRUE(IsValidUtf8(text));
    ASSERT_EQ(DecodeText(EncodeText(text)), text);
  }
}

TEST(Encoding, IsRecognised) {
  const struct {
    std::string bytes, text;
    TextEncoding encoding;
  } cases[] = {
      {"plain", "plain", TextEncoding::Cp932},
      {"\x93\xFA\x96\x7B", "日本", TextEncoding::Cp932},
      {"日本", "日本", TextEncoding::Utf8},
      {"\xC2\xB6", "ﾂｶ", TextEncoding::Cp932},  // could be a UTF-8 sign, is more likely kana
      {"\xC3\xA8\xC5\xBF", "ﾃｨﾅｿ", TextEncoding::Cp932},
      {"CD\xC3\xA8", "CDﾃｨ", TextEncoding::Cp932},
      {"sm\xC3\xB6r", "smör", TextEncoding::Utf8},
      {"K\xC3\xA4the", "Käthe", TextEncoding::Utf8},
      {"L\xC3\xBC", "Lü", TextEncoding::Utf8},
      {"Zo\xC3\xAB", "Zoë", TextEncoding::Utf8},
      {"\xC3\xA9t\xC3\xA9", "été", TextEncoding::Utf8},
      {"\xC3\x8A", "Ê", TextEncoding::Utf8},
      {"80 °C", "80 °C", TextEncoding::Utf8},
      {"5µm", "5µm", TextEncoding::Utf8},
      {"§ 5", "§ 5", TextEncoding::Utf8},
      {"a °C", "a ﾂｰC", TextEncoding::Cp932},
      {"\xEF\xBB\xBF\xC2\xB6", "¶", TextEncoding::Utf8WithMark},
      {"\xEF\xBB\xBF"
       "日\xE6\x9C",
       "日\xEF\x9F\xA6\xEF\x9E\x9C", TextEncoding::Utf8WithMark},  // cut off
      {"\x93\xFA\x96\x7B\x8C\xEA\x80 \xFD", "日本語\xEF\x9E\x80 \xEF\x9F\xBD", TextEncoding::Cp932},
      {"\xC3\xBD\xC4 \x80", "ﾃｽﾄ \xEF\x9E\x80", TextEncoding::Cp932},
      {"K\xFC" "che, T\xF6pfe f\xFCr 5 \x80", "Küche, Töpfe für 5 €", TextEncoding::Cp932},
      {"Un \x91\xE9t\xE9\x92 \xE0 l'h\xF4tel", "Un ‘été’ à l'hôtel", TextEncoding::Cp932},
      {"K\xE4se f\xFCr M\xE4" "dchen", "Käse für Mädchen", TextEncoding::Cp932},
      {"Gr\xFC\xDF" "e \x96 \x93ja\x94", "Grüße – “ja”", TextEncoding::Cp932},
      {"Stra\xDF" "e", "Straße", TextEncoding::Cp932},
      {"\xD6l", "Öl", TextEncoding::Cp932},
      {"Gr\xF6\xDF" "e, 20 \xB0" "C", "Größe, 20 °C", TextEncoding::Cp932},
      {"W\xE4rme: 5 m\xB2", "Wärme: 5 m²", TextEncoding::Cp932},
      {"\xA7 5, \xABTea\xBB", "§ 5, «Tea»", TextEncoding::Cp932},
      {"un \xE9" "chec", "un échec", TextEncoding::Cp932},
      {"a \xE4s b", "a 舖 b", TextEncoding::Cp932},  // which can be Japanese
      {"C\xBA\xDD\xCA\xDF\xB2\xD7 m\xB2", "Cｺﾝﾊﾟｲﾗ mｲ", TextEncoding::Cp932},
      {"DVD\xCC 2 \xCA\xDE", "DVDﾌ 2 ﾊﾞ", TextEncoding::Cp932},
      {"a \xB1, Web\xD2\xD3", "a ｱ, Webﾒﾓ", TextEncoding::Cp932},
  };
  for (const auto& each : cases) {
    TextEncoding encoding;
    EXPECT_EQ(DecodeText(each.bytes, &encoding), each.text);
    EXPECT_EQ(encoding, each.encoding) << each.text;
  }
}

TEST(Encoding, TakesTheSignsOfNumbersForKanaInJapan) {
  const std::string before = std::getenv("LC_ALL") ? std::getenv("LC_ALL") : "";
  setenv("LC_ALL", "ja_JP.UTF-8", 1);
  EXPECT_EQ(DecodeText("80 °C"), "80 ﾂｰC");
  before.empty() ? unsetenv("LC_ALL") : setenv("LC_ALL", before.c_str(), 1);
}

TEST(Encoding, OfWholeFilesHasItsOwnLineBreaks) {
  EXPECT_EQ(TextToFile("a\n日\n"), "a\r\n\x93\xFA\r\n");
  EXPECT_EQ(TextToFile("€\n"), "\xEF\xBB\xBF€\r\n");
  EXPECT_EQ(TextFromFile("a\r\nb\nc\rd\r"), "a\nb\nc\nd\n");
}

TEST(Encoding, OfAnotherNameReplacesNothing) {
  std::string result;
  EXPECT_TRUE(EncodeAs("日本", "euc-jp", result));
  EXPECT_EQ(result, "\xC6\xFC\xCB\xDC");
  EXPECT_TRUE(DecodeAs("\xC6\xFC\xCB\xDC", "EUC-JP", result));
  EXPECT_EQ(result, "日本");
  EXPECT_TRUE(EncodeAs("～表", "Shift_JIS", result));
  EXPECT_EQ(result, "\x81\x60\x95\x5C");
  EXPECT_TRUE(EncodeAs("日", "ISO-2022-JP", result));
  EXPECT_EQ(result, "\x1B$BF|\x1B(B");
  EXPECT_TRUE(EncodeAs("a", "UTF-16BE", result));
  EXPECT_EQ(result, std::string("\0a", 2));
  EXPECT_FALSE(EncodeAs("日", "iso-8859-1", result));
  EXPECT_FALSE(EncodeAs("a", "no-such-set", result));
  EXPECT_FALSE(DecodeAs("\xFF", "euc-jp", result));
}

TEST(Encoding, IsDeclaredInManyWays) {
  const char* const cases[][2] = {
      {"# -*- coding: latin-1 -*-\n", "latin-1"},
      {"<?xml version=\"1.0\" encoding = 'euc-jp'?>", "euc-jp"},
      {"<meta charset=Shift_JIS>", "Shift_JIS"},
      {"<META http-equiv=Content-Type\ncontent=\"text/html; CHARSET=utf-8\">", "utf-8"},
      {"@charset \"utf-8\";", "utf-8"},
      {"The charset is that of the coding table.", ""},
      {"<?php\nheader('Content-Type: text/html; charset=EUC-JP');", "EUC-JP"},
      {"<form accept-charset=utf-8><meta charset=Shift_JIS>", "Shift_JIS"},
      {"header('Content-Type: text/csv; charset=Shift_JIS');", ""},
      {"answer.setContentType(\"text/html; charset=Shift_JIS\");", ""},
      {"for line in open(name, encoding='latin-1'):", ""},
      {"encoding = 'latin-1'", ""},
      {"# reads a list with encoding: cp932\n# encoding: utf-8", "utf-8"},
      {"CREATE TABLE a (b text) DEFAULT CHARSET=latin1;", ""},
  };
  for (const auto& [text, charset] : cases) EXPECT_EQ(DeclaredCharset(text), charset) << text;

  // What Python reads a file in.
  const char* const ofPython[][2] = {
      {"# This Python file uses the following encoding: euc-jp\n", "euc-jp"},
      {"#!/usr/bin/python\n# vim: set fileencoding=latin-1 :\n", "latin-1"},
      {"\n  # decoding is done here, coding=cp932\n", "cp932"},
      {"import os\n# coding: latin-1\n", ""},
      {"# one\n# two\n# coding: latin-1\n", ""},
      {"x = 'coding: latin-1'\n", ""},
  };
  for (const auto& [text, charset] : ofPython) EXPECT_EQ(DeclaredCharset(text, kPython), charset) << text;
}
