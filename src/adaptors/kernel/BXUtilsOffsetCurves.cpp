#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"

namespace VOVERAD019 {

bool BXUtils::EntityGetOffsetCurveData(KernelTag entity, OffsetCurveData& data) {
  const KernelTag geometry = EntityGetGeometry(entity);
  return EntityIsClass(geometry, EntityClass::OffsetCurve) && GetAttdefCache().OffsetCurveGetData(geometry, data);
}

void BXUtils::OffsetCurveSetData(KernelTag curve, double distance, int side, bool approximate) {
  GetAttdefCache().OffsetCurveSetData(curve, distance, side, approximate);
}

bool BXUtils::EntityGetOffsetCurveGroupEntities(KernelTag curve, OffsetCurveGroupRecord& record) {
  return GetAttdefCache().OffsetCurveGetGroupRecord(curve, record);
}

KernelTag BXUtils::OnlyEdgeOrCurve(KernelTag curve) {
  const KernelTags edges = CurveGetEdges(curve);
  return edges.size() == 1 ? edges.front() : curve;
}

KernelTags BXUtils::EntityGetOffsetEntities(KernelTag entity) {
  KernelTags entities = GetAttdefCache().OffsetCurveGetOffsetCurves(EntityGetGeometry(entity));
  for (KernelTag& curve : entities) curve = OnlyEdgeOrCurve(curve);
  return entities;
}

bool BXUtils::OffsetCurveGetBaseEntity(KernelTag entity, KernelTag& base) {
  OffsetCurveData data;
  if (!EntityGetOffsetCurveData(entity, data)) return false;
  base = OnlyEdgeOrCurve(data.base);
  return true;
}

bool BXUtils::OffsetCurveGetUltimateBase(KernelTag entity, KernelTag& base, double* offset, int* side) {
  if (!EntityIsLabelledOffsetCurve(entity)) return false;
  AttdefCache& labels = GetAttdefCache();
  OffsetCurveData own;
  labels.OffsetCurveGetData(EntityGetGeometry(entity), own);
  double total = own.distance;
  KernelTag below = own.base;
  KernelTagSet seen = {EntityGetGeometry(entity)};
  while (EntityIsLabelledOffsetCurve(below)) {
    if (!seen.insert(below).second) {  // a damaged model leads in a circle
      below = 0;
      break;
    }
    OffsetCurveData data;
    labels.OffsetCurveGetData(below, data);
    total += data.side == own.side ? data.distance : -data.distance;
    below = data.base;
  }
  base = below ? OnlyEdgeOrCurve(below) : 0;
  if (offset) *offset = total;
  if (side) *side = own.side;
  return true;
}

KernelTags BXUtils::OffsetCurveGetFamily(KernelTag entity) {
  // It begins with the ultimate base, or with the curve that has lost its own.
  KernelTag first = entity;
  KernelTagSet above;
  for (KernelTag base = 0; above.insert(first).second && OffsetCurveGetBaseEntity(first, base) && base;) first = base;
  if (!EntityIsLabelledOffsetCurve(entity) && EntityGetOffsetEntities(entity).empty()) return {};

  KernelTags family = {first};
  KernelTagSet seen = {first};
  for (size_t i = 0; i < family.size(); ++i) {
    for (const KernelTag next : EntityGetOffsetEntities(family[i])) {
      if (seen.insert(next).second) family.push_back(next);
    }
  }
  return family;
}

bool BXUtils::OffsetCurveCheckAtParameter(KernelTag curve, double parameter) {
  KernelTag base = 0;
  double offset = 0;
  int side = 0;
  return OffsetCurveGetUltimateBase(curve, base, &offset, &side) &&
         GetAttdefCache().OffsetCurveCheckAtParameter(curve, EntityGetGeometry(base), parameter, side, offset);
}

bool BXUtils::OffsetCurveGroupJoin(KernelTag base, KernelTag offsetCurve) {
  return GetAttdefCache().OffsetCurveGroupJoin(base, offsetCurve);
}

void BXUtils::EntityClearOffsetCurveData(KernelTag entity) { GetAttdefCache().OffsetCurveGroupsClear(entity); }

void BXUtils::OffsetCurveGroupReplaceFirst(OffsetCurveGroupRecord& record, KernelTag entity) {
  GetAttdefCache().ReplaceFirstMember(record, entity);
}

void BXUtils::OffsetCurveGroupReplaceSecond(OffsetCurveGroupRecord& record, KernelTag entity) {
  GetAttdefCache().ReplaceSecondMember(record, entity);
}

void BXUtils::OffsetCurveGroupsReplaceEntity(KernelTag oldEntity, KernelTag newEntity) {
  for (OffsetCurveGroupRecord& record : GetAttdefCache().OffsetCurveGroupsGetRecords(oldEntity)) {
    if (record.base == oldEntity) {
      OffsetCurveGroupReplaceFirst(record, newEntity);
    } else {
      OffsetCurveGroupReplaceSecond(record, newEntity);
    }
  }
}

}  // namespace VOVERAD019
