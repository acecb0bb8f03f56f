/*
 * Declares the connection between two mirrored entities, which answers for the faces it ties, the
 * steps a path can take from one to the other, and the changes that one passes on to the other. It
 * works from a mirror and two references held by pointer, and reads the entity tags afresh from
 * the references on each call.
 */
#pragma once

#include <utility>

#include "configure/ConfigureConnection.h"

namespace VOVERAD019 {

class Dir;
class Mirror;
class Reference;
struct Vec;

// Ties two entities that a mirror maps onto each other: what is done to one is done to the other, mirrored.
class ConfigureConnectionMirrorSymmetryPair : public NewConfigureConnection {
 public:
  using Pair = std::pair<const Mirror*, std::pair<Reference*, Reference*>>;

  // Only pointers are stored, so the mirror and both references must outlive this connection and
  // the copies made by CopyToArray.
  explicit ConfigureConnectionMirrorSymmetryPair(const Pair& pair)
      : NewConfigureConnection(ConfigureConnectionTypeMirrorSymmetryPair), pair_(pair) {}

  const Pair& GetPair() const { return pair_; }
  std::pair<int, int> GetPairEntities() const;
  void GetMirrorPlane(Vec& position, Dir& normal) const;

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  void ConfigureConnectionKYMPropagationWithoutDependentOperations(int face,
                                                                   const KYMFaceChangeOperationData& operation,
                                                                   FaceChangePropagation& propagation) const override;
  void ConfigureConnectionKYMPropagationWithoutChainOperations(int face, const KYMFaceChangeOperationData& operation,
                                                               FaceChangePropagation& propagation) const override;
  std::vector<int> ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const override;
  bool ConfigureConnectionIsConfigured(Solver& solver) const override;
  bool IsSupportedForPathEvaluation() const override { return true; }
  bool IsFullyDefiningConnection() const override { return true; }
  bool IsSymmetryPreserving() const override { return true; }
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  // The tags are compared at the time of the call, as no copy of them is kept.
  int GetPartner(int entity) const;  // 0 for neither of the two

  Pair pair_;
};

}  // namespace VOVERAD019
