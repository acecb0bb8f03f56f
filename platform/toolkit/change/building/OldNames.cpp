/*
 * Gives names that got lost between two states of a net back to nameless edges and vertices of the
 * later one. Items are matched by the set of names of the faces around them, and by distance where
 * several share that set. Edges and vertices go through the same steps, with only the way to find
 * their faces and their place differing.
 */
#include "toolkit/change/building/OldNames.h"

#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <set>

#include "toolkit/change/reading/Around.h"

namespace toolkit {

using namespace kernel;

namespace {

template <class Item>
std::set<int> FindLostNames(const NetList<Item>& before, const NetList<Item>& now) {
  // A name also lives on as a source: with 5, 6 and 7 before, and now 5 and a piece from 6, only 7
  // is lost.
  std::set<int> lost;
  for (const Item& item : before) lost.insert(item.tag);
  for (const Item& item : now) {
    lost.erase(item.tag);
    for (const int source : item.from) lost.erase(source);
  }
  return lost;
}

template <class Item, class Faces, class Place>
void Take(const NetList<Item>& before, NetList<Item>& now, const Faces& facesBefore, const Faces& facesNow,
          const Place& placeOf) {
  std::map<std::set<int>, std::vector<int>> unnamed;
  for (int i = 0; i < std::ssize(now); ++i)
    if (!now[i].tag && now[i].from.empty()) unnamed[facesNow(i)].push_back(i);
  if (unnamed.empty()) return;
  // A corner that was sharp in between may have the name of the other end of its edge.
  std::map<int, std::set<int>> facesOf;
  for (int old = 0; old < std::ssize(before); ++old) facesOf[before[old].tag] = facesBefore(old);
  for (int i = 0; i < std::ssize(now); ++i) {
    const auto own = facesOf.find(now[i].tag);
    const std::set<int> faces = facesNow(i);
    // Say 7 stood between faces 1, 2 and 3, but is now on a corner of 1, 2 and 4, while a nameless
    // one stands between 1, 2 and 3. The name is taken off here, and its bearer joins the nameless
    // under its present faces.
    if (!now[i].tag || own == facesOf.end() || own->second == faces || !unnamed.contains(own->second)) continue;
    now[i].tag = 0;
    unnamed[faces].push_back(i);
  }
  // Each lost name goes to the nearest that has none and stands between the same faces.
  const std::set<int> lost = FindLostNames(before, now);
  for (int old = 0; old < std::ssize(before); ++old) {
    if (!lost.contains(before[old].tag)) continue;
    const auto found = unnamed.find(facesBefore(old));
    // A 0 stands for a side without a face or a face without any name, which is too little to tell
    // a place by.
    if (found == unnamed.end() || found->first.contains(0) || found->second.empty()) continue;
    const Vec3 place = placeOf(before[old]);
    const auto nearest =
        std::ranges::min_element(found->second, {}, [&](int i) { return Distance(placeOf(now[i]), place); });
    now[*nearest].tag = before[old].tag;
    // Whatever got a name leaves the list, so that the next lost name cannot overwrite it.
    found->second.erase(nearest);
  }
}

}  // namespace

void TakeOldNames(const Net& before, Net& now) {
  const auto hasName = [](const auto& item) { return item.tag || !item.from.empty(); };
  if (std::ranges::all_of(now.edges, hasName) && std::ranges::all_of(now.vertices, hasName)) return;
  // Serves both calls below, as Take changes tags and not how things are connected.
  const Around was(before), is(now);
  using Faces = std::function<std::set<int>(int)>;  // their names
  const auto nameOf = [](const Net::Face& face) {
    return face.tag || face.from.empty() ? face.tag : face.from.front();  // a piece counts as the whole
  };
  const auto namesOf = [&](const Net& net, const auto& faces) {
    std::set<int> names;
    for (const int face : faces) names.insert(face < 0 ? 0 : nameOf(net.faces[face]));
    return names;
  };
  const auto beside = [&](const Net& net, const Around& around) -> Faces {
    return [&](int edge) { return namesOf(net, std::array{around.sides[edge].left, around.sides[edge].right}); };
  };
  const auto about = [&](const Net& net, const Around& around) -> Faces {
    return [&](int vertex) { return namesOf(net, around.faces[vertex]); };
  };
  Take(before.edges, now.edges, beside(before, was), beside(now, is),
       [](const Net::Edge& edge) { return edge.curve->Point((edge.t0 + edge.t1) / 2); });
  Take(before.vertices, now.vertices, about(before, was), about(now, is),
       [](const Net::Vertex& vertex) { return vertex.point; });
}

}  // namespace toolkit
