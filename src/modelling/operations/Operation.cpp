/*
 * Supplies the default answers of an operation and the steps that kinds share: making the moving
 * group from the selection, running the solve and reporting what is touched. A configure fills
 * rigidGroup_, multipleRigidGroups_ and lift_, and the later questions about seeds, rigidity and
 * solve status read them. ResetConfigure empties these again, so a question asked afterwards finds
 * no group. Most of the defaults do nothing or refuse, and leave their output arguments alone,
 * which lets callers set their own starting values first.
 */
#include "modelling/operations/Operation.h"

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/SelectionManager.h"
#include "modelling/FaceChanger.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/dimsys/DimSysRecords.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

Operation::Operation(Interaction* interaction) : interaction_(interaction) {}
Operation::~Operation() = default;

void Operation::AddSolverData(Solver&, bool) {}
bool Operation::AddLateSolverData(Solver&) { return true; }
bool Operation::HasValidRigidGroups() const { return true; }
bool Operation::AreEndsKept() const { return true; }
// Leaves the list empty and refuses, so with an empty selection UseAdaptiveLiftMode fails for a
// kind that does not override this.
bool Operation::IsSuitableForMultipleRigidGroups(std::vector<std::vector<ReferenceBase*>>&) { return false; }
GeometryBase* Operation::MakeRigidGroupConstruction(Solver&, const std::vector<RefDefBehaviourPair>&) {
  return nullptr;
}
// Drops the pointers without deleting the groups, which come from the solver. The three flags of
// the operation, such as isAdaptiveLiftAllowed_, keep their values.
void Operation::ResetConfigure() {
  rigidGroup_ = nullptr;
  multipleRigidGroups_.clear();
  multipleRigidGroupEntities_.clear();
  lift_ = {};
}
// The call is virtual, so what a kind forgets in its own ResetConfigure is forgotten here too; the
// same goes for Reset.
void Operation::EndConfigure() { ResetConfigure(); }
bool Operation::Reset() {
  ResetConfigure();
  return true;
}

void Operation::SetupForSolve(Solver&) {}
bool Operation::GetSolveParameters(bool&, DimSysTransformData&, bool&, bool&) { return true; }
bool Operation::IsDrivenByBonds() const { return false; }
void Operation::SetNodesForBetweenStatusCheck(Solver&) {}
bool Operation::CheckRelation(Solver&, int&, Relation*) { return false; }

// Every value is one that a kind may have.
QOR::ResultType Operation::StepDragLinear(const Vec&) { return QOR::ResultTypeFailed; }
QOR::ResultType Operation::StepDragByTransform(const KernelMatrix&) { return QOR::ResultTypeFailed; }
QOR::ResultType Operation::StepDragConicRho(const std::vector<double>&) { return QOR::ResultTypeFailed; }
QOR::ResultType Operation::SetNewValue(double) { return QOR::ResultTypeFailed; }
QOR::ResultType Operation::GetNewValue(double&) const { return QOR::ResultTypeFailed; }
QOR::ResultType Operation::GetNewDragPosition(Vec&) const { return QOR::ResultTypeFailed; }
QOR::ResultType Operation::GetNewDragTransform(KernelMatrix&) const { return QOR::ResultTypeFailed; }
QOR::ResultType Operation::GetDirection(Vec&) const { return QOR::ResultTypeFailed; }
QOR::ResultType Operation::GetStartPosition(Vec&) const { return QOR::ResultTypeFailed; }
QOR::ResultType Operation::GetPosition(Vec&) const { return QOR::ResultTypeFailed; }

bool Operation::GetOperationFaces(std::vector<int>&) { return false; }
void Operation::GetSeedCPFs(std::vector<int>&) {}
void Operation::GetFixedRDPs(RefDefPairs&) {}

std::vector<Operation::RefDefPairs> Operation::GetAnchors() const { return {}; }
int Operation::GetChangeableRhoConics(RefDefPairSet&) { return 0; }
void Operation::GetPlatesChangingRadius(std::set<int>&) {}
void Operation::GetBlendData(std::set<int>&, std::set<int>&) {}
void Operation::GetNonBlendFaces(std::vector<int>&) {}
bool Operation::IsEntityBeingEditedAsBlend(int) const { return false; }
void Operation::GetBlendsForRadiusChangeBehaviourControl(std::vector<int>&) {}
// Gives a default change, not an empty optional: callers can tell "nothing done here" from "only a
// face can tell".
std::optional<GeometryChangeForUpdate> Operation::GetProfileChange(int) const { return GeometryChangeForUpdate(); }
// The seeds go first; when one of them cannot change, the tied faces are not asked for at all.
bool Operation::AddFaceChanges(FaceChanger& changer) {
  return changer.AddSolvedSeedChanges(*this) && AddTiedFaceChanges(changer);
}
bool Operation::AddTiedFaceChanges(FaceChanger&) { return true; }
bool Operation::GetReplacementData(std::vector<int>&, std::vector<int>&, std::vector<std::pair<int, QORBody>>&) {
  return true;
}
int Operation::GenerateReplacementSurfaceForFace(int) { return 0; }
bool Operation::Repeat(const RepeatedFace&) { return false; }
void Operation::SetUpFaceChangeOptions(FaceChangeOptions&) {}
QOR::StepFaceType Operation::GetStepFaceType() const { return QOR::StepFaceOff; }

// A seed without a body makes the answer false only when it is topology; other entities without
// one are passed over. The loop goes on after a failure, so the set still receives the bodies of
// the remaining seeds.
bool Operation::GetBodies(std::set<QORBody>& bodies) {
  RefDefPairs seeds;
  GetSeedData(seeds);
  bool isComplete = true;
  for (const RefDefPair& seed : seeds) {
    const QORBody body = interaction_->EntityGetParentBody(seed.entity);
    if (body.IsNotNull()) {
      bodies.insert(body);
    } else if (interaction_->GetBXUtils().EntityIsTopology(seed.entity)) {
      isComplete = false;
    }
  }
  return isComplete;
}

// Reads the single group only; the members of multipleRigidGroups_ are not added here.
void Operation::GetRDPsWithOperationRigidity(RefDefPairSet& pairs) {
  if (rigidGroup_) pairs.insert(rigidGroup_->GetRefDefPairs().begin(), rigidGroup_->GetRefDefPairs().end());
}

void Operation::GetImpureOperationSeeds(std::set<int>& entities) {
  if (!rigidGroup_) return;
  for (const RefDefPair& pair : rigidGroup_->GetRefDefPairs()) entities.insert(pair.entity);
}

// The single group has the first say, and any status of it but NotSolved ends the search.
// Otherwise the several groups are asked in turn, each overwriting the status of the one before,
// until one is unknown or Unset. The result is thus that of the last group asked, not a merged
// one. Without groups it is false with NotSolved.
bool Operation::ComputeSelectionSolveStatus(QOR::SolveStatus& status) {
  status = QOR::SolveStatusNotSolved;
  bool isKnown = false;
  if (rigidGroup_) {
    isKnown = rigidGroup_->ComputeSolveStatus(interaction_, status);
    if (status != QOR::SolveStatusNotSolved) return isKnown;
  }
  for (const EntityGroup* const group : multipleRigidGroups_) {
    isKnown = group->ComputeSolveStatus(interaction_, status);
    if (!isKnown || status == QOR::SolveStatusUnset) break;
  }
  return isKnown;
}

// The starting values matter, because the default GetSolveParameters succeeds without setting
// them: the solver then gets no transform and a false full flag. The transform is passed on only
// if the kind asks for it.
bool Operation::SolveSystem(Solver& solver) {
  bool isDrag = true, isFull = false, usesTransform = false;
  DimSysTransformData transform;
  if (!GetSolveParameters(isDrag, transform, isFull, usesTransform)) return false;
  return solver.SolveSystem(usesTransform ? &transform : nullptr, isFull) == SolvedStatus::Solved;
}

bool Operation::MakeRigidGroupFromSelection(Solver& solver, bool useConstruction) {
  SelectionManager& selection = interaction_->GetSelectionManager();
  const std::vector<Reference*> references = selection.GetFilteredSelectedReferences();
  RefDefPairs additional = selection.GetAdditionalRDPsToBeIncludedInSelection();
  if (interaction_->GetOperationDetachMode() == QOR::OperationDetachMode{}) {
    BXUtils& kernel = interaction_->GetBXUtils();
    for (const Reference* const reference : references) {
      int curve = reference->GetEntityTag();
      // Walks down a chain of offset curves, with curve as both input and output. If 30 is offset
      // from 20 and 20 from 10, selecting 30 adds 20 and then 10; 30 itself is already among the
      // references.
      while (kernel.EntityIsLabelledOffsetCurve(curve) && kernel.OffsetCurveGetBaseEntity(curve, curve)) {
        additional.push_back({curve, nullptr});
      }
    }
  }
  std::vector<RefDefBehaviourPair> members = Reference::GetRefDefBehaviourPairs(references);
  for (const RefDefPair& pair : additional) members.push_back({pair, QOR::ReferenceBehaviourModelling});

  GeometryBase* const construction = useConstruction ? MakeRigidGroupConstruction(solver, members) : nullptr;
  rigidGroup_ = solver.MakeEntityGroup(members, false, construction, nullptr);
  // The group must exist before this, since the lift constructions start from it. Both lists are
  // cleared first so that a second call does not add to the finds of the first.
  if (rigidGroup_ && interaction_->GetProfiles().empty() && UseAdaptiveLiftMode()) {
    lift_.neighbourSeeds.clear();
    lift_.potentialTippingFaces.clear();
    if (!interaction_->IsSelectionEmpty()) MakeAdaptiveLiftConstructions(solver, rigidGroup_);
  }
  return rigidGroup_ != nullptr;
}

// An empty selection passes only for a kind that moves several groups; the groups it lists are
// thrown away here. The allowance, the mode of the interaction and step faces being off must then
// all agree.
bool Operation::UseAdaptiveLiftMode() {
  if (!interaction_) return false;
  if (interaction_->IsSelectionEmpty()) {
    std::vector<std::vector<ReferenceBase*>> groups;
    if (!IsSuitableForMultipleRigidGroups(groups)) return false;
  }
  return isAdaptiveLiftAllowed_ && interaction_->GetAdaptiveLiftMode() &&
         interaction_->GetStepFaceTypeDragging() == QOR::StepFaceOff;
}

// False leaves the seeds untouched; true may still add none, when no neighbours were found.
bool Operation::GetAdaptiveLiftSeedData(RefDefPairs& seeds) {
  if (!UseAdaptiveLiftMode()) return false;
  seeds.insert(seeds.end(), lift_.neighbourSeeds.begin(), lift_.neighbourSeeds.end());
  return true;
}

}  // namespace VOVERAD019
