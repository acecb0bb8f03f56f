// What a configure finds, as nodes and links.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureRuleArray.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphBlend.h"
#include "configure/behaviour/BehaviourGraphBodyCoordinate.h"
#include "configure/behaviour/BehaviourGraphDimension.h"
#include "configure/behaviour/BehaviourGraphOffsetCluster.h"
#include "configure/behaviour/BehaviourGraphOffsetCurve.h"
#include "configure/behaviour/BehaviourGraphRPFCsys.h"
#include "configure/behaviour/BehaviourGraphRelation.h"
#include "configure/behaviour/BehaviourGraphRelationMostNormal.h"
#include "configure/behaviour/BehaviourGraphRule.h"
#include "configure/behaviour/BehaviourGraphSectionCluster.h"
#include "configure/behaviour/BehaviourGraphTopological.h"
#include "configure/behaviour/BehaviourGraphVirtualGeometryToEntity.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/Dimension.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/MostNormal.h"
#include "relations/Relation.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/LoopReference.h"
#include "sheetmetal/Section.h"
#include "sheetmetal/SectionClusterData.h"

namespace VOVERAD019 {

// Each node stands in the first end that has it.
BehaviourGraph::Nodes BehaviourGraph::TakeNewNodes(const Pairs& pairs, NodeSet& taken) {
  // The set is shared by the ends of one relation or dimension. With pairs A, B for the first end
  // and B, C for the second, the second keeps only C, and it is empty if it had B alone. The node
  // is made or found in either case.
  Nodes nodes;
  for (const RefDefPair& pair : pairs) {
    BehaviourNode& node = FindOrCreateBehaviourNode(pair);
    if (taken.insert(&node).second) nodes.push_back(&node);
  }
  return nodes;
}

void BehaviourGraph::AddRelation(Relation& relation) {
  // A relation that the automatic relaxing includes links nothing, so it gets neither an object
  // nor nodes here.
  if (manager_.Relations().AutoRelaxIncludesRelation(&relation)) return;
  NodeSet taken;
  std::vector<Nodes> ends;
  const std::vector<EquivalenceClass*> classes = relation.IsBetweenEquivalenceClasses();
  // Between two classes the ends have fixed places: the members of each class are ends 0 and 1,
  // and a third reference becomes end 2. That one goes past the taken set, so it is there even if
  // a class holds the same node.
  if (classes.size() == 2) {
    for (const EquivalenceClass* const members : classes)
      ends.push_back(TakeNewNodes(members->GetAllReferences(true), taken));
    if (relation.GetNumReferences() == 3) {
      ends.push_back({&FindOrCreateBehaviourNode(relation.GetReference(2)->GetRefDefPair())});
    }
  } else {
    // Here the references give the first ends and the members of a class, if there is one, follow
    // them. Both draw on the same set, so a member that is also a reference does not come twice.
    ends = GetEndsOfRelation(relation, taken);
    for (const EquivalenceClass* const members : classes) {
      ends.push_back(TakeNewNodes(members->GetAllReferences(true), taken));
    }
  }
  // Only the plane, the third end, links the boundary. It is missing when its membership is relaxed.
  const bool hasPlane = ends.size() > 2 && !ends[2].empty();
  // Three ends do not make a relation symmetric. GetSymmetricBoundaryNodePairs looks at the type
  // itself and gives no pairs for another one.
  std::vector<Nodes> boundary = hasPlane ? GetSymmetricBoundaryNodePairs(relation) : std::vector<Nodes>();
  Add(std::make_unique<BehaviourGraphRelation>(*this, relation, std::move(ends), std::move(boundary)),
      relation.GetTag());
  // A relation that has most normal faces gets a second object beside its own, with four ends:
  // both faces first, then both points.
  const auto faces = MostNormal::GetMostNormalFaces(relation);
  if (faces) {
    AddRelationMostNormal(relation, {(*faces)[0].face, (*faces)[1].face, (*faces)[0].point, (*faces)[1].point});
  }
}

void BehaviourGraph::AddRelationMostNormal(Relation& relation, const Pairs& ends) {
  std::vector<Nodes> nodes;
  // Each end gets a list of its own without a taken set, so the four places hold even where two
  // ends are the same node. The object has no tag, and FindObject gives only the relation's main
  // one.
  for (const RefDefPair& end : ends) nodes.push_back({&FindOrCreateBehaviourNode(end)});
  Add(std::make_unique<BehaviourGraphRelationMostNormal>(*this, relation, std::move(nodes)));
}

std::vector<BehaviourGraph::Nodes> BehaviourGraph::GetSymmetricBoundaryNodePairs(Relation& relation) {
  std::vector<Nodes> pairs;
  if (relation.GetRelationType() != QOR::RelationTypeSymmetric) return pairs;
  // The boundary references come first and the implicit vertices after them, on both sides alike.
  // The pairs are made by index, so a change of this order on one side would pair the wrong nodes.
  const auto getBoundary = [&](int end) {
    const ReferenceBase* const reference = relation.GetReference(end);
    Pairs boundary = Reference::GetRefDefPairs(relation.GetReferenceBoundaryReferences(reference));
    const Pairs implicit = relation.GetImplicitSymmetricVertics(reference);
    boundary.insert(boundary.end(), implicit.begin(), implicit.end());
    return boundary;
  };
  const Pairs left = getBoundary(0);
  const Pairs right = getBoundary(1);
  // What one side has beyond the other is left out: with 4 on the left and 3 on the right there
  // are 3 pairs, and no node is made for the fourth.
  for (std::size_t i = 0; i < std::min(left.size(), right.size()); ++i) {
    pairs.push_back({&FindOrCreateBehaviourNode(left[i]), &FindOrCreateBehaviourNode(right[i])});
  }
  return pairs;
}

void BehaviourGraph::AddDimension(Dimension& dimension) {
  const QOR::DimensionType type = dimension.GetDimensionType();
  // Dimensions of other types add nothing to the graph.
  if (type != QOR::DimensionTypeHorizontalDistance && type != QOR::DimensionTypeVerticalDistance) return;
  NodeSet taken;
  std::vector<Nodes> ends;
  // Each end of the dimension keeps its place, even when it has no FEVG reference or its nodes
  // stand in an earlier end; its list is then empty. This differs from GetEndsOfRelation, where a
  // single reference without a new node leaves no end.
  for (const DimensionEndDef& end : dimension.GetDimensionEnds()) {
    Pairs pairs;
    for (const ReferenceBase* const reference : end.definingRefs) {
      if (reference->IsFEVGReference()) pairs.push_back(reference->GetRefDefPair());
    }
    ends.push_back(TakeNewNodes(pairs, taken));
  }
  Add(std::make_unique<BehaviourGraphDimension>(*this, dimension, std::move(ends)), dimension.GetTag());
}

// Rules.

void BehaviourGraph::AddRule(const ConfigureRule& rule) {
  // The graph knows a rule by its position in the manager's array, so a rule that is not in there
  // cannot be added.
  const std::optional<int> position = manager_.GetRules().GetRulePosition(rule);
  if (!position) return;
  Nodes nodes = GetNodesOfRule(rule);
  // Nodes are counted after GetNodesOfRule has resolved the pairs: a rule on a single plate with
  // two layer faces has two nodes and is a tie.
  if (nodes.size() > 1) ties_.insert(*position);
  Add(std::make_unique<BehaviourGraphRule>(*this, *position, std::move(nodes)));
}

// Plates are known by their layer faces, rigid features by the coordinate system that the rule holds.
BehaviourGraph::Nodes BehaviourGraph::GetNodesOfRule(const ConfigureRule& rule) {
  InteractionBase& interaction = BaseOf(GetInteraction());
  const QOR::Version version = manager_.GetVersion();
  Nodes nodes;
  for (const RefDefPair& pair : rule.GetPairs()) {
    // The plate itself gets no node from the rule; its faces stand for it, in the part and without
    // an instance.
    if (KYMUtils::IsPlate(version, pair.entity)) {
      for (const int face : KYMUtils::AskPlateLayerFaces(version, pair.entity)) {
        nodes.push_back(&FindOrCreateBehaviourNode({face, nullptr}));
      }
      continue;
    }
    // This finds only what was added before, so the object of the coordinate system has to be in
    // the graph before the rule. Otherwise the feature is treated like other entities and gets a
    // node of its own below.
    if (rule.cSysRuleType != RuleData::CsysNone && KYMUtils::IsFeature(version, pair.entity)) {
      const CoordinateSystem* const system = interaction.FindCoordinateSystem(pair.entity);
      const auto* const known = system ? static_cast<const BehaviourGraphRPFCsys*>(
                                             FindObject(system->GetTag(), BehaviourGraphObjectType::RPFCsys))
                                       : nullptr;
      if (known) {
        // Once the object is known, the feature's own node is not used. If the object has no node
        // for this type of rule, the pair adds nothing.
        if (BehaviourNode* const node = known->GetNode(rule.cSysRuleType)) nodes.push_back(node);
        continue;
      }
    }
    // The edge is looked up among the references only for a rule on a conic's control point. In
    // other cases the list of points is empty and the loop does nothing.
    const bool isOfConic =
        rule.internalRuleType == RuleData::ConicControlPoint && interaction.GetBXUtils().EntityIsEdge(pair.entity);
    const Reference* const conic = isOfConic ? interaction.FindInReferenceMap(pair, false) : nullptr;
    for (const ControlPoint* const point : conic ? conic->GetControlPoints() : std::vector<ControlPoint*>()) {
      // For index 1 this takes the point at U 1 and V 0. Its node comes in addition to that of the
      // edge, which is added after the loop, so such a rule on one edge has two nodes and counts
      // as a tie.
      const bool isMeant = point->GetUIndex() == rule.conicControlPointIndex && point->GetVIndex() == 0;
      if (isMeant && point->GetVirtualPointTag() > 0) {
        nodes.push_back(&FindOrCreateBehaviourNode({point->GetVirtualPointTag(), nullptr}));
      }
    }
    nodes.push_back(&FindOrCreateBehaviourNode(pair));
  }
  return nodes;
}

// Geometry.

void BehaviourGraph::AddTopological(int entity, const std::vector<int>& neighbours, const std::set<int>& atSameDepth) {
  BehaviourNode& centre = FindOrCreateBehaviourNode({entity, nullptr});
  Nodes nodes;
  for (const int neighbour : neighbours) {
    // An entity listed as its own neighbour would be linked to itself, so it is left out.
    if (neighbour != entity) nodes.push_back(&FindOrCreateBehaviourNode({neighbour, nullptr}));
  }
  // The tag is given only with two or more neighbours. Entity 40 with neighbours 40 and 41 keeps
  // one node, gets tag 0 and cannot be found; with 41 and 42 it is found by 40. The object is
  // added in either case.
  Add(std::make_unique<BehaviourGraphTopological>(*this, centre, nodes, atSameDepth), nodes.size() > 1 ? entity : 0);
}

void BehaviourGraph::AddVirtualVertex(VirtualVertex& virtualVertex) {
  const int point = virtualVertex.GetVirtualPointEntityTag();
  Nodes nodes;
  // The virtual point may be among its own defining references; it is the centre and must not be
  // its own neighbour. The tag follows the same rule as in AddTopological.
  for (const Reference* const reference : virtualVertex.GetDefiningReferenceArray()) {
    if (reference->GetEntityTag() != point) nodes.push_back(&FindOrCreateBehaviourNode(reference->GetRefDefPair()));
  }
  BehaviourNode& centre = FindOrCreateBehaviourNode({point, nullptr});
  Add(std::make_unique<BehaviourGraphTopological>(*this, centre, nodes, std::set<int>()), nodes.size() > 1 ? point : 0);
}

void BehaviourGraph::AddVirtualVertexToEntity(VirtualVertex& virtualVertex, const RefDefPair& entity) {
  // An increment of 0 is handed on for a virtual vertex, where other callers of
  // AddVirtualGeometryToEntity give their own.
  AddVirtualGeometryToEntity(virtualVertex.GetPointReference()->GetRefDefPair(), entity, 0);
}

void BehaviourGraph::AddVirtualGeometryToEntity(const RefDefPair& geometry, const RefDefPair& entity, int increment) {
  BehaviourNode& ofGeometry = FindOrCreateBehaviourNode(geometry);
  BehaviourNode& ofEntity = FindOrCreateBehaviourNode(entity);
  Add(std::make_unique<BehaviourGraphVirtualGeometryToEntity>(*this, ofGeometry, ofEntity, increment));
}

void BehaviourGraph::AddOffsetCluster(const std::vector<int>& side1, const std::vector<int>& side2, int alignment) {
  Nodes faces;
  // The faces of both sides go into one list, the first side's before the second's. The object is
  // not told where one side ends, and a face on both sides comes twice.
  for (const auto* const side : {&side1, &side2}) {
    for (const int face : *side) faces.push_back(&FindOrCreateBehaviourNode({face, nullptr}));
  }
  Add(std::make_unique<BehaviourGraphOffsetCluster>(*this, faces, alignment));
}

void BehaviourGraph::AddOffsetCurve(const RefDefPair& curve, const RefDefPair& base) {
  BehaviourNode& ofBase = FindOrCreateBehaviourNode(base);
  BehaviourNode& ofCurve = FindOrCreateBehaviourNode(curve);
  // The tag is the entity alone, without the instance. If the same curve is added in two
  // instances, both objects are kept, but FindObject gives the first.
  Add(std::make_unique<BehaviourGraphOffsetCurve>(*this, ofBase, ofCurve), curve.entity);
}

void BehaviourGraph::AddBlend(int blend, const std::vector<int>& supports) {
  BehaviourNode& ofBlend = FindOrCreateBehaviourNode({blend, nullptr});
  Nodes nodes;
  for (const int support : supports) {
    if (support != blend) nodes.push_back(&FindOrCreateBehaviourNode({support, nullptr}));
  }
  // Unlike a topological object, a blend has its tag however few supports it has.
  Add(std::make_unique<BehaviourGraphBlend>(*this, ofBlend, nodes), blend);
}

void BehaviourGraph::AddBodyCoordinateSystem(const Pairs& pairs) {
  NodeSet taken;
  // The set lives for this call only: it drops pairs that repeat in the list, not nodes that other
  // objects have.
  Add(std::make_unique<BehaviourGraphBodyCoordinate>(*this, TakeNewNodes(pairs, taken)));
}

void BehaviourGraph::AddSectionCluster(const SectionClusterData& cluster) {
  const Section& section = *cluster.GetSection();
  // The entity is known in the section's own instance, while its sources below are taken in the
  // instance that is cut. The two must not be mixed up, as they lead to different nodes.
  const RefDefPair entity{cluster.GetEntity(), section.GetSectionInstance(cluster.GetCutInstance())};
  // The first cluster for an entity counts. Later ones for the same pair return before they make
  // nodes or links.
  if (!sectionEntities_.insert(entity).second) return;
  BehaviourNode& node = FindOrCreateBehaviourNode(entity);
  Nodes others;
  for (const int source : section.GetSourceEntities(cluster.GetCutInstance(), entity.entity)) {
    others.push_back(&FindOrCreateBehaviourNode({source, cluster.GetCutInstance()}));
  }
  const Reference* const plane = section.GetSectionPlane();
  // The section plane is linked like one more source, and is left out when the section has none.
  if (plane) others.push_back(&FindOrCreateBehaviourNode(plane->GetRefDefPair()));
  Add(std::make_unique<BehaviourGraphSectionCluster>(*this, node, others));
}

std::vector<BehaviourGraph::Nodes> BehaviourGraph::GetEndsOfRelation(Relation& relation, NodeSet& taken) {
  Interaction& interaction = GetInteraction();
  std::vector<Nodes> ends;
  ends.reserve(relation.GetReferences().size());
  // A reference whose node is taken leaves no end at all, so the later ends move up. The index of
  // an end is therefore not always that of its reference.
  const auto addSingle = [&](const RefDefPair& pair) {
    Nodes node = TakeNewNodes({pair}, taken);
    if (!node.empty()) ends.push_back(std::move(node));
  };
  for (const ReferenceBase* const reference : relation.GetReferences()) {
    // A relaxed reference gives no end and leaves its nodes free for later ones. Of three
    // references with the second relaxed, two ends remain at most when each gives one, and
    // AddRelation then sees no plane.
    if (BaseOf(interaction).GetFoundDataManager().IsMembershipRelaxed(reference, &relation)) continue;
    const int entity = reference->GetEntityTag();
    if (reference->IsLoopReference()) {
      const Loop& loop = *static_cast<const LoopReference*>(reference)->GetReferencedLoop();
      // A whole loop is one end, and it stays in the list even if all its nodes were taken before.
      ends.push_back(TakeNewNodes(Reference::GetRefDefPairs(loop.GetReferences()), taken));
    } else if (reference->IsFEVGReference()) {
      addSingle(reference->GetRefDefPair());
      const bool isScaledEdge =
          relation.GetRelationType() == QOR::RelationTypeScalable && BaseOf(interaction).EntityIsProfileEdge(entity);
      if (!isScaledEdge) continue;
      // In a scalable relation a profile edge brings its vertices as ends of their own. An edge
      // with two vertices gives three ends, if none of the nodes was taken.
      for (const int vertex : BaseOf(interaction).GetBXUtils().EdgeGetVertices(entity)) addSingle({vertex, nullptr});
    }
  }
  return ends;
}

}  // namespace VOVERAD019
