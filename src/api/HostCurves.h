#pragma once

#include "host/Names.h"

namespace VOVERAD019 {

class ConicDef;
struct BcurveDef;

// Without control points the host means no curve, and the definition stays as it is. Interpolation points that coincide
// are refused with 162.
void ConvertSplineCurveData(const QOR::SplineCurveData& data, BcurveDef& curve, QOR::ResultType& result);
void ConvertConicData(const QOR::ConicData& data, ConicDef& conic);

}  // namespace VOVERAD019
