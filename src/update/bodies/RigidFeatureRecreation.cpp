// Rigid features that the host takes out of the model before a change of faces, and makes anew after it.

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelResults.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/StageTimer.h"
#include "features/FeatureSort.h"
#include "features/ModelDataCache.h"
#include "host/Array.h"
#include "host/Enums.h"
#include "host/Features.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/Model.h"
#include "modelling/RigidFeatureRecord.h"
#include "modelling/operations/OperationsManager.h"
#include "update/RunningEdit.h"
#include "update/bodies/RigidFeatureChange.h"
#include "update/solved/GeometryChangeForUpdate.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

bool IsRigid(const Interaction& interaction, int feature) {
  return KYMUtils::IsFeatureOfType(interaction.GetInterfaceVersion(), feature, KYM::FeatureType::Rigid);
}

}  // namespace

// Every try takes out more, until the change succeeds or nothing is left to take out.
int RigidFeatureChange::RemoveFeaturesAndChangeFaces(int previousError, QOR::ResultType& result) {
  // Without the host's callbacks or without tool bodies nothing is tried: the caller gets its own
  // error back and result stays untouched.
  if (!interaction_.RPFRemoveRecreateCallbacksAreSet() || toolBodies_.empty()) return previousError;
  // For the exits where a try breaks off. It keeps the earlier error, or stands in for it when
  // there was none, so that a broken try cannot come back as 0.
  const int failure = previousError ? previousError : Model::kNotRecreated;
  Model::FeatureGroups allRemoved;
  std::set<int> removed;
  int error = previousError;
  // Without a previous error the first pass runs although error is still 0, for the features that
  // must go in any case. With one, isFirstTry is false from the start and the error itself opens
  // the loop. For example, with previousError 0 the first try takes out the forced features; if
  // the change then fails, a second try takes out the affected ones; if that returns 0, the loop
  // ends and everything is made anew.
  for (bool isFirstTry = !previousError; isFirstTry || error; isFirstTry = false) {
    // A stop sets result, which keeps features empty, so the function leaves at the check for an
    // empty list before it touches the model.
    if (QOR::StaticData::IsStoppedAt(QOR::CodePositionRigidFeatures)) result = QOR::ResultTypeAborted;
    std::vector<int> features;
    if (!result) features = ChooseFeaturesToRemove(isFirstTry, removed);
    if (features.empty()) return error ? error : Model::kNotRecreated;

    std::vector<std::vector<int>> groups;
    // Rewrites the tags in place, so from here on features may hold the alternates in place of the
    // features that were chosen.
    if (!FindFeaturesByIdentifier(features)) {
      result = QOR::ResultTypeRigidFeatureNotRemoved;
      return failure;
    }
    // The groups can hold more than was asked for, since dependencies are sorted in with the
    // features. That is why removed is filled from the groups and not from features.
    if (!FeatureSort::GetSortedArrayOfFeaturesAndDependenciesInRemoveOrder(&interaction_, features, groups) ||
        groups.empty()) {
      return failure;
    }
    std::set<int> removedFaces;
    for (const std::vector<int>& group : groups) {
      for (const int feature : group) {
        // The faces have to be collected before the removal, while the features can still be asked
        // for them.
        std::vector<int> topologies;
        KYMUtils::CollectFeatureTopols(interaction_.GetInterfaceVersion(), feature,
                                       *interaction_.GetFeatureMultipleBodyParameters(features.front()), topologies);
        removedFaces.insert(topologies.begin(), topologies.end());
        removed.insert(feature);
      }
    }

    Model::FeatureGroups definitions;
    result = Model::RemoveRigidFeatures(&interaction_, groups, definitions);
    if (result) return failure;
    std::set<int> keptFaces;
    // The changer must forget the faces that went with the features, or the next change would
    // still work on them. keptFaces is checked afterwards against what the host deleted. When no
    // faces were collected, the changer is not called and keptFaces stays empty.
    const bool isDropped = removedFaces.empty() || changer_.RemoveFacesFromOperations(removedFaces, keptFaces);
    if (!isDropped || !ValidateModelAfterRemoveRigidFeatures(groups, removedFaces, keptFaces)) {
      result = QOR::ResultTypeRigidFeatureNotRemoved;
      return failure;
    }
    // Definitions pile up over the tries, because the features of every try are made anew together
    // after the last one.
    allRemoved.Add(definitions.GetData(), definitions.GetSize());
    const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::FaceChangeWithRPFsRemoved);
    error = UpdateModelByFaceChange();
    // An abort has to leave here, since as an ordinary error it would start another try and take
    // out more features.
    if (error == KYMUtils::kAborted) return error;
  }
  // Reached with error 0, so what is left to fail is the making anew, which is reported through
  // both result and the return value.
  result = Model::RecreateRigidFeatures(&interaction_, *update_.GetSolver(), allRemoved,
                                        edit_.update.pass.recreatedFeatures);
  return result ? Model::kNotRecreated : 0;
}

std::vector<int> RigidFeatureChange::GetFeaturesThatMustGo() const {
  std::vector<int> features;
  for (const auto& [feature, body] : toolBodies_) {
    // Every feature in toolBodies_ needs an entry in edit_.rigidFeatures, as at() throws on a
    // missing key.
    if (edit_.rigidFeatures.at(feature).forceRecreate) features.push_back(feature);
  }
  return features;
}

std::vector<int> RigidFeatureChange::ChooseFeaturesToRemove(bool isFirstTry, const std::set<int>& removed) const {
  if (isFirstTry) return GetFeaturesThatMustGo();
  std::vector<int> features = DetermineAffectedRigidFeatures();
  // Leaving out what earlier tries took makes the list run empty once nothing new is found, and an
  // empty list is what ends the tries.
  std::erase_if(features, [&removed](int feature) { return removed.contains(feature); });
  if (!features.empty() || !operations_.HasOperationOfType(QOR::OperationTypeEditFeatures)) return features;
  // The report led to nothing new, but the edit changes features: all tool body features that are
  // still there go at once.
  for (const auto& [feature, body] : toolBodies_) {
    if (!removed.contains(feature)) features.push_back(feature);
  }
  return features;
}

// Those that the toolkit's report of the failure names.
std::vector<int> RigidFeatureChange::DetermineAffectedRigidFeatures() const {
  BXUtils& kernel = interaction_.GetBXUtils();
  // Faces whose operation carries a FacePatch. Other reported faces lead to no feature.
  std::set<int> patched;
  for (int i = 0; i < changer_.GetNumberOfFacesToChange(); ++i) {
    const auto [face, operation] = changer_.GetFaceToChange(i);
    if (operation->Get<FacePatch>()) patched.insert(face);
  }
  std::vector<int> affected;
  const auto add = [&affected](int feature) {
    // Drops 0, which stands for no feature, and duplicates, while the order in which the report
    // names the features is kept.
    if (feature && std::ranges::find(affected, feature) == affected.end()) affected.push_back(feature);
  };
  const auto addFeatureOfToolBody = [&](int face) {
    const QORBody body = QORBody::GetMainBodyOfEntity(interaction_.GetInterfaceVersion(), face);
    for (const auto& [feature, toolBody] : toolBodies_) {
      if (toolBody == body && IsRigid(interaction_, feature)) add(feature);
    }
  };
  for (const ReportRecord& record : edit_.update.pass.faceChangeReport.records) {
    std::vector<int> entities;
    for (const std::vector<int>& list : record.firstLists) {
      for (const int face : list) {
        if (patched.contains(face)) addFeatureOfToolBody(face);
      }
      entities.insert(entities.end(), list.begin(), list.end());
    }
    // Goes by index because the list grows while it is walked, which would invalidate iterators.
    // An edge appends its faces and they are looked at later in the same loop: {7} with edge 7
    // between faces 3 and 4 becomes {7, 3, 4}, and 3 and 4 are then tested as faces.
    for (std::size_t i = 0; i < entities.size(); ++i) {
      const int entity = entities[i];
      if (kernel.EntityIsEdge(entity)) {
        const std::vector<int> faces = kernel.EdgeGetFaces(entity);
        entities.insert(entities.end(), faces.begin(), faces.end());
      } else if (patched.contains(entity)) {
        add(interaction_.Model()->TopolGetRigidFeature(entity));
      }
    }
  }
  return affected;
}

// On the alternate body, when the host edits one.
bool RigidFeatureChange::FindFeaturesByIdentifier(std::vector<int>& features) const {
  // From identifier to the tag to work with. If feature 12 has identifier 5 and alternate 40,
  // known[5] is 40 and a chosen 12 becomes 40.
  std::map<int, int> known;
  for (const auto& [feature, body] : toolBodies_) {
    known[KYMUtils::AskFeatureIdentifier(feature)] = GetAlternateOrSelf(feature);
  }
  // The test also rewrites the element. It stops at the first unknown identifier and then leaves
  // the list partly rewritten, so after false the list must not be used.
  return std::ranges::all_of(features, [&known](int& feature) {
    const auto found = known.find(KYMUtils::AskFeatureIdentifier(feature));
    if (found != known.end()) feature = found->second;
    return found != known.end();
  });
}

// The host has taken out the features and nothing else: their faces are gone, those still to change are not, and where
// faces have become one they would have moved as one.
bool RigidFeatureChange::ValidateModelAfterRemoveRigidFeatures(const std::vector<std::vector<int>>& groups,
                                                               const std::set<int>& removedFaces,
                                                               const std::set<int>& keptFaces) const {
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::ValidateModelAfterRemoveRigidFeatures);
  TrackingManager& tracking = *interaction_.GetTrackingManager();
  // Without tracking there are no deleted tags and no merges to compare with, so the removal is
  // accepted as it is.
  if (!tracking.trackChanges) return true;
  if (QOR::StaticData::GetGetAlternateEntitiesCallback()) {
    const auto askAlternate = QOR::StaticData::GetGetAlternateBodyCallback();
    const auto isLeftOnAlternate = [askAlternate](int feature) {
      // body stays 0 unless the callback fills it in, and the feature then counts as gone.
      int body = 0;
      askAlternate(QORBody::BodyTagOfEntity(feature), body);
      std::vector<int> alternates;
      if (body) QOR::StaticData::GetAlternateEntities(feature, BX_CLASS_group, alternates);
      return !alternates.empty();
    };
    return !askAlternate || std::ranges::none_of(groups, [&](const std::vector<int>& group) {
      return std::ranges::any_of(group, isLeftOnAlternate);
    });
  }

  std::set<int> deleted;
  tracking.GetMapDataDeletedTags(deleted);
  const auto isFace = [this](int entity) { return interaction_.GetBXUtils().EntityIsFace(entity); };
  // A removed tag that is still a face means that the host took out too little, a kept face among
  // the deleted ones that it took out too much.
  if (std::ranges::any_of(removedFaces, isFace) ||
      std::ranges::any_of(keptFaces, [&](int face) { return deleted.contains(face); })) {
    return false;
  }
  std::vector<std::set<int>> merges;
  tracking.GetMapDataTagGroups(merges);
  return std::ranges::all_of(merges, [this](const std::set<int>& merged) {
    return DoMergedFacesMoveAlike({merged.begin(), merged.end()});
  });
}

bool RigidFeatureChange::DoMergedFacesMoveAlike(const std::vector<int>& faces) const {
  // The group must not be empty, because its first face gives the transform that the others are
  // compared with.
  const GeometryChangeForUpdate* const first = update_.AskGeometryChangeForKYM(faces.front());
  return std::ranges::all_of(faces, [&](int face) {
    const GeometryChangeForUpdate* const change = update_.AskGeometryChangeForKYM(face);
    return !change || (first && change->GetTransform() == first->GetTransform());
  });
}

}  // namespace VOVERAD019
