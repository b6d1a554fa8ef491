// The command that writes a document's pages, or what its kind of document asks for in their place.
#include "base/text.h"
#include "document/generate/generate_command.h"
#include "document/higher_folders.h"
#include "document/load.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "editing/edit.h"
#include "outline/panel_text.h"
#include "outline/panes.h"
#include "outline/setting_nodes.h"
#include "outline/styles.h"
#include "platform/browser.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/settings.h"
#include "srcgen/driver.h"
#include "text/memo_files.h"
#include "text/node_programs.h"
#include "web/pages/help_project.h"
#include "web/pages/page_files.h"
#include "web/pages/page_parts.h"
#include "web/pages/pages.h"
#include "web/pages/skins.h"

namespace {

// The style, the colours and the numbers that a document names; one that names none gets the default as its setting.
std::vector<ItemNumberLevel> PrepareDocument(Document& document) {
  ReadDocumentRole(document);
  ApplyDefaultSkin(document);
  const size_t before = document.tree.Count();
  const TreeUpdate update(document);
  ReadColorScheme(document, Settings.defaultColorScheme);
  std::vector<ItemNumberLevel> levels = ReadItemNumberSetting(document);
  if (document.tree.Count() != before) NotifyTreeChanged(document);
  return levels;
}

void ShowInPanel(const std::string& file, TabPage& page) {
  if (!file.empty()) LoadFileIntoMemo(file, page, false);
}

// What belongs to the user's attention when all is written.
void Report(const PageSite& site) {
  if (!site.messages.empty()) ShowWarning(Join(site.messages, "\n"));
  if (site.missing.empty()) return;
  std::string text;
  for (const std::string& file : site.missing) text += file + " not found\n";
  AddText(ResultPanel(), text);
  ActivatePage("ResultPanel");
}

void WritePageFromText(Command&) {
  Document& document = FocusedDocument();
  CommitEdits();
  if (!SaveIfPresave(document)) return;
  if (Higher().runScripts(document)) return;
  if ((IsMarkupLanguage | IsVrmlLanguage)(document.language)) {
    GenerateSource(document);
    return;
  }
  document.generatesSource = false;
  WriteDocumentPages(document, true);
}
const CommandEntry writePageFromText{"WritePageFromText", WritePageFromText};

}  // namespace

bool WriteDocumentPages(Document& document, bool byCommand) {
  const bool isBook = document.pageStyle == PageStyle::HelpFromLink || document.pageStyle == PageStyle::HelpFromOutline;
  std::vector<ItemNumberLevel> levels;
  if (document.pageStyle != PageStyle::HelpFromLink) levels = PrepareDocument(document);
  Higher().leadTopicsOn(document);
  ReadPageSettingNodes(document.tree);
  PageSite site(document, byCommand);
  NumberTitles(site, std::move(levels));
  HelpProject project;
  bool whole = true;
  {
    const Busy busy(Reason::Generating);
    if (site.style != PageStyle::HelpFromLink) {
      ResetNodeLineNumbers(document.tree);
      GenerateAllPartFiles(document,
                           [&](Node* part, const std::string& file) { return WritePartPage(site, part, file); });
      whole = WriteFolderPages(site) && !WriteFolderPage(site, document.tree.Root()).empty() &&
              (!isBook || WriteTopicPages(site));
      CompletePages(site);
    }
    if (isBook && whole) project = WriteHelpProject(site);
  }
  UpdateWindowTitle();
  Report(site);
  if (!whole) return false;
  if (isBook) {
    ShowInPanel(project.index, EditPanel());
    ShowInPanel(project.project, Src2Panel());
    ShowInPanel(project.contents, SrcPanel());
  } else {
    ShowInPanel(site.mainPage, SrcPanel());
    if (option::DispSrcPanelAfterGenHtml && site.missing.empty()) ActivatePage("SrcPanel");
    const bool ranScripts = Higher().runPostscripts(document);
    TabPage& pane = WebPanel();
    if (!ranScripts && pane.url == site.mainPage) pane.browser->Reload();
  }
  CopyToTargets(document.tree.Root(), site.mainPage);
  RunScriptNodes(document.tree, ScriptNodes::AfterCopy);
  if (option::PlaySoundAfterSrcGen) Beep();
  return true;
}

std::string WriteCurrentPage(Document& document, Node* folder) {
  const NodeRef held = folder;
  std::vector<ItemNumberLevel> levels = PrepareDocument(document);
  ReadPageSettingNodes(document.tree);
  if (!held) return {};
  PageSite site(document, true);
  NumberTitles(site, std::move(levels));
  std::string page;
  {
    const Busy busy(Reason::Generating);
    page = WriteFolderPage(site, folder);
    CompletePages(site);
  }
  Report(site);
  return page;
}

void WriteCurrentPart(Document& document, Node* part, const std::string& file) {
  ReadPageSettingNodes(document.tree);
  PageSite site(document, true);
  NumberTitles(site, ReadItemNumberSetting(document));
  const Busy busy(Reason::Generating);
  WritePartPage(site, part, file);
  CompletePages(site);
}
