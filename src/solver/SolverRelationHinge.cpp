#include <algorithm>
#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/Relation.h"
#include "solver/SolverRelation.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {
namespace {

bool ReadHingedPlane(const ReferenceBase& reference, GeometryDefinition& plane) {
  const int face = reference.GetEntityTag();
  return BXUtils().EntityIsFace(face) &&
         BXUtils().EntityGetGeometryDefinition(face, plane, XformOf(reference.GetInstance())) == EntityClass::Plane;
}

// The straight edges of two faces, and their corners.
struct HingedOutline {
  std::vector<Dir> edges;
  std::vector<Vec> corners;

  void Add(const ReferenceBase& face) {
    BXUtils kernel;
    const Xform* const placement = XformOf(face.GetInstance());
    for (const int edge : kernel.FaceGetEdges(face.GetEntityTag())) {
      GeometryDefinition shape;
      if (kernel.EntityGetGeometryDefinition(edge, shape, placement) == EntityClass::Line) edges.push_back(shape.axis);
    }
    for (const int vertex : kernel.FaceGetVertices(face.GetEntityTag())) {
      GeometryDefinition shape;
      if (kernel.EntityGetGeometryDefinition(vertex, shape, placement) == EntityClass::Point) {
        corners.push_back(shape.position);
      }
    }
  }
  double WidthAlong(const Dir& way) const {
    const auto [low, high] =
        std::ranges::minmax(corners, {}, [&](const Vec& corner) { return DotProduct(corner, way); });
    return DotProduct(high, way) - DotProduct(low, way);
  }
};

}  // namespace

// An angle can open between parallel faces about any line in them, and to either side. They turn as if cut from a
// plate: about the edges along which they are narrowest.
GeometryBase* SolverRelation::MakeHinge(double value) {
  const bool opens =
      !IsZeroAngular(std::sin(value)) ||
      BaseOf(relation_.GetInteraction())->GetOperationsManager()->GetRelationsToChange().contains(&relation_);
  if (!opens || solver_.IsTemporarySolver()) return nullptr;
  const ReferenceBase *first = relation_.GetReference(0), *second = relation_.GetReference(1);
  GeometryDefinition hinge, other;
  const bool areParallel =
      ReadHingedPlane(*first, hinge) && ReadHingedPlane(*second, other) && AreDirsParallel(hinge.axis, other.axis);
  if (!areParallel) return nullptr;

  const bool isSwapped = first->GetEntityTag() > second->GetEntityTag();
  if (isSwapped) std::swap(first, second);
  HingedOutline outline;
  outline.Add(*first);
  outline.Add(*second);
  const auto narrowest =
      std::ranges::min_element(outline.edges, IsLessLinear, [&](const Dir& edge) { return outline.WidthAlong(edge); });
  if (narrowest == outline.edges.end()) return nullptr;
  hinge.axis = isSwapped ? -*narrowest : *narrowest;
  GeometryBase* const line = solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Line, hinge, true);
  line->Fix(true);
  return line;
}

}  // namespace VOVERAD019
