/*
 * Keeps what movable nodes have in common: their status in the library, the nodes that depend on
 * them and a record of how they moved. Status questions go to the library while the node has a
 * handle, and otherwise get a default answer. Movement is fetched when somebody asks, at most once
 * per evaluation, and is forgotten on removal or roll back.
 */
#include "solver/dimsys/GNode.h"

#include <utility>

#include "host/Enums.h"
#include "solver/dimsys/DimSys.h"

namespace VOVERAD019 {

GNode::GNode(DimSys& dimSys, void* quaSenNode) : Node(dimSys, quaSenNode) {}

GNode::~GNode() = default;

// Dependents leave before the node they were made on. The list is emptied before the loop, so
// calls that come back here do not disturb it, and a dependent must be registered again after
// being re-added.
void GNode::RemoveFromQuaSen() {
  for (GNode* dependent : std::exchange(dependents_, {})) dependent->RemoveFromQuaSen();
  ResetTransitions();
  Node::RemoveFromQuaSen();
}

// A node that the library has reached counts as configured even while its status is unknown.
bool GNode::IsConfigured() {
  DimSysGNodeStatus status;
  return IsReached() || (GetGStatus(status) && status != DimSysGNodeStatusUnknown);
}

void GNode::RollToInitial() { ResetTransitions(); }

std::string GNode::ToString() const { return "GNode"; }

// The library call is not told the wanted state, so it is made only when the present state
// differs.
void GNode::Fix(bool fix) {
  if (DoesQuaSenNodeExist() && fix != IsFixed()) GetDimSys().Fix(this);
}

bool GNode::AddSupports() { return true; }

bool GNode::AddDirectConditions() { return true; }

bool GNode::IsFixed() const {
  DimSysGNodeStatus status;
  return GetGStatus(status) && status == DimSysGNodeStatusFixed;
}

bool GNode::GetGStatus(DimSysGNodeStatus& status) const {
  status = DoesQuaSenNodeExist() ? GetDimSys().GetStatus(this) : DimSysGNodeStatusUnknown;
  return DoesQuaSenNodeExist();
}

bool GNode::IsReached() const { return DoesQuaSenNodeExist() && GetDimSys().IsReached(this); }

DimSysFreedomExcitationStatus GNode::GetExcitationStatus() const {
  return DoesQuaSenNodeExist() ? GetDimSys().GetExcitationStatus(this) : DimSysFreedomExcitationStatusNotReached;
}

bool GNode::IsAbleToMove(bool* configured) {
  if (configured) *configured = IsConfigured();
  const DimSysFreedomExcitationStatus status = GetExcitationStatus();
  return status == DimSysFreedomExcitationStatusDetermined || status == DimSysFreedomExcitationStatusFree;
}

// The solve status is only ever made worse, never reset, so one variable can be passed through
// many nodes. Over-defined nodes, for instance, set it to not solved.
bool GNode::UpdateInputStatus(QOR::SolveStatus& solveStatus) const {
  DimSysGNodeStatus status;
  if (!GetGStatus(status) || status == DimSysGNodeStatusUnknown) return false;
  const bool isGood = status == DimSysGNodeStatusFixed || status == DimSysGNodeStatusWellDefined ||
                      status == DimSysGNodeStatusUnderDefined;
  if (!isGood) solveStatus = QOR::SolveStatusNotSolved;
  return true;
}

bool GNode::GetQuaSenChange(Transition& change) {
  if (!DoesQuaSenNodeExist()) return false;
  UpdateTransitions();
  change = transitions_.GetDeltaTransition();
  return true;
}

// The set is asked only if the node itself shows no change, and it asks its own set in turn.
bool GNode::HasQuaSenChanged() {
  UpdateTransitions();
  if (!transitions_.IsNone()) return true;
  GNode* const set = DoesQuaSenNodeExist() ? GetDimSys().GetSetOfG(this) : nullptr;
  return set && set->HasQuaSenChanged();
}

Transition GNode::GetTotalTransitions() {
  UpdateTransitions();
  return transitions_.GetTotalTransitions();
}

void GNode::ResetTransitions() {
  transitions_.Reset();
  evaluation_ = 0;
}

// Recording one evaluation twice would count its change twice in the total. If the count is still
// 4 after evaluation 4 was recorded, this returns at once. The handle is tested first, so that a
// node outside the library does not mark an evaluation as seen.
void GNode::UpdateTransitions() {
  const unsigned last = GetDimSys().CountEvaluations();
  if (!DoesQuaSenNodeExist() || std::exchange(evaluation_, last) == last) return;
  transitions_.RecordDeltaTransition(GetDimSys().GetTransition(this));
}

}  // namespace VOVERAD019
