#include "platform/dialogs.h"

#include <QColorDialog>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QFontDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QRegularExpression>
#include <QScrollArea>
#include <QTimer>
#include <QVBoxLayout>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "platform/known_controls.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "platform/toolkit/native.h"
#include "platform/window.h"

namespace {

// An answer of the script: a value and the keys held when the dialog closed.
struct ScriptedAnswer {
  std::string value;
  Modifiers keys;
};

bool TakeKey(std::string& value, std::string_view ending, bool& held) {
  if (!value.ends_with(ending)) return false;
  value.erase(value.size() - ending.size());
  value = TrimRight(value);
  return held = true;
}

// Commands that are given while the dialog is open come first.
void RunScriptedCommands() {
  std::deque<std::string>& answers = Script().answers;
  while (!answers.empty() && answers.front().starts_with("do ")) {
    const std::string command = answers.front().substr(3);
    answers.pop_front();
    if (Script().run) Script().run(command);
  }
}

std::optional<ScriptedAnswer> TakeAnswer(const std::function<bool(std::string_view)>& fits = {}) {
  RunScriptedCommands();
  std::deque<std::string>& answers = Script().answers;
  if (answers.empty()) return std::nullopt;
  ScriptedAnswer answer{answers.front()};
  while (TakeKey(answer.value, "+ctrl", answer.keys.ctrl) || TakeKey(answer.value, "+shift", answer.keys.shift)) {
  }
  if (fits && !fits(answer.value)) return std::nullopt;
  answers.pop_front();
  while (!answers.empty() && (answers.front() == "+ctrl" || answers.front() == "+shift")) {
    (answers.front() == "+ctrl" ? answer.keys.ctrl : answer.keys.shift) = true;
    answers.pop_front();
  }
  return answer;
}

void Log(std::string_view text, std::string_view answer) {
  Script().log.push_back(ReplaceAll(text, "\n", "\\n") + " => " + ReplaceAll(answer, "\n", "\\n"));
}

// The value for a dialog with this title; nothing when it is cancelled.
std::optional<std::string> TakeValue(std::string_view title) {
  const std::optional<ScriptedAnswer> answer = TakeAnswer();
  const bool cancelled = !answer || answer->value == "cancel";
  Log(title, cancelled ? "cancel" : answer->value);
  if (cancelled) return std::nullopt;
  return answer->value;
}

struct AnswerName {
  Answer answer;
  const char* name;
  QMessageBox::StandardButton button;
  const char* japanese;
  const char* english;
};
constexpr AnswerName kAnswers[] = {
    {Answer::Ok, "ok", QMessageBox::Ok, "OK", "OK"},
    {Answer::Yes, "yes", QMessageBox::Yes, "はい(&Y)", "&Yes"},
    {Answer::No, "no", QMessageBox::No, "いいえ(&N)", "&No"},
    {Answer::Cancel, "cancel", QMessageBox::Cancel, "キャンセル", "Cancel"},
};

// The signs that the toolkit puts on such buttons are on no other button of ours.
void SetWords(QPushButton& button, const char* japanese, const char* english) {
  button.setText(DrawnWords(Say(japanese, english)));
  button.setIcon({});
}

const std::vector<Answer>& AnswersOf(Buttons buttons) {
  static const std::vector<Answer> kPossible[] = {
      {Answer::Ok}, {Answer::Yes}, {Answer::Yes, Answer::No}, {Answer::Yes, Answer::No, Answer::Cancel}};
  return kPossible[int(buttons)];
}

const AnswerName& NameOf(Answer answer) { return *std::ranges::find(kAnswers, answer, &AnswerName::answer); }

std::optional<Answer> AnswerCalled(std::string_view name, const std::vector<Answer>& possible) {
  const auto canBe = [&](Answer answer) { return std::ranges::find(possible, answer) != possible.end(); };
  for (const AnswerName& row : kAnswers) {
    if (name == row.name && canBe(row.answer)) return row.answer;
  }
  if (name == "ok" && canBe(Answer::Yes)) return Answer::Yes;
  if (name == "yes" && canBe(Answer::Ok)) return Answer::Ok;
  if (name == "cancel" || name == "no") return possible.back();
  return std::nullopt;
}

QString QtFilter(std::string_view filter) {
  const std::vector<std::string> parts = Split(filter, "|");
  QStringList filters;
  for (size_t i = 0; i + 1 < parts.size(); i += 2) {
    QString patterns = ToQt(ReplaceAll(parts[i + 1], ";", " "));
    if (patterns == "*.*") patterns = "*";
    filters << DrawnWords(parts[i]).section('(', 0, 0).trimmed() + " (" + patterns + ")";
  }
  return filters.join(";;");
}

// Desktops bring dialogs of their own, which ask about the name as it was typed: the extension comes here.
std::string Completed(const FileDialog& dialog, const std::string& file) {
  if (dialog.extension.empty() || file.empty() || HasKnownExtension(file)) return file;
  return file + (dialog.extension.starts_with('.') ? "" : ".") + dialog.extension;
}

std::string Absolute(const FileDialog& dialog, std::string_view name) {
  const std::string given = name == "ok" ? Completed(dialog, dialog.name) : std::string(name);
  const QFileInfo file(name == "ok" ? QDir(ToQt(dialog.folder)) : QDir::current(), ToQt(given));
  return FromQt(QDir::cleanPath(file.absoluteFilePath()));
}

// A heading of several lines can be pasted as the name.
std::string WithNameInOneLine(std::string file) {
  const size_t name = file.size() - FileNameOf(file).size();
  return file.replace(name, file.npos, ReplaceAll(WithLineBreaks(file.substr(name)), "\n", " "));
}

std::vector<std::string> RunFileDialog(FileDialog& dialog, bool save) {
  QFileDialog widget(MainWidget(), DrawnWords(dialog.title), ToQt(dialog.folder), QtFilter(dialog.filter));
  widget.setAcceptMode(save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
  widget.setOption(QFileDialog::DontConfirmOverwrite);  // AskSaveFile does, in the same way on every desktop
  widget.setFileMode(save          ? QFileDialog::AnyFile
                     : dialog.many ? QFileDialog::ExistingFiles
                                   : QFileDialog::ExistingFile);
  if (!dialog.name.empty()) widget.selectFile(ToQt(save ? Completed(dialog, dialog.name) : dialog.name));
  const QStringList filters = widget.nameFilters();
  if (dialog.filterIndex >= 1 && dialog.filterIndex <= filters.size()) {
    widget.selectNameFilter(filters[dialog.filterIndex - 1]);
  }
  if (widget.exec() != QDialog::Accepted) return {};
  dialog.filterIndex = int(filters.indexOf(widget.selectedNameFilter())) + 1;
  std::vector<std::string> files;
  for (const QString& file : widget.selectedFiles()) {
    files.push_back(save ? WithNameInOneLine(FromQt(file)) : FromQt(file));
  }
  return files;
}

std::vector<std::string> AskFiles(FileDialog& dialog, bool save) {
  StartToolkit();
  if (!Script().on) return RunFileDialog(dialog, save);
  const std::optional<std::string> value = TakeValue(dialog.title);
  std::vector<std::string> files;
  if (!value) return files;
  for (const std::string& name : Split(*value, "|")) files.push_back(Absolute(dialog, name));
  return files;
}

// Many blanks would begin a new line in the middle of a name. Of many lines the ends tell most.
QString Readable(const QString& text, qsizetype most) {
  constexpr qsizetype kWidth = 400;
  static const QRegularExpression kBlanks("[\\s\\x{2800}\\x{3164}]{2,}",
                                          QRegularExpression::UseUnicodePropertiesOption);
  QStringList lines = text.split('\n');
  if (lines.size() > most) lines = lines.first(most / 2) + QStringList("...") + lines.last(most / 2);
  for (QString& line : lines) {
    line.replace(kBlanks, " ");
    if (line.size() > kWidth) line = line.first(kWidth / 2) + " ... " + line.last(kWidth / 2);
  }
  return lines.join('\n');
}

// For the words of a question, beside its picture and above its buttons.
QRect RoomForWords() {
  constexpr int kAround = 140;
  const ScreenSize screen = SizeOfScreen();
  return {0, 0, std::min(qRound(400 * DialogScale()), screen.width - kAround), screen.height - kAround};
}

constexpr QSize kTitleBar(0, 32);

QRect ScreenAt(QPoint place) {
  const QScreen* screen = QGuiApplication::screenAt(place);
  return (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
}

}  // namespace

void KeepOnScreen(QObject* shown) {
  if (auto* dialog = qobject_cast<QDialog*>(shown)) {
    dialog->resize(dialog->size().boundedTo(ScreenAt(dialog->pos()).size() - kTitleBar));
  }
}

QString QuestionWords(std::string_view text) {
  // Names from elsewhere can hold signs that turn the words around them.
  static const QRegularExpression kTurns("[\\x{200e}\\x{200f}\\x{202a}-\\x{202e}\\x{2066}-\\x{2069}]");
  const QString whole = DrawnWords(text).remove(kTurns);
  // Names and pages from elsewhere could push the question and its buttons off the screen.
  const QFontMetrics letters(QApplication::font());
  const QRect room = RoomForWords();
  for (qsizetype lines = 24;; lines -= 2) {
    const QString words = Readable(whole, lines);
    if (lines == 4 || letters.boundingRect(room, Qt::TextWordWrap, words).height() <= room.height()) return words;
  }
}

std::optional<std::string> AnswerOfScript(std::string_view question) { return TakeValue(question); }

Answer AskUser(std::string_view text, MessageKind kind, Buttons buttons, bool isFinal) {
  StartToolkit();
  const std::vector<Answer>& possible = AnswersOf(buttons);
  const Answer preselected = isFinal ? possible.back() : possible.front();
  if (Script().on) {
    const auto called = [&](std::string_view value) {
      return value == "enter" ? std::optional(preselected) : AnswerCalled(value, possible);
    };
    // A note that only wants to be read takes no answer that is meant for the next dialog.
    const std::optional<ScriptedAnswer> given =
        TakeAnswer([&](std::string_view value) { return called(value).has_value(); });
    const Answer answer = given ? *called(given->value) : possible.back();
    Log(text, NameOf(answer).name);
    return answer;
  }
  constexpr QMessageBox::Icon kIcons[] = {QMessageBox::Information, QMessageBox::Warning, QMessageBox::Critical,
                                          QMessageBox::Question};
  QMessageBox box(kIcons[int(kind)], "QZ", QuestionWords(text), QMessageBox::NoButton, MainWidget());
  // The toolkit gives it half of the screen, which is little for large letters. Others have the room that they need,
  // and less would cut them off: a label with a least width of its own isn't broken into lines.
  if (auto* words = box.findChild<QLabel*>("qt_msgbox_label"); words && DialogScale() > 1) {
    words->setMinimumWidth(std::min(words->sizeHint().width(), RoomForWords().width()));
  }
  for (Answer answer : possible) {
    const AnswerName& row = NameOf(answer);
    SetWords(*box.addButton(row.button), row.japanese, row.english);
  }
  box.setDefaultButton(NameOf(preselected).button);
  box.setEscapeButton(NameOf(possible.back()).button);
  const int pressed = box.exec();
  for (Answer answer : possible) {
    if (NameOf(answer).button == pressed) return answer;
  }
  return possible.back();
}

std::vector<std::string> AskOpenFiles(FileDialog& dialog) { return AskFiles(dialog, false); }

std::string AskOpenFile(FileDialog& dialog) {
  const std::vector<std::string> files = AskOpenFiles(dialog);
  return files.empty() ? std::string() : files.front();
}

std::optional<std::string> AskSaveFile(FileDialog& dialog) {
  while (true) {
    const std::vector<std::string> files = AskFiles(dialog, true);
    if (files.empty()) return std::nullopt;
    const std::string file = Completed(dialog, files.front());
    const bool isAgreed = Script().on && file == files.front();  // a script knows what it names
    if (isAgreed || ConfirmOverwrite(file)) return file;
    dialog.folder = FolderOf(file);
    dialog.name = FileNameOf(file);
  }
}

std::optional<std::string> AskFolder(std::string_view title, std::string_view folder) {
  StartToolkit();
  if (Script().on) {
    const std::optional<std::string> value = TakeValue(title);
    if (!value) return std::nullopt;
    return FromQt(QDir::current().absoluteFilePath(ToQt(*value == "ok" ? folder : *value)));
  }
  const QString chosen = QFileDialog::getExistingDirectory(MainWidget(), DrawnWords(title), ToQt(folder));
  if (chosen.isEmpty()) return std::nullopt;
  return FromQt(chosen);
}

std::optional<Colour> AskColour(Colour now) {
  StartToolkit();
  const std::string title = Say("色", "Colour");
  if (Script().on) {
    const std::optional<std::string> value = TakeValue(title);
    if (!value) return std::nullopt;
    const QColor colour(ToQt(*value));  // "#ff8000" or a name
    return colour.isValid() ? Colour(colour.rgb() & 0xFFFFFF) : now;
  }
  const QColor first = now == kDefaultColour ? QGuiApplication::palette().color(QPalette::Base) : QColor(QRgb(now));
  const QColor chosen = QColorDialog::getColor(first, MainWidget(), DrawnWords(title));
  if (!chosen.isValid()) return std::nullopt;
  return Colour(chosen.rgb() & 0xFFFFFF);
}

std::optional<FontChoice> AskFont(const FontChoice& now) {
  StartToolkit();
  const std::string title = Say("フォント", "Font");
  if (Script().on) {
    const std::optional<std::string> value = TakeValue(title);
    if (!value) return std::nullopt;
    FontChoice choice = now;
    if (*value == "ok") return choice;
    const size_t blank = value->rfind(' ');  // "IPAGothic 12"
    const std::optional<int> points = ToNumber(std::string_view(*value).substr(blank + 1));
    choice.family = points && blank != std::string::npos ? value->substr(0, blank) : *value;
    if (points) choice.points = *points;
    return choice;
  }
  bool accepted = false;
  const QFont font =
      QFontDialog::getFont(&accepted, QFont(ToQt(now.family), now.points), MainWidget(), DrawnWords(title));
  if (!accepted) return std::nullopt;
  return FontChoice{FromQt(font.family()), font.pointSize()};
}

int InDialog(int pixels) { return qRound(pixels / DialogScale()); }

struct Dialog::Impl {
  Dialog& owner;
  std::string name;
  std::string caption = {};
  QDialog widget;
  Panel body;
  QScrollArea* scrolled = nullptr;
  Button* defaultButton = nullptr;
  Answer answer = Answer::Cancel;
  bool open = false;

  // With large letters a dialog can be larger than a small screen, and the user scrolls to the rest.
  QSize SizeFor(int width, int height) {
    const QSize size = QSize(width, height) * DialogScale(), room = ScreenAt(widget.pos()).size() - kTitleBar;
    if (!scrolled && size.boundedTo(room) != size) {
      scrolled = new QScrollArea(&widget);
      scrolled->setFrameShape(QFrame::NoFrame);
      scrolled->setFocusPolicy(Qt::NoFocus);
      scrolled->setWidget(body.Native().widget);
      widget.layout()->addWidget(scrolled);
      qApp->installEventFilter(new EventTarget(scrolled, [this](QObject* object, QEvent* event) {
        const bool isTyped = event->type() == QEvent::KeyRelease || event->type() == QEvent::InputMethod;
        if (isTyped && object == widget.focusWidget()) QTimer::singleShot(0, scrolled, [this] { ShowCaret(); });
        return false;
      }));
    }
    if (!scrolled) return size;
    body.Native().widget->resize(size);
    const int bar = widget.style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    return (size + QSize(bar, bar)).boundedTo(room);
  }

  // Where the keyboard is: in what is typed, or at the line of a list.
  void ShowCaret() {
    const QWidget* field = widget.focusWidget();
    if (!field || !scrolled->isAncestorOf(field)) return;
    const QPoint caret = field->inputMethodQuery(Qt::ImCursorRectangle).toRect().center();
    const QPoint place = field->mapTo(scrolled->widget(), caret);
    scrolled->ensureVisible(place.x(), place.y());
  }

  // Answers until the dialog closes: a button may refuse. Gives what the log shows.
  std::string AnswerByScript() {
    std::string shown;
    while (true) {
      RunScriptedCommands();
      if (!open) return NameOf(answer).name;
      const std::optional<ScriptedAnswer> given = TakeAnswer();
      if (!given) {
        owner.Close(Answer::Cancel);
        return NameOf(answer).name;
      }
      // Where a text can be typed, "no" is one.
      std::vector<Answer> buttons = {Answer::Ok, Answer::Cancel};
      if (owner.fields.empty()) buttons.insert(buttons.end(), {Answer::Yes, Answer::No});
      const std::optional<Answer> button = AnswerCalled(given->value, buttons);
      Modifiers keys = given->keys;
      if (!button) {
        shown = given->value;
        for (size_t i = 0; i < owner.fields.size(); ++i) {
          const std::optional<ScriptedAnswer> text = i == 0 ? given : TakeAnswer();
          if (!text) break;
          if (i > 0) shown += "|" + text->value;
          if (text->value != "ok") owner.fields[i]->SetText(text->value);
          keys = text->keys;
        }
      }
      const HeldWithInput held(keys);
      if (button.value_or(Answer::Ok) == Answer::Ok && defaultButton) {
        defaultButton->Click();
      } else {
        owner.Close(button.value_or(owner.fields.empty() ? Answer::Cancel : Answer::Ok));
      }
      if (!open) return button ? NameOf(answer).name : shown;
    }
  }
};

Dialog::Dialog(std::string name, std::string_view caption, int width, int height) {
  StartToolkit();
  impl_ = new Impl{*this, name, {}, QDialog(MainWidget()), Panel(name)};
  auto* layout = new QVBoxLayout(&impl_->widget);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->addWidget(impl_->body.Native().widget);
  impl_->widget.resize(impl_->SizeFor(width, height));
  SetCaption(caption);
  QObject::connect(&impl_->widget, &QDialog::finished, [this] {
    if (impl_->open && onClose) impl_->answer = onClose(impl_->answer);  // closed by the window itself
    impl_->open = false;
  });
  impl_->widget.installEventFilter(new EventTarget(&impl_->widget, [this](QObject*, QEvent* event) {
    if (event->type() != QEvent::KeyPress || !onKey) return false;
    const auto* key = static_cast<QKeyEvent*>(event);
    return onKey({KeyName(key->key(), key->modifiers()), FromQt(key->text())});
  }));
}

Dialog::~Dialog() { delete impl_; }
Control& Dialog::Body() { return impl_->body; }
void Dialog::SetCaption(std::string_view caption) {
  impl_->caption = caption;
  impl_->widget.setWindowTitle(DrawnWords(caption));
}
void Dialog::SetSize(int width, int height) {
  impl_->widget.setFixedSize(impl_->SizeFor(width, height));
  if (impl_->widget.isVisible()) SetPlace(Place());  // it may have grown beyond the screen
}
Point Dialog::Place() const { return {impl_->widget.x(), impl_->widget.y()}; }
void Dialog::SetPlace(Point place) {
  const QRect area = ScreenAt(QPoint(place.x, place.y));
  const QSize size = impl_->widget.size() + kTitleBar;
  impl_->widget.move(std::max(area.left(), std::min(place.x, area.right() - size.width())),
                     std::max(area.top(), std::min(place.y, area.bottom() - size.height())));
}
void Dialog::SetDefault(Button& button) {
  impl_->defaultButton = &button;
  WidgetOf<QPushButton>(button)->setDefault(true);
}

void Dialog::Close(Answer answer) {
  if (!impl_->open) return;
  impl_->answer = onClose ? onClose(answer) : answer;
  impl_->open = false;
  impl_->widget.done(int(answer));
}

void Dialog::Open() {
  impl_->open = true;
  NameFields(impl_->widget);
  impl_->widget.show();
  if (onShow) onShow();
}

Answer Dialog::Run() {
  Control* focusBefore = FocusedControl();
  impl_->answer = Answer::Cancel;
  impl_->open = true;
  NameFields(impl_->widget);
  const HeldWithInput none({});  // the key that opened the dialog is up again before somebody answers
  if (Script().on) {
    impl_->widget.show();
    if (onShow) onShow();
    Log(impl_->caption, impl_->AnswerByScript());
  } else {
    ui::Post([this] {
      if (impl_->open && onShow) onShow();
    });
    impl_->widget.exec();
  }
  impl_->open = false;
  if (focusBefore) focusBefore->Focus();
  return impl_->answer;
}
