// Mails on their way to the user's mail program, which shows and sends them.
#include <algorithm>
#include <string>
#include <vector>

#include "base/command_text.h"
#include "base/encoding.h"
#include "base/paths.h"
#include "base/text.h"
#include "document/new_document.h"
#include "document/save.h"
#include "document/text_panel.h"
#include "editing/edit.h"
#include "outline/description.h"
#include "outline/document.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/styles.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/mail.h"
#include "platform/memo.h"
#include "platform/messages.h"
#include "platform/process.h"
#include "platform/worker.h"
#include "settings/busy.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/settings.h"
#include "srcgen/generator.h"
#include "srcgen/run.h"
#include "text/run_program.h"
#include "web/mail/message.h"

namespace {

// --- A mail from an outline
//
// A node whose children say to whom it goes, "_to", "_subject" and the like, or a pattern that the user keeps.

struct MailFields {
  std::string to, cc, subject, header, body, footer;
};

enum class MailUse { First, Second, Third, Reply };  // "_to2" serves the second way to send alone, and wins there

using Field = std::string MailFields::*;
struct FieldRow {
  std::string_view name;
  Field field;
};
constexpr FieldRow kFields[] = {
    {"_to", &MailFields::to},          {"_cc", &MailFields::cc},     {"_subject", &MailFields::subject},
    {"_mheader", &MailFields::header}, {"_body", &MailFields::body}, {"_mfooter", &MailFields::footer},
};

// The nodes as lines of a text, whatever the outline's language is.
std::string TextOf(Document& document, Node* first, Node* last) {
  const Busy busy(Reason::Generating);
  GenerationRun run(document, Target::Text);
  run.out.recordLines = false;
  run.selection = first;
  run.items = TitleNumbers(ReadItemNumberSetting(document, false));
  const RunScope scope(run, kText);
  run.generator->GenerateNodes(run, first, last->LastDescendant());
  return run.out.TakeText();
}

std::string BodyOf(Document& document, Node* node) {
  return node->HasChildren() ? TextOf(document, node->FirstChild(), node->LastChild()) : GetNodeBodyText(node);
}

// The number behind a field's name says which way to send takes it.
std::string_view WithoutNumber(std::string_view name, MailUse& use) {
  use = name.ends_with('2') ? MailUse::Second : name.ends_with('3') ? MailUse::Third : MailUse::First;
  return use == MailUse::First ? name : name.substr(0, name.size() - 1);
}

// The nearest node around this one that holds fields; null without one.
Node* FindMailNode(Node* node) {
  while (node && (IsInNoteNode(node) || !HasMailFieldChild(node))) node = node->Parent();
  return node;
}

// The text below a "_body" node, or of the whole mail node without one, is written as a text document would be.
MailFields FieldsOfNode(Document& document, Node* mail, const Node* selected, MailUse use) {
  MailFields fields{.body = GetNodeBodyText(mail)};
  fields.subject =
      mail->Parent() ? std::string(SplitAt(mail->rec.name, " [[").before) : GetDocumentDescription(document.tree).title;
  bool hasBody = false, hasOther = false, bodyLocked = false;
  struct Sender {
    std::string address;
    bool locked = false;  // the selected node is the one that counts
  } from, replyTo;
  std::vector<Field> taken;
  const auto isTaken = [&](Field field) { return std::ranges::find(taken, field) != taken.end(); };
  for (Node* child = mail->FirstChild(); child; child = child->NextSibling()) {
    const std::string name = LowerCase(child->rec.name), value = GetNodeBodyText(child);
    MailUse own = MailUse::First;
    const std::string_view plain = WithoutNumber(name, own);
    const auto* row = std::ranges::find(kFields, plain, &FieldRow::name);
    const bool isSelected = child == selected;
    if (name == "_body" && !bodyLocked) {
      bodyLocked = isSelected;
      hasBody = true;
      fields.body = BodyOf(document, child);
    } else if (row != std::end(kFields) && own != MailUse::First) {
      if (own != use) continue;
      fields.*row->field = value;
      taken.push_back(row->field);
    } else if (row != std::end(kFields) && name != "_body" && !isTaken(row->field)) {
      fields.*row->field = value;
      taken.push_back(row->field);
    } else if (name == "_from" && !from.locked) {
      from = {value, isSelected};
    } else if (name == "_replyto" && !replyTo.locked) {
      replyTo = {value, isSelected};
    } else if (!IsForReaders(child)) {
      hasOther = true;
    }
  }
  if (use == MailUse::Reply) {
    for (const Sender& sender : {from, replyTo}) {
      if (!sender.address.empty()) fields.to = sender.address;
    }
  }
  if (!hasBody && hasOther) {
    Node* first = mail->Parent() ? mail : mail->FirstChild();
    fields.body = TextOf(document, first, mail->Parent() ? mail : mail->LastChild());
  }
  return fields;
}

std::vector<std::string> MailPatternNames() {
  std::vector<std::string> names;
  for (const Style& pattern : ReadStyles("MailInfo.pat")) names.push_back(pattern.name);
  return names;
}

// Of "MailInfo.pat", from 1.
MailFields FieldsOfPattern(int number) {
  MailFields fields;
  const std::vector<Style> patterns = ReadStyles("MailInfo.pat");
  if (number < 1 || static_cast<size_t>(number) > patterns.size()) return fields;
  for (const std::string& line : patterns[static_cast<size_t>(number - 1)].lines) {
    for (const FieldRow& row : kFields) {
      const TextPair value = SplitAt(line, kHeadBodySeparator);
      if (value.found && line.starts_with("\t" + std::string(row.name) + " ()")) fields.*row.field = value.after;
    }
  }
  return fields;
}

std::string QuoteForReply(const std::string& body) {
  std::string quoted;
  if (!body.empty()) quoted = "> " + ReplaceAll(body, "\n", "\n> ");
  const std::string& first = Lists.replyMailsFirstLines.Current();
  return first.empty() ? quoted : first + "\n\n" + quoted;
}

enum class Source { Tree, Text, Picture };
struct Way {
  std::string_view variant;
  Source source = Source::Tree;
  MailUse use = MailUse::First;
  bool encrypts = false, sendsTree = false;
  bool hasPattern = false;
};
constexpr Way kWays[] = {
    {""},
    {"2", Source::Tree, MailUse::Second},
    {"3", Source::Tree, MailUse::Third},
    {"reply", Source::Tree, MailUse::Reply},
    {"encrypted", Source::Tree, MailUse::First, true},
    {"tree", Source::Tree, MailUse::First, false, true},
    {"pattern", Source::Tree, MailUse::First, false, false, true},
    {"text", Source::Text},
    {"text-encrypted", Source::Text, MailUse::First, true},
    {"text-pattern", Source::Text, MailUse::First, false, false, true},
    {"picture", Source::Picture},
    {"picture-pattern", Source::Picture, MailUse::First, false, false, true},
};

// --- Encryption is a script of the user's, among the templates.

// The encrypted file; empty when no script wrote one.
std::string Encrypt(const std::string& file, bool isTree) {
  const std::string result = ChangeExtension(file, ".sec");
  const std::optional<UserScript> script = FindUserScript(isTree ? "Encrypt" : "Encrypt2");
  if (!script || !WriteBesideForeign(MainDocument(), result, "")) return {};
  DeleteFile(result);  // an old one must not go out in place of the new text
  std::vector<std::string> arguments = SplitCommand(script->command);
  const std::string folder(FolderOf(script->file));
  arguments.push_back(isTree ? result : file);
  WorkerRun::WithAbortBox(Say("暗号化", "Encrypt"), [&](WorkerRun& run) {
    RunProcess({.arguments = arguments, .folder = folder, .shouldStop = [&run] { return !run.Go(); }});
  });
  if (!FileExists(result)) return {};
  NoteWritten(MainDocument(), result);
  return result;
}

// --- Handing over

// In a header a line break would begin another one.
std::string InHeader(std::string_view text) {
  std::string line = DecodeLineBreaks(text);
  std::ranges::replace_if(
      line, [](char c) { return static_cast<unsigned char>(c) < ' '; }, ' ');
  return line;
}

std::string Addresses(std::string_view lines) {
  std::vector<std::string> addresses = Split(lines, kLineMark);
  for (std::string& address : addresses) address = WithoutApostrophes(address);
  return InHeader(Join(addresses, ", "));
}

// In one pass: a value that looks like a place stays as it is. Nor does it end the quotation that it stands in, behind
// which it could add fields of its own.
std::string FillPlaces(std::string_view argument, const MailDraft& draft) {
  const std::string files = Join(draft.attachments, ",");
  const std::pair<std::string_view, const std::string&> places[] = {{"[[to]]", draft.to},
                                                                    {"[[cc]]", draft.cc},
                                                                    {"[[subject]]", draft.subject},
                                                                    {"[[body]]", draft.body},
                                                                    {"[[file]]", files}};
  std::string filled;
  for (size_t at = 0; at < argument.size();) {
    const auto* place =
        std::ranges::find_if(places, [&](const auto& each) { return argument.substr(at).starts_with(each.first); });
    if (place == std::end(places)) {
      filled += argument[at++];
      continue;
    }
    const auto isWithin = [&](char mark) { return std::ranges::count(argument.substr(0, at), mark) % 2 == 1; };
    std::string value = place->second;
    if (isWithin('\'')) value = ReplaceAll(value, "'", "’");
    if (isWithin('"')) value = ReplaceAll(value, "\"", "”");
    filled += value;
    at += place->first.size();
  }
  return filled;
}

// The user's own command, with the parts of the mail in the places that it names.
bool RunMailCommand(const MailDraft& draft) {
  std::vector<std::string> arguments;
  for (const std::string& argument : SplitDesktopCommand(Lists.mailCommands.Current())) {
    if (argument == "[[file]]") {
      arguments.insert(arguments.end(), draft.attachments.begin(), draft.attachments.end());
      continue;
    }
    std::string filled = FillPlaces(argument, draft);
    if (argument.starts_with("[[") && filled.starts_with('-')) filled.insert(0, " ");  // a text is no option
    arguments.push_back(std::move(filled));
  }
  return StartProgram(arguments);
}

void HandOver(const MailDraft& draft) {
  const bool hasCommand = !Trim(Lists.mailCommands.Current()).empty();
  if (hasCommand ? RunMailCommand(draft) : OpenDraft(draft)) return;
  ShowMessageLang("ﾒｰﾙﾌﾟﾛｸﾞﾗﾑを起動できません。設定で指定してください。",
                  "No mail program could be started. Set one in the settings.");
}

// --- What goes with it

// The selected nodes as an outline of their own, or the document's file as it is saved. Empty: the user goes on with
// it.
std::string DocumentToSend(Document& document, bool selectionOnly) {
  if (!selectionOnly)
    return CanReplaceDocument(document) && !HoldsUnsavedWork(document) ? document.fileName : std::string();
  static const std::string file = TemporaryFile("ATS", ".pat");
  const Node* selected = document.tree.Selected();
  const std::string text =
      TextOfNodes(TakeOperand(document).nodes, false, selected->Parent() ? 1 - selected->Level() : 0);
  const std::string failure = WriteFile(file, TextToFile(selected->Parent() ? "root ()\n" + text : text));
  return failure.empty() ? file : std::string();
}

bool AttachDocument(Document& document, const Way& way, MailDraft& draft) {
  std::string file = DocumentToSend(document, way.sendsTree);
  if (file.empty()) return false;
  draft.subject = way.sendsTree ? document.tree.Selected()->rec.name : std::string(FileNameOf(file));
  if (way.encrypts) {
    draft.subject.clear();
    file = Encrypt(file, true);
  }
  if (!file.empty() && FileExists(file)) {
    draft.attachments.push_back(file);
  } else if (way.encrypts) {
    ShowMessageLang("暗号化できませんでした", "The file could not be encrypted");
    return false;
  }
  return true;
}

bool TakePanelText(MailDraft& draft) {
  const TabPage* slot = ActiveTextPage();
  if (!slot) return false;
  if (!draft.body.empty()) draft.body += "\n";
  draft.body += slot->memo->Text();
  return true;
}

// The text goes as a file that only the receiver can read, or not at all.
bool EncryptBody(MailDraft& draft) {
  if (Trim(draft.body).empty()) return true;
  const std::string plain = TemporaryFile("TXT", ".txt");
  std::string file;
  if (WriteFile(plain, TextToFile(draft.body)).empty()) file = Encrypt(plain, false);
  DeleteFile(plain);
  draft.body.clear();
  if (file.empty()) ShowMessageLang("暗号化できませんでした", "The text could not be encrypted");
  if (!file.empty()) draft.attachments.push_back(file);
  return !file.empty();
}

void Send(const Way& way, int pattern) {
  Document& document = FocusedDocument();
  Node* selected = document.tree.Selected();
  Node* mail = way.source == Source::Tree && !way.hasPattern ? FindMailNode(selected) : nullptr;
  const bool isReply = way.use == MailUse::Reply;
  if (isReply && !mail) return;
  const bool withDocument = way.source == Source::Tree && !isReply && (way.hasPattern || !mail || way.sendsTree);

  MailFields fields;
  if (way.hasPattern) fields = FieldsOfPattern(pattern);
  if (mail && !way.sendsTree) fields = FieldsOfNode(document, mail, selected, way.use);
  std::string body = DecodeLineBreaks(fields.body);
  if (!fields.header.empty()) body = DecodeLineBreaks(fields.header) + "\n\n" + body;
  if (!fields.footer.empty()) body += "\n\n" + DecodeLineBreaks(fields.footer);

  MailDraft draft{.to = Addresses(fields.to), .cc = Addresses(fields.cc), .body = isReply ? QuoteForReply(body) : body};
  const bool isPlainPanel = way.source != Source::Tree && !way.hasPattern;
  const bool showsNode =
      way.source == Source::Text && way.hasPattern && ActivePage() == "TextPanel" && selected->Parent();
  draft.subject = showsNode                                 ? selected->rec.name
                  : !fields.subject.empty() || isPlainPanel ? fields.subject
                                                            : GetDocumentDescription(document.tree).title;
  if (isReply && !fields.subject.empty()) draft.subject.insert(0, "Re: ");
  if (way.source == Source::Text && !TakePanelText(draft)) return;
  if (way.source == Source::Picture) {
    draft.body.clear();
    if (FileExists(ImagePanelFileName())) draft.attachments.push_back(ImagePanelFileName());
  }
  if (way.encrypts && !EncryptBody(draft)) return;
  if (withDocument && !AttachDocument(document, way, draft)) return;
  draft.subject = way.encrypts ? "" : InHeader(draft.subject);
  HandOver(draft);
}

void SendMailFromMenuItem(Command& command) {
  const Way* row = RowOf(kWays, command);
  if (!row) return;
  CommitEdits();
  Way way = *row;
  way.sendsTree |= command.ctrl && way.source == Source::Tree;
  way.encrypts |= command.shift && way.source != Source::Picture;
  Send(way, command.index);
}
const CommandEntry sendMailFromMenuItem{"SendMailFromMenuItem", SendMailFromMenuItem};

std::vector<MenuChoice> PatternChoices(const MenuItem&) {
  std::vector<MenuChoice> choices;
  for (const std::string& name : MailPatternNames()) {
    choices.push_back({.caption = "-> " + name + "...", .value = name, .index = static_cast<int>(choices.size()) + 1});
  }
  return choices;
}

void OfferWays(const MenuItem&) {
  ShowItem("SendMailFromTreeWithEncrypt", FindUserScript("Encrypt").has_value());
  ShowItem("ComSendMailWithEncrypt", FindUserScript("Encrypt2").has_value());
  const std::string& filter = Settings.prevFilterToMailBody;
  ShowItem("AddMailInfoToTreeWithPrevFilter", !filter.empty());
  CaptionItem("AddMailInfoToTreeWithPrevFilter",
              "<- " + ForMenu(filter, 40) + Say(" <- Outlook ﾌｫﾙﾀﾞ 'QZ へ' (&L)", " <- Outlook folder 'to QZ'(&L)"));
}
// Without a mail program there is nobody to write the mails, but some may have come.
void OfferMail(const MenuItem&) {
  const bool canSend = !Trim(Lists.mailCommands.Current()).empty() || HasMailProgram();
  ShowItem("Send", canSend || FolderExists(SettingsFolder() + "/Mail"));
  ShowItem("ComSends", canSend);
}
const MenuListEntry patterns{"MailInfo", PatternChoices};
const MenuRuleEntry rules[] = {
    {"PopupMenu2", OfferMail}, {"PopupMenu5", OfferMail}, {"Send", OfferWays}, {"ComSends", OfferWays}};

}  // namespace
