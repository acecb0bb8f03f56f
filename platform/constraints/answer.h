#pragma once

#include <vector>

#include "constraints/component.h"

// What an answer is like: the motion of a component since the start.
namespace QS3X160000 {

double TurnOf(const Component& component, const Body& body);  // as a length
// How far it goes, and how much it grows.
double WayOf(const Component& component, const Body& body);
// Of the one that goes farthest.
double LongestWay(const Component& component);
// Whether that is much farther than something was from its place.
inline bool GoesFar(const Component& component) { return LongestWay(component) > kFarther * component.off; }

bool IsResized(const Body& body);
// Of those that keep their size.
double LongestWayOfOthers(const Component& component, const std::vector<Body>& start);

// The bodies of which little is left, by a radius that nothing wants so small.
std::vector<size_t> ListWithered(const Component& component);
// Whether something round touches two flat sides that only shift.
bool IsBetweenSides(const Component& component, size_t round);
// So far that rules give way before that. A corner slides along its edges however far that takes it.
bool GoesAway(const Component& component, const Body& body);
// Whether nothing is left of what runs between two others, since these have become one: an arc between its ends or
// between lines, the flat between two round ends.
bool HasLostPiece(const Component& component);
// Whether a circle that runs smoothly into a line has changed to its other side, where the two no longer go on from
// each other.
bool HasChangedSides(const Component& component);
// Whether something has left the model or changed sides, or nothing is left of it.
bool LosesSomething(const Component& component);

}  // namespace QS3X160000
