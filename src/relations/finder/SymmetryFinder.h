#pragma once

#include "geometry/AlignedBox.h"
#include "interaction/base/QORPart.h"
#include "relations/finder/GeometricFinder.h"
#include "solver/geometry/GeometryData.h"

namespace VOVERAD019 {

// Tells about which of the planes that the host has declared two entities are mirror images. It discovers none.
//
// What is placed by an instance, or belongs to no body, lies in the assembly; all else lies in its part. The two meet
// through an instance: a plane of the assembly is then seen from the part, or a part's plane from the assembly.
class GeometricFinder::SymmetryFinder {
 public:
  using PlaneSet = std::set<SymmetryPlaneDefPair, SymmetryPlaneDefPairLessThan>;

  explicit SymmetryFinder(GeometricFinder& finder) : finder_(finder) {}

  void Initialise(const GeometricFindOptions& options);
  void Clear();

  bool HasSymmetryPlanes() const { return !planes_.empty(); }
  Pairs GetSymmetryPlanes() const;                // each once, in the order of RefDefPairLessThan
  bool LieAllPlanesWith(const RefDefPair& pair);  // in its part, or with it in the assembly
  const GeometryData& GetPlane(const SymmetryPlaneDefPair& plane);
  // About the planes of its own space with which it is still to be searched.
  std::vector<GeometryData> GetImages(const RefDefPair& pair);
  // On which side of each plane the seeds of the operation lie; none when some plane lies in the assembly.
  const std::map<RefDefPair, int, RefDefPairLessThan>& GetSeedSenses() const { return seedSenses_; }

  // One seed with one target after the other. Records are looked up when they are not given.
  void SetupFromAndToGeometries(const RefDefPair& from, const FoundRelationshipData* fromRecord, const RefDefPair& to,
                                const FoundRelationshipData* toRecord);
  // Each plane, and whether the faces or edges are images too, not only their geometry.
  std::vector<std::pair<RefDefPair, bool>> FindSymmetryInSameSpace(const GeometryData& from, const GeometryData& to);
  // Also through instances. On demand the geometry alone decides.
  std::vector<SymmetryPlaneDefPair> FindSymmetryInAnySpace(const GeometryData& from, const GeometryData& to,
                                                           bool geometricOnly, const PlaneSet& excluded);

  // Where entities lie together: 1 where the normal points to, -1 behind the plane, 0 amid it. Images of each other
  // have the same distance and size.
  struct Side {
    int sense = 0;
    double distance = 0;
    double size = 0;
  };
  std::vector<Side> ComputeSensesAboutSymmetryPlanes(const Pairs& seeds,
                                                     const std::vector<SymmetryPlaneDefPair>& planes);

  // As the entities see them: those of the assembly through each instance of a part.
  std::vector<SymmetryPlaneDefPair> GetPlanesBetween(const GeometryData& from, const GeometryData& to);

 private:
  struct Space {
    bool isGlobal = false;
    QORPart part;
  };
  struct Plane {
    GeometryData geometry;
    Space space;
    std::map<Instance*, GeometryData, TaggedEntityPtrLessThan> seenInInstances;
  };
  using Images = std::map<RefDefPair, GeometryData, RefDefPairLessThan>;

  Space GetSpace(const RefDefPair& pair);
  // Those in its part, or with it in the assembly.
  std::vector<const std::pair<const RefDefPair, Plane>*> GetPlanesWith(const RefDefPair& pair);
  void SetupFromGeometry(const RefDefPair& from, const FoundRelationshipData* record);
  const Images& GetImagesInAnySpace(const GeometryData& from);
  bool IsSymmetryPossible(const GeometryData& from, const GeometryData& to, const GeometryData& plane,
                          const GeometryData* image);
  std::vector<Side> ComputeSidesOfAlignedPlanes(const Pairs& seeds, const std::vector<SymmetryPlaneDefPair>& planes);
  Side ComputeSide(const Pairs& seeds, const GeometryData& plane);

  GeometricFinder& finder_;
  std::map<RefDefPair, Plane, RefDefPairLessThan> planes_;
  std::map<QORBody, std::vector<Instance*>> bodyInstances_;
  std::map<RefDefPair, int, RefDefPairLessThan> seedSenses_;

  // The present pair, and the images of its first in the planes that are still to be searched.
  GeometryData from_;
  GeometryData to_;
  Images images_;
  PairSet openPlanes_;  // for both
  // The same for any space.
  GeometryData fromInAnySpace_;
  Images imagesInAnySpace_;
};

}  // namespace VOVERAD019
