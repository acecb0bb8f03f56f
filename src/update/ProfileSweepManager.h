#pragma once

#include "host/Names.h"

namespace VOVERAD019 {

class Interaction;
class ProfileMappingData;

// Gives the wires of profiles a height for an update, so that faces can be changed in the place of their edges. An
// update manager has none before it meets a profile.
class ProfileSweepManager {
 public:
  explicit ProfileSweepManager(Interaction& interaction);
  ~ProfileSweepManager();

  bool RevertSweptProfiles();  // true when all are wires again
  void Clear();
  const ProfileMappingData& GetProfileMappingData() const;
  bool MapToSweptFaceIfEntityIsProfileEdge(int& entity) const;
};

}  // namespace VOVERAD019
