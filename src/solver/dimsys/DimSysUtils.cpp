/*
 * Sorts the constraint model's types into groups, makes texts of them, folds solve statuses and
 * translates between the host's enumerations and the library's. The functions here keep no state
 * of their own. What has to last between calls, the folded status, belongs to the caller and is
 * passed in each time.
 */
#include "solver/dimsys/DimSysUtils.h"

#include <algorithm>
#include <cstdio>

#include "solver/dimsys/DimSysRecords.h"
#include "solver/geometry/GeometryBase.h"

namespace VOVERAD019 {

// Starts with the whole first name and shortens it to what each row shares with it, so names
// AbcOne and AbcTwo give 3. The table must have a row, since front() is undefined on an empty one.
// A single row gives its full length, which leaves nothing of the short name.
std::size_t DimSysUtils::CommonPrefix(const QOR::EnumTable& names) {
  const std::string& first = names.Rows().front().name;
  std::size_t length = first.size();
  for (const QOR::EnumTable::Row& row : names.Rows())
    length = std::min<std::size_t>(length, std::ranges::mismatch(first, row.name).in1 - first.begin());
  return length;
}

// The node type is written even when the answer is false, and is then DimSysNodeTypeDNode; callers
// must look at the result first. A radius gives true with DimSysNodeTypeRNode, a distance true
// with DimSysNodeTypeDNode. A type that is not listed has no value, so a new one with a value must
// be added here.
bool DimSysUtils::DimSysDTypeIsValueType(DimSysDType type, DimSysNodeType* nodeType) {
  DimSysNodeType unused;
  DimSysNodeType& keptIn = nodeType ? *nodeType : unused;
  keptIn = DimSysNodeTypeDNode;
  switch (type) {
    case DimSysDTypeRadius:
    case DimSysDTypeMajorRadius:
    case DimSysDTypeMinorRadius:
    case DimSysDTypeCurveLength:
    case DimSysDTypeConicRho:
      keptIn = DimSysNodeTypeRNode;
      return true;
    case DimSysDTypeDistance:
    case DimSysDTypeAngle:
    case DimSysDTypeTangent:
    case DimSysDTypeSymmetric:
    case DimSysDTypeHalfAngle:
    case DimSysDTypeEqualHalfAngle:
    case DimSysDTypeAnglePlanar:
    case DimSysDTypeEqualDistance:
    case DimSysDTypePatterned:
    case DimSysDTypeNormal:
    case DimSysDTypeOffset:
    case DimSysDTypePatterned2D:
    case DimSysDTypePatternValue:
    case DimSysDTypePatterned2DValue1:
    case DimSysDTypePatterned2DValue2:
    case DimSysDTypeArcLength:
      return true;
    default:
      return false;
  }
}

// Loops count as curves too. A type that is in neither this list nor the one for surfaces gets
// false from both functions.
bool DimSysUtils::IsCurveType(DimSysGType type) {
  constexpr DimSysGType curves[] = {
      DimSysGTypeLine,  DimSysGTypeCircle, DimSysGTypeParametricCurve, DimSysGTypeSplineCurve, DimSysGTypeEllipse,
      DimSysGTypeConic, kLoopGType,        DimSysGTypeOffsetCurve};
  return std::ranges::count(curves, type) > 0;
}

bool DimSysUtils::IsSurfaceType(DimSysGType type) {
  constexpr DimSysGType surfaces[] = {DimSysGTypePlane,        DimSysGTypeCylinder,          DimSysGTypeSphere,
                                      DimSysGTypeSweepSurface, DimSysGTypeParametricSurface, DimSysGTypeTorus,
                                      DimSysGTypeCone,         DimSysGTypeSplineSurface,     DimSysGTypeSpinSurface};
  return std::ranges::count(surfaces, type) > 0;
}

std::string DimSysUtils::DimSysTypeToString(const JXMRelationship& relationship, bool withGeometries) {
  constexpr std::size_t kWidth = 30;
  std::string text = DimSysTypeToString(relationship.type, true);
  if (withGeometries) {
    const char* before = " (between ";
    for (const GeometryBase* const geometry : relationship.geometries) {
      // The exchange hands out the opening words once and the joining word from then on: A and B
      // give " (between A and B)".
      text += std::exchange(before, " and ") + geometry->ToString();
    }
    text += ")";
  }
  // Pads short texts to the column width; taking the larger size keeps resize from cutting longer
  // ones.
  text.resize(std::max(text.size(), kWidth), ' ');
  return text;
}

// A bad status sticks, because a good one only replaces the unset value: within set, bad, within
// set goes from unset to solved, then to not solved, and stays there. An unknown status leaves the
// folded value alone.
bool DimSysUtils::UpdateSolveStatusFromDStatus(DimSysDNodeStatus status, QOR::SolveStatus& solveStatus) {
  if (status == DimSysDNodeStatusUnknown) return false;
  if (status == DimSysDNodeStatusSolved) return true;
  const bool isGood = status == DimSysDNodeStatusWithinSet || status == DimSysDNodeStatusBetweenFixed;
  if (!isGood)
    solveStatus = QOR::SolveStatusNotSolved;
  else if (solveStatus == QOR::SolveStatusUnset)
    solveStatus = QOR::SolveStatusSolved;
  return true;
}

QOR::CodePosition DimSysUtils::DimSysAbortCodeToCodePosition(DimSysAbortCode code) {
  // Relies on the numeric order of the abort codes: the named one and those above it count as
  // defining, those below as solving. A new enumerator has to be placed accordingly.
  return code >= DimSysAbortCodeVRMAutodefineEvalStart ? QOR::CodePositionLibraryDefining
                                                       : QOR::CodePositionLibrarySolving;
}

DimSysLoopCapType DimSysUtils::ApiTypeToDimSysType(QOR::LoopEdgeCapType type) {
  if (type == QOR::LoopEdgeCapTypeArc) return DimSysLoopCapTypeArc;
  // Whatever is neither arc nor line becomes the library's other type.
  return type == QOR::LoopEdgeCapTypeLine ? DimSysLoopCapTypeLine : DimSysLoopCapTypeOther;
}

DimSysLoopEdgeEndConstrainMode DimSysUtils::ApiTypeToDimSysType(QOR::LoopEdgeOpenEndConstrainMode mode) {
  // Each mode but the free one is taken as aligned.
  return mode == QOR::LoopEdgeOpenEndConstrainModeFree ? DimSysLoopEdgeEndConstrainModeFree
                                                       : DimSysLoopEdgeEndConstrainModeAligned;
}

}  // namespace VOVERAD019
