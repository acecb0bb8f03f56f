// Splines in two directions.
#include "kernel/geometry/Surface.h"

namespace kernel {

namespace {

// The poles with the other direction running fastest.
std::vector<Pole> Turned(const std::vector<Pole>& poles, int rows, int columns) {
  std::vector<Pole> turned;
  turned.reserve(poles.size());
  for (int j = 0; j < columns; ++j) {
    // Two rows of three, a b c d e f, become a d b e c f. Turning again with rows and columns
    // exchanged restores the order.
    for (int i = 0; i < rows; ++i) turned.push_back(poles[i * columns + j]);
  }
  return turned;
}

}  // namespace

// The poles lie row by row: one row for each pole along u, with v running fastest inside it.
BSurface::BSurface(Knots u, Knots v, std::vector<Pole> poles, int form)
    : Surface(kClass),
      u(std::move(u)),
      v(std::move(v)),
      poles(std::move(poles)),
      form(form),
      rational_(HaveWeights(this->poles)) {}

// Fills the parts of the jet up to the given order, at most 2, and leaves the others untouched.
// Weighted sums come first; the weights are divided out at the end.
void BSurface::Evaluate(Uv at, int order, Jet& jet) const {
  const Domain domain = Parameters();
  at = {domain.u.Wrap(at.u), domain.v.Wrap(at.v)};
  const int p = u.degree, q = v.degree, columns = v.Poles();
  const int spanU = u.Span(at.u), spanV = v.Span(at.v);
  double basisU[3 * (kMaxDegree + 1)], basisV[3 * (kMaxDegree + 1)];
  u.Basis(spanU, at.u, order, basisU);
  v.Basis(spanV, at.v, order, basisV);

  // Indexed by the order along u, then along v. The empty places have a total order above 2, which
  // the loops do not reach.
  Vec3* const out[3][3] = {{&jet.p, &jet.v, &jet.vv}, {&jet.u, &jet.uv, nullptr}, {&jet.uu, nullptr, nullptr}};
  double weights[3][3] = {};
  struct {
    double x, y, z, w;
  } rows[kMaxDegree + 1];  // summed up along v, for all derivatives along u
  // The sums along v are made once for each l and then used for each k, which saves going over the
  // poles again for every derivative.
  for (int l = 0; l <= order; ++l) {
    for (int i = 0; i <= p; ++i) {
      const Pole* row = &poles[(spanU - p + i) * columns + spanV - q];
      Pole across{0, 0, 0, 0};
      for (int j = 0; j <= q; ++j) {
        const double b = basisV[l * (q + 1) + j];
        across = {across.x + b * row[j].x, across.y + b * row[j].y, across.z + b * row[j].z, across.w + b * row[j].w};
      }
      rows[i] = {across.x, across.y, across.z, across.w};
    }
    for (int k = 0; k + l <= order; ++k) {
      Vec3 sum;
      double weight = 0;
      for (int i = 0; i <= p; ++i) {
        const double b = basisU[k * (p + 1) + i];
        sum += b * Vec3{rows[i].x, rows[i].y, rows[i].z};
        weight += b * rows[i].w;
      }
      *out[k][l] = sum;
      weights[k][l] = weight;
    }
  }
  if (!rational_) return;
  const double w = weights[0][0];
  // The order of these steps matters: each line uses results above it that are already divided.
  // The point comes first, then the slopes, then the second derivatives.
  jet.p = jet.p / w;
  if (order < 1) return;
  jet.u = (jet.u - weights[1][0] * jet.p) / w;
  jet.v = (jet.v - weights[0][1] * jet.p) / w;
  if (order < 2) return;
  jet.uu = (jet.uu - 2 * weights[1][0] * jet.u - weights[2][0] * jet.p) / w;
  jet.uv = (jet.uv - weights[1][0] * jet.v - weights[0][1] * jet.u - weights[1][1] * jet.p) / w;
  jet.vv = (jet.vv - 2 * weights[0][1] * jet.v - weights[0][2] * jet.p) / w;
}

// Built on the first call and kept. Point i belongs to grid.u[i / columns] and grid.v[i %
// columns], which Nearest relies on.
const BSurface::Grid& BSurface::Samples() const {
  if (!grid_.points.empty()) return grid_;
  Grid grid;
  Steps({u.Parameters(), v.Parameters()}, grid.u, grid.v);
  for (double s : grid.u) {
    for (double t : grid.v) grid.points.push_back(Point({s, t}));
  }
  const size_t rows = grid.u.size(), columns = grid.v.size();
  for (size_t i = columns + 1; i < grid.points.size(); ++i) {
    // The first sample of a row has no neighbour diagonally before it; the index would land at the
    // end of a row further up.
    if (i % columns == 0) continue;
    // The longest diagonal of a grid cell in this direction. Nearest uses half of it as the
    // distance a sample may lie from the surface points around it.
    grid.spacing = std::max(grid.spacing, Distance(grid.points[i], grid.points[i - columns - 1]));
  }
  // A grid of 100 by 100 gets a side of 10, so 100 patches of 100 points. Patches at the far edges
  // may be smaller.
  const auto side = static_cast<size_t>(std::sqrt(std::max(rows, columns)));  // as many patches as points in one
  for (size_t row = 0; row < rows; row += side)
    for (size_t column = 0; column < columns; column += side) {
      Grid::Patch patch{row, std::min(row + side, rows), column, std::min(column + side, columns), {}};
      grid.ForEachOf(patch, [&](size_t i) { patch.box.Add(grid.points[i]); });
      grid.patches.push_back(patch);
    }
  return grid_ = std::move(grid);
}

// With a guess that settles, the answer is the place this leads to, and the rest of the surface is
// not searched. Otherwise the nearest sample is found by way of the patches, settled, and compared
// with other valleys of the grid.
Uv BSurface::Nearest(const Vec3& p, const Uv* guess) const {
  if (guess) {
    Uv at = *guess;
    if (Settle(p, at)) return at;
  }
  const Grid& grid = Samples();
  const size_t rows = grid.u.size(), columns = grid.v.size();
  const auto square = [&](size_t i) { return Dot(grid.points[i] - p, grid.points[i] - p); };
  const auto squareTo = [&](const Grid::Patch& patch) { return patch.box.SquareTo(p); };
  size_t best = 0;
  double least = kEndless;
  const auto look = [&](const Grid::Patch& patch) {
    grid.ForEachOf(patch, [&](size_t i) {
      const double here = square(i);
      // On a tie the lower index wins, so the result does not depend on the order in which patches
      // are visited.
      if (here < least || (here == least && i < best)) best = i, least = here;
    });
  };
  // Starting with the patch whose box is nearest makes least small early, so that the loop below
  // can pass over many of the others.
  look(*std::ranges::min_element(grid.patches, {}, squareTo));
  for (const Grid::Patch& patch : grid.patches)
    if (squareTo(patch) <= least) look(patch);
  const auto place = [&](size_t i) { return Uv{grid.u[i / columns], grid.v[i % columns]}; };
  Uv nearest = place(best);
  Settle(p, nearest);
  // Measured at the place Settle left behind, whether it settled or not.
  double distance = Distance(Point(nearest), p);
  // Another valley of the grid may hide a nearer point between its samples.
  const auto mayHide = [&](double squared) {
    // With a distance of 3 and a spacing of 2, samples further away than 4 are left out.
    const double reach = distance + grid.spacing / 2;
    return squared <= reach * reach;
  };
  std::vector<size_t> valleys;
  const auto addValley = [&](size_t i) {
    const double here = square(i);
    // The nearest sample has already been settled above.
    if (i == best || !mayHide(here)) return;
    const size_t row = i / columns, column = i % columns;
    // A sample is a valley if none of its up to four neighbours is strictly nearer. Equal
    // neighbours do not rule each other out, so a flat floor may give several.
    if ((row > 0 && square(i - columns) < here) || (row + 1 < rows && square(i + columns) < here) ||
        (column > 0 && square(i - 1) < here) || (column + 1 < columns && square(i + 1) < here)) {
      return;
    }
    valleys.push_back(i);
  };
  for (const Grid::Patch& patch : grid.patches)
    if (mayHide(squareTo(patch))) grid.ForEachOf(patch, addValley);
  // Patches deliver the samples in their own order; sorting makes ties between equal distances
  // come out by grid order.
  std::ranges::sort(valleys);
  for (const size_t i : valleys) {
    Uv at = place(i);
    // Asked again because distance may have shrunk since the valleys were gathered, which spares
    // needless settling.
    if (!mayHide(square(i)) || !Settle(p, at)) continue;
    const double other = Distance(Point(at), p);
    if (other < distance) nearest = at, distance = other;
  }
  return nearest;
}

// Adds to us and vs without clearing them. The knots name the candidates, and a joint counts as
// soon as the shape jumps at one of the steps across it.
void BSurface::Breaks(int order, std::vector<double>& us, std::vector<double>& vs) const {
  const auto jumps = [&](Uv before, Uv after, Vec3 Jet::*slope, Vec3 Jet::*bend) {
    Jet a, b;
    Evaluate(before, 2, a);
    Evaluate(after, 2, b);
    const Vec3 normalA = Normal(before), normalB = Normal(after);
    if (Distance(normalA, normalB) > kLinear) return true;
    // The curvature of the surface along the chosen direction. Dividing by the squared slope takes
    // out the speed, so a joint where the parameter merely runs faster is no break.
    const double bendA = Dot(a.*bend, normalA) / Dot(a.*slope, a.*slope);
    const double bendB = Dot(b.*bend, normalB) / Dot(b.*slope, b.*slope);
    // The fixed part of the bound keeps rounding on nearly flat pieces from counting as a jump.
    return order > 1 && std::abs(bendA - bendB) > 1e-6 * (std::abs(bendA) + std::abs(bendB)) + kAngular;
  };
  const std::vector<double> stepsU = u.Steps(), stepsV = v.Steps();
  // Evaluating at the joint itself gives the later side, so the earlier side is read just below
  // it.
  const auto below = [](double t) { return std::nextafter(t, -kEndless); };
  for (double joint : u.Joints(order)) {
    if (std::any_of(stepsV.begin(), stepsV.end(), [&](double t) {
          return jumps({below(joint), t}, {joint, t}, &Jet::u, &Jet::uu);
        })) {
      us.push_back(joint);
    }
  }
  for (double joint : v.Joints(order)) {
    if (std::any_of(stepsU.begin(), stepsU.end(), [&](double t) {
          return jumps({t, below(joint)}, {t, joint}, &Jet::v, &Jet::vv);
        })) {
      vs.push_back(joint);
    }
  }
}

// Replaces what us and vs held, unlike Breaks.
void BSurface::Steps(const UvBox& within, std::vector<double>& us, std::vector<double>& vs) const {
  us = StepsWithin(u.Steps(), u.Parameters(), within.u);
  vs = StepsWithin(v.Steps(), v.Parameters(), within.v);
}

SurfacePtr BSurface::Transformed(const Transform& move) const {
  std::vector<Pole> moved;
  for (const Pole& pole : poles) {
    const Vec3 p = move.Point(pole.Place());
    // The place is moved, not the stored numbers, and then multiplied by the weight again.
    moved.push_back({p.x * pole.w, p.y * pole.w, p.z * pole.w, pole.w});
  }
  Knots across = u;
  if (move.Reflects()) {
    // Run backwards, so that the normals move along.
    across.Reverse();
    const int rows = u.Poles(), columns = v.Poles();
    for (int i = 0; i < rows / 2; ++i) {
      // Swaps whole rows to match the reversed knots; with an odd number the middle one stays.
      // After a reflection the point at u is therefore found at low + high - u.
      std::swap_ranges(&moved[i * columns], &moved[i * columns] + columns, &moved[(rows - 1 - i) * columns]);
    }
  }
  return std::make_shared<BSurface>(std::move(across), v, std::move(moved), form);
}

// The box holds the piece but may be larger. Its use of the hull depends on positive weights,
// which MakeBSurface checks.
Box BSurface::Bounds(const UvBox& within) const {
  // The piece lies in the hull of the poles that reach it; where it runs over a joint, all of them.
  const auto reach = [](const Knots& knots, const Interval& piece) {
    const Range range = knots.Parameters();
    if (!range.Contains(piece.low) || !range.Contains(piece.high)) return std::pair{0, knots.Poles() - 1};
    // A span is shaped by degree + 1 poles, the last of which has the span's own number. A cubic
    // piece within span 3 needs the poles 0 to 3.
    return std::pair{knots.Span(piece.low) - knots.degree, knots.Span(piece.high)};
  };
  const auto [lowU, highU] = reach(u, within.u);
  const auto [lowV, highV] = reach(v, within.v);
  Box box;
  for (int i = lowU; i <= highU; ++i) {
    for (int j = lowV; j <= highV; ++j) box.Add(poles[i * v.Poles() + j].Place());
  }
  return box;
}

// Gives null for unsound knots or poles, or if their numbers do not match. A direction given as
// periodic is clamped, and stays periodic if its two borders meet pole for pole.
SurfacePtr MakeBSurface(Knots u, Knots v, std::vector<Pole> poles, int form) {
  if (!u.IsSound() || !v.IsSound() || poles.size() != size_t(u.Poles()) * v.Poles()) return nullptr;
  if (!AreSound(poles)) return nullptr;
  const Range wholeU = u.Parameters(), wholeV = v.Parameters();
  if (u.periodic) {
    // Asking for the range it already has clamps the spline and adds nothing.
    ExtendSpline(u, wholeU, poles, v.Poles());
    for (int j = 0; j < v.Poles(); ++j) {
      u.periodic = u.periodic && SamePoint(poles[j].Place(), poles[(u.Poles() - 1) * v.Poles() + j].Place());
    }
  }
  if (v.periodic) {
    // ExtendSpline works on whole rows, so the poles are turned to make v the direction of the
    // rows, and turned back afterwards.
    poles = Turned(poles, u.Poles(), v.Poles());
    ExtendSpline(v, wholeV, poles, u.Poles());
    poles = Turned(poles, v.Poles(), u.Poles());
    for (int i = 0; i < u.Poles(); ++i) {
      v.periodic = v.periodic && SamePoint(poles[i * v.Poles()].Place(), poles[(i + 1) * v.Poles() - 1].Place());
    }
  }
  return std::make_shared<BSurface>(std::move(u), std::move(v), std::move(poles), form);
}

namespace {

// Between ellipses or circles, with equal angles facing each other: exact, in pieces of a quarter at most.
SurfacePtr RuleConics(const Curve* const (&curves)[2], const Interval (&within)[2], bool isClosed) {
  const double length = within[0].Length();
  // The small amount taken off keeps a full turn at 4 pieces when rounding puts its length just
  // above 2 pi.
  const int pieces = static_cast<int>(std::ceil(length / (kPi / 2) - kAngular));
  // Half a piece: the even poles lie on the curve, the odd ones at the corners between them. A
  // full turn has a step of pi / 4.
  const double step = length / pieces / 2;
  Knots along{2, {within[0].low}, isClosed};
  std::vector<Pole> poles;
  for (int i = 0; i <= 2 * pieces; ++i) {
    const double weight = i % 2 ? std::cos(step) : 1;
    for (const int k : {0, 1}) {
      const Vec3 centre = (curves[k]->Point(0) + curves[k]->Point(kPi)) / 2;
      // A corner lies 1 / weight times as far from the centre as the curve point at its angle.
      // Multiplied by the weight, that is the curve point less (1 - weight) * centre. With weight
      // 1 nothing is taken off.
      const Vec3 p = curves[k]->Point(within[k].low + i * step) - (1 - weight) * centre;
      poles.push_back({p.x, p.y, p.z, weight});
    }
    // Two knots at each place on the curve, and one more at both ends, make the three a clamped
    // end of degree 2 needs. A full turn has 12 knots for 9 poles on each side.
    if (i % 2 == 0) along.values.insert(along.values.end(), 2, within[0].low + i * step);
  }
  along.values.push_back(along.values.back());
  return MakeBSurface(along, {1, {0, 0, 1, 1}}, std::move(poles), BX::BsurfForm::Ruled);
}

}  // namespace

// Joins equal shares of two curves by straight lines, a at v = 0 and b at v = 1. Equal angles on
// conics are built exactly; other pairs are fitted with cubics. Null means that the fit failed.
SurfacePtr MakeRuled(const Curve& a, const Interval& ia, const Curve& b, const Interval& ib) {
  const auto isWhole = [](const Curve& curve, const Interval& within) {
    const Range range = curve.Parameters();
    return range.periodic && within.Length() > range.Length() - kAngular;
  };
  const bool isClosed = isWhole(a, ia) && isWhole(b, ib);
  const auto isConic = [](const Curve& curve) {
    return curve.Class() == BX_CLASS_circle || curve.Class() == BX_CLASS_ellipse;
  };
  if (isConic(a) && isConic(b) && std::abs(ia.Length() - ib.Length()) < kAngular)
    return RuleConics({&a, &b}, {ia, ib}, isClosed);

  const double scale = ib.Length() / ia.Length();
  const auto alongA = [&](double t, Vec3 d[2]) { a.Evaluate(t, 1, d); };
  const auto alongB = [&](double t, Vec3 d[2]) {
    b.Evaluate(ib.low + (t - ia.low) * scale, 1, d);
    // b is run through by the parameter of a, so its speed changes by the same scale.
    d[1] *= scale;
  };
  // Both sides need the same knots.
  std::vector<double> places = a.Pieces(ia);
  for (double t : b.Pieces(ib)) places.push_back(ia.low + (t - ib.low) / scale);
  std::sort(places.begin(), places.end());
  const auto same = [&](double s, double t) { return t - s < kAngular * ia.Length(); };
  places.erase(std::unique(places.begin(), places.end(), same), places.end());
  // Of two places close together the first is kept, so the last one may stand just short of the
  // end.
  places.back() = ia.high;
  // Places that suit a go to b, which may split them further, and the result goes back to a. The
  // last fit has a looser tolerance, so that a should need no places of its own.
  places = HermitePlaces(alongA, places, kLinear / 10);
  if (places.empty()) return nullptr;
  const auto sideB = FitHermite(alongB, places, kLinear / 10, isClosed);
  if (!sideB) return nullptr;
  std::vector<double> knots = sideB->knots.values;
  knots.erase(std::unique(knots.begin(), knots.end()), knots.end());
  const auto sideA = FitHermite(alongA, knots, kLinear, isClosed);
  if (!sideA) return nullptr;
  Knots along = sideA->knots, alongOther = sideB->knots;
  std::vector<Pole> polesA = sideA->poles, polesB = sideB->poles;
  // A jump in speed gives three knots and a smooth stop two. Inserting the missing one evens out
  // the numbers without changing the shape.
  for (const double t : knots) {  // where only one of them changes its speed
    while (along.Multiplicity(t) < alongOther.Multiplicity(t)) InsertKnot(along, t, polesA);
    while (along.Multiplicity(t) > alongOther.Multiplicity(t)) InsertKnot(alongOther, t, polesB);
  }
  // If a was split further after all, the poles no longer pair up.
  if (polesA.size() != polesB.size()) return nullptr;

  std::vector<Pole> poles;
  for (size_t i = 0; i < polesA.size(); ++i) {
    poles.push_back(polesA[i]);
    poles.push_back(polesB[i]);
  }
  return MakeBSurface(along, {1, {0, 0, 1, 1}}, std::move(poles), BX::BsurfForm::Ruled);
}

namespace {

std::shared_ptr<const BSurface> Extended(const BSurface& spline, const UvBox& needed) {
  Knots u = spline.u, v = spline.v;
  std::vector<Pole> poles = spline.poles;
  if (!u.periodic && !ExtendSpline(u, needed.u, poles, v.Poles())) return nullptr;
  if (!v.periodic) {
    // The rows are now those of v, and their width is the number of poles along u, including what
    // was just added.
    poles = Turned(poles, u.Poles(), v.Poles());
    if (!ExtendSpline(v, needed.v, poles, u.Poles())) return nullptr;
    poles = Turned(poles, v.Poles(), u.Poles());
  }
  return std::make_shared<BSurface>(std::move(u), std::move(v), std::move(poles), spline.form);
}

// Whether a surface that goes on straight has gone past where its lines meet, as in a tip.
bool TurnsOver(const BSurface& spline, const BSurface& longer) {
  const Domain own = spline.Parameters(), all = longer.Parameters();
  std::vector<double> u, v;
  spline.Steps({own.u, own.v}, u, v);
  const auto turns = [&](const Uv& border, const Uv& end) {
    Jet was, is;
    spline.Evaluate(border, 1, was), longer.Evaluate(end, 1, is);
    return Dot(Cross(was.u, was.v), Cross(is.u, is.v)) < 0;
  };
  return std::ranges::any_of(
             u,
             [&](double at) {
               return turns({at, own.v.low}, {at, all.v.low}) || turns({at, own.v.high}, {at, all.v.high});
             }) ||
         std::ranges::any_of(v, [&](double at) {
           return turns({own.u.low, at}, {all.u.low, at}) || turns({own.u.high, at}, {all.u.high, at});
         });
}

}  // namespace

// Offset, swept and spun surfaces are extended through what they are built on. A spline that would
// turn over is extended by a smaller share, so the result may cover less than needed and callers
// have to check its range.
SurfacePtr MakeExtended(const SurfacePtr& surface, const UvBox& needed) {
  const Domain domain = surface->Parameters();
  const auto reaches = [](const Range& range, const Interval& wanted) {
    return range.periodic || (range.Contains(wanted.low) && range.Contains(wanted.high));
  };
  if (reaches(domain.u, needed.u) && reaches(domain.v, needed.v)) return surface;
  if (const auto* offset = As<OffsetSurface>(surface)) {
    const SurfacePtr under = MakeExtended(offset->under, needed);
    return under ? MakeOffset(under, offset->distance) : nullptr;
  }
  if (const auto* swept = As<SweptSurface>(surface)) {
    const CurvePtr profile = MakeExtended(swept->profile, needed.u);
    return profile ? MakeSwept(profile, swept->direction) : nullptr;
  }
  if (const auto* spun = As<SpunSurface>(surface)) {
    const CurvePtr profile = MakeExtended(spun->profile, needed.u);
    return profile ? MakeSpun(profile, spun->frame.origin, spun->frame.z) : nullptr;
  }
  const auto* spline = As<BSurface>(surface);
  if (!spline) return nullptr;
  std::shared_ptr<const BSurface> longer = Extended(*spline, needed);
  if (!longer || !TurnsOver(*spline, *longer)) return longer;
  // least is a share that fits and most one that turns over or fails. Twenty halvings bring them
  // within about a millionth of each other.
  double least = 0, most = 1;
  for (int i = 0; i < 20; ++i) {
    const double share = (least + most) / 2;
    const auto part = [share](const Interval& own, const Interval& wanted) {
      // An end that already reaches far enough is not pulled in. Own 0 to 10, wanted -4 to 8 and a
      // share of 0.5 give -2 to 10.
      return Interval{own.low + share * std::min(0.0, wanted.low - own.low),
                      own.high + share * std::max(0.0, wanted.high - own.high)};
    };
    const auto tried = Extended(*spline, {part(domain.u, needed.u), part(domain.v, needed.v)});
    const bool fits = tried && !TurnsOver(*spline, *tried);
    if (fits) longer = tried;
    (fits ? least : most) = share;
  }
  // If no share fitted, longer still holds the surface that turned over, so it is not handed out.
  return least > 0 ? longer : nullptr;
}

}  // namespace kernel
