#include "interaction/SelectionManager.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "diagnostics/UnitAccessData.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/ReferenceAnalyser.h"
#include "relations/Relation.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

void SelectionManager::Initialise(Interaction* interaction) {
  interaction_ = interaction;
  filtered_ = {};
  selected_ = {};
  known_ = {};
}

bool SelectionManager::AddSelectedReference(Reference* reference, QOR::ResultType* result) {
  if (!CanChangeSelection(reference, result)) return false;
  // What is selected fits together, so its first stands for all: a host may select every face of a large model.
  const std::vector<Reference*> selected(selected_.begin(), selected_.begin() + !selected_.empty());
  const ReferenceAnalyser analyser(interaction_, selected, reference);
  if (!analyser.IsSinglePart() && !analyser.HasNoBodies()) {
    if (result) *result = QOR::ResultTypeNotSelectable;
    return false;
  }
  if (IsReferenceSelected(reference)) return true;
  interaction_->ObjectModified(interaction_);
  selected_.push_back(reference);
  known_.Add(reference);
  filtered_ = {};
  return true;
}

bool SelectionManager::CanChangeSelection(Reference* reference, QOR::ResultType* result) const {
  const UpdateManager* const update = interaction_->GetUpdateManager();
  if (!update || !update->IsInPreviewConfigure()) return true;
  if (update->IsPreviewConfigured() && (!reference || (selected_.empty() && BelongsToPreview(*reference)))) return true;
  if (result) *result = QOR::ResultTypeConfigureInProgress;
  return false;
}

// Whether the reference names what was previewed, an end of it or a point that was put on it.
bool SelectionManager::BelongsToPreview(const Reference& reference) const {
  std::vector<RefDefPair> previewed;
  if (!interaction_->GetUpdateManager()->GetPreviewConfigureEntities(previewed)) return false;
  const RefDefPair& seed = previewed.front();
  if (reference.GetRefDefPair() == seed) return true;

  BXUtils& kernel = interaction_->GetBXUtils();
  if (kernel.EntityIsVertex(reference.GetEntityTag())) {
    const std::vector<int> ends = kernel.EdgeGetVertices(seed.entity);
    return std::find(ends.begin(), ends.end(), reference.GetEntityTag()) != ends.end();
  }
  if (kernel.EntityGetGeometryClass(reference.GetEntityTag()) != EntityClass::Point) return false;
  std::vector<Relation*> relations = reference.CollectRelationsOfType(QOR::RelationTypeCoincident);
  const std::vector<Relation*> concentric = reference.CollectRelationsOfType(QOR::RelationTypeConcentric);
  relations.insert(relations.end(), concentric.begin(), concentric.end());
  return std::any_of(relations.begin(), relations.end(), [&seed](const Relation* relation) {
    const std::vector<ReferenceBase*>& members = relation->GetReferences();
    return std::any_of(members.begin(), members.end(),
                       [&seed](const ReferenceBase* member) { return member->GetRefDefPair() == seed; });
  });
}

void SelectionManager::RemoveSelectedReference(Reference* reference, QOR::ResultType* result) {
  if (CanChangeSelection(nullptr, result)) ForgetReference(reference);
}

void SelectionManager::ForgetReference(Reference* reference) {
  if (!IsReferenceSelected(reference)) return;
  interaction_->ObjectModified(interaction_);
  selected_.erase(std::ranges::find(selected_, reference));
  known_.Remove(reference);
  filtered_ = {};
  additionalPairs_ = {};
}

void SelectionManager::ClearSelections(QOR::ResultType* result) {
  if (!CanChangeSelection(nullptr, result)) return;
  interaction_->ObjectModified(interaction_);
  selected_ = {};
  known_ = {};
  ClearFilteredSelectedReferences();
}

void SelectionManager::ClearFilteredSelectedReferences() {
  const UpdateManager* const update = interaction_->GetUpdateManager();
  const UpdateManagerState state = update ? update->TestGetState() : UpdateManagerState::Idle;
  if (state == UpdateManagerState::PreviewConfigureAborted || state == UpdateManagerState::PreviewConfigureFailed)
    return;
  filtered_ = {};
  interaction_->GetUnitAccessData().boundaryBlendEntities.clear();
  additionalPairs_ = {};
}

bool SelectionManager::IsReferenceSelected(Reference* reference) const {
  return reference && known_.contains(reference);
}

bool SelectionManager::IsEntitySelected(int entity) const {
  return std::any_of(selected_.begin(), selected_.end(),
                     [entity](const Reference* reference) { return reference->GetEntityTag() == entity; });
}

SharedList<Reference*> SelectionManager::GetFilteredSelectedReferences() {
  if (filtered_.empty() && !selected_.empty()) FilterSelectedReferences();
  return filtered_;
}

bool SelectionManager::SnapshotIO(SnapshotXMLIO& io) {
  if (!io.IsReading() && selected_.empty()) return true;
  const SnapshotXMLElementScope element(io, "SelectedReferences");
  if (io.IsReading()) {
    selected_ = {};
    known_ = {};
  }
  if (!element) return io.IsReading();
  std::vector<Reference*> selected = selected_;
  const bool isDone = io.DoIOObjects(interaction_, "SelRef", "referenceRef", selected);
  if (io.IsReading()) {
    selected_ = SharedList(selected);
    known_ = {};
    for (Reference* const reference : selected) known_.AddOnce(reference);
  }
  return isDone;
}

bool SelectionManager::Compare(const SelectionManager* other, int mode) const {
  return other && CompareObjectsAndReport(selected_, other->selected_, mode);
}

bool SelectionManager::IsEntityInFilteredSelection(int entity) {
  return std::ranges::any_of(GetFilteredSelectedReferences(),
                             [entity](const Reference* reference) { return reference->GetEntityTag() == entity; });
}

}  // namespace VOVERAD019
