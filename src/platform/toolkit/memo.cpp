#include "platform/memo.h"

#include <QFontInfo>
#include <QFontMetricsF>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTextBlock>
#include <QTimer>
#include <algorithm>

#include "base/text.h"
#include "base/text_steps.h"
#include "platform/dialogs.h"
#include "platform/memo_text.h"
#include "platform/toolkit/native.h"

namespace {

// The toolkit counts in UTF-16, the program in bytes of UTF-8.
bool StartsCharacter(char byte) { return (byte & 0xC0) != 0x80; }
int Units(char byte) { return StartsCharacter(byte) + ((byte & 0xF8) == 0xF0); }

// The toolkit lays out all of a line for each letter and each blink of the caret. So a very long one, as data for
// programs have it, stands in several rows, which the text itself knows nothing of.
constexpr int kLongestLine = 10'000, kLongestRow = 2'000, kUsualRow = 1'000, kShortRow = 750;
constexpr int kGoesOn = 1;  // the state of a block that goes on with the line before it
bool GoesOn(const QTextBlock& block) { return block.userState() == kGoesOn; }

// Behind a word or a value where it can.
void BreakIntoRows(const QTextBlock& line) {
  constexpr int kReach = 200;
  const QString text = line.text();
  const qsizetype rows = text.size() / kUsualRow + 1;
  QTextCursor cursor(line);
  cursor.beginEditBlock();
  for (qsizetype i = rows - 1; i > 0; --i) {
    const qsizetype latest = text.size() * i / rows;
    qsizetype end = latest;
    while (end > latest - kReach && !text[end - 1].isSpace() && text[end - 1] != ',') --end;
    if (end == latest - kReach) end = latest - text[latest - 1].isHighSurrogate();
    cursor.setPosition(line.position() + int(end));
    cursor.insertBlock();
    cursor.block().setUserState(kGoesOn);
  }
  cursor.endEditBlock();
}

// Where something changed: rows that have become too long are broken, those that have become short are joined.
void ArrangeRows(QTextDocument& document, int start, int end) {
  QTextCursor cursor(&document);
  const int first = document.findBlock(start).position() - 1;  // in the row before
  for (QTextBlock row = document.findBlock(end); row.isValid() && row.position() + row.length() > first;
       row = row.previous()) {
    const QTextBlock next = row.next();
    if (row.length() > (GoesOn(row) || GoesOn(next) ? kLongestRow : kLongestLine)) {
      BreakIntoRows(row);
    } else if (GoesOn(next) &&
               (row.length() + next.length() <= kShortRow || std::min(row.length(), next.length()) == 1)) {
      const int place = row.position(), state = row.userState();
      cursor.setPosition(next.position());
      cursor.deletePreviousChar();
      row = document.findBlock(place);
      row.setUserState(state);
    }
  }
}

bool HasLongLine(const QString& text) {
  for (qsizetype start = 0, end; text.size() - start > kLongestLine; start = end + 1) {
    end = text.indexOf('\n', start);
    if (end < 0 || end - start > kLongestLine) return true;
  }
  return false;
}

// The toolkit would lay out a long line before it can be broken.
void InsertText(QTextCursor cursor, const QString& text) {
  QTextDocument& document = *cursor.document();
  const int start = cursor.selectionStart(), state = document.findBlock(start).userState();
  cursor.beginEditBlock();
  cursor.insertText(text);
  document.findBlock(start).setUserState(state);  // else that of the last row which was replaced
  if (HasLongLine(text)) ArrangeRows(document, start, cursor.position());
  cursor.endEditBlock();
}

// The text as the program knows it, kept in step with the document change by change. The place looked up last is
// remembered: the next one is nearly always beside it, so a letter typed into a long text costs no walk through it.
class TextCopy {
 public:
  const std::string& Text() const { return text_; }

  size_t ToBytes(int position) {
    const int units = position - BreaksBefore(position);
    while (units_ > units && bytes_ > 0) units_ -= Units(text_[--bytes_]);
    while (units_ < units && bytes_ < text_.size()) {
      units_ += Units(text_[bytes_++]);
      while (bytes_ < text_.size() && !StartsCharacter(text_[bytes_])) ++bytes_;
    }
    return bytes_;
  }

  int ToPosition(size_t bytes) {
    bytes = std::min(bytes, text_.size());
    while (bytes > 0 && bytes < text_.size() && !StartsCharacter(text_[bytes])) --bytes;
    while (bytes_ > bytes) units_ -= Units(text_[--bytes_]);
    while (bytes_ < bytes) units_ += Units(text_[bytes_++]);
    int before = 0;
    for (int more; (more = BreaksBefore(units_ + before + 1)) > before;) before = more;
    return units_ + before;
  }

  void Set(std::string_view text, std::vector<int> breaks = {}) {
    text_ = text;
    bytes_ = 0;
    units_ = 0;
    breaks_ = std::move(breaks);
  }

  const std::vector<int>& Breaks() const { return breaks_; }
  int BreaksBefore(int position) const { return int(std::ranges::lower_bound(breaks_, position) - breaks_.begin()); }
  bool IsBreak(int position) const { return std::ranges::binary_search(breaks_, position); }
  void ReplaceBreaks(int position, int removed, int added, const std::vector<int>& breaks) {
    const auto first = breaks_.begin() + BreaksBefore(position),
               last = breaks_.begin() + BreaksBefore(position + removed);
    for (auto each = last; each != breaks_.end(); ++each) *each += added - removed;
    breaks_.insert(breaks_.erase(first, last), breaks.begin(), breaks.end());
  }

  // What leads back; nothing when the text stays the same.
  std::optional<TextStep> Replace(size_t start, size_t end, const std::string& text) {
    if (text_.compare(start, end - start, text) == 0) return std::nullopt;
    TextStep back{.start = start, .length = text.size(), .text = text_.substr(start, end - start)};
    text_.replace(start, end - start, text);
    return back;
  }

 private:
  std::string text_;
  size_t bytes_ = 0;  // the remembered place, in both counts
  int units_ = 0;
  std::vector<int> breaks_;  // between the rows of a line: their places in the document
};

class Editor : public QPlainTextEdit {
 public:
  using QPlainTextEdit::firstVisibleBlock;
  std::function<void()> onShow;
  std::function<void(bool isHere)> onInput;  // before a key, which may lead anywhere or stay where the caret is
  std::function<void(bool back)> onUndo;
  Memo* owner = nullptr;
  bool isTyping = false;

 protected:
  void keyPressEvent(QKeyEvent* event) override {
    if (event->matches(QKeySequence::InsertLineSeparator)) {  // a character that no other program takes for a new line
      QKeyEvent enter(event->type(), Qt::Key_Return, Qt::NoModifier, "\r");
      return keyPressEvent(&enter);
    }
    const bool undoes = event->matches(QKeySequence::Undo);
    if (undoes || event->matches(QKeySequence::Redo)) return isReadOnly() ? event->ignore() : onUndo(undoes);
    const bool isTyped = !event->text().isEmpty() || event->key() == Qt::Key_Backspace;
    onInput(isTyped && event->key() != Qt::Key_Delete && !(event->modifiers() & Qt::ControlModifier));
    PassBreak(*event);
    isTyping = true;
    QPlainTextEdit::keyPressEvent(event);
    isTyping = false;
  }
  void inputMethodEvent(QInputMethodEvent* event) override {
    onInput(true);
    QPlainTextEdit::inputMethodEvent(event);
  }
  void showEvent(QShowEvent* event) override {
    onShow();
    QPlainTextEdit::showEvent(event);
  }
  // While the mouse is pressed outside, the toolkit moves it again and again to scroll. When that begins a drag, it
  // goes on after the drop, and begins the next one with no button pressed. A release without a button ends that alone.
  void mouseMoveEvent(QMouseEvent* event) override {
    const int dragged = textCursor().selectionEnd() - textCursor().selectionStart();
    const int left = document()->characterCount() - dragged;
    isDropped_ = false;
    QPlainTextEdit::mouseMoveEvent(event);
    // What was dragged into a box, or to another program, is there now. It stays here, too.
    if (dragged > 0 && !isDropped_ && document()->characterCount() == left) onUndo(true);
    if (!(event->buttons() & Qt::LeftButton) || (QGuiApplication::mouseButtons() & Qt::LeftButton)) return;
    QMouseEvent end(QEvent::MouseButtonRelease, event->position(), event->globalPosition(), Qt::NoButton, Qt::NoButton,
                    event->modifiers());
    QPlainTextEdit::mouseReleaseEvent(&end);
  }
  // Rows of a tree bring their text with them for other programs; here they are more than that.
  void dragEnterEvent(QDragEnterEvent* event) override {
    if (!HoldsRows(*event)) return QPlainTextEdit::dragEnterEvent(event);
    event->accept();
  }
  void dragMoveEvent(QDragMoveEvent* event) override {
    if (!HoldsRows(*event)) return QPlainTextEdit::dragMoveEvent(event);
    event->setAccepted(owner->onRowsOver && owner->onRowsOver());
  }
  void dropEvent(QDropEvent* event) override {
    isMoved_ = event->source();
    isDropped_ = true;
    taken_ = QTextCursor(document());
    taken_.setPosition(textCursor().selectionStart());
    takenState_ = taken_.block().userState();
    if (!HoldsRows(*event)) return QPlainTextEdit::dropEvent(event), void(isMoved_ = false);
    event->acceptProposedAction();
    if (owner->onRowsDropped) owner->onRowsDropped();
  }
  static bool HoldsRows(const QDropEvent& event) { return event.mimeData()->hasFormat(kRowMime); }
  // Dropped files are for the window.
  bool canInsertFromMimeData(const QMimeData* data) const override { return data->hasText() && !data->hasUrls(); }
  void insertFromMimeData(const QMimeData* data) override {
    if (!data->hasText()) return;  // of what holds nothing at all the toolkit reads the first kind
    const QString text = data->text();
    if (owner->onPaste && !isMoved_) owner->onPaste(FromQt(text));
    if (isMoved_) taken_.block().setUserState(takenState_);
    if (!HasLongLine(text) || isReadOnly()) return QPlainTextEdit::insertFromMimeData(data);
    InsertText(textCursor(), text);
    ensureCursorVisible();
  }
  QMimeData* createMimeDataFromSelection() const override {
    const QString text = ToQt(owner->SelectedText());
    if (text.size() == textCursor().selectedText().size()) return QPlainTextEdit::createMimeDataFromSelection();
    auto* data = new QMimeData;  // without the breaks between rows
    data->setText(text);
    return data;
  }

 private:
  // Between the rows of a line there is nothing to delete and no place of its own.
  void PassBreak(const QKeyEvent& event) {
    const bool isBack = event.key() == Qt::Key_Left || event.key() == Qt::Key_Backspace;
    if (!isBack && event.key() != Qt::Key_Right && event.key() != Qt::Key_Delete) return;
    const bool extends = event.modifiers() & Qt::ShiftModifier;
    QTextCursor cursor = textCursor();
    if (cursor.hasSelection() && !extends) return;
    if (isBack ? !cursor.atBlockStart() || !GoesOn(cursor.block())
               : !cursor.atBlockEnd() || !GoesOn(cursor.block().next()))
      return;
    cursor.movePosition(isBack ? QTextCursor::PreviousCharacter : QTextCursor::NextCharacter,
                        extends ? QTextCursor::KeepAnchor : QTextCursor::MoveAnchor);
    setTextCursor(cursor);
  }

  static inline bool isDropped_ = false;  // in a text of this program
  bool isMoved_ = false;                  // from there
  QTextCursor taken_;  // where it was, in a row that gets the state of the last one that it reached into
  int takenState_ = -1;
};

// The widget makes lines of some characters, and nothing of others.
bool StaysAsItIs(std::string_view text) {
  constexpr std::string_view kChanged[] = {"\r",           "\f",           {"\0", 1},     "\xE2\x80\xA8",
                                           "\xE2\x80\xA9", "\xEF\xB7\x90", "\xEF\xB7\x91"};
  return std::ranges::none_of(kChanged, [&](std::string_view each) { return Contains(text, each); });
}

// Is it cheaper to change them than to write all of the text anew?
bool AreFew(const std::vector<TextChange>& changes, std::string_view before) {
  constexpr ptrdiff_t kFewLines = 5000;
  ptrdiff_t lines = 0;
  for (const TextChange& change : changes) {
    const std::string_view old = before.substr(change.start, change.length);
    lines += 1 + std::count(old.begin(), old.end(), '\n') + std::count(change.text.begin(), change.text.end(), '\n');
  }
  return lines <= kFewLines;
}

constexpr size_t kWhole = std::string::npos;

}  // namespace

struct Memo::Impl {
  Memo& memo;
  Editor* widget;
  // A long text goes into the widget in portions: the first when somebody looks at it, the others while nothing else is
  // to be done, and all of it before a command. So many bytes are there.
  size_t filled = kWhole;
  bool isCaretBehind = false;  // at the end of the text, which isn't there yet
  QTimer nextPortion = QTimer();
  TextCopy copy = {};
  TextSteps steps = {};
  struct Rows {
    int start, end;
  };
  std::optional<Rows> changedRows = {};
  bool isArranging = false;
  bool changed = false;
  bool isFilling = false;
  int fromCode = 0;
  int tabWidth = 8;

  Editor* Edit() { return FilledTo(kWhole); }
  Editor* FilledTo(size_t end) {
    constexpr size_t kPortion = 100'000;
    if (filled >= end && filled > 0) return widget;
    const std::string& text = copy.Text();
    const size_t start = filled;
    const size_t next = end >= text.size() ? text.npos : text.find('\n', std::max(end, start) + kPortion);
    filled = next == text.npos ? kWhole : next + 1;
    isFilling = true;
    Change([&] {
      const QString portion = ToQt(std::string_view(text).substr(start, next == text.npos ? next : filled - start));
      if (start == 0 && HasLongLine(portion)) {
        widget->clear();
        InsertText(QTextCursor(widget->document()), portion);
        widget->moveCursor(QTextCursor::Start);
      } else if (start == 0) {
        widget->setPlainText(portion);
      } else {
        QTextCursor cursor(widget->document());
        cursor.movePosition(QTextCursor::End);
        InsertText(cursor, portion);
      }
    });
    filled == kWhole ? nextPortion.stop() : nextPortion.start();
    if (filled == kWhole && std::exchange(isCaretBehind, false)) PlaceCaret(text.size());
    isFilling = false;
    return widget;
  }
  // Leaves the view where it is.
  void PlaceCaret(size_t position) {
    isCaretBehind = filled != kWhole && position == copy.Text().size();
    if (isCaretBehind) return;
    const int scrolled = widget->verticalScrollBar()->value();
    widget->setTextCursor(Range(position, 0));
    widget->verticalScrollBar()->setValue(scrolled);
  }
  void Fill(std::string_view text) {
    constexpr size_t kLong = 20'000;
    const bool staysAsItIs = StaysAsItIs(text);
    nextPortion.stop();
    copy.Set(text);
    filled = 0;
    isCaretBehind = false;
    if (text.size() <= kLong || !staysAsItIs) {
      FilledTo(kWhole);
    } else if (widget->isVisible()) {
      FilledTo(1);
    }
    if (!staysAsItIs) copy.Set(Written(0, widget->document()->characterCount()), copy.Breaks());
  }
  // The first row of a line.
  QTextBlock Block(size_t line) {
    const QTextDocument& document = *FilledTo(1)->document();
    while (document.blockCount() - int(copy.Breaks().size()) <= int(line) + 1 && filled != kWhole) FilledTo(filled + 1);
    const auto isAbove = [&](int place) { return LineOf(document.findBlock(place)) < line; };
    const auto breaks = std::ranges::partition_point(copy.Breaks(), isAbove) - copy.Breaks().begin();
    return document.findBlockByNumber(int(line) + int(breaks));
  }
  size_t LineOf(const QTextBlock& row) const { return size_t(row.blockNumber() - copy.BreaksBefore(row.position())); }
  // Runs a change that isn't the user's.
  template <class Function>
  void Change(Function change) {
    ++fromCode;
    change();
    --fromCode;
  }
  void Tell(bool isByUser) {
    if (memo.onChange) memo.onChange();
    if (isByUser && memo.onUserEdit) memo.onUserEdit();
  }
  QTextCursor Range(size_t start, size_t length) {
    QTextCursor cursor(FilledTo(start + length)->document());
    cursor.setPosition(copy.ToPosition(start));
    cursor.setPosition(copy.ToPosition(start + length), QTextCursor::KeepAnchor);
    return cursor;
  }
  // Changes only the lines that differ: whatever is written into the widget is laid out anew.
  void Apply(const std::vector<TextChange>& changes, size_t start) {
    Change([&] {
      QTextCursor all(Edit()->document());
      all.beginEditBlock();
      for (size_t i = changes.size(); i-- > 0;) {
        QTextCursor cursor = Range(start + changes[i].start, changes[i].length);
        InsertText(cursor, ToQt(changes[i].text));
      }
      all.endEditBlock();
    });
  }
  // Writes a text over a part of this one and keeps the view where it is. Gives what leads back, nothing when it is the
  // same.
  std::optional<TextStep> Write(size_t start, size_t length, std::string_view text) {
    const std::string before = copy.Text();
    const std::string_view old = std::string_view(before).substr(start, length);
    const auto changes = StaysAsItIs(text) ? ChangesBetween(old, text) : std::vector<TextChange>{{0, old.size(), text}};
    if (changes.empty()) return std::nullopt;
    const int scrolled = widget->verticalScrollBar()->value();
    if (AreFew(changes, old)) {
      Apply(changes, start);
    } else {
      Fill(before.substr(0, start).append(text).append(before, start + old.size()));
      if (scrolled > 0) Block(size_t(scrolled) + memo.VisibleLineCount());
    }
    widget->verticalScrollBar()->setValue(scrolled);
    const size_t first = changes.front().start, end = changes.back().start + changes.back().length;
    const size_t after = before.size() - start - end;
    return TextStep{.start = start + first,
                    .length = copy.Text().size() - after - start - first,
                    .text = std::string(old.substr(first, end - first))};
  }
  void Take(TextStep* step) {
    if (!step) return;
    if (auto reverse = Write(step->start, step->length, step->text)) {
      step->start = reverse->start;
      step->length = reverse->length;
      step->text.swap(reverse->text);
    }
    memo.Select(step->caret.value_or(step->start + step->length));
    Tell(true);
  }
  std::string Written(int position, int length) {
    const int end = std::min(position + length, widget->document()->characterCount() - 1);
    std::string text;
    QTextCursor cursor(widget->document());
    const auto take = [&](int to) {
      cursor.setPosition(position);
      cursor.setPosition(std::max(position, to), QTextCursor::KeepAnchor);
      text += FromQt(cursor.selectedText().replace(QChar::ParagraphSeparator, '\n'));
      position = to + 1;
    };
    const std::vector<int>& breaks = copy.Breaks();
    for (size_t i = size_t(copy.BreaksBefore(position)); i < breaks.size() && breaks[i] < end; ++i) take(breaks[i]);
    take(end);
    return text;
  }
  void Arrange() {
    const auto rows = std::exchange(changedRows, {});
    if (!rows || isArranging) return;  // which changes rows itself
    isArranging = true;
    ArrangeRows(*widget->document(), rows->start, rows->end);
    isArranging = false;
  }
  void NoteBreaks(int position, int removed, int added) {
    std::vector<int> breaks;
    const QTextBlock first = widget->document()->findBlock(position);
    int place = first.position() + first.length();
    for (QTextBlock row = first.next(); row.isValid() && place <= position + added; row = row.next()) {
      if (GoesOn(row)) breaks.push_back(place - 1);
      place += row.length();
    }
    copy.ReplaceBreaks(position, removed, added, breaks);
    // Rows that were joined have the state of the last one.
    QTextBlock(first).setUserState(copy.IsBreak(first.position() - 1) ? kGoesOn : -1);
  }
};

Memo::Memo(std::string name) : Control(std::move(name)) {
  auto* edit = new Editor;
  edit->owner = this;
  edit->setFont(TextFont({}, 0));
  edit->setLineWrapMode(QPlainTextEdit::NoWrap);
  edit->document()->setUndoRedoEnabled(false);  // it would keep every line that changes twice
  impl_ = new Impl{*this, edit};
  edit->onShow = [this] { impl_->FilledTo(1); };
  edit->onInput = [this](bool isHere) { impl_->FilledTo(isHere && !impl_->isCaretBehind ? 1 : kWhole); };
  edit->onUndo = [this](bool back) { impl_->Take(back ? impl_->steps.Back() : impl_->steps.Forth()); };
  QObject::connect(&impl_->nextPortion, &QTimer::timeout, edit, [this] { impl_->FilledTo(impl_->filled + 1); });
  SetTabWidth(8);
  QObject::connect(edit->document(), &QTextDocument::contentsChange, [this](int position, int removed, int added) {
    if (impl_->isFilling) return impl_->NoteBreaks(position, removed, added);
    const size_t end = impl_->copy.ToBytes(position + removed), start = impl_->copy.ToBytes(position);
    impl_->NoteBreaks(position, removed, added);
    impl_->changedRows = {position, position + added};
    const std::string text = impl_->Written(position, added);
    std::optional<TextStep> back = impl_->copy.Replace(start, end, text);
    if (back && impl_->filled != kWhole) impl_->filled += back->length - back->text.size();
    if (!back || impl_->fromCode > 0) return;
    const bool isLetter = impl_->widget->isTyping && text != "\n";
    impl_->steps.Note(std::move(*back), isLetter ? TextSteps::By::Key : TextSteps::By::Other);
    impl_->changed = true;
  });
  QObject::connect(edit, &QPlainTextEdit::textChanged, [this] {
    impl_->Arrange();
    // An input method shows what it hasn't written yet.
    if (std::exchange(impl_->changed, false)) impl_->Tell(true);
  });
  QObject::connect(edit, &QPlainTextEdit::cursorPositionChanged, [this] {
    if (!impl_->isFilling) impl_->isCaretBehind = false;
    if (onCaretMoved) onCaretMoved();
  });
  NativeControl::Attach(*this, edit, edit->viewport());
}

void Memo::End() {
  if (Native().widget) {  // these alone: the toolkit waits for the widget's end itself
    QObject::disconnect(impl_->widget->document(), &QTextDocument::contentsChange, nullptr, nullptr);
    QObject::disconnect(impl_->widget, &QPlainTextEdit::textChanged, nullptr, nullptr);
    QObject::disconnect(impl_->widget, &QPlainTextEdit::cursorPositionChanged, nullptr, nullptr);
  }
  delete impl_;
}

std::string Memo::Text() const { return impl_->copy.Text(); }

int Memo::TextNumber() const { return impl_->steps.TextNumber(); }

void FillMemo(Memo& memo, std::string_view text) {
  Memo::Impl& impl = *memo.impl_;
  const std::string before = impl.copy.Text();
  impl.steps.StartAnew();
  std::vector<TextChange> changes;
  if (impl.widget->isVisible() && impl.filled == kWhole && StaysAsItIs(text) &&
      AreFew(changes = ChangesBetween(before, text), before)) {
    impl.Apply(changes, 0);
    impl.widget->horizontalScrollBar()->setValue(0);
    memo.Select(0);
  } else {
    impl.Fill(text);
  }
  if (impl.copy.Text() != before) impl.Tell(false);
}

void ExchangeText(Memo& memo, std::string_view text) {
  TextSteps& steps = memo.impl_->steps;
  if (memo.Text() == text) steps.Note({}, TextSteps::By::Other);  // another text all the same
  memo.Replace(0, memo.Text().size(), text);
  steps.NoteOtherText();
}

bool Memo::IsEmpty() const { return impl_->copy.Text().empty(); }

size_t Memo::SelectionStart() const {
  if (impl_->isCaretBehind) return impl_->copy.Text().size();
  return impl_->filled == 0 ? 0 : impl_->copy.ToBytes(impl_->widget->textCursor().selectionStart());
}

size_t Memo::SelectionLength() const {
  const size_t start = SelectionStart();
  const bool isCaret = impl_->filled == 0 || impl_->isCaretBehind;
  return isCaret ? 0 : impl_->copy.ToBytes(impl_->widget->textCursor().selectionEnd()) - start;
}

std::string Memo::SelectedText() const {
  const size_t start = SelectionStart();
  return impl_->copy.Text().substr(start, SelectionLength());
}

void Memo::Select(size_t start, size_t length) {
  impl_->isCaretBehind = false;
  if (impl_->filled == 0 && start + length == 0) return;  // it will stand there
  impl_->widget->setTextCursor(impl_->Range(start, length));
  impl_->widget->ensureCursorVisible();
}

void Memo::ReplaceSelection(std::string_view text) {
  Replace(SelectionStart(), SelectionLength(), text);
  impl_->Edit()->ensureCursorVisible();
}

void Memo::Replace(size_t start, size_t length, std::string_view text) {
  const size_t caret = SelectionStart(), size = impl_->copy.Text().size();
  start = std::min(start, size);
  length = std::min(length, size - start);
  std::optional<TextStep> back = impl_->Write(start, length, text);
  const size_t grown = impl_->copy.Text().size() - size;
  impl_->PlaceCaret(caret < start ? caret : std::max(caret, start + length) + grown);
  if (!back) return;
  impl_->steps.Note(std::move(*back), TextSteps::By::Other);
  impl_->Tell(false);
}

void Memo::Revise(std::string_view text, size_t selected, size_t length) {
  const size_t caret = SelectionStart();
  std::optional<TextStep> back = impl_->Write(0, impl_->copy.Text().size(), text);
  Select(selected, length);
  if (!back) return;
  back->caret = caret;
  impl_->steps.Note(std::move(*back), TextSteps::By::Other);
  impl_->Tell(false);
}

size_t Memo::LineCount() const {
  const std::string& text = impl_->copy.Text();
  return size_t(std::count(text.begin(), text.end(), '\n')) + 1;
}

std::string Memo::Line(size_t line) const {
  const std::string& text = impl_->copy.Text();
  const size_t start = LineStart(line);
  return text.substr(start, text.find('\n', start) - start);
}

size_t Memo::LineStart(size_t line) const {
  const QTextBlock block = impl_->Block(line);
  return block.isValid() ? impl_->copy.ToBytes(block.position()) : impl_->copy.Text().size();
}

size_t Memo::LineOf(size_t position) const {
  const std::string& text = impl_->copy.Text();
  position = std::min(position, text.size());
  if (position >= impl_->filled) return size_t(std::count(text.begin(), text.begin() + ptrdiff_t(position), '\n'));
  return impl_->LineOf(impl_->widget->document()->findBlock(impl_->copy.ToPosition(position)));
}

size_t Memo::FirstVisibleLine() const { return impl_->LineOf(impl_->FilledTo(1)->firstVisibleBlock()); }

size_t Memo::VisibleLineCount() const {
  return size_t(std::max(1, impl_->widget->viewport()->height() / impl_->widget->fontMetrics().lineSpacing()));
}

void Memo::ScrollToLine(size_t line) {
  const QTextBlock block = impl_->Block(line);
  if (block.isValid()) impl_->widget->verticalScrollBar()->setValue(block.firstLineNumber());  // wrapped lines count
}

void Memo::Undo() { impl_->Take(impl_->steps.Back()); }
void Memo::Copy() { impl_->Edit()->copy(); }
void Memo::Cut() { impl_->Edit()->cut(); }
void Memo::Paste() { impl_->Edit()->paste(); }

FontChoice Memo::Font() const {
  const QFontInfo shown(impl_->widget->font());  // "Monospace" is no font that a dialog could offer
  return {FromQt(shown.family()), shown.pointSize()};
}

bool Memo::ReadOnly() const { return impl_->widget->isReadOnly(); }
void Memo::SetReadOnly(bool readOnly) { impl_->widget->setReadOnly(readOnly); }
bool Memo::WordWrap() const { return impl_->widget->lineWrapMode() != QPlainTextEdit::NoWrap; }
void Memo::SetWordWrap(bool wrap) {
  impl_->widget->setLineWrapMode(wrap ? QPlainTextEdit::WidgetWidth : QPlainTextEdit::NoWrap);
}

void Memo::SetTabWidth(int characters) {
  constexpr int kWidest = 1000;
  characters = std::clamp(characters, 1, kWidest);
  impl_->tabWidth = characters;
  // A rounded width would end a word in front of its tab, and swallow that.
  impl_->widget->setTabStopDistance(QFontMetricsF(impl_->widget->font()).horizontalAdvance(QString(characters, ' ')));
}

void Memo::SetFont(std::string_view family, int points) {
  impl_->widget->setFont(TextFont(family, points));
  SetTabWidth(impl_->tabWidth);
}

void Memo::SetColours(Colour text, Colour background) { ColourText(*impl_->widget, text, background); }
