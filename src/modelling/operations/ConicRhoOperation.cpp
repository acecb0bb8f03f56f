/*
 * Changes the rho of conic edges and lets repeated edges of equal rho follow. leaders_ maps each
 * conic and each such copy to an index into rhos_, so a drag step only has to replace rhos_, and
 * GetProfileChange finds the current value through that index. The indices hold because conics_ is
 * const and rhos_ keeps one entry for each conic.
 */
#include "modelling/operations/ConicRhoOperation.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "features/patterns/RepeatedFaces.h"
#include "geometry/ConicDef.h"
#include "geometry/Tolerances.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "solver/Solver.h"
#include "solver/geometry/Geometry.h"
#include "update/solved/GeometryChangeForUpdate.h"

namespace VOVERAD019 {

ConicRhoOperation::ConicRhoOperation(Interaction* interaction, const std::vector<int>& conics)
    : Operation(interaction), conics_(conics) {
  // Has to come first, since the copies are compared with these values below.
  ReadRhos();
  // All given conics are entered before any copy, because emplace keeps the first entry. With
  // conics {3, 8}, where 8 repeats 3, 8 stays at its own index 1 and is not tied to index 0.
  for (std::size_t i = 0; i < conics_.size(); ++i) leaders_.emplace(conics_[i], i);
  for (std::size_t i = 0; i < conics_.size(); ++i) {
    for (const int copy : GetRepeatedFaces(*interaction_, conics_[i])) {
      if (IsEqualParameter(ConicDef(copy).GetRho(), rhos_[i])) leaders_.emplace(copy, i);
    }
  }
}

QOR::OperationType ConicRhoOperation::GetType() const { return QOR::OperationTypeDragConicRho; }

// What is no conic has no fullness.
void ConicRhoOperation::ReadRhos() {
  rhos_.clear();
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  for (const int conic : conics_) {
    std::vector<Vec> points;
    // Starts at 0 for each conic and is pushed in any case, so that the indices of rhos_ match
    // those of conics_.
    double rho = 0;
    kernel.ConicGetData(kernel.EntityGetGeometry(conic), points, rho);
    rhos_.push_back(rho);
  }
}

// Refused for what is no conic of a profile: nothing would change.
bool ConicRhoOperation::AddLateSolverData(Solver&) {
  return std::ranges::all_of(conics_, [this](int conic) {
    return BaseOf(interaction_)->EntityIsProfileEdge(conic) && ConicDef(conic).IsValid();
  });
}

void ConicRhoOperation::ResetConfigure() {
  // Values from a drag are dropped for those of the model, while leaders_ stays as the constructor
  // made it.
  ReadRhos();
  Operation::ResetConfigure();
}

bool ConicRhoOperation::Reset() {
  BXUtils& kernel = BaseOf(interaction_)->GetBXUtils();
  if (std::ranges::all_of(conics_, [&](int conic) { return kernel.EntityIsValid(conic); })) return Operation::Reset();
  isReset_ = true;
  return false;
}

QOR::ResultType ConicRhoOperation::StepDragConicRho(const std::vector<double>& rhos) {
  // Checked before rhos_ is touched: a shorter list would leave indices in leaders_ that point
  // past its end.
  if (rhos.size() != conics_.size()) return QOR::ResultTypeNotAllowed;
  rhos_ = rhos;
  return QOR::ResultTypeSuccess;
}

// A conic that is fixed already holds whatever fixes it. Without a relation the question is about all.
bool ConicRhoOperation::CheckRelation(Solver& solver, int& status, Relation* relation) {
  RefDefPairSet conics;
  GetChangeableRhoConics(conics);
  if (relation) {
    const QOR::RelationType type = relation->GetRelationType();
    // Other kinds of relation are never answered for here, and status stays untouched.
    if (type != QOR::RelationTypeFixed && type != QOR::RelationTypeRigid) return false;
    RefDefPairSet named;
    // Narrows the question to those conics, copies included, that the relation itself names.
    for (const ReferenceBase* const reference : relation->GetReferences()) {
      if (conics.contains(reference->GetRefDefPair())) named.insert(reference->GetRefDefPair());
    }
    conics = named;
  }
  const bool isFixed = std::ranges::any_of(conics, [&](const RefDefPair& conic) {
    const Geometry* const geometry = solver.FindGeometry(conic, false);
    // A conic for which the solver has no geometry does not count as fixed.
    return geometry && geometry->IsFixed();
  });
  // Otherwise the caller's status stays as it was.
  if (isFixed) status = 1;
  return isFixed;
}

void ConicRhoOperation::GetSeedData(RefDefPairs& seeds) {
  for (const auto& [conic, leader] : leaders_) seeds.push_back({conic, nullptr});
}

bool ConicRhoOperation::GetOperationFaces(std::vector<int>& faces) {
  faces = conics_;
  return true;
}

// It keeps its three points, so that nothing beside it moves.
std::optional<GeometryChangeForUpdate> ConicRhoOperation::GetProfileChange(int entity) const {
  GeometryChangeForUpdate change;
  const auto found = leaders_.find(entity);
  // An entity that does not take part gets a change with nothing set, not an empty optional.
  if (found == leaders_.end()) return change;
  change.SetChange(GeometryChangeForUpdate::ConicChanged);
  // The points are the entity's own and only the rho comes from its leader: a copy with index 0
  // combines its own points with rhos_[0].
  change.SetSolvedConicData(ConicDef(entity, &BaseOf(interaction_)->GetBXUtils()).GetPoints(), rhos_[found->second]);
  return change;
}

int ConicRhoOperation::GetChangeableRhoConics(RefDefPairSet& conics) {
  for (const auto& [conic, leader] : leaders_) conics.insert({conic, nullptr});
  // Counts the whole set, including what the caller had in it before.
  return static_cast<int>(conics.size());
}

}  // namespace VOVERAD019
