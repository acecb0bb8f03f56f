#pragma once

#include <variant>

#include "geometry/OffsetCurveDefinition.h"

namespace VOVERAD019 {

class BXUtils;
class QORBody;

// The definition of a curve that takes more than a position, a direction and a radius: a B-curve, a conic or an offset
// curve.
class CurveDescriptor {
 public:
  CurveDescriptor() = default;
  explicit CurveDescriptor(const BcurveDef& curve) : definition_(curve) {}
  explicit CurveDescriptor(const ConicDef& curve) : definition_(curve) {}
  explicit CurveDescriptor(const OffsetCurveDefinition& curve) : definition_(curve) {}
  explicit CurveDescriptor(int entity);  // that of an entity's curve; empty for one of another kind

  void Clear() { definition_ = {}; }
  bool operator==(const CurveDescriptor& other) const;  // within the tolerances
  const BcurveDef* GetBcurveDef() const { return std::get_if<BcurveDef>(&definition_); }
  void Transform(const Xform& transform);

  // Makes the curve, in the body when that is not null, or else in the partition; 0 stands for the current one. An
  // offset curve needs a base in the model, which its definition does not name: that gives 0, like an empty descriptor.
  int CreateCurve(const QORBody& body, int partition, BXUtils* kernel = nullptr) const;

 private:
  std::variant<std::monostate, BcurveDef, ConicDef, OffsetCurveDefinition> definition_;
};

}  // namespace VOVERAD019
