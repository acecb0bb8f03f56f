// What ties edges and points of profiles and sketches.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "interaction/Interaction.h"
#include "interaction/Part.h"
#include "interaction/Reference.h"
#include "interaction/base/QORPart.h"
#include "relations/Relation.h"
#include "relations/finder/GeometricFinder.h"
#include "relations/finder/GeometricFinderCache.h"
#include "relations/finder/GeometryComparison.h"
#include "relations/finder/RelationshipTypes.h"
#include "relations/redundancy/RedundantConditionFinder.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"

namespace VOVERAD019 {
namespace {

using Pairs = RedundantConditionFinder::Pairs;
using Subsets = RedundantConditionFinder::Subsets;
using Found = RedundantConditionFinder::Found;
using Type = RedundantConditionType;

// Falls back from the part to the single profile that holds the entity, and to an empty list when
// there is neither, so callers can loop without a check.
std::vector<Profile*> GetProfilesOfPart(Interaction& interaction, int entity) {
  const QORPart part(&interaction, entity);
  if (part.GetPart()) return part.GetPart()->GetProfiles();
  return part.GetProfile() ? std::vector<Profile*>{part.GetProfile()} : std::vector<Profile*>();
}

// The x direction is fetched only because the call returns it. Planes that differ just in their x
// axis therefore compare as the same plane.
GeometryData GetPlane(const Profile& profile) {
  Vec position;
  Dir normal, xDirection;
  profile.GetPlaneDefinition(position, normal, xDirection);
  return GeometryData::CreatePlane(position, normal);
}

// Whether two of the curves that meet in a point are different, and symmetric about the plane.
class SymmetricCurvesOfPoint {
 public:
  SymmetricCurvesOfPoint(Interaction& interaction, GeometricFinder& finder, FoundRelationship& symmetry)
      : interaction_(interaction), finder_(finder), symmetry_(symmetry) {}

  // Looks at the first side only and stops at the first edge that settles it. With edges A and B
  // at a vertex, both symmetric about the plane, A is remembered and yields false, then B is
  // compared with A and yields true unless the two curves are identical. One symmetric edge alone
  // does not suffice.
  bool ImplyTheSymmetry() {
    const FoundRelationship* const points = symmetry_.GetMembers().front().GetMemberRelationship();
    if (!points) return false;
    BXUtils& kernel = interaction_.GetBXUtils();
    for (const RefDefPair& point : points->GetMemberRefDefPairs()) {
      if (!kernel.EntityIsVertex(point.entity)) continue;
      for (const int edge : kernel.VertexGetOrientedEdges(point.entity)) {
        if (DiffersFromOthers({edge, nullptr})) return true;
      }
    }
    return false;
  }

 private:
  // The symmetries of the edge are known as users of that of the point.
  bool DiffersFromOthers(const RefDefPair& edge) {
    bool isDifferent = false;
    const auto symmetries = finder_.CompleteSeedForRelationshipType(edge, nullptr, kSymmetric);
    for (FoundRelationship* const symmetry : symmetries.value_or(GeometricFinder::Relationships())) {
      if (symmetry->IsSelfSymmetry()) continue;
      if (!(symmetry->GetAuxiliarRefDefPair(0) == symmetry_.GetAuxiliarRefDefPair(0))) continue;
      // Recorded before the comparison, so it holds for the remembered edge too.
      // FindRedundantConditionsOfSymmetricProfilePoints skips a point symmetry that has users,
      // which keeps it from being reported again.
      symmetry->AddUsedRelationship(&symmetry_);
      const GeometryData curve(edge);
      if (first_) {
        isDifferent = !CompareGeometryData(curve, *first_).isIdentical;
      } else {
        first_ = curve;
      }
    }
    return isDifferent;
  }

  Interaction& interaction_;
  GeometricFinder& finder_;
  FoundRelationship& symmetry_;
  // The first symmetric curve met, kept over all edges and vertices of one check; later ones are
  // measured against it. Each symmetry therefore needs a new object.
  std::optional<GeometryData> first_;
};

}  // namespace

// Lines of profiles in one plane share that plane, and circles in it a direction.
void RedundantConditionFinder::FindRedundantConditionsOfCoplanarProfileCurves(const RefDefPair& pair, Type type,
                                                                              Found& found) {
  BXUtils& kernel = interaction_.GetBXUtils();
  // Any type other than CoplanarProfileLines is handled as circles, here and where the valid types
  // are set below.
  const EntityClass wanted = type == Type::CoplanarProfileLines ? EntityClass::Line : EntityClass::Circle;
  Profile* own = nullptr;
  // The call fills in own, so the null test has to come after it.
  if (!kernel.EntityIsEdge(pair.entity) || !interaction_.IsProfileEntity(pair.entity, &own) || !own) return;
  if (kernel.EntityGetGeometryDefinition(pair.entity) != wanted) return;

  const GeometryData plane = GetPlane(*own);
  Pairs edges;
  for (const Profile* const profile : GetProfilesOfPart(interaction_, pair.entity)) {
    const GeometryData other = GetPlane(*profile);
    // The pair's own profile is taken without a comparison; any other must lie in the same plane.
    const bool isCoplanar = profile == own || ArePlanesCoincident(plane.GetPosition(), plane.GetDirection(),
                                                                  other.GetPosition(), other.GetDirection());
    if (!isCoplanar) continue;
    for (const QORBody& body : profile->GetWireBodies()) {
      for (const int edge : GetEdgesOfWireBody(body)) {
        if (kernel.EntityGetGeometryDefinition(edge) == wanted) edges.push_back({edge, nullptr});
      }
    }
  }
  if (edges.size() < 2) return;
  auto condition = std::make_unique<RedundantCondition>(type, edges);
  if (type == Type::CoplanarProfileLines) {
    condition->SetValidForType(QOR::GeometricFindRelationshipTypeCoplaxis);
    condition->SetConditionGeometry(plane);
  } else {
    condition->SetValidForType(QOR::GeometricFindRelationshipTypeSameDirection);
    condition->SetValidForType(QOR::GeometricFindRelationshipTypeLiesOnAxis);
  }
  found.made.push_back(std::move(condition));
}

const std::vector<int>& RedundantConditionFinder::GetEdgesOfWireBody(const QORBody& body) {
  // The slot is made first and filled only when new, so a body without edges is also asked just
  // once. The caller gets a reference into the cache, not a copy.
  const auto [edges, isNew] = edgesOfWireBody_.try_emplace(body);
  if (isNew) edges->second = body.GetEdges(interaction_.GetInterfaceVersion());
  return edges->second;
}

void RedundantConditionFinder::FindRedundantConditionsOfScalableProfiles(const RefDefPair& pair, Found& found) {
  if (pair.instance || interaction_.GetProfiles().empty()) return;
  RedundantCondition::PairSet scalable, visited;
  interaction_.DetermineScalableProfileEntities({pair}, scalable, visited);
  // The search starts from the pair alone, and a result of fewer than two entities ties nothing.
  if (scalable.size() < 2) return;
  found.Add(Type::ScalableProfile, Pairs(scalable.begin(), scalable.end()));
}

// The edges of one loop follow those of the other, which represent them.
void RedundantConditionFinder::FindRedundantConditionsOfLoopOffsetRelations(const RefDefPair& pair, Found& found) {
  if (interaction_.GetLoops().empty() || !interaction_.EntityIsProfileEdge(pair.entity)) return;
  for (Relation* const relation :
       interaction_.GetProfileModelUtils().ProfileEdgeGetUsingLoopOffsetRelations(pair.entity)) {
    // One condition covers all edges of the relation, so a later call for another of its edges
    // must not build it again.
    if (!doneLoopOffsets_.insert(relation).second) continue;
    Pairs representatives;
    Subsets others;
    // Shared by all rows, so an edge or cap edge that turns up again is taken once. Rows {a, b}
    // and {a, c} give the representatives {a} and the others {b} and {c}; after the insert below
    // the subsets are {a}, {b}, {c}.
    std::set<const Reference*, TaggedEntityPtrLessThan> used;
    std::vector<bool> senses;
    for (const std::vector<Reference*>& row : relation->CollectOffsetLoopEdgeMapping(senses)) {
      for (const Reference* const edge : row) {
        if (!used.insert(edge).second) continue;
        if (edge == row.front()) {
          representatives.push_back(edge->GetRefDefPair());
          continue;
        }
        others.push_back({edge->GetRefDefPair()});
        // A follower brings the cap edges next to it, each as a subset of its own. An edge without
        // an owning loop brings none.
        const Loop* const loop = edge->GetOwningLoop();
        for (const Reference* const cap : loop ? loop->GetAdjacentCapEdges(edge) : std::vector<Reference*>()) {
          if (used.insert(cap).second) others.push_back({cap->GetRefDefPair()});
        }
      }
    }
    // The representatives must be the first subset, since the index 0 given to Add names the
    // preferred one.
    others.insert(others.begin(), representatives);
    found.Add(Type::LoopOffsetRelation, others, 0);
  }
}

void RedundantConditionFinder::FindRedundantConditionsOfSymmetricProfilePoints(const RefDefPair& pair, Found& found) {
  if (!interaction_.IsProfileOrSketchEntity(pair.entity) ||
      interaction_.GetBXUtils().EntityGetGeometryClass(pair.entity) != EntityClass::Point ||
      !finder_.GetDesiredRelationshipTypes()[kSymmetric]) {
    return;
  }
  // The answer is final only once the finder has completed the symmetries of this pair. Until then
  // the loop below works on those found so far.
  found.isFinal = finder_.IsRefDefPairCompletedForRelationshipType(pair, kSymmetric);
  for (FoundRelationship* const symmetry : finder_.GetFoundData().GetFoundRelationships(pair, kSymmetric)) {
    // Both sides are read with at() below, so two members are needed. The test for users must come
    // before ImplyTheSymmetry, which adds users itself.
    if (!symmetry->GetUsingRelationships().empty() || symmetry->GetMemberCount() < 2) continue;
    if (!SymmetricCurvesOfPoint(interaction_, finder_, *symmetry).ImplyTheSymmetry()) continue;
    const FoundRelationship::Members& sides = symmetry->GetMembers();
    found.made.push_back(std::make_unique<RedundantCondition>(
        Type::SymmetricProfilePoint, kSymmetric, Subsets{sides.at(0).GetRefDefPairs(), sides.at(1).GetRefDefPairs()}));
  }
}

}  // namespace VOVERAD019
