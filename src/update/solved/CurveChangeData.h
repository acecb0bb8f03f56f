#pragma once

#include <map>
#include <vector>

#include "geometry/BcurveDef.h"
#include "geometry/ConicDef.h"
#include "host/Enums.h"

namespace VOVERAD019 {

// The curves that a solve has given another shape, one record for each kind. The ends are vertices, by their tags.
struct BcurveChangeData {
  std::map<int, Vec> endTranslations;
  std::map<int, Dir> endTangents;
  BcurveDef curve;
};

struct OffsetCurveChangeData {
  QOR::OffsetCurveSide side = QOR::OffsetCurveSideFirst;
  double distance = 0;
  std::vector<double> requiredParameters;  // where its ends must lie
};

struct CurveChangeData {
  BcurveChangeData bcurve;
  ConicDef conic;
  OffsetCurveChangeData offsetCurve;
};

}  // namespace VOVERAD019
