#include "toolkit/edit/Removal.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>
#include <utility>

#include "kernel/model/Contents.h"
#include "kernel/topology/Check.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/Clusters.h"
#include "toolkit/change/FaceChange.h"
#include "toolkit/change/ItemFates.h"
#include "toolkit/change/Joining.h"
#include "toolkit/change/Rebuild.h"
#include "toolkit/change/Targets.h"
#include "toolkit/change/Wholes.h"
#include "toolkit/edit/Covers.h"
#include "toolkit/edit/Grounds.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/kym.h"

namespace toolkit {

using namespace kernel;

namespace {

void DeleteBody(int body, Tracker& tracker) {
  const Model& model = TheModel();
  const Body& record = model.Get<Body>(body);
  std::vector<Event> events;
  const auto add = [&](const auto& chain, int cls) {
    for (const int tag : TagsOf(model, chain, record)) events.push_back({EventKind::Deleted, {tag}, {}, cls});
  };
  add(kFaces, BX_CLASS_face), add(kEdges, BX_CLASS_edge), add(kVertices, BX_CLASS_vertex);
  EraseEntity(body);
  tracker.Add(events);
}

// Those that touch, if only at a vertex, in one list.
std::vector<std::vector<int>> GroupsOf(const std::vector<int>& faces) {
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
  std::vector<std::vector<int>> groups;
  std::map<int, std::size_t> places;
  for (const int face : faces) {
    const auto [place, isNew] = places.try_emplace(clusters.Of(face), groups.size());
    if (isNew) groups.emplace_back();
    groups[place->second].push_back(face);
  }
  return groups;
}

class Removal {
 public:
  // The first `given` faces were asked for; the others are blends that go with them.
  Removal(int body, std::vector<int> faces, std::size_t given, const RemovalRules& rules, Tracker& tracker)
      : body_(body), faces_(std::move(faces)), given_(given), rules_(rules), tracker_(tracker) {}

  void Run() {
    const bool isSolid = TheModel().Get<Body>(body_).type == BX::BodyType::Solid;
    bool isDone = false;
    switch (rules_.heal) {
      case KYM::Heal::CloseOrCap:
        isDone = CloseOrCap(isSolid) || (TakeHanging() && CloseOrCap(isSolid));
        if (!isDone && !isSolid) isDone = Leave();
        break;
      case KYM::Heal::PlanarCap:
      case KYM::Heal::CapsOnly:
        isDone = CapFirst(faces_.size());
        break;
      case KYM::Heal::LeaveOpen:
        isDone = !isSolid && Leave();
        break;
      case KYM::Heal::LeaveLaminar:
        if (isSolid) TheModel().Modify<Body>(body_).type = BX::BodyType::Sheet;
        // Beside a hollow that is still closed it would be a solid with an open side.
        isDone = Leave() && TheModel().Get<Body>(body_).type != BX::BodyType::Solid;
        break;
      default:
        break;
    }
    Require(isDone, KYM::Error::CannotHeal);
  }

 private:
  // Under a cap, which lies where the faces were, their blends can stay.
  bool CloseOrCap(bool isSolid) {
    return CloseAll() || (isSolid && (CapFirst(given_) || (given_ < faces_.size() && CapFirst(faces_.size()))));
  }
  // With them goes what they leave hanging.
  bool TakeHanging() {
    hanging_ = HangingOn(std::span(faces_).first(given_));
    std::erase_if(faces_, [&](int face) { return hanging_.contains(face); });
    faces_.insert(faces_.begin() + static_cast<std::ptrdiff_t>(given_), hanging_.begin(), hanging_.end());
    given_ += hanging_.size();
    return !hanging_.empty();
  }
  // What is left of something that stood there with the faces, as the end of a bend: no other face ends at its edges.
  static std::set<int> HangingOn(std::span<const int> faces) {
    Net net = ReadShape(faces);
    std::vector<int> beside;
    for (const Net::Face& face : std::span(net.faces).subspan(faces.size())) beside.push_back(face.tag);
    ExtendShape(net, beside);
    const std::vector<Around::Sides> sides = SidesOf(net);
    std::set<int> hanging;
    for (std::size_t i = faces.size(); i < faces.size() + beside.size(); ++i) {
      const Net::Face& face = net.faces[i];
      const auto goes = [&](const Net::Fin& fin) {
        return sides[fin.edge].Other(static_cast<int>(i)) < static_cast<int>(faces.size());
      };
      const auto isEnd = [&](const Net::Fin& fin) {
        const Arc arc = ArcOf(net, fin);
        const double middle = arc.within.Middle();
        const Vec3 p = arc.curve->Point(middle), inwards = Cross(OutwardAt(face, p), arc.Tangent(middle));
        const int other = sides[fin.edge].Other(static_cast<int>(i));
        return !goes(fin) && Dot(inwards, OutwardAt(net.faces[other], p)) < -kSmooth;
      };
      const auto isLost = [&](const Net::Loop& loop) {
        return std::ranges::any_of(loop.fins, goes) && !std::ranges::all_of(loop.fins, goes) &&
               std::ranges::none_of(loop.fins, isEnd);
      };
      if (std::ranges::all_of(face.loops, isLost)) hanging.insert(face.tag);
    }
    return hanging;
  }
  // Walls between pockets go one after the other, each on both sides at once. Apart from them, faces that do not touch
  // close their gaps as if each were the only wish. One that finds no way may find it when others are gone: then all
  // that is left closes together, or part by part: its blends go before it, chain by chain, or its walls.
  bool CloseAll() {
    while (!faces_.empty()) {
      if (CloseAfter(WallsIn(faces_, true))) return true;
      const std::vector<std::vector<int>> groups = GroupsOf(faces_);
      if (CloseSome(groups)) continue;
      return (groups.size() > 1 && CloseGroup(faces_)) || CloseAfter(ChainsIn(std::span(faces_).first(given_))) ||
             CloseAfter(WallsIn(faces_, false));
    }
    return true;
  }
  // A cap lies where the faces were: when the rest finds no way either, the first parts are back for it.
  bool CloseAfter(const std::vector<std::vector<int>>& parts) {
    ChangeScope attempt;
    const Tracker tracker = tracker_;
    const std::vector<int> faces = faces_;
    const std::size_t given = given_;
    const std::set<int> apart = apart_;
    if (CloseSome(parts) && CloseAll()) {
      attempt.Keep();
      return true;
    }
    tracker_ = tracker, faces_ = faces, given_ = given, apart_ = apart;
    return false;
  }
  bool CloseSome(const std::vector<std::vector<int>>& groups) {
    const std::size_t before = faces_.size();
    for (const std::vector<int>& group : groups) {
      std::vector<int> faces;  // without those that went with another group
      std::ranges::copy_if(group, std::back_inserter(faces), [](int face) { return TheModel().IsLive(face); });
      if (faces.empty() || !CloseGroup(faces)) continue;
      // Blends that are left have come along with what they are on.
      const auto isDone = [&](int face) { return std::ranges::count(faces, face) > 0; };
      faces_.erase(std::remove_if(faces_.begin() + static_cast<std::ptrdiff_t>(given_), faces_.end(), isDone),
                   faces_.end());
    }
    const auto isGone = [](int face) { return !TheModel().IsLive(face); };
    given_ -= std::count_if(faces_.begin(), faces_.begin() + static_cast<std::ptrdiff_t>(given_), isGone);
    std::erase_if(faces_, isGone);
    return faces_.size() < before;
  }
  // Each with the blends that rest on it.
  std::vector<std::vector<int>> ChainsIn(std::span<const int> faces) const {
    BlendFinder finder(kLinear);
    const std::set<int> going(faces_.begin(), faces_.end());
    std::set<int> left(faces.begin(), faces.end());
    std::vector<std::vector<int>> chains;
    for (const int face : faces) {
      if (!left.contains(face) || !finder.Find(face)) continue;
      std::vector<int>& chain = chains.emplace_back();
      for (const int link : finder.ChainOf(face, false))
        if (left.erase(link)) chain.push_back(link);
      std::ranges::copy_if(BlendsOn(chain), std::back_inserter(chain),
                           [&](int blend) { return going.contains(blend); });
    }
    std::erase_if(chains, [&](const auto& chain) { return chain.size() == faces_.size(); });
    return chains;
  }
  // The two sides of each wall that runs one way, with the blends on them. What others that cross it leave is whole
  // again when it is gone.
  static std::vector<std::vector<int>> WallsIn(std::span<const int> faces, bool betweenPockets) {
    struct Side {
      int face;
      Vec3 middle, out;
    };
    const std::set<int> going(faces.begin(), faces.end());
    std::vector<Side> sides;
    for (const int face : faces) {
      const Target target = AsItIs(face);
      if (!As<Plane>(target.surface) || (betweenPockets && !StandsInPocket(face, going))) continue;
      const Vec3 normal = target.surface->Normal({});
      sides.push_back({face, BoxOfFace(TheModel(), face).Centre(), target.forward ? normal : -normal});
    }
    std::vector<std::vector<int>> walls;
    while (sides.size() > 1) {
      const Side side = sides.back();
      sides.pop_back();
      const auto thickness = [&](const Side& other) {
        const Vec3 way = side.middle - other.middle;
        return Parallel(side.out, other.out) && Dot(side.out, other.out) < 0 && Dot(way, side.out) > 0 ? Length(way)
                                                                                                       : kEndless;
      };
      const auto other = std::ranges::min_element(sides, {}, thickness);
      if (thickness(*other) == kEndless) continue;
      std::vector<int>& wall = walls.emplace_back(std::vector{side.face, other->face});
      std::ranges::copy_if(BlendsOn(wall), std::back_inserter(wall), [&](int blend) { return going.contains(blend); });
      sides.erase(other);
      std::erase_if(sides, [&](const Side& left) { return !Parallel(left.out, side.out); });
    }
    if (!betweenPockets) std::erase_if(walls, [&](const auto& wall) { return wall.size() == faces.size(); });
    return walls;
  }
  // Whether it leads from a floor that stays, perhaps over fillets that go with it, up to a rim that stays.
  static bool StandsInPocket(int side, const std::set<int>& going) {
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
    return std::ranges::any_of(levels, [&](const Vec3& a) {
      return std::ranges::count_if(levels, [&](const Vec3& b) { return AreSmooth(a, b); }) > 1;
    });
  }
  // Fillets that ended at the faces may have to come off, with those that they meet, and go on again over what has
  // closed.
  bool CloseGroup(const std::vector<int>& faces) {
    // A hollow within the body, or a piece of it that stands alone, leaves no gap.
    if (Net alone = ReadShape(faces); alone.faces.size() == faces.size()) {
      alone.faces.clear(), alone.edges.clear(), alone.vertices.clear();
      return Commit(alone);
    }
    return CloseParts(faces, tracker_) || CloseWhole(faces);
  }
  struct Going {
    std::vector<int> faces;
    std::vector<int> fillets = {};  // that come off meanwhile, or along
    Grounds grounds = {};
  };
  // Holes that nothing closes over end where they had opened only when they do not go on in each other.
  bool CloseParts(const std::vector<int>& faces, Tracker& tracker) {
    if (CloseOnLevel(faces, false, tracker) || CloseGap({faces}, tracker)) return true;
    const std::vector<int> fillets = FilletsFrom(faces);
    return (!fillets.empty() && CloseGap({faces, fillets}, tracker)) || CloseOnLevel(faces, true, tracker) ||
           CloseOverBuried(faces, tracker);
  }
  // What stands in a ground comes along to the level that closes over it, with its round edges. These go only where
  // they were asked for, or have no place there.
  bool CloseOnLevel(const std::vector<int>& faces, bool endsHoles, Tracker& tracker) {
    const auto given = std::span(faces_).first(given_);
    Grounds grounds = FindGrounds(faces, endsHoles);
    if (grounds.holes.empty()) return false;
    std::erase_if(grounds.fillets, [&](int fillet) { return std::ranges::count(given, fillet) > 0; });
    Going going{faces, grounds.fillets, grounds};
    std::erase_if(going.faces, [&](int face) { return std::ranges::count(grounds.fillets, face) > 0; });
    if (CloseGap(going, tracker)) return true;
    if (going.faces.size() == faces.size()) return false;
    std::erase_if(going.fillets, [&](int fillet) { return std::ranges::count(faces, fillet) > 0; });
    going.faces = faces;
    return CloseGap(going, tracker);
  }
  // What does not reach up to the level is under it then.
  bool CloseOverBuried(const std::vector<int>& faces, Tracker& tracker) {
    std::vector<int> all = faces;
    const std::vector<int> buried = FindBuried(faces);
    all.insert(all.end(), buried.begin(), buried.end());
    return !buried.empty() && CloseParts(all, tracker);
  }
  // As if no face there had lain in pieces.
  bool CloseWhole(const std::vector<int>& faces) {
    const auto goes = [&](int face) { return std::ranges::count(faces, face) > 0; };
    const std::vector<int> near = WithBlendsFrom(faces);
    const WholeChange change{.mayJoin = [&](int a, int b) { return goes(a) == goes(b); },
                             .motionOf = {},
                             .run =
                                 [&](const std::vector<Event>&, Tracker& told) {
                                   std::vector<int> left = faces;
                                   std::erase_if(left, [](int face) { return !TheModel().IsLive(face); });
                                   Require(CloseParts(left, told), KYM::Error::CannotHeal);
                                 }};
    return ChangeAsWhole(near, change, tracker_) == KYM::Error::Ok;
  }
  // All blends that lead on from some faces, also those in strips.
  static std::vector<int> WithBlendsFrom(const std::vector<int>& faces) {
    std::vector<int> all = faces;
    std::set<int> seen(faces.begin(), faces.end());
    BlendFinder finder(kLinear);
    for (std::size_t done = 0; done < all.size();) {
      const Net net = ReadShape(std::span(all).subspan(done));
      done = all.size();
      for (const Net::Face& face : net.faces)
        if (seen.insert(face.tag).second && finder.Find(face.tag)) all.push_back(face.tag);
    }
    return all;
  }
  static std::vector<int> FilletsFrom(const std::vector<int>& faces) {
    std::vector<int> all = faces;
    std::set<int> beneath;  // what fillets rest on stays
    for (std::size_t done = 0; done < all.size();) {
      Net net = ReadShape(std::span(all).subspan(done));
      std::vector<int> beside, tags;
      for (std::size_t i = all.size() - done; i < net.faces.size(); ++i) {
        const int tag = net.faces[i].tag;
        if (beneath.contains(tag) || std::ranges::count(all, tag)) continue;
        beside.push_back(static_cast<int>(i)), tags.push_back(tag);
      }
      done = all.size();
      ExtendShape(net, tags);
      std::vector<BlendRecipe> recipes = RecipesOf(net, beside);
      std::erase_if(recipes, [&](const BlendRecipe& recipe) {
        const auto isGoing = [&](int under) { return std::ranges::count(faces, under) > 0; };
        if (recipe.unders.empty()) return false;  // a corner between them
        return recipe.unders.size() != 2 || std::ranges::any_of(recipe.unders, isGoing);
      });
      for (const BlendRecipe& recipe : recipes) beneath.insert(recipe.unders.begin(), recipe.unders.end());
      for (const BlendRecipe& recipe : recipes)
        if (!beneath.contains(recipe.tag)) all.push_back(recipe.tag);
    }
    return {all.begin() + static_cast<std::ptrdiff_t>(faces.size()), all.end()};
  }
  // What is still to go does not become one with what stays: then the two are kept apart.
  bool CloseGap(const Going& going, Tracker& tracker) {
    std::set<int> mixed;
    if (TryGap(going, tracker, mixed)) return true;
    if (mixed.empty() || !TryGap(going, tracker, mixed)) return false;
    apart_.merge(mixed);
    return true;
  }
  bool TryGap(const Going& going, Tracker& tracker, std::set<int>& apart) {
    const auto& [faces, fillets, grounds] = going;
    ChangeScope attempt;
    std::vector<int> all = faces;
    all.insert(all.end(), fillets.begin(), fillets.end());
    all.insert(all.end(), grounds.chamfers.begin(), grounds.chamfers.end());
    const Net net = ReadShape(all);
    Rebuild rebuild(net);
    for (std::size_t i = 0; i < net.faces.size(); ++i) {
      if (i < faces.size())
        rebuild.Remove(static_cast<int>(i));
      else if (i < faces.size() + fillets.size())
        rebuild.SetBlend(static_cast<int>(i), {});
      else if (i < all.size())
        rebuild.SetBlend(static_cast<int>(i), {.form = KYM::CrossSection::Chamfer});
      else if (apart.contains(net.faces[i].tag))
        rebuild.KeepApart(static_cast<int>(i));
    }
    const auto placeOf = [&](int face) {
      return static_cast<int>(std::ranges::find(net.faces, face, &Net::Face::tag) - net.faces.begin());
    };
    for (const auto& [ground, loop, level] : grounds.holes) rebuild.LeaveHole(placeOf(ground), loop, placeOf(level));
    std::vector<Event> events;
    if (rebuild.Run(events) != KYM::Error::Ok) return false;
    // Neighbours that never meet leave a face where it was.
    if (std::ranges::any_of(faces, [](int face) { return TheModel().IsLive(face); })) return false;
    const auto isToGo = [&](int face) { return std::ranges::count(faces_, face) > 0; };
    const auto isMixed = [&](const Event& event) {
      return event.kind == EventKind::Merged && std::ranges::any_of(event.before, isToGo) &&
             !std::ranges::all_of(event.before, isToGo);
    };
    bool isAnyMixed = false;
    for (const Event& event : events | std::views::filter(isMixed)) {
      apart.insert(event.before.begin(), event.before.end());
      isAnyMixed = true;
    }
    if (isAnyMixed) return false;
    if (IsAnyTakenOver(net, static_cast<int>(faces.size()), static_cast<int>(all.size()))) return false;
    attempt.Keep();
    tracker.Add(events);
    return true;
  }

  // Whether the like of a face that went now lies in its place. It may where the two had been one in pieces, or where a
  // face that was asked for had ended only at what that one ends at, too: then it has closed over it.
  bool IsAnyTakenOver(const Net& net, int gone, int beside) const {
    const Around around(net);
    const auto facesBeside = [&](int face) {
      std::set<int> faces;
      for (const Around::Sides& sides : around.sides)
        if (sides.left == face || sides.right == face) faces.insert(sides.Other(face));
      return faces;
    };
    const auto mayTakeOver = [&](int other, int face) {
      const int tag = net.faces[face].tag;
      if (apart_.contains(tag)) return false;
      const std::set<int> ends = facesBeside(face), itsEnds = facesBeside(other);
      const auto isCommon = [&](int end) { return end < gone || itsEnds.contains(end); };
      return ends.contains(other) || (!hanging_.contains(tag) && std::ranges::all_of(ends, isCommon));
    };
    const auto isTakenOver = [&](int face, int other) {
      if (FacingOf(net.faces[face], net.faces[other]) != Facing::Same || !TheModel().IsLive(net.faces[other].tag) ||
          mayTakeOver(other, face))
        return false;
      const std::optional<Vec3> place = InteriorPoint(PatchOf(net, face));
      const Net now = ReadShape(std::array{net.faces[other].tag});
      return place && HoldingOf(PatchOf(now, 0), *place).place == Holding::In;
    };
    for (int face = 0; face < gone; ++face)
      for (int other = beside; other < std::ssize(net.faces); ++other)
        if (As<Plane>(net.faces[face].surface) && isTakenOver(face, other)) return true;
    return false;
  }
  bool Commit(const Net& net) {
    Net packed = Packed(net);
    const std::set<int> items = ItemsOf(packed.read);
    const NetResult result = CommitNet(packed);
    if (!result) return false;
    DropSpent(items);
    tracker_.Add(result.events);
    return true;
  }
  bool Leave() { return Commit(Without(faces_)); }

  // A new face over each gap that the first faces leave.
  bool CapFirst(std::size_t count) {
    const std::optional<Net> capped = Cap(std::span(faces_).first(count), rules_);
    return capped && Commit(*capped);
  }

  const int body_;
  std::vector<int> faces_;  // that are still there
  std::size_t given_;       // of them
  std::set<int> apart_;     // that would have become one, though only some of them are to go
  std::set<int> hanging_;   // that nobody asked for
  const RemovalRules& rules_;
  Tracker& tracker_;
};

Box RoomOf(int body, std::span<const int> faces) {
  const Nearby& nearby = Nearby::Of(body);
  Box room;
  for (const int face : faces) room.Add(nearby.BoxOf(face));
  return room;
}

std::set<int> FacesAround(std::span<const int> faces) {
  const Model& model = TheModel();
  std::set<int> around;
  for (const int face : faces)
    for (const int loop : Items(model, kLoops, model.Get<Face>(face)))
      for (const int fin : FinsIn(model, model.Get<Loop>(loop)))
        for (const int side : FinsOn(model, model.Get<Edge>(model.Get<Fin>(fin).edge)))
          around.insert(FaceOf(model, model.Get<Fin>(side)));
  return around;
}

// What was within the room of the faces that went may be in the open now, as the hollow of a boss, or a hole in a
// hollow body without the wall about it. Mostly there is nothing but what has closed over them, which was looked at
// then, and the rest of the body needs no look.
bool IsSoundWithin(const Box& room, const std::set<int>& closed, int body) {
  if (!TheModel().IsLive(body)) return true;
  const Box inside = room.Grown(-10 * kLinear);
  const Vec3 size = inside.high - inside.low;
  if (std::min({size.x, size.y, size.z}) <= 0) return true;  // a flat face has no room
  const auto hasClosed = [&](int face) { return closed.contains(face); };
  return std::ranges::all_of(Nearby::Of(body).Faces(inside), hasClosed) || CheckBody(body, 1).empty();
}

// The rim of a plane is its first loop.
bool IsHoleInPlane(const Model& model, int fin) {
  const Face& face = model.Get<Face>(FaceOf(model, model.Get<Fin>(fin)));
  return face.surface && As<Plane>(SurfaceOf(model, face)) && model.Get<Fin>(fin).loop != face.loops.first;
}

// Where a blend is to end: at a face, an edge or a vertex, which may go themselves.
class BlendEnd {
 public:
  explicit BlendEnd(const KYM_blend_delete_caps_s& cap)
      : blend_(cap.blend), mustStay_(cap.keep == KYM_blend_delete_keep_yes_c) {
    const Model& model = TheModel();
    if (model.Find<Face>(cap.entity)) {
      surface_ = AsItIs(cap.entity).surface;
    } else if (model.Find<Vertex>(cap.entity)) {
      places_ = {PointOf(model, cap.entity)};
    } else {
      const Arc arc = ArcOf(model, cap.entity);
      places_ = {arc.Start(), arc.curve->Point(arc.within.Middle()), arc.End()};
    }
  }

  bool IsKept() const {
    const Model& model = TheModel();
    if (!model.IsLive(blend_)) return !mustStay_;
    const auto isHere = [&](int edge) {
      const Arc arc = ArcOf(model, edge);
      if (surface_) return LiesOn(*arc.curve, arc.within, *surface_);
      return std::ranges::all_of(
          places_, [&](const Vec3& p) { return SamePoint(p, arc.curve->Point(arc.curve->Nearest(p, arc.within))); });
    };
    return std::ranges::any_of(EdgesNear(blend_, kEverywhere), isHere);
  }

 private:
  int blend_;
  bool mustStay_;
  SurfacePtr surface_;
  std::vector<Vec3> places_;
};

}  // namespace

std::vector<std::vector<int>> FeaturesIn(std::span<const int> faces) {
  const Model& model = TheModel();
  std::vector<std::vector<int>> features;
  std::set<int> seen(faces.begin(), faces.end());
  const auto addBeyond = [&](int loop, std::vector<int>& feature) {
    for (const int fin : FinsIn(model, model.Get<Loop>(loop)))
      for (const int other : FinsOn(model, model.Get<Edge>(model.Get<Fin>(fin).edge))) {
        const int face = FaceOf(model, model.Get<Fin>(other));
        if (other != fin && !IsHoleInPlane(model, other) && seen.insert(face).second) feature.push_back(face);
      }
  };
  for (const int face : faces)
    for (const int loop : Items(model, kLoops, model.Get<Face>(face))) {
      const int first = model.Get<Loop>(loop).firstFin;
      if (!first || !IsHoleInPlane(model, first)) continue;
      std::vector<int> feature;
      addBeyond(loop, feature);
      for (std::size_t i = 0; i < feature.size(); ++i)
        for (const int own : Items(model, kLoops, model.Get<Face>(feature[i]))) addBeyond(own, feature);
      if (!feature.empty()) features.push_back(feature);
    }
  return features;
}

std::map<int, std::vector<int>> ByBody(int count, const int* faces) {
  Require(count == 0 || (count > 0 && faces), KYM::Error::WrongEntity);
  std::map<int, std::vector<int>> bodies;
  std::set<int> seen;
  for (int i = 0; i < count; ++i) {
    Require(seen.insert(faces[i]).second, KYM::Error::GivenTwice);
    bodies[TheModel().Get<Face>(faces[i]).body].push_back(faces[i]);
  }
  return bodies;
}

void RemoveFaces(std::span<const int> faces, const RemovalRules& rules, Tracker& tracker) {
  const Model& model = TheModel();
  const int body = model.Get<Face>(faces[0]).body;
  std::vector<int> all(faces.begin(), faces.end());
  if (rules.withDependentBlends) {
    const std::vector<int> blends = BlendsOn(all);
    all.insert(all.end(), blends.begin(), blends.end());
  }
  const std::set<int> going(all.begin(), all.end());
  bool staysAny = false;
  for (const int face : Items(model, kFaces, model.Get<Body>(body)))
    if (staysAny = !going.contains(face); staysAny) break;
  if (!staysAny) return DeleteBody(body, tracker);
  const bool isSolid = model.Get<Body>(body).type == BX::BodyType::Solid;
  const Box room = RoomOf(body, all);
  const std::set<int> around = FacesAround(all);
  Removal(body, std::move(all), faces.size(), rules, tracker).Run();
  const Body* const left = model.Find<Body>(body);
  Require(!left || left->faces.first, KYM::Error::CannotHeal);  // some were to stay
  Require(!isSolid || IsSoundWithin(room, around, body), KYM::Error::CannotHeal);
}

}  // namespace toolkit

using namespace toolkit;

int KYM_FACE_delete(int count, const int* faces, const KYM_FACE_delete_o_s* options, KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_FACE_delete",
      [&] {
        Tracker tracker;
        const KYM_FACE_delete_o_s chosen = kernel::Chosen(options);
        RemovalRules rules{chosen.heal, chosen.dependentBlends != 0, {}};
        for (int i = 0; i < chosen.cappingSurfaceCount; ++i) {
          const auto [capped, count] = chosen.cappedFaces ? chosen.cappedFaces[i] : BX_ENTITY_array_s();
          rules.cappingSurfaces.push_back({chosen.cappingSurfaces[i], {capped, capped + count}});
        }
        const std::set<int> blends(chosen.blendFaces, chosen.blendFaces + chosen.blendFaceCount);
        std::vector<BlendEnd> ends;
        for (int i = 0; i < chosen.capCount; ++i) {
          Require(blends.contains(chosen.caps[i].blend), KYM::Error::NotListedBlend);
          ends.emplace_back(chosen.caps[i]);
        }
        for (const auto& [body, own] : ByBody(count, faces)) RemoveFaces(own, rules, tracker);
        Require(std::ranges::all_of(ends, &BlendEnd::IsKept), KYM::Error::NotListedBlend);
        tracker.Give(tracking);
      },
      count);
}
