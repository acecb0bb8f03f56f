#pragma once

#include <map>
#include <optional>
#include <set>

#include "geometry/Vec.h"

namespace VOVERAD019 {

class BXUtils;
class GeometryChangeForUpdate;
class Interaction;

// Changes edges of wires, which have no faces that the toolkit could change: curves and vertices are moved or replaced
// one by one, and the edges that this touches are checked and mended. Where a change answers false, the model is left
// half done, to be taken back.
class WireEdgeChangeUtils {
 public:
  using Changes = std::map<int, GeometryChangeForUpdate>;

  explicit WireEdgeChangeUtils(Interaction& interaction);

  // Edges with their kernel transforms, 0 for one that stays, and where their vertices go. Others go with their edges,
  // or to the point where these meet when they move apart.
  bool ApplyEdgeChanges(const std::map<int, int>& edges, const std::map<int, Vec>& vertices);

  // Edges can also get a new curve, lose their length or get one again. How the latter run on their curves is told;
  // without a word, along them.
  bool ApplyProfileEdgeChanges(Changes& edges, const Changes& vertices, const std::map<int, bool>& senses);

 private:
  std::optional<Vec> FindNewPosition(int vertex, int edge, const std::map<int, int>& edges) const;
  bool ChangeProfileEdge(int edge, GeometryChangeForUpdate& change, bool sense);
  bool Collapse(int edge, int transform, int newCurve, bool isRadiusChanged);
  bool MoveCurve(int edge, int transform);
  bool ReplaceCurve(int edge, int newCurve, bool sense);
  bool MoveVertex(int vertex, const Vec& position);

  bool CheckAndRepairEdges(const std::set<int>& edges);
  bool CheckAndRepairEdge(int edge);
  bool ReverseOnCurve(int edge);
  bool DeleteEdgeWithoutLength(int edge);

  Interaction& interaction_;
  BXUtils& kernel_;
};

}  // namespace VOVERAD019
