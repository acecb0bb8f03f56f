/*
 * Keeps one setting of a blend face in an attribute on that face. The constructor finds the
 * attribute and reads it; a change goes to the attribute first and reaches type_ only if that
 * succeeded. The version stored beside the value decides whether a single attribute may be read,
 * written or removed.
 */
#include "features/blends/BlendAttributeData.h"

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

enum Field : int { VersionField, IntegersField };

}  // namespace

BlendAttributeData::BlendAttributeData(Interaction* interaction, int face) : interaction_(interaction), face_(face) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  if (!kernel.EntityIsFace(face)) return;
  const std::vector<int> attributes = kernel.EntityGetAttribs(face, BaseOf(interaction)->GetBlendAttDefTag());
  // attribute_ stays 0 after this, so the face counts as one without a setting and the next Write
  // makes a new attribute.
  if (attributes.size() > 1) kernel.EntitiesDelete(attributes);
  if (attributes.size() != 1) return;
  attribute_ = attributes.front();
  Read();
}

void BlendAttributeData::Read() {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  std::vector<int> version, integers;
  kernel.AttribGetInts(attribute_, VersionField, version);
  // Anything but one positive number leaves version_ at 0, and then the value is not read.
  if (version.size() == 1 && version.front() > 0) version_ = version.front();
  if (version_ != kCurrentVersion) return;
  kernel.AttribGetInts(attribute_, IntegersField, integers);
  if (integers.size() == 1) type_ = QOR::BlendRadiusChangeBehaviourType(integers.front());
}

bool BlendAttributeData::SetRadiusChangeBehaviourType(QOR::BlendRadiusChangeBehaviourType type) {
  const bool isDone = BaseOf(interaction_)->GetBXUtils().EntityIsFace(face_) && (type ? Write(type) : Remove());
  if (isDone) type_ = type;
  return isDone;
}

bool BlendAttributeData::Write(int type) {
  if (!attribute_) {
    KYMUtils::CreateEmptyAttrib(BaseOf(interaction_)->GetInterfaceVersion(), face_,
                                BaseOf(interaction_)->GetBlendAttDefTag(), attribute_);
    if (!attribute_) return false;
    // The new attribute is empty. Its version is set here so that the test below passes and the
    // version is written before the value.
    version_ = kCurrentVersion;
  }
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  return version_ == kCurrentVersion && kernel.AttribSetInts(attribute_, VersionField, {version_}) &&
         kernel.AttribSetInts(attribute_, IntegersField, {type});
}

bool BlendAttributeData::Remove() {
  if (!attribute_) return true;
  if (version_ != kCurrentVersion || !BaseOf(interaction_)->GetBXUtils().EntityDelete(attribute_)) return false;
  // With both at 0 a later Write starts again with a new attribute.
  attribute_ = version_ = 0;
  return true;
}

}  // namespace VOVERAD019
