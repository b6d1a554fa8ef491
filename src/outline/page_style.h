// How a text document is written as pages, as its root's text says: "File: doc.txt (Slide) (Blue)".
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

enum class PageStyle : uint8_t {
  Book,
  Card,
  Quiz,
  Generator,
  Help,
  Html,
  Label,
  HelpFromLink,
  OpenNet,
  HelpFromOutline,
  OpenNetQuiz,
  PlainHtml,
  Program,
  Review,
  Rpg,
  SimpleHtml,
  Slide,
  Table,
  Test,
};
inline constexpr std::string_view PageStyleNames[] = {" (Book)",          " (Card)",
                                                      " (Quiz)",          " (Generator)",
                                                      " (Help)",          " (HTML)",
                                                      " (Label)",         " (HTML Help from Link)",
                                                      " (Open Net)",      " (HTML Help from Outline)",
                                                      " (Open Net Quiz)", " (Plain Html)",
                                                      " (Program)",       " (Review)",
                                                      " (RPG)",           " (Simple Html)",
                                                      " (Slide)",         " (Table)",
                                                      " (Test)"};
constexpr std::string_view NameOf(PageStyle style) { return PageStyleNames[static_cast<size_t>(style)]; }

// The colours of generated pages, as page texts name them.
struct PageColours {
  std::string main, mainFont, sub, subFont, balance, balanceFont, accent, accentFont, link, visited;
  std::string background = "black";
};
