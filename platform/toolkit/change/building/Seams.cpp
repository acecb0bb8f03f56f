/*
 * Merges groups of taken faces with the faces left beside them, and later cuts the merged faces in
 * two again. The constructor only reads the net and records the groups; Join then rewrites the
 * net, and Part is for afterwards, with the net from before as its measure. Faces and edges are
 * known by index throughout, so an index has to mean the same from the constructor to Part.
 */
#include "toolkit/change/building/Seams.h"

#include <algorithm>
#include <utility>

#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Joining.h"

namespace toolkit {

// Floods from the lowest taken face over neighbours that isOne accepts, so each round yields one
// connected group and the untaken faces beside it. A group with none of these, or with more than
// two, is dropped.
Seams::Seams(const Net& net, const std::set<int>& taken, const std::function<bool(int, int)>& isOne, bool withEnds) {
  const Around around(net);
  std::set<int> left = taken, used;
  while (!left.empty()) {
    std::set<int> between, sides;
    bool isOpen = true;  // nothing else that stays stands beside them
    for (std::vector<int> next{*left.begin()}; !next.empty();) {
      const int face = next.back();
      next.pop_back();
      // A face can be queued from several edges; only its first visit counts.
      if (!left.erase(face)) continue;
      between.insert(face);
      for (const Net::Loop& loop : net.faces[face].loops)
        for (const Net::Fin& fin : loop.fins) {
          const int other = around.sides[fin.edge].Other(face);
          const bool isBeside = other >= 0 && isOne(face, other);
          if (isBeside && left.contains(other)) next.push_back(other);
          if (isBeside && !taken.contains(other)) sides.insert(other);
          isOpen = isOpen && (isBeside || taken.contains(other));
        }
    }
    const auto isUsed = [&](int side) { return !used.insert(side).second; };
    const bool isPlane = net.faces[*between.begin()].surface->Class() == BX_CLASS_plane;
    const bool isSeam = sides.size() == 2 && isOpen, isEnd = withEnds && sides.size() == 1;
    // isUsed claims the sides as it asks, so it comes last: a group that fails before it leaves
    // its sides to a later one. Thus no face is a side of two seams.
    if (!isPlane || !(isSeam || isEnd) || std::ranges::any_of(sides, isUsed)) continue;
    const auto areSides = [&](const Around::Sides& at) {
      return at.left != at.right && sides.contains(at.left) && sides.contains(at.right);
    };
    // Join would dissolve an edge that the sides already share as well, while Part puts in just
    // one.
    const bool meetAlready = std::ranges::any_of(around.sides, areSides);
    if (!meetAlready) seams_.push_back({{sides.begin(), sides.end()}, between});
  }
}

std::set<int> Seams::GetSides() const {
  std::set<int> sides;
  for (const Seam& seam : seams_) sides.insert(seam.sides.begin(), seam.sides.end());
  return sides;
}

Gaps::Taken Seams::Join(Net& net, const Gaps::Taken& taken) const {
  Gaps::Taken left = taken;
  const Around around(net);
  for (const auto& [sides, between] : seams_) {
    std::set<int> all = between;
    all.insert(sides.begin(), sides.end());
    const Net::Face first = net.faces[sides[0]];
    // These sides were read before any joining, but still hold for this seam, as seams have no
    // face in common.
    for (std::size_t i = 0; i < around.sides.size(); ++i)
      if (all.contains(around.sides[i].left) && all.contains(around.sides[i].right))
        JoinFaces(net, static_cast<int>(i));
    for (const int face : between) left.faces.erase(face);
    // The first side stands for all.
    const int joined = *std::ranges::find_if(all, [&](int face) { return !IsGone(net.faces[face]); });
    const std::vector<Net::Loop> loops = net.faces[joined].loops;
    // Whichever index outlived the joins, the result goes to the lower side, with all but its
    // loops as that face had it before.
    TakeOut(net, joined);
    net.faces[sides[0]] = first;
    net.faces[sides[0]].loops = loops;
  }
  return left;
}

bool Seams::Part(Net& net, const Net& before) const {
  return std::ranges::all_of(seams_, [&](const Seam& seam) {
    return seam.sides.size() == 1 || PartFaces(net, before, {seam.sides[0], seam.sides[1]});
  });
}

namespace {

using Key = std::pair<int, bool>;

std::set<Key> FinsOf(const Net::Face& face) {
  std::set<Key> fins;
  for (const Net::Loop& loop : face.loops)
    for (const Net::Fin& fin : loop.fins) fins.insert({fin.edge, fin.forward});
  return fins;
}

}  // namespace

// Goes there and back over the edges: to the face that now holds one of them in the same
// direction, then to another that held one of that face's edges before. If 4 and 7 became 4,
// asking about 7 finds holder 4, and then 4 as the answer; asking about 4 gives 7.
int FindJoined(const Net& net, const SidesOfEdges& sides, const Net& before, const SidesOfEdges& sidesBefore,
               int face) {
  // The first of those that hold any edge as a face did; -1 for none.
  const auto findHolder = [](const Net::Face& held, const SidesOfEdges& now, int except) {
    int holder = -1;
    for (const Net::Loop& loop : held.loops)
      for (const Net::Fin& fin : loop.fins) {
        if (fin.edge >= std::ssize(now)) continue;
        const int side = fin.forward ? now[fin.edge].left : now[fin.edge].right;
        if (side >= 0 && side != except && (holder < 0 || side < holder)) holder = side;
      }
    return holder;
  };
  const int holder = findHolder(before.faces[face], sides, -1);
  return holder < 0 ? -1 : findHolder(net.faces[holder], sidesBefore, face);
}

// Faces are written only at the end, so on false they are as they were, though an edge may have
// been added.
bool PartFaces(Net& net, const Net& before, const std::array<int, 2>& sides) {
  const int joined = IsGone(net.faces[sides[0]]) ? sides[1] : sides[0];
  const std::array<std::set<Key>, 2> own = {FinsOf(before.faces[sides[0]]), FinsOf(before.faces[sides[1]])};
  std::array<std::vector<Net::Loop>, 2> parts;
  bool isParted = false;
  const std::vector<Net::Loop> loops = net.faces[joined].loops;
  for (const Net::Loop& loop : loops) {
    // A new edge belongs to the side before it.
    const int count = static_cast<int>(loop.fins.size());
    const auto sideOf = [&](int place) {
      // Begins at the fin itself, as place + count falls on place, and then walks back round the
      // loop.
      for (int i = place + count; i > place; --i) {
        const Net::Fin& fin = loop.fins[i % count];
        for (int side = 0; side < 2; ++side)
          if (own[side].contains({fin.edge, fin.forward})) return side;
      }
      return 0;
    };
    std::vector<int> changes;  // where the other side begins
    for (int i = 0; i < count; ++i)
      if (sideOf(i) != sideOf((i + count - 1) % count)) changes.push_back(i);
    if (changes.empty()) {
      parts[count ? sideOf(0) : 0].push_back(loop);
      continue;
    }
    if (changes.size() != 2 || std::exchange(isParted, true)) return false;
    const int edge = static_cast<int>(net.edges.size());
    net.edges.push_back(
        {.start = kernel::StartOf(net, loop.fins[changes[0]]), .end = kernel::StartOf(net, loop.fins[changes[1]])});
    // With sides 0 0 0 1 1 1 the changes are at 0 and 3: fins 0 to 2 close with the new edge
    // backwards, fins 3 to 5 with it forwards.
    for (int k = 0; k < 2; ++k) {
      const int first = changes[k], last = changes[1 - k];
      Net::Loop part;
      for (int i = first; i != last; i = (i + 1) % count) part.fins.push_back(loop.fins[i]);
      part.fins.push_back({edge, k == 1});
      parts[sideOf(first)].push_back(part);
    }
  }
  if (!isParted) return false;
  for (int side = 0; side < 2; ++side) {
    Net::Face& face = net.faces[sides[side]];
    face = before.faces[sides[side]];
    face.loops = parts[side];
  }
  return true;
}

}  // namespace toolkit
