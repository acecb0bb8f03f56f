// Faces that move into others, or out of their body.
#include <cstring>
#include <random>

#include "Changing.h"
#include "kernel/model/Session.h"
#include "kernel/topology/Reach.h"
#include "support/FoldedSheets.h"
#include "support/Turned.h"
#include "toolkit/change/reading/Around.h"
#include "toolkit/change/reading/Depths.h"

using namespace kernel;

namespace {

class Clash : public KernelTest {};

// Of round holes or bosses that overlap: what both cover.
double Lens(double radius, double distance) {
  return 2 * radius * radius * std::acos(distance / 2 / radius) -
         distance / 2 * std::sqrt(4 * radius * radius - distance * distance);
}

const std::vector<Vec3> kBoss = {{20, 30, 25}, {40, 30, 25}, {30, 20, 25}, {30, 40, 25}, {30, 30, 30}};
const std::vector<Vec3> kPocket = {{60, 30, 17}, {80, 30, 17}, {70, 20, 17}, {70, 40, 17}, {70, 30, 15}};

TEST_F(Clash, BottomGoesThroughAllThatABoreIsMadeOf) {
  const int body = InHalves(MakeCounterbored());
  const std::string before = Dump(body, DumpWith::Labels);
  for (const int repair : {KYM::DistantClashes::Refuse, KYM::DistantClashes::Repair}) {
    KYM_FACE_change_o_s options;
    options.distantClashes = repair;
    EXPECT_NE(0, Change({{FaceAt(body, {5, 5, 0}), Moved(0, 0, 60)}}, nullptr, &options));
    EXPECT_EQ(before, Dump(body, DumpWith::Labels));
  }
}

// Ends of one height run into each other, or only touch. Where faces are not to merge each is still there.
TEST_F(Clash, KeepsFacesApartThatHaveComeToOnePlane) {
  const auto round = [] { return MakePlate({.roundBosses = {{30, 30, 10, 10}, {70, 30, 10, 10}}}); };
  const auto square = [] { return MakePlate({.bosses = {{30, 30, 20, 20, 10}, {70, 30, 20, 24, 10}}}); };
  const std::vector<Vec3> wall{{40, 30, 25}}, walls{{40, 30, 25}, {20, 30, 25}, {30, 20, 25}, {30, 40, 25}};
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<Vec3> moved;
    double way, volume;
  } cases[] = {
      {"round ones overlap", round, wall, 25, 120000 + 2000 * kPi - 10 * Lens(10, 15)},
      {"square ones overlap", square, walls, 25, 120000 + 10 * (20 * 20 + 20 * 24 - 5 * 20)},
      {"square ones touch", square, walls, 20, 120000 + 10 * (20 * 20 + 20 * 24)},
  };
  KYM_FACE_change_o_s options;
  options.mergeFaces = 0;
  options.distantClashes = KYM::DistantClashes::Repair;
  for (const auto& c : cases) {
    const int body = c.make(), end = FaceAt(body, {30, 30, 30}), other = FaceAt(body, {70, 30, 30});
    std::vector<Wish> wishes{{end, Moved(c.way, 0, 0)}};
    for (const Vec3& p : c.moved) wishes.push_back({FaceAt(body, p), Moved(c.way, 0, 0)});
    EXPECT_EQ(0, Change(wishes, nullptr, &options)) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-4) << c.what;
    EXPECT_EQ(end, FaceAt(body, {30 + c.way, 30, 30})) << c.what;
    EXPECT_EQ(other, FaceAt(body, {75, 30, 30})) << c.what;
  }
}

// Until the next change, and what is told is still there.
TEST_F(Clash, RefusedChangeSaysWhy) {
  const int body = MakeBlock(), top = TopFace(body), bottom = FaceAt(body, {5, 5, 0});
  KYM_refusal_r_s refusal;
  EXPECT_EQ(KYM::Error::Clash, Change({{top, Moved(0, 0, -25)}}));
  ASSERT_EQ(0, KYM_SESSION_ask_refusal(&refusal));
  EXPECT_STRNE("", refusal.reason);
  const std::set<int> told(refusal.entities, refusal.entities + refusal.count);
  EXPECT_TRUE(told.contains(bottom));
  for (const int entity : told) EXPECT_TRUE(TheModel().IsLive(entity));

  EXPECT_EQ(0, Change({{top, Moved(0, 0, -5)}}));
  ASSERT_EQ(0, KYM_SESSION_ask_refusal(&refusal));
  EXPECT_STREQ("", refusal.reason);
}

TEST_F(Clash, TellsWhatTheDeveloperOfAHostCanMend) {
  const Vec3 top{5, 5, 20}, wall{65, 30, 16}, across{35, 30, 16}, side{100, 30, 10};
  const auto stop = [](int, int, int*, int, int*, int, int*, void*, int* behaviour) {
    *behaviour = KYM::ClashBehaviour::Stop;
  };
  const KYM_FACE_change_o_s automatic, none{.growingFaces = KYM::GrowingFaces::Fail}, stopping{.clash = stop};
  const struct {
    const char* reason;
    Vec3 face;
    KYM_FACE_change_s change;
    const KYM_FACE_change_o_s& options;
    Vec3 told;
  } cases[] = {
      {"forbid", wall, Moved(-35, 0, 0), none, across},
      {"host has stopped", wall, Moved(-35, 0, 0), stopping, across},
      {"lean", side, Tapered(kUp, 1.6, 0), automatic, side},
      {"out of reach", top, Offset(1e9), automatic, top},
  };
  for (const auto& c : cases) {
    const int body = MakePlate({.pockets = {{50, 30, 30, 20, 8}}}), told = FaceAt(body, c.told);
    KYM_FACE_change_s change = c.change;
    int reference = FaceAt(body, top);
    if (change.token == KYM::Change::Taper) change.taper.references = &reference;
    EXPECT_NE(0, Change({{FaceAt(body, c.face), change}}, nullptr, &c.options)) << c.reason;
    KYM_refusal_r_s refusal;
    ASSERT_EQ(0, KYM_SESSION_ask_refusal(&refusal));
    EXPECT_NE(nullptr, std::strstr(refusal.reason, c.reason)) << refusal.reason;
    EXPECT_EQ(1, std::count(refusal.entities, refusal.entities + refusal.count, told)) << c.reason;
  }
}

// The flange is narrower than its side: further in, its bend would tear the base.
TEST_F(Clash, ABendNeedsReliefsToGoInwards) {
  for (const double slits : {0.0, 12.0}) {
    const int body = MakeFoldedSheet(100, 60, {{1, 15, 45, 15, 45, slits}});
    std::vector<Wish> wishes;
    for (const double x : {103.0, 105.0}) wishes.push_back({FaceAt(body, {x, 30, 35}), Moved(-4, 0, 0)});
    for (const double radius : {3.0, 5.0}) {
      const double aside = radius * std::sqrt(0.5);
      wishes.push_back({FaceAt(body, {100 + aside, 30, 5 - aside}), Blended()});
    }
    KYM_refusal_r_s refusal;
    EXPECT_EQ(slits == 0, Change(wishes) != 0);
    ASSERT_EQ(0, KYM_SESSION_ask_refusal(&refusal));
    EXPECT_STREQ(slits == 0 ? "there is no relief beside the bend" : "", refusal.reason);
  }
}

// Nobody has named the other half, nor the end of the shaft.
TEST_F(Clash, HalfAWallTakesNothingAlong) {
  for (const double way : {0.01, 1.5, -3.0}) {
    const int body = InHalves(MakeShaft({10, 15}));
    const std::string before = Dump(body);
    EXPECT_EQ(KYM::Error::Clash, Change({{FaceAt(body, {0, 10, 20}), Moved(way, 0, 0)}})) << way;
    EXPECT_EQ(before, Dump(body)) << way;
  }
}

// Nothing is left of the plate, and the feet of its bosses do not become one.
TEST_F(Clash, ATopDoesNotGoPastTheBottomUnderBosses) {
  const int body = MakePlate({.x = 40, .y = 80, .z = 10, .roundBosses = {{20, 20, 11, 8, 1}, {20, 60, 11, 8}}});
  EXPECT_TRUE(RoundEdges(body, {{31, 20, 10}, {31, 60, 10}}, 1));
  const std::string before = Dump(body);
  const double beside = 12 - std::sqrt(0.5), above = 11 - std::sqrt(0.5);
  EXPECT_EQ(KYM::Error::Clash, Change({{FaceAt(body, {1, 1, 10}), Moved(0, 0, -10.02)},
                                       {FaceAt(body, {20 + beside, 20, above}), Blended()},
                                       {FaceAt(body, {20 + beside, 60, above}), Blended()}}));
  EXPECT_EQ(before, Dump(body));
}

// A side of a fin that goes past the other one takes the fin away, with all fillets.
TEST_F(Clash, NothingIsLeftOfAFinWhoseSidesHavePassed) {
  const int body = MakePlate({.x = 40, .y = 40, .z = 20, .bosses = {{20, 20, 4, 30, 20}}});
  std::vector<Vec3> feet, top;
  for (const int side : {-1, 1})
    for (const double height : {20.0, 40.0}) {
      std::vector<Vec3>& edges = height == 20 ? feet : top;
      edges.push_back({20.0 + 2 * side, 20, height}), edges.push_back({20, 20.0 + 15 * side, height});
    }
  EXPECT_TRUE(RoundEdges(body, feet, 1) && RoundEdges(body, top, 0.5));
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  std::vector<Wish> wishes{{FaceAt(body, {22, 20, 30}), Moved(-5.77, 0, 0)}};
  const double foot = 1 - std::sqrt(0.5), rim = 0.5 * foot;
  for (const Vec3& p : {Vec3{22 + foot, 20, 20 + foot}, {22 - rim, 20, 40 - rim}})
    wishes.push_back({FaceAt(body, p), Blended()});
  EXPECT_EQ(0, Change(wishes, nullptr, &options));
  EXPECT_NEAR(40 * 40 * 20, Volume(body), 1e-6);
}

// A counterbore that has gone aside leaves its plate a ledge under which the bottom must not hang on alone.
TEST_F(Clash, LeavesNothingHangingUnderACounterbore) {
  const int body = MakeCounterbored();
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  const int bottom = FaceAt(body, {5, 5, 0});
  EXPECT_EQ(0,
            Change({{FaceAt(body, {58, 30, 17}), Moved(5, -3.4, 0)}, {FaceAt(body, {56.5, 30, 14}), Moved(5, -3.4, 0)}},
                   nullptr, &options));
  const std::string before = Dump(body);
  EXPECT_EQ(KYM::Error::Clash, Change({{bottom, Moved(0, 0, 16.8)}}, nullptr, &options));
  EXPECT_EQ(before, Dump(body));
}

// The plate leans more than the sides of the sink, which would cut it to its end: the hole is not gone.
TEST_F(Clash, ALeaningPlateDoesNotCloseOverACountersunkHole) {
  const int body = MakePlate({.z = 4, .holes = {{30, 30, 2, 1}}});
  const std::string before = Dump(body);
  const KYM_FACE_change_s leaning = Transformed(Transform::Rotation({0, 0, 2}, {0, 1, 0}, -1));
  EXPECT_NE(0, Change({{FaceAt(body, {5, 5, 4}), leaning}, {FaceAt(body, {5, 5, 0}), leaning}}));
  EXPECT_EQ(before, Dump(body));
}

// There is no way on which a side could have come to lie level over its plate: the boss does not stay alone.
TEST_F(Clash, ASideThatIsLaidAcrossHasPassedNothing) {
  const int body = MakePlate({.bosses = {{30, 30, 20, 20, 10}}});
  const std::string before = Dump(body);
  EXPECT_EQ(KYM::Error::CannotRebuild,
            Change({{FaceAt(body, {100, 30, 10}), Replaced(BX_CLASS_plane, {0, 0, 25}, 0, false)}}));
  EXPECT_EQ(before, Dump(body));
}

// The ends of a base, of its bend and of what stands on it lie in one plane, and nobody has touched them.
TEST_F(Clash, LeavesFacesApartThatLayInOnePlane) {
  const int body = MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}}), tool = MakeCylinder(4, 6);
  KYM_BODY_paste_o_s cut;
  cut.type = KYM::PasteType::Subtract;
  ASSERT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(Transform::Translation({75, 30, -2})), &cut, nullptr));
  const std::set<int> before = EntitiesOf({body});
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  EXPECT_EQ(0, Change({{FaceAt(body, {79, 30, 1}), Moved(22, 0, 0)}}, nullptr, &options));
  EXPECT_TRUE(std::ranges::includes(EntitiesOf({body}), before));
}

// Upwards.
void Drill(int body, const Vec3& foot, double radius) {
  KYM_BODY_paste_o_s cut;
  cut.type = KYM::PasteType::Subtract;
  EXPECT_EQ(0, KYM_BODY_paste(body, MakeCylinder(radius, 8), MakeMotion(Transform::Translation(foot)), &cut, nullptr));
}

// The bend would meet it there if it went on all round. It leaves no step in that, either.
TEST_F(Clash, AHoleThatHasLeftABendIsWhole) {
  for (const auto& [radius, step] :
       {std::pair(4, KYM::TransformStep::None), {3, KYM::TransformStep::None}, {3, KYM::TransformStep::OnAllEdges}}) {
    const int body = MakeFoldedBar();
    const double volume = Volume(body);
    Drill(body, {73, 30, -2}, radius);
    KYM_FACE_change_transform_o_s options;
    options.step = step;
    KYM_FACE_change_s back = Moved(-3, 0, 0);
    back.options = &options;
    EXPECT_EQ(0, Change({{FaceAt(body, {73.0 - radius, 30, 1}), back}}));
    EXPECT_NEAR(2 * radius * radius * kPi, volume - Volume(body), 1e-6) << radius << " " << step;
  }
}

// It touches the bend, cuts it, or leaves nothing of the plate behind it between its sides.
TEST_F(Clash, AHoleComesBackWhereverItHasBeen) {
  const int sheet = MakeProfile({{0, 0}, {50, 0}, {50, 18}, {100, 18}, {100, 20}, {48, 20}, {48, 2}, {0, 2}});
  ASSERT_TRUE(RoundEdges(sheet, {{48, 30, 2}, {50, 30, 18}}, 3) && RoundEdges(sheet, {{50, 30, 0}, {48, 30, 20}}, 5));
  Drill(sheet, {20, 30, -2}, 4);
  const std::string before = Dump(sheet);
  const int wall = FaceAt(sheet, {16, 30, 1});
  for (const double way : {21, 24, 29}) {
    EXPECT_EQ(0, Change({{wall, Moved(way, 0, 0)}})) << way;
    EXPECT_EQ(0, Change({{wall, Moved(-way, 0, 0)}})) << way;
    EXPECT_EQ(before, Dump(sheet)) << way;
  }
}

// It touches the bend, or is cut by that. Nobody has named it.
TEST_F(Clash, ABendGoesOverAHoleAndBack) {
  const auto make = [](double x) {
    const int body = MakeProfile({{0, 0}, {x, 0}, {x, 40}, {x - 2, 40}, {x - 2, 2}, {0, 2}});
    EXPECT_TRUE(RoundEdges(body, {{x - 2, 30, 2}}, 3) && RoundEdges(body, {{x, 30, 0}}, 5));
    Drill(body, {50, 30, -2}, 4);
    return body;
  };
  for (const double x : {59.0, 57.5}) {
    const int body = make(80);
    const std::string before = Dump(body);
    const double half = std::sqrt(0.5);
    const std::vector<int> sides{FaceAt(body, {80, 30, 20}), FaceAt(body, {78, 30, 20})},
        bends{FaceAt(body, {75 + 5 * half, 30, 5 - 5 * half}), FaceAt(body, {75 + 3 * half, 30, 5 - 3 * half})};
    const auto drag = [&](double way) {
      std::vector<Wish> wishes;
      for (const int side : sides) wishes.push_back({side, Moved(way, 0, 0)});
      for (const int bend : bends) wishes.push_back({bend, Blended()});
      return Change(wishes);
    };
    EXPECT_EQ(0, drag(x - 80)) << x;
    EXPECT_NEAR(Volume(make(x)), Volume(body), 1e-6) << x;
    EXPECT_EQ(0, drag(80 - x)) << x;
    EXPECT_EQ(before, Dump(body)) << x;
  }
}

// The way through the base goes on through the hem, which it enters by its end.
TEST_F(Clash, AHoleThatComesToABendStopsBelowAHem) {
  const auto drilledAt = [](double x) {
    const int hem =
        MakeProfile({{0, 0}, {60, 0}, {60, 40}, {48, 40}, {48, 28}, {50, 28}, {50, 38}, {58, 38}, {58, 2}, {0, 2}});
    EXPECT_TRUE(RoundEdges(hem, {{58, 30, 2}, {58, 30, 38}, {50, 30, 38}}, 3) &&
                RoundEdges(hem, {{60, 30, 0}, {60, 30, 40}, {48, 30, 40}}, 5));
    Drill(hem, {x, 30, -2}, 4);
    return hem;
  };
  const int sheet = drilledAt(30);
  EXPECT_EQ(0, Change({{FaceAt(sheet, {34, 30, 1}), Moved(23, 0, 0)}}));
  EXPECT_NEAR(Volume(drilledAt(53)), Volume(sheet), 1e-6);
}

// Below the bend its way would lead along in the base, from one bend to the other.
TEST_F(Clash, AHoleDoesNotRunAlongInItsSheet) {
  const int sheet = MakeFoldedSheet(100, 60, {{1, 0, 60, 0, 60}, {3, 0, 60, 0, 60}});
  const int tool = MakeCylinder(3, 20);
  const Transform place = Transform::Rotation({}, {0, 1, 0}, kPi / 2).Then(Transform::Translation({90, 30, 20}));
  KYM_BODY_paste_o_s cut;
  cut.type = KYM::PasteType::Subtract;
  ASSERT_EQ(0, KYM_BODY_paste(sheet, tool, MakeMotion(place), &cut, nullptr));
  const std::string before = Dump(sheet);
  EXPECT_EQ(KYM::Error::Clash, Change({{FaceAt(sheet, {104, 30, 23}), Moved(0, 0, -16.5)}}));
  EXPECT_EQ(before, Dump(sheet));
}

// A cut-out that is dragged over a bend, or grows over it, is as one that was made there, and goes back: that is no
// clash.
TEST_F(Clash, ACutOutGoesThroughABendAndThePlateBehindIt) {
  const auto rising = [] {
    const double half = std::sqrt(2), inner = 62 - 2 * half;
    const int body = MakeProfile({{0, 0}, {60, 0}, {100, 40}, {100 - half, 40 + half}, {inner, 2}, {0, 2}});
    EXPECT_TRUE(RoundEdges(body, {{inner, 30, 2}}, 3) && RoundEdges(body, {{60, 30, 0}}, 5));
    return body;
  };
  const struct {
    std::function<int()> make;
    double to, more, height;  // the place, and the length of the tool
  } cases[] = {{MakeFoldedBar, 65, 0, 8}, {rising, 52, 0, 50}, {rising, 75, 0, 50}, {rising, 20, 50, 50}};
  for (const auto& c : cases) {
    const auto cutAt = [&](double x, double more) {
      const int body = c.make(), tool = MakeBlock(12 + more, 10, c.height);
      EXPECT_TRUE(RoundEdges(tool, {{0, 0, 4}, {12 + more, 0, 4}, {0, 10, 4}, {12 + more, 10, 4}}, 2));
      KYM_BODY_paste_o_s cut;
      cut.type = KYM::PasteType::Subtract;
      EXPECT_EQ(0, KYM_BODY_paste(body, tool, MakeMotion(Transform::Translation({x, 25, -2})), &cut, nullptr));
      return body;
    };
    const int body = cutAt(20, 0);
    const double volume = Volume(body), in = 2 - std::sqrt(2);
    std::vector<int> left{FaceAt(body, {20, 30, 1})}, right{FaceAt(body, {32, 30, 1})};
    for (const double y : {25 + in, 35 - in})
      left.push_back(FaceAt(body, {20 + in, y, 1})), right.push_back(FaceAt(body, {32 - in, y, 1}));
    const auto drag = [&](double way, double more) {
      std::vector<Wish> wishes;
      for (const int wall : left) wishes.push_back({wall, Moved(way, 0, 0)});
      for (const int wall : right) wishes.push_back({wall, Moved(way + more, 0, 0)});
      return Change(wishes);
    };
    EXPECT_EQ(0, drag(c.to - 20, c.more)) << c.to;
    EXPECT_NEAR(Volume(cutAt(c.to, c.more)), Volume(body), 1e-6) << c.to;
    EXPECT_EQ(0, drag(20 - c.to, -c.more)) << c.to;
    EXPECT_NEAR(volume, Volume(body), 1e-6) << c.to;
  }
}

// The floor of a notch in a flange goes down through the bend and back up. Above that it meets the outer side of the
// bend again, on the other side of its axis.
TEST_F(Clash, ANotchGoesDownIntoABendAndBack) {
  const auto make = [](double floor) {
    const int body = MakeFoldedBar();
    KYM_BODY_paste_o_s cut;
    cut.type = KYM::PasteType::Subtract;
    const int place = MakeMotion(Transform::Translation({70, 20, floor}));
    EXPECT_EQ(0, KYM_BODY_paste(body, MakeBlock(20, 10, 60), place, &cut, nullptr));
    return body;
  };
  for (const auto& [floor, x] : {std::pair(4.0, 78.9), {3.0, 78.4}})
    for (const double to : {7.0, 9.5, 20.0}) {
      const int body = make(floor);
      EXPECT_EQ(0, Change({{FaceAt(body, {x, 25, floor}), Moved(0, 0, to - floor)}})) << floor << " " << to;
      EXPECT_NEAR(Volume(make(to)), Volume(body), 1e-6) << floor << " " << to;
    }
}

// The flange would stand on the piece of itself that has gone down past the bend.
TEST_F(Clash, AShorterSlotLeavesNoCornerInABend) {
  const int sheet = MakeSlottedBend();
  const std::string before = Dump(sheet);
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  EXPECT_NE(0, Change({{FaceAt(sheet, {104, 20, 30}), Moved(0, 0, -26)}}, nullptr, &options));
  EXPECT_EQ(before, Dump(sheet));
}

// They are refused, or cut where they meet if the caller wants that.
TEST_F(Clash, IsRepairedWhenWanted) {
  const PlateShape both{.pockets = {{70, 30, 20, 20, 5}}, .bosses = {{30, 30, 20, 20, 10}}};
  const PlateShape holes{.holes = {{30, 30, 8}, {70, 30, 8}}};
  const PlateShape bosses{.bosses = {{30, 30, 20, 20, 10}, {70, 30, 20, 30, 10}}};
  PlateShape sieve = bosses;
  sieve.x = 1000;
  for (int i = 0; i < 1200; ++i) sieve.holes.push_back({110.0 + 7 * (i / 10), 5.0 + 5 * (i % 10), 1});
  const double hole = 64 * kPi;
  const struct {
    const char* what;
    PlateShape shape;
    std::vector<Vec3> faces;
    Vec3 way;
    double growth;
  } cases[] = {
      {"side into a pocket", both, {{100, 5, 10}}, {-30, 0, 0}, -36000 + 1000},
      {"wall of a pocket through a side", both, {{80, 30, 17}}, {30, 0, 0}, -2000},
      {"wall of a pocket level with a side", both, {{80, 30, 17}}, {20, 0, 0}, -2000},
      {"floor of a pocket through the bottom", both, {{70, 30, 15}}, {0, 0, -20}, -6000},
      {"floor of a pocket level with the bottom", both, {{70, 30, 15}}, {0, 0, -15}, -6000},
      {"pocket over the rim", both, kPocket, {30, 0, 0}, 1000},
      {"pocket over a corner", both, kPocket, {25, 25, 0}, 2000 - 5 * 15 * 15},
      {"pocket through the bottom", both, kPocket, {0, 0, -20}, -6000},
      {"boss over the rim", both, kBoss, {-27, 4, 0}, 0},
      {"boss through the bottom", both, kBoss, {0, 0, -35}, -4000 - 8000},
      {"boss through the bottom, aslant", both, kBoss, {3, -4, -35}, -4000 - 8000},
      {"boss half over a pocket", both, kBoss, {30, 3, 0}, 0},
      {"boss into another", bosses, kBoss, {25, 0, 0}, -1000},
      {"boss through most of another", bosses, kBoss, {45, 0, 0}, -3000},
      {"boss into another on a part with many faces", sieve, kBoss, {25, 0, 0}, -1000},
      {"side of a boss into another", bosses, {{40, 30, 25}}, {25, 0, 0}, 4000},
      {"hole into another", holes, {{38, 30, 10}}, {30, 0, 0}, 20 * Lens(8, 10)},
      {"hole over the rim", holes, {{38, 30, 10}}, {-30, 0, 0}, 10 * hole},
  };
  for (const auto& c : cases) {
    const int body = MakePlate(c.shape);
    const std::string before = Dump(body, DumpWith::Labels);
    const double volume = Volume(body);
    std::vector<Wish> wishes;
    for (const Vec3& p : c.faces) wishes.push_back({FaceAt(body, p), Moved(c.way.x, c.way.y, c.way.z)});
    EXPECT_EQ(KYM::Error::Clash, Change(wishes)) << c.what;
    EXPECT_EQ(before, Dump(body, DumpWith::Labels)) << c.what;
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    EXPECT_EQ(0, Change(wishes, nullptr, &options)) << c.what;
    EXPECT_NEAR(c.growth, Volume(body) - volume, 1e-5) << c.what;
  }
}

// Nothing has run into anything where a boss comes level with the rim. What has become one is told as such.
TEST_F(Clash, IsNoneWhereFacesBecomeOne) {
  const auto angle = [] {
    const int body = MakeProfile({{0, 0}, {60, 0}, {60, 8}, {8, 8}, {8, 60}, {0, 60}}), rib = MakeBlock(20, 6, 20);
    KYM_BODY_paste_o_s options;
    options.type = KYM::PasteType::Add;
    EXPECT_EQ(0, KYM_BODY_paste(body, rib, MakeMotion(Transform::Translation({8, 20, 8})), &options, nullptr));
    return body;
  };
  const auto plate = [] { return MakePlate({.bosses = {{30, 30, 20, 20, 10}}}); };
  const std::vector<Vec3> rib{{20, 20, 20}, {20, 26, 20}, {28, 23, 20}, {20, 23, 28}};
  const struct {
    const char* what;
    std::function<int()> make;
    std::vector<Vec3> faces;
    Vec3 way;
    int lost, merged;  // faces; the edges at a corner merge, too
  } cases[] = {{"side", plate, kBoss, {-20, 0, 0}, 1, 1},
               {"corner", plate, kBoss, {-20, -20, 0}, 2, 3},
               {"rib that stands in a corner", angle, rib, {0, -20, 0}, 1, 1}};
  for (const auto& c : cases) {
    const int body = c.make();
    const double volume = Volume(body);
    int before = 0, after = 0;
    EXPECT_EQ(0, BX_BODY_ask_faces(body, &before, nullptr));
    std::vector<Wish> wishes;
    for (const Vec3& p : c.faces) wishes.push_back({FaceAt(body, p), Moved(c.way.x, c.way.y, c.way.z)});
    Fates fates;
    EXPECT_EQ(0, Change(wishes, &fates)) << c.what;
    EXPECT_NEAR(volume, Volume(body), 1e-5) << c.what;
    EXPECT_EQ(0, BX_BODY_ask_faces(body, &after, nullptr));
    EXPECT_EQ(before - c.lost, after) << c.what;
    EXPECT_EQ(c.merged, std::ssize(fates[KYM::Track::Merged])) << c.what;
  }
}

// Nor where a block comes level with a lower one that goes round its corner. Their backs lie in one plane.
TEST_F(Clash, IsNoneWhereABlockComesLevelWithAnother) {
  const int body = MakeBlock(60, 40, 10);
  KYM_BODY_paste_o_s add;
  add.type = KYM::PasteType::Add;
  const auto place = [](double x, double y) { return MakeMotion(Transform::Translation({x, y, 10})); };
  ASSERT_EQ(0, KYM_BODY_paste(body, MakeBlock(30, 20, 15), place(15, 20), &add, nullptr));
  ASSERT_EQ(0, KYM_BODY_paste(body, MakeBlock(20, 25, 10), place(35, 15), &add, nullptr));
  const double volume = Volume(body);
  EXPECT_EQ(0, Change({{FaceAt(body, {20, 30, 25}), Moved(0, 0, -5)}}));
  EXPECT_NEAR(volume - 30 * 20 * 5, Volume(body), 1e-5);
}

// Faces that touch go a little farther.
TEST_F(Clash, IsRepairedHoweverSmallItIs) {
  const PlateShape both{.pockets = {{70, 30, 20, 20, 5}}, .bosses = {{30, 30, 20, 20, 10}}};
  const PlateShape bosses{.bosses = {{30, 30, 20, 20, 10}, {60, 30, 20, 30, 10}}};
  const PlateShape holes{.holes = {{30, 30, 8}, {60, 30, 8}}};
  const struct {
    const char* what;
    PlateShape shape;
    std::vector<Vec3> faces;
    Vec3 touching;
    double growth;
  } cases[] = {
      {"boss into another", bosses, kBoss, {10, 0, 0}, 0},
      {"boss over a side", both, kBoss, {-20, 0, 0}, 0},
      {"wall of a pocket through a side", both, {{80, 30, 17}}, {20, 0, 0}, -2000},
      {"floor of a pocket through the bottom", both, {{70, 30, 15}}, {0, 0, -15}, -6000},
      {"hole into another", holes, {{38, 30, 10}}, {14, 0, 0}, 0},
  };
  for (const auto& c : cases)
    for (const double step : {3e-8, 1e-7, 1e-6, 1e-5}) {
      const int body = MakePlate(c.shape);
      const double volume = Volume(body);
      const Vec3 way = (1 + step / Length(c.touching)) * c.touching;
      std::vector<Wish> wishes;
      for (const Vec3& p : c.faces) wishes.push_back({FaceAt(body, p), Moved(way.x, way.y, way.z)});
      KYM_FACE_change_o_s options;
      options.distantClashes = KYM::DistantClashes::Repair;
      EXPECT_EQ(0, Change(wishes, nullptr, &options)) << c.what << " by " << step;
      EXPECT_NEAR(c.growth, Volume(body) - volume, 1e-5 + 201 * step) << c.what << " by " << step;
    }
}

// What the round foot of a boss fills beyond a line beside it.
double FootBeyond(double line, double boss, double foot) {
  constexpr int kSteps = 20000;
  double volume = 0;
  for (int i = 0; i < kSteps; ++i) {
    const double angle = kPi / 2 * (i + 0.5) / kSteps, at = boss + foot - foot * std::sin(angle);
    if (at <= line) continue;
    const double wide = 2 * at * std::acos(line / at), high = foot * (1 - std::cos(angle));
    volume += wide * high * foot * std::cos(angle) * kPi / 2 / kSteps;
  }
  return volume;
}

// The foot runs into the plate so smoothly that it hardly leaves it at the rim. It ends there, and comes back whole.
TEST_F(Clash, CutsARoundedFootAtTheRim) {
  for (const double by : {1.0, 1.01, 1.2, 1.5, 4.0, 8.0}) {
    const int body = MakePlate({.roundBosses = {{12, 30, 8, 10}}});
    ASSERT_TRUE(RoundEdges(body, {{20, 30, 20}}, 3));
    const double volume = Volume(body), aside = 3 - 3 * std::sqrt(0.5);
    const int boss[] = {FaceAt(body, {20, 30, 28}), FaceAt(body, {12, 30, 30})},
              foot = FaceAt(body, {20 + aside, 30, 20 + aside});
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    for (const double way : {-by, by}) {
      const KYM_FACE_change_s moved = Moved(way, 0, 0);
      EXPECT_EQ(0, Change({{boss[0], moved}, {boss[1], moved}, {foot, Blended()}}, nullptr, &options)) << way;
      const double lost = way < 0 ? FootBeyond(12 - by, 8, 3) : 0;
      EXPECT_NEAR(volume - lost, Volume(body), 1e-4) << way;
    }
  }
}

// Where a square foot comes to lie exactly at the rim, and where its boss does or goes beyond. What is left of its
// fillets comes back whole.
TEST_F(Clash, EndsASquareFootAtTheRim) {
  for (const double lean : {0.0, 0.2})
    for (const double by : {8.0, 9.0, 10.0, 15.0}) {
      const int body = MakePlate({.bosses = {{20, 30, 20, 20, 10}}});
      ASSERT_TRUE(RoundEdges(body, {{10, 30, 20}, {30, 30, 20}, {20, 20, 20}, {20, 40, 20}}, 2));
      const double foot = Volume(body) - 124000, section = 4 * (1 - kPi / 4), aside = 2 - 2 * std::sqrt(0.5);
      const auto leaning = Transformed(Transform::Rotation({0, 30, 20}, {0, 1, 0}, lean));
      ASSERT_EQ(0, Change({{FaceAt(body, {0, 30, 10}), leaning}}));
      std::vector<int> boss, fillets;
      for (const Vec3& p : {Vec3{10, 30, 25}, {30, 30, 25}, {20, 20, 25}, {20, 40, 25}, {20, 30, 30}})
        boss.push_back(FaceAt(body, p));
      for (const Vec3& way : {Vec3{-1, 0, 0}, {1, 0, 0}, {0, -1, 0}, {0, 1, 0}})
        fillets.push_back(FaceAt(body, Vec3{20, 30, 20 + aside} + (10 + aside) * way));
      KYM_FACE_change_o_s options;
      options.distantClashes = KYM::DistantClashes::Repair;
      const auto drag = [&](double way, std::span<const int> following) {
        std::vector<Wish> wishes;
        for (const int face : boss) wishes.push_back({face, Moved(way, 0, 0)});
        for (const int face : following) wishes.push_back({face, Blended()});
        return Change(wishes, nullptr, &options);
      };
      const double volume = Volume(body);
      EXPECT_EQ(0, drag(-by, fillets)) << lean << " " << by;
      if (by < 10) {
        EXPECT_EQ(0, drag(by, std::span(fillets).subspan(lean == 0))) << lean << " " << by;  // named or not
        EXPECT_NEAR(volume, Volume(body), 1e-5) << lean << " " << by;
        continue;
      }
      // What went along the far side of the boss is gone, with its corners, and what stands beyond the rim.
      const double lost = foot / 2 - 20 * section + 2 * (by - 10) * section;
      EXPECT_NEAR(volume - lost, Volume(body), lean == 0 ? 1e-4 : 0.2) << lean << " " << by;
      if (by == 10 && lean == 0) continue;  // its wall has become one with the side
      EXPECT_EQ(0, drag(by, std::span(fillets).subspan(1))) << lean << " " << by;
      EXPECT_NEAR(volume - foot / 2 + 20 * section, Volume(body), 1e-5) << lean << " " << by;
    }
}

// The foot of a round boss hardly meets a side that leans, and beyond a corner it is in pieces.
TEST_F(Clash, BringsARoundFootBackOverSides) {
  for (const Vec3& way : {Vec3{-10, 0, 0}, {-12, 0, 0}, {-13, -22, 0}}) {
    const int body = MakePlate({.roundBosses = {{20, 30, 10, 10}}});
    ASSERT_TRUE(RoundEdges(body, {{30, 30, 20}}, 2));
    const auto leaning = Transformed(Transform::Rotation({0, 30, 20}, {0, 1, 0}, 0.2));
    ASSERT_EQ(0, Change({{FaceAt(body, {0, 30, 10}), leaning}}));
    const std::string before = Dump(body);
    const double aside = 2 - std::sqrt(2.0);
    const int wall = FaceAt(body, {30, 30, 25}), top = FaceAt(body, {20, 30, 30}),
              foot = FaceAt(body, {30 + aside, 30, 20 + aside});
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    for (const double share : {1.0, -1.0}) {
      const KYM_FACE_change_s moved = Moved(share * way.x, share * way.y, 0);
      EXPECT_EQ(0, Change({{wall, moved}, {top, moved}, {foot, Blended()}}, nullptr, &options)) << way.x;
    }
    EXPECT_EQ(before, Dump(body)) << way.x;
  }
}

// The pocket that it has become has a sharp mouth, not a bead round it.
TEST_F(Clash, TakesTheFootOfASunkenBossAway) {
  const int body = MakePlate({.roundBosses = {{20, 30, 10, 10}}});
  ASSERT_TRUE(RoundEdges(body, {{30, 30, 20}}, 2));
  const double aside = 2 - std::sqrt(2.0);
  const KYM_FACE_change_s down = Moved(0, 0, -12);
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  EXPECT_EQ(0, Change({{FaceAt(body, {30, 30, 25}), down},
                       {FaceAt(body, {20, 30, 30}), down},
                       {FaceAt(body, {30 + aside, 30, 20 + aside}), Blended()}},
                      nullptr, &options));
  EXPECT_NEAR(120000 - 200 * kPi, Volume(body), 1e-5);
}

// Only the fillets at its floor have no place any more.
TEST_F(Clash, LeavesTheCornersOfAPocketRoundThatBecomesABoss) {
  const int body = MakePlate({.pockets = {{50, 30, 30, 20, 8}}});
  const double inset = 4 - std::sqrt(8.0);
  std::vector<Vec3> corners, floor{{50, 20, 12}, {50, 40, 12}, {35, 30, 12}, {65, 30, 12}};
  for (const double x : {-1.0, 1.0})
    for (const double y : {-1.0, 1.0}) {
      corners.push_back({50 + 15 * x, 30 + 10 * y, 16});
      floor.push_back({50 + (15 - inset) * x, 30 + (10 - inset) * y, 12});
    }
  ASSERT_TRUE(RoundEdges(body, corners, 4) && RoundEdges(body, floor, 1));
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  const int end = FaceAt(body, {50, 30, 12});
  const double area = 600 - (4 - kPi) * 16;
  for (const auto& [way, height] : {std::pair(13, 5), std::pair(-13, -8)}) {
    EXPECT_EQ(0, Change(WithBlends(body, {end, Moved(0, 0, way)}), nullptr, &options)) << way;
    EXPECT_NEAR(120000 + height * area, Volume(body), 1e-5) << way;
  }
}

// A boss that is level with a leaning side goes on into it. As it comes away the side stays, and the plate between.
TEST_F(Clash, PartsABossFromALeaningSide) {
  for (const double back : {0.1, 3.0, 10.0}) {
    const int body = MakePlate({.bosses = {{20, 30, 20, 20, 10}}});
    const auto leaning = Transformed(Transform::Rotation({0, 30, 20}, {0, 1, 0}, 0.2));
    ASSERT_EQ(0, Change({{FaceAt(body, {0, 30, 10}), leaning}}));
    const double volume = Volume(body);
    std::vector<int> boss;
    for (const Vec3& p : {Vec3{10, 30, 25}, {30, 30, 25}, {20, 20, 25}, {20, 40, 25}, {20, 30, 30}})
      boss.push_back(FaceAt(body, p));
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    for (const double way : {-10.0, back}) {
      std::vector<Wish> wishes;
      for (const int face : boss) wishes.push_back({face, Moved(way, 0, 0)});
      EXPECT_EQ(0, Change(wishes, nullptr, &options)) << back;
      EXPECT_NEAR(volume, Volume(body), 1e-6) << back;
    }
    EXPECT_NE(0, FaceAt(body, {back / 2, 30, 20}));
  }
}

// The mouth of a cup is round on both sides. A wall that leans past such a fillet takes it away.
TEST_F(Clash, TakesRoundRimsAway) {
  const double lean = 0.04, outer = 40 * kPi * 900, inner = 34 * kPi * 576, leaning = std::tan(lean);
  const auto roundedOff = [](double radius, double middle) {  // by a radius of 1
    return kTurn * (radius - (radius > middle ? 1 : -1) * (10 - 3 * kPi) / (12 - 3 * kPi)) * (1 - kPi / 4);
  };
  const double growth[] = {Frustum(30, 30 - 40 * leaning, 40) - outer + roundedOff(30, 27),
                           inner - Frustum(24, 24 + 34 * leaning, 34) + roundedOff(24, 27)};
  for (const std::vector<bool>& leaningWalls : {std::vector{false}, {true}, {false, true}})  // the inner one?
    for (const bool isInHalves : {false, true}) {
      SCOPED_TRACE(std::to_string(leaningWalls.size()) + (leaningWalls[0] ? " inner" : " outer") +
                   (isInHalves ? " in halves" : ""));
      NetBuilder builder(BX::BodyType::Solid);
      AddTurned(builder, {{30, 0}, {30, 40}, {24, 40}, {24, 6}});
      const int body = builder.Commit();
      ASSERT_TRUE(RoundEdges(body, {{30, 0, 40}, {24, 0, 40}}, 1));
      if (isInHalves) InHalves(body);
      const double volume = Volume(body);
      std::map<int, Wish> walls;
      double grown = 0;
      for (const bool isInner : leaningWalls) {
        grown += growth[isInner];
        for (const double side : {-1.0, 1.0}) {
          const Vec3 foot = isInner ? Vec3{0, 24 * side, 6} : Vec3{0, 30 * side, 0};
          const int wall = FaceAt(body, foot + Vec3{0, 0, 10});
          walls[wall] = {wall, Tapered({0, 0, 1}, lean, EdgeAt(body, foot))};
        }
      }
      std::vector<Wish> wishes;
      for (const auto& [wall, wish] : walls) wishes.push_back(wish);
      EXPECT_EQ(0, Change(wishes));
      EXPECT_NEAR(grown, Volume(body) - volume, 1e-4);
    }
}

// A boss that stands out over a corner comes back over one of its sides, then over the other, and takes neither away.
TEST_F(Clash, LeavesTheSidesUnderABoss) {
  const int body = MakePlate({.bosses = {{30, 30, 20, 20, 10}}});
  const std::string before = Dump(body);
  std::vector<int> boss;
  for (const Vec3& p : kBoss) boss.push_back(FaceAt(body, p));
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  const double volume = Volume(body);
  for (const Vec3& way : {Vec3{-23, -23, 0}, {13, 0, 0}, {0, 5, 0}, {10, 18, 0}}) {
    std::vector<Wish> wishes;
    for (const int face : boss) wishes.push_back({face, Moved(way.x, way.y, way.z)});
    EXPECT_EQ(0, Change(wishes, nullptr, &options)) << way.x;
    EXPECT_NEAR(volume, Volume(body), 1e-6) << way.x;
  }
  EXPECT_EQ(before, Dump(body));
}

// A boss that has left its plate stands beside it, until it comes back.
TEST_F(Clash, LetsABossLeaveItsPlate) {
  for (const bool isRound : {false, true}) {
    const int body = MakePlate(isRound ? PlateShape{.roundBosses = {{30, 30, 10, 10}}}
                                       : PlateShape{.bosses = {{30, 30, 20, 20, 10}}});
    std::vector<int> boss;
    for (const Vec3& p : isRound ? std::vector<Vec3>{{40, 30, 25}, {30, 30, 30}} : kBoss)
      boss.push_back(FaceAt(body, p));
    const double volume = Volume(body);
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    const struct {
      double way;
      int regions;  // the outside, and one for each piece
    } steps[] = {{-50, 3}, {-5, 3}, {25, 2}, {30, 2}};
    for (const auto& [way, regions] : steps) {
      std::vector<Wish> wishes;
      for (const int face : boss) wishes.push_back({face, Moved(way, 0, 0)});
      EXPECT_EQ(0, Change(wishes, nullptr, &options)) << way;
      EXPECT_NEAR(volume, Volume(body), 1e-5) << way;
      int count = 0;
      EXPECT_EQ(0, BX_BODY_ask_regions(body, &count, nullptr));
      EXPECT_EQ(regions, count) << way;
    }
  }
}

// A pocket that moves under a boss takes nothing of it away, round its corners or not, nor does a boss fill a pocket.
TEST_F(Clash, LeavesBossesOverPockets) {
  const PlateShape::Step narrow{25, 30, 10, 16, 5}, wide{25, 30, 20, 24, 5};
  const struct {
    const char* what;
    PlateShape::Step pocket, boss;  // the second stands 50 farther
    bool movesBoss;
    double way;
    bool isClash;  // else it is always done
  } cases[] = {
      {"wholly under it", wide, narrow, false, 51, true},    {"partly", wide, narrow, false, 38, true},
      {"beneath its middle", narrow, wide, false, 51, true}, {"beyond it", narrow, narrow, false, 64, false},
      {"over all of it", narrow, wide, true, -49, true},     {"over its middle", wide, narrow, true, -49, true},
  };
  for (const auto& c : cases)
    for (const double radius : {0.0, 3.0})
      for (const int clashes : {KYM::DistantClashes::Refuse, KYM::DistantClashes::Repair}) {
        SCOPED_TRACE(testing::Message() << c.what << ", " << radius << ", " << clashes);
        PlateShape::Step boss = c.boss;
        boss.x += 50;
        const int body = MakePlate({.pockets = {c.pocket}, .bosses = {boss}});
        std::vector<Vec3> corners;
        for (const auto& [step, z] : {std::pair(c.pocket, 17.0), std::pair(boss, 23.0)})
          for (const double x : {-0.5, 0.5})
            for (const double y : {-0.5, 0.5}) corners.push_back({step.x + x * step.width, step.y + y * step.depth, z});
        ASSERT_TRUE(radius == 0 || RoundEdges(body, corners, radius));
        const double volume = Volume(body);
        const std::string before = Dump(body);
        const int end = c.movesBoss ? FaceAt(body, {75, 30, 25}) : FaceAt(body, {25, 30, 15});
        std::vector<Wish> wishes{{end, Moved(c.way, 0, 0)}};
        for (const auto& wall : toolkit::FacesAcross(end)) wishes.push_back({wall.face, Moved(c.way, 0, 0)});
        KYM_FACE_change_o_s options;
        options.distantClashes = clashes;
        const bool isDone = Change(wishes, nullptr, &options) == 0;
        EXPECT_EQ(!c.isClash || clashes == KYM::DistantClashes::Repair, isDone);
        EXPECT_EQ(isDone, before != Dump(body));
        EXPECT_NEAR(volume, Volume(body), 1e-6);
      }
}

// Bosses, pockets and holes moved over each other and beyond the rim. Each place of the body counts how many of them
// hold it.
TEST_F(Clash, IsCutRightWhereverFeaturesGo) {
  std::mt19937 random(1);
  const auto pick = [&](double low, double high, bool isWhole) {
    const double value = std::uniform_real_distribution<>(low, high)(random);
    return isWhole ? std::round(value) : value;
  };
  struct Feature {
    std::vector<Vec3> faces;  // a place on each
    std::function<bool(const Vec3&)> holds;
    int gain;
  };
  const auto isWithin = [](const Vec3& p, double x, double y, double z) {
    return std::abs(p.x) < x && std::abs(p.y) < y && p.z > 0 && p.z < z;
  };
  for (int run = 0; run < 60; ++run) {
    const bool isWhole = run % 2;
    const double a = pick(3, 9, isWhole), b = pick(3, 9, isWhole), h = pick(3, 12, isWhole);
    const int body = MakePlate({.holes = {{75, 45, a}},
                                .roundBosses = {{75, 15, b, h}},
                                .pockets = {{25, 45, 2 * a, 2 * b, h}},
                                .bosses = {{25, 15, 2 * b, 2 * a, h}}});
    const auto box = [&](const Vec3& at, double x, double y, double end) {
      const double z = (20 + end) / 2;
      return std::vector<Vec3>{
          {at.x - x, at.y, z}, {at.x + x, at.y, z}, {at.x, at.y - y, z}, {at.x, at.y + y, z}, {at.x, at.y, end}};
    };
    Vec3 places[] = {{75, 45, 0}, {75, 15, 20}, {25, 45, 20 - h}, {25, 15, 20}};
    const Feature features[] = {
        {{{75 + a, 45, 10}}, [&](const Vec3& p) { return isWithin(p, a, a, 20) && std::hypot(p.x, p.y) < a; }, -1},
        {{{75 + b, 15, 20 + h / 2}, {75, 15, 20 + h}},
         [&](const Vec3& p) { return isWithin(p, b, b, h) && std::hypot(p.x, p.y) < b; },
         1},
        {box(places[2], a, b, 20 - h), [&](const Vec3& p) { return isWithin(p, a, b, h); }, -1},
        {box(places[3], b, a, 20 + h), [&](const Vec3& p) { return isWithin(p, b, a, h); }, 1},
    };
    const int moved = run % 4;
    const Vec3 way{pick(-45, 45, isWhole), pick(-30, 30, isWhole), 0};
    std::vector<Wish> wishes;
    for (const Vec3& p : features[moved].faces) wishes.push_back({FaceAt(body, p), Moved(way.x, way.y, 0)});
    KYM_FACE_change_o_s options;
    options.distantClashes = KYM::DistantClashes::Repair;
    const int code = Change(wishes, nullptr, &options);
    // Whole numbers can let a boss and the rim of a pocket meet in an edge alone, which no solid has.
    if (!isWhole) {
      EXPECT_EQ(0, code) << run;
    }
    if (code == 0) places[moved] += way;
    int wrong = 0;
    for (int i = 0; i < 200; ++i) {
      const Vec3 p{pick(-20, 120, false), pick(-20, 80, false), pick(-1, 33, false)};
      int depth = isWithin(p - Vec3{50, 30, 0}, 50, 30, 20);
      for (int k = 0; k < 4; ++k) depth += features[k].gain * features[k].holds(p - places[k]);
      wrong += IsInMaterial(TheModel(), body, p) != (depth > 0);
    }
    EXPECT_EQ(0, wrong) << run;
  }
}

// A sheet has no material that would tell what stays.
TEST_F(Clash, IsRefusedInSheets) {
  const int body = MakePlate({.holes = {{30, 30, 8}}}), bottom = FaceAt(body, {5, 5, 0});
  KYM_FACE_delete_o_s removal;
  removal.heal = KYM::Heal::LeaveLaminar;
  ASSERT_EQ(0, KYM_FACE_delete(1, &bottom, &removal, nullptr));
  const std::string before = Dump(body);
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  EXPECT_NE(0, Change({{FaceAt(body, {38, 30, 10}), Moved(-30, 0, 0)}}, nullptr, &options));
  EXPECT_EQ(before, Dump(body));
}

// A caller that says stop is asked once.
TEST_F(Clash, IsRepairedOnlyIfItMay) {
  const int body = MakePlate({.holes = {{30, 30, 8}}}), wall = FaceAt(body, {38, 30, 10});
  const std::string before = Dump(body);
  int asked = 0;
  KYM_FACE_change_o_s options;
  options.distantClashes = KYM::DistantClashes::Repair;
  options.context = &asked;
  options.clash = [](int, int, int*, int, int*, int, int*, void* context, int* behaviour) {
    ++*static_cast<int*>(context);
    *behaviour = KYM::ClashBehaviour::Stop;
  };
  EXPECT_EQ(KYM::Error::Clash, Change({{wall, Moved(-30, 0, 0)}}, nullptr, &options));
  EXPECT_EQ(1, asked);
  EXPECT_EQ(before, Dump(body));
}

// Also where the way out runs through an edge or a corner.
TEST_F(Clash, KnowsTheMaterialBehindEdges) {
  const auto isWithin = [](const Vec3& p, double border) {
    return p.x > border && p.x < 100 - border && p.y > border && p.y < 60 - border && p.z > border && p.z < 20 - border;
  };
  const double round = 4;
  for (const int body : {MakeRoundBlock(round), MakeBlock()}) {
    int count = 0, *faces = nullptr;
    ASSERT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
    const Net net = toolkit::ReadShape({faces, static_cast<std::size_t>(count)});
    BX_MEMORY_free(faces);
    const toolkit::Depths depths(net);
    for (const Net::Edge& edge : net.edges)
      for (const double share : {0.0, 0.4, 1.0})
        for (const Vec3& way : toolkit::Depths::kWaysOut)
          for (const double back : {5.0, 30.0}) {
            const Vec3 q = edge.curve->Point(Interval{edge.t0, edge.t1}.At(share)), p = q - back * way;
            if (isWithin(p, 0) && !isWithin(p, round)) continue;
            EXPECT_EQ(isWithin(p, 0), depths.At(p)) << p.x << " " << p.y << " " << p.z;
          }
  }
}

// No edge meets a face where one piece of a body is dragged into another one.
TEST_F(Clash, KeepsPiecesApart) {
  const int body = MakeBlock(), other = MakeBlock(10, 10, 10), both[] = {body, other};
  ASSERT_EQ(0, BX_BODY_transform_2(other, Moved(150, 20, 5).transform, 0, nullptr, nullptr, nullptr));
  std::vector<int> faces;
  for (const Vec3& p : {Vec3{150, 25, 10}, {160, 25, 10}, {155, 20, 10}, {155, 30, 10}, {155, 25, 5}, {155, 25, 15}})
    faces.push_back(FaceAt(other, p));
  int joined = 0;
  ASSERT_EQ(0, KYM_BODY_rejoin(2, both, &joined));
  for (const double way : {-100.0, -20.0}) {
    std::vector<Wish> wishes;
    for (const int face : faces) wishes.push_back({face, Moved(way, 0, 0)});
    EXPECT_EQ(way < -50 ? KYM::Error::Clash : 0, Change(wishes)) << way;
  }
}

// Nor where a hollow has come to lie round its body, whose material would be all that is outside.
TEST_F(Clash, KeepsAHollowWithinItsBody) {
  NetBuilder builder(BX::BodyType::Solid);
  builder.Face(MakeSphere({}, 30), true, {});
  builder.Face(MakeSphere({}, 20), false, {});
  const int body = builder.Commit();
  EXPECT_EQ(KYM::Error::Clash, Change({{FaceAt(body, {20, 0, 0}), Offset(-15)}}));
  EXPECT_EQ(0, Change({{FaceAt(body, {20, 0, 0}), Offset(-5)}}));
}

}  // namespace
