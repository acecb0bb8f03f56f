#pragma once

#include "host/Names.h"

namespace VOVERAD019 {

class ConicDef;
struct BcurveDef;
struct EntityChangeDataUnit;

// Without control points the host means no curve, and the definition stays as it is. Interpolation points that coincide
// are refused with 162.
void ConvertSplineCurveData(const QOR::SplineCurveData& data, BcurveDef& curve, QOR::ResultType& result);
void ConvertConicData(const QOR::ConicData& data, ConicDef& conic);
QOR::SplineCurveData ToHost(const BcurveDef& curve);
QOR::ConicData ToHost(const ConicDef& conic);  // which has its three points

// What changes nothing is left out, both ways.
EntityChangeDataUnit FromHost(int entity, const QOR::EntityChange& change);
QOR::EntityChange ToHost(const EntityChangeDataUnit& unit);

}  // namespace VOVERAD019
