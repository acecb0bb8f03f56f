#pragma once

namespace VOVERAD019 {

class Relation;

// Parallel and perpendicular are said of a plane itself: an axis that stands upright on it is perpendicular. Where the
// plane stands for a class of equal directions, or for a common plane of axes, they are said of its normal.
bool TakesPlanesByNormal(const Relation& relation);

}  // namespace VOVERAD019
