// Sheets in the place of faces on which a blend rested and that are gone.
#include <algorithm>
#include <numeric>

#include "kernel/convert.h"
#include "kernel/geometry/Surface.h"
#include "kernel/topology/Walk.h"
#include "toolkit/change/placing/Blends.h"
#include "toolkit/frame.h"
#include "toolkit/identify.h"
#include "toolkit/kym.h"
#include "toolkit/tracking.h"

namespace toolkit {

using namespace kernel;

namespace {

constexpr double kMostInwards = 0.9;  // of the way to the axis

// A strip that touches the ball along a rail, as far to either side as the ball is wide.
class Strip {
 public:
  // Keeps a reference to the rail, which must outlive the strip. The width is the ball's diameter
  // and is laid off on either side, so the strip is twice that wide in total. Crossing the normal
  // with the tangent gives the direction in which the strip extends from the rail.
  Strip(int blend, const Rail& rail) : rail_(rail), normal_(OutwardAt(blend, rail.point)) {
    const SurfacePtr surface = SurfaceOf(TheModel(), TheModel().Get<Face>(blend));
    width_ = 2 * BallAt(*surface, rail.point).radius;
    tangent_ = rail.curve->Tangent(rail.within.Middle());
    across_ = Cross(normal_, tangent_);
  }

  // Appends exactly one face with its edges and vertices to the net, which may already hold other
  // strips. Straight and circular rails are served; other curves are refused.
  void AddTo(Net& net) const {
    Net::Face face;
    // A rail that goes all the way round has no ends, so its strip becomes a ring without vertices
    // or sides.
    const bool isClosed = rail_.curve->Parameters().periodic && rail_.within.Length() > kTurn - kAngular;
    if (const auto* line = As<Line>(rail_.curve)) {
      face.surface = MakePlane(Frame(rail_.point, normal_, line->direction));
      AddBorder(net, face, MakeLine(line->position - width_ * across_, line->direction),
                MakeLine(line->position + width_ * across_, line->direction), false);
    } else if (const auto* circle = As<Circle>(rail_.curve)) {
      const Vec3 axis = circle->frame.z;
      // The parts of the crossing direction along the axis and away from it. A step d across the
      // rail moves d * up along the axis and changes the radius by d * out.
      const double up = Dot(across_, axis);
      const double out = Dot(across_, Unit(rail_.point - circle->frame.origin));
      // Keeps the inner border from reaching the axis, where its circle would vanish. With a rail
      // of radius 5, out = 1 and a ball of radius 4, the width of 8 is cut to 4.5 and the borders
      // get radii 0.5 and 9.5. The lower bound on out avoids a division by zero when the strip
      // runs along the axis.
      const double width = std::min(width_, kMostInwards * circle->radius / std::max(std::abs(out), kAngular));
      face.surface = Round(*circle, up, out);
      const auto beside = [&](double distance) {
        Frame frame = circle->frame;
        frame.origin += distance * up * axis;
        return MakeCircle(frame, circle->radius + distance * out);
      };
      AddBorder(net, face, beside(-width), beside(width), isClosed);
    } else {
      Refuse(BX::Error::CannotDo);
    }
    Require(face.surface != nullptr, BX::Error::CannotDo);
    // The face looks the way the blend does at the rail, whichever way the surface's own normal
    // points.
    face.forward = Dot(face.surface->Normal(face.surface->Nearest(rail_.point)), normal_) > 0;
    net.faces.push_back(std::move(face));
  }

 private:
  // The surface that a straight line across the rail leaves on its way round the axis.
  static SurfacePtr Round(const Circle& rail, double up, double out) {
    // Without a part along the axis the strip is flat, without a part away from it a cylinder.
    // Otherwise up = -0.6 and out = 0.8 give a cone that widens downwards, so its axis is turned
    // round and its half angle is atan(0.8 / 0.6), about 53 degrees.
    if (std::abs(up) < kAngular) return MakePlane(rail.frame);
    if (std::abs(out) < kAngular) return MakeCylinder(rail.frame, rail.radius);
    // A cone's axis points to where it is wide.
    const double side = out * up > 0 ? 1 : -1;
    return MakeCone(Frame(rail.frame.origin, side * rail.frame.z, rail.frame.x), rail.radius,
                    std::atan(std::abs(out / up)));
  }

  // Both curves run as the rail does; the face lies between them.
  void AddBorder(Net& net, Net::Face& face, const CurvePtr& low, const CurvePtr& high, bool isClosed) const {
    const int first = static_cast<int>(net.edges.size());
    for (const CurvePtr& curve : {low, high}) {
      Require(curve != nullptr, BX::Error::CannotDo);
      Net::Edge edge;
      edge.curve = curve;
      // The borders are the rail's curve shifted or resized, so the rail's parameters fit them too
      // and equal parameters lie straight across from each other.
      edge.t0 = rail_.within.low;
      edge.t1 = rail_.within.high;
      if (!isClosed) {
        edge.start = static_cast<int>(net.vertices.size());
        edge.end = edge.start + 1;
        for (const double t : {edge.t0, edge.t1}) net.vertices.push_back({.point = curve->Point(t)});
      }
      net.edges.push_back(edge);
    }
    if (isClosed) {
      // Two loops of one edge each, run in opposite directions so that the face lies between them.
      face.loops = {{.fins = {{first, true}}}, {.fins = {{first + 1, false}}}};
      return;
    }
    const auto addSide = [&](int from, int to) {
      const Vec3 a = net.vertices[from].point, b = net.vertices[to].point;
      Net::Edge edge;
      // A straight side lies in the surface in all three cases, as plane, cylinder and cone are
      // straight across the rail.
      edge.curve = MakeLine(a, b - a);
      edge.t1 = Distance(a, b);
      edge.start = from;
      edge.end = to;
      net.edges.push_back(edge);
    };
    addSide(net.edges[first].end, net.edges[first + 1].end);
    addSide(net.edges[first + 1].start, net.edges[first].start);
    // In an empty net the low border runs from vertex 0 to 1 and the high one from 2 to 3. The
    // loop goes 0, 1, 3, 2, 0, with the high border reversed, which is counterclockwise about
    // normal_.
    face.loops = {{.fins = {{first, true}, {first + 2, true}, {first + 1, false}, {first + 3, true}}}};
  }

  const Rail& rail_;
  const Vec3 normal_;  // out of the body
  Vec3 tangent_, across_;
  double width_ = 0;
};

// A side for which no faces are given counts as missing too.
bool IsMissing(const BX_ENTITY_array_s& side) {
  return std::ranges::none_of(Given(side.count, side.array), [](int face) { return TheModel().IsLive(face); });
}

// The longest rail on each side where no given under stands.
std::vector<Rail> FreeRails(int blend, std::span<const BX_ENTITY_array_s> sides) {
  std::vector<Rail> rails = RailsOf(blend);
  std::ranges::stable_sort(rails, std::greater<>{},
                           [](const Rail& rail) { return rail.curve->ArcLength(rail.within); });
  std::vector<Rail> taken, free;
  for (const Rail& rail : rails) {
    // Held rails are gathered before any is chosen, because a short rail can hold a side whose
    // longest rail has no given face.
    const bool isHeld = std::ranges::any_of(sides, [&](const BX_ENTITY_array_s& side) {
      const auto faces = Given(side.count, side.array);
      return rail.face != 0 && std::ranges::find(faces, rail.face) != faces.end();
    });
    if (isHeld) taken.push_back(rail);
  }
  for (const Rail& rail : rails) {
    const auto isLevel = [&](const Rail& other) { return AreOnOneSide(blend, rail, other); };
    // Rails come longest first, so the first one met on a free side is that side's longest, and
    // the later ones there are dropped.
    if (std::ranges::none_of(taken, isLevel) && std::ranges::none_of(free, isLevel)) free.push_back(rail);
  }
  return free;
}

void MakeUnders(std::span<const int> blends, const KYM_blend_data_s* data, int* faceCount, int** faces,
                KYM_ENTITY_track_r_s* tracking) {
  Require(blends.empty() || data != nullptr);
  Net net;
  std::vector<int> sources, beside;  // for each new face its blend and the face that it may cover
  for (std::size_t i = 0; i < blends.size(); ++i) {
    const auto sides = Given(data[i].underCount, data[i].unders);
    auto missing = std::ranges::count_if(sides, IsMissing);
    if (missing == 0) continue;
    const std::vector<Rail> rails = FreeRails(blends[i], sides);
    // There may be more free sides than missing unders; the longest rails are used then. With
    // fewer the whole call fails, before anything is committed.
    Require(static_cast<std::ptrdiff_t>(rails.size()) >= missing, BX::Error::CannotDo);
    for (const Rail& rail : rails) {
      if (missing-- == 0) break;
      Strip(blends[i], rail).AddTo(net);
      // One entry per face of the net, in the same order; the loop after the commit relies on
      // this.
      sources.push_back(blends[i]);
      beside.push_back(rail.face);
    }
  }

  std::vector<int> made;
  Tracker tracker;
  if (!net.faces.empty()) {
    const int main = CommonBodyOf(blends);
    // The strips are not joined to each other, so several of them do not make a single sheet.
    net.type = net.faces.size() == 1 ? BX::BodyType::Sheet : BX::BodyType::General;
    net.partition = TheModel().Head(main)->partition;
    Require(static_cast<bool>(CommitNet(net)), BX::Error::CannotDo);
    const auto succeed = [](int code) { Require(code == 0, code); };
    succeed(KYM_BODY_add_construction(main, net.body, nullptr));
    for (std::size_t i = 0; i < net.faces.size(); ++i) {
      made.push_back(net.faces[i].tag);
      // The blend goes in as the source, so the caller's record names it as what the new face came
      // from.
      const Event event{EventKind::Created, {sources[i]}, {made.back()}, BX_CLASS_face};
      tracker.Add({event});
      if (beside[i] == 0) continue;
      const SurfacePtr surface = SurfaceOf(TheModel(), TheModel().Get<Face>(beside[i]));
      const int pair[] = {beside[i], made.back()};
      // The face next to the rail may have the very surface of the strip, facing either way; the
      // two are then marked as coincident.
      if (Coincident(*surface, *net.faces[i].surface) != Facing::No) succeed(KYM_FACE_set_coincident(2, pair, nullptr));
    }
  }
  OutList list(made, faceCount, faces);
  tracker.Give(tracking);
  list.Give();
}

}  // namespace

}  // namespace toolkit

using namespace toolkit;

int KYM_FACE_make_blend_unders(int count, const int* blends, const KYM_blend_data_s* data, const KYM_options_s*,
                               int* faceCount, int** faces, KYM_ENTITY_track_r_s* tracking) {
  return ChangeCall(
      "KYM_FACE_make_blend_unders", [&] { MakeUnders(kernel::Given(count, blends), data, faceCount, faces, tracking); },
      count);
}
