// What it costs to find features by their shape.

#include "host/Features.h"

#include <cmath>

#include "Bench.h"
#include "host/Host.h"
#include "host/slots/Blend.h"
#include "host/slots/FeatureFind.h"
#include "host/slots/FeatureFindOptions.h"
#include "support/Kernel.h"
#include "support/RoundEdges.h"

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

double TimeIdentifyingFillet(int holes) {
  const KernelSession session;
  QOR::Host host;
  QOR::InteractionHandle part = host.CreateInteraction();
  const int plate = MakePerforatedPlate(holes);
  if (!RoundEdges(plate, {{1000, 500, 10}}, 1)) return 0;
  const double side = 1 - std::sqrt(0.5);
  const QOR::Array<int> fillet = {FaceAt(plate, {1000 - side, 500, 10 - side})};
  return bench::Seconds([&] {
    QOR::Array<QOR::Array<QOR::BlendData>> found;
    part.Call(QOR::slot::IdentifyBlends, QOR::Array<int>(fillet), QOR::BlendIdentifyTypeBlends, 0, found);
  });
}

const bench::Subject features("features", [] {
  bench::Report("find holes: 10,000 / 1,000", TimeFindingHoles(10'000) / TimeFindingHoles(1'000));
  bench::Report("identify a fillet: 10,000 holes / 10", TimeIdentifyingFillet(10'000) / TimeIdentifyingFillet(10));
});

}  // namespace
