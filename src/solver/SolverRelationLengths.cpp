// The length of a chain of edges, and edges of one length.

#include <algorithm>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/GeometryUtils.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/LinearEquation.h"

namespace VOVERAD019 {
namespace {

constexpr double kCircumference = 2 * std::numbers::pi;

GeometryBase* GetGeometry(Solver& solver, int entity) {
  return solver.GetOrMakeGeometry({entity, nullptr}, true, true);
}

// In the direction of the edge's curve; null where there is none.
std::vector<GeometryBase*> GetEnds(Solver& solver, int edge) {
  std::vector<GeometryBase*> ends;
  for (const int vertex : BXUtils().EdgeGetVertices(edge)) {
    ends.push_back(vertex ? GetGeometry(solver, vertex) : nullptr);
  }
  if (!BXUtils().TopolGetGeometrySense(edge)) std::ranges::reverse(ends);
  return ends;
}

// The ends of an edge stay on its curve.
bool KeepOn(GeometryBase* curve, const std::vector<GeometryBase*>& ends) {
  return curve && std::ranges::all_of(ends, [curve](GeometryBase* end) {
           return TypedBond::Add(DimSysDTypeCoincident, {end, curve}) != nullptr;
         });
}

// One side of the strip that the edge ends, where both are said to be parallel; 0 for other edges.
int FindSideOfStrip(const Interaction& interaction, int end) {
  BXUtils kernel;
  GeometryDefinition across;
  kernel.EntityGetGeometryDefinition(end, across);
  const std::vector<int> sides = kernel.EdgeGetAdjacentEdges(end);
  const auto isSquare = [&](int side) {
    GeometryDefinition line;
    return kernel.EntityGetGeometryDefinition(side, line) == EntityClass::Line &&
           AreDirsPerpendicular(line.axis, across.axis);
  };
  if (sides.size() != 2 || !std::ranges::all_of(sides, isSquare)) return 0;
  const Reference* const first = interaction.FindInReferenceMap(sides[0], nullptr);
  const Reference* const second = interaction.FindInReferenceMap(sides[1], nullptr);
  if (!first || !second) return 0;
  const auto isOfBoth = [second](const Relation* relation) {
    return std::ranges::count(relation->GetReferences(), second) > 0;
  };
  return std::ranges::any_of(first->GetRelationsOfType(QOR::RelationTypeParallel, true), isOfBoth) ? sides[0] : 0;
}

}  // namespace

// The lengths are variables whose sum is the relation's value.
bool SolverRelation::AddLengthBonds() {
  for (const ReferenceBase* const reference : relation_.GetReferences()) {
    Bond* const bond = CreateLengthBond(reference->GetEntityTag());
    if (!bond) return false;
    bonds_.push_back(bond);
  }
  return AddLengthEquation();
}

// A full circle has its radius for a value. Null for what has no length here.
Bond* SolverRelation::CreateLengthBond(int edge) {
  const EntityClass shape = BXUtils().EntityGetGeometryClass(edge);
  if (BXUtils().EdgeIsCircularArc(edge)) return CreateArcLengthBond(edge);
  if (shape == EntityClass::Circle) {
    return TypedBond::Add(DimSysDTypeRadius, {GetGeometry(solver_, edge)}, BXUtils().EntityGetRadius(edge));
  }
  double length = 0;
  const std::vector<GeometryBase*> points = GetEnds(solver_, edge);
  if (shape != EntityClass::Line || points.size() != 2 || std::ranges::count(points, nullptr) ||
      !BXUtils().EdgeGetLength(edge, length)) {
    return nullptr;
  }
  if (solver_.GetConfigureAlgorithm() != QOR::ConfigureAlgorithm2 && !TieToCurve(edge, points)) return nullptr;
  if (solver_.IsOperationDrivenRelation(&relation_)) KeepEndSquare(edge);
  return TypedBond::Add(DimSysDTypeDistance, points, length);
}

// The first algorithm comes neither by the edge nor by its ends.
bool SolverRelation::TieToCurve(int edge, const std::vector<GeometryBase*>& ends) {
  std::vector<int> entities = BXUtils().EdgeGetVertices(edge);
  entities.push_back(edge);
  for (const int entity : entities) {
    const bool isFixed = solver_.GetInteraction()->EntityHasRelationOfType(entity, QOR::RelationTypeFixed);
    GeometryBase* const geometry = isFixed ? GetGeometry(solver_, entity) : nullptr;
    if (geometry && geometry->AddToQuaSen()) geometry->Fix(true);
  }
  return KeepOn(GetGeometry(solver_, edge), ends);
}

// Nor by the lines and arcs that have to go where the ends go. A free curve follows them anyway.
void SolverRelation::TieNeighbours(int edge) {
  for (const int corner : BXUtils().EdgeGetVertices(edge)) {
    for (const int other : BXUtils().VertexGetOrientedEdges(corner)) {
      const EntityClass shape = BXUtils().EntityGetGeometryClass(other);
      if (other == edge || (shape != EntityClass::Line && shape != EntityClass::Circle)) continue;
      const std::vector<GeometryBase*> ends = GetEnds(solver_, other);
      if (!std::ranges::count(ends, nullptr)) TieToCurve(other, ends);
    }
  }
}

// Another length moves the sides of a strip apart: its end does not lean.
void SolverRelation::KeepEndSquare(int edge) {
  const int side = FindSideOfStrip(*solver_.GetInteraction(), edge);
  if (side) TypedBond::Add(DimSysDTypePerpendicular, {GetGeometry(solver_, edge), GetGeometry(solver_, side)});
}

Bond* SolverRelation::CreateArcLengthBond(int edge) {
  std::vector<GeometryBase*> geometries = GetEnds(solver_, edge);
  geometries.push_back(GetGeometry(solver_, edge));
  double length = 0;
  if (std::ranges::count(geometries, nullptr) || !BXUtils().EdgeGetLength(edge, length)) return nullptr;
  if (!TieToCurve(edge, {geometries[1], geometries[0]})) return nullptr;
  if (solver_.GetConfigureAlgorithm() != QOR::ConfigureAlgorithm2) TieNeighbours(edge);
  return TypedBond::Add(DimSysDTypeArcLength, geometries, length);
}

bool SolverRelation::AddLengthEquation() {
  LinearEquation::Terms terms;
  for (Bond* const bond : bonds_) {
    bond->SetRigid(false);
    VNode* const length = solver_.FindOrMakeVnodeForBond(bond);
    DimSysDType type{};
    const bool isRadius = bond->GetDType(type) && type == DimSysDTypeRadius;
    DimSysEquationCoefficient* const factor = solver_.MakeSimpleEquationCoefficient(isRadius ? -kCircumference : -1);
    if (!length || !factor) return false;
    terms.emplace_back(length, factor);
  }
  const bool isFixed = !solver_.IsOperationDrivenRelation(&relation_);
  lengthEquation_ = LinearEquation::Create(solver_.GetDimSys(), terms, relation_.GetValue(), isFixed);
  if (lengthEquation_) solver_.AddEquation(lengthEquation_);
  return lengthEquation_;
}

// Of lines alone, in a drawing that is solved in its plane.
bool SolverRelation::AddEqualLengthBonds() {
  if (BaseOf(solver_.GetInteraction())->GetProfileSolverType() == QOR::ProfileSolverType3D) return false;
  EqualDistanceNode* shared = nullptr;
  for (const ReferenceBase* const reference : relation_.GetReferences()) {
    const int edge = reference->GetEntityTag();
    if (!BXUtils().EntityIsEdge(edge) || BXUtils().EntityGetGeometryClass(edge) != EntityClass::Line) return false;
    const std::vector<GeometryBase*> ends = GetEnds(solver_, edge);
    double length = 0;
    if (ends.size() != 2 || std::ranges::count(ends, nullptr) || !BXUtils().EdgeGetLength(edge, length)) return false;
    if (!shared) {
      shared = EqualDistanceNode::Create(solver_.GetDimSys(), length);
      shared->AddToQuaSen();
    }
    auto* const bond = EqualDistanceConstraint::Create(solver_.GetDimSys(), shared, ends[0], ends[1]);
    if (!bond) return false;
    bond->AddToQuaSen();
    bonds_.push_back(bond);
  }
  return true;
}

}  // namespace VOVERAD019
