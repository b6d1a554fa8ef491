#include <gtest/gtest.h>

#include "platform/files.h"
#include "platform/ini_file.h"
#include "settings/assign_keys_dialog.h"
#include "settings/key_assignment.h"

namespace {

struct KeysTest : testing::Test {
  std::string file = SettingsFolder() + "/QZKEY.INI";
  void SetUp() override {
    DeleteFile(file);
    ReadKeyAssignments();
  }
  void TearDown() override { SetUp(); }
  static std::string_view Tree(const char* key) { return CommandFor(KeyScope::Tree, key); }
  static std::string_view Text(const char* key) { return CommandFor(KeyScope::Text, key); }
  static std::string_view Common(const char* key) { return CommandFor(KeyScope::Common, key); }
};

}  // namespace

TEST_F(KeysTest, EveryCommandIsStored) {
  EXPECT_EQ(KeyCommands(KeyScope::Common).size(), 18u);
  EXPECT_EQ(KeyCommands(KeyScope::Tree).size(), 62u);
  EXPECT_EQ(KeyCommands(KeyScope::Text).size(), 43u);
  EXPECT_EQ(Tree("Ctrl+A"), "TAddTrunk");
  EXPECT_EQ(Text("Ctrl+A"), "EMoveToLeftEnd");
  WriteKeyAssignments();
  const IniFile stored(file);
  EXPECT_EQ(stored.Read("CCopyKT").value() + stored.Read("CCopy").value(), "2CtrlCKey");
  EXPECT_EQ(stored.Read("CExecLastFilter"), "CtrlAltNoneKey");
  EXPECT_EQ(stored.Read("TNodeTypeToClass"), "PF7Key");
  EXPECT_FALSE(stored.Read("CNone"));
}

TEST_F(KeysTest, WhatTheFileDoesNotKnowIsNoKey) {
  WriteFile(file, "[QZ]\r\nCCopyKT=7\r\nCCopy=CtrlCKey\r\nCPaste=ctrlvkey\r\nCCutKT=1\r\nCCut=PF4Key\r\n");
  ReadKeyAssignments();
  EXPECT_EQ(Common("Ctrl+C"), "");
  EXPECT_EQ(Common("Ctrl+V"), "");
  EXPECT_EQ(Common("F4"), "CCut");
  EXPECT_EQ(Common("Ctrl+D"), "");
  WriteKeyAssignments();
  EXPECT_EQ(IniFile(file).Read("CCopyKT"), "7");
}

TEST_F(KeysTest, ACommandTakesItsKeyWithTheNextStep) {
  KeyDialogModel dialog;
  dialog.Open();
  EXPECT_EQ(dialog.CommandChosen(), CommandRow(KeyScope::Tree, {KeyKind::Ctrl, 1}));
  dialog.ChooseKey(4);  // Ctrl+D is a common command's
  EXPECT_EQ(dialog.Scope(), KeyScope::Common);
  dialog.ChooseScope(KeyScope::Tree);
  dialog.ChooseKey(1);
  dialog.ChooseCommand(4);
  EXPECT_EQ(Tree("Ctrl+A"), "TAddTrunk");
  dialog.ChooseKey(2);
  EXPECT_EQ(Tree("Ctrl+A"), "TAddLeaf");
  EXPECT_EQ(Text("Ctrl+A"), "EMoveToLeftEnd");
  dialog.ChooseCommand(0);  // Ctrl+B to none
  dialog.Close(true);
  EXPECT_EQ(Tree("Ctrl+B"), "");
  WriteKeyAssignments();
  ReadKeyAssignments();
  EXPECT_EQ(Tree("Ctrl+A"), "TAddLeaf");
  EXPECT_EQ(Tree("Ctrl+B"), "");
  EXPECT_EQ(Text("Ctrl+B"), "EMoveBackward");
}

TEST_F(KeysTest, CancelBringsBackWhatWasThere) {
  KeyDialogModel dialog;
  dialog.Open();
  dialog.ChooseScope(KeyScope::Common);
  dialog.ChooseCommand(4);
  dialog.ChooseKind(false, false);
  EXPECT_EQ(Common("Ctrl+A"), "CCopy");
  EXPECT_EQ(Tree("Ctrl+A"), "");
  EXPECT_EQ(Text("Ctrl+A"), "");
  dialog.Close(false);
  EXPECT_EQ(Common("Ctrl+C"), "CCopy");
  EXPECT_EQ(Tree("Ctrl+A"), "TAddTrunk");

  dialog.Open();
  dialog.ChooseCommand(3);
  dialog.Close(false);
  EXPECT_EQ(Common("F1"), "COpenCompletionFile");
  dialog.ChooseKind(false, true);  // Alt alone is no key
  EXPECT_TRUE(dialog.ShownKeys().empty());
}
