/*
 * Keeps objects that repeat around an axis at a constant angle, with the members of each
 * occurrence held by Pattern. Create starts a pattern with only its seed, as occurrence 0, and
 * SetOccurrence fills in others later. A closed pattern derives its spacing from the number of
 * occurrences, while an open one is given it. Axis and spacing together yield the transforms
 * between occurrences, and edits to either go through BeginChange first.
 */
#include "features/patterns/CircularPattern.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "diagnostics/ObjectComparison.h"
#include "features/patterns/PatternEdits.h"
#include "geometry/Xform.h"
#include "host/Enums.h"
#include "interaction/Reference.h"
#include "interaction/base/NamedObjects.h"

namespace VOVERAD019 {

CircularPattern::CircularPattern(Interaction* interaction, int occurrences, const Fields& fields)
    : Pattern(interaction, QOR::ObjectTypeCircularPattern, occurrences), fields_(fields) {
  // A closed pattern ignores the spacing passed in and divides the full turn: 4 occurrences are
  // π/2 apart. One occurrence or none gets 0, which also avoids a division by zero.
  if (fields_.isClosed) fields_.spacing = occurrences > 1 ? 2 * std::numbers::pi / occurrences : 0;
}

CircularPattern::~CircularPattern() = default;

CircularPattern* CircularPattern::Create(Interaction* interaction, const std::vector<Object*>& seed, int occurrences,
                                         const Fields& fields) {
  auto* const made = new CircularPattern(interaction, occurrences, fields);
  made->NotifyCreated();
  // Registration comes before the seed is set, so the pattern is known to its interaction when it
  // takes its first members.
  made->RegisterWithInteraction();
  made->SetOccurrence(seed, 0);
  return made;
}

CircularPattern* CircularPattern::CreateClosed(Interaction* interaction, const std::vector<Object*>& seed,
                                               int occurrenceCount, Reference* axis) {
  return Create(interaction, seed, occurrenceCount, {.isClosed = true, .axis = axis});
}

CircularPattern* CircularPattern::CreateOpen(Interaction* interaction, const std::vector<Object*>& seed,
                                             int occurrenceCount, double spacing, Reference* axis) {
  return Create(interaction, seed, occurrenceCount, {.spacing = spacing, .axis = axis});
}

RollableReference CircularPattern::Clone() const { return FillCopy(new CircularPattern(nullptr, 0, {})); }

void CircularPattern::CopyStateTo(RollableEntity& target) const {
  Pattern::CopyStateTo(target);
  // Copies the axis as a pointer, so both patterns name the same reference. RestoreStateFrom is
  // the way back, and a new value placed in the fields is covered by both.
  if (auto* const copy = dynamic_cast<CircularPattern*>(&target)) copy->fields_ = fields_;
}

void CircularPattern::RestoreStateFrom(const RollableEntity& source) {
  Pattern::RestoreStateFrom(source);
  if (const auto* const copy = dynamic_cast<const CircularPattern*>(&source)) fields_ = copy->fields_;
}

void CircularPattern::ForgetObjects(const IsForgotten& isForgotten) {
  ForgetIn(isForgotten, fields_.axis);
  Pattern::ForgetObjects(isForgotten);
}

int CircularPattern::Compare(const TaggedEntity* other, CompareMode mode) {
  // The first difference decides, and its sign gives the order: 3 occurrences against 5 give -2.
  // Spacing is compared with a tolerance, so tiny deviations do not make patterns differ.
  if (const int difference = Pattern::Compare(other, mode)) return difference;
  const auto* const that = dynamic_cast<const CircularPattern*>(other);
  if (!that) return 1;
  if (const int difference = GetOccurrenceCount() - that->GetOccurrenceCount()) return difference;
  if (const int difference = CompareWithAngularTolerance(fields_.spacing, that->fields_.spacing)) return difference;
  if (const int difference = CompareBools(fields_.isClosed, that->fields_.isClosed)) return difference;
  if (const int difference = CompareObjectPointers(fields_.axis, that->fields_.axis, mode)) return difference;
  return CompareOccurrences(*this, *that, mode);
}

// Without its axis the pattern is its first occurrence.
void CircularPattern::RemoveReference(ReferenceBase* reference) {
  Pattern::RemoveReference(reference);
  // The test for null matters when there is no axis: a null reference would equal it and get past
  // the first comparison.
  if (reference != fields_.axis || !reference) return;
  BeginChange();
  // The field is already null when the old axis is told, so the pattern no longer names it during
  // that call.
  std::exchange(fields_.axis, nullptr)->RemoveUsingObject(this);
  fields_.spacing = 0;
  Occurrences& occurrences = ChangeOccurrences();
  // Members have to be released while the occurrences still list them; the resize below drops the
  // lists.
  for (std::size_t i = 1; i < occurrences.size(); ++i) ReleaseMembers(occurrences[i]);
  if (occurrences.size() > 1) occurrences.resize(1);
}

bool CircularPattern::SetOccurrence(const std::vector<Object*>& objects, int occurrence) {
  if (!HasOccurrence(occurrence)) return false;
  SetMembers(occurrence, objects);
  return true;
}

bool CircularPattern::UpdateOccurrences(const std::vector<QOR::EditFacePatternActionType>& actions) {
  if (actions.empty()) return true;
  // The actions have to account for exactly the occurrences that exist now, or their places could
  // not be matched. Nothing has changed yet at this point.
  if (CountExisting(actions) != GetOccurrenceCount()) return false;
  BeginChange();
  Occurrences& occurrences = ChangeOccurrences();
  // Keeps the old members readable by their old number while the new list is built from nothing.
  const Occurrences old = std::exchange(occurrences, {});
  for (const int place : FindPlacesAfter(actions, GetOccurrenceCount())) {
    // A negative place is a new occurrence, which starts empty: places 0, -1, 1 keep both old ones
    // with an empty one between them.
    occurrences.push_back(place < 0 ? std::vector<Object*>() : old[place]);
  }
  for (const int place : FindRemoved(actions)) ReleaseMembers(old[place]);
  if (occurrences.empty()) Destroy();
  return true;
}

bool CircularPattern::GetAxis(Vec& position, Dir& direction) const {
  if (!GetGivenAxis(position, direction)) return false;
  // Turning the direction makes the same positive spacing run the other way round. GetGivenAxis
  // leaves this out.
  if (IsReversed()) direction = -direction;
  return true;
}

bool CircularPattern::GetGivenAxis(Vec& position, Dir& direction) const {
  if (!fields_.axis) return false;
  GeometryDefinition axis;
  BXUtils().EntityGetGeometryDefinition(fields_.axis->GetEntityTag(), axis);
  position = axis.position;
  direction = axis.axis;
  return true;
}

bool CircularPattern::SetSpacing(double spacing) {
  // Without an axis the spacing stays at the 0 that RemoveReference gave it.
  if (!fields_.axis) return false;
  BeginChange();
  fields_.spacing = spacing;
  return true;
}

double CircularPattern::GetSpacingAfter(const std::vector<QOR::EditFacePatternActionType>& actions) const {
  // What remains after the edit, new occurrences included: 6 actions of which 2 remove leave 4
  // places, so a closed pattern gets π/2. An open pattern, or one with nothing left, keeps its
  // spacing.
  const auto places = std::ssize(actions) - std::ssize(FindRemoved(actions));
  return IsClosed() && places > 0 ? 2 * std::numbers::pi / static_cast<double>(places) : fields_.spacing;
}

void CircularPattern::AppendDefiningReferences(std::vector<Reference*>& references) const {
  if (fields_.axis) references.push_back(fields_.axis);
}

bool CircularPattern::GetTransformBetweenOccurrences(int from, int to, Xform& transform) const {
  if (!HasOccurrence(from) || !HasOccurrence(to)) return false;
  Vec position;
  Dir direction;
  // The way from an occurrence to itself needs no axis, as the angle is 0.
  if (from != to && !GetAxis(position, direction)) return false;
  // The angle is signed: from 3 to 1 at π/2 it is -π.
  const Rot turn(direction, (to - from) * fields_.spacing);
  // The shift keeps points of the axis in place. For a quarter turn about z through (1, 0, 0), the
  // turned position is (0, 1, 0) and the shift (1, -1, 0), which brings it back to (1, 0, 0).
  transform = Xform(turn, position - turn * position);
  return true;
}

bool CircularPattern::IsCompleteEnoughForSparseSolving(bool needsFirstOccurrence, bool) const {
  if (!IsSparselySolvable()) return false;
  const bool isRigid = GetRigidOccurrences();
  for (int i = 0; i < (needsFirstOccurrence ? 1 : GetOccurrenceCount()); ++i) {
    // Rigid occurrences only need some member, whereas others have to be complete.
    if (isRigid ? IsOccurrenceEmpty(i) : !IsOccurrenceComplete(i)) return false;
  }
  return !needsFirstOccurrence || GetOccurrenceCount() > 0;
}

std::vector<int> CircularPattern::NeighbourOccurrences(const OccurrencesByFaceCount& occurrences,
                                                       int memberCount) const {
  // Ignored members are missing from the face counts, so a complete occurrence is listed under the
  // reduced number. The first two listed there are taken, and fewer than two give no neighbours.
  const auto complete = occurrences.find(memberCount - CountIgnoredMembers());
  if (complete == occurrences.end() || complete->second.size() < 2) return {};
  return {complete->second[0], complete->second[1]};
}

}  // namespace VOVERAD019
