#pragma once

#include <utility>

namespace VOVERAD019 {

class Bond;
class Mirror;
class Reference;

// Two entities that are mirror images of each other.
class SolverMirrorSymmetryPair {
 public:
  virtual ~SolverMirrorSymmetryPair() = default;

  bool Matches(const Mirror* mirror, const std::pair<Reference*, Reference*>& references) const;
  Bond* GetBond() const;
};

}  // namespace VOVERAD019
