/*
 * Finds out where the old faces and edges of a shape stand in a changed net, and which faces a cut
 * has turned over. The constructor takes the sides of the edges first, because an edge counts as
 * present only while some fin uses it. The lookups are answered from tables made then, while face
 * boundaries are made on demand. The object keeps a reference to the net, which must outlive it
 * and stay unchanged.
 */
#include "toolkit/change/placing/Survivors.h"

#include <numeric>
#include <unordered_map>

#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/wishes/Targets.h"

namespace toolkit {

namespace {

// By their tags where they do not stand in their old places.
template <class Item, class IsThere>
std::vector<int> PlacesIn(const std::vector<Item>& olds, const std::vector<Item>& news, const IsThere& isThere) {
  // An item that is gone still counts as in its place, but one present with another tag sends the
  // whole list to the lookup by tag.
  const auto isSame = [&](std::size_t i) { return i < news.size() && (!isThere(i) || news[i].tag == olds[i].tag); };
  bool areInPlace = news.size() >= olds.size();
  for (std::size_t i = 0; i < olds.size() && areInPlace; ++i) areInPlace = isSame(i);

  std::unordered_map<int, int> byTag;
  const auto find = [&](int tag) {
    // Built at the first lookup. Where items share a tag, the first one stands.
    if (byTag.empty())
      for (std::size_t i = 0; i < news.size(); ++i)
        if (isThere(i)) byTag.emplace(news[i].tag, static_cast<int>(i));
    const auto place = byTag.find(tag);
    return tag && place != byTag.end() ? place->second : -1;
  };
  std::vector<int> places(olds.size());
  // Even where the places hold, an item gone from its own may turn up further on under its tag.
  for (std::size_t i = 0; i < olds.size(); ++i)
    places[i] = areInPlace && isThere(i) ? static_cast<int>(i) : find(olds[i].tag);
  return places;
}

}  // namespace

Survivors::Survivors(const Shape& shape, const Net& after) : after(after), sides(SidesOf(after)) {
  faces_ = PlacesIn(shape.before.faces, after.faces, [&](std::size_t i) { return !toolkit::IsGone(after.faces[i]); });
  edges_ = PlacesIn(shape.before.edges, after.edges,
                    [&](std::size_t i) { return sides[i].left >= 0 || sides[i].right >= 0; });
  oldEdges_.assign(after.edges.size(), -1);
  for (std::size_t i = 0; i < edges_.size(); ++i)
    if (edges_[i] >= 0) oldEdges_[edges_[i]] = static_cast<int>(i);
}

kernel::Holding Survivors::HoldingOf(int face, const kernel::Vec3& p) const {
  const auto [known, isNew] = boundaries_.try_emplace(face);
  if (isNew) known->second = kernel::Boundary::Of(kernel::PatchOf(after, face));
  const Net::Face& there = after.faces[face];
  return kernel::HoldingOf(*there.surface, there.forward, known->second, p);
}

std::set<int> FindTurned(const Shape& shape, const Net& cut) {
  std::set<int> turned;
  for (const Net::Face& face : cut.faces) {
    // A face without a tag goes by the first that it came from.
    const int tag = face.tag || face.from.empty() ? face.tag : face.from.front();
    if (!tag) continue;
    const int old = shape.Find(tag);
    // The wished surface is the measure, so a face that was meant to turn over is not reported.
    const Target was = old < 0 ? AsItIs(tag) : Target{shape.wished.faces[old].surface, shape.wished.faces[old].forward};
    if (FacingOf(face, {.surface = was.surface, .forward = was.forward}) == kernel::Facing::Opposed) turned.insert(old);
  }
  return turned;
}

}  // namespace toolkit
