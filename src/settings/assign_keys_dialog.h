// What the key dialog knows, apart from its controls. A command that was clicked gets the key with the next step.
#pragma once

#include "settings/key_assignment.h"

class KeyDialogModel {
 public:
  void Open();  // as it was left, with nothing pending

  void ChooseKind(bool ctrl, bool alt);
  void ChooseKey(int key);
  void ChooseScope(KeyScope scope);
  void ChooseCommand(int row);
  void RestoreDefaults();
  void Close(bool accepted);

  bool Ctrl() const { return ctrl_; }
  bool Alt() const { return alt_; }
  KeyBinding Key() const;
  KeyScope Scope() const { return scope_; }
  int CommandChosen() const { return command_; }
  std::vector<std::string> ShownKeys() const;

 private:
  void Commit();
  void ShowCommandOfKey();  // in another scope when this one has none

  bool ctrl_ = true;
  bool alt_ = false;
  int key_ = 1;
  KeyScope scope_ = KeyScope::Tree;
  int command_ = 0;
  bool pending_ = false;
  bool changed_ = false;
  std::vector<std::vector<KeyCommand>> before_;
};
