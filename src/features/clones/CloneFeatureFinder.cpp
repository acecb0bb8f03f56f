#include "features/clones/CloneFeatureFinder.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "diagnostics/StageTimer.h"
#include "features/ChamferDataUnit.h"
#include "features/EntityIdentifyChamfersOptions.h"
#include "features/clones/CloneStages.h"
#include "host/StaticData.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"
#include "interaction/TagManager.h"

namespace VOVERAD019 {
namespace {

CloneFeatureDataUnit DescribeSample(const CloneSampleFeature& sample, int search) {
  const CloneInternalSymmetryFeatureData& data = sample.GetFeatureData();
  CloneFeatureDataUnit unit;
  unit.SetFacePairs(sample.GetFaces());
  unit.signature = {search};
  unit.origin = data.origin;
  unit.zAxis = data.zAxis;
  unit.xAxis = data.xAxis;
  unit.zDirections = data.zAxes;
  unit.xDirections = data.xAxes;
  unit.faceMappings = data.permutations;
  unit.transforms = data.transforms;
  return unit;
}

// The frames of the sample, taken to where the copy is.
CloneFeatureDataUnit DescribeClone(const CloneSampleFeature& sample, const CloneMatch& match, Xform transform,
                                   bool isReversed, int search) {
  std::vector<PlacedEntity> faces;
  const std::vector<PlacedEntity>& sampleFaces = sample.GetFaces();
  for (std::size_t i = 0; i < sampleFaces.size(); ++i) {
    const std::size_t place = isReversed ? sample.GetNormalisation().reversalPermutation[i] : i;
    faces.push_back(match.faces.at(sampleFaces[place]));
  }
  CloneFeatureDataUnit unit = DescribeSample(sample, search);
  unit.SetFacePairs(std::move(faces));
  const Xform back = transform.Inverse();
  unit.origin = back * unit.origin;
  unit.zAxis = back * unit.zAxis;
  unit.xAxis = back * unit.xAxis;
  for (Dir& direction : unit.zDirections) direction = back * direction;
  for (Dir& direction : unit.xDirections) direction = back * direction;
  for (Xform& each : unit.transforms) each = Xform(each, transform);
  return unit;
}

std::set<PlacedEntity> GetImages(const CloneMatch& match) {
  std::set<PlacedEntity> images;
  for (const auto& [face, image] : match.faces) images.insert(image);
  return images;
}

// Of copies that share a face with each other or with the sample, none is one.
void DropOverlapping(const CloneSampleFeature& sample, std::vector<CloneMatch>& matches) {
  std::map<PlacedEntity, int> uses;
  for (const PlacedEntity& face : sample.GetFaces()) ++uses[face];
  for (const CloneMatch& match : matches) {
    for (const auto& [face, image] : match.faces) ++uses[image];
  }
  std::erase_if(matches, [&](const CloneMatch& match) {
    return std::ranges::any_of(match.faces, [&](const auto& pair) { return uses.at(pair.second) > 1; });
  });
}

}  // namespace

std::vector<CloneFeatureDataUnit> CloneFeatureFinder::FindCloneFeatures(const std::vector<PlacedEntity>& sampleFaces,
                                                                        std::vector<int> placements,
                                                                        QOR::BoundaryMatchType matchType,
                                                                        CloneSampleFeature::SymmetryType symmetryType,
                                                                        QOR::ResultType& result) {
  const int search = BaseOf(&interaction_)->GetTagManager()->UseNextCloneSearchNumber();
  if (placements.empty()) {
    placements.resize(bodies_.GetNumInstances());
    std::iota(placements.begin(), placements.end(), 0);
  }
  InfoCollector& collector = BaseOf(&interaction_)->GetInfoCollector();
  std::optional<StageTimer> stage(std::in_place, collector, CloneStages::kCreateSample);
  const CloneSampleFeature sample(interaction_, bodies_, sampleFaces, matchType, symmetryType, result);
  if (result != QOR::ResultTypeSuccess) return {};

  stage.emplace(collector, CloneStages::kFindInEnvironment);
  std::vector<CloneMatch> matches;
  if (!FindMatches(sample, placements, matches)) {
    result = QOR::ResultTypeAborted;
    return {};
  }
  if (symmetryType == CloneSampleFeature::SymmetryType::AboutAxis) DropOverlapping(sample, matches);

  std::vector<CloneFeatureDataUnit> found = {DescribeSample(sample, search)};
  found.reserve(matches.size() + 1);
  for (const CloneCandidateGroup& group : GroupMatches(sample, matches)) {
    const CloneGroupNormalisation normalisation(sample, group, matches);
    for (const auto& [index, face] : group) {
      if (index < 0) continue;
      const CloneMatch& match = matches[index];
      Xform transform = match.transform;
      const bool isReversed = face.first && normalisation.DecideCandidateReversal(match, face);
      if (isReversed) transform = Xform(sample.GetNormalisation().reversal, transform);
      if (face.first && sample.GetOriginCouldBeNormalised()) normalisation.AdjustCloneTransform(transform, face);
      found.push_back(DescribeClone(sample, match, transform, isReversed, search));
    }
  }
  return found;
}

// Each copy is found once: the places from which it would be found again are left out.
bool CloneFeatureFinder::FindMatches(const CloneSampleFeature& sample, const std::vector<int>& placements,
                                     std::vector<CloneMatch>& matches) const {
  BXUtils kernel;
  std::set<std::pair<PlacedEntity, PlacedEntity>> tested(sample.GetRootPositions().begin(),
                                                         sample.GetRootPositions().end());
  InfoCollector& collector = BaseOf(&interaction_)->GetInfoCollector();
  const std::set<int> searched(placements.begin(), placements.end());
  std::set<std::set<PlacedEntity>> known = {{sample.GetFaces().begin(), sample.GetFaces().end()}};
  for (const int placement : placements) {
    const QORBody body = QORBody::FromTag(bodies_.GetBody(placement));
    for (const int tag : body.GetFaces(BaseOf(&interaction_)->GetInterfaceVersion())) {
      if (QOR::StaticData::IsStoppedAt(QOR::CodePositionCloneMatching)) return false;
      const PlacedEntity face(tag, placement);
      if (!sample.MayStartAt(face)) continue;
      for (const int edgeTag : kernel.FaceGetEdges(tag)) {
        const PlacedEntity edge(edgeTag, placement);
        if (!tested.emplace(face, sample.IsSingleEntityClone() ? PlacedEntity() : edge).second) continue;
        const StageTimer stage(collector, CloneStages::kTestCandidate);
        for (CloneMatch& match : sample.TestCandidate(face, edge)) {
          for (const auto& [rootFace, rootEdge] : sample.GetRootPositions()) {
            tested.emplace(match.faces.at(rootFace), rootEdge.first ? match.edges.at(rootEdge) : PlacedEntity());
          }
          const auto isSearched = [&](const auto& pair) { return searched.contains(pair.second.second); };
          if (!std::ranges::all_of(match.faces, isSearched)) continue;
          if (known.insert(GetImages(match)).second) matches.push_back(std::move(match));
        }
      }
    }
  }
  return true;
}

// The face that most copies touch makes the first group, and so on with those that are left.
std::vector<CloneCandidateGroup> CloneFeatureFinder::GroupMatches(const CloneSampleFeature& sample,
                                                                  const std::vector<CloneMatch>& matches) {
  const int count = int(matches.size());
  std::vector<CloneCandidateGroup> groups;
  if (!sample.GetCloneCouldBeNormalised()) {
    groups.emplace_back();
    for (int i = 0; i < count; ++i) groups[0][i] = {};
    return groups;
  }

  BXUtils kernel;
  std::map<PlacedEntity, std::set<int>> users;
  std::vector<std::vector<PlacedEntity>> touched(count + 1);  // the sample's first
  for (int i = -1; i < count; ++i) {
    for (const PlacedEntity& face :
         i < 0 ? GetSampleNeighbourFaces(sample) : GetCloneNeighbourFaces(sample, matches[i])) {
      if (!kernel.EntityIsAnalyticSurface(face.first)) continue;
      users[face].insert(i);
      touched[i + 1].push_back(face);
    }
  }
  using Rank = std::tuple<std::size_t, int, int, int>;  // users, identifier, placement, face
  const auto rank = [&](const PlacedEntity& face) {
    return Rank(users.at(face).size(), kernel.EntityGetIdentifier(face.first), face.second, face.first);
  };
  std::set<Rank> order;
  for (const auto& [face, indices] : users) order.insert(rank(face));

  std::set<int> grouped;
  while (!order.empty() && std::get<0>(*order.rbegin()) > 0) {
    const int chosen = std::get<3>(*order.rbegin());
    CloneCandidateGroup group;
    for (auto entry = users.lower_bound({chosen, 0}); entry != users.end() && entry->first.first == chosen; ++entry) {
      for (const int index : entry->second) group.emplace(index, entry->first);
    }
    for (const auto& [index, face] : group) {
      grouped.insert(index);
      for (const PlacedEntity& each : touched[index + 1]) {
        order.erase(rank(each));
        users.at(each).erase(index);
        order.insert(rank(each));
      }
    }
    groups.push_back(std::move(group));
  }
  for (int i = 0; i < count; ++i) {
    if (!grouped.contains(i)) groups.push_back({{i, {}}});
  }
  return groups;
}

CloneFeatureFinder::Neighbours CloneFeatureFinder::GetSampleNeighbourFaces(const CloneSampleFeature& sample) {
  const std::set<PlacedEntity> faces(sample.GetFaces().begin(), sample.GetFaces().end());
  std::set<PlacedEntity> boundary;
  for (const PlacedEntity& face : faces) {
    if (sample.IsBoundaryFace(face)) boundary.insert(face);
  }
  return GetNeighbours(faces, boundary);
}

CloneFeatureFinder::Neighbours CloneFeatureFinder::GetCloneNeighbourFaces(const CloneSampleFeature& sample,
                                                                          const CloneMatch& match) {
  std::set<PlacedEntity> boundary;
  for (const auto& [face, image] : match.faces) {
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
      if (!faces.contains({other, placement})) neighbours.emplace(other, placement);
    }
  }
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
  if (!isNew || interaction_.EntityGetBlendUndersWithMutuallyDependent(face, unders)) return unders;
  const EntityIdentifyChamfersOptions options = CloneSampleFeature::GetChamferOptions(interaction_);
  std::vector<int> chamfers;
  interaction_.EntityIdentifyChamfers({face}, QOR::ChamferIdentifyType{}, options, &chamfers, nullptr, nullptr);
  if (!chamfers.empty()) interaction_.EntityGetChamferUnders(face, &unders, &options);
  return unders;
}

}  // namespace VOVERAD019
