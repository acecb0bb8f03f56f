#pragma once

#include <vector>

// Folded sheets, 2 thick: a level base with a corner at the origin and flanges that stand up along its sides, on bends
// with radii 3 and 5, to z = 40.

// Stands on one side of the base: 0 in front, 1 on the right, 2 behind, 3 on the left. Places run along the sides, once
// around the base. A bend may be longer than what stands on it, and end at slits in the base, which are 2 wide.
struct FoldedFlange {
  int side;
  double bendFrom, bendTo;
  double from, to;
  double slits = 0;  // how deep they are
};

int MakeFoldedSheet(double x, double y, const std::vector<FoldedFlange>& flanges);  // one flange for a side at most
// The base 75 x 60 with a flange on the right, as wide as it: their ends are one face on either side.
int MakeFoldedBar();
// The base 100 x 60, with A on the right, from y = 10 to 45, and B behind, from x = 10 to 85. Their bends are longer by
// 5 at both ends.
int MakeCornerSheet();
// The base 100 x 100 with an upright on each side, 80 wide, and a lip on top of that, 12 long and turned out by a right
// angle on another such bend. The lips end aslant, 13 from each other.
int MakeMitredRing();
// A base 99 x 99 with flanges on the right and behind, from 10 to 93 along them, whose lips are turned in over the base
// on another such bend, with the top at z = 40 and their ends at x = 85 and y = 85. The lips end aslant, each 10 from
// the plane x = y.
int MakeLippedCorner();
// A level plate and one that stands up on its right, 105 wide and high and 40 deep, on a bend between them. On the
// front of each stands a flange, on another such bend. Both lie in one plane and end aslant, each 12.02 from the plane
// that halves the angle between the plates, through the axis of their bend.
int MakeBoxCorner();
// Such plates, whose flanges lead away from each other and end where the bend between the plates begins.
int MakeFlaredBox();
// A level plate and one that stands up on its right, 105 long, 60 high and 40 deep, on a bend between them. A slot runs
// across the bend, from x = 80 to z = 30 and from y = 15 to 25.
int MakeSlottedBend();
