#pragma once

#include "interaction/geometry/OwnedGeometry.h"

namespace VOVERAD019 {

class GeometryData;

// One of the points that a B-curve was made to pass.
class InterpolationPoint : public OwnedGeometry {
 public:
  explicit InterpolationPoint(Interaction* interaction, Reference* owner = nullptr, Reference* point = nullptr,
                              int index = 0);
  ~InterpolationPoint() override;

  RollableReference Clone() const override;
  bool DoIO(SnapshotXMLIO& io) override;

  // The one that the curve has, which leaves the result alone, or a new one. Null with a code for another curve or an
  // index that it does not have.
  static InterpolationPoint* Create(Interaction* interaction, Reference* curve, int index, QOR::ResultType* result);
  static InterpolationPoint* CreateFromXML(Interaction* interaction, SnapshotXMLIO& io);
  // Whether the entity is the kernel point of exactly one such point.
  static bool IsInterpolationPointEntity(Interaction* interaction, int entity, InterpolationPoint** point = nullptr);

  // To where its curve, as it is now, has it; false when it is there already.
  bool FollowCurve(const GeometryData& curve);

  int GetIndex() const { return key_[0]; }
  Reference* GetPointReference() const { return GetGeometryReference(); }
  int GetVirtualPointTag() const { return GetGeometryTag(); }
};

}  // namespace VOVERAD019
