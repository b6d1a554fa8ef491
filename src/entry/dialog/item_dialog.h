// The node input dialog: one line of text, the kind of the node and its signs.
#pragma once

#include <deque>
#include <optional>
#include <string>

#include "editing/rename.h"
#include "entry/parts/convert_line.h"
#include "entry/typed/entry_history.h"
#include "entry/typed/typed_text.h"
#include "entry/words/entry_state.h"
#include "platform/dialogs.h"
#include "platform/simple_controls.h"
#include "settings/menu_model.h"

// Where the new node goes, or that an existing one is edited.
enum class EntryMode { Add, AddChild, Insert, AddParent, AddParentOfFollowing, Edit };

struct EntryRequest {
  EntryMode mode = EntryMode::Add;
  NodeRef node = {};     // the selected one, while its document is there
  LinePlace place = {};  // of the node, as if it were a new one
  int language = 0;
  EntryState state = {};  // as the command preselects it
  std::string text = {};
  std::string position = {};  // " - 3/7" behind the caption of an edited node
};
EntryRequest RequestToEdit(Node* node);  // what the dialog shows of the node

struct EntryAnswer : TypedText {  // what was confirmed
  Node* node = nullptr;           // that the dialog was about in the end; null when its document went meanwhile
  std::string line = {};          // of source, of which the title was made
};

// What outlives the dialog.
struct EntryMemory {
  EntryHistory history;
  bool commaSeparates = true;
  bool watches = false;  // each new text replaces the one before it
  bool renamesInTexts = true;
  bool goesOn = false;                    // parameters wait in the history: the next node that is edited takes one
  RenameScope scope = RenameScope::Node;  // where an edited name changes
  bool isScopeOfLeaf = false;             // it was chosen for a variable, and is for no call
};
inline EntryMemory Entries;

inline TNodeSigns SignAt(int bit) { return static_cast<TNodeSigns>(1u << bit); }

// What it shows is EntryState; the controls only reflect it.
class ItemDialog {
 public:
  explicit ItemDialog(const EntryRequest& request);
  ~ItemDialog();
  ItemDialog(const ItemDialog&) = delete;
  std::optional<EntryAnswer> Run();             // nothing: cancelled
  static inline ItemDialog* current = nullptr;  // the one that is open

  // --- The text. What code writes offers no completions.
  std::string Text() const { return edit_.Text(); }
  void SetText(std::string_view text, size_t caret = std::string_view::npos, size_t length = 0);
  void SetTextAtMarker(std::string_view text);  // the caret goes where a "|" stands
  size_t Caret() const { return edit_.SelectionStart(); }
  size_t SelectionLength() const { return edit_.SelectionLength(); }
  void Select(size_t start, size_t length = 0) { edit_.Select(start, length); }
  void ReplaceSelection(std::string_view text);
  void Erase(size_t start, size_t length);
  bool holdsLines = false;  // some were pasted: their marks stand for line breaks

  // --- The kind
  EntryState state;
  EntryRequest request;
  void MakeTrunk();
  void MakeLeaf();
  void ChooseKind(int number);  // of the three that a leaf or a trunk has, from 0
  void NextKind();
  void ToggleSign(int bit);
  void Show();  // the state, after any change

  // --- History and completions
  void StepHistory(bool forward);
  void Convert();
  void RebuildCompletions(const std::string& typed);
  void ToggleList();
  bool IsListOpen() const { return list_.IsOpen(); }
  bool HasCandidates() const { return !list_.Items().empty(); }
  void StepCandidate(int by, bool around = false);
  void CompleteWord();
  void CompleteByPrefix();      // the next entry that begins so
  void StepNode(bool forward);  // another one to edit

  void HandleEnter();

 private:
  void LayOut();
  void Connect();
  bool IsFixed() const;
  void PlaceCaretToEdit();
  bool HandleKey(const KeyPress& press);
  bool IsShownTitle(std::string_view text) const;
  bool MeansLineItself(std::string_view text) const;
  std::vector<HistoryEntry> LeftOpenBy(std::string_view title) const;
  std::optional<EntryAnswer> Confirm();
  std::string WithNoteMark(std::string text) const;
  TypedForm FormAtPlace(const std::string& text) const;
  TypedForm FormOfText(const std::string& text) const;
  void Changed();
  void ChooseCandidate();
  void FillValues();
  std::string ShownCandidate() const;
  int LineLanguage() const;
  std::vector<std::string> Matches() const;

  DialogMenu menu_{"TItemSetDlg"};
  bool byCode_ = false;                // the text or the controls change: nobody types or clicks
  std::vector<std::string> matches_;   // for what was typed, from the one that is shown on
  std::string nothingFor_;             // no completion begins so: what is typed behind it has none either
  std::string proposed_;               // quotes to fill in
  ConvertedLine line_;                 // that was converted, or a part of one that the history showed
  TypedForm form_ = TypedForm::Title;  // of the text that was confirmed
  bool closedWithModifier_ = false;
  bool goesOn_ = false;

  Dialog dialog_;
  TextBox edit_{"Edit1"};
  DropList list_{"ComboBox1", edit_};
  RadioGroup leafOrTrunk_, direction_, trunkKind_;
  CheckBox call_, separator_;
  Label scope_;
  std::deque<CheckBox> signs_;
  Button ok_, cancel_;
};

// "}" over a row, or as one around others: the user hears why nothing came of it, and finds it in the history.
void RefuseEndOfBlock(const std::string& line);

// Parameters that a converted line left without their types wait in the history for the nodes that stand for them.
// Gives the node back that is to take the next of them when it is edited, or null when none waits.
Node* NextInTurn(Node* next);
