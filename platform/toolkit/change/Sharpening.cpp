#include "toolkit/change/Sharpening.h"

#include <array>
#include <map>
#include <numeric>

#include "toolkit/change/Joining.h"

namespace toolkit {

using namespace kernel;

namespace {

// What closes a blend, or lies between two, shrinks to a vertex. The two edges at which it leaves its faces smoothly
// become one, and of a patch nothing is left but the vertex.
class Sharpening {
 public:
  Sharpening(const Net& before, const std::set<int>& blends, Net& net)
      : before_(before), blends_(blends), net_(net), around_(before), corners_(before.vertices.size()) {
    std::iota(corners_.begin(), corners_.end(), 0);
  }

  bool Run() {
    if (!ShrinkEnds()) return false;
    for (const int blend : blends_)
      if (!JoinSides(blend)) return false;
    MoveVertices();
    PutIntoLoops();
    return std::none_of(net_.faces.begin(), net_.faces.end(), [](const Net::Face& face) {
      return !IsGone(face) && std::any_of(face.loops.begin(), face.loops.end(),
                                          [](const Net::Loop& loop) { return loop.fins.empty() && loop.vertex < 0; });
    });
  }

 private:
  int CornerOf(int vertex) {
    if (vertex < 0) return vertex;
    while (corners_[vertex] != vertex) vertex = corners_[vertex] = corners_[corners_[vertex]];
    return vertex;
  }

  // A blend may end in the open, but must have faces on both sides.
  bool ShrinkEnds() {
    for (const int blend : blends_) {
      int sides = 0, openEnds = 0;
      for (const Net::Loop& loop : before_.faces[blend].loops)
        for (const Net::Fin& fin : loop.fins) {
          const Net::Edge& edge = before_.edges[fin.edge];
          const int other = around_.sides[fin.edge].Other(blend);
          if (edge.fixed) return false;
          if (edge.start < 0) {  // it goes all round
            if (other < 0 || blends_.contains(other) || !IsSmooth(before_, around_, fin.edge)) return false;
            ++sides;
            continue;
          }
          if (before_.vertices[edge.start].fixed || before_.vertices[edge.end].fixed) return false;
          openEnds += other < 0;
          if (other >= 0 && !blends_.contains(other) && IsSmooth(before_, around_, fin.edge)) {
            ++sides;
            continue;
          }
          joined_[fin.edge] = -1;
          corners_[CornerOf(edge.start)] = CornerOf(edge.end);
        }
      if (openEnds > 0 && sides < 2) return false;
    }
    return true;
  }

  bool JoinSides(int blend) {
    std::vector<Net::Fin> sides;
    for (const Net::Loop& loop : before_.faces[blend].loops)
      for (const Net::Fin& fin : loop.fins) {
        if (joined_.contains(fin.edge)) continue;
        const Net::Edge& edge = before_.edges[fin.edge];
        if (edge.start >= 0 && CornerOf(edge.start) == CornerOf(edge.end))
          joined_[fin.edge] = -1;
        else
          sides.push_back(fin);
      }
    if (sides.empty()) return true;
    if (sides.size() != 2) return false;
    Net::Edge edge = before_.edges[sides[0].edge];
    const Net::Edge& other = before_.edges[sides[1].edge];
    // Two holes of one face do not become one: what stands in them would lie on the same side of the edge.
    const bool areRings = edge.start < 0 && other.start < 0;
    if (areRings && sides[0].forward == (sides[1].forward == RunAlike(edge, other))) return false;
    edge.tag = 0;
    edge.start = CornerOf(edge.start), edge.end = CornerOf(edge.end);
    const int start = CornerOf(other.start), end = CornerOf(other.end);
    if (std::minmax(start, end) != std::minmax(edge.start, edge.end)) return false;
    for (const Net::Fin& side : sides) joined_[side.edge] = static_cast<int>(net_.edges.size());
    net_.edges.push_back(edge);
    return true;
  }

  static bool RunAlike(const Net::Edge& ring, const Net::Edge& other) {
    const Vec3 way = ring.curve->Tangent(ring.t0);
    const double t = other.curve->Nearest(ring.curve->Point(ring.t0));
    return (Dot(way, other.curve->Tangent(t)) > 0) == (ring.forward == other.forward);
  }

  // Each corner lies amid all that it came from.
  void MoveVertices() {
    std::map<int, std::pair<Vec3, int>> sums;
    for (std::size_t i = 0; i < before_.vertices.size(); ++i) {
      auto& [sum, count] = sums[CornerOf(static_cast<int>(i))];
      sum += before_.vertices[i].point, ++count;
    }
    for (const auto& [corner, of] : sums)
      if (of.second > 1) merged_.push_back(corner), net_.vertices[corner].point = of.first / of.second;
    for (std::size_t i = 0; i < before_.edges.size(); ++i)
      for (int* const end : {&net_.edges[i].start, &net_.edges[i].end})
        if (*end >= 0) *end = CornerOf(*end);
  }

  void PutIntoLoops() {
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      if (blends_.contains(static_cast<int>(i))) {
        TakeOut(net_, static_cast<int>(i));
        continue;
      }
      for (Net::Loop& loop : net_.faces[i].loops) {
        std::vector<Net::Fin> fins;
        for (const Net::Fin& fin : loop.fins) {
          const auto joined = joined_.find(fin.edge);
          if (joined == joined_.end()) {
            fins.push_back(fin);
          } else if (joined->second >= 0) {
            const Net::Edge& old = before_.edges[fin.edge];
            const int start = CornerOf(fin.forward ? old.start : old.end);
            const Net::Edge& now = net_.edges[joined->second];
            fins.push_back({joined->second, start < 0 ? fin.forward == RunAlike(old, now) : start == now.start});
          }
        }
        loop.fins = std::move(fins);
      }
    }
    DropFolded();
    // Where the edge only went on nothing is left of the vertex.
    JoinEdges(net_, merged_);
  }

  // The end of a round wall, in one plane with those beside it, is nothing but a line once both of its sides are sharp.
  void DropFolded() {
    const Around around(net_);
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      const int face = static_cast<int>(i);
      const std::vector<Net::Loop>& loops = net_.faces[i].loops;
      if (loops.size() != 1 || loops[0].fins.size() != 2) continue;
      const Net::Fin kept = loops[0].fins[0], folded = loops[0].fins[1];
      const auto isWithinPlane = [&](const Net::Fin& fin) {
        const int other = around.sides[fin.edge].Other(face);
        return other >= 0 && other != face && !IsGone(net_.faces[other]) && As<Line>(net_.edges[fin.edge].curve) &&
               As<Plane>(net_.faces[i].surface) &&
               Coincident(*net_.faces[i].surface, *net_.faces[other].surface) != Facing::No;
      };
      if (kept.edge == folded.edge || !isWithinPlane(kept) || !isWithinPlane(folded)) continue;
      TakeOut(net_, face);
      for (Net::Face& other : net_.faces)
        for (Net::Loop& loop : other.loops)
          for (Net::Fin& fin : loop.fins)
            if (fin.edge == folded.edge) fin = {kept.edge, (fin.forward == folded.forward) != kept.forward};
    }
  }

  const Net& before_;
  const std::set<int>& blends_;
  Net& net_;
  const Around around_;
  std::vector<int> corners_;   // by vertex, the one that it becomes; through others
  std::map<int, int> joined_;  // edges of blends with the new ones; -1 where nothing is left
  std::vector<int> merged_;
};

}  // namespace

bool Sharpen(const Net& before, const std::set<int>& blends, Net& net) { return Sharpening(before, blends, net).Run(); }

}  // namespace toolkit
