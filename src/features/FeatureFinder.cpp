#include "features/FeatureFinder.h"

#include "features/ChamferFinder.h"
#include "features/EntityIdentifyChamfersOptions.h"
#include "features/FeatureFindOptions.h"
#include "features/HoleFeatureFinder.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

EntityIdentifyChamfersOptions MakeIdentifyOptions(const Interaction& interaction,
                                                  const FindGeometricChamfersSettings& settings) {
  return {.version = interaction.GetInterfaceVersion(),
          .tolerance = interaction.GetModellingTolerance(),
          .findGeometricChamfers = true,
          .identifyLabelledChamfers = false,
          .offsetChamferType = settings.offsetChamferType,
          .underAngleLow = settings.underAngleMin,
          .underAngleHigh = settings.underAngleMax,
          .offsetLow = settings.offsetMin,
          .offsetHigh = settings.offsetMax,
          .minimumUnderRatio = settings.minUnderRatio};
}

FeatureFinder::FeatureFinder(Interaction& interaction)
    : interaction_(interaction),
      chamferFinder_(std::make_unique<ChamferFinder>(interaction)),
      chamferChainFinder_(interaction, *chamferFinder_) {}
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

FeatureFinder::GeometricChamfers FeatureFinder::FindGeometricChamfersWithin(
    const EntityIdentifyChamfersOptions& options, const std::vector<int>& faces, QOR::ResultType& result) {
  return chamferChainFinder_.FindGeometricChamfersWithin(options, faces, result);
}

ChamferDataUnit::Chains FeatureFinder::FindBestChamferChains(const FindGeometricChamfersSettings& settings,
                                                             const std::vector<QORBody>& bodies,
                                                             QOR::ResultType& result) {
  EntityIdentifyChamfersOptions options = MakeIdentifyOptions(interaction_, settings);
  options.includeSheetMetal = settings.findChamfersOnSheetMetal;
  return chamferChainFinder_.FindBestChamferChains(options, bodies, result);
}

bool FeatureFinder::ChamferIsValid(ChamferDataUnit& chamfer) { return chamferFinder_->ChamferIsValid(chamfer); }

std::vector<HoleFeatureDataUnit> FeatureFinder::FindHoles(const std::vector<QORBody>& bodies,
                                                          const FindGeometricHoleFeaturesSettings& settings,
                                                          QOR::ResultType& result) {
  return HoleFeatureFinder(interaction_, settings).FindHoles(bodies, result);
}

}  // namespace VOVERAD019
