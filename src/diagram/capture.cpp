// Pictures and colours from the screen: into a file, a new node or the selected one.
#include <algorithm>

#include "base/colour_names.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "diagram/playback.h"
#include "document/higher_folders.h"
#include "editing/edit.h"
#include "editing/image_nodes.h"
#include "editing/title_editor.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/screen.h"
#include "platform/toolkit.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/settings.h"

namespace {

enum class Result { File, Node, UpdatedNode, SameWidth, SameHeight, Colour, UpdatedColour };
enum class Where { Behind, Below, Before, AsKeysSay };
constexpr bool ReplacesPicture(Result result) {
  return result == Result::UpdatedNode || result == Result::SameWidth || result == Result::SameHeight;
}
struct CaptureRow {
  std::string_view variant;
  Result result;
  bool pauses = false;
  Where where = Where::Behind;
};
constexpr CaptureRow kCaptures[] = {
    {"pause-file", Result::File, true},
    {"front-file", Result::File, true},  // of the window in front, whatever the option says
    {"node", Result::Node},
    {"pause-node", Result::Node, true},
    {"pause-child", Result::Node, true, Where::Below},
    {"pause-before", Result::Node, true, Where::Before},
    {"pane", Result::Node, false, Where::AsKeysSay},  // of the picture that is shown already
    {"update", Result::UpdatedNode},
    {"pause-update", Result::UpdatedNode, true},
    {"same-width", Result::SameWidth},
    {"same-height", Result::SameHeight},
    {"colour", Result::Colour},
    {"pause-colour", Result::Colour, true, Where::AsKeysSay},
    {"colour-update", Result::UpdatedColour},
    {"pause-colour-update", Result::UpdatedColour, true},
};

struct Captured {
  std::string file;
  int width = 0, height = 0;
};

// Nothing when the user changes his mind, or the desktop refuses.
std::optional<Captured> Capture(const CaptureRow& row) {
  const bool isColour = row.result == Result::Colour || row.result == Result::UpdatedColour;
  const bool isFront = row.variant == "front-file" || (option::PopCaptureActiveWindow && row.result != Result::File);
  if (isFront || row.pauses || (isColour ? option::PauseBeforePickColor : option::PauseBeforeCaptureArea)) {
    constexpr int kUsualPause = 3;
    if (!WaitSeconds(ToNumber(Settings.pause).value_or(kUsualPause))) return std::nullopt;
    if (option::PlaySoundOnCapture) PlayClickSound();
  }
  const std::string file = TemporaryFile("screen", ".png");
  const ScreenCapture capture = isFront && !isColour ? CaptureFrontWindow(file) : CaptureDraggedArea(file);
  if (capture.outcome == ScreenCapture::Refused) {
    ShowMessageLang("ﾃﾞｽｸﾄｯﾌﾟから画像を取得できませんでした", "The desktop gives no picture of the screen");
  }
  if (capture.outcome != ScreenCapture::Taken) return std::nullopt;
  // A click without a drag is no picture to put in the place of another.
  if (ReplacesPicture(row.result) && (capture.width == 0 || capture.height == 0)) return std::nullopt;
  Higher().showInPage("ChartPanel", file);
  if (capture.width == 0 || capture.height == 0) return Captured{file, capture.width, capture.height};
  const ImageSize pixels = GetImageFileSize(file).value_or(ImageSize{});
  return Captured{file, pixels.width, pixels.height};
}

// The file that the picture was saved to; empty when it wasn't.
std::string SaveCapture(const Captured& picture) {
  FileDialog dialog{.title = Say("名前を付けて保存", "Save As"),
                    .folder = std::string(FolderOf(Settings.prevSavedImageFile)),
                    .name = std::to_string(NextMySeq()) + ".jpg",
                    .extension = ".jpg"};
  const auto chosen = AskSaveFile(dialog);
  const auto size = GetImageFileSize(picture.file);
  if (!chosen || chosen->empty() || !size) return {};
  const BusyCursor busy;
  if (!SavePicture(picture.file, *chosen, *size)) return {};
  NoteWritten(MainDocument(), *chosen);
  Settings.prevSavedImageFile = *chosen;
  AddRecentImageFile(*chosen, FileNameOf(*chosen));
  ImagePanelFileName() = *chosen;
  return *chosen;
}

std::string SizeAttributes(const Captured& picture) {
  return "width=\"" + std::to_string(picture.width) + "\" height=\"" + std::to_string(picture.height) + "\"";
}

Node* AddNode(Document& document, Where where, const Modifiers& keys, std::string_view title, std::string_view text) {
  Node* selected = document.tree.Selected();
  if (where == Where::AsKeysSay) {
    where = keys.ctrl && keys.shift ? Where::Before : keys.ctrl || keys.shift ? Where::Below : Where::Behind;
  }
  const Place place = !selected->Parent() || where == Where::Below ? Place::LastChild
                      : where == Where::Before                     ? Place::Before
                                                                   : Place::After;
  const TreeEdit edit(document, Reason::Inserting);
  Node* node = CreateNode(place, selected, title, text);
  document.tree.Select(node);
  return node;
}

void AddPictureNode(Document& document, const CaptureRow& row, const Modifiers& keys, const Captured& picture) {
  const std::string tail = ".jpg %% " + SizeAttributes(picture);
  Node* node = AddNode(document, row.where, keys, "_part ()", tail);
  AwaitPictureName(node, picture.file);
  EditTitle(document, node, DisplayedTitle(node).find(".jpg"));
}

// The row tells the size of what is saved.
void UpdatePictureNode(Node* node, const Captured& picture) {
  static const Regex size("width=\"[0-9]+\" height=\"[0-9]+\"");
  const NodeRef held = node;
  const bool hasName = GetNodeHeadText(node) != ".jpg";
  const std::string file = GetNodeFileInDocFolder(node);
  if (hasName && !SaveNodePicture(node, picture.file, file, {picture.width, picture.height})) return;
  if (hasName) ImagePanelFileName() = file;
  if (!held) return;
  SetNodeBodyWithPreview(node, DecodeLineBreaks(size.ReplaceAll(GetNodeBodyText(node), SizeAttributes(picture))));
  if (!hasName) AwaitPictureName(node, picture.file);
}

// "0.5 1 0", and dark grey for black, which nobody could see in a scene.
std::string VrmlColour(Colour colour) {
  if (colour == 0) return "0.3 0.3 0.3";
  std::string text;
  for (const int shift : {16, 8, 0}) {
    const int tenths = static_cast<int>(colour >> shift & 255) * 10 / 255;
    if (!text.empty()) text += ' ';
    text += tenths == 10 ? "1" : tenths == 0 ? "0" : "0." + std::to_string(tenths);
  }
  return text;
}

void UseColour(Document& document, const CaptureRow& row, const Modifiers& keys, Colour colour) {
  Node* selected = document.tree.Selected();
  const bool isVrml = IsVrmlLanguage(GetNodeLanguage(selected));
  const std::string text = isVrml ? "  " + VrmlColour(colour) : HtmlColour(colour);
  if (row.result == Result::UpdatedColour) return SetNodeHead(selected, text);
  EditTitle(document, AddNode(document, row.where, keys, isVrml ? "diffuseColor (out)" : "color (out)", text), 0);
}

void CaptureScreenCommand(Command& command) {
  const auto* row = std::ranges::find(kCaptures, command.variant, &CaptureRow::variant);
  Document& document = MainDocument();
  if (row == std::end(kCaptures) || (row->where == Where::Before && !document.tree.Selected()->Parent())) return;
  const Modifiers keys{.ctrl = command.ctrl, .shift = command.shift};
  if (row->variant == "pane") {
    const std::string file = ImagePanelFileName();
    if (const auto size = GetImageFileSize(file))
      AddPictureNode(document, *row, keys, {file, size->width, size->height});
    return;
  }
  const auto picture = Capture(*row);
  if (!picture) return;
  Node* selected = document.tree.Selected();  // the user can have changed it during the pause
  if (row->result == Result::File) SaveCapture(*picture);
  if (row->result == Result::Node) AddPictureNode(document, *row, keys, *picture);
  if (row->result == Result::UpdatedNode) UpdatePictureNode(selected, *picture);
  if (row->result == Result::SameWidth || row->result == Result::SameHeight) {
    const KeptSide side = row->result == Result::SameWidth ? KeptSide::Width : KeptSide::Height;
    const std::string file = SaveCapture(*picture);
    if (!file.empty()) UpdateImageNodeFromFile(document, document.tree.Selected(), file, side);
  }
  if (row->result == Result::Colour || row->result == Result::UpdatedColour) {
    if (const auto colour = FirstPixelOf(picture->file)) UseColour(document, *row, keys, *colour);
  }
}
const CommandEntry captureScreenCommand{"CaptureScreenCommand", CaptureScreenCommand};

void CopyShownPicture(Command&) { CopyPicture(ImagePanelFileName()); }
const CommandEntry copyShownPicture{"CopyShownPicture", CopyShownPicture};

void PasteShownPicture(Command&) {
  const std::string file = TemporaryFile("clipboard", ".png");
  if (!PastePicture(file)) return;
  Higher().showInPage("ChartPanel", file);
}
const CommandEntry pasteShownPicture{"PasteShownPicture", PasteShownPicture};

void ResetJpegSettings(Command&) {
  SwitchOption(option::PopUse24BitJPG, true);
  SwitchOption(option::PopUseProgressiveJPG, false);
  Settings.jpegQuality = "100";
}
const CommandEntry resetJpegSettings{"ResetJpegSettings", ResetJpegSettings};

}  // namespace
