#include <xcb/xcb.h>

#include <QAbstractNativeEventFilter>
#include <QClipboard>
#include <QEventLoop>
#include <QLineEdit>
#include <QMimeData>
#include <QTimer>
#include <cstdlib>

#include "base/encoding.h"
#include "base/text.h"
#include "platform/memo.h"
#include "platform/toolkit.h"
#include "platform/toolkit/native.h"

namespace {

constexpr const char* kOrigins = "application/x-qz-origins";  // one a line
constexpr const char* kPage = "application/x-qz-page";

xcb_atom_t AtomCalled(xcb_connection_t* display, std::string_view name) {
  const auto asked = xcb_intern_atom(display, 0, static_cast<uint16_t>(name.size()), name.data());
  xcb_intern_atom_reply_t* reply = xcb_intern_atom_reply(display, asked, nullptr);
  const xcb_atom_t atom = reply ? reply->atom : xcb_atom_t{XCB_ATOM_NONE};
  std::free(reply);
  return atom;
}

// The manager tells a window when it has all that it wants.
class SavedNotice : public QAbstractNativeEventFilter {
 public:
  SavedNotice(xcb_window_t window, QEventLoop& waits) : window_(window), waits_(waits) {
    qApp->installNativeEventFilter(this);
  }
  bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override {
    const auto* event = static_cast<xcb_generic_event_t*>(message);
    if ((event->response_type & 0x7F) != XCB_SELECTION_NOTIFY) return false;
    if (reinterpret_cast<const xcb_selection_notify_event_t*>(event)->requestor != window_) return false;
    waits_.quit();
    return true;
  }

 private:
  xcb_window_t window_;
  QEventLoop& waits_;
};

}  // namespace

// Rows that were copied here hold what they hold.
static std::string TextOn(QClipboard::Mode mode) {
  StartToolkit();
  const QClipboard* const clipboard = QApplication::clipboard();
  const std::string text = FromQt(clipboard->text(mode));
  const QMimeData* data = clipboard->mimeData(mode);
  return data && data->hasFormat(kOrigins) ? ReplaceAll(text, "\r\n", "\n") : WithLineBreaks(text);
}
std::string ClipboardText() { return TextOn(QClipboard::Clipboard); }
std::string SelectionText() { return TextOn(QClipboard::Selection); }

void SetClipboardText(std::string_view text, const TextOrigins& origins, std::string_view page) {
  StartToolkit();
  auto* data = new QMimeData;
  data->setText(ToQt(text));
  if (origins) data->setData(kOrigins, QByteArray::fromStdString(Join(*origins, "\n")));
  if (!page.empty()) data->setData(kPage, QByteArray(page.data(), static_cast<qsizetype>(page.size())));
  QApplication::clipboard()->setMimeData(data);
}

static TextOrigins OriginsOn(QClipboard::Mode mode) {
  StartToolkit();
  const QMimeData* data = QApplication::clipboard()->mimeData(mode);
  return data && data->hasFormat(kOrigins) ? std::optional(Lines(data->data(kOrigins).toStdString())) : std::nullopt;
}
TextOrigins ClipboardOrigins() { return OriginsOn(QClipboard::Clipboard); }
TextOrigins SelectionOrigins() { return OriginsOn(QClipboard::Selection); }

// The toolkit offers a selection by itself and doesn't say where it was made: not in the control that has the keyboard,
// when that shows another one. A page may have taken its time to tell of its own.
void TellOriginsOfSelection(std::function<TextOrigins(const Control& control)> ofShown) {
  constexpr size_t kLongest = 10'000;  // of what somebody pastes into a line: to read much takes its time
  QClipboard* const clipboard = QApplication::clipboard();
  QObject::connect(clipboard, &QClipboard::selectionChanged, qApp, [clipboard, ofShown = std::move(ofShown)] {
    const Control* const control = FocusedControl();
    if (!control || !clipboard->ownsSelection()) return;
    const auto* const line = qobject_cast<QLineEdit*>(QApplication::focusWidget());
    const auto* const memo = dynamic_cast<const Memo*>(control);
    if (memo && memo->SelectionLength() > kLongest) return;
    const QString shown = line ? line->selectedText() : memo ? ToQt(memo->SelectedText()) : QString();
    if (!shown.contains('_')) return;  // it names no row that wants anything
    const TextOrigins origins = shown == clipboard->text(QClipboard::Selection) ? ofShown(*control) : std::nullopt;
    auto* const data = const_cast<QMimeData*>(clipboard->mimeData(QClipboard::Selection));
    if (origins && data) data->setData(kOrigins, QByteArray::fromStdString(Join(*origins, "\n")));
  });
}

std::string ClipboardPage() {
  StartToolkit();
  const QMimeData* data = QApplication::clipboard()->mimeData();
  return data ? data->data(kPage).toStdString() : std::string();
}

// Elsewhere than under X the desktop has read it when it was copied.
void HandClipboardOver() {
  const auto* x11 = qApp ? qApp->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
  if (!x11 || !x11->connection() || !QApplication::clipboard()->ownsClipboard()) return;
  xcb_connection_t* display = x11->connection();
  const xcb_screen_t* screen = xcb_setup_roots_iterator(xcb_get_setup(display)).data;
  const xcb_window_t window = xcb_generate_id(display);
  xcb_create_window(display, 0, window, screen->root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, screen->root_visual,
                    0, nullptr);
  constexpr int kPatience = 3000;
  QEventLoop waits;
  const SavedNotice notice(window, waits);
  QTimer::singleShot(kPatience, &waits, &QEventLoop::quit);
  xcb_convert_selection(display, window, AtomCalled(display, "CLIPBOARD_MANAGER"), AtomCalled(display, "SAVE_TARGETS"),
                        AtomCalled(display, "QZ_SAVED"), XCB_CURRENT_TIME);
  xcb_flush(display);
  waits.exec(QEventLoop::ExcludeUserInputEvents);
}
