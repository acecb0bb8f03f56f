#pragma once

#include <deque>
#include <map>
#include <set>
#include <vector>

#include "configure/ConfigureConnection.h"
#include "configure/ConnectionRules.h"
#include "features/QOROffsetData.h"

namespace VOVERAD019 {

// Two sides of a body that keep their distance. A copy has the relation alone.
class OffsetData : public OldConfigureConnection {
 public:
  explicit OffsetData(const QOROffsetData& relation)
      : OldConfigureConnection(ConfigureConnectionTypeOffset), relation_(relation) {}
  OffsetData(const OffsetData& other) : OffsetData(other.relation_) { fixDominantSide_ = other.fixDominantSide_; }
  OffsetData& operator=(const OffsetData&) = delete;

  const QOROffsetData& GetRelation() const { return relation_; }
  const std::vector<int>& GetSide1Faces() const { return relation_.side1Faces; }
  const std::vector<int>& GetSide2Faces() const { return relation_.side2Faces; }
  double GetThickness() const { return relation_.thickness; }
  int GetAlignment() const;  // KYM::Alignment
  std::vector<int> GetAllFaces() const;
  void SwapSides() { relation_.side1Faces.swap(relation_.side2Faces); }
  bool IsEquivalent(const OffsetData& other) const { return relation_.IsEquivalent(other.relation_); }
  bool FixDominantSide() const { return fixDominantSide_; }
  void ClearFixDominantSide() { fixDominantSide_ = false; }
  // A rule on one of the faces that says the same.
  bool FindExistingRule(ConfigureManagerBase* manager, const ConfigureRule& rule, ConfigureRule& found);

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

 private:
  bool ComputeIsOperationConnection(Interaction& interaction) const override;
  void Follow(const std::vector<int>& leaders, const std::vector<int>& followers, double distance,
              FaceChangePropagation& propagation) const;

  QOROffsetData relation_;
  bool fixDominantSide_ = true;
  ConnectionRules rules_;
};

// A face belongs to one offset of each alignment, the last that was added.
class OffsetDataArray {
 public:
  using Offsets = std::deque<OffsetData>;  // which stay where they are

  OffsetDataArray() = default;
  OffsetDataArray(const OffsetDataArray&) = default;
  OffsetDataArray(OffsetDataArray&&) = default;
  OffsetDataArray& operator=(OffsetDataArray other);

  // The array of connections, if any, is told of the copy that stays here.
  void AddOffsetData(const OffsetData& offset, ConfigureConnectionArray* connections);
  // What the faces keep their distance from, unless that is one of them. Answers how many offsets were new.
  int FindAndAddOffsetData(Interaction* interaction, const std::vector<int>& faces);
  void Clear() { *this = {}; }

  Offsets& GetOffsetDataArray() { return offsets_; }
  const Offsets& GetOffsetDataArray() const { return offsets_; }
  // Those of a face, the opposed one first.
  std::vector<const OffsetData*> GetOffsetDataConst(int face) const;
  std::vector<OffsetData*> GetOffsetDataPointers(int face);
  OffsetData* GetOffsetDataOfType(int face, int alignment);  // null for none
  bool ContainsFace(int face) const { return opposed_.contains(face) || aligned_.contains(face); }

  // Sorted, each face once.
  std::vector<int> GetAllOffsetFaces() const;
  std::vector<int> GetOffsetsFaces(int face) const;  // of all its offsets, itself included
  std::set<int> GetFacesOfImpureOffsets() const;     // those whose purity is not known count as impure
  int GetTotalFaceCount() const { return static_cast<int>(opposed_.size() + aligned_.size()); }

 private:
  using Places = std::map<int, std::size_t>;

  Offsets offsets_;
  Places opposed_, aligned_;  // by face
};

}  // namespace VOVERAD019
