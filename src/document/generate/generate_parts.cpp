#include <utility>

#include "base/language_facts.h"
#include "base/paths.h"
#include "document/generate/generate_command.h"
#include "outline/file_names.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/written_files.h"
#include "settings/lists.h"
#include "srcgen/part_files.h"

namespace {

// "Getters": these members stand in the source already, and no compiler takes them a second time.
bool IsOnlyInSource(const Node* node) {
  const int language = GetTreeLanguage(node);
  return LacksExtension(GetNodeHeadText(node)) &&
         (IsBasicLanguage(language) || (DeclaresAtTop(language) && IsHolderNode(node)));
}

// The file that a part or folder node is written to; empty when it names none.
std::string FileOfPart(const Node* node) {
  const Document& document = DocumentOf(node);
  std::string name = GetNodeHeadText(node);
  if (IsFolderNode(node) && IsTextLanguage(document.language)) {
    if (name.empty()) return {};
    for (const Node* folder = node->Parent(); folder; folder = folder->Parent()) {
      const std::string head = GetNodeHeadText(folder);
      const size_t end = head.rfind('/');
      if (IsFolderNode(folder) && end != std::string::npos) name = head.substr(0, end) + "/" + name;
    }
  } else if (!IsPartNode(node) || IsInlineNode(node) || IsPartOfOwnSource(node) || IsOnlyInSource(node)) {
    return {};
  } else {
    const std::string base(WithoutExtension(name)), documentName = GetDocumentBaseName(document);
    if (base.empty() || base == "_") {
      name = documentName + LowerCase(ExtensionOf(name));
    } else if (LacksExtension(name)) {
      name += ".pat";
    } else if (name.starts_with('_')) {
      name.insert(0, documentName);
    }
  }
  if (LacksExtension(name)) return {};
  return ResolveBeside(document, name);
}

// The scripts of a page stand in it, but code of PHP can have files of its own.
bool IsSkipped(const Node* node) {
  const ScriptBlock script = FindScriptBlock(node);
  return IsForReaders(node) || IsPathNode(node) || IsDirectiveNode(node) || IsColorNode(node) ||
         (script && script.language != kPHP2) || IsTextBlockNode(node);
}

bool IsWritten(const Node* node, std::string_view file, bool pages, bool testProgram) {
  const std::string extension = LowerCase(ExtensionOf(file));
  if (IsInScriptBlock(node) && extension != ".php") return false;
  if (extension == ".pat" || extension == ".txt" || extension == ".js" || extension == ".svg") return true;
  if (extension.find(".htm") != std::string::npos) return !IsStaticNode(node);
  if (extension == ".css" && pages) return true;
  return !pages && !IsTextLanguage(GetTreeLanguage(node)) && !IsImageFileName(file) &&
         (!testProgram || IsTestProgNode(node->Parent()));
}

}  // namespace

std::vector<std::string> GenerateAllPartFiles(Document& document, const PartPageWriter& pages, bool testProgram) {
  const RowsRun run;
  std::vector<std::string> files;
  const auto write = [&](Node* node, const std::string& file) {
    const NodeRef held = node;
    const bool isPage = pages && HasExtension(file, ".pat");
    const std::string written =
        isPage ? pages(node, ChangeExtension(file, ".html")) : GeneratePartFile(document, file, node);
    if (!held) return false;  // deleted while a message stood there
    if (!written.empty()) {
      AddRecentFile(written, 0);
      files.push_back(written);
    }
    return true;
  };
  std::vector<std::pair<NodeRef, std::string>> texts;  // of pages: who names such a file comes first
  for (Node* node = document.tree.Root()->FirstChild(); node;) {
    if (IsSkipped(node)) {
      node = node->NextOutside();
      continue;
    }
    const std::string file = node->HasChildren() || IsFolderNode(node) ? FileOfPart(node) : std::string();
    if (!file.empty() && IsWritten(node, file, static_cast<bool>(pages), testProgram)) {
      if (IsTextLanguage(document.language) && IsHtmlFileName(file)) {
        texts.emplace_back(node, ChangeExtension(file, ".txt"));
      } else if (!write(node, file)) {
        break;
      }
    }
    node = node->Next();
  }
  for (const auto& [node, file] : texts) {
    if (node && file != GetSrcFileName(document)) write(node, file);  // which has their words
  }
  return files;
}
