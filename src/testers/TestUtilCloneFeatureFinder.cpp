/*
 * Runs clone searches for tests and keeps their finds in found_. Two of the methods turn plain
 * entity tags into placed ones with Place and ask finder_, while TestCandidatesAndAddCloneFeature
 * goes past the finder and searches from given starts in an environment of its own.
 */
#include "testers/TestUtilCloneFeatureFinder.h"

#include "features/clones/CloneCandidateSearch.h"
#include "features/clones/CloneFeatureFindingEnvironment.h"
#include "features/clones/CloneSampleFeature.h"

namespace VOVERAD019 {

void TestUtilCloneFeatureFinder::TestDebugSetMatchingModeData(const std::vector<int>& entities,
                                                              CloneFeatureFinderDebugData::Matches* matches,
                                                              std::string* matchError) {
  finder_.DebugSetMatchingModeData(Place(entities), matches, matchError);
}

std::size_t TestUtilCloneFeatureFinder::TestFindCloneFeatures(const std::vector<int>& sampleFaces,
                                                              QOR::ResultType& result) {
  // Only the sample varies between tests, since boundary matching and symmetry are fixed here.
  found_ = finder_.FindCloneFeatures(Place(sampleFaces), {}, QOR::BoundaryMatchTypeAuto,
                                     CloneInternalSymmetryType::AboutAxis, result);
  return found_.size();
}

void TestUtilCloneFeatureFinder::TestCandidatesAndAddCloneFeature(const CloneSampleFeature& sample,
                                                                  const std::vector<CloneFeatureCandidate>& starts,
                                                                  QOR::ResultType& result) {
  CloneFeatureFindingEnvironment environment(interaction_);
  // The environment has to know the sample's bodies before the search below works with it.
  environment.ConfigureEnvironmentUsingBodyTagArray(sample.GetBodies());
  for (const CloneMatch& match : CloneCandidateSearch(interaction_, sample, environment).Run(starts, result)) {
    AddFoundCloneFeature(sample.CreateCloneFeatureDataUnit(match, 0));
  }
}

std::vector<PlacedEntity> TestUtilCloneFeatureFinder::Place(const std::vector<int>& entities) {
  std::vector<PlacedEntity> placed;
  // Index 0 puts each one in the first body. Order and duplicates are kept: {5, 5} gives two
  // entries.
  for (const int entity : entities) placed.emplace_back(entity, 0);
  return placed;
}

}  // namespace VOVERAD019
