/*
 * Carries out the test entries that take more than a single call. Some build the helper that a
 * step belongs to and run that step alone; others write records into the running edit or look one
 * up. The outcome of a step is split into a result code and a bool. Nothing is kept here: what a
 * call leaves behind is in the manager, its edit or the arguments.
 */
#include "testers/UpdateManagerTester.h"

#include <memory>

#include "adaptors/toolkit/KYMUtils.h"
#include "interaction/Interaction.h"
#include "sheetmetal/ContourFlange.h"
#include "update/drawings/ProfileSweepManager.h"
#include "update/sheetmetal/SheetMetalUpdate.h"

namespace VOVERAD019 {
namespace {

// What a configure hands on is the same until the edit ends, but for tests.
template <class Change>
void ChangeSheetMetalRecords(RunningEdit& edit, Change change) {
  // The change is made on a copy that is swapped in afterwards, so the edit does not hold a
  // half-changed model. The edit must have a configured model already, as it is dereferenced
  // unasked. References into the old model do not show the change and may not outlive the swap.
  auto configured = std::make_unique<ConfiguredModel>(*edit.configured);
  change(configured->sheetMetal);
  edit.configured = std::move(configured);
}

}  // namespace

bool UpdateManagerTester::TestInitialiseProfileData(Manager& manager) {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  // What the call returns is dropped and only the code counts. It starts as success, so a call
  // that reports nothing passes.
  manager.InitialiseProfileData(result);
  return !result;
}

bool UpdateManagerTester::TestInitialiseSketchData(Manager& manager) {
  QOR::ResultType result = QOR::ResultTypeSuccess;
  manager.InitialiseSketchData(result);
  return !result;
}

QOR::ResultType UpdateManagerTester::TestFindAllDependentDataRecursivelyFromFaces(
    Interaction& interaction, const std::set<int>& faces, ReblendChainArray& reblends, OffsetDataArray& offsets,
    ChamferChainArray& chamfers, LaminarEdgeControlDataUnitArray& laminarEdges,
    CoincidentControlDataArray& coincidents) {
  return interaction.FindAllDependentDataRecursivelyFromFaces(interaction.GetInterfaceVersion(),
                                                              interaction.GetModellingTolerance(), true, faces,
                                                              reblends, offsets, chamfers, laminarEdges, coincidents);
}

bool UpdateManagerTester::TestPrepareProfilesForUpdate(Manager& manager, const std::set<int>& edges, bool isSweptAnew,
                                                       QOR::ResultType& result) {
  // The solver is dereferenced without a check, so one must exist by now; TestCreateSolver is
  // there for that.
  const StepOutcome outcome =
      manager.EnsureProfileSweepManager().PrepareProfilesForUpdate(edges, isSweptAnew, *manager.GetSolver());
  result = outcome.code;
  return !outcome;
}

void UpdateManagerTester::TestSetWrapCutBendPartnerData(Manager& manager,
                                                        const std::map<int, std::vector<int>>& partners) {
  // The whole map is replaced: partners set earlier and not named again are gone.
  ChangeSheetMetalRecords(manager.EnsureEdit(),
                          [&](SheetMetalRecords& records) { records.wrapCutBendPartners = partners; });
}

void UpdateManagerTester::TestSetContourFlangeEditType(Manager& manager, ContourFlange* flange,
                                                       QOR::ContourFlangeEditType type) {
  // Only the entry of this flange is added or overwritten; those of other flanges stay.
  ChangeSheetMetalRecords(manager.EnsureEdit(),
                          [&](SheetMetalRecords& records) { records.flangeEditTypes[flange] = type; });
}

std::optional<Dir> UpdateManagerTester::TestFindContourFlangeColumnBaseModelEdgeAlignedDir(const Manager& manager,
                                                                                           ContourFlange* flange,
                                                                                           int column) {
  const auto& directions = manager.GetSheetMetalRecords().columnBaseModelEdgeDirections;
  const auto direction = directions.find({flange, column});
  // A pair of flange and column without an entry gives nullopt. A direction that is found is
  // copied, so it does not hang on the records.
  return direction == directions.end() ? std::nullopt : std::optional(direction->second);
}

void UpdateManagerTester::TestDeterminePostSolveContourFlangeThicknessFaceTransforms(Manager& manager,
                                                                                     ContourFlange& flange,
                                                                                     std::set<int>& seen,
                                                                                     EntityChangesForUpdate& changes) {
  // With no corners, plates or moves, the step has only the flange and the manager to go by. These
  // are named locals, not temporaries, so they outlive the helper that is given them.
  const ContourFlangeCornerUpdateHelper::Corners corners;
  const ContourFlangeCornerUpdateHelper::HealPlaneMoves moves;
  const std::set<int> plates;
  ContourFlangeCornerUpdateHelper(manager, flange, corners, plates, moves)
      .DetermineThicknessFaceTransforms(seen, changes);
}

bool UpdateManagerTester::TestCornerGetTransforms(Manager& manager, SolvedChanges& changes, QOR::ResultType& result) {
  const StepOutcome outcome = SheetMetalUpdate(manager, manager.EnsureEdit()).CornerGetTransforms(changes);
  result = outcome.code;
  return !outcome;
}

bool UpdateManagerTester::TestSurfaceExtensionCheckReport(SurfaceExtensions& extensions) {
  extensions.ReadReport();
  // The report has to be read before reported_ is looked at. When nothing is reported, ClearReport
  // is not called and the answer is false.
  return !extensions.reported_.empty() && KYMUtils::ClearReport();
}

}  // namespace VOVERAD019
