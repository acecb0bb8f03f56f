#pragma once

#include <optional>

#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

// A geometry that holds its own values: construction geometry, and what stands in for model geometry. Values is a
// record with Change (how a solve moves it and changes its sizes) and Replace.
template <class Values>
class AnalyticNode : public GeometryBase {
 public:
  void BackupNodeData() final {
    // The moves of planes and cones count from here.
    if (Values::kType == DimSysGTypePlane || Values::kType == DimSysGTypeCone) ResetTransitions();
    if (!backup_) backup_ = values_;
  }
  void UpdateFromQuaSen() final {
    Xform change;
    double first = 0, second = 0;
    if (EnquireOwnChange(change, first, second)) values_.Change(change, first, second);
  }
  void RollToInitial() final {
    GeometryBase::RollToInitial();
    if (backup_) values_ = *backup_;
    backup_.reset();
  }
  void ReplaceGeometryData(const GeometryData& data) final {
    values_.Replace(data);
    TellOfReplacement();
  }
  bool GetGType(DimSysGType& type) const final {
    type = Values::kType;
    return true;
  }
  std::string ToString() const final { return Values::kName; }

 protected:
  AnalyticNode(DimSys& dimSys, const Values& values, const Xform* x, void* quaSenNode)
      : GeometryBase(dimSys, x, quaSenNode), values_(values) {}

  template <class Value>
  bool Give(const Value& value, Value& out, bool global) const {
    out = Placed(value, global);
    return true;
  }

  Values values_;  // in the part's frame

 private:
  std::optional<Values> backup_;  // the values before the first solve since the last roll back
};

}  // namespace VOVERAD019
