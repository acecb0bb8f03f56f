#include "toolkit/change/passing/StillInTheWay.h"

#include <algorithm>
#include <map>

#include "kernel/topology/Net.h"

namespace toolkit {

using namespace kernel;

namespace {

// Faces of which nothing is left, and what has closed over them.
class Spent {
 public:
  Spent(const Shape& shape, const Net& closed, const std::set<int>& faces)
      : shape_(shape), before_(shape.Neighbours()), closed_(closed), now_(closed), faces_(faces) {
    for (const int face : faces) {
      if (HasSunk(face)) sunk_.insert(face);
      std::set<int>& beside = neighbours_[face];
      for (const Net::Fin& fin : FinsRound(shape.before.faces[face]))
        beside.insert(before_.sides[fin.edge].Other(face));
    }
  }

  // A fillet that sinks parts from what it rested on at once, and cuts a groove there: nothing lets it shrink.
  bool LeavesGroove(int face) const {
    const auto isSmooth = [&](const Net::Fin& fin) { return IsSmooth(shape_.before, before_, fin.edge); };
    return sunk_.contains(face) && !As<Plane>(shape_.before.faces[face].surface) &&
           std::ranges::any_of(shape_.before.faces[face].loops[0].fins, isSmooth);
  }

  // The edges that led to it end where the others meet now.
  bool AreEndsClear(int face) const {
    return std::ranges::all_of(FinsRound(shape_.before.faces[face]), [&](const Net::Fin& fin) {
      const int vertex = shape_.before.edges[fin.edge].start;
      return vertex < 0 || std::ranges::all_of(before_.edges[vertex], [&](int index) {
               const Net::Edge& edge = closed_.edges[index];
               const int end = shape_.before.edges[index].start == vertex ? edge.start : edge.end;
               return end < 0 || now_.edges[end].empty() || IsClear(face, closed_.vertices[end].point);
             });
    });
  }

  // One that a new edge runs through. What closes the gap of one does not ask the others.
  std::optional<int> FindAcross(int edge) const {
    const auto [left, right] = now_.sides[edge];
    if (left < 0 && right < 0) return std::nullopt;
    const auto closes = [&, left = left, right = right](int face) {
      return neighbours_.at(face).contains(left) && neighbours_.at(face).contains(right);
    };
    const bool isOfOne = std::ranges::any_of(faces_, closes);
    const Net::Edge& made = closed_.edges[edge];
    for (const int face : faces_)
      for (const double share : {0.0, 0.5, 1.0})
        if ((!isOfOne || closes(face)) && !IsClear(face, made.curve->Point(IntervalOf(made).At(share)))) return face;
    return std::nullopt;
  }

 private:
  // A plane that turned about an edge or a corner has not moved into the body there. The rims of a fillet tell nothing.
  bool HasSunk(int face) const {
    const auto isBefore = [&](const Vec3& p) { return HeightOver(shape_.wished.faces[face], p) > kLinear; };
    const auto startOf = [&](const Net::Fin& fin) { return ArcOf(shape_.before, fin).Start(); };
    const std::vector<Net::Fin>& fins = shape_.before.faces[face].loops[0].fins;
    if (As<Plane>(shape_.before.faces[face].surface)) return std::ranges::all_of(fins, isBefore, startOf);
    return isBefore(InteriorPoint(PatchOf(shape_.before, face)).value_or(startOf(fins[0])));
  }

  bool IsClear(int face, const Vec3& p) const {
    return (sunk_.contains(face) ? -1 : 1) * HeightOver(shape_.wished.faces[face], p) < kLinear;
  }

  const Shape& shape_;
  const Around& before_;
  const Net& closed_;
  const Around now_;
  const std::set<int>& faces_;
  std::set<int> sunk_;  // into the body
  std::map<int, std::set<int>> neighbours_;
};

}  // namespace

std::optional<int> FindStillInTheWay(const Shape& shape, const Net& closed, const std::set<int>& spent) {
  if (spent.empty()) return std::nullopt;
  const Spent faces(shape, closed, spent);
  for (const int face : spent)
    if (faces.LeavesGroove(face)) return face;
  for (const int face : spent)
    if (!faces.AreEndsClear(face)) return face;
  for (int edge = static_cast<int>(shape.before.edges.size()); edge < std::ssize(closed.edges); ++edge)
    if (const std::optional<int> face = faces.FindAcross(edge)) return face;
  return std::nullopt;
}

}  // namespace toolkit
