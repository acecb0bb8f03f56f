#pragma once

namespace VOVERAD019 {

class Interaction;
class ModelDataCache;

// A current model data cache for as long as it lives: the one that there is, or its own.
class CurrentModelDataCache {
 public:
  explicit CurrentModelDataCache(Interaction& interaction);
  ~CurrentModelDataCache();
  CurrentModelDataCache(const CurrentModelDataCache&) = delete;
  CurrentModelDataCache& operator=(const CurrentModelDataCache&) = delete;

 private:
  Interaction& interaction_;
  ModelDataCache* const own_;
};

}  // namespace VOVERAD019
