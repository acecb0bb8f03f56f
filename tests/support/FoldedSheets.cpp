/*
 * Builds solid bodies of folded sheet by naming their faces to a NetBuilder and committing the
 * net. Make goes once round the base: FlangeBuilder adds a side's bend and what stands on it as
 * cylinders and planes, while AddCorners extends the outline from which the base's top, underside
 * and walls are made at the end. The other builders set up sheets with sharp folds and then blend
 * the inner edges with 3 and the outer ones with 5, answering 0 when a blend does not fit. Faces
 * that meet must name the same places, or the net does not close.
 */
#include "support/FoldedSheets.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "kernel/geometry/Curve.h"
#include "support/Kernel.h"
#include "support/Up.h"

namespace {

using kernel::Frame;
using Fins = NetBuilder::Fins;

constexpr double kThickness = 2, kRadius = 3, kHeight = 40;
constexpr double kAxis = kThickness + kRadius;  // as far above the ground as the outer radius

// A side of the base. Places on it are told along it, outwards and up.
struct Side {
  Vec3 corner, along, outward;
  double length;

  // On the right side of a base 100 wide, At(10, 3, 5) is (103, 10, 5). A negative u leads into
  // the base.
  Vec3 At(double s, double u, double z) const { return corner + s * along + u * outward + z * kUp; }
};

// Counter-clockwise seen from above, each side starting where the one before ends. Outward is
// along x up, and the loops of the flange faces rely on that. On the side behind, s runs against
// x.
std::array<Side, 4> SidesOf(double x, double y) {
  return {{{{0, 0, 0}, {1, 0, 0}, {0, -1, 0}, x},
           {{x, 0, 0}, {0, 1, 0}, {1, 0, 0}, y},
           {{x, y, 0}, {-1, 0, 0}, {0, 1, 0}, x},
           {{0, y, 0}, {0, -1, 0}, {-1, 0, 0}, y}}};
}

// Adds the faces of one flange to a net. It keeps references alone, so the net, the side and the
// flange must outlive it.
class FlangeBuilder {
 public:
  FlangeBuilder(NetBuilder& net, const Side& side, const FoldedFlange& flange)
      : net_(net), side_(side), flange_(flange) {}

  // The upright is left open at z = 40, and either the second bend or a flat top closes it.
  void Build(bool hasLip) {
    AddBend();
    AddUpright();
    if (hasLip) {
      AddMitredBend();
      AddLip();
    } else {
      AddTop();
    }
    AddStrip(flange_.bendFrom, flange_.from);
    AddStrip(flange_.to, flange_.bendTo);
  }

 private:
  // From the base up.
  Frame ArcFrame(double s) const { return {side_.At(s, 0, kAxis), -side_.along, -kUp}; }
  // A quarter circle about the bend's axis, which runs above the edge of the base at z = 5. Angle
  // 0 points down and a right angle outwards: radius 3 leads from z = 2 at the base to u = 3 at z
  // = 5. The fin runs that way when up is true, else back.
  kernel::Net::Fin Arc(double s, double radius, bool up) {
    return net_.Along(kernel::MakeCircle(ArcFrame(s), radius), {0, std::numbers::pi / 2}, up);
  }
  // Equal places give no fin: where a bend is as long as its upright, the piece beside it has no
  // length.
  void AddStraight(Fins& fins, const Vec3& from, const Vec3& to) {
    if (Distance(from, to) > 0) fins.push_back(net_.Straight(from, to));
  }

  void AddBend() {
    // The names bind by position, so they must follow the order of the fields in FoldedFlange.
    const auto [side, low, high, from, to, slits] = flange_;
    const double outer = kAxis;
    Fins inside = {net_.Straight(side_.At(high, 0, kThickness), side_.At(low, 0, kThickness)), Arc(low, kRadius, true)};
    Fins outside = {net_.Straight(side_.At(low, 0, 0), side_.At(high, 0, 0)), Arc(high, outer, true)};
    // The upper edges of the bend are divided where the upright begins and ends, since upright and
    // strips each need an edge of their own there. A bend from 5 to 50 under an upright from 10 to
    // 45 gives pieces of 5, 35 and 5.
    const double stations[] = {low, from, to, high};
    for (int i = 0; i < 3; ++i) {
      AddStraight(inside, side_.At(stations[i], kRadius, kAxis), side_.At(stations[i + 1], kRadius, kAxis));
      AddStraight(outside, side_.At(stations[3 - i], outer, kAxis), side_.At(stations[2 - i], outer, kAxis));
    }
    inside.push_back(Arc(high, kRadius, false));
    outside.push_back(Arc(low, outer, false));
    // The normal of a cylinder points away from its axis. The sheet lies outside radius 3 and
    // inside radius 5, so the inner face is turned and the outer one is not.
    net_.Face(kernel::MakeCylinder(ArcFrame(low), kRadius), false, {inside});
    net_.Face(kernel::MakeCylinder(ArcFrame(low), outer), true, {outside});
    const auto rim = [&](double s, bool up) {
      const Vec3 inner = side_.At(s, kRadius, kAxis), edge = side_.At(s, outer, kAxis);
      return up ? net_.Straight(inner, edge) : net_.Straight(edge, inner);
    };
    const auto foot = [&](double s, bool up) {
      const Vec3 ground = side_.At(s, 0, 0), top = side_.At(s, 0, kThickness);
      return up ? net_.Straight(ground, top) : net_.Straight(top, ground);
    };
    // The plane ends of the bend. Their foot is the upright edge at the rim of the base, which the
    // wall of the base beside the bend uses too.
    net_.Face(kernel::MakePlane(Frame(side_.At(high, 0, 0), side_.along)), true,
              {{foot(high, true), Arc(high, kRadius, true), rim(high, true), Arc(high, outer, false)}});
    net_.Face(kernel::MakePlane(Frame(side_.At(low, 0, 0), -side_.along)), true,
              {{Arc(low, outer, true), rim(low, false), Arc(low, kRadius, false), foot(low, false)}});
  }

  // Four faces from the end of the bend at z = 5 up to z = 40. Below there is no face, as the
  // sheet goes on into the bend.
  void AddUpright() {
    const double a = flange_.from, b = flange_.to, in = kRadius, out = kAxis;
    const auto at = [&](double s, double u, double z) { return side_.At(s, u, z); };
    net_.Polygon(std::array{at(b, in, kAxis), at(a, in, kAxis), at(a, in, kHeight), at(b, in, kHeight)});
    net_.Polygon(std::array{at(a, out, kAxis), at(b, out, kAxis), at(b, out, kHeight), at(a, out, kHeight)});
    net_.Polygon(std::array{at(b, in, kAxis), at(b, in, kHeight), at(b, out, kHeight), at(b, out, kAxis)});
    net_.Polygon(std::array{at(a, in, kAxis), at(a, out, kAxis), at(a, out, kHeight), at(a, in, kHeight)});
  }

  void AddTop() {
    const double a = flange_.from, b = flange_.to;
    net_.Polygon(std::array{side_.At(a, kRadius, kHeight), side_.At(a, kAxis, kHeight), side_.At(b, kAxis, kHeight),
                            side_.At(b, kRadius, kHeight)});
  }

  // On a lip the side is as long as it is far from the base. The bend widens towards it, and its ends are drawn by
  // lines from cylinder to cylinder.
  static constexpr double kLipAxis = 8;
  // Half the length of the lip where the bend hands over to it: for an upright from 10 to 90 this
  // is 45, so the lip starts from 5 to 95.
  double Reach() const { return (flange_.to - flange_.from) / 2 + kAxis; }
  double Middle() const { return (flange_.to + flange_.from) / 2; }
  // The slanting end of the second bend on the cylinder of this radius; end is -1 at the low end
  // and 1 at the high one. Angle 0 lies at the top of the upright and a right angle straight above
  // the axis, 5 further along the side. A slanting cut of a cylinder is an ellipse: for radius 5
  // its half axes are 7.07 and 5, for radius 3 they are 5.83 and 3.
  kernel::CurvePtr MitredArc(int end, double radius) const {
    const Vec3 across = -radius * side_.outward - end * kAxis * side_.along;
    const Vec3 centre = side_.At(Middle() + end * Reach(), kLipAxis, kHeight);
    return kernel::MakeEllipse(Frame(centre, Cross(across, kUp), across), Length(across), radius);
  }
  void AddMitredBend() {
    const kernel::Interval quarter{0, std::numbers::pi / 2};
    const double outer = kAxis, low = flange_.from, high = flange_.to, top = kHeight + outer, under = kHeight + kRadius;
    const auto arc = [&](int end, double radius, bool up) { return net_.Along(MitredArc(end, radius), quarter, up); };
    const auto at = [&](double s, double u, double z) { return side_.At(s, u, z); };
    // Seen from the second axis at u = 8, inner and outer change places: radius 5 continues the
    // face of the upright at u = 3, and radius 3 the one at u = 5, so the sheet turns outwards.
    const double in = kLipAxis - kRadius, out = kLipAxis - outer, lowLip = Middle() - Reach(),
                 highLip = Middle() + Reach();
    const Frame frame(at(low, kLipAxis, kHeight), side_.along, -side_.outward);
    net_.Face(kernel::MakeCylinder(frame, outer), true,
              {{net_.Straight(at(high, out, kHeight), at(low, out, kHeight)), arc(-1, outer, true),
                net_.Straight(at(lowLip, kLipAxis, top), at(highLip, kLipAxis, top)), arc(1, outer, false)}});
    net_.Face(kernel::MakeCylinder(frame, kRadius), false,
              {{net_.Straight(at(low, in, kHeight), at(high, in, kHeight)), arc(1, kRadius, true),
                net_.Straight(at(highLip, kLipAxis, under), at(lowLip, kLipAxis, under)), arc(-1, kRadius, false)}});
    for (const int end : {-1, 1}) {
      const double s = end < 0 ? low : high, lip = end < 0 ? lowLip : highLip;
      // Both ellipses move by 5 along the side but by 5 and 3 across it, so they lie in different
      // planes and no single plane can close the end.
      const kernel::SurfacePtr wall =
          kernel::MakeRuled(*MitredArc(end, outer), quarter, *MitredArc(end, kRadius), quarter);
      const Vec3 there = MitredArc(end, outer)->Point(quarter.Middle());
      // Which way the normal of the ruled surface points is measured at the middle of the outer
      // arc, and the face is turned if that is not away from the bend.
      const bool isForward = Dot(wall->Normal(wall->Nearest(there)), end * side_.along) > 0;
      Fins fins = {arc(end, outer, true), net_.Straight(at(lip, kLipAxis, top), at(lip, kLipAxis, under)),
                   arc(end, kRadius, false), net_.Straight(at(s, in, kHeight), at(s, out, kHeight))};
      // The low end is seen from the other direction, so the same four edges are run through
      // backwards.
      if (end < 0) {
        fins = {net_.Straight(at(s, out, kHeight), at(s, in, kHeight)), arc(end, kRadius, true),
                net_.Straight(at(lip, kLipAxis, under), at(lip, kLipAxis, top)), arc(end, outer, false)};
      }
      net_.Face(wall, isForward, {fins});
    }
  }
  // The ends go outwards by as much as the lip is long, which is a slant of 45 degrees: starting
  // from 5 to 95 at u = 8, it reaches from -7 to 107 at u = 20. The side next to the bend stays
  // open.
  void AddLip() {
    const double length = 12, near = kLipAxis, far = near + length, top = kHeight + kAxis, under = kHeight + kRadius;
    const double a = Middle() - Reach(), b = Middle() + Reach(), c = a - length, d = b + length;
    const auto at = [&](double s, double u, double z) { return side_.At(s, u, z); };
    net_.Polygon(std::array{at(a, near, top), at(c, far, top), at(d, far, top), at(b, near, top)});
    net_.Polygon(std::array{at(b, near, under), at(d, far, under), at(c, far, under), at(a, near, under)});
    net_.Polygon(std::array{at(c, far, under), at(d, far, under), at(d, far, top), at(c, far, top)});
    net_.Polygon(std::array{at(b, near, under), at(b, near, top), at(d, far, top), at(d, far, under)});
    net_.Polygon(std::array{at(a, near, under), at(c, far, under), at(c, far, top), at(a, near, top)});
  }

  // Where the bend ends beside the upright.
  void AddStrip(double a, double b) {
    // With the upright as long as the bend there is nothing to cover, and a polygon without width
    // would be left.
    if (a == b) return;
    net_.Polygon(std::array{side_.At(a, kRadius, kAxis), side_.At(a, kAxis, kAxis), side_.At(b, kAxis, kAxis),
                            side_.At(b, kRadius, kAxis)});
  }

  NetBuilder& net_;
  const Side& side_;
  const FoldedFlange& flange_;
};

// A corner of the base, on the ground. No wall stands from here to the next one where a bend begins.
struct Corner {
  Vec3 place;
  bool isBent = false;
};

// Appends the corners of one side, running along it. The end of the side is left to the next one,
// which starts there.
void AddCorners(const Side& side, const FoldedFlange* flange, std::vector<Corner>& outline) {
  const auto add = [&](double s, double inwards, bool isBent = false) {
    const Vec3 place = side.At(s, -inwards, 0);
    // A place equal to the last one is not repeated but takes over the mark: a bend that begins at
    // 0 turns the corner just added into a bent one.
    if (outline.empty() || Distance(outline.back().place, place) > 0) outline.push_back({place});
    outline.back().isBent = isBent;
  };
  add(0, 0);
  if (!flange) return;
  const auto [number, low, high, from, to, slits] = *flange;
  // A slit is cut beside the bend, out of the base: with low = 10 and slits = 6 the outline goes
  // in at 8, along at depth 6 and out again at 10. A bend that starts at the very corner has no
  // base beside it to slit.
  if (slits > 0 && low > 0) add(low - kThickness, 0), add(low - kThickness, slits), add(low, slits);
  add(low, 0, true);
  if (high == side.length) return;
  add(high, 0);
  if (slits > 0) add(high, slits), add(high + kThickness, slits), add(high + kThickness, 0);
}

// The flanges may come in any order, as they are looked up by side; of two for the same side the
// first one counts.
int Make(double x, double y, const std::vector<FoldedFlange>& flanges, bool haveLips) {
  NetBuilder net(BX::BodyType::Solid);
  const std::array<Side, 4> sides = SidesOf(x, y);
  std::vector<Corner> outline;
  for (int i = 0; i < 4; ++i) {
    const auto flange = std::ranges::find(flanges, i, &FoldedFlange::side);
    if (flange != flanges.end()) FlangeBuilder(net, sides[i], *flange).Build(haveLips);
    AddCorners(sides[i], flange == flanges.end() ? nullptr : &*flange, outline);
  }
  const Vec3 up = kThickness * kUp;
  std::vector<Vec3> top, bottom;
  for (std::size_t i = 0; i < outline.size(); ++i) {
    const Vec3 &place = outline[i].place, &next = outline[(i + 1) % outline.size()].place;
    top.push_back(place + up);
    // The outline is counter-clockwise from above. The underside is seen from below, so its
    // corners are gathered in reverse.
    bottom.insert(bottom.begin(), place);
    // From a bent corner to the next the base goes straight on into the bend. A wall there would
    // be a third face on the edges they share.
    if (!outline[i].isBent) net.Polygon(std::array{place, next, next + up, place + up});
  }
  net.Polygon(top);
  net.Polygon(bottom);
  return net.Commit();
}

// On a level plate, with its image on the one that stands up beside it.
void AddOnBoth(NetBuilder& net, const std::vector<Vec3>& corners) {
  std::vector<Vec3> image;
  // A reflection in the plane x + z = 105, which takes (0, 40, 2) to (103, 40, 105). Reflecting
  // turns the sense of a loop round, so the image is filled from the back to face outwards again.
  for (const Vec3& p : corners) image.insert(image.begin(), {105 - p.z, p.y, 105 - p.x});
  net.Polygon(corners);
  net.Polygon(image);
}

}  // namespace

int MakeFoldedSheet(double x, double y, const std::vector<FoldedFlange>& flanges) { return Make(x, y, flanges, false); }

// Both blends share an axis at x = 75 and z = 5, since 78 - 3 = 80 - 5 and 2 + 3 = 0 + 5. That
// keeps the bend 2 thick, and the same holds for the other blended folds.
int MakeFoldedBar() {
  const int body = MakeProfile({{0, 0}, {80, 0}, {80, 40}, {78, 40}, {78, 2}, {0, 2}});
  return RoundEdges(body, {{78, 30, 2}}, kRadius) && RoundEdges(body, {{80, 30, 0}}, kAxis) ? body : 0;
}

// Bends and uprights both run from 10 to 90, so no strips arise beside them.
int MakeMitredRing() {
  std::vector<FoldedFlange> flanges;
  for (int side = 0; side < 4; ++side) flanges.push_back({side, 10, 90, 10, 90});
  return Make(100, 100, flanges, true);
}

// On the side behind, places count from x = 100 backwards: 15 to 90 there is x = 85 down to 10.
int MakeCornerSheet() { return MakeFoldedSheet(100, 60, {{1, 5, 50, 10, 45}, {2, 10, 95, 15, 90}}); }

int MakeLippedCorner() {
  // The slant begins at x = 99, y = 84.86. It is 14.14 short of the plane x = y along y, thus 10
  // at right angles to it. The lip goes on for 14 to x = 85 at 45 degrees, so y falls by 14 as
  // well.
  const double end = 99 - 10 * std::numbers::sqrt2, tip = end - 14;
  NetBuilder net(BX::BodyType::Solid);
  const auto add = [&](const std::vector<Vec3>& corners) { net.Polygon(corners); };
  // The flange on the right, and its image behind.
  const auto addBoth = [&](const std::vector<Vec3>& corners) {
    add(corners);
    std::vector<Vec3> image;
    // Swapping x and y is a reflection in the plane x = y, hence the reversed order here too.
    for (const Vec3& p : corners) image.insert(image.begin(), {p.y, p.x, p.z});
    add(image);
  };
  // The base with a tongue on the right and one behind, reaching to the face of the flange: to 105
  // on the underside and 103 on the top.
  const auto outline = [](double side, double z) {
    return std::vector<Vec3>{{0, 0, z},   {99, 0, z},  {99, 10, z},   {side, 10, z}, {side, 93, z}, {99, 93, z},
                             {99, 99, z}, {93, 99, z}, {93, side, z}, {10, side, z}, {10, 99, z},   {0, 99, z}};
  };
  std::vector<Vec3> bottom = outline(105, 0);
  std::ranges::reverse(bottom);
  add(bottom), add(outline(103, 2));
  addBoth({{0, 0, 0}, {99, 0, 0}, {99, 0, 2}, {0, 0, 2}});
  addBoth({{99, 0, 0}, {99, 10, 0}, {99, 10, 2}, {99, 0, 2}});
  addBoth({{99, 93, 0}, {99, 99, 0}, {99, 99, 2}, {99, 93, 2}});
  // The upper bend starts at z = 35. From z = 34 on the flange is no longer than the root of the
  // lip, which leaves a step from y = 84.86 to 93.
  addBoth({{105, 10, 0}, {105, 93, 0}, {105, 93, 34}, {105, end, 34}, {105, end, 40}, {105, 10, 40}});
  addBoth({{103, 10, 38}, {103, end, 38}, {103, end, 34}, {103, 93, 34}, {103, 93, 2}, {103, 10, 2}});
  // The end stays square as far as x = 99 and slants from there. The upper bend reaches in to x =
  // 100, so its blends run out on one plane.
  addBoth({{105, 10, 40}, {105, end, 40}, {99, end, 40}, {85, tip, 40}, {85, 10, 40}});
  addBoth({{85, 10, 38}, {85, tip, 38}, {99, end, 38}, {103, end, 38}, {103, 10, 38}});
  addBoth({{85, 10, 40}, {85, tip, 40}, {85, tip, 38}, {85, 10, 38}});
  addBoth({{85, tip, 38}, {85, tip, 40}, {99, end, 40}, {99, end, 38}});
  addBoth({{99, end, 38}, {99, end, 40}, {105, end, 40}, {105, end, 34}, {103, end, 34}, {103, end, 38}});
  addBoth({{103, end, 34}, {105, end, 34}, {105, 93, 34}, {103, 93, 34}});
  addBoth({{99, 93, 0}, {99, 93, 2}, {103, 93, 2}, {103, 93, 34}, {105, 93, 34}, {105, 93, 0}});
  addBoth(
      {{99, 10, 0}, {105, 10, 0}, {105, 10, 40}, {85, 10, 40}, {85, 10, 38}, {103, 10, 38}, {103, 10, 2}, {99, 10, 2}});
  const int body = net.Commit();
  const bool isRound = RoundEdges(body, {{103, 50, 2}, {50, 103, 2}, {103, 50, 38}, {50, 103, 38}}, kRadius) &&
                       RoundEdges(body, {{105, 50, 0}, {50, 105, 0}, {105, 50, 40}, {50, 105, 40}}, kAxis);
  return isRound ? body : 0;
}

int MakeBoxCorner() {
  NetBuilder net(BX::BodyType::Solid);
  const auto add = [&](const std::vector<Vec3>& corners) { net.Polygon(corners); };
  const auto addBoth = [&](const std::vector<Vec3>& corners) { AddOnBoth(net, corners); };
  addBoth({{0, 0, 2}, {10, 0, 2}, {10, -4, 2}, {80, -4, 2}, {80, 0, 2}, {103, 0, 2}, {103, 40, 2}, {0, 40, 2}});
  addBoth({{0, 40, 0}, {105, 40, 0}, {105, 0, 0}, {80, 0, 0}, {80, -6, 0}, {10, -6, 0}, {10, 0, 0}, {0, 0, 0}});
  addBoth({{0, 0, 0}, {0, 0, 2}, {0, 40, 2}, {0, 40, 0}});
  // The slanting end lies on x + z = 88, which is 17 / 1.414 = 12.02 from the mirror plane x + z =
  // 105.
  addBoth({{10, -6, 0}, {80, -6, 0}, {80, -6, 8}, {48, -6, 40}, {10, -6, 40}});
  addBoth({{10, -4, 2}, {10, -4, 40}, {48, -4, 40}, {80, -4, 8}, {80, -4, 2}});
  addBoth({{10, -6, 40}, {48, -6, 40}, {48, -4, 40}, {10, -4, 40}});
  addBoth({{80, -6, 8}, {80, -4, 8}, {48, -4, 40}, {48, -6, 40}});
  addBoth({{80, -6, 0}, {80, 0, 0}, {80, 0, 2}, {80, -4, 2}, {80, -4, 8}, {80, -6, 8}});
  addBoth({{10, -6, 0}, {10, -6, 40}, {10, -4, 40}, {10, -4, 2}, {10, 0, 2}, {10, 0, 0}});
  addBoth({{0, 0, 0}, {10, 0, 0}, {10, 0, 2}, {0, 0, 2}});
  // This face and the next are their own images, so they are added once; addBoth would put them
  // into the net twice.
  add({{80, 0, 0}, {105, 0, 0}, {105, 0, 25}, {103, 0, 25}, {103, 0, 2}, {80, 0, 2}});
  add({{0, 40, 2}, {103, 40, 2}, {103, 40, 105}, {105, 40, 105}, {105, 40, 0}, {0, 40, 0}});
  const int body = net.Commit();
  const bool isRound = RoundEdges(body, {{103, 20, 2}, {45, -4, 2}, {103, -4, 60}}, kRadius) &&
                       RoundEdges(body, {{105, 20, 0}, {45, -6, 0}, {105, -6, 60}}, kAxis);
  return isRound ? body : 0;
}

// The flange of the level plate hangs down to z = -40, and its image points away likewise. Faces
// that run past x = 100, where the bend between the plates begins, have a corner there or are
// divided.
int MakeFlaredBox() {
  NetBuilder net(BX::BodyType::Solid);
  const auto add = [&](const std::vector<Vec3>& corners) { net.Polygon(corners); };
  const auto addBoth = [&](const std::vector<Vec3>& corners) { AddOnBoth(net, corners); };
  addBoth({{0, 0, 2},
           {10, 0, 2},
           {10, -5, 2},
           {100, -5, 2},
           {100, 0, 2},
           {103, 0, 2},
           {103, 40, 2},
           {100, 40, 2},
           {0, 40, 2}});
  addBoth({{0, 40, 0},
           {100, 40, 0},
           {105, 40, 0},
           {105, 0, 0},
           {100, 0, 0},
           {100, -3, 0},
           {10, -3, 0},
           {10, 0, 0},
           {0, 0, 0}});
  addBoth({{0, 0, 0}, {0, 0, 2}, {0, 40, 2}, {0, 40, 0}});
  addBoth({{0, 0, 0}, {10, 0, 0}, {10, 0, 2}, {0, 0, 2}});
  addBoth({{0, 40, 2}, {100, 40, 2}, {100, 40, 0}, {0, 40, 0}});
  addBoth({{10, -3, 0}, {100, -3, 0}, {100, -3, -40}, {10, -3, -40}});
  addBoth({{10, -5, -40}, {100, -5, -40}, {100, -5, 2}, {10, -5, 2}});
  addBoth({{10, -5, -40}, {10, -3, -40}, {100, -3, -40}, {100, -5, -40}});
  addBoth({{100, 0, 0}, {100, 0, 2}, {100, -5, 2}, {100, -5, -40}, {100, -3, -40}, {100, -3, 0}});
  addBoth({{10, -3, 0}, {10, -3, -40}, {10, -5, -40}, {10, -5, 2}, {10, 0, 2}, {10, 0, 0}});
  add({{100, 0, 0}, {105, 0, 0}, {105, 0, 5}, {103, 0, 5}, {103, 0, 2}, {100, 0, 2}});
  add({{100, 40, 2}, {103, 40, 2}, {103, 40, 5}, {105, 40, 5}, {105, 40, 0}, {100, 40, 0}});
  const int body = net.Commit();
  // The flanges fold away from the upper face, so their radius 3 belongs to the underside at z = 0
  // and radius 5 to the top at z = 2, the other way round than between the plates.
  const bool isRound = RoundEdges(body, {{103, 20, 2}, {55, -3, 0}, {105, -3, 50}}, kRadius) &&
                       RoundEdges(body, {{105, 20, 0}, {55, -5, 2}, {103, -5, 50}}, kAxis);
  return isRound ? body : 0;
}

// The slot takes the whole bend away between y = 15 and 25, as it reaches well past x = 100 and z
// = 5 where the bend ends.
int MakeSlottedBend() {
  NetBuilder net(BX::BodyType::Solid);
  const auto add = [&](const std::vector<Vec3>& corners) { net.Polygon(corners); };
  add({{0, 0, 2}, {103, 0, 2}, {103, 15, 2}, {80, 15, 2}, {80, 25, 2}, {103, 25, 2}, {103, 40, 2}, {0, 40, 2}});
  add({{0, 40, 0}, {105, 40, 0}, {105, 25, 0}, {80, 25, 0}, {80, 15, 0}, {105, 15, 0}, {105, 0, 0}, {0, 0, 0}});
  add({{103, 40, 2},
       {103, 25, 2},
       {103, 25, 30},
       {103, 15, 30},
       {103, 15, 2},
       {103, 0, 2},
       {103, 0, 60},
       {103, 40, 60}});
  add({{105, 0, 0},
       {105, 15, 0},
       {105, 15, 30},
       {105, 25, 30},
       {105, 25, 0},
       {105, 40, 0},
       {105, 40, 60},
       {105, 0, 60}});
  add({{0, 0, 0}, {0, 0, 2}, {0, 40, 2}, {0, 40, 0}});
  add({{103, 0, 60}, {105, 0, 60}, {105, 40, 60}, {103, 40, 60}});
  add({{80, 15, 0}, {80, 25, 0}, {80, 25, 2}, {80, 15, 2}});
  add({{103, 15, 30}, {103, 25, 30}, {105, 25, 30}, {105, 15, 30}});
  // Walls at y = 0 and 40 are the outer sides; those at 15 and 25 line the slot and reach from x =
  // 80 to z = 30 alone. The sheet lies before the walls at 15 and 40, so these look back and are
  // reversed.
  for (const double y : {0, 15, 25, 40}) {
    const bool isInSlot = y == 15 || y == 25, looksBack = y == 15 || y == 40;
    const double x = isInSlot ? 80 : 0, z = isInSlot ? 30 : 60;
    std::vector<Vec3> wall = {{x, y, 0}, {105, y, 0}, {105, y, z}, {103, y, z}, {103, y, 2}, {x, y, 2}};
    if (looksBack) std::ranges::reverse(wall);
    add(wall);
  }
  const int body = net.Commit();
  // The slot divides each edge of the fold in two, and both pieces need a place of their own.
  const bool isRound =
      RoundEdges(body, {{103, 7, 2}, {103, 33, 2}}, kRadius) && RoundEdges(body, {{105, 7, 0}, {105, 33, 0}}, kAxis);
  return isRound ? body : 0;
}
