// Round holes: what turns about one axis, faces it and opens in another face.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "kernel/geometry/Intersect.h"

namespace kernel {

struct Hole {
  struct Segment {
    int type = 0;  // BX::HoleSegment
    double depth = 0, value = 0;
    std::vector<int> faces;
    int surface = 0;  // of the faces; 0 behind the face that a hole opens in
  };
  Frame frame;  // from the opening into the material
  double depth = 0;
  std::vector<Segment> segments;    // first and last mark the ends
  std::vector<CurvePiece> outline;  // from the opening on, in the half-plane of the reference direction
};

struct HoleDetail {
  std::vector<int> faces;
  int type = 0;  // BX::DetailType
};
// What turns about nearly the same axis, within the tolerances, belongs together.
std::vector<HoleDetail> FindHoles(int body, double linear = kLinear, double angular = kAngular);

// Walks from the opening to the far end; of two openings from that in the under, else from that whose face has the
// smaller identifier. None when the faces are no plain hole.
std::optional<Hole> ReadHole(std::span<const int> faces, int under = 0);

}  // namespace kernel
