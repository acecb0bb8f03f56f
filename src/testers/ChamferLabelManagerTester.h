/*
 * Drives one ChamferLabelManager through its steps for a test: faces are stored, tracking data is
 * processed, and the faces to relabel are read from the same manager, so what one call leaves
 * behind is there for the next.
 */
#pragma once

#include <set>
#include <vector>

#include "features/chamfers/ChamferLabelManager.h"

namespace VOVERAD019 {

class ChamferLabelManagerTester {
 public:
  explicit ChamferLabelManagerTester(Interaction& interaction) : manager_(interaction) {}

  void TestStoreChamferLabels(const std::set<int>& faces) { manager_.StoreChamferLabels(faces); }
  void TestProcessTrackingData(TrackingManager& tracking) { manager_.ProcessTrackingData(tracking); }
  void TestGetChamfersToRelabel(std::vector<int>& faces) {  // adds to them
    const std::vector<int> found = manager_.GetChamfersToRelabel();
    faces.insert(faces.end(), found.begin(), found.end());
  }
  const auto& GetLabelledChamfers() const { return manager_.GetLabelledChamfers(); }

 private:
  ChamferLabelManager manager_;
};

}  // namespace VOVERAD019
