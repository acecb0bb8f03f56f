#include "toolkit/change/Bystanders.h"

#include <algorithm>
#include <array>

#include "kernel/model/Call.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/Passers.h"
#include "toolkit/change/StandingBeside.h"

namespace toolkit {

using namespace kernel;

namespace {

// Of changed faces that were not to go, those that are no part of a body any more.
std::vector<int> FindLostEdges(const Task& task, const Shape& shape, const Net& after) {
  TagNumbers left;
  for (const Net::Face& face : after.faces)
    for (const Net::Loop& loop : face.loops)
      for (const Net::Fin& fin : loop.fins) left.Add(after.edges[fin.edge].tag);
  const auto isChanged = [&](int face) { return face >= 0 && shape.IsChanged(face) && !task.removed.contains(face); };
  std::vector<int> lost;
  for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
    const Net::Edge& edge = shape.before.edges[i];
    const auto [a, b] = shape.Sides()[i];
    if (edge.curve && !edge.fixed && (isChanged(a) || isChanged(b)) && !left.contains(edge.tag))
      lost.push_back(static_cast<int>(i));
  }
  return lost;
}

// Where changed fillets were: beside them a place may lose its material though their surfaces do not pass it. What they
// round and has moved as a whole has left that place, and come to another one.
std::vector<Box> FindFillets(const Shape& shape) {
  const Around& around = shape.Neighbours();
  std::vector<Box> fillets;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const Net::Face& face = shape.before.faces[i];
    if (!shape.IsChanged(i) || As<Plane>(face.surface)) continue;
    const auto goesOn = [&](const Net::Fin& fin) {
      const int other = around.sides[fin.edge].Other(static_cast<int>(i));
      return IsSmooth(shape.before, around, fin.edge) &&
             Coincident(*face.surface, *shape.before.faces[other].surface) == Facing::No;  // else they are halves
    };
    const bool isFillet = std::ranges::any_of(FinsRound(face), goesOn);
    if (!isFillet) continue;
    fillets.push_back(BoxOf(PatchOf(shape.before, static_cast<int>(i))));
    Box all;
    for (const int moved : FindMovedWith(shape, static_cast<int>(i))) all.Add(BoxOf(PatchOf(shape.before, moved)));
    if (all.IsEmpty()) continue;
    const Transform& shift = *shape.motions[i];
    fillets.push_back(all);
    fillets.push_back(Box().Add(shift.Point(all.low)).Add(shift.Point(all.high)));
  }
  return fillets;
}

// Faces that have changed, and those beside them, which grow or shrink with them.
std::set<int> FindLed(const Shape& shape, const Net& after) {
  std::set<int> led;
  std::set<int> tags;
  const auto isChanged = [&](int tag) { return tags.contains(tag); };
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    if (!shape.IsChanged(i)) continue;
    const int face = static_cast<int>(i);
    led.insert(face), tags.insert(shape.before.faces[i].tag);
    for (const int other : shape.FacesBeside(face, nullptr)) led.insert(other);
  }
  std::set<int> beside;
  for (const auto& [left, right] : SidesOf(after)) {
    if (left < 0 || right < 0) continue;
    const int a = after.faces[left].tag, b = after.faces[right].tag;
    if (isChanged(a) != isChanged(b)) beside.insert(isChanged(a) ? b : a);
  }
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i)
    if (beside.contains(shape.before.faces[i].tag)) led.insert(static_cast<int>(i));
  return led;
}

// The motions that took faces along.
std::vector<Transform> WaysOf(const Shape& shape) {
  std::vector<Transform> ways;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const std::optional<Motion>& motion = shape.motions[i];
    if (!shape.IsChanged(i) || !motion || !motion->isExact) continue;
    if (std::ranges::none_of(ways, [&](const Transform& way) { return SameMotion(way, *motion); }))
      ways.push_back(*motion);
  }
  return ways;
}

// Places before each plane that went inwards, and along its way, where all that bounds it lets it come: what it went
// over is gone. Where its neighbours went along it may have come to lie in something else.
std::vector<Vec3> FindCleared(const Shape& shape, const Blends& blends, const std::set<int>& yielded) {
  std::vector<Vec3> cleared;
  for (std::size_t i = 0; i < shape.before.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    const Net::Face &was = shape.before.faces[i], &is = shape.wished.faces[i];
    if (yielded.contains(face) || !shape.IsChanged(i) || !was.whole || !As<Plane>(was.surface) ||
        !As<Plane>(is.surface))
      continue;
    const std::optional<Vec3> from = InteriorPoint(PatchOf(shape.before, face));
    if (!from || !AreSmooth(OutwardAt(was, {}), OutwardAt(is, {}))) continue;
    const Vec3 to = shape.motions[i] ? shape.motions[i]->Point(*from) : is.surface->Point(is.surface->Nearest(*from));
    const double height = HeightOver(was, to);
    if (height >= -kLinear) continue;
    const std::vector<int> round = shape.FacesBeside(face, nullptr);
    const auto isLeftTo = [&](const Vec3& place) {
      return std::ranges::all_of(round, [&](int beside) {
        const std::optional<Motion>&own = shape.motions[i], &its = shape.motions[beside];
        const bool wentAlong = own && its && !blends.Has(beside) && SameMotion(*own, *its);
        return !wentAlong &&
               (SideOf(shape.before.faces[beside], *from) > 0) == (SideOf(shape.wished.faces[beside], place) > 0);
      });
    };
    if (!isLeftTo(to)) continue;
    cleared.push_back(to + std::min(-0.01 * height, 100 * kLinear) * OutwardAt(is, {}));
    for (const double share : {0.2, 0.4, 0.6, 0.8})
      if (const Vec3 place = *from + share * (to - *from); isLeftTo(place)) cleared.push_back(place);
  }
  return cleared;
}

// Which faces have an edge in common, by their tags.
std::set<std::pair<int, int>> MeetingsIn(const Net& net) {
  std::set<std::pair<int, int>> meetings;
  for (const auto& [left, right] : SidesOf(net))
    if (left >= 0 && right >= 0) meetings.insert(std::minmax({net.faces[left].tag, net.faces[right].tag}));
  return meetings;
}

// Whether a plane has risen between walls that run along its way: it keeps its outline.
bool HasRisen(const Shape& shape, int face) {
  const Net::Face &was = shape.before.faces[face], &is = shape.wished.faces[face];
  if (!As<Plane>(was.surface) || !As<Plane>(is.surface) || !SamePoint(OutwardAt(was, {}), OutwardAt(is, {})))
    return false;
  const Vec3 up = OutwardAt(was, {});
  const double height = HeightOver(was, is.surface->Point({}));
  const Transform rise = Transform::Translation(height * up);
  return height > kLinear && std::ranges::all_of(shape.FacesBeside(face, nullptr), [&](int wall) {
           const SurfacePtr& surface = shape.before.faces[wall].surface;
           return !shape.IsChanged(wall) && Coincident(*surface->Transformed(rise), *surface) != Facing::No;
         });
}

// An edge of a plane beyond which it has nothing more.
struct End {
  Vec3 place, out;
  double ReachOf(const Vec3& p) const { return Dot(p - place, out); }
};
std::vector<End> EndsOf(const Patch& patch) {
  std::vector<End> ends;
  std::vector<Vec3> places;
  for (const std::vector<Arc>& loop : patch.loops) {
    if (SweepOf(patch, loop).IsHole()) continue;
    for (const Arc& arc : loop) {
      const double t = arc.within.Middle();
      ends.push_back({arc.curve->Point(t), Cross(arc.Tangent(t), patch.NormalAt({}))});
      places.push_back(ends.back().place), places.push_back(arc.Start());
    }
  }
  std::erase_if(ends, [&](const End& end) {
    return std::ranges::any_of(places, [&](const Vec3& p) { return end.ReachOf(p) > kLinear; });
  });
  return ends;
}

// Whether faces are those of a boss, which stands out of what is round it, or of a pocket; none where they are neither.
std::optional<bool> AreOfBoss(const Shape& shape, const std::set<int>& faces) {
  std::set<bool> kinds;
  for (int edge = 0; edge < std::ssize(shape.before.edges); ++edge) {
    const auto [left, right] = shape.Sides()[edge];
    const bool isInner = faces.contains(left) && faces.contains(right);
    if (left < 0 || right < 0 || (!isInner && !faces.contains(left) && !faces.contains(right))) continue;
    if (!IsSmooth(shape.before, shape.Neighbours(), edge))
      kinds.insert(IsConvex(shape.before, shape.Neighbours(), edge) == isInner);
  }
  return kinds.size() == 1 ? std::optional(*kinds.begin()) : std::nullopt;
}

// From a place on an edge out of the material, along no usual face there.
Vec3 WayAside(const Shape& shape, int edge, const Vec3& p) {
  const auto [left, right] = shape.Sides()[edge];
  const Curve& curve = *shape.before.edges[edge].curve;
  const auto outwards = [&](int face) { return face < 0 ? Vec3() : OutwardAt(shape.before.faces[face], p); };
  return Unit(0.57 * outwards(left) + 0.76 * outwards(right) + 0.31 * curve.Tangent(curve.Nearest(p)));
}

// Of places along edges, as many on each: the nearest one on another edge.
class NearestOfOthers {
 public:
  NearestOfOthers(const std::vector<Vec3>& along, std::size_t perEdge) : along_(along), perEdge_(perEdge) {
    for (std::size_t i = 0; i < along.size(); ++i) order_.push_back(i);
    std::ranges::stable_sort(order_, {}, [this](std::size_t i) { return WayOf(i); });
    ranks_.resize(along.size());
    for (std::size_t rank = 0; rank < order_.size(); ++rank) ranks_[order_[rank]] = rank;
  }
  // The place itself where there is no other edge.
  std::size_t To(std::size_t place) const {
    std::size_t nearest = place;
    double least = kEndless;
    const auto isDone = [&](std::size_t rank) {
      const std::size_t other = order_[rank];
      if (std::abs(WayOf(other) - WayOf(place)) > least) return true;
      const double distance = Distance(along_[place], along_[other]);
      if (other / perEdge_ != place / perEdge_ && (distance < least || (distance == least && other < nearest)))
        least = distance, nearest = other;
      return false;
    };
    for (std::size_t rank = ranks_[place]; rank-- > 0 && !isDone(rank);) continue;
    for (std::size_t rank = ranks_[place] + 1; rank < order_.size() && !isDone(rank); ++rank) continue;
    return nearest;
  }

 private:
  double WayOf(std::size_t place) const { return Dot(along_[place], Vec3{0.31, 0.57, 0.76}); }  // along no usual edge

  const std::vector<Vec3>& along_;
  const std::size_t perEdge_;
  std::vector<std::size_t> order_, ranks_;
};

}  // namespace

std::set<int> FindMovedWith(const Shape& shape, int face) {
  const std::optional<Motion>& shift = shape.motions[face];
  if (!shape.IsChanged(face) || !shift || !shift->isExact || !IsShift(*shift)) return {};
  const auto goesAlong = [&](int other) {
    const SurfacePtr &was = shape.before.faces[other].surface, &is = shape.wished.faces[other].surface;
    return Coincident(*was->Transformed(*shift), *is) != Facing::No;
  };
  std::set<int> moved{face};
  const auto belongs = [&](int, int other) {
    return moved.contains(other) || (goesAlong(other) && !shape.FillHole(moved, other) && moved.insert(other).second);
  };
  moved = ConnectedFaces(shape.before, shape.Sides(), {face}, belongs);
  return std::ranges::all_of(shape.FacesRound(moved), goesAlong) ? moved : std::set<int>();
}

Bystanders::Bystanders(const Task& task, const Shape& shape, const Net& after, const std::set<int>& yielded)
    : body_(shape.before.body) {
  if (TheModel().Get<Body>(body_).type != BX::BodyType::Solid) return;
  for (int face = 0; face < std::ssize(shape.before.faces); ++face)
    if (shape.IsChanged(face))
      for (const Foot& foot : FindFeetBeside(shape, face)) places_.push_back({foot.place, foot.isMaterial});
  AddRisen(shape, after);
  const std::vector<int> lost = FindLostEdges(task, shape, after);
  if (lost.empty()) return;
  for (const Vec3& p : FindCleared(shape, task.blends, yielded)) places_.push_back({p, false});
  AddMoved(shape, task.blends, after);
  // Among many edges fewer places tell of each.
  constexpr std::size_t kFewest = 2, kMost = 8, kEnough = 128;
  const std::size_t places = std::clamp(kEnough / lost.size(), kFewest, kMost);
  std::vector<Vec3> along;
  for (const int edge : lost)
    for (std::size_t k = 0; k < places; ++k) {
      const Net::Edge& e = shape.before.edges[edge];
      along.push_back(e.curve->Point(IntervalOf(e).At((static_cast<double>(k) + 0.4) / static_cast<double>(places))));
    }
  const std::vector<Box> fillets = FindFillets(shape);
  const std::vector<Transform> ways = WaysOf(shape);
  // Where an edge has left a bend, or the end of a plane, other faces stand beside it than before.
  const auto staysBeside = [&](int edge, const Transform& way) {
    const Net::Edge& own = shape.before.edges[edge];
    const Vec3 there = way.Point(own.curve->Point(IntervalOf(own).Middle()));
    const auto [left, right] = shape.Sides()[edge];
    return std::ranges::all_of(std::array{left, right}, [&](int face) {
      if (face < 0 || shape.IsChanged(face)) return true;
      const Net::Face& beside = shape.before.faces[face];
      if (!As<Plane>(beside.surface))
        return Coincident(*beside.surface->Transformed(way), *beside.surface) != Facing::No;
      const auto now = std::ranges::find(after.faces, beside.tag, &Net::Face::tag);
      return now == after.faces.end() || !now->whole || std::abs(beside.surface->Height(there)) > kLinear ||
             HoldingOf(PatchOf(after, static_cast<int>(now - after.faces.begin())), there);
    });
  };
  Box room;
  for (const Vec3& p : along) {
    room.Add(p);
    for (const Transform& way : ways) room.Add(way.Point(p));
  }
  const Passers passers(shape, FindLed(shape, after), room.Grown(0.1 * room.Diagonal()));
  const auto isPassed = [&](const Vec3& from, const Vec3& to, double aside) {
    return passers.HaveGoneBy(from, to) ||
           std::ranges::any_of(fillets, [&](const Box& box) { return box.Grown(aside).Contains(from); });
  };
  const auto addPlace = [&](int edge, const Vec3& p, double aside) {
    std::optional<bool> known;
    const auto isMaterial = [&] { return known ? *known : known.emplace(IsInMaterial(TheModel(), body_, p)); };
    if (!isPassed(p, p, aside)) places_.push_back({p, isMaterial()});
    for (const Transform& way : ways) {
      const Vec3 there = way.Point(p);
      if (!isPassed(p, there, aside) && staysBeside(edge, way) &&
          IsInMaterial(TheModel(), body_, there) == isMaterial())
        places_.push_back({there, isMaterial()});
    }
  };
  // Half way across the edge or to the nearest other one, and a little aside since a face may lie there.
  std::set<std::pair<std::size_t, std::size_t>> asked;
  const auto add = [&](std::size_t from, std::size_t to) {
    if (!asked.insert(std::minmax(from, to)).second) return;
    const Vec3 &p = along[from], &q = along[to];
    const int edge = lost[from / places];
    const double aside = 0.01 * Distance(p, q);
    for (const double side : {-aside, aside}) addPlace(edge, (p + q) / 2 + side * WayAside(shape, edge, p), aside);
  };
  const NearestOfOthers nearest(along, places);
  for (std::size_t i = 0; i < along.size(); ++i) {
    add(i, i / places * places + (i + places / 2) % places);
    const std::size_t other = nearest.To(i);
    if (!SamePoint(along[i], along[other])) add(i, other);
  }
}

// What has moved as a whole has kept its size. Though it may have come to lie in others, so that some of its faces are
// gone, a boss is material where it is now, and a pocket is none. Only fillets end where nothing is beneath them.
void Bystanders::AddMoved(const Shape& shape, const Blends& blends, const Net& after) {
  std::set<int> gone = shape.GoneFrom(after);
  while (!gone.empty()) {
    const int first = *gone.begin();
    std::set<int> faces = FindMovedWith(shape, first), lost{first};
    std::ranges::set_intersection(faces, gone, std::inserter(lost, lost.end()));
    for (const int face : lost) gone.erase(face);
    const std::optional<bool> isBoss = faces.size() > 1 ? AreOfBoss(shape, faces) : std::nullopt;
    if (!isBoss) continue;
    const Transform& shift = *shape.motions[first];
    const auto add = [&](const Vec3& p, const Vec3& outwards) {
      places_.push_back({shift.Point(p) + (*isBoss ? -100 : 100) * kLinear * Unit(outwards), *isBoss});
    };
    for (const int face : lost) {
      const Net::Face& own = shape.before.faces[face];
      const std::optional<Vec3> middle = InteriorPoint(PatchOf(shape.before, face));
      if (!middle || blends.Has(face)) continue;
      add(*middle, OutwardAt(own, *middle));
      for (const Net::Loop& loop : own.loops)
        for (const Net::Fin& fin : loop.fins) {
          const Net::Edge& edge = shape.before.edges[fin.edge];
          const Vec3 side = edge.curve->Point(IntervalOf(edge).Middle());
          for (const double share : {0.4, 0.8}) {
            const Vec3 p = own.surface->Point(own.surface->Nearest(*middle + share * (side - *middle)));
            add(p, OutwardAt(own, p));
          }
          const int other = shape.Sides()[fin.edge].Other(face);
          if (faces.contains(other) && !blends.Has(other))
            add(side, OutwardAt(own, side) + OutwardAt(shape.before.faces[other], side));
        }
    }
  }
}

// Where planes have only risen nothing comes past their ends if there was nothing behind it, as at the end of a rib
// which stands out past the corner of a block. That shows inside new edges, and only where faces have met or parted.
void Bystanders::AddRisen(const Shape& shape, const Net& after) {
  struct Risen {
    const Net::Face& face;
    std::vector<End> ends;
  };
  std::vector<Risen> risen;
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) {
    if (!shape.IsChanged(face)) continue;
    if (!HasRisen(shape, face)) return;
    risen.push_back({shape.before.faces[face], EndsOf(PatchOf(shape.before, face))});
  }
  if (risen.empty() || MeetingsIn(shape.before) == MeetingsIn(after)) return;

  constexpr double kBeside = 100 * kLinear;
  const auto isSolid = [&](const Vec3& p) { return IsInMaterial(TheModel(), body_, p); };
  const auto isBeside = [&](const Vec3& p) {
    return std::ranges::all_of(risen, [&](const Risen& one) {
      const double height = HeightOver(one.face, p);
      return height < -kLinear ||
             (std::ranges::any_of(one.ends, [&](const End& end) { return end.ReachOf(p) > kLinear; }) &&
              !isSolid(p - (height + kBeside) * OutwardAt(one.face, p)));
    });
  };
  const std::vector<Around::Sides> sides = SidesOf(after);
  for (int edge = 0; edge < std::ssize(after.edges); ++edge) {
    const auto [left, right] = sides[edge];
    if (left < 0 || right < 0) continue;
    const Net::Edge& own = after.edges[edge];
    const Vec3 p = own.curve->Point(IntervalOf(own).Middle()),
               inside = p - kBeside * (OutwardAt(after.faces[left], p) + OutwardAt(after.faces[right], p));
    if (isBeside(inside) && !isSolid(inside)) places_.push_back({inside, false});
  }
}

bool Bystanders::AreSafe() const {
  return std::ranges::all_of(
      places_, [&](const Place& place) { return IsInMaterial(TheModel(), body_, place.point) == place.isMaterial; });
}

}  // namespace toolkit
