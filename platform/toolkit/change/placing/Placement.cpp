#include "toolkit/change/placing/Placement.h"

#include <array>
#include <numeric>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

using namespace kernel;

namespace {

// A circle around a ring that is wider now, and as thick; null for anything else.
CurvePtr OnWiderRing(const CurvePtr& curve, const Surface& before, const Surface& after) {
  const auto* circle = As<Circle>(curve);
  const auto *was = As<Torus>(before), *is = As<Torus>(after);
  if (!circle || !was || !is || std::abs(was->minor - is->minor) > kLinear) return nullptr;
  const Vec3 aside = circle->frame.origin - was->frame.origin;
  const bool goesRound = Length(Cross(aside, was->frame.z)) < kLinear && Parallel(circle->frame.z, was->frame.z) &&
                         SamePoint(was->frame.origin, is->frame.origin);
  return goesRound ? MakeCircle(circle->frame, circle->radius + is->major - was->major) : nullptr;
}

// Where a surface ends along a curve, from one of its corners to the next: it holds no more of the curve.
std::optional<Interval> BorderAlong(const Surface& surface, const Curve& curve) {
  const auto [u, v] = surface.Parameters();
  if (!std::isfinite(u.Length()) || !std::isfinite(v.Length())) return std::nullopt;
  std::vector<double> corners;
  for (const Uv& corner : {Uv{u.low, v.low}, Uv{u.high, v.low}, Uv{u.high, v.high}, Uv{u.low, v.high}}) {
    const Vec3 p = surface.Point(corner);
    const double t = curve.Nearest(p);
    if (SamePoint(p, curve.Point(t))) corners.push_back(t);
  }
  if (corners.size() != 2 || SamePoint(curve.Point(corners[0]), curve.Point(corners[1]))) return std::nullopt;
  const auto [low, high] = std::minmax(corners[0], corners[1]);
  const Range range = curve.Parameters();
  const bool isAcrossStart = range.periodic && high - low > range.Length() / 2;
  return isAcrossStart ? Interval{high, low + range.Length()} : Interval{low, high};
}

// Where a round wall went that got another radius, too. Its corners go with its axis: the nearest place on the new wall
// may lie across it. What runs smoothly into sides, which it meets along lines, is led by them, unless these only
// shift, as those of a slot: then each corner stays on its side of the axis. Fillets at its rims follow it. One that
// ends open, as an arc of a drawing, goes where that is told. When a bulge becomes a hollow, its axis goes to the other
// side.
std::optional<Motion> MotionOfWall(const Net& before, const Net& net, const Around& around, int face) {
  const auto *wall = As<Cylinder>(before.faces[face].surface), *resized = As<Cylinder>(net.faces[face].surface);
  if (!wall || !resized || !Parallel(wall->frame.z, resized->frame.z)) return std::nullopt;
  if (before.faces[face].forward != net.faces[face].forward) return std::nullopt;
  const Vec3 way = resized->frame.origin - wall->frame.origin;
  const Vec3 aside = way - Dot(way, wall->frame.z) * wall->frame.z;
  if (Length(aside) < kLinear) return std::nullopt;
  for (const Net::Fin& fin : FinsRound(before.faces[face])) {
    const int side = around.sides[fin.edge].Other(face);
    if (side < 0) return std::nullopt;
    const SurfacePtr &was = before.faces[side].surface, &is = net.faces[side].surface;
    const auto *from = As<Plane>(was), *to = As<Plane>(is);
    const bool hasShifted = was != is && from && to && Parallel(from->frame.z, to->frame.z);
    if (!hasShifted && As<Line>(before.edges[fin.edge].curve) && IsSmooth(before, around, fin.edge))
      return std::nullopt;
  }
  return Motion(Transform::Translation(aside), false);
}

// With those of round walls that got another size on the way, and with room for the faces that a net has got beyond
// those that moved; empty where it has neither.
Motions Completed(const Motions& motions, const Net& before, const Net& net, const Around& around) {
  Motions all;
  const auto open = [&]() -> Motions& {
    if (all.empty()) all = motions, all.resize(std::max(motions.size(), net.faces.size()));
    return all;
  };
  if (motions.size() < net.faces.size()) open();
  const int count = static_cast<int>(std::min(motions.size(), before.faces.size()));
  for (int i = 0; i < count; ++i) {
    const SurfacePtr& to = net.faces[i].surface;
    if (motions[i] || !to || before.faces[i].surface == to) continue;
    if (const auto motion = MotionOfWall(before, net, around, i)) open()[i] = motion;
  }
  return all;
}

}  // namespace

Placement::Placement(const Net& before, Net& net, const Motions& motions, const Guide& guide, Meetings* known)
    : before_(before),
      net_(net),
      around_(net),
      aroundBefore_(before),
      completed_(Completed(motions, before, net, aroundBefore_)),
      motions_(completed_.empty() ? motions : completed_),
      guide_(guide),
      meetings_(known ? *known : own_),
      edgesBefore_(net.edges),
      runsAlong_(net.edges.size()),
      hasMoved_(net.vertices.size()),
      hasNewCurve_(net.edges.size()) {
  for (std::size_t i = 0; i < net.edges.size(); ++i) runsAlong_[i] = net.edges[i].forward;
  for (const Net::Vertex& vertex : net.vertices) pointsBefore_.push_back(vertex.point);
  for (std::size_t i = 0; i < before.vertices.size(); ++i)
    for (const int face : aroundBefore_.faces[i])
      if (IsChanged(face) && !IsGone(net.faces[face]))
        reach_ = std::max(reach_, Distance(before.vertices[i].point, CourseOf(face).Follow(before.vertices[i].point)));
}

bool Placement::Try() {
  isTry_ = true;
  return Run();
}

void PlaceTip(Net& net, int face) {
  if (const auto* cone = As<Cone>(net.faces[face].surface))
    for (const Net::Loop& loop : net.faces[face].loops)
      if (loop.vertex >= 0) net.vertices[loop.vertex].point = cone->Apex();
}

bool Placement::Run() {
  const int edges = static_cast<int>(net_.edges.size()), vertices = static_cast<int>(net_.vertices.size());
  for (int k = 0; k < edges && !MustStop(); ++k) {
    const int i = isTry_ ? edges - 1 - k : k;  // what was added comes last, and fails first
    const auto [left, right] = around_.sides[i];
    if ((left < 0 && right < 0) || net_.edges[i].fixed) continue;
    // Also beside a face that another one took in, and where nothing else holds the edge.
    const bool isTouched = IsNew(i) || IsChanged(left) || IsChanged(right) || IsChanged(aroundBefore_.sides[i].left) ||
                           IsChanged(aroundBefore_.sides[i].right) || guide_.edges.contains(net_.edges[i].tag) ||
                           (IsLone(i) && motions_[std::max(left, right)]);
    if (isTouched) PlaceCurve(i);
  }
  if (MustStop()) return false;
  for (int i = 0; i < edges; ++i)
    if (!hasNewCurve_[i] && IsTooShort(i))
      if (const Branch branch = MeetingNear(i, PlacesOf(i)); branch.curve) TakeBranch(i, branch);
  for (int i = 0; i < vertices && !MustStop(); ++i)
    if (!around_.edges[i].empty() && IsTouched(i)) PlaceVertex(i);
  if (MustStop()) return false;
  for (int i = 0; i < static_cast<int>(net_.faces.size()); ++i)
    if (IsChanged(i)) PlaceTip(net_, i);
  for (const int edge : seams_) RunStraight(edge);
  while (!yielding_.empty()) {
    const auto [edge, corner] = *yielding_.begin();
    yielding_.erase(yielding_.begin());
    ComeTo(corner, edge);
  }
  for (int i = 0; i < edges; ++i) {
    const Net::Edge& edge = net_.edges[i];
    if (around_.sides[i].left < 0 && around_.sides[i].right < 0) continue;
    const auto moved = [&](int vertex) { return vertex >= 0 && hasMoved_[vertex]; };
    const bool hasOtherEnds = !IsNew(i) && (before_.edges[i].start != edge.start || before_.edges[i].end != edge.end);
    if (edge.curve && (hasNewCurve_[i] || hasOtherEnds || moved(edge.start) || moved(edge.end))) PlaceEnds(i);
  }
  return IsSound();
}

// Whether there is such a face, and it is new or has another surface.
bool Placement::IsChanged(int face) const {
  if (face < 0) return false;
  return face >= static_cast<int>(before_.faces.size()) || before_.faces[face].surface != net_.faces[face].surface;
}

// The one motion that took all faces beside an edge along with it; none if there is no such.
std::optional<Transform> Placement::MotionOfSides(int index) const {
  auto [left, right] = around_.sides[index];
  if (IsLone(index)) left = right = std::max(left, right);
  const std::optional<Motion>&a = motions_[left], &b = motions_[right];
  if ((a && !a->isExact) || (b && !b->isExact) || (!a && !b)) return std::nullopt;
  if (a && b && SameMotion(*a, *b)) return a;
  // One of them may have stayed, if the edge was its own.
  if (IsNew(index) || around_.sides[index] != aroundBefore_.sides[index]) return std::nullopt;
  if ((!a && IsChanged(left)) || (!b && IsChanged(right))) return std::nullopt;
  const Transform still;
  return CommonMotion(before_.faces[left].surface, a ? *a : still, before_.faces[right].surface, b ? *b : still);
}

// The most curved of them knows best which of several branches is meant.
int Placement::LeaderOf(std::span<const int> faces) const {
  int leader = -1;
  for (const int face : faces) {
    if (face < 0) continue;
    const int cls = net_.faces[face].surface->Class();
    const int best = leader < 0 ? 0 : net_.faces[leader].surface->Class();
    if (cls > best || (cls == best && IsChanged(face) && !IsChanged(leader))) leader = face;
  }
  return leader;
}

Vec3 Placement::Course::Follow(const Vec3& p) const {
  const Vec3 there = motion ? motion->Point(p) : p;
  return onto ? onto->Point(onto->Nearest(there)) : there;
}

Placement::Course Placement::CourseOf(int face) const {
  if (!IsChanged(face)) return {};
  const std::optional<Motion>& motion = motions_[face];
  return {motion, motion && motion->isExact ? nullptr : net_.faces[face].surface.get()};
}

// Shifts add up, of other motions that of the leader counts.
Placement::Course Placement::CourseOf(std::span<const int> faces) const {
  const Course led = CourseOf(LeaderOf(faces));
  std::vector<int> moved;
  for (const int face : faces) {
    if (!IsChanged(face) || !motions_[face]) continue;
    if (!IsShift(*motions_[face])) return led;
    moved.push_back(face);
  }
  return {MotionWith(motions_, before_, moved), led.onto};
}

// Of a point on the new surface, how far it lies from the middle of what the face was, seen on the old surface.
double Placement::AwayFrom(int face, const Vec3& p) const {
  if (face < 0 || face >= static_cast<int>(before_.faces.size())) return 0;
  const auto [known, isNew] = innerPlaces_.try_emplace(face);
  if (isNew) known->second = InteriorPoint(PatchOf(before_, face));
  if (!known->second) return 0;
  return Distance(*known->second, OldPlaceOf(face, p));
}

// A surface that moved took its parameters along. One that was replaced has others.
Vec3 Placement::OldPlaceOf(int face, const Vec3& p) const {
  if (!IsChanged(face)) return p;
  const SurfacePtr& was = before_.faces[face].surface;
  const std::optional<Motion>& motion = motions_[face];
  if (!motion || motion->isExact) return was->Point((motion ? net_.faces[face].surface : was)->Nearest(p));
  SurfacePtr& there = taken_[face];
  if (!there) there = was->Transformed(*motion);
  return was->Point(there->Nearest(p));
}

bool Placement::IsLone(int index) const {
  const auto [left, right] = around_.sides[index];
  return left < 0 || right < 0 || left == right;
}

bool Placement::IsTouched(int vertex) const {
  if (vertex >= static_cast<int>(before_.vertices.size()) || guide_.vertices.contains(net_.vertices[vertex].tag))
    return true;
  const std::vector<int>&now = around_.faces[vertex], &was = aroundBefore_.faces[vertex];
  const std::vector<int>& edges = around_.edges[vertex];
  return !std::is_permutation(now.begin(), now.end(), was.begin(), was.end()) ||
         std::any_of(now.begin(), now.end(), [&](int face) { return IsChanged(face); }) ||
         std::any_of(edges.begin(), edges.end(), [&](int edge) { return hasNewCurve_[edge]; });
}

bool Placement::LiesOnBoth(int index, const Curve& curve, const Interval& within) const {
  const auto [left, right] = around_.sides[index];
  const auto liesOn = [&](int face) { return face < 0 || LiesOn(curve, within, *net_.faces[face].surface); };
  // What has changed tells it soonest.
  const bool doesLie = IsChanged(right) ? liesOn(right) && liesOn(left) : liesOn(left) && liesOn(right);
  return doesLie && (!WasSmooth(index) || StillTouch(index, curve, within));
}

// Beside the curve in which two faces touch, their surfaces part so slowly that only the normals tell it from others.
bool Placement::StillTouch(int index, const Curve& curve, const Interval& within) const {
  for (const double share : {0.0, 0.5, 1.0}) {
    const Vec3 p = curve.Point(within.At(share));
    const double was = Length(FoldAt(before_, aroundBefore_.sides[index], p));
    if (Length(FoldAt(net_, around_.sides[index], p)) > was + 1e-11) return false;
  }
  return true;
}

void Placement::TakeBranch(int index, const Branch& branch) {
  if (!branch.all.empty()) branches_[index] = branch.all;
  if (branch.isUndecided) undecided_.insert(index);
  TakeCurve(index, branch.curve);
}

// The curve looks the way the old one did, so that what is measured along it keeps its sign.
void Placement::TakeCurve(int index, const CurvePtr& curve) {
  if (!curve) return lostEdges.push_back(index);  // out of reach
  hasNewCurve_[index] = true;
  const Net::Edge& old = edgesBefore_[index];
  const auto [runsAlong, isChance] = SenseOf(index, *curve);
  const bool isTurned = old.curve && runsAlong != old.forward;
  undirected_.erase(index);
  if (isChance) undirected_.insert(index);
  runsAlong_[index] = runsAlong != isTurned;
  net_.edges[index].curve = isTurned ? meetings_.ReversedOf(curve) : curve;
}

// The faces of an edge may have gone on until their other branch lies where the edge was. None when it need not follow.
Placement::Branch Placement::BranchBeyond(int index) const {
  const auto [left, right] = around_.sides[index];
  if (As<Plane>(net_.faces[left].surface) && As<Plane>(net_.faces[right].surface)) return {};
  const Net::Edge& edge = net_.edges[index];
  const auto liesOn = [](const Curve& curve, const Vec3& p) { return SamePoint(p, curve.Point(curve.Nearest(p))); };
  const std::vector<Vec3> places = PlacesOf(index);
  if (liesOn(*edge.curve, places[places.size() / 2])) return {};
  const Branch branch = MeetingNear(index, places);
  const bool isOther = branch.curve && !liesOn(*branch.curve, edge.curve->Point(IntervalOf(edge).Middle()));
  return isOther ? branch : Branch();
}

bool Placement::AreHalves(int face, int other) const {
  const SurfacePtr &a = net_.faces[face].surface, &b = net_.faces[other].surface;
  return !As<Plane>(a) && Coincident(*a, *b) != Facing::No;
}

void Placement::PlaceCurve(int index) {
  Net::Edge& edge = net_.edges[index];
  const auto [left, right] = around_.sides[index];
  const int leader = LeaderOf(around_.sides[index]);
  if (!IsNew(index)) {
    if (guide_.edges.contains(edge.tag) && TakeWish(index)) return;
    const bool isLone = IsLone(index);
    if (!isLone && LiesOnBoth(index, *edge.curve, IntervalOf(edge))) {
      if (const Branch other = BranchBeyond(index); other.curve) TakeBranch(index, other);
      return;
    }
    if (const std::optional<Transform> motion = MotionOfSides(index)) {
      edge.curve = edge.curve->Transformed(*motion);
      hasNewCurve_[index] = true;
      return;
    }
    if (const SurfacePtr plane = isLone || AreHalves(left, right) ? EndPlaneOf(index) : nullptr)
      if (const Branch branch = MeetingNear(index, PlacesOf(index), plane); branch.curve)
        return TakeBranch(index, branch);
    if (isLone) {
      const Surface& ring = *net_.faces[leader].surface;
      const bool isNewFace = leader >= std::ssize(before_.faces);
      if (const CurvePtr curve = isNewFace ? nullptr : OnWiderRing(edge.curve, *before_.faces[leader].surface, ring)) {
        edge.curve = curve;
        hasNewCurve_[index] = true;
        return;
      }
      const auto projected = ProjectCurve(edge.curve, IntervalOf(edge), net_.faces[leader].surface);
      if (!projected) return lostEdges.push_back(index);
      if (projected->curve == edge.curve) return;
      edge.curve = projected->curve;
      edge.t0 = projected->interval.low, edge.t1 = projected->interval.high;
      hasNewCurve_[index] = true;
      return;
    }
  }
  const bool isOfOneFace = left < 0 || right < 0;
  if (edge.start < 0 ? isOfOneFace || !edge.curve : isOfOneFace && !edge.curve)
    lostEdges.push_back(index);  // nothing tells where a new ring should be sought, or one that bounds a single face
  else if (IsNew(index) && edge.start >= 0 &&
           (isOfOneFace || (!IsLone(index) && (IsWithinPlane(index) || AreHalves(left, right)))))
    seams_.push_back(index);
  else if (const Branch branch = MeetingNear(index, PlacesOf(index)); branch.curve)
    TakeBranch(index, branch);
  else
    lostEdges.push_back(index);
}

void Placement::RunStraight(int index) {
  const Net::Edge& edge = net_.edges[index];
  const Vec3 start = net_.vertices[edge.start].point, end = net_.vertices[edge.end].point;
  if (SamePoint(start, end)) return lostEdges.push_back(index);
  const Vec3 along = Unit(end - start);
  const auto [left, right] = around_.sides[index];
  if (left < 0 || right < 0 || !AreHalves(left, right)) return TakeCurve(index, MakeLine(start, along));
  // On a round surface as straight as it goes.
  const Vec3 across = Cross(along, OutwardAt(net_.faces[left], start));
  const Branch branch = MeetingNear(index, {start, end}, MakePlane(Frame(start, Unit(across))));
  if (branch.curve)
    TakeBranch(index, branch);
  else
    lostEdges.push_back(index);
}

// A traced curve ends somewhere, and the faces at its ends may have gone beyond.
bool Placement::IsTooShort(int index) const {
  const Net::Edge& edge = net_.edges[index];
  if (IsNew(index) || IsLone(index) || edge.fixed || edge.start < 0 || !edge.curve) return false;
  const Range range = edge.curve->Parameters();
  if (range.periodic || !std::isfinite(range.Length())) return false;
  const auto [left, right] = around_.sides[index];
  for (const int vertex : {edge.start, edge.end})
    for (const int face : around_.faces[vertex])
      if (face != left && face != right && IsChanged(face) &&
          IntersectCurve(*edge.curve, range, *net_.faces[face].surface).empty())
        return true;
  return false;
}

// False when the edge is to find its own way.
bool Placement::TakeWish(int index) {
  const Guide::EdgeWish& wish = guide_.edges.at(net_.edges[index].tag);
  const auto [left, right] = around_.sides[index];
  CurvePtr curve = wish.curve ? wish.curve : net_.edges[index].curve;
  if (wish.boundary && IsLone(index)) {
    double least = kEndless;
    const Vec3 place = PlacesOf(index)[2];
    for (const MeetingPiece& piece :
         IntersectSurfaces(net_.faces[std::max(left, right)].surface, wish.boundary).pieces) {
      const double distance = piece.curve ? Distance(place, piece.curve->Point(piece.curve->Nearest(place))) : kEndless;
      if (distance < least) least = distance, curve = piece.curve;
    }
    // The surface may have to go on first.
    if (wish.isMust && !std::isfinite(least)) {
      lostEdges.push_back(index);
      return true;
    }
  }
  const Net::Edge& old = net_.edges[index];
  Interval within = curve->Parameters().Finite();
  if (const auto border = BorderAlong(*net_.faces[LeaderOf(around_.sides[index])].surface, *curve)) {
    within = *border;
  } else if (curve->Class() == BX_CLASS_line) {
    const double a = curve->Nearest(old.curve->Point(old.t0)), b = curve->Nearest(old.curve->Point(old.t1));
    within = {std::min(a, b), std::max(a, b)};
  }
  // A curve that it must take may also part faces that were smooth.
  const auto liesOn = [&](int face) { return face < 0 || LiesOn(*curve, within, *net_.faces[face].surface); };
  if (wish.isMust ? liesOn(left) && liesOn(right) : LiesOnBoth(index, *curve, within)) {
    if (curve != net_.edges[index].curve) TakeCurve(index, curve);
    return true;
  }
  if (wish.isMust) lostEdges.push_back(index);
  return wish.isMust;
}

// A motion may also slide a face along itself. Beside one that stays the edge stays on that.
Vec3 Placement::OntoStill(int index, const Vec3& p) const {
  const auto [left, right] = around_.sides[index];
  if (IsNew(index) || IsLone(index) || IsChanged(left) == IsChanged(right)) return p;
  const Surface& still = *net_.faces[IsChanged(left) ? right : left].surface;
  return still.Point(still.Nearest(p));
}

// Places along an edge as they followed the faces beside it.
std::vector<Vec3> Placement::PlacesOf(int index) const {
  const Net::Edge& old = edgesBefore_[index];
  std::vector<Vec3> places;
  if (const auto help = guide_.edgeHelps.find(old.tag); old.tag && help != guide_.edgeHelps.end())
    return std::vector<Vec3>(5, help->second);
  if (!old.curve) return {(pointsBefore_[old.start] + pointsBefore_[old.end]) / 2};
  const Course course = CourseOf(around_.sides[index]);
  // An end that is told where to lie takes its part of the edge along.
  const auto byGuide = [&](int end) {
    const auto told = end < 0 ? std::nullopt : ToldPointOf(end);  // a ring has none
    return told ? *told - course.Follow(pointsBefore_[end]) : Vec3{};
  };
  const Vec3 atStart = byGuide(old.start), atEnd = byGuide(old.end);
  for (const double share : {0.02, 0.26, 0.5, 0.74, 0.98}) {
    const Vec3 place = course.Follow(old.curve->Point(IntervalOf(old).At(share)));
    places.push_back(OntoStill(index, place + (1 - share) * atStart + share * atEnd));
  }
  return places;
}

// An open edge lies in a plane that stands upright on its face, and stays in it; null when there is none.
SurfacePtr Placement::EndPlaneOf(int index) const {
  const Net::Edge& edge = before_.edges[index];
  const int face = std::max(around_.sides[index].left, around_.sides[index].right);
  if (face >= static_cast<int>(before_.faces.size())) return nullptr;
  const double middle = IntervalOf(edge).Middle();
  const Vec3 p = edge.curve->Point(middle),
             across = Cross(edge.curve->Tangent(middle), OutwardAt(before_.faces[face], p));
  for (const double share : {0.0, 0.3, 0.7, 1.0}) {
    const Vec3 q = edge.curve->Point(IntervalOf(edge).At(share));
    if (std::abs(Dot(across, q - p)) > kLinear / 10 ||
        std::abs(Dot(across, OutwardAt(before_.faces[face], q))) > kSmooth)
      return nullptr;
  }
  return MakePlane(Frame(p, Unit(across)));
}

// Of the branches in which the two faces meet, or a lone one meets its end, the one nearest to some places.
Placement::Branch Placement::MeetingNear(int index, const std::vector<Vec3>& places, const SurfacePtr& end) const {
  const auto [left, right] = around_.sides[index];
  if (end) return MeetingOf(index, places, net_.faces[std::max(left, right)].surface, end, false);
  const SurfacePtr &a = net_.faces[left].surface, &b = net_.faces[right].surface;
  const Branch branch = MeetingOf(index, places, a, b, WasSmooth(index));
  const std::optional<Vec3> corner = StillCornerBeside(index, branch.curve);
  if (!corner) return branch;

  // Surfaces that hardly lean against each other meet far from where they should when they are a little off. The
  // changed one gives way by that little.
  const bool isLeftStill = IsChanged(right);
  const SurfacePtr &still = isLeftStill ? a : b, &changed = isLeftStill ? b : a;
  const Vec3 on = still->Point(still->Nearest(*corner)), off = on - changed->Point(changed->Nearest(on));
  const SurfacePtr nearby = changed->Transformed(Transform::Translation(off));
  const Branch through = MeetingOf(index, places, isLeftStill ? a : nearby, isLeftStill ? nearby : b, WasSmooth(index));
  return through.curve && !StillCornerBeside(index, through.curve) ? through : branch;
}

// An end of an edge that lies on all faces round it as before, though a curve passes it: by more than those faces do.
std::optional<Vec3> Placement::StillCornerBeside(int index, const CurvePtr& curve) const {
  if (IsNew(index)) return std::nullopt;
  const auto [left, right] = around_.sides[index];
  for (const int end : {net_.edges[index].start, net_.edges[index].end}) {
    if (end < 0) continue;
    const Vec3& corner = pointsBefore_[end];
    const double away = curve ? Distance(corner, curve->Point(curve->Nearest(corner))) : kEndless;
    if (away < kLinear / 100 || !IsOnFaces(end, corner)) continue;
    const double off =
        std::max(net_.faces[left].surface->DistanceTo(corner), net_.faces[right].surface->DistanceTo(corner));
    if (away > 2 * off) return corner;
  }
  return std::nullopt;
}

Placement::Branch Placement::MeetingOf(int index, const std::vector<Vec3>& places, const SurfacePtr& a,
                                       const SurfacePtr& b, bool wasSmooth) const {
  const Room room = RoomOf(index, places);
  if (wasSmooth)
    if (const auto joints = FindJoints(*a, *b, room.box); joints.size() == 1) return {joints[0].curve};

  const Meeting* meeting = &meetings_.Of(a, b, room.box);
  if (std::ranges::none_of(meeting->pieces, [&](const MeetingPiece& piece) { return room.Holds(piece); }))
    meeting = &meetings_.Of(a, b, kEverywhere);
  std::vector<Way> ways;
  for (const MeetingPiece& piece : meeting->pieces) {
    if (!piece.curve) continue;
    const Interval within = piece.curve->Class() == BX_CLASS_line ? piece.curve->Parameters() : piece.interval;
    // Where faces were smooth they go on touching if they can.
    Way& way = ways.emplace_back(&piece, wasSmooth && !piece.touches);
    for (const Vec3& p : places) way.distance += Distance(p, piece.curve->Point(piece.curve->Nearest(p, within)));
  }
  const Net::Edge& edge = net_.edges[index];
  if (wasSmooth && edge.start >= 0 && (As<Cone>(a) || As<Cone>(b)) && std::ranges::all_of(ways, &Way::parts))
    if (const CurvePtr line = TouchingLine(*a, *b, LedPointOf(edge.start), LedPointOf(edge.end))) return {line};
  if (ways.empty()) return {};
  if (ways.size() == 1) return {ways[0].piece->curve};

  Branch branch;
  for (const Way& way : ways) branch.all.push_back(way.piece->curve);
  std::ranges::stable_sort(ways, [](const Way& x, const Way& y) { return !y.IsAsNearAs(x); });
  branch.isUndecided = ways[1].IsAsNearAs(ways[0]);
  branch.curve = LikeliestOf(index, ways, places[places.size() / 2])->curve;
  return branch;
}

// Where an edge may be sought. That must not depend on how the body is turned.
Placement::Room Placement::RoomOf(int index, const std::vector<Vec3>& places) const {
  constexpr double kGrowth = 3;  // of the edge, as its faces lean
  constexpr double kLeast = 1;   // round an edge without length
  std::vector<Vec3> along = places;
  const Net::Edge& old = edgesBefore_[index];
  if (old.curve) {
    for (const double share : {0.0, 0.5, 1.0}) along.push_back(old.curve->Point(IntervalOf(old).At(share)));
  } else {
    for (const int end : {old.start, old.end}) along.push_back(pointsBefore_[end]);
  }
  const Vec3 middle = std::accumulate(along.begin(), along.end(), Vec3{}) / static_cast<double>(along.size());
  double reach = 0;
  for (const Vec3& p : along) reach = std::max(reach, Distance(p, middle));
  reach = kLeast + kGrowth * reach + reach_;
  return {middle, reach, Box::Around(middle, reach)};
}

// Of branches that are equally near, as all are to an edge where the faces were smooth, that which runs where the more
// curved face was, or comes next to it. Its parameters go with it. The nearest come first.
const MeetingPiece* Placement::LikeliestOf(int index, const std::vector<Way>& ways, const Vec3& place) const {
  const int leader = LeaderOfBranches(index);
  if (leader >= static_cast<int>(before_.faces.size())) return ways[0].piece;
  const auto lay = [&](const Vec3& p) { return Contains(before_, leader, OldPlaceOf(leader, p)); };
  const auto isEqual = [&](const Way& way) { return way.IsAsNearAs(ways[0]); };

  // Of those that cross in the place itself, that which goes on within the face.
  const auto goesOnWithin = [&](const Curve& curve) {
    const double at = curve.Nearest(place);
    Vec3 d[2];
    curve.Evaluate(at, 1, d);
    if (!SamePoint(place, d[0])) return false;
    const Range range = curve.Parameters();
    const double step = reach_ / 2 / Length(d[1]);
    return std::ranges::any_of(std::array{at - step, at + step},
                               [&](double t) { return (range.periodic || range.Contains(t)) && lay(curve.Point(t)); });
  };
  if (IsNew(index) && reach_ > kLinear && isEqual(ways[1]))
    for (const Way& way : ways)
      if (isEqual(way) && goesOnWithin(*way.piece->curve)) return way.piece;

  // Where the faces have parted, their branches cross beside the old place: what is next to it does not tell them, but
  // for an edge that is sought where it was told to be.
  const bool haveParted = ways[0].parts && !guide_.edgeHelps.contains(edgesBefore_[index].tag);
  const auto runsWithin = [&](const MeetingPiece& piece) {
    return std::ranges::any_of(std::array{0.15, 0.3, 0.45, 0.6, 0.75, 0.9},
                               [&](double share) { return lay(piece.curve->Point(piece.interval.At(share))); });
  };
  const auto nearestOn = [&](const Way& way) { return way.piece->curve->Point(way.piece->curve->Nearest(place)); };
  for (const Way& way : ways) {
    if (!isEqual(way) && !haveParted) break;
    const bool isTraced = haveParted && way.piece->curve->Class() == BX_CLASS_icurve;
    if (isTraced ? runsWithin(*way.piece) : lay(nearestOn(way))) return way.piece;
  }

  // None runs there: the one that comes nearest to the middle of the face.
  const Way* likeliest = &ways[0];
  if (!isEqual(ways[1])) return likeliest->piece;
  const auto away = [&](const Way& way) { return AwayFrom(leader, nearestOn(way)); };
  for (const Way& way : ways)
    if (isEqual(way) && away(way) < away(*likeliest) - kLinear) likeliest = &way;
  return likeliest->piece;
}

// A new edge parts what a face was that stays.
int Placement::LeaderOfBranches(int index) const {
  const int leader = LeaderOf(around_.sides[index]);
  if (!IsNew(index) || !IsChanged(leader) || IsLone(index)) return leader;
  const int other = around_.sides[index].Other(leader);
  const bool areAlike = net_.faces[other].surface->Class() == net_.faces[leader].surface->Class();
  return areAlike && !IsChanged(other) ? other : leader;
}

// Whether both faces were turned round on themselves together, as the sides of a block that is reflected upwards.
bool Placement::IsTurnedRound(int index) const {
  const auto [left, right] = around_.sides[index];
  if (hasNewCurve_[index] || IsNew(index) || left < 0 || right < 0) return false;
  const std::optional<Transform> motion = MotionOfSides(index);
  if (!motion) return false;
  const Curve& curve = *net_.edges[index].curve;
  const double middle = IntervalOf(net_.edges[index]).Middle();
  const Vec3 there = curve.Tangent(curve.Nearest(motion->Point(curve.Point(middle))));
  return Dot(motion->Direction(curve.Tangent(middle)), there) < 0;
}

// Where the middle of an edge went if a face beside it has taken both of its ends along.
std::optional<Vec3> Placement::MiddleCarried(int index) const {
  if (IsNew(index)) return std::nullopt;
  const Net::Edge &old = before_.edges[index], &edge = net_.edges[index];
  if (old.start < 0) return std::nullopt;
  const auto [left, right] = around_.sides[index];
  for (const int face : {left, right}) {
    if (face < 0 || !motions_[face] || !motions_[face]->isExact) continue;
    const auto isCarried = [&](int was, int is) {
      return SamePoint(motions_[face]->Point(before_.vertices[was].point), net_.vertices[is].point);
    };
    if (isCarried(old.start, edge.start) && isCarried(old.end, edge.end))
      return motions_[face]->Point(old.curve->Point(IntervalOf(old).Middle()));
  }
  return std::nullopt;
}

// Whether a place on the closed curve of an edge lies beyond its ends.
bool Placement::IsAcrossFrom(int index, double t) const {
  const Curve& curve = *net_.edges[index].curve;
  const Range range = curve.Parameters();
  if (!range.periodic || IsNew(index) || guide_.edgeHelps.contains(edgesBefore_[index].tag)) return false;
  const std::vector<Vec3> places = PlacesOf(index);
  const double middle = curve.Nearest(places[places.size() / 2]);
  const auto away = [&](double at) { return std::abs(std::remainder(at - middle, range.Length())); };
  const double reach = std::max(away(curve.Nearest(places.front())), away(curve.Nearest(places.back())));
  // One that shrinks does so about where an end of it was.
  return away(t) > (reach + range.Length() / 2) / 2;
}

// Whether an edge parts a fillet, from one face beneath it to the other. It stays about as long as it was, while the
// places that followed may lie anywhere on so thin a tube.
bool Placement::RunsAcrossFillet(int index) const {
  const auto* circle = As<Circle>(edgesBefore_[index].curve);
  if (!circle || !WasSmooth(index)) return false;
  const auto isRoundTube = [&](int face) {
    const SurfacePtr& surface = before_.faces[face].surface;
    const auto* torus = As<Torus>(surface);
    const auto* cylinder = As<Cylinder>(surface);
    const auto* sphere = As<Sphere>(surface);
    const double radius = torus ? torus->minor : cylinder ? cylinder->radius : sphere ? sphere->radius : 0;
    return std::abs(radius - circle->radius) < kLinear;
  };
  const auto [left, right] = aroundBefore_.sides[index];
  // Two cylinders may be parts of one hole.
  const bool isBent = !As<Cylinder>(before_.faces[left].surface) || !As<Cylinder>(before_.faces[right].surface);
  if (!isBent || !isRoundTube(left) || !isRoundTube(right)) return false;
  // A groove meets what lies beside it at an angle.
  const auto goesOn = [&](int vertex) {
    return std::ranges::any_of(aroundBefore_.edges[vertex], [&](int edge) {
      const auto [a, b] = aroundBefore_.sides[edge];
      const bool isOwn = a == left || a == right, isOwnBeyond = b == left || b == right;
      return isOwn != isOwnBeyond && IsSmooth(before_, aroundBefore_, edge);
    });
  };
  const Net::Edge& edge = before_.edges[index];
  return edge.start >= 0 && (goesOn(edge.start) || goesOn(edge.end));
}

// From one end of an edge to the other lead two ways round a closed curve. Whether it runs the other one than its place
// on the curve says now: ends that passed each other leave nearly all of it between them.
bool Placement::RunsTheOtherWay(int index) const {
  constexpr double kClear = 0.05;  // of the curve, from half of it on
  const Net::Edge &edge = net_.edges[index], &old = edgesBefore_[index];
  const Curve& curve = *edge.curve;
  const double whole = curve.Parameters().Length(), share = IntervalOf(edge).Length() / whole;
  if (RunsAcrossFillet(index)) {
    const double was = IntervalOf(old).Length() / old.curve->Parameters().Length();
    return std::abs(share - was) >= std::abs(1 - share - was);
  }
  // A new edge goes the short way unless what it replaces did not, and so does one that runs across its old way.
  const Range before = old.curve ? old.curve->Parameters() : Range();
  const bool wasLong = before.periodic && IntervalOf(old).Length() > before.Length() / 2 + kSmooth;
  const bool goesShortWay = (IsNew(index) && !wasLong) || undirected_.contains(index);
  const std::optional<Vec3> carried = MiddleCarried(index);
  if (!carried && (goesShortWay ? std::abs(share - 0.5) > kClear : share < 0.5)) return share >= 0.5;

  // Else the one where the edge was, or what it replaces.
  const std::vector<Vec3> places = carried ? std::vector{*carried} : PlacesOf(index);
  const Vec3 middle = places[places.size() / 2], here = curve.Point(IntervalOf(edge).Middle()),
             there = curve.Point(IntervalOf(edge).Middle() + whole / 2);
  const double nearer = Distance(middle, there) - Distance(middle, here);
  if (std::abs(nearer) > kLinear) return nearer < 0;
  const int leader = LeaderOf(around_.sides[index]);
  return AwayFrom(leader, here) >= AwayFrom(leader, there) + kLinear;
}

void Placement::PlaceEnds(int index) {
  Net::Edge& edge = net_.edges[index];
  const Curve& curve = *edge.curve;
  const Range range = curve.Parameters();
  const bool along = bool(runsAlong_[index]) != IsTurnedRound(index);
  edge.forward = along;
  const bool meetsItself = MeetsItself(curve);
  // What ran all the way round cannot do so on a curve that has two ends, or none.
  if (edge.start == edge.end && !range.periodic && !meetsItself) {
    openedRims.insert(index);
    return lostEdges.push_back(index);
  }
  if (edge.start < 0) {
    if (range.Length() != edge.t1 - edge.t0) edge.t0 = range.low, edge.t1 = range.high;
    return;
  }
  const Vec3 start = net_.vertices[edge.start].point, end = net_.vertices[edge.end].point;
  double from = curve.Nearest(along ? start : end), to = curve.Nearest(along ? end : start);
  // Where a curve closes without a period either end of it is right. A new edge goes the short way.
  if (meetsItself) {
    const auto isJoint = [&](double t) { return SamePoint(curve.Point(t), curve.Point(range.low)); };
    const auto nextTo = [&](double t) { return t < range.Middle() ? range.low : range.high; };
    const bool startsThere = isJoint(from), endsThere = isJoint(to);
    if (startsThere) from = IsNew(index) ? nextTo(to) : range.low;
    if (endsThere) to = IsNew(index) ? nextTo(from) : range.high;
  }
  if (edge.start == edge.end) {
    edge.t0 = from, edge.t1 = from + range.Length();
    return;
  }
  if (SamePoint(start, end)) {
    // One whose ends have met across from where it was runs all the way round.
    if (IsAcrossFrom(index, from))
      missedVertices.insert(missedVertices.end(), {edge.start, edge.end});
    else
      shrunkEdges.push_back(index);
    return;
  }
  edge.t0 = from, edge.t1 = range.periodic ? range.Wrap(to, from) : to;
  if (range.periodic ? !RunsTheOtherWay(index) : from < to) return;
  if (range.periodic) edge.t1 -= range.Length();
  std::swap(edge.t0, edge.t1);
  edge.forward = !along;
  if (IsNew(index) || (range.periodic && RunsAcrossFillet(index))) return;
  // On a branch that was as good as another one a missed end lies anywhere.
  const auto isMissed = [this](int vertex) { return std::ranges::count(missedVertices, vertex) > 0; };
  const bool isChance =
      undirected_.contains(index) || (undecided_.contains(index) && (isMissed(edge.start) || isMissed(edge.end)));
  if (!isChance) turnedEdges.push_back(index);
}

}  // namespace toolkit
