#include "srcgen/driver.h"

#include <set>
#include <utility>

#include "base/encoding.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/markup.h"
#include "outline/names.h"
#include "outline/navigation.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/outline_text.h"
#include "outline/parts.h"
#include "outline/title.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/busy.h"
#include "settings/caption.h"
#include "settings/option.h"
#include "srcgen/generator.h"
#include "srcgen/node_comments.h"
#include "srcgen/output_files.h"
#include "srcgen/part_files.h"
#include "srcgen/text_generator.h"
#include "srcgen/whole_document.h"

namespace {

bool ConfirmTarget(const SourceRequest& request, const std::string& file) {
  if (HasExtension(file, ".pat")) return false;  // an outline is no target
  if (!FileExists(file)) return true;
  if (IsReadOnlyFile(file)) return false;
  if (!request.askOverwrite || Busy::With(Reason::Batch)) return true;  // nobody is there to answer
  if (!ConfirmOverwrite(file)) return SayRefused(Deed::Write, file), false;
  NoteAgreed(file);
  return true;
}

std::string ReportCorrections(const Corrections& found) {
  if (!found.ampersand && !found.lessThan) return {};
  const std::string count = std::to_string(found.count);
  const bool both = found.ampersand && found.lessThan;
  const std::string_view what = both ? "&& and < " : found.ampersand ? "&& " : "< ";
  const std::string_view japanese = both ? "&& と < が " : found.ampersand ? "&& が " : "< が ";
  const std::string_view unit = found.ampersand ? "ﾉｰﾄﾞで" : "個所(行)で";
  Remark(Say(std::string(japanese) + count + std::string(unit) + "見つかりました(出力ｿｰｽ修正済み)",
             std::string(what) + "Found in " + count + (found.ampersand ? " nodes" : " lines") +
                 " (output source corrected)"));
  return both || found.count < 2 ? "" : found.ampersand ? "&" : "<";
}

// Documents of texts only are those texts.
std::string ComposeTextDocument(GenerationRun& run, Node* first, Node* last, bool hasVrml) {
  const bool needsHeader = IsVrmlLanguage(run.language) && option::GenHeaderForVRML2 && !hasVrml;
  return (needsHeader ? "#VRML V2.0 utf8\n" : "") + WriteNodeTexts(run, first, last);
}

void Generate(GenerationRun& run) {
  Tree& tree = run.document.tree;
  Node* first = tree.Root()->FirstChild();
  if (first) {
    Node* last = tree.Root()->LastDescendant();
    if (const GlossaryText texts = IsGlossaryTextRange(first, last)) {
      run.marked = {};
      run.out.Raw(ComposeTextDocument(run, first, last, texts.hasVrml));
      return;
    }
  }
  ResetNodeLineNumbers(tree);
  const bool isOpen = std::ranges::any_of(Documents, [&](const Document& each) { return tree.OwnDocument() == &each; });
  const bool takesTime = tree.Count() > 30 && isOpen;
  if (takesTime) ShowTitleMessage("変換開始", "Conversion Started");
  run.generator->GenerateFile(run);
  if (takesTime) UpdateWindowTitle();
  tree.Root()->rec.srcFirstLine = 1;
  tree.Root()->rec.srcLastLine = run.out.HighestNodeLine();
}

bool HasOwnFile(const Node* node) {
  return IsClassNode(node) && !IsPackageNode(node) && !Contains(node->rec.name, "/");
}
// "package", "import", also as a text.
bool BeginsWithOneOf(std::string_view words, const Node* node) {
  const std::string text = IsTextBlockNode(node) ? GetNodeHeadText(node) + GetNodeBodyText(node) : node->rec.name;
  return (IsFuncNode(node) || IsTextBlockNode(node)) && HasWord(words, SplitAt(TrimLeft(text), " ").before);
}
bool IsFileHead(const Node* node) { return IsPackageNode(node) || BeginsWithOneOf(" package import ", node); }
bool NamesPackage(const Node* node) { return IsPackageNode(node) || BeginsWithOneOf(" package ", node); }

// A comment or a text belongs to the class behind it.
Node* OwnerOfRow(Node* node) {
  Node* const owner = NextSiblingWhere(node, HasOwnFile);
  return owner ? owner : PrevSiblingWhere(node, HasOwnFile);
}

// Where several sources were taken in, each begins behind the last class of the one before, and names its package.
const Node* FirstOfSource(const Node* top) {
  const Node* first = top;
  bool hasPackage = false;
  for (const Node* each = top; each && !(hasPackage && HasOwnFile(each)); each = each->PrevSibling()) {
    hasPackage = hasPackage || NamesPackage(each);
    first = each;
  }
  return first;
}

// The source of one class, below what heads its file.
std::string GenerateClass(Document& document, const std::string& file, Node* top) {
  Busy busy(Reason::Generating);
  GenerationRun run(document);
  run.fileName = file;
  Node* const root = document.tree.Root();
  if (WantsFileComment(run)) WriteTextAndFiles(run, root);
  const Node* const source = FirstOfSource(top);
  for (Node* node = root->FirstChild(); node; node = node->NextSibling()) {
    if (IsPartNode(node) && HasLinkedFile(node)) continue;  // that one holds its classes
    Node* const owner = OwnerOfRow(node);
    Node* const head = HasOwnFile(node) ? nullptr : NextSiblingWhere(node, IsFileHead);
    const bool isHead = head && FirstOfSource(OwnerOfRow(head)) == source && FirstOfSource(owner) == source;
    if (isHead || owner == top) run.generator->GenerateNodes(run, node, node->LastDescendant());
  }
  return run.out.TakeText();
}

bool HasClass(const std::string& outline, const std::string& name, int language) {
  Document other{{.fileName = outline}, language};
  ParseTreeFile(other.tree, TextFromFile(ReadFile(outline).value_or("")));
  for (Node* row = other.tree.Root(); row; row = row->Next()) {
    ParseNodeTitle(row);
    if (HasOwnFile(row) && FileNameOfClass(row) == name) return true;
  }
  return false;
}

// The file of a class that has another name now, or is gone, would define it a second time. One that a row still names,
// or that another outline beside it writes, is wanted.
void DeleteOldClasses(const Document& document, const std::string& folder, const std::set<std::string>& written) {
  for (const std::string& file : FilesWrittenFor(document)) {
    const std::string name(BaseNameOf(file));
    if (FolderOf(file) != folder || !HasExtension(file, ".java") || written.contains(file)) continue;
    const Regex type(R"(\b(class|enum|interface|record) )" + Regex::Escape(name) + R"(\b)");
    if (!type.Matches(ReadFile(file).value_or(""))) continue;
    const Node* row = document.tree.Root()->Next();
    while (row && !MentionsName(row, name, document.language)) row = row->Next();
    const bool isOfOther = !row && std::ranges::any_of(ListFolder(folder), [&](const FolderEntry& each) {
      const std::string outline = CombinePath(folder, each.name);
      return HasExtension(outline, ".pat") && outline != document.fileName &&
             (BaseNameOf(outline) == name || HasClass(outline, name, document.language));
    });
    if (!row && !isOfOther && DeleteGenerated(document, file))
      SayBesides(std::string(FileNameOf(file)) + Say(" を削除しました", " was deleted"));
  }
}

// Each class at the top of a Java document in a file of its own. Nothing is written unless everything may be.
SourceResult GenerateClassFiles(Document& document, const SourceRequest& request, const std::string& fileName,
                                Node* selected) {
  struct ClassFile {
    std::string name;
    Node* top;
  };
  std::vector<ClassFile> files;
  for (Node* node = document.tree.Root()->FirstChild(); node; node = node->NextSibling()) {
    if (!HasOwnFile(node)) continue;
    files.push_back({CombinePath(FolderOf(fileName), FileNameOfClass(node) + LowerCase(ExtensionOf(fileName))), node});
  }
  SourceResult result;
  for (const ClassFile& file : files) {
    if (!ConfirmTarget(request, file.name)) return result;
  }
  ResetNodeLineNumbers(document.tree);
  for (const ClassFile& file : files) {
    const int before = LeftOut();
    if (!WriteSource(document, file.name, GenerateClass(document, file.name, file.top))) {
      if (LeftOut() == before) return result;
      continue;
    }
    // The one that the user works on is shown.
    const bool isSelected = AncestorWhere(selected, [&](const Node* node) { return node == file.top; });
    if (isSelected || result.fileName.empty()) result.fileName = file.name;
  }
  result.done = !files.empty();
  std::set<std::string> written;
  for (const ClassFile& file : files) written.insert(file.name);
  if (result.done) DeleteOldClasses(document, std::string(FolderOf(fileName)), written);
  return result;
}

}  // namespace

SourceResult GenerateSourceFile(Document& document, const SourceRequest& request) {
  SourceResult result;
  result.fileName = request.fileName;
  const bool toFile = request.target == Target::File;
  if (!GetTreeGenerator(document)) {
    const std::string language(Languages[document.language].displayName);
    ShowMessageLang(language + " のｿｰｽは生成できません", "No source can be generated in " + language);
    return result;
  }
  const NodeRef selection = request.selection;
  if (toFile && !ConfirmTarget(request, result.fileName)) return result;
  if (request.selection && !selection) return result;  // deleted while the question stood there

  GetTreeGenerator(document)->PrepareDocument(document);
  if (toFile && option::GenFilePerClass && IsJavaLanguage(document.language) && !document.role.isPart) {
    WholeDocument whole(document);
    return GenerateClassFiles(whole, request, result.fileName, whole.Of(document.tree.Selected()));
  }

  Corrections corrections;
  {
    Busy busy(Reason::Generating);
    WholeDocument whole(document);
    GenerationRun run(whole, request.target);
    run.fileName = result.fileName;
    run.selection = whole.Of(request.selection);
    if (request.followsMark && run.table->followsMark) run.marked = whole.Of(MarkedSiblings(document));
    run.testProgram = request.testProgram;
    run.out.recordLines = !IsTextLanguage(document.language) || option::GenLineNumOnGenText;
    Generate(run);
    result.text = run.out.TakeText();
    result.fileName = run.fileName;
    result.onlyMarked = run.marked.first;
    corrections = run.corrections;
    corrections.first = whole.OwnRow(corrections.first);
  }
  if (toFile) {
    const std::string text = std::exchange(result.text, {});
    if (!WriteSource(document, result.fileName, text)) return result;
    GetTreeGenerator(document)->FinishFile(document, result.fileName);
  }
  if (corrections.first) {
    document.tree.MakeVisible(corrections.first);
    document.tree.Select(corrections.first);
  }
  result.corrected = corrections.first != nullptr;
  result.find = ReportCorrections(corrections);
  result.done = true;
  return result;
}

std::string GenerateAside(Document& document, const std::string& file, Inclusions& all) {
  if (!GetTreeGenerator(document)) return {};
  GetTreeGenerator(document)->PrepareDocument(document);
  Busy busy(Reason::Generating);
  WholeDocument whole(document, {document.tree.Root(), document.tree.Root()->LastDescendant()}, &all);
  GenerationRun run(whole);
  run.fileName = file;
  std::swap(run.inclusions, all);
  Generate(run);
  std::swap(run.inclusions, all);
  return run.out.TakeText();
}

void ResetNodeLineNumbers(Tree& tree) {
  const bool isText = IsTextLanguage(GetTreeLanguage(tree.Root()));
  for (Node* node = tree.Root(); node;) {
    node->rec.srcFirstLine = node->rec.srcLastLine = -1;
    node = !isText && HasOwnLines(node) ? node->NextOutside() : node->Next();
  }
}

void GenerateNodeRange(GenerationRun& run, Node* first, Node* last, int baseLevel) {
  RunScope scope(run, GetNodeLanguage(first));
  if (!run.generator) return;
  if (IsVrmlLanguage(run.language)) {
    while (first != last && IsOutNode(first) && first->NextSibling()) first = first->NextSibling();
  }
  run.baseLevel = baseLevel;
  run.generator->GenerateNodes(run, first, last);
}

std::string GenerateInPlace(Document& document, Node* first, Node* last, bool isAsTyped, bool completes) {
  Busy busy(Reason::Generating);
  WholeDocument whole(document, {first, last});
  const SourceRange rows = whole.Of({first, last});
  GenerationRun run(whole, Target::Clipboard);
  run.out.recordLines = false;
  run.isInPlace = true;
  run.isAsTyped = isAsTyped;
  run.completes = completes;
  GenerateNodeRange(run, rows.first, rows.last);
  return run.out.TakeText();
}

std::string GenerateRangeToText(Document& document, Node* first, Node* last, Target target) {
  Busy busy(Reason::Generating);
  WholeDocument whole(document);
  const SourceRange rows = whole.Of({first, last});
  GenerationRun run(whole, target);
  run.out.recordLines = false;
  // Chapters that are wanted themselves are written, also when they have pages of their own.
  const Node* root = document.tree.Root();
  const bool isWhole = first == root->FirstChild() && last == root->LastDescendant();
  if (IsTextLanguage(run.language) && !isWhole) run.selection = rows.first;
  const bool isDocumentation =
      run.generator && !IsTextLanguage(run.language) && AncestorWhere(first->Parent(), IsDocNode);
  isDocumentation ? WriteEmbeddedDoc(run, rows.first, rows.last) : GenerateNodeRange(run, rows.first, rows.last);
  return run.out.TakeText();
}
