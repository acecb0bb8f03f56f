// Curves and cylinders that keep the height of their arc, or the angle that it spans, while their ends move apart.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/rules/SolverRule.h"

namespace VOVERAD019 {
namespace {

// By a relation of the face itself, or of a class that it is in.
bool AreHeldTangent(const Interaction& interaction, int face, int other) {
  const Reference* const own = BaseOf(interaction).FindInReferenceMap(face, nullptr);
  if (!own) return false;
  // Relations of a class are looked up on its head reference, so a tangency stated for the class
  // as a whole is found too.
  std::vector<const Reference*> holders = {own};
  for (const EquivalenceClass* const members : own->GetEquivalenceClasses()) {
    if (const Reference* const head = members->GetHeadReference()) holders.push_back(head);
  }
  const auto isBetweenBoth = [&](const Relation* relation) {
    int count = 0;
    Relation::RefDefPairs firsts, seconds;
    relation->GetPairsThatSatisfyRelation(count, firsts, seconds, false);
    for (std::size_t i = 0; i < firsts.size(); ++i) {
      // Either order counts: 12 and 7 match 7 and 12, as both sort to the same pair.
      if (std::minmax(firsts[i].entity, seconds[i].entity) == std::minmax(face, other)) return true;
    }
    return false;
  };
  return std::ranges::any_of(holders, [&](const Reference* holder) {
    return std::ranges::any_of(holder->CollectRelationsOfType(QOR::RelationTypeTangent), isBetweenBoth);
  });
}

}  // namespace

bool SolverRule::MakeKeptValueBond(const KeptValue& kept, DimSysDType type) {
  // The value was measured on the present shape, so the bond holds when it is added, as AddBond
  // demands, and moves nothing by itself.
  hardRuleBond_ = AddBond(type, {kept.first, kept.second}, kept.value);
  return hardRuleBond_;
}

bool SolverRule::AddKeepCurveHeight() {
  const KeptValue kept = MakeHeightLockingConstruction();
  if (!kept.first) return false;
  // No value goes along: the type asks for the distance between the two to be kept, while the hard
  // rule states it in its bond.
  AddComponent({kept.first, kept.second}, DimSysRuleTypeKeepDistance, {});
  return true;
}

// The distance from the chord to the top of the arc above it.
SolverRule::KeptValue SolverRule::MakeHeightLockingConstruction() {
  if (data_.refDefPairs.empty() || data_.chordEndEntities.size() != 2) return {};
  const int curve = data_.refDefPairs[0].first.entity;
  GeometryBase* const arc = GetModelGeometry({curve, nullptr});
  std::vector<GeometryBase*> ends;
  for (const int end : data_.chordEndEntities) ends.push_back(GetModelGeometry({end, nullptr}));
  Vec start, end, centre, middle;
  Dir axis;
  double radius = 0;
  if (!arc || !ends[0] || !ends[1] || !ends[0]->GetLocation(start, true) || !ends[1]->GetLocation(end, true) ||
      !arc->GetLocation(centre, true) || !arc->GetAxis(axis, true) || !arc->GetRadius(radius) ||
      !BXUtils().EdgeGetMidPosition(curve, middle)) {
    return {};
  }

  // The top lies on the arc, straight across the chord from the centre, and the mid position only
  // tells on which side. With ends (-3, 0) and (3, 0), centre (0, -4) and radius 5, a mid position
  // of (0, 1) gives a height of 1; with the centre at (0, 4) and a mid position of (0, 9) it is 9.
  const Dir along(end - start);
  const Dir across = GetNormalDir(axis, along);
  const Vec top = centre + radius * (AreDirsSameSense(across, Dir(middle - centre)) ? across : -across);
  GeometryBase* const chord = AddConstruction(EntityClass::Line, start, along);
  GeometryBase* const point = AddConstruction(EntityClass::Point, top, GetXAxisDir());
  if (!TieArcToChord(*arc, chord, point, ends)) return {};
  return {point, chord, DistancePointToLine(top, start, along)};
}

bool SolverRule::TieArcToChord(GeometryBase& arc, GeometryBase* chord, GeometryBase* middle,
                               const std::vector<GeometryBase*>& ends) {
  // This bond asks for equal distances to both ends, not for a place on the chord; otherwise
  // AddBond would refuse a top that stands above it. It keeps the point at the top while the ends
  // move apart.
  if (!AddBond(DimSysDTypeMidpoint, {ends[0], ends[1], middle})) return false;
  for (GeometryBase* const end : ends) {
    if (!AddBond(DimSysDTypeCoincident, {end, chord}) || !AddBond(DimSysDTypeCoincident, {end, &arc})) return false;
  }
  Profile* profile = nullptr;
  if (!AddBond(DimSysDTypeCoincident, {&arc, middle}) ||
      !BaseOf(solver_.GetInteraction())->IsProfileEntity(data_.refDefPairs[0].first.entity, &profile)) {
    return false;
  }
  GeometryBase* const plane = solver_.FindOrMakeProfilePlane(profile);
  return !plane || !plane->DoesQuaSenNodeExist() || AddBond(DimSysDTypeCoincident, {plane, middle});
}

// A cylinder's face between two vertices, seen in a plane across its axis through the first of them.
struct SolverRule::StretchedCylinder {
  int face = 0;
  GeometryDefinition shape;
  Geometry* geometry = nullptr;
  GeometryBase* plane = nullptr;
  Vec positions[2];
  GeometryBase* points[2] = {};
  GeometryBase* spokes[2] = {};
};

// Both ends are brought into one plane across the axis, since the height and the angle are
// measured there. With the axis along Z, vertices at (5, 0, 0) and (0, 5, 8) give points at (5, 0,
// 0) and (0, 5, 0). When a step fails, what was added before it stays.
bool SolverRule::StretchCylinder(StretchedCylinder& cylinder) {
  if (data_.refDefPairs.empty() || data_.chordEndEntities.size() != 2) return false;
  cylinder.face = data_.refDefPairs[0].first.entity;
  cylinder.geometry = GetModelGeometry({cylinder.face, nullptr});
  if (!cylinder.geometry) return false;
  cylinder.geometry->SetAllowCircleInversion();  // its ends tell where it is
  BXUtils kernel;
  GeometryDefinition ends[2];
  GeometryBase* vertices[2] = {};
  kernel.EntityGetGeometryDefinition(cylinder.face, cylinder.shape);
  for (int i = 0; i < 2; ++i) {
    kernel.EntityGetGeometryDefinition(data_.chordEndEntities[i], ends[i]);
    vertices[i] = GetModelGeometry({data_.chordEndEntities[i], nullptr});
  }
  const Dir& axis = cylinder.shape.axis;
  const auto& [first, second] = cylinder.positions;
  cylinder.positions[0] = ends[0].position;
  if (!IntersectLineWithPlane(ends[1].position, axis, first, axis, &cylinder.positions[1])) return false;

  GeometryBase* const plane = cylinder.plane = AddConstruction(EntityClass::Plane, first, axis);
  auto& [inPlane, projected] = cylinder.points;
  inPlane = AddConstruction(EntityClass::Point, first, GetXAxisDir());
  projected = AddConstruction(EntityClass::Point, second, GetXAxisDir());
  GeometryBase* const projection = AddConstruction(EntityClass::Line, ends[1].position, axis);
  // The plane goes with the first vertex. The second is joined through a line along the axis, so
  // it can move along the axis without taking its projected point out of the plane. Parallel to a
  // plane means along its normal here, which is how both the cylinder and the line can be so. The
  // spokes need the plane and the points, and come last.
  return AddBond(DimSysDTypeParallel, {plane, cylinder.geometry}) && AddBond(DimSysDTypeCoincident, {plane, inPlane}) &&
         AddBond(DimSysDTypeCoincident, {vertices[0], inPlane}) && AddBond(DimSysDTypeCoincident, {plane, projected}) &&
         AddBond(DimSysDTypeCoincident, {vertices[1], projection}) &&
         AddBond(DimSysDTypeCoincident, {projected, projection}) && AddBond(DimSysDTypeParallel, {plane, projection}) &&
         AddSpokes(cylinder);
}

// From the axis to both ends.
bool SolverRule::AddSpokes(StretchedCylinder& cylinder) {
  // The plane goes through the first end at right angles to the axis, so this foot lies in it, and
  // one centre serves both spokes.
  const Vec foot = ProjectPointOnLine(cylinder.positions[0], cylinder.shape.position, cylinder.shape.axis);
  GeometryBase* const centre = AddCentre(cylinder, foot, cylinder.geometry);
  for (int i = 0; i < 2; ++i) {
    const Vec& position = cylinder.positions[i];
    GeometryBase* const spoke = cylinder.spokes[i] = AddConstruction(EntityClass::Line, position, position - foot);
    // The end and the centre together lead each spoke, so that it turns as the end moves round the
    // axis. HoldEnd then bonds it further.
    if (!centre || !AddBond(DimSysDTypeCoincident, {spoke, cylinder.points[i]}) ||
        !AddBond(DimSysDTypeCoincident, {spoke, centre}) || !HoldEnd(cylinder, i)) {
      return false;
    }
  }
  return true;
}

GeometryBase* SolverRule::AddCentre(const StretchedCylinder& cylinder, const Vec& position, GeometryBase* round) {
  // The round puts the point on its axis, and the plane settles where along it; either bond alone
  // would leave the point free to slide.
  GeometryBase* const centre = AddConstruction(EntityClass::Point, position, GetXAxisDir());
  const bool isTied =
      AddBond(DimSysDTypeCoincident, {centre, cylinder.plane}) && AddBond(DimSysDTypeConcentric, {centre, round});
  return isTied ? centre : nullptr;
}

// An end moves with its edge, where that moves by itself. It could slide along two faces that touch there, were it not
// that the spoke stands upright on both.
bool SolverRule::HoldEnd(const StretchedCylinder& cylinder, int end) {
  BXUtils kernel;
  const int vertex = data_.chordEndEntities[end];
  for (const int edge : kernel.FaceGetEdgesOfGeometryClass(cylinder.face, EntityClass::Line)) {
    GeometryBase* const line = solver_.FindGeometry({edge, nullptr}, false);
    const bool isThere = line && std::ranges::count(kernel.EdgeGetVertices(edge), vertex);
    if (isThere && !AddBond(DimSysDTypeCoincident, {line, cylinder.points[end]})) return false;
  }
  GeometryBase* const spoke = cylinder.spokes[end];
  for (const int face : kernel.EdgeOrVertexGetFaces(vertex)) {
    if (!AreHeldTangent(*solver_.GetInteraction(), cylinder.face, face)) continue;
    GeometryDefinition shape;
    const EntityClass type = kernel.EntityGetGeometryDefinition(face, shape);
    // The radius to a line of contact with a tangent plane runs along the plane's normal, so the
    // bond keeps the contact at this end.
    if (type == EntityClass::Plane && !AddBond(DimSysDTypeParallel, {spoke, GetModelGeometry({face, nullptr})})) {
      return false;
    }
    // Planes are done by now. Two tangent cylinders with parallel axes touch in line with both
    // centres, so the spoke has to pass through the second centre as well: with centres (0, 0) and
    // (8, 0) and radii 5 and 3, they touch at (5, 0), and the spoke runs along X through both.
    if (type != EntityClass::Cylinder || !AreDirsParallel(shape.axis, cylinder.shape.axis)) continue;
    const Vec foot = ProjectPointOnLine(cylinder.positions[end], shape.position, shape.axis);
    GeometryBase* const centre = AddCentre(cylinder, foot, GetModelGeometry({face, nullptr}));
    if (!centre || !AddBond(DimSysDTypeCoincident, {spoke, centre})) return false;
  }
  return true;
}

SolverRule::KeptValue SolverRule::MakeStretchyHeightConstruction() {
  StretchedCylinder cylinder;
  if (!StretchCylinder(cylinder)) return {};
  const auto& [first, second] = cylinder.positions;
  const auto& [start, end] = cylinder.points;
  Vec top;
  if (!BXUtils().CylindricalFaceGetMidPosition(cylinder.face, first, second, top)) return {};

  const Dir along(second - first);
  GeometryBase* const chord = AddConstruction(EntityClass::Line, second, along);
  GeometryBase* const middle = AddConstruction(EntityClass::Point, top, GetXAxisDir());
  // The top is held on the cylinder, in the plane and equally far from both ends, so its distance
  // to the chord is the height of the arc. With radius 5 and ends a quarter turn apart, the chord
  // passes 3.54 from the axis and the height is 1.46.
  const bool isTied = AddBond(DimSysDTypeCoincident, {chord, start}) && AddBond(DimSysDTypeCoincident, {chord, end}) &&
                      AddBond(DimSysDTypeCoincident, {middle, cylinder.plane}) &&
                      AddBond(DimSysDTypeCoincident, {middle, cylinder.geometry}) &&
                      AddBond(DimSysDTypeMidpoint, {start, end, middle});
  if (!isTied) return {};
  return {middle, chord, DistancePointToLine(top, second, along)};
}

SolverRule::KeptValue SolverRule::MakeStretchyScalingConstruction() {
  StretchedCylinder cylinder;
  if (!StretchCylinder(cylinder)) return {};
  double angle = 0;
  // The spokes meet on the axis, so the angle between them is the one that the arc spans. No bond
  // made here holds the radius: a quarter turn has its ends 7.07 apart at radius 5 and 14.14 apart
  // at radius 10.
  BXUtils().CylindricalFaceGetAngleBetweenPositions(cylinder.face, cylinder.positions[0], cylinder.positions[1], angle);
  return {cylinder.spokes[0], cylinder.spokes[1], angle};
}

}  // namespace VOVERAD019
