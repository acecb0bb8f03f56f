#pragma once

#include <map>
#include <set>
#include <utility>

#include "configure/algorithm2/ConfigureStep.h"
#include "geometry/ValueOrderings.h"
#include "geometry/Vec.h"
#include "interaction/base/Orderings.h"

namespace VOVERAD019 {

class FoundRelationship;
class Relation;

// Where edges of wires run smoothly into each other, by relations or as the find sees it.
class ProfileTangency : public ConfigureStep {
 public:
  explicit ProfileTangency(ConfigureManager2& manager) : ConfigureStep(manager) {}

  struct TangentEdges {
    std::vector<int> edges;                    // in the order of finding; one that is found twice is there twice
    std::map<int, std::vector<int>> byVertex;  // each edge once
  };
  // The find also tells of those that are so much in one that no relation says it.
  TangentEdges ProfileEdgeGetTangentEdges(int edge, bool findGeometrically);
  std::vector<int> GetTangentFacesOfFace(int face);  // of a solid, by relations
  std::vector<Relation*> ProfileEdgeGetTangentRelationsAtVertex(int edge, int vertex);
  std::vector<int> ProfileTangentRelationGetTangentVertices(Relation& relation);
  // Or one that is identical to it. The edges that run smoothly into each other there, if asked for.
  bool ProfileVertexIsAtTangentPoint(int vertex, std::set<int>* tangentEdges = nullptr);
  // Vertices at the same place, edges that a vertex lies on, tangent ones; empty for other types.
  std::vector<int> ProfileEntityGetGeometricallyRelatedEntities(int entity, QOR::GeometricFindRelationshipType type);

  // The entities between which a relation held when it was asked for first.
  using SatisfyingPairs = std::vector<std::pair<RefDefPair, RefDefPair>>;
  const SatisfyingPairs& RelationGetSatisfyingPairs(Relation& relation);

 private:
  using Positions = std::set<Vec, PositionLessThan>;

  std::vector<Relation*> GetTangentRelations(int entity) const;
  void AddRelatedEntities(int entity, std::vector<int>& tangent, Positions& positions);
  void AddFoundEdges(int edge, std::vector<int>& tangent, Positions& positions);
  std::map<int, std::vector<int>> SortByVertex(int edge, const std::vector<int>& tangent, const Positions& positions);
  std::vector<int> GetEnds(int first, int second);  // each vertex once

  std::map<Relation*, SatisfyingPairs, TaggedEntityPtrLessThan> satisfyingPairs_;
};

}  // namespace VOVERAD019
