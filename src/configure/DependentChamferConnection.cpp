/*
 * Passes a change of a face on to the chamfer that depends on it. The chamfer entity is first
 * mapped to its swept face, then an operation for that face is queued and the face joins the group
 * of the one that changed.
 */
#include "configure/DependentChamferConnection.h"

#include "configure/ConfigureConnectionArray.h"
#include "interaction/Interaction.h"
#include "modelling/FaceChanger.h"
#include "modelling/KYMFaceChangeOperationData.h"

namespace VOVERAD019 {

std::vector<int> DependentChamferConnection::ConfigureConnectionGetAllFaces() const { return {chamfer_.chamferEntity}; }

void DependentChamferConnection::ConfigureConnectionKYMPropagationWithoutChainOperations(
    int face, const KYMFaceChangeOperationData&, FaceChangePropagation& propagation) const {
  const int chamferFace = propagation.GetSweptFace(chamfer_.chamferEntity);
  // Without a swept face, or with one that is not part of the topology, nothing is queued.
  if (!chamferFace || !propagation.connections.IsTopologyEntity(chamferFace)) return;

  FaceChanger& changer = propagation.changer;
  propagation.operations.push_back(
      {chamferFace, KYMFaceChangeOperationData::CreateDependentChamferOperation(changer, false, &chamfer_)});
  propagation.dependentFaces.AddFaceGroupMember(face, chamferFace);
  // An extra step where the interaction supports it; the chamfer's own operation is already queued
  // by then.
  if (changer.GetInteraction()->IsSupportingOffsetChamferConstructions()) {
    KYMFaceChangeOperationData::CreateDependentOffsetChamferOperation(chamfer_, propagation);
  }
}

void DependentChamferConnection::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddDependentChamferConnection(std::make_unique<DependentChamferConnection>(chamfer_));
}

}  // namespace VOVERAD019
