/*
 * Collects references that share a plane or an axis, and ties them together with few relations. A
 * Candidate resolves a reference to its body, behaviour and placed geometry; IsReferenceRelated
 * tests it against the class, and AddReference takes it in. The first member sets the position and
 * direction that later candidates are measured against. GenerateMinimalRelationSet then grows
 * groups from the members and calls Join pair by pair, with a Search that carries the state of the
 * run.
 */
#include "relations/RelationClass.h"

#include <algorithm>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "host/StaticData.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/RelatedReferenceCollector.h"
#include "relations/RelationFinder.h"
#include "relations/RelationFinderInfo.h"

namespace VOVERAD019 {
namespace {

using Candidate = RelationClass::Candidate;

// Edges count as closed.
bool IsClosed(int entity) {
  BXUtils kernel;
  return !kernel.EntityIsFace(entity) || kernel.FaceGetPeriodicity(entity).first;
}

// A torus counts by its major types here, and by its minor ones in a coplanar class. Other
// geometry than these three gives FindGeometryTypeMax, which IsWantedBetween refuses, so Join
// makes no relation with it.
QOR::FindGeometryType FindAxialType(int entity) {
  const bool isClosed = IsClosed(entity);
  switch (BXUtils().EntityGetGeometryClass(entity)) {
    case EntityClass::Cylinder:
      return isClosed ? QOR::FindGeometryTypeCylinderFull : QOR::FindGeometryTypeCylinderPartial;
    case EntityClass::Cone:
      return isClosed ? QOR::FindGeometryTypeConeFull : QOR::FindGeometryTypeConePartial;
    case EntityClass::Torus:
      return isClosed ? QOR::FindGeometryTypeTorusMajorFull : QOR::FindGeometryTypeTorusMajorPartial;
    default:
      return QOR::FindGeometryTypeMax;
  }
}

class RelationClassCoplanar : public RelationClass {
 public:
  RelationClassCoplanar(Interaction* interaction, int level)
      : RelationClass(interaction, QOR::RelationTypeCoPlanar, level) {}

 private:
  bool SharesGeometry(const Candidate& candidate) const override {
    // Measured against the plane of the first member and not against the latest one, so small
    // deviations do not add up along the class.
    return ArePlanesCoincident(position_, direction_, candidate.position, candidate.direction);
  }
  QOR::FindRelationType GetFindRelationType() const override { return QOR::FindRelationTypeCoPlanar; }
  QOR::FindGeometryType GetFindGeometryType(int entity) const override {
    switch (BXUtils().EntityGetGeometryClass(entity)) {
      case EntityClass::Plane:
        return QOR::FindGeometryTypePlane;
      case EntityClass::Torus:
        return IsClosed(entity) ? QOR::FindGeometryTypeTorusMinorFull : QOR::FindGeometryTypeTorusMinorPartial;
      default:
        return QOR::FindGeometryTypeMax;
    }
  }
};

class RelationClassConcentric : public RelationClass {
 public:
  RelationClassConcentric(Interaction* interaction, int level)
      : RelationClass(interaction, QOR::RelationTypeConcentric, level) {}

 private:
  bool SharesGeometry(const Candidate& candidate) const override {
    return AreLinesCoincident(position_, direction_, candidate.position, candidate.direction);
  }
  QOR::FindRelationType GetFindRelationType() const override { return QOR::FindRelationTypeConcentric; }
  QOR::FindGeometryType GetFindGeometryType(int entity) const override { return FindAxialType(entity); }
};

// The plane through the first member's axis, along that of the reference.
class RelationClassCoplaxis : public RelationClass {
 public:
  RelationClassCoplaxis(Interaction* interaction, int level, const RefDefPair& coplaxisReference)
      : RelationClass(interaction, QOR::RelationTypeCoPlaxis, level, coplaxisReference),
        along_(Candidate(interaction, coplaxisReference).direction) {}

 private:
  bool SharesGeometry(const Candidate& candidate) const override {
    return IsLineInPlane(candidate.position, candidate.direction, position_, direction_);
  }
  bool DefineBy(const Candidate& first) override {
    // The normal is perpendicular to both directions: a first axis along x and a reference along z
    // give a normal along y. Parallel directions leave the normal open, so the answer is false and
    // AddReference keeps the class empty.
    if (AreDirsParallel(first.direction, along_)) return false;
    direction_ = GetNormalDir(first.direction, along_);
    position_ = first.position;
    return true;
  }
  QOR::FindRelationType GetFindRelationType() const override { return QOR::FindRelationTypeCoPlaxis; }
  QOR::FindGeometryType GetFindGeometryType(int entity) const override { return FindAxialType(entity); }
  // The first end is one that gives the plane.
  Tie GetTie(const RefDefPair& a, const RefDefPair& b) const override {
    const Candidate first(interaction_, a), second(interaction_, b);
    // An axis along the reference fixes no plane, so it cannot be the first end. With the
    // reference along z, the pair x, z goes Forward, z, x goes Backward, and z, z is Impossible.
    const bool isFirstAlong = AreDirsParallel(first.direction, along_);
    if (isFirstAlong && AreDirsParallel(second.direction, along_)) return Tie::Impossible;
    // Members on one line lie in the same planes, so a relation of one serves the other.
    if (AreLinesCoincident(first.position, first.direction, second.position, second.direction)) return Tie::Implied;
    return isFirstAlong ? Tie::Backward : Tie::Forward;
  }

  const Dir along_;
};

}  // namespace

RelationClass::Candidate::Candidate(Interaction* interaction, const RefDefPair& pair) : pair(pair) {
  BXUtils& kernel = BaseOf(interaction)->GetBXUtils();
  isLive = kernel.EntityIsValid(pair.entity);
  // A dead entity keeps a null body and the default geometry, so isLive has to be asked before the
  // rest is used.
  if (!isLive) return;
  if (!pair.instance) body = QORBody::QORBodyOfEntity(pair.entity);
  if (body.IsNotNull()) Reference::FindBehaviourForEntity(interaction, pair.entity, behaviour);
  GeometryDefinition definition;
  const Xform* const placement = XformOf(pair.instance);
  // The placement of the instance goes in, so that references in different instances can be
  // compared.
  geometry = kernel.EntityGetGeometryDefinition(pair.entity, definition, placement);
  position = definition.position;
  direction = definition.axis;
}

std::unique_ptr<RelationClass> RelationClass::Create(Interaction* interaction, QOR::RelationType type, int level,
                                                     const RefDefPair& coplaxisReference) {
  switch (type) {
    case QOR::RelationTypeCoPlanar:
      return std::make_unique<RelationClassCoplanar>(interaction, level);
    case QOR::RelationTypeConcentric:
      return std::make_unique<RelationClassConcentric>(interaction, level);
    case QOR::RelationTypeCoPlaxis:
      return std::make_unique<RelationClassCoplaxis>(interaction, level, coplaxisReference);
    default:
      return nullptr;
  }
}

// With a coplaxis reference the body is fixed before any member comes, and members have to match
// it; a reference in an instance gives a null body and so a class of free members. Without one,
// AddReference takes the body of the first member.
RelationClass::RelationClass(Interaction* interaction, QOR::RelationType type, int level,
                             const RefDefPair& coplaxisReference)
    : interaction_(interaction),
      coplaxisReference_(coplaxisReference),
      type_(type),
      level_(level),
      body_(coplaxisReference.entity ? Candidate(interaction, coplaxisReference).body : QORBody()) {}

// Members.

bool RelationClass::IsReferenceCompatible(const Candidate& candidate) const {
  // Nothing to conflict with yet, so even a dead candidate passes here; AddReference turns it
  // away.
  if (members_.empty() && !coplaxisReference_.entity) return true;
  if (!candidate.isLive || ContainsReference(candidate.pair) || candidate.body != body_) return false;
  if (body_.IsNotNull()) return candidate.behaviour == QOR::ReferenceBehaviourModelling;
  // In the instance of the coplaxis reference one member stands for all.
  const bool isBesideReference = coplaxisReference_.entity && candidate.pair.instance &&
                                 candidate.pair.instance == coplaxisReference_.instance &&
                                 QORBody::QORBodyOfEntity(coplaxisReference_.entity).IsNotNull();
  // With the reference in instance A, a first face from A passes and a second one is refused,
  // while this rule sets no limit for faces from instance B.
  return !isBesideReference || !instances_.contains(candidate.pair.instance);
}

bool RelationClass::IsReferenceRelated(const Candidate& candidate) const {
  return members_.empty() || (IsReferenceCompatible(candidate) && SharesGeometry(candidate));
}

bool RelationClass::DefineBy(const Candidate& first) {
  position_ = first.position;
  direction_ = first.direction;
  return true;
}

void RelationClass::AddReference(const Candidate& candidate) {
  // Geometry and behaviour are not tested here, so callers have to ask IsReferenceRelated or
  // IsReferenceCompatible first. DefineBy must run while members_ is still empty, since that is
  // what marks the first member.
  if (!candidate.isLive || (members_.empty() && !DefineBy(candidate))) return;
  if (members_.empty() && !coplaxisReference_.entity) body_ = candidate.body;
  // The insert both finds a duplicate and records the pair, so it comes after the body test: a
  // refused candidate must not look like a member.
  if (candidate.body != body_ || !known_.insert(candidate.pair).second) return;
  members_.push_back(candidate.pair);
  if (candidate.pair.instance) instances_.insert(candidate.pair.instance);
}

// Relations.

RelationClass::Tie RelationClass::GetTie(const RefDefPair& a, const RefDefPair& b) const {
  // Members of one instance count as tied by it. The null test is needed because two members
  // without an instance would also compare equal.
  return a.instance && a.instance == b.instance ? Tie::Implied : Tie::Forward;
}

bool RelationClass::IsWantedBetween(QOR::FindGeometryType a, QOR::FindGeometryType b) const {
  if (a == QOR::FindGeometryTypeMax || b == QOR::FindGeometryTypeMax) return false;
  const GeometricFindOptions& options = *BaseOf(interaction_)->GetGeometricFindOptions();
  const QOR::FindRelationType type = GetFindRelationType();
  // The options are asked in both orders and the larger value counts: 1 and 3 at level 2 make the
  // pair wanted.
  return options.GetRelationGeometryOption(type, a, b) >= level_ ||
         options.GetRelationGeometryOption(type, b, a) >= level_;
}

// Those that share their axis with others come first in a coplaxis class, and give it its relations.
std::vector<RefDefPair> RelationClass::GetOrderedMembers(const RelationFinderInfo& info) const {
  std::vector<RefDefPair> members = members_;
  if (type_ == QOR::RelationTypeCoPlaxis) {
    // Members A, B, C, D of which B and D are concentric come out as B, D, A, C. The front one
    // starts the first group, so it is tried against the others before they are tried among
    // themselves.
    std::ranges::stable_partition(members, [&info](const RefDefPair& member) {
      return info.IsMember(QOR::RelationTypeConcentric, {member.entity, nullptr});
    });
  }
  return members;
}

struct RelationClass::Search {
  RelationFinderInfo& info;
  FoundRelationDataArray& found;
  std::map<int, QOR::FindGeometryType> types;  // of the members: whether a face is closed is dear to ask
  RelatedReferenceCollector collector;
  int count = 0;
};

// True means that b now counts as tied to a, with or without a new relation; count rises for a new
// one alone. The types of both entities must already be in the search, since the lookup throws
// otherwise.
bool RelationClass::Join(const RefDefPair& a, const RefDefPair& b, Search& search) const {
  const Tie tie = GetTie(a, b);
  if (tie == Tie::Implied || tie == Tie::Impossible) return tie == Tie::Implied;
  if (!IsWantedBetween(search.types.at(a.entity), search.types.at(b.entity))) return false;
  const bool isForward = tie == Tie::Forward;
  FoundRelationData relation(interaction_, level_, type_, isForward ? a : b, isForward ? b : a, coplaxisReference_);
  const FoundRelationData* const known = search.info.GetFoundRelations().LookUp(relation);
  // A relation that the run already holds as wanted skips the filter, but is still added to found
  // and counted.
  const bool isAccepted =
      (known && known->IsWanted()) ||
      BaseOf(interaction_)
              ->GetRelationFinder()
              .FilterFoundRelation(relation, search.info, RelationFinder::FilterMode::Within,
                                   {&search.found, &search.collector}) == RelationFinder::Verdict::Wanted;
  if (!isAccepted) return false;
  search.found.Add(relation);
  ++search.count;
  return true;
}

int RelationClass::GenerateMinimalRelationSet(RelationFinderInfo& info, FoundRelationDataArray& found) const {
  if (GetReferenceCount() < 2) return 0;
  Search search{info, found, {}, {}};
  std::set<QOR::FindGeometryType> present;
  for (const RefDefPair& member : members_) {
    // Members that show one entity in several instances share an entry, so its type is worked out
    // once.
    const auto [type, isNew] = search.types.try_emplace(member.entity);
    if (isNew) present.insert(type->second = GetFindGeometryType(member.entity));
  }
  // A quick way out before any pair is tried. Both sides run over the same set, so a type is also
  // tested with itself, as two planes need.
  const bool isAnyWanted = std::ranges::any_of(present, [&](const QOR::FindGeometryType a) {
    return std::ranges::any_of(present, [&](const QOR::FindGeometryType b) { return IsWantedBetween(a, b); });
  });
  if (!isAnyWanted) return 0;
  found.BuildSymmetricRelationIndex();
  std::vector<RefDefPair> open = GetOrderedMembers(info);
  while (!open.empty() && !QOR::StaticData::IsStoppedAt(QOR::CodePositionRelationClasses)) {
    std::vector<RefDefPair> group = {open.front()};
    open.erase(open.begin());
    // The group grows while it is walked, so a new member is tried against those still open. If A
    // ties B and C but not D, and C ties D, the result is A-B, A-C and C-D: three relations for
    // four members instead of six. What no member ties starts a group of its own.
    for (std::size_t i = 0; i < group.size(); ++i) {
      // A copy, since push_back below can move the elements of the group.
      const RefDefPair member = group[i];
      std::erase_if(open, [&](const RefDefPair& other) {
        if (!Join(member, other, search)) return false;
        group.push_back(other);
        return true;
      });
    }
  }
  // A stop of the host ends the loop between groups, and still comes through here: what was
  // collected is applied, the index is cleared, and the count covers what was added.
  search.collector.ApplyTo(info);
  found.ClearSymmetricRelationIndex();
  return search.count;
}

}  // namespace VOVERAD019
