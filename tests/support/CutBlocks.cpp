/*
 * Lists the faces of two bevelled solids as polygons, hands them to a NetBuilder one by one and
 * commits the net as a body. Corners run counter-clockwise seen from outside, and faces that meet
 * repeat the same places, which is how the builder comes to share their vertices and edges.
 */
#include "support/CutBlocks.h"

#include <vector>

#include "kernel/bx.h"
#include "support/Kernel.h"

// The three named points span the small triangle that replaces the corner: they lie in the plane x
// - y + z = 110, while the uncut corner (100, 0, 20) would give 120. The cuts shorten the bottom,
// the back and the left side by a corner, so those have five.
int MakeCutCorner() {
  const Vec3 top{95, 5, 20}, side{100, 5, 15}, front{95, 0, 15};
  NetBuilder builder(BX::BodyType::Solid);
  for (const std::vector<Vec3>& corners :
       std::vector<std::vector<Vec3>>{{{0, 5, 20}, top, {95, 60, 20}, {0, 60, 20}},
                                      {{100, 5, 0}, {100, 60, 0}, {100, 60, 15}, side},
                                      {{0, 0, 0}, {95, 0, 0}, front, {0, 0, 15}},
                                      {top, side, {100, 60, 15}, {95, 60, 20}},
                                      {{0, 0, 15}, front, top, {0, 5, 20}},
                                      {{95, 0, 0}, {100, 5, 0}, side, front},
                                      {front, side, top},
                                      {{0, 0, 0}, {0, 60, 0}, {100, 60, 0}, {100, 5, 0}, {95, 0, 0}},
                                      {{0, 60, 0}, {0, 60, 20}, {95, 60, 20}, {100, 60, 15}, {100, 60, 0}},
                                      {{0, 0, 0}, {0, 0, 15}, {0, 5, 20}, {0, 60, 20}, {0, 60, 0}}}) {
    builder.Polygon(corners);
  }
  return builder.Commit();
}

// The top shrinks by 5 on each side, to x from 5 to 95 and y from 5 to 55, and the walls stop at z
// = 15.
int MakeCutRim() {
  NetBuilder builder(BX::BodyType::Solid);
  for (const std::vector<Vec3>& corners :
       std::vector<std::vector<Vec3>>{{{5, 5, 20}, {95, 5, 20}, {95, 55, 20}, {5, 55, 20}},
                                      {{0, 0, 15}, {100, 0, 15}, {95, 5, 20}, {5, 5, 20}},
                                      {{100, 0, 15}, {100, 60, 15}, {95, 55, 20}, {95, 5, 20}},
                                      {{100, 60, 15}, {0, 60, 15}, {5, 55, 20}, {95, 55, 20}},
                                      {{0, 60, 15}, {0, 0, 15}, {5, 5, 20}, {5, 55, 20}},
                                      {{0, 0, 0}, {100, 0, 0}, {100, 0, 15}, {0, 0, 15}},
                                      {{100, 0, 0}, {100, 60, 0}, {100, 60, 15}, {100, 0, 15}},
                                      {{100, 60, 0}, {0, 60, 0}, {0, 60, 15}, {100, 60, 15}},
                                      {{0, 60, 0}, {0, 0, 0}, {0, 0, 15}, {0, 60, 15}},
                                      {{0, 0, 0}, {0, 60, 0}, {100, 60, 0}, {100, 0, 0}}}) {
    builder.Polygon(corners);
  }
  return builder.Commit();
}
