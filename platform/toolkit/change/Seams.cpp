/*
 * Joins two flat faces with the taken faces between them into one, and later splits that face in
 * two again. The constructor gathers taken faces that hang together and keeps a group only if
 * exactly two staying faces border on it. Join stores both sides with their edges before it glues
 * them, and Part reads that store, so Join has to run first. In between, the one face stands at
 * the index of the first side.
 */
#include "toolkit/change/Seams.h"

#include <algorithm>
#include <utility>

#include "kernel/topology/Net.h"
#include "toolkit/change/Joining.h"

namespace toolkit {

Seams::Seams(const Net& net, const std::set<int>& taken, const std::function<bool(int, int)>& isOne) {
  const Around around(net);
  std::set<int> left = taken, used;
  while (!left.empty()) {
    std::set<int> between, sides;
    bool isOpen = true;  // nothing else that stays stands beside them
    for (std::vector<int> next{*left.begin()}; !next.empty();) {
      const int face = next.back();
      next.pop_back();
      // A face may be queued from several neighbours; only its first visit still finds it in left.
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
    // Asking also marks the side as used, so this test comes last in the condition below. A face
    // serves one seam at most.
    const auto isUsed = [&](int side) { return !used.insert(side).second; };
    const bool isPlane = net.faces[*between.begin()].surface->Class() == BX_CLASS_plane;
    if (!isPlane || !isOpen || sides.size() != 2 || std::ranges::any_of(sides, isUsed)) continue;
    const auto areSides = [&](const Around::Sides& at) { return sides.contains(at.left) && sides.contains(at.right); };
    const bool meetAlready = std::ranges::any_of(around.sides, areSides);
    if (!meetAlready) seams_.push_back({{*sides.begin(), *sides.rbegin()}, between, {}, {}});
  }
}

std::set<int> Seams::GetSides() const {
  std::set<int> sides;
  for (const Seam& seam : seams_) sides.insert(seam.sides.begin(), seam.sides.end());
  return sides;
}

Gaps::Taken Seams::Join(Net& net, const Gaps::Taken& taken) {
  Gaps::Taken left = taken;
  const Around around(net);
  for (Seam& seam : seams_) {
    std::set<int> all = seam.between;
    for (int side = 0; side < 2; ++side) {
      all.insert(seam.sides[side]);
      // Copied while the sides still have their own loops; afterwards nothing else tells which
      // edge came from which side.
      seam.faces[side] = net.faces[seam.sides[side]];
      for (const Net::Loop& loop : seam.faces[side].loops)
        for (const Net::Fin& fin : loop.fins) seam.edges[side].insert(fin.edge);
    }
    for (std::size_t i = 0; i < around.sides.size(); ++i)
      if (all.contains(around.sides[i].left) && all.contains(around.sides[i].right)) JoinFaces(net, static_cast<int>(i));
    for (const int face : seam.between) left.faces.erase(face);
    // The first side stands for all.
    const int joined = *std::ranges::find_if(all, [&](int face) { return !IsGone(net.faces[face]); });
    // The joined face may be any of the group, even the first side, so its loops are copied before
    // it goes and the first side is put back after.
    const std::vector<Net::Loop> loops = net.faces[joined].loops;
    TakeOut(net, joined);
    net.faces[seam.sides[0]] = seam.faces[0];
    net.faces[seam.sides[0]].loops = loops;
  }
  return left;
}

bool Seams::Part(Net& net) const {
  return std::ranges::all_of(seams_, [&](const Seam& seam) { return Part(net, seam); });
}

bool Seams::Part(Net& net, const Seam& seam) {
  std::array<std::vector<Net::Loop>, 2> parts;
  bool isParted = false;
  for (const Net::Loop& loop : net.faces[seam.sides[0]].loops) {
    // A new edge belongs to the side before it.
    const int count = static_cast<int>(loop.fins.size());
    // Walks back from the fin, itself first, to the nearest edge that a side had before. With fins
    // a of side 0, x new, b of side 1 and y new, the answers are 0, 0, 1, 1, and the changes lie
    // at 0 and 2.
    const auto sideOf = [&](int fin) {
      for (int i = fin + count; i > fin; --i)
        for (int side = 0; side < 2; ++side)
          if (seam.edges[side].contains(loop.fins[i % count].edge)) return side;
      return 0;
    };
    std::vector<int> changes;  // where the other side begins
    for (int i = 0; i < count; ++i)
      if (sideOf(i) != sideOf((i + count - 1) % count)) changes.push_back(i);
    if (changes.empty()) {
      parts[count ? sideOf(0) : 0].push_back(loop);
      continue;
    }
    // One new edge can part only one loop, and only at two corners.
    if (changes.size() != 2 || std::exchange(isParted, true)) return false;
    const int edge = static_cast<int>(net.edges.size());
    net.edges.push_back({.start = kernel::StartOf(net, loop.fins[changes[0]]),
                         .end = kernel::StartOf(net, loop.fins[changes[1]])});
    for (int k = 0; k < 2; ++k) {
      const int first = changes[k], last = changes[1 - k];
      Net::Loop part;
      for (int i = first; i != last; i = (i + 1) % count) part.fins.push_back(loop.fins[i]);
      // In the example a, x are closed by the new edge run backward, and b, y by the same edge run
      // forward.
      part.fins.push_back({edge, k == 1});
      parts[sideOf(first)].push_back(part);
    }
  }
  for (int side = 0; side < 2; ++side) {
    Net::Face& face = net.faces[seam.sides[side]];
    face = seam.faces[side];
    face.loops = parts[side];
  }
  return isParted;
}

}  // namespace toolkit
