#include "constraints/touch.h"

#include <array>

namespace QS3X160000 {

namespace {

struct Slope {
  double turn, value;
};

// Where a slope that is below zero at one turn and not at the other changes its sign.
template <class F>
double FindRest(const F& slopeAt, Slope low, Slope high) {
  constexpr int kMostSteps = 50;
  constexpr double kNoTurn = 1e-15;
  double turn = high.turn;
  for (int i = 0; i < kMostSteps; ++i) {
    const double last = turn;
    turn = (low.turn * high.value - high.turn * low.value) / (high.value - low.value);
    const double slope = slopeAt(turn);
    if (slope == 0 || std::abs(turn - last) < kNoTurn) break;
    // The end that stays weighs less each time, so that the other one does not creep.
    Slope &moved = slope < 0 ? low : high, &other = slope < 0 ? high : low;
    if (moved.turn == last) other.value /= 2;
    moved = {turn, slope};
  }
  return turn;
}

}  // namespace

double NearestTurn(const Shape& ring, const Shape& s, double side) {
  using D = Dual<1>;
  constexpr int kSteps = 32;
  const auto ringOf = Constant<D>(ring), surface = Constant<D>(s);
  auto apartAt = [&](double turn) {
    D at(turn);
    at.d[0] = 1;
    const auto place = PlaceOnRing(ringOf, at);
    return BeyondPoint(surface, FromAxis(place, surface), HeightOver(place, surface)) * side;
  };
  auto slopeAt = [&](double turn) { return apartAt(turn).d[0]; };

  std::array<Slope, kSteps + 1> slopes;
  for (int i = 0; i <= kSteps; ++i) {
    const double turn = 2 * std::numbers::pi * i / kSteps;
    slopes[i] = {turn, i < kSteps ? slopeAt(turn) : slopes[0].value};
  }
  double nearest = 0, least = Body::kUnlimited;
  for (int i = 0; i < kSteps; ++i) {
    if (slopes[i].value >= 0 || slopes[i + 1].value < 0) continue;
    const double turn = FindRest(slopeAt, slopes[i], slopes[i + 1]);
    const double off = std::abs(apartAt(turn).v - Radius(ring));
    if (off < least) nearest = turn, least = off;
  }
  return nearest;
}

}  // namespace QS3X160000
