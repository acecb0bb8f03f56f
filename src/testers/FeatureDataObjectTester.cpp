/*
 * Boils the optional data of a FeatureDataObject down to plain numbers and compares them with the
 * expected Flags in one go.
 */
#include "testers/FeatureDataObjectTester.h"

#include "adaptors/toolkit/ToolkitRecords.h"

namespace VOVERAD019 {

bool FeatureDataObjectTester::FlagsEqual(const FeatureDataObject& object, const Flags& flags) {
  // Gives 0 for false, 1 for true and 2 while there is no answer.
  const auto number = [](const BooleanDataType& answer) { return answer ? int{*answer} : 2; };
  Flags known;
  known.rigidFaceState = object.rigidFaceState_ ? static_cast<int>(*object.rigidFaceState_) : 0;
  // Without a feature list the defaults stand, -1 and 1. With features 7 and 9, and 7 rigid,
  // feature becomes 7 and featureType 4; if 7 has no entry in the type map, featureType stays 1.
  if (object.features_) {
    known.feature = object.features_->empty() ? 0 : object.features_->front();
    const auto type = object.featureTypes_.find(known.feature);
    if (!known.feature) known.featureType = 0;
    if (type != object.featureTypes_.end()) known.featureType = type->second == KYM::FeatureType::Rigid ? 4 : 5;
  }
  known.hasNonVariationalComplex = number(object.hasNonVariationalComplex_);
  known.hasDependentRigid = number(object.hasDependentRigid_);
  known.hasDependentComplex = number(object.hasDependentComplex_);
  known.hasAssociatedNonVariationalComplex = number(object.hasAssociatedNonVariationalComplex_);
  return known == flags;
}

}  // namespace VOVERAD019
