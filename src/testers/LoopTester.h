/*
 * Turns the edge list of a Loop into maps keyed by the reference of each edge, ordered by
 * TaggedEntityPtrLessThan, for its position and its two constrain modes.
 */
#pragma once

#include <map>

#include "interaction/Reference.h"
#include "interaction/base/Orderings.h"
#include "sheetmetal/Loop.h"

namespace VOVERAD019 {

class LoopTester {
 public:
  template <class Value>
  using ByEdge = std::map<Reference*, Value, TaggedEntityPtrLessThan>;

  static ByEdge<int> TestGetEdgeIndexMap(const Loop& loop) {
    ByEdge<int> indices;
    // The size before the insertion is the index. A repeated reference keeps its first index and
    // uses up none: A, B, A, C give 0, 1 and 2.
    for (const Loop::Edge& edge : loop.edges_) indices.emplace(edge.reference, static_cast<int>(indices.size()));
    return indices;
  }
  static ByEdge<Loop::ConstrainMode> TestGetStartConstrainModeMap(const Loop& loop) {
    return GetModes(loop, &Loop::Edge::start);
  }
  static ByEdge<Loop::ConstrainMode> TestGetEndConstrainModeMap(const Loop& loop) {
    return GetModes(loop, &Loop::Edge::end);
  }

 private:
  // The member pointer selects which end is read, so one loop serves both maps.
  static ByEdge<Loop::ConstrainMode> GetModes(const Loop& loop, Loop::ConstrainMode Loop::Edge::*end) {
    ByEdge<Loop::ConstrainMode> modes;
    for (const Loop::Edge& edge : loop.edges_) modes.emplace(edge.reference, edge.*end);
    return modes;
  }
};

}  // namespace VOVERAD019
