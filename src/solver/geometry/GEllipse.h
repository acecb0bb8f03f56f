/*
 * Describes an ellipse to the AnalyticNode template through a struct of its numbers, and answers
 * queries from that struct. Centre and axis go through Give with the global flag, the two radii as
 * they are stored.
 */
#pragma once

#include "solver/geometry/AnalyticNode.h"

namespace VOVERAD019 {

struct GEllipseValues {
  static constexpr DimSysGType kType = DimSysGTypeEllipse;
  static constexpr const char* kName = "GEllipse";

  Vec centre;
  double majorRadius = 0;
  double minorRadius = 0;
  Dir axis;
  Dir majorDirection;

  void Change(const Xform& change, double firstSizeChange, double secondSizeChange);
  void Replace(const GeometryData& data);
};

class GEllipse : public AnalyticNode<GEllipseValues> {
 public:
  static GEllipse* Create(DimSys& dimSys, const Vec& centre, double majorRadius, double minorRadius, const Dir& axis,
                          const Dir& majorDirection, const Xform* x = nullptr, void* quaSenNode = nullptr) {
    // Two doubles and then two directions stand side by side, so a swap within either pair would
    // compile and turn or distort the ellipse.
    return new GEllipse(dimSys, {centre, majorRadius, minorRadius, axis, majorDirection}, x, quaSenNode);
  }
  ~GEllipse() override;

  bool GetLocation(Vec& location, bool global) const override { return Give(values_.centre, location, global); }
  bool GetAxis(Dir& axis, bool global) const override { return Give(values_.axis, axis, global); }
  // Where one radius is asked for, the major one stands for the ellipse; the other has a query of
  // its own.
  bool GetRadius(double& radius) const override {
    radius = values_.majorRadius;
    return true;
  }
  bool GetMinorRadius(double& radius) const override {
    radius = values_.minorRadius;
    return true;
  }
  // The order differs from Create: here both directions come before the radii.
  bool GetEllipseData(Vec& centre, Dir& axis, Dir& majorDirection, double& majorRadius, double& minorRadius,
                      bool global) const override;

 private:
  using AnalyticNode::AnalyticNode;
};

}  // namespace VOVERAD019
