// A mail from an outline: a node whose children say to whom it goes, "_to", "_subject" and the like, or a pattern that
// the user keeps.
#pragma once

#include <string>
#include <vector>

#include "outline/document.h"

struct MailFields {
  std::string to, cc, subject, header, body, footer;
};

enum class MailUse { First, Second, Third, Reply };  // "_to2" serves the second way to send alone, and wins there
// The nearest node around this one that holds fields; null without one.
Node* FindMailNode(Node* node);
// The text below a "_body" node, or of the whole mail node without one, is written as a text document would be.
MailFields FieldsOfNode(Document& document, Node* mail, const Node* selected, MailUse use);

// Of "MailInfo.pat", from 1.
MailFields FieldsOfPattern(int number);
std::vector<std::string> MailPatternNames();

std::string QuoteForReply(const std::string& body);
