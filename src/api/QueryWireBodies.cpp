// Whether wires can be made of curves. Those are the host's own, nothing uses them yet, and offset curves come together
// with what they are offset from.

#include <algorithm>
#include <map>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "api/Entries.h"
#include "api/InputChecks.h"
#include "geometry/Tolerances.h"
#include "host/Geometry.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/options/CreateWireBodiesOptions.h"

namespace VOVERAD019::Implementation {
namespace {

using Pieces = std::map<int, Interval>;  // of curves

// The curve has no edges and was created in this interaction. Its type is tested first, because
// the edges are asked of a curve.
bool IsUnused(const Interaction& interaction, BXUtils& kernel, int curve) {
  return kernel.EntityIsCurve(curve) && kernel.CurveGetEdges(curve).empty() && interaction.IsCreatedGeometry(curve);
}

// Looks both ways: the offsets made from this curve must be among the given ones, and so must its
// base if it is an offset itself. If 7 is offset from 5, giving 7 alone fails and giving both
// passes this rule. An approximate offset must also hold at both ends of its piece.
bool IsWithItsOffsets(BXUtils& kernel, int curve, const Interval& piece, const std::set<int>& given) {
  const auto isGiven = [&given](int other) { return given.contains(other); };
  if (!std::ranges::all_of(kernel.EntityGetOffsetEntities(curve), isGiven)) return false;
  OffsetCurveData offset;
  // A curve that is not an offset has no base to look for.
  if (!kernel.EntityGetOffsetCurveData(curve, offset)) return true;
  return isGiven(offset.base) && (!offset.approximate || (kernel.OffsetCurveCheckAtParameter(curve, piece.low) &&
                                                          kernel.OffsetCurveCheckAtParameter(curve, piece.high)));
}

// Only lines and circles can shrink to a point.
bool IsPieceOf(BXUtils& kernel, int curve, const Interval& piece) {
  const bool isPoint = kernel.CurveIsZeroLength(curve, piece.low, piece.high);
  // Reversed bounds are let through only when the piece has no length. Written as a negation, the
  // test also catches NaN.
  if (!(piece.low <= piece.high) && !isPoint) return false;
  Interval whole;
  if (kernel.CurveHasEnds(curve, &whole)) {
    // A piece may reach past the end of the curve as long as the part beyond has no length, which
    // absorbs rounding in the parameters. Curves without ends skip this.
    if (piece.low < whole.low && !kernel.CurveIsZeroLength(curve, piece.low, whole.low)) return false;
    if (piece.high > whole.high && !kernel.CurveIsZeroLength(curve, piece.high, whole.high)) return false;
  }
  const EntityClass kind = kernel.EntityGetClass(curve);
  return !isPoint || kind == EntityClass::Line || kind == EntityClass::Circle;
}

// The order decides which refusal is given: validity first, as the later calls need a real entity,
// then fitness, then the range. Existing references to the curve are looked for last.
ResultType CheckCurve(Interaction& interaction, int curve, const Interval& piece, const std::set<int>& given) {
  BXUtils& kernel = interaction.GetBXUtils();
  if (!kernel.EntityIsValid(curve)) return ResultTypeNotFound;
  const bool isSmooth = kernel.CurveGetDiscontinuityParameters(curve).empty();
  if (!IsUnused(interaction, kernel, curve) || !isSmooth || !IsWithItsOffsets(kernel, curve, piece, given)) {
    return ResultTypeGeometryUnfit;
  }
  if (!IsPieceOf(kernel, curve, piece)) return ResultTypeOutOfRange;
  const bool isReferred = !Reference::FindInteractionReferences(&interaction, curve, true).empty();
  return isReferred ? ResultTypeGeometryUnfit : ResultTypeSuccess;
}

ResultType CheckCurves(Interaction& interaction, const Array<int>& curves, const Array<DoubleDoublePair>& intervals,
                       Pieces& pieces) {
  // An empty list is refused here, and equal sizes are what lets the loop below index both arrays
  // with i.
  if (curves.GetSize() == 0 || curves.GetSize() != intervals.GetSize()) return ResultTypeNotFound;
  if (interaction.GetCreatedGeometries().empty()) return ResultTypeGeometryUnfit;
  // Collected before the loop, since a curve may come earlier in the array than its base or its
  // offsets.
  const std::set<int> given(curves.begin(), curves.end());
  for (int i = 0; i < curves.GetSize(); ++i) {
    const Interval piece{intervals[i].GetValue1(), intervals[i].GetValue2()};
    // A map holds one piece for each curve, so a second entry for the same curve fails to insert
    // and is reported as repeated.
    if (!pieces.emplace(curves[i], piece).second) return ResultTypeRepeated;
    if (const ResultType refusal = CheckCurve(interaction, curves[i], piece, given)) return refusal;
  }
  return ResultTypeSuccess;
}

// Finds the point at each end and compares the two within tolerance. An end whose curve is not
// among the pieces meets nothing.
bool DoMeet(BXUtils& kernel, const Pieces& pieces, const CurveEnd& first, const CurveEnd& second) {
  // End 0 is the low parameter of the piece and any other value the high one, so the ends are
  // those of the interval given, not of the whole curve.
  const auto find = [&](const CurveEnd& end, Vec& position) {
    const auto piece = pieces.find(end.curve);
    return piece != pieces.end() &&
           kernel.CurveEvaluateCurvature(end.curve, end.end == 0 ? piece->second.low : piece->second.high, &position);
  };
  Vec one, other;
  return find(first, one) && find(second, other) && ArePositionsCoincident(one, other);
}

}  // namespace

void QueryWireBodyCurvesAreValid(Interface& iface, const Array<int>& curves, const Array<DoubleDoublePair>& intervals,
                                 int options, ResultType& result) {
  Interaction* const interaction = FindInteraction(iface, result);
  if (!interaction) return;
  const auto* const connections = Find<CreateWireBodiesOptions>(*interaction, options);
  // Options 0 is allowed and leaves no connections to check, while any other tag has to be found.
  if (options && !connections) {
    result = ResultTypeNotFound;
    return;
  }
  Pieces pieces;
  result = CheckCurves(*interaction, curves, intervals, pieces);
  // After a refusal the pieces may be incomplete, so the ends are compared only when all curves
  // have passed.
  if (result || !connections) return;
  const auto& [firsts, seconds] = connections->GetSettings().connectedEnds;
  const auto doMeet = [&](const CurveEnd& first, const CurveEnd& second) {
    return DoMeet(interaction->GetBXUtils(), pieces, first, second);
  };
  // Pairs the ends by position and is also false when the lists differ in length: two firsts and
  // one second are refused. Two empty lists pass.
  if (!std::ranges::equal(firsts, seconds, doMeet)) result = ResultTypeEndsDoNotMeet;
}

}  // namespace VOVERAD019::Implementation
