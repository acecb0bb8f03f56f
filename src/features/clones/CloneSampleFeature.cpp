#include "features/clones/CloneSampleFeature.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/ChamferDataUnit.h"
#include "features/EntityIdentifyChamfersOptions.h"
#include "geometry/GeometryUtils.h"
#include "interaction/Interaction.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

bool LiesInAndOut(const std::vector<int>& unders, const std::set<int>& faces) {
  const auto isIn = [&](int under) { return faces.contains(under); };
  return std::ranges::any_of(unders, isIn) && !std::ranges::all_of(unders, isIn);
}

}  // namespace

CloneSampleFeature::CloneSampleFeature(Interaction& interaction, const BodyInstanceManager& bodies,
                                       const std::vector<PlacedEntity>& faces, QOR::BoundaryMatchType matchType,
                                       SymmetryType symmetryType, QOR::ResultType& result)
    : interaction_(interaction), bodies_(bodies), symmetryType_(symmetryType) {
  BXUtils kernel;
  const auto isFace = [&](const PlacedEntity& face) { return kernel.EntityIsFace(face.first); };
  result = QOR::ResultTypeNotFound;
  if (faces.empty() || !std::ranges::all_of(faces, isFace)) return;
  faces_ = FilterFaces(faces);
  result = QOR::ResultTypeGeometryNotSolvable;
  if (faces_.empty()) return;
  AnalyseFaces();

  const bool isExact = matchType == QOR::BoundaryMatchTypeExact;
  result = Prepare(isExact);
  if (result != QOR::ResultTypeSuccess && !isExact) result = Prepare(true);
  const bool needsOneRegion = (isAxial_ && !isExact_) || method_ == Method::EllipseEdge;
  if (result == QOR::ResultTypeSuccess && regions_.size() > 1 && needsOneRegion) result = QOR::ResultTypeNotAllowed;
  if (result != QOR::ResultTypeSuccess) return;

  if (isSingleFace_) {
    rootPositions_ = {{rootFace_, {}}};
    DescribeSingleFace();
    return;
  }
  const std::vector<CloneMatch> symmetries = FindInternalSymmetries();
  rootPositions_ = {{rootFace_, rootEdge_}};
  for (const CloneMatch& match : symmetries) {
    rootPositions_.push_back({match.faces.at(rootFace_), match.edges.at(rootEdge_)});
  }
  DescribeFaces(symmetries);
}

EntityIdentifyChamfersOptions CloneSampleFeature::GetChamferOptions(const Interaction& interaction) {
  EntityIdentifyChamfersOptions options = interaction.GetDefaultEntityIdentifyChamfersOptions();
  options.findGeometricEdgeChamfers = options.findGeometricChamfers = false;
  options.identifyLabelledChamfers = options.chainChamfers = true;
  return options;
}

// Blends and chamfers between the feature and its surroundings are no part of it.
std::vector<PlacedEntity> CloneSampleFeature::FilterFaces(const std::vector<PlacedEntity>& faces) const {
  std::map<int, std::vector<int>> groups;
  for (const auto& [face, placement] : faces) {
    std::vector<int>& group = groups[placement];
    if (std::ranges::find(group, face) == group.end()) group.push_back(face);
  }
  const EntityIdentifyChamfersOptions options = GetChamferOptions(interaction_);

  std::vector<PlacedEntity> kept;
  for (const auto& [placement, group] : groups) {
    const std::set<int> members(group.begin(), group.end());
    std::set<int> dropped;
    if (group.size() > 1) {
      std::vector<int> chamfers;
      interaction_.EntityIdentifyChamfers(group, QOR::ChamferIdentifyType{}, options, &chamfers, nullptr, nullptr);
      for (const int face : group) {
        std::vector<int> unders;
        if (interaction_.EntityGetBlendUndersWithMutuallyDependent(face, unders) && LiesInAndOut(unders, members)) {
          dropped.insert(face);
        }
      }
      for (const int chamfer : chamfers) {
        std::vector<int> unders;
        if (interaction_.EntityGetChamferUnders(chamfer, &unders, &options) && LiesInAndOut(unders, members)) {
          dropped.insert(chamfer);
        }
      }
    }
    if (dropped.size() == group.size()) return {};
    for (const int face : group) {
      if (!dropped.contains(face)) kept.emplace_back(face, placement);
    }
  }
  return kept;
}

void CloneSampleFeature::AnalyseFaces() {
  for (const PlacedEntity& face : faces_) details_[face];
  for (const PlacedEntity& face : faces_) AnalyseFace(face);
  BXUtils kernel;
  for (const auto& [edge, face] : borderEdges_) {
    for (const int vertex : kernel.EdgeGetVertices(edge.first)) borderVertices_.emplace(vertex, edge.second);
  }
  if (SampleFacesSatisfyTooFewFacesCriteria()) {
    for (auto& [face, details] : details_) details.isCompared = HasSeveralSplitBoundaryLoops(face);
  }
  FindRegions();
  if (regions_.size() > 1) {
    index_ = std::make_unique<PlacedEntityIndex>(bodies_, BaseOf(&interaction_)->GetInterfaceVersion());
  }
}

void CloneSampleFeature::AnalyseFace(const PlacedEntity& face) {
  BXUtils kernel;
  FaceDetails& details = details_[face];
  details.entityClass = kernel.EntityGetGeometryClass(face.first);
  details.loops = kernel.FaceGetLoops(face.first).size();
  const std::vector<int> edges = kernel.FaceGetEdges(face.first);
  details.edges = edges.size();
  for (const int tag : edges) {
    const PlacedEntity edge(tag, face.second);
    const int other = kernel.EdgeGetFaceOtherThan(face.first, tag);
    if (!other || other == face.first) continue;
    if (details_.contains({other, face.second})) {
      details.inner[edge] = other;
      innerEdges_.insert(edge);
    } else {
      details.isInside = false;
      details.borderEdges.push_back(edge);
      borderEdges_[edge] = face;
    }
  }
}

// A floor with its walls says little: planes across two directions, of which only one has several.
bool CloneSampleFeature::SampleFacesSatisfyTooFewFacesCriteria() const {
  if (faces_.size() < 3) return false;
  std::vector<GeometryDefinition> planes;
  std::vector<std::pair<Dir, int>> directions;  // each with the number of its planes
  for (const PlacedEntity& face : faces_) {
    GeometryDefinition plane;
    if (bodies_.EntityGetGlobalGeometryDefinition(face, plane) != EntityClass::Plane) return false;
    const auto isSame = [&](const GeometryDefinition& other) {
      return ArePlanesCoincident(plane.position, plane.axis, other.position, other.axis);
    };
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

// Whether the sample goes on beyond it at several places, with its border between them.
bool CloneSampleFeature::HasSeveralSplitBoundaryLoops(const PlacedEntity& face) const {
  BXUtils kernel;
  const std::map<PlacedEntity, int>& inner = details_.at(face).inner;
  int branches = 0;
  for (const int loop : kernel.FaceGetLoops(face.first)) {
    const std::vector<int> edges = kernel.LoopGetEdges(loop);
    for (std::size_t i = 0; i < edges.size(); ++i) {
      const int next = edges[(i + 1) % edges.size()];
      branches += inner.contains({edges[i], face.second}) && !inner.contains({next, face.second});
    }
  }
  return branches > 1;
}

void CloneSampleFeature::FindRegions() {
  std::set<PlacedEntity> seen;
  for (const PlacedEntity& start : faces_) {
    if (!seen.insert(start).second) continue;
    std::vector<PlacedEntity> region = {start};
    for (std::size_t i = 0; i < region.size(); ++i) {
      const int placement = region[i].second;
      for (const auto& [edge, other] : details_.at(region[i]).inner) {
        if (seen.emplace(other, placement).second) region.emplace_back(other, placement);
      }
    }
    regions_.push_back(std::move(region));
  }
}

// False when some region has no place of its own.
bool CloneSampleFeature::FindRegionMarks() {
  BXUtils kernel;
  regionMarks_.clear();
  const auto isFree = [&](const PlacedEntity& edge, const EntityMark& mark) {
    if (isExact_ || mark.kind != EntityMark::Kind::End) return true;
    return std::ranges::none_of(kernel.EdgeGetVertices(edge.first), [&](int vertex) {
      return borderVertices_.contains({vertex, edge.second});
    });
  };
  const auto findMark = [&](const std::vector<PlacedEntity>& region) {
    for (const PlacedEntity& face : region) {
      const FaceDetails& details = details_.at(face);
      std::vector<PlacedEntity> entities;
      for (const auto& [edge, other] : details.inner) entities.push_back(edge);
      if (isExact_) entities.insert(entities.end(), details.borderEdges.begin(), details.borderEdges.end());
      entities.push_back(face);
      for (const PlacedEntity& entity : entities) {
        for (const EntityMark& mark : PlacedEntityIndex::GetMarks(bodies_, entity)) {
          if (!isFree(entity, mark)) continue;
          regionMarks_.emplace_back(face, mark);
          return true;
        }
      }
    }
    return false;
  };
  if (!std::ranges::all_of(regions_, findMark)) return false;

  // The outermost first: where a row or a grid lies beside itself, most of it fits.
  Vec middle;
  for (const auto& [face, mark] : regionMarks_) middle += mark.place / static_cast<double>(regionMarks_.size());
  std::ranges::stable_sort(regionMarks_, std::ranges::greater(),
                           [&](const auto& region) { return (region.second.place - middle).SquaredLength(); });
  return true;
}

QOR::ResultType CloneSampleFeature::Prepare(bool isExact) {
  isExact_ = isExact;
  isSingleFace_ = faces_.size() == 1 && !isExact;
  isAxial_ = IsAxial();
  isSwept_ = FindSweepDirection();
  method_ = Method::None;
  if (const QOR::ResultType refusal = CheckSampleEntitiesAreSupported()) return refusal;
  if (!CalculateAndSetCoordSystem()) return QOR::ResultTypeNotFound;
  return regions_.size() == 1 || FindRegionMarks() ? QOR::ResultTypeSuccess : QOR::ResultTypeNotFound;
}

QOR::ResultType CloneSampleFeature::CheckSampleEntitiesAreSupported() const {
  if (isSingleFace_) {
    const FaceDetails& face = details_.at(faces_[0]);
    const bool isRound = face.entityClass == EntityClass::Cylinder || face.entityClass == EntityClass::Cone ||
                         face.entityClass == EntityClass::Torus;
    const bool isOpenSphere = face.entityClass == EntityClass::Sphere && face.edges > 0;
    return isRound || isOpenSphere ? QOR::ResultTypeSuccess : QOR::ResultTypeGeometryNotSolvable;
  }
  for (const auto& [face, details] : details_) {
    if (details.loops > kMostLoops) return QOR::ResultTypeGeometryNotSolvable;
  }
  const auto isAlone = [](const auto& entry) { return entry.second.inner.empty(); };
  if (regions_.size() > 1 && !isExact_ && std::ranges::any_of(details_, isAlone)) return QOR::ResultTypeNotAllowed;
  return QOR::ResultTypeSuccess;
}

std::set<PlacedEntity> CloneSampleFeature::GetEdgesToMatch() const {
  std::set<PlacedEntity> edges = innerEdges_;
  if (isExact_) {
    for (const auto& [edge, face] : borderEdges_) edges.insert(edge);
  }
  return edges;
}

// All edges and faces are round about one line.
bool CloneSampleFeature::IsAxial() const {
  if (isSingleFace_) return true;
  const std::set<PlacedEntity> edges = GetEdgesToMatch();
  if (edges.empty()) return false;
  GeometryDefinition first;
  bodies_.EntityGetGlobalGeometryDefinition(*edges.begin(), first);
  const auto isOnAxis = [&](const GeometryDefinition& data) {
    return AreDirsParallel(data.axis, first.axis) && IsPointOnLine(data.position, first.position, first.axis);
  };
  for (const PlacedEntity& edge : edges) {
    GeometryDefinition data;
    if (bodies_.EntityGetGlobalGeometryDefinition(edge, data) != EntityClass::Circle || !isOnAxis(data)) return false;
  }
  return std::ranges::all_of(faces_, [&](const PlacedEntity& face) {
    GeometryDefinition data;
    switch (bodies_.EntityGetGlobalGeometryDefinition(face, data)) {
      case EntityClass::Plane:
        return AreDirsParallel(data.axis, first.axis);
      case EntityClass::Cylinder:
      case EntityClass::Cone:
      case EntityClass::Torus:
      case EntityClass::SpunSurface:
        return isOnAxis(data);
      case EntityClass::Sphere:
        return IsPointOnLine(data.position, first.position, first.axis);
      default:
        return false;
    }
  });
}

bool CloneSampleFeature::FindSweepDirection() {
  std::vector<std::pair<EntityClass, Dir>> surfaces;
  bool hasDirection = false;
  for (const PlacedEntity& face : faces_) {
    GeometryDefinition data;
    const EntityClass entityClass = bodies_.EntityGetGlobalGeometryDefinition(face, data);
    const bool isPlane = entityClass == EntityClass::Plane;
    if (!isPlane && entityClass != EntityClass::Cylinder && entityClass != EntityClass::SweptSurface) return false;
    if (!hasDirection && !isPlane) {
      sweepDirection_ = data.axis;
      hasDirection = true;
    } else if (!hasDirection && !surfaces.empty() && !AreDirsParallel(surfaces[0].second, data.axis)) {
      sweepDirection_ = GetNormalDir(surfaces[0].second, data.axis);
      hasDirection = true;
    }
    surfaces.emplace_back(entityClass, data.axis);
  }
  if (faces_.size() == 1 && surfaces[0].first != EntityClass::Cylinder) return false;
  return hasDirection && std::ranges::all_of(surfaces, [&](const auto& surface) {
           return surface.first == EntityClass::Plane ? AreDirsPerpendicular(surface.second, sweepDirection_)
                                                      : AreDirsParallel(surface.second, sweepDirection_);
         });
}

}  // namespace VOVERAD019
