#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "modelling/operations/Operation.h"

namespace VOVERAD019 {

class ReplaceOptions;

// Replaces faces by surfaces or sheet bodies, or features by new ones.
class ReplaceOperation : public Operation {
 public:
  using Replacement = std::pair<int, QORBody>;  // a surface or a face, or 0; and the sheet, which may be null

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
  bool AddFaceChanges(FaceChanger& changer) override;

  // A surface that does not reach far enough is extended; the operation owns the new one.
  virtual bool SetExtendedReplacementSurfaceData(int oldSurface, int extendingSurface);
  virtual void GetSurfacesOfAllInputParameters(std::set<int>& surfaces);  // also those of faces and sheets
  virtual void GetSurfaceInputParameters(std::set<int>& surfaces);
  std::map<int, int> GetExtendedSurfaceToOldSurfaceMap() const;

  ReplaceOptions* GetOptions() const { return options_; }
  struct FaceReplacement {
    int face = 0;
    int entity = 0;  // a surface, or an entity of a sheet body
    QORBody sheet;   // may be null
    bool isSameSense = true;
  };
  std::vector<FaceReplacement> GetFaceReplacementDataForBody(const QORBody& body) const;

 private:
  using Faces = std::vector<int>;

  void CollectBodies();
  int GetExtension(const Replacement& replacement) const;  // 0 for none
  Faces GetSurfacesOf(const Replacement& replacement) const;
  void DeleteExtendedSurfaces();
  void DeleteUnusedExtendedSurfaces();
  Faces IdentifyBlends(const Faces& faces) const;
  Faces IdentifyOtherBlends(const Faces& faces) const;  // without the operation's own faces
  Faces FindNonBlendFaces() const;
  void AddBlendsOfSurfaces(const Faces& faces, Faces& nonBlends) const;

  const Faces faces_;
  std::vector<Replacement> replacements_;  // one for each face
  std::vector<int> senses_;                // one for each face
  std::map<Replacement, int> extendedSurfaces_;
  ReplaceOptions* const options_ = nullptr;
  std::vector<int> rigidFeatures_, complexFeatures_;  // with all complex ones that depend on them
  std::set<QORBody> bodies_;
  std::optional<Faces> nonBlendFaces_;  // once asked for
};

}  // namespace VOVERAD019
