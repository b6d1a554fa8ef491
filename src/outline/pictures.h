// The small picture before each title, which tells what the node is.
#pragma once

#include <cstdint>

#include "outline/tree.h"

// As nodes hold them: each takes two places of the shared list.
enum class Picture : uint8_t {
  Func = 0,
  Class = 2,
  InData = 4,
  OutData = 6,
  InOutData = 8,
  TransFunc = 10,
  Part = 12,
  Return = 14,
  Argument = 16,
  Template = 18,
  If = 20,
  VirtualFunc = 22,
  While = 24,
  InRelation = 26,
  OutRelation = 28,
  Aggregation = 30,
  Composition = 32,
  Map = 34,
  Package = 36,
  ImagePart = 38,
  InlinePart = 40,
  GenRefPart = 42,
  InlineFunc = 44,
  Checked = 46,
  NotChecked = 48,
  Break = 50,
  Declaration = 52,
  Else = 54,
  ElseIf = 56,
  ReturnValue = 58,
  ArgumentVector = 60,
  Exit = 62,
  TransChecked = 64,
  TransNotChecked = 66,
  TransInData = 68,
  TransOutData = 70,
};

// By kind, signs, name, text and language. Functions need their keyword.
Picture ChoosePicture(const Node* node);

// Classifies the node's name and gives it its picture. Both do nothing while a document is being loaded or while
// pictures are switched off.
void UpdateNodeImage(Node* node);
void UpdateTreeImages(Tree& tree);
