/*
 * Entry points through which the host makes, deletes, changes and remakes features. Each opens an
 * EntryScope on the handle, shows it the tags it was given and, where it takes options, looks up
 * the options object by its tag. Most then hand the work to KYMUtils, together with the siblings
 * that SiblingsOf finds for the feature. What is added to an existing feature is checked first,
 * and a code from a check ends the call before the feature is touched. EditProceduralFeature goes
 * another way: it finds the dependents, takes features out of the model and makes them again, all
 * inside DoWhole.
 */
#include <algorithm>
#include <set>

#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/FaceReferences.h"
#include "api/FeatureChecks.h"
#include "api/WholeStep.h"
#include "features/FeatureCycles.h"
#include "features/FeatureEditOptions.h"
#include "features/FeatureSort.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "modelling/DirectEdits.h"
#include "modelling/FeatureRemoval.h"
#include "modelling/Model.h"

namespace VOVERAD019::Implementation {
namespace {

// The features that rest on the topologies of a feature, and so go and come back with it.
ResultType FindDependents(Interaction* interaction, int feature, std::vector<int>& dependents) {
  const Version version = interaction->GetInterfaceVersion();
  FeatureMultipleBodyParameters& siblings = *interaction->GetFeatureMultipleBodyParameters(feature);
  std::vector<int> cycle;
  std::vector<std::vector<int>> topols;
  ResultType result = ResultTypeSuccess;
  // Features that rest on one another in a ring have no order in which they could be made again,
  // so a cycle is answered with its own code before anything is removed.
  if (FindFeatureDependencyCycleOfFeature(version, feature, FeatureDependency::Both, siblings, cycle, topols,
                                          &result)) {
    return ResultTypeRecreateCycle;
  }
  // No cycle found may also mean that the search itself failed. The code then goes back to the
  // caller, and dependents is left as it was.
  if (result) return result;
  return KYMUtils::FindDependentFeaturesOfTopols(version, feature, siblings, dependents) ? ResultTypeSuccess
                                                                                         : ResultTypeFailed;
}

// The sort works on a copy, so the caller's list keeps its order. Both edits use the one sorted
// list for the removal and for the recreation, which keeps the two in step.
std::vector<FeatureBodyId> InRecreateOrder(Interaction* interaction, const std::vector<int>& features) {
  std::vector<FeatureBodyId> sorted(features.begin(), features.end());
  FeatureSort::SortFeaturesInRecreateOrder(interaction, sorted);
  return sorted;
}

// The feature joins its own dependents in the list, so one removal and one recreation cover them
// all. If 7 and 9 rest on feature 4, the list is 7, 9, 4 until InRecreateOrder sorts it.
ResultType EditComplexFeature(Interaction* interaction, int feature) {
  std::vector<int> features;
  if (const ResultType result = FindDependents(interaction, feature, features)) return result;
  features.push_back(feature);

  // The callback is optional: without one the edit goes on untold. It hears false before the
  // removal and true after it.
  const auto tellJournal = [interaction](bool after) {
    if (const auto callback = StaticData::GetJournalFeatureRemoveCallback2()) callback(interaction->GetTag(), after);
  };
  return DoWhole(*interaction, [&] {
    tellJournal(false);
    // Sorted before the removal, while the interaction still has these features to be asked about.
    const std::vector<FeatureBodyId> removed = InRecreateOrder(interaction, features);
    FeatureRemoval removal{.features = removed, .asksForMappings = true};
    const ResultType result = Model::RemoveComplexProceduralFeatures(interaction, removal);
    // Told whether or not the removal succeeded, so that the false above gets its true. The
    // recreation comes later and is skipped if the removal gave a code.
    tellJournal(true);
    return result ? result : Model::RecreateComplexProceduralFeatures(interaction, removed);
  });
}

ResultType EditRigidFeature(Interaction* interaction, int feature) {
  // Either of the two host callbacks will do. With neither, the edit fails here, before dependents
  // are searched for or taken out.
  if (!interaction->GetReplaceToolBodyCallback() && !interaction->GetFeatureProcedureCallback()) {
    return ResultTypeFailed;
  }
  std::vector<int> features;
  if (const ResultType result = FindDependents(interaction, feature, features)) return result;
  // Only complex dependents are taken out and made again; the others stay in the model while the
  // tool body is replaced. The feature itself is not in the list either, since ReplaceRPFToolBody
  // deals with it in place.
  std::erase_if(features, [interaction](int dependent) {
    return !KYMUtils::IsFeatureOfType(interaction->GetInterfaceVersion(), dependent, KYM::FeatureType::Complex);
  });

  return DoWhole(*interaction, [&] {
    const std::vector<FeatureBodyId> removed = InRecreateOrder(interaction, features);
    FeatureRemoval removal{.features = removed, .asksForMappings = true};
    ResultType result = Model::RemoveComplexProceduralFeatures(interaction, removal);
    // The replacement has to stand between removal and recreation, so that the complex features
    // are made anew on the new tool body. Each step runs only if the one before it succeeded, and
    // the first code that is not success is what DoWhole gets.
    if (!result) result = ReplaceRPFToolBody(interaction, feature);
    return result ? result : Model::RecreateComplexProceduralFeatures(interaction, removed);
  });
}

// A rigid feature lies in one part, with its unders and with what is added to it.
ResultType CheckPartOfFeature(const EntryScope& entry, int feature, const std::vector<int>& added) {
  const Version version = entry->GetInterfaceVersion();
  FeatureMultipleBodyParameters& siblings = SiblingsOf(entry, feature);
  std::vector<int> topols, unders;
  KYMUtils::CollectFeatureTopols(version, feature, siblings, topols);
  KYMUtils::CollectFeatureUnders(version, feature, siblings, unders);
  // A set, so a tag that is both added and there already counts once. This runs before the edit,
  // so unders about to be deleted are still collected, and new ones have to lie in one part with
  // them too.
  std::set<int> all(added.begin(), added.end());
  all.insert(topols.begin(), topols.end());
  all.insert(unders.begin(), unders.end());
  return CheckBodiesInOnePart(*entry, all);
}

// The order of the tests decides which code the host sees: first that of CheckRigidFeatureUnder,
// then the refusal of a plain feature, which comes even if the edit adds nothing. A rigid feature
// that gains unders must also end up with a single one, in its own part.
ResultType CheckNewUnders(const EntryScope& entry, int feature, int type, const FeatureUndersEdit& edit) {
  if (const ResultType result = CheckRigidFeatureUnder(*entry, type, feature, edit.newUnders)) return result;
  if (type == KYM::FeatureType::Plain) return ResultTypeNotFound;
  if (type != KYM::FeatureType::Rigid || edit.newUnders.empty()) return ResultTypeSuccess;
  std::vector<int> unders, labels;
  KYMUtils::AskFeatureUnders(feature, SiblingsOf(entry, feature), unders, &labels);
  std::set<int> remaining(edit.newUnders.begin(), edit.newUnders.end());
  for (std::size_t i = 0; i < unders.size(); ++i) {
    // An under goes if either its tag or its label is listed. The labels run parallel to the
    // unders, so one index serves both.
    const bool isDeleted =
        std::ranges::count(edit.deletedUnders, unders[i]) || std::ranges::count(edit.deletedLabels, labels[i]);
    if (!isDeleted) remaining.insert(unders[i]);
  }
  // With under 5 in place and 9 new, the set is {5, 9} and the edit is refused. If 5 is deleted as
  // well, {9} is left and the part is checked. Naming 5 again as new also passes, since the set
  // holds it once.
  return remaining.size() > 1 ? ResultTypeNotFound : CheckPartOfFeature(entry, feature, edit.newUnders);
}

}  // namespace

// With unders it is a complex one, unless the host says otherwise. Such a feature knows its faces better than
// references do; only those that stay variational keep theirs.
int MakeFeature(EntryHandle& handle, const Array<int>& faces, Array<int>& labels, int canonicalTopologies,
                int identifier, int options, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  entry.See(faces);
  const auto* const chosen = entry.Find<MakeFeatureOptions>(options);
  if (!chosen) return 0;
  // A copy, so the changes below leave the options object as the host set it, ready for another
  // feature.
  FeatureDefinition definition = chosen->GetSettings();
  if (definition.type == KYM::FeatureType::Plain && !definition.unders.empty()) {
    definition.type = KYM::FeatureType::Complex;
  }
  definition.topols = FromHost(faces);
  definition.labels = FromHost(labels);
  definition.canonicalTopols = canonicalTopologies;
  definition.identifier = identifier;
  // Topologies and labels pair up by index, so unequal counts lead to a refusal below. This is
  // settled before AddPieces, which may lengthen the topologies.
  const bool areLabelled = definition.labels.size() == definition.topols.size();
  if (areLabelled && definition.type == KYM::FeatureType::Rigid) {
    // Each index that comes back names the entry whose label an added piece takes over. With
    // labels 7 and 8 and the index 1 returned, the labels become 7, 8, 8.
    for (const std::size_t named : KYMUtils::AddPieces(BaseOf(entry)->GetInterfaceVersion(), definition.topols)) {
      definition.labels.push_back(definition.labels[named]);
    }
  }
  // One entity is enough to find the siblings. A feature may have unders and no topologies; with
  // neither, front() is not called and the result is 0.
  const std::vector<int>& some = definition.topols.empty() ? definition.unders : definition.topols;
  const int feature =
      some.empty() || !areLabelled ? 0 : KYMUtils::MakeFeature(SiblingsOf(entry, some.front()), definition);
  if (!feature) entry.Refuse(ResultTypeFailed);
  if (!feature || definition.type != KYM::FeatureType::Complex) return feature;

  std::vector<int> fixed;
  // With topologies 11 and 12, labels 1 and 2, and label 2 variational, only 11 is fixed and loses
  // its references.
  for (std::size_t i = 0; i < definition.topols.size(); ++i) {
    if (!std::ranges::count(definition.variationalLabels, definition.labels[i])) fixed.push_back(definition.topols[i]);
  }
  DestroyReferencesOfFaces(entry, fixed);
  return feature;
}

void FeatureDelete(EntryHandle& handle, int feature, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return;
  if (!KYMUtils::DeleteFeature(feature, SiblingsOf(entry, feature))) entry.Refuse(ResultTypeFailed);
  entry->DestroyStaleSheetMetalObjects();  // its frame, too
}

void FeatureSetDormant(EntryHandle& handle, int feature, bool value, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  // The entry is tested first, so SiblingsOf is not asked about a feature the scope has not
  // accepted.
  if (entry && !KYMUtils::SetFeatureDormant(feature, value, SiblingsOf(entry, feature))) {
    entry.Refuse(ResultTypeFailed);
  }
}

void FeatureSetIdentifier(EntryHandle& handle, int feature, int identifier, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (entry &&
      !KYMUtils::SetFeatureIdentifier(entry->GetInterfaceVersion(), feature, identifier, SiblingsOf(entry, feature))) {
    entry.Refuse(ResultTypeFailed);
  }
}

void FeatureRemoveTopols(EntryHandle& handle, int feature, const Array<int>& topologies, int options,
                         ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature, topologies);
  const auto* const chosen = entry.Find<FeatureRemoveTopolsOptions>(options, ResultTypeFailed);
  if (!chosen) return;
  KYMUtils::FeatureRemoveTopols(entry->GetInterfaceVersion(), feature, FromHost(topologies),
                                chosen->GetSettings().edges, SiblingsOf(entry, feature), &result);
}

void FeatureRestoreTopols(EntryHandle& handle, int feature, const Array<int>& topologies, Array<int>& values,
                          int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature, topologies);
  const auto* const chosen = entry.Find<FeatureRestoreTopolsOptions>(options, ResultTypeFailed);
  if (!chosen || result) return;
  const Version version = entry->GetInterfaceVersion();
  const int type = KYMUtils::AskFeatureType(version, feature);
  const std::vector<int> restored = FromHost(topologies);
  // Every topology needs its value: three topologies with two values are refused before the faces
  // are looked at.
  result = topologies.GetSize() != values.GetSize() ? ResultTypeNotFound
                                                    : CheckFeatureFaces(*entry, type, feature, restored);
  if (!result && type == KYM::FeatureType::Rigid) result = CheckPartOfFeature(entry, feature, restored);
  if (result) return;
  KYMUtils::FeatureRestoreTopols(version, feature, restored, FromHost(values), chosen->GetSettings().edges,
                                 SiblingsOf(entry, feature), &result);
  // References are dropped only once the faces are back in the feature; after a failure they stay.
  if (!result && type == KYM::FeatureType::Complex) DestroyReferencesOfFaces(entry, restored);
}

void FeatureSetUnders(EntryHandle& handle, int feature, int canonicalUnders, int options, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  const auto* const chosen = entry.Find<FeatureSetUndersOptions>(options, ResultTypeFailed);
  if (!chosen || result) return;
  const Version version = entry->GetInterfaceVersion();
  const FeatureUndersEdit& edit = chosen->GetSettings();
  result = CheckNewUnders(entry, feature, KYMUtils::AskFeatureType(version, feature), edit);
  if (result) return;
  KYMUtils::FeatureSetUnders(version, feature, canonicalUnders, SiblingsOf(entry, feature), edit, &result);
  CoordinateSystem::EntityType type;
  if (const CoordinateSystem* const frame = entry->FindCoordinateSystem(feature)) frame->GetUpdatedCSysEntityType(type);
}

void FacesRemoveFromPlate(EntryHandle& handle, const Array<int>& faces, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(faces);
  if (!entry) return;
  KYMUtils::RemoveFacesFromPlate(entry->GetInterfaceVersion(), FromHost(faces), &result);
  entry->DestroyStaleSheetMetalObjects();
}

// The host's callbacks take the feature and what rests on it out of the model and make them anew. What one of them
// refuses to bring back is there as before.
void EditProceduralFeature(EntryHandle& handle, int feature, ResultType& result) {
  const EntryScope entry(handle, result);
  entry.See(feature);
  if (!entry) return;
  switch (KYMUtils::AskFeatureType(entry->GetInterfaceVersion(), feature)) {
    case KYM::FeatureType::Complex:
      // Refuse is handed whatever code the edit returns, success included.
      return entry.Refuse(EditComplexFeature(entry, feature));
    case KYM::FeatureType::Rigid:
      return entry.Refuse(EditRigidFeature(entry, feature));
    default:
      return entry.Refuse(ResultTypeNotFound);
  }
}

}  // namespace VOVERAD019::Implementation
