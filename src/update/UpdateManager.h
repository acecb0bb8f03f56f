#pragma once

#include <list>
#include <map>
#include <memory>
#include <set>
#include <string>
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
class HeldIntent;
class Interaction;
class LaminarEdgeControlDataUnitArray;
class Object;
class OperationsManager;
class OverdefinedRegionUnit;
class ReplacementLookup;
class Pattern;
class Profile;
class ProfileSweepManager;
class QORPart;
class QSNChangeStoreForOffsetCurves;
class RigidFeatureChange;
class Section;
class SmallChangeDetector;
class SolutionChangeData;
class Solver;
class SurfaceExtensions;
class TemporaryNotchBlendLabelManager;
class ThreeDSketch;
struct CutAndPasteLump;
struct FeatureBodyId;
struct FeatureRemoval;
struct HealFaces;
struct KernelReport;
struct OverdefiningRelationsAndECs;
struct RigidFeatureRecord;
struct SolvedChanges;
struct UpdateChangeRecord;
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

// Carries one staged edit from configure to a changed model: it owns the solver and the marks that bound the edit, and
// keeps what the configure found for the steps after a solve. Made at the first configure, cleared before each further
// one.
class UpdateManager {
 public:
  using State = UpdateManagerState;
  using RefDefPairSet = std::set<RefDefPair, RefDefPairLessThan>;

  explicit UpdateManager(Interaction* interaction);
  ~UpdateManager();
  UpdateManager(const UpdateManager&) = delete;
  UpdateManager& operator=(const UpdateManager&) = delete;

  Interaction* GetInteraction() const { return interaction_; }
  Solver* GetSolver() const { return solver_.get(); }  // null before a configure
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
  void Clear();  // forgets the edit, whatever it has changed
  void CreateSolver();
  void DestroySolver();

  int GetSolveUndoMark() const { return marks_.GetSteps(); }  // where every update starts from
  bool IsRolling() const { return marks_.IsReturning(); }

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

  // The configure step. [UpdateManagerConfigure.cpp]
  bool PrepareAndConfigure(OperationsManager* operations, bool full, QOR::ResultType& result);
  bool AddAndConfigureLateRules(QOR::ResultType* result);

  // Configures that reach as far as they can, without an update. [UpdateManagerPropagation.cpp]
  void Propagate(const std::vector<RefDefPair>& pairs, QOR::ResultType& result);
  QOR::ResultType ComputeChangeableEntities(std::vector<RefDefPair>& pairs);  // leaves those that can change

  // The update loop. [UpdateManagerLoop.cpp]
  QOR::UpdateStatus Update(OperationsManager* operations, QOR::ResultType& result);
  QOR::UpdateStatus UpdateOnce(OperationsManager& operations, QOR::ResultType& result);  // an edit of one step
  QOR::UpdateStatus DoSolverOperationAndUpdateModel(OperationsManager* operations, bool isStaged,
                                                    const std::vector<Object*>* snappingObjects,
                                                    std::vector<QOR::SnappingConditionStatus>* snappingStatuses,
                                                    QOR::ResultType& result);
  QOR::UpdateStatus Snapdate(OperationsManager* operations, const std::vector<Object*>& snappingObjects,
                             std::vector<QOR::SnappingConditionStatus>& snappingStatuses, QOR::ResultType& result);
  // Whether the last update has done what it was to do. When it only reports, the answer is true.
  // [UpdateManagerChecks.cpp]
  bool DoPostSolverOperationSanityChecks(const std::set<int>& entities, bool reportOnly);
  void ReportSmallChangesInTest();
  QOR::SmallChangeReport ReportSmallChanges(const QOR::SmallChangeData& thresholds);  // of the last update

  // What others ask. [UpdateManagerQueries.cpp]
  bool IsAConfiguredEntity(int entity) const { return configuredEntities_.contains(entity); }
  bool IsBeingReplaced(int entity) const;
  int IsDependentOffsetOfEntityBeingReplaced(int entity) const;
  bool ContainsTemporaryNotchBlendLabel(int entity) const;
  TemporaryNotchBlendLabelManager& GetNotchBlendLabels() { return *notchBlendLabels_; }
  void AddDeletedEntity(int entity) { deletedEntities_.insert(entity); }
  bool IsEntityExcludedFromVirtualTransform(int entity) const { return deletedEntities_.contains(entity); }
  std::vector<int> GetOperationEntities() const;  // features that go and come back with the edit
  const std::vector<FeatureBodyId>& GetRecreateFeatures() const { return recreateFeatures_; }
  const std::multimap<int, int>& GetGeomToFaceLateBindingMap() const { return geometryToFaceLateBinding_; }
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
  void GetUpdatedEntities(std::vector<int>& first, std::vector<int>& second) const;
  const std::vector<UpdateChangeRecord>& GetUpdateChangeRecords() const { return changeRecords_; }
  const RefDefPairSet& GetFixedBoundaryRefDefPairs() const { return fixedBoundaryPairs_; }
  const RefDefPairSet& GetFixedRefDefPairs() const { return fixedAxisPairs_; }
  const RefDefPairSet& GetNotFixedReferencesProcessedByConfigureManager() const { return notFixedPairs_; }
  const std::map<QORBody, Profile*>& GetBodyToProfileInstanceMap() const { return profileBodies_; }
  const std::map<QORBody, ThreeDSketch*>& GetBodyToSketchInstanceMap() const { return sketchBodies_; }
  ProfileSweepManager* GetProfileSweepManager() const { return profileSweep_.get(); }  // null before it meets a profile
  ProfileSweepManager& EnsureProfileSweepManager();
  bool MapToSweptFaceIfEntityIsProfileEdge(int& entity) const;  // false, and no change, for any other entity
  bool MapToProfileEdgeIfEntityIsSweptFace(int& entity) const;  // likewise, as the next
  bool MapToProfileVertexIfEntityIsSweptEdge(int& entity) const;
  // What stands for the entity in an update: itself, unless it belongs to a profile. False when nothing does.
  bool GetSweptEntityIfProfileEntity(int entity, int& swept) const;
  const std::vector<OverdefinedRegionUnit>& GetOverdefinedRegions() const { return overdefinedRegions_; }
  int GetPreviewConfigureEntities(std::vector<RefDefPair>& pairs) const;
  ConfigureConnectionArray& GetConfigureConnections() { return *connections_; }
  OverdefiningRelationsAndECs& GetOverdefiningRelationsAndECs() { return *overdefining_; }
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
  const std::vector<AdditionalEdgeChange>& GetAdditionalEdgeChanges() const { return additionalEdgeChanges_; }

  // Where a connector without a bend moves: by thickness face of its plates, the edges that follow with their new
  // curves.
  std::map<int, std::vector<std::pair<int, int>>> MakeThicknessFaceEdgeReplacementsForBendlessConnector(
      int connector, const std::map<int, GeometryChangeForUpdate>& changes);

  // Flanges and corners, as the configure left them.
  const SheetMetalRecords& GetSheetMetalRecords() const { return sheetMetal_; }
  bool GetContourFlangeBendPosition(int bendFace, FlangePosition& position, QOR::ResultType& result) const;
  QOR::ContourFlangeEditType GetContourFlangeEditType(ContourFlange* flange, QOR::ResultType& result) const;
  // That the corner's faces keep: the stored one, or half of what is between the plates.
  double DetermineGapSizeForCorner(Corner& corner, const EntityChangesForUpdate& changes) const;
  // The near layer of a flange's plate, on which corners measure their gap, then the other one; 0 for none.
  std::pair<int, int> DetermineRowPlateLayerForCornerGapMeasurement(const FlangePosition& position,
                                                                    const Xform& rowMove,
                                                                    const EntityChangesForUpdate& changes) const;
  const HealFaces& GetHealFaces() const { return *healFaces_; }     // where bends have gone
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
  bool TestShouldPerformAutoRelax(ConfigureManagerBase& manager) const { return ShouldPerformAutoRelax(manager); }
  bool TestPopulateUnsolvedRelationsAndECs(ConfigureManagerBase& manager) {
    return PopulateUnsolvedRelationsAndECs(manager);
  }
  void TestUpdateCoordinateSystemAttributes() { UpdateCoordinateSystemAttributes(); }

 private:
  friend class RigidFeatureChange;  // a step of the change of faces

  bool Initialise(OperationsManager* operations, State aborted, State failed, State configured,
                  QOR::ResultType& result);
  bool RollToSolveUndoMark(bool isNewStep = false);  // with the solver
  void CleanOperationData();
  void ClearBXTransformCache();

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
  void BuildPureConfiguredRPFRepresentativeFaces(ConfigureManagerBase& manager);
  void ComputeUpdatedEntities(ConfigureManagerBase& manager);

  // Found data that over-defines the system is let go, and the configure begins anew, which may replace the manager.
  // Each answers as the last configure did. [UpdateManagerRelax.cpp]
  bool ShouldPerformAutoRelax(ConfigureManagerBase& manager) const;
  bool PopulateUnsolvedRelationsAndECs(ConfigureManagerBase& manager);
  bool AutoRelaxOverdefinedRelationsAndECs(std::unique_ptr<ConfigureManagerBase>& manager, bool isConfigured);
  bool AutoRelaxOverdefinedSystem(OperationsManager* operations, std::unique_ptr<ConfigureManagerBase>& manager,
                                  bool isConfigured, QOR::ResultType& result);
  bool ConfigureAgain(OperationsManager* operations, std::unique_ptr<ConfigureManagerBase>& manager,
                      const std::vector<OverdefinedRegionUnit>& relaxed);
  bool ConfigureWithExhaustivePropagation(const std::vector<RefDefPair>& pairs, bool forChangeableEntities,
                                          QOR::ResultType& result);

  // Complex features leave the model at the start; the edit makes them anew. [UpdateManagerFeatures.cpp]
  QOR::ResultType BeginSteps();
  QOR::ResultType RemoveComplexProceduralFeatures();
  QOR::ResultType RemoveComplexProceduralFeaturesRepeatedly(bool isJournalled, FeatureRemoval& removal);
  std::vector<int> GatherRecreateFeatureEntities();
  // Looks for what is missing only while nothing has failed so far.
  QOR::ResultType CheckConfiguredEntitiesStillExist(const std::vector<int>& entities, QOR::ResultType soFar);
  bool RedirectDeadTopologies(std::set<int>& replaced);
  QOR::ResultType RecreateFeatures();

  // One update. A change that the model does not take is taken back. [UpdateManagerLoop.cpp]
  QOR::ResultType SolveStep(OperationsManager& operations);
  QOR::ResultType SolveSnap(const std::vector<Object*>& objects, std::vector<QOR::SnappingConditionStatus>* statuses);
  QOR::ResultType ApplySolution(OperationsManager& operations, bool isStaged, bool isSnap);
  bool RollBackForSnap();
  void TakeBackSnap(OperationsManager& operations, bool isStaged, QOR::ResultType& result);

  // What a change of faces has left undone: features that were in its way, surfaces that could not be extended.
  // [UpdateManagerRepair.cpp]
  QOR::ResultType PostUpdateModelRepair(OperationsManager& operations, QOR::ResultType soFar);
  QOR::ResultType RepairModel(SurfaceExtensions& surfaces, OperationsManager& operations);
  void NameTargetsOfDiscoveredFeatures();
  void AddDiscoveredFeaturesForRecreation();
  QOR::ResultType RemoveDiscoveredFeatures();

  // From a solution to the changed model. [UpdateManagerPostSolver.cpp]
  QOR::ResultType PostSolverOperation(OperationsManager& operations, bool isStaged, bool isSnap);
  QOR::ResultType ApplyToModel(OperationsManager& operations, bool isStaged, bool isSnap);
  QOR::ResultType GetTransforms(bool onlyDriven, SolvedChanges& changes);
  QOR::ResultType ApplyBodies(OperationsManager& operations, bool isSnap, SolvedChanges& changes);
  QOR::ResultType ApplyVirtualGeometry(SolvedChanges& changes, QOR::ResultType soFar);
  void TellIntentOfChanges(const SolvedChanges& changes);
  void MoveInstances(bool onlyDriven);
  QOR::ResultType UpdateObjects(OperationsManager& operations, SolvedChanges& changes);

  // What the solver moved. [UpdateManagerTransforms.cpp]
  bool AskChange(GNode* node, GeometryChangeForUpdate& change);
  void AddOffsetCurveBaseChange(const QORBody& body, int edge, SolvedChanges& changes);
  void FaceGetTransforms(const std::list<Geometry*>& faces, SolvedChanges& changes);
  void EdgeGetTransforms(const std::list<Geometry*>& edges, SolvedChanges& changes);
  void ChangeBlendsWithEnd(int edge, double amount, SolvedChanges& changes);
  void VertexGetTransforms(const std::list<Geometry*>& vertices, const std::map<GeometryBase*, int>& tippingVertices,
                           SolvedChanges& changes);
  void VirtualGeometryGetTransforms(const std::list<Geometry*>& others, SolvedChanges& changes);
  QOR::ResultType EntityGroupGetTransforms(SolvedChanges& changes);
  void VirtualGeometryPropagateTransforms(SolvedChanges& changes);
  void ProfileHeightLockedBcurveGetTransforms(SolvedChanges& changes);
  void ContourFlangeGetTransforms(SolvedChanges& changes);
  QOR::ResultType CornerGetTransforms(SolvedChanges& changes);
  void FacePatternGetTransforms(Pattern& pattern, SolvedChanges& changes);
  void PatternOfPatternsGetTransforms(Pattern& pattern, SolvedChanges& changes);

  // Changing bodies. [UpdateManagerFaceTransforms.cpp, UpdateManagerWires.cpp]
  QOR::ResultType ApplyFaceTransforms(OperationsManager& operations, SolvedChanges& changes);
  QOR::ResultType ChangeGroup(const std::set<QORBody>& bodies, std::map<int, GeometryChangeForUpdate>& group,
                              ConfigureConnectionArray& connections, OperationsManager& operations,
                              SolvedChanges& changes);
  bool SetUpFaceChanger(FaceChanger& changer, std::map<int, GeometryChangeForUpdate>& group,
                        OperationsManager& operations, const SolvedChanges& changes);
  void RecordFinishes(const FaceChanger& changer) const;
  void AppendLumpUpdateRecords(const std::vector<CutAndPasteLump>& lumps);
  std::set<int> CollectRigidFeaturesAffectedByFaceChange(const std::set<QORBody>& bodies,
                                                         const std::set<int>& faces) const;
  QOR::ResultType PrepareProfilesForUpdate(SolvedChanges& changes, bool isSnap);
  void AddEdgesAtLeftCorners(SolvedChanges& changes);
  bool ApplyWirebodyEdgeTransforms(OperationsManager& operations, SolvedChanges& changes);
  bool ApplyProfileEdgeChanges(SolvedChanges& changes);
  bool SetUpCurveChange(int edge, GeometryChangeForUpdate& change, SolvedChanges& changes);
  bool ApplyBodyTransforms(SolvedChanges& changes);
  void TransformProfileEdgeLabelledData(const SolvedChanges& changes);
  bool MergeCoincidentProfileVertices(SolvedChanges& changes);
  bool TransformVirtualGeom(std::map<int, GeometryChangeForUpdate>& geometries, SolutionChangeData& solution);

  // Objects that follow the model. [UpdateManagerFollowers.cpp; patterns and sections have sources of their own]
  void CollectJoints(OperationsManager& operations, SolvedChanges& changes) const;  // before the model changes
  QOR::ResultType UpdateConnectors(OperationsManager& operations, const SolvedChanges& changes);
  void UpdateCoordinateSystemAttributes();
  bool UpdatePatternsFromSolver();
  void PatternSetOccurrenceTransforms(const SolvedChanges& changes);
  std::set<int> FindAllRigidFeatureTags() const;  // as they were called when the edit started
  int GetPresentFeature(int feature) const;       // that the host has made in place of it, or itself
  Xform GetRigidFeatureMoveTransform(int feature, bool* isMoved = nullptr) const;
  void NotifyHostOfFeatureTransforms();
  void TrackHoles();
  void CollectControlPointCurves(SolvedChanges& changes) const;  // before the model changes
  void DeleteControlPointsOfChangedCurves(const SolvedChanges& changes);
  QOR::ResultType RegenerateSections(const SolvedChanges& changes, OperationsManager& operations);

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
  std::unique_ptr<Solver> solver_;
  ConfigureManagerBase* configureManager_ = nullptr;
  State state_ = State::Idle;
  EditMarks marks_;
  bool isAsked_ = false;  // a question about the model locks the options as a configure does
  bool renewTrackingMark_ = false;
  bool clearFinderCacheBeforeConfigure_ = false;

  // What the configure hands on.
  std::unique_ptr<ConfigureConnectionArray> connections_;
  std::unique_ptr<OverdefiningRelationsAndECs> overdefining_;
  std::unique_ptr<LaminarEdgeControlDataUnitArray> laminarEdgeControls_;
  std::vector<OverdefinedRegionUnit> overdefinedRegions_;
  SheetMetalRecords sheetMetal_;
  std::set<int> configuredEntities_;
  std::vector<int> updatedEntities_[2];
  std::vector<std::vector<int>> alternateTopologyGroups_;  // one of each is enough: features between them go and come
  RefDefPairSet fixedBoundaryPairs_;
  RefDefPairSet fixedAxisPairs_;
  RefDefPairSet notFixedPairs_;
  std::vector<RefDefPair> previewPairs_;
  std::map<QORBody, Profile*> profileBodies_;  // wire bodies of the edit
  std::map<QORBody, ThreeDSketch*> sketchBodies_;

  // Features that go and come back around an update.
  std::vector<FeatureBodyId> recreateFeatures_;  // in the order of remaking
  std::vector<FeatureBodyId> discoveredFeatures_;
  std::unique_ptr<HealFaces> healFaces_;  // where bends have gone
  std::multimap<int, int> geometryToFaceLateBinding_;
  std::map<int, RigidFeatureRecord> rigidFeatures_;
  std::map<int, int> pureConfiguredRepresentativeFaces_;  // by rigid feature
  std::map<int, int> recreatedFeatures_;                  // rigid ones that the host has made anew in this step

  // What the steps after a solve leave for each other and for the host.
  std::map<int, GeometryChangeForUpdate> appliedFaceChanges_;
  std::vector<UpdateChangeRecord> changeRecords_;
  std::map<OccurrenceLessThan::Key, Xform, OccurrenceLessThan> occurrenceTransforms_;
  std::map<KernelMatrix, int> kernelTransforms_;
  std::map<int, Vec> replacementVertexPositions_;
  std::vector<AdditionalEdgeChange> additionalEdgeChanges_;
  std::set<int> declinedSurfaces_;
  std::set<int> deletedEntities_;
  std::unique_ptr<KernelReport> faceChangeReport_;
  std::unique_ptr<ProfileSweepManager> profileSweep_;
  std::unique_ptr<SmallChangeDetector> smallChanges_;
  std::unique_ptr<HeldIntent> intent_;
  std::unique_ptr<TemporaryNotchBlendLabelManager> notchBlendLabels_;
};

}  // namespace VOVERAD019
