#pragma once

#include "api/EntryScope.h"

namespace VOVERAD019 {

// Entries that make options objects, and read and set one of their fields.

template <class Options>
int CreateOptions(const QOR::EntryHandle& handle, QOR::ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? TagOf(Options::Create(entry)) : 0;
}

// Calls back with the object, or answers what stands for a missing one.
template <class Options, class Read>
auto ReadOptions(const QOR::EntryHandle& handle, QOR::ResultType& result, int options, QOR::ResultType unknown,
                 std::invoke_result_t<Read, const Options&> without, Read read) {
  const EntryScope entry(handle, result);
  const auto* const found = entry ? entry.Find<Options>(options, unknown, unknown) : nullptr;
  return found ? read(*found) : without;
}

template <class Options, class Change>
void ChangeOptions(const QOR::EntryHandle& handle, QOR::ResultType& result, int options, QOR::ResultType unknown,
                   Change change) {
  const EntryScope entry(handle, result);
  if (auto* const found = entry ? entry.Find<Options>(options, unknown, unknown) : nullptr) change(*found);
}

}  // namespace VOVERAD019
