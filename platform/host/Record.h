#pragma once

#include <optional>

// The lines that declare a record's fields: a public member with a default value, and its accessors.
#define QOR_FIELD(Type, member, Name, ...)                     \
  Type member{__VA_ARGS__};                                    \
  const decltype(member)& Get##Name() const { return member; } \
  void Set##Name(const decltype(member)& newValue) { member = newValue; }

// A field that may be missing: its getter is false then and writes nothing.
#define QOR_OPTIONAL(Type, member, Name) \
  std::optional<Type> member{};          \
  bool Get##Name(Type& copy) const {     \
    if (member) copy = *member;          \
    return member.has_value();           \
  }                                      \
  void Set##Name(const Type& newValue) { member = newValue; }
