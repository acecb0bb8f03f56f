#pragma once

#include <vector>

#include "interaction/Instance.h"
#include "sheetmetal/Section.h"

namespace VOVERAD019 {

class SectionTester {
 public:
  // Unchecked, and beside the faces that may be set.
  static void TestSetBodiesForInstance(Section& section, Instance* instance, const std::vector<QORBody>& bodies) {
    section.NotifyModified();
    section.state_.parts[instance].partBodies = bodies;
  }
};

}  // namespace VOVERAD019
