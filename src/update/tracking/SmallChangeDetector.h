#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "geometry/Dir.h"
#include "geometry/EntityClass.h"
#include "host/Operations.h"

namespace VOVERAD019 {

class BXUtils;
class Interaction;
class TrackingManager;

// Finds what an update has changed by next to nothing: more than the tolerances, and less than the host's thresholds.
class SmallChangeDetector {
 public:
  explicit SmallChangeDetector(Interaction& interaction);
  ~SmallChangeDetector();

  void RecordEntityData(const std::set<int>& entities);  // before each of its changes
  void ProcessTrackingData(TrackingManager& tracking);   // after it
  QOR::SmallChangeReport BuildReport(const QOR::SmallChangeData& thresholds, std::set<int>* moved = nullptr) const;

 private:
  friend class SmallChangeDetectorTester;

  struct Shape {
    EntityClass kind = EntityClass::None;
    Vec position;
    Dir direction;
    Dir secondDirection;
    double radius = 0;
    double minorRadius = 0;
    double halfAngle = 0;
  };
  struct Entity {
    Shape shape;                // as it was first recorded
    std::vector<int> products;  // what it became, besides itself
  };

  std::optional<Shape> GetShape(int entity) const;
  static QOR::SmallChangeData Compare(const Shape& before, const Shape& after);

  Interaction& interaction_;
  std::map<int, Entity> entities_;
  std::vector<int> recorded_;
};

}  // namespace VOVERAD019
