/*
 * Moves face groups by a radial and an axial distance each. AddSolverData has the solver fill one
 * list of bonds for either direction, SetRadiateValues stores the distances, and SetupForSolve
 * writes them into the bonds, so it has to come last. Faces for which the solver has no
 * construction get their change from AddFaceChanges instead.
 */
#include "modelling/operations/RadiateFacesOperation.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "host/Enums.h"
#include "host/Result.h"
#include "interaction/InteractionBase.h"
#include "modelling/FaceChanger.h"
#include "solver/Solver.h"
#include "solver/dimsys/Bond.h"

namespace VOVERAD019 {
namespace {

constexpr int kFirstWithNewRules = 1901;

// The shorter list sets the limit: three bonds and two values set two bonds, and before the first
// step, with no values, none is touched.
void Drive(const std::vector<Bond*>& bonds, const std::vector<double>& values) {
  for (std::size_t i = 0; i < std::min(bonds.size(), values.size()); ++i) bonds[i]->SetValue(values[i]);
}

}  // namespace

RadiateFacesOperation::RadiateFacesOperation(Interaction* interaction, const std::vector<std::vector<int>>& groups,
                                             const Vec& centre, const Dir& direction)
    : Operation(interaction), groups_(groups), centre_(centre), direction_(direction) {}

QOR::OperationType RadiateFacesOperation::GetType() const { return QOR::OperationTypeDragRadiateValues; }

// The one switch for ResetConfigure, Reset and GetBlendData: 1901 follows the new rules, 1900 the
// old ones.
bool RadiateFacesOperation::HoldsNewRules() const { return BaseOf(interaction_)->GetVersion() >= kFirstWithNewRules; }

void RadiateFacesOperation::AddSolverData(Solver& solver, bool) {
  solver.AddRadiateConstraints(*this, axialBonds_, radialBonds_);
  for (const RefDefPair& face : solver.GetRadiatedFacesWithoutConstruction()) facesNotSolved_.insert(face.entity);
}

void RadiateFacesOperation::ResetConfigure() {
  // The bonds belong to the solver, so the pointers are dropped and not deleted. The distances go
  // too, and SetRadiateValues has to be called again.
  axialBonds_.clear();
  radialBonds_.clear();
  facesNotSolved_.clear();
  axial_.clear();
  radial_.clear();
  if (HoldsNewRules()) Operation::ResetConfigure();
}

bool RadiateFacesOperation::Reset() {
  std::vector<int> faces;
  GetOperationFaces(faces);
  const auto isLive = [this](int face) { return BaseOf(interaction_)->GetBXUtils().EntityIsValid(face); };
  // Under the new rules one face that is no longer valid is enough to refuse the reset; the base
  // class is then not called.
  if (!HoldsNewRules() || std::ranges::all_of(faces, isLive)) return Operation::Reset();
  isReset_ = true;
  return false;
}

void RadiateFacesOperation::SetupForSolve(Solver&) {
  Drive(radialBonds_, radial_);
  Drive(axialBonds_, axial_);
}

// Both lists are indexed by group and should be equally long, as AddFaceChanges reads them side by
// side.
void RadiateFacesOperation::SetRadiateValues(const std::vector<double>& radial, const std::vector<double>& axial) {
  radial_ = radial;
  axial_ = axial;
}

QOR::ResultType RadiateFacesOperation::GetNewValue(double& radial) const {
  // Zero before the first step.
  radial = radial_.empty() ? 0 : radial_.front();
  return QOR::ResultTypeSuccess;
}

void RadiateFacesOperation::GetSeedData(RefDefPairs& seeds) {
  for (const std::vector<int>& group : groups_) {
    for (const int face : group) seeds.push_back({face, nullptr});
  }
}

bool RadiateFacesOperation::GetOperationFaces(std::vector<int>& faces) {
  for (const std::vector<int>& group : groups_) faces.insert(faces.end(), group.begin(), group.end());
  return true;
}

void RadiateFacesOperation::GetBlendData(std::set<int>&, std::set<int>& nonBlends) {
  if (!HoldsNewRules()) return;
  for (const std::vector<int>& group : groups_) nonBlends.insert(group.begin(), group.end());
}

bool RadiateFacesOperation::AddFaceChanges(FaceChanger& changer) {
  for (std::size_t i = 0; i < std::min(groups_.size(), radial_.size()); ++i) {
    for (const int face : groups_[i]) {
      // Solved faces are left out here, or they would get a second change on top of the solver's.
      KYMFaceChangeOperationData* const change =
          facesNotSolved_.contains(face) ? changer.AddOwnOperation(face) : nullptr;
      if (change) FaceChanger::s_GenerateRadiateData(*change, centre_, direction_, radial_[i], axial_[i]);
    }
  }
  return Operation::AddFaceChanges(changer);
}

}  // namespace VOVERAD019
