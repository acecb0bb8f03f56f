#pragma once

#include <vector>

namespace VOVERAD019 {

class FoundData;

// Found things that contradict each other.
class OverdefinedGroupUnit {
 public:
  std::vector<FoundData*> foundData;
  int iteration = 0;  // of the relaxing that let them go
};

class OverdefinedRegionUnit {
 public:
  std::vector<OverdefinedGroupUnit> groups;
};

// Whether the kind of a found thing allows to let it go. What the host's features stand for stays.
bool IsOfRelaxableKind(const FoundData& data);

}  // namespace VOVERAD019
