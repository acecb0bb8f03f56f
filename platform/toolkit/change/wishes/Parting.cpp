/*
 * Separates moving faces from edges that they share with faces that stay, where a third face that
 * stays has to come between the two. Run treats a single spot: it puts the rim in place of the
 * foot in the loop of the face beneath, and Part then copies the rim's edges and corners and
 * closes a new loop round the foot. This leaves the Around that was read before out of date, so
 * PartFromRims reads a new one after each success and goes on until no face yields. HangsOnRims
 * changes nothing; it reports moving edges that lie on the curve of a rim without being the same
 * edge.
 */
#include "toolkit/change/wishes/Parting.h"

#include <algorithm>
#include <map>
#include <set>

#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

using namespace kernel;

namespace {

using Fins = std::vector<Net::Fin>;

// A negative index stands for a side without a face. An identity counts as staying, just like no
// motion at all.
bool Moves(const Motions& motions, int face) { return face >= 0 && motions[face] && !motions[face]->IsIdentity(); }

// Good for one parting: around_ describes the net as it was before Part changed it.
class Parting {
 public:
  Parting(Net& net, const Motions& motions, const Around& around) : net_(net), motions_(motions), around_(around) {}

  // Whether something has parted from the rim of a face.
  bool Run(int face) {
    if (Moves(face)) return false;
    const auto isFoot = [&](const Net::Fin& fin) { return Moves(around_.sides[fin.edge].Other(face)); };
    for (Net::Loop& loop : net_.faces[face].loops) {
      // What stands on the face, from the rim to the rim.
      const auto rim = std::ranges::find_if_not(loop.fins, isFoot);
      // A loop that is foot all round already encloses what stands there, and one without any foot
      // carries nothing.
      if (rim == loop.fins.end() || std::ranges::none_of(loop.fins, isFoot)) continue;
      // Turned to begin at the rim, so that a foot that wraps round the end of the list becomes
      // one run: with m for foot and s for the rest, m s s m becomes s s m m.
      Fins fins(rim, loop.fins.end());
      fins.insert(fins.end(), loop.fins.begin(), rim);
      const auto first = std::ranges::find_if(fins, isFoot), last = std::find_if_not(first, fins.end(), isFoot);
      const Fins foot(first, last);
      // Runs from the start of the foot to its end, so it can take the foot's place in the loop
      // without a gap.
      const Fins along = AlongRim(face, EndOf(net_, foot.back()), StartOf(net_, foot.front()));
      if (along.empty()) continue;
      const auto place = fins.erase(first, last);
      fins.insert(place, along.begin(), along.end());
      loop.fins = fins;
      Part(face, foot, along);
      return true;
    }
    return false;
  }

 private:
  bool Moves(int face) const { return toolkit::Moves(motions_, face); }

  // The edges between what moves and what stays that lead from one corner to another on a face, as its fins from the
  // second corner to the first. None when they do not, or when what moves does not come away from them over the face.
  Fins AlongRim(int face, int from, int to) const {
    Fins along;
    // Built from the back: the fin found ends at the current corner and goes in front, and its
    // start is the next corner. The test for an empty list makes the walk take a first step even
    // when both corners are the same.
    for (int at = from; at != to || along.empty();) {
      const auto leadsOn = [&](int edge) {
        const auto [left, right] = around_.sides[edge];
        const bool isBetween = left >= 0 && right >= 0 && left != face && right != face && Moves(left) != Moves(right);
        // The edge added last touches this corner as well and would lead straight back.
        return isBetween && !net_.edges[edge].fixed && (along.empty() || edge != along.front().edge) &&
               ComesAway(face, {edge, net_.edges[edge].end == at});
      };
      const auto edge = std::ranges::find_if(around_.edges[at], leadsOn);
      // When there are as many fins as the net has edges, the walk is going in circles and will
      // not arrive.
      if (edge == around_.edges[at].end() || along.size() == net_.edges.size()) return {};
      along.insert(along.begin(), {*edge, net_.edges[*edge].end == at});
      at = StartOf(net_, along.front());
    }
    return along;
  }
  bool ComesAway(int face, const Net::Fin& fin) const {
    const Net::Face& under = net_.faces[face];
    const Arc arc = ArcOf(net_, fin);
    if (!LiesOn(*arc.curve, arc.within, *under.surface)) return false;
    const auto [left, right] = around_.sides[fin.edge];
    const int moved = Moves(left) ? left : right, beyond = moved == left ? right : left;
    if (Coincident(*net_.faces[beyond].surface, *under.surface) != Facing::No) return false;  // an underside
    const Transform& motion = *motions_[moved];
    // The outward normal crossed with the tangent points to the left of the fin, which is into the
    // face beneath.
    const auto wayInwards = [&](double share) {
      const double t = arc.within.At(share);
      const Vec3 p = arc.curve->Point(t);
      return Dot(motion.Point(p) - p, Cross(OutwardAt(under, p), arc.Tangent(t)));
    };
    // The middle has to move inwards by more than the tolerance. The ends may stand still, as when
    // something swings about a corner, but they may not go outwards.
    return wayInwards(0.5) > kLinear && wayInwards(0) > -kLinear && wayInwards(1) > -kLinear;
  }

  // The old edges stay at the rim, with copies of them at the foot.
  void Part(int face, Fins foot, const Fins& rim) {
    std::map<int, int> corners;  // those of the foot
    const auto cornerFor = [&](int vertex) {
      // An old corner gets one new corner at the same place, however often it is asked for, so
      // that copied edges still meet.
      const auto [corner, isNew] = corners.try_emplace(vertex, static_cast<int>(net_.vertices.size()));
      if (isNew) net_.vertices.push_back({.point = net_.vertices[vertex].point});
      return corner->second;
    };
    for (const Net::Fin& fin : rim)
      for (const int vertex : {StartOf(net_, fin), EndOf(net_, fin)}) cornerFor(vertex);
    std::set<int> parted;
    for (const Net::Fin& fin : rim) parted.insert(fin.edge);
    // Edges with a moving side, those of the foot among them, let go of the old corners and take
    // the new ones. Edges between faces that stay keep theirs, which is what separates the two.
    for (std::size_t i = 0; i < around_.sides.size(); ++i) {
      const auto [left, right] = around_.sides[i];
      if (parted.contains(static_cast<int>(i)) || (!Moves(left) && !Moves(right))) continue;
      for (int* end : {&net_.edges[i].start, &net_.edges[i].end})
        if (const auto corner = corners.find(*end); corner != corners.end()) *end = corner->second;
    }
    // The foot leads from one corner to the other, so the copies are added from last to first and
    // turned round to lead back. For a rim of a and b, the foot is followed by the copies of b and
    // then a.
    for (auto fin = rim.rbegin(); fin != rim.rend(); ++fin) {
      const int copy = static_cast<int>(net_.edges.size());
      Net::Edge edge = net_.edges[fin->edge];
      edge.tag = 0, edge.start = cornerFor(edge.start), edge.end = cornerFor(edge.end);
      net_.edges.push_back(edge);
      foot.push_back({copy, !fin->forward});
      // The moving face changes over to the copy, while the one that stays keeps the old edge and
      // now shares it with the face beneath. The copy runs the same way as the old edge, so the
      // fin's direction still holds.
      const auto [left, right] = around_.sides[fin->edge];
      for (Net::Loop& loop : net_.faces[Moves(left) ? left : right].loops)
        for (Net::Fin& own : loop.fins)
          if (own.edge == fin->edge) own.edge = copy;
    }
    net_.faces[face].loops.push_back({.fins = foot});
  }

  Net& net_;
  const Motions& motions_;
  const Around& around_;
};

}  // namespace

void PartFromRims(Net& net, const Motions& motions) {
  // Kept as it was before the first parting, since the last step needs it beside the changed net.
  const Around before(net);
  const auto partOne = [&](const Around& around) {
    Parting parting(net, motions, around);
    for (std::size_t i = 0; i < net.faces.size(); ++i)
      if (parting.Run(static_cast<int>(i))) return true;
    return false;
  };
  if (!partOne(before)) return;
  while (partOne(Around(net))) continue;
  DropOldCorners(net, before);
}

bool HangsOnRims(const Net& net, const Motions& motions) {
  const std::vector<Around::Sides> sides = SidesOf(net);
  const auto hangs = [&](int moved, const Arc& arc, int top, const Arc& rim) {
    if (top < 0 || Moves(motions, top) || !As<Plane>(net.faces[top].surface)) return false;
    if (!Coincident(*rim.curve, *arc.curve)) return false;
    const double middle = arc.within.Middle();
    const Vec3 p = arc.curve->Point(middle), normal = OutwardAt(net.faces[top], p);
    const Vec3 inwards = Cross(normal, rim.Tangent(rim.curve->Nearest(p)));
    // The cross product points into the moving face, so this asks whether that face rises from the
    // flat top instead of hanging down beside it.
    const bool isUpright = Dot(Cross(OutwardAt(net.faces[moved], p), arc.Tangent(middle)), normal) > kSmooth;
    return isUpright && Dot(motions[moved]->Point(p) - p, inwards) > kLinear;
  };
  for (int moved = 0; moved < static_cast<int>(net.faces.size()); ++moved) {
    if (!Moves(motions, moved)) continue;
    for (const Net::Loop& loop : net.faces[moved].loops)
      for (const Net::Fin& fin : loop.fins) {
        const int side = sides[fin.edge].Other(moved);
        if (side < 0 || Moves(motions, side)) continue;
        const Arc arc = ArcOf(net, fin);
        // The fins are turned round because the face on top runs along the shared edge the other
        // way. Its inside is then to the left of the tangent, as hangs expects.
        for (const Net::Loop& own : net.faces[side].loops)
          for (const auto& [edge, forward] : own.fins)
            if (hangs(moved, arc, sides[edge].Other(side), ArcOf(net, {edge, !forward}))) return true;
      }
  }
  return false;
}

}  // namespace toolkit
