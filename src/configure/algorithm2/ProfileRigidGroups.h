#pragma once

#include <map>
#include <set>

#include "configure/algorithm2/ConfigureStep.h"

namespace VOVERAD019 {

class EquivalenceClass;
class ReferenceBase;

// What goes with an entity of a wire that the edit moves as a whole: what meets it where the wire branches, and arcs or
// vertices that a dimension or a smooth joint holds to it.
class ProfileRigidGroups : public ConfigureStep {
 public:
  explicit ProfileRigidGroups(ConfigureManager2& manager) : ConfigureStep(manager) {}

  void AddEffectivelySelectedProfileEntities(const RefDefPair& pair, Pairs& next);  // adds where the search goes on

 private:
  friend class ConfigureManager2Tester;

  using Groups = std::vector<std::vector<int>>;

  bool AddAdaptiveLiftInitialChecks(const RefDefPair& pair) const;
  void AddEntitiesOfVertex(int vertex);
  void AddEntitiesOfEdge(const RefDefPair& pair, Pairs& next);
  void AddMovingEntity(int entity);
  void ProcessEntitiesRigidByDimensions(const RefDefPair& seed, const Groups& groups, Pairs& next);
  bool IsCarried(int entity) const;  // selected as a whole, or made to go with the selection
  bool IsHeld(int entity) const;     // or scaled
  bool IsCircle(int edge) const;
  std::vector<int> FindArcsAroundSameCentre(int circle);
  int GetFirstEdge(const EquivalenceClass& members);
  bool IsTangentToCurve(int arc);

  // Where wires branch. [ProfileRigidGroupsJunctions.cpp]
  Groups ProfileEdgeGetTJunctionGroups(int edge, const std::vector<int>& tangent);
  struct TJunction {
    Pairs members;
    std::set<int> edges;
    bool isMoving = false;  // one of the members already goes with the selection
  };
  TJunction ExamineTJunction(const EquivalenceClass& vertices);
  Pairs GetRigidPartners(const Pairs& members) const;
  std::vector<int> ProfileEdgeVertexGetJunctionEntities(int edge, int vertex, const std::vector<int>& tangent);
  bool IsHeldAtYJunction(int edge, int vertex, const std::vector<int>& tangent);
  bool IsHeldAtFreeCurve(int edge, int vertex, const std::vector<int>& tangent, std::vector<int>& partners);
  bool IsHeldAtOpenEnd(int edge, int vertex, const std::vector<int>& tangent);
  bool IsHeldBetweenCircles(int edge, const std::vector<int>& tangent);
  bool IsCircleTangentToBcurveEnd(int circle);

  // Held by dimensions, or at the ends of an edge that is lifted. [ProfileRigidGroupsDimensions.cpp]
  Groups GetRigidEntitiesBasedOnDimensions(const RefDefPair& edge);
  Groups IdentifyRigidEntitiesAtProfileEdgeEnds(int edge);
  std::vector<int> NeighbourTangentEdgesRigidByDimension(const RefDefPair& edge, bool countDirected);
  std::vector<int> FindDistanceRelatedVirtualVertexPair(const RefDefPair& edge, bool countDirected) const;
  std::vector<int> AddArcsWithOtherIdenticalTangents(int edge, int vertex, const std::vector<int>& arcs);
  int ProfileEdgeEndPivot(int edge, int neighbour, int vertex, const std::set<int>& tangent);
};

}  // namespace VOVERAD019
