#include "platform/dialogs.h"
#include "settings/prompt_box.h"

#include <gtest/gtest.h>

#include <QDialog>
#include <QHelpEvent>
#include <QLabel>
#include <QLineEdit>
#include <QScreen>
#include <QTimer>
#include <QWheelEvent>
#include <filesystem>
#include <fstream>

#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "platform/toolkit/native.h"
#include "platform/window.h"

namespace {

struct DialogsTest : testing::Test {
  DialogsTest() { Script() = {.on = true}; }
  ~DialogsTest() override { Script() = {}; }
  void Queue(std::initializer_list<const char*> answers) { Script().answers.assign(answers.begin(), answers.end()); }
  std::string TakeLog() {
    std::string log;
    for (const std::string& line : std::exchange(Script().log, {})) log += line + ";";
    return log;
  }
};

std::string Here(const char* name) { return (std::filesystem::current_path() / name).string(); }

}  // namespace

TEST_F(DialogsTest, WithoutAnAnswerNothingIsAgreedTo) {
  EXPECT_EQ(AskUser("done", MessageKind::Information, Buttons::Ok), Answer::Ok);
  EXPECT_EQ(AskUser("delete?\nall", MessageKind::Question, Buttons::YesNo), Answer::No);
  EXPECT_EQ(AskUser("save?", MessageKind::Question, Buttons::YesNoCancel), Answer::Cancel);
  FileDialog file{.title = "Open"};
  EXPECT_TRUE(AskOpenFiles(file).empty());
  Prompt prompt{.caption = "Name", .fields = {{.text = "old"}}};
  EXPECT_FALSE(AskText(prompt));
  EXPECT_EQ(prompt.fields[0].text, "old");
  EXPECT_EQ(TakeLog(), "done => ok;delete?\\nall => no;save? => cancel;Open => cancel;Name => cancel;");
}

TEST_F(DialogsTest, AnswersGoToTheDialogsInTheirOrder) {
  Queue({"yes", "a.pat|sub/b.pat", "name", "first", "second+ctrl", "ok", "no", "+shift"});
  EXPECT_EQ(AskUser("save?", MessageKind::Question, Buttons::YesNoCancel), Answer::Yes);
  EXPECT_EQ(AskUser("only a note", MessageKind::Warning, Buttons::Ok), Answer::Ok) << "takes no file name";
  FileDialog open{.title = "Open", .many = true};
  EXPECT_EQ(AskOpenFiles(open), (std::vector{Here("a.pat"), Here("sub/b.pat")}));
  FileDialog save{.title = "Save", .extension = ".pat"};
  EXPECT_EQ(AskSaveFile(save), Here("name.pat"));
  Prompt two{.caption = "Replace", .fields = {{}, {}}};
  EXPECT_TRUE(AskText(two));
  EXPECT_EQ(two.fields[0].text + "," + two.fields[1].text, "first,second");
  EXPECT_TRUE(two.keysAtClose.ctrl);
  FileDialog proposed{.title = "Save", .folder = "/tmp", .name = "x.c"};
  EXPECT_EQ(AskSaveFile(proposed), "/tmp/x.c");
  EXPECT_EQ(AskUser("sure?", MessageKind::Question, Buttons::YesNo), Answer::No);
  Queue({"enter", "enter"});
  EXPECT_EQ(AskUser("go on?", MessageKind::Question, Buttons::YesNo), Answer::Yes);
  EXPECT_EQ(AskUser("delete?", MessageKind::Question, Buttons::YesNo, true), Answer::No);
  EXPECT_TRUE(Script().answers.empty());
}

TEST_F(DialogsTest, AskAboutTheNameThatIsCompleted) {
  const std::string file = Here("taken.pat");
  std::ofstream(file) << "x";
  FileDialog save{.title = "Save", .extension = ".pat"};
  Queue({"taken", "no", "free"});
  EXPECT_EQ(AskSaveFile(save), Here("free.pat"));
  Queue({"taken", "yes"});
  EXPECT_EQ(AskSaveFile(save), file);
  Queue({"taken.pat"});  // the dialog has asked
  EXPECT_EQ(AskSaveFile(save), file);
  std::filesystem::remove(file);
}

TEST_F(DialogsTest, OwnDialogsAreAnsweredThroughTheirControls) {
  Dialog dialog("TestDialog", "Item", 300, 200);
  CheckBox box("CheckBox1", "exact");
  TextBox field("Edit1");
  Button ok("OKButton", "OK");
  for (Control* control : std::initializer_list<Control*>{&box, &field, &ok}) SetParent(*control, dialog.Body());
  std::string closedWith;
  ok.onClick = [&] {
    if (field.Text() == "bad") return;  // stays open
    closedWith = field.Text() + (box.Checked() ? " exact" : "") + (HeldKeys().shift ? " shift" : "");
    dialog.Close(Answer::Ok);
  };
  dialog.SetDefault(ok);
  dialog.fields = {&field};
  Script().run = [&](const std::string& command) {
    EXPECT_EQ(command, "click CheckBox1");
    box.Click();
  };
  Queue({"do click CheckBox1", "bad", "good+shift"});
  EXPECT_EQ(dialog.Run(), Answer::Ok);
  EXPECT_EQ(closedWith, "good exact shift");
  EXPECT_EQ(dialog.Run(), Answer::Cancel);
  EXPECT_EQ(TakeLog(), "Item => good;Item => cancel;");
}

TEST(Hints, SayWhatLooksLikeHtml) {
  Button button("Folder", "Folder");
  button.SetHint("<img src='/dev/zero'>");
  const QPoint place(1, 1);
  QHelpEvent rest(QEvent::ToolTip, place, place);
  QApplication::sendEvent(button.Native().widget, &rest);
  std::string shown;
  for (QWidget* each : QApplication::topLevelWidgets()) {
    const auto* label = qobject_cast<QLabel*>(each);
    if (label && label->textFormat() == Qt::PlainText) shown += FromQt(label->text());
  }
  EXPECT_EQ(shown, "<img src='/dev/zero'>");
}

// The next dialog opens before the keyboard is back.
TEST_F(DialogsTest, GiveTheKeyboardBackBehindOneOfTheToolkit) {
  Window window("Window", "");
  TextBox field("Field");
  SetParent(field, window);
  window.Show();
  field.Focus();
  {
    QDialog file(MainWidget());
    QLineEdit name(&file);
    file.show();
    QApplication::setActiveWindow(&file);
    name.setFocus();
    ASSERT_EQ(QApplication::focusWidget(), &name);
  }
  Dialog("Next", "Next", 100, 100).Run();
  EXPECT_EQ(FocusedControl(), &field);
}

TEST_F(DialogsTest, ShowWhatIsTypedWhereTheyAreLargerThanTheScreen) {
  Dialog dialog("Large", "Large", 3000, 2000);
  TextBox field("Field");
  SetParent(field, dialog.Body());
  field.SetBounds({10, 10, 2900, 24});
  dialog.Open();
  const QWidget& widget = *field.Native().widget;
  EXPECT_LE(widget.window()->height(), widget.screen()->availableGeometry().height());
  field.Focus();
  TypeText(std::string(200, 'x'));
  ProcessEvents();
  const QPoint caret = widget.inputMethodQuery(Qt::ImCursorRectangle).toRect().center();
  EXPECT_GT(caret.x(), widget.window()->width());
  EXPECT_TRUE(widget.visibleRegion().contains(caret));
  dialog.Close(Answer::Cancel);
}

TEST(ToolkitDialogs, FitOnTheScreen) {
  StartToolkit();
  QDialog dialog;
  dialog.resize(3000, 2000);
  dialog.show();
  const QSize screen = dialog.screen()->availableSize();
  EXPECT_EQ(dialog.size().boundedTo(screen), dialog.size());
}

// Whoever copies a cell or a line gets its end, too, and a heading can have several lines.
TEST(ToolkitDialogs, TakeWhatIsPastedForANameInOneLine) {
  SetClipboardText("the\r\nplan\r\n");
  QTimer pastes;
  QObject::connect(&pastes, &QTimer::timeout, [] {
    auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    auto* name = dialog ? dialog->findChild<QLineEdit*>() : nullptr;
    if (!name) return;
    name->selectAll();
    name->paste();
    dialog->accept();
  });
  pastes.start(20);
  FileDialog save{.title = "Save", .folder = Here(""), .name = "old.pat", .extension = ".pat"};
  EXPECT_EQ(AskSaveFile(save), Here("the plan.pat"));
}

TEST(Questions, ShowTheirButtonsWithLargeLetters) {
  StartToolkit();
  const QFont usual = QApplication::font();
  QFont large = usual;
  large.setPixelSize(32);
  QApplication::setFont(large);
  QSize size;
  QTimer answers;
  QObject::connect(&answers, &QTimer::timeout, [&] {
    auto* question = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    if (!question) return;
    size = question->size();
    question->reject();
  });
  answers.start(20);
  std::string rows;
  for (int i = 0; i < 40; ++i) rows += "\nrow " + std::to_string(i) + " of an outline with its words";
  AskUser("Delete?" + rows, MessageKind::Question, Buttons::YesNo);
  QApplication::setFont(usual);
  EXPECT_FALSE(size.isEmpty());
  EXPECT_EQ(size.boundedTo(QApplication::primaryScreen()->availableSize()), size);
}

TEST(Boxes, KeepWhatWasTypedWhenTheWheelTurns) {
  ComboBox box("Box");
  box.SetItems({"older", "oldest"});
  box.SetText("typed");
  for (const int turn : {120, -120}) {
    QWheelEvent wheel({5, 5}, {5, 5}, {}, {0, turn}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(box.Native().widget, &wheel);
    EXPECT_EQ(box.Text(), "typed");
  }
  EXPECT_NE(box.Native().widget->focusPolicy(), Qt::WheelFocus) << "what is typed next goes where it went before";
}
