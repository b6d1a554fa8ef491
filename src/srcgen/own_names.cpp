#include "srcgen/own_names.h"

#include "base/encoding.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/file_names.h"
#include "outline/names.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "platform/files.h"

namespace {

constexpr int kDeepest = 3;  // of files that take in others

std::optional<std::string> TextOf(const Document& document, const std::string& path) {
  const auto bytes = FileExists(path) && MayRead(document, path) ? ReadFile(path) : std::nullopt;
  return bytes ? std::optional(TextFromFile(*bytes)) : std::nullopt;
}

bool HoldsInFile(const Document& document, const std::string& file, const NodeTest& test, int depth) {
  const auto text = HasExtension(file, ".pat") ? TextOf(document, ResolveBeside(document, file)) : std::nullopt;
  if (!text) return false;
  Tree part(document.tree.OwnDocument());
  ParseTreeFile(part, *text);
  for (Node* node = part.Root(); node; node = node->Next()) ParseNodeTitle(node);
  return HoldsWithParts(document, part, test, depth);
}

// What a header of the project holds that nobody can read here is not known: an outline that calls a function means
// that one. Libraries have none of these names.
bool MayDefine(const Document& document, const std::string& folder, std::string_view include, std::string_view name,
               int depth) {
  const bool isOwn = include.starts_with('"');
  const std::string_view file = Trim(include.substr(0, include.size() - 1)).substr(include.empty() ? 0 : 1);
  if (file.empty()) return false;
  const std::string path = ResolveFile(folder, file);
  const auto text = TextOf(document, path);
  if (!text) return isOwn;
  if (HoldsWord(*text, name) && !Contains(*text, kPrintGuard)) return true;
  static const Regex kInclude("^[ \t]*#[ \t]*include[ \t]*");
  for (RegexMatch line = kInclude.Find(*text); line && depth < kDeepest; line = kInclude.Find(*text, line.End())) {
    const std::string_view rest = std::string_view(*text).substr(line.End());
    const std::string_view target = rest.substr(0, rest.find_first_of("\">\r\n", 1) + 1);
    if (MayDefine(document, std::string(FolderOf(path)), target, name, depth + 1)) return true;
  }
  return false;
}

bool Names(std::string_view source, std::string_view name, int language) {  // also "log::Trace"
  return SaysName(source, name, language) || !PlacesOf(source, name, language, NameRole::OfObject).empty();
}

bool Defines(const Node* node, const std::string& name, const Document& document, int language) {
  const std::string head = SourceHead(node);
  if (node->rec.name == "#include") {
    const bool isMarked = head.starts_with('"') || head.starts_with('<');
    return MayDefine(document, std::string(FolderOf(document.fileName)), isMarked ? head : "\"" + head + "\"", name, 0);
  }
  if (IsPartOrTextNode(node)) {
    const std::string text = GetNodeBodyText(node);
    return Contains(text, name + "(") || Contains(text, "sub " + name);
  }
  if (IsPatternOrCommentNode(node) || IsInNoteOrDocNode(node)) return false;
  const bool isDeclared = HoldsDeclarations(MemberOwner(node)) || !MemberOwner(node)->Parent();  // a part's top, too
  const bool isCall = Contains(head, "\"") || (IsScriptLanguage(language) && !node->HasChildren() && !head.empty());
  if (node->rec.name == name) return IsLeafNode(node) || (isDeclared && !isCall);
  const bool isDirective = node->rec.name.starts_with('#');
  return (isDeclared || isDirective) && (Names(node->rec.name, name, language) || Names(head, name, language));
}

}  // namespace

bool HoldsWithParts(const Document& document, const Tree& tree, const NodeTest& test, int depth) {
  return FindBelow(tree.Root(), [&](const Node* node) {
    const bool isPart = IsPartNode(node) && !node->HasChildren() && depth < kDeepest;
    return test(node) || (isPart && HoldsInFile(document, SourceHead(node), test, depth + 1));
  });
}

bool HasOwnName(GenerationRun& run, const std::string& name) {
  auto& own = run.features.ownPrints;
  if (!own) {
    own.emplace();
    const Document& document = run.document;
    for (const char* each : {"DebugPrint", "Trace"}) {
      const NodeTest defines = [&](const Node* node) { return Defines(node, each, document, run.language); };
      if (HoldsWithParts(document, document.tree, defines) ||
          HoldsInFile(document, document.role.parentFile, defines, 0)) {
        own->insert(each);
      }
    }
  }
  return own->contains(name);
}
