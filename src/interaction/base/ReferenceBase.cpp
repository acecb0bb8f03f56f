#include "interaction/base/ReferenceBase.h"

#include <algorithm>
#include <functional>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/Mirror.h"
#include "features/Pattern.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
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

template <class T>
void Collect(const std::list<Object*>& users, std::vector<T*>& found) {
  for (Object* const user : users) {
    if (auto* const object = dynamic_cast<T*>(user)) found.push_back(object);
  }
}

template <class T>
int Count(const std::list<Object*>& users) {
  return static_cast<int>(std::ranges::count_if(users, [](Object* user) { return dynamic_cast<T*>(user); }));
}

// The only user of a class, when it has the reference in a role of its own.
template <class T>
bool IsInRoleOfOnly(const std::list<Object*>& users, T** owner, Reference* (T::*getReference)() const,
                    const ReferenceBase* reference) {
  if (owner) *owner = nullptr;
  std::vector<T*> found;
  Collect(users, found);
  if (found.size() != 1 || (found.front()->*getReference)() != reference) return false;
  if (owner) *owner = found.front();
  return true;
}

// Points that belong to a curve; then the references to the places of all in the list, also of those it held before.
template <class Point>
void CollectPoints(const std::list<Object*>& users, std::vector<Point*>& points,
                   std::vector<Reference*>* pointReferences) {
  Collect(users, points);
  if (!pointReferences) return;
  for (const Point* const point : points) pointReferences->push_back(point->GetPointReference());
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
  SerializableObject::ReassignFrom(copy);
  const auto stays = [&found = GetInteraction()->GetNonPersistentObjectManager()](Object* user) {
    return !found.GetPreFindObject(user);
  };
  std::erase_if(users_, stays);
  std::ranges::copy_if(now, std::back_inserter(users_), stays);
}

void ReferenceBase::Destroy() {
  // Users take themselves out of the list, and may take others along.
  const std::list<Object*> users = users_;
  for (Object* const user : users) {
    if (!user || std::ranges::find(users_, user) == users_.end()) continue;
    if (GetInteraction()) GetInteraction()->GetNonPersistentObjectManager().RemoveReference(this, user);
    user->RemoveReference(this);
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
void ReferenceBase::GetObjects(std::vector<Object*>& objects) const { Collect(users_, objects); }
int ReferenceBase::GetRelationCount() const { return Count<Relation>(users_); }
void ReferenceBase::GetRelations(std::vector<Relation*>& relations) const { Collect(users_, relations); }
int ReferenceBase::GetRuleCount() const { return Count<Rule>(users_); }
void ReferenceBase::GetRules(std::vector<Rule*>& rules) const { Collect(users_, rules); }
int ReferenceBase::GetPatternCount() const { return Count<Pattern>(users_); }
void ReferenceBase::GetUnfilteredFacePatterns(std::vector<Pattern*>& patterns) const { Collect(users_, patterns); }
void ReferenceBase::GetEquivalenceClasses(std::vector<EquivalenceClass*>& classes) const { Collect(users_, classes); }
void ReferenceBase::GetVirtualVertices(std::vector<VirtualVertex*>& vertices) const { Collect(users_, vertices); }
int ReferenceBase::GetBendConstructionCount() const { return Count<BendConstruction>(users_); }
void ReferenceBase::GetBendConstructions(std::vector<BendConstruction*>& bends) const { Collect(users_, bends); }
void ReferenceBase::GetCoordinateSystems(std::vector<CoordinateSystem*>& systems) const { Collect(users_, systems); }
int ReferenceBase::GetCoplaxisPlaneCount() const { return Count<CoplaxisPlane>(users_); }
void ReferenceBase::GetCoplaxisPlanes(std::vector<CoplaxisPlane*>& planes) const { Collect(users_, planes); }
void ReferenceBase::GetPlateConstructions(std::vector<PlateConstruction*>& plates) const { Collect(users_, plates); }
void ReferenceBase::GetSections(std::vector<Section*>& sections) const { Collect(users_, sections); }

void ReferenceBase::GetControlPoints(std::vector<ControlPoint*>& points,
                                     std::vector<Reference*>* pointReferences) const {
  CollectPoints(users_, points, pointReferences);
}

void ReferenceBase::GetInterpolationPoints(std::vector<InterpolationPoint*>& points,
                                           std::vector<Reference*>* pointReferences) const {
  CollectPoints(users_, points, pointReferences);
}

EquivalenceClass* ReferenceBase::GetEquivalenceClass(int index) const {
  std::vector<EquivalenceClass*> classes;
  GetEquivalenceClasses(classes);
  return index >= 0 && index < static_cast<int>(classes.size()) ? classes[index] : nullptr;
}

int ReferenceBase::GetRelationsOfType(QOR::RelationType type, std::vector<Relation*>& relations,
                                      bool excludeRelaxed) const {
  relations.clear();
  CollectRelationsOfType(type, relations);
  if (excludeRelaxed && !relations.empty()) {
    const FoundDataManager& found = GetInteraction()->GetFoundDataManager();
    std::erase_if(relations, [&](const Relation* relation) {
      return found.IsRelaxed(relation) || found.IsMembershipRelaxed(this, relation);
    });
  }
  return static_cast<int>(relations.size());
}

int ReferenceBase::CollectRelationsOfType(QOR::RelationType type, std::vector<Relation*>& relations) const {
  const std::size_t before = relations.size();
  for (Object* const user : users_) {
    auto* const relation = dynamic_cast<Relation*>(user);
    if (relation && relation->GetRelationType() == type) relations.push_back(relation);
  }
  return static_cast<int>(relations.size() - before);
}

void ReferenceBase::GetFilteredFacePatterns(std::vector<Pattern*>& patterns) const {
  std::vector<Pattern*> users;
  GetUnfilteredFacePatterns(users);
  for (Pattern* const pattern : users) {
    int member = -1;
    const bool isIgnored = pattern->HasPatternFacesToIgnore() &&
                           pattern->FindOccurrenceFromTag(GetEntityTag(), &member, true) >= 0 && member >= 0 &&
                           pattern->GetPatternFaceType(member) == PatternFaceType::BoundaryBlend;
    if (!isIgnored) patterns.push_back(pattern);
  }
}

void ReferenceBase::GetPersistentMirrors(std::vector<Mirror*>& mirrors) const {
  std::vector<Mirror*> users;
  Collect(users_, users);
  std::ranges::copy_if(users, std::back_inserter(mirrors), &Mirror::IsPersistent);
}

void ReferenceBase::GetNonPersistentMirrors(std::vector<Mirror*>& mirrors) const {
  std::vector<Mirror*> users;
  Collect(users_, users);
  std::ranges::copy_if(users, std::back_inserter(mirrors), std::not_fn(&Mirror::IsPersistent));
}

bool ReferenceBase::IsEquivalenceClassHeadReference(EquivalenceClass** equivalenceClass) const {
  return IsInRoleOfOnly(users_, equivalenceClass, &EquivalenceClass::GetHeadReference, this);
}

bool ReferenceBase::IsCoplaxisPlaneReference(CoplaxisPlane** plane) const {
  return IsInRoleOfOnly(users_, plane, &CoplaxisPlane::GetPlaneReference, this);
}

bool ReferenceBase::IsThirdInRelationOfType(QOR::RelationType type) const {
  std::vector<Relation*> relations;
  CollectRelationsOfType(type, relations);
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
  std::vector<Relation*> relations;
  GetRelations(relations);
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
  GetVirtualVertices(vertices);
  return !vertices.empty() && vertices.front()->GetPointReference() == this;
}

bool ReferenceBase::IsGeometrySupported() const { return BXUtils().GeometryIsSupported(GetEntityTag(), true); }

bool ReferenceBase::IsEntityInBody(const QORBody& body) const {
  return !instance_ && BXUtils().EntityIsValid(GetEntityTag()) && QORBody::QORBodyOfEntity(GetEntityTag()) == body;
}

bool ReferenceBase::IsFreeGeometryRefDefPair(const RefDefPair& pair) {
  return !pair.instance && BXUtils().EntityIsValid(pair.entity) && !QORBody::QORBodyOfEntity(pair.entity).IsNotNull();
}

void ReferenceBase::CheckInstanceValidity(std::vector<TaggedEntity*>& invalid,
                                          std::vector<QOR::InvalidityType>& types) {
  if (!instance_) return;
  const bool isKnown = GetInteraction() && GetInteraction()->CheckIsValidObject(instance_);
  if (isKnown && instance_->GetType() == QOR::ObjectTypeInstance) return;
  invalid.push_back(this);
  types.push_back(QOR::InvalidityTypeUsedObject);
}

void ReferenceBase::CheckUsingObjectValidity(std::vector<TaggedEntity*>& invalid,
                                             std::vector<QOR::InvalidityType>& types) {
  for (const Object* const user : users_) {
    if (user && GetInteraction() && GetInteraction()->CheckIsValidObject(user)) continue;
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
    if (io.IsReading()) user = dynamic_cast<Object*>(interaction->GetTagManager()->FindTaggedEntityById(id));
  }
  if (io.IsReading()) users_.assign(users.begin(), users.end());
  return true;
}

}  // namespace VOVERAD019
