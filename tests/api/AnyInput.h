#pragma once

#include <memory>
#include <random>
#include <span>
#include <string_view>
#include <vector>

#include "host/Interface.h"
#include "host/Registration.h"

// Calls entries with arguments of any value.

inline std::mt19937 dice;
inline int Below(int limit) { return static_cast<int>(dice() % limit); }
inline std::vector<int> tags;  // what most numbers are taken from

// What an entry reads or writes by reference stays until it has answered.
struct Kept {
  virtual ~Kept() = default;
};
using KeptArguments = std::vector<std::unique_ptr<Kept>>;

struct AnyEntry {
  std::string_view name;
  QOR::SlotTable table;
  int index;
  void (*call)(void* entry, QOR::Interface& part, KeptArguments& arguments);

  void Call(void** words, QOR::Interface& part) const;
};
std::span<const AnyEntry> AnyEntries();
