#pragma once

#include <vector>

#include "constraints/component.h"

// Where edges of a drawing run smoothly into each other.
namespace QS3X160000 {

// That they go on doing so, though no relation says it: a condition for each two, with the point where they meet last.
std::vector<Condition> FindSmoothJoints(const Component& component);
// How many that did so open now, the one that is dragged among them.
int CountKinks(const Component& component);
// Whether the ends of a line have passed each other beside an arc that it runs smoothly into: it would run back on
// that. Or they have met, since it looks where it did while others turn.
bool HasSpike(const Component& component);
// After half a turn a line lies as it did: whether the ends of one have passed each other, or a corner between two has
// its inside out.
bool HasTurnedOver(const Component& component);
// Else a line has an end that stays where it is when the others go.
bool KnowsAllEnds(const Component& component);
// Whether a corner has jumped to where its line leaves its circle again, though neither of them has moved.
bool HasJumped(const Component& component);

}  // namespace QS3X160000
