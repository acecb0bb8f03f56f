// Edits of parts whose faces are splines, swept outlines, ellipses and what rolls along them.
#include "Changing.h"
#include "kernel/geometry/Intersect.h"
#include "kernel/geometry/Work.h"
#include "kernel/topology/Walk.h"
#include "support/WavyPlates.h"

using namespace kernel;

namespace {

Transform Raised(double height) { return Transform::Translation(height * kUp); }

// The area under a function by Simpson's rule.
double Integral(double low, double high, int steps, const std::function<double(double)>& f) {
  // Simpson's rule is exact for polynomials up to the third degree, so an area that is quadratic
  // in height needs just one step, as in TapersClosedWalls.
  double sum = 0;
  for (int i = 0; i < steps; ++i) {
    const double a = low + (high - low) * i / steps, b = low + (high - low) * (i + 1) / steps;
    sum += (b - a) / 6 * (f(a) + 4 * f((a + b) / 2) + f(b));
  }
  return sum;
}

// Takes x and y straight as the surface's parameters. VolumeUnderWave relies on this when it
// integrates z, counted from 0, over a floor of 100 by 60.
Vec3 OnWave(double x, double y) {
  static const SurfacePtr wave = MakeWave();
  return wave->Point({x, y});
}
double VolumeUnderWave() {
  return Integral(0, 100, 400, [](double x) { return Integral(0, 60, 240, [x](double y) { return OnWave(x, y).z; }); });
}

// What stands on one curve, up to a height: closed, or the first of several that follow each other.
struct Prism {
  std::vector<CurvePtr> outline;  // counter-clockwise seen from above
  double height;

  // The caps and the walls ask for the same curves in opposite directions, so each edge of the
  // outline lies between two faces. The pieces must join end to end, and the last must end where
  // the first begins.
  int Make() const {
    NetBuilder builder(BX::BodyType::Solid);
    // Seen from below, a counter-clockwise outline runs clockwise, so the rim of the downward cap
    // is taken backwards.
    builder.Face(MakePlane({outline[0]->Point(0), -kUp}), true, {Rim(builder, 0, false)});
    builder.Face(MakePlane({outline[0]->Point(0) + height * kUp, kUp}), true, {Rim(builder, height, true)});
    AddWalls(builder);
    return builder.Commit();
  }
  // On the plate.
  int MakeBoss() const {
    // A block of 100 by 60 by 20 with the prism on its top. The outline has to lie at z = 20 and
    // inside the block, since it is used where it is, and the height counts from there. The whole
    // holds 120,000 plus the boss.
    NetBuilder builder(BX::BodyType::Solid);
    const Vec3 c[] = {{0, 0, 0}, {100, 0, 0}, {100, 60, 0}, {0, 60, 0}};
    const Vec3 up = 20 * kUp;
    // The corners go round backwards here so that the bottom faces down. The sides and the top
    // take them in ascending order.
    builder.Polygon(std::array{c[3], c[2], c[1], c[0]});
    for (int i = 0; i < 4; ++i) builder.Polygon(std::array{c[i], c[(i + 1) % 4], c[(i + 1) % 4] + up, c[i] + up});
    // The foot of the boss is a second loop of the plate's top, run backwards because it bounds a
    // hole in that face. Nothing closes the boss from below, so plate and boss are one solid.
    builder.Polygon(std::array{c[0] + up, c[1] + up, c[2] + up, c[3] + up})
        .loops.push_back({.fins = Rim(builder, 0, false)});
    builder.Face(MakePlane({outline[0]->Point(0) + height * kUp, kUp}), true, {Rim(builder, height, true)});
    AddWalls(builder);
    return builder.Commit();
  }

 private:
  NetBuilder::Fins Rim(NetBuilder& builder, double at, bool forward) const {
    NetBuilder::Fins fins;
    for (const CurvePtr& curve : outline)
      fins.push_back(builder.Along(curve->Transformed(Raised(at)), curve->Parameters(), forward));
    // Turning each piece is not enough: pieces A, B run backwards as B, A, and without the new
    // order the ends would not meet.
    if (!forward) std::reverse(fins.begin(), fins.end());
    return fins;
  }
  // Makes one wall for each piece of the outline, swept straight up from it.
  void AddWalls(NetBuilder& builder) const {
    for (const CurvePtr& low : outline) {
      const CurvePtr high = low->Transformed(Raised(height));
      const Range range = low->Parameters();
      const NetBuilder::Fins foot{builder.Along(low, range)}, rim{builder.Along(high, range, false)};
      // A closed curve has no ends and so no upright edges: its wall is a tube bounded by two
      // separate loops.
      if (range.periodic) {
        builder.Face(MakeSwept(low, kUp), true, {foot, rim});
        continue;
      }
      const Vec3 from = low->Point(range.low), to = low->Point(range.high), up = height * kUp;
      // Once round the wall: along the foot, up at the end, back along the rim, down at the start.
      // The next piece starts where this one ends and runs down the upright that this one runs up.
      builder.Face(MakeSwept(low, kUp), true,
                   {{foot[0], builder.Straight(to, to + up), rim[0], builder.Straight(from + up, from)}});
    }
  }
};

// An arc as a spline that ends where it does.
CurvePtr ArcBetween(const Vec3& from, const Vec3& to, double turn) {
  // The corner is where the tangents at both ends meet, to the right of the way, so the arc turns
  // counter-clockwise. For a chord of 100 and a turn of 37 degrees it lies 50 * tan(18.5°), about
  // 16.7, off the chord. The turn must stay below half a circle, where the tangents become
  // parallel.
  const Vec3 way = to - from, corner = from + way / 2 + std::tan(turn / 2) / 2 * Cross(way, kUp);
  // With this weight on the middle pole the quadratic is an exact arc of a circle, not an
  // approximation. The pole is handed over already multiplied by it.
  const double w = std::cos(turn / 2);
  return MakeBCurve({2, {0, 0, 0, 1, 1, 1}},
                    {{from.x, from.y, from.z}, {w * corner.x, w * corner.y, w * corner.z, w}, {to.x, to.y, to.z}});
}

// A test describes an Edit with the number of faces and the volume it must lead to, and Expect
// carries it out on bodies made afresh. Deeds name faces by points on the body as first made, and
// Part translates these to where the body is now.
class FreeForm : public KernelTest {
 protected:
  // A body that may have been turned since it was made; places are those at home.
  struct Part {
    int body;
    // Leads from places at home to where the body is now. Directions and motions that a deed hands
    // to the kernel must go through it as well.
    Transform placed;

    int Face(const Vec3& p) const { return FaceAt(body, placed.Point(p)); }
    // Finds the faces but passes the changes on as they are. That suits changes without a
    // direction, such as an offset; others have to be turned by the deed itself.
    std::vector<Wish> Wishes(const std::vector<std::pair<Vec3, KYM_FACE_change_s>>& changes) const {
      std::vector<Wish> wishes;
      for (const auto& [p, change] : changes) wishes.push_back({Face(p), change});
      return wishes;
    }
    // All faces are looked up before the one call that deletes them, so no lookup meets a body
    // that has already changed.
    int Delete(const std::vector<Vec3>& places) const {
      std::vector<int> faces;
      for (const Vec3& p : places) faces.push_back(Face(p));
      return KYM_FACE_delete(static_cast<int>(faces.size()), faces.data(), nullptr, nullptr);
    }
  };
  struct Edit {
    const char* what;
    // Called once for every pass of Expect, because the deed alters the body it gets.
    std::function<int()> make;
    std::function<int(const Part&)> deed;
    int faces;  // of the result
    // For a sheet, its area is given here.
    double volume;
  };

  // Returns the body that was read, a different one from that passed in. Its tag is copied out
  // before the array that holds it is freed.
  static int SavedAndRead(int body) {
    BX_MEMORY_block_s block;
    int count = 0, *parts = nullptr;
    EXPECT_EQ(0, BX_PART_transmit_b(1, &body, nullptr, &block));
    EXPECT_EQ(0, BX_PART_receive_b(block, nullptr, &count, &parts));
    EXPECT_EQ(1, count);
    const int read = parts[0];
    EXPECT_EQ(0, BX_MEMORY_free(parts));
    EXPECT_EQ(0, BX_MEMORY_block_f(&block));
    return read;
  }
  // Goes through the edit three times: in place, turned, and after a round trip through a saved
  // block. The result must be the same each time, with the volume right to a millionth of itself.
  static void Expect(const Edit& edit) {
    // A turn by one radian about a skew axis that misses the origin, so a deed that forgets to
    // turn a direction or a place does not pass by luck.
    const Transform turned = Transform::Rotation({50, 30, 10}, Unit({1, 2, 3}), 1);
    for (const char* where : {"at home", "turned", "saved and read"}) {
      Part part{edit.make(), {}};
      if (where == std::string("turned")) {
        part.placed = turned;
        EXPECT_EQ(0, BX_BODY_transform_2(part.body, MakeMotion(turned), 0, nullptr, nullptr, nullptr));
      } else if (where == std::string("saved and read")) {
        part.body = SavedAndRead(part.body);
      }
      EXPECT_EQ(0, edit.deed(part)) << edit.what << ", " << where;
      int faces = 0;
      EXPECT_EQ(0, BX_BODY_ask_faces(part.body, &faces, nullptr));
      EXPECT_EQ(edit.faces, faces) << edit.what << ", " << where;
      EXPECT_NEAR(edit.volume, Volume(part.body), 1e-6 * edit.volume) << edit.what << ", " << where;
    }
  }
};

// What stood in a free-form face leaves it whole.
TEST_F(FreeForm, ClosesWhereFeaturesWent) {
  // With the feature gone the plate must hold just what lies under the wave, and have its six
  // faces: bottom, top and four sides.
  const double wavy = VolumeUnderWave();
  const auto plate = [](const PlateShape& shape) { return [shape] { return MakeWavyPlate(shape); }; };
  const Vec3 blade[] = {{20, 30, 20}, {80, 30, 20}};
  // Both arcs turn counter-clockwise, one out and one back, so they bulge to opposite sides and
  // enclose the blade between them.
  const Prism sail{{ArcBetween(blade[0], blade[1], 1), ArcBetween(blade[1], blade[0], 0.5)}, 30};
  const Edit edits[] = {
      {"hole", plate({.holes = {{30, 30, 5}}}),
       [](const Part& part) {
         return part.Delete({{35, 30, 5}});
       },
       6, wavy},
      {"boss", plate({.roundBosses = {{70, 30, 8, 25}}}),
       [](const Part& part) {
         return part.Delete({{78, 30, 40}, {70, 30, 45}});
       },
       6, wavy},
      {"pocket", plate({.pockets = {{50, 30, 10, 10, 15}}}),
       [](const Part& part) {
         return part.Delete({{45, 30, 8}, {55, 30, 8}, {50, 25, 8}, {50, 35, 8}, {50, 30, 5}});
       },
       6, wavy},
      {"blade with free-form sides", [&] { return sail.MakeBoss(); },
       [&](const Part& part) {
         const Vec3 up = 10 * kUp;
         // Both sides are picked 10 above the plate, and the top at z = 50, which is 20 for the
         // plate and 30 for the blade. What remains is the plain block.
         return part.Delete({sail.outline[0]->Point(0.5) + up, sail.outline[1]->Point(0.5) + up, {50, 30, 50}});
       },
       6, 120'000},
  };
  for (const Edit& edit : edits) Expect(edit);
}

// Between two arcs that meet at an angle. Offset, they meet far beyond their ends.
TEST_F(FreeForm, GoesOnToSharpEdges) {
  // Both arcs stand on a chord of 100, so the radius is 50 / sin(18.5°), about 157.6. At each tip
  // they enclose the full 37 degrees.
  const double angle = 37 * kPi / 180, by = 0.1, radius = 50 / std::sin(angle / 2);
  // Two circular segments make up the area, about 1091.5, and two arcs the length around, about
  // 203.5.
  const double area = radius * radius * (angle - std::sin(angle)), around = 2 * radius * angle;
  // Each tip adds a kite of by * by / tan(angle / 2) between the sides moved outwards. The arcs
  // themselves add angle * by * by on top of their length times by. Together that is about 0.066
  // here, small but well above the tolerance.
  const double tips = 2 / std::tan(angle / 2);  // for sides that go on straight
  const Vec3 from, to{100, 0, 0};
  const Prism lens{{ArcBetween(from, to, angle), ArcBetween(to, from, angle)}, 20};
  Expect({"lens", [&] { return lens.Make(); },
          [&](const Part& part) {
            return Change(part.Wishes({{lens.outline[0]->Point(0.5) + 10 * kUp, Offset(by)},
                                       {lens.outline[1]->Point(0.5) + 10 * kUp, Offset(by)}}));
          },
          4, 20 * (area + around * by + (angle + tips) * by * by)});
}

// An ellipse moved inwards: what it encloses.
struct Oval {
  double major, minor;

  // The area within a smooth convex curve moved inwards by d is A - L * d + pi * d * d. It holds
  // while d stays below the smallest radius of curvature, minor * minor / major: 5 for the oval of
  // 20 by 10. A negative distance widens the oval.
  double Area(double inwards) const {
    const double around = MakeEllipse({{}, kUp}, major, minor)->ArcLength({0, kTurn});
    return kPi * major * minor - around * inwards + kPi * inwards * inwards;
  }
  // With a round foot.
  double Volume(double inwards, double height, double foot) const {
    // By the angle about the foot, where it is smooth.
    const auto byAngle = [&](double t) { return Area(inwards + foot * (1 - std::sin(t))) * foot * std::sin(t); };
    // The height includes the foot, so the straight part above is shorter by it. By height instead
    // of angle, the area would change infinitely fast at the very bottom and Simpson's rule would
    // converge poorly.
    return Integral(0, kPi / 2, 100, byAngle) + (height - foot) * Area(inwards);
  }
};

TEST_F(FreeForm, TapersClosedWalls) {
  const Oval oval{20, 10};
  const Prism boss{{MakeEllipse({{50, 30, 20}, kUp}, oval.major, oval.minor)}, 15};
  for (const double angle : {0.005, 0.03, 0.1, -0.05}) {
    // How far the wall has moved inwards at the top: about 1.5 for the angle 0.1. A negative angle
    // makes the boss wider towards the top.
    const double rise = 15 * std::tan(angle);
    // The foot keeps its full size, since the wall is held where it meets the plate. The area is
    // quadratic in height, so the single step is exact.
    const double volume = 120'000 + 15 * Integral(0, 1, 1, [&](double t) { return oval.Area(t * rise); });
    Expect({"boss", [&] { return boss.MakeBoss(); },
            [&](const Part& part) {
              // The pull direction is part of the change and is not turned by the lookup of faces,
              // so it has to be turned here.
              const Vec3 up = part.placed.Direction(kUp);
              return Change({{part.Face({70, 30, 25}), Tapered(up, angle, part.Face({1, 1, 20}))}});
            },
            8, volume});
  }
}

// Each piece of the outline goes on from the one before with another curvature.
TEST_F(FreeForm, TapersWallsOfPieces) {
  std::vector<double> t;
  std::vector<Vec3> points, along;
  for (int i = 0; i <= 12; ++i) {
    // The operators work from left to right, which gives radii of 17, 20, 19, 18 and again from
    // 17. At i = 12 the radius is 17 as at i = 0, so the outline closes.
    const double angle = i * kTurn / 12, radius = 17 + 7 * i % 12 % 4;
    t.push_back(i);
    points.push_back({50 + 1.5 * radius * std::cos(angle), 30 + radius * std::sin(angle), 20});
    along.push_back({-14 * std::sin(angle), 9 * std::cos(angle), 0});
  }
  const Prism boss{{MakeHermite(t, points, along, true)}, 15};
  const CurvePtr& outline = boss.outline[0];
  // The area as the integral of x dy round the outline. With 1200 steps over 12 pieces, no step
  // reaches across a joint, where the curvature jumps.
  const double area = Integral(0, 12, 1200, [&](double at) {
    Vec3 d[2];
    outline->Evaluate(at, 1, d);
    return d[0].x * d[1].y;
  });
  // The volume averages the moved outline's area over the height: the term linear in the distance
  // gives rise / 2, the quadratic one rise * rise / 3.
  for (const double angle : {0.01, -0.03}) {
    const double rise = 15 * std::tan(angle), around = outline->ArcLength({0, 12});
    Expect({"boss", [&] { return boss.MakeBoss(); },
            [&](const Part& part) {
              const Vec3 up = part.placed.Direction(kUp);
              return Change({{part.Face(points[0] + 5 * kUp), Tapered(up, angle, part.Face({1, 1, 20}))}});
            },
            8, 120'000 + 15 * (area - around * rise / 2 + kPi * rise * rise / 3)});
  }
}

TEST_F(FreeForm, HollowsRoundedParts) {
  const Oval oval{30, 20};
  const Prism cup{{MakeEllipse({{}, kUp}, oval.major, oval.minor)}, 50};
  // Seven faces: bottom, round foot and wall, outside and inside, and the ring left of the mouth.
  // The hollow is an oval 1.5 further in and 48.5 high, its foot rounded with 3 - 1.5 = 1.5.
  Expect({"cup",
          [&] {
            const int body = cup.Make();
            EXPECT_TRUE(RoundEdges(body, {{30, 0, 0}}, 3));
            return body;
          },
          [](const Part& part) {
            // The options keep a pointer to this tag, so it must live until the call returns.
            int mouth = part.Face({0, 0, 50});
            KYM_BODY_hollow_o_s options;
            options.piercedCount = 1, options.pierced = &mouth;
            return KYM_BODY_hollow(part.body, 0, 1.5, 1e-6, &options, nullptr);
          },
          7, oval.Volume(0, 50, 3) - oval.Volume(1.5, 48.5, 1.5)});
}

// Tells fillets by the kind of surface alone. Any torus counts as one, and a round edge that is a
// plain cylinder does not, so the tests have to use parts that suit this.
std::vector<int> FilletsOf(int body) {
  std::vector<int> fillets;
  for (const int face : EntitiesOf({body})) {
    int surface = 0, cls = 0;
    if (BX_FACE_ask_surf(face, &surface) == 0 && BX_ENTITY_ask_class(surface, &cls) == 0 &&
        (cls == BX_CLASS_blendsf || cls == BX_CLASS_torus))
      fillets.push_back(face);
  }
  return fillets;
}
// Throws if there is no fillet, and takes the first found if there are several.
int FilletOf(int body) { return FilletsOf(body).at(0); }

// A fillet between the wave and a plane goes with the top, takes another radius and back, and leaves the edge sharp.
TEST_F(FreeForm, KeepsItsFillets) {
  const double wavy = VolumeUnderWave();
  const auto rounded = [] { return MakeRoundedWavyPlate(2).body; };
  // No formula gives the volume with the fillet, so the untouched part is measured. The check
  // below makes sure that the fillet took something away.
  const double round = Volume(rounded());
  EXPECT_LT(round, wavy);
  const Edit edits[] = {
      {"top raised", rounded,
       [](const Part& part) {
         // Raised by 1 over a floor of 100 by 60, the part gains 6000, provided that the fillet
         // keeps its radius and moves along.
         const Transform up = Transform::Translation(part.placed.Direction(kUp));
         return Change({{part.Face(OnWave(50, 30)), Transformed(up)}, {FilletOf(part.body), Blended()}});
       },
       7, round + 6000},
      {"radius changed and back", rounded,
       [](const Part& part) {
         const int fillet = FilletOf(part.body);
         return Change({{fillet, Blended(3)}}) + Change({{fillet, Blended(2)}});
       },
       7, round},
      {"fillet deleted", rounded,
       [](const Part& part) {
         const int fillet = FilletOf(part.body);
         return KYM_FACE_delete(1, &fillet, nullptr, nullptr);
       },
       6, wavy},
  };
  for (const Edit& edit : edits) Expect(edit);
}

// Where fillets run over fillets each place follows from others that are as dear to find: each stretch is looked at
// once.
TEST_F(FreeForm, RaisesTheTopOfARoundHousingSoon) {
  // A housing built one higher from the start gives the volume that the raised one must reach.
  const double higher = Volume(MakeRoundHousing(31));
  const int body = MakeRoundHousing(30);
  std::vector<Wish> wishes{{FaceAt(body, {60, 40, 30}), Moved(0, 0, 1)}};
  // The fillets are part of the same change as the top, so they are rolled anew between the moved
  // faces.
  for (const int fillet : FilletsOf(body)) wishes.push_back({fillet, Blended()});
  // Counts work and not time, so the limit means the same on any machine. The counter runs on
  // across tests, hence the difference.
  const long long before = workDone;
  EXPECT_EQ(0, Change(wishes));
  EXPECT_LT(workDone - before, 1'400'000);
  EXPECT_NEAR(higher, Volume(body), 1e-9 * higher);
}

// What meets a fillet ends where no place of that is found again.
TEST_F(FreeForm, FindsPlacesOfFilletsAgain) {
  for (const int face : FilletsOf(MakeRoundHousing(30))) {
    const SurfacePtr fillet = SurfaceOf(TheModel(), TheModel().Get<Face>(face));
    for (int i = 0; i < 1000; ++i) {
      // Goes along the fillet from its start to just short of its end. The point found nearest
      // must be the same point, though its parameters are not compared.
      const Vec3 p = fillet->Point({1, fillet->Parameters().v.At(i / 1000.0)});
      EXPECT_NEAR(0, Distance(p, fillet->Point(fillet->Nearest(p))), 1e-12);
    }
  }
}

// The neck of a bottle is raised beyond the end of its wall. One with a longer wall tells what must come of it.
TEST_F(FreeForm, RollsOnWhereSurfacesEnd) {
  // The profile has to pass through radius 15 at z = 0 and 14 at z = 50, where the rings bound the
  // wall. A profile that runs on further gives the same body on a longer surface.
  const auto bottle = [](const CurvePtr& profile) {
    NetBuilder builder(BX::BodyType::Solid);
    builder.Face(MakePlane({{}, -kUp}), true, {{builder.Ring({}, 15, false)}});
    builder.Face(MakePlane({{0, 0, 50}, kUp}), true, {{builder.Ring({0, 0, 50}, 14)}});
    builder.Face(MakeSpun(profile, {}, kUp), false, {{builder.Ring({}, 15)}, {builder.Ring({0, 0, 50}, 14, false)}});
    const int body = builder.Commit();
    EXPECT_TRUE(RoundEdges(body, {{14, 0, 50}}, 1));
    return body;
  };
  const auto raise = [](const Part& part) {
    return Change({{part.Face({0, 0, 50}), Offset(1)}, {FilletOf(part.body), Blended()}});
  };
  const CurvePtr profile =
      MakeBCurve({3, {0, 0, 0, 0, 1, 1, 1, 1}}, {{15, 0, 0}, {22, 0, 15}, {20, 0, 35}, {14, 0, 50}});
  // The profile goes on to parameter 1.5 instead of 1, so this wall need not be extended when the
  // top goes up. Its volume is what the short one is held to.
  const Part longer{bottle(MakeExtended(profile, {0, 1.5})), {}};
  EXPECT_EQ(0, raise(longer));
  Expect({"bottle", [&] { return bottle(profile); }, raise, 4, Volume(longer.body)});
}

// The round edge comes to lie beyond the end of the wave, or gets longer over it. A plate made as large tells what must
// come of it.
TEST_F(FreeForm, RollsOnWhereTheWaveEnds) {
  // Large enough for the bigger plates: the round edge is looked up on it at x = 130 as well as at
  // x = 100.
  const SurfacePtr wave = MakeExtended(MakeWave(), {{-20, 200}, {-20, 200}});
  const auto rounded = [&](double x, double y) {
    const int body = MakeWavyPlate({.x = x, .y = y});
    EXPECT_TRUE(RoundEdges(body, {wave->Point({x, 30})}, 2));
    return body;
  };
  const struct {
    const char* what;
    Vec3 side, way;
  } cases[] = {{"beyond", {100, 30, 5}, {30, 0, 0}}, {"longer", {50, 60, 5}, {0, 30, 0}}};
  for (const auto& [what, side, way] : cases) {
    const auto drag = [&](const Part& part) {
      // The difference of two moved points turns the way with the part but drops the shift of the
      // origin.
      const Transform move = Transform::Translation(part.placed.Point(way) - part.placed.Point({}));
      return Change({{part.Face(side), Transformed(move)}, {FilletOf(part.body), Blended()}});
    };
    // One case moves the side with the round edge from x = 100 to 130. The other moves the side at
    // y = 60 to 90, so that edge becomes 30 longer.
    Expect({what, [&] { return rounded(100, 60); }, drag, 7, Volume(rounded(100 + way.x, 60 + way.y))});
  }
}

// Away from their own axis, walls of turned parts become wider. One made wider tells what must come of it.
TEST_F(FreeForm, WidensTurnedWalls) {
  const CurvePtr profile =
      MakeBCurve({3, {0, 0, 0, 0, 1, 1, 1, 1}}, {{15, 0, 0}, {22, 0, 15}, {20, 0, 35}, {14, 0, 50}});
  const auto bottle = [&](double by) {
    NetBuilder builder(BX::BodyType::Solid);
    const double foot = 15 + by, neck = 14 + by;
    const Vec3 shoulder{0, 0, 50}, end{0, 0, 60};
    builder.Face(MakePlane({{}, -kUp}), true, {{builder.Ring({}, foot, false)}});
    // Shifting the profile away from the axis before it is spun widens the wall by the same amount
    // at every height.
    builder.Face(MakeSpun(profile->Transformed(Transform::Translation({by, 0, 0})), {}, kUp), false,
                 {{builder.Ring({}, foot)}, {builder.Ring(shoulder, neck, false)}});
    builder.Face(MakeCylinder(Frame(), neck), true, {{builder.Ring(shoulder, neck)}, {builder.Ring(end, neck, false)}});
    builder.Face(MakePlane({end, kUp}), true, {{builder.Ring(end, neck)}});
    return builder.Commit();
  };
  const int body = bottle(0);
  std::vector<Wish> wishes;
  // One place on the neck and one on the spun wall. Both go in one change, as they share the ring
  // at the shoulder, which has to widen with them.
  for (const Vec3& place : {Vec3{14, 0, 55}, profile->Point(0.5)}) {
    wishes.push_back({FaceAt(body, place), Radiated({}, 2)});
  }
  EXPECT_EQ(0, Change(wishes));
  EXPECT_NEAR(Volume(bottle(2)), Volume(body), 1e-4);
}

// A sheet of several spans, each point of which moves along its normal.
TEST_F(FreeForm, OffsetsOpenSheets) {
  const SurfacePtr wave = MakeWave();
  // An edge of the sheet is where an upright plane through both corners cuts the wave. Both
  // corners must lie on the first piece of that cut.
  const auto cut = [&](NetBuilder& builder, const Vec3& from, const Vec3& to) {
    const Vec3 way = to - from;
    const Meeting meeting = IntersectSurfaces(wave, MakePlane({from, Unit({way.y, -way.x, 0})}));
    const CurvePtr& curve = meeting.pieces.at(0).curve;
    // The cut may run either way, so the range is put in ascending order and the comparison tells
    // the direction from corner to corner.
    const double a = curve->Nearest(from), b = curve->Nearest(to);
    return builder.Along(curve, {std::min(a, b), std::max(a, b)}, a < b);
  };
  const double by = 0.1;
  const SurfacePtr offset = MakeOffset(wave, by);
  // The stretch of area at a place of the offset surface. Points moved along their normals keep
  // their parameters, so integrating it over the same 100 by 60 gives the area expected.
  const auto elementAt = [&](double x, double y) {
    Jet jet;
    offset->Evaluate({x, y}, 1, jet);
    return Length(Cross(jet.u, jet.v));
  };
  const double area =
      Integral(0, 100, 100, [&](double x) { return Integral(0, 60, 60, [&](double y) { return elementAt(x, y); }); });
  Expect({"sheet",
          [&] {
            NetBuilder builder(BX::BodyType::Sheet);
            const Vec3 c[] = {OnWave(0, 0), OnWave(100, 0), OnWave(100, 60), OnWave(0, 60)};
            NetBuilder::Fins fins;
            for (int i = 0; i < 4; ++i) fins.push_back(cut(builder, c[i], c[(i + 1) % 4]));
            builder.Face(wave, true, {fins});
            return builder.Commit();
          },
          [&](const Part& part) {
            return Change({{part.Face(OnWave(50, 30)), Offset(by)}});
          },
          1, area});
}

// The surface ends with the sheet.
TEST_F(FreeForm, FollowsItsBorder) {
  const CurvePtr arch = MakeBCurve({2, {0, 0, 0, 1, 1, 1}}, {{0, 0, 0}, {0, 30, 5}, {0, 60, 0}});
  const CurvePtr border = arch->Transformed(Transform::Translation({100, 0, 0}));
  const Interval whole = arch->Parameters();
  // The arch is moved square to its own plane, so the sheet's area is this length times the
  // distance: 100 before the edit and 110 after.
  const double width = arch->ArcLength(whole);
  Expect({"sheet",
          [&] {
            NetBuilder builder(BX::BodyType::Sheet);
            const SurfacePtr surface = MakeRuled(*arch, whole, *border, whole);
            // The face is made to look up whichever way the ruled surface runs, to agree with a
            // loop that is counter-clockwise from above.
            builder.Face(surface, surface->Normal({0.5, 0.5}).z > 0,
                         {{builder.Straight({0, 0, 0}, {100, 0, 0}), builder.Along(border, whole),
                           builder.Straight({100, 60, 0}, {0, 60, 0}), builder.Along(arch, whole, false)}});
            return builder.Commit();
          },
          [](const Part& part) {
            // The middle pole is 5 high, but the arch reaches only half of that at its middle,
            // hence 2.5.
            int edge = EdgeAt(part.body, part.placed.Point({100, 30, 2.5})), use = KYM::EdgeUse::Must;
            int motion = MakeMotion(Transform::Translation(part.placed.Vector({10, 0, 0})));
            BX_ENTITY_array_s edges{&edge, 1};
            KYM_FACE_change_o_s options;
            options.edgeChangeCount = 1, options.edges = &edges, options.transforms = &motion, options.uses = &use;
            // The face itself asks for no change. Just its edge is moved, by 10, and the surface
            // has to be continued to reach it. The options point at locals, which must last until
            // the call returns.
            return Change({{part.Face({50, 30, 2.5}), {.token = KYM::Change::None}}}, nullptr, &options);
          },
          1, 110 * width});
}

}  // namespace
