/*
 * Remembers where edges and vertices with relations are expected to lie, and checks after the face
 * change whether they came out there. Expect and ExpectUnsolved must run while the old geometry
 * can still be read, since they take the shape from the kernel. AreRelationsKept then compares
 * each remembered place with the new geometry and asks the relations only where the two differ.
 */
#include "update/PlacedEdges.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "geometry/Xform.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "update/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
namespace {

// Without those that the host has let go.
std::vector<Relation*> RelationsOf(Interaction& interaction, int entity) {
  // A relation reached through two references would be listed twice, which does no harm: the
  // callers ask only whether the list is empty or whether all in it hold.
  const FoundDataManager& found = BaseOf(&interaction)->GetFoundDataManager();
  std::vector<Relation*> relations;
  for (const Reference* const reference : BaseOf(&interaction)->FindAllInReferenceMap(entity, nullptr)) {
    std::ranges::copy_if(reference->GetRelations(), std::back_inserter(relations),
                         [&](const Relation* relation) { return !found.IsRelaxed(relation); });
  }
  return relations;
}

// A relation that cannot be checked counts as holding, and so does an entity without relations.
bool DoRelationsHold(Interaction& interaction, int entity) {
  return std::ranges::all_of(RelationsOf(interaction, entity), [](Relation* relation) {
    bool isSatisfied = false;
    return !relation->IsSatisfied(isSatisfied) || isSatisfied;
  });
}

}  // namespace

bool PlacedEdges::HasRelations(Interaction& interaction, int entity) {
  return !BXUtils().EdgeOrVertexGetFaces(entity).empty() && !RelationsOf(interaction, entity).empty();
}

void PlacedEdges::Expect(int entity, const GeometryChangeForUpdate& change) {
  GeometryDefinition shape;
  BXUtils().EntityGetGeometryDefinition(entity, shape);
  // Two points stand for the axis, so moving both also carries its direction. With position
  // (1,0,0) and axis (0,0,1) they are (1,0,0) and (1,0,1); a shift by (0,2,0) makes them (1,2,0)
  // and (1,2,1). The radius change is added: 5 with a change of -2 is expected as 3.
  Place place = {entity, shape.position, shape.position + Vec(shape.axis), shape.radius + change.GetRadius()};
  if (TransformPositionByKernelMatrix(change.GetTransform(), place.position) &&
      TransformPositionByKernelMatrix(change.GetTransform(), place.alongAxis)) {
    places_.push_back(place);
  }
}

void PlacedEdges::ExpectUnsolved(Interaction& interaction, const std::set<int>& solved) {
  // Starting from the solved entities makes one insert skip both those and repeats. With 7 solved
  // and references to 7, 9 and 9, only the first 9 goes further.
  std::set<int> met = solved;
  for (const Relation* const relation : BaseOf(&interaction)->GetRelations()) {
    for (const ReferenceBase* const reference : relation->GetReferences()) {
      const int entity = reference->GetEntityTag();
      if (reference->GetInstance() || !met.insert(entity).second || !HasRelations(interaction, entity)) continue;
      // An entity whose relations are broken already is not remembered, or AreRelationsKept could
      // blame the face change for it.
      if (DoRelationsHold(interaction, entity)) Expect(entity, {});
    }
  }
}

bool PlacedEdges::AreRelationsKept(Interaction& interaction) const {
  return std::ranges::all_of(
      places_, [&](const Place& place) { return IsKept(place) || DoRelationsHold(interaction, place.entity); });
}

// What has gone has no relations any more.
bool PlacedEdges::IsKept(const Place& place) {
  GeometryDefinition now;
  BXUtils kernel;
  if (!kernel.EntityIsValid(place.entity)) return true;
  const EntityClass kind = kernel.EntityGetGeometryDefinition(place.entity, now);
  // The position of a line may slide along it, so both remembered points need only lie on the new
  // line. Its axis may also point the other way.
  if (kind == EntityClass::Line) {
    return IsPointOnLine(place.position, now.position, now.axis) &&
           IsPointOnLine(place.alongAxis, now.position, now.axis);
  }
  // Other shapes must keep their position. For a point that is enough; the rest must also keep
  // axis and radius.
  return ArePositionsCoincident(place.position, now.position) &&
         (kind == EntityClass::Point ||
          (IsPointOnLine(place.alongAxis, now.position, now.axis) && IsEqualLinear(place.radius, now.radius)));
}

}  // namespace VOVERAD019
