#pragma once

#include <utility>

#include "configure/ConfigureConnection.h"
#include "host/Names.h"

namespace VOVERAD019 {

class Relation;

// Ties the two ends of an offset relation: they keep their distance.
class ConfigureConnectionOffsetRelation : public NewConfigureConnection {
 public:
  explicit ConfigureConnectionOffsetRelation(Relation* relation);

  Relation* GetRelation() const { return relation_; }
  const std::vector<int>& GetEntities() const { return entities_; }
  void SetEntities(const std::vector<int>& entities) { entities_ = entities; }

  // For an edit of the distance itself. The end among the faces moves; a pure connection moves the second one. False
  // when the new distance cannot be told.
  bool GenerateRelationValueChangeOperation(double value, const std::set<int>& faces,
                                            FaceChangePropagation& propagation) const;

  std::vector<int> ConfigureConnectionGetAllFaces() const override;
  void ConfigureConnectionKYMPropagationWithoutDependentOperations(int face,
                                                                   const KYMFaceChangeOperationData& operation,
                                                                   FaceChangePropagation& propagation) const override;
  void ConfigureConnectionKYMPropagationWithoutChainOperations(int face, const KYMFaceChangeOperationData& operation,
                                                               FaceChangePropagation& propagation) const override;
  std::vector<int> ConfigureConnectionGetNextSteps(int entity, Interaction& interaction) const override;
  bool ConfigureConnectionIsConfigured(Solver& solver) const override;
  bool ConfigureConnectionIsRelaxed(Interaction& interaction) const override;
  bool IsSupportedForPathEvaluation() const override { return true; }
  bool IsFullyDefiningConnection() const override { return true; }
  void CopyToArray(ConfigureConnectionArray& target) const override;

 private:
  using Ends = std::pair<int, int>;

  bool ComputeIsOperationConnection(Interaction& interaction) const override;
  Ends GetEnds() const;  // as GetEntities, or what stands for the classes that the relation ties
  // Where the wish is to be understood as the faces lie now, it is turned into one that says so itself.
  bool ResolveAlignment(const FaceChangePropagation& propagation, const Ends& ends, QOR::AlignmentType& alignment,
                        double& distance) const;
  bool ConvertEquivalenceClassOffset(const Ends& ends, QOR::AlignmentType& alignment, double& distance) const;

  Relation* relation_;
  std::vector<int> entities_;  // the first two are the ends
};

}  // namespace VOVERAD019
