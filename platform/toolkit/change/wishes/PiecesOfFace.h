// Faces on one surface that had lain apart, and where they belong now that they have been changed as one.
#pragma once

#include <span>
#include <vector>

#include "kernel/geometry/Transform.h"
#include "toolkit/change/reading/Around.h"

namespace toolkit {

class PiecesOfFace {
 public:
  // Faces of a net, and the edges between them.
  PiecesOfFace(const Net& before, std::span<const int> pieces, std::span<const int> seams);

  // Takes them along to where some faces of a net are now. Of the ways on which they may have gone that counts which
  // leads their rim nearest to the rim there: what slides along itself may have left it behind, and what only follows
  // others has no motion of its own.
  void Follow(const Net& now, std::span<const int> parts, std::vector<kernel::Transform> ways);
  // That which lay at a place, or nearest to it, by its number.
  int At(const kernel::Vec3& place) const;

  // Where the line of a seam runs over a face, from rim to rim, and parts what had been several pieces. One on which a
  // piece had met itself leads from one rim to another.
  struct Seam {
    kernel::CurvePtr curve;
    std::vector<kernel::Interval> places;
  };
  Seam SeamOver(const Net& now, int part, int seam) const;
  kernel::Vec3 MiddleOf(int seam) const;

 private:
  kernel::CurvePtr CurveOn(const kernel::SurfacePtr& surface, int seam) const;
  bool MeetsItself(int seam) const;  // a piece there

  Net net_;                 // of the pieces alone
  std::vector<int> seams_;  // edges there
};

}  // namespace toolkit
