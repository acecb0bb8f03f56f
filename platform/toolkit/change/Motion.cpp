/*
 * Compares motions, and joins those of several faces into one for what rests on them.
 */
#include "toolkit/change/Motion.h"

#include <algorithm>
#include <cmath>

namespace toolkit {

bool SameMotion(const kernel::Transform& a, const kernel::Transform& b) {
  for (int i = 0; i < 4; ++i)
    for (int k = 0; k < 4; ++k)
      if (std::abs(a.m[i][k] - b.m[i][k]) > 1e-12) return false;
  return true;
}

std::optional<Motion> MotionWith(const Motions& motions, std::span<const int> faces) {
  std::vector<kernel::Transform> distinct;
  for (const int face : faces) {
    if (!motions[face]) continue;
    const auto isKnown = [&](const kernel::Transform& known) { return SameMotion(known, *motions[face]); };
    // Equal motions count once: what rests on two faces that both moved by 5 moves by 5, not 10.
    if (std::none_of(distinct.begin(), distinct.end(), isKnown)) distinct.push_back(*motions[face]);
  }
  if (distinct.empty()) return std::nullopt;
  kernel::Transform all;
  for (const kernel::Transform& motion : distinct) all = all.Then(motion);
  // Marked as not exact even if only one motion was found.
  return Motion(all, false);
}

}  // namespace toolkit
