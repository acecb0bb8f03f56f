#pragma once

#include <map>

#include "configure/behaviour/BehaviourGraphConnectingObject.h"

namespace VOVERAD019 {

class Pattern;

// A lasting pattern: its faces by occurrence and member, its axis or directions, and vertices that repeat with it.
// Which of them move at the same depth, the behaviour of the pattern tells.
class BehaviourGraphPattern : public BehaviourGraphConnectingObject {
 public:
  struct Place {
    int occurrence = -1;
    int member = -1;  // within the occurrence
  };
  using Places = std::map<BehaviourNode*, Place, BehaviourNodeLessThan>;

  BehaviourGraphPattern(BehaviourGraph& graph, const Pattern& pattern);

  // What is there already stays as it is.
  void AddFaceNodes(const Places& faces);
  void AddReferenceGeometryNodes(const Nodes& nodes);
  void AddRigidOccurrenceVertexNodes(const std::map<BehaviourNode*, int, BehaviourNodeLessThan>& occurrences);
  void AddVertexNode(BehaviourNode& node, int vertexPattern);
  void AddVertexNodeGroup(const Nodes& nodes);  // copies of each other

  const Pattern& GetPattern() const { return pattern_; }
  Nodes GetNodes() const override;
  std::string GetDebugString() const override;

 private:
  friend class BehaviourGraphTester;

  std::vector<Step> FollowFrom(BehaviourNode& from) override;
  void FollowFace(BehaviourNode& from, std::vector<Step>& steps) const;
  void FollowMember(BehaviourNode& from, std::vector<Step>& steps) const;      // the same one of all occurrences
  void FollowOccurrence(BehaviourNode& from, std::vector<Step>& steps) const;  // all of its own, then the others

  const Pattern& pattern_;
  Places faces_;
  Nodes referenceGeometry_;
  struct Vertex {
    int group = 0;        // 0 for none
    int occurrence = -1;  // where occurrences move as one
  };
  std::map<BehaviourNode*, Vertex, BehaviourNodeLessThan> vertices_;
  int groupCount_ = 0;
};

}  // namespace VOVERAD019
