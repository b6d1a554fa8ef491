#include <gtest/gtest.h>
#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>

#include "own_screen.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "platform/window.h"

namespace {

template <class Reply>
std::unique_ptr<Reply, decltype(&std::free)> Owned(Reply* reply) {
  return {reply, std::free};
}

// What a desktop has for this: it takes over what an ending program offers. Gives the text.
std::string TakeOver(const std::string& readyFile) {
  xcb_connection_t* display = xcb_connect(nullptr, nullptr);
  const xcb_screen_t* screen = xcb_setup_roots_iterator(xcb_get_setup(display)).data;
  const xcb_window_t window = xcb_generate_id(display);
  xcb_create_window(display, 0, window, screen->root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, screen->root_visual,
                    0, nullptr);
  const auto atom = [&](const std::string& name) {
    return Owned(xcb_intern_atom_reply(display, xcb_intern_atom(display, 0, name.size(), name.data()), nullptr))->atom;
  };
  const xcb_atom_t clipboard = atom("CLIPBOARD"), text = atom("UTF8_STRING"), taken = atom("TAKEN");
  xcb_set_selection_owner(display, window, atom("CLIPBOARD_MANAGER"), XCB_CURRENT_TIME);
  xcb_flush(display);
  WriteFile(readyFile, "");
  xcb_selection_notify_event_t answer{.response_type = XCB_SELECTION_NOTIFY};
  while (const auto event = Owned(xcb_wait_for_event(display))) {
    const int type = event->response_type & 0x7F;
    if (type == XCB_SELECTION_REQUEST) {
      const auto& request = *reinterpret_cast<xcb_selection_request_event_t*>(event.get());
      EXPECT_EQ(request.target, atom("SAVE_TARGETS"));
      answer.requestor = request.requestor;
      answer.selection = request.selection;
      answer.target = request.target;
      answer.property = request.property;
      xcb_convert_selection(display, window, clipboard, text, taken, XCB_CURRENT_TIME);
    } else if (type == XCB_SELECTION_NOTIFY) {
      const auto value =
          Owned(xcb_get_property_reply(display, xcb_get_property(display, 1, window, taken, text, 0, 1000), nullptr));
      const std::string got(static_cast<char*>(xcb_get_property_value(value.get())),
                            static_cast<size_t>(xcb_get_property_value_length(value.get())));
      xcb_send_event(display, 0, answer.requestor, 0, reinterpret_cast<char*>(&answer));
      xcb_flush(display);
      xcb_disconnect(display);
      return got;
    }
    xcb_flush(display);
  }
  return "the screen went away";
}

}  // namespace

// On a screen of its own, by two processes: one copies and ends, the other is the clipboard manager.
TEST(Clipboard, OutlivesTheProgram) {
  constexpr const char* kText = "\tcut rows ()\n";
  const char* role = std::getenv("QZ_CLIPBOARD");
  if (role && *role == '/') {
    EXPECT_EQ(TakeOver(role), kText);
  } else if (role) {
    SetClipboardText(kText);
    HandClipboardOver();
  } else {
    if (!FindProgram("Xvfb")) GTEST_SKIP() << "Xvfb is not installed";
    constexpr const char* kScript = R"(mkfifo "$1"
Xvfb -displayfd 3 -noreset -screen 0 400x300x24 3> "$1" &
screen=$!
read -r number < "$1" || exit 9
as() { timeout 60 env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX DISPLAY=:$number QT_QPA_PLATFORM=xcb QZ_CLIPBOARD="$1" "$2" --gtest_filter=Clipboard.OutlivesTheProgram; }
as "$1.ready" "$2" &
manager=$!
until [ -e "$1.ready" ]; do kill -0 $manager || exit 8; sleep 0.05; done
as copies "$2"
wait $manager
status=$?
kill $screen
exit $status)";
    const ProcessResult run =
        RunProcess({{"sh", "-c", kScript, "sh", TemporaryFolder() + "/clipboard", ProgramPath()}});
    EXPECT_EQ(run.status, 0) << run.output << run.errors;
  }
}

// What the middle button pastes is known to be the user's own, when a field or a text here shows it. On a screen of its
// own, as only some have that. Only a text with that sign can name a row that wants anything.
TEST(Selection, IsKnownByWhatShowsIt) {
  if (!FindProgram("Xvfb")) GTEST_SKIP() << "Xvfb is not installed";
  if (HasRunOnOwnScreen("Selection.IsKnownByWhatShowsIt")) return;
  Window window("Viewer", "fields");
  TextBox box("Edit1");
  SetParent(box, window);
  box.SetBounds({0, 0, 200, 30});
  window.Show();
  TellOriginsOfSelection([](const Control& control) { return TextOrigins{{control.Name()}}; });
  box.SetText("_mine");
  box.Focus();
  for (int i = 0; i < 500 && !SelectionOrigins(); ++i) {  // until the screen has turned to the window
    PressKey("Home");
    PressKey("Shift+End");
    ProcessEvents();
  }
  EXPECT_EQ(SelectionText(), "_mine");
  EXPECT_EQ(SelectionOrigins(), TextOrigins{{"Edit1"}});
}
