/*
 * Tests places in the bodies against the sample and turns what fits into matches and units of
 * data. TestCandidate first maps faces and edges through the graph matcher, then has each
 * solution's transforms checked exactly. FindInternalSymmetries runs the same test on the sample's
 * own faces, and SetRootPositions takes its result to list the equivalent starting places. A
 * match's transform leads from the copy to the sample, so CreateCloneFeatureDataUnit needs its
 * inverse to describe the copy.
 */
#include <algorithm>

#include "diagnostics/StageTimer.h"
#include "features/clones/CloneFeatureFindingEnvironment.h"
#include "features/clones/CloneSampleComparisons.h"
#include "features/clones/CloneSampleFeature.h"
#include "features/clones/CloneStages.h"
#include "features/clones/FaceEdgeGraph.h"
#include "features/clones/GraphMatcher.h"
#include "features/clones/GraphMatcherBranchingManager.h"
#include "interaction/InteractionBase.h"

// Where a sample occurs, and how it and its copies are described.
namespace VOVERAD019 {

std::vector<CloneMatch> CloneSampleFeature::TestCandidate(FaceEdgeGraph& candidateGraph,
                                                          const CloneFeatureFindingEnvironment& environment,
                                                          const CloneFeatureCandidate& candidate,
                                                          QOR::ResultType& result) const {
  InfoCollector& collector = BaseOf(&interaction_)->GetInfoCollector();
  GraphMatcherBranchingManager manager(csysManager_, bodies_, environment);
  // The manager has to know the starting face and edge before the matcher is given it.
  manager.ConfigureBranchingManagerForCandidate(candidate.face, candidate.edge);
  // The lambda ends the timer's life with the matching, so that the exact comparisons below are
  // not counted in this stage.
  const GraphMatchSolutionGroup solutions = [&] {
    const StageTimer stage(collector, CloneStages::kFastMatch);
    return GraphMatcher(candidateGraph, &manager)
        .FindAllMatches(*graphs_.GetFirstGraph(), candidate.face, candidate.edge, result);
  }();

  const bool isNamed = debugData_.candidate == candidate;
  std::string mismatch;
  std::vector<CloneMatch> matches;
  // A solution only says which face and edge answers which. It may have several transforms, and
  // each one that passes becomes a match of its own with the same maps.
  for (int i = 0; i < solutions.GetNumSolutions(); ++i) {
    const FaceMap& faces = solutions.GetFaceMapAtIndex(i);
    const EdgeMap& edges = solutions.GetEdgeMapAtIndex(i);
    const auto comparisons =
        CloneSampleComparisons::CreateFromMaps(faces, edges, bodies_, properties_, hasTooFewFaces_, topology_, graphs_);
    // Written anew for each solution, so the edges of the last one remain.
    if (debugData_.exactMatchEdges) *debugData_.exactMatchEdges = comparisons.GetExactMatchEdges();
    const std::vector<Xform> transforms = [&] {
      const StageTimer stage(collector, CloneStages::kGenerateTransform);
      return manager.GetCandidateTransforms(faces, edges);
    }();
    for (const Xform& transform : transforms) {
      const StageTimer stage(collector, CloneStages::kExactMatch);
      if (comparisons.PerformExactMatchTestComparisonsForXform(transform)) {
        matches.push_back({faces, edges, transform});
      } else if (isNamed && mismatch.empty()) {
        // Only the first failure of the named candidate is described; later ones leave the text
        // alone.
        mismatch = comparisons.DescribeMismatch(transform);
      }
    }
  }
  // Told even when the matcher found no solution; then no transform was tried, and the general
  // sentence stands in for a mismatch.
  if (isNamed) debugData_.Tell(matches, mismatch.empty() ? "Other faces and edges meet there" : mismatch);
  return matches;
}

// All matches of the sample with itself but the one that leaves it as it is.
std::vector<CloneMatch> CloneSampleFeature::FindInternalSymmetries(QOR::ResultType& result) {
  // One graph serves all candidates, so elements made for one are there for the next.
  FaceEdgeGraph graph;
  CloneFeatureFindingEnvironment environment(interaction_);
  environment.ConfigureEnvironmentUsingFaceArray(bodies_, GetFaces());
  const std::set<PlacedEntity> sample(GetFaces().begin(), GetFaces().end());
  const CloneFeatureCandidate root{graphs_.GetRootFace(), graphs_.GetZeroEdge()};
  std::vector<CloneMatch> symmetries;
  for (const CloneFeatureCandidate& candidate : environment.GetFaceEdgeTuplesOfFaceArray(result)) {
    for (CloneMatch& match : TestCandidate(graph, environment, candidate, result)) {
      const auto staysInside = [&](const auto& pair) { return sample.contains(pair.second); };
      const auto stays = [](const auto& pair) { return pair.first == pair.second; };
      // The environment may lead a match out of the sample. Only one whose faces all land on faces
      // of the sample is a symmetry.
      if (!std::ranges::all_of(match.faces, staysInside)) continue;
      // Both conditions are needed: an identity that sends a face to another one is still kept.
      if (match.transform.IsIdentity() && std::ranges::all_of(match.faces, stays)) continue;
      // Counts only symmetries found from the sample's own root face and zero edge. Those starting
      // elsewhere are returned but not counted.
      if (candidate == root) ++symmetryCount_;
      symmetries.push_back(std::move(match));
    }
    // An error throws away what was found so far, so an empty list means "no symmetry" only when
    // the result is a success.
    if (result != QOR::ResultTypeSuccess) return {};
  }
  return symmetries;
}

// Puts the sample's own root face and zero edge first, then the pair each symmetry sends them to:
// three symmetries give four positions. Every match must contain both in its maps, or at() throws.
void CloneSampleFeature::SetRootPositions(const std::vector<CloneMatch>& symmetries) {
  if (properties_.isSingleEntity) {
    // A single face is found without any edge, so its position has none and symmetries add
    // nothing.
    rootPositions_ = {{GetFaces()[0], {}}};
    return;
  }
  const PlacedEntity &face = graphs_.GetRootFace(), &edge = graphs_.GetZeroEdge();
  rootPositions_ = {{face, edge}};
  for (const CloneMatch& match : symmetries) rootPositions_.push_back({match.faces.at(face), match.edges.at(edge)});
}

// Describes the sample where it lies. CreateCloneFeatureDataUnit starts from this and replaces the
// faces and the placement.
CloneFeatureDataUnit CloneSampleFeature::PopulateCloneFeatureDataUnitForSampleFeature(int search) const {
  CloneFeatureDataUnit unit;
  unit.SetFacePairs(GetFaces());
  unit.signature = {search};
  unit.origin = featureData_.origin;
  unit.zAxis = featureData_.zAxis;
  unit.xAxis = featureData_.xAxis;
  unit.zDirections = featureData_.zAxes;
  unit.xDirections = featureData_.xAxes;
  unit.faceMappings = featureData_.permutations;
  unit.transforms = featureData_.transforms;
  return unit;
}

CloneFeatureDataUnit CloneSampleFeature::CreateCloneFeatureDataUnit(const CloneMatch& match, int search) const {
  std::vector<PlacedEntity> faces;
  // Keeps the order of the sample's faces, so that the same index means the same face in every
  // copy.
  for (const PlacedEntity& face : GetFaces()) faces.push_back(match.faces.at(face));
  CloneFeatureDataUnit unit = PopulateCloneFeatureDataUnitForSampleFeature(search);
  unit.SetFacePairs(std::move(faces));
  // If the transform moves the copy by -10 along x onto the sample, the inverse moves the sample's
  // origin by +10 to the copy.
  const Xform back = match.transform.Inverse();
  unit.origin = back * unit.origin;
  unit.zAxis = back * unit.zAxis;
  unit.xAxis = back * unit.xAxis;
  for (Dir& direction : unit.zDirections) direction = back * direction;
  for (Dir& direction : unit.xDirections) direction = back * direction;
  for (Xform& each : unit.transforms) each = Xform(each, match.transform);
  return unit;
}

// Gives face i the partner that face reversalPermutation[i] had. With the permutation {1, 0} two
// faces swap partners. The new map is filled aside because the old one is still being read.
void CloneSampleFeature::ReverseFoundClone(CloneMatch& match) const {
  FaceMap faces;
  for (std::size_t i = 0; i < GetFaces().size(); ++i) {
    faces[GetFaces()[i]] = match.faces.at(GetFaces()[normalisation_.reversalPermutation[i]]);
  }
  match.faces = std::move(faces);
  match.transform = Xform(normalisation_.reversal, match.transform);
}

}  // namespace VOVERAD019
