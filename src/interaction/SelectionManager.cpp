#include "interaction/SelectionManager.h"

#include <algorithm>

#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "diagnostics/UnitAccessData.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {

void SelectionManager::Initialise(Interaction* interaction) {
  interaction_ = interaction;
  filtered_.clear();
  selected_.clear();
}

void SelectionManager::RemoveSelectedReference(Reference* reference, QOR::ResultType* result) {
  if (CanChangeSelection(nullptr, result)) ForgetReference(reference);
}

void SelectionManager::ForgetReference(Reference* reference) {
  const auto found = std::find(selected_.begin(), selected_.end(), reference);
  if (found == selected_.end()) return;
  interaction_->ObjectModified(interaction_);
  selected_.erase(found);
  filtered_.clear();
}

void SelectionManager::ClearSelections(QOR::ResultType* result) {
  if (!CanChangeSelection(nullptr, result)) return;
  interaction_->ObjectModified(interaction_);
  selected_.clear();
  ClearFilteredSelectedReferences();
}

void SelectionManager::ClearFilteredSelectedReferences() {
  const UpdateManager* const update = interaction_->GetUpdateManager();
  const UpdateManagerState state = update ? update->TestGetState() : UpdateManagerState::Idle;
  if (state == UpdateManagerState::PreviewConfigureAborted || state == UpdateManagerState::PreviewConfigureFailed)
    return;
  filtered_.clear();
  interaction_->GetUnitAccessData().boundaryBlendEntities.clear();
  additionalPairs_.clear();
}

bool SelectionManager::IsReferenceSelected(Reference* reference) const {
  return std::find(selected_.begin(), selected_.end(), reference) != selected_.end();
}

bool SelectionManager::IsEntitySelected(int entity) const {
  return std::any_of(selected_.begin(), selected_.end(),
                     [entity](const Reference* reference) { return reference->GetEntityTag() == entity; });
}

const std::vector<Reference*>& SelectionManager::GetFilteredSelectedReferences() {
  if (filtered_.empty() && !selected_.empty()) FilterSelectedReferences();
  return filtered_;
}

void SelectionManager::GetFilteredSelectedReferences(std::vector<Reference*>& references) {
  references = GetFilteredSelectedReferences();
}

bool SelectionManager::IsEntityInFilteredSelection(int entity) {
  const std::vector<Reference*>& filtered = GetFilteredSelectedReferences();
  return std::any_of(filtered.begin(), filtered.end(),
                     [entity](const Reference* reference) { return reference->GetEntityTag() == entity; });
}

bool SelectionManager::SnapshotIO(SnapshotXMLIO& io) {
  if (!io.IsReading() && selected_.empty()) return true;
  const SnapshotXMLElementScope element(io, "SelectedReferences");
  if (element) return io.DoIOTypedObjectReferences(interaction_, "SelRef", "referenceRef", selected_);
  if (io.IsReading()) selected_.clear();
  return io.IsReading();
}

int SelectionManager::Compare(const SelectionManager* other, bool report) const {
  return other && CompareObjectsAndReport(selected_, other->selected_, report);
}

}  // namespace VOVERAD019
