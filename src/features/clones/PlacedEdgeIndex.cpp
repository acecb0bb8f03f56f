/*
 * Finds edges of placed bodies by points that don't depend on where along the curve the kernel
 * puts its position. The constructor files the marks from GetMarks in a grid of cells in global
 * coordinates, and FindAt reads the cells round a place. To look for a moved edge, each of its
 * marks goes through EdgeMark::Find and the result to FindAt.
 */
#include "features/clones/PlacedEdgeIndex.h"

#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/GeometryUtils.h"

namespace VOVERAD019 {
namespace {

constexpr double kCellSize = 1e-4;

}  // namespace

Vec EdgeMark::Find(const Xform& transform) const {
  // The line is moved first and the origin projected on it afterwards, as the nearest point
  // changes with the move. A line through (5, 0, 2) along x gives (0, 0, 2), whichever of its
  // points is stored.
  const Vec moved = transform * place;
  return kind == Kind::Line ? ProjectPointOnLine(Vec::Origin(), moved, transform * direction) : moved;
}

PlacedEdgeIndex::PlacedEdgeIndex(const BodyInstanceManager& bodies, QOR::Version version) {
  BXUtils kernel;
  for (int placement = 0; placement < bodies.GetCount(); ++placement) {
    for (const int tag : QORBody::FromTag(bodies.GetBody(placement)).GetEdges(version)) {
      const PlacedEntity edge(tag, placement);
      for (const EdgeMark& mark : GetMarks(bodies, edge)) edges_[CellOf(mark.Find(Xform()))].push_back(edge);
      GeometryDefinition data;
      if (kernel.EntityGetGeometryClass(tag) != EntityClass::Circle) continue;
      bodies.EntityGetGlobalGeometryDefinition(edge, data);
      circles_.push_back({edge, data.position, data.radius});
    }
  }
}

std::vector<EdgeMark> PlacedEdgeIndex::GetMarks(const BodyInstanceManager& bodies, const PlacedEntity& edge) {
  BXUtils kernel;
  std::vector<EdgeMark> marks;
  for (const int vertex : kernel.EdgeGetVertices(edge.first)) {
    marks.push_back(
        {EdgeMark::Kind::End, bodies.GetInstanceTransform(edge.second) * kernel.VertexGetPosition(vertex), {}});
  }
  GeometryDefinition data;
  const EntityClass entityClass = bodies.EntityGetGlobalGeometryDefinition(edge, data);
  if (entityClass == EntityClass::Line) marks.push_back({EdgeMark::Kind::Line, data.position, data.axis});
  if (entityClass == EntityClass::Circle || entityClass == EntityClass::Ellipse) {
    marks.push_back({EdgeMark::Kind::Centre, data.position, {}});
  }
  return marks;
}

PlacedEdgeIndex::Cell PlacedEdgeIndex::CellOf(const Vec& place) {
  return {std::llround(place.x / kCellSize), std::llround(place.y / kCellSize), std::llround(place.z / kCellSize)};
}

std::vector<PlacedEntity> PlacedEdgeIndex::FindAt(const Vec& place) const {
  const Cell middle = CellOf(place);
  std::vector<PlacedEntity> found;
  // Rounding can put two close places in neighbouring cells, so all 27 round the place are read; i
  // = 13 is the middle one. This finds what is less than kCellSize away along each axis, and some
  // edges a little farther off.
  for (int i = 0; i < 27; ++i) {
    const auto cell = edges_.find({middle[0] + i % 3 - 1, middle[1] + i / 3 % 3 - 1, middle[2] + i / 9 - 1});
    if (cell != edges_.end()) found.insert(found.end(), cell->second.begin(), cell->second.end());
  }
  return found;
}

}  // namespace VOVERAD019
