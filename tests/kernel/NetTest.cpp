#include "kernel/net.h"

#include <gtest/gtest.h>

#include "kernel/bx.h"
#include "kernel/topology/Walk.h"
#include "support/Kernel.h"

using namespace kernel;

namespace {

int IndexOf(const Net& net, int face) {
  for (std::size_t i = 0; i < net.faces.size(); ++i)
    if (net.faces[i].tag == face) return static_cast<int>(i);
  return -1;
}

// Moves a face whose neighbours' straight edges follow it.
void Move(Net& net, int face, const Vec3& by) {
  const Transform shift = Transform::Translation(by);
  std::vector<char> moved(net.vertices.size()), own(net.edges.size());
  net.faces[face].surface = net.faces[face].surface->Transformed(shift);
  for (const Net::Loop& loop : net.faces[face].loops)
    for (const Net::Fin& fin : loop.fins) {
      Net::Edge& edge = net.edges[fin.edge];
      edge.curve = edge.curve->Transformed(shift);
      own[fin.edge] = true;
      for (const int vertex : {edge.start, edge.end})
        if (vertex >= 0 && !std::exchange(moved[vertex], true)) net.vertices[vertex].point += by;
    }
  for (std::size_t i = 0; i < net.edges.size(); ++i) {
    Net::Edge& edge = net.edges[i];
    if (own[i] || edge.start < 0 || (!moved[edge.start] && !moved[edge.end])) continue;
    const Vec3 a = net.vertices[edge.start].point, b = net.vertices[edge.end].point;
    edge.curve = MakeLine(a, Unit(b - a));
    edge.forward = true, edge.t0 = 0, edge.t1 = Distance(a, b);
  }
}

TEST(Net, RaisesTheTopOfABlock) {
  const KernelSession session;
  const int block = MakeBlock(10, 20, 30), top = TopFace(block);
  Net net = ReadNet(std::span(&top, 1));
  EXPECT_EQ(top, net.faces[0].tag);
  EXPECT_EQ(5u, net.faces.size());
  Move(net, 0, {0, 0, 5});
  const NetResult result = CommitNet(net);
  ASSERT_EQ(NetFault::None, result.fault);
  EXPECT_NEAR(10 * 20 * 35, Volume(block), 1e-9);
  // All but the bottom and what bounds it.
  int modified = 0;
  for (const Event& event : result.events) modified += event.kind == EventKind::Modified;
  EXPECT_EQ(5 + 8 + 4, modified);
  EXPECT_EQ(result.events.size(), std::size_t(modified));
}

TEST(Net, ReadsOnlyTheLoopsThatMeetAHole) {
  const KernelSession session;
  std::size_t sizes[2];
  for (const int holes : {4, 100}) {
    const int plate = MakePerforatedPlate(holes);
    const double pitch = 1000 / std::sqrt(holes), middle = pitch / 2;
    const int hole = FaceAt(plate, {middle + 2, middle, 5});
    Net net = ReadNet(std::span(&hole, 1));
    sizes[holes == 100] = net.read.size();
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
    EXPECT_NEAR(1e7 - holes * kPi * 40, Volume(plate), 1e-2);
  }
  EXPECT_EQ(sizes[0], sizes[1]);
}

TEST(Net, RefusesWhatIsNoBody) {
  const KernelSession session;
  const int plate = MakePlate({.holes = {{30, 30, 5}}, .pockets = {{70, 30, 20, 20, 5}}});
  const int top = TopFace(plate), hole = FaceAt(plate, {35, 30, 10}), pocket = FaceAt(plate, {70, 30, 15});
  const int side = FaceAt(plate, {0, 30, 10});
  const struct {
    const char* what;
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
         net.edges[net.faces[0].loops[0].fins[0].edge].t1 = net.edges[net.faces[0].loops[0].fins[0].edge].t0;
       }},
      {"hole into the pocket", hole, NetFault::Crossing,
       [](Net& net) {
         Move(net, 0, {28, 0, 0});
       }},
      {"pocket through the bottom", pocket, NetFault::Piercing,
       [](Net& net) {
         Move(net, 0, {0, 0, -20});
       }},
      {"face turned", top, NetFault::InsideOut, [](Net& net) { net.faces[0].forward = !net.faces[0].forward; }},
      {"hole beside the plate", hole, NetFault::InsideOut,
       [](Net& net) {
         Move(net, 0, {-80, 0, 0});
       }},
  };
  const double volume = Volume(plate);
  for (const auto& c : cases) {
    Net net = ReadNet(std::span(&c.face, 1));
    ASSERT_GE(IndexOf(net, c.face), 0);
    c.spoil(net);
    const NetResult result = CommitNet(net);
    EXPECT_EQ(c.fault, result.fault) << c.what;
    EXPECT_EQ(volume, Volume(plate)) << c.what;
  }
}

}  // namespace
