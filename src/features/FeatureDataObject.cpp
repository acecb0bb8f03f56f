/*
 * Tells which features an entity belongs to, which kinds of feature rest on it, and where a face
 * lies in its rigid feature. Each answer is asked from the toolkit when first needed and then kept
 * in an optional member, where unset means not asked yet. The questions about a feature's type and
 * role build on the kept feature list, while dependents and face states come from separate
 * questions. Computing a face state also writes to the objects of the other topologies in the same
 * feature, which are reached through the shared model data cache.
 */
#include "features/FeatureDataObject.h"

#include <algorithm>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/DataCacheObject.h"
#include "features/ModelDataCache.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
FeatureMultipleBodyParameters& FeatureDataObject::GetParameters() const {
  return *BaseOf(owner_.GetInteraction())->GetFeatureMultipleBodyParameters(owner_.GetEntityTag());
}

const std::vector<int>& FeatureDataObject::GetFeatures() {
  // The list is put in place before the toolkit fills it, so an entity without features is
  // remembered as such and not asked about again.
  if (!features_) {
    KYMUtils::AskTopolFeatures(owner_.GetInterfaceVersion(), owner_.GetEntityTag(), GetParameters(),
                               features_.emplace());
  }
  return *features_;
}

int FeatureDataObject::GetFeatureType(int feature) {
  const auto known = featureTypes_.find(feature);
  if (known != featureTypes_.end()) return known->second;
  const int type = KYMUtils::AskFeatureType(owner_.GetInterfaceVersion(), feature);
  // A type that the toolkit failed to tell is asked for again.
  if (type == KYM::FeatureType::Rigid || type == KYM::FeatureType::Complex) featureTypes_[feature] = type;
  return type;
}

int FeatureDataObject::GetFeature() { return GetFeatures().empty() ? 0 : GetFeatures().front(); }

int FeatureDataObject::GetRigidFeature() { return GetFeatureOfType(KYM::FeatureType::Rigid); }
int FeatureDataObject::GetComplexFeature() { return GetFeatureOfType(KYM::FeatureType::Complex); }

// Asks for types in list order and stops at the first match. With features 7, rigid, and 9,
// complex, a search for a complex one looks at both and returns 9, and a later one for a rigid one
// finds the type of 7 already kept.
int FeatureDataObject::GetFeatureOfType(int type) {
  const std::vector<int>& features = GetFeatures();
  const auto found = std::ranges::find_if(features, [&](int feature) { return GetFeatureType(feature) == type; });
  return found == features.end() ? 0 : *found;
}

bool FeatureDataObject::HasNonVariationalComplexFeature() {
  // Keeps the role question from being asked about feature 0. The answer concerns the first
  // complex feature in the list.
  if (!HasComplexFeature()) return false;
  if (!hasNonVariationalComplex_) {
    const int role = KYMUtils::AskTopolFeatureRole(owner_.GetInterfaceVersion(), owner_.GetEntityTag(),
                                                   GetComplexFeature(), GetParameters());
    hasNonVariationalComplex_ = role == KYM::Role::NotVariational || role == KYM::Role::Third;
  }
  return *hasNonVariationalComplex_;
}

bool FeatureDataObject::HasAssociatedNonVariationalComplexFeature() {
  // The entity's own feature is enough for a yes. The kept flag holds just the toolkit's answer,
  // which is needed only when the entity itself gives a no.
  if (HasNonVariationalComplexFeature()) return true;
  if (!hasAssociatedNonVariationalComplex_) {
    hasAssociatedNonVariationalComplex_ =
        KYMUtils::EntityHasNonVariationalComplexFeature(owner_.GetInterfaceVersion(), owner_.GetEntityTag());
  }
  return *hasAssociatedNonVariationalComplex_;
}

bool FeatureDataObject::EntityHasDependentRigidFeature() {
  if (!hasDependentRigid_) ComputeDependentFeatures();
  return *hasDependentRigid_;
}

bool FeatureDataObject::EntityHasDependentComplexFeature() {
  if (!hasDependentComplex_) ComputeDependentFeatures();
  return *hasDependentComplex_;
}

void FeatureDataObject::ComputeDependentFeatures() {
  // Both flags are set before the loop, so that both are known afterwards even when nothing
  // depends on the entity. The two callers dereference them straight away.
  hasDependentRigid_ = hasDependentComplex_ = false;
  std::vector<int> features;
  KYMUtils::AskDependentFeatures(owner_.GetInterfaceVersion(), owner_.GetEntityTag(), GetParameters(), features);
  for (const int feature : features) {
    const int type = KYMUtils::AskFeatureType(owner_.GetInterfaceVersion(), feature);
    if (type == KYM::FeatureType::Rigid) hasDependentRigid_ = true;
    if (type == KYM::FeatureType::Complex) hasDependentComplex_ = true;
    if (*hasDependentRigid_ && *hasDependentComplex_) return;
  }
}

RPFFaceState FeatureDataObject::GetRPFFaceState() {
  if (!rigidFaceState_) ComputeRPFFaceStates();
  // The computation sets the states of the topologies collected for the feature. Should this
  // entity not be among them, its state is still unset and Outside is returned.
  return rigidFaceState_.value_or(RPFFaceState::Outside);
}

// One question settles all faces of the feature.
void FeatureDataObject::ComputeRPFFaceStates() {
  const QOR::Version version = owner_.GetInterfaceVersion();
  std::vector<int> features, topols;
  KYMUtils::AskTopolFeaturesOfType(version, owner_.GetEntityTag(), KYM::FeatureType::Rigid, GetParameters(), features);
  // Only the entity's own state is settled here, since no single feature is there whose faces
  // could be done together.
  if (features.size() != 1) {
    rigidFaceState_ = RPFFaceState::Outside;
    return;
  }
  KYMUtils::CollectFeatureTopols(version, features.front(), GetParameters(), topols);
  const std::vector<int> enclosed = BaseOf(owner_.GetInteraction())->GetBXUtils().FacesGetEnclosedFaces(topols);
  const std::set<int> interior(enclosed.begin(), enclosed.end());
  for (const int topol : topols) {
    // The filter setting selects the FeatureDataObject of each topology just as it does for the
    // caller, so the setting must not change between the two.
    auto& state =
        owner_.GetModelDataCache().GetOrMakeDataCacheObject(topol).GetOrMakeFeatureDataObject().rigidFaceState_;
    // A state that is already known stays. With topologies 4, 5 and 6, of which only 5 is
    // enclosed, 5 becomes Interior and the others Boundary.
    if (!state) state = interior.contains(topol) ? RPFFaceState::Interior : RPFFaceState::Boundary;
  }
}

}  // namespace VOVERAD019
