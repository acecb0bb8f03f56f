#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "geometry/Rot.h"
#include "interaction/base/Orderings.h"
#include "modelling/operations/OperationsData.h"

namespace VOVERAD019 {

class ChamferDataUnit;
class CircularPattern;
class ConfigureManagerBase;
class Corner;
class CreateOffsetOptions;
class Dir;
class EquivalenceClass;
class Interaction;
class OffsetFacesOperation;
class OffsetFacesOptions;
class Pattern;
class RectangularPattern;
class Reference;
class Relation;
class ReplaceOptions;
class Solver;
class TaperOptions;
class UpdateManager;
struct RepeatedFace;
struct EntityChangeDataUnit;
struct Vec;

// Makes, keeps and runs the staged operations of an interaction, and answers everybody's questions about them: nobody
// else looks inside an operation.
class OperationsManager : public OperationsData {
 public:
  using RefDefPairs = std::vector<RefDefPair>;
  using RefDefPairSet = std::set<RefDefPair, RefDefPairLessThan>;
  using Relations = std::set<Relation*, TaggedEntityPtrLessThan>;
  using TagGroups = std::vector<std::vector<int>>;
  using Spacing = const double*;  // null: as it is

  explicit OperationsManager(Interaction* interaction);
  ~OperationsManager();

  Operation* GetFirstOperation() const { return GetOperation(0); }
  template <class Kind>
  std::vector<Kind*> GetOperationsOf() const;  // one class [OperationKinds.h]
  QOR::OperationType GetFirstOperationType() const;

  // One factory for each kind: makes the operation, stages it and answers its index, kNone when there is nothing to
  // edit. An object that is being edited already keeps its operation. [OperationsManagerFactories.cpp]
  int CreateBlendRadiusOperation(const std::vector<int>& blends, const double* radius);
  int CreateChangeAndEvaluateOperation(const std::vector<EntityChangeDataUnit>& changes);
  int CreateChangeConnectorNeutralFactorOperation(const std::vector<int>& connectors,
                                                  const std::vector<double>& factors);
  int CreateChangeSheetMetalThicknessOperation(const std::vector<int>& bodies, const std::vector<double>& thicknesses);
  int CreateCreateOffsetOperation(const TagGroups& replacedFaces, const TagGroups& baseFaces,
                                  const std::vector<double>& offsets, CreateOffsetOptions* options);
  int CreateDragByTransformOperation(int transformType, Reference* reference);
  int CreateDragConicRhoOperation(const std::vector<int>& faces);
  int CreateDragEqualRelationsValueOperation(const std::vector<Relation*>& relations);
  int CreateDragLinearOperation(const Vec& point, const Vec& direction, const Vec& start);
  int CreateDragPlanarOperation(const Vec& point, const Vec& normal, const Vec& start);
  int CreateDragRelationOperation(Relation* relation);
  int CreateDragRotateOperation(const Vec& axisPoint, const Vec& axisDirection);
  int CreateDragScaleValueOperation(const std::vector<int>& entities, const Vec& centre);
  int CreateEditChamfersOperations(const std::vector<std::vector<ChamferDataUnit>>& chains);
  int CreateEditCircularFacePatternOperation(CircularPattern* pattern,
                                             const std::vector<QOR::EditFacePatternActionType>& actions,
                                             Spacing spacing);
  int CreateEditCircularPatternSpacingOperation(CircularPattern* pattern, Spacing spacing);
  int CreateEditCornersOperation(const std::vector<Corner*>& corners);
  int CreateEditFeaturesOperation(const std::vector<int>& faces);
  int CreateEditRectangularFacePatternOperation(RectangularPattern& pattern,
                                                const std::vector<QOR::EditFacePatternActionType>& xActions,
                                                const std::vector<QOR::EditFacePatternActionType>& yActions,
                                                Spacing xSpacing, Spacing ySpacing);
  int CreateEditRectangularPatternXSpacingOperation(RectangularPattern* pattern, Spacing spacing);
  int CreateEditRectangularPatternYSpacingOperation(RectangularPattern* pattern, Spacing spacing);
  int CreateEquivalenceClassOperation(EquivalenceClass* equivalenceClass);
  int CreateNewRelationOperation(Relation* relation);
  int CreateOffsetFacesOperation(const std::vector<int>& faces, OffsetFacesOptions* options, int offsetType,
                                 bool allowAdaptiveLift);
  int CreatePreviewConfigureOperation(const RefDefPair& seed);
  int CreateRadiateFacesOperation(const TagGroups& faces, const Vec& centre, const Dir& direction);
  int CreateRelationOperation();
  int CreateReplaceOperation(const std::vector<int>& faces, const std::vector<std::pair<int, QORBody>>& replacements,
                             const std::vector<int>& features, ReplaceOptions* options);
  int CreateTaperOperation(const std::vector<int>& faces, const TagGroups& edges, const std::vector<double>& angles,
                           const Vec& direction, TaperOptions* options);

  // Running. [OperationsManager.cpp]
  void AddSolverData(Solver& solver);
  bool AddLateSolverData(Solver& solver);
  QOR::ResultType DoOperations(Solver& solver);
  void SolveTrialStep(Solver& solver);  // a little on, and back again
  void SetNodesForBetweenStatusCheck(Solver& solver);
  bool ComputeSelectionSolveStatus(QOR::SolveStatus& status);
  bool IsAnyOperationDrivenByBonds() const;
  bool HaveValidRigidGroups() const;
  void AddVariableRelation(Relation* relation);
  void UpdateRelationValuesFromSolver(Solver& solver);
  double GetSolvedValue(Relation& relation, Solver& solver) const;  // that the relation gets afterwards
  bool AreDrivenEndsKept() const;                                   // whether what the edit drives is still there
  void ResetConfigure();
  void EndConfigure();  // once its solver has gone
  bool Reset();
  void Clear();
  void DropLostOperations();  // after a roll

  // Steps. 5: nothing staged that could take the value; 29: it is staged for something else.
  QOR::ResultType StepDragLinear(const Vec& position);
  QOR::ResultType StepDragByTransform(const KernelMatrix& transform);
  QOR::ResultType StepDragConicRho(const std::vector<double>& rhos);
  QOR::ResultType StepDragValue(double value);
  QOR::ResultType SetNewValueOfLastOperation(double value);
  QOR::ResultType StepDragScaleValue(double scale);
  QOR::ResultType StepDragOffsetValues(const std::vector<double>& offsets);
  QOR::ResultType StepDragRadiateValues(const std::vector<double>& first, const std::vector<double>& second);
  QOR::ResultType StepDragCircularFacePatternSpacing(CircularPattern& pattern, double spacing);
  QOR::ResultType StepDragRectangularFacePatternXSpacing(RectangularPattern& pattern, double spacing);
  QOR::ResultType StepDragRectangularFacePatternYSpacing(RectangularPattern& pattern, double spacing);
  QOR::ResultType StepDragRelationValue(Relation* relation, double value);

  // A step and its update in one.
  QOR::UpdateStatus DragLinear(const Vec& position, UpdateManager& update, QOR::ResultType& result);
  QOR::UpdateStatus DragByTransform(const KernelMatrix& transform, UpdateManager& update, QOR::ResultType& result);
  QOR::UpdateStatus DragRelationValue(double value, UpdateManager& update, QOR::ResultType& result);
  QOR::UpdateStatus DragPatternSpacing(UpdateManager& update, QOR::ResultType& result);

  // What all operations touch together. [OperationsManagerQueries.cpp]
  void GetSeedData(RefDefPairs& seeds) const;
  void GetSeedCPFs(std::vector<int>& features) const;
  bool GetBodies(std::set<QORBody>& bodies) const;  // false when one is not known
  void GetBlendData(std::set<int>& blends, std::set<int>& nonBlends) const;
  void GetBlendsForRadiusChangeBehaviourControl(std::vector<int>& blends) const;
  void GetPlatesChangingRadius(std::set<int>& plates) const;
  void GetNonBlendFaces(std::vector<int>& faces) const;
  void GetImpureOperationSeeds(std::set<int>& entities) const;
  RefDefPairSet GetRDPsWithOperationRigidity() const;
  void GetFixedRDPs(RefDefPairs& pairs) const;
  std::vector<RefDefPairs> GetAnchors() const;
  void GetFixedEntities(std::vector<int>& entities) const;
  bool GetReplacementData(std::vector<int>& rigidFeatures, std::vector<int>& faces,
                          std::vector<std::pair<int, QORBody>>& surfaces) const;
  // Whether one of some faces gets a plane or a sheet, on which there is no place for the others.
  bool FlattensAnyOf(const std::vector<int>& faces) const;
  int GenerateReplacementSurfaceForFace(int face) const;
  bool Repeat(const RepeatedFace& repeated) const;
  int GetChangeableRhoConics(RefDefPairSet& conics) const;
  QOR::StepFaceType GetStepFaceType() const;
  bool CheckRelation(Solver& solver, int& status, Relation* relation) const;
  bool IsAnyOperationReset() const;
  bool IsAnyOperationBlendRadiusFlagged() const;

  // Rigid groups.
  int GetRigidGroupRefDefPairs(RefDefPairs& pairs) const;
  RefDefPairSet GetRigidGroupRDPSet() const;
  bool IsInBodyLevelSet(int entity) const;
  bool AreInSameBodyLevelSet(int a, int b) const;
  int GetRelationOperationMultipleRigidGroupRDPArray(std::vector<RefDefPairs>& groups) const;

  // Seeds of one kind.
  int GetOffsetFacesSeedData(RefDefPairs& seeds) const;
  int GetShellThicknessSeedData(RefDefPairs& seeds) const;
  int GetDragConicRhoSeedData(RefDefPairs& seeds) const;
  int GetRadiateSeedData(std::vector<RefDefPairs>& groups) const;
  int GetDragScaleValueSeedData(RefDefPairSet& seeds);
  bool IsOffsetFacesSeed(int entity) const;
  bool IsShellThicknessSeed(int entity) const;
  bool IsRadiateSeed(int entity) const;
  bool IsDragScaleValueSeed(int entity);

  // Objects being made or changed.
  Relations GetRelationsAdded() const;
  bool IsUpdateOfAll() const;           // whether the edit is about relations and names none
  Relations GetRelationsMeant() const;  // these, or all where the edit names none
  Relations GetRelationsToChange() const;
  std::set<EquivalenceClass*, TaggedEntityPtrLessThan> GetEquivalenceClasses() const;
  int GetObjectsBeingAdded(std::vector<Relation*>& relations, std::vector<EquivalenceClass*>& classes) const;
  void GetOperationObjects(std::vector<TaggedEntity*>& objects) const;
  void GetRelationAndEquivalenceClassSeeds(RefDefPairs& seeds) const;
  bool IsRelationBeingChanged(const Relation* relation) const;
  bool IsRelationOrEquivalenceClassBeingAdded(const TaggedEntity* object) const;
  bool IsObjectOfOperation(int entity) const;
  double GetNewValueOfObject(const TaggedEntity* object, QOR::ResultType& result) const;

  // Single kinds.
  const RefDefPairSet& GetAdaptiveLiftPotentialTippingFaces();
  void GetConnectorNeutralFactors(std::vector<std::pair<int, double>>& factors) const;
  void GetEditedCorners(std::set<Corner*, TaggedEntityPtrLessThan>& corners) const;
  bool IsEntityBeingChanged(int entity) const;
  bool IsEntityBeingChangedInThickness(int entity, double& thickness) const;
  bool IsEntityBeingEditedAsBlend(int entity) const;
  bool IsEntityBeingEditedAsChamfer(int entity) const;
  bool HasOffsetData(int face) const;  // where the edit is one of offsets
  bool MovesLayer(int face) const;     // the same: by another thickness of its plate
  bool EditsListedFaces() const;       // the first one: their offset, thickness or pattern
  // The pattern that the first operation edits, and whether occurrences are added or removed. Null without.
  Pattern* GetEditedPattern(bool* hasActions = nullptr) const;
  bool IsFacePatternSpacingBeingEdited(Pattern* pattern) const;
  bool IsBlendInChangedOffsetRelation(int face) const;
  bool IsEntityInRelationBeingChanged(int entity) const;
  bool GetPositionalDragType(QOR::OperationType& type) const;
  void CalculateDominantPlateSides(ConfigureManagerBase& manager) const;
  void GetReplaceSurfaceParameters(std::set<int>& allSurfaces, std::set<int>& surfaces) const;
  void SetExtendedReplacementSurfaceData(int oldSurface, int extendingSurface) const;
  QOR::ResultType IsSymmetricShellThicknessDrag(bool& isSymmetric) const;
  QOR::ResultType GetPlanarDragPlaneNormals(Vec& normal1, Vec& normal2) const;
  double GetNewValueOfFace(int face, QOR::ResultType& result) const;
  void GetOperationEntities(std::vector<int>& entities) const;

  // Values of the first operation.
  QOR::ResultType GetDirection(Vec& direction) const;
  QOR::ResultType GetNewDragPosition(Vec& position) const;
  QOR::ResultType GetOperationPosition(Vec& position) const;
  QOR::ResultType GetStartPosition(Vec& position) const;
  QOR::ResultType GetDragScaleValue(double& scale) const;
  QOR::ResultType GetNewDragTransform(KernelMatrix& transform) const;

 private:
  // Making operations. That of an object which is being edited already is kept.
  int Stage(std::unique_ptr<Operation> operation, int objectTag = 0);
  template <class Kind, class... Arguments>
  int StageFor(const TaggedEntity* object, const Arguments&... arguments);
  int StageSpacing(Pattern* pattern, int direction, Spacing spacing);
  void AllowAdaptiveLift(int index, bool isAllowed);  // never with profiles

  QOR::ResultType StepSpacing(Pattern& pattern, int direction, double spacing);
  std::vector<OffsetFacesOperation*> GetStagedOffsets() const;         // several for sheets of several thicknesses
  int AppendSeeds(QOR::OperationType type, RefDefPairs& seeds) const;  // answers how many
  bool IsSeed(QOR::OperationType type, int entity) const;
  void ForgetConfigured();  // what the last configure has left here

  Interaction* const interaction_;
  Relations variableRelations_;  // the solver may change their values
  int lastMade_ = kNone;
  std::optional<RefDefPairSet> tippingFaces_;  // both filled at the first question
  std::optional<RefDefPairSet> dragScaleSeeds_;
};

}  // namespace VOVERAD019
