#include "support/Finding.h"

#include "host/slots/FindOptions.h"

using namespace QOR;

void LookForAllRelations(InteractionHandle& part) {
  part.Call(slot::SetGeometricFindAlgorithm, GeometricFindAlgorithmRelationBased);
  const auto isEdge = [](int type) {
    return type == FindGeometryTypeLinearEdge || type == FindGeometryTypeCircularEdge;
  };
  for (int i = 0; i < FindRelationTypeMax; ++i) {
    for (int from = 0; from < FindGeometryTypeMax; ++from) {
      for (int to = 0; to < FindGeometryTypeMax; ++to) {
        const auto type = FindRelationType(i);
        const auto face = FindGeometryType(from), other = FindGeometryType(to);
        if (isEdge(from) || isEdge(to) || part.Call(slot::GetRelationGeometryOption, type, face, other) < 0) continue;
        part.Call(slot::SetRelationGeometryOption, type, face, other, 2);
      }
    }
  }
}
