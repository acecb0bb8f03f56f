/*
 * Lets tests run single steps of the helper that updates contour flange corners: finding a
 * symmetry plane, placing a corner and placing a flared one. Both placing calls take the seen set
 * and the changes by reference, so a test can pass the same two through several corners and
 * inspect them afterwards.
 */
#pragma once

#include <optional>
#include <set>

#include "sheetmetal/ContourFlangeCornerUpdateHelper.h"

namespace VOVERAD019 {

class ContourFlangeCornerUpdateHelperTester {
 public:
  using Helper = ContourFlangeCornerUpdateHelper;
  using Changes = EntityChangesForUpdate;

  // The result is empty when the helper yields no plane, so test it before use.
  static std::optional<OutwardPlane> TestCalculateSymmetryPlane(const Helper& helper, int column, int next,
                                                                const Changes& changes) {
    return helper.FindSymmetryPlane(column, next, changes);
  }
  static void TestComputePositionsForCFCornerThicknessFaces(Helper& helper, Corner& corner, int column, int row,
                                                            const CornerFaces& faces, std::set<int>& seen,
                                                            Changes& changes) {
    helper.PlaceCorner(corner, column, row, faces, seen, changes);
  }
  static void TestComputePositionsForFlaredCornerThicknessFaces(const Helper& helper, const Corner& corner,
                                                                const CornerFaces& faces, std::set<int>& seen,
                                                                Changes& changes) {
    helper.PlaceFlaredCorner(corner, faces, seen, changes);
  }
  // Writes the field alone; nothing else in the helper is brought up to date with it.
  static void TestSetContourFlangeEditType(Helper& helper, QOR::ContourFlangeEditType type) { helper.editType_ = type; }
};

}  // namespace VOVERAD019
