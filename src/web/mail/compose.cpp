#include "web/mail/compose.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "editing/program/operand.h"
#include "outline/description.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/styles.h"
#include "settings/busy.h"
#include "settings/lists.h"
#include "srcgen/generator.h"
#include "srcgen/run.h"

namespace {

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
  if (!node->HasChildren()) return GetNodeBodyText(node);
  if (node->FirstChild() != node->LastChild()) SetMark(document, node->LastChild());
  return TextOf(document, node->FirstChild(), node->LastChild());
}

// The number behind a field's name says which way to send takes it.
std::string_view WithoutNumber(std::string_view name, MailUse& use) {
  use = name.ends_with('2') ? MailUse::Second : name.ends_with('3') ? MailUse::Third : MailUse::First;
  return use == MailUse::First ? name : name.substr(0, name.size() - 1);
}

}  // namespace

Node* FindMailNode(Node* node) {
  while (node && (IsInNoteNode(node) || !HasMailFieldChild(node))) node = node->Parent();
  return node;
}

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
