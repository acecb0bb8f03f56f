// Which faces one that moves has passed.
#include "kernel/topology/Net.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Rebuild.h"

namespace toolkit {

using namespace kernel;

namespace {

// Points of a face's boundary; rings have three.
template <class Visit>
void ForEachPoint(const Net& net, int face, const Visit& visit) {
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = net.edges[fin.edge];
      if (edge.start >= 0) {
        visit(fin.edge, edge.start, 0.0);
        visit(fin.edge, edge.end, 0.0);
      } else {
        for (const double share : {0.1, 0.45, 0.8}) visit(fin.edge, -1, share);
      }
    }
}
Vec3 PointAt(const Net& net, int edge, int vertex, double share) {
  if (vertex >= 0) return net.vertices[vertex].point;
  return net.edges[edge].curve->Point(Interval{net.edges[edge].t0, net.edges[edge].t1}.At(share));
}

}  // namespace

std::set<int> Rebuild::Passings::All() const {
  std::set<int> all;
  for (const auto& [face, passing] : by) all.insert(passing.all.begin(), passing.all.end());
  return all;
}

std::set<int> Rebuild::Passings::Overrun() const {
  std::set<int> overrun = All();
  std::erase_if(overrun, [this](int face) { return by.contains(face); });
  return overrun;
}

// All of the face's boundary has come to the other side of the one that moved, or to lie on it. What lay on it before
// went along; else it holds the face where it is.
bool Rebuild::IsPassed(int face, int by, const Net& placed) {
  const Surface &was = *before_.faces[by].surface, &is = *net_.faces[by].surface;
  const double side = before_.faces[by].forward == net_.faces[by].forward ? 1 : -1;  // the new surface may look back
  bool isPassed = true, isTold = false;
  ForEachPoint(before_, face, [&](int edge, int vertex, double share) {
    if (!isPassed) return;
    const bool isKnown =
        vertex >= 0 ? vertex < static_cast<int>(placed.vertices.size()) : edge < static_cast<int>(placed.edges.size());
    const Vec3 old = PointAt(before_, edge, vertex, share);
    const double before = was.Height(old),
                 after = side * is.Height(isKnown ? PointAt(placed, edge, vertex, share) : old);
    if (std::abs(before) < kLinear) {
      isPassed = std::abs(after) < kLinear;
      return;
    }
    isTold = true;
    isPassed = std::abs(after) < kLinear || (before > 0) != (after > 0);
  });
  if (isPassed && !before_.faces[face].whole) {
    Read(before_.faces[face].tag);  // what was read does not tell all
    return IsPassed(face, by, placed);
  }
  if (!isPassed || !isTold) return false;
  // A round surface may still cut through the middle.
  const std::optional<Vec3> middle = As<Plane>(is) ? std::nullopt : InteriorPoint(PatchOf(before_, face));
  return !middle || (was.Height(*middle) > 0) != (side * is.Height(*middle) > 0);
}

// Whether a face has passed a fillet that runs round beside it and does not follow. Its edges find places all the same:
// the other side of its surface would bound it, and stand out as a bead.
bool Rebuild::PassesRound(const Net& placed) {
  const int faces = static_cast<int>(placed.faces.size());
  for (int by = 0; by < faces; ++by) {
    if (before_.faces[by].surface == net_.faces[by].surface) continue;
    for (const int face : FacesBeside(by, nullptr)) {
      const Net::Face& f = before_.faces[face];
      const bool isStill = f.surface == net_.faces[face].surface && f.surface->Class() == BX_CLASS_torus;
      if (isStill && IsPassed(face, by, placed)) return true;
    }
  }
  return false;
}

// Whether a blend that follows has grown along itself, past a plane at which it ended and still does. What it has run
// into there would have needed a slit to let it by.
bool Rebuild::OutgrowsItsEnd(const Net& closed) const {
  const std::vector<Around::Sides>& sides = LookAround().sides;
  for (std::size_t i = 0; i < before_.faces.size(); ++i) {
    const int blend = static_cast<int>(i);
    if (!blends_.Has(blend) || IsGone(closed.faces[blend])) continue;
    for (const Net::Loop& loop : before_.faces[blend].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int end = sides[fin.edge].Other(blend);
        if (end < 0 || blends_.Has(end) || IsGone(closed.faces[end])) continue;
        const Surface& surface = *closed.faces[end].surface;
        if (surface.Class() != BX_CLASS_plane || before_.faces[end].surface != closed.faces[end].surface) continue;
        const auto reachOf = [&](const Net& net) {
          Interval reach{0, 0};
          for (const Net::Loop& loop : net.faces[blend].loops)
            for (const Net::Fin& fin : loop.fins)
              for (const double share : {0.0, 0.25, 0.5, 0.75, 1.0}) {
                const double height = surface.Height(PointAt(net, fin.edge, -1, share));
                reach = {std::min(reach.low, height), std::max(reach.high, height)};
              }
          return reach;
        };
        const Interval was = reachOf(before_), is = reachOf(closed);
        if ((was.low > -kLinear && is.low < -kLinear) || (was.high < kLinear && is.high > kLinear)) return true;
      }
  }
  return false;
}

// Of faces that one which moved has passed, those that look the other way: what was between them is gone.
std::set<int> Rebuild::OpposedTo(int by, const std::set<int>& faces) const {
  std::set<int> opposed;
  for (const int face : faces) {
    bool isOpposed = true;
    ForEachPoint(before_, face, [&](int edge, int vertex, double share) {
      const Vec3 p = PointAt(before_, edge, vertex, share);
      isOpposed = isOpposed && Dot(OutwardAt(before_.faces[face], p), OutwardAt(net_.faces[by], p)) < -0.5;
    });
    if (isOpposed) opposed.insert(face);
  }
  return opposed;
}

// Whether two faces have the same neighbours, as the walls of a slot have: where they meet nothing is left of either.
bool Rebuild::AreBetweenSame(int face, int other) const {
  const auto allStandIn = [&](const std::vector<int>& faces, const std::vector<int>& others) {
    return std::all_of(faces.begin(), faces.end(), [&](int a) {
      return std::any_of(others.begin(), others.end(), [&](int b) { return IsOneSurface(a, b); });
    });
  };
  const std::vector<int> own = FacesBeside(face, nullptr), others = FacesBeside(other, nullptr);
  return allStandIn(own, others) && allStandIn(others, own);
}

// With all its neighbours; answers its place. -1: it was taken out of the net.
int Rebuild::Read(int tag) {
  const auto known = places_.find(tag);
  if (known != places_.end() && net_.faces[known->second].tag == tag) return known->second;
  ExtendShape(before_, std::span(&tag, 1));
  ExtendShape(net_, std::span(&tag, 1));
  motions_.resize(net_.faces.size());
  for (std::size_t i = 0; i < net_.faces.size(); ++i)
    if (net_.faces[i].tag == tag) return places_[tag] = static_cast<int>(i);
  return -1;
}

// Many faces ask, and most find the body as the last one did.
Rebuild::Surroundings& Rebuild::LookAround() const {
  if (!surroundings_ || surroundings_->readCount != before_.read.size()) {
    surroundings_ = {before_.read.size(), Around(before_).sides, {}, ReadTags(before_)};
    surroundings_->bounds.resize(before_.edges.size());
  }
  return *surroundings_;
}

// Across the edges of a face, those in a box.
std::vector<int> Rebuild::FacesBeside(int face, const Box* within) const {
  Surroundings& around = LookAround();
  std::vector<int> faces;
  for (const Net::Loop& loop : before_.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = before_.edges[fin.edge];
      const int other = around.sides[fin.edge].Other(face);
      if (other < 0 || other == face) continue;
      std::optional<Box>& bounds = around.bounds[fin.edge];
      if (within && !bounds) bounds = edge.curve->Bounds({edge.t0, edge.t1});
      if (!within || within->Meets(*bounds)) faces.push_back(other);
    }
  return faces;
}

// The others that they have for neighbours.
std::set<int> Rebuild::FacesRound(const std::set<int>& faces) const {
  std::set<int> round;
  for (const int face : faces)
    for (const int other : FacesBeside(face, nullptr))
      if (!faces.contains(other)) round.insert(other);
  return round;
}

// Each of those that hang together.
std::vector<std::set<int>> Rebuild::PartsOf(const std::set<int>& faces) const {
  std::vector<std::set<int>> parts;
  for (std::set<int> left = faces; !left.empty();) {
    parts.push_back(ConnectedFaces(before_, LookAround().sides, {*left.begin()},
                                   [&](int, int face) { return left.contains(face); }));
    for (const int face : parts.back()) left.erase(face);
  }
  return parts;
}

// From each changed face over its neighbours, those behind a blend among them, and over what stands in them where it
// went.
Rebuild::Passings Rebuild::FindPassed(const Net& placed) {
  Passings passings;
  const int faces = static_cast<int>(placed.faces.size());
  for (int by = 0; by < faces; ++by) {
    if (before_.faces[by].surface == net_.faces[by].surface) continue;
    Box swept;
    const auto sweep = [&](int face) {
      ForEachPoint(before_, face, [&](int edge, int vertex, double share) {
        swept.Add(PointAt(before_, edge, vertex, share)).Add(PointAt(placed, edge, vertex, share));
      });
    };
    sweep(by);
    std::set<int> seen{by};
    std::vector<int> next = FacesBeside(by, nullptr);
    const std::set<int> neighbours(next.begin(), next.end());
    const auto hasLeftThrough = [&](int face) {
      return before_.faces[face].surface == net_.faces[face].surface && IsPassed(by, face, placed);
    };
    if (std::any_of(neighbours.begin(), neighbours.end(), hasLeftThrough)) passings.left.insert(by);
    for (const int face : neighbours) {
      if (!blends_.Has(face)) continue;
      sweep(face);
      for (const int other : FacesBeside(face, nullptr)) next.push_back(other);
    }
    swept = swept.Grown(kLinear);
    const std::set<int> bounds(next.begin(), next.end());
    if (options_.repairsDistantClashes)
      for (const int tag : FacesNear(before_.body, swept)) next.push_back(Read(tag));
    while (!next.empty()) {
      const int face = next.back();
      next.pop_back();
      if (face < 0 || !seen.insert(face).second) continue;
      const bool isJoined = Coincident(*net_.faces[face].surface, *net_.faces[by].surface) == Facing::Same;
      const bool isUsedUp = blends_.Has(by) && neighbours.contains(face);  // what a blend rests on must stay
      const bool isPassed = !isJoined && !isUsedUp && IsPassed(face, by, placed);
      if (isPassed) {
        Read(before_.faces[face].tag);
        Passing& passing = passings.by[by];
        passing.all.insert(face);
        if (neighbours.contains(face)) passing.next.insert(face);
        if (IsPassed(by, face, placed)) passing.mutual.insert(face);
      } else if (!bounds.contains(face)) {
        continue;
      } else if (!before_.faces[face].whole) {
        // What stands in it was not read.
        const Model& model = TheModel();
        const TagSet read = LookAround().read;
        for (const int edge : EdgesNear(before_.faces[face].tag, swept)) {
          if (read->contains(edge)) continue;
          for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
            const int tag = FaceOf(model, model.Get<Fin>(fin));
            if (tag == before_.faces[face].tag) continue;
            Read(tag);
          }
        }
      }
      for (const int other : FacesBeside(face, isPassed ? nullptr : &swept)) next.push_back(other);
    }
  }
  return passings;
}

}  // namespace toolkit
