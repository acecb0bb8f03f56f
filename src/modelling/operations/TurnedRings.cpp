#include "modelling/operations/TurnedRings.h"

#include <algorithm>
#include <optional>
#include <set>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/WireJoints.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CentrePoint.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/ChangedRelation.h"
#include "relations/HeldByHost.h"
#include "relations/Relation.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

using Pairs = std::vector<RefDefPair>;

// The sides that the edit turns, each with what it turns them against.
std::vector<Pairs> FindTurned(const OperationsManager& operations) {
  std::vector<Pairs> turned;
  const QOR::OperationType type = operations.GetFirstOperationType();
  if (type == QOR::OperationTypeDragRotate || type == QOR::OperationTypeEquivalenceClass) {
    Pairs seeds;
    operations.GetSeedData(seeds);
    for (const RefDefPair& seed : seeds) turned.push_back({seed});
  }
  if (type != QOR::OperationTypeRelation) return turned;
  for (Relation* const relation : operations.GetRelationsMeant()) {
    const QOR::RelationType kind = relation->GetRelationType();
    const bool isOfDirections = kind == QOR::RelationTypeAngle || kind == QOR::RelationTypePlanarAngle ||
                                kind == QOR::RelationTypeParallel || kind == QOR::RelationTypePerpendicular;
    if (!isOfDirections || !IsChanged(operations, relation)) continue;
    turned.emplace_back();
    for (const ReferenceBase* const end : relation->GetReferences()) turned.back().push_back(end->GetRefDefPair());
  }
  return turned;
}

// An arc with all that the host has said to lie about its middle, as its centre point or the bore of an eye.
std::vector<int> FindAbout(Interaction& interaction, int arc) {
  std::vector<int> about = {arc};
  const auto add = [&about](int entity) {
    if (!std::ranges::count(about, entity)) about.push_back(entity);
  };
  for (std::size_t i = 0; i < about.size(); ++i) {
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, about[i])) {
      for (const CentrePoint* const centre : OwnedPointsOf<CentrePoint>(*reference)) {
        add(centre->GetOwnerEntityReference()->GetEntityTag());
        add(centre->GetGeometryTag());
      }
      for (const Relation* const relation : reference->GetRelations()) {
        if (relation->GetRelationType() != QOR::RelationTypeConcentric || relation->IsRelaxed()) continue;
        for (const ReferenceBase* const end : relation->GetReferences()) add(end->GetEntityTag());
      }
    }
  }
  return about;
}

bool IsOfPlaces(QOR::RelationType type) {
  return type == QOR::RelationTypeDistance || type == QOR::RelationTypeDirectedDistance ||
         type == QOR::RelationTypeCoincident || type == QOR::RelationTypeTangent || type == QOR::RelationTypeCoPlanar ||
         type == QOR::RelationTypeFixed;
}

// Whether something is free to follow a ring: it stands alone, and the host ties it to nothing else.
bool GoesAlong(Interaction& interaction, int entity, const std::set<int>& ring) {
  const std::vector<int> about = FindAbout(interaction, entity);
  const auto leadsOn = [&](const Relation* relation) {
    return !relation->IsRelaxed() &&
           (relation->GetRelationType() == QOR::RelationTypeFixed ||
            std::ranges::any_of(relation->GetReferences(), [&](const ReferenceBase* end) {
              return !ring.contains(end->GetEntityTag()) && !std::ranges::count(about, end->GetEntityTag());
            }));
  };
  return std::ranges::none_of(about, [&](int each) {
    return BXUtils().EntityIsVertex(each) ||
           (BXUtils().EntityIsEdge(each) && !BXUtils().EdgeGetAdjacentEdges(each).empty()) ||
           std::ranges::any_of(Reference::FindInteractionReferences(&interaction, each), [&](const Reference* own) {
             return std::ranges::any_of(own->GetRelations(), leadsOn);
           });
  });
}

// In how many directions the host has said where an end lies, as seen from all that is no part of the ring.
int CountPlacesOf(Interaction& interaction, const std::vector<int>& end, const std::set<int>& ring) {
  std::set<const Relation*> known;
  int places = 0;
  for (const int entity : end) {
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, entity)) {
      for (const Relation* const relation : reference->GetRelations()) {
        if (!IsOfPlaces(relation->GetRelationType()) || relation->IsRelaxed() || !known.insert(relation).second)
          continue;
        const auto isElsewhere = [&ring](const ReferenceBase* each) { return !ring.contains(each->GetEntityTag()); };
        const auto other = std::ranges::find_if(relation->GetReferences(), isElsewhere);
        const bool isFixed = relation->GetRelationType() == QOR::RelationTypeFixed;
        if (!isFixed && other == relation->GetReferences().end()) continue;
        if (!isFixed && GoesAlong(interaction, (*other)->GetEntityTag(), ring)) continue;
        const bool isAtPoint = relation->GetRelationType() == QOR::RelationTypeCoincident &&
                               BXUtils().EntityGetGeometryClass((*other)->GetEntityTag()) == EntityClass::Point;
        places += isFixed || isAtPoint ? 2 : 1;
      }
    }
  }
  return places;
}

// What of a ring goes as one: nothing when the edit changes a size of it as well. Where one end has a place and the
// other one goes along something, that decides how long a slot gets: only its sides go on together.
KernelTags FindWhatGoesAsOne(Interaction& interaction, const OperationsManager& operations, const KernelTags& ring) {
  std::vector<int> ends[2];
  std::set<int> all(ring.begin(), ring.end());
  for (const int edge : ring) {
    if (BXUtils().EntityGetGeometryClass(edge) == EntityClass::Line) continue;
    std::vector<int>& end = ends[ends[0].empty() ? 0 : 1];
    end = FindAbout(interaction, edge);
    all.insert(end.begin(), end.end());
  }
  const auto isOwn = [&all](const ReferenceBase* each) { return all.contains(each->GetEntityTag()); };
  const auto isResized = [&](Relation* relation) {
    const auto& ends = relation->GetReferences();
    return !ends.empty() && std::ranges::all_of(ends, isOwn) && IsChanged(operations, relation);
  };
  if (std::ranges::any_of(operations.GetRelationsMeant(), isResized)) return {};
  const auto [less, more] =
      std::minmax({CountPlacesOf(interaction, ends[0], all), CountPlacesOf(interaction, ends[1], all)});
  if (less != 1 || more < 2) return ring;
  const std::optional<SmoothArc> end = FindRoundEnd(ends[0].front());
  return end && end->areParallel ? KernelTags(end->sides.begin(), end->sides.end()) : KernelTags();
}

}  // namespace

void HoldTurnedRings(Interaction& interaction, const OperationsManager& operations, Solver& solver) {
  if (BaseOf(&interaction)->GetProfiles().empty()) return;
  for (const Pairs& turned : FindTurned(operations)) {
    for (const RefDefPair& side : turned) {
      if (!BaseOf(&interaction)->IsProfileEntity(side.entity)) continue;
      const KernelTags ring = FindRingOfSide(side.entity);
      const auto isOther = [&](int edge) {
        const bool isLine = BXUtils().EntityGetGeometryClass(edge) == EntityClass::Line;
        return isLine && edge != side.entity &&
               (IsHeldByHost(interaction, edge) || std::ranges::count(turned, edge, &RefDefPair::entity) > 0);
      };
      if (ring.empty() || std::ranges::any_of(ring, isOther)) continue;
      std::vector<RefDefBehaviourPair> members;
      for (const int edge : FindWhatGoesAsOne(interaction, operations, ring)) {
        members.push_back({{edge, side.instance}, QOR::ReferenceBehaviourModelling});
      }
      if (!members.empty()) solver.MakeEntityGroup(members, false, nullptr, nullptr);
    }
  }
}

}  // namespace VOVERAD019
