#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <utility>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/building/tangle/Pieces.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

using FinsBySide = std::map<Tangle::Side, std::vector<Net::Fin>>;

// The edge of the net that a piece becomes: its own when it is all of it.
int EdgeOf(Net& net, const Piece& piece, std::set<int>& taken) {
  Net::Edge edge{.curve = piece.curve, .t0 = piece.within.low, .t1 = piece.within.high};
  edge.start = piece.start, edge.end = piece.end;
  if (piece.edge >= 0) {
    Net::Edge& old = net.edges[piece.edge];
    const bool isFirst = taken.insert(piece.edge).second;
    if (isFirst && std::abs(old.t0 - edge.t0) + std::abs(old.t1 - edge.t1) < kLinear) {
      if (piece.start >= 0) {
        (old.forward ? old.start : old.end) = piece.start;
        (old.forward ? old.end : old.start) = piece.end;
      }
      return piece.edge;
    }
    if (isFirst) edge.tag = old.tag;
    edge.from = isFirst || !old.tag ? old.from : std::vector{old.tag};
  }
  net.edges.push_back(edge);
  return static_cast<int>(net.edges.size()) - 1;
}

// A ball or a ring that no edge runs over is a face as a whole, as FaceAt tells, or none.
int SideOfWhole(const Tangle& tangle, int sheet, const FinsBySide& sides) {
  const SurfacePtr& surface = tangle.Sheets()[sheet].surface;
  if (!Closes(*surface) || sides.contains({sheet, true}) || sides.contains({sheet, false})) return 0;
  const Domain domain = surface->Parameters();
  const Uv at{domain.u.At(kAmid), domain.v.At(kAmid)};
  return tangle.FaceAt(surface->Point(at), surface->Normal(at));
}

// Whether the edges of a sheet bound what they did. Of several faces one may have got what stood in another, as a hole
// that a groove has gone past.
bool StaysAsItIs(const Tangle& tangle, int sheet, const std::vector<Net::Face>& old, const FinsBySide& sides) {
  const std::vector<int>& faces = tangle.Sheets()[sheet].faces;
  if (faces.size() > 1 && std::ranges::any_of(faces, [&](int face) { return old[face].loops.size() > 1; }))
    return false;
  std::set<std::array<int, 3>> before, now;  // edge, and the ways of fin and face
  for (const int face : faces)
    for (const Net::Loop& loop : old[face].loops)
      for (const Net::Fin& fin : loop.fins) before.insert({fin.edge, fin.forward, tangle.SideOfFace(face).isFront});
  for (const bool isFront : {true, false})
    if (const auto fins = sides.find({sheet, isFront}); fins != sides.end())
      for (const Net::Fin& fin : fins->second) now.insert({fin.edge, fin.forward, isFront});
  return before == now && !before.empty();
}

// One amid a face, and one beside each edge; none where nothing is left of it.
std::vector<Vec3> PlacesIn(const Patch& patch) {
  const auto inside = InteriorPoint(patch);
  if (!inside) return {};
  std::vector<Vec3> places{*inside};
  for (const std::vector<Arc>& loop : patch.loops)
    for (const Arc& arc : loop) {
      const Vec3 p = arc.curve->Point(arc.within.Middle());
      places.push_back(p + 10 * kSame * Cross(patch.NormalAt(p), arc.Tangent(arc.within.Middle())));
    }
  return places;
}

// Says which faces of a net are old ones, or come from them.
class Naming {
 public:
  Naming(Net& net, const Tangle& tangle, const std::vector<Net::Face>& old) : net_(net), tangle_(tangle), old_(old) {}

  void Keep(int face) { kept_.insert(face); }  // one of the old ones goes on as it was
  bool IsKept(int face) const { return kept_.contains(face); }

  // A face is that which lay there, or beside an edge of it, or a piece of that; what the body had goes before what has
  // closed it. What looks the other way is new, unless all of an old one has turned inside out.
  bool Name(int index, bool hasTurned, const Tangle::Sheet& sheet) {
    Net::Face& face = net_.faces[index];
    if (face.tag || !face.from.empty()) return true;
    const Patch patch = PatchOf(net_, index);
    const std::vector<Vec3> places = PlacesIn(patch);
    if (places.empty()) return false;
    const int cover = hasTurned ? -1 : 1;
    for (const bool hasTag : {true, false})
      for (const Vec3& p : places) {
        const auto looksAlong = [&](const Vec3& way) { return Dot(way, patch.NormalAt(p)) > 0; };
        const auto other = std::ranges::find_if(sheet.faces, [&](int known) {
          return (old_[known].tag != 0) == hasTag && !(hasTurned && kept_.contains(known)) &&
                 looksAlong(cover * tangle_.PatchOfFace(known).NormalAt(p)) && cover * tangle_.CoverAt(known, p) > 0;
        });
        if (other == sheet.faces.end()) continue;
        const int holder = hasTurned ? *other : tangle_.HolderOf(tangle_.SideOfFace(*other), p);
        const Net::Face& source = old_[holder];
        if (!source.tag && source.from.empty()) continue;  // of a tool: the next place may lie in a face of the body
        const bool isFirst = kept_.insert(holder).second;
        if (isFirst) {
          face.tag = source.tag, face.surface = source.surface;
          face.forward = looksAlong(source.surface->Normal(source.surface->Nearest(p)));
        }
        face.from = isFirst || !source.tag ? source.from : std::vector{source.tag};
        return true;
      }
    return true;
  }

  // What has lost its name and lies in another face has become one with that.
  void Merge(int gone, std::size_t first) {
    for (const Vec3& p : PlacesIn(tangle_.PatchOfFace(gone)))
      for (std::size_t i = first; i < net_.faces.size(); ++i) {
        Net::Face& face = net_.faces[i];
        if (face.tag && FacingOf(face, old_[gone]) == Facing::Same && Contains(net_, static_cast<int>(i), p))
          return face.from.push_back(old_[gone].tag);
      }
  }

 private:
  Net& net_;
  const Tangle& tangle_;
  const std::vector<Net::Face>& old_;
  std::set<int> kept_;  // of the old ones: something has their name
};

}  // namespace

bool RemakeFaces(Net& net, const Tangle& tangle, const Pieces& pieces) {
  FinsBySide sides;
  std::set<int> taken;
  for (const Piece& piece : pieces) {
    const int edge = EdgeOf(net, piece, taken);
    for (const Use& use : piece.uses) sides[use.side].push_back({edge, use.forward == net.edges[edge].forward});
  }
  const std::vector<Tangle::Sheet>& sheets = tangle.Sheets();
  std::vector<int> wholes;
  for (int sheet = 0; sheet < std::ssize(sheets); ++sheet) wholes.push_back(SideOfWhole(tangle, sheet, sides));
  const std::vector<Net::Face> old = std::exchange(net.faces, {});
  Naming naming(net, tangle, old);
  for (int i = 0; i < std::ssize(old); ++i)
    if (tangle.SideOfFace(i).sheet < 0) net.faces.push_back(old[i]);
  for (int sheet = 0; sheet < std::ssize(sheets); ++sheet) {
    const std::size_t first = net.faces.size();
    if (wholes[sheet]) {
      net.faces.push_back({.surface = sheets[sheet].surface, .forward = wholes[sheet] > 0});
    } else if (StaysAsItIs(tangle, sheet, old, sides)) {
      for (const int face : sheets[sheet].faces) net.faces.push_back(old[face]), naming.Keep(face);
      continue;
    }
    for (const bool isFront : {true, false}) {
      const auto fins = sides.find({sheet, isFront});
      if (fins == sides.end()) continue;
      net.faces.push_back({.surface = sheets[sheet].surface, .forward = isFront});
      Reloop(net, static_cast<int>(net.faces.size()) - 1, fins->second);
    }
    for (const bool hasTurned : {false, true})
      for (std::size_t i = first; i < net.faces.size(); ++i)
        if (!naming.Name(static_cast<int>(i), hasTurned, sheets[sheet])) return false;
    for (const int face : sheets[sheet].faces)
      if (old[face].tag && !naming.IsKept(face)) naming.Merge(face, first);
  }
  return !net.faces.empty();
}

}  // namespace toolkit
