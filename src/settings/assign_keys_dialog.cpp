#include "settings/assign_keys_dialog.h"

#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "platform/spoken.h"
#include "settings/command.h"

namespace {

constexpr KeyScope kScopes[] = {KeyScope::Common, KeyScope::Tree, KeyScope::Text};

class KeyDialog {
 public:
  explicit KeyDialog(KeyDialogModel& model) : model_(model) {
    Control* const controls[] = {&keys_, &commands_, &ctrl_, &alt_,    &tree_,
                                 &text_, &common_,   &ok_,   &cancel_, &defaults_};
    constexpr Rect kPlaces[] = {{12, 12, 130, 298},  {154, 12, 300, 376}, {12, 322, 130, 26},  {12, 354, 130, 26},
                                {468, 290, 110, 26}, {468, 322, 110, 26}, {468, 354, 110, 26}, {468, 12, 110, 30},
                                {468, 50, 110, 30},  {468, 120, 110, 30}};
    for (size_t i = 0; i < std::size(controls); ++i) {
      SetParent(*controls[i], dialog_.Body());
      controls[i]->SetBounds(kPlaces[i]);
    }
    SetSpokenName(keys_, Say("ｷｰ", "Key"));
    SetSpokenName(commands_, Say("ｺﾏﾝﾄﾞ", "Command"));
    keys_.onClick = [this] { Do([this] { model_.ChooseKey(keys_.Chosen() + 1); }); };
    commands_.onClick = [this] { Do([this] { model_.ChooseCommand(commands_.Chosen()); }); };
    ctrl_.onClick = alt_.onClick = [this] { Do([this] { model_.ChooseKind(ctrl_.Checked(), alt_.Checked()); }); };
    common_.onClick = [this] { Do([this] { model_.ChooseScope(KeyScope::Common); }); };
    tree_.onClick = [this] { Do([this] { model_.ChooseScope(KeyScope::Tree); }); };
    text_.onClick = [this] { Do([this] { model_.ChooseScope(KeyScope::Text); }); };
    ok_.onClick = [this] { dialog_.Close(Answer::Ok); };
    cancel_.onClick = [this] { dialog_.Close(Answer::Cancel); };
    defaults_.onClick = [this] {
      Do([this] { model_.RestoreDefaults(); });
      ok_.Focus();
    };
    dialog_.onShow = [this] { ok_.Focus(); };
  }

  void Run() {
    model_.Open();
    Show();
    model_.Close(dialog_.Run() == Answer::Ok);
  }

 private:
  // Showing the state sets the controls, which must not count as clicks.
  template <class Action>
  void Do(Action action) {
    if (showing_) return;
    action();
    Show();
  }

  void Show() {
    showing_ = true;
    ctrl_.SetChecked(model_.Ctrl());
    alt_.SetChecked(model_.Alt());
    if (const auto names = model_.ShownKeys(); names != keys_.Items()) keys_.SetItems(names);
    keys_.Choose(model_.Key().key - 1);
    CheckBox* const scopes[] = {&common_, &tree_, &text_};
    for (size_t i = 0; i < std::size(kScopes); ++i) {
      if (model_.Scope() == kScopes[i]) scopes[i]->SetChecked(true);
    }
    std::vector<std::string> names;
    for (const KeyCommand& each : KeyCommands(model_.Scope())) names.push_back(Say(each.japanese, each.english));
    if (names != commands_.Items()) commands_.SetItems(names);
    commands_.Choose(model_.CommandChosen());
    showing_ = false;
  }

  KeyDialogModel& model_;
  bool showing_ = false;
  Dialog dialog_{"AssignKeysDialog", Say("ｷｰ設定", "Set keys"), 590, 400};
  Button ok_{"OkButton", "&OK"};
  Button cancel_{"CancelButton", Say("ｷｬﾝｾﾙ(&C)", "&Cancel")};
  Button defaults_{"Default", Say("初期設定(&D)", "&default")};
  CheckBox ctrl_{"CtrlCheckBox", "Ctrl"};
  CheckBox alt_{"AltCheckBox", "Alt"};
  ListBox keys_{"KeyListBox"};
  CheckBox tree_{"TreeRadioButton", Say("ﾂﾘｰ", "tree"), true};
  CheckBox text_{"TextRadioButton", Say("ﾃｷｽﾄ", "text"), true};
  CheckBox common_{"CommonRadioButton", Say("共通", "common"), true};
  ListBox commands_{"MenuListBox"};
};

void ShowAssignKeysDialog(Command&) {
  static KeyDialogModel model;
  KeyDialog(model).Run();
}
const CommandEntry showAssignKeysDialog{"ShowAssignKeysDialog", ShowAssignKeysDialog};

}  // namespace

void KeyDialogModel::Open() {
  pending_ = changed_ = false;
  before_.clear();
  for (const KeyScope scope : kScopes) before_.push_back(KeyCommands(scope));
  command_ = CommandRow(scope_, Key());
}

KeyBinding KeyDialogModel::Key() const {
  return {!ctrl_ ? KeyKind::Plain : alt_ ? KeyKind::CtrlAlt : KeyKind::Ctrl, key_};
}

std::vector<std::string> KeyDialogModel::ShownKeys() const {
  if (alt_ && !ctrl_) return {};  // Alt alone opens menus
  std::vector<std::string> names = KeyNames(Key().kind);
  names.erase(names.begin());
  return names;
}

void KeyDialogModel::ChooseKind(bool ctrl, bool alt) {
  Commit();
  ctrl_ = ctrl;
  alt_ = alt;
  key_ = ShownKeys().empty() ? 0 : 1;
  ShowCommandOfKey();
}

void KeyDialogModel::ChooseKey(int key) {
  Commit();
  key_ = key;
  ShowCommandOfKey();
}

void KeyDialogModel::ChooseScope(KeyScope scope) {
  Commit();
  scope_ = scope;
  command_ = CommandRow(scope_, Key());
}

void KeyDialogModel::ChooseCommand(int row) {
  if (row < 0) return;
  command_ = row;
  pending_ = true;
}

void KeyDialogModel::RestoreDefaults() {
  pending_ = false;
  ResetKeyAssignmentsToDefaults();
  ApplyKeyAssignments();
  ShowCommandOfKey();
}

void KeyDialogModel::Close(bool accepted) {
  if (accepted) {
    Commit();
  } else if (changed_) {
    for (size_t i = 0; i < before_.size(); ++i) KeyCommands(kScopes[i]) = before_[i];
    ApplyKeyAssignments();
  }
}

void KeyDialogModel::Commit() {
  if (!pending_) return;
  pending_ = false;
  changed_ = true;
  AssignKey(scope_, command_, Key());
  ApplyKeyAssignments();
}

void KeyDialogModel::ShowCommandOfKey() {
  const KeyScope own = scope_;
  command_ = CommandRow(own, Key());
  for (const KeyScope other : kScopes) {
    if (command_) return;
    if (other == own) continue;
    if (const int row = CommandRow(other, Key())) {
      scope_ = other;
      command_ = row;
    }
  }
}
