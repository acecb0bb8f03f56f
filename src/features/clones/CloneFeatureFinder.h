#pragma once

#include "features/clones/CloneFeatureFinderDebugData.h"
#include "features/clones/CloneGroupNormalisation.h"

namespace VOVERAD019 {

// Finds every other place where a feature occurs again: the same faces, moved but not mirrored.
class CloneFeatureFinder {
 public:
  CloneFeatureFinder(Interaction& interaction, const BodyInstanceManager& bodies)
      : interaction_(interaction), bodies_(bodies) {}

  // The sample comes first. No placements to search mean all of them.
  std::vector<CloneFeatureDataUnit> FindCloneFeatures(const std::vector<PlacedEntity>& sampleFaces,
                                                      std::vector<int> placements, QOR::BoundaryMatchType matchType,
                                                      CloneInternalSymmetryType symmetryType, QOR::ResultType& result);

  // For test harnesses, before a search. Fewer than three entities steer nothing, five also name the candidate.
  void ConfigureDebugDataFromUnitAccess();
  void DebugSetMatchingModeData(const std::vector<PlacedEntity>& entities,
                                CloneFeatureFinderDebugData::Matches* matches, std::string* matchError);

 private:
  using Neighbours = std::set<PlacedEntity>;

  std::vector<CloneMatch> FindInEnvironment(const CloneSampleFeature& sample, std::vector<int> placements,
                                            QOR::ResultType& result) const;
  std::vector<CloneCandidateGroup> GroupMatches(const CloneSampleFeature& sample,
                                                const std::vector<CloneMatch>& matches);
  Neighbours GetSampleNeighbourFaces(const CloneSampleFeature& sample);
  Neighbours GetCloneNeighbourFaces(const CloneSampleFeature& sample, const CloneMatch& match);
  Neighbours GetNeighbours(const std::set<PlacedEntity>& faces, const std::set<PlacedEntity>& boundary);
  const std::vector<int>& GetUndersOf(int face);

  Interaction& interaction_;
  const BodyInstanceManager& bodies_;
  CloneFeatureFinderDebugData debugData_;
  std::map<int, std::vector<int>> unders_;  // of blends and chamfers; many copies ask for the same face
};

}  // namespace VOVERAD019
