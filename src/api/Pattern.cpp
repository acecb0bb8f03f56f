#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "api/Entries.h"
#include "api/EntryScope.h"
#include "api/HostGeometry.h"
#include "api/PatternEntries.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "features/patterns/UserDefinedPattern.h"
#include "geometry/Xform.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019::Implementation {
namespace {

// Patterns of a kind are counted by themselves, in the order of all patterns.
int CountPatterns(EntryHandle& handle, int (Interaction::*count)() const, ResultType& result) {
  const EntryScope entry(handle, result);
  return entry ? (entry->*count)() : 0;
}

template <class Pattern>
int PatternAt(EntryHandle& handle, int index, Pattern* (Interaction::*get)(int) const, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int pattern = TagOf((entry->*get)(index));
  if (!pattern) entry.Refuse(ResultTypeFailed);
  return pattern;
}

// The occurrences of a new pattern, the seed first, each empty when it is missing. None unless they hold references, or
// patterns instead.
std::optional<StructureObject::Occurrences> FindOccurrences(const EntryScope& entry,
                                                            const Array<Array<int>>& occurrences) {
  StructureObject::Occurrences found(std::max(occurrences.GetSize(), 1));
  bool hasReference = false, hasPattern = false;
  for (int i = 0; i < occurrences.GetSize(); ++i) {
    found[i] = entry.Get<Object>(occurrences[i]);
    for (const Object* const member : found[i]) {
      if (!member) continue;
      const bool isPattern = StructureObject::IsCircularOrRectangularPattern(*member);
      if (!isPattern && member->GetType() != ObjectTypeReference) return std::nullopt;
      (isPattern ? hasPattern : hasReference) = true;
    }
  }
  if (hasReference && hasPattern) return std::nullopt;
  return found;
}

// 0 is no reference.
bool IsNoneOrReference(const EntryScope& entry, int tag) { return tag == 0 || entry.Get<Reference>(tag); }

}  // namespace

int GetCircularPatternCount(EntryHandle& handle, ResultType& result) {
  return CountPatterns(handle, &Interaction::CountCircularPatterns, result);
}

int GetCircularPattern(EntryHandle& handle, int index, ResultType& result) {
  return PatternAt(handle, index, &Interaction::GetCircularPattern, result);
}

double CircularPatternGetSpacing(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<CircularPattern>(handle, pattern, result, 0.0, &CircularPattern::GetSpacing);
}

bool CircularPatternGetIsClosed(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<CircularPattern>(handle, pattern, result, false, &CircularPattern::IsClosed);
}

int CircularPatternGetAxis(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<CircularPattern>(handle, pattern, result, 0,
                                     [](const CircularPattern& found) { return TagOf(found.GetAxisReference()); });
}

void CircularPatternGetValues(EntryHandle& handle, int pattern, int& count, bool& closed, double& spacing,
                              int& axisReference, ResultType& result) {
  count = axisReference = 0;
  spacing = 0;
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<CircularPattern>(pattern, ResultTypeFailed);
  if (!found) return;
  count = found->GetOccurrenceCount();
  closed = found->IsClosed();
  spacing = found->GetSpacing();
  axisReference = TagOf(found->GetAxisReference());
}

UpdateStatus CircularPatternEditSpacing(EntryHandle& handle, int pattern, double spacing, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry || entry.IsStaged() || entry.IsCalledBack()) return UpdateStatusFailed;
  auto* const found = entry.Find<CircularPattern>(pattern, ResultTypeFailed);
  if (!found) return UpdateStatusFailed;
  const UpdateStatus status =
      found->GetAxisReference() ? entry->EditCircularPatternSpacing(found, spacing) : UpdateStatusFailed;
  if (status == UpdateStatusFailed) entry.Refuse(ResultTypeFailed);
  return status;
}

int GetRectangularPatternCount(EntryHandle& handle, ResultType& result) {
  return CountPatterns(handle, &Interaction::CountRectangularPatterns, result);
}

int GetRectangularPattern(EntryHandle& handle, int index, ResultType& result) {
  return PatternAt(handle, index, &Interaction::GetRectangularPattern, result);
}

int GetUserDefinedPatternCount(EntryHandle& handle, ResultType& result) {
  return CountPatterns(handle, &Interaction::CountUserDefinedPatterns, result);
}

int GetUserDefinedPattern(EntryHandle& handle, int index, ResultType& result) {
  return PatternAt(handle, index, &Interaction::GetUserDefinedPattern, result);
}

int CreateCircularPattern(EntryHandle& handle, const Array<Array<int>>& occurrences, int, bool closed, double angle,
                          int axisReference, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const auto members = FindOccurrences(entry, occurrences);
  if (result || !members || !IsNoneOrReference(entry, axisReference) || !(closed || std::isfinite(angle))) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  auto* const axis = entry.Get<Reference>(axisReference);
  const int count = occurrences.GetSize();
  CircularPattern* const pattern = closed ? CircularPattern::CreateClosed(entry, members->front(), count, axis)
                                          : CircularPattern::CreateOpen(entry, members->front(), count, angle, axis);
  for (int i = 1; i < count; ++i) pattern->SetOccurrence((*members)[i], i);
  return TagOf(pattern);
}

int CreateRectangularPattern(EntryHandle& handle, const Array<Array<int>>& occurrences, int xCount, int yCount,
                             double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                             ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const auto members = FindOccurrences(entry, occurrences);
  const double count = double(std::max(xCount, 1)) * std::max(yCount, 1);
  if (result || !members || count > std::ssize(*members) || !IsNoneOrReference(entry, xDirectionReference) ||
      !IsNoneOrReference(entry, yDirectionReference) || !std::isfinite(xSpacing) || !std::isfinite(ySpacing)) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  RectangularPattern* const pattern =
      RectangularPattern::Create(entry, members->front(), xCount, yCount, xSpacing, ySpacing,
                                 entry.Get<Reference>(xDirectionReference), entry.Get<Reference>(yDirectionReference));
  for (int i = 1; i < pattern->GetOccurrenceCount(); ++i) {
    pattern->SetOccurrence((*members)[i], i % pattern->GetXCount(), i / pattern->GetXCount());
  }
  return TagOf(pattern);
}

int LayoutCircularPatternOpen(EntryHandle& handle, const Array<Array<int>>& occurrences, double angle,
                              int axisReference, ResultType& result) {
  return CreateCircularPattern(handle, occurrences, 0, false, angle, axisReference, result);
}

int LayoutCircularPatternClosed(EntryHandle& handle, const Array<Array<int>>& occurrences, int axisReference,
                                ResultType& result) {
  return CreateCircularPattern(handle, occurrences, 0, true, 0, axisReference, result);
}

int LayoutRectangularPattern(EntryHandle& handle, const Array<Array<int>>& occurrences, int xCount, int yCount,
                             double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                             ResultType& result) {
  return CreateRectangularPattern(handle, occurrences, xCount, yCount, xSpacing, ySpacing, xDirectionReference,
                                  yDirectionReference, result);
}

// Of faces alone: a file keeps no others.
int LayoutUserDefinedPattern(EntryHandle& handle, const Array<Array<int>>& occurrences,
                             const Array<Double4x4>& transforms, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return 0;
  const auto members = FindOccurrences(entry, occurrences);
  const bool areFaces = members && std::ranges::all_of(*members, [](const std::vector<Object*>& occurrence) {
                          return std::ranges::all_of(occurrence, [](const Object* member) {
                            return !member || member->GetType() == ObjectTypeReference;
                          });
                        });
  UserDefinedPattern* pattern = nullptr;
  if (areFaces && occurrences.GetSize() <= transforms.GetSize() + 1) {
    pattern = UserDefinedPattern::Create(entry, members->front());
  }
  for (int i = 1; i < occurrences.GetSize() && pattern; ++i) {
    if (pattern->AddOccurrence((*members)[i], Xform(VOVERAD019::FromHost(transforms[i - 1])))) continue;
    std::exchange(pattern, nullptr)->Destroy();
  }
  if (!pattern) entry.Refuse(ResultTypeFailed);
  return TagOf(pattern);
}

}  // namespace VOVERAD019::Implementation
