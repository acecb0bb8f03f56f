#pragma once

#include "configure/ConfigureConnection.h"

namespace VOVERAD019 {

class EquivalenceClass;
class Reference;

// Ties the members of a class of identical entities, and its head: they stay on one geometry.
class ConfigureConnectionIdenticalEC : public NewConfigureConnection {
 public:
  explicit ConfigureConnectionIdenticalEC(EquivalenceClass* equivalenceClass);

  EquivalenceClass* GetEquivalentClass() const { return equivalenceClass_; }
  int GetHeadEntity() const;  // 0 for none
  const std::vector<int>& GetMemberEntities() const { return memberEntities_; }
  void SetMemberEntities(const std::vector<int>& entities) { memberEntities_ = entities; }
  // Those whose membership is not relaxed.
  static std::vector<Reference*> GetActiveMemberReferences(const EquivalenceClass* equivalenceClass);
  static int GetRepresentativeEntity(const EquivalenceClass& equivalenceClass);  // a member, never the head; or 0

  // For an edit of the class itself: its members come to the one that stands for it.
  void GenerateEquivalenceClassEditOperations(FaceChangePropagation& propagation) const;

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
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  bool ComputeIsOperationConnection(Interaction& interaction) const override;
  void PropagateToHead(int representative, const KYMFaceChangeOperationData& operation,
                       FaceChangePropagation& propagation) const;
  void Transform(int face, int leader, const KYMFaceChangeOperationData& operation, int transform,
                 FaceChangePropagation& propagation) const;
  void LayOnto(int leader, FaceChangePropagation& propagation) const;

  EquivalenceClass* equivalenceClass_;
  std::vector<int> memberEntities_;
};

}  // namespace VOVERAD019
