// How far what an edit reaches lies from what is dragged.

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <optional>

#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureOptions.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphOutput.h"
#include "diagnostics/UnitAccess.h"
#include "host/Result.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "os/System.h"
#include "relations/Relation.h"
#include "support/Interaction.h"
#include "testers/BehaviourGraphTester.h"
#include "update/UpdateManager.h"

using namespace VOVERAD019;

namespace {

// The top of a plate with a boss is dragged.
struct PlateDrag {
  // Runs after the members are set up, so the top exists when it is selected. The second algorithm
  // is chosen because the graph belongs to its manager.
  PlateDrag() {
    interaction->GetConfigureOptions()->SetConfigureAlgorithm(QOR::ConfigureAlgorithm2);
    interaction->TestAddSelectedReference(top);
  }

  Reference* At(const Vec3& place) { return Reference::Create(interaction, FaceAt(body, place), nullptr); }
  // Starts the drag at the height of the top, z = 20, pointing up. Relations that are to count
  // must be made before this is called.
  bool Configure() {
    interaction->GetOperationsManager()->CreateDragLinearOperation({0, 0, 20}, {0, 0, 1}, {0, 0, 20});
    QOR::ResultType result{};
    return interaction->OperationConfigure(result);
  }
  // None when the graph does not know the face.
  std::optional<int> GetDepth(const Reference* face) {
    // The graph is read through the tag of the interaction after it has been configured. An empty
    // answer differs from a depth of 0, which is that of the dragged face.
    std::vector<BehaviourGraphEntityDepthStruct_s> depths;
    UnitAccess::GetBehaviourGraphEntityDepths(interaction->GetTag(), depths);
    const auto found = std::ranges::find(depths, face->GetEntityTag(), &BehaviourGraphEntityDepthStruct_s::entity);
    return found == depths.end() ? std::nullopt : std::optional(found->leastDepth);
  }

  LiveInteraction interaction;
  const int body = MakePlate({.bosses = {{30, 30, 20, 20, 10}}});
  // Comes last because At needs both the interaction and the body.
  Reference* const top = At({90, 30, 20});
};

}  // namespace

TEST(BehaviourGraph, KnowsHowFarTiedFacesLie) {
  {
    // Has a scope of its own, so that this interaction is gone before the next one is made.
    PlateDrag edit;
    ASSERT_TRUE(edit.Configure());
    // Tests that there is no value at all; a depth of 0 would count as true here and fail.
    EXPECT_FALSE(edit.GetDepth(edit.top)) << "nothing is tied to it";
  }
  PlateDrag edit;
  Reference* const bossTop = edit.At({30, 30, 30});
  Reference* const bottom = edit.At({50, 30, 0});
  // The two relations form a chain from the top over the boss to the bottom, and each adds one to
  // the depth: 0, 1, 2.
  Relation::CreateBinary(edit.interaction, QOR::RelationTypeDistance, edit.top, bossTop);
  Relation::CreateBinary(edit.interaction, QOR::RelationTypeDistance, bossTop, bottom);
  ASSERT_TRUE(edit.Configure());
  EXPECT_EQ(0, edit.GetDepth(edit.top));
  EXPECT_EQ(1, edit.GetDepth(bossTop));
  EXPECT_EQ(2, edit.GetDepth(bottom));
}

// Two short steps lead to the far end before the long one does, which was met first.
TEST(BehaviourGraph, GoesTheShortestWay) {
  using Tester = BehaviourGraphTester;
  PlateDrag edit;
  edit.interaction->EnsureUpdateManager();
  // The manager below is handed this update manager, so the solver is created first.
  edit.interaction->GetUpdateManager()->CreateSolver();
  ConfigureManager2 manager(edit.interaction, edit.interaction->GetUpdateManager(),
                            edit.interaction->GetOperationsManager(), nullptr);
  BehaviourGraph& graph = manager.GetBehaviourGraph();
  // The four nodes are put in by hand, so that their distances depend on the lines below and not
  // on the relations of the plate.
  BehaviourNode& seed = graph.FindOrCreateBehaviourNode({1, nullptr});
  BehaviourNode& far = graph.FindOrCreateBehaviourNode({2, nullptr});
  BehaviourNode& near = graph.FindOrCreateBehaviourNode({3, nullptr});
  BehaviourNode& beyond = graph.FindOrCreateBehaviourNode({4, nullptr});
  BehaviourGraphTestObject& ties = Tester::TestCreateTestGraphObject(graph, {&seed, &far, &near, &beyond});
  // The direct tie of 5 comes first, so the search has to lower the depth of the far node from 5
  // to 1 + 1 = 2. The node beyond it then lies at 3 and not at 6, which is the number the search
  // returns.
  ties.AddSymmetricNodeNodeDistance(seed, far, 5);
  ties.AddSymmetricNodeNodeDistance(seed, near, 1);
  ties.AddSymmetricNodeNodeDistance(near, far, 1);
  ties.AddSymmetricNodeNodeDistance(far, beyond, 1);
  EXPECT_EQ(3, Tester::TestBreadthFirstSearchFrom(graph, {&seed}, true));
  EXPECT_EQ(2, far.GetMinDepthFromSeed());
  EXPECT_EQ(1, near.GetMinDepthFromSeed());
}

// For whoever looks for a fault.
TEST(BehaviourGraph, CanBeDrawn) {
  PlateDrag edit;
  Relation::CreateBinary(edit.interaction, QOR::RelationTypeDistance, edit.top, edit.At({30, 30, 30}));
  edit.interaction->GetOperationsManager()->CreateDragLinearOperation({0, 0, 20}, {0, 0, 1}, {0, 0, 20});
  edit.interaction->EnsureUpdateManager();
  UpdateManager* const update = edit.interaction->GetUpdateManager();
  update->CreateSolver();
  ConfigureConnectionArray connections;
  ConfigureManager2 manager(edit.interaction, update, edit.interaction->GetOperationsManager(), &connections);
  ASSERT_TRUE(manager.Configure());
  // The process number keeps test runs that go on at the same time from writing to one file.
  const std::string name = "BehaviourGraphTest" + std::to_string(getpid());
  ASSERT_TRUE(BehaviourGraphOutput::OutputGraph(manager.GetBehaviourGraph(), name));
  // The output adds a number and the ending to the name it was given, so the path is put together
  // the same way here.
  const std::string path = GetTempFilePath(name + "_0001.gml");
  std::ifstream file(path);
  const std::string text{std::istreambuf_iterator<char>(file), {}};
  std::filesystem::remove(path);
  EXPECT_TRUE(text.starts_with("graph [\n") && text.ends_with("]\n"));
  // The search goes on one character after each hit. The words asked for cannot overlap
  // themselves, so each occurrence counts once.
  const auto count = [&text](const std::string& word) {
    int found = 0;
    for (std::size_t at = text.find(word); at != std::string::npos; at = text.find(word, at + 1)) ++found;
    return found;
  };
  EXPECT_EQ(3, count("node [")) << "two faces and what ties them\n" << text;
  // One edge for each of the two faces, leading to the node of the relation.
  EXPECT_EQ(2, count("edge [")) << text;
}
