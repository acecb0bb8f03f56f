/*
 * Tries one way after another to stand a frame on the sample, and takes the first that works.
 * CalculateAndSetCoordSystem sets the order. A Choose method looks for fitting entities, sets a
 * construction method on the shared manager and calls SetRoot, which asks the manager whether a
 * frame came out of it. A trial that fails leaves its method and root behind until the next one
 * overwrites them, so the root counts only after CalculateAndSetCoordSystem has returned true. The
 * helpers below sort edges and pick the face that goes with an edge.
 */
#include "features/clones/CloneSampleCsysChoice.h"

#include <algorithm>
#include <iterator>
#include <tuple>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {

// The face list is held by reference and keeps its order, which the choice of a circular edge
// depends on; the set made from it serves for lookups. Faces, topology, properties and manager
// must all outlive this object.
CloneSampleCsysChoice::CloneSampleCsysChoice(const BodyInstanceManager& bodies, const std::vector<PlacedEntity>& faces,
                                             const TopologyAnalyser& topology, const CloneSampleProperties& properties,
                                             CloneSampleFeatureCsysManager& manager)
    : bodies_(bodies),
      faces_(faces),
      topology_(topology),
      properties_(properties),
      manager_(manager),
      sampleFaces_(faces.begin(), faces.end()),
      borderEdges_(topology.GetBoundaryEdges().begin(), topology.GetBoundaryEdges().end()) {}

bool CloneSampleCsysChoice::CalculateAndSetCoordSystem() {
  const std::set<PlacedEntity>& internal = topology_.GetInternalEdges();
  const bool isExact = properties_.IsExact(), isConnected = topology_.GetRegions().size() == 1;
  // Order matters here, as the first success ends the search. Inner edges come before border
  // edges, and border edges are tried on their own account only for an exact match, because
  // elsewhere a copy may differ there. A swept sample that is not matched exactly gets a second
  // try in which vertices on the border are allowed.
  const bool isFound = [&] {
    if (properties_.isSingleEntity) return ChooseSingleFace();
    if (properties_.isAxial) return ChooseCircularEdge();
    if (ChooseEdgeAndVertex(internal, !isExact)) return true;
    // An ellipse serves only a sample of one region; the circles and the round entities that
    // follow can also do for several.
    if (isConnected && ChooseEllipse(internal)) return true;
    if (ChooseTwoCircles(internal) || ChooseEntitiesOfSeveralRegions()) return true;
    if (!isExact) return properties_.isSwept && ChooseEdgeAndVertex(internal, false);
    return ChooseEdgeAndVertex(borderEdges_, false) || (isConnected && ChooseEllipse(borderEdges_)) ||
           ChooseTwoCircles(borderEdges_);
  }();
  // This is set after the trials, whatever they found, so they run without the new value.
  manager_.SetMaySlide(properties_.MaySlide());
  if (!isFound) manager_.ClearCSysConstructionMethod();
  return isFound;
}

// Called after a method was set; it stays only when the sample has such a frame.
bool CloneSampleCsysChoice::SetRoot(const PlacedEntity& face, const PlacedEntity& edge) {
  // The root is stored before the frame is tested, so after a failure it still names the entities
  // that gave none.
  root_ = {face, edge};
  return manager_.GetSampleCoordinateSystem().has_value();
}

bool CloneSampleCsysChoice::ChooseSingleFace() {
  const PlacedEntity face = faces_[0];
  // A face without edges, such as a whole sphere, ends here, since the root needs an edge as well.
  const PlacedEntity edge = GetRootEdgeOf(face);
  if (!edge.first) return false;
  switch (BXUtils().EntityGetGeometryClass(face.first)) {
    case EntityClass::Cone:
      manager_.SetCsysConstructionMethodSingleConeFaceOnly(face);
      break;
    case EntityClass::Cylinder:
      manager_.SetCsysConstructionMethodSingleCylinderFaceOnly(face);
      break;
    case EntityClass::Sphere:
      manager_.SetCsysConstructionMethodSingleSphereFaceOnly(face);
      break;
    case EntityClass::Torus:
      manager_.SetCsysConstructionMethodSingleTorusFaceOnly(face);
      break;
    default:
      return false;
  }
  return SetRoot(face, edge);
}

// The last edge, and of the sample's faces the last one beside it.
bool CloneSampleCsysChoice::ChooseCircularEdge() {
  BXUtils kernel;
  const std::set<PlacedEntity>& internal = topology_.GetInternalEdges();
  // With no inner edges, as when a sample's faces do not meet, the edges to be compared stand in
  // for them.
  const std::set<PlacedEntity>& edges = internal.empty() ? properties_.edgesToMatch : internal;
  return std::any_of(edges.rbegin(), edges.rend(), [&](const PlacedEntity& edge) {
    const KernelTags sides = kernel.EdgeGetFaces(edge.first);
    const auto face = std::find_if(faces_.rbegin(), faces_.rend(), [&](const PlacedEntity& each) {
      // Tags belong to the body and not to its placement, so the placements must agree too;
      // otherwise a face of another instance of the same body could be taken.
      return each.second == edge.second && std::ranges::find(sides, each.first) != sides.end();
    });
    if (face == faces_.rend()) return false;
    manager_.SetCSysConstructionMethodCircularEdgeOnly(*face, edge);
    return SetRoot(*face, edge);
  });
}

// Exact vertices come before tolerant ones. Those on the border are left out where the border may differ.
bool CloneSampleCsysChoice::ChooseEdgeAndVertex(const std::set<PlacedEntity>& edges, bool avoidsBorder) {
  BXUtils kernel;
  const auto isOnBorder = [&](const PlacedEntity& vertex) {
    // One border edge at the vertex is enough, even if the edge being tried is an inner one.
    return std::ranges::any_of(kernel.VertexGetOrientedEdges(vertex.first), [&](int edge) {
      return borderEdges_.contains({edge, vertex.second});
    });
  };
  std::vector<std::pair<PlacedEntity, PlacedEntity>> places;  // an edge and one of its vertices
  for (const PlacedEntity& edge : SortEdges(edges)) {
    // An edge between two vertices gives two places to try, and a closed edge without a vertex
    // gives none.
    for (const int tag : kernel.EdgeGetVertices(edge.first)) {
      const PlacedEntity vertex(tag, edge.second);
      if (!avoidsBorder || !isOnBorder(vertex)) places.emplace_back(edge, vertex);
    }
  }
  // The partition is stable, so within the exact and within the tolerant vertices the order from
  // SortEdges still holds.
  std::ranges::stable_partition(places,
                                [&](const auto& place) { return !kernel.VertexIsTolerant(place.second.first); });
  return std::ranges::any_of(places, [&](const auto& place) {
    const auto& [edge, vertex] = place;
    // The vertex goes along so that a face whose tip lies there is passed over.
    const PlacedEntity face = ChooseFace(edge, vertex.first);
    if (!face.first) return false;
    manager_.SetCSysConstructionMethodEdgeAndVertex(face, edge, vertex);
    return SetRoot(face, edge);
  });
}

bool CloneSampleCsysChoice::ChooseEllipse(const std::set<PlacedEntity>& edges) {
  BXUtils kernel;
  return std::ranges::any_of(edges, [&](const PlacedEntity& edge) {
    if (kernel.EntityGetGeometryClass(edge.first) != EntityClass::Ellipse) return false;
    const PlacedEntity face = ChooseFace(edge);
    if (!face.first) return false;
    manager_.SetCSysConstructionMethodEllipseEdgeOnly(face, edge);
    return SetRoot(face, edge);
  });
}

// A circle, and of the same region the one whose centre lies farthest off its axis: that tells the turn best.
bool CloneSampleCsysChoice::ChooseTwoCircles(const std::set<PlacedEntity>& firsts) {
  // Both circles are taken from the same region, so the distance between two regions never settles
  // the turn.
  for (const std::set<PlacedEntity>& region : topology_.GetRegionEdges()) {
    std::vector<std::pair<PlacedEntity, GeometryDefinition>> circles;
    for (const PlacedEntity& edge : GetEdgesToMatchOf(region)) {
      GeometryDefinition circle;
      // Geometry is taken in global space, since edges may belong to bodies that are placed
      // differently.
      if (bodies_.EntityGetGlobalGeometryDefinition(edge, circle) == EntityClass::Circle) {
        circles.emplace_back(edge, circle);
      }
    }
    for (const auto& [first, circle] : circles) {
      // Only the first circle has to be among the given edges; the second may be any compared
      // circle of the region, also one on the border.
      const PlacedEntity face = firsts.contains(first) ? ChooseFace(first) : PlacedEntity();
      if (!face.first) continue;
      // With centres 0, 3 and 8 off the axis the third circle is taken. The list holds at least
      // the first circle itself, so there is always a maximum.
      const auto second = std::ranges::max_element(circles, {}, [&](const auto& each) {
        return DistancePointToLine(each.second.position, circle.position, circle.axis);
      });
      // When even the farthest centre lies on the axis, all circles are coaxial and the turn about
      // it stays open.
      if (IsPointOnLine(second->second.position, circle.position, circle.axis)) continue;
      manager_.SetCsysConstructionMethodTwoCircles(face, first, second->first);
      if (SetRoot(face, first)) return true;
    }
  }
  return false;
}

// A round edge or a cone, and anything round whose centre does not lie on its axis.
bool CloneSampleCsysChoice::ChooseEntitiesOfSeveralRegions() {
  const std::vector<RoundEntity> entities = GetRoundEntities();
  for (const RoundEntity& main : entities) {
    if (!main.isOrientable) continue;
    // The main entity lies on its own axis and so is not found as its own partner.
    const auto point = std::ranges::find_if(
        entities, [&](const RoundEntity& each) { return !IsPointOnLine(each.place, main.place, main.axis); });
    if (point == entities.end()) continue;
    // Faces and edges share one list; being among the sample's faces tells them apart. A face
    // needs an edge for the root, an edge needs a face.
    if (sampleFaces_.contains(main.entity)) {
      const PlacedEntity edge = GetRootEdgeOf(main.entity);
      if (!edge.first) continue;
      manager_.SetCsysConstructionMethodMultiRegionOrientableSurface(main.entity, edge, point->entity);
      if (SetRoot(main.entity, edge)) return true;
    } else if (const PlacedEntity face = ChooseFace(main.entity); face.first) {
      manager_.SetCsysConstructionMethodMultiRegionOrientableCurve(face, main.entity, point->entity);
      if (SetRoot(face, main.entity)) return true;
    }
  }
  return false;
}

// Goes region by region, edges before faces. As the caller takes the first pair that works, this
// order decides which entity carries the frame. It relies on regions and region edges having the
// same index.
std::vector<CloneSampleCsysChoice::RoundEntity> CloneSampleCsysChoice::GetRoundEntities() const {
  std::vector<RoundEntity> entities;
  const auto add = [&](const PlacedEntity& entity) {
    bool hasPosition = false, isOrientable = false;
    CloneSampleFeatureCsysManager::EntityGivesPositionAndOrientation(entity.first, hasPosition, isOrientable);
    if (!hasPosition) return;
    GeometryDefinition geometry;
    bodies_.EntityGetGlobalGeometryDefinition(entity, geometry);
    entities.push_back({entity, geometry.position, geometry.axis, isOrientable});
  };
  for (std::size_t i = 0; i < topology_.GetRegions().size(); ++i) {
    std::ranges::for_each(GetEdgesToMatchOf(topology_.GetRegionEdges()[i]), add);
    for (const PlacedEntity& face : faces_) {
      if (topology_.GetRegions()[i].contains(face)) add(face);
    }
  }
  return entities;
}

CloneSampleCsysChoice::Edges CloneSampleCsysChoice::GetEdgesToMatchOf(const std::set<PlacedEntity>& region) const {
  std::set<PlacedEntity> edges;
  // Both inputs are ordered sets of the same type, as the intersection requires.
  std::ranges::set_intersection(region, properties_.edgesToMatch, std::inserter(edges, edges.end()));
  return SortEdges(edges);
}

// Lines and circles first, then those between the most faces of a simple shape.
CloneSampleCsysChoice::Edges CloneSampleCsysChoice::SortEdges(const std::set<PlacedEntity>& edges) const {
  BXUtils kernel;
  std::vector<std::tuple<int, int, int, PlacedEntity>> order;
  for (const PlacedEntity& edge : edges) {
    const EntityClass entityClass = kernel.EntityGetGeometryClass(edge.first);
    int rank = 0;
    if (entityClass != EntityClass::Line && entityClass != EntityClass::Circle) {
      const KernelTags faces = kernel.EdgeGetFaces(edge.first);
      // Lines and circles keep rank 0. Other curves get 1 between two analytic faces, 2 beside one
      // and 3 beside none.
      rank = 3 - int(std::ranges::count_if(faces, [&](int face) { return kernel.EntityIsAnalyticSurface(face); }));
    }
    // Equal ranks are settled by the identifier, then the placement; the tag comes last.
    order.emplace_back(rank, kernel.EntityGetIdentifier(edge.first), edge.second, edge);
  }
  std::ranges::sort(order);
  Edges sorted;
  for (const auto& entry : order) sorted.push_back(std::get<PlacedEntity>(entry));
  return sorted;
}

// The sample's face beside the edge that tells most. At a vertex a plane comes first: the normal of a round face turns
// with every bit by which the vertex lies off, and at the tip of a cone or torus there is none.
PlacedEntity CloneSampleCsysChoice::ChooseFace(const PlacedEntity& edge, int vertex) const {
  BXUtils kernel;
  PlacedEntity best;
  std::tuple<bool, std::size_t, std::size_t> most;
  for (const int tag : kernel.EdgeGetFaces(edge.first)) {
    const PlacedEntity face(tag, edge.second);
    if (!sampleFaces_.contains(face)) continue;
    GeometryDefinition data;
    // Vertex 0 means that none was given. The class then stays None, which switches off both the
    // test for a tip and the preference for planes.
    const EntityClass entityClass = vertex ? kernel.EntityGetGeometryDefinition(tag, data) : EntityClass::None;
    const bool mayHaveTip = entityClass == EntityClass::Cone || entityClass == EntityClass::Torus;
    if (mayHaveTip && IsPointOnLine(kernel.VertexGetPosition(vertex), data.position, data.axis)) continue;
    // Compared from left to right: plane, loops, edges. At a vertex a plane with 1 loop and 4
    // edges beats a cylinder with 2 loops and 2 edges; without a vertex the cylinder wins by its
    // loops.
    const std::tuple size(entityClass == EntityClass::Plane, kernel.FaceGetLoops(tag).size(),
                          kernel.FaceGetEdges(tag).size());
    // On a tie the face that the kernel names first stays.
    if (best.first && size <= most) continue;
    best = face;
    most = size;
  }
  return best;
}

// The first one that is compared, else the first of the face.
PlacedEntity CloneSampleCsysChoice::GetRootEdgeOf(const PlacedEntity& face) const {
  std::set<PlacedEntity> compared;
  const KernelTags edges = BXUtils().FaceGetEdges(face.first);
  for (const int tag : edges) {
    if (properties_.edgesToMatch.contains({tag, face.second})) compared.emplace(tag, face.second);
  }
  // The set is ordered, so this is the lowest tag and not the first in the order of the face. A
  // face without edges yields an empty entity, which callers must test for.
  if (!compared.empty()) return *compared.begin();
  return edges.empty() ? PlacedEntity() : PlacedEntity(edges.front(), face.second);
}

}  // namespace VOVERAD019
