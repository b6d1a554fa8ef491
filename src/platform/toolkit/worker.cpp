#include "platform/worker.h"

#include <QEventLoop>
#include <QLabel>
#include <QPushButton>
#include <QTimer>
#include <QVBoxLayout>
#include <condition_variable>
#include <deque>
#include <list>
#include <mutex>
#include <thread>

#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/toolkit/native.h"
#include "platform/window.h"

namespace {

struct Request {
  const std::function<void()>* function;
  bool done = false;
};

// What workers ask of the main thread.
struct Requests {
  std::mutex mutex;
  std::condition_variable answered;
  std::deque<Request*> waiting;
  bool closing = false;
};
Requests& Waiting() {
  static auto& requests = *new Requests;
  return requests;
}

thread_local WorkerRun* currentRun = nullptr;
std::atomic<int> postsWaiting = 0;

void AnswerRequests() {
  Requests& requests = Waiting();
  std::unique_lock lock(requests.mutex);
  while (!requests.waiting.empty()) {
    Request* request = requests.waiting.front();
    requests.waiting.pop_front();
    lock.unlock();
    (*request->function)();
    lock.lock();
    request->done = true;
    requests.answered.notify_all();
  }
}

struct Background {
  std::unique_ptr<WorkerRun> run = std::make_unique<WorkerRun>();
  std::atomic<bool> ended = false;
  std::thread thread;
};
std::list<Background>& BackgroundRuns() {
  static auto& runs = *new std::list<Background>;
  return runs;
}

// Its button and its close button ask the work to stop. Escape doesn't: it is pressed too easily.
class AbortBox : public QWidget {
 public:
  AbortBox(std::string_view what, bool comesUnasked) : QWidget(MainWidget(), Qt::Dialog) {
    setWindowModality(Qt::ApplicationModal);
    setMinimumWidth(215);  // room for its title
    setWindowTitle("Abort");
    auto* layout = new QVBoxLayout(this);
    auto* name = new QLabel;
    name->setText(name->fontMetrics().elidedText(ToQt(what), Qt::ElideMiddle, 400));
    auto* button = new QPushButton("&Abort");
    button->setAutoDefault(true);  // Enter presses it
    layout->addWidget(name);
    layout->addWidget(new QLabel(DrawnWords(Say("Abort ﾎﾞﾀﾝを押すと処理を中断します", "Press Abort to abort"))));
    layout->addWidget(button);
    if (comesUnasked) {  // while somebody types: a blank between two words must not press the button
      setFocusPolicy(Qt::StrongFocus);
      setFocus();
    } else {
      button->setFocus();
    }
    connect(button, &QPushButton::clicked, [this] { onAbort(); });
  }
  std::function<void()> onAbort;

 protected:
  void closeEvent(QCloseEvent*) override { onAbort(); }
};

// Only an answer that says so: the work of a scenario without one goes on.
bool AbortedByScript() {
  DialogScript& script = Script();
  if (script.answers.empty() || (script.answers.front() != "cancel" && script.answers.front() != "abort")) return false;
  script.answers.pop_front();
  script.log.push_back("Press Abort to abort => abort");
  return true;
}

void JoinEnded() {
  std::erase_if(BackgroundRuns(), [](Background& background) {
    if (!background.ended) return false;
    background.thread.join();
    return true;
  });
}

}  // namespace

bool ui::CallFromWorker(const std::function<void()>& function) {
  Requests& requests = Waiting();
  Request request{&function};
  std::unique_lock lock(requests.mutex);
  if (requests.closing || (currentRun && !currentRun->Go())) return false;
  requests.waiting.push_back(&request);
  QMetaObject::invokeMethod(qApp, AnswerRequests, Qt::QueuedConnection);
  requests.answered.wait(lock, [&] {
    if (request.done) return true;
    // Only a request that the main thread hasn't begun can be taken back.
    return requests.closing && std::erase(requests.waiting, &request) > 0;
  });
  return request.done;
}

void ui::Post(std::function<void()> function) {
  StartToolkit();
  ++postsWaiting;
  QMetaObject::invokeMethod(
      qApp,
      [function = std::move(function)] {
        --postsWaiting;
        function();
      },
      Qt::QueuedConnection);
}

bool WorkerRun::WithAbortBox(std::string_view what, const std::function<void(WorkerRun&)>& work, int patience) {
  StartToolkit();
  WorkerRun run;
  QEventLoop loop;
  bool ended = false;
  std::exception_ptr failure;
  std::thread worker([&] {
    currentRun = &run;
    try {
      work(run);
    } catch (...) {
      failure = std::current_exception();
    }
    QMetaObject::invokeMethod(
        &loop,
        [&] {
          ended = true;
          loop.quit();
        },
        Qt::QueuedConnection);
  });

  QTimer::singleShot(patience, &loop, &QEventLoop::quit);
  loop.exec(QEventLoop::ExcludeUserInputEvents);
  if (!ended && !Script().on) {
    AbortBox box(what, patience > 0);
    box.onAbort = [&] { loop.quit(); };
    box.show();
    loop.exec();
  }
  if (!ended && (!Script().on || AbortedByScript())) run.Stop();
  while (!ended) loop.exec(QEventLoop::ExcludeUserInputEvents);  // the work ends at its next step
  worker.join();
  if (failure) std::rethrow_exception(failure);
  return run.Go();
}

void WorkerRun::InBackground(std::function<void(WorkerRun&)> work) {
  StartToolkit();
  JoinEnded();
  Background& background = BackgroundRuns().emplace_back();
  background.thread = std::thread([&background, work = std::move(work)] {
    currentRun = background.run.get();
    work(*background.run);
    background.ended = true;
  });
}

bool WorkerRun::AllIdle() {
  JoinEnded();
  return BackgroundRuns().empty() && postsWaiting == 0 && PagesLoading() == 0;
}

void WorkerRun::StopAll() {
  Requests& requests = Waiting();
  {
    const std::lock_guard lock(requests.mutex);
    requests.closing = true;
  }
  requests.answered.notify_all();
  for (Background& background : BackgroundRuns()) background.run->Stop();
  for (Background& background : BackgroundRuns()) background.thread.join();
  BackgroundRuns().clear();
  const std::lock_guard lock(requests.mutex);
  requests.closing = false;
}
