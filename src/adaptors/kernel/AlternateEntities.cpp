/*
 * Asks the host, through callbacks that it may leave unset, which entities or bodies stand in for
 * given ones. GetAlternates serves the functions for single entities, which differ in how they
 * treat none or several. Without a callback the entities count as their own, and a body has no
 * alternate.
 */
#include "adaptors/kernel/AlternateEntities.h"

#include "adaptors/kernel/BXUtils.h"
#include "host/Array.h"
#include "host/StaticData.h"

namespace VOVERAD019 {
namespace {

KernelTags GetAlternates(KernelTag entity) {
  KernelTags alternates;
  if (!QOR::StaticData::GetGetAlternateEntitiesCallback()) return alternates;
  QOR::StaticData::GetAlternateEntities(entity, BXUtils().EntityAskKernelClass(entity), alternates);
  return alternates;
}

}  // namespace

KernelTag GetFirstAlternate(KernelTag entity) {
  const KernelTags alternates = GetAlternates(entity);
  return alternates.empty() ? 0 : alternates.front();
}

KernelTag GetOnlyAlternate(KernelTag entity) {
  const KernelTags alternates = GetAlternates(entity);
  return alternates.size() == 1 ? alternates.front() : 0;
}

KernelTag GetAlternateOrSelf(KernelTag entity) {
  const KernelTag alternate = GetOnlyAlternate(entity);
  return alternate ? alternate : entity;
}

KernelTags GetEditedEntities(KernelTag entity) {
  if (!QOR::StaticData::GetGetAlternateEntitiesCallback()) return {entity};
  const KernelTags alternates = GetAlternates(entity);
  // An entity without alternates is edited itself only if it is valid and its body has none
  // either. If the body has one, the entity has no counterpart there and the answer is empty.
  const bool isItself = alternates.empty() && BXUtils().EntityIsValid(entity) &&
                        !GetAlternateBody(QORBody::QORBodyOfEntity(entity)).IsNotNull();
  return isItself ? KernelTags{entity} : alternates;
}

KernelTag GetEditedEntity(KernelTag entity) {
  const KernelTags edited = GetEditedEntities(entity);
  return edited.size() == 1 ? edited.front() : 0;
}

KernelTags GetTargetEntities(const KernelTags& entities) {
  const auto ask = QOR::StaticData::GetGetTargetEntitiesCallback();
  if (!ask || entities.empty()) return entities;
  QOR::Array<int> asked, targets;
  for (const KernelTag entity : entities) asked.Add(entity);
  // The class of the first entity is passed for the whole list.
  ask(asked, BXUtils().EntityAskKernelClass(entities.front()), targets);
  return targets.GetSize() > 0 ? KernelTags(targets.begin(), targets.end()) : entities;
}

QORBody GetAlternateBody(const QORBody& body) {
  const auto ask = QOR::StaticData::GetGetAlternateBodyCallback();
  int alternate = 0;
  if (ask && body.IsNotNull()) ask(body.tag(), alternate);
  // A host that answers with the body itself means no alternate.
  return QORBody::FromTag(alternate == body.tag() ? 0 : alternate);
}

}  // namespace VOVERAD019
