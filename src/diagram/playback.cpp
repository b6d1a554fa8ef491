#include "diagram/playback.h"

#include <algorithm>

#include "base/at_start.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/higher_folders.h"
#include "outline/file_names.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/player.h"
#include "platform/toolkit.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"

namespace {

// What plays, and where the list goes on when it ends.
struct PlayList {
  NodeRef node;
  bool isMusic = false;
  bool goesOn = false;
  NodeRef shown;  // the one whose picture is there already
};
PlayList& Playing() {
  static PlayList list;
  return list;
}

std::string FileOf(const Document& document, const Node* node) {
  const std::string name = ResolvePathRelativeTo(document.fileName, GetNodeHeadText(node));
  return IsUrl(name) ? name : ResolveBeside(document, name);
}

void ShowPicture(const std::string& page, const std::string& file) {
  if (FileExists(file)) Higher().showInPage(page, file);
}

bool ShowPictureBefore(const Document& document, const Node* node) {
  if (!IsBmpOrJpegPartNode(node->PrevSibling()) || ActivePage() != "ChartPanel") return false;
  ShowPicture("ChartPanel", FileOf(document, node->PrevSibling()));
  return true;
}

// The first number in the name of "D:\Track05.cda": the track on the disc.
std::string TrackOf(const std::string& head) {
  const std::string_view name = FileNameOf(head);
  const size_t start = name.find_first_of("0123456789");
  if (!Contains(head, ":") || start == std::string_view::npos) return {};
  const std::string_view digits = name.substr(start, name.find_first_not_of("0123456789", start) - start);
  return "cdda://" +
         std::to_string(ToNumber(digits.substr(std::min(digits.find_first_not_of('0'), digits.size()))).value_or(0));
}

Timer& Pause();

void PlayNode(Document& document, Node* node);

// Selecting it plays it, but not in an outline that isn't trusted: there the list was begun by a command.
void GoTo(Node* next) {
  Document& document = DocumentOf(next);
  document.tree.Select(next);
  if (!IsTrusted(document)) PlayNode(document, next);
}

// From the end on at the start again.
Node* FindNextMediaNode(Node* node) {
  if (!node) return nullptr;
  for (Node* next = node;;) {
    next = next->Next() ? next->Next() : node->Owner().Root();
    if (next == node) return nullptr;
    if (IsMediaPartNode(next)) return next;
  }
}

// A picture is seen for a second before its sound begins.
void GoOn() {
  PlayList& list = Playing();
  if (!list.goesOn || !list.node || IsPlaying()) return;
  Tree& tree = list.node->Owner();
  Node* next = FindNextMediaNode(tree.Selected());
  if (!next) return;
  if (list.shown != next && ShowPictureBefore(DocumentOf(tree), next)) {
    list.shown = next;
    return Pause().SetEnabled(true);
  }
  GoTo(next);
}

// A second of silence between two of them.
Timer& Pause() {
  static Timer timer("PlayList", 1000, [] {
    Pause().SetEnabled(false);
    GoOn();
  });
  return timer;
}

void PlayMedia(const std::string& file) {
  static bool complained = false;
  Pause().SetEnabled(false);
  if (Play(Settings.mediaPlayer, file, [] { Pause().SetEnabled(true); }) || complained) return;
  complained = true;
  ShowMessageLang("再生用ﾌﾟﾛｸﾞﾗﾑがありません", "There is no program that plays this: install mpv, for example");
}

void PlayNode(Document& document, Node* node) {
  const std::string head = GetNodeHeadText(node);
  const bool isTrack = HasExtension(head, ".cda");
  const std::string file = isTrack ? TrackOf(head) : FileOf(document, node);
  ShowPictureBefore(document, node);
  if (file.empty() || (!isTrack && !FileExists(file))) return;
  if (option::PlayWaveWithSndPlaySound && HasExtension(file, ".wav")) {
    PlaySound(Settings.mediaPlayer, file);
    return;
  }
  Playing() = {node, HasExtension(head, ".mp3"), &document == &WorkDocument()};
  PlayMedia(file);
}

}  // namespace

static bool ShowMedia(Document& document, Node* node) {
  const BusyCursor busy;
  if (IsImagePartNode(node)) {
    const std::string file = FileOf(document, node);
    ShowPicture(IsBmpOrJpegPartNode(node) ? "ChartPanel" : "WebPanel", file);
  } else if (IsPartNode(node) && IsRealMediaFileName(GetNodeHeadText(node))) {
    OpenFor(document, FileOf(document, node));
  } else if (IsMediaPartNode(node)) {
    PlayNode(document, node);
  } else {
    return false;
  }
  return true;
}
static const AtStart showsMedia{[] { Higher().showMedia = ShowMedia; }};

void StopForSelection(const Document& document, const Node* node) {
  PlayList& list = Playing();
  const bool leavesList = &document == &WorkDocument() && !node->Parent() && list.goesOn;
  if (leavesList || list.isMusic) StopPlaying();
  if (leavesList) list = {};
}

bool StopPlayList() {
  PlayList& list = Playing();
  if (!list.node || (!list.goesOn && !IsPlaying())) return false;
  list.goesOn = false;
  Tree& tree = list.node->Owner();
  StopPlaying();
  tree.Select(tree.Root());
  return true;
}

bool IsMediaPlaying() { return Playing().node && IsPlaying(); }

void SelectNextMedia() {
  if (!Playing().node) return;
  if (Node* next = FindNextMediaNode(Playing().node)) GoTo(next);
}

void PlayClickSound() { PlaySound(Settings.mediaPlayer, ShippedDataFolder() + "/click.wav"); }
