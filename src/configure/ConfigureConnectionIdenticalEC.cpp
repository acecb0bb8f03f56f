#include "configure/ConfigureConnectionIdenticalEC.h"

#include <algorithm>

#include "configure/ConfigureConnectionArray.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "modelling/operations/OperationsManager.h"
#include "relations/EquivalenceClass.h"
#include "relations/FoundDataMember.h"
#include "relations/Relation.h"
#include "solver/Solver.h"

namespace VOVERAD019 {
namespace {

bool IsMembershipRelaxed(const Object* member, const Object* parent) {
  const FoundDataMember* const record = FoundDataMember::Find(member);
  return record && record->GetStateForParent(parent) == QOR::FoundDataStateRelax;
}

}  // namespace

ConfigureConnectionIdenticalEC::ConfigureConnectionIdenticalEC(EquivalenceClass* equivalenceClass)
    : NewConfigureConnection(ConfigureConnectionTypeIdenticalEC), equivalenceClass_(equivalenceClass) {
  for (const Reference* const member : GetActiveMemberReferences(equivalenceClass)) {
    memberEntities_.push_back(member->GetEntityTag());
  }
}

int ConfigureConnectionIdenticalEC::GetHeadEntity() const {
  const Reference* const head = equivalenceClass_->GetHeadReference();
  return head ? head->GetEntityTag() : 0;
}

// An offset relation that holds the head of the class holds the member as well, until it is relaxed there.
std::vector<Reference*> ConfigureConnectionIdenticalEC::GetActiveMemberReferences(
    const EquivalenceClass* equivalenceClass) {
  const Relation* offset = nullptr;
  if (const Reference* const head = equivalenceClass->GetHeadReference()) {
    const std::vector<Relation*> relations = head->GetRelations();
    const auto relation = std::ranges::find_if(relations, [head](const Relation* relation) {
      return relation->GetRelationType() == QOR::RelationTypeOffset && !IsMembershipRelaxed(head, relation);
    });
    if (relation != relations.end()) offset = *relation;
  }

  std::vector<Reference*> active;
  for (Object* const member : equivalenceClass->GetAllMembers()) {
    auto* const reference = dynamic_cast<Reference*>(member);
    if (!reference) continue;
    if ((offset && !IsMembershipRelaxed(reference, offset)) || !IsMembershipRelaxed(reference, equivalenceClass)) {
      active.push_back(reference);
    }
  }
  return active;
}

std::vector<int> ConfigureConnectionIdenticalEC::ConfigureConnectionGetAllFaces() const {
  std::vector<int> entities = memberEntities_;
  if (const int head = GetHeadEntity()) entities.push_back(head);
  return entities;
}

std::vector<int> ConfigureConnectionIdenticalEC::ConfigureConnectionGetNextSteps(int entity, Interaction&) const {
  std::vector<int> entities = ConfigureConnectionGetAllFaces();
  std::erase(entities, entity);
  return entities;
}

bool ConfigureConnectionIdenticalEC::ConfigureConnectionIsConfigured(Solver& solver) const {
  bool isConfigured = true;  // also when the solver cannot tell
  solver.IsConfigured(equivalenceClass_, isConfigured);
  return isConfigured;
}

bool ConfigureConnectionIdenticalEC::ComputeIsOperationConnection(Interaction& interaction) const {
  return interaction.GetOperationsManager()->IsRelationOrEquivalenceClassBeingAdded(equivalenceClass_);
}

void ConfigureConnectionIdenticalEC::CopyToArray(ConfigureConnectionArray& target) const {
  target.AddConfigureConnectionIdenticalEquivalenceClass(std::make_unique<ConfigureConnectionIdenticalEC>(*this));
}

}  // namespace VOVERAD019
