/*
 * Builds the XML document of one host call from its timers, its refusal or both, and keeps it
 * until the refusal changes, so that later requests get the same document. A table gives the tree
 * of stages; two lists of number ranges, keyed to its indices, decide which stages are shown and
 * which show a count. WriteStages has no stack: it turns the flat list of shown stages into nested
 * elements by comparing the full name of each with that of the next. The readers of the finished
 * text and the export to a file both work on the kept document.
 */
#include <algorithm>
#include <iterator>

#include "common/StringHelpers.h"
#include "diagnostics/InfoCollector.h"
#include "diagnostics/SnapshotXMLIO.h"
#include "interaction/Interaction.h"
#include "os/System.h"

// The diagnostics document: the stages of one call of the host, each within the one that it is a part of.

namespace VOVERAD019 {
namespace {

// It lies below the first index of the table, so it can't be mistaken for a stage.
constexpr int kTopLevel = -1;

// In the order of the document, which is that of the numbers.
const struct {
  // Index in this same table of the stage around this one, or -1 at the top. A parent has a lower
  // index than its parts, which is what ends the recursion in FullName. A stage put in the middle
  // shifts all later ones, so the parents after it, kShownFor, the ranges in ShowsCount and the
  // numbers in ComputeDerivedTimers have to move along with it.
  int parent;
  // A name need not be unique: GeometricFind stands at 16, 39, 101 and 206, and only the full name
  // tells these apart. A "::" inside a name counts as a separator once the full name is split, so
  // stage 296 has two components although its parent is -1.
  const char* name;
} kStages[] = {
    {-1, "Configure"},
    {0, "ConfigurePreVRM"},
    {1, "FilterSelectedBoundaryBlends"},
    {1, "GenerateRibbonBreakers"},
    {1, "PreProcessSelectionGroup"},
    {1, "BuildBlendRadiusChangeData"},
    {1, "FindGeometricMirrors"},
    {1, "EffectivelySelectedEntities"},
    {1, "ExpandInitialSeeds"},
    {0, "ConfigureModel"},
    {9, "VRM"},
    {0, "ExpandData"},
    {11, "ExpandDeterminePatternbehaviour"},
    {11, "ExpandFindGeomFeatures"},
    {11, "ExpandRigid"},
    {14, "ExpandRigidRelation"},
    {15, "GeometricFind"},
    {15, "AddConnectedRelationDataCPF"},
    {17, "AddConnectedDirectCPFData"},
    {17, "AddConnectedDependentCPFData"},
    {17, "AddConnectedBendConstructionCPFData"},
    {17, "AddConnectedPlateConstructionCPFData"},
    {17, "AddAllCPFsThatShareSeedGeometry"},
    {14, "ExpandRigidSheetMetal"},
    {14, "ExpandRigidRPF"},
    {24, "DataFromTopology"},
    {25, "ProcessRPF"},
    {25, "ShouldAddEntityToSolver"},
    {25, "CollectRPFs"},
    {24, "DataFromConnectedCSys"},
    {14, "ExpandRigidCoiUnder"},
    {14, "ExpandRigidPattern"},
    {14, "ExpandRigidSectionCluster"},
    {14, "ExpandRigidBodyCSys"},
    {11, "ExpandRigidForPure"},
    {11, "ExpandRigidMirror"},
    {11, "ExpandFindECs"},
    {11, "ExpandPure"},
    {37, "ExpandPurePropagation"},
    {38, "GeometricFind"},
    {38, "ExpandPureOffset"},
    {38, "ExpandPureBlend"},
    {38, "ExpandPureDependentBlend"},
    {38, "ExpandPureDependentChamfer"},
    {38, "ExpandPureDependentLaminar"},
    {38, "ExpandPureContourFlange"},
    {38, "ExpandPureIdenticalEC"},
    {38, "ExpandPureOffsetRelation"},
    {38, "ExpandPurePattern"},
    {38, "ExpandPureMirror"},
    {38, "ExpandPureOperationScaledEdge"},
    {38, "ExpandPureCorner"},
    {37, "ExpandPureConnectSearch"},
    {37, "ExpandSetConnectionRedundancies"},
    {53, "SettingRedundanciesIsNecessary"},
    {53, "RedundanciesStep"},
    {55, "SetRedundancies"},
    {55, "GetNextSteps"},
    {11, "ExpandAddBlends"},
    {11, "ExpandAddChamfer"},
    {11, "ExpandAddCPFs"},
    {11, "ExpandAddDims"},
    {11, "ExpandAddRels"},
    {11, "ExpandAddEndData"},
    {11, "ExpandAddMirrorData"},
    {11, "ExpandAddRule"},
    {11, "ExpandAddOffset"},
    {11, "ExpandAddTopol"},
    {11, "ExpandAddVV"},
    {11, "ExpandAddParametricCurve"},
    {11, "ExpandAddCentrePoint"},
    {11, "ExpandAddCoincidentPoint"},
    {11, "ExpandAddLoop"},
    {11, "ExpandAddRPFs"},
    {11, "ExpandAddCoiUnders"},
    {11, "ExpandAddECs"},
    {11, "ExpandAddPatterns"},
    {11, "ExpandAddSections"},
    {11, "ExpandAddSlotdog"},
    {11, "ExpandAddSM"},
    {11, "ExpandAddProfileEdgeHeightConstruction"},
    {11, "ExpandAddCylinderHeightConstruction"},
    {11, "ExpandGenerateRules"},
    {82, "ExpandMakeInternalFreedom"},
    {82, "ExpandMakeCanted"},
    {84, "OrthoFaceExclBuild"},
    {85, "FirstBuild"},
    {82, "ExpandMakeTipping"},
    {82, "ExpandMakeLatent"},
    {82, "ExpandMakeBlendRadiusCh"},
    {82, "ExpandMakeSlide"},
    {82, "ExpandMakeCoplaxis"},
    {82, "ExpandMakeAxisLocking"},
    {82, "ExpandMakeFacePatternSpacing"},
    {82, "ExpandMakeOwnedGeometryRules"},
    {0, "AddSupports"},
    {95, "ASExpandData"},
    {96, "ASExpandDeterminePatternbehaviour"},
    {96, "ASExpandFindGeomFeatures"},
    {96, "ASExpandRigid"},
    {99, "ASExpandRigidRelation"},
    {100, "GeometricFind"},
    {100, "ASAddConnectedRelationDataCPF"},
    {102, "AddConnectedDirectCPFData"},
    {102, "AddConnectedDependentCPFData"},
    {102, "AddConnectedBendConstructionCPFData"},
    {102, "AddConnectedPlateConstructionCPFData"},
    {102, "AddAllCPFsThatShareSeedGeometry"},
    {99, "ASExpandRigidSheetMetal"},
    {99, "ASExpandRigidRPF"},
    {109, "DataFromTopology"},
    {110, "ProcessRPF"},
    {110, "ShouldAddEntityToSolver"},
    {110, "CollectRPS"},
    {109, "DataFromConnectedCSys"},
    {99, "ASExpandRigidCoiUnder"},
    {99, "ASExpandRigidPattern"},
    {99, "ASExpandRigidSectionCluster"},
    {99, "ASExpandRigidBodyCSys"},
    {99, "ASExpandRigidForPure"},
    {99, "ASExpandRigidMirror"},
    {96, "ASExpandFindECs"},
    {96, "ASExpandPure"},
    {122, "ASExpandPurePropagation"},
    {123, "ASExpandPureGeometricFind"},
    {123, "ASExpandPureOffset"},
    {123, "ASExpandPureBlend"},
    {123, "ASExpandPureDepBlend"},
    {123, "ASExpandPureDepChamfer"},
    {123, "ASExpandPureDepLaminar"},
    {123, "ASExpandPureContourFlange"},
    {123, "ASExpandPureIdenticalEC"},
    {123, "ASExpandPureOffsetRelation"},
    {123, "ASExpandPurePattern"},
    {123, "ASExpandPureMirror"},
    {123, "ASExpandPureCorner"},
    {122, "ASExpandPureConnectSearch"},
    {122, "ASExpandSetConnectionRedundancies"},
    {137, "ASExpandSettingRedundanciesIsNecessary"},
    {137, "ASExpandRedundanciesStep"},
    {139, "ASExpandSetRedundancies"},
    {139, "ASExpandGetNextSteps"},
    {122, "ASExpandPureOperationScaledEdge"},
    {96, "ASExpandAddBlends"},
    {96, "ASExpandAddChamfer"},
    {96, "ASExpandAddCPFs"},
    {96, "ASExpandAddDims"},
    {96, "ASExpandAddRels"},
    {96, "ASExpandAddEndData"},
    {96, "ASExpandAddMirrorData"},
    {96, "ASExpandAddRule"},
    {96, "ASExpandAddOffset"},
    {96, "ASExpandAddTopol"},
    {96, "ASExpandAddVV"},
    {96, "ASExpandAddParametricCurve"},
    {96, "ASExpandAddCentrePoint"},
    {96, "ASExpandAddCoincidentPoint"},
    {96, "ASExpandAddLoop"},
    {96, "ASExpandAddRPFs"},
    {96, "ASExpandAddCoiUnders"},
    {96, "ASExpandAddECs"},
    {96, "ASExpandAddPatterns"},
    {96, "ASExpandAddSections"},
    {96, "ASExpandAddSlotdog"},
    {96, "ASExpandAddProfileEdgeHeightConstruction"},
    {96, "ASExpandAddCylinderHeightConstruction"},
    {96, "ASExpandAddSM"},
    {96, "ASExpandGenerateRules"},
    {167, "ASExpandMakeInternalFreedom"},
    {167, "ASExpandMakeCanted"},
    {167, "ASExpandMakeTipping"},
    {167, "ASExpandMakeLatent"},
    {167, "ASExpandMakeBlendRadiusCh"},
    {167, "ASExpandMakeSlide"},
    {167, "ASExpandMakeCoplaxisMember"},
    {167, "ASExpandMakeAxisLocking"},
    {167, "ASExpandMakeFacePatternSpacing"},
    {167, "ASExpandMakeOwnedGeometryRules"},
    {0, "BehaviourGraph"},
    {178, "NextRules"},
    {178, "NextRule B.F. Search"},
    {178, "RuleOrdering"},
    {181, "SortClusterArray"},
    {182, "CompareTippingClusters"},
    {178, "UpdateTippingData"},
    {184, "SupplyDepths"},
    {184, "SupplyRigity"},
    {184, "CalculateAmbiguity"},
    {0, "PostConfigureModel"},
    {188, "PostVRMConfigure"},
    {189, "ConfigureConnectionsConfiguredStatus"},
    {190, "GetActiveEntities"},
    {0, "FoundRelationshipsCallbacks"},
    {0, "CPFConstructionCallbacks"},
    {193, "CreateRelation"},
    {193, "CreateReference"},
    {193, "FindGeometricRelationsFromEntity"},
    {193, "BendConstructionCreateOuterGeometry"},
    {193, "BendConstructionCreateInnerGeometry"},
    {193, "CreatePlateConstruction"},
    {193, "CreateHealPlane"},
    {0, "AddDirectConditions"},
    {0, "GenerateRibbons"},
    {0, "BuildFoundDataFromOperation"},
    {0, "AddFoundRulesToSolver"},
    {0, "Solve"},
    {0, "GeometricFind"},
    {206, "FindECsAndRelations"},
    {0, "MirrorManager"},
    {208, "GetRefOffRDP"},
    {208, "AddAllRigidSymmetriesAndGroupsConnectedToSeed"},
    {208, "GetAllRigidSymmetriesAndMirrorsThatContainSeed"},
    {208, "MergeRigidGroups"},
    {208, "StaticAnalysis"},
    {208, "DynamicAnalysis"},
    {214, "MirrorFinding"},
    {214, "RebuildDynamicStructure"},
    {214, "GetRCData"},
    {214, "FindImpliedRigidObjectGroups"},
    {214, "FindMirrorSymmetries"},
    {214, "AddSymmetryPlanesToRigidGroups"},
    {-1, "PreConfigure"},
    {221, "ConstructReplacementLookup"},
    {221, "CreateConfigureManager"},
    {-1, "PostConfigure"},
    {224, "EvaluateIncompleteRPFs"},
    {224, "FindRecreateFeatureCycle"},
    {-1, "ModelDataCacheIdentifySlotdogs"},
    {-1, "ModelDataCacheIdentifyBlends"},
    {228, "IdentifyBlendsCachedData"},
    {228, "IdentifyBlendsNoCachedData"},
    {230, "CallIdentifyBlends"},
    {231, "IdentifyBlendsKYMCall"},
    {231, "AdditionalDependentBlends"},
    {231, "Wirebody"},
    {230, "CallIdentifyNotchBlends"},
    {235, "NotchIsInAChain"},
    {236, "InitialChecks"},
    {237, "CPFCheck"},
    {237, "OffsetCheck"},
    {236, "TorusOrCylinder"},
    {240, "FindValidUnders"},
    {241, "TangencyCheck"},
    {240, "SurfaceRangeCheck"},
    {236, "Sphere"},
    {236, "CompleteChain"},
    {245, "FindChain"},
    {246, "FindNotches"},
    {245, "EdgeSmoothnessCheck"},
    {235, "NotchIsSolitary"},
    {249, "FindingChecks"},
    {230, "IdentifyBlendsProcessResults"},
    {251, "BuildBlendUndersAndLabelNotches"},
    {252, "KYMLabelNotches"},
    {252, "KYMBuildBlendUnders"},
    {251, "SimpleChecks"},
    {251, "MutDepCheck"},
    {230, "IdentifyBlendsLabelledOnly"},
    {228, "FaceRadiusIsSmallerThanUnder"},
    {258, "RadiusChecks"},
    {258, "ChainChecks"},
    {228, "FaceIsMutuallyDependent"},
    {261, "UnderBlendChecks"},
    {-1, "ModelDataCacheIdentifyChamfers"},
    {263, "IdentifyChamfersCachedData"},
    {263, "IdentifyChamfersNoCachedData"},
    {265, "IdentifyChamfersKYMCall"},
    {265, "FindUnderSurfaceArea"},
    {-1, "ECBasedGeometricFind"},
    {268, "FindGeometricRelsFromEntity"},
    {268, "IgnoreSeed"},
    {268, "FilterSeed"},
    {268, "PreFilterSeed"},
    {272, "SplitSelectionIntoICGroups"},
    {268, "CompleteSeed"},
    {274, "DetermineFindRelationshipTypesFromSeed"},
    {274, "FindRelationshipsFromSeed"},
    {274, "ProcessFoundData"},
    {277, "Identical"},
    {277, "SameAxis"},
    {277, "SamePlane"},
    {277, "SameCentre"},
    {277, "SameShape"},
    {277, "SameDirection"},
    {277, "Perpendicular"},
    {277, "LiesOnPlane"},
    {277, "LiesOnAxis"},
    {277, "Coplaxis"},
    {277, "Symmetric"},
    {277, "LiesOnEdge"},
    {277, "LiesOnCurve"},
    {277, "Tangent"},
    {277, "TAE"},
    {277, "Offset"},
    {277, "SameProjection"},
    {274, "UpdateRedundantData"},
    {-1, "Interaction::MultibodyFeatureCleanup"},
    {268, "CollectFoundRelationships"},
    {268, "PreFilterCompleteSeed"},
    {-1, "FaceChange"},
    {299, "FaceClashCallback"},
    {299, "ReferenceCallbackSplit"},
    {299, "ReferenceCallbackMerge"},
    {299, "ReferenceCallbackDelete"},
    {299, "ReferenceCallbackCopy"},
    {299, "KYM_FACE_change"},
    {299, "KYM_FACE_cut"},
    {299, "KYM_BODY_paste"},
    {299, "ProcessReferenceAttributesForPaste"},
    {-1, "PostSolverOperation"},
    {309, "PrepareProfilesForUpdate"},
    {310, "WireBodyEdgeSplitToNewBodies"},
    {309, "RevertSweptProfiles"},
    {309, "TransformVirtualGeom"},
    {309, "GetTransforms"},
    {309, "ApplyBodyTransforms"},
    {309, "ApplyWirebodyEdgeTransforms"},
    {309, "ApplyZeroLengthEdgeChanges"},
    {309, "ApplyFaceTransforms"},
    {318, "DuplicateSweptConfigureConnections"},
    {318, "FaceChangerConstructor"},
    {318, "DetectHeadRef"},
    {318, "MergeEquivalentEntities"},
    {318, "FaceChangerSetup"},
    {318, "UpdateRigidKYMFeats"},
    {324, "SetupReintegrateOps"},
    {325, "Normal"},
    {326, "ToolBodyFindFeatures"},
    {326, "SetupPatchFacesForReintegration"},
    {325, "AlternateBody"},
    {329, "GetAlternateBodyCallback"},
    {324, "FaceChangeWithNoRPFRemoval"},
    {324, "ValidateModelAfterRemoveRigidFeatures"},
    {324, "FaceChangeWithRPFsRemoved"},
    {324, "ProcedureRemoveCallback"},
    {324, "ProcedureRecreateCallback"},
    {324, "FeatureRemakeCallback"},
    {324, "FormCutAndPasteLumps"},
    {309, "RegenerateSections"},
    {309, "RecreateFeatures"},
    {339, "CPFRecreateCallbacks"},
    {-1, "PostUpdateModelRepair"},
    {341, "ReplaceExtendedSurfaces"},
    {342, "SurfaceExtensionCallback"},
    {342, "FaceChangerConstructor"},
    {342, "FaceChangerSetup"},
    {342, "FaceChange"},
    {342, "FilterSurfaces"},
    {341, "CPFRemoveCallbacks"},
    {-1, "SmallChanges-RecordEntityData"},
    {-1, "IdentifyChamfers"},
    {350, "FaceIsChamfer"},
    {351, "RecogniseVertexChamferFace"},
    {352, "TwoUnderChamferFaceAnalysis"},
    {352, "SharedVertexChecking"},
    {354, "UnderToCommonVerticesMap"},
    {354, "SetIntersection"},
    {351, "TwoUnderChamferFaceAnalysis"},
    {351, "RetrieveCachedChamferData"},
    {-1, "ProcessChamferChainFromInitialSeed"},
    {359, "ChamfersAreCoincident"},
    {360, "UndersComparison"},
    {-1, "FindConflictingChainIndices"},
    {362, "MakeChamferUnderPairs"},
    {362, "MakeUnderChamferPairs"},
    {362, "AssembleChainConflictGroup"},
    {362, "SetsHaveCommonPairs"},
    {-1, "FindPreferredChains"},
    {-1, "FindGeometricCloneFeatures"},
    {368, "FindClones"},
    {369, "CreateSampleFeature"},
    {370, "InitProperties"},
    {370, "MakeFeatureGraph"},
    {370, "IdentifyRotationalSymmetry"},
    {369, "FindInEnvironment"},
    {374, "GetAllCandidates"},
    {374, "FilterCandidates"},
    {374, "TestCandidate"},
    {377, "FastMatch"},
    {377, "GenerateTransform"},
    {377, "ExactMatch"},
    {368, "PopulateAPIData"},
    {-1, "FindGeometricHoleFeatures"},
    {382, "FindHoles"},
    {383, "FindHolesOnBody"},
    {384, "BX_BODY_identify_details"},
    {384, "ProcessBXResults"},
    {383, "MakeUndersConsistent"},
    {382, "PopulateAPIData"},
    {-1, "KYMUtils-FindRPFSiblingFeatures*"},
    {-1, "ComputeChangeableEntities"},
    {390, "GatherAllReferenceableProfileEntities"},
    {390, "SolveSystem"},
    {390, "QuerySolverForChangeableEntities"},
};
constexpr int kStageCount = std::size(kStages);
// This catches a stage that was added to only one of the table and the enumeration. It can't see
// two stages that changed places, since only the number of entries is compared.
static_assert(kStageCount == static_cast<int>(InfoCollectorType::Count));

// For which calls a stage is shown: bits of InfocollectorMainFunctions, up to a stage.
constexpr struct {
  // The last stage of the range, itself included; the range begins just after the last of the
  // entry before. The entries must therefore stay in ascending order. Thus {205, 0x10B} after
  // {202, 0x109} holds for stages 203 to 205.
  int last;
  // One bit for each function that shows the range: 0x10B is 0x100 + 0x8 + 0x2 + 0x1, so it adds
  // 0x2 to the functions of 0x109.
  int functions;
} kShownFor[] = {{202, 0x109}, {205, 0x10B}, {227, 0x109}, {267, 0x18B}, {295, 0x189}, {296, 0x103}, {298, 0x189},
                 {349, 0x2},   {367, 0x4},   {381, 0x10},  {388, 0x40},  {389, 0x103}, {393, 0x100}};

// The first entry whose last stage is not below the given one decides. For stage 296 that is {296,
// 0x103}, while 297 falls to the next entry, {298, 0x189}. The entry found is read without a test
// for the end, so the last entry has to reach the last stage, which is 393 now; a stage added at
// the end needs that number raised too.
bool IsShown(int stage, InfocollectorMainFunctions function) {
  const auto* const range = std::ranges::find_if(kShownFor, [stage](const auto& each) { return stage <= each.last; });
  return (range->functions & static_cast<int>(function)) != 0;
}

// Both ends of a range belong to it, so {11, 11} is stage 11 alone. Stage 95 is listed while 96 is
// not: ComputeDerivedTimers copies the count of 96 to 95, and it is shown there.
bool ShowsCount(int stage) {
  constexpr std::pair<int, int> kCounted[] = {{11, 11},   {53, 57},   {85, 85},   {95, 95},   {179, 180},
                                              {192, 193}, {195, 200}, {202, 207}, {209, 212}, {216, 220},
                                              {227, 367}, {377, 377}, {379, 380}};
  return std::ranges::any_of(kCounted, [stage](const auto& r) { return stage >= r.first && stage <= r.second; });
}

// Goes up through the parents and puts their names in front: stage 2 has parent 1, which has
// parent 0, and gives "Configure::ConfigurePreVRM::FilterSelectedBoundaryBlends". WriteStages
// relies on the name of a part beginning with the whole name of the stage around it.
std::string FullName(int stage) {
  const auto& [parent, name] = kStages[stage];
  return parent == kTopLevel ? name : FullName(parent) + "::" + name;
}

std::vector<std::string> Components(const std::string& name) {
  std::vector<std::string> components;
  SplitString(name, "::", components, false);
  return components;
}

}  // namespace

// Returns whether there is a document, not whether this call made one. A kept document is handed
// on as it stands, so the interaction matters only to the call that builds it; one built with a
// null interaction stays without entity counts for as long as it is kept.
bool InfoCollector::GenerateQORDiagnosticsXML(Interaction* interaction) {
  // The timers are still changing, so nothing is built now; an earlier document stays available.
  if (isCollecting_) return diagnostics_ != nullptr;
  // callRefusal_ is the refusal that the kept document tells of. When the reason or the entities
  // differ from the present ones, the copy is renewed and the document dropped, so that the code
  // below builds it again.
  if (callRefusal_.reason != refusal_.reason || callRefusal_.entities != refusal_.entities) {
    callRefusal_ = refusal_;
    diagnostics_.reset();
  }
  // Either one is enough for a document: a call that was refused before any time was measured
  // still gets one, with the refusal but without stages.
  const bool isMeasured = totalTime_ > 0, isRefused = !callRefusal_.reason.empty();
  if (diagnostics_ || (!isMeasured && !isRefused)) return diagnostics_ != nullptr;
  diagnostics_ = std::make_unique<SnapshotXMLIO>("QORDiagnostics", false, false);
  SnapshotXMLIO& io = *diagnostics_;
  io.DoIO("function", functionName_.c_str());
  io.DoIO("totalTime", totalTime_);
  io.DoIO("buildType", GetBuildType());
  io.DoIO("dateTime", GetDateTimeString().c_str());
  // This has to come before WriteStages, which reads the timers that are set here.
  if (function_ == InfocollectorMainFunctions::Configure) ComputeDerivedTimers();
  // WriteStages divides by totalTime_, so it must not run when that is zero.
  if (isMeasured) WriteStages(io);
  if (isRefused) WriteRefusal(io);

  if (interaction) {
    Interaction::RefDefPairSet sets[3];
    // The order of the three sets has to match that of the names below, as the loop pairs them by
    // index.
    interaction->GetConfiguredEntities(sets[0], sets[1], sets[2]);
    io.BeginElement("ConfiguredEntCounts");
    const char* const names[] = {"numQOROnly", "numActive", "numInactive"};
    for (int i = 0; i < 3; ++i) {
      int count = static_cast<int>(sets[i].size());
      io.DoIO(names[i], count);
    }
    io.EndElement(true, false);
  }
  io.AddNewline();
  return true;
}

// An element is left open when a part of its stage follows, and closed at once otherwise. After
// such a leaf, the stages around it that don't also hold the next stage are closed as well. depth
// is the number of elements left open. It is back at 0 at the end, because the last stage has an
// empty next name and so shares no component with it.
void InfoCollector::WriteStages(SnapshotXMLIO& io) const {
  std::vector<int> shown;
  for (int stage = 0; stage < kStageCount; ++stage) {
    // The next stage has to be the next one shown, not the next in the table, or an element could
    // be left open for a part that is never written.
    if (IsShown(stage, function_)) shown.push_back(stage);
  }
  int depth = 0;
  for (std::size_t i = 0; i < shown.size(); ++i) {
    const int stage = shown[i];
    const std::string name = FullName(stage), next = i + 1 < shown.size() ? FullName(shown[i + 1]) : "";
    const std::vector<std::string> components = Components(name), nextComponents = Components(next);
    // Only the last component is written, since the nesting gives the rest. For stage 296 this is
    // "MultibodyFeatureCleanup", without what stands before its "::".
    std::string function = components.back();
    // ComputeDerivedTimers subtracts, so a time can come out negative; 0 is written then, and the
    // share becomes 0 too.
    double time = std::max(Timer(stage).seconds, 0.0);
    // It is called from within others, so that a share of it means nothing.
    double percentage = function == "KYMUtils-FindRPFSiblingFeatures*" ? -1 : time / totalTime_ * 100;
    io.BeginElement("APIDebugInfo");
    io.DoIO("function", function);
    io.DoIO("time", time);
    io.DoIO("percentage", percentage);
    int count = Timer(stage).count;
    if (ShowsCount(stage)) io.DoIO("count", count);

    // The test compares plain text, so a stage must not be followed by a sibling whose name merely
    // continues its own: "Find" and then "FindAll" would pass for a stage and its part. An empty
    // next name fails the test, as no full name is empty.
    if (next.starts_with(name)) {  // a part of it follows
      ++depth;
      continue;
    }
    io.EndElement();
    // Counts the leading components that both names share. From stage 22 to 23 the names have 6
    // and 4 components and agree in the first 3, down to ExpandRigid.
    const auto common = std::ranges::mismatch(components, nextComponents).in1 - components.begin();
    // The leaf itself is closed already, hence the 1 taken off: from stage 22 to 23, 6 - 3 - 1 = 2
    // more are closed, AddConnectedRelationDataCPF and ExpandRigidRelation. The test of depth is
    // needed where a name has components without an open element. Stage 296 has two components but
    // stands alone, and stages 203 to 205 can be shown without stage 0, which their names begin
    // with.
    for (auto ended = std::ssize(components) - common - 1; ended > 0 && depth > 0; --ended, --depth) {
      io.EndElement(true, false);
    }
  }
}

void InfoCollector::WriteRefusal(SnapshotXMLIO& io) const {
  std::string entities;
  // A space goes before each number but the first, so 12 and 7 give "12 7"; without entities the
  // text is empty.
  for (const int entity : callRefusal_.entities) entities += (entities.empty() ? "" : " ") + std::to_string(entity);
  io.BeginElement("Refusal");
  io.DoIO("by", callRefusal_.by.c_str());
  io.DoIO("reason", callRefusal_.reason.c_str());
  io.DoIO("entities", entities);
  io.EndElement();
}

void InfoCollector::GetQORDiagnosticsXML(std::string& text) const {
  // Cleared first, so that the caller gets an empty text and not its old one when there is no
  // document.
  text.clear();
  if (diagnostics_) diagnostics_->GetCurrentElementText(text);
}

void InfoCollector::ExportQORDiagnostics() {
  // The environment is asked first, so nothing is built unless the variable is exactly "1". Past
  // this line diagnostics_ is not null, because the other method returns true only when it holds a
  // document. During collecting that can be an earlier one, which is then saved.
  if (!StringsEqual(GetEnv("QOR_DIAGNOSTICS"), "1") || !GenerateQORDiagnosticsXML(nullptr)) return;
  // The name in the environment wins; without it the file has a fixed name and a relative path.
  const char* const file = GetEnv("QOR_DIAGNOSTICS_FILE");
  diagnostics_->SaveToFile(file ? file : "QOR_Diagnostics.xml", true);
}

}  // namespace VOVERAD019
