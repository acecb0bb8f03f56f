// Faces that are deleted though something stands in them that stays, as the ground of a pocket with holes.
#pragma once

#include <map>
#include <span>
#include <vector>

namespace toolkit {

// All by their tags.
struct Grounds {
  std::map<int, int> levels;           // by ground: the face that closes over it, and over all that goes with it
  std::vector<int> fillets, chamfers;  // round the mouths of the holes
};
// Of some faces of a body that go together. Where several levels may close over a ground, the nearest is the first
// choice; after the last one there are no grounds.
Grounds FindGrounds(std::span<const int> faces, int choice);

}  // namespace toolkit
