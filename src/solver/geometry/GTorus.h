/*
 * A torus kept as centre, axis and two radii, in a record that AnalyticNode turns into a solver
 * node. The single getters read the record as it stands, while GetTorusData gives all of it at
 * once.
 */
#pragma once

#include "solver/geometry/AnalyticNode.h"

namespace VOVERAD019 {

struct GTorusValues {
  static constexpr DimSysGType kType = DimSysGTypeTorus;
  static constexpr const char* kName = "GTorus";

  Vec centre;
  Dir axis;
  double majorRadius = 0;
  double minorRadius = 0;

  void Change(const Xform& change, double firstSizeChange, double secondSizeChange);
  void Replace(const GeometryData& data);
};

class GTorus : public AnalyticNode<GTorusValues> {
 public:
  static GTorus* Create(DimSys& dimSys, const Vec& centre, const Dir& axis, double majorRadius, double minorRadius,
                        const Xform* x = nullptr, void* quaSenNode = nullptr) {
    // The braces fill the record by the order of its fields. Two neighbouring doubles exchanged
    // there would still compile, with major and minor radius mixed up.
    return new GTorus(dimSys, {centre, axis, majorRadius, minorRadius}, x, quaSenNode);
  }
  ~GTorus() override;

  bool GetLocation(Vec& location, bool global) const override { return Give(values_.centre, location, global); }
  bool GetAxis(Dir& axis, bool global) const override { return Give(values_.axis, axis, global); }
  // Keeps the sign: a stored major radius of -3 comes out as -3 here, but as 3 from GetTorusData.
  bool GetRadius(double& radius) const override {
    radius = values_.majorRadius;
    return true;
  }
  bool GetMinorRadius(double& radius) const override {
    radius = values_.minorRadius;
    return true;
  }
  // The major radius without its sign.
  bool GetTorusData(Vec& centre, Dir& axis, double& majorRadius, double& minorRadius, bool global) const override;

 private:
  using AnalyticNode::AnalyticNode;
};

}  // namespace VOVERAD019
