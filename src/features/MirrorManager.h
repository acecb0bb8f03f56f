#pragma once

#include <vector>

namespace VOVERAD019 {

class Reference;
struct RefDefPair;

// What the mirrors of one configure keep together.
class MirrorManager {
 public:
  // The groups of references that move as one with a face. Groups that overlap are one.
  std::vector<std::vector<Reference*>> FindRigidGroupsForRefDefPair(const RefDefPair& pair) const;
};

}  // namespace VOVERAD019
