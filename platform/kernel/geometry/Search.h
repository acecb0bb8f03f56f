// Zeros and least distances of functions of one parameter, looked for between ascending samples.
#pragma once

#include <vector>

#include "kernel/geometry/Curve.h"

namespace kernel {

struct Slope {
  double value = 0, slope = 0;
};

// The zero between two places where f has different signs: Newton, kept in by halving.
template <class F>
double ZeroBetween(F&& f, double a, double b, bool risesFromA) {
  const double size = std::abs(a) + std::abs(b);
  double t = (a + b) / 2, last = kEndless;
  for (int i = 0; i < 100; ++i) {
    const Slope s = f(t);
    if (s.value == 0) return t;
    ((s.value < 0) == risesFromA ? a : b) = t;
    const double newton = t - s.value / s.slope, step = std::abs(newton - t);
    // Only rounding is left of a step that no longer shrinks: it may lead out of what is known to hold the zero.
    const bool isSettled = step <= 1e-16 * size || (step <= 1e-13 * size && step > last / 2);
    if (isSettled && std::isfinite(s.slope)) return t;
    last = step;
    const double next = newton > std::min(a, b) && newton < std::max(a, b) ? newton : (a + b) / 2;
    if (std::abs(next - t) <= 1e-16 * (std::abs(t) + std::abs(b - a)) || next == t) return next;
    t = next;
  }
  return t;
}

// Where f comes nearest to zero between two places, f having one sign at both and its slope another sign.
template <class F>
double TurnBetween(F&& f, double a, double b) {
  const bool rises = f(a).slope > 0;
  for (int i = 0; i < 60 && std::abs(b - a) > 1e-16 * (std::abs(a) + std::abs(b)); ++i) {
    const double middle = (a + b) / 2;
    ((f(middle).slope > 0) == rises ? a : b) = middle;
  }
  return (a + b) / 2;
}

// A squared distance that varies along a parameter, with half its slope and how that grows.
struct Nearing {
  double square = 0, slope = 0, bend = 0;
};

// From a point to a curve.
inline auto NearingTo(const Curve& curve, const Vec3& p) {
  return [&curve, p](double t) {
    Vec3 d[3];
    curve.Evaluate(t, 2, d);
    const Vec3 away = d[0] - p;
    return Nearing{Dot(away, away), Dot(away, d[1]), Dot(d[1], d[1]) + Dot(away, d[2])};
  };
}

// The parameter of the least distance between the first and the last sample, from the squares at the samples.
template <class F>
double Least(F&& f, const std::vector<double>& samples, const std::vector<double>& squares) {
  const auto slope = [&](double t) {
    const Nearing n = f(t);
    return Slope{n.slope, n.bend};
  };
  const size_t last = samples.size() - 1;
  const bool fromEnd = squares.back() < squares.front();
  double best = fromEnd ? samples.back() : samples.front(), least = fromEnd ? squares.back() : squares.front();
  for (size_t i = 0; i <= last; ++i) {
    if ((i > 0 && squares[i - 1] < squares[i]) || (i < last && squares[i + 1] < squares[i])) continue;
    if (squares[i] < least) best = samples[i], least = squares[i];
    const bool before = slope(samples[i]).value > 0;
    if (before ? i == 0 : i == last) continue;
    const size_t a = before ? i - 1 : i, b = a + 1;
    if (before ? slope(samples[a]).value > 0 : slope(samples[b]).value < 0) continue;
    const double t = ZeroBetween(slope, samples[a], samples[b], true);
    // The foot is better than the sample it grew from even when rounding hides it.
    const double square = f(t).square;
    if (square <= least * (1 + 1e-12) + 1e-30) best = t, least = square;
  }
  return best;
}

// The same from a guess near the answer; false when Newton does not settle on it.
template <class F>
bool LeastNear(F&& f, const Range& range, double& t) {
  double at = t, lastStep = kEndless;
  for (int i = 0; i < 12; ++i) {
    const Nearing n = f(at);
    if (!(n.bend > 0)) return false;
    double next = at - n.slope / n.bend;
    if (!range.periodic) next = range.Clamp(next);
    // Far from the origin only rounding is left of a step that no longer shrinks.
    const double step = std::abs(next - at), size = 1 + std::abs(at);
    const bool settled = step <= 1e-15 * size || (step <= 1e-9 * size && step > lastStep / 2);
    at = next, lastStep = step;
    if (!settled) continue;
    t = range.Wrap(at);
    return true;
  }
  return false;
}

// All zeros between the first and the last sample, ascending. Where f only touches, it counts up to a distance.
template <class F>
std::vector<double> Zeros(F&& f, const std::vector<double>& samples, double touch = 0) {
  std::vector<double> zeros;
  const auto add = [&](double t) {
    if (zeros.empty() || t > zeros.back()) zeros.push_back(t);
  };
  Slope before = f(samples.front());
  if (before.value == 0) add(samples.front());
  for (size_t i = 1; i < samples.size(); ++i) {
    const double a = samples[i - 1], b = samples[i];
    const Slope after = f(b);
    if (after.value == 0) {
      add(b);
    } else if ((before.value < 0) != (after.value < 0) && before.value != 0) {
      add(ZeroBetween(f, a, b, before.value < 0));
    } else if (before.value * before.slope < 0 && after.value * after.slope > 0) {
      const double turn = TurnBetween(f, a, b);
      const double value = f(turn).value;
      if (value * after.value < 0) {
        add(ZeroBetween(f, a, turn, before.value < 0));
        add(ZeroBetween(f, turn, b, value < 0));
      } else if (std::abs(value) <= touch) {
        add(turn);
      }
    }
    before = after;
  }
  return zeros;
}

}  // namespace kernel
