#include <algorithm>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "geometry/Vec.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/Rule.h"

namespace VOVERAD019::Implementation {
namespace {

Vec FrameDirection(const double* direction) {
  return direction ? Vec{direction[0], direction[1], direction[2]} : Vec();
}

int MakeRule(const EntryScope& entry, RuleType type, const Array<int>& references, const double* frameDirection,
             ResultType& result) {
  if (entry->GetProfileSolverType() == ProfileSolverType2D) {
    entry.Refuse(ResultTypeNotAllowed);
    return 0;
  }
  if (references.GetSize() == 0) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  constexpr bool isFound = false, isApplicationDefined = true;
  return TagOf(VOVERAD019::Rule::Create(entry, entry.Get<Reference>(references), type, RuleStateApply,
                                        FrameDirection(frameDirection), isFound, isApplicationDefined, result));
}

int MakeLateRule(const EntryScope& entry, RuleType type, const Array<int>& tags, const double* frameDirection,
                 ResultType& result) {
  const std::vector<Reference*> references = entry.Get<Reference>(tags);
  const bool isAnyBeingReplaced = std::ranges::any_of(references, [&](const Reference* reference) {
    return reference && entry->IsFaceBeingReplaced(reference->GetEntityTag());
  });
  if (isAnyBeingReplaced) {
    entry.Refuse(ResultTypeNotFound);
    return 0;
  }
  return TagOf(VOVERAD019::Rule::CreateLateRule(entry, references, type, FrameDirection(frameDirection), result));
}

}  // namespace

int CreateRule(EntryHandle& handle, RuleType type, int reference, const double* frameDirection, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? MakeRule(entry, type, {reference}, frameDirection, result) : 0;
}

int CreateRuleForReferences(EntryHandle& handle, RuleType type, const Array<int>& references,
                            const double* frameDirection, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? MakeRule(entry, type, references, frameDirection, result) : 0;
}

int CreateLateRule(EntryHandle& handle, RuleType type, int reference, const double* frameDirection,
                   ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? MakeLateRule(entry, type, {reference}, frameDirection, result) : 0;
}

int CreateLateRuleForReferences(EntryHandle& handle, RuleType type, const Array<int>& references,
                                const double* frameDirection, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  return entry ? MakeLateRule(entry, type, references, frameDirection, result) : 0;
}

}  // namespace VOVERAD019::Implementation
