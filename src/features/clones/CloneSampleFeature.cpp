/*
 * Sets up a sample from its faces, in the constructor, in three timed stages: decide how to match
 * it, build its graphs, and find where it lies on itself. Each stage uses what the one before left
 * in the members: the topology feeds the properties, both feed the choice of frame and root, and
 * the graphs are built from the root and the ordered regions. The result is handed back by
 * reference, and anything but success means that the later stages were skipped or the last one
 * failed.
 */
#include "features/clones/CloneSampleFeature.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityText.h"
#include "diagnostics/StageTimer.h"
#include "features/clones/CloneSampleCsysChoice.h"
#include "features/clones/CloneStages.h"
#include "geometry/AlignedBox.h"
#include "geometry/GeometryUtils.h"
#include "interaction/InteractionBase.h"

// What a sample is. How it is found is in CloneSampleMatching.cpp.
namespace VOVERAD019 {

CloneSampleFeature::CloneSampleFeature(Interaction& interaction, const BodyInstanceManager& bodies,
                                       const std::vector<PlacedEntity>& faces, QOR::BoundaryMatchType matchType,
                                       CloneInternalSymmetryType symmetryType,
                                       const CloneFeatureFinderDebugData& debugData, QOR::ResultType& result)
    : interaction_(interaction),
      bodies_(bodies),
      symmetryType_(symmetryType),
      debugData_(debugData),
      entities_(interaction, faces),
      csysManager_(bodies) {
  InfoCollector& collector = BaseOf(&interaction_)->GetInfoCollector();
  std::optional<StageTimer> stage(std::in_place, collector, CloneStages::kInitProperties);
  result = InitProperties(matchType);
  if (result != QOR::ResultTypeSuccess) return;
  // Replacing the timer destroys the old one first, so the stages follow each other without
  // overlap.
  stage.emplace(collector, CloneStages::kMakeFeatureGraph);
  MakeFeatureGraph();
  stage.emplace(collector, CloneStages::kIdentifyRotationalSymmetry);
  result = IdentifyRotationalSymmetry();
}

CloneSampleFeature::~CloneSampleFeature() = default;

// A sample that says too little without its border is matched exactly.
QOR::ResultType CloneSampleFeature::InitProperties(QOR::BoundaryMatchType matchType) {
  if (GetFaces().empty()) return QOR::ResultTypeGeometryNotSolvable;
  topology_ = TopologyAnalyser(GetFaces());
  // These are the faces that IsBoundaryFace answers for.
  for (const auto& [edge, face] : topology_.GetBoundaryEdgeFaces()) boundaryFaces_.insert(face);
  QOR::ResultType result = ChooseHowToMatch(matchType);
  // The second attempt replaces the properties and the frame of the first, and its result is the
  // one reported. A sample that was to be exact from the start gets no second attempt.
  if (result != QOR::ResultTypeSuccess && matchType != QOR::BoundaryMatchTypeExact) {
    result = ChooseHowToMatch(QOR::BoundaryMatchTypeExact);
  }
  if (result != QOR::ResultTypeSuccess) return result;
  // An axial sample that is not matched exactly, or a frame that stands on an ellipse alone, is
  // allowed for one region only. This can be tested only now, as the construction method has just
  // been chosen.
  const bool needsOneRegion = (properties_.isAxial && !properties_.IsExact()) ||
                              csysManager_.GetCSysConstructionMethod() == CloneCSysConstructionMethod::EllipseEdgeOnly;
  return needsOneRegion && topology_.GetRegions().size() > 1 ? QOR::ResultTypeNotAllowed : QOR::ResultTypeSuccess;
}

QOR::ResultType CloneSampleFeature::ChooseHowToMatch(QOR::BoundaryMatchType matchType) {
  properties_ = CloneSampleProperties(bodies_, GetFaces(), topology_, matchType);
  // Comes before the choice of a frame, which for a single face takes the first face and its class
  // for granted.
  const QOR::ResultType refusal = CheckSampleEntitiesAreSupported();
  if (refusal != QOR::ResultTypeSuccess) return refusal;
  CloneSampleCsysChoice choice(bodies_, GetFaces(), topology_, properties_, csysManager_);
  if (!choice.CalculateAndSetCoordSystem()) return QOR::ResultTypeNotFound;
  graphs_.SetRootFaceAndZeroEdge(choice.GetRoot().face, choice.GetRoot().edge);
  // A frame given for debugging replaces the chosen root and reference entities, but only once the
  // normal choice has succeeded. Its first two entries must be the face and the edge.
  if (!debugData_.frame.empty()) {
    graphs_.SetRootFaceAndZeroEdge(debugData_.frame[0], debugData_.frame[1]);
    csysManager_.SetSampleReferenceEntities(debugData_.frame);
  }
  return QOR::ResultTypeSuccess;
}

QOR::ResultType CloneSampleFeature::CheckSampleEntitiesAreSupported() const {
  BXUtils kernel;
  if (properties_.isSingleEntity) {
    const int face = GetFaces()[0].first;
    switch (kernel.EntityGetGeometryClass(face)) {
      case EntityClass::Cylinder:
      case EntityClass::Cone:
      case EntityClass::Torus:
        return QOR::ResultTypeSuccess;
      case EntityClass::Sphere:
        // A whole sphere has no edges and is refused like the unsupported classes.
        if (!kernel.FaceGetEdges(face).empty()) return QOR::ResultTypeSuccess;
        [[fallthrough]];
      default:
        return QOR::ResultTypeGeometryNotSolvable;
    }
  }
  const auto hasManyLoops = [&](const PlacedEntity& face) {
    // Five loops still pass, six do not.
    return kernel.FaceGetLoops(face.first).size() > kMostLoops;
  };
  if (std::ranges::any_of(GetFaces(), hasManyLoops)) return QOR::ResultTypeGeometryNotSolvable;
  const auto isOneFace = [](const TopologyAnalyser::Entities& region) { return region.size() == 1; };
  const std::vector<TopologyAnalyser::Entities>& regions = topology_.GetRegions();
  // When the border does not count, a region of one face has no inner edge to compare, so it is
  // refused beside other regions.
  const bool isRefused = regions.size() > 1 && !properties_.IsExact() && std::ranges::any_of(regions, isOneFace);
  return isRefused ? QOR::ResultTypeNotAllowed : QOR::ResultTypeSuccess;
}

// A floor with its walls says little: planes across two directions, of which only one has several.
bool CloneSampleFeature::SampleFacesSatisfyTooFewFacesCriteria() const {
  // A slot with a floor and two parallel walls meets the test: one direction has one plane, the
  // other two. A second floor at another height gives both directions two planes, and it no longer
  // does. Four walls around a floor fail too, as they bring in a third direction.
  if (GetFaces().size() < 3) return false;
  std::vector<GeometryDefinition> planes;
  std::vector<std::pair<Dir, int>> directions;  // each with the number of its planes
  for (const PlacedEntity& face : GetFaces()) {
    GeometryDefinition plane;
    if (bodies_.EntityGetGlobalGeometryDefinition(face, plane) != EntityClass::Plane) return false;
    const auto isSame = [&](const GeometryDefinition& other) {
      return ArePlanesCoincident(plane.position, plane.axis, other.position, other.axis);
    };
    // Faces in the same plane count once, so a floor cut into pieces does not look like several
    // floors.
    if (std::ranges::any_of(planes, isSame)) continue;
    planes.push_back(plane);
    const auto known = std::ranges::find_if(
        directions, [&](const auto& direction) { return AreDirsParallel(direction.first, plane.axis); });
    if (known != directions.end()) {
      ++known->second;
    } else if (directions.empty() ||
               (directions.size() == 1 && AreDirsPerpendicular(directions[0].first, plane.axis))) {
      directions.emplace_back(plane.axis, 1);
    } else {
      return false;
    }
  }
  return std::ranges::count_if(directions, [](const auto& direction) { return direction.second > 1; }) < 2;
}

void CloneSampleFeature::MakeFeatureGraph() {
  // The flag and the order of the regions must be settled first, as the graphs are built from
  // both.
  hasTooFewFaces_ = SampleFacesSatisfyTooFewFacesCriteria();
  ArrangeRegions();
  graphs_.Build(topology_.GetRegions(), properties_.matchType, hasTooFewFaces_);
}

// Those on which the frame stands, and then the outermost first: where a row or a grid lies beside itself, most of it
// fits.
void CloneSampleFeature::ArrangeRegions() {
  std::vector<std::pair<Vec, PlacedEntity>> places;
  Vec middle;
  for (const TopologyAnalyser::Entities& region : topology_.GetRegions()) {
    AlignedBox box;
    // The first face stands for its whole region. Its box is in the space of the body, so the
    // centre is moved to where the instance is placed.
    GetEntityBox(region.begin()->first, box);
    places.emplace_back(bodies_.GetInstanceTransform(*region.begin()) * GetBoxCentre(box), *region.begin());
    middle += places.back().first;
  }
  // Needs at least one region, which the earlier refusal of an empty sample provides for.
  middle = middle * (1.0 / static_cast<double>(places.size()));
  std::ranges::stable_sort(places, {}, [&](const auto& each) { return (each.first - middle).SquaredLength(); });
  // Each move puts a region before those moved earlier, so ascending distances end up descending:
  // 1, 5, 9 becomes 9, 5, 1. For the same reason the region of the root is moved last and comes
  // first of all.
  for (const auto& [place, face] : places) topology_.MoveRegionToFront(face);
  for (const PlacedEntity& entity : csysManager_.GetSampleReferenceEntities()) topology_.MoveRegionToFront(entity);
  topology_.MoveRegionToFront(graphs_.GetRootFace());
}

QOR::ResultType CloneSampleFeature::IdentifyRotationalSymmetry() {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  std::vector<CloneMatch> symmetries;
  // A single face is not searched, so the steps below get an empty list for it.
  if (!properties_.isSingleEntity) symmetries = FindInternalSymmetries(result);
  // A search that did not succeed ends here, before root positions or frame data are made from a
  // partial list.
  if (result != QOR::ResultTypeSuccess) return result;
  SetRootPositions(symmetries);
  CloneInternalSymmetryManager manager(*this, featureData_, normalisation_);
  return manager.PopulateFeatureData(symmetries) ? QOR::ResultTypeSuccess : QOR::ResultTypeNotFound;
}

}  // namespace VOVERAD019
