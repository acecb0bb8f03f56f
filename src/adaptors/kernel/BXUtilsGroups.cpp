#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"

namespace VOVERAD019 {

namespace {

using GroupChange = int (*)(int group, int count, const int* entities);

bool Change(GroupChange change, KernelTag group, const KernelTags& entities) {
  return change(group, Count(entities), entities.data()) == BX::Error::Ok;
}

}  // namespace

KernelTag BXUtils::GroupCreateFromEntities(KernelTag part, const KernelTags& entities) {
  KernelTag group = 0;
  BX_GROUP_create_from_entities(part, BX::GroupType::Standard, Count(entities), entities.data(), &group);
  return group;
}

KernelTag BXUtils::GroupCreateFromEntitiesWithLabels(KernelTag part, const KernelTags& entities,
                                                     const std::map<KernelTag, int>& labels) {
  KernelTags labelled;
  std::vector<int> values;
  for (const auto& [entity, label] : labels) {
    labelled.push_back(entity);
    values.push_back(label);
  }
  BX_GROUP_create_from_entities_o_s options;
  options.labelCount = Count(labels);
  options.labelledEntities = labelled.data();
  options.labels = values.data();
  KernelTag group = 0;
  BX_GROUP_create_from_entities_2(part, BX::GroupType::Standard, Count(entities), entities.data(), &options, &group);
  return group;
}

bool BXUtils::GroupAddEntities(KernelTag group, const KernelTags& entities) {
  return Change(BX_GROUP_add_entities, group, entities);
}

bool BXUtils::GroupMergeEntities(KernelTag group, const KernelTags& entities) {
  return Change(BX_GROUP_merge_entities, group, entities);
}

bool BXUtils::GroupRemoveEntities(KernelTag group, const KernelTags& entities) {
  const int count = Count(entities);
  int removed = 0;
  return BX_GROUP_remove_entities(group, count, entities.data(), &removed) == BX::Error::Ok && removed == count;
}

int BXUtils::GroupRemoveAllEntities(KernelTag group) {
  const KernelTags entities = GroupGetEntities(group);
  int removed = 0;
  if (!entities.empty()) {
    BX_GROUP_remove_entities(group, Count(entities), entities.data(), &removed);
  }
  return removed;
}

KernelTags BXUtils::GroupGetEntities(KernelTag group) { return AskList(BX_GROUP_ask_entities, group); }

int BXUtils::GroupGetEntityLabel(KernelTag group, KernelTag entity) {
  int label = 0;
  BX_GROUP_ask_entity_label(group, entity, &label);
  return label;
}

KernelTag BXUtils::GroupGetFirstEntity(KernelTag group) {
  if (!EntityIsClass(group, EntityClass::Group)) return 0;
  const KernelTags entities = GroupGetEntities(group);
  return entities.empty() ? 0 : entities.front();
}

}  // namespace VOVERAD019
