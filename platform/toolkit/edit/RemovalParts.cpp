/*
 * Sorts faces that are to come off a body into parts that can go together, and finds what else
 * leads on from them or is left hanging. Nothing is shared between calls, so each works in any
 * order, from face tags to face tags. GroupsOf follows topology alone, while the others also weigh
 * planes, blends or convex edges. FeaturesIn, WithBlendsFrom and FilletsFrom are floods, in which
 * faces just found are the start for finding more.
 */
#include "toolkit/edit/RemovalParts.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>

#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/Rebuild.h"
#include "toolkit/change/reading/Clusters.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/identify.h"

namespace toolkit {

using namespace kernel;

namespace {

// The rim of a plane is its first loop.
bool IsHoleInPlane(const Model& model, int fin) {
  const Face& face = model.Get<Face>(FaceOf(model, model.Get<Fin>(fin)));
  return face.surface && As<Plane>(SurfaceOf(model, face)) && model.Get<Fin>(fin).loop != face.loops.first;
}

// Whether it leads from a floor that stays, perhaps over fillets that go with it, up to a rim that stays.
bool StandsInPocket(int side, const std::set<int>& going) {
  // A face that is no plane gives the zero vector, whose cross product is zero too, so add drops
  // it without a test of its own.
  const auto planeOf = [](int face) {
    const Target target = AsItIs(face);
    return As<Plane>(target.surface) ? (target.forward ? 1 : -1) * target.surface->Normal({}) : Vec3();
  };
  std::vector<Vec3> levels;
  const auto add = [&](int face) {
    const Vec3 up = planeOf(face);
    if (!going.contains(face) && Length(Cross(up, planeOf(side))) > kSmooth) levels.push_back(up);
  };
  for (const FaceAcross& beside : FacesAcross(side)) {
    add(beside.face);
    if (going.contains(beside.face) && !As<Plane>(AsItIs(beside.face).surface))
      for (const FaceAcross& beyond : FacesAcross(beside.face)) add(beyond.face);
  }
  // Each direction matches itself, so a count above one means two neighbours that look the same
  // way. A floor and a rim that both face up pass, a floor alone does not.
  return std::ranges::any_of(levels, [&](const Vec3& a) {
    return std::ranges::count_if(levels, [&](const Vec3& b) { return AreSmooth(a, b); }) > 1;
  });
}

}  // namespace

// Floods from each hole loop of the picked planes. The set of seen faces is shared, so a through
// hole between two picked planes comes out once: its second loop finds the wall already seen and
// adds no feature.
Parts FeaturesIn(std::span<const int> faces) {
  const Model& model = TheModel();
  Parts features;
  std::set<int> seen(faces.begin(), faces.end());
  const auto addBeyond = [&](int loop, std::vector<int>& feature) {
    for (const int fin : FinsIn(model, model.Get<Loop>(loop)))
      for (const int other : FinsOn(model, model.Get<Edge>(model.Get<Fin>(fin).edge))) {
        const int face = FaceOf(model, model.Get<Fin>(other));
        // The insertion must come last. A plane met at one of its holes ends the flood there but
        // is not marked as seen, so it can still be reached over its rim.
        if (other != fin && !IsHoleInPlane(model, other) && seen.insert(face).second) feature.push_back(face);
      }
  };
  for (const int face : faces)
    for (const int loop : Items(model, kLoops, model.Get<Face>(face))) {
      const int first = model.Get<Loop>(loop).firstFin;
      if (!first || !IsHoleInPlane(model, first)) continue;
      std::vector<int> feature;
      addBeyond(loop, feature);
      // Walked by index, since addBeyond appends to this same vector and may move its contents.
      for (std::size_t i = 0; i < feature.size(); ++i)
        for (const int own : Items(model, kLoops, model.Get<Face>(feature[i]))) addBeyond(own, feature);
      if (!feature.empty()) features.push_back(feature);
    }
  return features;
}

// Edges, vertices and faces are joined by tag in one structure, which needs tags that differ
// between these kinds. Two faces that share only vertex 9 are both joined to 9 and so to each
// other. Groups come in the order of their first faces.
Parts GroupsOf(std::span<const int> faces) {
  const Model& model = TheModel();
  Clusters clusters;
  for (const int face : faces)
    for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
      for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
        const int edge = model.Get<Fin>(fin).edge;
        clusters.Join(edge, face);
        for (const Edge::End& end : model.Get<Edge>(edge).ends)
          if (end.vertex) clusters.Join(end.vertex, face);
      }
  Parts groups;
  std::map<int, std::size_t> places;
  for (const int face : faces) {
    const auto [place, isNew] = places.try_emplace(clusters.Of(face), groups.size());
    if (isNew) groups.emplace_back();
    groups[place->second].push_back(face);
  }
  return groups;
}

// Fillets are taken with their chain and cut corners singly, from what is still left. Faces drawn
// in from going are not struck off, so they can turn up in more than one part.
Parts ChainsIn(std::span<const int> faces, const std::set<int>& going) {
  BlendFinder finder(kLinear);
  std::set<int> left(faces.begin(), faces.end()), past;
  for (const int face : faces)
    for (const int bevel : BevelsPast(std::array{face})) past.insert(bevel);
  // A bevel does not part from what it runs past.
  const auto mayGoAlone = [&](int face) { return faces.size() == going.size() && !past.contains(face); };
  Parts chains;
  for (const int face : faces) {
    if (!left.contains(face)) continue;
    const bool isFillet = finder.Find(face);
    if (!isFillet && SidesThatMeetWithout(std::array{face}).empty()) continue;
    std::vector<int> chain;
    for (const int link : isFillet ? finder.ChainOf(face, false) : std::vector{face})
      if (left.erase(link)) chain.push_back(link);
    // Both lists are made before either is appended, so what rests on the added blends is not
    // followed further.
    for (const std::vector<int>& along : {BlendsOn(chain), BevelsPast(chain)})
      std::ranges::copy_if(along, std::back_inserter(chain), [&](int blend) { return going.contains(blend); });
    // A cut corner must leave something over. With five faces going, a corner with two bevels
    // makes a part of three, while a bare one counts only if the faces are all that goes and it is
    // no bevel that runs past another.
    if (isFillet || (chain.size() < going.size() && (chain.size() > 1 || mayGoAlone(face))))
      chains.push_back(std::move(chain));
  }
  // One chain that is everything would divide nothing, so three links become three parts. A single
  // face gives none.
  if (chains.size() != 1 || chains[0].size() != going.size()) return chains;
  Parts links;
  if (going.size() > 1)
    for (const int link : chains[0]) links.push_back({link});
  return links;
}

// Works from the end of the list, where each side looks for its nearest partner. The first pair
// found fixes the direction of all walls, so the order of the faces matters.
Parts WallsIn(std::span<const int> faces, Walls which) {
  struct Side {
    int face;
    Vec3 middle, out;
  };
  const std::set<int> going(faces.begin(), faces.end());
  std::vector<Side> sides;
  for (const int face : faces) {
    const Target target = AsItIs(face);
    if (!As<Plane>(target.surface) || (which == Walls::BetweenPockets && !StandsInPocket(face, going))) continue;
    const Vec3 normal = target.surface->Normal({});
    sides.push_back({face, BoxOfFace(TheModel(), face).Centre(), target.forward ? normal : -normal});
  }
  Parts walls;
  while (sides.size() > 1) {
    const Side side = sides.back();
    sides.pop_back();
    // The two must face apart. Sides at x = 0 facing -x and x = 5 facing +x give 5, while the
    // walls of a slot face each other and give kEndless. Measured between box centres, so an
    // offset adds to the distance.
    const auto thickness = [&](const Side& other) {
      const Vec3 way = side.middle - other.middle;
      return Parallel(side.out, other.out) && Dot(side.out, other.out) < 0 && Dot(way, side.out) > 0 ? Length(way)
                                                                                                     : kEndless;
    };
    const auto other = std::ranges::min_element(sides, {}, thickness);
    // The side is already off the list, so one without a partner is dropped for good.
    if (thickness(*other) == kEndless) continue;
    std::vector<int>& wall = walls.emplace_back(std::vector{side.face, other->face});
    std::ranges::copy_if(BlendsOn(wall), std::back_inserter(wall), [&](int blend) { return going.contains(blend); });
    sides.erase(other);
    std::erase_if(sides, [&](const Side& left) { return !Parallel(left.out, side.out); });
  }
  if (which == Walls::Any) std::erase_if(walls, [&](const auto& wall) { return wall.size() == faces.size(); });
  return walls;
}

// The net opens with the faces that go, then their neighbours, so an index below faces.size()
// means a face that goes. The neighbours are extended before SidesOf, to learn what lies across
// their other edges.
Hanging HangingOn(std::span<const int> faces) {
  Net net = ReadShape(faces);
  std::vector<int> beside;
  for (const Net::Face& face : std::span(net.faces).subspan(faces.size())) beside.push_back(face.tag);
  ExtendShape(net, beside);
  const std::vector<Around::Sides> sides = SidesOf(net);
  Hanging hanging;
  for (std::size_t i = faces.size(); i < faces.size() + beside.size(); ++i) {
    const Net::Face& face = net.faces[i];
    const auto goes = [&](const Net::Fin& fin) {
      const int other = sides[fin.edge].Other(static_cast<int>(i));
      return other >= 0 && other < static_cast<int>(faces.size());
    };
    const auto isConvex = [&](const Net::Fin& fin) {
      const Arc arc = ArcOf(net, fin);
      const double middle = arc.within.Middle();
      // Here inwards points from the edge into the face. At the right edge of a top it is -x, the
      // wall there looks along +x, and the product of -1 means convex.
      const Vec3 p = arc.curve->Point(middle), inwards = Cross(OutwardAt(face, p), arc.Tangent(middle));
      return Dot(inwards, OutwardAt(net.faces[sides[fin.edge].Other(static_cast<int>(i))], p)) < -kSmooth;
    };
    const auto isEnd = [&](const Net::Fin& fin) {
      // The missing face is asked for first, as isConvex uses the result of Other as an index.
      return sides[fin.edge].Other(static_cast<int>(i)) < 0 || (!goes(fin) && isConvex(fin));
    };
    const auto isLost = [&](const Net::Loop& loop) {
      // With four edges, one at a face that goes and three concave against faces that stay, a loop
      // is lost. One convex edge to a face that stays keeps it.
      return std::ranges::any_of(loop.fins, goes) && !std::ranges::all_of(loop.fins, goes) &&
             std::ranges::none_of(loop.fins, isEnd);
    };
    if (!std::ranges::all_of(face.loops, isLost)) {
      if (std::ranges::any_of(FinsRound(face), [&](const Net::Fin& fin) { return goes(fin) && isConvex(fin); }))
        hanging.ending.insert(face.tag);
      continue;
    }
    hanging.faces.insert(face.tag);
    for (const Net::Loop& loop : face.loops)
      for (std::size_t k = 0; k < loop.fins.size(); ++k) {
        const Net::Fin &fin = loop.fins[k], &next = loop.fins[(k + 1) % loop.fins.size()];
        const Arc in = ArcOf(net, fin), out = ArcOf(net, next);
        // Other finds a face for both edges below, since a loop with an open edge is not lost.
        if (goes(fin) || goes(next) ||
            AreSmooth(in.Tangent(in.forward ? in.within.high : in.within.low),
                      out.Tangent(out.forward ? out.within.low : out.within.high)))
          continue;
        for (const int edge : {fin.edge, next.edge})
          hanging.atCorners.insert(net.faces[sides[edge].Other(static_cast<int>(i))].tag);
      }
  }
  return hanging;
}

std::vector<int> WithBlendsFrom(std::span<const int> faces) {
  std::vector<int> all(faces.begin(), faces.end());
  std::set<int> seen(faces.begin(), faces.end());
  BlendFinder finder(kLinear);
  for (std::size_t done = 0; done < all.size();) {
    const Net net = ReadShape(std::span(all).subspan(done));
    // Set after the read and before anything is appended, so the next round starts with just the
    // new faces. A round that adds none is the last.
    done = all.size();
    for (const Net::Face& face : net.faces)
      if (seen.insert(face.tag).second && finder.Find(face.tag)) all.push_back(face.tag);
  }
  return all;
}

std::vector<int> FilletsFrom(std::span<const int> faces) {
  std::vector<int> all(faces.begin(), faces.end());
  std::set<int> beneath;  // what fillets rest on stays
  for (std::size_t done = 0; done < all.size();) {
    Net net = ReadShape(std::span(all).subspan(done));
    std::vector<int> beside, tags;
    // The net begins with the faces just read. With five in all and three done, the neighbours
    // start at 2.
    for (std::size_t i = all.size() - done; i < net.faces.size(); ++i) {
      const int tag = net.faces[i].tag;
      if (beneath.contains(tag) || std::ranges::count(all, tag)) continue;
      beside.push_back(static_cast<int>(i)), tags.push_back(tag);
    }
    done = all.size();
    ExtendShape(net, tags);
    std::vector<BlendRecipe> recipes = RecipesOf(net, beside);
    // A fillet that rests on one of the given faces runs along it instead of ending there, so it
    // is left out.
    std::erase_if(recipes, [&](const BlendRecipe& recipe) {
      const auto isGoing = [&](int under) { return std::ranges::count(faces, under) > 0; };
      if (recipe.unders.empty()) return false;  // a corner between them
      return recipe.unders.size() != 2 || std::ranges::any_of(recipe.unders, isGoing);
    });
    // Gathered in full before any face is added, so that the order of the recipes does not decide
    // which fillet is refused.
    for (const BlendRecipe& recipe : recipes) beneath.insert(recipe.unders.begin(), recipe.unders.end());
    for (const BlendRecipe& recipe : recipes)
      if (!beneath.contains(recipe.tag)) all.push_back(recipe.tag);
  }
  return {all.begin() + static_cast<std::ptrdiff_t>(faces.size()), all.end()};
}

}  // namespace toolkit
