/*
 * Carries out a change of the model so that it stands as a whole or goes back, and makes
 * references follow it. Run marks the partitions, remembers the reference map, executes the plan's
 * step and asks what came of it; then the records for the host are made and the references
 * updated. Changes under way form a stack in shared_, and the static callbacks of the kernel
 * append their events to its top. The outermost change puts the tracking attributes on entities
 * and takes them off again.
 */
#include "modelling/ModelChange.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "common/Refusal.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/Model.h"
#include "update/UpdateManager.h"
#include "update/tracking/RollbackManager.h"
#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {

ModelChange::Shared ModelChange::shared_;

ModelChange::ModelChange(Interaction& interaction, const Plan& plan)
    : interaction_(interaction), plan_(plan), marks_(BaseOf(interaction).GetBXUtils()) {
  shared_.changes.push_back(this);
}

ModelChange::~ModelChange() {
  // This comes before the change leaves the list, since IsOutermost is asked again inside. The
  // marks are a member and go back only after this body, when the callbacks are already off.
  if (IsOutermost()) AnswerScope::TidyUp([this] { RemoveAttribsFromBodies(); });
  std::erase(shared_.changes, this);
  // The shared references belong to the innermost change, so the one around this gets the map of
  // its own interaction again.
  shared_.references = {};
  if (const ModelChange* const around = GetInnermost())
    AnswerScope::TidyUp([&] { shared_.references = around->interaction_.GetReferenceMap(); });
}

void ModelChange::ForgetAll() { shared_ = {}; }

ModelChange* ModelChange::GetInnermost() { return shared_.changes.empty() ? nullptr : shared_.changes.back(); }

std::set<QORBody> ModelChange::GetBodiesOf(const std::vector<int>& entities) {
  std::set<QORBody> bodies;
  for (const int entity : entities) bodies.insert(QORBody::QORBodyOfEntity(entity));
  return bodies;
}

// An update has more to say in the end; an edit at once has only this.
int ModelChange::Run(Interaction& interaction, const Plan& plan) {
  ModelChange change(interaction, plan);
  const int error = change.Run();
  if (change.IsOutermost() && !plan.isHosts) {
    const Refusal gone{"face change", "something that was given is gone, or is in no body", {}};
    // The missing body is asked for first, because Run answers the same kTrackingFailed for it as
    // for other failures of tracking.
    const Refusal refusal = !error ? Refusal() : change.isBodyMissing_ ? gone : Model::WhyRefused(error);
    BaseOf(interaction).GetInfoCollector().SetRefusal(refusal);
  }
  return error;
}

int ModelChange::Run() {
  if (!MarkPartitions() || !SetUpReferenceTracking()) return Model::kTrackingFailed;
  // What a host does stays, even after an error. So its marks are kept before the step, and a
  // failed step does not end the run: references still have to follow what was done.
  if (plan_.isHosts) marks_.Keep();
  const int error = plan_.step();
  if (error && !plan_.isHosts) return error;
  // The step's own error wins over a failure to track. Unless the plan is the host's, error is 0
  // here and the answer is kTrackingFailed.
  if (!GatherPartitionChanges() || !FindEvents() || !CanStand()) return error ? error : Model::kTrackingFailed;

  // Nothing can go wrong any more.
  marks_.Keep();
  // Records and the update manager come before UpdateReferences, which destroys doomed references
  // that events_ and changed_ may still point to.
  RecordPartitionChanges();
  if (plan_.addRecords) plan_.addRecords(*this);
  GenerateMapTrackingData();
  UpdateManager* const update = BaseOf(interaction_).GetUpdateManager();
  if (update && !plan_.isHosts) update->TellOfChanged(changed_);
  UpdateReferences();
  BringObjectsAlong();
  return error;
}

Refusal Model::WhyRefused(int error) {
  switch (error) {
    case kTrackingFailed:
      return {"references", "what the host has named cannot be followed through the change", {}};
    case kCutFailed:
      return {"face change", "what keeps its shape cannot be cut out", {}};
    case kPasteFailed:
      return {"face change", "what keeps its shape does not fit where it moves", {}};
    case kNotRecreated:
      return {"feature", "the host has taken it out, and it does not come back", {}};
    default:
      return KYMUtils::GetRefusal(error);
  }
}

int ModelChange::RunByMarks(Interaction* interaction, const std::set<QORBody>& bodies, const Step& step,
                            const AddRecords& addRecords) {
  return Run(*interaction, {.bodies = bodies, .step = step, .addRecords = addRecords});
}

int ModelChange::RunByRecords(Interaction* interaction, const std::set<QORBody>& bodies, const Step& step,
                              const KYM_ENTITY_track_r_s& tracking) {
  const auto addRecords = [&tracking](ModelChange& change) { change.GenerateKYMTrackingData(tracking); };
  // The tracking is only referred to here, not read: the step fills it later.
  return Run(*interaction, {.bodies = bodies, .step = step, .followed = &tracking, .addRecords = addRecords});
}

QOR::ResultType ModelChange::RunByHost(Interaction& interaction, const std::function<QOR::ResultType()>& step) {
  const std::vector<QORBody> bodies = interaction.GetSeenBodies(false, true, true);
  const int error = Run(interaction, {.bodies = {bodies.begin(), bodies.end()}, .step = step, .isHosts = true});
  // The step's host result passes through Run as an int and is cast back. kTrackingFailed is an
  // error of the model, so it is translated.
  return error == Model::kTrackingFailed ? QOR::ResultTypeFailed : QOR::ResultType(error);
}

bool ModelChange::MarkPartitions() {
  RollbackManager* const log = BaseOf(interaction_).GetRollbackManager();
  return std::ranges::all_of(plan_.bodies, [&](const QORBody& body) {
    const int partition = body.GetPartition();
    // The search ends at the first body that fails, so the flag tells whether that one lacked a
    // partition.
    isBodyMissing_ = !partition;
    return partition && (!log || log->PartitionChanges(partition)) && marks_.Mark(partition);
  });
}

bool ModelChange::SetUpReferenceTracking() {
  shared_.references = interaction_.GetReferenceMap();
  // A nested change adds no attributes, and a plan with followed relies on the toolkit's tracking.
  // Without mergeCallbackData nothing is marked either, and that counts as success.
  return !IsOutermost() || plan_.followed || !BaseOf(interaction_).GetTrackingManager()->mergeCallbackData ||
         MarkReferencedEntities();
}

// Bodies and free geometry neither split nor merge.
bool ModelChange::MarkReferencedEntities() {
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  const int definition = BaseOf(interaction_).GetReferenceTrackingAttdef();
  if (!kernel.AttdefSetCallbackFlags(definition, {.split = true, .merge = true, .remove = true, .copy = true})) {
    return false;
  }
  int last = 0;
  for (const auto& [pair, reference] : shared_.references) {
    const int entity = pair.entity;
    // Neighbouring entries that name one entity give it a single attribute: of 7, 7, 9 the second
    // 7 is skipped, so that its events are not told twice.
    if (std::exchange(last, entity) == entity || !kernel.EntityIsFaceEdgeOrVertex(entity)) continue;
    const QORBody body = QORBody::QORBodyOfEntity(entity);
    if (!marks_.GetMarks().contains(body.GetPartition())) continue;
    int attribute = 0;
    if (!kernel.AttribCreateEmpty(entity, definition, attribute)) return false;
    // Recorded at once, so that if a later entity fails, the destructor still finds the attributes
    // made so far.
    shared_.markedBodies.insert(body);
  }
  return true;
}

void ModelChange::RemoveAttribsFromBodies() {
  if (!IsOutermost() || shared_.markedBodies.empty()) return;
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  const int definition = BaseOf(interaction_).GetReferenceTrackingAttdef();
  // The change is still in the list here, so Tell would take the deletions below for events of the
  // model. The flags are cleared first to prevent that.
  kernel.AttdefSetCallbackFlags(definition, {});
  for (const QORBody& body : std::exchange(shared_.markedBodies, {})) {
    if (!body.IsValid()) continue;
    kernel.EntitiesDelete(body.GetAllAttribs(BaseOf(interaction_).GetInterfaceVersion(), definition));
  }
}

int Model::GetReferenceTrackingAttdef() {
  constexpr const char* kName = "ZOL/QOR_REFERENCE_TRACKING";
  BXUtils kernel;
  int definition = kernel.AttdefFind(kName);
  if (!definition) {
    definition = kernel.AttdefCreate({.name = kName,
                                      .attributeClass = BX::AttributeClass::Other,
                                      .ownerClasses = {BX_CLASS_face, BX_CLASS_edge, BX_CLASS_vertex},
                                      .fields = {}});
  }
  // Callbacks are registered also for a definition that was found by name. The answer is 0 when
  // that fails.
  return kernel.AttdefRegisterCallback(definition, ModelChange::GetCallbacks(), true) ? definition : 0;
}

void Model::ClearScopeData() { ModelChange::ForgetAll(); }

// What the kernel tells of entities with a mark goes to the innermost change.

AttributeCallbacks ModelChange::GetCallbacks() {
  return {.split = ReferenceCallbackSplit,
          .merge = ReferenceCallbackMerge,
          .remove = ReferenceCallbackDelete,
          .copy = ReferenceCallbackCopy};
}

void ModelChange::Tell(InfoCollectorType stage, TrackedEntityMapping event) {
  ModelChange* const change = GetInnermost();
  if (!change) return;
  const StageTimer timer(BaseOf(change->interaction_).GetInfoCollector(), stage);
  change->told_.push_back(std::move(event));
}

void ModelChange::ReferenceCallbackSplit(int owner, int, int, int piece) {
  Tell(InfoCollectorType::ReferenceCallbackSplit, {QOR::TrackingDataTypeSplit, {owner}, {piece}, {}});
}

void ModelChange::ReferenceCallbackMerge(int owner, int, int, int mergedAway) {
  // The owner survives and is listed among the old entities too: when 15 merges into 12, the event
  // reads {15, 12} to {12}.
  Tell(InfoCollectorType::ReferenceCallbackMerge, {QOR::TrackingDataTypeMerged, {mergedAway, owner}, {owner}, {}});
}

void ModelChange::ReferenceCallbackDelete(int owner, int, int, int) {
  Tell(InfoCollectorType::ReferenceCallbackDelete, {QOR::TrackingDataTypeDeleted, {owner}, {}, {}});
}

void ModelChange::ReferenceCallbackCopy(int owner, int, int, int copy) {
  Tell(InfoCollectorType::ReferenceCallbackCopy, {QOR::TrackingDataTypeCreated, {owner}, {copy}, {}});
}

}  // namespace VOVERAD019
