#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "interaction/TagManager.h"
#include "update/RollbackManager.h"
#include "update/TrackingManager.h"

namespace VOVERAD019 {

bool Interaction::CheckIsValidObject(const Entity* object) const {
  return object && (object == this || tagManager_->ContainsTaggedEntity(object) ||
                    (rollbackManager_ && rollbackManager_->IsMarkState(object)) ||
                    (trackingManager_ && trackingManager_->IsTrackingData(object)));
}

bool Interaction::IsSelectionEmpty() const { return selectionManager_->IsSelectionEmpty(); }

void Interaction::TestAddSelectedReference(Reference* reference) { selectionManager_->AddSelectedReference(reference); }

Reference* Interaction::TestGetSelectedReference(int index) const {
  return index >= 0 && index < TestGetSelectedReferenceCount() ? selectionManager_->GetSelectedReferences()[index]
                                                               : nullptr;
}

int Interaction::TestGetSelectedReferenceCount() const {
  return static_cast<int>(selectionManager_->GetSelectedReferences().size());
}

}  // namespace VOVERAD019
