#include "toolkit/change/judging/Bystanders.h"

#include <algorithm>
#include <iterator>

#include "kernel/model/Call.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/passing/Passing.h"
#include "toolkit/change/passing/StandingBeside.h"
#include "toolkit/limits.h"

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

// An edge of a plane beyond which it has nothing more. The sides of a slot end at its round end.
struct End {
  Vec3 place, out;
  double ReachOf(const Vec3& p) const { return Dot(p - place, out); }
};
std::vector<End> EndsOf(const Shape& shape, int face) {
  const Patch patch = PatchOf(shape.before, face);
  std::vector<End> ends;
  std::vector<Vec3> places;
  for (const std::vector<Arc>& loop : patch.loops) {
    if (SweepOf(patch, loop).IsHole()) continue;
    for (const Arc& arc : loop) {
      const double t = arc.within.Middle();
      places.push_back(arc.curve->Point(t)), places.push_back(arc.Start());
      if (!LeavesRoundEnd(shape, face, shape.Sides()[arc.edge - 1].Other(face)))
        ends.push_back({arc.curve->Point(t), Cross(arc.Tangent(t), patch.NormalAt({}))});
    }
  }
  std::erase_if(ends, [&](const End& end) {
    return std::ranges::any_of(places, [&](const Vec3& p) { return end.ReachOf(p) > kLinear; });
  });
  return ends;
}

// Whether a place lies over a hole or a pocket in a face. What comes to stand there makes it deeper.
bool IsOverHole(int body, int face, const Vec3& place) {
  const Patch patch = PatchOf(TheModel(), face);
  const Vec3 foot = patch.surface->Point(patch.surface->Nearest(place));
  if (IsInMaterial(TheModel(), body, foot - kBeside * patch.NormalAt(foot))) return false;
  return std::ranges::any_of(patch.loops, [&](const std::vector<Arc>& loop) {
    const Patch within{patch.surface, !patch.forward, {loop}};
    return SweepOf(patch, loop).IsHole() && HoldingOf(within, foot).place == Holding::In;
  });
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

}  // namespace

Bystanders::Bystanders(const Task& task, const Shape& shape, const Net& after, const std::set<int>& yielded)
    : body_(shape.before.body) {
  if (TheModel().Get<Body>(body_).type != BX::BodyType::Solid) return;
  AddFeet(shape);
  AddRisen(shape, after);
  const std::vector<int> lost = FindLostEdges(task, shape, after);
  if (lost.empty()) return;
  AddArrived(task, shape, after, yielded);
  AddMoved(shape, task.blends, after);
  std::ranges::move(FindPlacesAtEdges(shape, after, lost), std::back_inserter(places_));
}

// What only touches something of which a plane sinks or rises holds by itself.
void Bystanders::AddFeet(const Shape& shape) {
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) {
    if (!shape.IsChanged(face)) continue;
    for (const Foot& foot : FindFeetBeside(shape, face)) places_.push_back({foot.place, foot.isMaterial});
  }
}

// Places on the way of each plane, where all that bounds it lets it come. What it went over inwards is gone. One that
// went outwards and is gone itself has come to lie in something else: all is filled up to there, unless another one has
// sunk over it. Where its neighbours went along that may be anything.
void Bystanders::AddArrived(const Task& task, const Shape& shape, const Net& after, const std::set<int>& yielded) {
  const std::set<int> gone = shape.GoneFrom(after);
  const auto isSunkOver = [&](const Vec3& place) {
    for (int face = 0; face < std::ssize(shape.before.faces); ++face)
      if (shape.IsChanged(face) && SideOf(shape.before.faces[face], place) < 0 &&
          SideOf(shape.wished.faces[face], place) > 0)
        return true;
    return false;
  };
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) {
    const Net::Face &was = shape.before.faces[face], &is = shape.wished.faces[face];
    if (yielded.contains(face) || !shape.IsChanged(face) || !was.whole || !As<Plane>(was.surface) ||
        !As<Plane>(is.surface))
      continue;
    const std::optional<Vec3> from = InteriorPoint(PatchOf(shape.before, face));
    if (!from || !AreSmooth(OutwardAt(was, {}), OutwardAt(is, {}))) continue;
    const std::optional<Motion>& own = shape.motions[face];
    const Vec3 to = own ? own->Point(*from) : is.surface->Point(is.surface->Nearest(*from));
    const double height = HeightOver(was, to);
    const bool hasRisen = height > kLinear;
    if (std::abs(height) <= kLinear || (hasRisen && (!gone.contains(face) || isSunkOver(*from)))) continue;

    const std::vector<int> round = shape.FacesBeside(face, nullptr);
    const auto isLeftTo = [&](const Vec3& place) {
      return std::ranges::all_of(round, [&](int beside) {
        const std::optional<Motion>& its = shape.motions[beside];
        const bool wentAlong = own && its && !task.blends.Has(beside) && SameMotion(*own, *its);
        return !wentAlong &&
               (SideOf(shape.before.faces[beside], *from) > 0) == (SideOf(shape.wished.faces[beside], place) > 0);
      });
    };
    if (!isLeftTo(to)) continue;
    const double aside = std::min(0.01 * std::abs(height), kBeside);
    const Vec3 end = to + (hasRisen ? -aside : aside) * OutwardAt(is, {});
    for (const double share : {0.2, 0.4, 0.6, 0.8, 1.0}) {
      const Vec3 place = share < 1 ? *from + share * (to - *from) : end;
      if (hasRisen && IsInMaterial(TheModel(), body_, place)) break;
      if (hasRisen && std::ranges::any_of(
                          round, [&](int level) { return IsOverHole(body_, shape.before.faces[level].tag, place); }))
        continue;
      if (share == 1 || isLeftTo(place)) places_.push_back({place, hasRisen});
    }
  }
}

// What has moved as a whole has kept its size. Though it may have come to lie in others, so that some of its faces are
// gone, a boss is material where it is now, and a pocket is none. Only fillets end where nothing is beneath them.
void Bystanders::AddMoved(const Shape& shape, const Blends& blends, const Net& after) {
  std::set<int> gone = shape.GoneFrom(after);
  while (!gone.empty()) {
    const int first = *gone.begin();
    std::set<int> faces = shape.FacesMovedWith(first), lost{first};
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
    risen.push_back({shape.before.faces[face], EndsOf(shape, face)});
  }
  if (risen.empty() || MeetingsIn(shape.before) == MeetingsIn(after)) return;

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
  return std::ranges::all_of(places_, [&](const KnownPlace& place) {
    return IsInMaterial(TheModel(), body_, place.point) == place.isMaterial;
  });
}

}  // namespace toolkit
