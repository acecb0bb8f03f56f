/*
 * Computes a coordinate frame for a sample feature from a few of its faces and edges, and the same
 * kind of frame for a candidate, so that the two together give the transform between them.
 * SetMethod stores the method and its references, works out the values by which candidates are
 * measured, and only then builds the sample's frame, through the same ConstructCoordinateSystem
 * that candidates use. A recipe returns nothing where its geometry does not fit.
 * MapReferenceEntities turns the references into their images, which the methods that stand on
 * three entities need.
 */
#include "features/clones/CloneSampleFeatureCsysManager.h"

#include <cmath>

#include "adaptors/kernel/BXUtils.h"
#include "features/clones/CloneFeatureFinderUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

using Method = CloneCSysConstructionMethod;

// What each method stands on.
struct MethodData {
  // A list may be longer than this and the surplus is ignored. Zero, as for None, means that no
  // frame can be built.
  std::size_t entities = 0;                     // of a candidate
  EntityClass entityClass = EntityClass::None;  // of the edge or the face that gives the axis; any when there is none
};

MethodData GetMethodData(Method method) {
  switch (method) {
    // Two, although three references are set: the vertex of a candidate is not handed in but found
    // by means of endFlag_.
    case Method::EdgeAndVertex:
      return {2};
    case Method::CircularEdgeOnly:
      return {2, EntityClass::Circle};
    case Method::EllipseEdgeOnly:
      return {2, EntityClass::Ellipse};
    case Method::SingleConeFaceOnly:
      return {1, EntityClass::Cone};
    case Method::SingleCylinderFaceOnly:
      return {1, EntityClass::Cylinder};
    case Method::SingleSphereFaceOnly:
      return {1, EntityClass::Sphere};
    case Method::SingleTorusFaceOnly:
      return {1, EntityClass::Torus};
    case Method::TwoCircles:
      return {3, EntityClass::Circle};
    case Method::MultiRegionOrientableSurface:
      return {3, EntityClass::Cone};
    case Method::MultiRegionOrientableCurve:
      return {3};
    case Method::None:
      break;
  }
  return {};
}

// Along the axis, from where the cone has its own radius.
double GetHeightOfRadius(const GeometryDefinition& cone, double radius) {
  // With a radius of 3 at the cone's position and a tangent of 0.5, radius 7 lies (7 - 3) / 0.5 =
  // 8 along the axis. The half angle must not be zero.
  return (radius - cone.radius) / std::tan(cone.halfAngle);
}

}  // namespace

void CloneSampleFeatureCsysManager::SetMethod(Method method, Entities references) {
  method_ = method;
  references_ = std::move(references);
  // The flag is 0 when the reference vertex is the first one of the edge, otherwise 1.
  // ConstructAtVertex reads it, so it has to be known before the sample's frame is built below.
  if (method_ == Method::EdgeAndVertex && references_.size() > 2) {
    const KernelTags vertices = BXUtils().EdgeGetVertices(references_[1].first);
    endFlag_ = !vertices.empty() && vertices.front() != references_[2].first;
  }
  GeometryDefinition cone;
  if (method_ == Method::SingleConeFaceOnly && !references_.empty() &&
      bodies_.EntityGetGlobalGeometryDefinition(references_[0], cone) == EntityClass::Cone) {
    // The radius is taken at the middle of the reference face. With radius 5, tangent 0.5 and the
    // middle 4 up the axis, coneLevel_ is 7, and GetHeightOfRadius leads back from 7 to the height
    // 4.
    const double height = DotProduct(GetMiddle(references_[0]) - cone.position, cone.axis);
    coneLevel_ = cone.radius + std::tan(cone.halfAngle) * height;
  }
  sample_ = ConstructCoordinateSystem(references_);
}

std::optional<CloneCoordinateSystem> CloneSampleFeatureCsysManager::GenerateCandidateCoordinateSystem(
    const std::vector<PlacedEntity>& entities) const {
  // A sample frame also proves that references_ is long enough, and the recipes index it without a
  // check of their own.
  return sample_ ? ConstructCoordinateSystem(entities) : std::nullopt;
}

std::optional<CloneCoordinateSystem> CloneSampleFeatureCsysManager::ConstructCoordinateSystem(
    const Entities& entities) const {
  const std::size_t count = GetMethodData(method_).entities;
  if (count == 0 || entities.size() < count) return {};
  if (method_ == Method::EdgeAndVertex) return ConstructAtVertex(entities[0], entities[1]);
  if (count == 1) return ConstructOnFace(entities[0]);
  return count == 2 ? ConstructOnEdge(entities[0], entities[1]) : ConstructTowardsPoint(entities);
}

// The second direction is out of the face. At a tolerant vertex the edge leaves the face a little.
std::optional<CloneCoordinateSystem> CloneSampleFeatureCsysManager::ConstructAtVertex(const PlacedEntity& face,
                                                                                      const PlacedEntity& edge) const {
  using Utils = CloneFeatureFinderUtils;
  // The sample passes through here too, with its own face and edge as the candidate. Zero means
  // that no vertex corresponds.
  const int vertex =
      Utils::GetCandidateEquivalentVertex(references_[0].first, references_[1].first, endFlag_, face.first, edge.first);
  BXUtils kernel;
  Dir along, normal;
  if (!vertex || !Utils::EdgeGetOrientedDirection(face.first, edge.first, vertex, along)) return {};
  const Vec position = kernel.VertexGetPosition(vertex);
  Vec onFace = position;
  // The normal is evaluated at the nearest point of the face, while the origin of the frame stays
  // at the vertex itself.
  if (kernel.VertexIsTolerant(vertex) && !kernel.FaceGetClosestPosition(face.first, position, &onFace)) return {};
  if (!kernel.FaceEvaluateAtPosition(face.first, onFace, &normal)) return {};
  // Crossing twice leaves the part of the normal that is square to the edge. For along (1, 0, 0)
  // and normal (0.6, 0, 0.8), across is (0, -0.8, 0) and the second product (0, 0, 0.8). If the
  // two are parallel there is no such part, hence the test.
  const Vec across = CrossProduct(along, normal);
  if (across.IsZero()) return {};
  // Everything up to here is in the coordinates of the body, so the placement is applied once, at
  // the end.
  const Xform& placement = bodies_.GetInstanceTransform(face);
  return Csys{placement * position, placement * along, placement * Dir(CrossProduct(across, along))};
}

std::optional<CloneCoordinateSystem> CloneSampleFeatureCsysManager::ConstructOnEdge(const PlacedEntity& face,
                                                                                    const PlacedEntity& edge) const {
  GeometryDefinition curve;
  const EntityClass entityClass = bodies_.EntityGetGlobalGeometryDefinition(edge, curve);
  if (entityClass != GetMethodData(method_).entityClass) return {};
  // The curve's own axis may point either way. Tying it to the sense in which the face uses the
  // edge makes sample and candidate comparable.
  const Dir axis = BXUtils().FaceEdgeGetCurveSense(face.first, edge.first) ? curve.axis : -curve.axis;
  if (entityClass == EntityClass::Ellipse) return Csys{curve.position, axis, curve.refDirection};
  // Arcs are laid on one another by their middles.
  Vec middle;
  // A full circle without vertices has no distinguished point, so its second direction is
  // arbitrary and the turn about the axis stays open.
  const bool isArc = BXUtils().EdgeCountVertices(edge.first) > 0 && BXUtils().EdgeGetMidPosition(edge.first, middle);
  const Dir across(bodies_.GetInstanceTransform(edge) * middle - curve.position);
  return Csys{curve.position, axis, isArc ? across : GetArbitraryPerpendicularDir(axis)};
}

std::optional<CloneCoordinateSystem> CloneSampleFeatureCsysManager::ConstructOnFace(const PlacedEntity& face) const {
  GeometryDefinition surface;
  const EntityClass entityClass = bodies_.EntityGetGlobalGeometryDefinition(face, surface);
  if (entityClass != GetMethodData(method_).entityClass) return {};
  Vec origin = surface.position;
  Dir axis = surface.axis;
  if (entityClass == EntityClass::Cylinder) {
    // The position in a cylinder's definition may be anywhere on its axis. The middle of the face,
    // dropped onto the axis, ties the origin to the face instead.
    origin = ProjectPointOnLine(GetMiddle(face), surface.position, axis);
  } else if (entityClass == EntityClass::Cone) {
    // Equal cones can be defined at different radii, so the origin goes to where this one is as
    // wide as the sample at coneLevel_.
    origin += Vec(axis) * GetHeightOfRadius(surface, coneLevel_);
  } else if (entityClass == EntityClass::Sphere) {
    // A sphere has no axis of its own that matters here, so the line from the middle of the face
    // to the centre serves as one.
    axis = Dir(origin - GetMiddle(face));
  }
  return Csys{origin, axis, GetArbitraryPerpendicularDir(axis)};
}

Vec CloneSampleFeatureCsysManager::GetMiddle(const PlacedEntity& face) const {
  Vec middle;
  Dir normal;
  BXUtils().FaceGetMidPointAndNormal(face.first, middle, normal);
  return bodies_.GetInstanceTransform(face) * middle;
}

// About the axis of the first edge, or of a cone, and square to a point that lies off it.
std::optional<CloneCoordinateSystem> CloneSampleFeatureCsysManager::ConstructTowardsPoint(
    const Entities& entities) const {
  // The main entity is the cone face itself or the edge after it. The face at index 0 decides the
  // sense of a round edge.
  const std::size_t main = method_ == Method::MultiRegionOrientableSurface ? 0 : 1;
  Vec origin, point;
  Dir axis;
  if (!EntityGetGlobalPosition(entities[main], references_[main], origin)) return {};
  if (!EntityGetGlobalOrientation(entities[main], entities[0], axis)) return {};
  if (!EntityGetGlobalPosition(entities[2], references_[2], point)) return {};
  // For an origin at zero, axis (0, 0, 1) and point (3, 0, 5), this is (0, 3, 0): the height of
  // the point has no influence. A point on the axis gives zero and fixes no direction.
  const Vec across = CrossProduct(axis, point - origin);
  if (across.IsZero()) return {};
  return Csys{origin, axis, Dir(across)};
}

bool CloneSampleFeatureCsysManager::EntityGetGlobalPosition(const PlacedEntity& entity, const PlacedEntity& reference,
                                                            Vec& position) const {
  bool hasPosition = false, isOrientable = false;
  EntityGivesPositionAndOrientation(entity.first, hasPosition, isOrientable);
  if (!hasPosition) return false;
  GeometryDefinition geometry, other;
  // The reference itself needs no shift, as it has its own radius at its own position. Another
  // cone must have the same half angle, or equal radii would not mean equal places.
  if (bodies_.EntityGetGlobalGeometryDefinition(entity, geometry) == EntityClass::Cone && entity != reference) {
    if (bodies_.EntityGetGlobalGeometryDefinition(reference, other) != EntityClass::Cone) return false;
    if (!IsEqualLinear(geometry.halfAngle, other.halfAngle)) return false;
    geometry.position += Vec(geometry.axis) * GetHeightOfRadius(geometry, other.radius);
  }
  position = geometry.position;
  return true;
}

bool CloneSampleFeatureCsysManager::EntityGetGlobalOrientation(const PlacedEntity& entity,
                                                               const PlacedEntity& reference, Dir& direction) const {
  GeometryDefinition geometry;
  const EntityClass entityClass = bodies_.EntityGetGlobalGeometryDefinition(entity, geometry);
  BXUtils kernel;
  const bool isRoundEdge = entityClass == EntityClass::Circle || entityClass == EntityClass::Ellipse;
  // Without a face there is no loop to give the edge a sense, and the call fails.
  if (isRoundEdge && kernel.EntityIsFace(reference.first)) {
    direction = kernel.FaceEdgeGetCurveSense(reference.first, entity.first) ? geometry.axis : -geometry.axis;
    return true;
  }
  if (entityClass != EntityClass::Cone) return false;
  direction = geometry.axis;
  return true;
}

void CloneSampleFeatureCsysManager::EntityGivesPositionAndOrientation(int entity, bool& hasPosition,
                                                                      bool& isOrientable) {
  const EntityClass entityClass = BXUtils().EntityGetGeometryClass(entity);
  // Lines, planes and cylinders get neither, because the position in their definition can slide
  // along them without changing their shape.
  isOrientable =
      entityClass == EntityClass::Cone || entityClass == EntityClass::Circle || entityClass == EntityClass::Ellipse;
  hasPosition = isOrientable || entityClass == EntityClass::Sphere || entityClass == EntityClass::Torus;
}

std::vector<Xform> CloneSampleFeatureCsysManager::GetCandidateTransformUsingCandidateCsys(
    const CloneCoordinateSystem& candidate) const {
  std::vector<Xform> transforms;
  if (!sample_) return transforms;
  const auto add = [&](const Dir& second) {
    Xform transform;
    if (CloneFeatureFinderUtils::CalculateTransform(transform, candidate.origin, sample_->origin, second,
                                                    sample_->second, candidate.first, sample_->first)) {
      transforms.push_back(transform);
    }
  };
  // A transform that cannot be calculated is left out, so the result may be empty even with a
  // valid candidate frame.
  add(candidate.second);
  if (method_ == Method::EllipseEdgeOnly) add(-candidate.second);
  return transforms;
}

std::vector<Xform> CloneSampleFeatureCsysManager::GetCandidateTransformUsingCandidate(
    const CloneFeatureCandidate& candidate) const {
  // Only a face and an edge are passed, so the methods that need three entities yield no
  // transforms here. They need a frame made from a full list of images.
  const auto csys = GenerateCandidateCoordinateSystem({candidate.face, candidate.edge});
  return csys ? GetCandidateTransformUsingCandidateCsys(*csys) : std::vector<Xform>();
}

std::optional<std::vector<PlacedEntity>> CloneSampleFeatureCsysManager::MapReferenceEntities(
    const FaceMap& faces, const EdgeMap& edges) const {
  BXUtils kernel;
  std::vector<PlacedEntity> images;
  for (const PlacedEntity& reference : references_) {
    const bool isFace = kernel.EntityIsFace(reference.first);
    // Vertices are passed over. For EdgeAndVertex this leaves the face and the edge, in that
    // order, which is what ConstructCoordinateSystem expects.
    if (!isFace && !kernel.EntityIsEdge(reference.first)) continue;
    const auto& map = isFace ? faces : edges;
    const auto image = map.find(reference);
    // One missing image voids the whole result, since a gap would shift the later entities to the
    // wrong index.
    if (image == map.end()) return {};
    images.push_back(image->second);
  }
  return images;
}

}  // namespace VOVERAD019
