#pragma once

#include <array>

namespace QOR {

// Where a host keeps the addresses of the unit's entries. The unit reads words 1 to 3, which lead to the three
// smaller tables, and writes the entries' addresses; words it has no entry for stay as they are.
struct RegistrationRecord {
  std::array<void*, 1048> words{};
  std::array<void*, 161> a{};
  std::array<void*, 8> b{};
  std::array<void*, 10> c{};

  RegistrationRecord() { words[1] = a.data(), words[2] = b.data(), words[3] = c.data(); }
  RegistrationRecord(const RegistrationRecord&) = delete;
  RegistrationRecord& operator=(const RegistrationRecord&) = delete;
};

enum class SlotTable { Main, A, B, C };

inline void*& WordAt(SlotTable table, int index, void** words) {
  return table == SlotTable::Main ? words[index] : static_cast<void**>(words[int(table)])[index];
}

// The place of one entry and what it takes and answers. The unit registers it and the host calls it through the
// same slot, so that both always agree. An int that names an object is its tag, 0 for none; a plain value without
// a name is not read.
template <SlotTable table, class Signature>
struct Slot {
  using Entry = Signature;

  int index;

  void Put(void** words, Signature* entry) const { WordAt(table, index, words) = reinterpret_cast<void*>(entry); }
  // Null when nothing is registered there.
  Signature* Get(void** words) const { return reinterpret_cast<Signature*>(WordAt(table, index, words)); }
};

template <class Signature>
using MainSlot = Slot<SlotTable::Main, Signature>;
template <class Signature>
using SlotA = Slot<SlotTable::A, Signature>;
template <class Signature>
using SlotB = Slot<SlotTable::B, Signature>;
template <class Signature>
using SlotC = Slot<SlotTable::C, Signature>;

}  // namespace QOR

// The one function that the unit exports for the host to find by name.
extern "C" void RegisterImplementation(void** words);
