// Blends that stay tangent to what they round, and the radius that an operation drives.

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureFoundData.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/operations/BlendRadiusOperation.h"
#include "solver/Solver.h"
#include "solver/SolverHeightLockedBcurve.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

// The class of the shape whose radius the library can hold. None: the blend gets no radius.
std::optional<EntityClass> GetClassWithRadius(Interaction& interaction, int blend) {
  BXUtils& kernel = interaction.GetBXUtils();
  const int geometry = kernel.EntityIsGeometry(blend) ? blend : kernel.TopolGetGeometry(blend);
  const EntityClass entityClass = kernel.EntityGetClass(geometry);
  if (BXUtils::IsSupportedGeometryClass(entityClass)) return entityClass;
  // A free-form blend between planes has one radius all along.
  if (kernel.EntityIsFace(blend) && interaction.GetPlanarBlendAxis(blend)) return entityClass;
  return std::nullopt;
}

TypedBond* MakeRadiusBond(DimSys& dimSys, Geometry* blend, EntityClass entityClass, double radius) {
  const bool isTorus = entityClass == EntityClass::Torus;
  return TypedBond::Create(dimSys, isTorus ? DimSysDTypeMinorRadius : DimSysDTypeRadius, {blend}, radius);
}

}  // namespace

// The own geometry of an entity, which may come with its part.
Geometry* Solver::FindOrPlaceGeometry(int entity) {
  const RefDefPair pair{entity, nullptr};
  Geometry* const known = FindGeometry(pair, false);
  return known || !AddEntityToBodyStarMap(entity) ? known : FindGeometry(pair, false);
}

bool Solver::AddReblend(const ReblendData& reblend, QOR::ResultType& result) {
  result = QOR::ResultTypeSuccess;
  const std::optional<EntityClass> entityClass = GetClassWithRadius(*interaction_, reblend.blendFace);
  if (!entityClass) return true;
  Geometry* const blend = FindOrPlaceGeometry(reblend.blendFace);
  if (!blend) return false;
  if (reblend.addRadiusConstraint) {
    if (TypedBond* const radius = MakeRadiusBond(*dimSys_, blend, *entityClass, reblend.radius)) radius->AddToQuaSen();
  }
  for (const int under : reblend.unders) {
    if (!AddUnderTangency(blend, under, false, result)) return false;
  }
  return true;
}

// A B-curve that keeps its height is tangent with the line at its end.
bool Solver::AddUnderTangency(Geometry* blend, int under, bool isFixed, QOR::ResultType& result) {
  BXUtils& kernel = interaction_->GetBXUtils();
  const EntityClass entityClass = kernel.EntityGetClass(kernel.TopolGetGeometry(under));
  const bool isFreeCurve =
      entityClass == EntityClass::Ellipse || entityClass == EntityClass::Bcurve || entityClass == EntityClass::Conic;
  const int vertex = isFreeCurve ? kernel.EdgesGetCommonVertex(blend->GetEntityTag(), under) : 0;
  if (isFreeCurve && !vertex) return false;
  SolverHeightLockedBcurve* const locked =
      IsHeightLockedBcurveEdge(under) ? GetOrMakeSolverHeightLockedBcurve(under) : nullptr;
  GeometryBase* const geometry =
      locked ? locked->GetOrMakeTangentGeomAtVertexPosition(vertex) : FindOrPlaceGeometry(under);
  if (!geometry) return AcceptMissingGeometry(result);
  if (isFixed) geometry->Fix(true);

  Tangency tangency{{{blend}, {geometry}}, std::nullopt};
  if (isFreeCurve) {
    tangency.position = kernel.VertexGetPosition(vertex);
    tangency.ends[1].isAtVertex = !locked && kernel.VertexIsAtCurveEnd(vertex, under);
  }
  std::vector<Bond*> bonds;
  return MakeTangentAtEdgeBond(tangency, nullptr, {}, bonds);
}

// The first blend gets the radius, the others are as round as that one.
void Solver::AddBlendRadiusOpData(const BlendRadiusOperation& operation, int blend, const std::vector<int>& unders,
                                  double radius, Bond*& radiusBond) {
  Geometry* const geometry = FindOrPlaceGeometry(blend);
  if (!geometry) return;
  const std::optional<EntityClass> entityClass = GetClassWithRadius(*interaction_, blend);
  if (entityClass && !radiusBond) {
    radiusBond = MakeRadiusBond(*dimSys_, geometry, *entityClass, radius);
    radiusBond->SetRigid(false);
    radiusBond->AddToQuaSen();
  } else if (entityClass) {
    GeometryBase* const first = radiusBond->GetGeom(0);
    TypedBond* const equal = TypedBond::Create(*dimSys_, DimSysDTypeEqualRadius, first, geometry);
    DimSysGType type{};
    if (first->GetGType(type) && type == DimSysGTypeTorus) equal->SetEqualRadiusMinorRadiusForGeom(0);
    if (entityClass == EntityClass::Torus) equal->SetEqualRadiusMinorRadiusForGeom(1);
    equal->AddToQuaSen();
  }
  QOR::ResultType ignored{};
  for (const int under : unders) AddUnderTangency(geometry, under, operation.ShouldFixUnder(under), ignored);
}

}  // namespace VOVERAD019
