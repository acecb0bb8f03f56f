#pragma once

namespace VOVERAD019 {

class Interaction;
class ReplacementLookup;

// Takes occurrences out of patterns that have a face of another shape than the others, or one that stands elsewhere:
// neither could follow the other, as a hole that was drafted and a straight one. Faces count as what they are replaced
// by, and then the host may have said unlike things of two; without a lookup none are.
// False when all are alike.
bool LeaveUnlikeOccurrences(Interaction& interaction, ReplacementLookup* lookup);

}  // namespace VOVERAD019
