#pragma once

#include <memory>
#include <vector>

#include "geometry/AlignedBox.h"
#include "relations/offsets/NormalisedEntityBoundary.h"

namespace VOVERAD019 {

// What a face covers of a surface, as boxes of its parameters that lie within one period.
class NormalisedFaceBoundary : public NormalisedEntityBoundary {
 public:
  struct Region {
    AlignedBox box;  // u and v as x and y
    std::vector<AlignedBox> holes;
  };

  explicit NormalisedFaceBoundary(std::vector<Region> regions);
  // Null when the face's loops bound no region of such a surface.
  static std::unique_ptr<NormalisedFaceBoundary> Create(int face, const GeometryData& geometry);

  const std::vector<Region>& GetBoundaryRegions() const { return regions_; }
  int GetRegionCount() const { return static_cast<int>(regions_.size()); }
  const AlignedBox& GetBoundingBox() const { return box_; }
  double ComputeOverlap(std::span<const NormalisedEntityBoundary* const> others,
                        const GeometryData& geometry) const override;

 private:
  std::vector<Region> regions_;
  AlignedBox box_;  // around all regions
};

}  // namespace VOVERAD019
