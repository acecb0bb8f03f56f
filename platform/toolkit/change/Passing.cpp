/*
 * Tells which faces a moved face has gone over, by comparing on which side of its old and of its
 * new surface the boundary points of the others lie. IsPassed gives the verdict for one pair;
 * FindPassed asks for it from each changed face outwards and gathers the answers, while
 * PassesRound asks only about tori that stayed beside a changed face. An edge or vertex has the
 * same number in shape and in placed, but shape may grow as more of the model is read, so the
 * outer loops count the faces of placed.
 */
#include "toolkit/change/Passing.h"

#include <array>

#include "kernel/topology/Net.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/Joining.h"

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
        // A ring has no vertices, so three places along its curve stand in for them. The vertex -1
        // tells PointAt to go by the share.
        for (const double share : {0.1, 0.45, 0.8}) visit(fin.edge, -1, share);
      }
    }
}
Vec3 PointAt(const Net& net, int edge, int vertex, double share) {
  if (vertex >= 0) return net.vertices[vertex].point;
  return net.edges[edge].curve->Point(Interval{net.edges[edge].t0, net.edges[edge].t1}.At(share));
}

// Where a place of a face has gone with its surface, but not along it: there the face ends where others bound it.
Vec3 PlaceNow(const Shape& shape, int face, const Vec3& p) {
  if (!shape.IsChanged(face)) return p;
  const Surface& surface = *shape.wished.faces[face].surface;
  const std::optional<Motion> motion = MotionWith(shape.motions, shape.before, std::array{face});
  return surface.Point(surface.Nearest(motion ? motion->Point(p) : p));
}

// All of the face's boundary has come to the other side of the one that moved, or to lie on it. What lay on it before
// went along; else it holds the face where it is.
bool IsPassed(Shape& shape, int face, int by, const Net& placed) {
  const Surface &was = *shape.before.faces[by].surface, &is = *shape.wished.faces[by].surface;
  const double side =
      shape.before.faces[by].forward == shape.wished.faces[by].forward ? 1 : -1;  // the new surface may look back
  bool isPassed = true, isTold = false;
  ForEachPoint(shape.before, face, [&](int edge, int vertex, double share) {
    if (!isPassed) return;
    // What was read after placed was made has no new place there, so its old point is used for
    // both heights.
    const bool isKnown =
        vertex >= 0 ? vertex < static_cast<int>(placed.vertices.size()) : edge < static_cast<int>(placed.edges.size());
    const Vec3 old = PointAt(shape.before, edge, vertex, share);
    const double before = was.Height(old),
                 after = side * is.Height(isKnown ? PointAt(placed, edge, vertex, share) : old);
    if (std::abs(before) < kLinear) {
      isPassed = std::abs(after) < kLinear;
      return;
    }
    isTold = true;
    // If a plane at height 10 sinks to 4, a point that stays at 7 goes from -3 to +3 and is
    // passed, while one at 2 goes from -8 to -2 and holds its face. A point that ends on the new
    // surface counts as passed too.
    isPassed = std::abs(after) < kLinear || (before > 0) != (after > 0);
  });
  if (isPassed && !shape.before.faces[face].whole) {
    // A yes counts only for the full boundary, so the rest is read and the question asked anew.
    // This ends when the face is marked whole or one of the new points says no.
    shape.Read(shape.before.faces[face].tag);  // what was read does not tell all
    return IsPassed(shape, face, by, placed);
  }
  // If all points lay on the old surface, none of them tells anything about sides, and the face
  // does not count as passed.
  if (!isPassed || !isTold) return false;
  // A round surface may still cut through the middle.
  const std::optional<Vec3> middle = As<Plane>(is) ? std::nullopt : InteriorPoint(PatchOf(shape.before, face));
  // Without a middle to test, the boundary decides alone. Otherwise the middle has to change sides
  // as well.
  return !middle || (was.Height(*middle) > 0) != (side * is.Height(PlaceNow(shape, face, *middle)) > 0);
}

}  // namespace

std::set<int> Passings::All() const {
  std::set<int> all;
  for (const auto& [face, passing] : by) all.insert(passing.all.begin(), passing.all.end());
  return all;
}

std::set<int> Passings::Overrun() const {
  std::set<int> overrun = All();
  // Faces that passed others themselves are taken out. If 3 passes 5 and 7, and 5 passes 3, then
  // All gives 3, 5 and 7, and only 7 is left here.
  std::erase_if(overrun, [this](int face) { return by.contains(face); });
  return overrun;
}

bool PassesRound(Shape& shape, const Net& placed) {
  const int faces = static_cast<int>(placed.faces.size());
  for (int by = 0; by < faces; ++by) {
    if (!shape.IsChanged(by)) continue;
    for (const int face : shape.FacesBeside(by, nullptr)) {
      const Net::Face& f = shape.before.faces[face];
      const bool isStill = f.surface == shape.wished.faces[face].surface && f.surface->Class() == BX_CLASS_torus;
      if (isStill && IsPassed(shape, face, by, placed)) return true;
    }
  }
  return false;
}

std::set<int> OpposedTo(const Shape& shape, int by, const std::set<int>& faces) {
  std::set<int> opposed;
  for (const int face : faces) {
    bool isOpposed = true;
    ForEachPoint(shape.before, face, [&](int edge, int vertex, double share) {
      const Vec3 p = PointAt(shape.before, edge, vertex, share);
      // For unit normals this means more than 120 degrees apart, and it has to hold at every point
      // visited.
      isOpposed = isOpposed && Dot(OutwardAt(shape.before.faces[face], p), OutwardAt(shape.wished.faces[by], p)) < -0.5;
    });
    if (isOpposed) opposed.insert(face);
  }
  return opposed;
}

// From each changed face over its neighbours, those behind a blend among them, and over what stands in them where it
// went.
Passings FindPassed(Shape& shape, const Blends& blends, bool isFar, const Net& placed) {
  Passings passings;
  const int faces = static_cast<int>(placed.faces.size());
  for (int by = 0; by < faces; ++by) {
    if (!shape.IsChanged(by)) continue;
    Box swept;
    const auto sweep = [&](int face) {
      ForEachPoint(shape.before, face, [&](int edge, int vertex, double share) {
        swept.Add(PointAt(shape.before, edge, vertex, share)).Add(PointAt(placed, edge, vertex, share));
      });
    };
    sweep(by);
    std::set<int> seen{by};
    std::vector<int> next = shape.FacesBeside(by, nullptr);
    const std::set<int> neighbours(next.begin(), next.end());
    // The question the other way round: whether the moved face itself now lies beyond a neighbour
    // that stayed.
    const auto hasLeftThrough = [&](int face) { return !shape.IsChanged(face) && IsPassed(shape, by, face, placed); };
    if (std::any_of(neighbours.begin(), neighbours.end(), hasLeftThrough)) passings.left.insert(by);
    for (const int face : neighbours) {
      if (!blends.Has(face)) continue;
      sweep(face);
      for (const int other : shape.FacesBeside(face, nullptr)) next.push_back(other);
    }
    swept = swept.Grown(kLinear);
    // Taken before distant faces are added. The search goes on from a face in here even if it was
    // not passed; any other one leads further only when it was.
    const std::set<int> bounds(next.begin(), next.end());
    if (isFar) {
      const std::vector<int> far = FacesNear(shape.before.body, swept);
      shape.Read(far);
      for (const int tag : far) next.push_back(shape.Read(tag));
    }
    while (!next.empty()) {
      const int face = next.back();
      next.pop_back();
      if (face < 0 || !seen.insert(face).second) continue;
      const bool isPassed = !shape.IsOneSurface(face, by) && IsPassed(shape, face, by, placed);
      if (isPassed) {
        shape.Read(shape.before.faces[face].tag);
        Passing& passing = passings.by[by];
        passing.all.insert(face);
        if (neighbours.contains(face)) passing.next.insert(face);
        if (IsPassed(shape, by, face, placed)) passing.mutual.insert(face);
      } else if (!bounds.contains(face)) {
        continue;
      } else if (!shape.before.faces[face].whole) {
        // What stands in it was not read.
        const Model& model = TheModel();
        const TagSet read = shape.KnownTags();
        for (const int edge : EdgesNear(shape.before.faces[face].tag, swept)) {
          if (read->contains(edge)) continue;
          for (const int fin : FinsOn(model, model.Get<Edge>(edge))) {
            const int tag = FaceOf(model, model.Get<Fin>(fin));
            if (tag == shape.before.faces[face].tag) continue;
            shape.Read(tag);
          }
        }
      }
      // Has to follow the reading above, so that faces just read are found. From a passed face the
      // search goes on to all its neighbours, from one that still bounds only to those by the
      // swept box.
      for (const int other : shape.FacesBeside(face, isPassed ? nullptr : &swept)) next.push_back(other);
    }
  }
  return passings;
}

}  // namespace toolkit
