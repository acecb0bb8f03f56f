// What became of a relation after the configure and after a solve.

#include <algorithm>

#include "host/Enums.h"
#include "interaction/Reference.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"
#include "solver/EntityGroup.h"
#include "solver/Solver.h"
#include "solver/SolverRelation.h"
#include "solver/dimsys/Bond.h"
#include "solver/dimsys/DimSys.h"
#include "solver/dimsys/DimSysUtils.h"
#include "solver/geometry/GeometryBase.h"
#include "solver/nodes/LinearEquation.h"

namespace VOVERAD019 {

// The return value says whether the answer is known, and the parameter what it is, so a caller
// must look at both. A fixed relation is judged by its references, a rigid one by its groups, any
// other by its bonds.
bool SolverRelation::IsConfigured(bool& configured) const {
  configured = false;
  if (relation_.GetRelationType() == QOR::RelationTypeFixed) return IsAnyFixedConfigured(configured);
  if (IsRigid()) {
    // Only the first group is asked. Without groups the answer is known and stays false, as
    // HasBetweenFixedEnd finds nothing either.
    if (!entityGroups_.empty() && !entityGroups_.front()->IsConfigured(configured)) return false;
    configured = configured || HasBetweenFixedEnd();
    return true;
  }
  const auto isInLibrary = [](const Bond* bond) { return bond->DoesQuaSenNodeExist(); };
  // Each bond must be in the library before one may be asked, yet one configured bond is enough.
  // Of three bonds with one configured the answer is true; with one of the three not in the
  // library it is unknown.
  if (bonds_.empty() || !std::ranges::all_of(bonds_, isInLibrary)) return false;
  configured = std::ranges::any_of(bonds_, &Bond::IsConfigured);
  return true;
}

// Adds to what the caller passes, so that has to start as false. One configured reference settles
// the value, but the walk goes on, since a later reference without a geometry still makes the
// answer unknown.
bool SolverRelation::IsAnyFixedConfigured(bool& configured) const {
  for (ReferenceBase* const reference : relation_.GetReferences()) {
    GeometryBase* const geometry = FindReferenceGeometry(reference, true);
    if (!geometry) return false;
    configured = configured || geometry->IsConfigured() || solver_.IsEndOfBetweenFixedDNodesToCheck(geometry);
  }
  return true;
}

GeometryBase* SolverRelation::FindReferenceGeometry(ReferenceBase* reference, bool anyOwner) const {
  // A construction geometry for the subtype of the reference goes before the geometry of the
  // entity itself.
  GeometryBase* const part = solver_.GetConstructionGeometryForReference(reference, GetSubtype(reference));
  return part ? part : solver_.FindGeometry(reference, anyOwner);
}

bool SolverRelation::HasBetweenFixedEnd() const {
  return std::ranges::any_of(entityGroups_, [this](const EntityGroup* group) {
    return std::ranges::any_of(group->GetGeometries(), [this](GeometryBase* geometry) {
      return solver_.IsEndOfBetweenFixedDNodesToCheck(geometry);
    });
  });
}

// SolveStatusUnset stands for nothing found amiss. Starting from NotSolved keeps an early return,
// such as that of a rigid relation without groups, from looking solved.
bool SolverRelation::ComputeSolveStatus(QOR::SolveStatus& status) const {
  status = QOR::SolveStatusNotSolved;
  if (relation_.GetRelationType() == QOR::RelationTypeFixed) return ComputeStatusOfFixed(status);
  return IsRigid() ? ComputeStatusOfGroups(status) : ComputeStatusOfBonds(status);
}

// There are no bonds to ask, so the geometries of the active references are handed over in their
// place. One that is missing, or has no node in the library, ends it with NotSolved.
bool SolverRelation::ComputeStatusOfFixed(QOR::SolveStatus& status) const {
  std::vector<GNode*> geometries, chosen;
  std::vector<Bond*> bonds;
  for (ReferenceBase* const reference : GetActiveReferences()) {
    GeometryBase* const geometry = FindReferenceGeometry(reference, false);
    if (!geometry || !geometry->DoesQuaSenNodeExist()) return false;
    geometries.push_back(geometry);
  }
  status = QOR::SolveStatusUnset;
  // The first call fills the lists that the second one reads, so their order matters.
  if (!solver_.ExtractNodesForSolveStatus({}, geometries, bonds, chosen, status, false) ||
      !solver_.ExtractSolveStatusFromInputStatus(bonds, chosen, status, false)) {
    return false;
  }
  if (std::ranges::all_of(chosen, [](const GNode* geometry) { return geometry->IsFixed(); })) return true;
  status = QOR::SolveStatusNotSolved;
  return false;
}

bool SolverRelation::ComputeStatusOfGroups(QOR::SolveStatus& status) const {
  if (entityGroups_.empty()) return false;
  // The walk stops at the first group that fails or reports something, and its status is what
  // remains. If the second of three groups reports NotSolved, the third is not asked.
  const bool isSolved = std::ranges::all_of(entityGroups_, [&](const EntityGroup* group) {
    return group->ComputeSolveStatus(solver_.GetInteraction(), status) && status == QOR::SolveStatusUnset;
  });
  // Groups that nothing drives have an answer all the same: what was to drive them could not.
  const bool isDriven = solver_.GetVRMConfigureResult() != DimSysConfigureResultNoDrivingDimension;
  if (isSolved || isDriven || !HasBetweenFixedEnd()) return isSolved;
  status = QOR::SolveStatusNotSolved;
  return true;
}

// The bonds are judged first. A length equation, if there is one, is then asked on top and may
// still change the status.
bool SolverRelation::ComputeStatusOfBonds(QOR::SolveStatus& status) const {
  status = QOR::SolveStatusUnset;
  std::vector<Bond*> chosen;
  std::vector<GNode*> geometries;
  const bool isKnown =
      solver_.ExtractNodesForSolveStatus({bonds_.begin(), bonds_.end()}, {}, chosen, geometries, status, false) &&
      solver_.ExtractSolveStatusFromInputStatus(chosen, geometries, status, false);
  if (!isKnown || !lengthEquation_) return isKnown;
  const DimSysDNodeStatus found = solver_.GetDimSys().GetEquationStatus(lengthEquation_);
  if (!DimSysUtils::UpdateSolveStatusFromDStatus(found, status)) return false;
  // Only a status that is still Unset is replaced, so an earlier finding is not lost.
  if (status == QOR::SolveStatusUnset && HasCollapsedLengthTerm()) status = QOR::SolveStatusNotSolved;
  return true;
}

// Of a chain of edges only the sum of their lengths.
std::vector<Node*> SolverRelation::GetHeldNodes() const {
  if (lengthEquation_) return {lengthEquation_};
  return {bonds_.begin(), bonds_.end()};
}

// One of the edges has shrunk to nothing.
bool SolverRelation::HasCollapsedLengthTerm() const {
  // A sum with a single term does not count here, even if its value is below the tolerance.
  return lengthEquation_ && lengthEquation_->GetNumTerms() >= 2 && lengthEquation_->HasVNodeValueBelowTolerance();
}

// The others keep help data instead.
bool SolverRelation::IsValueReadBackAfterSolve() const { return !TraitsOf(relation_.GetRelationType()).keepsHelpData; }

}  // namespace VOVERAD019
