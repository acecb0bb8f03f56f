#include <algorithm>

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

// The first occurrence is the seed, and a missing one is empty.
std::vector<Object*> Occurrence(const EntryScope& entry, const Array<Array<int>>& occurrences, int number) {
  return number < occurrences.GetSize() ? entry.Get<Object>(occurrences[number]) : std::vector<Object*>();
}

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

// What a refused occurrence leaves behind stays in the interaction.
int CreateCircularPattern(EntryHandle& handle, const Array<Array<int>>& occurrences, int, bool closed, double angle,
                          int axisReference, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const std::vector<Object*> seed = Occurrence(entry, occurrences, 0);
  const int count = occurrences.GetSize();
  auto* const axis = entry.Get<Reference>(axisReference);
  CircularPattern* pattern = nullptr;
  if (!result) {
    pattern = closed ? CircularPattern::CreateClosed(entry, seed, count, axis)
                     : CircularPattern::CreateOpen(entry, seed, count, angle, axis);
  }
  bool isDone = pattern != nullptr;
  for (int i = 1; i < count && isDone; ++i) isDone = pattern->SetOccurrence(Occurrence(entry, occurrences, i), i);
  if (!isDone) entry.Refuse(ResultTypeFailed);
  return isDone ? TagOf(pattern) : 0;
}

int CreateRectangularPattern(EntryHandle& handle, const Array<Array<int>>& occurrences, int xCount, int yCount,
                             double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                             ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const double count = double(std::max(xCount, 1)) * std::max(yCount, 1);
  if (result || count > std::max(occurrences.GetSize(), 1)) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  RectangularPattern* const pattern =
      RectangularPattern::Create(entry, Occurrence(entry, occurrences, 0), xCount, yCount, xSpacing, ySpacing,
                                 entry.Get<Reference>(xDirectionReference), entry.Get<Reference>(yDirectionReference));
  bool isDone = true;
  for (int y = 0; y < std::max(yCount, 1); ++y) {
    for (int x = 0; x < std::max(xCount, 1) && isDone; ++x) {
      const int number = pattern->GetOccurrenceNum(x, y);
      if (number > 0) isDone = pattern->SetOccurrence(Occurrence(entry, occurrences, number), x, y);
    }
  }
  if (!isDone) entry.Refuse(ResultTypeFailed);
  return isDone ? TagOf(pattern) : 0;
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

int LayoutUserDefinedPattern(EntryHandle& handle, const Array<Array<int>>& occurrences,
                             const Array<Double4x4>& transforms, ResultType& result) {
  const EntryScope entry(handle, Cleared(result));
  if (!entry) return 0;
  UserDefinedPattern* const pattern = UserDefinedPattern::Create(entry, Occurrence(entry, occurrences, 0));
  bool isDone = pattern && occurrences.GetSize() <= transforms.GetSize() + 1;
  for (int i = 1; i < occurrences.GetSize() && isDone; ++i) {
    isDone = pattern->AddOccurrence(Occurrence(entry, occurrences, i), Xform(VOVERAD019::FromHost(transforms[i - 1])));
  }
  if (!isDone) entry.Refuse(ResultTypeFailed);
  return isDone ? TagOf(pattern) : 0;
}

}  // namespace VOVERAD019::Implementation
