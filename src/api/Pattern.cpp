/*
 * Counts, reads, edits and makes circular, rectangular and user-defined patterns. A maker gets its
 * occurrences as lists of tags, the seed first, and passes them through FindLayout, which checks
 * their kinds and lets BringIntoPart replace references seen in an instance. It then creates the
 * pattern from the seed, attaches the other occurrences by index, and ends in KeepInPlace, which
 * destroys a pattern that isn't in place. The circular and rectangular Layout entries only forward
 * to the Create ones, so a change to those reaches both.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <set>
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

// The kind of pattern follows from the getter passed in. The index isn't tested here: where the
// getter answers null, the tag is 0 and the call is refused.
template <class Pattern>
int PatternAt(EntryHandle& handle, int index, Pattern* (Interaction::*get)(int) const, ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  const int pattern = TagOf((entry->*get)(index));
  if (!pattern) entry.Refuse(ResultTypeFailed);
  return pattern;
}

// What a new pattern is made of.
struct Layout {
  StructureObject::Occurrences occurrences;  // the seed first, each empty when it is missing
  std::array<Reference*, 2> directions = {};
};

// A pattern repeats within its part, wherever that stands: what is named as it is seen in an instance means the same in
// the part. False when it is seen in several, and nothing is made then.
bool BringIntoPart(Interaction* interaction, Layout& layout) {
  // A set, so that many references seen in the same instance count once. Members seen in A and a
  // direction seen in A give one entry and go on; a direction seen in B makes two and ends it.
  // Null members, patterns and references without an instance add nothing.
  std::set<const Instance*> instances;
  const auto note = [&](const Object* object) {
    const auto* const reference = dynamic_cast<const Reference*>(object);
    if (reference && reference->GetInstance()) instances.insert(reference->GetInstance());
  };
  for (const std::vector<Object*>& occurrence : layout.occurrences) std::ranges::for_each(occurrence, note);
  std::ranges::for_each(layout.directions, note);
  if (instances.size() > 1) return false;

  // Changes the pointer inside the layout, for members and directions alike. True without a change
  // means that there was nothing to bring over; false means that no reference could be made in the
  // part.
  const auto bring = [&](auto*& object) {
    const auto* const reference = dynamic_cast<const Reference*>(object);
    if (!reference || !reference->GetInstance()) return true;
    return (object = Reference::Create(interaction, reference->GetEntityTag(), nullptr)) != nullptr;
  };
  // Works through its side effects and stops at the first failure, which leaves the layout partly
  // replaced. The caller has to drop it then, as FindLayout does.
  return std::ranges::all_of(layout.directions, bring) &&
         std::ranges::all_of(layout.occurrences,
                             [&](std::vector<Object*>& occurrence) { return std::ranges::all_of(occurrence, bring); });
}

// None unless the occurrences hold references, or patterns instead, and each direction is a reference or 0.
std::optional<Layout> FindLayout(const EntryScope& entry, const Array<Array<int>>& occurrences,
                                 const std::array<int, 2>& directions = {}) {
  Layout layout;
  // At least one occurrence, even for an empty array, so that the makers can take front() as the
  // seed without a test.
  layout.occurrences.resize(std::max(occurrences.GetSize(), 1));
  // Kept across all occurrences, not for each: a seed of references followed by an occurrence of
  // patterns is a mix too, and gives none.
  bool hasReference = false, hasPattern = false;
  for (int i = 0; i < occurrences.GetSize(); ++i) {
    layout.occurrences[i] = entry.Get<Object>(occurrences[i]);
    for (const Object* const member : layout.occurrences[i]) {
      if (!member) continue;
      const bool isPattern = StructureObject::IsCircularOrRectangularPattern(*member);
      if (!isPattern && member->GetType() != ObjectTypeReference) return std::nullopt;
      (isPattern ? hasPattern : hasReference) = true;
    }
  }
  if (hasReference && hasPattern) return std::nullopt;
  for (int i = 0; i < 2; ++i) {
    layout.directions[i] = entry.Get<Reference>(directions[i]);
    // A 0 means no direction and passes. A tag other than 0 that yields no reference doesn't, so a
    // mistyped direction isn't silently dropped.
    if (directions[i] && !layout.directions[i]) return std::nullopt;
  }
  // Comes last because it makes new references, which a layout of the wrong kinds shouldn't cause.
  if (!BringIntoPart(entry, layout)) return std::nullopt;
  return layout;
}

// A pattern whose occurrences stand elsewhere would take them there with the next edit.
int KeepInPlace(const EntryScope& entry, Pattern* pattern) {
  // The exchange sets the pointer to null while the old pattern is destroyed, so the next lines
  // refuse and return 0 exactly as for a pattern that was never made.
  if (pattern && !pattern->IsInPlace()) std::exchange(pattern, nullptr)->Destroy();
  if (!pattern) entry.Refuse(ResultTypeFailed);
  return TagOf(pattern);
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
  // Cleared before the lookup, so these three are 0 for an unknown pattern; closed is written only
  // for one that is found.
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
  // A staged entry or one that is called back stops here, before the lookup, and the status alone
  // tells it; no code is set on this line.
  if (!entry || entry.IsStaged() || entry.IsCalledBack()) return UpdateStatusFailed;
  auto* const found = entry.Find<CircularPattern>(pattern, ResultTypeFailed);
  if (!found) return UpdateStatusFailed;
  // A pattern without an axis reference isn't edited at all and counts as failed. Statuses other
  // than UpdateStatusFailed go back to the caller without a code.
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
  const auto layout = FindLayout(entry, occurrences, {axisReference});
  // The result isn't cleared on entry, so a code that is already there stops the call as well. The
  // angle has to be finite only for an open pattern; a closed one doesn't use it.
  if (result || !layout || !(closed || std::isfinite(angle))) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  const auto& [members, directions] = *layout;
  const int count = occurrences.GetSize();
  CircularPattern* const pattern =
      closed ? CircularPattern::CreateClosed(entry, members.front(), count, directions[0])
             : CircularPattern::CreateOpen(entry, members.front(), count, angle, directions[0]);
  // The seed went into the creation as occurrence 0, so four lists leave 1 to 3 to be set here.
  for (int i = 1; i < count; ++i) pattern->SetOccurrence(members[i], i);
  return KeepInPlace(entry, pattern);
}

int CreateRectangularPattern(EntryHandle& handle, const Array<Array<int>>& occurrences, int xCount, int yCount,
                             double xSpacing, double ySpacing, int xDirectionReference, int yDirectionReference,
                             ResultType& result) {
  const EntryScope entry(handle, result);
  if (!entry) return 0;
  // Multiplied as double because the product may not fit an int: 100000 by 100000 is 10000000000.
  // Counts below 1 are taken as 1.
  const double count = double(std::max(xCount, 1)) * std::max(yCount, 1);
  // A grid of 3 by 2 needs at least 6 lists, so that the loop below finds one for each position;
  // surplus lists are no error. FindLayout runs only if this holds.
  const bool isWhole =
      count <= std::max(occurrences.GetSize(), 1) && std::isfinite(xSpacing) && std::isfinite(ySpacing);
  const auto layout =
      isWhole ? FindLayout(entry, occurrences, {xDirectionReference, yDirectionReference}) : std::nullopt;
  if (result || !layout) {
    entry.Refuse(ResultTypeFailed);
    return 0;
  }
  const auto& [members, directions] = *layout;
  RectangularPattern* const pattern = RectangularPattern::Create(entry, members.front(), xCount, yCount, xSpacing,
                                                                 ySpacing, directions[0], directions[1]);
  // The lists go row by row with x running fastest. With an x count of 3, list 4 lands at x 1, y
  // 1, and the seed is list 0 at x 0, y 0.
  for (int i = 1; i < pattern->GetOccurrenceCount(); ++i) {
    pattern->SetOccurrence(members[i], i % pattern->GetXCount(), i / pattern->GetXCount());
  }
  return KeepInPlace(entry, pattern);
}

int LayoutCircularPatternOpen(EntryHandle& handle, const Array<Array<int>>& occurrences, double angle,
                              int axisReference, ResultType& result) {
  return CreateCircularPattern(handle, occurrences, 0, false, angle, axisReference, result);
}

int LayoutCircularPatternClosed(EntryHandle& handle, const Array<Array<int>>& occurrences, int axisReference,
                                ResultType& result) {
  // The 0 before true fills the unused int, and the 0 after it is an angle that a closed pattern
  // ignores.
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
  const auto layout = FindLayout(entry, occurrences);
  // FindLayout also lets patterns through, so the kinds are narrowed here to references and
  // missing members. Without a layout this is false, which keeps the code below from reading it.
  const bool areFaces = layout && std::ranges::all_of(layout->occurrences, [](const std::vector<Object*>& occurrence) {
                          return std::ranges::all_of(occurrence, [](const Object* member) {
                            return !member || member->GetType() == ObjectTypeReference;
                          });
                        });
  // The seed needs no transform: four occurrences need three, and further ones aren't looked at.
  // An empty array gives 0, not -1.
  const int count = std::max(occurrences.GetSize() - 1, 0);
  // The size is compared first, as begin() + count would otherwise run past the end of a short
  // array.
  const bool arePlaced =
      count <= transforms.GetSize() && std::all_of(transforms.begin(), transforms.begin() + count, IsPlacement);
  UserDefinedPattern* pattern = nullptr;
  if (areFaces && arePlaced) pattern = UserDefinedPattern::Create(entry, layout->occurrences.front());
  for (int i = 1; i <= count && pattern; ++i) {
    // Occurrence i takes transform i - 1. If one can't be added, the whole pattern is destroyed
    // and the null pointer ends the loop, so no pattern with a part of its occurrences is left
    // behind.
    if (pattern->AddOccurrence(layout->occurrences[i], Xform(VOVERAD019::FromHost(transforms[i - 1])))) continue;
    std::exchange(pattern, nullptr)->Destroy();
  }
  return KeepInPlace(entry, pattern);
}

}  // namespace VOVERAD019::Implementation
