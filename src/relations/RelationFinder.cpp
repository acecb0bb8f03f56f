#include "relations/RelationFinder.h"

#include "geometry/owned/VirtualVertex.h"
#include "host/Result.h"
#include "interaction/Interaction.h"
#include "relations/Relation.h"

namespace VOVERAD019 {

RelationFinder::RelationFinder() = default;
RelationFinder::~RelationFinder() = default;
RelationFinder::RelationFinder(const RelationFinder&) = default;
RelationFinder& RelationFinder::operator=(const RelationFinder&) = default;

void RelationFinder::NotifyModified() { interaction_->ObjectModified(interaction_); }

void RelationFinder::AddCreatedRelation(Relation* relation) {
  NotifyModified();
  createdRelations_.insert(relation);
}

void RelationFinder::AddFoundRelation(Relation* relation, int level) {
  NotifyModified();
  foundRelations_[relation] = level;
}

int RelationFinder::GetFoundRelationLevel(Relation* relation, QOR::ResultType* result) const {
  const auto found = foundRelations_.find(relation);
  const bool isFound = found != foundRelations_.end();
  if (result) *result = isFound ? QOR::ResultTypeSuccess : QOR::ResultTypeNotAllowed;
  return isFound ? found->second : 0;
}

bool RelationFinder::IsFoundRelation(Relation* relation) const { return foundRelations_.contains(relation); }

bool RelationFinder::IsCreatedVirtualVertex(VirtualVertex* vertex) const { return createdVertices_.contains(vertex); }

bool RelationFinder::IsFoundVirtualVertex(VirtualVertex* vertex) const { return foundVertices_.contains(vertex); }

void RelationFinder::ForgetRelation(Relation* relation) {
  if (!createdRelations_.contains(relation) && !foundRelations_.contains(relation)) return;
  NotifyModified();
  createdRelations_.erase(relation);
  foundRelations_.erase(relation);
}

void RelationFinder::ForgetVirtualVertex(VirtualVertex* vertex) {
  if (!createdVertices_.contains(vertex) && !foundVertices_.contains(vertex)) return;
  NotifyModified();
  createdVertices_.erase(vertex);
  foundVertices_.erase(vertex);
}

void RelationFinder::ClearFoundRelations() {
  if (foundRelations_.empty()) return;
  NotifyModified();
  foundRelations_.clear();
}

void RelationFinder::ClearFoundVirtualVertices() {
  if (foundVertices_.empty()) return;
  NotifyModified();
  foundVertices_.clear();
}

void RelationFinder::Clear(bool destroyCreated) {
  if (createdRelations_.empty() && createdVertices_.empty() && foundRelations_.empty() && foundVertices_.empty())
    return;
  NotifyModified();
  // Objects that go take themselves out of the records, so these are emptied first.
  auto relations = std::move(createdRelations_);
  auto vertices = std::move(createdVertices_);
  createdRelations_.clear();
  createdVertices_.clear();
  if (destroyCreated) {
    interaction_->DestroyObjects(relations);
    interaction_->DestroyObjects(vertices);
  }
  ClearFoundRelations();
  ClearFoundVirtualVertices();
}

}  // namespace VOVERAD019
