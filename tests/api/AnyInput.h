#pragma once

#include <memory>
#include <optional>
#include <random>
#include <span>
#include <string_view>
#include <vector>

#include "host/Interface.h"
#include "host/Registration.h"
#include "host/Result.h"

// Calls entries with arguments of any value.

inline std::mt19937 dice;
inline int Below(int limit) { return static_cast<int>(dice() % limit); }
inline std::vector<int> tags;  // what most numbers are taken from
inline bool onlyKnownEnumerators = false;
inline std::optional<double> onlyNumber;  // for all that are no integers
inline std::optional<int> onlyMissingPlace;

// What an entry reads or writes by reference stays until it has answered.
struct Kept {
  virtual ~Kept() = default;
};
struct KeptArguments {
  std::vector<std::unique_ptr<Kept>> values;
  QOR::ResultType* result = nullptr;  // one of them, for entries that have it
  int places = 0;                     // how many are made
};

struct AnyEntry {
  std::string_view name;
  QOR::SlotTable table;
  int index;
  void (*call)(void* entry, QOR::Interface& part, KeptArguments& arguments);
  int places;  // how many it reads by pointer, with directions and placements

  // Success for an entry without a result.
  QOR::ResultType Call(void** words, QOR::Interface& part) const;
};
std::span<const AnyEntry> AnyEntries();

inline bool EndsTheInteraction(const AnyEntry& entry) {
  return entry.name.starts_with("DestroyInteraction") || entry.name.starts_with("ClearInteraction");
}
