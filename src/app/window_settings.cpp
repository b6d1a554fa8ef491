#include "app/window_settings.h"

#include "app/main_window.h"
#include "platform/window.h"
#include "settings/settings.h"
#include "settings/settings_store.h"

namespace {

void TakeSettings() {
  auto& window = *Find<Window>("Viewer");
  window.SetBounds(Settings.windowBounds);
  Panels().treeViewMode = Settings.inTreeViewMode;
  Panels().showTabPanel = Settings.dispComAndSrcPanel;
  ResetPanelLayout();
  if (Settings.panel1Width > 0) SetTreePanelWidth(Settings.panel1Width);
}

void GiveSettings() {
  const auto& window = *Find<Window>("Viewer");
  Settings.windowBounds = window.NormalBounds();
  Settings.maximized = window.Maximised();
  Settings.savedClientWidth = window.ClientWidth();
  Settings.panel1Width = FindControl("Panel1")->Bounds().width;
  Settings.scrollBox1Height = FindControl("ScrollBox1")->Bounds().height;
  Settings.inTreeViewMode = Panels().treeViewMode;
  Settings.dispComAndSrcPanel = Panels().showTabPanel;
}

}  // namespace

void ConnectSettings() {
  AfterLoadingSettings(TakeSettings);
  BeforeSavingSettings(GiveSettings);
  LoadSettings();
}
