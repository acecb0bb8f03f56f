#include "toolkit/edit/Removal.h"

#include <algorithm>
#include <functional>
#include <map>
#include <ranges>
#include <set>
#include <utility>

#include "kernel/model/Contents.h"
#include "kernel/operations/Redundant.h"
#include "kernel/topology/Check.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Net.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/FaceChange.h"
#include "toolkit/change/Rebuild.h"
#include "toolkit/change/reading/Clusters.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/wishes/ItemFates.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/change/wishes/Wholes.h"
#include "toolkit/edit/Covers.h"
#include "toolkit/edit/GapRooms.h"
#include "toolkit/edit/Grounds.h"
#include "toolkit/edit/LostWalls.h"
#include "toolkit/edit/RemovalParts.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/kym.h"
#include "toolkit/limits.h"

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

// The faces of a body that are still to go, and what was told of the others: a value. What is tried works on a copy,
// which takes its place when that has worked out.
class Removal {
 public:
  // What was asked for, and blends that go with it.
  Removal(int body, std::span<const int> asked, std::span<const int> blends, const Tracker& tracker)
      : body_(body), asked_(asked.begin(), asked.end()), blends_(blends.begin(), blends.end()), tracker_(tracker) {}

  bool Run(const RemovalRules& rules) {
    const bool isSolid = TheModel().Get<Body>(body_).type == BX::BodyType::Solid;
    switch (rules.heal) {
      case KYM::Heal::CloseOrCap:
        return CloseOrCap(rules, isSolid) ||
               Try([&](Removal& more) { return more.CloseWithHanging(rules, isSolid); }) ||
               Try([&](Removal& more) { return more.CloseWithLostWalls(); }) || (!isSolid && LeaveOpen());
      case KYM::Heal::PlanarCap:
      case KYM::Heal::CapsOnly:
        return PutCaps(All(), rules);
      case KYM::Heal::LeaveOpen:
        return !isSolid && LeaveOpen();
      case KYM::Heal::LeaveLaminar:
        if (isSolid) TheModel().Modify<Body>(body_).type = BX::BodyType::Sheet;
        // Beside a hollow that is still closed it would be a solid with an open side.
        return LeaveOpen() && TheModel().Get<Body>(body_).type != BX::BodyType::Solid;
      default:
        return false;
    }
  }
  const Tracker& Told() const { return tracker_; }

 private:
  std::vector<int> All() const {
    std::vector<int> all = asked_;
    all.insert(all.end(), blends_.begin(), blends_.end());
    return all;
  }

  // Under a cap, which lies where the faces were, their blends can stay.
  bool CloseOrCap(const RemovalRules& rules, bool isSolid) {
    const auto cap = [&](const std::vector<int>& faces) {
      return Try([&](Removal& capped) { return capped.PutCaps(faces, rules); });
    };
    return CloseAll() || (isSolid && (CloseAsRooms() || cap(asked_) || (!blends_.empty() && cap(All()))));
  }
  bool CloseAsRooms() {
    const std::optional<Net> closed = CloseRooms(body_, All());
    return closed && Write(*closed);
  }
  // What the faces leave hanging counts as asked for. False where there is no such. What has corners left hangs only
  // with all that meets there. Who does not cut it out may also have named what went round something that stood there.
  bool CloseWithHanging(const RemovalRules& rules, bool isSolid) {
    auto [hanging, atCorners, ending] = HangingOn(asked_);
    for (const int side : SidesThatMeetWithout(asked_)) hanging.erase(side);
    if (hanging.empty()) return false;
    std::erase_if(blends_, [&](int face) { return hanging.contains(face); });
    asked_.insert(asked_.end(), hanging.begin(), hanging.end());
    hanging_ = hanging;
    const auto isLeft = [](int face) { return TheModel().IsLive(face); };
    return CloseOrCap(rules, isSolid) &&
           (std::ranges::none_of(atCorners, isLeft) || (rules.mayCap && std::ranges::none_of(ending, isLeft)));
  }

  // Where nothing but fillets goes, and a wall was cut away up to one, as by a window, it comes back in its place.
  bool CloseWithLostWalls() {
    BlendFinder finder(kLinear);
    std::map<int, Target> walls;
    for (const int face : All()) {
      if (const std::optional<Target> wall = FindLostWall(face))
        walls[face] = *wall;
      else if (!finder.Find(face))
        return false;
    }
    for (const auto& [face, wall] : walls) {
      Rebuild rebuild(ReadShape(std::array{face}));
      rebuild.SetSurface(0, wall.surface, wall.forward);
      std::vector<Event> events;
      if (rebuild.Run(events)) return false;
      tracker_.Add(events);
      if (!TheModel().IsLive(face)) continue;
      Net renamed = ReadShape(std::array{face});
      renamed.faces[0].tag = 0;
      if (!Write(renamed)) return false;
    }
    const auto isWall = [&](int face) { return walls.contains(face); };
    std::erase_if(asked_, isWall), std::erase_if(blends_, isWall);
    return !walls.empty() && CloseAll();
  }

  // When it does not work out, what it has changed is as before.
  bool Try(const std::function<bool(Removal&)>& change) {
    ChangeScope scope;
    Removal attempt = *this;
    if (!change(attempt)) return false;
    scope.Keep();
    *this = std::move(attempt);
    return true;
  }

  // The faces round them close over all. Walls between pockets go one after the other, each on both sides at once.
  // Apart from them, faces that do not touch close their gaps as if each were the only wish. One that finds no way may
  // find it when others are gone: then all that is left closes together, or part by part: its blends go before it,
  // chain by chain, or its walls.
  bool CloseAll() {
    while (true) {
      const std::vector<int> all = All();
      if (all.empty() || CloseAfter(WallsIn(all, Walls::BetweenPockets))) return true;
      const Parts groups = GroupsOf(all);
      if (CloseSome(groups)) continue;
      return (groups.size() > 1 && ClosePart(all)) || CloseAfter(ChainsIn(asked_, {all.begin(), all.end()})) ||
             CloseAfter(WallsIn(all, Walls::Any));
    }
  }
  // A cap lies where the faces were: when the rest finds no way either, the first parts are back for it.
  bool CloseAfter(const Parts& first) {
    return Try([&](Removal& rest) { return rest.CloseSome(first) && rest.CloseAll(); });
  }
  // Each that finds a way. False when none does.
  bool CloseSome(const Parts& parts) {
    const std::size_t before = asked_.size() + blends_.size();
    const auto isGone = [](int face) { return !TheModel().IsLive(face); };
    for (std::vector<int> part : parts) {
      std::erase_if(part, isGone);  // with another one
      if (part.empty() || !ClosePart(part)) continue;
      // Blends that are left have come along with what they are on.
      std::erase_if(blends_, [&](int blend) { return std::ranges::count(part, blend) > 0; });
    }
    std::erase_if(asked_, isGone), std::erase_if(blends_, isGone);
    return asked_.size() + blends_.size() < before;
  }
  bool ClosePart(const std::vector<int>& faces) {
    // A hollow within the body, or a piece of it that stands alone, leaves no gap.
    if (Net alone = ReadShape(faces); alone.faces.size() == faces.size()) {
      alone.faces.clear(), alone.edges.clear(), alone.vertices.clear();
      return Write(alone);
    }
    return CloseGap(faces, tracker_) || CloseWhole(faces);
  }
  // As if no face there had lain in pieces.
  bool CloseWhole(const std::vector<int>& faces) {
    const auto goes = [&](int face) { return std::ranges::count(faces, face) > 0; };
    const auto run = [&](const std::vector<Event>&, Tracker& told) {
      std::vector<int> left = faces;
      std::erase_if(left, [](int face) { return !TheModel().IsLive(face); });
      Require(CloseGap(left, told), KYM::Error::CannotHeal);
    };
    const WholeChange change{.mayJoin = [&](int a, int b) { return goes(a) == goes(b); }, .motionOf = {}, .run = run};
    return !TryChange(tracker_, [&](Tracker& told) {
      Require(ChangeAsWhole(WithBlendsFrom(faces), change, told), KYM::Error::CannotHeal);
    });
  }

  // What goes where one gap closes, and what may have to make room for that.
  struct Gap {
    std::vector<int> faces;
    std::vector<int> fillets = {};  // that come off meanwhile, or along
    Grounds grounds = {};           // what stands in the faces and stays
  };
  // Fillets that ended at the faces may have to come off, with those that they meet, and go on again over what has
  // closed. Holes that nothing closes over end where they had opened only when they do not go on in each other. What
  // does not reach up to the level that closes over it is under it then.
  bool CloseGap(const std::vector<int>& faces, Tracker& tracker) {
    if (CloseOnLevel(faces, false, tracker) || TakeOut({faces}, tracker)) return true;
    const std::vector<int> fillets = FilletsFrom(faces);
    if ((!fillets.empty() && TakeOut({faces, fillets}, tracker)) || CloseOnLevel(faces, true, tracker)) return true;
    const std::vector<int> buried = FindBuried(faces);
    std::vector<int> all = faces;
    all.insert(all.end(), buried.begin(), buried.end());
    return !buried.empty() && CloseGap(all, tracker);
  }
  // What stands in a ground comes along to the level that closes over it, with its round edges. These go only where
  // they were asked for, or have no place there.
  bool CloseOnLevel(const std::vector<int>& faces, bool endsHoles, Tracker& tracker) {
    Grounds grounds = FindGrounds(faces, endsHoles);
    if (grounds.holes.empty()) return false;
    const auto isIn = [](const std::vector<int>& list) {
      return [&list](int face) { return std::ranges::count(list, face) > 0; };
    };
    std::erase_if(grounds.fillets, isIn(asked_));
    Gap gap{faces, grounds.fillets, grounds};
    std::erase_if(gap.faces, isIn(grounds.fillets));
    if (TakeOut(gap, tracker)) return true;
    if (gap.faces.size() == faces.size()) return false;
    std::erase_if(gap.fillets, isIn(faces));
    gap.faces = faces;
    return TakeOut(gap, tracker);
  }
  // What is still to go does not become one with what stays: then the two are kept apart.
  bool TakeOut(const Gap& gap, Tracker& tracker) {
    std::set<int> mixed;
    if (RebuildWithout(gap, mixed, tracker)) return true;
    if (mixed.empty() || !RebuildWithout(gap, mixed, tracker)) return false;
    apart_.merge(mixed);
    return true;
  }
  bool RebuildWithout(const Gap& gap, std::set<int>& apart, Tracker& tracker) const {
    const auto& [faces, fillets, grounds] = gap;
    ChangeScope attempt;
    std::vector<int> all = faces;
    all.insert(all.end(), fillets.begin(), fillets.end());
    all.insert(all.end(), grounds.chamfers.begin(), grounds.chamfers.end());
    const Net net = ReadShape(all);
    Rebuild rebuild(net);
    for (std::size_t i = 0; i < net.faces.size(); ++i) {
      const int face = static_cast<int>(i);
      if (i < faces.size())
        rebuild.Remove(face);
      else if (i < faces.size() + fillets.size())
        rebuild.SetBlend(face, {});
      else if (i < all.size())
        rebuild.SetBlend(face, {.form = KYM::CrossSection::Chamfer});
      else if (apart.contains(net.faces[i].tag))
        rebuild.KeepApart(face);
    }
    const auto placeOf = [&](int face) {
      return static_cast<int>(std::ranges::find(net.faces, face, &Net::Face::tag) - net.faces.begin());
    };
    for (const auto& [ground, loop, level] : grounds.holes) rebuild.LeaveHole(placeOf(ground), loop, placeOf(level));
    std::vector<Event> events;
    if (rebuild.Run(events)) return false;
    // Neighbours that never meet leave a face where it was.
    if (std::ranges::any_of(faces, [](int face) { return TheModel().IsLive(face); })) return false;
    const std::set<int> mixed = MixedIn(events);
    apart.insert(mixed.begin(), mixed.end());
    if (!mixed.empty() || IsAnyTakenOver(net, static_cast<int>(faces.size()), static_cast<int>(all.size())))
      return false;
    const std::vector<Event> joined = JoinAcross(net, events);
    events.insert(events.end(), joined.begin(), joined.end());
    attempt.Keep();
    tracker.Add(events);
    return true;
  }
  // Where a face was that has gone, others of one surface that meet there now are one.
  std::vector<Event> JoinAcross(const Net& before, std::span<const Event> events) const {
    const Model& model = TheModel();
    const auto hasGone = [&](const Net::Face& face) {
      const auto isInOther = [&](const Event& event) {
        return event.kind == EventKind::Merged && std::ranges::count(event.before, face.tag) > 0;
      };
      return !model.IsLive(face.tag) && std::ranges::none_of(events, isInOther);
    };
    const std::vector<int> toGo = All();
    const auto partsNothing = [&](int edge) {
      std::vector<int> beside;
      for (const int fin : FinsOn(model, model.Get<Edge>(edge))) beside.push_back(FaceOf(model, model.Get<Fin>(fin)));
      const auto isToGo = [&](int face) { return std::ranges::count(toGo, face) > 0; };
      return beside.size() == 2 && std::ranges::none_of(beside, isToGo) && StandAlike(beside[0], beside[1]);
    };
    std::vector<int> needless;
    for (const Net::Face& face : before.faces) {
      if (!hasGone(face)) continue;
      for (const Net::Fin& fin : FinsRound(face))
        if (const int edge = before.edges[fin.edge].tag; model.IsLive(edge) && partsNothing(edge))
          needless.push_back(edge);
    }
    return needless.empty() ? std::vector<Event>() : DeleteRedundant(needless);
  }
  // What has become one, though only some of it is to go.
  std::set<int> MixedIn(std::span<const Event> events) const {
    const std::vector<int> all = All();
    const auto isToGo = [&](int face) { return std::ranges::count(all, face) > 0; };
    std::set<int> mixed;
    for (const auto& [kind, before, after, cls] : events)
      if (kind == EventKind::Merged && std::ranges::any_of(before, isToGo) && !std::ranges::all_of(before, isToGo))
        mixed.insert(before.begin(), before.end());
    return mixed;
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

  // A new face over each gap. Who asks for none wants what a bevel has parted to meet, not a plate that ends below its
  // bevels.
  bool PutCaps(std::span<const int> faces, const RemovalRules& rules) {
    const Net before = ReadShape(faces);
    const std::set<int> sides = rules.heal == KYM::Heal::CloseOrCap ? SidesThatMeetWithout(faces) : std::set<int>();
    const std::optional<Net> capped = Cap(faces, rules);
    if (!capped || (!hanging_.empty() && IsAnyBackIn(*capped)) || !Write(*capped)) return false;
    if (!std::ranges::all_of(sides, [](int side) { return TheModel().IsLive(side); })) return false;
    if (rules.heal == KYM::Heal::CloseOrCap) tracker_.Add(JoinAcross(before, {}));
    return true;
  }
  // Whether a new face lies where there was one that was asked for: nothing has hung on that, then.
  bool IsAnyBackIn(const Net& capped) const {
    const auto isBack = [&](int asked) {
      const Net was = ReadShape(std::array{asked});
      const std::optional<Vec3> place = InteriorPoint(PatchOf(was, 0));
      const auto isThere = [&](int face) {
        return !IsGone(capped.faces[face]) && FacingOf(was.faces[0], capped.faces[face]) == Facing::Same &&
               HoldingOf(PatchOf(capped, face), *place).place == Holding::In;
      };
      return place && std::ranges::any_of(std::views::iota(0, static_cast<int>(capped.faces.size())), isThere);
    };
    return std::ranges::any_of(asked_, [&](int face) { return !hanging_.contains(face) && isBack(face); });
  }
  bool LeaveOpen() { return Write(Without(All())); }
  // False also when nothing would be left of the body: some faces are to stay.
  bool Write(const Net& net) {
    ChangeScope attempt;
    Net packed = Packed(net);
    const std::set<int> items = ItemsOf(packed.read);
    const NetResult result = CommitNet(packed);
    if (!result || !TheModel().Get<Body>(body_).faces.first) return false;
    DropSpent(items);
    attempt.Keep();
    tracker_.Add(result.events);
    return true;
  }

  int body_;
  std::vector<int> asked_;  // with what that leaves hanging
  std::vector<int> blends_;
  std::set<int> hanging_;  // that nobody asked for
  std::set<int> apart_;    // that would have become one, though only some of them are to go
  Tracker tracker_;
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
  const Box inside = room.Grown(-kNear);
  const Vec3 size = inside.high - inside.low;
  if (std::min({size.x, size.y, size.z}) <= 0) return true;  // a flat face has no room
  const auto hasClosed = [&](int face) { return closed.contains(face); };
  return std::ranges::all_of(Nearby::Of(body).Faces(inside), hasClosed) || CheckBody(body, 1).empty();
}

// Some faces, and what goes along. False when the rest does not close; then nothing has changed.
bool RemoveWith(std::span<const int> along, std::span<const int> faces, const RemovalRules& rules, Tracker& tracker) {
  const Model& model = TheModel();
  const int body = model.Get<Face>(faces[0]).body;
  std::vector<int> all(faces.begin(), faces.end());
  all.insert(all.end(), along.begin(), along.end());
  const std::set<int> going(all.begin(), all.end());
  bool staysAny = false;
  for (const int face : Items(model, kFaces, model.Get<Body>(body)))
    if (staysAny = !going.contains(face); staysAny) break;
  if (!staysAny) return DeleteBody(body, tracker), true;
  const bool isSolid = model.Get<Body>(body).type == BX::BodyType::Solid;
  const Box room = RoomOf(body, all);
  const std::set<int> around = FacesAround(all);
  ChangeScope scope;
  Removal removal(body, faces, along, tracker);
  if (!removal.Run(rules) || (isSolid && !IsSoundWithin(room, around, body))) return false;
  scope.Keep();
  tracker = removal.Told();
  return true;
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

std::map<int, std::vector<int>> ByBody(int count, const int* faces) {
  Require(count == 0 || (count > 0 && faces), KYM::Error::WrongEntity);
  std::map<int, std::vector<int>> bodies;
  std::set<int> seen;
  for (int i = 0; i < count; ++i) {
    Require(seen.insert(faces[i]).second, KYM::Error::GivenTwice);
    bodies[TheModel().Get<Face>(faces[i]).body].push_back(faces[i]);
  }
  for (auto& [body, own] : bodies)
    std::ranges::sort(own, {}, [](int face) { return TheModel().Get<Face>(face).ident; });
  return bodies;
}

void RemoveFaces(std::span<const int> faces, const RemovalRules& rules, Tracker& tracker) {
  if (!rules.withDependentBlends) return Require(RemoveWith({}, faces, rules, tracker), KYM::Error::CannotHeal);
  const std::vector<int> blends = BlendsOn(faces);
  const std::vector<int> bevels = rules.heal == KYM::Heal::CloseOrCap ? BevelsPast(faces) : std::vector<int>();
  std::vector<int> all = blends;
  std::ranges::copy_if(bevels, std::back_inserter(all), [&](int face) { return !std::ranges::count(blends, face); });
  RemovalRules closing = rules;
  closing.mayCap = false;  // that would end the bevels at a new face in the place of the old one
  if (all.size() > blends.size() && RemoveWith(all, faces, closing, tracker)) return;
  Require(RemoveWith(blends, faces, rules, tracker), KYM::Error::CannotHeal);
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
