#pragma once

#include "interaction/geometry/OwnedGeometry.h"

namespace VOVERAD019 {

class GeometryData;

// One of the points that control a B-curve, or of the three that define a conic.
class ControlPoint : public OwnedGeometry {
 public:
  explicit ControlPoint(Interaction* interaction, Reference* owner = nullptr, Reference* point = nullptr,
                        int uIndex = 0, int vIndex = 0);
  ~ControlPoint() override;

  RollableReference Clone() const override;
  bool DoIO(SnapshotXMLIO& io) override;

  // The one that the curve has, which leaves the result alone, or a new one. The first index selects the point; the
  // second one is kept for surfaces. Null with a code for another curve or an index that it does not have.
  static ControlPoint* Create(Interaction* interaction, Reference* curve, int uIndex, int vIndex,
                              QOR::ResultType* result);
  static ControlPoint* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  // Whether the entity is the kernel point of exactly one such point.
  static bool IsControlPointEntity(Interaction* interaction, int entity, ControlPoint** point = nullptr);

  // To where its curve, as it is now, has it; false when it is there already.
  bool FollowCurve(const GeometryData& curve);

  int GetUIndex() const { return key_[0]; }
  int GetVIndex() const { return key_[1]; }
  Reference* GetPointReference() const { return GetGeometryReference(); }
  int GetVirtualPointTag() const { return GetGeometryTag(); }
};

}  // namespace VOVERAD019
