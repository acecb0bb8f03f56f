/*
 * Reads faces of a body into a Net, changes its geometry or topology and commits it, then looks at
 * the fault, the events and the body that results. ReadNet brings the wanted faces together with
 * their neighbours, Move shifts one face with its edges and corners, and CommitNet either puts the
 * whole change into the body or names a NetFault. Other tests build sheets and solids from nothing
 * with NetBuilder, whose net goes through the same CommitNet. Indices in a Net refer to its own
 * lists, while tags refer to the model, so IndexOf leads from the one to the other.
 */
#include "kernel/net.h"

#include <algorithm>
#include <set>

#include "kernel/model/Call.h"
#include "kernel/topology/Walk.h"
#include "support/KernelAsk.h"
#include "support/KernelTest.h"

using namespace kernel;

namespace {

using Nets = KernelTest;

// Gives -1 for a face that the net has not read, so the result has to be known as found before it
// serves as an index.
int IndexOf(const Net& net, int face) {
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    if (net.faces[i].tag == face) return static_cast<int>(i);
  return -1;
}

// Moves a face whose neighbours' straight edges follow it.
void Move(Net& net, int face, const Vec3& by) {
  // Shifts the face with its own edges and corners first, then draws new lines for other edges
  // that end in a shifted corner. When a block's top rises from 30 to 35, its four edges are
  // shifted and the four upright ones are drawn again with length 35.
  const Transform shift = Transform::Translation(by);
  // Elements are char because std::exchange needs a real reference, which std::vector<bool>
  // doesn't give.
  std::vector<char> moved(net.vertices.size()), own(net.edges.size());
  net.faces[face].surface = net.faces[face].surface->Transformed(shift);
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      Net::Edge& edge = net.edges[fin.edge];
      edge.curve = edge.curve->Transformed(shift);
      own[fin.edge] = true;
      // A negative index means an edge without corners, such as a full circle. Two edges of the
      // face share each corner, so the mark in moved keeps it from being shifted twice.
      for (const int vertex : {edge.start, edge.end})
        if (vertex >= 0 && !std::exchange(moved[vertex], true)) net.vertices[vertex].point += by;
    }
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    Net::Edge& edge = net.edges[i];
    // Edges already shifted, rings without corners and edges with both ends in place keep their
    // curves.
    if (own[i] || edge.start < 0 || (!moved[edge.start] && !moved[edge.end])) continue;
    const Vec3 a = net.vertices[edge.start].point, b = net.vertices[edge.end].point;
    // The direction has length one, so the parameter on the line is the distance from a, and the
    // edge runs from 0 to Distance(a, b). The ends must not coincide.
    edge.curve = MakeLine(a, Unit(b - a));
    edge.forward = true, edge.t0 = 0, edge.t1 = Distance(a, b);
  }
}

TEST_F(Nets, RaisesTheTopOfABlock) {
  const int block = MakeBlock(10, 20, 30), top = TopFace(block);
  Net net = ReadNet(std::span(&top, 1));
  EXPECT_EQ(top, net.faces[0].tag);
  // The top and the four sides that meet it.
  EXPECT_EQ(5u, net.faces.size());
  Move(net, 0, {0, 0, 5});
  const NetResult result = CommitNet(net);
  ASSERT_EQ(NetFault::None, result.fault);
  EXPECT_NEAR(10 * 20 * 35, Volume(block), 1e-9);
  // All but the bottom and what bounds it.
  int modified = 0;
  for (const Event& event : result.events) modified += event.kind == EventKind::Modified;
  // Five faces, eight edges (four round the top and four upright) and four corners.
  EXPECT_EQ(5 + 8 + 4, modified);
  // Nothing may be reported besides these modifications.
  EXPECT_EQ(result.events.size(), std::size_t(modified));
}

// As those do that stand in for the missing walls of several notches.
TEST_F(Nets, LooseSheetsPassThroughEachOther) {
  // The same shapes are tried as both types: a general body lets its sheets pass through each
  // other, a sheet body does not.
  for (const int type : {BX::BodyType::General, BX::BodyType::Sheet}) {
    NetBuilder builder(type);
    builder.Polygon(std::vector<Vec3>{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}});
    for (const double x : {12, 30}) builder.Polygon(std::vector<Vec3>{{x, 2, -5}, {x, 8, -5}, {x, 8, 5}, {x, 2, 5}});
    int body = builder.Commit();
    // Takes the body by reference, so that after the file is read back the same function moves the
    // wall of the new body.
    const auto moveBy = [&body](double from, double way) {
      const int face = FaceAt(body, {from, 5, 3});
      Net net = ReadNet(std::span(&face, 1));
      Move(net, 0, {way, 0, 0});
      return CommitNet(net).fault;
    };
    const bool isLoose = type == BX::BodyType::General;
    // The wall goes from x = 12 to x = 5, right through the square that spans 0 to 10.
    ASSERT_EQ(isLoose ? NetFault::None : NetFault::Piercing, moveBy(12, -7));
    // The sheet body refused the move, so it has no crossing walls for what follows.
    if (!isLoose) continue;

    // One of them goes, and the others stay as they are, also in a file.
    Net net = ReadNet(std::array{FaceAt(body, {30, 5, 3})});
    // What was read and is no longer in the net gets removed by the commit, so emptying the lists
    // takes this wall away.
    net.faces.clear(), net.edges.clear(), net.vertices.clear();
    ASSERT_EQ(NetFault::None, CommitNet(net).fault);
    BX_MEMORY_block_s block;
    ASSERT_EQ(0, BX_PART_transmit_b(1, &body, nullptr, &block));
    int count = 0, *parts = nullptr;
    ASSERT_EQ(0, BX_PART_receive_b(block, nullptr, &count, &parts));
    BX_MEMORY_block_f(&block);
    body = Taken(count, parts).at(0);
    // From 5 to 6 the wall still stands in the square, so the body that was read back must be a
    // general one too.
    EXPECT_EQ(NetFault::None, moveBy(5, 1));
  }
}

TEST_F(Nets, ReadsOnlyTheLoopsThatMeetAHole) {
  std::size_t sizes[2];
  for (const int holes : {4, 100}) {
    const int plate = MakePerforatedPlate(holes);
    // The plate measures 1000 by 1000. Four holes give a pitch of 500 and a first centre at 250, a
    // hundred give 100 and 50. The holes have radius 2, so middle + 2 lies on the first one's
    // wall.
    const double pitch = 1000 / std::sqrt(holes), middle = pitch / 2;
    const int hole = FaceAt(plate, {middle + 2, middle, 5});
    Net net = ReadNet(std::span(&hole, 1));
    // Index 0 is for 4 holes and 1 for 100. Equal sizes at the end show that reading doesn't grow
    // with the holes that aren't touched.
    sizes[holes == 100] = net.read.size();
    // The hole's wall with the top and the bottom.
    EXPECT_EQ(3u, net.faces.size());

    Move(net, 0, {7, 0, 0});
    ASSERT_EQ(NetFault::None, CommitNet(net).fault);
    EXPECT_EQ(hole, FaceAt(plate, {middle + 9, middle, 5}));
    // Into the next hole, and out of the plate.
    for (const double way : {pitch - 7, -middle - 20}) {
      Net far = ReadNet(std::span(&hole, 1));
      Move(far, 0, {way, 0, 0});
      EXPECT_NE(NetFault::None, CommitNet(far).fault) << way;
    }
    // One hole takes away kPi * 2 * 2 * 10, which is kPi * 40. The refused moves must not have
    // changed this.
    EXPECT_NEAR(1e7 - holes * kPi * 40, Volume(plate), 1e-2);
  }
  EXPECT_EQ(sizes[0], sizes[1]);
}

TEST_F(Nets, GrowsWithTheChangeAndLeavesTheRestAlone) {
  const int plate = MakePlate({.holes = {{30, 30, 5}, {70, 30, 5}}});
  const int hole = FaceAt(plate, {35, 30, 10}), top = TopFace(plate);
  Net net = ReadNet(std::span(&hole, 1));
  const int above = IndexOf(net, top);
  // Only the loop that meets the hole was read, so the face is not whole: its outline and the
  // other hole's rim are absent from its loops.
  EXPECT_FALSE(net.faces[above].whole);
  EXPECT_EQ(1u, net.faces[above].loops.size());
  // The other hole counts without being read.
  EXPECT_TRUE(Contains(net, above, {50, 30, 20}));
  // These two points lie in the middle of the unread hole and of the one that was read.
  EXPECT_FALSE(Contains(net, above, {70, 30, 20}));
  EXPECT_FALSE(Contains(net, above, {30, 30, 20}));

  ExtendNet(net, std::span(&top, 1));
  // Extending keeps the indices of faces already in the net, so earlier ones remain usable.
  EXPECT_EQ(above, IndexOf(net, top));
  EXPECT_TRUE(net.faces[above].whole);
  // The outline and the rims of both holes.
  EXPECT_EQ(3u, net.faces[above].loops.size());
  // The first hole, top and bottom, four sides and the other hole.
  EXPECT_EQ(1u + 2 + 4 + 1, net.faces.size());
  const NetResult result = CommitNet(net);
  EXPECT_EQ(NetFault::None, result.fault);
  // Committing what was only read must count as no change at all.
  EXPECT_TRUE(result.events.empty());
}

TEST_F(Nets, RefusesWhatIsNoBody) {
  const int plate = MakePlate({.holes = {{30, 30, 5}}, .pockets = {{70, 30, 20, 20, 5}}});
  const int top = TopFace(plate), hole = FaceAt(plate, {35, 30, 10}), pocket = FaceAt(plate, {70, 30, 15});
  const int side = FaceAt(plate, {0, 30, 10});
  const struct {
    const char* what;
    // The face to read the net from. It comes first in the net, which is why the spoilers work on
    // faces[0].
    int face;
    NetFault fault;
    std::function<void(Net&)> spoil;
  } cases[] = {
      {"fin left out", top, NetFault::OpenLoop, [](Net& net) { net.faces[0].loops[0].fins.pop_back(); }},
      {"hole face left out", hole, NetFault::BadUse, [](Net& net) { net.faces.erase(net.faces.begin()); }},
      {"edge off the surface", top, NetFault::OffGeometry,
       [](Net& net) { net.faces[0].surface = MakeOffset(net.faces[0].surface, 1e-3); }},
      {"edge without length", side, NetFault::Degenerate,
       [](Net& net) {
         // Start and end parameter become equal, so the edge shrinks to a point on its curve.
         net.edges[net.faces[0].loops[0].fins[0].edge].t1 = net.edges[net.faces[0].loops[0].fins[0].edge].t0;
       }},
      {"hole into the pocket", hole, NetFault::Crossing,
       [](Net& net) {
         // The centre goes from x = 30 to 58, and with radius 5 the hole reaches 63, while the
         // pocket begins at 60.
         Move(net, 0, {28, 0, 0});
       }},
      {"pocket through the bottom", pocket, NetFault::Piercing,
       [](Net& net) {
         // The pocket's floor goes from z = 15 to -5, below the bottom at 0.
         Move(net, 0, {0, 0, -20});
       }},
      {"face turned", top, NetFault::InsideOut, [](Net& net) { net.faces[0].forward = !net.faces[0].forward; }},
      {"hole beside the plate", hole, NetFault::InsideOut,
       [](Net& net) {
         // The centre lands at x = -50, where there is no plate.
         Move(net, 0, {-80, 0, 0});
       }},
      {"planes that only holes bound", side, NetFault::InsideOut,
       [&](Net& net) {
         std::set<int> sides{side};
         for (const Vec3& p : {Vec3{100, 30, 10}, {50, 0, 10}, {50, 60, 10}}) sides.insert(FaceAt(plate, p));
         // Reading all four sides also brings the outlines of top and bottom. With the sides gone
         // and those loops cleared, the two planes are bounded only by the rims that were not
         // read.
         ExtendNet(net, std::vector<int>(sides.begin(), sides.end()));
         std::erase_if(net.faces, [&](const Net::Face& face) { return sides.contains(face.tag); });
         for (Net::Face& face : net.faces) face.loops.clear();
       }},
      {"ball within the material", side, NetFault::InsideOut,
       [](Net& net) {
         // A whole sphere needs no loops. This one spans z = 7 to 13 and touches no other face, so
         // only its place within the material is wrong.
         net.faces.push_back({.surface = MakeSphere({{50, 10, 10}, {0, 0, 1}}, 3)});
       }},
  };
  const double volume = Volume(plate);
  for (const auto& c : cases) {
    // Read again for each case, as spoiling alters the net. The plate is shared by all of them.
    Net net = ReadNet(std::span(&c.face, 1));
    ASSERT_GE(IndexOf(net, c.face), 0);
    c.spoil(net);
    const NetResult result = CommitNet(net);
    EXPECT_EQ(c.fault, result.fault) << c.what;
    // Compared exactly, since a refused commit must leave the body as it was.
    EXPECT_EQ(volume, Volume(plate)) << c.what;
  }
}

// A ball without its cap. One more ring lies beside that, or in what the first has cut out, far above it.
TEST_F(Nets, RefusesAHoleWithinAHoleThatBulges) {
  // The lean is the angle in radians between the axes of the two rings. The first ring opens by
  // kPi / 3, about 1.05, and the second by 0.1. At 2 the second lies clear of the first; at 0.4 it
  // ends at 0.5, well inside what is cut away.
  const auto commit = [&](double lean) {
    NetBuilder builder(BX::BodyType::Sheet);
    const auto ring = [&](double angle, double opening) {
      // A circle at distance 10 * cos(opening) along the axis with radius 10 * sin(opening) lies
      // on the sphere of radius 10.
      const Vec3 axis{std::sin(angle), 0, std::cos(angle)};
      return NetBuilder::Fins{
          builder.Along(MakeCircle({10 * std::cos(opening) * axis, axis}, 10 * std::sin(opening)), {0, kTurn}, false)};
    };
    builder.Face(MakeSphere({{0, 0, 0}, {0, 0, 1}}, 10), true, {ring(0, kPi / 3), ring(lean, 0.1)});
    return CommitNet(builder.net).fault;
  };
  EXPECT_EQ(NetFault::None, commit(2));
  EXPECT_EQ(NetFault::InsideOut, commit(0.4));
}

// One band goes round a cone, or its tip. Another rim would leave two of them, and so would a piece beside the tip.
TEST_F(Nets, RefusesTwoPartsOfAConeAsOneFace) {
  const struct {
    const char* what;
    std::vector<double> rims;  // heights: above the first one, below the next, and so on
    bool hasPiece;
    NetFault fault;
  } cases[] = {
      {"a band", {0, 5}, false, NetFault::None},
      {"the tip", {5}, false, NetFault::None},
      {"a band and the tip", {0, 2, 5}, false, NetFault::InsideOut},
      {"a piece beside the tip", {5}, true, NetFault::InsideOut},
  };
  for (const auto& c : cases) {
    NetBuilder builder(BX::BodyType::Sheet);
    // The cone narrows upwards by 45 degrees, so its radius is 10 - height and its tip is at
    // height 10.
    const auto circleAt = [](double height) { return MakeCircle({{0, 0, height}, {0, 0, 1}}, 10 - height); };
    std::vector<NetBuilder::Fins> loops;
    // The directions alternate, so that the face lies above the first rim, below the second and
    // above the third. Rims at 0, 2 and 5 thus leave a band from 0 to 2 and the tip from 5 up.
    for (const double height : c.rims)
      loops.push_back({builder.Along(circleAt(height), {0, kTurn}, loops.size() % 2 == 0)});
    if (c.hasPiece) {
      // A patch between heights 1 and 2, below the rim at 5: along the low circle from 0 to 1, up,
      // back along the high one and down again.
      const CurvePtr low = circleAt(1), high = circleAt(2);
      loops.push_back({builder.Along(low, {0, 1}), builder.Straight(low->Point(1), high->Point(1)),
                       builder.Along(high, {0, 1}, false), builder.Straight(high->Point(0), low->Point(0))});
    }
    builder.Face(MakeCone({{0, 0, 0}, {0, 0, -1}}, 10, kPi / 4), true, loops);
    EXPECT_EQ(c.fault, CommitNet(builder.net).fault) << c.what;
  }
}

// Each has a tab beyond their common edges. There no edge runs into either of them.
TEST_F(Nets, RefusesFacesThatRunThroughEachOtherFromCornerToCorner) {
  // One face lies in the plane z = 0, the other in y = 0. They have the edges from x = 0 to 2 and
  // from 8 to 10 in common; between these, both tabs go on past the line, so the faces cross from
  // corner to corner.
  NetBuilder builder(BX::BodyType::Sheet);
  builder.Polygon(
      std::vector<Vec3>{{0, 0, 0}, {2, 0, 0}, {2, -4, 0}, {8, -4, 0}, {8, 0, 0}, {10, 0, 0}, {10, 9, 0}, {0, 9, 0}});
  builder.Polygon(
      std::vector<Vec3>{{10, 0, 0}, {8, 0, 0}, {8, 0, 4}, {2, 0, 4}, {2, 0, 0}, {0, 0, 0}, {0, 0, -5}, {10, 0, -5}});
  EXPECT_EQ(NetFault::Piercing, CommitNet(builder.net).fault);
}

// A face with a notch, and in there a piece of it that touches the rest in the notch's tip. The edges may have that
// corner in common, or one each.
TEST_F(Nets, RefusesAPieceOutsideThatTouchesTheRest) {
  // The notch runs from (4, 0) to its tip at (5, 5) and back to (6, 0). The triangle in it hangs
  // from the same tip, so that point occurs twice, at places 2 and 5.
  const std::vector<Vec3> outline{{0, 0, 0}, {4, 0, 0}, {5, 5, 0}, {5.5, 1, 0}, {4.5, 1, 0},
                                  {5, 5, 0}, {6, 0, 0}, {9, 0, 0}, {5, 9, 0}};
  for (const bool isCommon : {true, false}) {
    NetBuilder builder(BX::BodyType::Sheet);
    const NetBuilder::Fins fins = builder.Polygon(outline).loops[0].fins;
    Net& net = builder.net;
    if (!isCommon) {
      // A second corner at the same point takes over the fins that arrive at place 5 and leave it,
      // so the triangle and the rest touch without sharing a vertex. Which end of the edge to
      // replace depends on the fin's direction.
      const int corner = static_cast<int>(net.vertices.size());
      net.vertices.push_back({.point = outline[5]});
      (fins[4].forward ? net.edges[fins[4].edge].end : net.edges[fins[4].edge].start) = corner;
      (fins[5].forward ? net.edges[fins[5].edge].start : net.edges[fins[5].edge].end) = corner;
    }
    EXPECT_EQ(NetFault::InsideOut, CommitNet(net).fault) << isCommon;
  }
}

// Also after it could move, as in the steps of a drag.
TEST_F(Nets, RefusesToMoveWhatWasFaultyBefore) {
  const int top = TopFace(MakeBlock());
  int partition = 0, mark = 0;
  ASSERT_EQ(0, BX_SESSION_ask_curr_partition(&partition));
  ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &mark));
  const auto raiseTop = [&] {
    // The net is read anew for each try, after the return to the mark or the turn of the face.
    Net net = ReadNet(std::span(&top, 1));
    Move(net, 0, {0, 0, 5});
    return CommitNet(net).fault;
  };
  // Going back to the mark each time lets the second round repeat exactly the same move.
  for (int step = 0; step < 2; ++step) {
    EXPECT_EQ(NetFault::None, raiseTop());
    ASSERT_EQ(0, BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
  }
  // Cleared before the face is turned, as the block stays faulty until the test ends.
  checksBodies = false;
  Change("Turn", [&] { TheModel().Modify<Face>(top).forward ^= true; });
  // The same move was accepted above, so the turned face alone must make it fail, and on the
  // second try as well.
  for (int step = 0; step < 2; ++step) EXPECT_EQ(NetFault::InsideOut, raiseTop());
}

// Two faces touch along lines of their own, which is sound. In one face the same lines would lie on each other.
TEST_F(Nets, RefusesToMakeOneOfFacesThatOnlyTouch) {
  // The first rectangle ends at x = 4 and the second begins there. Their edges lie on each other
  // from y = 20 to 40, and the corner (4, 40) belongs to both.
  NetBuilder builder(BX::BodyType::Sheet);
  builder.Polygon(std::array{Vec3{0, 0, 0}, Vec3{4, 0, 0}, Vec3{4, 40, 0}, Vec3{0, 40, 0}});
  builder.Polygon(std::array{Vec3{4, 40, 0}, Vec3{4, 20, 0}, Vec3{30, 20, 0}, Vec3{30, 40, 0}});
  const int sheet = builder.Commit();
  Net net = ReadNet(std::array{FaceAt(sheet, {1, 1, 0}), FaceAt(sheet, {20, 30, 0})});
  const auto startsAtCorner = [&](const Net::Fin& fin) {
    const Net::Edge& edge = net.edges[fin.edge];
    return Distance(net.vertices[fin.forward ? edge.start : edge.end].point, {4, 40, 0}) < 1e-9;
  };
  std::vector<Net::Fin>&own = net.faces[0].loops[0].fins, &others = net.faces[1].loops[0].fins;
  // Both loops are joined at the common corner: the second is rotated to start there and put in
  // before the first one's fin that starts there. This gives one closed loop that goes round both
  // rectangles.
  std::ranges::rotate(others, std::ranges::find_if(others, startsAtCorner));
  own.insert(std::ranges::find_if(own, startsAtCorner), others.begin(), others.end());
  // The reference others points into the face removed here and must not be used from now on.
  net.faces.pop_back();
  EXPECT_EQ(NetFault::Crossing, CommitNet(net).fault);
}

TEST_F(Nets, PlacesFollowMovesAndRolls) {
  const int plate = MakePerforatedPlate(100), hole = FaceAt(plate, {52, 50, 5}), bottom = FaceAt(plate, {500, 500, 0});
  // Centred on the hole's axis, before and after the move by 25. The next holes are 100 apart, so
  // none of them comes near.
  const Box before = Box::Around({50, 50, 5}, 1), after = Box::Around({75, 50, 5}, 1);
  const auto isNear = [&](const Box& box) { return FacesNear(plate, box) == std::vector{hole}; };
  // The boxes lie around z = 5, so they are grown by 5 to reach the bottom face at z = 0.
  const auto rimsNear = [&](const Box& box) { return EdgesNear(bottom, box.Grown(5)).size(); };
  int partition = 0, mark = 0;
  ASSERT_EQ(0, BX_ENTITY_ask_partition(plate, &partition));
  ASSERT_EQ(0, BX_PARTITION_make_pmark(partition, &mark));
  EXPECT_TRUE(isNear(before) && !isNear(after));

  Net net = ReadNet(std::span(&hole, 1));
  Move(net, 0, {25, 0, 0});
  ASSERT_TRUE(bool(CommitNet(net)));
  EXPECT_TRUE(!isNear(before) && isNear(after));
  EXPECT_EQ(0u, rimsNear(before));
  EXPECT_EQ(1u, rimsNear(after));
  ASSERT_EQ(0, BX_PMARK_goto_2(mark, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
  // Whatever finds faces by place has to follow the rollback too, not just the model's entities.
  EXPECT_TRUE(isNear(before) && !isNear(after));
  EXPECT_EQ(1u, rimsNear(before));
}

// A rectangle drawn on the top parts it: loose fins are closed to an outline with a hole, and what fills the hole.
TEST_F(Nets, SplitsAFaceByLooseFins) {
  const int block = MakeBlock(10, 10, 10), top = TopFace(block);
  Net net = ReadNet(std::span(&top, 1));
  std::vector<Net::Fin> fins = net.faces[0].loops[0].fins;
  const Vec3 corners[] = {{2, 2, 10}, {6, 2, 10}, {6, 7, 10}, {2, 7, 10}};
  const int first = static_cast<int>(net.vertices.size());
  for (const Vec3& p : corners) net.vertices.push_back({.point = p});
  // The last edge closes the rectangle, as (i + 1) % 4 leads from corner 3 back to 0. Each edge
  // gets two fins, one for the face on either side of it.
  for (int i = 0; i < 4; ++i) {
    const Vec3 &a = corners[i], &b = corners[(i + 1) % 4];
    net.edges.push_back(
        {.curve = MakeLine(a, Unit(b - a)), .t1 = Distance(a, b), .start = first + i, .end = first + (i + 1) % 4});
    for (const bool forward : {true, false}) fins.push_back({static_cast<int>(net.edges.size()) - 1, forward});
  }
  // Turned round to show that Reloop finds the loops itself, whatever the order of the fins.
  std::reverse(fins.begin(), fins.end());
  Reloop(net, 0, fins);
  // The five faces that were read and the piece inside the rectangle.
  ASSERT_EQ(6u, net.faces.size());
  const NetResult result = CommitNet(net);
  ASSERT_EQ(NetFault::None, result.fault);
  // The part outside the rectangle keeps the old tag, and the split event lists it ahead of the
  // new piece.
  EXPECT_EQ(top, FaceAt(block, {1, 1, 10}));
  const int piece = FaceAt(block, {3, 3, 10});
  EXPECT_EQ(EventKind::Split, result.events[0].kind);
  EXPECT_EQ((std::vector<int>{top, piece}), result.events[0].after);
  EXPECT_NEAR(1000, Volume(block), 1e-9);
}

TEST_F(Nets, ShellsFollowTheFaces) {
  const auto addBox = [](NetBuilder& builder, double low, double high, bool outwards) {
    // The bits of the number choose the high side: 1 for x, 2 for y and 4 for z. Corner 5 is thus
    // high in x and z and low in y.
    const auto corner = [&](int i) { return Vec3{i & 1 ? high : low, i & 2 ? high : low, i & 4 ? high : low}; };
    for (const auto& side :
         {std::array{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}}) {
      std::vector<Vec3> corners;
      for (const int i : side) corners.push_back(corner(i));
      // Reversing the corners turns every face, so the box bounds a hollow instead of a block.
      if (!outwards) std::reverse(corners.begin(), corners.end());
      builder.Polygon(corners);
    }
  };
  const auto make = [&](std::vector<std::array<double, 3>> boxes) {
    NetBuilder builder(BX::BodyType::Solid);
    for (const auto& [low, high, outwards] : boxes) addBox(builder, low, high, outwards > 0);
    return builder.Commit();
  };
  // Outside counts as a region of its own. Each box, solid or hollow, adds one region and two
  // shells, one for either side of its faces: three nested boxes give 4 and 6. A sheet or a wire
  // parts nothing and has one of each.
  const struct {
    const char* what;
    int body, regions, shells;
  } cases[] = {
      {"block", make({{0, 10, 1}}), 2, 2},
      {"hollow block", make({{0, 10, 1}, {2, 8, 0}}), 3, 4},
      {"block in a hollow block", make({{0, 10, 1}, {2, 8, 0}, {4, 6, 1}}), 4, 6},
      {"two blocks", make({{0, 10, 1}, {20, 30, 1}}), 3, 4},
      {"sheet", MakeSheet(5, 5), 1, 1},
      {"wire", MakeWire(std::vector<Vec3>{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}, false), 1, 1},
  };
  for (const auto& c : cases) {
    int regions = 0, shells = 0;
    EXPECT_EQ(0, BX_BODY_ask_regions(c.body, &regions, nullptr));
    EXPECT_EQ(0, BX_BODY_ask_shells(c.body, &shells, nullptr));
    EXPECT_EQ(c.regions, regions) << c.what;
    EXPECT_EQ(c.shells, shells) << c.what;
  }
  EXPECT_THROW(make({{0, 10, 0}}), std::runtime_error);  // material outside
}

}  // namespace
