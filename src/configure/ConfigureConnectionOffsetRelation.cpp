#include "configure/ConfigureConnectionOffsetRelation.h"

#include "configure/ConfigureConnectionArray.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/FoundDataManager.h"
#include "relations/Relation.h"
#include "solver/Solver.h"

namespace VOVERAD019 {

ConfigureConnectionOffsetRelation::ConfigureConnectionOffsetRelation(Relation* relation)
    : NewConfigureConnection(ConfigureConnectionTypeOffsetRelation), relation_(relation) {
  for (const ReferenceBase* const reference : relation->GetReferences()) entities_.push_back(reference->GetEntityTag());
}

std::vector<int> ConfigureConnectionOffsetRelation::ConfigureConnectionGetAllFaces() const { return entities_; }

std::vector<int> ConfigureConnectionOffsetRelation::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  if (entity == entities_[0]) return {entities_[1]};
  return entity == entities_[1] ? std::vector{entities_[0]} : std::vector<int>();
}

bool ConfigureConnectionOffsetRelation::ConfigureConnectionIsConfigured(Solver& solver) const {
  bool isConfigured = true;  // also when the solver cannot tell
  solver.IsConfigured(relation_, isConfigured);
  return isConfigured;
}

bool ConfigureConnectionOffsetRelation::ConfigureConnectionIsRelaxed(Interaction& interaction) const {
  return interaction.GetFoundDataManager().IsRelaxed(relation_);
}

bool ConfigureConnectionOffsetRelation::ComputeIsOperationConnection(Interaction& interaction) const {
  const OperationsManager& operations = *interaction.GetOperationsManager();
  return operations.IsRelationOrEquivalenceClassBeingAdded(relation_) || operations.IsRelationBeingChanged(relation_);
}

void ConfigureConnectionOffsetRelation::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnectionOffsetRelation(std::make_unique<ConfigureConnectionOffsetRelation>(*this));
}

}  // namespace VOVERAD019
