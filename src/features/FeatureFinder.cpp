#include "features/FeatureFinder.h"

#include "features/ChamferFinder.h"

namespace VOVERAD019 {

FeatureFinder::FeatureFinder(Interaction& interaction) : chamferFinder_(std::make_unique<ChamferFinder>(interaction)) {}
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

}  // namespace VOVERAD019
