// The geometry that a rule is about, and what its constructions are made of.

#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/patterns/RectangularPattern.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "interaction/Reference.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/SolverRigidFeature.h"
#include "solver/StarElement.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/PatternNode.h"
#include "solver/nodes/Set.h"
#include "solver/patterns/EntityPatternStarBase.h"
#include "solver/patterns/SolverPatterns.h"
#include "solver/rules/SolverRule.h"
#include "solver/sheetmetal/Connector.h"
#include "solver/sheetmetal/Plate.h"
#include "solver/sheetmetal/SolverSheetmetal.h"

namespace VOVERAD019 {

// All members or none: one without a geometry, or one that the library does not take, empties the
// result, though nodes added before it stay added. The same direction passes through the members
// in turn, so what a rigid feature makes of it is what later members and the caller see.
std::vector<GNode*> SolverRule::GetGeometries(Vec& direction) {
  std::vector<GNode*> nodes;
  for (const Member& member : data_.refDefPairs) {
    GNode* const node = GetGeometryForRefDef(member, direction);
    if (!node || !node->AddToQuaSen()) return {};
    if (member.first.instance) solver_.AddEntityToBodyStarMap(member.first.entity);
    nodes.push_back(node);
  }
  return nodes;
}

// The kind of entity is settled before the kind of rule. A plate or joint without a solver object
// yields null and does not fall through to the plain geometry below.
GNode* SolverRule::GetGeometryForRefDef(const Member& member, Vec& direction) {
  const auto& [pair, subtype] = member;
  const QOR::Version version = BaseOf(solver_.GetInteraction())->GetInterfaceVersion();
  if (KYMUtils::IsFeature(version, pair.entity) &&
      KYMUtils::AskFeatureType(version, pair.entity) == KYM::FeatureType::Rigid) {
    SolverRigidFeature* const feature = data_.cSysRuleType ? solver_.FindSolverRigidFeature(pair.entity) : nullptr;
    return feature ? feature->GetRuleAxisGeometry(data_.cSysRuleType, direction, data_.type) : nullptr;
  }
  if (KYMUtils::IsPlate(version, pair.entity)) {
    Plate* const plate = solver_.Sheetmetal().FindPlate(pair.entity);
    if (!plate) return nullptr;
    return data_.isForAsymmetricBond ? static_cast<GNode*>(plate->GetPlateDirectionGeometry()) : plate->GetSet();
  }
  if (KYMUtils::IsJoint(version, pair.entity)) {
    Connector* const connector = solver_.Sheetmetal().FindConnector(pair.entity);
    return connector ? connector->GetDefinedGeometry() : nullptr;
  }
  if (data_.GetIsVertexTipping()) return nullptr;
  if (data_.type == QOR::RuleTypeKeepPatternSpacing || data_.patternRuleType == RuleData::DoNotMoveOcc) {
    return GetPatternGeometry(pair.entity);
  }
  // Only rules that forbid movement let free-form shapes in.
  if (subtype == GeometrySubtype::Whole) return solver_.GetOrMakeGeometry(pair, true, data_.IsDoNotMoveRule());
  Geometry* entity = nullptr;
  GeometryBase* main = nullptr;
  std::vector<GeometryBase*> others;
  // The construction may bring further geometries with it, but the rule works on the main one
  // alone.
  return solver_.GetOrMakeSubtypeConstructionGeometries(subtype, pair, entity, main, others) ? main : nullptr;
}

// A spacing, or one occurrence as a whole.
GNode* SolverRule::GetPatternGeometry(int tag) {
  auto* const pattern = dynamic_cast<Pattern*>(BaseOf(solver_.GetInteraction())->FindTaggedEntityFromTag(tag));
  EntityPatternStarBase* const star = pattern ? solver_.Patterns().GetEntityPatternStar(pattern) : nullptr;
  if (!star) return nullptr;
  if (data_.type != QOR::RuleTypeKeepPatternSpacing) {
    // Only a rectangular pattern gives the set of an occurrence; with other patterns the member
    // has no geometry, and so GetGeometries returns none.
    StarElement* const element =
        dynamic_cast<RectangularPattern*>(pattern) ? star->GetStarElement(data_.patternOccurrence) : nullptr;
    return element ? element->GetMainSet() : nullptr;
  }
  switch (data_.patternRuleType) {
    case RuleData::KeepX:
      return star->GetXNode();
    case RuleData::KeepY:
      return star->GetYNode();
    case RuleData::KeepAxis:
      return star->GetAxisNode();
    default:
      return nullptr;
  }
}

Set* SolverRule::GetOrMakeRigidSet(const RefDefPair& pair) {
  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  Reference::FindBehaviourForEntity(solver_.GetInteraction(), pair.entity, behaviour);
  EntityGroup* const group = solver_.MakeEntityGroup({{pair, behaviour}}, false, nullptr, nullptr);
  return group ? group->GetBodyLevelSet(pair.instance) : nullptr;
}

Geometry* SolverRule::GetModelGeometry(const RefDefPair& pair, bool allowFreeForm) {
  // Callers may bond what they get without adding it first, since a geometry that the library
  // declines comes back as null.
  Geometry* const geometry = solver_.GetOrMakeGeometry(pair, true, allowFreeForm);
  return geometry && geometry->AddToQuaSen() ? geometry : nullptr;
}

GeometryBase* SolverRule::AddConstruction(EntityClass kind, const Vec& position, const Vec& axis, double radius) {
  GeometryDefinition shape;
  shape.position = position;
  shape.axis = Dir(axis);
  shape.radius = radius;
  GeometryBase* const geometry = solver_.MakeConstructionGeometryFromDefinition(nullptr, kind, shape, true);
  // A geometry without a node in the library counts as not made.
  return geometry && geometry->DoesQuaSenNodeExist() ? geometry : nullptr;
}

// The bond is added first, then tested against the model as it stands, and taken out again if it
// is broken. Callers therefore have to compute positions and values from the present shape: a
// distance of 4 asked for where 5 is measured gives null.
TypedBond* SolverRule::AddBond(DimSysDType type, const std::vector<GeometryBase*>& geometries, double value) {
  TypedBond* const bond = TypedBond::Add(type, geometries, value);
  if (!bond) return nullptr;
  // One that does not hold yet would move the model, whatever becomes of the rule.
  constexpr double kSize = LinearTolerance / AngularTolerance;
  // The size is the length at which an error of the angular tolerance amounts to the linear one:
  // tolerances of 0.01 and 0.001 would give 10. Any status other than NotSatisfied lets the bond
  // stay.
  if (solver_.GetDimSys().IsSatisfied(bond, LinearTolerance, kSize) != DimSysSatisfiedStatusNotSatisfied) return bond;
  bond->RemoveFromQuaSen();
  return nullptr;
}

// Null for a missing geometry or set, so the result of another lookup can be passed in unchecked.
// The copy joins the set, while the original is left as it is.
GeometryBase* SolverRule::CopyIntoSet(GeometryBase* geometry, Set* set) {
  GeometryBase* const copy = geometry && set ? solver_.ConstructGeometryCopy(geometry, nullptr) : nullptr;
  if (copy) set->AddGeometry(copy);
  return copy;
}

}  // namespace VOVERAD019
