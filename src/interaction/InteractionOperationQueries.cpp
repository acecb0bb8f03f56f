/*
 * Answers questions about the staged operations without changing them: which faces, connectors,
 * equivalence classes and patterns they concern. Most answers come from the operations manager and
 * depend on the type of the first operation; those on replaced faces and notch blends come from
 * the update manager, and are false while there is none.
 */
#include <algorithm>

#include "features/patterns/Pattern.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "update/UpdateManager.h"

namespace VOVERAD019 {
namespace {

// A pattern whose occurrences are patterns is edited through these.
std::vector<Pattern*> ExpandToSiblings(Pattern* pattern) {
  // A pattern without structure parents stands for itself. Otherwise the parents' members take its
  // place, and the result can be empty if none of them is a pattern.
  if (pattern->GetStructureObjectParents().empty()) return {pattern};
  std::vector<Pattern*> patterns;
  for (const StructureObject* const parent : pattern->GetStructureObjectParents()) {
    for (const std::vector<Object*>& members : parent->GetStructureMembers()) {
      // Only an entry that holds exactly one object, and that a pattern, counts; an entry with two
      // objects is skipped.
      auto* const member = members.size() == 1 ? dynamic_cast<Pattern*>(members.front()) : nullptr;
      if (member) patterns.push_back(member);
    }
  }
  return patterns;
}

}  // namespace

QOR::OperationType Interaction::GetOperationType() const { return operationsManager_->GetFirstOperationType(); }

bool Interaction::GetOperationNeutralFactorConnectors(std::vector<int>& connectors) const {
  std::vector<std::pair<int, double>> factors;
  if (IsOperationSet()) operationsManager_->GetConnectorNeutralFactors(factors);
  // Connectors are added to what the vector already holds, and the return value looks at the whole
  // vector. It speaks for the operations alone only if the vector came in empty.
  for (const auto& [connector, factor] : factors) connectors.push_back(connector);
  return !connectors.empty();
}

bool Interaction::IsFaceInOffsetOperation(int face) const {
  const QOR::OperationType type = GetOperationType();
  // The type is tested first, so offset data are looked up only for the two thickness operations.
  return (type == QOR::OperationTypeDragShellThickness || type == QOR::OperationTypeChangeSheetMetalThickness) &&
         operationsManager_->HasOffsetData(face);
}

bool Interaction::IsEquivalenceClassUsedInOperation(EquivalenceClass* equivalenceClass) const {
  return IsOperationSet() && operationsManager_->GetEquivalenceClasses().contains(equivalenceClass);
}

bool Interaction::IsFaceBeingReplaced(int face) const {
  // Replacement is known only once a configure has finished; before that the answer is no.
  return updateManager_ && updateManager_->IsConfigured() && updateManager_->IsBeingReplaced(face);
}

bool Interaction::IsTemporaryNotchBlendLabelled(int face) const {
  return updateManager_ && updateManager_->ContainsTemporaryNotchBlendLabel(face);
}

std::vector<Pattern*> Interaction::GetPatternsOfEditFacePatternOperation(OperationsManager* operations) const {
  if (!operations || operations->GetFirstOperationType() != QOR::OperationTypeEditFacePattern) return {};
  bool hasActions = false;
  Pattern* const pattern = operations->GetEditedPattern(&hasActions);
  // Without actions the edit leaves the patterns as they are, and the list is empty.
  return hasActions ? ExpandToSiblings(pattern) : std::vector<Pattern*>();
}

std::vector<Pattern*> Interaction::GetPatternsOfSpacingOperation(OperationsManager* operations) const {
  const QOR::OperationType type = operations ? operations->GetFirstOperationType() : QOR::OperationTypeNone;
  if (type != QOR::OperationTypeEditFacePattern && type != QOR::OperationTypeDragRectangularFacePatternXSpacing &&
      type != QOR::OperationTypeDragRectangularFacePatternYSpacing) {
    return {};
  }
  Pattern* const pattern = operations->GetEditedPattern();
  // Siblings matter here only for rigid occurrences with fixed spacing. A missing pattern gives an
  // empty list as well.
  const bool isFixed = pattern && pattern->GetRigidOccurrences() &&
                       pattern->GetSpacingBehaviour(nullptr) == QOR::FacePatternSpacingBehaviourTypeFixed;
  return isFixed ? ExpandToSiblings(pattern) : std::vector<Pattern*>();
}

}  // namespace VOVERAD019
