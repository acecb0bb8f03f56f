#pragma once

#include <span>
#include <vector>

#include "kernel/geometry/Surface.h"
#include "kernel/model/Tracks.h"

namespace kernel {

struct SectionBody {
  int body = 0;              // 0: nothing was met
  bool isRefused = false;    // a face has no surface
  std::vector<TagPair> map;  // a cut face, or an edge in or through the tool, and its edge or vertex of the section
};
// Where surfaces cut faces, and edges without faces. The sources stay; all of the section is one body of wires.
SectionBody MakeSection(std::span<const int> faces, std::span<const int> wires, std::span<const SurfacePtr> tools);

}  // namespace kernel
