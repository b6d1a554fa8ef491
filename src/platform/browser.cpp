#include "platform/browser.h"

#include <unistd.h>
#include <QFileInfo>
#include <QNetworkCookie>
#include <QPrintDialog>
#include <QPrinter>
#include <QTimer>
#include <QVBoxLayout>
#include <QWebEngineCookieStore>
#include <QWebEngineHistory>
#include <QWebEngineNewWindowRequest>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineView>
#include <algorithm>
#include <mutex>
#include <utility>

#include "platform/dialogs.h"
#include "platform/native.h"
#include "platform/window.h"

namespace {

int pagesLoading = 0;

class Page : public QWebEnginePage {
 public:
  Page(Browser& owner, QObject* parent, std::function<void()> refused)
      : QWebEnginePage(parent), owner_(owner), refused_(std::move(refused)) {}

 protected:
  bool acceptNavigationRequest(const QUrl& url, NavigationType, bool isMainFrame) override {
    if (!isMainFrame || !owner_.onBeforeNavigate || owner_.onBeforeNavigate(FromQt(url.toString()))) return true;
    refused_();
    return false;
  }
  void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString&, int, const QString&) override {}

 private:
  Browser& owner_;
  std::function<void()> refused_;
};

// For whoever fetches pages beside the engine: what the user has logged in to.
struct Cookies {
  std::mutex mutex;
  QList<QNetworkCookie> list;
};
Cookies& KnownCookies() {
  static auto& cookies = *new Cookies;
  return cookies;
}

void KeepCookies(QWebEngineCookieStore& store) {
  static bool connected = false;
  if (std::exchange(connected, true)) return;
  const auto drop = [](const QNetworkCookie& cookie) {
    KnownCookies().list.removeIf([&](const QNetworkCookie& each) { return each.hasSameIdentifier(cookie); });
  };
  QObject::connect(&store, &QWebEngineCookieStore::cookieAdded, [drop](const QNetworkCookie& cookie) {
    const std::lock_guard lock(KnownCookies().mutex);
    drop(cookie);
    KnownCookies().list.push_back(cookie);
  });
  QObject::connect(&store, &QWebEngineCookieStore::cookieRemoved, [drop](const QNetworkCookie& cookie) {
    const std::lock_guard lock(KnownCookies().mutex);
    drop(cookie);
  });
}

QUrl AddressOf(const QString& text) {
  if (!text.startsWith('/') || QFileInfo::exists(text)) return QUrl::fromUserInput(text);
  const qsizetype mark = text.lastIndexOf('#');  // "C#.html" is a name
  QUrl url = QUrl::fromLocalFile(mark < 0 ? text : text.left(mark));
  if (mark >= 0) url.setFragment(text.mid(mark + 1));
  return url;
}

}  // namespace

QList<QNetworkCookie> BrowserCookies() {
  const std::lock_guard lock(KnownCookies().mutex);
  return KnownCookies().list;
}

int PagesLoading() { return pagesLoading; }

struct Browser::Impl {
  Browser& owner;
  QWebEngineView* view = nullptr;
  bool loading = false;  // from the moment that somebody asks for a page
  bool started = false;  // the engine is at it
  bool reloads = false;  // the page, as soon as it shows the other place in it
  QUrl shown = {};
  int asked = 0;  // how often somebody named an address

  void SetLoading(bool now) {
    if (now == loading) return;
    loading = now;
    pagesLoading += now ? 1 : -1;
  }

  void Finish() {
    started = false;
    SetLoading(false);
    if (owner.onCompleted) owner.onCompleted();
  }

  QWebEngineView& View() {
    if (view) return *view;
    if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");  // the engine refuses to start for root otherwise
    QWidget* place = owner.Native().widget;
    view = new QWebEngineView(place);
    auto* page = new Page(owner, view, [this] { SetLoading(false); });
    view->setPage(page);
    view->setContextMenuPolicy(Qt::NoContextMenu);  // the pane has one of our own
    KeepCookies(*page->profile()->cookieStore());
    place->layout()->addWidget(view);
    QObject::connect(page, &QWebEnginePage::loadStarted, [this] {
      started = true;
      SetLoading(true);
    });
    QObject::connect(page, &QWebEnginePage::urlChanged, [this](const QUrl& url) {
      const bool isSamePage = url.matches(shown, QUrl::RemoveFragment);
      shown = url;
      if (owner.onNavigated) owner.onNavigated();
      if (!isSamePage || started) return;
      if (!std::exchange(reloads, false)) return Finish();  // going to an anchor loads nothing
      view->triggerPageAction(QWebEnginePage::ReloadAndBypassCache);
    });
    QObject::connect(page, &QWebEnginePage::loadProgress, [this](int percent) {
      if (owner.onProgress) owner.onProgress(percent);
    });
    QObject::connect(page, &QWebEnginePage::loadFinished, [this] { Finish(); });
    QObject::connect(page, &QWebEnginePage::linkHovered, [this](const QString& url) {
      if (owner.onStatusText) owner.onStatusText(FromQt(url));
    });
    QObject::connect(page, &QWebEnginePage::newWindowRequested, [this](QWebEngineNewWindowRequest& request) {
      if (owner.onNewWindow && owner.onNewWindow(FromQt(request.requestedUrl().toString()))) return;
      auto* window = new QWebEngineView(MainWidget());
      window->setWindowFlag(Qt::Window);
      window->setAttribute(Qt::WA_DeleteOnClose);
      window->resize(900, 700);
      QObject::connect(window, &QWebEngineView::titleChanged, window, &QWidget::setWindowTitle);
      request.openIn(window->page());
      if (HasScreen()) window->show();
    });
    return *view;
  }
};

Browser::Browser(std::string name) : Control(std::move(name)), impl_(new Impl{*this}) {
  auto* widget = new QWidget;
  widget->setBackgroundRole(QPalette::Base);  // an empty page until one is shown
  widget->setAutoFillBackground(true);
  auto* layout = new QVBoxLayout(widget);
  layout->setContentsMargins(0, 0, 0, 0);
  NativeControl::Attach(*this, widget);
}

Browser::~Browser() {
  impl_->SetLoading(false);
  if (Native().widget) delete impl_->view;
  delete impl_;
}

void Browser::Navigate(std::string_view url) {
  constexpr std::string_view kScript = "javascript:";
  if (url.starts_with(kScript)) {  // runs in the page that is shown
    if (impl_->view)
      impl_->view->page()->runJavaScript(QUrl::fromPercentEncoding(ToQt(url.substr(kScript.size())).toUtf8()));
    return;
  }
  const QUrl address = AddressOf(ToQt(url));
  const bool leadsNowhere = address.scheme().startsWith("http") && address.host().isEmpty();
  impl_->SetLoading(address.isValid() && !address.isEmpty() && !leadsNowhere);  // already now: a scenario waits for it
  impl_->reloads = address.matches(impl_->shown, QUrl::RemoveFragment) && address != impl_->shown;
  impl_->View().load(address);
  // The engine passes over what it can't load without a word, "http:#x".
  constexpr int kPatience = 30'000;
  QTimer::singleShot(kPatience, impl_->view, [this, asked = ++impl_->asked] {
    if (asked == impl_->asked && !impl_->started) impl_->SetLoading(false);
  });
}
void Browser::Reload() {
  if (!impl_->view) return;
  impl_->SetLoading(true);
  impl_->view->triggerPageAction(QWebEnginePage::ReloadAndBypassCache);  // generated pages change on the disk
}
void Browser::Stop() {
  if (!impl_->view) return;
  impl_->view->stop();
  impl_->SetLoading(false);
}
bool Browser::Step(int pages) {
  QWebEngineHistory* history = impl_->view ? impl_->view->history() : nullptr;
  if (!history || history->count() == 0) return false;
  const int here = history->currentItemIndex();
  const int target = std::clamp(here + pages, 0, history->count() - 1);
  if (target != here) {
    impl_->SetLoading(true);
    history->goToItem(history->itemAt(target));
  }
  return target == here + pages;
}
std::string Browser::Url() const { return impl_->view ? FromQt(impl_->view->url().toString()) : std::string(); }
std::string Browser::Title() const { return impl_->view ? FromQt(impl_->view->title()) : std::string(); }
void Browser::ReadSource(std::function<void(const std::string& source)> function) {
  if (!impl_->view) return;
  ++pagesLoading;  // a scenario waits for the answer
  impl_->view->page()->toHtml([function = std::move(function)](const QString& source) {
    --pagesLoading;
    function(FromQt(source));
  });
}
void Browser::ScrollBy(int x, int y) {
  if (impl_->view) impl_->view->page()->runJavaScript(QString("window.scrollBy(%1, %2)").arg(x).arg(y));
}
void Browser::Print() {
  if (!impl_->view || Script().on) return;
  auto* printer = new QPrinter;
  QPrintDialog dialog(printer, MainWidget());
  if (dialog.exec() != QDialog::Accepted) {
    delete printer;
    return;
  }
  QObject::connect(
      impl_->view, &QWebEngineView::printFinished, impl_->view, [printer] { delete printer; },
      Qt::SingleShotConnection);
  impl_->view->print(printer);
}
