#include <map>
#include <set>

#include "kernel/geometry/Intersect.h"
#include "kernel/model/Call.h"
#include "kernel/topology/BoxGrid.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"

namespace kernel {
namespace {

using Fins = std::vector<Net::Fin>;

// Closes loose fins to loops, and finds out which loops bound a face together.
class Looper {
 public:
  Looper(const Net& net, int face, std::span<const Net::Fin> fins)
      : net_(net),
        plain_{net.faces[face].surface.get(), net.faces[face].forward, {}},
        fins_(fins.begin(), fins.end()) {}

  // The largest face first.
  std::vector<std::vector<Fins>> Faces() {
    CollectLoops();
    std::vector<Part> parts;
    std::vector<std::size_t> holes;
    PairWinding(parts);
    for (std::size_t i = 0; i < loops_.size(); ++i) {
      const Sweep& sweep = sweeps_[i];
      if (sweep.Winds()) continue;
      if (sweep.area > 0)
        parts.push_back({{i}, sweep.area});
      else
        holes.push_back(i);
    }
    // On a closed surface holes may bound a face by themselves. Where loops wind, no place lies beyond them all.
    const bool isAllIn = std::ranges::any_of(sweeps_, &Sweep::Winds) || !Closes(*plain_.surface);
    if (parts.empty() || (!holes.empty() && !isAllIn)) parts.push_back({{}, kEndless});
    // The smallest that holds a hole is its face.
    std::stable_sort(parts.begin(), parts.end(), [](const Part& a, const Part& b) { return a.area < b.area; });
    const std::vector<Part> outlines = parts;
    const BoxGrid places = PlacesOf(outlines);
    for (const std::size_t hole : holes) {
      const Vec3 p = PointOn(loops_[hole]);
      std::size_t home = parts.size() - 1;
      for (const int i : places.Meeting(Box::Around(p, kLinear)))
        if (Holds(outlines[i], loops_[hole])) {
          home = static_cast<std::size_t>(i);
          break;
        }
      parts[home].loops.push_back(hole);
    }
    std::vector<std::vector<Fins>> faces;
    if (parts.size() > 1 && parts.back().loops.empty()) parts.pop_back();
    for (auto part = parts.rbegin(); part != parts.rend(); ++part) {
      std::vector<Fins>& loops = faces.emplace_back();
      for (const std::size_t loop : part->loops) loops.push_back(loops_[loop]);
    }
    return faces;
  }

 private:
  struct Part {
    std::vector<std::size_t> loops;
    double area;
  };

  // How a fin leaves a vertex, or comes back to it: its angle in the tangent plane, and how it bends to the left.
  struct Way {
    double angle, bend;
  };
  Way WayOf(const Net::Fin& fin, bool atStart) const {
    const Arc arc = ArcOf(net_, fin);
    Vec3 d[3];
    arc.curve->Evaluate(arc.forward == atStart ? arc.within.low : arc.within.high, 2, d);
    // One frame for all ways at a vertex: their own ends differ in the last digits.
    const Vec3& corner = net_.vertices[atStart ? StartOf(net_, fin) : EndOf(net_, fin)].point;
    const Vec3 normal = plain_.NormalAt(corner);
    const Vec3 along = arc.forward == atStart ? d[1] : -d[1];  // away from the vertex
    const Frame frame(corner, normal, AnyAcross(normal));
    const Vec3 flat = frame.Turned(along);
    return {Angle(flat.x, flat.y), Dot(d[2], Cross(normal, along)) / std::pow(Length(along), 3)};
  }

  // Clockwise from the way back to a way out, in (0, 2 pi].
  static double TurnFrom(const Way& back, const Way& out) {
    constexpr double kSameWay = 1e-7;
    double turn = back.angle - out.angle;
    if (turn < 0) turn += kTurn;
    if (turn > kSameWay && turn < kTurn - kSameWay) return turn;
    // Both start alike: the one that bends more to the left lies counter-clockwise of the other.
    return out.bend < back.bend - 1e-9 ? kSameWay : kTurn;
  }

  void CollectLoops() {
    std::map<int, std::vector<std::size_t>> leaving;  // by vertex
    for (std::size_t i = 0; i < fins_.size(); ++i) {
      const int start = StartOf(net_, fins_[i]);
      if (start >= 0) leaving[start].push_back(i);
    }
    std::vector<char> used(fins_.size());
    for (std::size_t first = 0; first < fins_.size(); ++first) {
      if (used[first]) continue;
      Fins loop;
      for (std::size_t at = first; !used[at];) {
        used[at] = true;
        loop.push_back(fins_[at]);
        const int end = EndOf(net_, fins_[at]);
        if (end < 0) break;
        const std::vector<std::size_t>& choices = leaving[end];
        std::size_t next = fins_.size();
        const Way back = WayOf(fins_[at], false);
        double least = kEndless, leastBend = 0;
        for (const std::size_t choice : choices) {
          if (used[choice] && choice != first) continue;
          const Way out = WayOf(fins_[choice], true);
          const double turn = choices.size() == 1 ? 0 : TurnFrom(back, out);
          // Of ways that start alike the one to the left comes first, turning clockwise.
          if (turn > least + 1e-7 || (turn > least - 1e-7 && out.bend <= leastBend)) continue;
          least = turn, leastBend = out.bend, next = choice;
        }
        Require(next < fins_.size(), BX::Error::CannotDo);  // a fin that leads nowhere
        at = next;
      }
      loops_.push_back(std::move(loop));
    }
    Patch patch = plain_;
    for (const Fins& loop : loops_) patch.loops.push_back(ArcsOf(loop));
    const Steady steady(patch);
    sphere_ = steady.sphere, plain_.surface = &steady.surface;
    for (const std::vector<Arc>& loop : patch.loops) sweeps_.push_back(SweepOn(*plain_.surface, plain_.forward, loop));
  }

  std::vector<Arc> ArcsOf(const Fins& loop) const {
    std::vector<Arc> arcs;
    for (const Net::Fin& fin : loop) arcs.push_back(ArcOf(net_, fin));
    return arcs;
  }

  // The mean over a turn: ways round that do not cross keep their order in it, wherever they start.
  double HeightOf(const Fins& loop, bool inU) const {
    const Domain domain = plain_.surface->Parameters();
    const Range &round = inU ? domain.u : domain.v, &across = inU ? domain.v : domain.u;
    double sum = 0, turned = 0, lastTurn = 0, lastHeight = 0;
    bool isFirst = true;
    for (const Net::Fin& fin : loop) {
      const Arc arc = ArcOf(net_, fin);
      std::vector<double> steps = arc.curve->Steps(arc.within);
      if (!arc.forward) std::reverse(steps.begin(), steps.end());
      for (const double t : steps) {
        const Uv at = plain_.surface->Nearest(arc.curve->Point(t));
        const double turn = isFirst ? 0 : std::remainder((inU ? at.u : at.v) - lastTurn, round.Length());
        const double height = isFirst ? (inU ? at.v : at.u) : across.WrapNear(inU ? at.v : at.u, lastHeight);
        sum += turn * (height + lastHeight) / 2, turned += turn;
        lastTurn = inU ? at.u : at.v, lastHeight = height, isFirst = false;
      }
    }
    return across.Wrap(sum / turned);
  }

  // Loops that wind bound bands: each one that has its face above goes with the next that has it below.
  void PairWinding(std::vector<Part>& parts) const {
    struct Rim {
      double height;
      bool isLow;
      std::size_t loop;
    };
    std::vector<Rim> rims;
    const Domain domain = plain_.surface->Parameters();
    for (std::size_t i = 0; i < loops_.size(); ++i) {
      if (!sweeps_[i].Winds()) continue;
      const bool inU = sweeps_[i].uTurns != 0;
      // Round in v the face lies beside, not above: at lower u it runs down.
      rims.push_back({HeightOf(loops_[i], inU), inU ? sweeps_[i].uTurns > 0 : sweeps_[i].vTurns < 0, i});
    }
    std::stable_sort(rims.begin(), rims.end(), [](const Rim& a, const Rim& b) { return a.height < b.height; });
    // Where two bands share a rim the lower one ends before the upper one begins.
    for (std::size_t i = 1; i < rims.size(); ++i)
      if (rims[i].height - rims[i - 1].height < kLinear && rims[i - 1].isLow && !rims[i].isLow)
        std::swap(rims[i - 1], rims[i]);
    // On a torus a band may pass the start of the parameter.
    if (domain.u.periodic && domain.v.periodic && !rims.empty() && !rims.front().isLow)
      std::rotate(rims.begin(), rims.begin() + 1, rims.end());
    for (std::size_t i = 0; i < rims.size(); ++i) {
      Part part{{rims[i].loop}, kEndless};
      if (rims[i].isLow && i + 1 < rims.size() && !rims[i + 1].isLow) part.loops.push_back(rims[++i].loop);
      // It only tells faces on one surface apart.
      if (part.loops.size() < loops_.size()) part.area = AreaOf(PatchOfLoops(part.loops)).amount;
      parts.push_back(std::move(part));
    }
  }

  Patch PatchOfLoops(const std::vector<std::size_t>& loops) const {
    Patch patch = plain_;
    for (const std::size_t loop : loops) patch.loops.push_back(ArcsOf(loops_[loop]));
    return patch;
  }
  Vec3 PointOn(const Fins& loop) const {
    const Arc arc = ArcOf(net_, loop[0]);
    return arc.curve->Point(arc.within.Middle());
  }
  // By the places of the parts. What goes round a surface, or bulges out of its rim, may hold anything.
  BoxGrid PlacesOf(const std::vector<Part>& parts) const {
    std::vector<Box> boxes;
    std::vector<double> sizes;
    for (const Part& part : parts) {
      if (part.area == kEndless || !IsRuled(*plain_.surface)) {
        boxes.push_back(kEverywhere);
        continue;
      }
      Box& box = boxes.emplace_back();
      for (const std::size_t loop : part.loops)
        for (const Arc& arc : ArcsOf(loops_[loop])) box.Add(BoxOf(*arc.curve, arc.within));
      sizes.push_back(box.Diagonal());
    }
    BoxGrid places(BoxGrid::CellSizeFor(sizes));
    for (std::size_t i = 0; i < boxes.size(); ++i) places.Put(static_cast<int>(i), boxes[i].Grown(kLinear));
    return places;
  }
  // A hole may touch the outline.
  bool Holds(const Part& outline, const Fins& hole) const {
    const Patch patch = PatchOfLoops(outline.loops);
    for (const Arc& arc : ArcsOf(hole))
      for (const double share : {0.5, 0.2, 0.8}) {
        const Holding::Place place = HoldingOf(patch, arc.curve->Point(arc.within.At(share))).place;
        if (place == Holding::In || place == Holding::Off) return place == Holding::In;
      }
    return false;
  }

  const Net& net_;
  Patch plain_;  // the face without its loops
  SurfacePtr sphere_;
  const Fins fins_;
  std::vector<Fins> loops_;
  std::vector<Sweep> sweeps_;
};

}  // namespace

void Reloop(Net& net, int face, std::span<const Net::Fin> fins) {
  Require(net.faces[face].whole);
  const std::vector<std::vector<Fins>> faces = Looper(net, face, fins).Faces();

  // A loop keeps the tag of an old one with which it shares a fin; lone vertices stay.
  std::map<std::pair<int, bool>, int> owners;
  std::vector<Net::Loop> lone;
  for (const Net::Loop& loop : net.faces[face].loops) {
    for (const Net::Fin& fin : loop.fins) owners[{fin.edge, fin.forward}] = loop.tag;
    if (loop.fins.empty()) lone.push_back(loop);
  }
  std::set<int> taken;
  const auto loopOf = [&](const Fins& own) {
    Net::Loop loop;
    loop.fins = own;
    for (const Net::Fin& fin : own) {
      const auto owner = owners.find({fin.edge, fin.forward});
      if (owner == owners.end() || owner->second == 0 || !taken.insert(owner->second).second) continue;
      loop.tag = owner->second;
      break;
    }
    return loop;
  };

  const Net::Face old = net.faces[face];
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (i > 0) {
      Net::Face piece;
      piece.surface = old.surface, piece.forward = old.forward;
      if (old.tag) piece.from = {old.tag};
      net.faces.push_back(std::move(piece));
    }
    Net::Face& target = i == 0 ? net.faces[face] : net.faces.back();
    target.loops.clear();
    for (const Fins& own : faces[i]) target.loops.push_back(loopOf(own));
  }
  for (const Net::Loop& loop : lone) {
    const Vec3 p = net.vertices[loop.vertex].point;
    std::size_t home = face;
    for (std::size_t i = net.faces.size() - faces.size() + 1; i < net.faces.size(); ++i)
      if (HoldingOf(PatchOf(net, static_cast<int>(i)), p)) home = i;
    net.faces[home].loops.push_back(loop);
  }
}

}  // namespace kernel
