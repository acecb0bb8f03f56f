/*
 * Builds and walks a two-way link between the faces of two pattern positions. Create reads the
 * faces of both, and from a face on one side the next steps are all faces on the other.
 */
#include "configure/PatternPositionConfigureConnection.h"

#include "configure/ConfigureConnectionArray.h"

namespace VOVERAD019 {

std::unique_ptr<PatternPositionConfigureConnection> PatternPositionConfigureConnection::Create(
    const PatternPosition& master, const PatternPosition& dependent) {
  const std::vector<int> masterFaces = master.GetEntitiesOfPosition();
  const std::vector<int> dependentFaces = dependent.GetEntitiesOfPosition();
  for (const std::vector<int>* const faces : {&masterFaces, &dependentFaces}) {
    // A first entity of zero counts as having no entities, so no half-empty link is made.
    if (faces->empty() || faces->front() == 0) return nullptr;
  }
  // make_unique cannot call the private constructor.
  return std::unique_ptr<PatternPositionConfigureConnection>(
      new PatternPositionConfigureConnection(dependent, masterFaces, dependentFaces));
}

std::vector<int> PatternPositionConfigureConnection::ConfigureConnectionGetAllFaces() const {
  std::vector<int> faces(masterFaces_.begin(), masterFaces_.end());
  faces.insert(faces.end(), dependentFaces_.begin(), dependentFaces_.end());
  return faces;
}

std::vector<int> PatternPositionConfigureConnection::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  // The master side is tested first, so a face in both sets leads to the dependent ones.
  if (masterFaces_.contains(entity)) return {dependentFaces_.begin(), dependentFaces_.end()};
  if (dependentFaces_.contains(entity)) return {masterFaces_.begin(), masterFaces_.end()};
  return {};
}

void PatternPositionConfigureConnection::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddPatternPositionDependency(std::make_unique<PatternPositionConfigureConnection>(*this));
}

}  // namespace VOVERAD019
