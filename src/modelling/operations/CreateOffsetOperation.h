#pragma once

#include <cstddef>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "modelling/operations/GeneratedSheets.h"
#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class CreateOffsetOptions;

// Lays faces at a distance from others.
class CreateOffsetOperation : public Operation {
 public:
  // Base faces and a distance for each group of faces.
  CreateOffsetOperation(Interaction* interaction, const std::vector<std::vector<int>>& replacedFaces,
                        const std::vector<std::vector<int>>& baseFaces, const std::vector<double>& offsets,
                        CreateOffsetOptions* options);

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  void ResetConfigure() override;
  void EndConfigure() override;
  bool Reset() override;
  void GetSeedData(RefDefPairs& seeds) override;
  bool GetOperationFaces(std::vector<int>& faces) override;
  void GetFixedRDPs(RefDefPairs& pairs) override;
  bool GetReplacementData(std::vector<int>& rigidFeatures, std::vector<int>& faces,
                          std::vector<std::pair<int, QORBody>>& surfaces) override;
  int GenerateReplacementSurfaceForFace(int face) override;
  bool Repeat(const RepeatedFace& repeated) override;
  bool AddFaceChanges(FaceChanger& changer) override;

  CreateOffsetOptions* GetOptions() const { return options_; }
  struct Group {
    std::vector<int> replacedFaces;
    std::vector<int> baseFaces;  // they are laid at the distance from the first one
    double offset = 0;
    int alignment = 0;  // KYM::Alignment
  };
  std::vector<Group> GetOffsetsForBody(const QORBody& body) const;

 private:
  const Group* FindGroup(int replacedFace) const;  // null for none

  std::vector<Group> groups_;  // none without faces; those that were not staged come last
  std::size_t stagedCount_ = 0;
  std::set<int> repeated_;  // faces that follow another one
  CreateOffsetOptions* const options_;
  GeneratedSheets sheets_;
  std::map<std::pair<int, double>, int> generated_;  // by base and distance: all faces at one lie on the same sheet
};

}  // namespace VOVERAD019
