#include "settings/system_defaults.h"

#include <unistd.h>

#include "base/paths.h"
#include "base/text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/app_info.h"
#include "settings/lists.h"
#include "settings/own_files.h"
#include "settings/settings.h"

namespace {

void IfEmpty(std::string& value, const std::string& missing) {
  if (value.empty()) value = missing;
}

void IfEmpty(StoredList& list, const std::string& missing) {
  if (list.entries.empty() && !missing.empty()) list.SetCurrent(missing);
}

void DropGoneSkins() {
  const auto check = [](std::string& skin, const char* fallback) {
    if (skin != "NONE" && !FileExists(TemplatePath(skin + "_CSSPart.pat"))) skin = fallback;
  };
#define TEXT(...)
#define NUMBER(...)
#define FLAG(...)
#define COLOUR(...)
#define SKIN(name, key, missing, fallback) check(Settings.name, fallback);
#include "settings/setting_list.inc"
#undef TEXT
#undef NUMBER
#undef FLAG
#undef COLOUR
}

// An address takes the text behind it, or at its "|".
struct EngineRow {
  StoredList StoredLists::*list;
  const char* japanese;
  const char* english;
};
constexpr EngineRow kSearchEngines[] = {
    {&StoredLists::serverURLForSearchs,
     "https://www.google.com/search?sourceid=navclient&hl=ja&ie=Shift_JIS&oe=UTF-8&q=",
     "https://www.google.com/search?sourceid=navclient&hl=ja&ie=Shift_JIS&oe=UTF-8&q="},
    {&StoredLists::serverURLForSearch2s, "https://ja.wiktionary.org/wiki/", "https://en.wiktionary.org/wiki/"},
    {&StoredLists::serverURLForSearch3s, "https://search.yahoo.co.jp/bin/query?hc=0&hs=0&ei=SJIS&p=",
     "https://search.yahoo.co.jp/bin/query?hc=0&hs=0&ei=SJIS&p="},
    {&StoredLists::serverURLForSearch4s,
     "https://www.google.com/search?sourceid=navclient&hl=ja&ie=Shift_JIS&oe=UTF-8&q=|&sitesearch=ja.wikipedia.org",
     "https://www.google.com/search?sourceid=navclient&hl=ja&ie=Shift_JIS&oe=UTF-8&q=|&sitesearch=en.wikipedia.org"},
};
constexpr EngineRow kTranslators[] = {
    {&StoredLists::serverURLForTranss, "https://translate.google.com/translate?sl=auto&tl=ja&u=",
     "https://translate.google.com/translate?sl=auto&tl=en&u="},
    {&StoredLists::serverURLForTrans2s, "https://translate.yandex.com/translate?lang=en-ja&url=",
     "https://translate.yandex.com/translate?lang=ja-en&url="},
};

// Also when it was stored by a copy in another place or language.
bool IsOwnHomePage(std::string_view page) { return Contains(page, "/pages/home_"); }

std::string ComputerAddress() {
  char name[256] = {};
  if (gethostname(name, sizeof name - 1) != 0 || !*name) return {};
  return "http://" + LowerCase(name);
}

}  // namespace

std::string OwnHomePage() { return ShippedDataFolder() + Say("/pages/home_ja.html", "/pages/home_en.html"); }

void ResetSearchEngines() {
  for (const EngineRow& row : kSearchEngines) (Lists.*row.list).SetCurrent(Say(row.japanese, row.english));
}

void CompleteSettings() {
  DropGoneSkins();
  for (std::string* file : {&Settings.currentFile, &Settings.currentFile2, &Settings.currentFile3}) {
    if (!FileExists(*file)) file->clear();
  }
  const std::string documents = DocumentsFolder() + "/";
  for (std::string* place :
       {&Settings.currentDirToMakeClone, &Settings.prevOpenedImageFile, &Settings.prevSavedImageFile}) {
    IfEmpty(*place, documents);
  }
  IfEmpty(Settings.prevClipboardToFile, documents + "dummy.txt");
  IfEmpty(Settings.prevOpenFile, documents + std::string(kNewFileName));
  IfEmpty(Settings.prevSelectedDirectory,
          Settings.currentFile.empty() ? TemplatesFolder() : std::string(FolderOf(Settings.currentFile)));
  if (Settings.home.empty() || IsOwnHomePage(Settings.home)) {
    Settings.home = OwnHomePage();
    Settings.homeTitle = "QZ";
  }

  IfEmpty(Lists.authors, UserName());
  IfEmpty(Lists.namesToImbed, UserName());
  IfEmpty(Lists.serverURLs, ComputerAddress());
  for (const EngineRow& row : kSearchEngines) IfEmpty(Lists.*row.list, Say(row.japanese, row.english));
  for (const EngineRow& row : kTranslators) IfEmpty(Lists.*row.list, Say(row.japanese, row.english));
  if (Lists.headerChars.Current().empty()) Lists.headerChars.SetCurrent(Lists.headerChars.row.missing);
}
