// A wall that has passed the one across changes places with it; a floor that has risen above its slot leaves walls that
// look the other way.
#include "kernel/topology/Net.h"
#include "toolkit/change/ways/TakeOut.h"
#include "toolkit/change/ways/Ways.h"

namespace toolkit {

using namespace kernel;

namespace {

// The end that two edges have in common.
int JointOf(const Net& net, int edge, int other) {
  const Net::Edge &a = net.edges[edge], &b = net.edges[other];
  return a.start == b.start || a.start == b.end ? a.start : a.end;
}

template <class Item>
void SwapNames(Item& a, Item& b) {
  std::swap(a.tag, b.tag);
  std::swap(a.from, b.from);
}

// Faces that moved past each other though they looked at each other, as the walls of a slot or of a rib do.
std::set<int> OppositesOf(const Shape& shape, int by, const Passing& passing) {
  std::set<int> opposites;
  for (const int face : passing.mutual) {
    const Net::Edge& edge = shape.before.edges[shape.before.faces[face].loops[0].fins[0].edge];
    const Vec3 p = edge.curve->Point(edge.t0);
    if (Dot(OutwardAt(shape.before.faces[face], p), OutwardAt(shape.before.faces[by], p)) < 0) opposites.insert(face);
  }
  return opposites;
}

// The edges of a face, each with that of another one beside the same surface. None when the two do not stand between
// the same surfaces, or when nothing else does: then they bound all of the body.
std::map<int, int> PairEdges(const Shape& shape, int face, int other) {
  const std::vector<Net::Loop>&own = shape.before.faces[face].loops, &others = shape.before.faces[other].loops;
  if (own.size() != 1 || others.size() != 1 || own[0].fins.size() != others[0].fins.size()) return {};
  const Around& around = shape.Neighbours();
  std::map<int, int> pairs;
  std::set<int> between{face, other}, paired;
  for (const Net::Fin& fin : own[0].fins) {
    const int beside = around.sides[fin.edge].Other(face);
    const auto mate = std::find_if(others[0].fins.begin(), others[0].fins.end(), [&](const Net::Fin& candidate) {
      const int there = around.sides[candidate.edge].Other(other);
      return !paired.contains(candidate.edge) && beside >= 0 && there >= 0 && shape.IsOneSurface(beside, there);
    });
    if (mate == others[0].fins.end()) return {};
    pairs[fin.edge] = mate->edge;
    paired.insert(mate->edge);
    between.insert({beside, around.sides[mate->edge].Other(other)});
  }
  const auto isClosed = [&](int one) {
    if (!shape.before.faces[one].whole) return false;
    for (const Net::Loop& loop : shape.before.faces[one].loops)
      for (const Net::Fin& fin : loop.fins)
        if (!between.contains(around.sides[fin.edge].Other(one))) return false;
    return true;
  };
  const bool isAll = std::all_of(between.begin(), between.end(), isClosed);
  return isAll ? std::map<int, int>{} : pairs;
}

}  // namespace

bool TurnOver(Case& change, const Passings& passings, const Proposal& proposal) {
  const Shape& shape = change.shape;
  Net net = shape.wished;
  Motions motions = shape.motions;
  std::set<int> turned;
  std::vector<std::pair<int, int>> changed;  // places
  std::vector<std::map<int, int>> pairs;     // of their edges
  for (const auto& [by, passing] : passings.by) {
    const std::set<int> opposites = OppositesOf(shape, by, passing);
    if (opposites.size() > 1) return false;
    if (!opposites.empty()) {
      const int other = *opposites.begin();
      if (std::find(changed.begin(), changed.end(), std::pair(other, by)) != changed.end()) continue;
      changed.push_back({by, other});
      pairs.push_back(PairEdges(shape, by, other));
      if (pairs.back().empty()) return false;
      std::swap(net.faces[by].surface, net.faces[other].surface);
      net.faces[by].forward = !shape.wished.faces[other].forward,
      net.faces[other].forward = !shape.wished.faces[by].forward;
      motions[by].reset(), motions[other].reset();
      continue;
    }
    const auto turns = [&](int, int face) { return passing.all.contains(face) && !passing.mutual.contains(face); };
    turned.merge(ConnectedFaces(shape.before, shape.Sides(), passing.next, turns));
  }

  Placement placement(shape.before, net, motions, change.task.guide);
  placement.Run();
  const Around around(net);
  const bool isPlaced = placement.lostEdges.empty() && placement.shrunkEdges.empty() &&
                        placement.missedVertices.empty() &&
                        std::all_of(placement.turnedEdges.begin(), placement.turnedEdges.end(), [&](int edge) {
                          return turned.contains(around.sides[edge].left) || turned.contains(around.sides[edge].right);
                        });
  if (!isPlaced) return false;
  for (const int face : turned) net.faces[face].forward = !net.faces[face].forward;

  // Each face has the other one's loop now; with the names it gets its own again.
  for (std::size_t i = 0; i < changed.size(); ++i) {
    Net::Face &face = net.faces[changed[i].first], &other = net.faces[changed[i].second];
    SwapNames(face, other);
    std::swap(face.loops[0].tag, other.loops[0].tag);
    const std::vector<Net::Fin> fins = face.loops[0].fins;
    for (std::size_t k = 0; k < fins.size(); ++k) {
      const int edge = fins[k].edge, next = fins[(k + 1) % fins.size()].edge;
      const int vertex = JointOf(net, edge, next), mate = JointOf(net, pairs[i].at(edge), pairs[i].at(next));
      SwapNames(net.edges[edge], net.edges[pairs[i].at(edge)]);
      if (vertex >= 0 && mate >= 0) SwapNames(net.vertices[vertex], net.vertices[mate]);
    }
  }
  return change.builder.Finish({std::move(net)}, proposal);
}

}  // namespace toolkit
