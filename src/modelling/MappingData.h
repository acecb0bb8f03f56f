#pragma once

#include "interaction/base/Object.h"

struct KYM_ENTITY_track_r_s;

namespace VOVERAD019 {

// Pairs of keys and tags that the host keeps for a feature.
class MappingData : public Object {
 public:
  ~MappingData() override = default;

  static MappingData* Create(Interaction* interaction);
  int GetCount() const;
  void GetEntry(int index, int& entity, int& key) const;
  void AddEntry(int entity, int key, bool flag);
  void UpdateTagsFromTracking(const KYM_ENTITY_track_r_s& tracking);

 protected:
  using Object::Object;
};

}  // namespace VOVERAD019
