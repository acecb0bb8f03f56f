#pragma once

#include <map>
#include <set>
#include <vector>

#include "features/chamfers/ChamferDataUnit.h"

namespace VOVERAD019 {

class Interaction;
class TrackingManager;

// Keeps the labels of chamfers through a change of faces. The toolkit forgets a label when the face or what it rests on
// becomes another one: what still is a chamfer gets it back.
class ChamferLabelManager {
 public:
  explicit ChamferLabelManager(Interaction& interaction) : interaction_(interaction) {}

  void StoreChamferLabels(const std::set<int>& faces);  // before the change
  void UpdateChamferLabels(TrackingManager& tracking);

  // The steps of the latter.
  void ProcessTrackingData(TrackingManager& tracking);
  std::vector<int> GetChamfersToRelabel();  // chamfers at a vertex last, since they rest on others
  const std::map<int, ChamferDataUnit>& GetLabelledChamfers() const { return chamfers_; }  // by face

 private:
  void FollowFace(int oldFace, int newFace, bool isCopy);

  Interaction& interaction_;
  std::map<int, ChamferDataUnit> chamfers_;
};

}  // namespace VOVERAD019
