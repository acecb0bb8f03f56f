#pragma once

#include "interaction/base/Object.h"

namespace VOVERAD019 {

// Pairs of keys and tags that the host keeps for a feature.
class MappingData : public Object {
 public:
  ~MappingData() override = default;

  int GetCount() const;
  void GetEntry(int index, int& entity, int& key) const;
  void AddEntry(int entity, int key, bool flag);

 protected:
  using Object::Object;
};

}  // namespace VOVERAD019
