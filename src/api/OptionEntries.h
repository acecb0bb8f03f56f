#pragma once

#include <type_traits>

#include "api/OptionsObjects.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019 {

class ConfigureOptions;
class GeometricFindOptions;

// Options are read and set by one line each: the holder's accessor, the answer without an interaction, and what stands
// against a change.

// Who keeps the options of an interaction.
template <class Holder>
Holder& GetOptionHolder(Interaction& interaction);
template <>
inline Interaction& GetOptionHolder(Interaction& interaction) {
  return interaction;
}
template <>
inline InteractionBase& GetOptionHolder(Interaction& interaction) {
  return interaction;
}
template <>
inline ConfigureOptions& GetOptionHolder(Interaction& interaction) {
  return *interaction.GetConfigureOptions();
}
template <>
inline GeometricFindOptions& GetOptionHolder(Interaction& interaction) {
  return *interaction.GetGeometricFindOptions();
}

// A reason to refuse a change, or success.
using OptionCheck = QOR::ResultType (*)(const Interaction& interaction);
QOR::ResultType Unstaged(const Interaction& interaction);
QOR::ResultType NotStarted(const Interaction& interaction);
QOR::ResultType NotConfigured(const Interaction& interaction);
QOR::ResultType NotConfiguredWithClasses(const Interaction& interaction);  // else always allowed
QOR::ResultType FindsClasses(const Interaction& interaction);
QOR::ResultType SolvesProfilesIn2D(const Interaction& interaction);
QOR::ResultType SolvesProfilesIn3D(const Interaction& interaction);

// Whether every check allows the change; the first that does not gives its code.
template <class... Checks>
bool Allows(const EntryScope& entry, Checks... checks) {
  QOR::ResultType code = QOR::ResultTypeSuccess;
  static_cast<void>(((code = checks(*entry)) || ...));
  if (code) entry.Refuse(code);
  return !code;
}

template <class Holder, class Value>
Value GetOption(const QOR::EntryHandle& handle, QOR::ResultType& result, Value (Holder::*get)() const,
                std::type_identity_t<Value> withoutInteraction) {
  const EntryScope entry(handle, result);
  return entry ? (GetOptionHolder<Holder>(*entry).*get)() : withoutInteraction;
}

template <class Holder, class Value, class... Checks>
void SetOption(const QOR::EntryHandle& handle, QOR::ResultType& result, void (Holder::*set)(Value),
               std::type_identity_t<Value> value, Checks... checks) {
  const EntryScope entry(handle, result);
  if (entry && Allows(entry, checks...) && IsStorable(entry, value)) (GetOptionHolder<Holder>(*entry).*set)(value);
}

// Options that are a list of references. Setting replaces the whole list, or nothing when a tag names no reference.
template <class Holder>
int GetReferenceList(const QOR::EntryHandle& handle, QOR::ResultType& result,
                     const std::vector<Reference*>& (Holder::*get)() const, QOR::Array<int>* tags) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const std::vector<Reference*>& references = (GetOptionHolder<Holder>(*entry).*get)();
  ToHost(TagsOf(references), tags);
  return static_cast<int>(references.size());
}

template <class Holder, class Check>
void SetReferenceList(const QOR::EntryHandle& handle, QOR::ResultType& result,
                      void (Holder::*set)(const std::vector<Reference*>&), const QOR::Array<int>& tags, Check check) {
  const EntryScope entry(handle, result);
  std::vector<Reference*> references;
  if (entry && Allows(entry, check) && entry.Find(tags, references)) {
    (GetOptionHolder<Holder>(*entry).*set)(references);
  }
}

// Options whose holder answers a code of its own.
template <class Holder, class Value>
void SetOption(const QOR::EntryHandle& handle, QOR::ResultType& result, QOR::ResultType (Holder::*set)(Value),
               std::type_identity_t<Value> value) {
  const EntryScope entry(handle, result);
  if (entry && IsStorable(entry, value)) result = (GetOptionHolder<Holder>(*entry).*set)(value);
}

// The rows of the tables of options. Their accessors bear the names of the entries.
#define QOR_GET(Holder, Type, Name, withoutInteraction)                       \
  Type Get##Name(EntryHandle& handle, ResultType& result) {                   \
    return GetOption(handle, result, &Holder::Get##Name, withoutInteraction); \
  }
#define QOR_SET(Holder, Type, Name, ...)                                             \
  void Set##Name(EntryHandle& handle, Type value, ResultType& result) {              \
    SetOption(handle, result, &Holder::Set##Name, value __VA_OPT__(, ) __VA_ARGS__); \
  }
#define QOR_OPTION(Holder, Type, Name, withoutInteraction, ...) \
  QOR_GET(Holder, Type, Name, withoutInteraction)               \
  QOR_SET(Holder, Type, Name, __VA_ARGS__)
// These write success too.
#define QOR_GET_CLEARED(Holder, Type, Name, withoutInteraction)                        \
  Type Get##Name(EntryHandle& handle, ResultType& result) {                            \
    return GetOption(handle, Cleared(result), &Holder::Get##Name, withoutInteraction); \
  }
#define QOR_SET_CLEARED(Holder, Type, Name, ...)                                              \
  void Set##Name(EntryHandle& handle, Type value, ResultType& result) {                       \
    SetOption(handle, Cleared(result), &Holder::Set##Name, value __VA_OPT__(, ) __VA_ARGS__); \
  }

}  // namespace VOVERAD019
