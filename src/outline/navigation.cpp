#include "outline/navigation.h"

#include "base/languages.h"
#include "base/paths.h"
#include "outline/markup.h"
#include "outline/node_files.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "settings/option.h"

namespace {

bool IsContent(const Node* node) { return !IsForReaders(node) && !IsCommentLikeNode(node); }

bool IsItem(const Node* node) {
  return IsTrunkNode(node) && !IsOptionSettingNode(node) && !IsLinkCommentNode(node) && !IsPartOrTextNode(node) &&
         !IsCategoryNode(node);
}
// What a text or a page writes as a heading. A folder has one in pages alone.
bool IsHeading(const Node* node, bool inPage) {
  const bool isMark = IsDirectiveNode(node) || IsPatternNode(node) || IsRoleNode(node) || IsPathNode(node) ||
                      IsPartOrProgNode(node) || IsTestProgNode(node) || (IsFolderNode(node) && !inPage) ||
                      node->rec.name == "_url" || (node->rec.name == "_continued" && node->HasChildren());
  return IsItem(node) && !isMark && IsContent(node) && !IsWrittenAsTag(node) &&
         !(IsExcludedNode(node) && IsTextLanguage(GetTreeLanguage(node)));
}
// Headings in it are among those around it. A list numbers its items.
bool IsInPlace(const Node* node) {
  const bool isList = NodeNamed{"ol"}(node) || NodeNamed{"ul"}(node);
  return IsPartInPlace(node) || (!isList && IsTextLanguage(GetTreeLanguage(node)) && IsWrittenAsTag(node));
}

}  // namespace

Node* GetNextNodeAtSameLevel(const Node* node) {
  if (!node) return nullptr;
  const int level = node->Level();
  Node* next = node->NextOutside();
  while (next && next->Level() != level) next = next->Next();
  return next;
}

Node* GetPrevNodeAtSameLevel(const Node* node) {
  if (!node) return nullptr;
  if (node->PrevSibling()) return node->PrevSibling();
  Node* previous = node->Prev();
  while (previous && previous->Level() != node->Level()) previous = previous->Prev();
  return previous;
}

Node* GetNextNodeAtSameDepth(const Node* node) {
  if (!node) return nullptr;
  if (node->NextSibling()) return node->NextSibling();
  const Node* parent = node->Parent();
  if (parent && parent->NextSibling() && parent->NextSibling()->HasChildren())
    return parent->NextSibling()->FirstChild();
  const Node* group = parent && parent->Parent() ? parent->Parent()->NextSibling() : nullptr;
  return group && group->HasChildren() ? group->FirstChild()->FirstChild() : nullptr;
}

Node* GetSameIndexNodeInNextGroup(const Node* node) {
  if (!node || !node->Parent()) return nullptr;
  const size_t index = node->SiblingIndex();
  for (Node* group = node->Parent()->NextSibling(); group; group = group->NextSibling()) {
    if (Node* child = ChildAt(group, index)) return child;
  }
  return nullptr;
}

Node* GetSameIndexNodeInPrevGroup(const Node* node) {
  if (!node || !node->Parent()) return nullptr;
  const size_t index = node->SiblingIndex();
  for (Node* group = node->Parent()->PrevSibling(); group; group = group->PrevSibling()) {
    if (Node* child = ChildAt(group, index)) return child;
  }
  return nullptr;
}

Node* FindNextNodeAtSamePosition(const Node* node, const Node* end) {
  const size_t index = node->SiblingIndex();
  for (Node* next = node == end ? nullptr : node->Next(); next; next = next == end ? nullptr : next->Next()) {
    // The first of a group leads to the one wanted, so that a long group isn't counted again for each of its nodes.
    if (next->Level() != node->Level() || next->PrevSibling()) continue;
    Node* found = ChildAt(next->Parent(), index);
    if (found && (!end || !end->Owner().IsBefore(end, found))) return found;
  }
  return nullptr;
}

Node* GetFolderRootNode(Node* node) {
  Node* folder = FindFolderNode(node);
  return folder ? folder : node->Owner().Root();
}

namespace {

// A member of a class can be declared in one place and defined in another one: what stands between isn't its own.
bool HasTwoPlaces(const Node* node) {
  return IsLeafNode(node) ? IsStaticNode(node) && IsClassNode(MemberOwner(node)) : HasArgumentOrTransSign(node);
}
// With the remark above it.
int EndOfDeclaration(const Node* node) {
  const int from = node->rec.srcFirstLine;
  const Node* next =
      NextSiblingWhere(node->NextSibling(), [&](const Node* each) { return each->rec.srcFirstLine > from; });
  const Node* owner = node->Parent();
  return next ? next->rec.srcFirstLine : IsClassNode(owner) ? owner->rec.srcLastLine : from + 1;
}

}  // namespace

int FirstLineOfDefinition(const Node* node) {
  if (!HasTwoPlaces(node)) return node->rec.srcFirstLine;
  const Node* end = node->NextOutside();
  for (const Node* each = node->Next(); each != end; each = each->Next()) {
    if (each->rec.srcFirstLine > node->rec.srcFirstLine) return each->rec.srcFirstLine - 1;
  }
  return node->rec.srcLastLine - (IsLeafNode(node) ? 0 : 1);
}

std::string FileNameOfClass(const Node* type) { return type->rec.name.substr(0, type->rec.name.find('<')); }

bool HasOwnLines(const Node* node) { return node->HasChildren() && IsForeignPartNode(node) && !IsPartInPlace(node); }

Node* FindTopOfSource(const Document& document, std::string_view file) {
  Node* const root = document.tree.Root();
  for (Node* node = root->FirstChild(); node; node = node->Next()) {
    if (HasOwnLines(node) && GetNodeFilePath(node) == file) return node;
  }
  const bool isOwn = option::GenFilePerClass && IsJavaLanguage(document.language) &&
                     FolderOf(file) == FolderOf(document.fileName) && HasExtension(file, ".java");
  const auto isTop = [name = BaseNameOf(file)](const Node* node) {
    return IsClassNode(node) && FileNameOfClass(node) == name;
  };
  Node* const top = isOwn ? FindChild(root, isTop) : nullptr;
  return top ? top : root;
}

Node* FindNodeForSourceLine(int line, Node* start) {
  const Node* const end = start->NextOutside();
  Node* first = FindChild(start, [](const Node* child) {
    return !IsLinkCommentNode(child) && !IsPartNode(child) && (IsCommentLikeNode(child) || !IsDirectiveNode(child));
  });
  Node *best = start, *next = nullptr;
  int distance = 9999, gap = 9999;
  for (Node* node = first; node && node != end; node = HasOwnLines(node) ? node->NextOutside() : node->Next()) {
    const int from = node->rec.srcFirstLine, to = node->rec.srcLastLine;
    if (from == line && (to == line || to == -1)) return node;
    if (from < 0 || from > line || to < line) continue;
    const int begin = line < EndOfDeclaration(node) ? from : FirstLineOfDefinition(node);
    if (begin <= line && line - begin < distance) {
      best = node;
      distance = line - begin;
    } else if (begin > line && begin - line < gap) {
      next = node;  // whose definition has remarks above it
      gap = begin - line;
    }
  }
  return best == start && next ? next : best;
}

Node* GetFirstContentChild(const Node* node) { return FindChild(node, IsContent); }

Node* GetContentChild(const Node* node, size_t index) {
  for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (IsContent(child) && index-- == 0) return child;
  }
  return nullptr;
}

size_t GetContentSiblingIndex(const Node* node) {
  size_t index = 0;
  for (const Node* each = node->PrevSibling(); each; each = each->PrevSibling()) index += IsContent(each);
  return index;
}

int GetSiblingItemNumber(const Node* node, const Node* from) {
  int number = 0;
  const bool isCategory = IsCategoryNode(node);
  for (const Node* each = node; each != from && each->PrevSibling();) {
    each = each->PrevSibling();
    number += isCategory ? IsTrunkNode(each) && each->rec.name == node->rec.name : IsItem(each);
  }
  return number;
}

const Node* OwnerOfHeading(const Node* node) {
  const Node* owner = node->Parent();
  while (IsInPlace(owner)) owner = owner->Parent();
  return owner;
}

int GetSiblingHeadingNumber(const Node* node, bool inPage, const Node* from) {
  if (IsCategoryNode(node)) return GetSiblingItemNumber(node, from);
  int number = 0;
  for (const Node* each = from ? from : OwnerOfHeading(node)->FirstChild(); each != node;) {
    number += IsHeading(each, inPage);
    each = IsInPlace(each) && each->HasChildren() ? each->FirstChild() : each->NextOutside();
  }
  return number;
}

std::optional<int> GetCheckedPercentage(const Node* node) {
  int checked = 0, open = 0;
  for (const Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (IsTransNode(child)) continue;
    checked += IsClassNode(child);
    open += IsVirtualNode(child);
  }
  return checked + open == 0 ? std::nullopt : std::optional(100 * checked / (checked + open));
}

int GetNodeOutputLevel(const Node* node) {
  if (!node) return 0;
  const auto hasLevel = [](const Node* each) {
    return !IsWrittenAsTag(each) && !IsPartNode(each) && each->rec.name != "_continued";
  };
  if (option::OutputLevelFromFolder) {
    int level = IsWrittenAsTag(node) ? 0 : 1;
    for (const Node* each = node->Parent(); each && each->Parent() && !IsFolderNode(each); each = each->Parent()) {
      level += hasLevel(each);
    }
    return level;
  }
  int level = node->Level();
  for (const Node* each = node->Parent(); each; each = each->Parent()) level -= !hasLevel(each);
  return level;
}
