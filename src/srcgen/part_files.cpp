#include "srcgen/part_files.h"

#include <algorithm>

#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/markup.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/parts.h"
#include "platform/files.h"
#include "settings/busy.h"
#include "settings/option.h"
#include "settings/written_files.h"
#include "srcgen/driver.h"
#include "srcgen/generator.h"
#include "srcgen/indentation.h"
#include "srcgen/node_comments.h"
#include "srcgen/output_files.h"
#include "srcgen/source_text.h"

namespace {

constexpr std::string_view kSections[] = {"private", "protected", "public", "published"};

std::string_view SectionWord(std::string_view line) {
  std::string_view word = Trim(line);
  if (word.ends_with(':')) word.remove_suffix(1);
  return std::find(std::begin(kSections), std::end(kSections), word) == std::end(kSections) ? "" : word;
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
  return result + "\n";
}

void WriteInlinePart(GenerationRun& run, Node* part) {
  // A part can't hold itself.
  if (std::find(run.openParts.begin(), run.openParts.end(), part) != run.openParts.end()) return;
  run.openParts.push_back(part);
  GenerateNodeRange(run, part->FirstChild(), part->LastDescendant());
  run.openParts.pop_back();
}

void IncludeLinkedFile(GenerationRun& run, const std::string& file, Node* node) {
  if (!MayTakeIn(run.document.fileName, file)) return;
  const std::optional<std::string> bytes = ReadFile(file);
  if (!bytes) return;
  const bool hasSections = (IsCppFamilyLanguage | IsPascalLanguage)(run.language);
  const bool isPage = HasExtension(file, ".html");
  Access& open = (run.blocks.empty() ? run.outerSection : run.blocks.back().section).access;
  const int level = node->Level() - 1;
  for (const std::string& line : Lines(TextFromOutside(*bytes))) {
    if (isPage && (EqualsNoCase(Trim(line), "<html>") || EqualsNoCase(Trim(line), "</html>"))) continue;
    if (const std::string_view section = SectionWord(line); hasSections && !section.empty()) {
      if (AccessOf(section) == open) continue;
      open = AccessOf(section);
      WriteIndentedLine(run, node, level - 1, std::string(section) + ":");
    } else if (hasSections && line.ends_with(':')) {
      run.out.Line(node, line);
    } else {
      WriteIndentedLine(run, node, level, line);
    }
  }
  if (hasSections && run.pass != Pass::Declare) run.out.BlankLineOnce();
}

std::string GeneratePartFile(Document& document, const std::string& file, Node* part, std::string* text) {
  Node* first = IsFolderNode(part) ? part : part->FirstChild();
  if (file.empty() || !first) return {};
  const int language = HasExtension(file, ".pat") ? document.language : GetPartLanguage(file, document.language);
  const std::string target = HasExtension(file, ".pat") ? ChangeExtension(file, Languages[language].extension) : file;
  std::string content;
  {
    Busy busy(Reason::Generating);
    GenerationRun run(document, Target::PartFile);
    run.fileName = run.partFileName = target;
    run.part = part;
    run.out.recordLines = false;
    RunScope scope(run, language);
    run.baseLevel = first->Level() - 1;
    if (IsGlossaryTextRange(first, part->LastDescendant())) {
      if (!run.generator) return {};
      content = WriteNodeTexts(run, first, part->LastDescendant());
    } else if (run.generator) {
      run.generator->GenerateNodes(run, first, part->LastDescendant());
      content = run.out.TakeText();
      if (IsTextLanguage(language) && option::DeleteHtmlTags) content = StripTagsAndNoteMarks(content);
    } else {
      return {};
    }
  }
  if (!MayWriteTo(document.fileName, target)) return {};
  MakeFolders(std::string(FolderOf(target)));
  if (!WriteSource(document, target, content)) return {};
  if (text) *text = std::move(content);
  return target;
}

void GenerateMissingCssParts(Document& document, const Node* node) {
  for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (!IsPartNode(child) || !child->HasChildren()) continue;
    const std::string file = CombinePath(FolderOf(document.fileName), SourceHead(child));
    if (file.ends_with(".css") && !FileExists(file)) GeneratePartFile(document, file, child);
  }
}
