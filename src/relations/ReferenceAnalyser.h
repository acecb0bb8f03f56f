#pragma once

#include <vector>

namespace VOVERAD019 {

class Interaction;
class Reference;

// Finds out where the entities of some references live, to tell whether the references fit together.
class ReferenceAnalyser {
 public:
  ReferenceAnalyser(Interaction* interaction, const std::vector<Reference*>& references);

  // Whether all name entities of bodies of one part, outside instances.
  bool IsSinglePart() const { return isSinglePart_; }

 private:
  bool isSinglePart_ = false;
};

}  // namespace VOVERAD019
