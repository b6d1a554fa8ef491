#include "srcgen/script/vrml_routes.h"
#include "srcgen/source_text.h"

#include <algorithm>

#include "base/encoding.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "outline/node_walk.h"
#include "outline/parts.h"
#include "outline/trust.h"

namespace {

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

}  // namespace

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
