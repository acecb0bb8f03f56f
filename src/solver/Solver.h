#pragma once

#include <array>
#include <cstdio>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "common/Stopwatch.h"
#include "geometry/EntityClass.h"
#include "geometry/GeometrySubtype.h"
#include "geometry/ValueOrderings.h"
#include "geometry/Xform.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/RefDefBehaviourPair.h"
#include "solver/dimsys/DimSysRecords.h"
#include "solver/dimsys/Node.h"

namespace VOVERAD019 {

class BendConstruction;
class BlendRadiusOperation;
class BodyStar;
class Bond;
class CentrePoint;
class ChamferDataUnit;
class CoincidentPoint;
class ConfigureCallbackHandler;
class ConfigureEmulationRecord;
class ConfigureFoundData;
class ConfigureFoundDataArray;
class ConfigureManagerBase;
class CoordinateSystem;
class Dimension;
class DimSys;
class DimSysEquationCoefficient;
class DimSysUserCurveData;
class EntityGroup;
class EqualDistanceConstraint;
class EqualDistanceNode;
class EqualDistanceValue;
class EquationDataForRelation;
class FoundData;
class Geometry;
class GeometryBase;
class GeometryChangeForUpdate;
class GeometrySubtypeConstruction;
class GNode;
class Interaction;
class LateGeometry;
class LinearEquation;
class Loop;
class LoopGeometry;
class LoopNode;
class Mirror;
class Object;
class OffsetConstruction;
class OverdefinedRegionUnit;
class Pattern;
class PNode;
class Profile;
class QOROffsetData;
class QORPart;
class RadiateFacesOperation;
class Reference;
class ReferenceBase;
class Relation;
class ReplacementLookup;
class Rule;
class RTNode;
class RuleNode;
class SameProjectionGeometrySolverConstruction;
class Set;
class Slotdog;
class SolverDimension;
class SolverDimSysExtension;
class SolverEquivalenceClass;
class SolverHeightLockedBcurve;
class SolverPatterns;
class SolverRelation;
class SolverRigidFeature;
class SolverRules;
class SolverSlotdog;
class SolverSheetmetal;
class TypedBond;
class VirtualVertex;
class VNode;
struct BcurveDef;
struct EquationDataForBond;
struct GeometryDefinition;
struct HelpData;
struct ReblendData;
struct SubstituteGeomProperties;
enum class GeometryPurpose : int;

// What became of the last solve. Only Solved is a success.
enum class SolvedStatus : int {
  NotSolved,
  Solved,
  OverDefined,
  NotConsistent,
  NotChanged,
  ValueCollapsed,
  Refused,
  BetweenFixed = 8,  // a dimension drives fixed geometry
  Aborted,
};

// The constraint model of one edit. Every object of it is made once and kept under the entity or the persistent object
// that it stands for, so that later requests find it. Nodes belong to the dimension system, the other objects to the
// solver. What only one subject needs, a part of its own keeps.
class Solver {
 public:
  using Pairs = std::vector<RefDefPair>;
  using PairSet = std::set<RefDefPair, RefDefPairLessThan>;

  // The interaction may be missing. A temporary solver writes no journal of its own.
  Solver(Interaction* interaction, std::FILE* journal, bool isTemporary, int behaviourVersion);
  virtual ~Solver();
  Solver(const Solver&) = delete;
  Solver& operator=(const Solver&) = delete;

  virtual bool IsTemporarySolver() const;
  bool CollectAdditionalCurveDataForGeometry(Geometry* curve);

  Interaction* GetInteraction() const { return interaction_; }
  DimSys& GetDimSys() const { return *dimSys_; }
  // The manager that configures with this solver sets the link, and takes it back when it goes.
  ConfigureManagerBase* GetConfigureManager() const { return configureManager_; }
  void SetConfigureManager(ConfigureManagerBase* manager) { configureManager_ = manager; }
  // Of the last manager. Before one has come, the options tell.
  QOR::ConfigureAlgorithm GetConfigureAlgorithm() const;
  void SetConfigureAlgorithm(QOR::ConfigureAlgorithm algorithm) { configureAlgorithm_ = algorithm; }
  SolverSheetmetal& Sheetmetal() const { return *sheetmetal_; }
  SolverPatterns& Patterns() const { return *patterns_; }
  SolverRules& Rules() const { return *rules_; }
  ReplacementLookup* GetReplacementLookup() const { return replacementLookup_.get(); }
  void SetReplacementLookup(std::unique_ptr<ReplacementLookup> lookup);

  // Why model building failed, 0 while it has not. A later failure takes the place of an earlier one.
  QOR::ResultType GetSolverResult() const { return solverResult_; }
  void SetSolveResult(QOR::ResultType result);
  void TestResetSolverResult() { solverResult_ = {}; }

  // Solving. [SolverSolve.cpp]
  SolvedStatus SolveSystem(const DimSysTransformData* drag, bool full);
  SolvedStatus BringSolutionUpToDate();  // without a drag, and without changing the model
  SolvedStatus GetSolvedStatus() const { return solvedStatus_; }
  bool CallReEvaluate(const DimSysTransformData* drag, bool full);
  bool AttemptAutoDefine();  // as far as the rules allow
  // Around a change of the model. Only nodes that have moved have something to do, and bonds that hold places.
  void BackupDimSysNodeData();
  void UpdateDimSysNodes();
  void RollToInitialDimSysNodes();
  void LabelNodesForJournal();

  // Statuses. A solve status that an object cannot tell stays as it was, and the answer is false. [SolverStatus.cpp,
  // SolverStatusOfNodes.cpp, SolverRelationships.cpp]
  void CalculateDimSysStatus();
  bool ComputeSolveStatus(Dimension* dimension, QOR::SolveStatus& status);
  bool ComputeSolveStatus(EquivalenceClass* equivalenceClass, QOR::SolveStatus& status);
  bool ComputeSolveStatus(Pattern* pattern, QOR::SolveStatus& status);
  bool ComputeSolveStatus(Relation* relation, QOR::SolveStatus& status);
  bool ComputeSolveStatus(Rule* rule, QOR::SolveStatus& status);
  bool ExtractNodesForSolveStatus(const std::vector<Bond*>& bonds, const std::vector<GNode*>& nodes,
                                  std::vector<Bond*>& chosenBonds, std::vector<GNode*>& chosenNodes,
                                  QOR::SolveStatus& status, bool checkSatisfied);
  bool ExtractSolveStatusFromInputStatus(const std::vector<Bond*>& bonds, const std::vector<GNode*>& nodes,
                                         QOR::SolveStatus& status, bool checkSatisfied);
  void GetOverdefinedRegions(std::vector<OverdefinedRegionUnit>& regions, QOR::ResultType* result);
  bool CheckAllConstraintsSatisfied();
  bool Holds(const SolverRelation& relation) const;  // the statuses pass over it between geometries that cannot move

  // What moved. [SolverReadBack.cpp, SolverArcs.cpp, SolverRelationHelp.cpp]
  int GetDimSysTransform(GNode* node, GeometryChangeForUpdate* change);  // the kind of change, 0 for none
  std::optional<Xform> GetFeatureTransform(int feature);                 // none when it stands still
  bool IsArcOrientationFlipped(int edge);
  std::map<EntityGroup*, Relation*> GetEntityGroupRelations() const;  // groups that relations have made
  RTNode* GetRTNode(Instance* instance) const;  // places the instance; null when nothing can move it
  void GetQSNDrivenGeometries(std::list<Geometry*>& faces, std::list<Geometry*>& edges, std::list<Geometry*>& vertices,
                              std::list<Geometry*>& others, std::map<GeometryBase*, int>& tippingVertices,
                              bool onlyDriven);
  void ReadBackRelationsAfterSolve();

  // Measuring: the value that a relation or dimension has now. [SolverMeasure.cpp]
  bool MeasureRelationValueAndValidate(Relation* relation, double& value, bool& isValueSet);
  bool MeasureDimensionValueAndValidate(Dimension& dimension, double& value, bool& isValueSet);

  // Geometry of the model. Get... makes what is missing, Find... answers null. [SolverGeometry.cpp, SolverReblends.cpp]
  Geometry* GetOrMakeGeometry(const RefDefPair& pair, bool addOffsetConstruction, bool allowFreeForm);
  GeometryBase* GetOrMakeGeometry(ReferenceBase* reference);
  Geometry* MakeGeometry(const RefDefPair& pair, bool addOffsetConstruction, bool allowFreeForm);
  Geometry* FindGeometry(const RefDefPair& pair, bool anyOwner) const;  // also a node made for an equivalent entity
  GeometryBase* FindGeometry(ReferenceBase* reference, bool anyOwner) const;
  std::vector<Geometry*> FindGeometries(int entity) const;
  const ByPair<Geometry*>& GetGeometries() const { return geometries_; }
  // Never makes one, but the part of the reference is placed from now on.
  Geometry* GetOrMakeGeometryToDrag(Reference* reference);
  void ForgetGeometry(const RefDefPair& pair) { geometries_.erase(pair); }  // the next request makes it anew
  Geometry* FindOrPlaceGeometry(int entity);  // null when it has none even with its part in place
  void AttachEquivalentEntity(int entity, Geometry* geometry);
  LoopNode* FindLoopNode(Loop* loop) const;
  LoopNode* GetOrMakeLoopNode(Loop* loop);
  LoopGeometry* GetOrMakeLoopGeometry(Loop* loop);
  const auto& GetVirtualVertexNodes() const { return virtualVertexNodes_; }  // the bonds of each
  void RegisterLateGeometry(LateGeometry* geometry);
  void NotifyCallbackBendConstructionEntityCreated(int entity, const BendConstruction& bend);
  void NotifyReferenceEntitySwapped(int oldEntity, const Reference& reference);
  bool UseFaceNormalForPlanarFace(int face) const { return faceNormalPlanarFaces_.contains(face); }
  void BuildFaceNormalPlanarFaces();
  void AddEntitiesToFix(const std::vector<int>& entities);

  // Geometry that stays, that gets a node of its own, or that leaves the model. [SolverFixing.cpp]
  bool EffectivelyFixEntity(int entity);
  void FixHelpParameterAtCurveEnd(TypedBond* bond);
  Geometry* DetachEquivalentEntity(int entity, Geometry* geometry, TypedBond** bond);
  void DetachEquivalentEntity(const RefDefPair& pair);
  bool FixReference(ReferenceBase* reference, Relation* relation);
  bool FixReferences(const std::vector<ReferenceBase*>& references, Relation* relation);
  void DeleteGeometriesAndBonds(const Pairs& entities, const std::vector<std::pair<RefDefPair, GeometrySubtype>>& made);

  // Construction geometry. [SolverConstructionGeometry.cpp, SolverRelationTangency.cpp]
  GeometryBase* ConstructGeometryCopy(GeometryBase* source, const Xform* extra);  // null when it cannot be made
  GeometryBase* GetOrMakeOffsetCurveBaseGeometry(int offsetCurve,
                                                 std::unique_ptr<SubstituteGeomProperties>& properties);
  GeometryBase* GetOffsetCurveBaseGeometry(int base) const;
  GeometryBase* GetOrMakeFixedPlane(const Dir& normal);
  GeometryBase* GetOrMakeEquivalenceClassGeometry(Object* object);
  void DetermineGeometryPurpose(Geometry* geometry) const;
  GeometryBase* CreateSectionPlaneConstructionGeometry(const RefDefPair& plane, Instance* sectionInstance);
  GeometryBase* FindOrMakeProfilePlane(Object* profile);
  void AddProfileAuxiliaryGeometry(GeometryBase* geometry);

  // Geometry that stands for no entity. Null when it cannot be made. [SolverProxyGeometry.cpp]
  GeometryBase* MakeConstructionGeometryFromDefinition(const Instance* instance, EntityClass kind,
                                                       const GeometryDefinition& definition, bool addNow);
  GeometryBase* MakeConstructionGeometry(const Instance* instance, const BcurveDef& definition, bool addNow);
  GeometryBase* MakeConstructionGeometry(const Instance* instance, const DimSysConicData& definition, bool addNow);
  GeometryBase* MakeConstructionGeometry(GeometryBase* base, EntityClass kind, double offset, int side, bool addNow);
  GeometryBase* MakeProxyGeometry(EquivalenceClass* equivalenceClass);
  GeometryBase* MakeSameProjectionPlane(EquivalenceClass* equivalenceClass, RefDefPair* representative = nullptr);
  GeometryBase* GetOrMakeSameProjectionPlane(EquivalenceClass* equivalenceClass);
  GeometryBase* GetRepresentativeGeometry(int tag) const;  // of a class, by its tag; null for anything else

  // Centres, axes and planes of geometries. The main one comes first. [SolverSubtypeGeometry.cpp]
  bool GetOrMakeConstructionGeometry(GeometrySubtype subtype, const RefDefPair& pair,
                                     std::vector<GeometryBase*>& geometries);
  bool GetOrMakeSubtypeConstructionGeometries(GeometrySubtype subtype, const RefDefPair& pair, Geometry*& entity,
                                              GeometryBase*& main, std::vector<GeometryBase*>& others);
  bool MakeConstructionGeometryBasedonGeometrySubtype(GeometryBase* geometry, GeometrySubtype subtype,
                                                      GeometryBase*& main, std::vector<GeometryBase*>& others);
  GeometryBase* GetConstructionGeometry(const RefDefPair& pair, GeometrySubtype subtype) const;
  GeometryBase* GetConstructionGeometryForReference(ReferenceBase* reference, GeometrySubtype subtype) const;
  GeometryBase* FindConstructionGeometry(const RefDefPair& pair, GeometrySubtype subtype) const;

  // Rigid groups and sets. [SolverGroups.cpp]
  EntityGroup* MakeEntityGroup(const std::vector<ReferenceBase*>& references, bool isScalable, QOR::ResultType* result);
  EntityGroup* MakeEntityGroup(const std::vector<RefDefBehaviourPair>& members, bool isScalable, GeometryBase* geometry,
                               QOR::ResultType* result);
  EntityGroup* MakeRigidEntityGroup(const std::vector<int>& entities, QOR::ResultType* result);
  EntityGroup* MakeRigidEntityGroup(const std::vector<Reference*>& references, QOR::ResultType* result);
  ByPair<std::list<EntityGroup*>>& GetEntityGroups() { return entityGroups_; }
  bool RefDefPairIsOnlyInEntityGroup(const RefDefPair& pair) const;
  bool IsRefDefPairFixedOrInSet(const RefDefPair& pair) const;
  // Null for a geometry of an entity, and for one that moves with others already.
  EntityGroup* MakeRigidEntityGroupForConstructionGeometry(GeometryBase* geometry);
  void UnionSets(Set* kept, Set* merged);
  void UnionGeometryWithSet(Set* set, GeometryBase* geometry);
  void LinkSetToProfilePlane(Set* set, Profile* profile);

  // Placed parts. [SolverBodyStars.cpp]
  void CreateBodyStars(const std::vector<Instance*>& instances);
  BodyStar* GetBodyStar(const QORBody& body) const;
  BodyStar* GetBodyStar(const QORPart& part) const;
  BodyStar* GetBodyStar(int entity) const;
  bool AddEntityToBodyStarMap(int entity);
  bool AddToBodyStarMap(const RefDefPair& pair, QOR::ReferenceBehaviour behaviour, GeometrySubtype subtype);
  bool AddToBodyStarMap(ReferenceBase* reference, GeometrySubtype subtype);
  void CreateStarForSectionInstance(Instance* sectionInstance);

  // What the configure found. The result may be left out. [SolverFoundData.cpp, SolverRelationships.cpp]
  bool AddFoundData(ConfigureFoundData& data, QOR::ResultType* result);
  // Ends at the first that fails. Relationships may wait for a later call.
  bool AddFoundData(ConfigureFoundDataArray& found, bool deferRelationships, QOR::ResultType* result);
  bool ProcessListsForAddBonds();
  // A blend stays tangent to what it rounds. [SolverReblends.cpp]
  bool AddReblend(const ReblendData& reblend, QOR::ResultType& result);
  bool AddUnderTangency(Geometry* blend, int under, bool isFixed, QOR::ResultType& result);
  // The first blend of an operation gets the radius bond, which is told; later ones are tied to it.
  void AddBlendRadiusOpData(const BlendRadiusOperation& operation, int blend, const std::vector<int>& unders,
                            double radius, Bond*& radiusBond);
  // One bond of each kind for each group of the operation, which drives them. [SolverRadiate.cpp]
  void AddRadiateConstraints(const RadiateFacesOperation& operation, std::vector<Bond*>& axialBonds,
                             std::vector<Bond*>& radialBonds);
  const PairSet& GetRadiatedFacesWithoutConstruction() const { return radiatedFacesWithoutConstruction_; }
  void MakeJXMRelationship(const std::vector<GeometryBase*>& geometries, JXMRelationshipType type, Relation* relation);
  // Tangency where two geometries touch: a bond between curves of profiles, otherwise a relationship.
  struct TangencyEnd {
    GeometryBase* geometry = nullptr;
    bool isAtVertex = false;  // of a curve: it touches with its end
  };
  struct Tangency {
    TangencyEnd ends[2];
    std::optional<Vec> position;
  };
  using PairMap = ByPair<RefDefPair>;  // references of a relation, and what they stand for
  bool MakeTangentAtEdgeBond(const Tangency& tangency, Relation* relation, const PairMap& mapping,
                             std::vector<Bond*>& bonds);
  int CountProfileGeometries(const std::vector<GeometryBase*>& geometries) const;

  // Distances that stay on their side. Null when they cannot be made; more bonds may come with one. [SolverOffsets.cpp]
  Bond* CreateOffsetBond(const std::vector<GeometryBase*>& geometries, double value, Relation& relation,
                         std::vector<Bond*>& others);
  Bond* MakeOffsetBond(Geometry* first, Geometry* second, double thickness, int alignment, bool setHalfSpaces,
                       std::vector<Bond*>& others, Relation* relation);
  EqualDistanceConstraint* CreateEqualDistanceConstraint(Geometry* first, Geometry* second, EntityClass kind,
                                                         int alignment, EqualDistanceNode* node, bool setHalfSpaces,
                                                         Relation* relation);
  void AddSameSideCoincidentBond(GeometryBase* first, GeometryBase* second);
  bool AddOffset(const QOROffsetData& offset);  // keeps what was found

  // Relations, dimensions and equivalence classes. [SolverRelations.cpp, SolverRelationships.cpp, SolverProfiles.cpp]
  using PairPairs = std::vector<std::pair<RefDefPair, RefDefPair>>;
  bool AddRelation(Relation* relation, bool asRigidGroups, const PairPairs* symmetricPairs, QOR::ResultType* result);
  bool RemoveSolverRelation(Relation* relation);
  SolverRelation* GetSolverRelation(const Relation* relation) const;
  std::map<GeometryBase*, HelpData, NodePtrLessThan> GetRelationHelpData(const Relation* relation) const;
  // Whether it comes too late for what its geometries have been asked; these are told.
  static bool AddingRelationshipBreaksAddSupports(const JXMRelationship& relationship,
                                                  std::vector<GeometryBase*>* processed = nullptr);
  static bool AddingRelationshipBreaksAddSupports(const std::vector<JXMRelationship>& relationships,
                                                  std::vector<GeometryBase*>* processed = nullptr);
  const auto& GetSolverRelations() const { return solverRelations_; }
  std::map<RefDefPairPairLessThan::Key, Bond*, RefDefPairPairLessThan> GetOffsetRelationEndBonds(
      const Relation* relation) const;
  bool AddTopological(const std::vector<int>& entities, QOR::ResultType& result);
  bool HasBondBetween(const GNode* node, const GeometryBase* other, DimSysDType type) const;
  bool CanAddRefDefPair(const RefDefPair& pair) const;
  bool CanRefDefPairBeEquivalenceMember(const RefDefPair& pair) const;
  bool AddDimension(Dimension* dimension);
  SolverDimension* GetSolverDimension(const Dimension* dimension) const;
  bool AddEquivalenceClass(EquivalenceClass* equivalenceClass, bool headReferenceOnly);
  SolverEquivalenceClass* FindSolverEquivalenceClass(const EquivalenceClass* equivalenceClass) const;
  const auto& GetSolverEquivalenceClasses() const { return solverEquivalenceClasses_; }
  bool GetBondInformationForSoftEC(EquivalenceClass* equivalenceClass, std::vector<Bond*>& bonds,
                                   std::vector<std::vector<Object*>>& groups);
  void AddProfileBond(Object* profile, Bond* bond);
  Bond* RemoveProfileEntityConstraint(int entity);  // null when there is none
  bool AddProfileEntityConstraints(int entity, Geometry* geometry);

  // The configure by the library. Whoever prepares it answers the questions that come meanwhile: what a thing hangs on,
  // and what acts on it. False stops the configure. [SolverConfigure.cpp, SolverConstructions.cpp]
  bool PreVRMConfigure(ConfigureCallbackHandler& handler);
  DimSysConfigureResult VRMConfigure();
  void EndVRMConfigure() { configureCallbackHandler_ = nullptr; }  // also when it was not run
  bool IsConfigureStoppedAt(int position);  // by the host; the configure fails then, whatever the library makes of it
  static bool IsConfigureResultSuccess(DimSysConfigureResult result);
  static bool IsConfigureResultAccepted(DimSysConfigureResult result);  // an over-defined one too
  ConfigureCallbackHandler* GetConfigureCallbackHandler() const { return configureCallbackHandler_; }
  bool AddSupportsForRefDefPair(const RefDefPair& pair);
  bool AddSupportsFromInstance(Instance* instance);
  bool AddSupportsFromPatternOccurrence(Pattern* pattern, int occurrence);
  bool AddDirectConditionsFromRefDefPair(const RefDefPair& pair);
  void GetConfiguredEntities(PairSet& configured, PairSet& notConfigured) const;
  bool EntityIsChangeable(const RefDefPair& pair) const;
  void ComputeChangeableEntities(PairSet& configured, PairSet& changeable);
  ConfigureEmulationRecord* GetVRMEmulator() const { return vrmEmulator_.get(); }
  void CreateVRMEmulator();
  bool AddToVRMEmulator(GNode* node);  // false without one
  // In place of the library's configure: reaches for every geometry that could take part.
  DimSysConfigureResult EmulateVRMConfigure(ConfigureCallbackHandler& handler);
  bool GetVRMConfigureStatusIsAvailable() const { return isVRMConfigureStatusAvailable_; }
  DimSysConfigureResult GetVRMConfigureResult() const { return vrmConfigureResult_; }
  void SetVRMConfigureStatusIsAvailable(bool available) { isVRMConfigureStatusAvailable_ = available; }

  // What the configure has reached, and what of it can move. False when that cannot be told; what the solver does not
  // know is neither. [SolverConfigured.cpp]
  bool IsAbleToMove(const RefDefPair& pair, bool& able, bool* configured = nullptr);
  bool IsAbleToMove(const std::list<EntityGroup*>& groups, bool& able, bool* configured = nullptr);
  bool IsAbleToMove(int plate, bool& able, bool* configured);
  bool IsEntityGroupAbleToMove(const RefDefPair& pair, bool& isInGroup, bool& able, bool* configured);
  bool IsConfigured(const RefDefPair& pair);
  bool IsConfigured(const RefDefPair& pair, bool& configured);
  bool IsConfigured(const std::vector<ChamferDataUnit>& chain, bool& configured);
  bool IsConfigured(const QOROffsetData& offset, bool& configured);
  bool IsConfigured(const Dimension* dimension, bool& configured);
  bool IsConfigured(const EquivalenceClass* equivalenceClass, bool& configured);
  bool IsConfigured(const Relation* relation, bool& configured);
  bool IsConfigured(const Mirror* mirror, const std::pair<Reference*, Reference*>& references, bool& configured);
  bool IsConfigured(const VirtualVertex* vertex, bool& configured);
  bool IsFeatureConfigured(int feature, bool& configured, const PairSet& pairs);
  bool AreFeatureEntitiesConfigured(int feature, bool& configured, const PairSet& pairs);
  bool IsEffectivelyInSolver(const RefDefPair& pair) const;
  void ProcessNonconfiguredBonds();
  // Of a dimension that should drive and cannot.
  bool IsEndOfBetweenFixedDNodesToCheck(const GNode* node) const;

  // The staged operation. [SolverOperations.cpp, SolverPoints.cpp]
  void SetDrivingDimensions(const std::vector<Bond*>& bonds) { drivingDimensions_ = bonds; }
  bool RemoveDrivingDimensionsFromQSN();
  // What drives: the status tells whether it drives only fixed geometry.
  void SetBondDriving(Bond* bond);  // nothing without one
  void SetRelationDriving(Relation* relation);
  void SetEquivalenceClassDriving(EquivalenceClass* equivalenceClass);
  // Relations that the operation changes, perhaps to a value. The value is the last one given.
  void SetOperationDrivenRelation(Relation* relation, std::optional<double> value);
  bool IsOperationDrivenRelation(Relation* relation, std::optional<double>* value = nullptr) const;
  bool SetRelationNonRigid(const Relation* relation);  // false for one that is not in the model
  bool SetRelationValue(const Relation* relation, double value);
  // What configure and operations know of the model before it is built.
  void SetHeightLockedBcurveEdges(const std::set<int>& edges) { heightLockedBcurveEntities_ = edges; }
  bool IsHeightLockedBcurveEdge(int edge) const { return heightLockedBcurveEntities_.contains(edge); }
  void SetOffsetCurves(const std::set<int>& bases, const std::vector<int>& curves);
  // Points that belong to an edge.
  bool AddCentrePoint(const CentrePoint* point, bool keepsRadius);
  bool AddCoincidentPoint(const CoincidentPoint* point);
  // Every node of the entity is read from another face, edge or vertex. False when one had that already.
  bool SetGeometryAltTopol(int entity, int alternative);
  QOR::ResultType DoSnappingConditions(const std::vector<Object*>& conditions,
                                       std::vector<QOR::SnappingConditionStatus>* statuses);

  // Equations. [SolverEquations.cpp]
  LinearEquation* AddEquation(const EquationDataForBond& equation);
  LinearEquation* AddEquation(const EquationDataForRelation& equation);
  void AddEquation(LinearEquation* equation);
  VNode* FindOrMakeVnodeForBond(Bond* bond, int* made = nullptr, bool alwaysNew = false);
  VNode* GetVNodeForRelation(Relation* relation, bool make);
  bool GetVariableRelationValue(Relation* relation, double& value) const;  // false unless the solver may change it
  DimSysEquationCoefficient* MakeSimpleEquationCoefficient(double value);
  void AddEquationCoefficient(std::unique_ptr<DimSysEquationCoefficient> coefficient);
  const std::vector<LinearEquation*>& GetLinearEquations() const { return linearEquations_; }

  // Features, offsets and other constructions. [SolverConstructions.cpp, SolverHeightLockedBcurve.cpp,
  // OffsetConstruction.cpp, SolverSlotdog.cpp, SolverFeatures.cpp, Solver.cpp]
  SolverRigidFeature* FindSolverRigidFeature(int feature) const;
  int GetReplacementEntity(int entity) const;  // that the staged operation puts in its place, or 0
  void AddOffsetConstruction(int face, QOR::ResultType* result);
  void TestAddOffsetConstruction(int face) { AddOffsetConstruction(face, nullptr); }
  // One distance that several pairs share, and the dimension that drives it, unless they are made already.
  EqualDistanceValue* MakeEqualDistanceValue(Relation& relation);
  EqualDistanceNode* GetEqualDistanceNode(Relation& relation) const;  // of its value; null for none
  void MakeEqualDistanceNodeAndValue(EqualDistanceNode*& node, EqualDistanceValue*& value);
  void AddEqualDistanceValue(Relation* relation, EqualDistanceValue* value);
  void RegisterOffsetConstruction(std::unique_ptr<OffsetConstruction> construction, const std::set<int>& faces);
  OffsetConstruction* FindOffsetConstruction(int face) const;
  bool IsOffsetHandledFace(int face) const { return queriedEntities_.contains(face); }
  const std::vector<int>& GetPostSolveEntityTags() const { return solveEntityList_; }
  SolverHeightLockedBcurve* GetOrMakeSolverHeightLockedBcurve(int edge);
  SolverHeightLockedBcurve* FindSolverHeightLockedBcurve(int edge) const;
  std::vector<SolverHeightLockedBcurve*> GetConfiguredSolverHeightLockedBcurves() const;
  SolverSlotdog* GetOrMakeSolverSlotdog(const Slotdog& slotdog);
  SolverSlotdog* GetSolverSlotdog(const Slotdog& slotdog) const;

  // Bodies that move as a whole, each with what moved it.
  std::map<QORBody, Xform> GetSingleTransformBodies();
  std::vector<int> GetRigidFeatures() const;
  bool LengthRelationsSatisfied() const;
  // By the set that the relation moves.
  std::map<Set*, FoundData*, NodePtrLessThan> GetRigidRelationFoundDataOfSets() const;

  // Test hooks.
  void TestSetConfigureCallbackHandler(ConfigureCallbackHandler& handler) { configureCallbackHandler_ = &handler; }
  void TestSetVRMConfigureResult(DimSysConfigureResult result) { vrmConfigureResult_ = result; }
  const std::set<int>& TestGetEntitiesToFix() const { return entitiesToFix_; }
  const auto& TestGetEntityGroupsMap() const { return entityGroups_; }
  const auto& TestGetLateGeometries() const { return lateGeometries_; }
  const auto& TestGetProfilePlanes() const { return profilePlanes_; }
  const auto& TestGetProfileBonds() const { return profileBonds_; }
  const auto& TestGetProcessedProfileEntities() const { return processedProfileEntities_; }
  const auto& TestGetSolverHeightLockedBcurveMap() const { return heightLockedBcurves_; }
  const auto& TestGetSolverSlotdogMap() const { return slotdogs_; }
  auto& TestGetBondsForBetweenStatusCheck() { return bondsForBetweenStatusCheck_; }
  auto& TestGetECBondsForBetweenStatusCheck() { return ecBondsForBetweenStatusCheck_; }
  const auto& TestGetEndsOfBetweenFixedDNodesToCheck() const { return endsOfBetweenFixedDNodesToCheck_; }

 protected:
  static bool IsCurveWithPoints(const Geometry& geometry);
  void SetUserCurveData(Geometry& curve, DimSysUserCurveData& data);
  Bond* AddDistanceBetweenLoopEdges(const std::pair<Reference*, Reference*>& edges, const std::pair<bool, bool>& senses,
                                    double value);

 private:
  friend class SolverTester;

  int ComputeSplineChange(GNode* node, GeometryChangeForUpdate* change);
  int ComputeConicChange(GNode* node, GeometryChangeForUpdate* change);
  int ComputeOffsetCurveChange(GNode* node, GeometryChangeForUpdate* change);
  bool IsNodeSatisfied(const Node* node) const;
  bool IsAnyConfigured(const std::vector<int>& entities, bool& configured);

  using NodeSet = std::set<GeometryBase*, NodePtrLessThan>;
  using BondSet = std::set<Bond*, NodePtrLessThan>;

  static std::FILE* OpenJournal();

  // Steps of making a geometry.
  bool IsWithoutGeometry(const RefDefPair& pair) const;
  Geometry* CreateGeometry(const RefDefPair& pair, bool allowFreeForm);
  Pairs GetEquivalentPairs(const RefDefPair& pair) const;
  void ReadFromReplacement(Geometry* geometry) const;
  void AddToGroupSet(const RefDefPair& member, int entity, Geometry* geometry);
  GeometryPurpose FindPurpose(const Geometry& geometry, EntityClass kind) const;

  // Of tying entities that the topology joins.
  bool AcceptMissingGeometry(QOR::ResultType& result) const;
  bool AddTopologicalBond(Geometry& head, int entity, QOR::ResultType& result);
  static DimSysDType GetTopologicalBondType(const Geometry& head, int entity);

  // Of relations.
  void SetTangentAtEdgeBondHelpData(const Relation& relation, TypedBond& bond, const PairMap& mapping) const;

  // Of found data, kind by kind.
  bool AddFoundRecord(ConfigureFoundData& data, QOR::ResultType* result);
  bool BuildFoundRecord(ConfigureFoundData& data, QOR::ResultType& result);
  bool BuildObjectRecord(const ConfigureFoundData& data, QOR::ResultType& result);
  void AddProceduralFeature(const ConfigureFoundData& data);
  void AddRPFUnder(int entity, bool defineRigidity, bool isFixed, bool skipCoordinateSystem);
  void AddCoincidentFaces(const std::vector<int>& faces);
  bool AddEntityGeometry(int entity, bool isFixed);
  bool AddLoop(Loop* loop);
  bool AddVirtualVertex(VirtualVertex* vertex);
  GeometryBase* GetVirtualVertexPartner(Reference& defining, int point);
  void AddMidPointBond(const CoincidentPoint& point, Geometry& owner, GeometryBase* middle);
  void AddExtremePointBonds(const Profile& profile, Geometry& owner, GeometryBase* extreme);
  bool AddBodyCoordinateSystem(CoordinateSystem* system, const std::vector<int>& entities, QOR::ResultType& result);
  void AddHeightLockedBcurve(const std::vector<int>& edgeAndEnds);

  template <class Question>
  bool AskConfigureHandler(Question question);

  // Of over-defined regions: what was found to cause them.
  bool GetObjectsOfNotSolvedFoundData(OverdefinedRegionUnit& region);
  bool GetObjectsCausingOverdefinedRegion(int index, OverdefinedRegionUnit& region);
  void GetObjectsOfBlockedRelations(OverdefinedRegionUnit& region);

  // Of offsets: whether each face looks at the other. None when that cannot be told.
  using Senses = std::optional<std::pair<bool, bool>>;
  Senses ComputeFaceSenses(const Geometry& first, const Geometry& second, EntityClass kind, int alignment,
                           const Relation* relation);
  Senses ComputeFaceSensesForThickness(const Geometry& first, const Geometry& second, EntityClass kind, int alignment,
                                       double value);
  void TurnForOrientation(const Geometry& first, const Geometry& second, EntityClass kind, std::array<bool, 2>& senses);
  std::optional<std::pair<int, EntityClass>> FindOneBeingReplaced(const Geometry& first, const Geometry& second) const;
  void SetOffsetHalfSpaces(TypedBond& bond, const Geometry& first, const Geometry& second, EntityClass kind,
                           int alignment, const Relation* relation);
  std::optional<bool> DetermineReferenceSense(const Geometry& geometry, const Relation& relation) const;

  struct RadiateFrame;
  GeometryBase* AddRadiateFaceConstraints(int face, const RadiateFrame& frame);

  // Of profiles: what ties an entity to the profile's plane. None when nothing has to.
  std::optional<DimSysDType> DetermineProfileEntityBondType(int entity) const;
  static std::optional<DimSysDType> DetermineProfileECBondType(const EquivalenceClass& equivalenceClass);

  // Of measuring.
  Bond* MakeRelationBond(Relation& relation);
  Bond* MakeLoopOffsetBond(const Relation& relation);
  bool IsDistanceWellDefined(const Relation& relation, const Bond& bond);

  // Of the status.
  SolvedStatus CheckSolution();
  bool CheckStatusOfBetweenBonds() const;
  bool CheckScalableSetRigidity() const;
  bool AreAllMembersFixed(const EquivalenceClass* equivalenceClass) const;
  // Null: about the whole system.
  bool AskOperation(Relation* relation, int& status);
  bool OperationBreaks(Relation* relation);

  Interaction* interaction_;
  ConfigureManagerBase* configureManager_ = nullptr;
  ConfigureCallbackHandler* configureCallbackHandler_ = nullptr;  // while the library configures
  bool isConfigureStopped_ = false;
  std::optional<QOR::ConfigureAlgorithm> configureAlgorithm_;
  std::unique_ptr<DimSys> dimSys_;
  std::unique_ptr<SolverDimSysExtension> dimSysExtension_;
  std::FILE* ownJournal_ = nullptr;  // opened for this solver

  // What only one subject needs.
  std::unique_ptr<SolverSheetmetal> sheetmetal_;
  std::unique_ptr<SolverPatterns> patterns_;
  std::unique_ptr<SolverRules> rules_;

  // How it went.
  QOR::ResultType solverResult_{};
  SolvedStatus solvedStatus_ = SolvedStatus::NotSolved;
  DimSysConfigureResult vrmConfigureResult_ = DimSysConfigureResultAborted;
  bool isVRMConfigureStatusAvailable_ = false;
  bool areNodesLabelledForJournal_ = false;
  bool isSolveTimerRunning_ = false;
  Stopwatch libraryStopwatch_;  // of the running call

  // The last backup of all nodes, which holds until nodes are added or stand for something else.
  struct {
    unsigned reading = 0;
    std::size_t nodes = 0;
    std::vector<Bond*> placedBonds;
  } backup_;
  BondSet bondsForBetweenStatusCheck_;
  BondSet ecBondsForBetweenStatusCheck_;
  std::set<GNode*, NodePtrLessThan> endsOfBetweenFixedDNodesToCheck_;

  // Geometry of the model.
  ByPair<Geometry*> geometries_;
  std::vector<Geometry*> looseGeometries_;  // those that are not of faces, also when they have left the map
  std::map<int, GeometryBase*> effectivelyFixedEntities_;  // the fixed copy that an entity is bound to
  std::set<int> faceNormalPlanarFaces_;                    // their normals follow the face
  NodeSet lateGeometries_;
  ByObject<Loop, LoopNode*> loopNodes_;
  std::map<int, GeometryBase*> offsetCurveBaseGeometries_;  // null until made
  std::vector<int> solveEntityList_;                        // offset curves in the solver
  PairSet radiatedFacesWithoutConstruction_;                // get no geometry

  // Construction geometry.
  std::vector<std::unique_ptr<GeometrySubtypeConstruction>> madeConstructionGeometries_;
  std::map<RefDefGeomSubtypePairLessThan::Key, std::vector<GeometryBase*>, RefDefGeomSubtypePairLessThan>
      constructionGeometries_;
  std::map<Dir, GeometryBase*, DirLessThan> fixedDirectionPlanes_;

  // Groups and sets. A group stands under each of its entities, or under none.
  std::vector<std::unique_ptr<EntityGroup>> ownedEntityGroups_;
  ByPair<std::list<EntityGroup*>> entityGroups_;
  std::map<QORBody, EntityGroup*> bodyCoordinateSystemGroups_;
  std::map<Set*, ByObject<Profile, GeometryBase*>, NodePtrLessThan> setMembers_;  // copies of profile planes

  // Stars. One stands under every body of its part.
  std::map<QORBody, std::shared_ptr<BodyStar>> bodyStars_;
  ByObject<Instance, std::unique_ptr<BodyStar>> bodilessStars_;  // of parts without bodies

  // Relations, dimensions and classes.
  ByObject<const Relation, std::unique_ptr<SolverRelation>> solverRelations_;
  ByObject<const Dimension, std::unique_ptr<SolverDimension>> solverDimensions_;
  ByObject<const EquivalenceClass, std::unique_ptr<SolverEquivalenceClass>> solverEquivalenceClasses_;
  ByObject<EquivalenceClass, std::unique_ptr<SameProjectionGeometrySolverConstruction>> sameProjectionConstructions_;
  std::vector<JXMRelationship> pendingBondLists_;
  ByObject<VirtualVertex, std::list<Bond*>> virtualVertexNodes_;

  // Profiles.
  ByObject<Object, GeometryBase*> profilePlanes_;  // fixed
  ByObject<Object, std::set<int>> processedProfileEntities_;
  ByObject<Object, std::list<Bond*>> profileBonds_;
  std::map<int, Bond*> profileEntityBonds_;  // the last of each entity
  NodeSet profileAuxiliaryGeometries_;

  // Equations.
  ByObject<Relation, VNode*> relationVNodes_;
  std::map<Bond*, VNode*, NodePtrLessThan> bondVNodes_;
  ByObject<Relation, EqualDistanceValue*> equalDistanceValues_;
  std::vector<LinearEquation*> linearEquations_;
  std::vector<std::unique_ptr<DimSysEquationCoefficient>> equationCoefficients_;

  // Features and other constructions.
  std::map<int, std::unique_ptr<SolverRigidFeature>> rigidFeatures_;
  std::vector<std::unique_ptr<OffsetConstruction>> offsetConstructionList_;
  std::map<int, OffsetConstruction*> offsetConstructions_;  // by face
  std::set<int> queriedEntities_;                           // faces that offsets handle
  std::set<int> heightLockedBcurveEntities_;
  std::map<int, std::unique_ptr<SolverHeightLockedBcurve>> heightLockedBcurves_;
  std::map<int, std::unique_ptr<SolverSlotdog>> slotdogs_;

  // The staged operation.
  std::vector<Bond*> drivingDimensions_;
  std::set<int> entitiesToFix_;
  std::set<Relation*, TaggedEntityPtrLessThan> editedRelations_;
  std::vector<std::pair<Relation*, double>> editedRelationValues_;
  std::unique_ptr<ReplacementLookup> replacementLookup_;
  std::unique_ptr<ConfigureEmulationRecord> vrmEmulator_;
};

}  // namespace VOVERAD019
