#include "text/replace_dialog.h"

#include <memory>
#include <utility>

#include "base/paths.h"
#include "base/regex.h"
#include "document/text_panel.h"
#include "editing/edit.h"
#include "editing/search/replace_nodes.h"
#include "editing/search/typed_pattern.h"
#include "outline/node_files.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/pictures.h"
#include "outline/title.h"
#include "platform/dialogs.h"
#include "platform/messages.h"
#include "platform/simple_controls.h"
#include "settings/command.h"
#include "settings/option.h"
#include "settings/settings_store.h"

namespace {

class ReplaceDialog {
 public:
  ReplaceDialog(const std::string& find, const std::string& replace, ReplaceInto into);
  void FindNext();
  void Replace();
  void ReplaceAll();

 private:
  bool IntoHeads() const { return into_ == ReplaceInto::Heads; }
  Replacement Wanted() const;
  bool Matches(const Node* node, const Regex& pattern) const;
  bool SelectMatch();
  bool ReplaceIn(Node* node, const Replacement& wanted, bool all);
  void TakeRange();

  Dialog dialog_{"ReplaceDialog2", Say("置換", "Replace"), 470, 160};
  Label findLabel_{"ReplaceDialog2.FindLabel", Say("検索する文字列:", "Find what:")};
  Label replaceLabel_{"ReplaceDialog2.ReplaceLabel", Say("置換後の文字列:", "Replace with:")};
  TextBox find_{"ReplaceDialog2.FindText"}, replace_{"ReplaceDialog2.ReplaceText"};
  CheckBox matchCase_{"ReplaceDialog2.MatchCase", Say("大文字と小文字を区別する(&C)", "Match &case")};
  Button findNext_{"ReplaceDialog2.FindNext", Say("次を検索(&F)", "&Find Next")};
  Button replaceOne_{"ReplaceDialog2.Replace", Say("置換して次に(&R)", "&Replace")};
  Button replaceAll_{"ReplaceDialog2.ReplaceAll", Say("すべて置換(&A)", "Replace &All")};
  Button close_{"ReplaceDialog2.Close", Say("閉じる", "Close")};

  ReplaceInto into_;
  RowsToReplace rows_;
  NodeRef found_;  // selected by the last step
  NodeRef end_;    // behind the last node of the range; null: the end of the tree
};
std::unique_ptr<ReplaceDialog> open;

ReplaceDialog::ReplaceDialog(const std::string& find, const std::string& replace, ReplaceInto into) : into_(into) {
  const std::pair<Control*, Rect> places[] = {
      {&findLabel_, {12, 14, 130, 24}},   {&find_, {144, 12, 186, 28}},       {&replaceLabel_, {12, 50, 130, 24}},
      {&replace_, {144, 48, 186, 28}},    {&matchCase_, {12, 90, 318, 24}},   {&findNext_, {342, 12, 116, 28}},
      {&replaceOne_, {342, 46, 116, 28}}, {&replaceAll_, {342, 80, 116, 28}}, {&close_, {342, 120, 116, 28}},
  };
  for (const auto& [control, bounds] : places) {
    SetParent(*control, dialog_.Body());
    control->SetBounds(bounds);
  }
  find_.SetText(find);
  replace_.SetText(replace);
  findNext_.onClick = [this] { FindNext(); };
  replaceOne_.onClick = [this] { Replace(); };
  replaceAll_.onClick = [this] { ReplaceAll(); };
  close_.onClick = [this] { dialog_.Close(Answer::Cancel); };
  matchCase_.SetVisible(!IntoHeads());
  dialog_.SetDefault(findNext_);
  dialog_.onShow = [this] { find_.Focus(); };
  dialog_.Open();
}

Replacement ReplaceDialog::Wanted() const {
  const std::string text = find_.Text();
  const std::string pattern = IntoHeads()             ? TypedPattern(text, {.tree = &MainDocument().tree})
                              : option::ComWithRegExp ? text
                                                      : Regex::Escape(text);
  const Case useCase = IntoHeads() || matchCase_.Checked() ? Case::Exact : Case::Ignore;
  return {Regex(pattern, useCase), TypedReplacement(replace_.Text(), pattern)};
}

bool ReplaceDialog::Matches(const Node* node, const Regex& pattern) const {
  if (IntoHeads()) return pattern.Matches(GetNodeBodyText(node));
  return pattern.Matches(node->title) || pattern.Matches(DecodeLineBreaks(node->text));
}

// The marked nodes, else what the option says: the selected subtree, or all that follows. It holds until the user
// selects something else.
void ReplaceDialog::TakeRange() {
  Document& document = MainDocument();
  if (found_ && document.tree.Selected() == found_) return;
  found_ = nullptr;
  end_ = nullptr;
  if (IntoHeads()) return;
  rows_ = TakeRowsToReplace(document);
  document.tree.Select(rows_.first);
  if (rows_.lastMarked || option::ReplaceInTree) {
    end_ = (rows_.lastMarked ? rows_.lastMarked : rows_.first)->NextOutside();
  }
}

// From the selected node on, without the one that was found last.
bool ReplaceDialog::SelectMatch() {
  Tree& tree = MainDocument().tree;
  const Regex pattern = Wanted().pattern;
  Node* node = tree.Selected();
  if (find_.Text().empty() || !pattern.IsValid()) return false;
  if (node == found_) node = node->Next();
  for (; node && node != end_; node = node->Next()) {
    if (!Matches(node, pattern)) continue;
    found_ = node;
    tree.MakeVisible(node);
    tree.Select(node);
    return true;
  }
  return false;
}

bool ReplaceDialog::ReplaceIn(Node* node, const Replacement& wanted, bool all) {
  const auto& [pattern, by, where, isAddress] = wanted;
  if (IntoHeads()) {
    const std::string body = GetNodeBodyText(node), head = pattern.ReplaceAll(body, by);
    if (head != body) SetNodeHead(node, head);
    return head != body;
  }
  const auto replace = [&](const std::string& text) {
    return all ? pattern.ReplaceAll(text, by) : pattern.ReplaceFirst(text, by);
  };
  const auto replaced = [&](const std::string& text) { return ChangeWords(node, text, replace, &pattern); };
  const bool isOwnRow = IsOwnRow(node);  // of the program, which means something by its head
  const std::string title = node->Parent() && !isOwnRow ? replaced(node->title) : node->title;
  std::string head = isOwnRow ? GetNodeHeadText(node) : "";
  if (HasKnownExtension(head)) head = replaced(head);
  const std::string text = isOwnRow ? TextFromPanel(head, replaced(DecodeLineBreaks(GetNodeBodyText(node))))
                                    : EncodeLineBreaks(replaced(DecodeLineBreaks(node->text)));
  if (title == node->title && text == node->text) return false;
  NoteLoss(node->Owner());
  if (title != node->title) SetNodeTitle(node, title);
  SetNodeText(node, text);
  UpdateNodeImage(node);
  return true;
}

void ReplaceDialog::FindNext() {
  CommitNodeTextEdit();
  TakeRange();
  ReportSearch(SelectMatch());
}

// What stands in a part's own file is replaced there, by a copy of the program.
void ReplaceDialog::Replace() {
  CommitNodeTextEdit();
  TakeRange();
  Document& document = MainDocument();
  if (document.tree.Selected() != found_ && !SelectMatch()) return FindNext();
  if (IsPartNode(found_) && !IsPictureOrMediaPartNode(found_) && !IntoHeads()) {
    OpenInOtherCopy({"/R", find_.Text(), replace_.Text(), GetNodeFilePath(found_)});
    ShowMessageLang("継続", "Continue");
  } else {
    const TreeEdit edit(document, Reason::Replacing);
    KeepLinksTo({found_});
    ReplaceIn(found_, Wanted(), false);
  }
  RefreshNodeTexts();
  FindNext();
}

void ReplaceDialog::ReplaceAll() {
  CommitNodeTextEdit();
  TakeRange();
  Document& document = MainDocument();
  const Replacement wanted = Wanted();
  if (find_.Text().empty() || !wanted.pattern.IsValid()) return;
  Node* last = nullptr;
  {
    const TreeEdit edit(document, Reason::Replacing);
    KeepLinksTo({document.tree.Root()});
    Node* first = IntoHeads() ? document.tree.Root()->Next() : document.tree.Selected();
    for (Node* node = first; node && node != end_; node = node->Next()) {
      if (ReplaceIn(node, wanted, true)) last = node;
    }
  }
  if (last) {
    document.tree.MakeVisible(last);
    IntoHeads() ? document.tree.Select(last) : SelectReplaced(rows_, last);
  }
  RefreshNodeTexts();
  if (!option::KeepSearchDlg) dialog_.Close(Answer::Ok);
}

const CommandEntry replaceIntoHeads{"ReplaceIntoHeads",
                                    [](Command&) { OpenReplaceDialog("", "", ReplaceInto::Heads); }};

}  // namespace

void OpenReplaceDialog(const std::string& find, const std::string& replace, ReplaceInto into) {
  open = std::make_unique<ReplaceDialog>(find, replace, into);
}
void CloseReplaceDialog() { open.reset(); }
