// What works in a large step works in every smaller one.
#include "Changing.h"
#include "kernel/geometry/Transform.h"

using namespace kernel;

namespace {

class SmallSteps : public KernelTest {};

// The middles of a body's edges that lie at a height, without those of the plate's rim.
std::vector<Vec3> EdgesAt(int body, double height) {
  int count = 0, *faces = nullptr;
  EXPECT_EQ(0, BX_BODY_ask_faces(body, &count, &faces));
  const Net net = ReadNet(std::span(faces, count));
  BX_MEMORY_free(faces);
  std::vector<Vec3> middles;
  for (const Net::Edge& edge : net.edges) {
    const Vec3 p = edge.curve->Point((edge.t0 + edge.t1) / 2), q = edge.curve->Point(edge.t0);
    if (std::abs(p.z - height) < 1e-9 && std::abs(q.z - height) < 1e-9 && p.x > 1 && p.x < 99 && p.y > 1 && p.y < 59)
      middles.push_back(p);
  }
  return middles;
}

// A plate with a rib, 40 x 12 and 15 high. One long side leans by an angle about its foot, or a line above.
int MakeRib(double corner, double foot, double draft = 0, double above = 0) {
  const int body = MakePlate({.bosses = {{50, 30, 40, 12, 15}}});
  const double far = 36 - (7.5 - above) * std::tan(draft);
  const auto lean = Transformed(Transform::Rotation({50, 36, 20 + above}, {1, 0, 0}, draft));
  EXPECT_EQ(0, Change({{FaceAt(body, {50, 36, 27}), lean}}));
  std::vector<Vec3> corners{{30, 24, 27.5}, {70, 24, 27.5}, {30, far, 27.5}, {70, far, 27.5}};
  EXPECT_TRUE(RoundEdges(body, corners, corner));
  EXPECT_TRUE(RoundEdges(body, EdgesAt(body, 20), foot));
  return body;
}

// A plate 20 high with a pocket, 30 x 20 and 8 deep, with round corners; the top leans about the edge at x = 0.
int MakeSlantedPocket(double lean) {
  const int body = MakePlate({.pockets = {{50, 30, 30, 20, 8}}});
  EXPECT_TRUE(RoundEdges(body, {{35, 20, 16}, {65, 20, 16}, {65, 40, 16}, {35, 40, 16}}, 4));
  EXPECT_EQ(0, Change({{TopFace(body), Transformed(Transform::Rotation({0, 30, 20}, {0, 1, 0}, lean))}}));
  return body;
}

TEST_F(SmallSteps, WorkBesideSmoothEdges) {
  const double filled = 4 * (1 - kPi / 4);  // the section of a foot's fillet
  const double open = 6000 - 600 + (4 - kPi) * 16;
  const struct {
    const char* what;
    std::function<int()> make;
    Vec3 face;
    std::function<KYM_FACE_change_s(double)> change;
    std::function<double(double)> growth;
  } cases[] = {
      {"long side of a rib",
       [] { return MakeRib(3, 2); },
       {50, 36, 27},
       [](double step) { return Moved(0, step, 0); },
       [&](double step) { return step * (600 + 2 * filled); }},
      {"long side of a rib, hardly along itself",
       [] { return MakeRib(3, 2); },
       {50, 36, 27},
       [](double step) { return Moved(0.006 * step, step, 0); },
       [&](double step) { return step * (600 + 2 * filled); }},
      {"short side of a rib",
       [] { return MakeRib(3, 2); },
       {70, 30, 27},
       [](double step) { return Moved(step, 0, 0); },
       [&](double step) { return step * (180 + 2 * filled); }},
      {"slanted face round a pocket",
       [] { return MakeSlantedPocket(0.1); },
       {5, 30, 20 - 5 * std::tan(0.1)},
       [](double step) {
         return Transformed(Transform::Rotation({0, 30, 20}, {0, 1, 0}, step / 50));
       },
       [&](double step) { return open * 50 * (std::tan(0.1) - std::tan(0.1 + step / 50)); }},
  };
  for (const auto& c : cases)
    for (const double step : {1e-6, 1e-4, 1e-2, 1.0}) {
      const int body = c.make();
      const double before = Volume(body);
      EXPECT_EQ(0, Change(WithBlends(body, {FaceAt(body, c.face), c.change(step)}))) << c.what << " by " << step;
      EXPECT_NEAR(c.growth(step), Volume(body) - before, 1e-6 * (1 + step)) << c.what << " by " << step;
    }
}

// A rib that is tilted with its fillets is the one that was tilted before it got them.
TEST_F(SmallSteps, DraftRoundedRibs) {
  const struct {
    double corner, foot, draft, above;
  } cases[] = {{3, 2, 1e-6, 0}, {3, 2, 5e-5, 2}, {3, 2, 0.02, 0}, {2, 3, -0.1, 0}};
  for (const auto& c : cases) {
    const int body = MakeRib(c.corner, c.foot), wanted = MakeRib(c.corner, c.foot, c.draft, c.above);
    const auto lean = Transformed(Transform::Rotation({50, 36, 20 + c.above}, {1, 0, 0}, c.draft));
    EXPECT_EQ(0, Change(WithBlends(body, {FaceAt(body, {50, 36, 27}), lean}))) << c.corner << " " << c.draft;
    EXPECT_NEAR(Volume(wanted), Volume(body), 1e-5) << c.corner << " " << c.draft;
  }
}

// Each step leaves the ends and the top by just what the kernel tells apart.
TEST_F(SmallSteps, RunAlongFacesThatHardlyLean) {
  constexpr double kLean = 1e-4, kStep = 1e-4;
  const int plate = MakePlate({.holes = {{50, 30, 5}}});
  const auto lean = [](const Vec3& place, const Vec3& axis) {
    return Transformed(Transform::Rotation(place, axis, kLean));
  };
  ASSERT_EQ(0, Change({{FaceAt(plate, {0, 30, 10}), lean({0, 30, 10}, {0, 0, 1})},
                       {FaceAt(plate, {100, 30, 10}), lean({100, 30, 10}, {0, 0, 1})},
                       {TopFace(plate), lean({50, 30, 20}, {0, 1, 0})}}));
  const int side = FaceAt(plate, {50, 60, 10}), hole = FaceAt(plate, {55, 30, 10});
  const double before = Volume(plate);
  for (int i = 1; i <= 10; ++i) {
    EXPECT_EQ(0, Change({{side, Moved(0, kStep, 0)}})) << i;
    EXPECT_EQ(0, Change({{hole, Moved(kStep, 0, 0)}})) << i;
    EXPECT_NEAR(i * kStep * 100 * 20, Volume(plate) - before, 1e-5) << i;
  }
}

// The smaller feet run round the larger one, in curves that close.
TEST_F(SmallSteps, MoveABossWithOneLargerFoot) {
  const double half = std::sqrt(0.5);
  for (const double foot : {4.0, 4.5})
    for (const double way : {-0.01, -0.1, -1.0, 0.1}) {
      const int body = MakePlate({.bosses = {{50, 30, 20, 20, 15}}});
      ASSERT_TRUE(RoundEdges(body, EdgesAt(body, 20), 2));
      ASSERT_EQ(0, Change({{FaceAt(body, {62 - 2 * half, 30, 22 - 2 * half}), Blended(foot)}}));
      const double before = Volume(body);
      EXPECT_EQ(0, Change(WithBlends(body, {FaceAt(body, {60, 30, 30}), Moved(way, 0, 0)}))) << foot << " by " << way;
      const double section = 20 * 15 + 2 * 4 * (1 - kPi / 4);
      EXPECT_NEAR(section * way, Volume(body) - before, 1e-3) << foot << " by " << way;
    }
}

}  // namespace
