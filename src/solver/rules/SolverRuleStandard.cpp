// Rules as the application states them, and the constructions that let the library keep them.

#include <algorithm>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureManagerBase.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/QORPart.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/rules/SolverRule.h"
#include "solver/rules/SolverRules.h"
#include "solver/sheetmetal/Plate.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {
namespace {

// What the library has no word for is said with other geometry.
std::optional<DimSysRuleType> RuleTypeToDimSysRuleType(QOR::RuleType type) {
  // Several types share one result because the nodes, not the type, carry the difference.
  // AdjustStandardRuleGeometries must therefore have replaced the nodes before the component is
  // added.
  switch (type) {
    case QOR::RuleTypeDoNotMove:
      return DimSysRuleTypeDoNotMove;
    case QOR::RuleTypeDoNotRotate:
      return DimSysRuleTypeDoNotRotate;
    case QOR::RuleTypeRelativeAngle:
      return DimSysRuleTypeRelativeAngle;
    case QOR::RuleTypeTranslateInDir:
      return DimSysRuleTypeTranslate;
    case QOR::RuleTypeMinimiseTranslation:
      return DimSysRuleTypeMinimiseTranslation;
    case QOR::RuleTypeKeepRadius:
      return DimSysRuleTypeKeepRadius;
    case QOR::RuleTypeKeepMinorRadius:
      return DimSysRuleTypeKeepMinorRadius;
    case QOR::RuleTypeKeepHalfAngle:
      return DimSysRuleTypeKeepHalfAngle;
    // Rigid becomes a copy coincident with its source, and DoNotSlide a plane coincident with a
    // fixed one.
    case QOR::RuleTypeKeepCoincident:
    case QOR::RuleTypeKeepRigid:
    case QOR::RuleTypeDoNotSlide:
      return DimSysRuleTypeKeepCoincident;
    // Perpendicular is kept as parallel to a helper line that is itself perpendicular to the
    // second member.
    case QOR::RuleTypeKeepParallel:
    case QOR::RuleTypeKeepPerpendicular:
      return DimSysRuleTypeKeepParallel;
    case QOR::RuleTypeKeepPlanarAngle:
      return DimSysRuleTypeKeepPlanarAngle;
    case QOR::RuleTypeKeepDistance:
      return DimSysRuleTypeKeepDistance;
    case QOR::RuleTypeKeepPatternSpacing:
      return DimSysRuleTypeKeepPatternValue;
    // A type without a counterpart makes AddStandard return false before any geometry is asked
    // for.
    default:
      return std::nullopt;
  }
}

GeometryBase* AsGeometry(GNode* node) { return dynamic_cast<GeometryBase*>(node); }

// The shape as it stands in the assembly.
EntityClass GetPlacedShape(const RefDefPair& pair, GeometryDefinition& shape) {
  return BXUtils().EntityGetGeometryDefinition(pair.entity, shape, XformOf(pair.instance));
}

EntityClass ClassOf(const RuleData::Member& member) { return BXUtils().EntityGetGeometryClass(member.first.entity); }

// A cylinder counts only when its axis is meant; taken as a face it does not, and neither does a
// cone.
bool IsLineOrAxis(const RuleData::Member& member) {
  const EntityClass kind = ClassOf(member);
  return kind == EntityClass::Line || (kind == EntityClass::Cylinder && member.second == GeometrySubtype::Axis);
}

}  // namespace

// Some coincidences need a construction of their own.
bool SolverRule::ReclassifyStandardRule() {
  // Changes only data_.internalRuleType and adds no component. The result tells whether both
  // geometries could be had, not whether the class changed: other rules return true untouched.
  const bool isCoincidence = data_.type == QOR::RuleTypeKeepCoincident || data_.type == QOR::RuleTypeKeepRigid;
  if (data_.internalRuleType != RuleData::Standard || !isCoincidence) return true;
  Vec direction = data_.translateDirOrAxis;
  const std::vector<GNode*> nodes = GetGeometries(direction);
  if (nodes.size() < 2) return false;

  const Member &first = data_.refDefPairs[0], &second = data_.refDefPairs[1];
  const QOR::Version version = BaseOf(solver_.GetInteraction())->GetInterfaceVersion();
  const auto isAxisAndPlane = [](const Member& axis, const Member& plane) {
    return IsLineOrAxis(axis) && ClassOf(plane) == EntityClass::Plane;
  };
  // The plate is tested first, so a plate with a line is treated as a plate. Only the first member
  // is looked at, and its node must be a set.
  if (dynamic_cast<Set*>(nodes[0]) && KYMUtils::IsPlate(version, first.first.entity)) {
    data_.internalRuleType = RuleData::SolverPlate;
  } else if (data_.type == QOR::RuleTypeKeepCoincident &&
             (ClassOf(first) == EntityClass::Line || ClassOf(second) == EntityClass::Line ||
              isAxisAndPlane(first, second) || isAxisAndPlane(second, first))) {
    data_.internalRuleType = RuleData::SolverLineOrAxisWithPlane;
  }
  return true;
}

bool SolverRule::AddStandard() {
  const std::optional<DimSysRuleType> type = RuleTypeToDimSysRuleType(data_.type);
  if (!type) return false;
  // GetGeometries works with a local direction, which then goes into the component, so data_ keeps
  // the direction it was given.
  Vec direction = data_.translateDirOrAxis;
  std::vector<GNode*> nodes = GetGeometries(direction);
  if (nodes.empty() || !AdjustStandardRuleGeometries(nodes, direction)) return false;
  AddComponent(nodes, *type, direction);
  return true;
}

bool SolverRule::AddCoincidentWithLineOrAxis() {
  Vec direction = data_.translateDirOrAxis;
  std::vector<GNode*> nodes = GetGeometries(direction);
  // A pair without a plane, such as two lines, passes through here unchanged and is simply kept
  // coincident.
  if (nodes.size() < 2 || !PutPlaneThroughLine(nodes)) return false;
  AddComponent(nodes, DimSysRuleTypeKeepCoincident, direction);
  return true;
}

bool SolverRule::AddCoincidentWithPlate() {
  Vec direction = data_.translateDirOrAxis;
  std::vector<GNode*> nodes = GetGeometries(direction);
  if (nodes.size() < 2) return false;
  // Afterwards the nodes are a copy and its source, no longer the two members as they were given.
  if (data_.type == QOR::RuleTypeKeepRigid && !CopyIntoRigidSet(nodes)) return false;
  const int joint = data_.refDefPairs[1].first.entity;
  if (KYMUtils::IsJoint(BaseOf(solver_.GetInteraction())->GetInterfaceVersion(), joint)) {
    const Plate* const plate = solver_.Sheetmetal().FindPlate(data_.refDefPairs[0].first.entity);
    // A joint is held to the plate's own construction geometry for it, which takes the first place
    // from the set or the copy. The second node stays as it is.
    nodes[0] = plate ? plate->GetConnectorConstructionGeometry(joint) : nullptr;
    if (!nodes[0]) return false;
  }
  AddComponent(nodes, DimSysRuleTypeKeepCoincident, direction);
  return true;
}

// Hard rules.

bool SolverRule::FixGeometries() {
  Vec direction = data_.translateDirOrAxis;
  const std::vector<GNode*> nodes = GetGeometries(direction);
  // The nodes are fixed directly, and no component is added. An empty list fixes nothing and
  // returns false.
  for (GNode* const node : nodes) node->Fix(true);
  return !nodes.empty();
}

bool SolverRule::MakeOrthoLockingBond() {
  Vec direction = data_.translateDirOrAxis;
  std::vector<GeometryBase*> geometries;
  for (GNode* const node : GetGeometries(direction)) {
    if (GeometryBase* const geometry = AsGeometry(node)) geometries.push_back(geometry);
  }
  // Nodes that are not geometry, such as sets, were dropped above. The counts must still agree, so
  // that no member is left out of the bond: three members of which one gives a set leave two
  // geometries, and the rule fails.
  if (geometries.empty() || geometries.size() != data_.refDefPairs.size()) return false;
  // The bond is kept in the rule itself, as a hard rule has no component to hold it.
  hardRuleBond_ = solver_.Rules().GetHardOrthoLockingConstruction().CreateOrthoLockingBond(data_, geometries);
  return hardRuleBond_;
}

// Geometry in the place of the model's.

bool SolverRule::AdjustStandardRuleGeometries(std::vector<GNode*>& nodes, const Vec& direction) {
  // Here false means that the rule cannot be expressed, and AddStandard then adds nothing. Types
  // not listed keep their nodes as they are.
  switch (data_.type) {
    case QOR::RuleTypeKeepRigid:
      return CopyIntoRigidSet(nodes);
    case QOR::RuleTypeKeepPerpendicular:
      return MakePerpendicularConstructionLine(nodes);
    case QOR::RuleTypeDoNotSlide:
      return MakeConeSlideConstruction(nodes);
    case QOR::RuleTypeTranslateInDir:
      // MoveSetWithGeometry may leave a single node, so the test for one node comes after it and
      // looks at its result.
      if (nodes.size() == 2) MoveSetWithGeometry(nodes);
      if (nodes.size() == 1 && BXUtils().EntityIsFace(data_.refDefPairs[0].first.entity)) {
        GeometryBase* const face = AsGeometry(nodes[0]);
        if (Set* const set = face ? FindSetToTranslate(*face, direction) : nullptr) nodes = {set};
      }
      return true;
    default:
      return true;
  }
}

// A copy of the one moves with what the other belongs to, and the rule holds it and its source together.
bool SolverRule::CopyIntoRigidSet(std::vector<GNode*>& nodes) {
  if (nodes.size() != 2) return false;
  GeometryBase *const first = AsGeometry(nodes[0]), *const second = AsGeometry(nodes[1]);
  // The first node may be a geometry or a set. If it has a set S, the second is copied into S. If
  // it has none but the second lies in T, the first is copied into T. If neither has one, a set is
  // made for the first member. In each case the copy comes first and its source second.
  Set* set = first ? first->GetSet() : dynamic_cast<Set*>(nodes[0]);
  if (!set && second && second->GetSet()) {
    nodes = {CopyIntoSet(first, second->GetSet()), first};
    return nodes[0];
  }
  if (!set) set = GetOrMakeRigidSet(data_.refDefPairs[0].first);
  nodes = {CopyIntoSet(second, set), second};
  return nodes[0];
}

// A line or an axis stays in a plane, or beside it, when a plane through it stays there.
bool SolverRule::PutPlaneThroughLine(std::vector<GNode*>& nodes) {
  const bool isFirstPlane = ClassOf(data_.refDefPairs[0]) == EntityClass::Plane;
  const Member& plane = data_.refDefPairs[isFirstPlane ? 0 : 1];
  const Member& other = data_.refDefPairs[isFirstPlane ? 1 : 0];
  // Two planes, or two members without a plane, need no helper and keep their nodes.
  if (ClassOf(plane) != EntityClass::Plane || !IsLineOrAxis(other)) return true;

  // A reference into nodes, so the assignment at the end replaces the held node in its place. The
  // nodes must stand in the same order as the members.
  GNode*& line = nodes[isFirstPlane ? 1 : 0];
  GeometryBase* const held = AsGeometry(line);
  GeometryDefinition shape;
  Vec position;
  if (!held || !held->GetLocation(position, true)) return false;
  GetPlacedShape(plane.first, shape);
  // The helper has the normal of the member plane but passes through the line. For a line at
  // height 3 over z = 0 it is the plane z = 3, so the offset is kept and the line is not pulled
  // into the plane.
  GeometryBase* const through = AddConstruction(EntityClass::Plane, position, shape.axis);
  if (!AddBond(DimSysDTypeCoincident, {through, held})) return false;
  line = through;
  return true;
}

// The first one stays parallel to a line that is held across the second.
bool SolverRule::MakePerpendicularConstructionLine(std::vector<GNode*>& nodes) {
  GeometryDefinition shape;
  if (nodes.size() != 2 || GetPlacedShape(data_.refDefPairs[0].first, shape) == EntityClass::None) return false;
  // The line starts with the first member's own position and axis, so the parallel rule that
  // AddStandard adds is satisfied at once. The bond then makes it follow the second member.
  GeometryBase* const line = AddConstruction(EntityClass::Line, shape.position, shape.axis);
  if (!AddBond(DimSysDTypePerpendicular, {line, AsGeometry(nodes[1])})) return false;
  nodes[1] = line;
  return true;
}

// A cone does not slide along its axis when the plane of a circle of constant radius on it stays.
bool SolverRule::MakeConeSlideConstruction(std::vector<GNode*>& nodes) {
  const RefDefPair& face = data_.refDefPairs[0].first;
  BXUtils kernel;
  GeometryDefinition circle;
  const EntityClass kind = GetPlacedShape(face, circle);
  if (kind != EntityClass::Cone && kind != EntityClass::Cylinder) return false;
  // Kept aside because the search below overwrites the whole of circle, axis included.
  const Dir axis = circle.axis;
  const KernelTags edges = kernel.FaceGetEdges(face.entity);
  // Stops at the first circular edge about the face's axis and takes over its position, axis and
  // radius. Ellipses and tilted circles are passed over and leave circle untouched.
  const bool hasCircle = std::ranges::any_of(edges, [&](int edge) {
    GeometryDefinition shape;
    if (GetPlacedShape({edge, face.instance}, shape) != EntityClass::Circle || !AreDirsParallel(axis, shape.axis)) {
      return false;
    }
    circle = shape;
    return true;
  });
  if (!hasCircle) {
    GeometryDefinition own;  // the position is asked for where the part has it
    kernel.EntityGetGeometryDefinition(face.entity, own);
    // Only the radius is filled in; position and axis stay those of the placed face.
    if (!kernel.ConeGetRadiusAtPosition(face.entity, own.position, circle.radius)) return false;
  }

  // On a cone a given radius fits at one distance from the apex, so this circle marks where the
  // cone stands. With a half angle of 45 degrees, radius 4 sits 4 from the apex; if the cone slid
  // by 2, the circle and its plane would go 2 along as well.
  GeometryBase* const held = AddConstruction(EntityClass::Circle, circle.position, circle.axis, circle.radius);
  GeometryBase* const plane = AddConstruction(EntityClass::Plane, circle.position, circle.axis);
  GeometryBase* const fixedPlane = AddConstruction(EntityClass::Plane, circle.position, circle.axis);
  if (!fixedPlane || !AddBond(DimSysDTypeRadius, {held}, circle.radius) ||
      !AddBond(DimSysDTypeCoincident, {held, GetModelGeometry(face)}) ||
      !AddBond(DimSysDTypeCoincident, {held, plane})) {
    return false;
  }
  // Both planes start in the same place. One follows the circle and the other never moves, so
  // keeping them coincident is what stops the slide.
  fixedPlane->Fix(true);
  nodes = {plane, fixedPlane};
  return true;
}

// A set that is to go along a direction goes there by a copy of the other geometry.
void SolverRule::MoveSetWithGeometry(std::vector<GNode*>& nodes) {
  auto* const set = dynamic_cast<Set*>(nodes[0]);
  GeometryBase* const other = AsGeometry(nodes[1]);
  // The set must be the first node and the geometry the second. In any other case, or when no copy
  // is made, the nodes stay as they were.
  GeometryBase* const copy = set && other ? solver_.ConstructGeometryCopy(other, nullptr) : nullptr;
  if (!copy) return;
  // Once the copy belongs to the set, translating the copy takes the whole set along, and the copy
  // can stand as the only node.
  solver_.UnionGeometryWithSet(set, copy);
  nodes = {copy};
}

// A plane that goes along itself does not seem to move: what it belongs to does.
Set* SolverRule::FindSetToTranslate(GeometryBase& plane, const Vec& direction) const {
  DimSysGType type{};
  Dir normal;
  const bool isPlane = plane.GetGType(type) && type == DimSysGTypePlane && plane.GetNormal(normal, true);
  // A move along the normal shows in the plane itself, so null is returned and the caller keeps
  // the face. With normal z, the direction z gives null, while x goes on to look for a set.
  if (!isPlane || AreDirsParallel(normal, Dir(direction))) return nullptr;
  if (Set* const set = plane.GetSet()) return set;

  // In a part that is edited where it stands, the part's own face may have one.
  const int face = data_.refDefPairs[0].first.entity;
  const ConfigureManagerBase* const manager = solver_.GetConfigureManager();
  const bool isInPlace = plane.GetXform() && plane.GetXform()->rotation.IsIdentity(true);
  // The part's own face is used only while that part is being modelled and its placement has no
  // rotation, so directions mean the same in the part and in the assembly.
  if (!isInPlace || !manager || !manager->IsModellingQORPart(QORPart(solver_.GetInteraction(), face))) return nullptr;
  const Geometry* const own = solver_.FindGeometry({face, nullptr}, true);
  return own ? own->GetSet() : nullptr;
}

}  // namespace VOVERAD019
