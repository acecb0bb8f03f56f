#pragma once

#include <functional>
#include <vector>

#include "constraints/newton.h"

// From where a solve sets out, when that is not where the geometry stands.
namespace QS3X160000 {

// Sizes and spacings that are given, by a value or through others that are equal, are had at once. What hangs on them
// then follows in few steps, however far it has to go. False when one would need to have two values.
bool StartSizes(Component& component);
// A point that is in the centre of its circle now, as one of both has been put there, tells no longer on which side it
// lies. So the other one sets out a little aside.
void LeaveCentres(Component& component);
// Copies about an axis whose spacing is driven turn at once: steps straight ahead would widen the ring.
void StartRings(Component& component);
// How far that has to go which is driven about an axis: the angle alone does not tell it.
double FindTurnedWay(const Component& component);
// What is to touch all round, but cannot with the sizes that it has now, does so on one side. False when nothing does.
bool TouchOnOneSide(Component& component);
// No small step turns an arc over: its centre would have to pass infinity. So the points on it go first, which `move`
// brings about, and it is put through its ends and the one that went farthest. Its middle goes along.
Component::State PutThroughPoints(Component& component, Newton& newton, const std::vector<Body>& start,
                                  const std::function<Component::State()>& move);

}  // namespace QS3X160000
