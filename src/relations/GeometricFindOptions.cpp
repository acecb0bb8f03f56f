#include "relations/GeometricFindOptions.h"

#include <algorithm>

#include "interaction/Interaction.h"

namespace VOVERAD019 {

GeometricFindOptions::GeometricFindOptions(Interaction* interaction) : interaction_(interaction) {
  if (interaction_) interaction_->ObjectCreated(this);
}

GeometricFindOptions::~GeometricFindOptions() = default;

void GeometricFindOptions::RemoveReference(Reference* reference) {
  for (auto* const list :
       {&symmetryPlanes_, &coplaxisReferences_, &localVirtualGeometries_, &globalVirtualGeometries_}) {
    const auto found = std::find(list->begin(), list->end(), reference);
    if (found == list->end()) continue;
    interaction_->ObjectModified(this);
    list->erase(found);
  }
}

}  // namespace VOVERAD019
