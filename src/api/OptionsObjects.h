#pragma once

#include <type_traits>

#include "api/EntryScope.h"
#include "api/FiniteNumbers.h"

namespace VOVERAD019 {

// Refuses, and is false, for a number that no file could hold.
template <class Value>
bool IsStorable(const EntryScope& entry, const Value& value) {
  const bool isStorable = IsFinite(value);
  if (!isStorable) entry.Refuse(QOR::ResultTypeNotFound);
  return isStorable;
}

// Entries that make options objects, and read and set one of their fields.

template <class Options>
int CreateOptions(const QOR::EntryHandle& handle, QOR::ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const Options* const options = Options::Create(entry);
  if (!options) result = QOR::ResultTypeFailed;
  return TagOf(options);
}

// The codes for a tag without an object and for an object of another kind. Most entries have one for both.
struct UnknownOptions {
  constexpr UnknownOptions(QOR::ResultType code) : missing(code), otherKind(code) {}
  constexpr UnknownOptions(QOR::ResultType missing, QOR::ResultType otherKind)
      : missing(missing), otherKind(otherKind) {}

  QOR::ResultType missing, otherKind;
};
inline constexpr UnknownOptions kUnknownFeatureOptions = {QOR::ResultTypeFailed, QOR::ResultTypeNotAllowed};

// Calls back with the object, or answers what stands for a missing one.
template <class Options, class Read>
auto ReadOptions(const QOR::EntryHandle& handle, QOR::ResultType& result, int options, const UnknownOptions& unknown,
                 std::invoke_result_t<Read, const Options&> without, Read read) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Options>(options, unknown.missing, unknown.otherKind);
  return found ? read(*found) : without;
}

// Counts a list and copies it out, unless the result says already that something went wrong. The output may be null.
template <class Options, class Settings, class Item>
int ReadOptionsList(const QOR::EntryHandle& handle, QOR::ResultType& result, int options,
                    std::vector<Item> Settings::*list, QOR::Array<Item>* output) {
  return ReadOptions<Options>(handle, result, options, QOR::ResultTypeNotFound, 0, [&](const Options& found) {
    if (result) return 0;
    const std::vector<Item>& items = found.GetSettings().*list;
    ToHost(items, output);
    return static_cast<int>(items.size());
  });
}

// The last arguments are those with tags of kernel entities.
template <class Options, class Change, class... Inputs>
void ChangeOptions(const QOR::EntryHandle& handle, QOR::ResultType& result, int options, const UnknownOptions& unknown,
                   Change change, const Inputs&... inputs) {
  const EntryScope entry(handle, result);
  entry.See(inputs...);
  if (auto* const found = entry.Find<Options>(options, unknown.missing, unknown.otherKind)) change(*found);
}

// Reads and sets the single fields of one kind of options object.
template <class Options>
struct OptionsFields {
  UnknownOptions unknown;

  template <class Settings, class Value>
  Value Get(const QOR::EntryHandle& handle, int options, Value Settings::*field, std::type_identity_t<Value> without,
            QOR::ResultType& result) const {
    return ReadOptions<Options>(handle, result, options, unknown, without,
                                [field](const Options& found) { return found.GetSettings().*field; });
  }

  template <class Settings, class Value>
  void Set(const QOR::EntryHandle& handle, int options, Value Settings::*field,
           const std::type_identity_t<Value>& value, QOR::ResultType& result) const {
    const EntryScope entry(handle, result);
    auto* const object = entry.Find<Options>(options, unknown.missing, unknown.otherKind);
    if (!object || !IsStorable(entry, value)) return;
    if constexpr (requires { object->Set(field, value); }) {
      object->Set(field, value);  // reports only a new value
    } else {
      object->ChangeSettings().*field = value;
    }
  }
};

}  // namespace VOVERAD019
