#include "toolkit/identify.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <unordered_map>

#include "kernel/convert.h"
#include "kernel/topology/Inside.h"
#include "kernel/topology/Nearby.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/placing/Blends.h"
#include "toolkit/change/wishes/Targets.h"
#include "toolkit/frame.h"
#include "toolkit/kym.h"
#include "toolkit/plates.h"

namespace toolkit {

using namespace kernel;

Vec3 OutwardAt(int face, const Vec3& p) {
  const Face& record = TheModel().Get<Face>(face);
  const SurfacePtr& surface = SurfaceOf(TheModel(), record);
  const Vec3 normal = surface->Normal(surface->Nearest(p));
  return record.forward ? normal : -normal;
}

namespace {

constexpr double kFarCorner = 20;       // radii: sides that would meet beyond that are those of a slot
constexpr double kNarrow = -0.95534;    // cosine of a turn that lacks 0.3 rad of a half: beyond it a corner is narrow
constexpr double kWidestTurn = -0.5;    // cosine of the turn of an edge that a bevel breaks
constexpr std::size_t kPatchSides = 3;  // a ball's piece rests on as many faces at least

bool IsSmoothBetween(int a, int b, const Vec3& p) { return AreSmoothAt(p, AsItIs(a), AsItIs(b)); }

// A fin of a face with what stands on the other side of its edge.
struct Beside {
  int edge = 0;
  bool isForward = true;   // the fin along the edge
  int face = 0, loop = 0;  // the other face and its loop; 0 for an open edge, and for a face without surface
};
std::vector<Beside> AroundLoop(int loop) {
  const Model& model = TheModel();
  std::vector<Beside> around;
  for (const int fin : FinsIn(model, model.Get<Loop>(loop))) {
    Beside beside{model.Get<Fin>(fin).edge, model.Get<Fin>(fin).forward};
    for (const int other : FinsOn(model, model.Get<Edge>(beside.edge))) {
      const int loop = model.Get<Fin>(other).loop, face = model.Get<Loop>(loop).face;
      if (other != fin && model.Get<Face>(face).surface) beside.face = face, beside.loop = loop;
    }
    around.push_back(beside);
  }
  return around;
}
std::vector<Beside> AroundFace(int face) {
  std::vector<Beside> around;
  for (const int loop : Items(TheModel(), kLoops, TheModel().Get<Face>(face)))
    for (const Beside& beside : AroundLoop(loop)) around.push_back(beside);
  return around;
}

// A blend may be parted along the ball's way. What lies between its outer rails, the face itself first; those between
// two parts go from the rails.
std::vector<int> JoinStrips(int face, std::vector<Rail>& rails) {
  const Model& model = TheModel();
  const SurfacePtr& surface = SurfaceOf(model, model.Get<Face>(face));
  std::vector<int> strips{face};
  const auto isStrip = [&](const Rail& rail) {
    if (rail.face == 0 || std::ranges::count(strips, rail.face)) return false;
    return Coincident(*surface, *SurfaceOf(model, model.Get<Face>(rail.face))) != Facing::No;
  };
  for (auto next = std::ranges::find_if(rails, isStrip); next != rails.end();
       next = std::ranges::find_if(rails, isStrip)) {
    strips.push_back(next->face);
    const std::vector<Rail> more = RailsOf(next->face);
    rails.insert(rails.end(), more.begin(), more.end());
  }
  if (strips.size() > 1) std::erase_if(rails, [&](const Rail& rail) { return std::ranges::count(strips, rail.face); });
  return strips;
}

// Whether the strips turn by less than a half from one rail to the other.
bool TurnsLessThanHalf(const std::vector<int>& strips, const Rail& a, const Rail& b) {
  const int face = strips.front();
  const Vec3 first = OutwardAt(face, a.point);
  const Vec3 second = OutwardAt(face, b.curve->Point(b.curve->Nearest(a.point)));
  if (Dot(first, second) < 2 / (kFarCorner * kFarCorner) - 1) return false;
  const SurfacePtr& surface = SurfaceOf(TheModel(), TheModel().Get<Face>(face));
  const Ball ball = BallAt(*surface, a.point);
  const double side = Dot(first, a.point - ball.centre) > 0 ? 1 : -1;
  const Vec3 middle = surface->Point(surface->Nearest(ball.centre + side * ball.radius * Unit(first + second)));
  return std::ranges::any_of(strips, [&](int strip) { return bool(HoldingOf(PatchOf(TheModel(), strip), middle)); });
}

// Sides that taper may run into a round end, which rounds no corner: in a narrow one a ball would have cut off more
// than a third of them.
bool IsEndOfTongue(int face, const Rail& a, const std::vector<int>& side, const Rail& b,
                   const std::vector<int>& opposite) {
  const Vec3 first = OutwardAt(face, a.point);
  const Vec3 second = OutwardAt(face, b.curve->Point(b.curve->Nearest(a.point)));
  const double turn = Dot(first, second);
  if (turn > kNarrow || turn < kSmooth - 1) return false;
  const Ball ball = BallAt(*SurfaceOf(TheModel(), TheModel().Get<Face>(face)), a.point);
  const Vec3 away = (Dot(first, a.point - ball.centre) > 0 ? -1 : 1) * Unit(first + second);
  const double cutOff = ball.radius * std::sqrt((1 - turn) / (1 + turn));
  const auto isShort = [&](const Rail& rail, const std::vector<int>& faces) {
    const auto isNear = [&](const Beside& beside) {
      const Edge& edge = TheModel().Get<Edge>(beside.edge);
      const CurvePtr& curve = CurveOf(TheModel(), edge);
      return curve && std::ranges::all_of(std::array{edge.t0, (edge.t0 + edge.t1) / 2, edge.t1}, [&](double at) {
               return Dot(curve->Point(at) - rail.point, away) < 2 * cutOff;
             });
    };
    return std::ranges::all_of(faces, [&](int under) { return std::ranges::all_of(AroundFace(under), isNear); });
  };
  return isShort(a, side) && isShort(b, opposite);
}

// Round faces that a side runs into smoothly, by its loops.
std::vector<int> RoundEndsOf(const std::vector<int>& loops) {
  std::vector<int> ends;
  for (const int loop : loops)
    for (const Beside& beside : AroundLoop(loop)) {
      if (beside.face == 0 || !As<Cylinder>(AsItIs(beside.face).surface)) continue;
      const Edge& edge = TheModel().Get<Edge>(beside.edge);
      const CurvePtr& curve = CurveOf(TheModel(), edge);
      if (curve && IsSmoothBetween(beside.face, TheModel().Get<Loop>(loop).face, curve->Point((edge.t0 + edge.t1) / 2)))
        ends.push_back(beside.face);
    }
  return ends;
}

bool LieOnOneSurface(int face, int other) { return FacingOf(AsItIs(face), AsItIs(other)) == Facing::Same; }

bool AreSquare(const Rail& a, const Rail& b) {
  const auto *one = As<Plane>(AsItIs(a.face).surface), *other = As<Plane>(AsItIs(b.face).surface);
  return one && other && std::abs(Dot(one->frame.z, other->frame.z)) < kSmooth;
}

// A round wall from which ears stand out is there in pieces, each between sides of its own. None of them rounds a
// corner. What interrupts a blend leaves pieces of it between the same sides.
bool IsPieceOfRound(const std::vector<int>& strips, const Rail& rail, const std::vector<std::vector<int>>& unders) {
  const int face = strips.front();
  const auto* round = As<Cylinder>(AsItIs(face).surface);
  if (!round) return false;
  const auto isOwnSide = [&](int side) {
    return std::ranges::any_of(unders, [&](const std::vector<int>& under) {
      return std::ranges::any_of(under, [&](int own) { return LieOnOneSurface(own, side); });
    });
  };
  const auto isOtherPiece = [&](int other) {
    if (std::ranges::count(strips, other) || !LieOnOneSurface(face, other)) return false;
    std::vector<Rail> rails = RailsOf(other);
    std::erase_if(rails, [&](const Rail& at) { return at.face == 0 || !IsSmoothBetween(other, at.face, at.point); });
    return rails.size() >= 2 && std::ranges::none_of(rails, [&](const Rail& at) { return isOwnSide(at.face); });
  };
  const Frame& axis = round->frame;
  const Vec3 centre = axis.origin + Dot(rail.point - axis.origin, axis.z) * axis.z;
  const Box about = MakeCircle(axis.MovedTo(centre), round->radius)->Bounds({0, kTurn});
  return std::ranges::any_of(Nearby::Of(TheModel().Get<Face>(face).body).Faces(about), isOtherPiece);
}

// The sides of an ear run on into one round wall, each into a piece of its own. However little its end turns, it rounds
// no corner. The sides are told by their loops.
bool IsEndOfEar(const std::vector<int>& strips, const std::vector<int>& side, const std::vector<int>& opposite) {
  if (!As<Cylinder>(AsItIs(strips.front()).surface)) return false;
  const std::vector<int> pieces = RoundEndsOf(side), others = RoundEndsOf(opposite);
  return std::ranges::any_of(pieces, [&](int piece) {
    return !std::ranges::count(others, piece) && !LieOnOneSurface(piece, strips.front()) &&
           std::ranges::any_of(
               others, [&](int other) { return !std::ranges::count(pieces, other) && LieOnOneSurface(piece, other); });
  });
}

// However far a sheet is folded back or rolled up, the bend between named plates is one. Those of a hem are parallel:
// they do not tell where it lies.
bool IsNamedBend(int face, const Rail& a, const Rail& b) {
  const Vec3 level = b.curve->Point(b.curve->Nearest(a.point));
  // The normals are only as exact as the places.
  return AreJoined(a.face, b.face) && Length(Cross(OutwardAt(face, a.point), OutwardAt(face, level))) > kSmooth;
}

}  // namespace

// The ball's way leads from one to the other along one normal.
bool AreOnOneSide(int face, const Rail& a, const Rail& b) {
  const Vec3 level = b.curve->Point(b.curve->Nearest(a.point));
  const double radius = BallAt(*SurfaceOf(TheModel(), TheModel().Get<Face>(face)), a.point).radius;
  return Length(OutwardAt(face, a.point) - OutwardAt(face, level)) < std::max(kSmooth, AngularOver(radius));
}

std::vector<Rail> RailsOf(int blend) {
  const Model& model = TheModel();
  const SurfacePtr& surface = SurfaceOf(model, model.Get<Face>(blend));
  std::vector<Rail> rails;
  for (const Beside& beside : AroundFace(blend)) {
    const Edge& edge = model.Get<Edge>(beside.edge);
    const CurvePtr& curve = CurveOf(model, edge);
    if (!surface || !curve) continue;
    const Interval within{edge.t0, edge.t1};
    const Vec3 point = curve->Point(within.Middle());
    const Ball ball = BallAt(*surface, point);
    const bool isBall = Length(ball.along) == 0;
    if (ball.radius > 0 && (isBall || ball.RollsAlong(curve->Tangent(within.Middle()))))
      rails.push_back({beside.edge, beside.face, beside.loop, curve, within, point});
  }
  return rails;
}

const BlendFinder::Under& BlendFinder::UnderAt(const Rail& rail) {
  const auto [known, isNew] = unders_.try_emplace(rail.loop);
  auto& [faces, loops] = known->second;
  if (!isNew) return known->second;
  const auto surfaceOf = [](int face) { return SurfaceOf(TheModel(), TheModel().Get<Face>(face)); };
  const SurfacePtr surface = surfaceOf(rail.face);
  faces.push_back(rail.face), loops.push_back(rail.loop);
  for (std::size_t next = 0; next < loops.size(); ++next)
    for (const Beside& beside : AroundLoop(loops[next])) {
      if (beside.face == 0 || std::ranges::find(faces, beside.face) != faces.end()) continue;
      if (Coincident(*surface, *surfaceOf(beside.face)) == Facing::No) continue;
      faces.push_back(beside.face);
      loops.push_back(beside.loop);
    }
  return known->second;
}

// The sides of a slot run on into its other end, which turns by half or more. So they don't round a corner, however
// much they taper, unless they are square.
bool BlendFinder::EndsSlot(const std::vector<int>& strips, const Rail& a, const Rail& b) {
  const Vec3 normal = OutwardAt(strips.front(), a.point);
  const double turn = Dot(normal, OutwardAt(strips.front(), b.curve->Point(b.curve->Nearest(a.point))));
  if (std::abs(turn) < kSmooth) return false;
  const Under &side = UnderAt(a), &opposite = UnderAt(b);
  const auto isOtherEnd = [&](const Beside& beside) {
    if (beside.face == 0 || std::ranges::count(strips, beside.face)) return false;
    std::vector<Rail> rails = RailsOf(beside.face);
    const std::vector<int> end = JoinStrips(beside.face, rails);
    const auto find = [&](const std::vector<int>& faces) {
      return std::ranges::find_if(rails, [&](const Rail& rail) {
        return std::ranges::count(faces, rail.face) && IsSmoothBetween(beside.face, rail.face, rail.point);
      });
    };
    const auto one = find(side.faces), other = find(opposite.faces);
    return one != rails.end() && other != rails.end() && !TurnsLessThanHalf(end, *one, *other) &&
           !TurnsLessThanHalf(end, *other, *one);
  };
  if (As<Torus>(AsItIs(strips.front()).surface)) {
    // What goes all round has a loop at each end. A plane may have thousands of others besides.
    const Under& round = As<Plane>(AsItIs(a.face).surface) ? opposite : side;
    return std::ranges::any_of(round.faces,
                               [&](int face) { return std::ranges::any_of(AroundFace(face), isOtherEnd); });
  }
  return std::ranges::any_of(side.loops, [&](int loop) { return std::ranges::any_of(AroundLoop(loop), isOtherEnd); });
}

// Whether what lies between two sides rounds a corner of theirs. The end of a slot, a tongue or an ear does not.
bool BlendFinder::RoundsCorner(const std::vector<int>& strips, const Rail& a, const Rail& b,
                               const std::vector<std::vector<int>>& unders) {
  const auto isRound = [&] {
    if (!TurnsLessThanHalf(strips, a, b) && !TurnsLessThanHalf(strips, b, a)) return false;
    if (EndsSlot(strips, a, b) || IsEndOfTongue(strips.front(), a, unders[0], b, unders[1])) return false;
    // Two corners of a square may be round about one axis, and are no pieces of one wall for that.
    return AreSquare(a, b) ||
           (!IsPieceOfRound(strips, a, unders) && !IsEndOfEar(strips, UnderAt(a).loops, UnderAt(b).loops));
  };
  return isRound() || IsNamedBend(strips.front(), a, b);  // a plate may have hundreds of joints
}

namespace {

// Answers about the faces of a body, good for one version of it: each step of a drag begins with the same one, and asks
// the same.
struct Findings {
  std::uint64_t version = 0;
  double tolerance = 0;
  std::unordered_map<int, std::shared_ptr<const BlendShape>> shapes;
  std::unordered_map<int, std::vector<int>> hanging;
};
Findings& FindingsOf(int body, std::uint64_t version, double tolerance) {
  constexpr std::size_t kFewBodies = 64;
  static std::unordered_map<int, Findings> bodies;
  if (bodies.size() > kFewBodies) bodies.clear();
  Findings& findings = bodies[body];
  if (findings.version != version || findings.tolerance != tolerance) findings = {version, tolerance, {}, {}};
  return findings;
}

template <class Answer, class Find>
Answer Recall(std::unordered_map<int, Answer> Findings::*answers, double tolerance, int face, const Find& find) {
  const int body = TheModel().Get<Face>(face).body;
  const std::uint64_t version = TheModel().VersionOf(body);
  if (version == 0) return find();
  const auto& known = FindingsOf(body, version, tolerance).*answers;
  if (const auto answer = known.find(face); answer != known.end()) return answer->second;
  const Answer answer = find();
  (FindingsOf(body, version, tolerance).*answers).emplace(face, answer);
  return answer;
}

}  // namespace

const BlendShape* BlendFinder::ShapeOf(int face) {
  const auto [known, isNew] = shapes_.try_emplace(face);
  if (isNew) known->second = Recall(&Findings::shapes, tolerance_, face, [&] { return Recognise(face); });
  return known->second.get();
}

std::shared_ptr<const BlendShape> BlendFinder::Recognise(int face) {
  const Model& model = TheModel();
  const Face& record = model.Get<Face>(face);
  const SurfacePtr& surface = SurfaceOf(model, record);
  if (!surface || As<Plane>(surface) || As<Cone>(surface)) return nullptr;

  BlendShape shape;
  for (const Beside& beside : AroundFace(face)) {
    const Edge& edge = model.Get<Edge>(beside.edge);
    const CurvePtr& curve = CurveOf(model, edge);
    if (!curve) return nullptr;
    const Vec3 point = curve->Point((edge.t0 + edge.t1) / 2);
    const Ball ball = BallAt(*surface, point);
    if (ball.radius == 0 || (shape.radius > 0 && !IsSameRadius(ball.radius, shape.radius))) return nullptr;
    if (shape.radius == 0) {
      shape.radius = ball.radius;
      shape.isConcave = Dot(OutwardAt(face, point), ball.centre - point) > 0;
      shape.isPatch = Length(ball.along) == 0;
    }
    shape.caps.push_back(beside.edge);
  }
  std::vector<Rail> rails = RailsOf(face);
  std::erase_if(rails, [&](const Rail& rail) {
    return rail.face == 0 || rail.face == face || !IsSmoothBetween(face, rail.face, rail.point) ||
           !BallAt(*surface, rail.point).RestsAlong(rail.curve->Tangent(rail.within.Middle()));
  });
  for (const Rail& rail : rails) std::erase(shape.caps, rail.edge);
  const std::vector<int> strips = JoinStrips(face, rails);
  std::erase_if(rails,
                [&](const Rail& rail) { return rail.face == 0 || !IsSmoothBetween(face, rail.face, rail.point); });

  std::vector<Rail> sides;  // the first rail of each
  for (const Rail& rail : rails) {
    std::vector<int> under = UnderAt(rail).faces;
    std::erase(under, face);
    const auto side = std::ranges::find_if(sides, [&](const Rail& first) {
      return shape.isPatch ? std::ranges::count(under, first.face) > 0 : AreOnOneSide(face, rail, first);
    });
    if (side == sides.end()) {
      sides.push_back(rail);
      shape.unders.push_back(under);
      continue;
    }
    std::vector<int>& all = shape.unders[side - sides.begin()];
    for (const int more : under)
      if (std::ranges::find(all, more) == all.end()) all.push_back(more);
  }
  const bool isBlend = shape.isPatch ? sides.size() >= kPatchSides
                                     : sides.size() == 2 && RoundsCorner(strips, sides[0], sides[1], shape.unders);
  return isBlend ? std::make_shared<const BlendShape>(std::move(shape)) : nullptr;
}

namespace {

// Where something has cut away one of its sides, a fillet still rests on the other one.
bool HasLostSide(int face) {
  const std::vector<Rail> rails = RailsOf(face);
  const auto rests = [&](const Rail& rail) { return rail.face != 0 && IsSmoothBetween(face, rail.face, rail.point); };
  return std::ranges::any_of(rails, rests) && !std::ranges::all_of(rails, rests);
}

// A face beside another one, and where the two look amid their edge.
struct Slope {
  int face;
  Vec3 own, its;
  bool isConvex;
};
// None where the two go on into each other, or turn by a right angle or more, as no bevel does.
std::optional<Slope> SlopeAt(int face, const Beside& beside) {
  const Arc arc = ArcOf(TheModel(), beside.edge, beside.isForward);
  if (beside.face == 0 || beside.face == face || !arc.curve || !AsItIs(face).surface) return std::nullopt;
  const double amid = arc.within.Middle();
  const Vec3 own = OutwardAt(face, arc.curve->Point(amid)), its = OutwardAt(beside.face, arc.curve->Point(amid));
  if (Dot(own, its) < kSmooth || AreSmooth(own, its)) return std::nullopt;
  return Slope{beside.face, own, its, Dot(its, Cross(own, arc.Tangent(amid))) < 0};
}

// The two faces of which a bevel breaks the edge: it looks to between them. Between bevelled ends, a cut corner does so
// both ways.
std::vector<std::set<int>> SidesOfBevel(int face) {
  std::vector<Slope> slopes;
  for (const Beside& beside : AroundFace(face))
    if (const std::optional<Slope> slope = SlopeAt(face, beside)) slopes.push_back(*slope);
  const auto liesBetween = [](const Slope& a, const Slope& b) {
    const double turn = Dot(a.its, b.its);
    return a.isConvex == b.isConvex && turn > kWidestTurn && Length(a.own - b.own) < kSmooth &&
           std::abs(Dot(a.own, Cross(a.its, b.its))) < kSmooth &&
           std::min(Dot(a.own, a.its), Dot(b.own, b.its)) > turn + kSmooth;
  };
  std::vector<std::set<int>> sides;
  for (auto a = slopes.begin(); a != slopes.end(); ++a)
    for (auto b = slopes.begin(); b != a; ++b)
      if (liesBetween(*a, *b)) sides.push_back({a->face, b->face});
  return sides;
}

// Whether a face breaks a corner, and no edge: all round it turns one way, by less than a right angle. A leaning wall
// turns out at one end and in at the other.
bool CutsOffCorner(int face) {
  std::set<bool> ways;
  return std::ranges::all_of(AroundFace(face), [&](const Beside& beside) {
    const std::optional<Slope> slope = SlopeAt(face, beside);
    if (slope) ways.insert(slope->isConvex);
    return slope && ways.size() == 1;
  });
}

// The others at a corner where four faces meet. None at another one, and between the halves of a hole.
std::set<int> FacesAcross(const Edge::End& corner, int face, int other) {
  const Model& model = TheModel();
  std::set<int> edges, faces;
  for (const EdgeEnd end : EndsAt(model, model.Get<Vertex>(corner.vertex))) edges.insert(EdgeOf(end));
  for (const int edge : edges)
    for (const int fin : FinsOn(model, model.Get<Edge>(edge))) faces.insert(FaceOf(model, model.Get<Fin>(fin)));
  faces.erase(face), faces.erase(other);
  const auto isOne = [&](int next) { return !AsItIs(next).surface || LieOnOneSurface(face, next); };
  return edges.size() == 4 && faces.size() == 2 && std::ranges::none_of(faces, isOne) ? faces : std::set<int>();
}

// Whether a bevel leads past a face beside it, as past a cut corner: at both ends of their edge it meets the next one,
// which breaks the edge that the same face beyond has with the next side.
bool LeadsPast(int bevel, int face, int edge) {
  const auto& [start, end] = TheModel().Get<Edge>(edge).ends;
  if (start.vertex == end.vertex) return false;
  const std::set<int> before = FacesAcross(start, face, bevel), after = FacesAcross(end, face, bevel);
  const auto goesOn = [&](std::set<int> sides) {
    if (sides.erase(face) == 0) return false;
    const auto isNext = [&](const std::set<int>& corner) {
      return std::ranges::any_of(corner, [&](int next) {
        std::set<int> its = corner;
        its.erase(next), its.insert(*sides.begin());
        return std::ranges::count(SidesOfBevel(next), its) > 0;
      });
    };
    return isNext(before) && isNext(after);
  };
  return !before.empty() && !after.empty() && std::ranges::any_of(SidesOfBevel(bevel), goesOn);
}

}  // namespace

std::set<int> SidesThatMeetWithout(std::span<const int> faces) {
  BlendFinder finder(kLinear);
  std::set<int> meeting;
  for (const int face : faces) {
    const BlendShape* const blend = finder.Find(face);
    if (!blend && HasLostSide(face)) continue;
    std::vector<std::set<int>> pairs = blend ? std::vector<std::set<int>>(1) : SidesOfBevel(face);
    if (pairs.empty() && !CutsOffCorner(face)) return {};
    if (blend)
      for (const std::vector<int>& under : blend->unders) pairs[0].insert(under.begin(), under.end());
    for (std::set<int>& sides : pairs)
      if (std::ranges::none_of(faces, [&](int other) { return sides.contains(other); })) meeting.merge(sides);
  }
  return meeting;
}

std::vector<int> BevelsPast(std::span<const int> faces) {
  std::set<int> known(faces.begin(), faces.end());
  std::vector<int> bevels;
  for (const int face : faces)
    for (const Beside& beside : AroundFace(face)) {
      if (known.contains(beside.face) || !SlopeAt(face, beside) || !LeadsPast(beside.face, face, beside.edge)) continue;
      known.insert(beside.face);
      bevels.push_back(beside.face);
    }
  return bevels;
}

const BlendShape* BlendFinder::Find(int face) {
  const BlendShape* const shape = ShapeOf(face);
  if (!shape || withLarger_) return shape;
  for (const std::vector<int>& side : shape->unders)
    for (const int under : side) {
      const BlendShape* const beneath = ShapeOf(under);
      if (!beneath || beneath->isPatch || beneath->radius > shape->radius - tolerance_) continue;
      for (const std::vector<int>& its : beneath->unders)
        if (std::ranges::find(its, face) != its.end()) return nullptr;
    }
  return shape;
}

std::vector<int> BlendFinder::Follow(int face, int cap, bool anyRadius) {
  std::vector<int> way;
  int here = face;
  while (cap != 0) {
    const BlendShape* const shape = Find(here);
    int next = 0;
    for (const Beside& beside : AroundFace(here))
      if (beside.edge == cap) next = beside.face;
    const BlendShape* const follower = next != 0 ? Find(next) : nullptr;
    if (!follower || follower->isPatch || follower->isConcave != shape->isConcave) break;
    if (!anyRadius && !IsSameRadius(follower->radius, shape->radius)) break;
    const bool isCap = std::ranges::find(follower->caps, cap) != follower->caps.end();
    if (!isCap || next == face || std::ranges::find(way, next) != way.end()) {
      if (next == face) way.push_back(face);  // it closes
      break;
    }
    way.push_back(next);
    here = next;
    const auto other = std::ranges::find_if(follower->caps, [&](int edge) { return edge != cap; });
    cap = other == follower->caps.end() ? 0 : *other;
  }
  return way;
}

std::vector<int> BlendFinder::ChainOf(int face, bool anyRadius) {
  std::vector<int> chain{face};
  const BlendShape* const shape = Find(face);
  if (!shape || shape->isPatch) return chain;
  const std::vector<int> caps = shape->caps;
  for (std::size_t i = 0; i < caps.size() && i < 2; ++i) {
    std::vector<int> way = Follow(face, caps[i], anyRadius);
    if (!way.empty() && way.back() == face) {
      way.pop_back();
      chain.insert(chain.end(), way.begin(), way.end());
      return chain;
    }
    if (i == 0) {
      chain.insert(chain.begin(), way.rbegin(), way.rend());
    } else {
      chain.insert(chain.end(), way.begin(), way.end());
    }
  }
  return chain;
}

std::vector<int> BlendFinder::RestingOn(int face) {
  std::vector<int> blends;
  std::set<int> known;
  if (!TheModel().Get<Face>(face).surface) return blends;
  for (const Beside& beside : AroundFace(face)) {
    if (beside.face == 0 || beside.face == face || known.contains(beside.face)) continue;
    const Edge& edge = TheModel().Get<Edge>(beside.edge);
    const CurvePtr& curve = CurveOf(TheModel(), edge);
    if (!curve || !IsSmoothBetween(face, beside.face, curve->Point((edge.t0 + edge.t1) / 2))) continue;
    const BlendShape* const shape = Find(beside.face);
    if (!shape) continue;
    const bool rests = std::ranges::any_of(
        shape->unders, [&](const std::vector<int>& side) { return std::ranges::find(side, face) != side.end(); });
    if (rests) blends.push_back(beside.face), known.insert(beside.face);
  }
  return blends;
}

std::vector<int> BlendFinder::HangingOn(int face) {
  const auto find = [&] { return HangingOn(std::vector{face}); };
  return withLarger_ ? find() : Recall(&Findings::hanging, tolerance_, face, find);
}

std::vector<int> BlendFinder::HangingOn(const std::vector<int>& chain) {
  std::vector<int> hanging;
  const auto add = [&](int face) {
    if (std::ranges::find(chain, face) != chain.end() || std::ranges::find(hanging, face) != hanging.end()) return;
    hanging.push_back(face);
  };
  for (const int face : chain)
    for (const Beside& beside : AroundFace(face)) {
      const BlendShape* const patch = beside.face ? Find(beside.face) : nullptr;
      if (patch && patch->isPatch) add(beside.face);
    }
  const std::vector<int> patches = hanging;
  for (const int patch : patches)
    for (const Beside& beside : AroundFace(patch)) {
      const BlendShape* const side = beside.face ? Find(beside.face) : nullptr;
      if (!side || side->isPatch) continue;
      for (const int face : ChainOf(beside.face, false)) add(face);
    }
  for (const int face : chain) {
    std::vector<int> tied = RestingOn(face);
    if (const BlendShape* const shape = Find(face))
      for (const std::vector<int>& side : shape->unders) tied.insert(tied.end(), side.begin(), side.end());
    for (const int blend : tied)
      if (Find(blend))
        for (const int more : ChainOf(blend, false)) add(more);
  }
  return hanging;
}

std::vector<int> BlendFinder::EndsOver(int face) {
  std::vector<int> larger;
  const BlendShape* const shape = Find(face);
  if (!shape || shape->isPatch) return larger;
  const BlendShape own = *shape;
  for (const Beside& beside : AroundFace(face)) {
    const BlendShape* const other = beside.face ? Find(beside.face) : nullptr;
    const bool isAcross = std::ranges::find(own.caps, beside.edge) != own.caps.end();
    if (isAcross && other && !other->isPatch && other->isConcave == own.isConcave &&
        other->radius > own.radius + tolerance_)
      larger.push_back(beside.face);
  }
  return larger;
}

namespace {

// One answer to an identification: chains of faces.
struct Answer {
  std::vector<std::vector<int>> chains;
  std::set<int> faces;

  void Add(std::vector<int> chain) {
    faces.insert(chain.begin(), chain.end());
    chains.push_back(std::move(chain));
  }
};

BlendLabel LabelFrom(const BlendShape& shape) {
  BlendLabel label;
  label.unders = shape.unders;
  // A corner lies between its unders on no side of theirs.
  const int side = shape.isConcave ? KYM::BlendSide::InFront : KYM::BlendSide::Behind;
  if (!shape.isPatch) label.orientations.assign(shape.unders.size(), side);
  label.parameterType = KYM::BlendParameters::FaceOffsets;
  label.parameters = {shape.radius, shape.radius};
  label.crossSection = KYM::CrossSection::Round;
  label.convexity = shape.isConcave ? KYM::Convexity::Concave : KYM::Convexity::Convex;
  return label;
}

// Faces and their records, whether known by label or by shape.
class Identification {
 public:
  explicit Identification(const KYM_FACE_identify_blends_o_s& options)
      : options_(options),
        finder_(options.tolerance, options.larger),
        token_(options.chamfers ? KYM::Relation::Chamfer : KYM::Relation::Blend) {}

  std::optional<BlendLabel> RecordOf(int face) {
    std::optional<BlendLabel> record = LabelOf(face, token_);
    if (record) {
      if (!options_.labelled && !options_.chamfers) return std::nullopt;
    } else if (options_.unlabelled && !options_.chamfers) {
      if (const BlendShape* const shape = finder_.Find(face)) record = LabelFrom(*shape);
    }
    const bool fits = record && (options_.chamfers || options_.convexity == KYM::Convexity::Any ||
                                 record->convexity == KYM::Convexity::Any || record->convexity == options_.convexity);
    return fits ? record : std::nullopt;
  }

  Answer Ask(std::span<const int> faces, int question) {
    Answer answer;
    const std::set<int> asked(faces.begin(), faces.end());
    Require(asked.size() == faces.size(), KYM::Error::GivenTwice);
    for (const int face : faces) TheModel().Get<Face>(face);
    for (const int face : faces) {
      switch (question) {
        case KYM::Identify::OfFaces:
          if (RecordOf(face)) answer.Add({face});
          break;
        case KYM::Identify::Chain:
        case KYM::Identify::ChainAndPatches:
        case KYM::Identify::ChainOfAnyRadius:
          if (!answer.faces.contains(face) && RecordOf(face)) answer.Add(ChainFrom(face, question));
          break;
        case KYM::Identify::DependentOfEach:
        case KYM::Identify::DependentOfAll:
          for (const int blend : RestingOn(face)) {
            const bool isWanted = question == KYM::Identify::DependentOfAll || !asked.contains(blend);
            if (isWanted && !answer.faces.contains(blend) && RecordOf(blend)) answer.Add({blend});
          }
          break;
        default:
          Refuse(BX::Error::BadArgument);
      }
    }
    return answer;
  }

 private:
  std::vector<int> ChainFrom(int face, int question) {
    std::vector<int> chain = finder_.ChainOf(face, question == KYM::Identify::ChainOfAnyRadius);
    if (question == KYM::Identify::ChainAndPatches) {
      for (const int more : finder_.HangingOn(chain)) chain.push_back(more);
      std::vector<int> beside = BlendsBeside(chain);
      chain.insert(chain.end(), beside.begin(), beside.end());
      // Chamfers are tied by the corners between them alone.
      while (options_.chamfers && !beside.empty()) {
        beside = BlendsBeside(chain);
        chain.insert(chain.end(), beside.begin(), beside.end());
      }
    }
    std::erase_if(chain, [&](int member) { return member != face && !RecordOf(member); });
    if (options_.order == KYM::ChainOrder::DependentsFirst) PutDependentsFirst(chain);
    return chain;
  }

  // Those that rest on the faces of a chain, and those on which these rest.
  std::vector<int> BlendsBeside(const std::vector<int>& chain) {
    std::vector<int> beside;
    std::set<int> known(chain.begin(), chain.end());
    const auto add = [&](const std::vector<int>& faces) {
      for (const int face : faces)
        if (known.insert(face).second && RecordOf(face)) beside.push_back(face);
    };
    for (const int face : chain) {
      add(RestingOn(face));
      if (const std::optional<BlendLabel> record = RecordOf(face))
        for (const std::vector<int>& side : record->unders) add(side);
    }
    return beside;
  }

  // What rests on another face of the chain comes before it; where they rest on each other the old order stays.
  void PutDependentsFirst(std::vector<int>& chain) {
    std::map<int, std::set<int>> restingOn;  // by face
    for (const int face : chain) restingOn[face];
    for (const int blend : chain)
      if (const std::optional<BlendLabel> record = RecordOf(blend))
        for (const std::vector<int>& side : record->unders)
          for (const int under : side)
            if (under != blend && restingOn.contains(under)) restingOn[under].insert(blend);
    std::vector<int> ordered;
    while (!chain.empty()) {
      auto next = std::ranges::find_if(chain, [&](int face) { return restingOn[face].empty(); });
      if (next == chain.end()) next = chain.begin();
      for (auto& [under, blends] : restingOn) blends.erase(*next);
      ordered.push_back(*next);
      chain.erase(next);
    }
    chain = std::move(ordered);
  }

  std::vector<int> RestingOn(int face) {
    std::vector<int> blends = LabelledOn(face, token_);
    if (options_.chamfers) return blends;
    const std::vector<int> found = finder_.RestingOn(face);  // the answer takes each once
    blends.insert(blends.end(), found.begin(), found.end());
    return blends;
  }

  const KYM_FACE_identify_blends_o_s options_;
  BlendFinder finder_;
  const int token_;
};

BX_ENTITY_array_s ListOf(Arrays& arrays, const std::vector<int>& items) {
  return {arrays.Copy(items), static_cast<int>(items.size())};
}

KYM_blend_data_s DataOf(Arrays& arrays, const BlendLabel& label) {
  std::vector<BX_ENTITY_array_s> unders;
  for (const std::vector<int>& side : label.unders) unders.push_back(ListOf(arrays, side));
  KYM_blend_data_s data;
  data.underCount = static_cast<int>(unders.size());
  data.unders = arrays.Copy(unders);
  data.orientations = label.orientations.empty() ? nullptr : arrays.Copy(label.orientations);
  data.parameterType = label.parameterType;
  data.parameterCount = static_cast<int>(label.parameters.size());
  data.parameters = arrays.Copy(label.parameters);
  data.crossSection = label.crossSection;
  data.convexity = label.convexity;
  return data;
}

void Identify(std::span<const int> faces, int question, const KYM_FACE_identify_blends_o_s& options,
              KYM_FACE_identify_blends_r_s* result) {
  Identification identification(options);
  const Answer answer = identification.Ask(faces, question);
  if (!result) return;
  Arrays arrays;
  std::vector<BX_ENTITY_array_s> chains;
  std::vector<KYM_blend_data_array_s> records;
  for (const std::vector<int>& chain : answer.chains) {
    chains.push_back(ListOf(arrays, chain));
    if (!options.recordsWanted) continue;
    std::vector<KYM_blend_data_s> ofChain;
    for (const int face : chain) ofChain.push_back(DataOf(arrays, *identification.RecordOf(face)));
    records.push_back({static_cast<int>(ofChain.size()), arrays.Copy(ofChain)});
  }
  const KYM_FACE_identify_blends_r_s filled{static_cast<int>(chains.size()), arrays.Copy(chains), arrays.Copy(records)};
  arrays.Keep();
  *result = filled;
}

}  // namespace

}  // namespace toolkit

using namespace toolkit;
using kernel::Given;

int KYM_FACE_identify_blends(int count, const int* faces, int question, const KYM_FACE_identify_blends_o_s* options,
                             KYM_FACE_identify_blends_r_s* result) {
  return AskCall(
      "KYM_FACE_identify_blends", [&] { Identify(Given(count, faces), question, kernel::Chosen(options), result); },
      count, question);
}

int KYM_FACE_identify_blends_r_f(KYM_FACE_identify_blends_r_s* result) {
  if (!result) return KYM::Error::Ok;
  for (int chain = 0; chain < result->count; ++chain) {
    kernel::Free(result->chains[chain].array);
    if (!result->records) continue;
    const KYM_blend_data_array_s& records = result->records[chain];
    for (int i = 0; i < records.count; ++i) {
      const KYM_blend_data_s& record = records.records[i];
      for (int side = 0; side < record.underCount; ++side) kernel::Free(record.unders[side].array);
      kernel::Free(record.unders);
      kernel::Free(record.orientations);
      kernel::Free(record.parameters);
    }
    kernel::Free(records.records);
  }
  kernel::Free(result->chains);
  kernel::Free(result->records);
  *result = {};
  return KYM::Error::Ok;
}

// Chamfers are known by their labels alone.
int KYM_FACE_identify_chamfers(int count, const int* faces, int question, const KYM_FACE_identify_chamfers_o_s* options,
                               KYM_FACE_identify_chamfers_r_s* result) {
  return AskCall(
      "KYM_FACE_identify_chamfers",
      [&] {
        const KYM_FACE_identify_chamfers_o_s chosen = kernel::Chosen(options);
        KYM_FACE_identify_blends_o_s same;
        same.recordsWanted = chosen.recordsWanted;
        same.chamfers = 1;
        same.tolerance = chosen.tolerance;
        Identify(Given(count, faces), question, same, result);
      },
      count, question);
}

// The results are one record type.
int KYM_FACE_identify_chamfers_r_f(KYM_FACE_identify_chamfers_r_s* result) {
  return KYM_FACE_identify_blends_r_f(result);
}
