/*
 * Takes procedural features out of the model through the host's callbacks and lets the host make
 * them again, with the callbacks run inside ModelChange::RunByHost. Removal of rigid features
 * fills groups of definitions; recreation hands such groups back to the host together with the
 * solver's moves, so the caller must keep them in between. Complex features go one by one, last
 * listed first, and come back in the order of the list. Their removal can end early with a warning
 * when it meets dependents that are not in the list. Results are tested as truth values, so
 * success has to stay zero.
 */
#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/StageTimer.h"
#include "features/FeatureProcedureRecreateCallbackInformation.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Features.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/FeatureRemoval.h"
#include "modelling/MappingData.h"
#include "modelling/Model.h"
#include "modelling/ModelChange.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

// Body and identifier are read while the feature still exists, because FindRecreatedFeatures needs
// both later to find its successor.
QOR::FeatureDefinitionData DefineFeature(Interaction& interaction, int feature) {
  QOR::FeatureDefinitionData definition;
  definition.SetFeature(feature);
  definition.SetBody(QORBody::GetMainBodyOfEntity(interaction.GetInterfaceVersion(), feature).tag());
  definition.SetIdentifier(KYMUtils::AskFeatureIdentifier(feature));
  return definition;
}

// What the host is about to change: the copy in place of the body, where it has one.
void LetRoll(Interaction& interaction, const QORBody& body) {
  const QORBody copy = GetAlternateBody(body);
  BaseOf(interaction).PartitionSetRolling((copy.IsNotNull() ? copy : body).GetPartition());
}

// Moves are keyed by the tag on the original body where there is one. If a definition names
// feature 40 and its original is 12, the solver is asked about 12 and the move is entered under
// 12; with 0 for the original it stays 40. A feature without a transform, or with the identity,
// gets no entry.
std::map<int, Xform> GetFeatureMoves(Interaction& interaction, Solver& solver, const Model::FeatureGroups& groups) {
  std::map<int, Xform> moves;
  for (const auto& group : groups) {
    for (const QOR::FeatureDefinitionData& definition : group) {
      int feature = definition.GetFeature();
      if (QOR::StaticData::GetGetAlternateBodyCallback()) {
        const int original = QOR::StaticData::GetRigidFeatureTagOnOriginalBody(
            definition.GetIdentifier(), interaction.GetFeatureMultipleBodyParameters(feature));
        if (original) feature = original;
      }
      const std::optional<Xform> move = solver.GetFeatureTransform(feature);
      if (move && !move->IsIdentity()) moves[feature] = *move;
    }
  }
  return moves;
}

// The host's new feature has the identifier of the old one.
void FindRecreatedFeatures(Interaction& interaction, const Model::FeatureGroups& groups,
                           std::map<int, int>& newFeatures) {
  for (const auto& group : groups) {
    for (const QOR::FeatureDefinitionData& definition : group) {
      const QORBody body = QORBody::FromTag(definition.GetBody());
      std::vector<int> found;
      body.FindFeatures(definition.GetIdentifier(), *interaction.GetFeatureMultipleBodyParameters(body), found);
      // Exactly one match with a new tag makes an entry. No match, several matches or the old tag
      // again leave the map as it is, and the map alone does not tell these cases apart.
      if (found.size() == 1 && found.front() != definition.GetFeature()) {
        newFeatures[definition.GetFeature()] = found.front();
      }
    }
  }
}

// Complex features on their way out of the model.
class ComplexFeatureRemover {
 public:
  // Reads the front of the list, which must not be empty; Model::RemoveComplexProceduralFeatures
  // returns before this for an empty one.
  ComplexFeatureRemover(Interaction& interaction, FeatureRemoval& removal)
      : interaction_(interaction),
        removal_(removal),
        siblings_(*interaction.GetFeatureMultipleBodyParameters(removal.features.front().feature)) {
    // Listed features count as pending from the start, so FindDependents does not report them as
    // newly found.
    for (const FeatureBodyId& feature : removal.features) pending_.insert(feature.feature);
  }

  QOR::ResultType Run();

 private:
  QOR::ResultType Remove(const FeatureBodyId& feature);
  QOR::ResultType FindDependents();
  void CollectLateBindings();

  Interaction& interaction_;
  FeatureRemoval& removal_;
  FeatureMultipleBodyParameters& siblings_;
  std::set<int> pending_;
  MappingData* lateBindings_ = nullptr;  // null when nobody asks for them, as the next
  MappingData* changedTags_ = nullptr;
};

// Stops at the first result other than success, a warning included. What went before that stays
// entered in removal_.removed.
QOR::ResultType ComplexFeatureRemover::Run() {
  if (removal_.asksForMappings) {
    lateBindings_ = MappingData::Create(&interaction_, MappingData::ValidateLateBinding);
    changedTags_ = MappingData::Create(&interaction_, MappingData::ValidateUniqueKey);
  }
  // For a list of 5, 7, 5 the backward walk removes 5, then 7, and skips the second 5, so the last
  // place of a feature in the list decides.
  std::set<int> visited;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  for (auto feature = removal_.features.rbegin(); !result && feature != removal_.features.rend(); ++feature) {
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionFeatureRemove)) {
      result = QOR::ResultTypeAborted;
    } else if (visited.insert(feature->feature).second) {
      result = Remove(*feature);
    }
  }
  if (!removal_.asksForMappings) return result;
  // The bindings must be read before the mapping is destroyed. This happens after a failure too,
  // so those of the features that did go are kept.
  CollectLateBindings();
  lateBindings_->Destroy();
  changedTags_->Destroy();
  return result;
}

// Both checks stand before the callback: a feature that is not pristine, or that has dependents
// still to be sorted in, is not handed to the host.
QOR::ResultType ComplexFeatureRemover::Remove(const FeatureBodyId& feature) {
  FeatureMultipleBodyParameters now = siblings_.Anew();  // the host has changed the model
  if (!KYMUtils::IsFeaturePristine(feature.feature, now)) return QOR::ResultTypeFeatureNotPristine;
  if (const QOR::ResultType result = FindDependents()) return result;

  LetRoll(interaction_, feature.body);
  // The result is dropped: it holds what was added before this feature's turn, so the second call
  // after the callback yields the tags that belong to this feature.
  if (lateBindings_) lateBindings_->TakeAddedTags();
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::CPFRemoveCallbacks);
  const int status = interaction_.GetComplexFeatureProcedureRemoveCallback()(
      interaction_.GetTag(), feature.feature, feature.body.tag(), feature.identifier,
      lateBindings_ ? lateBindings_->GetTag() : 0, changedTags_ ? changedTags_->GetTag() : 0);
  if (lateBindings_) {
    // Stands before the look at the status, so tags bound by a callback that then fails are
    // recorded as well.
    const std::vector<int> bound = lateBindings_->TakeAddedTags();
    if (!bound.empty()) Append(removal_.boundTags[feature.feature], bound);
  }
  if (status) return QOR::ResultTypeFeatureCallbackFailed;
  // Entered after success only; FindDependents subtracts this set from the changing features on
  // the next turn.
  removal_.removed.insert(feature.feature);
  return QOR::ResultTypeSuccess;
}

// Features around those that are still to go. One that nobody has listed yet must be sorted in among the others first.
QOR::ResultType ComplexFeatureRemover::FindDependents() {
  // Without a list of changing features no dependents are looked for, and the removal goes
  // straight on.
  if (!removal_.changing) return QOR::ResultTypeSuccess;
  std::vector<int> remaining = *removal_.changing;
  std::erase_if(remaining, [this](int feature) { return removal_.removed.contains(feature); });
  FeatureMultipleBodyParameters now = siblings_.Anew();
  for (const int dependent :
       KYMUtils::RemoveComplexProceduralFeatures(interaction_.GetInterfaceVersion(), remaining, now)) {
    // A dependent that is gone already can no longer be sorted in, so this is a failure and not a
    // warning.
    if (removal_.gone.contains(dependent)) return QOR::ResultTypeFeatureCallbackFailed;
    // With 5 and 7 listed and 7 and 9 found, 7 is pending already and 9 becomes a new dependent.
    // The insertion also keeps 9 from being entered twice.
    if (pending_.insert(dependent).second) removal_.dependents.emplace_back(dependent);
  }
  // The warning is not success, so Remove returns before its callback and Run ends its walk.
  return removal_.dependents.empty() ? QOR::ResultTypeSuccess : QOR::ResultTypeWarning;
}

void ComplexFeatureRemover::CollectLateBindings() {
  // Needs lateBindings_, which is why Run returns earlier when no mappings are asked for. The
  // first index without an entry ends the loop.
  int key = 0, tag = 0;
  for (int i = 0; lateBindings_->GetEntry(i, key, tag); ++i) removal_.lateBindings.emplace(key, tag);
}

}  // namespace

// Rigid features.

QOR::ResultType Model::RemoveRigidFeatures(Interaction* interaction, const std::vector<std::vector<int>>& groups,
                                           FeatureGroups& removed) {
  // Cleared before the look at the callback, so without one the caller gets success and no groups,
  // not those of an earlier call.
  removed.RemoveAll();
  const auto callback = interaction->GetRigidFeatureProcedureRemoveCallback();
  if (!callback) return QOR::ResultTypeSuccess;
  return ModelChange::RunByHost(*interaction, [&] {
    for (const std::vector<int>& group : groups) {
      QOR::Array<QOR::FeatureDefinitionData> definitions;
      // Features are entered last first within a group, while the groups keep their order: {1, 2},
      // {3} becomes {2, 1}, {3}.
      for (auto feature = group.rbegin(); feature != group.rend(); ++feature) {
        LetRoll(*interaction, QORBody::QORBodyOfEntity(*feature));
        definitions.Add(DefineFeature(*interaction, *feature));
        CoordinateSystem* const system = interaction->FindCoordinateSystem(*feature);
        if (system && system->GetAttrib()) system->UnsetAttrib();
      }
      removed.Add(definitions);
    }
    const StageTimer timer(interaction->GetInfoCollector(), InfoCollectorType::ProcedureRemoveCallback);
    // One call covers all groups, after their bodies have been set rolling, so a failure does not
    // say which feature caused it.
    return callback(interaction->GetTag(), removed, 0) ? QOR::ResultTypeFeatureCallbackFailed : QOR::ResultTypeSuccess;
  });
}

// New tags are added to the map, which is not cleared here.
QOR::ResultType Model::RecreateRigidFeatures(Interaction* interaction, Solver& solver, const FeatureGroups& removed,
                                             std::map<int, int>& newFeatures) {
  const auto callback = interaction->GetRigidFeatureProcedureRecreateCallback();
  if (!callback) return QOR::ResultTypeSuccess;
  auto* const information = FeatureProcedureRecreateCallbackInformation::Create(interaction);
  const QOR::ResultType result = ModelChange::RunByHost(*interaction, [&] {
    information->SetFeatureTagToXformMap(GetFeatureMoves(*interaction, solver, removed));
    int status = 0;
    {
      // The inner scope ends the timing with the callback, so the search for the new features is
      // not counted.
      const StageTimer timer(interaction->GetInfoCollector(), InfoCollectorType::ProcedureRecreateCallback);
      status = callback(interaction->GetTag(), removed, information->GetTag());
    }
    // Runs whatever the status is, so the caller also learns of features that a failing callback
    // did make.
    FindRecreatedFeatures(*interaction, removed, newFeatures);
    return status ? QOR::ResultTypeFeatureCallbackFailed : QOR::ResultTypeSuccess;
  });
  // The callback knows the information by its tag alone, so it has to exist until the host is
  // done.
  information->Destroy();
  return result;
}

// Complex features.

QOR::ResultType Model::RemoveComplexProceduralFeatures(Interaction* interaction, FeatureRemoval& removal) {
  // Comes before the look at the callback: with nothing to remove none is needed, whereas listed
  // features without one are an error.
  if (removal.features.empty()) return QOR::ResultTypeSuccess;
  if (!interaction->GetComplexFeatureProcedureRemoveCallback()) return QOR::ResultTypeNoFeatureCallback;
  return ModelChange::RunByHost(*interaction, [&] { return ComplexFeatureRemover(*interaction, removal).Run(); });
}

QOR::ResultType Model::RecreateComplexProceduralFeatures(Interaction* interaction,
                                                         const std::vector<FeatureBodyId>& features) {
  if (features.empty()) return QOR::ResultTypeSuccess;
  const auto callback = interaction->GetComplexFeatureProcedureRecreateCallback();
  if (!callback) return QOR::ResultTypeNoFeatureCallback;
  return ModelChange::RunByHost(*interaction, [&] {
    // One mapping serves the whole list. A stop or a failure leaves the loop by its condition or
    // by break, not by return, so the mapping is destroyed then too.
    MappingData* const mapping = MappingData::Create(interaction);
    QOR::ResultType result = QOR::ResultTypeSuccess;
    for (const FeatureBodyId& feature : features) {
      // Asked before each feature; those recreated up to then are not taken back here.
      if (QOR::StaticData::IsStoppedAt(QOR::CodePositionFeatureRecreate)) result = QOR::ResultTypeAborted;
      if (result) break;
      const StageTimer timer(interaction->GetInfoCollector(), InfoCollectorType::CPFRecreateCallbacks);
      if (callback(interaction->GetTag(), feature.feature, feature.body.tag(), feature.identifier, mapping->GetTag()))
        result = QOR::ResultTypeFeatureCallbackFailed;
    }
    mapping->Destroy();
    return result;
  });
}

}  // namespace VOVERAD019
