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
    Rect place;
  };
  const Row rows[] = {
      {picture, {12, 14, 58, 58}},
      {bullets[0], {80, 12, 10, 18}},
      {bullets[1], {80, 34, 10, 18}},
      {bullets[2], {80, 56, 10, 18}},
      {product, {94, 12, 230, 18}},
      {notice, {94, 34, 230, 18}},
      {link, {94, 56, link.NaturalWidth(), 18}},
  };
  SetParent(panel, dialog.Body());
  panel.SetBounds({0, 0, 330, 86});
  for (const Row& row : rows) {
    SetParent(row.control, panel);
    row.control.SetBounds(row.place);
  }
  SetParent(ok, dialog.Body());
  ok.SetBounds({127, 92, 75, 26});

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
