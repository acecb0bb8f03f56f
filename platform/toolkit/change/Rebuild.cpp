#include "toolkit/change/Rebuild.h"

#include "kernel/topology/Walk.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Placement.h"
#include "toolkit/frame.h"

namespace toolkit {

using namespace kernel;

namespace {

int CodeOf(NetFault fault) {
  switch (fault) {
    case NetFault::None:
      return KYM::Error::Ok;
    case NetFault::Crossing:
    case NetFault::Piercing:
    case NetFault::InsideOut:
      return KYM::Error::Clash;
    default:
      return KYM::Error::BadResult;
  }
}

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

// A surface that comes to lie where it was stays, so that nothing counts as changed.
void Rebuild::SetSurface(int face, const SurfacePtr& surface, bool forward) {
  Net::Face& target = net_.faces[face];
  const Facing facing = Coincident(*surface, *target.surface);
  const bool isSame = facing != Facing::No && (facing == Facing::Same) == (forward == target.forward);
  if (!isSame) target.surface = surface, target.forward = forward;
}

// Most drags end with the first try. The others cost a search.
int Rebuild::Run(std::vector<Event>& events) {
  blends_.Roll();
  Net placed = net_;
  Placement placement(before_, placed, motions_);
  const bool isPlaced = placement.Run();
  if (!isPlaced) code_ = placement.lostEdges.empty() ? KYM::Error::Clash : KYM::Error::CannotRebuild;
  if (!(removed_.empty() && isPlaced && Commit(placed))) {
    if (removed_.empty()) FindPassed(placed);
    if (!Reverse(placed) && !TakeOutAndClose(placed, placement)) return code_;
  }
  events.insert(events.end(), events_.begin(), events_.end());
  return KYM::Error::Ok;
}

bool Rebuild::Commit(const Net& net) {
  Net packed = Packed(net);
  const NetResult result = CommitNet(packed);
  if (result) {
    events_ = result.events;
    return true;
  }
  if (code_ == KYM::Error::Ok) code_ = CodeOf(result.fault);
  return false;
}

bool Rebuild::Try(Net net) {
  Placement placement(before_, net, motions_);
  return placement.Run() && Commit(net);
}

// All of the face's boundary has come to the other side of the one that moved, or to lie on it; what lay on it before
// tells nothing.
bool Rebuild::IsPassed(int face, int by, const Net& placed) const {
  const Surface &was = *before_.faces[by].surface, &is = *net_.faces[by].surface;
  bool isPassed = true, isTold = false;
  ForEachPoint(before_, face, [&](int edge, int vertex, double share) {
    if (!isPassed) return;
    const bool isKnown =
        vertex >= 0 ? vertex < static_cast<int>(placed.vertices.size()) : edge < static_cast<int>(placed.edges.size());
    const Vec3 old = PointAt(before_, edge, vertex, share);
    const double before = was.Height(old), after = is.Height(isKnown ? PointAt(placed, edge, vertex, share) : old);
    if (std::abs(before) < kLinear) return;
    isTold = true;
    isPassed = std::abs(after) < kLinear || (before > 0) != (after > 0);
  });
  return isPassed && isTold;
}

void Rebuild::Extend(int face) {
  if (before_.faces[face].whole || before_.faces[face].tag == 0) return;
  const int tag = before_.faces[face].tag;
  ExtendNet(before_, std::span(&tag, 1));
  ExtendNet(net_, std::span(&tag, 1));
  motions_.resize(net_.faces.size());
}

// Across the edges of a face, those in a box.
std::vector<int> Rebuild::FacesBeside(int face, const Box* within) const {
  const Around around(before_);
  std::vector<int> faces;
  for (const Net::Loop& loop : before_.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      const Net::Edge& edge = before_.edges[fin.edge];
      const int other = around.sides[fin.edge].Other(face);
      if (other < 0 || other == face) continue;
      if (!within || within->Meets(edge.curve->Bounds({edge.t0, edge.t1}))) faces.push_back(other);
    }
  return faces;
}

// From each changed face over its neighbours, and over what stands in them where it went.
void Rebuild::FindPassed(const Net& placed) {
  const int faces = static_cast<int>(placed.faces.size());
  for (int by = 0; by < faces; ++by) {
    if (before_.faces[by].surface == net_.faces[by].surface) continue;
    Box swept;
    ForEachPoint(before_, by, [&](int edge, int vertex, double share) {
      swept.Add(PointAt(before_, edge, vertex, share)).Add(PointAt(placed, edge, vertex, share));
    });
    swept = swept.Grown(kLinear);
    std::set<int> seen{by};
    std::vector<int> next = FacesBeside(by, nullptr);
    const std::set<int> neighbours(next.begin(), next.end());
    while (!next.empty()) {
      const int face = next.back();
      next.pop_back();
      if (!seen.insert(face).second) continue;
      const bool isPassed = IsPassed(face, by, placed);
      if (isPassed) {
        Extend(face);
        passed_.insert(face);
        passedBy_[by].insert(face);
      } else if (!neighbours.contains(face)) {
        continue;
      } else if (!before_.faces[face].whole) {
        // What stands in a neighbour was not read.
        const Model& model = TheModel();
        const std::set<int> read(before_.read.begin(), before_.read.end());
        for (const int edge : EdgesNear(before_.faces[face].tag, swept)) {
          if (read.contains(edge)) continue;
          for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
            const int tag = FaceOf(model, model.Get<Fin>(fin));
            if (tag == before_.faces[face].tag) continue;
            ExtendNet(before_, std::span(&tag, 1));
            ExtendNet(net_, std::span(&tag, 1));
          }
        }
        motions_.resize(net_.faces.size());
      }
      for (const int other : FacesBeside(face, isPassed ? nullptr : &swept)) next.push_back(other);
    }
  }
}

// A boss pushed below its plate is a pocket: what stands between the face that moved and a hole of another one turns
// its outside in.
bool Rebuild::Reverse(const Net& placed) {
  Net reversed = placed;
  bool isAny = false;
  for (const auto& [by, faces] : passedBy_) {
    const std::vector<int> beside = FacesBeside(by, nullptr);
    std::set<int> bounds;
    for (const int face : faces)
      for (const int other : FacesBeside(face, nullptr))
        if (!faces.contains(other) && other != by) bounds.insert(other);
    const bool isBetween =
        bounds.size() == 1 && std::any_of(beside.begin(), beside.end(), [&](int face) { return faces.contains(face); });
    if (!isBetween) continue;
    for (const int face : faces) {
      if (face >= static_cast<int>(reversed.faces.size())) return false;
      reversed.faces[face].forward = !reversed.faces[face].forward;
    }
    isAny = true;
  }
  return isAny && Commit(reversed);
}

bool Rebuild::TakeOutAndClose(const Net&, const Placement& faults) {
  Gaps::Taken taken{removed_, {}, {}};
  taken.faces.insert(passed_.begin(), passed_.end());
  if (removed_.empty()) {
    const Around around(before_);
    const auto isAlive = [&](int edge) {
      const auto [left, right] = around.sides[edge];
      return !taken.faces.contains(left) && !taken.faces.contains(right);
    };
    for (const std::vector<int>* edges : {&faults.lostEdges, &faults.turnedEdges, &faults.shrunkEdges})
      for (const int edge : *edges)
        if (isAlive(edge)) taken.edges.insert(edge);
    for (const int vertex : faults.missedVertices) {
      const std::vector<int>& edges = around.edges[vertex];
      const auto isDead = [&](int edge) { return !isAlive(edge) || taken.edges.contains(edge); };
      if (std::none_of(edges.begin(), edges.end(), isDead)) taken.vertices.insert(vertex);
    }
  }
  if (taken.faces.empty() && taken.edges.empty() && taken.vertices.empty()) return false;

  const Gaps gaps(net_, taken, [&](int a, int b) {
    return a == b || Coincident(*net_.faces[a].surface, *net_.faces[b].surface) == Facing::Same;
  });
  for (int way = 0; way < gaps.Ways(); ++way) {
    Net closed = net_;
    if (gaps.Close(way, closed) && Try(std::move(closed))) return true;
  }
  return false;
}

}  // namespace toolkit
