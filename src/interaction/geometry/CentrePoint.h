#pragma once

#include <vector>

#include "interaction/geometry/OwnedGeometry.h"

namespace VOVERAD019 {

// The centre of a circle of a profile.
class CentrePoint : public OwnedGeometry {
 public:
  explicit CentrePoint(Interaction* interaction, Reference* owner = nullptr, Reference* point = nullptr);
  ~CentrePoint() override;

  RollableReference Clone() const override;
  bool DoIO(SnapshotXMLIO& io) override;

  // The one that the circle has, or a new one. Null with a code for anything but a circle of a profile.
  static CentrePoint* CreateCentrePoint(Interaction* interaction, Reference* circle, QOR::ResultType& result);
  static CentrePoint* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);

  bool FollowCurve();  // where that has changed alone; false when it is there already
};

}  // namespace VOVERAD019
