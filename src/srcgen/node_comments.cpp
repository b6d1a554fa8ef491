#include "srcgen/node_comments.h"

#include <vector>

#include "base/text.h"
#include "outline/declarations.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/lists.h"
#include "settings/menu_model.h"
#include "settings/option.h"
#include "srcgen/generator.h"
#include "srcgen/indent.h"
#include "srcgen/part_files.h"
#include "srcgen/statements.h"

namespace {

bool IsOffered(const Option& option) {
  const MenuItem* item = FindItem(option.name);
  return option && (!item || !item->hidden);
}

// "composition of Wheel Door", for a class that only holds others.
std::string DescribeRelation(const Node* node) {
  const std::string_view kind = IsPackageNode(node) && !IsRubyLanguage(GetTreeLanguage(node)) ? "package"
                                : IsCompositionNode(node)                                     ? "composition"
                                : IsMapNode(node)                                             ? "map"
                                : IsAggregationNode(node)                                     ? "aggregation"
                                                                                              : "";
  std::string text(kind);
  if (text.empty() || !FindChild(node, IsClassNode)) return text;
  text += " of";
  for (const Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (IsClassNode(child)) text.append(" ").append(child->rec.name);
  }
  return text;
}

std::string DescribeConstructor(const Node* node) {
  if (!IsFuncOrVirtualNode(node)) return {};
  const std::string_view verb = IsConstructorNode(node)  ? "Constructs the "
                                : IsDestructorNode(node) ? "Destructs the "
                                                         : "";
  if (verb.empty() || !IsOffered(option::GenComForConstructor)) return {};
  const Node* owner = MemberOwner(node);
  const std::string name(IsClassNode(owner)        ? SplitAt(owner->rec.name, "<").before
                         : node->rec.Unqualified() ? ""
                                                   : node->rec.Qualifier());
  return name.empty() ? "" : std::string(verb) + name + ".";
}

void AddTagLines(std::string& text, std::string_view tag, const std::vector<Node*>& nodes) {
  for (const Node* child : nodes) {
    if (!text.empty()) text += '\n';
    text.append(tag).append(child->rec.name).append(" ").append(DecodeLineBreaks(SourceBody(child)));
    text.erase(TrimRight(text).size());
  }
}

std::string CommentedText(const GenerationRun& run, const Node* node) {
  std::string text = ComposeNodeComment(run, node).value_or("");
  if (!HasWord(" _ _ccomment _cbcomment _comment ", node->rec.name)) return text;
  const std::string head = DecodeLineBreaks(SourceHead(node));
  return head.empty() || text.empty() ? head + text : head + "\n" + text;
}

}  // namespace

NodePrograms& Programs() {
  static NodePrograms programs;
  return programs;
}

std::optional<std::string> ComposeNodeComment(const Node* node, CommentParts parts) {
  std::string text = parts.own ? DecodeLineBreaks(SourceBody(node)) : "";
  const bool isBlank = Trim(text).empty() && !GetNodeBodyText(node).empty();  // a blank as its note: it is to have none
  if (parts.added && node->HasChildren()) {
    const bool isProcedure = IsFuncOrVirtualNode(node);
    if (text.empty()) {
      if (IsClassNode(node) && option::AddUMLToClassCom) text = DescribeRelation(node);
      if (text.empty() && !isBlank) text = DescribeConstructor(node);
    }
    const int language = GetTreeLanguage(node);
    if (isProcedure && (IsCOrCppLanguage | IsJavaLanguage)(language) && IsOffered(option::AddArgComToFuncCom)) {
      if (IsCOrCppLanguage(language)) AddTagLines(text, "param:     ", ArgumentChildren(node));
      if (IsJavaLanguage(language)) AddTagLines(text, "@param     ", ArgumentChildren(node));
    }
    if (IsClassNode(node) && IsOffered(option::AddAuthorToClassCom)) {
      if (!text.empty()) text += '\n';
      text.append("@author   ").append(Lists.authors.Current());
    }
    if (isProcedure && option::AddThrComToFuncCom && IsJavaLanguage(language)) {
      AddTagLines(text, "@exception     ", ThrownClasses(node));
    }
  }
  if (Trim(text).empty()) return std::nullopt;
  return text;
}

std::string SeparateDashes(std::string_view text) {
  std::string result;
  for (const char c : text) {
    if (c == '-' && result.ends_with('-')) result += ' ';
    result += c;
  }
  return result;
}

namespace {
// "#: The most" documents what stands below it or before it.
std::string BehindMark(std::string_view mark, std::string_view text) {
  return std::string(mark == "# " && text.starts_with(':') ? "#" : mark).append(text);
}
// Java reads "\\u" as the start of a letter wherever it stands, and Basic goes on behind " _" in its remarks, too.
std::string WithoutSignsOfCode(const GenerationRun& run, std::string_view text) {
  if (IsJavaLanguage(run.language)) return ReplaceAll(text, "\\u", "\\ u");
  if (!IsBasicLanguage(run.language)) return std::string(text);
  std::string lines = ReplaceAll(std::string(text) + "\n", " _\n", "_\n");
  lines.pop_back();
  return lines;
}
}  // namespace

std::string Generator::CommentOut(GenerationRun& run, std::string_view content, const Node* node) const {
  const std::string text = WithoutSignsOfCode(run, content);
  const LanguageTable& table = (*run.table);
  const TKeywordCode code = node ? run.KeywordOf(node) : TKeywordCode{kNoKeyword};
  const bool isBlock = run.isInMacro || table.commentOutEnd == " */" || code == kwCComment || code == kwCBComment;
  // A backslash at the end would draw the next line into the comment.
  const bool isDocumentation = text.starts_with("!<") && IsCOrCppLanguage(run.language);  // "//!< the size"
  if (isBlock || (table.commentOut == "// " && text.ends_with('\\')))
    return (isDocumentation ? "/*" : "/* ") + ReplaceAll(text, "*/", "* /") + " */";
  if (isDocumentation) return "//" + text;
  return BehindMark(table.commentOut, text).append(table.commentOutEnd);
}

static void WriteNodeComment(GenerationRun& run, Node* node, const CommentForm& form, bool asLines) {
  std::string text = WithoutSignsOfCode(run, CommentedText(run, node));
  if (text.empty()) return;
  const bool isRoot = !node->Parent();
  const std::string indent = isRoot ? "" : NodeIndent(run, node);
  const auto write = [&](std::string_view start, std::string_view line) {
    run.out.Line(node, indent + std::string(start).append(line));
  };

  if (form.start.empty()) {
    for (const std::string& line : Lines(text)) {
      asLines ? write({}, run.generator->CommentOut(run, line, node)) : write({}, BehindMark(form.middle, line));
    }
    return;
  }
  if (asLines && !Contains(text, "\n")) return write({}, run.generator->CommentOut(run, text, node));
  const bool isC = IsCLanguage(run.language);
  if (isC && text.starts_with('\n')) text.erase(0, 1);
  if (form.end == "*/" || form.end == " */") text = ReplaceAll(text, "*/", "* /");
  if (form.end == "-->") text = SeparateDashes(text);
  write(form.start, {});
  for (const std::string& line : Lines(text)) write(isC && line.starts_with('*') ? " *" : form.middle, line);
  if (!form.end.empty()) write(form.end, {});
}

void WriteNotesAbove(GenerationRun& run, Node* top) {
  const std::string indent = NodeIndent(run, top);
  const Node* const end = top->NextOutside();
  for (Node* node = top; node != end;) {
    if (IsForReaders(node)) {
      node = node->NextOutside();
      continue;
    }
    std::string text = IsPartOrTextNode(node) ? "" : CommentedText(run, node);
    if (!text.empty() && IsLeafNode(node) && node != top) text.insert(0, node->rec.name + ": ");
    for (const std::string& line : Lines(text)) run.out.Line(top, indent + run.generator->CommentOut(run, line, node));
    node = node->Next();
  }
}

static void WriteBlockComment(GenerationRun& run, Node* node, bool asLines) {
  static constexpr CommentForm kPlain = {"/*", "   ", " */"}, kStarred = {"/*", " * ", " */"};
  const LanguageTable& table = (*run.table);
  const bool isInner = (node->Level() > 1 || run.KeywordOf(node) == kwBComment2) && !run.isInMacro;
  WriteNodeComment(run, node,
                   node->rec.name == "_ccomment"    ? kPlain
                   : node->rec.name == "_cbcomment" ? kStarred
                   : isInner                        ? table.innerComment
                                                    : table.comment,
                   asLines);
}

namespace {

std::string TextWithPrograms(const GenerationRun& run, Node* node) {
  std::string comment = ComposeNodeComment(run, node).value_or("");
  if (IsTextNode(node) && !comment.empty() && Programs().filter) {
    if (std::string filtered = Programs().filter(node, comment); !filtered.empty()) return filtered;
  }
  if (comment.empty() && (IsTextNode(node) || node->rec.name.empty()) && Programs().run) return Programs().run(node);
  return comment;
}

// A part of which only the name is at hand.
std::string WritePlaceholder(GenerationRun& run, Node* node) {
  if (run.partFileName.empty()) {
    return IsPartNode(node) ? run.generator->CommentOut(run, "placeholder for part", node) : "";
  }
  const std::string name = IsPartNode(node) ? std::string(FileNameOf(run.partFileName)) : BaseNameOf(run.partFileName);
  return run.generator->CommentOut(run, "placeholder for " + name, node);
}

bool WantsBlock(const Node* node) {
  if (!node->Parent()) return option::GenBlockFileComment;
  return IsClassNode(node) ? option::GenBlockClassComment : option::GenBlockFuncComment;
}

// A call in a function, whose children are what it takes: its comment stands behind it.
bool IsCallWithin(const Node* node) { return HasOnlyValueChildren(node) && IsFuncOrVirtualNode(node->Parent()); }

// "Bug 2.1 the title" above the text.
void WriteCategory(GenerationRun& run, Node* node, const Category& category) {
  const LanguageRow& language = Languages[run.language];
  CommentForm form = {language.commentStart, (*run.table).linePrefix, language.commentEnd};
  // A script can do without the marks of the page that holds it, and a module has to.
  if (form.start == "<!--" && (*run.table).comment.start == "//") form = {"//", form.middle, "//"};
  const std::string title = std::string(form.start)
                                .append(" ")
                                .append(category.caption)
                                .append(" ")
                                .append(MakeOutlineNumber(run, node))
                                .append(" ")
                                .append(SourceHead(node));
  WriteNodeComment(run, node, {title, form.middle, form.end == form.start ? "" : form.end}, false);
}

}  // namespace

std::string WriteTextAndFiles(GenerationRun& run, Node* node) {
  if (IsLinkCommentNode(node)) return {};
  if (IsPartNode(node) && node->HasChildren() && IsInlineNode(node)) {
    WriteInlinePart(run, node);
    return {};
  }
  std::string comment = TextWithPrograms(run, node);
  if (const std::string head = SourceHead(node);
      IsTextBlockNode(node) && head.starts_with('=') && (IsPerlLanguage | IsRubyLanguage)(run.language)) {
    comment = head + (comment.empty() ? "" : "\n" + comment);  // "=head1 NAME"
  }
  if (IsPartOrTextNode(node) || node->rec.name.empty()) {
    // A part with nodes below it is written from them: its file is a copy from the last run.
    const bool hasContent = IsPartNode(node) && node->HasChildren() && !IsTextLanguage(run.language);
    if (const LinkedFile link = GetNodeLinkedFile(node); link && !hasContent) {
      const bool isForeign = IsVrmlFileName(link.file) && !IsVrmlLanguage(run.language);
      if (!IsImageFileName(link.file) && !isForeign) IncludeLinkedFile(run, link.file, node);
      return {};
    }
    if (comment.empty()) return WritePlaceholder(run, node);
    if (!hasContent || IsMarkupLanguage(run.language)) return comment;
    if (!Contains(comment, "\n")) return run.generator->CommentOut(run, comment, node);
    WriteBlockComment(run, node, true);
    return {};
  }
  if (comment.empty() && SourceHead(node).empty()) return {};
  if (run.beginsFile) comment = ReplaceAll(comment, "\n", " ");

  if (const Category* category = FindCategory(node)) {
    WriteCategory(run, node, *category);
  } else if (IsBCommentNode(node)) {
    WriteBlockComment(run, node, false);
  } else if (comment.empty()) {
    return {};
  } else if (Contains(comment, "\n")) {
    WriteBlockComment(run, node, true);
  } else if (!node->Parent() || IsClassNode(node) ||
             (IsFuncOrVirtualNode(node) && node->HasChildren() && !IsCallWithin(node) &&
              run.KeywordOf(node) <= kNotClassified)) {
    WriteBlockComment(run, node, !WantsBlock(node));
  } else {
    return run.generator->CommentOut(run, comment, node);
  }
  return {};
}

bool IsForeignNote(const Node* node, int language) {
  const LanguageNote* note = FindLanguageNote(node);
  return note && !note->languages(language);
}

bool IsInterpreterLine(const Node* node) {
  const bool isFirst = node->Parent() && !node->Parent()->Parent() && !node->PrevSibling() && !node->HasChildren();
  if (!isFirst || !IsTextBlockNode(node)) return isFirst && node->rec.name.starts_with("#!");
  return SourceHead(node).starts_with("#!") || SourceBody(node).starts_with("#!");
}

bool WriteLanguageNotes(GenerationRun& run, Node* node) {
  if (IsInterpreterLine(node)) return false;
  if (IsForReaders(node) || (IsTextLanguage(run.language) && IsExcludedNode(node))) return true;
  if (const Category* category = FindCategory(node)) {
    WriteCategory(run, node, *category);
    return true;
  }
  if (!IsTextLanguage(run.language)) return IsForeignNote(node, run.language);
  const LanguageNote* note = FindLanguageNote(node);
  if (!note) return false;
  RunScope scope(run, note->language);
  if (run.generator && node->HasChildren()) {
    run.baseLevel = node->Level();
    run.generator->GenerateNodes(run, node->FirstChild(), node->LastDescendant());
  }
  return true;
}

std::string MakeOutlineNumber(GenerationRun& run, const Node* node) {
  std::string number;
  const int base = run.selectionBaseLevel;
  for (const Node* each = node; each->Parent() && each->Level() > base; each = each->Parent()) {
    if (run.target == Target::Panel) {
      number += "-";
      continue;
    }
    const int place = run.items.PlaceOf(each) - (each->Level() == base + 1 ? run.selectionBaseNumber : 0);
    const bool isLast = each == node && option::DeleteLastDot && node->Level() > base + 1;
    number.insert(0, std::to_string(place) + (isLast ? "" : "."));
  }
  if (IsCategoryNode(node) && (number.ends_with('.') || number.ends_with('-'))) number.pop_back();
  return number;
}
