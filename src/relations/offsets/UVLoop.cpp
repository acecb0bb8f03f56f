/*
 * Works on closed loops of surface parameters where u or v may be periodic: it finds the steps
 * that cross the seam, puts points on it, counts turns and cuts loops into pieces that stay within
 * one period. Crossings are recognised from the coordinates alone, so a step of more than half a
 * turn is read as the short way over the seam, and loops need points close enough together for
 * that. The logic is written for u; for v the coordinates are swapped, handled as u and swapped
 * back.
 */
#include "relations/offsets/UVLoop.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "geometry/Tolerances.h"

namespace VOVERAD019 {
namespace {

bool IsAtEnd(double u) { return IsEqualAngular(u, kTurn); }

bool JumpsOverSeam(double from, double to) {
  return (IsAtEnd(from) && IsZeroAngular(to)) || (IsZeroAngular(from) && IsAtEnd(to));
}

// Takes off one turn at most, and leaves exactly 2 pi as it is.
double TakeIntoPeriod(double angle) { return angle > kTurn ? angle - kTurn : angle; }

// Where the step from a to b meets the seam, which b lies beyond.
double GetSeamValue(const UV& a, const UV& b) {
  const bool isForward = a.u > b.u;
  const double before = isForward ? kTurn - a.u : a.u;
  const double after = isForward ? b.u : kTurn - b.u;
  // A point already on the seam gives its own v. This also keeps the division below from being 0 /
  // 0 when both are on it.
  if (IsZeroAngular(before)) return a.v;
  if (IsZeroAngular(after)) return b.v;
  // Interpolates by the distances to the seam: from v = 2, 0.1 before it, to v = 6, 0.3 behind it,
  // the result is 2 + 4 * 0.1 / 0.4 = 3.
  return a.v + (b.v - a.v) * before / (before + after);
}

}  // namespace

void UVLoop::SwapUVs() {
  for (UV& point : points) std::swap(point.u, point.v);
}

void UVLoop::Shift(int count) {
  // A count of -1 brings the last point to the front. Wrap divides by the size, so an empty loop
  // allows only a count of 0.
  if (count) std::ranges::rotate(points, points.begin() + Wrap(count));
}

AlignedBox UVLoop::ComputeBoundingBox() const {
  if (IsEmpty()) return {};
  const auto [lowU, highU] = std::ranges::minmax(points, {}, &UV::u);
  const auto [lowV, highV] = std::ranges::minmax(points, {}, &UV::v);
  return {{lowU.u, lowV.v, 0}, {highU.u, highV.v, 0}};
}

bool UVLoop::IsUSeamPosition(int index) const {
  if (points.size() < 2 || index >= GetSize()) return false;
  const UV& a = points[index];
  const UV& b = Next(index);
  // Both steps of a two-point loop join the same points, so only the closing one may count.
  if (points.size() == 2) return index == 1 && JumpsOverSeam(a.u, b.u);
  // From 6.0 to 0.2 is a step of 5.8 and crosses; from 3.0 to 0.5 is 2.5 and does not.
  if (!JumpsOverSeam(a.u, b.u)) return std::abs(b.u - a.u) > kHalfTurn + AngularTolerance;
  return !IsEqualAngular(a.v, b.v) || RunsOnAlongSeam(index);
}

// At one point of the seam, seen from both its sides. A loop that only touches the seam turns back along it.
bool UVLoop::RunsOnAlongSeam(int index) const {
  const UV& a = points[index];
  const UV& b = Next(index);
  // Walks back from a, and below forward from b, as long as the points stay on their side of the
  // seam. Both walks stop after one round.
  int start = index;
  while (IsEqualAngular(Previous(start).u, a.u) && Wrap(start - 1) != index) start = Wrap(start - 1);
  int end = Wrap(index + 1);
  while (IsEqualAngular(Next(end).u, b.u) && Wrap(end + 1) != Wrap(index + 1)) end = Wrap(end + 1);
  // Without a stretch along the seam on both sides there is nothing to turn back along, so the
  // loop crosses.
  if (start == index || end == Wrap(index + 1)) return true;
  const double before = points[start].v - a.v;
  const double after = points[end].v - b.v;
  // Coming up from v = 1 to 2 and going on to 3 gives -1 and 1, a crossing. Going back to 1 gives
  // -1 and -1, a mere touch.
  return !IsZeroAngular(before) && !IsZeroAngular(after) && before / after <= 0;
}

std::vector<UVLoop::SeamPosition> UVLoop::GetUSeamPositions() const {
  std::vector<SeamPosition> positions;
  for (int i = 0; i < GetSize(); ++i) {
    if (IsUSeamPosition(i)) positions.push_back({i, points[i].u > Next(i).u});
  }
  return positions;
}

std::vector<UVLoop::SeamPosition> UVLoop::InsertSeamValuesInU() {
  std::vector<UV> all;
  std::vector<SeamPosition> positions;
  for (int i = 0; i < GetSize(); ++i) {
    const UV& from = points[i];
    const UV& to = Next(i);
    all.push_back(from);
    if (!IsUSeamPosition(i)) continue;
    const bool isForward = from.u > to.u;
    const double before = isForward ? kTurn : 0, after = kTurn - before;
    const bool jumps = JumpsOverSeam(from.u, to.u);
    const double v = GetSeamValue(from, to);
    if (!jumps && !IsEqualAngular(from.u, before)) all.push_back({before, v});
    // The index counts in the new list and names the last point before the jump. A step from 6.0
    // to 0.2 becomes 6.0, 2 pi, 0, 0.2, and the index is that of 2 pi.
    positions.push_back({static_cast<int>(all.size()) - 1, isForward});
    if (!jumps && !IsEqualAngular(to.u, after)) all.push_back({after, v});
  }
  points = std::move(all);
  return positions;
}

// Crossings in opposite senses cancel out, so a loop that goes over the seam and comes back has a
// sum of 0 and does not wind.
bool UVLoop::IsWindingInU(bool* isForward) const {
  int turns = 0;
  for (const SeamPosition& position : GetUSeamPositions()) turns += position.isForward ? 1 : -1;
  if (std::abs(turns) != 1) return false;
  if (isForward) *isForward = turns == 1;
  return true;
}

bool UVLoop::IsWindingInV(bool* isForward) const {
  UVLoop swapped = *this;
  swapped.SwapUVs();
  return swapped.IsWindingInU(isForward);
}

void UVLoop::InsertUVBoxEdgeAtDegeneratePoint(int index, bool increasing) {
  const double from = Previous(index).u, to = Next(index).u, v = points[index].v;
  points[index].u = from;
  // The middle point keeps the new line readable for the seam test. Between u = 1 and 5,
  // increasing, the steps 1, 3, 5 stay below half a turn, while a single step of 4 would look like
  // a crossing.
  points.insert(points.begin() + index + 1, {{FindMidParam(from, to, increasing), v}, {to, v}});
}

double UVLoop::FindMidParam(double a, double b, bool increasing) {
  const double middle = (a + b) * 0.5;
  if (increasing ? a <= b : b <= a) return middle;
  // The way over the seam has its middle half a turn from the plain mean: from 6 to 2, increasing,
  // 4 becomes 7.14 and then 0.86.
  const double opposite = middle + kHalfTurn;
  return IsAtEnd(opposite) ? 0 : TakeIntoPeriod(opposite);
}

std::vector<UVLoop> UVLoop::SplitUVLoopAtUSeam(const UVLoop& loop) {
  UVLoop whole = loop;
  const std::vector<SeamPosition> seams = whole.InsertSeamValuesInU();
  if (seams.empty()) return {loop};

  // What lies in one turn of the surface belongs together.
  std::map<int, UVLoop> turns;
  int turn = 0;
  for (std::size_t k = 0; k < seams.size(); ++k) {
    // The number tells on which turn a stretch lies. With crossings forward, back, forward, back
    // the stretches are 1, 0, 1, 0, and those with equal numbers are joined into one piece.
    turn += seams[k].isForward ? 1 : -1;
    std::vector<UV>& piece = turns[turn].points;
    const int last = seams[(k + 1) % seams.size()].index;
    int i = seams[k].index;
    // With a single crossing the start is also the end, so the test has to come after the step for
    // the walk to go once round.
    do {
      i = whole.Wrap(i + 1);
      piece.push_back(whole.points[i]);
    } while (i != last);
  }
  std::vector<UVLoop> pieces;
  for (auto& [number, piece] : turns) {
    const AlignedBox box = piece.ComputeBoundingBox();
    // A stretch that only runs along the seam has no width and encloses nothing.
    if (!IsEqualAngular(box.low.x, box.high.x) && !IsEqualAngular(box.low.y, box.high.y)) {
      pieces.push_back(std::move(piece));
    }
  }
  return pieces;
}

std::vector<UVLoop> UVLoop::SplitUVLoopAtVSeam(const UVLoop& loop) {
  UVLoop swapped = loop;
  swapped.SwapUVs();
  std::vector<UVLoop> pieces = SplitUVLoopAtUSeam(swapped);
  for (UVLoop& piece : pieces) piece.SwapUVs();
  return pieces;
}

std::vector<UVLoop> UVLoop::SplitUVLoopAtUSeamAndVSeam(const UVLoop& loop) {
  std::vector<UVLoop> pieces;
  for (UVLoop& piece : SplitUVLoopAtUSeam(loop)) {
    if (piece.points.size() < loop.points.size()) {
      // A long step along the seam of u is no crossing of the other one.
      const UV first = piece.points.front();
      // The closing step is split in two: from v = 5 back to 1 it would measure 4 and pass for a
      // crossing, but with 3 in between it does not.
      piece.points.push_back({first.u, (piece.points.back().v + first.v) * 0.5});
      // If the piece now winds round v, the point was put on the wrong side and moves half a turn.
      if (piece.IsWindingInV()) piece.points.back().v = TakeIntoPeriod(piece.points.back().v + kHalfTurn);
    }
    for (UVLoop& part : SplitUVLoopAtVSeam(piece)) pieces.push_back(std::move(part));
  }
  return pieces;
}

}  // namespace VOVERAD019
