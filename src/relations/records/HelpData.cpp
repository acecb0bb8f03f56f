/*
 * Keeps positions and parameters in one list of values, whose length, not the type, decides what
 * GetHelpParams accepts.
 */
#include "relations/records/HelpData.h"

#include <numbers>

#include "host/Enums.h"

namespace VOVERAD019 {

HelpData::HelpData(const Vec& position) { SetHelpPoint(position); }

HelpData::HelpData(double u, double v) : type(QOR::ReferenceHelpDataTypeParameter), values{u, v} {}

bool HelpData::GetHelpParams(double& u, double& v) const {
  if (values.empty() || values.size() > 2) return false;
  u = values[0];
  v = values.size() > 1 ? values[1] : 0;
  return true;
}

void HelpData::SetHelpPoint(const Vec& position) {
  type = QOR::ReferenceHelpDataTypePosition;
  values = {position.x, position.y, position.z};
}

void HelpData::ConvertEllipseParameterFromSolver(double& parameter) const {
  parameter -= parameterOffset;
  // One added turn suffices while the offset exceeds the parameter by no more than that: offset 3
  // takes 1 to -2, then to about 4.28.
  if (parameter < 0) parameter += 2 * std::numbers::pi;
  if (isReversed) parameter = 2 * std::numbers::pi - parameter;
}

}  // namespace VOVERAD019
