/*
 * Writes the graph as GML text: first a record for each node, then one for each connecting object
 * with edges to its nodes. Nodes and objects share one run of record numbers, and the edges refer
 * to these, so the nodes have to be written first. Colours and shapes come from the object type or
 * the state of the node, sizes from the length of the label. The graph itself is only read.
 */
#include "configure/behaviour/BehaviourGraphOutput.h"

#include <algorithm>
#include <fstream>
#include <map>

#include "adaptors/kernel/EntityText.h"
#include "common/StringHelpers.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphConnectingObject.h"
#include "interaction/Instance.h"
#include "os/System.h"

namespace VOVERAD019 {
namespace {

using Type = BehaviourGraphObjectType;

// Entries in GetStyle fill these fields by position, so their order matters. Fields that an entry
// leaves out keep the defaults given here.
struct Style {
  const char* fill = "#FFFFFF";
  const char* shape = "roundRectangle";
  const char* labelColour = "#000000";
  int extraWidth = 0;
  int extraHeight = 0;
};

Style GetStyle(Type type) {
  static const std::map<Type, Style> styles = {
      {Type::Relation, {"#EE1212", "trapezoid"}},
      {Type::Instance, {"#12DD12", "ellipse"}},
      {Type::Topological, {"#F0F000", "diamond", "#000000", 30, 20}},
      {Type::Blend, {"#00FFFF", "hexagon"}},
      {Type::OffsetCluster, {"#00FF00", "roundrectangle"}},
      {Type::Rule, {"#8E9ACE", "parallelogram"}},
      {Type::Connector, {"#0000FF", "roundrectangle", "#999999"}},
      {Type::Plate, {"#FFCCFF", "roundrectangle"}},
      {Type::Pattern, {"#FF7F27", "roundrectangle"}},
      {Type::SectionCluster, {"#49E5FF", "roundrectangle"}},
      {Type::ECObject, {"#FFAEC9", "roundrectangle"}},
      {Type::RPF, {"#FFC90E", "hexagon"}},
      {Type::RPFCsys, {"#4E0AFA", "hexagon"}},
      {Type::RelationMostNormal, {"#28D75C", "trapezoid"}},
      {Type::Mirror, {"#F3C30E", "hexagon"}},
      {Type::Slotdog, {"#FF00FF"}},
  };
  // A type without an entry gets the plain default style instead of failing, so a new type can be
  // drawn before it has a look of its own.
  const auto found = styles.find(type);
  return found == styles.end() ? Style() : found->second;
}

const char* GetName(BehaviourNode::Status status) {
  switch (status) {
    case BehaviourNode::Status::Unvisited:
      return "Unvisited";
    case BehaviourNode::Status::EnqueuedForExpansion:
      return "EnqueuedForExpansion";
    case BehaviourNode::Status::ExpandedOwningObjects:
      return "ExpandedOwningObjects";
    default:
      return "NotConfiguredOrNotAbleToMove";
  }
}

std::string Text(int number) { return std::to_string(number); }

struct Extent {
  int longest = 0;
  int lines = 1;
};

Extent Measure(const std::string& text) {
  Extent extent;
  int length = 0;
  for (const char each : text) {
    length = each == '\n' ? 0 : length + 1;
    extent.lines += each == '\n';
    extent.longest = std::max(extent.longest, length);
  }
  return extent;
}

// Good for one Write: the record numbers build up along with the text. It owns the stream, which
// is closed when the object goes.
class GmlFile {
 public:
  GmlFile(const BehaviourGraph& graph, std::ofstream file) : graph_(graph), file_(std::move(file)) {}

  void Write() {
    file_ << "graph [\n\thierarchic  1\n\tlabel   \"\"\n\tdirected    1\n";
    for (const auto& [pair, node] : graph_.GetAllNodes()) WriteNode(*node);
    for (const auto& object : graph_.GetAllObjects()) WriteObject(*object);
    file_ << "]\n";
  }

 private:
  void WriteNode(const BehaviourNode& node) {
    const RefDefPair& pair = node.GetRefDefPair();
    const EntityClassStrings entity = GetEntityClassStrings(pair.entity);
    const bool isGeometry = entity.kind == "C";
    const std::string kind = isGeometry ? entity.kind + "/" + entity.geometryName : entity.kind;
    const std::string lines[] = {
        "(Node " + Text(node.GetId()) + ") " + kind + "(" + Text(pair.entity) + ")[" + Text(entity.number) + "] I " +
            Text(pair.instance ? pair.instance->GetTag() : 0),
        "Depth: " + Text(node.GetMinDepthFromSeed()) + " (" + GetName(node.GetStatus()) + " " +
            Text(node.GetExpansionOrder()) + ")",
        graph_.IsConfigured(pair).value_or(false) ? "  Configured  " : "Not Configured",
        graph_.IsAbleToMove(pair).value_or(false) ? "  MayMove   " : " WillNotMove",
    };
    const std::string label = lines[0] + "\n" + lines[1] + "\n" + lines[2] + "\n" + lines[3];
    const bool isSeed = node.GetMinDepthFromSeed() == 0;
    const bool isExpanded = node.GetStatus() == BehaviourNode::Status::ExpandedOwningObjects;
    // The order of the tests matters: a seed, at depth 0, keeps its colour whatever its status,
    // and only expanded nodes are told apart by kind.
    const char* const fill = isSeed ? "#6644FF" : !isExpanded ? "#A3A3A3" : isGeometry ? "#CCFFF8" : "#CCCCFF";
    // WriteRecord counts up before it writes, so this is the number that the record below will
    // get; the first is 1.
    nodeRecords_[&node] = recordCount_ + 1;
    // Nine units for each character of the longest line but one: 41 characters give 40 * 9 = 360.
    // The height is 16 for each of the four lines.
    WriteRecord(label, {fill, "rectangle", isSeed ? "#FFFFFF" : "#000000"}, (Measure(label).longest - 1) * 9, 64);
  }

  void WriteObject(const BehaviourGraphConnectingObject& object) {
    const Style style = GetStyle(object.GetObjectType());
    const std::string label = object.GetDebugString();
    const Extent extent = Measure(label);
    // A Topological label with one line of 10 characters becomes 30 + 90 = 120 wide and 20 + 16 =
    // 36 high.
    WriteRecord(label, style, style.extraWidth + extent.longest * 9, style.extraHeight + extent.lines * 16);
    // WriteRecord has just counted up to the object's own number, which is the source of all its
    // edges.
    const int record = recordCount_;
    for (const BehaviourNode* const node : object.GetNodes()) {
      // The lookup throws for a node that WriteNode hasn't recorded, so the nodes of an object
      // have to be among those of the graph.
      file_ << "    edge [ source " << record << " target " << nodeRecords_.at(node) << " label \"\"\n"
            << "           graphics [ fill \"#000000\"\n"
            << "                      targetArrow \"none\"\n"
            << "                      sourceArrow \"none\"\n"
            << "                    ]\n         ]\n";
    }
  }

  void WriteRecord(const std::string& label, const Style& style, int width, int height) {
    file_ << "    node [\n        id " << ++recordCount_ << "\n        label \"" << label << "\"\n        graphics [\n"
          << "            w " << width << ".0000\n            h " << height << ".0000\n            type \""
          << style.shape << "\"\n            outline \"#000000\"\n            fill \"" << style.fill
          << "\"\n        ]\n        LabelGraphics [\n            color \"" << style.labelColour
          << "\"\n        ]\n    ]\n";
  }

  const BehaviourGraph& graph_;
  std::ofstream file_;
  int recordCount_ = 0;
  std::map<const BehaviourNode*, int, BehaviourNodeLessThan> nodeRecords_;
};

}  // namespace

// The count also goes up when the file can't be opened, so numbers may be skipped. The third call,
// with the name "graph", asks for "graph_0003.gml".
bool BehaviourGraphOutput::OutputGraph(const BehaviourGraph& graph, const std::string& name) {
  static int count = 0;
  std::string number;
  std::ofstream file(GetTempFilePath(name + FormatString(number, "_%04d.gml", ++count)));
  if (!file) return false;
  // The temporary takes over the stream and ends with this statement, so the file is closed before
  // the function returns.
  GmlFile(graph, std::move(file)).Write();
  return true;
}

}  // namespace VOVERAD019
