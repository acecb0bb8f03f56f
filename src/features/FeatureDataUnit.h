#pragma once

#include <memory>
#include <vector>

#include "geometry/Dir.h"
#include "host/Enums.h"
#include "host/Names.h"

namespace VOVERAD019 {

struct Xform;

// A found feature: the faces that make it, those it sits on, and where it lies. Each kind adds what it knows.
class FeatureDataUnit {
 public:
  virtual ~FeatureDataUnit();

  // Whether the transform turns this feature to the way in which the other one lies, as exactly as it is known.
  virtual bool ConfirmOrientation(const Xform& transform, const FeatureDataUnit& other,
                                  double angularTolerance) const = 0;

  QOR::FindGeometricFeatureType type = QOR::FindGeometricFeatureTypeHole;
  Vec origin;
  Dir zAxis;
  Dir xAxis{1, 0, 0};
  std::vector<int> unders;
  std::vector<int> faces;
  QOR::PatternDataType patternType = QOR::PatternDataTypeRectangular;  // of a found pattern; the host is not told

  // Whatever the kind of pattern. Lists are equal in the same order only.
  bool operator==(const FeatureDataUnit& other) const;
  void PopulateFeatureData(QOR::FeatureData& data) const;  // all but the type

 protected:
  explicit FeatureDataUnit(QOR::FindGeometricFeatureType type) : type(type) {}
};

using FeatureDataUnits = std::vector<std::unique_ptr<FeatureDataUnit>>;

}  // namespace VOVERAD019
