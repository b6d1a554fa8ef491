#include "web/address_box.h"

#include <algorithm>

#include "base/at_start.h"
#include "base/encoding.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "document/higher_folders.h"
#include "document/lists/list_outline.h"
#include "platform/files.h"
#include "platform/simple_controls.h"
#include "settings/command.h"
#include "settings/key_assignment.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "settings/settings_store.h"
#include "web/browsing.h"

namespace {

// --- Back and forth through what was searched for and which pages were visited

int urlIndex = 1;  // from 1, the newest

// A step moves only while the box still shows the entry; otherwise it brings that one back first.
void StepKeywordOrUrlHistory(Command& command) {
  ComboBox& box = AddressBox();
  const bool isUrl = command.variant == "older-page" || command.variant == "newer-page";
  const bool isOlder = command.variant == "older-page" || command.variant == "older-pattern";
  const auto& entries = (isUrl ? Lists.prevURLs : Lists.prevKeywords).entries;
  if (entries.empty()) return;
  const int count = static_cast<int>(entries.size());
  int& index = isUrl ? urlIndex : Lists.prevKeywordIndex;
  index = std::clamp(index, 1, count);
  if (box.Text() == entries[static_cast<size_t>(index - 1)].key) {
    index = std::clamp(index + (isOlder ? 1 : -1), 1, count);
  }
  const std::string& text = entries[static_cast<size_t>(index - 1)].key;
  box.SetText(text);
  box.Focus();
  box.Select(text.size(), 0);
}
const CommandEntry stepKeywordOrUrlHistory{"StepKeywordOrUrlHistory", StepKeywordOrUrlHistory};

// "[[title!address]]" as texts hold a link.
std::string_view AddressInBrackets(std::string_view text) {
  const size_t mark = text.rfind('!');
  const bool isLink = text.starts_with("[[") && text.find("]]") == text.size() - 2 && mark != text.npos;
  return isLink ? text.substr(mark + 1, text.size() - mark - 3) : text;
}

// Ctrl, Shift and both choose another engine. For words the dictionary comes first.
const std::string& EngineFor(Lookup lookup) {
  const Modifiers keys = HeldKeys();
  if (keys.shift) return (keys.ctrl ? Lists.serverURLForSearch4s : Lists.serverURLForSearch3s).Current();
  const bool swaps = option::UseSearchEngine2 != (lookup == Lookup::Word && option::SwapSearchEngine);
  return (keys.ctrl != swaps ? Lists.serverURLForSearch2s : Lists.serverURLForSearchs).Current();
}

void Search(TabPage& pane, std::string query, Lookup lookup) {
  const std::string engine = EngineFor(lookup);
  if (engine.empty()) return;
  if (lookup == Lookup::Word || engine == Lists.serverURLForSearch2s.Current()) {
    Settings.lastStrToWord = query;
    if (option::RecordWord && lookup != Lookup::Word) InsertListEntry(TemplatePath("Word.pat"), query, "");
  }
  if (lookup == Lookup::Word && engine == Lists.serverURLForSearchs.Current()) query.insert(0, "define:");
  Settings.prevServerURLForSearch = engine;
  ShowUrl(pane, SearchAddress(engine, query));
}

// The address of a page or file that is there, empty for words.
std::string PageNamed(const std::string& text) {
  if (text.starts_with("http://") || text.starts_with("https://") || text.starts_with("javascript:")) return text;
  if (!IsAbsolutePath(text)) return {};
  if (FolderExists(text)) {
    const std::string page = ResolveFile(text, "index.html");
    return FileExists(page) ? page : std::string();
  }
  return FileExists(text) || FileExists(PageBehind(text)) ? text : std::string();
}

std::string FileBesideDocument(const std::string& name) {
  const std::string folder(FolderOf(MainDocument().fileName));
  if (folder.empty() || IsAbsolutePath(name) || ExtensionOf(name).empty()) return {};
  const size_t anchor = StripUrlFragment(name).size();
  const std::string file = ResolveFile(folder, name.substr(0, anchor));
  return FileExists(file) ? file + name.substr(anchor) : std::string();
}

void MoveCaret(size_t position) { AddressBox().Select(std::min(position, AddressBox().Text().size()), 0); }

// The keys of the text panels. Those that would change the text do nothing here.
bool HandleKey(const KeyPress& press) {
  const std::string text = AddressBox().Text();
  const size_t caret = AddressBox().SelectionStart();
  if (press.key == "Ctrl+A") {
    MoveCaret(0);
  } else if (press.key == "Ctrl+E") {
    MoveCaret(text.size());
  } else if (press.key == "Ctrl+B") {
    MoveCaret(PreviousChar(text, caret));
  } else if (press.key == "Ctrl+F") {
    MoveCaret(caret + CharLength(text, caret));
  } else if (press.key == "Ctrl+K") {
    MoveCaret(caret);
  } else if (press.key != "Ctrl+D") {
    return DispatchKey(press, kAddressBox);
  }
  return true;
}

const AtStart listsVisits{[] { AfterLoadingSettings(ListVisits); }};

}  // namespace

ComboBox& AddressBox() { return *Find<ComboBox>(kAddressBox); }

void HintAddress(std::string_view hint) { AddressBox().SetHint(option::ShowTitleAsHint ? hint : ""); }

void ListVisits() {
  auto* box = Find<ComboBox>(kAddressBox);
  if (!box) return;
  std::vector<std::string> urls;
  for (const StoredEntry& visit : Lists.prevURLs.entries) urls.push_back(visit.key);
  box->SetItems(urls);
}

void ConnectAddressBox() {
  ComboBox& box = AddressBox();
  box.onKey = HandleKey;
  box.onChange = [] { HintAddress(AddressBox().Text()); };
  box.onEnterKey = box.onChosen = [] { BrowseOrSearch(AddressBox().Text()); };
  box.onDoubleClick = [] { AddressBox().Select(0, AddressBox().Text().size()); };
  Higher().lookUp = [](const std::string& word) { BrowseOrSearch(word, Lookup::Word); };
}

bool LooksLikeAddress(std::string_view text) {
  static const Regex kHost("^(localhost|www\\.)"), kOther("^(https?://|/)|inurl:|javascript:|link:|related:|site:");
  if (kHost.Matches(text)) return true;
  if (kOther.Matches(text)) return false;
  if (Contains(text, "/") && !Contains(text, "\\")) return true;
  return !IsAbsolutePath(text) && Contains(text, ".html");
}

std::string SearchAddress(std::string_view engine, std::string_view query, std::string_view encodedToo) {
  std::string bytes(query), address(engine);
  for (const auto& [sjis, utf8] : {std::pair{"ie=Shift_JIS", "ie=UTF-8"}, std::pair{"ei=SJIS", "ei=UTF-8"}}) {
    if (!Contains(engine, sjis)) continue;
    if (std::string sjisBytes; EncodeCp932(query, sjisBytes)) {
      bytes = sjisBytes;
    } else {
      address = ReplaceAll(address, sjis, utf8);
    }
  }
  std::string encoded;
  for (const char c : bytes) {
    constexpr std::string_view kDigits = "0123456789abcdef";
    const auto byte = static_cast<unsigned char>(c);
    if (byte >= 0x80 || Contains(encodedToo, {&c, 1})) {
      encoded += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    } else {
      encoded += byte <= ' ' ? '+' : c;
    }
  }
  const TextPair parts = SplitAt(address, "|");
  std::string url = std::string(parts.before).append(encoded).append(parts.after);
  if (Contains(url, "inurl:") || Contains(url, "site:")) url += "&filter=0";
  return url;
}

void BrowseOrSearch(std::string_view typed, Lookup lookup) {
  const bool inverts = typed.starts_with(' ') || typed.starts_with("　");
  std::string text = FileUrlToPath(AddressInBrackets(Trim(typed)));
  if (text.empty()) return;
  if (lookup == Lookup::Word) ActivatePage(Web3Panel().name);
  TabPage& pane = UsualPane();

  if (lookup == Lookup::AddressOrQuery && !inverts) {
    if (const std::string file = FileBesideDocument(text); !file.empty()) return ShowUrl(pane, file);
  }
  const bool isAddress = lookup == Lookup::AddressOrQuery && LooksLikeAddress(text);
  if (isAddress != inverts) text.insert(0, "http://");
  const std::string page = lookup == Lookup::AddressOrQuery || inverts ? PageNamed(text) : std::string();
  if (page.starts_with("javascript:")) AddPrevKeyword(page);  // a script is kept like a search
  if (!page.empty()) return ShowUrl(pane, page);
  Search(pane, text, lookup);
  if (lookup != Lookup::Word) AddPrevKeyword(text);
}
