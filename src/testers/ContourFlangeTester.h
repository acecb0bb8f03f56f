#pragma once

#include "interaction/Reference.h"
#include "sheetmetal/ContourFlange.h"

namespace VOVERAD019 {

class ContourFlangeTester {
 public:
  // One of its references no longer knows the flange, and the validity check must tell: the first plate of the last
  // column (0), the first face on top of it (1) or the first base face (2).
  static void TestMakeInvalid(ContourFlange& flange, int which) {
    const ContourFlange::Layout& layout = flange.state_.layout;
    const ContourFlange::References& references = which == 0   ? layout.columns.back()
                                                  : which == 1 ? layout.tops.back()
                                                               : layout.bases;
    references.front()->RemoveUsingObject(&flange);
  }
  static void TestDestroyInvalid(ContourFlange& flange) { flange.Destroy(); }
  static void TestSetIsOpen(ContourFlange& flange) {
    flange.NotifyModified();
    flange.state_.layout.isOpen = true;
  }
};

}  // namespace VOVERAD019
