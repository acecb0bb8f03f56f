/*
 * A sphere kept as centre and radius, in a record that AnalyticNode turns into a solver node.
 * Create fills it, the getters read it, and SetLocation can move the centre afterwards.
 */
#pragma once

#include "solver/geometry/AnalyticNode.h"

namespace VOVERAD019 {

struct GSphereValues {
  static constexpr DimSysGType kType = DimSysGTypeSphere;
  static constexpr const char* kName = "GSphere";

  Vec centre;
  double radius = 0;

  void Change(const Xform& change, double firstSizeChange, double secondSizeChange);
  void Replace(const GeometryData& data);
};

class GSphere : public AnalyticNode<GSphereValues> {
 public:
  static GSphere* Create(DimSys& dimSys, const Vec& centre, double radius, const Xform* x = nullptr,
                         void* quaSenNode = nullptr) {
    return new GSphere(dimSys, {centre, radius}, x, quaSenNode);
  }
  ~GSphere() override;

  bool GetLocation(Vec& location, bool global) const override { return Give(values_.centre, location, global); }
  bool GetRadius(double& radius) const override {
    radius = values_.radius;
    return true;
  }

  // Takes the centre in the frame that the node keeps its values in, and applies no Xform. It only
  // writes the value and tells the library nothing.
  void SetLocation(const Vec& centre) { values_.centre = centre; }

 private:
  using AnalyticNode::AnalyticNode;
};

}  // namespace VOVERAD019
