#include "document/file_questions.h"

#include <algorithm>

#include "base/paths.h"
#include "outline/document.h"
#include "outline/part_lines.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/settings.h"

bool ConfirmChanged(const std::string& file) {
  return ConfirmLoss(file + " は他で変更されています 上書きしますか?",
                     file + " was changed by someone else. Overwrite it?");
}

bool ConfirmNoTree(const std::string& file) {
  const auto isIt = [path = RealPath(file)](const Document& open) { return RealPath(open.fileName) == path; };
  if (std::ranges::none_of(Documents, isIt)) return true;
  ShowMessageLang(file + " はツリーで開いています 選択しなおして下さい", file + " is open in a tree. Please re-select");
  return false;
}

bool ConfirmWritten(const std::string& file, const std::string& error) {
  if (!error.empty()) ShowMessageLang(file + " に書き込めませんでした", "Could not write " + file, "\n" + error);
  return error.empty();
}

std::string OutlineFilter() { return Say("ﾊﾟｰﾄﾌｧｲﾙ (*.pat)|*.pat", "part file (*.pat)|*.pat"); }

std::string GetPatFileFilter(bool allFirst) {
  const std::string outlines = OutlineFilter();
  const std::string all = Say("全てのﾌｧｲﾙ (*.*)|*.*", "all file (*.*)|*.*");
  const std::string languages = GetSourceLanguageFilter(PlugInUse::FiltersDialog, true);
  return allFirst ? all + "|" + outlines + languages : outlines + languages + "|" + all;
}

std::string SelectFolder() {
  const Modifiers keys = HeldKeys();
  const bool ofDocument = keys.ctrl || keys.shift;
  const auto folder = AskFolder(Say("ﾌｫﾙﾀﾞを選択", "Select folder"),
                                ofDocument ? FolderOf(MainDocument().fileName) : Settings.prevSelectedDirectory);
  if (!folder || folder->empty()) return {};
  return Settings.prevSelectedDirectory = *folder;
}
