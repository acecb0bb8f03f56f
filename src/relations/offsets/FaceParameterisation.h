#pragma once

#include <utility>
#include <vector>

#include "geometry/Interval.h"
#include "relations/offsets/UVLoop.h"

namespace VOVERAD019 {

class GeometryData;
struct Vec;

// Places where a whole line of parameters is one point of the surface. On the axis, those of spheres and of tori that
// meet it lie ahead or behind.
enum class SurfacePole { None, Apex, Ahead, Behind };

// The parameters of the surface's point nearest to the position. Angles count from its reference direction.
struct SurfaceParameters {
  UV uv;
  SurfacePole pole = SurfacePole::None;
};
SurfaceParameters ParameterisePosition(const GeometryData& surface, const Vec& position);

// The loops of a face in the parameters of a surface that is parallel to its own.
struct FaceLoops {
  struct Loop {
    int tag = 0;  // 0 for a pole that the face covers
    UVLoop points;
    bool isWinding = false;  // once round the surface
  };
  std::vector<Loop> loops;

  bool coversBothPoles = false;
  std::pair<double, double> poleValues;  // v at the pole ahead and the one behind
  int loopThroughPoles = 0;              // a loop that meets both
};
FaceLoops ParameteriseFaceBoundary(int face, const GeometryData& surface);

// A torus whose tube meets its axis has poles there.
bool HasPolesOnAxis(const GeometryData& surface);

}  // namespace VOVERAD019
