#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "common/TagSet.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureRuleArray.h"
#include "configure/FixedReferenceCache.h"
#include "configure/NonRigidThicknessFaceRecord.h"
#include "configure/ProcessedPlateData.h"
#include "features/LaminarEdgeControlDataUnit.h"
#include "interaction/base/RefDefPairHash.h"
#include "relations/records/TippingData.h"
#include "sheetmetal/PotentialFixedPlateList.h"
#include "sheetmetal/SectionClusterData.h"

namespace VOVERAD019 {

class ChamferDataUnit;
class Reference;
class RelationFinderInfo;
class Section;
class TaggedEntity;
struct PivotVertexData;

// The first configure algorithm: it walks outwards from the seeds, level by level, through all that ties one entity to
// another, and hands what it finds to the solver.
class ConfigureManager : public ConfigureManagerBase {
 public:
  // The connections are kept by the caller. Without them it has its own.
  ConfigureManager(Interaction* interaction, UpdateManager* updateManager, OperationsManager* operationsManager,
                   ConfigureConnectionArray* connections);
  ~ConfigureManager() override;

  bool Configure() override;
  bool ConfigureFromExistingData() override;
  bool LooksForIntent() const override { return isPropagating_; }

  // What it has found.
  LaminarEdgeControlDataUnitArray& GetLaminarEdgeControlData() override { return laminarEdgeControls_; }
  OffsetDataArray& GetOffsetDataArray() override;
  CoincidentControlDataArray& GetCoincidentControlDataArray() override;
  const ReblendChainArray& GetReblendChainData() override;
  ChamferChainArray& GetChamferChainArray() override;
  ConfigureRuleArray& GetRules() override { return rules_; }
  void GetConfigureConnectionsArray(ConfigureConnectionArray& copy) override;
  ConfigureConnectionArray* TestGetConfigureConnectionArray() const override { return connections_; }
  void MergeDependentReblendChains() override;

  // Which entities it reached.
  void CollectConfiguredEntities(std::set<int>& entities) override;
  void CollectUnfixedConfiguredRefDefPairs(PairSet& pairs) override;
  void CollectUnfixedConfiguredEntityRefDefPairs(PairSet& pairs) override;
  int GetProcessedReferenceCount() const { return static_cast<int>(processedPairs_.size()); }
  const std::set<int>& GetPotentialFixedEntities() const { return potentialFixedEntities_; }
  const PotentialFixedPlateList& GetPotentialFixedPlateList() const { return potentialFixedPlates_; }

  // Purity, from what holds an entity.
  bool IsReblendPure(int face, double* radius) override;
  bool IsChamferPure(int face) override;
  bool IsFirstEntityListOnlyPure(int plate, const std::vector<int>& first, const std::vector<int>& second) override;
  bool AreAllEntitiesPure(const Pairs& pairs) override;
  virtual bool IsVirtualVertexPure(VirtualVertex* virtualVertex, bool countFound);
  virtual bool IsEntityForcedImpure(int entity);
  virtual bool IsReblendFacePure(int face, double* radius, bool countFound);
  virtual bool AreEntitiesAndBoundariesPure(int plate, const std::vector<int>& entities);

  bool IsFoundDataRelaxed(const ConfigureFoundData& data) const;
  bool GetFoundDataSolverStatus(const ConfigureFoundData& data, bool* isInSolver, bool* isImpure) override;

  // Fixed and rigid.
  bool IsRefDefPairFixed(const RefDefPair& pair) override;
  bool IsRefDefPairAxisFixed(const RefDefPair& pair) override;
  bool IsRefDefPairFixedForSubtype(const RefDefPair& pair, QOR::RelationSubtype subtype) override;
  void GetFixedRefDefPairs(Pairs& pairs) override;
  void GetFixedAxisRefDefPairs(Pairs& pairs) override;
  bool CanDefineRPFUnderRigidityForFacePair(const std::pair<int, int>& faces) override;
  bool IsRigidFeaturePure(int feature) override;
  virtual bool IsFixedOrFreeOfDoNotMoveRules(int entity);
  void AddFixedReference(const RefDefPair& pair);

  // All that cannot move without the pair, itself included; and the references of classes that only share a part of
  // their geometry, and of the heads of the classes above.
  struct FixedGroup {
    Pairs pairs;
    Pairs classReferences;
    Pairs ancestorHeads;
  };
  FixedGroup GetRefDefPairsFixedWith(const RefDefPair& start, QOR::RelationSubtype subtype, bool followClasses);

  // Takes out the faces that a rigid feature ties to the face, and the face itself.
  void RemoveRPFDependenciesToFace(int face, std::vector<int>& faces);

  // Rules, and the persistent ones that they stand for.
  void MapInteractionRules() override;
  Rule* FindExistingRule(const ConfigureRule& rule) override;
  bool UpdatePersistentRules() override;
  void CollectPatternRedundantData(const std::vector<Pattern*>& patterns) override;
  virtual void AddBlendBehaviourRules(int blend);
  virtual void AddRPFCsysRules(int rigidFeature, std::vector<ConfigureRule> rules);

  // Test hooks.
  std::vector<std::string> TestGetRuleTypeStatistics() override;
  virtual ConfigureRuleArray& TestGetRules() { return rules_; }
  FixedReferenceCache& TestGetFixedReferenceCache() { return fixedReferences_; }
  FixedReferenceCache& TestGetFixedAxisReferenceCache() { return fixedAxisReferences_; }
  int TestGetPropLevel() const { return propagationLevel_; }
  void TestResetPurityCache() { purity_.clear(); }
  bool TestCreatedTaggedEntityDuringPropagation(const TaggedEntity& entity) const;
  bool TestBuildFoundDataFromOperation() { return BuildFoundDataFromOperation(); }
  void TestMapExistingFoundDataAndRules() { MapExistingFoundDataAndRules(); }
  bool TestCanDefineRPFUnderRigidity(int under, int feature) {
    return CanDefineRPFUnderRigidity(under, feature, true, false);
  }
  bool TestIsRequiredInSolver(int face, std::set<int>& impure, bool countFound, int plate) {
    return IsRequiredInSolver(face, impure, countFound, plate);
  }
  QOR::ResultType TestAddProceduralFeatureData(int level, const RefDefPair& pair, Pairs& next, Pairs& reached,
                                               bool countFound, std::vector<int>* features) {
    return AddProceduralFeatureData({level, next, reached, countFound, features}, pair);
  }
  void TestDoTangentFromTangentPropagation(int level, EquivalenceClass* seedClass, Relation* tangent,
                                           std::vector<int>& tangentEntities, std::vector<Relation*>& relations,
                                           QOR::ResultType& result) {
    DoTangentFromTangentPropagation(level, seedClass, tangent, tangentEntities, relations, result);
  }
  bool TestShouldGenerateCantedRule(const RefDefPair& pair) { return ShouldGenerateCantedRule(pair); }
  bool TestShouldGenerateInternalFreedomRule(const RefDefPair& pair) { return ShouldGenerateInternalFreedomRule(pair); }

 private:
  // One stretch of the walk: the level that its finds get, and where the pairs go that it reaches.
  struct Walk {
    int level;
    Pairs& next;                           // what the following wave looks at
    Pairs& reached;                        // where the next level begins
    bool countFound = true;                // an entity is also held by what the find has made and found again
    std::vector<int>* features = nullptr;  // complex ones that it meets; null when nobody wants them
  };

  // What a level has reached, for the next one.
  struct Frontier {
    Pairs related;  // through relations
    Pairs walked;   // by the walk from there
    std::vector<int> features;

    bool IsEmpty() const { return related.empty() && walked.empty() && features.empty(); }
  };

  // What a configure does around the building. [ConfigureManager.cpp]
  bool HasOperationsToConfigure();  // the result says why not, here and below
  bool ConfigureOperations();
  bool IsSupported();
  bool FollowOperations();
  void DestroyUnusedReferences();
  bool IsCompatibleWithSecondAlgorithm();

  // Building the found data. [ConfigureManagerLevels.cpp]
  bool BuildFoundDataFromOperation();
  bool BuildFirstLevel(Pairs& seeds, RelationFinderInfo& info, Frontier& reached);
  bool BuildFurtherLevels(Frontier frontier, RelationFinderInfo& info, const Pairs& operationPairs);
  bool FollowFrontier(const Frontier& frontier, RelationFinderInfo& info, const Pairs& operationPairs, Frontier& next,
                      std::vector<TippingData>& tipping);
  bool FindRelationships(Pairs pairs, RelationFinderInfo& info, Frontier& next, std::vector<TippingData>& tipping);
  bool ExpandFeatures(const std::vector<int>& features, Frontier& next, std::vector<TippingData>& tipping);
  bool PropagateRelationBasedLevel(int level, Pairs seeds, RelationFinderInfo& info, Frontier& next,
                                   std::vector<TippingData>& tipping);
  bool IsTied(const RefDefPair& pair) const;
  Pairs TakeTied(Pairs& pairs);
  bool PropagateEquivalentRelations(int level, const Pairs& pairs, RelationFinderInfo& info, Frontier& next);
  bool FollowFoundRelations(int level, const Pairs& pairs, const std::vector<Relation*>& relations, Frontier& next,
                            std::vector<TippingData>* tipping);
  bool IsComplexFeatureSettled(int feature);  // all that was reached of it is fixed
  std::vector<int> SelectCPFsToExpand(const std::vector<int>& candidates);
  void FixEarlierPotentialFixedPlates(int level);
  bool AddTippingRules(std::vector<TippingData>& tipping);
  bool RemoveFailedTippingPoints(std::vector<TippingData>& tipping);

  // The walk. False when a step failed or the host stops it. [ConfigureManagerWalk.cpp]
  bool BuildFoundDataFromRefDefPairs(int level, const Pairs& seeds, Pairs& reached, bool countFound,
                                     std::vector<int>* features);
  bool FollowRefDefPairOnce(const Walk& walk, const RefDefPair& pair);
  QOR::ResultType FollowRefDefPair(const Walk& walk, const RefDefPair& pair);
  void FixPotentialFixedEntities(int level);
  void FixPotentialFixedPlate(int plate, int level);
  void FixPlateLayerFaces(int plate);

  // Steps of the walk, each from one pair.
  void AddRelationData(const Walk& walk, const RefDefPair& pair);
  void AddRuleData(const Walk& walk, const RefDefPair& pair);
  void AddEquivalenceClassData(const Walk& walk, const RefDefPair& pair);
  void AddVirtualVertexData(const Walk& walk, const RefDefPair& pair);
  void AddOwnedPointData(const Walk& walk, const RefDefPair& pair);
  void AddTopologyData(const Walk& walk, const RefDefPair& pair);
  void AddTippingDataFromFixedVertices(int level, const RefDefPair& pair);
  void AddSectionData(const Walk& walk, const RefDefPair& pair);
  void AddPatternData(const Walk& walk, const RefDefPair& pair);
  void AddVertexPatternData(const Walk& walk, int vertex);
  QOR::ResultType AddProceduralFeatureData(const Walk& walk, const RefDefPair& pair);
  void AddCoordinateSystemData(const Walk& walk, const RefDefPair& pair);
  void AddOffsetData(const Walk& walk, const RefDefPair& pair);
  QOR::ResultType AddCoincidentControlData(const Walk& walk, const RefDefPair& pair);
  void AddBlendChainData(const Walk& walk, const RefDefPair& pair, bool repeat);
  QOR::ResultType AddDependentBlendData(const Walk& walk, const RefDefPair& pair);
  void AddDependentChamferData(const Walk& walk, const RefDefPair& pair);
  void AddDependentBlendLaminarData(const RefDefPair& pair);
  QOR::ResultType AddPlateData(const Walk& walk, const RefDefPair& pair);

  // What all steps do with what they find. [ConfigureManagerReached.cpp]
  bool AddFoundData(const ConfigureFoundData& data);                        // false when the user has relaxed it
  void Follow(const Walk& walk, int entity, Instance* instance = nullptr);  // into the next wave, and reached
  void MarkReached(int entity, Instance* instance, Pairs& reached);
  void AddReferenceToNextWave(const ReferenceBase* reference, Pairs& next);
  void AddPotentialFixedEntity(int entity, int level);
  void RemovePotentialFixedEntity(int entity);
  bool IsPotentialFixedEntity(int entity) const;
  bool HasOperationOfType(QOR::OperationType type) const;

  // Relations and rules. True when found data was added. [ConfigureManagerRelationSteps.cpp, ConfigureManager.cpp,
  // ConfigureManagerReached.cpp]
  // Of an offset between loops all edges.
  static std::vector<ReferenceBase*> GetHeldReferences(const Relation& relation);
  bool PropagateRelation(const Walk& walk, Relation* relation, int complexFeature = 0);
  void PropagateFoundSeedRelation(const Walk& walk, Relation* relation);
  bool PropagateClassesOfRelation(const Walk& walk, Relation* relation);
  void PropagateRelationEnd(const Walk& walk, Relation* relation, ReferenceBase* reference);
  bool HoldSupports(const Relation& relation, const ReferenceBase* end, int level);  // false when it has none
  bool HasEndData(const Reference& reference);
  void AddToWave(const RefDefPair& pair, Pairs& next);
  void PropagateEndDataRelations(const Walk& walk, const RefDefPair& pair);
  void PropagateRule(const Walk& walk, Rule* rule);

  // Equivalence classes, downwards and upwards. [ConfigureManagerClassSteps.cpp]
  struct ClassHold {
    bool isFixed = false;
    bool isAxisFixed = false;
  };
  bool PropagateEquivalenceClass(const Walk& walk, EquivalenceClass* equivalenceClass,
                                 const EquivalenceClass* recordedWith = nullptr);
  ClassHold PropagateClassMembers(const Walk& walk, const EquivalenceClass& parent, bool isParentRecorded,
                                  std::vector<Reference*>& references);
  bool ComesWithClassAbove(const EquivalenceClass& member, const EquivalenceClass& parent) const;
  void PropagateClassInInstance(const Walk& walk, EquivalenceClass* equivalenceClass, Instance* instance);
  void PropagateParentClasses(const Walk& walk, const EquivalenceClass& equivalenceClass);
  bool HoldEquivalenceClass(EquivalenceClass* equivalenceClass, const ClassHold& hold);

  // Topology, and points about which faces tip. [ConfigureManagerTopologySteps.cpp, ConfigureManagerTipping.cpp]
  void AddTopologyGroup(const Walk& walk, int entity);
  void AddDrawnCorner(const Walk& walk, int corner);
  bool IsFreeRoundEnd(int edge) const;
  std::vector<int> GetEdgesThatACornerHolds(int corner) const;
  void FollowLengths(const Walk& walk, int edge);
  std::vector<Relation*> GetLengthsOf(int edge) const;
  void AddTippingPointData(int level, int vertex, VirtualVertex* virtualVertex, bool isTipping,
                           std::vector<int>* foundDataIndices);
  void AddTippingEdges(int level, int vertex, int face);
  void AddTippingDataForPivots(int level, std::vector<TippingData>& tipping);
  std::optional<std::vector<int>> FindEndsBeyondCarriedEye(int side);
  void AddEndsBeyondCarriedEyes(const Pairs& reached, std::vector<int>& tipping);
  void CreateTippingData(const std::vector<int>& found, std::vector<TippingData>& tipping);
  bool CanTippingEntityMove(const TippingData& tipping);
  bool StandsFor(int entity, const std::function<bool(int)>& isMeant) const;
  bool IsTippingPivot(const TippingData& tipping);
  bool EntityHasRule(int entity);

  // Seeds. [ConfigureManagerSeeds.cpp]
  bool ExpandInitalSeeds(Pairs& seeds, RelationFinderInfo& info);
  void FindFullyDefiningPersistentRelations(const RefDefPair& pair, std::vector<Relation*>& relations);
  void ExpandThroughOffsetsAndCoincidentControls(Pairs& pairs);
  void ExpandThroughConnections(Pairs& pairs);
  bool IsFreeFormBlendOfChain(int entity) const;
  Pairs GetPairsInAllInstances(const std::vector<int>& entities) const;

  // Found relations. [ConfigureManagerFoundRelations.cpp]
  QOR::ResultType FindAndPropagateRelationships(int level, const Pairs& seeds, Frontier& next,
                                                std::vector<TippingData>& tipping);
  bool AddFoundRelations(int level, const Pairs& seeds, const std::vector<Relation*>& relations, Pairs& next,
                         Pairs& reached);  // false when the host stops it
  void BringIntoSolver(int level, int entity);
  void FollowRelatedAgain(int level, Pairs& next, Pairs& reached);

  // What is tangent beyond a tangent face. [ConfigureManagerTangents.cpp, ConfigureManagerFoundRelations.cpp]
  struct TangentPath {
    EquivalenceClass* from;
    EquivalenceClass* across;
    std::vector<EquivalenceClass*> beyond;
    std::vector<Relation*> relations;  // that lead there
  };
  void RemoveReachedTangents(const Pairs& seeds, std::vector<int>& tangents) const;
  void DoTangentFromSeedPropagation(int level, const RefDefPair& seed, std::vector<int>& tangentEntities,
                                    std::vector<Relation*>& relations, QOR::ResultType& result);
  void DoTangentFromTangentPropagation(int level, EquivalenceClass* seedClass, Relation* tangent,
                                       std::vector<int>& tangentEntities, std::vector<Relation*>& relations,
                                       QOR::ResultType& result);
  bool IsRelationOfEarlierFind(Relation* relation) const;
  bool FindClassesBeyond(int level, const Relation& tangent, TangentPath& path);
  bool AreMembers(const RefDefPair& first, const RefDefPair& second, const Relation& relation) const;
  std::vector<Relation*> FindAdjacentTangentRelations(EquivalenceClass* excluded, EquivalenceClass* from,
                                                      const PairLookUp& touching, bool skipEarlierFinds);
  // The tangencies of a class to others, and which of its members touch whom in each.
  struct ClassContacts {
    std::vector<Relation*> tangencies;
    int memberCount = 0;
    struct Contact {
      int tangency;
      RefDefPair other;
    };
    LookUpByPair<std::vector<Contact>> ofMember;
  };
  const ClassContacts& GetContacts(const EquivalenceClass& members);
  int CreateTangentPivotVertex(EquivalenceClass* first, EquivalenceClass* second, QOR::ResultType& result);
  int GetOrMakePivot(const PivotVertexData& pivot, QOR::ResultType& result);

  // Sections: what they have left follows what it was left of, and the other way round.
  // [ConfigureManagerSectionSteps.cpp]
  void AddSectionDataForSourceFace(const Walk& walk, const RefDefPair& source, Section* section);
  void AddSectionDataForSectionEntity(const Walk& walk, const RefDefPair& pair, Section* section);
  void AddSectionDataForPlane(const Walk& walk, const Reference& plane, Section* section);
  bool AddSectionEntity(const Walk& walk, Section* section, const RefDefPair& pair, Instance* cutInstance);
  void AddSectionCluster(const Walk& walk, Section* section, int entity, Instance* cutInstance);
  void FollowUndersOfFreeForm(const Walk& walk, int face, Instance* instance);
  bool IsLeftOutOfSections(int entity, bool countFound);

  // Blends, offset and coincident faces, chamfers. [ConfigureManagerBlendSteps.cpp, ConfigureManagerOffsetSteps.cpp,
  // ConfigureManagerDependentSteps.cpp]
  void AddSingleReblendData(const Walk& walk, int startFace, const std::vector<int>& chain, double radius);
  bool AddReblendData(const Walk& walk, int blend, double radius);  // false when it does not follow
  bool IsLikeResized(int blend);
  void FollowSelectedBlend(const Walk& walk, int blend);
  void FollowBlendUnders(const Walk& walk, int blend, const std::vector<int>& unders, const std::set<int>& excluded);
  void FilterReblendUnders(int blend, bool isInitialSeed, std::vector<int>& unders, std::set<int>& excluded);
  std::vector<int> GetPatternedFacesOfEntity(int entity);
  bool IsRequiredInSolver(int face, std::set<int>& impure, bool countFound, int plate);
  bool IsOffsetOrCoincidentWithNonReblendFace(int face);
  void FollowTiedFaces(const Walk& walk, int face, const std::vector<int>& faces, bool areInSolver);
  void FollowDependentChamfer(const Walk& walk, const ChamferDataUnit& chamfer);

  // Features that move as a whole. [ConfigureManagerFeatureSteps.cpp, ConfigureManagerRigidFeatures.cpp,
  // ConfigureManagerQueries.cpp]
  std::vector<int> FindFeaturesOfEntity(const RefDefPair& pair);
  void AddRigidFeatureData(const Walk& walk, int feature);
  void AddDependentRigidFeatureData(const Walk& walk, int feature, const std::vector<int>& unders);
  void AppendFrameEntities(int feature, std::vector<int>& entities);
  void AddFeatureCoincidentUndersData(const Walk& walk, int entity);
  bool ShouldMakeRPFUnderPotentiallyFixed(int feature, const std::vector<int>& entities);
  bool CanFeatureHoldFaceToUnder(int under, int face);

  // Features that the host makes anew, and what it says of them. [ConfigureManagerComplexFeatures.cpp]
  QOR::ResultType FollowComplexFeature(const Walk& walk, int feature);
  void FreePlatesOfFeature(int feature);
  QOR::ResultType AddComplexProceduralFeatureData(const Walk& walk, int feature, std::vector<TippingData>* tipping);
  QOR::ResultType AddConstructionObjects(const Walk& walk, int feature, const QOR::Array<int>& tags);
  QOR::ResultType AddEquationData(const Walk& walk, const QOR::Array<QOR::Array<QOR::IntegerDoublePair>>& equations,
                                  int feature);
  void AddTippingDataForCPF(int feature, const Pairs& pairs, std::vector<TippingData>& tipping);

  // Plates and connectors. [ConfigureManagerPlates.cpp, ConfigureManagerPlateRecords.cpp]
  void AddSymmetricPlateData(const Walk& walk, Relation* relation);
  QOR::ResultType AddPlateLayerData(const Walk& walk, int plate, const RefDefPair& pair);
  void AddPlateThicknessData(const Walk& walk, int plate, const RefDefPair& pair);
  void AddThicknessFaces(const Walk& walk, int plate, const std::vector<int>& faces);
  void RecordThicknessFaces(const std::vector<int>& faces, int level);
  bool AddConnectorData(const Walk& walk, int joint, int fromPlate, CoordinateSystem* coordinateSystem);
  void AddHemData(const Walk& walk, int hem, bool isEdited);
  void AddUnprocessedPlateNeighboursOntoPotentialFixList(int plate, int level, int thicknessFace);
  std::set<int> FindUndersBeside(int plate, int thicknessFace);
  std::set<int> GetAdjacentUnprocessedPlates(int plate, bool skipParallel);
  void AddToPotentialFixList(int plate, int level);
  void RemoveFromPotentialFixList(int plate);
  QOR::ResultType TakePotentialFixedPlate(const Walk& walk, int index, const RefDefPair& pair, int plate);
  bool IsPlateLayerProcessed(int plate) const;
  bool IsPlateThicknessFaceProcessed(int plate, int face) const;
  bool PlateHasFixedLayerFace(int plate);
  void SetPlateLayerProcessed(int plate, int level);
  void SetPlateThicknessFacesProcessed(int plate, const std::vector<int>& faces, int level);
  ProcessedPlateData& GetOrMakePlateRecord(int plate, int level);
  std::pair<int, int> GetPlateOrder(int plate) const;

  // Thickness faces, once their surroundings are known. [ConfigureManagerThicknessFaces.cpp]
  void ProcessThicknessFaces(int level);
  void DecideThicknessFaces(int plate, const std::vector<int>& faces, std::map<int, ConfigureFoundData>& rigidByPlate,
                            std::map<int, std::vector<int>>& heldByPlate);
  bool IsBesideResizedEnd(int face) const;
  void AddRulesForThicknessFaces(const std::map<int, std::vector<int>>& facesByPlate, int level);

  // Purity. [ConfigureManagerPurity.cpp]
  struct PurityTerms {
    bool countFound = true;  // as in Walk
    const Object* excluded = nullptr;
    bool countDependentBlends = true;
    int plate = 0;             // the one plate that may hold it
    bool allowEndData = true;  // relations that an end's supports hold do not count
    bool countBoundary = true;

    bool operator==(const PurityTerms&) const = default;
  };
  bool IsPureQOREntity(int entity, const PurityTerms& terms);
  bool IsFacePure(int face, const PurityTerms& terms);
  bool IsBoundaryPure(int entity, const PurityTerms& terms);
  bool IsPureQOREntityObjectCheck(int entity, bool countFound, const Object* excluded, bool allowEndData);
  bool IsHeldByObject(int entity, Reference& reference, Object& user, bool countFound, bool allowEndData);
  bool IsPureCoordinateSystemObjectCheck(const CoordinateSystem* coordinateSystem);
  // Also of all that is offset from it or coincident with it. The impure ones are added to the set, if there is one;
  // without a set the first of them ends the search.
  bool IsPureIncludingOffsetAndCoincidentFaces(int entity, std::set<int>* impure, const PurityTerms& terms);
  bool IsPureCached(int entity, const PurityTerms& terms);
  bool IsPurePatternMember(Pattern* pattern, int entity);
  std::set<int> GatherOffsetAndCoincidentFaces(int face);
  bool IsThicknessFacePureEnoughToBeRigidToPlate(int face, int plate, bool countFound, bool allowComplexFeature,
                                                 bool isNested);

  // What configures leave for one another. [ConfigureManagerPersistence.cpp]
  void MapExistingFoundDataAndRules();
  void MapExistingRules(const std::vector<Rule*>& rules, bool foundInLastConfigure, int level);

  // Rules. The first answers the position of the rule, or of one that stands for it; -1 when the host has relaxed it.
  // [ConfigureManagerRules.cpp]
  int AddFoundRule(ConfigureRule rule);
  void KeepInPlace(const std::vector<int>& together);
  void GenerateLockingRules(const Pairs& pairs);
  void GenerateCantedRules(const Pairs& pairs);
  void GenerateInternalFreedomRules(const Pairs& pairs);
  bool KeepDrawnEyes(const Pairs& pairs);  // false for none
  bool ShouldGenerateInternalFreedomRule(const RefDefPair& pair);
  void MakeCantedRule(const RefDefPair& pair);
  bool ShouldGenerateCantedRule(const RefDefPair& pair);

  // The solver, and what is fixed together. The last two add faces that go along. [ConfigureManagerSolver.cpp]
  bool AddFoundDataToSolver(bool deferRelationships);
  bool AddFoundRulesToSolver();
  void AddOperationFixedReferences();
  bool AddOperationAnchors();  // after all other rules, which win; false for none
  void AddCoincidentFaces(const RefDefPair& pair, Pairs& next, std::set<int>& met);
  void AddOffsetFaces(const RefDefPair& pair, Pairs& next);

  std::unique_ptr<OperationsManager> noOperations_;  // for an update without staged ones

  // Where the walk has been.
  PairSet processedPairs_;
  TagSet reachedEntities_;     // the seeds too
  TagSet eyesThatStay_;        // of cranks of which an update gives one another radius
  bool isPropagating_ = true;  // false in the configure from existing data: nothing new is followed
  int propagationLevel_ = -1;  // -1: outside of the building of found data
  int propagationStep_ = 0;    // one for each wave, and for each plate that was fixed
  int firstEntityId_ = 0;      // of what was made meanwhile: above this one, up to the last
  int lastEntityId_ = 0;
  std::set<ReferenceBase*, TaggedEntityPtrLessThan> createdReferences_;  // removed at the end unless used

  // Fixed, and what will be unless the walk comes by.
  FixedReferenceCache fixedReferences_;
  FixedReferenceCache fixedAxisReferences_;
  std::set<int> potentialFixedEntities_;
  PotentialFixedPlateList potentialFixedPlates_;
  std::set<int> fixedPlates_;

  // What the steps have found besides. What the host has relaxed of former configures, the interaction's found data
  // manager knows.
  std::unique_ptr<ConfigureConnectionArray> ownConnections_;
  ConfigureConnectionArray* connections_;
  LaminarEdgeControlDataUnitArray laminarEdgeControls_;
  std::map<int, bool> purity_;

  // Rules.
  ConfigureRuleArray rules_;
  std::map<ConfigureRule, Rule*, ConfigureRuleLessThan> existingRules_;  // the persistent ones
  std::vector<ConfigureRule> carriedSizes_;                              // they come after all that has something stay
  TagSet ruledEntities_;                                                 // those whose sizes are seen to
  bool isAnyKeptInPlace_ = false;                                        // then rules count in an update, too

  // Steps that are done.
  TagSet processedTopologies_;  // edges and vertices
  TagSet processedOffsetFaces_;
  TagSet processedReblendFaces_;      // their chain is done, or they are none
  TagSet processedReblendDataFaces_;  // they have reblend data
  TagSet processedDependentBlendFaces_;
  TagSet processedDependentChamferFaces_;
  TagSet processedLaminarFaces_;
  std::set<std::pair<int, int>> tippingPairs_;  // a vertex and a face
  PairSet sectionPairs_;
  std::set<SectionClusterData, SectionClusterDataLessThan> sectionClusters_;

  // Relations and classes.
  ObjectSet<Relation> seedRelations_;  // through which the seeds were expanded
  TagSet referencesWithoutEndData_;    // by their ids: no relation of theirs has any, nor gets it meanwhile
  TagSet entitiesWithoutEndData_;      // the same of all references to them
  TagSet inWave_;                      // entities whose places are listed
  int skippedOffsetRelationCount_ = 0;
  TagSet tiedEntities_;  // by their places to what is dragged, also over others
  TagSet tangentEntities_;
  TagSet newTangentEntities_;
  PairLookUp searchedTangents_;            // of which all is found, to see what lies beyond them
  std::map<int, ClassContacts> contacts_;  // by the tag of the class
  // Classes whose parents are being followed, and the instances in which those are seen that led to the present one.
  ObjectSet<const EquivalenceClass> leftUpwards_;
  std::vector<Instance*> seenIn_;

  // Features.
  std::set<int> handledFeatures_;
  bool isAddingComplexFeature_ = false;  // nothing leaves the potentially fixed meanwhile

  // Plates.
  std::map<int, ProcessedPlateData> plateRecords_;
  std::map<int, std::pair<int, int>> supportingPlates_;  // the level and step at which each was met as a support
  std::set<int> featurePlates_;                          // of complex features: never fixed
  std::set<int> processedConnectors_;
  std::set<int> ruledThicknessPlates_;
  NonRigidThicknessFaceRecord thicknessFaces_;
};

}  // namespace VOVERAD019
