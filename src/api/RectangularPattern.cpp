// What a host reads and changes of patterns along two directions.

#include "features/patterns/RectangularPattern.h"

#include <cmath>

#include "api/Entries.h"
#include "api/PatternEntries.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"

namespace VOVERAD019::Implementation {
namespace {

using Grid = RectangularPattern;

// One update of its own moves the occurrences. Without a direction there is no spacing.
UpdateStatus EditSpacing(EntryHandle& handle, int pattern, double spacing, Reference* (Grid::*getDirection)() const,
                         UpdateStatus (Interaction::*edit)(Grid*, double), ResultType& result) {
  const EntryScope entry(handle, result);
  // An entry that is staged or called back ends here, before the pattern is looked up.
  if (!entry || entry.IsStaged() || entry.IsCalledBack()) return UpdateStatusFailed;
  auto* const found = entry.Find<Grid>(pattern, ResultTypeFailed);
  if (!found) return UpdateStatusFailed;
  // getDirection is the getter for the axis being edited, so a pattern that lacks the other
  // direction can still pass. The isfinite test keeps NaN and infinity from the edit.
  const bool canEdit = (found->*getDirection)() && std::isfinite(spacing);
  const UpdateStatus status = canEdit ? (entry->*edit)(found, spacing) : UpdateStatusFailed;
  // Covers both a refused input and an edit that failed by itself. Other statuses go back to the
  // host without a code from here.
  if (status == UpdateStatusFailed) entry.Refuse(ResultTypeFailed);
  return status;
}

// Null, with a code, unless the stagger is a distance that the host gives.
Grid* FindDimensioned(const EntryScope& entry, int pattern) {
  auto* const found = entry.Find<Grid>(pattern, ResultTypeFailed, ResultTypeFailed);
  // A null pointer is returned as it is, so that the refusal below speaks only of a pattern that
  // exists but has another stagger type.
  if (!found || found->GetYStaggerType() == StaggerTypeDimensionedOffset) return found;
  entry.Refuse(ResultTypeFailed);
  return nullptr;
}

}  // namespace

int RectangularPatternGetXCount(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<Grid>(handle, pattern, result, 0, &Grid::GetXCount);
}

int RectangularPatternGetYCount(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<Grid>(handle, pattern, result, 0, &Grid::GetYCount);
}

double RectangularPatternGetXSpacing(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<Grid>(handle, pattern, result, 0.0, &Grid::GetXSpacing);
}

double RectangularPatternGetYSpacing(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<Grid>(handle, pattern, result, 0.0, &Grid::GetYSpacing);
}

int RectangularPatternGetXDirection(EntryHandle& handle, int pattern, ResultType& result) {
  // The getter yields a Reference, which the host knows by its tag, so a lambda converts it where
  // the counts and spacings pass a plain member pointer.
  return AskPattern<Grid>(handle, pattern, result, 0, [](const Grid& found) { return TagOf(found.GetXDirection()); });
}

int RectangularPatternGetYDirection(EntryHandle& handle, int pattern, ResultType& result) {
  return AskPattern<Grid>(handle, pattern, result, 0, [](const Grid& found) { return TagOf(found.GetYDirection()); });
}

void RectangularPatternGetParameters(EntryHandle& handle, int pattern, int& xCount, int& yCount, double& xSpacing,
                                     double& ySpacing, int& xDirectionReference, int& yDirectionReference,
                                     ResultType& result) {
  // Zeroed before the lookup, so that the outputs are defined also when no pattern is found.
  xCount = yCount = xDirectionReference = yDirectionReference = 0;
  xSpacing = ySpacing = 0;
  const EntryScope entry(handle, result);
  const auto* const found = entry.Find<Grid>(pattern, ResultTypeFailed);
  if (!found) return;
  xCount = found->GetXCount();
  yCount = found->GetYCount();
  xSpacing = found->GetXSpacing();
  ySpacing = found->GetYSpacing();
  xDirectionReference = TagOf(found->GetXDirection());
  yDirectionReference = TagOf(found->GetYDirection());
}

UpdateStatus RectangularPatternEditXSpacing(EntryHandle& handle, int pattern, double spacing, ResultType& result) {
  // Getter and edit must name the same axis; a mixed pair would test one direction and change the
  // spacing along the other.
  return EditSpacing(handle, pattern, spacing, &Grid::GetXDirection, &Interaction::EditRectangularPatternXSpacing,
                     result);
}

UpdateStatus RectangularPatternEditYSpacing(EntryHandle& handle, int pattern, double spacing, ResultType& result) {
  return EditSpacing(handle, pattern, spacing, &Grid::GetYDirection, &Interaction::EditRectangularPatternYSpacing,
                     result);
}

// Every other column may be shifted along the second direction.

StaggerType RectangularPatternGetYStaggerType(EntryHandle& handle, int pattern) {
  // There is no result to write, so StaggerTypeNone answers both for a pattern without stagger and
  // for a tag that finds none.
  const EntryScope entry(handle);
  const auto* const found = entry.Find<Grid>(pattern);
  return found ? found->GetYStaggerType() : StaggerTypeNone;
}

void RectangularPatternSetYStaggerType(EntryHandle& handle, int pattern, StaggerType type, ResultType& result) {
  const EntryScope entry(handle, result);
  auto* const found = entry.Find<Grid>(pattern, ResultTypeFailed, ResultTypeFailed);
  if (!found) return;
  // Relies on StaggerTypeNone being the lowest enumerator and StaggerTypeDimensionedOffset the
  // highest; a type added outside that range would be refused.
  const bool isKnown = type >= StaggerTypeNone && type <= StaggerTypeDimensionedOffset;
  // Both directions are needed. With one missing, even StaggerTypeNone is refused.
  if (!isKnown || !found->GetXDirection() || !found->GetYDirection()) return entry.Refuse(ResultTypeFailed);
  found->SetYStaggerType(type);
}

// The 0 also comes back when the stagger is of another type; the code in result tells that case
// from a real 0.
double RectangularPatternGetYStaggerDimensionValue(EntryHandle& handle, int pattern, ResultType& result) {
  const EntryScope entry(handle, result);
  const Grid* const found = FindDimensioned(entry, pattern);
  return found ? found->GetYStaggerDimensionValue() : 0;
}

// The stagger type has to be set first: while it is anything but StaggerTypeDimensionedOffset,
// FindDimensioned refuses and the value is not stored.
void RectangularPatternSetYStaggerDimensionValue(EntryHandle& handle, int pattern, double value, ResultType& result) {
  const EntryScope entry(handle, result);
  Grid* const found = FindDimensioned(entry, pattern);
  if (!found) return;
  // Stops NaN and infinity; zero and negative values go through.
  if (!std::isfinite(value)) return entry.Refuse(ResultTypeFailed);
  found->SetYStaggerDimensionValue(value);
}

}  // namespace VOVERAD019::Implementation
