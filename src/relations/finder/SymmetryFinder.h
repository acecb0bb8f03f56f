#pragma once

#include "relations/finder/GeometricFinder.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

// Tells about which of the planes that the host has declared two entities are mirror images. It discovers none.
class GeometricFinder::SymmetryFinder {
 public:
  explicit SymmetryFinder(GeometricFinder& finder);
  ~SymmetryFinder();

  void Initialise(const GeometricFindOptions& options);
  void Clear();

  bool HasSymmetryPlanes() const { return !planes_.empty(); }
  void SetupFromAndToGeometries(const RefDefPair& from, const FoundRelationshipData* fromRecord, const RefDefPair& to,
                                const FoundRelationshipData* toRecord);
  // Each plane, and whether the match is exact.
  std::vector<std::pair<RefDefPair, bool>> FindSymmetryInSameSpace(const GeometryData& from, const GeometryData& to);

 private:
  GeometricFinder& finder_;
  std::map<RefDefPair, GeometryData, RefDefPairLessThan> planes_;
};

}  // namespace VOVERAD019
