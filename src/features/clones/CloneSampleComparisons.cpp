/*
 * Decides whether a transform really lays a candidate on the sample, by comparing pairs of faces
 * and edges. CreateFromMaps builds the list of pairs once, faces first, and notes whether the
 * geometry classes agree. The test can then be repeated for different transforms without touching
 * the list. How strictly edges and their ends count depends on the sample's properties and on the
 * border given by the topology.
 */
#include "features/clones/CloneSampleComparisons.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/BodyInstanceManager.h"
#include "features/clones/CloneFeatureFinderUtils.h"
#include "features/clones/CloneSampleProperties.h"
#include "features/clones/FaceEdgeGraphChain.h"
#include "features/clones/FaceElement.h"
#include "features/clones/TopologyAnalyser.h"

namespace VOVERAD019 {

CloneSampleComparisons CloneSampleComparisons::CreateFromMaps(const FaceMap& faces, const EdgeMap& edges,
                                                              const BodyInstanceManager& bodies,
                                                              const CloneSampleProperties& properties,
                                                              bool hasTooFewFaces, const TopologyAnalyser& topology,
                                                              const FaceEdgeGraphChain& graphs) {
  CloneSampleComparisons comparisons(bodies, topology, properties);
  comparisons.AddFaces(faces);
  Entities compared;
  if (properties.IsExact()) {
    // An exact comparison adds the border edges. Otherwise edges are added only when the faces are
    // too few, namely those around the more internal faces; with enough faces this list stays
    // empty.
    compared = topology.GetBoundaryEdges();
  } else if (hasTooFewFaces) {
    for (const auto& [face, image] : faces) {
      FaceElement* const element = graphs.FindFaceElement(face);
      if (!element || !element->IsMoreInternal()) continue;
      for (const int edge : element->GetConnectedEdgeTags()) compared.emplace_back(edge, face.second);
    }
  }
  comparisons.AddEdges(edges, compared);
  return comparisons;
}

void CloneSampleComparisons::AddFaces(const FaceMap& faces) {
  BXUtils kernel;
  for (const auto& [face, image] : faces) {
    // One pair of different classes makes this false for good, whatever transform is tried later.
    hasSameClasses_ &= kernel.EntityGetGeometryClass(face.first) == kernel.EntityGetGeometryClass(image.first);
    comparisons_.push_back({face, image, Kind::Face});
  }
  // Analytic surfaces move to the front, so that they are tested before the others. This has to
  // happen before the edges are added, because it reorders the whole list.
  std::ranges::stable_partition(
      comparisons_, [&](const Comparison& each) { return kernel.EntityIsAnalyticSurface(each.sample.first); });
}

// Rings are compared with their curves. Of the other edges within the sample the faces already say everything but which
// one is meant, where several lie between the same surfaces.
void CloneSampleComparisons::AddEdges(const EdgeMap& edges, const Entities& compared) {
  BXUtils kernel;
  const auto add = [&](const PlacedEntity& edge, Kind kind) {
    const auto image = edges.find(edge);
    // An edge without a counterpart in the map is passed over; it does not count as a mismatch.
    if (image == edges.end()) return;
    if (kind == Kind::Edge) {
      hasSameClasses_ &=
          kernel.EntityGetGeometryClass(edge.first) == kernel.EntityGetGeometryClass(image->second.first);
    }
    comparisons_.push_back({edge, image->second, kind});
  };
  for (const PlacedEntity& edge : topology_.GetInternalEdges()) {
    // An edge without vertices is a ring.
    add(edge, kernel.EdgeCountVertices(edge.first) == 0 ? Kind::Edge : Kind::Place);
  }
  for (const PlacedEntity& edge : compared) add(edge, Kind::Edge);
}

bool CloneSampleComparisons::PerformExactMatchTestComparisonsForXform(const Xform& transform) const {
  // Different classes settle the answer before any geometry is compared, and the first pair that
  // fails ends the test.
  return hasSameClasses_ &&
         std::ranges::all_of(comparisons_, [&](const Comparison& each) { return Matches(each, transform); });
}

std::vector<PlacedEntity> CloneSampleComparisons::GetExactMatchEdges() const {
  std::vector<PlacedEntity> edges;
  for (const Comparison& each : comparisons_) {
    if (each.kind == Kind::Edge) edges.push_back(each.sample);
  }
  return edges;
}

std::string CloneSampleComparisons::DescribeMismatch(const Xform& transform) const {
  BXUtils kernel;
  // The common flag does not tell which pair differs, so the classes are looked up again for each
  // one. The result is empty when all pairs match.
  const auto differ = [&](const Comparison& each) {
    const bool isOtherClass = each.kind != Kind::Place && kernel.EntityGetGeometryClass(each.sample.first) !=
                                                              kernel.EntityGetGeometryClass(each.candidate.first);
    return isOtherClass || !Matches(each, transform);
  };
  const auto mismatch = std::ranges::find_if(comparisons_, differ);
  if (mismatch == comparisons_.end()) return {};
  return CloneFeatureFinderUtils::GetDebugStringForPair(mismatch->sample) +
         " != " + CloneFeatureFinderUtils::GetDebugStringForPair(mismatch->candidate);
}

bool CloneSampleComparisons::Matches(const Comparison& comparison, const Xform& transform) const {
  const int sample = comparison.sample.first, candidate = comparison.candidate.first;
  // The transform is combined with the instances of both entities, as each may lie in a different
  // placed body.
  const Xform between = bodies_.BetweenBodies(comparison.candidate.second, transform, comparison.sample.second);
  if (comparison.kind == Kind::Face) return CloneFeatureFinderUtils::FacesCoincide(sample, candidate, between);
  // For Place the curves are not compared, but the ends and the overlap still are.
  return (comparison.kind == Kind::Place || CloneFeatureFinderUtils::GeometriesCoincide(sample, candidate, between)) &&
         EndsMatch(comparison, between) &&
         CloneFeatureFinderUtils::EdgesOverlap(sample, candidate, between, properties_.MaySlide());
}

// Where an edge meets the border it may be longer or shorter, unless that counts too.
bool CloneSampleComparisons::EndsMatch(const Comparison& comparison, const Xform& between) const {
  BXUtils kernel;
  // In an exact comparison no vertex is excused.
  const auto isOnBorder = [&](int vertex) {
    return !properties_.IsExact() && std::ranges::any_of(kernel.VertexGetOrientedEdges(vertex), [&](int edge) {
      return topology_.GetBoundaryEdgeFaces().contains({edge, comparison.sample.second});
    });
  };
  // Only the ends of the sample's edge are checked. If it runs from 0 to 10 and the candidate from
  // 0 to 12, the end at 10 passes only where a border edge meets it. An edge without vertices
  // passes at once.
  return std::ranges::all_of(kernel.EdgeGetVertices(comparison.sample.first), [&](int vertex) {
    return CloneFeatureFinderUtils::EdgeEndsAt(comparison.candidate.first, kernel.VertexGetPosition(vertex), between) ||
           isOnBorder(vertex);
  });
}

}  // namespace VOVERAD019
