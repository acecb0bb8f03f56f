#include "interaction/base/TaggedEntity.h"

#include "adaptors/kernel/BXUtils.h"
#include "common/Comparison.h"
#include "host/Enums.h"
#include "host/Interface.h"
#include "interaction/Interaction.h"
#include "interaction/TagManager.h"

namespace VOVERAD019 {
namespace {

// Only these kinds must have an id.
bool NeedsId(QOR::ObjectType type) {
  switch (type) {
    case QOR::ObjectTypeInstance:
    case QOR::ObjectTypeReference:
    case QOR::ObjectTypeRelation:
    case QOR::ObjectTypeFeature:
    case QOR::ObjectTypeSection:
      return true;
    default:
      return false;
  }
}

}  // namespace

TaggedEntity::TaggedEntity(Interaction* interaction, QOR::ObjectType type) : interaction_(interaction), type_(type) {
  if (!interaction) return;
  tag_ = interaction->CreateEntityTag(this);
  id_ = interaction->GetNextEntityId();
  if (tag_ && interaction->GetTagManager()) interaction->GetTagManager()->AddTaggedEntity(this);
}

TaggedEntity::~TaggedEntity() { DeleteTag(); }

bool TaggedEntity::CheckValidity(std::vector<TaggedEntity*>& invalid, std::vector<QOR::InvalidityType>& types) {
  const auto report = [&](QOR::InvalidityType type) {
    invalid.push_back(this);
    types.push_back(type);
  };
  if (!tag_ || !BXUtils().AppitemIs(tag_)) report(QOR::InvalidityTypeOwnContent);
  Interaction* const interaction = GetInteraction();
  if (NeedsId(type_)) {
    if (id_ == 0) report(QOR::InvalidityTypeOwnContent);
    if (interaction && id_ > interaction->GetLastEntityId()) report(QOR::InvalidityTypeOwnContent);
  }
  if (!interaction) report(QOR::InvalidityTypeUsedObject);
  return invalid.empty();
}

void TaggedEntity::CopyStateTo(RollableEntity& target) const {
  auto* const copy = dynamic_cast<TaggedEntity*>(&target);
  if (!copy) return;
  copy->tag_ = 0;
  copy->interaction_ = nullptr;
  copy->type_ = type_;
  copy->id_ = id_;
}

void TaggedEntity::RestoreStateFrom(const RollableEntity& source) {
  const auto* const copy = dynamic_cast<const TaggedEntity*>(&source);
  if (!copy) return;
  type_ = copy->type_;
  if (id_ != copy->id_) SetId(copy->id_);
}

void TaggedEntity::Destroy() {
  if (Interaction* const interaction = GetInteraction()) {
    interaction->ObjectDeleted(this);
    if (interaction != this) interaction->RemoveObject(this);
    if (interaction->GetTagManager()) interaction->GetTagManager()->RemoveTaggedEntity(tag_);
  }
  Release();
}

void TaggedEntity::AfterSolverOperation() {}

Interaction* TaggedEntity::GetInteraction() const { return interaction_; }

int TaggedEntity::Compare(const TaggedEntity* other, CompareMode mode) {
  if (!other) return 1;
  if (type_ != other->type_ || mode != CompareTypeAndId) return CompareNumbers(type_, other->type_);
  return CompareNumbers(id_, other->id_);
}

void TaggedEntity::SwapToAlternate() {}

void TaggedEntity::SetId(int id) {
  if (interaction_ && interaction_->GetTagManager()) interaction_->GetTagManager()->ChangeId(*this, id);
  id_ = id;
}

void TaggedEntity::SetTag(int tag) {
  if (!tag_) tag_ = tag;
}

void TaggedEntity::DeleteTag() {
  if (!tag_) return;
  if (interaction_) {
    interaction_->DeleteEntityTag(tag_);
    if (interaction_->GetTagManager()) interaction_->GetTagManager()->RemoveTaggedEntity(tag_);
  } else {
    BXUtils().AppitemDelete(tag_);
  }
  tag_ = 0;
}

QOR::Version TaggedEntity::GetVersion() const {
  const Interaction* const interaction = GetInteraction();
  return interaction ? interaction->GetInterfaceVersion() : QOR::InterfaceManager::GetCurrentVersion();
}

void TaggedEntity::NotifyCreated() {
  if (Interaction* const interaction = GetInteraction()) interaction->ObjectCreated(this);
}

void TaggedEntity::NotifyModified() {
  if (Interaction* const interaction = GetInteraction()) interaction->ObjectModified(this);
}

void TaggedEntity::RegisterWithInteraction() {
  if (Interaction* const interaction = GetInteraction()) interaction->AddObject(this);
}

const TagManager* TaggedEntity::Neighbours() const {
  const Interaction* const interaction = GetInteraction();
  return interaction ? interaction->GetTagManager() : nullptr;
}

TaggedEntity* TaggedEntity::FindTaggedEntityFromTag(int tag) const {
  return Neighbours() ? Neighbours()->FindTaggedEntityFromTag(tag) : nullptr;
}

Reference* TaggedEntity::FindReferenceFromTag(int tag) const {
  return Neighbours() ? Neighbours()->FindReferenceFromTag(tag) : nullptr;
}

Relation* TaggedEntity::FindRelationFromTag(int tag) const {
  return Neighbours() ? Neighbours()->FindRelationFromTag(tag) : nullptr;
}

MappingData* TaggedEntity::FindMappingDataFromTag(int tag) const {
  return Neighbours() ? Neighbours()->FindMappingDataFromTag(tag) : nullptr;
}

bool TaggedEntity::CompareGetObjectDifference(const TaggedEntity* other, int& result) const {
  if (!other) return false;
  if (const auto mine = differences_->find(other->tag_); mine != differences_->end()) {
    result = mine->second;
    return true;
  }
  if (const auto theirs = other->differences_->find(tag_); theirs != other->differences_->end()) {
    result = -theirs->second;
    return true;
  }
  return false;
}

void TaggedEntity::CompareSetObjectDifference(const TaggedEntity* other, int result) {
  int known = 0;
  if (other && !CompareGetObjectDifference(other, known)) differences_.Edit()[other->tag_] = result;
}

void TaggedEntity::CompareClearObjectDifferenceMaps(const std::vector<TaggedEntity*>& objects) {
  for (TaggedEntity* const object : objects) object->differences_ = {};
}

}  // namespace VOVERAD019
