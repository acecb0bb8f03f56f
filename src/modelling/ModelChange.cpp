#include "modelling/ModelChange.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/StageTimer.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "modelling/Model.h"
#include "update/TrackingManager.h"

namespace VOVERAD019 {

ModelChange::Shared ModelChange::shared_;

ModelChange::ModelChange(Interaction& interaction)
    : interaction_(interaction),
      marks_(BaseOf(interaction).GetBXUtils()),
      firstRecord_(BaseOf(interaction).GetTrackingManager()->GetBrentaMapData().size()) {
  shared_.changes.push_back(this);
}

ModelChange::~ModelChange() {
  if (IsOutermost()) {
    RemoveAttribsFromBodies();
    shared_.references.clear();
  }
  std::erase(shared_.changes, this);
}

void ModelChange::ForgetAll() { shared_ = {}; }

ModelChange* ModelChange::GetInnermost() { return shared_.changes.empty() ? nullptr : shared_.changes.back(); }

bool ModelChange::MarkPartitions(const std::vector<int>& entities) {
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  return std::ranges::all_of(entities, [&](int entity) { return marks_.Mark(kernel.EntityGetPartition(entity)); });
}

bool ModelChange::StoreReferences(const std::set<QORBody>& bodies) {
  if (!IsOutermost()) return true;
  const auto store = [](const auto& references) {
    for (Reference* const reference : references) shared_.references[reference->GetEntityTag()].push_back(reference);
  };
  if (bodies.empty()) store(BaseOf(interaction_).GetAllReferences());
  for (const QORBody& body : bodies) store(Reference::FindInteractionReferencesForBody(&interaction_, body));
  return !bodies.contains(QORBody());
}

bool ModelChange::SetUpReferenceTracking(const std::set<QORBody>& bodies) {
  if (!IsOutermost()) return true;
  if (!StoreReferences(bodies)) return false;
  if (shared_.references.empty()) return true;
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  const int definition = BaseOf(interaction_).GetReferenceTrackingAttdef();
  if (!kernel.AttdefSetCallbackFlags(definition, {.split = true, .merge = true, .remove = true, .copy = true})) {
    return false;
  }
  for (const auto& [entity, references] : shared_.references) {
    if (!references.front()->GetAttTag()) continue;  // free geometry
    int attribute = 0;
    const QORBody body = QORBody::QORBodyOfEntity(entity);
    if (!body.IsNotNull() || !kernel.AttribCreateEmpty(entity, definition, attribute)) {
      if (kernel.EntityIsValid(entity)) return false;
      continue;
    }
    shared_.markedBodies.insert(body);
  }
  return true;
}

void ModelChange::RemoveAttribsFromBodies() {
  if (!IsOutermost() || shared_.markedBodies.empty()) return;
  BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
  const int definition = BaseOf(interaction_).GetReferenceTrackingAttdef();
  kernel.AttdefSetCallbackFlags(definition, {});
  for (const QORBody& body : shared_.markedBodies) {
    if (!body.IsValid()) continue;
    kernel.EntitiesDelete(body.GetAllAttribs(BaseOf(interaction_).GetInterfaceVersion(), definition));
  }
  shared_.markedBodies.clear();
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
  Tell(InfoCollectorType::ReferenceCallbackMerge, {QOR::TrackingDataTypeMerged, {mergedAway, owner}, {owner}, {}});
}

void ModelChange::ReferenceCallbackDelete(int owner, int, int, int) {
  Tell(InfoCollectorType::ReferenceCallbackDelete, {QOR::TrackingDataTypeDeleted, {owner}, {}, {}});
}

void ModelChange::ReferenceCallbackCopy(int owner, int, int, int copy) {
  Tell(InfoCollectorType::ReferenceCallbackCopy, {QOR::TrackingDataTypeCreated, {owner}, {copy}, {}});
}

}  // namespace VOVERAD019
