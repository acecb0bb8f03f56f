#pragma once

namespace VOVERAD019 {

class Interaction;

// What the toolkit has answered about the model, for the span of one configure or one question.
class ModelDataCache {
 public:
  explicit ModelDataCache(Interaction* interaction);
  ~ModelDataCache();

  bool TopolHasNonVariationalComplexFeature(int topology);
  bool TopolHasAssociatedNonVariationalComplexFeature(int topology);

 private:
  Interaction* interaction_;
};

}  // namespace VOVERAD019
