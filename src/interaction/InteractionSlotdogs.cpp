/*
 * Finds the slots a face belongs to and tells whether the face is the smaller round end of one.
 * Candidates come from the model cache, and those that merely repeat a slot at a pattern's
 * reference occurrence are dropped. The test for the smaller end works on this filtered list, so
 * it also answers no when slotdogs are switched off.
 */
#include <algorithm>
#include <ranges>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelRecords.h"
#include "features/ModelDataCache.h"
#include "features/patterns/CircularPattern.h"
#include "features/patterns/RectangularPattern.h"
#include "interaction/Interaction.h"
#include "relations/GeometricFindOptions.h"
#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {
namespace {

// Where a slot that repeats is looked at: a pattern's corners.
std::vector<int> ReferenceOccurrences(const Pattern& pattern) {
  // Patterns of other kinds give an empty list, so their slots are not treated as repeated.
  std::vector<int> occurrences;
  if (const auto* const rectangular = dynamic_cast<const RectangularPattern*>(&pattern)) {
    rectangular->GetCornerOccurrences(occurrences);
  } else if (dynamic_cast<const CircularPattern*>(&pattern)) {
    occurrences.push_back(0);
  }
  return occurrences;
}

// The slot that these faces make in the first of those occurrences that has it.
bool GetReplicatedSlotdog(const ModelQuestion& cache, const std::vector<int>& faces, const Pattern& pattern,
                          Slotdog& slot) {
  for (const int occurrence : ReferenceOccurrences(pattern)) {
    std::vector<int> repeated;
    for (const int face : faces) repeated.push_back(pattern.GetPatternFace(face, occurrence));
    const auto isRepeated = [&repeated](int face) { return std::ranges::find(repeated, face) != repeated.end(); };
    // A 0 among the faces means that the pattern has no counterpart here, and the next occurrence
    // is tried.
    if (isRepeated(0)) continue;
    std::vector<Slotdog> slots;
    cache->FaceFindSlotdogs(repeated.front(), slots);
    // The face may belong to several slots; the one meant has its first two axial ends among the
    // repeated faces.
    const auto found = std::ranges::find_if(slots, [&](const Slotdog& candidate) {
      return std::ranges::all_of(candidate.GetAxialEndFaces() | std::views::take(2), isRepeated);
    });
    if (found == slots.end()) continue;
    slot = *found;
    return true;
  }
  return false;
}

}  // namespace

// Of slots that repeat in a pattern only one counts.
int Interaction::FaceFindSlotdogs(int face, std::vector<Slotdog>& slots) {
  slots.clear();
  if (!GetUseSlotdogs()) return 0;
  const ModelQuestion cache = Model();
  std::vector<Slotdog> candidates;
  cache->FaceFindSlotdogs(face, candidates);
  for (const Slotdog& candidate : candidates) {
    std::vector<int> faces;
    candidate.GetAllFaces(faces);
    Pattern* pattern = nullptr;
    int occurrence = -1;
    Slotdog repeated;
    // A slot at the reference occurrence finds itself and is kept. If that slot has index 5, its
    // copies find 5 too, differ from it and are dropped. The order of the conditions matters:
    // pattern and repeated are filled by the calls before their use.
    const bool isRepeated = FindPatternOccurrenceOfFaces(faces, &pattern, occurrence) &&
                            GetReplicatedSlotdog(cache, faces, *pattern, repeated) &&
                            repeated.GetIndex() != candidate.GetIndex();
    if (!isRepeated) slots.push_back(candidate);
  }
  return static_cast<int>(slots.size());
}

bool Interaction::IsSmallerSlotdogAxialEnd(int face, TagGroups* planeConnectors, std::vector<int>* ends) {
  // Both outputs are emptied before the first return, so a caller does not see results of an
  // earlier call.
  if (planeConnectors) planeConnectors->clear();
  if (ends) ends->clear();
  std::vector<Slotdog> slots;
  if (FaceFindSlotdogs(face, slots) == 0) return false;
  const auto radiusOf = [this](int end) {
    GeometryDefinition geometry;
    kernel_->EntityGetGeometryDefinition(end, geometry);
    return geometry.radius;
  };
  bool isSmaller = false;
  for (const Slotdog& slot : slots) {
    const std::vector<int>& both = slot.GetAxialEndFaces();
    if (both.size() < 2 || !slot.TestIsFaceAxialEnd(face) ||
        kernel_->TopolGetGeometryClass(face) != EntityClass::Cylinder) {
      continue;
    }
    const int other = both[0] == face ? both[1] : both[0];
    // The other end must be strictly larger: with radii 3 and 5 only the end of 3 passes, and with
    // equal radii neither does.
    if (!(radiusOf(other) > radiusOf(face))) continue;
    isSmaller = true;
    if (ends) ends->insert(ends->end(), {face, other});
  }
  // Filled from the first slot found, even if the face is not the smaller end. The early return
  // above ensures that there is one.
  if (planeConnectors) {
    planeConnectors->resize(2);
    slots.front().GetPlaneConnectors((*planeConnectors)[0], (*planeConnectors)[1]);
  }
  return isSmaller;
}

}  // namespace VOVERAD019
