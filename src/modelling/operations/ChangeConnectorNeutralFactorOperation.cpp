/*
 * Holds new neutral factors for connectors and seeds the update with the features, bend sides and
 * cut faces that go with them. The constructor pairs the factors with their connectors and looks
 * up the features, which Reset later uses to tell whether the operation still applies. Bends and
 * cuts are not stored but looked up at each call of GetSeedData.
 */
#include "modelling/operations/ChangeConnectorNeutralFactorOperation.h"

#include <algorithm>

#include "adaptors/toolkit/KYMUtils.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/WrapCut.h"

namespace VOVERAD019 {

ChangeConnectorNeutralFactorOperation::ChangeConnectorNeutralFactorOperation(Interaction* interaction,
                                                                             const std::vector<int>& connectors,
                                                                             const std::vector<double>& factors)
    : Operation(interaction) {
  // One index reads both lists, so there must be at least as many factors as connectors.
  for (std::size_t i = 0; i < connectors.size(); ++i) {
    factors_.emplace_back(connectors[i], factors[i]);
    const int feature = interaction->Model()->DetermineCPFForConnector(connectors[i]);
    // A connector without a feature keeps its factor but adds no feature seed. Two connectors of
    // one feature enter it twice.
    if (feature) features_.push_back(feature);
  }
}

QOR::OperationType ChangeConnectorNeutralFactorOperation::GetType() const {
  return QOR::OperationTypeChangeConnectorNeutralFactor;
}

// The factors do not depend on a configure.
void ChangeConnectorNeutralFactorOperation::ResetConfigure() {}

bool ChangeConnectorNeutralFactorOperation::Reset() {
  const QOR::Version version = interaction_->GetInterfaceVersion();
  // With no features at all this holds, and the factors stay.
  if (std::ranges::all_of(features_, [&](int feature) { return KYMUtils::IsFeature(version, feature); })) return true;
  isReset_ = true;
  // One lost feature ends the whole operation, so both lists are emptied and later seeds come out
  // empty.
  factors_.clear();
  features_.clear();
  return false;
}

// The bends, and the cuts that run over them now.
void ChangeConnectorNeutralFactorOperation::GetSeedData(RefDefPairs& seeds) {
  std::vector<WrapCut*> wrapCuts;
  for (const auto& [connector, factor] : factors_) {
    // Comes before the check for a bend, so that cuts are collected even for a connector without
    // one.
    interaction_->ConnectorIsInWrapCut(connector, wrapCuts);
    const BendConstruction* const bend = interaction_->FindBendConstruction(connector);
    if (!bend) continue;
    for (const Reference* const side : {bend->GetInnerGeometry(), bend->GetOuterGeometry()}) {
      if (side) seeds.push_back(side->GetRefDefPair());
    }
  }
  for (const WrapCut* const wrapCut : wrapCuts) {
    for (const auto* const face : wrapCut->GetCutFaceRefs()) seeds.push_back(face->GetRefDefPair());
  }
}

void ChangeConnectorNeutralFactorOperation::GetSeedCPFs(std::vector<int>& features) {
  features.insert(features.end(), features_.begin(), features_.end());
}

}  // namespace VOVERAD019
