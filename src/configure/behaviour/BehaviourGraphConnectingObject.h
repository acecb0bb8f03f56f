#pragma once

#include <cstddef>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "configure/behaviour/BehaviourNode.h"

namespace VOVERAD019 {

class BehaviourGraph;
class Object;

enum class BehaviourGraphObjectType : int {
  Relation = 1,
  Instance,
  Topological,
  Blend,
  OffsetCluster,
  Rule,
  Connector,
  Plate,
  Pattern,
  SectionCluster,
  BodyCoordinate,
  ECObject,
  RPF,
  RPFCsys,
  RelationMostNormal,
  ContourFlange,
  GeneralCorner,
  Mirror,
  Slotdog,
  Loop,
  OffsetCurve,
  VirtualGeometryToEntity,
  Dimension,
};

// One structure of the model that ties nodes together. The graph owns it.
class BehaviourGraphConnectingObject {
 public:
  using Nodes = std::vector<BehaviourNode*>;
  // A node that it leads to, and how much deeper that lies.
  struct Step {
    BehaviourNode* node;
    int increment;
  };

  virtual ~BehaviourGraphConnectingObject() = default;
  BehaviourGraphConnectingObject(const BehaviourGraphConnectingObject&) = delete;
  BehaviourGraphConnectingObject& operator=(const BehaviourGraphConnectingObject&) = delete;

  BehaviourGraphObjectType GetObjectType() const { return type_; }
  virtual Nodes GetNodes() const = 0;
  virtual std::string GetDebugString() const = 0;

  // One search: what it was asked for already, and how deep its nodes lie.
  virtual void ResetSearch();
  bool IsCompleted() const;
  std::vector<Step> GetConnectedNodes(BehaviourNode& from);
  void RecordNodeDepth(int depth);
  virtual int GetDepthForARuleOnThisObject() const { return depth_.value_or(-1); }

 protected:
  // Whether it has told all once one of its nodes was followed, or each of them.
  enum class CompletedBy { Any, All };

  BehaviourGraphConnectingObject(BehaviourGraph& graph, BehaviourGraphObjectType type, CompletedBy completion)
      : graph_(graph), type_(type), completion_(completion) {}

  void Register(const Nodes& nodes);  // on each, so that a search meets it there
  // For debug texts: the kernel's identifier, and the object with its type.
  static std::string GetIdentifierText(const RefDefPair& pair);
  static std::string GetObjectText(const Object& object, const std::string& type);
  // The nodes but the one, each as much deeper.
  static void AddSteps(const Nodes& nodes, const BehaviourNode& from, int increment, std::vector<Step>& steps);
  virtual std::vector<Step> FollowFrom(BehaviourNode& from) = 0;

  BehaviourGraph& graph_;

 private:
  const BehaviourGraphObjectType type_;
  const CompletedBy completion_;
  std::size_t nodeCount_ = 0;
  std::set<const BehaviourNode*, BehaviourNodeLessThan> followed_;
  std::optional<int> depth_;  // the least of its nodes
};

}  // namespace VOVERAD019
