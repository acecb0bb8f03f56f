// What staged operations say of their own faces. All other faces follow the solver.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "common/Lists.h"
#include "configure/ConfigureConnectionArray.h"
#include "features/ModelDataCache.h"
#include "features/QOROffsetData.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/operations/Operation.h"
#include "modelling/operations/OperationsManager.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

bool FaceChanger::SetupFromOperations(OperationsManager& operations) {
  for (const auto& operation : operations.GetOperations()) {
    std::vector<int> faces;
    if (operation->GetOperationFaces(faces)) faceGroups_.push_back(faces);
    if (!operation->AddFaceChanges(*this) || isAnyEntityLost_) return false;
  }
  return true;
}

KYMFaceChangeOperationData* FaceChanger::AddOwnOperation(int face) {
  if (!IsInBodies(face)) return nullptr;
  KYMFaceChangeOperationData* const operation = KYMFaceChangeOperationData::Create(store_);
  StoreFaceOperation(face, operation, true);
  return operation;
}

// The solver keeps the sides of a plate together, but knows nothing of a face that gets another surface. Where both
// sides do, they say themselves how far they are apart.
void FaceChanger::KeepThicknessOfPlates(const std::vector<int>& faces) {
  const ModelQuestion model = BaseOf(interaction_)->Model();
  for (const int face : faces) {
    std::vector<QOROffsetData> offsets;
    if (!model->FaceIsLayerFace(face) || !connections_->GetOffsetData(face).empty()) continue;
    if (!model->FaceGetOffsetData(face, offsets)) continue;
    for (const QOROffsetData& offset : offsets) {
      const auto isChanged = [&faces](int other) { return Contains(faces, other); };
      if (std::ranges::none_of(offset.GetSideAcross(face), isChanged)) connections_->AddOffsetData(OffsetData(offset));
    }
  }
}

void FaceChanger::AddOwnChamferEditOperation(const ChamferDataUnit& chamfer) {
  isOwnOperation_ = true;
  AddChamferEditOperation(chamfer);
  isOwnOperation_ = false;
}

bool FaceChanger::AddSolvedSeedChanges(Operation& operation) {
  return SetupFaceChanges(CollectEntitiesMappingProfileEntities(operation), true);
}

std::vector<int> FaceChanger::CollectEntitiesMappingProfileEntities(Operation& operation) {
  std::vector<RefDefPair> seeds;
  operation.GetSeedData(seeds);
  std::vector<int> entities;
  for (const RefDefPair& seed : seeds) {
    if (!handledEntities_.insert(seed.entity).second) continue;
    int swept = seed.entity;
    if (GetSweptEntity(seed.entity, swept) && swept != seed.entity) handledEntities_.insert(swept);
    entities.push_back(swept);
  }
  return entities;
}

bool FaceChanger::GetSweptEntity(int entity, int& swept) const {
  swept = entity;
  return !updateManager_ || updateManager_->GetSweptEntityIfProfileEntity(entity, swept);
}

// What is in the model and yet in no body, the kernel has failed to place: the edit must not go on without it.
bool FaceChanger::IsInBodies(int entity) {
  const QORBody body = BaseOf(interaction_)->EntityGetParentBody(entity);
  if (!body.IsNotNull() && BaseOf(interaction_)->GetBXUtils().EntityIsTopology(entity)) isAnyEntityLost_ = true;
  return bodies_.contains(body);
}

std::set<int> FaceChanger::GetChangedEntities() const {
  std::set<int> entities;
  for (const auto& [entity, change] : *changes_) {
    if (change.GetChange()) entities.insert(entity);
  }
  return entities;
}

FaceChangePropagation FaceChanger::MakePropagation() {
  return {*this, *connections_, equivalentFaces_, dependentFaces_, {}};
}

}  // namespace VOVERAD019
