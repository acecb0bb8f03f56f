// What a relation becomes in the constraint model, and how its value changes there.

#include "solver/SolverRelation.h"

#include <numbers>

#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/dimsys/EqualDistanceConstraint.h"
#include "solver/dimsys/EqualDistanceValue.h"
#include "solver/dimsys/TypedBond.h"
#include "solver/nodes/LinearEquation.h"

namespace VOVERAD019 {

// Only stores what it is given. The bonds come from Build, which Create calls once the symmetric
// pairs are in place.
SolverRelation::SolverRelation(Solver& solver, Relation& relation, bool asRigidGroups)
    : solver_(solver), relation_(relation), asRigidGroups_(asRigidGroups) {}

// Gives null when the build fails, and the solver then holds a result other than success.
std::unique_ptr<SolverRelation> SolverRelation::Create(Solver& solver, Relation& relation, bool asRigidGroups,
                                                       const EntityPairs* symmetricPairs) {
  std::unique_ptr<SolverRelation> made(new SolverRelation(solver, relation, asRigidGroups));
  if (symmetricPairs) made->symmetricPairs_ = *symmetricPairs;
  if (made->Build()) return made;
  // A reason that Build has already set, such as inconsistent boundary references, is kept. Only a
  // failure without one gets the general result.
  if (solver.GetSolverResult() == QOR::ResultTypeSuccess) solver.SetSolveResult(QOR::ResultTypeNotAllowed);
  return nullptr;
}

bool SolverRelation::IsRigid() const {
  const QOR::RelationType type = relation_.GetRelationType();
  return asRigidGroups_ || type == QOR::RelationTypeRigid || type == QOR::RelationTypeScalable;
}

bool SolverRelation::Build() {
  // A relation without references succeeds with no bonds, which is why the methods below test for
  // an empty list first.
  if (relation_.GetReferences().empty()) return true;
  if (!relation_.BoundaryReferencesAreConsistent()) {
    solver_.SetSolveResult(QOR::ResultTypeBoundaryReferencesInconsistent);
    return false;
  }
  // This comes before the switch, so a relation made with asRigidGroups gets entity groups
  // whatever its type: an offset then gets no offset bonds.
  if (IsRigid()) return AddEntityGroups();

  switch (relation_.GetRelationType()) {
    case QOR::RelationTypeSimilar:
      return AddSimilarBonds();
    case QOR::RelationTypeCoPlanar:
      return AddCoplanarBonds();
    case QOR::RelationTypeCoPlaxis:
      return AddCoplaxisBonds();
    case QOR::RelationTypeTangent:
      // Bonds to the references are tried only when the tangency at an edge could not be made.
      return AddTangentAtEdgeBonds() || AddReferenceBonds();
    case QOR::RelationTypeFixed:
      return solver_.FixReferences(GetActiveReferences(), &relation_);
    case QOR::RelationTypeLength:
      return AddLengthBonds();
    case QOR::RelationTypeEqualLength:
      return AddEqualLengthBonds();
    case QOR::RelationTypeOffset:
      return relation_.IsLoopOffsetRelation() ? AddLoopOffsetBonds() : AddOffsetBonds();
    default:  // a single bond
      return AddReferenceBonds();
  }
}

// Without those that are relaxed from the relation.
std::vector<ReferenceBase*> SolverRelation::GetActiveReferences() const {
  // This is a copy, so erasing from it leaves the relation's own list whole.
  std::vector<ReferenceBase*> active = relation_.GetReferences();
  std::erase_if(active, [this](const ReferenceBase* reference) { return IsRelaxed(reference); });
  return active;
}

bool SolverRelation::IsRelaxed(const ReferenceBase* reference) const {
  return BaseOf(relation_.GetInteraction())->GetFoundDataManager().IsMembershipRelaxed(reference, &relation_);
}

// Zero also stands for having no value, so a caller cannot tell it from a real value of zero. A
// length is read from its equation alone, even if there are bonds too.
double SolverRelation::GetValue() const {
  if (relation_.GetRelationType() == QOR::RelationTypeLength) {
    return lengthEquation_ ? lengthEquation_->GetConstantValue() : 0;
  }
  double value = 0;
  return !bonds_.empty() && bonds_.front()->GetValue(value) ? value : 0;
}

// A relation of several bonds keeps its value in the first, when it has one.
bool SolverRelation::SetValue(double value) {
  const QOR::RelationType type = relation_.GetRelationType();
  // A length may have both an equation and a bond, so the method goes on after this and does not
  // return.
  if (type == QOR::RelationTypeLength && lengthEquation_) lengthEquation_->SetConstantValue(value);
  if (bonds_.empty()) return true;
  Bond* const main = bonds_.front();
  if (dynamic_cast<EqualDistanceValue*>(main)) return main->SetValue(value);
  DimSysDType bondType{};
  if (type == QOR::RelationTypeLength && main->GetDType(bondType) && bondType == DimSysDTypeRadius) {
    // A length of 31.4 becomes a radius of about 5. Only the value for the bond is divided: the
    // equation above already has the full length.
    value /= 2 * std::numbers::pi;  // of a full circle
  }
  if (bonds_.size() == 1 || type == QOR::RelationTypePlanarAngle) return main->SetValue(value);
  // With several bonds, an offset passes its value to the first one if that is a TypedBond. Other
  // types that get here, such as three similar bonds, change nothing and still return true.
  return type != QOR::RelationTypeOffset || !dynamic_cast<TypedBond*>(main) || main->SetValue(value);
}

bool SolverRelation::SetNonRigid() {
  if (bonds_.empty()) return false;
  if (dynamic_cast<EqualDistanceValue*>(bonds_.front())) return bonds_.front()->SetRigid(false);
  if (auto* const main = dynamic_cast<TypedBond*>(bonds_.front())) {
    main->SetRigid(false);
    return true;
  }
  // The pointer turns into a bool: an equal distance constraint is left as it is and counts as
  // success, and any other kind of bond gives false.
  return dynamic_cast<EqualDistanceConstraint*>(bonds_.front());
}

void SolverRelation::AddBondLabels(BondLabels& labels) const {
  const std::string tag = std::to_string(relation_.GetId());
  for (Bond* const bond : bonds_) {
    // emplace does not overwrite, so a bond that relations 12 and 15 share gets its first label
    // from 12 and then reads "RelationID: 12,15".
    const auto [label, isNew] = labels.emplace(bond, "RelationID: " + tag);
    if (!isNew) label->second += ',' + tag;
  }
}

}  // namespace VOVERAD019
