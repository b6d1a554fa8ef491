#include "entry/typed_title.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "base/languages.h"
#include "base/source_tokens.h"
#include "base/text.h"
#include "editing/edit.h"
#include "entry/conversion/source_line.h"
#include "entry/source_rows.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "outline/source_scan.h"
#include "outline/title.h"

// A title would be cut there: within "print("a // b")", before the 2 of "y = a // 2".
static bool HoldsMarkOfSource(std::string_view typed, int language) {
  const size_t mark = FindLineCommentPos(typed);
  const bool isQuoted = (mark != typed.npos && FindTitleMark("//", typed, language) != mark) ||
                        (Contains(typed, "%%") && FindTitleMark("%%", typed, language) == typed.npos);
  const std::string_view title = typed.substr(0, mark);
  const bool saysKind =
      std::ranges::any_of(NodeKindSuffixes, [&](std::string_view kind) { return Contains(title, kind); });
  return isQuoted || (mark != typed.npos && !saysKind && TokensOf(typed, language).comment.empty());
}

std::string TitleFromTyped(Node* node, const std::string& typed) {
  const int language = GetNodeLanguage(node);
  if (!IsProgrammingLanguage(language) || !node->Parent() || node->HasChildren()) return typed;
  const std::vector<std::string> code = TokensOf(typed, language).code;  // "i++;  // why" ends with it, too
  const bool isStatement = !code.empty() && (code.back() == ";" || HoldsMarkOfSource(typed, language));
  if (!isStatement || !ReadsAsSource(typed, language)) return typed;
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
