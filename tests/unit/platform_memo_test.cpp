#include "platform/memo.h"

#include <gtest/gtest.h>

#include <QAbstractEventDispatcher>
#include <QClipboard>
#include <QMimeData>
#include <QMouseEvent>
#include <QPlainTextEdit>
#include <QTextBlock>
#include <random>

#include "base/text.h"
#include "platform/memo_text.h"
#include "platform/simple_controls.h"
#include "platform/toolkit/native.h"
#include "platform/window.h"

namespace {

struct MemoTest : testing::Test {
  Memo memo{"Memo"};
  std::string events;
  MemoTest() {
    memo.onChange = [this] { events += "change "; };
    memo.onUserEdit = [this] { events += "user "; };
    memo.Focus();
  }
  std::string TakeEvents() { return std::exchange(events, ""); }
};

}  // namespace

TEST_F(MemoTest, PositionsAreBytes) {
  FillMemo(memo, "aあ😀\nｶ\u00A0b\n\nend");
  EXPECT_EQ(memo.Text(), "aあ😀\nｶ\u00A0b\n\nend");
  EXPECT_EQ(memo.LineCount(), 4u);
  EXPECT_EQ(memo.LineStart(1), 9u);
  EXPECT_EQ(memo.LineOf(9), 1u);
  EXPECT_EQ(memo.LineOf(8), 0u);
  EXPECT_EQ(memo.Line(1), "ｶ\u00A0b");
  memo.Select(4, 5);
  EXPECT_EQ(memo.SelectedText(), "😀\n");
  EXPECT_EQ(memo.SelectionStart(), 4u);
  EXPECT_EQ(memo.SelectionLength(), 5u);
  memo.ReplaceSelection("い");
  EXPECT_EQ(memo.Text(), "aあいｶ\u00A0b\n\nend");
  EXPECT_EQ(memo.SelectionStart(), 7u);
  memo.Select(1000);
  EXPECT_EQ(memo.SelectionStart(), memo.Text().size());
}

TEST_F(MemoTest, WordsOfATabsWidthLeaveTheTabBehindThem) {
  Window window("Window", "");
  SetParent(memo, window);
  window.Show();
  const QTextDocument& document = *WidgetOf<QPlainTextEdit>(memo)->document();
  for (const int points : {8, 9, 10, 11, 13}) {
    memo.SetFont("Monospace", points);
    for (const int width : {3, 4, 8}) {
      memo.SetTabWidth(width);
      FillMemo(memo, std::string(static_cast<size_t>(width), 'x') + "\ty");
      const QTextLine line = document.firstBlock().layout()->lineAt(0);
      const double word = line.cursorToX(width), tab = line.cursorToX(width + 1);
      EXPECT_NEAR(tab - word, word - line.cursorToX(0), 0.5) << points << " " << width;
    }
  }
}

// Nobody sees this one, so a long text waits until somebody needs its lines.
TEST_F(MemoTest, LongTextsAreWholeBeforeTheyAreShown) {
  FillMemo(memo, "short");
  TakeEvents();
  const std::string text = std::string(30'000, 'x') + "\nあ end";
  FillMemo(memo, text);
  EXPECT_EQ(TakeEvents(), "change ");
  EXPECT_EQ(memo.Text(), text);
  FillMemo(memo, text + "!");
  memo.Select(text.size());
  memo.ReplaceSelection("?");
  EXPECT_EQ(memo.Text(), text + "?!");
  EXPECT_EQ(memo.LineCount(), 2u);
  FillMemo(memo, text);
  FillMemo(memo, "short again");
  EXPECT_EQ(memo.Text(), "short again");
}

// What isn't there yet comes behind what was typed meanwhile.
TEST_F(MemoTest, LongTextsAreEditedBeforeTheyAreWhole) {
  std::string text;
  for (int i = 0; i < 20'000; ++i) text += "あ line " + std::to_string(i) + "\n";
  Window window("Window", "");
  SetParent(memo, window);
  for (const bool isSeen : {false, true}) {
    if (isSeen) window.Show();
    FillMemo(memo, text);
    PressKey("x");
    TypeText("い\n");
    PressKey("Enter");
    std::string expected = "xい\n\n" + text;
    EXPECT_EQ(memo.Text(), expected);
    EXPECT_EQ(memo.LineCount(), 20'003u);
    PressKey("Ctrl+End");
    PressKey("Backspace");
    expected.pop_back();
    EXPECT_EQ(memo.Text(), expected);
    EXPECT_EQ(memo.Line(20'001), "あ line 19999");
    memo.Select(0, memo.Text().size());
    EXPECT_EQ(memo.SelectedText(), expected);
    ExchangeText(memo, text);  // the caret waits at the end
    EXPECT_EQ(memo.LineOf(memo.SelectionStart()), 20'000u);
    PressKey("x");
    EXPECT_EQ(memo.Text(), text + "x");
  }
}

TEST_F(MemoTest, TellsTheUserFromTheProgram) {
  FillMemo(memo, "abc");
  EXPECT_EQ(TakeEvents(), "change ");
  memo.Select(3);
  EXPECT_EQ(TakeEvents(), "");
  TypeText("日本");
  PressKey("x");
  EXPECT_EQ(TakeEvents(), "change user change user ");
  memo.Replace(0, 1, "A");
  EXPECT_EQ(TakeEvents(), "change ");
  memo.Undo();
  EXPECT_EQ(memo.Text(), "abc日本x");
  EXPECT_EQ(TakeEvents(), "change user ");
  memo.Select(0, 3);
  memo.Cut();
  EXPECT_EQ(ClipboardText(), "abc");
  EXPECT_EQ(memo.Text(), "日本x");
  PressKey("Enter");
  PressKey("Tab");
  EXPECT_EQ(memo.Text(), "\n\t日本x");
  memo.SetFont("", 14);
  memo.SetWordWrap(true);
  TakeEvents();
  memo.SetReadOnly(true);
  TypeText("no");
  EXPECT_EQ(TakeEvents(), "");
}

// The copy of the text that answers every question must never drift from what is on the screen.
TEST_F(MemoTest, StaysInStepWithAnyEdit) {
  std::mt19937 random(7);
  const std::string_view pieces[] = {"", "a", "あ", "😀", "\n", "x\r\ny", "ｶﾞ\n\n", "\u2028", "long text\twith tabs"};
  std::string expected;
  for (int i = 0; i < 2000; ++i) {
    const size_t start = CharToByte(expected, random() % (CountChars(expected) + 1));
    const size_t end = CharToByte(expected, CountChars(expected.substr(0, start)) + random() % 6);
    const std::string_view piece = pieces[random() % std::size(pieces)];
    if (random() % 50 == 0) {
      FillMemo(memo, piece);
      expected = ReplaceAll(piece, "\r\n", "\n");
    } else if (random() % 10 == 0) {
      memo.Undo();
      expected = memo.Text();
    } else {
      memo.Replace(start, end - start, piece);
      expected.replace(start, end - start, ReplaceAll(piece, "\r\n", "\n"));
    }
    ASSERT_EQ(memo.Text(), expected) << "edit " << i;
    ASSERT_EQ(Join(Split(expected, "\n"), "\n"), expected);
    ASSERT_EQ(memo.LineCount(), Split(expected, "\n").size());
    const size_t last = memo.LineCount() - 1;
    ASSERT_EQ(memo.LineStart(last) + memo.Line(last).size(), expected.size()) << "edit " << i;
  }
}

TEST_F(MemoTest, UndoesInTheStepsOfTheUser) {
  for (const char* key : {"a", "b", "Enter", "c", "d", "Backspace", "Backspace", "e"}) PressKey(key);
  std::string seen;
  const auto go = [&](std::string_view key, int steps) {
    for (int i = 0; i < steps; ++i) {
      PressKey(key);
      seen += memo.Text() + std::to_string(memo.SelectionStart()) + "|";
    }
  };
  go("Ctrl+Z", 6);
  EXPECT_EQ(std::exchange(seen, ""), "ab\n3|ab\ncd5|ab\n3|ab2|0|0|");
  go("Ctrl+Shift+Z", 2);
  PressKey("x");
  go("Ctrl+Shift+Z", 1);
  EXPECT_EQ(seen, "ab2|ab\n3|ab\nx4|");
  FillMemo(memo, "other");
  PressKey("x");
  memo.Undo();
  memo.Undo();
  EXPECT_EQ(memo.Text(), "other");
}

// So many lines are written anew, those on the screen first.
TEST_F(MemoTest, ReplacesInAllLinesOfALongText) {
  std::string text, other;
  for (int i = 0; i < 20'000; ++i) {
    text += "line あ " + std::to_string(i) + "\n";
    other += "row 😀 " + std::to_string(i) + "\n";
  }
  Window window("Window", "");
  SetParent(memo, window);
  memo.SetBounds({0, 0, 400, 300});
  for (const bool isSeen : {false, true}) {
    if (isSeen) window.Show();
    FillMemo(memo, text);
    const size_t caret = memo.LineStart(10'000);
    memo.Select(caret);
    memo.ScrollToLine(9'995);
    TakeEvents();
    memo.Revise(other, memo.LineStart(9'999) + 4, 0);
    EXPECT_EQ(TakeEvents(), "change ");
    EXPECT_EQ(memo.Text(), other);
    EXPECT_TRUE(!isSeen || memo.FirstVisibleLine() == 9'995);
    memo.Undo();
    EXPECT_EQ(memo.SelectionStart(), caret);
    EXPECT_TRUE(!isSeen || memo.FirstVisibleLine() == 9'995);
    EXPECT_EQ(memo.Line(19'999), "line あ 19999");
    PressKey("Ctrl+Shift+Z");
    EXPECT_EQ(memo.Text(), other);
    PressKey("x");
    EXPECT_EQ(memo.Text().size(), other.size() + 1);
    EXPECT_EQ(memo.LineCount(), 20'001u);
  }
}

// As after a login, when no program has copied anything yet.
TEST_F(MemoTest, PastesNothingFromAnEmptyClipboard) {
  FillMemo(memo, "typed");
  QApplication::clipboard()->setMimeData(new QMimeData);
  PressKey("Shift+Insert");
  EXPECT_EQ(memo.Text(), "typed");
}

TEST_F(MemoTest, AnEndedDragBeginsNoOther) {
  Window window("Window", "");
  SetParent(memo, window);
  memo.SetBounds({0, 0, 400, 300});
  window.Show();
  FillMemo(memo, "dragged");
  memo.Select(0, 7);
  QWidget& surface = *memo.Native().surface;
  const auto send = [&](QEvent::Type type, QPoint place, Qt::MouseButton button) {
    QMouseEvent event(type, place, surface.mapToGlobal(place), button, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&surface, &event);
  };
  send(QEvent::MouseButtonPress, {15, 10}, Qt::LeftButton);
  send(QEvent::MouseMove, {15, 600}, Qt::NoButton);  // out of the panel at once; off-screen it is dropped there
  EXPECT_TRUE(QAbstractEventDispatcher::instance()->registeredTimers(memo.Native().widget).isEmpty());
  EXPECT_EQ(memo.SelectedText(), "dragged");

  // Once a box or another program has taken it, the toolkit takes it out of the text.
  surface.installEventFilter(new EventTarget(&surface, [&](QObject*, QEvent* event) {
    if (event->type() == QEvent::ChildAdded)
      static_cast<QPlainTextEdit&>(*memo.Native().widget).textCursor().removeSelectedText();
    return false;
  }));
  send(QEvent::MouseButtonPress, {15, 10}, Qt::LeftButton);
  send(QEvent::MouseMove, {15, 600}, Qt::NoButton);
  EXPECT_EQ(memo.Text(), "dragged") << "it stays where it was, too";
}

// They stand in rows that can be shown, of which nobody else may notice anything.
TEST_F(MemoTest, LongLinesAreLinesAllTheSame) {
  std::mt19937 random(48);
  std::string expected = "first\n";
  for (int i = 0; i < 6'000; ++i) expected += i % 700 == 0 ? "あ😀 " : i % 7 == 0 ? "word," : "x";
  for (int i = 0; i < 30'000; ++i) expected += char('a' + i % 26);
  expected += "\nlast\n" + std::string(12'000, 'y');
  Window window("Window", "");
  SetParent(memo, window);
  window.Show();
  FillMemo(memo, expected);
  const std::string_view pieces[] = {"", "z", "あ", "\n", "\n\n", "two\nlines"};
  const std::string longer = "\n" + std::string(25'000, 'l') + "\nend";
  for (int i = 0; i < 1'500; ++i) {
    size_t start = random() % (expected.size() + 1);
    if (random() % 3 == 0) start = std::min(expected.size(), memo.LineStart(random() % memo.LineCount()));
    while (start < expected.size() && (expected[start] & 0xC0) == 0x80) ++start;
    size_t length = random() % 40 == 0 ? random() % 15'000 : random() % 4;
    length = std::min(length, expected.size() - start);
    while (start + length < expected.size() && (expected[start + length] & 0xC0) == 0x80) ++length;
    const std::string_view piece = random() % 100 == 0 ? longer : pieces[random() % std::size(pieces)];
    memo.Select(start, length);
    ASSERT_EQ(memo.SelectionStart(), start) << i;
    ASSERT_EQ(memo.SelectedText() == expected.substr(start, length), true) << i;
    const std::string was = expected;
    switch (random() % 5) {
      case 0:
        memo.Replace(start, length, piece);
        expected.replace(start, length, piece);
        break;
      case 1:
        memo.Copy();
        if (length > 0) ASSERT_EQ(ClipboardText() == expected.substr(start, length), true) << i;
        SetClipboardText(piece.empty() ? "p" : piece);
        memo.Paste();
        expected.replace(start, length, piece.empty() ? "p" : piece);
        break;
      case 2:
        PressKey("Enter");
        expected.replace(start, length, "\n");
        break;
      case 3:
        TypeText("q");
        expected.replace(start, length, "q");
        break;
      case 4:
        memo.Select(start);
        PressKey("x");
        PressKey("Left");
        PressKey("Right");
        PressKey(i % 2 ? "Backspace" : "Left");
        if (i % 2 == 0) PressKey("Delete");
        break;
    }
    ASSERT_EQ(memo.Text() == expected, true) << i;
    if (i % 10 == 0 && was != expected) {
      memo.Undo();
      ASSERT_EQ(memo.Text() == was, true) << i;
      expected = was;
    }
    ASSERT_EQ(memo.LineCount(), Split(expected, "\n").size());
    const size_t line = random() % memo.LineCount(), place = memo.LineStart(line);
    ASSERT_EQ(memo.LineOf(place), line) << i;
    ASSERT_EQ(memo.LineOf(place + memo.Line(line).size()), line) << i;
    ASSERT_EQ(place == 0 || expected[place - 1] == '\n', true) << i;
  }
  int longest = 0;
  const QTextDocument& document = *WidgetOf<QPlainTextEdit>(memo)->document();
  for (QTextBlock row = document.begin(); row.isValid(); row = row.next()) longest = std::max(longest, row.length());
  EXPECT_LE(longest, 10'000);
  FillMemo(memo, "a\r\n" + longer + "\r\nb");
  EXPECT_EQ(memo.Text() == "a\n" + longer + "\nb", true);
  EXPECT_EQ(memo.Line(4), "b");
}
