#include "relations/GeometricFindOptions.h"

#include "interaction/Interaction.h"

namespace VOVERAD019 {

GeometricFindOptions::GeometricFindOptions(Interaction* interaction) : interaction_(interaction) {
  if (interaction_) interaction_->ObjectCreated(this);
}

GeometricFindOptions::~GeometricFindOptions() = default;

}  // namespace VOVERAD019
