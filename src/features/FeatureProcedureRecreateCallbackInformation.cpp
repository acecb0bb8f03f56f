/*
 * Keeps a transform for each feature and takes this map along when the object's state is copied or
 * restored. Both state functions let Object do its part first and touch the map only if the other
 * side is of this class.
 */
#include "features/FeatureProcedureRecreateCallbackInformation.h"

#include "host/Enums.h"

namespace VOVERAD019 {

using Information = FeatureProcedureRecreateCallbackInformation;

Information::FeatureProcedureRecreateCallbackInformation(Interaction* interaction)
    : Object(interaction, QOR::ObjectTypeFeatureProcedureRecreateCallbackInformation) {
  // Clone passes null, so its copy is not announced as created.
  if (interaction) NotifyCreated();
}

Information::~FeatureProcedureRecreateCallbackInformation() = default;

Information* Information::Create(Interaction* interaction) {
  return interaction ? new Information(interaction) : nullptr;
}

RollableReference Information::Clone() const { return FillCopy(new Information(nullptr)); }

void Information::CopyStateTo(RollableEntity& target) const {
  Object::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Information*>(&target)) copy->transforms_ = transforms_;
}

void Information::RestoreStateFrom(const RollableEntity& source) {
  Object::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Information*>(&source)) transforms_ = copy->transforms_;
}

void Information::SetFeatureTagToXformMap(const std::map<int, Xform>& transforms) {
  NotifyModified();
  transforms_ = transforms;
}

const Xform* Information::GetFeatureXform(int feature) const {
  const auto known = transforms_.find(feature);
  // Points into the map, so it must not be kept beyond the next SetFeatureTagToXformMap or
  // RestoreStateFrom.
  return known == transforms_.end() ? nullptr : &known->second;
}

}  // namespace VOVERAD019
