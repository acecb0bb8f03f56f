#include "interaction/geometry/OwnedGeometry.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityOrderings.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"
#include "interaction/base/ObjectCast.h"

namespace VOVERAD019 {

OwnedGeometry::OwnedGeometry(Interaction* interaction, QOR::ObjectType type, Reference* owner, Reference* point,
                             const Key& key)
    : SerializableObject(interaction, type), key_(key), ownType_(type), owner_(owner), point_(point) {
  NotifyCreated();
}

OwnedGeometry::~OwnedGeometry() = default;

bool OwnedGeometry::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  SerializableObject::CheckValidity(invalid, types);
  const auto reportOwnContent = [&] {
    invalid.push_back(this);
    types.push_back(QOR::InvalidityTypeOwnContent);
  };
  const bool areAlive = NamesLiveObjects();
  for (Reference* const used : {owner_, point_, proxy_}) {
    if (used && areAlive) used->CheckValidity(invalid, types);
  }
  if (!owner_) reportOwnContent();
  if (!point_) reportOwnContent();
  if (GetType() != ownType_) reportOwnContent();
  return invalid.empty();
}

void OwnedGeometry::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<OwnedGeometry*>(&target)) copy->TakeFieldsOf(*this);
}

void OwnedGeometry::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const OwnedGeometry*>(&source)) TakeFieldsOf(*copy);
}

void OwnedGeometry::TakeFieldsOf(const OwnedGeometry& other) {
  owner_ = other.owner_;
  point_ = other.point_;
  proxy_ = other.proxy_;
  key_ = other.key_;
}

int OwnedGeometry::Compare(const TaggedEntity* other, CompareMode mode) {
  if (const int result = SerializableObject::Compare(other, mode)) return result;
  const auto* const that = dynamic_cast<const OwnedGeometry*>(other);
  if (!that) return 1;
  for (const auto link : {&OwnedGeometry::owner_, &OwnedGeometry::point_, &OwnedGeometry::proxy_}) {
    if (!(this->*link) != !(that->*link)) return this->*link ? 1 : -1;
  }
  if (!owner_ || !point_) return 1;
  if (const int result = owner_->Compare(that->owner_, mode)) return result;

  const RefEntityLessThan entities(mode, GetInteraction() == that->GetInteraction());
  for (const auto link : {&OwnedGeometry::point_, &OwnedGeometry::proxy_}) {
    Reference* const mine = this->*link;
    Reference* const theirs = that->*link;
    if (!mine) continue;
    const int result = mode == CompareTypeAndId
                           ? mine->Compare(theirs, mode)
                           : entities.CompareEntities(mine->GetEntityTag(), theirs->GetEntityTag());
    if (result) return result;
  }
  const auto [mine, theirs] = std::ranges::mismatch(key_, that->key_);
  return mine == key_.end() ? 0 : *mine - *theirs;
}

std::vector<int> OwnedGeometry::GetOwnGeometry() const {
  std::vector<int> own;
  for (const Reference* const reference : {point_, proxy_}) {
    if (reference) own.push_back(reference->GetEntityTag());
  }
  return own;
}

void OwnedGeometry::ForgetObjects(const IsForgotten& isForgotten) { ForgetIn(isForgotten, owner_, point_, proxy_); }

// A copy from before a find has no interaction and only forgets the link.
void OwnedGeometry::RemoveReference(ReferenceBase* reference) {
  const bool isOwn = reference == point_ || reference == proxy_;
  SerializableObject::RemoveReference(reference);
  if (isOwn && GetInteraction()) BaseOf(GetInteraction())->GetBXUtils().EntityDelete(reference->GetEntityTag());
}

int OwnedGeometry::GetGeometryTag() const { return point_ ? point_->GetEntityTag() : 0; }

bool OwnedGeometry::GetIsDangling() const {
  return !point_ || point_->GetIsDangling() || !owner_ || owner_->GetIsDangling() ||
         (proxy_ && proxy_->GetIsDangling());
}

bool OwnedGeometry::HasCurve() const {
  return owner_ && point_ && !owner_->GetIsDangling() && !point_->GetIsDangling();
}

Reference* OwnedGeometry::GetOrMakeProxyReference() {
  if (proxy_ || !owner_) return proxy_;
  GeometryDefinition point;
  BaseOf(GetInteraction())->GetBXUtils().EntityGetGeometryDefinition(GetGeometryTag(), point);
  QOR::ResultType ignored{};
  Change([&] { proxy_ = MakePointReference(GetInteraction(), owner_, point.position, ignored); });
  return proxy_;
}

Reference* OwnedGeometry::MakePointReference(Interaction* interaction, Reference* owner, const Vec& position,
                                             QOR::ResultType& result) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  const int entity = owner->GetEntityTag();
  const QORBody body = BaseOf(interaction)->EntityGetParentBody(entity);
  const int point = kernel.GeometryCreate(EntityClass::Point, kernel.EntityGetPartition(entity), &body, &position);
  if (!point) {
    result = QOR::ResultTypeFailed;
    return nullptr;
  }
  Reference* const reference = Reference::Create(interaction, point, owner->GetInstance(), &result);
  if (!reference) kernel.EntityDelete(point);
  return reference;
}

bool OwnedGeometry::PlaceAt(const Vec& position) {
  BXUtils& kernel = BaseOf(GetInteraction())->GetBXUtils();
  GeometryDefinition point;
  if (kernel.EntityGetGeometryDefinition(GetGeometryTag(), point) != EntityClass::Point ||
      ArePositionsCoincident(point.position, position)) {
    return false;
  }
  const int way = kernel.TransfCreateTranslation(position - point.position);
  const bool isMoved = kernel.GeometryTransform(GetGeometryTag(), way);
  kernel.EntityDelete(way);
  return isMoved;
}

OwnedGeometry* OwnedGeometry::FindExisting(const Reference* owner, QOR::ObjectType type, const Key& key) {
  for (OwnedGeometry* const point : OwnedPointsOf(*owner)) {
    if (point->GetType() == type && point->key_ == key) return point;
  }
  return nullptr;
}

OwnedGeometry* OwnedGeometry::FindByPointEntity(Interaction* interaction, int entity, QOR::ObjectType type) {
  const Reference* const reference = BaseOf(interaction)->FindInReferenceMap(entity, nullptr);
  if (!reference) return nullptr;
  OwnedGeometry* found = nullptr;
  for (Object* const user : reference->GetUsingObjects()) {
    if (user->GetType() != type) continue;
    if (found) return nullptr;
    found = static_cast<OwnedGeometry*>(user);
  }
  return found && found->point_ == reference ? found : nullptr;
}

std::vector<OwnedGeometry*> OwnedPointsOf(const ReferenceBase& reference) {
  std::vector<OwnedGeometry*> points;
  for (Object* const user : reference.GetUsersBesideRelations()) {
    auto* const point = ObjectCast<OwnedGeometry>(user);
    if (point && point->HasCurve()) points.push_back(point);
  }
  return points;
}

bool OwnedGeometry::DoIOReferences(SnapshotXMLIO& io) {
  if (!SerializableObject::DoIO(io)) return false;
  const struct {
    const char* name;
    Reference*& reference;
    bool isNeeded;
  } links[] = {{"ownerRef", owner_, true}, {"pointRef", point_, true}, {"proxyRef", proxy_, false}};
  for (const auto& [name, reference, isNeeded] : links) {
    if (!io.DoIOReferencePointer(GetInteraction(), name, reference)) return false;
    if (io.IsReading() && isNeeded && !reference) return false;
  }
  return true;
}

}  // namespace VOVERAD019
