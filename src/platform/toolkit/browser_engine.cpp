#include "platform/browser_engine.h"

#include <unistd.h>
#include <QAccessible>
#include <QApplication>
#include <QAuthenticator>
#include <QDataStream>
#include <QElapsedTimer>
#include <QEvent>
#include <QEventLoop>
#include <QFileInfo>
#include <QKeyEvent>
#include <QNetworkCookie>
#include <QPointer>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinter>
#include <QScopedValueRollback>
#include <QTemporaryFile>
#include <QTimer>
#include <QVBoxLayout>
#include <QWebEngineCookieStore>
#include <QWebEngineDownloadRequest>
#include <QWebEngineHistory>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInfo>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineView>
#include <QtWebEngineQuick>
#include <algorithm>
#include <csignal>
#include <memory>

namespace {

using Info = QWebEngineUrlRequestInfo;

bool OpensLinks(const QEvent* event) {
  if (event->type() != QEvent::KeyPress) return static_cast<const QMouseEvent*>(event)->button() != Qt::RightButton;
  const int key = static_cast<const QKeyEvent*>(event)->key();
  return key == Qt::Key_Return || key == Qt::Key_Enter;
}

// The page itself makes what such an address shows.
bool StaysInside(const QUrl& url) {
  const QString scheme = url.scheme();
  return scheme == "about" || scheme == "blob" || scheme == "data" || scheme == "javascript";
}

bool IsOnWeb(const QUrl& url) { return url.scheme() == "http" || url.scheme() == "https"; }

// Whoever writes a mail sees its words before they go, but hardly a file that an address puts into it.
QUrl WithoutAttachments(QUrl url) {
  if (url.scheme() != "mailto") return url;
  QStringList fields = url.query(QUrl::FullyEncoded).split('&');
  const auto attaches = [](const QString& field) {  // also "&amp;attach=", which some programs read so
    return QUrl::fromPercentEncoding(field.section('=', 0, 0).toUtf8()).contains("attach", Qt::CaseInsensitive);
  };
  if (fields.removeIf(attaches) > 0) url.setQuery(fields.isEmpty() ? QString() : fields.join('&'));
  return url;
}

PageFile KindOf(const Info& info) {
  if (info.requestMethod() != "GET") return PageFile::Data;
  switch (info.resourceType()) {
    case Info::ResourceTypeScript:
    case Info::ResourceTypeWorker:
      return PageFile::Script;
    case Info::ResourceTypeStylesheet:
      return PageFile::Sheet;
    case Info::ResourceTypeSubFrame:
    case Info::ResourceTypeObject:
      return PageFile::Frame;
    case Info::ResourceTypeImage:
    case Info::ResourceTypeFontResource:
    case Info::ResourceTypeMedia:
    case Info::ResourceTypeFavicon:
      return PageFile::Picture;
    default:
      return PageFile::Data;
  }
}

// Stands before all that a page from the disk wants beside its text.
class Guard : public QWebEngineUrlRequestInterceptor {
 public:
  Guard(QWebEnginePage* page, PageOwner& owner) : QWebEngineUrlRequestInterceptor(page), page_(*page), owner_(owner) {}
  void interceptRequest(Info& info) override {
    const QUrl url = info.requestUrl(), page = info.firstPartyUrl();
    const bool isLocal = page.isLocalFile() || (!page.scheme().startsWith("http") && info.initiator().isLocalFile());
    if (!isLocal || info.resourceType() == Info::ResourceTypeMainFrame || StaysInside(url)) return;
    const auto again = [shown = QPointer(&page_), page] {
      if (shown && shown->url().matches(page, QUrl::RemoveFragment)) shown->triggerAction(QWebEnginePage::Reload);
    };
    if (!owner_.MayLoad(page, url, KindOf(info), again)) info.block(true);
  }

 private:
  QWebEnginePage& page_;
  PageOwner& owner_;
};

class Page : public QWebEnginePage {
 public:
  Page(QObject* parent, PageOwner& owner, bool isPane) : QWebEnginePage(parent), owner_(owner), isPane_(isPane) {
    setUrlRequestInterceptor(new Guard(this, owner));
    qApp->installEventFilter(this);
    settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, true);  // as the guard lets them
    settings()->setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, false);        // without the user's click
    if (!isPane) NoteAct();                                                               // which opened this one
    QWebEngineScript script;  // pages that can do without them look for them first
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setWorldId(QWebEngineScript::MainWorld);
    script.setRunsOnSubFrames(true);
    script.setSourceCode("RTCPeerConnection = webkitRTCPeerConnection = undefined");
    scripts().insert(script);
    connect(this, &QWebEnginePage::linkHovered, this, [this](const QString& url) { pointed_ = url; });
    connect(this, &QWebEnginePage::urlChanged, this, [this](const QUrl& url) {
      clicked_.clear();
      if (StaysInside(url)) return;
      isLocal_ = url.isLocalFile();
      messages_ = 0;
      isSilenced_ = false;
    });
    connect(this, &QWebEnginePage::authenticationRequired, this,
            [this](const QUrl& url, QAuthenticator* login) { LogIn(url, *login); });
    connect(this, &QWebEnginePage::proxyAuthenticationRequired, this,
            [this](const QUrl&, QAuthenticator* login, const QString& proxy) { LogIn("//" + proxy, *login); });
    connect(profile(), &QWebEngineProfile::downloadRequested, this, [this](QWebEngineDownloadRequest* request) {
      if (request->page() == this) Fetch(request);
    });
  }

  bool IsLocal() const { return isLocal_; }
  // Of a page on the disk to the web, which it could tell what it has read, or of any page to a program of the desktop,
  // which does what the address says.
  bool LeadsOut(const QUrl& to) const {
    if (to.isLocalFile() || StaysInside(to)) return false;
    return isLocal_ || !(IsOnWeb(to) || (to.scheme() == "mailto" && to == WithoutAttachments(to)));
  }
  void NoteAct() {  // of the user
    lastAct_.start();
    wasUsed_ = true;
  }
  // A script can click links, too. One click of the user's opens the link that he points to, once.
  bool TakeClick(const QUrl& to) { return std::exchange(clicked_, {}) == to.toString(); }
  void NoteWish() {  // for what is shown next, which may speak again
    wasUsed_ = true;
    messages_ = 0;
    isSilenced_ = false;
  }
  bool TakeAct() { return std::exchange(wasUsed_, false); }
  bool isPrinting = false;  // what stops or ends the page then makes the engine end the program
  void StartProgram(const QUrl& to) { owner_.StartsProgram(WithoutAttachments(to)); }
  bool MayLead(const QUrl& to, bool isClick, const std::function<void()>& open) {
    const QPointer<Page> page = this;
    return owner_.MayLead(url(), to, isClick, [page, open] {
      if (page) open();
    });
  }

 protected:
  bool eventFilter(QObject*, QEvent* event) override {
    const bool isAct = event->type() == QEvent::MouseButtonRelease || event->type() == QEvent::KeyPress;
    const QWidget* view = isAct ? QWebEngineView::forPage(this) : nullptr;
    if (!view || !view->hasFocus()) return false;
    NoteAct();
    clicked_ = OpensLinks(event) ? pointed_ : QString();
    return false;
  }
  bool acceptNavigationRequest(const QUrl& to, NavigationType type, bool isMainFrame) override {
    if (isPrinting && isMainFrame) return false;
    const bool isKnown = type == NavigationTypeReload || type == NavigationTypeBackForward;
    const bool byPage = !isMainFrame || (!isKnown && type != NavigationTypeTyped);
    // A page that may send data there sends its form as it is.
    const bool isSent = type == NavigationTypeFormSubmitted && isLocal_ && IsOnWeb(to) &&
                        owner_.MayLoad(url(), to, PageFile::Data, nullptr);
    if (byPage && !isSent && LeadsOut(to) && (isMainFrame || !IsOnWeb(to))) {
      // What the program itself opens gets the address and nothing else of the page.
      const auto open = [this, to] { IsOnWeb(to) ? load(to) : StartProgram(to); };
      const bool isClick = type == NavigationTypeLinkClicked && TakeClick(to);
      if (MayLead(to, isClick, open)) QTimer::singleShot(0, this, open);
      return false;
    }
    if (!isMainFrame) return true;
    if (isPane_ && !owner_.Allows(to)) return false;
    isWanted_ = !byPage || HasActed();
    lastAct_.invalidate();
    owner_.EntersLocal(to, isKnown ? to : byPage ? url() : QUrl());  // somebody else may have written it since
    return true;
  }
  void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString&, int, const QString&) override {}

  void javaScriptAlert(const QUrl&, const QString& text) override {
    if (MaySpeak()) owner_.Says(text);
  }
  bool javaScriptConfirm(const QUrl&, const QString& text) override { return MaySpeak() && owner_.Asks(text); }
  bool javaScriptPrompt(const QUrl&, const QString& text, const QString& proposed, QString* answer) override {
    const std::optional<QString> given = MaySpeak() ? owner_.AsksFor(text, proposed) : std::nullopt;
    if (given) *answer = *given;
    return given.has_value();
  }

 private:
  bool HasActed() const {
    constexpr int kMoment = 1000;
    return lastAct_.isValid() && !lastAct_.hasExpired(kMoment);
  }

  // The engine can't show what it wants to have fetched. The owner may ask the user for a place.
  void Fetch(const QPointer<QWebEngineDownloadRequest>& request) {
    const bool byUser = std::exchange(isWanted_, false) || HasActed();
    if (isFetchAsked_ || (!byUser && !MaySpeak())) return;
    // A window that opened for the file alone has nothing to show.
    const QPointer<QWidget> unused = isPane_ || history()->count() > 0 ? nullptr : QWebEngineView::forPage(this);
    if (unused) unused->hide();
    const auto end = [unused] { unused ? unused->deleteLater() : void(); };
    if (request->url().isLocalFile()) {
      if (byUser) owner_.MeetsFile(request->url().toLocalFile(), request->mimeType());
      return end();
    }
    const QPointer<Page> page = this;
    isFetchAsked_ = true;
    const FetchPlan plan = owner_.Fetches(request->suggestedFileName(), request->mimeType(), byUser);
    if (!page) return;
    isFetchAsked_ = false;
    if (plan.file.empty() || !request) return end();
    const QFileInfo place(QString::fromStdString(plan.file));
    request->setDownloadDirectory(place.path());
    request->setDownloadFileName(place.fileName());
    connect(request, &QWebEngineDownloadRequest::isFinishedChanged, this, [request, plan, end] {
      plan.done(request->state() == QWebEngineDownloadRequest::DownloadCompleted);
      end();
    });
    request->accept();
  }

  // The engine takes what is left as it was for an empty name. It remembers the login until the program ends.
  void LogIn(const QUrl& site, QAuthenticator& login) {
    const QString place = login.realm();
    login = {};
    if (isLoginAsked_ || !MaySpeak()) return;
    const QPointer<Page> page = this;
    isLoginAsked_ = true;
    const std::optional<Login> given = owner_.LogsIn(site, place);
    if (page) isLoginAsked_ = false;
    if (!given) return;
    login.setUser(QString::fromStdString(given->name));
    login.setPassword(QString::fromStdString(given->password));
  }

  // Some pages never stop. One that goes on when nobody listens any more is ended.
  bool MaySpeak() {
    constexpr int kPatience = 3, kEnough = 1000;
    if (isSilenced_) {
      const auto process = static_cast<pid_t>(renderProcessPid());
      if (++messages_ >= kEnough && process > 0 && !isPrinting) kill(process, SIGKILL);
      return false;
    }
    if (messages_ == kPatience) {
      messages_ = 0;
      isSilenced_ = !owner_.MayGoOnTalking();
      if (isSilenced_) return false;
    }
    ++messages_;
    return true;
  }

  PageOwner& owner_;
  bool isPane_;  // else it has a window of its own
  bool isLocal_ = false;
  QElapsedTimer lastAct_;
  bool wasUsed_ = false;
  QString pointed_, clicked_;  // links, by the mouse or the keyboard
  bool isWanted_ = false;      // the user asked for what is loaded
  bool isFetchAsked_ = false;
  bool isLoginAsked_ = false;
  int messages_ = 0;
  bool isSilenced_ = false;
};

class View : public QWebEngineView, public PageView {
 public:
  View(QWidget* place, PageOwner& owner) : QWebEngineView(place), owner_(owner) {
    ShowNewPage();
    setContextMenuPolicy(Qt::NoContextMenu);  // the pane has one of our own
    place->layout()->addWidget(this);
    place->setFocusPolicy(Qt::TabFocus);
    place->installEventFilter(this);
    patience_.setSingleShot(true);
    connect(&patience_, &QTimer::timeout, this, &View::GiveUpPrinting);
    QWebEngineCookieStore* cookies = page()->profile()->cookieStore();
    Pass(cookies, &QWebEngineCookieStore::cookieAdded, &PageOwner::KeepCookie);
    Pass(cookies, &QWebEngineCookieStore::cookieRemoved, &PageOwner::DropCookie);
  }

  ~View() override {
    // A page that never comes to an end can't be deleted, either. The system takes it along.
    patience_.disconnect();
    connect(&patience_, &QTimer::timeout, &printed_, &QEventLoop::quit);
    next_ = {};
    if (Shown().isPrinting) printed_.exec(QEventLoop::ExcludeUserInputEvents);
    if (Shown().isPrinting) page()->setParent(nullptr);
  }

  void Load(const QUrl& url) override {
    if (Waits([this, url] { Load(url); })) return;
    wanted_ = url;
    Shown().NoteWish();
    EndWhenDeaf();
    load(url);
  }
  void Reload() override {
    if (Waits([this] { Reload(); })) return;
    Shown().NoteWish();
    triggerPageAction(QWebEnginePage::ReloadAndBypassCache);  // written pages change
  }
  void Stop() override {
    if (Waits({})) return;
    wanted_.clear();
    EndWhenDeaf();
    stop();
  }
  int Step(int pages) override {
    if (history()->count() == 0) return 0;
    const int here = history()->currentItemIndex();
    const int target = std::clamp(here + pages, 0, history()->count() - 1);
    Shown().NoteWish();
    const auto go = [this, target] { history()->goToItem(history()->itemAt(target)); };
    if (target != here && !Waits(go)) go();
    return target - here;
  }
  bool TakeAct() override { return Shown().TakeAct(); }
  QUrl Url() const override { return url(); }
  QString Title() const override { return title(); }
  void Run(const QString& script) override {
    Shown().NoteAct();
    // What the user runs may open windows, as a click may.
    const auto mayOpenWindows = [page = QPointer(page())](bool may) {
      if (page) page->settings()->setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, may);
    };
    mayOpenWindows(true);
    page()->runJavaScript(script, [mayOpenWindows](const QVariant&) { mayOpenWindows(false); });
  }
  void ReadSource(std::function<void(const QString& source)> function) override { page()->toHtml(function); }
  void Print(const std::optional<PrintPlan>& plan) override {
    if (Waits([this, plan] { Print(plan); })) return;
    QPrinter printer;
    printer.setPageMargins({10, 10, 10, 10}, QPageLayout::Millimeter);
    if (!plan && QPrintDialog(&printer, window()).exec() != QDialog::Accepted) return;
    printPlan_ = plan ? *plan : PlanFor(printer, title());
    Shown().isPrinting = true;
    owner_.BeginsPrinting();
    if (!copy_.emplace().open()) return EndPrinting(false);
    patience_.start(std::chrono::minutes(1));
    page()->printToPdf(copy_->fileName(), printer.pageLayout(), printer.pageRanges());
  }

 protected:
  // The engine's own widget comes last among the controls of the window: the pane gets the keyboard in its place, and
  // passes it on from there.
  bool eventFilter(QObject* watched, QEvent* event) override {
    const bool isEntered = watched == parentWidget() && event->type() == QEvent::FocusIn && !isLeft_;
    if (isEntered) setFocus(static_cast<QFocusEvent*>(event)->reason());
    return QWebEngineView::eventFilter(watched, event);
  }
  bool focusNextPrevChild(bool next) override {
    const QScopedValueRollback left(isLeft_, true);
    parentWidget()->setFocus();
    return QWebEngineView::focusNextPrevChild(next);
  }

 private:
  static PrintPlan PlanFor(const QPrinter& printer, const QString& title) {
    if (!printer.outputFileName().isEmpty()) return {.file = printer.outputFileName().toStdString()};
    constexpr auto kDesktopOptions = QPrintEngine::PrintEnginePropertyKey(0xfe00);  // names and values in turn
    QStringList arguments = {"lp", "-d", printer.printerName(), "-n", QString::number(printer.copyCount()),
                             "-t", title};
    const QStringList options = printer.printEngine()->property(kDesktopOptions).toStringList();
    for (qsizetype i = 0; i + 1 < options.size(); i += 2) arguments << "-o" << options[i] + '=' + options[i + 1];
    PrintPlan plan;
    for (const QString& argument : arguments) plan.program.push_back(argument.toStdString());
    return plan;
  }

  template <class Sender, class Signal, class Function>
  void Pass(Sender* sender, Signal signal, Function function) {
    connect(sender, signal, this, [this, function](const auto&... values) { (owner_.*function)(values...); });
  }

  void ShowNewPage() {
    auto* page = new Page(this, owner_, true);
    setPage(page);
    Pass(page, &QWebEnginePage::loadStarted, &PageOwner::Started);
    Pass(page, &QWebEnginePage::urlChanged, &PageOwner::Moved);
    Pass(page, &QWebEnginePage::loadProgress, &PageOwner::Progressed);
    Pass(page, &QWebEnginePage::linkHovered, &PageOwner::Hovered);
    connect(page, &QWebEnginePage::pdfPrintingFinished, this,
            [this](const QString&, bool isWhole) { EndPrinting(isWhole); });
    connect(page, &QWebEnginePage::renderProcessTerminated, this, [this] { EndPrinting(false); });
    connect(page, &QWebEnginePage::loadFinished, this, [this] { owner_.Finished(); });
    connect(page, &QWebEnginePage::loadingChanged, this, [this](const QWebEngineLoadingInfo& info) {
      if (info.status() == QWebEngineLoadingInfo::LoadStoppedStatus) owner_.Aborted();
    });
    connect(page, &QWebEnginePage::newWindowRequested, this, [this, page](QWebEngineNewWindowRequest& request) {
      const QUrl url = request.requestedUrl();
      const bool leadsOut = page->LeadsOut(url);
      if (!page->IsLocal() && !leadsOut) return owner_.OpensWindow(url) ? void() : request.openIn(NewWindow().page());
      // A page from the disk could read what it opens, so it gets no hold of it.
      const auto open = [this, page, url, leadsOut] {
        if (leadsOut && !IsOnWeb(url)) return page->StartProgram(url);
        if (!owner_.OpensWindow(url)) NewWindow().load(url);
      };
      if (!leadsOut || page->MayLead(url, page->TakeClick(url), open)) open();
    });
  }

  // The engine would end the program with a page that never lets itself be printed, so that one stays behind.
  void GiveUpPrinting() {
    Page& stuck = Shown();
    QByteArray pages;
    QDataStream visited(&pages, QIODevice::ReadWrite);
    visited << *stuck.history();
    stuck.disconnect(this);
    stuck.setParent(nullptr);
    connect(&stuck, &QWebEnginePage::pdfPrintingFinished, &stuck, [&stuck](const QString& late) {
      QFile::remove(late);
      stuck.deleteLater();
    });
    ShowNewPage();
    visited.device()->seek(0);
    visited >> *history();
    Shown().isPrinting = true;
    EndPrinting(false);
  }

  void EndPrinting(bool isWhole) {
    if (!std::exchange(Shown().isPrinting, false)) return;
    patience_.stop();
    QFile copy(copy_->fileName());
    const QByteArray pages = isWhole && copy.open(QIODevice::ReadOnly) ? copy.readAll() : QByteArray();
    copy_.reset();
    printed_.quit();
    owner_.Prints(printPlan_, {pages.data(), size_t(pages.size())});
    if (const auto next = std::exchange(next_, {})) next();
  }

  // What would take the page away follows when it is printed, the last wish alone.
  bool Waits(std::function<void()> next) {
    if (Shown().isPrinting) next_ = std::move(next);
    return Shown().isPrinting;
  }

  Page& Shown() const { return *static_cast<Page*>(page()); }

  // A page that never ends its script, or is too much for the engine, makes room for no other one.
  void EndWhenDeaf() {
    constexpr int kTurn = 100, kTurns = 20;  // of this program: while that is busy itself, no answer arrives
    const qint64 process = page()->renderProcessPid();
    if (process <= 0) return;
    const auto hears = std::make_shared<bool>(false);
    page()->runJavaScript("0", [hears](const QVariant&) { *hears = true; });
    auto* timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, [this, timer, hears, process, turns = 0]() mutable {
      const bool isOver = *hears || process != page()->renderProcessPid() || Shown().isPrinting;
      if (!isOver && ++turns < kTurns) return;
      timer->deleteLater();
      timer->stop();
      if (isOver) return;
      connect(
          page(), &QWebEnginePage::renderProcessTerminated, this,
          [this] { wanted_.isEmpty() ? void() : load(wanted_); }, Qt::SingleShotConnection);
      kill(static_cast<pid_t>(process), SIGKILL);
    });
    timer->start(kTurn);
  }

  QWebEngineView& NewWindow() {
    auto* opened = new QWebEngineView(window());
    opened->setPage(new Page(opened, owner_, false));
    opened->setWindowFlag(Qt::Window);
    opened->setAttribute(Qt::WA_DeleteOnClose);
    opened->resize(900, 700);
    // A title can claim to be that of any site.
    const auto name = [opened] {
      const QString address = opened->url().toDisplayString(QUrl::RemoveUserInfo);
      const QString title = opened->title();
      opened->setWindowTitle(title.isEmpty() || title == address ? address : address.left(100) + " - " + title);
    };
    connect(opened, &QWebEngineView::titleChanged, opened, name);
    connect(opened, &QWebEngineView::urlChanged, opened, name);
    if (window()->isVisible()) opened->show();
    return *opened;
  }

  PageOwner& owner_;
  QUrl wanted_;  // empty when the user stopped it
  PrintPlan printPlan_;
  std::optional<QTemporaryFile> copy_;  // of the page that is printed
  QTimer patience_{this};
  QEventLoop printed_;
  std::function<void()> next_;
  bool isLeft_ = false;  // by the keyboard
};

}  // namespace

PageView* MakePageView(QWidget* place, PageOwner& owner) {
  if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");  // the engine refuses to start for root otherwise
  // Else a screen reader hears nothing of a page.
  if (QAccessible::isActive()) qputenv("QTWEBENGINE_ENABLE_LINUX_ACCESSIBILITY", "1");
  // Ways out of a page that pass no request: a worker that several pages share belongs to none of them, some
  // connections are nobody's request, and a window keeps its name from page to page. Connections between browsers have
  // no switch, and every new frame has their constructors again: each is born with a harmless function in the place of
  // both.
  constexpr char kFlags[] =
      " --disable-shared-workers --disable-blink-features=WebTransport"
      " --enable-features=ClearCrossSiteCrossBrowsingContextGroupWindowName"
      " --js-flags=\"--expose-gc-as=RTCPeerConnection --expose-cputracemark-as=webkitRTCPeerConnection\"";
  qputenv("QTWEBENGINE_CHROMIUM_FLAGS", qgetenv("QTWEBENGINE_CHROMIUM_FLAGS") + kFlags);
  QtWebEngineQuick::initialize();  // what the engine and the window share; does nothing the second time
  return new View(place, owner);
}
