// What moves with another entity as long as the rule holds: a copy of it lies in the set of the other, and the rule
// holds the two together.

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/InteractionBase.h"
#include "sheetmetal/WrapCut.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/SolverRigidFeature.h"
#include "solver/geometry/Geometry.h"
#include "solver/nodes/Set.h"
#include "solver/rules/SolverRule.h"
#include "solver/sheetmetal/Plate.h"
#include "solver/sheetmetal/SolverSheetmetal.h"
#include "solver/sheetmetal/SolverWrapCut.h"

namespace VOVERAD019 {

// Ties geometry to the set of another entity by a coincidence between a copy that lies in that set
// and the geometry it was copied from: the set carries the copy, and the component makes the
// source follow. AddRigid makes such a pair, and the point rules choose the set for it through
// FindRigidSet. Plates and wrap cuts bring their own copies, so their rules only add the
// component. Where members have different roles, their position in data_.refDefPairs tells them
// apart, and a missing node makes a rule return false.
bool SolverRule::AddRigid(GeometryBase* geometry, Set* set) {
  GeometryBase* const copy = CopyIntoSet(geometry, set);
  if (copy) AddComponent({copy, geometry}, DimSysRuleTypeKeepCoincident, data_.translateDirOrAxis);
  return copy;
}

bool SolverRule::AddPointRigidToEntity(GeometryBase* point, const Member& entity) {
  return AddRigid(point, FindRigidSet(entity));
}

// Prefers the set the entity's geometry already lies in, so that a copy joins what moves with it
// now; a new set is made only for geometry without one. When the lookup gives no GeometryBase, or
// AddToQuaSen fails, the set of a group holding the entity is used, which may be null.
Set* SolverRule::FindRigidSet(const Member& entity) {
  const RefDefPair& pair = entity.first;
  Vec direction;
  auto* const geometry = dynamic_cast<GeometryBase*>(GetGeometryForRefDef(entity, direction));
  if (geometry && geometry->AddToQuaSen()) {
    if (pair.instance) solver_.AddEntityToBodyStarMap(pair.entity);
    return geometry->GetSet() ? geometry->GetSet() : GetOrMakeRigidSet(pair);
  }
  return FindGroupSet(pair.entity);
}

bool SolverRule::AddProfileVertexRigidToEdge() {
  if (data_.refDefPairs.size() != 2) return false;
  const Member &vertex = data_.refDefPairs[0], &edge = data_.refDefPairs[1];
  BXUtils kernel;
  // The vertex must come first and the edge second. Both are tested before any geometry is asked
  // for, so members of other kinds leave the rule with nothing added.
  if (!kernel.EntityIsVertex(vertex.first.entity) || !kernel.EntityIsEdge(edge.first.entity)) return false;
  Vec direction;
  auto* const point = dynamic_cast<GeometryBase*>(GetGeometryForRefDef(vertex, direction));
  if (!point || !point->AddToQuaSen()) return false;
  if (vertex.first.instance) solver_.AddEntityToBodyStarMap(vertex.first.entity);
  return AddPointRigidToEntity(point, edge);
}

// Features that move as a whole.

// On the plate's leading layer a feature may turn about its axis.
bool SolverRule::AddRigidFeatureOnUnder() {
  if (data_.refDefPairs.size() != 2) return false;
  const auto& [under, subtype] = data_.refDefPairs[0];
  const int tag = data_.refDefPairs[1].first.entity;
  const QOR::Version version = BaseOf(solver_.GetInteraction())->GetInterfaceVersion();
  if (!KYMUtils::IsFeature(version, tag) || KYMUtils::AskFeatureType(version, tag) != KYM::FeatureType::Rigid) {
    return false;
  }
  const SolverRigidFeature* const feature = solver_.FindSolverRigidFeature(tag);
  if (!feature) return false;

  Set* set = nullptr;
  bool isOnLeadingLayer = false;
  // A whole layer face takes its set from the plate. There is no fallback to a set of its own:
  // without a plate, or a set on it, the rule fails.
  if (subtype == GeometrySubtype::Whole && BaseOf(solver_.GetInteraction())->Model()->FaceIsLayerFace(under.entity)) {
    int plateTag = 0;
    isOnLeadingLayer = solver_.Sheetmetal().IsPlateLayerFaceOnDominantLayer(under.entity, &plateTag);
    const Plate* const plate = plateTag ? solver_.Sheetmetal().FindPlate(plateTag) : nullptr;
    set = plate ? plate->GetSet() : nullptr;
    if (!set) return false;
  } else {
    const Geometry* const geometry = GetModelGeometry(under);
    if (!geometry) return false;
    set = geometry->GetSet() ? geometry->GetSet() : GetOrMakeRigidSet(under);
  }
  constexpr int kAxisX = 1, kAxisZ = 3;
  // On the leading layer the first operand is already true, so the X axis is skipped and only Z is
  // tied to the set, which leaves the turn about Z free. Elsewhere X and Z are both tied, and the
  // two directions together stop every turn.
  return (isOnLeadingLayer || AddRigid(feature->GetNCSAxis(kAxisX), set)) && AddRigid(feature->GetNCSAxis(kAxisZ), set);
}

bool SolverRule::AddUnderOfRigidFeature() {
  if (data_.refDefPairs.empty()) return false;
  const auto& [under, subtype] = data_.refDefPairs[0];
  const Geometry* const geometry = solver_.FindGeometry(under, false);
  Set* set = geometry ? geometry->GetSet() : nullptr;
  // A part of the entity, such as its axis, gets its construction geometry here if it has none
  // yet. The set stays null, so the group below is still made.
  if (!set && subtype != GeometrySubtype::Whole && !solver_.GetConstructionGeometry(under, subtype)) {
    std::vector<GeometryBase*> made;
    solver_.GetOrMakeConstructionGeometry(subtype, under, made);
  }
  if (!set) {
    const EntityGroup* const group = solver_.MakeRigidEntityGroup(std::vector{under.entity}, nullptr);
    set = group ? group->GetBodyLevelSet(nullptr) : nullptr;
  }
  // The set is the only node of the component, so everything in it is held as one body.
  if (set) AddComponent({set}, DimSysRuleTypeDoNotMove, data_.translateDirOrAxis);
  return set;
}

// Sheet metal.

bool SolverRule::AddThicknessFacesRigidToPlate() {
  Interaction& interaction = *solver_.GetInteraction();
  for (const auto& [pair, subtype] : data_.refDefPairs) {
    // Members that are not thickness faces are passed over and do not fail the rule: a list with
    // only such members adds no component and still returns true, while an empty list returns
    // false.
    if (!BaseOf(interaction).Model()->FaceIsThicknessFace(pair.entity)) continue;
    Plate* const plate = solver_.Sheetmetal().FindPlate(BaseOf(interaction).Model()->FaceGetPlate(pair.entity));
    GeometryBase *face = nullptr, *copy = nullptr;
    if (!plate || !plate->GetThicknessFaceGeometries(pair.entity, face, copy) || !face || !copy) return false;
    AddComponent({face, copy}, DimSysRuleTypeKeepCoincident, data_.translateDirOrAxis);
  }
  return !data_.refDefPairs.empty();
}

// Gives null also when data_.connector is unset. AddWrapCutRigidToConnector relies on this, as it
// hands the connector on without a test of its own.
SolverWrapCut* SolverRule::FindWrapCut() const {
  const auto* const cut =
      dynamic_cast<WrapCut*>(BaseOf(solver_.GetInteraction())->FindTaggedEntityFromTag(data_.wrapCut));
  return cut && data_.connector ? solver_.Sheetmetal().FindSolverWrapCut(cut) : nullptr;
}

bool SolverRule::AddThicknessFaceRigidToConnector() {
  SolverWrapCut* const cut = data_.refDefPairs.size() == 1 ? FindWrapCut() : nullptr;
  if (!cut) return false;
  const int face = data_.refDefPairs[0].first.entity;
  GeometryBase *geometry = nullptr, *copy = nullptr;
  if (!cut->GetThicknessFaceAndCopyGeometries(face, geometry, copy)) return false;
  // The flattened geometry is tied to the copy, not to the face's own geometry, which only goes in
  // here as an argument.
  GeometryBase* const flat = cut->GetOrMakeGeometryForBXEntityInFlattenedSpace(face, geometry);
  if (flat) AddComponent({copy, flat}, DimSysRuleTypeKeepCoincident, data_.translateDirOrAxis);
  return flat;
}

bool SolverRule::AddWrapCutRigidToConnector() {
  SolverWrapCut* const cut = FindWrapCut();
  GeometryBase *copy = nullptr, *axis = nullptr;
  if (!cut || !cut->GetBehaviourSetAxisAndCopyForConnector(data_.connector, copy, axis) || !copy || !axis) return false;
  AddComponent({axis, copy}, DimSysRuleTypeKeepCoincident, data_.translateDirOrAxis);
  return true;
}

}  // namespace VOVERAD019
