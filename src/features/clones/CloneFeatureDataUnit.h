#pragma once

#include <utility>

#include "features/FeatureDataUnit.h"
#include "geometry/Xform.h"

namespace VOVERAD019 {

// An entity where a body is placed: its tag, and the index of the placement.
using PlacedEntity = std::pair<int, int>;

// Ties the features of one search together.
struct CloneSignatureUnit {
  int groupIdentifier = 0;
  bool operator==(const CloneSignatureUnit&) const = default;
};

// The sample of a search for copies, or one copy. Where the feature looks the same after a turn, it can be described
// in several ways: each has a transform, a mapping of the faces and, unless the feature is round, an X direction.
class CloneFeatureDataUnit : public FeatureDataUnit {
 public:
  CloneFeatureDataUnit() : FeatureDataUnit(QOR::FindGeometricFeatureTypeClone) {}

  void SetFacePairs(std::vector<PlacedEntity> pairs);
  const std::vector<PlacedEntity>& GetFacePairs() const { return facePairs_; }

  // Which of the X directions this one is, or 0.
  std::size_t CalculateOrientationIndex(const Dir& direction) const;
  bool ConfirmOrientation(const Xform& transform, const FeatureDataUnit& other, double angularTolerance) const override;

  void PopulateCloneFeatureData(QOR::CloneFeatureData& data) const;
  void PopulateCloneFeatureData(QOR::AssemblyCloneFeatureData& data) const;

  CloneSignatureUnit signature;
  std::vector<Dir> zDirections;
  std::vector<Dir> xDirections;
  std::vector<std::vector<int>> faceMappings;  // by face of the sample: the place of what falls onto it
  std::vector<Xform> transforms;               // onto the sample
  std::vector<int> neighbourFaces;             // around its own; the search for patterns fills it in

 private:
  void PopulateOrientations(QOR::FeatureData& data) const;

  std::vector<PlacedEntity> facePairs_;
};

}  // namespace VOVERAD019
