#pragma once

#include "geometry/CanonicalPlane.h"
#include "relations/finder/GeometricFinder.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

// Finds the planes that hold the axes of two entities and the direction of a reference that the host has named. While
// the seed stays, targets in one plane get the same plane.
class GeometricFinder::CoplaxisFinder {
 public:
  explicit CoplaxisFinder(GeometricFinder& finder) : finder_(finder) {}

  void Initialise();  // with the references of the finder's options
  void Clear();       // the references stay
  bool HasReferences() const { return !references_.empty(); }

  // The seed first, then one target after the other.
  void SetupFrom(const RefDefPair& pair, const FoundRelationshipData* record = nullptr);
  void SetupTo(const RefDefPair& pair, const FoundRelationshipData* record = nullptr);
  // One entry for each plane. Parallel axes lie in a plane of their own: it has the index -1.
  std::vector<FoundRelationshipAuxInfo> FindCoplaxisBetween(const GeometryData& from, const GeometryData& to);

 private:
  struct Plane {
    CanonicalPlane plane;
    PairSet references;  // whose directions it holds
  };
  // A reference that can be used with the seed.
  struct Reference {
    GeometryData geometry;
    bool isParallel = false;  // to the seed's axis; any plane through the axis holds its direction
    std::set<int> planes;     // otherwise the one of seed and reference; for a parallel one those of the targets
  };

  int FindOrAddPlane(const CanonicalPlane& plane, Reference& reference);
  std::optional<CanonicalPlane> GetPlaneThroughAxes(const GeometryData& reference) const;

  GeometricFinder& finder_;
  std::vector<GeometryData> references_;
  GeometryData from_;
  GeometryData to_;
  std::vector<Plane> planes_;
  std::vector<Reference> seedReferences_;
  std::vector<Reference*> candidates_;  // those of the seed that the target has not been searched for
};

}  // namespace VOVERAD019
