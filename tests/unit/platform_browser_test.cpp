#include "platform/browser.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QDialog>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QTimer>

#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/simple_controls.h"
#include "platform/toolkit/native.h"
#include "platform/window.h"
#include "platform/worker.h"

static void Settle() {
  while (!WorkerRun::AllIdle()) ProcessEvents();
}

TEST(BrowserTest, ShowsPagesAndAsksBeforeItLeavesThem) {
  const std::string first = TemporaryFile("first", ".html"), second = TemporaryFile("second", ".html");
  ASSERT_EQ(WriteFile(first, "<meta charset=utf-8><title>一番</title>"), "");
  ASSERT_EQ(WriteFile(second, "<title>Second</title>"), "");
  Window window("Viewer", "");
  Browser browser("WebBrowser1");
  SetParent(browser, window);
  window.Show();

  std::string events;
  browser.onBeforeNavigate = [&](const std::string& url) {
    events += "ask;";
    return !url.ends_with(".html") || url.find("second") == std::string::npos;
  };
  browser.onCompleted = [&] { events += "completed " + browser.Title() + ";"; };
  EXPECT_EQ(browser.Url(), "");

  browser.Navigate(first);
  Settle();
  EXPECT_EQ(browser.Url(), "file://" + first);
  EXPECT_EQ(std::exchange(events, ""), "ask;completed 一番;");

  browser.Navigate(second);
  Settle();
  EXPECT_EQ(events, "ask;");
  EXPECT_EQ(browser.Title(), "一番");
}

TEST(BrowserTest, AsksNoWiderThanTheScreen) {
  const std::string page = TemporaryFile("asks", ".html");
  ASSERT_EQ(WriteFile(page, "<script>prompt('many words '.repeat(30) + 'x'.repeat(300))</script>"), "");
  Window window("Viewer", "");
  Browser browser("WebBrowser1");
  SetParent(browser, window);
  window.Show();
  int width = 0;
  QTimer answers;
  QObject::connect(&answers, &QTimer::timeout, [&] {
    auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    if (!dialog) return;
    width = dialog->width();
    dialog->reject();
  });
  answers.start(20);
  browser.Navigate(page);
  Settle();
  EXPECT_GT(width, 0);
  EXPECT_LT(width, 1'000);
}

// The engine ends the program when the page is stopped or leaves meanwhile.
TEST(BrowserTest, PrintsAPageBeforeItLeavesIt) {
  const std::string first = TemporaryFile("first", ".html"), second = TemporaryFile("second", ".html");
  const std::string printed = TemporaryFile("printed", ".pdf");
  std::string words = "<title>First</title>";
  for (int i = 0; i < 2'000; ++i) words += "<p>paragraph " + std::to_string(i);
  ASSERT_EQ(WriteFile(first, words) + WriteFile(second, "<title>Second</title>"), "");
  Window window("Viewer", "");
  Browser browser("WebBrowser1");
  SetParent(browser, window);
  window.Show();
  browser.Navigate(first);
  Settle();
  Script().on = true;
  Script().answers = {printed};
  browser.Print();
  browser.Stop();
  browser.Reload();
  browser.Navigate(second);
  Settle();
  EXPECT_EQ(ReadFile(printed).value_or("").substr(0, 4), "%PDF");
  EXPECT_EQ(browser.Title(), "Second");
}

TEST(BrowserTest, LeavesAPageThatIsNeverPrinted) {
  const std::string first = TemporaryFile("first", ".html"), second = TemporaryFile("second", ".html");
  ASSERT_EQ(WriteFile(first, "<title>First</title><script>onbeforeprint = () => { for (;;); }</script>"), "");
  ASSERT_EQ(WriteFile(second, "<title>Second</title>"), "");
  Window window("Viewer", "");
  Browser browser("WebBrowser1");
  SetParent(browser, window);
  window.Show();
  browser.Navigate(first);
  Settle();
  Script().on = true;
  Script().answers = {TemporaryFile("printed", ".pdf")};
  browser.Print();
  browser.Navigate(second);
  for (QTimer* each : browser.Native().widget->findChildren<QTimer*>()) {
    if (each->interval() == 60'000) each->start(0);
  }
  Settle();
  EXPECT_EQ(browser.Title(), "Second");
  EXPECT_EQ(Script().log.back().substr(0, 11), "can't print");
  EXPECT_TRUE(browser.Step(-1)) << "it has the history of the other one";
}

TEST(BrowserTest, HasItsPlaceAmongTheControls) {
  const std::string page = TemporaryFile("page", ".html");
  ASSERT_EQ(WriteFile(page, "<p>Words"), "");
  Window window("Viewer", "");
  TextBox before("Before"), behind("Behind");
  Browser browser("WebBrowser1");
  for (Control* each : std::initializer_list<Control*>{&before, &browser, &behind}) SetParent(*each, window);
  window.Show();
  QApplication::setActiveWindow(MainWidget());
  browser.Navigate(page);
  Settle();
  before.Focus();
  const auto leadsTo = [](const char* key, const Control& next) {
    PressKey(key);
    QElapsedTimer timer;
    for (timer.start(); FocusedControl() != &next && timer.elapsed() < 10'000;) ProcessEvents();
    return FocusedControl() == &next;
  };
  EXPECT_TRUE(leadsTo("Tab", browser));
  EXPECT_NE(QApplication::focusWidget(), browser.Native().widget) << "the page itself scrolls";
  EXPECT_TRUE(leadsTo("Tab", behind));
  EXPECT_TRUE(leadsTo("Shift+Tab", browser));
  EXPECT_TRUE(leadsTo("Shift+Tab", before));
}

// A script can click a link as well, and lead it elsewhere at the last moment.
TEST(BrowserTest, KnowsTheClicksOfTheUser) {
  const std::string file = TemporaryFile("links", ".html");
  ASSERT_EQ(WriteFile(file, R"(<style>body { margin: 0 } a { display: block; height: 100px }</style>
<a href="http://127.0.0.1:9/;%3B?a=1&amp;b=2">One</a><a href="http://127.0.0.1:9" target=_blank>Two</a><a href="ftp://a.example/x">Three</a><a href="mailto:a@h.example?%61ttach=/x&amp;subject=b">Four</a>
<script>
const [one, two, three] = document.links;
onkeydown = event => { event.key == 'x' && two.click() };
three.onmousedown = () => { three.href = 'http://127.0.0.1:9/;;?a=1&b=2' };
</script>)"),
            "");
  Window window("Viewer", "");
  Browser browser("WebBrowser1");
  SetParent(browser, window);
  browser.Native().widget->resize(600, 500);
  window.Show();
  std::string pointed, opened;
  browser.onStatusText = [&](const std::string& link) { pointed = link; };
  const LocalPageRules before = std::exchange(
      LocalPages(), {[](const std::string&, const std::string&) {}, [](const PageWish&) { return false; },
                     [&](const std::string&, const std::string& url, bool isClick, const std::function<void()>&) {
                       opened = url + (isClick ? " by the user" : " by a script");
                       return url.starts_with("mailto:");
                     }});
  browser.Navigate(file);
  Settle();

  QWidget* surface = nullptr;
  for (QWidget* each : browser.Native().widget->findChildren<QWidget*>()) {
    if (each->inherits("QQuickWidget")) surface = each;
  }
  ASSERT_TRUE(surface);
  surface->setFocus();
  const auto await = [](std::string& text) {
    QElapsedTimer timer;
    for (timer.start(); text.empty() && timer.elapsed() < 10'000;) ProcessEvents();
    return std::exchange(text, "");
  };
  const auto point = [&](QEvent::Type type, int y, Qt::MouseButton button = Qt::LeftButton) {
    const QPointF place(20, y);
    QMouseEvent event(type, place, surface->mapToGlobal(place), type == QEvent::MouseMove ? Qt::NoButton : button,
                      type == QEvent::MouseButtonPress ? button : Qt::NoButton, Qt::NoModifier);
    QApplication::sendEvent(surface, &event);
  };
  const auto click = [&](int y) {
    point(QEvent::MouseMove, y);
    await(pointed);
    point(QEvent::MouseButtonPress, y);
    point(QEvent::MouseButtonRelease, y);
    return await(opened);
  };
  const auto type = [&](int key, const QString& text) {
    for (const QEvent::Type each : {QEvent::KeyPress, QEvent::KeyRelease}) {
      QKeyEvent event(each, key, Qt::NoModifier, text);
      QApplication::sendEvent(surface, &event);
    }
  };
  EXPECT_EQ(click(50), "http://127.0.0.1:9/;%3B?a=1&b=2 by the user");
  EXPECT_EQ(click(150), "http://127.0.0.1:9/ by the user");
  point(QEvent::MouseMove, 450);
  type(Qt::Key_Tab, "\t");
  EXPECT_EQ(await(pointed), "ftp://a.example/x");
  type(Qt::Key_Return, "\r");
  EXPECT_EQ(await(opened), "ftp://a.example/x by the user");
  type(Qt::Key_X, "x");
  EXPECT_EQ(await(opened), "http://127.0.0.1:9/ by a script");
  EXPECT_EQ(click(250), "http://127.0.0.1:9/;;?a=1&b=2 by a script");
  Started().list.clear();
  click(350);
  for (int i = 0; i < 100 && Started().list.empty(); ++i) ProcessEvents();
  EXPECT_EQ(Started().list.at(0).at(0), "mailto:a@h.example?subject=b") << "no file";
  Started().list.clear();
  LocalPages() = before;
  Script().on = true;  // answers no
  EXPECT_TRUE(LocalPages().mayOpen(file, "mailto:a@h.example", true, {}));
  EXPECT_FALSE(LocalPages().mayOpen(file, "vnc://h.example/", true, {})) << "whoever clicks, a program may do harm";
}
