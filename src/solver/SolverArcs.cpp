// Arcs that a solve turns over.

#include <algorithm>
#include <array>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// The ends of an arc, and its middle.
using ArcPoints = std::vector<RefDefPair>;

// Points come from two sources: mid-type coincident points on references to the edge, and
// mid-point relations of the edge. The first kind lists the ends and then the middle, while the
// second keeps the order of the relation's references. The test below depends only on both its
// triangles using the same order.
std::vector<ArcPoints> FindArcPoints(Interaction& interaction, int edge) {
  std::vector<ArcPoints> arcs;
  for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, edge)) {
    for (const CoincidentPoint* const middle : OwnedPointsOf<CoincidentPoint>(*reference)) {
      if (middle->GetCoincidentPointType() != QOR::CoincidentPointTypeMidPoint) continue;
      ArcPoints& points = arcs.emplace_back();
      for (const int end : middle->GetOwnerEdgeVertices()) points.push_back({end, nullptr});
      points.push_back({middle->GetGeometryTag(), nullptr});
    }
  }
  for (const Relation* const middle : Relation::GetMidPointRelationsOfEdge(&interaction, edge)) {
    ArcPoints& points = arcs.emplace_back();
    for (const ReferenceBase* const reference : middle->GetReferences()) points.push_back(reference->GetRefDefPair());
  }
  return arcs;
}

Dir GetNormal(const std::array<Vec, 3>& corners) {
  // The sign follows the turning sense of the corners. (0,0,0), (2,0,0), (1,1,0) give +z; with the
  // third at (1,-1,0) they give -z, and the product of the two normals is -1.
  return Dir(CrossProduct(corners[1] - corners[0], corners[2] - corners[0]));
}

}  // namespace

bool Solver::IsArcOrientationFlipped(int edge) {
  if (!interaction_) return false;
  for (const ArcPoints& points : FindArcPoints(*interaction_, edge)) {
    std::array<Vec, 3> before, after;
    // An arc that cannot be judged, for want of points or of a readable location, ends the whole
    // search with false.
    if (points.size() < before.size()) return false;
    for (std::size_t i = 0; i < before.size(); ++i) {
      Geometry* const point = FindGeometry(points[i], false);
      DimSysGType type{};
      if (!point || !point->GetGType(type) || type != DimSysGTypePoint || !point->GetLocation(before[i], true)) {
        return false;
      }
      GeometryChangeForUpdate change;
      GetDimSysTransform(point, &change);
      // A change that is more than a transform leaves the point where it was for this test.
      after[i] = change.IsTransformOnly() ? Xform(change.GetTransform()) * before[i] : before[i];
    }
    if (DotProduct(GetNormal(before), GetNormal(after)) < 0) return true;
  }
  return false;
}

}  // namespace VOVERAD019
