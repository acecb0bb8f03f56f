#pragma once

#include <string>
#include <utility>
#include <vector>

#include "features/clones/CloneFeatureFinder.h"

namespace VOVERAD019 {

// Of the search for copies, with a finder of its own, in bodies that stand where they are.
class TestUtilCloneFeatureFinder {
 public:
  TestUtilCloneFeatureFinder(Interaction& interaction, const std::vector<int>& bodies)
      : interaction_(interaction), bodies_(bodies, std::vector<Xform>(bodies.size())), finder_(interaction, bodies_) {}

  void AddFoundCloneFeature(CloneFeatureDataUnit clone) { found_.push_back(std::move(clone)); }
  void TestDebugSetMatchingModeData(const std::vector<int>& entities, CloneFeatureFinderDebugData::Matches* matches,
                                    std::string* matchError);
  // In place of those found before. The sample's faces are in the first body.
  std::size_t TestFindCloneFeatures(const std::vector<int>& sampleFaces, QOR::ResultType& result);
  // Adds those that start there.
  void TestCandidatesAndAddCloneFeature(const CloneSampleFeature& sample,
                                        const std::vector<CloneFeatureCandidate>& starts, QOR::ResultType& result);
  const std::vector<CloneFeatureDataUnit>& TestGetFoundCloneFeatures() const { return found_; }

 private:
  static std::vector<PlacedEntity> Place(const std::vector<int>& entities);

  Interaction& interaction_;
  const BodyInstanceManager bodies_;
  CloneFeatureFinder finder_;
  std::vector<CloneFeatureDataUnit> found_;
};

}  // namespace VOVERAD019
