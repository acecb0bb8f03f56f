#include "modelling/options/IdentifyBlendsOptions.h"

#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/SnapshotXMLIO.h"

namespace VOVERAD019 {

bool IdentifyBlendsSettings::DoIO(SnapshotXMLIO& io) {
  return io.DoIO("identifyLabelledBlends", identifyLabelledBlends, true) &&
         io.DoIO("identifyUnLabelledBlends", identifyUnLabelledBlends, true) &&
         io.DoIO("useRadiusRatioForMutualDependency", useRadiusRatioForMutualDependency) &&
         io.DoIOEnum("optimiseChainType", optimiseChainType) &&
         io.DoIOEnum("blendRecognitionMethod", blendRecognitionMethod);
}

int IdentifyBlendsSettings::Compare(const IdentifyBlendsSettings& other, int mode) const {
  return mode == TaggedEntity::CompareTypeAndId && *this != other;
}

void IdentifyBlendsOptions::GetOptions(KYMIdentifyBlendsOptions& options) const {
  const IdentifyBlendsSettings& settings = GetSettings();
  options.identifyLabelledBlends = settings.identifyLabelledBlends;
  options.identifyUnLabelledBlends = settings.identifyUnLabelledBlends;
  options.useRadiusRatioForMutualDependency = settings.useRadiusRatioForMutualDependency;
  options.blendRecognitionMethod = settings.blendRecognitionMethod;
  if (settings.optimiseChainType == QOR::IdentifyBlendsOptimiseChainTypeNo) {
    options.optimiseChainToken = KYM::ChainOrder::AlongChain;
  } else if (settings.optimiseChainType == QOR::IdentifyBlendsOptimiseChainTypeForDelete) {
    options.optimiseChainToken = KYM::ChainOrder::DependentsFirst;
  }
}

}  // namespace VOVERAD019
