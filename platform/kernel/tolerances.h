// How exact a model is: one limit for each question, and every layer asks here. What decides about a model takes these.
// Sharper limits are for the rounding within one computation alone: places that were read, moved or solved have more.
#pragma once

#include <algorithm>

namespace kernel {

constexpr double kLinear = 1e-8;    // places and lengths closer than this are equal
constexpr double kAngular = 1e-11;  // directions that planes, axes and lines have of their own are equal when closer
constexpr double kSmooth = 1e-6;    // sine below which faces or edges go on into each other where they meet

// For directions that are worked out over so short a distance: they are only as exact as the places at its ends.
constexpr double AngularOver(double distance) {
  return distance > 0 ? std::clamp(kLinear / distance, kAngular, 1 - kAngular) : kAngular;
}

// The same as kSmooth where one of two edges is as curved as a circle of this radius: small ones are less exact. Who
// looks for smooth joints, who solves them and who judges what has become of them all ask here.
constexpr double SmoothOver(double radius) { return std::max(kSmooth, AngularOver(radius)); }

}  // namespace kernel
