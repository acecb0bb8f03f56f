#include "toolkit/change/Companions.h"

#include <algorithm>
#include <set>

#include "kernel/topology/Walk.h"
#include "toolkit/change/Around.h"
#include "toolkit/change/Motion.h"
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
        if (found.insert(other).second) next.push_back(other);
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

}  // namespace

void AddCompanions(Wishes& wishes) {
  static const KYM_FACE_change_s kFollow{.token = KYM::Change::Blend};
  Wishes more;
  for (const auto& [face, wish] : wishes) {
    if (wish->token == KYM::Change::Transform || wish->token == KYM::Change::Offset)
      for (const int strip : StripsBeside(face)) more.emplace(strip, &kFollow);
    if (wish->token != KYM::Change::Transform || As<Plane>(AsItIs(face).surface)) continue;
    for (const int other : Companions(wishes, *wish).Of(face)) more.emplace(other, wish);
  }
  wishes.merge(more);
}

}  // namespace toolkit
