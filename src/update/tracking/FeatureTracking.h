#pragma once

#include <vector>

#include "geometry/Xform.h"
#include "host/Enums.h"

namespace VOVERAD019 {

class TrackingManager;

struct FeatureTrackingEvent {
  QOR::FeatureTrackingEventType type = QOR::FeatureTrackingEventTypeTransformed;
  Xform transform;
  int newFeature = 0;         // when created
  std::vector<int> oldFaces;  // when deleted or delabelled
};

// What one call did to one feature, in the order of doing.
struct FeatureTrackingUnit {
  int identifier = 0;
  int feature = 0;
  std::vector<FeatureTrackingEvent> events;
};

// Puts the events of features on record.
class FeatureTrackingEventUnit {
 public:
  static void AddFeatureTrackingEventTransformed(TrackingManager& manager, int identifier, int feature,
                                                 const Xform& transform);
  static void AddFeatureTrackingEventCreated(TrackingManager& manager, int identifier, int feature);
  static void AddFeatureTrackingEventDeleted(TrackingManager& manager, int identifier, int feature,
                                             const std::vector<int>& oldFaces);
  static void AddFeatureTrackingEventDelabelled(TrackingManager& manager, int identifier, int feature,
                                                const std::vector<int>& oldFaces);
};

}  // namespace VOVERAD019
