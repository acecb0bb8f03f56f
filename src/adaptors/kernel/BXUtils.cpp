/*
 * Wraps the kernel's calls for application items, the session and its memory, and holds two scope
 * guards for session-wide state. Each guard remembers the former setting when built and puts it
 * back when destroyed, so nested guards unwind in reverse order.
 */
#include "adaptors/kernel/BXUtils.h"

#include "adaptors/kernel/AttdefCache.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/kernel/KernelRecords.h"

namespace VOVERAD019 {

BXUtils::BXUtils() = default;
// Defined here because the header only forward-declares AttdefCache, and unique_ptr needs the
// complete type to delete it.
BXUtils::~BXUtils() = default;

AttdefCache& BXUtils::GetAttdefCache() {
  if (!attdefCache_) attdefCache_ = std::make_unique<AttdefCache>(*this);
  return *attdefCache_;
}

KernelTag BXUtils::AppitemCreate(void* pointer) {
  KernelTag item = 0;
  BX_APPITEM_create(1, &pointer, &item);
  return item;
}

void BXUtils::AppitemDestroy(const KernelTags& items) { BX_APPITEM_delete(Count(items), items.data()); }

void BXUtils::AppitemDelete(KernelTag item) { BX_APPITEM_delete(1, &item); }

void* BXUtils::AppitemGetPointer(KernelTag item) {
  void* pointer = nullptr;
  BX_APPITEM_ask(1, &item, &pointer);
  return pointer;
}

bool BXUtils::AppitemIs(KernelTag tag) { return AskLogical(BX_APPITEM_is, tag); }

KernelTag BXUtils::SessionGetCurrentPartition() {
  KernelTag partition = 0;
  BX_SESSION_ask_curr_partition(&partition);
  return partition;
}

bool BXUtils::SessionIsRollbackOn() {
  BX_LOGICAL_t isOn = 0;
  BX_SESSION_is_rollback_on(&isOn);
  return FromKernelLogical(isOn);
}

bool BXUtils::SessionGetPrecision() {
  double precision = 0;
  // Only the error code matters; the precision itself is dropped.
  return BX_SESSION_ask_precision(&precision) == BX::Error::Ok;
}

KernelVersion BXUtils::SessionGetKernelVersion() {
  BX_SESSION_version_s version;
  BX_SESSION_ask_kernel_version(&version);
  return {version.major, version.minor, version.build};
}

void BXUtils::MemoryFree(void* kernelArray) {
  if (kernelArray) BX_MEMORY_free(kernelArray);
}

// previous_ is declared before isThere_, whose initializer reads it.
CurrentPartitionSwitch::CurrentPartitionSwitch(KernelTag partition)
    : previous_(BXUtils().SessionGetCurrentPartition()), isThere_(partition == 0 || partition == previous_) {
  if (isThere_ || !previous_ || BX_PARTITION_set_current(partition) != BX::Error::Ok) {
    // Zero tells the destructor to restore nothing, whether the partition was already current or
    // the switch failed; isThere_ tells these apart. Going from partition 7 to 9 keeps 7 in
    // previous_, while asking for 7 again clears it.
    previous_ = 0;
  } else {
    isThere_ = true;
  }
}

// What is made next must not go to the wrong place, so a second try is due.
CurrentPartitionSwitch::~CurrentPartitionSwitch() {
  if (previous_ && BX_PARTITION_set_current(previous_) != BX::Error::Ok) BX_PARTITION_set_current(previous_);
}

GeneralTopologySwitch::GeneralTopologySwitch(bool wanted) : previous_(0) {
  // The old setting must be read before it is overwritten, as the destructor writes back exactly
  // this value.
  BX_SESSION_ask_general_topology(&previous_);
  BX_SESSION_set_general_topology(BXUtils::ToKernelLogical(wanted));
}

GeneralTopologySwitch::~GeneralTopologySwitch() { BX_SESSION_set_general_topology(previous_); }

}  // namespace VOVERAD019
