// A whole configure: what it refuses, what it leaves for the next one, and its light form.

#include "Configured.h"
#include "adaptors/toolkit/ToolkitRecords.h"
#include "configure/ConfigureOptions.h"
#include "diagnostics/UnitAccess.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "relations/FoundData.h"
#include "relations/GeometricFindOptions.h"
#include "relations/Relation.h"

using namespace VOVERAD019;

namespace {

// The left half of a top is dragged, and coplanar faces are looked for.
struct GroovedEdit : Configured {
  // The geometry option has to be set before a test runs Configure, as it is what makes the
  // coplanar face on the right be found.
  GroovedEdit() : Configured(MakeGroovedBlock) {
    interaction->GetGeometricFindOptions()->SetRelationGeometryOption(
        QOR::FindRelationTypeCoPlanar, QOR::FindGeometryTypePlane, QOR::FindGeometryTypePlane, 1);
    Select({left});
  }
  // The right face follows only if the last configure lists it as active in instance 0. Being
  // listed as inactive or outside the solver does not count.
  bool Follows() {
    UnitAccess::EntitiesInInstances outsideSolver, active, inactive;
    UnitAccess::GetConfiguredEntities(interaction->GetTag(), outsideSolver, active, inactive);
    return std::ranges::count(active, std::pair(right, 0)) > 0;
  }

  // Both points lie at height 20, on either side of the groove. The faces are looked up after the
  // base has made the body and before the constructor selects the left one.
  const int left = FaceAt(body, {20, 30, 20}), right = FaceAt(body, {80, 30, 20});
};

}  // namespace

TEST(ConfigureRuns, LetGoWhatTheHostHasRelaxed) {
  GroovedEdit edit;
  ASSERT_TRUE(edit.Configure());
  ASSERT_TRUE(edit.Follows());
  ASSERT_EQ(1u, edit.interaction->GetFoundData().size());
  FoundData* const data = edit.interaction->GetFoundData().front();
  EXPECT_EQ(edit.interaction->GetRelations().front(), data->GetQORObject());
  EXPECT_TRUE(data->WasFoundInLastConfigure());
  // Relaxing comes first and applying second, so the second round shows that a relaxed find can be
  // taken up again.
  for (const bool isRelaxed : {true, false}) {
    data->SetState(isRelaxed ? QOR::FoundDataStateRelax : QOR::FoundDataStateApply);
    ASSERT_TRUE(edit.Configure());
    EXPECT_EQ(!isRelaxed, edit.Follows());
    EXPECT_EQ(!isRelaxed, data->WasFoundInLastConfigure());
    // The same object stays listed even while it is relaxed, neither dropped nor doubled, so the
    // pointer can be used in both rounds.
    EXPECT_EQ(std::vector{data}, std::vector<FoundData*>(edit.interaction->GetFoundData()));
  }
}

TEST(ConfigureRuns, FindNothingForAnUpdateOfItsOwn) {
  GroovedEdit edit;
  edit.MakeManager();
  // The option to find coplanar faces is on, yet this form makes no relation from it.
  ASSERT_TRUE(edit.manager().ConfigureFromExistingData());
  EXPECT_TRUE(edit.interaction->GetRelations().empty());
  EXPECT_FALSE(edit.Follows());

  // The host now makes the very relation that a full configure would have found, and the light
  // form does follow that.
  Relation::CreateBinary(edit.interaction, QOR::RelationTypeCoPlanar,
                         Reference::Create(edit.interaction, edit.left, nullptr),
                         Reference::Create(edit.interaction, edit.right, nullptr));
  edit.MakeManager();
  ASSERT_TRUE(edit.manager().ConfigureFromExistingData());
  EXPECT_TRUE(edit.Follows());
}

TEST(ConfigureRuns, RefuseWhatNeedsTheOtherAlgorithm) {
  GroovedEdit edit;
  edit.interaction->GetConfigureOptions()->SetOrthoLockingMode(QOR::OrthoLockingModeLocalXYZRelationshipBased);
  EXPECT_FALSE(edit.Configure());
  EXPECT_EQ(QOR::ResultTypeNotAllowed, edit.manager().GetConfigureResult());
  // The first obstacle is removed before the second is set, so each refusal has a single cause.
  // The last run shows that a refusal does not spoil the next configure.
  edit.interaction->GetConfigureOptions()->SetOrthoLockingMode(QOR::OrthoLockingModeOff);
  edit.interaction->SetProfileSolverType(QOR::ProfileSolverType2D);
  EXPECT_FALSE(edit.Configure());
  EXPECT_EQ(QOR::ResultTypeNotAllowed, edit.manager().GetConfigureResult());
  edit.interaction->SetProfileSolverType(QOR::ProfileSolverType3D);
  EXPECT_TRUE(edit.Configure());
}
