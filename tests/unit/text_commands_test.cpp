// Texts and what a command makes of them: tests/cases/text_commands.txt. A case begins with "== name | item", behind it
// a file name, a language, a line width and answers to questions. Then comes the text, a line "--", and the text
// afterwards. "^" is the caret, two of them hold the selection. A line "-- clipboard" leads in what is on the
// clipboard, before and afterwards.
#include <gtest/gtest.h>

#include "app/main_window.h"
#include "base/text.h"
#include "document/new_document.h"
#include "platform/clock.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/memo_text.h"
#include "platform/window.h"
#include "settings/command.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/settings_store.h"

namespace {

struct Case {
  std::string name, item, file, language = "Text";
  int width = 80;
  std::deque<std::string> answers;
  std::vector<std::string> text[2], clipboard[2];
  bool checksClipboard = false;
};

void ReadHeader(Case& each, const std::string& header) {
  const std::vector<std::string> words = Split(header, " ");
  each.item = words.front();
  for (size_t i = 1; i < words.size(); ++i) {
    const TextPair pair = SplitAt(words[i], "=");
    const std::string value(pair.after);
    if (pair.before == "file") each.file = value;
    if (pair.before == "language") each.language = value;
    if (pair.before == "width") each.width = std::stoi(value);
    if (pair.before == "answer") each.answers.push_back(value);
  }
}

// The empty line before the next case belongs to none.
std::vector<Case> ReadCases() {
  std::vector<Case> cases;
  std::vector<std::string>* part = nullptr;
  std::vector<std::string> lines =
      Lines(ReadFile(QZ_SOURCE_DIR "/tests/cases/text_commands.txt").value_or("") + "\n== ");
  for (size_t i = 0; i + 1 < lines.size(); ++i) {
    const std::string& line = lines[i];
    if (line.starts_with("== ")) {
      const TextPair header = SplitAt(std::string_view(line).substr(3), " | ");
      cases.push_back({.name = std::string(header.before)});
      ReadHeader(cases.back(), std::string(header.after));
      part = &cases.back().text[0];
    } else if (line == "--") {
      part = &cases.back().text[1];
    } else if (line == "-- clipboard") {
      const bool after = part == &cases.back().text[1];
      part = &cases.back().clipboard[after];
      if (after) cases.back().checksClipboard = true;
    } else if (part && !(line.empty() && lines[i + 1].starts_with("== "))) {
      part->push_back(line);
    }
  }
  return cases;
}

void Show(Memo& memo, std::string text) {
  const size_t start = text.find('^');
  text.erase(start, 1);
  const size_t end = text.find('^', start);
  if (end != text.npos) text.erase(end, 1);
  FillMemo(memo, text);
  memo.Select(start, end == text.npos ? 0 : end - start);
}

std::string Shown(const Memo& memo) {
  std::string text = memo.Text();
  if (memo.SelectionLength() > 0) text.insert(memo.SelectionStart() + memo.SelectionLength(), "^");
  return text.insert(memo.SelectionStart(), "^");
}

struct TextCommands : testing::Test {
  TextCommands() {
    SetClock({2026, 3, 7, 9, 5, 3});
    Script().on = true;
    LoadSettings();
    CreateMainWindow();
    NewDocument(MainDocument(), "/tmp/demo.pat");
    ActivatePage("EditPanel");
  }
  ~TextCommands() override {
    MainDocument().language = kText;
    DestroyMainWindow();
  }
};

TEST_F(TextCommands, DoAsWritten) {
  TabPage& slot = EditPanel();
  for (const Case& each : ReadCases()) {
    SCOPED_TRACE(each.name);
    MainDocument().language = LangCodeFromName(each.language);
    Settings.lineLength = each.width;
    slot.fileName = each.file;
    Script().answers = each.answers;
    SetClipboardText(Join(each.clipboard[0], "\n"));
    Show(*slot.memo, Join(each.text[0], "\n"));
    const std::string before = slot.memo->Text();

    EXPECT_TRUE(RunItem(each.item)) << "no command";
    EXPECT_EQ(Shown(*slot.memo), Join(each.text[1], "\n"));
    if (each.checksClipboard) {
      EXPECT_EQ(ClipboardText(), Join(each.clipboard[1], "\n"));
    }
    // Whatever a command did is one step.
    if (slot.memo->Text() != before) slot.memo->Undo();
    EXPECT_EQ(slot.memo->Text(), before);
  }
}

}  // namespace
