/*
 * Turns a rigid feature into one entity group in the solver and gives it up to two coordinate
 * systems. Creation checks the feature, gathers its entities, groups them and then builds the
 * feature's own frame, fcs_. The second system, ncs_, exists only once MakeRigidFeatureNCS has run
 * for a feature with an under, and lookups that rest on it give null before that. The group, its
 * main instance and the auxiliary body are set while grouping, and later calls only read them.
 */
#include "solver/SolverRigidFeature.h"

#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "host/Enums.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "solver/EntityGroup.h"
#include "solver/RigidFeatureCSys.h"
#include "solver/Solver.h"
#include "solver/geometry/GLine.h"
#include "solver/nodes/Set.h"

namespace VOVERAD019 {

std::unique_ptr<SolverRigidFeature> SolverRigidFeature::CreateSolverRigidFeature(Interaction& interaction,
                                                                                 Solver& solver, int feature,
                                                                                 bool includeUnders) {
  FeatureMultipleBodyParameters& parameters = *interaction.GetFeatureMultipleBodyParameters(feature);
  std::vector<int> entities, unders;
  if (!KYMUtils::IsFeatureOfType(interaction.GetInterfaceVersion(), feature, KYM::FeatureType::Rigid) ||
      !KYMUtils::AskFeatureTopolList(feature, parameters, entities) ||
      !KYMUtils::AskFeatureUnders(feature, parameters, unders)) {
    return nullptr;
  }
  std::unique_ptr<SolverRigidFeature> made(new SolverRigidFeature(interaction, solver, feature));
  // under_ starts at 0, which MakeRigidFeatureNCS takes to mean that there is no face to stand on.
  interaction.GetRigidFeatureSingleUnder(feature, made->under_);
  if (includeUnders) entities.insert(entities.end(), unders.begin(), unders.end());
  CoordinateSystem* const system = interaction.FindCoordinateSystem(feature);
  // Grouping comes before the frame because CreateRigidFeatureFCS is handed the feature itself,
  // which by then holds its group and main instance. When grouping fails, the half-made feature is
  // dropped.
  if (!made->MakeGroup(entities, system)) return nullptr;
  made->fcs_ = RigidFeatureCSys::CreateRigidFeatureFCS(interaction, solver, *made, system);
  return made;
}

SolverRigidFeature::SolverRigidFeature(Interaction& interaction, Solver& solver, int feature)
    : interaction_(interaction), solver_(solver), feature_(feature) {}

SolverRigidFeature::~SolverRigidFeature() = default;

// A feature without entities needs no group.
bool SolverRigidFeature::MakeGroup(std::vector<int> entities, const CoordinateSystem* system) {
  // Taken before the coordinate system appends its reference entities, so that
  // MakeGroupInInstances can tell the two apart: with 3 entities and 2 appended, indices 0 to 2
  // are the feature's own. Unders that creation included count as own.
  const std::size_t ownCount = entities.size();
  Instance *auxiliary = nullptr, *main = nullptr;
  if (system) {
    system->AppendReferenceEntities(entities);
    system->GetAuxiliaryBodyInstance(auxiliary, main);
  }
  if (entities.empty()) return true;
  // With both instances known, the auxiliary faces join the group under their own instance and
  // auxiliaryBody_ stays unset. Otherwise they go into the plain entity list and the body is kept
  // for GetAuxiliaryBodyToTransform.
  if (auxiliary && main) {
    mainInstance_ = main;
    group_ = MakeGroupInInstances(entities, ownCount, *system, auxiliary);
    return group_;
  }
  if (system && system->GetAuxiliaryBody().IsNotNull()) {
    auxiliaryBody_ = system->GetAuxiliaryBody();
    system->AppendAuxiliaryBodyFaces(entities);
  }
  group_ = solver_.MakeRigidEntityGroup(entities, nullptr);
  return group_;
}

// The feature moves its instance only when none of its own entities is there to be modelled.
EntityGroup* SolverRigidFeature::MakeGroupInInstances(const std::vector<int>& entities, std::size_t ownCount,
                                                      const CoordinateSystem& system, Instance* auxiliary) {
  const auto getBehaviour = [this](int entity) {
    QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
    Reference::FindBehaviourForEntity(&interaction_, entity, behaviour);
    return behaviour;
  };
  std::vector<RefDefBehaviourPair> members;
  bool isPositioning = ownCount > 0;
  for (std::size_t i = 0; i < entities.size(); ++i) {
    const QOR::ReferenceBehaviour own = getBehaviour(entities[i]);
    if (i < ownCount && own == QOR::ReferenceBehaviourModelling) isPositioning = false;
    members.push_back({{entities[i], mainInstance_}, isPositioning ? QOR::ReferenceBehaviourPositioning : own});
  }
  std::vector<int> faces;
  system.AppendAuxiliaryBodyFaces(faces);
  for (const int face : faces) members.push_back({{face, auxiliary}, getBehaviour(face)});
  return solver_.MakeEntityGroup(members, false, nullptr, nullptr);
}

bool SolverRigidFeature::GetUnders(std::vector<int>& unders) const {
  return KYMUtils::AskFeatureUnders(feature_, *interaction_.GetFeatureMultipleBodyParameters(feature_), unders);
}

Set* SolverRigidFeature::GetFeatureSet() const {
  // mainInstance_ is null here unless the frame ties two instances. A feature without a group
  // falls back on the set of its NCS.
  if (group_) return group_->GetBodyLevelSet(mainInstance_);
  return ncs_ ? ncs_->GetCSysSet() : nullptr;
}

void SolverRigidFeature::MakeRigidFeatureNCS() {
  // A repeated call keeps the system that exists. If creation gave null, the next call tries
  // again.
  if (!ncs_ && under_) ncs_ = RigidFeatureCSys::CreateRigidFeatureNCS(interaction_, solver_, *this);
}

GeometryBase* SolverRigidFeature::GetNCSAxis(int axis) const {
  if (!ncs_) return nullptr;
  return axis == 1 ? ncs_->GetXAxis() : axis == 3 ? ncs_->GetZAxis() : nullptr;
}

GeometryBase* SolverRigidFeature::GetRuleAxisGeometry(int axis, Vec& direction, QOR::RuleType rule) const {
  constexpr int kOrigin = 4;
  // Axis 4 gives null for this rule type, since GetNCSAxis answers only for 1 and 3.
  if (rule == QOR::RuleTypeKeepRigid) return GetNCSAxis(axis);
  if (axis != kOrigin) return fcs_ ? fcs_->GetAxis(axis) : nullptr;
  if (!ncs_) return nullptr;
  GeometryBase* const upright = ncs_->GetZAxis();
  Dir normal;
  // The caller's direction stays as it was when there is no Z axis or its direction cannot be
  // read.
  if (upright && upright->GetDirection(normal, true)) direction = normal;
  return ncs_->GetOrigin() ? ncs_->GetOrigin() : upright;
}

}  // namespace VOVERAD019
