// Where vertices come to lie between the new curves and surfaces around them.
#include <algorithm>
#include <functional>

#include "kernel/geometry/Intersect.h"
#include "toolkit/change/placing/Placement.h"

namespace toolkit {

using namespace kernel;

void Placement::PlaceVertex(int index) {
  const auto wish = guide_.vertices.find(net_.vertices[index].tag);
  if (wish != guide_.vertices.end() && !IsOnAll(index, wish->second)) LetOpenEdgesYield(index, true);
  if (FindsPlace(index)) return;
  std::vector<int> yielded;
  for (const bool isHeldByFaces : {false, true}) {
    if (isHeldByFaces && around_.faces[index].size() < 3) break;
    const std::vector<int> edges = LetOpenEdgesYield(index, isHeldByFaces);
    if (edges.empty()) continue;
    yielded.insert(yielded.end(), edges.begin(), edges.end());
    net_.vertices[index].point = pointsBefore_[index];
    if (FindsPlace(index)) return;
  }
  for (const int edge : yielded) yielding_.erase(edge);
  missedVertices.push_back(index);
  // Which place came nearest to all is chance; what asks where the vertex went hears where its faces led it.
  const bool isOld = index < static_cast<int>(before_.vertices.size());
  if (isOld && !net_.vertices[index].fixed)
    net_.vertices[index].point = CourseOf(around_.faces[index]).Follow(pointsBefore_[index]), hasMoved_[index] = true;
}

bool Placement::FindsPlace(int index) {
  Net::Vertex& vertex = net_.vertices[index];
  const std::optional<Vec3> p = vertex.fixed ? vertex.point : PointOf(index);
  if (!p) return false;
  hasMoved_[index] = Distance(vertex.point, *p) > 1e-13 * (1 + Length(*p));
  if (hasMoved_[index]) vertex.point = *p;
  return IsOnAll(index, vertex.point) || BranchesFollow(index);
}

// Of branches that were equally near those are meant which lead to where the other curves end.
bool Placement::BranchesFollow(int index) {
  const Vec3 p = net_.vertices[index].point;
  const auto runsThrough = [](const Curve& curve, const Vec3& q) {
    return Distance(q, curve.Point(curve.Nearest(q))) <= kLinear;
  };
  if (!IsOnFaces(index, p)) return false;
  std::vector<std::pair<int, CurvePtr>> others;
  for (const int edge : around_.edges[index]) {
    const Net::Edge& own = net_.edges[edge];
    if (own.fixed || !own.curve || yielding_.contains(edge) || runsThrough(*own.curve, p)) continue;
    const auto wish = guide_.edges.find(own.tag);
    if (wish != guide_.edges.end() && wish->second.isMust) return false;
    const int end = own.start == index ? own.end : own.start;
    const auto leadsHere = [&](const CurvePtr& curve) {
      return curve && runsThrough(*curve, p) && (end >= index || runsThrough(*curve, net_.vertices[end].point));
    };
    std::vector<CurvePtr>& branches = branches_[edge];
    auto other = std::ranges::find_if(branches, leadsHere);
    if (other == branches.end() && !IsLone(edge)) {
      // What was traced within a box ends somewhere.
      const auto [left, right] = around_.sides[edge];
      const SurfacePtr &a = net_.faces[left].surface, &b = net_.faces[right].surface;
      branches.clear();
      for (const MeetingPiece& piece : meetings_.Of(a, b, kEverywhere).pieces) branches.push_back(piece.curve);
      other = std::ranges::find_if(branches, leadsHere);
    }
    if (other == branches.end()) return false;
    others.push_back({edge, *other});
  }
  for (const auto& [edge, curve] : others) TakeCurve(edge, curve);
  return true;
}

// Between two faces of one plane an edge lies anywhere.
bool Placement::IsWithinPlane(int edge) const {
  const auto [left, right] = around_.sides[edge];
  if (left < 0 || right < 0) return false;
  const SurfacePtr &a = net_.faces[left].surface, &b = net_.faces[right].surface;
  return As<Plane>(a) && As<Plane>(b) && Coincident(*a, *b) != Facing::No;
}

// Where open edges of several faces end in one corner, it stays on those of the faces that have not changed, unless it
// is held by three faces. The others come to it if they are straight.
std::vector<int> Placement::LetOpenEdgesYield(int corner, bool isHeldByFaces) {
  std::vector<int> edges;
  for (const int edge : around_.edges[corner]) {
    const Net::Edge& own = net_.edges[edge];
    const auto [left, right] = around_.sides[edge];
    const bool isHeld = !IsLone(edge) && !IsWithinPlane(edge);
    const bool isFree = !isHeld && !IsNew(edge) && !own.fixed && !guide_.edges.contains(own.tag);
    const bool mayYield = isHeldByFaces || IsChanged(std::max(left, right));
    if (isFree && mayYield && As<Line>(own.curve) && yielding_.emplace(edge, corner).second) edges.push_back(edge);
  }
  return edges;
}

// In its old direction if its other end can follow, else straight to where that is. What is told of a corner is meant
// for that alone.
void Placement::ComeTo(int corner, int index) {
  const Net::Edge& edge = net_.edges[index];
  const auto [left, right] = around_.sides[index];
  const int other = edge.start == corner ? edge.end : edge.start;
  Vec3& end = net_.vertices[other].point;
  const Vec3 from = net_.vertices[corner].point, to = end;
  const auto run = [&](const Vec3& direction) {
    const CurvePtr line = MakeLine(from, direction);
    const bool isWithin =
        line && LiesOn(*line, {0, 1 + Distance(from, to)}, *net_.faces[std::max(left, right)].surface);
    if (isWithin) TakeCurve(index, line);
    return isWithin;
  };
  const bool mayFollow = IsChanged(std::max(left, right)) && !guide_.vertices.contains(net_.vertices[corner].tag);
  if (mayFollow && run(As<Line>(edge.curve)->direction)) {
    end = pointsBefore_[other];
    if (FindsPlace(other)) return;
    end = to, hasMoved_[other] = true;
  }
  if (!SamePoint(from, to) && !run(Unit(to - from))) lostEdges.push_back(index);
}

// A curve that ends in a vertex, with a surface around or another such curve. The steeper they meet, the surer is the
// place.
struct Placement::Crossing {
  // Steepness is a sine. Of nearly equals a line is the surer one, and a curve that stayed; two curves come last, as
  // they may pass each other.
  static constexpr double kForLine = 0.1, kForOldCurve = 0.1, kForTwoCurves = -0.3;

  CurvePtr curve;
  SurfacePtr surface;
  CurvePtr other;  // instead of a surface
  double bonus;
  double steepness = 0;  // near the place

  bool IsWithSurface() const { return surface != nullptr; }
  double SteepnessAt(const Vec3& p) const {
    const Vec3 along = curve->Tangent(curve->Nearest(p));
    return bonus + (surface ? std::abs(Dot(along, surface->Normal(surface->Nearest(p))))
                            : Length(Cross(along, other->Tangent(other->Nearest(p)))));
  }
};

std::optional<Vec3> Placement::PointOf(int index) const {
  const bool isOld = index < static_cast<int>(before_.vertices.size());
  if (isOld) {
    if (const auto known = KnownPointOf(index)) return known;
  }
  const Vec3 near = isOld ? ExpectedPointOf(index) : net_.vertices[index].point;
  const std::vector<int> edges = CurvesEndingIn(index);
  const std::vector<Crossing> crossings = CrossingsOf(index, edges, near);
  if (const auto steepest = SteepestOf(index, crossings, near)) return steepest;

  const bool isOnOneCurve = std::ranges::none_of(crossings, &Crossing::IsWithSurface);
  if (isOnOneCurve && !edges.empty()) {  // which it only parts
    const auto changed = std::find_if(edges.rbegin(), edges.rend(), [this](int edge) { return hasNewCurve_[edge]; });
    const Curve& curve = *net_.edges[changed == edges.rend() ? edges.front() : *changed].curve;
    return curve.Point(curve.Nearest(near));
  }
  const std::vector<int>& faces = around_.faces[index];
  if (faces.size() < 3) return std::nullopt;
  const auto surface = [&](int i) -> const Surface& { return *net_.faces[faces[i]].surface; };
  return TriplePoint(surface(0), surface(1), surface(2), near);
}

// Where it is told to lie, where faces take it along, or where it is: if that lies on all around it.
std::optional<Vec3> Placement::KnownPointOf(int index) const {
  const Vec3 old = net_.vertices[index].point;
  const auto wish = guide_.vertices.find(net_.vertices[index].tag);
  if (wish != guide_.vertices.end() && IsOnAll(index, wish->second)) return wish->second;
  // Faces that move alike take their corners along; the others may run along the motion.
  const bool isLoose =
      std::ranges::any_of(around_.edges[index], [&](int edge) { return IsLone(edge) && !net_.edges[edge].fixed; });
  for (const int face : around_.faces[index]) {
    if (!motions_[face] || (!IsChanged(face) && !isLoose)) continue;
    const Vec3 moved = motions_[face]->Point(old);
    if (IsOnAll(index, moved)) return moved;
  }
  return IsOnAll(index, old) ? std::optional(old) : std::nullopt;
}

// Of several places the one near this is meant.
Vec3 Placement::ExpectedPointOf(int index) const {
  const auto told = ToldPointOf(index);
  return told ? *told : CourseOf(around_.faces[index]).Follow(net_.vertices[index].point);
}

// On all faces round it, as nearly as they have one place in common. Their motions alone may not tell all of the way:
// what slants, as a bevel, may have gone up as well as aside.
Vec3 Placement::LedPointOf(int index) const {
  constexpr int kMostTurns = 100;
  Vec3 point = ExpectedPointOf(index);
  for (int i = 0; i < kMostTurns; ++i) {
    const Vec3 last = point;
    for (const int face : around_.faces[index]) {
      const Surface& surface = *net_.faces[face].surface;
      point = surface.Point(surface.Nearest(point));
    }
    if (SamePoint(point, last)) break;
  }
  return point;
}

std::optional<Vec3> Placement::ToldPointOf(int index) const {
  const int vertex = net_.vertices[index].tag;
  for (const auto* const points : {&guide_.vertices, &guide_.vertexHelps})
    if (const auto found = points->find(vertex); found != points->end()) return found->second;
  return std::nullopt;
}

std::vector<int> Placement::CurvesEndingIn(int index) const {
  std::vector<int> edges = around_.edges[index];
  std::erase_if(edges, [this](int edge) { return !net_.edges[edge].curve || yielding_.contains(edge); });
  return edges;
}

// The steepest first.
std::vector<Placement::Crossing> Placement::CrossingsOf(int index, const std::vector<int>& edges,
                                                        const Vec3& near) const {
  std::vector<Crossing> crossings;
  for (const int edge : edges) {
    const CurvePtr& curve = net_.edges[edge].curve;
    const double bonus =
        (hasNewCurve_[edge] ? 0 : Crossing::kForOldCurve) + (curve->Class() == BX_CLASS_line ? Crossing::kForLine : 0);
    const auto [left, right] = around_.sides[edge];
    const auto holdsEdge = [&, left = left, right = right](int face) {
      return face == left || face == right || (left >= 0 && AreHalves(left, face)) ||
             (right >= 0 && AreHalves(right, face));
    };
    for (const int face : around_.faces[index])
      if (!holdsEdge(face)) crossings.push_back({curve, net_.faces[face].surface, nullptr, bonus});
    for (const int other : edges)
      if (other > edge) crossings.push_back({curve, nullptr, net_.edges[other].curve, Crossing::kForTwoCurves});
  }
  for (Crossing& crossing : crossings) crossing.steepness = crossing.SteepnessAt(near);
  std::ranges::stable_sort(crossings, std::greater(), &Crossing::steepness);
  return crossings;
}

// The place that lies on most of what is around, and of such places the one where two meet most steeply.
std::optional<Vec3> Placement::SteepestOf(int index, const std::vector<Crossing>& crossings, const Vec3& near) const {
  enum Rank { OnTwo, OnFaces, OnAll };
  constexpr double kElsewhere = 1e-3;  // of the reach: places that far apart are not one place, found inexactly
  const bool haveSurfaces = std::ranges::any_of(crossings, &Crossing::IsWithSurface);
  std::optional<Vec3> steepest;
  double steepness = 0;
  Rank highest = OnTwo;
  for (const Crossing& crossing : crossings) {
    if (highest == OnAll && steepness >= crossing.steepness) break;
    if (!haveSurfaces && crossing.steepness < 0) continue;  // one curve runs into the other
    std::optional<Vec3> best;
    for (const Vec3& p : crossing.surface ? meetings_.PointsOf(crossing.curve, crossing.surface)
                                          : meetings_.PointsOf(crossing.curve, crossing.other))
      if (!best || IsMeant(index, p, *best, near)) best = p;
    if (!best) continue;
    // What looked steep from afar may only touch.
    const double there = crossing.SteepnessAt(*best);
    const Rank rank = IsOnAll(index, *best) ? OnAll : IsOnFaces(index, *best) ? OnFaces : OnTwo;
    const bool isElsewhere =
        steepest && rank == highest && rank == OnFaces && Distance(*best, *steepest) > kElsewhere * reach_;
    const bool isBetter = !steepest || (isElsewhere ? IsMeant(index, *best, *steepest, near)
                                                    : std::pair(rank, there) > std::pair(highest, steepness));
    if (isBetter) steepest = best, steepness = there, highest = rank;
  }
  return steepest;
}

// The nearer one. But where faces were smooth, a curve leaves them on both sides, hardly one nearer than the other:
// then what lay in the most curved face is meant.
bool Placement::IsMeant(int index, const Vec3& p, const Vec3& than, const Vec3& near) const {
  constexpr double kEqual = 1e-4, kHardly = 0.1;  // of the way there, which is an estimate
  const double way = Distance(p, near), nearer = Distance(than, near) - way;
  const double equal = kLinear + kEqual * way;
  const bool isUnclear = std::abs(nearer) < kHardly * way && !SamePoint(p, than);
  const int within = isUnclear ? WasInLeader(index, p) - WasInLeader(index, than) : 0;
  return within != 0 ? within > 0 : nearer > equal || (nearer > -equal && IsLikelier(index, p, than));
}

bool Placement::WasInLeader(int vertex, const Vec3& p) const {
  const int leader = LeaderOf(around_.faces[vertex]);
  if (leader < 0 || leader >= static_cast<int>(before_.faces.size())) return false;
  return Contains(before_, leader, OldPlaceOf(leader, p));
}

// Of two places that are equally near: that in the most curved face, or nearer to it; else where an edge ran.
bool Placement::IsLikelier(int index, const Vec3& p, const Vec3& than) const {
  if (SamePoint(p, than)) return false;
  const int leader = LeaderOf(around_.faces[index]);
  const double nearer = AwayFrom(leader, than) - AwayFrom(leader, p);
  return std::abs(nearer) > kLinear ? nearer > 0 : WasOnEdge(index, p) && !WasOnEdge(index, than);
}

// Whether one of the edges that end in the vertex, or did so, ran through a point.
bool Placement::WasOnEdge(int index, const Vec3& p) const {
  const bool isOld = index < static_cast<int>(before_.vertices.size());
  return std::ranges::any_of(isOld ? aroundBefore_.edges[index] : around_.edges[index], [&](int i) {
    if (IsNew(i)) return false;
    const Net::Edge& edge = before_.edges[i];
    return edge.curve && SamePoint(p, edge.curve->Point(edge.curve->Nearest(p, {edge.t0, edge.t1})));
  });
}

bool Placement::IsOnFaces(int index, const Vec3& p) const {
  return std::ranges::all_of(around_.faces[index],
                             [&](int face) { return net_.faces[face].surface->DistanceTo(p) <= kLinear; });
}

bool Placement::IsOnAll(int index, const Vec3& p) const {
  if (!IsOnFaces(index, p)) return false;
  // Edges say more than the surfaces on which they lie where those touch, or where only one holds the edge.
  for (const int edge : around_.edges[index]) {
    if (net_.edges[edge].fixed || !net_.edges[edge].curve || yielding_.contains(edge)) continue;
    const Curve& curve = *net_.edges[edge].curve;
    if (Distance(p, curve.Point(curve.Nearest(p))) > kLinear) return false;
  }
  return true;
}

}  // namespace toolkit
