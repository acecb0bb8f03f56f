/*
 * Turns positions and face boundaries into the parameters u and v of a plane, cylinder, cone,
 * torus or sphere. ParameterisePosition builds a frame from the surface and picks the formula by
 * its type. ParameteriseFaceBoundary looks for poles that the face covers, then maps the points of
 * each loop and mends the loop where it meets a pole. Two geometries are at work: the shared
 * surface gives the parameters, while the face's own geometry, which may have another radius,
 * tells how far its poles lie from the centre.
 */
#include "relations/offsets/FaceParameterisation.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {
namespace {

constexpr double kLoopStep = std::numbers::pi / 10;

// The frame in which the surface has its parameters.
struct Frame {
  explicit Frame(const GeometryData& surface)
      : origin(surface.GetPosition()),
        axis(surface.GetDirection()),
        x(surface.GetReferenceDirection() ? *surface.GetReferenceDirection() : GetPerpendicularDir(axis)),
        y(CrossProduct(axis, x)) {}

  // The vector is normalised, so it must not have zero length. The cone, torus and sphere deal
  // with points on the axis before they ask for an angle.
  double GetAngle(const Vec& fromAxis) const { return GetAngleAboutAxis(x, Dir(fromAxis), axis); }
  double GetHeight(const Vec& position) const { return DotProduct(position - origin, axis); }
  Vec GetFromAxis(const Vec& position) const { return position - ProjectPointOnLine(position, origin, axis); }

  Vec origin;
  Dir axis, x, y;
};

// v tells how far along the cone, so that parallel cones have the same v where they face each other.
SurfaceParameters ParameteriseOnCone(const GeometryData& cone, const Frame& frame, const Vec& position) {
  // Moving a point at right angles to the slope leaves its distance along the slope unchanged,
  // which gives parallel cones the same v. Dividing by the cosine makes the formula agree with the
  // value on the axis: a point h from the apex has h * cos along any slope, thus v = h. With a
  // half angle of 60 degrees, a point 2 along the slope has v = 2 / 0.5 = 4.
  Vec apex;
  cone.GetConeApex(apex);
  const Vec fromAxis = frame.GetFromAxis(position);
  if (IsZeroLengthVec(fromAxis)) return {{0, DotProduct(position - apex, frame.axis)}, SurfacePole::Apex};
  const Dir outwards(fromAxis);
  const Dir along(std::cos(cone.GetHalfAngle()) * frame.axis + std::sin(cone.GetHalfAngle()) * outwards);
  return {{frame.GetAngle(fromAxis), DotProduct(position - apex, along) / std::cos(cone.GetHalfAngle())}};
}

SurfaceParameters ParameteriseOnTorus(const GeometryData& torus, const Frame& frame, const Vec& position) {
  const Vec fromAxis = frame.GetFromAxis(position);
  const bool isOnAxis = IsZeroLinear(fromAxis.Length());
  // A point on the axis has the same v whichever way is outwards, so any direction serves.
  const Dir outwards = isOnAxis ? frame.x : Dir(fromAxis);
  const Vec tubeCentre = frame.origin + torus.GetRadius() * outwards;
  const Dir tubeAxis(CrossProduct(frame.axis, outwards));
  const double v = GetAngleAboutAxis(outwards, Dir(position - tubeCentre), tubeAxis);
  if (isOnAxis) return {{0, v}, frame.GetHeight(position) > 0 ? SurfacePole::Ahead : SurfacePole::Behind};
  return {{frame.GetAngle(fromAxis), v}};
}

SurfaceParameters ParameteriseOnSphere(const Frame& frame, const Vec& position) {
  constexpr double kPole = std::numbers::pi / 2;
  const double latitude = kPole - AngleBetweenDirs(Dir(position - frame.origin), frame.axis);
  // At a pole u has no meaning and the vector from the axis vanishes, so u is set to 0.
  if (IsEqualAngular(std::abs(latitude), kPole)) {
    return {{0, latitude}, latitude > 0 ? SurfacePole::Ahead : SurfacePole::Behind};
  }
  return {{frame.GetAngle(frame.GetFromAxis(position)), latitude}};
}

// Turns the boundary of one face into loops of parameters.
class FaceParameterisation {
 public:
  FaceParameterisation(int face, const GeometryData& surface)
      : face_(face), surface_(surface), own_({face, nullptr}), sense_(kernel_.TopolGetGeometrySense(face)) {}

  FaceLoops Run() {
    // The poles come first, because Parameterise passes those on edges to the polyline.
    // CloseAtPole comes last, because it counts the winding loops. The result is moved out, so an
    // object serves for one run.
    const bool hasPoles = HasPolesOnAxis(own_);
    if (hasPoles) FindPoles();
    for (const KernelTag loop : kernel_.FaceGetLoops(face_)) {
      if (hasPoles) {
        AddLoopWithPoles(loop);
      } else if (surface_.GetType() == QOR::GeometricFindGeometryTypeCone) {
        AddLoopOfCone(loop);
      } else {
        AddLoop(loop);
      }
    }
    if (hasPoles) CloseAtPole();
    return std::move(result_);
  }

 private:
  struct Points {
    UVLoop uv;
    std::map<SurfacePole, int> poles;  // where the loop meets them
  };

  Points Parameterise(KernelTag loop) {
    std::vector<Vec> positions;
    kernel_.LoopGetPolyline(loop, kLoopStep, positions, &poleOnEdge_);
    Points points;
    for (const Vec& position : positions) {
      const SurfaceParameters parameters = ParameterisePosition(surface_, position);
      // The size before the point is added is the index that the point will get.
      if (parameters.pole != SurfacePole::None) points.poles[parameters.pole] = points.uv.GetSize();
      points.uv.points.push_back(parameters.uv);
    }
    return points;
  }

  void AddLoop(KernelTag loop) {
    const UVLoop uv = Parameterise(loop).uv;
    const bool isTorus = surface_.GetType() == QOR::GeometricFindGeometryTypeTorus;
    const bool isPlane = surface_.GetType() == QOR::GeometricFindGeometryTypePlane;
    result_.loops.push_back({loop, uv, !isPlane && (uv.IsWindingInU() || (isTorus && uv.IsWindingInV()))});
  }

  void AddLoopOfCone(KernelTag loop) {
    Points points = Parameterise(loop);
    const auto apex = points.poles.find(SurfacePole::Apex);
    // A loop without edges becomes a whole line of u at the v of its first point.
    if (kernel_.LoopGetEdges(loop).empty()) {
      points.uv = MakePoleLine(points.uv.points.empty() ? 0 : points.uv.points.front().v, sense_);
    } else if (apex != points.poles.end()) {
      points.uv.InsertUVBoxEdgeAtDegeneratePoint(apex->second, sense_);
    }
    result_.loops.push_back({loop, points.uv, points.uv.IsWindingInU()});
  }

  void FindPoles() {
    double height = own_.GetRadius();
    result_.poleValues = {std::numbers::pi / 2, -std::numbers::pi / 2};
    if (own_.GetType() == QOR::GeometricFindGeometryTypeTorus) {
      // The tube crosses the axis at this angle to either side of v = pi. With radii 1 and 2 the
      // angle is pi / 3, the poles lie 2 * sin(pi / 3) = 1.73 from the centre, and v is 4 pi / 3
      // ahead and 2 pi / 3 behind. The clamp keeps acos defined when the radii are equal but for
      // the tolerance.
      const double angle = std::acos(std::clamp(own_.GetRadius() / own_.GetMinorRadius(), -1.0, 1.0));
      height = own_.GetMinorRadius() * std::sin(angle);
      result_.poleValues = {std::numbers::pi + angle, std::numbers::pi - angle};
    }
    // The poles of a tube that only touches its axis are one.
    const Vec toPole = height * surface_.GetDirection();
    hasPoleAhead_ = !IsZeroLinear(height) && FindPole(surface_.GetPosition() + toPole);
    hasPoleBehind_ = FindPole(surface_.GetPosition() - toPole);
    result_.coversBothPoles = hasPoleAhead_ && hasPoleBehind_;
  }

  bool FindPole(const Vec& position) {
    KernelTag topol = 0;
    if (!kernel_.FaceContainsVectors(face_, position, &topol)) return false;
    // Parameterise notices a pole where a point of the polyline lies on it, so a pole on an edge
    // is kept for the polyline call.
    if (kernel_.EntityIsEdge(topol)) poleOnEdge_[topol].push_back(position);
    return true;
  }

  void AddLoopWithPoles(KernelTag loop) {
    if (kernel_.LoopGetEdges(loop).empty()) return;
    Points points = Parameterise(loop);
    if (points.poles.size() == 2) result_.loopThroughPoles = loop;
    std::vector<std::pair<int, bool>> lines;
    // On a sphere with sense_ set, the line at the pole behind runs with growing u and the one
    // ahead with falling u, which is anticlockwise around what lies between them.
    for (const auto& [pole, index] : points.poles) lines.emplace_back(index, (pole == SurfacePole::Behind) == sense_);
    std::ranges::sort(lines, std::greater());  // the later one first, so that the other stays in its place
    for (const auto& [index, increasing] : lines) points.uv.InsertUVBoxEdgeAtDegeneratePoint(index, increasing);
    result_.loops.push_back({loop, points.uv, points.uv.IsWindingInU()});
  }

  // A cap has one loop. Its pole is the other side of what it covers.
  void CloseAtPole() {
    if (std::ranges::count(result_.loops, true, &FaceLoops::Loop::isWinding) != 1) return;
    bool increasing = true;
    std::ranges::find(result_.loops, true, &FaceLoops::Loop::isWinding)->points.IsWindingInU(&increasing);
    const double v = hasPoleBehind_ ? result_.poleValues.second : result_.poleValues.first;
    // The line runs against the loop, since two winding loops are later joined if they go opposite
    // ways. A loop with growing u and the pole behind on a sphere give a line from u = 2 pi to 0
    // at v = -pi / 2.
    result_.loops.push_back({0, MakePoleLine(v, !increasing), true});
  }

  static UVLoop MakePoleLine(double v, bool increasing) {
    return UVLoop(increasing ? std::vector<UV>{{0, v}, {kTurn, v}} : std::vector<UV>{{kTurn, v}, {0, v}});
  }

  BXUtils kernel_;
  const int face_;
  const GeometryData& surface_;
  const GeometryData own_;
  const bool sense_;
  std::map<KernelTag, std::vector<Vec>> poleOnEdge_;
  bool hasPoleAhead_ = false;
  bool hasPoleBehind_ = false;
  FaceLoops result_;
};

}  // namespace

SurfaceParameters ParameterisePosition(const GeometryData& surface, const Vec& position) {
  const Frame frame(surface);
  switch (surface.GetType()) {
    case QOR::GeometricFindGeometryTypePlane:
      return {{DotProduct(position - frame.origin, frame.x), DotProduct(position - frame.origin, frame.y)}};
    case QOR::GeometricFindGeometryTypeCylinder:
      return {{frame.GetAngle(frame.GetFromAxis(position)), frame.GetHeight(position)}};
    case QOR::GeometricFindGeometryTypeCone:
      return ParameteriseOnCone(surface, frame, position);
    case QOR::GeometricFindGeometryTypeTorus:
      return ParameteriseOnTorus(surface, frame, position);
    case QOR::GeometricFindGeometryTypeSphere:
      return ParameteriseOnSphere(frame, position);
    default:
      return {};
  }
}

FaceLoops ParameteriseFaceBoundary(int face, const GeometryData& surface) {
  return FaceParameterisation(face, surface).Run();
}

bool HasPolesOnAxis(const GeometryData& surface) {
  if (surface.GetType() != QOR::GeometricFindGeometryTypeTorus) {
    return surface.GetType() == QOR::GeometricFindGeometryTypeSphere;
  }
  // Radii of 1 and 2 give poles, 5 and 2 do not. Equal radii count too, as the tube then touches
  // the axis.
  return IsNonNegativeLinear(surface.GetMinorRadius() - std::abs(surface.GetRadius()));
}

}  // namespace VOVERAD019
