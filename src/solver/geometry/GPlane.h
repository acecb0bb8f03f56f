/*
 * A plane kept as a position and a normal, in a record that AnalyticNode turns into a solver node.
 * Create fills the record in the order of its fields, and the getters place a value in the
 * assembly only when asked.
 */
#pragma once

#include "solver/geometry/AnalyticNode.h"

namespace VOVERAD019 {

struct GPlaneValues {
  static constexpr DimSysGType kType = DimSysGTypePlane;
  static constexpr const char* kName = "GPlane";

  Vec position;
  Dir normal;

  void Change(const Xform& change, double firstSizeChange, double secondSizeChange);
  void Replace(const GeometryData& data);
};

class GPlane : public AnalyticNode<GPlaneValues> {
 public:
  static GPlane* Create(DimSys& dimSys, const Vec& position, const Dir& normal, const Xform* x = nullptr,
                        void* quaSenNode = nullptr) {
    return new GPlane(dimSys, {position, normal}, x, quaSenNode);
  }
  ~GPlane() override;

  bool GetLocation(Vec& location, bool global) const override { return Give(values_.position, location, global); }
  // IsParallel and IsPerpendicular compare this normal, so a line is parallel to the plane for
  // them when it stands upright on it.
  bool GetNormal(Dir& normal, bool global) const override { return Give(values_.normal, normal, global); }

 private:
  using AnalyticNode::AnalyticNode;
};

}  // namespace VOVERAD019
