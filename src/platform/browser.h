// A pane that shows pages. The engine is loaded when the first page is asked for.
#pragma once

#include "platform/control.h"

enum class PageFile;

// What a page on the disk names.
struct PageWish {
  std::string page, target;  // a file, or an address on the web
  PageFile kind;
  // Does the address stand in this file? Other ones can tell what the scripts of the page have read.
  std::function<bool(const std::string& file)> isWrittenIn;
  std::function<void()> again;  // loads the page anew, after a yes
};

// What the program knows of pages that may be a stranger's. When the user has to be asked, the answer is no for now.
struct LocalPageRules {
  std::function<void(const std::string& page, const std::string& from)> enter;  // is about to be shown; by which one
  std::function<bool(const PageWish& wish)> mayLoad;
  // May one on the disk lead to this address on the web, which can carry what it has read, and tells that it was opened
  // unless the user clicked a link that was always there? May any, named by its address, start the program that the
  // desktop has for this one? "open" follows a yes.
  std::function<bool(const std::string& page, const std::string& url, bool isClick, const std::function<void()>& open)>
      mayOpen;
};
inline LocalPageRules& LocalPages() {
  static LocalPageRules rules;
  return rules;
}

class Browser : public Control {
 public:
  explicit Browser(std::string name);
  ~Browser() override;
  void Navigate(std::string_view url);  // an address, a file with or without an anchor, a script
  void Reload();
  void Stop();
  bool Step(int pages);  // through the history, back when negative; false: it ended before
  bool TakeAct();        // has the user wanted a page or done something there, since this was asked?
  std::string Url() const;
  std::string Title() const;
  void ReadSource(std::function<void(const std::string& source)> function);  // of the page as scripts have made it
  void ScrollBy(int x, int y);
  void Print();

  std::function<bool(const std::string& url)> onBeforeNavigate;  // false refuses
  std::function<void()> onCompleted;
  std::function<void(int percent)> onProgress;
  std::function<void(const std::string& text)> onStatusText;  // the link under the mouse
  std::function<bool(const std::string& url)> onNewWindow;    // true: no window of its own opens
  // What the engine can't show: where it is to go, and what follows then; or it is on this disk already.
  struct Fetched {
    std::string file;  // empty: nobody wants it
    std::function<void(bool isComplete)> done;
  };
  std::function<Fetched(const std::string& name, const std::string& type, bool byUser)> onFetch;
  std::function<void(const std::string& file, const std::string& type)> onFile;

 private:
  void End();
  struct Impl;
  Impl* impl_;
};
