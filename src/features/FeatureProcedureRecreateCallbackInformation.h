#pragma once

#include <map>

#include "geometry/Xform.h"
#include "interaction/base/Object.h"

namespace VOVERAD019 {

// Tells the host, while it makes features anew, how each of them has moved.
class FeatureProcedureRecreateCallbackInformation : public Object {
 public:
  ~FeatureProcedureRecreateCallbackInformation() override;

  static FeatureProcedureRecreateCallbackInformation* Create(Interaction* interaction);
  RollableReference Clone() const override;
  void CopyStateTo(RollableEntity& target) const override;
  void RestoreStateFrom(const RollableEntity& source) override;

  const std::map<int, Xform>& GetFeatureTagToXformMap() const { return transforms_; }
  void SetFeatureTagToXformMap(const std::map<int, Xform>& transforms);
  const Xform* GetFeatureXform(int feature) const;  // null for a feature that is not told of

 private:
  explicit FeatureProcedureRecreateCallbackInformation(Interaction* interaction);

  std::map<int, Xform> transforms_;  // by feature
};

}  // namespace VOVERAD019
