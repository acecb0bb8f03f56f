/*
 * Finds the places where the distance between two targets is locally least. GapsBetween spreads
 * samples over the target with less freedom, takes the nearest point on the other for each, and
 * lets Approach refine those samples that no neighbour undercuts. Approach moves both ends
 * together by damped Newton steps, with Clamped keeping the parameters in range and SpotAt giving
 * the derivatives. A target only points to its curve or surface, which must outlive it.
 */
#include "kernel/topology/Distance.h"

#include <array>

namespace kernel {
namespace {

// A place on a target with its derivatives; a curve moves by u only, a point not at all.
struct Spot {
  Uv at;
  Jet jet;
};

int FreedomOf(const Target& t) { return t.surface ? 2 : t.curve ? 1 : 0; }

Spot SpotAt(const Target& t, Uv at) {
  Spot spot{at, {}};
  spot.jet.p = t.point;
  if (t.surface) t.surface->Evaluate(at, 2, spot.jet);
  if (t.curve) {
    Vec3 d[3];
    t.curve->Evaluate(at.u, 2, d);
    spot.jet.p = d[0], spot.jet.u = d[1], spot.jet.uu = d[2];
  }
  return spot;
}

// The foot from which Approach starts. A periodic parameter is not clamped, since the same place
// may have a value a whole period away from the piece.
Uv NearestOn(const Target& t, const Vec3& p) {
  if (t.surface) {
    const Uv at = t.surface->Nearest(p);
    const Domain domain = t.surface->Parameters();
    return {domain.u.periodic ? at.u : t.piece.u.Clamp(at.u), domain.v.periodic ? at.v : t.piece.v.Clamp(at.v)};
  }
  return {t.curve ? t.curve->Nearest(p, t.within) : 0, 0};
}

Uv Clamped(const Target& t, Uv at) {
  if (t.curve) {
    const Range range = t.curve->Parameters();
    // On a full circle from 0 to 2 pi a step to 6.5 goes on at about 0.217; on an arc from 0 to 1
    // it stops at 1.
    const bool isWhole = range.periodic && t.within.Length() > range.Length() - kLinear;  // where it closes is no end
    return {isWhole ? range.Wrap(at.u, t.within.low) : t.within.Clamp(at.u), 0};
  }
  if (!t.surface) return at;
  const Domain domain = t.surface->Parameters();
  return {domain.u.periodic ? at.u : domain.u.Clamp(at.u), domain.v.periodic ? at.v : domain.v.Clamp(at.v)};
}

// Solves the symmetric system by Cholesky; false when it is not positive.
bool SolvePositive(std::array<std::array<double, 4>, 4> m, std::array<double, 4>& x, int n) {
  // Factors the lower triangle of its own copy of the matrix. On entry x is the right side, on
  // return the solution; when the answer is false it has not been touched.
  for (int i = 0; i < n; ++i) {
    for (int j = 0; j <= i; ++j) {
      double sum = m[i][j];
      for (int k = 0; k < j; ++k) sum -= m[i][k] * m[j][k];
      // Written so that a sum that is not a number fails as well.
      if (i == j && !(sum > 0)) return false;
      m[i][j] = i == j ? std::sqrt(sum) : sum / m[j][j];
    }
  }
  for (int i = 0; i < n; ++i) {
    for (int k = 0; k < i; ++k) x[i] -= m[i][k] * x[k];
    x[i] /= m[i][i];
  }
  // The second sweep uses the transposed factor, hence m[k][i].
  for (int i = n; i-- > 0;) {
    for (int k = i + 1; k < n; ++k) x[i] -= m[k][i] * x[k];
    x[i] /= m[i][i];
  }
  return true;
}

// Newton's way to the nearest minimum, damped where the distance does not bend upwards.
void Approach(const Target& a, const Target& b, Spot& onA, Spot& onB) {
  // The unknowns of a come first, then those of b: for a curve and a surface n is 3, with the
  // curve's u at 0 and the surface's u and v at 1 and 2.
  const int fromA = FreedomOf(a), n = fromA + FreedomOf(b);
  double damping = 0;
  for (int step = 0; step < 100; ++step) {
    const Vec3 gap = onA.jet.p - onB.jet.p;
    const double before = Dot(gap, gap);
    std::array<Vec3, 4> first;
    std::array<std::array<double, 4>, 4> bend{};
    for (int i = 0; i < n; ++i) {
      const Jet& jet = i < fromA ? onA.jet : onB.jet;
      const Vec3 along = (i < fromA ? i : i - fromA) == 0 ? jet.u : jet.v;
      // The gap is a minus b, so what b moves by counts negative.
      first[i] = i < fromA ? along : -along;
    }
    // The part of the second derivatives that comes from curvature, weighted with the gap. It may
    // make the matrix lose its positive form; SolvePositive then refuses it and the damping grows.
    const auto addBend = [&](const Jet& jet, int at, int count, double sign) {
      if (count > 0) bend[at][at] += sign * Dot(gap, jet.uu);
      if (count < 2) return;
      bend[at + 1][at + 1] += sign * Dot(gap, jet.vv);
      bend[at][at + 1] += sign * Dot(gap, jet.uv), bend[at + 1][at] += sign * Dot(gap, jet.uv);
    };
    addBend(onA.jet, 0, fromA, 1);
    addBend(onB.jet, fromA, n - fromA, -1);

    bool moved = false;
    for (int attempt = 0; attempt < 20 && !moved; ++attempt) {
      std::array<std::array<double, 4>, 4> m = bend;
      std::array<double, 4> x{};
      for (int i = 0; i < n; ++i) {
        for (int j = 0; j < n; ++j) m[i][j] += Dot(first[i], first[j]);
        // Damping is scaled by the squared derivative, so that angles and lengths are held back
        // alike. The last term keeps the diagonal above 0 where derivative and curvature both
        // vanish.
        m[i][i] += (damping + 1e-14) * Dot(first[i], first[i]) + 1e-300;
        x[i] = -Dot(gap, first[i]);
      }
      if (SolvePositive(m, x, n)) {
        const Uv stepA{x[0], x[1]}, stepB{x[fromA], n - fromA > 1 ? x[fromA + 1] : 0};
        const Spot nextA =
            fromA ? SpotAt(a, Clamped(a, {onA.at.u + stepA.u, fromA > 1 ? onA.at.v + stepA.v : 0})) : onA;
        const Spot nextB = n > fromA ? SpotAt(b, Clamped(b, {onB.at.u + stepB.u, onB.at.v + stepB.v})) : onB;
        const Vec3 left = nextA.jet.p - nextB.jet.p;
        // Judged after clamping, by the places really reached. Only a step that shortens the gap
        // is taken, so the result is never farther apart than the start.
        if (Dot(left, left) < before) {
          const double way = Distance(onA.jet.p, nextA.jet.p) + Distance(onB.jet.p, nextB.jet.p);
          onA = nextA, onB = nextB, damping *= 0.1;
          moved = way > 1e-13;
          if (!moved) return;
          continue;
        }
      }
      // Reached when the system was refused or the step did not help. From 0 the damping goes to
      // 1e-6, 1e-5 and so on, which makes the steps ever shorter; after 20 vain attempts the place
      // stands.
      damping = std::max(damping * 10, 1e-6);
    }
    if (!moved) return;
  }
}

constexpr double kFar = 500;  // half of what is looked at where a curve or surface has no end

// Without any end it gives -500..500, from 0 on 0..1000, and from 800 on 800..1800: an end that
// exists is kept.
Interval Finite(const Interval& i) {
  return {std::isfinite(i.low) ? i.low : std::min(-kFar, i.high - 2 * kFar),
          std::isfinite(i.high) ? i.high : std::max(kFar, i.low + 2 * kFar)};
}

// Places all over a target, in rows of `columns`.
struct Samples {
  std::vector<Uv> at;
  int columns = 1;
};
Samples SamplesOf(const Target& t) {
  if (t.curve) {
    const Interval within = Finite(t.within);
    // Along a line the distance changes evenly enough for three samples, other curves get 25.
    const int count = t.curve->Class() == BX_CLASS_line ? 2 : 24;
    Samples samples;
    for (int i = 0; i <= count; ++i) samples.at.push_back({within.At(double(i) / count), 0});
    samples.columns = count + 1;
    return samples;
  }
  if (!t.surface) return {{Uv{}}, 1};
  const Interval u = Finite(t.piece.u), v = Finite(t.piece.v);
  constexpr int kSteps = 10;
  Samples samples;
  // Rows go by v and columns by u, 11 of each; the search for neighbours in GapsBetween counts on
  // this layout.
  for (int i = 0; i <= kSteps; ++i)
    for (int j = 0; j <= kSteps; ++j) samples.at.push_back({u.At(double(j) / kSteps), v.At(double(i) / kSteps)});
  samples.columns = kSteps + 1;
  return samples;
}

}  // namespace

Target TargetAt(const Vec3& p, int entity) {
  Target t;
  t.entity = entity, t.point = p;
  return t;
}
Target TargetOn(const Curve& curve, const Interval& within, int entity) {
  Target t;
  t.entity = entity, t.curve = &curve, t.within = within;
  return t;
}
Target TargetOn(const Surface& surface, const UvBox& piece, int entity) {
  Target t;
  t.entity = entity, t.surface = &surface, t.piece = piece;
  return t;
}

std::vector<Gap> GapsBetween(const Target& a, const Target& b) {
  // Samples are taken where there is less freedom: their nearest points on the other are exact.
  if (FreedomOf(a) > FreedomOf(b)) {
    // Swapped, the first has less freedom, so this happens once at most. The ends are then swapped
    // back to the caller's order.
    std::vector<Gap> gaps = GapsBetween(b, a);
    for (Gap& gap : gaps) std::swap(gap.ends[0], gap.ends[1]);
    return gaps;
  }

  const Samples samples = SamplesOf(a);
  std::vector<Uv> feet;
  std::vector<double> distances;
  for (const Uv& at : samples.at) {
    const Vec3 p = SpotAt(a, at).jet.p;
    feet.push_back(NearestOn(b, p));
    distances.push_back(Distance(p, SpotAt(b, feet.back()).jet.p));
  }

  std::vector<Gap> gaps;
  const int columns = samples.columns, count = static_cast<int>(samples.at.size());
  for (int i = 0; i < count; ++i) {
    bool isLeast = true;
    for (int row = -1; row <= 1; ++row)
      for (int column = -1; column <= 1; ++column) {
        const int inRow = i % columns + column, other = i + row * columns + column;
        // The test within the row keeps the last sample of one row from being taken as a neighbour
        // of the first in the next: with 11 columns, 10 and 11 do not touch.
        if (inRow < 0 || inRow >= columns || other < 0 || other >= count || other == i) continue;
        // Of equal neighbours, as between parallel planes, the first counts.
        const double lead = distances[other] - distances[i];
        // If all distances are equal, each sample but the first has an earlier neighbour with a
        // lead of 0 and drops out, so only one start is left.
        isLeast = isLeast && (other < i ? lead > kLinear : lead > -kLinear);
      }
    if (!isLeast) continue;

    Spot onA = SpotAt(a, samples.at[i]), onB = SpotAt(b, feet[i]);
    Approach(a, b, onA, onB);
    // Asked only after the approach, since a sample off the face may still lead to a place on it,
    // and the other way round.
    if ((a.isOnFace && !a.isOnFace(onA.jet.p)) || (b.isOnFace && !b.isOnFace(onB.jet.p))) continue;
    // Several samples may run to the same minimum; it is told once, when both ends agree.
    const bool isKnown = std::any_of(gaps.begin(), gaps.end(), [&](const Gap& gap) {
      return Distance(gap.ends[0].point, onA.jet.p) < 1e-6 && Distance(gap.ends[1].point, onB.jet.p) < 1e-6;
    });
    if (!isKnown)
      gaps.push_back({Distance(onA.jet.p, onB.jet.p), {{a.entity, onA.jet.p, onA.at}, {b.entity, onB.jet.p, onB.at}}});
  }
  std::stable_sort(gaps.begin(), gaps.end(), [](const Gap& x, const Gap& y) { return x.distance < y.distance; });
  return gaps;
}

}  // namespace kernel
