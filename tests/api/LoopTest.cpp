/*
 * Checks loops built from references to the edges of one wire, a rectangle of 60 by 40. Edges are
 * picked by their midpoints, so an index into kMiddles means the same side in each test. The first
 * two tests go through the host's slots and its integer tags; the other two work on the loop
 * objects themselves, with plain pointers to references. Between them they cover what is stored
 * for an edge, saving and rolling back, whether edges join end to end, and what remains when an
 * edge goes away.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "Hosted.h"
#include "host/slots/Interaction.h"
#include "host/slots/Loop.h"
#include "host/slots/Mark.h"
#include "host/slots/Object.h"
#include "host/slots/Profile.h"
#include "interaction/Reference.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "support/Files.h"
#include "support/Interaction.h"

using namespace QOR;

namespace {

const std::vector<Vec3> kCorners{{0, 0, 0}, {60, 0, 0}, {60, 40, 0}, {0, 40, 0}};
// Entry i lies halfway between corner i and the next, and the last one wraps: {0, 20, 0} is
// between {0, 40, 0} and {0, 0, 0}. Neighbours share a corner, while 0 and 2, like 1 and 3, are
// opposite sides.
const std::vector<Vec3> kMiddles{{30, 0, 0}, {60, 20, 0}, {30, 40, 0}, {0, 20, 0}};

}  // namespace

TEST(Loops, RememberWhatTheHostSaysOfTheirEdges) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int wire = MakeWire(kCorners, true);
  Array<int> edges;
  for (const Vec3& place : kMiddles) edges.Add(part.Call(slot::CreateReference, EdgeAt(wire, place), 0));
  const int loop = part.Call(slot::CreateLoop, edges);
  ASSERT_NE(0, loop) << part.Result();
  Array<int> own;
  EXPECT_EQ(4, part.Call(slot::LoopGetEdges, loop, own));
  EXPECT_EQ(edges, own);
  // Taken before the unused references are destroyed: a reference to the loop itself must still
  // have its type afterwards.
  const int whole = part.Call(slot::CreateReference, loop, 0);
  part.Call(slot::DestroyUnusedReferences);
  EXPECT_EQ(ObjectTypeLoopReference, part.Call(slot::GetObjectType, whole));

  LoopEdgeCapType type{};
  EXPECT_FALSE(part.Call(slot::LoopEdgeIsCapEdge, loop, edges[1], type));
  // Set before anything is said of the edges, so that rolling back to it at the end undoes the
  // free end of edges[2].
  const int mark = part.Call(slot::CreateMark);
  part.Call(slot::LoopEdgeSetCapType, loop, edges[1], LoopEdgeCapTypeLine);
  part.Call(slot::LoopEdgeSetPointConstrainMode, loop, edges[2], 1, LoopEdgeOpenEndConstrainModeFree);
  EXPECT_TRUE(part.Call(slot::LoopEdgeIsCapEdge, loop, edges[1], type));
  EXPECT_EQ(LoopEdgeCapTypeLine, type);
  EXPECT_EQ(LoopEdgeOpenEndConstrainModeFree, part.Call(slot::LoopEdgeGetPointConstrainMode, loop, edges[2], 1));
  // The mode is kept for each end by itself: only end 1 was set free, so end 0 still answers with
  // the mode it had without being set.
  EXPECT_EQ(LoopEdgeOpenEndConstrainModeAligned, part.Call(slot::LoopEdgeGetPointConstrainMode, loop, edges[2], 0));

  const std::string path = TestFilePath("LoopTest.xml");
  part.Call(slot::DebugSaveToFile, path.c_str());
  const int tag = part.Call(slot::DebugCreateFromFile, kNewestVersion, path.c_str());
  // Removed ahead of the assertion, so that a failed read leaves no file behind.
  std::filesystem::remove(path);
  ASSERT_NE(0, tag) << part.Result();
  const InteractionHandle copy = hosted.host.Adopt(tag);
  std::string differences;
  EXPECT_TRUE(part.Call(slot::DebugCompare, tag, InteractionCompareType(0), &differences)) << differences;

  EXPECT_EQ(0, part.Call(slot::CreateLoop, Array<int>{edges[0], loop}));
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "an edge that is none";
  part.Call(slot::LoopEdgeUnsetCapType, loop, edges[1]);
  EXPECT_EQ(ResultTypeSuccess, part.Result());
  part.Call(slot::LoopEdgeUnsetCapType, loop, edges[1]);
  EXPECT_EQ(ResultTypeNotFound, part.Result()) << "it has none";
  part.Call(slot::LoopEdgeGetPointConstrainMode, loop, edges[2], 2);
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "no end";
  part.Call(slot::LoopEdgeSetCapType, loop, loop, LoopEdgeCapTypeArc);
  EXPECT_EQ(ResultTypeFailed, part.Result()) << "no edge";
  part.Call(slot::RollToMark, mark);
  EXPECT_EQ(LoopEdgeOpenEndConstrainModeAligned, part.Call(slot::LoopEdgeGetPointConstrainMode, loop, edges[2], 1));
}

TEST(Loops, AreInOrderWhereTheirEdgesMeet) {
  Hosted hosted;
  InteractionHandle& part = hosted.part;
  const int wire = MakeWire(kCorners, true);
  const double origin[] = {0, 0, 0}, up[] = {0, 0, 1}, along[] = {1, 0, 0};
  part.Call(slot::CreateProfile, Array<int>{wire}, origin, up, along);
  Array<int> edges;
  for (const Vec3& place : kMiddles) edges.Add(part.Call(slot::CreateReference, EdgeAt(wire, place), 0));
  // Sides 0 and 2 share no corner, so the check has to turn torn down, while whole goes round in
  // order.
  const int whole = part.Call(slot::CreateLoop, edges),
            torn = part.Call(slot::CreateLoop, Array<int>{edges[0], edges[2]});
  const Array<CheckItemType> loops = {CheckItemTypeLoop};
  EXPECT_TRUE(part.Call(slot::CheckItems, Array<int>{whole}, loops, 0, nullptr)) << part.Result();
  EXPECT_FALSE(part.Call(slot::CheckItems, Array<int>{torn}, loops, 0, nullptr));
}

TEST(Loops, AreChainedEdgeByEdge) {
  using VOVERAD019::Reference;
  const LiveInteraction part;
  const int wire = MakeWire(kCorners, true);
  const struct {
    const char* what;
    std::vector<int> edges;
    bool isChained, isClosed;
    // Places count within the edges of the case, not within kMiddles: in "backwards" the cap at
    // place 0 is side 3. The nearest edge onward comes first, then the nearest one back, and other
    // caps are passed over. In "all", going on from place 1 skips the cap at 2 and reaches 3, and
    // going back reaches 0. In "open" the only edge without a cap is the answer both ways.
    std::vector<int> caps, nearest;  // by their places, the nearest ones about the first cap
  } cases[] = {
      {"all", {0, 1, 2, 3}, true, true, {1, 2}, {3, 0}},
      {"backwards", {3, 2, 1, 0}, true, true, {0}, {1, 3}},
      {"open", {1, 2}, true, false, {0}, {1, 1}},
      {"one", {2}, true, false, {}, {}},
      {"scrambled", {0, 2, 1, 3}, false, false, {}, {}},
      {"one twice", {0, 1, 0}, false, false, {}, {}},
      {"none", {}, false, false, {}, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    std::vector<Reference*> edges;
    for (const int edge : c.edges) edges.push_back(Reference::Create(part, EdgeAt(wire, kMiddles[edge]), nullptr));
    VOVERAD019::Loop* const loop = VOVERAD019::Loop::Create(part, edges, nullptr);
    for (const int cap : c.caps) loop->SetEdgeCapType(edges[cap], LoopEdgeCapTypeArc);
    const VOVERAD019::LoopTopology topology = part->GetProfileModelUtils().ComputeLoopTopology(*loop);
    EXPECT_EQ(c.isChained ? ResultTypeSuccess : ResultTypeLoopNotChained, topology.result);
    EXPECT_EQ(c.isClosed, topology.isClosed);
    for (std::size_t i = 1; c.isChained && i < topology.edges.size(); ++i) {
      EXPECT_EQ(topology.edges[i - 1].endVertex, topology.edges[i].startVertex);
    }
    std::vector<Reference*> nearest;
    for (const int place : c.nearest) nearest.push_back(edges[place]);
    if (!c.caps.empty()) {
      EXPECT_EQ(nearest, loop->GetNearestNonCapEdges(edges[c.caps[0]]));
    }
    loop->Destroy();
  }
}

// What is said of the others stays with them.
TEST(Loops, LetGoOfAnEdge) {
  using VOVERAD019::Reference;
  const LiveInteraction part;
  const int wire = MakeWire(kCorners, true);
  std::vector<Reference*> edges;
  for (const Vec3& place : kMiddles) edges.push_back(Reference::Create(part, EdgeAt(wire, place), nullptr));
  VOVERAD019::Loop* const loop = VOVERAD019::Loop::Create(part, edges, nullptr);
  // The cap is set through the reference, not the place. When edges[1] goes, edges[2] moves up
  // from the third place to the second and has to stay a cap there.
  loop->SetEdgeCapType(edges[2], LoopEdgeCapTypeArc);
  edges[1]->Destroy();
  EXPECT_EQ((std::vector{edges[0], edges[2], edges[3]}), loop->GetReferences());
  EXPECT_EQ((std::vector{edges[0], edges[3]}), loop->GetNonCapEdges());
}
