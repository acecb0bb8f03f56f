// What a configure finds, as nodes and links.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphRelation.h"
#include "configure/behaviour/BehaviourGraphTopological.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/MostNormal.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"

namespace VOVERAD019 {

// Each node stands in the first end that has it.
BehaviourGraph::Nodes BehaviourGraph::TakeNewNodes(const Pairs& pairs, NodeSet& taken) {
  Nodes nodes;
  for (const RefDefPair& pair : pairs) {
    BehaviourNode& node = FindOrCreateBehaviourNode(pair);
    if (taken.insert(&node).second) nodes.push_back(&node);
  }
  return nodes;
}

void BehaviourGraph::AddRelation(Relation& relation) {
  if (manager_.Relations().AutoRelaxIncludesRelation(&relation)) return;
  NodeSet taken;
  std::vector<Nodes> ends;
  const std::vector<EquivalenceClass*> classes = relation.IsBetweenEquivalenceClasses();
  if (classes.size() == 2) {
    for (const EquivalenceClass* const members : classes)
      ends.push_back(TakeNewNodes(members->GetAllReferences(true), taken));
    if (relation.GetNumReferences() == 3) {
      ends.push_back({&FindOrCreateBehaviourNode(relation.GetReference(2)->GetRefDefPair())});
    }
  } else {
    ends = GetEndsOfRelation(relation, taken);
  }
  Add(std::make_unique<BehaviourGraphRelation>(*this, relation, std::move(ends),
                                               GetSymmetricBoundaryNodePairs(relation)),
      relation.GetTag());
  const auto faces = MostNormal::GetMostNormalFaces(relation);
  if (faces)
    AddRelationMostNormal(relation, {(*faces)[0].point, (*faces)[0].face, (*faces)[1].point, (*faces)[1].face});
}

std::vector<BehaviourGraph::Nodes> BehaviourGraph::GetSymmetricBoundaryNodePairs(Relation& relation) {
  std::vector<Nodes> pairs;
  if (relation.GetRelationType() != QOR::RelationTypeSymmetric) return pairs;
  const auto getBoundary = [&](int end) {
    const ReferenceBase* const reference = relation.GetReference(end);
    Pairs boundary = Reference::GetRefDefPairs(relation.GetReferenceBoundaryReferences(reference));
    const Pairs implicit = relation.GetImplicitSymmetricVertics(reference);
    boundary.insert(boundary.end(), implicit.begin(), implicit.end());
    return boundary;
  };
  const Pairs left = getBoundary(0);
  const Pairs right = getBoundary(1);
  for (std::size_t i = 0; i < std::min(left.size(), right.size()); ++i) {
    pairs.push_back({&FindOrCreateBehaviourNode(left[i]), &FindOrCreateBehaviourNode(right[i])});
  }
  return pairs;
}

void BehaviourGraph::AddTopological(int entity, const std::vector<int>& neighbours, const std::set<int>& atSameDepth) {
  BehaviourNode& centre = FindOrCreateBehaviourNode({entity, nullptr});
  Nodes nodes;
  for (const int neighbour : neighbours) {
    if (neighbour != entity) nodes.push_back(&FindOrCreateBehaviourNode({neighbour, nullptr}));
  }
  Add(std::make_unique<BehaviourGraphTopological>(*this, centre, nodes, atSameDepth), nodes.size() > 1 ? entity : 0);
}

std::vector<BehaviourGraph::Nodes> BehaviourGraph::GetEndsOfRelation(Relation& relation, NodeSet& taken) {
  Interaction& interaction = GetInteraction();
  std::vector<Nodes> ends;
  const auto addSingle = [&](const RefDefPair& pair) {
    Nodes node = TakeNewNodes({pair}, taken);
    if (!node.empty()) ends.push_back(std::move(node));
  };
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    if (interaction.GetFoundDataManager().IsMembershipRelaxed(reference, &relation)) continue;
    const int entity = reference->GetEntityTag();
    if (const auto* const ofLoop = dynamic_cast<const LoopReference*>(reference)) {
      ends.push_back(TakeNewNodes(Reference::GetRefDefPairs(ofLoop->GetReferencedLoop()->GetReferences()), taken));
    } else if (reference->IsFEVGReference()) {
      addSingle(reference->GetRefDefPair());
      const bool isScaledEdge =
          relation.GetRelationType() == QOR::RelationTypeScalable && interaction.EntityIsProfileEdge(entity);
      if (!isScaledEdge) continue;
      for (const int vertex : interaction.GetBXUtils().EdgeGetVertices(entity)) addSingle({vertex, nullptr});
    }
  }
  return ends;
}

}  // namespace VOVERAD019
