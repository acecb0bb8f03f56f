/*
 * Completes the tangent, symmetric and on-edge findings of a seed with the pairs of entities
 * between which they hold. Each Process method takes the identical class of the seed, has its
 * members tested against the targets of a finding where that is still needed, and passes the
 * filled info to FindRelationshipsOfType, so the evidence has to be gathered before that call. At
 * the end the whole class is marked completed for the type, which spares the other members a
 * search. The tangent and symmetric tests read that same mark through GetGeometryToSearch, so it
 * must not be set earlier.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "interaction/InteractionBase.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/LiesOnFinder.h"
#include "relations/finder/MirrorNeighbours.h"
#include "relations/finder/RelationQuery.h"
#include "relations/finder/RelationshipTypes.h"

// A seed that is tangent, symmetric or on an edge stands for all entities identical to it. Here the others are tested
// too, so that the relationship between the classes knows between which entities it holds.

namespace VOVERAD019 {
namespace {

bool IsLineOrPoint(const GeometryData& data) {
  return data.GetType() == QOR::GeometricFindGeometryTypeLine || data.GetType() == QOR::GeometricFindGeometryTypePoint;
}

}  // namespace

// Asks with a list, so an identical class made earlier is found again and not built twice. The
// answer is empty when no relationship comes of it, as for an entity that the filter leaves out,
// and callers must cope with that.
GeometricFinder::Pairs GeometricFinder::GetIdenticalClass(const RefDefPair& seed) {
  Relationships identical;
  CreateEquivalenceRelationships({seed}, kIdentical, &identical);
  return identical.empty() ? Pairs() : identical.front()->GetMemberRefDefPairs();
}

// The geometry of an entity that is still to be searched for the type; null for others.
const GeometryData* GeometricFinder::GetGeometryToSearch(const RefDefPair& pair, Type type) {
  const FoundRelationshipData& record = cache_->GetOrCreateFoundRelationshipData(pair);
  const GeometryData& geometry = record.GetGeometryData();
  // The bound on the geometry type stands before IsFindEnabled, so that this is asked only about
  // types below the maximum.
  const bool isWanted = desiredTypes_.test(type) && !record.IsRelationshipTypeCompleted(type) &&
                        geometry.GetType() < QOR::GeometricFindGeometryTypeMax &&
                        IsFindEnabled(geometry.GetType(), type);
  return isWanted ? &geometry : nullptr;
}

// Tests each member of the seed's class against each target, as the match of surfaces was only
// noted and not tested before.
bool GeometricFinder::ProcessTangentFoundData(const RefDefPair& seed, Findings& findings) {
  const Pairs members = GetIdenticalClass(seed);
  // Straight lines and points of a sketch have no tangency of their own.
  const auto getGeometry = [this](const RefDefPair& pair) {
    const GeometryData* const geometry = GetGeometryToSearch(pair, kTangent);
    const bool isLeftOut =
        geometry && IsLineOrPoint(*geometry) && interaction_ && BaseOf(interaction_)->IsSketchEntity(pair.entity);
    return isLeftOut ? nullptr : geometry;
  };
  // Faces of one body can only touch at an edge, which is another relationship: nothing to ask among thousands of them.
  using Home = std::pair<Instance*, QORBody>;
  const auto homeOf = [this](const RefDefPair& pair) {
    return BXUtils().EntityIsFace(pair.entity) ? std::optional(Home(pair.instance, GetBodyOfEntity(pair.entity)))
                                               : std::nullopt;
  };
  std::optional<Home> home = members.empty() ? std::nullopt : homeOf(members.front());
  // Skipping by body is only right if all members are faces of one body in one instance. If f1 and
  // f2 are of body B, a target in B is skipped and one in C is tested; if f2 were of C, nothing
  // would be skipped.
  if (!std::ranges::all_of(members, [&](const RefDefPair& member) { return homeOf(member) == home; })) home.reset();
  const auto [first, last] = findings.others.equal_range(kTangent);
  for (auto finding = first; finding != last && !members.empty(); ++finding) {
    auto& [info, targets] = finding->second;
    for (const RefDefPair& target : targets) {
      // The matching has already proved this target against the seed and noted its contact, so the
      // pair is taken without a test.
      if (info.refDefPairSet.contains(target)) {
        info.satisfyingPairs.emplace_back(seed, target);
        continue;
      }
      if (home && homeOf(target) == home) continue;
      const GeometryData* const geometry = getGeometry(target);
      if (!geometry) continue;
      for (const RefDefPair& member : members) {
        const GeometryData* const own = getGeometry(member);
        bool areGeometriesTangent = false;
        std::vector<Vec> contacts;
        // The returned answer decides; areGeometriesTangent is only needed for the call.
        if (!own || !CheckTangent(*own, *geometry, areGeometriesTangent, &contacts)) continue;
        info.refDefPairSet.insert(target);
        info.satisfyingPairs.emplace_back(member, target);
        // A target may touch several members, and each pair is noted, but only the first contact
        // is kept for it.
        if (!contacts.empty()) info.touchPositionMap.emplace(target, contacts.front());
      }
    }
    // Without a single proven pair the finding is dropped: tangent surfaces whose entities do not
    // touch make no relationship.
    if (!info.satisfyingPairs.empty()) FindRelationshipsOfType({seed}, targets, kTangent, &info);
  }
  cache_->SetRefDefPairsCompletedForRelationshipType(members, kTangent);
  return true;
}

bool GeometricFinder::ProcessSymmetricFoundData(const RefDefPair& seed, Findings& findings) {
  const Pairs members = GetIdenticalClass(seed);
  const auto [first, last] = findings.others.equal_range(kSymmetric);
  for (auto finding = first; finding != last; ++finding) {
    auto& [info, targets] = finding->second;
    AddSymmetricPairs(members, targets, info);
    Relationships created;
    // A failure leaves before the class is marked, so it does not count as searched.
    if (!FindRelationshipsOfType(members, targets, kSymmetric, &info, &created)) return false;
    // The marks below are kept for a plane or the like, and symmetry about a point gets none.
    if (BXUtils().EntityGetGeometryClass(info.refDefPair.entity) == EntityClass::Point) continue;
    for (const FoundRelationship* const relationship : created) {
      if (relationship->IsSelfSymmetry()) continue;
      // Both sides are marked for this plane, so that the image does not find the same symmetry
      // again from its side.
      cache_->SetRefDefPairsCompletedForSymmetryWith(relationship->GetMemberRefDefPairs(),
                                                     relationship->GetAuxiliarRefDefPair(0));
    }
  }
  cache_->SetRefDefPairsCompletedForRelationshipType(members, kSymmetric);
  return true;
}

// Of vertices of profiles one pair is enough.
void GeometricFinder::AddSymmetricPairs(const Pairs& members, const Pairs& targets, FoundRelationshipAuxInfo& info) {
  BXUtils kernel;
  const GeometryData plane(info.refDefPair);
  const MirrorNeighbours neighbours(plane, targets);
  for (const RefDefPair& member : members) {
    const GeometryData* const own = GetGeometryToSearch(member, kSymmetric);
    if (!own) continue;
    const bool isTopology = kernel.EntityIsFaceEdgeOrVertex(member.entity);
    const bool isVertex = BaseOf(interaction_)->EntityIsProfileOrSketchVertex(member.entity);
    // The neighbours are positions in targets, so the list must stay as it was when they were
    // built.
    for (const int position : neighbours.Find(member)) {
      const RefDefPair& target = targets[position];
      const GeometryData* const other = GetGeometryToSearch(target, kSymmetric);
      // The cheap checks come first and the query last. Faces, edges and vertices are paired only
      // among themselves, not with construction geometry. The query may have no answer, and the
      // comparison with true counts that as a no.
      if (!other || kernel.EntityIsFaceEdgeOrVertex(target.entity) != isTopology ||
          (isVertex && !info.satisfyingPairs.empty() &&
           BaseOf(interaction_)->EntityIsProfileOrSketchVertex(target.entity)) ||
          GetRelationQuery()->DoSymmetricIsSatisfiedQuery(*own, *other, plane) != true)
        continue;
      info.refDefPairSet.insert(target);
      info.satisfyingPairs.emplace_back(member, target);
    }
  }
}

bool GeometricFinder::ProcessLiesOnEdgeFoundData(const RefDefPair& seed, Findings& findings) {
  Pairs members = GetIdenticalClass(seed);
  // The class can be empty, and then the seed stands in for it, so that it is tested and marked
  // all the same.
  if (members.empty()) members = {seed};
  bool isDone = true;
  const auto [first, last] = findings.others.equal_range(kLiesOnEdge);
  for (auto finding = first; finding != last && isDone; ++finding) {
    auto& [info, targets] = finding->second;
    // The flag tells who lies on whom. FindRelationshipsOfType takes what lies first and what it
    // lies on second, hence the swapped arguments. When the seed is the point, its evidence was
    // noted during the matching.
    const bool isSeedOnTargets = info.flag;
    if (isSeedOnTargets) {
      isDone = FindRelationshipsOfType({seed}, targets, kLiesOnEdge, &info);
    } else {
      AddPointsOnEdges(members, targets, info);
      isDone = FindRelationshipsOfType(targets, members, kLiesOnEdge, &info);
    }
  }
  cache_->SetRefDefPairsCompletedForRelationshipType(members, kLiesOnEdge);
  return isDone;
}

void GeometricFinder::AddPointsOnEdges(const Pairs& edges, const Pairs& points, FoundRelationshipAuxInfo& info) {
  for (const RefDefPair& edge : edges) {
    for (const RefDefPair& point : points) {
      // A point is tested until one edge holds it, and is then paired with the edges that follow
      // without a test, as they are identical. With edges e1 and e2, a point within e1 gives both
      // pairs from one test; one that fails on e1 is tested again on e2.
      if (!info.refDefPairSet.contains(point)) {
        const LiesOnFinder::LiesOnEdge place =
            GetLiesOnFinder().CheckLiesOnEdge(cache_->GetOrCreateFoundRelationshipData(point).GetGeometryData(),
                                              cache_->GetOrCreateFoundRelationshipData(edge).GetGeometryData());
        if (!place.isWithinEdge) continue;
        info.refDefPairSet.insert({point, edge});
        if (place.parameter) info.parameterMap.emplace(point, *place.parameter);
      }
      info.satisfyingPairs.emplace_back(point, edge);
    }
  }
}

}  // namespace VOVERAD019
