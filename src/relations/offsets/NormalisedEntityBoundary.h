#pragma once

#include <memory>
#include <span>
#include <vector>

#include "geometry/Interval.h"

namespace VOVERAD019 {

class GeometryData;

// What an entity covers of a geometry that it shares with others, such as the planes parallel to its own. So they can
// be laid over each other.
class NormalisedEntityBoundary {
 public:
  virtual ~NormalisedEntityBoundary() = default;

  // Of a face on a surface, or an edge on a line or a circle; null for any other.
  static std::unique_ptr<NormalisedEntityBoundary> Create(int entity, const GeometryData& geometry);

  // How much of it the others cover together, as a length on the geometry. All must be made for the same one.
  virtual double ComputeOverlap(std::span<const NormalisedEntityBoundary* const> others,
                                const GeometryData& geometry) const = 0;
};

// Sorted, and apart from each other.
std::vector<Interval> UnionIntervals(std::vector<Interval> intervals);
double GetTotalWidth(const std::vector<Interval>& intervals);

}  // namespace VOVERAD019
