#include <algorithm>

#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/picture.h"
#include "platform/process.h"
#include "platform/simple_controls.h"
#include "settings/command.h"
#include "settings/system_defaults.h"
#include "web/browsing.h"

namespace {

constexpr std::string_view kNameAndVersion = "qz 1.0.0  Build 1";

void ShowAbout(Command&) {
  Dialog dialog("AboutBox", Say("qz のﾊﾞｰｼﾞｮﾝ情報", "Version Info of qz"), 330, 125);
  Panel panel("AboutPanel", 0xFFFFFF);
  Picture picture("QZImage");
  Label bullets[] = {{"Bullet1", "•"}, {"Bullet2", "•"}, {"Bullet3", "•"}};
  Label product("ProductName", kNameAndVersion);
  Label notice("NoticeLabel", Say("ﾂﾘｰからｿｰｽを生成するｱｳﾄﾗｲﾅ", "Outlines that become source code"));
  Link link("Label1", Say("QZ のﾎｰﾑﾍﾟｰｼﾞ", "The home page of QZ"));
  Button ok("OKButton", "&OK");
  picture.Show(ShippedDataFolder() + "/pages/qz.png");

  struct Row {
    Control& control;
    Rect place;  // without a width as wide as its words
  };
  const Row rows[] = {
      {picture, {12, 14, 58, 58}},    {bullets[0], {80, 12, 10, 18}}, {bullets[1], {80, 34, 10, 18}},
      {bullets[2], {80, 56, 10, 18}}, {product, {94, 12, 0, 18}},     {notice, {94, 34, 0, 18}},
      {link, {94, 56, 0, 18}},
  };
  SetParent(panel, dialog.Body());
  int width = 330;
  for (auto [control, place] : rows) {
    SetParent(control, panel);
    if (place.width == 0) place.width = control.NaturalWidth();
    width = std::max(width, place.left + place.width + 12);
    control.SetBounds(place);
  }
  panel.SetBounds({0, 0, width, 86});
  SetParent(ok, dialog.Body());
  ok.SetBounds({(width - 75) / 2, 92, 75, 26});
  dialog.SetSize(width, 125);

  link.SetHint(OwnHomePage());
  link.onClick = [] { OpenWithDesktop(OwnHomePage()); };
  ok.onClick = [&] { dialog.Close(Answer::Ok); };
  dialog.onShow = [&] { ok.Focus(); };
  dialog.Run();
}
const CommandEntry showAbout{"ShowAbout", ShowAbout};

void ShowGuide(Command& command) {
  ShowInChosenBrowser(command.variant == "home-page"
                          ? OwnHomePage()
                          : ShippedDataFolder() + Say("/pages/start_ja.html", "/pages/start_en.html"));
}
const CommandEntry showGuide{"ShowGuide", ShowGuide};

}  // namespace
