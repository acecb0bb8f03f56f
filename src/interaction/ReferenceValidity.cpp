/*
 * Checks that a reference and its kernel anchor agree, and creates deliberately broken references
 * on which that check can be tried. CheckValidity looks at the type, the entity, its uniqueness in
 * the reference map and finally the anchor, which HasValidAttribute and HasValidGroup judge.
 */
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

bool Reference::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  ReferenceBase::CheckValidity(invalid, types);
  // Both lists grow together, so an entry and its type share a position.
  const auto report = [&](QOR::InvalidityType type) {
    invalid.push_back(this);
    types.push_back(type);
  };
  if (GetType() != QOR::ObjectTypeReference) report(QOR::InvalidityTypeOwnContent);

  BXUtils kernel;
  const bool isBody = kernel.EntityIsBody(entity_);
  const bool isReferenceable = isBody || (kernel.EntityIsValid(entity_) && (kernel.EntityIsFaceEdgeOrVertex(entity_) ||
                                                                            kernel.GeometryIsSupported(entity_, true)));
  if (!isReferenceable) report(QOR::InvalidityTypeDeadEntity);
  CheckInstanceValidity(invalid, types);
  CheckUsingObjectValidity(invalid, types);

  std::vector<Reference*> same;
  if (GetInteraction()) same = BaseOf(GetInteraction())->FindAllInReferenceMap(entity_, GetInstance());
  // One hit is this reference itself; a second means that the same entity and instance are
  // referenced twice.
  if (same.size() > 1) report(QOR::InvalidityTypeDoubleReference);

  // Bodies and geometry outside any body carry no anchor. For them an attribute is itself the
  // error and is reported twice, once as attribute and once as group.
  const bool needsNoAnchor = isBody || (IsGeometrySupported() && IsEntityInBody(QORBody()));
  if (needsNoAnchor ? attribute_ != 0 : !HasValidAttribute()) report(QOR::InvalidityTypeReferenceAttribute);
  if (needsNoAnchor ? attribute_ != 0 : !HasValidGroup()) report(QOR::InvalidityTypeReferenceGroup);
  // Also counts entries that were in the list before the call, so pass an empty one to learn about
  // this reference alone.
  return invalid.empty();
}

bool Reference::HasValidAttribute() const {
  BXUtils kernel;
  std::vector<void*> pointers;
  // The order matters: class and definition are asked only of a live tag, and the pointers are
  // looked at only after they were read successfully.
  return kernel.EntityIsValid(attribute_) && kernel.EntityGetClass(attribute_) == EntityClass::Attribute &&
         GetInteraction() && kernel.AttribGetAttdef(attribute_) == BaseOf(GetInteraction())->GetReferenceAttDefTag() &&
         ReadQORPointers(pointers) && pointers.front() == this;
}

// The group holds the entity alone, no other reference shares the entity, and the attribute is the group's only one.
bool Reference::HasValidGroup() const {
  BXUtils kernel;
  const int group = attribute_ ? kernel.AttribGetOwner(attribute_) : 0;
  if (!group || !GetInteraction() || kernel.GroupGetEntities(group) != std::vector{entity_}) return false;
  std::set<int> named;
  const std::vector<int> attributes = kernel.EntityGetAttribs(group, BaseOf(GetInteraction())->GetReferenceAttDefTag());
  // A size of one means that just the reference's own group was found.
  return FindSharingReferenceGroups(group, entity_, named).size() == 1 && attributes.size() == 1;
}

// Breaks what CheckValidity looks at, one thing for each kind.
Reference* Reference::TestCreateInvalid(int kind, Interaction* interaction, int entity, int otherEntity,
                                        Instance* instance) {
  auto* const reference = new Reference(interaction, entity, instance, QOR::ReferenceBehaviourModelling);
  reference->WriteBrentaData();
  BXUtils kernel;
  const int group = kernel.AttribGetOwner(reference->attribute_);
  // A kind without a case, such as 4, returns the reference unaltered.
  switch (kind) {
    case 1:
      reference->SetType(QOR::ObjectTypeUnknown);
      break;
    case 2:
    case 3:
      // Written directly, since ReplaceEntityTag would bring the group and the map in step and
      // leave nothing to find.
      reference->entity_ = otherEntity;
      break;
    case 5:
    case 6:
      reference->AddUsingObject(nullptr);
      break;
    case 7:
      kernel.AttribSetNamedPointers(reference->attribute_, kPointerField, {nullptr, nullptr});
      break;
    case 8:
      kernel.GroupRemoveAllEntities(group);
      break;
    case 9:
      kernel.GroupAddEntities(group, {otherEntity});
      break;
    case 10:
      reference->SetId(BaseOf(interaction)->GetLastEntityId() + 1);
      break;
    default:
      break;
  }
  return reference;
}

void Reference::TestDestroyInvalid(int kind) {
  // Kinds 1 to 9 take the kernel data down first. The qualified call then runs exactly that base
  // version, whatever Reference overrides.
  if (kind >= 1 && kind <= 9) RemoveBrentaData();
  TaggedEntity::Destroy();
}

}  // namespace VOVERAD019
