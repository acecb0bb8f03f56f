#pragma once

#include <vector>

#include "features/clones/CloneFeatureDataUnit.h"

namespace VOVERAD019 {

class Interaction;
struct EntityIdentifyChamfersOptions;

// The faces of a sample, without the blends and chamfers that only lead over to its surroundings.
class CloneSampleEntities {
 public:
  CloneSampleEntities(Interaction& interaction, const std::vector<PlacedEntity>& faces);

  // By placement, otherwise as they were given. None when one of the placed bodies has lost all of its faces.
  const std::vector<PlacedEntity>& GetFlattenedFilteredSampleEntities() const { return faces_; }

  // Only chamfers that are labelled as such stand between a feature and its surroundings.
  static EntityIdentifyChamfersOptions GetChamferOptions(const Interaction& interaction);

 private:
  static std::vector<int> Filter(Interaction& interaction, const std::vector<int>& faces);

  std::vector<PlacedEntity> faces_;
};

}  // namespace VOVERAD019
