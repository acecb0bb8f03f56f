/*
 * Builds, finds and edits the groups of two that tie an offset curve to its base or an edge of no
 * length to its geometry. The two kinds tell their members apart differently: zero-length groups
 * go by position, offset groups by the entity labels kBaseLabel and kOffsetLabel. A group that no
 * longer has exactly two members is passed over by the lookups. Records returned by
 * OffsetCurveGroupsGetRecords carry the group's tag and can be handed to the replacing and adding
 * methods.
 */
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"

// Labelled groups of two: an offset curve with its base, an edge of no length with the geometry it stands for.
namespace VOVERAD019 {

namespace {

// Expects a group of two that holds the member.
KernelTag OtherMember(const KernelTags& members, KernelTag member) {
  return members.front() == member ? members.back() : members.front();
}

}  // namespace

QORBody AttdefCache::CurveGetCarrierBody(KernelTag curve) {
  if (!EntityHasLabelledData(curve)) return {};
  const QORBody body = QORBody::QORBodyOfEntity(curve);
  if (!body.IsNotNull() || body.GetType() != BX::BodyType::Minimum) return {};
  const KernelTags held = bx_.PartGetCurves(body.tag());
  // The body must hold this curve and no other; otherwise it has a purpose beyond carrying it.
  return held == KernelTags{curve} ? body : QORBody();
}

bool AttdefCache::ZeroLengthEdgeGroupCreate(KernelTag body, KernelTag edge, KernelTag geometry) {
  // The edge comes first and the geometry second, the positions 0 and 1 that the two getters below
  // ask for.
  const KernelTag group = bx_.GroupCreateFromEntities(body, {edge, geometry});
  return group && GetOrMakeAttrib(ZeroLengthEdgeGroup, group);
}

bool AttdefCache::ZeroLengthEdgeGroupGetEdge(KernelTag geometry, KernelTag* edge) {
  return ZeroLengthEdgeGroupGetMember(geometry, 0, edge);
}

bool AttdefCache::ZeroLengthEdgeGroupGetGeometry(KernelTag edge, KernelTag* geometry) {
  return ZeroLengthEdgeGroupGetMember(edge, 1, geometry);
}

bool AttdefCache::ZeroLengthEdgeGroupGetMember(KernelTag entity, size_t position, KernelTag* member) {
  const KernelTag attdef = FindZeroLengthEdgeGroupAttdef();
  const KernelTag group = attdef ? bx_.EntityGetGroupWithAttdef(entity, attdef) : 0;
  const KernelTags members = group ? bx_.GroupGetEntities(group) : KernelTags();
  if (members.size() != 2) return false;  // one of them is gone
  // A null pointer turns the call into a mere test for such a group.
  if (member) *member = members[position];
  return true;
}

bool AttdefCache::OffsetCurveGetAttribData(KernelTag curve, OffsetCurveData& data) {
  const KernelTag attrib = GetOffsetCurveDataAttrib(curve);
  if (attrib == 0) return false;
  // What cannot be read counts as set.
  int side = -1;
  int approximate = -1;
  bx_.AttribGetNthInt(attrib, kIntegersField, 0, side);
  bx_.AttribGetNthInt(attrib, kIntegersField, 1, approximate);
  data.side = side != 0;
  data.approximate = approximate != 0;
  std::vector<double> doubles;
  bx_.AttribGetDoubles(attrib, kDoublesField, doubles);
  // Without a stored double the caller's distance stays as it was.
  if (!doubles.empty()) data.distance = doubles.front();
  return true;
}

bool AttdefCache::OffsetCurveGetData(KernelTag curve, OffsetCurveData& data) {
  if (!OffsetCurveGetAttribData(curve, data)) return false;
  for (const OffsetCurveGroupRecord& record : OffsetCurveGroupsGetRecords(curve)) {
    // The curve may itself be the base of further offset curves. Those records are skipped, or its
    // own tag would be reported as its base. Without a fitting group the base is left alone and
    // the answer is still true.
    if (record.offsetCurve == curve) data.base = record.base;
  }
  return true;
}

bool AttdefCache::OffsetCurveGetGroupRecord(KernelTag curve, OffsetCurveGroupRecord& record) {
  if (!GetOffsetCurveDataAttrib(curve)) return false;
  bool found = false;
  for (const KernelTag group : bx_.EntityGetOwningGroups(curve)) {
    // Only groups in which the curve is the offset member count. Here they are recognised by the
    // entity label, not by the group's attribute.
    if (bx_.GroupGetEntityLabel(group, curve) != kOffsetLabel) continue;
    const KernelTags members = bx_.GroupGetEntities(group);
    if (members.size() != 2) continue;
    record = {OtherMember(members, curve), curve, group};
    found = true;
  }
  return found;
}

std::vector<OffsetCurveGroupRecord> AttdefCache::OffsetCurveGroupsGetRecords(KernelTag curve) {
  std::vector<OffsetCurveGroupRecord> records;
  const KernelTag attdef = FindOffsetCurveGroupAttdef();
  if (attdef == 0) return records;
  for (const KernelTag group : bx_.EntityGetGroupsWithAttdef(curve, attdef)) {
    const KernelTags members = bx_.GroupGetEntities(group);
    if (members.size() != 2) continue;
    // A base may go without a label.
    const bool baseIsFirst = bx_.GroupGetEntityLabel(group, members[0]) == kBaseLabel ||
                             bx_.GroupGetEntityLabel(group, members[1]) == kOffsetLabel;
    records.push_back({members[baseIsFirst ? 0 : 1], members[baseIsFirst ? 1 : 0], group});
  }
  return records;
}

KernelTags AttdefCache::OffsetCurveGetOffsetCurves(KernelTag base) {
  KernelTags curves;
  for (const OffsetCurveGroupRecord& record : OffsetCurveGroupsGetRecords(base)) {
    if (record.base == base) curves.push_back(record.offsetCurve);
  }
  return curves;
}

bool AttdefCache::OffsetCurveGroupJoin(KernelTag base, KernelTag offsetCurve) {
  const KernelTag body = bx_.EntityGetOwningBody(base);
  // The group is created in one body, so both curves have to belong to it.
  if (bx_.EntityGetOwningBody(offsetCurve) != body) return false;
  const KernelTag group = bx_.GroupCreateFromEntitiesWithLabels(body, {base, offsetCurve},
                                                                {{base, kBaseLabel}, {offsetCurve, kOffsetLabel}});
  // The attribute is what OffsetCurveGroupsGetRecords searches by; the entity labels alone would
  // not make the group visible there.
  return group && GetOrMakeAttrib(OffsetCurveGroup, group);
}

void AttdefCache::OffsetCurveGroupsClear(KernelTag offsetCurve) {
  const KernelTag attdef = FindOffsetCurveGroupAttdef();
  if (attdef == 0) return;
  for (const KernelTag group : bx_.EntityGetGroupsWithAttdef(offsetCurve, attdef)) {
    // Groups in which this curve serves as the base of another are kept.
    if (bx_.GroupGetEntityLabel(group, offsetCurve) != kOffsetLabel) continue;
    bx_.GroupRemoveAllEntities(group);
    bx_.EntityDelete(group);
  }
}

void AttdefCache::ReplaceFirstMember(OffsetCurveGroupRecord& record, KernelTag entity) {
  ReplaceMember(record.group, record.base, entity, kBaseLabel);
}

void AttdefCache::ReplaceSecondMember(OffsetCurveGroupRecord& record, KernelTag entity) {
  ReplaceMember(record.group, record.offsetCurve, entity, kOffsetLabel);
}

void AttdefCache::ReplaceMember(KernelTag group, KernelTag& member, KernelTag entity, int label) {
  bx_.GroupRemoveEntities(group, {member});
  bx_.GroupAddEntities(group, {entity});
  // The newcomer needs the role's label, since the lookups tell base from offset curve by it and
  // not by the order in the group.
  BX_GROUP_set_entity_label(group, entity, label);
  // This is a reference into the caller's record, which therefore keeps describing the group after
  // the exchange.
  member = entity;
}

bool AttdefCache::AddEntityToOffsetCurveGroups(KernelTag entity, const std::vector<OffsetCurveGroupRecord>& records) {
  bool succeeded = false;
  for (const auto& [base, offsetCurve, group] : records) {
    // The role comes from the record, so the entity must be one of the two tags in it; a group
    // whose record names neither is not touched.
    const int label = entity == offsetCurve ? kOffsetLabel : kBaseLabel;
    succeeded = (entity == base || entity == offsetCurve) && bx_.GroupAddEntities(group, {entity}) &&
                BX_GROUP_set_entity_label(group, entity, label) == BX::Error::Ok;
  }
  return succeeded;
}

}  // namespace VOVERAD019
