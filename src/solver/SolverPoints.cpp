// Points that are tied to other geometry: where entities would meet, what a face tips about, and the points that the
// interaction owns.

#include <algorithm>

#include "adaptors/toolkit/WireJoints.h"
#include "configure/ConfigureFoundData.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CentrePoint.h"
#include "interaction/geometry/CoincidentPoint.h"
#include "interaction/geometry/VirtualVertex.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/GLine.h"
#include "solver/geometry/Geometry.h"
#include "solver/rules/SolverRule.h"

namespace VOVERAD019 {
namespace {

// A line whose middle is placed takes its round corners with other lines along: its ends cannot slip along it alone.
void AddRoundCornerAt(Solver& solver, int side, int vertex) {
  // No neighbour comes back as 0. An arc whose sides are not lines is left alone, and the result
  // of the blend is not looked at, so a refusal does not stop the caller.
  const int arc = FindSmoothNeighbour(side, vertex);
  const std::optional<SmoothArc> corner = arc ? FindRoundCorner(arc) : std::nullopt;
  if (!corner || !corner->areLines) return;
  QOR::ResultType ignored{};
  solver.AddReblend({.blendFace = arc, .unders = {corner->sides.begin(), corner->sides.end()}}, ignored);
}

}  // namespace

bool Solver::AddVirtualVertex(VirtualVertex* vertex) {
  Reference* const reference = vertex->GetPointReference();
  // The map gets its entry with the first bond, so a vertex that got none is tried again at the
  // next call. The return value does not tell the two apart: it is true on all paths.
  if (virtualVertexNodes_.contains(vertex) || !reference) return true;
  GeometryBase* point = GetConstructionGeometry(reference->GetRefDefPair(), GeometrySubtype::Whole);
  if (!point && AddToBodyStarMap(reference, GeometrySubtype::Whole)) point = FindGeometry(reference, false);
  if (!point) return true;

  for (Reference* const defining : vertex->GetDefiningReferenceArray()) {
    GeometryBase* const partner = GetVirtualVertexPartner(*defining, reference->GetEntityTag());
    TypedBond* const bond = TypedBond::Add(DimSysDTypeCoincident, {point, partner});
    if (!bond) continue;
    FixHelpParameterAtCurveEnd(bond);
    virtualVertexNodes_[vertex].push_back(bond);
  }
  return true;
}

// What the point lies on. A B-curve that keeps its height has points of its own.
GeometryBase* Solver::GetVirtualVertexPartner(Reference& defining, int point) {
  const RefDefPair pair = defining.GetRefDefPair();
  // This has to be asked before the general search, or the point would be tied to the curve as a
  // whole and not to the control point made for it.
  if (heightLockedBcurveEntities_.contains(pair.entity)) {
    SolverHeightLockedBcurve* const curve = GetOrMakeSolverHeightLockedBcurve(pair.entity);
    return curve ? curve->GetOrMakeVertexControlPointGeom(point) : nullptr;
  }
  if (GeometryBase* const construction = GetConstructionGeometry(pair, GeometrySubtype::Whole)) return construction;
  AddToBodyStarMap(&defining, GeometrySubtype::Whole);
  GeometryBase* const known = FindGeometry(&defining, false);
  // A free-form entity that the search did not find gets its geometry made here. For other kinds a
  // failed search gives null.
  return known || !Geometry::EntityIsFreeForm(pair.entity) ? known : GetOrMakeGeometry(pair, true, true);
}

bool Solver::AddCentrePoint(const CentrePoint* point, bool keepsRadius) {
  Geometry* owner = nullptr;
  GeometryBase* centre = nullptr;
  std::vector<GeometryBase*> others;
  const RefDefPair pair = point->GetOwnerEntityReference()->GetRefDefPair();
  if (!GetOrMakeSubtypeConstructionGeometries(GeometrySubtype::Centre, pair, owner, centre, others)) return false;
  GeometryBase* const geometry = GetOrMakeGeometry(point->GetGeometryReference());
  if (!geometry) return false;
  geometry->AddToQuaSen();
  TypedBond::Add(DimSysDTypeCoincident, {centre, geometry});
  double radius = 0;
  // The bond takes the radius as it is now, so the owner can follow its centre but keeps its size.
  // An owner without a radius just gets the centre tied.
  if (keepsRadius && owner->GetRadius(radius)) {
    TypedBond::Add(DimSysDTypeRadius, {owner}, radius);
  }
  return true;
}

bool Solver::AddCoincidentPoint(const CoincidentPoint* point) {
  Profile* profile = nullptr;
  // Also fills in the profile, whose plane AddExtremePointBonds needs further down.
  if (!BaseOf(interaction_)->IsProfileEntity(point->GetGeometryTag(), &profile)) return false;
  auto* const owner = dynamic_cast<Geometry*>(GetOrMakeGeometry(point->GetOwnerEntityReference()));
  GeometryBase* const geometry = GetOrMakeGeometry(point->GetGeometryReference());
  if (!owner || !geometry) return false;
  owner->AddToQuaSen();
  geometry->AddToQuaSen();
  TypedBond::Add(DimSysDTypeCoincident, {geometry, owner});

  if (Reference* const reference = point->GetProxyReference()) {
    GeometryBase* const proxy = GetOrMakeGeometry(reference);
    proxy->AddToQuaSen();
    Vec position;
    point->GetPosition(position);
    TypedBond* const bond = TypedBond::Create(*dimSys_, DimSysDTypeCoincident, proxy, owner);
    // The help position goes in before the bond is added, so that the solver has the point's place
    // on the owner from the start. That is why Create and AddToQuaSen are separate steps here.
    bond->SetHelpData(owner, HelpData(position));
    bond->AddToQuaSen();
  }
  switch (point->GetCoincidentPointType()) {
    case QOR::CoincidentPointTypeMidPoint:
      AddMidPointBond(*point, *owner, geometry);
      return true;
    case QOR::CoincidentPointTypeExtremePositiveX:
      AddExtremePointBonds(*profile, *owner, geometry);
      return true;
  }
  // Other types have no bonds of their own to add, so the whole solve is marked as failed.
  solverResult_ = QOR::ResultTypeFailed;
  return false;
}

void Solver::AddMidPointBond(const CoincidentPoint& point, Geometry& owner, GeometryBase* middle) {
  const bool isRelated = IsMiddleRelated(*point.GetOwnerEntityReference());
  std::vector<GeometryBase*> geometries;
  for (const int vertex : point.GetOwnerEdgeVertices()) {
    Geometry* const end = GetOrMakeGeometry(RefDefPair{vertex, owner.GetInstance()}, true, false);
    if (!end) return;
    end->AddToQuaSen();
    geometries.push_back(end);
    if (isRelated) AddRoundCornerAt(*this, owner.GetEntityTag(), vertex);
  }
  // The bond needs exactly two ends. An edge that gives none or one, as a closed one may, leaves
  // the middle tied to the owner alone.
  if (geometries.size() != 2) return;
  // The middle goes last, after the two ends.
  geometries.push_back(middle);
  TypedBond::Add(DimSysDTypeMidpoint, geometries);
  DimSysGType type{};
  if (point.GetProxyReference() && owner.GetGType(type) && type == DimSysGTypeCircle) owner.SetAllowCircleInversion();
}

// The line through the point across the profile's X direction touches the circle there. Another one along X goes with
// it: so the circle moves as easily along the first as away from it.
void Solver::AddExtremePointBonds(const Profile& profile, Geometry& owner, GeometryBase* extreme) {
  Vec origin, centre;
  Dir normal, xDirection;
  double radius = 0;
  profile.GetPlaneDefinition(origin, normal, xDirection);
  owner.GetLocation(centre, true);
  owner.GetRadius(radius);
  // With the centre at (10, 0, 0), a radius of 5 and X as (1, 0, 0), the touched point is (15, 0,
  // 0). Both lines are made through it, so the bonds already hold where they start, provided the
  // extreme point is there too.
  const Vec touched = centre + radius * xDirection;
  const auto addLine = [&](const Dir& direction) {
    GLine* const line = GLine::Create(*dimSys_, touched, direction);
    line->SetStandsForOthers();
    line->AddToQuaSen();
    TypedBond::Add(DimSysDTypeCoincident, {extreme, line});
    // Parallel to a fixed plane made for its direction, the line cannot turn but can still shift
    // with the point.
    TypedBond::Add(DimSysDTypeParallel, {line, GetOrMakeFixedPlane(direction)});
    return line;
  };
  addLine(xDirection);
  TypedBond* const tangent =
      TypedBond::Create(*dimSys_, DimSysDTypeTangent, addLine(GetNormalDir(normal, xDirection)), &owner);
  // A line across X can touch the circle on two sides, in the example at x = 15 and at x = 5. The
  // help point names the first, and must be set before the bond is added.
  tangent->SetHelpData(&owner, HelpData(touched));
  tangent->AddToQuaSen();
}

// Faces that the library cannot hold one by one move as one body.
void Solver::AddCoincidentFaces(const std::vector<int>& faces) {
  // The first face is read below, so an empty list has to leave here.
  if (faces.empty()) return;
  QOR::ResultType ignored{};
  // The first face decides for the whole list: the others are not asked whether they can be
  // constrained one by one.
  if (Geometry::FindConstrainableGeomClassFromEntity(faces.front(), nullptr, nullptr)) {
    AddTopological(faces, ignored);
  } else {
    MakeRigidEntityGroup(faces, nullptr);
  }
}

}  // namespace VOVERAD019
