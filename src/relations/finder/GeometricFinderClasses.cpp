/*
 * Turns the entities found to share a plane, axis, centre, shape or direction with a seed into
 * class relationships. ProcessEquivalenceTypeFoundData picks the found pairs and hands them to
 * CreateEquivalenceRelationships, which leaves out what is completed, builds the rest and then
 * marks it completed. Building is recursive: finer classes are collected first and become the
 * members of the coarser one, and what is seen in an instance is related within the part before it
 * is placed. The cache is the shared state, holding relationships, completion marks and lone
 * classes that wait until GetRelationshipsOfType asks for them.
 */
#include <algorithm>

#include "common/TagSet.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/NonPersistentObjectManager.h"
#include "interaction/Reference.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/NearbyPairs.h"
#include "relations/finder/RelationshipTypes.h"

// Classes of entities that share a plane, an axis, a direction and so on. A class is made of finer ones: those in one
// plane are classes of identical faces. What is placed belongs to the class of its part, seen in the instance.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;
using Pairs = GeometricFinder::Pairs;
using DirectionKind = GeometricFinder::DirectionKind;

// The entities as the part has them, by the instance in which they are seen; those seen in none come first.
std::map<Instance*, Pairs, TaggedEntityPtrLessThan> GroupByInstance(const Pairs& pairs) {
  std::map<Instance*, Pairs, TaggedEntityPtrLessThan> groups;
  for (const RefDefPair& pair : pairs) groups[pair.instance].push_back({pair.entity, nullptr});
  return groups;
}

// The answer for identical would be identical itself, so the callers must handle that type on
// their own or the recursion would not end.
std::vector<Type> GetFinerTypes(Type type, DirectionKind kind) {
  if (type == kSameProjection) return {kSameCentre};
  if (type != kSameDirection) return {kIdentical};
  if (kind == DirectionKind::Axes) return {kSameAxis};
  if (kind == DirectionKind::Planes) return {kSamePlane};
  return {kSameAxis, kSamePlane};
}

// Completion is asked and recorded with this subtype, so a direction class built from axes alone
// is noted for the axes and not for the whole geometry.
GeometrySubtype GetSubtype(DirectionKind kind) {
  if (kind == DirectionKind::Any) return GeometrySubtype::Whole;
  return kind == DirectionKind::Axes ? GeometrySubtype::Axis : GeometrySubtype::Plane;
}

}  // namespace

// Three cases: nothing found only marks completion, same projection makes a class for each
// direction found, and the other types make one class from all found pairs. False means that a
// class could not be built.
bool GeometricFinder::ProcessEquivalenceTypeFoundData(const RefDefPair& seed, Findings& findings, Type type) {
  if (!findings.Has(type)) {
    // Nothing stands in the relationship with it: what is the same in a finer way has been searched too.
    const auto complete = [&](Type finer) {
      // What is already the same in a finer way would get the same empty answer, so it is marked
      // along with the seed and is not searched again.
      cache_->SetRefDefPairsCompletedForRelationshipType(GetEquivalentRefDefPairs(findings, seed, finer), type);
    };
    if (type == kIdentical) {
      cache_->SetRefDefPairCompletedForRelationshipType(seed, type);
    } else {
      std::ranges::for_each(GetFinerTypes(type, DirectionKind::Any), complete);
    }
    return true;
  }
  if (type == kSameProjection) {
    // A seed may coincide with different partners in different directions, and each finding
    // carries its own direction in its info. The first failure stops the rest.
    const auto [first, last] = findings.others.equal_range(type);
    return std::all_of(first, last, [&](auto& finding) {
      FoundRelationshipAuxInfo& info = finding.second.info;
      const Pairs partners(info.refDefPairSet.begin(), info.refDefPairSet.end());
      return CreateEquivalenceRelationships(partners, type, nullptr, DirectionKind::Any, &info);
    });
  }

  DirectionKind kind = DirectionKind::Any;
  if (type == kSameDirection) {
    const std::size_t onAxis = findings.classes[kSameAxis].size();
    const std::size_t inPlane = findings.classes[kSamePlane].size();
    const std::size_t count = findings.classes[type].size();
    // The finer classes tell which kind the direction class is made of. With 5 entities, 5 on the
    // axis and 0 in the plane give Axes; 3 on the axis and 2 in the plane leave Any, and both
    // finer types are then collected.
    if (inPlane == 0 && onAxis == count) kind = DirectionKind::Axes;
    if (onAxis == 0 && inPlane == count) kind = DirectionKind::Planes;
  }
  return CreateEquivalenceRelationships(findings.classes[type], type, nullptr, kind);
}

GeometricFinder::Pairs GeometricFinder::GetEquivalentRefDefPairs(const Findings& findings, const RefDefPair& seed,
                                                                 Type type) {
  // The present findings come first, then relationships made earlier, and at last the seed alone,
  // so the answer is never empty and completion is recorded for at least one pair.
  if (!findings.classes[type].empty()) return findings.classes[type];
  Pairs pairs;
  for (const FoundRelationship* const relationship : cache_->GetFoundRelationships(seed, type)) {
    const Pairs members = relationship->GetMemberRefDefPairs();
    pairs.insert(pairs.end(), members.begin(), members.end());
  }
  return pairs.empty() ? Pairs{seed} : pairs;
}

// With a list, each pair is checked on its own and the list receives both the earlier and the new
// relationships. Without one, only the building and the completion marks matter. Nothing found is
// a failure, while nothing left open is a success.
bool GeometricFinder::CreateEquivalenceRelationships(const Pairs& found, Type type, Relationships* relationships,
                                                     DirectionKind kind, FoundRelationshipAuxInfo* info) {
  if (found.empty()) return false;
  // Without a list for the relationships the first one tells for all.
  if (!relationships && IsCompletedFor(found.front(), type, GetSubtype(kind), info)) return true;
  const Pairs split =
      relationships ? SplitCompletedRefDefPairs(found, type, GetSubtype(kind), *relationships) : Pairs();
  const Pairs& open = relationships ? split : found;
  if (open.empty()) return true;
  // A lone entity makes a class of one that often nobody asks for. It is only flagged here, and
  // marked completed so that it is not searched again; GetRelationshipsOfType makes it on demand.
  // A caller with a list wants the relationship now, so nothing is deferred for it.
  if (!relationships && open.size() == 1 && CanClassWait(open.front(), type)) {
    cache_->GetOrCreateFoundRelationshipData(open.front()).SetClassWaiting(type, true);
    cache_->SetRefDefPairCompletedForRelationshipType(open.front(), type, GetSubtype(kind));
    return true;
  }

  // A list of its own is needed because CreateFoundRelationships overwrites the one it is given,
  // and the caller's may already hold the relationships of completed pairs.
  Relationships created;
  const bool isCreated = type == kIdentical ? ProcessIdenticalFoundData(open, created)
                                            : ProcessEquivalenceFoundData(open, type, kind, info, created);
  if (!isCreated) return false;
  const auto complete = [&](const Pairs& pairs) {
    // An entity can belong to another projection class in another direction, so only this
    // direction is marked.
    if (type == kSameProjection && info) {
      cache_->SetRefDefPairsCompletedForSameProjectionDir(pairs, info->direction);
    } else {
      cache_->SetRefDefPairsCompletedForRelationshipType(pairs, type, GetSubtype(kind));
    }
  };
  complete(open);
  // Finer classes can bring in entities that were not among the found pairs. They belong to the
  // new class too and must not be searched again.
  for (const FoundRelationship* const relationship : created) complete(relationship->GetMemberRefDefPairs());
  if (relationships) relationships->insert(relationships->end(), created.begin(), created.end());
  return true;
}

// It is wanted at once by a host that is told of each class, by a search for what joins classes, and by an earlier
// class that takes it in.
bool GeometricFinder::CanClassWait(const RefDefPair& pair, Type type) const {
  // A waiting class is later made from its entity alone, without an info. Same projection has its
  // direction in the info and could not be made that way.
  if (type == kIdentical || type == kSameProjection || pair.instance || !interaction_) return false;
  // The host is told of classes only by a finder that is not temporary, so only there does a
  // callback forbid waiting.
  if (!isTemporary_ && options_->GetFoundRelationshipCallback()) return false;
  if (joinsClasses_) return false;
  const NonPersistentObjectManager& objects = BaseOf(interaction_)->GetNonPersistentObjectManager();
  // Without such objects the look-up of the reference is spared. With them, an entity may wait if
  // it has no reference or if its reference carries no such object.
  if (!objects.HasPreFindObjects()) return true;
  Reference* const reference = BaseOf(interaction_)->FindInReferenceMap(pair.entity, nullptr);
  return !reference || !objects.GetPreFindObject(reference);
}

// This is the way to read relationships of a type, since the record alone does not show a class
// that still waits.
GeometricFinder::Relationships GeometricFinder::GetRelationshipsOfType(const RefDefPair& pair, Type type) {
  FoundRelationshipData& record = cache_->GetOrCreateFoundRelationshipData(pair);
  if (record.IsClassWaiting(type)) {
    // Cleared before the class is made, so that a request for the same pair meanwhile does not
    // start making it a second time.
    record.SetClassWaiting(type, false);
    Relationships made;
    // The list only takes the result; the answer is read from the record below.
    ProcessEquivalenceFoundData({pair}, type, DirectionKind::Any, nullptr, made);
  }
  return record.GetFoundRelationships(type);
}

// Same projection is completed by direction, but only when an info tells which one; otherwise the
// type and subtype decide.
bool GeometricFinder::IsCompletedFor(const RefDefPair& pair, Type type, GeometrySubtype subtype,
                                     const FoundRelationshipAuxInfo* info) const {
  return type == kSameProjection && info
             ? cache_->IsRefDefPairCompletedForSameProjectionDir(pair, info->direction)
             : cache_->IsRefDefPairGeometrySubtypeCompletedForRelationshipType(pair, subtype, type);
}

// Answers those that are not searched yet, and adds the relationships of the others.
GeometricFinder::Pairs GeometricFinder::SplitCompletedRefDefPairs(const Pairs& found, Type type,
                                                                  GeometrySubtype subtype,
                                                                  Relationships& relationships) {
  Pairs open;
  // Begins with what the caller's list holds, so that a class is added once however many of its
  // members are found: three pairs of one completed class add one relationship.
  std::set<FoundRelationship*> known(relationships.begin(), relationships.end());
  for (const RefDefPair& pair : found) {
    const FoundRelationshipData& record = cache_->GetOrCreateFoundRelationshipData(pair);
    if (!record.IsRelationshipTypeCompleted(type, subtype)) {
      open.push_back(pair);
      continue;
    }
    // A waiting class counts as completed, so it has to be fetched through the method that makes
    // it.
    for (FoundRelationship* const relationship : GetRelationshipsOfType(pair, type)) {
      if (known.insert(relationship).second) relationships.push_back(relationship);
    }
  }
  return open;
}

bool GeometricFinder::ProcessIdenticalFoundData(const Pairs& found, Relationships& created) {
  // The plain case, in which the pairs themselves are the members. The recursive call below ends
  // here, because GroupByInstance has taken the instances away.
  if (std::ranges::none_of(found, &RefDefPair::instance)) {
    return CreateFoundRelationships({found.begin(), found.end()}, kIdentical, nullptr, &created);
  }
  Members members;
  for (const auto& [instance, entities] : GroupByInstance(found)) {
    if (!instance) {
      // Plain assignment loses nothing: the group without an instance comes first, while the list
      // is still empty.
      members.assign(entities.begin(), entities.end());
      continue;
    }
    Relationships inPart;
    if (!CreateEquivalenceRelationships(entities, kIdentical, &inPart)) return false;
    // The member is the part's own class placed by the instance, so two instances of one part
    // share a relationship and differ only in the placement.
    for (FoundRelationship* const relationship : inPart) members.emplace_back(relationship, instance);
  }
  return CreateFoundRelationships(members, kIdentical, nullptr, &created);
}

bool GeometricFinder::ProcessEquivalenceFoundData(const Pairs& found, Type type, DirectionKind kind,
                                                  FoundRelationshipAuxInfo* info, Relationships& created) {
  std::map<Instance*, Relationships, TaggedEntityPtrLessThan> classes;
  if (!CollectFinerClasses(found, GetFinerTypes(type, kind), classes)) return false;

  Members members;
  // Has a group for each instance in classes, since both are built from the same found pairs. The
  // look-up below therefore does not meet an empty group, which would count as a failure.
  std::map<Instance*, Pairs, TaggedEntityPtrLessThan> entities = GroupByInstance(found);
  for (const auto& [instance, finer] : classes) {
    if (!instance) {
      members.reserve(finer.size());
      for (FoundRelationship* const relationship : finer) members.emplace_back(relationship, nullptr);
      continue;
    }
    // A single class that joins several is a member as it is; otherwise the part's own class is, in the instance.
    Relationships inPart;
    const bool isWhole = finer.size() == 1 && finer.front()->GetMemberCount() > 1;
    // The part's classes are made in both cases. Null only says that they are not wanted as
    // members here.
    if (!CreateEquivalenceRelationships(entities[instance], type, isWhole ? nullptr : &inPart, kind, info))
      return false;
    if (isWhole) members.emplace_back(finer.front(), nullptr);
    for (FoundRelationship* const relationship : inPart) members.emplace_back(relationship, instance);
  }
  return CreateFoundRelationships(members, type, info, &created);
}

// The classes that the found pairs make in finer ways, by the instance in which they were met.
bool GeometricFinder::CollectFinerClasses(const Pairs& found, const std::vector<Type>& finerTypes,
                                          std::map<Instance*, Relationships, TaggedEntityPtrLessThan>& classes) {
  std::vector<NearbyPairs> nearby;
  // One set of neighbours for each finer type, all over the same list, so that the index of a pair
  // means the same in each.
  for (const Type finer : finerTypes) nearby.emplace_back(*cache_, found, finer);
  std::map<Instance*, TagSet> known;
  for (int i = 0; i < static_cast<int>(found.size()); ++i) {
    Instance* const instance = found[i].instance;
    for (const NearbyPairs& pairs : nearby) {
      const std::optional<Relationships> finer = CompleteSeedAmong(pairs, i);
      // No answer is a failure and ends the whole collection, while an empty list just adds
      // nothing.
      if (!finer) return false;
      for (FoundRelationship* const relationship : *finer) {
        // Repeats are told apart for each instance separately: a class met from two pairs in one
        // instance is listed once, and met in a second instance it is listed there as well.
        if (known[instance].insert(relationship->GetIdentifier())) classes[instance].push_back(relationship);
      }
    }
  }
  return true;
}

}  // namespace VOVERAD019
