#include "update/bodies/ComplexFeatures.h"

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/StageTimer.h"
#include "features/FeatureSort.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/FeatureRemoval.h"
#include "modelling/Model.h"
#include "solver/Solver.h"
#include "update/sheetmetal/HealFaces.h"

namespace VOVERAD019 {
namespace {

std::vector<int> GetTags(const std::vector<FeatureBodyId>& features) {
  std::vector<int> tags;
  for (const FeatureBodyId& feature : features) tags.push_back(feature.feature);
  return tags;
}

}  // namespace

// The host may keep a journal of its own of what it takes out, and then sees to the order itself.
QOR::ResultType ComplexFeatures::RemoveComplexProceduralFeatures() {
  const auto tellJournal = QOR::StaticData::GetJournalFeatureRemoveCallback2();
  // The journal is told twice, with false before the removal and with true after it. If it takes
  // over, no entities are gathered, and the check below has only the configured ones to look at.
  const bool isJournalled = tellJournal && tellJournal(BaseOf(interaction_)->GetTag(), false);
  std::vector<int> entities;
  if (!isJournalled) {
    entities = GatherRecreateFeatureEntities();
    FeatureSort::SortFeaturesInRecreateOrder(interaction_, edit_.recreateFeatures);
  }
  FeatureRemoval removal{.features = edit_.recreateFeatures, .asksForMappings = true};
  QOR::ResultType result = RemoveComplexProceduralFeaturesRepeatedly(isJournalled, removal);
  edit_.removed.geometryToFaceLateBinding.merge(removal.lateBindings);
  edit_.removed.healFaces = FindHealFaces(*interaction_, removal.boundTags, edit_.configured->sheetMetal);
  // Asked even after a failed removal, since dead topologies must be redirected in any case; a
  // success leaves the earlier result as it is.
  if (const QOR::ResultType missing = CheckConfiguredEntitiesStillExist(entities, result)) result = missing;
  if (tellJournal) tellJournal(BaseOf(interaction_)->GetTag(), true);
  return result;
}

// A feature that turns out to go as well takes its place in the order of the model as it was, and all that have not
// gone yet are tried again.
QOR::ResultType ComplexFeatures::RemoveComplexProceduralFeaturesRepeatedly(bool isJournalled, FeatureRemoval& removal) {
  if (isJournalled) return Model::RemoveComplexProceduralFeatures(interaction_, removal);
  while (true) {
    removal.changing = GetTags(removal.features);
    const QOR::ResultType result = Model::RemoveComplexProceduralFeatures(interaction_, removal);
    // Only a warning leads to another round: it says that further features have to go. Success and
    // real failures end the loop.
    if (result != QOR::ResultTypeWarning) return result;

    const auto addDependents = [&] {
      edit_.recreateFeatures.insert(edit_.recreateFeatures.end(), removal.dependents.begin(), removal.dependents.end());
      FeatureSort::SortFeaturesInRecreateOrder(interaction_, edit_.recreateFeatures);
    };
    // While nothing has gone, the model still is as it was, and the dependents can be sorted in
    // directly. Later the sorting has to happen within LookBeforeRemoval.
    if (removal.removed.empty()) {
      addDependents();
    } else if (!marks_.LookBeforeRemoval(addDependents)) {
      return QOR::ResultTypeFailed;
    }

    // With 5 and 6 to remove, a round that removes 5 and reports 9 leaves 5 in the gone set; the
    // list to recreate holds 5, 6 and 9, and the next round tries 6 and 9. Merging leaves
    // duplicates behind, hence the clearing.
    removal.gone.merge(removal.removed);
    removal.removed.clear();
    removal.dependents.clear();
    removal.features = edit_.recreateFeatures;
    std::erase_if(removal.features,
                  [&removal](const FeatureBodyId& feature) { return removal.gone.contains(feature.feature); });
    if (removal.features.empty()) return result;
  }
}

// What must outlive the removal: variational topologies of the features, and what the host refers to on their bodies.
std::vector<int> ComplexFeatures::GatherRecreateFeatureEntities() {
  const QOR::Version version = BaseOf(interaction_)->GetInterfaceVersion();
  std::vector<int> entities;
  std::set<QORBody> bodies;
  for (const FeatureBodyId& feature : edit_.recreateFeatures) {
    const std::vector<int> topologies =
        KYMUtils::AskFeatureTopolsOfRole(version, feature.feature, KYM::Role::RemainsVariational,
                                         *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature.feature));
    entities.insert(entities.end(), topologies.begin(), topologies.end());
    bodies.insert(feature.body);
  }
  for (const QORBody& body : bodies) {
    for (const Reference* const reference : Reference::FindInteractionReferencesForBody(interaction_, body)) {
      if (reference->GetObjectCount() > 0 && !reference->GetIsDangling()) entities.push_back(reference->GetEntityTag());
    }
  }
  return entities;
}

// Tells two losses apart: a gathered entity that is missing counts as lost, a configured one as
// dead. A dead group of alternates outweighs an earlier failure.
QOR::ResultType ComplexFeatures::CheckConfiguredEntitiesStillExist(const std::vector<int>& entities,
                                                                   QOR::ResultType soFar) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::set<int> replaced;
  if (!RedirectDeadTopologies(replaced)) return QOR::ResultTypeConfiguredEntityDead;
  if (soFar) return soFar;

  const auto isThere = [&kernel](int entity) {
    return kernel.EntityIsValid(entity) && (!kernel.EntityIsTopology(entity) || !GetEditedEntities(entity).empty());
  };
  // Configured entities pass here, because they are judged further down, where replaced ones are
  // accepted.
  const auto isKept = [&](int entity) { return update_.IsAConfiguredEntity(entity) || isThere(entity); };
  if (!std::ranges::all_of(entities, isKept)) return QOR::ResultTypeConfiguredEntityLost;

  // Has to come before the last test, which takes replaced entities as alive.
  edit_.removed.replacedEntities.merge(replaced);
  const bool isAlive = std::ranges::all_of(edit_.configured->entities, [&](int entity) {
    return edit_.removed.replacedEntities.contains(entity) || isThere(entity);
  });
  return isAlive ? QOR::ResultTypeSuccess : QOR::ResultTypeConfiguredEntityDead;
}

// Of entities that stand for one another one must be left; it takes the place of the dead ones in the solver.
bool ComplexFeatures::RedirectDeadTopologies(std::set<int>& replaced) {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto isAlive = [&kernel](int entity) { return kernel.EntityIsValid(entity); };
  return std::ranges::all_of(edit_.configured->alternateTopologyGroups, [&](const std::vector<int>& group) {
    // In a group of 4, 7 and 9 where 4 is dead, 7 is the first alive: the solver is sent from 4 to
    // 7, and 4 counts as replaced. A group with none alive, or an empty one, fails and ends the
    // search.
    const auto live = std::ranges::find_if(group, isAlive);
    if (live == group.end()) return false;
    for (const int entity : group) {
      if (isAlive(entity)) continue;
      solver_->SetGeometryAltTopol(entity, *live);
      replaced.insert(entity);
    }
    // Where the body has an alternate one, being valid is not enough: the whole group counts as
    // replaced, and at least one of it must lead to an edited entity.
    if (!GetAlternateBody(BaseOf(interaction_)->EntityGetParentBody(*live)).IsNotNull()) return true;
    replaced.insert(group.begin(), group.end());
    return std::ranges::any_of(group, [](int entity) { return !GetEditedEntities(entity).empty(); });
  });
}

// Hands over the full list, including dependents that were found during removal.
QOR::ResultType ComplexFeatures::RecreateFeatures() {
  if (edit_.recreateFeatures.empty()) return QOR::ResultTypeSuccess;
  const StageTimer timer(BaseOf(interaction_)->GetInfoCollector(), InfoCollectorType::RecreateFeatures);
  return Model::RecreateComplexProceduralFeatures(interaction_, edit_.recreateFeatures);
}

}  // namespace VOVERAD019
