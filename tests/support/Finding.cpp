/*
 * Sets the options by which a part looks for relations between its faces, going through ordered
 * pairs of face kinds with the edge kinds left out. Both orders of two different kinds get the
 * option.
 */
#include "support/Finding.h"

#include "host/slots/FindOptions.h"

using namespace QOR;

namespace {

// Calls it with each pair of kinds of faces.
template <class Visit>
void ForEachPairOfFaces(Visit visit) {
  const auto isEdge = [](int kind) {
    return kind == FindGeometryTypeLinearEdge || kind == FindGeometryTypeCircularEdge;
  };
  for (int from = 0; from < FindGeometryTypeMax; ++from) {
    for (int to = 0; to < FindGeometryTypeMax; ++to) {
      if (!isEdge(from) && !isEdge(to)) visit(FindGeometryType(from), FindGeometryType(to));
    }
  }
}

}  // namespace

void LookForAllRelations(InteractionHandle& part) {
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
  for (int i = 0; i < FindRelationTypeMax; ++i) {
    ForEachPairOfFaces([&, type = FindRelationType(i)](auto from, auto to) {
      // A negative answer means the option cannot be read for this combination, so it is not set
      // either.
      if (part.Call(slot::GetRelationGeometryOption, type, from, to) < 0) return;
      part.Call(slot::SetRelationGeometryOption, type, from, to, 2);
    });
  }
}

// Leaves the find algorithm as it is and sets just three relations, without asking for the option
// first.
void LookAsTheGuideSays(InteractionHandle& part) {
  part.Call(slot::SetFindGeometricChamfers, true);
  for (const auto type : {FindRelationTypeCoPlanar, FindRelationTypeConcentric, FindRelationTypeTangentAtEdge}) {
    ForEachPairOfFaces([&](auto from, auto to) { part.Call(slot::SetRelationGeometryOption, type, from, to, 1); });
  }
}
