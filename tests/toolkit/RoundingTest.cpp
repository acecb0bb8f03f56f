#include "Changing.h"
#include "adaptors/RoundedProfile.h"
#include "support/Turned.h"

using namespace kernel;

namespace {

class RoundingTest : public KernelTest {};

TEST_F(RoundingTest, MeetsAtCornersAndRunsRound) {
  const double r = 5, off = r * r * (1 - kPi / 4);  // what one fillet takes off its length
  // Where two meet, and three: the cube of a corner less what is left of it, against the ends of the fillets alone.
  const double mitre = r * r * r * (5.0 / 3 - kPi / 2), corner = r * r * r * (1 - kPi / 6);
  const auto block = [] { return MakeBlock(); };
  const auto pin = [] { return MakePlate({.roundBosses = {{50, 30, 20, 15}}}); };
  // Sixteen sides 10 long, and the middles of the edges behind.
  const double corners = 5 / std::sin(kPi / 16), sides = 5 / std::tan(kPi / 16);
  std::vector<std::array<double, 2>> outline;
  std::vector<Vec3> rim;
  for (int i = 0; i < 16; ++i) {
    const double at = i * kTurn / 16, middle = at + kTurn / 32;
    outline.push_back({31 + corners * std::cos(at), 17 + corners * std::sin(at)});
    rim.push_back({31 + sides * std::cos(middle), 60, 17 + sides * std::sin(middle)});
  }
  const auto prism = [&] { return MakeProfile(outline); };
  // A fillet round a pin, by the way of its section's centre of mass.
  const double square = r / 2, quarter = r * (1 - 4 / (3 * kPi));
  const double shift = (r * r * square - kPi / 4 * r * r * quarter) / off;
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<Vec3> edges;
    double change;
    int faces;
  } cases[] = {
      {"one edge", block, {{100, 30, 20}}, -60 * off, 7},
      {"two that meet", block, {{100, 30, 20}, {50, 0, 20}}, -160 * off + mitre, 8},
      {"three that meet", block, {{100, 30, 20}, {50, 0, 20}, {100, 0, 10}}, -(180 - 3 * r) * off - corner, 10},
      {"round the top", block, {{100, 30, 20}, {50, 0, 20}, {0, 30, 20}, {50, 60, 20}}, -320 * off + 4 * mitre, 10},
      {"round a prism", prism, rim, -160 * off + 16 * std::tan(kPi / 16) * mitre, 34},
      {"foot of a pin", pin, {{70, 30, 20}}, off * kTurn * (20 + shift), 9},
      {"end of a pin", pin, {{70, 30, 35}}, -off * kTurn * (20 - shift), 9},
  };
  for (const auto& c : cases) {
    const int body = c.make();
    const double before = Volume(body);
    EXPECT_TRUE(RoundEdges(body, c.edges, r)) << c.what;
    EXPECT_NEAR(before + c.change, Volume(body), 1e-5) << c.what;
    int count = 0;
    EXPECT_EQ(0, BX_BODY_ask_faces(body, &count, nullptr));
    EXPECT_EQ(c.faces, count) << c.what;
  }
  // The sides of a slot run smoothly into its ends, and so do their fillets.
  for (const double radius : {1.0, 1.5, 4.0}) {
    const int slot = MakeSlotted(-5);
    const double before = Volume(slot), section = off * radius * radius / (r * r);
    EXPECT_TRUE(RoundEdges(slot, {{50, 25, 20}, {50, 35, 20}, {35, 30, 20}, {65, 30, 20}}, radius)) << radius;
    EXPECT_NEAR(before - section * (40 + kTurn * (5 + shift * radius / r)), Volume(slot), 1e-5) << radius;
  }
  const int tight = MakeBlock();
  EXPECT_FALSE(RoundEdges(tight, {{100, 30, 20}}, 25));
}

// Both cut their corner as far as if they were alone, also where the end of a smaller one lies wholly in the way of the
// larger one.
TEST_F(RoundingTest, MeetsFilletsOfOtherRadii) {
  const Vec3 size{100, 60, 20};
  const auto edgeAt = [&](int corner, int axis) {
    Vec3 middle;
    for (int i = 0; i < 3; ++i) middle[i] = i == axis ? size[i] / 2 : corner >> i & 1 ? size[i] : 0;
    return middle;
  };
  const auto depth = [](double radius, double t) { return radius - std::sqrt(t * (2 * radius - t)); };
  const double section = 1 - kPi / 4;
  for (const double small : {1.0, 3.0}) {
    const double large = 6;
    double common = 0;  // what both cut, layer by layer
    constexpr int kLayers = 1000;
    for (int i = 0; i < kLayers; ++i) {
      const double turn = (i + 0.5) * kPi / 2 / kLayers, t = small * (1 - std::cos(turn));
      common += depth(small, t) * depth(large, t) * small * std::sin(turn) * kPi / 2 / kLayers;
    }
    for (int corner = 0; corner < 8; ++corner)
      for (int first = 0; first < 3; ++first)
        for (const int second : {(first + 1) % 3, (first + 2) % 3}) {
          const int block = MakeBlock(size.x, size.y, size.z);
          const double cut = section * (small * small * size[first] + large * large * size[second]) - common;
          EXPECT_TRUE(RoundEdges(block, {edgeAt(corner, first)}, small));
          EXPECT_TRUE(RoundEdges(block, {edgeAt(corner, second)}, large)) << small << ' ' << corner << first << second;
          EXPECT_NEAR(120000 - cut, Volume(block), 1e-3) << small << ' ' << corner << first << second;
        }
  }
  std::set<int> volumes;
  for (std::array order{0, 1, 2}; volumes.empty() || std::ranges::next_permutation(order).found;) {
    const int block = MakeBlock();
    for (const int axis : order) EXPECT_TRUE(RoundEdges(block, {edgeAt(5, axis)}, std::array{3, 4, 7}[axis]));
    volumes.insert(static_cast<int>(Volume(block)));
  }
  EXPECT_EQ(1, std::ssize(volumes));
}

// A step down to z = 12 with two fillets that run into each other: one stays, and the other rolls on it.
TEST_F(RoundingTest, FollowsOneOfTwoThatRestOnEachOther) {
  const double r = 5, low = 12 + r, centre = 50 + std::sqrt(96.0);  // of the lower one
  const auto makeStep = [&](double top) {
    const double high = top - r, other = centre - std::sqrt(4 * r * r - (high - low) * (high - low));
    return MakeRoundedProfile({{0, 0},
                               {100, 0},
                               {100, 12},
                               {centre, 12, -1, centre, low},
                               {(centre + other) / 2, (low + high) / 2, 1, other, high},
                               {other, top},
                               {0, top}},
                              60);
  };
  for (const double way : {1e-6, 1.0, -3.0}) {
    const int step = makeStep(20), upper = FaceAt(step, {53, 30, 19}), lower = FaceAt(step, {centre - 3, 30, 13});
    EXPECT_EQ(0, Change({{TopFace(step), Moved(0, 0, way)}, {upper, Blended()}, {lower, Blended()}})) << way;
    EXPECT_NEAR(Volume(makeStep(20 + way)), Volume(step), 1e-6) << way;
  }
}

// Round the floor of a pocket, or the top of a boss. A ball has room in corners that are rounder than itself; into
// others its fillets run as they are, in whatever order they came.
TEST_F(RoundingTest, CornersMayBeSmallerThanWhatRunsRound) {
  const double half = std::sqrt(0.5), rim = 2;
  for (const bool isBoss : {false, true}) {
    const PlateShape::Step step{50, 30, 40, 24, 12};
    const PlateShape shape = isBoss ? PlateShape{.bosses = {step}} : PlateShape{.pockets = {step}};
    const double middle = isBoss ? 25 : 15, end = isBoss ? 32 : 8;
    const auto round = [&](double corner, bool isCornerFirst) {
      const int body = MakePlate(shape);
      std::vector<Vec3> posts, edges{{30, 30, end}, {70, 30, end}, {50, 18, end}, {50, 42, end}};
      const double inwards = corner * (1 - half);
      for (const double x : {30.0, 70.0})
        for (const double y : {18.0, 42.0}) {
          posts.push_back({x, y, middle});
          if (isCornerFirst)
            edges.push_back({x < 50 ? x + inwards : x - inwards, y < 30 ? y + inwards : y - inwards, end});
        }
      EXPECT_TRUE(RoundEdges(body, isCornerFirst ? posts : edges, isCornerFirst ? corner : rim));
      EXPECT_TRUE(RoundEdges(body, isCornerFirst ? edges : posts, isCornerFirst ? rim : corner));
      return body;
    };
    const int wide = round(5, true), narrow = round(1, false);
    const double wideVolume = Volume(wide), narrowVolume = Volume(narrow);
    double radius = 5;
    for (const double next : {1.0, 1.5, 5.0, 1.0}) {
      std::vector<Wish> wishes;
      const double inwards = radius * (1 - half);
      for (const double x : {30 + inwards, 70 - inwards})
        for (const double y : {18 + inwards, 42 - inwards})
          wishes.push_back({FaceAt(wide, {x, y, middle}), Blended(next)});
      EXPECT_EQ(0, Change(wishes)) << isBoss << next;
      radius = next;
      if (next == 5) {
        EXPECT_NEAR(wideVolume, Volume(wide), 1e-4) << isBoss;
      }
    }
    EXPECT_NEAR(narrowVolume, Volume(wide), 1e-4) << isBoss;
  }
}

// However small it becomes, a corner turns the fillet that runs round it the same way.
TEST_F(RoundingTest, RunsRoundCornersThatShrink) {
  const auto inwards = [](double corner) { return corner * (1 - std::sqrt(0.5)); };
  const auto make = [&](double corner) {
    const int body = MakeBlock();
    EXPECT_TRUE(RoundEdges(body, {{100, 0, 10}}, corner));
    EXPECT_TRUE(RoundEdges(body, {{50, 0, 20}, {100 - inwards(corner), inwards(corner), 20}, {100, 30, 20}}, 1.8));
    return body;
  };
  for (const double corner : {4.0, 2.5, 2.0, 8.0}) {
    const int body = make(5), post = FaceAt(body, {100 - inwards(5), inwards(5), 10});
    std::vector<Wish> wishes = WithBlends(body, {TopFace(body), {.token = KYM::Change::None}});
    std::ranges::find(wishes, post, &Wish::face)->change = Blended(corner);
    EXPECT_EQ(0, Change(wishes));
    EXPECT_NEAR(Volume(make(corner)), Volume(body), 1e-5) << corner;
  }
}

// A rib runs into a round boss, with a thin foot round both. The fillets between them slide along the boss, farther
// than the foot is thick.
TEST_F(RoundingTest, FollowsARibAlongARoundBoss) {
  const double radius = 1.3;
  const auto make = [&](double width) {
    const int body = MakePlate({.roundBosses = {{30, 30, 10, 12}}}), rib = MakeBlock(70, width, 8);
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Add;
    const int place = MakeMotion(Transform::Translation({30, 33 - width, 20}));
    EXPECT_EQ(0, KYM_BODY_paste(body, rib, place, &options, nullptr));
    std::vector<Vec3> upright, foot{{20, 30, 20}, {80, 33, 20}, {80, 33 - width, 20}};
    for (const double side : {3.0, 3 - width}) {
      const double out = side > 0 ? 1 : -1, aside = side + out * radius;
      const double along = std::sqrt((10 + radius) * (10 + radius) - aside * aside);
      const Vec3 towardsBoss = Unit({-along, -aside, 0});
      upright.push_back({30 + std::sqrt(100 - side * side), 30 + side, 24});
      foot.push_back(Vec3{30 + along, 30 + aside, 20} + radius * Unit(towardsBoss + Vec3{0, -out, 0}));
    }
    EXPECT_TRUE(RoundEdges(body, upright, radius));
    EXPECT_TRUE(RoundEdges(body, foot, 0.9));
    return body;
  };
  for (const double way : {1.7, 3.5}) {
    const int body = make(6);
    EXPECT_EQ(0, Change(WithBlends(body, {FaceAt(body, {80, 27, 25}), Moved(0, -way, 0)}))) << way;
    EXPECT_NEAR(Volume(make(6 + way)), Volume(body), 1e-4) << way;
  }
}

// The fillet of one corner goes, and those that ran round it meet there, alone or with others all round the top.
TEST_F(RoundingTest, MeetsWhereACornerIsSharpAgain) {
  const std::vector<std::array<double, 2>> corners{{100, 0}, {0, 0}, {0, 60}, {100, 60}};
  const auto at = [&](int corner, double radius, double z) {
    const auto [x, y] = corners[corner];
    const double inwards = radius * (1 - std::sqrt(0.5));
    return Vec3{std::abs(x - inwards), std::abs(y - inwards), z};
  };
  for (const double radius : {3.0, 5.0})
    for (const bool isRingOfRounds : {false, true}) {
      const auto make = [&](int first) {
        const int body = MakeBlock();
        std::vector<Vec3> posts, rim{{50, 0, 20}, {100, 30, 20}, {50, 60, 20}, {0, 30, 20}};
        for (int i = first; i < (isRingOfRounds ? 4 : 1); ++i) {
          posts.push_back({corners[i][0], corners[i][1], 10});
          rim.push_back(at(i, radius, 20));
        }
        EXPECT_TRUE(posts.empty() || RoundEdges(body, posts, radius));
        EXPECT_TRUE(RoundEdges(body, rim, 2));
        return body;
      };
      const int body = make(0), post = FaceAt(body, at(0, radius, 10));
      EXPECT_EQ(0, KYM_FACE_delete(1, &post, nullptr, nullptr)) << radius << isRingOfRounds;
      EXPECT_NEAR(Volume(make(1)), Volume(body), 1e-5) << radius << isRingOfRounds;
    }
}

// A boss and its fillets change alike whether their faces are whole or in halves, and so do its sharp rims.
TEST_F(RoundingTest, GoesRoundInHalves) {
  enum { Wall, Radii, Rims };
  for (const int edit : {Wall, Radii, Rims}) {
    double volumes[2];
    for (const bool inHalves : {false, true}) {
      int body = MakePlate({.roundBosses = {{50, 30, 10, 15}}});
      if (edit != Rims) {
        ASSERT_TRUE(RoundEdges(body, {{60, 30, 20}}, 2) && RoundEdges(body, {{60, 30, 35}}, 1));
      }
      if (inHalves) InHalves(body);
      if (edit == Rims) {
        std::vector<Vec3> rims{{50, 20, 20}, {50, 20, 35}};
        if (inHalves) rims.insert(rims.end(), {{50, 40, 20}, {50, 40, 35}});
        EXPECT_TRUE(RoundEdges(body, rims, 1.5)) << inHalves;
      } else {
        const double foot = 12 - std::sqrt(2.0), rim = 9 + std::sqrt(0.5);
        std::vector<Wish> wishes;
        for (const double side : {-1.0, 1.0}) {
          if (!inHalves && side > 0) break;
          const auto at = [&](double radius, double z) { return FaceAt(body, {50, 30 + side * radius, z}); };
          for (const int fillet : {at(foot, 22 - std::sqrt(2.0)), at(rim, 34 + std::sqrt(0.5))})
            wishes.push_back({fillet, Blended(edit == Radii ? 1.5 : 0)});
          if (edit == Wall) wishes.push_back({at(10, 28), Offset(0.5)});
        }
        EXPECT_EQ(0, Change(wishes)) << edit << inHalves;
      }
      volumes[inHalves] = Volume(body);
    }
    EXPECT_NEAR(volumes[0], volumes[1], 1e-5) << edit;
  }
}

// Lines that part a round face stand in nobody's way: of a fillet that follows, of a hole whose mouth comes to cross
// them. What must be whole for it becomes so.
TEST_F(RoundingTest, CrossesTheLinesBetweenHalves) {
  const auto split = [](int face, double u) {
    EXPECT_EQ(0, BX_FACE_split_at_param(face, u, BX::ParamDirection::U, nullptr, nullptr, nullptr, nullptr, nullptr));
  };
  const double half = std::sqrt(0.5);
  for (const double by : {1.0, -1.0}) {
    const int block = MakeFilletBlock(5), side = FaceAt(block, {100, 30, 5});
    split(FaceAt(block, {95 + 5 * half, 30, 15 + 5 * half}), 0.6);
    EXPECT_EQ(0, Change(WithBlends(block, {side, Offset(by)})));
    EXPECT_NEAR(Volume(MakeFilletBlock(5)) + 1200 * by, Volume(block), 1e-6) << by;
  }
  // A shaft with a neck is parted at y = 0, and the hole across it has its axis at y = 3.
  const auto makeShaft = [](double radius) {
    const int shaft = MakeTurned({{20, 0}, {20, 50}, {15, 50}, {15, 60}, {20, 60}, {20, 80}});
    const int tool = MakeCylinder(radius, 80);
    const Transform across = Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(Transform::Translation({-40, 3, 25}));
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Subtract;
    EXPECT_EQ(0, KYM_BODY_paste(shaft, tool, MakeMotion(across), &options, nullptr));
    return shaft;
  };
  for (const double radius : {2.0, 4.0}) {
    const int shaft = InHalves(makeShaft(6 - radius));
    std::map<int, KYM_FACE_change_s> walls;
    for (const double y : {-half, half})
      for (const double z : {-half, half})
        walls[FaceAt(shaft, {0, 3 + (6 - radius) * y, 25 + (6 - radius) * z})] = Offset(6 - 2 * radius);
    std::vector<Wish> wishes;
    for (const auto& [face, change] : walls) wishes.push_back({face, change});
    EXPECT_EQ(0, Change(wishes)) << radius;
    EXPECT_NEAR(Volume(makeShaft(radius)), Volume(shaft), 1e-4) << radius;
  }
}

// Two wishes for a turned part do the same in one call and one by one, whole and in halves.
TEST_F(RoundingTest, IsTheSameAtOnceAsOneByOne) {
  double width = 1.5;
  KYM_FACE_change_blend_o_s options;
  options.form = KYM::CrossSection::Chamfer;
  options.parameterCount = 1, options.parameters = &width;
  options.parameterType = KYM::BlendParameters::EdgeOffsets;
  KYM_FACE_change_s cut = Blended();
  cut.options = &options;
  struct Edit {
    double radius, height;  // a place on the face
    KYM_FACE_change_s change;
  };
  const auto cone = [] { return MakeTurned({{5, 0}, {5, 20}, {1, 24}}); };
  const auto necked = [] { return MakeTurned({{15, 35}, {15, 60}, {13, 62}, {13, 70}, {17, 70}, {17, 90}, {15, 92}}); };
  const auto hole = [] {
    const int body = MakePlate({.holes = {{50, 30, 5}}});
    EXPECT_TRUE(RoundEdges(body, {{55, 30, 0}}, 1.5));
    EXPECT_EQ(0, BX_BODY_transform_2(body, Moved(-50, -30, 0).transform, 0, nullptr, nullptr, nullptr));
    return body;
  };
  const double aside = 1.5 * (1 - std::sqrt(0.5));
  const struct {
    const char* what;
    std::function<int()> make;
    Edit edits[2];
    std::vector<Edit> fillets;
  } cases[] = {
      {"shoulder that turns over",
       [] {
         return MakeShaft({20, 15});
       },
       {{20, 20, Offset(-4)}, {15, 60, Offset(3)}},
       {}},
      {"neck that becomes a collar, and an end that passes its chamfer",
       necked,
       {{5, 92, Offset(-4)}, {13, 66, Offset(3)}},
       {}},
      {"chamfer with a narrow end", cone, {{5, 10, Offset(0.5)}, {3, 22, cut}}, {}},
      {"round hole", hole, {{5, 10, Offset(3)}, {20, 0, Offset(3)}}, {{5 + aside, aside, Blended()}}},
  };
  for (const auto& c : cases) {
    std::optional<double> expected;
    for (const bool inHalves : {false, true})
      for (const bool isAtOnce : {true, false}) {
        const int body = inHalves ? InHalves(c.make()) : c.make();
        const auto add = [&](const Edit& edit, std::map<int, KYM_FACE_change_s>& wishes) {
          for (const double side : {-1.0, 1.0})
            wishes[FaceAt(body, {0, side * edit.radius, edit.height})] = edit.change;
        };
        std::map<int, KYM_FACE_change_s> calls[2];
        for (int i = 0; i < 2; ++i) {
          add(c.edits[i], calls[isAtOnce ? 0 : i]);
          for (const Edit& fillet : c.fillets) add(fillet, calls[i]);
        }
        for (int i = 0; i < (isAtOnce ? 1 : 2); ++i) {
          std::vector<Wish> wishes;
          for (const auto& [face, change] : calls[i]) wishes.push_back({face, change});
          EXPECT_EQ(0, Change(wishes)) << c.what << inHalves << isAtOnce;
        }
        if (!expected) expected = Volume(body);
        EXPECT_NEAR(*expected, Volume(body), 1e-5) << c.what << inHalves << isAtOnce;
      }
  }
}

}  // namespace
