#include "interaction/InteractionState.h"

namespace VOVERAD019 {

const std::set<int>& Interaction::GetCreatedGeometries() const { return *state_->createdGeometries; }

bool Interaction::IsCreatedGeometry(int geometry) const { return state_->createdGeometries->contains(geometry); }

void Interaction::ReplaceCreatedGeometry(int oldGeometry, int newGeometry) {
  if (!IsCreatedGeometry(oldGeometry)) return;
  std::set<int>& geometries = state_->createdGeometries.Edit();
  geometries.erase(oldGeometry);
  geometries.insert(newGeometry);
}

}  // namespace VOVERAD019
