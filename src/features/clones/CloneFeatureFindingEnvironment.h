#pragma once

#include <optional>

#include "features/clones/BodyInstanceManager.h"
#include "features/clones/CloneFeatureCandidate.h"
#include "geometry/AlignedBox.h"
#include "host/Result.h"

namespace VOVERAD019 {

class Interaction;

// Where one search for copies looks: at all faces of some placed bodies, or at a few faces.
class CloneFeatureFindingEnvironment {
 public:
  explicit CloneFeatureFindingEnvironment(const Interaction& interaction) : interaction_(interaction) {}

  void ConfigureEnvironmentUsingBodyTagArray(const BodyInstanceManager& bodies);
  void ConfigureEnvironmentUsingBodyTagArray(const BodyInstanceManager& bodies, std::vector<int> instances);
  void ConfigureEnvironmentUsingFaceArray(const BodyInstanceManager& bodies, std::vector<PlacedEntity> faces);

  // In the bodies: every face of the same kind as the sample's root face, with each of its edges.
  std::vector<CloneFeatureCandidate> GetCandidates(int sampleRootFace, QOR::ResultType& result) const;
  std::vector<CloneFeatureCandidate> GetFaceEdgeTuplesOfFaceArray(QOR::ResultType& result) const;

  // Every face with each of its edges. They are read once.
  const std::vector<CloneFeatureCandidate>& GetAllFaceEdgeTuples() const;
  // Those of them whose edge reaches into the box, in the same order.
  std::vector<CloneFeatureCandidate> GetFaceEdgeTuplesInBox(const AlignedBox& box) const;
  bool GetEntityGlobalBox(const PlacedEntity& entity, AlignedBox& box) const;

 private:
  enum class Mode { None, Bodies, Faces };

  std::vector<PlacedEntity> GetAllCandidateFaces() const;

  const Interaction& interaction_;
  Mode mode_ = Mode::None;
  const BodyInstanceManager* bodies_ = nullptr;
  std::vector<int> instances_;
  std::vector<PlacedEntity> faces_;
  mutable std::optional<std::vector<CloneFeatureCandidate>> tuples_;
};

}  // namespace VOVERAD019
