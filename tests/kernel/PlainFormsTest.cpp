#include "Shapes.h"
#include "kernel/geometry/Plain.h"
#include "kernel/model/Call.h"
#include "kernel/model/Session.h"
#include "support/KernelAsk.h"
#include "support/KernelTest.h"
#include "support/Splines.h"
#include "support/Turned.h"

namespace {

using namespace kernel;
using PlainForms = KernelTest;

TEST_F(PlainForms, AreFoundInSplines) {
  const struct {
    const char* name;
    SurfacePtr surface;
    UvBox within;
  } rows[] = {
      {"plane", MakePlane(kTilted), {{-3, 40}, {2, 9}}},
      {"pipe", MakeCylinder(kTilted, 4), {{0, kTurn}, {0, 7}}},
      {"fillet", MakeCylinder(kTilted, 4), {{1, 2.5}, {0, 70}}},
      {"cone", MakeCone(kTilted, 2, 0.4), {{1, 5}, {1, 9}}},
      {"ball", MakeSphere(kTilted, 4), {{0, kTurn}, {-1, kPi / 2}}},
      {"ring", MakeTorus(kTilted, 7, 2), {{0, 2}, {1, 3}}},
      {"whole ring", MakeTorus(kTilted, 7, 2), {{0, kTurn}, {-kPi, kPi}}},
  };
  for (const auto& [name, surface, within] : rows)
    for (const bool isTurned : {false, true}) {
      const SurfacePtr written = AsSpline(*surface, within, isTurned);
      const BSurface& spline = *As<BSurface>(written);
      const PlainSurface found = PlainSurfaceOf(spline);
      ASSERT_TRUE(found.surface) << name;
      const Facing facing = Coincident(*found.surface, *surface);
      EXPECT_NE(Facing::No, facing) << name;
      EXPECT_EQ((facing == Facing::Opposed) != isTurned, found.isTurned) << name;

      std::vector<Pole> bent = spline.poles;
      bent[bent.size() / 2].z += 1e-6;
      EXPECT_FALSE(PlainSurfaceOf(*MakeBSurface(spline.u, spline.v, bent)).surface) << name;
    }
  const CurvePtr arc = AsSpline(*MakeCircle({}, 5), {1, 3}), side = AsSpline(*MakeLine({5, 0, 0}, {0, 0, 1}), {0, 9});
  for (const SurfacePtr& drawn :
       {MakeSwept(arc, {0, 0, 1}), MakeSwept(arc, {0, 0, -1}), MakeSpun(side, {}, {0, 0, 1})}) {
    const PlainSurface found = PlainSurfaceOf(*drawn);
    ASSERT_TRUE(found.surface);
    EXPECT_NE(Facing::No, Coincident(*found.surface, *MakeCylinder(Frame(), 5)));
    EXPECT_EQ(Dot(drawn->Normal({2, 0}), drawn->Point({2, 0})) < 0, found.isTurned);
  }
  // A short stretch lies between two knots, and tells no less.
  EXPECT_FALSE(PlainPieceOf(*As<BCurve>(Wave()), {0.1, 0.11}));
}

int ClassOfCurve(int edge) {
  int curve = 0, cls = 0;
  EXPECT_EQ(0, BX_EDGE_ask_geometry(edge, false, &curve, &cls, nullptr, nullptr, nullptr));
  return cls;
}

// That another system has written all of a body as splines shows nowhere but at an edge that somebody has named.
TEST_F(PlainForms, ComeFromFiles) {
  checksBodies = false;  // the corners of a ball are none to a spline
  for (const int body : {MakeRoundBlock(3), MakeTurned({{12, 0}, {12, 15}, {8, 19}, {8, 40}})}) {
    const std::string before = Dump(body);
    WriteAsSplines(body);
    BX_PART_transmit_o_s options;
    BX_MEMORY_block_s block;
    const auto readAgain = [&] {
      int count = 0, *parts = nullptr;
      EXPECT_EQ(0, BX_PART_transmit_b(1, &body, &options, &block));
      EXPECT_EQ(0, BX_PART_receive_b(block, nullptr, &count, &parts));
      EXPECT_EQ(0, BX_MEMORY_block_f(&block));
      return Taken(count, parts).at(0);
    };
    EXPECT_EQ(before, Dump(readAgain()));

    int group = 0;
    const int edge = EdgesIn(body).front();
    ASSERT_EQ(0, BX_GROUP_create_from_entities(body, BX::GroupType::Standard, 1, &edge, &group));
    EXPECT_EQ(BX_CLASS_bcurve, ClassOfCurve(EdgesIn(readAgain()).front()));
  }
}

// A spoiled number could keep the reader busy for ever.
TEST_F(PlainForms, RefuseAnEdgeThatWindsRoundAMillionTimes) {
  checksBodies = false;
  const int body = MakeCylinder(5, 8);
  WriteAsSplines(body);
  ASSERT_EQ(0, Change("wind", [&] { TheModel().Modify<Edge>(EdgesIn(body).front()).t1 *= 1e6; }));
  BX_PART_transmit_o_s options;
  BX_MEMORY_block_s block;
  ASSERT_EQ(0, BX_PART_transmit_b(1, &body, &options, &block));
  EXPECT_EQ(BX::Error::BadFile, BX_PART_receive_b(block, nullptr, nullptr, nullptr));
  EXPECT_EQ(0, BX_MEMORY_block_f(&block));
}

// What is drawn in a sheet stays a spline with its poles; a solid that takes up the same curve is no drawing.
TEST_F(PlainForms, AreNotPutIntoDrawings) {
  for (const auto& [body, cls] : {std::pair{MakeSheet(40, 30), BX_CLASS_bcurve}, {MakeBlock(40, 30), BX_CLASS_line}}) {
    Net net = ReadNet(FacesIn(body));
    for (Net::Edge& edge : net.edges) edge.curve = AsSpline(*edge.curve, {edge.t0, edge.t1});
    ASSERT_TRUE(CommitNet(net));
    EXPECT_EQ(cls, ClassOfCurve(EdgesIn(body).front()));
  }
}

}  // namespace
