#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "configure/ConfigureManagerBase.h"
#include "configure/ConfigureRuleArray.h"
#include "configure/algorithm2/ConfigureCallbackHandler.h"
#include "solver/dimsys/DimSysEnums.h"

namespace VOVERAD019 {

class AngleRules;
class BehaviourGraph;
class ConfigureFind;
class ConfigureRuleCluster;
class ConnectedFeatures;
class ConnectedProfiles;
class ConnectedRelations;
class ConnectedSheetMetal;
class ConnectedStructures;
class ConnectedTopology;
class DetachMode;
class Expansion;
class PurityManager;
class RuleGenerators;
class TippingRulePrioritiser;
class TippingRules;
enum class ConfigureFoundDataType : int;

// The second configure algorithm: the library goes from what is dragged to all that it moves, and asks on the way what
// each thing hangs on and which rule is to be tried next. The steps that answer it are objects of their own; what they
// find and propose ends here.
class ConfigureManager2 : public ConfigureManagerBase, public ConfigureCallbackHandler {
 public:
  // The connections are kept by the caller. Without them it has its own.
  ConfigureManager2(Interaction* interaction, UpdateManager* updateManager, OperationsManager* operationsManager,
                    ConfigureConnectionArray* connections);
  ~ConfigureManager2() override;

  bool Configure() override;
  bool ConfigureFromExistingData() override { return false; }

  // Its steps.
  Expansion& GetExpansion() const { return *expansion_; }
  ConfigureFind& Find() const { return *find_; }
  ConnectedRelations& Relations() const { return *relations_; }
  ConnectedTopology& Topology() const { return *topology_; }
  ConnectedFeatures& Features() const { return *features_; }
  ConnectedStructures& Structures() const { return *structures_; }
  ConnectedSheetMetal& SheetMetal() const { return *sheetMetalSteps_; }
  ConnectedProfiles& Profiles() const { return *profiles_; }
  RuleGenerators& Generators() const { return *generators_; }
  TippingRules& Tipping() const { return *tipping_; }
  TippingRulePrioritiser& GetTippingRulePriority() const { return *prioritiser_; }
  BehaviourGraph& GetBehaviourGraph() const { return *graph_; }
  PurityManager& Purity() const { return *purity_; }
  OperationsManager* GetOperationsManager() const { return operationsManager_; }  // null: nothing is staged
  UpdateManager* GetUpdateManager() const { return updateManager_; }

  // What was found. Each answers whether it was new to the configure and not relaxed. [ConfigureManager2Found.cpp]
  bool AddFoundData(const ConfigureFoundData& data);
  // Also false when the solver refuses it, which is then the result of the configure.
  bool AddFoundDataToSolver(const ConfigureFoundData& data);
  bool AddKnownFoundDataToSolver(ConfigureFoundData& known);  // recorded as pure, which it is not
  bool MarkProcessed(Object& object);                         // the first time
  bool IsProcessed(Object& object) const;
  void ForgetProcessed(Object& object);  // it ends
  void RecordFoundClass(EquivalenceClass& found) { foundClassesToRecord_.push_back(&found); }
  void RecordFoundRelation(Relation& found) { foundRelationsToRecord_.push_back(&found); }
  // What moves or scales with the selection, and what that is at first.
  Pairs GetSelectedToMove() const;
  std::set<int> TakeOperationBlendData();  // answers the faces that are no blends
  Pairs GetMadeRigidEntities() const { return {madeRigid_.begin(), madeRigid_.end()}; }
  void AddEffectivelyScaledEntity(const RefDefPair& pair) { effectivelyScaled_.insert(pair); }
  Pairs GetEffectivelySelectedEntities() const;

  // Rules. What stands for one that is equivalent to another is known under that one's position.
  struct AddedRule {
    bool isNew = false;
    bool isRedundant = false;  // another rule says the same; it needs no cluster
    int position = -1;         // -1 when the host has relaxed it
  };
  AddedRule AddRule(const ConfigureRule& rule);
  void AddRuleToSolver(const ConfigureRule& rule);
  void SetRuleFound(int position) { rules_.SetRuleFound(position); }
  AddedRule AddNewRule(const ConfigureRule& rule);  // both
  bool DefineRuleCluster(const ConfigureRuleCluster& cluster);
  // A rule that is a behaviour by itself.
  AddedRule AddNewRuleWithCluster(const ConfigureRule& rule, int behaviourClass);
  void AddRPFCsysRules(int rigidFeature, const std::vector<ConfigureRule>& rules);
  DimSysRuleStatus GetRuleImposedStatus(const ConfigureRule& rule);
  bool AreRuleNodeGeometriesExcited(const ConfigureRule& rule);
  void RefreshRuleInSolver(const ConfigureRule& rule);  // if it is there
  virtual bool IsRuleImposed(const ConfigureRule& rule);
  virtual bool WasRuleSolved(const ConfigureRule& rule, bool isApplied);
  virtual bool IsPersistentRuleWanted(const ConfigureRule& rule, bool isApplied);
  virtual bool GeneratesBehaviourRules() const { return true; }  // without, only the canted ones
  virtual bool IsPropagatingFoundDataType(ConfigureFoundDataType) const { return false; }
  bool IsPropagatingOnly() const { return isPropagatingOnly_; }

  // The library's questions. [ConfigureManager2Callbacks.cpp]
  bool AddSupportsFromRefDefPair(const RefDefPair& pair) override;
  bool AddSupportsFromInstance(Instance& instance) override;
  bool AddSupportsFromFacePatternOccurrence(Pattern& pattern, int occurrence) override;
  bool AddSupportsFromLoop(Loop& loop) override;
  bool AddSupportsFromConnector(Connector& connector) override;
  bool AddSupportsFromPlateDirectionGeometry(Plate2& plate) override;
  bool AddSupportsFromPlateConnectorGeometry(Plate2& plate, int connector) override;
  bool AddSupportsFromCFConstructionGeometry(Plate2* plate, ContourFlange& flange) override;
  bool AddDirectConditionsFromRefDefPair(const RefDefPair& pair) override;
  void CollectAdditionalCurveData(const RefDefPair& curve, DimSysUserCurveData& data) override;
  RuleNode* NextRule() override;
  void RuleAssessmentBegin() override {}
  void RuleAssessmentEnd() override {}
  void UpdateTippingData();  // before each choice of a rule

  // What the others ask of a configure. [ConfigureManager2Queries.cpp]
  LaminarEdgeControlDataUnitArray& GetLaminarEdgeControlData() override;
  OffsetDataArray& GetOffsetDataArray() override;
  CoincidentControlDataArray& GetCoincidentControlDataArray() override;
  const ReblendChainArray& GetReblendChainData() override;
  ChamferChainArray& GetChamferChainArray() override;
  ConfigureRuleArray& GetRules() override { return rules_; }
  void GetConfigureConnectionsArray(ConfigureConnectionArray& copy) override;
  ConfigureConnectionArray* TestGetConfigureConnectionArray() const override;
  void MergeDependentReblendChains() override;
  MirrorManager* GetMirrorManager() override { return mirrorManager_.get(); }
  bool CollectAddedRelationIds(std::set<int>& relations) override;
  virtual std::set<int> GetPreviewConfigureEntities();
  bool HasRuleOfHost(int entity) const;                     // that is not relaxed
  bool EntityIsOnRotateAxis(int entity) const;              // of a staged turn
  bool EntityAxisIsAlignedWithOperation(int entity) const;  // an edge of a wire that slides within itself
  bool IsReblendPure(int face, double* radius) override;
  bool IsChamferPure(int face) override;
  bool IsFirstEntityListOnlyPure(int plate, const std::vector<int>& first, const std::vector<int>& second) override;
  bool AreAllEntitiesPure(const Pairs& pairs) override;
  bool GetFoundDataSolverStatus(const ConfigureFoundData& data, bool* isInSolver, bool* isImpure) override;
  bool IsRefDefPairFixed(const RefDefPair& pair) override;
  bool IsRefDefPairFixedForSubtype(const RefDefPair& pair, QOR::RelationSubtype subtype) override;
  bool RigidFeatureHasLayerFace(QOR::Version version, int face, int rigidFeature) override;
  bool IsRigidFeaturePure(int feature) override;
  bool ShouldAddProfileArcHeightConstruction(int entity) override;
  bool GetEntityRecordFlag(int face, int* firstEdge, int* secondEdge, std::vector<int>* vertices) override;
  void GetVirtualVerticesUsedForCylinderHeightLocking(std::vector<VirtualVertex*>& virtualVertices) override;
  bool IsBlendUnderConfigurationValid(int blend, const std::vector<std::vector<int>>* unders) override;
  std::vector<std::string> TestGetRuleTypeStatistics() override;

  // What it has reached, and what it leaves to the interaction. [ConfigureManager2Results.cpp]
  void CollectConfiguredEntities(std::set<int>& entities) override;
  void CollectUnfixedConfiguredRefDefPairs(PairSet& pairs) override;
  void CollectUnfixedConfiguredEntityRefDefPairs(PairSet& pairs) override;
  void MapInteractionRules() override;
  void MapRulesToConfigureRules(const std::vector<Rule*>& rules);
  Rule* FindExistingRule(const ConfigureRule& rule) override;
  bool UpdatePersistentRules() override;
  void CollectPatternRedundantData(const std::vector<Pattern*>& patterns) override;

 protected:
  // Around the library's configure. [ConfigureManager2.cpp]
  enum class Prepared { Failed, Nothing, Ready };
  Prepared ConfigurePreVRM();
  bool ConfigurePostVRM(DimSysConfigureResult result);

  bool isPropagatingOnly_ = false;  // to learn what could change: no patterns, no rules of the user

 private:
  friend class ConfigureManager2Tester;

  void ReleaseReshapedBodies();

  // Steps of the preparation. False: the configure fails, and the result may say why.
  bool IsSupported();
  bool PrepareSolver();
  void LendNotchBlendLabels();
  void SetOperationSeeds();
  bool AreOperationsReady();
  bool PrepareModelData();
  bool ExpandSeeds(Pairs seeds);

  bool HandToSolver(ConfigureFoundData& data);

  // What acts on a reference by itself.
  void AddDirectConditions(Reference& reference);
  void AddDirectConditionsOfClass(Reference& head, EquivalenceClass& members);
  void AddFixedReference(const ReferenceBase& reference);

  // Steps after the library has configured.
  void CollectReached();
  void RecordRule(const ConfigureRule& rule, bool isImposed, bool mustBeFound);
  void RecordThicknessFaceRigidity();
  bool IsLeftOutOfFoundData(const ConfigureFoundData& data) const;
  bool WasValueApplied(const ConfigureFoundData& data) override;

  ConfigureRuleArray rules_;
  std::map<ConfigureRule, Rule*, ConfigureRuleLessThanSoftCompare> existingRules_;  // the persistent ones
  PairSet excludedFromSolverRules_;  // what the staged operations drive by themselves
  TagSet directlyHeld_;              // entities whose direct conditions are known in all their places
  PairSet configured_;
  PairSet ableToMove_;
  std::set<QORPart> expandedParts_;

  std::unique_ptr<MirrorManager> mirrorManager_;
  std::unique_ptr<BehaviourGraph> graph_;
  std::unique_ptr<TippingRulePrioritiser> prioritiser_;
  std::unique_ptr<Expansion> expansion_;
  std::unique_ptr<ConfigureFind> find_;
  std::unique_ptr<ConnectedRelations> relations_;
  std::unique_ptr<ConnectedTopology> topology_;
  std::unique_ptr<ConnectedFeatures> features_;
  std::unique_ptr<ConnectedStructures> structures_;
  std::unique_ptr<ConnectedSheetMetal> sheetMetalSteps_;
  std::unique_ptr<ConnectedProfiles> profiles_;
  std::unique_ptr<RuleGenerators> generators_;
  std::unique_ptr<TippingRules> tipping_;
  std::unique_ptr<AngleRules> angles_;
  std::unique_ptr<DetachMode> detachMode_;
  std::unique_ptr<PurityManager> purity_;
};

}  // namespace VOVERAD019
