/*
 * Finds the bore that an arc of a profile is concentric with, and decides whether that bore may
 * stay in place. FindBoreThatStays starts at the arc and asks LeansBetweenLugs about the edges
 * beside it, which in turn uses FindBore on the arcs at the ends of the lines. Entities are tags,
 * with 0 for none.
 */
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
      // Ends in an instance are passed over, and so are open arcs, so a partial arc cannot return
      // itself.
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
  // A relation on a point that the arc or bore owns places it just as one on the curve does.
  const Reference* const reference = interaction.FindInReferenceMap(round, nullptr);
  return isPlaced(round) ||
         (reference && std::ranges::any_of(OwnedPointsOf(*reference), isPlaced, &OwnedGeometry::GetGeometryTag));
}

}  // namespace

bool LeansBetweenLugs(Interaction& interaction, int line) {
  BXUtils& kernel = interaction.GetBXUtils();
  const auto isLine = [&](int edge) { return kernel.EntityGetGeometryClass(edge) == EntityClass::Line; };
  const auto runsBetweenLugs = [&](int side) {
    return std::ranges::all_of(kernel.EdgeGetVertices(side), [&](int corner) {
      return FindBore(interaction, FindSmoothNeighbour(side, corner)) != 0;
    });
  };
  if (!interaction.EntityIsProfileEdge(line) || !isLine(line) || !runsBetweenLugs(line)) return false;
  std::vector<Dir> ways;
  for (const auto& [side, sense] : kernel.EdgeGetConnectedEdgesWithSenses(line)) {
    if (!isLine(side)) continue;
    const Dir way = GeometryData({side, nullptr}).GetDirection();
    const auto isTied = [&](const Dir& other) {
      return AreDirsParallel(way, other) || AreDirsPerpendicular(way, other);
    };
    // The directions of the straight sides accepted so far are compared with each new one: sides
    // at 0 and 30 degrees pass, but 0 and 90 fail. An angle relation or an end without a bore also
    // rules the line out.
    if (!runsBetweenLugs(side) || std::ranges::any_of(ways, isTied) ||
        interaction.EntityHasRelationOfType(side, QOR::RelationTypeAngle)) {
      return false;
    }
    ways.push_back(way);
  }
  return true;
}

int FindBoreThatStays(Interaction& interaction, int arc) {
  const int bore = FindBore(interaction, arc);
  const auto leans = [&](int side) { return LeansBetweenLugs(interaction, side); };
  // The test for a bore comes first, so that 0 is not passed on as an entity.
  const bool stays = bore && std::ranges::any_of(interaction.GetBXUtils().EdgeGetAdjacentEdges(arc), leans) &&
                     !IsPlacedByOthers(interaction, arc) && !IsPlacedByOthers(interaction, bore);
  return stays ? bore : 0;
}

}  // namespace VOVERAD019
