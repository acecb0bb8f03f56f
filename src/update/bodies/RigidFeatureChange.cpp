/*
 * Carries out one change of faces together with the rigid features that it meets. ChangeFaces
 * first sets up the return of each recorded feature from a copy of its tool body, then collects
 * the mappings, and only then changes the model. The change is tried with the features in place
 * unless some must go; otherwise, or when that try fails, features are removed around it. Copies,
 * alternates and mappings are shared by these steps and belong to this one change. After full
 * success the host is told of the features, and their mappings are destroyed.
 */
#include "update/bodies/RigidFeatureChange.h"

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "diagnostics/StageTimer.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/MappingData.h"
#include "modelling/Model.h"
#include "modelling/RigidFeatureRecord.h"
#include "solver/Solver.h"
#include "update/RunningEdit.h"
#include "update/bodies/ReplacementLookup.h"

namespace VOVERAD019 {

// Only references are kept, so the arguments and the interaction of the update manager have to
// outlive this object.
RigidFeatureChange::RigidFeatureChange(UpdateManager& update, RunningEdit& edit, FaceChanger& changer,
                                       OperationsManager& operations)
    : update_(update),
      edit_(edit),
      interaction_(*update.GetInteraction()),
      changer_(changer),
      operations_(operations) {}

RigidFeatureChange::~RigidFeatureChange() {
  AnswerScope::TidyUp([this] {
    for (auto& [feature, body] : toolBodies_) {
      // Only the copies are deleted here, not the host's own tool bodies. One that is no longer a
      // body by now is passed over.
      if (body.IsBody()) body.Delete(interaction_.GetInterfaceVersion());
    }
  });
}

// After a failure no feature leaves the model any more.
StepOutcome RigidFeatureChange::ChangeFaces(const std::set<int>& features, StepOutcome soFar) {
  QOR::ResultType result = soFar.code;
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::UpdateRigidKYMFeats);
  bool isSetUp = true;
  for (const int feature : features) {
    // Features without a record in the running edit need no setting up and count as done. A
    // failure ends the loop but not the method: it is reported near the end, after an abort, a
    // result or an error of the change.
    isSetUp = !edit_.rigidFeatures.contains(feature) || SetUpReintegration(feature);
    if (!isSetUp) break;
  }
  for (const auto& [feature, body] : toolBodies_) {
    // Collected after the setup, because that is what enters the alternates, and FindMappingData
    // prefers the mapping of an alternate to that of the record.
    if (MappingData* const mapping = FindMappingData(feature)) mappings_.push_back(mapping);
  }

  int error = 0;
  if (GetFeaturesThatMustGo().empty()) {
    {
      const StageTimer changing(interaction_.GetInfoCollector(), InfoCollectorType::FaceChangeWithNoRPFRemoval);
      error = UpdateModelByFaceChange();
    }
    // An abort is final. Any other error is handed on, and the change is tried again with features
    // taken out.
    if (error && error != KYMUtils::kAborted) error = RemoveFeaturesAndChangeFaces(error, result);
  } else if (interaction_.RPFRemoveRecreateCallbacksAreSet()) {
    // The 0 says that no try has failed before this one.
    error = RemoveFeaturesAndChangeFaces(0, result);
  } else {
    // An earlier failure outranks the refusal and is passed on as it came.
    if (soFar) return soFar;
    return Refusal{"feature", "the host is to take it out and make it anew, but gives no callbacks for that",
                   GetFeaturesThatMustGo()};
  }
  if (error == KYMUtils::kAborted) return QOR::ResultTypeAborted;
  // The result began as the code of the earlier outcome. If it is still that code, the earlier
  // outcome goes back whole, with more to it than the bare code; a different one comes from the
  // removal.
  if (result) return result == soFar.code ? soFar : result;
  if (error) return Model::WhyRefused(error);
  if (!isSetUp) return Refusal{"feature", "its tool does not fit into the body", {features.begin(), features.end()}};
  if (!toolBodies_.empty() && interaction_.GetFeatureRemakeCallback()) CallRemakeCallbacks();
  return QOR::ResultTypeSuccess;
}

// Features come back as their tool bodies.

bool RigidFeatureChange::SetUpReintegration(int feature) {
  const QORBody toolBody = CopyToolBody(feature);
  BXUtils& kernel = interaction_.GetBXUtils();
  // The copy is brought into the partition of the feature before any operation is set up with it.
  toolBody.ChangePartition(interaction_.GetInterfaceVersion(), kernel.EntityGetPartition(feature));
  // Stored before the setup can fail, so the destructor finds the copy in either case.
  toolBodies_[feature] = toolBody;

  // This is a copy of the record's data, so the shells exchanged below leave the record itself
  // untouched.
  RPFReintegrateData data = edit_.rigidFeatures.at(feature).data;
  for (auto& [label, shell] : data.targetLabelToolShell) {
    // Shells are found in the copied body by their identifiers, as their tags belong to the
    // original. A shell that is not found keeps its old tag.
    const int copy = toolBody.FindEntityByIdentOfClass(EntityClass::Shell, kernel.EntityGetIdentifier(shell));
    if (copy) shell = copy;
  }
  const Xform transform = update_.GetRigidFeatureMoveTransform(feature);
  const ReplacementLookup* const replacements = update_.GetSolver()->GetReplacementLookup();
  const bool isReplaced = replacements && replacements->IsReplacingRPF(feature);

  const bool isOnAlternate = GetAlternateBody(QORBody::QORBodyOfEntity(feature)).IsNotNull();
  const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::SetupReintegrateOps);
  const StageTimer ofKind(interaction_.GetInfoCollector(), isOnAlternate
                                                               ? InfoCollectorType::SetupReintegrateOpsAlternateBody
                                                               : InfoCollectorType::SetupReintegrateOpsNormal);
  std::map<int, int> newFaces;
  if (!isOnAlternate) {
    // The setup counts as failed when its answer is not 0, hence the negation.
    return !interaction_.SetupReintegrateOperations(feature, toolBody, transform, data, changer_, isReplaced, newFaces);
  }
  // The entry is made here and handed to the setup to be filled. Its presence is what later marks
  // the feature as one on an alternate body.
  Alternate& alternate = alternates_[feature];
  return !interaction_.SetupReintegrateOperationsForPFOnAlternateBody(
      feature, toolBody, transform, data, changer_, isReplaced, newFaces, alternate.feature, alternate.mappingData);
}

// The mapping is led on to the faces of the copy.
QORBody RigidFeatureChange::CopyToolBody(int feature) const {
  const RigidFeatureRecord& record = edit_.rigidFeatures.at(feature);
  const QORBody copy = record.toolBody.Copy(interaction_.GetInterfaceVersion());
  MappingData* const mapping = interaction_.FindMappingDataFromTag(record.data.mappingData);
  if (!mapping) return copy;
  BXUtils& kernel = interaction_.GetBXUtils();
  for (int i = 0; i < mapping->GetCount(); ++i) {
    int key = 0, tag = 0;
    mapping->GetEntry(i, key, tag);
    // An entry with key 3 and a face of identifier 8 gets the tag of the face in the copy that has
    // identifier 8. The key stays, and so does the tag when no such face is found. It is the
    // shared mapping that changes, although the method is const.
    const int face = copy.FindFaceByIdent(kernel.EntityGetIdentifier(tag));
    if (face) mapping->SetTag(i, face);
  }
  return copy;
}

MappingData* RigidFeatureChange::FindMappingData(int feature) const {
  const auto alternate = alternates_.find(feature);
  return interaction_.FindMappingDataFromTag(alternate == alternates_.end()
                                                 ? edit_.rigidFeatures.at(feature).data.mappingData
                                                 : alternate->second.mappingData);
}

// The host hears of every feature whose faces it has named. The names end with that; the next update has them again.
void RigidFeatureChange::CallRemakeCallbacks() {
  for (const auto& [feature, record] : edit_.rigidFeatures) {
    MappingData* const mapping = interaction_.FindMappingDataFromTag(record.data.mappingData);
    if (!mapping) continue;
    const auto alternate = alternates_.find(feature);
    const bool isAlternate = alternate != alternates_.end();
    // For a feature on an alternate body the host is told of the one there, with the mapping that
    // belongs to it.
    const int remade = isAlternate ? alternate->second.feature : feature;
    MappingData* const itsMapping =
        isAlternate ? interaction_.FindMappingDataFromTag(alternate->second.mappingData) : mapping;
    {
      const StageTimer timer(interaction_.GetInfoCollector(), InfoCollectorType::FeatureRemakeCallback);
      // The callback wants places for these two answers, and neither is read afterwards.
      int newFeature = remade;
      QOR::ResultType unused{};
      // The tool body named here is the host's own, not the copy.
      interaction_.GetFeatureRemakeCallback()(interaction_.GetTag(), remade, record.toolBody.tag(),
                                              itsMapping ? itsMapping->GetTag() : 0, newFeature, unused);
    }
    // Both pointers may mean the same mapping, and the comparison keeps it from being destroyed
    // twice. They go only after the callback, which is given the tag.
    if (itsMapping && itsMapping != mapping) itsMapping->Destroy();
    mapping->Destroy();
  }
}

}  // namespace VOVERAD019
