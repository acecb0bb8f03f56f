// Mending what a change of faces has left undone, so that the next pass succeeds.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/StageTimer.h"
#include "features/FeatureSort.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "modelling/FeatureRemoval.h"
#include "modelling/Model.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "update/ProfileSweepManager.h"
#include "update/SurfaceExtensions.h"
#include "update/TrackingManager.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Compares the feature alone and ignores the body, so a feature found on another body still counts
// as the same.
bool HasFeature(const std::vector<FeatureBodyId>& features, const FeatureBodyId& feature) {
  return std::ranges::find(features, feature.feature, &FeatureBodyId::feature) != features.end();
}

}  // namespace

// Returns the code it was given when there is nothing to mend, kRepaired when another pass is
// worth making, and a different code when the repair is refused or fails. Discovered features are
// mended even after a failed pass; surfaces alone are considered only after success and with a
// callback set.
QOR::ResultType UpdateManager::PostUpdateModelRepair(OperationsManager& operations, QOR::ResultType soFar) {
  const bool hasFeatures = !discoveredFeatures_.empty();
  if (soFar == QOR::ResultTypeAborted ||
      (!hasFeatures && (soFar || !BaseOf(interaction_)->GetSurfaceExtensionCallback()))) {
    return soFar;
  }
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::PostUpdateModelRepair);
  SurfaceExtensions surfaces(*interaction_, *faceChangeReport_, declinedSurfaces_);
  if (BaseOf(interaction_)->GetSurfaceExtensionCallback()) surfaces.ReadReport();
  if (!hasFeatures && !surfaces.HasPending()) return soFar;
  if (profileSweep_ && !profileSweep_->IsEmpty()) {  // the next pass would go back to before the repair
    return QOR::ResultTypeNotAllowed;
  }

  if (hasFeatures) {
    const bool mayRemove =
        BaseOf(interaction_)->GetDiscoveredCPFUpdateBehaviour() != QOR::DiscoveredCPFUpdateBehaviourTypeFail;
    // Naming replaces the list of discovered features, so it has to come before the check below,
    // which must see the names that would really be removed.
    if (mayRemove && QOR::StaticData::GetGetTargetEntitiesCallback()) NameTargetsOfDiscoveredFeatures();
    const auto isGone = [this](const FeatureBodyId& feature) { return HasFeature(recreateFeatures_, feature); };
    // A feature that is already listed for recreation has been dealt with in an earlier repair.
    // Finding it again ends in a warning, so that the repair does not go round forever.
    if (!mayRemove || std::ranges::any_of(discoveredFeatures_, isGone)) {
      return QOR::ResultTypeWarning;
    }
  }
  // RepairModel appends to this list before it can fail, so the copy is put back on failure;
  // otherwise features that were not removed would remain listed for recreation.
  const std::vector<FeatureBodyId> known = recreateFeatures_;
  const QOR::ResultType result = RepairModel(surfaces, operations);
  if (!result || result == QOR::ResultTypeWarning) return kRepaired;
  recreateFeatures_ = known;
  return result;
}

// The features go in the order of the model without any edit; the edit then starts from a model without them.
QOR::ResultType UpdateManager::RepairModel(SurfaceExtensions& surfaces, OperationsManager& operations) {
  if (!marks_.ReturnBeforeRemoval()) return QOR::ResultTypeFailed;
  // Asked again here, since naming the targets may have left the list empty.
  const bool hasFeatures = !discoveredFeatures_.empty();
  const auto tellJournal = QOR::StaticData::GetJournalFeatureRemoveCallback2();
  bool isJournalled = false;
  std::vector<int> entities;
  if (hasFeatures) {
    AddDiscoveredFeaturesForRecreation();
    // The journal is called with false before the removal and, if all goes well, with true at the
    // end. When it answers true to the first call, the roll and the removal below are left to it.
    isJournalled = tellJournal && tellJournal(BaseOf(interaction_)->GetTag(), false);
    if (!isJournalled) {
      // Gathered while the features are still there, to be compared with what the model holds
      // after the removal.
      entities = GatherRecreateFeatureEntities();
      FeatureSort::SortFeaturesInRecreateOrder(interaction_, recreateFeatures_);
    }
  }
  const bool isRolled = isJournalled || RollToSolveUndoMark();
  // The exchange clears the flag as it reads it, so one request renews the mark once.
  if (isJournalled || std::exchange(renewTrackingMark_, false))
    BaseOf(interaction_)->GetTrackingManager()->RestartTrackingMark();

  QOR::ResultType result = isRolled ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  if (hasFeatures) {
    if (!result && !isJournalled) result = RemoveDiscoveredFeatures();
    // Only after the removal, which uses this list to choose its features. It is emptied on
    // failure too, so that a later call does not meet stale features.
    discoveredFeatures_.clear();
    if (!result) result = CheckConfiguredEntitiesStillExist(entities, result);
  }
  if (!result) result = surfaces.Replace(operations);

  if (result) return result;
  if (!marks_.BeginStepsAnew()) return QOR::ResultTypeFailed;
  // The model has changed under the solver, so its system is read again once the marks begin anew.
  solver_->GetDimSys().ReadAnew();
  if (tellJournal) tellJournal(BaseOf(interaction_)->GetTag(), true);
  return QOR::ResultTypeSuccess;
}

// The host's words for the features that were found on its alternate body.
void UpdateManager::NameTargetsOfDiscoveredFeatures() {
  QOR::Array<int> features, targets;
  for (const FeatureBodyId& feature : discoveredFeatures_) features.Add(feature.feature);
  // The kernel class of the first feature is passed for the whole list, so the list must not be
  // empty; the caller makes sure of that.
  QOR::StaticData::GetGetTargetEntitiesCallback()(
      features, BaseOf(interaction_)->GetBXUtils().EntityAskKernelClass(features[0]), targets);
  discoveredFeatures_.clear();
  for (const int target : targets) {
    discoveredFeatures_.emplace_back(target,
                                     QORBody::GetMainBodyOfEntity(BaseOf(interaction_)->GetInterfaceVersion(), target));
  }
}

// With their siblings on other bodies.
void UpdateManager::AddDiscoveredFeaturesForRecreation() {
  // The count is fixed beforehand, because siblings are appended to the same vector. With two
  // features and one new sibling the list grows to three, but the loop still runs twice. Indexing
  // stays valid when the vector reallocates, where an iterator would not.
  for (std::size_t i = 0, count = discoveredFeatures_.size(); i < count; ++i) {
    const int feature = discoveredFeatures_[i].feature;
    std::vector<int> siblings;
    if (!BaseOf(interaction_)->GetBXUtils().EntityIsValid(feature)) continue;
    BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature)->FindRPFSiblingFeatures(feature, siblings);
    for (const int sibling : siblings) {
      if (!HasFeature(discoveredFeatures_, FeatureBodyId(sibling))) discoveredFeatures_.emplace_back(sibling);
    }
  }
  recreateFeatures_.insert(recreateFeatures_.end(), discoveredFeatures_.begin(), discoveredFeatures_.end());
}

QOR::ResultType UpdateManager::RemoveDiscoveredFeatures() {
  FeatureRemoval removal;
  // Filters the sorted list rather than using the discovered one, so that the features are removed
  // in recreate order and those from earlier repairs are left out.
  std::ranges::copy_if(recreateFeatures_, std::back_inserter(removal.features),
                       [this](const FeatureBodyId& feature) { return HasFeature(discoveredFeatures_, feature); });
  return Model::RemoveComplexProceduralFeatures(interaction_, removal);
}

}  // namespace VOVERAD019
