/*
 * Moves edges of wire bodies and checks what goes along with them: vertices, neighbours, partners
 * in an equivalence class, and the radius of an arc. Each test builds a wire and hands over a
 * change, either to Model or through Apply, which runs the edge changer on an update manager as an
 * update would. The outcome is judged by a text dump, compared with that of a wire built in the
 * expected shape or with the dump taken before the change.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "configure/ConfigureConnectionArray.h"
#include "interaction/Reference.h"
#include "kernel/geometry/Curve.h"
#include "modelling/Model.h"
#include "modelling/WireframeEdgeChanger.h"
#include "relations/EquivalenceClass.h"
#include "sheetmetal/Profile.h"
#include "support/Interaction.h"
#include "update/UpdateManager.h"
#include "update/solved/GeometryChangeForUpdate.h"

using namespace VOVERAD019;

namespace {

using Points = std::vector<Vec3>;

class WireEdges : public testing::Test {
 protected:
  int Translation(const Vec& by) { return kernel_.TransfCreateTranslation(by); }

  // What an update does with solved changes of wires.
  bool Apply(int body, WireframeEdgeChanger::Changes changes) {
    // The manager has to be ensured before it is dereferenced, and initialised before the changer
    // gets it. The edge change is only called when Setup has accepted the changes.
    interaction_->EnsureUpdateManager();
    UpdateManager& update = *interaction_->GetUpdateManager();
    update.InitialiseForFinding();
    WireframeEdgeChanger changer(*interaction_.get(), {QORBody::FromTag(body)}, nullptr, {});
    return changer.Setup(changes, *interaction_->GetOperationsManager(), update, nullptr) && changer.CallEdgeChange();
  }

  // The session has to stand before the interaction, which is built on it and is destroyed first.
  KernelSession session_;
  LiveInteraction interaction_{session_};
  BXUtils kernel_;
};

}  // namespace

TEST_F(WireEdges, TakeTheirVerticesAlong) {
  const Points square = {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}};
  const Points bevelled = {{0, 0, 0}, {8, 0, 0}, {10, 2, 0}, {10, 10, 0}, {0, 10, 0}};
  const Points bent = {{0, 0, 0}, {5, 0, 0}, {10, 0, 0}, {10, 10, 0}};
  // The neighbours keep their lines and are cut or stretched to the moved edge. The side at x 10
  // moved by 3 takes its corners to x 13. Moved by -2, it meets the bevel at (8, 0), where the
  // bevel has no length left and drops out. Two edges on one line have no such crossing, so a move
  // across the line is refused, while a move along it leaves the shared vertex at (5, 0).
  const struct {
    const char* what;
    Points before;
    bool isClosed;
    Vec3 edge;  // that is moved
    Vec by;
    Points after;  // none: it is refused
  } cases[] = {
      {"a side", square, true, {10, 5, 0}, {3, 0, 0}, {{0, 0, 0}, {13, 0, 0}, {13, 10, 0}, {0, 10, 0}}},
      {"a side by little",
       square,
       true,
       {10, 5, 0},
       {1e-6, 0, 0},
       {{0, 0, 0}, {10 + 1e-6, 0, 0}, {10 + 1e-6, 10, 0}, {0, 10, 0}}},
      {"a side across the other",
       square,
       true,
       {10, 5, 0},
       {-15, 0, 0},
       {{0, 0, 0}, {-5, 0, 0}, {-5, 10, 0}, {0, 10, 0}}},
      {"a side until the bevel is gone",
       bevelled,
       true,
       {10, 5, 0},
       {-2, 0, 0},
       {{0, 0, 0}, {8, 0, 0}, {8, 10, 0}, {0, 10, 0}}},
      {"an open end", bent, false, {10, 5, 0}, {2, 0, 0}, {{0, 0, 0}, {5, 0, 0}, {12, 0, 0}, {12, 10, 0}}},
      {"one of two on a line", bent, false, {2, 0, 0}, {0, 1, 0}, {}},
      {"one of two along their line",
       bent,
       false,
       {2, 0, 0},
       {1, 0, 0},
       {{1, 0, 0}, {5, 0, 0}, {10, 0, 0}, {10, 10, 0}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    const int body = MakeWire(c.before, c.isClosed);
    const std::string before = Dump(body);
    const bool isMoved = Model::EdgeChange(interaction_, {{EdgeAt(body, c.edge), Translation(c.by)}}, {});
    EXPECT_EQ(!c.after.empty(), isMoved);
    // The whole text must be equal, so a refused move may not leave even a vertex displaced.
    EXPECT_EQ(c.after.empty() ? before : Dump(MakeWire(c.after, c.isClosed)), Dump(body));
    EXPECT_TRUE(LinksAgree(body));
  }
}

TEST_F(WireEdges, TakeTheirPartnersAlong) {
  // The first two edges lie on one line, and moving one of them alone across it is refused above.
  // As identical partners they go together: only the first is given a change, yet both end at y 1
  // and the third edge now starts at (10, 1).
  const int body = MakeWire(Points{{0, 0, 0}, {5, 0, 0}, {10, 0, 0}, {10, 10, 0}}, false);
  ASSERT_TRUE(Profile::Create(interaction_, {QORBody::FromTag(body)}, {}, GetZAxisDir(), GetXAxisDir(), nullptr));
  const int first = EdgeAt(body, {2, 0, 0}), second = EdgeAt(body, {7, 0, 0});
  QOR::ResultType result{};
  ASSERT_TRUE(EquivalenceClass::Create(
      interaction_, QOR::EquivalenceClassTypeIdentical,
      {Reference::Create(interaction_, first, nullptr), Reference::Create(interaction_, second, nullptr)}, result));
  GeometryChangeForUpdate up;
  up.SetChange(GeometryChangeForUpdate::Moved);
  up.SetTransform(Xform(Rot(), {0, 1, 0}));
  EXPECT_TRUE(Apply(body, {{first, up}}));
  EXPECT_EQ(Dump(MakeWire(Points{{0, 1, 0}, {5, 1, 0}, {10, 1, 0}, {10, 10, 0}}, false)), Dump(body));
}

TEST_F(WireEdges, GrowAndMove) {
  const auto makeRing = [](const Vec3& centre, double radius) {
    NetBuilder ring(BX::BodyType::Wire);
    ring.Ring(centre, radius);
    return ring.Commit();
  };
  const int body = makeRing({20, 0, 0}, 5);
  GeometryChangeForUpdate change;
  // The kinds are flags, and one change carries both.
  change.SetChange(GeometryChangeForUpdate::Moved | GeometryChangeForUpdate::RadiusChanged);
  change.SetTransform(Xform(Rot(), {0, 4, 0}));
  // This is the amount by which the radius grows, not the new radius: 5 becomes 7.
  change.SetRadius(2);
  EXPECT_TRUE(Apply(body, {{QORBody::FromTag(body).GetFirstEdge(), change}}));
  EXPECT_EQ(Dump(makeRing({20, 4, 0}, 7)), Dump(body));
}

// An edge of a profile keeps its place in the drawing while it has no length.
TEST_F(WireEdges, LoseTheirLengthAndGetItBack) {
  NetBuilder drawing(BX::BodyType::Wire);
  drawing.Straight({0, 0, 0}, {8, 0, 0});
  // A quarter circle of radius 2 about (8, 2), from (8, 0) at the angle 1.5 pi to (10, 2) at 2 pi.
  // It rounds the corner between the two straight edges.
  drawing.Along(kernel::MakeCircle(kernel::Frame(Vec3{8, 2, 0}, Vec3{0, 0, 1}), 2),
                {1.5 * std::numbers::pi, 2 * std::numbers::pi});
  drawing.Straight({10, 2, 0}, {10, 10, 0});
  const int body = drawing.Commit(), start = VertexAt(body, {8, 0, 0}), end = VertexAt(body, {10, 2, 0});
  // The middle of the arc is 1.414 to the right of the centre and as much below it, at about
  // (9.414, 0.586).
  const double half = 2 * std::sqrt(0.5);
  const int corner = EdgeAt(body, {8 + half, 2 - half, 0});
  const std::string before = Dump(body);
  interaction_->EnsureUpdateManager();
  using Kind = GeometryChangeForUpdate;
  // With way 2 the centre goes from (8, 2) to (10, 0), the radius from 2 to 0, and both ends meet
  // at (10, 0). With way -2 every step is undone. The same edge tag serves in both rounds, so the
  // edge must outlive its length.
  for (const double way : {2.0, -2.0}) {
    WireframeEdgeChanger::Changes edges, vertices;
    Kind& change = edges[corner];
    change.SetChange(Kind::Moved | Kind::RadiusChanged | (way > 0 ? Kind::Collapsed : 0));
    change.SetTransform(Xform(Rot(), {way, -way, 0}));
    change.SetRadius(-way);
    ASSERT_TRUE(change.CombineTransform(*interaction_->GetUpdateManager(), corner));
    vertices[start].SetChange(Kind::Moved);
    vertices[start].SetTransform(Xform(Rot(), {way, 0, 0}));
    vertices[end].SetChange(Kind::Moved);
    vertices[end].SetTransform(Xform(Rot(), {0, -way, 0}));
    ASSERT_TRUE(Model::ApplyProfileEdgeChanges(interaction_, edges, vertices, {}));
    // The edge has a point in place of a curve only while it is collapsed.
    EXPECT_EQ(way > 0, kernel_.EdgeGetZeroLengthPoint(corner));
    EXPECT_TRUE(QORBody::FromTag(body).Check());
  }
  EXPECT_EQ(before, Dump(body));
}
