#include "srcgen/head_texts.h"

#include "base/text.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/part_tests.h"
#include "outline/text_scan.h"
#include "srcgen/expressions.h"
#include "srcgen/generator.h"
#include "srcgen/source_text.h"

namespace {

void DropEnd(std::string& text, std::string_view end) {
  if (EndsWithFirst(text, end)) text.resize(text.size() - end.size());
}

}  // namespace

std::string GetControlHeaderText(Node* node) {
  GenerationRun run(DocumentOf(node), Target::Panel);
  if (!run.generator) return {};
  run.out.recordLines = false;
  run.pass = IsTransNode(node) ? Pass::Define : Pass::Declare;
  std::string text = run.generator->MakeStatement(run, node).text;
  DropEnd(text, " {");
  DropEnd(text, ";");
  return text.starts_with("} ") ? text.substr(2) : text;
}

std::string GetClassHeaderText(Node* node) {
  GenerationRun run(DocumentOf(node), Target::Panel);
  if (!run.generator) return {};
  run.pass = Pass::Declare;
  std::string text = run.generator->MakeClassHead(run, node);
  if (text.empty() || !node->HasChildren()) return text;
  Node* next = node->NextSibling();
  return text + " {..." + (IsOutNode(next) ? GetClassTrailerText(next) : "}");
}

std::string GetClassTrailerText(Node* node) {
  if (!node) return {};
  const TypeAndName head = SplitTypeAndName(SourceHead(node), RunLanguage());
  const std::string value(TrimLeft(head.tail));
  if (!value.empty() && value[0] != '{') return "};";
  const std::string type = head.head.empty() ? "" : ", " + head.head;
  std::string text = "} " + node->rec.name + type;
  if (!value.empty()) return text + " = " + value + ";";
  if (const auto formula = FormulaTextOf(GetNextCodeSibling(node))) text.append(" ").append(*formula);
  return text + ";";
}
