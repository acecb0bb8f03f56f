#pragma once

#include <set>

namespace VOVERAD019 {

class Interaction;
class TrackingManager;

// Finds what an update has changed by next to nothing. An update manager has none before the host asks for reports.
class SmallChangeDetector {
 public:
  explicit SmallChangeDetector(Interaction& interaction);
  ~SmallChangeDetector();

  void RecordEntityData(const std::set<int>& entities);  // before a change
  void ProcessTrackingData(TrackingManager& tracking);   // after it
  void Clear();
};

}  // namespace VOVERAD019
