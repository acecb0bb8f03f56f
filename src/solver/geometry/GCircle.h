/*
 * Describes a circle to the AnalyticNode template, which is given the type, name, numbers and ways
 * to change them as one struct. The node answers queries from that struct: centre and axis pass
 * through Give with the global flag, while the radius goes out as stored.
 */
#pragma once

#include "solver/geometry/AnalyticNode.h"

namespace VOVERAD019 {

struct GCircleValues {
  static constexpr DimSysGType kType = DimSysGTypeCircle;
  static constexpr const char* kName = "GCircle";

  Vec centre;
  double radius = 0;
  Dir axis;

  void Change(const Xform& change, double firstSizeChange, double secondSizeChange);
  void Replace(const GeometryData& data);
};

class GCircle : public AnalyticNode<GCircleValues> {
 public:
  static GCircle* Create(DimSys& dimSys, const Vec& centre, double radius, const Dir& axis, const Xform* x = nullptr,
                         void* quaSenNode = nullptr) {
    // The braces fill GCircleValues by position, so they must follow the order of its fields.
    return new GCircle(dimSys, {centre, radius, axis}, x, quaSenNode);
  }
  ~GCircle() override;

  bool GetLocation(Vec& location, bool global) const override { return Give(values_.centre, location, global); }
  bool GetAxis(Dir& axis, bool global) const override { return Give(values_.axis, axis, global); }
  bool GetRadius(double& radius) const override {
    radius = values_.radius;
    return true;
  }

 private:
  using AnalyticNode::AnalyticNode;
};

}  // namespace VOVERAD019
