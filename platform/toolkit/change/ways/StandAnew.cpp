// Round bosses, holes and slots that a side had cut, as in the corner of a pocket, stand as they did once that has left
// them: they are taken out, and made again in the body that has changed without them. So are holes of any outline that
// a wall goes over, and round ones that have gone under one. `MakeAgain`, at the end, tells the steps.
#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <ranges>

#include "kernel/geometry/Intersect.h"
#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/judging/Sheets.h"
#include "toolkit/change/passing/RoomBounds.h"
#include "toolkit/change/reading/Depths.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/ways/Foreseen.h"
#include "toolkit/change/ways/Ways.h"
#include "toolkit/limits.h"

namespace toolkit {

using namespace kernel;

namespace {

// Where a round wall ends: at planes across its axis, of which the last one counts, and a hole also where it opens in
// anything else. The top of a boss or the ground of a hole closes it; else it goes on into what it stands on, or opens.
struct End {
  double height = 0;
  bool isClosed = false;
  int face = -1;
};
// The walls that go round, and the way they run: a round one alone, with it those of a slot, or those of a hole of any
// other outline.
struct Profile : SheetHole {
  int wall = -1;  // a round one, if any is
  bool standsOut = false;
};
using Profiles = std::map<int, Profile>;  // by that wall

// What a profile goes round, seen along it.
class Section {
 public:
  explicit Section(Net hollow) : hollow_(std::move(hollow)), lid_(PatchOf(hollow_, std::ssize(hollow_.faces) - 1)) {
    if (!SweepOf(lid_, lid_.loops[0]).IsOuter()) lid_.forward = !lid_.forward;
  }
  double Area() const { return SizeOf(lid_); }
  bool Holds(const Vec3& p) const { return bool(HoldingOf(lid_, lid_.surface->Point(lid_.surface->Nearest(p)))); }

 private:
  Net hollow_;
  Patch lid_;
};
std::optional<Section> SectionOf(const Shape& shape, const SheetHole& profile) {
  std::optional<Net> hollow = HollowAsItWas(shape, profile, {0, 1});
  return hollow ? std::optional<Section>(std::move(*hollow)) : std::nullopt;
}

// A profile from end to end.
struct Round {
  Profile profile;
  Section section;
  std::set<int> walls;      // all pieces of those of the profile
  std::array<End, 2> ends;  // from below
};

const Cylinder& SurfaceOf(const Shape& shape, int wall) { return *As<Cylinder>(shape.before.faces[wall].surface); }

// What runs on smoothly from a wall, over lines.
std::vector<int> SmoothlyBeside(const Shape& shape, int wall) {
  std::vector<int> beside;
  for (const Net::Fin& fin : FinsRound(shape.before.faces[wall]))
    if (const int other = shape.Sides()[fin.edge].Other(wall);
        other >= 0 && shape.before.edges[fin.edge].curve->Class() == BX_CLASS_line &&
        IsSmooth(shape.before, shape.Neighbours(), fin.edge))
      beside.push_back(other);
  return beside;
}

// A round wall, or with the others those of a slot: two round ends and the two sides between them.
std::set<int> WallsRound(const Shape& shape, int wall) {
  const std::vector<int> sides = SmoothlyBeside(shape, wall);
  if (sides.size() != 2 || sides[0] == sides[1]) return {wall};
  const auto otherEnd = [&](int side) {
    std::vector<int> ends = SmoothlyBeside(shape, side);
    std::erase(ends, wall);
    const bool isSide = As<Plane>(shape.before.faces[side].surface) && ends.size() == 1;
    return isSide && As<Cylinder>(shape.before.faces[ends[0]].surface) ? ends[0] : -1;
  };
  const int end = otherEnd(sides[0]);
  const bool isSlot = end >= 0 && end == otherEnd(sides[1]) && SmoothlyBeside(shape, end).size() == 2 &&
                      std::abs(SurfaceOf(shape, end).radius - SurfaceOf(shape, wall).radius) < kLinear;
  return isSlot ? std::set<int>{wall, sides[0], sides[1], end} : std::set<int>{wall};
}

Profile RoundProfile(const Shape& shape, int wall) {
  return {{WallsRound(shape, wall), SurfaceOf(shape, wall).frame.z}, wall, shape.before.faces[wall].forward};
}

// That of a hole of any other outline to which a wall belongs. None where one of its walls moves.
std::optional<Profile> OtherProfileOf(Shape& shape, int wall, const Vec3& levelNormal) {
  const std::optional<SheetHole> hole = FindHoleThrough(shape, wall, levelNormal);
  if (!hole || std::ranges::any_of(hole->walls, [&](int own) { return shape.IsChanged(own); })) return std::nullopt;
  const auto isRound = [&](int own) { return As<Cylinder>(shape.before.faces[own].surface) != nullptr; };
  const auto round = std::ranges::find_if(hole->walls, isRound);
  if (round == hole->walls.end()) return Profile{*hole, *hole->walls.begin()};
  return hole->walls == WallsRound(shape, *round) ? std::nullopt : std::optional(Profile{*hole, *round});
}

Interval HeightsOf(const Arc& arc, const Vec3& axis) {
  std::vector<double> at = arc.curve->Extremes(axis, arc.within);
  at.insert(at.end(), {arc.within.low, arc.within.high});
  const auto heightAt = [&](double t) { return Dot(arc.curve->Point(t), axis); };
  const auto [low, high] = std::ranges::minmax(at | std::views::transform(heightAt));
  return {low, high};
}

// None where something else ends it.
std::optional<std::array<End, 2>> EndsOf(const Shape& shape, int wall, const Vec3& axis, bool standsOut) {
  const Net& net = shape.before;
  std::array<End, 2> ends{End{kEndless}, End{-kEndless}};
  for (const Net::Fin& fin : FinsRound(net.faces[wall])) {
    const Curve& curve = *net.edges[fin.edge].curve;
    if (curve.Class() == BX_CLASS_line && Parallel(curve.Tangent(0), axis)) continue;
    const int beside = shape.Sides()[fin.edge].Other(wall);
    if (beside < 0) return std::nullopt;
    const bool isClosed = IsConvex(net, shape.Neighbours(), fin.edge) == standsOut;
    const auto* plane = As<Plane>(shape.wished.faces[beside].surface);
    Interval heights;
    if (plane && Parallel(plane->frame.z, axis)) {
      heights.low = heights.high = Dot(plane->frame.origin, axis);
    } else {
      if (isClosed || standsOut || IsSmooth(net, shape.Neighbours(), fin.edge)) return std::nullopt;
      heights = HeightsOf(ArcOf(net, fin), axis);
    }
    if (heights.low < ends[0].height) ends[0] = {heights.low, isClosed, beside};
    if (heights.high > ends[1].height) ends[1] = {heights.high, isClosed, beside};
  }
  return ends[0].height < ends[1].height ? std::optional(ends) : std::nullopt;
}

// With the pieces into which sides have cut it, side by side.
std::optional<Round> WholeRoundOf(const Shape& shape, const Profile& profile) {
  const int wall = profile.wall;
  const bool standsOut = profile.standsOut;
  const std::optional<Section> section = SectionOf(shape, profile);
  if (!section) return std::nullopt;
  const auto isPiece = [&](int face) {
    const Net::Face& f = shape.before.faces[face];
    return std::ranges::any_of(profile.walls, [&](int own) {
      if (face == own || FacingOf(shape.before.faces[own], f) != Facing::Same) return face == own;
      return !As<Plane>(f.surface) || section->Holds(ArcOf(shape.before, f.loops[0].fins[0]).Start());
    });
  };
  const std::optional<std::array<End, 2>> ends = EndsOf(shape, wall, profile.way, standsOut);
  if (!ends) return std::nullopt;
  Round whole{profile, *section, {wall}, *ends};
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) {
    if (face == wall || !isPiece(face)) continue;
    const std::optional<std::array<End, 2>> piece = EndsOf(shape, face, profile.way, standsOut);
    if (!piece) return std::nullopt;
    auto& [low, high] = whole.ends;
    if ((*piece)[0].height > high.height - kLinear || (*piece)[1].height < low.height + kLinear) continue;
    whole.walls.insert(face);
    if ((*piece)[0].height < low.height) low = (*piece)[0];
    if ((*piece)[1].height > high.height) high = (*piece)[1];
  }
  return whole;
}

// Whether a side cuts a round wall at a line.
bool IsCut(const Shape& shape, int wall) {
  return std::ranges::any_of(FinsRound(shape.before.faces[wall]), [&](const Net::Fin& fin) {
    const int side = shape.Sides()[fin.edge].Other(wall);
    return side >= 0 && shape.before.edges[fin.edge].curve->Class() == BX_CLASS_line &&
           As<Plane>(shape.before.faces[side].surface) && !IsSmooth(shape.before, shape.Neighbours(), fin.edge);
  });
}

// A round wall, or for the side of a slot one of its ends. Each is found once: what is no such side may have thousands
// of edges.
class RoundsOfWalls {
 public:
  explicit RoundsOfWalls(const Shape& shape) : shape_(shape) {}
  int Of(int wall) {
    const auto [known, isNew] = known_.try_emplace(wall, wall);
    if (isNew) known->second = Find(wall);
    return known->second;
  }

 private:
  int Find(int wall) const {
    if (wall < 0 || !As<Plane>(shape_.before.faces[wall].surface)) return wall;
    for (const int end : SmoothlyBeside(shape_, wall))
      if (As<Cylinder>(shape_.before.faces[end].surface) && WallsRound(shape_, end).contains(wall)) return end;
    return wall;
  }

  const Shape& shape_;
  std::map<int, int> known_;
};

enum class Outlines { Round, Any };

// Holes in what stands beside a wall or what that has passed, and bosses there that a side has cut, where the wall goes
// over them. None where more has moved than walls in one plane, nor for any outline where all are round.
Profiles ProfilesOnTheWay(Shape& shape, const std::set<int>& passed, Outlines outlines) {
  std::set<int> walls;
  for (int face = 0; face < std::ssize(shape.before.faces); ++face)
    if (shape.IsChanged(face)) walls.insert(face);
  if (walls.empty()) return {};
  const Net::Face was = shape.before.faces[*walls.begin()], is = shape.wished.faces[*walls.begin()];
  const auto isInPlane = [&](int wall) {
    return As<Plane>(shape.before.faces[wall].surface) && FacingOf(was, shape.before.faces[wall]) == Facing::Same;
  };
  if (!std::ranges::all_of(walls, isInPlane)) return {};
  const auto standsOnGround = [&](int wall) {
    return std::ranges::any_of(FinsRound(shape.before.faces[wall]), [&](const Net::Fin& fin) {
      const std::optional<Neighbour> ground = NeighbourOf(shape, wall, fin);
      return ground && !ground->isRidge;
    });
  };
  // What lies wholly before the end of a plate goes with that, and what is not round is in its way.
  const bool isEnd = std::ranges::none_of(walls, standsOnGround);
  if (isEnd && outlines == Outlines::Any) return {};
  const auto isGone = [&](const Profile& profile) {
    return isEnd && std::ranges::all_of(profile.walls, [&](int wall) {
             const auto* round = As<Cylinder>(shape.before.faces[wall].surface);
             return !round || HeightOver(is, round->frame.origin) > round->radius;
           });
  };
  std::set<int> beside = shape.FacesRound(walls);
  beside.merge(shape.FacesRound(passed));
  shape.Read(shape.Tags(beside));
  const auto isOnWay = [&](const Net::Fin& fin) {
    const Arc arc = ArcOf(shape.before, fin);
    return std::ranges::any_of(std::array{0.0, 0.25, 0.5, 0.75}, [&](double share) {
      const Vec3 p = arc.curve->Point(arc.within.At(share));
      return SideOf(was, p) * SideOf(is, p) < 0;
    });
  };
  std::map<int, Vec3> reached;  // walls, with the normals of the levels
  for (const int level : beside)
    for (const Net::Fin& fin : FinsRound(shape.before.faces[level]))
      if (isOnWay(fin))
        reached.emplace(shape.Sides()[fin.edge].Other(level),
                        OutwardAt(shape.before.faces[level], ArcOf(shape.before, fin).Start()));

  const auto mayStandAnew = [&](const Profile& profile) {
    return !shape.IsChanged(profile.wall) && std::abs(Dot(profile.way, As<Plane>(was.surface)->frame.z)) < kSmooth &&
           (!profile.standsOut || IsCut(shape, profile.wall)) && !isGone(profile);
  };
  Profiles profiles;
  std::set<int> known{-1};
  bool areRound = true;
  RoundsOfWalls roundsOf(shape);
  for (const auto& [wall, normal] : reached) {
    if (known.contains(wall)) continue;
    std::optional<Profile> profile = outlines == Outlines::Any ? OtherProfileOf(shape, wall, normal) : std::nullopt;
    const bool isRound = !profile;
    if (const int round = roundsOf.Of(wall); isRound && As<Cylinder>(shape.before.faces[round].surface))
      profile = RoundProfile(shape, round);
    if (!profile) continue;
    known.insert(profile->walls.begin(), profile->walls.end());
    if (!mayStandAnew(*profile)) continue;
    areRound = areRound && isRound;
    profiles.emplace(profile->wall, *profile);
  }
  return outlines == Outlines::Any && areRound ? Profiles() : profiles;
}

// Holes that have moved with all that belongs to them.
Profiles MovedHoles(const Shape& shape) {
  Profiles moved;
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) {
    const bool isHole = As<Cylinder>(shape.before.faces[face].surface) && !shape.before.faces[face].forward;
    if (isHole && !shape.FacesMovedWith(face).empty()) moved.emplace(face, RoundProfile(shape, face));
  }
  return moved;
}

// Round walls that a side cuts at a line, of which one has moved.
void AddCutWalls(const Shape& shape, Profiles& profiles) {
  const Net& net = shape.before;
  RoundsOfWalls roundsOf(shape);
  std::set<int> known;
  for (const auto& [wall, profile] : profiles) known.insert(profile.walls.begin(), profile.walls.end());
  for (int edge = 0; edge < std::ssize(net.edges); ++edge) {
    const auto [one, other] = shape.Sides()[edge];
    if (one < 0 || other < 0 || net.edges[edge].curve->Class() != BX_CLASS_line) continue;
    if (shape.IsChanged(one) == shape.IsChanged(other) || IsSmooth(net, shape.Neighbours(), edge)) continue;
    for (const auto& [wall, side] : {std::pair(roundsOf.Of(one), other), std::pair(roundsOf.Of(other), one)})
      if (As<Cylinder>(net.faces[wall].surface) && As<Plane>(net.faces[side].surface) &&
          Parallel(net.edges[edge].curve->Tangent(0), SurfaceOf(shape, wall).frame.z) && !known.contains(wall))
        profiles.emplace(wall, RoundProfile(shape, wall));
  }
}

// All of them, with the holes in them: bosses first. None where one does not run along all the way.
std::vector<Round> FindRounds(const Shape& shape, Profiles left) {
  const Net& net = shape.before;
  std::set<int> known;
  std::vector<Round> rounds;
  while (!left.empty()) {
    const std::optional<Round> round = WholeRoundOf(shape, left.begin()->second);
    if (!round) return {};
    for (const int wall : round->walls) left.erase(wall), known.insert(wall);
    rounds.push_back(*round);
    if (!round->profile.standsOut) continue;
    const Cylinder& around = SurfaceOf(shape, round->profile.wall);
    for (int face = 0; face < std::ssize(net.faces); ++face) {
      const auto* hole = As<Cylinder>(net.faces[face].surface);
      if (hole && !net.faces[face].forward && !known.contains(face) && Parallel(hole->frame.z, around.frame.z) &&
          around.Height(hole->frame.origin) < -hole->radius)
        left.emplace(face, RoundProfile(shape, face));
    }
  }
  std::ranges::stable_partition(rounds, [](const Round& round) { return round.profile.standsOut; });
  return rounds;
}

// Whether a plane that ends a round wall belongs to that alone, and not to what it stands in.
bool LiesWithin(const Shape& shape, int plane, const Section& section) {
  return std::ranges::all_of(FinsRound(shape.before.faces[plane]), [&](const Net::Fin& fin) {
    const Arc arc = ArcOf(shape.before, fin);
    return section.Holds(arc.Start()) && section.Holds(arc.curve->Point(arc.within.Middle()));
  });
}

// Which faces of a body stand on a way.
class Sight {
 public:
  explicit Sight(const Net& body) {
    for (int face = 0; face < std::ssize(body.faces); ++face) {
      const Patch& patch = patches_.emplace_back(PatchOf(body, face));
      std::vector<Box>& boxes = boxes_.emplace_back();
      if (!As<Plane>(*patch.surface)) boxes.push_back(BoxOf(patch));
      if (boxes.empty())
        for (const std::vector<Arc>& loop : patch.loops) {
          boxes.emplace_back();
          for (const Arc& arc : loop) boxes.back().Add(BoxOf(*arc.curve, arc.within));
        }
      for (const Box& box : boxes) all_.Add(box);
    }
  }

  // Of a plane only the loops near by count, which may be few of hundreds.
  std::vector<Patch> From(const Patch& lid, const Vec3& way) const {
    Box column = BoxOf(lid);
    const Vec3 far = (all_.Diagonal() + Distance(all_.Centre(), column.Centre())) * way;
    column.Add(Box{column.low + far, column.high + far});
    std::vector<Patch> seen;
    for (std::size_t face = 0; face < patches_.size(); ++face) {
      const std::vector<Box>& boxes = boxes_[face];
      if (std::ranges::none_of(boxes, [&](const Box& box) { return box.Meets(column); })) continue;
      Patch& patch = seen.emplace_back(patches_[face]);
      if (boxes.size() < 2) continue;
      std::vector<std::vector<Arc>> near;
      for (std::size_t loop = 0; loop < boxes.size(); ++loop)
        if (boxes[loop].Meets(column)) near.push_back(patch.loops[loop]);
      patch.loops = std::move(near);
    }
    return seen;
  }

 private:
  std::vector<Patch> patches_;
  std::vector<std::vector<Box>> boxes_;  // by face: of the loops of a plane, else of all
  Box all_;
};

// How far a round wall without an end of its own goes on from a lid: a boss half as far as what it stands on, and a
// hole from where it opens.
Interval Beyond(const Sight& body, const Patch& lid, const Vec3& way, double most, bool isHole) {
  const std::vector<Patch> seen = body.From(lid, way);
  std::vector<std::map<double, bool>> met;  // by place on the rim of the lid: how far it is, and whether the body ends
  for (const Arc& arc : lid.loops[0])
    for (int i = 0; i < 12; ++i) {
      const Line line(arc.curve->Point(arc.within.At((i + kAmid) / 12)), way);
      std::map<double, bool>& own = met.emplace_back();
      for (const Patch& patch : seen)
        for (const CurveHit& hit : IntersectCurve(line, {kNear, kEndless}, *patch.surface))
          if (HoldingOf(patch, hit.point)) own[hit.t] = Dot(patch.NormalAt(hit.point), way) > 0;
    }
  double end = 0, room = kEndless;
  for (const auto& own : met)
    if (isHole && !own.empty() && own.begin()->second) end = std::max(end, own.begin()->first);
  for (const auto& own : met)
    if (const auto next = own.upper_bound(end + kLinear); next != own.end()) room = std::min(room, next->first - end);
  return {end, end + std::min(most, room / 2)};
}

// The body before the change, read once for all holes.
struct Old {
  explicit Old(const Net& body) : shape(body), sight(body) {}
  Shape shape;
  Sight sight;
};

// Whether something had stood before the mouth of a hole where that was, so far: as the other side of a channel.
bool IsFaced(const Old& old, const SheetHole& hole, const Interval& heights, int end, double far) {
  const std::optional<Net> was = HollowAsWished(old.shape, hole, heights);
  if (!was) return false;
  const Patch lid = PatchOf(*was, static_cast<int>(hole.walls.size()) + end);
  const Vec3 way = (end ? 1 : -1) * hole.way, middle = BoxOf(lid).Centre();
  const std::vector<Patch> seen = old.sight.From(lid, way);
  return std::ranges::any_of(lid.loops[0], [&](const Arc& arc) {
    return std::ranges::any_of(std::views::iota(0, 12), [&](int i) {
      const Vec3 rim = arc.curve->Point(arc.within.At((i + kAmid) / 12));
      const Line line(rim + 1e-3 * (middle - rim), way);
      return std::ranges::any_of(seen, [&](const Patch& patch) {
        return std::ranges::any_of(IntersectCurve(line, {kNear, far}, *patch.surface),
                                   [&](const CurveHit& hit) { return bool(HoldingOf(patch, hit.point)); });
      });
    });
  });
}

// The whole round wall between two lids. None where a hole whose mouth is closed would go on through what had faced it.
std::optional<Net> Remake(const Shape& shape, const Round& round, const Sight& body, const Old& old) {
  const SheetHole& walls = round.profile;
  const int lids = static_cast<int>(walls.walls.size());
  Interval heights{round.ends[0].height, round.ends[1].height};
  const double most = heights.Length() / 10;
  const std::optional<Net> plain = HollowAsWished(shape, walls, heights);
  if (!plain) return std::nullopt;
  std::array<double, 2> beyond{};
  for (const int end : {0, 1}) {
    if (round.ends[end].isClosed) continue;
    const Vec3 way = (end ? 1 : -1) * walls.way;
    const auto [opening, far] = Beyond(body, PatchOf(*plain, lids + end), way, most, !round.profile.standsOut);
    if (opening > 0 && IsFaced(old, walls, heights, end, opening)) return std::nullopt;
    beyond[end] = far;
  }
  heights = {heights.low - beyond[0], heights.high + beyond[1]};
  std::optional<Net> made = HollowAsWished(shape, walls, heights);
  if (!made) return std::nullopt;
  int at = 0;
  for (const int wall : walls.walls) {  // each takes in the other pieces of it
    for (const int piece : round.walls)
      if (!walls.walls.contains(piece) && FacingOf(shape.before.faces[wall], shape.before.faces[piece]) == Facing::Same)
        made->faces[at].from.push_back(shape.before.faces[piece].tag);
    ++at;
  }
  return made;
}

// The tags of a round wall and of what closes it.
std::set<int> TagsOf(const Shape& shape, const Round& round) {
  std::set<int> own = round.walls;
  for (const End& end : round.ends)
    if (end.isClosed && LiesWithin(shape, end.face, round.section)) own.insert(end.face);
  const std::vector<int> tags = shape.Tags(own);
  return {tags.begin(), tags.end()};
}

// The body without them: one after the other, holes first, where it does not close without all at once.
std::optional<Made> TakenOut(const Shape& shape, const std::vector<Round>& rounds, const RebuildOptions& options) {
  std::set<int> all;
  for (const Round& round : rounds) all.merge(TagsOf(shape, round));
  if (std::optional<Net> body = ForeseeWithout(all, shape.before, options)) return Made{std::move(*body)};
  std::optional<Made> made = Made{shape.before};
  for (const Round& round : std::views::reverse(rounds)) {
    const std::set<int> own = TagsOf(shape, round);
    std::vector<int> going;
    for (int face = 0; face < std::ssize(made->body.faces); ++face)
      if (own.contains(made->body.faces[face].tag)) going.push_back(face);
    made = ForeseeWithout(going, *made, options);
    if (!made) break;
  }
  return made;
}

// Whether a face that is to move has become one with another that stays: a hole had parted them.
bool HasJoinedWhatMoves(const Shape& shape, const Net& body) {
  return std::ranges::any_of(body.faces, [&](const Net::Face& face) {
    const auto isChanged = [&](int tag) { return shape.Find(tag) >= 0 && shape.IsChanged(shape.Find(tag)); };
    return std::ranges::any_of(face.from, [&](int tag) { return isChanged(tag) != isChanged(face.tag); });
  });
}

// The body with all that stand out, or with all the others. None where the end shows of one that should go on there: a
// boss over a hole in its ground.
std::optional<Made> WithRounds(const Shape& shape, const std::vector<Round>& rounds, bool standOut, Net body) {
  const Sight sight(body);
  const Old old(shape.before);
  Box way;
  std::vector<SurfacePtr> hidden;
  for (const Round& round : rounds) {
    if (round.profile.standsOut != standOut) continue;
    std::optional<Net> made = Remake(shape, round, sight, old);
    if (!made) return std::nullopt;
    const std::set<int> own = TagsOf(shape, round);
    for (const int end : {0, 1}) {
      const int tag = shape.before.faces[round.ends[end].face].tag;
      Net::Face& lid = made->faces[static_cast<int>(round.profile.walls.size()) + end];
      if (own.contains(tag))
        lid.tag = tag;
      else
        lid.from.push_back(tag);
      if (!round.ends[end].isClosed) hidden.push_back(lid.surface);
    }
    for (int face = 0; face < std::ssize(made->faces); ++face) way.Add(BoxOf(PatchOf(*made, face)));
    Append(body, *made);
  }
  if (way.IsEmpty()) return Made{std::move(body)};
  std::optional<Made> joined = CutWhereFacesMeet(std::move(body), way);
  const auto isHidden = [&](const Net::Face& face) { return std::ranges::count(hidden, face.surface) > 0; };
  return joined && std::ranges::any_of(joined->body.faces, isHidden) ? std::nullopt : std::move(joined);
}

// Bosses first, and then the holes in them and beside them.
std::optional<Made> WithRounds(const Shape& shape, const std::vector<Round>& rounds, std::optional<Made> made) {
  for (const bool standOut : {true, false})
    if (made) made = WithRounds(shape, rounds, standOut, std::move(made->body));
  return made;
}

// Whether they would give the body as it was. Not where a boss has filled a part of a hole, or a hole that stays has
// taken a part of a boss.
bool GiveTheSame(const Shape& shape, const Profiles& profiles, const Made& without) {
  constexpr double kLeastPart = 1e-4;  // of what they hold
  const Shape still(shape.before);
  const std::vector<Round> rounds = FindRounds(still, profiles);
  const std::optional<Made> again = WithRounds(still, rounds, without);
  double volume = 0;
  for (const Round& round : rounds) {
    volume += round.section.Area() * (round.ends[1].height - round.ends[0].height);
  }
  return again && std::abs(VolumeGained(shape.before, again->body)) < kLeastPart * volume;
}

// Bosses and holes that run into each other, by their places. A round corner is none of them, nor a flat wall that gets
// round, nor does a hole clash with what it only opens in.
std::set<std::pair<int, int>> ClashesIn(const Shape& shape, const std::vector<Round>& rounds, const Net& body) {
  const auto wallOf = [&](int face) {
    const Net::Face& f = body.faces[face];
    const int wall = As<Cylinder>(f.surface) ? shape.Find(f.tag || f.from.empty() ? f.tag : f.from.front()) : -1;
    const auto isSmooth = [&](const Net::Fin& fin) { return IsSmooth(shape.before, shape.Neighbours(), fin.edge); };
    if (wall < 0 || !As<Cylinder>(shape.before.faces[wall].surface) ||
        std::ranges::any_of(FinsRound(shape.before.faces[wall]), isSmooth)) {
      return -1;
    }
    const auto whole = std::ranges::find_if(rounds, [&](const Round& round) { return round.walls.contains(wall); });
    return whole == rounds.end() ? wall : whole->profile.wall;
  };
  const auto opens = [&](int one, int other) {
    const Net::Face &f = shape.before.faces[one], &g = shape.before.faces[other];
    return f.forward != g.forward && !Parallel(As<Cylinder>(f.surface)->frame.z, As<Cylinder>(g.surface)->frame.z);
  };
  std::set<std::pair<int, int>> clashes;
  for (const auto& [left, right] : SidesOf(body)) {
    if (left < 0 || right < 0) continue;
    const int one = wallOf(left), other = wallOf(right);
    if (one >= 0 && other >= 0 && one != other && !opens(one, other)) clashes.insert(std::minmax(one, other));
  }
  return clashes;
}

// Whether a body that has changed without them has lost anything else, as a boss that stood beside them on the way.
bool HasLostMore(const Shape& shape, const std::vector<Round>& rounds, const Net& body) {
  std::set<int> known;  // tags
  for (const Round& round : rounds) known.merge(TagsOf(shape, round));
  for (const Net::Face& face : body.faces) known.insert(face.from.begin(), face.from.end());
  return std::ranges::any_of(shape.GoneFrom(body), [&](int face) {
    return !shape.IsChanged(face) && !known.contains(shape.before.faces[face].tag);
  });
}

// Takes out those that are found, and makes them again.
bool MakeAgain(Case& change, Outlines outlines, const std::function<Profiles(Shape&)>& find) {
  Shape& shape = change.shape;
  // Most changes concern none, and need not read the whole body. In that there may be more.
  if (!shape.IsSolid() || find(shape).empty() || !shape.ReadSolid()) return false;
  const Profiles profiles = find(shape);
  const std::vector<Round> rounds = FindRounds(shape, profiles);
  std::optional<Made> made = rounds.empty() ? std::nullopt : TakenOut(shape, rounds, change.task.options);
  if (!made || HasJoinedWhatMoves(shape, made->body)) return false;
  DropOldCorners(made->body, shape.Neighbours());
  if (!GiveTheSame(shape, profiles, *made)) return false;
  made = ForeseeChange(change, made->body);
  const bool mayClash = change.task.options.repairsDistantClashes;
  if (!made || (outlines == Outlines::Any && !mayClash && HasLostMore(shape, rounds, made->body))) return false;
  made = WithRounds(shape, rounds, std::move(made));
  if (!made) return false;
  if (!mayClash && !std::ranges::includes(ClashesIn(shape, rounds, shape.before), ClashesIn(shape, rounds, made->body)))
    return false;
  NameAsBefore(shape, made->body);
  return change.builder.Finish(std::move(*made), {});
}

}  // namespace

bool StandAnew(Case& change) {
  const std::set<int> passed = change.passings.All();
  // What is cut may look like a hole of another outline, and is none.
  return std::ranges::any_of(std::array{Outlines::Any, Outlines::Round}, [&](Outlines outlines) {
    return MakeAgain(change, outlines, [&](Shape& shape) {
      Profiles profiles = ProfilesOnTheWay(shape, passed, outlines);
      if (outlines == Outlines::Round || !profiles.empty()) AddCutWalls(shape, profiles);
      return profiles;
    });
  });
}

bool DrillAnew(Case& change) { return MakeAgain(change, Outlines::Round, MovedHoles); }

}  // namespace toolkit
