/*
 * Records entity data in a detector that it owns and lets tests read or replace that data. A
 * single entity can also be compared with an earlier state, which is done in a second, short-lived
 * detector so that the recorded data stays as it was.
 */
#pragma once

#include <map>
#include <set>
#include <utility>

#include "update/tracking/SmallChangeDetector.h"

namespace VOVERAD019 {

// Has a detector of its own.
class SmallChangeDetectorTester {
 public:
  using GeomData = SmallChangeDetector::Entity;
  using Cache = std::map<int, GeomData>;

  explicit SmallChangeDetectorTester(Interaction& interaction) : interaction_(interaction), detector_(interaction) {}

  // Used by TestProcessEntityForSmallChanges alone, so set them before it; the tracking call does
  // not pass them on.
  void SetThresholds(const QOR::SmallChangeData& thresholds) { thresholds_ = thresholds; }
  // A copy, so changing it has no effect until it is given back through SetGeomDataCache.
  Cache GetGeomDataCache() const { return detector_.entities_; }
  void SetGeomDataCache(Cache cache) { detector_.entities_ = std::move(cache); }

  void TestRecordEntityData(const std::set<int>& entities) { detector_.RecordEntityData(entities); }
  void TestProcessTrackingData(TrackingManager& tracking) { detector_.ProcessTrackingData(tracking); }
  // What has changed since the entity was like that.
  QOR::SmallChangeReport TestProcessEntityForSmallChanges(int entity, const GeomData& before) const {
    SmallChangeDetector detector(interaction_);
    detector.entities_ = {{entity, before}};
    // The entity is both given its old data and marked as recorded, so the report covers this one
    // entity.
    detector.recorded_ = {entity};
    return detector.BuildReport(thresholds_);
  }

 private:
  Interaction& interaction_;
  SmallChangeDetector detector_;
  QOR::SmallChangeData thresholds_;
};

}  // namespace VOVERAD019
