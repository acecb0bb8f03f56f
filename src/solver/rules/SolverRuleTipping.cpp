// Geometry that stays, and all of it together: what a face tips about, connectors, points of conics.

#include <set>

#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/geometry/DimSysUserCurveData.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/rules/SolverRule.h"
#include "solver/rules/SolverRules.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

// Of the first group with the entity that has one.
Set* SolverRule::FindGroupSet(int entity) const {
  // Groups are looked up without an instance, so the entity is taken as the part has it.
  const auto groups = solver_.TestGetEntityGroupsMap().find({entity, nullptr});
  if (groups == solver_.TestGetEntityGroupsMap().end()) return nullptr;
  for (const EntityGroup* const group : groups->second) {
    if (Set* const set = group->GetBodyLevelSet(nullptr)) return set;
  }
  return nullptr;
}

// The pivots, and what lies around them. False when one of these moves with a group alone.
bool SolverRule::AddTippingComponents(const std::vector<TippingPointData>& points) {
  // Pivots can share neighbours, and this keeps a node from getting a second component within one
  // call. A null node is ignored by hold.
  std::set<const GNode*, NodePtrLessThan> added;
  const auto hold = [&](GNode* node) {
    if (node && added.insert(node).second) {
      AddComponent({node}, DimSysRuleTypeDoNotMove, data_.translateDirOrAxis);
    }
  };
  std::set<int> tipping, adjacent;  // the pivots count as what tips about them
  for (const TippingPointData& point : points) {
    hold(point.createdGeometry);
    tipping.insert({point.fixedEntity, point.supportingFace});
    adjacent.insert(point.adjacentEntities.begin(), point.adjacentEntities.end());
  }
  // Runs after the loop above has seen all the points, since a neighbour of one pivot may be what
  // another tips about.
  for (const int entity : adjacent) {
    if (tipping.contains(entity)) continue;
    RefDefPair pair{entity, nullptr};
    if (!solver_.FindGeometry(pair, true)) {
      // Without geometry the group's set is held instead. If there is none, the entity is passed
      // over and the rule does not fail.
      hold(FindGroupSet(entity));
      continue;
    }
    // The head of an identical class stands for its members.
    const EquivalenceClass* const identical =
        EquivalenceClass::RefDefPairGetUsingIdenticalClass(solver_.GetInteraction(), pair);
    const Reference* const head = identical ? identical->GetHeadReference() : nullptr;
    if (head) pair = head->GetRefDefPair();
    // Tested again because the head may be a tipping entity although the member it stands for was
    // not.
    if (tipping.contains(pair.entity)) continue;
    if (solver_.RefDefPairIsOnlyInEntityGroup(pair)) return false;
    hold(solver_.FindGeometry(pair, true));
  }
  return true;
}

bool SolverRule::AddVertexTipping() {
  // A vertex without tipping points adds no component and still returns true; only an empty member
  // list fails.
  return !data_.refDefPairs.empty() &&
         AddTippingComponents(solver_.Rules().GetTippingPointDataForVertex(data_.refDefPairs[0].first.entity));
}

// Each vertex by its pivots, or by itself.
bool SolverRule::AddDualConditionTipping() {
  for (const auto& [pair, subtype] : data_.refDefPairs) {
    const std::vector<TippingPointData>& points = solver_.Rules().GetTippingPointDataForVertex(pair.entity);
    if (!points.empty()) {
      if (!AddTippingComponents(points)) return false;
      continue;
    }
    // A vertex without pivots must already have geometry, for none is made here.
    Geometry* const vertex = solver_.FindGeometry(pair, false);
    if (!vertex) return false;
    AddComponent({vertex}, DimSysRuleTypeDoNotMove, data_.translateDirOrAxis);
  }
  return true;
}

// Gives each member a component of its own, so each stays in place by itself. The first one
// without geometry ends the rule, and makeMissing decides whether it may be made.
bool SolverRule::AddEachMember(bool makeMissing) {
  for (const auto& [pair, subtype] : data_.refDefPairs) {
    Geometry* const geometry =
        makeMissing ? solver_.GetOrMakeGeometry(pair, true, false) : solver_.FindGeometry(pair, true);
    if (!geometry) return false;
    AddComponent({geometry}, DimSysRuleTypeDoNotMove, data_.translateDirOrAxis);
  }
  return true;
}

bool SolverRule::AddConnector() {
  Vec direction = data_.translateDirOrAxis;
  const std::vector<GNode*> nodes = GetGeometries(direction);
  // Unlike AddEachMember, this puts all nodes into one component, so they are held together.
  if (!nodes.empty()) AddComponent(nodes, DimSysRuleTypeDoNotMove, direction);
  return !nodes.empty();
}

bool SolverRule::AddGeneralCornerPlane() {
  if (data_.refDefPairs.size() != 2) return false;
  GeometryBase* const plane = solver_.Sheetmetal().FindPlaneForGeneralCornerRowConnectors(
      {data_.refDefPairs[0].first.entity, data_.refDefPairs[1].first.entity});
  // The plane may shift but not turn.
  if (plane) AddComponent({plane}, DimSysRuleTypeDoNotRotate, data_.translateDirOrAxis);
  return plane;
}

// The middle one alone has a node of its own.
bool SolverRule::AddConicControlPoint() {
  constexpr int kShoulder = 1;
  if (data_.refDefPairs.empty() || data_.conicControlPointIndex != kShoulder) return false;
  Geometry* const conic = solver_.GetOrMakeGeometry(data_.refDefPairs[0].first, false, false);
  // The curve data are read only after AddToQuaSen has succeeded, and each step that gives null
  // leads to false with nothing added.
  const DimSysUserCurveData* const points = conic && conic->AddToQuaSen() ? conic->GetUserCurveData() : nullptr;
  GeometryBase* const point = points ? points->GetPointGeomForIndex(kShoulder) : nullptr;
  if (point) AddComponent({point}, DimSysRuleTypeDoNotMove, {});
  return point;
}

}  // namespace VOVERAD019
