// Where an end of an angle turns when nothing marks the axis: at its own corners nearest to it.

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "configure/algorithm2/AngleRules.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedRelations.h"
#include "configure/purity/PurityManager.h"
#include "features/ModelDataCache.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertexFoundation.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

// Both ends go into one query, with the axis as a line through its position along its direction.
// Only references 0 and 1 are read, so the relation needs at least two.
bool AngleRules::DoEndsReach(const Relation& relation, const Axis& axis) {
  const std::vector<int> ends = {relation.GetReference(0)->GetEntityTag(), relation.GetReference(1)->GetEntityTag()};
  return VirtualVertexFoundation::s_doAllReachLine(&interaction_, &manager_.Purity(), ends, axis.position,
                                                   axis.direction);
}

// No value means that an end which should turn cannot, and then the other end's points are dropped
// too. An end that is merely left out of the list had nothing to turn. The list can therefore be
// present but empty.
std::optional<AngleRules::PivotsOfEnds> AngleRules::FindRotationPointsForAngleRelationEnds(Relation& relation,
                                                                                           const Axis& axis) {
  PivotsOfEnds found;
  for (int i = 0; i < 2; ++i) {
    const ReferenceBase& end = *relation.GetReference(i);
    const int entity = end.GetEntityTag();
    if (kernel_.EntityGetGeometryClass(entity) == EntityClass::None) continue;
    const bool isOfProfile = interaction_.EntityIsProfileEdge(entity);
    const auto moving =
        isOfProfile ? GetMovingEdgesAtRelationEnd(relation, end) : GetMovingFacesAtRelationEnd(relation, end);
    // No value and an empty list differ here: the first ends the whole search, the second only
    // passes over this end.
    if (!moving) return std::nullopt;
    if (moving->empty()) continue;
    Pivots pivots = FindRotationPointsForAngleRelationEnd(*moving, end, axis);
    // This can take away the last point, so the test for none left has to come after it.
    if (!isOfProfile) FilterRotationPointsByFaces(pivots, axis.direction);
    if (pivots.empty()) return std::nullopt;
    // Rolling replaces all the points of the end or none. Without a result, the corners found
    // above stay.
    if (const auto rolled = MoveRotationPointsOntoRollingGeometry(pivots, axis.direction)) pivots = *rolled;
    // The address of the relation's own reference is passed on, so the entry is tied to the
    // lifetime of that reference.
    found.emplace_back(&end, pivots);
  }
  return found;
}

// Without end data the end stands for itself. Otherwise the moving supports are widened to the
// edges identical to them, as long as a reference to the edge is found.
std::optional<std::vector<int>> AngleRules::GetMovingEdgesAtRelationEnd(const Relation& relation,
                                                                        const ReferenceBase& end) {
  const Relation::EndData* const data = relation.GetEndData(&end);
  if (!data) return std::vector{end.GetEntityTag()};
  std::vector<int> moving;
  bool isMoving = false, movesAny = false;
  for (const auto& [support, behaviour] : data->supports) {
    if (!support) continue;
    // This stands before the test of behaviour, so a support that is not a line refuses the end
    // even when it does not move.
    if (kernel_.EntityGetGeometryClass(support->GetEntityTag()) != EntityClass::Line) return std::nullopt;
    if (behaviour != QOR::RelationEndBehaviourTypeMoving) continue;
    movesAny = true;
    isMoving = isMoving || support == &end;
    for (const RefDefPair& pair : manager_.Relations().RefDefPairGetIdenticalMembers(support->GetRefDefPair())) {
      if (kernel_.EntityIsEdge(pair.entity) && FindReference(pair)) moving.push_back(pair.entity);
    }
  }
  // The list is empty here. It has to be returned before the test below, which would turn it into
  // no value and make the caller give up on both ends.
  if (!movesAny) return moving;
  // A support that stays may be identical to one that moves. With A moving, B not, and B among the
  // members of A, B is in the list and the end is held. It takes a second pass because B may come
  // before A.
  const bool isHeld = std::ranges::any_of(data->supports, [&](const auto& support) {
    return support.first && support.second != QOR::RelationEndBehaviourTypeMoving &&
           std::ranges::count(moving, support.first->GetEntityTag());
  });
  return isMoving && !isHeld ? std::optional(moving) : std::nullopt;
}

// Stricter than for edges: a missing support refuses the end instead of being skipped, and
// identical faces are not added but must be moving supports already.
std::optional<std::vector<int>> AngleRules::GetMovingFacesAtRelationEnd(const Relation& relation,
                                                                        const ReferenceBase& end) {
  const auto canTurn = [this](int entity) {
    return kernel_.EntityGetGeometryClass(entity) == EntityClass::Plane && !interaction_.Model()->FaceGetPlate(entity);
  };
  const Relation::EndData* const data = relation.GetEndData(&end);
  if (!data) return canTurn(end.GetEntityTag()) ? std::optional(std::vector{end.GetEntityTag()}) : std::nullopt;
  std::vector<int> moving, identical;
  for (const auto& [support, behaviour] : data->supports) {
    if (!support || !canTurn(support->GetEntityTag())) return std::nullopt;
    if (behaviour != QOR::RelationEndBehaviourTypeMoving) continue;
    moving.push_back(support->GetEntityTag());
    for (const RefDefPair& pair : manager_.Relations().RefDefPairGetIdenticalMembers(support->GetRefDefPair())) {
      if (kernel_.EntityIsFace(pair.entity)) identical.push_back(pair.entity);
    }
  }
  // With F1 and F2 moving, an identical F2 is fine, but an identical F3 would be left behind, so
  // there is no value. If no support moves, nothing is compared and the empty list is returned.
  const bool isWhole = std::ranges::all_of(identical, [&](int face) { return std::ranges::count(moving, face) > 0; });
  return isWhole ? std::optional(moving) : std::nullopt;
}

// One on the end itself does, and so do several at one distance that lie along the axis.
AngleRules::Pivots AngleRules::FindRotationPointsForAngleRelationEnd(const std::vector<int>& entities,
                                                                     const ReferenceBase& end, const Axis& axis) {
  Pivots all;
  if (!VirtualVertexFoundation::s_findPivotPointsClosestToLine(&interaction_, &manager_.Purity(), entities,
                                                               axis.position, axis.direction, all) ||
      all.empty()) {
    return {};
  }
  GeometryDefinition shape;
  const EntityClass kind = kernel_.EntityGetGeometryDefinition(end.GetEntityTag(), shape);
  Pivots chosen;
  std::ranges::copy_if(all, std::back_inserter(chosen), [&](const PivotVertexData& pivot) {
    return kind == EntityClass::Plane ? IsPointOnPlane(pivot.position, shape.position, shape.axis)
                                      : IsPointOnLine(pivot.position, shape.position, shape.axis);
  });
  // Two or more points on the end do not settle where it turns, so they are dropped and the
  // distances below have to decide.
  if (chosen.size() != 1) chosen.clear();
  if (all.size() > 1) {
    // Takes the run at the front whose distance equals the first one: of 2, 2, 5 it keeps the
    // first two. An equal distance further back would not be seen, so this counts on the nearest
    // coming first.
    const auto end = std::ranges::find_if(
        all, [&](const PivotVertexData& pivot) { return !IsEqualLinear(pivot.distance, all.front().distance); });
    const Pivots nearest(all.begin(), end);
    if (nearest.size() == 1) {
      chosen.push_back(nearest.front());
    } else if (std::ranges::all_of(nearest, [&](const PivotVertexData& pivot) {
                 // Points at one distance agree only if a single line along the axis runs through
                 // them, as they then give the same turning line. They replace what was chosen
                 // before.
                 return IsPointOnLine(pivot.position, nearest.front().position, axis.direction);
               })) {
      chosen = nearest;
    } else {
      return {};
    }
  }
  // Done after the choice, so a corner dropped here is not replaced by one further away. The
  // result may become empty, which the caller takes as a refusal.
  std::erase_if(chosen, [this](const PivotVertexData& pivot) {
    return VirtualVertexFoundation::s_findBlendOrChamferEntity(&interaction_, &manager_.Purity(), pivot);
  });
  return chosen;
}

// A corner that is not there needs a face at it that does not itself round or bevel the corner.
void AngleRules::FilterRotationPointsByFaces(Pivots& pivots, const Dir& direction) const {
  const auto holds = [&](int face) {
    GeometryDefinition shape;
    const EntityClass kind = kernel_.EntityGetGeometryDefinition(face, shape);
    const bool isRounding = manager_.IsReblend(face) || interaction_.IsSmallerSlotdogAxialEnd(face);
    const bool turnsAlong = kind == EntityClass::Cylinder && AreDirsParallel(shape.axis, direction);
    // A rounding face counts only as a cylinder along the direction: with a direction along z, a
    // cylinder about z passes and one about x does not.
    if (isRounding && !turnsAlong) return false;
    // The axis of a plane is its normal, so a chamfer counts only if its plane runs along the
    // direction.
    return !manager_.IsChamfer(face) || (kind == EntityClass::Plane && AreDirsPerpendicular(shape.axis, direction));
  };
  // Real corners stay untouched. A virtual one with no defining entities is erased, since none of
  // them holds.
  std::erase_if(pivots, [&](const PivotVertexData& pivot) {
    return pivot.isVirtual && std::ranges::none_of(pivot.definingEntities, holds);
  });
}

// Beside a fillet or a slot's end that the solver moves, the end rolls about its axis.
std::optional<AngleRules::Pivots> AngleRules::MoveRotationPointsOntoRollingGeometry(const Pivots& pivots,
                                                                                    const Dir& direction) const {
  Pivots moved;
  for (const PivotVertexData& pivot : pivots) {
    const std::size_t before = moved.size();
    // A set, because an entity named twice would add two points for one pivot and upset the count
    // at the end.
    const std::set<int> entities(pivot.definingEntities.begin(), pivot.definingEntities.end());
    for (const int entity : entities) {
      Interaction::TagGroups connectors;
      const bool isSlotEnd = kernel_.EntityIsFace(entity) && interaction_.IsSmallerSlotdogAxialEnd(entity, &connectors);
      if ((!manager_.IsReblend(entity) && !isSlotEnd) || !manager_.Purity().QueryEntityImpurity(entity)) continue;
      GeometryDefinition shape;
      const EntityClass kind = kernel_.EntityGetGeometryDefinition(entity, shape);
      PivotVertexData point = pivot;
      if (kind == EntityClass::Cylinder && AreDirsParallel(shape.axis, direction)) {
        // The point moves sideways onto the cylinder's axis and keeps its height: with the axis
        // being z, (3, 4, 7) becomes (0, 0, 7).
        point.position = ProjectPointOnLine(pivot.position, shape.position, shape.axis);
      } else if (kind == EntityClass::Circle) {
        point.position = shape.position;
      } else {
        continue;
      }
      // For a slot's end, the faces or edges that connect to it replace the further entities
      // copied from the pivot, with the groups flattened into one list.
      if (isSlotEnd) {
        point.furtherEntities.clear();
        for (const std::vector<int>& side : connectors)
          std::ranges::copy(side, std::back_inserter(point.furtherEntities));
      }
      moved.push_back(point);
    }
    // One pivot with nothing to roll about is enough to refuse the move for all.
    if (moved.size() == before) return std::nullopt;
  }
  // Each pivot has given at least one point by now, so equal counts mean exactly one each. Two
  // pivots, one of them between two fillets, give three points and no value.
  return moved.size() == pivots.size() ? std::optional(moved) : std::nullopt;
}

}  // namespace VOVERAD019
