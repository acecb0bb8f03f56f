#include "update/PlacedEdges.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "update/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

std::vector<Relation*> RelationsOf(const Interaction& interaction, int entity) {
  std::vector<Relation*> relations;
  for (const Reference* const reference : BaseOf(&interaction)->FindAllInReferenceMap(entity, nullptr)) {
    std::ranges::copy(reference->GetRelations(), std::back_inserter(relations));
  }
  return relations;
}

}  // namespace

bool PlacedEdges::HasRelations(const Interaction& interaction, int entity) {
  return !RelationsOf(interaction, entity).empty() && !BXUtils().EdgeOrVertexGetFaces(entity).empty();
}

void PlacedEdges::Expect(int entity, const GeometryChangeForUpdate& change) {
  GeometryDefinition shape;
  BXUtils().EntityGetGeometryDefinition(entity, shape);
  Place place = {entity, shape.position, shape.position + Vec(shape.axis), shape.radius + change.GetRadius()};
  if (TransformPositionByKernelMatrix(change.GetTransform(), place.position) &&
      TransformPositionByKernelMatrix(change.GetTransform(), place.alongAxis)) {
    places_.push_back(place);
  }
}

bool PlacedEdges::AreRelationsKept(const Interaction& interaction) const {
  const auto holds = [](Relation* relation) {
    bool isSatisfied = false;
    return !relation->IsSatisfied(isSatisfied) || isSatisfied;
  };
  return std::ranges::all_of(places_, [&](const Place& place) {
    return IsKept(place) || std::ranges::all_of(RelationsOf(interaction, place.entity), holds);
  });
}

// What has gone has no relations any more.
bool PlacedEdges::IsKept(const Place& place) {
  GeometryDefinition now;
  BXUtils kernel;
  if (!kernel.EntityIsValid(place.entity)) return true;
  const EntityClass kind = kernel.EntityGetGeometryDefinition(place.entity, now);
  if (kind == EntityClass::Line) {
    return IsPointOnLine(place.position, now.position, now.axis) &&
           IsPointOnLine(place.alongAxis, now.position, now.axis);
  }
  return ArePositionsCoincident(place.position, now.position) &&
         (kind == EntityClass::Point ||
          (IsPointOnLine(place.alongAxis, now.position, now.axis) && IsEqualLinear(place.radius, now.radius)));
}

}  // namespace VOVERAD019
