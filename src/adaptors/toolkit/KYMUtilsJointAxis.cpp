/*
 * Finds the axis of a joint between two plates, and a point in the middle of the bend on that
 * axis. For planar plates it prefers the cylinder of a matching inner bend face; otherwise it
 * intersects the planes of two facing layers, shifted according to the axis type. Other plates
 * take the axis from the bend or contact edge already in the model. Result codes steer the flow:
 * Failed from the intersection leads on to the existing bend, while other errors go straight back
 * to the caller. Outputs are written through HandOut on success only.
 */
#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <ranges>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/toolkit/FeatureMultipleBodyParameters.h"
#include "adaptors/toolkit/ToolkitCall.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"

// The line about which two plates bend, and the middle of the bend on it. The toolkit knows a joint's radius and where
// its axis is to lie; the line itself comes from the model.
namespace VOVERAD019 {

namespace {

using Result = QOR::ResultType;
using FacePair = std::pair<KernelTag, KernelTag>;

// Position may be any point on the line; it is not the middle of the bend.
struct Axis {
  Vec position;
  Dir direction;
};

// The order of the fields matters: GetJointAxisFromPlanarLayers fills them by position.
struct Joint {
  KernelTag plate = 0;
  KernelTag otherPlate = 0;
  QOR::ConnectorAxisType axisType = QOR::ConnectorAxisTypeDefault;
  double radius = 0;
};

// Where the axis lies when the joint leaves that to its caller, the fallback says.
Result AskAxisType(QOR::Version version, KernelTag tag, QOR::ConnectorAxisType fallback, Joint& joint) {
  Result result = QOR::ResultTypeSuccess;
  const int token = KYMUtils::AskJointAxisType(version, tag, &result);
  if (result != QOR::ResultTypeSuccess) return result;
  int isUnknown = 0;
  joint.axisType = KYMUtils::GetConnectorAxisType(token, &isUnknown);
  if (isUnknown) return QOR::ResultTypeNotFound;
  // The joint's own choice wins over the fallback. If both are Default the answer is NotFound, so
  // after success the type is never Default.
  if (joint.axisType == QOR::ConnectorAxisTypeDefault) joint.axisType = fallback;
  if (joint.axisType == QOR::ConnectorAxisTypeDefault) return QOR::ResultTypeNotFound;
  joint.radius = KYMUtils::AskJointRadius(version, tag, &result);
  return result;
}

// The layer faces of both plates, first sides first.
Result AskLayers(QOR::Version version, const Joint& joint, std::array<KernelTags, 2>& layers) {
  Result result = QOR::ResultTypeSuccess;
  layers[0] = KYMUtils::AskPlateLayerFaces(version, joint.plate, &result);
  // The second plate is asked only if the first succeeded, since it writes to the same result and
  // would hide the error.
  if (result == QOR::ResultTypeSuccess) {
    layers[1] = KYMUtils::AskPlateLayerFaces(version, joint.otherPlate, &result);
  }
  return result;
}

bool ArePlanar(QOR::Version version, const Joint& joint) {
  return KYMUtils::AskPlateLayerGeometryClass(version, joint.plate) == EntityClass::Plane &&
         KYMUtils::AskPlateLayerGeometryClass(version, joint.otherPlate) == EntityClass::Plane;
}

bool IsPlaneOrCylinder(EntityClass entityClass) {
  return entityClass == EntityClass::Plane || entityClass == EntityClass::Cylinder;
}

// Works for cylinders and lines alike, because both are described by a position and an axis. The
// output stays untouched on failure.
bool ReadAxis(KernelTag cylinderOrLine, Axis& axis) {
  GeometryDefinition definition;
  if (BXUtils().EntityGetGeometryDefinition(cylinderOrLine, definition) == EntityClass::None) return false;
  axis = {definition.position, definition.axis};
  return true;
}

// Layer faces that lie next to each other.

// A straight edge of a layer face.
struct LayerEdge {
  KernelTag face = 0;
  Vec linePoint;
  Dir direction;
  Vec start;
  Vec end;
};

std::vector<LayerEdge> StraightEdges(const KernelTags& layers) {
  BXUtils bx;
  std::map<KernelTag, KernelTag> faceOf;
  for (const KernelTag face : layers) {
    // An edge shared by two layer faces is kept once, with the face that came first, as emplace
    // does not overwrite.
    for (const KernelTag edge : bx.FaceGetEdges(face)) faceOf.emplace(edge, face);
  }
  std::vector<LayerEdge> edges;
  for (const auto& [edge, face] : faceOf) {
    GeometryDefinition line;
    if (bx.EntityGetGeometryDefinition(edge, line) != EntityClass::Line) continue;
    const std::vector<Vec> ends = bx.EdgeGetVertexPositions(edge);
    // Edges without two end positions are left out, as they have no stretch to compare.
    if (ends.size() == 2) edges.push_back({face, line.position, line.axis, ends[0], ends[1]});
  }
  return edges;
}

// The part of a line that an edge covers when it is seen from the line. An edge across it covers nothing.
std::optional<Interval> CoveredPart(const LayerEdge& edge, const Axis& line) {
  if (!AreDirsParallel(edge.direction, line.direction)) return std::nullopt;
  // Measures both ends along the line. For a line through the origin along x, an edge from x = 5
  // to x = 2 covers 2 to 5, whichever way it runs.
  const double a = DotProduct(edge.start - line.position, line.direction);
  const double b = DotProduct(edge.end - line.position, line.direction);
  // Dropping empty stretches keeps the lengths above 0, which FindFacingLayerFaces divides by.
  if (a == b) return std::nullopt;
  return Interval{std::min(a, b), std::max(a, b)};
}

double Length(const Interval& interval) { return interval.high - interval.low; }

// How far two layer faces lie in front of each other: more than 0 inside a bend, less outside.
double InFrontOfEachOther(const FacePair& faces) {
  BXUtils bx;
  const auto inFrontOf = [&](KernelTag plane, KernelTag face) {
    const std::vector<KernelTag> vertices = bx.FaceGetVertices(face);
    double sum = 0;
    for (const KernelTag vertex : vertices) {
      // Signed distance of the vertex from the other plane, positive on the side the normal points
      // to. Vertices at 0, 0, 10 and 10 average to 5; with the normal reversed, to -5.
      sum += DotProduct(bx.VertexGetPosition(vertex) - bx.FaceGetPlanePosition(plane), bx.FaceGetPlaneNormal(plane));
    }
    return vertices.empty() ? 0 : sum / static_cast<double>(vertices.size());
  };
  return inFrontOf(faces.first, faces.second) + inFrontOf(faces.second, faces.first);
}

// One layer face of each plate: those whose straight edges run together the most, the nearest of these. At a sharp
// corner the inner and the outer ones are equally near: the inner ones count.
bool FindFacingLayerFaces(const std::array<KernelTags, 2>& layers, FacePair& faces) {
  if (layers[0].empty() || layers[1].empty()) return false;
  BXUtils bx;
  Axis planes[2];
  for (int i = 0; i < 2; ++i) {
    // The first layer stands for the direction of its plate. The exact place of the line found
    // from it is unimportant, as both edges are measured from the same origin and a shift cancels
    // out.
    if (!bx.FaceGetPlaneData(layers[i].front(), planes[i].direction, &planes[i].position)) return false;
  }
  Axis line;
  const bool intersect = IntersectPlanes(planes[0].position, planes[0].direction, planes[1].position,
                                         planes[1].direction, &line.position, &line.direction);

  struct EdgePair {
    const LayerEdge* edge;
    const LayerEdge* otherEdge;
  };
  std::vector<EdgePair> candidates;
  double best = 0;
  // The candidates hold pointers into these two vectors, so both must stay unchanged until the end
  // of the method.
  const std::vector<LayerEdge> edges = StraightEdges(layers[0]);
  const std::vector<LayerEdge> otherEdges = StraightEdges(layers[1]);
  for (const LayerEdge& edge : edges) {
    // Plates that lie parallel have no line in common: each edge is compared along itself.
    const Axis along = intersect ? line : Axis{edge.linePoint, edge.direction};
    const std::optional<Interval> part = CoveredPart(edge, along);
    if (!part) continue;
    for (const LayerEdge& otherEdge : otherEdges) {
      const std::optional<Interval> otherPart = CoveredPart(otherEdge, along);
      if (!otherPart) continue;
      // Negative when the two stretches lie apart.
      const double common = std::min(part->high, otherPart->high) - std::max(part->low, otherPart->low);
      // Stretches 0 to 10 and 4 to 8 have 4 in common. On intersecting plates that is divided by
      // the shorter one and gives 1; on parallel plates it is divided by the first edge's length
      // and gives 0.4.
      const double overlap =
          intersect ? common / std::min(Length(*part), Length(*otherPart)) : std::max(common, 0.0) / Length(*part);
      // A clearly better overlap starts the list afresh and an equal one joins it. As best starts
      // at 0, pairs that merely touch are kept until a better one turns up.
      if (IsLessLinear(best, overlap)) {
        best = overlap;
        candidates = {{&edge, &otherEdge}};
      } else if (IsEqualLinear(best, overlap)) {
        candidates.push_back({&edge, &otherEdge});
      }
    }
  }
  double distance = 0;
  // With no comparable straight edges, the faces are those between which the minimum distance is
  // found.
  if (candidates.empty()) return bx.TopolsGetMinimumDistance(layers[0], layers[1], distance, &faces);
  const auto distanceOf = [](const EdgePair& pair) {
    return DistancePointToLine(pair.edge->linePoint, pair.otherEdge->linePoint, pair.otherEdge->direction);
  };
  const auto facesOf = [](const EdgePair& pair) { return FacePair(pair.edge->face, pair.otherEdge->face); };
  const double nearest = std::ranges::min(candidates | std::views::transform(distanceOf));
  // The nearest pair equals itself and is never removed, so front() below has something to return.
  std::erase_if(candidates, [&](const EdgePair& pair) { return !IsEqualLinear(distanceOf(pair), nearest); });
  faces = facesOf(candidates.front());
  if (candidates.size() > 1) {
    // Equally near pairs are told apart by how far their faces lie in front of each other; the
    // largest sum is the inner pair.
    faces = facesOf(*std::ranges::max_element(candidates, {},
                                              [&](const EdgePair& pair) { return InFrontOfEachOther(facesOf(pair)); }));
  }
  return true;
}

// The inner bend face.

bool GetSingleComplexFeature(FeatureMultipleBodyParameters& parameters, KernelTag face, KernelTag& feature) {
  const QOR::Version version = parameters.GetVersion();
  KernelTags features;
  // The features arrive reduced by the same Parameters, so FindInnerBendFace can compare those of
  // two faces by tag.
  if (!KYMUtils::AskTopolFeatures(version, face, parameters, features)) return false;
  std::erase_if(features, [&](KernelTag candidate) {
    return !KYMUtils::IsFeatureOfType(version, candidate, KYM::FeatureType::Complex);
  });
  // None or several complex features leave it open which one the bend belongs to, so both count as
  // failure.
  if (features.size() != 1) return false;
  feature = features.front();
  return true;
}

// The smaller of the two cylinders that lie next to layers of both plates and belong to one complex feature; 0 without.
KernelTag FindInnerBendFace(FeatureMultipleBodyParameters& parameters, const std::array<KernelTags, 2>& layers) {
  BXUtils bx;
  KernelTagSet around[2];
  for (int i = 0; i < 2; ++i) {
    // Collects the neighbours of all layers of one plate. A bend face must appear in the sets of
    // both plates.
    for (const KernelTag face : layers[i]) around[i].merge(bx.FaceCollectAdjacentFaces(face));
  }
  KernelTags bends;
  KernelTags surfaces;
  for (const KernelTag face : around[0]) {
    if (!around[1].contains(face) || !bx.FaceIsCylindrical(face)) continue;
    const KernelTag surface = bx.TopolGetGeometry(face);
    const auto isSame = [&](KernelTag known) { return bx.GeometryIsCoincident(known, surface); };
    // Faces on the same cylinder count once, so a bend face split into pieces does not look like
    // several bends.
    if (std::ranges::any_of(surfaces, isSame)) continue;
    bends.push_back(face);
    surfaces.push_back(surface);
  }
  // An inner and an outer cylinder are expected. Any other number is treated as no bend.
  if (bends.size() != 2) return 0;
  KernelTag features[2] = {};
  for (int i = 0; i < 2; ++i) {
    if (!GetSingleComplexFeature(parameters, bends[i], features[i])) return 0;
  }
  if (features[0] != features[1]) return 0;
  // Radii 5 and 3 differ by 2, which is above the tolerance, so the second is chosen. Equal radii
  // give the first.
  return bx.EntityGetRadius(bends[0]) - bx.EntityGetRadius(bends[1]) < LinearTolerance ? bends[0] : bends[1];
}

// A joint that keeps its distance from the inner layers bends about the axis of its inner face, when the radii agree.
bool IsBentAbout(const Joint& joint, KernelTag bendFace) {
  return joint.axisType == QOR::ConnectorAxisTypeInsidePlusOffset &&
         IsEqualLinear(BXUtils().EntityGetRadius(bendFace), joint.radius);
}

// Axes.

// How far the planes of the layers move outwards before they are intersected.
Result FindLayerOffset(const Joint& joint, double thickness, double& offset) {
  // With radius 3 and thickness 2 the offsets are 0 for Inside, 3 for InsidePlusOffset, -2 for
  // Outside and 1 for OutsidePlusOffset. A value outside the listed ones leaves the switch and is
  // NotAllowed.
  switch (joint.axisType) {
    case QOR::ConnectorAxisTypeDefault:
      return QOR::ResultTypeNotFound;
    case QOR::ConnectorAxisTypeInside:
      offset = 0;
      return QOR::ResultTypeSuccess;
    case QOR::ConnectorAxisTypeInsidePlusOffset:
      offset = joint.radius;
      return QOR::ResultTypeSuccess;
    case QOR::ConnectorAxisTypeOutside:
      offset = -thickness;
      return QOR::ResultTypeSuccess;
    case QOR::ConnectorAxisTypeOutsidePlusOffset:
      offset = joint.radius - thickness;
      return QOR::ResultTypeSuccess;
  }
  return QOR::ResultTypeNotAllowed;
}

// Plates that meet in a sharp edge, one of them round.
Result FindSharpAxis(QOR::Version version, const Joint& joint, Axis& axis) {
  // A sharp edge has no room for a radius or an offset, so other joints are refused before the
  // model is searched.
  if (joint.axisType != QOR::ConnectorAxisTypeInside || !IsZeroLinear(joint.radius)) return QOR::ResultTypeNotAllowed;
  KernelTag inner = 0;
  KernelTag outer = 0;
  KernelTags contactEdges;
  KYMUtils::FindBendFacesOfPlates(version, joint.plate, joint.otherPlate, inner, outer, contactEdges);
  // If either bend face exists the plates are not joined by a sharp edge, and the contact edges
  // are ignored.
  const KernelTag edge = inner || outer ? 0 : KYMUtils::FindInnerContactEdge(contactEdges);
  return edge && ReadAxis(edge, axis) ? QOR::ResultTypeSuccess : QOR::ResultTypeNotAllowed;
}

Result FindAxisFromLayers(QOR::Version version, const Joint& joint, Axis& axis) {
  std::array<KernelTags, 2> layers;
  Result result = AskLayers(version, joint, layers);
  double thickness[2] = {};
  // Each question is asked only while the result is still a success, so the first error is the one
  // returned.
  if (result == QOR::ResultTypeSuccess) thickness[0] = KYMUtils::AskPlateThickness(version, joint.plate, &result);
  if (result == QOR::ResultTypeSuccess) thickness[1] = KYMUtils::AskPlateThickness(version, joint.otherPlate, &result);
  if (result != QOR::ResultTypeSuccess) return result;
  // A single thickness goes into the offset, so plates of different thickness have no axis here.
  if (!IsEqualLinear(thickness[0], thickness[1])) return QOR::ResultTypeNotFound;

  if (!ArePlanar(version, joint)) return FindSharpAxis(version, joint, axis);
  FacePair faces;
  if (!FindFacingLayerFaces(layers, faces)) return QOR::ResultTypeFailed;
  double offset = 0;
  result = FindLayerOffset(joint, thickness[0], offset);
  if (result != QOR::ResultTypeSuccess) return result;
  BXUtils bx;
  const Dir normal = bx.FaceGetPlaneNormal(faces.first);
  const Dir otherNormal = bx.FaceGetPlaneNormal(faces.second);
  // Each plane moves along its own normal before they are intersected. Planes x = 0 and y = 0 with
  // normals along +x and +y and an offset of 3 become x = 3 and y = 3, which meet in a line
  // through (3, 3) parallel to z.
  return IntersectPlanes(bx.FaceGetPlanePosition(faces.first) + offset * normal, normal,
                         bx.FaceGetPlanePosition(faces.second) + offset * otherNormal, otherNormal, &axis.position,
                         &axis.direction)
             ? QOR::ResultTypeSuccess
             : QOR::ResultTypeFailed;
}

// Of the bend as it is. It need not be named.
Result FindAxisOfBend(QOR::Version version, const Joint& joint, Axis& axis, KernelTags* faces) {
  KernelTag inner = 0;
  KernelTag outer = 0;
  KernelTags contactEdges;
  KYMUtils::FindBendFacesOfPlates(version, joint.plate, joint.otherPlate, inner, outer, contactEdges);
  // The inner bend face gives its cylinder axis. Without one, the inner contact edge itself is the
  // axis.
  const KernelTag carrier = inner ? inner : KYMUtils::FindInnerContactEdge(contactEdges);
  if (carrier == 0 || !ReadAxis(carrier, axis)) return QOR::ResultTypeFailed;
  BXUtils bx;
  // The faces follow the carrier: the neighbours of the bend face, or the faces that meet in the
  // edge.
  if (faces) *faces = inner ? bx.FaceGetAdjacentFaces(inner) : bx.EdgeGetFaces(carrier);
  return QOR::ResultTypeSuccess;
}

// The layers of a hem do not meet.
Result FindAxisOfUnnamedBend(QOR::Version version, const Joint& joint, Axis& axis) {
  const Result result = FindAxisFromLayers(version, joint, axis);
  // Only Failed, as when the shifted planes do not intersect, leads on to the existing bend.
  // NotFound and NotAllowed are kept, so plates of unequal thickness do not get an axis this way.
  return result == QOR::ResultTypeFailed ? FindAxisOfBend(version, joint, axis, nullptr) : result;
}

// Of two planar plates.
Result FindAxisOfPlanes(FeatureMultipleBodyParameters& parameters, const Joint& joint, bool allowPlaneIntersection,
                        Axis& axis, KernelTags* faces) {
  if (joint.axisType == QOR::ConnectorAxisTypeInsidePlusOffset && !IsZeroLinear(joint.radius)) {
    std::array<KernelTags, 2> layers;
    const Result result = AskLayers(parameters.GetVersion(), joint, layers);
    if (result != QOR::ResultTypeSuccess) return result;
    const KernelTag bendFace = FindInnerBendFace(parameters, layers);
    // Each condition that fails leads on to the plane intersection below, if the caller allows it.
    if (bendFace && IsBentAbout(joint, bendFace) && ReadAxis(bendFace, axis)) {
      if (faces) *faces = BXUtils().FaceGetAdjacentFaces(bendFace);
      return QOR::ResultTypeSuccess;
    }
  }
  // This way does not fill faces, so the caller's list stays empty even on success.
  return allowPlaneIntersection ? FindAxisOfUnnamedBend(parameters.GetVersion(), joint, axis) : QOR::ResultTypeFailed;
}

Result FindJointAxis(FeatureMultipleBodyParameters& parameters, KernelTag tag, QOR::ConnectorAxisType fallback,
                     bool allowPlaneIntersection, Axis& axis, KernelTags* faces) {
  const QOR::Version version = parameters.GetVersion();
  Joint joint;
  Result result = QOR::ResultTypeSuccess;
  KYMUtils::AskJointPlates(version, tag, &joint.plate, &joint.otherPlate, &result);
  if (result != QOR::ResultTypeSuccess) return result;
  // Axis type and radius are asked for planar plates only. For the others the axis is read from
  // the bend as it stands, and the fallback plays no part.
  if (ArePlanar(version, joint)) {
    result = AskAxisType(version, tag, fallback, joint);
    if (result != QOR::ResultTypeSuccess) return result;
    return FindAxisOfPlanes(parameters, joint, allowPlaneIntersection, axis, faces);
  }
  if (!IsPlaneOrCylinder(KYMUtils::AskPlateLayerGeometryClass(version, joint.plate)) ||
      !IsPlaneOrCylinder(KYMUtils::AskPlateLayerGeometryClass(version, joint.otherPlate))) {
    return QOR::ResultTypeNotFound;
  }
  return FindAxisOfBend(version, joint, axis, faces);
}

// The middle of the bend.

// What the vertices of a face cover of the axis; nothing when it has none.
std::optional<Interval> AxialExtent(KernelTag face, const Axis& axis) {
  std::optional<Interval> extent;
  for (const KernelTag vertex : BXUtils().FaceGetVertices(face)) {
    const double along = DotProduct(BXUtils().VertexGetPosition(vertex) - axis.position, axis.direction);
    // The first vertex opens the interval and the later ones widen it. Starting from 0 instead
    // would wrongly include the axis position.
    if (!extent) extent = Interval{along, along};
    extent = Interval{std::min(extent->low, along), std::max(extent->high, along)};
  }
  return extent;
}

// The first layer of each plate next to the bend face; where there is no bend, the layers that face each other.
bool FindLayersAtBend(const std::array<KernelTags, 2>& layers, KernelTag bendFace, FacePair& faces) {
  const auto nextToBend = [&](const KernelTags& plate) {
    const auto face = std::ranges::find_if(
        plate, [&](KernelTag layer) { return bendFace && BXUtils().FacesAreAdjacent(layer, bendFace); });
    // A plate without a layer next to the bend gives 0. With bendFace 0 that holds for both
    // plates, and the facing layers are used.
    return face == plate.end() ? 0 : *face;
  };
  faces = {nextToBend(layers[0]), nextToBend(layers[1])};
  return faces.first || faces.second || FindFacingLayerFaces(layers, faces);
}

Result FindConstructionPoint(FeatureMultipleBodyParameters& parameters, KernelTag tag, QOR::ConnectorAxisType fallback,
                             Vec& point) {
  const QOR::Version version = parameters.GetVersion();
  Joint joint;
  Axis axis;
  // Asked before the plates are looked at, so here joints with round plates need a known axis type
  // too.
  Result result = AskAxisType(version, tag, fallback, joint);
  if (result != QOR::ResultTypeSuccess) return result;
  KYMUtils::AskJointPlates(version, tag, &joint.plate, &joint.otherPlate, &result);
  if (result != QOR::ResultTypeSuccess) return result;
  if (!ArePlanar(version, joint)) {
    result = FindJointAxis(parameters, tag, joint.axisType, true, axis, nullptr);
    // For round plates the point is the axis position as read from the model; no middle is worked
    // out.
    if (result == QOR::ResultTypeSuccess) point = axis.position;
    return result;
  }

  std::array<KernelTags, 2> layers;
  result = AskLayers(version, joint, layers);
  if (result != QOR::ResultTypeSuccess) return result;
  const KernelTag bendFace = FindInnerBendFace(parameters, layers);
  // The inner bend face supplies the axis only when type and radius agree with the joint.
  // Otherwise the axis is sought from the layers or the bend.
  if (!bendFace || !IsBentAbout(joint, bendFace) || !ReadAxis(bendFace, axis)) {
    result = FindAxisOfUnnamedBend(version, joint, axis);
    if (result != QOR::ResultTypeSuccess) return result;
  }
  // Uses the bend face even if the axis came from elsewhere, since only its extent along the axis
  // is needed.
  std::optional<Interval> extent = AxialExtent(bendFace, axis);
  if (!extent) {
    // The shorter of the two layers decides.
    FacePair faces;
    if (!FindLayersAtBend(layers, bendFace, faces)) return QOR::ResultTypeFailed;
    extent = AxialExtent(faces.first, axis);
    const std::optional<Interval> otherExtent = AxialExtent(faces.second, axis);
    if (!extent || !otherExtent) return QOR::ResultTypeFailed;
    // With layers covering 0 to 100 and 20 to 60, the second is shorter and puts the middle at 40.
    if (Length(*otherExtent) < Length(*extent)) extent = otherExtent;
  }
  // The interval is measured from the axis position, so its midpoint is added along the direction.
  point = axis.position + (extent->low + extent->high) / 2 * Vec(axis.direction);
  return QOR::ResultTypeSuccess;
}

// On any outcome but success the caller's position and direction keep their old values, and only
// result tells so.
void HandOut(Result outcome, const Axis& axis, Vec& position, Dir& direction, Result* result) {
  SetResult(result, outcome);
  if (outcome != QOR::ResultTypeSuccess) return;
  position = axis.position;
  direction = axis.direction;
}

}  // namespace

void KYMUtils::GetJointPositionAndDirection(Parameters& parameters, KernelTag joint, QOR::ConnectorAxisType fallback,
                                            Vec& position, Dir& direction, Result* result, bool allowPlaneIntersection,
                                            KernelTags* faces) {
  // Cleared up front, because several ways of finding the axis leave the list alone.
  if (faces) faces->clear();
  Axis axis;
  const Result outcome = FindJointAxis(parameters, joint, fallback, allowPlaneIntersection, axis, faces);
  HandOut(outcome, axis, position, direction, result);
}

void KYMUtils::GetJointAxisFromPlanarLayers(QOR::Version version, KernelTag firstPlate, KernelTag secondPlate,
                                            QOR::ConnectorAxisType axisType, double radius, Vec& position,
                                            Dir& direction, Result* result) {
  Axis axis;
  // Calls the layer search directly, so there is no fallback to an existing bend when the planes
  // do not intersect. A Default axis type is not replaced here and gives NotFound for planar
  // plates.
  const Result outcome = FindAxisFromLayers(version, {firstPlate, secondPlate, axisType, radius}, axis);
  HandOut(outcome, axis, position, direction, result);
}

Vec KYMUtils::GetJointConstructionPoint(Parameters& parameters, KernelTag joint, QOR::ConnectorAxisType fallback,
                                        Result& result) {
  // Assigned only on success, so result must be checked before the returned point is used.
  Vec point;
  result = FindConstructionPoint(parameters, joint, fallback, point);
  return point;
}

}  // namespace VOVERAD019
