/*
 * Answers which combinations from two lists of entities satisfy a given relationship type. The
 * public query initialises the finder if needed and picks a helper by type; the results come back
 * as two parallel lists, in which equal indexes belong together. Some types need more than one
 * test per combination: symmetry uses up its images, tangency without a position needs one shared
 * contact, and offsets are read from the model before geometry is compared. Perpendicular lines
 * are first narrowed to those that are connected, meet, or share a blend or chamfer, and only then
 * compared by direction. A separate check tells whether two pairs lie in the same space.
 */
#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/QORPart.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/LiesOnFinder.h"
#include "relations/finder/OffsetFinder.h"
#include "relations/finder/RelationQuery.h"
#include "relations/offsets/OffsetEntityGroup.h"
#include "relations/offsets/OffsetEntityPair.h"
#include "solver/geometry/GeometryData.h"

// Which entities of two lists stand in a relationship, for those who ask without a find.

namespace VOVERAD019 {
namespace {

using Pairs = GeometricFinder::Pairs;
using SatisfyingPairs = GeometricFinder::SatisfyingPairs;
using Conditions = GeometricFinder::Conditions;

// The braces hold two iterators, so one geometry is built from each pair, in the order of the
// list.
std::vector<GeometryData> GetGeometries(const Pairs& pairs) { return {pairs.begin(), pairs.end()}; }

// Both lists must grow together, since only the index ties a to b.
void Add(SatisfyingPairs& found, const RefDefPair& a, const RefDefPair& b) {
  found.first.push_back(a);
  found.second.push_back(b);
}

// Both orders are tried: either of the two can be the point.
SatisfyingPairs FindAll(const Pairs& first, const Pairs& second, const auto& test) {
  SatisfyingPairs found;
  const std::vector<GeometryData> others = GetGeometries(second);
  for (const GeometryData& a : GetGeometries(first)) {
    for (const GeometryData& b : others) {
      // The test gets the entity of the first list as its first argument, so a test that depends
      // on order must try both ways itself. Nothing is used up here: one entity can appear in
      // several results.
      if (test(a, b)) Add(found, a.GetRefDefPair(), b.GetRefDefPair());
    }
  }
  return found;
}

// Each entity has one mirror image at most.
SatisfyingPairs FindSymmetric(Interaction& interaction, RelationQuery& query, const Pairs& first, const Pairs& second,
                              const RefDefPair& planePair) {
  const GeometryData plane(planePair);
  SatisfyingPairs found;
  GeometricFinder::PairSet used;
  const std::vector<GeometryData> others = GetGeometries(second);
  for (const GeometryData& a : GetGeometries(first)) {
    // Takes the first match in list order, not the best one. A query that gives no answer counts
    // as not symmetric.
    const auto image = std::ranges::find_if(others, [&](const GeometryData& b) {
      if (used.contains(b.GetRefDefPair())) return false;
      if (!query.DoSymmetricIsSatisfiedQuery(a, b, plane).value_or(false)) return false;
      // Two vertices must pass a further test; a vertex against anything else is settled by the
      // query alone.
      const bool areVertices = BaseOf(interaction).EntityIsProfileOrSketchVertex(a.GetRefDefPair().entity) &&
                               BaseOf(interaction).EntityIsProfileOrSketchVertex(b.GetRefDefPair().entity);
      return !areVertices || query.DoSymmetricVertexTests(a, b, plane);
    });
    if (image == others.end()) continue;
    Add(found, a.GetRefDefPair(), image->GetRefDefPair());
    // Both sides are used up, so a couple is not reported again in reverse. With entities 1 and 2
    // in both lists and mirrored, 1 takes 2; when 2 then looks for its image, 1 is no longer
    // available.
    used.insert({a.GetRefDefPair(), image->GetRefDefPair()});
  }
  return found;
}

// Without a position all must touch at the same one.
SatisfyingPairs FindTangent(GeometricFinder& finder, const Pairs& first, const Pairs& second, const Vec* position) {
  // The first contact of the first tangent pair, kept as the reference for all later ones.
  std::optional<Vec> common;
  bool isScattered = false;
  SatisfyingPairs found = FindAll(first, second, [&](const GeometryData& a, const GeometryData& b) {
    // Once contacts are scattered the result is lost anyway, so the remaining combinations skip
    // the costly check.
    if (isScattered || !IsCurveGeometryType(a.GetType()) || !IsCurveGeometryType(b.GetType())) return false;
    bool areTangent = false;
    std::vector<Vec> contacts;
    if (!finder.CheckTangent(a, b, areTangent, &contacts) || contacts.empty()) return false;
    const auto isAt = [](const Vec& expected) {
      return [&expected](const Vec& contact) { return ArePositionsCoincident(contact, expected); };
    };
    // With a given position one matching contact is enough, and a pair that touches elsewhere is
    // dropped without affecting the others.
    if (position) return std::ranges::any_of(contacts, isAt(*position));
    if (!common) common = contacts.front();
    // Here every contact must match, even within one pair. Contacts at (0, 0, 0) and (5, 0, 0)
    // make the whole search return nothing, including pairs already found.
    isScattered = !std::ranges::all_of(contacts, isAt(*common));
    return !isScattered;
  });
  return isScattered ? SatisfyingPairs() : found;
}

// The position narrows the result only when both entities are edges; otherwise the tangency check
// alone decides. For two edges, one of the vertices reported by that check must coincide with the
// position, so an empty vertex list means no match.
SatisfyingPairs FindTangentAtEdge(GeometricFinder& finder, BXUtils& kernel, const Pairs& first, const Pairs& second,
                                  const Vec* position) {
  return FindAll(first, second, [&](const GeometryData& from, const GeometryData& to) {
    const RefDefPair a = from.GetRefDefPair();
    const RefDefPair b = to.GetRefDefPair();
    std::vector<int> vertices;
    if (!finder.CheckTangentAtEdge(a, b, &vertices)) return false;
    if (!position || !kernel.EntityIsEdge(a.entity) || !kernel.EntityIsEdge(b.entity)) return true;
    return std::ranges::any_of(vertices, [&](int vertex) {
      return ArePositionsCoincident(GeometryData({vertex, nullptr}).GetPosition(), *position);
    });
  });
}

// Curves that the model ties as offsets come first; what they leave is compared by its geometry.
class OffsetPairs {
 public:
  // Good for one search: Find moves the result out and the used entities are not reset. The
  // interaction is held by reference and must outlive the object.
  OffsetPairs(Interaction& interaction, double value) : interaction_(interaction), value_(value) {}

  SatisfyingPairs Find(const Pairs& first, const Pairs& second) {
    FindLabelled(first, second);
    const Pairs remaining[] = {GetUnused(first), GetUnused(second)};
    // Entities already tied by the model are left out, so they cannot be paired a second time by
    // geometry.
    if (!remaining[0].empty() && !remaining[1].empty()) FindByGeometry(remaining[0], remaining[1]);
    return std::move(found_);
  }

 private:
  void FindLabelled(const Pairs& first, const Pairs& second) {
    BXUtils& kernel = BaseOf(interaction_).GetBXUtils();
    for (const RefDefPair& a : first) {
      // Checked only before the inner loop, so one entity of the first list can still collect
      // several offsets from the second, while each of those is taken once.
      if (used_.contains(a)) continue;
      for (const RefDefPair& b : second) {
        double offset = 0;
        // The model's tie has a direction, so both are asked; the second call runs only if the
        // first finds nothing, and the distance comes from the one that succeeds.
        const bool isOffset = !used_.contains(b) && (kernel.EntityIsOffsetCurveOf(a.entity, b.entity, &offset) ||
                                                     kernel.EntityIsOffsetCurveOf(b.entity, a.entity, &offset));
        if (!isOffset || !IsEqualLinear(offset, value_)) continue;
        Add(found_, a, b);
        used_.insert({a, b});
      }
    }
  }

  Pairs GetUnused(const Pairs& pairs) const {
    Pairs unused;
    std::ranges::copy_if(pairs, std::back_inserter(unused),
                         [this](const RefDefPair& pair) { return !used_.contains(pair); });
    return unused;
  }

  // Both lists go into the groups together, because a group can only relate its own members. Two
  // members of the same list may share a group, but just combinations across the lists are
  // reported.
  void FindByGeometry(const Pairs& first, const Pairs& second) {
    Pairs all = first;
    all.insert(all.end(), second.begin(), second.end());
    const std::vector<std::unique_ptr<OffsetEntityGroup>> groups = MakeGroups(GetGeometries(all));
    for (const RefDefPair& a : first) {
      for (const RefDefPair& b : second) {
        const bool isOffset = std::ranges::any_of(groups, [&](const auto& group) {
          OffsetEntityPair pair;
          return group->IsFoundOffsetEntityPair(a.entity, b.entity, &pair) && IsEqualLinear(pair.offset, value_);
        });
        if (isOffset) Add(found_, a, b);
      }
    }
  }

  // All that can be offsets of each other.
  std::vector<std::unique_ptr<OffsetEntityGroup>> MakeGroups(std::vector<GeometryData> geometries) const {
    std::vector<std::unique_ptr<OffsetEntityGroup>> groups;
    while (!geometries.empty()) {
      // A copy, not a reference: the partition moves elements around while its test still reads
      // the base.
      const GeometryData base = geometries.front();
      const auto others =
          std::stable_partition(geometries.begin(), geometries.end(), [&base](const GeometryData& other) {
            // The base is matched by identity, so it always leaves the list and the loop ends. The
            // others are compared with the base, not with one another.
            return other.GetRefDefPair() == base.GetRefDefPair() ||
                   GeometricFinder::OffsetFinder::CheckGeometricOffset(base, other);
          });
      Pairs members;
      for (auto member = geometries.begin(); member != others; ++member) {
        // The stable order keeps the base in front, where it is accepted once; its repeats, as
        // when an entity is in both lists, are skipped. Entities 1, 2, 1, 3 with 3 offset from 1
        // give the group 1, 3; then 2 remains alone and forms none.
        if (members.empty() || member->GetRefDefPair() != base.GetRefDefPair())
          members.push_back(member->GetRefDefPair());
      }
      geometries.erase(geometries.begin(), others);
      if (members.size() > 1) groups.push_back(std::make_unique<OffsetEntityGroup>(&interaction_, members));
    }
    return groups;
  }

  Interaction& interaction_;
  const double value_;
  GeometricFinder::PairSet used_;
  SatisfyingPairs found_;
};

}  // namespace

// The conditions are read by type: the plane for symmetry, the position for both kinds of
// tangency, the value for offsets. An unsupported type gives the same empty result as a search
// without matches.
SatisfyingPairs GeometricFinder::FindRDPsThatSatisfyRelation(Type type, const Pairs& first, const Pairs& second,
                                                             const Conditions& conditions) {
  if (!interaction_) return {};
  if (!IsInitialised()) Initialise(true, interaction_->GetGeometricFindOptions());
  switch (type) {
    case QOR::GeometricFindRelationshipTypeSymmetric:
      return FindSymmetric(*interaction_, *GetRelationQuery(), first, second, conditions.symmetryPlane);
    case QOR::GeometricFindRelationshipTypeTangent:
      return FindTangent(*this, first, second, conditions.position);
    case QOR::GeometricFindRelationshipTypeTangentAtEdge:
      return FindTangentAtEdge(*this, BaseOf(interaction_)->GetBXUtils(), first, second, conditions.position);
    case QOR::GeometricFindRelationshipTypeOffset:
      return OffsetPairs(*interaction_, conditions.value).Find(first, second);
    case QOR::GeometricFindRelationshipTypeLiesOnEdge:
      return FindAll(first, second, [this](const GeometryData& a, const GeometryData& b) {
        // Either entity can be the one that lies on the other, so the check runs both ways.
        return liesOnFinder_->CheckLiesOnEdge(a, b).isWithinEdge || liesOnFinder_->CheckLiesOnEdge(b, a).isWithinEdge;
      });
    case QOR::GeometricFindRelationshipTypeLiesOnCurve: {
      const auto liesOn = [this](const GeometryData& point, const GeometryData& curve) {
        // The types are checked first, so the finder is only given something like a point together
        // with a curve.
        return IsPointLikeGeometryType(point.GetType()) && IsCurveGeometryType(curve.GetType()) &&
               liesOnFinder_->CheckLiesOnCurve(point, curve).isOnCurve;
      };
      return FindAll(first, second,
                     [&](const GeometryData& a, const GeometryData& b) { return liesOn(a, b) || liesOn(b, a); });
    }
    case QOR::GeometricFindRelationshipTypePerpendicular: {
      FoundRelationshipAuxInfo candidates;
      CollectPerpendicularCandidatePairs(candidates, first, second);
      SatisfyingPairs found;
      // Candidates are chosen by how the lines are joined, not by angle, so the directions still
      // have to be compared.
      for (const auto& [a, b] : candidates.satisfyingPairs) {
        if (AreDirectionsPerpendicular(GeometryData(a), GeometryData(b))) Add(found, a, b);
      }
      return found;
    }
    default:
      return {};
  }
}

// Adds to what info already holds. Anything but straight profile or sketch edges is ignored in
// both lists.
void GeometricFinder::CollectPerpendicularCandidatePairs(FoundRelationshipAuxInfo& info, const Pairs& first,
                                                         const Pairs& second) {
  const auto getLines = [this](const Pairs& pairs) {
    Pairs lines;
    std::ranges::copy_if(pairs, std::back_inserter(lines), [this](const RefDefPair& pair) {
      return BaseOf(interaction_)->EntityIsProfileOrSketchEdge(pair.entity) &&
             BaseOf(interaction_)->GetBXUtils().EntityIsLinear(pair.entity);
    });
    return lines;
  };
  const Pairs others = getLines(second);
  std::map<int, std::vector<int>> connected;
  // One entry per distinct edge, so connections are looked up once even if an edge is listed
  // repeatedly, and the lookups below always find their entry.
  for (const RefDefPair& b : others) connected.try_emplace(b.entity);
  for (auto& [edge, edges] : connected) edges = EdgesAreConnected(edge);
  for (const RefDefPair& a : getLines(first)) {
    for (const RefDefPair& b : others) {
      // The prepared list is searched first; the geometric and model queries run only when it does
      // not already connect the two.
      const bool isCandidate = std::ranges::count(connected[b.entity], a.entity) ||
                               LinearEdgesMeetAtCommonPoint(b.entity, a.entity) ||
                               EdgesAreChamferedOrBlended(b.entity, a.entity);
      if (!isCandidate) continue;
      info.satisfyingPairs.emplace_back(a, b);
      info.refDefPairSet.insert({a, b});
    }
  }
}

bool GeometricFinder::EdgesAreChamferedOrBlended(int edge1, int edge2) {
  // True when the two edges have a dependent in common; an edge without dependents shares nothing.
  // This also joins lines that a blend or chamfer keeps from touching.
  const auto share = [&](const auto& getDependents) {
    std::vector<int> dependents[2];
    getDependents(edge1, dependents[0]);
    getDependents(edge2, dependents[1]);
    return std::ranges::find_first_of(dependents[0], dependents[1]) != dependents[0].end();
  };
  return share([this](int edge, std::vector<int>& blends) {
           BaseOf(interaction_)->Model()->EntityGetDependentBlends(edge, blends);
         }) ||
         share([this](int edge, std::vector<int>& chamfers) {
           BaseOf(interaction_)->Model()->EntityGetDependentChamfers(edge, &chamfers);
         });
}

// Treats the edges as endless lines to find where they come closest, then requires that point to
// lie on both edges. With one edge along x from 0 to 10, an upright edge crossing at x = 4 meets
// it, though no end is shared; one at x = 12 does not, because the first edge stops short.
bool GeometricFinder::LinearEdgesMeetAtCommonPoint(int edge1, int edge2) {
  const GeometryData lines[] = {GeometryData({edge1, nullptr}), GeometryData({edge2, nullptr})};
  for (const GeometryData& line : lines) {
    if (line.GetType() != QOR::GeometricFindGeometryTypeLine) return false;
  }
  Vec nearest[2];
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  int topology = 0;
  return GetClosestPointsOfLines(lines[0].GetPosition(), lines[0].GetDirection(), lines[1].GetPosition(),
                                 lines[1].GetDirection(), &nearest[0], &nearest[1]) &&
         ArePositionsCoincident(nearest[0], nearest[1]) &&
         kernel.EdgeContainsPosition(edge1, nearest[0], &topology, true) &&
         kernel.EdgeContainsPosition(edge2, nearest[0], &topology, true);
}

bool GeometricFinder::AreRefDefPairsInSameSpace(const RefDefPair& a, const RefDefPair& b) {
  // Two placed entities share the assembly's space, even when their instances differ.
  if (a.instance && b.instance) return true;
  const QORBody bodyA = GetBodyOfEntity(a.entity);
  const QORBody bodyB = GetBodyOfEntity(b.entity);
  // What belongs to no body lies in the assembly, as instances do.
  const auto isInAssembly = [](const RefDefPair& pair, const QORBody& body) {
    return pair.instance || !body.IsNotNull();
  };
  // With a body missing, both must be in the assembly: an instance and a bodiless entity match,
  // but an entity inside an unplaced body does not match a bodiless one.
  if (!bodyA.IsNotNull() || !bodyB.IsNotNull()) return isInAssembly(a, bodyA) && isInAssembly(b, bodyB);
  // Two instances have returned above, so equality here means that neither is placed. Different
  // bodies still share a space when they belong to the same part.
  return a.instance == b.instance &&
         (bodyA == bodyB || QORPart(interaction_, bodyA, true) == QORPart(interaction_, bodyB, true));
}

}  // namespace VOVERAD019
