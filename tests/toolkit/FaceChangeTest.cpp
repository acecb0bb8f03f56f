#include "Changing.h"

using namespace kernel;

namespace {

class FaceChange : public KernelTest {};

int FacesOf(int body) {
  int count = 0;
  EXPECT_EQ(0, BX_BODY_ask_faces(body, &count, nullptr));
  return count;
}

TEST_F(FaceChange, TellsWhatFollowsADraggedTop) {
  const int block = MakeBlock(100, 60, 20), top = TopFace(block);
  Fates fates;
  ASSERT_EQ(0, Change({{top, Moved(0, 0, 5)}}, &fates));
  EXPECT_NEAR(100 * 60 * 25, Volume(block), 1e-9);
  EXPECT_EQ(top, TopFace(block));
  // All but the bottom and what bounds it.
  EXPECT_EQ(1u, fates.size());
  EXPECT_EQ(5u + 8 + 4, fates[KYM::Track::Modified].size());
}

// Each change gives a body worked out by hand, and its opposite the one before.
TEST_F(FaceChange, KeepsTheNeighboursOfFacesThatMove) {
  const double hole = kPi * 25, boss = kPi * 64;
  const auto plate = [] {
    return MakePlate({.holes = {{30, 30, 5}}, .roundBosses = {{70, 20, 8, 10}}, .pockets = {{70, 45, 20, 10, 5}}});
  };
  const double volume = 120000 - 20 * hole + 10 * boss - 1000;
  const Vec3 top{5, 5, 20}, side{100, 30, 10}, wall{35, 30, 10}, bossWall{78, 20, 25}, pocketWall{80, 45, 18};
  const struct {
    const char* what;
    std::vector<Vec3> faces;
    KYM_FACE_change_s there, back;
    double volume;
  } cases[] = {
      {"top with all that stands on it",
       {top},
       Moved(0, 0, 5),
       Moved(0, 0, -5),
       volume + 5 * (6000 - hole - boss - 200)},
      {"side", {side}, Moved(10, 0, 0), Moved(-10, 0, 0), volume + 12000},
      {"side, also along itself", {side}, Moved(10, 7, 3), Moved(-10, -7, -3), volume + 12000},
      {"top along itself", {top}, Moved(8, 0, 0), Moved(-8, 0, 0), volume},
      {"hole", {wall}, Moved(10, 0, 0), Moved(-10, 0, 0), volume},
      {"hole made wider", {wall}, Offset(-2), Offset(2), volume - 20 * kPi * (49 - 25)},
      {"boss made thinner", {bossWall}, Offset(-2), Offset(2), volume - 10 * kPi * (64 - 36)},
      {"boss", {bossWall}, Moved(3, 2, 9), Moved(-3, -2, -9), volume},
      {"pocket wall", {pocketWall}, Moved(10, 0, 0), Moved(-10, 0, 0), volume - 500},
      {"oblique side",
       {side},
       Transformed(Transform::Rotation({100, 0, 0}, {0, 1, 0}, 0.2)),
       Transformed(Transform::Rotation({100, 0, 0}, {0, 1, 0}, -0.2)),
       volume + 60 * 200 * std::tan(0.2)},
  };
  for (const auto& c : cases) {
    const int body = plate();
    ASSERT_NEAR(volume, Volume(body), 1e-6);
    const std::string before = Dump(body);
    const int faces = FacesOf(body);
    std::vector<Wish> there, back;
    for (const Vec3& p : c.faces)
      there.push_back({FaceAt(body, p), c.there}), back.push_back({there.back().face, c.back});
    EXPECT_EQ(0, Change(there)) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-5) << c.what;
    EXPECT_EQ(faces, FacesOf(body)) << c.what;
    EXPECT_EQ(0, Change(back)) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

TEST_F(FaceChange, TakesFilletsAlong) {
  const double round = 25 * (1 - kPi / 4) * 60;  // what the fillet takes off
  const Vec3 top{5, 5, 20}, side{100, 30, 5}, fillet{95 + 5 * std::sqrt(0.5), 30, 15 + 5 * std::sqrt(0.5)};
  const struct {
    const char* what;
    Vec3 face;
    KYM_FACE_change_s there, back;
    double radiusThere, volume;
  } cases[] = {
      {"top", top, Moved(0, 0, 5), Moved(0, 0, -5), 0, 150000 - round},
      {"side", side, Moved(-30, 0, 0), Moved(30, 0, 0), 0, 84000 - round},
      {"another radius", top, Moved(0, 0, 0), Moved(0, 0, 0), 8, 120000 - round * 64 / 25},
      {"both", top, Moved(0, 0, 5), Moved(0, 0, -5), 8, 150000 - round * 64 / 25},
  };
  for (const auto& c : cases) {
    const int body = MakeFilletBlock(5);
    const std::string before = Dump(body);
    const int face = FaceAt(body, c.face), blend = FaceAt(body, fillet);
    Fates fates;
    ASSERT_EQ(0, Change({{face, c.there}, {blend, Blended(c.radiusThere)}}, &fates)) << c.what;
    EXPECT_NEAR(c.volume, Volume(body), 1e-6) << c.what;
    EXPECT_EQ(1u, fates.size()) << c.what;  // all are modified
    ASSERT_EQ(0, Change({{face, c.back}, {blend, Blended(c.radiusThere ? 5 : 0)}})) << c.what;
    EXPECT_EQ(before, Dump(body)) << c.what;
  }
}

}  // namespace
