#include "interaction/Reference.h"

#include <algorithm>
#include <unordered_set>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelNumbers.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"
#include "features/ModelDataCache.h"
#include "host/Interface.h"
#include "host/Result.h"
#include "interaction/Instance.h"
#include "interaction/Interaction.h"
#include "interaction/LostAnchors.h"
#include "interaction/base/QORPart.h"

namespace VOVERAD019 {
namespace {

constexpr const char* kAttributeName = "ZOL/QOR_REF_DEV";

// Those whose address an attribute holds. One that could not be made is never among them.
std::unordered_set<const void*>& LiveReferences() {
  static std::unordered_set<const void*> references;
  return references;
}

// So that the host's call can take it back. Without an answer it stays, and the call goes back.
void DeleteFrom(InteractionBase& interaction, int entity) {
  const int partition = interaction.GetBXUtils().EntityGetPartition(entity);
  if (!partition) return;
  interaction.PartitionSetRolling(partition);
  interaction.GetBXUtils().EntityDelete(entity);
}

}  // namespace

Reference::Reference(Interaction* interaction, int entity, Instance* instance, QOR::ReferenceBehaviour behaviour)
    : ReferenceBase(interaction, QOR::ObjectTypeReference, instance), entity_(entity), behaviour_(behaviour) {
  NotifyCreated();
}

Reference::~Reference() { LiveReferences().erase(this); }

Reference* Reference::FindByAddress(void* address) {
  if (!LiveReferences().contains(address)) return nullptr;
  auto* const reference = static_cast<Reference*>(address);
  return reference->FindTaggedEntityFromTag(reference->GetTag()) == reference ? reference : nullptr;
}

RefDefPair Reference::GetRefDefPair() const { return {entity_, GetInstance()}; }

RefDefBehaviourPair Reference::GetRefDefBehaviourPair() const { return {GetRefDefPair(), behaviour_}; }

bool Reference::GetIsDangling() const { return !BXUtils().EntityIsValid(entity_); }

void Reference::InitialiseAttDef(AttributeDefinition& definition) {
  definition = {
      kAttributeName, BX::AttributeClass::Other, {BX_CLASS_group}, {{kPointerField, BX::FieldType::Pointers}}};
}

// Bodies stand for themselves, as does geometry without a body; in a body the identifier tells.
bool Reference::CanNameInFile(int entity) {
  BXUtils kernel;
  if (!kernel.EntityIsValid(entity)) return false;
  if (kernel.EntityIsBody(entity)) return true;
  return QORBody::QORBodyOfEntity(entity).IsNotNull() ? kernel.EntityGetIdentifier(entity) != 0
                                                      : kernel.EntityIsGeometry(entity);
}

bool Reference::CanCreateReference(Interaction* interaction, int entity, QOR::ResultType* result) {
  const auto answer = [result](QOR::ResultType code) {
    if (result) *result = code;
    return code == QOR::ResultTypeSuccess;
  };
  BXUtils& kernel = interaction->GetBXUtils();
  if (!CanNameInFile(entity)) {
    return answer(QOR::ResultTypeNotFound);
  }

  const EntityClass entityClass = kernel.EntityGetClass(entity);
  const QORBody body = QORBody::QORBodyOfEntity(entity);
  const bool isEdge = entityClass == EntityClass::Edge;
  const bool isVertex = entityClass == EntityClass::Vertex;
  if (isEdge || isVertex) {
    bool isExcluded = false;
    if (body.IsConstructionBody(interaction->GetInterfaceVersion())) {
      isExcluded = isEdge ? kernel.EntityIsEdgeOfType3701(entity) : !kernel.VertexGetEdgesOfType(entity).empty();
    } else {
      for (const int edge : isEdge ? std::vector<int>{entity} : kernel.VertexGetOrientedEdges(entity)) {
        isExcluded = isExcluded || interaction->Model()->EntityHasLaminarEdgeControl(edge);
      }
    }
    if (isExcluded) return answer(QOR::ResultTypeTopologyExcluded);
  }

  if (body.IsNotNull()) {
    const auto isBound = [interaction](int topology) {
      return interaction->Model()->TopolHasAssociatedNonVariationalComplexFeature(topology);
    };
    if (isBound(entity) || (interaction->IsASectionEntity(entity) &&
                            std::ranges::any_of(interaction->GetSourceEntities(entity), isBound))) {
      return answer(QOR::ResultTypeComplexFeatureInTheWay);
    }
  }
  if (isVertex && body.GetType() == BX::BodyType::Minimum) return answer(QOR::ResultTypeGeometryUnfit);
  return answer(QOR::ResultTypeSuccess);
}

Reference* Reference::Create(Interaction* interaction, int entity, Instance* instance, QOR::ResultType* result,
                             bool* alreadyExisted) {
  QOR::ResultType ignored;
  bool isNew = false;
  Reference* const reference = GetOrMake(interaction, entity, instance, result ? *result : ignored, isNew);
  if (isNew) reference->Anchor();
  if (alreadyExisted) *alreadyExisted = reference && !isNew;
  return reference;
}

void Reference::CreateAll(Interaction* interaction, const std::vector<RefDefPair>& pairs) {
  std::vector<Reference*> made;
  for (const RefDefPair& pair : pairs) {
    QOR::ResultType ignored;
    bool isNew = false;
    Reference* const reference = GetOrMake(interaction, pair.entity, pair.instance, ignored, isNew);
    if (isNew) made.push_back(reference);
  }
  for (Reference* const reference : made) reference->Anchor();
}

Reference* Reference::GetOrMake(Interaction* interaction, int entity, Instance* instance, QOR::ResultType& result,
                                bool& isNew) {
  result = QOR::ResultTypeSuccess;
  if (Reference* const existing = interaction->FindInReferenceMap(entity, instance)) {
    RenewLostAnchor(*existing);
    return existing;
  }

  if (instance && (instance->GetInteraction() != interaction ||
                   !(instance->GetQORPart() == QORPart::EntityGetQORPart(interaction, entity)))) {
    result = QOR::ResultTypeNotFound;
    return nullptr;
  }
  if (!CanCreateReference(interaction, entity, &result)) return nullptr;

  QOR::ReferenceBehaviour behaviour = QOR::ReferenceBehaviourModelling;
  const bool isOnBody = QORBody::QORBodyOfEntity(entity).IsNotNull();
  if (isOnBody) FindBehaviourForEntity(interaction, entity, behaviour);
  auto* const reference = new Reference(interaction, entity, instance, behaviour);
  if (!reference->GetTag()) {  // the kernel gave none, and nobody could name it
    reference->Destroy();
    result = QOR::ResultTypeFailed;
    return nullptr;
  }
  if (isOnBody) interaction->EntitySeen(entity);
  reference->RegisterWithInteraction();
  if (isOnBody && instance) instance->AddReference(reference);
  isNew = true;
  return reference;
}

// Geometry that lies on no body needs none.
void Reference::Anchor() {
  if (QORBody::BodyTagOfEntity(entity_)) WriteBrentaData();
}

void Reference::WriteBrentaData() {
  NotifyModified();
  BXUtils& kernel = GetInteraction()->GetBXUtils();
  const int group = kernel.GroupCreateFromEntities(QORBody::BodyTagOfEntity(entity_), {entity_});
  attribute_ = 0;
  kernel.AttribCreateEmpty(group, GetInteraction()->GetReferenceAttDefTag(), attribute_);
  SetQORPointers(QOR::InterfaceManager::FindInterface(GetInteraction()->GetTag()));
}

void Reference::RemoveBrentaData() {
  if (!attribute_) return;
  BXUtils kernel;
  if (kernel.EntityIsValid(attribute_)) {
    DeleteFrom(*BaseOf(GetInteraction()), kernel.AttribGetOwner(attribute_));
  }
  NotifyModified();
  attribute_ = 0;
}

bool Reference::ReadQORPointers(std::vector<void*>& pointers) const {
  pointers = BXUtils().AttribGetNamedPointers(attribute_, kPointerField);
  return pointers.size() == 2;
}

bool Reference::SetQORPointers(void* hostInterface) {
  if (!attribute_) return true;
  LiveReferences().insert(this);
  return BXUtils().AttribSetNamedPointers(attribute_, kPointerField, {this, hostInterface});
}

RollableReference Reference::Clone() const {
  return FillCopy(new Reference(nullptr, entity_, GetInstance(), QOR::ReferenceBehaviourModelling));
}

void Reference::ReassignFrom(const RollableEntity& copy) {
  const int entity = entity_;
  const int attribute = attribute_;
  ReferenceBase::ReassignFrom(copy);
  entity_ = entity;
  attribute_ = attribute;
}

void Reference::CopyStateTo(RollableEntity& target) const {
  ReferenceBase::CopyStateTo(target);
  if (auto* const copy = dynamic_cast<Reference*>(&target)) copy->TakeFieldsOf(*this);
}

void Reference::RestoreStateFrom(const RollableEntity& source) {
  ReferenceBase::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const Reference*>(&source)) TakeFieldsOf(*copy);
}

void Reference::TakeFieldsOf(const Reference& other) {
  entity_ = other.entity_;
  attribute_ = other.attribute_;
  behaviour_ = other.behaviour_;
}

void Reference::Destroy() {
  RemoveBrentaData();
  ReferenceBase::Destroy();
}

void Reference::DestroyInteractionReferences(Interaction* interaction, int entity) {
  std::vector<Reference*> references = FindInteractionReferences(interaction, entity);
  interaction->DestroyObjects(references);
  if (interaction->GetBXUtils().EntityIsValid(entity)) DeleteFrom(*BaseOf(interaction), entity);
}

}  // namespace VOVERAD019
