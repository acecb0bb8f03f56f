#include "testers/ObjectTester.h"

#include <iterator>

#include "features/ModelDataCache.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"

namespace VOVERAD019 {

// Parts, and where they are placed.

void ObjectTester::TestSetInvalidPartTag(QORPart& part, Part* other) {
  part.part_ = other;
  part.CollectBodies();
}

Instance* ObjectTester::TestCreateInvalid(int kind, Interaction* interaction, Part* part, Part* otherPart) {
  if (kind != 10) return nullptr;
  auto* const instance = new Instance(interaction, part, nullptr);
  TestSetInvalidPartTag(instance->part_, otherPart);
  return instance;
}

Instance* ObjectTester::TestCreateInvalid(int kind, Interaction* interaction, const QORBody& body,
                                          const KernelMatrix* transform, Reference* reference) {
  if (kind < 1 || kind > 9) return nullptr;
  auto* const instance = new Instance(kind == 9 ? nullptr : interaction, body, transform);
  switch (kind) {
    case 1:
      instance->SetType({});
      break;
    case 2:
      instance->part_ = QORPart();
      break;
    case 4:
    case 5:
      instance->references_.push_back(reference);
      break;
    case 6:
      instance->DeleteTag();
      break;
    case 7:
      instance->SetId(0);
      break;
    case 8:
      instance->SetId(interaction->GetLastEntityId() + 1);
      break;
    case 9:
      instance->SetId(interaction->GetNextEntityId());
      instance->SetTag(interaction->CreateEntityTag(instance));
      break;
    default:
      break;
  }
  return instance;
}

// References, and points and frames that the interaction owns.

Reference* ObjectTester::TestCreate(Interaction* interaction, int entity, Instance* instance) {
  interaction->EntitySeen(entity);
  auto* const reference = new Reference(interaction, entity, instance, QOR::ReferenceBehaviourModelling);
  reference->RegisterWithInteraction();
  if (instance) instance->AddReference(reference);
  reference->Anchor();
  return reference;
}

void ObjectTester::TestDangling(OwnedGeometry& geometry, bool owner, bool point, bool proxy) {
  Reference** const lost = owner ? &geometry.owner_ : point ? &geometry.point_ : proxy ? &geometry.proxy_ : nullptr;
  if (!lost || !*lost) return;
  (*lost)->RemoveUsingObject(&geometry);
  *lost = nullptr;
}

bool ObjectTester::TestComparisonMethodWithBodyCSys(CoordinateSystem& system, const CoordinateSystem* other,
                                                    Reference* origin, const std::array<Reference*, 3>& axes) {
  CoordinateSystem::EntityType type{};
  if (!other || !other->GetCSysEntityType(type) || type != CoordinateSystem::EntityType::Body) return false;
  system.origin_ = origin;
  system.axes_ = axes;
  return system.Compare(other, TaggedEntity::CompareTypeOnly) == 0;
}

// Relations.

bool ObjectTester::TestRemoveReferenceHelpData(Relation& relation, Reference* reference) {
  if (!relation.GetReferenceHelpData(reference)) return false;
  relation.NotifyModified();
  relation.fields_.details.Edit().helpData.erase(reference);
  return true;
}

Relation* ObjectTester::TestCreateInvalid(int kind, Interaction* interaction, QOR::RelationType type, double value,
                                          const Relation::References& references) {
  auto* const relation = new Relation(interaction, type, value);
  relation->fields_.references = references;
  for (ReferenceBase* const reference : references) reference->AddUsingObject(relation);
  if (kind == 1) relation->SetType({});
  if (kind == 2) relation->fields_.references.insert(relation->fields_.references.end(), 2, nullptr);
  return relation;
}

void ObjectTester::TestDestroyInvalid(Relation& relation, int kind) {
  Relation::References& references = relation.fields_.references;
  if (kind == 2) references.resize(references.size() - 2);
  for (ReferenceBase* const reference : references) reference->RemoveUsingObject(&relation);
  relation.TaggedEntity::Destroy();
}

// What the interaction knows.

std::set<int> ObjectTester::TestGetModelDataCacheBreakers(Interaction& interaction) {
  const ModelDataCache* const cache = interaction.GetModelDataCache();
  return cache ? cache->GetMutuallyDependentRibbonBreakers() : std::set<int>();
}

Reference* ObjectTester::TestGetSelectedReference(const SelectionManager& selection, int index) {
  const auto selected = selection.GetSelectedReferences();
  const bool isThere = index >= 0 && index < TestGetSelectedReferenceCount(selection);
  return isThere ? *std::next(selected.begin(), index) : nullptr;
}

}  // namespace VOVERAD019
