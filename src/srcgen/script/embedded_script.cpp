#include "srcgen/script/embedded_script.h"

#include <algorithm>

#include "base/regex.h"
#include "base/text.h"
#include "outline/markup.h"
#include "outline/node_kinds.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/text_scan.h"
#include "srcgen/generator.h"
#include "srcgen/indent.h"
#include "srcgen/json_data.h"
#include "srcgen/node_comments.h"
#include "srcgen/script/markup_element.h"
#include "srcgen/tag_attributes.h"

namespace {

// The first nodes below the element can be its attributes.
struct Content {
  Node* first = nullptr;
  bool hasSource = false, hasLanguage = false;
};
Content ContentOf(const Node* element) {
  Content content{element->FirstChild()};
  if (OpensPhp(element)) return content;
  if (Contains("%?", element->rec.name.substr(0, 1))) {  // no element: all but its language are variables
    if (IsOutNode(content.first) && EqualsNoCase(content.first->rec.name, "language")) {
      content.first = content.first->NextSibling();
    }
    return content;
  }
  for (; IsScriptAttribute(content.first); content.first = content.first->NextSibling()) {
    const std::string name = LowerCase(content.first->rec.name);
    content.hasSource |= name == "src";
    content.hasLanguage |= name == "language" || name == "type";
  }
  return content;
}

std::string StartTag(GenerationRun& run, Node* element, std::string_view name, const Node* end) {
  const std::string attributes = MakeTagAttributes(run, element, {.scriptOnly = true, .end = end}).text;
  return "<" + std::string(name) + (attributes.empty() ? "" : " ") + attributes + ">";
}

// What is said about an element whose code stands below it is said in that code.
void WriteNoteInCode(GenerationRun& run, const Node* element) {
  const std::string note = OpensPhp(element) ? "" : DecodeLineBreaks(SourceBody(element));
  if (note.empty()) return;
  for (const std::string& line : Lines(note)) run.out.Line(nullptr, run.generator->CommentOut(run, line));
}
std::string NoteInCode(GenerationRun& run, const Node* element, int language) {
  RunScope scope(run, language);
  ScopedCapture capture(run.out);
  WriteNoteInCode(run, element);
  return capture.Take();
}

// The code below the line with this number.
std::string Generate(GenerationRun& run, Node* first, Node* last, int language, int line,
                     const Node* element = nullptr) {
  RunScope scope(run, language);
  if (!run.generator || !first) return {};
  const bool recordLines = run.out.recordLines;
  ScopedCapture capture(run.out);
  run.out.recordLines = recordLines;
  run.out.lineOffset = line;
  if (element) WriteNoteInCode(run, element);
  run.baseLevel = first->Level() - 1;
  run.generator->GenerateNodes(run, first, last);
  return capture.Take();
}

// Neither texts nor comments within the code may end the element, nor a section around it. Those in it end as they do.
std::string KeepInElement(std::string code, const std::string& name) {
  const std::string end = "</" + name;
  for (size_t at = 0; (at = FindNoCase(code, end, at)) != code.npos; at += end.size()) code.insert(at + 1, "\\");
  for (size_t at = 0, end = 0; (end = code.find("]]>", at)) != code.npos; at = end + 3) {
    if (code.find("<![CDATA[", at) >= end) code.insert(end + 2, " ");
  }
  return code;
}

// A comment ends with the block, a text doesn't.
std::string KeepInBlock(std::string_view code, const std::string& close) {
  std::vector<std::string> lines = Lines(code);
  for (std::string& line : lines) {
    const size_t comment = Contains(line, close) ? PosOutsideQuotes("//", line) : line.npos;
    if (comment != line.npos) {
      line = line.substr(0, comment) + ReplaceAll(line.substr(comment), close, close.substr(0, 1) + " >");
    }
  }
  return Join(lines, "\n");
}

// No text in it may end the element. A slash may have a backslash before it.
void WriteData(GenerationRun& run, Node* first) {
  const size_t start = run.out.Text().size();
  WriteJson(run, first);
  run.out.Rewrite(start, ReplaceAll(run.out.Text().substr(start), "</", "<\\/"));
}

void WriteCode(GenerationRun& run, Node* element, Node* first, int language) {
  RunScope scope(run, language);
  if (!run.generator || !first) return;
  const size_t start = run.out.Text().size();
  WriteNoteInCode(run, element);
  run.baseLevel = first->Level() - 1;
  run.generator->GenerateNodes(run, first, element->LastDescendant());
  run.out.Rewrite(start, KeepInElement(run.out.Text().substr(start), element->rec.name));
}

std::string TypeOf(const Node* element) {
  const Node* type = FindChild(element, [](const Node* each) { return EqualsNoCase(each->rec.name, "type"); });
  const std::string text =
      LowerCase(type ? SourceHead(type) : std::string(SplitAt(SourceHead(element), "type=").after));
  return std::string(SplitAt(Trim(text), " ").before);
}

// Hides the code from readers that don't know the element.
struct Frame {
  std::string_view open, close;
};
Frame FrameOf(int page, const Content& content) {
  constexpr Frame kComment = {"<!--", "//-->"}, kData = {"<![CDATA[", "]]>"};
  if (content.hasSource && content.hasLanguage) return {"<!-- <![CDATA[", "// ]]> -->"};
  if (page == kWSH || (page == kSVG && !content.hasLanguage)) return kData;
  return kComment;
}

// What was written from there on, its frame and the code, when a reader of data files would stumble over it.
bool ProtectCode(GenerationRun& run, size_t start, const Frame& frame) {
  const std::string code = run.out.Text().substr(start + (frame.open.empty() ? 0 : frame.open.size() + 1));
  const bool isSafe = frame.open.empty() ? code.find_first_of("<&") == code.npos : !Contains(code, "--");
  if (isSafe || frame.close == "]]>") return false;
  run.out.Rewrite(start, (frame.open.empty() ? "<![CDATA[" : "<![CDATA[\n") + code);
  return true;
}

// "<% ... %>", on one line when it is short.
void WriteBlock(GenerationRun& run, Node* element, Node* first, int language) {
  const bool isOpen = OpensPhp(element);
  const std::string name = isOpen ? GetNodeBodyText(element).substr(1) : element->rec.name;
  const bool isElement = EqualsNoCase(name, "xsl:eval");
  const std::string open = isElement ? "<" + name + ">" : "<" + name;
  const std::string close = isElement ? "</" + name + ">" : name == "%" ? "%>" : "?>";
  const int start = run.out.LineCount() + run.out.lineOffset + 1;
  std::string code =
      KeepInBlock(Trim(Generate(run, first, element->LastDescendant(), language, start, element)), close);
  if (isOpen) {
    const bool isLast = !element->NextOutside();
    return run.out.Line(element, open + "\n" + code + (isLast ? "" : "\n" + close));
  }
  if (Contains(code, "\n")) {
    run.out.Line(element, open + "\n" + code + "\n" + close);
    return;
  }
  for (Node* node = first; node && node->IsInside(element); node = node->Next()) {
    if (node->rec.srcFirstLine > start) node->rec.srcFirstLine = node->rec.srcLastLine = start;
  }
  if (code.ends_with(';')) code.pop_back();
  if (isElement) code = MarkupText(run, element, std::move(code));
  std::string line = open + " " + code + " " + close;
  static const Regex kDirective("^<% @[ ]?language", Case::Ignore);
  if (const RegexMatch match = kDirective.Find(line)) line = "<%@" + line.substr(match.In(line).size() - 8);
  run.out.Line(element, line);
}

}  // namespace

void WriteOpeningCode(GenerationRun& run, Node* first, Node* code) {
  const int above = run.out.LineCount() + run.out.lineOffset;
  std::string comments;
  if (WantsFileComment(run)) {
    RunScope scope(run, kPHP2);
    ScopedCapture capture(run.out);
    const std::string line = WriteTextAndFiles(run, run.document.tree.Root());
    comments = capture.Take() + line + (line.empty() ? "" : "\n");
  }
  for (Node* node = first; node != code;) {
    const int line = above + 1 + static_cast<int>(CountLineBreaks(comments));
    const bool isAround = code->IsInside(node);
    comments += isAround ? NoteInCode(run, node, kPHP2) : Generate(run, node, node->LastDescendant(), kPHP2, line);
    node = isAround ? node->FirstChild() : node->NextOutside();
  }
  std::string text(TrimRight(Generate(run, code, code->LastDescendant(), run.language, above)));
  if (!comments.empty()) {
    const size_t place = std::min(text.find_first_of(" \n", text.find("<?")), text.size());  // behind "<?php"
    const bool goesOn = text.substr(place, 1) == " ";
    comments = "\n" + ReplaceAll(goesOn ? comments : TrimRight(comments), "?>", "? >");
    text.replace(place, goesOn, comments);
    const int added = static_cast<int>(CountLineBreaks(comments));
    for (Node* node = code->FirstChild(); node && node->IsInside(code); node = node->Next()) {
      if (node->rec.srcFirstLine > 0) node->rec.srcFirstLine += added, node->rec.srcLastLine += added;
    }
  }
  run.out.Line(code, text);
}

void WriteEmbeddedScript(GenerationRun& run, Node* element) {
  const std::string& name = element->rec.name;
  const int page = run.language, language = EmbeddedScriptLanguageOf(element).value_or(kJavaScript2);
  const Content content = ContentOf(element);
  if (name == "%" || EqualsNoCase(name, "xsl:eval") || IsPhpBlockNode(element)) {
    return WriteBlock(run, element, content.first, language);
  }
  const auto write = [&](std::string_view line) { run.out.Line(element, line); };
  if (!EqualsNoCase(name, "script")) {
    write("<" + name + ">");
    write("<![CDATA[");
    WriteCode(run, element, content.first, language);
    write("]]>");
    return write("</" + name + ">");
  }
  write(StartTag(run, element, "script", content.first));
  const bool isXsl = page == kXSL;
  if (isXsl) write("<xsl:comment>\n<![CDATA[");
  // Readers that know other types need no frame, and take it for an error: modules, data, templates.
  const std::string type = TypeOf(element);
  const bool isData = Contains(type, "json") || Contains(type, "importmap");
  const bool isFramed = language == kJavaScript2 && content.first && (type.empty() || Contains(type, "script"));
  const Frame frame = isFramed ? FrameOf(page, content) : Frame();
  const size_t start = run.out.Text().size();
  if (!frame.open.empty()) write(frame.open);
  isData ? WriteData(run, content.first) : WriteCode(run, element, content.first, language);
  const bool isProtected = IsXmlLanguage(page) && !isXsl && ProtectCode(run, start, frame);
  if (isProtected || !frame.close.empty()) write(isProtected ? "]]>" : frame.close);
  if (isXsl) write("]]>\n</xsl:comment>");
  write("</script>");
}

void WriteEmbeddedStyle(GenerationRun& run, Node* element) {
  const Content content = ContentOf(element);
  const int level = element->Level() - 1;
  WriteIndentedLine(run, element, level, StartTag(run, element, "style", content.first));
  WriteCode(run, element, content.first, kStyleSheet);
  WriteIndentedLine(run, element, level, "</style>");
}
