#pragma once

#include "host/StaticData.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

// Hides the features of this interaction's corners from the toolkit's answers for a scope, or shows them.
class FilterCornerCPFs {
 public:
  FilterCornerCPFs(Interaction& interaction, bool filter)
      : previous_(QOR::StaticData::GetCornerCPFAttDefForFiltering()) {
    if (BaseOf(interaction).GetCorners().empty()) return;
    QOR::StaticData::SetCornerCPFAttDefForFiltering(filter ? BaseOf(interaction).GetCornerAttDefTag() : 0);
  }
  ~FilterCornerCPFs() { QOR::StaticData::SetCornerCPFAttDefForFiltering(previous_); }
  FilterCornerCPFs(const FilterCornerCPFs&) = delete;
  FilterCornerCPFs& operator=(const FilterCornerCPFs&) = delete;

 private:
  const int previous_;
};

}  // namespace VOVERAD019
