#include "toolkit/change/building/tangle/Pieces.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <set>

#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether a face that a sheet seems to have beside a piece is that of another one, into which it runs smoothly there.
// What looks the other way is new, as where something has come to hang over a rounded mouth.
bool IsOfNext(const Tangle& tangle, const Piece& piece, Tangle::Side side, const Vec3& place) {
  const Vec3 p = piece.curve->Point(piece.within.At(kAmid));
  const auto surfaceOf = [&](int sheet) -> const Surface& { return *tangle.Sheets()[sheet].surface; };
  const auto normalAt = [&](int sheet, const Vec3& q) { return surfaceOf(sheet).Normal(surfaceOf(sheet).Nearest(q)); };
  return std::ranges::any_of(piece.sheets, [&](int other) {
    if (other == side.sheet || Length(Cross(normalAt(side.sheet, p), normalAt(other, p))) > kSmooth) return false;
    const Vec3 there = surfaceOf(other).Point(surfaceOf(other).Nearest(place));
    const bool lookAlike = Dot(normalAt(side.sheet, place), normalAt(other, there)) > 0;
    return tangle.CoverOf({other, side.isFront == lookAlike}, there) > 0;
  });
}

// How far beside a place on a piece its faces can be asked for: short of the next piece.
double RoomBeside(const Pieces& pieces, const BoxGrid& places, const Piece& piece, const Vec3& p, double near) {
  double room = std::min(0.1 * near, piece.curve->ArcLength(piece.within) / 10);
  for (const int index : places.Meeting(Box::Around(p, 3 * room)))
    if (const Piece& other = pieces[index]; &other != &piece)
      room = std::min(room, Distance(p, other.curve->Point(other.curve->Nearest(p, other.within))) / 3);
  return std::max(room, kSame);
}

// The faces that end at a piece.
void FindUsesOf(Piece& piece, const Tangle& tangle, const Pieces& pieces, const BoxGrid& places) {
  const double t = piece.within.At(kAmid);
  const Vec3 p = piece.curve->Point(t), along = piece.curve->Tangent(t);
  const double aside = RoomBeside(pieces, places, piece, p, tangle.Near());
  std::set<Tangle::Side> onBothSides;
  std::vector<std::pair<Use, Vec3>> found;  // each with a place on its face
  for (const int sheet : piece.sheets) {
    const Surface& surface = *tangle.Sheets()[sheet].surface;
    const Vec3 left = Cross(surface.Normal(surface.Nearest(p)), along);
    const auto placeBeside = [&](const Vec3& way) { return surface.Point(surface.Nearest(p + aside * way)); };
    // Of sheets that run into each other smoothly both seem to go on: only the faces tell which does.
    const auto faceAt = [&](const Vec3& place) {
      const int face = tangle.FaceAt(place, surface.Normal(surface.Nearest(place)));
      const bool isVague = face && tangle.CoverOf({sheet, face > 0}, place) <= 0 && !tangle.IsNearToe(p);
      return isVague && IsOfNext(tangle, piece, {sheet, face > 0}, place) ? 0 : face;
    };
    // A free-form surface may end where its face does: beyond there is nothing to ask about.
    const auto endsBefore = [&](const Vec3& place) { return Distance(place, p) < aside / 2; };
    const Vec3 onItsLeft = placeBeside(left), onItsRight = placeBeside(-left);
    const int onLeft = endsBefore(onItsLeft) ? 0 : faceAt(onItsLeft);
    const int onRight = endsBefore(onItsRight) ? 0 : faceAt(onItsRight);
    if (onLeft == onRight && onLeft) onBothSides.insert({sheet, onLeft > 0});
    const bool isSeam = piece.isSeam || (onLeft && tangle.PartsFaces({sheet, onLeft > 0}, onItsLeft, onItsRight));
    if (onLeft == onRight && !isSeam) continue;
    if (onLeft) found.push_back({{{sheet, onLeft > 0}, onLeft > 0}, onItsLeft});
    if (onRight) found.push_back({{{sheet, onRight > 0}, onRight < 0}, onItsRight});
  }
  // Where a sheet runs into another one so smoothly that both seem to hold the face, that which held it does.
  const auto holds = [&](const std::pair<Use, Vec3>& face) { return tangle.CoverOf(face.first.side, face.second) > 0; };
  const auto givesWay = [&](const std::pair<Use, Vec3>& face) {
    return !holds(face) && std::ranges::any_of(found, [&](const std::pair<Use, Vec3>& other) {
      return other.first.side.sheet != face.first.side.sheet && Distance(other.second, face.second) < kSame &&
             holds(other);
    });
  };
  for (const std::pair<Use, Vec3>& face : found)
    if (found.size() < 3 || !givesWay(face)) piece.uses.push_back(face.first);
  // Close beside a smooth edge its faces are as good as one: they stay as they were.
  const auto isThere = [&](const Use& use) { return onBothSides.contains(use.side); };
  if (piece.uses.empty() && onBothSides.size() > 1 && std::ranges::all_of(piece.before, isThere))
    piece.uses = piece.before;
  std::ranges::sort(piece.uses);
}

// Where an end of a piece comes nearest to a place.
double NearestEnd(const Piece& piece, bool isStart, const Vec3& p) {
  const double end = isStart ? piece.within.low : piece.within.high;
  const double little = 10 * kSame / SpeedOf(*piece.curve, end);
  return piece.curve->Nearest(p, {end - little, end + little});
}

}  // namespace

Corners::Corners(Net& net, double near) : net_(net), given_(static_cast<int>(net.vertices.size())), grid_(10 * near) {
  for (int i = 0; i < given_; ++i) grid_.Put(i, Box::Around(net.vertices[i].point, 0));
  const Around around(net);
  for (const std::vector<int>& edges : around.edges) isUsed_.push_back(!edges.empty());
}

std::vector<int> Corners::Near(const Vec3& p, double within) const { return grid_.Meeting(Box::Around(p, within)); }

int Corners::At(const Vec3& p) {
  const auto rankOf = [&](int vertex) {
    return vertex < 0 ? 0 : 1 + 2 * (net_.vertices[vertex].tag != 0) + (vertex < given_ && isUsed_[vertex]);
  };
  int known = -1;
  for (const int vertex : Near(p, kSame))
    if (Distance(net_.vertices[vertex].point, p) < kSame && rankOf(vertex) > rankOf(known)) known = vertex;
  if (known >= 0) return known;
  const int added = static_cast<int>(net_.vertices.size());
  net_.vertices.push_back({.point = p});
  grid_.Put(added, Box::Around(p, 0));
  return added;
}

double SpeedOf(const Curve& curve, double t) {
  Vec3 d[2];
  curve.Evaluate(t, 1, d);
  return Length(d[1]);
}

void FindUses(const Tangle& tangle, Pieces& pieces) {
  std::vector<double> sizes;
  for (const Piece& piece : pieces) sizes.push_back(piece.box.Diagonal());
  BoxGrid places(BoxGrid::CellSizeFor(sizes));
  for (std::size_t i = 0; i < pieces.size(); ++i) places.Put(static_cast<int>(i), pieces[i].box);
  for (Piece& piece : pieces) FindUsesOf(piece, tangle, pieces, places);
  std::erase_if(pieces, [](const Piece& piece) { return piece.uses.empty(); });
}

void JoinPieces(Pieces& pieces, const Corners& corners) {
  std::map<int, std::vector<std::size_t>> at;
  for (std::size_t i = 0; i < pieces.size(); ++i)
    for (const int vertex : {pieces[i].start, pieces[i].end})
      if (corners.IsCut(vertex)) at[vertex].push_back(i);
  std::vector<std::size_t> into(pieces.size());
  std::iota(into.begin(), into.end(), 0);
  const auto find = [&](std::size_t i) {
    while (into[i] != i) i = into[i];
    return i;
  };
  for (const auto& [vertex, ends] : at) {
    if (ends.size() != 2) continue;
    std::size_t a = find(ends[0]), b = find(ends[1]);
    if (pieces[a].end != vertex) std::swap(a, b);
    Piece &first = pieces[a], &second = pieces[b];
    if (first.curve != second.curve || first.uses != second.uses || first.end != vertex || second.start != vertex)
      continue;
    if (a == b) {
      first.start = first.end = -1;
      continue;
    }
    first.within.high += second.within.Length(), first.end = second.end;
    into[b] = a;
  }
  Pieces joined;
  for (std::size_t i = 0; i < pieces.size(); ++i)
    if (into[i] == i) joined.push_back(pieces[i]);
  pieces = std::move(joined);
}

void PlaceCorners(Pieces& pieces, Corners& corners) {
  std::map<int, std::vector<std::pair<Piece*, bool>>> ends;  // by vertex; whether the piece starts there
  for (Piece& piece : pieces) {
    if (corners.IsCut(piece.start)) ends[piece.start].push_back({&piece, true});
    if (corners.IsCut(piece.end)) ends[piece.end].push_back({&piece, false});
  }
  for (const auto& [vertex, own] : ends) {
    const auto missBy = [&](const Vec3& p) {
      double most = 0;
      for (const auto& [piece, isStart] : own)
        most = std::max(most, Distance(p, piece->curve->Point(NearestEnd(*piece, isStart, p))));
      return most;
    };
    Vec3 place = corners.PlaceOf(vertex);
    double least = missBy(place);
    for (const auto& [piece, isStart] : own) {
      const Vec3 p = piece->curve->Point(isStart ? piece->within.low : piece->within.high);
      if (const double miss = SamePoint(p, place) ? least : missBy(p); miss < least) least = miss, place = p;
    }
    corners.Move(vertex, place);
    for (const auto& [piece, isStart] : own)
      if (double& end = isStart ? piece->within.low : piece->within.high; !SamePoint(piece->curve->Point(end), place))
        end = NearestEnd(*piece, isStart, place);
  }
}

}  // namespace toolkit
