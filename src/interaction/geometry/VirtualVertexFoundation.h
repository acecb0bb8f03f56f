#pragma once

#include <utility>
#include <vector>

#include "geometry/Interval.h"
#include "relations/records/PivotVertexData.h"

namespace VOVERAD019 {

class Dir;
class Interaction;
class PurityManager;
class Reference;

// Finds the places where edges or faces meet, or would meet if they went on, or if the blend or chamfer between them
// were taken away. Searches append to their list and then put it in order. All that take a purity manager do without.
class VirtualVertexFoundation {
 public:
  using Pivots = std::vector<PivotVertexData>;

  // Candidates for pivots near an entity, the farthest first. False when an entity has no candidate; those found before
  // stay in the list.
  static bool s_findExisitingPivotPoints(int entity, int face, Pivots& pivots);  // the face's vertices off the entity
  // Each pair: an entity, and the face or edge whose ends are searched.
  static bool s_findPivotPoints(Interaction* interaction, int entity, int searched, Pivots& pivots);
  static bool s_findPivotPoints(Interaction* interaction, PurityManager* purity,
                                const std::vector<std::pair<int, int>>& pairs, Pivots& pivots);
  // The nearest first.
  static bool s_findPivotPointsClosestToLine(Interaction* interaction, PurityManager* purity,
                                             const std::vector<int>& entities, const Vec& linePoint,
                                             const Dir& direction, Pivots& pivots);
  // Whether each of them has such a place on the line.
  static bool s_doAllReachLine(Interaction* interaction, PurityManager* purity, const std::vector<int>& entities,
                               const Vec& linePoint, const Dir& direction);
  // The candidates among the vertices of one entity that do not lie on the other one (0 for none), in their order.
  // Computing, blends and chamfers at a vertex give way to what they rest on.
  static bool s_findPivotPointsForEntity(Interaction* interaction, PurityManager* purity,
                                         const std::vector<int>& vertices, int entity, int other, bool compute,
                                         Pivots& pivots);
  static bool s_findBlendOrChamferEntity(Interaction* interaction, PurityManager* purity, const PivotVertexData& pivot,
                                         int* entity = nullptr);
  static bool s_isVertexOnBlendOrChamfer(Interaction* interaction, PurityManager* purity, int vertex, int& entity);

  // Positions. A hint of zero is none. Intersecting, two curves meet where they would, otherwise the entities are
  // solved for a common point; it may be free to move on them.
  static bool s_makeVirtualVertexData(Interaction* interaction, const std::vector<int>& entities, const Vec& hint,
                                      PivotVertexData& pivot, bool& isUnderDefined, bool intersect);
  // False also when only some of the references are seen in an instance.
  static bool s_makeVirtualVertexData(Interaction* interaction, const std::vector<Reference*>& references,
                                      const Vec& hint, PivotVertexData& pivot, bool intersect);
  static bool s_computeEdgeEdgeVirtualIntersection(int first, int second, const Vec& hint, Vec& position);
  // The piece of the edge's curve beyond the end that is nearer to the hint.
  static bool s_getEdgeExtensionInterval(int edge, const Vec& hint, Interval& interval);

  // The kernel point of a virtual vertex, in the body of its references. 0 when none can be made.
  static int s_computeVirtualVertexPosition(Interaction* interaction, const std::vector<Reference*>& references,
                                            const Vec& position);

 private:
  static bool s_resolveBlendsAndComputePosition(Interaction* interaction, PivotVertexData& pivot);
  static bool s_computePivotPosition(Interaction* interaction, PivotVertexData& pivot, bool& isUnderDefined,
                                     bool intersect);
  static bool s_solvePivotPosition(Interaction* interaction, PivotVertexData& pivot, bool& isUnderDefined);
};

}  // namespace VOVERAD019
