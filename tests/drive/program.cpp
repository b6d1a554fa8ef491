#include "program.h"

#include <filesystem>

#include "base/text.h"
#include "line.h"
#include "outline/panes.h"
#include "platform/files.h"
#include "platform/memo.h"
#include "platform/simple_controls.h"
#include "platform/tree_view.h"

namespace {

Document* lastTree = nullptr;

// Calls the function with whatever holds the control's text: itself, or the title editor of a tree.
template <class Function>
auto WithText(Control& control, Function function) {
  if (auto* memo = dynamic_cast<Memo*>(&control)) {
    return function(memo->Text(), memo->SelectionStart(), memo->SelectionLength(),
                    [=](size_t start, size_t length) { memo->Select(start, length); });
  }
  if (auto* box = dynamic_cast<TextBox*>(&control)) {
    return function(box->Text(), box->SelectionStart(), box->SelectionLength(),
                    [=](size_t start, size_t length) { box->Select(start, length); });
  }
  if (auto* combo = dynamic_cast<ComboBox*>(&control)) {
    return function(combo->Text(), combo->SelectionStart(), combo->SelectionLength(),
                    [=](size_t start, size_t length) { combo->Select(start, length); });
  }
  if (auto* view = dynamic_cast<TreeView*>(&control); view && view->IsEditing()) {
    return function(view->EditText(), view->EditSelectionStart(), view->EditSelectionLength(),
                    [=](size_t start, size_t length) { view->SelectEditText(start, length); });
  }
  throw ScenarioError("\"" + control.Name() + "\" holds no text with a caret");
}

}  // namespace

Control& Component(const std::string& name) {
  Control* control = FindControl(name);
  if (!control) throw ScenarioError("there is no component \"" + name + "\"");
  return *control;
}

void NoteFocus() {
  for (Document& document : Documents) {
    if (PaneOf(document).view && (PaneOf(document).view->HasFocus() || PaneOf(document).view->IsEditing()))
      lastTree = &document;
  }
}

Document& LastTree() {
  NoteFocus();
  return lastTree ? *lastTree : MainDocument();
}

CharRange SelectionIn(Control& control) {
  return WithText(control, [](const std::string& text, size_t start, size_t length, auto) {
    return CharRange{CountChars(std::string_view(text).substr(0, start)),
                     CountChars(std::string_view(text).substr(start, length))};
  });
}

void SelectInFocus(CharRange range) {
  Control* control = FocusedControl();
  for (Document& document : Documents) {
    if (PaneOf(document).view && PaneOf(document).view->IsEditing()) control = PaneOf(document).view;
  }
  if (!control) throw ScenarioError("nothing has the focus");
  WithText(*control, [&](const std::string& text, size_t, size_t, auto select) {
    const size_t start = CharToByte(text, range.start);
    select(start, CharToByte(std::string_view(text).substr(start), range.length));
  });
}

const std::string& WorkFolder() {
  static const std::string folder = std::filesystem::current_path().string();
  return folder;
}

std::string WithRealFolder(const std::string& name) {
  if (name == "SETTINGS" || name.starts_with("SETTINGS/")) return SettingsFolder() + name.substr(8);
  if (name == "TEMPLATES" || name.starts_with("TEMPLATES/")) return TemplatesFolder() + name.substr(9);
  if (name.starts_with("HOME/")) return HomeFolder() + name.substr(4);
  if (name.starts_with("TEMPORARY/")) return TemporaryFolder() + name.substr(9);
  return name;
}

std::string RealName(const std::string& name) {
  std::string real = WithRealFolder(name);
  if (real.size() > 1 && real.ends_with('/')) real.pop_back();
  return real.starts_with('/') ? real : WorkFolder() + "/" + real;
}

std::string ShownName(const std::string& text) {
  std::string shown = ReplaceAll(text, SettingsFolder() + "/", "SETTINGS/");
  shown = ReplaceAll(shown, TemplatesFolder() + "/", "TEMPLATES/");
  shown = ReplaceAll(shown, HomeFolder() + "/", "HOME/");
  shown = ReplaceAll(shown, WorkFolder() + "/", "");
  return ReplaceAll(shown, TemporaryFolder() + "/", "TEMPORARY/");  // that of the driver holds all the others
}
