#include "toolkit/change/passing/LeftStanding.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "kernel/topology/Measure.h"
#include "kernel/topology/Net.h"
#include "toolkit/change/reading/Joining.h"
#include "toolkit/change/wishes/Targets.h"

namespace toolkit {

using namespace kernel;

namespace {

// Whether all of a face lies over a plane that looks the other way.
bool LiesAcross(const Patch& patch, const Patch& room) {
  if (!As<Plane>(*room.surface) || Dot(room.NormalAt({}), patch.NormalAt({})) > -kSmooth) return false;
  const auto isWithin = [&](const Arc& arc) {
    return std::ranges::all_of(std::array{0.1, 0.4, 0.7}, [&](double share) {
      const Vec3 p = arc.curve->Point(arc.within.At(share));
      return bool(HoldingOf(room, room.surface->Point(room.surface->Nearest(p))));
    });
  };
  return std::ranges::all_of(patch.loops, [&](const auto& loop) {
    return SweepOf(patch, loop).IsHole() || std::ranges::all_of(loop, isWithin);
  });
}

// A plane of which nothing is left, and what had stood on it.
class Base {
 public:
  Base(const Shape& shape, const Survivors& now, int face)
      : shape_(shape), now_(now), face_(face), moved_(shape.before.faces[face]) {
    const Around& around = shape.Neighbours();
    for (const Net::Fin& fin : FinsRound(moved_)) {
      std::set<int> met{around.sides[fin.edge].Other(face)};
      if (IsSmooth(shape.before, around, fin.edge)) met.merge(shape.FacesRound(std::set(met)));  // behind a fillet
      std::erase_if(met, [&](int other) { return other < 0 || other == face || !ReachesAbove(other); });
      bounds_.insert(met.begin(), met.end());
      if (!Rises(fin)) continue;
      for (const int other : met)
        if (!now.IsGone(other) && !IsNeck(other)) standing_.insert(other), feet_.insert(fin.edge);
    }
  }

  // Whether that is left, and had stood in the plane or at its rim.
  bool HasLeftAny() const { return !standing_.empty() && GoesRoundFeet(); }

  // Whether a face that this one has passed ends it now, and nothing else.
  bool IsEndedBy(int end) const {
    const Net::Face& across = shape_.before.faces[end];
    if (now_.IsGone(end) || shape_.IsChanged(end) || !As<Plane>(across.surface) ||
        Dot(OutwardAt(across, {}), OutwardAt(moved_, {})) > -kSmooth)
      return false;
    const Vec3 p = ArcOf(shape_.before, across.loops[0].fins[0]).Start();
    const bool isPassed = SideOf(moved_, p) < 0 && SideOf(shape_.wished.faces[face_], p) >= 0;
    if (!isPassed || GoesOnBeside(end)) return false;
    // Where the body was cut, pieces of it may end other things.
    for (int piece = 0; piece < std::ssize(now_.after.faces); ++piece) {
      const Net::Face& f = now_.after.faces[piece];
      if (!IsGone(f) && FacingOf(f, across) == Facing::Same && EndsOnlyThese(piece)) return true;
    }
    return false;
  }

 private:
  bool ReachesAbove(int other) const {
    return std::ranges::any_of(FinsRound(shape_.before.faces[other]), [&](const Net::Fin& fin) {
      return SideOf(moved_, ArcOf(shape_.before, fin).Start()) > 0;
    });
  }

  bool Rises(const Net::Fin& fin) const {
    const Around& around = shape_.Neighbours();
    const int other = around.sides[fin.edge].Other(face_);
    if (other < 0 || !IsSmooth(shape_.before, around, fin.edge))
      return other >= 0 && !IsConvex(shape_.before, around, fin.edge);
    const std::optional<Vec3> inside = InteriorPoint(PatchOf(shape_.before, other));
    return inside && HeightOver(moved_, *inside) > 0;
  }

  // Whether what stands there only leads to something as thick, with the fillets at its ends. Not all may be read.
  bool IsNeck(int standing) const {
    const Model& model = TheModel();
    const auto isSmooth = [&](int face, const FaceAcross& across) {
      const Arc arc = ArcOf(model, across.edge);
      return AreSmoothAt(arc.curve->Point(arc.within.Middle()), AsItIs(face), AsItIs(across.face));
    };
    const Patch own = PatchOf(shape_.before, face_);
    std::vector<int> neck{shape_.before.faces[standing].tag};
    for (std::size_t i = 0; i < neck.size(); ++i)
      for (const FaceAcross& across : FacesAcross(neck[i])) {
        if (LiesAcross(own, PatchOf(model, across.face))) return true;
        if (std::ranges::count(neck, across.face) == 0 && isSmooth(neck[i], across)) neck.push_back(across.face);
      }
    return false;
  }

  // Whether the plane goes round the feet of what stands there. A step only ends it, and a notch lies between the faces
  // that rise from it.
  bool GoesRoundFeet() const {
    const auto rises = [&](const Net::Fin& fin) { return feet_.contains(fin.edge); };
    const Patch patch = PatchOf(shape_.before, face_);
    const Vec3 up = patch.NormalAt({});
    const auto turn = [&](const Vec3& from, const Vec3& to) {
      return std::atan2(Dot(up, Cross(from, to)), Dot(from, to));
    };
    for (std::size_t i = 0; i < patch.loops.size(); ++i) {
      const std::vector<Net::Fin>& fins = moved_.loops[i].fins;
      const std::size_t count = fins.size();
      const auto start = std::ranges::find_if_not(fins, rises);
      if (start == fins.end()) return count > 0;
      double turned = 0;  // to the left, as round a floor
      Vec3 way;
      bool isOnWay = false;
      for (std::size_t k = 0; k < count; ++k) {
        const std::size_t at = (start - fins.begin() + k) % count;
        if (!rises(fins[at])) {
          turned = 0, isOnWay = false;
          continue;
        }
        const Arc& arc = patch.loops[i][at];
        for (const double share : {0.0, 0.25, 0.5, 0.75, 1.0}) {
          const Vec3 next = arc.Tangent(arc.within.At(arc.forward ? share : 1 - share));
          if (isOnWay) turned += turn(way, next);
          way = next, isOnWay = true;
        }
        if (turned < -kSmooth && !rises(fins[(at + 1) % count])) return true;
      }
    }
    return false;
  }

  // As a shaft does beyond its collar.
  bool GoesOnBeside(int end) const {
    return std::ranges::any_of(shape_.FacesBeside(end, nullptr), [&](int beside) {
      return std::ranges::any_of(standing_,
                                 [&](int face) { return face != beside && shape_.IsOneSurface(face, beside); });
    });
  }

  bool EndsOnlyThese(int piece) const {
    bool isAny = false;
    for (const Net::Fin& fin : FinsRound(now_.after.faces[piece])) {
      const int other = now_.sides[fin.edge].Other(piece);
      const auto isThat = [&](int old) { return !now_.IsGone(old) && now_.FaceOf(old) == other; };
      if (std::ranges::none_of(bounds_, isThat)) return false;
      isAny = isAny || std::ranges::any_of(standing_, isThat);
    }
    return isAny;
  }

  const Shape& shape_;
  const Survivors& now_;
  const int face_;
  const Net::Face& moved_;
  std::set<int> bounds_;    // of what stood there, all that met the plane
  std::set<int> standing_;  // of these, what rises from it and is left
  std::set<int> feet_;      // the edges there
};

}  // namespace

std::optional<int> FindLeftStanding(const Shape& shape, const Survivors& now) {
  for (int face = 0; face < std::ssize(shape.before.faces); ++face) {
    if (!shape.IsChanged(face) || !now.IsGone(face) || !As<Plane>(shape.before.faces[face].surface)) continue;
    const Base base(shape, now, face);
    if (!base.HasLeftAny()) continue;
    for (int end = 0; end < std::ssize(shape.before.faces); ++end)
      if (base.IsEndedBy(end)) return face;
  }
  return std::nullopt;
}

}  // namespace toolkit
