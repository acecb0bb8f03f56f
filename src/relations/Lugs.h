#pragma once

namespace VOVERAD019 {

class Interaction;

// A drawn arc that is said to be about a bore is a lug. When it goes or gets stouter its sides lean, and the lugs at
// their other ends stay.

// Whether a line is such a side. All lines of its outline are, or none: where one ends elsewhere, has a told angle, or
// is parallel or square to another one, the arcs round the corners of a plate, whose sides keep their directions.
bool LeansBetweenLugs(Interaction& interaction, int line);

// The bore of a lug that has such a side; 0 for any other edge, and where more says where the lug is, as a bolt circle.
int FindBoreThatStays(Interaction& interaction, int arc);

}  // namespace VOVERAD019
