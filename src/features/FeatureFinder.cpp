#include "features/FeatureFinder.h"

#include "features/ChamferFinder.h"
#include "features/HoleFeatureFinder.h"

namespace VOVERAD019 {

FeatureFinder::FeatureFinder(Interaction& interaction)
    : interaction_(interaction), chamferFinder_(std::make_unique<ChamferFinder>(interaction)) {}
FeatureFinder::~FeatureFinder() = default;

ChamferDataUnit::Chains FeatureFinder::IdentifyChamfers(const std::vector<int>& entities, QOR::ChamferIdentifyType type,
                                                        const std::set<int>& skipped, QOR::ResultType& result) {
  ChamferDataUnit::Chains chains;
  for (ChamferDataUnit& chamfer :
       chamferFinder_->IdentifyChamfers(entities, QOR::ChamferTypeEdgeOffset, type, skipped, false, result)) {
    chains.push_back({std::move(chamfer)});
  }
  return chains;
}

bool FeatureFinder::ChamferIsValid(ChamferDataUnit& chamfer) { return chamferFinder_->ChamferIsValid(chamfer); }

std::vector<HoleFeatureDataUnit> FeatureFinder::FindHoles(const std::vector<QORBody>& bodies,
                                                          const FindGeometricHoleFeaturesSettings& settings,
                                                          QOR::ResultType& result) {
  return HoleFeatureFinder(interaction_, settings).FindHoles(bodies, result);
}

}  // namespace VOVERAD019
