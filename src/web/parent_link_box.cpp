#include "web/parent_link_box.h"

#include <algorithm>
#include <array>

#include "base/text.h"
#include "base/words.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"

namespace {

constexpr std::string_view kAnonymous = "anonymous";
constexpr std::array<std::string_view, 3> kRoles = {"func", "root", "script"};

std::string_view RoleOf(std::string_view line) {
  const size_t blank = line.rfind(' ');
  const std::string_view last = blank == line.npos ? "" : line.substr(blank + 1);
  return std::ranges::count(kRoles, last) ? last : "";
}

class ParentLinkBox {
 public:
  explicit ParentLinkBox(const std::string& line) {
    line_.SetText(line);
    anonymous_.SetChecked(line.starts_with(kAnonymous));

    int left = 128;
    Add(line_, {3, 5, 121, 24});
    Add(anonymous_, {left, 5, 94, 24});
    left += 96;
    for (CheckBox& box : roles_) {
      Add(box, {left, 5, 60, 24});
      left += 62;
      box.SetChecked(RoleOf(line) == box.Text());
      box.onClick = [this, &box] { ChooseRole(box); };
    }
    Add(ok_, {left, 3, 60, 28});
    Add(cancel_, {left + 64, 3, 92, 28});
    anonymous_.onClick = [this] { ChooseAnonymous(); };
    ok_.onClick = [this] { dialog_.Close(Answer::Ok); };
    cancel_.onClick = [this] { dialog_.Close(Answer::Cancel); };
    dialog_.SetDefault(ok_);
    dialog_.fields = {&line_};
    dialog_.onShow = [this] { Focus(); };
  }

  std::optional<std::string> Run() { return dialog_.Run() == Answer::Ok ? std::optional(line_.Text()) : std::nullopt; }

 private:
  void Add(Control& control, const Rect& place) {
    SetParent(control, dialog_.Body());
    control.SetBounds(place);
  }
  void Focus() {
    line_.Focus();
    line_.Select(0, 0);
  }
  std::string Chosen() const {
    for (const CheckBox& box : roles_) {
      if (box.Checked()) return box.Text();
    }
    return {};
  }
  // One at most.
  void ChooseRole(CheckBox& chosen) {
    for (CheckBox& box : roles_) {
      if (&box != &chosen && chosen.Checked()) box.SetChecked(false);
    }
    line_.SetText(WithRole(line_.Text(), Chosen()));
    Focus();
  }
  void ChooseAnonymous() {
    line_.SetText(WithRole(anonymous_.Checked() ? kAnonymous : "", Chosen()));
    Focus();
  }

  Dialog dialog_{"TGoToBox", Say("親ﾘﾝｸ", "Parent link"), 574, 36};
  TextBox line_{"ParentLine"};
  CheckBox anonymous_{"Anonymous", "anonymous"};
  std::array<CheckBox, 3> roles_{{{"func", "func"}, {"root", "root"}, {"script", "script"}}};
  Button ok_{"OKButton", "&OK"};
  Button cancel_{"CancelButton", Say("ｷｬﾝｾﾙ(&C)", "&Cancel")};
};

}  // namespace

std::string WithRole(std::string_view line, std::string_view role) {
  std::string changed(SplitAt(line, " ").before);
  const std::string number(SplitAt(SplitAt(line, " ").after, " ").before);
  if (IsNumeric(number)) changed += " " + number;  // the node of the parent that the document stands for
  return role.empty() ? changed : changed + " " + std::string(role);
}

std::optional<std::string> AskForParent(const std::string& line) { return ParentLinkBox(line).Run(); }
