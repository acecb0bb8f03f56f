#include "toolkit/change/wishes/Companions.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "kernel/convert.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/change/reading/Motion.h"
#include "toolkit/change/wishes/Wholes.h"
#include "toolkit/identify.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether two faces go round one axis and look the same way from it, as a wall and its chamfer do, but not the roof of
// a dome and the hole in it.
bool GoRoundTogether(int face, int other, int edge) {
  const Arc arc = ArcOf(TheModel(), edge);
  const auto* circle = As<Circle>(arc.curve);
  const Target a = AsItIs(face), b = AsItIs(other);
  if (!circle || As<Plane>(a.surface) || As<Plane>(b.surface)) return false;
  const Vec3 p = arc.Start(), out = p - circle->frame.origin;
  return Dot(OutwardAt(a, p), out) * Dot(OutwardAt(b, p), out) > 0;
}

class Companions {
 public:
  Companions(const Wishes& wishes, const KYM_FACE_change_s& wish)
      : wishes_(wishes), motion_(*TheModel().Get<TransformItem>(wish.transform).value) {}

  std::set<int> Of(int face) const {
    std::set<int> found;
    for (std::vector<int> next{face}; !next.empty();) {
      const int at = next.back();
      next.pop_back();
      for (const auto& [other, edge] : FacesAcross(at)) {
        if (!MayFollow(other) || !GoRoundTogether(at, other, edge) || (at == face && IsPivot(other, edge))) continue;
        for (const int piece : PiecesOfRound(other))
          if (found.insert(piece).second) next.push_back(piece);
      }
    }
    const auto isHeld = [&](int other) {
      return std::ranges::any_of(FacesAcross(other), [&](const FaceAcross& beside) {
        return !found.contains(beside.face) && !GoesAlong(beside.face);
      });
    };
    while (std::erase_if(found, isHeld) > 0) continue;
    return found;
  }

 private:
  bool IsKept(int face) const {
    const SurfacePtr surface = AsItIs(face).surface;
    return Coincident(*surface->Transformed(motion_), *surface) != Facing::No;
  }
  bool MayFollow(int face) const {
    const int cls = AsItIs(face).surface->Class();
    const bool isEnd = cls == BX_CLASS_cone || cls == BX_CLASS_sphere || cls == BX_CLASS_torus;
    return isEnd && !wishes_.contains(face) && !IsKept(face);
  }
  // A ball that the wall tips about has its place beside it still, however far the wall slides along itself.
  bool IsPivot(int face, int edge) const {
    const SurfacePtr surface = AsItIs(face).surface;
    const auto* ball = As<Sphere>(surface);
    if (!ball) return false;
    const Frame before = As<Circle>(ArcOf(TheModel(), edge).curve)->frame, after = motion_.OfCurve(before);
    return Length(Cross(before.z, after.z)) > kAngular &&
           Length(Cross(ball->frame.origin - after.origin, after.z)) <= kLinear;
  }
  // It moves alike, or along itself.
  bool GoesAlong(int face) const {
    const auto wish = wishes_.find(face);
    if (wish == wishes_.end()) return IsKept(face);
    return wish->second->token == KYM::Change::Blend ||
           (wish->second->token == KYM::Change::Transform &&
            SameMotion(*TheModel().Get<TransformItem>(wish->second->transform).value, motion_));
  }

  const Wishes& wishes_;
  const Transform motion_;
};

// Round faces that run smoothly from a face to an open edge, as a fillet whose other side has gone, and do not end at
// open ones: those of a strip that lies in the open are told what becomes of them.
std::vector<int> StripsBeside(int face) {
  const Model& model = TheModel();
  std::vector<int> strips;
  if (model.Get<Body>(model.Get<Face>(face).body).type == BX::BodyType::Solid) return strips;  // it has no open edges
  for (const auto& [other, edge] : FacesAcross(face)) {
    if (As<Plane>(AsItIs(other).surface)) continue;  // it may have thousands of edges
    const std::vector<Rail> rails = RailsOf(other);
    const auto isOpen = [](const Rail& rail) { return rail.face == 0; };
    const auto restsOn = [other = other](const Rail& rail) {
      return rail.face != 0 && AreSmoothAt(rail.point, AsItIs(rail.face), AsItIs(other));
    };
    const auto restsOnAnother = [&](const Rail& rail) { return rail.face != face && restsOn(rail); };
    const auto own = std::ranges::find(rails, edge, &Rail::edge);
    if (own == rails.end() || !restsOn(*own) || std::ranges::any_of(rails, restsOnAnother)) continue;
    std::ptrdiff_t openEdges = -std::ssize(FacesAcross(other));
    for (const int loop : Items(model, kLoops, model.Get<Face>(other)))
      for ([[maybe_unused]] const int fin : FinsIn(model, model.Get<Loop>(loop))) ++openEdges;
    if (openEdges > 0 && openEdges == std::ranges::count_if(rails, isOpen)) strips.push_back(other);
  }
  return strips;
}

// How far a wall goes along its outward normal; none when it leans or becomes something else.
std::optional<double> PushOf(int wall, const Wishes& wishes) {
  Wishes chain;  // the wall, what it keeps a distance from, and so on
  for (int face = wall; face != 0;) {
    const auto wish = wishes.find(face);
    if (wish == wishes.end()) break;
    const int token = wish->second->token;
    const bool isKnown =
        token == KYM::Change::Transform || token == KYM::Change::Replace || token == KYM::Change::Offset;
    if (!isKnown || !chain.insert(*wish).second) return {};
    face = token == KYM::Change::Offset ? OptionsOf<KYM_FACE_change_offset_o_s>(*wish->second).reference : 0;
  }
  if (chain.empty()) return 0;
  const Target before = AsItIs(wall), after = MakeTargets(chain).at(wall);
  const auto *from = As<Plane>(before.surface), *to = As<Plane>(after.surface);
  if (!from || !to || !Parallel(from->frame.z, to->frame.z)) return {};
  return (before.forward ? 1 : -1) * from->Height(to->frame.origin);
}

// Of a cone, whole or in pieces, that touches two walls smoothly: across its axis, so that it goes on touching them.
std::optional<Vec3> ShiftOfCorner(const std::vector<int>& pieces, const Wishes& wishes) {
  const Target corner = AsItIs(pieces[0]);
  const Vec3 axis = As<Cone>(corner.surface)->frame.z;
  std::map<int, Vec3> walls;  // with their outward normals
  for (const int piece : pieces)
    for (const auto& [wall, edge] : FacesAcross(piece)) {
      const Arc arc = ArcOf(TheModel(), edge);
      const Target target = AsItIs(wall);
      const Vec3 middle = arc.curve ? arc.curve->Point(arc.within.Middle()) : Vec3();
      if (As<Line>(arc.curve) && As<Plane>(target.surface) && AreSmoothAt(middle, target, corner))
        walls[wall] = OutwardAt(target, middle);
    }
  if (walls.size() != 2) return {};
  const auto [a, n] = *walls.begin();
  const auto [b, m] = *walls.rbegin();
  const std::optional<double> first = PushOf(a, wishes), second = PushOf(b, wishes);
  const Vec3 along = Cross(m, axis), across = Cross(n, axis);  // each in the other wall
  const double turn = Dot(n, along);
  if (!first || !second || std::abs(turn) < kAngular) return {};
  return *first / turn * along - *second / turn * across;
}

// Fillets of one radius that run round the corner, where those beside them roll. The inner one of a wall does when it
// keeps a distance from such a one.
std::vector<int> FilletsRoundCorner(int corner, const Wishes& wishes) {
  const auto rolls = [&](int face) {
    const auto wish = wishes.find(face);
    return wish != wishes.end() && wish->second->token == KYM::Change::Blend;
  };
  const auto isRolled = [&](const FaceAcross& beside) {
    const auto wish = wishes.find(beside.face);
    return rolls(beside.face) || (wish != wishes.end() && wish->second->token == KYM::Change::Offset &&
                                  rolls(OptionsOf<KYM_FACE_change_offset_o_s>(*wish->second).reference));
  };
  const auto isFillet = [](const Surface& surface) { return As<Torus>(surface) || As<BlendSurface>(surface); };
  std::vector<int> fillets;
  for (const auto& [face, edge] : FacesAcross(corner))
    if (isFillet(*AsItIs(face).surface) && std::ranges::any_of(FacesAcross(face), isRolled)) fillets.push_back(face);
  return fillets;
}

}  // namespace

std::deque<ShiftWish> AddCompanions(Wishes& wishes) {
  static const KYM_FACE_change_s kFollow{.token = KYM::Change::Blend};
  Wishes more;
  std::deque<ShiftWish> shifts;
  const auto addCornersOf = [&](int wall) {
    for (const auto& [corner, edge] : FacesAcross(wall)) {
      if (!As<Cone>(AsItIs(corner).surface) || wishes.contains(corner) || more.contains(corner)) continue;
      const std::vector<int> pieces = PiecesOfRound(corner);
      const std::optional<Vec3> shift = ShiftOfCorner(pieces, wishes);
      if (!shift || Length(*shift) < kLinear) continue;
      auto& [way, wish] = shifts.emplace_back();
      way.direction = ToBX(Unit(*shift)), way.axialDistance = Length(*shift);
      wish.token = KYM::Change::Radiate, wish.distance = 0, wish.options = &way;
      for (const int piece : pieces) {
        more.emplace(piece, &wish);
        for (const int fillet : FilletsRoundCorner(piece, wishes)) more.emplace(fillet, &kFollow);
      }
    }
  };
  for (const auto& [face, wish] : wishes) {
    const bool isPlane = As<Plane>(AsItIs(face).surface);
    if (isPlane && wish->token != KYM::Change::Blend) addCornersOf(face);
    if (wish->token == KYM::Change::Transform || wish->token == KYM::Change::Offset)
      for (const int strip : StripsBeside(face)) more.emplace(strip, &kFollow);
    if (wish->token != KYM::Change::Transform || isPlane) continue;
    for (const int other : Companions(wishes, *wish).Of(face)) more.emplace(other, wish);
  }
  wishes.merge(more);
  return shifts;
}

}  // namespace toolkit
