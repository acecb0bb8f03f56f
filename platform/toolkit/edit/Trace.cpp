#include "toolkit/edit/Trace.h"

#include <set>
#include <utility>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr int kMostLegs = 10'000;

Vec3 AlongAtEnd(const Leg& leg) { return (leg.to > leg.from ? 1 : -1) * leg.curve->Tangent(leg.to); }

}  // namespace

std::vector<OpenLoop> OpenLoopsOf(const Net& tool) {
  const Around around(tool);
  const auto isOpen = [&](const Net::Fin& fin) {
    return around.sides[fin.edge].left < 0 || around.sides[fin.edge].right < 0;
  };
  using Key = std::pair<int, bool>;
  std::map<Key, Net::Fin> next;  // round a face
  std::vector<Net::Fin> open;
  for (const Net::Face& face : tool.faces)
    for (const Net::Loop& loop : face.loops)
      for (std::size_t i = 0; i < loop.fins.size(); ++i) {
        next[{loop.fins[i].edge, loop.fins[i].forward}] = loop.fins[(i + 1) % loop.fins.size()];
        if (isOpen(loop.fins[i])) open.push_back(loop.fins[i]);
      }
  std::vector<OpenLoop> loops;
  std::set<int> seen;
  for (const Net::Fin& first : open) {
    if (seen.contains(first.edge)) continue;
    OpenLoop& loop = loops.emplace_back();
    // At each end over the faces that hang together there: others may touch them in that corner.
    for (Net::Fin fin = first; seen.insert(fin.edge).second;) {
      loop.push_back(fin);
      for (fin = next.at({fin.edge, fin.forward}); !isOpen(fin);) fin = next.at({fin.edge, !fin.forward});
    }
  }
  return loops;
}

std::vector<OpenLoop> HolesFor(const Net& tool) {
  std::vector<OpenLoop> holes = OpenLoopsOf(tool);
  for (OpenLoop& hole : holes) {
    std::ranges::reverse(hole);
    for (Net::Fin& fin : hole) fin.forward = !fin.forward;
  }
  return holes;
}

Tracer::Tracer(const Net& tool, int body) : tool_(tool), body_(body), around_(tool) {
  Box box;
  for (const Net::Edge& edge : tool.edges) box.Add(edge.curve->Bounds({edge.t0, edge.t1}));
  size_ = box.Diagonal();
  reaches_ = {1e-6 * size_, 0.1 * size_, size_, 4 * size_};
  const std::vector<OpenLoop> loops = OpenLoopsOf(tool);
  for (const OpenLoop& loop : loops)
    for (const Net::Fin& fin : loop) rims_[FaceOfFin(fin)].push_back(fin.edge);
  FindHollows(loops);
}

bool Tracer::Holds(int face, const Vec3& p) const {
  const Target own = AsItIs(face);
  return bool(HoldingOf(*own.surface, own.forward, BoundaryOf(TheModel(), face), p));
}

double Tracer::DistanceToRim(int toolFace, const Vec3& p) const {
  double least = kEndless;
  for (const int index : rims_.at(toolFace)) {
    const Net::Edge& edge = tool_.edges[index];
    least = std::min(least, Distance(p, edge.curve->Point(edge.curve->Nearest(p, {edge.t0, edge.t1}))));
  }
  return least;
}

// Walls go round a hollow where their rim, the tool on its left, runs clockwise seen from within the tool. Those of a
// groove and of its island end in one place: there the outer rim counts for both.
void Tracer::FindHollows(const std::vector<OpenLoop>& loops) {
  struct Rim {
    int edge = 0;  // the first one
    std::vector<Vec3> points;
    Vec3 area, inwards;
    Box BoxIn(const Frame& frame) const {
      Box box;
      for (const Vec3& p : points) box.Add(frame.Local(p));
      return box;
    }
  };
  std::vector<Rim> rims;
  for (const OpenLoop& loop : loops) {
    Rim rim{loop[0].edge};
    double length = 0;
    for (const Net::Fin& fin : loop) {
      const Arc arc = ArcOf(tool_, fin);
      const double part = arc.curve->ArcLength(arc.within) / 4;
      for (const double share : {0.0, 0.25, 0.5, 0.75}) {
        const double t = arc.within.At(arc.forward ? share : 1 - share);
        rim.points.push_back(arc.curve->Point(t));
        const Vec3 outward = OutwardAt(tool_.faces[FaceOfFin(fin)], rim.points.back());
        rim.inwards = rim.inwards + part * Cross(outward, arc.Tangent(t));
        length += part;
      }
    }
    if (Length(rim.inwards) < 0.5 * length) continue;
    rim.inwards = Unit(rim.inwards);
    for (std::size_t i = 1; i < rim.points.size(); ++i)
      rim.area = rim.area + Cross(rim.points[i - 1] - rim.points[0], rim.points[i] - rim.points[0]);
    rims.push_back(rim);
  }
  for (const Rim& rim : rims) {
    const Frame frame({}, rim.inwards);
    const Box place = rim.BoxIn(frame).Grown(kLinear);
    double area = 0;
    for (const Rim& other : rims)
      if (Dot(rim.inwards, other.inwards) > 0.9 && place.Meets(other.BoxIn(frame)))
        area += Dot(rim.inwards, other.area);
    isHollow_[rim.edge] = area < 0;
  }
}

// Whether the tool's walls go on from a place on their rim to meet the body: those of a hole do in the material, those
// of a boss outside. Else they are cut back. None where they ended on the body, or are no walls.
std::optional<bool> Tracer::GoesOn(const OpenLoop& rim, const Vec3& p) const {
  const auto isHollow = isHollow_.find(rim[0].edge);
  if (isHollow == isHollow_.end() || TheModel().Get<Body>(body_).type != BX::BodyType::Solid) return {};
  for (const int face : FacesNear(body_, Box::Around(p, kNear)))
    if (Holds(face, p)) return {};
  return isHollow->second == IsInMaterial(TheModel(), body_, p);
}

// Where the tool's edge that ends at an open vertex meets the body, nearest to where it ended.
std::optional<Tracer::Place> Tracer::CornerAt(const OpenLoop& rim, int vertex) const {
  const Vec3 p = tool_.vertices[vertex].point;
  const std::optional<bool> goesOn = GoesOn(rim, p);
  for (const double reach : reaches_) {
    std::optional<Place> best;
    for (const int edge : around_.edges[vertex]) {
      if (around_.sides[edge].left < 0 || around_.sides[edge].right < 0) continue;
      const Curve& spoke = *tool_.edges[edge].curve;
      const int inner = tool_.edges[edge].start == vertex ? tool_.edges[edge].end : tool_.edges[edge].start;
      const Vec3 from = tool_.vertices[inner].point;
      for (const int face : FacesNear(body_, Box::Around(p, reach))) {
        const SurfacePtr surface = AsItIs(face).surface;
        for (const CurveHit& hit : IntersectCurve(spoke, spoke.Parameters(), *surface)) {
          const auto isAhead = [&] {
            return Dot(hit.point - from, p - from) >= 0 && (!goesOn || *goesOn == (Dot(hit.point - p, p - from) > 0));
          };
          if ((As<Line>(spoke) && !isAhead()) || Distance(hit.point, p) > reach || !Holds(face, hit.point)) continue;
          if (!best || Distance(hit.point, p) < Distance(best->point, p) - kLinear) best = Place{face, hit.point};
        }
      }
    }
    if (best) return best;
  }
  // A face that ended there shrank as the tool was cut out.
  for (const int face : FacesNear(body_, Box::Around(p, size_)))
    if (std::abs(AsItIs(face).surface->Height(p)) < kLinear) return Place{face, p};
  return std::nullopt;
}

// Where the face of the tool that ends at a rim meets the body next to a point of that, not behind its other loops.
std::optional<Tracer::Place> Tracer::PlaceNear(const OpenLoop& rim, const Vec3& p) const {
  const int toolFace = FaceOfFin(rim[0]);
  std::vector<Vec3> others;
  for (const Net::Loop& loop : tool_.faces[toolFace].loops) {
    if (std::ranges::count(loop.fins, rim[0].edge, &Net::Fin::edge) > 0) continue;
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = tool_.edges[fin.edge];
      others.push_back(edge.curve->Point(edge.curve->Nearest(p, {edge.t0, edge.t1})));
    }
  }
  const std::optional<bool> goesOn = GoesOn(rim, p);
  for (const double reach : reaches_) {
    std::optional<Place> best;
    const Box room = Box::Around(p, reach + size_);
    for (const int face : FacesNear(body_, Box::Around(p, reach))) {
      const SurfacePtr surface = AsItIs(face).surface;
      for (const MeetingPiece& piece : IntersectSurfaces(tool_.faces[toolFace].surface, surface, room).pieces) {
        if (!piece.curve) continue;
        const auto offer = [&](const Vec3& q) {
          const auto isBehind = [&](const Vec3& other) {
            return Dot(other - p, q - other) > -kLinear * size_ || (goesOn && *goesOn != (Dot(p - other, q - p) > 0));
          };
          if (Distance(q, p) > reach || std::ranges::any_of(others, isBehind)) return;
          if (!best || Distance(q, p) < Distance(best->point, p) - kLinear) best = Place{face, q};
        };
        const Vec3 q = piece.curve->Point(piece.curve->Nearest(p));
        if (Holds(face, q)) {
          offer(q);
          continue;
        }
        // Else it is nearest where it comes into the face.
        for (const int edge : EdgesNear(face, Box::Around(p, reach))) {
          const Arc arc = ArcOf(TheModel(), edge);
          for (const CurvesHit& hit : IntersectCurves(*piece.curve, piece.interval, *arc.curve, arc.within))
            offer(hit.point);
        }
      }
    }
    if (best) return best;
  }
  return std::nullopt;
}

Vec3 Tracer::AlongLoop(const OpenLoop& loop, const Vec3& p) const {
  double least = kEndless;
  Vec3 along;
  for (const Net::Fin& fin : loop) {
    const Net::Edge& edge = tool_.edges[fin.edge];
    const double t = edge.curve->Nearest(p, {edge.t0, edge.t1}), distance = Distance(p, edge.curve->Point(t));
    if (distance < least) least = distance, along = (edge.forward == fin.forward ? 1 : -1) * edge.curve->Tangent(t);
  }
  return along;
}

std::optional<Way> Tracer::WayOf(const OpenLoop& loop) const {
  // A place on a fin and the way it runs there.
  const auto placeOn = [&](const Net::Fin& fin, double share) {
    const Net::Edge& edge = tool_.edges[fin.edge];
    const bool isAlong = edge.forward == fin.forward;
    const double t = IntervalOf(edge).At(isAlong ? share : 1 - share);
    return std::pair(edge.curve->Point(t), (isAlong ? 1 : -1) * edge.curve->Tangent(t));
  };
  // Fins behind which another face of the tool begins.
  std::vector<std::size_t> turns;
  for (std::size_t i = 0; i < loop.size(); ++i)
    if (FaceOfFin(loop[i]) != FaceOfFin(loop[(i + 1) % loop.size()])) turns.push_back(i);

  Way way;
  if (turns.empty()) {
    const int face = FaceOfFin(loop[0]);
    const auto start = PlaceNear(loop, placeOn(loop[0], 0.5).first);
    if (!start) return std::nullopt;
    const auto behind = Follow(face, *start, nullptr, AlongLoop(loop, start->point), way);
    if (!behind) return std::nullopt;
    if (way.back().crossed == 0) return way;
    // It crosses edges: once round from the first of them.
    const Leg first = way.back();
    way.clear();
    return Follow(face, *behind, &first.end, AlongAtEnd(first), way) ? std::optional(way) : std::nullopt;
  }

  const auto vertexBehind = [&](const Net::Fin& fin) {
    return fin.forward ? tool_.edges[fin.edge].end : tool_.edges[fin.edge].start;
  };
  std::optional<Place> at = CornerAt(loop, vertexBehind(loop[turns.back()]));
  if (!at) return std::nullopt;
  for (std::size_t i = 0; i < turns.size(); ++i) {
    const int corner = vertexBehind(loop[turns[i]]);
    const auto end = CornerAt(loop, corner);
    if (!end) return std::nullopt;
    const std::size_t first = i == 0 ? (turns.back() + 1) % loop.size() : turns[i - 1] + 1;
    at = Follow(FaceOfFin(loop[turns[i]]), *at, &end->point, placeOn(loop[first], 0).second, way);
    if (!at) return std::nullopt;
    if (at->face == 0) at = end;
    way.back().corner = corner;
  }
  return way;
}

std::optional<Tracer::Place> Tracer::Follow(int toolFace, Place at, const Vec3* to, const Vec3& ahead, Way& way) const {
  Vec3 along = ahead;
  const auto first = static_cast<std::ptrdiff_t>(way.size());
  for (int i = 0; i < kMostLegs; ++i) {
    auto leg = Step(toolFace, at, to, along);
    // A place on an edge of the body belongs to several faces. One over which the way only passes is none of them while
    // another one holds it, as the next half of a wall; of others it takes that along which the tool's boundary runs.
    const auto isBetter = [&](const Leg& one, const Leg& other) {
      const auto staysOn = [&](const Leg& own) {
        return !to || Holds(own.face, own.curve->Point(own.from + 0.01 * (own.to - own.from)));
      };
      const auto isAlong = [&](const Leg& own) {
        return Dot((own.to > own.from ? 1 : -1) * own.curve->Tangent(own.from), Unit(ahead));
      };
      return staysOn(one) == staysOn(other) ? isAlong(one) > isAlong(other) + kSmooth : staysOn(one);
    };
    if (i == 0)
      for (const int face : FacesNear(body_, Box::Around(at.point, kNear)))
        if (const auto other = Step(toolFace, {face, at.point}, to, along); other && (!leg || isBetter(*other, *leg)))
          leg = other;
    // Where the way has been before it would only go round for ever.
    const auto isOld = [&](const Leg& old) { return old.face == leg->face && Distance(old.end, leg->end) < kLinear; };
    if (!leg || std::any_of(way.begin() + first, way.end(), isOld)) return std::nullopt;
    way.push_back(*leg);
    const bool hasArrived = to && Distance(leg->end, *to) < kNear;
    if (leg->crossed == 0) return Place{};
    const auto behind = Behind(toolFace, *leg, to);
    if (hasArrived || !to) return behind ? behind : hasArrived ? std::optional(Place{}) : std::nullopt;
    if (!behind) return std::nullopt;
    at = *behind;
    along = AlongAtEnd(*leg);
  }
  return std::nullopt;
}

// As far as the face goes, or to the end.
std::optional<Leg> Tracer::Step(int toolFace, const Place& at, const Vec3* to, const Vec3& ahead) const {
  const Model& model = TheModel();
  const SurfacePtr surface = AsItIs(at.face).surface;
  Box room = BoxOfFace(model, at.face).Add(at.point);
  if (to) room.Add(*to);
  room = room.Grown(kLinear);
  const double little = 1e-5 * size_;
  for (const MeetingPiece& piece : IntersectSurfaces(tool_.faces[toolFace].surface, surface, room).pieces) {
    if (!piece.curve) continue;
    const Curve& curve = *piece.curve;
    const double t = curve.Nearest(at.point);
    if (Distance(curve.Point(t), at.point) > kNear) continue;
    Vec3 d[2];
    curve.Evaluate(t, 1, d);
    const double speed = Length(d[1]);
    const auto isIn = [&](int way) { return Holds(at.face, curve.Point(t + way * little / speed)); };
    const bool isForth = isIn(1), isBack = isIn(-1);
    // The tool's own boundary tells how it goes on, also beyond the face: that grows then.
    const double forth = DistanceToRim(toolFace, curve.Point(t + 0.02 * size_ / speed));
    const double back = DistanceToRim(toolFace, curve.Point(t - 0.02 * size_ / speed));
    const bool isLed = std::abs(forth - back) > little && std::min(forth, back) < kNear;
    if (!isForth && !isBack && !isLed) continue;
    const bool goesForth = isLed ? forth < back : isForth && isBack ? Dot(d[1], ahead) > 0 : isForth;
    const int side = goesForth ? 1 : -1;

    // How far along the curve something lies, from here on.
    const Range range = curve.Parameters();
    const auto progress = [&](double at) {
      const double way = side * (at - t);
      return range.periodic ? way - range.Length() * std::floor((way - 1e-9) / range.Length()) : way;
    };
    const double longest = range.periodic ? range.Length() : 2 * room.Diagonal() / speed;
    const Interval stretch = range.periodic ? Interval(range) : Interval{t - longest, t + longest};
    Leg leg{toolFace, at.face, piece.curve, t, t + side * longest, {}, 0, -1};
    double least = range.periodic ? longest : kEndless;
    const double margin = kNear / speed;
    for (const int edge : EdgesNear(at.face, curve.Bounds(stretch).Grown(kLinear))) {
      const Arc arc = ArcOf(model, edge);
      for (const CurvesHit& hit : IntersectCurves(curve, stretch, *arc.curve, arc.within)) {
        const double way = progress(hit.ta);
        if (way > margin && way < least - margin) least = way, leg.crossed = edge;
      }
    }
    if (to && std::abs(surface->Height(*to)) < kNear) {
      const double end = curve.Nearest(*to);
      const double way = progress(end);
      const bool isHere = Distance(curve.Point(end), *to) < kNear && way > margin;
      if (isHere && way < least - margin) least = way, leg.crossed = 0;
    }
    if (!std::isfinite(least)) continue;
    leg.to = t + side * least;
    leg.end = curve.Point(leg.to);
    return leg;
  }
  return std::nullopt;
}

// The face into which the way goes on over an edge, or over a vertex.
std::optional<Tracer::Place> Tracer::Behind(int toolFace, const Leg& leg, const Vec3* to) const {
  const Model& model = TheModel();
  const Edge& edge = model.Get<Edge>(leg.crossed);
  std::vector<int> faces;
  const auto addFaces = [&](const Edge& e) {
    for (const int fin : FinsOn(model, e)) {
      const int face = FaceOf(model, model.Get<Fin>(fin));
      if (face != leg.face && std::find(faces.begin(), faces.end(), face) == faces.end()) faces.push_back(face);
    }
  };
  addFaces(edge);
  for (const auto& end : edge.ends)
    if (end.vertex && Distance(PointOf(model, end.vertex), leg.end) < kNear)
      for (const EdgeEnd other : EndsAt(model, model.Get<Vertex>(end.vertex))) addFaces(model.Get<Edge>(EdgeOf(other)));
  const Vec3 along = AlongAtEnd(leg);
  for (const int face : faces)
    if (Step(toolFace, {face, leg.end}, to, along)) return Place{face, leg.end};
  return std::nullopt;
}

}  // namespace toolkit
