/*
 * Turns what one seed was found to have into relationships between whole classes. ProcessFoundData
 * picks a handler by type; the handlers below widen the seed to its equivalents and hand both
 * sides to FindRelationshipsOfType, which completes the classes on each side, combines them and
 * creates the result. A handler marks its seeds as completed only after all of this went well, and
 * that mark makes later calls return early. The equivalence classes are the ground for all of it,
 * so they are processed before these types.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "relations/GeometricFindOptions.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderBodies.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/NearbyPairs.h"
#include "relations/finder/RelationshipTypes.h"

// Relationships between classes: what was found between a seed and its targets holds between all that they stand for.

namespace VOVERAD019 {
namespace {

using Type = QOR::GeometricFindRelationshipType;
using Info = FoundRelationshipAuxInfo;
using Members = GeometricFinder::Members;

// How a relationship is made: of which classes, and between which of the seeds and targets.
struct Sides {
  // Identical on both sides is what GetSides gives for a type without a case of its own, such as
  // symmetric or tangent.
  Type seeds = kIdentical;
  Type targets = kIdentical;
  bool areSwapped = false;  // what lies on something comes first, whichever was the seed
};

// The codes of lies-on tell which of the two has the plane or axis, and what of the other lies on it.
Sides GetSides(Type type, int code) {
  switch (type) {
    case QOR::GeometricFindRelationshipTypePerpendicular:
      return {kSameDirection, kSameDirection};
    case QOR::GeometricFindRelationshipTypeLiesOnPlane: {
      // Codes 0 and 1 say that the seed has the plane, 2 and 3 that the target has it; an odd code
      // means an axis lies in it, an even one a centre. So code 1 gives same plane for the seeds,
      // same axis for the targets and a swap, while code 2 gives same centre against same plane
      // without one.
      const Type lying = code % 2 ? kSameAxis : kSameCentre;
      return code < 2 ? Sides{kSamePlane, lying, true} : Sides{lying, kSamePlane};
    }
    case QOR::GeometricFindRelationshipTypeLiesOnAxis:
      // With code 0 the seed has the axis and the centre of the target lies on it; otherwise it is
      // the other way round.
      return code == 0 ? Sides{kSameAxis, kSameCentre, true} : Sides{kSameCentre, kSameAxis};
    case QOR::GeometricFindRelationshipTypeCoplaxis:
      return {kSameAxis, kSameAxis};
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
    case QOR::GeometricFindRelationshipTypeLiesOnCurve:
      // The point side comes first and goes by its centre, the curve or edge goes by itself.
      return {kSameCentre, kIdentical};
    default:
      return {};
  }
}

bool IsLiesOnCurveOrEdge(Type type) {
  return type == QOR::GeometricFindRelationshipTypeLiesOnEdge || type == QOR::GeometricFindRelationshipTypeLiesOnCurve;
}

// These go on when one class cannot be completed.
bool IsTolerant(Type type) {
  return IsLiesOnCurveOrEdge(type) || type == QOR::GeometricFindRelationshipTypeTangent ||
         type == QOR::GeometricFindRelationshipTypeTangentAtEdge;
}

// A class that only shows another one in an instance stands as that one.
FoundRelationshipMember Unwrap(FoundRelationship* relationship) {
  if (relationship->GetMemberCount() == 1) {
    const FoundRelationshipMember& member = relationship->GetMembers().front();
    // Both parts are needed: a member that is a plain pair, or a class without an instance, leaves
    // the outer class to stand for itself.
    if (member.GetMemberRelationship() && member.GetMemberInstance()) return member;
  }
  return {relationship, nullptr};
}

using ClassesByInstance = std::map<Instance*, std::vector<FoundRelationship*>, TaggedEntityPtrLessThan>;

// One instance can show several classes of the same relationship, hence a list for each. Members
// without a class or without an instance are left out, so a relationship made of plain pairs gives
// an empty map.
ClassesByInstance GetClassesByInstance(const FoundRelationship& relationship) {
  ClassesByInstance classes;
  for (const FoundRelationshipMember& member : relationship.GetMembers()) {
    if (member.GetMemberRelationship() && member.GetMemberInstance()) {
      classes[member.GetMemberInstance()].push_back(member.GetMemberRelationship());
    }
  }
  return classes;
}

// Classes that both see in one instance.
std::optional<std::pair<FoundRelationship*, FoundRelationship*>> FindInSameInstance(const ClassesByInstance& classes,
                                                                                    const FoundRelationship& other) {
  // The search ends with the first instance that both have, and takes the first class listed for
  // it on the other side.
  for (const FoundRelationshipMember& member : other.GetMembers()) {
    if (!member.GetMemberRelationship() || !member.GetMemberInstance()) continue;
    const auto found = classes.find(member.GetMemberInstance());
    if (found != classes.end()) return std::pair(found->second.front(), member.GetMemberRelationship());
  }
  return std::nullopt;
}

}  // namespace

// False means that something could not be made, and CompleteSeed then stops with the remaining
// types. A type without a case, such as the equivalence types, counts as done.
bool GeometricFinder::ProcessFoundData(const RefDefPair& seed, Findings& findings, Type type) {
  switch (type) {
    case QOR::GeometricFindRelationshipTypePerpendicular:
      return ProcessPerpendicularFoundData(seed, findings);
    case QOR::GeometricFindRelationshipTypeLiesOnPlane:
      return ProcessLiesOnPlaneFoundData(seed, findings);
    case QOR::GeometricFindRelationshipTypeLiesOnAxis:
      return ProcessLiesOnAxisFoundData(seed, findings);
    case QOR::GeometricFindRelationshipTypeCoplaxis:
      return ProcessCoplaxisFoundData(seed, findings);
    case QOR::GeometricFindRelationshipTypeSymmetric:
      return ProcessSymmetricFoundData(seed, findings);
    case QOR::GeometricFindRelationshipTypeTangent:
      return ProcessTangentFoundData(seed, findings);
    case QOR::GeometricFindRelationshipTypeTangentAtEdge:
      return ProcessTangentAtEdgeFoundData(seed, findings);
    case QOR::GeometricFindRelationshipTypeOffset:
      return ProcessOffsetFoundData(seed, findings);
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
      return ProcessLiesOnEdgeFoundData(seed, findings);
    case QOR::GeometricFindRelationshipTypeLiesOnCurve:
      return ProcessLiesOnCurveFoundData(seed, findings);
    default:
      return true;
  }
}

bool GeometricFinder::ProcessPerpendicularFoundData(const RefDefPair& seed, Findings& findings) {
  constexpr Type kType = QOR::GeometricFindRelationshipTypePerpendicular;
  // What is parallel to the seed is perpendicular to the same targets, so one search settles it
  // for the whole direction class.
  const Pairs seeds = GetEquivalentRefDefPairs(findings, seed, kSameDirection);
  const auto finding = findings.others.find(kType);
  if (finding != findings.others.end()) {
    auto& [info, targets] = finding->second;
    // In this mode CollectClasses drops each target that is not in the pair set of the info, so
    // the candidates must be collected before the relationships are made.
    if (options_->GetFindPerpendicularMode() == QOR::FindPerpendicularModeTouching) {
      CollectPerpendicularCandidatePairs(info, seeds, targets);
    }
    if (!FindRelationshipsOfType(seeds, targets, kType, &info)) return false;
  }
  // Also reached when nothing was found, so that the same direction is not searched again. After a
  // failure the seeds stay open.
  cache_->SetRefDefPairsCompletedForRelationshipType(seeds, kType);
  return true;
}

bool GeometricFinder::ProcessLiesOnPlaneFoundData(const RefDefPair& seed, Findings& findings) {
  constexpr Type kType = QOR::GeometricFindRelationshipTypeLiesOnPlane;
  if (!ProcessLiesOnFindings(seed, findings, kType)) return false;
  // Each kind of geometry is marked for its own class, because the classes differ: circles on one
  // axis share that axis, but not their planes or centres. This waits until all findings were
  // made, so a failure leaves the seed open.
  CompleteAs(seed, findings, kType, kSameAxis, GeometrySubtype::Axis);
  CompleteAs(seed, findings, kType, kSamePlane, GeometrySubtype::Plane);
  CompleteAs(seed, findings, kType, kSameCentre, GeometrySubtype::Centre);
  return true;
}

bool GeometricFinder::ProcessLiesOnAxisFoundData(const RefDefPair& seed, Findings& findings) {
  constexpr Type kType = QOR::GeometricFindRelationshipTypeLiesOnAxis;
  if (!ProcessLiesOnFindings(seed, findings, kType)) return false;
  CompleteAs(seed, findings, kType, kSameAxis, GeometrySubtype::Axis);
  CompleteAs(seed, findings, kType, kSameCentre, GeometrySubtype::Centre);
  return true;
}

bool GeometricFinder::ProcessLiesOnFindings(const RefDefPair& seed, Findings& findings, Type type) {
  const auto [first, last] = findings.others.equal_range(type);
  // A type can have several findings with different codes, and the code decides what the seed is
  // widened to. For lies on plane, code 0 takes all in the plane of the seed and code 2 all with
  // its centre. Without findings this is true, which lets the caller mark the seed.
  return std::all_of(first, last, [&](auto& entry) {
    auto& [info, targets] = entry.second;
    const Pairs seeds = GetEquivalentRefDefPairs(findings, seed, GetSides(type, info.index).seeds);
    return FindRelationshipsOfType(seeds, targets, type, &info);
  });
}

// With all that it stands for; they are marked together, so once is enough.
void GeometricFinder::CompleteAs(const RefDefPair& seed, const Findings& findings, Type type, Type classType,
                                 GeometrySubtype subtype) {
  if (cache_->IsRefDefPairGeometrySubtypeCompletedForRelationshipType(seed, subtype, type)) return;
  cache_->SetRefDefPairsCompletedForRelationshipType(GetEquivalentRefDefPairs(findings, seed, classType), type,
                                                     subtype);
}

// Axes that are parallel to the seed's and to a reference lie in many planes with them: they join each plane that was
// found through other axes and holds them.
bool GeometricFinder::ProcessCoplaxisFoundData(const RefDefPair& seed, Findings& findings) {
  constexpr Type kType = QOR::GeometricFindRelationshipTypeCoplaxis;
  const auto [first, last] = findings.others.equal_range(kType);
  for (auto parallel = first; parallel != last; ++parallel) {
    // A negative index marks a finding that holds parallel axes only; each of the others is a
    // plane. The parallel ones must be spread over the planes before the loop below reads the
    // targets, since they make no relationship of their own.
    if (parallel->second.info.index >= 0) continue;
    for (auto plane = first; plane != last; ++plane) {
      if (plane->second.info.index >= 0) AddParallelAxes(parallel->second, plane->second);
    }
  }

  const Pairs seeds = GetEquivalentRefDefPairs(findings, seed, kSameAxis);
  for (auto plane = first; plane != last; ++plane) {
    auto& [info, targets] = plane->second;
    if (info.index < 0) continue;
    if (!FindRelationshipsOfType(seeds, targets, kType, &info)) return false;
    cache_->AddCompletedCoplaxisDirs(targets, *info.geometry,
                                     Pairs(info.refDefPairSet.begin(), info.refDefPairSet.end()));
  }
  // Only after the last plane: FindRelationshipsOfType returns early as soon as one seed is
  // completed, so an earlier mark would keep the remaining planes from being made.
  cache_->SetRefDefPairsCompletedForRelationshipType(seeds, kType);
  return true;
}

void GeometricFinder::AddParallelAxes(const Finding& parallel, Finding& plane) {
  const PairSet& references = plane.info.refDefPairSet;
  // Both findings name the axes they were measured against. Without one in common, the parallel
  // axes say nothing about this plane.
  const bool sharesReference = std::ranges::any_of(
      parallel.info.refDefPairSet, [&references](const RefDefPair& pair) { return references.contains(pair); });
  if (!sharesReference || !plane.info.geometry) return;
  const GeometryData& geometry = *plane.info.geometry;
  for (const RefDefPair& target : parallel.targets) {
    const GeometryData& axis = cache_->GetOrCreateFoundRelationshipData(target).GetGeometryData();
    // Being parallel is not enough, as an axis can run beside the plane. In the plane z = 0, an
    // axis along x through (0, 5, 0) joins, while one through (0, 5, 2) does not.
    if (axis.HasAxis() &&
        IsLineInPlane(axis.GetPosition(), axis.GetDirection(), geometry.GetPosition(), geometry.GetDirection())) {
      plane.targets.push_back(target);
    }
  }
}

bool GeometricFinder::ProcessLiesOnCurveFoundData(const RefDefPair& seed, Findings& findings) {
  constexpr Type kType = QOR::GeometricFindRelationshipTypeLiesOnCurve;
  Pairs members = GetIdenticalClass(seed);
  // A seed without an identical class stands for itself; FindRelationshipsOfType takes no empty
  // side.
  if (members.empty()) members = {seed};
  const auto [first, last] = findings.others.equal_range(kType);
  const bool isFound = std::all_of(first, last, [&](const auto& entry) {
    const auto& [info, targets] = entry.second;
    // The first argument has to be the points and the second the curves, because GetSides
    // completes the first by same centre and the second as identical. The flag says that the seed
    // is the point; without it the targets are, and the sides change places.
    return info.flag ? FindRelationshipsOfType(members, targets, kType)
                     : FindRelationshipsOfType(targets, members, kType);
  });
  // The members are marked whichever side they were on, but only when each finding went through.
  if (isFound) cache_->SetRefDefPairsCompletedForRelationshipType(members, kType);
  return isFound;
}

// True when each pair in the plane is an edge that bounds a flat face which is not ignored. What
// lies in such a plane comes out through those faces, so the callers drop the plane class of the
// rims. One edge between curved faces only, say two cylinders, is enough to keep the class.
bool GeometricFinder::HoldsOnlyRimsOfFlatFaces(const FoundRelationship& plane) {
  const auto isFound = [this](QOR::GeometricFindGeometryType geometry) {
    return IsFindEnabled(geometry, QOR::GeometricFindRelationshipTypeSamePlane);
  };
  // The faces can speak for their rims only if planes and circles both take part in same plane and
  // lies on plane is looked for from planes. With any of these switched off, dropping the rims
  // would lose relationships.
  const bool haveOneClass =
      isFound(QOR::GeometricFindGeometryTypePlane) && isFound(QOR::GeometricFindGeometryTypeCircle) &&
      IsFindEnabled(QOR::GeometricFindGeometryTypePlane, QOR::GeometricFindRelationshipTypeLiesOnPlane);
  if (!haveOneClass) return false;
  // The answer is kept in the scope for each class, as this is asked again for many targets. The
  // reference to the entry is filled in by the last line of the method.
  const auto [known, isNew] = scope_->planesOfRims.try_emplace(&plane);
  if (!isNew) return known->second;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  const auto isFlat = [&](int face) {
    return kernel.EntityGetGeometryClass(face) == EntityClass::Plane && !IgnoreEntity(face);
  };
  const auto isRim = [&](const RefDefPair& pair) {
    return kernel.EntityIsEdge(pair.entity) && std::ranges::any_of(kernel.EdgeGetFaces(pair.entity), isFlat);
  };
  return known->second = std::ranges::all_of(plane.GetMemberRefDefPairs(), isRim);
}

bool GeometricFinder::IsPlaneTold(const FoundRelationshipData& record) {
  // Only a complete class can be judged: one that may still grow could gain a member that is no
  // rim.
  const FoundRelationship* const plane = record.GetCompleteClass(kSamePlane);
  return plane && HoldsOnlyRimsOfFlatFaces(*plane);
}

bool GeometricFinder::FindRelationshipsOfType(const Pairs& seeds, const Pairs& targets, Type type, Info* info,
                                              Relationships* relationships) {
  // Neither side may be empty. The handlers pass this false on as a failure, so it does not mean
  // that nothing was found.
  if (seeds.empty() || targets.empty()) return false;
  // Equivalent seeds are marked together, so one that is completed speaks for all, and the first
  // can be used to look up the result.
  const bool isCompleted = std::ranges::any_of(
      seeds, [&](const RefDefPair& seed) { return IsRefDefPairCompletedForRelationshipType(seed, type); });
  if (isCompleted) {
    if (relationships) *relationships = cache_->GetFoundRelationships(seeds.front(), type);
    return true;
  }

  ClassSides classes;
  if (!CollectClasses(seeds, targets, type, info, classes)) return false;
  if (type == QOR::GeometricFindRelationshipTypeLiesOnPlane) {
    // CollectClasses has already swapped the sides where needed, so the planes are the targets
    // here, whichever side the seed was on.
    std::erase_if(classes.targets, [this](const FoundRelationship* plane) { return HoldsOnlyRimsOfFlatFaces(*plane); });
  }
  Relationships created;
  // Axes in one plane make a single relationship of all their classes, while other types make one
  // for each combination. A seed class A with targets B and C gives one plane of A, B and C here,
  // but A with B and A with C below.
  if (type == QOR::GeometricFindRelationshipTypeCoplaxis) {
    Members members;
    for (const Relationships* const side : {&classes.seeds, &classes.targets}) {
      std::ranges::transform(*side, std::back_inserter(members), Unwrap);
    }
    // Having no members is no failure: nothing is made, and the result is still true.
    if (!members.empty() && !CreateFoundRelationships(members, type, info, &created)) return false;
  } else if (!CreateRelationshipsBetweenGroups(type, classes, info, created)) {
    return false;
  }
  if (relationships) *relationships = created;
  return true;
}

// The classes of the seeds and of the targets, each once.
bool GeometricFinder::CollectClasses(const Pairs& seeds, const Pairs& targets, Type type, const Info* info,
                                     ClassSides& classes) {
  // Without an info the code is taken as 0, and each pair is wanted. The code matters only for
  // lies on plane and lies on axis.
  const Sides sides = GetSides(type, info ? info->index : 0);
  const auto isWanted = [&](const RefDefPair& pair) { return !info || info->refDefPairSet.contains(pair); };
  // These types hold for certain targets only, those in the pair set of the info: perpendicular
  // when limited to touching, symmetric, tangent, tangent at edge and lies on edge. For the others
  // each target counts.
  const bool onlySomeTargets = type == QOR::GeometricFindRelationshipTypePerpendicular
                                   ? options_->GetFindPerpendicularMode() == QOR::FindPerpendicularModeTouching
                                   : type == QOR::GeometricFindRelationshipTypeSymmetric ||
                                         (IsTolerant(type) && type != QOR::GeometricFindRelationshipTypeLiesOnCurve);
  // On edges the pair set limits the points as well, so a seed needs to be in it too.
  const bool onlySomeSeeds = type == QOR::GeometricFindRelationshipTypeLiesOnEdge;

  // Shared by both sides on purpose: a class that was collected for one side is not listed again
  // for the other, so no class is related to itself. It stays with the side that is collected
  // first.
  std::set<FoundRelationship*> known;
  const auto collect = [&](const Pairs& pairs, Type classType, bool onlySome, Relationships& side) {
    const NearbyPairs nearby(*cache_, pairs, classType);
    for (int i = 0; i < static_cast<int>(pairs.size()); ++i) {
      if (onlySome && !isWanted(pairs[i])) continue;
      const std::optional<Relationships> found = CompleteSeedAmong(nearby, i);
      // An empty optional is a failure. It ends the work for strict types, while the tolerant ones
      // pass over this pair and go on with the rest.
      if (!found && !IsTolerant(type)) return false;
      if (!found) continue;
      for (FoundRelationship* const relationship : GetClassesOnCurve(type, classType, pairs[i], *found)) {
        if (known.insert(relationship).second) side.push_back(relationship);
      }
    }
    return true;
  };
  const auto collectTargets = [&] { return collect(targets, sides.targets, onlySomeTargets, classes.targets); };
  const auto collectSeeds = [&] { return collect(seeds, sides.seeds, onlySomeSeeds, classes.seeds); };
  if (type == QOR::GeometricFindRelationshipTypeLiesOnCurve) {
    // The result can be ignored because this type is tolerant, for which collecting does not fail.
    // Curves come first: when no target is one, the classes of the points need not be searched,
    // and the call succeeds with nothing to make.
    collectTargets();
    return classes.targets.empty() || collectSeeds();
  }
  if (!collectSeeds() || !collectTargets()) return false;
  // Last, because each side had to be completed by the class type that belongs to it before the
  // two change places.
  if (sides.areSwapped) std::swap(classes.seeds, classes.targets);
  return true;
}

// For points on curves: of a point's class the one that it was made of, and only targets that are curves.
GeometricFinder::Relationships GeometricFinder::GetClassesOnCurve(Type type, Type classType, const RefDefPair& pair,
                                                                  const Relationships& found) {
  if (!IsLiesOnCurveOrEdge(type)) return found;
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (classType == kSameCentre) {
    const bool isPoint = found.size() == 1 && kernel.EntityGetGeometryClass(pair.entity) == EntityClass::Point;
    const Relationships finer = isPoint ? cache_->GetFoundRelationships(pair, kIdentical) : Relationships();
    const auto count = [](const Relationships& classes) { return classes.front()->GetMemberRefDefPairs().size(); };
    // The identical class is taken only when it covers as much as the same-centre class. If both
    // hold 3 pairs, the finer one says the same; if it holds 2 of 3, something else shares the
    // centre, and the wider class stays. The finer list is filled only when there is one wider
    // class, so both have a front to count.
    return finer.size() == 1 && count(finer) == count(found) ? finer : found;
  }
  if (type == QOR::GeometricFindRelationshipTypeLiesOnEdge) return found;
  Relationships curves;
  std::ranges::copy_if(found, std::back_inserter(curves), [&kernel](const FoundRelationship* relationship) {
    // One member that is a curve is enough to keep the whole class.
    return std::ranges::any_of(relationship->GetMemberRefDefPairs(),
                               [&kernel](const RefDefPair& member) { return kernel.EntityIsCurve(member.entity); });
  });
  return curves;
}

bool GeometricFinder::CreateRelationshipsBetweenGroups(Type type, const ClassSides& classes, Info* info,
                                                       Relationships& created) {
  // Each class of one side meets each of the other, so 2 seeds and 3 targets give up to 6 calls. A
  // failure ends it, and FindRelationshipsOfType then hands out nothing.
  for (FoundRelationship* const a : classes.seeds) {
    const ClassesByInstance inInstances = GetClassesByInstance(*a);
    for (FoundRelationship* const b : classes.targets) {
      Members members{{a, nullptr}, {b, nullptr}};
      if (type == QOR::GeometricFindRelationshipTypeSymmetric) {
        // Symmetric classes keep the instance they are seen in, and so never move into the part as
        // the branch below does.
        members = {Unwrap(a), Unwrap(b)};
      } else if (const auto both = FindInSameInstance(inInstances, *b)) {
        // What holds within one part is made there, and once.
        if (IsAnyCompleted(*both->first, type) || IsAnyCompleted(*both->second, type)) continue;
        members = {{both->first, nullptr}, {both->second, nullptr}};
      }
      Relationships made;
      if (!CreateFoundRelationships(members, type, info, &made)) return false;
      created.insert(created.end(), made.begin(), made.end());
    }
  }
  return true;
}

bool GeometricFinder::IsAnyCompleted(const FoundRelationship& relationship, Type type) const {
  // A single completed pair decides, as in FindRelationshipsOfType.
  return std::ranges::any_of(relationship.GetMemberRefDefPairs(), [&](const RefDefPair& pair) {
    return IsRefDefPairCompletedForRelationshipType(pair, type);
  });
}

}  // namespace VOVERAD019
