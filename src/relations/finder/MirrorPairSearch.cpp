/*
 * Searches a group of members, single entities or whole classes, for pairs that are images about
 * symmetry planes. When one list of planes holds for all members, Run sorts their entities by
 * distance from each plane and passes on only pairs that could be images; otherwise it tries every
 * pair. Both ways end in SearchPair, which goes down through classes to their entities and fills
 * the public results. A stop by the host travels up as a missing value and then as false.
 */
#include "relations/finder/MirrorPairSearch.h"

#include <algorithm>

#include "geometry/Tolerances.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/MirrorNeighbours.h"

namespace VOVERAD019 {
namespace {

// The members of a class, where its instance puts them.
std::vector<FoundRelationshipMember> GetPlacedMembers(const FoundRelationshipMember& member) {
  std::vector<FoundRelationshipMember> members = member.GetMemberRelationship()->GetMembers();
  Instance* const instance = member.GetMemberInstance();
  if (!instance) return members;
  for (FoundRelationshipMember& inner : members) {
    // The instance of the class replaces that of the inner member. A nested class gets it too, so
    // its own members are placed when GetPlacedMembers opens it in turn.
    inner = inner.IsRefDefPairMember() ? FoundRelationshipMember({inner.GetMemberData()->entity, instance})
                                       : FoundRelationshipMember(inner.GetMemberRelationship(), instance);
  }
  return members;
}

// What a class shares, named as it is seen, which tells the space that it lies in.
GeometryData GetSharedGeometry(const FoundRelationshipMember& member) {
  const GeometryData shared = member.GetGeometryData();
  if (!member.GetMemberInstance()) return shared;
  GeometryData seen;
  seen.SetGeometryData({shared.GetRefDefPair().entity, member.GetMemberInstance()}, shared.GetSubType());
  return seen;
}

// Of many entities, those that lie where the images of another one would about some planes.
class PossibleImages {
 public:
  using Members = std::vector<FoundRelationshipMember>;

  PossibleImages(GeometricFinder& finder, Members members, const std::vector<SymmetryPlaneDefPair>& planes)
      : members_(std::move(members)) {
    std::vector<RefDefPair> pairs;
    for (const FoundRelationshipMember& member : members_) {
      // One class among the members leaves neighbours_ empty, and Get then returns all members.
      if (!member.IsRefDefPairMember()) return;
      pairs.push_back(*member.GetMemberData());
    }
    for (const SymmetryPlaneDefPair& plane : planes) {
      neighbours_.emplace_back(finder.GetSymmetryFinder().GetPlane(plane), pairs);
    }
  }

  Members Get(const FoundRelationshipMember& member) const {
    if (neighbours_.empty() || !member.IsRefDefPairMember()) return members_;
    // Merges the finds of several planes: positions 1 and 4 about one and 4 and 6 about another
    // give 1, 4, 6, each tried once.
    std::set<int> positions;
    for (const MirrorNeighbours& neighbours : neighbours_) {
      const std::vector<int> near = neighbours.Find(*member.GetMemberData());
      positions.insert(near.begin(), near.end());
    }
    Members possible;
    for (const int position : positions) possible.push_back(members_[position]);
    return possible;
  }

 private:
  const Members members_;
  std::vector<MirrorNeighbours> neighbours_;  // for each plane; none when not all members are entities
};

}  // namespace

bool MirrorPairSearch::Run() {
  allowsOwnImages_ =
      finder_.GetSelfSymmetricBehaviour() == QOR::SelfSymmetricBehaviourTypeAutomatic &&
      (FoundRelationship::IsECRelationshipType(type_) || type_ == QOR::GeometricFindRelationshipTypeCoplaxis);
  if (const std::optional<Planes> planes = GetSharedPlanes()) {
    if (planes->empty()) return true;
    sortedPlanes_ = *planes;
    pairsOnPlane_ = !finder_.GetSymmetryFinder().LieAllPlanesWith(members_.front().GetRefDefPairs().front());
    return SearchBuckets(*planes);
  }
  for (int i = 0; i < static_cast<int>(members_.size()); ++i) {
    // Starting at i also tries a member as its own image, so three members give 6 searches instead
    // of 3.
    for (int j = allowsOwnImages_ ? i : i + 1; j < static_cast<int>(members_.size()); ++j) {
      if (!SearchPair(i, j)) return false;
    }
  }
  return true;
}

std::optional<MirrorPairSearch::Planes> MirrorPairSearch::GetSharedPlanes() const {
  switch (type_) {
    case QOR::GeometricFindRelationshipTypeLiesOnPlane:
    case QOR::GeometricFindRelationshipTypeLiesOnAxis:
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
    case QOR::GeometricFindRelationshipTypeLiesOnCurve:
      return std::nullopt;
    default:
      break;
  }
  GeometricFinder::SymmetryFinder& symmetry = finder_.GetSymmetryFinder();
  const std::vector<RefDefPair> pairs = members_.front().GetRefDefPairs();
  if (pairs.empty()) return std::nullopt;
  const RefDefPair& first = pairs.front();
  if (!symmetry.LieAllPlanesWith(first)) {
    const QORBody body = finder_.GetBodyOfEntity(first.entity);
    // One list serves all members only if every entity is without an instance and on the same
    // body. The planes of the first entity then stand for the rest.
    const bool isOneBody =
        body.IsNotNull() && std::ranges::all_of(Member::CollectRefDefPairs(members_), [&](const RefDefPair& pair) {
          return !pair.instance && finder_.GetBodyOfEntity(pair.entity) == body;
        });
    if (!isOneBody) return std::nullopt;
    return symmetry.GetPlanesBetween(GeometryData(first), GeometryData(first));
  }
  Planes planes;
  for (const RefDefPair& plane : symmetry.GetSymmetryPlanes()) planes.emplace_back(plane, nullptr);
  // An empty list would make Run finish without a search, so a lack of planes is returned as no
  // value, which leads to trying every pair.
  return planes.empty() ? std::nullopt : std::optional(planes);
}

// Images lie at one distance on different sides, so only such members are compared, and only about planes that have
// any.
bool MirrorPairSearch::SearchBuckets(const Planes& planes) {
  GeometricFinder::SymmetryFinder& symmetry = finder_.GetSymmetryFinder();
  // Members of these types share a direction, so that of the first stands for all. A mirror keeps
  // the line of a direction only when its normal is parallel or perpendicular to it: a normal
  // halfway between x and y turns x into the line of y, so such a plane is left out.
  const bool isDirected =
      type_ == QOR::GeometricFindRelationshipTypeSameAxis || type_ == QOR::GeometricFindRelationshipTypeSameDirection;
  const Dir direction = members_.front().GetGeometryData().GetDirection();
  std::vector<std::vector<Entry>> entries(planes.size());
  for (int i = 0; i < static_cast<int>(members_.size()); ++i) {
    for (const RefDefPair& pair : members_[i].GetRefDefPairs()) {
      const auto sides = symmetry.ComputeSensesAboutSymmetryPlanes({pair}, planes);
      for (std::size_t p = 0; p < planes.size(); ++p) entries[p].push_back({i, sides[p]});
    }
  }

  std::vector<Bucket> buckets;
  for (std::size_t p = 0; p < planes.size(); ++p) {
    const Dir& normal = symmetry.GetPlane(planes[p]).GetDirection();
    const bool isOblique =
        isDirected && !AreDirsParallel(normal, direction) && !AreDirsPerpendicular(normal, direction);
    std::vector<Bucket> ofPlane = SortByDistance(std::move(entries[p]));
    // One promising bucket keeps the plane with all its buckets. A plane without any is excluded,
    // so SearchPair does not look for it in pairs that other planes bring up.
    if (isOblique || std::ranges::none_of(ofPlane, [this](const Bucket& bucket) { return CanHaveImages(bucket); })) {
      excluded_.insert(planes[p]);
    } else {
      std::ranges::move(ofPlane, std::back_inserter(buckets));
    }
  }

  // Two members can meet in several buckets and about several planes. With the smaller index
  // first, the set has them searched once, as SearchPair covers all remaining planes together.
  std::set<std::pair<int, int>> possible;
  for (const Bucket& bucket : buckets) {
    for (auto a = bucket.begin(); a != bucket.end(); ++a) {
      for (auto b = a; b != bucket.end(); ++b) {
        const bool isOwnImage = a->member == b->member;
        // Two entries on the plane, with sense 0, count as one side unless pairsOnPlane_ is set.
        // One on the plane and one beside it differ in sense and go on.
        const bool areOnOneSide = a->side.sense == b->side.sense && (a->side.sense != 0 || !pairsOnPlane_);
        if (isOwnImage ? !allowsOwnImages_ : areOnOneSide) continue;
        possible.insert(std::minmax(a->member, b->member));
      }
    }
  }
  return std::ranges::all_of(possible, [this](const auto& pair) { return SearchPair(pair.first, pair.second); });
}

// Neighbours go together as long as they differ by less than a tenth of their sizes.
std::vector<MirrorPairSearch::Bucket> MirrorPairSearch::SortByDistance(std::vector<Entry> entries) const {
  std::ranges::stable_sort(entries, {}, [](const Entry& entry) { return entry.side.distance; });
  std::vector<Bucket> buckets;
  for (const Entry& entry : entries) {
    const Entry* const last = buckets.empty() ? nullptr : &buckets.back().back();
    // Each entry is measured against the one before it, not the first of the bucket, so a chain
    // can grow longer than the tolerance. With sizes of 10 the tolerance is 1, if LinearTolerance
    // is smaller: distances 5, 5.8 and 6.6 share a bucket, and 7.7 starts a new one.
    const double tolerance = last ? std::max(0.1 * std::min(entry.side.size, last->side.size), LinearTolerance) : 0;
    if (!last || entry.side.distance - last->side.distance >= tolerance) buckets.emplace_back();
    buckets.back().push_back(entry);
  }
  return buckets;
}

bool MirrorPairSearch::CanHaveImages(const Bucket& bucket) const {
  std::set<int> sides[2];
  for (const Entry& entry : bucket) {
    const bool isAutomatic = finder_.GetSelfSymmetricBehaviour() == QOR::SelfSymmetricBehaviourTypeAutomatic;
    if (entry.side.sense == 0 && (pairsOnPlane_ || isAutomatic)) return true;
    if (entry.side.sense != 0) sides[entry.side.sense > 0].insert(entry.member);
  }
  // It takes two different members across the plane: {3} against {3} fails, while {3} against {4},
  // or {3, 4} against {3, 4}, passes.
  return !sides[0].empty() && !sides[1].empty() && (sides[0].size() > 1 || sides[0] != sides[1]);
}

bool MirrorPairSearch::SearchPair(int i, int j) {
  const std::optional<Planes> planes = FindPlanesBetween(members_[i], members_[j], excluded_);
  if (!planes) return false;
  // Asked before anything is recorded, so the pair in hand leaves no results when the host stops.
  if (i != j && QOR::StaticData::IsStoppedAt(QOR::CodePositionSymmetryGrouping)) return false;
  // A plane can come back more than once, since cached planes are returned whatever is excluded.
  // Each time adds to memberPairs, but symmetries gets one record.
  PlaneSet known;
  for (const SymmetryPlaneDefPair& plane : *planes) {
    memberPairs[plane].emplace_back(members_[i], members_[j]);
    if (!known.insert(plane).second) continue;
    symmetries.push_back({i, j, plane});
    if (i != j) usedPlanes.insert(plane);
  }
  return true;
}

std::optional<MirrorPairSearch::Planes> MirrorPairSearch::FindPlanesBetween(const Member& a, const Member& b,
                                                                            const PlaneSet& excluded) {
  if (a.IsRefDefPairMember() && b.IsRefDefPairMember()) {
    return FindPlanesBetweenEntities(*a.GetMemberData(), *b.GetMemberData(), excluded);
  }
  if (!a.IsRefDefPairMember() && !b.IsRefDefPairMember()) return FindPlanesBetweenClasses(a, b, excluded);

  // An entity of a profile can be the image of one in a class.
  const Member& entity = a.IsRefDefPairMember() ? a : b;
  const Member& other = a.IsRefDefPairMember() ? b : a;
  Planes found;
  if (!BaseOf(finder_.GetInteraction())->IsProfileOrSketchEntity(entity.GetMemberData()->entity)) return found;
  // Planes found with one member are excluded for the next, as one matching member is enough for a
  // plane.
  PlaneSet known = excluded;
  for (const Member& member : other.GetMemberRelationship()->GetMembers()) {
    const std::optional<Planes> planes = FindPlanesBetween(member, entity, known);
    if (!planes || QOR::StaticData::IsStoppedAt(QOR::CodePositionSymmetryGroupingPair)) return std::nullopt;
    known.insert(planes->begin(), planes->end());
    found.insert(found.end(), planes->begin(), planes->end());
  }
  return found;
}

std::optional<MirrorPairSearch::Planes> MirrorPairSearch::FindPlanesBetweenEntities(const RefDefPair& a,
                                                                                    const RefDefPair& b,
                                                                                    const PlaneSet& excluded) {
  GeometricFinderCache& cache = finder_.GetFoundData();
  if (const auto known = cache.GetFoundRelationshipMemberSymmetryInfo(a, b)) return known;
  const FindRelationshipTypes symmetric = FindRelationshipTypes().set(QOR::GeometricFindRelationshipTypeSymmetric);
  for (const RefDefPair& pair : {a, b}) {
    if (finder_.FilterRelationshipTypesForRefDefPair(symmetric, pair).none()) return Planes();
  }
  const Planes found = finder_.GetSymmetryFinder().FindSymmetryInAnySpace(
      cache.GetOrCreateFoundRelationshipData(a).GetGeometryData(),
      cache.GetOrCreateFoundRelationshipData(b).GetGeometryData(), false, excluded);
  // An empty result is not stored here, so such a pair is searched again next time;
  // FindPlanesBetweenClasses stores empty ones too.
  if (!found.empty()) cache.AddFoundRelationshipMemberSymmetryInfo(a, b, found);
  return found;
}

std::optional<MirrorPairSearch::Planes> MirrorPairSearch::FindPlanesBetweenClasses(const Member& a, const Member& b,
                                                                                   const PlaneSet& excluded) {
  GeometricFinderCache& cache = finder_.GetFoundData();
  if (const auto known = cache.GetFoundRelationshipMemberSymmetryInfo(a, b)) return known;
  const Type type = a.GetMemberRelationship()->GetType();
  // What the classes share must be symmetric first.
  const bool sharesPlace = type == b.GetMemberRelationship()->GetType() &&
                           type != QOR::GeometricFindRelationshipTypeSameDirection &&
                           type != QOR::GeometricFindRelationshipTypeSameShape;
  Planes found;
  // Where the classes share a place, this one check spares comparing their members when it finds
  // no plane. Other classes have their members compared straight away.
  if (!sharesPlace || !finder_.GetSymmetryFinder()
                           .FindSymmetryInAnySpace(GetSharedGeometry(a), GetSharedGeometry(b), true, excluded)
                           .empty()) {
    PlaneSet known = excluded;
    // When Run had no shared planes, sortedPlanes_ is empty and every member of b is offered.
    const PossibleImages images(finder_, GetPlacedMembers(b), sortedPlanes_);
    for (const Member& member : GetPlacedMembers(a)) {
      for (const Member& other : images.Get(member)) {
        const std::optional<Planes> planes = FindPlanesBetween(member, other, known);
        // Returning here skips the cache, so an unfinished list is not taken for the full result
        // later.
        if (!planes || QOR::StaticData::IsStoppedAt(QOR::CodePositionSymmetryGroupingPair)) return std::nullopt;
        known.insert(planes->begin(), planes->end());
        found.insert(found.end(), planes->begin(), planes->end());
      }
    }
  }
  cache.AddFoundRelationshipMemberSymmetryInfo(a, b, found);
  return found;
}

}  // namespace VOVERAD019
