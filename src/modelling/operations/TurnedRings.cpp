#include "modelling/operations/TurnedRings.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/WireJoints.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CentrePoint.h"
#include "modelling/operations/Operation.h"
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

std::vector<Relation*> FindRelations(Interaction& interaction, const std::vector<int>& entities) {
  std::vector<Relation*> found;
  for (const int entity : entities) {
    for (const Reference* const reference : Reference::FindInteractionReferences(&interaction, entity)) {
      for (Relation* const relation : reference->GetRelations()) {
        if (!relation->IsRelaxed() && !std::ranges::count(found, relation)) found.push_back(relation);
      }
    }
  }
  return found;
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
    }
    for (const Relation* const relation : FindRelations(interaction, {about[i]})) {
      if (relation->GetRelationType() != QOR::RelationTypeConcentric) continue;
      for (const ReferenceBase* const end : relation->GetReferences()) add(end->GetEntityTag());
    }
  }
  return about;
}

// The edges of a slot or link, and what lies about the middle of its ends.
struct Ring {
  KernelTags edges;
  std::vector<int> ends[2] = {};

  Ring(Interaction& interaction, const KernelTags& all) : edges(all) {
    for (const int edge : edges) {
      if (BXUtils().EntityGetGeometryClass(edge) != EntityClass::Line)
        ends[ends[0].empty() ? 0 : 1] = FindAbout(interaction, edge);
    }
  }
  bool Has(int entity) const {
    return std::ranges::count(edges, entity) || std::ranges::count(ends[0], entity) ||
           std::ranges::count(ends[1], entity);
  }
};

// Whether something is free to follow a ring: it stands alone, and the host ties it to nothing else.
bool GoesAlong(Interaction& interaction, int entity, const Ring& ring) {
  const std::vector<int> about = FindAbout(interaction, entity);
  const auto isJoined = [](int each) {
    return BXUtils().EntityIsVertex(each) ||
           (BXUtils().EntityIsEdge(each) && !BXUtils().EdgeGetAdjacentEdges(each).empty());
  };
  const auto isElsewhere = [&](const ReferenceBase* end) {
    return !ring.Has(end->GetEntityTag()) && !std::ranges::count(about, end->GetEntityTag());
  };
  return std::ranges::none_of(about, isJoined) &&
         std::ranges::none_of(FindRelations(interaction, about), [&](const Relation* relation) {
           return relation->GetRelationType() == QOR::RelationTypeFixed ||
                  std::ranges::any_of(relation->GetReferences(), isElsewhere);
         });
}

bool IsOfPlaces(QOR::RelationType type) {
  return type == QOR::RelationTypeDistance || type == QOR::RelationTypeDirectedDistance ||
         type == QOR::RelationTypeCoincident || type == QOR::RelationTypeTangent || type == QOR::RelationTypeCoPlanar;
}

// In how many directions a relation says where the end of a ring lies, as seen from what does not follow the ring.
int CountPlaces(Interaction& interaction, const Relation& relation, const Ring& ring) {
  const QOR::RelationType type = relation.GetRelationType();
  if (type == QOR::RelationTypeFixed) return 2;
  const auto isElsewhere = [&ring](const ReferenceBase* end) { return !ring.Has(end->GetEntityTag()); };
  const auto found = std::ranges::find_if(relation.GetReferences(), isElsewhere);
  const int other = found == relation.GetReferences().end() ? 0 : (*found)->GetEntityTag();
  if (!IsOfPlaces(type) || !other || GoesAlong(interaction, other, ring)) return 0;
  const bool isAtPoint = BXUtils().EntityGetGeometryClass(other) == EntityClass::Point;
  return type == QOR::RelationTypeCoincident && isAtPoint ? 2 : 1;
}

int CountPlacesOf(Interaction& interaction, const std::vector<int>& end, const Ring& ring) {
  int places = 0;
  for (const Relation* const relation : FindRelations(interaction, end)) {
    places += CountPlaces(interaction, *relation, ring);
  }
  return std::min(places, 2);
}

bool TurnsAbout(const Operation& drag, int arc, const Xform* xform) {
  Vec place, axis;
  GeometryDefinition circle;
  BXUtils().EntityGetGeometryDefinition(arc, circle, xform);
  return !drag.GetPosition(place) && !drag.GetDirection(axis) && IsPointOnLine(circle.position, place, Dir(axis));
}

// Whether a ring can turn as one with all that is told of where its ends lie. A drag turns it about a place, where only
// an end that lies there can be held. An angle has it turn about a point that two places tell.
bool TurnsAsOne(Interaction& interaction, const OperationsManager& operations, const Ring& ring, const Xform* xform) {
  const bool isDrag = operations.GetFirstOperationType() == QOR::OperationTypeDragRotate;
  int places = 0;
  for (const std::vector<int>& end : ring.ends) {
    const bool isPivot = isDrag && TurnsAbout(*operations.GetFirstOperation(), end.front(), xform);
    if (!isPivot) places += CountPlacesOf(interaction, end, ring);
  }
  return places <= (isDrag ? 0 : 2);
}

// What of a ring goes as one: nothing when the edit changes a size of it as well. Where the places of its ends decide
// how long a slot gets, only its sides go on together.
KernelTags FindWhatGoesAsOne(Interaction& interaction, const OperationsManager& operations, const Ring& ring,
                             const Xform* xform) {
  const auto isResized = [&](Relation* relation) {
    const auto& ends = relation->GetReferences();
    const auto isOwn = [&ring](const ReferenceBase* end) { return ring.Has(end->GetEntityTag()); };
    return !ends.empty() && std::ranges::all_of(ends, isOwn) && IsChanged(operations, relation);
  };
  if (std::ranges::any_of(operations.GetRelationsMeant(), isResized)) return {};
  if (TurnsAsOne(interaction, operations, ring, xform)) return ring.edges;
  const std::optional<SmoothArc> end = FindRoundEnd(ring.ends[0].front());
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
      for (const int edge : FindWhatGoesAsOne(interaction, operations, {interaction, ring}, XformOf(side.instance))) {
        members.push_back({{edge, side.instance}, QOR::ReferenceBehaviourModelling});
      }
      if (!members.empty()) solver.MakeEntityGroup(members, false, nullptr, nullptr);
    }
  }
}

}  // namespace VOVERAD019
