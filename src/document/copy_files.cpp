// An outline as a list of files to be copied or renamed: each text names a file, its head what it becomes.
#include "base/letter_case.h"
#include "base/paths.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "outline/panel_text.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/option.h"

namespace {

void CopyFilesNamedByNodes(Command& command) {
  const std::string folder(FolderOf(MainDocument().fileName));
  std::string failed;
  int copied = 0;
  for (const Node* node = MainDocument().tree.At(1); node; node = node->Next()) {
    const std::string from = GetNodeBodyText(node), to = GetNodeHeadText(node);
    if (from.empty() || to.empty()) continue;
    const std::string source = ResolveFile(folder, from), target = ResolveFile(folder, to);
    if (!FileExists(source) || RealPath(source) == RealPath(target) || (FileExists(target) && !option::DoOverWrite))
      continue;
    const Document& document = MainDocument();
    const bool mayTake = command.variant == "rename" ? MayWrite(document, source) : MayRead(document, source);
    if (!mayTake || !MayWrite(document, target) || (IsLink(target) && !ConfirmOverwrite(target))) continue;
    const bool wasGenerated = IsGenerated(source);  // else it is somebody's work under the other name, too
    const std::string error = CopyFile(source, target);
    copied += error.empty();
    if (wasGenerated && error.empty()) NoteCopied(document, source, target);
    if (!wasGenerated && error.empty()) NoteFile(target, ReadFile(target).value_or(""));
    if (!error.empty()) failed += "\n" + target + ": " + error;
    if (!error.empty() || command.variant != "rename") continue;
    // Many disks know no capitals: there both names may be those of one file.
    const bool isOne = LowerLetters(source) == LowerLetters(target);
    if (!(isOne ? RenameFile(source, target) : DeleteFile(source))) failed += "\n" + source;
  }
  const bool renames = command.variant == "rename";
  ShowStatus(std::to_string(copied) +
             Say(renames ? " ﾌｧｲﾙの名前を変更しました" : " ﾌｧｲﾙを複製しました", renames ? " renamed" : " copied"));
  if (failed.empty()) return;
  ShowText(ResultPanel(), Say("書き込めません:", "Not written:") + failed);
  ActivatePage(ResultPanel().name);
}
const CommandEntry copyFilesNamedByNodes{"CopyFilesNamedByNodes", CopyFilesNamedByNodes};

}  // namespace
