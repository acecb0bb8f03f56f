#include "kernel/geometry/PlacesAlong.h"

#include "kernel/geometry/Curve.h"

namespace kernel {

namespace {

constexpr int kHalvings = 4;       // of a stretch in which a surface changes how it bends
constexpr double kExact = 1e-12;   // as well as places are found
constexpr double kInner = 0.4142;  // where two inner places leave the least error
// From the middle of a stretch to its end. Each counts twice, for its derivative.
constexpr double kLookedAt[] = {-1, -1, -kInner, -kInner, kInner, kInner, 1, 1};

// A polynomial of the shares that each place has over those before it.
void Evaluate(const std::array<Vec3, 8>& shares, const Interval& within, double t, int order, Vec3* d) {
  const double half = within.Length() / 2, at = (t - within.Middle()) / half;
  Vec3 place = shares[7], slope, bend;
  for (int i = 6; i >= 0; --i) {
    const double way = at - kLookedAt[i];
    if (order > 1) bend = way * bend + slope;
    if (order > 0) slope = way * slope + place;
    place = way * place + shares[i];
  }
  d[0] = place;
  if (order > 0) d[1] = slope / half;
  if (order > 1) d[2] = 2 * bend / (half * half);
}

}  // namespace

bool PlacesAlong::Tell(double t, int order, Vec3* d, const Curve& curve, const Find& find) const {
  const Range range = curve.Parameters();
  t = range.Wrap(t);
  if (!range.Contains(t)) return false;
  if (stretches_.empty()) {
    const std::vector<double> steps = curve.Steps(range.Finite());
    std::vector<Stretch> stretches;
    for (std::size_t i = 1; i < steps.size(); ++i) stretches.push_back({{steps[i - 1], steps[i]}});
    stretches_ = std::move(stretches);
  }
  const auto isBefore = [](double place, const Stretch& stretch) { return place < stretch.low; };
  auto at = std::upper_bound(stretches_.begin() + 1, stretches_.end(), t, isBefore) - 1;
  while (!at->shares && !at->isSudden) {
    Look(*at, find);
    if (at->shares) break;
    at->isSudden = at->halvings == kHalvings;
    if (at->isSudden) break;
    const double middle = at->Middle();
    at = stretches_.insert(at + 1, Stretch{{middle, at->high}, at->halvings + 1}) - 1;
    at->high = middle, ++at->halvings;
    if (t >= middle) ++at;
  }
  if (at->isSudden) return false;
  Evaluate(*at->shares, *at, t, order, d);
  return true;
}

void PlacesAlong::Look(Stretch& stretch, const Find& find) {
  const double half = stretch.Length() / 2, last = std::nextafter(stretch.high, stretch.low);
  std::array<Vec3, 8> shares;
  Vec3 slopes[4], d[2];
  for (const int i : {0, 1, 2, 3}) {
    find(std::min(last, stretch.Middle() + half * kLookedAt[2 * i]), d);
    shares[2 * i] = shares[2 * i + 1] = d[0], slopes[i] = half * d[1];
  }
  for (int k = 1; k < 8; ++k)
    for (int i = 7; i >= k; --i)
      shares[i] = k == 1 && i % 2 ? slopes[i / 2] : (shares[i] - shares[i - 1]) / (kLookedAt[i] - kLookedAt[i - k]);
  for (const double share : {0.117, 0.883}) {  // nowhere is it farther off
    Vec3 told;
    find(stretch.At(share), d), Evaluate(shares, stretch, stretch.At(share), 0, &told);
    if (!(Distance(d[0], told) < kExact + 1e-14 * Length(told))) return;
  }
  stretch.shares = std::make_unique<const std::array<Vec3, 8>>(shares);
}

}  // namespace kernel
