// What staged operations do to their own faces. All other faces follow the solver.

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/toolkit/KYMUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureConnectionIdenticalEC.h"
#include "configure/ConfigureConnectionOffsetRelation.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"
#include "modelling/operations/OperationKinds.h"
#include "relations/Relation.h"
#include "update/GeometryChangeForUpdate.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// The connection that stands for what an operation edits, unless an earlier one has used it.
template <class Kind>
Kind* Unused(ConfigureConnection* connection) {
  return connection && !connection->IsUsedInKYMPropagation() ? static_cast<Kind*>(connection) : nullptr;
}

}  // namespace

bool FaceChanger::SetupFromOperations(OperationsManager& operations, std::set<int>& handledEntities) {
  for (const auto& operation : operations.GetOperations()) {
    std::vector<int> faces;
    if (operation->GetOperationFaces(faces)) faceGroups_.push_back(faces);
    if (!SetupOperation(*operation, handledEntities)) return false;
  }
  return !isFaceLost_;
}

bool FaceChanger::SetupOperation(Operation& operation, std::set<int>& handledEntities) {
  if (const auto* const blends = As<BlendRadiusOperation>(&operation)) return SetupBlendRadiusOperation(*blends);
  if (const auto* const offsets = As<OffsetFacesOperation>(&operation)) return SetupOffsetFacesOperation(*offsets);
  if (const auto* const replacements = As<ReplaceOperation>(&operation)) return SetupReplaceOperation(*replacements);
  if (const auto* const offsets = As<CreateOffsetOperation>(&operation)) return SetupCreateOffsetOperation(*offsets);
  if (const auto* const tapers = As<TaperOperation>(&operation)) return SetupTaperOperation(*tapers);
  if (const auto* const chamfers = As<EditChamfersOperation>(&operation)) return SetupEditChamfersOperation(*chamfers);
  if (const auto* const groups = As<RadiateFacesOperation>(&operation)) return SetupRadiateFacesOperation(*groups);
  if (const auto* const scaling = As<DragScaleValueOperation>(&operation)) {
    if (!SetupDragScaleValueOperation(*scaling)) return false;
    CollectEntitiesMappingProfileEntities(operation, handledEntities);
    return true;
  }
  return SetupFaceChanges(CollectEntitiesMappingProfileEntities(operation, handledEntities), true) &&
         SetupOffsetRelationChanges(operation) && SetupIdenticalEquivalenceClassChanges(operation);
}

// The seeds, each once. Those of profiles stand for what was swept from them.
std::vector<int> FaceChanger::CollectEntitiesMappingProfileEntities(Operation& operation,
                                                                    std::set<int>& handledEntities) const {
  std::vector<RefDefPair> seeds;
  operation.GetSeedData(seeds);
  std::vector<int> entities;
  for (const RefDefPair& seed : seeds) {
    if (!handledEntities.insert(seed.entity).second) continue;
    int swept = seed.entity;
    if (GetSweptEntity(seed.entity, swept) && swept != seed.entity) handledEntities.insert(swept);
    entities.push_back(swept);
  }
  return entities;
}

bool FaceChanger::GetSweptEntity(int entity, int& swept) const {
  swept = entity;
  return !updateManager_ || updateManager_->GetSweptEntityIfProfileEntity(entity, swept);
}

bool FaceChanger::IsInBodies(int face) {
  const QORBody body = interaction_->EntityGetParentBody(face);
  if (!body.IsNotNull()) isFaceLost_ = true;
  return bodies_.contains(body);
}

// Blends of other radii that meet them are made again, too.
bool FaceChanger::SetupBlendRadiusOperation(const BlendRadiusOperation& operation) {
  std::vector<int> faces = operation.GetBlends();
  for (const int blend : operation.GetBlends()) {
    const ReblendChain* const chain = connections_->ContainsTagAsBlend(blend);
    if (!chain) continue;
    const std::vector<int>& additional = chain->GetAdditionalReblendFaces();
    faces.insert(faces.end(), additional.begin(), additional.end());
  }
  for (const int face : faces) {
    if (!IsInBodies(face)) continue;
    const ReblendChain* const chain = connections_->ContainsTagAsBlend(face);
    KYMFaceChangeOperationData* const blend = KYMFaceChangeOperationData::Create(store_);
    blend->GenerateBlendDataOperation(nullptr, chain ? chain->GetRadius() : 0, operation.GetRadius(), IsSweptFace(face),
                                      false);
    StoreFaceOperation(face, blend, true);
  }
  return true;
}

bool FaceChanger::SetupRadiateFacesOperation(const RadiateFacesOperation& operation) {
  const auto& groups = operation.GetFaceGroups();
  for (std::size_t i = 0; i < groups.size(); ++i) {
    const auto [radial, axial] = operation.GetRadiateValues(i);
    for (const int face : groups[i]) {
      if (!IsInBodies(face)) continue;
      KYMFaceChangeOperationData* const radiation = KYMFaceChangeOperationData::Create(store_);
      s_GenerateRadiateData(*radiation, operation.GetCentre(), operation.GetAxisDirection(), radial, axial);
      StoreFaceOperation(face, radiation, true);
    }
  }
  return true;
}

bool FaceChanger::SetupDragScaleValueOperation(const DragScaleValueOperation& operation) {
  double factor = 1;
  KYMFaceChangeOperationData scaling;
  if (operation.GetNewValue(factor) || !scaling.GenerateDragScaleValueOperation(factor, operation.GetScaleCentre())) {
    return false;
  }
  BXUtils& kernel = interaction_->GetBXUtils();
  for (const int entity : operation.GetEntitiesToScale()) {
    int swept = entity;
    if (!GetSweptEntity(entity, swept)) return false;
    if (!interaction_->EntityIsInBodyList(swept, bodies_)) continue;
    if (swept != entity && kernel.EntityIsEdge(entity)) {
      kernel.EntityTransferLabelledData(kernel.EdgeGetCurve(entity), entity, false);
    }
    KYMFaceChangeOperationData* const own = KYMFaceChangeOperationData::DuplicateOperation(store_, &scaling);
    if (!solutionChanges_) own->entityChange = {};
    StoreFaceOperation(swept, own, true);
  }
  return true;
}

// The host gives the new sizes; how they are measured is as in the model.
bool FaceChanger::SetupEditChamfersOperation(const EditChamfersOperation& operation) {
  for (const std::vector<ChamferDataUnit>& chain : operation.GetChamferChains()) {
    for (ChamferDataUnit chamfer : chain) {
      const ChamferDataUnit* const present = operation.GetIdentifiedChamfer(chamfer.chamferEntity);
      if (updateManager_ && chamfer.MapToSweptFacesIfEntitiesAreProfileEdges(*updateManager_)) Reorient(chamfer);
      if (!IsInBodies(chamfer.chamferEntity)) continue;
      if (!present) return false;
      chamfer.chamferType = present->chamferType;
      if (chamfer.entityType == ChamferDataUnit::EntityType::Edge ||
          !KYMUtils::IdentifyChamfers(interaction_->GetInterfaceVersion(), chamfer.chamferEntity)) {
        chamfer.CreateTemporaryChamferLabelData(*interaction_);
      }
      isOwnOperation_ = true;
      AddChamferEditOperation(chamfer);
      isOwnOperation_ = false;
    }
  }
  return true;
}

// Swept faces have sides of their own.
void FaceChanger::Reorient(ChamferDataUnit& chamfer) const {
  std::vector<int> senses;
  ChamferDescription swept;
  QOR::ResultType result = QOR::ResultTypeSuccess;
  if (UpdateManager::CalculateChamferOrientations(interaction_, chamfer.chamferEntity, chamfer.unders, senses,
                                                  swept.orientations, result)) {
    chamfer.orientations = ChamferDataUnit(chamfer.chamferEntity, swept).orientations;
  }
}

// An offset relation whose distance the edit changes lays its one end at the new distance from the other.
bool FaceChanger::SetupOffsetRelationChanges(Operation& operation) {
  const auto* const edit = As<RelationOperation>(&operation);
  if (!edit) return true;
  RelationOperation::Values values = edit->GetRelationsAndValues();
  if (Relation* const relation = edit->GetNewRelation()) values.emplace(relation, relation->GetValue());
  if (values.empty() || values.begin()->first->GetRelationType() != QOR::RelationTypeOffset) return true;

  std::set<int> movedFaces;
  for (const auto& [entity, change] : *changes_) {
    if (change.GetChange()) movedFaces.insert(entity);
  }
  FaceChangePropagation propagation{*this, *connections_, equivalentFaces_, dependentFaces_, {}};
  return std::ranges::all_of(values, [&](const auto& value) {
    auto* const connection = Unused<ConfigureConnectionOffsetRelation>(
        connections_->GetConfigureConnectionRepresentingOffsetRelation(value.first));
    if (!connection) return true;
    connection->SetUsedInKYMPropagationFlag(true);
    return connection->GenerateRelationValueChangeOperation(value.second, movedFaces, propagation);
  });
}

bool FaceChanger::SetupIdenticalEquivalenceClassChanges(Operation& operation) {
  const auto* const edit = As<EquivalenceClassOperation>(&operation);
  auto* const connection =
      edit ? Unused<ConfigureConnectionIdenticalEC>(
                 connections_->GetConfigureConnectionRepresentingIdenticalEquivalentClass(edit->GetEquivalenceClass()))
           : nullptr;
  if (!connection) return true;
  if (connection->IsPure()) {
    FaceChangePropagation propagation{*this, *connections_, equivalentFaces_, dependentFaces_, {}};
    connection->GenerateEquivalenceClassEditOperations(propagation);
    for (const auto& [face, operation] : propagation.operations) StoreFaceOperation(face, operation, true);
  }
  connection->SetUsedInKYMPropagationFlag(true);
  return true;
}

}  // namespace VOVERAD019
