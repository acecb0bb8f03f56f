/*
 * Keeps the frame of a rigid feature in an attribute on that feature, from which a later object
 * can take it up. WriteKYMData carries the object's state into the attribute through
 * CSysAttribData; ReadRigidFeatureFrame goes the other way and then writes the result back. The
 * tag is held in attribute_ between calls, with 0 for none.
 */
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "interaction/InteractionBase.h"
#include "interaction/geometry/CSysAttribData.h"
#include "interaction/geometry/CoordinateSystem.h"

namespace VOVERAD019 {

void CoordinateSystem::InitialiseAttDefDescription(AttributeDefinition& definition) {
  // Classes, fields and their types are a format.
  using namespace BX::FieldType;
  definition = {GetAttDefName(),
                BX::AttributeClass::Standard,
                {KYM_CLASS_plate, KYM_CLASS_joint, KYM_CLASS_feat, BX_CLASS_body, BX_CLASS_region, BX_CLASS_shell,
                 BX_CLASS_face, BX_CLASS_loop, BX_CLASS_edge, BX_CLASS_vertex, BX_CLASS_group},
                {{"version", Ints}, {"integers", Ints}, {"doubles", Doubles}, {"strings", String}}};
}

int CoordinateSystem::FindCSysAttrib(Interaction* interaction, int entity) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  if (kernel.EntityIsBody(entity)) return 0;
  const std::vector<int> attributes =
      kernel.EntityGetAttribs(entity, BaseOf(interaction)->GetCoordinateSystemAttDefTag());
  if (attributes.size() == 1) return attributes.front();
  for (const int attribute : attributes) kernel.EntityDelete(attribute);  // nobody can tell which one holds
  return 0;
}

void CoordinateSystem::CreateEmptyAttributeOnEntity(Interaction* interaction, int entity, int& attribute) {
  KYMUtils::CreateEmptyAttrib(BaseOf(interaction)->GetInterfaceVersion(), entity,
                              BaseOf(interaction)->GetCoordinateSystemAttDefTag(), attribute);
}

void CoordinateSystem::CreateEmptyAttribute() {
  // An attribute in place is kept, and without an origin there is no frame to store.
  if (attribute_ || !origin_) return;
  NotifyModified();
  CreateEmptyAttributeOnEntity(GetInteraction(), entity_, attribute_);
}

void CoordinateSystem::SetAttrib(int attribute) {
  if (attribute == attribute_) return;
  NotifyModified();
  attribute_ = attribute;
}

void CoordinateSystem::DeleteAttrib() {
  if (!attribute_ || !BaseOf(GetInteraction())->GetBXUtils().EntityIsValid(attribute_)) return;
  NotifyModified();
  BaseOf(GetInteraction())->GetBXUtils().EntityDelete(attribute_);
  attribute_ = 0;
}

void CoordinateSystem::UnsetAttrib() {
  if (!attribute_ && !body_.IsNotNull()) return;
  NotifyModified();
  DeleteAttrib();
}

// The entity is classified again first: one that is no longer a rigid feature loses the attribute,
// and on one that still is, the data are checked before they are written.
void CoordinateSystem::UpdateAttrib() {
  if (!attribute_) return;
  if (IsRigidFeatureCSys(true)) {
    WriteKYMData(GetCurrentAttribVersion(), false, true);
  } else {
    DeleteAttrib();
  }
}

bool CoordinateSystem::IsRigidFeatureCSys(bool reclassify) const {
  // What was known may name a feature that has been made anew since.
  EntityType type{};
  const bool isKnown = reclassify ? GetUpdatedCSysEntityType(type) : GetCSysEntityType(type);
  return isKnown && type == EntityType::RigidFeature && BXUtils().EntityIsValid(GetCoordinateSystemEntity());
}

// The flag validate does two things: it has the entity classified again, and it has the data
// checked against the under. If the check or the writing fails, the attribute is deleted, so no
// half-written record is left on the feature.
void CoordinateSystem::WriteKYMData(int version, bool clearTag, bool validate) {
  if (!origin_ || !IsRigidFeatureCSys(validate)) return DeleteAttrib();
  // A dead attribute is forgotten and this call writes nothing. With attribute_ at 0, the next
  // call can make a new one.
  if (attribute_ && !BaseOf(GetInteraction())->GetBXUtils().EntityIsValid(attribute_)) return SetAttrib(0);
  CreateEmptyAttribute();

  CSysAttribData data(*this);
  if (clearTag) data.objectTag = 0;
  if ((validate && !data.ValidateData(known_.relatedUnder)) || !data.WriteAttributeData(version)) DeleteAttrib();
}

void CoordinateSystem::ReadRigidFeatureFrame() {
  attribute_ = FindCSysAttrib(GetInteraction(), entity_);
  if (!attribute_) return;
  CSysAttribData data(attribute_, GetInteraction());
  if (!data.ReadAttributeData() || !data.ValidateData(known_.relatedUnder)) return DeleteAttrib();

  // Origin and axes are set without writing, since a write after the origin alone would store a
  // frame that lacks its axes.
  SetOrigin(data.origin, false);
  std::array<Dir, 3> directions;
  // Entries point into directions, and an axis that is not set stays null: with x and z stored,
  // the call below gets x, null and z.
  std::array<const Dir*, 3> given = {};
  for (std::size_t i = 0; i < given.size(); ++i) {
    if (!data.axes[i].isSet) continue;
    directions[i] = Dir(data.axes[i].direction);
    given[i] = &directions[i];
  }
  SetAxisDirections(given[0], given[1], given[2], false);
  constrainingType_ = QOR::CoordinateSystemConstrainingType(data.constrainingType);
  // Stores the frame once more, now from this object and in the current version.
  WriteKYMData(GetCurrentAttribVersion(), false, false);
}

}  // namespace VOVERAD019
