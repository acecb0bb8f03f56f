#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "common/TagSet.h"
#include "configure/BlendRadiusChangeRuleData.h"
#include "configure/SheetMetalRecords.h"
#include "geometry/Dir.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/QORPart.h"
#include "interaction/base/RefDefPairHash.h"
#include "interaction/base/SharedList.h"

namespace VOVERAD019 {

class BendConstruction;
class ChamferChainArray;
class CoincidentControlDataArray;
class ConfigureConnectionArray;
class ConfigureFoundData;
class ConfigureFoundDataArray;
class ConfigureRule;
class ConfigureRuleArray;
class CoordinateSystem;
class DrivenApart;
class EntitiesWithImpliedRadius;
class LaminarEdgeControlDataUnitArray;
class MirrorManager;
class Object;
class OffsetDataArray;
class OperationsManager;
class OrtholockFaceExcluder;
class Pattern;
class PlateConstruction;
class ReblendChainArray;
class Reference;
class ReferenceBase;
class Relation;
class Rule;
class Solver;
class ToldBevels;
class UpdateManager;
class VirtualVertex;
struct EntityIdentifyChamfersOptions;
enum class RedundantConditionType : int;

// One configure of one edit: which entities follow the staged operation, which stay, and which rules hold. The two
// algorithms derive from it. Solver and update manager know it while it lives, and others ask them for it.
//
// Lists and sets that are outputs are replaced, unless it is said that they are added to.
class ConfigureManagerBase {
 public:
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;
  using Pairs = std::vector<RefDefPair>;

  // Tells solver and update manager that it stays here until then, and ends the interaction's model data cache.
  virtual ~ConfigureManagerBase();
  ConfigureManagerBase(const ConfigureManagerBase&) = delete;
  ConfigureManagerBase& operator=(const ConfigureManagerBase&) = delete;

  // The work. False when the configure failed or was refused; the result says why. The light form finds nothing new.
  virtual bool Configure() = 0;
  virtual bool ConfigureFromExistingData() = 0;
  virtual bool LooksForIntent() const { return true; }  // false from existing data
  QOR::ResultType GetConfigureResult() const { return configureResult_; }
  void SetConfigureResult(QOR::ResultType result) { configureResult_ = result; }

  Interaction* GetInteraction() const { return interaction_; }
  Solver* GetSolver() const { return solver_; }  // null without an update manager
  void SolverDestroyed() { solver_ = nullptr; }
  QOR::Version GetVersion() const;
  QOR::GeometricFindAlgorithm GetGeometricFindAlgorithm() const;
  bool LooksForTangents() const;                     // between planes and cylinders
  bool IsAnyRelationOfType(QOR::RelationType type);  // in the whole interaction
  ConfigureFoundDataArray& GetFoundData() { return *foundData_; }
  int GetFoundDataCount() const;
  const std::vector<int>& GetRecreateFeatures() const { return recreateFeatures_; }
  bool AddAndGetBonds();                 // the solver takes up what it has been told
  void ReportConfigureResultsForTest();  // to a host that listens

  // What it has found: connections between faces, and rules.
  virtual LaminarEdgeControlDataUnitArray& GetLaminarEdgeControlData() = 0;
  virtual OffsetDataArray& GetOffsetDataArray() = 0;
  virtual CoincidentControlDataArray& GetCoincidentControlDataArray() = 0;
  virtual const ReblendChainArray& GetReblendChainData() = 0;
  virtual ChamferChainArray& GetChamferChainArray() = 0;
  virtual ConfigureRuleArray& GetRules() = 0;
  virtual void GetConfigureConnectionsArray(ConfigureConnectionArray& copy) = 0;
  virtual ConfigureConnectionArray* TestGetConfigureConnectionArray() const = 0;
  virtual void MergeDependentReblendChains() = 0;
  virtual MirrorManager* GetMirrorManager();

  // Which entities it reached. The lists are replaced.
  virtual void GetSeedData(Pairs& pairs);
  virtual void CollectConfiguredEntities(std::set<int>& entities) = 0;
  virtual void CollectUnfixedConfiguredRefDefPairs(PairSet& pairs) = 0;
  virtual void CollectUnfixedConfiguredEntityRefDefPairs(PairSet& pairs) = 0;  // those without an instance
  // True when every relation counts, false when only those in the set do.
  virtual bool CollectAddedRelationIds(std::set<int>& relations);

  // Purity: nothing but the change of its neighbours moves a pure entity.
  virtual bool IsReblendPure(int face, double* radius) = 0;
  virtual bool IsChamferPure(int face) = 0;
  virtual bool IsFirstEntityListOnlyPure(int plate, const std::vector<int>& first, const std::vector<int>& second) = 0;
  virtual bool AreAllEntitiesPure(const Pairs& pairs) = 0;

  // What holds an entity, and so makes it impure. What the find of this configure has made need not count.
  // [ConfigureManagerBasePurity.cpp]
  bool IsUnderOfHoldingFeature(int face);
  bool IsPlateConstructed(int plate);
  bool IsHeldByRelation(int entity, Reference& reference, Relation& relation, bool countFound, bool allowEndData);
  bool IsHeldByClass(Reference& reference, EquivalenceClass& members, bool countFound);
  int FindBevelOfMembers(const EquivalenceClass& members);  // a piece of it; 0 where they are not pieces of one

  // Relaxed: found, and let go for this edit. [ConfigureManagerBaseFoundData.cpp]
  bool IsRelationRelaxed(const Relation* relation) const;
  bool IsVirtualVertexRelaxed(const VirtualVertex* virtualVertex) const;
  bool IsEquivalenceClassRelaxed(const EquivalenceClass* equivalenceClass) const;
  bool HasUnrelaxedRelationOfType(int entity, QOR::RelationType type, const QOR::RelationSubtype* subtype = nullptr);
  virtual bool GetFoundDataSolverStatus(const ConfigureFoundData& data, bool* isInSolver, bool* isImpure) = 0;

  // Fixed and rigid.
  virtual bool IsRefDefPairFixed(const RefDefPair& pair);
  virtual bool IsRefDefPairAxisFixed(const RefDefPair& pair);
  virtual bool IsRefDefPairFixedForSubtype(const RefDefPair& pair, QOR::RelationSubtype subtype) = 0;
  virtual void GetFixedRefDefPairs(Pairs& pairs);
  virtual void GetFixedAxisRefDefPairs(Pairs& pairs);
  virtual bool CanDefineRPFUnderRigidityForFacePair(const std::pair<int, int>& faces);
  virtual bool RigidFeatureHasLayerFace(QOR::Version version, int face, int rigidFeature);
  virtual bool IsRigidFeaturePure(int feature) = 0;
  // Whether a rigid feature moves with the face that it stands on. [ConfigureManagerBaseFeatures.cpp]
  bool CanDefineRPFUnderRigidity(int under, int feature, bool checkPurity, bool checkCoordinateSystem);
  virtual bool ShouldAddProfileArcHeightConstruction(int entity);
  virtual bool GetEntityRecordFlag(int face, int* firstEdge, int* secondEdge, std::vector<int>* vertices);
  virtual void GetVirtualVerticesUsedForCylinderHeightLocking(std::vector<VirtualVertex*>& virtualVertices);
  virtual bool IsExcludedFromOrtholock(const RefDefPair& pair);
  OrtholockFaceExcluder& GetOrtholockFaceExcluder() { return *ortholockFaceExcluder_; }
  virtual bool IsBlendUnderConfigurationValid(int blend, const std::vector<std::vector<int>>* unders);
  virtual bool IsRedundantConditionTypeIgnored(RedundantConditionType type);

  // Rules, and the persistent ones that they stand for. [ConfigureManagerBaseRules.cpp]
  virtual void MapInteractionRules() = 0;
  virtual Rule* FindExistingRule(const ConfigureRule& rule) = 0;
  bool IsRuleAdded(const ConfigureRule& rule);
  ConfigureRule* GetAddedRule(const ConfigureRule& rule);
  // A rule that says the same of an entity which moves with the rule's.
  bool FindEquivalentConnectionRule(const ConfigureRule& rule, ConfigureRule& found);
  // Of the sizes that the host locks, those that nothing else decides.
  bool CanSizeBeLocked(const RefDefPair& pair);
  std::vector<ConfigureRule> MakeSizeRules(const RefDefPair& pair);
  std::vector<ConfigureRule> MakeCarriedSizeRules(const RefDefPair& pair);  // the others of what is carried
  // Whether a cone is a wall or joins two. When it slid along its axis, it would get another radius where it ends on
  // what lies across. A bevel or a countersink ends a wall that leans less, and goes along with a dragged top.
  bool IsDrafted(int face);
  bool GoesWithRim(int cone);  // that is edited
  EntityIdentifyChamfersOptions GetOptionsForChamfersOn(int under);
  virtual bool UpdatePersistentRules() = 0;
  virtual void CollectPatternRedundantData(const std::vector<Pattern*>& patterns) = 0;
  virtual std::vector<std::string> TestGetRuleTypeStatistics() = 0;
  int TestCountUserDefinedRules();
  int TestCountFoundRules();  // those that are not user-defined

  // Selection and seeds. [ConfigureManagerBaseSelection.cpp]
  // A part that is edited where an instance shows it is edited as such: this is who answers for the pair then.
  RefDefPair InPart(const RefDefPair& pair) const;
  Pairs GetShownFaces(const RefDefPair& pair) const;  // of which a section shows it
  const PairSet& GetSelection();                      // of all staged operations
  bool IsRefDefPairSelected(const RefDefPair& pair) { return GetSelection().contains(InPart(pair)); }
  std::set<int> GetSelectedEntityTags();
  bool IsCarried(const RefDefPair& pair);  // it lies about the axis of something that the edit moves, and goes with it
  bool MovesAxis() { return !GetMovedAxes().empty(); }
  void AddInitialSeedEntities(const Pairs& pairs);
  // Also a face of which a section shows an edge or a corner that is dragged.
  bool IsInitialSeedEntity(int entity) const { return initialSeedEntities_.contains(entity); }
  // Offsets can be those that the configure has found, and those of the model.
  bool IsInitialSeedOrOffsetOfSeed(int entity, bool useFoundOffsets, bool useModel);
  void SetEffectivelySelectedRefDefPairs(const Pairs& pairs) {
    effectivelySelected_.insert(pairs.begin(), pairs.end());
  }
  bool IsEffectivelySelected(const RefDefPair& pair) const { return effectivelySelected_.contains(pair); }
  bool IsEffectivelyScaled(const RefDefPair& pair) const { return effectivelyScaled_.contains(pair); }
  bool IsEffectivelySelectedOrScaled(const RefDefPair& pair) const {
    return IsEffectivelyScaled(pair) || IsEffectivelySelected(pair);
  }
  bool IsOperationSuppliedEntity(int entity) const { return reblendFaces_.contains(entity); }
  void ReadOperationBlendData();  // which faces are rolled anew, and which are no blends to this edit
  bool IsOperationNonBlendFace(int face) const { return nonReblendFaces_.contains(face); }
  int AddOperationEntitiesToSolver();  // those that the operations want fixed; answers how many

  // Vertices of wires that the change takes apart, with the edges that leave there.
  const auto& GetSplittingVertexToAssociatedEdgesMap() const { return splittingVertexEdges_; }
  void AddSplittingVertexEdge(int vertex, int edge) { splittingVertexEdges_[vertex].insert(edge); }

  // Rigid with one another, or with what is selected. [ConfigureManagerBaseRigidity.cpp]
  void TestSetEntitiesAsRigidlySelected(const Pairs& pairs);  // adds them
  bool IsEntityRigidlySelected(const RefDefPair& pair) const { return rigidlySelected_.contains(InPart(pair)); }
  const PairSet& GetRigidlySelected() const { return rigidlySelected_; }
  void AddMadeRigidEntity(const RefDefPair& pair) { madeRigid_.insert(pair); }
  bool IsMadeRigid(const RefDefPair& pair) const { return madeRigid_.contains(pair); }
  bool IsRigidlySelectedOrMadeRigid(const RefDefPair& pair) const {
    return IsEntityRigidlySelected(pair) || IsMadeRigid(pair);
  }
  // Two faces can also be held together by a feature between them.
  bool AreReferencesRigid(const Pairs& pairs, bool allowFacePair);
  bool AreReferencesRigidByRelation(const Pairs& pairs);
  bool AreReferencesInSelectionRigidGroup(const Pairs& pairs);

  // The pairs under which an entity, and whatever positions it, can be seen. [ConfigureManagerBasePairs.cpp]
  void AddEntityRefDefPairs(const RefDefPair& pair, Pairs& pairs, bool followSections);  // adds
  // The same with the first pair of each entity. Thousands of places lead to the same ones: another one comes with the
  // part alone.
  void AddEntityRefDefPairsOnce(const RefDefPair& pair, Pairs& pairs, bool followSections, TagSet& listed);
  void AddRefDefPairsOfPart(const QORPart& part, int except, Pairs& pairs);  // adds all that references name
  Pairs GetOtherInstanceRefDefPairs(const RefDefPair& pair);                 // itself first
  Pairs CompleteForInstances(
      const Pairs& pairs) const;  // each once; those of the part also as each instance shows them
  Pairs IdentifyEntitiesNotOnBoundary(const Pairs& pairs);  // the faces that are amid others of them
  void PrePopulateModelDataCache(const Pairs& pairs);       // those are no blends and no chamfers

  // Parts and coordinate systems, as the configure has cached them. [ConfigureManagerBaseCache.cpp]
  struct PartInstances {
    bool isModelling = true;  // the part is edited, not only placed
    std::vector<Instance*> instances;
  };
  const auto& GetQORPartInstancesMap() const { return partInstances_; }
  std::vector<Instance*> GetInstancesOfPart(const QORPart& part) const;
  bool IsModellingQORPart(const QORPart& part) const;
  bool IsEntityInModellingPart(int entity) const;
  // Of one part that the edit shapes: they change alike where they stand. What ties them there says nothing of the
  // part.
  bool AreImages(const Instance* a, const Instance* b) const;
  std::vector<CoordinateSystem*> GetCoordinateSystemsOnAuxiliaryBodyOfEntity(int entity) const;
  bool IsEntityOnBodyWithCoordinateSystem(int entity, CoordinateSystem** found = nullptr) const;
  bool IsEntityOnAuxiliaryBodyWithCoordinateSystem(int entity, CoordinateSystem** found = nullptr) const;
  // Of the one reference that the pair has; none when there are more.
  std::vector<BendConstruction*> GetBendConstructionsOfRefDefPair(const RefDefPair& pair) const;
  std::vector<CoordinateSystem*> GetCoordinateSystemsOfRefDefPair(const RefDefPair& pair) const;
  std::vector<PlateConstruction*> GetPlateConstructionsOfRefDefPair(const RefDefPair& pair) const;

  // Flanges and corners. Those that look up one entity answer null for none. [ConfigureManagerBaseFlanges.cpp,
  // ConfigureManagerBase.cpp]
  const SheetMetalRecords& GetSheetMetalRecords() const { return sheetMetal_; }
  const std::vector<FlangePosition>* GetContourFlangeStructure(int thicknessFace) const;
  const std::vector<FlangePosition>* GetContourFlangePlatePositionsOfPlate(int plate) const;
  const std::vector<FlangePosition>* GetContourFlangeBendPositions(int bend) const;
  const auto& GetContourFlangePlatePositions() const { return sheetMetal_.flangePlatePositions; }
  const auto& GetAllContourFlangeBendPositions() const { return sheetMetal_.flangeBendPositions; }
  const auto& GetContourFlangeRowBends() const { return sheetMetal_.flangeRowBends; }
  const auto& GetBasePlateForColumnsMap() const { return sheetMetal_.flangeBaseColumns; }
  const auto& GetFaceCornerLabels() const { return sheetMetal_.faceCornerLabels; }
  const auto& GetCornerLabelFaces() const { return sheetMetal_.cornerLabelFaces; }
  const auto& GetGeneralCornerRowPlates() const { return sheetMetal_.generalCornerRowPlates; }
  const auto& GetGeneralCornerRowRepresentatives() const { return sheetMetal_.generalCornerRowRepresentatives; }
  virtual const std::map<int, std::vector<int>>& GetWrapCutBendPartnerData();
  void AddWrapCutBendPartners(const std::map<int, std::vector<int>>& partners);
  auto& GetContourFlangeEditTypes() { return sheetMetal_.flangeEditTypes; }  // set before the configure
  QOR::ContourFlangeEditType GetContourFlangeEditType(ContourFlange* flange) const;
  bool IsContourFlangeFaceUndergoingEditOfType(int face, QOR::ContourFlangeEditType type) const;
  // The flanges with which it shares its first and its last plate, and that plate's column there.
  using FlangeColumn = std::pair<ContourFlange*, int>;
  std::pair<FlangeColumn, FlangeColumn> GetIntersectingContourFlanges(const ContourFlange& flange) const;
  bool DoesContourFlangeRowBendHaveExceptionalUnder(int feature) const;
  bool DoesCPFConnectorHaveWrapCut(int feature) const;

  // Complex features that the host constructs. It calls back meanwhile. [ConfigureManagerBaseCallback.cpp]
  bool IsCPFConstructionCallbackAllowed(int feature) const;
  QOR::ResultType CPFConstructionCallback(int feature, QOR::Array<int>& objects,
                                          QOR::Array<QOR::Array<QOR::IntegerDoublePair>>& equations);
  bool IsCPFConstructionCallbackInProgress() const { return isCPFConstructionCallbackInProgress_; }
  // What the host makes for its feature ends with the edit. What it had before stays its own, though it lists it.
  void AddConstructionObject(int feature, Object& object);
  void AddConstruction(int feature, BendConstruction& bend) { cpfBendConstructions_[feature] = &bend; }
  void AddConstruction(int feature, PlateConstruction& plate) { cpfPlateConstructions_[feature].push_back(&plate); }
  void NotifyCallbackBendConstructionEntityCreated(int entity, const BendConstruction& bend);
  void NotifyReferenceEntitySwapped(int oldEntity, const Reference& reference);  // it names another one now

  // Relations, and what the find of this configure has made of them. [ConfigureManagerBaseRelations.cpp,
  // ConfigureManagerBaseCache.cpp]
  bool IsRelationCreated(const Relation* relation) const;
  bool IsRelationFound(const Relation* relation) const;  // again
  bool IsVirtualVertexCreated(const VirtualVertex* virtualVertex) const;
  bool IsEquivalenceClassCreated(const EquivalenceClass* equivalenceClass) const;
  bool IsEquivalenceClassFound(const EquivalenceClass* equivalenceClass) const;
  // A class is seen to when it is met first, and for its head when it has got one since. It may have no record of its
  // own and come to the solver with that of a class above it.
  enum class ClassVisit { First, ForHead, Done, NotInSolver };
  ClassVisit VisitEquivalenceClass(EquivalenceClass* equivalenceClass, const EquivalenceClass* recordedWith = nullptr);
  bool HasRelationOfTypeToDrag(int entity, QOR::RelationType type) const;
  const DrivenApart& GetDrivenApart() const;
  bool IsTooMuchTold() const;                     // of distances that the edit changes [relations/DrivenApart.h]
  bool IsBevelTold(int face) const;               // [the same]
  const std::set<int>& GetResizedBlends() const;  // [relations/ResizedBlends.h]
  // How an end moves that rests on plates which other relations hold. The flag tells that one of its own counts.
  QOR::RelationEndBehaviourType DetermineSupportingReferenceBehaviour(ReferenceBase* reference,
                                                                      bool* hasOwnRelation = nullptr);
  bool BehaviourGroupSharesAxisWithOutside(const std::set<int>& faces);
  void FindSymmetricLayerFacesOfPlate(int plate, std::map<int, std::vector<int>>& facesByPlate);  // adds
  bool IsSectionSourceOfCoincidentCircles(int entity) const;

  // Ortho-locking: faces that stay square to chosen directions. [ConfigureManagerBaseOrthoLocking.cpp]
  void CalculateOrthoLockingDirections();
  std::vector<Dir> CollectOrthoLockingDirections(QOR::OrthoLockingMode mode, const RefDefPair& pair) const;
  // What keeps an entity square: all of its direction, or the angle to the one that it is square to.
  struct OrthoLock {
    QOR::RuleType type{};
    Vec direction;
    Dir own;  // of the entity
  };
  std::optional<OrthoLock> FindOrthoLock(const RefDefPair& pair) const;
  bool CanDirectionBeLocked(const RefDefPair& pair, bool alsoEllipses);  // closed ones, that is
  void CollectOrthoLockedEntities(const RefDefPair& pair);  // it has been seen to, a layer face with its plate
  void InitialiseOrtholockExcluderSeeds(const Pairs& seeds);

  // Features, blends and replaced faces. [ConfigureManagerBaseFeatures.cpp]
  // Takes the face, and those of its rigid feature, out of the faces. The outputs get the feature, and with it those of
  // the faces that only depend on it.
  void RemoveRPFFaces(int face, std::vector<int>& faces, std::vector<std::pair<int, int>>& dependentFaces,
                      std::vector<int>& features);
  // Faces on one surface that features rest on together; empty when the entity has none, or they are known. What is
  // blended onto them is one after the configure.
  std::vector<int> TakeCoincidentUnders(int entity);
  const std::vector<std::vector<int>>& GetCoincidentUnders() const { return coincidentUnders_; }  // all that were taken
  void MarkOffsetAndCoincidentFacesImpure(const std::vector<int>& faces);
  // By which a rigid feature keeps to the frame that it has on its under.
  std::vector<ConfigureRule> MakeRigidFeatureFrameRules(int feature, int under, int level);
  bool IsBeingReplaced(int entity) const;
  bool IsDependentOffsetOfEntityBeingReplaced(int entity) const;
  int GetEntityBeingReplacedOfDependentOffset(int entity) const;  // 0 for none
  bool IsAbleToChangeRadius(int entity);
  bool IsSizeLeftToAlike(int entity);  // to others that are to be as round, and nobody tells how round they are
  // Of its shape or symmetric to it, by the model alone and wherever its part is placed. None when the host stops it.
  std::optional<std::vector<int>> FindAlikeEntities(int entity);
  // Those that relations and classes of the host tie to it. Each class is followed once.
  // [ConfigureManagerBaseAlike.cpp]
  std::vector<int> GetEntitiesTiedAsAlike(int entity, TagSet& visited) const;
  bool IsChamfer(int entity, std::vector<int>* unders = nullptr) const;
  bool IsRechamfer(int entity, std::vector<int>* unders = nullptr) const;  // whatever the host has said of it
  bool IsEditedAsChamfer(int entity) const;
  bool IsInOffsetRelationWithChamfer(int face);
  bool EntityIsRibbonBlend(int entity) const;
  bool IsReblend(int entity, double* radius = nullptr, std::vector<int>* unders = nullptr,
                 bool* isSharp = nullptr) const;
  bool IsRoundCornerHeld(int entity) const;  // a drawn arc by where it ends, or a line beside one
  // The length of a straight edge of a body holds its corners as their distance does.
  bool IsCornerHeldByLength(int entity);
  bool IsBlendHeldWhereItBegins(int face) const;  // by what the host says of edges or corners there
  bool FaceIsLabelledBlend(int face);
  // Blends whose radius the edit changes. False when the host stops it.
  bool BuildBlendRadiusChangeData();
  bool IsPartOfBlendRadiusChangeControl(int face, QOR::BlendRadiusChangeBehaviourType* type = nullptr,
                                        bool* isChained = nullptr) const;
  bool IsImpureDueToBlendRadiusChangeControl(int face) const;

  // Rigid features of patterns that move by themselves, each with its occurrence.
  const auto& GetPatternRedundantPositions() const { return redundantPositions_; }

  // Test hooks.
  const auto& TestGetProcessedObjects() const { return processedObjects_; }
  const auto& TestGetRedundantRuleFaces() const { return redundantRuleFaces_; }
  const auto& TestGetImpliedNCSRPFs() const { return impliedNCSRPFs_; }
  const auto& TestGetFixedEquivalenceClasses() const { return fixedEquivalenceClasses_; }
  const auto& TestGetFixedAxisEquivalenceClasses() const { return fixedAxisEquivalenceClasses_; }
  EntitiesWithImpliedRadius& TestGetEntitiesWithImpliedRadiusCache() { return *entitiesWithImpliedRadius_; }
  const auto& TestGetBlendRadiusChangeRuleData() const { return blendRadiusChangeRuleData_; }
  const auto& TestGetBodyToBodyCoordinateSystem() const { return bodyCoordinateSystems_; }
  const auto& TestGetCPFToBendConstructionMap() const { return cpfBendConstructions_; }
  const auto& TestGetCPFToPlateConstructionsMap() const { return cpfPlateConstructions_; }

 protected:
  template <class Kind>
  using ObjectSet = std::set<Kind*, TaggedEntityPtrLessThan>;
  template <class Kind, class Value>
  using ByObject = std::map<Kind*, Value, TaggedEntityPtrLessThan>;

  // Takes the solver from the update manager, which may be missing, and tells both of itself.
  ConfigureManagerBase(Interaction* interaction, UpdateManager* updateManager, OperationsManager* operationsManager);
  void InitialiseCachedData();  // of the model; algorithms call it once they are made

  // For the host's test harness: what it reads of the last configure, and how many there were.
  void ClearRecordsOfLastConfigure();
  static void CountInTest(bool isConfigured, double seconds);

  // What the host sees between configures, and may relax. False when it cannot be told what is in the solver.
  // [ConfigureManagerBaseFoundData.cpp]
  bool CreateOrUpdateFoundDataAndRules();
  virtual bool WasValueApplied(const ConfigureFoundData&) { return true; }  // and not only the geometry

  Interaction* interaction_;
  Solver* solver_ = nullptr;
  UpdateManager* updateManager_;
  OperationsManager* operationsManager_;  // may be null: nothing is selected then
  QOR::ResultType configureResult_{};

  // What was found, and what of it must get persistent found data.
  std::unique_ptr<ConfigureFoundDataArray> foundData_;
  ObjectSet<Object> processedObjects_;  // have found data already
  std::vector<EquivalenceClass*> foundClassesToRecord_;
  std::vector<Relation*> foundRelationsToRecord_;
  std::map<int, std::map<QOR::RuleType, ConfigureRule>> rulesByEquivalenceClass_;  // the first of each type
  std::vector<int> recreateFeatures_;  // those whose construction callback ran, in order
  std::vector<std::vector<int>> coincidentUnders_;

  mutable std::unique_ptr<const DrivenApart> drivenApart_;  // made when a find first asks
  mutable std::optional<std::set<int>> resizedBlends_;      // made when first asked for
  mutable std::optional<bool> isTooMuchTold_;               // the same
  mutable std::unique_ptr<const ToldBevels> toldBevels_;    // the same
  std::map<std::pair<int, int>, int> bevelsOfClasses_;      // by tag and number of members

  // Selection.
  std::set<int> initialSeedEntities_;
  std::set<int> selectedEntities_;
  PairSet effectivelySelected_;
  PairSet effectivelyScaled_;
  struct AnyRelation {
    SharedList<Relation*> among;
    bool isThere = false;
  };
  std::map<QOR::RelationType, AnyRelation> anyRelations_;  // as long as the interaction has the same relations
  PairSet rigidlySelected_;
  PairSet madeRigid_;
  std::unique_ptr<PairSet> selection_;  // of the operations' seeds, made when first asked for
  struct MovedAxis {
    RefDefPair pair;
    Vec position;
    Dir direction;
  };
  std::optional<std::vector<MovedAxis>> movedAxes_;  // made when first asked for

  // Parts and coordinate systems.
  std::map<QORPart, PartInstances, QORPartLessThan> partInstances_;
  std::map<QORBody, std::vector<CoordinateSystem*>> auxiliaryBodyCoordinateSystemLists_;
  std::map<QORBody, CoordinateSystem*> auxiliaryBodyCoordinateSystems_;
  std::map<QORBody, CoordinateSystem*> bodyCoordinateSystems_;

  // Fixed and rigid.
  struct MetClass {
    bool hadHead;
    int recordedAs;  // the tag that its record, or that of the class above, stands under
  };
  std::unordered_map<const EquivalenceClass*, MetClass> metClasses_;  // only looked up
  ObjectSet<EquivalenceClass> fixedEquivalenceClasses_;
  ObjectSet<EquivalenceClass> fixedAxisEquivalenceClasses_;
  using RPFUnderQuestion = std::tuple<int, int, bool, bool>;  // rigid feature and under, with what is checked
  std::map<RPFUnderQuestion, bool> rpfUnderRigidity_;
  std::set<int> processedRigidFeatures_;
  struct SupportingBehaviour {
    QOR::RelationEndBehaviourType behaviour{};
    bool hasOwnRelation = false;
  };
  ByObject<ReferenceBase, SupportingBehaviour> supportingBehaviours_;

  // Blends and radii.
  std::set<int> reblendFaces_;     // as the operations say
  std::set<int> nonReblendFaces_;  // as the operations say
  std::map<int, bool> labelledBlends_;
  struct BlendRadiusBehaviour {
    QOR::BlendRadiusChangeBehaviourType type{};
    bool isChained = false;
  };
  std::map<int, BlendRadiusBehaviour> blendRadiusChangeBehaviours_;
  std::map<int, BlendRadiusChangeRuleData> blendRadiusChangeRuleData_;
  std::unique_ptr<EntitiesWithImpliedRadius> entitiesWithImpliedRadius_;

  // Patterns.
  std::map<int, Pattern*> impliedNCSRPFs_;
  ByObject<Pattern, std::set<std::pair<int, int>>> redundantPositions_;  // rigid feature and occurrence
  std::set<int> redundantRuleFaces_;
  ByObject<Pattern, std::set<int>> processedPatternMembers_;

  // Ortho-locking.
  std::unique_ptr<OrtholockFaceExcluder> ortholockFaceExcluder_;
  PairLookUp orthoLockedPairs_;
  std::vector<Dir> localXYZDirections_;
  std::map<QORBody, std::vector<Dir>> principlePlaneDirections_;

  // Sheet metal and features with constructions of the host.
  SheetMetalRecords sheetMetal_;
  std::set<std::pair<int, int>> processedPlatePairs_;
  std::map<int, BendConstruction*> cpfBendConstructions_;
  std::map<int, std::vector<PlateConstruction*>> cpfPlateConstructions_;
  bool isCPFConstructionCallbackInProgress_ = false;
  std::optional<std::vector<int>> tagsBeforeConstruction_;  // in order; none before the first callback

  // Steps of the propagation that are done.
  std::set<int> processedCoincidentControlFaces_;
  TagSet visitedCoincidentUnders_;
  ObjectSet<Relation> processedTangentRelations_;
  std::map<int, std::set<int>> splittingVertexEdges_;

  // For the host's test channel.
  bool tangentPropagations_[3] = {};
  bool areEndDataRelationsSeen_ = false;

 private:
  const std::vector<MovedAxis>& GetMovedAxes();
  std::vector<int> FindCarriedEyes();  // of cranks of which a bore moves, with their other eyes

  friend class ConfigureManagerBaseTester;

  void CacheParts();
  void CacheCoordinateSystems();
  void CacheFlangesAndCorners();
  bool AreRigidByModel(const Pairs& pairs, bool allowFacePair);
  bool AreRigidInAnotherInstance(Pairs pairs, const Instance* instance);
  void AddSectionPlaneRefDefPairs(const Reference& reference, Pairs& pairs);
  SupportingBehaviour ComputeSupportingBehaviour(int entity);
  std::vector<ConfigureRule> CollectSizeRules(const RefDefPair& pair, bool areLocked);
  bool WasFoundByFind(const Object& relation) const;
  using Supports = std::vector<std::pair<ReferenceBase*, QOR::RelationEndBehaviourType>>;
  bool AreSupportsAllFaces(int entity, const Supports& supports);
  std::set<int> GetBlendsOver(const std::vector<int>& unders);  // in the chains of this configure
  std::vector<Dir> GetLockDirections(const RefDefPair& pair) const;
  bool IsFreeOfContourFlanges(int face);
  bool FindRuleOfEquivalenceClass(const ConfigureRule& rule, ConfigureRule& found);
  bool AreRulesEquivalent(const ConfigureRule& a, const ConfigureRule& b);
  void ReportWhatIsThere();
  void FindCoincidentUnderChain(int entity, std::set<int>& chain);  // adds; each entity is followed once
  bool BuildBlendRadiusGroups(const std::vector<int>& blends);      // false when the host stops it
};

}  // namespace VOVERAD019
