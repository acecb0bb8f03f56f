/*
 * Describes a cone to the AnalyticNode template through a struct of its numbers, and answers
 * queries from that struct. Position and axis go through Give, which is told whether they are
 * wanted globally.
 */
#pragma once

#include "solver/geometry/AnalyticNode.h"

namespace VOVERAD019 {

struct GConeValues {
  static constexpr DimSysGType kType = DimSysGTypeCone;
  static constexpr const char* kName = "GCone";

  Vec position;
  Dir axis;
  double radius = 0;
  double halfAngle = 0;

  void Change(const Xform& change, double firstSizeChange, double secondSizeChange);
  void Replace(const GeometryData& data);
};

class GCone : public AnalyticNode<GConeValues> {
 public:
  static GCone* Create(DimSys& dimSys, const Vec& position, const Dir& axis, double radius, double halfAngle,
                       const Xform* x = nullptr, void* quaSenNode = nullptr) {
    // Radius and half angle are both plain doubles next to each other: swapping them here or in
    // the struct would still compile.
    return new GCone(dimSys, {position, axis, radius, halfAngle}, x, quaSenNode);
  }
  ~GCone() override;

  bool GetLocation(Vec& location, bool global) const override { return Give(values_.position, location, global); }
  bool GetAxis(Dir& axis, bool global) const override { return Give(values_.axis, axis, global); }
  // A cone is wider or narrower along its axis, so its radius means something only together with
  // the position.
  bool GetConeData(Vec& position, Dir& axis, double& radius, double& halfAngle, bool global) const override;

  double GetHalfAngle() const { return values_.halfAngle; }

 private:
  using AnalyticNode::AnalyticNode;
};

}  // namespace VOVERAD019
