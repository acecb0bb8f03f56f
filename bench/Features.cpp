// What it costs to find features by their shape.

#include "host/Features.h"
#include "Bench.h"
#include "host/Host.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "support/Kernel.h"

namespace {

double TimeFindingHoles(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(holes);
  const int options = part.Call(QOR::slot::CreateFindGeometricHoleFeaturesOptions);
  part.Call(QOR::slot::FindGeometricHoleFeaturesOptionsSetCreateProfile, options, false);
  return bench::Seconds([&] {
    QOR::Array<QOR::HoleFeatureData> found;
    part.Call(QOR::slot::FindGeometricHoleFeatures, options, QOR::Array<int>{plate}, found);
  });
}

const bench::Subject features("features", [] {
  bench::Report("find holes: 10,000 / 1,000", TimeFindingHoles(10'000) / TimeFindingHoles(1'000));
});

}  // namespace
