#include "relations/Lugs.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/OwnedGeometry.h"
#include "relations/Relation.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// The one that an arc is said to be about; 0 for none.
int FindBore(Interaction& interaction, int arc) {
  const Reference* const lug = interaction.FindInReferenceMap(arc, nullptr);
  if (!lug) return 0;
  for (const Relation* const relation : lug->GetRelationsOfType(QOR::RelationTypeConcentric, true)) {
    for (const ReferenceBase* const end : relation->GetReferences()) {
      const auto& [entity, instance] = end->GetRefDefPair();
      if (!instance && BXUtils().EdgeIsFullCircleOrEllipse(entity)) return entity;
    }
  }
  return 0;
}

// On a bolt circle, say, or as a mirror image.
bool IsPlacedByOthers(Interaction& interaction, int round) {
  const auto isPlaced = [&](int entity) {
    return interaction.EntityHasRelationOfType(entity, QOR::RelationTypeCoincident) ||
           interaction.EntityHasRelationOfType(entity, QOR::RelationTypeSymmetric);
  };
  const Reference* const reference = interaction.FindInReferenceMap(round, nullptr);
  return isPlaced(round) ||
         (reference && std::ranges::any_of(OwnedPointsOf(*reference), isPlaced, &OwnedGeometry::GetGeometryTag));
}

}  // namespace

bool LeansBetweenLugs(Interaction& interaction, int line) {
  BXUtils& kernel = interaction.GetBXUtils();
  const auto isLine = [&](int edge) { return kernel.EntityGetGeometryClass(edge) == EntityClass::Line; };
  const auto endsInLug = [&](int corner) { return FindBore(interaction, FindSmoothNeighbour(line, corner)) != 0; };
  if (!interaction.EntityIsProfileEdge(line) || !isLine(line) ||
      !std::ranges::all_of(kernel.EdgeGetVertices(line), endsInLug)) {
    return false;
  }
  const Dir way = GeometryData({line, nullptr}).GetDirection();
  return std::ranges::none_of(kernel.EdgeGetConnectedEdgesWithSenses(line), [&](const BXUtils::EdgeWithSense& edge) {
    const int side = edge.first;
    if (!isLine(side)) return false;
    const Dir other = GeometryData({side, nullptr}).GetDirection();
    return (side != line && (AreDirsParallel(way, other) || AreDirsPerpendicular(way, other))) ||
           interaction.EntityHasRelationOfType(side, QOR::RelationTypeAngle);
  });
}

int FindBoreThatStays(Interaction& interaction, int arc) {
  const int bore = FindBore(interaction, arc);
  const auto leans = [&](int side) { return LeansBetweenLugs(interaction, side); };
  const bool stays = bore && std::ranges::any_of(interaction.GetBXUtils().EdgeGetAdjacentEdges(arc), leans) &&
                     !IsPlacedByOthers(interaction, arc) && !IsPlacedByOthers(interaction, bore);
  return stays ? bore : 0;
}

}  // namespace VOVERAD019
