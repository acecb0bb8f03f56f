/*
 * Reads a corner's attribute and replaces both its base references through Corner::Change rather
 * than by a bare write.
 */
#pragma once

#include "sheetmetal/Corner.h"

namespace VOVERAD019 {

class CornerTester {
 public:
  static int TestGetAttributeFromCPF(const Corner& corner) { return corner.GetAttribute(); }
  static void TestSetBaseRefs(Corner& corner, Reference* first, Reference* second) {
    corner.Change([&] { corner.state_.bases = {first, second}; });
  }
};

}  // namespace VOVERAD019
