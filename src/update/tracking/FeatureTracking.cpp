/*
 * Turns what happened to a feature into an event and appends it to the unit that the tracking
 * manager finds or creates for that identifier and feature. The four public methods differ only in
 * the type and the fields they fill. All end in Add, so the events of a unit keep the order of the
 * calls.
 */
#include "update/tracking/FeatureTracking.h"

#include "update/tracking/TrackingManager.h"

namespace VOVERAD019 {
namespace {

void Add(TrackingManager& manager, int identifier, int feature, const FeatureTrackingEvent& event) {
  manager.FindOrCreateFeatureTracking(identifier, feature).events.push_back(event);
}

}  // namespace

void FeatureTrackingEventUnit::AddFeatureTrackingEventTransformed(TrackingManager& manager, int identifier, int feature,
                                                                  const Xform& transform) {
  // The braces fill FeatureTrackingEvent by position, so its fields can't be reordered without
  // changing all four calls.
  Add(manager, identifier, feature, {QOR::FeatureTrackingEventTypeTransformed, transform, 0, {}});
}

void FeatureTrackingEventUnit::AddFeatureTrackingEventCreated(TrackingManager& manager, int identifier, int feature) {
  Add(manager, identifier, feature, {QOR::FeatureTrackingEventTypeCreated, Xform(), feature, {}});
}

void FeatureTrackingEventUnit::AddFeatureTrackingEventDeleted(TrackingManager& manager, int identifier, int feature,
                                                              const std::vector<int>& oldFaces) {
  Add(manager, identifier, feature, {QOR::FeatureTrackingEventTypeDeleted, Xform(), 0, oldFaces});
}

void FeatureTrackingEventUnit::AddFeatureTrackingEventDelabelled(TrackingManager& manager, int identifier, int feature,
                                                                 const std::vector<int>& oldFaces) {
  Add(manager, identifier, feature, {QOR::FeatureTrackingEventTypeDelabelled, Xform(), 0, oldFaces});
}

}  // namespace VOVERAD019
