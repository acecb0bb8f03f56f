/*
 * Reads and sets the switches and numbers of the session, and answers questions about its model as
 * a whole. The entry points for settings name a member of Session, and a few helpers read or write
 * it through a pointer to that member, inside Ask. Memory that callers take or give back passes
 * through here too; releasing it goes round Ask and reports success.
 */
#include <cmath>

#include "kernel/bx.h"
#include "kernel/bx_answers.h"
#include "kernel/model/Call.h"
#include "kernel/model/Session.h"

using namespace kernel;

namespace {

constexpr BX_SESSION_version_s kVersion = {1, 0, 0};

// The pointer to member lets one function serve each switch; the bool becomes the logical type of
// the interface on its way out.
int AskSwitch(const char* function, bool Session::*which, BX_LOGICAL_t* isOn) {
  return Ask(function, [&] { Put(isOn, BX_LOGICAL_t(TheSession().*which)); });
}
int SetSwitch(const char* function, bool Session::*which, BX_LOGICAL_t isOn) {
  // Whatever is not zero counts as on, so 2 is stored as true and reads back as 1.
  return Ask(function, [&] { TheSession().*which = isOn != 0; });
}

int AskNumber(const char* function, double Session::*which, double* number) {
  return Ask(function, [&] { Put(number, TheSession().*which); });
}
int SetPrecision(const char* function, double Session::*which, double precision) {
  return Ask(function, [&] {
    // Zero, negative numbers, infinities and NaN are refused before the session is touched, so the
    // former precision stays in force.
    Require(std::isfinite(precision) && precision > 0);
    TheSession().*which = precision;
  });
}

}  // namespace

int BX_SESSION_ask_precision(double* precision) { return AskNumber(__func__, &Session::precision, precision); }
int BX_SESSION_set_precision(double precision) { return SetPrecision(__func__, &Session::precision, precision); }
int BX_SESSION_ask_angle_precision(double* precision) {
  return AskNumber(__func__, &Session::anglePrecision, precision);
}
int BX_SESSION_set_angle_precision(double precision) {
  return SetPrecision(__func__, &Session::anglePrecision, precision);
}

int BX_SESSION_is_rollback_on(BX_LOGICAL_t* isOn) { return AskSwitch(__func__, &Session::isRollbackOn, isOn); }

int BX_SESSION_ask_curr_partition(int* partition) {
  return Ask(__func__, [&] { Put(partition, TheModel().CurrentPartition()); });
}

int BX_SESSION_ask_parts(int* count, int** parts) {
  return Ask(__func__, [&] {
    std::vector<int> all;
    // Goes through each partition, not just the current one, and lists the bodies partition by
    // partition.
    for (const auto& [tag, partition] : TheModel().Partitions()) {
      all.insert(all.end(), partition->bodies.begin(), partition->bodies.end());
    }
    HandOut(all, count, parts);
  });
}

int BX_SESSION_ask_tag_highest(int* tag) {
  return Ask(__func__, [&] { Put(tag, TheModel().HighestTag()); });
}

int BX_SESSION_ask_unanswered(int* count) {
  return Ask(__func__, [&] { Put(count, unansweredCalls); });
}

int BX_SESSION_ask_kernel_version(BX_SESSION_version_s* version) {
  return Ask(__func__, [&] { Put(version, kVersion); });
}

int BX_SESSION_ask_general_topology(BX_LOGICAL_t* isOn) { return AskSwitch(__func__, &Session::generalTopology, isOn); }
int BX_SESSION_set_general_topology(BX_LOGICAL_t isOn) { return SetSwitch(__func__, &Session::generalTopology, isOn); }
int BX_SESSION_ask_check_arguments(BX_LOGICAL_t* isOn) { return AskSwitch(__func__, &Session::checkArguments, isOn); }
int BX_SESSION_set_check_arguments(BX_LOGICAL_t isOn) { return SetSwitch(__func__, &Session::checkArguments, isOn); }
int BX_SESSION_ask_check_self_int(BX_LOGICAL_t* isOn) {
  return AskSwitch(__func__, &Session::checkSelfIntersection, isOn);
}
int BX_SESSION_set_check_self_int(BX_LOGICAL_t isOn) {
  return SetSwitch(__func__, &Session::checkSelfIntersection, isOn);
}
int BX_SESSION_ask_swept_spun_surfs(BX_LOGICAL_t* isOn) {
  return AskSwitch(__func__, &Session::sweptAndSpunSurfaces, isOn);
}
int BX_SESSION_set_swept_spun_surfs(BX_LOGICAL_t isOn) {
  return SetSwitch(__func__, &Session::sweptAndSpunSurfaces, isOn);
}

int BX_SESSION_ask_smp(BX_SESSION_smp_o_s* options) {
  return Ask(__func__, [&] { Put(options, TheSession().threads); });
}

int BX_SESSION_set_smp(const BX_SESSION_smp_o_s* options) {
  return Ask(__func__, [&] {
    // The choice is judged on a local copy. The session takes it as a whole once its format is one
    // of the three known ones, and otherwise keeps what it had.
    const BX_SESSION_smp_o_s threads = Chosen(options);
    Require(threads.format == BX_thread_disabled_c || threads.format == BX_thread_per_processor_c ||
            threads.format == BX_thread_absolute_c);
    TheSession().threads = threads;
  });
}

int BX_SESSION_ask_software_option(int token, int* value) {
  return Ask(__func__, [&] {
    const auto& options = TheSession().softwareOptions;
    const auto found = options.find(token);
    // A token without an entry reads as 0. Looking it up with find adds nothing to the map, which
    // the index operator would do.
    Put(value, found == options.end() ? 0 : found->second);
  });
}

int BX_SESSION_set_software_option(int token, int value) {
  return Ask(__func__, [&] { TheSession().softwareOptions[token] = value; });
}

int BX_CLASS_is_subclass(int cls, int of, BX_LOGICAL_t* isSubclass) {
  return Ask(__func__, [&] { Put(isSubclass, BX_LOGICAL_t(IsSubclass(cls, of))); });
}

int BX_MEMORY_alloc(std::size_t bytes, void** memory) {
  return Ask(__func__, [&] {
    // The result is written straight through this pointer, so null has to be refused before
    // anything is allocated.
    Require(memory);
    *memory = Allocate(bytes);
  });
}

// What releases cannot fail, so that no planted failure leaves memory behind.
int BX_MEMORY_free(void* memory) {
  Free(memory);
  return BX::Error::Ok;
}

// The first block belongs to the caller and is only emptied, while those chained behind it are
// freed themselves. For a chain of first, A and B the order is: bytes of A, A, bytes of B, B, and
// last the bytes of the first.
int BX_MEMORY_block_f(BX_MEMORY_block_s* first) {
  if (!first) return BX::Error::Ok;
  for (BX_MEMORY_block_s* block = first->next; block;) {
    // Read before the block that holds it is freed.
    BX_MEMORY_block_s* const next = block->next;
    Free(block->bytes);
    Free(block);
    block = next;
  }
  // The first block is reset after this, so it no longer points to freed bytes or blocks.
  Free(first->bytes);
  *first = {};
  return BX::Error::Ok;
}
