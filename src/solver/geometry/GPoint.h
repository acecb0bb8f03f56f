/*
 * A point kept as a single position, in a record that AnalyticNode turns into a solver node.
 * Create fills it and GetLocation reads it, in the node's frame or in the assembly.
 */
#pragma once

#include "solver/geometry/AnalyticNode.h"

namespace VOVERAD019 {

struct GPointValues {
  static constexpr DimSysGType kType = DimSysGTypePoint;
  static constexpr const char* kName = "GPoint";

  Vec position;

  // The size changes are part of the signature that the records share, though a point holds no
  // size.
  void Change(const Xform& change, double firstSizeChange, double secondSizeChange);
  void Replace(const GeometryData& data);
};

class GPoint : public AnalyticNode<GPointValues> {
 public:
  static GPoint* Create(DimSys& dimSys, const Vec& position, const Xform* x = nullptr, void* quaSenNode = nullptr) {
    return new GPoint(dimSys, {position}, x, quaSenNode);
  }
  ~GPoint() override;

  bool GetLocation(Vec& location, bool global) const override { return Give(values_.position, location, global); }

 private:
  using AnalyticNode::AnalyticNode;
};

}  // namespace VOVERAD019
