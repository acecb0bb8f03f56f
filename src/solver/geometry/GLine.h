/*
 * A line kept as a plain record of position and direction, which AnalyticNode turns into a solver
 * node. Create fills the record, and the getters pass its values through Give, in the node's own
 * frame or in the assembly as the caller asks.
 */
#pragma once

#include "solver/geometry/AnalyticNode.h"

namespace VOVERAD019 {

struct GLineValues {
  static constexpr DimSysGType kType = DimSysGTypeLine;
  static constexpr const char* kName = "GLine";

  Vec position;
  Dir direction;

  void Change(const Xform& change, double firstSizeChange, double secondSizeChange);
  void Replace(const GeometryData& data);
};

class GLine : public AnalyticNode<GLineValues> {
 public:
  // Without x the values count as lying in the assembly already, so both frames give the same
  // answer.
  static GLine* Create(DimSys& dimSys, const Vec& position, const Dir& direction, const Xform* x = nullptr,
                       void* quaSenNode = nullptr) {
    return new GLine(dimSys, {position, direction}, x, quaSenNode);
  }
  ~GLine() override;

  bool GetLocation(Vec& location, bool global) const override { return Give(values_.position, location, global); }
  bool GetDirection(Dir& direction, bool global) const override { return Give(values_.direction, direction, global); }

 private:
  using AnalyticNode::AnalyticNode;
};

}  // namespace VOVERAD019
