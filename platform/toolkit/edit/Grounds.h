// Faces that are deleted though something stands in them that stays, as the ground of a pocket with holes.
#pragma once

#include <span>
#include <vector>

namespace toolkit {

// All by their tags.
struct Grounds {
  struct Hole {
    int ground;
    int loop;   // of the ground
    int level;  // the face that closes over it there; the ground itself where none does: then the hole ends as it is
  };
  std::vector<Hole> holes;
  std::vector<int> fillets, chamfers;  // round the mouths of the holes
};
// Of some faces of a body that go together. Holes over which nothing closes count only when they are to end.
Grounds FindGrounds(std::span<const int> faces, bool endsHoles);
// What stands in a ground and does not reach up to the level that closes over it.
std::vector<int> FindBuried(std::span<const int> faces);

}  // namespace toolkit
