#pragma once

#include <cstddef>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class ReplaceOptions;

struct ReplacedFace {
  int face = 0;
  std::pair<int, QORBody> replacement;  // a surface or a face, or 0; and the sheet, which may be null
  bool isSameSense = true;              // looks along the surface's normal
  int place = 0;                        // among the faces that the options speak of
  bool isRepeated = false;              // follows another one
};

// Replaces faces by surfaces or sheet bodies, or features by new ones.
class ReplaceOperation : public Operation {
 public:
  using Replacement = std::pair<int, QORBody>;

  ReplaceOperation(Interaction* interaction, const std::vector<int>& features);
  // One replacement for each face, and a sense: whether it looks along the surface's normal. They do when none is
  // given.
  ReplaceOperation(Interaction* interaction, const std::vector<int>& faces,
                   const std::vector<Replacement>& replacements, const std::vector<int>& senses,
                   ReplaceOptions* options);
  ~ReplaceOperation() override;

  QOR::OperationType GetType() const override;
  void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups) override;
  void ResetConfigure() override;
  void EndConfigure() override;
  bool Reset() override;
  void GetSeedData(RefDefPairs& seeds) override;
  void GetSeedCPFs(std::vector<int>& features) override;
  bool GetBodies(std::set<QORBody>& bodies) override;
  void GetBlendData(std::set<int>& blends, std::set<int>& nonBlends) override;
  void GetNonBlendFaces(std::vector<int>& faces) override;
  bool GetReplacementData(std::vector<int>& rigidFeatures, std::vector<int>& faces,
                          std::vector<Replacement>& surfaces) override;
  void SetUpFaceChangeOptions(FaceChangeOptions& options) override;
  bool Repeat(const RepeatedFace& repeated) override;
  bool AddFaceChanges(FaceChanger& changer) override;

  // A surface that does not reach far enough is extended; the operation owns the new one.
  virtual bool SetExtendedReplacementSurfaceData(int oldSurface, int extendingSurface);
  virtual void GetSurfacesOfAllInputParameters(std::set<int>& surfaces);  // also those of faces and sheets
  virtual void GetSurfaceInputParameters(std::set<int>& surfaces);
  std::map<int, int> GetExtendedSurfaceToOldSurfaceMap() const;

  ReplaceOptions* GetOptions() const { return options_; }
  std::vector<ReplacedFace> GetFaceReplacementDataForBody(const QORBody& body) const;

 private:
  using Faces = std::vector<int>;

  void CollectBodies();
  Faces GetFaces() const;
  int GetExtension(const Replacement& replacement) const;  // 0 for none
  Faces GetSurfacesOf(const Replacement& replacement) const;
  void DeleteExtendedSurfaces();
  void DeleteUnusedSurfaces();  // that it has made
  Faces IdentifyBlends(const Faces& faces) const;
  Faces IdentifyOtherBlends(const Faces& faces) const;  // without the operation's own faces
  Faces FindNonBlendFaces() const;
  void AddBlendsOfSurfaces(const Faces& faces, Faces& nonBlends) const;

  std::vector<ReplacedFace> replaced_;  // those that were not staged come last
  std::size_t stagedCount_ = 0;
  std::map<Replacement, int> extendedSurfaces_;
  std::vector<int> movedSurfaces_;  // of repeated faces
  ReplaceOptions* const options_ = nullptr;
  std::vector<int> rigidFeatures_, complexFeatures_;  // with all complex ones that depend on them
  std::set<QORBody> bodies_;
  std::optional<Faces> nonBlendFaces_;  // once asked for
};

}  // namespace VOVERAD019
