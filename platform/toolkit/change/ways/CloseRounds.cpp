// A hole that does not meet the side any more closes all round, and so does the side.
#include "kernel/topology/Net.h"
#include "toolkit/change/placing/Rings.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// Where a round face ends at planes, of which any has moved, or it has left them. They may still meet it, though they
// would meet each other before that: the corner that it had cut off is whole again.
std::set<int> CornersOfCutSides(const Shape& shape) {
  std::map<int, std::set<int>> corners;  // by round face
  std::set<int> moved;
  for (std::size_t i = 0; i < shape.before.edges.size(); ++i) {
    const auto [left, right] = shape.Sides()[i];
    const Net::Edge& edge = shape.before.edges[i];
    if (left < 0 || right < 0 || edge.start < 0 || edge.curve->Class() != BX_CLASS_line) continue;
    const bool isPlane = As<Plane>(shape.before.faces[left].surface);
    if (isPlane == bool(As<Plane>(shape.before.faces[right].surface))) continue;
    if (IsSmooth(shape.before, shape.Neighbours(), static_cast<int>(i))) continue;  // a fillet cuts nothing off
    const int round = isPlane ? right : left;
    corners[round].insert({edge.start, edge.end});
    if (shape.IsChanged(left) != shape.IsChanged(right)) moved.insert(round);
  }
  std::set<int> all;
  for (const int round : moved) all.merge(corners[round]);
  return all;
}

}  // namespace

bool CloseRounds(Case& change) {
  Shape& shape = change.shape;
  const Faults& faults = change.faults;
  std::set<int> ends(faults.missedVertices.begin(), faults.missedVertices.end());
  for (const int edge : faults.lostEdges) ends.insert({shape.before.edges[edge].start, shape.before.edges[edge].end});
  if (ends.empty() && faults.EdgesAmiss().empty() && HasLostCutCorner(shape)) ends = CornersOfCutSides(shape);
  const auto isOpen = [&](int edge) {
    return ends.contains(shape.before.edges[edge].start) && ends.contains(shape.before.edges[edge].end);
  };
  const auto isBoundByOpen = [&](int face) {
    const auto isOpenLoop = [&](const Net::Loop& loop) {
      return !loop.fins.empty() && std::ranges::all_of(loop.fins, [&](const auto& fin) { return isOpen(fin.edge); });
    };
    return std::ranges::any_of(shape.before.faces[face].loops, isOpenLoop);
  };
  std::set<int> beside;
  for (const Around around(shape.before); const int vertex : ends)
    if (vertex >= 0) beside.insert(around.faces[vertex].begin(), around.faces[vertex].end());
  const auto isRound = [&](int face) { return !As<Plane>(shape.before.faces[face].surface) && isBoundByOpen(face); };
  if (std::ranges::none_of(beside, isRound)) return false;
  for (const int face : beside) shape.Read(shape.before.faces[face].tag);

  const Around around(shape.before);
  std::map<int, bool> closes;  // by open edge
  const auto doesClose = [&](int edge) {
    const auto [known, isNew] = closes.try_emplace(edge);
    if (isNew) known->second = RingFor(shape, edge, around).has_value();
    return known->second;
  };
  // Faces that have left others there, with those that they go on to. Fillets only left their place.
  const auto hasLeft = [&](int face, const std::set<int>& except = {}) {
    int left = 0;
    for (const Net::Loop& loop : shape.before.faces[face].loops)
      for (const auto& [edge, forward] : loop.fins) {
        const int beyond = around.sides[edge].Other(face);
        if (beyond < 0 || !isOpen(edge) || doesClose(edge)) continue;
        if (IsSmooth(shape.before, around, edge)) return false;
        left += !except.contains(beyond);
      }
    return left > 0 && isBoundByOpen(face);
  };
  std::vector<std::set<int>> holes;
  std::set<int> all;
  for (const int first : beside) {
    if (!isRound(first) || all.contains(first) || !hasLeft(first)) continue;
    const auto belongs = [&](int edge, int face) {
      return edge < 0 || (isOpen(edge) && doesClose(edge) && hasLeft(face));
    };
    holes.push_back(ConnectedFaces(shape.before, around.sides, {first}, belongs));
    // What bounds nothing else goes along, as the top of a boss, also if the hole that the boss has left had cut it.
    std::set<int> bounded = holes.back();
    for (const int face : holes.back())
      for (const Net::Loop& loop : shape.before.faces[face].loops)
        for (const Net::Fin& fin : loop.fins)
          if (isOpen(fin.edge) && !doesClose(fin.edge)) bounded.insert(around.sides[fin.edge].Other(face));
    for (const int face : shape.FacesRound(holes.back())) {
      const bool isWhole = shape.before.faces[face].whole;
      if (isWhole && std::ranges::includes(bounded, shape.FacesRound({face})) && !hasLeft(face))
        holes.back().insert(face);
    }
    all.insert(holes.back().begin(), holes.back().end());
  }
  return std::ranges::any_of(holes, [&](const std::set<int>& hole) {
    Proposal proposal{.taken = {hole}};
    // What a corner had cut into several pieces is one again, and of an underside nothing is left.
    for (const int face : hole)
      if (std::ranges::none_of(proposal.opened, [&](int other) { return shape.IsOneSurface(face, other); }))
        proposal.opened.insert(face);
    for (const int face : shape.FacesRound(hole))
      if (As<Plane>(shape.before.faces[face].surface) && beside.contains(face) && hasLeft(face, hole))
        proposal.taken.faces.insert(face);
    return change.builder.Close(proposal);
  });
}

}  // namespace toolkit
