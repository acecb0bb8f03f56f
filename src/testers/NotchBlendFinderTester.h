#pragma once

#include "features/blends/NotchBlendFinder.h"

namespace VOVERAD019 {

class NotchBlendFinderTester {
 public:
  static const auto& TestGetNotchCache(const NotchBlendFinder& finder) { return finder.candidates_; }
  static const auto& TestGetNotchChainCache(const NotchBlendFinder& finder) { return finder.chains_; }
};

}  // namespace VOVERAD019
