#include <cmath>
#include <cstdlib>

#include "Bench.h"
#include "host/Features.h"
#include "host/Host.h"
#include "host/slots/FeatureFind.h"
#include "support/Kernel.h"

namespace {

double TimeFindingCopies(int holes) {
  const KernelSession session;
  QOR::Host host;
  const int plate = MakePerforatedPlate(holes);
  QOR::InteractionHandle part = host.CreateInteraction();
  const double place = 500.0 / std::ceil(std::sqrt(holes));
  const int wall = FaceAt(plate, {place + 2, place, 5});
  return bench::Seconds([&] {
    QOR::Array<QOR::CloneFeatureData> found;
    part.Call(QOR::slot::FindGeometricCloneFeatures, QOR::Array<int>{wall}, QOR::Array<int>{plate}, 0, found);
    if (found.GetSize() != holes) std::abort();
  });
}

void MeasureFinding() {
  bench::Report("find the copies of a hole: 10,000 holes / 1,000",
                TimeFindingCopies(10'000) / TimeFindingCopies(1'000));
}

const bench::Subject finding("finding", MeasureFinding);

}  // namespace
