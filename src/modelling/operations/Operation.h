#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "adaptors/kernel/QORBody.h"
#include "geometry/Rot.h"
#include "host/Names.h"
#include "interaction/base/Orderings.h"
#include "interaction/base/RefDefBehaviourPair.h"

namespace VOVERAD019 {

class Bond;
class EntityGroup;
class FaceChangeOptions;
class FaceChanger;
class GeometryBase;
class GeometryChangeForUpdate;
class Interaction;
class ReferenceBase;
class Relation;
class Solver;
struct DimSysTransformData;
struct RepeatedFace;
struct Vec;

// What the user has asked for: one staged edit. It puts its moving group and its motion into the solver, takes the new
// value of each step, and answers what it touches. Most kinds answer only part of the questions; a value that a kind
// does not have gives result 5 and leaves the output alone.
class Operation {
 public:
  using RefDefPairs = std::vector<RefDefPair>;
  using RefDefPairSet = std::set<RefDefPair, RefDefPairLessThan>;

  virtual ~Operation();
  Operation(const Operation&) = delete;
  Operation& operator=(const Operation&) = delete;

  virtual QOR::OperationType GetType() const = 0;
  Interaction* GetInteraction() const { return interaction_; }

  // Configure.
  virtual void AddSolverData(Solver& solver, bool allSuitMultipleRigidGroups);
  virtual bool AddLateSolverData(Solver& solver);  // after the found data; false ends the configure
  virtual bool HasValidRigidGroups() const;
  // Fills one list of references for each group that moves by itself; false when there is but one.
  virtual bool IsSuitableForMultipleRigidGroups(std::vector<std::vector<ReferenceBase*>>& groups);
  virtual GeometryBase* MakeRigidGroupConstruction(Solver& solver, const std::vector<RefDefBehaviourPair>& items);
  virtual void ResetConfigure();  // forgets the solver of the last configure, and all steps
  virtual void EndConfigure();    // once that solver has gone: also deletes what it was given
  virtual bool Reset();           // false when the edit must be staged again

  // Solve.
  virtual void SetupForSolve(Solver& solver);
  // False: nothing to solve.
  virtual bool GetSolveParameters(bool& isDrag, DimSysTransformData& transform, bool& solveFlag, bool& useTransform);
  virtual bool IsDrivenByBonds() const;
  virtual void SetNodesForBetweenStatusCheck(Solver& solver);
  virtual bool ComputeSelectionSolveStatus(QOR::SolveStatus& status);
  virtual bool AreEndsKept() const;  // whether the changed model still has what it drives
  virtual bool CheckRelation(Solver& solver, int& status, Relation* relation);
  bool SolveSystem(Solver& solver);  // whether the system is solved afterwards

  // Steps and values.
  virtual QOR::ResultType StepDragLinear(const Vec& position);
  virtual QOR::ResultType StepDragByTransform(const KernelMatrix& transform);
  virtual QOR::ResultType StepDragConicRho(const std::vector<double>& rhos);
  virtual QOR::ResultType SetNewValue(double value);
  virtual QOR::ResultType GetNewValue(double& value) const;
  virtual QOR::ResultType GetNewDragPosition(Vec& position) const;
  virtual QOR::ResultType GetNewDragTransform(KernelMatrix& transform) const;
  virtual QOR::ResultType GetDirection(Vec& direction) const;
  virtual QOR::ResultType GetStartPosition(Vec& position) const;
  virtual QOR::ResultType GetPosition(Vec& position) const;

  // What it touches; all append or insert.
  virtual void GetSeedData(RefDefPairs& seeds) = 0;
  virtual bool GetOperationFaces(std::vector<int>& faces);  // false when it changes none by name
  virtual void GetSeedCPFs(std::vector<int>& features);
  virtual bool GetBodies(std::set<QORBody>& bodies);  // false when the kernel does not tell one of them
  virtual void GetFixedRDPs(RefDefPairs& pairs);
  // What stays when nothing else holds the solution in place, each group whole. The first has the first say.
  virtual std::vector<RefDefPairs> GetAnchors() const;
  virtual void GetRDPsWithOperationRigidity(RefDefPairSet& pairs);
  virtual void GetImpureOperationSeeds(std::set<int>& entities);
  virtual int GetChangeableRhoConics(RefDefPairSet& conics);
  virtual void GetPlatesChangingRadius(std::set<int>& plates);

  // Blends.
  virtual void GetBlendData(std::set<int>& blends, std::set<int>& nonBlends);
  virtual void GetNonBlendFaces(std::vector<int>& faces);
  virtual bool IsEntityBeingEditedAsBlend(int entity) const;
  virtual void GetBlendsForRadiusChangeBehaviourControl(std::vector<int>& blends);

  // What it does itself to an edge of a profile that it names, or to a corner between such edges. No change where the
  // solver moves them, and none at all for what only a face can do.
  virtual std::optional<GeometryChangeForUpdate> GetProfileChange(int entity) const;

  // Face change.
  // Says what its own faces do; all others follow. Unless a kind says it, its seeds go where the solver has put them.
  // False when one of them cannot change.
  virtual bool AddFaceChanges(FaceChanger& changer);
  // What it does to the faces that a relation or a class ties together, also where edges move without faces.
  virtual bool AddTiedFaceChanges(FaceChanger& changer);
  virtual bool GetReplacementData(std::vector<int>& rigidFeatures, std::vector<int>& faces,
                                  std::vector<std::pair<int, QORBody>>& surfaces);
  virtual int GenerateReplacementSurfaceForFace(int face);
  // Does until the next configure to the copy what it does to the face, and lets it follow that. False when it cannot,
  // or does something else to the copy.
  virtual bool Repeat(const RepeatedFace& repeated);
  virtual void SetUpFaceChangeOptions(FaceChangeOptions& options);
  virtual QOR::StepFaceType GetStepFaceType() const;

  // The group that moves with the selection, and its neighbours under adaptive lift.
  EntityGroup* GetRigidGroup() const { return rigidGroup_; }
  std::vector<EntityGroup*> GetMultipleRigidGroups() const { return multipleRigidGroups_; }
  bool UseAdaptiveLiftMode();
  void SetAdaptiveLiftAllowed(bool isAllowed) { isAdaptiveLiftAllowed_ = isAllowed; }
  const RefDefPairSet& GetAdaptiveLiftPotentialTippingFaces() const { return lift_.potentialTippingFaces; }
  bool IsReset() const { return isReset_; }
  bool IsBlendRadiusFlagged() const { return isBlendRadiusFlagged_; }

 protected:
  explicit Operation(Interaction* interaction);

  bool MakeRigidGroupFromSelection(Solver& solver, bool useConstruction);
  bool GetAdaptiveLiftSeedData(RefDefPairs& seeds);
  bool IsAdaptiveLiftSeedEntity(int entity);
  bool MakeAdaptiveLiftConstructions(Solver& solver, EntityGroup* group);
  bool MakeAdaptiveLiftConstructionsForGroups(Solver& solver);

  // As the last configure has found them.
  struct AdaptiveLift {
    RefDefPairs neighbourSeeds;  // in the order of finding
    RefDefPairSet potentialTippingFaces;
  };

  Interaction* const interaction_;
  EntityGroup* rigidGroup_ = nullptr;
  std::vector<EntityGroup*> multipleRigidGroups_;
  std::set<int> multipleRigidGroupEntities_;
  AdaptiveLift lift_;
  bool isAdaptiveLiftAllowed_ = false;
  bool isReset_ = false;
  bool isBlendRadiusFlagged_ = false;
};

}  // namespace VOVERAD019
