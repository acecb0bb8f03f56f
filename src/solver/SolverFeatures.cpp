// Features that move as a whole.

#include "adaptors/toolkit/KYMUtils.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "common/Lists.h"
#include "configure/ConfigureFoundData.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "solver/RigidFeatureCSys.h"
#include "solver/Solver.h"
#include "solver/SolverRigidFeature.h"

namespace VOVERAD019 {
namespace {

// The upright frame can be left out only where the feature's own one is rigid to it.
void MakeUprightFrame(SolverRigidFeature& feature, bool skip) {
  const RigidFeatureCSys* const own = feature.GetRigidFeatureFCS();
  const bool isImplied = own && own->GetConstrainingType() == QOR::CoordinateSystemConstrainingTypeRigidToNCS;
  if (!skip || isImplied) feature.MakeRigidFeatureNCS();
}

}  // namespace

SolverRigidFeature* Solver::FindSolverRigidFeature(int feature) const { return FindOrNull(rigidFeatures_, feature); }

// The second algorithm cannot go on without the feature.
void Solver::AddProceduralFeature(const ConfigureFoundData& data) {
  const int feature = data.entity;
  if (!feature || rigidFeatures_.contains(feature) ||
      !KYMUtils::IsFeatureOfType(BaseOf(interaction_)->GetInterfaceVersion(), feature, KYM::FeatureType::Rigid)) {
    return;
  }
  auto made = SolverRigidFeature::CreateSolverRigidFeature(*interaction_, *this, feature, false);
  if (made) {
    MakeUprightFrame(*made, data.skipRigidFeatureCoordinateSystem);
    rigidFeatures_[feature] = std::move(made);
  } else if (GetConfigureAlgorithm() == QOR::ConfigureAlgorithm2) {
    SetSolveResult(QOR::ResultTypeFailed);
  }
}

// A feature whose under has been reached: it stays on the under, or moves with all its unders.
void Solver::AddRPFUnder(int feature, bool defineRigidity, bool isFixed, bool skipCoordinateSystem) {
  std::vector<int> entities;
  if (isFixed) {
    KYMUtils::AskFeatureUnders(feature, *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature), entities);
    if (!entities.empty()) EffectivelyFixEntity(entities.front());
    return;
  }
  if (const SolverRigidFeature* const known = FindSolverRigidFeature(feature)) {
    if (!defineRigidity || !known->GetUnders(entities)) return;
    std::vector<int> own;
    KYMUtils::AskFeatureTopolList(feature, *BaseOf(interaction_)->GetFeatureMultipleBodyParameters(feature), own);
    if (!own.empty()) entities.push_back(own.front());
    MakeRigidEntityGroup(entities, nullptr);
    return;
  }
  auto made = SolverRigidFeature::CreateSolverRigidFeature(*interaction_, *this, feature, defineRigidity);
  if (!made) return;
  if (!defineRigidity) MakeUprightFrame(*made, skipCoordinateSystem);
  rigidFeatures_[feature] = std::move(made);
}

}  // namespace VOVERAD019
