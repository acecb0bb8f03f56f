// Solids that are joined and cut: what one way gives must agree with the other ways.
#include "Changing.h"
#include "support/FoldedSheets.h"

using namespace kernel;

namespace {

class Solids : public KernelTest {};

// One closed surface, and another one about a hollow within it.
std::function<int()> Closed(const SurfacePtr& outer, const SurfacePtr& hollow = nullptr) {
  // Each call commits a new body, as a paste changes the one it is given. The empty list of loops
  // makes a face of the whole surface. The hollow's face gets the opposite flag, since the
  // material lies outside it and not within.
  return [=] {
    NetBuilder builder(BX::BodyType::Solid);
    builder.Face(outer, true, {});
    if (hollow) builder.Face(hollow, false, {});
    return builder.Commit();
  };
}
std::function<int()> RoundBlock(const Vec3& size, double radius) {
  return [=] {
    const int body = MakeBlock(size.x, size.y, size.z);
    std::vector<Vec3> edges;
    // Each of the four pairs a, b gives the middle of one edge along x, one along y and one along
    // z, twelve in all. For a block of 40 x 30 x 20, a = 1 and b = 0 give (20, 30, 0), (40, 15, 0)
    // and (40, 0, 10).
    for (const double a : {0, 1})
      for (const double b : {0, 1}) {
        edges.push_back({size.x / 2, a * size.y, b * size.z});
        edges.push_back({a * size.x, size.y / 2, b * size.z});
        edges.push_back({a * size.x, b * size.y, size.z / 2});
      }
    EXPECT_TRUE(RoundEdges(body, edges, radius));
    return body;
  };
}

// No volume is worked out by hand here. The join must be the same whichever body is the target,
// and must equal either body plus what the other keeps when the first is cut from it.
TEST_F(Solids, AgreeOnWhatTheyHaveInCommon) {
  const auto ball = [](double radius) { return MakeSphere(Frame(), radius); };
  const auto folded = [] { return MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}}); };
  const auto slot = [] { return MakeBlock(20, 12, 11); };
  const struct {
    const char* what;
    // Makers and not bodies, since a paste changes its target: each of the four pastes starts from
    // a fresh pair.
    std::function<int()> first, second;
    Transform at;  // of the second
  } cases[] = {
      {"a hollow right inside the other", [] { return MakeBlock(40, 30, 30); }, Closed(ball(9), ball(4)),
       Transform::Translation({5, 15, 15})},
      {"walls that cross twice", Closed(ball(10.6), ball(2.2)), Closed(ball(10.2), ball(4.2)),
       Transform::Translation({-6.75, -12.04, 4.47})},
      {"rings that hang in each other", Closed(MakeTorus(Frame({}, {0.89, 0.09, -0.45}), 7.1, 4.8)),
       Closed(MakeTorus(Frame({}, {0.38, -0.02, 0.92}), 9.4, 4.7)), Transform::Translation({8.2, 3.2, -4.9})},
      // Its end touches the other wall, and the rim there leaves that as slowly as a curve of the fourth order.
      {"a rim that touches a wall", [] { return MakeCylinder(6, 12); }, [] { return MakeCylinder(5, 10); },
       Transform::Rotation({}, {1, 0, 0}, -kPi / 2).Then(Transform::Translation({5, -6, 10}))},
      // The planes beside its edge would meet the line where the other's top becomes round, close to each other.
      {"a round edge over a round edge", RoundBlock({40, 30, 20}, 1), RoundBlock({20, 20, 20}, 1),
       Transform::Rotation({}, {0, 1, 0}, -kPi / 4)
           .Then(Transform::Rotation({0, 5, 0}, {1, 0, 0}, -0.3))
           .Then(Transform::Translation({20, -4, 19.999}))},
      {"a wall just before a bend", folded, slot, Transform::Translation({79.998, 20, -3})},
      {"a wall just behind where a bend begins", folded, slot, Transform::Translation({80.0015, 20, -3})},
      {"a wall a hair behind where a bend begins", folded, slot, Transform::Translation({80.0004, 20, -3})},
  };
  for (const auto& c : cases) {
    // The second body is moved before the roles are given out. So both lie alike to each other
    // whichever is the target, and the paste needs no motion of its own.
    const auto combined = [&](bool isTurned, int type) {
      const int first = c.first(), second = c.second();
      MoveBody(second, c.at);
      KYM_BODY_paste_o_s options;
      options.type = type;
      const int target = isTurned ? second : first;
      EXPECT_EQ(0, KYM_BODY_paste(target, isTurned ? first : second, 0, &options, nullptr)) << c.what;
      return Volume(target);
    };
    // The tolerance is relative, as the cases differ in size. The first block of 36000, with a
    // ball that sticks out of it by 4, gives about 36385, so 0.036 is allowed.
    const double both = combined(false, KYM::PasteType::Add), slip = 1e-6 * both;
    EXPECT_NEAR(both, combined(true, KYM::PasteType::Add), slip) << c.what;
    EXPECT_NEAR(both, Volume(c.second()) + combined(false, KYM::PasteType::Subtract), slip) << c.what;
    EXPECT_NEAR(both, Volume(c.first()) + combined(true, KYM::PasteType::Subtract), slip) << c.what;
  }
}

// A drag may bring a face to where it touches another one, since it must be able to pass; a cut or a join may not.
TEST_F(Solids, TouchThemselvesByNoCutOrJoin) {
  const auto block = [] { return MakeBlock(); };
  const auto pin = [] { return MakeCylinder(5, 10); };
  const auto ball = Closed(MakeSphere(Frame(), 5));
  const auto wedge = [] { return MakeProfile({{0, 0}, {10, 10}, {-10, 10}}); };
  const auto angle = [] { return MakeProfile({{0, 0}, {100, 0}, {100, 20}, {10, 20}, {10, 40}, {0, 40}}); };
  const auto pocketed = [] { return MakePlate({.pockets = {{25, 30, 10, 20, 10}}}); };
  const auto at = Transform::Translation;
  const Transform level = Transform::Rotation({}, {0, 1, 0}, kPi / 2);
  constexpr int kCut = KYM::PasteType::Subtract, kJoin = KYM::PasteType::Add;
  // Hands the body back so that a call can serve as the start of the next one. It expects success,
  // as it makes only what the cases start from.
  const auto pasted = [](int body, int tool, const Transform& place, int type) {
    KYM_BODY_paste_o_s options;
    options.type = type;
    EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(place), &options, nullptr));
    return body;
  };
  const auto ring = [&] { return pasted(MakeCylinder(5, 20), MakeCylinder(3, 20), {}, kCut); };
  const auto hook = [&] {  // prolongs a side, and reaches back to it with a pin
    // At its place in the case the arm runs beside the block, and the pin's axis stands at y = -5.
    // With a radius of 5 it reaches y = 0 and touches the side there in a line.
    const int body = pasted(MakeBlock(20, 60, 20), MakeBlock(20, 15, 5), at({0, -15, 15}), kJoin);
    pasted(body, MakeBlock(60, 9, 5), at({-50, -15, 15}), kJoin);
    return pasted(body, MakeCylinder(5, 16), at({-50, -5, 1}), kJoin);
  };
  const auto dragged = [&] {  // a hollow that has come to touch the bottom
    // The hollow lies between x = 20 and 30 and between z = 5 and 15, closed on all sides. Its
    // wall and both ends go down by 5 together, which brings its lowest line to z = 0.
    const int body = pasted(MakeBlock(), pin(), level.Then(at({20, 30, 10})), kCut);
    std::vector<Wish> wishes;
    for (const Vec3& p : {Vec3{25, 30, 15}, Vec3{20, 30, 10}, Vec3{30, 30, 10}})
      wishes.push_back({FaceAt(body, p), Moved(0, 0, -5)});
    EXPECT_EQ(0, Change(wishes));
    return body;
  };
  // The pin's volume, 5 x 5 x 10 x pi.
  const double volume = 250 * kPi;
  const struct {
    const char* what;
    std::function<int()> body, tool;
    Transform at;
    int type;
    double growth = 0;  // 0: refused
  } cases[] = {
      {"blind hole at a side", block, pin, at({5, 30, 10}), kCut},
      {"blind hole a hair from a side", block, pin, at({5.001, 30, 10}), kCut, -volume},
      {"hollow over the bottom", block, pin, level.Then(at({20, 30, 5})), kCut},
      {"ring-shaped groove at a side", block, ring, at({5, 30, 0}), kCut},
      {"groove down to the bottom", block, wedge, at({50, 0, 0}), kCut},
      {"bore through a bar, level with its wall", [] { return MakeCylinder(20, 40); }, pin,
       level.Then(at({-5, 15, 20})), kCut},
      {"boss at a higher wall", angle, pin, at({15, 30, 20}), kJoin},
      {"pin beside a side", block, pin, at({-5, 30, 5}), kJoin},
      {"hook round an end", block, hook, at({100, 0, 0}), kJoin},
      {"ball on the top", block, ball, at({50, 30, 25}), kJoin},
      {"balls", ball, ball, at({10, 0, 0}), kJoin},
      {"round end of a pocket", pocketed, pin, at({25, 40, 10}), kCut, -volume / 2},
      {"more of a bottom that is touched", dragged, block, at({100, 0, 0}), kJoin, 120000},
  };
  // Each case is run a second time about a skew axis, so that no answer rests on faces that are
  // square to the axes.
  const Transform aslant = Transform::Rotation({}, Unit({1, 2, 3}), 0.7);
  for (const auto& c : cases)
    for (const Transform& place : {Transform(), aslant}) {
      const int body = c.body(), tool = c.tool();
      // The tool goes to its place beside the body first and is then turned along with it. The
      // other order would change how the two lie to each other.
      MoveBody(body, place), MoveBody(tool, c.at.Then(place));
      const double before = Volume(body);
      KYM_BODY_paste_o_s options;
      options.type = c.type;
      // A growth of zero stands for a refusal and is also the right difference below, since a
      // refused paste leaves the volume as it was.
      EXPECT_EQ(c.growth ? 0 : KYM::Error::Clash, KYM_BODY_paste(body, tool, 0, &options, nullptr)) << c.what;
      EXPECT_NEAR(c.growth, Volume(body) - before, 1e-6) << c.what;
    }

  // The groove's lowest line is at z = 10, just where the raised bottom comes to lie.
  const int grooved = MakeProfile({{0, 0}, {100, 0}, {100, 20}, {60, 20}, {50, 10}, {40, 20}, {0, 20}});
  const std::vector<Wish> raised{{FaceAt(grooved, {50, 30, 0}), Moved(0, 0, 10)}};
  EXPECT_EQ(KYM::Error::Clash, Change(raised)) << "an edge would lie within a face";
}

// Each lies outside the other, though ways out of both may lead past the other one first.
TEST_F(Solids, HangInEachOtherAsLinksOfAChain) {
  const Vec3 up{0, 0, 1}, across{0, 1, 0};
  // The whole division gives the first ring's turn and the remainder the second's, in eighths of a
  // turn: i = 13 means 45 and 225 degrees. A ring turned about its own axis keeps its shape, so
  // the same answer is due each time.
  for (int i = 0; i < 64; ++i) {
    const Frame first({}, up, Frame({}, up).Around(i / 8 * kPi / 4));
    // The centre line of this ring stays 12 away from that of the first one, more than twice 4.4.
    // A gap of 3.2 is left, so the joined volume is just twice that of one ring.
    const Frame second({12, 0, 0}, across, Frame({}, across).Around(i % 8 * kPi / 4));
    const int body = Closed(MakeTorus(first, 12, 4.4))();
    const double volume = Volume(body);
    KYM_BODY_paste_o_s join;
    join.type = KYM::PasteType::Add;
    EXPECT_EQ(0, KYM_BODY_paste(body, Closed(MakeTorus(second, 12, 4.4))(), 0, &join, nullptr)) << i;
    EXPECT_NEAR(2 * volume, Volume(body), 1e-6) << i;
  }
}

}  // namespace
