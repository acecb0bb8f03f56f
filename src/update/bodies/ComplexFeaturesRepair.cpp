// Mending what a change of faces has left undone, so that the next pass succeeds.

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/StageTimer.h"
#include "features/FeatureSort.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "modelling/FeatureRemoval.h"
#include "modelling/Model.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSys.h"
#include "update/bodies/ComplexFeatures.h"
#include "update/bodies/SurfaceExtensions.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

// Compares the feature alone and not its body, so an entry made from a bare tag finds its match.
bool HasFeature(const std::vector<FeatureBodyId>& features, const FeatureBodyId& feature) {
  return std::ranges::find(features, feature.feature, &FeatureBodyId::feature) != features.end();
}

}  // namespace

// An empty result means that the model was mended and another pass should run; an outcome is
// final.
std::optional<StepOutcome> ComplexFeatures::PostUpdateModelRepair(OperationsManager& operations,
                                                                  const StepOutcome& soFar) {
  const bool hasFeatures = !edit_.update.pass.discoveredFeatures.empty();
  // Without discovered features there is something to mend only after a success, and only if the
  // host can extend surfaces. With them the repair goes on even though the pass has failed, unless
  // it was aborted.
  if (soFar.code == QOR::ResultTypeAborted ||
      (!hasFeatures && (soFar || !BaseOf(interaction_)->GetSurfaceExtensionCallback()))) {
    return soFar;
  }
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::PostUpdateModelRepair);
  SurfaceExtensions surfaces(*interaction_, edit_.update.pass.faceChangeReport, edit_.declinedSurfaces);
  if (BaseOf(interaction_)->GetSurfaceExtensionCallback()) surfaces.ReadReport();
  if (!hasFeatures && !surfaces.HasPending()) return soFar;
  if (edit_.profileSweep && !edit_.profileSweep->IsEmpty()) {  // the next pass would go back to before the repair
    return StepOutcome({"feature", "features or surfaces would have to be made again while profiles are swept", {}},
                       QOR::ResultTypeNotAllowed);
  }

  if (hasFeatures) {
    const bool mayRemove =
        BaseOf(interaction_)->GetDiscoveredCPFUpdateBehaviour() != QOR::DiscoveredCPFUpdateBehaviourTypeFail;
    // Has to come before the comparison below, since it replaces the discovered features by those
    // the host knows.
    if (mayRemove && QOR::StaticData::GetGetTargetEntitiesCallback()) NameTargetsOfDiscoveredFeatures();
    // A feature that is already on the list for recreation has been dealt with before; finding it
    // again means that another repair would bring nothing new, so the edit stops here instead of
    // going round.
    const auto isGone = [this](const FeatureBodyId& feature) { return HasFeature(edit_.recreateFeatures, feature); };
    if (!mayRemove || std::ranges::any_of(edit_.update.pass.discoveredFeatures, isGone)) {
      const Refusal inTheWay{"feature", "a feature stands in the way, and may not be removed", {}};
      return StepOutcome(soFar.why.reason.empty() ? inTheWay : soFar.why, QOR::ResultTypeWarning);
    }
  }
  // Kept because the repair adds to the list; if it fails, the list goes back to what it was.
  const std::vector<FeatureBodyId> known = edit_.recreateFeatures;
  const QOR::ResultType result = RepairModel(surfaces, operations);
  if (!result || result == QOR::ResultTypeWarning) return std::nullopt;
  edit_.recreateFeatures = known;
  return result;
}

// The features go in the order of the model without any edit; the edit then starts from a model without them.
QOR::ResultType ComplexFeatures::RepairModel(SurfaceExtensions& surfaces, OperationsManager& operations) {
  if (!marks_.ReturnBeforeRemoval()) return QOR::ResultTypeFailed;
  const bool hasFeatures = !edit_.update.pass.discoveredFeatures.empty();
  const auto tellJournal = QOR::StaticData::GetJournalFeatureRemoveCallback2();
  bool isJournalled = false;
  std::vector<int> entities;
  if (hasFeatures) {
    AddDiscoveredFeaturesForRecreation();
    isJournalled = tellJournal && tellJournal(BaseOf(interaction_)->GetTag(), false);
    // The entities are gathered while the features are still in the model, as their topologies
    // could not be asked for later.
    if (!isJournalled) {
      entities = GatherRecreateFeatureEntities();
      FeatureSort::SortFeaturesInRecreateOrder(interaction_, edit_.recreateFeatures);
    }
  }
  // With a journal the roll to the solve mark is skipped altogether, by the order of the two
  // conditions.
  const bool isRolled = isJournalled || edit_.RollToSolveUndoMark(marks_);
  // Without a journal the tracking mark is restarted at the first repair of an update only, and
  // the flag remembers that. With one it is restarted each time, and the flag is not touched.
  if (isJournalled || !std::exchange(edit_.update.hasRestartedTracking, true))
    BaseOf(interaction_)->GetTrackingManager()->RestartTrackingMark();

  QOR::ResultType result = isRolled ? QOR::ResultTypeSuccess : QOR::ResultTypeFailed;
  if (hasFeatures) {
    if (!result && !isJournalled) result = RemoveDiscoveredFeatures();
    if (!result) result = CheckConfiguredEntitiesStillExist(entities, result);
  }
  // Surfaces come last, on a model that the features have already left, and only if nothing has
  // failed before.
  if (!result) result = surfaces.Replace(operations);

  if (result) return result;
  // The steps begin again from the mended model, and the solver then reads its system afresh,
  // since what it held was taken from the model before the repair.
  if (!marks_.BeginStepsAnew()) return QOR::ResultTypeFailed;
  solver_->GetDimSys().ReadAnew();
  if (tellJournal) tellJournal(BaseOf(interaction_)->GetTag(), true);
  return QOR::ResultTypeSuccess;
}

// The host's words for the features that were found on its alternate body.
void ComplexFeatures::NameTargetsOfDiscoveredFeatures() {
  std::vector<int> features;
  for (const FeatureBodyId& feature : edit_.update.pass.discoveredFeatures) features.push_back(feature.feature);
  std::vector<FeatureBodyId> named;
  for (const int target : GetTargetEntities(features)) {
    named.emplace_back(target, QORBody::GetMainBodyOfEntity(BaseOf(interaction_)->GetInterfaceVersion(), target));
  }
  edit_.update.pass.discoveredFeatures = std::move(named);
}

// With their siblings on other bodies.
void ComplexFeatures::AddDiscoveredFeaturesForRecreation() {
  // The count is taken before the loop because siblings are appended to the same list; they are
  // not searched for siblings of their own. Access by index stays valid when the list grows.
  for (std::size_t i = 0, count = edit_.update.pass.discoveredFeatures.size(); i < count; ++i) {
    const int feature = edit_.update.pass.discoveredFeatures[i].feature;
    std::vector<int> siblings;
    if (!BaseOf(interaction_)->GetBXUtils().EntityIsValid(feature)) continue;
    BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature)->FindRPFSiblingFeatures(feature, siblings);
    for (const int sibling : siblings) {
      // If 12 was found and its siblings are 30 and 31, of which 31 is on the list already, only
      // 30 is added. This keeps a feature from being removed twice.
      if (!HasFeature(edit_.update.pass.discoveredFeatures, FeatureBodyId(sibling)))
        edit_.update.pass.discoveredFeatures.emplace_back(sibling);
    }
  }
  // Done after the loop, so that the siblings are made again too.
  edit_.recreateFeatures.insert(edit_.recreateFeatures.end(), edit_.update.pass.discoveredFeatures.begin(),
                                edit_.update.pass.discoveredFeatures.end());
}

// Picks the discovered features out of the list for recreation instead of using their own list,
// because the former has been sorted and the removal should follow that order.
QOR::ResultType ComplexFeatures::RemoveDiscoveredFeatures() {
  FeatureRemoval removal;
  std::ranges::copy_if(
      edit_.recreateFeatures, std::back_inserter(removal.features),
      [this](const FeatureBodyId& feature) { return HasFeature(edit_.update.pass.discoveredFeatures, feature); });
  return Model::RemoveComplexProceduralFeatures(interaction_, removal);
}

}  // namespace VOVERAD019
