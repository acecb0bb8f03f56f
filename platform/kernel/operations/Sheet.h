#pragma once

#include <span>
#include <vector>

#include "kernel/geometry/Vector.h"
#include "kernel/model/Tracks.h"

namespace kernel {

struct SheetCopy {
  int body = 0;
  std::vector<TagPair> faces, edges;
};
// The faces of one body as a sheet of their own; edges between them stay shared. The source stays.
SheetCopy CopyAsSheet(std::span<const int> faces);
// Faces that hang together by edges, each set in the given order.
std::vector<std::vector<int>> ConnectedSets(std::span<const int> faces);

// A wire body becomes a sheet in place: each edge draws a face along the path. Answers edges with their faces.
std::vector<TagPair> SweepWire(int body, const Vec3& path);

// A sheet becomes a solid in place, by distances in front of its faces and behind them. Its faces must join smoothly.
void ThickenSheet(int body, double front, double back);

// Edges that no face is left to stay as wires. Answers the bodies that the other faces fall into, without the old one.
std::vector<int> DeleteFromSheet(std::span<const int> faces);
// Holes that no other face fills: their faces close over them.
void DeleteHoles(std::span<const int> loops);

}  // namespace kernel
