/*
 * Chooses the root face and edge on which a sample's frame stands, and computes the frames that
 * the same choice gives on other faces and edges. CalculateAndSetCoordSystem tries the methods in
 * a fixed order, and the first whose root yields a frame stays set. The choosers first store what
 * the frame depends on, such as the end of the loop, the cone radius or the steps to a centre, and
 * then call SetRoot or SetRootWithCentre. GetFrames later reads the same members for a candidate,
 * so they must stay as they were when the root was chosen.
 */
#include <algorithm>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/CloneSampleFeature.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

// The frame of a sample, and those in which a copy could lie.
namespace VOVERAD019 {

// An exact sample may use border vertices at once. One that is not exact avoids them at first and
// accepts them only at the end, if it is swept. Border edges are tried as roots only for exact
// samples, after the inner edges have failed.
bool CloneSampleFeature::CalculateAndSetCoordSystem() {
  if (isSingleFace_) return ChooseSingleFace();
  if (isAxial_) return ChooseCircularEdge();
  if (ChooseEdgeAndVertex(innerEdges_, !isExact_)) return true;
  if (regions_.size() == 1 && ChooseEllipse(innerEdges_)) return true;
  if (ChooseTwoCircles(innerEdges_)) return true;
  if (regions_.size() > 1 && ChooseEntitiesOfSeveralRegions()) return true;
  if (!isExact_) return isSwept_ && ChooseEdgeAndVertex(innerEdges_, false);

  std::set<PlacedEntity> border;
  for (const auto& [edge, face] : borderEdges_) border.insert(edge);
  return ChooseEdgeAndVertex(border, false) || (regions_.size() == 1 && ChooseEllipse(border)) ||
         ChooseTwoCircles(GetEdgesToMatch());
}

// Taken only where the sample has such a frame.
bool CloneSampleFeature::SetRoot(Method method, const PlacedEntity& face, const PlacedEntity& edge) {
  // These are set before the frame is known because GetFrames reads the method and compares a
  // candidate's geometry class with that of the root.
  method_ = method;
  rootFace_ = face;
  rootEdge_ = edge;
  const std::vector<CloneFrame> frames = GetFrames(face, edge);
  if (frames.empty()) {
    // Only the method is reset, which lets a chooser go on to its next face and edge.
    method_ = Method::None;
    return false;
  }
  frame_ = frames[0];
  return true;
}

bool CloneSampleFeature::ChooseSingleFace() {
  BXUtils kernel;
  const PlacedEntity face = faces_[0];
  const std::vector<int> edges = kernel.FaceGetEdges(face.first);
  // The root needs an edge even though the frame of a single face does not use it, so a closed
  // face without edges is refused.
  if (edges.empty()) return false;
  GeometryDefinition data;
  if (bodies_.EntityGetGlobalGeometryDefinition(face, data) == EntityClass::Cone) {
    Vec middle;
    Dir normal;
    kernel.FaceGetMidPointAndNormal(face.first, middle, normal);
    middle = bodies_.GetInstanceTransform(face.second) * middle;
    // Kept so that copies whose cone is defined at another radius get a matching origin. With
    // radius 10, tangent 0.25 and the middle at height -8, the value is 10 - 2 = 8, and
    // GetFrameOfFace returns to (8 - 10) / 0.25 = -8.
    coneRadius_ = data.radius + std::tan(data.halfAngle) * DotProduct(middle - data.position, data.axis);
  }
  return SetRoot(Method::SingleFace, face, {edges[0], face.second});
}

bool CloneSampleFeature::ChooseCircularEdge() {
  const std::set<PlacedEntity> edges = innerEdges_.empty() ? GetEdgesToMatch() : innerEdges_;
  BXUtils kernel;
  // Edges and faces are both searched from the back, so the last pair that fits wins. The face has
  // to belong to the same instance as the edge, because kernel tags alone do not tell instances
  // apart.
  for (auto edge = edges.rbegin(); edge != edges.rend(); ++edge) {
    const std::vector<int> sides = kernel.EdgeGetFaces(edge->first);
    const auto face = std::find_if(faces_.rbegin(), faces_.rend(), [&](const PlacedEntity& each) {
      return each.second == edge->second && std::ranges::find(sides, each.first) != sides.end();
    });
    if (face != faces_.rend() && SetRoot(Method::CircularEdge, *face, *edge)) return true;
  }
  return false;
}

// Exact vertices before tolerant ones, and those on the border only when there is no other choice.
bool CloneSampleFeature::ChooseEdgeAndVertex(const std::set<PlacedEntity>& edges, bool avoidsBorder) {
  BXUtils kernel;
  std::vector<std::tuple<PlacedEntity, int, bool>> places;  // with the end of the edge
  for (const PlacedEntity& edge : SortEdges(edges)) {
    const std::vector<int> vertices = kernel.EdgeGetVertices(edge.first);
    // An edge that does not have exactly two vertices offers no place, since its ends could not be
    // told apart.
    for (std::size_t i = 0; i < vertices.size() && vertices.size() == 2; ++i) {
      if (avoidsBorder && borderVertices_.contains({vertices[i], edge.second})) continue;
      places.emplace_back(edge, vertices[i], i == 1);
    }
  }
  // The partition is stable, so within the exact and the tolerant places the order from SortEdges
  // still holds.
  std::ranges::stable_partition(places,
                                [&](const auto& place) { return !kernel.VertexIsTolerant(std::get<1>(place)); });
  for (const auto& [edge, vertex, isAtEnd] : places) {
    const auto border = borderEdges_.find(edge);
    const PlacedEntity face = border != borderEdges_.end() ? border->second : ChooseFace(edge, vertex);
    if (!face.first) continue;
    // The end is stored relative to the loop, as a copy's edge may run the other way. If the
    // sample's vertex is at the end of an edge that runs against the loop, this is false, and on a
    // copy whose edge runs with the loop GetFrameAtVertex then takes the start. It must be set
    // before SetRoot builds the frame.
    isAtLoopEnd_ = isAtEnd == kernel.FaceEdgeFinIsPositive(face.first, edge.first);
    if (SetRoot(Method::EdgeAndVertex, face, edge)) return true;
  }
  return false;
}

bool CloneSampleFeature::ChooseEllipse(const std::set<PlacedEntity>& edges) {
  BXUtils kernel;
  for (const PlacedEntity& edge : edges) {
    if (kernel.EntityGetGeometryClass(edge.first) != EntityClass::Ellipse) continue;
    const PlacedEntity face = FaceBeside(edge);
    if (face.first && SetRoot(Method::EllipseEdge, face, edge)) return true;
  }
  return false;
}

// Two that do not turn about the same line. The second one is found again by the way that leads to it.
bool CloneSampleFeature::ChooseTwoCircles(const std::set<PlacedEntity>& edges) {
  const Edges seconds = SortEdges(GetEdgesToMatch());
  for (const PlacedEntity& edge : SortEdges(edges)) {
    GeometryDefinition first;
    if (bodies_.EntityGetGlobalGeometryDefinition(edge, first) != EntityClass::Circle) continue;
    const PlacedEntity face = FaceBeside(edge);
    if (!face.first) continue;

    // A breadth-first walk over the inner edges counts how many faces lie between the root face
    // and each face it can reach. The list grows while it is read, hence the index instead of an
    // iterator.
    std::map<PlacedEntity, int> steps = {{face, 0}};
    std::vector<PlacedEntity> open = {face};
    for (std::size_t i = 0; i < open.size(); ++i) {
      for (const auto& [across, other] : details_.at(open[i]).inner) {
        const PlacedEntity next(other, face.second);
        if (steps.emplace(next, steps[open[i]] + 1).second) open.push_back(next);
      }
    }
    for (const PlacedEntity& second : seconds) {
      const auto centre = PlacedEntityIndex::GetCentre(bodies_, second);
      if (!centre || centre->entityClass != EntityClass::Circle) continue;
      // A centre on the axis of the first circle would leave the turn about that axis open, and
      // the cross product in SetRootWithCentre would vanish.
      if (IsPointOnLine(centre->place, first.position, first.axis)) continue;
      // The faces in the list are ordered by distance, so the first holder found is also the
      // nearest, and its steps are the fewest that a search on a copy needs.
      const auto holder = std::ranges::find_if(open, [&](const PlacedEntity& each) {
        const FaceDetails& details = details_.at(each);
        return details.inner.contains(second) ||
               std::ranges::find(details.borderEdges, second) != details.borderEdges.end();
      });
      if (holder == open.end()) continue;  // in another region
      stepsToCentre_ = steps[*holder];
      isCentreElsewhere_ = false;
      return SetRootWithCentre(Method::EdgeAndCentre, face, edge, *centre);
    }
  }
  return false;
}

// A round edge or a cone, and the centre of anything round that does not lie on its axis.
bool CloneSampleFeature::ChooseEntitiesOfSeveralRegions() {
  BXUtils kernel;
  std::map<PlacedEntity, Edges> edgesOfFaces;
  // The edges are grouped by the face that would be their root, so that the list below can follow
  // the order of the regions.
  for (const PlacedEntity& edge : SortEdges(GetEdgesToMatch())) edgesOfFaces[FaceBeside(edge)].push_back(edge);
  std::vector<PlacedEntity> entities;
  for (const std::vector<PlacedEntity>& region : regions_) {
    for (const PlacedEntity& face : region) {
      const Edges& edges = edgesOfFaces[face];
      entities.insert(entities.end(), edges.begin(), edges.end());
    }
    // Within a region the edges come before the faces, so a round edge is preferred to a cone as
    // the root.
    entities.insert(entities.end(), region.begin(), region.end());
  }
  std::vector<Centre> centres;
  for (const PlacedEntity& entity : entities) {
    if (const auto centre = PlacedEntityIndex::GetCentre(bodies_, entity)) centres.push_back(*centre);
  }
  // Regions need not be connected, so no walk over faces would reach the centre. GetFramesToCentre
  // asks the index for it instead.
  isCentreElsewhere_ = true;
  for (const PlacedEntity& entity : entities) {
    GeometryDefinition first;
    const EntityClass entityClass = bodies_.EntityGetGlobalGeometryDefinition(entity, first);
    const bool isCone = entityClass == EntityClass::Cone;
    if (!isCone && entityClass != EntityClass::Circle && entityClass != EntityClass::Ellipse) continue;
    const auto centre = std::ranges::find_if(
        centres, [&](const Centre& each) { return !IsPointOnLine(each.place, first.position, first.axis); });
    if (centre == centres.end()) continue;
    if (!isCone) {
      if (SetRootWithCentre(Method::EdgeAndCentre, FaceBeside(entity), entity, *centre)) return true;
      continue;
    }
    // The cone's own radius is enough here: the sample's origin is then the cone's own position,
    // and a copy is moved to where it has the same radius.
    coneRadius_ = first.radius;
    const KernelTags around = kernel.FaceGetEdges(entity.first);
    if (!around.empty() && SetRootWithCentre(Method::ConeAndCentre, entity, {around.front(), entity.second}, *centre)) {
      return true;
    }
  }
  return false;
}

PlacedEntity CloneSampleFeature::FaceBeside(const PlacedEntity& edge) const {
  const auto border = borderEdges_.find(edge);
  // Vertex 0 stands for none, which turns off the test for a tip in ChooseFace.
  return border != borderEdges_.end() ? border->second : ChooseFace(edge, 0);
}

bool CloneSampleFeature::SetRootWithCentre(Method method, const PlacedEntity& face, const PlacedEntity& edge,
                                           const Centre& centre) {
  method_ = method;
  rootFace_ = face;
  rootEdge_ = edge;
  // The centre and frame_ have to be in place before GetFramesToCentre can measure a candidate
  // against them, so the frame is built directly here and not through GetFrames.
  centre_ = centre;
  if (face.first && GetFrameOfRoot(face, edge, frame_)) {
    // Replaces the provisional reference by the same product that GetFramesToCentre uses for
    // copies. The centre must lie off the axis, which the callers have checked.
    frame_.reference = Dir(CrossProduct(frame_.axis, centre.place - frame_.origin));
    return true;
  }
  method_ = Method::None;
  return false;
}

// Lines and circles first, then those between the most faces of a simple shape.
CloneSampleFeature::Edges CloneSampleFeature::SortEdges(const std::set<PlacedEntity>& edges) const {
  BXUtils kernel;
  std::vector<std::tuple<int, int, int, PlacedEntity>> order;
  for (const PlacedEntity& edge : edges) {
    const EntityClass entityClass = kernel.EntityGetGeometryClass(edge.first);
    int rank = 0;
    if (entityClass != EntityClass::Line && entityClass != EntityClass::Circle) {
      const std::vector<int> faces = kernel.EdgeGetFaces(edge.first);
      // An edge between two simple faces gets 1, with one such face 2, with none 3. Lines and
      // circles keep 0 and come first.
      rank = 3 - int(std::ranges::count_if(faces, [&](int face) { return kernel.EntityIsAnalyticSurface(face); }));
    }
    // The identifier, and after it the instance, settles equal ranks, so the order does not hang
    // on how the set happens to be sorted.
    order.emplace_back(rank, kernel.EntityGetIdentifier(edge.first), edge.second, edge);
  }
  std::ranges::sort(order);
  Edges sorted;
  for (const auto& entry : order) sorted.push_back(std::get<3>(entry));
  return sorted;
}

// The side that tells most. Where the tip of a cone or torus lies, it has no normal.
PlacedEntity CloneSampleFeature::ChooseFace(const PlacedEntity& edge, int vertex) const {
  BXUtils kernel;
  PlacedEntity best;
  std::pair<std::size_t, std::size_t> most;
  for (const int face : kernel.EdgeGetFaces(edge.first)) {
    GeometryDefinition data;
    const EntityClass entityClass = vertex ? kernel.EntityGetGeometryDefinition(face, data) : EntityClass::None;
    const bool mayHaveTip = entityClass == EntityClass::Cone || entityClass == EntityClass::Torus;
    // Vertex and surface are both in the coordinates of the body here, so no placement is needed
    // for the comparison.
    if (mayHaveTip && IsPointOnLine(kernel.VertexGetPosition(vertex), data.position, data.axis)) continue;
    const auto found = details_.find({face, edge.second});
    if (found == details_.end()) continue;  // where more than two faces meet
    const std::pair size(found->second.loops, found->second.edges);
    // Loops count before edges: a face with 2 loops and 5 edges beats one with 1 loop and 9 edges.
    // On a tie the earlier face stays.
    if (best.first && size <= most) continue;
    best = {face, edge.second};
    most = size;
  }
  return best;
}

// What comes back are the possible frames of a candidate under the current method. An empty result
// means that the candidate does not fit. SetRoot takes the first one for the sample.
std::vector<CloneFrame> CloneSampleFeature::GetFrames(const PlacedEntity& face, const PlacedEntity& edge) const {
  CloneFrame frame;
  if (method_ == Method::EdgeAndVertex) {
    return GetFrameAtVertex(face, edge, frame) ? std::vector{frame} : std::vector<CloneFrame>();
  }
  if (method_ == Method::SingleFace) {
    return GetFrameOfFace(face, frame) ? std::vector{frame} : std::vector<CloneFrame>();
  }
  if (!GetFrameOfRoot(face, edge, frame)) return {};
  if (method_ == Method::CircularEdge) return {frame};
  // The frame found so far has an arbitrary or provisional reference, and each matching centre
  // supplies the real one.
  if (method_ != Method::EllipseEdge) return GetFramesToCentre(face, frame);

  // An ellipse looks the same after half a turn.
  CloneFrame turned = frame;
  turned.reference = -frame.reference;
  return {frame, turned};
}

// About a cone, or about a round edge as the loop of the face runs.
bool CloneSampleFeature::GetFrameOfRoot(const PlacedEntity& face, const PlacedEntity& edge, CloneFrame& frame) const {
  if (method_ == Method::ConeAndCentre) return GetFrameOfFace(face, frame);
  BXUtils kernel;
  GeometryDefinition data;
  const EntityClass entityClass = bodies_.EntityGetGlobalGeometryDefinition(edge, data);
  // A candidate edge must be of the same class as the root edge, so a circle is never laid on an
  // ellipse.
  if (entityClass != kernel.EntityGetGeometryClass(rootEdge_.first)) return false;
  frame.origin = data.position;
  frame.axis = kernel.FaceEdgeGetCurveSense(face.first, edge.first) ? data.axis : -data.axis;
  // The long axis fixes an ellipse up to half a turn, while a circle has no direction of its own
  // and gets an arbitrary one.
  frame.reference = entityClass == EntityClass::Ellipse ? data.refDirection : GetArbitraryPerpendicularDir(frame.axis);
  return true;
}

bool CloneSampleFeature::GetFrameAtVertex(const PlacedEntity& face, const PlacedEntity& edge, CloneFrame& frame) const {
  BXUtils kernel;
  if (kernel.EdgeCountVertices(edge.first) == 0) return false;
  Dir tangents[2], normal;
  Vec ends[2];
  if (!kernel.EdgeGetEndTangents(edge.first, tangents[0], tangents[1], &ends[0], &ends[1])) return false;
  const bool runsWithLoop = kernel.FaceEdgeFinIsPositive(face.first, edge.first);
  // Undoes the comparison made in ChooseEdgeAndVertex: 1 is the end of the edge and 0 its start,
  // also as an index into both arrays.
  const int end = isAtLoopEnd_ == runsWithLoop;
  if (!kernel.FaceEvaluateAtPosition(face.first, ends[end], &normal)) return false;
  // The direction follows the loop, not the edge, so copies whose edges run the other way get the
  // same frame.
  const Dir along = runsWithLoop ? tangents[end] : -tangents[end];
  const Vec across = CrossProduct(along, normal);
  if (across.IsZero()) return false;
  const Xform& placement = bodies_.GetInstanceTransform(face.second);
  // The reference is the part of the face normal that is square to the edge. Position and
  // directions are placed only now, as the kernel gave them in the body's own coordinates.
  frame = {placement * ends[end], placement * along, placement * Dir(CrossProduct(across, along))};
  return true;
}

bool CloneSampleFeature::GetFrameOfFace(const PlacedEntity& face, CloneFrame& frame) const {
  GeometryDefinition data;
  const EntityClass entityClass = bodies_.EntityGetGlobalGeometryDefinition(face, data);
  // The root face must already be set and have an entry in details_, since at throws for an
  // unknown key.
  if (entityClass != details_.at(rootFace_).entityClass) return false;
  Vec middle;
  Dir normal;
  BXUtils().FaceGetMidPointAndNormal(face.first, middle, normal);
  middle = bodies_.GetInstanceTransform(face.second) * middle;
  frame.origin = data.position;
  frame.axis = data.axis;
  if (entityClass == EntityClass::Cylinder) {
    frame.origin = ProjectPointOnLine(middle, data.position, data.axis);
  } else if (entityClass == EntityClass::Cone) {
    // Moves the origin along the axis to where this cone has the sample's radius, whatever radius
    // its own definition starts from.
    frame.origin += Vec(data.axis) * ((coneRadius_ - data.radius) / std::tan(data.halfAngle));
  } else if (entityClass == EntityClass::Sphere) {
    frame.axis = Dir(data.position - middle);
  }
  // Nothing about the face fixes the turn about its axis, so any perpendicular serves. For
  // ConeAndCentre it is replaced later.
  frame.reference = GetArbitraryPerpendicularDir(frame.axis);
  return true;
}

// One for every centre that lies to the root as that of the sample does.
std::vector<CloneFrame> CloneSampleFeature::GetFramesToCentre(const PlacedEntity& face, const CloneFrame& first) const {
  const Vec wanted = centre_.place - frame_.origin;
  // Distance and height together fix how far the centre is from the axis. For an offset of (3, 0,
  // 4) and the axis (0, 0, 1) they are 5 and 4, which leaves every centre 3 away from the axis at
  // height 4.
  const double height = DotProduct(wanted, frame_.axis), distance = wanted.Length();
  std::vector<CloneFrame> frames;
  std::vector<Vec> places;
  const auto tryCentre = [&](const Centre& centre) {
    const Vec offset = centre.place - first.origin;
    if (!centre.IsLike(centre_) || !IsEqualLinear(offset.Length(), distance)) return;
    if (!IsEqualLinear(DotProduct(offset, first.axis), height)) return;
    const auto isKnown = [&](const Vec& each) { return ArePositionsCoincident(each, centre.place); };
    // Several edges can share one centre, and a repeated place would only give the same frame
    // again.
    if (std::ranges::any_of(places, isKnown)) return;
    places.push_back(centre.place);
    frames.push_back({first.origin, first.axis, Dir(CrossProduct(first.axis, offset))});
  };
  if (isCentreElsewhere_) {
    std::ranges::for_each(index_->FindCentresAround(first.origin, distance), tryCentre);
    return frames;
  }

  BXUtils kernel;
  std::set<int> seen = {face.first};
  std::vector<int> open = {face.first};
  // The last round looks at the edges of the faces that are stepsToCentre_ away. With 2 steps
  // there are three rounds, for the root face, its neighbours and theirs.
  for (int step = 0; step <= stepsToCentre_; ++step) {
    std::vector<int> next;
    for (const int each : open) {
      // A face with too many loops is neither searched nor crossed, which keeps the walk short on
      // large faces.
      if (kernel.FaceGetLoops(each).size() > kMostLoops) continue;
      for (const int edge : kernel.FaceGetEdges(each)) {
        const int other = kernel.EdgeGetFaceOtherThan(each, edge);
        // Each face is entered once, so the walk ends even where faces form a ring.
        if (other && seen.insert(other).second) next.push_back(other);
        if (const auto centre = PlacedEntityIndex::GetCentre(bodies_, {edge, face.second})) tryCentre(*centre);
      }
    }
    open = std::move(next);
  }
  return frames;
}

}  // namespace VOVERAD019
