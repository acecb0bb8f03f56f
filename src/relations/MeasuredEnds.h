#pragma once

#include <set>
#include <vector>

namespace VOVERAD019 {

class Interaction;
class Relation;

// Whether an edit can drive its value.
bool HasValue(const Relation& relation);

// Whether it holds two ends apart by a number.
bool MeasuresDistance(const Relation& relation);

// Between which entities a relation measures. Its direction is none of them, and a length has the corners of its edge.
std::vector<int> GetMeasuredEnds(const Relation& relation);

// Whether a distance would count to the wrong side of an end that was a plane and gets round: the near side counts, and
// the face may lie on the far one. `shapes` names for each end what has its shape, itself or what takes its place.
bool CountsToWrongSide(const Relation& relation, int end, const std::vector<int>& shapes);

// The faces for which such an end stands: itself, those on which an edge or a corner lies, and those that a section
// shows by it.
std::vector<int> GetFacesAt(const Interaction& interaction, int end);

// The same, but what a blend rests on in its place, as it only follows that.
std::set<int> GetLeadingFaces(Interaction& interaction, int end);

}  // namespace VOVERAD019
