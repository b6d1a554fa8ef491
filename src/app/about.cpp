#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "settings/command.h"
#include "settings/system_defaults.h"
#include "web/browsing.h"

namespace {

constexpr std::string_view kNameAndVersion = "qz 1.0.0  Build 1";

void AboutClick(Command&) {
  Dialog dialog("AboutBox", Say("qz のﾊﾞｰｼﾞｮﾝ情報", "Version Info of qz"), 291, 93);
  Label product("ProductName", kNameAndVersion);
  Label notice("NoticeLabel", Say("ﾂﾘｰからｿｰｽを生成するｱｳﾄﾗｲﾅ", "Outlines that become source code"));
  Button ok("OKButton", "&OK");
  constexpr Rect kPlaces[] = {{14, 10, 263, 18}, {14, 32, 263, 18}, {108, 58, 75, 26}};
  Control* const controls[] = {&product, &notice, &ok};
  for (size_t i = 0; i < std::size(controls); ++i) {
    SetParent(*controls[i], dialog.Body());
    controls[i]->SetBounds(kPlaces[i]);
  }
  ok.onClick = [&] { dialog.Close(Answer::Ok); };
  dialog.onShow = [&] { ok.Focus(); };
  dialog.Run();
}
const CommandEntry aboutClick{"AboutClick", AboutClick};

void ShowGuide(Command& command) {
  ShowInChosenBrowser(command.variant == "home-page"
                          ? OwnHomePage()
                          : ShippedDataFolder() + Say("/pages/start_ja.html", "/pages/start_en.html"));
}
const CommandEntry showGuide{"HowToUseQZClick", ShowGuide};

}  // namespace
