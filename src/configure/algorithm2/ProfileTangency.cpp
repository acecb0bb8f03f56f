/*
 * Finds which edges run smoothly into a given profile edge, and sorts them under the end vertices
 * that lie at a touching position. A find first brings in the relations of the edge; tangent
 * relations, and on request a geometric search, then feed one list of entities and one set of
 * positions, which are matched with the vertices at the end. The pairs that satisfy a relation are
 * kept per relation and shared by the queries. Further queries build on this to answer for a
 * vertex, for a relation or for a type of geometric relationship.
 */
#include "configure/algorithm2/ProfileTangency.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "configure/algorithm2/ConfigureFind.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "diagnostics/StageTimer.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "relations/finder/FoundRelationship.h"
#include "relations/finder/RelationshipFinder.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {
namespace {

// What a pair names besides the edge; 0 when it does not name it.
int GetOther(const std::pair<RefDefPair, RefDefPair>& pair, int edge) {
  // Only entity tags are compared, not instances. The pair (4, 9) gives 9 for edge 4, 4 for edge
  // 9, and 0 for edge 5.
  if (pair.first.entity == edge) return pair.second.entity;
  return pair.second.entity == edge ? pair.first.entity : 0;
}

}  // namespace

// The relation is asked only on the first call, and an empty answer is kept as well. Later calls
// return the stored list without asking again, even if the relation has changed in between.
const ProfileTangency::SatisfyingPairs& ProfileTangency::RelationGetSatisfyingPairs(Relation& relation) {
  const auto [known, isNew] = satisfyingPairs_.try_emplace(&relation);
  if (isNew) {
    int count = 0;
    Relation::RefDefPairs first, second;
    relation.GetPairsThatSatisfyRelation(count, first, second, false);
    for (int i = 0; i < count; ++i) known->second.emplace_back(first[i], second[i]);
  }
  return known->second;
}

// Those of the class speak for the entity where it is in one.
std::vector<Relation*> ProfileTangency::GetTangentRelations(int entity) const {
  // The entity needs a reference of its own, or the result is empty even if its class has
  // relations. The head reference of the class then takes its place, if there is one.
  const Reference* holder = FindReference({entity, nullptr});
  if (!holder) return {};
  const EquivalenceClass* const identical = manager_.Relations().RefDefPairGetUsingIdenticalClass({entity, nullptr});
  if (identical && identical->GetHeadReference()) holder = identical->GetHeadReference();
  return holder->GetRelationsOfType(QOR::RelationTypeTangent, false);
}

ProfileTangency::TangentEdges ProfileTangency::ProfileEdgeGetTangentEdges(int edge, bool findGeometrically) {
  // Has to come before the relations are read, so that those it finds are included.
  manager_.Find().FindEquivalenceClassesAndRelations({{edge, nullptr}});
  TangentEdges tangent;
  Positions positions;
  AddRelatedEntities(edge, tangent.edges, positions);
  const bool isByClasses = manager_.GetGeometricFindAlgorithm() == QOR::GeometricFindAlgorithmEquivalenceClassBased;
  // The geometric search is added only when the caller wants it and the class-based algorithm is
  // in use. The plain edge list can name an edge more than once, when several relations tie it;
  // the lists by vertex name it once each.
  if (findGeometrically && isByClasses) AddFoundEdges(edge, tangent.edges, positions);
  tangent.byVertex = SortByVertex(edge, tangent.edges, positions);
  return tangent;
}

// Works as for edges but from relations alone; the touching positions are collected and then
// dropped.
std::vector<int> ProfileTangency::GetTangentFacesOfFace(int face) {
  manager_.Find().FindEquivalenceClassesAndRelations({{face, nullptr}});
  std::vector<int> faces;
  Positions positions;
  AddRelatedEntities(face, faces, positions);
  return faces;
}

void ProfileTangency::AddRelatedEntities(int entity, std::vector<int>& tangent, Positions& positions) {
  // Cannot be null inside the loop, as GetTangentRelations gives nothing for an entity without a
  // reference.
  const Reference* const reference = FindReference({entity, nullptr});
  for (Relation* const relation : GetTangentRelations(entity)) {
    if (BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(reference, relation)) continue;
    bool isTied = false;
    for (const auto& pair : RelationGetSatisfyingPairs(*relation)) {
      const int other = GetOther(pair, entity);
      if (!other) continue;
      // A relation taken from the class can name another member instead of this entity. Only one
      // that names the entity itself adds tangents and a position.
      tangent.push_back(other);
      isTied = true;
    }
    Vec place;
    // Without a single help point the tangent stays in the list, but this relation gives no
    // position to sort it under a vertex.
    if (isTied && relation->HasSingleHelpPoint(place)) positions.insert(place);
  }
}

// No relation is made for what other relationships imply.
void ProfileTangency::AddFoundEdges(int edge, std::vector<int>& tangent, Positions& positions) {
  const Stopwatch stopwatch;
  RelationshipFinder::Relationships found;
  const bool isDone = BaseOf(interaction_)
                          .GetRelationshipFinder()
                          .FindGeometricRelationships({edge, nullptr}, manager_.IsInitialSeedEntity(edge), found);
  // The result is set to aborted, but whatever was found up to then is still used.
  if (!isDone) manager_.SetConfigureResult(QOR::ResultTypeAborted);
  BaseOf(interaction_).GetInfoCollector().IncrementC2GeometricFindTime(stopwatch.TimeElapsedSeconds());
  for (const FoundRelationship* const relationship : found) {
    // Only redundant tangencies are taken from the search; the others are passed over here.
    const bool isImplied =
        relationship->GetType() == QOR::GeometricFindRelationshipTypeTangentAtEdge && relationship->IsRedundant();
    if (!isImplied) continue;
    bool isTied = false;
    for (const auto& pair : relationship->GetPairsThatSatisfyRelationship()) {
      const int other = GetOther(pair, edge);
      if (!other) continue;
      tangent.push_back(other);
      isTied = true;
    }
    const std::vector<Vec>& places = relationship->GetTouchPositions();
    if (isTied) positions.insert(places.begin(), places.end());
  }
}

std::map<int, std::vector<int>> ProfileTangency::SortByVertex(int edge, const std::vector<int>& tangent,
                                                              const Positions& positions) {
  std::map<int, std::vector<int>> byVertex;
  std::set<int> met;
  for (const int other : tangent) {
    // Keeps an edge that is listed several times from appearing twice under one vertex.
    if (!met.insert(other).second) continue;
    // The ends of both edges are tried, since touching edges need not share a vertex. If edge 4
    // ends at vertices 1 and 2, edge 9 at 3 and 5, and they touch where 2 and 3 lie, then 9 is
    // listed under both 2 and 3.
    for (const int vertex : GetEnds(edge, other)) {
      if (positions.contains(kernel_.VertexGetPosition(vertex))) byVertex[vertex].push_back(other);
    }
  }
  return byVertex;
}

// Lists the ends of the first edge before those of the second, each once and without tag 0.
std::vector<int> ProfileTangency::GetEnds(int first, int second) {
  std::vector<int> vertices;
  for (const int edge : {first, second}) {
    for (const int vertex : kernel_.EdgeGetVertices(edge)) {
      if (vertex && std::ranges::find(vertices, vertex) == vertices.end()) vertices.push_back(vertex);
    }
  }
  return vertices;
}

std::vector<Relation*> ProfileTangency::ProfileEdgeGetTangentRelationsAtVertex(int edge, int vertex) {
  const Reference* const reference = FindReference({edge, nullptr});
  if (!reference) return {};
  // Starts with the relations of the edge itself and adds those of its class that are not yet
  // listed. No find is run here, so only relations that are already present are seen.
  std::vector<Relation*> relations = reference->GetRelationsOfType(QOR::RelationTypeTangent, false);
  for (Relation* const relation : GetTangentRelations(edge)) {
    if (std::ranges::find(relations, relation) == relations.end()) relations.push_back(relation);
  }
  std::erase_if(relations, [&](Relation* relation) {
    if (BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(reference, relation)) return true;
    // Keeps a relation only if one of its touching vertices is the one asked for.
    const std::vector<int> vertices = ProfileTangentRelationGetTangentVertices(*relation);
    return std::ranges::find(vertices, vertex) == vertices.end();
  });
  return relations;
}

std::vector<int> ProfileTangency::ProfileTangentRelationGetTangentVertices(Relation& relation) {
  std::vector<int> vertices;
  Vec place;
  // Without one definite touching place there is nothing to compare vertices with, so the list
  // stays empty.
  if (manager_.IsRelationRelaxed(&relation) || !relation.HasSingleHelpPoint(place)) return vertices;
  const auto isLetGo = [&](const RefDefPair& pair) {
    const Reference* const reference = FindReference(pair);
    return reference && BaseOf(interaction_).GetFoundDataManager().IsMembershipRelaxed(reference, &relation);
  };
  for (const auto& [first, second] : RelationGetSatisfyingPairs(relation)) {
    // A pair is dropped as soon as either side has a relaxed membership; an entity without a
    // reference counts as still bound.
    if (isLetGo(first) || isLetGo(second)) continue;
    for (const int vertex : GetEnds(first.entity, second.entity)) {
      const bool isKnown = std::ranges::find(vertices, vertex) != vertices.end();
      if (!isKnown && ArePositionsCoincident(kernel_.VertexGetPosition(vertex), place)) vertices.push_back(vertex);
    }
  }
  return vertices;
}

// A vertex that no more than two edges share is decided by the first that is no blend.
bool ProfileTangency::ProfileVertexIsAtTangentPoint(int vertex, std::set<int>* tangentEdges) {
  std::vector<int> vertices;
  // Takes in every vertex identical with the given one, so edges that meet there through separate
  // vertices are examined too.
  for (const RefDefPair& member : manager_.Relations().RefDefPairGetIdenticalMembers({vertex, nullptr})) {
    if (kernel_.EntityIsVertex(member.entity)) vertices.push_back(member.entity);
  }
  bool isTangent = false;
  for (const int each : vertices) {
    std::vector<int> edges = kernel_.VertexGetOrientedEdges(each);
    // Counted before the blends are removed. Of three edges with one blend, two remain and both
    // are examined; of two edges without a blend, only the first is.
    const bool isPlain = vertices.size() == 1 && edges.size() < 3;
    std::erase_if(edges, [this](int edge) { return BaseOf(interaction_).Model()->EntityIsBlend(edge); });
    if (isPlain && edges.size() > 1) edges.resize(1);
    for (const int edge : edges) {
      const TangentEdges tangent = ProfileEdgeGetTangentEdges(edge, true);
      const auto there = tangent.byVertex.find(each);
      if (there == tangent.byVertex.end()) continue;
      // Without a set to fill, the first hit is answer enough. With one, all the edges are gone
      // through, and each tangent one is added along with its partners to what the set already
      // holds.
      if (!tangentEdges) return true;
      isTangent = true;
      tangentEdges->insert(edge);
      tangentEdges->insert(there->second.begin(), there->second.end());
    }
  }
  return isTangent;
}

std::vector<int> ProfileTangency::ProfileEntityGetGeometricallyRelatedEntities(
    int entity, QOR::GeometricFindRelationshipType type) {
  const bool isTangency = type == QOR::GeometricFindRelationshipTypeTangentAtEdge;
  // For an edge only tangency has an answer; another type gives an empty list.
  if (kernel_.EntityIsEdge(entity)) {
    return isTangency ? ProfileEdgeGetTangentEdges(entity, true).edges : std::vector<int>();
  }
  std::vector<int> related;
  if (!kernel_.EntityIsVertex(entity)) return related;
  ProfileModelUtils& wires = BaseOf(interaction_).GetProfileModelUtils();
  // Called for the list it fills; the answer it returns is not needed.
  if (type == QOR::GeometricFindRelationshipTypeIdentical) wires.ProfileVertexIsAtYJunction(entity, &related);
  if (type == QOR::GeometricFindRelationshipTypeLiesOnEdge) related = wires.ProfileVertexGetTJunctions(entity);
  if (isTangency) {
    // The set makes each edge appear once, in ascending order of tag.
    std::set<int> edges;
    ProfileVertexIsAtTangentPoint(entity, &edges);
    related.assign(edges.begin(), edges.end());
  }
  return related;
}

}  // namespace VOVERAD019
