#include "toolkit/change/building/Gaps.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <optional>
#include <span>
#include <utility>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Clusters.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

using kernel::Vec3;

namespace {

constexpr int kMostWays = 200;
constexpr int kMostCornersCutAll = 7;
constexpr std::size_t kMostWaysOfGap = 50;  // what closes one is known to be among the first twenty

using FinKey = std::pair<int, bool>;
FinKey KeyOf(const Net::Fin& fin) { return {fin.edge, fin.forward}; }
FinKey MateOf(const Net::Fin& fin) { return {fin.edge, !fin.forward}; }

}  // namespace

Gaps::Gaps(const Net& net, const Taken& taken) : net_(net), taken_(taken) {
  FindDead();
  FindGaps();
  JoinFacingGaps();
  PartHoles();
  for (Gap& gap : gaps_) FindWays(gap);
}

int Gaps::Ways() const {
  int ways = 1;
  for (const Gap& gap : gaps_) ways = std::min<int>(kMostWays, ways * static_cast<int>(gap.ways.size()));
  return ways;
}

bool Gaps::HaveMoreWays() const {
  double ways = 1;
  for (const Gap& gap : gaps_) ways *= static_cast<double>(gap.ways.size());
  return ways > kMostWays;
}

std::vector<int> Gaps::OneOfEachKind() const {
  std::set<std::vector<std::size_t>> kinds;
  std::vector<int> found;
  for (std::size_t gap = 0; gap < gaps_.size(); ++gap) {
    std::vector<std::size_t> kind{gaps_[gap].edges.size()};
    for (const Rim& rim : gaps_[gap].rims) kind.push_back(rim.corners.size());
    if (kinds.insert(kind).second) found.push_back(static_cast<int>(gap));
  }
  return found;
}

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
      const auto isLeft = [&](const Net::Fin& fin) { return !deadEdges_.contains(fin.edge); };
      const auto first = std::ranges::find_if(fins, isLeft);
      if (first == fins.end()) {
        gaps[clusters.Of(edges + fins[0].edge)].rims.push_back({{}, {face, fins}});
        continue;
      }
      std::vector<Net::Fin> around(first, fins.end());
      around.insert(around.end(), fins.begin(), first + 1);
      Corner corner{{face}, *first};
      for (const Net::Fin& fin : std::span(around).subspan(1)) {
        if (!isLeft(fin)) {
          corner.lost.push_back(fin);
          continue;
        }
        corner.out = fin;
        const int end = EndOf(net_, corner.in);
        if (end >= 0 && deadVertices_.contains(end)) corners[KeyOf(corner.in)] = {clusters.Of(end), corner};
        corner = {{face}, fin};
      }
    }
  }
  while (!corners.empty()) {
    Rim rim;
    const int gap = corners.begin()->second.first;
    for (auto at = corners.begin(); at != corners.end();) {
      rim.corners.push_back(at->second.second);
      corners.erase(at);
      at = corners.find(MateOf(rim.corners.back().out));
    }
    gaps[gap].rims.push_back(std::move(rim));
  }
  for (const int edge : deadEdges_)
    if (const auto gap = gaps.find(clusters.Of(edges + edge)); gap != gaps.end()) gap->second.edges.insert(edge);
  for (auto& [cluster, gap] : gaps) gaps_.push_back(std::move(gap));
}

// Two gaps are one where all that ends at them on one side goes on on the other, as the sides and floors of two pockets
// beyond the wall between them. Where the room becomes an angled one, some meet others there instead.
void Gaps::JoinFacingGaps() {
  std::vector<char> closesOver;
  for (const Gap& gap : gaps_) closesOver.push_back(gap.rims.size() != 1 || ClosesOver(gap.rims[0]));
  std::vector<Gap> joined;
  for (std::size_t i = 0; i < gaps_.size(); ++i) {
    if (gaps_[i].rims.empty()) continue;  // it has joined an earlier one
    Gap& gap = joined.emplace_back(std::move(gaps_[i]));
    for (std::size_t k = i + 1; k < gaps_.size() && gap.rims.size() == 1; ++k) {
      if (gaps_[k].rims.size() != 1 || (closesOver[i] && closesOver[k])) continue;
      if (!GoOnInEachOther(gap.rims[0], gaps_[k].rims[0])) continue;
      gap.rims.push_back(std::exchange(gaps_[k].rims, {})[0]);
      gap.edges.merge(gaps_[k].edges);
      break;
    }
  }
  gaps_ = std::move(joined);
}

// A way joins two rims at most, so holes that go on beyond a gap, as through a slot, are gaps of their own.
void Gaps::PartHoles() {
  std::vector<Gap> holes;
  for (Gap& gap : gaps_) {
    std::vector<Rim>& rims = gap.rims;
    for (std::size_t i = 0; i < rims.size(); ++i) {
      const auto beyond = std::find_if(rims.begin() + i + 1, rims.end(),
                                       [&](const Rim& rim) { return GoOnInEachOther(rims[i], rim, true); });
      if (beyond == rims.end() || rims.size() == 2) continue;
      Gap& hole = holes.emplace_back();
      hole.rims = {rims[i], *beyond};
      for (const Rim& rim : hole.rims) {
        std::vector<Stretch> stretches(rim.corners.begin(), rim.corners.end());
        stretches.push_back(rim.loop);
        for (const Stretch& stretch : stretches)
          for (const Net::Fin& fin : stretch.lost) hole.edges.insert(gap.edges.extract(fin.edge));
      }
      rims.erase(beyond), rims.erase(rims.begin() + i--);
    }
  }
  std::ranges::move(holes, std::back_inserter(gaps_));
}

bool Gaps::AreOne(int face, int other) const {
  return face == other || FacingOf(net_.faces[face], net_.faces[other]) == kernel::Facing::Same;
}

bool Gaps::GoOnInEachOther(const Rim& first, const Rim& second, bool altogether) const {
  const std::vector<Corner>&a = first.corners, &b = second.corners;
  if (a.size() != b.size()) return false;
  const auto tangentAtStart = [](const kernel::Arc& arc) {
    return arc.Tangent(arc.forward ? arc.within.low : arc.within.high);
  };
  if (a.empty()) {
    if (!AreOne(first.loop.face, second.loop.face)) return false;
    const kernel::Arc from = ArcOf(net_, first.loop.lost[0]), to = ArcOf(net_, second.loop.lost[0]);
    const Vec3 out = OutwardAt(net_.faces[first.loop.face], from.Start());
    return Dot(Cross(out, tangentAtStart(from)), to.Start() - from.Start()) < 0;
  }
  std::size_t alike = 0;
  const Seam pairs = SeamsOf({.rims = {first, second}}, 0, 1).front();
  for (const auto& [spoke, other] : pairs.ends) {
    const Corner &own = a[spoke], &next = a[(spoke + 1) % a.size()], &beyond = b[other],
                 &nextBeyond = b[(other + 1) % b.size()];
    if (!AreOne(own.face, nextBeyond.face)) continue;
    ++alike;
    if (!AreOne(next.face, beyond.face)) continue;
    const kernel::Arc from = ArcOf(net_, own.out), to = ArcOf(net_, beyond.out);
    const Vec3 way = to.Start() - from.Start();
    if (Dot(tangentAtStart(from), way) >= 0 || Dot(tangentAtStart(to), way) <= 0) return false;
  }
  const bool isRoom = a.size() >= 4 && alike >= 2;  // floor and top at least
  return alike == a.size() || (isRoom && !altogether);
}

// Every way to cut a polygon of up to seven corners. Of a larger one those that first cut it between faces on one
// surface, and those in which all cuts meet at a corner, or join what stands on either side of it, as of a chain that
// has lost a link. Cuts between faces on one surface come first: they need no edge. Then those in which the changed
// faces meet the others.
std::vector<std::vector<Gaps::Triangle>> Gaps::CutsOf(const std::vector<Corner>& rim) const {
  const int corners = static_cast<int>(rim.size());
  std::vector<std::vector<Triangle>> cuts;
  if (corners < 3) return {{}};
  if (corners == 3) return {{{0, 1, 2}}};
  std::vector<int> all(corners);
  std::iota(all.begin(), all.end(), 0);
  if (corners > kMostCornersCutAll) {
    cuts = CutsBetween(PairsAlike(rim), all);
    const auto add = [&](std::vector<Triangle>& way, int a, int b, int c) {
      Triangle triangle{a % corners, b % corners, c % corners};
      std::sort(triangle.begin(), triangle.end());
      way.push_back(triangle);
    };
    for (int at = 0; at < corners; ++at) {
      std::vector<Triangle>& fan = cuts.emplace_back();
      for (int i = 1; i + 1 < corners; ++i) add(fan, at, at + i, at + i + 1);
    }
    for (int at = 0; at < corners; ++at) {
      std::vector<Triangle>& ladder = cuts.emplace_back();
      for (int low = at + corners - 1, high = at; high + 1 < low; ++high) {
        add(ladder, low, high, high + 1);
        if (high + 2 < low) add(ladder, low, high + 1, low - 1), --low;
      }
    }
  } else {
    cuts = AllCutsOf(all);
  }
  std::erase_if(cuts, [&](const std::vector<Triangle>& way) {
    return std::ranges::any_of(way, [&](const Triangle& triangle) {
      const auto [a, b, c] = triangle;
      return !MayMeet(rim[a].face, rim[b].face) || !MayMeet(rim[b].face, rim[c].face) ||
             !MayMeet(rim[a].face, rim[c].face);
    });
  });
  // New edges between faces that both stay: only what has changed reaches others by itself.
  const auto isStill = [&](int face) { return !taken_.kept.contains(face); };
  const auto rank = [&](const std::vector<Triangle>& way) {
    int needed = 0, still = 0;
    for (const auto& [a, b, c] : way)
      for (const auto& [i, k] : {std::pair{a, b}, {b, c}, {a, c}}) {
        if (k - i == 1 || k - i == corners - 1) continue;
        needed += !AreOne(rim[i].face, rim[k].face);
        still += isStill(rim[i].face) && isStill(rim[k].face);
      }
    return std::pair(needed, still);
  };
  std::stable_sort(cuts.begin(), cuts.end(), [&](const auto& a, const auto& b) { return rank(a) < rank(b); });
  cuts.push_back({});  // all meet in one point
  return cuts;
}

// Parallel planes do not.
bool Gaps::MayMeet(int face, int other) const {
  const auto* plane = kernel::As<kernel::Plane>(net_.faces[face].surface);
  const auto* beyond = kernel::As<kernel::Plane>(net_.faces[other].surface);
  return !plane || !beyond || Length(Cross(plane->frame.z, beyond->frame.z)) > kernel::kLinear ||
         std::abs(plane->Height(beyond->frame.origin)) < kernel::kLinear;
}

// Of a polygon with some corners, ascending.
std::vector<std::vector<Gaps::Triangle>> Gaps::AllCutsOf(std::span<const int> corners) {
  if (corners.size() < 3) return {{}};
  std::vector<std::vector<Triangle>> all;
  for (std::size_t apex = 1; apex + 1 < corners.size(); ++apex)
    for (const std::vector<Triangle>& low : AllCutsOf(corners.first(apex + 1)))
      for (const std::vector<Triangle>& high : AllCutsOf(corners.subspan(apex))) {
        std::vector<Triangle>& one = all.emplace_back(low);
        one.insert(one.end(), high.begin(), high.end());
        one.push_back({corners.front(), corners[apex], corners.back()});
      }
  return all;
}

// Corners whose faces lie on one surface, those first that go on in each other over the shortest gap.
std::vector<std::pair<int, int>> Gaps::PairsAlike(const std::vector<Corner>& rim) const {
  const int corners = static_cast<int>(rim.size());
  std::vector<std::pair<Vec3, Vec3>> ends;  // of what each face lost
  for (const Corner& corner : rim) ends.emplace_back(ArcOf(net_, corner.in).End(), ArcOf(net_, corner.out).Start());
  std::vector<std::pair<double, std::pair<int, int>>> pairs;
  for (int i = 0; i < corners; ++i)
    for (int k = i + 2; k < corners; ++k) {
      if (!AreOne(rim[i].face, rim[k].face)) continue;
      const double way = std::min(Distance(ends[i].first, ends[k].second), Distance(ends[i].second, ends[k].first));
      pairs.push_back({way, {i, k}});
    }
  std::ranges::stable_sort(pairs, {}, [](const auto& pair) { return pair.first; });
  std::vector<std::pair<int, int>> sorted;
  for (const auto& [way, pair] : pairs) sorted.push_back(pair);
  return sorted;
}

// Of a polygon with some corners, ascending, that is first parted between pairs. None where a part stays too large.
std::vector<std::vector<Gaps::Triangle>> Gaps::CutsBetween(std::span<const std::pair<int, int>> pairs,
                                                           std::span<const int> corners) {
  const auto isBeside = [&](std::ptrdiff_t a, std::ptrdiff_t b) {
    return b - a < 2 || b - a > std::ssize(corners) - 2;
  };
  for (std::size_t i = 0; i < pairs.size(); ++i) {
    const auto low = std::ranges::lower_bound(corners, pairs[i].first),
               high = std::ranges::lower_bound(corners, pairs[i].second);
    if (high == corners.end() || *low != pairs[i].first || *high != pairs[i].second) continue;
    if (isBeside(low - corners.begin(), high - corners.begin())) continue;
    std::vector<int> outer(corners.begin(), low + 1);
    outer.insert(outer.end(), high, corners.end());
    const std::span<const std::pair<int, int>> left = pairs.subspan(i + 1);
    const std::vector<std::vector<Triangle>> within = CutsBetween(left, {low, high + 1}),
                                             around = CutsBetween(left, outer);
    std::vector<std::vector<Triangle>> ways;
    for (const std::vector<Triangle>& a : within)
      for (const std::vector<Triangle>& b : around) {
        if (ways.size() == kMostWaysOfGap) return ways;
        ways.emplace_back(a).insert(ways.back().end(), b.begin(), b.end());
      }
    return ways;
  }
  return std::ssize(corners) <= kMostCornersCutAll ? AllCutsOf(corners) : std::vector<std::vector<Triangle>>();
}

// Whether what is left round a rim closes over it as if nothing had been there: a face over a hole in it, or edges that
// aim at each other. What ends there, as a tube or a lid does, has to meet something else.
bool Gaps::ClosesOver(const Rim& rim) const {
  if (rim.corners.empty()) {
    const Net::Face& face = net_.faces[rim.loop.face];
    kernel::Patch patch{face.surface.get(), face.forward, {{}}};
    for (const Net::Fin& fin : rim.loop.lost) patch.loops[0].push_back(ArcOf(net_, fin));
    return SweepOf(patch, patch.loops[0]).IsHole();
  }
  constexpr double kTip = 1.1 * kernel::kPi;  // angles round a tip have less in all, those on a flat place twice pi
  double angle = 0;
  for (const Corner& corner : rim.corners) {
    const kernel::Arc in = ArcOf(net_, corner.in), out = ArcOf(net_, corner.out);
    const Vec3 arrives = in.Tangent(in.forward ? in.within.high : in.within.low),
               leaves = out.Tangent(out.forward ? out.within.low : out.within.high);
    if (!corner.lost.empty() && Dot(out.Start() - in.End(), arrives + leaves) < kernel::kLinear) return false;
    angle += std::acos(std::clamp(-Dot(arrives, leaves), -1.0, 1.0));
  }
  return angle > kTip;
}

// How the spokes of two rims may follow each other: pairs that meet in one place if there are as many on both sides,
// else each by itself, where it lies along the first rim.
std::vector<Gaps::Seam> Gaps::SeamsOf(const Gap& gap, int first, int second) const {
  const std::vector<Corner>&a = gap.rims[first].corners, &b = gap.rims[second].corners;
  const int aCount = static_cast<int>(a.size()), bCount = static_cast<int>(b.size());
  const auto endOf = [this](const Corner& corner) { return ArcOf(net_, corner.out).Start(); };
  std::vector<Seam> seams;
  if (aCount > 0 && aCount == bCount) {
    std::vector<double> ways(aCount);
    for (int shift = 0; shift < aCount; ++shift)
      for (int i = 0; i < aCount; ++i) ways[shift] += Distance(endOf(a[i]), endOf(b[(shift - i + aCount) % aCount]));
    const int shift = static_cast<int>(std::ranges::min_element(ways) - ways.begin());
    Seam& pairs = seams.emplace_back(first, second);
    for (int i = 0; i < aCount; ++i) pairs.ends.push_back({i, (shift - i + aCount) % aCount});
  }

  using Place = std::pair<int, double>;  // a corner of the first rim, and how far along what was lost there
  const auto placeOf = [&](const Vec3& p) {
    Place nearest;
    double least = kernel::kEndless;
    for (int i = 0; i < aCount; ++i) {
      double passed = 0;
      for (const Net::Fin& fin : a[i].lost) {
        const kernel::Arc arc = ArcOf(net_, fin);
        if (!arc.curve) continue;
        const double t = arc.curve->Nearest(p, arc.within), distance = Distance(p, arc.curve->Point(t));
        const kernel::Interval before{arc.forward ? arc.within.low : t, arc.forward ? t : arc.within.high};
        if (distance < least) least = distance, nearest = {i, passed + arc.curve->ArcLength(before)};
        passed += arc.curve->ArcLength(arc.within);
      }
    }
    return nearest;
  };
  std::vector<std::pair<Place, std::pair<int, int>>> ends;
  for (int i = 0; i < aCount; ++i) ends.push_back({{i, kernel::kEndless}, {i, -1}});
  // Several may end over one place, as those of a rib: they follow each other there as they do round their own rim.
  std::vector<Place> places;
  for (const Corner& corner : b) places.push_back(placeOf(endOf(corner)));
  int next = static_cast<int>(std::ranges::min_element(places) - places.begin());
  for (int i = 1; i < bCount && places[(next + 1) % bCount] == places[next]; ++i) next = (next + 1) % bCount;
  for (int i = 0; i < bCount; ++i, next = (next + bCount - 1) % bCount) ends.push_back({places[next], {-1, next}});
  std::ranges::stable_sort(ends, {}, [](const auto& end) { return end.first; });
  Seam& seam = seams.emplace_back(first, second);
  for (const auto& [place, end] : ends) seam.ends.push_back(end);
  return seams;
}

// A face that nobody took out stays wherever it finds a boundary: rims that do not close over by themselves meet
// others first. Only when that fails a face may go for want of one.
void Gaps::FindWays(Gap& gap) const {
  const int count = static_cast<int>(gap.rims.size());
  std::vector<std::vector<std::vector<Triangle>>> cutsOf;  // by rim
  for (const Rim& rim : gap.rims) cutsOf.push_back(CutsOf(rim.corners));
  const std::vector<std::vector<Triangle>> none{{}};
  // All rims but those of a seam close by themselves.
  const auto add = [&](const std::optional<Seam>& seam, const std::optional<Inlet>& inlet = {}) {
    std::vector<Gap::Way> ways{{.seam = seam, .inlet = inlet}};
    for (int rim = 0; rim < count; ++rim) {
      const bool isInSeam = seam && (rim == seam->first || rim == seam->second);
      std::vector<Gap::Way> more;
      for (const Gap::Way& way : ways)
        for (const std::vector<Triangle>& cut : isInSeam ? none : cutsOf[rim]) {
          if (gap.ways.size() + more.size() >= kMostWaysOfGap) break;
          more.push_back(way);
          more.back().cuts.push_back(cut);
        }
      ways = std::move(more);
    }
    gap.ways.insert(gap.ways.end(), ways.begin(), ways.end());
  };
  std::vector<char> closesOver;
  if (count > 1)
    for (const Rim& rim : gap.rims) closesOver.push_back(ClosesOver(rim));
  const auto addSeams = [&](bool areNeeded) {
    for (int i = 0; i < count; ++i)
      for (int k = i + 1; k < count && gap.ways.size() < kMostWaysOfGap; ++k) {
        const bool isSame = gap.rims[i].corners.empty() && gap.rims[i].loop.face == gap.rims[k].loop.face;
        if (isSame || areNeeded == (closesOver[i] && closesOver[k])) continue;
        for (const Seam& seam : SeamsOf(gap, i, k)) add(seam);
      }
  };
  addSeams(true);
  add(std::nullopt);
  addSeams(false);
  for (int i = 0; i < count; ++i)
    for (int k = 0; k < count && gap.rims[i].corners.empty(); ++k)
      for (int corner = 0; corner < std::ssize(gap.rims[k].corners); ++corner) add(std::nullopt, Inlet{i, k, corner});
}

double Gaps::LengthOf(int edge) const {
  const auto [known, isNew] = lengths_.try_emplace(edge, 0);
  const Net::Edge& own = net_.edges[edge];
  if (isNew && own.curve) known->second = own.curve->ArcLength({own.t0, own.t1});
  return known->second;
}

class Gaps::Closer {
 public:
  Closer(const Gaps& gaps, Net& net) : gaps_(gaps), old_(gaps.net_), net_(net) {}

  bool Close(const Gap& gap, const Gap::Way& way) {
    gap_ = &gap;
    if (way.seam) Join(*way.seam);
    if (way.inlet) {
      const Stretch &loop = gap.rims[way.inlet->rim].loop,
                    &around = gap.rims[way.inlet->other].corners[way.inlet->corner];
      AddRing(loop, {.face = around.face});
    }
    for (int i = 0; i < static_cast<int>(gap.rims.size()); ++i) {
      const bool isInSeam = way.seam && (i == way.seam->first || i == way.seam->second);
      if (!isInSeam && !gap.rims[i].corners.empty() && !Cut(gap.rims[i].corners, way.cuts[i])) return false;
    }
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
          if (const auto more = behind_.find(KeyOf(fin)); more != behind_.end())
            fins.insert(fins.end(), more->second.begin(), more->second.end());
        }
        loop.fins = std::move(fins);
      }
      std::erase_if(face.loops, [](const Net::Loop& loop) { return loop.fins.empty() && loop.vertex < 0; });
    }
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
      if (gaps_.taken_.kept.contains(static_cast<int>(i))) return false;
      TakeOut(net_, static_cast<int>(i));
    }
    for (const int edge : needless_) JoinFaces(net_, edge);
    return true;
  }
  // Those since the last time.
  Closing TakeClosing() { return std::exchange(closing_, {}); }

 private:
  bool IsAlone(const Net::Face& face) const {
    const auto isOther = [&](const Net::Face& other) { return &other != &face && !IsGone(other); };
    const kernel::Model& model = kernel::TheModel();
    const std::size_t count = kernel::TagsOf(model, kernel::kFaces, model.Get<kernel::Body>(net_.body)).size();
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
    for (const int vertex : candidates)
      if (vertex >= 0 && used_.insert(vertex).second) return closing_.vertices.emplace_back(vertex);
    net_.vertices.push_back({.point = MiddleOf(rim)});
    return closing_.vertices.emplace_back(static_cast<int>(net_.vertices.size()) - 1);
  }

  double LengthOf(const Net::Fin& fin) const { return gaps_.LengthOf(fin.edge); }
  double LengthOf(const Stretch& stretch) const {
    double length = 0;
    for (const Net::Fin& fin : stretch.lost) length += LengthOf(fin);
    return length;
  }
  // Null when nothing was lost, as where only a vertex went.
  const Net::Fin* LongestOf(const Stretch& stretch) const {
    const auto longest = std::ranges::max_element(stretch.lost, {}, [this](const auto& fin) { return LengthOf(fin); });
    return longest == stretch.lost.end() ? nullptr : &*longest;
  }
  // An edge that runs as a lost one did, with the face that lost it on its left or its right.
  Net::Edge EdgeLike(const Net::Fin& fin, bool isLeft) const {
    const Net::Edge& lost = old_.edges[fin.edge];
    return {.curve = lost.curve, .forward = lost.forward == (fin.forward == isLeft), .t0 = lost.t0, .t1 = lost.t1};
  }
  int AddEdge(Net::Edge edge, const Stretch& left, const Stretch& right, int start, int end) {
    edge.start = start, edge.end = end;
    net_.edges.push_back(edge);
    const int index = static_cast<int>(net_.edges.size()) - 1;
    if (gaps_.AreOne(left.face, right.face)) needless_.push_back(index);
    return index;
  }

  // It begins with the curve of the longest edge that its faces lost here, amid those of both.
  int AddAcross(const Stretch& left, const Stretch& right, int start, int end) {
    const Net::Fin *const a = LongestOf(left), *const b = LongestOf(right);
    if (!a && !b) return AddEdge({}, left, right, start, end);
    const bool isLeft = a && (!b || LengthOf(*a) >= LengthOf(*b));
    Net::Edge edge = EdgeLike(isLeft ? *a : *b, isLeft);
    if (a && b && edge.curve && old_.edges[a->edge].curve && old_.edges[b->edge].curve) {
      const auto middleOf = [this](const Net::Fin& fin) {
        const Net::Edge& lost = old_.edges[fin.edge];
        return lost.curve->Point(IntervalOf(lost).Middle());
      };
      const Vec3 way = (middleOf(isLeft ? *b : *a) - middleOf(isLeft ? *a : *b)) / 2;
      edge.curve = edge.curve->Transformed(kernel::Transform::Translation(way));
    }
    return AddEdge(edge, left, right, start, end);
  }

  // It begins with all that was lost by the face that lost less, and so lies beside the other one all along.
  int AddAlong(const Stretch& left, const Stretch& right, int start, int end) {
    const double a = LengthOf(left), b = LengthOf(right);
    const bool isLeft = a > 0 && (b == 0 || a <= b);
    const Stretch& own = isLeft ? left : right;
    const Net::Fin* const longest = LongestOf(own);
    if (!longest) return AddEdge({}, left, right, start, end);
    Net::Edge edge = EdgeLike(*longest, isLeft);
    const Vec3 first = ArcOf(old_, own.lost.front()).Start(), last = ArcOf(old_, own.lost.back()).End();
    const kernel::Range range = edge.curve->Parameters();
    const auto liesOn = [&](const Vec3& p) { return SamePoint(p, edge.curve->Point(edge.curve->Nearest(p))); };
    if (range.periodic && !SamePoint(first, last) && liesOn(first) && liesOn(last)) {
      const bool isAlong = old_.edges[longest->edge].forward == longest->forward;
      const double middle = (edge.t0 + edge.t1) / 2;
      edge.t1 = range.Wrap(edge.curve->Nearest(isAlong ? last : first), middle);
      edge.t0 = range.Wrap(edge.curve->Nearest(isAlong ? first : last), middle) - range.Length();
    }
    return AddEdge(edge, left, right, start, end);
  }

  void SetEnd(const Net::Fin& fin, int vertex) {
    Net::Edge& edge = net_.edges[fin.edge];
    (fin.forward ? edge.end : edge.start) = vertex;
  }

  bool Cut(const std::vector<Corner>& rim, const std::vector<Triangle>& triangles) {
    const int corners = static_cast<int>(rim.size());
    if (corners == 1) return false;
    if (corners == 2) {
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
      for (const Corner& corner : rim) SetEnd(corner.in, vertex);
      return true;
    }
    // Side i lies between corner i and the next one.
    std::map<std::pair<int, int>, int> triangleAt;  // by the way from corner to corner, the triangle on its left
    std::vector<int> vertexOf;
    for (const Triangle& triangle : triangles) {
      std::vector<int> loose;
      for (int i = 0; i < 3; ++i) {
        const int from = triangle[i], to = triangle[(i + 1) % 3];
        triangleAt[{from, to}] = static_cast<int>(vertexOf.size());
        if (to == (from + 1) % corners) loose.push_back(StartOf(old_, rim[from].out));
      }
      loose.resize(3, -1);
      vertexOf.push_back(TakeVertex(rim, {loose[0], loose[1], loose[2]}));
    }
    std::map<std::pair<int, int>, int> cuts;
    for (int i = 0; i < corners; ++i) {
      const int before = (i + corners - 1) % corners;
      int triangle = triangleAt.at({before, i});
      SetEnd(rim[i].in, vertexOf[triangle]);
      // From triangle to triangle round the corner, until the next side.
      for (int across = ThirdOf(triangles[triangle], before, i); across != (i + 1) % corners;) {
        const int next = triangleAt.at({across, i});
        const auto [cut, isNew] = cuts.try_emplace({std::min(i, across), std::max(i, across)}, 0);
        if (isNew) cut->second = AddAcross(rim[i], rim[across], vertexOf[triangle], vertexOf[next]);
        behind_[KeyOf(rim[i].in)].push_back({cut->second, isNew});
        triangle = next;
        across = ThirdOf(triangles[next], across, i);
      }
    }
    return true;
  }
  static int ThirdOf(const Triangle& triangle, int a, int b) { return triangle[0] + triangle[1] + triangle[2] - a - b; }

  void AddRing(const Stretch& left, const Stretch& right) {
    const int edge = closing_.rings.emplace_back(AddAlong(left, right, -1, -1));
    newLoops_.push_back({left.face, {{edge, true}}});
    newLoops_.push_back({right.face, {{edge, false}}});
  }

  void Join(const Seam& seam) {
    const Rim &first = gap_->rims[seam.first], &second = gap_->rims[seam.second];
    const int count = static_cast<int>(seam.ends.size());
    if (count == 0) return AddRing(first.loop, second.loop);
    // The corner behind each end, and so beside the new edge there.
    const auto cornersOf = [&](const Rim& rim, bool isFirst) {
      std::vector<int> corners(count, -1);
      const int size = static_cast<int>(rim.corners.size());
      for (int i = 0, corner = -1; i < 2 * count; ++i) {
        const int spoke = isFirst ? seam.ends[i % count].first : seam.ends[i % count].second;
        if (spoke >= 0) corner = isFirst ? (spoke + 1) % size : spoke;
        corners[i % count] = corner;
      }
      return corners;
    };
    const std::vector<int> firstCorners = cornersOf(first, true), secondCorners = cornersOf(second, false);
    std::vector<int> vertices;
    for (const auto& [a, b] : seam.ends) {
      std::vector<Corner> met;
      if (a >= 0) met.push_back(first.corners[a]);
      if (b >= 0) met.push_back(second.corners[b]);
      const int vertex = TakeVertex(met, {StartOf(old_, met.front().out), StartOf(old_, met.back().out)});
      for (const Corner& corner : met) SetEnd({corner.out.edge, !corner.out.forward}, vertex);
      vertices.push_back(vertex);
    }
    const auto besideEdge = [](const Rim& rim, int corner) -> const Stretch& {
      if (corner < 0) return rim.loop;
      return rim.corners[corner];
    };
    std::vector<int> edges;
    for (int i = 0; i < count; ++i)
      edges.push_back(AddAlong(besideEdge(first, firstCorners[i]), besideEdge(second, secondCorners[i]), vertices[i],
                               vertices[(i + 1) % count]));
    const auto putInto = [&](const Rim& rim, const std::vector<int>& corners, bool isFirst) {
      // From a spoke on, so that what lies in one corner stands together.
      int from = 0;
      while (!rim.corners.empty() && (isFirst ? seam.ends[from].first : seam.ends[from].second) < 0) ++from;
      std::vector<Net::Fin> loop;
      for (int i = 0; i < count; ++i) {
        const int at = (from + i) % count;
        std::vector<Net::Fin>& fins = rim.corners.empty() ? loop : behind_[KeyOf(rim.corners[corners[at]].in)];
        fins.insert(isFirst ? fins.end() : fins.begin(), {edges[at], isFirst});
      }
      if (!loop.empty()) newLoops_.push_back({rim.loop.face, loop});
    };
    putInto(first, firstCorners, true), putInto(second, secondCorners, false);

    // Faces of one surface that were parted in other places on either side become one altogether.
    const auto dropSpokes = [&](const Rim& rim) {
      for (std::size_t i = 0; i < rim.corners.size(); ++i)
        if (gaps_.AreOne(rim.corners[i].face, rim.corners[(i + 1) % rim.corners.size()].face))
          needless_.push_back(rim.corners[i].out.edge);
    };
    const auto isPair = [](const auto& end) { return end.first >= 0 && end.second >= 0; };
    if (gaps_.AreOne(besideEdge(first, firstCorners[0]).face, besideEdge(second, secondCorners[0]).face) &&
        !std::ranges::all_of(seam.ends, isPair))
      dropSpokes(first), dropSpokes(second);
  }

  const Gaps& gaps_;
  const Net& old_;
  Net& net_;
  const Gap* gap_ = nullptr;
  std::set<int> used_;
  Closing closing_;
  std::vector<int> needless_;
  std::map<FinKey, std::vector<Net::Fin>> behind_;  // new fins behind those that arrived at the gap
  std::vector<std::pair<int, std::vector<Net::Fin>>> newLoops_;
};

Gaps::Choice Gaps::ChoiceOf(int way) const {
  Choice choice;
  for (const Gap& gap : gaps_) {
    const int ways = static_cast<int>(gap.ways.size());
    choice.push_back(way % ways);
    way /= ways;
  }
  return choice;
}

std::optional<std::vector<Gaps::Closing>> Gaps::Close(const Choice& choice, Net& net) const {
  Closer closer(*this, net);
  std::vector<Closing> closings;
  for (std::size_t i = 0; i < gaps_.size(); ++i) {
    if (!closer.Close(gaps_[i], gaps_[i].ways[choice[i]])) return std::nullopt;
    closings.push_back(closer.TakeClosing());
  }
  return closer.Finish() ? std::optional(closings) : std::nullopt;
}

}  // namespace toolkit
