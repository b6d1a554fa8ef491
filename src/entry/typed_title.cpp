#include "entry/typed_title.h"

#include <string>
#include <vector>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "editing/edit.h"
#include "entry/conversion/source_line.h"
#include "entry/source_rows.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/parts.h"

std::string TitleFromTyped(Node* node, const std::string& typed) {
  const int language = GetNodeLanguage(node);
  if (!IsProgrammingLanguage(language) || !node->Parent() || node->HasChildren()) return typed;
  const std::vector<std::string> code = TokensOf(typed, language).code;  // "i++;  // why" ends with it, too
  if (code.empty() || code.back() != ";" || !ReadsAsSource(typed, language)) return typed;
  const std::vector<SourceLine> lines = SplitIntoLines(typed, language, true);
  if (lines.size() != 1 || lines[0].endsBlock) return typed;
  const KeptElsewhere kept;
  const NodeRef before = node->PrevSibling();
  const EnteredLine entered = EnterRow({Place::Before, node}, lines[0]);
  Node* const first = before ? before->NextSibling() : node->Parent()->FirstChild();
  const bool isOne = first == entered.last && !first->HasChildren() && !HoldsSourceLines(first);
  const std::string title = first->title + (GetNodeHeadText(first).empty() ? "" : " // ") + first->text;
  EraseRows(first, node->PrevSibling());
  return isOne ? title : typed;
}
