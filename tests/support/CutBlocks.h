#pragma once

// Blocks of 100 x 60 x 20 with a corner at the origin, whose edges are cut by 5.

// The three edges at (100, 0, 20), and their corner by the plane through the points where the cuts meet on the block's
// faces.
int MakeCutCorner();
int MakeCutRim();           // the four edges of the top
int MakeCutEdgeWithSlot();  // the one at (100, y, 20), which a slot across the block divides
