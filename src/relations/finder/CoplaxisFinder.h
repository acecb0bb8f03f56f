#pragma once

#include "relations/finder/GeometricFinder.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

// Finds the planes that hold the axes of two entities and the direction of a reference that the host has named.
class GeometricFinder::CoplaxisFinder {
 public:
  explicit CoplaxisFinder(GeometricFinder& finder) : finder_(finder) {}

  void Initialise();  // with the references of the finder's options
  void Clear();

  // The seed first, then one target after the other.
  void SetupFrom(const RefDefPair& pair, const FoundRelationshipData* record = nullptr);
  void SetupTo(const RefDefPair& pair, const FoundRelationshipData* record = nullptr);
  // One entry for each plane.
  std::vector<FoundRelationshipAuxInfo> FindCoplaxisBetween(const GeometryData& from, const GeometryData& to);

 private:
  GeometricFinder& finder_;
  std::vector<GeometryData> references_;
};

}  // namespace VOVERAD019
