#include "platform/browser.h"

#include <QDialog>
#include <QDialogButtonBox>
#include <QFileInfo>
#include <QFormLayout>
#include <QInputDialog>
#include <QLabel>
#include <QLineEdit>
#include <QRegularExpression>
#include <QTimer>
#include <QUrl>
#include <QVBoxLayout>
#include <chrono>
#include <map>
#include <set>
#include <utility>

#include "base/regex.h"
#include "base/text.h"
#include "platform/browser_engine.h"
#include "platform/delay_loading.h"
#include "platform/dialogs.h"
#include "platform/download.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/toolkit/native.h"

namespace {

int pagesLoading = 0;

// Null, and the user knows why, when the engine isn't there.
PageView* MakeView(QWidget* place, PageOwner& owner) {
  try {
    DownloadsFolder();  // loads what the engine calls: no exception may pass that
    return reinterpret_cast<MakePageViewFunction*>(FindInModule("libqz_browser_engine.so", "MakePageView"))(place,
                                                                                                            owner);
  } catch (const MissingModule& missing) {
    ShowWarning(Say("ブラウザを起動できません。\n", "The browser can't start.\n") + missing.what());
    return nullptr;
  }
}

QUrl AddressOf(const QString& text) {
  if (!text.startsWith('/') || QFileInfo::exists(text)) return QUrl::fromUserInput(text);
  const qsizetype mark = text.lastIndexOf('#');  // "C#.html" is a name
  const QString page = mark < 0 ? text : text.left(mark);
  const qsizetype query = QFileInfo::exists(page) ? -1 : page.indexOf('?');
  QUrl url = QUrl::fromLocalFile(query < 0 ? page : page.left(query));
  if (query >= 0) url.setQuery(page.mid(query + 1));
  if (mark >= 0) url.setFragment(text.mid(mark + 1));
  return url;
}

// As the engine calls it.
QByteArray AddressBehind(std::string_view link) {
  QUrl url(ToQt(Trim(link)));
  const bool isHttps = url.scheme() == "https";
  if (isHttps || url.scheme() == "http") {
    if (url.path().isEmpty()) url.setPath("/");
    if (url.port() == (isHttps ? 443 : 80)) url.setPort(-1);
    url = url.adjusted(QUrl::NormalizePathSegments);
  }
  return url.toEncoded();
}

std::set<QByteArray> AddressesIn(std::string_view text) {
  static const Regex kStart("(https?|ftp|mailto):", Case::Ignore);
  constexpr size_t kLongest = 4'000;
  std::set<QByteArray> addresses;
  for (RegexMatch start = kStart.Find(text); start; start = kStart.Find(text, start.End())) {
    const std::string_view rest = text.substr(start.start, kLongest);
    for (const char* ends : {"\"", "'", "\"'<>() \t\r\n"}) {  // nobody knows which sign ends it
      const QByteArray address = AddressBehind(ReplaceAll(rest.substr(0, rest.find_first_of(ends)), "&amp;", "&"));
      addresses.insert(address);
      if (address.startsWith("http:")) addresses.insert("https" + address.mid(4));  // where most servers lead
    }
  }
  return addresses;
}

// Letter by letter.
bool IsWrittenIn(const std::string& file, const QUrl& url) {
  static std::map<std::string, std::pair<std::optional<int64_t>, std::set<QByteArray>>> known;
  auto& [time, addresses] = known[file];
  if (const std::optional<int64_t> now = FileTime(file); time != now) {
    addresses = AddressesIn(ReadFile(file).value_or(""));
    time = now;
  }
  return addresses.contains(url.toEncoded());
}

}  // namespace

int PagesLoading() { return pagesLoading; }

struct Browser::Impl final : PageOwner {
  explicit Impl(Browser& owner) : owner(owner) {}

  Browser& owner;
  PageView* view = nullptr;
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

  bool Allows(const QUrl& url) override {
    if (!owner.onBeforeNavigate || owner.onBeforeNavigate(FromQt(url.toString()))) return true;
    SetLoading(false);
    return false;
  }
  void Started() override {
    started = true;
    SetLoading(true);
  }
  void Moved(const QUrl& url) override {
    const bool isSamePage = url.matches(shown, QUrl::RemoveFragment);
    shown = url;
    KeepBrowserLogin(url);
    if (!isSamePage || started) return;
    if (!std::exchange(reloads, false)) return Finished();  // going to an anchor loads nothing
    view->Reload();
  }
  void Progressed(int percent) override {
    if (owner.onProgress) owner.onProgress(percent);
  }
  void Finished() override {
    started = false;
    SetLoading(false);
    if (owner.onCompleted) owner.onCompleted();
  }
  void Aborted() override {  // what is to be fetched is named behind that: a scenario waits for it
    constexpr int kPatience = 5'000;
    SetLoading(true);
    QTimer::singleShot(kPatience, owner.Native().widget, [this] {
      if (!started) SetLoading(false);
    });
  }
  void Hovered(const QString& url) override {
    if (owner.onStatusText) owner.onStatusText(FromQt(url));
  }
  bool OpensWindow(const QUrl& url) override { return owner.onNewWindow && owner.onNewWindow(FromQt(url.toString())); }

  FetchPlan Fetches(const QString& name, const QString& type, bool byUser) override {
    const Browser::Fetched fetched = owner.onFetch(FromQt(name), FromQt(type), byUser);
    SetLoading(false);
    if (fetched.file.empty()) return {};
    ++pagesLoading;  // a scenario waits for the file
    return {fetched.file, [done = fetched.done](bool isComplete) {
              --pagesLoading;
              done(isComplete);
            }};
  }
  void MeetsFile(const QString& file, const QString& type) override {
    SetLoading(false);
    owner.onFile(FromQt(file), FromQt(type));
  }

  void EntersLocal(const QUrl& page, const QUrl& from) override {
    if (page.isLocalFile()) LocalPages().enter(FromQt(page.toLocalFile()), FromQt(from.toLocalFile()));
  }
  bool MayLoad(const QUrl& page, const QUrl& url, PageFile kind, const std::function<void()>& again) override {
    return LocalPages().mayLoad({.page = FromQt(page.toLocalFile()),
                                 .target = FromQt(url.isLocalFile() ? url.toLocalFile() : url.toString()),
                                 .kind = kind,
                                 .isWrittenIn = [&](const std::string& file) { return IsWrittenIn(file, url); },
                                 .again = again});
  }
  bool MayLead(const QUrl& page, const QUrl& url, bool isClick, const std::function<void()>& open) override {
    const QString name = page.isLocalFile() ? page.toLocalFile() : page.toString(QUrl::RemoveUserInfo);
    return LocalPages().mayOpen(FromQt(name), FromQt(url.toString()),
                                isClick && IsWrittenIn(FromQt(page.toLocalFile()), url), open);
  }
  void StartsProgram(const QUrl& url) override { OpenWithDesktop(FromQt(url.toEncoded())); }

  // Not to be taken for the words of this program.
  static std::string Words(const QString& text) { return Say("ﾍﾟｰｼﾞから: ", "The page says: ") + FromQt(text); }
  // The toolkit breaks those of a message alone. In one line they could take the buttons off the screen.
  static QString InLines(const std::string& question) {
    static const QRegularExpression line("(.{80,100}) |(.{100})");
    return QuestionWords(question).replace(line, "\\1\\2\n");
  }
  void Says(const QString& text) override { AskUser(Words(text), MessageKind::Information, Buttons::Ok); }
  bool Asks(const QString& text) override {
    return AskUser(Words(text), MessageKind::Question, Buttons::YesNo) == Answer::Yes;
  }
  std::optional<QString> AsksFor(const QString& text, const QString& proposed) override {
    if (Script().on) {
      const auto answer = AnswerOfScript(Words(text));
      return answer ? std::optional(ToQt(*answer)) : std::nullopt;
    }
    bool given = false;
    const QString answer =
        QInputDialog::getText(MainWidget(), "QZ", InLines(Words(text)), QLineEdit::Normal, proposed, &given);
    return given ? std::optional(answer) : std::nullopt;
  }
  bool MayGoOnTalking() override {
    return AskUser(Say("このﾍﾟｰｼﾞの以後のﾒｯｾｰｼﾞも表示しますか?", "Show further messages of this page?"),
                   MessageKind::Question, Buttons::YesNo, true) == Answer::Yes;
  }

  // Kept nowhere, nor shown in the log of a scenario.
  std::optional<Login> LogsIn(const QUrl& site, const QString& place) override {
    const QString address =
        site.adjusted(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery).toDisplayString();
    const std::string question =
        Say("名前とﾊﾟｽﾜｰﾄﾞ: ", "Name and password for ") + FromQt(address) + "\n" + Words(place);
    if (Script().on) {
      const auto name = AnswerOfScript(question);
      if (!name || Script().answers.empty()) return std::nullopt;
      const std::string password = Script().answers.front();
      Script().answers.pop_front();
      return Login{*name, password};
    }
    QDialog dialog(MainWidget());
    dialog.setWindowTitle("QZ");
    auto* rows = new QFormLayout(&dialog);
    rows->addRow(new QLabel(InLines(question)));
    auto *name = new QLineEdit, *password = new QLineEdit;
    for (QLineEdit* each : {name, password}) LetHoldAll(*each);
    password->setEchoMode(QLineEdit::Password);
    rows->addRow(DrawnWords(Say("名前", "Name")), name);
    rows->addRow(DrawnWords(Say("ﾊﾟｽﾜｰﾄﾞ", "Password")), password);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    rows->addRow(buttons);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, &dialog, &QDialog::reject);
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    return Login{FromQt(name->text()), FromQt(password->text())};
  }

  void BeginsPrinting() override {
    ++pagesLoading;  // a scenario waits for it
    Hovered(DrawnWords(Say("印刷中...", "Printing...")));
  }
  void Prints(const PrintPlan& plan, std::string_view copy) override {
    --pagesLoading;
    Hovered({});
    if (copy.empty()) return ShowMessageLang("印刷できませんでした", "can't print");
    if (!plan.file.empty()) {
      if (const std::string why = WriteFile(plan.file, copy); !why.empty()) ShowWarning(why);
      return;
    }
    using Clock = std::chrono::steady_clock;
    const auto latest = Clock::now() + std::chrono::seconds(30);
    const ProcessResult result =
        RunProcess({.arguments = plan.program, .input = std::string(copy), .shouldStop = [latest] {
                      return Clock::now() > latest;
                    }});
    const std::string why = result.started ? result.errors : Say("lp がありません。", "lp is not installed.");
    if (result.status != 0) ShowMessageLang("印刷できませんでした", "can't print", "\n" + why);
  }

  void KeepCookie(const QNetworkCookie& cookie) override { KeepBrowserCookie(cookie); }
  void DropCookie(const QNetworkCookie& cookie) override { DropBrowserCookie(cookie); }
};

Browser::Browser(std::string name) : Control(std::move(name)), impl_(new Impl(*this)) {
  auto* widget = new QWidget;
  widget->setBackgroundRole(QPalette::Base);  // an empty page until one is shown
  widget->setAutoFillBackground(true);
  auto* layout = new QVBoxLayout(widget);
  layout->setContentsMargins(0, 0, 0, 0);
  NativeControl::Attach(*this, widget);
}

void Browser::End() {
  impl_->SetLoading(false);
  if (Native().widget) delete impl_->view;
  delete impl_;
}

void Browser::Navigate(std::string_view url) {
  constexpr std::string_view kScript = "javascript:";
  if (url.starts_with(kScript)) {  // runs in the page that is shown
    if (impl_->view) impl_->view->Run(QUrl::fromPercentEncoding(ToQt(url.substr(kScript.size())).toUtf8()));
    return;
  }
  if (!impl_->view) impl_->view = MakeView(Native().widget, *impl_);
  if (!impl_->view) return;
  const QUrl address = AddressOf(ToQt(url));
  const bool leadsNowhere = address.scheme().startsWith("http") && address.host().isEmpty();
  impl_->SetLoading(address.isValid() && !address.isEmpty() && !leadsNowhere);  // already now: a scenario waits for it
  impl_->reloads = address.matches(impl_->shown, QUrl::RemoveFragment) && address != impl_->shown;
  impl_->view->Load(address);
  // The engine passes over what it can't load without a word, "http:#x".
  constexpr int kPatience = 30'000;
  QTimer::singleShot(kPatience, Native().widget, [this, asked = ++impl_->asked] {
    if (asked == impl_->asked && !impl_->started) impl_->SetLoading(false);
  });
}
void Browser::Reload() {
  if (!impl_->view) return;
  impl_->SetLoading(true);
  impl_->view->Reload();
}
void Browser::Stop() {
  if (!impl_->view) return;
  impl_->view->Stop();
  impl_->SetLoading(false);
}
bool Browser::Step(int pages) {
  const int steps = impl_->view ? impl_->view->Step(pages) : 0;
  if (steps != 0) impl_->SetLoading(true);
  return steps == pages;
}
bool Browser::TakeAct() { return impl_->view && impl_->view->TakeAct(); }
// Without a password: what asks for it gives it to others, who keep it.
std::string Browser::Url() const {
  return impl_->view ? FromQt(impl_->view->Url().toString(QUrl::RemoveUserInfo)) : std::string();
}
std::string Browser::Title() const { return impl_->view ? FromQt(impl_->view->Title()) : std::string(); }
void Browser::ReadSource(std::function<void(const std::string& source)> function) {
  if (!impl_->view) return;
  ++pagesLoading;  // a scenario waits for the answer
  impl_->view->ReadSource([function = std::move(function)](const QString& source) {
    --pagesLoading;
    function(FromQt(source));
  });
}
void Browser::ScrollBy(int x, int y) {
  if (impl_->view) impl_->view->Run(QString("window.scrollBy(%1, %2)").arg(x).arg(y));
}
void Browser::Print() {
  if (!impl_->view) return;
  if (!Script().on) return impl_->view->Print({});
  const auto file = AnswerOfScript(Say("印刷", "Print"));
  if (file && file->ends_with(".pdf")) impl_->view->Print(PrintPlan{*file, {}});
}
