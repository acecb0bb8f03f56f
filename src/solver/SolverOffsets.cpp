// Distances that stay on their side, and the side itself.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/EquivalenceClass.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EqualDistanceValue.h"
#include "solver/geometry/Geometry.h"

namespace VOVERAD019 {
namespace {

bool IsReversed(int entity) {
  bool sense = true;
  BXUtils().TopolGetOrientedGeometry(entity, sense);
  return !sense;
}

}  // namespace

Bond* Solver::CreateOffsetBond(const std::vector<GeometryBase*>& geometries, double value, Relation& relation,
                               std::vector<Bond*>& others) {
  if (geometries.size() != 2) return nullptr;
  auto* const first = dynamic_cast<Geometry*>(geometries[0]);
  auto* const second = dynamic_cast<Geometry*>(geometries[1]);
  if (!first || !second) return nullptr;
  const QOR::AlignmentType alignment = relation.GetAlignment();
  const int token = KYMUtils::GetKYMAlignment(alignment == QOR::AlignmentTypeAligned ? QOR::AlignmentTypeAligned
                                                                                     : QOR::AlignmentTypeOpposed);
  // The side where it is now matters only to what the operation changes.
  const bool setHalfSpaces = alignment != QOR::AlignmentTypeCurrent || editedRelations_.contains(&relation);
  return MakeOffsetBond(first, second, value, token, setHalfSpaces, others, &relation);
}

// Two geometries that share their distance with others. The sides that they face follow from the relation: turned when
// it has gone through zero since, and when the shared value is another one.
EqualDistanceConstraint* Solver::CreateEqualDistanceConstraint(Geometry* first, Geometry* second, EntityClass kind,
                                                               int alignment, EqualDistanceNode* node,
                                                               bool setHalfSpaces, Relation* relation) {
  EqualDistanceConstraint* const constraint = EqualDistanceConstraint::Create(*dimSys_, node, first, second);
  if (!constraint || !setHalfSpaces) return constraint;
  bool isTurned = false;
  if (relation->GetAlignment() == QOR::AlignmentTypeCurrent) {
    Relation::KYMOffset present;
    if (!relation->ComputeKYMAlignmentAndValue(present)) return constraint;
    alignment = present.alignment;
    isTurned = present.value * relation->GetValue() < 0;
  }
  const std::optional<std::pair<bool, bool>> senses = ComputeFaceSenses(*first, *second, kind, alignment, relation);
  if (!senses) return constraint;

  double shared = 0;
  const auto known = equalDistanceValues_.find(relation);
  if (known != equalDistanceValues_.end() && known->second) known->second->GetValue(shared);
  if (!IsEqualLinear(shared, relation->GetValue())) isTurned = !isTurned;
  const auto sideOf = [isTurned](bool sense) {
    return sense != isTurned ? DimSysHalfSpacePositive : DimSysHalfSpaceNegative;
  };
  constraint->SetHalfSpaceForGeom(0, sideOf(senses->first));
  constraint->SetHalfSpaceForGeom(1, sideOf(senses->second));
  return constraint;
}

// Whether the relation sees the geometry as it is, by its reference or by the head of the class that it is in.
std::optional<bool> Solver::DetermineReferenceSense(const Geometry& geometry, const Relation& relation) const {
  const Reference* const reference = interaction_->FindInReferenceMap(geometry.GetEntityTag(), geometry.GetInstance());
  if (!reference) return std::nullopt;
  const auto isNamed = [&relation](const ReferenceBase* candidate) {
    return std::ranges::count(relation.GetReferences(), candidate) > 0;
  };
  if (isNamed(reference)) return relation.GetReferenceSense(reference);

  const std::vector<EquivalenceClass*> classes = reference->GetEquivalenceClasses();
  const Reference* const head = classes.size() == 1 ? classes.front()->GetHeadReference() : nullptr;
  if (!head || !isNamed(head)) return std::nullopt;
  const bool sense = relation.GetReferenceSense(head);
  const int entity = geometry.GetEntityTag();
  GeometryDefinition plane, headPlane;
  if (BXUtils().EntityGetGeometryDefinition(entity, plane) != EntityClass::Plane) return sense != IsReversed(entity);
  BXUtils().EntityGetGeometryDefinition(head->GetEntityTag(), headPlane);
  const bool isTurned =
      !BXUtils().EntityIsGeometry(entity) && IsReversed(entity) && !UseFaceNormalForPlanarFace(entity);
  return sense == AreDirsSameSense(isTurned ? -plane.axis : plane.axis, headPlane.axis);
}

}  // namespace VOVERAD019
