/*
 * Opens single steps of an update to tests, which can then run one without the whole edit around
 * it. The methods are static and keep nothing, so a test carries the state from call to call in
 * the manager, the follower or the extensions that it passes in. Some steps lean on earlier ones:
 * those that read edit_ directly need a running edit, and preparing profiles needs a solver.
 * Members such as edit_ and reported_ are reached by name, so renaming them has to be followed
 * here.
 */
#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "configure/ConfigureManagerBase.h"
#include "update/RunningEdit.h"
#include "update/UpdateManager.h"
#include "update/bodies/SurfaceExtensions.h"
#include "update/sheetmetal/FlangeFollower.h"
#include "update/sheetmetal/HealFaces.h"

namespace VOVERAD019 {

// Also of the steps that an update goes through.
class UpdateManagerTester {
 public:
  using Manager = UpdateManager;

  // The edit.
  static void TestCreateSolver(Manager& manager) { manager.CreateSolver(); }
  static void TestDestroySolver(Manager& manager) { manager.DestroySolver(); }
  // edit_ is dereferenced as it is, so an edit must be running; the setters further down go
  // through EnsureEdit instead. The marks are the manager's own, the same that its edit uses.
  static bool TestRollToSolveUndoMark(Manager& manager) { return manager.edit_->RollToSolveUndoMark(manager.marks_); }
  static ProfileSweepManager* TestGetProfileSweepManager(const Manager& manager) {
    // Asks only for what is there, unlike TestPrepareProfilesForUpdate, which goes through
    // EnsureProfileSweepManager. The pointer is handed on unchecked, so a test should look for
    // null.
    return manager.GetProfileSweepManager();
  }

  // The configure.
  static bool TestConstructReplacementLookup(Manager& manager, OperationsManager* operations) {
    return manager.ConstructReplacementLookup(operations);
  }
  static bool TestInitialiseProfileData(Manager& manager, QOR::ResultType& result) {
    // Gives the manager's own answer along with the code. The overload without a result judges by
    // the code alone.
    return manager.InitialiseProfileData(result);
  }
  static bool TestInitialiseProfileData(Manager& manager);
  static bool TestInitialiseSketchData(Manager& manager);
  static bool TestEvaluateProceduralFeatures(Manager& manager, ConfigureManagerBase& configure,
                                             QOR::ResultType& result) {
    return manager.EvaluateProceduralFeatures(configure, result);
  }
  static void TestGetConfigureConnectionsArray(Manager& manager, ConfigureManagerBase& configure) {
    // The manager's own connections are the target, so nothing is returned and a test finds the
    // outcome in the manager.
    configure.GetConfigureConnectionsArray(manager.GetConfigureConnections());
  }
  static bool TestIsRelationBeingAutoRelaxed(Manager& manager, const Relation* relation) {
    return manager.GetOverdefiningRelationsAndECs().IsRelationBeingAutoRelaxed(relation);
  }
  static bool TestIsECBeingAutoRelaxed(Manager& manager, EquivalenceClass* equivalenceClass) {
    return manager.GetOverdefiningRelationsAndECs().IsECBeingAutoRelaxed(equivalenceClass);
  }
  static const auto& TestGetPureConfiguredRPFRepresentativeFace(const Manager& manager) {
    // A reference into the configured model, not a copy: it lasts no longer than that model does.
    return manager.GetConfigured().representativeFaces;
  }
  static QOR::ResultType TestFindAllDependentDataRecursivelyFromFaces(
      Interaction& interaction, const std::set<int>& faces, ReblendChainArray& reblends, OffsetDataArray& offsets,
      ChamferChainArray& chamfers, LaminarEdgeControlDataUnitArray& laminarEdges,
      CoincidentControlDataArray& coincidents);

  // From a solution to the model.
  static bool TestPrepareProfilesForUpdate(Manager& manager, const std::set<int>& edges, bool isSweptAnew,
                                           QOR::ResultType& result);
  static bool TestPostSolverOperation(Manager& manager, OperationsManager& operations, bool isStaged,
                                      QOR::ResultType& result) {
    // The last argument is fixed to false, so tests reach only that way through the step. The code
    // is handed out whatever the outcome.
    const StepOutcome outcome = manager.PostSolverOperation(operations, isStaged, false);
    result = outcome.code;
    return !outcome;
  }
  static void TestAddGeometryChangeForKYM(Manager& manager, int entity, const GeometryChangeForUpdate& change) {
    // A second change for the same entity takes the place of the first and is not combined with
    // it: after two calls for entity 7, only the later change is left. Needs a running edit, as
    // edit_ is not checked.
    manager.edit_->update.pass.appliedFaceChanges.insert_or_assign(entity, change);
  }
  static const auto& TestGetPatternOccurrenceXformMap(const Manager& manager) {
    return manager.GetOutcome().occurrenceTransforms;
  }

  // Flanges, corners and wrap cuts.
  static const auto& TestGetWrapCutBendPartnerData(const Manager& manager) {
    // Ask again after TestSetWrapCutBendPartnerData, which swaps in a new configured model; a
    // reference from before still belongs to the old one.
    return manager.GetSheetMetalRecords().wrapCutBendPartners;
  }
  static void TestSetWrapCutBendPartnerData(Manager& manager, const std::map<int, std::vector<int>>& partners);
  static void TestSetContourFlangeEditType(Manager& manager, ContourFlange* flange, QOR::ContourFlangeEditType type);
  static const auto& TestGetContourFlangePlateHealPlanePositions(const Manager& manager) {
    return manager.GetHealFaces().ofFlangePlates;
  }
  static std::optional<Dir> TestFindContourFlangeColumnBaseModelEdgeAlignedDir(const Manager& manager,
                                                                               ContourFlange* flange, int column);
  static void TestDeterminePostSolveContourFlangeHealFacesToTransform(FlangeFollower& follower) {
    // Nothing is returned; what the step does shows in the follower or in what that works on.
    follower.MoveHealFacesLikeFirstColumn();
  }
  static std::array<Corner*, 2> TestFindContourFlangeRowBendOrderedCorners(const FlangeFollower& follower, int row,
                                                                           int column, int bend) {
    // The follower takes the column first, while this method takes the row first. Row 1 and column
    // 3 thus go on as (3, 1, bend). All are ints, so the compiler would not notice a mix-up.
    return follower.FindCornersOfBend(column, row, bend);
  }
  static void TestDeterminePostSolveContourFlangeThicknessFaceTransforms(Manager& manager, ContourFlange& flange,
                                                                         std::set<int>& seen,
                                                                         EntityChangesForUpdate& changes);
  static bool TestCornerGetTransforms(Manager& manager, SolvedChanges& changes, QOR::ResultType& result);
  static double TestDetermineGapSizeForCorner(const Manager& manager, Corner& corner,
                                              const EntityChangesForUpdate& changes) {
    return manager.DetermineGapSizeForCorner(corner, changes);
  }

  // Surfaces that the host may replace.
  static bool TestSurfaceExtensionCheckReport(SurfaceExtensions& extensions);  // and forgets the report
  static std::vector<int> TestSurfaceExtensionFilterSurfacesReported(SurfaceExtensions& extensions,
                                                                     const std::vector<int>& surfaces) {
    // Stands in for reading a report: the given surfaces overwrite what was reported before, and
    // ChoosePending then picks from them. They remain in reported_ after the call unless
    // ChoosePending takes them out.
    extensions.reported_ = surfaces;
    return extensions.ChoosePending({});
  }
  static QOR::ResultType TestDoReplaceFaces(SurfaceExtensions& extensions, const std::vector<int>& faces,
                                            const std::vector<int>& surfaces, const std::vector<bool>& senses,
                                            bool& isTopologyChanged) {
    // The three lists go on as one argument. Their lengths are not compared here, so a test has to
    // pass lists that match.
    return extensions.ReplaceFaces({faces, surfaces, senses}, isTopologyChanged);
  }
};

}  // namespace VOVERAD019
