/*
 * Finds the least gap between two lists of bodies, faces, edges and vertices, and tells whether a
 * point lies in a solid's material. Each list is broken up into parts with boxes; a grid pairs
 * parts whose boxes are near, and exact gaps are worked out from the nearest boxes outwards. Parts
 * that stay apart are then tried for one lying within a solid of the other list. That test sends a
 * line from the point and asks whether it first meets a face from behind, taking another direction
 * when a line gives no clear answer.
 */
#include "kernel/topology/Reach.h"

#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Call.h"
#include "kernel/topology/Nearby.h"

namespace kernel {
namespace {

// A place of some body, face, edge or vertex to measure from, its box, and the listed entity it stands for.
struct Part {
  Target target;
  Box box;
  int face = 0;  // whose parameter box is found when it is needed
};

// Holds each face, edge and vertex of one list at most once. The entity that brings a part in
// first keeps it: when a face is listed before one of its own edges, a gap at that edge names the
// face.
class Parts {
 public:
  explicit Parts(const Model& model) : model_(model) {}

  void Add(int topol) {
    if (model_.Find<Body>(topol)) return AddBody(topol);
    if (model_.Find<Face>(topol)) return AddFace(topol, topol);
    if (model_.Find<Edge>(topol)) return AddEdge(topol, topol);
    model_.Get<Vertex>(topol);
    AddVertex(topol, topol);
  }
  // A target with an unbounded range gets a box of 1e9 to each side, so that distances between
  // boxes stay finite.
  void Add(const Target& target) {
    Box box;
    if (target.curve)
      box = IsFinite(target.within) ? target.curve->Bounds(target.within) : Everywhere();
    else if (target.surface)
      box = IsFinite(target.piece.u) && IsFinite(target.piece.v) ? target.surface->Bounds(target.piece) : Everywhere();
    else
      box.Add(target.point);
    parts_.push_back({target, box});
  }
  const std::vector<Part>& All() const { return parts_; }
  // The parameter box of a face is worked out at the first call, and clearing the tag keeps it
  // from being done again. Faces that never come to an exact measurement are spared it.
  const Target& TargetOf(std::size_t i) {
    Part& part = parts_[i];
    if (const int face = std::exchange(part.face, 0)) part.target.piece = UvBoxOf(OutlineOf(model_, face));
    return part.target;
  }
  const std::vector<int>& Solids() const { return solids_; }

 private:
  static bool IsFinite(const Interval& i) { return std::isfinite(i.low) && std::isfinite(i.high); }
  static Box Everywhere() { return {{-1e9, -1e9, -1e9}, {1e9, 1e9, 1e9}}; }

  void AddBody(int body) {
    const Body& record = model_.Get<Body>(body);
    if (record.type == BX::BodyType::Solid) solids_.push_back(body);
    // While this is set, boxes come from the body's index. It is reset below because a face or
    // edge listed by itself has its box worked out singly.
    nearby_ = &Nearby::Of(body);
    for (const int face : Items(model_, kFaces, record)) AddFace(face, body);
    for (const int edge : Items(model_, kEdges, record)) AddEdge(edge, body);
    // A vertex with an edge is covered by AddEdge, as the end of the curve's interval or as a
    // point.
    for (const int vertex : Items(model_, kVertices, record))
      if (!model_.Get<Vertex>(vertex).firstEnd) AddVertex(vertex, body);
    nearby_ = nullptr;
  }
  void AddFace(int face, int entity) {
    const Face& record = model_.Get<Face>(face);
    const SurfacePtr& surface = SurfaceOf(model_, record);
    if (!surface || !seen_.insert(face).second) return;
    Target target = TargetOn(*surface, {}, entity);
    // The boundary is found at the first question and kept in the lambda for the next ones.
    target.isOnFace = [&model = model_, face, boundary = std::optional<Boundary>()](const Vec3& p) mutable {
      if (!boundary) boundary = BoundaryOf(model, face);
      const Face& f = model.Get<Face>(face);
      return bool(HoldingOf(*SurfaceOf(model, f), f.forward, *boundary, p));
    };
    const Box box = nearby_ ? nearby_->BoxOf(face) : BoxOfFace(model_, face);
    // A cone has no definite normal at its apex, so the apex is measured as a point of its own.
    // The box is asked first because it costs less than the face test.
    if (const auto* cone = As<Cone>(surface)) {
      const Vec3 tip = cone->Apex();
      if (box.Grown(kLinear).Contains(tip) && target.isOnFace(tip))
        parts_.push_back({TargetAt(tip, entity), {tip, tip}});
    }
    parts_.push_back({target, box, face});
    // The border goes in under the same entity. GapsOf counts on these edges when it skips a pair
    // of ruled faces.
    for (const int loop : Items(model_, kLoops, record)) {
      if (const int vertex = model_.Get<Loop>(loop).vertex) AddVertex(vertex, entity);
      for (const int fin : FinsIn(model_, model_.Get<Loop>(loop))) AddEdge(model_.Get<Fin>(fin).edge, entity);
    }
  }
  void AddEdge(int edge, int entity) {
    if (!seen_.insert(edge).second) return;
    const Arc arc = ArcOf(model_, edge);
    if (arc.curve) {
      parts_.push_back(
          {TargetOn(*arc.curve, arc.within, entity), nearby_ ? nearby_->BoxOf(edge) : BoxOfEdge(model_, edge)});
    } else {
      for (const Edge::End& end : model_.Get<Edge>(edge).ends)
        if (end.vertex) AddVertex(end.vertex, entity);
    }
  }
  void AddVertex(int vertex, int entity) {
    if (!seen_.insert(vertex).second) return;
    const Vec3 p = PointOf(model_, vertex);
    parts_.push_back({TargetAt(p, entity), {p, p}});
  }

  const Model& model_;
  const Nearby* nearby_ = nullptr;  // of the body that is being added
  std::vector<Part> parts_;
  std::vector<int> solids_;
  std::set<int> seen_;
};

// A plane and a ruled face come nearest at an edge; a plane and another surface where that one looks at the plane.
std::vector<Gap> GapsOf(const Target& a, const Target& b) {
  const Plane *planeA = As<Plane>(a.surface), *planeB = As<Plane>(b.surface);
  if (!a.surface || !b.surface || (!planeA && !planeB)) return GapsBetween(a, b);
  std::vector<Gap> gaps;
  // For two faces the edges that AddFace put in beside them give the gap. A surface without a face
  // test may have no such edges, so it is measured directly.
  if (IsRuled(*a.surface) && IsRuled(*b.surface)) return a.isOnFace && b.isOnFace ? gaps : GapsBetween(a, b);
  // The gap is built with the plane first; if the plane is b, the ends are swapped at the end so
  // that ends[0] still belongs to a.
  const bool isSwapped = planeB != nullptr;
  const Target &flat = isSwapped ? b : a, &other = isSwapped ? a : b;
  const Plane& plane = isSwapped ? *planeB : *planeA;
  for (const Uv at : other.surface->Extremes(plane.frame.z)) {
    const Vec3 p = other.surface->Point(at);
    const Uv foot = plane.Nearest(p);
    const Vec3 q = plane.Point(foot);
    if ((other.isOnFace && !other.isOnFace(p)) || (flat.isOnFace && !flat.isOnFace(q))) continue;
    Gap gap{Distance(p, q), {{flat.entity, q, foot}, {other.entity, p, at}}};
    if (isSwapped) std::swap(gap.ends[0], gap.ends[1]);
    gaps.push_back(gap);
  }
  return gaps;
}

// Works in rounds of growing reach. With boxes 10 apart and diagonals of 16 and 32, the first
// reach is 10 + 1 + 0.001 = 11.001, the next 44.004, and the third, 176.016, is beyond the end at
// 59 and so the last. If either list is empty, the default Gap comes back.
Gap LeastGapOf(Parts& a, Parts& b) {
  Gap best;
  if (a.All().empty() || b.All().empty()) return best;
  Box allA, allB;
  std::vector<double> sizes;
  for (const Part& part : a.All()) allA.Add(part.box);
  for (const Part& part : b.All()) allB.Add(part.box), sizes.push_back(part.box.Diagonal());
  BoxGrid grid(BoxGrid::CellSizeFor(sizes));
  for (std::size_t i = 0; i < b.All().size(); ++i) grid.Put(static_cast<int>(i), b.All()[i].box);

  struct Pair {
    double atLeast;
    std::size_t a;
    int b;
  };
  // Farther and farther out, until what was found is nearer than what has not been looked at.
  const double end = allA.DistanceTo(allB) + allA.Diagonal() + allB.Diagonal() + 1;
  // Below zero, so that the first round also takes boxes that overlap, whose distance is 0.
  double done = -1;
  for (double reach = allA.DistanceTo(allB) + std::min(allA.Diagonal(), allB.Diagonal()) / 16 + 1e-3; done < end;
       reach *= 4) {
    std::vector<Pair> pairs;
    for (std::size_t i = 0; i < a.All().size(); ++i)
      for (const int k : grid.Meeting(a.All()[i].box.Grown(reach))) {
        // Pairs no farther apart than done had their turn in an earlier round, so none is measured
        // twice.
        const double atLeast = a.All()[i].box.DistanceTo(b.All()[k].box);
        if (atLeast > done && atLeast <= reach) pairs.push_back({atLeast, i, k});
      }
    std::stable_sort(pairs.begin(), pairs.end(), [](const Pair& x, const Pair& y) { return x.atLeast < y.atLeast; });
    for (const Pair& pair : pairs) {
      // The distance of the boxes is a lower bound for the gap, and the pairs are sorted by it: no
      // later one can be nearer.
      if (pair.atLeast >= best.distance) break;
      const std::vector<Gap> gaps = GapsOf(a.TargetOf(pair.a), b.TargetOf(pair.b));
      // Gaps equal but for rounding keep the pair found first.
      if (!gaps.empty() && gaps.front().distance < best.distance - 1e-12) best = gaps.front();
      if (best.distance == 0) return best;
    }
    // Pairs not yet looked at have boxes farther apart than reach, so they cannot beat this.
    if (best.distance <= reach) return best;
    done = reach;
  }
  return best;
}

Vec3 AnyPointOf(const Part& part) {
  const Target& t = part.target;
  if (t.curve) return t.curve->Point(std::isfinite(t.within.low) ? t.within.low : 0);
  if (t.surface)
    return t.surface->Point(
        {std::isfinite(t.piece.u.low) ? t.piece.u.low : 0, std::isfinite(t.piece.v.low) ? t.piece.v.low : 0});
  return t.point;
}

Gap LeastGapOrInside(const Model& model, Parts& a, Parts& b) {
  Gap gap = LeastGapOf(a, b);
  if (gap.distance <= kLinear) return gap;
  // Apart, one can still lie wholly within the other.
  const auto seek = [&](const Parts& solids, const Parts& others, int side) {
    for (const int body : solids.Solids()) {
      std::set<int> tried;
      for (const Part& part : others.All()) {
        // Only parts with a curve or a point are tried, and one of them for each entity.
        if (part.target.surface || !tried.insert(part.target.entity).second) continue;
        const Vec3 p = AnyPointOf(part);
        if (!IsInMaterial(model, body, p)) continue;
        gap.distance = 0;
        // The solid takes the end of its own list, and both ends share the one point.
        gap.ends[side] = {body, p, {}};
        gap.ends[1 - side] = {part.target.entity, p, {}};
        return;
      }
    }
  };
  seek(a, b, 0);
  if (gap.distance > 0) seek(b, a, 1);
  return gap;
}

}  // namespace

// Searches the way in stretches that double, from 1/1024 of the reach up to all of it, so a near
// face is found without asking for the far ones. A way that meets nothing gives false: it does not
// come from inside.
std::optional<bool> LeavesAhead(const Nearby& nearby, const Line& way, int own) {
  const Model& model = TheModel();
  const double reach = 2 * nearby.Bounds().Diagonal() + 1;
  for (double done = 0, next = reach / 1024; done < reach; done = next, next *= 2) {
    double nearest = next;
    std::optional<bool> leaves;
    for (const int face : nearby.Faces(way.Bounds({done, next}).Grown(kLinear))) {
      const Face& record = model.Get<Face>(face);
      const SurfacePtr& surface = SurfaceOf(model, record);
      for (const CurveHit& hit : IntersectCurve(way, {done, next}, *surface)) {
        // Hits beyond the nearest one so far do not count, nor does the start on the way's own
        // face.
        if (hit.t > nearest + kLinear || (face == own && hit.t < 1000 * kLinear)) continue;
        const Holding holding = HoldingOf(*surface, record.forward, BoundaryOf(model, face), hit.point);
        if (!holding) continue;
        if (hit.touches || holding.place != Holding::In) return std::nullopt;
        // On a forward face, a normal that points along the way means it is met from behind; on a
        // reversed face the same normal means from the front.
        const bool isFromBehind = (Dot(surface->Normal(hit.uv), way.direction) > 0) == record.forward;
        const bool isWithLast = leaves && hit.t > nearest - kLinear;
        if (isWithLast && isFromBehind != *leaves) return std::nullopt;  // where two touch
        nearest = std::min(nearest, hit.t);
        leaves = isFromBehind;
      }
    }
    if (leaves) return leaves;
  }
  return false;
}

// Points within kLinear of a face count as boundary and give false, as do all points of a body
// that is not a solid.
bool IsInMaterial(const Model& model, int body, const Vec3& p) {
  if (model.Get<Body>(body).type != BX::BodyType::Solid) return false;
  const Nearby& nearby = Nearby::Of(body);
  if (!nearby.Bounds().Grown(kLinear).Contains(p)) return false;
  const auto isOn = [&](int face) {
    const Face& record = model.Get<Face>(face);
    const SurfacePtr& surface = SurfaceOf(model, record);
    return std::abs(surface->Height(p)) < kLinear && HoldingOf(*surface, record.forward, BoundaryOf(model, face), p);
  };
  if (std::ranges::any_of(nearby.Faces(Box::Around(p, kLinear)), isOn)) return false;
  constexpr int kMostWays = 50;
  for (int i = 0; i < kMostWays; ++i) {
    // Each try turns 2.4 radians further, leans more and changes between up and down: slope 0.02
    // upwards first, then 0.038 downwards. If all fifty ways are unclear, the answer is false.
    const double turn = 1 + 2.4 * i, slope = 0.02 + 0.9 * i / kMostWays;  // upright first: most parts are flat
    const Vec3 way{slope * std::cos(turn), slope * std::sin(turn), i % 2 ? -1.0 : 1.0};
    if (const auto leaves = LeavesAhead(nearby, Line(p, Unit(way)))) return *leaves;
  }
  return false;
}

Gap LeastGap(const Model& model, std::span<const int> a, std::span<const int> b) {
  Parts first(model), second(model);
  for (const int topol : a) first.Add(topol);
  for (const int topol : b) second.Add(topol);
  return LeastGapOrInside(model, first, second);
}

// The target brings no solid body along, so only the bodies in a can be found to enclose
// something.
Gap LeastGap(const Model& model, std::span<const int> a, const Target& b) {
  Parts first(model), second(model);
  for (const int topol : a) first.Add(topol);
  second.Add(b);
  return LeastGapOrInside(model, first, second);
}

}  // namespace kernel
