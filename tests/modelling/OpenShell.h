#pragma once

#include "support/Kernel.h"
#include "toolkit/kym.h"

// Hollows a block out from below, to walls of 2; false when that fails.
inline bool HollowFromBelow(int block) {
  int bottom = FaceAt(block, {50, 30, 0});
  KYM_BODY_hollow_o_s options;
  options.piercedCount = 1, options.pierced = &bottom;
  return KYM_BODY_hollow(block, 0, 2, 1e-6, &options, nullptr) == 0;
}
