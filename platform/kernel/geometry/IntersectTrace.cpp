#include "kernel/geometry/IntersectTrace.h"

#include <utility>

namespace kernel {

namespace {

constexpr double kTurnLimit = 5 * kPi / 180;  // between neighbouring places

// The finite part of a surface's parameters that can hold what lies in a box.
UvBox Window(const Surface& surface, const Box& box) {
  const Domain domain = surface.Parameters();
  if (std::isfinite(domain.u.Length()) && std::isfinite(domain.v.Length())) return {domain.u, domain.v};
  // Endless directions are straight, so the corners bound them.
  const auto reach = [&](const Vec3& origin, const Vec3& direction) {
    Interval along{kEndless, -kEndless};
    for (int i = 0; i < 8; ++i) {
      const Vec3 corner{i & 1 ? box.low.x : box.high.x, i & 2 ? box.low.y : box.high.y, i & 4 ? box.low.z : box.high.z};
      const double t = Dot(corner - origin, direction);
      along = {std::min(along.low, t), std::max(along.high, t)};
    }
    return along;
  };
  const auto cut = [](const Range& range, const Interval& to) {
    return Interval{std::max(range.low, to.low), std::min(range.high, to.high)};
  };
  if (const auto* s = As<Plane>(surface))
    return {reach(s->frame.origin, s->frame.x), reach(s->frame.origin, s->frame.y)};
  if (const auto* s = As<Cylinder>(surface)) return {domain.u, reach(s->frame.origin, s->frame.z)};
  if (const auto* s = As<Cone>(surface)) return {domain.u, cut(domain.v, reach(s->frame.origin, s->frame.z))};
  if (const auto* s = As<SweptSurface>(surface)) {
    const Box profile = s->profile->Bounds(domain.u.Finite());
    Interval v = reach(profile.Centre(), s->direction);
    v.low -= profile.Diagonal() / 2;
    v.high += profile.Diagonal() / 2;
    return {domain.u.Finite(), v};
  }
  return {domain.u.Finite(), domain.v.Finite()};
}

struct Place {
  Vec3 p, along;
};

// The way round the arc between two places.
double Way(const Place& from, const Place& to) {
  const double turn = Length(to.along - from.along);
  return Distance(from.p, to.p) * (1 + turn * turn / 24);
}

// Runs to where the normals of two surfaces fall together; the determinant tells whether the one's height over the
// other has a top or bottom there (above 0) or a saddle.
bool NormalsMeet(const Surface& over, const Surface& under, Uv& at, double& determinant) {
  Uv foot = kNoGuess;
  const auto slope = [&](Uv place) {
    Jet j;
    Vec3 up;
    over.Evaluate(place, 1, j);
    under.Height(j.p, &up, &foot);
    return Uv{Dot(up, j.u), Dot(up, j.v)};
  };
  constexpr double h = 1e-5;
  const Domain domain = over.Parameters();
  const auto leaves = [](const Range& range, double t) {
    return !range.periodic && !range.Contains(t, range.Length() / 8);
  };
  for (int i = 0; i < 20 && !leaves(domain.u, at.u) && !leaves(domain.v, at.v); ++i) {
    const Uv s = slope(at), u0 = slope({at.u - h, at.v}), u1 = slope({at.u + h, at.v});
    const Uv v0 = slope({at.u, at.v - h}), v1 = slope({at.u, at.v + h});
    const double uu = (u1.u - u0.u) / (2 * h), vv = (v1.v - v0.v) / (2 * h);
    const double uv = (u1.v - u0.v + v1.u - v0.u) / (4 * h);
    determinant = uu * vv - uv * uv;
    // Surfaces that touch along a curve have no such place of their own.
    if (!(std::abs(determinant) > 1e-6 * std::max(std::abs(uu * vv), uv * uv))) return false;
    const Uv step{(uv * s.v - vv * s.u) / determinant, (uv * s.u - uu * s.v) / determinant};
    at = {at.u + step.u, at.v + step.v};
    if (std::abs(step.u) + std::abs(step.v) <= 1e-10 * (1 + std::abs(at.u) + std::abs(at.v))) return true;
  }
  return false;
}

class Tracer {
 public:
  Tracer(const SurfacePtr& a, const SurfacePtr& b, const Box& within, std::vector<MeetingPiece>& pieces)
      : a_(a), b_(b), both_(*a, *b), within_(within), room_(within.Grown(within.Diagonal() / 2)), pieces_(pieces) {}

  // Looks through the parameters of the surface that is dearer to measure heights over.
  void Run() {
    const bool swap = Dearness(*b_) > Dearness(*a_);
    const Surface &over = swap ? *b_ : *a_, &under = swap ? *a_ : *b_;
    const UvBox window = Window(over, within_);
    if (!(window.u.Length() > 0 && window.v.Length() > 0)) return;
    const double size = std::min(within_.Diagonal(), over.Bounds(window).Diagonal());
    // Smaller than what the surfaces can show twice, as the two mouths of a pipe through another.
    leaf_ = std::max(std::min({size / 32, Detail(*a_) / 2, Detail(*b_) / 2}), size * 1e-5);
    longest_ = size / 8;
    turning_ = std::sqrt(kLinear * std::min({size, Detail(*a_), Detail(*b_)}));
    std::vector<double> us, vs;
    over.Steps(window, us, vs);
    KeepNear(us, [&](const Interval& u) { return over.Bounds({u, window.v}); });
    KeepNear(vs, [&](const Interval& v) { return over.Bounds({{us.front(), us.back()}, v}); });
    Coarsen(over, us, vs, true), Coarsen(over, vs, us, false);
    const auto placesAt = [&](double u) {
      std::vector<Vec3> line;
      for (const double v : vs) line.push_back(over.Point({u, v}));
      return line;
    };
    std::vector<Vec3> last = placesAt(us[0]);
    for (size_t i = 1; i < us.size(); ++i) {
      std::vector<Vec3> next = placesAt(us[i]);
      for (size_t j = 1; j < vs.size(); ++j) {
        const Cell cell{{{us[i - 1], us[i]}, {vs[j - 1], vs[j]}}, {last[j - 1], next[j - 1], last[j], next[j]}};
        Search(over, under, cell, 0);
      }
      last = std::move(next);
    }
    AddFlat();
  }

  // Places from a given one on, until they have come a way; fewer when the surfaces part before.
  std::vector<Place> Onward(const Place& from, double way) {
    longest_ = way / 4;
    std::vector<Place> places{from};
    Follow(places);
    return places;
  }

 private:
  // Of the steps over a surface those between which it can come into the box; one alone when there are none.
  template <class F>
  void KeepNear(std::vector<double>& steps, const F& boundsOf) const {
    const auto isFar = [&](std::size_t i) { return !boundsOf({steps[i], steps[i + 1]}).Grown(kLinear).Meets(within_); };
    std::size_t first = 0, last = steps.size() - 1;
    while (first < last && isFar(first)) ++first;
    while (first < last && isFar(last - 1)) --last;
    steps.erase(steps.begin() + last + 1, steps.end());
    steps.erase(steps.begin(), steps.begin() + first);
  }

  // A spline that was fitted closely has far more pieces than bends: those that are small and go straight on are looked
  // through together.
  void Coarsen(const Surface& over, std::vector<double>& steps, const std::vector<double>& across, bool isU) const {
    constexpr size_t kFew = 32;
    if (steps.size() <= kFew) return;
    const auto read = [&](double t) {
      std::vector<Place> line;  // with the normals
      for (const double s : across) {
        const Uv at = isU ? Uv{t, s} : Uv{s, t};
        line.push_back({over.Point(at), over.Normal(at)});
      }
      return line;
    };
    std::vector<double> kept{steps[0]};
    std::vector<Place> from = read(steps[0]), last = read(steps[1]);
    for (size_t i = 1; i + 1 < steps.size(); ++i) {
      std::vector<Place> next = read(steps[i + 1]);
      const bool isOne = std::equal(from.begin(), from.end(), next.begin(), [&](const Place& a, const Place& b) {
        return Distance(a.p, b.p) < leaf_ / 2 && Length(a.along - b.along) < kTurnLimit;
      });
      if (!isOne) kept.push_back(steps[i]), from = std::move(last);
      last = std::move(next);
    }
    kept.push_back(steps.back());
    steps = std::move(kept);
  }

  // Next to where the surfaces touch a curve is hard to start on: such places wait until the rest is known.
  void AddFlat() {
    std::stable_sort(flat_.begin(), flat_.end(),
                     [](const Place& a, const Place& b) { return Length(a.along) > Length(b.along); });
    for (const Place& seed : flat_) {
      if (!IsKnown(seed.p)) Add({seed.p, Unit(seed.along)});
    }
  }

  static int Dearness(const Surface& surface) {
    switch (surface.Class()) {
      case BX_CLASS_swept:
        return 10;
      case BX_CLASS_spun:
        return 11;
      case BX_CLASS_blendsf:
        return 12;
      case BX_CLASS_bsurf:
        return 13;
      case BX_CLASS_offset:
        return 14;
      default:
        return surface.Class() - BX_CLASS_plane;
    }
  }

  static double Detail(const Surface& surface) {
    if (const auto* s = As<Cylinder>(surface)) return s->radius;
    if (const auto* s = As<Sphere>(surface)) return s->radius;
    if (const auto* s = As<Torus>(surface)) return s->minor;
    if (const auto* s = As<BlendSurface>(surface)) return std::abs(s->radii[0]);
    return kEndless;
  }

  // Whether a surface lies farther from a place: what was measured last tells that of many places beside it.
  bool IsBeyond(const Surface& surface, const Vec3& p, double reach) {
    if (height_ - Distance(measuredAt_, p) > reach) return true;
    height_ = std::abs(surface.Height(p)), measuredAt_ = p;
    return height_ > reach;
  }

  struct Cell : UvBox {
    Vec3 corners[4];  // u runs fastest
  };
  // A cell whose middle lies farther from the other surface than any of its points from the middle holds nothing.
  void Search(const Surface& over, const Surface& under, const Cell& cell, int depth) {
    const Uv at{cell.u.Middle(), cell.v.Middle()};
    const Vec3 middle = over.Point(at);
    const auto& corners = cell.corners;
    double size = 0;
    for (const Vec3& corner : corners) size = std::max(size, 1.2 * Distance(middle, corner));
    if (within_.DistanceTo(middle) > size || IsBeyond(under, middle, size)) return;
    if (size <= leaf_ && (Seed(over, under, at, middle, size) || size < leaf_ / 16)) return;
    if (depth > 30) return;
    const double alongU = Distance(corners[0], corners[1]) + Distance(corners[2], corners[3]);
    const double alongV = Distance(corners[0], corners[2]) + Distance(corners[1], corners[3]);
    Cell low = cell, high = cell;
    if (alongU > alongV) {
      low.u.high = high.u.low = at.u;
      low.corners[1] = high.corners[0] = over.Point({at.u, cell.v.low});
      low.corners[3] = high.corners[2] = over.Point({at.u, cell.v.high});
    } else {
      low.v.high = high.v.low = at.v;
      low.corners[2] = high.corners[0] = over.Point({cell.u.low, at.v});
      low.corners[3] = high.corners[1] = over.Point({cell.u.high, at.v});
    }
    Search(over, under, low, depth + 1);
    Search(over, under, high, depth + 1);
  }

  // Starts from the common point next to the middle of a small cell. False when that lies beyond an end, so that a
  // short piece may still cut a corner of the cell.
  bool Seed(const Surface& over, const Surface& under, Uv at, const Vec3& middle, double size) {
    Vec3 p = middle;
    TwoSurfaces both(*a_, *b_, &over == a_.get() ? at : kNoGuess, &over == b_.get() ? at : kNoGuess);
    if (both.Pull(p)) {
      if (Distance(p, middle) > 2 * size || IsKnown(p)) return true;
      if (!within_.Contains(p) || !both.Holds(p)) return false;
      const Vec3 along = Cross(both.NormalA(), both.NormalB());
      Length(along) > 0.01 ? Add({p, Unit(along)}) : flat_.push_back({p, along});
      return true;
    }
    // A lone point where the surfaces touch: the height over the other has its top or bottom there.
    if (!IsFinite(p) || Distance(p, middle) > 2 * size) return true;
    // Surfaces that run beside each other have it everywhere.
    const bool areLevel = Length(Cross(both.NormalA(), both.NormalB())) < kAngular;
    if (areLevel && std::abs(under.Height(p)) > kLinear) return true;
    at = over.Nearest(p);
    double determinant = 0;
    if (!NormalsMeet(over, under, at, determinant) || determinant < 0) return true;
    p = over.Point(at);
    if (std::abs(under.Height(p)) > kLinear || Distance(p, middle) > 2 * size) return true;
    if (within_.Contains(p) && !IsKnown(p) && both.Holds(p)) pieces_.push_back({nullptr, {}, p, true});
    return true;
  }

  bool IsKnown(const Vec3& p) const {
    for (const MeetingPiece& piece : pieces_) {
      if (!piece.curve && Distance(piece.point, p) < 1e-6 * (1 + leaf_)) return true;
      // Next to a curve in which the surfaces touch, points are found slightly beside it.
      if (piece.curve && piece.touches &&
          Distance(piece.curve->Point(piece.curve->Nearest(p, piece.interval)), p) < 1e-3 * leaf_) {
        return true;
      }
    }
    for (const auto& branch : branches_) {
      for (size_t i = 1; i < branch.t.size(); ++i) {
        const Vec3 &from = branch.points[i - 1], &to = branch.points[i];
        const double chord = Distance(from, to);
        if (Distance(from, p) + Distance(p, to) > 1.02 * chord + kLinear) continue;
        const double t = branch.chart->Nearest(p, {branch.t[i - 1], branch.t[i]});
        if (Distance(branch.chart->Point(t), p) < 1e-3 * chord + kLinear) return true;
      }
    }
    return false;
  }

  // Both ways from a place, and the whole as one piece.
  void Add(const Place& seed) {
    std::vector<Place> places{seed};
    bool closed = Follow(places);
    if (!closed) {
      std::vector<Place> back{{seed.p, -seed.along}};
      closed = Follow(back);
      if (closed) places.resize(1);
      for (Place& place : back) place.along = -place.along;
      std::reverse(back.begin(), back.end());
      back.insert(back.end(), places.begin() + 1, places.end());
      places = std::move(back);
    }
    if (places.size() < 2) return;
    Branch branch;
    std::vector<Vec3> along;
    for (const Place& place : places) {
      const double way = branch.t.empty() ? 0 : branch.t.back() + Way({branch.points.back(), along.back()}, place);
      branch.t.push_back(way);
      branch.points.push_back(place.p);
      along.push_back(place.along);
    }
    branch.chart = MakeHermite(branch.t, branch.points, along, closed);
    pieces_.push_back({MakeIntersectionCurve(a_, b_, branch.chart), branch.chart->Parameters(), places.front().p});
    branches_.push_back(std::move(branch));
  }

  // The common point in the plane at a distance ahead; false when the way there turns too much or ends. Then the next
  // try begins from here again, and not from where this one has led.
  bool Ahead(const Place& from, double way, Place& to, double& side) {
    TwoSurfaces both = both_;
    to.p = from.p + way * from.along;
    if (!both.Pull(to.p, &from.along) || Distance(to.p, from.p) > 1.01 * way) return false;
    to.along = Unit(Cross(both.NormalA(), both.NormalB()));
    side = Dot(to.along, from.along) < 0 ? -1 : 1;
    to.along *= side;
    if (Length(to.along - from.along) > kTurnLimit) return false;
    // The chart must run close between them.
    const Vec3 chord = to.p - from.p, chart = (from.p + to.p) / 2 + Length(chord) / 8 * (from.along - to.along);
    Vec3 middle = chart;
    const Vec3 across = Unit(chord);
    if (!both.Pull(middle, &across) || Distance(middle, chart) >= 1e-4 * way) return false;
    both_ = both;
    return true;
  }

  bool CrossesItself(const Vec3& near, const Place& here, double reach, Vec3& crossing) const {
    Uv at = a_->Nearest(near);
    double determinant = 0;
    if (!NormalsMeet(*a_, *b_, at, determinant)) return false;
    crossing = a_->Point(at);
    return std::abs(b_->Height(crossing)) < kLinear && Distance(crossing, here.p) < reach;
  }
  // Up to a crossing, where the piece ends. Surfaces that are off by less than anyone can tell part just before it.
  void EndAt(const Vec3& crossing, std::vector<Place>& places) const {
    while (places.size() > 1 && Distance(places.back().p, crossing) < 10 * turning_) places.pop_back();
    const Place here = places.back();
    if (Distance(crossing, here.p) < kLinear) return;
    const Vec3 chord = Unit(crossing - here.p);
    places.push_back({crossing, Unit(2 * Dot(chord, here.along) * chord - here.along)});
  }

  // Goes on from the last place until the way closes or ends.
  bool Follow(std::vector<Place>& places) {
    const Place start = places.front();
    both_ = TwoSurfaces(*a_, *b_);
    Vec3 p = start.p;
    both_.Pull(p);
    const double side = Dot(Cross(both_.NormalA(), both_.NormalB()), start.along) < 0 ? -1 : 1;
    double way = longest_ / 8;
    bool mayCross = true;  // at the last place
    for (int i = 0; i < 100000 && way > 1e-3 * kLinear; ++i) {
      const Place here = places.back();
      Place next;
      double nextSide = side;
      if (!Ahead(here, way, next, nextSide)) {
        // Surfaces that are off by less than anyone can tell part there, and the curve turns away before it crosses
        // itself.
        Vec3 crossing;
        if (way < turning_ && std::exchange(mayCross, false) && CrossesItself(here.p, here, 10 * turning_, crossing) &&
            Dot(crossing - here.p, here.along) > 0) {
          EndAt(crossing, places);
          return false;
        }
        way /= 2;
        continue;
      }
      // The curve runs the other way behind a place where it crosses itself, and the piece ends there. But two
      // branches may also just pass near each other, and a shorter step stays on the right one.
      if (nextSide != side) {
        Vec3 crossing;
        if (!CrossesItself((here.p + next.p) / 2, here, 2 * Distance(next.p, here.p), crossing)) {
          way /= 2;
          continue;
        }
        EndAt(crossing, places);
        return false;
      }
      if (!both_.Holds(next.p)) {
        // What rolls along the curve must find both surfaces up to its very end.
        Place last = here;
        for (Interval gap{0, way}; gap.Length() > 1e-15 * way + 1e-14;) {
          Place middle;
          const bool reached = Ahead(here, gap.Middle(), middle, nextSide) && both_.Holds(middle.p, kLinear / 1000);
          if (reached) last = middle;
          (reached ? gap.low : gap.high) = gap.Middle();
        }
        if (Distance(last.p, here.p) > kLinear) places.push_back(last);
        return false;
      }
      if (places.size() > 2) {
        // The start lies on the step: the way is closed.
        const double toStart = Dot(start.p - here.p, here.along);
        if (toStart > 0 && toStart <= way && Distance(start.p, here.p) < 1.01 * way &&
            Length(start.along - here.along) < 2 * kTurnLimit) {
          if (toStart < 0.1 * way) places.pop_back();
          places.push_back(start);
          return true;
        }
      }
      const double turn = Length(next.along - here.along);
      places.push_back(next);
      mayCross = true;
      if (!room_.Contains(next.p)) return false;
      if (turn < kTurnLimit / 2) way = std::min(1.6 * way, longest_);
    }
    return false;
  }

  struct Branch {
    std::vector<double> t;
    std::vector<Vec3> points;
    std::shared_ptr<const BCurve> chart;
  };

  const SurfacePtr &a_, &b_;
  TwoSurfaces both_;
  const Box within_, room_;  // pieces are looked for in the one and followed through the other
  std::vector<MeetingPiece>& pieces_;
  std::vector<Branch> branches_;
  std::vector<Place> flat_;
  double leaf_ = 0, longest_ = 0;
  double height_ = 0;  // over the surface that is looked through less
  Vec3 measuredAt_;
  double turning_ = 0;  // how near to a crossing a curve turns away from it
};

}  // namespace

CurvePtr ExtendTraced(const IntersectionCurve& curve, const Interval& needed) {
  const Range range = curve.Parameters();
  std::vector<double> t = curve.chart->knots.values;
  t.erase(std::unique(t.begin(), t.end()), t.end());
  std::vector<Vec3> points, derivatives;
  for (double at : t) {
    Vec3 d[2];
    curve.chart->Evaluate(at, 1, d);
    points.push_back(d[0]);
    derivatives.push_back(d[1]);
  }
  // Behind the end, then the same before the start.
  const auto extend = [&](double from, double to) {
    const double side = to > from ? 1 : -1;
    const Vec3 slope = side > 0 ? derivatives.back() : derivatives.front();
    const double speed = Length(slope), way = std::abs(to - from) * speed;
    const Place end{side > 0 ? points.back() : points.front(), side * slope / speed};
    std::vector<MeetingPiece> none;
    Tracer tracer(curve.a, curve.b, Box::Around(end.p, way), none);
    const std::vector<Place> places = tracer.Onward(end, way);
    double gone = 0;
    for (size_t i = 1; i < places.size() && gone < way; ++i) {
      gone += Way(places[i - 1], places[i]);
      const auto at = [&](auto& list) { return side > 0 ? list.end() : list.begin(); };
      t.insert(at(t), from + side * gone / speed);
      points.insert(at(points), places[i].p);
      derivatives.insert(at(derivatives), side * speed * places[i].along);
    }
    return gone >= way;
  };
  if (needed.high > range.high && !extend(range.high, needed.high)) return nullptr;
  if (needed.low < range.low && !extend(range.low, needed.low)) return nullptr;
  return MakeIntersectionCurve(curve.a, curve.b, MakeHermite(t, points, derivatives, false));
}

void Trace(const SurfacePtr& a, const SurfacePtr& b, const Box& within, std::vector<MeetingPiece>& pieces) {
  Tracer(a, b, within, pieces).Run();
}

}  // namespace kernel
