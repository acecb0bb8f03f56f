#pragma once

#include <span>
#include <vector>

#include "kernel/bx_records.h"
#include "kernel/geometry/Box.h"

namespace kernel {

// One cause, one fault: what follows from it is not told. At most so many; 0: all.
std::vector<BX_FAULT_s> CheckBody(int body, int most);
std::vector<BX_FAULT_s> CheckEdge(int edge);
int CountShells(int body);  // of a solid: two for each piece, and for each room within one
bool IsInOnePiece(int body);
// A face of a solid that looks into the material of another piece of it, since one lies within the other or both are in
// one place, or behind which the material has no end; 0: there is none. Only some faces have changed, which lay in a
// box before. Where faces run through each other the check of a net tells.
int FindOverlap(int body, std::span<const int> faces, const Box& before = {});
// Whether the material behind the faces of a solid has an end. It has none where only the walls of a hole are left.
bool HoldsMaterial(int solid);
// Splines with a cusp, and those that cross themselves.
std::vector<BX_FAULT_s> CheckGeometry(int geometry);

}  // namespace kernel
