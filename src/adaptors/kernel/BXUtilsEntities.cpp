/*
 * Answers questions about a kernel entity of arbitrary class and carries out deletion, copying and
 * label transfer on it. The queries pass a tag to a kernel call and hand back tags, with 0 or an
 * empty list standing for no answer. Copying and deleting also consult the shared AttdefCache,
 * because labelled data and offset curve groups live beside the geometry and have to be kept in
 * step with it.
 */
#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"
#include "adaptors/kernel/QORBody.h"

namespace VOVERAD019 {

namespace {

// Curves and surfaces come as many concrete classes, so they are recognised by descent from a
// family class, which a switch on the exact class can't do.
bool IsSubclass(int kernelClass, int of) {
  BX_LOGICAL_t isSubclass = 0;
  BX_CLASS_is_subclass(kernelClass, of, &isSubclass);
  return BXUtils::FromKernelLogical(isSubclass);
}

}  // namespace

bool BXUtils::EntityIsValid(KernelTag entity) { return AskLogical(BX_ENTITY_is, entity); }

int BXUtils::EntityGetIdentifier(KernelTag entity) {
  return EntityIsValid(entity) ? AskInt(BX_ENTITY_ask_identifier, entity) : 0;
}

KernelTag BXUtils::EntityGetPartition(KernelTag entity) { return AskInt(BX_ENTITY_ask_partition, entity); }

// An attribute is resolved through its owner by recursion: for an attribute on a face, the second
// call takes the face case and returns the face's body. Groups, points, curves and surfaces are
// asked for their part instead. A class that has no case and belongs to neither the curve nor the
// surface family gives 0.
KernelTag BXUtils::EntityGetOwningBody(KernelTag entity) {
  const int kernelClass = EntityAskKernelClass(entity);
  switch (kernelClass) {
    case BX_CLASS_null:
      return 0;
    case BX_CLASS_body:
      return entity;
    case BX_CLASS_region:
      return AskInt(BX_REGION_ask_body, entity);
    case BX_CLASS_shell:
      return AskInt(BX_SHELL_ask_body, entity);
    case BX_CLASS_face:
      return AskInt(BX_FACE_ask_body, entity);
    case BX_CLASS_edge:
      return AskInt(BX_EDGE_ask_body, entity);
    case BX_CLASS_vertex:
      return AskInt(BX_VERTEX_ask_body, entity);
    case BX_CLASS_group:
      return AskInt(BX_GROUP_ask_part, entity);
    case BX_CLASS_attrib:
      return EntityGetOwningBody(AttribGetOwner(entity));
    case BX_CLASS_point:
      return AskInt(BX_POINT_ask_part, entity);
  }
  if (IsSubclass(kernelClass, BX_CLASS_curve)) return AskInt(BX_CURVE_ask_part, entity);
  if (IsSubclass(kernelClass, BX_CLASS_surf)) return AskInt(BX_SURF_ask_part, entity);
  return 0;
}

KernelTag BXUtils::EntityGetFirstAttrib(KernelTag entity, KernelTag attdef) {
  KernelTag attrib = 0;
  BX_ENTITY_ask_first_attrib(entity, attdef, &attrib);
  return attrib;
}

KernelTags BXUtils::EntityGetAttribs(KernelTag entity, KernelTag attdef) {
  if (!EntityIsValid(entity)) return {};
  return AskList(BX_ENTITY_ask_attribs, entity, attdef);
}

KernelTag BXUtils::EntityGetOffsetCurveGroupAttrib(KernelTag entity) {
  const KernelTag attdef = GetAttdefCache().FindOffsetCurveGroupAttdef();
  return attdef ? EntityGetFirstAttrib(entity, attdef) : 0;
}

KernelTags BXUtils::EntityGetOwningGroups(KernelTag entity) { return AskList(BX_ENTITY_ask_owning_groups, entity); }

KernelTag BXUtils::EntityGetGroupWithAttdef(KernelTag entity, KernelTag attdef) {
  const KernelTags groups = EntityGetGroupsWithAttdef(entity, attdef);
  return groups.empty() ? 0 : groups.front();
}

// A group stays only if it carries exactly one attribute of this definition; with none or with two
// it is dropped.
KernelTags BXUtils::EntityGetGroupsWithAttdef(KernelTag entity, KernelTag attdef) {
  KernelTags groups = EntityGetOwningGroups(entity);
  std::erase_if(groups, [&](KernelTag group) {
    const KernelTags attribs = EntityGetAttribs(group, attdef);
    return attribs.size() != 1;
  });
  return groups;
}

// An empty list counts as success and doesn't reach the kernel, whereas EntityDelete treats tag 0
// as failure.
bool BXUtils::EntitiesDelete(const KernelTags& entities) {
  return entities.empty() || BX_ENTITY_delete(Count(entities), entities.data()) == BX::Error::Ok;
}

bool BXUtils::EntityDelete(KernelTag entity) {
  if (entity == 0) return false;
  // A curve that has a carrier body goes by deleting that body, so the carrier isn't left behind.
  // The nested call receives the body's tag and ends in the plain kernel deletion.
  if (EntityIsCurve(entity)) {
    const QORBody carrier = GetAttdefCache().CurveGetCarrierBody(entity);
    if (carrier.IsNotNull()) return EntityDelete(carrier.tag());
  }
  return BX_ENTITY_delete(1, &entity) == BX::Error::Ok;
}

KernelTag BXUtils::EntityCopy(KernelTag entity) {
  AttdefCache& labels = GetAttdefCache();
  // The copy of an offset curve lies in the body of its base: only there can the two be tied.
  OffsetCurveGroupRecord group;
  const bool isTied = labels.OffsetCurveGetGroupRecord(entity, group);
  const QORBody home = isTied ? QORBody::QORBodyOfEntity(group.base) : QORBody();
  // The switch has to stand before the copy call, as it decides the partition current while the
  // copy is made.
  const CurrentPartitionSwitch partition(home.GetPartition());
  KernelTag copy = 0;
  if (BX_ENTITY_copy(entity, &copy) != BX::Error::Ok) return 0;
  LabelledDataRecord label;
  if (labels.LabelledDataRead(entity, label)) labels.LabelledDataWrite(copy, label);
  // The tie is recorded only once the base's body has accepted the copy. If it refuses, the copy
  // is still returned, but untied.
  if (isTied && home.AddGeometry(copy)) labels.OffsetCurveGroupJoin(group.base, copy);
  return copy;
}

bool BXUtils::EntityTransferLabelledData(KernelTag source, KernelTag target, bool remove) {
  AttdefCache& labels = GetAttdefCache();
  LabelledDataRecord label;
  // The source's label is removed only after the target's has been written, so a failed write
  // leaves the source as it was.
  if (!labels.LabelledDataRead(source, label) || !labels.LabelledDataWrite(target, label)) return false;
  return !remove || labels.LabelledDataRemove(source);
}

void BXUtils::EntityClearLabelledData(KernelTag entity) {
  GetAttdefCache().LabelledDataRemove(entity);
  GetAttdefCache().OffsetCurveGroupsClear(entity);
}

}  // namespace VOVERAD019
