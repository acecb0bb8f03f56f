/*
 * Lets tests query a behaviour graph, run its search and build objects in it without the usual
 * configuring. What the methods change stays in the graph or pattern they are given, so a later
 * call sees it.
 */
#include "testers/BehaviourGraphTester.h"

#include <algorithm>

#include "configure/ConfigureRuleArray.h"
#include "configure/behaviour/BehaviourGraphGeneralCorner.h"
#include "features/patterns/Mirror.h"
#include "interaction/Interaction.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {

BehaviourGraphConnectingObject* BehaviourGraphTester::TestFindMirror(const Graph& graph, const Mirror& mirror) {
  return graph.FindObject(mirror.GetTag(), BehaviourGraphObjectType::Mirror);
}

// What is seen in an instance is identical to the members of the class that sees its own one there.
std::set<int> BehaviourGraphTester::TestFindIdenticalRDPs(const Graph& graph, const RefDefPair& pair) {
  // The lookup starts without an instance, since an entity's own class leads to the parent classes
  // that see it in one.
  const auto* const own =
      EquivalenceClass::RefDefPairGetUsingIdenticalClass(&graph.GetInteraction(), {pair.entity, nullptr});
  std::set<int> entities;
  if (!own) return entities;
  std::vector<const EquivalenceClass*> classes;
  if (!pair.instance) classes.push_back(own);
  for (const auto& [parent, instance] : own->GetParents()) {
    if (pair.instance && instance && parent->IsIdenticalClass()) classes.push_back(parent);
  }
  for (const EquivalenceClass* const identical : classes) {
    for (const RefDefPair& member : identical->GetAllReferences(true)) {
      // Leaves out the pair asked for: members 5, 7 and 9 without an instance give {7, 9} for 5.
      // Instances are dropped from the answer, so an entity seen in two of them counts once.
      if (member != pair) entities.insert(member.entity);
    }
  }
  return entities;
}

QOR::RelationType BehaviourGraphTester::TestGetRelationType(const BehaviourGraphRelation& object) {
  return object.GetRelation().GetRelationType();
}

int BehaviourGraphTester::TestBreadthFirstSearchFrom(Graph& graph, const Nodes& seeds, bool markAll) {
  if (markAll) {
    // The seeds must be in the graph's own list before the search starts.
    for (const BehaviourNode* const seed : seeds) graph.seeds_.push_back(seed->GetRefDefPair());
  }
  const bool isDone = graph.SearchFrom(seeds);
  // Set whether or not the search was completed.
  graph.haveStatusesChanged_ = true;
  int greatest = -1;
  for (const auto& [pair, node] : graph.nodes_) greatest = std::max(greatest, node->GetMinDepthFromSeed());
  // Depths of 0, 1 and 3 give 3. An incomplete search gives -1 whatever depths were reached, and
  // so does a graph without nodes.
  return isDone ? greatest : -1;
}

void BehaviourGraphTester::TestResetBFSNodeStatus(const BehaviourGraphPattern& pattern) {
  for (BehaviourNode* const node : pattern.GetNodes()) node->SetStatus(BehaviourNode::Status::Unvisited);
}

BehaviourGraphConnectingObject& BehaviourGraphTester::TestCreateBehaviourGraphContourFlange(
    Graph& graph, const ContourFlange& flange, const BehaviourGraphContourFlange::Positions& faces,
    QOR::ContourFlangeEditType type) {
  return graph.Add(std::make_unique<BehaviourGraphContourFlange>(graph, type, faces), flange.GetTag());
}

BehaviourGraphConnectingObject& BehaviourGraphTester::TestCreateBehaviourGraphGeneralCorner(
    Graph& graph, const Corner& corner, int row, const Nodes& layerFaces, const Nodes& labelFaces) {
  // A second call for the same corner adds its row to the object made by the first.
  BehaviourGraphGeneralCorner& object = graph.FindOrCreateGeneralCornerObject(corner);
  object.AddGeneralCornerFaceNodes(row, layerFaces, BehaviourGraphGeneralCorner::FaceType::LayerFace);
  object.AddGeneralCornerFaceNodes(row, labelFaces, BehaviourGraphGeneralCorner::FaceType::LabelFace);
  return object;
}

const ConfigureRule* BehaviourGraphTester::TestFindRuleInArrayFromCreationOrderID(const Graph& graph, int position) {
  const std::vector<ConfigureRule>& rules = graph.GetManager().GetRules().GetRules();
  // The position is a plain index from 0, and one out of range gives null. The pointer leads into
  // the array, so it must not be kept while rules are added.
  return position >= 0 && position < std::ssize(rules) ? &rules[position] : nullptr;
}

}  // namespace VOVERAD019
