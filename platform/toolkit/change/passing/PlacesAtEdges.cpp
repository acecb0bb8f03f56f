/*
 * Samples points along the edges that are lost, pairs each with one farther along its edge and
 * with the nearest on another edge, and asks the old body whether there is material half way
 * between, a little to either side. Such a place is kept if no changed face has gone by it and it
 * is clear of the boxes round changed fillets. The exact motions of changed faces then carry it
 * along, and it may be kept there too. Points are known by their index in one flat list, which
 * divided by the places per edge gives the edge.
 */
#include "toolkit/change/passing/PlacesAtEdges.h"

#include <algorithm>
#include <array>
#include <optional>
#include <set>
#include <utility>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Reach.h"
#include "toolkit/change/passing/Passers.h"

namespace toolkit {

using namespace kernel;

namespace {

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
    // One such edge is enough, while a changed curved face with sharp edges all round, such as a
    // drilled hole, is passed over.
    const bool isFillet = std::ranges::any_of(FinsRound(face), goesOn);
    if (!isFillet) continue;
    fillets.push_back(BoxOf(PatchOf(shape.before, static_cast<int>(i))));
    Box all;
    for (const int moved : shape.FacesMovedWith(static_cast<int>(i))) all.Add(BoxOf(PatchOf(shape.before, moved)));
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
    // Only pairs with just one changed face count, which also finds neighbours that came together
    // through the change.
    if (isChanged(a) != isChanged(b)) beside.insert(isChanged(a) ? b : a);
  }
  // Back from tags to indices in the net before, so a face that exists only afterwards is left
  // out.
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

// From a place on an edge out of the material, along no usual face there.
Vec3 WayAside(const Shape& shape, int edge, const Vec3& p) {
  const auto [left, right] = shape.Sides()[edge];
  const Curve& curve = *shape.before.edges[edge].curve;
  const auto outwards = [&](int face) { return face < 0 ? Vec3() : OutwardAt(shape.before.faces[face], p); };
  // The uneven weights keep opposite normals from cancelling: with left = -right, 0.19 of the
  // right one remains. The tangent stands square to both, so the sum does not vanish.
  return Unit(0.57 * outwards(left) + 0.76 * outwards(right) + 0.31 * curve.Tangent(curve.Nearest(p)));
}

// Of places along edges, as many on each: the nearest one on another edge.
class NearestOfOthers {
 public:
  // Sorts the places by how far they lie along one slanting direction. `ranks_` is the inverse of
  // `order_`, so a search can start at its own place and walk both ways. The list is held by
  // reference and must outlive this.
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
      // The direction is no longer than a unit vector, so the difference along it never exceeds
      // the real distance. Once it is above `least`, say 2.1 against 2, all that is farther on
      // this side is out too.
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

// Among many edges fewer places tell of each.
std::size_t PlacesPerEdge(std::size_t edges) {
  constexpr std::size_t kFewest = 2, kMost = 8, kEnough = 128;
  // Up to 16 edges get 8 places each, 20 get 6, and from 43 on they get 2. There must be at least
  // one edge, as the count divides.
  return std::clamp(kEnough / edges, kFewest, kMost);
}
std::vector<Vec3> PlacesAlong(const Net& net, const std::vector<int>& edges, std::size_t perEdge) {
  std::vector<Vec3> along;
  for (const int edge : edges)
    for (std::size_t k = 0; k < perEdge; ++k) {
      const Net::Edge& e = net.edges[edge];
      // The shift of 0.4 keeps clear of both ends and of the middle: two places fall at 0.2 and
      // 0.7 of the edge, eight at 0.05, 0.175 and so on to 0.925.
      along.push_back(e.curve->Point(IntervalOf(e).At((static_cast<double>(k) + 0.4) / static_cast<double>(perEdge))));
    }
  return along;
}

Box RoomOf(const std::vector<Vec3>& places, const std::vector<Transform>& ways) {
  Box room;
  for (const Vec3& p : places) {
    room.Add(p);
    for (const Transform& way : ways) room.Add(way.Point(p));
  }
  return room.Grown(0.1 * room.Diagonal());
}

// Serves one search, as the run hands its list over. Members are set up in the order of their
// declaration, which matters: `along_` needs `perEdge_`, and `passers_` needs `along_` and
// `ways_`.
class Finder {
 public:
  Finder(const Shape& shape, const Net& after, const std::vector<int>& lost)
      : shape_(shape),
        after_(after),
        lost_(lost),
        perEdge_(PlacesPerEdge(lost.size())),
        along_(PlacesAlong(shape.before, lost, perEdge_)),
        fillets_(FindFillets(shape)),
        ways_(WaysOf(shape)),
        passers_(shape, FindLed(shape, after), RoomOf(along_, ways_)) {}

  std::vector<KnownPlace> Run() {
    const NearestOfOthers nearest(along_, perEdge_);
    for (std::size_t i = 0; i < along_.size(); ++i) {
      // The partner lies half the places farther on, wrapping round within the same edge: with 8
      // per edge, place 10 gets 8 + 14 % 8 = 14, and 14 gets 10 again.
      AddBetween(i, i / perEdge_ * perEdge_ + (i + perEdge_ / 2) % perEdge_);
      const std::size_t other = nearest.To(i);
      if (!SamePoint(along_[i], along_[other])) AddBetween(i, other);
    }
    return std::move(places_);
  }

 private:
  // Half way, and a little aside since a face may lie there.
  void AddBetween(std::size_t from, std::size_t to) {
    // A pair counts once, whichever end asks first. The edge of that end is the one whose sides
    // are looked at below.
    if (!asked_.insert(std::minmax(from, to)).second) return;
    const Vec3 &p = along_[from], &q = along_[to];
    const int edge = lost_[from / perEdge_];
    const double aside = 0.01 * Distance(p, q);
    for (const double side : {-aside, aside}) Add(edge, (p + q) / 2 + side * WayAside(shape_, edge, p), aside);
  }
  // Where it was, and where it has moved if it is beside the edge there as it was here.
  void Add(int edge, const Vec3& p, double aside) {
    // Asking the body is put off until a place has passed the other tests, and is then done once
    // for all motions.
    std::optional<bool> known;
    const auto isMaterial = [&] { return known ? *known : known.emplace(IsSolid(p)); };
    if (!IsPassed(p, p, aside)) places_.push_back({p, isMaterial()});
    for (const Transform& way : ways_) {
      const Vec3 there = way.Point(p);
      // The old body must say the same of both places, so that the answer carried along agrees
      // with what stood there already.
      if (!IsPassed(p, there, aside) && StaysBeside(edge, way) && IsSolid(there) == isMaterial())
        places_.push_back({there, isMaterial()});
    }
  }
  bool IsSolid(const Vec3& p) const { return IsInMaterial(TheModel(), shape_.before.body, p); }
  bool IsPassed(const Vec3& from, const Vec3& to, double aside) const {
    return passers_.HaveGoneBy(from, to) ||
           std::ranges::any_of(fillets_, [&](const Box& box) { return box.Grown(aside).Contains(from); });
  }
  // Where an edge has left a bend, or the end of a plane, other faces stand beside it than before.
  bool StaysBeside(int edge, const Transform& way) const {
    const Net::Edge& own = shape_.before.edges[edge];
    const Vec3 there = way.Point(own.curve->Point(IntervalOf(own).Middle()));
    const auto [left, right] = shape_.Sides()[edge];
    return std::ranges::all_of(std::array{left, right}, [&](int face) {
      if (face < 0 || shape_.IsChanged(face)) return true;
      const Net::Face& beside = shape_.before.faces[face];
      // A curved face must slide along itself, as a cylinder does along its axis.
      if (!As<Plane>(beside.surface))
        return Coincident(*beside.surface->Transformed(way), *beside.surface) != Facing::No;
      const auto now = std::ranges::find(after_.faces, beside.tag, &Net::Face::tag);
      // The outline is asked only of a face that is there and whole afterwards, with the moved
      // middle in its plane. An edge at 4 that moves by 8 along a face ending at 10 comes to 12,
      // past the end, and fails.
      return now == after_.faces.end() || !now->whole || std::abs(beside.surface->Height(there)) > kLinear ||
             HoldingOf(PatchOf(after_, static_cast<int>(now - after_.faces.begin())), there);
    });
  }

  const Shape& shape_;
  const Net& after_;
  const std::vector<int>& lost_;
  const std::size_t perEdge_;
  const std::vector<Vec3> along_;
  const std::vector<Box> fillets_;
  const std::vector<Transform> ways_;
  const Passers passers_;
  std::set<std::pair<std::size_t, std::size_t>> asked_;
  std::vector<KnownPlace> places_;
};

}  // namespace

std::vector<KnownPlace> FindPlacesAtEdges(const Shape& shape, const Net& after, const std::vector<int>& lost) {
  return Finder(shape, after, lost).Run();
}

}  // namespace toolkit
