#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "geometry/Tolerances.h"

namespace VOVERAD019 {

// Fins.

KernelTag BXUtils::FinGetEdge(KernelTag fin) { return AskInt(BX_FIN_ask_edge, fin); }

KernelTag BXUtils::FinGetFace(KernelTag fin) { return AskInt(BX_FIN_ask_face, fin); }

KernelTag BXUtils::FinGetLoop(KernelTag fin) { return AskInt(BX_FIN_ask_loop, fin); }

KernelTag BXUtils::FinGetNextInLoop(KernelTag fin) { return AskInt(BX_FIN_ask_next_in_loop, fin); }

KernelTag BXUtils::FinGetPreviousInLoop(KernelTag fin) { return AskInt(BX_FIN_ask_previous_in_loop, fin); }

bool BXUtils::FinIsPositive(KernelTag fin) { return AskLogical(BX_FIN_is_positive, fin); }

bool BXUtils::FaceEdgeFinIsPositive(KernelTag face, KernelTag edge) {
  const KernelTags fins = EdgeGetFins(edge);
  if (fins.empty()) return false;
  if (FinGetFace(fins[0]) == face) return FinIsPositive(fins[0]);
  return fins.size() > 1 && FinIsPositive(fins[1]);
}

bool BXUtils::FaceEdgeGetCurveSense(KernelTag face, KernelTag edge) {
  return FaceEdgeFinIsPositive(face, edge) == TopolGetGeometrySense(edge);
}

// Loops.

int BXUtils::LoopGetType(KernelTag loop) { return AskInt(BX_LOOP_ask_type, loop, BX::LoopType::Unclear); }

KernelTags BXUtils::LoopGetEdges(KernelTag loop) { return AskList(BX_LOOP_ask_edges, loop); }

KernelTags BXUtils::LoopGetFins(KernelTag loop) { return AskList(BX_LOOP_ask_fins, loop); }

KernelTags BXUtils::LoopGetVertices(KernelTag loop) { return AskList(BX_LOOP_ask_vertices, loop); }

bool BXUtils::LoopDeleteFromSheetBody(const KernelTags& loops) {
  return loops.empty() || BX_LOOP_delete_from_sheet_body(Count(loops), loops.data()) == BX::Error::Ok;
}

bool BXUtils::LoopGetPolyline(KernelTag loop, double angularStep, std::vector<Vec>& positions,
                              const std::map<KernelTag, std::vector<Vec>>* extra) {
  positions.clear();
  if (LoopGetType(loop) == BX::LoopType::Vertex) {
    const KernelTags vertices = LoopGetVertices(loop);
    if (vertices.size() == 1) positions.push_back(VertexGetPosition(vertices.front()));
    return !positions.empty();
  }
  for (const KernelTag fin : LoopGetFins(loop)) {
    const KernelTag edge = FinGetEdge(fin);
    Interval interval;
    KernelTag curve = 0;
    EdgeGetInterval(edge, interval, &curve);
    std::vector<Vec> points;
    std::vector<double> parameters;
    CurveOutputVectors(curve, 0, angularStep, 0, &interval, points, &parameters);
    if (points.empty()) continue;
    if (extra) {
      const auto found = extra->find(edge);
      if (found != extra->end()) PolylineInsertPositions(curve, points, parameters, found->second);
    }
    if (TopolGetGeometrySense(edge) != FinIsPositive(fin)) std::ranges::reverse(points);
    // The last point is the next fin's first.
    positions.insert(positions.end(), points.begin(), points.end() - 1);
  }
  return !positions.empty();
}

void BXUtils::PolylineInsertPositions(KernelTag curve, std::vector<Vec>& positions, std::vector<double>& parameters,
                                      const std::vector<Vec>& extra) {
  constexpr double kTurn = 2 * std::numbers::pi;
  std::vector<double> remaining;
  for (const Vec& position : extra) {
    double parameter = 0;
    CurveParameteriseVector(curve, position, &parameter);
    remaining.push_back(parameter);
  }
  const bool isCircle = EntityIsClass(curve, EntityClass::Circle);
  if (isCircle) {
    for (double& parameter : parameters) {
      while (parameter > kTurn + AngularTolerance) parameter -= kTurn;
    }
  }

  // At most one for each segment: the last that lies in it.
  std::vector<std::optional<double>> insertions(parameters.size());
  for (size_t i = 0; i < parameters.size() && !remaining.empty(); ++i) {
    const double a = parameters[i];
    const double b = parameters[(i + 1) % parameters.size()];
    const auto [low, high] = std::minmax(a, b);
    const bool runsThroughZero = isCircle && high - low > std::numbers::pi;
    std::erase_if(remaining, [&](double u) {
      if (IsEqualAngular(u, a) || IsEqualAngular(u, b)) return true;
      const bool isBetween = u > low && u < high;
      if (isBetween == runsThroughZero) return false;
      insertions[i] = u;
      return true;
    });
  }
  for (size_t i = insertions.size(); i-- > 0;) {
    if (!insertions[i]) continue;
    Vec position;
    CurveEvaluatePosition(curve, *insertions[i], position);
    positions.insert(positions.begin() + i + 1, position);
    parameters.insert(parameters.begin() + i + 1, *insertions[i]);
  }
}

bool BXUtils::CurveIsZeroLengthOverInterval(const Interval& interval, KernelTag curve) {
  return CurveIsZeroLength(curve, interval.low, interval.high);
}

}  // namespace VOVERAD019
