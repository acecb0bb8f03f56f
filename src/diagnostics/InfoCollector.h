/*
 * Collects how long the stages of one host call take, in a flat array of timers indexed by stage
 * number. Start clears the array, stages add to it while the call runs, and stop fixes the total.
 * There are two ways in: named functions, made by macros, that work only while measuring, and
 * generic scopes that count themselves in and out so that recursion is not timed twice. Both reach
 * the same slots, so a number means the same stage on either way. Beside the times it keeps why an
 * edit was refused.
 */
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>

#include "common/Refusal.h"

namespace VOVERAD019 {

class Interaction;
// Declared only, which is enough for the pointer and the references below but not for deleting
// one.
class SnapshotXMLIO;

// Calls of the host that can be measured, one bit each.
enum class InfocollectorMainFunctions : int {
  // The values are bits, yet the collector compares them whole: one function is measured at a
  // time, and a combination of bits matches no single one.
  Configure = 1,
  Update = 2,
  FindGeometricChamfers = 4,
  Propagate = 8,
  FindGeometricCloneFeatures = 16,
  FindGeometricFeaturePatterns = 32,
  FindGeometricHoleFeatures = 64,
  GetMissedRelationships = 128,
  ComputeChangeableEntities = 256,
};

// Stages of such a call that are timed by their number.
enum class InfoCollectorType : int {
  // Each value is an index into timers_. Two enumerators with the same number would compile and
  // quietly share a timer, so check the neighbours and the numbers in the macros below before
  // adding one. Many skipped numbers are in use there, such as 1, 3 to 7 and 9.
  Configure,
  FilterSelectedBoundaryBlends = 2,
  // Its time is not measured but left over: ComputeDerivedTimers takes it from timer 9.
  ConfigureLibrary = 10,
  // The same slot that IncrementRuleOrderingTime adds to.
  RuleOrdering = 181,
  PostConfigureModel = 188,
  PostVRMConfigure,
  ConfigureConnectionsConfiguredStatus,
  GetActiveEntities,
  // Starts anew at 193 because 192 belongs to IncrementFoundRelationshipsCallbacksTime. The run
  // then ends at 200, before the 201 of AddDirectConditionsTime.
  CPFConstructionCallbacks = 193,
  CreateRelation,
  CreateReference,
  FindGeometricRelationsFromEntity,
  CreateOuterBendGeometry,
  CreateInnerBendGeometry,
  CreatePlateConstruction,
  CreateHealPlane,
  GenerateRibbons = 202,
  BuildFoundDataFromOperation,
  AddFoundRulesToSolver,
  // Leaves out 205, which is SolveTime, and shares 206 with C2GeometricFindTime.
  GeometricFind = 206,
  FindECsAndRelations,
  MirrorManager,
  RigidGroupsOfSeed = 210,
  RigidMirrorsOfSeed,
  MergeRigidGroups,
  StaticStructureAnalysis,
  DynamicStructureAnalysis,
  MirrorFinding,
  RebuildDynamicStructure,
  DynamicRCData,
  DynamicImpliedRigidGroups,
  DynamicMirrorSymmetries,
  SymmetryPlanesOfRigidGroups,
  // Follows the run above without a gap, since SymmetryPlanesOfRigidGroups comes to 220. An entry
  // added up there would collide with this one.
  PreConfigure = 221,
  ConstructReplacementLookup,
  CreateConfigureManager,
  PostConfigure,
  EvaluateIncompleteRPFs,
  FindRecreateFeatureCycle,
  IdentifySlotdogs,
  IdentifyBlends,
  IdentifyBlendsCachedData,
  IdentifyBlendsNoCachedData,
  CallIdentifyBlends,
  IdentifyBlendsKYMCall,
  AdditionalDependentBlends,
  IdentifyWirebodyBlends,
  CallIdentifyNotchBlends,
  NotchIsInAChain,
  NotchInitialChecks,
  NotchCPFCheck,
  NotchOffsetCheck,
  NotchTorusOrCylinder,
  NotchFindValidUnders,
  NotchTangencyCheck,
  NotchSurfaceRangeCheck,
  NotchSphere,
  NotchCompleteChain,
  NotchFindChain,
  NotchFindNotches,
  NotchEdgeSmoothnessCheck,
  NotchIsSolitary,
  NotchFindingChecks,
  IdentifyBlendsProcessResults,
  BuildBlendUndersAndLabelNotches,
  KYMLabelNotches,
  KYMBuildBlendUnders,
  IdentifyBlendsSimpleChecks,
  IdentifyBlendsMutDepCheck,
  IdentifyBlendsLabelledOnly,
  FaceRadiusIsSmallerThanUnder,
  FaceRadiusIsSmallerThanUnderRadiusChecks,
  FaceRadiusIsSmallerThanUnderChainChecks,
  FaceIsMutuallyDependent,
  FaceIsMutuallyDependentUnderBlendChecks,
  IdentifyChamfers,
  IdentifyChamfersCachedData,
  IdentifyChamfersNoCachedData,
  IdentifyChamfersKYMCall,
  FindUnderSurfaceArea,
  ECBasedGeometricFind = 268,
  // Passes over 269, the number of FindGeometricRelationshipsFromEntityTime.
  IgnoreSeed = 270,
  FilterSeed,
  PreFilterSeed,
  SplitSelectionIntoICGroups,
  CompleteSeed,
  DetermineFindRelationshipTypesFromSeed,
  FindRelationshipsFromSeed,
  ProcessFoundData,
  ProcessIdentical,  // one for each type, in the order of the report
  ProcessSameAxis,
  ProcessSamePlane,
  ProcessSameCentre,
  ProcessSameShape,
  ProcessSameDirection,
  ProcessPerpendicular,
  ProcessLiesOnPlane,
  ProcessLiesOnAxis,
  ProcessCoplaxis,
  ProcessSymmetric,
  ProcessLiesOnEdge,
  ProcessLiesOnCurve,
  ProcessTangent,
  ProcessTangentAtEdge,
  ProcessOffset,
  ProcessSameProjection,
  UpdateRedundantData,
  MultibodyFeatureCleanup,
  CollectFoundRelationships,
  PreFilterCompleteSeed,
  // Fixed at the number that would follow anyway, as PreFilterCompleteSeed comes to 298.
  FaceChange = 299,
  FaceClashCallback,
  ReferenceCallbackSplit,
  ReferenceCallbackMerge,
  ReferenceCallbackDelete,
  ReferenceCallbackCopy,
  KYMFaceChange,
  KYMFaceCut,
  KYMBodyPaste,
  ProcessReferenceAttributesForPaste,
  PostSolverOperation = 309,
  PrepareProfilesForUpdate,
  WireBodyEdgeSplitToNewBodies,
  RevertSweptProfiles,
  TransformVirtualGeom,
  GetTransforms,
  ApplyBodyTransforms,
  ApplyWirebodyEdgeTransforms,
  ApplyZeroLengthEdgeChanges,
  ApplyFaceTransforms,
  DuplicateSweptConfigureConnections,
  FaceChangerConstructor,
  DetectHeadRef,
  FaceChangerSetup = 323,
  UpdateRigidKYMFeats,
  SetupReintegrateOps,
  SetupReintegrateOpsNormal,
  ToolBodyFindFeatures,
  SetupPatchFacesForReintegration,
  SetupReintegrateOpsAlternateBody,
  GetAlternateBodyCallback,
  FaceChangeWithNoRPFRemoval,
  ValidateModelAfterRemoveRigidFeatures,
  FaceChangeWithRPFsRemoved,
  ProcedureRemoveCallback,
  ProcedureRecreateCallback,
  FeatureRemakeCallback,
  FormCutAndPasteLumps,
  RegenerateSections,
  RecreateFeatures,
  CPFRecreateCallbacks,
  PostUpdateModelRepair,
  ReplaceExtendedSurfaces,
  SurfaceExtensionCallback,
  ExtendedSurfacesFaceChangerConstructor,
  ExtendedSurfacesFaceChangerSetup,
  ExtendedSurfacesFaceChange,
  FilterExtendedSurfaces,
  CPFRemoveCallbacks,
  RecordSmallChanges,
  IdentifyChamfersForChains,
  FaceIsChamfer,
  RecogniseVertexChamferFace,
  NeighbourChamferAnalysis,
  SharedVertexChecking,
  UnderToCommonVerticesMap,
  CommonVerticesIntersection,
  TwoUnderChamferFaceAnalysis,
  RetrieveCachedChamferData,
  ProcessChamferChainFromInitialSeed,
  ChamfersAreCoincident,
  ChamferUndersComparison,
  FindConflictingChainIndices,
  MakeChamferUnderPairs,
  MakeUnderChamferPairs,
  AssembleChainConflictGroup,
  SetsHaveCommonPairs,
  FindPreferredChains,
  // The run above ends at 367, so there is room before this number; the explicit value keeps these
  // stages in place when entries are added there.
  FindGeometricHoleFeatures = 382,
  FindHoles,
  FindHolesOnBody,
  IdentifyDetails,
  ClassifyDetails,
  MakeUndersConsistent,
  PopulateHoleFeatureData,
  FindRPFSiblingFeatures,
  ComputeChangeableEntities,
  GatherAllReferenceableProfileEntities,
  ChangeableEntitiesSolveSystem,
  QuerySolverForChangeableEntities,
  // One more than the highest stage, 393, and the size of timers_. It is written out, so a stage
  // numbered 394 or above needs it raised, or its timer would lie outside the array.
  Count = 394,
};

// One slot of the array. The seconds are those of outermost scopes or of direct additions, the
// count includes nested scopes, and openScopes is back at 0 once each scope has counted itself
// out.
struct InfoCollectorTimer {
  double seconds = 0;
  int count = 0;
  std::int64_t openScopes = 0;
};

// Where an interaction's calls spend their time. It measures one call of the host at a time.
class InfoCollector {
 public:
  InfoCollector();
  // Defined in the source file, where SnapshotXMLIO is complete. Defaulted here, it would not
  // compile for includers that know only the declaration, because the unique_ptr has to delete
  // one.
  ~InfoCollector();

  // Ends a measurement too, and drops the report and both refusals. It also zeroes openScopes, so
  // no generic scope may be open: its end would bring the number to -1, and later scopes of that
  // stage would add no time until the next reset.
  void Reset();
  // False, and nothing changed, while another call is measured.
  bool StartInfoCollectionForFunction(InfocollectorMainFunctions function);
  // False, and nothing changed, when no call is measured or another function is. The seconds are
  // the caller's own measure of the whole call; they are stored as given, not summed from the
  // stages.
  bool StopInfoCollectionForFunction(InfocollectorMainFunctions function, double seconds);
  bool IsCollecting() const { return isCollecting_; }
  bool IsCollectingFor(InfocollectorMainFunctions function) const { return isCollecting_ && function_ == function; }
  const std::string& GetFunctionName() const { return functionName_; }  // of the call measured last
  double GetTotalTime() const { return totalTime_; }
  // Call it after a successful start, which sets the start time back to 0. The value must come
  // from the same clock as the one later given to GetElapsedTimeSinceStart.
  void SetStartTime(double seconds) { startTime_ = seconds; }
  double GetElapsedTimeSinceStart(double now) const { return now - startTime_; }

  // The stages of the last call as a tree, with their times; made once for each call. With an interaction it also says
  // how many entities were configured. False when there is nothing to tell.
  bool GenerateQORDiagnosticsXML(Interaction* interaction);
  void GetQORDiagnosticsXML(std::string& text) const;
  void ExportQORDiagnostics();  // to a file, when the environment asks for it

  // Why the last edit was refused. The report tells it, also of an edit in one call, which has no measures. A call that
  // is refused and does not say why leaves nothing of what an earlier one has said.
  void SetRefusal(Refusal refusal) {
    // Replaces an earlier reason, and marks it as belonging to the present call so that
    // EndRefusedCall keeps it.
    refusal_ = std::move(refusal);
    isRefusalOfCall_ = true;
  }
  // Leaves the earlier reason readable for now. If the call is refused without SetRefusal, the
  // flag is still false in EndRefusedCall, and the old reason goes.
  void BeginCall() { isRefusalOfCall_ = false; }
  void EndRefusedCall() {
    if (!isRefusalOfCall_) refusal_ = {};
  }
  const Refusal& GetRefusal() const { return refusal_; }

  // Stages that may call themselves: each scope counts itself in before and out after, and only the outermost one adds
  // its time.
  void IncrementNestedCallCount(InfoCollectorType stage);
  // Each call must follow its own IncrementNestedCallCount for the same stage, because it closes
  // that scope; without it openScopes falls below 0 and the seconds are lost. The count is added
  // either way.
  void AddOrUpdateGenericTimer(InfoCollectorType stage, double seconds, int count);
  // Overwrites the seconds whether or not a call is measured, unlike the named setters below, and
  // leaves the count alone.
  void SetGenericTimer(InfoCollectorType stage, double seconds) { Timer(static_cast<int>(stage)).seconds = seconds; }
  void GetGenericTimer(InfoCollectorType stage, double& seconds, int& count) const;
  // Stages that are what others leave.
  void ComputeDerivedTimers();

  // Stages by name. Their changes count only while a call is measured, and answer whether they did.
#define QOR_TIME(Name, stage) \
  double Get##Name() const { return Timer(stage).seconds; }
// For stages timed in one piece: a second call replaces the first. The comma makes the answer true
// after the assignment, even for 0 seconds, and the && skips the assignment while nothing is
// measured.
#define QOR_SET_TIME(Name, stage) \
  QOR_TIME(Name, stage)           \
  bool Set##Name(double seconds) { return isCollecting_ && (Timer(stage).seconds = seconds, true); }
// For stages that run repeatedly: 2 s and then 3 s give 5 s. There is no guard for nesting, so a
// stage that calls itself must use the generic scopes, or its inner time counts twice.
#define QOR_ADDED_TIME(Name, stage) \
  QOR_TIME(Name, stage)             \
  bool Increment##Name(double seconds) { return AddTime(stage, seconds); }
  // The bare numbers are slots in timers_. Where InfoCollectorType has an entry too, as for 181,
  // 194, 202, 206 and 225, it is the same timer, so both places must change together.
  QOR_SET_TIME(ConfigurePreVRMTime, 1)
  QOR_SET_TIME(GenerateRibbonBreakersTime, 3)
  QOR_SET_TIME(PreProcessSelectionGroupTime, 4)
  QOR_SET_TIME(BuildBlendRadiusChangeDataTime, 5)
  QOR_SET_TIME(FindGeometricMirrorsTime, 6)
  QOR_SET_TIME(EffectivelySelectedEntitiesTime, 7)
  QOR_SET_TIME(ConfigureModelTime, 9)
  QOR_ADDED_TIME(AddSupportsTime, 95)
  QOR_ADDED_TIME(BehaviourGraphTime, 178)
  QOR_ADDED_TIME(NextRuleBFSearchTime, 180)
  QOR_ADDED_TIME(RuleOrderingTime, 181)
  QOR_ADDED_TIME(SortClusterArrayTime, 182)
  QOR_ADDED_TIME(CompareTippingClustersTime, 183)
  QOR_ADDED_TIME(UpdateTippingDataTime, 184)
  QOR_ADDED_TIME(UpdateTippingDataSupplyDepthsTime, 185)
  QOR_ADDED_TIME(UpdateTippingDataSupplyRigidityTime, 186)
  QOR_ADDED_TIME(UpdateTippingDataCalculateAmbiguityTime, 187)
  QOR_TIME(PostConfigureModelTime, 188)
  QOR_SET_TIME(PostVRMConfigureTime, 189)
  QOR_ADDED_TIME(CreateRelationTime, 194)
  QOR_ADDED_TIME(AddDirectConditionsTime, 201)
  QOR_ADDED_TIME(GenerateRibbonsTime, 202)
  QOR_ADDED_TIME(SolveTime, 205)
  QOR_ADDED_TIME(C2GeometricFindTime, 206)
  QOR_SET_TIME(EvaluateIncompleteRPFsTime, 225)
  QOR_ADDED_TIME(FindGeometricRelationshipsFromEntityTime, 269)
#undef QOR_ADDED_TIME
#undef QOR_SET_TIME
#undef QOR_TIME

  // Stages of configure's expansion that run again when supports are added: their numbers, and the time of either.
  struct ExpansionStage {
    // The first is booked for each scope, the second only in addition, while supports are added.
    // The time in addSupports is therefore a part of that in configure, not a sum to add to it.
    InfoCollectorType configure, addSupports;
  };
// Makes a constant for ExpansionTimer, a getter for both times and a direct increment.
// IncrementExpandAddBlendTime(2, true) adds 2 s to timers 58 and 143, and with false to 58 alone.
// The increment goes past openScopes, so a stage should not be timed by it and by an
// ExpansionTimer at once. The braces turn a number into the enum without its needing an
// enumerator, which the fixed underlying type allows.
#define QOR_PAIR(Name, configure, addSupports)                                                           \
  static constexpr ExpansionStage k##Name{InfoCollectorType{configure}, InfoCollectorType{addSupports}}; \
  void Get##Name(double& ofConfigure, double& ofAddSupports) const {                                     \
    ofConfigure = Timer(configure).seconds;                                                              \
    ofAddSupports = Timer(addSupports).seconds;                                                          \
  }                                                                                                      \
  bool Increment##Name(double seconds, bool addsSupports) {                                              \
    return AddTime(configure, seconds) && (!addsSupports || AddTime(addSupports, seconds));              \
  }
  // The second number cannot be worked out from the first: 58 goes with 143, which is 85 more, but
  // 52 goes with 136 and 50 with 142. Each slot stands in one pair only, so look through both
  // columns before giving a number to a new stage.
  QOR_PAIR(ExpandAddAllCPFsThatShareSeedGeometryTime, 22, 107)
  QOR_PAIR(ExpandAddBlendTime, 58, 143)
  QOR_PAIR(ExpandAddCPFTime, 60, 145)
  QOR_PAIR(ExpandAddCentrePointTime, 70, 155)
  QOR_PAIR(ExpandAddChamferTime, 59, 144)
  QOR_PAIR(ExpandAddCoiUndersTime, 74, 159)
  QOR_PAIR(ExpandAddCoincidentPointTime, 71, 156)
  QOR_PAIR(ExpandAddConnectedBendConstructionCPFDataTime, 20, 105)
  QOR_PAIR(ExpandAddConnectedDependentCPFDataTime, 19, 104)
  QOR_PAIR(ExpandAddConnectedDirectCPFDataTime, 18, 103)
  QOR_PAIR(ExpandAddConnectedPlateConstructionCPFDataTime, 21, 106)
  QOR_PAIR(ExpandAddConnectedRelationDataCPFTime, 17, 102)
  QOR_PAIR(ExpandAddCylinderHeightConstructionTime, 81, 165)
  QOR_PAIR(ExpandAddDimensionTime, 61, 146)
  QOR_PAIR(ExpandAddECTime, 75, 160)
  QOR_PAIR(ExpandAddLoopTime, 72, 157)
  QOR_PAIR(ExpandAddMirrorDataTime, 64, 149)
  QOR_PAIR(ExpandAddOffsetTime, 66, 151)
  QOR_PAIR(ExpandAddParametricCurveTime, 69, 154)
  QOR_PAIR(ExpandAddPatternTime, 76, 161)
  QOR_PAIR(ExpandAddProfileEdgeHeightConstructionTime, 80, 164)
  QOR_PAIR(ExpandAddRPFTime, 73, 158)
  QOR_PAIR(ExpandAddRelationTime, 62, 147)
  QOR_PAIR(ExpandAddRuleTime, 65, 150)
  QOR_PAIR(ExpandAddSectionTime, 77, 162)
  QOR_PAIR(ExpandAddSheetMetalTime, 79, 166)
  QOR_PAIR(ExpandAddSlotdogTime, 78, 163)
  QOR_PAIR(ExpandAddTopologicalTime, 67, 152)
  QOR_PAIR(ExpandAddVirtualVertexTime, 68, 153)
  QOR_PAIR(ExpandAxisLockingRulesTime, 92, 175)
  QOR_PAIR(ExpandBlendRadiusChangeRulesTime, 89, 172)
  QOR_PAIR(ExpandCantedRulesTime, 84, 169)
  QOR_PAIR(ExpandCoplaxisMemberRulesTime, 91, 174)
  QOR_PAIR(ExpandDeterminePatternbehaviourTime, 12, 97)
  QOR_PAIR(ExpandFacePatternSpacingRulesTime, 93, 176)
  QOR_PAIR(ExpandFindECsTime, 36, 121)
  QOR_PAIR(ExpandFindGeomFeaturesTime, 13, 98)
  QOR_PAIR(ExpandGenerateRulesTime, 82, 167)
  QOR_PAIR(ExpandInternalFreedomRulesTime, 83, 168)
  QOR_PAIR(ExpandLatentRulesTime, 88, 171)
  QOR_PAIR(ExpandOwnedGeometryRulesTime, 94, 177)
  QOR_PAIR(ExpandPureBlendTime, 41, 126)
  QOR_PAIR(ExpandPureConnectionSearchTime, 52, 136)
  QOR_PAIR(ExpandPureContourFlangeTime, 45, 130)
  QOR_PAIR(ExpandPureCornerTime, 51, 135)
  QOR_PAIR(ExpandPureDependentBlendTime, 42, 127)
  QOR_PAIR(ExpandPureDependentChamferTime, 43, 128)
  QOR_PAIR(ExpandPureDependentLaminarEdgeTime, 44, 129)
  QOR_PAIR(ExpandPureIdenticalECTime, 46, 131)
  QOR_PAIR(ExpandPureMirrorTime, 49, 134)
  QOR_PAIR(ExpandPureOffsetRelationTime, 47, 132)
  QOR_PAIR(ExpandPureOffsetTime, 40, 125)
  QOR_PAIR(ExpandPureOperationScaledEdgeTime, 50, 142)
  QOR_PAIR(ExpandPurePatternTime, 48, 133)
  QOR_PAIR(ExpandPurePropagationGeometricFindTime, 39, 124)
  QOR_PAIR(ExpandPurePropagationTime, 38, 123)
  QOR_PAIR(ExpandPureTime, 37, 122)
  QOR_PAIR(ExpandRelationEndDataTime, 63, 148)
  QOR_PAIR(ExpandRigidBodyCSysTime, 33, 118)
  QOR_PAIR(ExpandRigidCoiUnderTime, 30, 115)
  QOR_PAIR(ExpandRigidForPureTime, 34, 119)
  QOR_PAIR(ExpandRigidMirrorTime, 35, 120)
  QOR_PAIR(ExpandRigidPatternTime, 31, 116)
  QOR_PAIR(ExpandRigidRPFDataFromConnectedCSysTime, 29, 114)
  QOR_PAIR(ExpandRigidRPFDataFromTopologyCollectAllRPFsTime, 28, 113)
  QOR_PAIR(ExpandRigidRPFDataFromTopologyProcessRPFTime, 26, 111)
  QOR_PAIR(ExpandRigidRPFDataFromTopologyShouldAddEntToSolverTime, 27, 112)
  QOR_PAIR(ExpandRigidRPFDataFromTopologyTime, 25, 110)
  QOR_PAIR(ExpandRigidRPFTime, 24, 109)
  QOR_PAIR(ExpandRigidRelationGeometricFindTime, 16, 101)
  QOR_PAIR(ExpandRigidRelationTime, 15, 100)
  QOR_PAIR(ExpandRigidSectionClusterTime, 32, 117)
  QOR_PAIR(ExpandRigidSheetMetalTime, 23, 108)
  QOR_PAIR(ExpandRigidTime, 14, 99)
  QOR_PAIR(ExpandSetConnectionRedundanciesTime, 53, 137)
  QOR_PAIR(ExpandSlidePreventionRulesTime, 90, 173)
  QOR_PAIR(ExpandTippingRulesTime, 87, 170)
#undef QOR_PAIR
  static constexpr ExpansionStage kExpandDataTime{InfoCollectorType{11}, InfoCollectorType{96}};
  // Within the setting of redundancies.
  static constexpr ExpansionStage kSettingRedundanciesIsNecessary{InfoCollectorType{54}, InfoCollectorType{138}};
  // These have a constant but no named getter or increment. They are timed in scopes and read
  // through GetGenericTimer with the stage from the pair.
  static constexpr ExpansionStage kRedundanciesStep{InfoCollectorType{55}, InfoCollectorType{139}};
  static constexpr ExpansionStage kSetRedundancies{InfoCollectorType{56}, InfoCollectorType{140}};
  static constexpr ExpansionStage kGetNextSteps{InfoCollectorType{57}, InfoCollectorType{141}};

  // Those that are counted too.
  bool IncrementExpandDataTime(double seconds, bool addsSupports);
  // Adds to the total in 85 each time, but to 86 for the first call only, which the count of 85
  // tells.
  bool IncrementBuildOrthoFaceExcluderTime(double seconds);
  // What is counted outside a measured call does not reach the next one, since starting zeroes the
  // timers.
  void IncrementNextRules() { ++Timer(179).count; }  // always, and so the next
  // Only the count; the seconds of the same timer come from IncrementNextRuleBFSearchTime.
  void IncrementNextRuleBFSearches() { ++Timer(180).count; }
  bool IncrementFoundRelationshipsCallbacksTime(double seconds);

 private:
  // Does not check the stage, which must lie from 0 to 393.
  InfoCollectorTimer& Timer(int stage) { return timers_[stage]; }
  const InfoCollectorTimer& Timer(int stage) const { return timers_[stage]; }
  // The gate that the named increments share. It answers false and adds nothing while no call is
  // measured, and it leaves count and openScopes to the caller.
  bool AddTime(int stage, double seconds) { return isCollecting_ && (Timer(stage).seconds += seconds, true); }
  void WriteStages(SnapshotXMLIO& io) const;
  void WriteRefusal(SnapshotXMLIO& io) const;

  std::string functionName_;
  // Keeps its value after the stop, and names Configure before the first start, so it says
  // something about a running call only together with isCollecting_.
  InfocollectorMainFunctions function_ = InfocollectorMainFunctions::Configure;
  bool isCollecting_ = false;
  double startTime_ = 0;
  double totalTime_ = 0;
  Refusal refusal_;                             // of the last edit, without words when it was done
  // Taken from refusal_ when the measuring stops, so that edits made afterwards do not alter it.
  Refusal callRefusal_;                         // as the report tells it
  // Emptied by Reset, and so by each start, which keeps a report from outliving the measures it
  // was made from.
  std::unique_ptr<SnapshotXMLIO> diagnostics_;  // of the call measured last
  // Needs no initializer, as the members of InfoCollectorTimer start at 0 by themselves.
  std::array<InfoCollectorTimer, static_cast<int>(InfoCollectorType::Count)> timers_;
  // Follows BeginCall and SetRefusal rather than the measuring, so Reset does not touch it.
  bool isRefusalOfCall_ = false;  // said in the present call
};

}  // namespace VOVERAD019
