#include "adaptors/kernel/CurveTies.h"

#include <algorithm>

#include "adaptors/kernel/AnswerScope.h"
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

CurveTies::CurveTies(BXUtils& bx, const QORBody& body) : bx_(bx) {
  AttdefCache& labels = bx_.GetAttdefCache();
  const KernelTag standInLabel = labels.FindZeroLengthEdgeGroupAttdef();
  const KernelTag offsetLabel = labels.FindOffsetCurveGroupAttdef();
  if (!standInLabel && !offsetLabel) return;
  for (const KernelTag group : body.GetGroups()) {
    const bool isStandIn = standInLabel && bx_.EntityGetFirstAttrib(group, standInLabel);
    if (!isStandIn && !(offsetLabel && bx_.EntityGetFirstAttrib(group, offsetLabel))) continue;
    const KernelTags members = bx_.GroupGetEntities(group);
    if (members.size() != 2) continue;
    if (isStandIn) {
      standIns_.emplace_back(members[0], members[1]);
    } else {
      const bool isBaseFirst = bx_.GroupGetEntityLabel(group, members[0]) == AttdefCache::kBaseLabel;
      offsetCurves_.push_back({members[isBaseFirst ? 0 : 1], members[isBaseFirst ? 1 : 0], group});
    }
  }
}

CurveTies::~CurveTies() {
  AnswerScope::TidyUp([this] {
    for (const auto& [edge, curve] : standIns_) RestoreStandIn(edge, curve);
    for (const OffsetCurveGroupRecord& record : offsetCurves_) RestoreOffsetCurve(record);
  });
}

void CurveTies::RestoreStandIn(KernelTag edge, KernelTag curve) {
  AttdefCache& labels = bx_.GetAttdefCache();
  KernelTag present = 0;
  if (!bx_.EntityIsValid(curve) || (labels.ZeroLengthEdgeGroupGetGeometry(edge, &present) && present == curve)) return;
  const KernelTag group = bx_.EntityGetGroupWithAttdef(curve, labels.FindZeroLengthEdgeGroupAttdef());
  if (group) bx_.EntityDelete(group);
  if (!bx_.EntityIsValid(edge)) {
    if (labels.OffsetCurveGetOffsetCurves(curve).empty()) bx_.EntityDelete(curve);
    return;
  }
  if (bx_.EdgeGetCurve(edge)) return;  // it has got one of its own
  const QORBody from = QORBody::QORBodyOfEntity(curve), to = QORBody::QORBodyOfEntity(edge);
  if (from == to || MoveGeometryAlone(bx_, curve, from, to)) labels.ZeroLengthEdgeGroupCreate(to.tag(), edge, curve);
}

void CurveTies::RestoreOffsetCurve(const OffsetCurveGroupRecord& record) {
  if (bx_.GroupGetEntities(record.group).size() == 2) return;
  if (bx_.EntityIsValid(record.group)) bx_.EntityDelete(record.group);
  if (bx_.EntityIsValid(record.base) && bx_.EntityIsValid(record.offsetCurve)) {
    bx_.GetAttdefCache().OffsetCurveGroupJoin(record.base, record.offsetCurve);
  }
}

bool MoveGeometryAlone(BXUtils& bx, KernelTag geometry, const QORBody& from, const QORBody& to) {
  // Without its label a curve is only a curve, and its carrier not yet without purpose.
  AttdefCache& labels = bx.GetAttdefCache();
  LabelledDataRecord label;
  const bool hasLabel = labels.LabelledDataRead(geometry, label);
  if (hasLabel) labels.LabelledDataRemove(geometry);
  const bool hasMoved = bx.GeometryRemoveFromPart(from, geometry) && to.AddGeometry(geometry);
  return (!hasLabel || labels.LabelledDataWrite(geometry, label)) && hasMoved;
}

}  // namespace VOVERAD019
