#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "relations/offsets/NormalisedEntityBoundary.h"

namespace VOVERAD019 {

// What an edge covers of a line, as distances along it, or of a circle, as angles in [0, 2 pi].
class NormalisedEdgeBoundary : public NormalisedEntityBoundary {
 public:
  explicit NormalisedEdgeBoundary(std::vector<Interval> intervals) : intervals_(std::move(intervals)) {}
  static std::unique_ptr<NormalisedEdgeBoundary> Create(int edge, const GeometryData& geometry);

  double ComputeOverlap(std::span<const NormalisedEntityBoundary* const> others,
                        const GeometryData& geometry) const override;

 private:
  std::vector<Interval> intervals_;
};

}  // namespace VOVERAD019
