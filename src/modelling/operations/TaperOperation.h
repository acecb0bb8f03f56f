#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "geometry/Vec.h"
#include "modelling/operations/GeneratedSheets.h"
#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class TaperOptions;

// Tapers faces from edges along a direction.
class TaperOperation : public Operation {
 public:
  struct Taper {
    int face = 0;
    std::vector<int> references;  // edges or faces in which it stays
    double angle = 0;
    Vec direction;
    bool isRepeated = false;  // follows another one
  };

  // References and an angle for each face.
  TaperOperation(Interaction* interaction, const std::vector<int>& faces,
                 const std::vector<std::vector<int>>& references, const std::vector<double>& angles,
                 const Vec& direction, TaperOptions* options);

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  void ResetConfigure() override;
  void EndConfigure() override;
  bool Reset() override;
  QOR::ResultType GetDirection(Vec& direction) const override;
  void GetSeedData(RefDefPairs& seeds) override;
  bool GetOperationFaces(std::vector<int>& faces) override;
  void GetBlendData(std::set<int>& blends, std::set<int>& nonBlends) override;
  void GetNonBlendFaces(std::vector<int>& faces) override;
  bool GetReplacementData(std::vector<int>& rigidFeatures, std::vector<int>& faces,
                          std::vector<std::pair<int, QORBody>>& surfaces) override;
  int GenerateReplacementSurfaceForFace(int face) override;
  bool Repeat(const RepeatedFace& repeated) override;
  bool AddFaceChanges(FaceChanger& changer) override;

  TaperOptions* GetOptions() const { return options_; }
  const Vec& GetTaperDirection() const { return direction_; }
  std::vector<Taper> GetTapersForBody(const QORBody& body) const;
  // A face and all that are tapered with it, since one is a reference of the other.
  std::vector<Taper> FindFacesToTaper(int index) const;

 private:
  using Faces = std::vector<int>;

  int GetIndex(int face) const;  // -1 for a face that is not tapered
  Faces FindNonBlendFaces() const;
  std::vector<int> IdentifyBlends(const Faces& faces) const;
  void KeepBlendsOfOthers(Faces& nonBlends) const;

  std::vector<Taper> tapers_;  // those that were not staged come last
  const std::size_t stagedCount_;
  const Vec direction_;
  TaperOptions* const options_;
  GeneratedSheets sheets_;
  std::optional<Faces> nonBlendFaces_;  // once asked for
};

}  // namespace VOVERAD019
