// What speaks for each tipping rule, and those that compete.

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/TangentFaces.h"
#include "adaptors/toolkit/WireJoints.h"
#include "configure/VertexPatternFinder.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/algorithm2/ConnectedProfiles.h"
#include "configure/algorithm2/TippingRules.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/ConfigureRuleCluster.h"
#include "configure/behaviour/TippingCondition.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/VirtualVertex.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "relations/ResizedBlends.h"
#include "sheetmetal/Profile.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

using Origin = TippingRulePrioritiser::Origin;

// Either both weights are set or neither is, as one alone could not be compared with the other.
struct DualWeights {
  std::optional<double> first, second;
};

// Of two ways to tip a wire about the same references, the nearer or the straighter one is preferred.
DualWeights ComputeDualConditionTippingWeights(Interaction& interaction, const TippingCondition& first,
                                               const TippingCondition& second) {
  const TippingCondition::Pairs& references = first.referenceEntities;
  // Only conditions that tip about equal references can be weighed against each other. Whether
  // these belong to a wire is judged by the front one alone, so the empty case has to be ruled out
  // first.
  if (references.empty() || references != second.referenceEntities ||
      !interaction.IsProfileOrSketchEntity(references.front().entity)) {
    return {};
  }
  BXUtils& kernel = interaction.GetBXUtils();
  GeometryDefinition point;
  // A single reference that is a point is compared by distance: with pivots 3 and 5 away from it
  // the weights are 3 and 5. Several references, or one that is no point, go on to the weighing by
  // shape below.
  if (references.size() == 1 &&
      kernel.EntityGetGeometryDefinition(references.front().entity, point) == EntityClass::Point) {
    const auto measure = [&](const TippingCondition& condition) -> std::optional<double> {
      double distance = 0;
      const int entity = condition.GetPivot().entity;
      // The distance is measured on geometry, so a pivot that is topology is first replaced by the
      // geometry under it.
      const int geometry = kernel.EntityIsGeometry(entity) ? entity : kernel.TopolGetGeometry(entity);
      if (!kernel.GeometryGetDistanceToVector(geometry, point.position, distance)) return std::nullopt;
      return distance;
    };
    const DualWeights distances = {measure(first), measure(second)};
    // If the kernel cannot measure one of the two, the other distance is dropped as well.
    return distances.first && distances.second ? distances : DualWeights();
  }
  // A pivot that is itself one of the references weighs 1.0 whatever its shape. Otherwise a line
  // gets 0.9, a circle 0.8 and anything else 0.0, so a reference against a line gives 1.0 and 0.9.
  const auto weigh = [&](const TippingCondition& condition) {
    const RefDefPair pivot = condition.GetPivot();
    if (std::ranges::count(references, pivot) > 0) return 1.0;
    const EntityClass geometry = kernel.EntityGetGeometryClass(pivot.entity);
    return geometry == EntityClass::Line ? 0.9 : geometry == EntityClass::Circle ? 0.8 : 0.0;
  };
  // When both pivots are references they would tie at 1.0, which says nothing, so no weights are
  // given.
  const bool areBothReferences =
      std::ranges::count(references, first.GetPivot()) > 0 && std::ranges::count(references, second.GetPivot()) > 0;
  return areBothReferences ? DualWeights() : DualWeights{weigh(first), weigh(second)};
}

// A round thing between two parallel ones can turn about either of them.
bool AreDualConditionTopologiesParallel(BXUtils& kernel, int seed, int first, int second) {
  const EntityClass shape = kernel.EntityGetGeometryClass(seed);
  if (shape != EntityClass::Cylinder && shape != EntityClass::Circle) return false;
  // The partners must match the dimension of the seed: planes for a cylinder, lines for a circle.
  // A mixed pair, such as a plane and a line, does not count.
  const EntityClass flat = shape == EntityClass::Cylinder ? EntityClass::Plane : EntityClass::Line;
  GeometryDefinition a, b;
  return kernel.EntityGetGeometryDefinition(first, a) == flat &&
         kernel.EntityGetGeometryDefinition(second, b) == flat && AreDirsParallel(a.axis, b.axis);
}

// Where the drawing itself lies must not say what comes first in it.
Vec FindPlaceInDrawing(Interaction& interaction, int entity, const Vec& position) {
  Profile* profile = nullptr;
  // What is not of a profile has no plane to measure in and keeps its place in the model.
  if (!interaction.IsProfileEntity(entity, &profile)) return position;
  Vec origin;
  Dir normal, along;
  profile->GetPlaneDefinition(origin, normal, along);
  // The parts along the two directions in the plane and along its normal stay the same when the
  // whole profile is moved. With the origin at (10, 0, 0), the normal along z and the first
  // direction along x, the position (13, 4, 0) becomes (3, 4, 0).
  const Vec way = position - origin;
  return {DotProduct(way, along), DotProduct(way, CrossProduct(normal, along)), DotProduct(way, normal)};
}

}  // namespace

// Two ways to tip, of which one may hold.
void TippingRules::ProcessDualConditionTipping(TippingCondition& first, TippingCondition& second) {
  // Both conditions get their rules before either is offered, because OfferDualCondition reads the
  // rule and the position of the other one too. If one ends up without a rule, neither is offered
  // from here.
  DefineRulesForTippingCondition(first);
  DefineRulesForTippingCondition(second);
  if (!first.rule || !second.rule) return;
  const DualWeights weights = ComputeDualConditionTippingWeights(interaction_, first, second);
  OfferDualCondition(first, second, weights.first);
  OfferDualCondition(second, first, weights.second);
}

// What moves with the edit cannot be held.
void TippingRules::OfferDualCondition(TippingCondition& condition, const TippingCondition& other,
                                      std::optional<double> weight) {
  // A negative position means there is no entry to which criteria could be attached. The rules of
  // both conditions must be set when this is called, as they are dereferenced without a test.
  if (condition.rulePosition < 0) return;
  const ConfigureRule& rule = *condition.rule;
  const RefDefPair& pivot = rule.GetRefDefPair();
  const int seed = condition.seed.entity;
  // The decision is kept in the condition, so one that takes part in several pairs is offered or
  // prevented once and later pairs reuse the answer. The selection is searched only for a
  // condition that is to be attempted at all.
  if (!condition.doesCompete) {
    condition.doesCompete = condition.isToBeAttempted && !IsOfSelection(rule);
    *condition.doesCompete ? OfferRule(rule, seed) : PreventTippingBehaviour(rule);
  }
  if (!*condition.doesCompete) return;
  TippingRulePrioritiser& prioritiser = manager_.GetTippingRulePriority();
  // The weight belongs to this pair and not to the rule alone, so it is registered apart from the
  // criteria that OfferRule gives once.
  if (weight) prioritiser.Register(condition.rulePosition, {.weight = weight});
  // The flag is set in the same step as it is read, so a condition with several rivals is
  // registered as dual only once. A rival without a position leaves the flag as it was, and a
  // later one can still set it.
  if (other.rulePosition >= 0 && !std::exchange(condition.hasRivals, true)) {
    prioritiser.RegisterDualCondition(condition.rulePosition, pivot, seed);
  }
  // The parallel case comes first and excludes the other: a seed that lies between parallel
  // partners gets no extra depth dependency, even if it is a face that turns far.
  if (AreDualConditionTopologiesParallel(kernel_, seed, pivot.entity, other.rule->GetBXEntity())) {
    prioritiser.LeaveOutOfCompositeRules(condition.rulePosition);
  } else if (kernel_.EntityIsFace(seed) && TurnsByMoreThanQuarter(kernel_, seed)) {
    // Both are as near as the nearer one: alone, a side of an eye would send it aside.
    prioritiser.Register(condition.rulePosition, {.depthDependencies = {other.rule->GetRefDefPair()}});
  }
}

// The criteria start with the pivot as the only depth dependency. OfferDualCondition may register
// the rival's pivot later, for seeds that turn by more than a quarter.
void TippingRules::OfferRule(const ConfigureRule& rule, int seed) {
  const RefDefPair& pivot = rule.GetRefDefPair();
  // The result is not needed here: the criteria are registered whether or not a cluster was
  // defined.
  DefineTippingRuleCluster(rule);
  Criteria criteria{.origins = {Origin::DualCondition}, .depthDependencies = {pivot}};
  criteria.isOfWire = interaction_.IsProfileOrSketchEntity(pivot.entity);
  if (criteria.isOfWire) AddCriteriaOfWire(pivot, seed, criteria);
  RegisterRule(rule, criteria);
}

void TippingRules::AddCriteriaOfWire(const RefDefPair& pivot, int seed, Criteria& criteria) const {
  GeometryDefinition point, circle;
  if (kernel_.EntityGetGeometryDefinition(pivot.entity, point) == EntityClass::Point) {
    // The point is the pivot, but the plane in which its place is measured is that of the seed.
    criteria.position = FindPlaceInDrawing(interaction_, seed, point.position);
    const Reference* const reference = FindReference({seed, nullptr});
    const EquivalenceClass* const members = reference ? reference->GetEquivalenceClass(0) : nullptr;
    const Reference* const head = members ? members->GetHeadReference() : nullptr;
    // Offset relations are looked up on the head of the seed's equivalence class, so a seed that
    // is not the head is still recognised as offset. Without a reference or a class both offset
    // criteria stay unset.
    if (head && !head->GetRelationsOfType(QOR::RelationTypeOffset, false).empty()) {
      if (kernel_.EntityGetGeometryDefinition(seed, circle) == EntityClass::Circle) {
        criteria.offsetRadius = circle.radius;
      }
      criteria.isInOffsetChain = manager_.Profiles().ProfileEntityIsInOffsetChainWithSeed(seed);
    }
  }
  // The middle is set only if the kernel can give one for the pivot, and here the plane is that of
  // the pivot itself.
  if (Vec middle; kernel_.EdgeGetMidPosition(pivot.entity, middle)) {
    criteria.middle = FindPlaceInDrawing(interaction_, pivot.entity, middle);
  }
  criteria.leadsAlongChangedDistance = LeadsAlongChangedDistance(pivot.entity);
  if (kernel_.EntityIsVertex(pivot.entity)) {
    const auto& edges = interaction_.GetProfileModelUtils().ProfileVertexGetAllEdges(pivot.entity);
    criteria.edgeCount = static_cast<int>(edges.size());
  }
}

// A line whose length the edit changes, or the distance of its end from another point that lies on the way.
bool TippingRules::LeadsAlongChangedDistance(int edge) const {
  // Anything but a straight edge is turned away first, so the direction taken further down is that
  // of a line.
  if (!kernel_.EntityIsEdge(edge) || kernel_.EntityGetGeometryClass(edge) != EntityClass::Line) return false;
  const std::vector<int> corners = kernel_.EdgeGetVertices(edge);
  return std::ranges::any_of(manager_.GetOperationsManager()->GetRelationsToChange(), [&](const Relation* relation) {
    const Relation::References& ends = relation->GetReferences();
    // A length relation counts only if it names this very edge; its other references do not
    // matter.
    if (relation->GetRelationType() == QOR::RelationTypeLength) {
      return std::ranges::count(ends, edge, &ReferenceBase::GetEntityTag) > 0;
    }
    if (relation->GetRelationType() != QOR::RelationTypeDistance) return false;
    GeometryDefinition points[2];
    // Both ends must be points, as the way between them is taken from their positions. A distance
    // to a line or a face does not count.
    for (int i = 0; i < 2; ++i) {
      if (kernel_.EntityGetGeometryDefinition(ends[i]->GetEntityTag(), points[i]) != EntityClass::Point) return false;
    }
    // With a distance from (0, 0) to (10, 0), an edge from (0, 0) to (4, 0) counts, since it
    // shares an end and runs along the way. If the far point were (10, 5) it would not. Points
    // that coincide are ruled out before a direction is made of the way, since a zero vector has
    // none.
    const Vec way = points[1].position - points[0].position;
    return std::ranges::any_of(
               corners,
               [&](int corner) { return corner == ends[0]->GetEntityTag() || corner == ends[1]->GetEntityTag(); }) &&
           !IsZeroLengthVec(way) && AreDirsParallel(GeometryData({edge, nullptr}).GetDirection(), Dir(way));
  });
}

// With what is known of its entity. Thickness faces that a flange places come before others.
void TippingRules::RegisterRule(const ConfigureRule& rule, Criteria criteria) {
  // The criteria are taken by value, so what is filled in here does not reach the caller's copy.
  criteria.entity = rule.GetBXEntity();
  criteria.identifier = kernel_.EntityGetIdentifier(criteria.entity);
  if (interaction_.Model()->FaceIsThicknessFace(criteria.entity)) {
    const int plate = interaction_.Model()->FaceGetPlate(criteria.entity);
    const bool isPlaced = manager_.GetContourFlangePlatePositionsOfPlate(plate);
    const bool isBase = manager_.GetBasePlateForColumnsMap().contains(plate);
    // Only a plate that is exactly one of the two gets a position: 1 if it is placed by a contour
    // flange, 0 if it is a base plate. For both or neither it stays unset.
    if (isPlaced != isBase) criteria.flangePosition = isPlaced ? 1 : 0;
  }
  manager_.GetTippingRulePriority().Register(GetRulePosition(rule), criteria);
}

// A rule that is not among the manager's rules gives -1, which a caller has to tell apart from a
// real position.
int TippingRules::GetRulePosition(const ConfigureRule& rule) const {
  return manager_.GetRules().GetRulePosition(rule).value_or(-1);
}

// An edge of an offset loop goes along with the one opposite, what a pattern repeats with all its copies, and a face
// with what a section shows of it.
bool TippingRules::IsOfSelection(const ConfigureRule& rule) const {
  const RefDefPair& pair = rule.GetRefDefPair();
  const auto isSelected = [this](const RefDefPair& each) {
    return manager_.IsRigidlySelectedOrMadeRigid(each) || manager_.IsEffectivelySelectedOrScaled(each);
  };
  // Entities shown in a section are compared by tag alone, without regard to the instance.
  if (const std::vector<int> shown = interaction_.GetSectionEntitiesIncludingVertices(pair.entity); !shown.empty()) {
    const std::set<int> selected = manager_.GetSelectedEntityTags();
    if (std::ranges::any_of(shown, [&selected](int entity) { return selected.contains(entity); })) return true;
  }
  if (isSelected(pair) || manager_.IsCarried(pair) || GivesWayToRadius(pair.entity) ||
      IsResized(manager_, pair.entity)) {
    return true;
  }
  // Each copy is looked up with the instance of the pair, as the finder gives only entity tags.
  const std::vector<int> copies =
      VertexPatternFinder(*manager_.GetInteraction(), pair.entity, nullptr, true).FindVertexPattern();
  if (std::ranges::any_of(copies, [&](int copy) { return isSelected({copy, pair.instance}); })) return true;
  for (const Relation* const offset :
       interaction_.GetProfileModelUtils().ProfileEdgeGetUsingLoopOffsetRelations(pair.entity)) {
    // The pair itself has already failed the same test above, so a hit here comes from the edge
    // opposite to it.
    for (const auto& [first, second] : offset->GetAllOffsetLoopEdgePairs()) {
      const RefDefPair sides[] = {first->GetRefDefPair(), second->GetRefDefPair()};
      if (std::ranges::count(sides, pair) > 0 && std::ranges::any_of(sides, isSelected)) return true;
    }
  }
  return false;
}

// Both sides of a round end do, alike: none stays, or is held by its corner, and leaves it all to the other one. Nor do
// they turn about the arc at their other ends.
bool TippingRules::GivesWayToRadius(int pivot) const {
  // A vertex is judged by all edges that meet at it, any other pivot by itself. A vertex at the
  // far end of a side of the arc therefore gives way too.
  std::vector<int> edges =
      kernel_.EntityIsVertex(pivot) ? kernel_.VertexGetOrientedEdges(pivot) : std::vector<int>{pivot};
  // The point of a virtual vertex may have no edges of its own, so the entities that define the
  // corner are added.
  std::vector<VirtualVertex*> corners;
  if (const Reference* const point = FindReference({pivot, nullptr})) point->IsVirtualVertexPointReference(corners);
  for (const VirtualVertex* const corner : corners) {
    for (const Reference* const side : corner->GetDefiningReferenceArray()) edges.push_back(side->GetEntityTag());
  }
  return std::ranges::any_of(manager_.GetOperationsManager()->GetRelationsToChange(), [&](const Relation* relation) {
    if (relation->GetRelationType() != QOR::RelationTypeRadius) return false;
    return std::ranges::any_of(relation->GetReferences(), [&](const ReferenceBase* arc) {
      // An arc that is no round end yields nothing and is passed over. Otherwise one edge that is
      // a side of it, or lies opposite, is enough.
      const std::optional<SmoothArc> end = FindRoundEnd(arc->GetEntityTag());
      return end && std::ranges::any_of(edges, [&](int edge) { return end->HasSide(edge) || end->opposite == edge; });
    });
  });
}

// A prevented rule is turned down before the manager is asked, so false can mean either that or
// that no cluster was defined.
bool TippingRules::DefineTippingRuleCluster(const ConfigureRule& rule) {
  return !manager_.GetTippingRulePriority().IsPreventedRule(GetRulePosition(rule)) &&
         manager_.DefineRuleCluster({ConfigureRuleCluster::Tipping, {rule}});
}

// The prioritiser and the behaviour graph each keep their own record, so both are told, under the
// same position.
void TippingRules::PreventTippingBehaviour(const ConfigureRule& rule) {
  const int position = GetRulePosition(rule);
  manager_.GetTippingRulePriority().PreventRule(position);
  manager_.GetBehaviourGraph().PreventTippingBehaviour(position);
}

void TippingRules::DefineThicknessFaceTippingRule(int face) {
  const ConfigureRule rule(QOR::RuleTypeDoNotMove, {{face, nullptr}});
  // A face whose rule was there before keeps what was registered for it. Unlike in OfferRule, a
  // rule without a cluster gets no criteria.
  if (!manager_.AddNewRule(rule).isNew || !DefineTippingRuleCluster(rule)) return;
  RegisterRule(rule, {.origins = {Origin::ComplexFeature}, .depthDependencies = {{face, nullptr}}});
}

// Other virtual vertices on the seed belong to the nearer one of the two places about which it tips.
void TippingRules::LinkVirtualVertices(const RefDefPair& seed, const Conditions& conditions) {
  const Reference* const reference = FindReference(seed);
  // This must be known before the pivots are gathered, as each rule is dereferenced there. An
  // empty list passes, but then there is no pivot to link to.
  const bool haveRules = std::ranges::all_of(conditions, [](const auto& each) { return each.rule.has_value(); });
  if (!reference || !haveRules) return;
  Pairs pivots;
  for (const TippingCondition& condition : conditions) pivots.push_back(condition.rule->GetRefDefPair());
  for (VirtualVertex* const vertex : reference->GetVirtualVertices()) {
    const int point = vertex->GetVirtualPointEntityTag();
    // Vertices already created are left alone, and so is one whose point is itself a pivot, since
    // it would be nearest to itself.
    if (manager_.IsVirtualVertexCreated(vertex) || std::ranges::count(pivots, point, &RefDefPair::entity) > 0) continue;
    const RefDefPair* nearest = nullptr;
    double smallest = 0;
    for (const RefDefPair& pivot : pivots) {
      double distance = 0;
      const int geometry =
          kernel_.EntityIsGeometry(pivot.entity) ? pivot.entity : kernel_.TopolGetGeometry(pivot.entity);
      if (!kernel_.GeometryGetDistanceToVector(geometry, vertex->GetVirtualPointPosition(), distance)) continue;
      // Only a strictly smaller distance replaces the choice: 4 and 2 give the second pivot, 3 and
      // 3 keep the first. A pivot that cannot be measured is skipped, and if none can, the vertex
      // is not linked.
      if (nearest && distance >= smallest) continue;
      nearest = &pivot;
      smallest = distance;
    }
    if (nearest) manager_.GetBehaviourGraph().AddVirtualVertexToEntity(*vertex, *nearest);
  }
}

}  // namespace VOVERAD019
