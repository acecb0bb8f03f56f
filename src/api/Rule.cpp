#include <algorithm>
#include <cmath>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "api/InputChecks.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "relations/Rule.h"

namespace VOVERAD019::Implementation {
namespace {

Vec FrameDirection(const double* direction) {
  return direction ? Vec{direction[0], direction[1], direction[2]} : Vec();
}

// The host may leave it out. What is no number could not be read from a file.
bool IsDirection(const double* direction) {
  return !direction || std::all_of(direction, direction + 3, [](double value) { return std::isfinite(value); });
}

VOVERAD019::Rule* FindRule(const EntryScope& entry, int tag) {
  return entry.Find<VOVERAD019::Rule>(tag, ResultTypeNotFound, ResultTypeNotFound);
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
  if (!IsDirection(frameDirection)) {
    entry.Refuse(ResultTypeFailed);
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
  if (isAnyBeingReplaced || !IsDirection(frameDirection)) {
    entry.Refuse(isAnyBeingReplaced ? ResultTypeNotFound : ResultTypeFailed);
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

// What a rule says.

void RuleSetState(EntryHandle& handle, int rule, RuleState state, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<VOVERAD019::Rule>(rule, ResultTypeFailed, ResultTypeFailed);
  if (found && IsNamed(entry, state)) found->SetState(state);
}

RuleState RuleGetState(EntryHandle& handle, int rule, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindRule(entry, rule);
  return found ? found->GetState() : RuleStateApply;
}

RuleType RuleGetType(EntryHandle& handle, int rule, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindRule(entry, rule);
  return found ? found->GetRuleType() : RuleTypeDoNotMove;
}

void RuleGetVector(EntryHandle& handle, int rule, double* vector, ResultType& result) {
  const EntryScope entry(handle, result);
  if (const auto* const found = FindRule(entry, rule)) ToHost(found->GetDirection(), vector);
}

bool RuleIsFoundInLastConfigure(EntryHandle& handle, int rule, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindRule(entry, rule);
  return found && found->GetFoundInLastConfigure();
}

bool RuleIsAppliedInLastConfigure(EntryHandle& handle, int rule, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindRule(entry, rule);
  return found && found->GetFoundInLastConfigure() && found->GetAppliedInLastConfigure();
}

// Its references.

// For rules of one reference.
int RuleGetReference(EntryHandle& handle, int rule, ResultType& result) {
  const EntryScope entry(handle, result);
  const auto* const found = FindRule(entry, rule);
  if (!found) return 0;
  const int tag = found->GetReferences().size() == 1 ? TagOf(found->GetReference()) : 0;
  if (!tag) entry.Refuse(ResultTypeNotFound);
  return tag;
}

int RuleGetReferences(EntryHandle& handle, int rule, Array<int>& tags, ResultType& result) {
  const EntryScope entry(handle, result);
  tags.RemoveAll();
  const auto* const found = FindRule(entry, rule);
  if (!found) return 0;
  for (const ReferenceBase* const reference : found->GetReferences()) {
    if (!reference) {
      entry.Refuse(ResultTypeFailed);
      return 0;
    }
    tags.Add(TagOf(reference));
  }
  return tags.GetSize();
}

void RuleSetReferenceSubtype(EntryHandle& handle, int rule, int reference, ReferenceSubtype subtype,
                             ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  auto* const found = FindRule(entry, rule);
  auto* const member = found ? entry.Find<ReferenceBase>(reference, ResultTypeNotFound, ResultTypeNotFound) : nullptr;
  if (member && !found->SetReferenceSubtype(member, subtype)) entry.Refuse(ResultTypeFailed);
}

ReferenceSubtype RuleGetReferenceSubtype(EntryHandle& handle, int rule, int reference, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  const auto* const found = FindRule(entry, rule);
  ReferenceSubtype subtype = ReferenceSubtypeBoundary;
  if (found && !found->GetReferenceSubtype(entry.Get<ReferenceBase>(reference), subtype)) {
    entry.Refuse(ResultTypeNotFound);
  }
  return subtype;
}

}  // namespace VOVERAD019::Implementation
