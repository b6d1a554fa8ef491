// What a browser pane needs of the engine, which is delay-loaded (delay_loading.h): that takes longer than the rest of
// the start. Nothing but this passes between them.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class QNetworkCookie;
class QString;
class QUrl;
class QWidget;

enum class PageFile { Script, Sheet, Frame, Picture, Data };  // what a page wants beside its text

// Where to put a file that the engine can't show, and whom to tell when it is there or failed to come.
struct FetchPlan {
  std::string file;  // empty: nobody wants it
  std::function<void(bool isComplete)> done;
};

// Where a copy of the page for printers goes: into a file, or to the program that takes it.
struct PrintPlan {
  std::string file;
  std::vector<std::string> program;
};

struct Login {
  std::string name, password;
};

// What happens to a page.
class PageOwner {
 public:
  virtual bool Allows(const QUrl& url) = 0;
  virtual void Started() = 0;
  virtual void Moved(const QUrl& url) = 0;
  virtual void Progressed(int percent) = 0;
  virtual void Finished() = 0;
  virtual void Aborted() = 0;  // the user stopped it, or it is a file to be fetched
  virtual void Hovered(const QString& url) = 0;
  virtual bool OpensWindow(const QUrl& url) = 0;  // false: the page gets a window of its own
  virtual FetchPlan Fetches(const QString& name, const QString& type, bool byUser) = 0;
  virtual void MeetsFile(const QString& file, const QString& type) = 0;  // on this disk, which the engine can't show

  // Pages on the disk: one is about to be shown, by the user or another one; it wants something beside its text; it
  // leads to the web, or any page to a program of the desktop. The user may say yes to these later.
  virtual void EntersLocal(const QUrl& page, const QUrl& from) = 0;
  virtual bool MayLoad(const QUrl& page, const QUrl& url, PageFile kind, const std::function<void()>& again) = 0;
  virtual bool MayLead(const QUrl& page, const QUrl& url, bool isClick, const std::function<void()>& open) = 0;
  virtual void StartsProgram(const QUrl& url) = 0;  // the one that the desktop has for it

  // What scripts say to the user.
  virtual void Says(const QString& text) = 0;
  virtual bool Asks(const QString& text) = 0;
  virtual std::optional<QString> AsksFor(const QString& text, const QString& proposed) = 0;
  virtual bool MayGoOnTalking() = 0;
  virtual std::optional<Login> LogsIn(const QUrl& site, const QString& place) = 0;  // that the site asks for

  virtual void BeginsPrinting() = 0;
  virtual void Prints(const PrintPlan& plan, std::string_view copy) = 0;  // empty: the page couldn't be printed

  virtual void KeepCookie(const QNetworkCookie& cookie) = 0;
  virtual void DropCookie(const QNetworkCookie& cookie) = 0;

 protected:
  ~PageOwner() = default;
};

class PageView {
 public:
  virtual ~PageView() = default;  // its place takes it along, too
  virtual void Load(const QUrl& url) = 0;
  virtual void Reload() = 0;
  virtual void Stop() = 0;
  virtual int Step(int pages) = 0;  // through the history; how many it went
  virtual bool TakeAct() = 0;       // of the user, since this was asked: he wanted the page, or did something there
  virtual QUrl Url() const = 0;
  virtual QString Title() const = 0;
  virtual void Run(const QString& script) = 0;
  virtual void ReadSource(std::function<void(const QString& source)> function) = 0;
  virtual void Print(const std::optional<PrintPlan>& plan) = 0;  // without one the user is asked
};

using MakePageViewFunction = PageView*(QWidget* place, PageOwner& owner);
extern "C" MakePageViewFunction MakePageView;  // the module's one door
