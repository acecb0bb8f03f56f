#include "kernel/topology/Inside.h"

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/BoxGrid.h"
#include "kernel/topology/Measure.h"

namespace kernel {
namespace {

constexpr double kSteep = 1e-6;  // sine below which a line does not tell the side of an edge

// Where a parameter line of a surface meets a boundary.
struct Crossing {
  double away = 0;       // along the line, in its parameter
  bool clear = false;    // tells a side: no touch, no vertex, no pole
  double steepness = 0;  // above 0 where going up the parameter leads into the face
};

// The line through a place along which one parameter runs and the other stands still.
struct ParameterLine {
  const Surface& surface;
  bool forward;  // of the face
  Uv from;
  bool alongU;

  Range Running() const { return alongU ? surface.Parameters().u : surface.Parameters().v; }
  Range Standing() const { return alongU ? surface.Parameters().v : surface.Parameters().u; }
  double RunningOf(Uv at) const { return alongU ? at.u : at.v; }
  double StandingOf(Uv at) const { return alongU ? at.v : at.u; }
  Uv At(double away) const { return alongU ? Uv{from.u + away, from.v} : Uv{from.u, from.v + away}; }
};

// The frame of a surface whose parameter lines are cut out of it by planes.
const Frame* FrameOfAnalytic(const Surface& surface) {
  if (auto* plane = As<Plane>(surface)) return &plane->frame;
  if (auto* cylinder = As<Cylinder>(surface)) return &cylinder->frame;
  if (auto* cone = As<Cone>(surface)) return &cone->frame;
  if (auto* sphere = As<Sphere>(surface)) return &sphere->frame;
  if (auto* torus = As<Torus>(surface)) return &torus->frame;
  return nullptr;
}

Plane CuttingPlane(const ParameterLine& line, const Frame& frame) {
  const Vec3 place = line.surface.Point(line.from);
  if (line.surface.Class() == BX_CLASS_plane) return Plane(Frame(place, line.alongU ? frame.y : frame.x));
  return Plane(line.alongU ? Frame(place, frame.z) : Frame(frame.origin, frame.Around(line.from.u + kPi / 2)));
}

// The plane also cuts out the line on the other side of the axis, or of the tube.
bool IsOnLine(const ParameterLine& line, Uv at) {
  if (line.surface.Class() == BX_CLASS_plane) return true;
  if (!line.alongU) return std::cos(at.u - line.from.u) > 0;
  const Torus* const ring = As<Torus>(line.surface);
  if (!ring) return true;
  // Where a tube lies on the plane the two are one.
  const double side = std::cos(at.v), fromSide = std::cos(line.from.v);
  return side * fromSide > 0 || ring->minor * std::abs(side - fromSide) <= kLinear;
}

Crossing CrossingAt(const ParameterLine& line, const Arc& arc, double t, const Vec3& p, bool touches,
                    const Uv* guess = nullptr) {
  const Uv at = line.surface.Nearest(p, guess);
  const Range running = line.Running();
  Crossing crossing;
  crossing.away = running.WrapNear(line.RunningOf(at), line.RunningOf(line.from)) - line.RunningOf(line.from);

  Jet jet;
  line.surface.Evaluate(at, 1, jet);
  const Vec3 way = Unit(line.alongU ? jet.u : jet.v);
  const Vec3 normal = line.forward ? line.surface.Normal(at) : -line.surface.Normal(at);
  crossing.steepness = Dot(way, Cross(normal, arc.Tangent(t)));

  const Range range = arc.curve->Parameters();
  const bool isRing = range.periodic && arc.within.Length() >= range.Length() - kAngular;
  const bool atEnd =
      !isRing && (SamePoint(p, arc.curve->Point(arc.within.low)) || SamePoint(p, arc.curve->Point(arc.within.high)));
  const bool atPole = std::min(Length(jet.u), Length(jet.v)) < kLinear;
  crossing.clear = !touches && !atEnd && !atPole && std::abs(crossing.steepness) > kSteep;
  return crossing;
}

// Where on an arc the standing parameter has the line's value, found between samples.
struct Level {
  double t;
  Uv at;
};
std::vector<Level> LevelsOf(const ParameterLine& line, const Arc& arc, Boundary::Samples& samples) {
  constexpr int kSamples = 32;
  std::vector<Uv>& places = samples[{&line.surface, arc.curve, arc.within.low, arc.within.high}];
  for (int i = 0; places.size() <= kSamples; ++i)
    places.push_back(line.surface.Nearest(arc.curve->Point(arc.within.At(double(i) / kSamples)),
                                          places.empty() ? nullptr : &places.back()));

  const Range standing = line.Standing();
  const double level = line.StandingOf(line.from);
  const auto heightOf = [&](Uv at) { return standing.WrapNear(line.StandingOf(at), level) - level; };
  Uv guess;
  const auto height = [&](double t) {
    guess = line.surface.Nearest(arc.curve->Point(t), &guess);
    return heightOf(guess);
  };
  // By chords. Where one end stays its height counts half, so that the other side is tried soon.
  const auto findBetween = [&](double low, double atLow, double high, double atHigh) {
    constexpr double kExact = 1e-15;
    const double least = kExact * arc.within.Length();
    double t = low;
    for (int step = 0, stays = 0; step < 60 && high - low > least; ++step) {
      t = (low * atHigh - high * atLow) / (atHigh - atLow);
      if (step > 20 || !(t > low && t < high)) t = (low + high) / 2;
      const double here = height(t);
      if (std::abs(here) <= kExact * (1 + std::abs(level))) break;
      const bool isLow = here * atLow > 0;
      (isLow ? low : high) = t, (isLow ? atLow : atHigh) = here;
      if (stays == (isLow ? 1 : -1)) (isLow ? atHigh : atLow) /= 2;
      stays = isLow ? 1 : -1;
    }
    return t;
  };

  // An end on the line is told as such, on whichever side of it rounding has put it.
  const auto isOnLine = [&](Uv at) {
    if (std::abs(heightOf(at)) > 1e-4 * standing.Finite().Length()) return false;
    const Uv there = line.alongU ? Uv{at.u, level} : Uv{level, at.v};
    return SamePoint(line.surface.Point(at), line.surface.Point(there));
  };
  std::vector<Level> levels;
  if (isOnLine(places.front())) levels.push_back({arc.within.low, places.front()});
  if (isOnLine(places.back())) levels.push_back({arc.within.high, places.back()});
  for (int i = 1; i <= kSamples; ++i) {
    const double before = heightOf(places[i - 1]), after = heightOf(places[i]);
    const double low = arc.within.At(double(i - 1) / kSamples), high = arc.within.At(double(i) / kSamples);
    const bool wraps = standing.periodic && std::abs(after - before) > standing.Length() / 2;
    if (before == 0) levels.push_back({low, places[i - 1]});
    if (before * after >= 0 || wraps) continue;
    guess = places[i - 1];
    const double t = findBetween(low, before, high, after);
    levels.push_back({t, guess});
  }
  return levels;
}

void AddCrossings(const ParameterLine& line, const Arc& arc, const Boundary& boundary,
                  std::vector<Crossing>& crossings) {
  if (const Frame* frame = FrameOfAnalytic(line.surface)) {
    for (const CurveHit& hit : IntersectCurve(*arc.curve, arc.within, CuttingPlane(line, *frame))) {
      if (IsOnLine(line, line.surface.Nearest(hit.point)))
        crossings.push_back(CrossingAt(line, arc, hit.t, hit.point, hit.touches));
    }
    return;
  }
  for (const auto& [t, at] : LevelsOf(line, arc, *boundary.samples))
    crossings.push_back(CrossingAt(line, arc, t, arc.curve->Point(t), false, &at));
}

struct Look {
  enum Answer { In, Out, Unclear, Nothing };
  Answer answer = Nothing;
  double away = 0;       // to what was met
  bool hasSlit = false;  // was passed on the way
};

// Where edges lie on each other in opposite ways, as the sides of a slit, the face goes on behind them as before.
Look NearestOf(const std::vector<Crossing>& crossings, double precision) {
  Look look;
  for (double passed = -1;;) {
    double nearest = kEndless;
    for (const Crossing& c : crossings)
      if (std::abs(c.away) > passed) nearest = std::min(nearest, std::abs(c.away));
    if (nearest == kEndless) return look;
    int in = 0, out = 0;
    for (const Crossing& c : crossings) {
      if (std::abs(c.away) <= passed || std::abs(c.away) > nearest + precision) continue;
      look.away = c.away;
      if (!c.clear) return {Look::Unclear, c.away};
      ++(c.steepness * c.away < 0 ? in : out);
    }
    if (in != out) {
      look.answer = in > out ? Look::In : Look::Out;
      return look;
    }
    look.hasSlit = true;
    passed = nearest + precision;
  }
}

// Both ways along the line to the nearest boundary, piece by piece where the face has many arcs.
Look LookAlong(const ParameterLine& line, const Boundary& boundary) {
  Jet jet;
  line.surface.Evaluate(line.from, 1, jet);
  const double speed = std::max(Length(line.alongU ? jet.u : jet.v), kLinear);
  const double precision = kLinear / 10 / speed;
  std::vector<Crossing> crossings;

  if (boundary.reach.IsEmpty() || !FrameOfAnalytic(line.surface)) {
    for (const Arc& arc : boundary.near(boundary.reach)) AddCrossings(line, arc, boundary, crossings);
    return NearestOf(crossings, precision);
  }

  const Range running = line.Running();
  const double end = running.periodic ? running.Length() / 2 : boundary.reach.Diagonal() / speed;
  double done = 0;
  for (double next = end / 64; done < end; next *= 2) {
    next = std::min(next, end);
    for (const double way : {-1.0, 1.0}) {
      const Interval piece = way < 0 ? Interval{-next, -done} : Interval{done, next};
      const Uv low = line.At(piece.low), high = line.At(piece.high);
      const Box box = line.surface.Bounds({{low.u, high.u}, {low.v, high.v}}).Grown(kLinear);
      if (!box.Meets(boundary.reach)) continue;
      for (const Arc& arc : boundary.near(box)) AddCrossings(line, arc, boundary, crossings);
    }
    const Look look = NearestOf(crossings, precision);
    if (look.answer != Look::Nothing && std::abs(look.away) <= next) return look;
    done = next;
  }
  return NearestOf(crossings, precision);
}

// A place on an edge, of the edges from the given one on, at which a line does not run along it.
Uv CrossedPlace(const Surface& surface, bool forward, const std::vector<Arc>& arcs, std::size_t first, double share,
                bool alongU) {
  const auto placeOn = [&](const Arc& arc) { return surface.Nearest(arc.curve->Point(arc.within.At(share))); };
  for (std::size_t i = 0; i < arcs.size(); ++i) {
    const Arc& arc = arcs[(first + i) % arcs.size()];
    const double t = arc.within.At(share);
    const Uv place = placeOn(arc);
    if (CrossingAt({surface, forward, place, alongU}, arc, t, arc.curve->Point(t), false).clear) return place;
  }
  return placeOn(arcs[first % arcs.size()]);
}

bool IsIn(const Surface& surface, bool forward, const Boundary& boundary, Uv from) {
  std::vector<Arc> arcs;  // asked for when a line meets nothing
  for (int attempt = 0; attempt < 16; ++attempt) {
    Look looks[2];
    for (const bool alongU : {false, true}) {
      const Look look = looks[alongU] = LookAlong({surface, forward, from, alongU}, boundary);
      if (look.answer == Look::In || look.answer == Look::Out) return look.answer == Look::In;
      // Round a ball or a ring with nothing but slits. Elsewhere these enclose a strip without height.
      if (look.answer == Look::Nothing && look.hasSlit && Closes(surface)) return true;
    }
    // Nothing lies between here and what was met, so that a place on the way is as good as this one. On a line that
    // meets nothing any place is: go level with the middle of an edge.
    const double share = 0.37 + 0.029 * attempt;
    if (looks[1].answer == Look::Unclear && looks[0].answer == Look::Unclear) {
      from.u += share * looks[1].away;
      continue;
    }
    if (arcs.empty()) arcs = boundary.near(boundary.reach);
    if (arcs.empty()) return true;
    const bool movesU = looks[1].answer == Look::Nothing;
    const Uv middle = CrossedPlace(surface, forward, arcs, attempt, share, !movesU);
    (movesU ? from.u : from.v) = movesU ? middle.u : middle.v;
  }
  return false;
}

}  // namespace

Boundary Boundary::Of(std::vector<Arc> arcs) {
  constexpr std::size_t kFew = 64;
  if (arcs.size() <= kFew) return {[arcs = std::move(arcs)](const Box&) { return arcs; }, {}};

  struct Index {
    std::vector<Arc> arcs;
    BoxGrid grid;
  };
  std::vector<Box> boxes;
  std::vector<double> sizes;
  Box reach;
  for (const Arc& arc : arcs) {
    boxes.push_back(BoxOf(*arc.curve, arc.within));
    sizes.push_back(boxes.back().Diagonal());
    reach.Add(boxes.back());
  }
  const auto index = std::make_shared<Index>(Index{std::move(arcs), BoxGrid(BoxGrid::CellSizeFor(sizes))});
  for (std::size_t i = 0; i < boxes.size(); ++i) index->grid.Put(static_cast<int>(i), boxes[i]);
  return {[index](const Box& box) {
            std::vector<Arc> met;
            for (const int i : index->grid.Meeting(box)) met.push_back(index->arcs[i]);
            return met;
          },
          reach};
}

Boundary Boundary::Of(const Patch& patch) {
  std::vector<Arc> arcs;
  for (const auto& loop : patch.loops) arcs.insert(arcs.end(), loop.begin(), loop.end());
  return Of(std::move(arcs));
}

Holding HoldingOf(const Surface& surface, bool forward, const Boundary& boundary, const Vec3& p) {
  if (std::abs(surface.Height(p)) > kLinear) return {};

  Holding holding;
  double nearest = kLinear;
  for (const Arc& arc : boundary.near(Box::Around(p, kLinear))) {
    const double t = arc.curve->Nearest(p, arc.within);
    const double distance = Distance(p, arc.curve->Point(t));
    if (distance > nearest) continue;
    nearest = distance;
    holding = {Holding::OnEdge, arc.edge};
    if (Distance(p, arc.curve->Point(arc.within.low)) <= kLinear) return {Holding::AtLow, arc.edge};
    if (Distance(p, arc.curve->Point(arc.within.high)) <= kLinear) return {Holding::AtHigh, arc.edge};
  }
  if (holding) return holding;
  return {IsIn(surface, forward, boundary, surface.Nearest(p)) ? Holding::In : Holding::Off, 0};
}

std::optional<Vec3> InteriorPoint(const Patch& patch) {
  const Surface& surface = *patch.surface;
  const Boundary boundary = Boundary::Of(patch);
  const std::vector<Arc> arcs = boundary.near(boundary.reach);
  const auto isInside = [&](const Vec3& p) {
    return HoldingOf(surface, patch.forward, boundary, p).place == Holding::In;
  };
  if (arcs.empty()) {
    const Domain domain = surface.Parameters();
    return surface.Point({domain.u.Middle(), domain.v.Middle()});
  }

  // Lines through the middles of a few edges, steepest first.
  struct Start {
    Uv at;
    bool alongU;
    double steepness;
  };
  std::vector<Start> starts;
  const std::size_t stride = std::max<std::size_t>(1, arcs.size() / 16);
  const auto addStarts = [&](const Arc& arc, double t) {
    const Vec3 p = arc.curve->Point(t);
    const Uv at = surface.Nearest(p);
    const std::size_t before = starts.size();
    for (const bool alongU : {false, true}) {
      const Crossing crossing = CrossingAt({surface, patch.forward, at, alongU}, arc, t, p, false);
      if (crossing.clear) starts.push_back({at, alongU, crossing.steepness});
    }
    return starts.size() > before;
  };
  for (std::size_t i = 0; i < arcs.size(); i += stride)  // a middle may be a pole
    if (!addStarts(arcs[i], arcs[i].within.Middle())) addStarts(arcs[i], arcs[i].within.At(0.37));
  std::stable_sort(starts.begin(), starts.end(),
                   [](const Start& a, const Start& b) { return std::abs(a.steepness) > std::abs(b.steepness) + 1e-9; });

  for (const Start& start : starts) {
    const ParameterLine line{surface, patch.forward, start.at, start.alongU};
    std::vector<Crossing> crossings;
    for (const Arc& arc : arcs) AddCrossings(line, arc, boundary, crossings);
    const Range running = line.Running();
    if (running.periodic) {
      // Once round, from the edge back to it.
      for (Crossing& c : crossings)
        if (c.away < -kAngular) c.away += running.Length();
      crossings.push_back({running.Length()});
    } else {
      // At a pole the line ends within the face.
      for (const double end : {running.low, running.high})
        if (std::isfinite(end)) crossings.push_back({end - line.RunningOf(line.from)});
    }
    std::sort(crossings.begin(), crossings.end(), [](const Crossing& a, const Crossing& b) { return a.away < b.away; });
    std::vector<Interval> pieces;
    for (std::size_t i = 1; i < crossings.size(); ++i) pieces.push_back({crossings[i - 1].away, crossings[i].away});
    std::stable_sort(pieces.begin(), pieces.end(),
                     [](const Interval& a, const Interval& b) { return a.Length() > b.Length() + kLinear; });
    for (const Interval& piece : pieces) {
      const Vec3 p = surface.Point(line.At(piece.Middle()));
      if (isInside(p)) return p;
    }
  }
  return std::nullopt;
}

}  // namespace kernel
