#include "srcgen/part_files.h"

#include <algorithm>
#include <optional>

#include "base/html_text.h"
#include "base/line_marks.h"
#include "base/paths.h"
#include "base/source_scanner.h"
#include "base/text.h"
#include "outline/file_lines.h"
#include "outline/file_names.h"
#include "outline/file_text.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "settings/busy.h"
#include "settings/option.h"
#include "srcgen/driver.h"
#include "srcgen/generator.h"
#include "srcgen/indent.h"
#include "srcgen/json_data.h"
#include "srcgen/output_files.h"
#include "srcgen/part_source.h"
#include "srcgen/whole_document.h"

namespace {

std::string_view SectionWord(std::string_view line) {
  std::string_view word = Trim(line);
  if (word.ends_with(':')) word.remove_suffix(1);
  return HasWord(" private protected public published ", word) ? word : "";
}

Access AccessOf(std::string_view word) {
  return word == "public" ? Access::Public : word == "protected" ? Access::Protected : Access::Private;
}

}  // namespace

std::string WriteNodeTexts(GenerationRun& run, Node* first, Node* last) {
  std::string result;
  for (Node* node = first; node; node = node == last ? nullptr : node->Next()) {
    if (IsGlossaryNode(node)) break;
    if (node != first) result += "\n\n";
    if (const std::string head = SourceHead(node); !head.empty()) {
      result += run.generator->CommentOut(run, DecodeLineBreaks(head), node) + "\n";
    }
    result += DecodeLineBreaks(SourceBody(node));
  }
  return RestoreLineMarkWords(result + "\n");
}

void WriteInlinePart(GenerationRun& run, Node* part) {
  // A part can't hold itself.
  if (std::find(run.openParts.begin(), run.openParts.end(), part) != run.openParts.end()) return;
  run.openParts.push_back(part);
  GenerateNodeRange(run, part->FirstChild(), part->LastDescendant());
  run.openParts.pop_back();
}

// How many braces are open before each line.
static std::vector<int> OpenBraces(std::string_view text, int language) {
  std::vector<int> open{0};
  int braces = 0;
  size_t lineEnd = text.find('\n');
  const auto passLines = [&](size_t end) {
    for (; lineEnd < end; lineEnd = text.find('\n', lineEnd + 1)) open.push_back(braces);
  };
  for (const SourceToken& token : ScanSource(text, language)) {
    passLines(token.begin);
    const std::string_view code = text.substr(token.begin, token.end - token.begin);
    braces += (code == "{") - (code == "}");
  }
  passLines(text.size());
  return open;
}

static void IncludeLines(GenerationRun& run, std::string_view text, Node* node) {
  const bool hasSections = (IsCppFamilyLanguage | IsPascalLanguage)(run.language);
  Access& open = (run.blocks.empty() ? run.outerSection : run.blocks.back().section).access;
  const int level = node->Level() - 1;
  const auto beginSection = [&](std::string_view section) {
    if (AccessOf(section) == open) return;
    open = AccessOf(section);
    WriteIndentedLine(run, node, level - 1, std::string(section) + ":");
  };
  const std::vector<std::string> lines = Lines(text);
  const std::vector<int> braces = hasSections ? OpenBraces(text, run.language) : std::vector<int>();
  for (size_t at = 0; at < lines.size(); ++at) {
    const std::string& line = lines[at];
    if (const std::string_view section = SectionWord(line); hasSections && !section.empty()) {
      braces[at] > 0 ? WriteIndentedLine(run, node, level, line) : beginSection(section);  // of a class in the text
    } else if (hasSections && line.ends_with(':')) {
      run.out.Line(node, line);
    } else {
      WriteIndentedLine(run, node, level, line);
    }
  }
  if (hasSections && run.pass != Pass::Declare) run.out.BlankLineOnce();
}

std::optional<std::string> ReadInto(const Document& document, const std::string& file, Inclusions& all) {
  constexpr size_t kMost = 100'000'000, kEach = 20'000, kDeepest = 100;
  if (all.size > kMost) return std::nullopt;
  std::optional<std::string> bytes = ReadFor(document, file);
  if (!bytes) return bytes;
  all.size += bytes->size() + kEach;
  all.changed = std::max(all.changed, TimeOfChange(file));
  if (all.size <= kMost && all.open.size() < kDeepest) return bytes;
  all.size = kMost + 1;  // said once
  LeaveOut(file + " は省きました ﾊﾟｰﾄの取り込みが多すぎます", file + " is left out: the parts take in too much");
  return std::nullopt;
}

std::string PieceOfCode(const std::string& text) {
  constexpr std::string_view kBegin = "<?php", kEnd = "?>";
  const std::string_view page = Trim(text);
  if (!Contains(page, "<?")) return text;
  std::string code =
      page.starts_with(kBegin) ? std::string(TrimLeft(page.substr(kBegin.size()))) : std::string(kEnd).append(page);
  const size_t end = code.rfind(kEnd);
  if (end == code.npos || code.find("<?", end) != code.npos) return code;
  const std::string_view steps = TrimRight(std::string_view(code).substr(0, end));
  const bool isEnded = code.ends_with(kEnd) && (steps.ends_with(';') || steps.ends_with('}'));
  if (!isEnded) return code.append("\n").append(kBegin);
  code.resize(steps.size());
  return code;
}

// A page has one body and one head, whatever pages it takes in.
static std::string PieceOfPage(const GenerationRun& run, const std::string& file, const std::string& text,
                               const Node* part) {
  if (run.language == kPHP2) return PieceOfCode(text);
  if (!IsMarkupLanguage(run.language) && !IsHtmlFileName(file)) return text;
  const auto isBody = [](const Node* each) { return IsElementNamed(each, "body"); };
  if (IsHtmlFileName(file) && AncestorWhere(part->Parent(), isBody)) {
    return ContentOfPart(part, file, text, run.fileName);
  }
  const auto begins = [&](std::string_view tag, std::string_view start) {  // what only the first line of all may say
    return StartsWithNoCase(tag, start) && tag.ends_with('>') &&
           (part->Level() > 1 || FindNoCase(run.out.Text(), start) < run.out.Text().size());
  };
  std::string result;
  for (const std::string& line : Lines(text)) {
    const std::string_view tag = Trim(line);
    const bool isHead = EqualsNoCase(tag, "<html>") || EqualsNoCase(tag, "</html>") || begins(tag, "<?xml ") ||
                        begins(tag, "<!doctype ");
    if (!isHead) result += line + "\n";
  }
  return result;
}

void IncludeLinkedFile(GenerationRun& run, const std::string& file, Node* node) {
  std::optional<std::string> text = PageOfTexts(run, file);
  if (!text) {
    const auto bytes = ReadInto(run.document, file, run.inclusions);
    if (!bytes) return;
    text = TextOfFile(file, *bytes);
  }
  IncludeLines(run, PieceOfPage(run, file, *text, node), node);
}

// "lib" is the outline "lib.pat".
static std::string FileNamedBy(const Document& document, const std::string& head) {
  return head.empty() ? head : ResolveBeside(document, head + (LacksExtension(head) ? ".pat" : ""));
}

std::string OutlineOfPart(const Document& document, const Node* part) {
  const std::string file = FileNamedBy(document, SourceHead(part));
  return HasExtension(file, ".pat") && FileExists(file) ? file : std::string();
}

void TellMissingParts(const Document& document, const Node* first, const Node* end) {
  for (const Node* node = first; node != end;) {
    if (IsExcludedNode(node) || IsForReaders(node)) {
      node = node->NextOutside();
      continue;
    }
    if (IsPartNode(node) && !node->HasChildren() && !HasLinkedFile(node)) {
      const std::string name = GetNodeHeadText(node);
      std::string file = GetNodeFilePath(node);
      if (file.empty()) file = FileNamedBy(document, name);
      if (!name.empty() && !IsUrl(name) && !FileExists(file)) {
        Busy::With(Reason::Batch) ? LeaveOutFile(file) : SayRefused(Deed::Read, file);
      }
    }
    node = node->Next();
  }
}

std::string GeneratePartFile(Document& document, const std::string& file, Node* part) {
  Node* first = IsFolderNode(part) ? part : part->FirstChild();
  if (file.empty() || !first) return {};
  const bool isCodeOfPage = HasExtension(file, ".php") && IsInScriptBlock(part) && !OpensPhp(first);
  const int language = HasExtension(file, ".pat") ? document.language
                       : HoldsFileLines(part)     ? int{kText}
                       : isCodeOfPage             ? int{kPHP2}
                                                  : GetPartLanguage(file, document.language);
  const std::string target = HasExtension(file, ".pat") ? ChangeExtension(file, Languages[language].extension) : file;
  // Messages about the file lead to them.
  const bool recordsLines = !IsTextLanguage(document.language);
  for (Node* node = first; recordsLines && node && node->IsInside(part); node = node->Next()) {
    node->rec.srcFirstLine = node->rec.srcLastLine = -1;
  }
  std::string content;
  {
    Busy busy(Reason::Generating);
    WholeDocument whole(document, {first, part->LastDescendant()});
    const SourceRange rows = whole.Of({first, part->LastDescendant()});
    GenerationRun run(whole, Target::PartFile);
    run.fileName = run.partFileName = target;
    run.part = whole.Of(part);
    run.out.recordLines = recordsLines;
    RunScope scope(run, language);
    run.baseLevel = first->Level() - 1;
    if (IsGlossaryTextRange(rows.first, rows.last)) {
      if (!run.generator) return {};
      content = WriteNodeTexts(run, rows.first, rows.last);
    } else if (run.generator) {
      if (isCodeOfPage) run.out.Line(run.part, "<?php");
      run.generator->GenerateNodes(run, rows.first, rows.last);
      content = run.out.TakeText();
      const bool areWords = IsTextLanguage(language) && IsTextLanguage(document.language) && !IsJsonPartNode(part);
      if (areWords && option::DeleteHtmlTags) content = StripTagsAndNoteMarks(content);
    } else {
      return {};
    }
  }
  // What was dropped stays the user's own as long as its row says the same.
  const bool isOfUser = DroppedTextOf(part) && !HasWritten(document, target);
  if (isOfUser && FileHolds(target, BytesOfSource(document, target, content))) return target;
  if (!WriteSource(document, target, content, true)) return {};
  return target;
}

void GenerateMissingCssParts(Document& document, const Node* node) {
  for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    const std::optional<std::string> sheet = StyleSheetPartFileOf(child);
    if (!sheet || !child->HasChildren()) continue;
    const std::string file = ResolveBeside(document, *sheet);
    if (!FileExists(file)) GeneratePartFile(document, file, child);
  }
}
