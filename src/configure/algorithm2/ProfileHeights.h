#pragma once

#include <array>
#include <map>
#include <set>

#include "configure/algorithm2/ConfigureStep.h"

namespace VOVERAD019 {

class VirtualVertex;

// Arcs and free curves of wires keep their height over the chord while one end goes away from the other. What decides
// where an end is counts as a defining end: a vertex, the point of a virtual vertex, or an arc that is tangent there.
class ProfileHeights : public ConfigureStep {
 public:
  explicit ProfileHeights(ConfigureManager2& manager) : ConfigureStep(manager) {}

  // Rules and constructions for the curve, once.
  void AddProfileCurveHeightLocking(int edge);
  void CollectAndSetHeightLockedBcurveEntities(const Pairs& seeds);  // for the solver, before anything is expanded

  // Also of the geometry that an identical class has in common. False until it is known what moves with the selection.
  bool ShouldAddProfileArcHeightConstruction(int entity);
  bool ShouldAddProfileBcurveHeightConstruction(int entity);

  // Both ends of an edge that keeps its height; none when there are not two.
  std::vector<int> ComputeDefiningEndsForProfileEdge(int edge);
  void SetDefiningEnds(int edge, const std::vector<int>& ends);  // when a detached edge knows better
  bool ProfileVertexIsDefiningEnd(int vertex);
  bool ProfileVirtualVertexIsDefiningEnd(const VirtualVertex& virtualVertex);

 private:
  friend class ConfigureManager2Tester;

  using Ends = std::array<int, 2>;  // 0 for none, in the order of the edge's vertices

  bool IsHeld(int entity) const;  // it moves or scales with the selection
  std::vector<int> ProfileEdgeGetDefiningEnds(int edge);
  int FindDefiningEndAtVertex(int edge, int vertex);
  void AddHeldVirtualPoint(int edge, const std::vector<int>& vertices, Ends& ends);
  bool ProfileEdgeAcceptsSingleDefiningEnd(int edge, const std::vector<int>& vertices, const Ends& ends);
  bool IsBlendBesideFreeEnd(int edge, int vertex, std::vector<int>& unders);
  int FindPivotOfEnd(int edge, int vertex);

  bool IsArcHeightKept(int edge);
  bool IsBcurveHeightKept(int edge);
  bool IsIdenticalToItselfOnly(int edge);
  int GetOnlyMember(int entity);  // of the class that the entity is the head of
  bool ProfileVertexIsDefiningEndOfCircle(int vertex);
  bool ProfileVertexIsDefiningEndOfBcurve(int vertex);
  bool IsDefiningEnd(int edge, int end);
  void AddProfileArcHeightRule(int edge);
  void AddProfileBcurveHeightConstruction(int edge);

  std::set<int> lockedCurves_;  // or decided not to be
  std::map<int, bool> arcHeights_;
  std::map<int, bool> bcurveHeights_;
  std::map<int, std::vector<int>> definingEnds_;  // two each
};

}  // namespace VOVERAD019
