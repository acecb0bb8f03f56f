#pragma once

#include "interaction/Interaction.h"

namespace VOVERAD019 {

// The interaction's current model data cache or, without one, a cache for a single question.
class CacheForQuestion {
 public:
  explicit CacheForQuestion(Interaction& interaction)
      : interaction_(interaction), current_(interaction.GetModelDataCache()) {
    if (!current_) own_ = interaction.MakeModelDataCache(false);
  }
  ~CacheForQuestion() { interaction_.DeleteModelDataCache(own_); }
  CacheForQuestion(const CacheForQuestion&) = delete;
  CacheForQuestion& operator=(const CacheForQuestion&) = delete;

  ModelDataCache* operator->() const { return own_ ? own_ : current_; }

 private:
  Interaction& interaction_;
  ModelDataCache* const current_;
  ModelDataCache* own_ = nullptr;
};

}  // namespace VOVERAD019
