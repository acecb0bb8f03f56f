#pragma once

#include <optional>
#include <unordered_map>

#include "features/clones/BodyInstanceManager.h"
#include "features/clones/CloneFeatureCandidate.h"
#include "geometry/BoxTree.h"
#include "host/Result.h"

namespace VOVERAD019 {

class Interaction;

// Where one search for copies looks: at all faces of some placed bodies, or at a few faces.
class CloneFeatureFindingEnvironment {
 public:
  explicit CloneFeatureFindingEnvironment(Interaction& interaction) : interaction_(interaction) {}

  void ConfigureEnvironmentUsingBodyTagArray(const BodyInstanceManager& bodies);
  void ConfigureEnvironmentUsingBodyTagArray(const BodyInstanceManager& bodies, std::vector<int> instances);
  void ConfigureEnvironmentUsingFaceArray(const BodyInstanceManager& bodies, std::vector<PlacedEntity> faces);

  // In the bodies: every face of the same kind as the sample's root face, with each of its edges.
  std::vector<CloneFeatureCandidate> GetCandidates(int sampleRootFace, QOR::ResultType& result) const;
  std::vector<CloneFeatureCandidate> GetFaceEdgeTuplesOfFaceArray(QOR::ResultType& result) const;

  // Every face with each of its edges. They are read once and keep their order in the answers below.
  const std::vector<CloneFeatureCandidate>& GetAllFaceEdgeTuples() const;
  std::vector<CloneFeatureCandidate> GetFaceEdgeTuplesInBox(const AlignedBox& box) const;  // whose edge reaches into it
  // Those whose edge has its reference point no farther from the given one, and some more.
  std::vector<CloneFeatureCandidate> GetFaceEdgeTuplesAround(const Vec& point, double distance) const;
  std::optional<Vec> GetMiddleOfEdge(int edge) const;  // as its body has it
  bool GetEntityGlobalBox(const PlacedEntity& entity, AlignedBox& box) const;

 private:
  enum class Mode { None, Bodies, Faces };

  void Configure(Mode mode, const BodyInstanceManager& bodies, std::vector<int> instances,
                 std::vector<PlacedEntity> faces);
  std::vector<PlacedEntity> GetAllCandidateFaces() const;
  std::vector<CloneFeatureCandidate> FindTuples(const BoxTree& tree, const AlignedBox& box) const;

  Interaction& interaction_;
  Mode mode_ = Mode::None;
  const BodyInstanceManager* bodies_ = nullptr;
  std::vector<int> instances_;
  std::vector<PlacedEntity> faces_;

  // Made when they are first asked for.
  mutable std::optional<std::vector<CloneFeatureCandidate>> tuples_;
  mutable std::optional<BoxTree> boxes_;            // of the tuples' edges
  mutable std::optional<BoxTree> referencePoints_;  // of the tuples' edges
  mutable std::unordered_map<int, std::optional<Vec>> middles_;
};

}  // namespace VOVERAD019
