// Rules about constructions: centres of planar angles, ellipses, ends of bends and slots, projections.

#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "solver/Solver.h"
#include "solver/SolverSlotdog.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/RuleNode.h"
#include "solver/rules/SolverRule.h"
#include "solver/rules/SolverRules.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

// Builds helper points, lines and planes for rules that the members' own geometry can't express,
// binds them to the model with coincidences or distances, and then adds a component that holds or
// relates the helpers. A planar angle is built about a shared axis or from points that stay,
// depending on what data_ says. The bonds carry the effect from helper to model, so a helper
// without its bond would hold nothing. AddRigidPlanarAngle differs in that it reads the node of
// another rule, which must have been built before it.
bool SolverRule::AddPlanarAngle() {
  if (data_.refDefPairs.empty()) return false;
  return data_.GetIsPlanarAngleGlobalRotation() ? AddPlanarAngleAxis() : AddPlanarAnglePoints();
}

// Both ends turn about one axis, which they share.
bool SolverRule::AddPlanarAngleAxis() {
  Vec point;
  Dir direction;
  int relation = 0;
  RuleData::Members ends;
  if (!data_.GetPlanarAngleGlobalRotationDetails(point, direction, relation, ends)) return false;
  // The first end decides for all: planes turn about a line, and anything else about a point.
  const EntityClass end = BXUtils().EntityGetGeometryDefinition(ends[0].first.entity);
  const bool isLine = end == EntityClass::Plane;
  GeometryBase* const axis = AddConstruction(isLine ? EntityClass::Line : EntityClass::Point, point, direction);
  if (!axis) return false;
  // The axis is bound to each end and then held still, so the ends can only move in ways that keep
  // them on it.
  for (const auto& [pair, subtype] : ends) AddBond(DimSysDTypeCoincident, {axis, GetModelGeometry(pair)});
  AddComponent({axis}, DimSysRuleTypeDoNotMove, {});
  return true;
}

// One end keeps its distance from points that stay.
bool SolverRule::AddPlanarAnglePoints() {
  std::vector<Vec> positions;
  int relation = 0;
  RuleData::Members ends;
  // Exactly one end is accepted here, since all the distances are measured to the same geometry.
  if (!data_.GetPlanarAngleLocalRotationDetails(positions, relation, ends) || ends.size() != 1) return false;
  const int entity = ends[0].first.entity;
  GeometryDefinition shape;
  const EntityClass kind = BXUtils().EntityGetGeometryDefinition(entity, shape);
  GeometryBase* const end = GetModelGeometry(ends[0].first);
  std::vector<GNode*> points;
  for (const Vec& position : positions) {
    GeometryBase* const point = AddConstruction(EntityClass::Point, position, GetXAxisDir());
    if (!point || !end) return false;
    // The distance is the one that holds now, so the bond is satisfied from the start: the
    // position (0, 0, 5) and the plane z = 0 give one of size 5. For an end that is neither plane
    // nor line it stays 0, which puts the point on the end.
    double distance = 0;
    if (kind == EntityClass::Plane) distance = DistancePointToPlane(position, shape.position, shape.axis);
    if (kind == EntityClass::Line) distance = DistancePointToLine(position, shape.position, shape.axis);
    AddBond(DimSysDTypeDistance, {point, end}, distance);
    points.push_back(point);
  }
  // The points go into one component and are held together. With no positions nothing has been
  // built, and the rule fails.
  if (!points.empty()) AddComponent(points, DimSysRuleTypeDoNotMove, {});
  return !points.empty();
}

// The point about which another rule lets an angle turn moves with the members of this one.
bool SolverRule::AddRigidPlanarAngle() {
  int relation = 0;
  RuleData::Members members;
  RuleData rotation;
  RuleData asked = data_;  // it hands over the other rule once, and this one may be built again
  if (!asked.GetPlanarAngleRigidRuleDetails(relation, members, rotation)) return false;
  const SolverRule* const rule = solver_.Rules().FindSolverRule(rotation);
  const RuleNode* const node = rule ? rule->GetRuleNode() : nullptr;
  // The pivot is read as the first node of the other rule's first component, so that rule has to
  // keep it in this place. The type test below turns away a line found there.
  if (!node || node->GetGNodeArrays().empty() || node->GetGNodeArrays()[0].empty()) return false;
  auto* const point = dynamic_cast<GeometryBase*>(node->GetGNodeArrays()[0][0]);
  DimSysGType type{};
  if (!point || !point->GetGType(type) || type != DimSysGTypePoint) return false;
  for (const Member& member : members) {
    // Each member gets its own copy of the point in its own set, and all the copies are coincident
    // with the one source.
    if (!AddPointRigidToEntity(point, member)) return false;
  }
  return true;
}

// The angle between the ellipse and the chord of its first quarter, whose ends stay on it where they are.
bool SolverRule::AddEllipseShape() {
  if (data_.refDefPairs.empty()) return false;
  const RefDefPair edge{data_.refDefPairs[0].first.entity, nullptr};
  // Parameters 0 and pi/2 are the ends of the two half axes. With radii 4 and 3 they lie at (4, 0)
  // and (0, 3), and the chord runs along (4, -3). Keeping its angle to the ellipse keeps the ratio
  // 3/4, so the ellipse may grow to 8 and 6 but not to 8 and 3.
  constexpr double kParameters[] = {0, std::numbers::pi / 2};
  BXUtils kernel;
  KernelTag curve = 0;
  kernel.EntityGetGeometryDefinition(edge.entity, &curve);
  GeometryBase* const ellipse = GetModelGeometry(edge);
  Vec positions[2];
  GeometryBase* points[2] = {};
  for (int i = 0; i < 2; ++i) {
    if (!ellipse || !kernel.CurveEvaluateCurvature(curve, kParameters[i], &positions[i])) return false;
    points[i] = AddConstruction(EntityClass::Point, positions[i], {});
    TypedBond* const bond =
        points[i] ? TypedBond::Create(solver_.GetDimSys(), DimSysDTypeCoincident, ellipse, points[i]) : nullptr;
    if (!bond) return false;
    // The fixed parameter stops the point from sliding round the ellipse, where the chord would no
    // longer tell its shape. It is set before AddToQuaSen, so the bond goes in with it.
    HelpData help(kParameters[i], 0);
    help.type = QOR::ReferenceHelpDataTypeFixedParameter;
    bond->SetHelpData(ellipse, help);
    if (!bond->AddToQuaSen()) return false;
  }
  GeometryDefinition line;
  line.position = positions[0];
  line.axis = Dir(positions[0] - positions[1]);
  GeometryBase* const chord = solver_.MakeConstructionGeometryFromDefinition(nullptr, EntityClass::Line, line, false);
  if (!chord) return false;
  chord->SetStandsForOthers();  // else it would rather stay, and the ellipse slide along it
  chord->AddToQuaSen();
  for (GeometryBase* const point : points) {
    if (!AddBond(DimSysDTypeCoincident, {chord, point})) return false;
  }
  AddComponent({ellipse, chord}, DimSysRuleTypeKeepAngle, {});
  return true;
}

// The face keeps its distance from a plane through the line where the bend ends.
bool SolverRule::AddBendEndCapDistance() {
  if (data_.refDefPairs.size() != 2) return false;
  BXUtils kernel;
  int face = data_.refDefPairs[0].first.entity, edge = data_.refDefPairs[1].first.entity;
  // The two members may come in either order. After the swap both kinds are tested again, so two
  // edges or two faces are refused.
  if (!kernel.EntityIsFace(face)) std::swap(face, edge);
  if (!kernel.EntityIsFace(face) || !kernel.EntityIsEdge(edge)) return false;
  GeometryBase* const geometry = GetModelGeometry({face, nullptr});
  GeometryBase* const line = solver_.Sheetmetal().FindConstructionLineForBendEndCapIntersectionEdge(edge);
  GeometryDefinition shape;
  Vec position;
  if (!geometry || !line || !line->GetLocation(position, true)) return false;
  kernel.EntityGetGeometryDefinition(face, shape);
  // The plane takes its normal from the face and its position from the line, so it starts parallel
  // to the face. The bond to the line then makes it follow the end of the bend.
  GeometryBase* const plane = AddConstruction(EntityClass::Plane, position, shape.axis);
  if (!AddBond(DimSysDTypeCoincident, {plane, line})) return false;
  AddComponent({geometry, plane}, DimSysRuleTypeKeepDistance, {});
  return true;
}

bool SolverRule::AddParallelSlotEnds() {
  if (!data_.slotdog) return false;
  const std::vector<GeometryBase*> lines = data_.slotdog->GetTangentEndLines();
  // A slot without tangent end lines has nothing to keep parallel and counts as done. Passing
  // iterators converts the GeometryBase pointers to the GNode pointers a component takes.
  if (!lines.empty()) AddComponent({lines.begin(), lines.end()}, DimSysRuleTypeKeepParallel, {});
  return true;
}

bool SolverRule::AddSelfSymmetry() {
  if (data_.refDefPairs.size() != 2) return false;
  std::vector<GNode*> planes;
  for (const auto& [pair, subtype] : data_.refDefPairs) {
    EquivalenceClass* projected = nullptr;
    // Both members must be heads of such a class, and the component is added only once both planes
    // exist, so a failure on the second leaves no half rule.
    if (!BaseOf(solver_.GetInteraction())->IsEntityReferenceEquivalenceClassHead(pair.entity, &projected)) return false;
    GeometryBase* const plane = solver_.GetOrMakeSameProjectionPlane(projected);
    if (!plane) return false;
    planes.push_back(plane);
  }
  AddComponent(planes, DimSysRuleTypeKeepCoincident, {});
  return true;
}

}  // namespace VOVERAD019
