#include "Configuring.h"

#include <cstdlib>

#include "Bench.h"
#include "host/Operations.h"
#include "host/slots/FindOptions.h"
#include "host/slots/Operation.h"
#include "host/slots/Reference.h"
#include "host/slots/Selection.h"
#include "host/slots/Staging.h"

namespace bench {

void LookFor(QOR::InteractionHandle& part, QOR::GeometricFindGeometryType surface,
             std::initializer_list<QOR::GeometricFindRelationshipType> types) {
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmEquivalenceClassBased);
  QOR::GeometricFindData levels;
  part.Call(QOR::slot::GetGeometricFindData, levels);
  for (const auto type : types) levels.SetFindLevel(type, surface, QOR::GeometricFindLevelAll);
  part.Call(QOR::slot::SetGeometricFindData, levels);
}

void SelectFace(QOR::InteractionHandle& part, int face) {
  part.Call(QOR::slot::AddSelectedReference, part.Call(QOR::slot::CreateReference, face, 0));
}

double TimeConfiguringDrag(QOR::InteractionHandle& part, const double (&way)[3]) {
  const double place[] = {0, 0, 0};
  part.Call(QOR::slot::OperationSetDragLinear, place, way, place);
  return Seconds([&part] {
    part.Call(QOR::slot::OperationResetConfigure);
    if (!part.Call(QOR::slot::OperationConfigure)) std::abort();
  });
}

}  // namespace bench
