// The nodes at the top of a document that name what it belongs to: the page above its pages, or the outline that it is
// a part of.
#include <algorithm>
#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/words.h"
#include "editing/edit.h"
#include "outline/node_kinds.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/panes.h"
#include "outline/setting_nodes.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/option.h"
#include "settings/prompts.h"

namespace {

// --- Asks which outline a document is a part of, and as what: "Main.pat 12 func"

constexpr std::string_view kAnonymous = "anonymous";
constexpr std::array<std::string_view, 3> kRoles = {"func", "root", "script"};

std::string_view RoleOf(std::string_view line) {
  const size_t blank = line.rfind(' ');
  const std::string_view last = blank == line.npos ? "" : line.substr(blank + 1);
  return std::ranges::count(kRoles, last) ? last : "";
}

// The line with this role as its last word, in place of the one that it has; none: without.
std::string WithRole(std::string_view line, std::string_view role) {
  std::string changed(SplitAt(line, " ").before);
  const std::string number(SplitAt(SplitAt(line, " ").after, " ").before);
  if (IsNumeric(number)) changed += " " + number;  // the node of the parent that the document stands for
  return role.empty() ? changed : changed + " " + std::string(role);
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

// Nothing when the user cancelled.
std::optional<std::string> AskForParent(const std::string& line) { return ParentLinkBox(line).Run(); }

// Behind what the document is a part of, which stands first.
void AddAtTop(Document& document, const std::string& title, const std::string& text) {
  const TreeEdit edit(document, Reason::Inserting);
  Node* first = document.tree.Root()->FirstChild();
  const bool leads = NodeNamed{"_comment"}(first) && title != "_comment ()";
  Node* node = CreateNode(leads ? Place::After : Place::FirstChild, leads ? first : document.tree.Root(), title, text);
  if (option::ExpandOnGen) document.tree.MakeVisible(node);
  document.tree.Select(node);
}

void AddParentPath(Document& document) {
  if (!AskForLists(Say("親ﾍﾟｰｼﾞ URL/ﾀｲﾄﾙ", "parent's URL/title"), {&Lists.parentPathAddrs, &Lists.parentPathTitles})) {
    return;
  }
  AddAtTop(document, "_path ()",
           " %% <a href=\"" + ReplaceAll(Lists.parentPathAddrs.Current(), "\"", "%22") + "\">" +
               EscapeMarkup(Lists.parentPathTitles.Current()) + "</a>");
}

// "Main 12 func" means the outline Main.pat.
std::string WholeRole(std::string role) {
  if (role.empty() || !ExtensionOf(SplitAt(role, " ").before).empty() || role.starts_with("anonymous")) return role;
  const size_t blank = role.find(' ');
  if (blank == 0) return "anonymous" + role;
  return role.insert(std::min(blank, role.size()), ".pat");
}

void SetRole(Document& document) {
  Node* own = FindChild(document.tree.Root(), NodeNamed{"_comment"});
  const bool isPart = ReadDocumentRole(document) && own;
  const std::string base(WithoutExtension(FileNameOf(document.fileName)));
  const std::string proposed = isPart ? GetNodeHeadText(own) : base.substr(0, std::min(base.rfind('_'), base.size()));
  const auto answer = AskForParent(proposed);
  if (!answer) return;
  const std::string role = WholeRole(std::string(TrimRight(*answer)));
  if (!isPart) {
    if (!role.empty()) AddAtTop(document, "_comment ()", role);
  } else if (role.empty()) {
    const TreeEdit edit(document, Reason::Deleting);
    EraseNode(own);
  } else {
    SetNodeHead(own, role);
  }
  ReadDocumentRole(document);
}

void MakeParentLink(Command& command) {
  Document& document = FocusedDocument();
  command.variant == "path" ? AddParentPath(document) : SetRole(document);
}
const CommandEntry makeParentLink{"MakeParentLink", MakeParentLink};

}  // namespace
