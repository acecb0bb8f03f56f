#pragma once

#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "configure/SheetMetalRecords.h"
#include "geometry/Rot.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "update/EditMarks.h"
#include "update/StepOutcome.h"

namespace VOVERAD019 {

class ConfigureConnectionArray;
class ConfigureManagerBase;
class EntityChangesForUpdate;
class FaceChanger;
class GNode;
class Geometry;
class GeometryBase;
class GeometryChangeForUpdate;
class Interaction;
class Object;
class OperationsManager;
class OverdefinedRegionUnit;
class Pattern;
class Profile;
class ProfileSweepManager;
class QORPart;
class QSNChangeStoreForOffsetCurves;
class RollableEntity;
class Solver;
class TemporaryNotchBlendLabelManager;
class ThreeDSketch;
struct ConfiguredModel;
struct EditedBehaviour;
struct FeatureBodyId;
struct HealFaces;
struct OverdefiningRelationsAndECs;
struct RunningEdit;
struct UpdateChangeRecord;
struct UpdateOutcome;
struct Vec;
struct Xform;

enum class UpdateManagerState : int {
  Idle,
  Propagating,
  Configuring,
  Propagated,
  PreviewConfigureAborted,
  PreviewConfigureFailed,
  PreviewConfigured,
  ConfigureAborted,
  ConfigureFailed,
  Configured,
  Started,
  Solved,
  Updated,
  SnapUpdated,
  NeedsUpdate,  // a step was taken, or the update failed
};

// The way of an edit from its configure to its end, and what others ask of it. What an edit knows is a RunningEdit,
// which ends with it; there is none between edits.
class UpdateManager {
 public:
  using State = UpdateManagerState;
  using RefDefPairSet = std::set<RefDefPair, RefDefPairLessThan>;

  explicit UpdateManager(Interaction* interaction);
  ~UpdateManager();
  UpdateManager(const UpdateManager&) = delete;
  UpdateManager& operator=(const UpdateManager&) = delete;

  Interaction* GetInteraction() const { return interaction_; }
  Solver* GetSolver() const;  // null before a configure
  // The configure manager at work, null between configures. It sets this link itself.
  ConfigureManagerBase* GetConfigureManager() const { return configureManager_; }
  void SetConfigureManager(ConfigureManagerBase* manager) { configureManager_ = manager; }

  // The way of an edit, which ends in one of the last four: each leaves it as it is when the kernel cannot go back.
  // [UpdateManager.cpp]
  bool Initialise(OperationsManager* operations, QOR::ResultType& result);
  bool InitialiseForPreview(OperationsManager* operations, QOR::ResultType& result);
  QOR::ResultType InitialiseForFinding();  // a fresh solver, for a finder to borrow
  QOR::ResultType Start();
  QOR::ResultType End();  // keeps what the last update has changed, or else all is as before the edit
  QOR::ResultType Abort();
  QOR::ResultType ResetConfigure();
  void Clear();         // forgets the edit, whatever it has changed
  void CreateSolver();  // of a new edit

  int GetSolveUndoMark() const { return marks_.GetSteps(); }  // where every update starts from
  bool IsRolling() const { return marks_.IsReturning(); }
  bool IsMadeSinceStart(RollableEntity* object) const;  // and goes with the next step

  // State. [UpdateManagerState.cpp]
  State TestGetState() const { return state_; }
  void SetState(State state) { state_ = state; }
  void SetNeedsUpdate();
  bool IsConfigured() const;
  bool ConfigureHasBeenAttempted() const;
  bool OptionsCanBeChanged(QOR::ResultType& result) const;
  bool IsConfigureMarkWithoutOperation() const;
  bool AwaitsStart() const;  // a configure has begun, but no step
  bool IsStarted() const;
  bool IsJustStarted() const;
  bool HasSolveInformation() const;
  bool IsConfigureFinished() const;
  bool IsC2ConfigureOrPropagateInProgress() const;
  bool IsInPreviewConfigure() const;
  bool IsPreviewConfigured() const;
  bool IsPropagated() const;
  bool IsUpdated() const;
  bool IsSolvedOrUpdated() const;

  // The configure step. [UpdateManagerConfigure.cpp, UpdateManagerLateRules.cpp]
  bool PrepareAndConfigure(OperationsManager* operations, bool full, QOR::ResultType& result);
  bool AddAndConfigureLateRules(QOR::ResultType* result);

  // Configures that reach as far as they can, without an update. [UpdateManagerPropagation.cpp]
  void Propagate(const std::vector<RefDefPair>& pairs, QOR::ResultType& result);
  QOR::ResultType ComputeChangeableEntities(std::vector<RefDefPair>& pairs);  // leaves those that can change

  // The update loop. [UpdateManagerLoop.cpp]
  QOR::UpdateStatus Update(OperationsManager* operations, QOR::ResultType& result);
  QOR::UpdateStatus UpdateOnce(OperationsManager& operations, QOR::ResultType& result);  // an edit of one step
  struct Snap {  // to relations that hold besides, if they can
    const std::vector<Object*>& objects;
    std::vector<QOR::SnappingConditionStatus>& statuses;
  };
  QOR::UpdateStatus DoSolverOperationAndUpdateModel(OperationsManager* operations, bool isStaged, const Snap* snap,
                                                    QOR::ResultType& result);
  QOR::UpdateStatus Snapdate(OperationsManager* operations, const std::vector<Object*>& snappingObjects,
                             std::vector<QOR::SnappingConditionStatus>& snappingStatuses, QOR::ResultType& result);
  // From the model layer: what references name has changed or will go, and the faces of both ends have become one.
  void TellOfChanged(const std::vector<Reference*>& references);
  void TellOfMergedEnds(const Relation& relation);
  // Whether the last update has done what it was to do. When it only reports, the answer is true.
  // [UpdateManagerChecks.cpp]
  bool DoPostSolverOperationSanityChecks(const std::set<int>& entities, bool reportOnly);
  void ReportSmallChangesInTest();
  QOR::SmallChangeReport ReportSmallChanges(const QOR::SmallChangeData& thresholds);  // of the last update

  // What others ask. [UpdateManagerQueries.cpp]
  bool IsAConfiguredEntity(int entity) const;
  bool IsBeingReplaced(int entity) const;
  int IsDependentOffsetOfEntityBeingReplaced(int entity) const;
  bool ContainsTemporaryNotchBlendLabel(int entity) const;
  TemporaryNotchBlendLabelManager& GetNotchBlendLabels();
  std::vector<int> GetOperationEntities() const;  // features that go and come back with the edit
  const std::vector<FeatureBodyId>& GetRecreateFeatures() const;
  const std::multimap<int, int>& GetGeomToFaceLateBindingMap() const;
  void GetFeatureToToolBodyMapping(std::map<int, int>& toolBodies) const;
  int GetGeometryTransformFromSolver(GNode* node, GeometryChangeForUpdate* change) const;
  int GetGeometryTransformFromSolver(GeometryBase* geometry, GeometryChangeForUpdate* change) const;
  bool GetOccurrenceTransform(Pattern* pattern, int occurrence, Xform& transform) const;
  static bool IsTransformWithinSymmetry(int face, GeometryChangeForUpdate& change);
  static bool CalculateChamferOrientations(Interaction* interaction, int chamfer,
                                           const std::vector<std::vector<int>>& sides, std::vector<int>& senses,
                                           std::vector<int>& orientations, QOR::ResultType& result);
  // One kernel transform for each matrix of an edit.
  int GetOrCreateBXTransform(const KernelMatrix& matrix);
  const GeometryChangeForUpdate* AskGeometryChangeForKYM(int face) const;
  bool IsPureConfiguredRPFEntity(int entity, int& feature, GeometryChangeForUpdate& change) const;
  std::set<int> FindAllRigidFeatureTags() const;  // that the edit moves, as they were called when it started
  int GetPresentFeature(int feature) const;       // that the host has made in place of it, or itself
  Xform GetRigidFeatureMoveTransform(int feature, bool* isMoved = nullptr) const;
  void GetUpdatedEntities(std::vector<int>& first, std::vector<int>& second) const;
  const std::vector<UpdateChangeRecord>& GetUpdateChangeRecords() const;
  const RefDefPairSet& GetFixedBoundaryRefDefPairs() const;
  const RefDefPairSet& GetFixedRefDefPairs() const;
  const RefDefPairSet& GetNotFixedReferencesProcessedByConfigureManager() const;
  const std::map<QORBody, Profile*>& GetBodyToProfileInstanceMap() const;
  const std::map<QORBody, ThreeDSketch*>& GetBodyToSketchInstanceMap() const;
  ProfileSweepManager* GetProfileSweepManager() const;  // null before the edit meets a profile
  ProfileSweepManager& EnsureProfileSweepManager();
  // False where the entity is none of that kind; it stays as it is then.
  bool MapToSweptFaceIfEntityIsProfileEdge(int& entity) const;
  bool MapToProfileEdgeIfEntityIsSweptFace(int& entity) const;
  bool MapToProfileVertexIfEntityIsSweptEdge(int& entity) const;
  // What stands for the entity in an update: itself, unless it belongs to a profile. False when nothing does.
  bool GetSweptEntityIfProfileEntity(int entity, int& swept) const;
  const std::vector<OverdefinedRegionUnit>& GetOverdefinedRegions() const;
  int GetPreviewConfigureEntities(std::vector<RefDefPair>& pairs) const;
  ConfigureConnectionArray& GetConfigureConnections();
  OverdefiningRelationsAndECs& GetOverdefiningRelationsAndECs();
  bool IsLeftOpen(const Object* object) const;            // by the edit, which is done without it
  std::map<int, EditedBehaviour>* GetEditedBehaviours();  // of structures; null between edits
  bool GetClearGeometricFinderCacheBeforeConfigure() const { return clearFinderCacheBeforeConfigure_; }
  void SetClearGeometricFinderCacheBeforeConfigure(bool clear) { clearFinderCacheBeforeConfigure_ = clear; }

  // New curves for profile edges that a solve has reshaped; 0 when none can be made.
  int CreateNewBcurveForProfileEdge(int edge, Profile& profile, const GeometryChangeForUpdate& change);
  int CreateNewConicForProfileEdge(int edge, Profile& profile, const GeometryChangeForUpdate& change);
  int CreateNewEllipseForProfileEdge(int edge, Profile& profile, const GeometryChangeForUpdate& change);
  // The same for an offset curve, of a profile or free. None is ever made: a step that needs one goes without.
  static int RegenerateOffsetCurve(int curve, const GeometryChangeForUpdate& change,
                                   const QSNChangeStoreForOffsetCurves& otherChanges);

  // Edges that a change of faces gives the curve of another edge.
  struct AdditionalEdgeChange {
    int edge = 0;
    int curve = 0;
    bool isReversed = false;
  };
  const std::vector<AdditionalEdgeChange>& GetAdditionalEdgeChanges() const;

  // Where a connector without a bend moves: by thickness face of its plates, the edges that follow with their new
  // curves.
  std::map<int, std::vector<std::pair<int, int>>> MakeThicknessFaceEdgeReplacementsForBendlessConnector(
      int connector, const std::map<int, GeometryChangeForUpdate>& changes);

  // Flanges and corners, as the configure left them.
  const SheetMetalRecords& GetSheetMetalRecords() const;
  bool GetContourFlangeBendPosition(int bendFace, FlangePosition& position, QOR::ResultType& result) const;
  QOR::ContourFlangeEditType GetContourFlangeEditType(ContourFlange* flange, QOR::ResultType& result) const;
  // That the corner's faces keep: the stored one, or half of what is between the plates.
  double DetermineGapSizeForCorner(Corner& corner, const EntityChangesForUpdate& changes) const;
  // The near layer of a flange's plate, on which corners measure their gap, then the other one; 0 for none.
  std::pair<int, int> DetermineRowPlateLayerForCornerGapMeasurement(const FlangePosition& position,
                                                                    const Xform& rowMove,
                                                                    const EntityChangesForUpdate& changes) const;
  const HealFaces& GetHealFaces() const;                            // where bends have gone
  bool SheetMetalWrapCutRelationsSatisfied(bool onlySolved) const;  // of all wrap cuts, or those in the solver

  // Seconds that configures and updates of all interactions took last; -1 while running.
  static double GetBuildTime();
  static double GetSolveTime();
  static double GetApplyTime();
  static double GetFaceChangeTime();
  static void SetFaceChangeTime(double seconds);
  static double GetQ3Time();
  static double IncrementQ3Time(double seconds);
  static void ResetUpdateTimes();

  // Test hooks of the process.
  static void SetStatusCallback(void (*callback)());
  static void SetDebugPostUpdateCallback(void (*callback)(void* updateManager));
  static void SetDebugFaceChangerCallback(void (*callback)(FaceChanger*));
  static void CallFaceChangerHook(FaceChanger& changer);
  bool TestShouldPerformAutoRelax(ConfigureManagerBase& manager) const { return ShouldPerformAutoRelax(manager); }
  bool TestPopulateUnsolvedRelationsAndECs(ConfigureManagerBase& manager) {
    return PopulateUnsolvedRelationsAndECs(manager);
  }
  void TestUpdateCoordinateSystemAttributes();

 private:
  friend class UpdateManagerTester;

  bool Initialise(OperationsManager* operations, State aborted, State failed, State configured,
                  QOR::ResultType& result);
  QOR::ResultType BeginSteps();
  RunningEdit& EnsureEdit();  // also for those who need a part of it before any solver
  void DestroySolver();
  const ConfiguredModel& GetConfigured() const;  // these are empty between edits
  const UpdateOutcome& GetOutcome() const;

  // Steps of the configure.
  bool ConfigureAnew(OperationsManager* operations, bool full, QOR::ResultType& result);
  bool ConstructReplacementLookup(OperationsManager* operations);
  bool InitialiseProfileData(QOR::ResultType& result);
  bool InitialiseSketchData(QOR::ResultType& result);
  bool CanConfigureInstances(bool (*isWire)(const QORPart& part), QOR::ResultType& result) const;
  bool TakeOver(ConfigureManagerBase& manager, QOR::ResultType& result);
  bool OrderRecreateFeatures(const std::vector<int>& features, QOR::ResultType& result);
  bool EvaluateProceduralFeatures(ConfigureManagerBase& manager, QOR::ResultType& result);
  // The host makes the tool bodies of these features. False when it does not, and whether it has refused.
  bool EvaluateIncompleteRPFs(const std::vector<int>& features, bool skipComplete, bool isReplaced, bool& isRefused);
  void BuildPureConfiguredRPFRepresentativeFaces(ConfigureManagerBase& manager, ConfiguredModel& configured) const;
  void ComputeUpdatedEntities(ConfigureManagerBase& manager, ConfiguredModel& configured) const;

  // Found data that over-defines the system is let go, and the configure begins anew, which may replace the manager.
  // Each answers as the last configure did. [UpdateManagerRelax.cpp, UpdateManagerPropagation.cpp]
  bool ShouldPerformAutoRelax(ConfigureManagerBase& manager) const;
  bool PopulateUnsolvedRelationsAndECs(ConfigureManagerBase& manager);
  bool AutoRelaxOverdefinedRelationsAndECs(std::unique_ptr<ConfigureManagerBase>& manager, bool isConfigured);
  bool AutoRelaxOverdefinedSystem(OperationsManager* operations, std::unique_ptr<ConfigureManagerBase>& manager,
                                  bool isConfigured, QOR::ResultType& result);
  bool ConfigureAgain(OperationsManager* operations, std::unique_ptr<ConfigureManagerBase>& manager,
                      const std::vector<OverdefinedRegionUnit>& relaxed);
  bool ConfigureWithExhaustivePropagation(const std::vector<RefDefPair>& pairs, bool forChangeableEntities,
                                          QOR::ResultType& result);

  // One update. A change that the model does not take is taken back. [UpdateManagerLoop.cpp]
  StepOutcome SolveStep(OperationsManager& operations);
  StepOutcome SolveSnap(const Snap& snap);
  StepOutcome ApplySolution(OperationsManager& operations, bool isStaged, bool isSnap);
  bool RollBackForSnap();
  void KeepStep();
  void TellOfRefusal(const StepOutcome& outcome);
  bool TakeBackStep(bool hadRemovedFeatures);
  StepOutcome TakeBackSnap(OperationsManager& operations, bool isStaged, UpdateOutcome before, StepOutcome outcome);

  // From a solution to the changed model. [UpdateManagerPostSolver.cpp]
  StepOutcome PostSolverOperation(OperationsManager& operations, bool isStaged, bool isSnap);
  StepOutcome ApplyToModel(OperationsManager& operations, bool isStaged, bool isSnap);

  // Of the process; see the questions about them.
  struct Times {
    double build = 0;
    double solve = 0;
    double apply = 0;
    double faceChange = 0;
    double library = 0;
  };
  struct Hooks {
    void (*status)() = nullptr;
    void (*postUpdate)(void* updateManager) = nullptr;
    void (*faceChanger)(FaceChanger*) = nullptr;
  };
  static Times times_;
  static Hooks hooks_;
  static void CallStatusHook();

  Interaction* interaction_;
  ConfigureManagerBase* configureManager_ = nullptr;
  State state_ = State::Idle;
  EditMarks marks_;
  bool isAsked_ = false;  // a question about the model locks the options as a configure does
  bool clearFinderCacheBeforeConfigure_ = false;
  std::unique_ptr<RunningEdit> edit_;  // null between edits
};

}  // namespace VOVERAD019
