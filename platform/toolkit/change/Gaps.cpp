/*
 * Closes the holes that are left in a net of faces, edges and vertices when some of them are taken
 * out, and offers several ways to do it. The constructor works on the old net: it groups what goes
 * into connected gaps, finds the corners round them and lists the ways to close each. A number
 * below Ways() becomes a choice of one way per gap, which Close carries out on a second net with
 * the same numbering. There new vertices and edges are made gap by gap, and only then are the
 * loops put together.
 */
#include "toolkit/change/Gaps.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>

#include "kernel/topology/Walk.h"
#include "toolkit/change/Clusters.h"
#include "toolkit/change/Joining.h"

namespace toolkit {

using kernel::Vec3;

namespace {

// Limits the combined cuts of one gap as well as the product over all gaps. Two rims of six
// corners in one gap have 15 ways each, so 200 of the 225 pairs are kept.
constexpr int kMostWays = 200;

// An edge that closes on itself has no vertices; the answer is then negative and must not be used
// as an index.
int StartOf(const Net& net, const Net::Fin& fin) {
  return fin.forward ? net.edges[fin.edge].start : net.edges[fin.edge].end;
}
int EndOf(const Net& net, const Net::Fin& fin) { return StartOf(net, {fin.edge, !fin.forward}); }

using FinKey = std::pair<int, bool>;
FinKey KeyOf(const Net::Fin& fin) { return {fin.edge, fin.forward}; }
// The two faces at an edge run along it in opposite directions, so this finds the neighbour's fin.
FinKey MateOf(const Net::Fin& fin) { return {fin.edge, !fin.forward}; }

}  // namespace

Gaps::Gaps(const Net& net, const Taken& taken, std::function<bool(int, int)> isOne)
    : net_(net), taken_(taken), isOne_(std::move(isOne)) {
  // The order matters: gaps are grouped from the dead edges and vertices, and ways need the
  // finished gaps.
  FindDead();
  FindGaps();
  for (Gap& gap : gaps_) FindWays(gap);
}

int Gaps::Ways() const {
  int ways = 1;
  for (const Gap& gap : gaps_) ways = std::min<int>(kMostWays, ways * static_cast<int>(gap.ways.size()));
  return ways;
}

bool Gaps::HaveMoreWays() const {
  // Counted without the limit: two gaps with 15 ways each give 225 here, while Ways() answers 200.
  double ways = 1;
  for (const Gap& gap : gaps_) ways *= static_cast<double>(gap.ways.size());
  return ways > kMostWays;
}

// An edge dies with a face that it bounds, even if the face on its other side stays, and its ends
// die with it. Edges that stay but ended there need a new end.
void Gaps::FindDead() {
  deadEdges_ = taken_.edges, deadVertices_ = taken_.vertices;
  for (const int face : taken_.faces)
    for (const Net::Loop& loop : net_.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) deadEdges_.insert(fin.edge);
  for (const int edge : deadEdges_)
    for (const int vertex : {net_.edges[edge].start, net_.edges[edge].end})
      if (vertex >= 0) deadVertices_.insert(vertex);
}

void Gaps::FindGaps() {
  // Dead vertices count from 0 on, edges and faces behind them.
  const int edges = static_cast<int>(net_.vertices.size()), faces = edges + static_cast<int>(net_.edges.size());
  // What hangs together through shared edges or vertices becomes one gap. With 8 vertices and 12
  // edges, edge 3 has number 11 and face 2 has number 22, so the kinds do not collide.
  Clusters clusters;
  for (const int edge : deadEdges_)
    for (const int vertex : {net_.edges[edge].start, net_.edges[edge].end})
      if (vertex >= 0) clusters.Join(edges + edge, vertex);
  for (const int face : taken_.faces)
    for (const Net::Loop& loop : net_.faces[face].loops)
      for (const Net::Fin& fin : loop.fins) clusters.Join(faces + face, edges + fin.edge);

  std::map<int, Gap> gaps;
  std::map<FinKey, std::pair<int, Corner>> corners;  // by the fin that arrives, each with its gap
  for (std::size_t i = 0; i < net_.faces.size(); ++i) {
    const int face = static_cast<int>(i);
    if (taken_.faces.contains(face)) continue;
    for (std::size_t k = 0; k < net_.faces[i].loops.size(); ++k) {
      const std::vector<Net::Fin>& fins = net_.faces[i].loops[k].fins;
      if (fins.empty()) continue;
      std::vector<Net::Fin> left;
      for (const Net::Fin& fin : fins)
        if (!deadEdges_.contains(fin.edge)) left.push_back(fin);
      // The loop went as a whole and has no corner; its first edge tells which gap it belongs to.
      if (left.empty()) {
        gaps[clusters.Of(edges + fins[0].edge)].lostLoops.push_back({face, static_cast<int>(k)});
        continue;
      }
      for (std::size_t n = 0; n < left.size(); ++n) {
        const int end = EndOf(net_, left[n]);
        if (end < 0 || !deadVertices_.contains(end)) continue;
        // The next fin that stays follows, whatever died between, and the first follows the last.
        // A fin that is left alone both arrives and leaves.
        corners[KeyOf(left[n])] = {clusters.Of(end), {face, left[n], left[(n + 1) % left.size()]}};
      }
    }
  }
  // Goes round the gap from face to face: the edge by which one corner leaves is the one by which
  // the next arrives. So side i of a rim is the edge of both rim[i].out and rim[i + 1].in. Corners
  // are erased as they are used, which ends the walk when it is back at its first.
  while (!corners.empty()) {
    std::vector<Corner> rim;
    const int gap = corners.begin()->second.first;
    for (auto at = corners.begin(); at != corners.end();) {
      rim.push_back(at->second.second);
      corners.erase(at);
      at = corners.find(MateOf(rim.back().out));
    }
    gaps[gap].rims.push_back(std::move(rim));
  }
  for (auto& [cluster, gap] : gaps) gaps_.push_back(std::move(gap));
}

// Every way to cut a polygon of up to seven corners, of a larger one those in which all cuts meet at a corner. Cuts
// between faces on one surface come first: they need no edge. Then those in which the changed faces meet the others.
std::vector<std::vector<Gaps::Triangle>> Gaps::CutsOf(const std::vector<Corner>& rim) const {
  const int corners = static_cast<int>(rim.size());
  std::vector<std::vector<Triangle>> cuts;
  // One way without triangles, not an empty list: FindWays multiplies the ways of the rims and
  // would be left with none.
  if (corners < 3) return {{}};
  if (corners == 3) return {{{0, 1, 2}}};
  if (corners > 7) {
    for (int at = 0; at < corners; ++at) {
      std::vector<Triangle>& fan = cuts.emplace_back();
      for (int i = 1; i + 1 < corners; ++i) {
        Triangle triangle{at, (at + i) % corners, (at + i + 1) % corners};
        // Sorting only turns the triangle, so its corners still follow the direction of the rim,
        // on which Cut relies.
        std::sort(triangle.begin(), triangle.end());
        fan.push_back(triangle);
      }
    }
  } else {
    // Tries each corner between the two as the apex of the triangle on the closing side, then cuts
    // what is left on either hand. For four corners, apex 1 gives {1, 2, 3} and {0, 1, 3}, apex 2
    // gives {0, 1, 2} and {0, 2, 3}. Seven corners have 42 ways.
    const auto cut = [&](auto&& self, int from, int to) -> std::vector<std::vector<Triangle>> {
      if (to - from < 2) return {{}};
      std::vector<std::vector<Triangle>> all;
      for (int apex = from + 1; apex < to; ++apex)
        for (const std::vector<Triangle>& low : self(self, from, apex))
          for (const std::vector<Triangle>& high : self(self, apex, to)) {
            std::vector<Triangle>& one = all.emplace_back(low);
            one.insert(one.end(), high.begin(), high.end());
            one.push_back({from, apex, to});
          }
      return all;
    };
    cuts = cut(cut, 0, corners - 1);
  }
  // New edges between faces that both stay: only what has changed reaches others by itself.
  const auto isStill = [&](int face) { return !taken_.kept.contains(face); };
  const auto rank = [&](const std::vector<Triangle>& way) {
    int needed = 0, still = 0;
    for (const auto& [a, b, c] : way)
      for (const auto& [i, k] : {std::pair{a, b}, {b, c}, {a, c}}) {
        // Sides of the polygon are edges that exist already. A cut is counted twice, by the
        // triangles on both its sides, which leaves the order as it is.
        if (k - i == 1 || k - i == corners - 1) continue;
        needed += !isOne_(rim[i].face, rim[k].face);
        still += isStill(rim[i].face) && isStill(rim[k].face);
      }
    return std::pair(needed, still);
  };
  std::stable_sort(cuts.begin(), cuts.end(), [&](const auto& a, const auto& b) { return rank(a) < rank(b); });
  cuts.push_back({});  // all meet in one point
  return cuts;
}

void Gaps::FindWays(Gap& gap) const {
  // Starts from one empty way and extends it by the cuts of rim after rim, so way.cuts[i] belongs
  // to gap.rims[i]. A gap without rims keeps the empty way, in which its lost loops just vanish.
  std::vector<Gap::Way> cuts{{}};
  for (const std::vector<Corner>& rim : gap.rims) {
    std::vector<Gap::Way> more;
    for (const Gap::Way& way : cuts)
      for (const std::vector<Triangle>& cut : CutsOf(rim)) {
        if (more.size() >= kMostWays) break;
        more.push_back(way);
        more.back().cuts.push_back(cut);
      }
    cuts = std::move(more);
  }
  // Two loops alone may be the ends of a band that went.
  if (gap.rims.empty() && gap.lostLoops.size() == 2) {
    const int a = gap.lostLoops[0].first, b = gap.lostLoops[1].first;
    if (a != b && isOne_(a, b)) gap.ways.push_back({.isMerge = true});
  }
  gap.ways.insert(gap.ways.end(), cuts.begin(), cuts.end());
  if (gap.rims.empty() && gap.lostLoops.size() == 2) gap.ways.push_back({.isRing = true});
  // The face of a lost loop may also fill the middle of the gap and meet every face of the rim.
  if (gap.rims.size() == 1 && gap.rims[0].size() > 1)
    for (std::size_t i = 0; i < gap.lostLoops.size(); ++i) gap.ways.push_back({.centre = static_cast<int>(i)});
}

// Looks things up in the old net and writes to the new one, where additions go behind what is
// there, so old indices stay valid in both. One Closer serves all gaps: a dead vertex is then not
// used twice, and new fins gather until Finish.
class Gaps::Closer {
 public:
  Closer(const Gaps& gaps, Net& net) : gaps_(gaps), old_(gaps.net_), net_(net) {}

  bool Close(const Gap& gap, const Gap::Way& way) {
    gap_ = &gap;
    if (way.isRing || way.isMerge) {
      AddRing(way.isMerge);
      return true;
    }
    if (way.centre >= 0) {
      Surround(gap.rims[0], gap.lostLoops[way.centre].first);
      return true;
    }
    for (std::size_t i = 0; i < gap.rims.size(); ++i)
      if (!Cut(gap.rims[i], way.cuts[i])) return false;
    return true;
  }

  // Puts the loops together, then takes out what is needless.
  bool Finish() {
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      Net::Face& face = net_.faces[i];
      if (gaps_.taken_.faces.contains(static_cast<int>(i))) {
        TakeOut(net_, static_cast<int>(i));
        continue;
      }
      for (Net::Loop& loop : face.loops) {
        if (loop.fins.empty()) continue;
        std::vector<Net::Fin> fins;
        for (const Net::Fin& fin : loop.fins) {
          if (gaps_.deadEdges_.contains(fin.edge)) continue;
          fins.push_back(fin);
          // New fins go directly behind the one that arrived at the gap, in the place of the dead
          // ones, so that the loop runs on to the next that stays.
          if (const auto more = behind_.find(KeyOf(fin)); more != behind_.end())
            fins.insert(fins.end(), more->second.begin(), more->second.end());
        }
        loop.fins = std::move(fins);
      }
      std::erase_if(face.loops, [](const Net::Loop& loop) { return loop.fins.empty() && loop.vertex < 0; });
    }
    // This comes before the check below, or a face that gets a new rim would count as one without
    // boundary.
    for (auto& [face, fins] : newLoops_) net_.faces[face].loops.push_back({.fins = fins});
    // Without any boundary only a surface that closes is a face. One that has just lost its rim floats free, in the air
    // or in the material, unless it is all that is left.
    for (std::size_t i = 0; i < net_.faces.size(); ++i) {
      const Net::Face& face = net_.faces[i];
      if (IsGone(face) || !face.loops.empty() || !face.whole) continue;
      const int cls = face.surface->Class();
      if (cls == BX_CLASS_sphere || cls == BX_CLASS_torus) {
        if (old_.faces[i].loops.empty() || IsAlone(face)) continue;
        return false;
      }
      // A kept face must not vanish, so the whole attempt fails; another one without boundary is
      // dropped.
      if (gaps_.taken_.kept.contains(static_cast<int>(i))) return false;
      TakeOut(net_, static_cast<int>(i));
    }
    // AddEdge noted these, as the faces on both sides are one. They had to exist until now for the
    // loops to close.
    for (const int edge : needless_) JoinFaces(net_, edge);
    return true;
  }
  // Those since the last time.
  std::vector<int> TakeVertices() { return std::exchange(vertices_, {}); }

 private:
  bool IsAlone(const Net::Face& face) const {
    const auto isOther = [&](const Net::Face& other) { return &other != &face && !IsGone(other); };
    const kernel::Model& model = kernel::TheModel();
    const std::size_t count = kernel::TagsOf(model, kernel::kFaces, model.Get<kernel::Body>(net_.body)).size();
    // No other face in the net is not enough: a body with more faces than the net has some
    // elsewhere.
    return std::ranges::none_of(net_.faces, isOther) && count <= net_.faces.size();
  }

  // The middle of a rim stands for a place that nothing tells better.
  Vec3 MiddleOf(const std::vector<Corner>& rim) const {
    Vec3 sum;
    for (const Corner& corner : rim)
      sum += old_.vertices[EndOf(old_, corner.in)].point + old_.vertices[StartOf(old_, corner.out)].point;
    return sum / (2.0 * static_cast<double>(rim.size()));
  }

  // A dead vertex serves again, with its tag and as the place to look near.
  int TakeVertex(const std::vector<Corner>& rim, std::initializer_list<int> candidates) {
    // Takes the first candidate that no gap has used yet; -1 stands for none.
    for (const int vertex : candidates)
      if (vertex >= 0 && used_.insert(vertex).second) return vertices_.emplace_back(vertex);
    net_.vertices.push_back({.point = MiddleOf(rim)});
    return vertices_.emplace_back(static_cast<int>(net_.vertices.size()) - 1);
  }

  // A new edge begins with the curve of the longest one that its faces lost here, amid those of both.
  int AddEdge(int left, int right, int start, int end) {
    Net::Edge edge{.start = start, .end = end};
    double longest = 0;
    std::array<std::optional<Vec3>, 2> middles;
    for (const int side : {0, 1}) {
      const int face = side == 0 ? left : right;
      double longestHere = 0;
      for (const Net::Loop& loop : old_.faces[face].loops)
        for (const Net::Fin& fin : loop.fins) {
          const Net::Edge& lost = old_.edges[fin.edge];
          if (!gaps_.deadEdges_.contains(fin.edge) || !lost.curve) continue;
          const double length = lost.curve->ArcLength({lost.t0, lost.t1});
          if (length > longestHere)
            longestHere = length, middles[side] = lost.curve->Point(kernel::Interval{lost.t0, lost.t1}.Middle());
          if (length <= longest) continue;
          longest = length;
          edge.curve = lost.curve, edge.t0 = lost.t0, edge.t1 = lost.t1;
          // The new edge runs forward in the left face and backward in the right. A lost edge that
          // ran forward in the left face thus keeps its direction, one that ran forward in the
          // right is turned.
          edge.forward = lost.forward == (fin.forward == (face == left));
        }
    }
    if (edge.curve && middles[0] && middles[1]) {
      const Vec3 from = edge.curve->Point(kernel::Interval{edge.t0, edge.t1}.Middle());
      // The curve comes from one face and moves halfway to the other's: with middles at x = 0 and
      // x = 4 and the curve from the first, it moves by 2.
      edge.curve = edge.curve->Transformed(kernel::Transform::Translation((*middles[0] + *middles[1]) / 2 - from));
    }
    net_.edges.push_back(edge);
    const int index = static_cast<int>(net_.edges.size()) - 1;
    if (gaps_.isOne_(left, right)) needless_.push_back(index);
    return index;
  }

  void SetEnd(const Net::Fin& fin, int vertex) {
    Net::Edge& edge = net_.edges[fin.edge];
    (fin.forward ? edge.end : edge.start) = vertex;
  }

  bool Cut(const std::vector<Corner>& rim, const std::vector<Triangle>& triangles) {
    const int corners = static_cast<int>(rim.size());
    if (corners == 1) return false;
    if (corners == 2) {
      // A single edge with both ends in the gap becomes a ring without vertices. Otherwise two
      // edges between the same faces meet in one vertex.
      if (rim[0].in.edge == rim[0].out.edge) {
        net_.edges[rim[0].in.edge].start = net_.edges[rim[0].in.edge].end = -1;
        return true;
      }
      const int vertex = TakeVertex(rim, {EndOf(old_, rim[0].in), StartOf(old_, rim[0].out)});
      SetEnd(rim[0].in, vertex), SetEnd(rim[1].in, vertex);
      return true;
    }
    if (triangles.empty()) {
      const int vertex = TakeVertex(rim, {StartOf(old_, rim[0].out)});
      // Each side arrives at just one corner, so this gives every edge of the rim its end.
      for (const Corner& corner : rim) SetEnd(corner.in, vertex);
      return true;
    }
    // Side i lies between corner i and the next one.
    std::map<std::pair<int, int>, int> triangleAt;  // by the way from corner to corner, the triangle on its left
    // A triangle stands for a vertex where three faces meet, a cut for an edge between two. Five
    // corners thus need three vertices and two new edges.
    std::vector<int> vertexOf;
    for (const Triangle& triangle : triangles) {
      std::vector<int> loose;
      for (int i = 0; i < 3; ++i) {
        const int from = triangle[i], to = triangle[(i + 1) % 3];
        triangleAt[{from, to}] = static_cast<int>(vertexOf.size());
        if (to == (from + 1) % corners) loose.push_back(StartOf(old_, rim[from].out));
      }
      // A triangle made of cuts alone has no dead vertex to take over and gets a new one.
      loose.resize(3, -1);
      vertexOf.push_back(TakeVertex(rim, {loose[0], loose[1], loose[2]}));
    }
    // Both corners of a cut come across it, but it is one edge: the first makes it and runs
    // forward, the second backward. With triangles {0, 1, 2} and {0, 2, 3}, corner 0 starts in the
    // second, crosses the cut to corner 2 and stops in the first, as corner 1 is next. Corner 2
    // later crosses the other way; corners 1 and 3 cross nothing.
    std::map<std::pair<int, int>, int> cuts;
    for (int i = 0; i < corners; ++i) {
      const int before = (i + corners - 1) % corners;
      int triangle = triangleAt.at({before, i});
      SetEnd(rim[i].in, vertexOf[triangle]);
      // From triangle to triangle round the corner, until the next side.
      for (int across = ThirdOf(triangles[triangle], before, i); across != (i + 1) % corners;) {
        const int next = triangleAt.at({across, i});
        const auto [cut, isNew] = cuts.try_emplace({std::min(i, across), std::max(i, across)}, 0);
        if (isNew) cut->second = AddEdge(rim[i].face, rim[across].face, vertexOf[triangle], vertexOf[next]);
        behind_[KeyOf(rim[i].in)].push_back({cut->second, isNew});
        triangle = next;
        across = ThirdOf(triangles[next], across, i);
      }
    }
    return true;
  }
  // The sum less two corners leaves the third: {0, 2, 3} without 3 and 0 gives 2.
  static int ThirdOf(const Triangle& triangle, int a, int b) { return triangle[0] + triangle[1] + triangle[2] - a - b; }

  // The face meets every one of the rim.
  void Surround(const std::vector<Corner>& rim, int face) {
    std::vector<int> vertexAt;  // behind each corner
    for (const Corner& corner : rim) vertexAt.push_back(TakeVertex(rim, {StartOf(old_, corner.out)}));
    std::vector<Net::Fin> loop;
    for (std::size_t i = 0; i < rim.size(); ++i) {
      const int before = vertexAt[(i + rim.size() - 1) % rim.size()];
      SetEnd(rim[i].in, before);
      const int edge = AddEdge(rim[i].face, face, before, vertexAt[i]);
      behind_[KeyOf(rim[i].in)].push_back({edge, true});
      // The face runs along the new edges the other way round, so the last comes first: three
      // corners give edges 2, 1, 0, all backward.
      loop.insert(loop.begin(), {edge, false});
    }
    newLoops_.push_back({face, loop});
  }

  void AddRing(bool isMerge) {
    const int left = gap_->lostLoops[0].first, right = gap_->lostLoops[1].first;
    // Without vertices the edge is a ring and makes a whole loop in each of the two faces.
    const int edge = AddEdge(left, right, -1, -1);
    if (isMerge && !gaps_.isOne_(left, right)) needless_.push_back(edge);
    newLoops_.push_back({left, {{edge, true}}});
    newLoops_.push_back({right, {{edge, false}}});
  }

  const Gaps& gaps_;
  const Net& old_;
  Net& net_;
  const Gap* gap_ = nullptr;
  std::set<int> used_;
  // The first is emptied after each gap, the second gathers until Finish.
  std::vector<int> vertices_, needless_;
  std::map<FinKey, std::vector<Net::Fin>> behind_;  // new fins behind those that arrived at the gap
  std::vector<std::pair<int, std::vector<Net::Fin>>> newLoops_;
};

// Reads the number as digits, of which the first gap's changes fastest. For gaps with 3 and 2
// ways, 4 gives 4 % 3 = 1, then 4 / 3 = 1 and 1 % 2 = 1.
Gaps::Choice Gaps::ChoiceOf(int way) const {
  Choice choice;
  for (const Gap& gap : gaps_) {
    const int ways = static_cast<int>(gap.ways.size());
    choice.push_back(way % ways);
    way /= ways;
  }
  return choice;
}

// Answers the vertices used, listed by gap. When it answers nothing, the net may be half changed,
// so each attempt needs a fresh copy of the old one.
std::optional<std::vector<std::vector<int>>> Gaps::Close(const Choice& choice, Net& net) const {
  Closer closer(*this, net);
  std::vector<std::vector<int>> vertices;
  for (std::size_t i = 0; i < gaps_.size(); ++i) {
    if (!closer.Close(gaps_[i], gaps_[i].ways[choice[i]])) return std::nullopt;
    vertices.push_back(closer.TakeVertices());
  }
  return closer.Finish() ? std::optional(vertices) : std::nullopt;
}

}  // namespace toolkit
