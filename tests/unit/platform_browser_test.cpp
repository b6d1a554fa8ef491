#include "platform/browser.h"

#include <gtest/gtest.h>

#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/simple_controls.h"
#include "platform/window.h"
#include "platform/worker.h"

TEST(BrowserTest, ShowsPagesAndAsksBeforeItLeavesThem) {
  const std::string first = TemporaryFile("first", ".html"), second = TemporaryFile("second", ".html");
  ASSERT_EQ(WriteFile(first, "<meta charset=utf-8><title>一番</title>"), "");
  ASSERT_EQ(WriteFile(second, "<title>Second</title>"), "");
  Window window("Viewer", "");
  Browser browser("WebBrowser1");
  SetParent(browser, window);
  window.Show();
  const auto settle = [] {
    while (!WorkerRun::AllIdle()) ProcessEvents();
  };

  std::string events;
  browser.onBeforeNavigate = [&](const std::string& url) {
    events += "ask;";
    return !url.ends_with(".html") || url.find("second") == std::string::npos;
  };
  browser.onCompleted = [&] { events += "completed " + browser.Title() + ";"; };
  EXPECT_EQ(browser.Url(), "");

  browser.Navigate(first);
  settle();
  EXPECT_EQ(browser.Url(), "file://" + first);
  EXPECT_EQ(std::exchange(events, ""), "ask;completed 一番;");

  browser.Navigate(second);
  settle();
  EXPECT_EQ(events, "ask;");
  EXPECT_EQ(browser.Title(), "一番");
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
  const auto settle = [] {
    while (!WorkerRun::AllIdle()) ProcessEvents();
  };
  browser.Navigate(first);
  settle();
  Script().on = true;
  Script().answers = {printed};
  browser.Print();
  browser.Stop();
  browser.Reload();
  browser.Navigate(second);
  settle();
  EXPECT_EQ(ReadFile(printed).value_or("").substr(0, 4), "%PDF");
  EXPECT_EQ(browser.Title(), "Second");
}
