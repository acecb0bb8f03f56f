// How far what an edit reaches lies from what is dragged.

#include <gtest/gtest.h>

#include <algorithm>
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

using namespace VOVERAD019;

namespace {

// The top of a plate with a boss is dragged.
struct PlateDrag {
  PlateDrag() {
    interaction->GetConfigureOptions()->SetConfigureAlgorithm(QOR::ConfigureAlgorithm2);
    interaction->TestAddSelectedReference(top);
  }

  Reference* At(const Vec3& place) { return Reference::Create(interaction, FaceAt(body, place), nullptr); }
  bool Configure() {
    interaction->GetOperationsManager()->CreateDragLinearOperation({0, 0, 20}, {0, 0, 1}, {0, 0, 20});
    QOR::ResultType result{};
    return interaction->OperationConfigure(result);
  }
  // None when the graph does not know the face.
  std::optional<int> GetDepth(const Reference* face) {
    std::vector<BehaviourGraphEntityDepthStruct_s> depths;
    UnitAccess::GetBehaviourGraphEntityDepths(interaction->GetTag(), depths);
    const auto found = std::ranges::find(depths, face->GetEntityTag(), &BehaviourGraphEntityDepthStruct_s::entity);
    return found == depths.end() ? std::nullopt : std::optional(found->leastDepth);
  }

  LiveInteraction interaction;
  const int body = MakePlate({.bosses = {{30, 30, 20, 20, 10}}});
  Reference* const top = At({90, 30, 20});
};

}  // namespace

TEST(BehaviourGraph, KnowsHowFarTiedFacesLie) {
  {
    PlateDrag edit;
    ASSERT_TRUE(edit.Configure());
    EXPECT_FALSE(edit.GetDepth(edit.top)) << "nothing is tied to it";
  }
  PlateDrag edit;
  Reference* const bossTop = edit.At({30, 30, 30});
  Reference* const bottom = edit.At({50, 30, 0});
  Relation::CreateBinary(edit.interaction, QOR::RelationTypeDistance, edit.top, bossTop);
  Relation::CreateBinary(edit.interaction, QOR::RelationTypeDistance, bossTop, bottom);
  ASSERT_TRUE(edit.Configure());
  EXPECT_EQ(0, edit.GetDepth(edit.top));
  EXPECT_EQ(1, edit.GetDepth(bossTop));
  EXPECT_EQ(2, edit.GetDepth(bottom));
}
