/*
 * Finds edges and faces of placed bodies by points that trimming doesn't move, in global
 * coordinates. Entities are filed by the cells of their marks, which FindAt reads, and those with
 * a centre also by its oblique place, which FindCentresAround reads. Both searches can give more
 * than was asked for, so what comes back still has to be measured.
 */
#include "features/clones/PlacedEntityIndex.h"

#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/QORBody.h"
#include "geometry/GeometryUtils.h"
#include "geometry/ObliquePlace.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

constexpr double kCellSize = 1e-4;

}  // namespace

Vec EntityMark::Find(const Xform& transform) const {
  const Vec moved = transform * place;
  return kind == Kind::Line ? ProjectPointOnLine(Vec::Origin(), moved, transform * direction) : moved;
}

bool Centre::IsLike(const Centre& other) const {
  return entityClass == other.entityClass && IsEqualLinear(sizes[0], other.sizes[0]) &&
         IsEqualLinear(sizes[1], other.sizes[1]);
}

PlacedEntityIndex::PlacedEntityIndex(const BodyInstanceManager& bodies, QOR::Version version) {
  for (int placement = 0; placement < bodies.GetNumInstances(); ++placement) {
    const QORBody body = QORBody::FromTag(bodies.GetBody(placement));
    for (const int edge : body.GetEdges(version)) Add(bodies, {edge, placement});
    for (const int face : body.GetFaces(version)) Add(bodies, {face, placement});
  }
}

void PlacedEntityIndex::Add(const BodyInstanceManager& bodies, const PlacedEntity& entity) {
  for (const EntityMark& mark : GetMarks(bodies, entity)) entities_[CellOf(mark.Find(Xform()))].push_back(entity);
  if (const auto centre = GetCentre(bodies, entity)) centres_.emplace(GetObliquePlace(centre->place), *centre);
}

std::optional<Centre> PlacedEntityIndex::GetCentre(const BodyInstanceManager& bodies, const PlacedEntity& entity) {
  GeometryDefinition data;
  const EntityClass entityClass = bodies.EntityGetGlobalGeometryDefinition(entity, data);
  switch (entityClass) {
    case EntityClass::Circle:
    case EntityClass::Ellipse:
    case EntityClass::Sphere:
    case EntityClass::Torus:
      return Centre{entityClass, data.position, {data.radius, data.minorRadius}};
    case EntityClass::Cone:
      // The position may be anywhere along the axis, but the tip is the same for each choice: with
      // a radius of 0.01 and a half angle of 45 degrees it lies 0.01 back against the axis. The
      // radius goes with the position, so only the half angle is kept as a size.
      return Centre{
          entityClass, data.position - Vec(data.axis) * (data.radius / std::tan(data.halfAngle)), {data.halfAngle, 0}};
    // Planes and cylinders end here, having no single point of their own. Such faces get no mark,
    // so FindAt doesn't return them.
    default:
      return {};
  }
}

std::vector<EntityMark> PlacedEntityIndex::GetMarks(const BodyInstanceManager& bodies, const PlacedEntity& entity) {
  BXUtils kernel;
  std::vector<EntityMark> marks;
  if (kernel.EntityIsEdge(entity.first)) {
    for (const int vertex : kernel.EdgeGetVertices(entity.first)) {
      // Vertices are read in the coordinates of their body and have to be placed, while the
      // geometry below is global already.
      marks.push_back(
          {EntityMark::Kind::End, bodies.GetInstanceTransform(entity.second) * kernel.VertexGetPosition(vertex), {}});
    }
  }
  GeometryDefinition data;
  if (bodies.EntityGetGlobalGeometryDefinition(entity, data) == EntityClass::Line) {
    marks.push_back({EntityMark::Kind::Line, data.position, data.axis});
  }
  if (const auto centre = GetCentre(bodies, entity)) marks.push_back({EntityMark::Kind::Centre, centre->place, {}});
  return marks;
}

PlacedEntityIndex::Cell PlacedEntityIndex::CellOf(const Vec& place) {
  return {std::llround(place.x / kCellSize), std::llround(place.y / kCellSize), std::llround(place.z / kCellSize)};
}

std::vector<PlacedEntity> PlacedEntityIndex::FindAt(const Vec& place) const {
  const Cell middle = CellOf(place);
  std::vector<PlacedEntity> found;
  for (int i = 0; i < 27; ++i) {
    const auto cell = entities_.find({middle[0] + i % 3 - 1, middle[1] + i / 3 % 3 - 1, middle[2] + i / 9 - 1});
    // An entity is added once for each of its marks in these cells, so a short edge can come
    // twice.
    if (cell != entities_.end()) found.insert(found.end(), cell->second.begin(), cell->second.end());
  }
  return found;
}

std::vector<Centre> PlacedEntityIndex::FindCentresAround(const Vec& place, double distance) const {
  // Complete only as long as the oblique places of two points differ by no more than the points
  // are apart. From 0.5 with a distance of 0.02 this takes what is filed between 0.4799 and
  // 0.5201, centres far off to the side included. The distance must not be negative, or the loop
  // could start behind its end.
  const double middle = GetObliquePlace(place), reach = distance + kCellSize;
  std::vector<Centre> found;
  const auto end = centres_.upper_bound(middle + reach);
  for (auto centre = centres_.lower_bound(middle - reach); centre != end; ++centre) found.push_back(centre->second);
  return found;
}

}  // namespace VOVERAD019
