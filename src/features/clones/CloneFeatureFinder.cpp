/*
 * Finds the copies of a sample feature and describes them in groups. The sample is built first,
 * then candidates are searched in the chosen placements, and the matches are grouped by the
 * neighbouring faces they share, so that each group can be normalised together. Neighbours are
 * looked up through blends and chamfers, and the unders of each face are remembered in unders_. A
 * failure in the sample or the search gives an empty list.
 */
#include "features/clones/CloneFeatureFinder.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "diagnostics/StageTimer.h"
#include "diagnostics/UnitAccessData.h"
#include "features/ModelDataCache.h"
#include "features/chamfers/EntityIdentifyChamfersOptions.h"
#include "features/clones/CloneCandidateSearch.h"
#include "features/clones/CloneFeatureFindingEnvironment.h"
#include "features/clones/CloneStages.h"
#include "interaction/InteractionBase.h"
#include "interaction/TagManager.h"

namespace VOVERAD019 {
namespace {

// The set drops which face of the sample each image belongs to; only membership matters to the
// callers.
std::set<PlacedEntity> GetImages(const CloneMatch& match) {
  std::set<PlacedEntity> images;
  for (const auto& [face, image] : match.faces) images.insert(image);
  return images;
}

}  // namespace

void CloneFeatureFinder::ConfigureDebugDataFromUnitAccess() {
  UnitAccessData::CloneSearch& wanted = BaseOf(interaction_).GetUnitAccessData().cloneSearch;
  if (!wanted.isDebugging) return;
  DebugSetMatchingModeData(wanted.debugEntities, wanted.matches, wanted.matchError);
  // This must follow the call above, which replaces debugData_ as a whole.
  debugData_.exactMatchEdges = &wanted.exactMatchEdges;
}

void CloneFeatureFinder::DebugSetMatchingModeData(const std::vector<PlacedEntity>& entities,
                                                  CloneFeatureFinderDebugData::Matches* matches,
                                                  std::string* matchError) {
  debugData_ = {.matches = matches, .matchError = matchError};
  // Fewer than three entities set neither a frame nor a candidate.
  if (entities.size() < 3) return;
  // Five entities are a frame of three followed by the face and edge of a start. With any other
  // count from three up, all of them are the frame.
  if (entities.size() == 5) debugData_.candidate = {entities[3], entities[4]};
  debugData_.frame.assign(entities.begin(), debugData_.candidate ? entities.begin() + 3 : entities.end());
}

std::vector<CloneFeatureDataUnit> CloneFeatureFinder::FindCloneFeatures(const std::vector<PlacedEntity>& sampleFaces,
                                                                        std::vector<int> placements,
                                                                        QOR::BoundaryMatchType matchType,
                                                                        CloneInternalSymmetryType symmetryType,
                                                                        QOR::ResultType& result) {
  // The number is taken before anything can fail, so a failed search uses one up too. All records
  // of this search are created with it.
  const int search = BaseOf(&interaction_)->GetTagManager()->UseNextCloneSearchNumber();
  // No placements means all of them.
  if (placements.empty()) placements = bodies_.GetAllInstanceIndices();
  InfoCollector& collector = BaseOf(&interaction_)->GetInfoCollector();
  std::optional<StageTimer> stage(std::in_place, collector, CloneStages::kCreateSample);
  const CloneSampleFeature sample(interaction_, bodies_, sampleFaces, matchType, symmetryType, debugData_, result);
  if (result != QOR::ResultTypeSuccess) return {};

  // emplace destroys the first timer before it makes the second, so the two stages do not overlap.
  stage.emplace(collector, CloneStages::kFindInEnvironment);
  const std::vector<CloneMatch> matches = FindInEnvironment(sample, std::move(placements), result);
  if (result != QOR::ResultTypeSuccess) return {};
  // The sample always comes first in the list, and the copies follow group by group rather than in
  // the order they were found.
  std::vector<CloneFeatureDataUnit> found = {sample.PopulateCloneFeatureDataUnitForSampleFeature(search)};
  found.reserve(matches.size() + 1);
  for (const CloneCandidateGroup& group : GroupMatches(sample, matches)) {
    const CloneGroupNormalisation normalisation(sample, group, matches);
    for (CloneFeatureDataUnit& clone : normalisation.CreateGroupRecords(search)) found.push_back(std::move(clone));
  }
  return found;
}

std::vector<CloneMatch> CloneFeatureFinder::FindInEnvironment(const CloneSampleFeature& sample,
                                                              std::vector<int> placements,
                                                              QOR::ResultType& result) const {
  CloneFeatureFindingEnvironment environment(interaction_);
  environment.ConfigureEnvironmentUsingBodyTagArray(bodies_, std::move(placements));
  // A start given for debugging replaces the whole list of candidates, so only that one is tested.
  const std::vector<CloneFeatureCandidate> starts =
      debugData_.candidate ? std::vector{*debugData_.candidate}
                           : environment.GetCandidates(sample.GetRootPositions()[0].face.first, result);
  return CloneCandidateSearch(interaction_, sample, environment).Run(starts, result);
}

// The face that most copies touch makes the first group, and so on with those that are left.
std::vector<CloneCandidateGroup> CloneFeatureFinder::GroupMatches(const CloneSampleFeature& sample,
                                                                  const std::vector<CloneMatch>& matches) {
  const int count = int(matches.size());
  std::vector<CloneCandidateGroup> groups;
  if (matches.empty()) return groups;
  // Without normalisation all copies form one group, each with an empty face.
  if (!sample.GetCloneCouldBeNormalised()) {
    groups.emplace_back();
    for (int i = 0; i < count; ++i) groups[0][i] = {};
    return groups;
  }

  BXUtils kernel;
  // Index -1 stands for the sample and 0 upwards for the matches, so touched is shifted by one.
  std::map<PlacedEntity, std::set<int>> users;
  std::vector<std::vector<PlacedEntity>> touched(count + 1);  // the sample's first
  for (int i = -1; i < count; ++i) {
    for (const PlacedEntity& face :
         i < 0 ? GetSampleNeighbourFaces(sample) : GetCloneNeighbourFaces(sample, matches[i])) {
      // Only neighbours with an analytic surface can tie copies together; the others are ignored.
      if (!kernel.EntityIsAnalyticSurface(face.first)) continue;
      users[face].insert(i);
      touched[i + 1].push_back(face);
    }
  }
  using Rank = std::tuple<std::size_t, int, int, int>;  // users, identifier, placement, face
  // The rank reads the present number of users, so it changes whenever users does. Among faces
  // with equally many users the greater identifier wins, then the greater placement, then the
  // greater tag.
  const auto rank = [&](const PlacedEntity& face) {
    return Rank(users.at(face).size(), kernel.EntityGetIdentifier(face.first), face.second, face.first);
  };
  std::set<Rank> order;
  for (const auto& [face, indices] : users) order.insert(rank(face));

  std::set<int> grouped;
  // Suppose the sample and copies 0 and 1 touch face A, and copies 1 and 2 touch face B. A has
  // three users and is chosen first; B is then left with copy 2 alone, which makes the second
  // group. The loop ends when no face has a user left.
  while (!order.empty() && std::get<0>(*order.rbegin()) > 0) {
    const int chosen = std::get<3>(*order.rbegin());
    CloneCandidateGroup group;
    // The map is ordered by tag first, so this goes through the chosen face in all its placements
    // and gathers their users into one group. An index that touches it in several placements keeps
    // the first.
    for (auto entry = users.lower_bound({chosen, 0}); entry != users.end() && entry->first.first == chosen; ++entry) {
      for (const int index : entry->second) group.emplace(index, entry->first);
    }
    // The group is complete before this loop starts, because the loop takes users out of the very
    // sets it was gathered from.
    for (const auto& [index, face] : group) {
      grouped.insert(index);
      for (const PlacedEntity& each : touched[index + 1]) {
        // The old rank has to be erased before the user is removed, and the new one inserted
        // after. In another order the old entry would not be found and would stay in the set with
        // an outdated count.
        order.erase(rank(each));
        users.at(each).erase(index);
        order.insert(rank(each));
      }
    }
    groups.push_back(std::move(group));
  }
  // Copies that touch no analytic face were never a user of any, so each gets a group of its own
  // with an empty face. The sample is not added here.
  for (int i = 0; i < count; ++i) {
    if (!grouped.contains(i)) groups.push_back({{i, {}}});
  }
  return groups;
}

CloneFeatureFinder::Neighbours CloneFeatureFinder::GetSampleNeighbourFaces(const CloneSampleFeature& sample) {
  const std::set<PlacedEntity> faces(sample.GetFaces().begin(), sample.GetFaces().end());
  std::set<PlacedEntity> boundary;
  for (const PlacedEntity& face : faces) {
    // Only boundary faces are asked for their neighbours.
    if (sample.IsBoundaryFace(face)) boundary.insert(face);
  }
  return GetNeighbours(faces, boundary);
}

CloneFeatureFinder::Neighbours CloneFeatureFinder::GetCloneNeighbourFaces(const CloneSampleFeature& sample,
                                                                          const CloneMatch& match) {
  std::set<PlacedEntity> boundary;
  for (const auto& [face, image] : match.faces) {
    // Which faces of a copy are boundary faces is decided by the sample: the image of a boundary
    // face counts as one, without a test of the copy itself.
    if (sample.IsBoundaryFace(face)) boundary.insert(image);
  }
  return GetNeighbours(GetImages(match), boundary);
}

// Behind a blend or chamfer lies the face on which the feature really stands.
CloneFeatureFinder::Neighbours CloneFeatureFinder::GetNeighbours(const std::set<PlacedEntity>& faces,
                                                                 const std::set<PlacedEntity>& boundary) {
  BXUtils kernel;
  Neighbours neighbours;
  for (const auto& [face, placement] : boundary) {
    for (const int other : kernel.FaceGetAdjacentFaceSet(face)) {
      // Adjacent faces belong to the same body, so they share the placement of the face they were
      // reached from.
      if (!faces.contains({other, placement})) neighbours.emplace(other, placement);
    }
  }
  // The faces behind are collected apart, so that the loop does not also visit them and go behind
  // those in turn. The blends and chamfers themselves remain among the neighbours.
  Neighbours behind;
  for (const PlacedEntity& neighbour : neighbours) {
    for (const int under : GetUndersOf(neighbour.first)) {
      const PlacedEntity face(under, neighbour.second);
      if (!faces.contains(face)) behind.insert(face);
    }
  }
  neighbours.merge(behind);
  return neighbours;
}

const std::vector<int>& CloneFeatureFinder::GetUndersOf(int face) {
  const auto [entry, isNew] = unders_.try_emplace(face);
  std::vector<int>& unders = entry->second;
  // A face seen before is answered from the stored list, even if that is empty. A new one is tried
  // as a blend first, and only if that fails as a chamfer.
  if (!isNew || BaseOf(interaction_).Model()->EntityGetBlendUndersWithMutuallyDependent(face, unders)) return unders;
  const EntityIdentifyChamfersOptions options = CloneSampleEntities::GetChamferOptions(interaction_);
  std::vector<int> chamfers;
  BaseOf(interaction_)
      .Model()
      ->EntityIdentifyChamfers({face}, QOR::ChamferIdentifyType{}, options, &chamfers, nullptr, nullptr);
  // Unders are asked for only once the face has been identified as a chamfer, with the same
  // options for both questions.
  if (!chamfers.empty()) BaseOf(interaction_).Model()->EntityGetChamferUnders(face, &unders, options);
  return unders;
}

}  // namespace VOVERAD019
