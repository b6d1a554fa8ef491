// VRML worlds: a trunk is a node of the scene, a leaf a field of it, and leaves at the top are routes between events.
#include <string>

#include "base/encoding.h"
#include "base/language_facts.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/words.h"
#include "outline/declarations.h"
#include "outline/file_names.h"
#include "outline/node_language.h"
#include "outline/node_text.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/setting_nodes.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "platform/zip_file.h"
#include "settings/option.h"
#include "srcgen/data_statements.h"
#include "srcgen/indent.h"
#include "srcgen/node_rules.h"
#include "srcgen/run.h"

namespace {

// --- Which events a route joins when the outline names only the two nodes

struct RouteEnd {
  std::string name, event;  // "Clock", ".fraction_changed"; an empty event is guessed
};

bool IsNodeField(std::string_view word) {
  return HasWord(
      " appearance color coord fontStyle geometry material normal proxy source texCoord texture "
      "textureTransform ",
      word);
}

struct EventRow {
  std::string_view type;  // or a part of it, behind "*"
  std::string_view source, target;
};
constexpr EventRow kEvents[] = {
    {"AudioClip", "", "set_startTime"},
    {"Coordinate", "", "set_point"},
    {"ElevationGrid", "", "set_height"},
    {"Material", "", "set_diffuseColor"},
    {"PlaneSensor", "translation_changed", "set_enabled"},
    {"SphereSensor", "rotation_changed", "set_enabled"},
    {"Switch", "", "whichChoice"},
    {"TimeSensor", "fraction_changed", "set_enabled"},
    {"TouchSensor", "isOver", "set_enabled"},
    {"Transform", "", "set_translation"},
    {"Viewpoint", "", "set_position"},
    {"VisibilitySensor", "isActive", "set_enabled"},
    {"*Interpolator", "value_changed", "set_fraction"},
    {"*Light", "", "set_on"},
    {"*Sensor", "isActive", ""},
};

// What the head of a scene node gives it: a field that holds it, a name of its own ("DEF T1"), or both.
std::string DefinitionOf(const Node* node) {
  if (!IsTrunkNode(node)) return {};
  const std::string text = SourceHead(node);
  const std::string head(Trim(text));
  if (head.empty() || Contains(head, "DEF ") || head == "PROTO" || head == "EXTERNPROTO" || IsNodeField(head))
    return head;
  const TextPair words = SplitAt(head, " ");
  if (!IsNodeField(words.before)) return "DEF " + head;
  return std::string(words.before) + " DEF " + std::string(TrimLeft(words.after));
}

void AddPartFile(const GenerationRun& run, const std::string& file, std::unordered_map<std::string, SceneNode>& scene) {
  const auto bytes = ReadFor(run.document, ResolveBeside(run.document, file));
  if (!bytes) return;
  for (const std::string& line : Lines(TextFromFile(*bytes))) {
    const size_t mark = line.find(" DEF ");
    if (mark == line.npos) continue;
    const std::string_view type = SplitAt(TrimLeft(line), " ()").before;
    scene.emplace(Trim(std::string_view(line).substr(mark + 5)), SceneNode{std::string(type)});
  }
}

std::unordered_map<std::string, SceneNode> CollectScene(const GenerationRun& run) {
  std::unordered_map<std::string, SceneNode> scene;
  const Node* first = run.document.tree.Root()->Next();
  for (const Node* node = first; node; node = node->Next()) {
    const std::string definition = DefinitionOf(node);
    const size_t mark = definition.rfind("DEF ");
    if (mark == definition.npos) continue;
    scene.emplace(Trim(std::string_view(definition).substr(mark + 4)), SceneNode{node->rec.name, node});
  }
  for (const Node* node = first; node; node = node->Next()) {
    if (!IsLinkCommentNode(node) && !IsPartNode(node)) continue;
    if (const std::string file = SourceHead(node); Contains(file, ".pat")) AddPartFile(run, file, scene);
  }
  return scene;
}

SceneNode FindSceneNode(GenerationRun& run, const std::string& name) {
  if (!run.scene) run.scene = CollectScene(run);
  const auto found = run.scene->find(name);
  return found == run.scene->end() ? SceneNode() : found->second;
}

std::string ScriptEvent(const Node* script, std::string_view kind) {
  const Node* event =
      FindChild(script, [&](const Node* child) { return IsOutNode(child) && SourceHead(child).starts_with(kind); });
  return event ? event->rec.name : "";
}

std::string GuessEvent(const SceneNode& node, bool isSource, std::string_view sourceType) {
  const std::string& type = node.type;
  const bool isTurning = sourceType == "OrientationInterpolator";
  if (type == "Script") return ScriptEvent(node.node, isSource ? "eventOut" : "eventIn");
  if (!isSource && type == "Transform" && (isTurning || sourceType == "SphereSensor")) return "set_rotation";
  if (!isSource && type == "Viewpoint" && isTurning) return "set_orientation";
  if (!isSource && type == "Material" && sourceType == "ColorInterpolator") {
    const Node* colour =
        FindChild(node.node, [](const Node* child) { return IsOutNode(child) && child->rec.name.ends_with("Color"); });
    if (colour) return "set_" + colour->rec.name;
  }
  for (const EventRow& row : kEvents) {
    if (row.type[0] == '*' ? Contains(type, row.type.substr(1)) : type == row.type) {
      return std::string(isSource ? row.source : row.target);
    }
  }
  return {};
}

std::string MakeRoute(GenerationRun& run, RouteEnd source, RouteEnd target, std::string_view pad) {
  std::string sourceType;
  if (source.event.empty()) {
    const SceneNode node = FindSceneNode(run, source.name);
    source.event = GuessEvent(node, true, {});
    if (!source.event.empty()) source.event.insert(0, ".");
    sourceType = node.type;
  }
  if (target.event.empty()) {
    target.event = GuessEvent(FindSceneNode(run, target.name), false, sourceType);
    if (!target.event.empty()) target.event.insert(0, ".");
  }
  return "ROUTE" + std::string(pad) + source.name + source.event + " TO " + target.name + target.event;
}

// Their values stand between "[" and "]".
bool IsListField(std::string_view name) {
  constexpr std::string_view kFields =
      " backUrl bottomUrl children choice color colorIndex coordIndex crossSection frontUrl groundAngle groundColor "
      "height info key keyValue leftUrl length level normalIndex orientation parameter point range rightUrl scale "
      "skyAngle skyColor spine spline string textCoordIndex topUrl url vector ";
  return HasWord(kFields, name);
}

constexpr NodeNamed IsRouteNode{"ROUTE"};
bool IsAmongRoutes(const Node* node) {
  const Node* parent = node->Parent();
  return !parent || !parent->Parent() || IsVrmlPartNode(parent) || IsRouteNode(parent);
}

// The levels of detail are a list with commas.
std::string Comma(const Node* node) { return NodeNamed{"level"}(node->Parent()) && node->NextSibling() ? "," : ""; }

std::string WithHead(const Node* node, const std::string& rest) {
  const std::string definition = DefinitionOf(node);
  return definition + (definition.empty() ? "" : " ") + node->rec.name + rest;
}

// A script is one string, so that its own quotes need a backslash. Whoever typed it as a text may have put them there.
std::string QuoteScript(std::string_view code, bool isTyped) {
  if (!isTyped) return ReplaceAll(ReplaceAll(code, "\\", "\\\\"), "\"", "\\\"");
  std::string text;
  for (size_t i = 0; i < code.size(); ++i) {
    if (code[i] == '"') text += '\\';
    text += code[i];
    if (code[i] == '\\' && i + 1 < code.size()) text += code[++i];
  }
  return text;
}

std::string ScriptCode(GenerationRun& run, Node* node) {
  const Node* only = node->FirstChild();
  if (!only) return QuoteScript(DecodeLineBreaks(SourceBody(node)), true);
  if (!only->NextSibling() && IsTextNode(only)) return QuoteScript(DecodeLineBreaks(SourceBody(only)), true);
  RunScope scope(run, kJavaScript2);
  ScopedCapture capture(run.out);
  run.generator->GenerateNodes(run, node->FirstChild(), node->LastDescendant());
  return QuoteScript(TrimRight(capture.Take()), false) + "\n";
}

Statement MakeScript(GenerationRun& run, Node* node) {
  const std::string start = node->rec.name == "script" ? "url \"javascript:\n" : "\"javascript:\n";
  const std::string text = ReplaceAll(start + ScriptCode(run, node) + "\"", "\n", "\n" + NodeIndent(run, node));
  return {.text = text, .skipsSubtree = true, .hasComment = !node->HasChildren()};
}

Statement Block(const Node* node, std::string text, std::string_view end) {
  return {.text = std::move(text), .block = BlockEnd{std::string(end) + Comma(node)}};
}

// Numbers that were typed in as they are, "0 1 2, 0 2 3,": one note for each line.
std::string RawValues(const GenerationRun& run, const Node* field) {
  constexpr NodeNamed IsNote{"_note"};
  std::string lines;
  for (const Node* child = field->FirstChild(); child; child = child->NextSibling()) {
    if (!IsNote(child) || child->HasChildren()) return {};
    lines += "\n" + IndentOf(run.language) + SourceHead(child);
  }
  return lines;
}

// "appearance" above "Appearance": no list, whatever other fields could take.
bool HoldsOneNode(const Node* field) {
  const Node* child = IsOutNode(field) && !IsListField(field->rec.name) ? GetFirstCodeChild(field) : nullptr;
  return IsFuncNode(child) && !IsTextBlockNode(child) && !GetNextCodeSibling(child);
}

// "point [" with what stands below it.
Statement MakeList(const GenerationRun& run, const Node* node, const std::string& head) {
  const std::string values = RawValues(run, node);
  if (!values.empty()) return {.text = head + " [" + values + "\n]" + Comma(node), .skipsSubtree = true};
  return Block(node, head + " [", "]");
}

class VrmlGenerator : public Generator {
 public:
  void PrepareDocument(Document& document) const override {
    for (const std::string_view name : {"_charset", "_genwrz", "_viewwrz"}) ReadSetting(document.tree, name);
  }
  void FinishFile(const Document& document, const std::string& path) const override;
  void GenerateFile(GenerationRun& run) const override;
  Statement MakeStatement(GenerationRun& run, Node* node) const override;
  std::string MakeDataStatement(GenerationRun& run, Node* node, DataUse use) const override;
  bool StandsFirst(const GenerationRun&, const Node* node) const override {
    return !node->PrevSibling() && (Contains(SourceHead(node), "VRML") || IsHeader(node));
  }

 private:
  static bool IsHeader(const Node* node) { return node && SourceBody(node).starts_with("#VRML"); }  // as it was typed
};

// The world once more, compressed.
void VrmlGenerator::FinishFile(const Document& document, const std::string& path) const {
  if (!option::GenWrz) return;
  const std::string archive = ChangeExtension(path, ".wrz");
  const auto packed = ZipOf(std::string(FileNameOf(path)), ReadFile(path).value_or(""));
  if (packed) return void(WriteGenerated(document, archive, *packed));
  ShowMessageLang(archive + " に書き込めません", "Can't write " + archive);
}

void VrmlGenerator::GenerateFile(GenerationRun& run) const {
  if (run.document.tree.Count() < 2) return;
  const bool hasHeader = IsHeader(run.document.tree.Root()->FirstChild());
  if (!run.document.role.isPart && option::GenHeaderForVRML2 && !hasHeader) run.out.Line(nullptr, "#VRML V2.0 utf8");
  Generator::GenerateFile(run);
  if (run.target == Target::File) run.out.Line(nullptr, {});
}

// --- Fields and routes

// "eventIn SFBool" before the name: part of what a prototype or a script has to the outside.
static bool IsInterfaceField(const Node* node) {
  const std::string kind = IsLeafNode(node) ? std::string(SplitAt(GetNodeTextLead(node), " ").before) : "";
  return HasWord(kWordsOfFields, kind);
}
static bool IsPrototype(const Node* node) {
  return node->rec.name != "Script" && (IsArgumentNode(node->FirstChild()) || DefinitionOf(node).ends_with("PROTO"));
}

static bool IsArgumentNameInScope(const Node* node, std::string_view word) {
  if (word.find_first_of(" \"") != std::string_view::npos || IsNumeric(word)) return false;
  return AncestorWhere(node->Parent(), [&](const Node* scope) {
    const Node* child = scope->FirstChild();
    while (IsArgumentNode(child) && child->rec.name != word) child = child->NextSibling();
    return IsArgumentNode(child);
  });
}

std::string VrmlGenerator::MakeDataStatement(GenerationRun& run, Node* node, DataUse use) const {
  const std::string &name = node->rec.name, lead = GetNodeTextLead(node), value(TrimRight(GetNodeTextMiddle(node)));
  const bool isOnce = use == DataUse::Inline;
  const auto padded = [&](const std::string& left, const std::string& right) {
    return left + PadAfter(run, node, left, isOnce) + right;
  };
  const bool isDeclared = IsInterfaceField(node);
  if (IsArgumentNode(node) || isDeclared) {
    const std::string text = (isDeclared ? "" : "field ") + lead + (lead.empty() ? "" : " ") + name;
    return value.empty() ? text : padded(text, value);
  }
  const Node* before = node->PrevSibling();
  const std::string routePad = PadAfter(run, node, "ROUTE", isOnce);
  if (IsInNode(before) && !IsInterfaceField(before)) {
    if (IsAmongRoutes(node)) {
      return MakeRoute(run, {before->rec.name, SourceHead(before)}, {name, SourceHead(node)}, routePad);
    }
    return padded(value.empty() ? name : value + PadAfter(run, node, name) + name, "IS " + before->rec.name);
  }
  if (value.empty()) return lead.empty() ? name : padded(lead, name);
  // "Chair { place 2 0 1 }" and "DEF Clock TimeSensor { }" say the same wherever they are moved.
  const bool mayBeRoute = !value.ends_with('}') && (!node->Parent()->Parent() || IsVrmlPartNode(node->Parent()));
  const bool isRoute = mayBeRoute || (IsQualifiedIdentifier(value) && IsQualifiedIdentifier(name));
  const std::string text = isRoute                              ? "ROUTE" + routePad + value + " TO " + name
                           : IsArgumentNameInScope(node, value) ? padded(name, "IS " + value)
                                                                : padded(name, value);
  return lead + (lead.empty() ? "" : " ") + text;
}

// --- Nodes

// "PROTO Lamp [ ... ] {": its arguments and fields are the interface.
std::string MakePrototypeHead(GenerationRun& run, Node* node) {
  const std::string definition = DefinitionOf(node);
  const bool isOutside = definition == "EXTERNPROTO";
  std::string head = (definition.empty() ? "PROTO" : definition) + " " + node->rec.name + " [";
  for (Node* child = node->FirstChild(); child; child = child->NextSibling()) {
    if (!IsArgumentNode(child) && !IsInterfaceField(child)) continue;
    head += "\n" + IndentOf(run.language) + run.generator->MakeDataStatement(run, child, DataUse::Inline);
  }
  if (!isOutside) return head + "\n]\n{";
  // What follows says where it is: "EXTERNPROTO Lamp [ ... ] "lamp.wrl"".
  const Node* place =
      FindChild(node, [](const Node* child) { return !IsArgumentNode(child) && !IsInterfaceField(child); });
  std::string url = !place ? "" : IsLeafNode(place) ? GetNodeTextMiddle(place) : SourceHead(place);
  if (url.empty() && place) url = place->rec.name;
  return head + "\n] " + std::string(Trim(url));
}

// A scene node without others below it.
std::string MakeEmptyNode(const Node* node) {
  const std::string& name = node->rec.name;
  const std::string head = SourceHead(node);
  if (IsRouteNode(node) || name == "USE" || name == "url") return name + " " + head;
  if (head.empty()) return name + (IsListField(name) ? " []" : " {}") + Comma(node);
  if (StartsWithNoCase(head, "USE ")) return name + " " + head;
  if (head.ends_with(" USE")) return head + " " + name;  // "geometry USE b1"
  return WithHead(node, " {}");
}

Statement MakeSceneNode(GenerationRun& run, Node* node) {
  const std::string& name = node->rec.name;
  if (name == "script" || (name == "javascript" && node->HasChildren())) return MakeScript(run, node);
  if (!node->HasChildren()) return {.text = MakeEmptyNode(node)};
  if (IsRouteNode(node)) return {.block = BlockEnd{""}, .hasComment = true};
  if (IsListField(name)) return MakeList(run, node, std::string(TrimLeft(SpacedSourceHead(node) + " " + name)));
  if (IsPrototype(node)) {
    const bool isOutside = DefinitionOf(node) == "EXTERNPROTO";
    return isOutside ? Statement{.text = MakePrototypeHead(run, node), .skipsSubtree = true}
                     : Block(node, MakePrototypeHead(run, node), "}");
  }
  return Block(node, WithHead(node, " {"), "}");
}

Statement VrmlGenerator::MakeStatement(GenerationRun& run, Node* node) const {
  if (IsLeafNode(node)) {
    const Node* owner = node->Parent();
    const bool isValue = IsInNode(node) && IsListField(owner->rec.name) && !IsOutNode(node->NextSibling());
    if (IsOutNode(owner) || isValue) return {.text = node->rec.name + SpacedSourceHead(node)};  // of its list
    if (IsArgumentNode(node) || IsInterfaceField(node)) {
      if (IsPrototype(owner) && !run.blocks.empty()) return {};  // its head has it
      return {.text = MakeDataStatement(run, node, DataUse::Statement)};
    }
    if (IsInNode(node)) return {};
    if (HoldsOneNode(node)) return {.text = node->rec.name, .block = BlockEnd{""}};
    if (IsOutNode(node) && node->HasChildren()) return MakeList(run, node, node->rec.name);
    return {.text = MakeDataStatement(run, node, DataUse::Statement), .atMargin = IsRouteNode(node->Parent())};
  }
  if (IsEmptyPlaceholderNode(node)) return WriteBlankLine(run, node);
  static constexpr NodeRule kSceneNode[] = {{[](const GenerationRun&, const Node*) { return true; },
                                             [](GenerationRun& r, Node* n) { return MakeSceneNode(r, n); }}};
  Statement statement = ApplyRules(run, node, {kSharedRules, kSceneNode});
  if (statement.text.empty() && IsTextBlockNode(node)) statement.text = DecodeLineBreaks(SourceHead(node));
  return statement;
}

const VrmlGenerator generator;
const LanguageEntry entry{
    IsVrmlLanguage, generator, {.comment = {"", "# ", ""}, .alignsComments = false, .followsMark = true}};

}  // namespace
