// The command that writes a document's pages, or what its kind of document asks for in their place.
#include "base/paths.h"
#include "base/text.h"
#include "document/generate/generate_command.h"
#include "document/load.h"
#include "document/openers.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "editing/edit.h"
#include "editing/glossary.h"
#include "outline/document_role.h"
#include "outline/node_language.h"
#include "outline/setting_nodes.h"
#include "outline/styles.h"
#include "platform/browser.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/toolkit.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "srcgen/driver.h"
#include "text/memo_files.h"
#include "web/pages/help_project.h"
#include "web/pages/page_files.h"
#include "web/pages/pages.h"
#include "web/pages/skins.h"

namespace {

// The style, the colours and the numbers that a document names; one that names none gets the default as its setting.
std::vector<ItemNumberLevel> PrepareDocument(TreeContext& context) {
  ReadDocumentRole(context);
  ApplyDefaultSkin(context);
  const size_t before = context.tree.Count();
  const KeepGlossaryReferences references(context.tree);
  ReadColorScheme(context, Settings.defaultColorScheme);
  std::vector<ItemNumberLevel> levels = ReadItemNumberSetting(context);
  if (context.tree.Count() != before) NotifyTreeChanged(context);
  return levels;
}

void ShowInPanel(const std::string& file, const char* memo) {
  if (!file.empty()) LoadFileIntoMemo(file, *FindMemoSlot(memo), false);
}

// What belongs to the user's attention when all is written.
void Report(const PageSite& site) {
  if (!site.messages.empty()) ShowWarning(Join(site.messages, "\n"));
  if (site.missing.empty()) return;
  Memo& result = *FindMemoSlot("Memo4")->memo;
  std::string text = result.Text();
  for (const std::string& file : site.missing) text += file + " not found\n";
  result.SetText(text);
  ActivatePage("ResultPanel");
}

void GenHtmlFromTextClick(Command&) {
  TreeContext& context = FindFocusedTree();
  CommitEdits();
  if (!SaveIfPresave(context)) return;
  if (Openers().runScripts && Openers().runScripts(context)) return;
  if (IsMarkupLanguage(context.language)) {
    GenerateSource(context);
    return;
  }
  TextDoc().generatesSource = false;
  WriteDocumentPages(context, true);
}
const CommandEntry genHtmlFromTextClick{"GenHtmlFromTextClick", GenHtmlFromTextClick};

}  // namespace

bool WriteDocumentPages(TreeContext& context, bool byCommand) {
  const bool isBook = TextDoc().style == kHelpFromLink || TextDoc().style == kHelpFromOutline;
  std::vector<ItemNumberLevel> levels;
  if (TextDoc().style != kHelpFromLink) levels = PrepareDocument(context);
  ReadPageSettingNodes(context.tree);
  PageSite site(context, byCommand);
  site.run.items = TitleNumbers(std::move(levels));
  HelpProject project;
  bool whole = true;
  {
    const Busy busy(Reason::Generating);
    if (site.style != kHelpFromLink) {
      ResetNodeLineNumbers(context.tree);
      GenerateAllPartFiles(context,
                           [&](Node* part, const std::string& file) { return WritePartPage(site, part, file); });
      whole = WriteAllPages(site) && (!isBook || WriteTopicPages(site));
    }
    if (isBook && whole) project = WriteHelpProject(site);
  }
  UpdateWindowTitle();
  Report(site);
  if (!whole) return false;
  if (isBook) {
    ShowInPanel(project.index, "Memo5");
    ShowInPanel(project.project, "Memo9");
    ShowInPanel(project.contents, "Memo2");
  } else {
    ShowInPanel(site.mainPage, "Memo2");
    if (option::DispSrcPanelAfterGenHtml && site.missing.empty()) ActivatePage("SrcPanel");
    const bool ranScripts = Openers().runPostscripts && Openers().runPostscripts(context);
    BrowserPane& pane = BrowserPanes[0];
    if (!ranScripts && pane.url == site.mainPage) pane.browser->Reload();
  }
  CopyToTargets(context.tree.Root(), site.mainPage);
  if (option::PlaySoundAfterSrcGen) Beep();
  return true;
}
