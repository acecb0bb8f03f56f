#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/CloneSampleFeature.h"
#include "geometry/GeometryUtils.h"
#include "geometry/TolerancePredicates.h"
#include "geometry/Tolerances.h"

// Whether other faces are a copy of the sample. The surfaces have to agree exactly; ends and middles of edges only say
// which edge is meant.
namespace VOVERAD019 {
namespace {

constexpr double kSamePlace = 1e-6;

bool IsSimpleCurve(EntityClass entityClass) {
  return entityClass == EntityClass::Line || entityClass == EntityClass::Circle || entityClass == EntityClass::Ellipse;
}

}  // namespace

bool CloneSampleFeature::MayStartAt(const PlacedEntity& face) const {
  BXUtils kernel;
  const FaceDetails& root = details_.at(rootFace_);
  return kernel.EntityGetGeometryClass(face.first) == root.entityClass &&
         kernel.FaceGetLoops(face.first).size() == root.loops;
}

std::vector<CloneMatch> CloneSampleFeature::TestCandidate(const PlacedEntity& face, const PlacedEntity& edge) const {
  std::vector<CloneMatch> matches;
  BXUtils kernel;
  if (!isSingleFace_ && kernel.EntityGetGeometryClass(edge.first) != kernel.EntityGetGeometryClass(rootEdge_.first) &&
      (IsSimpleCurve(kernel.EntityGetGeometryClass(edge.first)) ||
       (method_ != Method::EdgeAndVertex && method_ != Method::ConeAndCentre))) {
    return matches;
  }
  for (const CloneFrame& frame : GetFrames(face, edge)) {
    CloneMatch match;
    match.transform = Xform(frame_.ToModel(), frame.ToModel().Inverse());
    if (!MatchFaces(face, match)) continue;
    const auto root = match.edges.find(rootEdge_);
    if (root != match.edges.end() && root->second != edge) continue;
    if (!isSingleFace_) match.edges[rootEdge_] = edge;
    matches.push_back(std::move(match));
  }
  return matches;
}

bool CloneSampleFeature::MatchFaces(const PlacedEntity& face, CloneMatch& match) const {
  std::set<PlacedEntity> taken;
  if (!MatchRegion(rootFace_, face, match, taken)) return false;
  if (regions_.size() > 1 && !MatchFurtherRegions(match, taken)) return false;
  return std::ranges::all_of(faces_, [&](const PlacedEntity& each) {
    return !(isExact_ || details_.at(each).isCompared) || BorderFits(each, match);
  });
}

// Goes from face to face over the edges within the sample, on both sides alike.
bool CloneSampleFeature::MatchRegion(const PlacedEntity& face, const PlacedEntity& candidate, CloneMatch& match,
                                     std::set<PlacedEntity>& taken) const {
  if (taken.contains(candidate) || !FaceFits(face, candidate, match.transform)) return false;
  match.faces[face] = candidate;
  taken.insert(candidate);
  std::vector<PlacedEntity> open = {face};
  std::set<PlacedEntity> seen = {face};
  for (std::size_t i = 0; i < open.size(); ++i) {
    const PlacedEntity from = open[i];
    if (!MatchEdges(from, match, taken)) return false;
    for (const auto& [edge, other] : details_.at(from).inner) {
      if (seen.emplace(other, from.second).second) open.emplace_back(other, from.second);
    }
  }
  return true;
}

// The others are where the move of the first one takes them.
bool CloneSampleFeature::MatchFurtherRegions(CloneMatch& match, std::set<PlacedEntity>& taken) const {
  BXUtils kernel;
  const Xform back = match.transform.Inverse();
  const auto findRegion = [&](const PlacedEntity& face, const EntityMark& mark) {
    for (const PlacedEntity& entity : index_->FindAt(mark.Find(back))) {
      const bool isFace = kernel.EntityIsFace(entity.first);
      for (const int side : isFace ? KernelTags{entity.first} : kernel.EdgeGetFaces(entity.first)) {
        CloneMatch region{{}, {}, match.transform};
        std::set<PlacedEntity> own;
        const auto isTaken = [&taken](const PlacedEntity& each) { return taken.contains(each); };
        if (!MatchRegion(face, {side, entity.second}, region, own) || std::ranges::any_of(own, isTaken)) continue;
        match.faces.merge(region.faces);
        match.edges.merge(region.edges);
        taken.merge(own);
        return true;
      }
    }
    return false;
  };
  return std::ranges::all_of(regionMarks_, [&](const auto& region) {
    return match.faces.contains(region.first) || findRegion(region.first, region.second);
  });
}

bool CloneSampleFeature::MatchEdges(const PlacedEntity& face, CloneMatch& match, std::set<PlacedEntity>& taken) const {
  BXUtils kernel;
  const PlacedEntity candidate = match.faces.at(face);
  const std::vector<int> edges = kernel.FaceGetEdges(candidate.first);
  for (const auto& [edge, tag] : details_.at(face).inner) {
    const PlacedEntity other(tag, face.second);
    const auto known = match.edges.find(edge);
    if (known != match.edges.end()) {
      if (std::ranges::find(edges, known->second.first) == edges.end()) return false;
      continue;
    }
    const auto expected = match.faces.find(other);
    const auto found = std::ranges::find_if(edges, [&](int each) {
      const PlacedEntity beyond(kernel.EdgeGetFaceOtherThan(candidate.first, each), candidate.second);
      if (!beyond.first || beyond == candidate) return false;
      if (expected != match.faces.end() ? expected->second != beyond : taken.contains(beyond)) return false;
      if (!EdgeFits(edge, {each, candidate.second}, match.transform)) return false;
      return expected != match.faces.end() || FaceFits(other, beyond, match.transform);
    });
    if (found == edges.end()) return false;
    match.edges[edge] = {*found, candidate.second};
    const PlacedEntity beyond(kernel.EdgeGetFaceOtherThan(candidate.first, *found), candidate.second);
    match.faces.emplace(other, beyond);
    taken.insert(beyond);
  }
  return true;
}

bool CloneSampleFeature::FaceFits(const PlacedEntity& face, const PlacedEntity& candidate,
                                  const Xform& transform) const {
  BXUtils kernel;
  const FaceDetails& details = details_.at(face);
  if (kernel.EntityGetGeometryClass(candidate.first) != details.entityClass) return false;
  if (kernel.FaceGetLoops(candidate.first).size() != details.loops) return false;
  const bool isWhole = details.isInside || details.isCompared || isExact_;
  if (isWhole && kernel.FaceGetEdges(candidate.first).size() != details.edges) return false;

  const Xform between = bodies_.BetweenBodies(candidate.second, transform, face.second);
  switch (details.entityClass) {
    case EntityClass::Plane: {
      const Dir normal = kernel.FaceGetPlaneNormal(face.first);
      if (DotProduct(normal, between * kernel.FaceGetPlaneNormal(candidate.first)) < 0) return false;
      break;
    }
    case EntityClass::Cylinder:
    case EntityClass::Cone:
    case EntityClass::Sphere:
    case EntityClass::Torus:
      if (kernel.TopolGetGeometrySense(face.first) != kernel.TopolGetGeometrySense(candidate.first)) return false;
      break;
    default:
      break;
  }
  bool match = false;
  return kernel.GeometriesMatch(face.first, candidate.first, between, match) && match;
}

// Given that the faces beside it fit.
bool CloneSampleFeature::EdgeFits(const PlacedEntity& edge, const PlacedEntity& candidate,
                                  const Xform& transform) const {
  BXUtils kernel;
  const EntityClass entityClass = kernel.EntityGetGeometryClass(edge.first);
  const EntityClass otherClass = kernel.EntityGetGeometryClass(candidate.first);
  if (entityClass != otherClass && (IsSimpleCurve(entityClass) || IsSimpleCurve(otherClass))) return false;
  if ((kernel.EdgeCountVertices(edge.first) == 0) != (kernel.EdgeCountVertices(candidate.first) == 0)) return false;

  const Xform between = bodies_.BetweenBodies(candidate.second, transform, edge.second);
  Vec middle;
  double distance = 0;
  if (!kernel.EdgeGetMidPosition(candidate.first, middle)) return false;
  if (!kernel.GeometryGetDistanceToVector(kernel.EntityGetGeometry(edge.first), between * middle, distance))
    return false;
  if (distance > kSamePlace || !VerticesFit(edge, candidate, between)) return false;
  return kernel.EdgeIsSmooth(edge.first, AngularTolerance) ||
         kernel.EdgeGetConvexity(edge.first) == kernel.EdgeGetConvexity(candidate.first);
}

// Where an edge meets the border it may be longer or shorter.
bool CloneSampleFeature::VerticesFit(const PlacedEntity& edge, const PlacedEntity& candidate,
                                     const Xform& between) const {
  BXUtils kernel;
  const std::vector<Vec> places = kernel.EdgeGetVertexPositions(candidate.first);
  return std::ranges::all_of(kernel.EdgeGetVertices(edge.first), [&](int vertex) {
    if (!isExact_ && borderVertices_.contains({vertex, edge.second})) return true;
    const Vec wanted = kernel.VertexGetPosition(vertex);
    return std::ranges::any_of(
        places, [&](const Vec& place) { return ArePositionsWithinTolerance(wanted, between * place, kSamePlace); });
  });
}

// Each edge of the border has its like, beyond which the copy ends too.
bool CloneSampleFeature::BorderFits(const PlacedEntity& face, CloneMatch& match) const {
  BXUtils kernel;
  const PlacedEntity candidate = match.faces.at(face);
  const Xform between = bodies_.BetweenBodies(candidate.second, match.transform, face.second);
  std::set<int> left;
  for (const int edge : kernel.FaceGetEdges(candidate.first)) left.insert(edge);
  for (const auto& [edge, other] : details_.at(face).inner) left.erase(match.edges.at(edge).first);
  for (const PlacedEntity& edge : details_.at(face).borderEdges) {
    const auto found = std::ranges::find_if(left, [&](int each) {
      bool isSame = false;
      return kernel.EdgeCountVertices(each) == kernel.EdgeCountVertices(edge.first) &&
             kernel.GeometriesMatch(edge.first, each, between, isSame) && isSame &&
             VerticesFit(edge, {each, candidate.second}, between);
    });
    if (found == left.end()) return false;
    match.edges[edge] = {*found, candidate.second};
    left.erase(found);
  }
  return true;
}

}  // namespace VOVERAD019
