// The value that a dimension or relation has on the present model: the library solves it without constraining it.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "relations/Dimension.h"
#include "relations/Relation.h"
#include "sheetmetal/Profile.h"
#include "solver/Solver.h"
#include "solver/SolverDimension.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/nodes/VNode.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// Has one direction: its own, or its axis.
bool HasAxis(DimSysGType type) {
  // Planes are absent because the distance test below deals with them before it asks. Points are
  // absent too, so two points do not pass that test.
  return type == DimSysGTypeLine || type == DimSysGTypeCircle || type == DimSysGTypeCylinder ||
         type == DimSysGTypeTorus || type == DimSysGTypeCone;
}

// The plane runs along a straight line of the cone.
bool IsParallelToGenerator(const GeometryBase& plane, const GeometryBase& cone) {
  Dir normal, axis;
  Vec position;
  double radius = 0, halfAngle = 0;
  // Either one failing to give its data counts as not parallel.
  if (!plane.GetNormal(normal, true) || !cone.GetConeData(position, axis, radius, halfAngle, true)) return false;
  // The angle between normal and axis, less a right angle, is the tilt of the plane against the
  // axis. With a half angle of 30 degrees and a normal at 60 degrees to the axis, 60 - 90 = -30,
  // which matches. The clamp is needed because rounding can push the product just past 1, where
  // acos has no result.
  const double angle = std::acos(std::clamp(DotProduct(normal, axis), -1.0, 1.0)) - std::numbers::pi / 2;
  // Signs are dropped since turning the normal round changes only the sign: 120 - 90 = 30 is the
  // same plane.
  return IsEqualAngular(std::abs(angle), std::abs(halfAngle));
}

// Whether the distance is the same wherever it is taken.
bool IsDistanceMeasurableBetweenGeometries(const GeometryBase& first, const GeometryBase& second, bool areBoundaries) {
  DimSysGType type{}, otherType{};
  if (!first.GetGType(type) || !second.GetGType(otherType)) return false;
  const bool areLines = type == DimSysGTypeLine && otherType == DimSysGTypeLine;

  if (type == DimSysGTypeTorus) return false;

  const bool isPlane = type == DimSysGTypePlane, isOtherPlane = otherType == DimSysGTypePlane;
  if (isPlane && isOtherPlane) return first.IsParallel(&second);
  if (isPlane || isOtherPlane) {
    const DimSysGType partner = isPlane ? otherType : type;
    if (partner == DimSysGTypeCone && areBoundaries) {
      // The helper wants the plane first, so the arguments change places when the cone comes
      // first.
      return isPlane ? IsParallelToGenerator(first, second) : IsParallelToGenerator(second, first);
    }
    const bool isStraight = partner == DimSysGTypeLine || partner == DimSysGTypeCylinder;
    // With boundaries on both sides only a line or a cylinder passes here; a circle, for example,
    // passes only if at least one side is not taken at its boundary.
    return HasAxis(partner) && (isStraight || !areBoundaries) && first.IsPerpendicular(&second);
  }
  const bool areCylinders = type == DimSysGTypeCylinder && otherType == DimSysGTypeCylinder;
  // Two parallel cylinders pass even between their boundaries, but a line and a cylinder do not:
  // mixed kinds pass only when the two are not both boundaries.
  return HasAxis(type) && HasAxis(otherType) && (areLines || areCylinders || !areBoundaries) &&
         first.IsParallel(&second);
}

// Whether a line of a drawing lies to the left of another one though it belongs to its right, or the other way round.
// The library knows no sides of lines.
bool IsLineBeyond(const Relation::EdgePair& edges, bool belongsToRight) {
  GeometryDefinition line, other;
  Profile* drawing = nullptr;
  // These calls also fill both definitions and the drawing, which the code below reads, so all
  // three must succeed first.
  if (BXUtils().EntityGetGeometryDefinition(edges.first->GetEntityTag(), line) != EntityClass::Line ||
      BXUtils().EntityGetGeometryDefinition(edges.second->GetEntityTag(), other) != EntityClass::Line ||
      !BaseOf(edges.first->GetInteraction())->IsProfileEntity(edges.first->GetEntityTag(), &drawing)) {
    // The caller then leaves the sign of its distance alone.
    return false;
  }
  Vec origin;
  Dir normal, xDirection;
  drawing->GetPlaneDefinition(origin, normal, xDirection);
  // Axis cross normal points to the right of the line as seen against the normal. With axis
  // (0,1,0) and normal (0,0,1) it is (1,0,0), so another line at x = 3 gives 3 and one at x = -3
  // gives -3.
  const double right = DotProduct(other.position - line.position, CrossProduct(line.axis, normal));
  // Lines on top of each other have no side and are never beyond.
  return !IsZeroLinear(right) && (right > 0) != belongsToRight;
}

}  // namespace

// Puts a variable on the dimension's bond and reads it after a solve. The result tells whether the
// solve succeeded, and isValueSet whether there is a number.
bool Solver::MeasureDimensionValueAndValidate(Dimension& dimension, double& value, bool& isValueSet) {
  value = 0;
  isValueSet = false;
  if (!AddDimension(&dimension)) return false;
  // Counts on AddDimension having entered the dimension, as the lookup finds nothing before that.
  VNode* const variable = VNode::Create(*dimSys_, GetSolverDimension(&dimension)->GetDimensionBond());
  if (!variable || !variable->AddToQuaSen()) return false;
  const bool isSolved = SolveSystem(nullptr, false) == SolvedStatus::Solved;
  // Read whatever the solve gave, unlike for a relation below, so callers have to look at both
  // answers.
  isValueSet = variable->GetValue(value);
  return isSolved;
}

bool Solver::MeasureRelationValueAndValidate(Relation* relation, double& value, bool& isValueSet) {
  // No relation counts as success, and value and isValueSet keep what the caller had in them.
  if (!relation) return true;
  value = 0;
  isValueSet = false;
  Bond* const bond = relation->IsLoopOffsetRelation() ? MakeLoopOffsetBond(*relation) : MakeRelationBond(*relation);
  VNode* const variable = bond ? VNode::Create(*dimSys_, bond) : nullptr;
  if (!variable || !variable->AddToQuaSen()) return false;
  // Entered before the solve, so the variable stays on record even when the measurement fails.
  relationVNodes_[relation] = variable;
  // The order matters: the second test asks for the transforms that the solve has given the
  // geometries.
  if (SolveSystem(nullptr, false) != SolvedStatus::Solved || !IsDistanceWellDefined(*relation, *bond)) return false;
  isValueSet = variable->GetValue(value);
  return isValueSet;
}

// The main bond of the relation.
Bond* Solver::MakeRelationBond(Relation& relation) {
  const UpdateManager* const manager = interaction_ ? BaseOf(interaction_)->GetUpdateManager() : nullptr;
  // The set of planar faces is settled before AddRelation makes any bonds. Without a configure
  // manager it is built afresh; with one, the faces known to the manager's solver are added, but
  // only under ConfigureAlgorithm2.
  if (!manager || !manager->GetConfigureManager()) {
    BuildFaceNormalPlanarFaces();
  } else if (manager->GetSolver() && manager->GetSolver()->GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2) {
    const std::set<int>& known = manager->GetSolver()->faceNormalPlanarFaces_;
    faceNormalPlanarFaces_.insert(known.begin(), known.end());
  }
  if (!AddRelation(&relation, false, nullptr, nullptr)) return nullptr;
  const std::list<Bond*>& bonds = GetSolverRelation(&relation)->GetBonds();
  // The first bond in the list is taken as the main one, so the order in which AddRelation lists
  // them matters. Without any, the measurement fails.
  return bonds.empty() ? nullptr : bonds.front();
}

// Offset loops are as far apart as two edges that belong together.
Bond* Solver::MakeLoopOffsetBond(const Relation& relation) {
  Relation::EdgeSenses senses(true, false);
  const auto [first, second] = relation.GetBestOffsetLoopEdgePairForDistanceBond(&senses);
  if (!first || !second) return nullptr;
  // Zero is only a start: the caller puts a variable on the bond, and the solve finds the
  // distance.
  return AddDistanceBetweenLoopEdges({first, second}, senses, 0);
}

// Null when it cannot be made. Each sense tells the side on which the other edge lies.
Bond* Solver::AddDistanceBetweenLoopEdges(const std::pair<Reference*, Reference*>& edges,
                                          const std::pair<bool, bool>& senses, double value) {
  Geometry* const first = GetOrMakeGeometry(edges.first->GetRefDefPair(), true, false);
  Geometry* const second = GetOrMakeGeometry(edges.second->GetRefDefPair(), true, false);
  if (!first || !second) return nullptr;
  // The side goes into the sign: a line that belongs 3 to the right but now lies to the left gets
  // -3.
  if (IsLineBeyond(edges, senses.first)) value = -value;
  TypedBond* const bond = TypedBond::Create(*dimSys_, DimSysDTypeDistance, first, second, value);
  const auto sideOf = [](bool sense) { return sense ? DimSysHalfSpacePositive : DimSysHalfSpaceNegative; };
  bond->SetHalfSpaceForGeom(0, sideOf(senses.first));
  bond->SetHalfSpaceForGeom(1, sideOf(senses.second));
  return bond->AddToQuaSen() ? bond : nullptr;
}

// A distance that the solve had to make possible is none that the model has.
bool Solver::IsDistanceWellDefined(const Relation& relation, const Bond& bond) {
  const bool isDistance =
      relation.GetRelationType() == QOR::RelationTypeDistance || relation.GetRelationType() == QOR::RelationTypeOffset;
  // Anything but a distance or offset between two references passes untested.
  if (!isDistance || relation.GetNumReferences() != 2) return true;
  const QOR::RelationSubtype subtypes[] = {relation.GetRelationSubtype(relation.GetReference(0)),
                                           relation.GetRelationSubtype(relation.GetReference(1))};
  const std::vector<GeometryBase*> geometries = bond.GetGeoms();
  const auto isPoint = [](const GeometryBase* geometry) {
    DimSysGType type{};
    return geometry->GetGType(type) && type == DimSysGTypePoint;
  };
  // The centre of a cylinder is its axis.
  if (std::ranges::count(subtypes, QOR::RelationSubtypeCentre) && std::ranges::any_of(geometries, isPoint)) return true;
  // One boundary and one centre do not count: both references have to be boundaries.
  const bool areBoundaries = std::ranges::count(subtypes, QOR::RelationSubtypeBoundary) == 2;
  // A distance that varies from place to place still stands if the solve moved neither geometry,
  // as with two skew lines that stay where they are.
  return IsDistanceMeasurableBetweenGeometries(*geometries[0], *geometries[1], areBoundaries) ||
         std::ranges::none_of(geometries,
                              [this](GeometryBase* geometry) { return GetDimSysTransform(geometry, nullptr) != 0; });
}

}  // namespace VOVERAD019
