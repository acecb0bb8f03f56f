// Features, offsets and what else has a construction of its own.

#include <algorithm>
#include <cmath>

#include "common/Lists.h"
#include "configure/ConfigureEmulationRecord.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "host/StaticData.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "solver/EntityGroup.h"
#include "solver/OffsetConstruction.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/SolverRigidFeature.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/EqualDistanceNode.h"
#include "solver/dimsys/EqualDistanceValue.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/nodes/Set.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {
// Most faces have none.
void Solver::AddOffsetConstruction(int face, QOR::ResultType* result) {
  OffsetConstruction* const construction = FindOffsetConstruction(face);
  // This return leaves *result untouched, so the caller's value stands for a face that was added
  // before. A face without a construction goes on and reports success.
  if (construction && construction->GetAddedFaces().contains(face)) return;
  QOR::ResultType answer = QOR::ResultTypeSuccess;
  if (construction) construction->AddOffsetConstructionForFace(face, answer);
  if (result) *result = answer;
}

std::vector<int> Solver::GetRigidFeatures() const {
  std::vector<int> features;
  // Features are listed even when their solved part is null; GetSingleTransformBodies skips those.
  for (const auto& [feature, solved] : rigidFeatures_) features.push_back(feature);
  return features;
}

// A feature's own body comes first; a body that stood still is not there.
std::map<QORBody, Xform> Solver::GetSingleTransformBodies() {
  std::map<QORBody, Xform> moved;
  const auto add = [&](const QORBody& body, Set* set) {
    GeometryChangeForUpdate change;
    // The first entry for a body wins, so the order of the two loops below sets the precedence.
    // The transform is asked for last, and a result of zero leaves the body out.
    if (!body.IsNotNull() || moved.contains(body) || !set || !GetDimSysTransform(set, &change)) return;
    moved.emplace(body, Xform(change.GetTransform()));
  };
  for (const auto& [feature, solved] : rigidFeatures_) {
    if (solved) add(solved->GetAuxiliaryBodyToTransform(), solved->GetFeatureSet());
  }
  // A group's transform only counts for bodies that no rigid feature has moved.
  for (const auto& [body, group] : bodyCoordinateSystemGroups_) {
    if (group) add(body, group->GetBodyLevelSet(nullptr));
  }
  return moved;
}

// The model has the lengths that its relations ask for.
bool Solver::LengthRelationsSatisfied() const {
  return std::ranges::all_of(solverRelations_, [](const auto& entry) {
    const auto& [relation, solved] = entry;
    if (relation->GetRelationType() != QOR::RelationTypeLength) return true;
    const double length = relation->MeasureLength();
    // The sign of the solver's value is ignored: a value of -5 agrees with a measured length of 5.
    // A measured length of 0 fails even when the value is 0 as well. A model without length
    // relations passes.
    return length > 0 && IsEqualLinear(std::abs(solved->GetValue()), length);
  });
}

// Maps the sets that rigid relations hold to the found data of the relation. References without a
// geometry are passed over, and when two relations share a set, the one visited last is kept.
std::map<Set*, FoundData*, NodePtrLessThan> Solver::GetRigidRelationFoundDataOfSets() const {
  std::map<Set*, FoundData*, NodePtrLessThan> found;
  for (const auto& [relation, solved] : solverRelations_) {
    if (relation->GetRelationType() != QOR::RelationTypeRigid || !relation->GetFoundData()) continue;
    for (ReferenceBase* const reference : relation->GetReferences()) {
      if (GeometryBase* const geometry = FindGeometry(reference, false)) {
        found[geometry->GetSet()] = relation->GetFoundData();
      }
    }
  }
  return found;
}

void Solver::MakeEqualDistanceNodeAndValue(EqualDistanceNode*& node, EqualDistanceValue*& value) {
  // If either is there already, both stay as they are, so a caller can pass the same two variables
  // repeatedly and still get one pair.
  if (node || value) return;
  node = EqualDistanceNode::Create(*dimSys_, 0);
  node->AddToQuaSen();
  value = EqualDistanceValue::Create(*dimSys_, node);
  value->AddToQuaSen();
}

// For all distances of one relation; null when others share one with it already. A free one follows the model.
EqualDistanceValue* Solver::MakeEqualDistanceValue(Relation& relation) {
  // The entry is created empty on the first call and filled through the reference. That is how a
  // second call for the same relation knows to return null.
  EqualDistanceValue*& value = equalDistanceValues_[&relation];
  if (value) return nullptr;
  EqualDistanceNode* const node = EqualDistanceNode::Create(*dimSys_, relation.GetValue());
  node->AddToQuaSen();
  value = EqualDistanceValue::Create(*dimSys_, node);
  // A free value stays in the map, so that GetEqualDistanceNode finds its node, but it is neither
  // made rigid nor added.
  if (!relation.GetIsValueConstrained() && !IsOperationDrivenRelation(&relation)) return nullptr;
  value->SetRigid(true);
  value->AddToQuaSen();
  return value;
}

// Goes through the relation's value, and gives null for a relation that has none.
EqualDistanceNode* Solver::GetEqualDistanceNode(Relation& relation) const {
  const EqualDistanceValue* const value = FindOrNull(equalDistanceValues_, &relation);
  return value ? value->GetNode() : nullptr;
}

void Solver::AddEqualDistanceValue(Relation* relation, EqualDistanceValue* value) {
  // Replaces an earlier value. Once a value is entered here, MakeEqualDistanceValue returns null
  // for this relation.
  equalDistanceValues_[relation] = value;
}

// A configure without the library.
void Solver::CreateVRMEmulator() { vrmEmulator_ = std::make_unique<ConfigureEmulationRecord>(); }

// CreateVRMEmulator must have run before, because the emulator is used without a check.
DimSysConfigureResult Solver::EmulateVRMConfigure(ConfigureCallbackHandler& handler) {
  if (QOR::StaticData::GetQuaSenJournalling()) LabelNodesForJournal();
  // The handler belongs to the caller. It is set only while the emulator propagates and cleared
  // afterwards, so that no pointer to it remains once the configure is done.
  configureCallbackHandler_ = &handler;
  const DimSysConfigureResult result = vrmEmulator_->PropagateExhaustively();
  configureCallbackHandler_ = nullptr;
  return result;
}

}  // namespace VOVERAD019
