#include <cmath>
#include <cstdlib>

#include "Bench.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/Operations.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FindOptions.h"
#include "host/slots/RelationshipFind.h"
#include "support/Kernel.h"

namespace {

int FirstHole(int plate, int holes) {
  const double place = 500.0 / std::ceil(std::sqrt(holes));
  return FaceAt(plate, {place + 2, place, 5});
}

double TimeFindingCopies(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  const int wall = FirstHole(plate, holes);
  return bench::Seconds([&] {
    QOR::Array<QOR::CloneFeatureData> found;
    part.Call(QOR::slot::FindGeometricCloneFeatures, QOR::Array<int>{wall}, QOR::Array<int>{plate}, 0, found);
    if (found.GetSize() != holes) std::abort();
  });
}

// What stands in one relationship with a hole.
double TimeFindingRelationships(int holes, QOR::GeometricFindRelationshipType type) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  part.Call(QOR::slot::SetGeometricFindAlgorithm, QOR::GeometricFindAlgorithmEquivalenceClassBased);
  QOR::GeometricFindData levels;
  part.Call(QOR::slot::GetGeometricFindData, levels);
  levels.SetFindLevel(type, QOR::GeometricFindGeometryTypeCylinder, QOR::GeometricFindLevelAll);
  part.Call(QOR::slot::SetGeometricFindData, levels);
  const int wall = FirstHole(plate, holes);
  return bench::Seconds([&] {
    using Groups = QOR::Array<QOR::Array<int>>;
    part.Call(QOR::slot::FindGeometricRelations, Groups{{plate, wall}}, Groups());
    if (part.Result() != QOR::ResultTypeSuccess) std::abort();
  });
}

void CompareRelationships(const char* what, QOR::GeometricFindRelationshipType type) {
  bench::Report(what, TimeFindingRelationships(10'000, type) / TimeFindingRelationships(1'000, type));
}

void MeasureFinding() {
  bench::Report("find the copies of a hole: 10,000 holes / 1,000",
                TimeFindingCopies(10'000) / TimeFindingCopies(1'000));
  CompareRelationships("find what shares the axis of a hole: 10,000 holes / 1,000",
                       QOR::GeometricFindRelationshipTypeSameAxis);
  CompareRelationships("find what is as wide as a hole: 10,000 holes / 1,000",
                       QOR::GeometricFindRelationshipTypeSameShape);
}

const bench::Subject finding("finding", MeasureFinding);

}  // namespace
