#pragma once

#include "interaction/geometry/OwnedGeometry.h"

namespace VOVERAD019 {

// The middle of an edge of a profile, or the point of a circle that lies farthest along the profile's X direction.
class CoincidentPoint : public OwnedGeometry {
 public:
  explicit CoincidentPoint(Interaction* interaction, Reference* owner = nullptr, Reference* point = nullptr,
                           QOR::CoincidentPointType type = {});
  ~CoincidentPoint() override;

  RollableReference Clone() const override;
  bool DoIO(SnapshotXMLIO& io) override;

  // The one that the curve has, or a new one. Null with a code for a curve without such a point.
  static CoincidentPoint* CreateCoincidentPoint(Interaction* interaction, Reference* curve,
                                                QOR::CoincidentPointType type, QOR::ResultType& result);
  static CoincidentPoint* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);

  QOR::CoincidentPointType GetCoincidentPointType() const { return QOR::CoincidentPointType(key_[0]); }
  void GetPosition(Vec& position) const;  // the origin when the kernel has none
  bool FollowCurve();                     // where that has changed alone; false when it is there already
  // The two ends of the edge that a middle belongs to; none for a closed edge and for other points.
  std::vector<int> GetOwnerEdgeVertices() const;
};

// Whether a relation is about its middle, and so about both of its ends.
bool IsMiddleRelated(const ReferenceBase& edge);

}  // namespace VOVERAD019
