/*
 * Works out how a candidate lies in relation to the sample, and uses this to find and sift the
 * faces and edges where the match can go on. GetCandidateTransforms builds the transforms from a
 * frame on reference entities and keeps them in transforms_ until the references change.
 * GetNextRegionCandidates and IsPlaceKnown bring them up to date, while RemoveMisplacedStarts
 * reads them as they stand, so one of the others has to run first for the same match. Without
 * transforms, distances between edges serve instead.
 */
#include "features/clones/GraphMatcherBranchingManager.h"

#include <algorithm>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/clones/CloneFeatureFinderUtils.h"
#include "features/clones/CloneFeatureFindingEnvironment.h"
#include "features/clones/CloneSampleFeatureCsysManager.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

using Method = CloneCSysConstructionMethod;

constexpr double kLeastExtent = 100 * LinearTolerance;
constexpr double kBesideLine = 10 * kSamePlace;
constexpr double kDistanceShare = 0.25;  // by which the middles of edges that may be cut can be off

}  // namespace

void GraphMatcherBranchingManager::ConfigureBranchingManagerForCandidate(const PlacedEntity& rootFace,
                                                                         const PlacedEntity& zeroEdge) {
  // Both lists have to be cleared together. GetCandidateTransforms returns transforms_ as it is
  // when the new references are empty like the old ones, and would then hand out those of the
  // candidate before.
  root_ = {rootFace, zeroEdge};
  references_.clear();
  transforms_.clear();
}

bool GraphMatcherBranchingManager::DependsOnMatch() const {
  // Relies on the order of the enumerators: from TwoCircles on, the frame stands on entities
  // mapped through the match, before it on the root face and zero edge. A new method has to go on
  // the right side.
  return csysManager_.GetCSysConstructionMethod() >= Method::TwoCircles;
}

const std::vector<Xform>& GraphMatcherBranchingManager::GetCandidateTransforms(const FaceMap& faces,
                                                                               const EdgeMap& edges) {
  std::vector<PlacedEntity> references = {root_.face, root_.edge};
  if (DependsOnMatch())
    references = csysManager_.MapReferenceEntities(faces, edges).value_or(std::vector<PlacedEntity>());
  // Also ends here while the references can't be mapped and none were known before. A frame that
  // could not be made is remembered too: transforms_ stays empty and is not tried again until the
  // references change.
  if (references == references_) return transforms_;

  references_ = std::move(references);
  transforms_.clear();
  if (references_.empty()) return transforms_;
  const auto frame = csysManager_.GenerateCandidateCoordinateSystem(references_);
  if (frame) transforms_ = csysManager_.GetCandidateTransformUsingCandidateCsys(*frame);
  return transforms_;
}

std::vector<CloneFeatureCandidate> GraphMatcherBranchingManager::GetNextRegionCandidates(
    const CloneFeatureCandidate& start, const FaceMap& faces, const EdgeMap& edges) {
  const std::vector<Xform>& transforms = GetCandidateTransforms(faces, edges);
  if (transforms.empty()) return GetCandidatesByDistance(start, edges);
  AlignedBox box;
  if (!environment_.GetEntityGlobalBox(start.edge, box)) return {};
  // The box of a straight edge along an axis has no thickness, so it is widened before the search.
  // It lies at the sample, and the transforms lead from candidate to sample, so their inverse
  // brings it to the candidate.
  EnsureBoxMinimumSize(box, kLeastExtent);
  TransformBox(box, transforms.front().Inverse());
  return environment_.GetFaceEdgeTuplesInBox(box);
}

// From the edge on which the frame stands too, as far as in the sample.
std::vector<CloneFeatureCandidate> GraphMatcherBranchingManager::GetCandidatesByDistance(
    const CloneFeatureCandidate& start, const EdgeMap& edges) const {
  if (csysManager_.GetCSysConstructionMethod() < Method::MultiRegionOrientableSurface) return {};
  const PlacedEntity& reference = csysManager_.GetSampleReferenceEntities()[1];
  const auto image = edges.find(reference);
  if (image == edges.end()) return {};

  Vec from, to, candidateFrom;
  bool isFromExact = false, isToExact = false, isCentre = false;
  EntityClass fromClass, toClass, edgeClass;
  if (!CloneFeatureFinderUtils::GetEdgeReferencePoint(bodies_, reference, from, isFromExact, fromClass) ||
      !CloneFeatureFinderUtils::GetEdgeReferencePoint(bodies_, start.edge, to, isToExact, toClass) ||
      !CloneFeatureFinderUtils::GetEdgeReferencePoint(bodies_, image->second, candidateFrom, isCentre, edgeClass)) {
    return {};
  }
  const double distance = (to - from).Length();
  // Exact points leave only the tolerance. Otherwise a quarter of the distance is allowed: at 0.04
  // the slack is 0.01, so the search reaches to 0.05 and keeps starts from 0.03 to 0.05 away.
  const double slack = isFromExact && isToExact ? LinearTolerance : kDistanceShare * distance;

  BXUtils kernel;
  const EntityClass faceClass = kernel.EntityGetGeometryClass(start.face.first);
  std::vector<CloneFeatureCandidate> starts;
  for (const CloneFeatureCandidate& each : environment_.GetFaceEdgeTuplesAround(candidateFrom, distance + slack)) {
    Vec place;
    if (kernel.EntityGetGeometryClass(each.face.first) == faceClass &&
        CloneFeatureFinderUtils::GetEdgeReferencePoint(bodies_, each.edge, place, isCentre, edgeClass) &&
        edgeClass == toClass && std::abs((place - candidateFrom).Length() - distance) <= slack) {
      starts.push_back(each);
    }
  }
  return starts;
}

// Some frames only say about which axis a feature is round.
bool GraphMatcherBranchingManager::IsPlaceKnown(const FaceMap& faces, const EdgeMap& edges) {
  const bool isPlaced = !GetCandidateTransforms(faces, edges).empty();
  const Method method = csysManager_.GetCSysConstructionMethod();
  return DependsOnMatch() ? isPlaced : method == Method::EdgeAndVertex || method == Method::EllipseEdgeOnly;
}

void GraphMatcherBranchingManager::RemoveMisplacedStarts(const CloneFeatureCandidate& wanted, bool mayBeCut,
                                                         std::vector<CloneFeatureCandidate>& starts) const {
  RemoveStartsBesideLine(wanted.edge, starts);
  // One transform that puts the start right is enough to keep it. With no transforms at all, every
  // start goes.
  std::erase_if(starts, [&](const CloneFeatureCandidate& start) {
    return std::ranges::none_of(transforms_,
                                [&](const Xform& transform) { return LiesRight(wanted, mayBeCut, start, transform); });
  });
}

// Of thousands along one loop, few lie on the line of a straight edge. Their middles tell.
void GraphMatcherBranchingManager::RemoveStartsBesideLine(const PlacedEntity& wanted,
                                                          std::vector<CloneFeatureCandidate>& starts) const {
  constexpr std::size_t kMany = 20;
  BXUtils kernel;
  if (starts.size() < kMany || !kernel.EntityIsLinear(wanted.first)) return;
  GeometryDefinition line;
  kernel.EntityGetGeometryDefinition(wanted.first, line);
  std::map<int, std::vector<Xform>> moves;  // by the body of the start
  std::erase_if(starts, [&](const CloneFeatureCandidate& start) {
    // The moves are worked out once for each body: isNew is true just for the first start on it,
    // and later ones find the list filled.
    const auto [move, isNew] = moves.try_emplace(start.edge.second);
    for (std::size_t i = 0; isNew && i < transforms_.size(); ++i) {
      move->second.push_back(bodies_.BetweenBodies(start.edge.second, transforms_[i], wanted.second));
    }
    const std::optional<Vec> middle = environment_.GetMiddleOfEdge(start.edge.first);
    // A start without a known middle goes too. A piece cut from a straight edge stays, as its
    // middle is still on the same line.
    return !middle || std::ranges::none_of(move->second, [&](const Xform& each) {
      return DistancePointToLine(each * *middle, line.position, line.axis) < kBesideLine;
    });
  });
}

// Moving or turning a feature keeps its distances, so no transform is needed. If two centres of
// the sample are 0.03 apart, the start has to be 0.03 from the chosen candidate edge, within
// kSamePlace, and so for each pair. Pairs and starts without a centre decide nothing, so such
// starts stay.
void GraphMatcherBranchingManager::RemoveStartsAtOtherDistances(const PlacedEntity& wanted,
                                                                const std::vector<EdgePair>& chosen,
                                                                std::vector<CloneFeatureCandidate>& starts) const {
  const std::optional<Vec> centre = GetCentre(wanted);
  if (!centre) return;
  std::vector<std::pair<Vec, double>> distances;  // to be kept from each place
  for (const auto& [edge, candidate] : chosen) {
    const std::optional<Vec> from = GetCentre(edge), place = GetCentre(candidate);
    if (from && place) distances.emplace_back(*place, (*centre - *from).Length());
  }
  std::erase_if(starts, [&](const CloneFeatureCandidate& start) {
    const std::optional<Vec> place = GetCentre(start.edge);
    return place && std::ranges::any_of(distances, [&](const auto& each) {
             return std::abs((*place - each.first).Length() - each.second) > kSamePlace;
           });
  });
}

std::optional<Vec> GraphMatcherBranchingManager::GetCentre(const PlacedEntity& edge) const {
  Vec centre;
  bool isCentre = false;
  EntityClass entityClass = EntityClass::None;
  CloneFeatureFinderUtils::GetEdgeReferencePoint(bodies_, edge, centre, isCentre, entityClass);
  return isCentre ? std::optional(centre) : std::nullopt;
}

bool GraphMatcherBranchingManager::LiesRight(const CloneFeatureCandidate& wanted, bool mayBeCut,
                                             const CloneFeatureCandidate& start, const Xform& transform) const {
  using Utils = CloneFeatureFinderUtils;
  const int face = wanted.face.first, edge = wanted.edge.first;
  const Xform move = bodies_.BetweenBodies(start.edge.second, transform, wanted.edge.second);
  const auto isEnd = [&](const Vec& place) { return Utils::EdgeEndsAt(start.edge.first, place, move); };
  // Unless the edge may be cut, each of its ends has to be an end of the start after the move; an
  // edge without vertices passes this by itself. An edge borders on more than one face, so the
  // side and the surface are tested besides.
  return Utils::EdgesOverlap(edge, start.edge.first, move, csysManager_.MaySlide()) &&
         (mayBeCut || std::ranges::all_of(BXUtils().EdgeGetVertexPositions(edge), isEnd)) &&
         Utils::LieOnSameSide(face, edge, start.face.first, start.edge.first, move) &&
         Utils::FacesCoincide(face, start.face.first, move);
}

}  // namespace VOVERAD019
