/*
 * Keeps one relationship found among members, which may be entities or other relationships, with
 * the extra data its type needs. Links between relationships run both ways: one registers with
 * those it uses, and they list it among their users, sorted by creation. The destructor takes it
 * out of the lists on both sides. Rejected ones hold their members but do not register with them.
 * Extra data sits in details_, made on first need, and pairs that satisfy the relationship are
 * stored as positions within the first two members.
 */
#include "relations/finder/FoundRelationship.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

using Type = FoundRelationship::Type;

unsigned NextCreationOrder() {
  static unsigned last = 0;
  return ++last;
}

// Of entities that stand there twice the last position.
std::map<RefDefPair, int, RefDefPairLessThan> GetPositions(const std::vector<RefDefPair>& pairs) {
  std::map<RefDefPair, int, RefDefPairLessThan> positions;
  for (const RefDefPair& pair : pairs) {
    const int position = static_cast<int>(&pair - pairs.data());
    // Assignment, not insertion, lets the later position win: [A, B, A] gives A the position 2 and
    // B 1.
    positions[pair] = position;
  }
  return positions;
}

// What of the first member's geometry a class of this type shares.
GeometrySubtype GetSharedSubtype(Type type) {
  switch (type) {
    case QOR::GeometricFindRelationshipTypeSamePlane:
      return GeometrySubtype::Plane;
    case QOR::GeometricFindRelationshipTypeSameAxis:
    case QOR::GeometricFindRelationshipTypeSameDirection:
      return GeometrySubtype::Axis;
    case QOR::GeometricFindRelationshipTypeSameCentre:
      return GeometrySubtype::Centre;
    default:
      return GeometrySubtype::Whole;
  }
}

bool IsPlaneLineOrPoint(const GeometryData& geometry) {
  return geometry.GetType() == QOR::GeometricFindGeometryTypePlane ||
         geometry.GetType() == QOR::GeometricFindGeometryTypeLine ||
         geometry.GetType() == QOR::GeometricFindGeometryTypePoint;
}

}  // namespace

// Creation order in place of addresses keeps the first key independent of where the relationships
// lie in memory. The entity is 0 on both sides, so only the instances can decide between uses by
// the same relationship.
bool FoundRelationship::UseLessThan::operator()(const Use& a, const Use& b) const {
  if (a.first != b.first) return a.first->GetCreationOrder() < b.first->GetCreationOrder();
  return RefDefPairLessThan()({0, a.second}, {0, b.second});
}

std::unique_ptr<FoundRelationship> FoundRelationship::Create(Type type, const Members& members,
                                                             const FoundRelationshipAuxInfo* info,
                                                             const GeometryData* geometry) {
  return std::unique_ptr<FoundRelationship>(new FoundRelationship(type, members, info, geometry, false));
}

std::unique_ptr<FoundRelationship> FoundRelationship::CreateRejected(Type type, const Members& members,
                                                                     const FoundRelationshipAuxInfo* info) {
  return std::unique_ptr<FoundRelationship>(new FoundRelationship(type, members, info, nullptr, true));
}

FoundRelationship::FoundRelationship(Type type, const Members& members, const FoundRelationshipAuxInfo* info,
                                     const GeometryData* geometry, bool isRejected)
    : type_(type), creationOrder_(NextCreationOrder()), isRejected_(isRejected), members_(members) {
  if (!isRejected_) {
    // Only effective members are registered, yet the destructor unregisters all of them; removing
    // a use that was never entered does nothing.
    for (const FoundRelationshipMember& member : members_)
      if (member.IsEffective()) RegisterWith(member);
  }
  // Needs members_ in place, because satisfying pairs are translated into positions in them.
  if (info) SetAuxiliaryInfo(*info);
  if (IsECRelationshipType(type_) && !members_.empty()) {
    auxiliaryGeometry_ = geometry ? *geometry : members_.front().GetGeometryData();
    // A geometry of another type is narrowed to the part that the class shares; a plane, line or
    // point is kept as it is.
    if (!IsPlaneLineOrPoint(auxiliaryGeometry_)) auxiliaryGeometry_.SetSubType(GetSharedSubtype(type_));
  }
}

FoundRelationship::~FoundRelationship() {
  if (isRejected_) return;
  for (const FoundRelationshipMember& member : members_) UnregisterFrom(member);
  for (FoundRelationship* const used : GetUsedRelationships()) used->RemoveUsingRelationship({this, nullptr});
  // LoseMember changes only the user's own lists and does not call back, so usingRelationships_
  // can be walked here without a copy.
  for (const auto& [user, instance] : usingRelationships_) user->LoseMember({this, instance});
}

// A use entered by AddUsedRelationship need not have a member, so finding none is no error. Only
// the first matching member goes, but every matching entry among the used relationships.
void FoundRelationship::LoseMember(const FoundRelationshipMember& member) {
  const auto lost = std::ranges::find(members_, member);
  if (lost != members_.end()) members_.erase(lost);
  if (details_) std::erase(details_->usedRelationships, member.GetMemberRelationship());
}

void FoundRelationship::RegisterWith(const FoundRelationshipMember& member) {
  if (FoundRelationship* const used = member.GetMemberRelationship())
    used->AddUsingRelationship({this, member.GetMemberInstance()});
}

void FoundRelationship::UnregisterFrom(const FoundRelationshipMember& member) {
  if (FoundRelationship* const used = member.GetMemberRelationship())
    used->RemoveUsingRelationship({this, member.GetMemberInstance()});
}

void FoundRelationship::AddUsingRelationship(const Use& use) {
  const auto place = std::ranges::lower_bound(usingRelationships_, use, UseLessThan());
  // The list stays sorted and without duplicates, so one removal is enough however often the use
  // was added.
  if (place == usingRelationships_.end() || *place != use) usingRelationships_.insert(place, use);
}

void FoundRelationship::RemoveUsingRelationship(const Use& use) {
  const auto place = std::ranges::lower_bound(usingRelationships_, use, UseLessThan());
  if (place != usingRelationships_.end() && *place == use) usingRelationships_.erase(place);
}

// What its type adds.

const FoundRelationship::Details& FoundRelationship::GetDetails() const {
  static const Details kNone;
  return details_ ? *details_ : kNone;
}

FoundRelationship::Details& FoundRelationship::EditDetails() {
  if (!details_) details_ = std::make_unique<Details>();
  return *details_;
}

void FoundRelationship::SetAuxiliaryInfo(const FoundRelationshipAuxInfo& info) {
  if (IsECRelationshipType(type_) && type_ != QOR::GeometricFindRelationshipTypeSameProjection) return;
  // The cases below and SetSatisfyingPairs dereference details_ directly, so it must exist before
  // the switch.
  EditDetails();
  switch (type_) {
    case QOR::GeometricFindRelationshipTypeCoplaxis:
      details_->auxiliaryRefDefPairs.assign(info.refDefPairSet.begin(), info.refDefPairSet.end());
      if (info.geometry) auxiliaryGeometry_ = *info.geometry;
      break;
    case QOR::GeometricFindRelationshipTypeSymmetric:
      details_->auxiliaryRefDefPairs.push_back(info.refDefPair);
      isSelfSymmetry_ = info.flag;
      if (isSelfSymmetry_) {
        // For a self-symmetry the index lists are taken over as they come and are not read as
        // pairs, which is why GetPairsThatSatisfyRelationship returns nothing for it.
        details_->satisfyingIndices = info.indexLists;
      } else {
        SetSatisfyingPairs(info);
      }
      break;
    case QOR::GeometricFindRelationshipTypeOffset:
      details_->value = info.value;
      SetSatisfyingPairs(info);
      break;
    case QOR::GeometricFindRelationshipTypeTangent:
    case QOR::GeometricFindRelationshipTypeTangentAtEdge:
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
    case QOR::GeometricFindRelationshipTypeLiesOnCurve:
      SetSatisfyingPairs(info);
      break;
    case QOR::GeometricFindRelationshipTypeSameProjection:
      details_->sameProjectionDirection = info.direction;
      break;
    default:
      break;
  }
}

void FoundRelationship::SetSatisfyingPairs(const FoundRelationshipAuxInfo& info) {
  if (info.satisfyingPairs.empty() || members_.size() < 2) return;
  const auto firstPositions = GetPositions(members_[0].GetRefDefPairs());
  const auto secondPositions = GetPositions(members_[1].GetRefDefPairs());
  // Two parallel lists: with members [A, B] and [C, D], the pairs (A, D) and (B, C) give [0, 1]
  // and [1, 0].
  details_->satisfyingIndices.resize(2);
  for (const auto& [first, second] : info.satisfyingPairs) {
    const auto firstPosition = firstPositions.find(first);
    const auto secondPosition = secondPositions.find(second);
    // Both ends must be found before either is stored, or the two lists would get out of step. A
    // pair whose first entity is only in the second member is skipped too.
    if (firstPosition == firstPositions.end() || secondPosition == secondPositions.end()) continue;
    details_->satisfyingIndices[0].push_back(firstPosition->second);
    details_->satisfyingIndices[1].push_back(secondPosition->second);

    if (type_ == QOR::GeometricFindRelationshipTypeTangent ||
        type_ == QOR::GeometricFindRelationshipTypeTangentAtEdge) {
      // Touch positions are looked up by the second entity. A pair without one keeps its indices,
      // so touchPositions can be shorter than the index lists.
      const auto touch = info.touchPositionMap.find(second);
      if (touch == info.touchPositionMap.end()) continue;
      details_->touchPositions.push_back(touch->second);
      if (type_ == QOR::GeometricFindRelationshipTypeTangentAtEdge)
        AddTouchedVertices(first.entity, second.entity, touch->second);
    } else if (type_ == QOR::GeometricFindRelationshipTypeLiesOnEdge ||
               type_ == QOR::GeometricFindRelationshipTypeLiesOnCurve) {
      const auto parameter = info.parameterMap.find(first);
      // Only the first parameter found is kept, whatever the number of pairs.
      if (details_->curveParameters.empty() && parameter != info.parameterMap.end())
        details_->curveParameters.push_back(parameter->second);
    }
  }
}

// Adds the vertices of both edges that coincide with the touch position, each once even if the
// edges share it or several pairs touch there. Nothing is added when the first entity is not an
// edge.
void FoundRelationship::AddTouchedVertices(int edge1, int edge2, const Vec& position) {
  BXUtils kernel;
  if (!kernel.EntityIsEdge(edge1)) return;
  for (const int edge : {edge1, edge2}) {
    for (const int vertex : kernel.EdgeGetVertices(edge)) {
      const RefDefPair pair{vertex, nullptr};
      if (ArePositionsCoincident(kernel.VertexGetPosition(vertex), position) &&
          !std::ranges::count(details_->auxiliaryRefDefPairs, pair))
        details_->auxiliaryRefDefPairs.push_back(pair);
    }
  }
}

void FoundRelationship::SetSymmetryBetweenRigidGroups() {
  if (type_ == QOR::GeometricFindRelationshipTypeSymmetric) isSymmetryBetweenRigidGroups_ = true;
}

RefDefPair FoundRelationship::GetAuxiliarRefDefPair(int index) const {
  const std::vector<RefDefPair>& pairs = GetAuxiliarRefDefPairArray();
  return index >= 0 && index < std::ssize(pairs) ? pairs[index] : RefDefPair();
}

std::vector<std::pair<RefDefPair, RefDefPair>> FoundRelationship::GetPairsThatSatisfyRelationship() const {
  std::vector<std::pair<RefDefPair, RefDefPair>> satisfying;
  const std::vector<std::vector<int>>& indices = GetSatisfyingIndices();
  if (indices.empty() || isSelfSymmetry_ || members_.size() < 2) return satisfying;
  const std::vector<RefDefPair> first = members_[0].GetRefDefPairs();
  const std::vector<RefDefPair> second = members_[1].GetRefDefPairs();
  // The indices count in the members' pairs as they stood when stored; at() throws should one now
  // be out of range.
  for (std::size_t i = 0; i < indices[0].size(); ++i)
    satisfying.emplace_back(first.at(indices[0][i]), second.at(indices[1][i]));
  return satisfying;
}

// A face, edge or vertex decides at once, even after pairs of another class; without one the first
// class other than None stands. Only the first entity of each pair is asked.
EntityClass FoundRelationship::GetSymmetricPairEntityClass() const {
  if (type_ != QOR::GeometricFindRelationshipTypeSymmetric) return EntityClass::None;
  BXUtils kernel;
  EntityClass found = EntityClass::None;
  for (const auto& [first, second] : GetPairsThatSatisfyRelationship()) {
    const EntityClass own = kernel.EntityGetClass(first.entity);
    if (own == EntityClass::Face || own == EntityClass::Edge || own == EntityClass::Vertex) return own;
    if (found == EntityClass::None) found = own;
  }
  return found;
}

// Members.

std::vector<RefDefPair> FoundRelationship::GetMemberRefDefPairs() const {
  return FoundRelationshipMember::CollectRefDefPairs(members_);
}

// A redundant group appears once, where its first member is met, and is represented by its front
// member. If g1 leads the group of g1 and g2, the members a, g2, b, g1 give a, g1, b.
FoundRelationship::Members FoundRelationship::GetEffectiveMembers() const {
  Members effective;
  effective.reserve(members_.size());
  std::set<const RedundantGroup*> met;
  for (const FoundRelationshipMember& member : members_) {
    const RedundantGroup* const group = member.GetRedundantGroup().get();
    if (!group) {
      effective.push_back(member);
    } else if (met.insert(group).second) {
      effective.push_back(group->members.front());
    }
  }
  return effective;
}

// Unlike GetEffectiveMembers, this drops members that are not effective instead of putting the
// front of their group in their place.
std::vector<RefDefPair> FoundRelationship::GetEffectiveMemberRefDefPairs() const {
  std::vector<RefDefPair> pairs;
  for (const FoundRelationshipMember& member : members_) {
    if (!member.IsEffective()) continue;
    const std::vector<RefDefPair> own = member.GetEffectiveRefDefPairs();
    pairs.insert(pairs.end(), own.begin(), own.end());
  }
  return pairs;
}

// Goes down through nested relationships to members that are none, and tests these by the
// auxiliary geometry of the relationship that holds them, not by their own. Without members the
// answer is false.
bool FoundRelationship::HasMemberGeometry(const std::function<bool(QOR::GeometricFindGeometryType)>& isSuch) const {
  return std::ranges::any_of(members_, [&](const FoundRelationshipMember& member) {
    const FoundRelationship* const nested = member.GetMemberRelationship();
    return nested ? nested->HasMemberGeometry(isSuch) : isSuch(auxiliaryGeometry_.GetType());
  });
}

// Objects made from it.

void FoundRelationship::AddUsedRelationship(FoundRelationship* relationship) {
  // The use is entered with a null instance, the same key with which the destructor removes it.
  // The relationship must not be null.
  EditDetails().usedRelationships.push_back(relationship);
  relationship->AddUsingRelationship({this, nullptr});
}

void FoundRelationship::AddFrameworkObjects(const std::vector<Object*>& objects) {
  for (Object* const object : objects) {
    if (std::ranges::find(frameworkObjects_, object) == frameworkObjects_.end()) frameworkObjects_.push_back(object);
  }
}

void FoundRelationship::SetConfigureRuleClusters(std::vector<ConfigureRuleCluster> clusters) {
  EditDetails().ruleClusters = std::move(clusters);
}

// Drops the pointers without deleting the objects. The rule clusters go with them, while the other
// details stay.
void FoundRelationship::ClearFrameworkObjects() {
  frameworkObjects_.clear();
  if (details_) details_->ruleClusters.clear();
}

}  // namespace VOVERAD019
