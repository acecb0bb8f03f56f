#include "adaptors/kernel/AlternateEntities.h"

#include "adaptors/kernel/BXUtils.h"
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

QORBody GetAlternateBody(const QORBody& body) {
  const auto ask = QOR::StaticData::GetGetAlternateBodyCallback();
  int alternate = 0;
  if (ask) ask(body.tag(), alternate);
  return QORBody::FromTag(alternate == body.tag() ? 0 : alternate);
}

}  // namespace VOVERAD019
