#pragma once

#include <functional>

#include "api/EntryScope.h"

namespace VOVERAD019::Implementation {

// One answer of a pattern; the fallback, with a code, when there is no such pattern.
template <class Kind, class Answer, class Ask>
Answer AskPattern(QOR::EntryHandle& handle, int pattern, QOR::ResultType& result, Answer fallback, const Ask& ask) {
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Kind>(pattern, QOR::ResultTypeFailed);
  return found ? std::invoke(ask, *found) : fallback;
}

}  // namespace VOVERAD019::Implementation
