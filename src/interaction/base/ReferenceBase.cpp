#include "interaction/base/ReferenceBase.h"

#include <algorithm>
#include <functional>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/geometry/ControlPoint.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "interaction/geometry/InterpolationPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "relations/CoplaxisPlane.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataManager.h"
#include "relations/FoundDataMember.h"
#include "relations/Relation.h"
#include "relations/Rule.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/Section.h"

namespace VOVERAD019 {
namespace {

// A reference may have thousands of relations, and few other users: those are told from them at once.
template <class T>
T* As(Object* user) {
  if (!std::is_base_of_v<T, Relation> && user->GetType() == QOR::ObjectTypeRelation) return nullptr;
  return dynamic_cast<T*>(user);
}

template <class T>
std::vector<T*> UsersOf(const std::list<Object*>& users) {
  std::vector<T*> found;
  for (Object* const user : users) {
    if (T* const object = As<T>(user)) found.push_back(object);
  }
  return found;
}

template <class T>
int Count(const std::list<Object*>& users) {
  return static_cast<int>(std::ranges::count_if(users, As<T>));
}

// The only user of a class, when it has the reference in a role of its own.
template <class T>
bool IsInRoleOfOnly(const std::list<Object*>& users, T** owner, Reference* (T::*getReference)() const,
                    const ReferenceBase* reference) {
  if (owner) *owner = nullptr;
  const std::vector<T*> found = UsersOf<T>(users);
  if (found.size() != 1 || (found.front()->*getReference)() != reference) return false;
  if (owner) *owner = found.front();
  return true;
}

// Points that belong to a curve, and the references to their places.
template <class Point>
std::vector<Point*> PointsOf(const std::list<Object*>& users, std::vector<Reference*>* pointReferences) {
  const std::vector<Point*> points = UsersOf<Point>(users);
  if (pointReferences) {
    pointReferences->clear();
    for (const Point* const point : points) pointReferences->push_back(point->GetPointReference());
  }
  return points;
}

}  // namespace

ReferenceBase::ReferenceBase(Interaction* interaction, QOR::ObjectType type, Instance* instance)
    : SerializableObject(interaction, type), instance_(instance) {}

ReferenceBase::~ReferenceBase() = default;

void ReferenceBase::CopyStateTo(RollableEntity& target) const {
  SerializableObject::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<ReferenceBase*>(&target)) copy->TakeFieldsOf(*this);
}

void ReferenceBase::RestoreStateFrom(const RollableEntity& source) {
  SerializableObject::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const ReferenceBase*>(&source)) TakeFieldsOf(*copy);
}

void ReferenceBase::TakeFieldsOf(const ReferenceBase& other) {
  instance_ = other.instance_;
  users_ = other.users_;
  foundDataMember_ = other.foundDataMember_;
  usingFeatures_ = other.usingFeatures_;
}

void ReferenceBase::ReassignFrom(const RollableEntity& copy) {
  const std::list<Object*> now = users_;
  FoundDataMember* const record = foundDataMember_;  // it ends by itself
  SerializableObject::ReassignFrom(copy);
  foundDataMember_ = record;
  const auto stays = [&found = BaseOf(GetInteraction())->GetNonPersistentObjectManager()](Object* user) {
    return !found.GetPreFindObject(user);
  };
  std::erase_if(users_, stays);
  std::ranges::copy_if(now, std::back_inserter(users_), stays);
}

void ReferenceBase::Destroy() {
  // Users take themselves out of the list, and may take others along, this reference too.
  const TagManager* const tags = GetInteraction() ? BaseOf(GetInteraction())->GetTagManager() : nullptr;
  const int tag = GetTag();
  const std::list<Object*> users = users_;
  for (Object* const user : users) {
    if (!user || std::ranges::find(users_, user) == users_.end()) continue;
    if (GetInteraction()) BaseOf(GetInteraction())->GetNonPersistentObjectManager().RemoveReference(this, user);
    user->RemoveReference(this);
    if (tags && tag && tags->FindTaggedEntityFromTag(tag) != this) return;
  }
  if (instance_) instance_->RemoveReference(this);
  if (foundDataMember_) foundDataMember_->ClearQORObject();
  SerializableObject::Destroy();
}

int ReferenceBase::Compare(const TaggedEntity*, CompareMode) { return 0; }

void ReferenceBase::SetFoundDataMember(FoundDataMember* member) {
  if (member == foundDataMember_) return;
  NotifyModified();
  foundDataMember_ = member;
}

void ReferenceBase::SetUsingFeatures(const std::vector<int>& identifiers) {
  NotifyModified();
  usingFeatures_ = identifiers;
}

void ReferenceBase::AddUsingObject(Object* object) {
  NotifyModified();
  users_.push_back(object);
}

void ReferenceBase::RemoveUsingObject(Object* object) {
  const auto found = std::ranges::find(users_, object);
  if (found == users_.end()) return;
  NotifyModified();
  users_.erase(found);
}

int ReferenceBase::GetObjectCount() const { return Count<Object>(users_); }
std::vector<Object*> ReferenceBase::GetObjects() const { return UsersOf<Object>(users_); }
int ReferenceBase::GetRelationCount() const { return Count<Relation>(users_); }
std::vector<Relation*> ReferenceBase::GetRelations() const { return UsersOf<Relation>(users_); }
int ReferenceBase::GetRuleCount() const { return Count<Rule>(users_); }
std::vector<Rule*> ReferenceBase::GetRules() const { return UsersOf<Rule>(users_); }
int ReferenceBase::GetPatternCount() const { return Count<Pattern>(users_); }
std::vector<Pattern*> ReferenceBase::GetUnfilteredFacePatterns() const { return UsersOf<Pattern>(users_); }
std::vector<EquivalenceClass*> ReferenceBase::GetEquivalenceClasses() const {
  return UsersOf<EquivalenceClass>(users_);
}
std::vector<VirtualVertex*> ReferenceBase::GetVirtualVertices() const { return UsersOf<VirtualVertex>(users_); }
std::vector<BendConstruction*> ReferenceBase::GetBendConstructions() const { return UsersOf<BendConstruction>(users_); }
std::vector<CoordinateSystem*> ReferenceBase::GetCoordinateSystems() const { return UsersOf<CoordinateSystem>(users_); }
int ReferenceBase::GetCoplaxisPlaneCount() const { return Count<CoplaxisPlane>(users_); }
std::vector<CoplaxisPlane*> ReferenceBase::GetCoplaxisPlanes() const { return UsersOf<CoplaxisPlane>(users_); }
std::vector<PlateConstruction*> ReferenceBase::GetPlateConstructions() const {
  return UsersOf<PlateConstruction>(users_);
}
std::vector<Section*> ReferenceBase::GetSections() const { return UsersOf<Section>(users_); }

std::vector<ControlPoint*> ReferenceBase::GetControlPoints(std::vector<Reference*>* pointReferences) const {
  return PointsOf<ControlPoint>(users_, pointReferences);
}

std::vector<InterpolationPoint*> ReferenceBase::GetInterpolationPoints(std::vector<Reference*>* pointReferences) const {
  return PointsOf<InterpolationPoint>(users_, pointReferences);
}

EquivalenceClass* ReferenceBase::GetEquivalenceClass(int index) const {
  const std::vector<EquivalenceClass*> classes = GetEquivalenceClasses();
  return index >= 0 && index < static_cast<int>(classes.size()) ? classes[index] : nullptr;
}

std::vector<Relation*> ReferenceBase::GetRelationsOfType(QOR::RelationType type, bool excludeRelaxed) const {
  std::vector<Relation*> relations = CollectRelationsOfType(type);
  if (excludeRelaxed && !relations.empty()) {
    const FoundDataManager& found = BaseOf(GetInteraction())->GetFoundDataManager();
    std::erase_if(relations, [&](const Relation* relation) {
      return found.IsRelaxed(relation) || found.IsMembershipRelaxed(this, relation);
    });
  }
  return relations;
}

std::vector<Relation*> ReferenceBase::CollectRelationsOfType(QOR::RelationType type) const {
  std::vector<Relation*> relations;
  for (Object* const user : users_) {
    auto* const relation = dynamic_cast<Relation*>(user);
    if (relation && relation->GetRelationType() == type) relations.push_back(relation);
  }
  return relations;
}

std::vector<Pattern*> ReferenceBase::GetFilteredFacePatterns() const {
  std::vector<Pattern*> patterns;
  for (Pattern* const pattern : GetUnfilteredFacePatterns()) {
    int member = -1;
    const bool isIgnored = pattern->HasPatternFacesToIgnore() &&
                           pattern->FindOccurrenceFromTag(GetEntityTag(), &member, true) >= 0 && member >= 0 &&
                           pattern->GetPatternFaceType(member) == PatternFaceType::BoundaryBlend;
    if (!isIgnored) patterns.push_back(pattern);
  }
  return patterns;
}

std::vector<Mirror*> ReferenceBase::GetPersistentMirrors() const {
  std::vector<Mirror*> mirrors = UsersOf<Mirror>(users_);
  std::erase_if(mirrors, std::not_fn(&Mirror::IsPersistent));
  return mirrors;
}

std::vector<Mirror*> ReferenceBase::GetNonPersistentMirrors() const {
  std::vector<Mirror*> mirrors = UsersOf<Mirror>(users_);
  std::erase_if(mirrors, std::mem_fn(&Mirror::IsPersistent));
  return mirrors;
}

bool ReferenceBase::IsEquivalenceClassHeadReference(EquivalenceClass** equivalenceClass) const {
  return IsInRoleOfOnly(users_, equivalenceClass, &EquivalenceClass::GetHeadReference, this);
}

bool ReferenceBase::IsCoplaxisPlaneReference(CoplaxisPlane** plane) const {
  return IsInRoleOfOnly(users_, plane, &CoplaxisPlane::GetPlaneReference, this);
}

bool ReferenceBase::IsThirdInRelationOfType(QOR::RelationType type) const {
  const std::vector<Relation*> relations = CollectRelationsOfType(type);
  return std::ranges::any_of(relations, [this](const Relation* relation) {
    return relation->GetReferences().size() > 2 && relation->GetReferences()[2] == this;
  });
}

bool ReferenceBase::IsPlanarAnglePlaneReference() const {
  return IsThirdInRelationOfType(QOR::RelationTypePlanarAngle);
}

bool ReferenceBase::IsSymmetryPlaneReference() const { return IsThirdInRelationOfType(QOR::RelationTypeSymmetric); }

bool ReferenceBase::IsGeometricMirrorLineReference(Relation** relation, int* index) const {
  if (BXUtils().EntityGetClass(GetEntityTag()) != EntityClass::Line) return false;
  const std::vector<Relation*> relations = GetRelations();
  const auto mirror = std::ranges::find_if(
      relations, [](const Relation* relation) { return relation->IsRigidRelationForGeometricMirror(); });
  if (mirror == relations.end()) return false;
  const std::vector<ReferenceBase*>& members = (*mirror)->GetReferences();
  const auto position = std::ranges::find(members, this) - members.begin();
  if (position > 1) return false;
  if (relation) *relation = *mirror;
  if (index) *index = static_cast<int>(position);
  return true;
}

bool ReferenceBase::IsVirtualVertexPointReference(std::vector<VirtualVertex*>& vertices) const {
  vertices = GetVirtualVertices();
  return !vertices.empty() && vertices.front()->GetPointReference() == this;
}

bool ReferenceBase::IsGeometrySupported() const { return BXUtils().GeometryIsSupported(GetEntityTag(), true); }

bool ReferenceBase::IsEntityInBody(const QORBody& body) const {
  return !instance_ && BXUtils().EntityIsValid(GetEntityTag()) && QORBody::QORBodyOfEntity(GetEntityTag()) == body;
}

void ReferenceBase::CheckInstanceValidity(std::vector<TaggedEntity*>& invalid,
                                          std::vector<QOR::InvalidityType>& types) {
  if (!instance_) return;
  const bool isKnown = GetInteraction() && BaseOf(GetInteraction())->CheckIsValidObject(instance_);
  if (isKnown && instance_->GetType() == QOR::ObjectTypeInstance) return;
  invalid.push_back(this);
  types.push_back(QOR::InvalidityTypeUsedObject);
}

void ReferenceBase::CheckUsingObjectValidity(std::vector<TaggedEntity*>& invalid,
                                             std::vector<QOR::InvalidityType>& types) {
  for (const Object* const user : users_) {
    if (user && GetInteraction() && BaseOf(GetInteraction())->CheckIsValidObject(user)) continue;
    invalid.push_back(this);
    types.push_back(QOR::InvalidityTypeUsedObject);
  }
}

// Each user stands with its type, which readers of the file may want and we don't.
bool ReferenceBase::DoIOUsingObjects(Interaction* interaction, SnapshotXMLIO& io) {
  const SnapshotXMLElementScope element(io, "UsingObjects");
  if (!element) return false;
  std::vector<Object*> users(users_.begin(), users_.end());
  if (io.IsReading()) users.assign(io.GetChildElementCount("Object"), nullptr);
  for (Object*& user : users) {
    const SnapshotXMLElementScope child(io, "Object");
    int id = user ? user->GetId() : 0;
    QOR::ObjectType type = user ? user->GetType() : QOR::ObjectTypeUnknown;
    if (!child || !io.DoIO("objId", id) || !io.DoIOEnum("objType", type)) return false;
    if (io.IsReading()) user = io.Find<Object>(interaction, id);
  }
  if (!io.IsReading()) return true;
  std::erase(users, nullptr);
  users_.assign(users.begin(), users.end());
  return true;
}

}  // namespace VOVERAD019
