// The popup menu of the address box, and the searches.
#include <algorithm>

#include "base/paths.h"
#include "base/text.h"
#include "document/lists/list_outline.h"
#include "editing/page_link.h"
#include "editing/title_editor.h"
#include "outline/document.h"
#include "outline/node_text.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "platform/toolkit.h"
#include "platform/tree_view.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "settings/prompts.h"
#include "settings/settings.h"
#include "web/address_box.h"
#include "web/browsing.h"

namespace {

// The text of the box with its selection. What a command makes of it goes back at once.
struct BoxText {
  std::string text;
  size_t start, length;
  void Replace(std::string_view by) {
    text.replace(start, length, by);
    start += by.size();
    length = 0;
  }
};

using BoxEdit = void (*)(BoxText&);
template <BoxEdit edit>
void EditsBox(Command&) {
  ComboBox& box = AddressBox();
  if (!box.HasFocus()) return;
  BoxText now{box.Text(), box.SelectionStart(), box.SelectionLength()};
  const std::string before = now.text;
  edit(now);
  if (now.text != before) {
    box.SetText(now.text);
    HintAddress(now.text);
  }
  box.Select(now.start, now.length);
}

void PlaceCaret(BoxText& box, size_t position) {
  box.start = position;
  box.length = 0;
}

void Copy(BoxText& box) {
  if (box.length > 0) SetClipboardText(box.text.substr(box.start, box.length));
}

// Without a selection the next character goes.
void Cut(BoxText& box) {
  Copy(box);
  if (box.length == 0) box.length = CharLength(box.text, box.start);
  box.Replace("");
}

void KillRight(BoxText& box) {
  if (box.start < box.text.size()) SetClipboardText(box.text.substr(box.start));
  box.text.resize(box.start);
  box.length = 0;
}

const CommandEntry edits[] = {
    {"SelectEntry", EditsBox<[](BoxText& box) {
       box.start = 0;
       box.length = box.text.size();
     }>},
    {"MoveToStart", EditsBox<[](BoxText& box) { PlaceCaret(box, 0); }>},
    {"MoveToEnd", EditsBox<[](BoxText& box) { PlaceCaret(box, box.text.size()); }>},
    {"MoveForward", EditsBox<[](BoxText& box) {
       const size_t end = box.start + box.length;
       PlaceCaret(box, end + CharLength(box.text, end));
     }>},
    {"StepComboCaretBackward", EditsBox<[](BoxText& box) { PlaceCaret(box, PreviousChar(box.text, box.start)); }>},
    {"DeleteCharacter", EditsBox<Cut>},
    {"KillToEnd", EditsBox<KillRight>},
    {"CopyFromBox", EditsBox<Copy>},
    {"PasteIntoBox",
     EditsBox<[](BoxText& box) { box.Replace(ReplaceAll(ReplaceAll(ClipboardText(), "\r", ""), "\n", " ")); }>},
};

void ShowAddressHistory(Command&) {
  ComboBox& box = AddressBox();
  box.SetListOpen(!box.Items().empty());
}
const CommandEntry showAddressHistory{"ShowAddressHistory", ShowAddressHistory};

// The page in the ways that other texts name one.
void CopyPlace(Command& command) {
  const LinkedPage page = LinkToCurrentPage("");
  if (!page) return;
  const std::pair<std::string_view, std::string> forms[] = {
      {"url", page.url},
      {"link", page.InBrackets()},
      {"title-and-url", page.title + "\n" + page.url + "\n\n"},
      {"anchor", page.Anchor()},
      {"url-and-title", page.url + "\n" + page.title + "\n\n"},
  };
  for (const auto& [variant, text] : forms) {
    if (command.variant == variant) SetClipboardText(text);
  }
}
const CommandEntry copyPlace{"CopyPlace", CopyPlace};

// Searches.

void RunSearch(Command& command) {
  const bool defines = command.variant.ends_with("definition");
  std::string query;
  if (command.variant == "asked-definition") {
    const auto word = PromptForArgument("何?", "What?", "|", false, Lists.prevSearch2Str);
    if (!word) return;
    query = *word;
  } else if (command.variant == "typed") {
    query = AddressBox().Text();
  } else if (command.variant == "search-word") {
    query = Lists.strToSearchs.Current();
  } else {
    query = SelectedInTitle(MainDocument());
    if (query.empty()) query = ClipboardText();
    query = std::string(Trim(query));
  }
  if (query.empty()) return;
  const bool isTyped = command.variant == "typed";
  BrowseOrSearch(defines ? "define:" + query : query, isTyped ? Lookup::Query : Lookup::AddressOrQuery);
}
const CommandEntry runSearch{"RunSearch", RunSearch};

// What was searched for last is at hand for the other engine.
void UseSecondEngine(Command&) {
  SwitchOption(option::UseSearchEngine2, !option::UseSearchEngine2);
  if (!IsUrl(AddressBox().Text()) || Lists.prevKeywords.entries.empty()) return;
  const std::string& pattern = Lists.prevKeywords.entries.front().key;
  AddressBox().SetText(pattern);
  AddressBox().Select(pattern.size(), 0);
}
const CommandEntry useSecondEngine{"UseSecondEngine", UseSecondEngine};

void SearchSelection(Command&) {
  const TabPage* slot = ActiveTextPage();
  if (!slot || slot->memo->SelectionLength() == 0) return;
  const std::string& engine = Lists.serverURLForSearchs.Current();
  if (engine.empty()) return;
  Settings.prevServerURLForSearch = engine;
  ShowUrl(Web2Panel(), SearchAddress(engine, slot->memo->SelectedText(), "%#+&"));
}
const CommandEntry searchSelection{"SearchSelection", SearchSelection};

// The word that the address in the box looks up in the dictionary; empty for any other address.
std::string DictionaryWord() {
  const std::string address = AddressBox().Text();
  const TextPair engine = SplitAt(Lists.serverURLForSearch2s.Current(), "|");
  if (engine.before.empty() || !address.starts_with(engine.before)) return {};
  const std::string_view word = std::string_view(address).substr(engine.before.size());
  const size_t end = engine.after.empty() ? word.find_first_of("&#") : word.find(engine.after);
  return DecodeUrl(ReplaceAll(word.substr(0, end), "+", " "));
}

// What the clipboard says about the word that was looked up last, or stands in the address box.
void EditWordList(Command& command) {
  const std::string word = command.variant.starts_with("page") ? DictionaryWord() : Settings.lastStrToWord;
  if (word.empty()) return;
  const bool deletes = command.variant.ends_with("delete");
  ChangeWordList(command, word, deletes ? "" : EncodeLineBreaks(Trim(ClipboardText())));
}
const CommandEntry editWordList{"EditWordList", EditWordList};

void NameDictionaryWord(const MenuItem&) {
  const std::string word = DictionaryWord(), shown = ForMenu(word, 40);
  for (const char* item : {"ClipboardToWord2", "DeleteWord2"}) ShowItem(item, !word.empty());
  CaptionItem("ClipboardToWord2",
              Say("ｸﾘｯﾌﾟﾎﾞｰﾄﾞ >> " + shown + " の定義(Word)(&B)", "clipboard >> def of " + shown + "(Word)(&B)"));
  CaptionItem("DeleteWord2", Say("単語(Word)から " + shown + " を削除(&S)", "Delete " + shown + " from Word(&S)"));
}
const MenuRuleEntry nameDictionaryWord{"PopupMenu10", NameDictionaryWord};

}  // namespace
