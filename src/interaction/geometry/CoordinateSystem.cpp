/*
 * Keeps the coordinate system object of a joint, rigid feature or body in step with the model.
 * Create classifies the entity, returns the object already there, or registers a new one and fills
 * its frame according to the kind found. The classification is cached in known_, which a swap or a
 * restore clears so that the next question looks at the model again. The public setters announce a
 * change before they write, which undo relies on. A second body is tied by its tag or by a pair of
 * instances, and the setters of the two refuse to work beside each other.
 */
#include "interaction/geometry/CoordinateSystem.h"

#include <algorithm>

#include "adaptors/kernel/AlternateEntities.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "diagnostics/ObjectComparison.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/AlignedBox.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"

namespace VOVERAD019 {
namespace {

// Size of the box around the body, high corner minus low: corners (1, 2, 3) and (4, 6, 8) give (3,
// 4, 5), wherever the body lies.
Vec ExtentsOf(const QORBody& body) {
  AlignedBox box{};
  BXUtils().TopolGetBox(body.tag(), box);
  return box.high - box.low;
}

}  // namespace

CoordinateSystem::CoordinateSystem(Interaction* interaction, int entity)
    : SerializableObject(interaction, QOR::ObjectTypeCoordinateSystem), entity_(entity) {
  NotifyCreated();
}

CoordinateSystem::~CoordinateSystem() = default;

CoordinateSystem* CoordinateSystem::Create(Interaction* interaction, int entity) {
  if (!KYMUtils::IsItem(interaction->GetInterfaceVersion(), entity)) return nullptr;
  interaction->EntitySeen(entity);
  // Siblings of a rigid feature share one object: this list lets the search below find it through
  // another feature of the set.
  std::vector<int> siblings;
  const Classification known = Classify(interaction, entity, &siblings);
  if (!known.isKnown) {
    if (const int attribute = FindCSysAttrib(interaction, entity)) interaction->GetBXUtils().EntityDelete(attribute);
    return nullptr;
  }
  if (CoordinateSystem* const existing = interaction->FindCoordinateSystem(entity, &siblings)) return existing;

  auto* const system = new CoordinateSystem(interaction, entity);
  // Must be set before InitialiseFromEntity, which chooses by known_.type and has the attribute's
  // data checked against known_.relatedUnder.
  system->known_ = known;
  system->RegisterWithInteraction();
  if (system->SetBodyFromEntity() && system->InitialiseFromEntity()) return system;
  // The system is registered by now, so one without a body, or on a joint without a frame, is
  // destroyed and not just dropped.
  system->Destroy();
  return nullptr;
}

// What carries it.

CoordinateSystem::Classification CoordinateSystem::Classify(Interaction* interaction, int entity,
                                                            std::vector<int>* siblings) {
  const QOR::Version version = interaction->GetInterfaceVersion();
  if (!KYMUtils::IsItem(version, entity)) return {};
  int under = 0;
  int master = entity;
  switch (KYMUtils::AskItemEntityClass(version, entity)) {
    case EntityClass::Joint:
      return {true, entity, 0, EntityType::Joint};
    case EntityClass::Feature:
    case EntityClass::Hole:
      // Besides being rigid, the feature must have a single under. The master of its siblings then
      // stands for the whole set as the entity.
      if (KYMUtils::AskFeatureType(version, entity) != KYM::FeatureType::Rigid ||
          !interaction->GetRigidFeatureSingleUnder(entity, under, &master, siblings)) {
        return {};
      }
      return {true, master, under, EntityType::RigidFeature};
    case EntityClass::Body:
      if (QORBody::FromTag(entity).IsConstructionBody(version)) return {};
      return {true, entity, 0, EntityType::Body};
    default:
      return {};
  }
}

void CoordinateSystem::UpdateCSysEntityType() const { known_ = Classify(GetInteraction(), entity_); }

bool CoordinateSystem::GetCSysEntityType(EntityType& type, int* relatedUnder) const {
  // A known answer is reused without a look at the model; an unknown one is looked up again at the
  // next call. On failure type holds the default, Joint, and relatedUnder is left alone, so
  // callers must test the return value.
  if (!known_.isKnown) UpdateCSysEntityType();
  type = known_.type;
  if (relatedUnder && known_.isKnown) *relatedUnder = known_.relatedUnder;
  return known_.isKnown;
}

bool CoordinateSystem::GetUpdatedCSysEntityType(EntityType& type, int* relatedUnder) const {
  known_ = {};
  return GetCSysEntityType(type, relatedUnder);
}

bool CoordinateSystem::SetBodyFromEntity() {
  body_ = GetInteraction()->EntityGetParentBody(entity_);
  return body_.IsNotNull();
}

// A joint fails when its frame cannot be worked out. A rigid feature succeeds even without a
// usable attribute and then has no origin yet, and a body starts without a frame too.
bool CoordinateSystem::InitialiseFromEntity() {
  switch (known_.type) {
    case EntityType::Joint:
      return MakeJointFrame();
    case EntityType::RigidFeature:
      ReadRigidFeatureFrame();
      return true;
    case EntityType::Body:
      return true;
  }
  return false;
}

// The master of a feature's siblings as long as the entity can be classified, otherwise the tag as
// it is stored.
int CoordinateSystem::GetCoordinateSystemEntity() const {
  EntityType type{};
  return GetCSysEntityType(type) ? known_.entity : entity_;
}

void CoordinateSystem::SetCoordinateSystemEntity(int entity) {
  if (entity == entity_) return;
  NotifyModified();
  entity_ = entity;
}

// Joints and bodies are judged by their classification alone. A rigid feature also needs its
// origin and a live attribute, since its frame is kept there.
bool CoordinateSystem::IsStale() const {
  EntityType type{};
  if (!GetUpdatedCSysEntityType(type)) return true;
  if (type != EntityType::RigidFeature) return false;
  return !origin_ || !attribute_ || !BXUtils().EntityIsValid(attribute_);
}

// Without an alternate entity_ becomes 0 and the other fields stay. With one, attribute and body
// are looked up again, as the old tags belong to the old entity. The auxiliary body moves along if
// it has an alternate of its own and stays otherwise.
void CoordinateSystem::SwapToAlternate() {
  const int alternate = entity_ ? GetFirstAlternate(entity_) : 0;
  if (alternate == entity_) return;
  NotifyModified();
  entity_ = alternate;
  known_ = {};
  if (!alternate) return;
  attribute_ = FindCSysAttrib(GetInteraction(), entity_);
  SetBodyFromEntity();
  const int auxiliary = auxiliaryBody_.IsNotNull() ? GetFirstAlternate(auxiliaryBody_.tag()) : 0;
  if (auxiliary) auxiliaryBody_ = QORBody::FromTag(auxiliary);
}

void CoordinateSystem::Unset() {
  if (!attribute_ && !GetBody().IsNotNull()) return;
  NotifyModified();
  DeleteAttrib();
  // The loop runs over a copy of the tags, so it is not disturbed when destroying a reference
  // takes away the origin or an axis.
  for (const int geometry : GetOwnGeometry()) Reference::DestroyInteractionReferences(GetInteraction(), geometry);
}

// What is tied to it.

bool CoordinateSystem::SetConstrainingType(QOR::CoordinateSystemConstrainingType type) {
  if (type == constrainingType_) return true;
  // Neither the attribute nor a file could hold another one.
  if (type < QOR::CoordinateSystemConstrainingTypeFree || type > QOR::CoordinateSystemConstrainingTypeRigidToNCS) {
    return false;
  }
  NotifyModified();
  constrainingType_ = type;
  // Brings the feature's attribute up to date. On a joint or a body nothing is written.
  WriteKYMData(GetCurrentAttribVersion(), false, false);
  return true;
}

// A joint or rigid feature read from a file has no stored body; its entity's parent body is looked
// up instead.
QORBody CoordinateSystem::GetBody() const {
  return body_.IsNotNull() || !entity_ ? body_ : GetInteraction()->EntityGetParentBody(entity_);
}

// An instance stands for a body if its part has exactly one. With none or several the answer is
// null.
QORBody CoordinateSystem::GetAuxiliaryBody() const {
  if (auxiliaryBody_.IsNotNull() || !auxiliaryInstance_) return auxiliaryBody_;
  const std::vector<QORBody>& bodies = auxiliaryInstance_->GetQORPart().GetParentBodies();
  return bodies.size() == 1 ? bodies.front() : QORBody();
}

// Needs an origin and no tied instances. A tag other than 0 must name a main body, one that is its
// own parent, which differs from the system's own body and lies in the same part.
bool CoordinateSystem::SetAuxiliaryBody(int tag) {
  if (auxiliaryInstance_ || ownInstance_ || !origin_) return false;
  const QORBody body = QORBody::FromTag(tag);
  if (tag) {
    const QORBody own = GetBody();
    const bool isMainBody = body.IsBody() && GetInteraction()->GetParentBody(body) == body;
    if (!isMainBody || body == own ||
        !(QORPart(GetInteraction(), body, true) == QORPart(GetInteraction(), own, true))) {
      return false;
    }
  }
  NotifyModified();
  auxiliaryBody_ = body;
  return true;
}

void CoordinateSystem::GetAuxiliaryBodyInstance(Instance*& auxiliary, Instance*& own) const {
  auxiliary = auxiliaryInstance_;
  own = ownInstance_;
}

bool CoordinateSystem::SetAuxiliaryBodyInstance(Instance* auxiliary, Instance* own) {
  // The comparison of the negations holds when just one of the two is null, so half a pair is
  // refused. Two nulls pass and clear the tie.
  if (auxiliaryBody_.IsNotNull() || !auxiliary != !own) return false;
  if (auxiliary) {
    const QORPart& part = auxiliary->GetQORPart();
    // The instances must be of different parts: the auxiliary one of a part with a single body,
    // the other of the part that holds this system's body.
    if (part == own->GetQORPart() || part.GetParentBodies().size() != 1 ||
        !(own->GetQORPart() == QORPart(GetInteraction(), GetBody(), true))) {
      return false;
    }
  }
  Change([&] {
    auxiliaryInstance_ = auxiliary;
    ownInstance_ = own;
  });
  return true;
}

void CoordinateSystem::RemoveInstance(Instance* instance) {
  if (!instance || (instance != auxiliaryInstance_ && instance != ownInstance_)) return;
  // Losing either instance clears both, which keeps the rule that there are two or none.
  Change([&] { auxiliaryInstance_ = ownInstance_ = nullptr; });
}

// The object.

bool CoordinateSystem::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  SerializableObject::CheckValidity(invalid, types);
  // Adds to both lists together, so that entries at the same position belong to each other.
  const auto report = [&](QOR::InvalidityType type) {
    invalid.push_back(this);
    types.push_back(type);
  };
  if (GetType() != QOR::ObjectTypeCoordinateSystem) report(QOR::InvalidityTypeOwnContent);
  if (!BXUtils().EntityIsValid(entity_)) report(QOR::InvalidityTypeDeadEntity);
  if (auxiliaryBody_.IsNotNull() && !auxiliaryBody_.IsBody()) report(QOR::InvalidityTypeDeadEntity);
  return invalid.empty();
}

RollableReference CoordinateSystem::Clone() const { return FillCopy(new CoordinateSystem(nullptr)); }

void CoordinateSystem::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<CoordinateSystem*>(&target)) copy->TakeFieldsOf(*this);
}

void CoordinateSystem::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const CoordinateSystem*>(&source)) TakeFieldsOf(*copy);
  known_ = {};
}

// A new field that undo should bring back has to be added here. The cached classification is left
// out, and RestoreStateFrom clears it.
void CoordinateSystem::TakeFieldsOf(const CoordinateSystem& other) {
  entity_ = other.entity_;
  origin_ = other.origin_;
  axes_ = other.axes_;
  attribute_ = other.attribute_;
  constrainingType_ = other.constrainingType_;
  auxiliaryInstance_ = other.auxiliaryInstance_;
  ownInstance_ = other.ownInstance_;
  auxiliaryBody_ = other.auxiliaryBody_;
  body_ = other.body_;
}

void CoordinateSystem::Destroy() {
  // A rigid feature keeps its frame, for the next one.
  if (attribute_) WriteKYMData(GetCurrentAttribVersion(), true, true);
  SerializableObject::Destroy();
}

int CoordinateSystem::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int result = SerializableObject::Compare(other, mode)) return result;
  const auto* const that = dynamic_cast<const CoordinateSystem*>(other);
  if (!that) return 1;
  if (const int result = CompareObjectPointers(origin_, that->origin_, mode)) return result;
  for (std::size_t i = 0; i < axes_.size(); ++i) {
    if (const int result = CompareObjectPointers(axes_[i], that->axes_[i], mode)) return result;
  }
  // What counts is whether there is an attribute, not its tag.
  if (!attribute_ != !that->attribute_) return 1;
  if (const int result = CompareObjectPointers(auxiliaryInstance_, that->auxiliaryInstance_, mode)) return result;
  if (const int result = CompareObjectPointers(ownInstance_, that->ownInstance_, mode)) return result;
  // The one that ties a second body comes first.
  if (const int result = CompareBools(that->auxiliaryBody_.IsNotNull(), auxiliaryBody_.IsNotNull())) return result;

  // Copies of a body lie in different places: only their sizes can agree.
  if (!body_.IsNotNull() || !that->body_.IsNotNull()) return 0;
  // A box of 2 by 3 by 4 agrees with the same box moved by 10 in x. Turned a quarter about z it
  // does not, as its extents are then 3, 2 and 4.
  const Vec difference = ExtentsOf(body_) - ExtentsOf(that->body_);
  return IsZeroLinear(difference.x) && IsZeroLinear(difference.y) && IsZeroLinear(difference.z) ? 0 : 1;
}

std::vector<int> CoordinateSystem::GetOwnGeometry() const {
  std::vector<int> frame;
  AppendReferenceEntities(frame);
  return frame;
}

void CoordinateSystem::ForgetObjects(const IsForgotten& isForgotten) {
  ForgetIn(isForgotten, origin_, axes_[0], axes_[1], axes_[2], auxiliaryInstance_, ownInstance_);
}

// Files.

bool CoordinateSystem::DoIO(SnapshotXMLIO& io) {
  Interaction* const interaction = GetInteraction();
  const SnapshotXMLElementScope element(io, "CoordinateSystem");
  if (!element || !SerializableObject::DoIO(io) || !io.DoIOEntityTag(entity_, "Entity")) return false;
  // One whose entity was deleted before it was written names none.
  const bool isNamed = io.IsReading() && io.GetChildElementCount("Entity") > 0;
  // A named entity that leads to no item ends the read, while a file that names none is accepted.
  if (isNamed && !KYMUtils::IsItem(interaction->GetInterfaceVersion(), entity_)) return false;

  if (!io.DoIOReferencePointer(interaction, "originRef", origin_) ||
      !io.DoIOReferencePointer(interaction, "xAxisRef", axes_[0]) ||
      !io.DoIOReferencePointer(interaction, "yAxisRef", axes_[1]) ||
      !io.DoIOReferencePointer(interaction, "zAxisRef", axes_[2])) {
    return false;
  }
  // A null instance is skipped when writing. When reading, the element is asked for in either
  // case.
  const auto doInstance = [&](const char* name, Instance*& instance) {
    return (!io.IsReading() && !instance) || io.DoIOReferencePointer(interaction, name, instance);
  };
  if (!doInstance("auxiliaryBodyInstance", auxiliaryInstance_) || !doInstance("csysBodyInstance", ownInstance_) ||
      !DoIOAuxiliaryBody(io) || !io.DoIOEnum("ConstrainingType", constrainingType_) ||
      !io.DoIOEntityTag(attribute_, "Attribute")) {
    return false;
  }
  if (!io.IsReading()) return true;
  // Attributes have no identifier: the element only tells that there was one.
  attribute_ = isNamed && io.GetChildElementCount("Attribute") > 0 ? FindCSysAttrib(interaction, entity_) : 0;
  return true;
}

// A body goes to the file as an id and an index instead of its tag, and with no auxiliary body
// nothing is written. When reading, a pair that leads to no body is not a failure; the system is
// then without one.
bool CoordinateSystem::DoIOAuxiliaryBody(SnapshotXMLIO& io) {
  int id = 0;
  int index = 0;
  if (!io.IsReading()) {
    if (!auxiliaryBody_.IsNotNull()) return true;
    if (!io.GetBodyIdFromBody(auxiliaryBody_, id, index)) return false;
  }
  if (!io.DoIO("auxiliaryBodyId", id) || !io.DoIO("auxiliaryBodyIndex", index)) return false;
  if (!io.IsReading()) return true;
  io.GetBodyFromBodyId(auxiliaryBody_, id, index);
  if (auxiliaryBody_.IsNotNull()) GetInteraction()->BodyAdded(auxiliaryBody_);
  return true;
}

CoordinateSystem* CoordinateSystem::CreateFromXML(Interaction* interaction, SnapshotXMLIO& io) {
  if (!io.IsReading()) return nullptr;
  auto* const system = new CoordinateSystem(interaction);
  const bool isRead = system->DoIO(io);
  // Registered even after a failed read, so that Destroy below meets a registered object, as it
  // does in Create.
  system->RegisterWithInteraction();
  if (!isRead) {
    system->Destroy();
    return nullptr;
  }
  EntityType type{};
  if (system->GetUpdatedCSysEntityType(type) && type == EntityType::Body) system->SetBodyFromEntity();
  return system;
}

}  // namespace VOVERAD019
