#include "platform/browser_engine.h"

#include <unistd.h>
#include <QNetworkCookie>
#include <QPrintDialog>
#include <QPrinter>
#include <QVBoxLayout>
#include <QWebEngineCookieStore>
#include <QWebEngineHistory>
#include <QWebEngineNewWindowRequest>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineView>
#include <QtWebEngineQuick>
#include <algorithm>
#include <memory>

namespace {

class Page : public QWebEnginePage {
 public:
  Page(QObject* parent, PageOwner& owner) : QWebEnginePage(parent), owner_(owner) {}

 protected:
  bool acceptNavigationRequest(const QUrl& url, NavigationType, bool isMainFrame) override {
    return !isMainFrame || owner_.Allows(url);
  }
  void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString&, int, const QString&) override {}

 private:
  PageOwner& owner_;
};

class View : public QWebEngineView, public PageView {
 public:
  View(QWidget* place, PageOwner& owner) : QWebEngineView(place) {
    auto* page = new Page(this, owner);
    setPage(page);
    setContextMenuPolicy(Qt::NoContextMenu);  // the pane has one of our own
    place->layout()->addWidget(this);
    const auto pass = [&](auto* sender, auto signal, auto function) {
      connect(sender, signal, this, [&owner, function](const auto&... values) { (owner.*function)(values...); });
    };
    pass(page, &QWebEnginePage::loadStarted, &PageOwner::Started);
    pass(page, &QWebEnginePage::urlChanged, &PageOwner::Moved);
    pass(page, &QWebEnginePage::loadProgress, &PageOwner::Progressed);
    pass(page, &QWebEnginePage::linkHovered, &PageOwner::Hovered);
    connect(page, &QWebEnginePage::loadFinished, this, [&owner] { owner.Finished(); });
    connect(page, &QWebEnginePage::newWindowRequested, this, [&owner, this](QWebEngineNewWindowRequest& request) {
      if (!owner.OpensWindow(request.requestedUrl())) OpenWindow(request);
    });
    QWebEngineCookieStore* cookies = page->profile()->cookieStore();
    pass(cookies, &QWebEngineCookieStore::cookieAdded, &PageOwner::KeepCookie);
    pass(cookies, &QWebEngineCookieStore::cookieRemoved, &PageOwner::DropCookie);
  }

  void Load(const QUrl& url) override { load(url); }
  void Reload() override { triggerPageAction(QWebEnginePage::ReloadAndBypassCache); }  // written pages change
  void Stop() override { stop(); }
  int Step(int pages) override {
    if (history()->count() == 0) return 0;
    const int here = history()->currentItemIndex();
    const int target = std::clamp(here + pages, 0, history()->count() - 1);
    if (target != here) history()->goToItem(history()->itemAt(target));
    return target - here;
  }
  QUrl Url() const override { return url(); }
  QString Title() const override { return title(); }
  void Run(const QString& script) override { page()->runJavaScript(script); }
  void ReadSource(std::function<void(const QString& source)> function) override { page()->toHtml(function); }
  void Print() override {
    const auto printer = std::make_shared<QPrinter>();
    QPrintDialog dialog(printer.get(), window());
    if (dialog.exec() != QDialog::Accepted) return;
    connect(
        this, &QWebEngineView::printFinished, this, [printer] {}, Qt::SingleShotConnection);  // lives until then
    print(printer.get());
  }

 private:
  void OpenWindow(QWebEngineNewWindowRequest& request) {
    auto* opened = new QWebEngineView(window());
    opened->setWindowFlag(Qt::Window);
    opened->setAttribute(Qt::WA_DeleteOnClose);
    opened->resize(900, 700);
    connect(opened, &QWebEngineView::titleChanged, opened, &QWidget::setWindowTitle);
    request.openIn(opened->page());
    if (window()->isVisible()) opened->show();
  }
};

}  // namespace

PageView* MakePageView(QWidget* place, PageOwner& owner) {
  if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");  // the engine refuses to start for root otherwise
  QtWebEngineQuick::initialize();  // what the engine and the window share; does nothing the second time
  return new View(place, owner);
}
