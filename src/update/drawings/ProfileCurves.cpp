/*
 * Works out the B-curve of a profile's edge whose ends have moved. GenerateProfileBcurveDef takes
 * the solved curve if there is one; otherwise it reads the old curve, sees to it that a control
 * point lies at both vertices, and gives the polygon to ReshapeControlPolygonForMovedEnds, which
 * is plain geometry without the kernel. MoveInterpolationPoints is a step of its own, for a curve
 * whose control points are already the new ones. The helpers create curves in the kernel for
 * reading and delete them again.
 */
#include "update/drawings/ProfileCurves.h"

#include <algorithm>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "geometry/GeometryUtils.h"
#include "geometry/Tolerances.h"
#include "update/solved/CurveChangeData.h"

namespace VOVERAD019 {
namespace {

// In the plane of the curve, along the line through its ends.
struct EndFrame {
  // The ends must lie apart, or there is no direction between them; the caller tests that first.
  EndFrame(const Vec& start, const Vec& end, const Dir& planeNormal)
      : origin(start), length((end - start).Length()), along(end - start), aside(CrossProduct(planeNormal, along)) {}

  Vec origin;
  double length;
  // The order matters: aside is computed from along, and members are initialised as they are
  // declared.
  Dir along, aside;
};

// In the order of their control points; fewer when the curve does not pass through one at an end.
std::vector<MovedEnd> FindMovedEnds(BXUtils& kernel, const BcurveDef& curve, const BcurveChangeData& change) {
  std::vector<MovedEnd> ends;
  for (const auto& [vertex, translation] : change.endTranslations) {
    const Vec position = kernel.VertexGetPosition(vertex);
    const auto point = std::ranges::find_if(
        curve.controlPoints, [&position](const Vec& candidate) { return ArePositionsCoincident(candidate, position); });
    if (point == curve.controlPoints.end()) continue;
    // The vertex must still stand at its old place, as the translation is added to the position
    // read now.
    MovedEnd end{static_cast<int>(point - curve.controlPoints.begin()), position + translation, std::nullopt};
    const auto tangent = change.endTangents.find(vertex);
    if (tangent != change.endTangents.end()) end.tangent = tangent->second;
    ends.push_back(end);
  }
  // The order of the vertices says nothing about the way the curve runs, but the reshaping needs
  // the start before the end.
  std::ranges::sort(ends, {}, &MovedEnd::controlPoint);
  return ends;
}

bool ReadPiece(BXUtils& kernel, int curve, double low, double high, BcurveDef& definition) {
  const int piece = kernel.BcurveCreateOnInterval(curve, &low, &high);
  if (!piece) return false;
  const bool isRead = kernel.BcurveGetFullData(piece, &definition);
  kernel.EntityDelete(piece);
  return isRead;
}

// An edge that runs over the joint of a closed curve: the pieces on its two sides, as one curve.
bool JoinOverJoint(BXUtils& kernel, int curve, const Interval& piece, const Interval& whole, BcurveDef& definition) {
  // One turn of the closed curve. If the whole runs from 0 to 1 and the edge from 0.8 to 1.3, the
  // pieces are 0.8 to 1 and 0 to 0.3.
  const double turn = whole.Width();
  // An edge that starts at the joint, say from 1 to 1.3, has nothing before it, and the one piece
  // from 0 to 0.3 will do.
  if (!IsPositiveLinear(whole.high - piece.low)) {
    return ReadPiece(kernel, curve, whole.low, piece.high - turn, definition);
  }
  BcurveDef behind;
  if (!ReadPiece(kernel, curve, piece.low, whole.high, definition) ||
      !ReadPiece(kernel, curve, whole.low, piece.high - turn, behind)) {
    return false;
  }
  // The first point behind the joint is the last one before it, so it is left out.
  definition.controlPoints.insert(definition.controlPoints.end(), behind.controlPoints.begin() + 1,
                                  behind.controlPoints.end());
  if (definition.isRational) {
    // A common factor on its weights leaves a rational curve as it is. It is chosen so that the
    // shared point weighs the same in both pieces: with 2 before and 0.5 behind, the factor is 4.
    const double scale = definition.weights.back() / behind.weights.front();
    for (size_t i = 1; i < behind.weights.size(); ++i) definition.weights.push_back(behind.weights[i] * scale);
  }
  // For degree 3 each piece has four equal knots at the joint. One of the first piece and all four
  // of the second go, which leaves three and keeps the number of knots at points plus degree plus
  // one. The rest move on by a turn so that they keep rising.
  definition.knots.pop_back();
  for (size_t i = behind.degree + 1; i < behind.knots.size(); ++i) definition.knots.push_back(behind.knots[i] + turn);
  definition.end = behind.end + turn;
  return true;
}

// The piece of the curve between the vertices: it has control points at its ends.
bool CutToVertices(BXUtils& kernel, int curve, const BcurveChangeData& change, BcurveDef& definition) {
  std::vector<double> parameters;
  for (const auto& [vertex, translation] : change.endTranslations) {
    double parameter = 0;
    if (!kernel.CurveParameteriseVector(curve, kernel.VertexGetPosition(vertex), &parameter)) return false;
    parameters.push_back(parameter);
  }
  // The vertices may come in either order along the curve. The caller has made sure that there are
  // two.
  const auto [low, high] = std::ranges::minmax(parameters);
  return ReadPiece(kernel, curve, low, high, definition);
}

}  // namespace

std::optional<std::vector<Vec>> ReshapeControlPolygonForMovedEnds(const std::vector<Vec>& points,
                                                                  const Dir& planeNormal, const MovedEnd& start,
                                                                  const MovedEnd& end) {
  const int count = static_cast<int>(points.size()), first = start.controlPoint, last = end.controlPoint;
  if (first < 0 || last >= count || first >= last) return std::nullopt;
  if (ArePositionsCoincident(points[first], points[last]) || ArePositionsCoincident(start.position, end.position)) {
    return std::nullopt;
  }
  const EndFrame from(points[first], points[last], planeNormal), to(start.position, end.position, planeNormal);
  std::vector<Vec> moved;
  for (const Vec& point : points) {
    double x = DotProduct(point - from.origin, from.along);
    const double y = DotProduct(point - from.origin, from.aside);
    // With ends 10 apart before and 20 now, a point at 5 goes to 10, one at 12 to 22, and one at
    // -3 stays at -3 from the new start. The distance y is never scaled.
    if (x > from.length) {
      x += to.length - from.length;
    } else if (x > 0) {
      x *= to.length / from.length;
    }
    moved.push_back(to.origin + x * to.along + y * to.aside);
  }

  // A single point between the ends has to lie on both tangents, which leaves it just the place
  // where they meet.
  if (first + 2 == last && start.tangent && end.tangent) {
    Vec meeting, onOther;
    if (!GetClosestPointsOfLines(start.position, *start.tangent, end.position, *end.tangent, &meeting, &onOther) ||
        !ArePositionsCoincident(meeting, onOther)) {
      return std::nullopt;
    }
    moved[first + 1] = meeting;
  } else if (first + 1 < last) {
    // Otherwise the neighbour of the end goes onto the tangent, as far from the end as it was
    // before.
    if (start.tangent) {
      moved[first + 1] = start.position + (points[first + 1] - points[first]).Length() * *start.tangent;
    }
    // This tangent too points from its end into the curve, hence the plus sign.
    if (end.tangent) {
      moved[last - 1] = end.position + (points[last - 1] - points[last]).Length() * *end.tangent;
    }
  }
  // Set outright, so that rounding in the mapping cannot part the curve from its vertices.
  moved[first] = start.position;
  moved[last] = end.position;
  return moved;
}

std::optional<BcurveDef> GenerateProfileBcurveDef(BXUtils& kernel, int edge, const Dir& planeNormal,
                                                  const BcurveChangeData& change) {
  if (change.curve.IsValid()) return change.curve;
  BcurveDef definition;
  int curve = 0;
  if (change.endTranslations.size() != 2 || !kernel.BcurveGetFullData(edge, &definition, &curve)) return std::nullopt;
  Interval piece, whole;
  // An interval that reaches past the end of the whole curve belongs to an edge over the joint.
  if (kernel.EdgeGetInterval(edge, piece) && kernel.CurveGetInterval(curve, whole) &&
      IsPositiveLinear(piece.high - whole.high) && !JoinOverJoint(kernel, curve, piece, whole, definition)) {
    return std::nullopt;
  }
  std::vector<MovedEnd> ends = FindMovedEnds(kernel, definition, change);
  // The edge may be just a part of its curve, with vertices where there is no control point;
  // cutting there makes some.
  if (ends.size() != 2) {
    if (!CutToVertices(kernel, curve, change, definition)) return std::nullopt;
    ends = FindMovedEnds(kernel, definition, change);
    if (ends.size() != 2) return std::nullopt;
  }
  const auto points = ReshapeControlPolygonForMovedEnds(definition.controlPoints, planeNormal, ends[0], ends[1]);
  if (!points || !definition.ReplaceControlPoints(*points)) return std::nullopt;
  return definition;
}

void MoveInterpolationPoints(BXUtils& kernel, BcurveDef& curve) {
  // The interpolation data still describe the old shape, so the curve to be evaluated is built
  // without them.
  BcurveDef plain = curve;
  plain.interpolationPoints.clear();
  plain.firstDerivativeDirections.clear();
  plain.firstDerivativeMagnitudes.clear();
  plain.secondDerivatives.clear();
  const int shape = kernel.BcurveCreate(plain);
  if (!shape) return;
  for (int i = 0; i < std::min(std::ssize(curve.interpolationPoints), std::ssize(curve.interpolationParameters)); ++i) {
    std::vector<Vec> values;
    // Values come as position, first and second derivative. Where the evaluation fails, the point
    // keeps its old data.
    if (!kernel.CurveEvaluate(shape, curve.interpolationParameters[i], 2, values)) continue;
    curve.interpolationPoints[i] = values[0];
    // Tested first, since the index operator would add a derivative to a point that had none.
    if (curve.firstDerivativeDirections.contains(i)) curve.firstDerivativeDirections[i] = Dir(values[1]);
    if (curve.firstDerivativeMagnitudes.contains(i)) curve.firstDerivativeMagnitudes[i] = values[1].Length();
    if (curve.secondDerivatives.contains(i)) curve.secondDerivatives[i] = values[2];
  }
  kernel.EntityDelete(shape);
}

}  // namespace VOVERAD019
