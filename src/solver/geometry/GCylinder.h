/*
 * Describes a cylinder to the AnalyticNode template through a struct of its numbers, and answers
 * queries for location, axis and radius from it. Unlike the circle, it also lets callers overwrite
 * position and axis directly.
 */
#pragma once

#include "solver/geometry/AnalyticNode.h"

namespace VOVERAD019 {

struct GCylinderValues {
  static constexpr DimSysGType kType = DimSysGTypeCylinder;
  static constexpr const char* kName = "GCylinder";

  Vec position;
  Dir axis;
  double radius = 0;

  void Change(const Xform& change, double firstSizeChange, double secondSizeChange);
  void Replace(const GeometryData& data);
};

class GCylinder : public AnalyticNode<GCylinderValues> {
 public:
  static GCylinder* Create(DimSys& dimSys, const Vec& position, const Dir& axis, double radius,
                           const Xform* x = nullptr, void* quaSenNode = nullptr) {
    // Filled by position: the order must be that of the fields in GCylinderValues.
    return new GCylinder(dimSys, {position, axis, radius}, x, quaSenNode);
  }
  ~GCylinder() override;

  bool GetLocation(Vec& location, bool global) const override { return Give(values_.position, location, global); }
  bool GetAxis(Dir& axis, bool global) const override { return Give(values_.axis, axis, global); }
  bool GetRadius(double& radius) const override {
    radius = values_.radius;
    return true;
  }

  // Writes the stored value without converting it, so the position has to be given in the node's
  // own coordinates, not in global ones.
  void SetLocation(const Vec& position) { values_.position = position; }
  void SetAxis(const Dir& axis) { values_.axis = axis; }

 private:
  using AnalyticNode::AnalyticNode;
};

}  // namespace VOVERAD019
