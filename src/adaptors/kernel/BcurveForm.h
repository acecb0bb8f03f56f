#pragma once

#include <initializer_list>

#include "kernel/bx.h"

namespace VOVERAD019 {

// A B-curve in the kernel's own form. Its arrays are the kernel's memory and go with the scope.
struct BcurveForm : BX_BCURVE_sf_s {
  BcurveForm() = default;
  ~BcurveForm() {
    for (void* array : {static_cast<void*>(vertices), static_cast<void*>(multiplicities), static_cast<void*>(knots)}) {
      if (array) BX_MEMORY_free(array);
    }
  }
  BcurveForm(const BcurveForm&) = delete;
  BcurveForm& operator=(const BcurveForm&) = delete;
};

}  // namespace VOVERAD019
