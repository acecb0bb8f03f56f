// What bounds the room beside faces that sink or rise on past their neighbours, and what they may come to there.
#pragma once

#include <optional>
#include <set>

#include "toolkit/change/reading/Shape.h"

namespace toolkit {

// A plane that bounds a room.
struct Bound {
  kernel::Vec3 place, outwards;
  int before = 0;  // the tag of the face with its back to the room, before which something stays
  double HeightOf(const kernel::Vec3& p) const { return Dot(p - place, outwards); }
};

// How a face lies beside another one: where its plane bounds the room, and whether the two make a ridge. None where it
// has no plane, or goes on into the other.
struct Neighbour {
  Bound bound;
  bool isRidge;
};
std::optional<Neighbour> NeighbourOf(const Shape& shape, int face, const Net::Fin& fin);

bool AreSame(const Bound& a, const Bound& b);
// None where two of them are parallel, or all run along one line.
std::optional<kernel::Vec3> CornerOf(const Bound& a, const Bound& b, const Bound& c);

// The faces that a growing one can come to over the ends of those beside it. Over a hole it does not come to what lies
// round that, nor the other way.
std::set<int> FacesInReach(const Shape& shape, int face);
// Faces that went, or got other edges.
std::set<int> TouchedOf(const Shape& shape, const Net& net);

}  // namespace toolkit
