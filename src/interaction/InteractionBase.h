#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "host/Callbacks.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/ReferenceMap.h"
#include "interaction/base/TaggedEntity.h"

class FeatureMultipleBodyParameters;

namespace VOVERAD019 {

class BXUtils;
class BendConstruction;
class CentrePoint;
class CoincidentPoint;
class ConfigureOptions;
class ContourFlange;
class ControlPoint;
class CoordinateSystem;
class CoplaxisPlane;
class Corner;
class Dimension;
class EquivalenceClass;
class EquivalenceClassReference;
class FoundData;
class FoundDataManager;
class FoundDataMember;
class FoundRelationshipInformation;
class GeometricFindOptions;
class InfoCollector;
class InterpolationPoint;
class Loop;
class LoopReference;
class Mirror;
class ModelDataCache;
class ModelQuestion;
class NonPersistentObjectManager;
class Object;
class OperationDetachDataUnit;
class OperationsManager;
class Part;
class Pattern;
class PlateConstruction;
class Profile;
class ProfileModelUtils;
class RelationFinder;
class RelationshipFinder;
class RollbackAction;
class RollbackManager;
class RollbackState;
class Rule;
class Section;
class SelectionManager;
class TagManager;
class ThreeDSketch;
class TrackingManager;
class UpdateManager;
class VirtualVertex;
class WrapCut;
struct EntityIdentifyChamfersOptions;
struct InteractionOptions;
struct InteractionState;
struct KYMIdentifyBlendsOptions;
struct UnitAccessData;

// What sources all over the unit ask of an interaction: what it owns, its lists of objects and its options. Whoever
// needs no more includes this small header and asks BaseOf(interaction), so that a change of the many other functions
// does not compile it again.
class InteractionBase : public TaggedEntity {
 public:
  ~InteractionBase() override;

  // What it owns. [Interaction.cpp]
  BXUtils& GetBXUtils() { return *kernel_; }
  InfoCollector& GetInfoCollector() { return *infoCollector_; }
  UnitAccessData& GetUnitAccessData() { return *unitAccessData_; }
  TagManager* GetTagManager() const { return tagManager_.get(); }
  RollbackManager* GetRollbackManager() const { return rollbackManager_.get(); }  // null while rollback is off
  TrackingManager* GetTrackingManager() const { return trackingManager_.get(); }
  UpdateManager* GetUpdateManager() const { return updateManager_.get(); }  // null until first needed
  OperationsManager* GetOperationsManager() const { return operationsManager_.get(); }
  SelectionManager& GetSelectionManager() { return *selectionManager_; }
  FoundDataManager& GetFoundDataManager() { return *foundDataManager_; }
  NonPersistentObjectManager& GetNonPersistentObjectManager() { return *nonPersistentObjects_; }
  RelationFinder& GetRelationFinder() { return *relationFinder_; }
  RelationshipFinder& GetRelationshipFinder() { return *relationshipFinder_; }
  ProfileModelUtils& GetProfileModelUtils() { return *profileModelUtils_; }
  GeometricFindOptions* GetGeometricFindOptions() const { return geometricFindOptions_.get(); }
  ConfigureOptions* GetConfigureOptions() const { return configureOptions_.get(); }
  // An application item in the own partition, which names the object to the host.
  int CreateEntityTag(void* object);
  void DeleteEntityTag(int tag);

  // Objects, each list in the order of creation. Who walks one may make and destroy objects meanwhile.
  // [InteractionRegistry.cpp]
  SharedList<Instance*> GetInstances() const;
  SharedList<Relation*> GetRelations() const;
  SharedList<Pattern*> GetPatterns() const;
  SharedList<Section*> GetSections() const;
  SharedList<VirtualVertex*> GetVirtualVertices() const;
  SharedList<Rule*> GetRules() const;
  SharedList<Rule*> GetLateRules() const;  // those added after a configure
  SharedList<FoundData*> GetFoundData() const;
  SharedList<FoundDataMember*> GetFoundDataMembers() const;
  SharedList<CoordinateSystem*> GetCoordinateSystems() const;
  SharedList<Object*> GetCallbackCreatedObjects() const;
  SharedList<EquivalenceClass*> GetEquivalenceClasses() const;
  SharedList<CoplaxisPlane*> GetCoplaxisPlanes() const;
  SharedList<Part*> GetParts() const;
  SharedList<BendConstruction*> GetBendConstructions() const;
  SharedList<PlateConstruction*> GetPlateConstructions() const;
  SharedList<Profile*> GetProfiles() const;
  SharedList<ThreeDSketch*> GetThreeDSketches() const;
  SharedList<ContourFlange*> GetContourFlanges() const;
  SharedList<Corner*> GetCorners() const;
  SharedList<WrapCut*> GetWrapCuts() const;
  SharedList<Mirror*> GetMirrors() const;
  SharedList<ControlPoint*> GetControlPoints() const;
  SharedList<InterpolationPoint*> GetInterpolationPoints() const;
  SharedList<CentrePoint*> GetCentrePoints() const;
  SharedList<CoincidentPoint*> GetCoincidentPoints() const;
  SharedList<Loop*> GetLoops() const;
  // Empties the container and destroys what it held, with one kernel call for all tags.
  template <class Objects>
  void DestroyObjects(Objects& objects) {
    const std::vector<TaggedEntity*> doomed(objects.begin(), objects.end());
    objects.clear();
    DestroyAll(doomed);
  }
  void RegisterOptionsObject(Object* options);
  void RunAfterSolverOperation();
  FoundRelationshipInformation* GetFoundRelationshipInformation() const;
  void ClearSelections(QOR::ResultType* result = nullptr);
  TaggedEntity* FindTaggedEntityById(int id) const;
  int GetNextEntityId();  // undo gives none back
  int GetLastEntityId() const { return lastEntityId_; }
  void UpdateNextEntityId(int id, bool makeIdsUnique);

  // Questions about the model: Model()->FaceGetPlate(face). What is asked thousands of times while the model stays as
  // it is asks a cache that is made current. [InteractionModelDataCache.cpp]
  ModelQuestion Model();
  ModelDataCache* MakeModelDataCache(bool makeCurrent);
  void DeleteModelDataCache(ModelDataCache* cache);
  void DeleteModelDataCache();  // the current one
  ModelDataCache* GetModelDataCache();

  // Undo marks and reports of changes. [InteractionUndo.cpp]
  bool IsRollbackEnabled() const { return rollbackManager_ != nullptr; }
  void ObjectCreated(RollableEntity* object);
  void ObjectModified(RollableEntity* object);  // before the change
  void ObjectDeleted(RollableEntity* object);
  bool GetObjectActionReceived() const { return objectActionReceived_; }
  void ResetObjectActionReceived() { objectActionReceived_ = false; }
  int CreateMark();  // 0 while rollback is off, and when the kernel fails
  void DeleteMark(int mark);
  bool RollToMark(int mark);  // false, and no change, when the kernel cannot roll
  int GetCurrentMark(bool& isUnchanged);
  const RollbackState* GetMark(int index) const;
  const RollbackState* GetMarkByTag(int mark) const;
  int GetMarkCount() const;
  std::map<RollableEntity*, const RollbackAction*, CreatedBefore> GetChangesAfterMark(int mark);
  bool IsRollingPartition(int partition) const;
  void PartitionSetRolling(int partition);

  // Bodies that the interaction has seen; their parents, parts and partitions. [InteractionBodies.cpp]
  void AddSeenBody(const QORBody& body);
  void AddSeenBodies(const std::vector<QORBody>& bodies, bool areParentBodies);
  bool IsSeenBody(const QORBody& body) const;
  void BodyAdded(const QORBody& body);
  void EntitySeen(int entity);
  void EntitiesSeen(const std::vector<int>& entities);
  QORBody GetParentBody(const QORBody& body, QOR::ResultType* result = nullptr);
  QORBody EntityGetParentBody(int entity, QOR::ResultType* result = nullptr);
  void UpdateBodyToParentBodyCache();
  Part* GetPart(const QORBody& body, bool isParentBody);
  int GetQORPartition(bool create);
  std::vector<int> GetPartitions();

  // References by what they name. [InteractionReferences.cpp]
  // The only reference of the key; null when there are none or several.
  Reference* FindInReferenceMap(const RefDefPair& pair, bool fallBackToNoInstance) const;
  Reference* FindInReferenceMap(int entity, Instance* instance) const;
  std::vector<Reference*> FindAllInReferenceMap(int entity, Instance* instance) const;
  std::vector<Reference*> FindAllInReferenceMap(int entity) const;  // whatever the instance
  std::set<Reference*, TaggedEntityPtrLessThan> GetAllReferences() const;
  std::vector<EquivalenceClassReference*> FindInEquivalenceClassReferenceMap(EquivalenceClass* equivalenceClass,
                                                                             Instance* instance) const;
  EquivalenceClassReference* FindEquivalenceClassReference(EquivalenceClass* equivalenceClass,
                                                           Instance* instance) const;
  std::vector<EquivalenceClassReference*> GetAllEquivalenceClassReferences() const;
  LoopReference* FindInLoopReferenceMap(Loop* loop, Instance* instance) const;
  bool IsEntityReferenceEquivalenceClassHead(int entity, EquivalenceClass** equivalenceClass = nullptr) const;

  // How blends and chamfers are recognised; features that depend on an entity. [InteractionModelQueries.cpp]
  KYMIdentifyBlendsOptions GetDefaultFaceIdentifyBlendsOptions() const;
  EntityIdentifyChamfersOptions GetDefaultEntityIdentifyChamfersOptions() const;
  // Whether the host looks for chamfers or not. On a wall that leans they reach farther on one side.
  EntityIdentifyChamfersOptions GetOptionsForChamfersOfTapers() const;
  bool IsChamferOfTaper(int face);
  bool BlendIsSharp(int blend);
  int BlendsAreSharp(const std::vector<int>& blends, std::vector<bool>& areSharp);
  bool EntityGetDependentComplexFeatures(int entity, std::vector<int>& features);
  bool EntityGetDependentFeatures(int entity, std::vector<int>& features);
  bool EntityGetDependentRigidFeatures(int entity, std::vector<int>& features);
  // With those that depend on these in turn, ascending.
  bool EntityGetDependentFeaturesRecursively(int entity, std::vector<int>& features);
  bool EntityGetDependentComplexFeaturesRecursively(int entity, std::vector<int>& features);

  // Attribute definitions, found or made on first use; test attributes. [InteractionAttributes.cpp]
  int GetReferenceAttDefTag();
  int GetReferenceTrackingAttdef();
  int GetCoordinateSystemAttDefTag();
  int GetFeaturePropertiesAttDefTag();
  int GetBlendAttDefTag();
  int GetProfileEntityAttDefTag();
  int GetCornerAttDefTag();
  int GetConnectorPropertiesAttDefTag();
  int GetNonMergeableVertexAttDefTag();

  // Profiles, 3D sketches and sections. [InteractionProfiles.cpp]
  Profile* GetProfile(const QORBody& body, bool isParentBody);
  ThreeDSketch* GetSketch(const QORBody& body, bool isParentBody);
  bool IsProfileEntity(int entity, Profile** profile = nullptr);
  bool IsProfileOrSketchBody(const QORBody& body);
  bool IsSketchEntity(int entity, ThreeDSketch** sketch = nullptr);
  bool IsProfileOrSketchEntity(int entity);
  bool EntityIsProfileEdge(int entity);
  bool EntityIsProfileVertex(int entity);
  bool EntityIsSketchEdge(int entity);
  bool EntityIsSketchVertex(int entity);
  bool EntityIsSketchEdgeOrVertex(int entity) { return EntityIsSketchEdge(entity) || EntityIsSketchVertex(entity); }
  bool EntityIsProfileOrSketchEdge(int entity);
  bool EntityIsProfileOrSketchVertex(int entity);

  // What stands for an entity in the host's lists; null when nothing does. [InteractionLookups.cpp]
  CoordinateSystem* FindCoordinateSystem(int entity, const std::vector<int>* siblingFeatures = nullptr);
  BendConstruction* FindBendConstruction(int connector) const;
  PlateConstruction* FindPlateConstruction(int plate) const;

  // Features, connectors and plates. [InteractionFeatures.cpp]
  FeatureMultipleBodyParameters* GetFeatureMultipleBodyParameters(const QORBody& body);
  FeatureMultipleBodyParameters* GetFeatureMultipleBodyParameters(int entity);
  void ClearAllFeatureMultipleBodyParameters();
  void ForgetFeatureMultipleBodyParameters();  // only between calls of the host, when nobody holds any

  // One staged edit, from configure to end. [InteractionOperation.cpp, InteractionSteps.cpp]
  bool IsOperationSet() const;
  bool DefineInternalDimensionsAsRules() const;
  bool DefineOffsetRelationDistanceAsRules(Relation* relation) const;

  // Options of the host. A changed value is undoable unless said otherwise. [InteractionOptions.cpp]
  QOR::Version GetInterfaceVersion() const;
  bool GetExactDragging() const;
  QOR::StepFaceType GetStepFaceTypeDragging() const;
  QOR::StepFaceType GetStepFaceType() const;
  QOR::GrowFaceType GetGrowFaceType() const;
  QOR::PreviewMode GetPreviewMode() const;
  QOR::SolutionDataMode GetSolutionDataMode() const;
  QOR::RepairDistantClashMode GetRepairDistantClashMode() const;
  double GetModellingTolerance() const;
  bool GetMergeFaces() const;
  bool GetAllowSelfIntersectingProfileBodies() const;
  bool GetAutoRelaxOverdefined() const;  // only with configure algorithm 2
  bool GetAdaptiveLiftMode() const;
  bool GetIncludeMutuallyDependentBlends() const;
  bool GetBetweenStatusChecking() const;
  QOR::CreateFoundDataType GetCreateFoundDataOption() const;
  bool GetConfigureSolveChecking() const;
  bool GetUseBlendRadiusChangeBehaviourControl() const;
  bool GetAllowCallbackBendConstructions() const;
  QOR::BlendRadiusChangeBehaviourAutomaticType GetBlendRadiusChangeBehaviourAutomaticType() const;
  double GetBlendRadiusChangeBehaviourAutomaticRadiusRatio() const;
  QOR::DiscoveredCPFUpdateBehaviourType GetDiscoveredCPFUpdateBehaviour() const;
  QOR::ConnectorAxisType GetConnectorAxisType() const;
  bool IsSolverOverdefinedRegionsUsingAPI() const;
  bool GetRPFFeaturesMultibodySupportFlag() const;
  bool GetPositionContourFlangeBends() const;
  QOR::UpdateMethod GetUpdateMethod() const;
  QOR::ProfileSolverType GetProfileSolverType() const;
  QOR::UpdateSteppingMode GetUpdateSteppingMode() const;
  QOR::OperationDetachMode GetOperationDetachMode() const;
  const OperationDetachDataUnit& GetOperationDetachData() const;
  bool GetSmallChangeReportingFlag() const;
  bool GetGenerateTippingRulesOnDirectedDistanceEnds() const;
  bool ShouldUse2DQSN() const { return false; }
  std::uint64_t GetClientData() const;
  bool GetUseSlotdogs() const;

  // Callbacks of the host. [InteractionCallbacks.cpp]
  QOR::FeatureProcedureCallback GetFeatureProcedureCallback() const;
  QOR::FeatureTransformCallback GetFeatureTransformCallback() const;
  QOR::FeatureRemakeCallback GetFeatureRemakeCallback() const;
  QOR::ReplaceToolBodyCallback GetReplaceToolBodyCallback() const;
  QOR::ComplexFeatureRemoveCallback GetComplexFeatureProcedureRemoveCallback() const;
  QOR::ComplexFeatureRecreateCallback GetComplexFeatureProcedureRecreateCallback() const;
  QOR::ComplexFeaturePriorityCallback GetComplexFeaturePriorityCallback() const;
  QOR::ComplexFeatureConstructionCallback GetComplexFeatureConstructionCallback() const;
  QOR::FeaturePostApplyCallback GetFeaturePostApplyCallback() const;
  QOR::RigidFeatureRemoveCallback GetRigidFeatureProcedureRemoveCallback() const;
  QOR::RigidFeatureRecreateCallback GetRigidFeatureProcedureRecreateCallback() const;
  QOR::ClashCallback GetClashCallback(void** userData = nullptr, const char** name = nullptr) const;
  QOR::SurfaceExtensionCallback GetSurfaceExtensionCallback() const;

  // Validity. [InteractionValidity.cpp]
  bool CheckIsValidObject(const Entity* object) const;

 protected:
  explicit InteractionBase(QOR::Version version);

  // The only way to change what undo brings back: reports the change first. [InteractionState.h]
  template <class Value>
  auto& Change(Value& value);
  void DestroyAll(const std::vector<TaggedEntity*>& objects);
  void CacheOperationNonBlendFaces(ModelDataCache& cache);

  std::unique_ptr<InteractionState> state_;  // objects, options, callbacks: what undo brings back
  std::unique_ptr<BXUtils> kernel_;
  std::unique_ptr<InfoCollector> infoCollector_;
  std::unique_ptr<UnitAccessData> unitAccessData_;  // for the host's test harness; decides nothing

  Counted<TagManager> tagManager_;
  std::unique_ptr<RollbackManager> rollbackManager_;
  std::unique_ptr<TrackingManager> trackingManager_;
  std::unique_ptr<OperationsManager> operationsManager_;
  std::unique_ptr<UpdateManager> updateManager_;
  std::unique_ptr<SelectionManager> selectionManager_;
  std::unique_ptr<FoundDataManager> foundDataManager_;
  std::unique_ptr<NonPersistentObjectManager> nonPersistentObjects_;
  std::unique_ptr<RelationFinder> relationFinder_;
  std::unique_ptr<RelationshipFinder> relationshipFinder_;
  std::unique_ptr<ProfileModelUtils> profileModelUtils_;
  Counted<GeometricFindOptions> geometricFindOptions_;
  Counted<ConfigureOptions> configureOptions_;

  int partition_ = 0;     // its own, which holds application items only and never rolls
  int lastEntityId_ = 0;  // survives undo, so that no id is given twice
  QORBody::MainBodyCache bodyToParentBody_;
  struct {
    int reference = 0, referenceTracking = 0, coordinateSystem = 0, featureProperties = 0, blend = 0, profileEntity = 0,
        corner = 0, connectorProperties = 0, nonMergeableVertex = 0;
  } attributeDefinitions_;  // 0 until looked up

  ModelDataCache* modelDataCache_ = nullptr;  // the current one
  int liveCacheCount_ = 0;                    // with those made for one question
  bool isAskingOperations_ = false;           // for what a new cache has to know
  struct FeatureParameters;
  std::shared_ptr<FeatureParameters> featureParameters_;  // by part

  std::vector<int> pendingAppitems_;  // to delete when the batch is destroyed
  bool isDeferringDeletions_ = false;
  bool objectActionReceived_ = false;

  // Options that undo leaves alone.
  QOR::FeatureRemakeCallback featureRemake_ = nullptr;
  std::uint64_t clientData_ = 0;
  bool overdefinedRegionsUsingAPI_ = true;
};

InteractionBase* BaseOf(Interaction* interaction);
const InteractionBase* BaseOf(const Interaction* interaction);
inline InteractionBase& BaseOf(Interaction& interaction) { return *BaseOf(&interaction); }
inline const InteractionBase& BaseOf(const Interaction& interaction) { return *BaseOf(&interaction); }

}  // namespace VOVERAD019
