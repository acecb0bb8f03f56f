/*
 * Answers which blends an edit gives another radius, which sides beside them stay, and which blend
 * follows or gives way across a wall. FindResizedBlends gathers tags from the operations and from
 * changed relations; IsResized asks the set that the manager holds and widens it to blends tied as
 * alike. IsRadiusHeld, FindSidesThatStay and FindResizedBlendAcross build on IsResized, so a
 * resized blend does not count as held. GivesWayToWall starts from the walls that the edit means
 * and walks from corner to corner.
 */
#include "relations/ResizedBlends.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <optional>
#include <set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/TangentFaces.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureManagerBase.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/ChangedRelation.h"
#include "relations/ECWalker.h"
#include "relations/EquivalenceClass.h"
#include "relations/Lugs.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

// Whether that is true of a blend, or of one that it is tied to as alike.
template <class Is>
bool IsAnyAlike(const ConfigureManagerBase& manager, int blend, const Is& is) {
  // Walks the ties outwards from the blend itself, which is asked first, and stops at the first
  // that fits. With a tied to b and b to c, asking about a also reaches c.
  ECWalker::Classes visited;
  std::vector<int> alike = {blend};
  // By index, since push_back below may move the list while it is walked.
  for (std::size_t i = 0; i < alike.size(); ++i) {
    if (is(alike[i])) return true;
    for (const int other : manager.GetEntitiesTiedAsAlike(alike[i], visited))
      if (!std::ranges::count(alike, other)) alike.push_back(other);
  }
  return false;
}

// By relations or classes.
std::vector<int> FindBlendsOnAxisOf(Interaction& interaction, int blend) {
  std::vector<RefDefPair> pairs;
  for (const Reference* const own : Reference::FindInteractionReferences(&interaction, blend)) {
    for (const Relation* const relation : own->GetRelations())
      if (relation->GetRelationType() == QOR::RelationTypeConcentric && !relation->IsRelaxed())
        for (const ReferenceBase* const end : relation->GetReferences()) pairs.push_back(end->GetRefDefPair());
    for (const EquivalenceClass* const direct : own->GetEquivalenceClasses())
      for (const EquivalenceClass* const wider : direct->GetAllUsingClasses()) {
        if (wider->GetClassType() != QOR::EquivalenceClassTypeSameAxis) continue;
        const std::vector<RefDefPair> members = wider->GetAllReferences();
        pairs.insert(pairs.end(), members.begin(), members.end());
      }
  }
  std::vector<int> blends;
  // What lies in an instance is left out, as the callers go on with the bare tag. A blend that
  // both a relation and a class put on the axis is listed twice.
  for (const RefDefPair& pair : pairs)
    if (pair.entity != blend && !pair.instance && interaction.Model()->EntityIsBlend(pair.entity))
      blends.push_back(pair.entity);
  return blends;
}

// Between which a relation says how far they are apart. In a drawing that can be the size of what lies between them.
std::vector<int> GetSides(const Relation& relation) {
  std::vector<int> ends;
  for (const ReferenceBase* const end : relation.GetReferences()) ends.push_back(end->GetEntityTag());
  BXUtils kernel;
  // A single end on an edge stands for what that edge joins: for an edge e between a and b the
  // answer is a and b, not e. Other relations give their own ends, however many, so callers check
  // for two.
  return ends.size() == 1 && kernel.EntityIsEdge(ends[0]) ? kernel.EdgeGetAdjacentEdges(ends[0]) : ends;
}

std::vector<int> GetUnders(const ConfigureManagerBase& manager, int blend) {
  std::vector<int> unders;
  manager.GetInteraction()->Model()->EntityGetBlendUnders(blend, unders);
  return unders;
}

std::vector<int> GetBeside(int entity) {
  BXUtils kernel;
  return kernel.EntityIsFace(entity)   ? kernel.FaceGetAdjacentFaces(entity)
         : kernel.EntityIsEdge(entity) ? kernel.EdgeGetAdjacentEdges(entity)
                                       : std::vector<int>();
}

// The sides of each wall that the edit may be about: both, or in a drawing the one that is dragged.
std::vector<std::vector<int>> GetWallsMeant(const ConfigureManagerBase& manager) {
  const OperationsManager& operations = *manager.GetInteraction()->GetOperationsManager();
  std::vector<std::vector<int>> walls;
  for (const Relation* const relation : operations.GetRelationsMeant()) {
    walls.push_back(GetSides(*relation));
    // IsAnyBetween reads a list of one as a dragged edge, so a relation with a single side must
    // not stay in.
    if (walls.back().size() != 2) walls.pop_back();
  }
  QOR::OperationType drag{};
  if (manager.GetInteraction()->GetProfiles().empty() || !operations.GetPositionalDragType(drag)) return walls;
  const auto holds = [](const Relation* relation) {
    return relation->GetRelationType() == QOR::RelationTypeFixed && !relation->IsRelaxed();
  };
  if (std::ranges::none_of(manager.GetInteraction()->GetRelations(), holds)) return walls;  // the other side goes along
  std::vector<RefDefPair> seeds;
  operations.GetSeedData(seeds);
  for (const RefDefPair& seed : seeds)
    if (manager.GetInteraction()->EntityIsProfileEdge(seed.entity)) walls.push_back({seed.entity});
  return walls;
}

// Whether a distance in a drawing holds across lines of a direction. One from a line does so beside that alone.
bool HoldsAcross(const Relation& relation, const Dir& along) {
  // The first end that is a line decides. Without one it takes two points that do not lie one
  // behind the other in the direction: with along (1,0,0), points (0,0,0) and (0,5,0) hold across,
  // while (0,0,0) and (5,0,0) do not.
  std::vector<Vec> points;
  for (const ReferenceBase* const end : relation.GetReferences()) {
    const GeometryData data(end->GetRefDefPair());
    if (data.GetType() == QOR::GeometricFindGeometryTypeLine) return AreDirsParallel(data.GetDirection(), along);
    points.push_back(data.GetPosition());
  }
  // Coincident points have to be ruled out before the Dir is made, since their difference has no
  // direction.
  return points.size() == 2 && !ArePositionsCoincident(points[0], points[1]) &&
         !AreDirsParallel(Dir(points[1] - points[0]), along);
}

// Whether the host holds a side in its place, also by its distances from others.
bool IsHeldInPlace(Interaction& interaction, int side, const Dir& along) {
  // Follows distances from entity to entity until one is fixed. If the side has a distance from b,
  // and b one from a fixed c, it is held through both. The known set ends the walk where distances
  // form a ring.
  std::vector<int> reached = {side};
  std::set<int> known = {side};
  for (std::size_t i = 0; i < reached.size(); ++i)
    for (const Reference* const own : Reference::FindInteractionReferences(&interaction, reached[i]))
      for (const Relation* const relation : own->GetRelations()) {
        if (relation->IsRelaxed()) continue;
        if (relation->GetRelationType() == QOR::RelationTypeFixed) return true;
        if (TraitsOf(relation->GetRelationType()).gap != RelationTraits::Gap::Value || !HoldsAcross(*relation, along))
          continue;
        for (const ReferenceBase* const end : relation->GetReferences())
          if (known.insert(end->GetEntityTag()).second) reached.push_back(end->GetEntityTag());
      }
  return false;
}

// Whether what lies across a dragged side stays behind. Else the wall goes along as thick as it is.
bool IsLeftAcross(Interaction& interaction, int dragged, const std::vector<int>& sides) {
  const Dir along = GeometryData(RefDefPair{dragged, nullptr}).GetDirection();
  return std::ranges::any_of(sides, [&](int side) {
    return AreDirsParallel(GeometryData(RefDefPair{side, nullptr}).GetDirection(), along) &&
           IsHeldInPlace(interaction, side, along);
  });
}

// Whether one of some walls tells how thick that between two blends is. It is as thick behind the next corner where
// that has one axis, too.
bool IsAnyBetween(const std::vector<std::vector<int>>& walls, const ConfigureManagerBase& manager, int blend,
                  int across) {
  const auto isBesideAny = [](int other, const std::vector<int>& sides) {
    return std::ranges::any_of(sides, [&](int side) { return std::ranges::count(GetBeside(side), other) > 0; });
  };
  // Pairs of blends that face each other across the wall, beginning with the one asked about. Each
  // is tested against the walls before the pairs at the next corners join the list, so a thickness
  // given on one stretch also counts further on.
  std::vector<std::pair<int, int>> corners = {{blend, across}};
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const std::vector<int> own = GetUnders(manager, corners[i].first), others = GetUnders(manager, corners[i].second);
    // A wall of two sides fits if one lies under each blend. A wall of one fits if the dragged
    // side lies under the first blend and something parallel under the second stays where it is.
    const auto leadsTo = [&](const std::vector<int>& wall, const std::vector<int>& from, const std::vector<int>& to) {
      if (!std::ranges::count(from, wall[0])) return false;
      return wall.size() == 1 ? IsLeftAcross(*manager.GetInteraction(), wall[0], to)
                              : std::ranges::count(to, wall[1]) > 0;
    };
    // Both ways round, as the first side of a wall may belong to either blend.
    const auto leadsAcross = [&](const std::vector<int>& wall) {
      return leadsTo(wall, own, others) || leadsTo(wall, others, own);
    };
    if (std::ranges::any_of(walls, leadsAcross)) return true;
    // The next corner is reached over a side of the first blend, and its partner on the same axis
    // must lie beside a side of the second. Pairs already listed are left out, else the walk would
    // go back and forth along the same side.
    for (const int side : own)
      for (const int next : GetBeside(side))
        for (const int nextAcross : FindBlendsOnAxisOf(*manager.GetInteraction(), next)) {
          const std::pair<int, int> corner{next, nextAcross};
          if (isBesideAny(nextAcross, others) && !std::ranges::count(corners, corner)) corners.push_back(corner);
        }
  }
  return false;
}

// The eye of a crank or an ear does, and its sides lean. The corner of a plate goes along them.
bool StaysAboutBore(BXUtils& kernel, int face) {
  return IsEye(kernel, face) && (IsEndOfEar(kernel, face) || !FindEyesThatStay(kernel, face).empty());
}

// The nose of a cam does not: its sides lean.
bool RoundsDrawnCorner(int arc) {
  const std::optional<SmoothArc> corner = FindRoundCorner(arc);
  return corner && !corner->opposite;
}

// What a section shows of a fillet has its radius where the plane runs across, but not where it runs along it, about a
// boss.
bool IsArcAcross(Interaction& interaction, int arc, int face) {
  GeometryDefinition definition;
  double radius = 0;
  // A face without a blend radius passes as it is. For a fillet of radius 3 an arc of radius 3
  // counts, and one of radius 20 about the boss does not.
  return !interaction.Model()->EntityGetBlendRadius(face, radius) ||
         (BXUtils().EntityGetGeometryDefinition(arc, definition) == EntityClass::Circle &&
          IsEqualLinear(radius, definition.radius));
}

}  // namespace

std::set<int> FindResizedBlends(Interaction& interaction) {
  const OperationsManager& operations = *interaction.GetOperationsManager();
  std::vector<int> resized;
  operations.GetBlendsForRadiusChangeBehaviourControl(resized);
  for (Relation* const relation : operations.GetRelationsMeant()) {
    const QOR::RelationType type = relation->GetRelationType();
    const bool isOfRadius =
        type == QOR::RelationTypeRadius || type == QOR::RelationTypeMinorRadius || type == QOR::RelationTypeEqualRadius;
    // A relation that keeps its value resizes nothing, so only changed ones add their ends.
    if (!isOfRadius || !IsChanged(operations, relation)) continue;
    for (const ReferenceBase* const end : relation->GetReferences()) {
      const int entity = end->GetEntityTag();
      resized.push_back(entity);
      // An end in a drawing can come from faces of the model; these are resized with it if the arc
      // shows their radius.
      std::ranges::copy_if(interaction.GetSourceEntities(entity), std::back_inserter(resized),
                           [&](int face) { return IsArcAcross(interaction, entity, face); });
    }
  }
  return {resized.begin(), resized.end()};
}

bool IsResized(const ConfigureManagerBase& manager, int blend) {
  const std::set<int>& resized = manager.GetResizedBlends();
  return !resized.empty() && IsAnyAlike(manager, blend, [&](int own) { return resized.contains(own); });
}

bool IsRadiusHeld(const ConfigureManagerBase& manager, int blend) {
  // Being resized wins: the radius relation that the edit changes would otherwise hold the very
  // blend that it resizes. A relation on a blend tied as alike holds this one too.
  return !IsResized(manager, blend) && IsAnyAlike(manager, blend, [&](int face) {
    return std::ranges::any_of(
        std::array{QOR::RelationTypeRadius, QOR::RelationTypeFixed, QOR::RelationTypeRigid},
        [&](auto type) { return manager.GetInteraction()->EntityHasRelationOfType(face, type); });
  });
}

std::vector<std::vector<int>> FindSidesThatStay(const ConfigureManagerBase& manager, int blend,
                                                const std::vector<int>& unders) {
  // Each inner list is a group that stays together. Sides a and b give {{a}, {b}}, or {{a, b}} for
  // a face that turns by more than a quarter.
  std::vector<std::vector<int>> stay;
  BXUtils kernel;
  const bool isFace = kernel.EntityIsFace(blend);
  if (!IsResized(manager, blend) || !(isFace ? !StaysAboutBore(kernel, blend) : RoundsDrawnCorner(blend))) return stay;
  const bool stayTogether = isFace && TurnsByMoreThanQuarter(kernel, blend);
  for (const int under : unders) {
    Interaction& interaction = *manager.GetInteraction();
    // A side that is itself a blend, or that leans between lugs, gets no place in a group.
    if (interaction.Model()->EntityIsBlend(under) || LeansBetweenLugs(interaction, under)) continue;
    if (stay.empty() || !stayTogether) stay.emplace_back();
    stay.back().push_back(under);
  }
  return stay;
}

bool IsSideOfResizedEnd(const ConfigureManagerBase& manager, int side) {
  BXUtils kernel;
  if (manager.GetResizedBlends().empty() || !kernel.FaceIsPlanar(side)) return false;
  const auto isParallel = [&](int other) {
    return other != side && kernel.FaceIsPlanar(other) &&
           AreDirsParallel(kernel.FaceGetPlaneNormal(side), kernel.FaceGetPlaneNormal(other));
  };
  // Goes from the side over a smooth neighbour to another plane parallel to the first. In a slot
  // with sides a and b and a round end e, a leads over e to b, and the answer is whether e is
  // resized. That comes last, as it walks the ties.
  return std::ranges::any_of(kernel.FaceGetSmoothlyAdjacentFaces(side, true), [&](int end) {
    return std::ranges::any_of(kernel.FaceGetSmoothlyAdjacentFaces(end, true), isParallel) && IsResized(manager, end);
  });
}

int FindResizedBlendAcross(const ConfigureManagerBase& manager, int blend) {
  const std::vector<int> across = FindBlendsOnAxisOf(*manager.GetInteraction(), blend);  // most have none
  const auto found = std::ranges::find_if(across, [&](int other) { return IsResized(manager, other); });
  // A blend that is resized itself, or whose radius is held, does not follow another, so it gets 0
  // even with a resized one on its axis. Of several the first is taken.
  return found == across.end() || IsResized(manager, blend) || IsRadiusHeld(manager, blend) ? 0 : *found;
}

bool GivesWayToWall(const ConfigureManagerBase& manager, int blend) {
  const std::vector<std::vector<int>> walls = GetWallsMeant(manager);  // mostly none
  return !walls.empty() && !IsRadiusHeld(manager, blend) && IsAnyAlike(manager, blend, [&](int own) {
    return std::ranges::any_of(FindBlendsOnAxisOf(*manager.GetInteraction(), own), [&](int other) {
      // Of two on one axis the smaller gives way: with radii 2 and 5 that is the one of 2, and the
      // one of 5 does so only where the 2 is held. With equal radii it also takes a held partner.
      // The radius compared is that of the alike blend at the wall, which need not be the one
      // asked about.
      return IsAnyBetween(walls, manager, own, other) &&
             (BXUtils().EntityGetRadius(own) < BXUtils().EntityGetRadius(other) || IsRadiusHeld(manager, other));
    });
  });
}

namespace {

// Whether it lies beside a blend that gets another radius, or one on the axis of such a blend.
bool IsBesideResized(const ConfigureManagerBase& manager, int side) {
  return std::ranges::any_of(GetBeside(side), [&manager](int blend) {
    return IsResized(manager, blend) || FindResizedBlendAcross(manager, blend) != 0;
  });
}

}  // namespace

std::vector<int> FindFacesBesideBoth(const ConfigureManagerBase& manager, int blend, int across) {
  // A face that lies under both blends is listed twice.
  std::vector<int> faces = GetUnders(manager, blend);
  const std::vector<int> others = GetUnders(manager, across);
  faces.insert(faces.end(), others.begin(), others.end());
  std::erase_if(faces, [&](int face) { return manager.GetInteraction()->Model()->EntityIsBlend(face); });
  const OperationsManager& operations = *manager.GetInteraction()->GetOperationsManager();
  const auto parts = [&](Relation* relation) {
    const std::vector<int> sides = GetSides(*relation);
    // A radius relation on an arc is left out, because GetSides would give the two neighbours of
    // the arc as though the relation were a distance between them.
    return relation->GetRelationType() != QOR::RelationTypeRadius && sides.size() == 2 &&
           IsChanged(operations, relation) &&
           std::ranges::all_of(sides, [&](int side) { return IsBesideResized(manager, side); });
  };
  // One such relation lets go of all the faces, since keeping them would work against the distance
  // that the edit changes.
  if (std::ranges::any_of(operations.GetRelationsMeant(), parts)) faces.clear();
  return faces;
}

}  // namespace VOVERAD019
