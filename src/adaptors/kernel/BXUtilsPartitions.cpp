#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"

namespace VOVERAD019 {

namespace {

// What changed between two states of a partition. Goes into each of the kernel's calls that tell it.
struct Changes {
  KernelArray<int> created;
  KernelArray<int> modified;
  KernelArray<int> deleted;

  void CopyTo(KernelTags* createdTags, KernelTags* modifiedTags, KernelTags* deletedTags) const {
    if (createdTags) *createdTags = created.ToVector();
    if (modifiedTags) *modifiedTags = modified.ToVector();
    if (deletedTags) *deletedTags = deleted.ToVector();
  }
};

template <class Options>
void Want(Options& options, const KernelTags* created, const KernelTags* modified, const KernelTags* deleted) {
  options.wantNew = BXUtils::ToKernelLogical(created);
  options.wantModified = BXUtils::ToKernelLogical(modified);
  options.wantDeleted = BXUtils::ToKernelLogical(deleted);
}

BX_CLASS_list_s ToClassList(const std::vector<int>& classes) { return {Count(classes), classes.data()}; }

}  // namespace

KernelTag BXUtils::PartitionMakePmark(KernelTag partition, KernelTags* created, KernelTags* modified,
                                      KernelTags* deleted, bool faces, bool edges, bool vertices) {
  std::vector<int> classes;
  std::vector<int> modifiedClasses;
  const auto add = [&](int kernelClass) {
    classes.push_back(kernelClass);
    modifiedClasses.push_back(kernelClass);
  };
  if (faces) add(BX_CLASS_face);
  if (edges) {
    add(BX_CLASS_edge);
    modifiedClasses.push_back(BX_CLASS_fin);
  }
  if (vertices) add(BX_CLASS_vertex);

  BX_PARTITION_make_pmark_o_s options;
  Want(options, created, modified, deleted);
  options.newClasses = options.deletedClasses = ToClassList(classes);
  options.modifiedClasses = ToClassList(modifiedClasses);
  KernelTag pmark = 0;
  Changes changes;
  if (BX_PARTITION_make_pmark_2(partition, &options, &pmark, &changes.created.count, &changes.created.array,
                                &changes.modified.count, &changes.modified.array, &changes.deleted.count,
                                &changes.deleted.array) != BX::Error::Ok) {
    return 0;
  }
  changes.CopyTo(created, modified, deleted);
  if (edges && modified) {
    // A modified fin stands for its edge, which comes behind all others and only once.
    modified->clear();
    KernelTagSet reportedEdges;
    KernelTags finEdges;
    for (const KernelTag entity : changes.modified) {
      const EntityClass entityClass = EntityGetClass(entity);
      if (entityClass == EntityClass::Fin) {
        finEdges.push_back(FinGetEdge(entity));
        continue;
      }
      if (entityClass == EntityClass::Edge) reportedEdges.insert(entity);
      modified->push_back(entity);
    }
    for (const KernelTag edge : finEdges) {
      if (edge != 0 && reportedEdges.insert(edge).second) modified->push_back(edge);
    }
  }
  return pmark;
}

bool BXUtils::PmarkGoto(KernelTag pmark, KernelTags* created, KernelTags* modified, KernelTags* deleted) {
  if (!PmarkIs(pmark)) return false;

  BX_PMARK_goto_o_s options;
  Want(options, created, modified, deleted);
  Changes changes;
  if (BX_PMARK_goto_2(pmark, &options, &changes.created.count, &changes.created.array, &changes.modified.count,
                      &changes.modified.array, &changes.deleted.count, &changes.deleted.array) != BX::Error::Ok) {
    return false;
  }
  changes.CopyTo(created, modified, deleted);
  return true;
}

bool BXUtils::PmarkAskEntities(KernelTag pmark, KernelTags* created, KernelTags* modified, KernelTags* deleted) {
  return PmarkAskEntitiesOfClasses(pmark, {}, 0, created, modified, deleted);
}

bool BXUtils::PmarkAskEntitiesOfClasses(KernelTag pmark, const std::vector<int>& kernelClasses, KernelTag otherPmark,
                                        KernelTags* created, KernelTags* modified, KernelTags* deleted) {
  BX_PMARK_ask_entities_o_s options;
  Want(options, created, modified, deleted);
  options.otherMark = otherPmark;
  options.newClasses = options.modifiedClasses = options.deletedClasses = ToClassList(kernelClasses);
  Changes changes;
  if (BX_PMARK_ask_entities(pmark, &options, &changes.created.count, &changes.created.array, &changes.modified.count,
                            &changes.modified.array, &changes.deleted.count, &changes.deleted.array) != BX::Error::Ok) {
    return false;
  }
  changes.CopyTo(created, modified, deleted);
  return true;
}

bool BXUtils::PmarkIs(KernelTag tag) { return AskLogical(BX_PMARK_is, tag); }

bool BXUtils::PmarkDelete(KernelTag pmark) { return BX_PMARK_delete(1, &pmark, nullptr) == BX::Error::Ok; }

bool BXUtils::PmarksDelete(const KernelTags& pmarks) {
  int notDeleted = 0;
  return BX_PMARK_delete(Count(pmarks), pmarks.data(), &notDeleted) == BX::Error::Ok && notDeleted == 0;
}

bool BXUtils::PartitionIsValid(KernelTag partition) {
  KernelTag pmark = 0;
  BX_LOGICAL_t standsAt = 0;
  const int code = BX_PARTITION_ask_pmark(partition, &pmark, &standsAt);
  return code == BX::Error::Ok || code == BX::Error::NoMemory;  // without memory it cannot tell, and has lost none
}

KernelTag BXUtils::PartitionGetPmark(KernelTag partition, bool* unchanged) {
  KernelTag pmark = 0;
  BX_LOGICAL_t standsAt = 1;
  BX_PARTITION_ask_pmark(partition, &pmark, &standsAt);
  if (unchanged) *unchanged = FromKernelLogical(standsAt);
  return pmark;
}

KernelTag BXUtils::PartitionCreateEmpty() {
  KernelTag partition = 0;
  BX_PARTITION_create_empty(&partition);
  return partition;
}

bool BXUtils::PartitionDelete(KernelTag partition) { return BX_PARTITION_delete(partition, nullptr) == BX::Error::Ok; }

void BXUtils::PartitionSetCurrent(KernelTag partition) { BX_PARTITION_set_current(partition); }

KernelTags BXUtils::PartitionGetGeometries(KernelTag partition) { return AskList(BX_PARTITION_ask_geoms, partition); }

KernelTag BXUtils::PartFindEntityByIdent(KernelTag part, EntityClass entityClass, int identifier) {
  int kernelClass = EntityClassToKernelClass(entityClass);
  for (const int family : {BX_CLASS_curve, BX_CLASS_surf}) {
    BX_LOGICAL_t isSubclass = 0;
    BX_CLASS_is_subclass(kernelClass, family, &isSubclass);
    if (FromKernelLogical(isSubclass)) kernelClass = family;
  }
  KernelTag entity = 0;
  BX_PART_find_entity_by_ident(part, kernelClass, identifier, &entity);
  return entity;
}

}  // namespace VOVERAD019
