/*
 * Keeps the list of objects that use a reference, and answers from it which relations, rules,
 * patterns and other users there are. users_ holds them in the order of adding;
 * usersBesideRelations_ repeats those that are not relations, so that questions about other
 * classes need not go through thousands of relations. The two lists have to change together,
 * whether by adding, removing, restoring or reading from XML. Destroy works in the other
 * direction: it asks the users to let go of the reference before the object itself ends.
 */
#include "interaction/base/ReferenceBase.h"

#include <algorithm>
#include <functional>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "features/patterns/Mirror.h"
#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "interaction/TagManager.h"
#include "interaction/base/ObjectCast.h"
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

// Null answers false, so a null user stands in users_ alone.
bool IsBesideRelations(const Object* user) { return user && user->GetType() != QOR::ObjectTypeRelation; }

// Where it stands first. A relation stands there once, and of thousands the newest or the oldest go first.
std::list<Object*>::iterator FindUser(std::list<Object*>& users, const Object* user) {
  // Such a user may stand in the list several times, and the search from both ends could meet a
  // later entry before the first.
  if (IsBesideRelations(user)) return std::ranges::find(users, user);
  auto first = users.begin(), last = users.end();
  // Each round looks at one entry from the front and one from the back: of A, B, C, D the last is
  // found at the second look. With three entries both ends meet on the middle one, and the test
  // before ++first keeps first from stepping past last, after which the loop would run beyond the
  // list.
  while (first != last) {
    if (*first == user) return first;
    if (*--last == user) return last;
    if (first != last) ++first;
  }
  return users.end();
}

template <class T, class Users>
std::vector<T*> Select(const Users& users) {
  std::vector<T*> found;
  // Rules are passed over by their type, without a cast, unless T is Rule itself or a base of it
  // such as Object.
  for (Object* const user : users) {
    // A face may have a rule with each of thousands.
    if (!std::is_base_of_v<T, Rule> && user && user->GetType() == QOR::ObjectTypeRule) continue;
    if (T* const object = ObjectCast<T>(user)) found.push_back(object);
  }
  return found;
}

template <class T>
std::vector<T*> UsersOf(const ReferenceBase& reference) {
  // True for Relation and for its bases such as Object, which a relation can match; these need the
  // full list. No relation is lost to the other classes by taking the shorter one.
  if constexpr (std::is_base_of_v<T, Relation>) return Select<T>(reference.GetUsingObjects());
  return Select<T>(reference.GetUsersBesideRelations());
}

template <class T>
int Count(const ReferenceBase& reference) {
  return static_cast<int>(UsersOf<T>(reference).size());
}

// The only user of a class, when it has the reference in a role of its own.
template <class T>
bool IsInRoleOfOnly(const ReferenceBase& reference, T** owner, Reference* (T::*getReference)() const) {
  // Cleared first, so that the owner is null whenever the answer is false.
  if (owner) *owner = nullptr;
  T* only = nullptr;
  for (Object* const user : reference.GetUsersBesideRelations()) {  // asked too often to list them
    T* const found = ObjectCast<T>(user);
    // A second match ends the search with false, even if one of the two has the reference in the
    // role. One object listed twice counts as two.
    if (found && only) return false;
    if (found) only = found;
  }
  if (!only || (only->*getReference)() != &reference) return false;
  if (owner) *owner = only;
  return true;
}

// With the references to their places.
template <class Point>
std::vector<Point*> PointsOf(const ReferenceBase& reference, std::vector<Reference*>* pointReferences) {
  const std::vector<Point*> points = OwnedPointsOf<Point>(reference);
  if (pointReferences) {
    // Earlier content is dropped, so that entry i is the reference of point i in the result.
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

// Serves copying and restoring alike, so a new field has to be added here or neither carries it.
// The users themselves are not copied, only the pointers to them.
void ReferenceBase::TakeFieldsOf(const ReferenceBase& other) {
  instance_ = other.instance_;
  users_ = other.users_;
  usersBesideRelations_ = other.usersBesideRelations_;
  foundDataMember_ = other.foundDataMember_;
  usingFeatures_ = other.usingFeatures_;
}

void ReferenceBase::ReassignFrom(const RollableEntity& copy) {
  // The users and the record are the object's own links. They are set aside and put back, so
  // whatever the base call takes from the copy cannot replace them. The instance and the using
  // features are not kept this way.
  const std::list<Object*> users = users_;
  const std::vector<Object*> besideRelations = usersBesideRelations_;
  FoundDataMember* const record = foundDataMember_;  // it ends by itself
  SerializableObject::ReassignFrom(copy);
  users_ = users;
  usersBesideRelations_ = besideRelations;
  foundDataMember_ = record;
}

void ReferenceBase::ChangeAlike(const ReferenceBase& before, const ReferenceBase& now) {
  // The object's own lists are set aside because RestoreStateFrom overwrites them with those of
  // now. FollowChange then works on the saved lists, given the state before and after, and the
  // results replace the restored ones. The other fields simply take the values of now.
  std::list<Object*> users = users_;
  std::vector<Object*> besideRelations = usersBesideRelations_;
  RestoreStateFrom(now);
  FollowChange(users, before.users_, now.users_);
  FollowChange(besideRelations, before.usersBesideRelations_, now.usersBesideRelations_);
  users_ = std::move(users);
  usersBesideRelations_ = std::move(besideRelations);
}

void ReferenceBase::Destroy() {
  // Users take themselves out of the list, and may take others along, this reference too.
  const TagManager* const tags = GetInteraction() ? BaseOf(GetInteraction())->GetTagManager() : nullptr;
  // Kept in a local, as is the tag manager, because the object may be gone after a user's
  // RemoveReference and could not be asked any more.
  const int tag = GetTag();
  // The loop runs over a copy, since erasing from users_ during the loop would invalidate its
  // iterator.
  const std::list<Object*> users = users_;
  for (Object* const user : users) {
    // A user in the copy may have left the list, or ended, because of an earlier one. Only a user
    // that is still listed may be called.
    if (!user || std::ranges::find(users_, user) == users_.end()) continue;
    if (GetInteraction()) BaseOf(GetInteraction())->GetNonPersistentObjectManager().RemoveReference(this, user);
    user->RemoveReference(this);
    // When the tag no longer leads to this object, the object has ended and no member may be
    // touched, hence the return without the steps below. The test uses only locals and the
    // address.
    if (tags && tag && tags->FindTaggedEntityFromTag(tag) != this) return;
  }
  // The instance and the record are told while the members can still be read; the base call, which
  // ends the object, comes last.
  if (instance_) instance_->RemoveReference(this);
  if (foundDataMember_) foundDataMember_->ClearQORObject();
  SerializableObject::Destroy();
}

int ReferenceBase::Compare(const TaggedEntity*, CompareMode) { return 0; }

void ReferenceBase::SetFoundDataMember(FoundDataMember* member) {
  // Setting the same record again reports no change. Otherwise the report comes before the
  // assignment, while the old value still stands, and the methods below keep that order too.
  if (member == foundDataMember_) return;
  NotifyModified();
  foundDataMember_ = member;
}

void ReferenceBase::SetUsingFeatures(const std::vector<int>& identifiers) {
  NotifyModified();
  usingFeatures_.Edit() = identifiers;
}

// Does not look for duplicates: an object added twice stands twice, counts twice and has to be
// removed twice.
void ReferenceBase::AddUsingObject(Object* object) {
  NotifyModified();
  users_.push_back(object);
  if (IsBesideRelations(object)) usersBesideRelations_.push_back(object);
}

void ReferenceBase::RemoveUsingObject(Object* object) {
  // The object must still be alive, as the search asks for its type.
  const auto found = FindUser(users_, object);
  if (found == users_.end()) return;
  NotifyModified();
  users_.erase(found);
  // One call takes out one entry, the first in each list, so both keep the same order: with P a
  // pattern and R a relation, P, R, P becomes R, P and the shorter list goes from P, P to P. A
  // relation is not in the shorter list, hence the test before erasing.
  const auto other = std::ranges::find(usersBesideRelations_, object);
  if (other != usersBesideRelations_.end()) usersBesideRelations_.erase(other);
}

// The counts build the whole list and take its size, so a caller that needs both should ask for
// the list alone.
int ReferenceBase::GetObjectCount() const { return Count<Object>(*this); }
std::vector<Object*> ReferenceBase::GetObjects() const { return UsersOf<Object>(*this); }
int ReferenceBase::GetRelationCount() const { return Count<Relation>(*this); }
std::vector<Relation*> ReferenceBase::GetRelations() const { return UsersOf<Relation>(*this); }
int ReferenceBase::GetRuleCount() const { return Count<Rule>(*this); }
std::vector<Rule*> ReferenceBase::GetRules() const { return UsersOf<Rule>(*this); }
int ReferenceBase::GetPatternCount() const { return Count<Pattern>(*this); }
std::vector<Pattern*> ReferenceBase::GetUnfilteredFacePatterns() const { return UsersOf<Pattern>(*this); }
std::vector<EquivalenceClass*> ReferenceBase::GetEquivalenceClasses() const { return UsersOf<EquivalenceClass>(*this); }
std::vector<VirtualVertex*> ReferenceBase::GetVirtualVertices() const { return UsersOf<VirtualVertex>(*this); }
std::vector<BendConstruction*> ReferenceBase::GetBendConstructions() const { return UsersOf<BendConstruction>(*this); }
std::vector<CoordinateSystem*> ReferenceBase::GetCoordinateSystems() const { return UsersOf<CoordinateSystem>(*this); }
int ReferenceBase::GetCoplaxisPlaneCount() const { return Count<CoplaxisPlane>(*this); }
std::vector<CoplaxisPlane*> ReferenceBase::GetCoplaxisPlanes() const { return UsersOf<CoplaxisPlane>(*this); }
std::vector<PlateConstruction*> ReferenceBase::GetPlateConstructions() const {
  return UsersOf<PlateConstruction>(*this);
}
std::vector<Section*> ReferenceBase::GetSections() const { return UsersOf<Section>(*this); }

std::vector<ControlPoint*> ReferenceBase::GetControlPoints(std::vector<Reference*>* pointReferences) const {
  return PointsOf<ControlPoint>(*this, pointReferences);
}

std::vector<InterpolationPoint*> ReferenceBase::GetInterpolationPoints(std::vector<Reference*>* pointReferences) const {
  return PointsOf<InterpolationPoint>(*this, pointReferences);
}

EquivalenceClass* ReferenceBase::GetEquivalenceClass(int index) const {
  const std::vector<EquivalenceClass*> classes = GetEquivalenceClasses();
  // An index below 0 or past the end gives null. The index follows the order of the user list.
  return index >= 0 && index < static_cast<int>(classes.size()) ? classes[index] : nullptr;
}

std::vector<Relation*> ReferenceBase::GetRelationsOfType(QOR::RelationType type, bool excludeRelaxed) const {
  std::vector<Relation*> relations = CollectRelationsOfType(type);
  // A relation drops out when it is relaxed as a whole or when only this reference's membership in
  // it is. With no relation of the type the interaction is not needed.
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
    auto* const relation = ObjectCast<Relation>(user);
    // The type is tested in the same pass, which spares a list of all relations.
    if (relation && relation->GetRelationType() == type) relations.push_back(relation);
  }
  return relations;
}

std::vector<Pattern*> ReferenceBase::GetFilteredFacePatterns() const {
  std::vector<Pattern*> patterns;
  for (Pattern* const pattern : GetUnfilteredFacePatterns()) {
    int member = -1;
    // A pattern is left out only if all of this holds: it has faces to ignore, the entity is found
    // in it, a member index came back, and that member is a boundary blend. The index starts at
    // -1, so a pattern stays in when the search sets none. It is read only after the search, so
    // the order of the conditions matters.
    const bool isIgnored = pattern->HasPatternFacesToIgnore() &&
                           pattern->FindOccurrenceFromTag(GetEntityTag(), &member, true) >= 0 && member >= 0 &&
                           pattern->GetPatternFaceType(member) == PatternFaceType::BoundaryBlend;
    if (!isIgnored) patterns.push_back(pattern);
  }
  return patterns;
}

std::vector<Mirror*> ReferenceBase::GetPersistentMirrors() const {
  std::vector<Mirror*> mirrors = UsersOf<Mirror>(*this);
  // Removes the mirrors that are not persistent; the method below removes those that are, so each
  // mirror is in exactly one of the two results.
  std::erase_if(mirrors, std::not_fn(&Mirror::IsPersistent));
  return mirrors;
}

std::vector<Mirror*> ReferenceBase::GetNonPersistentMirrors() const {
  std::vector<Mirror*> mirrors = UsersOf<Mirror>(*this);
  std::erase_if(mirrors, std::mem_fn(&Mirror::IsPersistent));
  return mirrors;
}

// A reference that heads one class and also belongs to another answers false, and the class handed
// back is null.
bool ReferenceBase::IsEquivalenceClassHeadReference(EquivalenceClass** equivalenceClass) const {
  return IsInRoleOfOnly(*this, equivalenceClass, &EquivalenceClass::GetHeadReference);
}

bool ReferenceBase::IsCoplaxisPlaneReference(CoplaxisPlane** plane) const {
  return IsInRoleOfOnly(*this, plane, &CoplaxisPlane::GetPlaneReference);
}

bool ReferenceBase::IsThirdInRelationOfType(QOR::RelationType type) const {
  const std::vector<Relation*> relations = CollectRelationsOfType(type);
  return std::ranges::any_of(relations, [this](const Relation* relation) {
    // Places count from 0: of the references a, b, c only c answers true. The size is tested first
    // because a relation may have only two.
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
  // Only the first such relation in the list is looked at, even if the reference has others.
  const auto mirror = std::ranges::find_if(
      relations, [](const Relation* relation) { return relation->IsRigidRelationForGeometricMirror(); });
  if (mirror == relations.end()) return false;
  const std::vector<ReferenceBase*>& members = (*mirror)->GetReferences();
  const auto position = std::ranges::find(members, this) - members.begin();
  // Places 0 and 1 are accepted and handed back as the index; a reference at place 2 or later
  // answers false.
  if (position > 1) return false;
  // Both results are optional and are written only when the answer is true; otherwise the caller's
  // values stay.
  if (relation) *relation = *mirror;
  if (index) *index = static_cast<int>(position);
  return true;
}

bool ReferenceBase::IsVirtualVertexPointReference(std::vector<VirtualVertex*>& vertices) const {
  // The vertices are handed back even when the answer is false. Only the first of them is asked
  // for its point.
  vertices = GetVirtualVertices();
  return !vertices.empty() && vertices.front()->GetPointReference() == this;
}

bool ReferenceBase::IsGeometrySupported() const { return BXUtils().GeometryIsSupported(GetEntityTag(), true); }

bool ReferenceBase::IsEntityInBody(const QORBody& body) const {
  // A reference in an instance answers false even if its entity lies in the body. The entity's
  // validity is tested before its body is asked for.
  return !instance_ && BXUtils().EntityIsValid(GetEntityTag()) && QORBody::QORBodyOfEntity(GetEntityTag()) == body;
}

void ReferenceBase::CheckInstanceValidity(std::vector<TaggedEntity*>& invalid,
                                          std::vector<QOR::InvalidityType>& types) {
  if (!instance_) return;
  const bool isKnown = GetInteraction() && BaseOf(GetInteraction())->CheckIsValidObject(instance_);
  // The type is read only once the interaction knows the instance, since the pointer may be stale.
  if (isKnown && instance_->GetType() == QOR::ObjectTypeInstance) return;
  // Both lists grow together, so that entry i of one explains entry i of the other.
  invalid.push_back(this);
  types.push_back(QOR::InvalidityTypeUsedObject);
}

void ReferenceBase::CheckUsingObjectValidity(std::vector<TaggedEntity*>& invalid,
                                             std::vector<QOR::InvalidityType>& types) {
  for (const Object* const user : users_) {
    // A null user counts as invalid, and so does each user when there is no interaction. The
    // reference is listed once for each of them, possibly several times.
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
  // When reading, the list gets one null place for each child element, so the same loop serves
  // both directions: three children make three passes that each fill one place.
  if (io.IsReading()) users.assign(io.GetChildElementCount("Object"), nullptr);
  for (Object*& user : users) {
    const SnapshotXMLElementScope child(io, "Object");
    int id = user ? user->GetId() : 0;
    QOR::ObjectType type = user ? user->GetType() : QOR::ObjectTypeUnknown;
    // A failure here leaves both lists as they were, because they are replaced only after the
    // loop.
    if (!child || !io.DoIO("objId", id) || !io.DoIOEnum("objType", type)) return false;
    if (io.IsReading()) user = io.Find<Object>(interaction, id);
  }
  if (!io.IsReading()) return true;
  // An id for which no object was found is dropped without failing the read, and it is not tried
  // again later.
  std::erase(users, nullptr);
  users_.assign(users.begin(), users.end());
  usersBesideRelations_.clear();
  // The shorter list is not stored but made anew from the objects found, by their own type and not
  // by the one in the file.
  std::ranges::copy_if(users, std::back_inserter(usersBesideRelations_), IsBesideRelations);
  return true;
}

}  // namespace VOVERAD019
