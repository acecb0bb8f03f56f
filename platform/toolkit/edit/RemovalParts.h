// What goes together where faces are taken off a body. Nothing changes here.
#pragma once

#include <set>
#include <span>
#include <vector>

namespace toolkit {

using Parts = std::vector<std::vector<int>>;

// What stands on some plane faces or is sunk into them, each up to the planes in which it leaves a hole.
Parts FeaturesIn(std::span<const int> faces);
// Faces that touch, if only at a vertex.
Parts GroupsOf(std::span<const int> faces);
// The blends among the first faces, chain by chain, and the cut corners past which bevels run, each with what rests on
// it and goes, too. Link by link where one chain is all that goes, and bevel by bevel where nothing only comes along.
Parts ChainsIn(std::span<const int> faces, const std::set<int>& going);
// The two sides of each wall that runs one way, with the blends on them. What others that cross it leave is whole again
// when it is gone.
enum class Walls { BetweenPockets, Any };
Parts WallsIn(std::span<const int> faces, Walls which);

// What is left of something that stood there with the faces, as the end of a bend: no other face ends at its edges.
struct Hanging {
  std::set<int> faces;
  std::set<int> atCorners;  // others that still meet in a corner of one, as the walls and the ground of a pocket do
  std::set<int> ending;     // others that end at the faces that go
};
Hanging HangingOn(std::span<const int> faces);
// All blends that lead on from some faces, also those in strips, behind these.
std::vector<int> WithBlendsFrom(std::span<const int> faces);
// Fillets that end at some faces, with those that they meet.
std::vector<int> FilletsFrom(std::span<const int> faces);

}  // namespace toolkit
