#include "platform/memo.h"

#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTextBlock>

#include "platform/native.h"

namespace {

// Lets the view tell which changes the user made.
class Editor : public QPlainTextEdit {
 public:
  explicit Editor(Memo& owner) : owner_(owner) {}
  bool fromCode = false;

 protected:
  void insertFromMimeData(const QMimeData* source) override { QPlainTextEdit::insertFromMimeData(source); }

 private:
  Memo& owner_;
};

}  // namespace

struct Memo::Impl {
  Memo& owner;
  QPlainTextEdit* edit;
  mutable std::string text;
  mutable bool textIsCurrent = false;
  int fromCode = 0;

  const std::string& Text() const {
    if (!textIsCurrent) text = FromQt(edit->toPlainText());
    textIsCurrent = true;
    return text;
  }
  size_t ToBytes(int position) const { return size_t(edit->toPlainText().left(position).toUtf8().size()); }
  int ToPosition(size_t bytes) const {
    const std::string& all = Text();
    bytes = std::min(bytes, all.size());
    return int(QString::fromUtf8(all.data(), qsizetype(bytes)).size());
  }
  // Runs a change that isn't the user's.
  template <class Function>
  void Change(Function change) {
    ++fromCode;
    change();
    --fromCode;
  }
  QTextCursor Range(size_t start, size_t length) const {
    QTextCursor cursor(edit->document());
    cursor.setPosition(ToPosition(start));
    cursor.setPosition(ToPosition(start + length), QTextCursor::KeepAnchor);
    return cursor;
  }
};

Memo::Memo(std::string name) : Control(std::move(name)) {
  auto* edit = new Editor(*this);
  edit->setFont(TextFont({}, 0));
  impl_ = new Impl{*this, edit};
  QObject::connect(edit, &QPlainTextEdit::textChanged, [this] {
    impl_->textIsCurrent = false;
    if (onChange) onChange();
    if (impl_->fromCode == 0 && onUserEdit) onUserEdit();
  });
  QObject::connect(edit, &QPlainTextEdit::cursorPositionChanged, [this] {
    if (onCaretMoved) onCaretMoved();
  });
  NativeControl::Attach(*this, edit, edit->viewport());
}

Memo::~Memo() {
  if (Native().widget) Native().widget->disconnect();
  delete impl_;
}

std::string Memo::Text() const { return impl_->Text(); }

void Memo::SetText(std::string_view text) {
  impl_->Change([&] { impl_->edit->setPlainText(ToQt(text)); });
}

bool Memo::IsEmpty() const { return impl_->edit->document()->isEmpty(); }

size_t Memo::SelectionStart() const { return impl_->ToBytes(impl_->edit->textCursor().selectionStart()); }
size_t Memo::SelectionLength() const { return SelectedText().size(); }

std::string Memo::SelectedText() const {
  return FromQt(impl_->edit->textCursor().selectedText().replace(QChar::ParagraphSeparator, '\n'));
}

void Memo::Select(size_t start, size_t length) {
  impl_->edit->setTextCursor(impl_->Range(start, length));
  impl_->edit->ensureCursorVisible();
}

void Memo::ReplaceSelection(std::string_view text) {
  impl_->Change([&] { impl_->edit->insertPlainText(ToQt(text)); });
}

void Memo::Replace(size_t start, size_t length, std::string_view text) {
  const int scrolled = impl_->edit->verticalScrollBar()->value();
  impl_->Change([&] { impl_->Range(start, length).insertText(ToQt(text)); });
  impl_->edit->verticalScrollBar()->setValue(scrolled);
}

size_t Memo::LineCount() const { return size_t(impl_->edit->blockCount()); }

std::string Memo::Line(size_t line) const {
  return FromQt(impl_->edit->document()->findBlockByNumber(int(line)).text());
}

size_t Memo::LineStart(size_t line) const {
  const QTextBlock block = impl_->edit->document()->findBlockByNumber(int(line));
  return block.isValid() ? impl_->ToBytes(block.position()) : impl_->Text().size();
}

size_t Memo::LineOf(size_t position) const {
  return size_t(impl_->edit->document()->findBlock(impl_->ToPosition(position)).blockNumber());
}

size_t Memo::FirstVisibleLine() const { return size_t(impl_->edit->cursorForPosition(QPoint(0, 0)).blockNumber()); }

size_t Memo::VisibleLineCount() const {
  return size_t(std::max(1, impl_->edit->viewport()->height() / impl_->edit->fontMetrics().lineSpacing()));
}

void Memo::ScrollToLine(size_t line) { impl_->edit->verticalScrollBar()->setValue(int(line)); }

void Memo::Undo() { impl_->edit->undo(); }
void Memo::Redo() { impl_->edit->redo(); }
void Memo::Copy() { impl_->edit->copy(); }
void Memo::Cut() { impl_->edit->cut(); }
void Memo::Paste() { impl_->edit->paste(); }

bool Memo::ReadOnly() const { return impl_->edit->isReadOnly(); }
void Memo::SetReadOnly(bool readOnly) { impl_->edit->setReadOnly(readOnly); }
void Memo::SetWordWrap(bool wrap) {
  impl_->edit->setLineWrapMode(wrap ? QPlainTextEdit::WidgetWidth : QPlainTextEdit::NoWrap);
}
void Memo::SetTabWidth(int characters) {
  impl_->edit->setTabStopDistance(characters * impl_->edit->fontMetrics().horizontalAdvance(' '));
}
void Memo::SetFont(std::string_view family, int points) { impl_->edit->setFont(TextFont(family, points)); }
void Memo::SetColours(Colour text, Colour background) {
  QPalette palette = QApplication::palette();
  if (text != kDefaultColour) palette.setColor(QPalette::Text, QColor(QRgb(text)));
  if (background != kDefaultColour) palette.setColor(QPalette::Base, QColor(QRgb(background)));
  impl_->edit->setPalette(palette);
}
