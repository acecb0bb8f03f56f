// Where vertices of profiles lie on edges that go on there. Relations between classes tell it.

#include <algorithm>
#include <iterator>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/EquivalenceClassMemberAnalyser.h"
#include "relations/FoundDataManager.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {
namespace {

// A point that a relation puts onto an edge, with the ends of the relation that stand for them.
struct PointOnEdge {
  // Each end belongs to the pair of the same name, so the two must be swapped together.
  RefDefPair edge;
  RefDefPair point;
  const ReferenceBase* edgeEnd;
  const ReferenceBase* pointEnd;
};

// Whether the host or a configure has let go of what stands for the pair at this end.
bool IsLetGo(const Relation& relation, const ReferenceBase& end, const RefDefPair& pair) {
  // Where the end is the head of a class, it is the member standing for the pair that may have
  // been let go, not the head. If the class has no such member, the pair counts as held.
  EquivalenceClass* headed = nullptr;
  const Object* const member =
      end.IsEquivalenceClassHeadReference(&headed) ? headed->GetTrueMemberForRefDefPair(pair) : &end;
  return member && BaseOf(relation.GetInteraction())->GetFoundDataManager().IsMembershipRelaxed(member, &relation);
}

std::vector<PointOnEdge> FindPointsOnEdges(const Relation& relation) {
  std::vector<PointOnEdge> found;
  Relation::RefDefPairs first, second;
  if (relation.IsRelaxed() || !relation.IsLiesOnEdgeRelation(first, second)) return found;
  for (std::size_t i = 0; i < first.size(); ++i) {
    PointOnEdge each = {first[i], second[i], relation.GetReference(0), relation.GetReference(1)};
    // The relation may name the edge on either side. Callers rely on finding it in edge, so a pair
    // that is the other way round is turned here, with its ends.
    if (!BXUtils().EntityIsEdge(each.edge.entity)) {
      std::swap(each.edge, each.point);
      std::swap(each.edgeEnd, each.pointEnd);
    }
    if (!IsLetGo(relation, *each.edgeEnd, each.edge) && !IsLetGo(relation, *each.pointEnd, each.point)) {
      found.push_back(each);
    }
  }
  return found;
}

// Of an end that can also be the head of a class of centres.
EquivalenceClass* GetVertexClass(const ReferenceBase& end) {
  // An identical class is the answer itself. Otherwise the class has classes among its members,
  // and the first one whose geometry is a point is that of the vertices. Null means that the end
  // has no class or the class no such member, and callers must check for it.
  EquivalenceClass* const members = end.GetEquivalenceClass(0);
  if (!members || members->IsIdenticalClass()) return members;
  for (Object* const member : members->GetMembers()) {
    auto* const vertices = dynamic_cast<EquivalenceClass*>(member);
    GeometryDefinition definition;
    if (vertices && vertices->GetGeometryDefinition(definition) == EntityClass::Point) return vertices;
  }
  return nullptr;
}

void AddOnce(std::vector<int>& entities, int entity) {
  if (std::ranges::find(entities, entity) == entities.end()) entities.push_back(entity);
}

}  // namespace

// Does nothing unless a configure manager looks for intent and the find works by classes. The
// vertex questions call it before they read a class, so that they do not miss one that the
// configure has yet to find.
void ProfileModelUtils::SeedGeometricFind(int vertex) {
  RelationshipFinder& finder = interaction_->GetRelationshipFinder();
  const bool isByClasses = interaction_->GetGeometricFindOptions()->GetGeometricFindAlgorithm() ==
                           QOR::GeometricFindAlgorithmEquivalenceClassBased;
  const ConfigureManagerBase* const manager = finder.GetConfigureManager();
  if (!manager || !manager->LooksForIntent() || !isByClasses) return;
  // Both timers live until the method returns and so span the search; they stand after the early
  // return so that a call that seeks nothing starts neither.
  const StageTimer whole(interaction_->GetInfoCollector(), InfoCollectorType::GeometricFind);
  const StageTimer timer(interaction_->GetInfoCollector(), InfoCollectorType::FindECsAndRelations);
  finder.FindRelationships(0, {vertex, nullptr}, {}, false);
}

std::vector<int> ProfileModelUtils::ProfileVertexGetTJunctions(int vertex, std::vector<EquivalenceClass*>* classes) {
  SeedGeometricFind(vertex);
  std::vector<int> edges;
  const EquivalenceClass* const identical =
      EquivalenceClass::RefDefPairGetUsingIdenticalClass(interaction_, {vertex, nullptr});
  if (!identical) return edges;
  std::vector<Relation*> relations;
  const auto addRelations = [&relations](const EquivalenceClass* members) {
    const Reference* const head = members ? members->GetHeadReference() : nullptr;
    if (head) std::ranges::copy(head->GetRelations(), std::back_inserter(relations));
  };
  addRelations(identical);
  // A vertex can be on an edge in its own right or through the class of centres that its class
  // belongs to, so the relations of both heads are read. There may be no such parent, which
  // addRelations takes as nothing to add.
  addRelations(EquivalenceClassMemberAnalyser::FindParentOfType(identical, QOR::EquivalenceClassTypeSameCentre));
  for (const Relation* const relation : relations) {
    const std::vector<PointOnEdge> found = FindPointsOnEdges(*relation);
    if (found.empty()) continue;
    // Only the first pair of a relation counts. Edges are listed once, but classes get an entry
    // for each relation: two relations to one edge give one edge and two classes, so the lists
    // must not be matched by index.
    AddOnce(edges, found.front().edge.entity);
    if (classes) classes->push_back(found.front().edgeEnd->GetEquivalenceClass(0));
  }
  return edges;
}

ProfileModelUtils::KnownTJunctions ProfileModelUtils::ProfileEdgeGetKnownTJunctions(int edge) {
  if (!interaction_->FindInReferenceMap(edge, nullptr)) return {};
  const EquivalenceClass* const identical =
      EquivalenceClass::RefDefPairGetUsingIdenticalClass(interaction_, {edge, nullptr});
  // The class may hold other edges that lie on this one. Passing the edge on keeps their junctions
  // out.
  return identical ? FindTJunctionsOfEdges(*identical, edge) : KnownTJunctions();
}

ProfileModelUtils::KnownTJunctions ProfileModelUtils::ProfileEdgeGetKnownTJunctions(const EquivalenceClass& edges) {
  // Here 0 stands for no restriction, so junctions at each edge of the class are taken.
  return FindTJunctionsOfEdges(edges, 0);
}

ProfileModelUtils::KnownTJunctions ProfileModelUtils::FindTJunctionsOfEdges(const EquivalenceClass& edges, int only) {
  KnownTJunctions known;
  const Reference* const head = edges.GetHeadReference();
  if (!head) return known;
  for (const Relation* const relation : head->GetRelationsOfType(QOR::RelationTypeCoincident, false)) {
    const std::vector<PointOnEdge> found = FindPointsOnEdges(*relation);
    // The point can be something other than a vertex, hence the test. At most one junction is
    // taken from a relation.
    const auto junction = std::ranges::find_if(found, [&](const PointOnEdge& each) {
      return BXUtils().EntityIsVertex(each.point.entity) && (!only || each.edge.entity == only);
    });
    EquivalenceClass* const vertices = junction == found.end() ? nullptr : GetVertexClass(*junction->pointEnd);
    if (!vertices) continue;
    // Both lists grow together, so when the search is for a single edge, the class at an index
    // belongs to the head at the same index under that edge. With several edges the heads are
    // spread over their entries and this no longer holds.
    known.classes.push_back(vertices);
    known.heads[junction->edge.entity].push_back(junction->pointEnd->GetEntityTag());
  }
  return known;
}

// Asks only for the kind of relation: unlike FindPointsOnEdges it does not test whether the
// relation is relaxed or an end has been let go.
bool ProfileModelUtils::RelationIsTJunctionCoincident(const Relation& relation) {
  Relation::RefDefPairs first, second;
  return relation.IsLiesOnEdgeRelation(first, second) &&
         std::ranges::any_of(first, [](const RefDefPair& pair) { return BXUtils().EntityIsVertex(pair.entity); });
}

}  // namespace VOVERAD019
